import { withoutGreekAccents } from '../base/greekAccents.ts';
import { g_oDefaultCultureInfo, getShortDateFormat, getShortDateMonthFormat } from './culture.ts';
import type { CultureInfo } from './cultureTable.ts';
import type { ParsedText } from './FormatParser.ts';
import { dateToSerial, splitSerialDate } from './serialDates.ts';

// Dates and times as people type them: figures in the order of their culture, months by name, a time behind or alone.

/** Years of two figures lie in the hundred years that end here. */
const lastShortYear = 2029;

export function readYear(text: string): number | null {
  if (text.length > 2) return text.length === 4 ? Number(text) : null;
  const year = 2000 + Number(text);
  return year > lastShortYear ? year - 100 : year;
}

/** The names of the months in small letters, by the list of the culture: files have hundreds of thousands of words. */
const knownMonths = new WeakMap<readonly string[], ReadonlyMap<string, number>>();
const plainMonth = (word: string): string => withoutGreekAccents(word.toLowerCase().replace(/\.$/, ''));

function monthsOf(culture: CultureInfo): ReadonlyMap<string, number> {
  const known = knownMonths.get(culture.MonthNames);
  if (known) return known;
  const months = new Map<string, number>();
  const { MonthNames, MonthGenitiveNames, AbbreviatedMonthNames, AbbreviatedMonthGenitiveNames } = culture;
  for (const names of [MonthNames, MonthGenitiveNames, AbbreviatedMonthNames, AbbreviatedMonthGenitiveNames])
    for (const [month, name] of names.entries()) if (!months.has(plainMonth(name))) months.set(plainMonth(name), month);
  // Many write it so where calendars have three letters.
  const september = months.get('sep');
  if (september !== undefined && !months.has('sept')) months.set('sept', september);
  knownMonths.set(MonthNames, months);
  return months;
}

/** The month that a word names in the culture, counted from 0, or -1. */
export const findMonth = (word: string, culture: CultureInfo): number => monthsOf(culture).get(plainMonth(word)) ?? -1;

/**
 * Whether a word is a month where people write its day as a number with a period before it: "1. Mai". A shortened one has a period
 * behind it, too: alone, "pro" and "svi" are Czech and Croatian words.
 */
export const isMonthBehindDay = (word: string, culture: CultureInfo): boolean =>
  /d\. mmmm/.test(culture.LongDatePattern) &&
  (word.endsWith('.')
    ? findMonth(word, culture) >= 0
    : isAmong([...culture.MonthNames, ...culture.MonthGenitiveNames], word));

interface TypedTime {
  /** The time as a part of a day. */
  value: number;
  format: string;
}

/** Minutes, or none, and seconds with their parts, or none. */
const raceTime = /^([+-]?)(?:(\d{1,4}):(?=\d\d?(?!\d)))?(\d{1,3})([.,]\d{1,3})?$/;

/** A time among those of a race, where "59.87" are seconds and "1:30" are no hours: with all that tells it from others. */
export function withMinutes(text: string): string {
  const [, sign, minutes, seconds, parts = '.0'] = raceTime.exec(text.trim()) ?? [];
  if (!seconds) return text;
  if (minutes) return `${sign}${minutes}:${seconds}${parts}`;
  return `${sign}${Math.floor(Number(seconds) / 60)}:${Number(seconds) % 60}${parts}`;
}

/** Hundredths stand in all times of a race: rounded, two runners would have the same one, and columns are seen alike. */
const placesOf = (parts = ''): string => parts && `.${'0'.repeat(Math.max(2, parts.length - 1))}`;

