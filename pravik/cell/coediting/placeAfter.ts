import * as items from '../../common/base/codes/spreadsheetHistoryItems.ts';
import { CellBase } from '../base/CellBase.ts';
import { gc_nMaxCol0, gc_nMaxRow0 } from '../base/limits.ts';
import { Range } from '../base/Range.ts';
import { SortedLines } from '../belongings/cellChange.ts';
import { Follows, type SpreadsheetHistoryItem } from '../history/SpreadsheetHistory.ts';
import {
  UndoRedoData_FromTo,
  UndoRedoData_SheetRemove,
  UndoRedoData_ShiftCells,
  UndoRedoData_SortCells,
} from '../history/UndoRedoData.ts';
import { UndoRedoItemSerializable } from '../history/UndoRedoItemSerializable.ts';
import { g_oUndoRedoWorksheet } from '../history/undoRedoClasses.ts';
import { type Change, type MoveForm, movedBack, Reversible, targetOf, withData } from './changes.ts';

// Where cells go when somebody moves some, or removes them.

export interface Place {
  readonly sheetId: string;
  readonly range: Range;
}

export const isAsLarge = (one: Range, other: Range): boolean =>
  one.getWidth() === other.getWidth() && one.getHeight() === other.getHeight();

const movers: ReadonlySet<number> = new Set([
  items.historyitem_Worksheet_ShiftCells,
  items.historyitem_Worksheet_SortCells,
  items.historyitem_Worksheet_MoveCells,
  items.historyitem_Worksheet_Rename,
  items.historyitem_Worksheet_RenameTableColumns,
  items.historyitem_Workbook_SheetRemove,
]);
export const isMoverItem = ({ Class, Type, Follows: follows }: SpreadsheetHistoryItem): boolean =>
  Class !== null && follows === Follows.Nothing && movers.has(Type);
/** Whether other changes have to find their places anew after this one. */
export function isMover({ nActionType, oData }: Change): boolean {
  if (nActionType === items.historyitem_Worksheet_MoveCells) return 'offset' in oData!;
  // A sheet goes, too, when it is taken back that somebody has added it; and one that was removed comes back.
  if (oData instanceof UndoRedoData_SheetRemove) return true;
  return nActionType !== items.historyitem_Workbook_SheetRemove && movers.has(nActionType);
}

/** The cells that somebody moves by adding or removing some. */
export const movedBy = ({ bbox: { r1, c1, r2, c2 }, isHorizontal }: UndoRedoData_ShiftCells): Range =>
  isHorizontal ? new Range(c1, r1, gc_nMaxCol0, r2) : new Range(c1, r1, c2, gc_nMaxRow0);
export const isOfWholeLines = ({ bbox, isHorizontal }: UndoRedoData_ShiftCells): boolean =>
  isHorizontal ? bbox.r1 === 0 && bbox.r2 === gc_nMaxRow0 : bbox.c1 === 0 && bbox.c2 === gc_nMaxCol0;

export const isBlockMove = ({ nActionType, oData }: Change): boolean =>
  nActionType === items.historyitem_Worksheet_MoveCells && 'offset' in oData!;

const isSort = ({ oData }: Change): boolean => oData instanceof UndoRedoData_SortCells;

/** Whether a change has put copies of others' cells at a place. */
export function hasCopied({ oData, nActionType }: Change, { sheetId, range }: Place): boolean {
  if (oData instanceof MadeBefore) return oData.hasCopied({ sheetId, range });
  if (nActionType !== items.historyitem_Worksheet_MoveCells || !('offset' in oData!)) return false;
  const form = oData as MoveForm;
  return form.isCopy && form.target === sheetId && targetOf(form).containsRange(range);
}

