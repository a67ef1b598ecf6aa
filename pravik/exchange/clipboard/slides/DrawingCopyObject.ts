import { c_oKweFill } from '../../../common/base/codes/drawing.ts';
import { ExecuteNoHistory } from '../../../common/history/ExecuteNoHistory.ts';
import { frameWithoutGroup, writeFrame } from '../../../common/interaction/commands/groupCommands.ts';
import { CKeptFrame } from '../../../common/shapes/binary/CKeptFrame.ts';
import type { CGraphicObjectBase } from '../../../common/shapes/objects/CGraphicObjectBase.ts';
import { CGroupShape } from '../../../common/shapes/objects/CGroupShape.ts';
import { CShape } from '../../../common/shapes/objects/CShape.ts';
import { createImage } from '../../../common/shapes/objects/createImage.ts';
import { plainCopy } from '../../../common/shapes/objects/objectTransfer.ts';
import { copyElsewhere } from '../../../common/shapes/transfer/copyTogether.ts';
import { SmartArt } from '../../../common/smartart/SmartArt.ts';

/** A copied drawing with the place that it had, in millimetres. */
export class DrawingCopyObject {
  constructor(
    readonly Drawing: CGraphicObjectBase,
    readonly X: number,
    readonly Y: number,
    readonly ExtX: number,
    readonly ExtY: number,
    /** What it took from layout and master as a placeholder. */
    readonly hierarchy: readonly (CGraphicObjectBase | null)[] = [],
  ) {}
}

/** A member of a group comes alone: it stands where it was seen. */
function takeOutOfGroup(member: CGraphicObjectBase, copy: CGraphicObjectBase): void {
  const { group, brush } = member;
  copy.group = null;
  if (!group) return;
  writeFrame(copy, frameWithoutGroup(member));
  if (copy instanceof CShape) copy.leaveDiagram();
  if (copy.spPr?.Fill?.type === c_oKweFill.FILL_TYPE_GRP && brush) copy.spPr.setFill(brush.createDuplicate());
}

/** What nobody here edits is a part of its own file: elsewhere there is what it shows. */
export function asShown(drawing: CGraphicObjectBase): CGraphicObjectBase {
  if (!(drawing instanceof CGroupShape) || drawing instanceof SmartArt) return drawing;
  if (!(drawing instanceof CKeptFrame)) {
    for (const [index, member] of drawing.spTree.entries()) drawing.spTree[index] = asShown(member);
    return drawing;
  }
  const group = new CGroupShape();
  group.setBDeleted(false);
  group.setNvGrpSpPr(drawing.nvGrpSpPr);
  if (drawing.spPr) group.setSpPr(drawing.spPr);
  for (const member of drawing.spTree) group.adoptMember(member);
  group.animation = drawing.animation;
  return group;
}

/** Copies of drawings that no history knows. On request, they look everywhere as they do here. */
export const copyDrawings = (drawings: readonly CGraphicObjectBase[], isOwnLook = false): DrawingCopyObject[] =>
  ExecuteNoHistory(
    () => {
      const copies = copyElsewhere(drawings, (drawing) => {
        const copy = isOwnLook ? drawing.getCopyWithSourceFormatting() : drawing.copy(plainCopy());
        takeOutOfGroup(drawing, copy);
        return copy;
      });
      return copies.map((copy, index) => {
        const drawing = drawings[index]!;
        const { x, y, extX, extY, group } = drawing;
        const frame = group ? copy.spPr?.xfrm : null;
        return new DrawingCopyObject(copy, frame?.offX ?? x, frame?.offY ?? y, extX, extY, drawing.getHierarchy());
      });
    },
    null,
    [],
  );

/** What lives in its file alone and shows no drawings, such as a slicer, is a picture elsewhere. */
const pictureOf = (drawing: CGraphicObjectBase): string =>
  drawing instanceof CKeptFrame && !(drawing instanceof SmartArt) && !drawing.spTree.length
    ? drawing.getBase64Img()
    : '';

/** The same for other files. */
export const copyDrawingsForOthers = (
  drawings: readonly CGraphicObjectBase[],
  isOwnLook = false,
): DrawingCopyObject[] =>
  ExecuteNoHistory(
    () =>
      copyDrawings(drawings, isOwnLook).map(({ Drawing, X, Y, ExtX, ExtY }, index) => {
        const address = pictureOf(drawings[index]!);
        const shown = address ? createImage(address, X, Y, ExtX, ExtY) : asShown(Drawing);
        return new DrawingCopyObject(shown, X, Y, ExtX, ExtY);
      }),
    null,
    [],
  );
