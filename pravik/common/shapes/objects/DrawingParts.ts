import type { CDocumentContentBase } from '../../../word/content/CDocumentContentBase.ts';
import type { CUniFill } from '../../format/fills/CUniFill.ts';
import type { CLn } from '../../format/lines/CLn.ts';
import type { CTextPr } from '../../formatting/text/CTextPr.ts';

/** What a part of a drawing looks like. */
export interface PartLook {
  readonly brush: CUniFill | null;
  readonly pen: CLn | null;
  /** Lines have no fill. */
  readonly canFill: boolean;
}

/**
 * What people select one by one within a drawing where that isn't drawings itself: the parts of a chart. Commands for fills,
 * lines and letters are meant for the selected one.
 */
export interface DrawingParts {
  readonly isSelected: boolean;
  /** The part itself: another one for another part. */
  readonly selected: object | null;
  /** Selects what lies under a point of the page: first the whole that it belongs to, then that alone. */
  press(x: number, y: number): void;
  /** Goes from a part to the whole that it belongs to, and from there to the drawing. */
  leave(): void;
  clear(): void;
  /** False where the drawing can't be without the part. */
  remove(): boolean;

  /** Null while the drawing as a whole is selected. */
  getLook(): PartLook | null;
  setFill(fill: CUniFill): void;
  setLine(line: CLn): void;

  // Letters: those of the selected part, or all of them

  getTextPr(): CTextPr | null;
  formatText(textPr: CTextPr): void;
  /** Formatting that was picked up elsewhere: only what is a text of its own takes it, unless a part is selected. */
  pasteTextPr(textPr: CTextPr): void;
  changeFontSize(isIncrease: boolean): void;

  // Writing

  /** Whether the selected part has a text that people write. */
  readonly canWrite: boolean;
  /** Whether that is already its own: the text is made by a step to undo. */
  readonly isWritten: boolean;
  needText(): CDocumentContentBase | null;
  /** The cursor has gone into a text of the drawing, or out of it. */
  enterText(text: CDocumentContentBase): void;
  leaveText(): void;
  /** The text with the cursor. */
  readonly text: CDocumentContentBase | null;
  isInText(x: number, y: number): boolean;

  /** What undo brings back. */
  getState(): object | null;
  setState(state: object | null): void;
}
