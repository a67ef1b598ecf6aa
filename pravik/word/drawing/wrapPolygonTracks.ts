import { CBoundsController } from '../../common/graphics/CBoundsController.ts';
import { CMatrix } from '../../common/graphics/CMatrix.ts';
import { type ArrayWrapPoint, CPolygonPoint, type CWrapPolygon, type OutlinedObject } from './CWrapPolygon.ts';

// The user edits the outline that text follows: a drag moves one of its points, or adds one to a section.

/** The selected object; its parent is the drawing in text that has the outline. */
export interface EditedObject extends OutlinedObject {
  readonly selectStartPage: number;
  readonly parent: { readonly wrappingPolygon: CWrapPolygon };
}

/** The painter of the overlay, as these tracks use it. */
export interface TrackLinesPainter {
  SetCurrentPage?(page: number): void;
  DrawEditWrapPointsTrackLines(points: readonly { x: number; y: number }[], matrix: CMatrix): void;
}

abstract class WrapPointTrack {
  readonly matrix = new CMatrix();
  readonly pageIndex: number;
  bIsTracked = false;
  /** The neighbours of the point in hand. */
  abstract readonly neighbours: readonly [CPolygonPoint, CPolygonPoint];
  protected abstract readonly moved: { x: number | null; y: number | null };

  constructor(readonly originalObject: EditedObject) {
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
    const { polygon, originalObject } = this;
    const [left, top] = [polygon.posX ?? 0, polygon.posY ?? 0];
    const points = this.result().map(({ x, y }) => ({ x: x - left, y: y - top }));
    polygon.setEdited(true);
    polygon.setArrRelPoints(polygon.calculateAbsToRel(originalObject, points));
    polygon.refresh();
  }
}

/** Adds a point to the section behind one. */
export class TrackNewPointWrapPolygon extends WrapPointTrack {
  readonly arrPoints: { x: number | null; y: number | null }[];
  readonly point2: CPolygonPoint;
  readonly neighbours: readonly [CPolygonPoint, CPolygonPoint];
  protected readonly moved = { x: null as number | null, y: null as number | null };

  constructor(
    originalObject: EditedObject,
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

/** Moves a point. */
export class TrackPointWrapPointWrapPolygon extends WrapPointTrack {
  readonly pointCoord: CPolygonPoint;
  readonly point1: CPolygonPoint;
  readonly point2: CPolygonPoint;

  constructor(
    originalObject: EditedObject,
    readonly point: number,
  ) {
    super(originalObject);
    const points = this.polygon.calculatedPoints;
    this.pointCoord = new CPolygonPoint(points[point]!.x, points[point]!.y);
    this.point1 = points.at(point - 1)!;
    this.point2 = points[point + 1] ?? points[0]!;
  }

  get neighbours(): readonly [CPolygonPoint, CPolygonPoint] {
    return [this.point1, this.point2];
  }
  protected get moved(): CPolygonPoint {
    return this.pointCoord;
  }

  protected result(): ArrayWrapPoint {
    return this.polygon.calculatedPoints.map((point, i) => (i === this.point ? this.pointCoord : point));
  }
}
