import { CMatrix } from '#pravik/common/graphics/CMatrix.ts';
import { matrixOf, product } from '../../drawing/matrix.ts';
import { Path } from '../../drawing/Path.ts';
import {
  type Clip,
  type HatchPaint,
  LineCap,
  LineJoin,
  type Paint,
  type Pen,
  type Picture,
  type SolidPaint,
  type Surface,
  type TextFont,
} from '../../drawing/Surface.ts';
import { hatchMask } from './hatches.ts';
import { symbolToUnicode } from './symbolFont.ts';

/** A drawing object that a metafile makes and selects. */
export type GdiObject =
  | { kind: 'pen'; style: number; width: number; color: number; dash?: readonly number[]; isCosmetic: boolean }
  | { kind: 'brush'; paint: 'none' }
  | { kind: 'brush'; paint: 'solid'; color: number }
  | { kind: 'brush'; paint: 'hatch'; color: number; hatch: number }
  | { kind: 'brush'; paint: 'picture'; picture: Picture | undefined; columns: number; rows: number }
  | GdiFont
  | { kind: 'other' };

export interface GdiFont {
  kind: 'font';
  /** The height of the letters' cell, or that of the em square where it is negative. */
  height: number;
  /** Tenths of a degree, counter-clockwise. */
  escapement: number;
  weight: number;
  isItalic: boolean;
  isUnderlined: boolean;
  isStruckOut: boolean;
  charset: number;
  name: string;
}

type GdiPen = Extract<GdiObject, { kind: 'pen' }>;
type GdiBrush = Extract<GdiObject, { kind: 'brush' }>;

const PenStyle = { Null: 5, UserStyle: 7, Mask: 15 } as const;
/** Dashes and gaps by pen style, in pen widths. */
const dashes: Record<number, readonly number[]> = {
  1: [3, 1],
  2: [1, 1],
  3: [3, 1, 1, 1],
  4: [3, 1, 1, 1, 1, 1],
  8: [1, 1],
};

const MapMode = {
  Text: 1,
  LoMetric: 2,
  HiMetric: 3,
  LoEnglish: 4,
  HiEnglish: 5,
  Twips: 6,
  Isotropic: 7,
  Anisotropic: 8,
};
/** Millimetres of a unit in the modes that have a fixed one. */
const unitSizes: Record<number, number> = { 2: 0.1, 3: 0.01, 4: 0.254, 5: 0.0254, 6: 25.4 / 1440 };

export const TextAlign = { UpdatePosition: 1, Right: 2, Center: 6, Bottom: 8, Baseline: 24, RightToLeft: 256 } as const;

const symbolCharset = 2;

interface Point {
  x: number;
  y: number;
}

/** All that a metafile sets and that saving keeps. */
class GdiState {
  world = new CMatrix();
  mapMode = MapMode.Text;
  windowOrigin: Point = { x: 0, y: 0 };
  windowSize: Point = { x: 1, y: 1 };
  viewOrigin: Point = { x: 0, y: 0 };
  viewSize: Point = { x: 1, y: 1 };
  pen: GdiPen = { kind: 'pen', style: 0, width: 0, color: 0, isCosmetic: true };
  brush: GdiBrush = { kind: 'brush', paint: 'solid', color: 0xffffff };
  font: GdiFont = {
    kind: 'font',
    height: -12,
    escapement: 0,
    weight: 400,
    isItalic: false,
    isUnderlined: false,
    isStruckOut: false,
    charset: 0,
    name: 'Arial',
  };
  textColor = 0;
  backColor = 0xffffff;
  isOpaque = true;
  isWinding = false;
  textAlign = 0;
  /** Space added between characters. */
  characterExtra = 0;
  x = 0;
  y = 0;
  rasterOperation = 13;
  miterLimit = 10;
  isClockwise = false;
  clips: Clip | null = null;

  copy(): GdiState {
    return Object.assign(new GdiState(), this, { world: this.world.CreateDublicate() });
  }
}

const solid = (color: number): SolidPaint => ({ kind: 'solid', color, alpha: 1 });

/**
 * The device on which metafiles draw: windows and viewports, pens, brushes, fonts, paths, clips. Colours are
 * red·65536 + green·256 + blue.
 */
