import type { CGraphicObjectBase } from '../objects/CGraphicObjectBase.ts';
import type { DrawingFrame } from '../objects/objectFrame.ts';

/** A placeholder without a frame keeps the one that it was seen in, unless its new slide gives it one. */
export function checkDrawingsTransformBeforePaste(
  pasted: readonly CGraphicObjectBase[],
  frames: readonly DrawingFrame[],
  slide: object,
): void {
  for (const [index, drawing] of pasted.entries()) {
    if (!drawing.isPlaceholder() || drawing.spPr?.xfrm?.isNotNull()) continue;
    const { parent } = drawing;
    drawing.setParent(slide);
    const isGiven = drawing.getHierarchy().some((above) => above?.spPr?.xfrm?.isNotNull());
    const frame = isGiven ? null : frames[index];
    if (frame) {
      const { x, y, extX, extY, rot, flipH, flipV } = frame;
      drawing.setTransformParams(x, y, extX, extY, rot, flipH, flipV);
    }
    drawing.setParent(parent);
  }
}
