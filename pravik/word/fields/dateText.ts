import { dateToSerial, g_aCultureInfos, NumFormatType, oNumFormatCache } from '../../common/numbers/index.ts';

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

/** A moment in the words of a language, as the format code of a field or of a date control says. */
export function dateText(code: string, time: ClockTime, language: number | null | undefined): string {
  if (!code) return '';
  const day = dateToSerial(time.year, time.month, time.day);
  if (day === null) return '';
  const serial = day + (time.hours * 3600 + time.minutes * 60 + time.seconds) / secondsPerDay;
  const culture = g_aCultureInfos[language ?? englishUS] ?? g_aCultureInfos[englishUS];
  return oNumFormatCache.get(code, NumFormatType.WordFieldDate).formatToWord(serial, digits, culture);
}
