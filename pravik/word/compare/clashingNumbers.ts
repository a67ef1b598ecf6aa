import { reviewtype_Add, reviewtype_Common, reviewtype_Remove } from '../../common/base/codes/textFormatting.ts';
import { isWithout, reviewOfText } from './changedWords.ts';
import type { TextStep } from './compareTexts.ts';
import type { TextSymbol } from './textSymbols.ts';
import { numbersIn } from './wholeNumbers.ts';

/** Numbers of which two people have made different ones. */
interface ClashingNumbers {
  /** What one of the texts has of them. */
  readonly left: ReadonlySet<TextSymbol>;
  /** Those of the other one, and which of them the first one has, too. */
  readonly others: readonly { readonly number: readonly TextSymbol[]; readonly isKnown: boolean }[];
}

const isChanged = (symbol: TextSymbol): boolean => reviewOfText(symbol) !== reviewtype_Common;
const isAdded = (symbol: TextSymbol): boolean => reviewOfText(symbol) === reviewtype_Add;
const isPartlyChanged = (number: readonly TextSymbol[]): boolean => number.some(isChanged) && !number.every(isChanged);
const numberNow = (number: readonly TextSymbol[]): string =>
  number
    .filter(isWithout(reviewtype_Remove))
    .map(({ key }) => key)
    .join('')
    .trim();

/**
 * Of 1,200, one may have made 1,300 and the other one 1,450, each by a few digits. Nobody has written what these digits make
 * together. `pairs` are the places of what both texts have.
 */
export function clashingNumbers(
  own: readonly TextSymbol[],
  others: readonly TextSymbol[],
  pairs: readonly (readonly [number, number])[],
): ClashingNumbers {
  const left = new Set<TextSymbol>();
  const clashing: { number: TextSymbol[]; isKnown: boolean }[] = [];
  if (!own.some(isChanged)) return { left, others: clashing };
  const [partners, ownPartners] = [new Map(pairs), new Map(pairs.map(([x, y]) => [y, x]))];
  const otherNumbers = numbersIn(others);
  for (const [start, end] of numbersIn(own)) {
    const number = own.slice(start, end);
    if (!number.some(isChanged)) continue;
    const places = number.flatMap((_, index) => partners.get(start + index) ?? []);
    const [from, to] = otherNumbers.find((range) => places.some((y) => y >= range[0] && y < range[1])) ?? [0, 0];
    const other = others.slice(from, to);
    // Beside it may stand what came of the other one when this was combined before.
    let [first, last] = [start, end];
    while (first > 0 && isAdded(own[first - 1]!)) first--;
    while (last < own.length && isAdded(own[last]!)) last++;
    const shared = other.flatMap((_, index) => ownPartners.get(from + index) ?? []);
    const isLost = number.some((symbol, index) => !isAdded(symbol) && !partners.has(start + index));
    const isNew = other.some((symbol, index) => {
      const known = own[ownPartners.get(from + index) ?? -1];
      return isChanged(symbol) && !(known && reviewOfText(known) === reviewOfText(symbol));
    });
    const isClash =
      places.every((y) => y >= from && y < to) &&
      shared.every((x) => x >= first && x < last) &&
      (isLost || isNew) &&
      (isPartlyChanged(number) || isPartlyChanged(other));
    // Both may have made the same of it, but not by the same digits.
    const areSame = numberNow(number) === numberNow(other);
    const isKnown = ` ${numberNow(own.slice(first, last))} `.includes(` ${numberNow(other)} `);
    const isShown = isWithout(reviewtype_Remove);
    const isFound =
      number.every((symbol, index) => !isShown(symbol) || partners.has(start + index)) &&
      other.every((symbol, index) => !isShown(symbol) || ownPartners.has(from + index));
    if (!isClash || (areSame && isFound)) continue;
    for (const symbol of [...number, ...shared.map((x) => own[x]!)]) left.add(symbol);
    if (other.length) clashing.push({ number: other, isKnown });
  }
  return { left, others: clashing };
}

/** Leaves a number as one has made it, and puts that of the other one beside it as a whole. */
export function keepNumbersWhole(steps: readonly TextStep[], { left, others: numbers }: ClashingNumbers): TextStep[] {
  return steps.flatMap((step): TextStep | TextStep[] => {
    if (step.kind === 'remove' && left.has(step.own)) return { kind: 'leave', own: step.own };
    if (step.kind !== 'insert') return step;
    const parts: TextStep[] = [];
    let { others } = step;
    for (const { number, isKnown } of numbers) {
      const at = others.indexOf(number[0]!);
      if (at < 0) continue;
      if (at > 0) parts.push({ kind: 'insert', others: others.slice(0, at) });
      const writer = number.find(isChanged)?.pieces[0]?.run.GetReviewInfo();
      parts.push({ kind: 'insert', others: number, isKnown, ...(writer && { writer }) });
      others = others.slice(at + number.length);
    }
    if (others.length) parts.push({ kind: 'insert', others });
    return parts;
  });
}
