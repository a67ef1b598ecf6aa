import { c_oKweContentControlSpecificType as Kind } from '../../base/codes/binary/documentControls.ts';
import type { CContentControlTrack } from './CContentControlTrack.ts';
import { activeRadius, ContentControlTrack, hoverRadius, rectComboWidthPx, rectMoveWidthPx } from './controlButtons.ts';

export const PointDirection = { Left: 0, Right: 1, Up: 2, Down: 3 } as const;

/** A corner of an outline, with the ways in which the edges come and go. */
export interface CPointCC {
  readonly x: number;
  readonly y: number;
  inDir?: number;
  outDir?: number;
}

export interface FrameRect {
  X: number;
  Y: number;
  W: number;
  H: number;
}

const tolerance = 1e-5;
const isSame = (one: CPointCC | undefined, x: number, y: number): boolean =>
  one !== undefined && Math.abs(one.x - x) < tolerance && Math.abs(one.y - y) < tolerance;

/** The outline of what a control covers on a page: text on several lines has more than four corners. */
export class CPolygonCC {
  readonly points: CPointCC[] = [];
  /** The highest corner and the lowest one: the first line begins at one, the last ends at the other. */
  indexMin = 0;
  indexMax = 0;
  roundSizePx = 0;
  roundSize = 0;
  rectMoveWidth = 0;
  rectComboWidth = 0;
  wideOutlineX = 0;
  wideOutlineY = 0;
  isActive = false;
  isUseMoveRect = false;
  isCombobox = false;
  isImage = false;
  /** Pixels for a millimetre. */
  koef = 1;

  init(frame: CContentControlTrack, koef: number, indexPath: number, countPaths: number): void {
    const { type, state, isFixedForm, IsNoButtons, IsFillFormsMode } = frame;
    this.koef = koef;
    this.isActive = state === ContentControlTrack.In;
    this.isImage = type === Kind.Picture;
    const hasArrow = type === Kind.ComboBox || type === Kind.DropDownList || type === Kind.DateTime;
    const isUsable = this.isActive && !IsNoButtons;
    this.isCombobox = isUsable && hasArrow && !frame.IsNoUseButtons() && indexPath === countPaths - 1;
    this.isUseMoveRect = isUsable && !IsFillFormsMode && !isFixedForm && indexPath === 0;
    this.roundSizePx = this.isActive ? activeRadius : hoverRadius;
    this.roundSize = this.roundSizePx / koef;
    this.rectMoveWidth = rectMoveWidthPx / koef;
    this.rectComboWidth = rectComboWidthPx / koef;
    this.wideOutlineY = frame.transform ? 0 : 1 / koef;
  }

  lineTo(x: number, y: number): void {
    const { points } = this;
    if (isSame(points.at(-1), x, y) || isSame(points[0], x, y)) return;
    points.push({ x, y });
    const [top, bottom] = [points[this.indexMin]!, points[this.indexMax]!];
    if (y < top.y || (y === top.y && x < top.x)) this.indexMin = points.length - 1;
    if (y > bottom.y || (y === bottom.y && x > bottom.x)) this.indexMax = points.length - 1;
  }

  calcDirections(): void {
    const { Left, Right, Up, Down } = PointDirection;
    for (const [index, point] of this.points.entries()) {
      const next = this.points[(index + 1) % this.points.length]!;
      const [dx, dy] = [next.x - point.x, next.y - point.y];
      if (dx !== 0 && dy !== 0) continue;
      point.outDir = dy === 0 ? (dx > 0 ? Right : Left) : dy > 0 ? Down : Up;
      next.inDir = point.outDir;
    }
  }

  /** Where the arrow of a list stands: behind the last line, and as high. */
  get rectCombo(): FrameRect | null {
    const end = this.points[this.indexMax];
    if (!this.isCombobox || !end) return null;
    const above = this.points.filter(({ x, y }) => Math.abs(x - end.x) < tolerance && y < end.y - tolerance);
    const top = Math.max(...above.map(({ y }) => y));
    return Number.isFinite(top) ? { X: end.x, Y: top, W: this.rectComboWidth, H: end.y - top } : null;
  }

  /** Draws the outline, in millimetres. */
  trace(context: CanvasRenderingContext2D): void {
    const { points, roundSize } = this;
    const last = points.at(-1);
    if (!last || points.length < 3) return;
    context.moveTo((last.x + points[0]!.x) / 2, (last.y + points[0]!.y) / 2);
    for (const [index, { x, y }] of points.entries()) {
      const next = points[(index + 1) % points.length]!;
      context.arcTo(x, y, (x + next.x) / 2, (y + next.y) / 2, roundSize);
    }
    context.closePath();
  }
}
