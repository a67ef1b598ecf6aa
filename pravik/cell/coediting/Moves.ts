import * as items from '../../common/base/codes/spreadsheetHistoryItems.ts';
import { CellBase } from '../base/CellBase.ts';
import { gc_nMaxCol0, gc_nMaxRow0 } from '../base/limits.ts';
import { Range } from '../base/Range.ts';
import { shiftReferences } from '../base/shiftReferences.ts';
import { stretch } from '../belongings/cellChange.ts';
import {
  changeReferences,
  dropSheet,
  isSameSheet,
  moveReferences,
  renameSheet,
} from '../calculation/rewriteFormula.ts';
import {
  UndoRedoData_CellData,
  UndoRedoData_CellSimpleData,
  UndoRedoData_CellValueData,
  UndoRedoData_FromTo,
  UndoRedoData_IndexSimpleProp,
  UndoRedoData_SheetAdd,
  UndoRedoData_SheetRemove,
  UndoRedoData_ShiftCells,
  UndoRedoData_SortCells,
} from '../history/UndoRedoData.ts';
import { UndoRedoItemSerializable } from '../history/UndoRedoItemSerializable.ts';
import { g_oUndoRedoCell, g_oUndoRedoCol, g_oUndoRedoRow, g_oUndoRedoWorksheet } from '../history/undoRedoClasses.ts';
import type { DefinedName } from '../sheet/formulaServices.ts';
import type { Hyperlink } from '../sheet/Hyperlink.ts';
import type { Crossing } from '../sheet/worksheetShift.ts';
import type { FilterChange } from '../tables/filterRows.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { type BlockForm, type Change, type MoveForm, type NameForm, RestoredCells, withData } from './changes.ts';
import { coversOthers } from './coversOthers.ts';
import { moveBelongings } from './moveBelongings.ts';
import {
  backOf,
  isAsLarge,
  isMover,
  MadeBefore,
  madeBefore,
  offsetOf,
  type Place,
  placeAfter,
  shiftRange,
} from './placeAfter.ts';
import type { LostFormula } from './stepHeads.ts';

// Two rows of changes start from the same workbook. One has been made; the other is to be made on top of it, and has to find
// its cells again. Changes that move cells, or rename or remove sheets, are noted here. Each change of the other row passes all
// of them, one after the other. Where it moves something itself, these pass it, too: from then on they stand where they are
// behind it.

/** A change that has been made, and what its sheets were called then. */
interface Passed {
  readonly change: Change;
  readonly name: string;
  readonly targetName: string;
  /** The step that it is of. */
  readonly step?: string | null;
}

/** No sheet is called so. */
const nowhere = '\u0000';

/** A formula after a change: that of a sheet or, without one, of a name. The change may take it to another sheet. */
function moveText(
  text: string,
  sheetId: string | null,
  { change, name, targetName }: Passed,
  nextSheetId = sheetId,
): string {
  const { oData: data, nSheetId } = change;
  if (data instanceof UndoRedoData_SheetRemove) return dropSheet(text, name);
  if (change.nActionType === items.historyitem_Worksheet_Rename)
    return renameSheet(text, name, (data as UndoRedoData_FromTo<string>).to);
  const own = sheetId === null ? '' : sheetId === nSheetId ? name : nowhere;
  if (data instanceof UndoRedoData_ShiftCells)
    return moveReferences(text, own, name, (range) => shiftRange(data, range));
  if (data instanceof MadeBefore)
    return moveReferences(text, own, name, (range) => {
      const next = data.placeOf({ sheetId: nSheetId!, range })?.range;
      if (next) range.assign(next.c1, next.r1, next.c2, next.r2);
      return next !== undefined;
    });
  if (change.nActionType !== items.historyitem_Worksheet_MoveCells) return text;
  const { from, offset, target, isCopy } = data as MoveForm;
  if (isCopy) return text;
  const home = own === nowhere && sheetId === target ? targetName : own;
  return changeReferences(text, home, nextSheetId === sheetId ? home : targetName, (range, sheet) => {
    if (!isSameSheet(sheet, name)) return undefined;
    if (from.containsRange(range)) range.setOffset(offset);
    else if (target !== nSheetId || !stretch(range, from, offset)) return undefined;
    return { range, sheet: targetName };
  });
}

/** What a cell has after a change that puts it so many rows and columns further, and maybe on another sheet. */
function moveValue(
  value: unknown,
  sheetId: string,
  by: Passed,
  rows: number,
  cols: number,
  nextSheetId = sheetId,
): unknown {
  if (value instanceof UndoRedoData_CellData) {
    const moved = moveValue(value.value, sheetId, by, rows, cols, nextSheetId);
    return new UndoRedoData_CellData(moved as UndoRedoData_CellValueData, value.style);
  }
  if (!(value instanceof UndoRedoData_CellValueData) || value.formula === null) return value;
  const { value: result, formulaRef, ca, cm, vm, aca } = value;
  const ref = formulaRef && placeAfter({ sheetId, range: formulaRef }, by.change);
  const text = moveText(value.formula, sheetId, by, nextSheetId);
  // In sorted lines formulas go on naming their own line, as far as nothing they name is lost by that.
  const isSorted = by.change.oData instanceof UndoRedoData_SortCells && (rows !== 0 || cols !== 0);
  const inLine = isSorted ? shiftReferences(text, rows, cols) : text;
  return new UndoRedoData_CellValueData(
    inLine.includes('#REF!') ? text : inLine,
    result,
    ref?.range ?? null,
    ca,
    cm,
    vm,
    aca,
  );
}

