import { st_intervalclosed } from '../../base/codes/binary/chartBinary.ts';
import { CNumericDimension, CStringDimension } from '../model/extendedData.ts';
import type { CBinning, CSeries, Limit } from '../model/extendedSeries.ts';
import { _roundValue } from './valueScaling.ts';

// What the series of extended charts draw is worked out from their values first.

export interface Column {
  readonly name: string;
  readonly value: number;
}

/** The values of a series, and their names from the innermost level on. */
export interface ExtendedValues {
  readonly values: readonly (number | null)[];
  readonly names: readonly (readonly string[])[];
  readonly format: string | null;
}

export function valuesOf(series: CSeries): ExtendedValues {
  const dimensions = series.getData()?.dimension ?? [];
  const numbers = dimensions.find((one) => one instanceof CNumericDimension)?.levelData[0];
  const levels = dimensions.find((one) => one instanceof CStringDimension)?.levelData ?? [];
  const count = Math.max(numbers?.ptCount ?? 0, ...levels.map(({ ptCount }) => ptCount ?? 0));
  const places = Array.from({ length: count }, (_, index) => index);
  return {
    values: places.map((index) => numbers?.getPtByIndex(index)?.val ?? null),
    names: levels.map((level) => places.map((index) => level.getPtByIndex(index)?.val ?? '')),
    format: numbers?.formatCode ?? null,
  };
}

/** The values of equal names added up, in the order in which the names come first. */
export function calculateAggregation({ values, names: [names] }: ExtendedValues): Column[] {
  const sums = new Map<string, number>();
  for (const [index, value] of values.entries()) {
    const name = names?.[index] ?? '';
    if (value !== null) sums.set(name, (sums.get(name) ?? 0) + value);
  }
  return Array.from(sums, ([name, value]) => ({ name, value }));
}

const short = (value: number): string => String(_roundValue(Number(value.toPrecision(6))));
const limitOf = (limit: Limit | null): number | null => (typeof limit === 'number' ? limit : null);
const mostBins = 200;

const usualWidth = 5;

/** As wide as suits values that lie around their middle as chance has it, in two digits. */
function usualSize(numbers: readonly number[]): number {
  const count = numbers.length;
  const mean = numbers.reduce((sum, value) => sum + value, 0) / count;
  const spread = Math.sqrt(numbers.reduce((sum, value) => sum + (value - mean) ** 2, 0) / Math.max(1, count - 1));
  return (3.5 * spread) / Math.cbrt(count);
}

/** How many values lie in each of some equal ranges. */
export function calculateBinning({ values }: ExtendedValues, binning: CBinning | null): Column[] {
  const numbers = values.filter((value) => value !== null).sort((one, other) => one - other);
  const [min, max] = [numbers[0], numbers.at(-1)];
  if (min === undefined || max === undefined) return [];
  const within = (limit: number | null, isIn: (value: number) => boolean): number | null =>
    limit !== null && isIn(limit) ? limit : null;
  let underflow = within(limitOf(binning?.underflow ?? null), (value) => value > min && value <= max);
  let overflow = within(limitOf(binning?.overflow ?? null), (value) => value >= min && value < max);
  if (underflow !== null && overflow !== null && underflow > overflow) overflow = null;
  const isOwn = Boolean(binning?.binSize || binning?.binCount);
  // Where all are equal there is nothing to set apart.
  const isFlat = !isOwn && min === max;
  if (isFlat) [underflow, overflow] = [null, null];
  const [first, last] = [underflow ?? min, overflow ?? max];
  const span = last - first;
  const countOf = (width: number): number => Math.max(1, Math.ceil(span / width - 1e-9));
  let size = binning?.binSize || 0;
  let bins = size ? countOf(size) : 1;
  if (!size && binning?.binCount) {
    bins = Math.max(1, binning.binCount - Number(underflow !== null) - Number(overflow !== null));
    size = span / bins;
  } else if (!size) {
    const found = isFlat ? usualWidth : usualSize(numbers);
    if (found > 0) bins = countOf(found);
    size = Number(found.toPrecision(2)) || 1;
  }
  bins = Math.min(mostBins, bins);
  const isLeft = binning?.intervalClosed === st_intervalclosed.l;
  const inner = Array.from({ length: bins }, (_, bin): Column => {
    const isFirst = bin === 0 && underflow === null;
    const isLast = bin === bins - 1;
    const from = first + bin * size;
    // A rounded width leaves nobody outside.
    const to = isLast ? Math.max(last, first + (bin + 1) * size) : first + (bin + 1) * size;
    const slack = size * 1e-9;
    const isIn = (value: number): boolean =>
      isLeft
        ? value >= from - slack && (value < to - slack || (isLast && value <= to))
        : (isFirst ? value >= from : value > from + slack) && value <= to + slack;
    const [open, close] = isLeft ? ['[', isLast ? ']' : ')'] : [isFirst ? '[' : '(', ']'];
    return { name: `${open}${short(from)}, ${short(to)}${close}`, value: numbers.filter(isIn).length };
  });
  const outside = (limit: number | null, sign: string, isOut: (value: number) => boolean): Column[] =>
    limit === null ? [] : [{ name: `${sign} ${short(limit)}`, value: numbers.filter(isOut).length }];
  return [
    ...(isLeft
      ? outside(underflow, '<', (value) => value < first)
      : outside(underflow, '≤', (value) => value <= first)),
    ...inner,
    ...outside(overflow, '>', (value) => value > last),
  ];
}

