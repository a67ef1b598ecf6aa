import { getShortDateFormat } from './culture.ts';
import type { CultureInfo } from './cultureTable.ts';

// The numbers that built-in formats of Thai programs have in files, which don't tell their codes.

const date = 'date';
const codes: Readonly<Record<number, string>> = {
  ...{ 59: '0', 60: '0.00', 61: '#,##0', 62: '#,##0.00', 67: '0%', 68: '0.00%', 69: '# ?/?', 70: '# ??/??' },
  ...{ 71: date, 72: 'd-mmm-yy', 73: 'd-mmm', 74: 'mmm-yy', 75: 'h:mm', 76: 'h:mm:ss', 77: `${date} h:mm` },
  ...{ 78: 'mm:ss', 79: '[h]:mm:ss', 80: 'mm:ss.0' },
};

/** Thai digits, and years of the Buddhist calendar. */
const thai = '[$-D07041E]';

/** Thai readers see their own digits and years, all others the same number, date or time as usual. */
const codeOf = (code: string, culture: CultureInfo): string =>
  (culture.Name === 'th-TH' ? thai : '') + code.replace(date, getShortDateFormat(culture));

export const thaiFormats: Readonly<Record<number, (culture: CultureInfo) => string>> = {
  ...Object.fromEntries(
    Object.entries(codes).map(([id, code]) => [id, (culture: CultureInfo) => codeOf(code, culture)]),
  ),
  81: () => 'd/m/bb',
};
