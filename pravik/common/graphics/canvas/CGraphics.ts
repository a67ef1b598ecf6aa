import { c_oKweLineCap, LineJoinType } from '../../base/codes/drawing.ts';
import { addMethods, type MethodsBeyond } from '../../base/methods.ts';
import type { CFontManager } from '../../fonts/CFontManager.ts';
import { CFontSetup } from '../CFontSetup.ts';
import { CGraphicsBase } from '../CGraphicsBase.ts';
import { CGrRFonts } from '../CGrRFonts.ts';
import { CMatrix, global_MatrixTransformer } from '../CMatrix.ts';
import { CBrush, CPen, isSameColor, type RendererColor, setColor } from '../CPen.ts';
import { RendererType } from '../constants.ts';
import type { BrushGradient, GradientPoints, Rect, RendererFont, RendererTextPr } from '../types.ts';
import { canvasImages } from './canvasImages.ts';
import { canvasText } from './canvasText.ts';
import { editorMarks } from './editorMarks.ts';
import { gridLines } from './gridLines.ts';

const groups = [gridLines, canvasImages, canvasText, editorMarks] as const;

/** Contexts on which a renderer has saved the canvas's first state. */
const savedContexts = new WeakSet<object>();

const cssColor = ({ R, G, B, A }: RendererColor): string =>
  A === 255 ? `rgb(${R},${G},${B})` : `rgba(${R},${G},${B},${A / 255})`;

export interface CGraphics extends MethodsBeyond<CGraphicsBase, typeof groups> {}

/**
 * The renderer that paints on a canvas.
 *
 * While the integer grid is on, the canvas has no transform: every operation maps its points itself and rounds them, so
 * that thin lines and borders fall on whole pixels. While it is off, the canvas has the full transform and takes points
 * as they come.
 */
export class CGraphics extends CGraphicsBase {
  private canvas!: CanvasRenderingContext2D;
  /** The transform is put aside, see `pixelContext`. */
  private isInPixels = false;
  m_dWidthMM = 0;
  m_dHeightMM = 0;
  m_lWidthPix = 0;
  m_lHeightPix = 0;
  m_dDpiX = 96;
  m_dDpiY = 96;
  /** While set, text operations return at once. */
  m_bIsBreak = false;

  m_oPen = new CPen();
  /** Whether the canvas's stroke style is known to be the pen's colour. */
  m_bPenColorInit = false;
  m_oBrush = new CBrush();
  m_bBrushColorInit = false;
  isDisableStrokeFillOptimization = false;

  m_oFontManager: CFontManager | null = null;
  m_oFontManager2: CFontManager | null = null;
  IsUseFonts2 = false;
  m_oLastFont = new CFontSetup();
  m_oLastFont2: CFontSetup | null = null;
  m_oCurFont: RendererFont = { FontFamily: { Name: '', Index: -1 }, FontSize: 10, Bold: false, Italic: false };
  m_oTextPr: RendererTextPr | null = null;
  m_oGrFonts = new CGrRFonts();
  LastFontOriginInfo: { Name: string; Replace: object | null } = { Name: '', Replace: null };

  /** Page millimetres to device pixels. Callers set its translation. */
  m_oCoordTransform = new CMatrix();
  m_oFullTransform = new CMatrix();
  m_oInvertFullTransform = new CMatrix();

  TextureFillTransformScaleX = 1;
  TextureFillTransformScaleY = 1;
  /** The texture brush that was set last, with the size of its picture in pixels. */
  texture: { pattern: CanvasPattern; width: number; height: number } | null = null;
  TextClipRect: { l: number; t: number; r: number; b: number } | null = null;
  IsClipContext = false;
  dash_no_smart: readonly number[] | null = null;
  endGlobalAlphaColor: readonly [number, number, number] | null = null;
  dash: readonly number[] | null = null;
  /** In small pictures, a line thinner than a pixel is that much paler. */
  lineStrength = 1;

  constructor() {
    super(RendererType.Drawer, true);
  }

  get m_oContext(): CanvasRenderingContext2D {
    if (this.isInPixels) this.applyFullTransform();
    return this.canvas;
  }

