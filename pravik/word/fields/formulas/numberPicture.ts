import {
  type CellFormat,
  type CultureInfo,
  cultureOf,
  g_oDefaultCultureInfo,
  NumFormatType,
  oNumFormatCache,
} from '../../../common/numbers/index.ts';
import { fractionSign } from './tableNumbers.ts';

/**
 * What some countries write between thousands also stands in their pictures: "# ##0,00" and "#'##0.00". The blanks of
 * "000 000 00000" part a number in another way.
 */
const gaps = /(?<=[#0])[\s'’](?=[#0]{3}(?:[\s'’][#0]{3})*(?![\s'’]?[#0]))/g;

/** The common code of a number's picture ("#.##0,00"), which has the signs of who wrote it. */
export function codeOfPicture(picture: string, culture: CultureInfo): string {
  const isCommon = fractionSign(picture.replace(gaps, ''), culture.NumberDecimalSeparator) === '.';
  // Elsewhere, a blank is a text like any other.
  const hasBlanks = /^\s$/.test(culture.NumberGroupSeparator);
  const group = isCommon ? ',' : '.';
  const code = picture.replace(gaps, (gap) => (hasBlanks || gap.trim() ? group : gap));
  return isCommon ? code : code.replace(/'[^']*'|[.,]/g, (part) => (part === ',' ? '.' : part === '.' ? ',' : part));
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
