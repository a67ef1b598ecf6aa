import type { c_oKweSortOptions } from '../../../common/base/codes/sorting.ts';
import { historyitem_Worksheet_SortCells } from '../../../common/base/codes/spreadsheetHistoryItems.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import { CellBase } from '../../base/CellBase.ts';
import { gc_nMaxRow0 } from '../../base/limits.ts';
import { Range } from '../../base/Range.ts';
import { isShifted, shiftReferences } from '../../base/shiftReferences.ts';
import { SortedLines } from '../../belongings/cellChange.ts';
import { followSort } from '../../belongings/followers.ts';
import { changeReferences, isSameSheet, moveReferences } from '../../calculation/rewriteFormula.ts';
import { sheetHistory } from '../../history/SpreadsheetHistory.ts';
import { UndoRedoData_SortCells } from '../../history/UndoRedoData.ts';
import { g_oUndoRedoWorksheet } from '../../history/undoRedoClasses.ts';
import type { Border } from '../../styles/Border.ts';
import type { CellXfs } from '../../styles/CellXfs.ts';
import type { Color } from '../../styles/colors.ts';
import { g_StyleCache } from '../../styles/StyleCache.ts';
import type { Cell } from '../cells/Cell.ts';
import { CellRecord, formatMask } from '../cells/cellRecord.ts';
import { type CellFormula, formulaEngine } from '../cells/formulaServices.ts';
import type { Col } from '../lines/Col.ts';
import type { Row } from '../lines/Row.ts';
import type { Worksheet } from '../Worksheet.ts';
import { ignoreFirstRowSort, orderLines, type SortLevel } from './sortCells.ts';
import type { WorksheetRange } from './WorksheetRange.ts';

/** The columns of a sort whose formulas stay where they are. Whoever makes it again elsewhere finds them out. */
const stayingFormulas = new WeakMap<UndoRedoData_SortCells, readonly number[]>();

/** A row that a formula names, and what tells of several ones or another sheet. */
const namedRows = /[A-Z]\$?(\d+)|[!:]/gi;

/** Whether a formula names single cells of its own row alone, as most do: they need no closer look. */
function isOfRow(text: string, row: number): boolean {
  for (const [, name] of text.matchAll(namedRows)) if (Number(name) !== row + 1) return false;
  return true;
}

/** Whether a formula names a cell of another row, which goes along where the formula is copied. */
function namesOtherRow(text: string, own: string, row: number): boolean {
  let isFound = false;
  moveReferences(text, own, own, (range) => {
    isFound ||= range.getHeight() === 1 && range.r1 !== row && !range.isAbsR1();
    return true;
  });
  return isFound;
}

const isBesideRows = (range: Range, sorted: Range): boolean => range.c2 < sorted.c1 || range.c1 > sorted.c2;
const placeOf = ({ r1, c1 }: Range): string => `${r1} ${c1}`;

/** The cells beside sorted ones that formulas of other rows name, as they do a rate. */
function ratesBeside(ws: Worksheet, parts: readonly Range[], sorted: Range): Set<string> {
  const rates = new Set<string>();
  const name = ws.getName();
  const look = (formula: CellFormula, { nRow }: Cell): void => {
    const text = formula.getFormula();
    if (isOfRow(text, nRow)) return;
    moveReferences(text, name, name, (range) => {
      if (range.isOneCell() && range.r1 !== nRow && isBesideRows(range, sorted)) rates.add(placeOf(range));
      return true;
    });
  };
  for (const part of parts) ws.forFormulasIn(part, look);
  return rates;
}

/**
 * A formula that goes from a row to another one with what it names beside it. Cells of other rows that are sorted it names wherever
 * these go: `steps` tells how far each does. Of cells that a sort leaves where they are, or has all of, it goes on naming the same
 * ones: not everybody writes a "$". Answers null where it names none of all these.
 */