function readTime(text: string, culture: CultureInfo): TypedTime | null {
  // Where parts of a second stand behind two figures, these are minutes and seconds.
  const [, all, ofMinute] = /^(\d{1,4}):(\d{1,2}[.,]\d{1,3})$/.exec(text) ?? [];
  if (all) return readTime(`${Math.floor(Number(all) / 60)}:${Number(all) % 60}:${ofMinute}`, culture);
  const match = /^(?:(\d{1,4}):(\d{1,2})(?::(\d{1,2})([.,]\d{1,3})?)?|(\d{1,2}))(?:(\s*)([^\d\s:].*))?$/.exec(text);
  if (!match) return null;
  const [, hours = match[5]!, minutes, seconds, parts, hoursAlone, blank, half] = match;
  let hour = Number(hours);
  if (hoursAlone && !half) return null;
  // "2a" is a class, a flat or a part, and no hour.
  if (half?.length === 1 && !blank) return null;
  if (half) {
    // "p.m.", "p. m." and "PM" are the same.
    const plain = (word: string): string => word.toLowerCase().replace(/[.\s]/g, '');
    const word = plain(half);
    const isAfternoon = ['pm', 'p', plain(culture.PMDesignator)].includes(word);
    if (!isAfternoon && !['am', 'a', plain(culture.AMDesignator)].includes(word)) return null;
    if (hour > 12) return null;
    hour = (hour % 12) + (isAfternoon ? 12 : 0);
  }
  if (Number(minutes ?? 0) > 59 || Number(seconds ?? 0) > 59) return null;
  const value =
    (hour * 3600 + Number(minutes ?? 0) * 60 + Number(seconds ?? 0) + Number(`0.${parts?.slice(1) ?? 0}`)) / 86400;
  if (half) return { value, format: `${seconds ? 'h:mm:ss' : 'h:mm'}${placesOf(parts)} AM/PM` };
  if (parts) return { value, format: `${hour > 23 ? '[h]:mm' : hour > 0 ? 'h:mm' : 'mm'}:ss${placesOf(parts)}` };
  return { value, format: hour > 23 ? '[h]:mm:ss' : seconds ? 'h:mm:ss' : 'h:mm' };
}

interface TypedDate {
  serial: number;
  format: string;
}

/** A year that two figures can't tell from another one is shown with all four: 1912 would be read as 2012. */
const withWholeYear = (format: string, year: number): string =>
  readYear(String(year).slice(-2)) === year ? format : format.replace(/(?<!y)yy(?!y)/, 'yyyy');

function createDate(year: number | null, month: number, day: number, format: string): TypedDate | null {
  if (year === null) return null;
  const serial = dateToSerial(year, month, day);
  return serial === null ? null : { serial, format: withWholeYear(format, year) };
}

/** "29 February" is a day, if not of this year: as a month of 2029 it would be sorted and counted wrong, and look the same. */
const canBeDay = (day: number): boolean => day >= 1 && day <= 31;

/** The format of a month that was typed with its day or its year: in East Asia, months have figures and signs, not names. */
export function getTypedMonthFormat(
  withDay: boolean,
  withYear: boolean,
  culture: CultureInfo = g_oDefaultCultureInfo,
): string {
  const monthSign = /[月월]$/.exec(culture.MonthNames[0]!)?.[0];
  if (!monthSign) return getShortDateMonthFormat(withDay, withYear, culture);
  const [yearSign, daySign, gap] = monthSign === '월' ? ['년', '일', ' '] : ['年', '日', ''];
  return `${withYear ? `yyyy"${yearSign}"${gap}` : ''}m"${monthSign}"${withDay ? `${gap}d"${daySign}"` : ''}`;
}

/** Whether dates in words have the day before their month: 3 April 2027. */
const dayBeforeMonth = /(?<!d)dd?(?!d)\P{L}*mmmm/u;

