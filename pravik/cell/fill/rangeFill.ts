import { c_oKweFillType } from '../../common/base/codes/cellFilling.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { finish, type Steps } from '../../common/base/steps.ts';
import { CellValueType } from '../../common/numbers/constants.ts';
import { oNumFormatCache } from '../../common/numbers/formatCache.ts';
import { CellBase } from '../base/CellBase.ts';
import { gc_nMaxCol0, gc_nMaxRow0 } from '../base/limits.ts';
import { Range } from '../base/Range.ts';
import { shiftReferences } from '../base/shiftReferences.ts';
import { sheetHistory } from '../history/SpreadsheetHistory.ts';
import { UndoRedoData_CellValueData } from '../history/UndoRedoData.ts';
import { copiedFormula } from '../metadata/dynamicArrays.ts';
import type { Cell } from '../sheet/cells/Cell.ts';
import type { DraftSheet } from '../sheet/DraftSheet.ts';
import { inputsOf } from '../sheet/inputTables.ts';
import type { RangeDataElement } from '../sheet/ranges/RangeDataManager.ts';
import { c_oRangeType, rangeTypeOf } from '../sheet/ranges/rangeType.ts';
import type { WorksheetRange } from '../sheet/ranges/WorksheetRange.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { cellsAStep } from '../sheet/worksheetMove.ts';
import type { CellXfs } from '../styles/CellXfs.ts';
import { shiftColumns } from '../tables/columnReferences.ts';
import { isFilteredOut, partsShown } from '../tables/filterRows.ts';
import { fillBelongings } from './fillBelongings.ts';
import { withoutNoise } from './fitLine.ts';
import { type cDataRow, PromoteHelper } from './PromoteHelper.ts';
import {
  _findIndexAInputTimePeriod,
  _getAInputTimePeriod,
  _getIndexATimePeriods,
  _getNextValue,
  _getRepeatTimePeriod,
  _updateATimePeriod,
  getTimePeriods,
} from './timePeriods.ts';

type Merged = { all: RangeDataElement<null>[]; inner: RangeDataElement<null>[]; outer: RangeDataElement<null>[] };

/** What filling may do, and the merged cells that it meets. */
export interface PromoteCheck {
  oMergedFrom: Merged | null;
  oMergedTo: Merged | null;
  to: Range;
}

/** Where a drag of the handle leads: the cells to fill or to empty, and the selection afterwards. */
function promotedRanges({ c1, r1, c2, r2 }: Range, bVertical: boolean, nIndex: number): { to: Range; all: Range } {
  const [first, last] = bVertical ? [r1, r2] : [c1, c2];
  const size = last - first + 1;
  const line = (from: number, to: number): Range =>
    bVertical ? new Range(c1, from, c2, to) : new Range(from, r1, to, r2);
  if (nIndex === 0) return { to: line(first, last), all: line(first, last) };
  if (nIndex < 0) return { to: line(first + nIndex, first - 1), all: line(first + nIndex, last) };
  if (nIndex >= size) return { to: line(last + 1, first + nIndex), all: line(first, first + nIndex) };
  return { to: line(first + nIndex, last), all: line(first, first + nIndex - 1) };
}

/** The size that all merged cells have which cover a rectangle without a gap. */
function _isSameSizeMerged(
  bbox: Range,
  areas: readonly RangeDataElement<null>[],
): { width: number; height: number } | null {
  const [first] = areas;
  if (!first) return null;
  const [width, height] = [first.bbox.getWidth(), first.bbox.getHeight()];
  const isEven = areas.every(({ bbox: own }) => own.getWidth() === width && own.getHeight() === height);
  return isEven && areas.length * width * height === bbox.getWidth() * bbox.getHeight() ? { width, height } : null;
}