const sortsBack = new WeakMap<UndoRedoData_SortCells, UndoRedoData_SortCells>();
/** Each formula that others have written asks for it, and what is worked out for its lines is kept with it. */
function sortedBack(data: UndoRedoData_SortCells): UndoRedoData_SortCells {
  const back = sortsBack.get(data) ?? new UndoRedoData_SortCells(data.bbox, data.to, data.from, data.isByRow);
  sortsBack.set(data, back);
  return back;
}

/** The change that takes back where another one has put cells. */
export function backOf(change: Change): Change {
  const { oData: data, nActionType } = change;
  if (nActionType === items.historyitem_Worksheet_RenameTableColumns) {
    const { from, to } = data as UndoRedoData_FromTo<unknown>;
    return from ? withData(change, new UndoRedoData_FromTo(to, from)) : change;
  }
  if (data instanceof UndoRedoData_ShiftCells)
    return withData(change, new UndoRedoData_ShiftCells(data.bbox, data.isHorizontal, !data.isInsert));
  if (data instanceof UndoRedoData_SortCells) return withData(change, sortedBack(data));
  if (data instanceof MadeBefore) return withData(change, data.back);
  return 'offset' in data! ? movedBack(change, data as MoveForm) : change;
}

export const offsetOf = ({ bbox, isHorizontal, isInsert }: UndoRedoData_ShiftCells): CellBase => {
  const sign = isInsert ? 1 : -1;
  return isHorizontal ? new CellBase(0, sign * bbox.getWidth()) : new CellBase(sign * bbox.getHeight(), 0);
};

/** Puts a range where its cells are after a shift; false where none is left. */
export function shiftRange(shift: UndoRedoData_ShiftCells, range: Range): boolean {
  const offset = offsetOf(shift);
  return !shift.bbox.isIntersectForShift(range, offset) || range.forShift(shift.bbox, offset);
}

const sortedLines = new WeakMap<UndoRedoData_SortCells, SortedLines>();
function linesOf(data: UndoRedoData_SortCells): SortedLines {
  const lines = sortedLines.get(data) ?? new SortedLines(data.bbox, data.from, data.to, data.isByRow);
  sortedLines.set(data, lines);
  return lines;
}

/** Where the cells of a range are after a change; null where none is left. */
export function placeAfter(place: Place, change: Change): Place | null {
  const { oData: data, nSheetId } = change;
  if (data instanceof UndoRedoData_SheetRemove) return data.sheetId === place.sheetId ? null : place;
  if (data instanceof MadeBefore) return data.placeOf(place);
  if (nSheetId !== place.sheetId) return place;
  const range = place.range.clone();
  if (data instanceof UndoRedoData_ShiftCells) return shiftRange(data, range) ? { ...place, range } : null;
  if (data instanceof UndoRedoData_SortCells) {
    linesOf(data).move(range);
    return { ...place, range };
  }
  if (change.nActionType !== items.historyitem_Worksheet_MoveCells) return place;
  const { from, offset, target, isCopy } = data as MoveForm;
  if (isCopy || !from.containsRange(range)) return place;
  range.setOffset(offset);
  return { sheetId: target, range };
}

/** Where cells are that belong together: where others have put them apart, all have gone with the first one. */
export function placeTogether(place: Place, change: Change): Place | null {
  const { r1, c1, r2, c2 } = place.range;
  const goOf = (row: number, col: number): Place | null =>
    placeAfter({ ...place, range: new Range(col, row, col, row) }, change);
  const [whole, first] = [placeAfter(place, change), goOf(r1, c1)];
  if (!whole) return null;
  const { range, sheetId } = whole;
  // Those that are gone aren't elsewhere.
  const isAt = (cell: Place | null, row: number, col: number): boolean =>
    !cell || (cell.sheetId === sheetId && cell.range.contains(col, row));
  const isWhole =
    isAt(first, range.r1, range.c1) &&
    isAt(goOf(r1, c2), range.r1, range.c2) &&
    isAt(goOf(r2, c1), range.r2, range.c1) &&
    isAt(goOf(r2, c2), range.r2, range.c2);
  return isWhole ? whole : first && { ...first, range: movedLike(place.range, firstOf(place).range, first.range) };
}

