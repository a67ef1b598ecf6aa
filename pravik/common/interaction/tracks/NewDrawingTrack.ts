import { CBoundsController } from '../../graphics/CBoundsController.ts';
import { ExecuteNoHistory } from '../../history/ExecuteNoHistory.ts';
import type { CShape } from '../../shapes/objects/CShape.ts';
import type { DrawingSurface } from '../DrawingSurface.ts';
import type { CAutoshapeTrack } from '../overlay/CAutoshapeTrack.ts';
import type { DrawingTrack } from './DrawingTrack.ts';

interface Box {
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
}

/** A drawing that is still in the making. */
export abstract class NewDrawingTrack implements DrawingTrack {
  bIsTracked = true;
  readonly originalObject = null;
  /** What has come of it. */
  added: CShape | null = null;

  constructor(protected readonly surface: DrawingSurface) {}

  abstract draw(painter: CAutoshapeTrack): void;
  /** Where the drawing will stand. */
  protected abstract get box(): Box;
  /** Makes the drawing. The caller has opened the step to undo. */
  abstract getShape(): CShape;

  getBounds(): CBoundsController {
    const { x: posX, y: posY, width: extX, height: extY } = this.box;
    const bounds = new CBoundsController();
    bounds.CheckRect(posX, posY, extX, extY);
    return Object.assign(bounds, { posX, posY, extX, extY });
  }

  trackEnd(): void {
    const { surface } = this;
    const shape = this.getShape();
    surface.replaceDrawings([], [shape]);
    if (!surface.hasDrawing(shape)) return;
    this.added = shape;
    surface.linkButton?.(shape);
  }

  /** A drawing as it would look there. It is made for its fill and its line, and belongs to nothing. */
  protected lookOf(make: () => CShape): CShape {
    const objects = this.surface.getParentObjects?.();
    return ExecuteNoHistory(
      () => {
        const shape = make();
        if (objects) shape.setParent({ getParentObjects: () => objects });
        shape.recalculateBrush();
        shape.recalculatePen();
        return shape;
      },
      null,
      [],
    );
  }
}
