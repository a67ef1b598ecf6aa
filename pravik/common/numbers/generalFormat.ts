import { CellValueType, gc_nMaxDigCount, gc_nMaxDigCountView } from './constants.ts';
import { g_oDefaultCultureInfo } from './culture.ts';
import type { CultureInfo } from './cultureTable.ts';
import { decimalDigits, scaledDigits } from './significantDigits.ts';

// "General" shows a number as plainly as its room allows. All digits are shown for the full digit count; fewer digits
// are the places of a cell, of which the decimal point and a zero before it take one each.

/** Exponents with their sign take four places, "E+05". */
const exponentPlaces = 4;

function scientificCode(digits: string, exponent: number, places: number): string {
  const room =
    places >= gc_nMaxDigCount ? places - 1 : places - 2 - exponentPlaces - (Math.abs(exponent) >= 100 ? 1 : 0);
  const shown = Math.min(Math.max(room, 0), digits.length - 1);
  const mantissa = scaledDigits(Number(`${digits[0]}.${digits.slice(1)}`), shown);
  return `${decimalCode(mantissa, shown)}E+00`;
}

/** The code of a number with these digits, the last `places` of them behind the point. */
function decimalCode(digits: string, places: number): string {
  let shown = places;
  for (let end = digits.length; shown > 0 && (end <= 0 || digits.charCodeAt(end - 1) === 48); end--) shown--;
  return shown ? `0.${'0'.repeat(shown)}` : '0';
}

function DecodeGeneralFormat_Raw(
  val: number,
  nValType: CellValueType | undefined,
  dDigitsCount: number,
): string | null {
  if (!Number.isFinite(val) || nValType === CellValueType.String || nValType === CellValueType.Error) return null;
  const value = Math.abs(val);
  const places = Math.max(Math.min(Math.floor(dDigitsCount), gc_nMaxDigCount), 1);
  const { digits, exponent } = decimalDigits(value);
  if (exponent >= places) return scientificCode(digits, exponent, places);
  const needed = Math.max(digits.length - 1 - exponent, 0);
  if (exponent < -4 && needed + 2 > Math.min(places, gc_nMaxDigCountView)) {
    return scientificCode(digits, exponent, places);
  }
  if (places === gc_nMaxDigCount) return decimalCode(digits, needed);
  const shown = Math.min(needed, Math.max(places - Math.max(exponent, 0) - 2, 0));
  const rounded = scaledDigits(value, shown);
  // Rounding may have won a digit that has no place.
  if (rounded.length - shown > places) return scientificCode(digits, exponent, places);
  return decimalCode(rounded, shown);
}

/** Answers by digit count and value type, then by value. */
const oDecodeGeneralFormatCache = new Map<number, Map<number, string>>();

/** The code by which "General" shows a value within a number of digits, or null for what is no number. */
export function DecodeGeneralFormat(
  val: number,
  nValType: CellValueType | undefined,
  dDigitsCount: number,
): string | null {
  const kind = dDigitsCount * 8 + (nValType ?? 7);
  let answers = oDecodeGeneralFormatCache.get(kind);
  if (!answers) {
    answers = new Map();
    oDecodeGeneralFormatCache.set(kind, answers);
  }
  const known = answers.get(val);
  if (known !== undefined) return known;
  const code = DecodeGeneralFormat_Raw(val, nValType, dDigitsCount);
  if (code !== null) answers.set(val, code);
  return code;
}

/** The text of a "General" number while it is edited: all its digits, in the notation of the culture. */
export class GeneralEditFormatCache {
  format(number: number, cultureInfo: CultureInfo = g_oDefaultCultureInfo): string {
    if (!Number.isFinite(number)) return String(number);
    const { digits, exponent } = decimalDigits(Math.abs(number));
    const sign = number < 0 ? '-' : '';
    const point = cultureInfo.NumberDecimalSeparator;
    if (exponent > 20 || exponent < -9) {
      const power = `${exponent < 0 ? '-' : '+'}${String(Math.abs(exponent)).padStart(2, '0')}`;
      return `${sign}${this._removeTileZeros(`${digits[0]}${point}${digits.slice(1)}0`, cultureInfo)}E${power}`;
    }
    const places = Math.max(digits.length - 1 - exponent, 0);
    const all = digits.padEnd(exponent + 1, '0').padStart(places + 1, '0');
    const end = all.length - places;
    return sign + (places ? `${all.slice(0, end)}${point}${all.slice(end)}` : all);
  }

  /** The text of a number with a fraction without the zeros that end it. */
  _removeTileZeros(val: string, cultureInfo: CultureInfo): string {
    let end = val.length;
    while (end > 0 && val[end - 1] === '0') end--;
    if (end === val.length) return val;
    const separator = cultureInfo.NumberDecimalSeparator;
    return val.slice(0, val.startsWith(separator, end - separator.length) ? end - separator.length : end);
  }
}

export const oGeneralEditFormatCache = new GeneralEditFormatCache();