/** Where cells were before some changes; null for new ones. */
export const placeBefore = (place: Place | null, changes: readonly Change[]): Place | null =>
  changes.reduceRight((now, change) => now && placeAfter(now, backOf(change)), place);
export const placeBehind = (place: Place | null, changes: readonly Change[]): Place | null =>
  changes.reduce((now, change) => now && placeAfter(now, change), place);

// Cells that go different ways

/** Up to a thousand lines, and the last one. */
const linesBetween = (first: number, last: number): number[] => [
  ...Array.from({ length: Math.min(last - first, 1000) }, (_, at) => first + at),
  last,
];
/**
 * Whether some cells at the edge of a block go elsewhere than the block, whose first one is at `after`. Between which lines it is
 * to be parted then: columns where its first row doesn't stay together.
 */
function tearOf({ sheetId, range }: Place, after: Place | null, by: Change): 'rows' | 'columns' | null {
  if (by.nSheetId !== sheetId && !(by.oData instanceof MadeBefore)) return null;
  const { r1, c1, r2, c2 } = range;
  const isAway = (row: number, col: number): boolean => {
    const place = placeAfter({ sheetId, range: new Range(col, row, col, row) }, by);
    if (!place || !after) return place !== after;
    const [now, first] = [place.range, after.range];
    return place.sheetId !== after.sheetId || now.r1 - first.r1 !== row - r1 || now.c1 - first.c1 !== col - c1;
  };
  const [rows, cols] = [linesBetween(r1, r2), linesBetween(c1, c2)];
  if (cols.some((col) => isAway(r1, col))) return 'columns';
  return rows.some((row) => isAway(row, c1) || isAway(row, c2)) || cols.some((col) => isAway(r2, col)) ? 'rows' : null;
}
export const isTorn = (place: Place, after: Place | null, by: Change): boolean => tearOf(place, after, by) !== null;

/** Some cells that go the same way: where they were, and where they are then; null where they are gone. */
export interface Part {
  readonly was: Range;
  readonly is: Place | null;
}
const firstOf = ({ sheetId, range: { r1, c1 } }: Place): Place => ({ sheetId, range: new Range(c1, r1, c1, r1) });
/** A range as far from another one as that is from where it was. */
export const movedLike = (range: Range, from: Range, to: Range): Range => {
  const moved = range.clone();
  moved.setOffset(new CellBase(to.r1 - from.r1, to.c1 - from.c1));
  return moved;
};
const cutBy = (range: Range, area: Range): Range[] => {
  const common = area.intersectionSimple(range);
  return common ? [common, ...common.difference(range)] : [range];
};

/** A range in pieces of which each goes one way in a change. */
function piecesFor(place: Place, change: Change): Range[] {
  const { range, sheetId } = place;
  const { oData: data, nSheetId } = change;
  if (data instanceof MadeBefore) {
    const tear = tearOf(place, placeAfter(firstOf(place), change), change);
    if (!tear) return [range];
    const [head, tail] = [range.clone(), range.clone()];
    if (tear === 'rows') tail.r1 = (head.r2 = (range.r1 + range.r2) >> 1) + 1;
    else tail.c1 = (head.c2 = (range.c1 + range.c2) >> 1) + 1;
    return [head, tail].flatMap((half) => piecesFor({ sheetId, range: half }, change));
  }
  if (nSheetId !== sheetId) return [range];
  if (data instanceof UndoRedoData_ShiftCells) {
    const pieces = cutBy(range, movedBy(data));
    return data.isInsert ? pieces : pieces.flatMap((piece) => cutBy(piece, data.bbox));
  }
  if (data instanceof UndoRedoData_SortCells)
    return cutBy(range, data.bbox).flatMap((piece) =>
      data.bbox.containsRange(piece) ? linesOf(data).together(piece) : piece,
    );
  return isBlockMove(change) && !(data as MoveForm).isCopy ? cutBy(range, (data as MoveForm).from) : [range];
}

