import { addMethods, type MethodsIn } from '../../../common/base/methods.ts';
import type { CellBase } from '../../base/CellBase.ts';
import { gc_nMaxCol0, gc_nMaxRow0 } from '../../base/limits.ts';
import { Range } from '../../base/Range.ts';
import { rangeFill } from '../../fill/rangeFill.ts';
import { g_StyleCache } from '../../styles/StyleCache.ts';
import { Cell } from '../cells/Cell.ts';
import type { Col } from '../lines/Col.ts';
import { Row } from '../lines/Row.ts';
import { RowIterator } from '../lines/RowIterator.ts';
import type { Worksheet } from '../Worksheet.ts';
import { rangeBorders } from './rangeBorders.ts';
import { rangeFormatting } from './rangeFormatting.ts';
import { rangeShift } from './rangeShift.ts';
import { rangeSort } from './rangeSort.ts';
import { c_oRangeType, rangeTypeOf } from './rangeType.ts';
import { rangeValues } from './rangeValues.ts';

// An action that answers anything but nothing ends the walk, which answers the same.

type CellAction<Answer = unknown> = (
  cell: Cell,
  row: number,
  col: number,
  r1: number,
  c1: number,
  hiddenCount: number,
) => Answer;
type RowAction = (row: Row, hiddenCount: number) => unknown;
type ColAction = (col: Col) => unknown;

const isAnswer = (answer: unknown): boolean => answer !== null && answer !== undefined;

const groups = [rangeFormatting, rangeBorders, rangeValues, rangeShift, rangeSort, rangeFill] as const;

export interface WorksheetRange extends MethodsIn<typeof groups> {}

/** A rectangle of cells of a sheet: the way to read and change them. */
export class WorksheetRange {
  readonly worksheet: Worksheet;
  readonly bbox: Range;

  /** Rows come before columns here. */
  constructor(worksheet: Worksheet, r1: number, c1: number, r2: number, c2: number) {
    this.worksheet = worksheet;
    this.bbox = new Range(c1, r1, c2, r2);
  }

  getBBox0(): Range {
    return this.bbox;
  }

  getWorksheet(): Worksheet {
    return this.worksheet;
  }

  getName(): string {
    return this.bbox.getName();
  }

  clone(worksheet: Worksheet = this.worksheet): WorksheetRange {
    const { r1, c1, r2, c2 } = this.bbox;
    return new WorksheetRange(worksheet, r1, c1, r2, c2);
  }

  setOffset(offset: CellBase): void {
    this.bbox.setOffset(offset);
  }

  setOffsetFirst(offset: CellBase): void {
    this.bbox.setOffsetFirst(offset);
  }

  setOffsetLast(offset: CellBase): void {
    this.bbox.setOffsetLast(offset);
  }

  isOneCell(): boolean {
    return this.bbox.isOneCell();
  }

  containCell2({ nRow, nCol }: { nRow: number; nCol: number }): boolean {
    return this.bbox.contains(nCol, nRow);
  }

  /** Where a formula's cell stands in line with the range: a row or a column of it. */
  cross(cell: Range): { r?: number; c?: number } | undefined {
    const { bbox } = this;
    if (bbox.containsRow(cell.r1) && bbox.c1 === bbox.c2) return { r: cell.r1 };
    if (bbox.containsCol(cell.c1) && bbox.r1 === bbox.r2) return { c: cell.c1 };
    return undefined;
  }

  _getRangeType(): c_oRangeType {
    return rangeTypeOf(this.bbox);
  }

  /** Every cell of the range. Those that there weren't exist afterwards. */
  _foreach(action: CellAction): void {
    const { worksheet: ws, bbox } = this;
    const { loadCells } = ws.workbook;
    const cell = new Cell(ws);
    loadCells.push(cell);
    try {
      for (let row = bbox.r1; row <= bbox.r2; row++) {
        if (ws.bExcludeHiddenRows && ws.getRowHidden(row)) continue;
        for (let col = bbox.c1; col <= bbox.c2; col++) {
          const inUse = ws.findLoadedCell(row, col, cell);
          if (inUse) {
            action(inUse, row, col, bbox.r1, bbox.c1, 0);
            continue;
          }
          if (!cell.loadContent(row, col)) ws._initCell(cell, row, col);
          action(cell, row, col, bbox.r1, bbox.c1, 0);
          cell.saveContent(true);
        }
      }
    } finally {
      loadCells.pop();
    }
  }

