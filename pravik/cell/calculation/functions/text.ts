/*
 * Cuts, searches, joins and formats texts for worksheet formulas. Arguments are first turned into
 * texts or whole numbers, and places and lengths are counted in signs through countSigns and
 * signsOf, not in the units of a JavaScript string. Functions that show a number build a format
 * code and pass it to formatted, which takes the format from the common cache. TEXT sends its code
 * through commonCode before that, as the code was typed by hand. Separators and the currency are
 * read from the culture at each call.
 */
import { CellValueType, gc_nMaxDigCountView } from '../../../common/numbers/constants.ts';
import { g_oDefaultCultureInfo } from '../../../common/numbers/culture.ts';
import { g_oFormatParser } from '../../../common/numbers/FormatParser.ts';
import { oNumFormatCache } from '../../../common/numbers/formatCache.ts';
import { fromLocalCode, isForeignDate } from '../../../common/numbers/localCodes.ts';
import { LocaleFormatSymbol } from '../../../common/numbers/localSymbols.ts';
import { round } from '../../../common/numbers/rounding.ts';
import { runsToText } from '../../../common/numbers/runs.ts';
import { getCurrencyFormatSimple2 } from '../../../common/numbers/standardFormats.ts';
import { smallLettersOf } from '../../../common/text/dottedLetters.ts';
import { addFunctions, many, scalars, values } from '../functionTable.ts';
import { FormulaError, fail, type Scalar, toBoolean, toNumber, toText } from '../values.ts';
import { countSigns, listOf, signsOf, wildcard } from './shared.ts';

const text = (run: (value: string) => Scalar) => scalars(1, 1, (value = null) => run(toText(value)));
/**
 * An argument left out takes the usual number. Fractions are cut towards 0 before the sign is
 * tested, so -0.5 passes as 0 and -1 fails.
 */
const count = (value: Scalar | undefined, usual: number): number => {
  const number = value === undefined ? usual : Math.trunc(toNumber(value));
  return number < 0 ? fail('value') : number;
};

/** Numbers with a comma before their fraction: "0,00", "#.##0". */
const withComma = /[0#?],(?:[0#?]{1,2}|[0#?]{4,})(?![0#?,.])|(?<![0#?,.])0,0{3}(?![0#?,.])|#\.##0(?![0#?])/;
/** The same where people write points: "#,0" has thousands, but "0,00" can only have decimals. */
const withPoint = (code: string): string =>
  code.replace(/"[^"]*"|[^"]+/g, (part) =>
    part.startsWith('"')
      ? part
      : part.replace(/#[.\s'’]##0,(?=[0#?])/g, '#,##0.').replace(/(?<=0),(?=00(?![0#?,.])|0+%)/g, '.'),
  );
/**
 * A format code as files have it. In a formula it stands as somebody has typed it, maybe in another country: only what can't be
 * meant otherwise is read as people write it here.
 */
function commonCode(text: string): string {
  // Quoted, escaped and most bracketed parts go first, as their letters would look like local
  // codes. Brackets around one repeated letter, such as [h] or [mm], stay because they are part of
  // the time code, while [Red] is dropped.
  const letters = text.replace(/"[^"]*"|\\.|\[(?!(\p{L})\1*\])[^\]]*\]|AM\/PM|A\/P|General/giu, '').toLowerCase();
  // Local symbols that are themselves d, m, y, h or s prove nothing, since common codes use the
  // same letters.
  const hasOwn = Object.values(LocaleFormatSymbol).some(
    (own) => !/^[dmyhs]$/i.test(own) && letters.includes(own.toLowerCase()),
  );
  const isOwn =
    hasOwn || isForeignDate(text) || (g_oDefaultCultureInfo.NumberDecimalSeparator === ',' && withComma.test(letters));
  const code = isOwn ? fromLocalCode(text) : text;
  // Here "0,00" becomes "0.00", while "0,000" and "#,##0" keep their comma as a thousands mark.
  return g_oDefaultCultureInfo.NumberDecimalSeparator === '.' ? withPoint(code) : code;
}

/** A number or a text in a format, as a cell shows it. */
export function formatted(value: Scalar, code: string): string {
  // An empty code shows nothing, whatever the value. Empty values and errors skip the formats
  // otherwise.
  if (value === null || value instanceof FormulaError || code === '') return code === '' ? '' : toText(value);
  const text = typeof value === 'boolean' ? toText(value) : value;
  // A text that reads as a number is shown as one, so "12" in the format 0.00 gives 12.00. A
  // logical value is already text here and isn't parsed.
  const number = typeof value === 'string' ? (g_oFormatParser.parse(value)?.value ?? text) : text;
  const kind = typeof number === 'string' ? CellValueType.String : CellValueType.Number;
  return runsToText(oNumFormatCache.get(code).format(number, kind, gc_nMaxDigCountView));
}