/** Where each of some cells goes in a change. */
export function partsAfter(place: Place, change: Change): Part[] {
  if (place.range.isOneCell()) return [{ was: place.range, is: placeAfter(place, change) }];
  return piecesFor(place, change).map((was) => {
    const first = firstOf({ ...place, range: was });
    const next = placeAfter(first, change);
    return { was, is: next && { ...next, range: movedLike(was, first.range, next.range) } };
  });
}
export const partsBehind = (place: Place, changes: readonly Change[]): Part[] =>
  changes.reduce<Part[]>(
    (parts, change) =>
      parts.flatMap(({ was, is }) =>
        is
          ? partsAfter(is, change).map((part) => ({ was: movedLike(part.was, is.range, was), is: part.is }))
          : { was, is },
      ),
    [{ was: place.range, is: place }],
  );

/** What has moved cells: as somebody made it who didn't know of others' changes before it, and as it is made behind these. */
export interface MadeSince {
  readonly was: readonly Change[];
  readonly is: readonly Change[];
  readonly of: object | null;
}

/**
 * Changes to the places of cells, as they are for those who came to know of them only after they had moved some of the cells
 * otherwise: these go back to where they were, then where the changes put them, and from there where they are moved anew.
 */
export class MadeBefore extends Reversible {
  constructor(
    readonly changes: readonly Change[],
    /** They take back a step: what it has torn apart is whole again. */
    readonly isReversal: boolean,
    private readonly since: readonly MadeSince[] = [],
    /** The same as single changes, as far as these can say it: what belongs to cells goes by them. */
    readonly parts: readonly Change[] = changes,
  ) {
    super();
  }

  /** More changes that were made without them. `of` is the step where one was taken back, and isn't made again. */
  with(since: MadeSince | null, parts: readonly Change[]): MadeBefore {
    return new MadeBefore(this.changes, this.isReversal, since ? [...this.since, since] : this.since, parts);
  }
  /** The cells of some lines that have been sorted meanwhile: they may go elsewhere than the rest of these lines. */
  sortedPartsOf({ sheetId, range }: Place): Range[] {
    const made = this.since.flatMap(({ was }) => was);
    return made.flatMap(({ oData, nSheetId }) =>
      nSheetId === sheetId && oData instanceof UndoRedoData_SortCells
        ? (oData.bbox.intersectionSimple(range) ?? [])
        : [],
    );
  }
  /** What was made since, as it is made on top of these changes. */
  get madeAnew(): readonly Change[] {
    return this.since.flatMap(({ is }) => is);
  }
  /** The way of the cells, as far as it leads back to before all changes; then that of those who have made these; and from there. */
  get way(): { readonly back: readonly Change[]; readonly again: readonly Change[]; readonly now: readonly Change[] } {
    const again = this.since.flatMap(({ was }) => was);
    return {
      back: again.toReversed().map(backOf),
      again,
      now: [...this.changes, ...this.madeAnew],
    };
  }
  hasCopied(place: Place): boolean {
    return !this.isReversal && this.isFirst(place, hasCopied);
  }
  /** Whether those who made the changes since had copied a cell, and that copy isn't made now. */
  lacksCopyOf(place: Place): boolean {
    let now: Place | null = place;
    for (const { was, is, of } of this.since.toReversed())
      for (const change of was.toReversed()) {
        // The source of a copy is where the way back leads.
        if (now && !is.length && !of && hasCopied(backOf(change), now)) return true;
        now &&= placeAfter(now, backOf(change));
      }
    return false;
  }
  /** Whether one of the changes has done something with a place. What has been done since, those who did that know. */
  isFirst(place: Place, has: (change: Change, place: Place) => boolean): boolean {
    let now: Place | null = place;
    for (const change of this.way.now.toReversed()) {
      if (now && has(change, now)) return this.changes.includes(change);
      now &&= placeAfter(now, backOf(change));
    }
    return false;
  }
  get back(): MadeBefore {
    const since = this.since.map(({ was, is, of }) => ({ was: is, is: was, of }));
    const back = (changes: readonly Change[]): Change[] => changes.toReversed().map(backOf);
    return new MadeBefore(back(this.changes), this.isReversal, since, back(this.parts));
  }

