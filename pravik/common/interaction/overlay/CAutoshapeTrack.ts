import { editor, g_fontManager } from '../../base/globals.ts';
import type { CMatrix } from '../../graphics/CMatrix.ts';
import { CGraphics } from '../../graphics/canvas/CGraphics.ts';
import { g_comment_image, g_comment_image_offsets, OverlayRasterIcons } from '../../graphics/canvas/markIcons.ts';
import { TRACK_CIRCLE_RADIUS } from '../../graphics/constants.ts';
import type { CGraphicObjectBase } from '../../shapes/objects/CGraphicObjectBase.ts';
import { CheckObjectLine } from '../../shapes/objects/objectBounds.ts';
import { handlesOf, rotateHandle } from '../handles.ts';

/** From corner to corner, in pixels. */
export const TRACK_ADJUSTMENT_SIZE = 10;
export const TRACK_WRAPPOINTS_SIZE = 6;
const partGrip = 6;

/** Pictures of buttons are drawn for a square of this side. */
const iconRoom = 20;

const frameColor = '#4d7399';
const guideColor = '#8a8a8a';
const buttonUnderPointer = 'rgba(214,226,240,0.96)';
const gridColor = 'rgba(128,128,128,0.8)';
/** In pixels of the view. */
const leastGridStep = 12;
const previewAlpha = 0.5;
const flagAnswered = 2;
const flagOwn = 1;

/** A page on the screen: its corner and its size in pixels of the view, and its size in millimetres. */
export interface OverlayPage {
  readonly left: number;
  readonly top: number;
  readonly width: number;
  readonly height: number;
  readonly Width: number;
  readonly Height: number;
}

type Place = readonly [x: number, y: number];

/**
 * Paints over a page what is selected and what is being dragged. Places are millimetres of the page, or of a drawing with
 * the matrix that leads from there to the page; handles and lines keep their size on the screen at any zoom.
 */
export class CAutoshapeTrack {
  private renderer: CGraphics | null = null;
  private readonly scale: number;

  constructor(
    readonly m_oContext: CanvasRenderingContext2D,
    readonly PageIndex: number,
    private readonly page: OverlayPage,
    /** Pixels of the screen for one of the view. */
    readonly ratio: number,
  ) {
    this.scale = (page.width * ratio) / page.Width;
  }

  /** Paints previews, which let the page show through. */
  get Graphics(): CGraphics {
    if (this.renderer) return this.renderer;
    const { page, ratio } = this;
    const graphics = new CGraphics();
    graphics.init(this.m_oContext, page.width * ratio, page.height * ratio, page.Width, page.Height);
    graphics.m_oFontManager = g_fontManager;
    graphics.m_oCoordTransform.tx = page.left * ratio;
    graphics.m_oCoordTransform.ty = page.top * ratio;
    graphics.put_GlobalAlpha(true, previewAlpha);
    this.renderer = graphics;
    return graphics;
  }

  /** Pixels of the view for a millimetre of the page. */
  get pixelsPerMM(): number {
    return this.page.width / this.page.Width;
  }

  /** A place as pixels of the screen. */
  toScreen(matrix: CMatrix | null, x: number, y: number): Place {
    const { page, ratio, scale } = this;
    const [px, py] = matrix ? [matrix.TransformPointX(x, y), matrix.TransformPointY(x, y)] : [x, y];
    return [Math.trunc(page.left * ratio + px * scale), Math.trunc(page.top * ratio + py * scale)];
  }

  /** Paints in pixels of the screen, whatever was set before. */
  private inPixels(paint: (context: CanvasRenderingContext2D) => void): void {
    const context = this.m_oContext;
    context.save();
    context.setTransform(1, 0, 0, 1, 0, 0);
    context.globalAlpha = 1;
    context.lineWidth = Math.round(this.ratio);
    context.beginPath();
    paint(context);
    context.restore();
  }

  private trace(context: CanvasRenderingContext2D, places: readonly Place[], isClosed: boolean): void {
    const half = 0.5 * Math.round(this.ratio);
    context.beginPath();
    for (const [x, y] of places) context.lineTo(x + half, y + half);
    if (isClosed) context.closePath();
  }

  // What is selected