const find = (isSearch: boolean) =>
  scalars(2, 3, (needle = null, given = null, start) => {
    const [wanted, whole] = [toText(needle), toText(given)];
    const from = count(start, 1) - 1;
    // The start may lie just behind the last sign, where an empty text is still found: in "abc"
    // the start 4 is allowed and 5 is not.
    if (from < 0 || from > countSigns(whole)) return fail('value');
    const rest = signsOf(whole, from);
    const place = isSearch ? rest.search(wildcard(wanted, false)) : rest.indexOf(wanted);
    // The place found is in string units, so the part before it is counted again in signs. Looking
    // for "b" in "abcb" from 3 leaves "cb", and 1 + 2 + 1 gives 4.
    return place < 0 ? fail('value') : countSigns(rest.slice(0, place)) + from + 1;
  });

/** The letters 128 to 159 of Western texts; all others up to 255 have the same numbers in Unicode. */
const lettersFrom128 = '€\u0081‚ƒ„…†‡ˆ‰Š‹Œ\u008dŽ\u008f\u0090‘’“”•–—˜™š›œ\u009džŸ';

/** How many digits stand behind the point; below 0, before it they become 0. */
const mostDigits = 127;
/**
 * Only the upper end is limited. Callers must expect numbers below 0, for rounding before the
 * point, and mustn't pass them to repeat, which throws on them.
 */
export const digitsBehind = (places: Scalar): number => {
  const digits = Math.trunc(toNumber(places));
  return digits <= mostDigits ? digits : fail('value');
};

const dollars = scalars(1, 2, (value = null, places = 2) => {
  const digits = digitsBehind(places);
  // Two places make "$#,##0.00". The second section puts negative amounts in brackets, and the
  // room that "_)" keeps behind positive ones is trimmed away at the end.
  const amount = `$#,##0${digits > 0 ? `.${'0'.repeat(digits)}` : ''}`;
  return formatted(round(toNumber(value), digits), `${amount}_);(${amount})`).trimEnd();
});
/** An amount of money as people write it where somebody reads it. */
const money = scalars(1, 2, (value = null, places = 2) => {
  if (g_oDefaultCultureInfo.CurrencySymbol === '$') return dollars.scalars([value, places]);
  const digits = digitsBehind(places);
  // Digits below 0 still round the amount in the next line, but the format can't show fewer than
  // none.
  const code = getCurrencyFormatSimple2(null, Math.max(0, digits), true, null, false);
  return formatted(round(toNumber(value), digits), code).trim();
});

