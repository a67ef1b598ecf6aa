import {
  c_oKweRelativeFromH,
  c_oKweRelativeFromV,
  c_oKweSizeRelFromH,
  c_oKweSizeRelFromV,
} from '../../common/base/codes/binary/documentDrawings.ts';
import {
  historyitem_Drawing_Distance,
  historyitem_Drawing_SetExtent,
  historyitem_Drawing_SetGraphicObject,
  historyitem_Drawing_SetSizeRelH,
  historyitem_Drawing_SetSizeRelV,
  historyitem_Drawing_WrappingType,
} from '../../common/base/codes/historyItems.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { isRealNumber } from '../../common/format/base/comparison.ts';
import { checkNormalRotate } from '../../common/format/shape/rotation.ts';
import type { CChangesBase } from '../../common/history/changes/CChangesBase.ts';
import type { CShape } from '../../common/shapes/objects/CShape.ts';
import type { ContentFrame } from '../document/documentServices.ts';
import { HdrFtrFieldChecker } from '../headers-footers/pageFields.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import { CParagraphLayout } from './CParagraphLayout.ts';
import type { ParaDrawing } from './ParaDrawing.ts';

/** Where layout has come to when it meets a drawing. */
export interface DrawingPlace {
  X: number;
  /** The baseline of the line. */
  Y: number;
  LastW: number;
  Line: number;
  Page: number;
}

const paper: ContentFrame = { X: 0, Y: 0, XLimit: 210, YLimit: 297 };

/** Rules that hang a drawing on the text: it stays on the page of its anchor. */
const withText: readonly number[] = [c_oKweRelativeFromV.Line, c_oKweRelativeFromV.Paragraph];
const withTextAcross: readonly number[] = [c_oKweRelativeFromH.Character, c_oKweRelativeFromH.Column];