/** Reads figures apart by one kind of separator, such as "31.12.2024" or "2024-12-31". */
function readFigures(text: string, culture: CultureInfo): TypedDate | null {
  const match = /^(\d{1,4})([^\d\s]|\. ?)(\d{1,4})(?:\2(\d{1,4}))?\.?$/.exec(text);
  const separator = match?.[2]?.trim();
  if (!match || (separator !== '/' && separator !== '-' && separator !== culture.DateSeparator)) return null;
  const figures = [match[1]!, match[3]!, ...(match[4] ? [match[4]] : [])];
  let order = culture.ShortDatePattern.replace(/[01]/g, 'd').replace(/[23]/g, 'm').replace(/[45]/g, 'y');
  // Where the year comes first by rule, as in Sweden and South Africa, who writes it last or not at all does so as in words. So does
  // who writes it short, but for dashes where rules have them.
  const isLikeWords = order === 'ymd' && dayBeforeMonth.test(culture.LongDatePattern);
  if (figures.length === 2) {
    // Two figures are a day and a month of this year, or else a month with its year.
    const isYearFirst = order.startsWith('y') && separator === '/' && culture.DateSeparator === '/';
    // Orders and files have numbers such as 4711/12.
    if (isYearFirst && /^(?:19|20)\d\d$/.test(figures[0]!)) figures.reverse();
    // "05-24" is the end of a date that begins with its year.
    order = isLikeWords && separator === '/' ? 'dm' : order.replace('y', '');
    const thisYear = new Date().getFullYear();
    const [first, second] = [Number(figures[0]), Number(figures[1])];
    const [day, month] = order === 'dm' ? [first, second] : [second, first];
    const date = createDate(thisYear, month - 1, day, getTypedMonthFormat(true, false, culture));
    if (date || first < 1 || first > 12 || (order === 'md' && canBeDay(day))) return date;
    return createDate(readYear(figures[1]!), first - 1, 1, getTypedMonthFormat(false, true, culture));
  }
  // A whole year stands where it is written; the month and the day keep their order.
  if (figures[0]!.length > 2) order = 'ymd';
  else if (figures[2]!.length > 2) order = isLikeWords ? 'dmy' : `${order.replace('y', '')}y`;
  const figure = (part: string) => figures[order.indexOf(part)]!;
  if (figure('d').length > 2 || figure('m').length > 2) return null;
  const dateIn = (year: string, month: string, day: string): TypedDate | null =>
    createDate(readYear(year), Number(month) - 1, Number(day), getShortDateFormat(culture));
  const [first, second, third] = figures as [string, string, string];
  const mayEndInYear = isLikeWords && first.length < 3 && (separator === '/' || culture.DateSeparator !== '-');
  return (mayEndInYear ? dateIn(third, second, first) : null) ?? dateIn(figure('y'), figure('m'), figure('d'));
}

const hasYear = /(?<!\d)\d{4}(?!\d)|\d\D\d+\D\d/;

/** "5 de mayo de 2024", "5 мая 2024 г.": without the words that a whole date has in the culture beside its month. */
function withoutFillers(text: string, { LongDatePattern, MonthNames, MonthGenitiveNames }: CultureInfo): string {
  const before = MonthGenitiveNames[0]!.endsWith(` ${MonthNames[0]}`) ? MonthGenitiveNames[0]!.split(' ')[0]! : '';
  if ((!before && !LongDatePattern.includes('"')) || !hasYear.test(text)) return text;
  const fillers = Array.from(LongDatePattern.matchAll(/"([^"]+)"/g), ([, word]) => word!.trim());
  return text
    .split(/\s+/)
    .filter((word) => word.toLowerCase() !== before && !fillers.includes(word.toLowerCase()))
    .join(' ');
}

/** Months of two words, such as "Tháng 12", as one: their number behind a sign that no name has. */
function withShortMonths(text: string, culture: CultureInfo): string {
  if (!culture.MonthNames[11]!.includes(' ')) return text;
  const lower = text.toLowerCase();
  for (let month = 11; month >= 0; month--) {
    const name = culture.MonthNames[month]!.toLowerCase();
    const place = lower.indexOf(name);
    if (place >= 0) return `${text.slice(0, place)} #${month} ${text.slice(place + name.length)}`;
  }
  return text;
}

/** What makes a day the first or the 27th one: "1er mai", "1º de maio de 2027", "March 27th", "2nd of May". */
const ordinalSign = /(?<=(?:^|\s)\d{1,2})(?:er|[º°]|(?:st|nd|rd|th)(?: of)?)(?=[\s,]|$)/i;