/** The columns of a waterfall: each begins where the one before ends, subtotals at the ground. */
export function runningTotals(series: CSeries, { values }: ExtendedValues): { from: number; to: number }[] {
  const subtotals = new Set(series.layoutPr?.subtotals?.idx ?? []);
  let total = 0;
  return values.map((value, index) => {
    const from = subtotals.has(index) ? 0 : total;
    total = subtotals.has(index) && value !== null ? value : total + (value ?? 0);
    return { from, to: total };
  });
}

export interface BoxStatistics {
  readonly fStart: number;
  readonly fEnd: number;
  readonly fFirstQuartile: number;
  readonly fThirdQuartile: number;
  readonly fMedian: number;
  readonly fMean: number;
  readonly values: readonly number[];
}

const whiskerReach = 1.5;

/** What a box with whiskers shows of a group of values. */
export function _createBox(group: readonly number[], isExclusive: boolean): BoxStatistics | null {
  const values = [...group].sort((one, other) => one - other);
  const count = values.length;
  if (!count) return null;
  const quantile = (share: number): number => {
    const at = isExclusive ? share * (count + 1) - 1 : share * (count - 1);
    const held = Math.max(0, Math.min(count - 1, at));
    const low = Math.floor(held);
    return values[low]! + (held - low) * ((values[low + 1] ?? values[low]!) - values[low]!);
  };
  const [fFirstQuartile, fMedian, fThirdQuartile] = [quantile(0.25), quantile(0.5), quantile(0.75)];
  const reach = whiskerReach * (fThirdQuartile - fFirstQuartile);
  const inside = values.filter((value) => value >= fFirstQuartile - reach && value <= fThirdQuartile + reach);
  const fMean = values.reduce((sum, value) => sum + value, 0) / count;
  return { fStart: inside[0]!, fEnd: inside.at(-1)!, fFirstQuartile, fThirdQuartile, fMedian, fMean, values };
}

/** A name with its share of the whole; the names below it divide that up. */
export interface TreeNode {
  readonly name: string;
  readonly idx: number;
  /** The place of its topmost name among all of them. */
  readonly branch: number;
  value: number;
  readonly children: TreeNode[];
}

/** The names of all levels as a tree, each branch with the largest part first. */
export function treeOf({ values, names }: ExtendedValues): TreeNode[] {
  const roots: TreeNode[] = [];
  const outerFirst = names.toReversed();
  const current = outerFirst.map(() => '');
  for (const [index, value] of values.entries()) {
    if (value === null || value <= 0) continue;
    let nodes = roots;
    let branch = -1;
    for (const [level, row] of outerFirst.entries()) {
      const isLeaf = level === outerFirst.length - 1;
      // A new name ends those of the levels below it.
      if (row[index]) current.fill('', level);
      if (row[index] || isLeaf) current[level] = row[index] ?? '';
      const name = current[level]!;
      if (!name) continue;
      let node = nodes.find((one) => one.name === name);
      if (!node) {
        node = { name, idx: index, branch: branch < 0 ? roots.length : branch, value: 0, children: [] };
        nodes.push(node);
      }
      branch = node.branch;
      node.value += value;
      nodes = node.children;
    }
    if (!outerFirst.length) roots.push({ name: '', idx: index, branch: index, value, children: [] });
  }
  const sort = (nodes: TreeNode[]): void => {
    nodes.sort((one, other) => other.value - one.value);
    for (const { children } of nodes) sort(children);
  };
  sort(roots);
  return roots;
}