  /** Every place of the range, as far as the sheet has cells: with its cell, or with null. */
  _foreach2<Answer>(
    action: (cell: Cell | null, row: number, col: number, r1: number, c1: number) => Answer,
  ): Answer | undefined {
    const { worksheet: ws, bbox } = this;
    const { loadCells } = ws.workbook;
    const r2 = Math.min(bbox.r2, ws.cellsByColRowsCount - 1);
    const c2 = Math.min(bbox.c2, ws.getColDataLength());
    const cell = new Cell(ws);
    loadCells.push(cell);
    try {
      for (let row = bbox.r1; row <= r2; row++) {
        if (ws.bExcludeHiddenRows && ws.getRowHidden(row)) continue;
        for (let col = bbox.c1; col <= c2; col++) {
          const found = ws.findLoadedCell(row, col, cell) ?? (cell.loadContent(row, col) ? cell : null);
          const answer = action(found, row, col, bbox.r1, bbox.c1);
          if (found === cell) cell.saveContent(true);
          if (isAnswer(answer)) return answer;
        }
      }
    } finally {
      loadCells.pop();
    }
    return undefined;
  }

  /** The rows and cells that there are, row by row. */
  _foreachNoEmpty<Answer>(
    actionCell: CellAction<Answer> | null,
    actionRow: RowAction | null = null,
    excludeHiddenRows = false,
  ): Answer | undefined {
    if (!actionCell && !actionRow) return undefined;
    const { worksheet: ws, bbox } = this;
    const isExcluding = ws.bExcludeHiddenRows || excludeHiddenRows;
    const r2 = Math.min(bbox.r2, Math.max(ws.cellsByColRowsCount - 1, ws.rowsData.getMaxIndex()));
    const iterator = actionCell ? new RowIterator() : null;
    iterator?.init(ws, bbox.r1, bbox.c1, bbox.c2);
    const row = new Row(ws);
    let hiddenCount = 0;
    try {
      for (let index = bbox.r1; index <= r2; index++) {
        if (isExcluding && ws.getRowHidden(index)) {
          hiddenCount++;
          continue;
        }
        if (actionRow && row.loadContent(index)) {
          const answer = actionRow(row, hiddenCount);
          row.saveContent(true);
          if (isAnswer(answer)) return answer as Answer;
        }
        if (!iterator) continue;
        iterator.setRow(index);
        for (let cell = iterator.next(); cell; cell = iterator.next()) {
          const answer = actionCell!(cell, index, cell.nCol, bbox.r1, bbox.c1, hiddenCount);
          if (isAnswer(answer)) return answer;
        }
      }
    } finally {
      iterator?.release();
    }
    return undefined;
  }

  /** The cells that there are, column by column. */
  _foreachNoEmptyByCol<Answer>(actionCell: CellAction<Answer>, excludeHiddenRows = false): Answer | undefined {
    const { worksheet: ws, bbox } = this;
    const isExcluding = ws.bExcludeHiddenRows || excludeHiddenRows;
    const { loadCells } = ws.workbook;
    const lastRow = Math.min(bbox.r2, ws.cellsByColRowsCount - 1);
    const c2 = Math.min(bbox.c2, ws.getColDataLength() - 1);
    const cell = new Cell(ws);
    loadCells.push(cell);
    try {
      for (let col = bbox.c1; col <= c2; col++) {
        const store = ws.getColDataNoEmpty(col);
        if (!store) continue;
        const r2 = Math.min(lastRow, store.getMaxIndex());
        for (let row = Math.max(bbox.r1, store.getMinIndex()); row <= r2; row++) {
          if (isExcluding && ws.getRowHidden(row)) continue;
          const found = ws.findLoadedCell(row, col, cell) ?? (cell.loadContent(row, col, store) ? cell : null);
          if (!found) continue;
          const answer = actionCell(found, row, col, bbox.r1, bbox.c1, 0);
          if (found === cell) cell.saveContent(true);
          if (isAnswer(answer)) return answer;
        }
      }
    } finally {
      loadCells.pop();
    }
    return undefined;
  }