  /** The frame of a drawing, with its handles unless it only shows where they would be. */
  DrawTrack(drawing: CGraphicObjectBase, isDashed: boolean, hasHandles = true): void {
    const { extX, extY, transform } = drawing;
    const { ratio } = this;
    this.inPixels((context) => {
      context.strokeStyle = frameColor;
      context.fillStyle = '#ffffff';
      if (!CheckObjectLine(drawing)) {
        const corners = [
          [0, 0],
          [extX, 0],
          [extX, extY],
          [0, extY],
        ] as const;
        this.trace(
          context,
          corners.map(([x, y]) => this.toScreen(transform, x, y)),
          true,
        );
        if (isDashed) context.setLineDash([4 * ratio, 3 * ratio]);
        context.stroke();
        context.setLineDash([]);
      }
      if (!hasHandles) return;
      const handles = handlesOf(drawing);
      const turning = handles.find(({ index }) => index === rotateHandle);
      if (turning) {
        const ends = [this.toScreen(transform, extX / 2, 0), this.toScreen(null, turning.x, turning.y)];
        this.trace(context, ends, false);
        context.stroke();
      }
      for (const { x, y } of handles) {
        const [px, py] = this.toScreen(null, x, y);
        context.beginPath();
        context.arc(px, py, TRACK_CIRCLE_RADIUS * ratio, 0, 2 * Math.PI);
        context.fill();
        context.stroke();
      }
    });
  }

  /** What is selected within a drawing: frames around parts, and points of lines. */
  drawParts(
    matrix: CMatrix | null,
    boxes: readonly { readonly x: number; readonly y: number; readonly w: number; readonly h: number }[],
    points: readonly Place[],
  ): void {
    const grip = (partGrip * this.ratio) / 2;
    this.inPixels((context) => {
      context.strokeStyle = frameColor;
      context.fillStyle = '#ffffff';
      const corners = boxes.map(({ x, y, w, h }): Place[] => [
        [x, y],
        [x + w, y],
        [x + w, y + h],
        [x, y + h],
      ]);
      for (const places of corners) {
        this.trace(
          context,
          places.map(([x, y]) => this.toScreen(matrix, x, y)),
          true,
        );
        context.stroke();
      }
      for (const [x, y] of [...corners.flat(), ...points]) {
        const [px, py] = this.toScreen(matrix, x, y);
        context.beginPath();
        context.rect(px - grip, py - grip, 2 * grip, 2 * grip);
        context.fill();
        context.stroke();
      }
    });
  }

  /** The handle that changes an outline, or bends a text. */
  DrawAdjustment(matrix: CMatrix | null, x: number, y: number, isTextWarp: boolean): void {
    const [cx, cy] = this.toScreen(matrix, x, y);
    const reach = (TRACK_ADJUSTMENT_SIZE * this.ratio) / 2;
    this.inPixels((context) => {
      context.moveTo(cx - reach, cy);
      context.lineTo(cx, cy - reach);
      context.lineTo(cx + reach, cy);
      context.lineTo(cx, cy + reach);
      context.closePath();
      context.fillStyle = isTextWarp ? '#F888FF' : '#FDF54A';
      context.strokeStyle = '#4D7399';
      context.fill();
      context.stroke();
    });
  }

  // Outlines and points

  /** An outline through points that can be dragged; a single point is a connection site. */
  DrawEditWrapPointsPolygon(points: readonly { x: number; y: number }[], matrix: CMatrix | null): void {
    if (!points.length) return;
    const places = points.map(({ x, y }) => this.toScreen(matrix, x, y));
    const side = Math.round(TRACK_WRAPPOINTS_SIZE * this.ratio);
    this.inPixels((context) => {
      context.strokeStyle = '#FF0000';
      this.trace(context, places, true);
      context.stroke();
      context.beginPath();
      const half = 0.5 * Math.round(this.ratio) - Math.trunc(side / 2);
      for (const [x, y] of places) context.rect(x + half, y + half, side, side);
      context.fillStyle = '#000000';
      context.strokeStyle = '#FFFFFF';
      context.fill();
      context.stroke();
    });
  }

  /** The sections of an outline beside the point that is being dragged. */
  DrawEditWrapPointsTrackLines(points: readonly { x: number; y: number }[], matrix: CMatrix | null): void {
    if (!points.length) return;
    const places = points.map(({ x, y }) => this.toScreen(matrix, x, y));
    this.inPixels((context) => {
      this.trace(context, places, false);
      context.strokeStyle = '#FFFFFF';
      context.stroke();
      context.setLineDash([4, 4]);
      context.strokeStyle = '#000000';
      context.stroke();
    });
  }

  // Lines and frames across the page