/** The row or column after a change in which the first cell of some is then; null where none is left. */
function lineAfter(cells: Range, isColumn: boolean, sheetId: string, by: Passed): number | null {
  const place = placeAfter({ sheetId, range: cells }, by.change);
  return place && (isColumn ? place.range.c1 : place.range.r1);
}

const sortsIn = (data: object | null): readonly UndoRedoData_SortCells[] =>
  data instanceof UndoRedoData_SortCells ? [data] : data instanceof MadeBefore ? data.sorts : [];

const shiftsIn = (data: object | null): readonly UndoRedoData_ShiftCells[] =>
  data instanceof UndoRedoData_ShiftCells ? [data] : data instanceof MadeBefore ? data.shifts : [];

/** Lines that were added or taken away since don't matter to those that are sorted. Who has sorted cells first has them so. */
function moveSort(change: Change, { bbox, from, to, isByRow }: UndoRedoData_SortCells, by: Passed): Change[] {
  const { oData: other, nSheetId } = by.change;
  const sheetId = change.nSheetId!;
  const place = placeAfter({ sheetId, range: bbox }, by.change);
  const isOrdered = nSheetId === sheetId && sortsIn(other).some((sort) => sort.bbox.isIntersect(bbox));
  if (!place || isOrdered) return [];
  // Where others have moved some of the cells of a line, no order brings them together again.
  const isWhole = other instanceof MadeBefore && other.isReversal;
  if (nSheetId === sheetId && !isWhole && shiftsIn(other).some((shift) => areScattered(bbox, shift))) return [];
  const { range } = place;
  const lineOf = (line: number): number | null => {
    if (!(other instanceof UndoRedoData_ShiftCells || other instanceof MadeBefore))
      return line + (isByRow ? range.c1 - bbox.c1 : range.r1 - bbox.r1);
    const cells = bbox.clone();
    if (isByRow) cells.c1 = cells.c2 = line;
    else cells.r1 = cells.r2 = line;
    return lineAfter(cells, isByRow, sheetId, by);
  };
  const linesOf = (lines: readonly number[]): number[] => lines.flatMap((line) => lineOf(line) ?? []);
  const [first, last] = isByRow ? [range.c1, range.c2] : [range.r1, range.r2];
  const [next, wanted] = [linesOf(from), linesOf(to)];
  // Lines that stand among others by now have no order of their own: none may be lost.
  const isTogether = [...next, ...wanted].every((line) => first <= line && line <= last);
  const all = new Set(next);
  const isOrder =
    all.size === next.length && next.length === wanted.length && new Set([...next, ...wanted]).size === all.size;
  if (!isTogether || !isOrder) return [];
  return [withData(change, new UndoRedoData_SortCells(range, next, wanted, isByRow), place.sheetId)];
}

/** The values that a change gives to cells, each as a change of its own. */
function valuesIn(change: Change): Change[] {
  const { nActionType, oData, nSheetId } = change;
  if (oData instanceof UndoRedoData_CellSimpleData)
    return oData.oNewVal instanceof UndoRedoData_CellValueData ? [change] : [];
  if (nActionType !== items.historyitem_Worksheet_MoveCells || !('bbox' in oData!)) return [];
  return (oData as BlockForm).cells.map(({ nRow, nCol, oNewVal }) => {
    const data = new UndoRedoData_CellSimpleData(nRow, nCol, null, oNewVal.value);
    return new UndoRedoItemSerializable(g_oUndoRedoCell, items.historyitem_Cell_ChangeValue, nSheetId, data);
  });
}
/** Whether a change gives cells formulas that name others which are gone. */
export const isBroken = (change: Change): boolean =>
  valuesIn(change).some(({ oData }) => {
    const { oNewVal } = oData as UndoRedoData_CellSimpleData<UndoRedoData_CellValueData>;
    return oNewVal.formula?.includes('#REF!') === true;
  });

/** Whether a shift has moved only some of the cells that another one moves: which was first makes a difference then. */
function areCrossed(data: object | null, by: object | null): boolean {
  if (!(data instanceof UndoRedoData_ShiftCells)) return false;
  const { r1, c1, r2, c2 } = data.bbox;
  const behind = data.isHorizontal ? new Range(c1, r1, gc_nMaxCol0, r2) : new Range(c1, r1, c2, gc_nMaxRow0);
  return areScattered(data.bbox, by) || areScattered(behind, by);
}

const isWithin = (line: number, start: number): boolean => start === 0 || start < line;