  /** Every row, then the cells that there are. */
  _foreachRow(actionRow: ((row: Row) => unknown) | null, actionCell: CellAction | null = null): unknown {
    const { worksheet: ws, bbox } = this;
    if (actionRow) {
      const row = new Row(ws);
      // There may be a million: their records get their room at once.
      for (const end of [bbox.r1, bbox.r2]) ws.rowsData.checkIndex(end);
      for (let index = bbox.r1; index <= bbox.r2; index++) {
        if (!row.loadContent(index)) ws._initRow(row, index);
        if (ws.bExcludeHiddenRows && row.getHidden()) continue;
        actionRow(row);
        row.saveContent(true);
      }
    }
    return this._foreachNoEmpty(actionCell);
  }

  _foreachRowNoEmpty(actionRow: RowAction | null, actionCell: CellAction | null = null): unknown {
    const answer = this._foreachNoEmpty(null, actionRow);
    return isAnswer(answer) ? answer : this._foreachNoEmpty(actionCell);
  }

  /** Every column, then the cells that there are. */
  _foreachCol(actionCol: ColAction | null, actionCell: CellAction | null = null): unknown {
    if (actionCol) for (let col = this.bbox.c1; col <= this.bbox.c2; col++) actionCol(this.worksheet._getCol(col));
    return this._foreachNoEmpty(actionCell);
  }

  _foreachColNoEmpty(actionCol: ColAction | null, actionCell: CellAction | null = null): unknown {
    const { worksheet: ws, bbox } = this;
    if (actionCol) {
      const c2 = Math.min(bbox.c2, ws.aCols.length - 1);
      for (let index = bbox.c1; index <= c2; index++) {
        const col = ws._getColNoEmpty(index);
        const answer = col && actionCol(col);
        if (isAnswer(answer)) return answer;
      }
    }
    return this._foreachNoEmpty(actionCell);
  }

  /** Changes what the range consists of: cells, or whole rows or columns with the cells in them. */
  _setProperty(
    actionRow: ((row: Row) => unknown) | null,
    actionCol: ColAction | null,
    actionCell: CellAction | null,
  ): void {
    switch (this.formattedType) {
      case c_oRangeType.Range:
        if (actionCell) this._foreach(actionCell);
        break;
      case c_oRangeType.Row:
        this._foreachRow(actionRow, actionCell);
        break;
      case c_oRangeType.Col:
        this._foreachCol(actionCol, actionCell);
        break;
      case c_oRangeType.All:
        // The sheet's usual column stands for all that have no record. A row without a format of its own has that of the columns.
        actionCol?.(this.worksheet.getAllCol());
        this._foreachColNoEmpty(actionCol);
        this._foreachRowNoEmpty((row) => void (row.xfs && actionRow?.(row)), actionCell);
        break;
    }
  }

  _setPropertyNoEmpty(
    actionRow: RowAction | null,
    actionCol: ColAction | null,
    actionCell: CellAction | null,
    type = this._getRangeType(),
  ): unknown {
    switch (type) {
      case c_oRangeType.Range:
        return this._foreachNoEmpty(actionCell);
      case c_oRangeType.Row:
        return this._foreachRowNoEmpty(actionRow, actionCell);
      case c_oRangeType.Col:
        return this._foreachColNoEmpty(actionCol, actionCell);
      case c_oRangeType.All: {
        const answer = this._foreachRowNoEmpty(actionRow, actionCell);
        return isAnswer(answer) ? answer : this._foreachColNoEmpty(actionCol);
      }
    }
  }

