import { editor } from '../../base/globals.ts';
import { getParaDrawing } from '../../format/shape/getParaDrawing.ts';
import { IsHiddenObj } from '../../format/shape/nonVisual.ts';
import { withHitDistance } from '../../shapes/geometry/hit.ts';
import type { CGraphicObjectBase } from '../../shapes/objects/CGraphicObjectBase.ts';
import { CGroupShape } from '../../shapes/objects/CGroupShape.ts';
import { CShape } from '../../shapes/objects/CShape.ts';
import { canSelectDrawing, toFrame } from '../../shapes/objects/objectBounds.ts';
import { editableText, isTextPressed } from '../../shapes/objects/text/drawingTexts.ts';
import { global_mouseEvent } from '../../view/pointer/mouse.ts';
import type { DrawingObjectsController } from '../DrawingObjectsController.ts';
import type { DrawingSurface } from '../DrawingSurface.ts';
import { cursorOfHandle, handleReach, hitToHandles, isFramedOn, isInsideHandles } from '../handles.ts';
import type { DrawingHit, HitPlace, PointerState } from './DrawingHit.ts';

/** So far beside a line a finger still means it, in pixels. */
const fingerReach = 6;
/** So near to each other, two handles stand at one place. */
const samePlace = 0.2;

type Details = Partial<Omit<DrawingHit, 'drawing' | 'place'>>;

const hitOf = (drawing: CGraphicObjectBase, place: HitPlace, details: Details = {}): DrawingHit => ({
  drawing,
  place,
  index: -1,
  cursor: 'move',
  content: null,
  link: null,
  ...details,
});

/** The handle of the outline under a point, with its distance. */
function hitAdjustment(
  drawing: CGraphicObjectBase,
  x: number,
  y: number,
): { hit: DrawingHit; distance: number } | null {
  if (!(drawing instanceof CShape)) return null;
  const { adjNum, adjPolarFlag, warp: isWarp } = drawing.hitToAdjustment(x, y, handleReach(drawing, x, y));
  if (adjNum === null) return null;
  const isPolar = adjPolarFlag === true;
  const { geometry, matrix } = drawing.getAdjustedOutlines().find((outline) => outline.isWarp === isWarp)!;
  const { posX, posY } = (isPolar ? geometry.ahPolarLst : geometry.ahXYLst)[adjNum]!;
  const [left, top] = toFrame(matrix, posX, posY);
  const hit = hitOf(drawing, 'adjustment', { index: adjNum, cursor: 'crosshair', isPolar, isWarp });
  return { hit, distance: Math.hypot(x - left, y - top) };
}

/** The handles of something that is selected, and its frame. Where two handles stand at one place, the upper one counts. */
export function hitSelected(drawing: CGraphicObjectBase, x: number, y: number): DrawingHit | null {
  const handle = hitToHandles(drawing, x, y);
  const adjustment = hitAdjustment(drawing, x, y);
  if (adjustment && (!handle || adjustment.distance < Math.hypot(x - handle.x, y - handle.y) + samePlace))
    return adjustment.hit;
  if (handle) return hitOf(drawing, 'handle', { index: handle.index, cursor: cursorOfHandle(drawing, handle) });
  return drawing.hitInBoundingRect(x, y) ? hitOf(drawing, 'rim') : null;
}

/** The drawings that stand in the text of another one, as that puts them on the page. */
function drawingsInText(shape: CGraphicObjectBase, x: number, y: number): CGraphicObjectBase[] {
  if (!(shape instanceof CShape) || !shape.bWordShape) return [];
  if (!shape.checkHitToBounds(x, y)) return [];
  const drawings = shape.getShownText()?.GetAllDrawingObjects() ?? [];
  return drawings.flatMap(({ GraphicObj }) => GraphicObj ?? []);
}

/** A drawing in a line is hit within that line only. */
function isBesideLine(drawing: CGraphicObjectBase, y: number): boolean {
  const holder = drawing.group ? null : getParaDrawing(drawing);
  if (!holder?.Is_Inline() || holder.Get_ParentTextTransform()) return false;
  const { LineTop, LineBottom } = holder;
  return LineTop !== null && LineBottom !== null && (y < LineTop || y > LineBottom);
}

