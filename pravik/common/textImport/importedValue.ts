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

/** Numbers of telephones, accounts and articles are texts: as numbers they would lose digits. Programs write 1E+05, not 1E5. */
const code = /^[+-]?0\d|^\+\d{6}|^\d{16}|^\d+E\d+$/i;
/** With dots, the day comes first in every country. */
const dottedDate = /^(\d{1,2})\.(\d{1,2})\.(\d{4})(?=\s|$)/;
/** A date says its year: "3-4" and "MAR1" are no dates, whoever reads them. */
const wholeDate = /\d{4}|\d\D+\d+\D+\d/;

const leadingZero = /^0\d+$/;
/**
 * Columns of codes, such as those of towns, and how many digits these have: where some begin with a zero and are texts, the
 * others are texts, too. Else they would be sorted and found apart.
 */
export function codeColumns(rows: Iterable<readonly string[]>): ReadonlyMap<number, number> {
  const columns = new Map<number, number>();
  for (const fields of rows)
    for (let column = 0; column < fields.length; column++) {
      const field = fields[column]!;
      if (field.charCodeAt(0) === 0x30 && !columns.has(column) && leadingZero.test(field))
        columns.set(column, field.length);
    }
  return columns;
}

/** The number and its format that a field holds; null for a text. In a column of codes, these have `digits`. */
export function importedValue(
  field: string,
  culture: CultureInfo,
  digits?: number,
): { value: number; format: string } | null {
  if (!/\d/.test(field) || (field.length === digits && !/\D/.test(field))) return null;
  const parsed = g_oFormatParser.parse(field.trim().replace(dottedDate, '$3-$2-$1'), culture);
  if (!parsed) return null;
  const { value, format, bDate, bTime } = parsed;
  const isKept = bDate ? wholeDate.test(field) : bTime || !code.test(field.trim());
  return isKept ? { value, format } : null;
}

/** Texts that were to stay texts elsewhere are formulas in files: ="007". */
export const importedText = (field: string): string => /^="([^"]*)"$/.exec(field)?.[1] ?? field;
