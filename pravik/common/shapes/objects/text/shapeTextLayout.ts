import {
  nTWTNone,
  nVertTTeaVert,
  nVertTTmongolianVert,
  nVertTTvert,
  nVertTTvert270,
  nVertTTwordArtVert,
  nVertTTwordArtVertRtl,
  nVOTOverflow,
  VERTICAL_ANCHOR_TYPE_BOTTOM,
  VERTICAL_ANCHOR_TYPE_CENTER,
} from '../../../base/codes/binary/presentationBinary.ts';
import { align_Center, align_Right } from '../../../base/codes/textFormatting.ts';
import { methodsOf } from '../../../base/methods.ts';
import { emuPerMM } from '../../../base/units.ts';
import { checkNormalRotate } from '../../../format/shape/rotation.ts';
import type { CBodyPr } from '../../../format/text/CBodyPr.ts';
import type { CGraphicsBase } from '../../../graphics/CGraphicsBase.ts';
import { CMatrix, global_MatrixTransformer } from '../../../graphics/CMatrix.ts';
import { ExecuteNoHistory } from '../../../history/ExecuteNoHistory.ts';
import type { TextRect } from '../../geometry/Geometry.ts';
import { CGraphicObjectBase } from '../CGraphicObjectBase.ts';
import type { CShape } from '../CShape.ts';
import type { DrawingFrame } from '../objectFrame.ts';

/** High enough for every text: shapes have one page. */
export const endlessHeight = 20_000;

const downwards: readonly (number | undefined)[] = [
  nVertTTvert,
  nVertTTeaVert,
  nVertTTmongolianVert,
  nVertTTwordArtVert,
  nVertTTwordArtVertRtl,
];

/** What layout found. `textRect` is the room for the text, along its lines and across them. */
export interface TextMetrics {
  w: number;
  contentH: number;
  textRectW: number;
  textRectH: number;
  correctW: number;
  correctH: number;
}

export interface InsetOptions {
  bodyPr?: CBodyPr | null;
  bIgnoreInsets?: boolean;
}

const defaultPen = 12_700;