/** Measures a drawing and finds its place. */
export const drawingLayout = methodsOf<ParaDrawing>()({
  /** The size of a drawing that takes a share of a part of the page. */
  getRelativeExtent(): { W: number | null; H: number | null } {
    const { SizeRelH, SizeRelV } = this;
    const isOnPages = this.LogicDocument?.isReadMode?.() !== true;
    if (!isOnPages || (!SizeRelH?.Percent && !SizeRelV?.Percent)) return { W: null, H: null };
    const { limits, fields } = this.pageOf(this.Get_ParentParagraph(), 0);
    const H = c_oKweSizeRelFromH;
    const V = c_oKweSizeRelFromV;
    const widths: Record<number, number> = {
      [H.sizerelfromhPage]: limits.XLimit - limits.X,
      [H.sizerelfromhMargin]: fields.XLimit - fields.X,
      [H.sizerelfromhRightMargin]: limits.XLimit - fields.XLimit,
      [H.sizerelfromhOutsideMargin]: limits.XLimit - fields.XLimit,
    };
    const heights: Record<number, number> = {
      [V.sizerelfromvPage]: limits.YLimit - limits.Y,
      [V.sizerelfromvMargin]: fields.YLimit - fields.Y,
      [V.sizerelfromvBottomMargin]: limits.YLimit - fields.YLimit,
      [V.sizerelfromvOutsideMargin]: limits.YLimit - fields.YLimit,
    };
    return {
      W: SizeRelH?.Percent ? (widths[SizeRelH.RelativeFrom] ?? fields.X - limits.X) * SizeRelH.Percent : null,
      H: SizeRelV?.Percent ? (heights[SizeRelV.RelativeFrom] ?? fields.Y - limits.Y) * SizeRelV.Percent : null,
    };
  },

  /** The part of the page that the drawing takes a share of may have another size now. */
  followPageSize(): void {
    const { GraphicObj: object } = this;
    const { W, H } = this.getRelativeExtent();
    const { cx, cy } = this.getFrameScale();
    const isOther = (size: number | null, now: number): boolean => size !== null && Math.abs(size - now) > 0.001;
    if (!object || (!isOther(W && W * cx, object.extX) && !isOther(H && H * cy, object.extY))) return;
    object.handleUpdateExtents();
    this.measureObject();
  },

  /** The page that the drawing is placed on, or the cell, and where text stands there. */
  pageOf(paragraph: Paragraph | null, page: number): { limits: ContentFrame; fields: ContentFrame } {
    const parent = paragraph?.Parent;
    if (!paragraph || !parent?.Get_PageLimits || !parent.Get_PageFields) return { limits: paper, fields: paper };
    const document = this.isBesideCell() ? this.LogicDocument : null;
    if (document?.Get_PageLimits && document.Get_PageFields) {
      const at = paragraph.GetAbsolutePage(page);
      return { limits: document.Get_PageLimits(at), fields: document.Get_PageFields(at, parent.IsHdrFtr()) };
    }
    const own = paragraph.GetRelativePage(page);
    return { limits: parent.Get_PageLimits(own), fields: parent.Get_PageFields(own, parent.IsHdrFtr()) };
  },

  /** Whether the drawing is anchored in a cell, and its place is on the page around the table. */
  isBesideCell(): boolean {
    return !this.IsLayoutInCell() && this.isTableCellChild() === true;
  },

  /** The room that the drawing takes. */
  measureObject(): void {
    const object = this.GraphicObj;
    if (!object) {
      this.Width = 0;
      this.Height = 0;
      return;
    }
    const { Extent, EffectExtent } = this;
    const isAsTextNeeds = (object as { checkAutofit?(): boolean }).checkAutofit?.() === true;
    if (isRealNumber(Extent.W) && isRealNumber(Extent.H) && !isAsTextNeeds && !this.SizeRelH && !this.SizeRelV) {
      // What the object itself says is of its last layout.
      const [w, h] = checkNormalRotate(this.getXfrmRot()) ? [Extent.W, Extent.H] : [Extent.H, Extent.W];
      const { cx, cy } = this.getFrameScale();
      this.Width = w * cx + EffectExtent.L + EffectExtent.R;
      this.Height = h * cy + EffectExtent.T + EffectExtent.B;
    } else {
      object.recalculate();
      const isInline = this.Is_Inline();
      this.Width = this.PositionH.UseAlign || isInline ? object.bounds.w : object.extX;
      this.Height = this.PositionV.UseAlign || isInline ? object.bounds.h : object.extY;
    }
    this.WidthVisible = this.Width;
  },

  /** Tells where the anchor stands and what page is around it. */
  layoutOf(paragraph: Paragraph, { X, Y, LastW, Line, Page }: DrawingPlace): [CParagraphLayout, ContentFrame] {
    const { limits, fields } = this.pageOf(paragraph, Page);
    const record = paragraph.Pages[Page]!;
    // A paragraph may go on in another column than the one where it begins.
    const [columnStart, columnEnd] = this.isBesideCell()
      ? [fields.X, fields.XLimit]
      : Page === 0
        ? [paragraph.X_ColumnStart, paragraph.X_ColumnEnd]
        : [record.X, record.XLimit];
    const width = limits.XLimit - limits.X;
    const height = limits.YLimit - limits.Y;
    const layout = new CParagraphLayout(
      X,
      Y,
      paragraph.GetAbsolutePage(Page),
      LastW,
      columnStart,
      columnEnd,
      fields.X,
      width - fields.XLimit,
      width,
      fields.Y,
      height - fields.YLimit,
      height,
      fields.X,
      fields.Y,
      record.Y + (paragraph.Lines[Line]?.Top ?? 0),
      record.Y,
      paragraph.isOnLeftHand(Page),
    );
    return [layout, limits];
  },

  /** Loads the calculator of the place. */
  preparePosition(layout: CParagraphLayout, limits: ContentFrame): void {
    const raised = this.run?.getDrawingOffset(this.Height) ?? 0;
    const [W, H] = [this.GraphicObj?.extX || this.getXfrmExtX(), this.GraphicObj?.extY || this.getXfrmExtY()];
    this.Internal_Position.Set(W, H, this.getXfrmRot(), this.EffectExtent, raised, layout, limits);
  },

  /** Gives the drawing its place; true when it has another one now. */
  Update_Position(paragraph: Paragraph, place: DrawingPlace): boolean {
    if (this.SkipOnRecalculate) return false;
    this.followPageSize();
    this.GraphicObj?.recalculate();
    const [layout, limits] = this.layoutOf(paragraph, place);
    const line = paragraph.Lines[place.Line];
    const top = paragraph.Pages[place.Page]!.Y;
    this.LineTop = line ? top + line.Top : null;
    this.LineBottom = line ? top + line.Bottom : null;
    this.preparePosition(layout, limits);
    const before = [this.X, this.Y, this.PageNum];
    this.PageNum = layout.PageNum;
    this.placeByRules(limits);
    if (this.PageNum !== before[2]) this.layTextForPage();
    return before.some((value, index) => Math.abs(value - [this.X, this.Y, this.PageNum][index]!) > 0.001);
  },

  /** Fields in the text of a shape may say something else on another page, and the drawings in it are there as well. */
  layTextForPage(): void {
    for (const leaf of this.getLeaves()) {
      const text = 'recalculateText' in leaf ? leaf.getDocContent() : null;
      for (const inner of (text?.GetAllDrawingObjects() ?? []) as ParaDrawing[]) {
        if (inner.PageNum === this.PageNum) continue;
        inner.PageNum = this.PageNum;
        inner.layTextForPage();
      }
      if (!text || !HdrFtrFieldChecker.check(text)) continue;
      text.Reset_RecalculateCache();
      leaf.recalcText();
      (leaf as CShape).recalculateText();
    }
  },

  placeByRules(limits: ContentFrame): void {
    const { Internal_Position: position, PositionH: across, PositionV: down } = this;
    const isInline = this.Is_Inline();
    const isInTable = this.isTableCellChild() === true && this.IsLayoutInCell();
    if (!isInline && this.LogicDocument?.isReadMode?.()) this.placeBesideAnchor();
    else {
      position.Calculate_X(isInline, across.RelativeFrom, across.Align, across.Value, across.Percent);
      position.Calculate_Y(isInline, down.RelativeFrom, down.Align, down.Value, down.Percent, isInTable);
    }
    this.OrigY = position.CalcY;
    this.ShiftY = 0;
    // Headers and footers stand still: what reaches past the edge there was put there.
    const isInRunningTitle = this.Get_ParentParagraph()?.Parent?.IsHdrFtr() === true;
    if (!isInline && !isInTable && !isInRunningTitle && withText.includes(down.RelativeFrom)) {
      const below = position.CalcY + position.H - limits.YLimit;
      if (below > 0) this.ShiftY = -Math.min(below, Math.max(0, position.CalcY - limits.Y));
      // Its text may have come to the top of the next page: nobody would find the drawing above that.
      else if (position.CalcY + position.H <= limits.Y) this.ShiftY = limits.Y - position.CalcY;
    }
    this.moveTo(position.CalcX, this.OrigY + this.ShiftY);
  },

  /** The place in lengths of a drawing that stands at a share of the page. */
  getPlainPlace(): { H?: number | undefined; V?: number | undefined } {
    const { Internal_Position: position, PositionH: across, PositionV: down, plainPlace } = this;
    const isPlaced = position.Page_W > 0 && !this.LogicDocument?.isReadMode?.();
    const isInTable = this.isTableCellChild() === true && this.IsLayoutInCell();
    const H = isPlaced ? position.Calculate_X_Value(across.RelativeFrom) : plainPlace.H;
    const V = isPlaced ? position.Calculate_Y_Value(down.RelativeFrom, isInTable) : plainPlace.V;
    return { H: across.Percent ? H : undefined, V: down.Percent ? V : undefined };
  },

  /** Text that flows in the width of a window has no pages to place a drawing on: it stands where its paragraph begins. */
  placeBesideAnchor(): void {
    const { Internal_Position: position, PositionH } = this;
    const { ColumnStartX, ColumnEndX, W } = position;
    const { Column } = c_oKweRelativeFromH;
    position.Calculate_X(false, Column, PositionH.Align, PositionH.Align ? PositionH.Value : 0);
    const isAtEnd = !PositionH.Align && this.isInRightHalf();
    position.CalcX = isAtEnd ? ColumnEndX - W : Math.max(ColumnStartX, Math.min(position.CalcX, ColumnEndX - W));
    position.Calculate_Y(false, c_oKweRelativeFromV.Paragraph, false, 0);
  },

  /** Whether an offset puts the drawing nearer to the end of its printed line than to the start. */
  isInRightHalf(): boolean {
    const section = this.Get_ParentParagraph()?.Get_SectPr();
    const { PageSize, PageMargins } = section ?? {};
    if (!PageSize || !PageMargins) return false;
    const { RelativeFrom, Value } = this.PositionH;
    const start = RelativeFrom === c_oKweRelativeFromH.Page ? 0 : PageMargins.Left;
    return start + Value + (this.Extent.W ?? 0) / 2 > PageSize.W / 2;
  },

  moveTo(x: number, y: number): void {
    this.X = x;
    this.Y = y;
    this.GraphicObj?.updatePosition3(this.PageNum, x, y);
    if (this.Is_Inline()) return;
    this.Check_WrapPolygon();
    this.wrappingPolygon.updatePosition(x, y);
  },

  /** Finds the outline that text follows, when the object has changed. */
  Check_WrapPolygon(): void {
    const object = this.GraphicObj;
    if (!object?.recalcInfo.recalculateWrapPolygon) return;
    this.wrappingPolygon.wordGraphicObject = this;
    this.wrappingPolygon.calculate(object);
    object.recalcInfo.recalculateWrapPolygon = false;
  },

  Shift(dx: number, dy: number): void {
    this.moveTo(this.X + dx, this.Y + dy);
    if (this.LineTop !== null) this.LineTop += dy;
    if (this.LineBottom !== null) this.LineBottom += dy;
  },

  IsMoveWithTextHorizontally(): boolean {
    return withTextAcross.includes(this.PositionH.RelativeFrom);
  },
  IsMoveWithTextVertically(): boolean {
    return withText.includes(this.PositionV.RelativeFrom);
  },

  /** A header or footer has got other margins. */
  Update_PositionYHeaderFooter(top: number, bottom: number): void {
    if (!this.Get_ParentParagraph() || (this.isTableCellChild() && this.IsLayoutInCell())) return;
    const { Internal_Position: position, PositionV } = this;
    const { RelativeFrom, Align, Value, Percent } = PositionV;
    position.Update_PositionYHeaderFooter(top, bottom);
    position.Calculate_Y(this.Is_Inline(), RelativeFrom, Align, Value, Percent);
    this.OrigY = position.CalcY;
    this.moveTo(this.X, this.OrigY + this.ShiftY);
  },

  SetSkipOnRecalculate(isSkipped: boolean): void {
    this.SkipOnRecalculate = isSkipped;
  },

  /** Shrinks a drawing that is larger than its column, or than the room that a cell or a box has. */
  CheckFitToColumn(room = Infinity): void {
    const column = this.LogicDocument?.GetColumnSize?.();
    const object = this.GraphicObj;
    const { W, H } = this.Extent;
    const width = Math.min(column?.W ?? 0, room);
    if (!column || !(width > 0 && column.H > 0) || (W <= width && H <= column.H)) return;
    if (!object || object.isGroupObject()) return;
    const xfrm = object.spPr?.xfrm;
    if (xfrm?.extX && xfrm.extY) {
      const factor = Math.min(width / xfrm.extX, column.H / xfrm.extY);
      const [extX, extY] = [xfrm.extX * factor, xfrm.extY * factor];
      xfrm.setExtX(extX);
      xfrm.setExtY(extY);
    }
    this.CheckWH();
  },

  // What a layout that may be taken back keeps

  SaveRecalculateObject(): object {
    const { Type, DrawingType, wrappingType, PageNum, X, Y, Distance, Width, Height } = this;
    const isWrapped = this.Use_TextWrap();
    return {
      Type,
      DrawingType,
      WrappingType: wrappingType,
      PageNum,
      X,
      Y,
      spRecaclcObject: this.GraphicObj?.getRecalcObject() ?? null,
      ...(isWrapped && {
        FlowPos: { X: X - Distance.L, Y: Y - Distance.T, W: Width + Distance.R, H: Height + Distance.B },
      }),
    };
  },

  LoadRecalculateObject({ PageNum, X, Y }: { PageNum: number; X: number; Y: number }): void {
    const isOnOther = PageNum !== this.PageNum;
    this.PageNum = PageNum;
    this.moveTo(X, Y);
    if (isOnOther) this.layTextForPage();
  },

  /** What a change asks of the layout. */
  Refresh_RecalcData({ Type }: Pick<CChangesBase, 'Type'>): void {
    const { run, GraphicObj: object } = this;
    if (!run) return;
    switch (Type) {
      case historyitem_Drawing_Distance:
      case historyitem_Drawing_WrappingType:
        this.updateWrap();
        break;
      case historyitem_Drawing_SetExtent:
        run.RecalcInfo.Measure = true;
        break;
      case historyitem_Drawing_SetSizeRelH:
      case historyitem_Drawing_SetSizeRelV:
      case historyitem_Drawing_SetGraphicObject:
        object?.handleUpdateExtents();
        object?.addToRecalculate();
        run.RecalcInfo.Measure = true;
    }
    this.Get_ParentParagraph()?.Refresh_RecalcData2(0);
  },

  /** The drawing may take another room: it is measured again, and the text around it laid out. */
  refreshRoom(): void {
    if (this.run) this.run.RecalcInfo.Measure = true;
    this.Get_ParentParagraph()?.Refresh_RecalcData2(0);
  },
  /** The text in the drawing has changed, which may be as large as that. */
  refreshText(_page: number): void {
    this.refreshRoom();
  },
});