export function _canPromote(
  from: Range,
  wsFrom: Worksheet,
  to: Range,
  wsTo: Worksheet,
  bIsPromote: boolean,
  nWidth: number,
  nHeight: number,
  bVertical: boolean,
  nIndex: number,
): PromoteCheck | null {
  const check: PromoteCheck = { oMergedFrom: null, oMergedTo: null, to };
  if (bIsPromote && nIndex >= 0 && nIndex < (bVertical ? nHeight : nWidth)) return check;
  const target = wsTo.mergeManager.get(to);
  if (target.outer.length > 0) return null;
  const source = wsFrom.mergeManager.get(from);
  check.oMergedFrom = source;
  if (target.inner.length === 0) return check;
  check.oMergedTo = target;
  if (!bIsPromote) return check;
  const [own, other] = [_isSameSizeMerged(from, source.inner), _isSameSizeMerged(to, target.inner)];
  return own && other && own.width === other.width && own.height === other.height ? check : null;
}

/** Merges cells of the target as those of the source are merged, as often as it has room, but in no row that a filter hides. */
export function _mergeCells(oFromRange: WorksheetRange, oToRange: WorksheetRange): void {
  const { bbox: from } = oFromRange;
  const { bbox: to, worksheet } = oToRange;
  // The target may be a draft, which knows no filters.
  const { worksheet: ws } = oFromRange;
  const { all } = ws.mergeManager.get(from);
  if (all.length === 0) return;
  for (let col = to.c1; col <= to.c2; col += from.getWidth()) {
    for (let row = to.r1; row <= to.r2; row += from.getHeight()) {
      for (const { bbox } of all) {
        const area = bbox.clone();
        area.setOffset(new CellBase(row - from.r1, col - from.c1));
        if (!to.contains(area.c1, area.r1) || isFilteredOut(ws, area.r1)) continue;
        area.c2 = Math.min(area.c2, to.c2);
        area.r2 = Math.min(area.r2, to.r2);
        if (!area.isOneCell()) worksheet.mergeManager.add(area);
      }
    }
  }
}

/** A cell of the source as it was before the fill. */
interface SourceCell {
  readonly value: UndoRedoData_CellValueData;
  readonly xfs: CellXfs | null;
}

const withNumber = /^(.*?)(\d+)$/s;
/** "12 Main Street", "1st period", "1. Woche". */
const numberFirst = /^(\d+)(?:(st|nd|rd|th)\b)?((?:\.? .*)?)$/s;
/** What stands behind the number of a place in a row, whichever it is. */
const ordinal = 'th';
const endingOf = (number: number): string =>
  Math.floor(number / 10) % 10 === 1 ? ordinal : (['th', 'st', 'nd', 'rd'][number % 10] ?? ordinal);
const mostDigits = 15;

/** The rows of some parts of a range, counted from its first one. */
const rowsIn = (parts: readonly Range[], range: Range): number[] =>
  parts.flatMap(({ r1, r2 }) => Array.from({ length: r2 - r1 + 1 }, (_, place) => r1 - range.r1 + place));

/**
 * Tells the helper what goes on, and answers all cells of the source by their places in it. Some of its rows may be left out:
 * `placeOf` tells where one is among the others.
 */
