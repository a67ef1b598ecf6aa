import { textdirection_BTLR, textdirection_TBRL } from '../../../common/base/codes/textFormatting.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import { g_dKoef_pix_to_mm } from '../../../common/base/units.ts';
import type { CGraphicsBase } from '../../../common/graphics/CGraphicsBase.ts';
import { CMatrix, global_MatrixTransformer } from '../../../common/graphics/CMatrix.ts';
import { c_oKweLineDrawingRule } from '../../../common/graphics/constants.ts';
import type { TextWidths } from '../../paragraph/items/CParagraphContentBase.ts';
import type { CTableCell } from './CTableCell.ts';

const placeholderEdge = 0.2;
const placeholderPixels = 4;

/** The text of a cell: how it is drawn, turned and moved. */
export const cellContent = methodsOf<CTableCell>()({
  /** Vertical text is laid out as if it were horizontal, from a corner of its frame on. */
  private_GetTextDirectionTransform(): CMatrix | null {
    const direction = this.Get_TextDirection();
    const { X_start, Y_start, X_end, Y_end } = this.Temp;
    const matrix = new CMatrix();
    if (direction === textdirection_BTLR) {
      global_MatrixTransformer.RotateRadAppend(matrix, Math.PI / 2);
      global_MatrixTransformer.TranslateAppend(matrix, X_start, Y_end);
    } else if (direction === textdirection_TBRL || this.hasUprightLetters()) {
      global_MatrixTransformer.RotateRadAppend(matrix, -Math.PI / 2);
      global_MatrixTransformer.TranslateAppend(matrix, X_end, Y_start);
    } else return null;
    return matrix;
  },

  /** The transform under which the text is drawn; null when it stands upright on its page. */
  Get_ParentTextTransform(): CMatrix | null {
    const own = this.private_GetTextDirectionTransform();
    const outer = this.GetTable()?.Get_ParentTextTransform() ?? null;
    if (own && outer) global_MatrixTransformer.MultiplyAppend(own, outer);
    return own ?? outer;
  },

  /** Letters that become shapes are recorded where they stand in the text around; that has its place on the page later. */
  transformFor(graphics: CGraphicsBase): CMatrix {
    if (!graphics.isTextDrawer()) return this.Get_ParentTextTransform()!;
    const own = this.private_GetTextDirectionTransform()!;
    global_MatrixTransformer.MultiplyAppend(own, graphics.m_oTransform);
    return own;
  },

  Content_Draw(page: number, graphics: CGraphicsBase): void {
    const isTurned = this.IsVerticalText();
    if (isTurned) {
      const { X_cell_start, Y_cell_start, X_cell_end, Y_cell_end } = this.Temp;
      const transform = this.transformFor(graphics);
      graphics.SaveGrState();
      graphics.AddClipRect(X_cell_start, Y_cell_start, X_cell_end - X_cell_start, Y_cell_end - Y_cell_start);
      graphics.CheckUseFonts2?.(transform);
      graphics.transform3(transform);
    }
    if ((graphics as { bIsDrawCellTextLines?: boolean }).bIsDrawCellTextLines) this.Content_Draw_Line(graphics);
    else this.Content.Draw(page, graphics);
    if (!isTurned) return;
    graphics.RestoreGrState();
    graphics.UncheckUseFonts2?.();
  },

  /** Stands for the text where a picture of the table is too small to read. */
  Content_Draw_Line(graphics: CGraphicsBase): void {
    const paragraph = this.Content.GetFirstParagraph();
    if (!paragraph) return;
    const { X, XLimit, Y } = paragraph;
    const margin = placeholderEdge * (XLimit - X);
    const y = Y + (this.Row?.Height ?? 0) / 2;
    const { Unifill, Color } = paragraph.Get_FirstTextPr();
    const fill = Unifill?.getRGBAColor();
    const { r, g, b } = fill ? { r: fill.R, g: fill.G, b: fill.B } : (Color ?? { r: 0, g: 0, b: 0 });
    graphics.p_color(r, g, b, 255);
    graphics.drawHorLine(
      c_oKweLineDrawingRule.Center,
      y,
      X + margin,
      XLimit - margin,
      placeholderPixels * g_dKoef_pix_to_mm,
    );
  },

  /** Moves what the cell has on one of its pages. Drawings that stay where they are on the page do not come along. */
  ShiftCellContent(page: number, dx: number, dy: number, isKeepingClip = false): void {
    this.Content.Shift(page, dx, dy, isKeepingClip);
    const index = this.Content.GetAbsolutePage(page);
    for (const drawing of this.Content.GetAllDrawingObjects()) {
      // What hangs from text on other pages stays there.
      if (drawing.IsInline() || !drawing.IsLayoutInCell() || drawing.PageNum !== index) continue;
      drawing.Shift(drawing.IsMoveWithTextHorizontally() ? 0 : dx, drawing.IsMoveWithTextVertically() ? 0 : dy);
    }
  },

  ShiftCell(page: number, dx: number, dy: number): void {
    // Vertical text has a frame of its own, which is placed when it is drawn.
    if (!this.IsVerticalText()) this.ShiftCellContent(page, dx, dy);
  },

  /** The text needs other widths than before, or stands in another place of the row. */
  forgetWidths(): void {
    this.CachedMinMax.MinMax = null;
    if (this.Row) this.Row.Needs = null;
  },

  GetContentWidths(): TextWidths {
    // Whether the table gives another look to the text shows here.
    this.Get_CompiledPr(false);
    const { CachedMinMax } = this;
    const id = this.GetTable()?.layoutId() ?? -1;
    if (!CachedMinMax.MinMax || CachedMinMax.RecalcId !== id || id < 0) {
      CachedMinMax.MinMax = this.Content.RecalculateMinMaxContentWidth(this.IsVerticalText());
      CachedMinMax.RecalcId = id;
    }
    return CachedMinMax.MinMax;
  },
});