  /** The same without some changes. */
  private without(isLeftOut: (change: Change) => boolean): MadeBefore {
    const rest = (changes: readonly Change[]): readonly Change[] => changes.filter((one) => !isLeftOut(one));
    const since = this.since.map(({ was, is, of }) => ({ was: rest(was), is: rest(is), of }));
    const left = since.filter(({ was, is }) => was.length > 0 || is.length > 0);
    return new MadeBefore(rest(this.changes), this.isReversal, left);
  }
  /** Whether lines are in another order than before: what was sorted since, and is sorted again, stays as it was. */
  get isSorting(): boolean {
    const areSorted = (changes: readonly Change[]): boolean => changes.some(isSort);
    return areSorted(this.changes) || this.since.some(({ was, is }) => areSorted(was) !== areSorted(is));
  }
  private unsorted: MadeBefore | null = null;
  /** The same for all that names cells from elsewhere: it goes on naming the same places, whoever sorts them. */
  get withoutSorts(): MadeBefore {
    this.unsorted ??= this.without(isSort);
    return this.unsorted;
  }
  private get hasBlocks(): boolean {
    return [...this.changes, ...this.since.flatMap(({ was }) => was)].some(isBlockMove);
  }

  /** A range goes where its first and last lines go. Whole rows and columns stay whole. */
  placeOf(place: Place): Place | null {
    const { r1, c1, r2, c2 } = place.range;
    const whole = this.follow(place);
    if (!whole || place.range.isOneCell()) return whole;
    if (this.hasBlocks) {
      // Blocks that people have moved take no more along than themselves.
      const rest = this.without(isBlockMove);
      const same = rest.follow(place);
      return same?.sheetId === whole.sheetId && same.range.isEqual(whole.range) ? rest.placeOf(place) : whole;
    }
    // Sorted lines change places within a range that has several.
    const go = (range: Range): Place | null => this.withoutSorts.follow({ ...place, range });
    const [top, bottom] =
      r1 === r2 || (r1 === 0 && r2 === gc_nMaxRow0)
        ? []
        : [go(new Range(c1, r1, c2, r1)), go(new Range(c1, r2, c2, r2))];
    const [left, right] =
      c1 === c2 || (c1 === 0 && c2 === gc_nMaxCol0)
        ? []
        : [go(new Range(c1, r1, c1, r2)), go(new Range(c2, r1, c2, r2))];
    const { range } = whole;
    const next = new Range(
      left?.range.c1 ?? range.c1,
      top?.range.r1 ?? range.r1,
      right?.range.c2 ?? range.c2,
      bottom?.range.r2 ?? range.r2,
    );
    return { ...whole, range: next.c1 <= next.c2 && next.r1 <= next.r2 ? next : range };
  }
  private follow(place: Place): Place | null {
    const { since, changes } = this;
    let before = place;
    let at = since.length;
    while (at > 0) {
      const { was, is } = since[at - 1]!;
      const earlier = is.length && isLeftBy(was, before) ? null : placeBefore(before, was);
      // Cells that somebody had removed, and brought back, are where they were before.
      const gone = earlier ? at - 1 : this.removalBefore(at - 1);
      if (gone < 0) break;
      before = earlier ?? placeIn(since[gone]!.was, since[at - 1]!.was, before)!;
      at = gone;
    }
    // Cells that have come since come again, where that is made now.
    let now = at > 0 ? this.placeInNew(at, before) : placeBehind(before, changes);
    for (; at < since.length; at++) now = placeBehind(now, since[at]!.is);
    return now;
  }
  /** Where one of the cells is that the change before a place has added. */
  private placeInNew(at: number, place: Place): Place | null {
    const { is, was } = this.since[at - 1]!;
    const found = placeIn(is, was, place);
    const data = was[0]?.oData;
    if (!found || !(data instanceof UndoRedoData_ShiftCells)) return found;
    // Across new rows, columns are where they are in all others; and beside single cells, where those are that made room for them.
    const { r1, c1, r2, c2 } = place.range;
    const across = data.isHorizontal ? new Range(0, r1, gc_nMaxCol0, r2) : new Range(c1, 0, c2, gc_nMaxRow0);
    const before = new MadeBefore(this.changes, this.isReversal, this.since.slice(0, at));
    const whole = before.placeOf({ ...place, range: across })?.range;
    if (!whole) return null;
    const [row, col] = [data.bbox.r2 + 1, data.bbox.c2 + 1];
    const beside = data.isHorizontal ? new Range(col, r1, col, r2) : new Range(c1, row, c2, row);
    const lines = isOfWholeLines(data) ? whole : before.placeOf({ ...place, range: beside })?.range;
    if (!lines) return found;
    const range = found.range.clone();
    if (data.isHorizontal) [range.r1, range.r2] = [lines.r1, lines.r2];
    else [range.c1, range.c2] = [lines.c1, lines.c2];
    return { ...found, range };
  }
  private removalBefore(place: number): number {
    const { was, of } = this.since[place]!;
    const back = was[0]?.oData;
    if (!of || !(back instanceof UndoRedoData_ShiftCells)) return -1;
    return this.since.slice(0, place).findIndex(({ was: [first], of: step }) => {
      const data = first?.oData;
      if (step !== of || !(data instanceof UndoRedoData_ShiftCells) || data.isInsert) return false;
      const { bbox, isHorizontal } = data;
      return isHorizontal === back.isHorizontal && isAsLarge(bbox, back.bbox);
    });
  }
}

