import {
  type CellFormat,
  type CultureInfo,
  cultureOf,
  g_oDefaultCultureInfo,
  NumFormatType,
  oNumFormatCache,
} from '../../../common/numbers/index.ts';
import { fractionSign } from './tableNumbers.ts';

/** The format that a picture of a number ("#.##0,00") stands for. It has the signs of who wrote it. */
export function formatOfPicture(code: string, decimal: string): CellFormat {
  const isCommon = fractionSign(code, decimal) === '.';
  const common = isCommon
    ? code
    : code.replace(/'[^']*'|[.,]/g, (part) => (part === ',' ? '.' : part === '.' ? ',' : part));
  return oNumFormatCache.get(common, NumFormatType.WordFieldNumeric);
}

/** How numbers are written in a text of some language with this sign before fractions. */
export function cultureWith(decimal: string, language: number | null | undefined): CultureInfo {
  const known = [cultureOf(language), g_oDefaultCultureInfo].find((one) => one.NumberDecimalSeparator === decimal);
  const group = decimal === ',' ? '.' : ',';
  return known ?? { ...g_oDefaultCultureInfo, NumberDecimalSeparator: decimal, NumberGroupSeparator: group };
}

export const numberInPicture = (
  number: number,
  code: string,
  decimal: string,
  language: number | null | undefined,
): string => formatOfPicture(code, decimal).formatToWord(number, undefined, cultureWith(decimal, language));
