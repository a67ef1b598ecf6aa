import type { Range } from '../base/Range.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { type CMultiTextElem, getStringFromMultiText } from '../strings/CMultiTextElem.ts';
import { fontAt } from '../strings/editedPieces.ts';
import type { Font } from '../styles/Font.ts';
import type { CellEditor, Completed } from './CellEditor.ts';
import { type Dress, isRaising, isTypedOn, lookKeeper, type NextLook, nextLook } from './nextLook.ts';
import type { WorkbookView } from './WorkbookView.ts';

/** Some of the letters of a cell's text. */
export interface Letters {
  readonly sheet: Worksheet;
  readonly cell: Range;
  readonly text: string;
  readonly start: number;
  readonly end: number;
  /** What the cell made of the text, the look that was chosen for more of it, and the rest that was proposed. */
  readonly kept?: string;
  readonly next: NextLook | null;
  readonly completed: Completed | null;
}

/** What was typed into a cell, and the look that was chosen for more of it. */
interface Typed {
  readonly sheet: Worksheet;
  readonly cell: Range;
  readonly text: string;
  readonly next: NextLook;
}

/** Which letters of a cell's text take the look that people choose while they type. */
export class LetterLooks {
  /** The letters that were selected when the typing ended, or the caret: what people choose next is for what stands there. */
  private left: Letters | null = null;
  private next: NextLook | null = null;

  constructor(
    private readonly view: WorkbookView,
    private readonly editor: CellEditor,
  ) {}

  /** The letters that take the next look that people choose; null where the cells do. */
  get letters(): Letters | null {
    const { lettersLeft: letters } = this;
    return letters && letters.start < letters.end ? letters : null;
  }

  /** The letters that are selected, or were when the typing ended, or the place of the caret, if nothing has changed since. */
  private get stillLeft(): Letters | null {
    const { activeCell, sheet } = this.view;
    const { editor } = this;
    const left = editor.place ? this.selected(editor.field) : this.left;
    if (!left || left.sheet !== sheet || !left.cell.isEqual(activeCell)) return null;
    return editor.place || [left.text, left.kept].includes(editor.valueOf(left.cell)) ? left : null;
  }

  /** The same in the letters of the cell's text, with their looks. */
  private get lettersLeft(): (Letters & { pieces: readonly CMultiTextElem[] }) | null {
    const { editor, stillLeft: left, view } = this;
    if (!left || left.text !== editor.valueOf(left.cell) || !view.selectedRange.isEqual(view.activeCell)) return null;
    const pieces = left.sheet.getCell3(left.cell.r1, left.cell.c1).ofFirstCell((cell) => cell.textPieces());
    if (!pieces) return null;
    // A mark before the text says that it is one.
    const mark = left.text.length - getStringFromMultiText(pieces).length;
    return { ...left, start: Math.max(0, left.start - mark), end: left.end - mark, pieces };
  }

  /** None are selected where the caret stands; a formula has no letters of its own. */
  selected(field: HTMLTextAreaElement): Letters | null {
    const { completed, place } = this.editor;
    const { selectionStart: start, selectionEnd: end, value } = field;
    if (!place || value.startsWith('=')) return null;
    // The rest of an entry that is only proposed is selected, too: the next letter takes its place.
    const isProposed = completed?.shown === value && start === completed.typed.length && end === value.length;
    const text = isProposed ? completed.typed : value;
    const next = this.next?.text === text ? this.next : null;
    return { ...place, text, start, end: isProposed ? start : end, next, completed: isProposed ? completed : null };
  }

  /** The typing has ended for what may be a command for these letters. */
  keep(letters: Letters): void {
    this.left = { ...letters, kept: this.editor.valueOf(letters.cell) };
  }

  /** What people choose next is for the cells again. */
  forgetLetters(): void {
    this.left = null;
  }

  /** Another text is typed, or none: it has no chosen look yet. */
  forget(): void {
    this.forgetLetters();
    this.next = null;
  }

  /** How the letters at the caret look, or those that are typed next, in a cell that looks like this. */
  fontAtCaret(cellFont: Font): Font {
    const { lettersLeft, next } = this;
    if (next) {
      const font = cellFont.clone();
      next.change(font);
      return font;
    }
    if (!lettersLeft) return cellFont;
    const { start, end, pieces } = lettersLeft;
    return fontAt(pieces, start < end ? start : Math.max(0, start - 1)) ?? cellFont;
  }

  /**
   * Who chooses a look within a text without selecting any letters means those that come next: the typing goes on. If none
   * come, the cell has that look. Answers whether that is so.
   */
  typeOn(change: (font: Font) => void, dress: Dress): boolean {
    const { stillLeft, view } = this;
    if (!view.selectedRange.isEqual(view.activeCell) || !this.goOnTyping() || !stillLeft) return false;
    const { text, start: caret } = stillLeft;
    if (this.next && this.next.text !== text) this.editor.give();
    this.next = nextLook(text, caret, change, dress, this.next);
    view.listener.onSelection();
    return true;
  }

  /** Opens a text again that a command has ended, as it was typed. Answers whether one is typed. */
  goOnTyping(): boolean {
    const { editor, stillLeft: left } = this;
    if (!left?.text || left.start < left.end) return false;
    if (editor.place) return true;
    if (!editor.openAgain(left)) return false;
    this.next = left.next;
    return true;
  }

  /** Whether letters with a chosen look are typed that stand above or below the line. */
  areRaised(text: string): boolean {
    const { next } = this;
    return next !== null && isTypedOn(next, text) && isRaising(next);
  }

  /** What is typed, as it counts for a look: the rest that was proposed when somebody chose that is no more of the text. */
  typed(value: string): Typed | null {
    const { editor, next } = this;
    const { completed, place } = editor;
    if (!place || !next) return null;
    const isProposed = completed?.shown === value && completed.typed === next.text;
    return { ...place, text: isProposed ? next.text : value, next };
  }

  /** Gives what is typed so far its look, once it is in its cell. The typing stays open. */
  give(value: string): void {
    const typed = this.typed(value);
    if (!typed) return;
    this.dress(typed);
    if (typed.text !== typed.next.text) this.next = null;
  }

  /** Gives what was typed its look, once it is in its cell: the letters that came after it was chosen, or all. */
  dress({ sheet, cell, text, next }: Typed): void {
    const isTyped = isTypedOn(next, text);
    if (!isTyped && (next.isWorn || text !== next.text)) return;
    this.view.listener.withFontsFor(text, () => {
      const range = sheet.getRange3(cell.r1, cell.c1, cell.r1, cell.c1);
      const pieces = range.ofFirstCell((one) => one.textPieces()) ?? [];
      // A mark before the text says that it is one.
      const mark = text.indexOf(getStringFromMultiText(pieces));
      const start = Math.max(0, next.caret - mark);
      const end = text.length - next.text.length + next.caret - mark;
      // Who ends a look behind the letters that have it doesn't take it from them.
      if (isTyped ? mark < 0 : !next.undress && fontAt(pieces, start - 1)) return;
      this.view.change(() => {
        if (isTyped) next.undress?.(range);
        else next.undress ??= lookKeeper(range);
        next.isWorn = true;
        next.dress(range, isTyped ? { start, end } : null);
      });
    });
  }
}