/** Reads a date whose month is a word: "5 May 2024", "May 5, 2024", "2024 May 5", "5-May", "May 2024". */
function readWords(text: string, culture: CultureInfo): TypedDate | null {
  const plain = text.replace(ordinalSign, '');
  const parts = withShortMonths(plain, culture)
    .split(/[\s,،/-]+|(?<=\d)\.\s*|(?<=\p{L})\.(?=\d)|(?<=\d)(?=\p{L})|(?<=\p{L})(?=\d)/u)
    .filter((part) => part);
  const monthOf = (part: string): number => (part.startsWith('#') ? Number(part.slice(1)) : findMonth(part, culture));
  if (parts.length === 3 && /^\d{4}$/.test(parts[0]!)) parts.push(parts.shift()!);
  const word = parts.findIndex((part) => monthOf(part) >= 0);
  if (word < 0 || word > 1 || parts.length < 2 || parts.length > 3) return null;
  const month = monthOf(parts[word]!);
  const figures = parts.filter((_, index) => index !== word);
  if (!figures.every((figure) => /^\d{1,4}$/.test(figure))) return null;
  const [first, second] = figures as [string, string?];
  if (second !== undefined) {
    if (first.length > 2) return null;
    return createDate(readYear(second), month, Number(first), getShortDateMonthFormat(true, true, culture));
  }
  // "Dec-24" is a month of a year where days stand before months.
  const isYear =
    first.length > 2 || (word === 0 && first.length === 2 && plain === text && /^[01]/.test(culture.ShortDatePattern));
  const day = isYear ? 0 : Number(first);
  const date = createDate(new Date().getFullYear(), month, day, getShortDateMonthFormat(true, false, culture));
  if (date || canBeDay(day)) return date;
  return createDate(readYear(first), month, 1, getShortDateMonthFormat(false, true, culture));
}

/** The years before the first one of each Japanese era. */
const eras: Readonly<Record<string, number>> = { 明治: 1867, 大正: 1911, 昭和: 1925, 平成: 1988, 令和: 2018 };
const eastAsianDate =
  /^(?:(明治|大正|昭和|平成|令和)?\s*(\d{1,4}|元)\s*[年년]\s*)?(\d{1,2})\s*[月월]\s*(\d{1,2})\s*[日일]/;
const eastAsianTime = /(\d{1,2})\s*[時时시]\s*(\d{1,2})\s*[分분](?:\s*(\d{1,2})\s*[秒초])?$/;
/** There, the half of the day stands before its hour. */
const eastAsianHalf = /(?:(午前|上午|오전)|午後|下午|오후)\s*(\d{1,2}:\d{1,2}(?::\d{1,2})?)$/;

const eastAsianMonth = /^(明治|大正|昭和|平成|令和)?\s*(\d{1,4}|元)\s*([年년])\s*(\d{1,2})\s*([月월])$/;

function readEraYear(era: string | undefined, text: string): number | null {
  const year = text === '元' ? 1 : Number(text);
  return era ? eras[era]! + year : readYear(text);
}

/** "R9.1.3" and "H31/4/30", as people in Japan shorten the era. Elsewhere, parts have such numbers, and screws begin with M. */
const shortEraDate = /^([TSHR])(\d{1,2})([./])(\d{1,2})\3(\d{1,2})$/i;

function readShortEra(text: string): TypedDate | null {
  const [, letter, year, , month, day] = shortEraDate.exec(text) ?? [];
  if (!letter) return null;
  const firstYear = Object.values(eras)['MTSHR'.indexOf(letter.toUpperCase())]!;
  return createDate(firstYear + Number(year), Number(month) - 1, Number(day), '[$-411]ge\\.m\\.d');
}

/** "2024年5月17日 15時30分" as figures, for which the order of the culture does not count. */
function readSigns(text: string): string {
  return text
    .replace(eastAsianDate, (_, era: string | undefined, year: string | undefined, month: string, day: string) =>
      [year ? readEraYear(era, year) : new Date().getFullYear(), month, day].join('-'),
    )
    .replace(eastAsianTime, (_, ...[hour, minute, second]: string[]) =>
      [hour, minute, ...(second ? [second] : [])].join(':'),
    )
    .replace(eastAsianHalf, (_, morning: string | undefined, time: string) => ` ${time} ${morning ? 'AM' : 'PM'}`)
    .trim();
}

