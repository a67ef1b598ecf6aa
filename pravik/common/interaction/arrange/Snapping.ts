import { isConnector } from '../../shapes/connectors/connectionParams.ts';
import type { CGraphicObjectBase } from '../../shapes/objects/CGraphicObjectBase.ts';
import { getAbsoluteRectBoundsArr } from '../../shapes/objects/rectBounds.ts';
import type { CMouseEventHandler } from '../../view/pointer/mouse.ts';
import type { DrawingObjectsController } from '../DrawingObjectsController.ts';
import { heldPlace, isInline } from '../handles.ts';
import type { CAutoshapeTrack } from '../overlay/CAutoshapeTrack.ts';
import { getResizeCoefficients } from '../tracks/frameTracks.ts';
import { GetMinSnapDistancePosObject, type SnapResult } from './snapDistance.ts';

/** So near to a line, in pixels of the screen, a drawing stops at it. */
const reach = 5;
const fingerReach = 8;

/** Less than this is nothing, in millimetres or as a part of a whole. */
const straight = 1e-3;

type Pointer = Pick<CMouseEventHandler, 'AltKey' | 'isFinger'>;
interface Axes {
  readonly isAcross: boolean;
  readonly isDown: boolean;
}
const bothAxes: Axes = { isAcross: true, isDown: true };

/**
 * Where a drag stops: at the edges and the middles of other drawings, at the middle of the page, at guides, and on the
 * grid. It shows the lines of what it has stopped at. With the Alt key held, nothing stops.
 */
export class Snapping {
  private readonly others: readonly CGraphicObjectBase[];
  /** The lines that are shown. */
  private lines: { x: number | null; y: number | null } = { x: null, y: null };

  constructor(
    private readonly controller: DrawingObjectsController,
    private readonly dragged: readonly CGraphicObjectBase[] = [],
    private readonly page = dragged[0]?.selectStartPage,
  ) {
    const { drawingObjects: surface } = controller;
    const group = dragged[0]?.group;
    const around = group ? group.spTree : surface.getDrawingObjects(page);
    const isConnected = (drawing: CGraphicObjectBase): boolean =>
      dragged.includes(drawing) || isInline(drawing) || isConnector(drawing);
    this.others = around.filter((drawing) => !isConnected(drawing));
  }

  private limitOf({ isFinger }: Pointer): number {
    const pixels = isFinger ? fingerReach : reach;
    const drawing = this.dragged[0] ?? this.others[0];
    return drawing?.convertPixToMM(pixels) ?? (pixels * 25.4) / 96;
  }

  /** What is near enough along one axis. */
  private nearest(position: number, isAcross: boolean, limit: number): SnapResult | null {
    const { others } = this;
    const { drawingObjects: surface } = this.controller;
    const size = surface.getSize?.();
    const guides = surface.getSnapping?.().guides ?? [];
    const places = guides.filter((guide) => guide.isHorizontal !== isAcross).map(({ place }) => place);
    let found = GetMinSnapDistancePosObject(position, others, null, isAcross, places);
    if (size) {
      const middle = (isAcross ? size.width : size.height) / 2;
      const dist = middle - position;
      if (Math.abs(dist) < Math.abs(found?.dist ?? Infinity)) found = { dist, pos: middle };
    }
    return found && Math.abs(found.dist) <= limit ? found : null;
  }

  /** Of several places that belong together, the one that has the shortest way to a line. */
  private shortest(positions: readonly number[], isAcross: boolean, limit: number): SnapResult | null {
    let best: SnapResult | null = null;
    for (const position of positions) {
      const found = this.nearest(position, isAcross, limit);
      if (found && (!best || Math.abs(found.dist) < Math.abs(best.dist))) best = found;
    }
    return best;
  }

  private show(isAcross: boolean, found: SnapResult | null): void {
    this.lines[isAcross ? 'x' : 'y'] = found && !found.guide ? found.pos : null;
  }

