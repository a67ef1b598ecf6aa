import type { OdfPackage } from '../base/OdfPackage.ts';

const secondsPerDay = 86_400;
/** Days between the two days from which programs count. */
const daysTo1904 = 1462;
/** Before it, both formats count differently: one of them has a day more in 1900. */
const firstCommonDay = 61;

/** Some programs count days from 1904 on. */
export const isFrom1904 = (pack: OdfPackage): boolean =>
  pack
    .body('office:spreadsheet')
    .child('table:calculation-settings')
    ?.child('table:null-date')
    ?.get('table:date-value')
    ?.startsWith('1904') ?? false;

/** The number of a day, with its time as a part of one. */
export function serialOf(value: string, from1904: boolean): number | undefined {
  const parts = /^(-?\d+)-(\d\d)-(\d\d)(?:[T ](\d\d):(\d\d)(?::(\d\d(?:\.\d+)?))?)?/.exec(value);
  if (!parts) return undefined;
  const [year = 0, month = 0, day = 0, hours = 0, minutes = 0, seconds = 0] = parts
    .slice(1)
    .map((part) => Number(part ?? 0));
  const days = Math.round((Date.UTC(year, month - 1, day) - Date.UTC(1899, 11, 30)) / (secondsPerDay * 1000));
  // No calendar reaches so far.
  if (Number.isNaN(days)) return undefined;
  const own = from1904 ? days - daysTo1904 : days > 0 && days < firstCommonDay ? days - 1 : days;
  return own + (hours * 3600 + minutes * 60 + seconds) / secondsPerDay;
}

/**
 * What is written for a day before the first one that sheets count: its text, unless that leaves the century open. The
 * day zero stands for none, where there is but a time.
 */
export function earlyDate(value: string, shown: string, from1904: boolean): string | undefined {
  const isEarly = value.slice(0, 10) < (from1904 ? '1904-01-01' : '1900-01-01') && !value.startsWith('1899-12-30');
  if (!isEarly || !value) return undefined;
  return shown.includes(String(Number.parseInt(value, 10))) ? shown : value;
}

export function durationOf(value: string): number | undefined {
  const parts = /^(-?)P(?:(\d+)D)?T?(?:(\d+)H)?(?:(\d+)M)?(?:(\d+(?:[.,]\d+)?)S)?/.exec(value);
  if (!parts) return undefined;
  const [days = 0, hours = 0, minutes = 0, seconds = 0] = parts
    .slice(2)
    .map((part) => Number((part ?? '0').replace(',', '.')));
  return (days + (hours * 3600 + minutes * 60 + seconds) / secondsPerDay) * (parts[1] ? -1 : 1);
}
