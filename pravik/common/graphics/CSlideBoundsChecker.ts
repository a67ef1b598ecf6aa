/*
 * Maps the coordinates of drawing calls through one combined transform and gathers them in
 * `Bounds`. Rectangles, images and table lines hand over their corner or end points directly,
 * while path segments go through `PathEdges`, which reports points to the same controller. The
 * combined transform is the drawing's transform followed by the scale from `init`, and is
 * recalculated when either is set through `init` or `transform`. Stroke width is not part of the
 * path points: `p_width` stores it, and a correction method widens the extent once the path has
 * been drawn.
 */
import { CBoundsController } from './CBoundsController.ts';
import { CGraphicsBase } from './CGraphicsBase.ts';
import { CMatrix, global_MatrixTransformer } from './CMatrix.ts';
import { type LineDrawingRule, RendererType } from './constants.ts';
import { PathEdges } from './PathEdges.ts';
import type { RendererTextPr } from './types.ts';

/**
 * A renderer that paints nothing and finds the extent of what would be painted. Without `init` the extent comes in
 * millimetres of the page.
 */
export class CSlideBoundsChecker extends CGraphicsBase {
  /** Presets whose outline leaves their frame. */
  map_bounds_shape: Record<string, boolean> = { heart: true };
  m_oCoordTransform = new CMatrix();
  m_oFullTransform = new CMatrix();
  m_oTextPr: RendererTextPr | null = null;
  /**
   * The path edges read this field at every point, so a controller put in its place receives the
   * paths too.
   */
  Bounds = new CBoundsController();
  /** In the units of the extent. */
  private readonly edges = new PathEdges((x, y) => this.Bounds.CheckPoint(x, y));
  LineWidth: number | null = null;
  AutoCheckLineWidth = false;
  m_lWidthPix = 0;
  m_lHeightPix = 0;
  m_dWidthMM = 0;
  m_dHeightMM = 0;
  m_dDpiX = 96;
  m_dDpiY = 96;

  constructor() {
    super(RendererType.BoundsChecker);
  }

  init(widthPix: number, heightPix: number, widthMM: number, heightMM: number): void {
    this.m_lWidthPix = widthPix;
    this.m_lHeightPix = heightPix;
    this.m_dWidthMM = widthMM;
    this.m_dHeightMM = heightMM;
    // For 960 pixels over 254 mm this gives 96 dpi, and the scale below becomes about 3.78 pixels
    // per millimetre.
    this.m_dDpiX = (25.4 * widthPix) / widthMM;
    this.m_dDpiY = (25.4 * heightPix) / heightMM;
    this.m_oCoordTransform.sx = this.m_dDpiX / 25.4;
    this.m_oCoordTransform.sy = this.m_dDpiY / 25.4;
    this.Bounds.ClearNoAttack();
    this.CalculateFullTransform();
  }

  /**
   * With no preset name the answer is true; a named preset needs bounds only if the map lists it.
   */
  IsShapeNeedBounds(preset: string | null | undefined): boolean {
    return preset ? this.map_bounds_shape[preset] === true : true;
  }

  override transform(sx: number, shy: number, shx: number, sy: number, tx: number, ty: number): void {
    super.transform(sx, shy, shx, sy, tx, ty);
    // The combined matrix is built from `m_oTransform`, so this has to follow the base class call.
    this.CalculateFullTransform();
  }

  override CalculateFullTransform(): void {
    this.m_oFullTransform.CopyFrom(this.m_oTransform);
    // Appending applies the scale last, so translations are scaled too: at 96 dpi a shift of 10 mm
    // becomes about 37.8 pixels. Prepended, it would leave that shift at 10.
    global_MatrixTransformer.MultiplyAppend(this.m_oFullTransform, this.m_oCoordTransform);
  }

  CheckPoint(x: number, y: number): void {
    this.Bounds.CheckPoint(...this.onPage(x, y));
  }

  override p_width(width: number): void {
    // The width arrives in thousandths: 1000 is stored as 1.
    this.LineWidth = width / 1000;
  }

  private onPage(x: number, y: number): [x: number, y: number] {
    const full = this.m_oFullTransform;
    return [full.TransformPointX(x, y), full.TransformPointY(x, y)];
  }

  override _m(x: number, y: number): void {
    this.edges.point(...this.onPage(x, y));
  }

  override _l(x: number, y: number): void {
    this.edges.point(...this.onPage(x, y));
  }

  /**
   * An affine map of a curve is the curve of its mapped control points, so the points can be
   * transformed before the extent is found.
   */
  override _c(x1: number, y1: number, x2: number, y2: number, x3: number, y3: number): void {
    this.edges.curve(...this.onPage(x1, y1), ...this.onPage(x2, y2), ...this.onPage(x3, y3));
  }

  override _c2(x1: number, y1: number, x2: number, y2: number): void {
    this.edges.bow(...this.onPage(x1, y1), ...this.onPage(x2, y2));
  }

  /**
   * All four corners are needed, because under a rotation any of them can be the outermost.
   */
  override rect(x: number, y: number, w: number, h: number): void {
    this.CheckPoint(x, y);
    this.CheckPoint(x + w, y);
    this.CheckPoint(x + w, y + h);
    this.CheckPoint(x, y + h);
  }

  override TableRect(x: number, y: number, w: number, h: number): void {
    this.rect(x, y, w, h);
  }

  override drawImage(_image: string, x: number, y: number, w: number, h: number): void {
    this.rect(x, y, w, h);
  }

  override drawImage2(_image: string, x: number, y: number, w: number, h: number): void {
    this.rect(x, y, w, h);
  }

  override drawHorLine(_align: LineDrawingRule, y: number, x: number, r: number, penW: number): void {
    // Allows a whole pen width on each side of y: for y = 10 and penW = 1 the range is 9 to 11.
    // `drawHorLine2` doubles the pen and gets 8 to 12.
    this.rect(x, y - penW, r - x, 2 * penW);
  }

  override drawHorLine2(align: LineDrawingRule, y: number, x: number, r: number, penW: number): void {
    this.drawHorLine(align, y, x, r, 2 * penW);
  }

  override drawVerLine(_align: LineDrawingRule, x: number, y: number, b: number, penW: number): void {
    this.rect(x - penW, y, 2 * penW, b - y);
  }

  /**
   * Only the two ends count; there is no pen width to allow for.
   */
  override DrawEmptyTableLine(x1: number, y1: number, x2: number, y2: number): void {
    this.CheckPoint(x1, y1);
    this.CheckPoint(x2, y2);
  }

  override SetTextPr(textPr: RendererTextPr): void {
    this.m_oTextPr = textPr;
  }

  override GetTextPr(): RendererTextPr | null {
    return this.m_oTextPr;
  }

  private widenByLine(share: number): void {
    // The length of the mapped x unit vector is the scale, whatever the rotation: after a quarter
    // turn `sx` alone would be about 0. A width of 3 at scale 2 with share 0.5 widens by 3. The
    // transform in force at this call is used, so it should still be the one the path was drawn
    // with.
    const { sx, shy } = this.m_oFullTransform;
    if (this.LineWidth) this.Bounds.Widen(this.LineWidth * share * Math.hypot(sx, shy));
  }

  /** Allows for the half of a stroke that lies outside its path. */
  CorrectBounds(): void {
    this.widenByLine(0.5);
  }

  /** Allows for the tips of sharp corners too. */
  CorrectBounds2(): void {
    this.widenByLine(1);
  }
}
