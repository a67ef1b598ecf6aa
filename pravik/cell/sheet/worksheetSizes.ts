import * as items from '../../common/base/codes/spreadsheetHistoryItems.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { CellBase } from '../base/CellBase.ts';
import { gc_nMaxCol0, gc_nMaxRow0 } from '../base/limits.ts';
import { Range } from '../base/Range.ts';
import { sheetHistory } from '../history/SpreadsheetHistory.ts';
import { UndoRedoData_Rows } from '../history/UndoRedoData.ts';
import { g_oUndoRedoWorksheet } from '../history/undoRedoClasses.ts';
import { colWidthToPixels, usualCharCount, usualRowHeight } from '../workbook/columnWidths.ts';
import type { Col } from './lines/Col.ts';
import type { Row, RowHeight } from './lines/Row.ts';
import type { Worksheet } from './Worksheet.ts';

/** Widths of columns, heights of rows, what is hidden and what is folded. */
export const worksheetSizes = methodsOf<Worksheet>()({
  /** Works out what a column's width is on the screen. */
  initColumn(col: Col): void {
    col.widthPx = col.width === null ? null : colWidthToPixels(col.width, this.workbook.maxDigitWidth);
  },

  /** Sets the width of columns, in characters. */
  setColWidth(width: number, first: number, last: number): void {
    this.changeCols(first, last, (col) => {
      col.width = width;
      col.CustomWidth = true;
      col.BestFit = null;
      this.initColumn(col);
    });
  },

  /** Sets a width that fits what the columns hold, or one that somebody chose. */
  setColBestFit(bBestFit: boolean, width: number, start?: number, stop = start): void {
    if (start === undefined || stop === undefined) return;
    const isUsual = bBestFit && width === usualCharCount;
    const change = (col: Col): void => {
      col.BestFit = bBestFit || null;
      if (bBestFit) col.setHidden(null);
      col.width = width;
      this.initColumn(col);
    };
    this.changeCols(start, stop, change, isUsual);
  },

  setColHidden(isHidden: boolean, first: number, last: number): void {
    const isKnownOnly = !isHidden && !this.oAllCol?.getHidden();
    this.changeCols(first, last, (col) => col.setHidden(isHidden), isKnownOnly);
  },

  /** Changes columns. With `isKnownOnly`, those that look like all others stay without a record. */
  changeCols(first: number, last: number, change: (col: Col) => void, isKnownOnly = false): void {
    sheetHistory().Create_NewPoint();
    const changeOne = (col: Col): void => {
      const before = col.getWidthProp();
      change(col);
      const after = col.getWidthProp();
      if (before.isEqual(after)) return;
      col.addHistory(items.historyitem_Worksheet_ColProp, { ...before }, { ...after }, g_oUndoRedoWorksheet);
    };
    if (first === 0 && last === gc_nMaxCol0) {
      if (this.oAllCol || !isKnownOnly) changeOne(this.getAllCol());
      for (const col of this.aCols) if (col) changeOne(col);
      return;
    }
    for (let index = first; index <= last; index++) {
      const col = isKnownOnly ? this._getColNoEmpty(index) : this._getCol(index);
      if (col) changeOne(col);
    }
  },

  /** Sets the height of rows, in points. */
  setRowHeight(height: number, first: number, last: number, isCustom = true): void {
    const change = (row: Row): void => {
      row.setHeight(height);
      row.setCustomHeight(isCustom);
      row.setCalcHeight(!isCustom);
    };
    this.changeRows(first, last, change, !isCustom && height === usualRowHeight);
  },
  /** Gives a row the height of another one, which somebody has chosen or which follows what the row holds. */
  takeRowHeight(source: Worksheet, from: number, row: number): void {
    const height = source.getRowHeight(from);
    let isCustom = false;
    source._getRowNoEmpty(from, (record) => {
      isCustom = record?.getCustomHeight() === true;
    });
    if (height !== null) this.setRowHeight(height, row, row, isCustom);
  },

  setRowBestFit(bBestFit: boolean, height: number, start?: number, stop = start): void {
    if (start === undefined || stop === undefined) return;
    const change = (row: Row): void => {
      const isFitted = row.h === null && !row.getCustomHeight();
      if (bBestFit && isFitted && height === usualRowHeight) return;
      row.setCustomHeight(!bBestFit);
      row.setCalcHeight(true);
      row.setHeight(height);
    };
    this.changeRows(start, stop, change, bBestFit && height === usualRowHeight);
    this.workbook.sortDependency();
  },

  setRowHidden(isHidden: boolean, first: number, last: number): void {
    const isKnownOnly = !isHidden && !this.oSheetFormatPr.oAllRow?.getHidden();
    this.changeRows(first, last, (row) => row.setHidden(isHidden), isKnownOnly);
    this.workbook.dependencyFormulas.onRowsShown();
    this.workbook.sortDependency();
  },

  changeRows(first: number, last: number, change: (row: Row) => void, isKnownOnly = false): void {
    sheetHistory().Create_NewPoint();
    const runs: UndoRedoData_Rows<RowHeight>[] = [];
    const changeOne = (row: Row): void => {
      const before = row.getHeightProp();
      change(row);
      const after = row.getHeightProp();
      if (before.isEqual(after)) return;
      const run = runs.at(-1);
      if (run?.last === row.index - 1 && before.isEqual(run.oOldVal) && after.isEqual(run.oNewVal)) run.last++;
      else runs.push(new UndoRedoData_Rows(row.index, { ...before }, { ...after }));
    };
    const range = this.getRange3(first, 0, last, gc_nMaxCol0);
    const isWhole = first === 0 && last === gc_nMaxRow0;
    if (isWhole && (this.oSheetFormatPr.oAllRow || !isKnownOnly)) changeOne(this.getAllRow());
    if (isWhole || isKnownOnly) range._foreachRowNoEmpty(changeOne);
    else range._foreachRow(changeOne);
    this.recordRows(items.historyitem_Worksheet_RowProp, runs);
  },

  /** Says that rows are wanted as they are: they stay so when others take back what has made them so. */
  keepRows(rows: readonly number[]): void {
    const runs: UndoRedoData_Rows<RowHeight>[] = [];
    for (const index of rows)
      this._getRow(index, (row) => {
        const prop = row.getHeightProp();
        const run = runs.at(-1);
        if (run?.last === index - 1 && prop.isEqual(run.oNewVal)) run.last++;
        else runs.push(new UndoRedoData_Rows(index, { ...prop }, { ...prop }));
      });
    this.recordRows(items.historyitem_Worksheet_RowProp, runs);
  },

  recordRows(type: number, runs: readonly UndoRedoData_Rows[]): void {
    for (const run of runs) {
      const rows = new Range(0, Math.max(run.index, 0), gc_nMaxCol0, run.index < 0 ? gc_nMaxRow0 : run.last);
      sheetHistory().Add(g_oUndoRedoWorksheet, type, this.getId(), rows, run);
    }
  },

  /** Folds the group that a column ends, or unfolds it. */
  setCollapsedCol(bCollapse: boolean, colIndex: number, curCol: Col | null = null): void {
    const col = curCol ?? this._getCol(colIndex);
    const old = col.getCollapsed();
    col.setCollapsed(bCollapse);
    if (old !== bCollapse)
      col.addHistory(items.historyitem_Worksheet_CollapsedCol, old, bCollapse, g_oUndoRedoWorksheet);
  },

  setCollapsedRow(bCollapse: boolean, rowIndex: number, curRow: Row | null = null): void {
    const change = (row: Row): void => {
      const old = row.getCollapsed();
      row.setCollapsed(bCollapse);
      if (old !== bCollapse)
        row.addHistory(items.historyitem_Worksheet_CollapsedRow, old, bCollapse, g_oUndoRedoWorksheet);
    };
    if (!curRow) {
      this._getRow(rowIndex, change);
      return;
    }
    change(curRow);
    curRow.saveContent(true);
  },

  /** Puts columns one step deeper into groups or, with the flag, one step out of them. */
  setGroupCol(bDel: boolean, start: number, stop: number): void {
    sheetHistory().Create_NewPoint();
    // A column or row that gets a record by nothing would keep to itself what is changed for all others later.
    const isKnownOnly = bDel && !this.oAllCol?.getOutlineLevel();
    for (let index = start; index <= stop; index++)
      (isKnownOnly ? this._getColNoEmpty(index) : this._getCol(index))?.setOutlineLevel(null, bDel);
  },

  setGroupRow(bDel: boolean, start: number, stop: number): void {
    sheetHistory().Create_NewPoint();
    const runs: UndoRedoData_Rows<number>[] = [];
    const change = (row: Row): void => {
      const before = row.getOutlineLevel();
      row.setOutlineLevel(null, bDel, true);
      const after = row.getOutlineLevel();
      const run = runs.at(-1);
      if (run?.last === row.index - 1 && before === run.oOldVal && after === run.oNewVal) run.last++;
      else if (before !== after) runs.push(new UndoRedoData_Rows(row.index, before, after));
    };
    const range = this.getRange3(start, 0, stop, gc_nMaxCol0);
    if (bDel) range._foreachRowNoEmpty(change);
    else range._foreachRow(change);
    this.recordRows(items.historyitem_Worksheet_GroupRow, runs);
  },

  /** The sheet is printed on as many pages as its page setup says, whatever its size. */
  setFitToPage(val: boolean): void {
    const old = this.sheetPr?.FitToPage ?? null;
    if (this.sheetPr ? old === val : !val) return;
    sheetHistory().Create_NewPoint();
    this.addHistory(items.historyitem_Worksheet_SetFitToPage, old, val);
    this.getSheetPr().FitToPage = val;
  },

  /** The last row and the last column with anything in them; with the flag, formats and merged cells count too. */
  findEOT(bCheckStyles = false): CellBase {
    const end = new CellBase(-1, -1);
    const add = (row: number, col: number): void => {
      end.row = Math.max(end.row, row);
      end.col = Math.max(end.col, col);
    };
    this.getWholeRange()._foreachNoEmpty((cell, row, col) => {
      if (!cell.isNullText() || (bCheckStyles && cell.xfs)) add(row, col);
    });
    if (bCheckStyles) for (const { bbox } of this.mergeManager.getAll()) add(bbox.r2, bbox.c2);
    return end;
  },
});
