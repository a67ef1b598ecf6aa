/*
 * Measures and cuts texts by letter width, changes letters between full and half width, splits
 * texts at separators, and reads or writes numbers as text. Functions by width share partByWidth
 * for cutting, and searches turn their result back into a width. Functions with separators find
 * places through marksIn, on a folded copy if capitals don't matter, and then cut the unchanged
 * text there, so folding must keep every length. Money goes through the same formatted and
 * digitsBehind as the plain text functions.
 */
import { g_oDefaultCultureInfo } from '../../../common/numbers/culture.ts';
import { round } from '../../../common/numbers/rounding.ts';
import { narrowLetters, widthOf, widthOfText } from '../../../common/text/letterWidth.ts';
import { amountOfBaht } from '../../../word/numbering/formats/spelledNumbers.ts';
import { readAloud } from '../../strings/readAloud.ts';
import { addFunctions, each, type ScalarFunction, scalars, values } from '../functionTable.ts';
import { errors, FormulaError, fail, Reference, type Scalar, toBoolean, toNumber, toText } from '../values.ts';
import { wildcard } from './shared.ts';
import { digitsBehind, formatted } from './text.ts';

// Texts: parts of them, and letters that count for two

/** The letters that lie wholly between two places. */
function partByWidth(text: string, start: number, end: number): string {
  let [at, part] = [0, ''];
  for (const letter of text) {
    const next = at + widthOf(letter);
    // A letter that crosses either border is left out altogether. If the middle letter of "aあb"
    // counts for two, 0 to 2 gives only "a", and 1 to 3 gives "あ".
    if (at >= start && next <= end) part += letter;
    at = next;
  }
  return part;
}
const count = (value: Scalar | undefined, usual: number): number => {
  const number = value === undefined ? usual : Math.trunc(toNumber(value));
  return number < 0 ? fail('value') : number;
};
const findByWidth = (isSearch: boolean): ScalarFunction =>
  scalars(2, 3, (needle = null, given = null, start) => {
    const [wanted, text] = [toText(needle), toText(given)];
    const before = partByWidth(text, 0, count(start, 1) - 1);
    // The part before always begins at 0 and has no gaps, so its length is also the index where
    // the rest starts.
    const rest = text.slice(before.length);
    const place = isSearch ? rest.search(wildcard(wanted, false)) : rest.indexOf(wanted);
    // The index found is in string units, so the width of everything before the hit is measured
    // anew.
    return place < 0 ? errors.value : widthOfText(before + rest.slice(0, place)) + 1;
  });

/** Several separators are there for one text; of everything else, each value has an answer of its own. */
const isNoSeparator = (place: number): boolean => place !== 1;
/** Everything before or behind the given occurrence of one of some separators. */
const beside = (isBefore: boolean) =>
  each(
    isNoSeparator,
    values(2, 6, (evaluator, given, separators, which, mode, atEnd, missing) => {
      const text = toText(evaluator.scalar(given));
      const marks = evaluator.matrix(separators).flat().map(toText);
      const wanted = which === undefined ? 1 : Math.trunc(toNumber(evaluator.scalar(which)));
      // Occurrences count from 1 at the front and from -1 at the back, so 0 names none.
      if (wanted === 0) return errors.value;
      const isFolded = mode !== undefined && toNumber(evaluator.scalar(mode)) === 1;
      const searched = isFolded ? folded(text) : text;
      const places = marksIn(
        searched,
        marks.map((mark) => (isFolded ? folded(mark) : mark)),
      );
      // Nothing is found where the search begins.
      if (marks.includes('')) return isBefore === wanted > 0 ? '' : text;
      // The end of the text, or its beginning when counting from the back, serves as one more
      // separator of no length. In "a-b" the second "-" is then the end, and the text before it is
      // all of "a-b".
      if (atEnd !== undefined && toNumber(evaluator.scalar(atEnd)) === 1)
        if (wanted > 0) places.push([text.length, 0]);
        else places.unshift([0, 0]);
      // Positive numbers move down by one to an index, while negative ones suit at as they are: -1
      // is the last place.
      const place = places.at(wanted > 0 ? wanted - 1 : wanted);
      if (!place) return missing === undefined ? errors.na : evaluator.scalar(missing);
      // The cut is made in the text as given, not in the folded one, so capitals survive.
      return isBefore ? text.slice(0, place[0]) : text.slice(place[0] + place[1]);
    }),
  );