  set m_oContext(context: CanvasRenderingContext2D) {
    this.canvas = context;
    this.isInPixels = false;
  }

  /**
   * The canvas without its transform, for glyphs. They follow each other by the thousand, so the transform stays away
   * until something else asks for the canvas.
   */
  pixelContext(): CanvasRenderingContext2D {
    if (!this.m_bIntegerGrid && !this.isInPixels) {
      this.canvas.setTransform(1, 0, 0, 1, 0, 0);
      this.isInPixels = true;
    }
    return this.canvas;
  }

  init(
    context: CanvasRenderingContext2D,
    widthPix: number,
    heightPix: number,
    widthMM: number,
    heightMM: number,
  ): void {
    this.m_oContext = context;
    this.m_lWidthPix = Math.trunc(widthPix);
    this.m_lHeightPix = Math.trunc(heightPix);
    this.m_dWidthMM = widthMM;
    this.m_dHeightMM = heightMM;
    this.m_dDpiX = (25.4 * this.m_lWidthPix) / widthMM;
    this.m_dDpiY = (25.4 * this.m_lHeightPix) / heightMM;
    this.m_oCoordTransform.sx = this.m_dDpiX / 25.4;
    this.m_oCoordTransform.sy = this.m_dDpiY / 25.4;
    this.TextureFillTransformScaleX = 1 / this.m_oCoordTransform.sx;
    this.TextureFillTransformScaleY = 1 / this.m_oCoordTransform.sy;
    this.m_oLastFont.Clear();
    // One state below all clips, also when the canvas is painted again and again.
    if (savedContexts.has(context)) context.restore();
    savedContexts.add(context);
    context.save();
    this.forgetStyles();
  }

  /** The canvas's styles were changed behind the pen and the brush. */
  forgetStyles(): void {
    this.m_bPenColorInit = false;
    this.m_bBrushColorInit = false;
  }

  // Pen and brush

  override p_color(r: number, g: number, b: number, a: number): void {
    const { Color } = this.m_oPen;
    if (this.m_bPenColorInit && isSameColor(Color, r, g, b, a)) return;
    setColor(Color, r, g, b, a);
    this.m_bPenColorInit = true;
    this.m_oContext.strokeStyle = cssColor(Color);
  }

  override b_color1(r: number, g: number, b: number, a: number): void {
    const { Color1 } = this.m_oBrush;
    if (this.m_bBrushColorInit && isSameColor(Color1, r, g, b, a)) return;
    setColor(Color1, r, g, b, a);
    this.m_bBrushColorInit = true;
    this.m_oContext.fillStyle = cssColor(Color1);
  }

  override b_color2(r: number, g: number, b: number, a: number): void {
    setColor(this.m_oBrush.Color2, r, g, b, a);
  }

  /** Pixels per millimetre of the current transform, on the mean. */
  private meanScale(): number {
    const { sx, shx, shy, sy } = this.m_oFullTransform;
    return Math.hypot(sx + shx, shy + sy) / Math.SQRT2;
  }

  override p_width(width: number): void {
    this.m_oPen.LineWidth = width / 1000;
    const scale = this.meanScale();
    if (this.m_bIntegerGrid) this.m_oContext.lineWidth = width === 0 ? 1 : this.m_oPen.LineWidth * scale;
    else this.m_oContext.lineWidth = width === 0 ? 1 / scale : this.m_oPen.LineWidth;
  }

  override p_dash(lengths: readonly number[] | null): void {
    const isSolid = !lengths || lengths.length === 0;
    if (isSolid && !this.dash) return;
    this.dash = isSolid ? null : lengths;
    this.m_oContext.setLineDash(this.dash ? [...this.dash] : []);
  }

  override p_join(join: number): void {
    this.m_oContext.lineJoin = join === LineJoinType.Round ? 'round' : join === LineJoinType.Bevel ? 'bevel' : 'miter';
  }

  override p_cap(cap: number): void {
    this.m_oContext.lineCap = cap === c_oKweLineCap.rnd ? 'round' : cap === c_oKweLineCap.sq ? 'square' : 'butt';
  }

