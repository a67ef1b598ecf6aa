import { methodsOf } from '../../../common/base/methods.ts';
import { g_dKoef_pix_to_mm } from '../../../common/base/units.ts';
import { global_mouseEvent } from '../../../common/view/pointer/mouse.ts';
import type { ParagraphPoint } from '../../document/elementCursor.ts';
import { isLookKept } from '../../document/forms/findControl.ts';
import type { CTable } from '../CTable.ts';
import type { CTableCell } from '../cell/CTableCell.ts';
import type { CellPos } from '../tableRecords.ts';

/** How near a point must be to a border to grasp it. */
const grasp = 3 * g_dKoef_pix_to_mm;
/** The strip at the left of a cell, beside the table and above it, that selects a cell, a row or a column. */
const strip = 6 * g_dKoef_pix_to_mm;

/** What a point on a table means for the pointer. */
export interface BorderHit {
  /** The side of the cell, from 0 at its top on; −1 away from all borders. */
  Border: number;
  Pos: CellPos;
  /** The row that the border belongs to: a merged cell has several. */
  Row: number;
  CellSelection: boolean;
  RowSelection: boolean;
  ColumnSelection: boolean;
}

const nothing = { Border: -1, CellSelection: false, RowSelection: false, ColumnSelection: false };

/** What lies under a point. */
export const tableHits = methodsOf<CTable>()({
  private_GetRowByY(y: number, page: number): number {
    const { FirstRow, LastRow } = this.Pages[page]!;
    for (let row = FirstRow; row < LastRow; row++) if (y < (this.TableRowsBottom[row]?.[page] ?? 0)) return row;
    return LastRow;
  },

  /** The cell under a point; beside the table the nearest one. A merged cell answers with all of its rows. */
  private_GetCellByXY(x: number, y: number, givenPage: number): CellPos {
    const page = Math.max(0, Math.min(givenPage, this.Pages.length - 1));
    const record = this.Pages[page];
    if (!record || this.IsEmptyPage(page)) return { Row: 0, Cell: 0 };
    const row = this.private_GetRowByY(y, page);
    const cells = this.Content[row]!.Content;
    const own = x - record.X;
    const isMirrored = this.isMirrored();
    const found = cells.findIndex(({ Metrics }) =>
      isMirrored ? own >= Metrics.X_grid_start : own < Metrics.X_grid_end,
    );
    const index = found < 0 ? cells.length - 1 : found;
    const cell = cells[index]?.IsMergedCell() ? this.GetStartMergedCell(index, row) : null;
    return cell ? { Row: cell.Row!.Index, Cell: cell.Index } : { Row: row, Cell: index };
  },

  cellAt(x: number, y: number, page: number): CTableCell | null {
    const { Row, Cell } = this.private_GetCellByXY(x, y, page);
    const cell = this.Content[Row]?.Content[Cell] ?? null;
    if (cell?.IsVerticalText()) this.private_UpdateCellFrame(cell, page);
    return cell;
  },

  /** Tells a cell with vertical text where it stands, so that points can be led into it. */
  private_UpdateCellFrame(cell: CTableCell, page: number): void {
    const record = this.Pages[page];
    if (!record || this.IsEmptyPage(page)) return;
    const box = this.boxesOfPage(page, record.FirstRow, record.LastRow).find((one) => one.cell === cell);
    if (box) this.frameCell(box, page);
  },

  private_CheckHitInBorder(x: number, y: number, page: number): BorderHit {
    const Pos = this.private_GetCellByXY(x, y, page);
    const reach = grasp * global_mouseEvent.KoefPixToMM;
    const record = this.Pages[page];
    const cell = this.Content[Pos.Row]?.Content[Pos.Cell];
    if (!record || !cell || this.IsEmptyPage(page)) return { ...nothing, Pos, Row: Pos.Row };
    const Row = this.private_GetRowByY(y, page);
    const { X_grid_start, X_grid_end } = cell.Metrics;
    const [left, right] = [record.X + X_grid_start, record.X + X_grid_end];
    const top = this.RowsInfo[Row]!.Y[page] ?? 0;
    const bottom = this.TableRowsBottom[Row]?.[page] ?? 0;
    const { Left, Right, Top, Bottom } = record.Bounds;
    const isBeside = x > Left - reach && x < Right + reach;
    const isAlong = y > Top - reach && y < Bottom + reach;
    const hit = { ...nothing, Pos, Row };
    // Within the table, a finger means the text.
    const isStrip = !global_mouseEvent.isFinger;
    if (isBeside && isAlong) {
      if (Math.abs(x - left) < reach) return { ...hit, Border: 3 };
      if (Math.abs(x - right) < reach) return { ...hit, Border: 1 };
      // The line above the first row of a page is that of the row before.
      if (Math.abs(y - bottom) < reach) return { ...hit, Border: 2 };
      // Nothing above the first one could get higher.
      if (Math.abs(y - top) < reach)
        return isStrip && Row === 0 ? { ...hit, ColumnSelection: true } : { ...hit, Border: 0 };
    }
    if (isAlong && x <= Left - reach) return { ...hit, RowSelection: true };
    if (isBeside && y <= Top - reach && y > Top - strip) return { ...hit, ColumnSelection: true };
    return {
      ...hit,
      CellSelection:
        isStrip && isBeside && isAlong && x < Math.min(left + strip, record.X + cell.Metrics.X_content_start),
    };
  },

  IsTableBorder(x: number, y: number, givenPage: number): CTable | null {
    if (this.getView()?.IsMobileVersion) return null;
    const page = Math.max(0, Math.min(givenPage, this.Pages.length - 1));
    if (this.IsEmptyPage(page)) return null;
    if (this.private_CheckHitInBorder(x, y, page).Border >= 0) return isLookKept(this) ? null : this;
    const cell = this.cellAt(x, y, page);
    return cell?.Content_Is_TableBorder(x, y, page - cell.Content.GetRelativeStartPage()) ?? null;
  },

  paragraphAt(x: number, y: number, page: number): ParagraphPoint | null {
    const cell = this.cellAt(x, y, page);
    const point = cell?.mapPoint(x, y);
    return point ? cell!.Content.paragraphAt(point.x, point.y, page - cell!.Content.GetRelativeStartPage()) : null;
  },
});