/** What of the rows or columns that others have added or removed lies across some cells, which are at `next` by now. */
function crossingOf({ bbox, isHorizontal, isInsert }: UndoRedoData_ShiftCells, cells: Range, next: Range): Crossing[] {
  const [first, last, from, to, now] = isHorizontal
    ? [bbox.c1, bbox.c2, cells.c1, cells.c2, next.c1]
    : [bbox.r1, bbox.r2, cells.r1, cells.r2, next.r1];
  if (first > to || last < from) return [];
  if (isInsert)
    return first > from || now === from
      ? [{ start: Math.max(0, first - from), count: last - first + 1, isInsert }]
      : [];
  const start = Math.max(first, from);
  return [{ start: start - from, count: Math.min(last, to) - start + 1, isInsert }];
}

/** Whether a change has put some of the cells of a range elsewhere than the others, or others among them. */
function areScattered(cells: Range, by: object | null): boolean {
  if (by instanceof UndoRedoData_SortCells) {
    const { bbox, from, to, isByRow } = by;
    const isIn = (line: number): boolean =>
      cells.isIntersect(isByRow ? new Range(line, bbox.r1, line, bbox.r2) : new Range(bbox.c1, line, bbox.c2, line));
    return from.some((line, at) => isIn(line) !== isIn(to[at]!));
  }
  if (!(by instanceof UndoRedoData_ShiftCells)) return false;
  const { r1, c1, r2, c2 } = by.bbox;
  // Whole rows have all that moves sideways in them, and whole columns what moves up or down.
  if (by.isHorizontal)
    return (
      c1 <= cells.c2 && r1 <= cells.r2 && cells.r1 <= r2 && cells.c2 < gc_nMaxCol0 && (cells.r1 < r1 || r2 < cells.r2)
    );
  return (
    r1 <= cells.r2 && c1 <= cells.c2 && cells.c1 <= c2 && cells.r2 < gc_nMaxRow0 && (cells.c1 < c1 || c2 < cells.c2)
  );
}

/** Up to a thousand lines, and the last one. */
const linesBetween = (first: number, last: number): number[] => [
  ...Array.from({ length: Math.min(last - first, 1000) }, (_, at) => first + at),
  last,
];
/** Whether some cells at the edge of a block have gone elsewhere than the block. */
function isTorn({ sheetId, range }: Place, after: Place, by: Change): boolean {
  if (by.nSheetId !== sheetId) return false;
  const { r1, c1, r2, c2 } = range;
  const [rows, cols] = [after.range.r1 - r1, after.range.c1 - c1];
  const isAway = (row: number, col: number): boolean => {
    const place = placeAfter({ sheetId, range: new Range(col, row, col, row) }, by);
    return place?.sheetId !== after.sheetId || place.range.r1 !== row + rows || place.range.c1 !== col + cols;
  };
  return (
    linesBetween(r1, r2).some((row) => isAway(row, c1) || isAway(row, c2)) ||
    linesBetween(c1, c2).some((col) => isAway(r1, col) || isAway(r2, col))
  );
}

/** Whether cells that a shift would move apart from their lines have been sorted with these: now others stand there. */
export function areSortedApart({ bbox, isHorizontal }: UndoRedoData_ShiftCells, by: Change): boolean {
  if (!(by.oData instanceof UndoRedoData_SortCells)) return false;
  const { bbox: sorted, from, to, isByRow } = by.oData;
  if (isByRow !== isHorizontal) return areScattered(bbox, by.oData);
  const [first, last, start, end, line] = isHorizontal
    ? [sorted.r1, sorted.r2, bbox.r1, bbox.r2, bbox.c1]
    : [sorted.c1, sorted.c2, bbox.c1, bbox.c2, bbox.r1];
  const isInPart = start <= last && first <= end && (first < start || end < last);
  return isInPart && from.some((one, at) => one !== to[at] && Math.max(one, to[at]!) >= line);
}

/** Whether new cells would come before others that were put at the same place, and these before them. */
function isTie(one: Change, other: Change): boolean {
  const [first, second] = [one.oData, other.oData];
  if (!(first instanceof UndoRedoData_ShiftCells && second instanceof UndoRedoData_ShiftCells)) return false;
  if (!first.isInsert || !second.isInsert || first.isHorizontal !== second.isHorizontal) return false;
  const [a, b] = [first.bbox, second.bbox];
  const isAlong = first.isHorizontal ? a.r1 <= b.r1 && b.r2 <= a.r2 : a.c1 <= b.c1 && b.c2 <= a.c2;
  return isAlong && one.nSheetId === other.nSheetId && (first.isHorizontal ? a.c1 === b.c1 : a.r1 === b.r1);
}