addFunctions({
  LEN: text(countSigns),
  UPPER: text((value) => value.toUpperCase()),
  LOWER: text((value) => smallLettersOf(value)),
  PROPER: text((value) =>
    smallLettersOf(value).replace(/(^|[^\p{L}\p{M}])(\p{L})/gu, (_, before, letter) => before + letter.toUpperCase()),
  ),
  TRIM: text((value) => value.replace(/ +/g, ' ').replace(/^ | $/g, '')),
  CLEAN: text((value) => [...value].filter((letter) => letter >= ' ').join('')),
  CHAR: scalars(1, 1, (given = null) => {
    const code = Math.trunc(toNumber(given));
    if (code < 1 || code > 255) return fail('value');
    // Codes below 128 give a negative index and those above 159 one past the end; both find
    // undefined and fall back to the code itself. 65 gives "A" and 128 gives "€".
    return lettersFrom128[code - 128] ?? String.fromCharCode(code);
  }),
  UNICHAR: scalars(1, 1, (given = null) => {
    const code = Math.trunc(toNumber(given)) || fail('value');
    // Half of a letter is none.
    return code >= 0xd800 && code <= 0xdfff ? fail('na') : String.fromCodePoint(code);
  }),
  CODE: text((value) => {
    const letter = value.charAt(0) || fail('value');
    // The table is asked first because its letters mostly have high Unicode numbers: "€" would
    // otherwise end as a question mark.
    const place = lettersFrom128.indexOf(letter);
    if (place >= 0) return place + 128;
    // Letters that the old table lacks are shown as question marks there.
    return letter.charCodeAt(0) < 256 ? letter.charCodeAt(0) : '?'.charCodeAt(0);
  }),
  UNICODE: text((value) => value.codePointAt(0) ?? fail('value')),
  LEFT: scalars(1, 2, (value = null, length) => signsOf(toText(value), 0, count(length, 1))),
  RIGHT: scalars(1, 2, (value = null, length) => {
    const whole = toText(value);
    // A length beyond the text would make the start negative; held at 0 it gives the whole text.
    return signsOf(whole, Math.max(0, countSigns(whole) - count(length, 1)));
  }),
  MID: scalars(3, 3, (value = null, start, length) => {
    const from = count(start, 1);
    // Places count from 1 and signsOf from 0: start 2 and length 3 take the signs from 1 up to 4,
    // "bcd" of "abcdef".
    return from < 1 ? fail('value') : signsOf(toText(value), from - 1, from - 1 + count(length, 0));
  }),
  REPT: scalars(2, 2, (value = null, times) => {
    const [text, number] = [toText(value), count(times, 0)];
    // The length is checked before anything is built, so a huge count never makes a huge string.
    return text.length * number > 32_767 ? fail('value') : text.repeat(number);
  }),
  EXACT: scalars(2, 2, (first = null, second = null) => toText(first) === toText(second)),
  FIND: find(false),
  SEARCH: find(true),
  REPLACE: scalars(4, 4, (value = null, start, length, next = null) => {
    const whole = toText(value);
    // A start of 0 fails here, as there is no sign before the first. Replacing 3 signs from 2 in
    // "abcdef" by "X" gives "a" + "X" + "ef".
    const from = (count(start, 1) || fail('value')) - 1;
    return signsOf(whole, 0, from) + toText(next) + signsOf(whole, from + count(length, 0));
  }),
  SUBSTITUTE: scalars(3, 4, (value = null, old = null, next = null, which) => {
    const [whole, wanted, other] = [toText(value), toText(old), toText(next)];
    if (!wanted) return whole;
    // The new text comes from a function so that signs like "$&" in it stay as they are; in a
    // plain replacement string they would have a meaning.
    if (which === undefined) return whole.replaceAll(wanted, () => other);
    const parts = whole.split(wanted);
    const place = count(which, 1) || fail('value');
    // Part n ends where occurrence n begins. For "a-b-c" with "+" for the second "-", the first
    // two parts are joined again and give "a-b+c". A third occurrence doesn't exist, so the text
    // stays unchanged.
    return place < parts.length ? parts.slice(0, place).join(wanted) + other + parts.slice(place).join(wanted) : whole;
  }),
  CONCATENATE: scalars(1, many, (...given) => given.map(toText).join('')),
  CONCAT: values(1, many, (evaluator, ...given) =>
    given
      .flatMap((value) => listOf(evaluator, value))
      .map(toText)
      .join(''),
  ),
  TEXTJOIN: values(3, many, (evaluator, separator, isSkipping, ...given) => {
    const all = given.flatMap((value) => listOf(evaluator, value)).map(toText);
    const isEmptySkipped = isSkipping === undefined || toBoolean(evaluator.scalar(isSkipping));
    // Several separators take turns.
    const between = listOf(evaluator, separator).map(toText);
    // Skipping happens before places are counted, so dropped texts don't use up a separator. With
    // "," and ";" the texts a, b, c, d become "a,b;c,d".
    return all
      .filter((value) => value !== '' || !isEmptySkipped)
      .reduce((text, value, place) => (place === 0 ? value : text + between[(place - 1) % between.length] + value), '');
  }),
  TEXT: scalars(2, 2, (value = null, given = null) => {
    const code = commonCode(toText(given));
    // An empty cell is 0 to all formats but that of texts.
    const text = formatted(value === null && code !== '@' ? 0 : value, code);
    // A number that a date format can only show as nothing is an error rather than an empty text.
    const isLost = text === '' && typeof value === 'number' && oNumFormatCache.get(code).isDateTimeFormat();
    return isLost ? fail('value') : text;
  }),
  FIXED: scalars(1, 3, (value = null, places = 2, isPlain = false) => {
    const digits = digitsBehind(places);
    const code = `${toBoolean(isPlain) ? '0' : '#,##0'}${digits > 0 ? `.${'0'.repeat(digits)}` : ''}`;
    return formatted(round(toNumber(value), digits), code);
  }),
  DOLLAR: money,
  USDOLLAR: dollars,
  VALUE: scalars(1, 1, (value = null) => {
    // Logical values are refused before toNumber could read them as 1 and 0.
    if (typeof value === 'boolean') return fail('value');
    if (typeof value !== 'string') return toNumber(value);
    const number = g_oFormatParser.parse(value.trim())?.value;
    return typeof number === 'number' ? number : fail('value');
  }),
});
