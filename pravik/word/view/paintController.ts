import type { DrawingObjectsController } from '../../common/interaction/DrawingObjectsController.ts';
import { CAutoshapeTrack } from '../../common/interaction/overlay/CAutoshapeTrack.ts';
import type { ScreenPage } from './PageMap.ts';

/** Paints over a page what is selected there, what is being dragged and what can be taken hold of. */
export function paintController(
  context: CanvasRenderingContext2D,
  controller: DrawingObjectsController,
  page: ScreenPage,
  index: number,
  corner: { left: number; top: number },
  ratio: number,
): void {
  const { width, height, Width, Height } = page;
  controller.drawOverlay(new CAutoshapeTrack(context, index, { ...corner, width, height, Width, Height }, ratio));
}
