import { withLatinDigits } from '#pravik/common/numbers/latinDigits.ts';
import { htmlEncode } from '../core/markup.ts';

/** Blanks and apostrophes only part thousands; a comma or a point does so before the other one, or where it comes again. */
const thousandsSigns = /(?<=\d)[ '’٬](?=\d{3}(?!\d))/g;
const thousands = /^\s*[-+]?\d{1,3}([.,])\d{3}(?:(?:\1\d{3})+(?!\d)|(?=(?!\1)[.,٫]\d))/;

/** The helpers for texts, as `Common.Utils.String`. */
export const strings = {
  htmlEncode,

  /** Puts the values where the pattern says "{0}", "{1}" … */
  format(pattern: string, ...values: unknown[]): string {
    return pattern.replace(/\{(\d+)\}/g, (place, index) =>
      Number(index) in values ? String(values[Number(index)]) : place,
    );
  },

  /** The number at the start of a text, in any digits; a unit may follow, and the decimal sign may be a comma. */
  parseFloat(text: string | number): number {
    if (typeof text === 'number') return text;
    const plain = withLatinDigits(text)
      .replace(thousandsSigns, '')
      .replace(thousands, (digits) => digits.replace(/[.,]/g, ''));
    return Number.parseFloat(plain.replace(/[,٫]/, '.'));
  },

  encodeSurrogateChar: (codePoint: number): string => String.fromCodePoint(codePoint),

  /** The number with enough fillers on its left to fill the places. */
  fixedDigits: (value: number | string, places: number, filler = '0'): string => String(value).padStart(places, filler),
};