/** New cells come before the one that they came before; of cells that are removed, others may have put some between. */
function moveShift(change: Change, data: UndoRedoData_ShiftCells, by: Passed): Change[] {
  const sheetId = change.nSheetId!;
  const { bbox, isHorizontal, isInsert } = data;
  const isApart = areSortedApart(data, by.change) || (!isInsert && areScattered(bbox, by.change.oData));
  if (by.change.nSheetId === sheetId && isApart) return [];
  const first = bbox.clone();
  if (isInsert) {
    if (isHorizontal) first.c2 = first.c1;
    else first.r2 = first.r1;
  }
  const other = by.change.oData;
  const place = placeAfter({ sheetId, range: first }, by.change);
  if (place && place.sheetId !== sheetId) return [change];
  let next = place?.range;
  // Where a sort has parted a line, its sorted cells may be in another line by now than the rest: neither is removed.
  const goesElsewhere = (part: Range): boolean => {
    const line = placeAfter({ sheetId, range: part }, by.change)?.range;
    return !line || (isHorizontal ? line.c1 !== next!.c1 : line.r1 !== next!.r1);
  };
  if (next && !isInsert && other instanceof MadeBefore && other.sortedPartsOf(bbox).some(goesElsewhere)) return [];
  if (!next) {
    // The cell is gone. New ones come where it was, unless its whole row or column went that they were for.
    if (!isInsert || !(other instanceof UndoRedoData_ShiftCells) || other.isHorizontal !== isHorizontal) return [];
    next = first;
    if (isHorizontal) next.c1 = other.bbox.c1;
    else next.r1 = other.bbox.r1;
  }
  if (isInsert) {
    if (isHorizontal) next.c2 = next.c1 + bbox.getWidth() - 1;
    else next.r2 = next.r1 + bbox.getHeight() - 1;
    if (data instanceof RestoredCells) {
      const restored = new RestoredCells(next, isHorizontal, data.kept);
      restored.texts.push(...data.texts, (text) => moveText(text, sheetId, by));
      const isAcross =
        other instanceof UndoRedoData_ShiftCells &&
        other.isHorizontal !== isHorizontal &&
        by.change.nSheetId === sheetId &&
        other.bbox.isIntersectForShift(first, offsetOf(other)) &&
        // They come back before the first of the cells beside which others have moved some.
        (isHorizontal ? isWithin(first.c1, other.bbox.c1) : isWithin(first.r1, other.bbox.r1));
      restored.crossings.push(...data.crossings, ...(isAcross ? crossingOf(other, bbox, next) : []));
      return [withData(change, restored)];
    }
    return [withData(change, new UndoRedoData_ShiftCells(next, isHorizontal, true))];
  }
  const isGrown = next.getHeight() > bbox.getHeight() || next.getWidth() > bbox.getWidth();
  // Rows that come across removed columns go with these, and columns with rows.
  if (!isGrown || !(other instanceof UndoRedoData_ShiftCells) || other.isHorizontal !== isHorizontal)
    return [withData(change, new UndoRedoData_ShiftCells(next, isHorizontal, false))];
  const [head, tail] = [next.clone(), next.clone()];
  if (other.isHorizontal) [head.c2, tail.c1] = [other.bbox.c1 - 1, other.bbox.c2 + 1];
  else [head.r2, tail.r1] = [other.bbox.r1 - 1, other.bbox.r2 + 1];
  return [tail, head].map((part) => withData(change, new UndoRedoData_ShiftCells(part, isHorizontal, false)));
}

interface Linked {
  bbox: Range;
  data: Hyperlink;
}