export class GdiContext {
  state = new GdiState();
  private readonly saved: GdiState[] = [];
  /** The path that is being recorded, and the one that was recorded last. */
  private recording: Path | null = null;
  private recorded = new Path();
  /** The clips of the picture itself, which no metafile lifts. */
  private readonly outerClips: Clip | null;

  constructor(
    readonly surface: Surface,
    /** From device units to those of the surface. */
    private readonly device: CMatrix,
    /** Device units in a millimetre. */
    private readonly density: Point,
  ) {
    this.outerClips = surface.clips;
    this.state.clips = surface.clips;
  }

  // Transforms

  /** From logical coordinates to those of the device. */
  get logicalToDevice(): CMatrix {
    const { world, mapMode, windowOrigin, windowSize, viewOrigin, viewSize } = this.state;
    let scaleX = 1;
    let scaleY = 1;
    const unit = unitSizes[mapMode];
    if (unit !== undefined) {
      scaleX = unit * this.density.x;
      scaleY = -unit * this.density.y;
    } else if (mapMode === MapMode.Isotropic || mapMode === MapMode.Anisotropic) {
      scaleX = viewSize.x / (windowSize.x || 1);
      scaleY = viewSize.y / (windowSize.y || 1);
      if (mapMode === MapMode.Isotropic) {
        const scale = Math.min(Math.abs(scaleX), Math.abs(scaleY));
        scaleX = scale * Math.sign(scaleX);
        scaleY = scale * Math.sign(scaleY);
      }
    }
    const page = matrixOf(
      scaleX,
      0,
      0,
      scaleY,
      viewOrigin.x - windowOrigin.x * scaleX,
      viewOrigin.y - windowOrigin.y * scaleY,
    );
    return product(world, page);
  }

  /** Brings the surface to the current coordinates. Whoever changes the mapping calls it. */
  updateTransform(): void {
    this.surface.transform = product(this.logicalToDevice, this.device);
  }

  /** Goes on after others have drawn on the surface. */
  resume(): void {
    this.surface.clips = this.state.clips;
    this.updateTransform();
  }

  /** Sets the mapping where only the two sizes that belong together say it. */
  change(change: Partial<GdiState>): void {
    Object.assign(this.state, change);
    this.updateTransform();
  }

  save(): void {
    // A metafile that saves without end gets no more memory for it.
    if (this.saved.length < 1000) this.saved.push(this.state.copy());
  }

  /** Goes back to a saved state: one of those before (negative) or one by its number. */
  restore(which: number): void {
    const index = which < 0 ? this.saved.length + which : which - 1;
    const state = this.saved[index];
    if (!state) return;
    this.saved.length = index;
    this.state = state;
    this.resume();
  }

  select(object: GdiObject | undefined): void {
    if (object?.kind === 'pen') this.state.pen = object;
    else if (object?.kind === 'brush') this.state.brush = object;
    else if (object?.kind === 'font') this.state.font = object;
  }

  // Pens and brushes

  private get pen(): Pen | undefined {
    const { pen, miterLimit, rasterOperation } = this.state;
    const style = pen.style & PenStyle.Mask;
    if (style === PenStyle.Null || rasterOperation === 11) return undefined;
    const { sx, shy, shx, sy } = this.logicalToDevice;
    const scale = Math.sqrt(Math.abs(sx * sy - shx * shy)) || 1;
    // No line is thinner than a unit of the device.
    const width = pen.isCosmetic ? 1 / scale : Math.max(pen.width, 1 / scale);
    const dash = style === PenStyle.UserStyle ? pen.dash : dashes[style]?.map((length) => length * width);
    const cap = (pen.style >> 8) & 15;
    const join = (pen.style >> 12) & 15;
    return {
      paint: this.operated(solid(pen.color)),
      width,
      dash: dash ?? null,
      cap:
        dash && width <= 2 / scale
          ? LineCap.Flat
          : cap === 0
            ? LineCap.Round
            : cap === 1
              ? LineCap.Square
              : LineCap.Flat,
      join: join === 0 ? LineJoin.Round : join === 1 ? LineJoin.Bevel : LineJoin.Miter,
      miterLimit,
    };
  }

