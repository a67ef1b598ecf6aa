import type { CRunElementBase } from '../../common/formatting/text/CRunElementBase.ts';
import type { ParaDrawing } from '../drawing/ParaDrawing.ts';
import { SeenFields } from '../fields/SeenFields.ts';
import type { CRunFootnoteReference } from '../run/elements/noteReferences.ts';
import type { ParaRun } from '../run/ParaRun.ts';

/** Gathers plain text. It becomes null when something else than text is met and that matters. */
export class CParagraphGetText {
  Text: string | null = '';
  BreakOnNonText = true;
  declare ParaSeparator?: string;
  declare TableCellSeparator?: string;
  declare TableRowSeparator?: string;
  declare NewLineSeparator?: string;
  declare TabSymbol?: string;
  /** Knows what of the fields is read; undefined where all that is stored is. */
  fields?: SeenFields = new SeenFields();
  /** Also what tracked changes have removed. */
  declare WithRemoved?: boolean;
  declare SkipHidden?: boolean;
  /** The text will be in the same fonts again: signs of symbol fonts keep their codes. */
  declare KeepsFonts?: boolean;
  /** What stands for a drawing in the line, or for the number of a note; without it, nothing does. */
  declare signOf?: (thing: ParaDrawing | CRunFootnoteReference) => string;

  constructor(options: Partial<CParagraphGetText> = {}) {
    Object.assign(this, options);
  }
}

export type TextSigns = Pick<CParagraphGetText, 'signOf' | 'WithRemoved'>;

/** Gathers the text of a part of a paragraph. */
export const partCollector = (signs: TextSigns): CParagraphGetText =>
  new CParagraphGetText({
    ...signs,
    BreakOnNonText: false,
    ParaSeparator: '',
    TableCellSeparator: '',
    TableRowSeparator: '',
  });

/** What is read along with a text, and what stands for the things in it that are no characters. */
export interface TextOptions {
  /** False leaves out the label of a list. */
  Numbering?: boolean;
  Math?: boolean;
  /**
   * Also what tracked changes have removed. That is for who compares, reviews or shows a text: whoever reads it for what it
   * says goes without.
   */
  WithRemoved?: boolean;
  /** Without hidden text. */
  SkipHidden?: boolean;
  /** Equations as their letters alone, which is how they are searched. */
  MathLetters?: boolean;
  ParaSeparator?: string;
  TableCellSeparator?: string;
  TableRowSeparator?: string;
  NewLineSeparator?: string;
  TabSymbol?: string;
  KeepsFonts?: boolean;
}

/** What a control holds, as it can be written into it again. */
export const writtenText: TextOptions = { ParaSeparator: '\n', NewLineSeparator: '\n', KeepsFonts: true };

/** Counts the symbols and words of a document. */
export interface StatisticsCounter {
  Add_Symbol(isSpace: boolean): void;
  Add_Word(): void;
  Add_Paragraph?(): void;
  /** The last letter stands large before the next paragraph, where its word goes on. */
  isBehindDropCap?: boolean;
}

export class CParagraphStatistics {
  Word = false;
  EmptyParagraph = true;
  readonly fields = new SeenFields();

  constructor(readonly Stats: StatisticsCounter) {}

  addLetter(isAlone = false): void {
    this.Stats.Add_Symbol(false);
    if (isAlone || !this.Word) this.Stats.Add_Word();
    this.Word = !isAlone;
    this.EmptyParagraph = false;
  }

  addBlank(): void {
    this.Stats.Add_Symbol(true);
    this.Word = false;
  }
}

/** The letters for a drop cap: first checked, then taken out of their runs. */
export class CParagraphGetDropCapText {
  Check = true;
  Mixed = false;
  Runs: ParaRun[] = [];
  Text: CRunElementBase[] = [];
}

export interface TabsCounter {
  Count: number;
  Pos: number[];
}
