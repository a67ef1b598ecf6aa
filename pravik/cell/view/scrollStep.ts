import type { AxisMap } from './AxisMap.ts';

/** What a view shows of the rows or the columns, in pixels of their axis. */
interface ScrolledPart {
  readonly scroll: number;
  readonly room: number;
  /** How many stand still. */
  readonly frozen: number;
  /** How many hold something. */
  readonly used: number;
}

/**
 * How much further to scroll after a change, for the same rows (or columns) to be seen: others before them may have gone,
 * come back or grown. Where so little is left that the view would be half empty, it shows the end of that. Who sees where they
 * begin goes on seeing that.
 */
export function scrollStep(before: AxisMap, now: AxisMap, { scroll, room, frozen, used }: ScrolledPart): number {
  if (scroll === 0) return 0;
  const first = before.indexAt(before.startOf(frozen) + scroll);
  const placeOf = (axis: AxisMap): number => axis.startOf(first) - axis.startOf(frozen);
  const step = placeOf(now) - placeOf(before);
  if (step >= 0) return step;
  // One free row is seen below the last one.
  const furthest = (axis: AxisMap): number => axis.startOf(used + 1) - room;
  const end = scroll > furthest(before) ? scroll : furthest(now);
  return Math.max(0, Math.min(scroll + step, end)) - scroll;
}
