import { methodsOf } from '../../../common/base/methods.ts';
import { CellBase } from '../../base/CellBase.ts';
import { gc_nMaxCol0, gc_nMaxRow0 } from '../../base/limits.ts';
import { Range } from '../../base/Range.ts';
import { ruleNewLines } from '../../rules/rulesOfNewLines.ts';
import { Border } from '../../styles/Border.ts';
import type { CellXfs } from '../../styles/CellXfs.ts';
import { g_StyleCache } from '../../styles/StyleCache.ts';
import { applyFilter, filtersOf } from '../../tables/filterRows.ts';
import { outlineLevelOfRow } from '../lines/Row.ts';
import type { Worksheet } from '../Worksheet.ts';
import { c_oRangeType } from './rangeType.ts';
import type { WorksheetRange } from './WorksheetRange.ts';

export const rangeShift = methodsOf<WorksheetRange>()({
  /** Inserts cells here; those below move down. False where something would fall off the sheet. */
  addCellsShiftBottom(): boolean {
    if (!this._canShiftUpDown()) return false;
    this.insertCells(false);
    return true;
  },

  addCellsShiftRight(): boolean {
    if (!this._canShiftLeftRight()) return false;
    this.insertCells(true);
    return true;
  },

  deleteCellsShiftUp(): boolean {
    if (!this._canShiftUpDown(true)) return false;
    this.changeAsOne(() => {
      this.keepJoined(false);
      this.keepLooks(false, false);
      this.worksheet.shiftCells(this.bbox, false, false);
    });
    return true;
  },

  deleteCellsShiftLeft(): boolean {
    const { worksheet, bbox } = this;
    if (!this._canShiftLeftRight(true)) return false;
    const cut = filtersOf(worksheet).filter(({ filter, header: { c1, r1 } }) =>
      filter.FilterColumns?.some((column) => column.filter && bbox.contains(c1 + (column.ColId ?? 0), r1)),
    );
    this.changeAsOne(() => {
      this.keepJoined(true);
      this.keepLooks(true, false);
      worksheet.shiftCells(bbox, true, false);
    });
    // The rows that a column had left out are there again when it is gone.
    for (const { table, rows } of cut) {
      const left = filtersOf(worksheet).find((one) => one.table?.DisplayName === table?.DisplayName);
      if (left) applyFilter(worksheet, left);
      else worksheet.setRowHidden(false, rows.r1, rows.r2);
    }
    return true;
  },

  /** Joined cells keep what they show while some of them are left: the first one has it. */
  keepJoined(bHor: boolean): void {
    const { worksheet: ws, bbox } = this;
    for (const { bbox: joined } of ws.mergeManager.get(bbox).outer) {
      const { c1, r1 } = joined;
      const isWhole = bbox.isIntersectForShift(joined, new CellBase(bHor ? 0 : -1, bHor ? -1 : 0));
      if (!isWhole || !bbox.contains(c1, r1)) continue;
      const next = bHor ? new Range(bbox.c2 + 1, r1, bbox.c2 + 1, r1) : new Range(c1, bbox.r2 + 1, c1, bbox.r2 + 1);
      ws._moveRange(new Range(c1, r1, c1, r1), next);
      ws.mergeManager.add(joined);
    }
  },

  /** Cells that move past rows or columns with other formats take along what they have from their own. */
  keepLooks(bHor: boolean, bAdd: boolean): void {
    const { worksheet: ws, bbox } = this;
    if (this._getRangeType() !== c_oRangeType.Range) return;
    const { c1, r1, c2, r2 } = bbox;
    const size = bHor ? bbox.getWidth() : bbox.getHeight();
    const [step, first] = [bAdd ? size : -size, (bHor ? c1 : r1) + (bAdd ? 0 : size)];
    const keep = (row: number, col: number): void => {
      const next = bHor ? ws.getInheritedFormat(row, col + step) : ws.getInheritedFormat(row + step, col);
      if (!ws.hasCell(row, col) && ws.getInheritedFormat(row, col) !== next) ws.keepLook(row, col);
    };
    if (bHor) {
      const last = ws.aCols.some((col) => col && col.xfs !== (ws.oAllCol?.xfs ?? null))
        ? ws.aCols.length - 1 + size
        : -1;
      for (let col = first; col <= Math.min(last, gc_nMaxCol0); col++)
        for (let row = r1; row <= r2; row++) keep(row, col);
      return;
    }
    const rows = new Set<number>();
    ws.getRange3(r1, c1, gc_nMaxRow0, c2)._foreachRowNoEmpty((row) => {
      if (row.xfs) rows.add(row.index).add(row.index - step);
    });
    for (const row of rows) if (row >= first && row <= gc_nMaxRow0) for (let col = c1; col <= c2; col++) keep(row, col);
  },

  /** New cells look like those above or before them, but for lines that belong to these alone. */
  insertCells(bHor: boolean): void {
    const { worksheet, bbox } = this;
    const { c1, r1, c2, r2 } = bbox;
    const formats = new Map<number, CellXfs | null>();
    const isAtEdge = bHor ? c1 === 0 : r1 === 0;
    const type = this._getRangeType();
    const isBlock = type === c_oRangeType.Range;
    if (!isAtEdge) {
      const before = bHor ? worksheet.getRange3(r1, c1 - 1, r2, c1 - 1) : worksheet.getRange3(r1 - 1, c1, r1 - 1, c2);
      const take = (row: number, col: number, xfs: CellXfs | null): void => {
        const next = bHor ? worksheet.getCellFormat(row, c1) : worksheet.getCellFormat(r1, col);
        formats.set(bHor ? row : col, xfs && between(xfs, next));
      };
      before._foreachNoEmpty((cell, row, col) => take(row, col, cell.xfs));
      if (isBlock) worksheet.forEachInherited(before.bbox, take);
    }
    this.changeAsOne(() => {
      this.keepLooks(bHor, true);
      worksheet.shiftCells(bbox, bHor, true);
      if (!isAtEdge && type === (bHor ? c_oRangeType.Col : c_oRangeType.Row)) {
        if (bHor) likeColumnBefore(worksheet, c1, c2);
        else likeRowBefore(worksheet, r1, r2);
        ruleNewLines(worksheet, bbox, bHor);
      }
      // Nobody inserts rows that are hidden as all those are that a file doesn't name.
      if (type === c_oRangeType.Row && worksheet.getRowHidden(r1)) worksheet.setRowHidden(false, r1, r2);
      for (const [place, xfs] of formats) {
        const area = bHor ? new Range(c1, place, c2, place) : new Range(place, r1, place, r2);
        // A cell that has the format of its row or column anyway need not be there.
        for (let row = area.r1; row <= area.r2; row++)
          for (let col = area.c1; col <= area.c2; col++)
            if (worksheet.getInheritedFormat(row, col) !== xfs)
              worksheet._getCell(row, col, (cell) => cell.setStyle(xfs));
      }
      if (isBlock && !isAtEdge)
        worksheet.forEachInherited(bbox, (row, col) => {
          if (!formats.has(bHor ? row : col)) worksheet._getCell(row, col, (cell) => cell.setStyle(null));
        });
      if (bHor) worksheet.followHeaders();
    });
  },
});

