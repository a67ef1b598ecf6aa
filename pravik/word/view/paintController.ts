import { g_fontManager } from '../../common/base/globals.ts';
import { CGraphics } from '../../common/graphics/canvas/CGraphics.ts';
import { TRACK_CIRCLE_RADIUS } from '../../common/graphics/constants.ts';
import type { DrawingObjectsController } from '../../common/interaction/DrawingObjectsController.ts';
import { handlesOf, rotateHandle } from '../../common/interaction/handles.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { CheckObjectLine, toFrame } from '../../common/shapes/objects/objectBounds.ts';
import type { ScreenPage } from './PageMap.ts';

const frameColor = '#4d7399';
const handleColor = '#ffffff';
const previewAlpha = 0.5;

function paintFrame(
  context: CanvasRenderingContext2D,
  drawing: CGraphicObjectBase,
  isText: boolean,
  dot: number,
): void {
  const { extX, extY, transform } = drawing;
  context.strokeStyle = frameColor;
  context.fillStyle = handleColor;
  context.lineWidth = dot;
  const handles = handlesOf(drawing);
  context.beginPath();
  if (!CheckObjectLine(drawing)) {
    for (const [x, y] of [
      [0, 0],
      [extX, 0],
      [extX, extY],
      [0, extY],
    ] as const)
      context.lineTo(...toFrame(transform, x, y));
    context.closePath();
  }
  // While its text is edited, the frame of a drawing is dashed.
  if (isText) context.setLineDash([4 * dot, 3 * dot]);
  context.stroke();
  context.setLineDash([]);
  const turning = handles.find(({ index }) => index === rotateHandle);
  if (turning) {
    context.beginPath();
    context.moveTo(...toFrame(transform, extX / 2, 0));
    context.lineTo(turning.x, turning.y);
    context.stroke();
  }
  for (const { x, y } of handles) {
    context.beginPath();
    context.arc(x, y, TRACK_CIRCLE_RADIUS * dot, 0, 2 * Math.PI);
    context.fill();
    context.stroke();
  }
}

/** Paints what is selected and what is being dragged over a page. The context counts in millimetres of the page. */
export function paintController(
  context: CanvasRenderingContext2D,
  controller: DrawingObjectsController,
  page: ScreenPage,
  ratio: number,
): void {
  const drawings = controller.getSelectedArray();
  if (!drawings.length) return;
  const place = context.getTransform();
  if (controller.arrTrackObjects.length) {
    context.save();
    const graphics = new CGraphics();
    graphics.init(context, page.width * ratio, page.height * ratio, page.Width, page.Height);
    graphics.m_oFontManager = g_fontManager;
    graphics.m_oCoordTransform.tx = place.e;
    graphics.m_oCoordTransform.ty = place.f;
    graphics.put_GlobalAlpha(true, previewAlpha);
    controller.drawTracks(graphics);
    context.restore();
    return;
  }
  for (const drawing of drawings)
    paintFrame(context, drawing, controller.selection.textSelection !== null, ratio / place.a);
}
