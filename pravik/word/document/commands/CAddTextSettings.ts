import type { CTextPr } from '../../../common/formatting/text/CTextPr.ts';

/** How text comes to the cursor that nobody types. */
export class CAddTextSettings {
  private textPr: CTextPr | null = null;
  private isOutside = false;

  /** What its letters have beside the formatting at the cursor. */
  SetTextPr(textPr: CTextPr | null): void {
    this.textPr = textPr;
  }
  GetTextPr(): CTextPr | null {
    return this.textPr;
  }

  /** Whether what is typed next looks as before. */
  MoveCursorOutside(isOutside: boolean): void {
    this.isOutside = isOutside;
  }
  IsMoveCursorOutside(): boolean {
    return this.isOutside;
  }
}
