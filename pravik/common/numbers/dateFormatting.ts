/*
 * Turns a serial number into the text of a date, a time or a count of elapsed hours. A serial is
 * checked, split once into calendar and clock parts, and then the items of the section are walked
 * in order, each adding to one pending text that ends up in the list of runs. Year, month, day,
 * era and clock parts are worked out by helpers that only read the split date. The flags they
 * depend on, such as bDay, bTimePeriod and nElapsedPart, must be settled before formatting begins.
 */
import { methodsOf } from '../base/methods.ts';
import { type CalendarDate, eraCalendar, systemLongDate, toCalendar } from './calendars.ts';
import { type CultureInfo, findCulture } from './cultureTable.ts';
import { oNumFormatCache } from './formatCache.ts';
import type { NumFormat } from './NumFormat.ts';
import { createFill, type FormatRun, type PendingText } from './runs.ts';
import { type DateParts, isSerialDate, splitSerialDate } from './serialDates.ts';
import {
  FormatObjDateVal,
  numFormat_AmPm,
  numFormat_BuddhistYear,
  numFormat_DateSeparator,
  numFormat_Day,
  numFormat_DayOfWeek,
  numFormat_Era,
  numFormat_EraYear,
  numFormat_Hour,
  numFormat_Millisec,
  numFormat_Minute,
  numFormat_Month,
  numFormat_Second,
  numFormat_TimeSeparator,
  numFormat_Year,
} from './tokens.ts';

/**
 * A value with more figures than asked for keeps them all: 36 elapsed hours padded to one figure
 * stay "36".
 */
const pad = (value: number, length: number) => String(value).padStart(length, '0');

/** The last two figures of a year in two letters, the whole year in more. */
const yearText = (year: number, letters: number) => (letters <= 2 ? pad(year % 100, 2) : pad(year, 4));