/** Small letters, as many as there were: the capital with a dot would become two. */
const folded = (text: string): string => text.replace(/[^İ]+/g, (part) => part.toLowerCase());
/** Where separators stand in a text; of those that begin together the longest counts. */
function marksIn(text: string, marks: readonly string[]): [place: number, length: number][] {
  const places: [number, number][] = [];
  // Empty marks must go: one would match at each place with length 0, and the loop below would
  // never move on. Sorting by length lets find meet the longest mark first.
  const sorted = marks.filter(Boolean).toSorted((a, b) => b.length - a.length);
  for (let at = 0; at < text.length; ) {
    const mark = sorted.find((one) => text.startsWith(one, at));
    if (mark) places.push([at, mark.length]);
    // The search goes on behind the whole mark, so hits never overlap: "aa" stands in "aaa" once,
    // at 0.
    at += mark?.length ?? 1;
  }
  return places;
}
/**
 * Without marks the whole text is the only part. Neighbouring marks, or one at either end, make
 * empty parts, which are kept unless they are to be skipped: "a,,b" gives "a", "" and "b".
 */
const split = (text: string, marks: readonly string[], isFolded: boolean, isEmptySkipped: boolean): string[] => {
  const fold = (one: string): string => (isFolded ? folded(one) : one);
  const parts: string[] = [];
  let start = 0;
  for (const [place, length] of marksIn(fold(text), marks.map(fold))) {
    parts.push(text.slice(start, place));
    start = place + length;
  }
  parts.push(text.slice(start));
  return isEmptySkipped ? parts.filter(Boolean) : parts;
};

/** Signs of the Japanese syllabary that are half as wide, by the full ones, marks of their sound included. */
const narrowKana = new Map(
  Array.from({ length: 0x3d }, (_, index) => String.fromCharCode(0xff61 + index)).flatMap((letter) =>
    ['', 'ﾞ', 'ﾟ']
      .map((mark): [full: string, half: string] => [(letter + mark).normalize('NFKC'), letter + mark])
      .filter(([full]) => full.length === 1),
  ),
)
  .set('゛', 'ﾞ')
  .set('゜', 'ﾟ');
/** Letters of full width to those of half width, and back. */
const narrow = (text: string): string =>
  narrowLetters(text).replace(/[\u3001-\u30ff]/g, (letter) => narrowKana.get(letter) ?? letter);
/**
 * The order of steps matters. Half-width kana first take a following sound mark with them, and
 * only marks that are left over become signs of their own. The space is changed apart, as it
 * doesn't share the fixed distance of the other signs.
 */
const wide = (text: string): string =>
  text
    .replace(/[!-~]/g, (letter) => String.fromCharCode(letter.charCodeAt(0) + 0xfee0))
    .replace(/[\uff61-\uff9d][ﾞﾟ]?/g, (letters) => {
      const full = letters.normalize('NFKC');
      // "ｶﾞ" becomes the single letter "ガ". "ｱﾞ" has no such letter, so only its first sign is
      // widened and the mark is left for the next step.
      return full.length === 1 ? full : letters.charAt(0).normalize('NFKC') + letters.charAt(1);
    })
    .replace(/[ﾞﾟ]/g, (mark) => (mark === 'ﾞ' ? '゛' : '゜'))
    .replaceAll(' ', '\u3000');

const yen = scalars(1, 2, (value = null, places = 0) => {
  const digits = digitsBehind(places);
  // Digits below 0 round but add no fraction to the code: 1234567 with -3 is shown as ¥1,235,000.
  return formatted(round(toNumber(value), digits), `¥#,##0${digits > 0 ? `.${'0'.repeat(digits)}` : ''}`);
});

/** A text as it is read aloud, in the letters that the file asks for. */
function pronounce(text: string, reading: string): string {
  const result = readAloud(text, reading);
  if (reading.includes('type="halfwidthKatakana"')) return narrow(result);
  if (!reading.includes('type="Hiragana"')) return result;
  // Hiragana lie 0x60 below their katakana, so "カ" becomes "か". Signs outside the range, such as
  // the long vowel mark, stay.
  return result.replace(/[ァ-ヶ]/g, (letter) => String.fromCharCode(letter.charCodeAt(0) - 0x60));
}