  override put_BrushGradient(gradient: BrushGradient, points: GradientPoints, transparent?: number | null): void {
    const { x0, y0, x1, y1, r0, r1 } = points;
    const isRadial = r0 !== undefined && r1 !== undefined;
    const style = isRadial
      ? this.m_oContext.createRadialGradient(x0, y0, r0, x1, y1, r1)
      : this.m_oContext.createLinearGradient(x0, y0, x1, y1);
    for (const { pos, color } of gradient.colors) {
      const { R, G, B, A } = color.RGBA;
      const stop = Math.min(1, Math.max(0, pos / 100_000));
      style.addColorStop(
        stop,
        cssColor({ R, G, B, A: transparent === undefined || transparent === null ? A : transparent }),
      );
    }
    this.m_oContext.fillStyle = style;
    this.m_bBrushColorInit = false;
  }

  override put_GlobalAlpha = (isEnabled: boolean, alpha: number): void => {
    this.globalAlpha = isEnabled ? alpha : 1;
    this.m_oContext.globalAlpha = this.globalAlpha;
  };

  /** A veil over all that was painted. */
  End_GlobalAlpha(): void {
    const context = this.m_oContext;
    if (!this.m_bIntegerGrid) context.setTransform(1, 0, 0, 1, 0, 0);
    const { isDarkMode } = this;
    this.isDarkMode = false;
    const [r, g, b] = this.endGlobalAlphaColor ?? [255, 255, 255];
    this.b_color1(r, g, b, 140);
    this.isDarkMode = isDarkMode;
    context.fillRect(0, 0, this.m_lWidthPix, this.m_lHeightPix);
    context.beginPath();
    if (!this.m_bIntegerGrid) this.applyFullTransform();
  }

  // Transforms

  applyFullTransform(): void {
    const { sx, shy, shx, sy, tx, ty } = this.m_oFullTransform;
    this.isInPixels = false;
    this.canvas.setTransform(sx, shy, shx, sy, tx, ty);
  }

  /** Runs what draws in pixels: the canvas has no transform meanwhile. */
  inPixels(draw: () => void): void {
    if (!this.m_bIntegerGrid) this.m_oContext.setTransform(1, 0, 0, 1, 0, 0);
    draw();
    if (!this.m_bIntegerGrid) this.applyFullTransform();
  }

  override transform(sx: number, shy: number, shx: number, sy: number, tx: number, ty: number): void {
    this.m_oTransform.SetValues(sx, shy, shx, sy, tx, ty);
    if (this.m_oBaseTransform) global_MatrixTransformer.MultiplyAppend(this.m_oTransform, this.m_oBaseTransform);
    this.CalculateFullTransform();
    if (!this.m_bIntegerGrid) this.applyFullTransform();
    this.m_oFontManager?.SetTextMatrix(sx, shy, shx, sy, tx, ty);
  }

  override transform3(matrix: CMatrix, isNeedInvert?: boolean): void {
    this.m_oTransform.CopyFrom(matrix);
    if (this.m_oBaseTransform) global_MatrixTransformer.MultiplyAppend(this.m_oTransform, this.m_oBaseTransform);
    this.CalculateFullTransform(isNeedInvert);
    if (this.m_bIntegerGrid) this.SetIntegerGrid(false);
    else this.applyFullTransform();
  }

  override CalculateFullTransform(isInvertNeed?: boolean): void {
    this.m_oFullTransform.CopyFrom(this.m_oTransform);
    global_MatrixTransformer.MultiplyAppend(this.m_oFullTransform, this.m_oCoordTransform);
    this.m_oInvertFullTransform.CopyFrom(this.m_oFullTransform);
    if (isInvertNeed !== false) {
      global_MatrixTransformer.MultiplyAppendInvert(this.m_oInvertFullTransform, this.m_oTransform);
    }
  }

  override SetIntegerGrid(isOn: boolean): void {
    if (isOn === this.m_bIntegerGrid) return;
    this.m_bIntegerGrid = isOn;
    this.isInPixels = false;
    if (isOn) this.canvas.setTransform(1, 0, 0, 1, 0, 0);
    else this.applyFullTransform();
  }

