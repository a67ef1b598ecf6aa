import { withLatinFigures } from '#pravik/common/numbers/latinDigits.ts';
import { htmlEncode } from '../core/markup.ts';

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
    return Number.parseFloat(withLatinFigures(String(text)).replace(/[,٫]/, '.'));
  },

  encodeSurrogateChar: (codePoint: number): string => String.fromCodePoint(codePoint),

  /** The number with enough fillers on its left to fill the places. */
  fixedDigits: (value: number | string, places: number, filler = '0'): string => String(value).padStart(places, filler),
};
