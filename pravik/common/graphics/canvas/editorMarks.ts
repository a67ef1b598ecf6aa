/*
 * Paints marks that belong to the editor and not to the document: anchors, range brackets, comment
 * areas and icons, note boxes, lock frames, underlines and labels. Several methods fork on whether
 * the transform is upright. If it is, corners become pixels through `pixelX` and `pixelY` and are
 * painted inside `inPixels`; otherwise the shape stays in millimetres and goes through the
 * transform. Sizes meant in pixels are then divided by the scale `sx`. Comment marks and areas set
 * no colour, so the caller has to set it first.
 */
import { KweBrowser } from '../../base/browser.ts';
import { editor } from '../../base/globals.ts';
import { methodsOf } from '../../base/methods.ts';
import { GlobalSkin } from '../../base/skin.ts';
import { getUserColorById } from '../../base/userColors.ts';
import { c_oKweLockTypes } from '../../history/coediting/CLock.ts';
import { TextLine } from '../TextLine.ts';
import type { CGraphics } from './CGraphics.ts';
import { g_comment_image, g_comment_image_offsets, OverlayRasterIcons } from './markIcons.ts';

/**
 * Bits of the `type` of a comment; both can be set at once.
 */
const flagComment = 1;
const flagAnswered = 2;
const labelFill = '#E1E1E1';