  /** The device coordinates of a point, and their whole parts. */
  fullX(x: number, y: number): number {
    return this.m_oFullTransform.TransformPointX(x, y);
  }

  fullY(x: number, y: number): number {
    return this.m_oFullTransform.TransformPointY(x, y);
  }

  pixelX(x: number, y: number): number {
    return Math.trunc(this.fullX(x, y));
  }

  pixelY(x: number, y: number): number {
    return Math.trunc(this.fullY(x, y));
  }

  // Paths. On the grid every point goes to the middle of its pixel.

  override _s(): void {
    this.m_oContext.beginPath();
  }

  override _e(): void {
    this.m_oContext.beginPath();
  }

  override _z(): void {
    this.m_oContext.closePath();
  }

  override _m(x: number, y: number): void {
    if (this.m_bIntegerGrid) this.m_oContext.moveTo(this.pixelX(x, y) + 0.5, this.pixelY(x, y) + 0.5);
    else this.m_oContext.moveTo(x, y);
  }

  override _l(x: number, y: number): void {
    if (this.m_bIntegerGrid) this.m_oContext.lineTo(this.pixelX(x, y) + 0.5, this.pixelY(x, y) + 0.5);
    else this.m_oContext.lineTo(x, y);
  }

  override _c(x1: number, y1: number, x2: number, y2: number, x3: number, y3: number): void {
    if (!this.m_bIntegerGrid) {
      this.m_oContext.bezierCurveTo(x1, y1, x2, y2, x3, y3);
      return;
    }
    this.m_oContext.bezierCurveTo(
      this.pixelX(x1, y1) + 0.5,
      this.pixelY(x1, y1) + 0.5,
      this.pixelX(x2, y2) + 0.5,
      this.pixelY(x2, y2) + 0.5,
      this.pixelX(x3, y3) + 0.5,
      this.pixelY(x3, y3) + 0.5,
    );
  }

  override _c2(x1: number, y1: number, x2: number, y2: number): void {
    if (!this.m_bIntegerGrid) {
      this.m_oContext.quadraticCurveTo(x1, y1, x2, y2);
      return;
    }
    this.m_oContext.quadraticCurveTo(
      this.pixelX(x1, y1) + 0.5,
      this.pixelY(x1, y1) + 0.5,
      this.pixelX(x2, y2) + 0.5,
      this.pixelY(x2, y2) + 0.5,
    );
  }

  override ds(): void {
    this.m_oContext.stroke();
  }

  override df(): void {
    this.m_oContext.fill();
  }

  // Canvas state for pictures that are clipped to a path

  save(): void {
    this.m_oContext.save();
  }

  restore(): void {
    this.m_oContext.restore();
    this.forgetStyles();
  }

  clip(): void {
    this.m_oContext.clip();
  }

  override SetClip({ x, y, w, h }: Rect): void {
    const context = this.m_oContext;
    context.save();
    context.beginPath();
    if (this.m_oTransform.IsIdentity()) {
      const left = Math.trunc(this.fullX(x, y) + 1);
      const top = Math.trunc(this.fullY(x, y) + 1);
      const right = Math.trunc(this.fullX(x + w, y) - 1);
      const bottom = Math.trunc(this.fullY(x, y + h) - 1);
      context.rect(left, top, right - left + 1, bottom - top + 1);
    } else {
      context.rect(x, y, w, h);
    }
    this.clip();
    context.beginPath();
    this.clipIsSaved = true;
  }

  /** The clip in force has a canvas state of its own below it. */
  private clipIsSaved = false;

  /** Drops every clip: the canvas state from before the first one comes back. */
  override RemoveClip(): void {
    this.m_oContext.restore();
    if (!this.clipIsSaved) this.m_oContext.save();
    this.clipIsSaved = false;
    this.forgetStyles();
    this.m_oContext.setLineDash(this.dash ? [...this.dash] : []);
    if (this.m_bIntegerGrid) this.m_oContext.setTransform(1, 0, 0, 1, 0, 0);
    else this.applyFullTransform();
  }

  override StartClipPath(): void {}

  override EndClipPath(): void {
    this.m_oContext.clip();
  }
}

addMethods(CGraphics, groups);