function collect(
  helper: PromoteHelper,
  ws: Worksheet,
  from: Range,
  placeOf: (row: number) => number | undefined,
): Map<string, SourceCell> {
  const cells = new Map<string, SourceCell>();
  const lists = getTimePeriods();
  const previous = new Map<number, { list: number; value: number; repeat: number }>();
  ws.getRange3(from.r1, from.c1, from.r2, from.c2)._foreachNoEmpty((cell, row, col) => {
    const [r, c] = [placeOf(row), col - from.c1];
    if (r === undefined) return;
    const own = cell.getValueData();
    // Elsewhere, other cells would be tried.
    const isTried = own.formula !== null && inputsOf(own.formula) !== null;
    cells.set(`${r} ${c}`, { value: isTried ? new UndoRedoData_CellValueData(null, own.value) : own, xfs: cell.xfs });
    if (cell.isFormula() && !isTried) return;
    const add = (
      value: number,
      prefix: string | null,
      padding: number,
      names: readonly string[] | null,
      isBehind = false,
    ): void => helper.add(r, c, value, isBehind, prefix, padding, isDate, { xfs: cell.xfs }, names);
    const isDate =
      cell.getType() === CellValueType.Number &&
      cell.number !== null &&
      oNumFormatCache.get(cell.getNumFormatStr()).isDateTimeFormat();
    if (cell.getType() === CellValueType.Number && cell.number !== null) add(cell.number, null, 0, null);
    if (cell.getType() !== CellValueType.String || cell.text === null) return;
    const line = helper.bVerical ? c : r;
    const before = previous.get(line) ?? null;
    const list = _findIndexAInputTimePeriod(lists, cell.text);
    if (list >= 0) {
      const next = _getNextValue(ws, cell, helper.bVerical, from);
      const names = _updateATimePeriod(
        _getAInputTimePeriod(lists, list, before?.list ?? null, cell.text, next),
        cell.text,
      );
      const index = _getIndexATimePeriods(names, cell.text);
      const repeat = _getRepeatTimePeriod(before?.repeat ?? 0, before?.value ?? null, index, names.length);
      const value = index + names.length * repeat;
      previous.set(line, { list, value, repeat });
      if (index >= 0) add(value, null, 0, names);
      return;
    }
    const [, prefix, digits] = withNumber.exec(cell.text) ?? [];
    if (digits && digits.length <= mostDigits) return add(Number(digits), prefix!, digits.length, null);
    const [, number, place, rest] = numberFirst.exec(cell.text) ?? [];
    if (number && number.length <= mostDigits && (place || rest))
      add(Number(number), (place ? ordinal : '') + rest, number.length, null, true);
  });
  return cells;
}

/** Puts what a sequence has come to into a cell. */
function putNext(cell: Cell, data: cDataRow): void {
  const value = data.nCurValue!;
  const { sPrefix, aTimePeriods, nPadding, bDelimiter } = data;
  if (aTimePeriods) {
    const count = aTimePeriods.length;
    cell.putValue(aTimePeriods[((Math.round(value) % count) + count) % count]!);
  } else if (sPrefix !== null && bDelimiter) {
    const number = Math.round(value);
    const behind = sPrefix.startsWith(ordinal) ? endingOf(number) + sPrefix.slice(ordinal.length) : sPrefix;
    cell.putValue(String(number).padStart(nPadding, '0') + behind);
  } else if (sPrefix !== null) cell.putValue(sPrefix + String(Math.round(value)).padStart(nPadding, '0'));
  else cell.putValue(withoutNoise(value));
}

/** What a fill does. */
export interface CellFill {
  readonly to: Range;
  /** Takes away what can't stay there. */
  clear?(): void;
  /** Fills the cells of the sheet, or of a draft for it. */
  cells(into: Worksheet): Steps;
  /** Goes on with what belongs to them, on the sheet. */
  belongings(): void;
}

/** Fills the cells of a sheet, or takes over those that a draft has. */
export function runFill(
  { to, clear, cells, belongings }: CellFill,
  ws: Worksheet,
  draft: DraftSheet | null = null,
): void {
  const graph = ws.workbook.dependencyFormulas;
  graph.lockRecal();
  // What a formula beside them has put into cells is none of theirs.
  graph.foldSpills(ws, to);
  clear?.();
  if (draft) ws.takeDraft(draft, to, false);
  else finish(cells(ws));
  belongings();
  graph.unlockRecal();
  graph.calcTree();
}

