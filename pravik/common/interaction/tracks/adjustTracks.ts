import type { CBoundsController } from '../../graphics/CBoundsController.ts';
import { type CMatrix, global_MatrixTransformer } from '../../graphics/CMatrix.ts';
import { CSlideBoundsChecker } from '../../graphics/CSlideBoundsChecker.ts';
import { ExecuteNoHistory } from '../../history/ExecuteNoHistory.ts';
import type { Geometry } from '../../shapes/geometry/Geometry.ts';
import type { CShape } from '../../shapes/objects/CShape.ts';
import { toFrame } from '../../shapes/objects/objectBounds.ts';
import type { AdjustedOutline } from '../../shapes/objects/shapeHits.ts';
import type { DrawingHit } from '../hits/DrawingHit.ts';
import type { CAutoshapeTrack } from '../overlay/CAutoshapeTrack.ts';
import type { DrawingTrack } from './DrawingTrack.ts';
import { CreatePenBrushForChartTrack, OverlayObject } from './OverlayObject.ts';

// Where a handle stands follows from the values of the outline by formulas, which nobody turns around: the value for a
// place is looked for. Most handles move evenly with their value, so that a few steps along the line through two tries end
// at it. The others, which go around or stop on the way, are tried at places all over their range first.

/** A value that a handle changes, within its limits. */
interface Guide {
  readonly name: string;
  readonly min: number;
  readonly max: number;
}

/** Nearer than this, in millimetres, nobody sees a difference. */
const near = 0.02;
const mostSteps = 12;
const places = 48;
const golden = (Math.sqrt(5) - 1) / 2;
/** A range that is wider has no end that a handle could reach. */
const endless = 1e8;
/** Of the room for a text. */
const sides = ['l', 't', 'r', 'b'] as const;

/** The lowest place of a function between two values. */
function lowest(from: number, to: number, ask: (value: number) => number): number {
  let [low, high] = [from, to];
  for (let step = 0; step < 24 && high - low > 1; step++) {
    const [first, second] = [high - golden * (high - low), low + golden * (high - low)];
    if (ask(first) < ask(second)) high = second;
    else low = first;
  }
  return (low + high) / 2;
}

/** Bends an outline by one of its handles. */
export class AdjustmentTrack implements DrawingTrack {
  bIsTracked = false;
  readonly geometry: Geometry;
  private readonly preview: OverlayObject;
  private readonly guides: readonly Guide[];
  private readonly outline: AdjustedOutline;
  private readonly inverse: CMatrix | null;
  private readonly adjNum: number;
  private readonly isPolar: boolean;

  constructor(
    readonly originalObject: CShape,
    { index, isPolar, isWarp }: Pick<DrawingHit, 'index' | 'isPolar' | 'isWarp'>,
  ) {
    this.adjNum = index;
    this.isPolar = isPolar === true;
    this.outline = originalObject.getAdjustedOutlines().find((outline) => outline.isWarp === (isWarp === true))!;
    const { geometry, width, height, matrix } = this.outline;
    this.inverse = global_MatrixTransformer.Invert(matrix);
    this.geometry = ExecuteNoHistory(() => geometry.createDuplicate(), null, []);
    const { brush, pen } = isWarp ? { brush: null, pen: CreatePenBrushForChartTrack().pen } : originalObject;
    this.preview = new OverlayObject(this.geometry, width, height, brush, pen, matrix);
    this.guides = this.findGuides();
  }

  private findGuides(): Guide[] {
    const { geometry, adjNum } = this;
    const ends = this.isPolar
      ? geometry.ahPolarLst
          .slice(adjNum, adjNum + 1)
          .flatMap((one) => [
            [one.gdRefR, one.minR, one.maxR] as const,
            [one.gdRefAng, one.minAng, one.maxAng] as const,
          ])
      : geometry.ahXYLst
          .slice(adjNum, adjNum + 1)
          .flatMap((one) => [[one.gdRefX, one.minX, one.maxX] as const, [one.gdRefY, one.minY, one.maxY] as const]);
    return ends.flatMap(([name, one, other]) => {
      if (!name || !Number.isFinite(one) || !Number.isFinite(other)) return [];
      return [{ name, min: Math.min(one, other), max: Math.max(one, other) }];
    });
  }

