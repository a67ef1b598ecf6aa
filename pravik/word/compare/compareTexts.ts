import { para_InlineLevelSdt } from '../../common/base/codes/paraItems.ts';
import { reviewtype_Add, reviewtype_Remove } from '../../common/base/codes/textFormatting.ts';
import type { ReviewInfo } from '../../common/formatting/ReviewInfo.ts';
import { LCS } from '../../common/text/LCS.ts';
import { reviewOfText, writerOf } from './changedWords.ts';
import { clashingNumbers, keepNumbersWhole } from './clashingNumbers.ts';
import { type Box, isFiller, type TextSymbol } from './textSymbols.ts';

/** What becomes of a paragraph's symbols, in order. */
export type TextStep =
  | { readonly kind: 'keep'; readonly own: TextSymbol; readonly other: TextSymbol }
  | { readonly kind: 'remove'; readonly own: TextSymbol }
  /** Stays as it is, though the other text has something else. */
  | { readonly kind: 'leave'; readonly own: TextSymbol }
  | {
      readonly kind: 'insert';
      readonly others: readonly TextSymbol[];
      /** Who has written also what isn't marked. */
      readonly writer?: ReviewInfo;
      /** The first text says the same there, in other parts. */
      readonly isKnown?: boolean;
    };

/** Texts that share less than this part of their symbols are replaced as a whole: nobody could read the mix. */
const leastCommon = 0.15;

/** The part of what somebody has added that another text must have to be a version of it. */
export const leastOfAdded = 0.75;

export const keyOf = ({ key, boxes }: TextSymbol): string =>
  boxes.length ? [...boxes.map((box) => box.key), key].join('\u0000') : key;

/** Totals and numbers of the same code are no differences where both follow their texts: each says what its own one comes to. */
export function withoutFollowing(
  own: readonly TextSymbol[],
  others: readonly TextSymbol[],
): [own: readonly TextSymbol[], others: readonly TextSymbol[]] {
  const codesIn = (symbols: readonly TextSymbol[]): string[] =>
    symbols.flatMap(({ followingCode }) => followingCode ?? []);
  const known = new Set(codesIn(others));
  const shared = new Set(codesIn(own).filter((code) => known.has(code)));
  const withoutValue = (symbol: TextSymbol): TextSymbol => {
    const { followingCode: key } = symbol;
    return key !== undefined && shared.has(key) ? { ...symbol, key } : symbol;
  };
  return shared.size ? [own.map(withoutValue), others.map(withoutValue)] : [own, others];
}

/** What a symbol is taken for. */
type NameOf = (symbol: TextSymbol) => string;

/** Numbers stand for symbols, so that comparing two costs nothing. */
function numbersOf(lists: readonly (readonly TextSymbol[])[], nameOf: NameOf): number[][] {
  const known = new Map<string, number>();
  return lists.map((list) =>
    list.map((symbol) => {
      const key = nameOf(symbol);
      const number = known.get(key) ?? known.size;
      known.set(key, number);
      return number;
    }),
  );
}

function hasMuchInCommon(first: readonly number[], second: readonly number[]): boolean {
  const counts = new Map<number, number>();
  for (const one of first) counts.set(one, (counts.get(one) ?? 0) + 1);
  let common = 0;
  for (const one of second) {
    const count = counts.get(one) ?? 0;
    if (count > 0) common++;
    counts.set(one, count - 1);
  }
  return common >= leastCommon * Math.min(first.length, second.length);
}

const isAdded = (symbol: TextSymbol): boolean => reviewOfText(symbol) === reviewtype_Add;

const areSame = (own: readonly TextSymbol[], others: readonly TextSymbol[]): boolean =>
  own.length === others.length && own.every((symbol, at) => keyOf(symbol) === keyOf(others[at]!));

/**
 * Where a word has come between two blanks, either may be the one that the other text has, too. That is the one that was there
 * before, and not the one that somebody has added.
 */
function matchOlder(pairs: [number, number][], own: readonly TextSymbol[], others: readonly TextSymbol[]): void {
  let [nextX, nextY] = [own.length, others.length];
  for (const pair of pairs.toReversed()) {
    const [x, y] = pair;
    const isOlder = (symbol: TextSymbol, older: TextSymbol): boolean =>
      isAdded(symbol) && !isAdded(older) && keyOf(symbol) === keyOf(older);
    if (nextY === y + 1 && !isAdded(others[y]!) && isOlder(own[x]!, own[nextX - 1]!)) pair[0] = nextX - 1;
    else if (nextX === x + 1 && !isAdded(own[x]!) && isOlder(others[y]!, others[nextY - 1]!)) pair[1] = nextY - 1;
    [nextX, nextY] = pair;
  }
}

