import {
  historyitem_Worksheet_MakeCell,
  historyitem_Worksheet_MakeRowCol,
  historyitem_Worksheet_RemoveCell,
} from '../../common/base/codes/spreadsheetHistoryItems.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { g_nAllColIndex, gc_nMaxCol, gc_nMaxCol0, gc_nMaxRow0 } from '../base/limits.ts';
import { Range } from '../base/Range.ts';
import { g_oRangeCache } from '../base/rangeCache.ts';
import { sheetHistory } from '../history/SpreadsheetHistory.ts';
import {
  UndoRedoData_CellData,
  UndoRedoData_CellSimpleData,
  UndoRedoData_IndexSimpleProp,
  UndoRedoData_Rows,
} from '../history/UndoRedoData.ts';
import { g_oUndoRedoWorksheet } from '../history/undoRedoClasses.ts';
import type { CellXfs } from '../styles/CellXfs.ts';
import { Cell } from './cells/Cell.ts';
import { g_nCellFlag_init } from './cells/cellRecord.ts';
import { Col } from './lines/Col.ts';
import { g_nRowFlag_hd, g_nRowFlag_hdView, g_nRowFlag_init, heightOfRow, Row } from './lines/Row.ts';
import { WorksheetRange } from './ranges/WorksheetRange.ts';
import type { CellMetadata, Worksheet } from './Worksheet.ts';