/** The part of a section that shows dates and times. */
export const dateFormatting = methodsOf<NumFormat>()({
  _formatDateTime(serial: number, cultureInfo: CultureInfo): FormatRun[] {
    // What no date can show fills the cell, so that nobody takes it for one. Counted hours can be owed: no calendar shows them.
    const isCounted = this.nElapsedPart >= 0 && !this.bDate;
    if (!isSerialDate(isCounted ? Math.abs(serial) : serial)) return createFill();
    // The split works on the size alone; the sign is put back as text below. Passing nTimeUnit
    // lets the split round to the smallest unit shown, so 1.25 seconds can read 1.3.
    const date = splitSerialDate(Math.abs(serial), this.nTimeUnit);
    // The code's own locale decides on names, the reader's culture on separators.
    const names = findCulture(this.LCID) ?? cultureInfo;
    const counted = this.nCalendar ? toCalendar(date, this.nCalendar, names.Name) : null;
    const res: FormatRun[] = [];
    // Nobody owes 0:00.
    const partOf = (type: number, part: number): number =>
      this.aRawFormat.some((one) => one.type === type) ? part : 0;
    // Minutes and seconds count only if the code shows them, days and hours in any case. For
    // "[h]:mm", -0.0001 is 8.64 seconds, which nobody sees, so it reads "0:00" without a minus.
    // The sum is only compared with zero, so its mixed units do no harm.
    const minutes = partOf(numFormat_Minute, date.min) + partOf(numFormat_Second, date.sec + date.ms);
    const isOwed = serial < 0 && date.countDay + date.hour + minutes > 0;
    // A section that marks negatives in its own way gets no minus here: -1.5 in "[h]:mm;([h]:mm)"
    // is "(36:00)".
    const oCurText: PendingText = { text: isOwed && this.bAddMinusIfNes ? '-' : '' };
    const items =
      this.LCID === systemLongDate
        ? oNumFormatCache.get(cultureInfo.LongDatePattern).oPositiveFormat!.aRawFormat
        : this.aRawFormat;
    for (const item of items) {
      if (item.type === numFormat_DateSeparator) {
        const { DateSeparator } = cultureInfo;
        // The short name of a month may end with a dot of its own.
        if (DateSeparator !== '.' || !oCurText.text.endsWith('.')) oCurText.text += DateSeparator;
      } else if (item.type === numFormat_TimeSeparator) oCurText.text += cultureInfo.TimeSeparator;
      else if (item.type === numFormat_Millisec) {
        // Figures are cut here, not rounded: 640 ms in two places is "64", and in four places
        // "6400".
        const figures = pad(date.ms, 3).padEnd(Number(item.val), '0').slice(0, Number(item.val));
        oCurText.text += cultureInfo.NumberDecimalSeparator + this._showDigits(figures);
      } else if (item.type === numFormat_AmPm) {
        oCurText.text += halfDay(String(item.val), date.hour >= 12, names);
      } else if (item instanceof FormatObjDateVal) {
        oCurText.text += this._showDigits(this._getDatePart(item, date, counted, names));
      } else this._addLiteral(res, oCurText, item);
    }
    // Text still pending after the last item reaches the runs only through this call.
    this._CommitText(res, oCurText, '', null);
    return res;
  },

  _getDatePart(item: FormatObjDateVal, date: DateParts, counted: CalendarDate | null, names: CultureInfo): string {
    const letters = item.val;
    switch (item.type) {
      case numFormat_Year:
        return yearText(counted?.year ?? date.year, letters);
      case numFormat_BuddhistYear:
        return yearText(date.year + 543, letters);
      case numFormat_Month:
        return this._getMonth(letters, date, counted, names);
      case numFormat_Day:
        // Weekday names come from date.dayWeek even under another calendar, as only the number of
        // the day differs between calendars.
        if (letters <= 2) return pad(counted?.d ?? date.d, letters);
        return (letters === 3 ? names.AbbreviatedDayNames : names.DayNames)[date.dayWeek]!;
      case numFormat_DayOfWeek:
        return (letters <= 3 ? names.AbbreviatedDayNames : names.DayNames)[date.dayWeek]!;
      case numFormat_EraYear:
      case numFormat_Era:
        return this._getEra(item, date, names);
      default:
        return this._getTimePart(item, date);
    }
  },

  _getMonth(letters: number, date: DateParts, counted: CalendarDate | null, names: CultureInfo): string {
    // date.month counts from zero and the month of a converted date from one, so March is 2 in the
    // first and 3 in the second.
    if (letters <= 2) return pad(counted?.month ?? date.month + 1, letters);
    // Languages that bend their nouns say "5 мая" but "май 2024".
    const short = this.bDay ? names.AbbreviatedMonthGenitiveNames : names.AbbreviatedMonthNames;
    const long = this.bDay ? names.MonthGenitiveNames : names.MonthNames;
    // An empty or absent name from the calendar falls back on the culture's list.
    if (letters === 3) return counted?.shortMonthName || short[date.month]!;
    const name = counted?.monthName || long[date.month]!;
    // Five letters give the first character of the full name, "M" for March. It is taken as a code
    // point, so that a surrogate pair stays whole.
    return letters === 5 ? String.fromCodePoint(name.codePointAt(0)!) : name;
  },

  _getEra(item: FormatObjDateVal, date: DateParts, names: CultureInfo): string {
    // A code that names no calendar gets the one tied to its language, if there is one. Without
    // any, the era year is the plain four-figure year and the era itself is empty.
    const calendar = this.nCalendar || eraCalendar(names.LCID);
    const counted = calendar ? toCalendar(date, calendar, names.Name) : null;
    if (item.type === numFormat_EraYear) return counted ? pad(counted.year, item.val) : pad(date.year, 4);
    if (!counted) return '';
    if (item.val === 1) return counted.shortEra;
    return item.val === 2 ? String.fromCodePoint(counted.era.codePointAt(0) ?? 32) : counted.era;
  },

  _getTimePart({ type, val }: FormatObjDateVal, date: DateParts): string {
    // The comparison is by type, not by item, so a plain part of the elapsed type counts on too:
    // 1.52 in `[h]" hours, "h` is "36 hours, 36".
    const isElapsed = type === this.nElapsedPart;
    const length = isElapsed ? val : Math.min(val, 2);
    const hours = date.countDay * 24 + date.hour;
    if (type === numFormat_Hour) {
      // On a twelve-hour clock the remainder 0 reads 12, so hour 0 and hour 12 are both "12" and
      // hour 15 is "3". Elapsed hours are exempt.
      return pad(isElapsed ? hours : this.bTimePeriod ? date.hour % 12 || 12 : date.hour, length);
    }
    if (type === numFormat_Minute) return pad(isElapsed ? hours * 60 + date.min : date.min, length);
    if (type === numFormat_Second) return pad(isElapsed ? (hours * 60 + date.min) * 60 + date.sec : date.sec, length);
    return '';
  },
});

/** The text of a half-day for "AM/PM", "A/P" or the Chinese form. */
function halfDay(written: string, isAfternoon: boolean, names: CultureInfo): string {
  // Single letters and the Chinese form appear as written. Only the long Latin form asks the
  // culture for its own words, with "AM" and "PM" where it has none.
  const [morning, afternoon] = written.split('/') as [string, string];
  if (morning.length === 1) return isAfternoon ? afternoon : morning;
  if (morning === '上午') return isAfternoon ? afternoon : morning;
  return isAfternoon ? names.PMDesignator || 'PM' : names.AMDesignator || 'AM';
}