/** A change as it is made after another one. */
function moveChange(change: Change, by: Passed, workbook: Workbook): Change[] {
  const { oClass, nActionType: type, nSheetId: sheetId, oData: data } = change;
  if (data instanceof UndoRedoData_SheetAdd) return movePlaceOfSheet(change, data, by);
  if (data instanceof UndoRedoData_SheetRemove)
    return by.change.oData instanceof UndoRedoData_SheetRemove && by.change.oData.sheetId === data.sheetId
      ? []
      : [change];
  const text = (formula: string): string => moveText(formula, sheetId, by);
  if (type === items.historyitem_Workbook_DefinedNamesChangeUndo) {
    const form = data as NameForm;
    return [withData(change, { ...form, Ref: moveText(form.Ref, null, by) } satisfies NameForm)];
  }
  if (type === items.historyitem_Workbook_DefinedNamesChange) {
    const { oData: other } = by.change;
    const gone = other instanceof UndoRedoData_SheetRemove ? other.sheetId : undefined;
    // With a sheet, its names go.
    const moved = ({ names }: { names: readonly DefinedName[] }) => ({
      names: names.flatMap((name) =>
        name.LocalSheetId === gone ? [] : { ...name, Ref: moveText(name.Ref, null, by) },
      ),
    });
    const { from, to } = data as UndoRedoData_FromTo<{ names: readonly DefinedName[] }>;
    return [withData(change, new UndoRedoData_FromTo(moved(from), moved(to)))];
  }
  if (sheetId === null) return [change];
  const whole = placeAfter({ sheetId, range: new Range(0, 0, gc_nMaxCol0, gc_nMaxRow0) }, by.change);
  if (!whole && by.change.oData instanceof UndoRedoData_SheetRemove) return [];
  const moveRange = (range: Range): Range | null => placeAfter({ sheetId, range }, by.change)?.range ?? null;
  if (data instanceof UndoRedoData_CellSimpleData) {
    const { nRow, nCol, oNewVal } = data;
    const place = placeAfter({ sheetId, range: new Range(nCol, nRow, nCol, nRow) }, by.change);
    if (!place) return [];
    const { r1, c1 } = place.range;
    const value = moveValue(oNewVal, sheetId, by, r1 - nRow, c1 - nCol, place.sheetId);
    return [withData(change, new UndoRedoData_CellSimpleData(r1, c1, null, value), place.sheetId)];
  }
  if (data instanceof UndoRedoData_IndexSimpleProp) {
    if (data.index < 0) return [change];
    const isRow = oClass === g_oUndoRedoRow || (oClass === g_oUndoRedoWorksheet && data.bRow);
    const isCol = oClass === g_oUndoRedoCol || !isRow;
    const { index: at } = data;
    const line = isCol ? new Range(at, 0, at, gc_nMaxRow0) : new Range(0, at, gc_nMaxCol0, at);
    const index = lineAfter(line, isCol, sheetId, by);
    return index === null
      ? []
      : [withData(change, new UndoRedoData_IndexSimpleProp(index, data.bRow, null, data.oNewVal))];
  }
  if (data instanceof UndoRedoData_ShiftCells) return moveShift(change, data, by);
  if (data instanceof UndoRedoData_SortCells) return moveSort(change, data, by);
  switch (type) {
    case items.historyitem_Worksheet_Rename: {
      // Who renames a sheet later decides.
      return [change];
    }
    case items.historyitem_Worksheet_ChangeMerge: {
      const { from, to } = data as UndoRedoData_FromTo<Range | null>;
      const next = new UndoRedoData_FromTo(from && moveRange(from), to && moveRange(to));
      return next.from || next.to ? [withData(change, next)] : [];
    }
    case items.historyitem_Worksheet_ChangeHyperlink: {
      const move = (link: Linked | null): Linked | null => {
        const bbox = link && moveRange(link.bbox);
        if (!bbox) return null;
        return { bbox, data: link.data.withPlace(text) };
      };
      const { from, to } = data as UndoRedoData_FromTo<Linked | null>;
      return [withData(change, new UndoRedoData_FromTo(move(from), move(to)))];
    }
    case items.historyitem_Worksheet_ChangeFilter: {
      const move = (range: Range): boolean => {
        const next = moveRange(range);
        if (next) range.assign2(next);
        return next !== null;
      };
      // Its columns are counted from the first one.
      const moved = (one: FilterChange | null): FilterChange | null =>
        one?.filter?.Ref ? { ...one, filter: one.filter.movedBy(move) } : one;
      const { from, to } = data as UndoRedoData_FromTo<FilterChange>;
      const next = moved(to)!;
      return to.filter && !next.filter ? [] : [withData(change, new UndoRedoData_FromTo(moved(from), next))];
    }
    case items.historyitem_Worksheet_MoveCells: {
      if (!('offset' in data!)) return moveBlock(change, data as unknown as BlockForm, by);
      const form = data as MoveForm;
      const to = form.from.clone();
      to.setOffset(form.offset);
      const [from, target] = [
        placeAfter({ sheetId, range: form.from }, by.change),
        placeAfter({ sheetId: form.target, range: to }, by.change),
      ];
      if (!from || !target || !isAsLarge(from.range, target.range)) return [];
      // Only some of the cells have gone elsewhere: a block would take others along, or cover them.
      if (isTorn({ sheetId, range: form.from }, from, by.change)) return [];
      if (isTorn({ sheetId: form.target, range: to }, target, by.change)) return [];
      const offset = new CellBase(target.range.r1 - from.range.r1, target.range.c1 - from.range.c1);
      const moved: MoveForm = { ...form, from: from.range, offset, target: target.sheetId };
      return [withData(change, moved, from.sheetId)];
    }
    case items.historyitem_Worksheet_ChangeBelongings: {
      return moveBelongings(change, by.change, by.name, workbook);
    }
  }
  return [change];
}

/** A copy of a sheet that is gone can't be made any more. */
const movePlaceOfSheet = (
  change: Change,
  { sheetidfrom, movedSheetId }: UndoRedoData_SheetAdd,
  by: Passed,
): Change[] => {
  const gone = by.change.oData instanceof UndoRedoData_SheetRemove ? by.change.oData.sheetId : null;
  return gone !== null && (gone === sheetidfrom || gone === movedSheetId) ? [] : [change];
};

/**
 * A block stays together, and goes where its first cell is, unless others have put something else beside that. Rows and
 * columns that come or go across it do so among its cells, too.
 */