addFunctions({
  LENB: scalars(1, 1, (value = null) => widthOfText(toText(value))),
  LEFTB: scalars(1, 2, (value = null, length) => partByWidth(toText(value), 0, count(length, 1))),
  RIGHTB: scalars(1, 2, (value = null, length) => {
    const text = toText(value);
    // If more is asked for than there is, the start falls below 0 and the whole text comes back. A
    // wide letter cut by the start is dropped.
    return partByWidth(text, widthOfText(text) - count(length, 1), widthOfText(text));
  }),
  MIDB: scalars(3, 3, (value = null, start, length) => {
    const from = count(start, 1);
    return from < 1 ? errors.value : partByWidth(toText(value), from - 1, from - 1 + count(length, 0));
  }),
  REPLACEB: scalars(4, 4, (value = null, start, length, next = null) => {
    const text = toText(value);
    const from = count(start, 1) - 1;
    // A wide letter that is only half replaced belongs to neither side and disappears: in "aあb",
    // replacing a width of 1 from 2 by "x" gives "axb".
    const rest = partByWidth(text, from + count(length, 0), widthOfText(text));
    return from < 0 ? errors.value : partByWidth(text, 0, from) + toText(next) + rest;
  }),
  FINDB: findByWidth(false),
  SEARCHB: findByWidth(true),
  ASC: scalars(1, 1, (value = null) => narrow(toText(value))),
  JIS: scalars(1, 1, (value = null) => wide(toText(value))),
  DBCS: scalars(1, 1, (value = null) => wide(toText(value))),
  PHONETIC: values(1, 1, (evaluator, value) => {
    // Readings belong to the workbook and are looked up by the text of a cell, so values that
    // aren't references have none.
    const readings = value instanceof Reference ? value.ws.workbook.sharedStrings.readings : null;
    const texts = evaluator.matrix(value).flat().map(toText);
    return texts.map((text) => pronounce(text, readings?.get(text) ?? '')).join('');
  }),
  YEN: yen,
  BAHTTEXT: scalars(1, 1, (value = null) => amountOfBaht(toNumber(value))),
  ENCODEURL: scalars(1, 1, (value = null) =>
    encodeURIComponent(toText(value)).replace(
      /[!'()*]/g,
      (sign) => `%${sign.charCodeAt(0).toString(16).toUpperCase()}`,
    ),
  ),
  NUMBERVALUE: scalars(1, 3, (value = null, point, group) => {
    const { NumberDecimalSeparator: usual, NumberGroupSeparator: usualGroup } = g_oDefaultCultureInfo;
    const decimal = toText(point ?? usual).charAt(0);
    const groups = toText(group ?? usualGroup).charAt(0);
    // With "," as the decimal sign and "." for groups, "1.234,5%" splits into "1.234" and "5%",
    // becomes "1234.5%" and ends as 12.345.
    const [whole = '', ...rest] = toText(value).replace(/\s/g, '').split(decimal);
    // A second decimal sign, or a group sign behind the first, is an error rather than being
    // ignored.
    if (rest.length > 1 || rest[0]?.includes(groups)) return errors.value;
    const text = [whole.replaceAll(groups, ''), ...rest].join('.');
    const [, digits = '', percents = ''] = /^(.*?)(%*)$/.exec(text)!;
    // The pattern is narrower than Number, which would also accept "0x10" or "Infinity". Each
    // percent sign taken off before then divides by 100.
    const isNumber = /^(?:[+-]?(?:\d+\.?\d*|\.\d+)(?:e[+-]?\d+)?)?$/i.test(digits);
    return isNumber ? Number(digits) / 100 ** percents.length : errors.value;
  }),
  TEXTBEFORE: beside(true),
  TEXTAFTER: beside(false),
  TEXTSPLIT: values(
    2,
    6,
    (evaluator, given, columns, rows, isSkipping, mode, filler) => {
      const text = toText(evaluator.scalar(given));
      const marks = (value: typeof columns): string[] =>
        value === undefined ? [] : evaluator.matrix(value).flat().map(toText);
      const isFolded = mode !== undefined && toNumber(evaluator.scalar(mode)) === 1;
      const isEmptySkipped = isSkipping !== undefined && toBoolean(evaluator.scalar(isSkipping));
      // Rows are cut first and columns within each row, so a mark given for both only ever cuts
      // rows.
      const lines = rows === undefined ? [text] : split(text, marks(rows), isFolded, isEmptySkipped);
      const parts = lines.map((line) => split(line, marks(columns), isFolded, isEmptySkipped));
      const width = Math.max(...parts.map(({ length }) => length));
      const empty = filler === undefined ? errors.na : evaluator.scalar(filler);
      // Shorter rows are filled up to the longest, as the result must be a rectangle: "a,b;c"
      // gives a, b and c with the filler behind it.
      return parts.map((line) => Array.from({ length: width }, (_, index) => line[index] ?? empty));
    },
    true,
  ),
  VALUETOTEXT: scalars(1, 2, (value = null, format = 0) => {
    const isStrict = toNumber(format) === 1;
    if (value instanceof FormulaError) return value.text;
    // Quotes within a strict text are doubled, so a"b becomes "a""b"; numbers and logical values
    // get no quotes.
    return isStrict && typeof value === 'string' ? `"${value.replaceAll('"', '""')}"` : toText(value);
  }),
});
