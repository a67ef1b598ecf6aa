import type { CChangesBase } from '../changes/CChangesBase.ts';
import type { CChangesBaseProperty } from '../changes/CChangesBaseProperty.ts';
import type { TextMove } from './MergedText.ts';

/** Some changes, which are known one by one. */
export interface ReadonlyChanges {
  has(change: CChangesBase): boolean;
}

/** What the document does for changes that come from outside. */
export interface SharedDocument {
  /** Nobody is in the middle of something: a word of an input method, a drag, a command. */
  canTakeChanges(isLeaving: boolean): boolean;
  /** Runs changes from outside, lays them out, and brings the cursor and the view back to their place in the text. */
  takeChanges(run: () => readonly CChangesBase[]): void;
  /**
   * Own changes have been made on top of others', who may have taken apart the same paragraph: makes whole what they have
   * touched. What this changes belongs to the own step. With `all` come the changes of the others, too. What was made by undo
   * itself, nobody has wanted.
   */
  mendStructure(
    changes: readonly CChangesBase[],
    formerHolders: ReadonlySet<object>,
    all?: readonly CChangesBase[],
    isMadeByUndo?: (thing: object) => boolean,
  ): void;
  /** Puts letters and lines next to others, joins lines to those above, or takes letters away: one thing after the other. */
  moveText(moves: Iterable<TextMove>): void;
  /** Letters that a step brings back get the look again that they had before others changed that of the whole. */
  giveLooksBack(changes: readonly CChangesBase[], looks: Looks): void;
  /**
   * Who accepts a suggestion accepts what he has seen of it. Takes the own changes, then those of others that come below them,
   * and at last all as they are by then: the letters that had not been seen become suggestions again. What the person
   * has struck out stays so.
   */
  holdSuggestions(own: readonly CChangesBase[]): HeldSuggestions;
  /** The same for formulas: once all is whole, they name the cells that they have named before. Links lead to what they say. */
  holdFormulas(own: readonly CChangesBase[]): (foreign: readonly CChangesBase[]) => () => void;
  /** The same while a step is taken back, or made again, with what was mended in it, and with what others have done since. */
  holdFormulasWithout(
    step: readonly CChangesBase[],
    mended: readonly CChangesBase[],
    others: readonly CChangesBase[],
  ): () => void;
  /**
   * What the person has just written. Takes these changes, then all that were made since, and answers whether others have
   * removed the text, and the words that have gone with what was around them.
   */
  holdWords(own: readonly CChangesBase[]): HeldWords;
  /** The words in these changes that are still there. */
  getWrittenWords(own: readonly CChangesBase[]): string;
  /** Whether others have taken away since then the line in which the person is. */
  holdLine(): () => boolean;
  /** Writes words where the cursor is. What is selected stays. */
  writeAgain(words: string): void;
  /** The texts of all paragraphs with their formatting, however they are parted into runs. */
  getWholeText(): string;
  /** Takes steps back, or makes them again. */
  changeBack(run: () => readonly CChangesBase[] | null): void;
  /** Whether it is one text: comments of slides stand beside these. */
  IsDocumentEditor(): boolean;
  /** The person may not do what he has done. */
  tellProtected(): void;
  /** Whether a run is in the document, and not only known to it. */
  holds(run: object): boolean;
  /** Paints pages anew; -1 for all. */
  Redraw(first: number, last: number): void;
}

/** How others have formatted each thing, in this order. */
export type Looks = ReadonlyMap<object, LookChanges>;
export type LookChanges = readonly CChangesBaseProperty<object, unknown>[];

export type HeldWords = (made: readonly CChangesBase[]) => { readonly words: string; readonly isTextGone: boolean };

export type HeldSuggestions = (foreign: readonly CChangesBase[]) => (made: readonly CChangesBase[]) => void;