function moveBlock(change: Change, { bbox, cells }: BlockForm, by: Passed): Change[] {
  const sheetId = change.nSheetId!;
  const other = by.change.oData;
  const isLine = other instanceof UndoRedoData_SortCells && (other.isByRow ? bbox.isOneCol() : bbox.isOneRow());
  if (by.change.nSheetId === sheetId && !isLine && areScattered(bbox, by.change.oData)) return [];
  const isAcross =
    other instanceof UndoRedoData_ShiftCells &&
    by.change.nSheetId === sheetId &&
    other.bbox.isIntersectForShift(bbox, offsetOf(other));
  const placeOf = (range: Range): Range | null => placeAfter({ sheetId, range }, by.change)?.range ?? null;
  const first = placeOf(new Range(bbox.c1, bbox.r1, bbox.c1, bbox.r1)) ?? bbox;
  const moved = isAcross ? placeOf(bbox) : bbox.clone();
  if (!moved) return [];
  const together = new CellBase(first.r1 - bbox.r1, first.c1 - bbox.c1);
  if (!isAcross) moved.setOffset(together);
  const next = cells.flatMap(({ nRow, nCol, oNewVal }) => {
    const place = isAcross ? placeOf(new Range(nCol, nRow, nCol, nRow)) : null;
    if (isAcross && !place) return [];
    const [row, col] = place ? [place.r1, place.c1] : [nRow + together.row, nCol + together.col];
    const value = moveValue(oNewVal, sheetId, by, row - nRow, col - nCol) as UndoRedoData_CellData;
    return new UndoRedoData_CellSimpleData<UndoRedoData_CellData>(row, col, null!, value);
  });
  return [withData(change, { bbox: moved, cells: next } satisfies BlockForm)];
}

/** Whether a change puts cells back that the one before has moved, removed or added. */
function isTakenBack(before: Change | undefined, { oData: back, nSheetId }: Change): boolean {
  const made = before?.oData;
  if (before?.nSheetId !== nSheetId) return false;
  if (back instanceof UndoRedoData_SortCells && made instanceof UndoRedoData_SortCells)
    return String([back.from, back.to]) === String([made.to, made.from]) && back.bbox.isEqual(made.bbox);
  if (!(back instanceof UndoRedoData_ShiftCells && made instanceof UndoRedoData_ShiftCells)) return false;
  const isBack = made.isInsert ? !back.isInsert : back instanceof RestoredCells;
  return isBack && made.isHorizontal === back.isHorizontal && made.bbox.isEqual(back.bbox);
}

/** The name that a change gives a sheet. */
export const nameGivenBy = ({ nActionType, oData }: Change): string | undefined => {
  if (nActionType === items.historyitem_Worksheet_Rename) return (oData as UndoRedoData_FromTo<string>).to;
  return oData instanceof UndoRedoData_SheetAdd && oData.name ? oData.name : undefined;
};

/** What has been made, before and behind a step of the other row. */
interface TakenStep {
  readonly before: Passed[];
  readonly behind: Passed[];
  readonly movers: readonly Change[];
}

export class Moves {
  private passed: Passed[] = [];
  /** The same before the last change was taken. */
  private last: Passed[] = [];

  private readonly steps = new Map<object, TakenStep>();

  constructor(private readonly workbook: Workbook) {}

  /** What the step that is taken has moved. */
  private movers: Change[] = [];
  /** The step of which changes are noted. */
  step: string | null = null;
  /** The formulas of the change that was taken last which name cells that somebody has removed. */
  lost: readonly LostFormula[] = [];
  /** What changes of the other row have moved, and what had been made before the first of these. */
  private readonly own: Change[] = [];
  private first: readonly Passed[] | null = null;

  copy(): Moves {
    const copy = new Moves(this.workbook);
    copy.passed = [...this.passed];
    return copy;
  }

  /** A change is about to be made: what its sheets are called counts, and where they have texts that it moves. */
  note(change: Change): void {
    // Who removes cells and brings them back at once has moved nothing, and no formula has lost them.
    if (isTakenBack(this.passed.at(-1)?.change, change)) this.passed.pop();
    else if (isMover(change)) this.passed.push(this.named(change));
  }

  /** Changes that have been made already: some of their sheets are called otherwise by now. */
  noteMade(changes: readonly Change[]): void {
    const names = new Map<string, string>();
    const passed: Passed[] = [];
    for (const change of changes.toReversed()) {
      if (!isMover(change)) continue;
      const { nActionType, nSheetId, oData } = change;
      if (nActionType === items.historyitem_Worksheet_Rename)
        names.set(nSheetId!, (oData as UndoRedoData_FromTo<string>).from);
      passed.unshift(this.named(change, names));
    }
    this.passed.push(...passed);
  }

  private named(change: Change, names: ReadonlyMap<string, string> = new Map()): Passed {
    const { nSheetId, oData } = change;
    const nameOf = (id: string | null | undefined): string =>
      (id && (names.get(id) ?? this.workbook.getWorksheetById(id)?.getName())) || nowhere;
    const name = nameOf(oData instanceof UndoRedoData_SheetRemove ? oData.sheetId : nSheetId);
    return { change, name, targetName: nameOf((oData as Partial<MoveForm>).target), step: this.step };
  }