/** What of one drawing lies under a point: what stands in it comes before it. */
function hitDrawing(
  drawing: CGraphicObjectBase,
  x: number,
  y: number,
  pointer: PointerState,
  isChoosing: boolean,
): DrawingHit | null {
  if (IsHiddenObj(drawing) || !canSelectDrawing(drawing) || isBesideLine(drawing, y)) return null;
  const members = drawing instanceof CGroupShape ? drawing.spTree : [];
  const within = getParaDrawing(drawing)?.isFrameOfClosedForm() ? [] : [...drawingsInText(drawing, x, y), ...members];
  const inner = hitDrawings(within, x, y, pointer, isChoosing);
  // What the layout of a diagram doesn't know stands for the whole.
  if (inner && (inner.place === 'text' || (inner.drawing?.getKeeper()?.canArrange(inner.drawing) ?? true)))
    return inner;
  if (drawing.hasButtonAt(x, y)) return hitOf(drawing, 'button', { cursor: 'pointer' });
  const link = drawing.getCNvProps()?.hlinkClick ?? null;
  const content = editableText(drawing);
  const isText = content !== null && isTextPressed(drawing, x, y, pointer.ClickCount > 1);
  const isFollowed = link !== null && (pointer.CtrlKey || editor?.isViewMode === true);
  // A linked button leads on wherever it is pressed, also on its caption.
  if (isText && !isChoosing && !isFollowed) return hitOf(drawing, 'text', { content, link, cursor: 'text' });
  if (!isText && !drawing.hit(x, y)) return null;
  return hitOf(drawing, isFollowed ? 'link' : 'body', { link, cursor: isFollowed ? 'pointer' : 'move' });
}

function hitDrawings(
  drawings: readonly CGraphicObjectBase[],
  x: number,
  y: number,
  pointer: PointerState,
  isChoosing: boolean,
): DrawingHit | null {
  for (const drawing of drawings.toReversed()) {
    const hit = hitDrawing(drawing, x, y, pointer, isChoosing);
    if (hit) return hit;
  }
  return null;
}

/** What of the drawings of a page lies under a point, whatever is selected. */
export function hitSurface(
  surface: DrawingSurface,
  x: number,
  y: number,
  page: number,
  pointer: PointerState,
  isChoosing = false,
): DrawingHit | null {
  for (const drawing of surface.getDrawingObjects(page).toReversed()) {
    const hit = hitDrawing(drawing, x, y, pointer, isChoosing);
    if (hit && !surface.isCovered?.(drawing, hit, x, y, page)) return hit;
  }
  return null;
}

/**
 * What lies under a point: first what is offered to take hold of, which are marks over the drawings and the handles of
 * what is selected; then the drawings, from the top. Nothing changes by asking.
 */
export function hitTest(
  controller: DrawingObjectsController,
  x: number,
  y: number,
  page: number,
  pointer: PointerState,
): DrawingHit | null {
  const { drawingObjects: surface, selection } = controller;
  const selected = controller.getFramedArray(page);
  const { textSelection } = selection;
  const isChoosing = (pointer.CtrlKey || pointer.ShiftKey) && (controller.hasDrawings() || textSelection !== null);
  const findBelow = (): DrawingHit | null => {
    const hit = hitSurface(surface, x, y, page, pointer, isChoosing);
    // In the text that has the cursor, these keys are for its letters.
    const isOwnText = isChoosing && textSelection !== null && hit?.drawing === textSelection;
    return isOwnText ? hitSurface(surface, x, y, page, pointer) : hit;
  };
  if (!surface.canEdit()) return findBelow();
  for (const marks of [...controller.marks].reverse()) {
    const hit = marks.hit?.(x, y, page);
    if (hit) return { ...hit, marks };
  }
  const { groupSelection: group } = selection;
  for (const drawing of group && isFramedOn(group, page) ? [...selected, group] : selected) {
    const own = drawing.marksFor(controller);
    const part = own?.hit?.(x, y, page);
    if (own && part) return { ...part, marks: own };
    // While its points are offered, its frame is not.
    const hit = selection.isMarked(drawing) ? null : hitSelected(drawing, x, y);
    if (!hit) continue;
    if (hit.place !== 'rim' || !drawing.isGroup()) return hit;
    // Members reach to the frame of their group.
    const member = findBelow();
    return member?.place === 'body' && member.drawing?.group?.getMainGroup() === drawing ? member : hit;
  }
  const below = findBelow();
  if (below) return controller.checkDrawingHyperlinkAndMacro(below, pointer);
  // Frames and lines are too thin for a finger: on free ground, what lies beside them counts as well.
  const near = selected.find((drawing) => !selection.isMarked(drawing) && isInsideHandles(drawing, x, y));
  if (near) return hitOf(near, 'rim');
  const [any] = global_mouseEvent.isFinger ? surface.getDrawingObjects(page) : [];
  const beside = any ? withHitDistance(any.convertPixToMM(fingerReach), findBelow) : null;
  return beside?.place === 'body' && beside.drawing?.isFilled() === false ? beside : null;
}
