import { historyitem_Worksheet_ShiftCells } from '../../common/base/codes/spreadsheetHistoryItems.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { CellBase } from '../base/CellBase.ts';
import { gc_nMaxCol0, gc_nMaxRow0 } from '../base/limits.ts';
import { Range } from '../base/Range.ts';
import { type PlaceChange, ShiftedCells } from '../belongings/cellChange.ts';
import { followCells } from '../belongings/followers.ts';
import { sheetHistory } from '../history/SpreadsheetHistory.ts';
import { UndoRedoData_ShiftCells } from '../history/UndoRedoData.ts';
import { g_oUndoRedoWorksheet } from '../history/undoRedoClasses.ts';
import type { SheetMemory } from '../memory/SheetMemory.ts';
import type { Cell } from './cells/Cell.ts';
import { CellRecord } from './cells/cellRecord.ts';
import type { CellFormula } from './cells/formulaServices.ts';
import { Col } from './lines/Col.ts';
import { shiftGetBBox } from './ranges/RangeDataManager.ts';
import type { Worksheet } from './Worksheet.ts';

/** Rows or columns that were added across removed cells, or taken away: from which of these on, and how many. */
export interface Crossing {
  readonly start: number;
  readonly count: number;
  readonly isInsert: boolean;
}
/** Which of the removed rows or columns one was before some crossings. */
export const placeBeforeAll = (crossings: readonly Crossing[], place: number): number =>
  crossings.reduceRight((now, { start, count, isInsert }) => {
    if (now < start) return now;
    return isInsert ? Math.max(start, now - count) : now + count;
  }, place);

/** What a removal of cells takes away, and what its undo puts back. */
class ShiftedContent {
  /** The cells of the changed range, column by column. */
  private columns: (SheetMemory | undefined)[] = [];
  readonly rows: SheetMemory | null;
  readonly cols: readonly (Col | undefined)[] = [];
  /** Where its formulas know themselves to be. */
  private readonly place: Range;
  private readonly source: Range;
  /** So many rows of the stores are those of the range. */
  private height: number;

  constructor(ws: Worksheet, bbox: Range, isWholeRows: boolean, isWholeCols: boolean) {
    this.place = bbox.clone();
    this.source = bbox.clone();
    this.height = bbox.getHeight();
    for (let col = bbox.c1; col <= Math.min(bbox.c2, ws.getColDataLength() - 1); col++)
      this.columns.push(ws.cellsByCol[col]?.part(bbox.r1, this.height));
    this.rows = isWholeRows ? ws.rowsData.part(bbox.r1, this.height) : null;
    // Those without a record are kept as such: what comes in their place may have one.
    if (isWholeCols) this.cols = Array.from({ length: bbox.getWidth() }, (_, place) => ws.aCols[bbox.c1 + place]);
  }

  /** The same after others have added rows or columns across it, or removed some. */
  after(crossings: readonly Crossing[], isHorizontal: boolean): ShiftedContent {
    const next: ShiftedContent = Object.assign(Object.create(ShiftedContent.prototype), this);
    const { r1 } = this.source;
    next.columns = this.columns.map((store) => (isHorizontal ? store?.clone() : store));
    for (const { start, count, isInsert } of crossings) {
      if (isHorizontal) next.height += isInsert ? count : -count;
      if (isHorizontal)
        for (const store of next.columns)
          isInsert ? store?.insertRange(r1 + start, count) : store?.deleteRange(r1 + start, count);
      else if (start < next.columns.length)
        isInsert ? next.columns.splice(start, 0, ...new Array(count)) : next.columns.splice(start, count);
    }
    return next;
  }

  /** They may come back to another place than that where they were. */
  restore(ws: Worksheet, bbox: Range): void {
    const { source } = this;
    const count = Math.min(bbox.getHeight(), this.height);
    for (const [place, store] of this.columns.entries())
      if (store) ws.getColData(bbox.c1 + place).copyRange(store, source.r1, bbox.r1, count);
    if (this.rows) ws.rowsData.copyRange(this.rows, source.r1, bbox.r1, count);
    for (const [place, col] of this.cols.entries()) {
      if (col) {
        col.index = bbox.c1 + place;
        ws.putCol(col);
      } else if (bbox.c1 + place < ws.aCols.length) ws.aCols[bbox.c1 + place] = undefined;
    }
    const offset = new CellBase(bbox.r1 - this.place.r1, bbox.c1 - this.place.c1);
    this.place.assign2(bbox);
    if (offset.row || offset.col) ws.moveFormulaOwners(bbox, offset);
    ws.settleFormulas(bbox);
  }
}

