import { g_oDefaultCultureInfo } from '../numbers/culture.ts';
import { type CultureInfo, g_aCultureInfos } from '../numbers/cultureTable.ts';
import { g_oFormatParser } from '../numbers/FormatParser.ts';
import type { kwe_CTextOptions } from './kwe_CTextOptions.ts';

/** The culture by which the numbers and dates of a text are read. */
export function cultureOfText({ culture, decimal, group }: kwe_CTextOptions): CultureInfo {
  const own = g_aCultureInfos[culture] ?? g_oDefaultCultureInfo;
  const NumberDecimalSeparator = decimal || own.NumberDecimalSeparator;
  const wanted = group || own.NumberGroupSeparator;
  // One sign can't mean both.
  const other = NumberDecimalSeparator === ',' ? '.' : ',';
  return {
    ...own,
    NumberDecimalSeparator,
    NumberGroupSeparator: wanted === NumberDecimalSeparator ? other : wanted,
  };
}

/** Numbers of telephones, accounts and articles are texts: as numbers they would lose digits. */
const code = /^[+-]?0\d|^\+\d{6}|^\d{16}/;
/** A date says its year: "3-4" and "MAR1" are no dates, whoever reads them. */
const wholeDate = /\d{4}|\d\D+\d+\D+\d/;

/** The number and its format that a field holds; null for a text. */
export function importedValue(field: string, culture: CultureInfo): { value: number; format: string } | null {
  if (!/\d/.test(field)) return null;
  const parsed = g_oFormatParser.parse(field, culture);
  if (!parsed) return null;
  const { value, format, bDate, bTime } = parsed;
  const isKept = bDate ? wholeDate.test(field) : bTime || !code.test(field.trim());
  return isKept ? { value, format } : null;
}

/** Texts that were to stay texts elsewhere are formulas in files: ="007". */
export const importedText = (field: string): string => /^="([^"]*)"$/.exec(field)?.[1] ?? field;
