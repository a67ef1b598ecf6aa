import { methodsOf } from '../../base/methods.ts';
import type { DrawingObjectsController } from '../DrawingObjectsController.ts';

/** So near to a line of the grid, in millimetres, an edge stands on it. */
const onLine = 0.01;
/** How far the arrow keys move a drawing, in millimetres. */
const step = 2.5;

/** Places that drawings are brought to without the pointer. */
export const snapCommands = methodsOf<DrawingObjectsController>()({
  /** The nearest point at which lines of the grid cross; null where nothing stops there. */
  getSnapNearestPos(x: number, y: number): { x: number; y: number } | null {
    const grid = this.drawingObjects.getSnapping?.().grid;
    if (!grid) return null;
    return { x: Math.round(x / grid) * grid, y: Math.round(y / grid) * grid };
  },

  /** With the control key held, it is a dot of the screen. */
  getMoveDist(isFine: boolean): number {
    return isFine ? (this.getSelectedArray()[0]?.convertPixToMM(1) ?? step) : step;
  },

  /** Moves what is selected as the arrow keys say: on a grid, from line to line. */
  moveSelectedObjectsByDir([across, down]: readonly [number, number], isFine: boolean): boolean {
    const grid = this.drawingObjects.getSnapping?.().grid;
    const bounds = grid && !isFine ? this.getSelectedObjectsBounds() : null;
    if (!grid || !bounds) {
      const length = this.getMoveDist(isFine);
      return this.moveSelectedObjects(across * length, down * length);
    }
    const direction = across || down;
    const [x, y] = direction < 0 ? [bounds.minX, bounds.minY] : [bounds.maxX, bounds.maxY];
    const nearest = this.getSnapNearestPos(x, y)!;
    const way = across ? nearest.x - x : nearest.y - y;
    // A line behind the edge, or right under it, is passed.
    const length = way * direction > onLine ? way : way + direction * grid;
    return this.moveSelectedObjects(across ? length : 0, across ? 0 : length);
  },
});
