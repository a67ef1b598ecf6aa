import {
  type CellFormat,
  type CultureInfo,
  cultureOf,
  g_oDefaultCultureInfo,
  NumFormatType,
  oNumFormatCache,
} from '../../../common/numbers/index.ts';
import { fractionSign } from './tableNumbers.ts';

/** Where numbers have blanks between thousands, so do pictures of them ("# ##0,00"). */
const blankBetweenThousands = /(?<=[#0])\s(?=[#0]{3}(?![#0]))/g;

/** The common code of a number's picture ("#.##0,00"), which has the signs of who wrote it. */
export function codeOfPicture(picture: string, culture: CultureInfo): string {
  const isCommon = fractionSign(picture, culture.NumberDecimalSeparator) === '.';
  const code = isCommon
    ? picture
    : picture.replace(/'[^']*'|[.,]/g, (part) => (part === ',' ? '.' : part === '.' ? ',' : part));
  return /^\s$/.test(culture.NumberGroupSeparator) ? code.replace(blankBetweenThousands, ',') : code;
}

/** The format that a picture of a number stands for. */
export const formatOfPicture = (picture: string, culture: CultureInfo): CellFormat =>
  oNumFormatCache.get(codeOfPicture(picture, culture), NumFormatType.WordFieldNumeric);

/** How numbers are written in a text of some language with this sign before fractions. */
export function cultureWith(decimal: string, language: number | null | undefined): CultureInfo {
  const known = [cultureOf(language), g_oDefaultCultureInfo].find((one) => one.NumberDecimalSeparator === decimal);
  const group = decimal === ',' ? '.' : ',';
  return known ?? { ...g_oDefaultCultureInfo, NumberDecimalSeparator: decimal, NumberGroupSeparator: group };
}

export function numberInPicture(
  number: number,
  picture: string,
  decimal: string,
  language: number | null | undefined,
): string {
  const culture = cultureWith(decimal, language);
  return formatOfPicture(picture, culture).formatToWord(number, undefined, culture);
}
