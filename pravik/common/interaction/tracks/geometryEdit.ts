import {
  boxOf,
  type Contour,
  type ContourPoint,
  contoursOf,
  geometryOf,
  isSamePoint,
  type PathLook,
  pathOf,
  splitSection,
} from '../../shapes/create/contours.ts';
import type { Point } from '../../shapes/geometry/curves.ts';
import { FORMULA_TYPE_MULT_DIV } from '../../shapes/geometry/formulas.ts';
import type { Geometry } from '../../shapes/geometry/Geometry.ts';
import type { CShape } from '../../shapes/objects/CShape.ts';
import { toFrame } from '../../shapes/objects/objectBounds.ts';
import { FrameTrack } from './frameTracks.ts';

/** The curve before a point comes in, and that behind it goes out, by a handle. */
export type HandleSide = 'before' | 'after';

/** A point of an outline. Several paths, such as a ground and the line around it, may have one at the same place. */
export interface EditPoint extends Point {
  readonly parts: readonly { readonly contour: Contour; readonly index: number }[];
}

/** The section of an outline that lies under the pointer. */
export interface SectionPlace {
  readonly contour: Contour;
  readonly index: number;
  readonly t: number;
}

interface EditedPath {
  readonly look: PathLook;
  readonly contours: Contour[];
}

const pointOf = ({ contour, index }: EditPoint['parts'][number]): ContourPoint => contour.points[index]!;
const mostSites = 32;
const whole = 100_000;

/** The outline of a shape while its points are edited. Lengths count in the shape's own frame. */
export class EditedOutline {
  readonly paths: readonly EditedPath[];
  gmEditList: readonly EditPoint[] = [];

  constructor(geometry: Geometry) {
    this.paths = geometry.pathLst.map((path) => {
      const { fill, stroke, extrusionOk } = path;
      return { look: { fill, stroke, extrusionOk }, contours: contoursOf(path) };
    });
    this.collect();
  }

  get contours(): Contour[] {
    return this.paths.flatMap(({ contours }) => contours);
  }

  /** Finds the points anew: some have come or gone. */
  private collect(): void {
    const found: (Point & { parts: { contour: Contour; index: number }[] })[] = [];
    for (const contour of this.contours)
      for (const [index, point] of contour.points.entries()) {
        const known = found.find((one) => isSamePoint(one, point));
        if (known) known.parts.push({ contour, index });
        else found.push({ x: point.x, y: point.y, parts: [{ contour, index }] });
      }
    this.gmEditList = found;
  }

  /** Where a handle of a point is; one of a straight line lies on that. */
  handleOf(point: EditPoint, side: HandleSide): Point | null {
    for (const part of point.parts) {
      const own = pointOf(part)[side];
      if (own) return own;
    }
    const { contour, index } = point.parts[0]!;
    const { points, isClosed } = contour;
    const count = points.length;
    const next = index + (side === 'after' ? 1 : -1);
    const neighbour = isClosed ? points[(next + count) % count] : points[next];
    return neighbour ? { x: point.x + (neighbour.x - point.x) / 3, y: point.y + (neighbour.y - point.y) / 3 } : null;
  }

  movePoint(at: number, x: number, y: number): void {
    const edited = this.gmEditList[at]!;
    const [dx, dy] = [x - edited.x, y - edited.y];
    Object.assign(edited, { x, y });
    for (const point of edited.parts.map(pointOf))
      for (const moved of [point, point.before, point.after])
        if (moved) {
          moved.x += dx;
          moved.y += dy;
        }
  }

  /** Bends the curves at a point. Where it ran on without a corner, it goes on doing so. */
  moveHandle(at: number, side: HandleSide, x: number, y: number): void {
    const other = side === 'before' ? 'after' : 'before';
    for (const point of this.gmEditList[at]!.parts.map(pointOf)) {
      const [own, opposite] = [point[side], point[other]];
      const isSmooth = own && opposite && isStraight(own, point, opposite);
      point[side] = { x, y };
      if (!isSmooth) continue;
      const share =
        Math.hypot(opposite.x - point.x, opposite.y - point.y) / (Math.hypot(x - point.x, y - point.y) || 1);
      point[other] = { x: point.x - (x - point.x) * share, y: point.y - (y - point.y) * share };
    }
  }

  /** Puts a point on the outline; answers its number. */
  addPoint({ contour, index, t }: SectionPlace): number {
    const added = splitSection(contour, index, t);
    this.collect();
    return this.gmEditList.findIndex((point) => isSamePoint(point, added));
  }

  /** A line keeps two points, an area three. */
  deletePoint(at: number): boolean {
    const parts = this.gmEditList[at]!.parts;
    if (parts.some(({ contour }) => contour.points.length <= (contour.isClosed ? 3 : 2))) return false;
    for (const { contour, index } of parts.toReversed()) contour.points.splice(index, 1);
    this.collect();
    return true;
  }

  /** The outline as a definition, and the box in the old frame that it fills. */
  getGeometry(): { geometry: Geometry; box: ReturnType<typeof boxOf> } {
    const box = boxOf(this.contours);
    const geometry = geometryOf(this.paths.map(({ contours, look }) => pathOf(contours, box, look)));
    const share = (value: number, length: number): string => String(Math.round((value / (length || 1)) * whole));
    for (const [index, { x, y }] of this.gmEditList.slice(0, mostSites).entries()) {
      const [nameX, nameY] = [`x${index}`, `y${index}`];
      geometry.AddGuide(nameX, FORMULA_TYPE_MULT_DIV, 'w', share(x - box.x, box.width), String(whole));
      geometry.AddGuide(nameY, FORMULA_TYPE_MULT_DIV, 'h', share(y - box.y, box.height), String(whole));
      geometry.AddCnx(wayOut(x - box.x - box.width / 2, y - box.y - box.height / 2), nameX, nameY);
    }
    return { geometry, box };
  }
}

/** The angle at which connectors leave a point, seen from the middle of its shape. */
const wayOut = (dx: number, dy: number): string =>
  String((Math.round((Math.atan2(dy, dx) * halfTurn) / Math.PI) + 2 * halfTurn) % (2 * halfTurn));
const halfTurn = 10_800_000;

function isStraight(first: Point, middle: Point, last: Point): boolean {
  const [ax, ay, bx, by] = [middle.x - first.x, middle.y - first.y, last.x - middle.x, last.y - middle.y];
  return Math.abs(ax * by - ay * bx) <= 0.02 * Math.hypot(ax, ay) * Math.hypot(bx, by) && ax * bx + ay * by > 0;
}

/** Gives a shape another outline. Its frame follows, and what was not moved stays where it is on the page. */
export class EditShapeGeometryTrack extends FrameTrack {
  constructor(
    readonly originalShape: CShape,
    private readonly outline: EditedOutline,
  ) {
    super(originalShape);
  }

  /** The outline has changed. */
  track(): void {
    const { x, y, width, height } = boxOf(this.outline.contours);
    const center = toFrame(this.originalShape.transform, x + width / 2, y + height / 2);
    const [centerX, centerY] = this.toOuter(...center);
    this.setFrame({
      ...this.before,
      x: centerX - width / 2,
      y: centerY - height / 2,
      extX: width,
      extY: height,
    });
  }

  override trackEnd(): void {
    if (!this.bIsTracked) return;
    this.originalShape.spPr!.setGeometry(this.outline.getGeometry().geometry);
    super.trackEnd();
  }
}