/** The editor's own marks over a page. They are no part of the document. */
export const editorMarks = methodsOf<CGraphics>()({
  /** The anchor of a floating object. */
  drawFlowAnchor(x: number, y: number): void {
    const icon = editor?.ShowParaMarks ? OverlayRasterIcons.Anchor.get() : null;
    if (icon) this.inPixels(() => this.m_oContext.drawImage(icon, this.pixelX(x, y), this.pixelY(x, y)));
  },

  /** Strokes a line through points that are given in pixels, two pixels wide. */
  strokeMark(points: readonly (readonly [x: number, y: number])[]): void {
    const context = this.m_oContext;
    this.inPixels(() => {
      context.lineWidth = 2;
      context.beginPath();
      points.forEach(([x, y], index) => {
        if (index === 0) context.moveTo(x, y);
        else context.lineTo(x, y);
      });
      context.stroke();
      // Empties the path, so that a later stroke does not paint this mark again.
      context.beginPath();
    });
  },

  /** The same under a rotation, through points in millimetres. */
  strokeTurnedMark(points: readonly (readonly [x: number, y: number])[]): void {
    // `p_width` takes thousandths of a millimetre. With `sx` at 4 pixels per millimetre this gives
    // 500, half a millimetre, which is two pixels.
    this.p_width(2000 / this.m_oCoordTransform.sx);
    this._s();
    points.forEach(([x, y], index) => {
      if (index === 0) this._m(x, y);
      else this._l(x, y);
    });
    this.ds();
    this._s();
  },

  /** A bracket at the start or the end of a range that only some may edit. */
  drawPermissionMark(x: number, y: number, h: number, isStart: boolean, isActive?: boolean): void {
    if (isActive) this.p_color(164, 160, 0, 255);
    else this.p_color(127, 127, 127, 255);
    if (!this.m_oTransform.IsIdentity2()) {
      const arm = x + (isStart ? 3 : -3) / this.m_oCoordTransform.sx;
      this.strokeTurnedMark([
        [arm, y],
        [x, y],
        [x, y + h],
        [arm, y + h],
      ]);
      return;
    }
    // A two-pixel line centred on a pixel's edge fills whole columns. For pixel 100 the bar is 99
    // and covers columns 98 and 99; the arms then reach to 103 at a start and to 95 at an end.
    const bar = this.pixelX(x, y) - 1;
    const arm = bar + (isStart ? 4 : -4);
    const top = this.pixelY(x, y);
    const bottom = this.pixelY(x, y + h);
    this.strokeMark([
      [arm, top],
      [bar, top],
      [bar, bottom],
      [arm, bottom],
    ]);
  },

  drawCommentMark(x: number, y: number, h: number, _isStart: boolean): void {
    if (!this.m_oTransform.IsIdentity2()) {
      this.strokeTurnedMark([
        [x, y],
        [x, y + h],
      ]);
      return;
    }
    const bar = this.pixelX(x, y) - 1;
    this.strokeMark([
      [bar, this.pixelY(x, y)],
      [bar, this.pixelY(x, y + h)],
    ]);
  },

  drawCommentArea(x: number, y: number, w: number, h: number): void {
    if (!this.m_oTransform.IsIdentity2()) {
      this.rect(x, y, w, h);
      this.df();
      return;
    }
    const left = this.pixelX(x, y);
    const top = this.pixelY(x, y);
    // The size is the difference of two converted edges, not a converted width, so an area that
    // begins at `x + w` starts exactly where this one stops.
    this.inPixels(() => this.m_oContext.fillRect(left, top, this.pixelX(x + w, y) - left, this.pixelY(x, y + h) - top));
  },

  /** The icon of a slide's comment. */
  DrawPresentationComment(type: number, x: number, y: number, _w: number, _h: number): void {
    if (this.IsThumbnail || this.IsDemonstrationMode) return;
    const sprite = g_comment_image.get();
    if (!sprite) return;
    // An answered comment with both flags on a dense screen gives 2 + 1 + 4 = 7, the last of the
    // eight entries, so the lookup cannot miss.
    const index =
      (type & flagAnswered ? 2 : 0) + (type & flagComment ? 1 : 0) + (KweBrowser.isCustomScalingAbove2() ? 4 : 0);
    const [left, top, width, height] = g_comment_image_offsets[index]!;
    this.inPixels(() =>
      this.m_oContext.drawImage(sprite, left, top, width, height, this.pixelX(x, y), this.pixelY(x, y), width, height),
    );
  },

  /** A dotted box around the reference of a note. */
  DrawFootnoteRect(x: number, y: number, w: number, h: number): void {
    const isOnGrid = this.m_bIntegerGrid;
    if (!isOnGrid) this.SetIntegerGrid(true);
    // One pixel on, one pixel off, given in millimetres because `strokePixels` turns dashes back
    // into pixels.
    this.p_dash([this.leastLine(), this.leastLine()]);
    this._s();
    // A pen width of 0 becomes one pixel in `penPixels`. At that width `lineMiddle` gives the same
    // middle for every rule, so 0 and 2 place an upright line alike.
    this.drawHorLineExt(0, y, x, x + w, 0, 0, 0);
    this.drawVerLine(2, x, y, y + h, 0);
    this.drawVerLine(0, x + w, y, y + h, 0);
    this.drawHorLineExt(0, y + h, x, x + w, 0, 0, 0);
    this.ds();
    this._s();
    // Back to solid, or the lines drawn next would be dotted too.
    this.p_dash(null);
    if (!isOnGrid) this.SetIntegerGrid(false);
  },

  /** A dashed frame around what somebody is changing while several people edit. */
  DrawLockObjectRect(lockType: number, x: number, y: number, w: number, h: number): void {
    if (this.IsThumbnail || this.IsDemonstrationMode) return;
    if (lockType === c_oKweLockTypes.kLockTypeMine) this.p_color(22, 156, 0, 255);
    else this.p_color(238, 53, 37, 255);
    // One pixel in millimetres: 0.25 if `sx` is 4, which makes each dash and each gap 1 mm long.
    const pixel = 1 / this.m_oCoordTransform.sx;
    this.p_width(2000 * pixel);
    this.p_dash([4 * pixel, 4 * pixel]);
    this._s();
    this.rect(x, y, w, h);
    this.ds();
    this._s();
    this.p_dash(null);
  },

  /** The underline of a range that a checker or a plug-in has marked. */
  drawCustomRange(
    handlerId: string,
    _rangeId: string,
    x0: number,
    y0: number,
    w: number,
    _h: number,
    baseLine: number,
  ): void {
    if (editor?.isViewMode) return;
    // An id that contains both words counts as spelling.
    const isGrammar = !handlerId.includes('spelling') && handlerId.includes('grammar');
    if (handlerId.includes('spelling')) this.p_color(239, 68, 68, 255);
    else if (isGrammar) this.p_color(59, 130, 246, 255);
    else {
      const { r, g, b } = getUserColorById(handlerId, undefined, false);
      this.p_color(r, g, b, 255);
    }
    this.p_width(250);
    // The distance below the base line grows with the text. If `baseLine - y0` is 5 mm, grammar
    // lies 1 mm below and the others 0.5 mm, so both stay visible under the same word.
    this.drawHorLine(0, baseLine + (isGrammar ? 0.2 : 0.1) * (baseLine - y0), x0, x0 + w, 0.25);
  },

  /** A box with one line of text that keeps its size on the screen at any zoom. */
  _DrawStringASCII(
    name: string,
    size: number,
    _isBold: boolean,
    _isItalic: boolean,
    text: string,
    x: number,
    y: number,
    isHeader: boolean,
    fromRight: boolean,
  ): void {
    const context = this.m_oContext;
    // Rounds to half a size after undoing the resolution: size 9 stays 9 at 96 dpi and becomes 4.5
    // at 192.
    const line = new TextLine(text, name, Math.trunc((size * 2 * 96) / this.m_dDpiY + 0.5) / 2);
    const pixel = 25.4 / this.m_dDpiY;
    const { w, ascent } = line.getSize();
    const ratio = KweBrowser.retinaPixelRatio;
    const marginX = Math.trunc(10 * ratio);
    const marginY = Math.trunc(5 * ratio);
    // With `fromRight`, `x` counts from the right edge of the page and the box extends leftwards
    // from there.
    const atX = fromRight ? this.m_dWidthMM - x : x;
    const boxW = Math.trunc(w / pixel) + 2 * marginX;
    const boxH = Math.trunc(ascent / pixel) + 2 * marginY;
    const left = this.pixelX(atX, y) - (fromRight ? boxW : 0);
    // A header's label hangs below `y`; any other stands on it.
    const top = this.pixelY(atX, y) - (isHeader ? 0 : boxH);
    const half = KweBrowser.isCustomScalingAbove2() ? 0 : 0.5;
    context.beginPath();
    context.fillStyle = labelFill;
    context.strokeStyle = this.isDarkMode ? labelFill : GlobalSkin.RulerOutline;
    this.forgetStyles();
    this.inPixels(() => {
      context.rect(left + half, top + half, boxW, boxH);
      context.fill();
      context.stroke();
      context.beginPath();
    });
    // The top of the box plus its margin, in millimetres. The next line cuts it to a whole number
    // of pixels.
    const textY = y + marginY * pixel - (isHeader ? 0 : boxH * pixel);
    line.draw(this, atX + marginX * pixel - (fromRight ? boxW * pixel : 0), Math.trunc(textY / pixel) * pixel);
  },
});