/** A whole date with signs shows them in its cell, too; null for any other text. */
function signsFormat(text: string): string | null {
  const [date, era, year] = eastAsianDate.exec(text) ?? [];
  if (date !== text) return null;
  const isKorean = text.endsWith('일');
  const [yearSign, monthSign, daySign] = isKorean ? '년월일' : '年月日';
  const parts = [`m"${monthSign}"`, `d"${daySign}"`];
  if (year) parts.unshift(`${era ? '[$-411]ggge' : 'yyyy'}"${yearSign}"`);
  return parts.join(isKorean ? ' ' : '');
}

/** "7.30pm" and "7.30 p.m." are times wherever people write them. */
const halfDayWithPoint = /(?<=^|\s)(\d{1,2})\.(\d{2})(?=\s*[ap]\.?\s?m\.?$)/i;

/** Some cultures write "13.30": a time at the end of the text, with the colons of all others. */
export function withColons(text: string, { TimeSeparator }: CultureInfo): string {
  if (TimeSeparator === ':') return text.replace(halfDayWithPoint, '$1:$2');
  const own = `\\${TimeSeparator}`;
  const time = new RegExp(`(^|\\s)(\\d{1,4})${own}(\\d{2})(?:${own}(\\d{2}))?(?=(?:,\\d+)?\\D*$)`, 'u');
  return text.replace(time, (_, before: string, hours: string, minutes: string, seconds?: string) =>
    [before + hours, minutes, ...(seconds ? [seconds] : [])].join(':'),
  );
}

/** "January 5, 2027", "5. Jan", "5 de enero de 2027": these show what was typed. */
const dayAndMonth =
  /^(?:\p{L}+\.? \d{1,2}|(?:\p{L}{2,3} )?\d{1,2}\.?(?: \p{L}{2,3})? \p{L}+\.?)(?:,?(?: \p{L}{2,3})? \d{4})?$/u;

/** Behind a day of the week, these are hours ("Mon 9-5"), or "Fr." is a price in francs. */
const hoursOrPrice = /^\d+[-.]\d+$/;

const isAmong = (names: readonly string[], word: string): boolean =>
  names.some((name) => plainMonth(name) === plainMonth(word));

/** The format that shows a date as it was typed. */
function formatAsTyped(text: string, culture: CultureInfo, isWhole: boolean): string {
  const { MonthNames, MonthGenitiveNames, AbbreviatedMonthNames, AbbreviatedMonthGenitiveNames } = culture;
  return text.replace(/(\p{L}+)(\.?)|\d+/gu, (part, word: string | undefined, point: string) => {
    if (!word) return part.length === 4 ? 'yyyy' : 'd';
    const month = findMonth(word, culture);
    if (month < 0) return `"${part}"`;
    // "May" is both.
    const isShort = isAmong(AbbreviatedMonthNames, word) && !isWhole;
    if (!isShort && isAmong([...MonthNames, ...MonthGenitiveNames], word)) return `mmmm${point}`;
    return AbbreviatedMonthGenitiveNames[month]!.endsWith('.') ? 'mmm' : `mmm${point}`;
  });
}

/** The days of the week in small letters, by the list of the culture. The short names begin at 7. */
const knownDays = new WeakMap<readonly string[], readonly string[]>();

function daysOf({ DayNames, AbbreviatedDayNames }: CultureInfo): readonly string[] {
  const known = knownDays.get(DayNames);
  if (known) return known;
  const days = [...DayNames, ...AbbreviatedDayNames].map(plainMonth);
  knownDays.set(DayNames, days);
  return days;
}

/**
 * "Tue, Jan 5": a date with its day of the week, which goes on with the right one when people fill more cells. Where the date is
 * another day, nobody knows which of the two is meant.
 */
