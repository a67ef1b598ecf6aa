import { type Framing, items } from '../../common/base/memory/itemFraming.ts';
import { CellBase } from '../base/CellBase.ts';
import { cornerOf, Range } from '../base/Range.ts';
import { g_oRangeCache, getSqRefString } from '../base/rangeCache.ts';
import { shiftReferences } from '../base/shiftReferences.ts';
import { everywhere, type MovedCells, type PlaceChange, type Reach, type ShiftedCells } from './cellChange.ts';
import { changeItems, changeText, readText } from './itemBytes.ts';

// What a sheet keeps in bytes names cells. These are the pieces from which `keptPlaces.ts` says where.

/** What a value of a kept record follows. */
export interface Context {
  /** Changes a formula. One that is read anew for each cell of its record says how far these reach. */
  formula(text: string, reach?: Reach): string;
  /** Where the sheet's own cells are, if those have changed. */
  readonly place: PlaceChange | null;
  /** The same where rows and columns moved: breaks and drawings go with these alone. */
  readonly shift: ShiftedCells | null;
  /** How far formulas are from the cell for which they were written. */
  readonly rows: number;
  readonly cols: number;
  /** How far the cell that they are for then is from the place where that one has come to. */
  readonly next?: CellBase;
  /** How far the cells of the record reach around the one for which its formulas are then. */
  readonly reach?: Reach;
  /** Formulas name other cells in each place, as copies do. */
  readonly isRepeated?: boolean;
  /** A block that is moved within its sheet, and whether the record is to go with it. */
  readonly moved?: { readonly change: MovedCells; readonly isGoing: boolean };
}

/** What becomes of a value. Null where the cells are gone that it is about. */
export type Follow = (value: Uint8Array, context: Context) => Uint8Array | null;
export type Parts = Readonly<Record<number, Follow>>;

/** A list whose parts are about cells. With one that it can't do without, it goes. */
export const record =
  (framing: Framing, parts: Parts, needed = -1): Follow =>
  (value, context) => {
    let isGone = false;
    const changed = changeItems(value, framing, (item, part) => {
      const follow = parts[item];
      const next = follow ? follow(part, context) : part;
      isGone ||= next === null && item === needed;
      return next;
    });
    return isGone ? null : changed;
  };

/** A list of entries of one kind, which goes with the last of them. */
export const entries = (item: number, follow: Follow): Follow => {
  const all = record(items, { [item]: follow });
  return (value, context) => {
    const changed = all(value, context);
    return changed?.length === 0 && value.length > 0 ? null : changed;
  };
};

const formulaOf =
  (isRelative: boolean): Follow =>
  (value, context) =>
    changeText((text) => {
      const { rows, cols, next, reach = everywhere } = context;
      const own = rows || cols ? shiftReferences(text, rows, cols, isRelative) : text;
      const there = context.formula(own, isRelative ? reach : undefined);
      return next?.row || next?.col ? shiftReferences(there, next.row, next.col, isRelative) : there;
    })(value);

export const formula = formulaOf(false);
/** The formula of a record that is read anew for each of its cells. */
export const relativeFormula = formulaOf(true);

/** Where the cells of a text with references are; null where none is left. */
export function movedRanges(text: string, place: PlaceChange): string | null {
  const known = g_oRangeCache.getRangesFromSqRef(text);
  const after = getSqRefString(known.flatMap((range) => place.placesOf(range)));
  return after === getSqRefString(known) ? text : after || null;
}

/** Several ranges with blanks between them, of the sheet itself. */
export const ranges: Follow = (value, { place, moved }) => {
  if (!place) return value;
  if (moved?.change.isAlikeIn(g_oRangeCache.getRangesFromSqRef(readText(value)))) return moved.isGoing ? null : value;
  return changeText((text) => movedRanges(text, place))(value);
};

