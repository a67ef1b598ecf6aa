import { historyitem_type_ChartSpace } from '../../base/codes/objectTypes.ts';
import { getParaDrawing } from '../../format/shape/getParaDrawing.ts';
import type { CGraphicObjectBase } from '../../shapes/objects/CGraphicObjectBase.ts';
import type { CGroupShape } from '../../shapes/objects/CGroupShape.ts';
import { CShape } from '../../shapes/objects/CShape.ts';
import { askAnew } from '../../shapes/objects/CSignatureLine.ts';
import { plainCopy } from '../../shapes/objects/objectTransfer.ts';
import { copyElsewhere } from '../../shapes/transfer/copyTogether.ts';
import type { DrawingObjectsController } from '../DrawingObjectsController.ts';
import type { DropPlace } from '../DrawingSurface.ts';
import { CheckCoordsNeedPage } from '../states/controllerStates.ts';
import { MoveShapeImageTrack, settleGroup } from '../tracks/frameTracks.ts';
import { writeFrame } from './groupCommands.ts';

const movesOf = ({ arrTrackObjects }: DrawingObjectsController): MoveShapeImageTrack[] =>
  arrTrackObjects.filter((track) => track instanceof MoveShapeImageTrack);

/** A shape of a diagram, a control and a form belong to something that has no place for another one. */
const canBeCopied = (drawing: CGraphicObjectBase): boolean =>
  !drawing.getKeeper()?.isSmartArtObject() && !drawing.drawingBase?.isControl && !getParaDrawing(drawing)?.IsForm();

/** Whether copies of all that is being moved can be left where it is let go. */
export function canCopyDragged(controller: DrawingObjectsController): boolean {
  const moves = movesOf(controller);
  return moves.length > 0 && moves.every(({ originalObject }) => canBeCopied(originalObject));
}

/**
 * A placeholder of a slide is one of its kind: its copy has the same look, and is a drawing as any other. The look of a chart
 * is its own.
 */
function copyOf(drawing: CGraphicObjectBase): CGraphicObjectBase {
  const hasLook = drawing.isPlaceholder() && drawing.getObjectType() !== historyitem_type_ChartSpace;
  const copy = hasLook ? drawing.getCopyWithSourceFormatting() : drawing.copy(plainCopy());
  copy.removePlaceholder();
  copy.setBDeleted(false);
  if (copy instanceof CShape) askAnew(copy);
  return copy;
}

/** What was moved stays where it was. Copies stand where it was let go, and are selected. */
export function dropCopies(controller: DrawingObjectsController, drop: Pick<DropPlace, 'x' | 'y' | 'page'>): void {
  const { drawingObjects: surface } = controller;
  const moves = movesOf(controller);
  const selected: [drawing: CGraphicObjectBase, page: number][] = [];
  controller.resetSelection();
  const held = moves.filter(({ originalObject: one }) => !one.group && getParaDrawing(one));
  for (const track of held) {
    const { posX, posY } = track.getBounds();
    const { x: left, y: top } = CheckCoordsNeedPage(posX, posY, track.originalObject.pageIndex, drop.page);
    const copy = surface.copyInText?.(track.originalObject, { ...drop, left, top });
    if (!copy) continue;
    if (copy instanceof CShape) askAnew(copy);
    selected.push([copy, drop.page]);
  }
  const others = moves.filter((track) => !held.includes(track));
  const copies = copyElsewhere(
    others.map(({ originalObject }) => originalObject),
    copyOf,
  );
  const groups = new Set<CGroupShape>();
  const free: CGraphicObjectBase[] = [];
  for (const [index, copy] of copies.entries()) {
    const { originalObject, newFrame } = others[index]!;
    const { group, selectStartPage } = originalObject;
    if (group) {
      group.addToSpTree(undefined, copy);
      copy.setGroup(group);
      groups.add(group.getMainGroup());
    } else free.push(copy);
    writeFrame(copy, newFrame);
    selected.push([copy, selectStartPage]);
  }
  if (free.length) surface.replaceDrawings([], free);
  for (const group of groups) settleGroup(group);
  for (const [copy, page] of selected) controller.selectMember(copy, page);
}
