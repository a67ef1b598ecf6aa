import { c_oKweFill } from '../../base/codes/drawing.ts';
import {
  historydescription_CommonDrawings_Group,
  historydescription_CommonDrawings_Ungroup,
} from '../../base/codes/historyDescriptions.ts';
import { historyitem_type_GroupShape } from '../../base/codes/objectTypes.ts';
import { makeObject } from '../../base/ids/objectClasses.ts';
import { methodsOf } from '../../base/methods.ts';
import { CSpPr } from '../../format/shape/CSpPr.ts';
import { CXfrm } from '../../format/shape/CXfrm.ts';
import { UniNvPr } from '../../format/shape/nonVisual.ts';
import { normalizeRotate } from '../../format/shape/rotation.ts';
import type { CGraphicObjectBase } from '../../shapes/objects/CGraphicObjectBase.ts';
import { CGroupShape } from '../../shapes/objects/CGroupShape.ts';
import { CShape } from '../../shapes/objects/CShape.ts';
import { toFrame } from '../../shapes/objects/objectBounds.ts';
import type { DrawingFrame } from '../../shapes/objects/objectFrame.ts';
import type { DrawingObjectsController } from '../DrawingObjectsController.ts';
import { isInline } from '../handles.ts';
import { frameOf } from '../tracks/frameTracks.ts';
import { kindOfDrawing, leavesOf } from './drawingTraits.ts';

export function canBeGrouped(drawing: CGraphicObjectBase): boolean {
  // Files know lines for signatures by themselves alone.
  const isForSigning = drawing instanceof CShape && drawing.signatureLine !== null;
  const isFree = !drawing.group && !isInline(drawing) && !drawing.isPlaceholder() && !isForSigning;
  return isFree && !drawing.isLocked('noGrp') && kindOfDrawing(drawing) !== 'table';
}

const canBeUngrouped = (drawing: CGraphicObjectBase): drawing is CGroupShape =>
  drawing instanceof CGroupShape &&
  !drawing.isSmartArtObject() &&
  !drawing.group &&
  !isInline(drawing) &&
  !drawing.isLocked('noUngrp');

/** Gives a drawing a frame, which counts in its group if it has one. */
export function writeFrame(drawing: CGraphicObjectBase, frame: DrawingFrame): void {
  const { x, y, extX, extY, rot, flipH, flipV } = frame;
  const { group } = drawing;
  const xfrm = drawing.frameForSize();
  const scale = drawing.getScaleCoefficient();
  const { cx, cy } = group?.getResultScaleCoefficients() ?? { cx: scale, cy: scale };
  const { chOffX = 0, chOffY = 0 } = group?.spPr?.xfrm ?? {};
  xfrm.setOffX(x / cx + (chOffX ?? 0));
  xfrm.setOffY(y / cy + (chOffY ?? 0));
  // The cells of a sheet give a drawing its size, which no change tells: in a group it has the one that is told here.
  const isOfCells = drawing.drawingBase !== null;
  if (isOfCells || xfrm.extX !== extX / cx) xfrm.setExtX(extX / cx);
  if (isOfCells || xfrm.extY !== extY / cy) xfrm.setExtY(extY / cy);
  xfrm.setRot(rot);
  xfrm.setFlipH(flipH);
  xfrm.setFlipV(flipV);
}

/** The frame that leaves a member where it is seen when it stands in no group any more. */
export function frameWithoutGroup(member: CGraphicObjectBase): DrawingFrame {
  const { extX, extY, transform } = member;
  const [x, y] = toFrame(transform, extX / 2, extY / 2);
  return {
    x: x - extX / 2,
    y: y - extY / 2,
    extX,
    extY,
    rot: normalizeRotate(member.getFullRotate()),
    flipH: member.getFullFlipH(),
    flipV: member.getFullFlipV(),
  };
}