/** Several fills as one for each group of columns: a filter shows many rows with hidden ones between them. */
export function joinFills(fills: readonly CellFill[]): CellFill[] {
  const groups = new Map<string, CellFill[]>();
  for (const fill of fills) {
    const columns = `${fill.to.c1} ${fill.to.c2}`;
    const group = groups.get(columns);
    if (group) group.push(fill);
    else groups.set(columns, [fill]);
  }
  return Array.from(groups.values(), (group) => ({
    to: group.reduce((all, { to }) => all.union(to), group[0]!.to),
    clear: () => {
      for (const { clear } of group) clear?.();
    },
    *cells(into: Worksheet): Steps {
      for (const { cells } of group) yield* cells(into);
    },
    belongings: () => {
      for (const { belongings } of group) belongings();
    },
  }));
}

/** The lines of a range, counted from its first one, that are one cell each because it is merged. */
function linesOfOne(ws: Worksheet, from: Range, isVertical: boolean): Set<number> {
  const lines = new Set<number>();
  for (const { bbox } of ws.mergeManager.get(from).all) {
    const { c1, r1, c2, r2 } = bbox.intersectionSimple(from)!;
    const isAll = isVertical ? r1 === from.r1 && r2 === from.r2 : c1 === from.c1 && c2 === from.c2;
    const [first, last] = isVertical ? [c1 - from.c1, c2 - from.c1] : [r1 - from.r1, r2 - from.r1];
    for (let line = first; isAll && line <= last; line++) lines.add(line);
  }
  return lines;
}