function carryFormula(
  text: string,
  own: string,
  sorted: Range,
  row = -1,
  steps: ReadonlyMap<number, number> | null = null,
  rates: ReadonlySet<string> | null = null,
): string | null {
  if (!rates?.size && isOfRow(text, row)) return null;
  const { r1, r2 } = sorted;
  const rows = steps?.get(row) ?? 0;
  let hasElsewhere = false;
  const carried = changeReferences(text, own, own, (range, sheet) => {
    const height = range.getHeight();
    if ((range.isAbsR1() && range.isAbsR2()) || height > gc_nMaxRow0) return undefined;
    const isBeside = isBesideRows(range, sorted);
    // One end of a running total goes along.
    const isFree = !range.isAbsR1() && !range.isAbsR2();
    const isList = height > 1 && isFree && (isBeside || (range.r1 <= r1 && range.r2 >= r2));
    const isOther = steps !== null && height === 1 && range.r1 !== row;
    const isRate = isBeside && (isOther || (range.isOneCell() && rates?.has(placeOf(range)) === true));
    if (isList || isRate || range.r2 < r1 || range.r1 > r2 || !isSameSheet(sheet, own)) {
      hasElsewhere = true;
      return undefined;
    }
    hasElsewhere ||= isOther;
    const moved = range.clone();
    const step = isOther ? (steps.get(range.r1) ?? 0) : rows;
    return moved.setOffsetWithAbs(new CellBase(step, 0)) ? { range: moved, sheet } : null;
  });
  return hasElsewhere ? carried : null;
}

const stepsOf = new WeakMap<UndoRedoData_SortCells, ReadonlyMap<number, number>>();
/** A formula that somebody has written into a sorted cell, and didn't know of the sort: it goes with its line like all others. */
export function formulaInSorted(text: string, own: string, sort: UndoRedoData_SortCells, from: CellBase, to: CellBase) {
  const { bbox, from: order, to: lines, isByRow } = sort;
  if (!bbox.contains(from.col, from.row)) return text;
  const steps = stepsOf.get(sort) ?? new Map(order.map((line, place) => [line, lines[place]! - line]));
  stepsOf.set(sort, steps);
  const carried = isByRow ? null : carryFormula(text, own, bbox, from.row, steps);
  return carried ?? shiftReferences(text, to.row - from.row, to.col - from.col);
}

/** A range without some of its columns. */
function partsBeside({ c1, r1, c2, r2 }: Range, columns: readonly number[]): Range[] {
  const ends = [c1 - 1, ...columns, c2 + 1];
  return ends.slice(1).flatMap((end, place) => {
    const start = ends[place]! + 1;
    return start < end ? [new Range(start, r1, end - 1, r2)] : [];
  });
}

const partsWithout = (parts: readonly Range[], columns: readonly number[]): Range[] =>
  parts.flatMap((part) =>
    partsBeside(
      part,
      columns.filter((col) => part.containsCol(col)).sort((one, other) => one - other),
    ),
  );

