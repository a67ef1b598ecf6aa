import { methodsOf } from '../../base/methods.ts';
import { CPolygon } from '../CPolygon.ts';
import type { LineDrawingRule } from '../constants.ts';
import type { CGraphics } from './CGraphics.ts';

/** Where the middle of a line of `width` pixels lies that stands at a pixel by a rule. */
function lineMiddle(rule: LineDrawingRule, pixel: number, width: number): number {
  if (rule === 0) return pixel + width / 2;
  if (rule === 2) return pixel + 1 - width / 2;
  return width % 2 === 0 ? pixel : pixel + 0.5;
}

/** Of the strength of a line, however thin it is. */
const palest = 0.2;

/** Browsers paint longer thin lines in two halves, with a pale pixel where these meet within it. */
const longestLine = 500;

/** Lines and rectangles that fall on whole pixels: table borders, underlines, shading. */
export const gridLines = methodsOf<CGraphics>()({
  /** The pixels of a pen width; the thinnest line has one. */
  penPixels(penW: number): number {
    const width = (this.m_dDpiX * penW) / 25.4;
    this.lineStrength = this.IsThumbnail ? Math.max(palest, Math.min(1, width)) : 1;
    return Math.trunc(width + 0.5) || 1;
  },

  /**
   * Upright lines are drawn on the grid, whether it is on or not; under a rotation a plain line is stroked. Answers
   * whether the caller has nothing left to do.
   */
  drawOffGrid(penW: number, onGrid: () => void, path: () => void): boolean {
    const isUpright = this.m_oTransform.IsIdentity2();
    if (this.m_bIntegerGrid && isUpright) return false;
    if (isUpright) {
      this.SetIntegerGrid(true);
      onGrid();
      this.SetIntegerGrid(false);
    } else {
      this.p_width(penW * 1000);
      this._s();
      path();
      this.ds();
      this._s();
    }
    return true;
  },

  leastLine(): number {
    return 25.4 / this.m_dDpiX;
  },

  /** Dashes were given in millimetres. */
  strokePixels(width: number, x0: number, y0: number, x1: number, y1: number): void {
    const context = this.m_oContext;
    const { dash } = this;
    if (dash) context.setLineDash(dash.map((length) => Math.max(1, Math.round((length * this.m_dDpiX) / 25.4))));
    const { globalAlpha } = context;
    context.globalAlpha = globalAlpha * this.lineStrength;
    context.lineWidth = width;
    context.beginPath();
    context.moveTo(x0, y0);
    // Each piece ends with a whole pixel. Dashes would begin anew.
    for (let done = longestLine; !dash && done < Math.max(x1 - x0, y1 - y0); done += longestLine) {
      const [x, y] = y0 === y1 ? [x0 + done, y0] : [x0, y0 + done];
      context.lineTo(x, y);
      context.moveTo(x, y);
    }
    context.lineTo(x1, y1);
    context.stroke();
    context.globalAlpha = globalAlpha;
    context.beginPath();
    if (dash) context.setLineDash([...dash]);
  },

  drawHorLine(align: LineDrawingRule, y: number, x: number, r: number, penW: number): void {
    const isDone = this.drawOffGrid(
      penW,
      () => this.drawHorLine(align, y, x, r, penW),
      () => {
        this._m(x, y);
        this._l(r, y);
      },
    );
    if (isDone) return;
    const width = this.penPixels(penW);
    const middle = lineMiddle(align, this.pixelY(x, y), width);
    this.m_oContext.setTransform(1, 0, 0, 1, 0, 0);
    this.strokePixels(width, this.pixelX(x, y), middle, this.pixelX(r, y) + 1, middle);
  },

  /** A double line: the same twice, with a gap as wide as a line. */
  drawHorLine2(align: LineDrawingRule, y: number, x: number, r: number, penW: number): void {
    const isDone = this.drawOffGrid(
      penW,
      () => this.drawHorLine2(align, y, x, r, penW),
      () => {
        for (const lineY of [y - penW / 2, y + 1.5 * penW]) {
          this._m(x, lineY);
          this._l(r, lineY);
        }
      },
    );
    if (isDone) return;
    const width = this.penPixels(penW);
    const pixel = this.pixelY(x, y);
    const left = this.pixelX(x, y);
    const right = this.pixelX(r, y) + 1;
    // Three widths in all: the upper line ends at the coordinate for a Top rule, and all three for a Bottom rule.
    const top = align === 0 ? pixel - width : align === 2 ? pixel + 1 - 2 * width : pixel - Math.floor(1.5 * width);
    this.strokePixels(width, left, top + width / 2, right, top + width / 2);
    this.strokePixels(width, left, top + 2.5 * width, right, top + 2.5 * width);
  },

  drawVerLine(align: LineDrawingRule, x: number, y: number, b: number, penW: number): void {
    const isDone = this.drawOffGrid(
      penW,
      () => this.drawVerLine(align, x, y, b, penW),
      () => {
        this._m(x, y);
        this._l(x, b);
      },
    );
    if (isDone) return;
    const width = this.penPixels(penW);
    const middle = lineMiddle(align, this.pixelX(x, y), width);
    this.m_oContext.setTransform(1, 0, 0, 1, 0, 0);
    this.strokePixels(width, middle, this.pixelY(x, y), middle, this.pixelY(x, b) + 1);
  },

  /**
   * A horizontal line whose ends are moved, so that it meets the vertical lines there: one that reaches out by half the
   * width of such a line ends at the same pixel.
   */
  drawHorLineExt(
    align: LineDrawingRule,
    y: number,
    x: number,
    r: number,
    penW: number,
    leftMW: number,
    rightMW: number,
  ): void {
    const isDone = this.drawOffGrid(
      penW,
      () => this.drawHorLineExt(align, y, x, r, penW, leftMW, rightMW),
      () => {
        this._m(x + leftMW, y);
        this._l(r + rightMW, y);
      },
    );
    if (isDone) return;
    const width = this.penPixels(penW);
    const middle = lineMiddle(align, this.pixelY(x, y), width);
    const leftWidth = this.penPixels(-2 * leftMW);
    const rightWidth = this.penPixels(2 * rightMW);
    const left = leftMW < 0 ? lineMiddle(1, this.pixelX(x, y), leftWidth) - leftWidth / 2 : this.pixelX(x + leftMW, y);
    const right =
      rightMW > 0 ? lineMiddle(1, this.pixelX(r, y), rightWidth) + rightWidth / 2 : this.pixelX(r + rightMW, y) + 1;
    this.m_oContext.setTransform(1, 0, 0, 1, 0, 0);
    this.strokePixels(width, left, middle, right, middle);
  },

  DrawEmptyTableLine(x1: number, y1: number, x2: number, y2: number): void {
    const isVertical = Math.abs(x1 - x2) < 1e-3;
    if (!isVertical && Math.abs(y1 - y2) >= 1e-3) return;
    const context = this.m_oContext;
    this.inPixels(() => {
      context.lineWidth = 1;
      context.setLineDash([2, 2]);
      context.beginPath();
      context.moveTo(this.pixelX(x1, y1) + 0.5, this.pixelY(x1, y1) + 0.5);
      context.lineTo(this.pixelX(x2, y2) + 0.5, this.pixelY(x2, y2) + 0.5);
      context.stroke();
      context.beginPath();
      context.setLineDash([]);
    });
  },

  rect(x: number, y: number, w: number, h: number): void {
    const context = this.m_oContext;
    context.beginPath();
    if (!this.m_bIntegerGrid) {
      context.rect(x, y, w, h);
      return;
    }
    if (this.m_oFullTransform.shx === 0 && this.m_oFullTransform.shy === 0) {
      const left = Math.trunc(this.fullX(x, y) + 0.5);
      const top = Math.trunc(this.fullY(x, y) + 0.5);
      const right = Math.trunc(this.fullX(x + w, y) + 0.5);
      const bottom = Math.trunc(this.fullY(x, y + h) + 0.5);
      context.rect(left, top, right - left, bottom - top);
      return;
    }
    context.moveTo(this.fullX(x, y), this.fullY(x, y));
    context.lineTo(this.fullX(x + w, y), this.fullY(x + w, y));
    context.lineTo(this.fullX(x + w, y + h), this.fullY(x + w, y + h));
    context.lineTo(this.fullX(x, y + h), this.fullY(x, y + h));
    context.closePath();
  },

  /** A filled rectangle with both edge pixels, so that neighbours meet without a gap. */
  TableRect(x: number, y: number, w: number, h: number): void {
    if (!this.m_bIntegerGrid) {
      this.m_oContext.fillRect(x, y, w, h);
      return;
    }
    const left = this.pixelX(x, y);
    const top = this.pixelY(x, y);
    this.m_oContext.fillRect(left, top, this.pixelX(x + w, y) - left + 1, this.pixelY(x, y + h) - top + 1);
  },

  drawPolygonByRects(
    rects: readonly { X: number; Y: number; W: number; H: number; Page: number }[],
    lineWidth: number,
    shift: number,
  ): void {
    const polygon = new CPolygon();
    polygon.fill(rects);
    for (const { Points } of polygon.GetPaths()) {
      const points = Points.map(({ X: x, Y: y }) => ({ x, y }));
      const [first] = points;
      const last = points.at(-1);
      // The outline is walked from where it began to there again.
      if (first && (first.x !== last!.x || first.y !== last!.y)) points.push(first);
      this.drawPolygon({ Points: points }, lineWidth, shift);
    }
  },

  /** The outline of a plain rectangle on whole pixels. */
  AddSmartRect(x: number, y: number, w: number, h: number, strokeWidth: number): void {
    const { shx, shy } = this.m_oFullTransform;
    if (Math.abs(shx) > 1e-3 || Math.abs(shy) > 1e-3) {
      this.ds();
      return;
    }
    const context = this.m_oContext;
    this.inPixels(() => {
      const width = this.penPixels(strokeWidth);
      const half = width % 2 === 0 ? 0 : 0.5;
      const [x0, x1] = [Math.round(this.fullX(x, y)), Math.round(this.fullX(x + w, y))];
      const [y0, y1] = [Math.round(this.fullY(x, y)), Math.round(this.fullY(x, y + h))];
      const left = Math.min(x0, x1);
      const top = Math.min(y0, y1);
      context.lineWidth = width;
      // A dash was given in millimetres.
      const dash = context.getLineDash();
      const scale = this.m_oCoordTransform.sx;
      if (dash.length > 0 && !this.m_bIntegerGrid) context.setLineDash(dash.map((length) => length * scale));
      context.beginPath();
      context.rect(left + half, top + half, Math.abs(x1 - x0), Math.abs(y1 - y0));
      context.stroke();
      context.setLineDash(dash);
    });
  },
});
