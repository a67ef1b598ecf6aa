import { c_oKweNumberingFormat } from '../../../common/base/codes/numberingFormats.ts';
import { KweWord } from '../../../common/base/namespaces.ts';

/** What lists know of writing numbers. */
interface NumberForms {
  Numbering_Number_To_Roman(number: number, isLower: boolean): string;
  Numbering_Number_To_Alpha(number: number, isLower: boolean): string;
}

/** The number of a note as it is written. */
export function numberText(number: number, format: number): string {
  const forms = KweWord as unknown as NumberForms;
  switch (format) {
    case c_oKweNumberingFormat.LowerRoman:
    case c_oKweNumberingFormat.UpperRoman:
      return forms.Numbering_Number_To_Roman(number, format === c_oKweNumberingFormat.LowerRoman);
    case c_oKweNumberingFormat.LowerLetter:
    case c_oKweNumberingFormat.UpperLetter:
      return forms.Numbering_Number_To_Alpha(number, format === c_oKweNumberingFormat.LowerLetter);
    default:
      return String(number);
  }
}