export const rangeSort = methodsOf<WorksheetRange>()({
  /**
   * Orders the rows of the range by a column (`opt_by_row`: its columns by a row), or by several levels. Answers the part that
   * was sorted; null where merged cells or a formula of several cells stand in the way.
   */
  sort(
    nOption: c_oKweSortOptions,
    nStartRowCol: number,
    sortColor: Color | null = null,
    opt_guessHeader = false,
    opt_by_row = false,
    opt_custom_sort: readonly SortLevel[] | null = null,
    isCaseSensitive = false,
  ): Range | null {
    const { worksheet: ws } = this;
    const bbox = this.getMinimalCellsRange()?.bbox.clone();
    if (!bbox || ws.mergeManager.getAny(bbox)) return null;
    if (opt_guessHeader && !opt_by_row && ignoreFirstRowSort(ws, bbox)) bbox.r1++;
    if (!ws.hasSingleCells(bbox) || ws.hasFormulaOfLines(bbox, opt_by_row)) return null;
    const lines: number[] = [];
    const [from, to] = opt_by_row ? [bbox.c1, bbox.c2] : [bbox.r1, bbox.r2];
    // What is hidden stays where it is: other rows would come out of a filter than those that pass it.
    for (let line = from; line <= to; line++)
      if (!(opt_by_row ? ws.getColHidden(line) : ws.getRowHidden(line))) lines.push(line);
    const levels = opt_custom_sort ?? [{ index: nStartRowCol, type: nOption, color: sortColor }];
    const wanted = opt_by_row ? [] : levels.map(({ index }) => index);
    const keys = ws.columnsBehind(wanted, bbox, lines[1] ?? bbox.r1);
    const order = orderLines(ws, lines, levels, opt_by_row, isCaseSensitive);
    if (order.every((line, place) => line === lines[place])) return bbox;
    this.orderCells(bbox, order, lines, opt_by_row, keys);
    return bbox;
  },

  /**
   * Puts the cells of some rows (or columns) into others, with what belongs to them. Formulas go on naming the same row. In the
   * columns that are keys, each row keeps its amount, of which its place comes.
   */
  orderCells(
    bbox: Range,
    order: readonly number[],
    lines: readonly number[],
    isByRow: boolean,
    keys: readonly number[] = [],
  ): void {
    const data = new UndoRedoData_SortCells(bbox, order, lines, isByRow, keys);
    sheetHistory().RecordAsOne(historyitem_Worksheet_SortCells, () => this.orderWithAll(data));
  },

  orderWithAll(data: UndoRedoData_SortCells): void {
    const { bbox, from: order, to: lines, isByRow, keys } = data;
    const { worksheet: ws } = this;
    ws.workbook.dependencyFormulas.foldSpills(ws, bbox);
    this.changeAsOne(() => {
      const staying = isByRow ? [] : ws.columnsOfOneFormula(bbox, lines, keys);
      const others = partsBeside(bbox, staying);
      for (const part of others) ws.forFormulasIn(part, (_formula, cell) => void cell.transformSharedFormula());
      const balances = isByRow ? null : ws.balancesIn(partsWithout(others, keys), lines);
      const rates = isByRow ? null : ratesBeside(ws, others, bbox);
      // The look that cells have from their lines goes along, too.
      const hasLooks = ws.haveLinesLooks(bbox, isByRow);
      if (hasLooks) ws.forEachInherited(bbox, (row, col) => ws._getCell(row, col, () => {}));
      stayingFormulas.set(data, staying);
      ws.moveSorted(data);
      sheetHistory().Add(g_oUndoRedoWorksheet, historyitem_Worksheet_SortCells, ws.getId(), bbox, data);
      if (hasLooks) ws.forEachInherited(bbox, (row, col) => ws._getCell(row, col, (cell) => cell.setStyle(null)));
      followSort(ws, new SortedLines(bbox, order, lines, isByRow));
      const steps = new Map(order.map((line, place) => [lines[place]!, lines[place]! - line]));
      const stepsFrom = new Map(order.map((line, place) => [line, lines[place]! - line]));
      const follow = (formula: CellFormula, cell: Cell): void => {
        const step = steps.get(isByRow ? cell.nCol : cell.nRow) ?? 0;
        const [rows, cols] = isByRow ? [0, step] : [step, 0];
        const going = balances?.get(cell.nCol);
        if (step === 0 && (isByRow || going)) return;
        // One that works on all values of what it names does so here, too.
        const own = formula.getArrayFormulaRef() && cell.getRange();
        const balance = going?.get(cell.nRow);
        // The first cell of its column has no formula, and gets its value below.
        if (balance === '') return;
        const text = formula.getFormula();
        const carried =
          balance ?? (isByRow ? null : carryFormula(text, ws.getName(), bbox, cell.nRow - rows, stepsFrom, rates));
        // What stays may name rows that don't.
        if (step === 0 && (carried === null || carried === text)) return;
        cell.setFormula(carried ?? shiftReferences(text, rows, cols), false, own, {
          cm: formula.getCm(),
          former: formula,
        });
      };
      for (const part of others) ws.forFormulasIn(part, follow);
      const [start] = lines;
      for (const [col, formulas] of balances ?? []) {
        const place = lines[order.indexOf(start!)]!;
        if (formulas.get(start!) || place === start) continue;
        const first = ws.getCell3(place, col).ofFirstCell((cell) => cell.getValueData());
        ws._getCell(start!, col, (cell) => cell.setValueData(first));
        ws._getCell(place, col, (cell) => cell.setFormula(formulas.get(place)!));
      }
      ws.workbook.sortDependency();
    });
  },
});

