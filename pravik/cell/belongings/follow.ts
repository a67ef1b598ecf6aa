import { type Framing, items } from '../../common/base/memory/itemFraming.ts';
import type { Range } from '../base/Range.ts';
import { g_oRangeCache, getSqRefString } from '../base/rangeCache.ts';
import { shiftReferences } from '../base/shiftReferences.ts';
import type { PlaceChange, ShiftedCells } from './cellChange.ts';
import { changeItems, changeText, readText } from './itemBytes.ts';

// What a sheet keeps in bytes names cells. These are the pieces from which `keptPlaces.ts` says where.

/** What a value of a kept record follows. */
export interface Context {
  /** Changes a formula. One that is read anew for each cell of its record is `isRelative`. */
  formula(text: string, isRelative: boolean): string;
  /** Where the sheet's own cells are, if those have changed. */
  readonly place: PlaceChange | null;
  /** The same where rows and columns moved: breaks and drawings go with these alone. */
  readonly shift: ShiftedCells | null;
  /** How far formulas are from the cell for which they were written. */
  readonly rows: number;
  readonly cols: number;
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
      const { rows, cols } = context;
      return context.formula(rows || cols ? shiftReferences(text, rows, cols) : text, isRelative);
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
export const ranges: Follow = (value, { place }) =>
  place ? changeText((text) => movedRanges(text, place))(value) : value;

/** How far the first cell that is left of some ranges lies from the first one that there was. */
function stepToFirst(text: string, place: PlaceChange): { rows: number; cols: number } {
  const known = g_oRangeCache.getRangesFromSqRef(text);
  const [first] = known;
  const [left]: Range[] = known.flatMap((range) => place.partsLeft(range));
  return first && left ? { rows: left.r1 - first.r1, cols: left.c1 - first.c1 } : { rows: 0, cols: 0 };
}

/** A record with ranges, and with formulas that are read from the first cell of these. */
export const ruled = (framing: Framing, rangesItem: number, parts: Parts): Follow => {
  const follow = record(framing, { ...parts, [rangesItem]: ranges }, rangesItem);
  return (value, context) => {
    const { place, rows, cols } = context;
    if (!place) return follow(value, context);
    let step = { rows: 0, cols: 0 };
    changeItems(value, framing, (item, part) => {
      if (item === rangesItem) step = stepToFirst(readText(part), place);
      return part;
    });
    return follow(value, { ...context, rows: rows + step.rows, cols: cols + step.cols });
  };
};