function readWithWeekday(text: string, culture: CultureInfo): ParsedText | null {
  const [, word, gap, rest] = /^(\p{L}+)(\.?,? +)(?=.*\d)(\S.*)$/u.exec(text) ?? [];
  const day = word ? daysOf(culture).indexOf(plainMonth(word)) : -1;
  if (day < 0 || !gap || !rest || hoursOrPrice.test(rest)) return null;
  // "Mar 24" is a day here, also where it would be a month of 2024 by itself.
  const dayFirst = rest.replace(/^(\p{L}+\.?) (\d{1,2})(?!\d)/u, (both, month: string, figure: string) =>
    findMonth(month, culture) < 0 ? both : `${figure} ${month}`,
  );
  const date = readDateAndTime(dayFirst, culture);
  if (!date?.bDate || !date.format.includes('d') || splitSerialDate(date.value).dayWeek !== day % 7) return null;
  const isWhole = day < 7;
  const format = dayAndMonth.test(rest) ? formatAsTyped(rest, culture, isWhole) : date.format;
  // Some short names have a point of their own.
  const hasPoint = !isWhole && culture.AbbreviatedDayNames[day % 7]!.endsWith('.');
  return { ...date, format: `${isWhole ? 'dddd' : 'ddd'}${hasPoint ? gap.replace('.', '') : gap}${format}` };
}

/** A time that is owed or left over, as in accounts of hours. */
const signedTime = /^([+-])\s?(\d[\d:.,]*)$/;

/** Reads a typed date, time, or both; null for any other text. What can be a date is one. */
export function parseTypedDate(text: string, culture: CultureInfo): ParsedText | null {
  const [, sign, unsigned] = signedTime.exec(text) ?? [];
  if (unsigned) {
    const time = parseTypedDate(unsigned, culture);
    if (!time?.bTime || time.bDate) return null;
    // No clock shows it: it is counted.
    return sign === '-' ? { ...time, value: -time.value, format: time.format.replace(/^(h+|m+)/, '[$1]') } : time;
  }
  const [, era, year, yearSign, month, monthSign] = eastAsianMonth.exec(text) ?? [];
  if (year) {
    const format = `${era ? '[$-411]ggge' : 'yyyy'}"${yearSign}"m"${monthSign}"`;
    const date = createDate(readEraYear(era, year), Number(month) - 1, 1, format);
    return date && { ...asResult(date.serial, date.format), bDate: true };
  }
  const dayOfEra = culture.Name.startsWith('ja') ? readShortEra(text) : null;
  if (dayOfEra) return { ...asResult(dayOfEra.serial, dayOfEra.format), bDate: true };
  const plain = readSigns(text);
  const date = readDateAndTime(plain, culture);
  if (date) return { ...date, format: signsFormat(text) ?? date.format };
  const timed = withColons(plain, culture);
  return (timed === plain ? null : readDateAndTime(timed, culture)) ?? readWithWeekday(plain, culture);
}

const asResult = (value: number, format: string): ParsedText => ({
  value,
  format,
  bDateTime: true,
  bDate: false,
  bTime: false,
  bPercent: false,
  bCurrency: false,
});

function readDateAndTime(text: string, culture: CultureInfo): ParsedText | null {
  const clock = /(?:^|\s)(\d{1,4}:\d.*|\d{1,2}\s*\p{L}[\p{L}. ]*)$/u.exec(text);
  const time = clock ? readTime(clock[1]!, culture) : null;
  const dateText = withoutFillers(time ? text.slice(0, clock!.index).trim().replace(/,$/, '') : text, culture);
  const date = dateText ? (readFigures(dateText, culture) ?? readWords(dateText, culture)) : null;
  if (dateText && !date) return null;
  if (date && time && time.value >= 1) return null;
  const format = date && time ? `${getShortDateFormat(culture)} h:mm` : (date ?? time)!.format;
  const value = (date?.serial ?? 0) + (time?.value ?? 0);
  return { ...asResult(value, format), bDate: date !== null, bTime: time !== null };
}