export function _promoteFromTo(
  from: Range,
  wsFrom: Worksheet,
  to: Range,
  wsTo: Worksheet,
  bIsPromote: boolean,
  oCanPromote: PromoteCheck,
  bCtrl: boolean,
  bVertical: boolean,
  nIndex: number,
  nFillType: c_oKweFillType | null = null,
): CellFill {
  const size = bVertical ? from.getHeight() : from.getWidth();
  if (bIsPromote && nIndex >= 0 && nIndex < size) {
    // A selection that is drawn back into itself empties what it leaves.
    const parts = nIndex > 0 ? partsShown(wsTo, to) : [];
    function* empty(into: Worksheet): Steps {
      for (const { r1, c1, r2, c2 } of parts) {
        into.getRange3(r1, c1, r2, c2).cleanText();
        yield;
      }
    }
    return { to, cells: empty, belongings: () => {} };
  }
  const isReverse = bIsPromote && nIndex < 0;
  // What a filter hides is no part of the fill: numbers in two rows that are seen go on from these.
  const shownParts = bIsPromote && bVertical ? partsShown(wsFrom, from) : [];
  const isCut = shownParts.length > 0 && !shownParts[0]!.isEqual(from);
  const shown = isCut ? rowsIn(shownParts, from) : [];
  const places = isCut ? new Map(shown.map((row, place) => [from.r1 + row, place])) : null;
  const placeOf = (row: number): number | undefined => (places ? places.get(row) : row - from.r1);
  /** The way back, counted from the first row. */
  const rowAt = (place: number): number => (isCut ? shown[place]! : place);
  const own = isCut ? new Range(from.c1, from.r1, from.c2, from.r1 + shown.length - 1) : from;
  const helper = new PromoteHelper(bVertical, isReverse, own);
  const mergedLines = linesOfOne(wsFrom, from, bVertical);
  helper.bOneSelectedCell = own.isOneCell() || mergedLines.size === helper.nRowLength;
  const { copyCells, series, formattingOnly, withoutFormatting } = c_oKweFillType;
  const isDated = nFillType !== null && nFillType > withoutFormatting;
  if (isDated) helper.nFillMenuChosenProp = nFillType;
  const cells = collect(helper, wsFrom, from, placeOf);
  // Cells that there aren't look like their row or column.
  const looks = new Map<string, CellXfs>();
  const isBlock = rangeTypeOf(from) === c_oRangeType.Range;
  if (isBlock) wsFrom.forEachInherited(from, (row, col, xfs) => looks.set(`${placeOf(row)} ${col - from.c1}`, xfs));
  const isCopy = !bIsPromote || nFillType === copyCells;
  if (!isCopy) helper.finishAdd(bCtrl, nFillType === series, mergedLines);
  const parts = bIsPromote ? partsShown(wsTo, to) : [to];
  const rows = rowsIn(parts, to);
  const cols = Array.from({ length: to.getWidth() }, (_, place) => place);
  const [lines, targets] = bVertical ? [cols, rows] : [rows, cols];
  if (isReverse) targets.reverse();
  function* fill(into: Worksheet): Steps {
    let count = 0;
    for (const line of lines) {
      const ownLine = line % helper.nRowLength;
      helper.setLine(ownLine);
      for (const [step, target] of targets.entries()) {
        if (++count % cellsAStep === 0) yield;
        const data = isCopy ? null : helper.getNext();
        const position = step % helper.nColLength;
        const place = isReverse ? helper.nColLength - 1 - position : position;
        const [r, c] = bVertical ? [place, ownLine] : [ownLine, place];
        const [row, col] = bVertical ? [to.r1 + target, to.c1 + line] : [to.r1 + line, to.c1 + target];
        const source = cells.get(`${r} ${c}`);
        if (!source) {
          if (nFillType === withoutFormatting) into._getCellNoEmpty(row, col, (cell) => cell?.setValue(''));
          else if (nFillType !== formattingOnly) into._removeCell(row, col);
          const look = looks.get(`${r} ${c}`) ?? null;
          if (isBlock && nFillType !== withoutFormatting && into.getCellFormat(row, col) !== look)
            into._getCell(row, col, (cell) => cell.setStyle(look));
          continue;
        }
        into._getCell(row, col, (cell) => {
          if (nFillType !== withoutFormatting) cell.setStyle(source.xfs);
          if (nFillType === formattingOnly) return;
          const { formula, value } = source.value;
          if (data && data.nCurValue !== null) putNext(cell, data);
          else if (formula !== null) {
            const [down, right] = [row - from.r1 - rowAt(r), col - from.c1 - c];
            const columnsOf = (name: string): string[] | null =>
              wsTo.workbook.getTableByName(name)?.TableColumns.map(({ Name }) => Name ?? '') ?? null;
            const moved = shiftColumns(shiftReferences(formula, down, right), right, columnsOf);
            cell.setValueData(copiedFormula(moved, value, source.value, wsTo.workbook, row, col));
          } else cell.setValueData(source.value);
        });
      }
    }
  }
  const belongings = (): void => {
    if (oCanPromote.oMergedFrom?.all.length && !oCanPromote.oMergedTo)
      _mergeCells(wsFrom.getRange3(from.r1, from.c1, from.r2, from.c2), wsTo.getRange3(to.r1, to.c1, to.r2, to.c2));
    const isAlong = bVertical ? to.getWidth() === from.getWidth() : to.getHeight() === from.getHeight();
    if (wsFrom === wsTo && isAlong) {
      const start = bVertical ? to.r1 : to.c1;
      const filled = targets.map((target, step) => {
        const position = step % helper.nColLength;
        return { target: start + target, source: rowAt(isReverse ? helper.nColLength - 1 - position : position) };
      });
      if (isReverse) filled.reverse();
      fillBelongings(
        wsTo,
        { from, parts, isVertical: bVertical, lines: filled },
        nFillType !== withoutFormatting,
        nFillType !== formattingOnly,
      );
    }
  };
  const clear = (): void => {
    if (!bIsPromote) wsTo.mergeManager.remove(to, true);
  };
  return { to, clear, cells: fill, belongings };
}

const isWhole = (range: Range, other: Range, of: (range: Range) => boolean): boolean => of(range) === of(other);
const hasAllCols = ({ c1, c2 }: Range): boolean => c1 === 0 && c2 === gc_nMaxCol0;
const hasAllRows = ({ r1, r2 }: Range): boolean => r1 === 0 && r2 === gc_nMaxRow0;

