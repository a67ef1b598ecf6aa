import { getParaDrawing } from '../format/shape/getParaDrawing.ts';
import { TRACK_CIRCLE_RADIUS, TRACK_DISTANCE_ROTATE } from '../graphics/constants.ts';
import { CGraphicFrame } from '../shapes/objects/CGraphicFrame.ts';
import type { CGraphicObjectBase } from '../shapes/objects/CGraphicObjectBase.ts';
import { CheckObjectLine, toFrame } from '../shapes/objects/objectBounds.ts';
import { global_mouseEvent } from '../view/pointer/mouse.ts';

/** The handle that turns a drawing; the others go clockwise around the frame, from its upper left corner. */
export const rotateHandle = 8;
const ends: readonly number[] = [0, 4];

/** Sides shorter than this many pixels have handles at their ends only. */
const shortSide = 30;

/** A drawing that stands in a line as a character does. */
export const isInline = (drawing: CGraphicObjectBase): boolean => getParaDrawing(drawing)?.Is_Inline() === true;
export const canMoveDrawing = (drawing: CGraphicObjectBase): boolean => !drawing.isLocked('noMove');
export const canResizeDrawing = (drawing: CGraphicObjectBase): boolean => !drawing.isLocked('noResize');
export const canTurnDrawing = (drawing: CGraphicObjectBase): boolean =>
  drawing.canRotate() && !CheckObjectLine(drawing) && !(drawing instanceof CGraphicFrame);

export interface Handle {
  readonly index: number;
  /** The place on the page. */
  readonly x: number;
  readonly y: number;
}

/** The handles that a selected drawing offers. */
export function handlesOf(drawing: CGraphicObjectBase): Handle[] {
  const { extX, extY, transform } = drawing;
  const isLine = CheckObjectLine(drawing);
  const short = drawing.convertPixToMM(shortSide);
  const places: readonly (readonly [x: number, y: number])[] = [
    [0, 0],
    [extX / 2, 0],
    [extX, 0],
    [extX, extY / 2],
    [extX, extY],
    [extX / 2, extY],
    [0, extY],
    [0, extY / 2],
    [extX / 2, -drawing.convertPixToMM(TRACK_DISTANCE_ROTATE)],
  ];
  const isOffered = (index: number): boolean => {
    if (index === rotateHandle) return canTurnDrawing(drawing);
    if (!canResizeDrawing(drawing)) return false;
    if (isLine) return ends.includes(index);
    if (index % 2 === 0) return true;
    return (index === 1 || index === 5 ? extX : extY) >= short;
  };
  return places.flatMap(([left, top], index) => {
    if (!isOffered(index)) return [];
    const [x, y] = toFrame(transform, left, top);
    return [{ index, x, y }];
  });
}

/**
 * The handle of a drawing under a point: the nearest one. A finger reaches further than a mouse, but between the handles
 * of a small drawing there is room left to move it.
 */
export function hitToHandles(drawing: CGraphicObjectBase, x: number, y: number): Handle | null {
  const near = drawing.convertPixToMM(TRACK_CIRCLE_RADIUS + 2);
  const reach = near * global_mouseEvent.KoefPixToMM;
  const { extX, extY, invertTransform } = drawing;
  const [px, py] = invertTransform ? toFrame(invertTransform, x, y) : [-1, -1];
  const isInside = px > 0 && px < extX && py > 0 && py < extY;
  const most = isInside ? Math.max(near, Math.min(reach, extX / 4, extY / 4)) : reach;
  let found: Handle | null = null;
  let least = most;
  for (const handle of handlesOf(drawing)) {
    const distance = Math.hypot(handle.x - x, handle.y - y);
    if (distance > least) continue;
    found = handle;
    least = distance;
  }
  return found;
}

const resizeCursors = ['ew-resize', 'nwse-resize', 'ns-resize', 'nesw-resize'] as const;

/** The pointer over a handle shows which way that can be dragged. */
export function cursorOfHandle(drawing: CGraphicObjectBase, { index, x, y }: Handle): string {
  if (index === rotateHandle) return 'grab';
  const [centerX, centerY] = toFrame(drawing.transform, drawing.extX / 2, drawing.extY / 2);
  const eighth = Math.round((Math.atan2(y - centerY, x - centerX) * 4) / Math.PI);
  return resizeCursors[(eighth + 8) % 4]!;
}
