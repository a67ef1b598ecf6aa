import type { CBoundsController } from '../../graphics/CBoundsController.ts';
import type { CGraphicObjectBase } from '../../shapes/objects/CGraphicObjectBase.ts';
import type { CAutoshapeTrack } from '../overlay/CAutoshapeTrack.ts';

/** Stands for a drawing while the pointer drags it. The drawing itself changes at the end. */
export interface DrawingTrack {
  /** False until the first move: then there is nothing to write. */
  bIsTracked: boolean;
  /** Null while the drawing is only being made. */
  readonly originalObject: CGraphicObjectBase | null;
  draw(painter: CAutoshapeTrack): void;
  /** What the preview covers, and the frame to be, on the page. */
  getBounds(): CBoundsController;
  /** Writes the result. The caller has opened the step to undo. */
  trackEnd(): void;
}