/** Drawings become one, and several again. */
export const groupCommands = methodsOf<DrawingObjectsController>()({
  /** The selected drawings that can lie in a group, from below. */
  getArrayForGrouping(): CGraphicObjectBase[] {
    const selected = this.getSelectedArray().filter(canBeGrouped);
    return this.drawingObjects.getDrawingObjects().filter((drawing) => selected.includes(drawing));
  },

  canGroup(): boolean {
    return this.getArrayForGrouping().length > 1;
  },

  /** A group that holds drawings; null for fewer than two. It is not on the page yet. */
  getGroup(given?: readonly CGraphicObjectBase[]): CGroupShape | null {
    const drawings = given ?? this.getArrayForGrouping();
    if (drawings.length < 2) return null;
    const frames = drawings.map(frameOf);
    const scale = drawings[0]!.getScaleCoefficient();
    const boxes = drawings.map(({ transform, extX, extY }) => {
      const corners = [toFrame(transform, 0, 0), toFrame(transform, extX, 0), toFrame(transform, extX, extY)];
      corners.push(toFrame(transform, 0, extY));
      return { xs: corners.map(([x]) => x), ys: corners.map(([, y]) => y) };
    });
    const [left, top] = [Math.min(...boxes.flatMap(({ xs }) => xs)), Math.min(...boxes.flatMap(({ ys }) => ys))];
    const width = (Math.max(...boxes.flatMap(({ xs }) => xs)) - left) / scale;
    const height = (Math.max(...boxes.flatMap(({ ys }) => ys)) - top) / scale;
    const group = makeObject(historyitem_type_GroupShape, CGroupShape);
    const names = new UniNvPr();
    names.cNvPr!.setName(group.getTypeName());
    group.setNvGrpSpPr(names);
    group.setSpPr(new CSpPr());
    group.spPr!.setXfrm(new CXfrm());
    group.setTransformParams(left / scale, top / scale, width, height, 0, false, false);
    const xfrm = group.spPr!.xfrm!;
    xfrm.setChOffX(0);
    xfrm.setChOffY(0);
    xfrm.setChExtX(width);
    xfrm.setChExtY(height);
    for (const [index, drawing] of drawings.entries()) {
      const frame = frames[index]!;
      writeFrame(drawing, { ...frame, x: frame.x - left, y: frame.y - top });
      drawing.setGroup(group);
      group.addToSpTree(group.spTree.length, drawing);
    }
    group.setBDeleted(false);
    return group;
  },

  /** Makes a group of the selected drawings, as one step to undo. It is selected then. */
  createGroup(): CGroupShape | null {
    this.layOutSelected();
    const drawings = this.getArrayForGrouping();
    if (drawings.length < 2) return null;
    const page = drawings[0]!.selectStartPage;
    let group: CGroupShape | null = null;
    this.changeDrawings(historydescription_CommonDrawings_Group, () => {
      this.resetSelection();
      group = this.getGroup(drawings);
      if (!group) return;
      this.drawingObjects.replaceDrawings(drawings, [group]);
      this.selectObject(group, page);
    });
    return group;
  },

  /** The selected groups that can be taken apart. A selected member stands for its group. */
  getGroupsToUngroup(): CGroupShape[] {
    return this.selectedObjects.filter(canBeUngrouped).filter((group) => this.drawingObjects.hasDrawing(group));
  },

  /** Whether selected groups can be taken apart; with a list asked for, those that can. */
  canUnGroup(isList = false): boolean | CGroupShape[] {
    const groups = this.getGroupsToUngroup();
    return isList ? groups : groups.length > 0;
  },

  /** Takes the selected groups apart, as one step to undo. Their members are selected then. */
  unGroup(): boolean {
    this.layOutSelected();
    const groups = this.getGroupsToUngroup();
    if (!groups.length) return false;
    return this.changeDrawings(historydescription_CommonDrawings_Ungroup, () => {
      this.resetSelection();
      for (const group of groups) {
        const { selectStartPage: page } = group;
        const members = [...group.spTree];
        const frames = members.map(frameWithoutGroup);
        // A fill that was the group's becomes their own.
        for (const leaf of leavesOf(members))
          if (leaf.spPr?.Fill?.type === c_oKweFill.FILL_TYPE_GRP && leaf.brush)
            leaf.spPr.setFill(leaf.brush.createDuplicate());
        for (const [index, member] of members.entries()) {
          group.removeFromSpTree(member.Id);
          member.setGroup(null);
          writeFrame(member, frames[index]!);
        }
        this.drawingObjects.replaceDrawings([group], members);
        for (const member of members) this.selectObject(member, page);
      }
    });
  },
});