  /** The part of whole rows or columns that the sheet uses. */
  getMinimalCellsRange(): WorksheetRange | null {
    const type = this._getRangeType();
    if (type === c_oRangeType.Range) return this;
    const used = this.worksheet.getMinimalRange();
    if (!used) return null;
    const { r1, c1, r2, c2 } = this.bbox;
    if (type === c_oRangeType.Col) return new WorksheetRange(this.worksheet, used.r1, c1, used.r2, c2);
    if (type === c_oRangeType.Row) return new WorksheetRange(this.worksheet, r1, used.c1, r2, used.c2);
    return new WorksheetRange(this.worksheet, used.r1, used.c1, used.r2, used.c2);
  }

  /**
   * Makes cells where whole rows of the range cross columns with a format, or columns rows: they get one of their own. With the
   * flag, so do all cells of a block that look like their row or column.
   */
  createCellOnRowColCross(isOfBlock = false, type = this._getRangeType()): void {
    const { worksheet: ws, bbox } = this;
    const make = (row: number, col: number): void => ws.keepLook(row, col);
    if (isOfBlock && type === c_oRangeType.Range) ws.forEachInherited(bbox, make);
    if (type === c_oRangeType.Row) {
      // Rows begin with what columns without a record look like.
      const usual = ws.oAllCol?.xfs ?? null;
      this._foreachColNoEmpty((col) => {
        if (col.xfs !== usual) for (let row = bbox.r1; row <= bbox.r2; row++) make(row, col.index);
      });
    }
    if (type === c_oRangeType.Col) {
      this._foreachRowNoEmpty((row) => {
        if (row.xfs) for (let col = bbox.c1; col <= bbox.c2; col++) make(row.index, col);
      });
    }
  }

  /**
   * What a format is given to. Nobody wants a million records: cells that go on to the end of the sheet have the format of their
   * columns, and such rows that of all columns.
   */
  get formattedType(): c_oRangeType {
    const { r1, r2 } = this.bbox;
    const type = this._getRangeType();
    if (r2 < gc_nMaxRow0 || r2 - r1 <= r1) return type;
    if (type === c_oRangeType.Range) return c_oRangeType.Col;
    return type === c_oRangeType.Row ? c_oRangeType.All : type;
  }

  /** Before the range gets another format: makes what keeps its own, and the cells that get theirs one by one. */
  prepareFormat(isOfBlock = false): void {
    const { worksheet: ws, formattedType } = this;
    const { c1, r1, c2 } = this.bbox;
    if (formattedType !== this._getRangeType()) {
      // With the first row of the range, which may get a line above it.
      const above = ws.getRange3(0, c1, r1, c2);
      if (formattedType === c_oRangeType.Col) {
        for (let row = 0; row <= r1; row++) for (let col = c1; col <= c2; col++) ws.keepLook(row, col);
      } else {
        above.ownUsualFormat();
      }
    }
    this.createCellOnRowColCross(isOfBlock, formattedType);
    if (ws.bExcludeHiddenRows) this.keepHiddenRows(formattedType);
  }

  /** Lets the empty cells of hidden rows keep their look when whole columns get another one. */
  private keepHiddenRows(type: c_oRangeType): void {
    const { worksheet: ws, bbox } = this;
    if (type !== c_oRangeType.Col && type !== c_oRangeType.All) return;
    const last = Math.min(bbox.r2, ws.rowsData.getMaxIndex());
    for (let row = bbox.r1; row <= last; row++) {
      if (!ws.getRowHidden(row)) continue;
      if (type === c_oRangeType.All) ws.getRange3(row, 0, row, gc_nMaxCol0).ownUsualFormat();
      else for (let col = bbox.c1; col <= bbox.c2; col++) ws.keepLook(row, col);
    }
  }

  /** Gives whole rows or columns without a format that of all columns, so that theirs can differ. */
  ownUsualFormat(): void {
    const { worksheet: ws, bbox } = this;
    if (this._getRangeType() === c_oRangeType.Col) {
      for (let col = bbox.c1; col <= bbox.c2; col++) ws._getCol(col);
      return;
    }
    this.createCellOnRowColCross();
    const usual = ws.oAllCol?.xfs ?? g_StyleCache.firstXf;
    for (let row = bbox.r1; row <= bbox.r2; row++) ws._getRow(row, (record) => record.xfs ?? record.setStyle(usual));
  }
}
addMethods(WorksheetRange, groups);