/** Whether a range can be copied to another one, which grows to its size where it is one cell. */
export function preparePromoteFromTo(from: Range, to: Range): boolean {
  if (to.isOneCell()) to.setOffsetLast(new CellBase(from.getHeight() - 1, from.getWidth() - 1));
  return !from.isIntersect(to) && isWhole(from, to, hasAllCols) && isWhole(from, to, hasAllRows);
}

/** Copying cells as often as a target has room for them; null where it can't be. */
export function copyingFill(from: Range, wsFrom: Worksheet, to: Range, wsTo: Worksheet): CellFill | null {
  const check = _canPromote(from, wsFrom, to, wsTo, false, 1, 1, true, 1);
  if (!check) return null;
  return _promoteFromTo(from, wsFrom, to, wsTo, false, check, false, true, 1);
}

export function promoteFromTo(from: Range, wsFrom: Worksheet, to: Range, wsTo: Worksheet): boolean {
  const fill = copyingFill(from, wsFrom, to, wsTo);
  if (fill) wsTo.getRange3(to.r1, to.c1, to.r2, to.c2).changeAsOne(() => runFill(fill, wsTo));
  return fill !== null;
}

export const rangeFill = methodsOf<WorksheetRange>()({
  /**
   * Whether the range can be filled on: `nIndex` is where its edge is dragged to, counted from its first row or column. Null
   * where merged cells stand in the way.
   */
  canPromote(_bCtrl: boolean, bVertical: boolean, nIndex: number): PromoteCheck | null {
    const { bbox, worksheet } = this;
    const type = this._getRangeType();
    if (type === c_oRangeType.All || type === (bVertical ? c_oRangeType.Col : c_oRangeType.Row)) return null;
    const { to } = promotedRanges(bbox, bVertical, nIndex);
    const [width, height] = [bbox.getWidth(), bbox.getHeight()];
    return _canPromote(bbox, worksheet, to, worksheet, true, width, height, bVertical, nIndex);
  },

  /** Going on with the range's cells, or emptying those from which its edge is drawn back. */
  fillOn(
    bCtrl: boolean,
    bVertical: boolean,
    nIndex: number,
    check: PromoteCheck,
    nFillType: c_oKweFillType | null = null,
  ): CellFill {
    const { bbox, worksheet: ws } = this;
    return _promoteFromTo(bbox, ws, check.to, ws, true, check, bCtrl, bVertical, nIndex, nFillType);
  },

  promote(
    bCtrl: boolean,
    bVertical: boolean,
    nIndex: number,
    opt_canPromote?: PromoteCheck | null,
    nFillType: c_oKweFillType | null = null,
  ): void {
    const oCanPromote = opt_canPromote ?? this.canPromote(bCtrl, bVertical, nIndex);
    if (!oCanPromote) return;
    const { bbox, worksheet } = this;
    this.changeAsOne(() => runFill(this.fillOn(bCtrl, bVertical, nIndex, oCanPromote, nFillType), worksheet));
    this.selectFilled(promotedRanges(bbox, bVertical, nIndex).all);
  },

  /** An undo selects what was filled on, a redo what it leaves. */
  selectFilled(filled: Range): void {
    const { bbox } = this;
    const history = sheetHistory();
    const select = (selection: ReturnType<typeof history.GetSelection>, range: Range): typeof selection => {
      const copy = selection?.clone() ?? null;
      (copy as { assign2?(range: Range): void } | null)?.assign2?.(range);
      return copy;
    };
    if (history.GetSelection()) history.SetSelection(select(history.GetSelection(), bbox));
    if (history.GetSelectionRedo()) history.SetSelectionRedo(select(history.GetSelectionRedo(), filled));
  },
});

/** The selection that filling leaves. */
export const rangeAfterFill = (from: Range, bVertical: boolean, nIndex: number): Range =>
  promotedRanges(from, bVertical, nIndex).all;