  /** The operations that need nothing of what lies below: black, white, the rest draws its colour. */
  private operated<T extends Paint>(paint: T): T | SolidPaint {
    const { rasterOperation } = this.state;
    if (rasterOperation === 1) return solid(0);
    return rasterOperation === 16 ? solid(0xffffff) : paint;
  }

  get brushPaint(): Paint | undefined {
    const { brush, backColor, isOpaque, rasterOperation } = this.state;
    if (brush.paint === 'none' || rasterOperation === 11) return undefined;
    if (brush.paint === 'solid') return this.operated(solid(brush.color));
    const { sx, shy } = this.logicalToDevice;
    const pixel = 1 / (Math.hypot(sx, shy) || 1);
    if (brush.paint === 'picture') {
      if (!brush.picture) return undefined;
      const [w, h] = [brush.columns * pixel, brush.rows * pixel];
      const place = { x: 0, y: 0, w, h, mirrorX: false, mirrorY: false, isTiled: true, alpha: 1 };
      return { kind: 'picture', picture: brush.picture, ...place };
    }
    const second = { ...solid(backColor), alpha: isOpaque ? 1 : 0 };
    const mask = hatchMask(brush.hatch);
    return { kind: 'hatch', mask, pixel, first: solid(brush.color), second } satisfies HatchPaint;
  }

  // Figures

  /** Draws a figure, or adds it to the path that is being recorded. */
  draw(path: Path, isFilled: boolean, isStroked = true): void {
    if (this.recording) {
      this.recording.append(path);
      return;
    }
    const brush = isFilled ? this.brushPaint : undefined;
    if (brush) this.surface.fill(path, brush, !this.state.isWinding);
    const pen = isStroked ? this.pen : undefined;
    if (pen) this.surface.stroke(path, pen);
  }

  moveTo(x: number, y: number): void {
    this.state.x = x;
    this.state.y = y;
    this.recording?.moveTo(x, y);
  }

  /** Draws from the current position on and leaves it at the end. */
  drawFromPosition(build: (path: Path) => void): void {
    const { state, recording } = this;
    const { x, y } = state;
    const path = new Path().moveTo(x, y);
    build(path);
    state.x = path.points.at(-2)!;
    state.y = path.points.at(-1)!;
    if (!recording) {
      this.draw(path, false);
      return;
    }
    // The recorded path goes on where it stands.
    if (recording.isEmpty) recording.moveTo(x, y);
    path.steps.shift();
    path.points.splice(0, 2);
    recording.append(path);
  }

  /** A part of the ellipse in a box, between the rays through two points. */
  arc(
    box: readonly number[],
    start: Point,
    end: Point,
  ): { cx: number; cy: number; rx: number; ry: number; from: number; sweep: number } {
    const [left, top, right, bottom] = box as [number, number, number, number];
    const [cx, cy] = [(left + right) / 2, (top + bottom) / 2];
    const [rx, ry] = [Math.abs(right - left) / 2 || 1e-6, Math.abs(bottom - top) / 2 || 1e-6];
    const from = Math.atan2((start.y - cy) / ry, (start.x - cx) / rx);
    let sweep = Math.atan2((end.y - cy) / ry, (end.x - cx) / rx) - from;
    const { sx, shy, shx, sy } = this.logicalToDevice;
    // The direction is that seen on the device, whose y axis points down.
    const isRising = this.state.isClockwise === sx * sy - shx * shy > 0;
    if (isRising && sweep <= 1e-9) sweep += 2 * Math.PI;
    if (!isRising && sweep >= -1e-9) sweep -= 2 * Math.PI;
    return { cx, cy, rx, ry, from, sweep };
  }

  // Recorded paths

  beginPath(): void {
    this.recording = new Path();
  }

  endPath(): void {
    this.recorded = this.recording ?? new Path();
    this.recording = null;
  }

  closeFigure(): void {
    this.recording?.close();
  }

  abortPath(): void {
    this.recording = null;
    this.recorded = new Path();
  }

  drawRecorded(isFilled: boolean, isStroked: boolean): void {
    if (this.recording) this.endPath();
    const path = this.recorded;
    this.recorded = new Path();
    this.draw(path, isFilled, isStroked);
  }

  clipToRecorded(mode: number): void {
    if (this.recording) this.endPath();
    this.clip(this.recorded, mode);
    this.recorded = new Path();
  }

