/*
 * Writes a number in Roman numerals, in letters or in digits, depending on the format; each pair
 * of cases shares one call, whose second argument asks for lower case.
 */
import { c_oKweNumberingFormat } from '../../../common/base/codes/numberingFormats.ts';
import { Numbering_Number_To_Alpha, Numbering_Number_To_Roman } from '../../numbering/formats/numerals.ts';

/** The number of a note as it is written. */
export function numberText(number: number, format: number): string {
  switch (format) {
    case c_oKweNumberingFormat.LowerRoman:
    case c_oKweNumberingFormat.UpperRoman:
      return Numbering_Number_To_Roman(number, format === c_oKweNumberingFormat.LowerRoman);
    case c_oKweNumberingFormat.LowerLetter:
    case c_oKweNumberingFormat.UpperLetter:
      return Numbering_Number_To_Alpha(number, format === c_oKweNumberingFormat.LowerLetter);
    // Formats without a case above come out as plain digits.
    default:
      return String(number);
  }
}