  /** The frame with which the mouse selects. */
  DrawTrackSelectShapes(x: number, y: number, w: number, h: number): void {
    const [x1, y1] = this.toScreen(null, Math.min(x, x + w), Math.min(y, y + h));
    const [x2, y2] = this.toScreen(null, Math.max(x, x + w), Math.max(y, y + h));
    const half = 0.5 * Math.round(this.ratio);
    this.inPixels((context) => {
      context.globalAlpha = previewAlpha;
      context.fillStyle = 'rgba(51,102,204,255)';
      context.strokeStyle = '#9ADBFE';
      context.lineWidth = 1;
      context.fillRect(x1, y1, x2 - x1, y2 - y1);
      context.strokeRect(x1 - half, y1 - half, x2 - x1 + 1, y2 - y1 + 1);
    });
  }

  /** A dotted line down the page, at which something stops. */
  DrawVerAnchor(x: number): void {
    const { Height } = this.page;
    this.dot(this.toScreen(null, x, 0), this.toScreen(null, x, Height));
  }
  DrawHorAnchor(y: number): void {
    const { Width } = this.page;
    this.dot(this.toScreen(null, 0, y), this.toScreen(null, Width, y));
  }
  private dot(from: Place, to: Place): void {
    const width = Math.round(this.ratio);
    this.inPixels((context) => {
      this.trace(context, [from, to], false);
      context.setLineDash([2 * width, 2 * width]);
      context.strokeStyle = '#FF0000';
      context.stroke();
    });
  }

  /** A line across the page that people put drawings in order with. */
  drawGuide(isHorizontal: boolean, place: number): void {
    const { Width, Height } = this.page;
    const width = Math.round(this.ratio);
    const [from, to] = isHorizontal
      ? [this.toScreen(null, 0, place), this.toScreen(null, Width, place)]
      : [this.toScreen(null, place, 0), this.toScreen(null, place, Height)];
    this.inPixels((context) => {
      this.trace(context, [from, to], false);
      context.setLineDash([6 * width, 4 * width]);
      context.strokeStyle = guideColor;
      context.stroke();
    });
  }

  /** The places where the lines of a grid cross. Where these lie close together, only some are shown. */
  drawGrid(spacing: number): void {
    const { page, scale } = this;
    const dot = Math.round(this.ratio);
    const step = spacing * Math.max(1, Math.ceil((leastGridStep * this.ratio) / (spacing * scale)));
    this.inPixels((context) => {
      context.fillStyle = gridColor;
      for (let y = step; y < page.Height; y += step)
        for (let x = step; x < page.Width; x += step) context.rect(...this.toScreen(null, x, y), dot, dot);
      context.fill();
    });
  }

  // Icons

  /** A button with a picture of lines. Its corner counts in pixels of the view from a place of the page. */
  drawButton([x, y]: Place, [dx, dy]: Place, size: number, icon: string, iconSize: number, isOver: boolean): void {
    const { ratio } = this;
    const [left, top] = this.toScreen(null, x, y);
    this.inPixels((context) => {
      context.translate(left + Math.round(dx * ratio), top + Math.round(dy * ratio));
      context.roundRect(0.5, 0.5, size * ratio, size * ratio, 6 * ratio);
      context.fillStyle = isOver ? buttonUnderPointer : 'rgba(255,255,255,0.92)';
      context.strokeStyle = isOver ? frameColor : guideColor;
      context.fill();
      context.stroke();
      const [margin, scale] = [((size - iconSize) / 2) * ratio, (iconSize * ratio) / iconRoom];
      context.translate(margin, margin);
      context.scale(scale, scale);
      context.lineWidth = 1.2;
      context.lineCap = 'round';
      context.lineJoin = 'round';
      context.strokeStyle = frameColor;
      context.stroke(new Path2D(icon));
    });
  }

  /** The anchor of a floating drawing, beside the paragraph that it hangs from. */
  drawFlowAnchor(x: number, y: number): void {
    const icon = editor?.ShowParaMarks ? OverlayRasterIcons.Anchor.get() : null;
    if (!icon) return;
    const [left, top] = this.toScreen(null, x, y);
    const { ratio } = this;
    const [width, height] = [Math.round(13 * ratio), Math.round(15 * ratio)];
    this.inPixels((context) => context.drawImage(icon, left - Math.round(8 * ratio), top, width, height));
  }

  /** The icon of a slide's comment while it is dragged. */
  DrawPresentationComment(type: number, x: number, y: number): void {
    const sprite = g_comment_image.get();
    if (!sprite) return;
    const [left, top, width, height] = g_comment_image_offsets[(type & flagAnswered) + (type & flagOwn)]!;
    const [px, py] = this.toScreen(null, x, y);
    const { ratio } = this;
    this.inPixels((context) => {
      context.globalAlpha = previewAlpha;
      context.drawImage(sprite, left, top, width, height, px, py, width * ratio, height * ratio);
    });
  }
}
