import { historydescription_CommonDrawings_ChangeAdj } from '../../../base/codes/historyDescriptions.ts';
import { curveOf, nearestPlace, sectionsOf } from '../../../shapes/create/contours.ts';
import type { Geometry } from '../../../shapes/geometry/Geometry.ts';
import type { CShape } from '../../../shapes/objects/CShape.ts';
import { toFrame } from '../../../shapes/objects/objectBounds.ts';
import { type CMouseEventHandler, global_mouseEvent } from '../../../view/pointer/mouse.ts';
import type { DrawingObjectsController } from '../../DrawingObjectsController.ts';
import type { DrawingHit } from '../../hits/DrawingHit.ts';
import type { CAutoshapeTrack } from '../../overlay/CAutoshapeTrack.ts';
import type { DrawingMarks } from '../../overlay/DrawingMarks.ts';
import { drawOutlinePoints } from '../../overlay/drawOutlinePoints.ts';
import {
  EditedOutline,
  EditShapeGeometryTrack,
  type HandleSide,
  type SectionPlace,
} from '../../tracks/geometryEdit.ts';
import { PreGeometryEditState } from './geometryStates.ts';

/** So near to a point, in pixels, a mouse takes it; a finger needs more room. */
const [reach, fingerReach] = [7, 22];
/** A line offers less than its points. */
const lineShare = 0.6;

/** What of an outline lies under the pointer. */
export interface GeometryHit {
  /** The number of a point. */
  readonly point: number | null;
  /** One of its handles. */
  readonly side?: HandleSide;
  /** Where a new point would come. */
  readonly section?: SectionPlace;
}

/** The points of a shape's outline, while they are offered. */
export class CGeometryEditSelection implements DrawingMarks {
  private outline: EditedOutline | null = null;
  /** What it was read from. */
  private source: readonly [geometry: Geometry, width: number, height: number] | null = null;
  /** The point with handles. */
  private selected: number | null = null;

  constructor(
    private readonly controller: DrawingObjectsController,
    readonly shape: CShape,
  ) {}

  /** The outline as it is now: undo, or another command, may have given the shape a new one. */
  getOutline(): EditedOutline {
    const { extX, extY } = this.shape;
    const geometry = this.shape.getGeometry()!;
    const now = [geometry, extX, extY] as const;
    const isSame = this.source?.every((value, index) => value === now[index]) === true;
    if (!this.outline || !(isSame || this.controller.isBusy)) {
      this.source = now;
      this.outline = new EditedOutline(geometry);
      if (this.selected !== null && this.selected >= this.outline.gmEditList.length) this.selected = null;
    }
    return this.outline;
  }

  /** Drops what was changed and not written. */
  forget(): void {
    this.outline = null;
  }

  setGmEditPointIdx(index: number | null): void {
    this.selected = index;
    this.controller.updateOverlay();
  }

  /** A point of the page in the shape's own frame. */
  toShape(x: number, y: number): [x: number, y: number] {
    const { invertTransform } = this.shape;
    return invertTransform ? toFrame(invertTransform, x, y) : [x, y];
  }

  hitToGeometryEdit(pageX: number, pageY: number): GeometryHit | null {
    const { shape, selected } = this;
    const outline = this.getOutline();
    const { gmEditList: points } = outline;
    const [x, y] = this.toShape(pageX, pageY);
    const within = shape.convertPixToMM(global_mouseEvent.isFinger ? fingerReach : reach);
    let found: GeometryHit | null = null;
    let least = within;
    const offer = (at: { x: number; y: number } | null, hit: GeometryHit): void => {
      const distance = at ? Math.hypot(at.x - x, at.y - y) : Infinity;
      if (distance >= least) return;
      least = distance;
      found = hit;
    };
    for (const [point, at] of points.entries()) offer(at, { point });
    const current = selected === null ? undefined : points[selected];
    if (current)
      for (const side of ['before', 'after'] as const)
        offer(outline.handleOf(current, side), { point: selected, side });
    if (found) return found;
    for (const contour of outline.contours) {
      let index = 0;
      for (const [from, to] of sectionsOf(contour)) {
        const { t, distance } = nearestPlace(curveOf(from, to), { x, y });
        if (distance < Math.min(least, lineShare * within)) {
          least = distance;
          found = { point: null, section: { contour, index, t } };
        }
        index++;
      }
    }
    return found;
  }

  hit(x: number, y: number, page: number): Omit<DrawingHit, 'marks'> | null {
    const { shape: drawing } = this;
    const hit = drawing.selectStartPage === page ? this.hitToGeometryEdit(x, y) : null;
    return hit && { drawing, place: 'point', index: hit.point ?? -1, cursor: 'crosshair', content: null, link: null };
  }

  press(_hit: DrawingHit, _event: CMouseEventHandler, x: number, y: number): void {
    const { controller } = this;
    const hit = this.hitToGeometryEdit(x, y);
    if (hit) controller.changeCurrentState(new PreGeometryEditState(controller, this, hit, x, y));
  }

  /** Writes the outline as one step to undo. */
  commit(): void {
    const { controller, shape } = this;
    const track = new EditShapeGeometryTrack(shape, this.getOutline());
    track.track();
    controller.arrTrackObjects = [track];
    controller.commitTracks(historydescription_CommonDrawings_ChangeAdj);
    this.forget();
    controller.updateOverlay();
  }

  draw(painter: CAutoshapeTrack, page: number): void {
    const { shape, selected } = this;
    if (shape.selectStartPage === page) drawOutlinePoints(painter, shape.transform, this.getOutline(), selected);
  }

  end(): void {
    this.controller.selection.geometrySelection = null;
    this.controller.updateOverlay();
  }
}