  // Clips

  /** Adds a clip (mode 1), or puts it in place of all others (5). What would widen the clip leaves it. */
  clip(path: Path | null, mode: number): void {
    const { surface, state } = this;
    if (mode === 5) surface.clips = this.outerClips;
    if (path && (mode === 1 || mode === 5)) surface.clip(path, !state.isWinding);
    state.clips = surface.clips;
  }

  /** Takes a rectangle out of what can be drawn on. */
  excludeRectangle(x: number, y: number, w: number, h: number): void {
    const far = 1e5;
    const path = new Path().rectangle(x - far, y - far, w + 2 * far, h + 2 * far).rectangle(x, y, w, h);
    this.surface.clip(path, true);
    this.state.clips = this.surface.clips;
  }

  // Text

  /**
   * Draws a text at a point, or at the current position. Text stands upright on the device however its axes run, so it is
   * set in device units; `advances` are logical ones.
   */
  drawText(text: string, x: number, y: number, advances?: readonly number[], box?: readonly number[]): void {
    const { state, surface } = this;
    const { font, textAlign, characterExtra } = state;
    const isAtPosition = (textAlign & TextAlign.UpdatePosition) !== 0;
    const origin = isAtPosition ? { x: state.x, y: state.y } : { x, y };
    const matrix = this.logicalToDevice;
    const [along, across] = [Math.hypot(matrix.sx, matrix.shy), Math.hypot(matrix.shx, matrix.sy)];
    const wanted: TextFont = { name: font.name, size: 1, bold: font.weight >= 600, italic: font.isItalic };
    const { ascent, descent } = surface.metricsOf(wanted);
    const height = (Math.abs(font.height) || 12) * across;
    const size = font.height > 0 ? height / (ascent + descent) : height;
    const textFont = { ...wanted, size };
    const isSymbol = font.charset === symbolCharset || /^symbol$/i.test(font.name);
    const shown = isSymbol ? symbolToUnicode(font.name, text) : text;

    let steps = advances?.map((advance) => advance * along);
    if (!steps && characterExtra) {
      steps = Array.from(shown, (letter) => surface.measureText(letter, textFont) + characterExtra * along);
    }
    const width = steps
      ? steps.slice(0, shown.length).reduce((sum, step) => sum + step, 0)
      : surface.measureText(shown, textFont);
    const horizontal = textAlign & TextAlign.Center;
    const shiftX = horizontal === TextAlign.Center ? -width / 2 : horizontal === TextAlign.Right ? -width : 0;
    const vertical = textAlign & TextAlign.Baseline;
    const shiftY =
      vertical === TextAlign.Baseline ? 0 : vertical === TextAlign.Bottom ? -descent * size : ascent * size;

    const turn = Math.atan2(state.world.shy, state.world.sx) - (font.escapement / 1800) * Math.PI;
    const [cos, sin] = [Math.cos(turn), Math.sin(turn)];
    const place = matrixOf(
      cos,
      sin,
      -sin,
      cos,
      matrix.TransformPointX(origin.x, origin.y),
      matrix.TransformPointY(origin.x, origin.y),
    );
    const before = surface.transform;
    if (box) this.fillBox(box);
    surface.transform = product(place, this.device);
    const paint = solid(state.textColor);
    if (state.isOpaque && !box) {
      const back = new Path().rectangle(shiftX, shiftY - ascent * size, width, (ascent + descent) * size);
      surface.fill(back, solid(state.backColor));
    }
    surface.drawText(shown, shiftX, shiftY, textFont, paint, steps);
    const line = (at: number): void =>
      surface.fill(new Path().rectangle(shiftX, shiftY + at * size, width, size * 0.06), paint);
    if (font.isUnderlined) line(0.1);
    if (font.isStruckOut) line(-0.28);
    surface.transform = before;
    if (isAtPosition)
      state.x = origin.x + (horizontal === 0 ? width / along : horizontal === TextAlign.Right ? -width / along : 0);
  }

  private fillBox([left, top, right, bottom]: readonly number[]): void {
    const path = new Path().rectangle(left!, top!, right! - left!, bottom! - top!);
    this.surface.fill(path, solid(this.state.backColor));
  }
}
