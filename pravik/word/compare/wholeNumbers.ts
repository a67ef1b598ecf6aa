import { reviewtype_Add, reviewtype_Common, reviewtype_Remove } from '../../common/base/codes/textFormatting.ts';
import { isWithout, reviewOfText } from './changedWords.ts';
import { isText, type ReadText, type TextSymbol } from './textSymbols.ts';

const sign = '[-+\\u2212]';
const gap = '[ \\u00a0\\u2009\\u202f]';
/** "£1,500.50", "-4.88%", "1 250,00 €", "12.05.2026" and "14:30". The hyphen of "3-5" is no sign. */
const number = new RegExp(
  [
    `(?:(?<![^\\s(\\0])${sign})?(?:\\p{Sc}${gap}?${sign}?)?`,
    `(?<![\\p{L}\\p{Nd}])(?:\\p{Nd}{1,3}(?:${gap}\\p{Nd}{3})+(?!\\p{Nd})|\\p{Nd}+)(?:[.,:/'’]\\p{Nd}+)*`,
    `(?:${gap}?[%‰]|${gap}?\\p{Sc}(?!${gap}?\\p{Nd}))?`,
  ].join(''),
  'gu',
);

/** The letters of a symbol, behind others. No number goes on in a link. */
function lettersOf(symbol: TextSymbol, before: TextSymbol | undefined): string {
  if (!isText(symbol)) return '\0';
  return before && symbol.boxes.at(-1)?.item !== before.boxes.at(-1)?.item ? `\0${symbol.key}` : symbol.key;
}

/** Where symbols go on with the number of those before them: not behind a word that stands between them no more, or not yet. */
function* restsOfNumbers(symbols: readonly TextSymbol[], isBehindWord: (index: number) => boolean): Generator<number> {
  let text = '';
  const ends = symbols.map((symbol, index) => {
    text += `${isBehindWord(index) ? '\0' : ''}${lettersOf(symbol, symbols[index - 1])}`;
    return text.length;
  });
  let at = 0;
  for (const { index: start, 0: found } of text.matchAll(number)) {
    while (ends[at]! <= start) at++;
    for (; ends[at]! < start + found.length; at++) yield at + 1;
  }
}

/** Symbols of the same number that follow each other, as the text was, and as it is. */
function* linksInNumbers(symbols: readonly TextSymbol[]): Generator<[before: number, index: number]> {
  for (const review of [reviewtype_Add, reviewtype_Remove]) {
    const places = [...symbols.keys()].filter((index) => isWithout(review)(symbols[index]!));
    const isBehindWord = (at: number): boolean =>
      symbols.slice((places[at - 1] ?? -1) + 1, places[at]).some(({ key }) => /\p{L}/u.test(key));
    const left = places.map((index) => symbols[index]!);
    for (const at of restsOfNumbers(left, isBehindWord)) yield [places[at - 1]!, places[at]!];
  }
}

/** Where the numbers of a text stand, each with those that it has replaced. */
export function numbersIn(symbols: readonly TextSymbol[]): [start: number, end: number][] {
  const rests = new Set<number>();
  for (const [before, index] of linksInNumbers(symbols)) for (let at = before + 1; at <= index; at++) rests.add(at);
  const numbers: [number, number][] = [];
  for (const [index, symbol] of symbols.entries()) {
    const last = numbers.at(-1);
    const isNumber = /^\P{L}*\p{Nd}\P{L}*$/u.test(symbol.key) && isText(symbol);
    const isInPlace = last?.[1] === index && reviewOfText(symbol) !== reviewOfText(symbols[index - 1]!);
    if (last && (rests.has(index) || (isNumber && isInPlace))) last[1] = index + 1;
    else if (isNumber || rests.has(index + 1)) numbers.push([index, index + 1]);
  }
  return numbers;
}

/**
 * Reads each number as one thing, with its sign, its currency and its per cent: whoever changes an amount has written another one.
 * Where somebody has changed only a part of it, or a mark stands in it, it has parts like a changed word.
 */
export function withWholeNumbers({ symbols, marks }: ReadText): ReadText {
  if (!symbols.some(({ key }) => /^\p{Nd}/u.test(key))) return { symbols, marks };
  const joins = new Map<number, number>();
  const parts = new Set<number>();
  for (const [before, index] of linksInNumbers(symbols)) {
    for (let part = before + 1; part <= index; part++) parts.add(part);
    if (before + 1 === index) joins.set(index, (joins.get(index) ?? 0) + 1);
  }
  for (const { at } of marks) joins.delete(at);
  const whole: TextSymbol[] = [];
  const ends = symbols.map((symbol, index) => {
    const [last, review] = [whole.at(-1), reviewOfText(symbol)];
    const isSame = last && reviewOfText(last) === review && joins.get(index) === (review === reviewtype_Common ? 2 : 1);
    if (isSame)
      whole.splice(-1, 1, { ...last, key: last.key + symbol.key, pieces: [...last.pieces, ...symbol.pieces] });
    else whole.push(parts.has(index) ? { ...symbol, isContinued: true } : symbol);
    return whole.length;
  });
  return { symbols: whole, marks: marks.map((place) => ({ ...place, at: ends[place.at - 1] ?? 0 })) };
}
