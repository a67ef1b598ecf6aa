import * as items from '../../common/base/codes/spreadsheetHistoryItems.ts';
import { CellBase } from '../base/CellBase.ts';
import { gc_nMaxCol0, gc_nMaxRow0 } from '../base/limits.ts';
import { Range } from '../base/Range.ts';
import { GrownRows, stretch } from '../belongings/cellChange.ts';
import {
  changeReferences,
  dropSheet,
  isSameSheet,
  moveFixed,
  moveReferences,
  renameSheet,
} from '../calculation/rewriteFormula.ts';
import {
  UndoRedoData_CellData,
  UndoRedoData_CellSimpleData,
  UndoRedoData_CellValueData,
  UndoRedoData_FromTo,
  UndoRedoData_GrownRows,
  UndoRedoData_IndexSimpleProp,
  UndoRedoData_SheetAdd,
  UndoRedoData_SheetRemove,
  UndoRedoData_ShiftCells,
  UndoRedoData_SortCells,
} from '../history/UndoRedoData.ts';
import { g_oUndoRedoCol, g_oUndoRedoRow, g_oUndoRedoWorksheet } from '../history/undoRedoClasses.ts';
import type { DefinedName } from '../sheet/cells/formulaServices.ts';
import { formulaInSorted } from '../sheet/ranges/rangeSort.ts';
import type { Crossing } from '../sheet/worksheetShift.ts';
import { renameColumns, renameTables } from '../tables/columnReferences.ts';
import type { FilterChange } from '../tables/filterRows.ts';
import { lateFormula } from '../tables/growTable.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import {
  type BlockForm,
  type Change,
  isBlock,
  type LinkForm,
  linkIn,
  type MoveForm,
  type NameForm,
  RestoredCells,
  targetOf,
  withData,
} from './changes.ts';
import { joinedCells } from './joinedCells.ts';
import { moveBelongings, sheetsNamed } from './moveBelongings.ts';
import {
  isAsLarge,
  isBlockMove,
  isOfWholeLines,
  isTorn,
  MadeBefore,
  movedLike,
  offsetOf,
  type Place,
  partsAfter,
  partsBehind,
  placeAfter,
  placeTogether,
  shiftRange,
} from './placeAfter.ts';

// Where a change is made after another one that it didn't know.

/** A change that has been made. */
export interface Passed {
  readonly change: Change;
  /** What its sheets were called then, by their ids. */
  readonly names: ReadonlyMap<string, string>;
  /** The step that it is of. */
  readonly step?: string | null;
}

/** No sheet is called so. */
const nowhere = '\u0000';
const nameIn = ({ names }: Passed, sheetId: string | null): string => names.get(sheetId ?? '') ?? nowhere;

/**
 * A formula after a change: that of a sheet, which may know its `cell` there, or, without one, of a name. The change may take it to
 * another sheet.
 */
export function moveText(
  text: string,
  sheetId: string | null,
  by: Passed,
  nextSheetId = sheetId,
  cell: CellBase | null = null,
): string {
  const { oData: data, nSheetId, nActionType } = by.change;
  if (data instanceof UndoRedoData_SheetRemove) return dropSheet(text, nameIn(by, data.sheetId));
  const name = nameIn(by, nSheetId);
  if (nActionType === items.historyitem_Worksheet_Rename)
    return renameSheet(text, name, (data as UndoRedoData_FromTo<string>).to);
  if (nActionType === items.historyitem_Worksheet_RenameTableColumns) {
    const { from, to } = data as UndoRedoData_FromTo<[table: string, columns: string[]]>;
    if (from[0] !== to[0]) return renameTables(text, new Map([[from[0].toLowerCase(), to[0]]]));
    const names = from[1].map((column, at) => [column.toLowerCase(), to[1][at] ?? column] as const);
    return renameColumns(text, to[0], new Map(names.filter(([, next], at) => next !== from[1][at])));
  }
  const own = sheetId === null ? '' : nameIn(by, sheetId);
  if (data instanceof UndoRedoData_ShiftCells)
    return moveReferences(text, own, name, (range) => shiftRange(data, range));
  const home = nextSheetId === sheetId ? own : nameIn(by, nextSheetId);
  if (data instanceof MadeBefore) {
    const ids = new Map(Array.from(by.names, ([id, sheet]) => [sheet.toLowerCase(), id]));
    return changeReferences(text, own, home, (range, sheet) => {
      const id = ids.get(sheet.toLowerCase());
      if (id === undefined) return undefined;
      let next: Place | null = null;
      const move = (cells: Range): boolean => {
        next = data.withoutSorts.placeOf({ sheetId: id, range: cells });
        if (next) cells.assign(next.range.c1, next.range.r1, next.range.c2, next.range.r2);
        return next !== null;
      };
      const before = range.getName();
      if (!(sheetId === null ? moveFixed(range, move) : move(range))) return null;
      const nextId = (next as Place | null)?.sheetId ?? id;
      return nextId === id && range.getName() === before ? undefined : { range, sheet: nameIn(by, nextId) };
    });
  }
  if (nActionType !== items.historyitem_Worksheet_MoveCells) return text;
  const { from, offset, target, isCopy } = data as MoveForm;
  if (isCopy) return text;
  const there = sheetId === nSheetId ? cell : null;
  return changeReferences(text, own, home, (range, sheet) => {
    if (!isSameSheet(sheet, name)) return undefined;
    if (from.containsRange(range)) range.setOffset(offset);
    else if (target !== nSheetId || !stretch(range, from, offset, there)) return undefined;
    return { range, sheet: nameIn(by, target) };
  });
}