/** New rows are as high as the one before them and look like it. Those within a group belong to it. */
function likeRowBefore(ws: Worksheet, first: number, last: number): void {
  const level = Math.min(outlineLevelOfRow(ws, first - 1), outlineLevelOfRow(ws, last + 1));
  let [xfs, height]: [CellXfs | null, number | null] = [null, null];
  let next = ws.oAllCol?.xfs ?? null;
  ws._getRowNoEmpty(last + 1, (row) => {
    next = row?.xfs ?? next;
  });
  ws._getRowNoEmpty(first - 1, (row) => {
    if (row?.xfs) xfs = between(row.xfs, next);
    if (row?.getCustomHeight()) height = row.h;
  });
  if (height !== null) ws.setRowHeight(height, first, last);
  if (xfs || level)
    ws.getRange3(first, 0, last, gc_nMaxCol0)._foreachRow((row) => {
      if (xfs) row.setStyle(xfs);
      if (level) row.setOutlineLevel(level);
    });
}

function likeColumnBefore(ws: Worksheet, first: number, last: number): void {
  const [before, next] = [ws.aCols[first - 1], ws.aCols[last + 1]];
  if (!before) return;
  const level = Math.min(before.getOutlineLevel(), next?.getOutlineLevel() ?? 0);
  if (before.width !== null) ws.setColWidth(before.width, first, last);
  if (before.xfs || level)
    for (let index = first; index <= last; index++) {
      const col = ws._getCol(index);
      if (before.xfs) col.setStyle(between(before.xfs, (next ?? ws.oAllCol)?.xfs ?? null));
      if (level) col.setOutlineLevel(level);
    }
}

/** The format of what comes between two others, or behind them: like the first, but with no lines that only one of them has. */
export function between(xfs: CellXfs, next: CellXfs | null): CellXfs {
  if (!xfs.border?.notEmpty()) return xfs;
  const copy = xfs.withSameParts();
  const common = xfs.border.clone();
  common.intersect(next?.border ?? new Border(), true);
  copy.border = common.notEmpty() ? common : null;
  return g_StyleCache.addXf(copy);
}
