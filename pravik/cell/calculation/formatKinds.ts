import { oNumFormatCache } from '../../common/numbers/formatCache.ts';
import { getFormatByStandardId } from '../../common/numbers/standardFormats.ts';
import { isShortened } from '../sheet/cells/hiddenDecimals.ts';

// What formats say of their numbers, and what that makes of a result: an amount for a piece is an amount, one amount in another
// is none. In doubt, a result has no format: the usual one shows every number as it is.

export const isDate = (code: string | null): code is string =>
  code !== null && oNumFormatCache.get(code).isDateTimeFormat();
export const isDay = (code: string): boolean => oNumFormatCache.get(code).isDateFormat();

/** Times that are added or multiplied go beyond a day: hours are counted on, as no clock does. */
export function asDuration(code: string | null): string | null {
  if (!isDate(code) || isDay(code) || code.includes('[')) return code;
  const [seconds] = /s(?:\.0+)?(?!s)/i.exec(code) ?? [];
  return seconds ? `[h]:mm:s${seconds.toLowerCase()}` : '[h]:mm';
}

/** What stands beside the digits: "%", a currency, "days"; empty for plain numbers. */
const unitOf = (code: string): string =>
  code
    .split(';')[0]!
    .replaceAll(/\[\$([^\]-]*)[^\]]*\]/g, '$1')
    .replaceAll(/\[[^\]]*\]|[_*]./g, '')
    .replaceAll(/["\\\s()+\-#?0.,]/g, '');

const isShare = (code: string | null): code is string => code !== null && unitOf(code) === '%';
const isCurrency = (code: string): boolean => oNumFormatCache.get(code).isMoney();
const placesOf = (code: string): number => oNumFormatCache.get(code).getTypeInfo().kwe_getDecimalPlaces();
/** What is beside the digits of plain numbers, of powers of ten and of fractions. */
const noUnit = /^(?:E|\/\d*)?$/i;
/** Whether numbers are shown as others, as thousands or with a unit of their own. */
const isMeasured = (code: string): boolean =>
  !isDate(code) && (isShortened(code) || !(noUnit.test(unitOf(code)) || isShare(code) || isCurrency(code)));

/** Numbers of one kind can be told from those of others by how they look. */
function kindOf(code: string): string {
  if (isDate(code)) return isDay(code) ? 'day' : 'time';
  return code === 'General' ? '' : unitOf(code) + (isShortened(code) ? ',' : '');
}

/** Whether a number may be shown in either format. Lists of amounts have their currency at some of them alone. */
export function areAlike(first: string, second: string): boolean {
  if (first === second) return true;
  const [one, other] = [kindOf(first), kindOf(second)];
  return one === other || (one === '' && isCurrency(second)) || (other === '' && isCurrency(first));
}

/** How a result looks that is one of several; null where they don't look alike. */
export function ofOneOf(codes: readonly (string | null)[]): string | null {
  const [first = null, ...others] = codes;
  return first !== null && others.every((code) => code === null || areAlike(first, code)) ? first : null;
}

/** The higher, the more a format says of a product. */
function weightOf(code: string): number {
  if (isCurrency(code)) return 2;
  return isMeasured(code) ? 0 : 1;
}

/** So many of an amount are an amount, and so is a share of it. */
export function ofProduct(first: string | null, second: string | null): string | null {
  if (first === null || isShare(first)) return isShare(first) || !isShare(second) ? second : null;
  if (second === null || isShare(second)) return first;
  // Euros for a square metre times square metres are neither.
  if (isMeasured(first) && isMeasured(second)) return null;
  const more = weightOf(second) - weightOf(first);
  // Hours with one decimal at a price with two come to an amount with two.
  return more > 0 || (more === 0 && !isDate(first) && !isDate(second) && placesOf(second) > placesOf(first))
    ? second
    : first;
}

/** Whether numbers are so much for each of something, as in "€/m²": times so many of it they are something else. */
export const isRate = (code: string | null): boolean => code !== null && isMeasured(code) && unitOf(code).includes('/');

/** An amount for each piece, or for a share, is an amount. One amount in another, and a share of pieces, are numbers. */
export function ofQuotient(first: string | null, second: string | null): string | null {
  if (first === null || (isDate(first) && isDay(first))) return null;
  if (second === null) return first;
  if (isShare(second)) return isShare(first) ? null : first;
  if (isShare(first) || isMeasured(first) || isCurrency(second) || unitOf(first) === unitOf(second)) return null;
  return first;
}

/** A day and some days are a day; amounts in two currencies, or of two units, are no amount. */
export function ofSum(first: string | null, second: string | null): string | null {
  if (first === null || second === null) return first ?? second;
  if (isDate(second) && isDay(second)) return second;
  const hasUnit = (code: string): boolean => isCurrency(code) || isMeasured(code);
  return hasUnit(first) && hasUnit(second) && unitOf(first) !== unitOf(second) ? null : first;
}

/** Whoever multiplies or divides by one of these wants thousands, millions or parts of a hundred as what they are. */
const isConversion = (factor: number): boolean => factor >= 100 && Number.isInteger(Math.log10(factor));
/** Whether numbers that are shown as others become what they are. */
export const isConverted = (code: string | null, factors: readonly number[]): boolean =>
  code !== null && isMeasured(code) && factors.some(isConversion);

const isMoment = (code: string): boolean => isDay(code) && oNumFormatCache.get(code).isTimeFormat();
/** Between two days lie days, between two times or moments hours; a day with a time is a moment. */
export function betweenDates(first: string, sign: string, second: string): string | null {
  if (sign === '-' && isMoment(first) && isMoment(second)) return '[h]:mm';
  if (sign === '*' || sign === '/' || (isDay(first) && isDay(second))) return null;
  return isDay(first) || isDay(second) ? getFormatByStandardId(22) : first;
}