/** A formula of a cell or, without one, of a name takes in the rows that a list has got in a change. */
function textWithRows(
  text: string,
  sheetId: string | null,
  { change: { oData: data, nSheetId }, names }: Passed,
  workbook: Workbook,
  cell?: CellBase,
): string {
  if (!(data instanceof UndoRedoData_GrownRows)) return text;
  const sheets = sheetsNamed(workbook, names);
  const [list, own] = [nSheetId, sheetId].map((id) => sheets.get(id ?? ''));
  if (!list) return text;
  const growth = GrownRows.of(list, data);
  return own && cell ? lateFormula(growth, text, own, cell.row, cell.col) : growth.formula(text, '');
}

/** Whether a change links cells to others that are gone behind what has been made. */
export function linksToGone(change: Change, passed: readonly Passed[]): boolean {
  let place = linkIn(change)?.data.place ?? '';
  return passed.some((by) => {
    const next = moveText(place, change.nSheetId, by);
    const isGone = next !== place && next.includes('#REF!');
    place = next;
    return isGone;
  });
}

/** A formula that was in a sorted line goes with that, change by change; null for all others, and where that leads nowhere. */
function textInSorted(
  formula: string,
  sheetId: string,
  by: Passed,
  { way, isSorting }: MadeBefore,
  { row, col }: CellBase,
): string | null {
  if (!isSorting) return null;
  const changes = [...way.back, ...way.now];
  let text = formula;
  let place: Place = { sheetId, range: new Range(col, row, col, row) };
  let wasSorted = false;
  for (const change of changes) {
    const { oData: sort, nSheetId } = change;
    const next = placeAfter(place, change);
    if (next?.sheetId !== sheetId) return null;
    text = moveText(text, sheetId, { ...by, change });
    if (sort instanceof UndoRedoData_SortCells && nSheetId === sheetId && sort.bbox.containsRange(place.range)) {
      const [before, after] = [place, next].map(({ range: { r1, c1 } }) => new CellBase(r1, c1));
      text = formulaInSorted(text, nameIn(by, sheetId), sort, before!, after!);
      wasSorted = true;
    }
    if (text.includes('#REF!')) return null;
    place = next;
  }
  return wasSorted ? text : null;
}

/** The formula of a cell after a change that puts that from one place to another, and maybe on another sheet. */
export function moveFormula(
  formula: string,
  sheetId: string,
  by: Passed,
  from: CellBase,
  to: CellBase,
  nextSheetId: string,
): string {
  const { oData: sort, nSheetId } = by.change;
  const sorted = sort instanceof MadeBefore ? textInSorted(formula, sheetId, by, sort, from) : null;
  const text = sorted ?? moveText(formula, sheetId, by, nextSheetId, from);
  // In sorted lines formulas go on naming their own line, as far as nothing they name is lost by that.
  const isSorted = sort instanceof UndoRedoData_SortCells && nSheetId === sheetId;
  const inLine = isSorted ? formulaInSorted(text, nameIn(by, sheetId), sort, from, to) : text;
  return inLine.includes('#REF!') ? text : inLine;
}

