import { CBoundsController } from '../../common/graphics/CBoundsController.ts';
import { CMatrix } from '../../common/graphics/CMatrix.ts';
import { type ArrayWrapPoint, CPolygonPoint, type CWrapPolygon, type OutlinedObject } from './CWrapPolygon.ts';

// The user edits the outline that text follows: a drag moves one of its points, or adds one to a section.

/** The selected object; its parent is the drawing in text that has the outline. */
export interface EditedObject extends OutlinedObject {
  readonly selectStartPage: number;
  readonly parent: { readonly wrappingPolygon: CWrapPolygon; setWrapOutline(points: ArrayWrapPoint): void };
}

/** The painter of the overlay, as these tracks use it. */
export interface TrackLinesPainter {
  SetCurrentPage?(page: number): void;
  DrawEditWrapPointsTrackLines(points: readonly { x: number; y: number }[], matrix: CMatrix): void;
}

abstract class WrapPointTrack<Edited extends EditedObject> {
  readonly matrix = new CMatrix();
  readonly pageIndex: number;
  bIsTracked = false;
  /** The neighbours of the point in hand. */
  abstract readonly neighbours: readonly [CPolygonPoint, CPolygonPoint];
  protected abstract readonly moved: { x: number | null; y: number | null };

  constructor(readonly originalObject: Edited) {
    this.pageIndex = originalObject.selectStartPage;
  }

  protected get polygon(): CWrapPolygon {
    return this.originalObject.parent.wrappingPolygon;
  }

  track(x: number, y: number): void {
    this.bIsTracked = true;
    this.moved.x = x;
    this.moved.y = y;
  }

  private lines(): ArrayWrapPoint {
    const { x, y } = this.moved;
    const [before, after] = this.neighbours;
    return x === null || y === null ? [before, after] : [before, { x, y }, after];
  }

  draw(painter: TrackLinesPainter): void {
    painter.SetCurrentPage?.(this.pageIndex);
    painter.DrawEditWrapPointsTrackLines(this.lines(), this.matrix);
  }

  getBounds(): CBoundsController {
    const bounds = new CBoundsController();
    for (const { x, y } of this.lines()) bounds.CheckPoint(x, y);
    bounds.posX = bounds.min_x;
    bounds.posY = bounds.min_y;
    return bounds;
  }

  /** The outline on the page as the drag leaves it. */
  protected abstract result(): ArrayWrapPoint;

  trackEnd(): void {
    if (!this.bIsTracked) return;
    this.originalObject.parent.setWrapOutline(this.result());
  }
}

/** Adds a point to the section behind one. */
export class TrackNewPointWrapPolygon<Edited extends EditedObject = EditedObject> extends WrapPointTrack<Edited> {
  readonly arrPoints: { x: number | null; y: number | null }[];
  readonly point2: CPolygonPoint;
  readonly neighbours: readonly [CPolygonPoint, CPolygonPoint];
  protected readonly moved = { x: null as number | null, y: null as number | null };

  constructor(
    originalObject: Edited,
    readonly point1: number,
  ) {
    super(originalObject);
    const points = this.polygon.calculatedPoints;
    this.arrPoints = points.map(({ x, y }) => ({ x, y }));
    this.arrPoints.splice(point1 + 1, 0, this.moved);
    this.point2 = points[point1 + 1] ?? points[0]!;
    this.neighbours = [points[point1]!, this.point2];
  }

  protected result(): ArrayWrapPoint {
    return this.arrPoints as ArrayWrapPoint;
  }
}

/** Files often end an outline with its first point again. To the user the two are one: these are the places of a point. */
export function placesOfPoint(points: ArrayWrapPoint, index: number): readonly number[] {
  const end = points.length - 1;
  const [first, last] = [points[0]!, points[end]!];
  const isClosed = end > 1 && Math.hypot(first.x - last.x, first.y - last.y) < 0.05;
  return isClosed && (index === 0 || index === end) ? [0, end] : [index];
}

/** Moves a point. */
export class TrackPointWrapPointWrapPolygon<Edited extends EditedObject = EditedObject> extends WrapPointTrack<Edited> {
  readonly pointCoord: CPolygonPoint;
  readonly point1: CPolygonPoint;
  readonly point2: CPolygonPoint;
  private readonly places: readonly number[];

  constructor(
    originalObject: Edited,
    readonly point: number,
  ) {
    super(originalObject);
    const points = this.polygon.calculatedPoints;
    this.pointCoord = new CPolygonPoint(points[point]!.x, points[point]!.y);
    this.places = placesOfPoint(points, point);
    this.point1 = points.at(this.places.at(-1)! - 1)!;
    this.point2 = points[this.places[0]! + 1] ?? points[0]!;
  }

  get neighbours(): readonly [CPolygonPoint, CPolygonPoint] {
    return [this.point1, this.point2];
  }
  protected get moved(): CPolygonPoint {
    return this.pointCoord;
  }

  protected result(): ArrayWrapPoint {
    return this.polygon.calculatedPoints.map((point, i) => (this.places.includes(i) ? this.pointCoord : point));
  }
}