  private valueOf({ name }: Guide): number {
    return this.geometry.gdLst[name] ?? 0;
  }

  /** Where the handle stands with a value. */
  private placeWith({ name }: Guide, value: number): readonly [x: number, y: number] {
    const { geometry, adjNum } = this;
    const { width, height } = this.outline;
    geometry.setAdjustNumber(name, String(Math.round(value)));
    geometry.Recalculate(width, height);
    const { posX, posY } = (this.isPolar ? geometry.ahPolarLst : geometry.ahXYLst)[adjNum]!;
    return [posX, posY];
  }

  /** Sets a value so that the handle comes as near to a point as this value can bring it. */
  private solve(guide: Guide, x: number, y: number): void {
    const { min, max } = guide;
    const within = (value: number): number => Math.min(max, Math.max(min, value));
    const distance = (value: number): number => {
      const [posX, posY] = this.placeWith(guide, value);
      return Math.hypot(posX - x, posY - y);
    };
    let best = within(this.valueOf(guide));
    let least = distance(best);
    const tryOut = (value: number): void => {
      const found = distance(value);
      if (!(found < least)) return;
      best = value;
      least = found;
    };
    const stride = Math.max(1, Math.min(1000, (max - min) / 100));
    for (let step = 0; step < mostSteps; step++) {
      const from = best;
      const other = from + stride <= max ? from + stride : from - stride;
      const [x0, y0] = this.placeWith(guide, from);
      const [x1, y1] = this.placeWith(guide, other);
      const [wayX, wayY] = [(x1 - x0) / (other - from), (y1 - y0) / (other - from)];
      const way = wayX * wayX + wayY * wayY;
      if (!(way > 0)) break;
      const next = within(from + ((x - x0) * wayX + (y - y0) * wayY) / way);
      tryOut(next);
      if (best === from || Math.abs(best - from) < 1) break;
    }
    if (least > near && max - min < endless) {
      const part = (max - min) / places;
      for (let index = 0; index <= places; index++) tryOut(min + index * part);
      tryOut(lowest(within(best - part), within(best + part), distance));
    }
    this.placeWith(guide, best);
  }

  track(x: number, y: number): void {
    if (!this.inverse) return;
    const point = toFrame(this.inverse, x, y);
    // Each of the two values may move the handle both ways.
    for (let round = 0; round < Math.min(2, this.guides.length); round++)
      for (const guide of this.guides) this.solve(guide, ...point);
    this.bIsTracked = true;
  }

  draw(painter: CAutoshapeTrack): void {
    this.preview.draw(painter.Graphics);
    const { posX, posY } = (this.isPolar ? this.geometry.ahPolarLst : this.geometry.ahXYLst)[this.adjNum]!;
    painter.DrawAdjustment(this.outline.matrix, posX, posY, this.outline.isWarp);
  }

  getBounds(): CBoundsController {
    const checker = new CSlideBoundsChecker();
    this.preview.draw(checker);
    return checker.Bounds;
  }

  trackEnd(): void {
    if (!this.bIsTracked) return;
    const { originalObject: shape, geometry, outline } = this;
    const change = (): Geometry => {
      const changed = outline.geometry.createDuplicate();
      for (const { name } of this.guides) changed.setAdjValue(name, String(Math.round(geometry.gdLst[name] ?? 0)));
      return changed;
    };
    if (outline.isWarp) {
      const warp = ExecuteNoHistory(change, null, []);
      shape.changeBodyPr((bodyPr) => {
        bodyPr.prstTxWarp = warp;
      });
      return;
    }
    const result = change();
    if (!shape.spPr) shape.needXfrm();
    shape.spPr!.setGeometry(result);
    const hasOtherRoom = sides.some((side) => Math.abs(geometry.rect[side] - outline.geometry.rect[side]) > near);
    if (hasOtherRoom) shape.fitToOutline();
  }
}
