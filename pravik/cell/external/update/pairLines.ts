import { LCS } from '../../../common/text/LCS.ts';

/** The texts of the cells of a row or column. */
export type Line = readonly string[];

/** Pairs of more lines than that are not compared one by one. */
const mostComparisons = 2e6;

const likeness = (one: Line, other: Line): number =>
  one.reduce((count, text, place) => (text && text === other[place] ? count + 1 : count), 0);

/** Between lines that are the same, those belong together that have most cells in common; without any, those at the same place. */
function pairBetween(pairs: number[], before: readonly Line[], now: readonly Line[], from: number, to: number): void {
  const [height, width] = [before.length, now.length];
  if (!height || !width) return;
  const isLarge = height * width * (before[0]!.length + 1) > mostComparisons;
  const alike = isLarge ? [] : before.map((line) => now.map((other) => likeness(line, other)));
  const best = Array.from({ length: isLarge ? 0 : height + 1 }, () => new Array<number>(width + 1).fill(0));
  const paired = (row: number, col: number): number => alike[row]![col]! + best[row + 1]![col + 1]!;
  for (let row = height - 1; row >= 0 && !isLarge; row--)
    for (let col = width - 1; col >= 0; col--)
      best[row]![col] = Math.max(paired(row, col), best[row + 1]![col]!, best[row]![col + 1]!);
  for (let row = 0, col = 0; row < height && col < width; ) {
    if (isLarge || paired(row, col) === best[row]![col]) pairs[from + row++] = to + col++;
    else if (best[row + 1]![col] === best[row]![col]) row++;
    else col++;
  }
}

/** How many cells have stayed as they were, less the lines that have come or gone. */
const soundness = (pairs: readonly number[], before: readonly Line[], now: readonly Line[]): number => {
  let [cells, count] = [0, 0];
  pairs.forEach((to, from) => {
    cells += likeness(before[from]!, now[to]!);
    count++;
  });
  return cells - (before.length + now.length - 2 * count);
};

/** Which line each one has become since `before`. Those that are gone have no place in the answer. */
export function pairLines(before: readonly Line[], now: readonly Line[]): number[] {
  const pairs: number[] = [];
  let [from, to] = [0, 0];
  const pairUntil = (end: number, otherEnd: number): void => {
    pairBetween(pairs, before.slice(from, end), now.slice(to, otherEnd), from, to);
    [from, to] = [end + 1, otherEnd + 1];
  };
  const keysOf = (lines: readonly Line[]): string[] => lines.map((line) => line.join('\0'));
  new LCS(keysOf(before), keysOf(now)).forEachCommonSymbol((first, second) => {
    pairUntil(first, second);
    pairs[first] = second;
  });
  pairUntil(before.length, now.length);
  const inPlace = Array.from({ length: Math.min(before.length, now.length) }, (_, place) => place);
  return soundness(pairs, before, now) > soundness(inPlace, before, now) ? pairs : inPlace;
}