/** Lays the text out in the shape, and finds its transform. */
export const shapeTextLayout = methodsOf<CShape>()({
  getInsets({ bodyPr, bIgnoreInsets }: InsetOptions = {}): { lIns: number; tIns: number; rIns: number; bIns: number } {
    if (this.isForm()) {
      const padding = this.getFormHorPadding();
      return { lIns: padding, tIns: 0, rIns: padding, bIns: 0 };
    }
    const own = bIgnoreInsets ? null : (bodyPr ?? this.getBodyPr());
    const insets = bIgnoreInsets
      ? { lIns: 0, tIns: 0, rIns: 0, bIns: 0 }
      : { lIns: own?.lIns ?? 2.54, tIns: own?.tIns ?? 1.27, rIns: own?.rIns ?? 2.54, bIns: own?.bIns ?? 1.27 };
    if (!this.bWordShape || !this.pen?.isVisible()) return insets;
    // Text keeps away from the line too.
    const width = (this.pen.w ?? defaultPen) / emuPerMM;
    const line = this.pen.algn === 1 ? width : width / 2;
    const { lIns, tIns, rIns, bIns } = insets;
    return { lIns: lIns + line, tIns: tIns + line, rIns: rIns + line, bIns: bIns + line };
  },

  getTextRectBoundsWithInsets(options: InsetOptions = {}): TextRect<number> {
    const { l, t, r, b } = this.getTextRect();
    const { lIns, tIns, rIns, bIns } = this.getInsets(options);
    const shrink = (from: number, to: number): [number, number] => {
      const middle = (from + to) / 2;
      return from < to ? [from, to] : [middle - 0.01, middle + 0.01];
    };
    const [left, right] = shrink(l + lIns, r - rIns);
    const [top, bottom] = shrink(t + tIns, b - bIns);
    return { l: left, t: top, r: right, b: bottom };
  },

  /** How often the lines are turned by a quarter against the frame, clockwise. */
  textQuarters({ vert, upright }: CBodyPr): number {
    const own = downwards.includes(vert) ? 1 : vert === nVertTTvert270 ? 3 : 0;
    // Upright text in a shape that lies on its side goes across the frame.
    return upright && !checkNormalRotate(this.getFullRotate()) ? (own + 3) % 4 : own;
  },

  /** Lays out the text for lines of a width; nothing is done when it is laid out so. */
  layText(width: number, height = endlessHeight): void {
    const content = this.getDocContent();
    const { recalcInfo } = this;
    if (!content || (!recalcInfo.recalculateContent && this.laidWidth === width)) return;
    const isLimited = this.linked?.goesOnBehind(this) || (this.txBody && this.txBody.content.GetColumnCount() > 1);
    content.RecalculateContent(width, isLimited ? height : endlessHeight, 0);
    this.linked?.show();
    this.laidWidth = width;
    recalcInfo.recalculateContent = false;
  },

  /** The frame with the size that the text needs: as high as its lines, and without a wrap as wide as the longest one. */
  frameAroundText(frame: DrawingFrame): DrawingFrame {
    const bodyPr = this.getBodyPr();
    const content = this.getDocContent();
    if (!content) return frame;
    const { lIns, tIns, rIns, bIns } = this.getInsets({ bodyPr });
    const isTurned = this.textQuarters(bodyPr) % 2 === 1;
    const [along, across] = isTurned ? [tIns + bIns, lIns + rIns] : [lIns + rIns, tIns + bIns];
    const geometry = this.spPr?.geometry ?? null;
    const size = isTurned ? frame.extY : frame.extX;
    const isWrapped = bodyPr.wrap !== nTWTNone;
    let width: number;
    // Measuring would take the lines of equations apart.
    if (!isWrapped) width = content.RecalculateMinMaxContentWidth().Max + 0.01;
    else {
      geometry?.Recalculate(frame.extX, frame.extY);
      const { l, t, r, b } = geometry?.rect ?? { l: 0, t: 0, r: frame.extX, b: frame.extY };
      width = Math.max((isTurned ? b - t : r - l) - along, 0.02);
      // It is the outline that is seen, too.
      geometry?.Recalculate(this.extX, this.extY);
    }
    const hasColumns = (this.txBody?.content.GetColumnCount() ?? 1) > 1;
    // Columns are as low as they can be, so that the text goes through all of them.
    if (hasColumns) this.recalcInfo.recalculateContent = true;
    this.layText(width, 0);
    const height = content.GetSummaryHeight() + (hasColumns ? 0.02 : 0);
    const needed = [width + along, height + across] as const;
    const [w, h] = isTurned ? [needed[1], needed[0]] : needed;
    if (!geometry || geometry.preset === 'rect')
      return { ...frame, extX: isWrapped && !isTurned ? size : w, extY: isWrapped && isTurned ? size : h };
    const { W, H } = geometry.getNewWHByTextRect(
      w,
      h,
      isWrapped && !isTurned ? frame.extX : null,
      isWrapped && isTurned ? frame.extY : null,
    );
    return { ...frame, extX: W, extY: H };
  },

  recalculateDocContent(content: NonNullable<ReturnType<CShape['getDocContent']>>, bodyPr: CBodyPr): TextMetrics {
    const given = this.parent?.textWidth;
    if (given) {
      this.layText(given);
      const height = content.GetSummaryHeight();
      return { w: given, contentH: height, textRectW: given, textRectH: height, correctW: 0, correctH: 0 };
    }
    const { w: textRectW, h: textRectH } = this.getTextRoom(bodyPr);
    const isWrapped = bodyPr.wrap !== nTWTNone || this.linked?.goesOnBehind(this);
    const w = isWrapped ? textRectW : content.RecalculateMinMaxContentWidth().Max + 0.01;
    this.layText(w, textRectH);
    const contentH = this.linked?.heightOf(0) ?? content.GetSummaryHeight();
    return { w, contentH, textRectW, textRectH, correctW: 0, correctH: 0 };
  },

  /** The room for the text, along its lines and across them. */
  getTextRoom(bodyPr: CBodyPr): { w: number; h: number } {
    const { l, t, r, b } = this.getTextRectBoundsWithInsets({ bodyPr });
    const isTurned = this.textQuarters(bodyPr) % 2 === 1;
    return isTurned ? { w: b - t, h: r - l } : { w: r - l, h: b - t };
  },

  recalculateContent(): TextMetrics | null {
    const content = this.getDocContent();
    if (!content) this.recalcInfo.warpGeometry = null;
    const metrics = content ? this.recalculateDocContent(content, this.getBodyPr()) : this.linked?.measure(this);
    if (!metrics) return null;
    this.contentWidth = metrics.w;
    this.contentHeight = metrics.contentH;
    this.noteGivenRoom(metrics);
    return metrics;
  },

  recalculateText(): void {
    const { recalcInfo } = this;
    if (!recalcInfo.recalculateContent && !recalcInfo.recalculateTransformText) return;
    const metrics = ExecuteNoHistory(this.recalculateContent, this, [], true);
    if (metrics) {
      this.recalculateTransformText(metrics);
      ExecuteNoHistory(this.checkTextWarp, this, [metrics], true);
    }
    recalcInfo.recalculateContent = false;
    recalcInfo.recalculateTransformText = false;
  },

  /** From the text to the frame, whose flips the text does not take part in. */
  recalculateTransformText({ w, contentH, textRectW, textRectH }: TextMetrics): void {
    const bodyPr = this.getBodyPr();
    const { l, t, r, b } = this.getTextRectBoundsWithInsets({ bodyPr });
    const { extX, extY } = this;
    const isOverflow = this.bWordShape && contentH > textRectH;
    const share =
      bodyPr.anchor === VERTICAL_ANCHOR_TYPE_CENTER ? 0.5 : bodyPr.anchor === VERTICAL_ANCHOR_TYPE_BOTTOM ? 1 : 0;
    const matrix = new CMatrix();
    // The middle of the text comes to the middle of its room, moved by what the anchor leaves.
    const across = isOverflow ? 0 : share * (textRectH - contentH);
    global_MatrixTransformer.TranslateAppend(
      matrix,
      this.lineStart(textRectW - w, bodyPr) - textRectW / 2,
      across - textRectH / 2,
    );
    global_MatrixTransformer.RotateRadAppend(matrix, -(this.textQuarters(bodyPr) * Math.PI) / 2);
    const x = (l + r) / 2;
    const y = (t + b) / 2;
    if (this.txXfrm?.rot) {
      // A box of its own turns with its insets.
      const box = this.getTextRect();
      const [dx, dy] = [x - (box.l + box.r) / 2, y - (box.t + box.b) / 2];
      global_MatrixTransformer.TranslateAppend(matrix, dx, dy);
      global_MatrixTransformer.RotateRadAppend(matrix, -this.txXfrm.rot);
      global_MatrixTransformer.TranslateAppend(matrix, -dx, -dy);
    }
    if (bodyPr.rot) global_MatrixTransformer.RotateRadAppend(matrix, -((bodyPr.rot / 60_000) * Math.PI) / 180);
    const isFlippedH = this.getFullFlipH();
    const isFlippedV = this.getFullFlipV();
    // Flipped upside down, a shape turns its text around.
    if (isFlippedV) global_MatrixTransformer.RotateRadAppend(matrix, Math.PI);
    global_MatrixTransformer.TranslateAppend(matrix, isFlippedH ? extX - x : x, isFlippedV ? extY - y : y);
    if (isFlippedH || isFlippedV) {
      global_MatrixTransformer.TranslateAppend(matrix, -extX / 2, -extY / 2);
      global_MatrixTransformer.ScaleAppend(matrix, isFlippedH ? -1 : 1, isFlippedV ? -1 : 1);
      global_MatrixTransformer.TranslateAppend(matrix, extX / 2, extY / 2);
    }
    this.clipTransform = new CMatrix();
    if (bodyPr.upright && !isFlippedH && !isFlippedV)
      for (const one of [matrix, this.clipTransform]) this.keepUpright(one, x, y);
    this.localTransformText = matrix;
    const { l: left, t: top, r: right, b: bottom } = this.getTextRect();
    const isClipped = this.bWordShape || bodyPr.vertOverflow !== nVOTOverflow;
    this.clipRect = isClipped ? { x: left, y: top, w: right - left, h: bottom - top } : null;
    this.putTextOnPage();
  },

  /** What the turn of the shape adds beyond whole quarters is taken back around the middle of the text. */
  keepUpright(matrix: CMatrix, x: number, y: number): void {
    const rotation = this.getFullRotate();
    const quarter = checkNormalRotate(rotation) ? 0 : Math.PI / 2;
    global_MatrixTransformer.TranslateAppend(matrix, -x, -y);
    global_MatrixTransformer.RotateRadAppend(matrix, rotation - quarter);
    global_MatrixTransformer.TranslateAppend(matrix, x, y);
  },

  /** Where lines begin that are not broken: their paragraph says from which side they grow. */
  lineStart(free: number, { anchorCtr }: CBodyPr): number {
    if (Math.abs(free) < 0.02) return 0;
    const first = this.getDocContent()?.GetFirstParagraph();
    const jc = first?.Get_CompiledPr2(false).ParaPr.Jc;
    if (anchorCtr || jc === align_Center) return free / 2;
    return jc === align_Right ? free : 0;
  },

  putTextOnPage(): void {
    this.transformText = this.localTransformText.CreateDublicate();
    global_MatrixTransformer.MultiplyAppend(this.transformText, this.transform);
    this.invertTransformText = global_MatrixTransformer.Invert(this.transformText);
    this.linked?.place();
  },

  putOnPage(): void {
    CGraphicObjectBase.prototype.putOnPage.call(this);
    this.putTextOnPage();
  },

  // Painting

  clipTextRect(graphics: CGraphicsBase, transform?: CMatrix | null): void {
    const { clipRect } = this;
    if (!clipRect) return;
    const matrix = this.clipTransform.CreateDublicate();
    global_MatrixTransformer.MultiplyAppend(matrix, transform ?? this.transform);
    graphics.transform3(matrix);
    graphics.AddClipRect(clipRect.x, clipRect.y, clipRect.w, clipRect.h);
  },

  drawText(graphics: CGraphicsBase): void {
    const { transform, linked } = this;
    const holder = linked?.boxOf(0) ?? this;
    const page = Math.max(0, linked?.pageOf(this) ?? 0);
    const transformText = holder.Get_ParentTextTransform(page);
    const content = holder.getDocContent();
    if (!content || holder.recalcInfo.recalculateContent || this.drawWordArt(graphics)) return;
    graphics.SaveGrState();
    graphics.SetIntegerGrid(false);
    // Who writes a text sees all of it, also what will be cut off.
    const isOnPaper = graphics.isPdf() || graphics.isPrintMode;
    if (isOnPaper || !holder.isTextEdited()) this.clipTextRect(graphics, transform);
    graphics.transform3(transformText, true);
    graphics.CheckUseFonts2?.(transformText);
    graphics.SetIntegerGrid(true);
    if (this.txBody) this.txBody.draw(graphics);
    else content.Draw(content.StartPage + page, graphics);
    graphics.UncheckUseFonts2?.();
    graphics.RestoreGrState();
  },
});
