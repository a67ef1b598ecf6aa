import { methodsOf } from '../../../common/base/methods.ts';
import type { CTableMarkup } from '../../../common/graphics/CTableMarkup.ts';
import { isLookKept } from '../../document/forms/findControl.ts';
import type { CTable } from '../CTable.ts';
import type { BorderDrag } from '../tableSelection.ts';

/** What the rulers show of a table, and what is dragged there. */
export const tableRuler = methodsOf<CTable>()({
  private_UpdateTableMarkup(rowIndex: number, cellIndex: number, page: number): void {
    const record = this.Pages[page];
    const row = this.Content[rowIndex];
    if (!record || !row) return;
    const { Markup } = this;
    // The columns of a mirrored table are shown as they are seen: from the left.
    const isMirrored = this.isMirrored();
    const cells = row.Content.map(({ Metrics }) => Metrics);
    if (isMirrored) cells.reverse();
    Markup.Internal = { RowIndex: rowIndex, CellIndex: cellIndex, PageNum: page };
    Markup.X = record.X + (cells[0]?.X_grid_start ?? 0);
    Markup.Cols = cells.map(({ X_grid_start, X_grid_end }) => X_grid_end - X_grid_start);
    Markup.Margins = cells.map(({ X_grid_start, X_grid_end, X_content_start, X_content_end }) => ({
      Left: X_content_start - X_grid_start,
      Right: X_grid_end - X_content_end,
    }));
    Markup.Rows = [];
    for (let index = record.FirstRow; index <= record.LastRow; index++) {
      const info = this.RowsInfo[index];
      // A step back has taken rows away, and the page is not laid out yet.
      if (!info) break;
      Markup.Rows.push({ Y: info.Y[page] ?? 0, H: info.H[page] ?? 0 });
    }
    Markup.CurCol = isMirrored ? cells.length - 1 - cellIndex : cellIndex;
    Markup.CurRow = rowIndex - record.FirstRow;
    const transform = this.Get_ParentTextTransform();
    Markup.TransformX = transform?.tx ?? 0;
    Markup.TransformY = transform?.ty ?? 0;
  },

  /** Shows the page of the table that has the cursor. */
  Document_UpdateRulersState(givenPage: number): void {
    const page = this.Pages[givenPage] ? givenPage : 0;
    if (this.IsCellSelection()) {
      const { Row, Cell } = this.Selection.EndPos.Pos;
      this.private_UpdateTableMarkup(Row, Cell, page);
    } else if (this.CurCell) this.private_UpdateTableMarkup(this.CurCell.GetRowIndex(), this.CurCell.Index, page);
    this.getView()?.Set_RulerState_Table?.(this.Markup);
  },

  /** Shows a border that is being dragged; gives the place where it may be. */
  private_UpdateTableRulerOnBorderMove(given: number): number {
    const drag = this.Selection.Data2;
    if (!drag) return given;
    const position = Math.max(drag.Min ?? -Infinity, Math.min(drag.Max ?? Infinity, given));
    this.private_UpdateTableMarkup(drag.Pos.Row, drag.Pos.Cell, drag.PageNum);
    this.getView()?.UpdateTableRuler?.(drag.bCol, drag.Index, position, this.GetAbsolutePage(drag.PageNum));
    return position;
  },

  /** A line of the rulers as one of the table's borders. */
  borderOnRuler({ Internal }: CTableMarkup, isColumn: boolean, index: number): BorderDrag {
    const { PageNum, RowIndex: Row, CellIndex: Cell } = Internal;
    const seen = this.isMirrored() ? this.Content[Row]!.Content.length - index : index;
    const Index = isColumn ? seen : index + this.Pages[PageNum]!.FirstRow;
    return { PageNum, Pos: { Row, Cell }, bCol: isColumn, Index, Min: null, Max: null };
  },

  /** How far a line can be dragged on the rulers; null for one that stays where it is. */
  getRulerLimits(markup: CTableMarkup, isColumn: boolean, index: number): { from: number; to: number } | null {
    if (!this.Pages[markup.Internal.PageNum] || isLookKept(this)) return null;
    const border = this.borderOnRuler(markup, isColumn, index);
    const [from, to] = [-Infinity, Infinity];
    if (!isColumn) {
      // Only a floating table has a place of its own on the page.
      if (index === 0) return border.Index === 0 && !this.Inline && !this.PositionV.Align ? { from, to } : null;
      return { from: markup.Rows[index - 1]!.Y, to };
    }
    const { Min, Max } = this.limitsOfColumn(border);
    return { from: (Min ?? from) + markup.TransformX, to: (Max ?? to) + markup.TransformX };
  },

  /** Takes over the line that was dragged: columns beside it become wider and narrower, or the row above it higher. */
  Update_TableMarkupFromRuler(markup: CTableMarkup, isColumn: boolean, index: number): void {
    if (!this.Pages[markup.Internal.PageNum]) return;
    const border = this.borderOnRuler(markup, isColumn, index);
    if (isColumn) {
      const line = this.placeOfBorder(border);
      const place = markup.Cols.slice(0, index).reduce((sum, width) => sum + width, markup.X);
      this.shiftColumnLine(line - this.Pages[border.PageNum]!.X, place - line);
      return;
    }
    const row = markup.Rows[index - 1];
    if (row) {
      this.shiftRowLine(border.Index - 1, row.Y + row.H - this.placeOfBorder(border));
      return;
    }
    const { RelativeFrom, Align, Value } = this.PositionV;
    const shift = markup.Rows[0]!.Y - (this.RowsInfo[0]?.Y[border.PageNum] ?? 0);
    if (this.Inline) return;
    this.private_AddPrChange();
    this.Set_PositionV(RelativeFrom, Align, Value + shift);
  },
});