export const worksheetCells = methodsOf<Worksheet>()({
  getRange3(r1: number, c1: number, r2: number, c2: number): WorksheetRange {
    return new WorksheetRange(this, r1, c1, r2, c2);
  },

  getCell3(row: number, col: number): WorksheetRange {
    return new WorksheetRange(this, row, col, row, col);
  },

  getRange4(row: number, col: number): WorksheetRange {
    return this.getCell3(row, col);
  },

  /** The cells of a reference; null for other texts. */
  getRange2(text: string): WorksheetRange | null {
    const range = g_oRangeCache.getKweRange(text);
    return range && this.getRange3(range.r1, range.c1, range.r2, range.c2);
  },

  getWholeRange(): WorksheetRange {
    return this.getRange3(0, 0, gc_nMaxRow0, gc_nMaxCol0);
  },

  /** The object that somebody works with for a cell already, but for one that a walk uses for itself. */
  findLoadedCell(row: number, col: number, except: Cell | null = null): Cell | undefined {
    const { loadCells } = this.workbook;
    for (let place = loadCells.length - 1; place >= 0; place--) {
      const cell = loadCells[place]!;
      if (cell.nRow === row && cell.nCol === col && cell.ws === this && cell !== except) return cell;
    }
    return undefined;
  },

  /** Works with a cell, which is made where there is none. */
  _getCell(row: number, col: number, action: (cell: Cell) => void): void {
    const inUse = this.findLoadedCell(row, col);
    if (inUse) {
      action(inUse);
      return;
    }
    const { loadCells } = this.workbook;
    const cell = new Cell(this);
    loadCells.push(cell);
    try {
      if (!cell.loadContent(row, col)) this._initCell(cell, row, col);
      action(cell);
      cell.saveContent(true);
    } finally {
      loadCells.pop();
    }
  },

  /** Lets an empty cell look as it does when its row or column gets another format. An undo and a redo know of plain ones, too. */
  keepLook(row: number, col: number): void {
    this.hadLineFormats = true;
    this._getCell(row, col, () => {});
  },

  /** An undo leaves no cell where there was none. */
  recordNewCell(row: number, col: number): void {
    const data = new UndoRedoData_CellSimpleData(row, col, null, null);
    const range = new Range(col, row, col, row);
    sheetHistory().Add(g_oUndoRedoWorksheet, historyitem_Worksheet_MakeCell, this.getId(), range, data);
  },

  /** Works with a cell, or with null where there is none. */
  _getCellNoEmpty(row: number, col: number, action: (cell: Cell | null) => void): void {
    const inUse = this.findLoadedCell(row, col);
    if (inUse) {
      action(inUse);
      return;
    }
    const cell = new Cell(this);
    if (!cell.loadContent(row, col)) {
      action(null);
      return;
    }
    const { loadCells } = this.workbook;
    loadCells.push(cell);
    try {
      action(cell);
      cell.saveContent(true);
    } finally {
      loadCells.pop();
    }
  },

  hasCell(row: number, col: number): boolean {
    const store = this.getColDataNoEmpty(col);
    return store?.hasIndex(row) === true && ((store.getInt32(row, 0) >>> 24) & g_nCellFlag_init) !== 0;
  },

  /** The sheet goes at least as far as a cell: what lies behind its end is left out of sums. */
  coverCell(row: number, col: number): void {
    if (row >= this.cellsByColRowsCount) this.cellsByColRowsCount = row + 1;
    if (row >= this.nRowsCount) this.setRowsCount(row + 1);
    if (col >= this.nColsCount) this.setColsCount(col + 1);
  },

  /** Gives a new cell the format of its row or column. */
  _initCell(cell: Cell, row: number, col: number): void {
    cell.setChanged(true);
    cell.setStyleInternal(this.getInheritedFormat(row, col));
    this.coverCell(row, col);
    this.getColData(col).checkIndex(row);
    if (this.isNewCellRecorded(cell)) this.recordNewCell(row, col);
  },

  /** Whether the history is told of a cell that hasn't been there: it may have a format from its row or column. */
  isNewCellRecorded({ xfs }: Cell): boolean {
    const history = sheetHistory();
    return xfs || this.hadLineFormats ? history.isFormatRecorded : history.isCellRecorded;
  },

  /** The format that a cell without one has from its row or, where that has none, from its column. */
  getInheritedFormat(row: number, col: number): CellXfs | null {
    let xfs: CellXfs | null = null;
    this._getRowNoEmpty(row, (record) => {
      xfs = record?.xfs ?? null;
    });
    return xfs ?? this._getColNoEmptyWithAll(col)?.xfs ?? null;
  },

  /** The places of a block without a cell of their own that have a format from their row or column. */
  forEachInherited({ c1, r1, c2, r2 }: Range, action: (row: number, col: number, xfs: CellXfs) => void): void {
    const ofCols = Array.from({ length: c2 - c1 + 1 }, (_, at) => this._getColNoEmptyWithAll(c1 + at)?.xfs ?? null);
    const isByCol = ofCols.some(Boolean);
    const last = isByCol ? r2 : Math.min(r2, this.rowsData.getMaxIndex());
    const record = new Row(this);
    for (let row = r1; row <= last; row++) {
      const ofRow = record.loadContent(row) ? record.xfs : null;
      if (!ofRow && !isByCol) continue;
      for (let col = c1; col <= c2; col++) {
        const xfs = ofRow ?? ofCols[col - c1];
        if (xfs && !this.hasCell(row, col)) action(row, col, xfs);
      }
    }
  },

  /** Lets the cells of a block that have no format be plain, whatever their row and column look like. */
  keepPlain(block: Range): void {
    this.forEachInherited(block, (row, col) => this._getCell(row, col, (cell) => cell.setStyleInternal(null)));
  },

  /** The format in which a cell is shown, before tables and rules add to it; null for the usual one. */
  getCellFormat(row: number, col: number): CellXfs | null {
    let found: { xfs: CellXfs | null } | null = null;
    this._getCellNoEmpty(row, col, (cell) => {
      found = cell && { xfs: cell.xfs };
    });
    return found ? (found as { xfs: CellXfs | null }).xfs : this.getInheritedFormat(row, col);
  },

  /** Takes a cell's content and format away. */
  _removeCell(row: number, col: number, given: Cell | null = null, ignoreNoEmpty = false): void {
    const remove = (cell: Cell | null): void => {
      if (!cell) return;
      if (!cell.isEmpty()) {
        const { nRow, nCol } = cell;
        const before = new UndoRedoData_CellData(cell.getValueData(), cell.xfs);
        cell.setFormulaInternal(null);
        const after = ignoreNoEmpty ? new UndoRedoData_CellData(cell.getValueData()) : null;
        const data = new UndoRedoData_CellSimpleData(nRow, nCol, before, after);
        const range = new Range(nCol, nRow, nCol, nRow);
        sheetHistory().Add(g_oUndoRedoWorksheet, historyitem_Worksheet_RemoveCell, this.getId(), range, data);
      }
      this.workbook.dependencyFormulas.addToChangedCell(cell);
      cell.clearData();
      cell.saveContent(true);
      this.dropCellMetadata(cell.nRow, cell.nCol);
    };
    if (given) remove(given);
    else this._getCellNoEmpty(row, col, remove);
  },

  /** The record of a column, which is made where there is none. */
  _getCol(index: number): Col {
    if (index === g_nAllColIndex) return this.getAllCol();
    const known = this.aCols[index];
    if (known) return known;
    const col = new Col(this, index);
    this.oAllCol?.cloneTo(col);
    this.putCol(col);
    if (this.oAllCol) this.recordNewRowCol(false, index);
    return col;
  },

  /** What a row or column has taken over from all others would stay with it when they lose that again. */
  recordNewRowCol(isRow: boolean, index: number): void {
    const history = sheetHistory();
    if (!history.isFormatRecorded) return;
    const { Type: type, SheetId: sheetId, Data: known } = history.LastItems.at(-1) ?? {};
    const isSame = isRow && type === historyitem_Worksheet_MakeRowCol && sheetId === this.getId();
    if (isSame && known instanceof UndoRedoData_Rows && known.last === index - 1) {
      known.last++;
      return;
    }
    const data = isRow
      ? new UndoRedoData_Rows(index, null, null)
      : new UndoRedoData_IndexSimpleProp(index, false, null, null);
    history.Add(g_oUndoRedoWorksheet, historyitem_Worksheet_MakeRowCol, this.getId(), null, data, true);
  },

  putCol(col: Col): void {
    while (this.aCols.length < col.index) this.aCols.push(undefined);
    this.aCols[col.index] = col;
    if (col.index >= this.nColsCount) this.setColsCount(col.index + 1);
  },

  _getColNoEmpty(index: number): Col | null {
    return this.aCols[index] ?? null;
  },

  /** What says how a column looks: its own record, or that of all others. */
  _getColNoEmptyWithAll(index: number): Col | null {
    return this.aCols[index] ?? this.oAllCol;
  },

  getAllCol(): Col {
    if (!this.oAllCol) {
      this.oAllCol = new Col(this, g_nAllColIndex);
      this.recordNewRowCol(false, g_nAllColIndex);
    }
    return this.oAllCol;
  },

  /** Works with a row, which is made where there is none. */
  _getRow(index: number, action: (row: Row) => void): void {
    if (index < 0) {
      action(this.getAllRow());
      return;
    }
    const row = new Row(this);
    if (!row.loadContent(index)) this._initRow(row, index);
    action(row);
    row.saveContent(true);
  },

  _getRowNoEmpty(index: number, action: (row: Row | null) => void): void {
    const row = new Row(this);
    if (!row.loadContent(index)) {
      action(null);
      return;
    }
    action(row);
    row.saveContent(true);
  },

  /** A new row is like the sheet's usual one. */
  _initRow(row: Row, index: number): void {
    row.clear();
    row.setIndex(index);
    const usual = this.oSheetFormatPr.oAllRow;
    if (usual) {
      row.h = usual.h;
      row.flags = usual.flags;
      row.xfs = usual.xfs;
      this.recordNewRowCol(true, index);
    }
    row._hasChanged = true;
    this.setRowsCount(index + 1);
  },

  getRowHidden(index: number): boolean {
    const { rowsData } = this;
    if (rowsData.hasIndex(index)) {
      const flags = rowsData.getInt32(index, 0);
      if (flags & g_nRowFlag_init)
        return (flags & (this.isRowInViewFilter(index) ? g_nRowFlag_hdView : g_nRowFlag_hd)) !== 0;
    }
    return this.oSheetFormatPr.oAllRow?.getHidden() ?? false;
  },

  getColHidden(index: number): boolean {
    return this._getColNoEmptyWithAll(index)?.getHidden() ?? false;
  },

  /** The height of a row in points; null for the usual one. */
  getRowHeight(index: number): number | null {
    return heightOfRow(this, index) ?? this.oSheetFormatPr.oAllRow?.h ?? null;
  },

  /** The width of a column in characters; null for the usual one. */
  getColWidth(index: number): number | null {
    return this._getColNoEmptyWithAll(index)?.width ?? this.oSheetFormatPr.dDefaultColWidth;
  },

  getCellMetadata(row: number, col: number): CellMetadata | null {
    return this.cellMetadata?.get(row * gc_nMaxCol + col) ?? null;
  },

  setCellMetadata(row: number, col: number, cm: number, vm: number): void {
    this.cellMetadata ??= new Map();
    this.cellMetadata.set(row * gc_nMaxCol + col, { cm, vm });
  },

  /** A cell with a new value says no more than that. */
  dropCellMetadata(row: number, col: number): void {
    this.cellMetadata?.delete(row * gc_nMaxCol + col);
  },

  /** Whether a filter of the named view that is shown decides if the row is hidden. */
  isRowInViewFilter(index: number): boolean {
    return this.viewFilter !== null && index >= 0 && this.viewFilter(index);
  },
});
