import { getShortDateFormat } from './culture.ts';
import type { CultureInfo } from './cultureTable.ts';

// The numbers that built-in dates and times of East Asia have in files, which seldom tell their codes. Each of these cultures
// has eight codes, which share the numbers in nearly the same way.

const places: Readonly<Record<number, number>> = {
  ...{ 27: 0, 28: 1, 29: 1, 30: 2, 31: 3, 32: 4, 33: 5, 34: 6, 35: 7, 36: 0 },
  ...{ 50: 0, 51: 1, 52: 6, 53: 7, 54: 1, 55: 6, 56: 7, 57: 0, 58: 1 },
};

const codes: Readonly<Record<string, readonly string[]>> = {
  ja: [
    ...[
      '[$-411]ge.m.d',
      '[$-411]ggge"年"m"月"d"日"',
      'm/d/yy',
      'yyyy"年"m"月"d"日"',
      'h"時"mm"分"',
      'h"時"mm"分"ss"秒"',
    ],
    ...['yyyy"年"m"月"', 'm"月"d"日"'],
  ],
  ko: [
    ...['yyyy"年" mm"月" dd"日"', 'mm-dd', 'mm-dd-yy', 'yyyy"년" mm"월" dd"일"', 'h"시" mm"분"', 'h"시" mm"분" ss"초"'],
    ...['yyyy-mm-dd', 'yyyy-mm-dd'],
  ],
  zh: [
    ...['yyyy"年"m"月"', 'm"月"d"日"', 'm-d-yy', 'yyyy"年"m"月"d"日"', 'h"时"mm"分"', 'h"时"mm"分"ss"秒"'],
    ...['上午/下午h"时"mm"分"', '上午/下午h"时"mm"分"ss"秒"'],
  ],
  traditional: [
    ...['[$-404]e/m/d', '[$-404]e"年"m"月"d"日"', 'm/d/yy', 'yyyy"年"m"月"d"日"', 'hh"時"mm"分"', 'hh"時"mm"分"ss"秒"'],
    ...['上午/下午hh"時"mm"分"', '上午/下午hh"時"mm"分"ss"秒"'],
  ],
};

function codeOf(id: number, culture: CultureInfo): string {
  const language = /^zh-(TW|HK|MO)/.test(culture.Name) ? 'traditional' : culture.Name.slice(0, 2);
  const own = codes[language];
  // Elsewhere they are plain dates and times.
  if (!own) return id >= 32 && id <= 35 ? 'h:mm:ss' : getShortDateFormat(culture);
  if (language === 'zh' && (id === 52 || id === 53)) return own[id - 52]!;
  return own[places[id]!]!;
}

export const eastAsianFormats: Readonly<Record<number, (culture: CultureInfo) => string>> = Object.fromEntries(
  Object.keys(places).map((id) => [id, (culture: CultureInfo) => codeOf(Number(id), culture)]),
);