/**
 * Where both texts were the same before they were changed, each word of then is itself, and only what has come between two of
 * them is compared. Null where they differed.
 */
function placesByOrigin(own: readonly TextSymbol[], others: readonly TextSymbol[]): [number, number][] | null {
  const [first, second] = [own, others].map((list) => [...list.keys()].filter((at) => !isAdded(list[at]!)));
  if (first!.length !== second!.length) return null;
  if (first!.some((x, index) => keyOf(own[x]!) !== keyOf(others[second![index]!]!))) return null;
  let [startX, startY] = [0, 0];
  return [...first!, own.length].flatMap((x, index): [number, number][] => {
    const y = second![index] ?? others.length;
    const [fromX, fromY] = [startX, startY];
    [startX, startY] = [x + 1, y + 1];
    const isNewInBoth = x > fromX && y > fromY;
    const added = isNewInBoth ? addedPlaces(own.slice(fromX, x), others.slice(fromY, y)) : [];
    const places = added.map(([atX, atY]): [number, number] => [fromX + atX, fromY + atY]);
    return x < own.length ? [...places, [x, y]] : places;
  });
}

/**
 * Of what somebody has added, the other text may have a few words alone: those are no part of it, but of what another person
 * has written there.
 */
function bitsOf(
  pairs: readonly [number, number][],
  side: 0 | 1,
  symbols: readonly TextSymbol[],
  others: readonly TextSymbol[],
): [number, number][] {
  const pairOf = new Map(pairs.map((pair) => [pair[side], pair]));
  const bits: [number, number][] = [];
  for (let start = 0, end = 0; start < symbols.length; start = end) {
    const writer = writerOf(symbols[start]!);
    while (end < symbols.length && writerOf(symbols[end]!) === writer) end++;
    if (writer === null) continue;
    const places = Array.from({ length: end - start }, (_, index) => start + index);
    const isShared = (at: number): boolean => {
      const pair = pairOf.get(at);
      return pair !== undefined && writerOf(others[pair[1 - side]!]!) !== writer;
    };
    const words = places.filter((at) => !isFiller(symbols[at]!));
    if (words.filter(isShared).length < leastOfAdded * words.length)
      bits.push(...places.filter(isShared).map((at) => pairOf.get(at)!));
  }
  return bits;
}

/** What two people have written in one place is a text of each, also where some words are the same, unless all are. */
function addedPlaces(own: readonly TextSymbol[], others: readonly TextSymbol[]): [number, number][] {
  return alikePlaces(
    own,
    others,
    areSame(own, others) ? keyOf : (symbol) => `${writerOf(symbol)}\u0000${keyOf(symbol)}`,
  );
}

const commonPlaces = (own: readonly TextSymbol[], others: readonly TextSymbol[]): [number, number][] =>
  areSame(own, others)
    ? own.map((_, at) => [at, at])
    : (placesByOrigin(own, others) ?? alikePlaces(own, others, keyOf));

/** Pairs of places, without the blanks and signs that are alone between changes on both sides. */
function alikePlaces(own: readonly TextSymbol[], others: readonly TextSymbol[], nameOf: NameOf): [number, number][] {
  const [first, second] = numbersOf([own, others], nameOf) as [number[], number[]];
  if (!hasMuchInCommon(first, second)) return [];
  const found: [number, number][] = [];
  new LCS(first, second).forEachCommonSymbol((x, y) => found.push([x, y]));
  matchOlder(found, own, others);
  const bits = new Set([bitsOf(found, 0, own, others), bitsOf(found, 1, others, own)].flat());
  const pairs = found.filter((pair) => !bits.has(pair));
  const runs: [number, number][][] = [];
  let before: [number, number] = [-1, -1];
  for (const pair of pairs) {
    // A word comes or goes with the blank behind it: who has written it has written that.
    const [x, y] = [before[0] + 1, before[1] + 1];
    const isSame = first[x] === second[y] && isFiller(own[x]!) && isAdded(own[x]!) === isAdded(others[y]!);
    if (isSame && (pair[0] === x) !== (pair[1] === y)) pair.splice(0, 2, x, y);
    const isNext = pair[0] === x && pair[1] === y;
    if (isNext && runs.length) runs.at(-1)!.push(pair);
    else runs.push([pair]);
    before = pair;
  }
  let [ownEnd, otherEnd] = [0, 0];
  return runs.flatMap((run, index) => {
    const [x, y] = run[0]!;
    const [nextX, nextY] = runs[index + 1]?.[0] ?? [own.length, others.length];
    const [lastX, lastY] = run.at(-1)!;
    const isChangedBefore = x > ownEnd && y > otherEnd;
    const isChangedBehind = nextX > lastX + 1 && nextY > lastY + 1;
    if (isChangedBefore && isChangedBehind && run.every(([at]) => isFiller(own[at]!))) return [];
    [ownEnd, otherEnd] = [lastX + 1, lastY + 1];
    return run;
  });
}