export const worksheetShift = methodsOf<Worksheet>()({
  /**
   * Inserts cells at a range, or removes those that it has: the others move sideways (`bHor`) or up and down. Callers make
   * sure that nothing falls off the sheet.
   */
  shiftCells(bbox: Range, bHor: boolean, bAdd: boolean, restored: object | null = null): void {
    sheetHistory().RecordAsOne(historyitem_Worksheet_ShiftCells, () => this.shiftWithAll(bbox, bHor, bAdd, restored));
  },

  /** Inserted cells may have been there before: `restored` is what a removal has kept of them. */
  shiftWithAll(bbox: Range, bHor: boolean, bAdd: boolean, restored: object | null): void {
    const { workbook } = this;
    const sign = bAdd ? 1 : -1;
    const offset = bHor ? new CellBase(0, sign * bbox.getWidth()) : new CellBase(sign * bbox.getHeight(), 0);
    const isWholeRows = !bHor && bbox.c1 === 0 && bbox.c2 === gc_nMaxCol0;
    const isWholeCols = bHor && bbox.r1 === 0 && bbox.r2 === gc_nMaxRow0;
    const history = sheetHistory();
    workbook.dependencyFormulas.foldSpills(this);
    const kept = history.Is_On() && !bAdd ? new ShiftedContent(this, bbox, isWholeRows, isWholeCols) : restored;
    this.splitSharedFormulas(shiftGetBBox(bbox, bHor), bAdd ? null : bbox);
    if (!bAdd) this.forFormulasIn(bbox, (formula) => formula.removeDependencies());
    workbook.dependencyFormulas.shift(this, bbox, offset, () => {
      if (bHor) this.shiftSideways(bbox, bAdd, isWholeCols);
      else this.shiftUpOrDown(bbox, bAdd, isWholeRows);
      this.moveFormulaOwners(shiftGetBBox(bbox, bHor), offset);
      this.hiddenManager.initPostOpen();
      this.sheetMergedStyles.version++;
      const data = new UndoRedoData_ShiftCells(bbox.clone(), bHor, bAdd, kept);
      const changed = shiftGetBBox(bbox, bHor);
      history.Add(g_oUndoRedoWorksheet, historyitem_Worksheet_ShiftCells, this.getId(), changed, data);
      const change = new ShiftedCells(this, bbox, offset).withTables();
      followCells(workbook, change);
      this.followHeldCells(change, kept);
    });
  },

  /** Takes a shift back, or makes it again. */
  replayShift({ bbox, isHorizontal, isInsert, kept }: UndoRedoData_ShiftCells, isUndo: boolean): void {
    this.shiftCells(bbox, isHorizontal, isUndo ? !isInsert : isInsert);
    if (isUndo !== isInsert) this.restoreCells(kept, bbox);
  },

  /** What a removal took away, as it is after others have changed rows or columns across it. */
  keptAfter(kept: object | null, crossings: readonly Crossing[], isHorizontal: boolean): object | null {
    return crossings.length && kept instanceof ShiftedContent ? kept.after(crossings, isHorizontal) : kept;
  },

  /** Puts what a removal took away where cells have been inserted for it. */
  restoreCells(kept: object | null, bbox: Range): void {
    if (!(kept instanceof ShiftedContent)) return;
    kept.restore(this, bbox);
    for (const held of this.workbook.heldCells) held.restore(kept);
    this.sheetMergedStyles.version++;
    this.countRows();
    this.forFormulasIn(bbox, (_formula, cell) => this.workbook.dependencyFormulas.addToBuildDependencyCell(cell));
  },

  /** Who takes changes of others tells himself where cells are then. */
  followHeldCells(change: PlaceChange, kept: object | null = null): void {
    if (this.workbook.bCollaborativeChanges) return;
    for (const held of this.workbook.heldCells)
      if (held.sheet === this)
        held.follow((range) => {
          const place = range.clone();
          return change.move(place) ? place : null;
        }, kept);
  },

  shiftUpOrDown({ c1, r1, c2, r2 }: Range, bAdd: boolean, isWholeRows: boolean): void {
    const count = r2 - r1 + 1;
    const shift = (store: SheetMemory): void => (bAdd ? store.insertRange(r1, count) : store.deleteRange(r1, count));
    const last = Math.min(c2, this.getColDataLength() - 1);
    for (let col = c1; col <= last; col++) {
      const store = this.cellsByCol[col];
      if (store) shift(store);
    }
    if (isWholeRows) shift(this.rowsData);
    this.countRows();
  },

  /** The sheet ends where its cells do: an insertion that is taken back leaves it as long as it was. */
  countRows(): void {
    const ends = this.cellsByCol.map((store) => store?.getMaxIndex() ?? -1);
    this.cellsByColRowsCount =
      Math.min(
        ends.reduce((end, one) => Math.max(end, one), -1),
        gc_nMaxRow0,
      ) + 1;
    this.countUsed();
  },

  /** What an undo leaves empty is no part of the sheet that people scroll through. */
  countUsed(): void {
    const used = this.getMinimalRange();
    this.nRowsCount = Math.max(used?.r2 ?? -1, Math.min(this.rowsData.getMaxIndex(), gc_nMaxRow0)) + 1;
    this.nColsCount =
      Math.max(
        used?.c2 ?? -1,
        this.aCols.findLastIndex((col) => col?.isUpdateScroll()),
      ) + 1;
  },

  shiftSideways({ c1, r1, c2, r2 }: Range, bAdd: boolean, isWholeCols: boolean): void {
    const count = c2 - c1 + 1;
    const { cellsByCol, aCols } = this;
    if (isWholeCols) {
      const shift = <T>(list: (T | undefined)[], makeNew?: () => T): void => {
        if (list.length <= c1 && !makeNew) return;
        if (bAdd) list.splice(c1, 0, ...Array.from({ length: count }, () => makeNew?.()));
        else list.splice(c1, count);
        list.length = Math.min(list.length, gc_nMaxCol0 + 1);
      };
      shift(cellsByCol);
      // What all columns look like that have no record is nothing to those between others.
      const isAmongOthers = this.oAllCol !== null && aCols[Math.max(0, c1 - 1)] !== undefined;
      shift(aCols, isAmongOthers ? () => new Col(this, 0) : undefined);
      for (const [index, col] of aCols.entries()) if (col) col.index = index;
    } else {
      const height = r2 - r1 + 1;
      const last = this.getColDataLength() - 1;
      const copy = (from: number, to: number): void => {
        if (to > gc_nMaxCol0) return;
        const source = cellsByCol[from];
        if (source) this.getColData(to).copyRange(source, r1, r1, height);
        else cellsByCol[to]?.clear(r1, r2 + 1);
      };
      if (bAdd) for (let col = last; col >= c1; col--) copy(col, col + count);
      else for (let col = c1 + count; col <= last + count; col++) copy(col, col - count);
      if (bAdd) for (let col = c1; col <= Math.min(c2, last); col++) cellsByCol[col]?.clear(r1, r2 + 1);
    }
    if (bAdd) this.setColsCount(this.nColsCount + count);
    else if (isWholeCols) this.nColsCount = Math.min(this.nColsCount, Math.max(c1, this.nColsCount - count));
  },

  forFormulasIn(bbox: Range, action: (formula: CellFormula, cell: Cell) => void): void {
    this.forFormulaRecordsIn(bbox, (_formula, row, col) =>
      this._getCellNoEmpty(row, col, (cell) => {
        if (cell?.formulaParsed) action(cell.formulaParsed, cell);
      }),
    );
  },

  /** The same without the cells, which take far longer. */
  forFormulaRecordsIn(bbox: Range, action: (formula: CellFormula, row: number, col: number) => void): void {
    const { workbookFormulas } = this.workbook;
    for (let col = bbox.c1; col <= Math.min(bbox.c2, this.getColDataLength() - 1); col++) {
      const store = this.getColDataNoEmpty(col);
      const last = Math.min(bbox.r2, store?.getMaxIndex() ?? -1);
      for (let row = Math.max(bbox.r1, store?.getMinIndex() ?? 0); row <= last; row++) {
        const formula = workbookFormulas.get(store!.getInt32(row, CellRecord.formula));
        if (formula) action(formula, row, col);
      }
    }
  },

  /** Cells that move give up formulas that they share with cells which stay, or with removed ones: these may come back. */
  splitSharedFormulas(moved: Range, removed: Range | null): void {
    this.forFormulaRecordsIn(moved, (formula, row, col) => {
      const ref = formula.getShared()?.ref;
      if (ref && (!moved.containsRange(ref) || removed?.isIntersect(ref)))
        this._getCell(row, col, (cell) => void cell.transformSharedFormula());
    });
  },

  /** Formulas know the cell that they belong to. */
  moveFormulaOwners(moved: Range, offset: CellBase): void {
    const seen = new Set<CellFormula>();
    this.forFormulaRecordsIn(moved, (formula, nRow, nCol) => {
      const shared = formula.getShared();
      const array = formula.getArrayFormulaRef();
      if (shared || array) {
        if (seen.has(formula)) return;
        seen.add(formula);
      }
      if (shared) {
        shared.ref.setOffset(offset);
        shared.base = { nRow: shared.base.nRow + offset.row, nCol: shared.base.nCol + offset.col };
      }
      if (array) formula.setArrayFormulaRef(Object.assign(array.clone(), movedBy(array, offset)));
      if (!formula.parent) return;
      formula.parent.nRow = shared ? shared.base.nRow : nRow;
      formula.parent.nCol = shared ? shared.base.nCol : nCol;
    });
  },

  /** Formulas that were put into cells as they had been stored learn anew where they are. */
  settleFormulas(bbox: Range): void {
    this.forFormulasIn(bbox, (formula, { nRow, nCol }) => {
      const array = formula.getArrayFormulaRef();
      if (formula.getShared() || array?.isOneCell() === false) return;
      if (formula.parent) Object.assign(formula.parent, { nRow, nCol });
      if (array) formula.setArrayFormulaRef(new Range(nCol, nRow, nCol, nRow));
    });
  },

  /** Inserts rows above one. They look like the row before. False where the sheet has no room for them. */
  insertRowsBefore(index: number, count: number): boolean {
    return this.getRange3(index, 0, index + count - 1, gc_nMaxCol0).addCellsShiftBottom();
  },

  insertColsBefore(index: number, count: number): boolean {
    return this.getRange3(0, index, gc_nMaxRow0, index + count - 1).addCellsShiftRight();
  },

  /** The rows between two that are shown, in runs. */
  _getNoHiddenRowsArr(first: number, last: number): { start: number; stop: number }[] {
    const runs: { start: number; stop: number }[] = [];
    for (let row = first; row <= last; row++) {
      if (this.getRowHidden(row)) continue;
      const run = runs[runs.length - 1];
      if (run?.stop === row - 1) run.stop = row;
      else runs.push({ start: row, stop: row });
    }
    return runs;
  },

  removeRows(start: number, stop: number, bExcludeHiddenRows = false): void {
    const runs = bExcludeHiddenRows ? this._getNoHiddenRowsArr(start, stop) : [{ start, stop }];
    for (const run of runs.toReversed()) this.getRange3(run.start, 0, run.stop, gc_nMaxCol0).deleteCellsShiftUp();
  },

  removeCols(start: number, stop: number): void {
    this.getRange3(0, start, gc_nMaxRow0, stop).deleteCellsShiftLeft();
  },
});

/** The place of a range after a step. */
function movedBy({ c1, r1, c2, r2 }: Range, { row, col }: CellBase): Pick<Range, 'c1' | 'r1' | 'c2' | 'r2'> {
  return { c1: c1 + col, r1: r1 + row, c2: c2 + col, r2: r2 + row };
}