  /** A way of the dragged drawings that ends where they stop. */
  moveBy(pointer: Pointer, dx: number, dy: number, axes = bothAxes): [dx: number, dy: number] {
    const bounds = getAbsoluteRectBoundsArr(this.dragged);
    this.lines = { x: null, y: null };
    if (!bounds || pointer.AltKey) return [dx, dy];
    const limit = this.limitOf(pointer);
    const { minX, maxX, minY, maxY } = bounds;
    const stop = (isAcross: boolean, min: number, max: number, way: number): number => {
      const found = this.shortest([min + way, (min + max) / 2 + way, max + way], isAcross, limit);
      this.show(isAcross, found);
      return way + (found?.dist ?? this.toGrid(min + way));
    };
    return [axes.isAcross ? stop(true, minX, maxX, dx) : dx, axes.isDown ? stop(false, minY, maxY, dy) : dy];
  }

  /** The place at which a dragged corner or side stops. */
  stopPoint(pointer: Pointer, x: number, y: number, axes = bothAxes): [x: number, y: number] {
    this.lines = { x: null, y: null };
    if (pointer.AltKey) return [x, y];
    const limit = this.limitOf(pointer);
    const stop = (isAcross: boolean, position: number): number => {
      const found = this.nearest(position, isAcross, limit);
      this.show(isAcross, found);
      return position + (found?.dist ?? this.toGrid(position));
    };
    return [axes.isAcross ? stop(true, x) : x, axes.isDown ? stop(false, y) : y];
  }

  /** How a drag of a handle to a place changes the sides of a frame. Sides stop only where they run along the page. */
  stopSize(
    pointer: Pointer & Pick<CMouseEventHandler, 'ShiftKey'>,
    drawing: CGraphicObjectBase,
    handle: number,
    x: number,
    y: number,
  ): { kd1: number; kd2: number } {
    const free = getResizeCoefficients(drawing, handle, x, y, pointer.ShiftKey);
    const { transform, extX, extY } = drawing;
    const isStraight = Math.min(Math.abs(transform.sx), Math.abs(transform.shy)) < straight;
    this.lines = { x: null, y: null };
    if (!isStraight) return free;
    const [fixedX, fixedY] = heldPlace(drawing, (handle + 4) % 8);
    const [heldX, heldY] = heldPlace(drawing, handle);
    const axes = { isAcross: Math.abs(heldX - fixedX) > straight, isDown: Math.abs(heldY - fixedY) > straight };
    if (!(axes.isAcross && axes.isDown) || !(pointer.ShiftKey || drawing.isLocked('noChangeAspect')))
      return getResizeCoefficients(drawing, handle, ...this.stopPoint(pointer, x, y, axes), pointer.ShiftKey);
    // In proportion, the corner stays on its way: the nearer of two lines holds it.
    const isTurned = Math.abs(transform.sx) < straight;
    const [kx, ky] = isTurned ? [free.kd2, free.kd1] : [free.kd1, free.kd2];
    const [wayX, wayY] = [(heldX - fixedX) * kx, (heldY - fixedY) * ky];
    const [stopX, stopY] = this.stopPoint(pointer, fixedX + wayX, fixedY + wayY);
    const [factorX, factorY] = [(stopX - fixedX) / wayX, (stopY - fixedY) / wayY];
    const { lines } = this;
    const isAcross = lines.y === null || (lines.x !== null && Math.abs(factorX - 1) <= Math.abs(factorY - 1));
    this.lines = isAcross ? { x: lines.x, y: null } : { x: null, y: lines.y };
    const factor = isAcross ? factorX : factorY;
    return extX && extY && Number.isFinite(factor) ? { kd1: free.kd1 * factor, kd2: free.kd2 * factor } : free;
  }

  /** The way to the nearest line of the grid. */
  private toGrid(position: number): number {
    const grid = this.controller.drawingObjects.getSnapping?.().grid;
    return grid ? Math.round(position / grid) * grid - position : 0;
  }

  draw(painter: CAutoshapeTrack): void {
    const { x, y } = this.lines;
    if (this.page !== undefined && painter.PageIndex !== this.page) return;
    if (x !== null) painter.DrawVerAnchor(x);
    if (y !== null) painter.DrawHorAnchor(y);
  }
}
