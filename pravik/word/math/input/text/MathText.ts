/*
 * Pairs a string with the formatting it was written in, so that a layer of text can tell which
 * neighbours may be joined.
 */
import type { CTextPr } from '../../../../common/formatting/text/CTextPr.ts';
import type { TextStyleSource } from '../model.ts';
import { MathTextAdditionalData } from './MathTextAdditionalData.ts';

/** A piece of an equation's text with its formatting. A ready formatting is shared, not copied. */
export class MathText {
  text: string;
  additionalMathData: MathTextAdditionalData | undefined;

  constructor(text = '', source?: MathTextAdditionalData | TextStyleSource | CTextPr | null) {
    this.text = text;
    if (source) {
      this.additionalMathData = source instanceof MathTextAdditionalData ? source : new MathTextAdditionalData(source);
    }
  }

  GetText(): string {
    return this.text;
  }

  GetAdditionalData(): MathTextAdditionalData | undefined {
    return this.additionalMathData;
  }

  IsAdditionalDataEqual(other: MathTextAdditionalData | undefined): boolean {
    // Without own formatting the optional call gives undefined, so only another missing formatting
    // counts as equal; with own formatting a missing one does not.
    return this.additionalMathData?.IsStyleEqual(other) ?? !other;
  }
}