/** What a cell has after a change that puts it from one place to another, and maybe on another sheet. */
function moveValue(
  value: unknown,
  sheetId: string,
  by: Passed,
  workbook: Workbook,
  from: CellBase,
  to: CellBase,
  nextSheetId: string,
  moveRef: (ref: Range) => Range,
): unknown {
  if (value instanceof UndoRedoData_CellData) {
    const moved = moveValue(value.value, sheetId, by, workbook, from, to, nextSheetId, moveRef);
    return new UndoRedoData_CellData(moved as UndoRedoData_CellValueData, value.style);
  }
  if (!(value instanceof UndoRedoData_CellValueData) || value.formula === null) return value;
  const { value: result, formulaRef, ca, cm, vm, aca } = value;
  const known = textWithRows(value.formula, sheetId, by, workbook, from);
  return new UndoRedoData_CellValueData(
    moveFormula(known, sheetId, by, from, to, nextSheetId),
    result,
    formulaRef && moveRef(formulaRef),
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

/** What has moved cells of a sheet, change by change. */
const changesOn = (sheetId: string, { nSheetId, oData }: Change): (object | null)[] => {
  if (oData instanceof MadeBefore) return oData.changes.flatMap((one) => changesOn(sheetId, one));
  return nSheetId === sheetId ? [oData] : [];
};

/** Lines that were added or taken away since don't matter to those that are sorted. Who has sorted cells first has them so. */
function moveSort(change: Change, { bbox, from, to, isByRow, keys }: UndoRedoData_SortCells, by: Passed): Change[] {
  const { oData: other } = by.change;
  const sheetId = change.nSheetId!;
  const place = placeAfter({ sheetId, range: bbox }, by.change);
  const others = changesOn(sheetId, by.change);
  const isOrdered = others.some((one) => one instanceof UndoRedoData_SortCells && one.bbox.isIntersect(bbox));
  if (!place || isOrdered) return [];
  // Where others have moved some of the cells of a line, no order brings them together again.
  const isWhole = other instanceof MadeBefore && other.isReversal;
  if (!isWhole && others.some((one) => one instanceof UndoRedoData_ShiftCells && areScattered(bbox, one))) return [];
  const { range } = place;
  const lineOf = (line: number): number | null => {
    if (!(other instanceof UndoRedoData_ShiftCells || other instanceof MadeBefore))
      return line + (isByRow ? range.c1 - bbox.c1 : range.r1 - bbox.r1);
    const cells = bbox.clone();
    if (isByRow) cells.c1 = cells.c2 = line;
    else cells.r1 = cells.r2 = line;
    return lineAfter(cells, isByRow, sheetId, by);
  };
  const lines = new Map(from.map((line) => [line, lineOf(line)]));
  const order = Array.from(to.keys());
  // Where one is gone, the others close up in the order in which they were to stand.
  if ([...lines.values()].includes(null)) order.sort((one, other) => to[one]! - to[other]!);
  const linesOf = (some: readonly number[]): number[] => order.flatMap((at) => lines.get(some[at]!) ?? []);
  const [first, last] = isByRow ? [range.c1, range.c2] : [range.r1, range.r2];
  const [next, wanted] = [linesOf(from), linesOf(to)];
  // Lines that stand among others by now have no order of their own: none may be lost.
  const isTogether = [...next, ...wanted].every((line) => first <= line && line <= last);
  const all = new Set(next);
  const isOrder =
    all.size === next.length && next.length === wanted.length && new Set([...next, ...wanted]).size === all.size;
  if (!isTogether || !isOrder) return [];
  const keysNow = keys.flatMap((col) => {
    const key = placeAfter({ sheetId, range: new Range(col, bbox.r1, col, bbox.r2) }, by.change);
    return key?.range.c1 ?? [];
  });
  return [withData(change, new UndoRedoData_SortCells(range, next, wanted, isByRow, keysNow), place.sheetId)];
}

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

/**
 * Whether lines that come back stand before those that others have put where they were: who had put his before the removed ones
 * has told that.
 */
export function isRestoredBefore(
  { oData: data, nSheetId }: Change,
  { oData: other, nSheetId: sheetId }: Change,
): boolean {
  if (!(data instanceof RestoredCells && other instanceof UndoRedoData_ShiftCells && other.isInsert)) return false;
  const [own, theirs] = [data.bbox, other.bbox];
  const isInSameLines = data.isHorizontal
    ? own.c1 === theirs.c1 && own.r1 === theirs.r1 && own.r2 === theirs.r2
    : own.r1 === theirs.r1 && own.c1 === theirs.c1 && own.c2 === theirs.c2;
  return nSheetId === sheetId && other.isHorizontal === data.isHorizontal && isInSameLines;
}

/** New cells come before the one that they came before; of cells that are removed, others may have put some between. */
function moveShift(change: Change, data: UndoRedoData_ShiftCells, by: Passed, workbook: Workbook): Change[] {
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
  const isFirst = isRestoredBefore(change, by.change);
  const place = isFirst ? { sheetId, range: first } : placeAfter({ sheetId, range: first }, by.change);
  if (place && place.sheetId !== sheetId) return [change];
  let next = place?.range;
  // Where a sort has parted a line, its sorted cells may be in another line by now than the rest: neither is removed.
  const goesElsewhere = (part: Range): boolean => {
    const line = placeAfter({ sheetId, range: part }, by.change)?.range;
    return !line || (isHorizontal ? line.c1 !== next!.c1 : line.r1 !== next!.r1);
  };
  if (
    next &&
    !isInsert &&
    other instanceof MadeBefore &&
    other.sortedPartsOf({ sheetId, range: bbox }).some(goesElsewhere)
  )
    return [];
  // Where the cell is gone, single changes tell what has come to its place.
  if (!next && isInsert && other instanceof MadeBefore)
    return other.parts.reduce<Change[]>(
      (all, part) =>
        all.flatMap((one) => moveShift(one, one.oData as UndoRedoData_ShiftCells, { ...by, change: part }, workbook)),
      [change],
    );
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
      // Their formulas name cells as if these had never gone: what others did since comes on top of that. Of two that come back,
      // each would ask for the other.
      const isAsked = other instanceof RestoredCells;
      const back = isAsked ? withData(change, new UndoRedoData_ShiftCells(bbox, isHorizontal, true)) : change;
      const moved = other instanceof MadeBefore ? [] : moveChange(by.change, { ...by, change: back }, workbook);
      const shift = (range: Range, isBack: boolean): Change =>
        withData(change, new UndoRedoData_ShiftCells(range, isHorizontal, isBack));
      // A block that went elsewhere without them has closed up.
      const alone = isBlockMove(by.change) ? [shift(bbox, false), by.change, shift(next, true)] : [by.change];
      const since = (moved.length ? moved : alone).map((one) => ({ ...by, change: one }));
      restored.texts.push(...data.texts, (text, row, col) => {
        const cell = new CellBase(bbox.r1 + row, bbox.c1 + col);
        return since.reduce(
          (now, one) => moveText(textWithRows(now, sheetId, one, workbook, cell), sheetId, one),
          text,
        );
      });
      const isAcross =
        other instanceof UndoRedoData_ShiftCells &&
        other.isHorizontal !== isHorizontal &&
        by.change.nSheetId === sheetId &&
        other.bbox.isIntersectForShift(first, offsetOf(other)) &&
        // Before the first of the cells beside which others have moved some, they come back as they were.
        (isOfWholeLines(other) || (isHorizontal ? other.bbox.c1 < first.c1 : other.bbox.r1 < first.r1));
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

/** What some cells have had, and have then, goes where they are. Where these have gone apart, what they have then counts. */
function moveEnds<T>(
  change: Change,
  by: Passed,
  rangeOf: (one: T) => Range,
  withRange: (one: T, range: Range) => T,
): Change[] {
  const { from, to } = change.oData as UndoRedoData_FromTo<T | null>;
  const placeOf = (one: T | null): Place | null =>
    one && placeAfter({ sheetId: change.nSheetId!, range: rangeOf(one) }, by.change);
  const [before, after] = [placeOf(from), placeOf(to)];
  const home = (after ?? before)?.sheetId;
  if (home === undefined) return [];
  const placed = (one: T | null, place: Place | null): T | null =>
    one && place?.sheetId === home ? withRange(one, place.range) : null;
  return [withData(change, new UndoRedoData_FromTo(placed(from, before), placed(to, after)), home)];
}

/** A change as it is made after another one. */
export function moveChange(change: Change, by: Passed, workbook: Workbook): Change[] {
  const { oClass, nActionType: type, nSheetId: sheetId, oData: data } = change;
  if (data instanceof UndoRedoData_SheetAdd) return movePlaceOfSheet(change, data, by);
  if (data instanceof UndoRedoData_SheetRemove)
    return by.change.oData instanceof UndoRedoData_SheetRemove && by.change.oData.sheetId === data.sheetId
      ? []
      : [change];
  const text = (formula: string): string => moveText(formula, sheetId, by);
  const ofName = (formula: string): string => moveText(textWithRows(formula, null, by, workbook), null, by);
  if (type === items.historyitem_Workbook_DefinedNamesChangeUndo) {
    const form = data as NameForm;
    return [withData(change, { ...form, Ref: ofName(form.Ref) } satisfies NameForm)];
  }
  if (type === items.historyitem_Workbook_DefinedNamesChange) {
    const { oData: other } = by.change;
    const gone = other instanceof UndoRedoData_SheetRemove ? other.sheetId : undefined;
    // With a sheet, its names go.
    const moved = ({ names }: { names: readonly DefinedName[] }) => ({
      names: names.flatMap((name) => (name.LocalSheetId === gone ? [] : { ...name, Ref: ofName(name.Ref) })),
    });
    const { from, to } = data as {
      from: { names: readonly DefinedName[] } | null;
      to: { names: readonly DefinedName[] };
    };
    return [withData(change, new UndoRedoData_FromTo(from && moved(from), moved(to)))];
  }
  if (sheetId === null) return [change];
  if (by.change.oData instanceof UndoRedoData_SheetRemove && by.change.oData.sheetId === sheetId) return [];
  const moveRange = (range: Range): Range | null => placeAfter({ sheetId, range }, by.change)?.range ?? null;
  if (data instanceof UndoRedoData_CellSimpleData) {
    const { nRow, nCol, oNewVal } = data;
    const cell = new Range(nCol, nRow, nCol, nRow);
    const [array] = joinedCells(change);
    const whole = array ? placeTogether({ sheetId, range: array }, by.change) : null;
    if (array && !whole) return [];
    const place =
      array && whole && isAsLarge(array, whole.range)
        ? { ...whole, range: movedLike(cell, array, whole.range) }
        : placeAfter({ sheetId, range: cell }, by.change);
    if (!place) return [];
    const { r1, c1 } = place.range;
    const moveRef = (): Range => (whole ?? place).range;
    const value = moveValue(
      oNewVal,
      sheetId,
      by,
      workbook,
      new CellBase(nRow, nCol),
      new CellBase(r1, c1),
      place.sheetId,
      moveRef,
    );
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
  if (data instanceof UndoRedoData_ShiftCells) return moveShift(change, data, by, workbook);
  if (data instanceof UndoRedoData_SortCells) return moveSort(change, data, by);
  if (data instanceof UndoRedoData_GrownRows) {
    const places = [data.list, data.before, data.after].map((range) => placeAfter({ sheetId, range }, by.change));
    const home = places[0]?.sheetId;
    const [list, before, after] = places.flatMap((place) => (place?.sheetId === home ? (place?.range ?? []) : []));
    if (!list || !before || !after) return [];
    // A row that comes right below the header is the first one, and one that comes back right below the list was the last.
    const top = Math.min(after.r1, list.r1 + data.after.r1 - data.list.r1);
    const first = data.before.r1 === data.after.r1 ? top : before.r1;
    const { oData: other, nSheetId } = by.change;
    const isLastBack =
      other instanceof RestoredCells && nSheetId === sheetId && !other.isHorizontal && other.bbox.r1 === list.r2 + 1;
    const last = isLastBack && other.bbox.r2 < after.r2 ? other.bbox.r2 : list.r2;
    const rows = (r1: number, r2: number): Range => new Range(list.c1, r1, list.c2, r2);
    const grown = new UndoRedoData_GrownRows(rows(list.r1, last), rows(first, last), rows(top, after.r2), data.isBack);
    return [withData(change, grown, home)];
  }
  switch (type) {
    case items.historyitem_Worksheet_Rename: {
      // Who renames a sheet later decides.
      return [change];
    }
    case items.historyitem_Worksheet_ChangeMerge:
      return moveEnds<Range>(
        change,
        by,
        (range) => range,
        (_, range) => range,
      );
    case items.historyitem_Worksheet_ChangeHyperlink:
      return moveEnds<LinkForm>(
        change,
        by,
        ({ bbox }) => bbox,
        (link, bbox) => ({ bbox, data: link.data.withPlace(text) }),
      );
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
      if (isBlock(change)) return moveBlock(change, data as unknown as BlockForm, by, workbook);
      const form = data as MoveForm;
      const to = targetOf(form);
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
      return moveBelongings(change, by.change, by.names, workbook);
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
 * The rows beside which somebody has inserted cells, and others have removed them; or the columns. Those between others that are
 * left aren't counted, and no part of whole columns or rows: they come back as the rest is by then.
 */
function linesGone(change: Change, data: UndoRedoData_ShiftCells, by: readonly Change[]): Change[] {
  const { bbox, isHorizontal, isInsert } = data;
  const isAcross = ({ oData }: Change): boolean =>
    oData instanceof UndoRedoData_ShiftCells && !oData.isInsert && oData.isHorizontal !== isHorizontal;
  if (!isInsert || isOfWholeLines(data) || !by.some(isAcross)) return [];
  const { r1, c1, r2, c2 } = bbox;
  const first = isHorizontal ? new Range(c1, r1, c1, r2) : new Range(c1, r1, c2, r1);
  const parts = partsBehind({ sheetId: change.nSheetId!, range: first }, by).sort(
    ({ was: one }, { was: other }) => one.r1 - other.r1 || one.c1 - other.c1,
  );
  const [head, tail] = [parts.findIndex(({ is }) => is), parts.findLastIndex(({ is }) => is)];
  return parts.flatMap(({ was }, at) => {
    if (head >= 0 && head <= at && at <= tail) return [];
    const gone = isHorizontal ? new Range(c1, was.r1, c2, was.r2) : new Range(was.c1, r1, was.c2, r2);
    return withData(change, new UndoRedoData_ShiftCells(gone, isHorizontal, true));
  });
}

/** The parts of a change that have no place after some others: of a block, that may be some of its lines. */
export function partsGone(change: Change, moved: readonly Change[], by: readonly Change[]): Change[] {
  if (change.oData instanceof UndoRedoData_ShiftCells)
    return moved.length || !change.oData.isInsert ? linesGone(change, change.oData, by) : [change];
  if (!isBlock(change)) return moved.length ? [] : [change];
  const { bbox, cells } = change.oData as BlockForm;
  return partsBehind({ sheetId: change.nSheetId!, range: bbox }, by).flatMap(({ was, is }) =>
    is ? [] : withData(change, { bbox: was, cells: cells.filter(({ nRow, nCol }) => was.contains(nCol, nRow)) }),
  );
}

/** The cells of a block go where others have put those that they replace. Where that would cut an array formula, all go with the first. */
function moveBlock(change: Change, { bbox, cells }: BlockForm, by: Passed, workbook: Workbook): Change[] {
  const sheetId = change.nSheetId!;
  const pieces = partsAfter({ sheetId, range: bbox }, by.change);
  const isArrayCut = cells.some(({ oNewVal: { value } }) => {
    const { formulaRef } = value;
    return formulaRef && !pieces.some(({ was }) => was.containsRange(formulaRef));
  });
  const first = isArrayCut ? pieces.find(({ is }) => is) : null;
  const whole = first?.is && { ...first.is, range: movedLike(bbox, first.was, first.is.range) };
  const parts = (whole ? [{ was: bbox, is: whole }] : pieces).map((part) => ({
    ...part,
    cells: [] as BlockForm['cells'],
  }));
  // Below a cell of one part mostly stands one of the same, or of the next.
  const found = new Map<number, number>();
  for (const { nRow, nCol, oNewVal } of cells) {
    let at = found.get(nCol) ?? 0;
    while (!parts[at]!.was.contains(nCol, nRow)) at = (at + 1) % parts.length;
    found.set(nCol, at);
    const { was, is, cells: own } = parts[at]!;
    if (!is) continue;
    const [rows, cols] = [is.range.r1 - was.r1, is.range.c1 - was.c1];
    const moveRef = (ref: Range): Range => movedLike(ref, was, is.range);
    const next = new CellBase(nRow + rows, nCol + cols);
    const value = moveValue(oNewVal, sheetId, by, workbook, new CellBase(nRow, nCol), next, is.sheetId, moveRef);
    own.push(
      new UndoRedoData_CellSimpleData<UndoRedoData_CellData>(next.row, next.col, null!, value as UndoRedoData_CellData),
    );
  }
  return parts.flatMap(({ is, cells: own }) =>
    is ? withData(change, { bbox: is.range, cells: own } satisfies BlockForm, is.sheetId) : [],
  );
}