  /** What follows is made anew behind some changes, which it didn't know. `since` has moved cells meanwhile. */
  takeOut(changes: readonly Change[], since: readonly Change[]): void {
    const sheets = new Set([...changes, ...since].map(({ nSheetId }) => nSheetId));
    // There is something to tell even where no cells have moved.
    for (const sheetId of sheets.size ? sheets : [null]) {
      const own = changes.filter((one) => one.nSheetId === sheetId);
      this.passed.push(this.named(madeBefore(own, sheetId, true)));
    }
  }
  /** A change of a step that was taken back later: neither is made again. */
  leaveOutWith(change: Change, step: object): void {
    this.passed = this.passed.map((one) => {
      const { oData } = one.change;
      return oData instanceof MadeBefore ? { ...one, change: withData(one.change, oData.with(change, [], step)) } : one;
    });
  }
  /** Where that has put cells. */
  get takenOut(): Change[] {
    return this.passed.flatMap(({ change }) => (change.oData instanceof MadeBefore ? change : []));
  }

  /** A sheet couldn't have the name that a change of the other row gives it. Those behind it mean the sheet all the same. */
  noteName(change: Change, wanted: string | undefined): void {
    const { oData, nSheetId } = change;
    const id = oData instanceof UndoRedoData_SheetAdd ? oData.sheetid : nSheetId;
    const name = id === null ? undefined : this.workbook.getWorksheetById(id)?.getName();
    if (wanted === undefined || name === undefined || name === wanted) return;
    const renamed = new UndoRedoItemSerializable(
      g_oUndoRedoWorksheet,
      items.historyitem_Worksheet_Rename,
      id,
      new UndoRedoData_FromTo(wanted, name),
    );
    this.passed = [...this.passed, { change: renamed, name: wanted, targetName: nowhere }];
  }

  /** The change that was taken last is not made. Those behind it in its row find cells as if it were taken back first. */
  leaveOut(taken: Change): void {
    const back = backOf(taken);
    if (back === taken) return;
    this.passed = this.last;
    this.leave(taken);
  }

  private leave(mover: Change): void {
    this.passed = [this.named(backOf(mover)), ...this.passed];
  }

  /** The changes of a step of the other row are taken meanwhile. */
  takeStep(step: object, take: () => void): void {
    const before = this.passed;
    this.movers = [];
    take();
    this.steps.set(step, { before, behind: this.passed, movers: this.movers });
  }
  /** The step that was taken last is taken back at once. Those behind it were made on top of it all the same. */
  giveWay(step: object): void {
    const { before, movers } = this.steps.get(step)!;
    this.passed = before;
    for (const mover of movers) this.leave(mover);
  }
  /** A step of the other row takes another one back. Right behind that, everything is where it was before it. */
  takeReversal(of: object, changes: readonly Change[], made: readonly Change[]): void {
    const step = this.steps.get(of);
    const moved = changes.filter(isMover);
    this.last = this.passed;
    if (step?.behind === this.passed && moved.length > 0 === made.length > 0) {
      this.passed = step.before;
      this.noteOwn(moved);
    } else if (made.some(({ oData }) => oData instanceof MadeBefore) && moved.length) {
      this.passed = this.joined(moved, made);
      this.noteOwn(moved);
    } else {
      for (const change of moved) {
        this.take(change);
        if (!made.length) this.leaveOut(change);
      }
      // Others had stood in its way before.
      if (moved.length) return;
      this.passed = [...this.passed, ...made.map((change) => this.named(change))];
    }
  }

  /** What has been made, as it stands behind a step of the other row which has put cells elsewhere than that expected. */
  private joined(was: readonly Change[], is: readonly Change[]): Passed[] {
    const sheets = new Set([...was, ...is].map(({ nSheetId }) => nSheetId));
    const isJoined = ({ change }: Passed): boolean =>
      sheets.has(change.nSheetId) && change.nActionType !== items.historyitem_Worksheet_Rename;
    const joined = Array.from(sheets, (sheetId) => {
      const on = ({ nSheetId }: Change): boolean => nSheetId === sheetId;
      const before = this.passed.filter(isJoined).map(({ change }) => change);
      return this.named(
        madeBefore(before.filter(on), sheetId, false, [{ was: was.filter(on), is: is.filter(on), of: null }]),
      );
    });
    return [...this.passed.filter((one) => !isJoined(one)), ...joined];
  }

  get isEmpty(): boolean {
    return this.passed.length === 0;
  }
  /** Whether cells that the last change was to remove or to move are still there: others have moved or parted them. */
  areLeft({ nSheetId, oData }: Change): boolean {
    let range: Range;
    if (oData instanceof UndoRedoData_ShiftCells) {
      if (oData.isInsert) return false;
      const { r1, c1 } = oData.bbox;
      range = new Range(c1, r1, c1, r1);
    } else if (oData && 'offset' in oData) range = (oData as MoveForm).from;
    else return false;
    const start: Place = { sheetId: nSheetId!, range };
    return this.last.reduce<Place | null>((place, by) => place && placeAfter(place, by.change), start) !== null;
  }