/** Where the cells of one range are, which stays in one piece; null where none is left. */
export function movedRange(text: string, place: PlaceChange): string | null {
  const moved = g_oRangeCache.getKweRange(text)?.clone();
  if (!moved) return text;
  return place.move(moved) ? moved.getName() : null;
}
export const range: Follow = (value, { place }) =>
  place ? changeText((text) => movedRange(text, place))(value) : value;

/** Formulas name cells around their own so far. */
const mostReached = 200;

/**
 * The cell of some ranges that is farthest from where rows or columns come or go. Its formula goes on naming the one before or
 * behind it; at the edge, that would be another one, or gone.
 */
function cellAwayFrom({ bbox, offset, isInsert }: ShiftedCells, parts: readonly Range[]): Range {
  const isDown = offset.row !== 0;
  const [first, last] = isDown ? [bbox.r1, bbox.r2] : [bbox.c1, bbox.c2];
  const distanceOf = ({ r1, c1 }: Range): number => {
    const line = isDown ? r1 : c1;
    return Math.max(first - line, line - (isInsert ? first - 1 : last));
  };
  const cells = parts.flatMap(({ r1, c1, r2, c2 }) => {
    const [row, col] = isDown ? [Math.min(r2, r1 + mostReached), c1] : [r1, Math.min(c2, c1 + mostReached)];
    return [new Range(c1, r1, c1, r1), new Range(col, row, col, row)];
  });
  return cells.reduce((best, one) => (distanceOf(one) > distanceOf(best) ? one : best));
}

/** How far some ranges reach around a cell. */
function reachAround(row: number, col: number, ranges: readonly Range[]): Reach {
  const all = ranges.reduce((whole, part) => whole.union(part));
  return { up: row - all.r1, down: all.r2 - row, left: col - all.c1, right: all.c2 - col };
}

/** How far formulas go from the first row and column of some ranges to those that they have then. */
function stepsToFirst(
  text: string,
  place: PlaceChange,
  shift: ShiftedCells | null,
  isRepeated = false,
): Pick<Context, 'rows' | 'cols' | 'next' | 'reach'> {
  const known = g_oRangeCache.getRangesFromSqRef(text);
  const places = known.flatMap((range) => place.placesOf(range));
  if (places.length === 0) return { rows: 0, cols: 0 };
  const [before, after] = [cornerOf(known), cornerOf(places)];
  if (isRepeated) return { rows: after.row - before.row, cols: after.col - before.col };
  // What a formula names may go elsewhere than its cell: it follows for one that is left.
  const parts = known.flatMap((range) => place.partsLeft(range));
  const isFirst = ({ r1, c1 }: Range): boolean => r1 === before.row && c1 === before.col;
  const left = shift ? known.filter(isFirst).flatMap((range) => place.partsLeft(range)) : [];
  const { r1, c1 } = shift ? cellAwayFrom(shift, left.length > 0 ? left : parts) : (parts.find(isFirst) ?? parts[0]!);
  const own = new Range(c1, r1, c1, r1);
  const there = place.placesOf(own)[0] ?? own;
  const next = new CellBase(after.row - there.r1, after.col - there.c1);
  return { rows: r1 - before.row, cols: c1 - before.col, next, reach: reachAround(r1, c1, parts) };
}

/** A record with ranges, and with formulas that are read from the first row and column of these. */
export const ruled = (framing: Framing, rangesItem: number, parts: Parts): Follow => {
  const follow = record(framing, { ...parts, [rangesItem]: ranges }, rangesItem);
  return (value, context) => {
    const { place, shift, rows, cols, moved } = context;
    if (!place) return follow(value, context);
    let text = '';
    changeItems(value, framing, (item, part) => {
      if (item === rangesItem) text = readText(part);
      return part;
    });
    const known = g_oRangeCache.getRangesFromSqRef(text);
    if (moved?.change.isAlikeIn(known)) {
      const { row, col } = cornerOf(known);
      return follow(value, { ...context, reach: reachAround(row, col, known) });
    }
    const steps = stepsToFirst(text, place, shift, context.isRepeated);
    return follow(value, { ...context, ...steps, rows: rows + steps.rows, cols: cols + steps.cols });
  };
};
