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
// A finger needs more room. The handles stand off: what lies between them moves the drawing.
const fingerReach = 22;
const shortSideForFingers = 3 * fingerReach;
const standOff = 14;
const edge = 3;

/** A drawing that stands in a line as a character does. */
export const isInline = (drawing: CGraphicObjectBase): boolean => getParaDrawing(drawing)?.Is_Inline() === true;
/** Whether a drawing has its frame on a page. */
export const isFramedOn = (drawing: CGraphicObjectBase, page: number): boolean =>
  getParaDrawing(drawing)?.isSeenOn(page) ?? true;
/** Where a drawing belongs to a diagram, its layout has to know the shape. */
const isArranged = (drawing: CGraphicObjectBase): boolean => drawing.getKeeper()?.canArrange(drawing) ?? true;
export const canMoveDrawing = (drawing: CGraphicObjectBase): boolean =>
  !drawing.isLocked('noMove') && isArranged(drawing);
export const canResizeDrawing = (drawing: CGraphicObjectBase): boolean =>
  !drawing.isLocked('noResize') && isArranged(drawing);
export const canTurnDrawing = (drawing: CGraphicObjectBase): boolean =>
  drawing.canRotate() && !CheckObjectLine(drawing) && !(drawing instanceof CGraphicFrame);

export interface Handle {
  readonly index: number;
  /** The place on the page. */
  readonly x: number;
  readonly y: number;
}

/** Where a handle holds a frame: for fingers, it may stand off. */
function placesOf({ extX, extY }: CGraphicObjectBase, off: number, turning: number): (readonly [number, number])[] {
  return [
    [-off, -off],
    [extX / 2, -off],
    [extX + off, -off],
    [extX + off, extY / 2],
    [extX + off, extY + off],
    [extX / 2, extY + off],
    [-off, extY + off],
    [-off, extY / 2],
    [extX / 2, -off - turning],
  ];
}

/** The place on a frame that a handle drags. */
export const heldPlace = (drawing: CGraphicObjectBase, index: number): [x: number, y: number] =>
  toFrame(drawing.transform, ...placesOf(drawing, 0, 0)[index]!);

/** The handles that a selected drawing offers. */
export function handlesOf(drawing: CGraphicObjectBase): Handle[] {
  const { extX, extY, transform } = drawing;
  const isLine = CheckObjectLine(drawing);
  const { isFinger } = global_mouseEvent;
  const short = drawing.convertPixToMM(isFinger ? shortSideForFingers : shortSide);
  const isSmall = isFinger && (isLine ? Math.hypot(extX, extY) : Math.min(extX, extY)) < short;
  const off = isFinger && !isLine ? drawing.convertPixToMM(standOff) : 0;
  const places = placesOf(drawing, off, drawing.convertPixToMM(TRACK_DISTANCE_ROTATE));
  const isOffered = (index: number): boolean => {
    if (index === rotateHandle) return canTurnDrawing(drawing);
    if (!canResizeDrawing(drawing)) return false;
    if (isLine) return ends.includes(index);
    if (index % 2 === 0) return true;
    return !isSmall && (index === 1 || index === 5 ? extX : extY) >= short;
  };
  return places.flatMap(([left, top], index) => {
    if (!isOffered(index)) return [];
    const [x, y] = toFrame(transform, left, top);
    return [{ index, x, y }];
  });
}

/** How near to a handle the pointer must come. Within a drawing, room is left to move it. */
export function handleReach(drawing: CGraphicObjectBase, x: number, y: number): number {
  const { isFinger, KweHitToHandlesEpsilon: set } = global_mouseEvent;
  if (set) return set;
  const near = drawing.convertPixToMM(TRACK_CIRCLE_RADIUS + 2);
  if (!isFinger) return near;
  const reach = drawing.convertPixToMM(fingerReach);
  const { extX, extY, invertTransform } = drawing;
  const [px, py] = invertTransform ? toFrame(invertTransform, x, y) : [-1, -1];
  const isInside = px > 0 && px < extX && py > 0 && py < extY;
  if (!isInside) return reach;
  // What stands at the edge of a chart, such as its title, is touched more often than a handle beside it.
  const most = drawing.parts ? drawing.convertPixToMM(standOff + edge) : reach;
  return Math.max(near, Math.min(most, extX / 4, extY / 4));
}

/** Whether a finger came down between the frame of a drawing and its handles, which stand off. */
export function isInsideHandles(drawing: CGraphicObjectBase, x: number, y: number): boolean {
  const { extX, extY, invertTransform } = drawing;
  if (!global_mouseEvent.isFinger || !invertTransform || CheckObjectLine(drawing) || isInline(drawing)) return false;
  const [px, py] = toFrame(invertTransform, x, y);
  const off = drawing.convertPixToMM(standOff);
  return px > -off && px < extX + off && py > -off && py < extY + off;
}

/** The handle of a drawing under a point: the nearest one. */
export function hitToHandles(drawing: CGraphicObjectBase, x: number, y: number): Handle | null {
  let found: Handle | null = null;
  let least = handleReach(drawing, x, y);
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