/** Whether a block was moved away from a place: what is there since is new. */
export const isLeftBy = (changes: readonly Change[], { sheetId, range }: Place): boolean =>
  changes.some((change) => {
    if (change.oData instanceof MadeBefore)
      return change.oData.isFirst({ sheetId, range }, (one, place) => isLeftBy([one], place));
    if (!isBlockMove(change) || change.nSheetId !== sheetId) return false;
    const { from, isCopy } = change.oData as MoveForm;
    const back = placeAfter({ sheetId, range }, backOf(change));
    return !isCopy && from.containsRange(range) && back?.sheetId === sheetId && back.range.isEqual(range);
  });

/** Where one of the cells that some changes add or remove is among those of others. */
function placeIn(others: readonly Change[], own: readonly Change[], place: Place): Place | null {
  const startOf = (change: Change | undefined): Range | undefined => {
    if (change && isBlockMove(change)) return (change.oData as MoveForm).from;
    return change?.oData instanceof UndoRedoData_ShiftCells ? change.oData.bbox : undefined;
  };
  const [first, next] = [startOf(own[0]), startOf(others[0])];
  if (!first || !next) return null;
  const range = place.range.clone();
  range.setOffset(new CellBase(next.r1 - first.r1, next.c1 - first.c1));
  return { ...place, range };
}

export const madeBefore = (
  changes: readonly Change[],
  isReversal: boolean,
  since: readonly MadeSince[] = [],
  parts = changes,
): Change =>
  new UndoRedoItemSerializable(
    g_oUndoRedoWorksheet,
    items.historyitem_Worksheet_ShiftCells,
    null,
    new MadeBefore(changes, isReversal, since, parts),
  );
