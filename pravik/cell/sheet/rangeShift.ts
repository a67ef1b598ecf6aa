import { methodsOf } from '../../common/base/methods.ts';
import { gc_nMaxCol0 } from '../base/limits.ts';
import { Range } from '../base/Range.ts';
import type { Border } from '../styles/Border.ts';
import type { CellXfs } from '../styles/CellXfs.ts';
import { g_StyleCache } from '../styles/StyleCache.ts';
import { outlineLevelOfRow } from './Row.ts';
import { c_oRangeType } from './rangeType.ts';
import type { Worksheet } from './Worksheet.ts';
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
    this.changeAsOne(() => this.worksheet.shiftCells(this.bbox, false, false));
    return true;
  },

  deleteCellsShiftLeft(): boolean {
    if (!this._canShiftLeftRight(true)) return false;
    this.changeAsOne(() => this.worksheet.shiftCells(this.bbox, true, false));
    return true;
  },

  /** New cells look like those above or before them, but for lines that belong to these alone. */
  insertCells(bHor: boolean): void {
    const { worksheet, bbox } = this;
    const { c1, r1, c2, r2 } = bbox;
    const borders = worksheet._getBordersForInsert(bbox, !bHor);
    const formats = new Map<number, CellXfs>();
    const isAtEdge = bHor ? c1 === 0 : r1 === 0;
    const type = this._getRangeType();
    if (!isAtEdge) {
      const before = bHor ? worksheet.getRange3(r1, c1 - 1, r2, c1 - 1) : worksheet.getRange3(r1 - 1, c1, r1 - 1, c2);
      before._foreachNoEmpty((cell, row, col) => {
        if (cell.xfs) formats.set(bHor ? row : col, withBorder(cell.xfs, borders.get(bHor ? row : col) ?? null));
      });
    }
    this.changeAsOne(() => {
      worksheet.shiftCells(bbox, bHor, true);
      if (!isAtEdge && bHor && type === c_oRangeType.Col) likeColumnBefore(worksheet, c1, c2);
      if (!isAtEdge && !bHor && type === c_oRangeType.Row) likeRowBefore(worksheet, r1, r2);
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
      if (bHor) worksheet.followHeaders();
    });
  },
});

/** New rows are as high as the one before them and look like it. Those within a group belong to it. */
function likeRowBefore(ws: Worksheet, first: number, last: number): void {
  const level = Math.min(outlineLevelOfRow(ws, first - 1), outlineLevelOfRow(ws, last + 1));
  let [xfs, height]: [CellXfs | null, number | null] = [null, null];
  ws._getRowNoEmpty(first - 1, (row) => {
    if (row?.xfs) xfs = withBorder(row.xfs, null);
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
      if (before.xfs) col.setStyle(withBorder(before.xfs, null));
      if (level) col.setOutlineLevel(level);
    }
}

/** The format with another border: none, where neighbours have no lines in common. */
function withBorder(xfs: CellXfs, border: Border | null): CellXfs {
  if (!xfs.border?.notEmpty()) return xfs;
  const copy = xfs.withSameParts();
  copy.border = border;
  return g_StyleCache.addXf(copy);
}
