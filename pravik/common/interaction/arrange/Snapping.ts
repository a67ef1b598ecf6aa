import { isConnector } from '../../shapes/connectors/connectionParams.ts';
import type { CGraphicObjectBase } from '../../shapes/objects/CGraphicObjectBase.ts';
import { getAbsoluteRectBoundsArr } from '../../shapes/objects/rectBounds.ts';
import type { CMouseEventHandler } from '../../view/pointer/mouse.ts';
import type { DrawingObjectsController } from '../DrawingObjectsController.ts';
import { heldPlace, isInline } from '../handles.ts';
import type { CAutoshapeTrack } from '../overlay/CAutoshapeTrack.ts';
import { getResizeCoefficients } from '../tracks/frameTracks.ts';
import { GetMinSnapDistance, type Line, type SnapResult } from './snapDistance.ts';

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
/** The lines that a drag can stop at, in their order, and the way between those of the grid. */
interface StopLines {
  readonly x: readonly Line[];
  readonly y: readonly Line[];
  readonly grid: number | null;
}
const bothAxes: Axes = { isAcross: true, isDown: true };

/**
 * Where a drag stops: at the edges and the middles of other drawings, at the middle of the page, at guides, and on the
 * grid. It shows the lines of what it has stopped at. With the Alt key held, nothing stops.
 */
export class Snapping {
  private readonly others: readonly CGraphicObjectBase[];
  private lines: StopLines | null = null;
  /** What the drag has stopped at. */
  private shown: { x: number | null; y: number | null } = { x: null, y: null };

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

  /** All lines across the page, in their order: whatever does not move with the drag. */
  private collect(): StopLines {
    const { drawingObjects: surface } = this.controller;
    const size = surface.getSize?.();
    const { guides, grid } = surface.getSnapping?.() ?? { guides: [], grid: null };
    const along = (isAcross: boolean): Line[] => {
      const middle = size && (isAcross ? size.width : size.height) / 2;
      return [
        ...this.others.flatMap(({ snapArrayX, snapArrayY }) => (isAcross ? snapArrayX : snapArrayY)),
        ...(middle === undefined ? [] : [middle]),
      ]
        .map((pos): Line => ({ pos }))
        .concat(
          guides.flatMap(({ isHorizontal, place: pos }) => (isHorizontal === isAcross ? [] : { pos, guide: true })),
        )
        .sort((first, second) => first.pos - second.pos);
    };
    return { x: along(true), y: along(false), grid };
  }

  /** What is near enough along one axis. */
  private nearest(position: number, isAcross: boolean, limit: number): SnapResult | null {
    this.lines ??= this.collect();
    const found = GetMinSnapDistance(this.lines[isAcross ? 'x' : 'y'], position);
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
    this.shown[isAcross ? 'x' : 'y'] = found && !found.guide ? found.pos : null;
  }

  /** A way of the dragged drawings that ends where they stop. */
  moveBy(pointer: Pointer, dx: number, dy: number, axes = bothAxes): [dx: number, dy: number] {
    const bounds = getAbsoluteRectBoundsArr(this.dragged);
    this.shown = { x: null, y: null };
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
    this.shown = { x: null, y: null };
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
    this.shown = { x: null, y: null };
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
    const { shown } = this;
    const isAcross = shown.y === null || (shown.x !== null && Math.abs(factorX - 1) <= Math.abs(factorY - 1));
    this.shown = isAcross ? { x: shown.x, y: null } : { x: null, y: shown.y };
    const factor = isAcross ? factorX : factorY;
    return extX && extY && Number.isFinite(factor) ? { kd1: free.kd1 * factor, kd2: free.kd2 * factor } : free;
  }

  /** The way to the nearest line of the grid. */
  private toGrid(position: number): number {
    this.lines ??= this.collect();
    const { grid } = this.lines;
    return grid ? Math.round(position / grid) * grid - position : 0;
  }

  draw(painter: CAutoshapeTrack): void {
    const { x, y } = this.shown;
    if (this.page !== undefined && painter.PageIndex !== this.page) return;
    if (x !== null) painter.DrawVerAnchor(x);
    if (y !== null) painter.DrawHorAnchor(y);
  }
}