export const worksheetSort = methodsOf<Worksheet>()({
  /** Sorts a range. Lines around cells stay where they are. */
  _doSort(range: WorksheetRange, ...settings: Parameters<WorksheetRange['sort']>): Range | null {
    const borders: { row: number; col: number; border: Border }[] = [];
    const hasBorder = ({ border }: CellXfs): boolean => border?.notEmpty() === true;
    let sorted: Range | null = null;
    // Formulas that are still being worked out have no place yet.
    this.workbook.dependencyFormulas.finishCalculation();
    range.changeAsOne(() => {
      const bordered = this.cellsLike(range.bbox, hasBorder);
      this.forEachInherited(range.getMinimalCellsRange()?.bbox ?? range.bbox, (row, col, xfs) => {
        if (hasBorder(xfs)) bordered.push(new CellBase(row, col));
      });
      for (const { row, col } of bordered)
        this._getCell(row, col, (cell) => {
          borders.push({ row, col, border: cell.xfs!.border! });
          cell.setBorder(null);
        });
      sorted = range.sort(...settings);
      for (const { row, col, border } of borders) this._getCell(row, col, (cell) => cell.setBorder(border));
    });
    return sorted;
  },

  /** The cells of a range whose formats are of one kind. */
  cellsLike({ r1, c1, r2, c2 }: Range, isWanted: (xfs: CellXfs) => boolean): CellBase[] {
    const areWanted = new Map<number, boolean>([[0, false]]);
    const found: CellBase[] = [];
    for (let col = c1; col <= Math.min(c2, this.getColDataLength() - 1); col++) {
      const store = this.getColDataNoEmpty(col);
      if (!store) continue;
      for (let row = Math.max(r1, store.getMinIndex()); row <= Math.min(r2, store.getMaxIndex()); row++) {
        const index = store.getInt32(row, 0) & formatMask;
        let wanted = areWanted.get(index);
        if (wanted === undefined) {
          const xfs = g_StyleCache.getXf(index);
          wanted = xfs !== undefined && isWanted(xfs);
          areWanted.set(index, wanted);
        }
        if (wanted) found.push(new CellBase(row, col));
      }
    }
    return found;
  },

  /** Whether some of the rows (or columns) of a range have a format. */
  haveLinesLooks({ c1, r1, c2, r2 }: Range, isOfColumns: boolean): boolean {
    let hasLooks = false;
    const look = ({ xfs }: Row | Col): void => {
      hasLooks ||= xfs !== null;
    };
    const range = this.getRange3(r1, c1, r2, c2);
    if (isOfColumns) range._foreachColNoEmpty(look);
    else range._foreachRowNoEmpty(look);
    return hasLooks;
  },

  /**
   * The columns of a range in which some rows have the same formula, each for itself: sorted, they have it again. Keys are
   * among them only where it names no other row.
   */
  columnsOfOneFormula(sorted: Range, rows: readonly number[], keys: readonly number[] = []): number[] {
    const { c1, c2 } = sorted;
    const { workbookFormulas } = this.workbook;
    const found: number[] = [];
    for (let col = c1; col <= Math.min(c2, this.getColDataLength() - 1); col++) {
      const store = this.getColDataNoEmpty(col);
      const formulaAt = (row: number): CellFormula | null =>
        (store?.hasIndex(row) && workbookFormulas.get(store.getInt32(row, CellRecord.formula))) || null;
      const first = formulaAt(rows[0]!);
      if (!first) continue;
      const text = first.getFormula();
      if (keys.includes(col) && namesOtherRow(text, this.getName(), rows[0]!)) continue;
      const isSame = (row: number): boolean => {
        const formula = formulaAt(row);
        if (!formula || formula.getArrayFormulaRef()) return false;
        if (formula.getShared() || first.getShared()) return formula === first;
        return isShifted(text, formula.getFormula(), row - rows[0]!);
      };
      // The first row may name a heading, and the last one what stands below.
      const texts = [text, shiftReferences(text, rows.at(-1)! - rows[0]!, 0)];
      const isOfRows = texts.some((one) => carryFormula(one, this.getName(), sorted) === null);
      if (isOfRows && rows.every(isSame)) found.push(col);
    }
    return found;
  },

  /**
   * Columns that go on from row to row, as a balance does, numbers that count on, or differences to the row before: only the first row
   * has another formula, a value or nothing. Each is told with the formulas of its rows, which stay there. With their amounts, they
   * would begin anew somewhere in the middle.
   */
  balancesIn(parts: readonly Range[], [start, next, ...others]: readonly number[]): Map<number, Map<number, string>> {
    const found = new Map<number, Map<number, string>>();
    if (start === undefined || next === undefined) return found;
    const name = this.getName();
    for (const { c1, c2 } of parts)
      for (let col = c1; col <= Math.min(c2, this.getColDataLength() - 1); col++) {
        const formulaAt = (row: number): string => this.getCell3(row, col).ofFirstCell((cell) => cell.getFormula());
        const [first, second] = [formulaAt(start), formulaAt(next)];
        let isGoingOn = false;
        if (!first && others.length === 0) continue;
        moveReferences(second, name, name, (range) => {
          const isBefore = range.contains(col, start) || (range.isOneCell() && range.r1 === start);
          isGoingOn ||= isBefore && !(range.isAbsR1() && range.isAbsR2());
          return true;
        });
        if (!isGoingOn) continue;
        const formulas = new Map([
          [start, first],
          [next, second],
        ]);
        const isSame = (row: number): boolean => {
          const formula = formulaAt(row);
          formulas.set(row, formula);
          return isShifted(second, formula, row - next);
        };
        if (others.every(isSame)) found.set(col, formulas);
      }
    return found;
  },

  /** Columns by which rows are sorted, and those of whose cells, in the same row or another, their amounts are made. */
  columnsBehind(keys: readonly number[], sorted: Range, row: number): number[] {
    const all = new Set(keys);
    // Those that come to them are looked at, too.
    for (const col of all) {
      const text = this.getCell3(row, col).ofFirstCell((cell) => cell.getFormula());
      const read = text ? (formulaEngine.readingsOf?.(text, this, row, col) ?? []) : [];
      for (const { ws, range } of read) {
        const own = ws === this && range.getHeight() === 1 ? range.intersectionSimple(sorted) : null;
        if (own) for (let next = own.c1; next <= own.c2; next++) all.add(next);
      }
    }
    return [...all];
  },

  /** Puts the cells of a sort where they belong, or back. */
  moveSorted(data: UndoRedoData_SortCells, isUndo = false): void {
    const { bbox, isByRow } = data;
    const [from, to] = isUndo ? [data.to, data.from] : [data.from, data.to];
    this.sheetMergedStyles.version++;
    this.workbook.dependencyFormulas.onCellsMoved();
    const { c1, r1, c2, r2 } = bbox;
    const height = r2 - r1 + 1;
    const last = Math.min(c2, this.getColDataLength() - 1);
    const stores = this.cellsByCol.slice(c1, last + 1).map((store) => store?.clone());
    const staying = stayingFormulas.get(data) ?? [];
    if (isByRow)
      for (const [place, line] of to.entries()) {
        const store = stores[from[place]! - c1];
        if (store) this.getColData(line).copyRange(store, r1, r1, height);
        else this.cellsByCol[line]?.clear(r1, r2 + 1);
      }
    else {
      this.sortViewedRows(from, to);
      for (const [col, store] of stores.entries()) {
        if (!store) continue;
        const moved = this.getColData(c1 + col);
        moved.copyRecords(store, from, to);
        if (staying.includes(c1 + col))
          for (const row of to) moved.setInt32(row, CellRecord.formula, store.getInt32(row, CellRecord.formula));
      }
    }
    // Others may have more empty lines below: then cells come further down than any was.
    this.countRows();
    for (const part of partsBeside(bbox, staying)) this.settleFormulas(part);
    this.followHeldCells(new SortedLines(bbox, from, to, isByRow));
  },
});