  /** Whether the change that was taken last would cover or remove texts, as it is made now, which it wasn't meant for. */
  isCovering(change: Change, now: readonly Change[]): boolean {
    return coversOthers(
      this.workbook,
      change,
      now,
      this.last.map((one) => one.change),
    );
  }

  /** Where a range is by now; null where it is gone. */
  placeOf(sheetId: string, range: Range): Place | null {
    return this.passed.reduce<Place | null>((place, by) => place && placeAfter(place, by.change), { sheetId, range });
  }

  /** What a formula of a sheet means by now, or without one that of a name. */
  textOf(text: string, sheetId: string | null): string {
    return this.passed.reduce((formula, by) => moveText(formula, sheetId, by), text);
  }

  /** A change of the other row as it is made now. Those behind it in its row come after it. */
  take(change: Change): Change[] {
    let now = [change];
    const next: Passed[] = [];
    const isMoving = isMover(change);
    this.last = this.passed;
    for (const by of this.passed) {
      if (isMoving) next.push(...now.reduce((all, own) => all.flatMap((one) => this.behind(one, own)), [by]));
      now = now.flatMap((one) => moveChange(one, by, this.workbook));
    }
    this.lost = now.some(isBroken) ? this.lostIn(change) : [];
    if (isMoving) {
      this.movers.push(change);
      this.noteOwn([change]);
      this.passed = next;
    }
    if (now.length && change.oData instanceof UndoRedoData_SheetAdd)
      this.passed = [...this.passed, ...this.copied(change.oData)];
    return now;
  }

  private noteOwn(movers: readonly Change[]): void {
    this.first ??= this.last;
    this.own.push(...movers);
  }
  /** The formulas of a change that name cells which steps have removed, each where it was for others right before that. */
  private lostIn(change: Change): LostFormula[] {
    const pass = (changes: readonly Change[], passed: readonly Passed[]): Change[] =>
      passed.reduce((all, by) => all.flatMap((one) => moveChange(one, by, this.workbook)), [...changes]);
    const back = this.own.toReversed().map((own) => this.named(backOf(own)));
    let now = pass(valuesIn(change), back);
    const passed = this.first ?? this.passed;
    return Array.from(new Set(passed.map(({ step }) => step))).flatMap((step) => {
      const made = passed.filter((one) => one.step === step);
      const lost = now.filter((one) => !isBroken(one) && pass([one], made).some(isBroken));
      now = pass(now, made);
      return step ? lost.map((one) => ({ of: step, change: one })) : [];
    });
  }

  /** A copy of a sheet has its cells where they are by now. */
  private copied({ sheetidfrom, sheetid, name, movedSheetId }: UndoRedoData_SheetAdd): Passed[] {
    if (sheetidfrom === null || movedSheetId !== null) return [];
    return this.passed.flatMap(({ change }) => {
      const { nSheetId, nActionType, oData } = change;
      if (nSheetId !== sheetidfrom || nActionType === items.historyitem_Worksheet_Rename) return [];
      const isWithin = (oData as Partial<MoveForm>).target === sheetidfrom;
      if (nActionType === items.historyitem_Worksheet_MoveCells && !isWithin) return [];
      const data = isWithin ? { ...oData, target: sheetid } : oData!;
      return [{ change: withData(change, data, sheetid), name, targetName: name }];
    });
  }

  /** What has been made, as it stands behind a change of the other row. */
  private behind(one: Passed, own: Change): Passed[] {
    const sheet = (id: string | null): string => this.workbook.getWorksheetById(id ?? '')?.getName() ?? nowhere;
    const name = sheet(own.nSheetId);
    if (own.nActionType === items.historyitem_Worksheet_Rename) {
      if (one.change.nSheetId !== own.nSheetId) return [one];
      // The sheet has its own name again.
      if (one.change.nActionType === own.nActionType) return [];
      return [{ ...one, name: (own.oData as UndoRedoData_FromTo<string>).to }];
    }
    const around = (before: Change): Passed[] => {
      const data = (before.oData as MadeBefore).with(own, moveChange(own, one, this.workbook));
      return [{ ...one, change: withData(before, data) }];
    };
    const { oData: data } = one.change;
    if (data instanceof MadeBefore) return around(one.change);
    // The own cells have come behind them.
    if (isTie(one.change, own)) return [one];
    const by: Passed = { change: own, name, targetName: sheet((own.oData as Partial<MoveForm>).target ?? null) };
    const moved = moveChange(one.change, by, this.workbook);
    // Among sorted lines, or beside those that are gone, no single change does the same.
    const places = [data, own.oData];
    const isOfLines = places.every(
      (one) => one instanceof UndoRedoData_ShiftCells || one instanceof UndoRedoData_SortCells,
    );
    const isSorted = own.oData instanceof UndoRedoData_SortCells;
    if (isOfLines && one.change.nSheetId === own.nSheetId && (isSorted || !moved.length || areCrossed(data, own.oData)))
      return around(madeBefore([one.change], own.nSheetId));
    return moved.map((change) => ({ ...one, change }));
  }
}
