import { c_oKweNumberingFormat as numberFormat } from '../../common/base/codes/numberingFormats.ts';
import { dateToSerial, g_aCultureInfos, NumFormatType, oNumFormatCache } from '../../common/numbers/index.ts';
import { IntToNumberFormat } from '../numbering/formats/IntToNumberFormat.ts';

const digits = 15;
const secondsPerDay = 86_400;
export const englishUS = 1033;

/** Parts of a moment as they stand on a clock: the month counts from 0. */
export interface ClockTime {
  year: number;
  month: number;
  day: number;
  hours: number;
  minutes: number;
  seconds: number;
}

export const universalTime = (date: Date): ClockTime => ({
  year: date.getUTCFullYear(),
  month: date.getUTCMonth(),
  day: date.getUTCDate(),
  hours: date.getUTCHours(),
  minutes: date.getUTCMinutes(),
  seconds: date.getUTCSeconds(),
});

export const localTime = (date: Date): ClockTime => ({
  year: date.getFullYear(),
  month: date.getMonth(),
  day: date.getDate(),
  hours: date.getHours(),
  minutes: date.getMinutes(),
  seconds: date.getSeconds(),
});

/** How years, months and days of Asia are asked for: in Chinese words, by Japan's eras, and by the Buddhist calendar. */
const asianParts =
  /'[^']*'|"[^"]*"|(E{2,4})(?=\s*年)|(O)(?=\s*月)|(A)(?=\s*日)|(?<=星期|[周週])(W)|(?<![a-z])(?:(g{1,3}e{1,2})(?=\s*[年./-])|(a{3,4})|(b{4}|b{2}))(?![a-z])/gu;

/** The code of a date with such parts written out. */
function writeAsianParts(code: string, { year, month, day }: ClockTime, serial: number): string {
  const counted = (number: number): string => IntToNumberFormat(number, numberFormat.ChineseCountingThousand);
  const japanese = (part: string): string => oNumFormatCache.get(`[$-411]${part}`).formatToWord(serial);
  return code.replace(
    asianParts,
    (piece, chineseYear, chineseMonth, chineseDay, weekday, era, japaneseDay, buddhist) => {
      if (chineseYear) {
        const digits = String(year).slice(chineseYear.length < 4 ? -2 : 0);
        return Array.from(digits, (digit) => '〇一二三四五六七八九'[Number(digit)]).join('');
      }
      if (chineseMonth) return counted(month + 1);
      if (chineseDay) return counted(day);
      if (weekday) return '日一二三四五六'[new Date(Date.UTC(year, month, day)).getUTCDay()]!;
      if (era || japaneseDay) return `'${japanese(piece)}'`;
      return buddhist ? `'${String(year + 543).slice(-buddhist.length)}'` : piece;
    },
  );
}

/** A backslash says that the sign behind it is no letter of the code: "d.\ MMMM". */
export const withoutBackslashes = (code: string): string =>
  code.replace(/('[^']*')|\\([^'])/gu, (_all, quoted?: string, sign?: string) => quoted ?? `'${sign}'`);

/** A moment in the words of a language, as the format code of a field or of a date control says. */
export function dateText(code: string, time: ClockTime, language: number | null | undefined): string {
  if (!code) return '';
  const day = dateToSerial(time.year, time.month, time.day);
  if (day === null) return '';
  const serial = day + (time.hours * 3600 + time.minutes * 60 + time.seconds) / secondsPerDay;
  const culture = g_aCultureInfos[language ?? englishUS] ?? g_aCultureInfos[englishUS];
  return oNumFormatCache
    .get(writeAsianParts(withoutBackslashes(code), time, day), NumFormatType.WordFieldDate)
    .formatToWord(serial, digits, culture);
}
