import type { CParaPr } from '../paragraph/CParaPr.ts';
import type { CTextPr } from './CTextPr.ts';

/** Formatting that was picked up from one text to be applied to another. */
export class CTextFormattingPasteData {
  readonly TextPr: CTextPr | null;
  readonly ParaPr: CParaPr | null;

  constructor(textPr: CTextPr | null = null, paraPr: CParaPr | null = null) {
    this.TextPr = textPr;
    this.ParaPr = paraPr;
  }
}