/**
 * What makes one text of another. Fields that go on in other paragraphs stay: what is before them and what is behind them are
 * texts of their own.
 */
export function compareTexts(own: readonly TextSymbol[], others: readonly TextSymbol[]): TextStep[] {
  const [halves, otherHalves] = [own, others].map((list) => list.filter(({ isHalfField }) => isHalfField));
  if (!halves!.length && !otherHalves!.length) return compareParts(own, others);
  if (halves!.length !== otherHalves!.length || halves!.some(({ key }, index) => key !== otherHalves![index]!.key)) {
    const isText = ({ isHalfField }: TextSymbol): boolean => !isHalfField;
    return compareParts(own.filter(isText), others.filter(isText));
  }
  const steps: TextStep[] = [];
  let [start, otherStart] = [0, 0];
  for (const [index, half] of halves!.entries()) {
    const [end, otherEnd] = [own.indexOf(half), others.indexOf(otherHalves![index]!)];
    steps.push(...compareParts(own.slice(start, end), others.slice(otherStart, otherEnd)));
    steps.push({ kind: 'keep', own: half, other: others[otherEnd]! });
    [start, otherStart] = [end + 1, otherEnd + 1];
  }
  return [...steps, ...compareParts(own.slice(start), others.slice(otherStart))];
}

const controlAround = ({ boxes }: TextSymbol): Box | undefined =>
  boxes.find(({ item }) => item.Type === para_InlineLevelSdt);

/** Where the text of the control ends that begins at a place. */
function endOfControl(symbols: readonly TextSymbol[], start: number): number {
  const control = controlAround(symbols[start]!)!.item;
  const end = symbols.findIndex((symbol, index) => index > start && controlAround(symbol)?.item !== control);
  return end < 0 ? symbols.length : end;
}

/** One text in the place of another, or right before that. What stands in a control that both have stays in that. */
function replace(own: readonly TextSymbol[], others: readonly TextSymbol[], isBefore: boolean): TextStep[] {
  for (const [x, symbol] of own.entries()) {
    const control = controlAround(symbol);
    const y = control ? others.findIndex((other) => controlAround(other)?.key === control.key) : -1;
    if (y < 0) continue;
    const [endX, endY] = [endOfControl(own, x), endOfControl(others, y)];
    return [
      ...replaceAll(own.slice(0, x), others.slice(0, y), isBefore),
      ...replaceAll(own.slice(x, endX), others.slice(y, endY), isBefore),
      ...replace(own.slice(endX), others.slice(endY), isBefore),
    ];
  }
  return replaceAll(own, others, isBefore);
}
function replaceAll(own: readonly TextSymbol[], others: readonly TextSymbol[], isBefore: boolean): TextStep[] {
  const removed = own.map((symbol): TextStep => ({ kind: 'remove', own: symbol }));
  const added: TextStep[] = others.length ? [{ kind: 'insert', others }] : [];
  return isBefore ? [...added, ...removed] : [...removed, ...added];
}

const isRemoved = (symbol: TextSymbol | undefined): boolean =>
  symbol !== undefined && reviewOfText(symbol) === reviewtype_Remove;
const isPart = (symbol: TextSymbol | undefined): boolean => symbol?.isContinued === true;

function compareParts(own: readonly TextSymbol[], others: readonly TextSymbol[]): TextStep[] {
  const steps: TextStep[] = [];
  let [x, y] = [0, 0];
  const goTo = (nextX: number, nextY: number): void => {
    // What has come in the place of a word, or as a part of it, stays there: what others have written goes behind or before that.
    const isBefore =
      (isRemoved(others[y - 1]) && !isRemoved(own[x - 1])) ||
      (isPart(others[y]) && !isPart(own[x])) ||
      (isPart(own[nextX]) && !isPart(others[nextY]));
    steps.push(...replace(own.slice(x, nextX), others.slice(y, nextY), isBefore));
    [x, y] = [nextX, nextY];
  };
  const pairs = commonPlaces(own, others);
  const clashes = clashingNumbers(own, others, pairs);
  for (const [nextX, nextY] of pairs) {
    if (clashes.left.has(own[nextX]!)) continue;
    goTo(nextX, nextY);
    steps.push({ kind: 'keep', own: own[x++]!, other: others[y++]! });
  }
  goTo(own.length, others.length);
  return clashes.left.size ? keepNumbersWhole(steps, clashes) : steps;
}
