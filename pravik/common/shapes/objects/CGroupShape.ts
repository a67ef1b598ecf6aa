import {
  historyitem_AutoShapes_AddToDrawingObjects,
  historyitem_GroupShapeAddToSpTree,
  historyitem_GroupShapeRemoveFromSpTree,
  historyitem_GroupShapeSetNvGrpSpPr,
  historyitem_ShapeSetBDeleted,
  historyitem_SmartArtDrawing,
} from '../../base/codes/historyItems.ts';
import { historyitem_type_GroupShape } from '../../base/codes/objectTypes.ts';
import { History } from '../../base/globals.ts';
import { makeObject, registerObjectClass } from '../../base/ids/objectClasses.ts';
import { addMethods, type MethodsBeyond } from '../../base/methods.ts';
import { ownedObject, RecordedFields, type RecordedMembers, recorded } from '../../format/base/recordedFields.ts';
import type { COuterShdw } from '../../format/effects/effects.ts';
import type { CUniFill } from '../../format/fills/CUniFill.ts';
import { IsHiddenObj, type UniNvPr } from '../../format/shape/nonVisual.ts';
import type { CBodyPr } from '../../format/text/CBodyPr.ts';
import type { CGraphicsBase } from '../../graphics/CGraphicsBase.ts';
import type { CChangesBase } from '../../history/changes/CChangesBase.ts';
import { CChangesDrawingsContent, drawingContent } from '../../history/changes/drawings/contentChanges.ts';
import type { Point } from '../../smartart/model/DataModel.ts';
import { CGraphicObjectBase } from './CGraphicObjectBase.ts';
import { groupFrame } from './groupFrame.ts';
import { groupMembers } from './groupMembers.ts';
import { groupSelection } from './groupSelection.ts';
import type { CCopyObjectProperties, DrawingRenderer } from './types.ts';

const table = {
  nvGrpSpPr: recorded(historyitem_GroupShapeSetNvGrpSpPr, ownedObject<UniNvPr>()),
};
const fields = new RecordedFields(table);

for (const type of [historyitem_GroupShapeAddToSpTree, historyitem_GroupShapeRemoveFromSpTree])
  drawingContent(type, (group: CGroupShape) => group.spTree);

/** What of a shape's look people change. */
export type MemberLook = 'Fill' | 'ln' | 'geometry';

/** A member whose text is edited, or a chart whose parts are selected. */
export interface GroupSelection {
  textSelection: CGraphicObjectBase | null;
  chartSelection: SelectedChart | null;
  groupSelection?: { documentUpdateSelectionState(): void } | null;
}

/** A chart in a group, as the selection touches it. */
export interface SelectedChart extends CGraphicObjectBase {
  readonly selection: { readonly textSelection: CGraphicObjectBase | null };
  resetSelection(isKeepingContent?: boolean): void;
  getSelectionState(): object;
  setSelectionState(state: object): void;
  documentUpdateSelectionState(): void;
  paragraphAdd(item: object, isRecalculate?: boolean): void;
}

const groups = [groupFrame, groupSelection, groupMembers] as const;

export interface CGroupShape extends RecordedMembers<typeof table>, MethodsBeyond<CGraphicObjectBase, typeof groups> {}

/**
 * Drawings that behave as one. Their frames lie in a space of the group, which is stretched over its frame: the two
 * factors of that are the scale coefficients.
 */
export class CGroupShape extends CGraphicObjectBase {
  /** The members, the lowest first. */
  spTree: CGraphicObjectBase[] = [];
  /** The same with the members of groups in place of these. */
  arrGraphicObjects: CGraphicObjectBase[] = [];
  /** The selected members at any depth: only the outermost group has them. */
  selectedObjects: CGraphicObjectBase[] = [];
  selection: GroupSelection = { textSelection: null, chartSelection: null };
  scaleCoefficients = { cx: 1, cy: 1 };
  compiledFill: CUniFill | null = null;

  constructor() {
    super();
    fields.unset(this);
  }

  override getPictureFineness(): number {
    return Math.max(0, ...this.spTree.map((member) => member.getPictureFineness()));
  }

  override getObjectType(): number {
    return historyitem_type_GroupShape;
  }

  getUniNvProps(): UniNvPr | null {
    return this.nvGrpSpPr;
  }

  getTypeName(): string {
    return 'Group';
  }

  override isGroup(): boolean {
    return true;
  }

  getMainGroup(): CGroupShape {
    return this.group?.getMainGroup() ?? this;
  }

  getArrGraphicObjects(): CGraphicObjectBase[] {
    if (this.recalcInfo.recalculateArrGraphicObjects) this.recalculateArrGraphicObjects();
    return this.arrGraphicObjects;
  }

  addToSpTree(position: number | undefined, member: CGraphicObjectBase): void {
    const at = position ?? this.spTree.length;
    History.Add(new CChangesDrawingsContent(this, historyitem_GroupShapeAddToSpTree, at, [member], true));
    this.spTree.splice(at, 0, member);
    this.noteMember(member);
    this.handleUpdateSpTree();
  }

  /** A change that gives or takes members: others may have put here what the person had on the slide. */
  createContentChange(isAdd: boolean): CChangesDrawingsContent {
    const type = isAdd ? historyitem_GroupShapeAddToSpTree : historyitem_GroupShapeRemoveFromSpTree;
    return new CChangesDrawingsContent(this, type, 0, [], isAdd);
  }

  /** Takes a member out, by its place; gives it. */
  removeFromSpTreeByPos(position: number): CGraphicObjectBase | null {
    const member = this.spTree[position];
    if (!member) return null;
    History.Add(new CChangesDrawingsContent(this, historyitem_GroupShapeRemoveFromSpTree, position, [member], false));
    this.spTree.splice(position, 1);
    this.handleUpdateSpTree();
    return member;
  }

  removeFromSpTree(id: string): CGraphicObjectBase | null {
    return this.removeFromSpTreeByPos(this.spTree.findIndex((member) => member.Id === id));
  }

  /** Whether people may write into a member; in a diagram, where its data have a place for that. */
  canEditTextOf(_member: CGraphicObjectBase): boolean {
    return true;
  }

  /** Whether people may move, size and turn a member; in a diagram, where its layout knows the shape. */
  canArrange(_member: CGraphicObjectBase): boolean {
    return true;
  }

  /** Members have other frames: true where the group settles that without a new frame of its own. */
  settleMembers(): boolean {
    return false;
  }

  /** Takes members out in a way of its own: true where the group knows one. */
  removeMembers(_members: readonly CGraphicObjectBase[]): boolean {
    return false;
  }

  /** A member has come, and looks as it does until somebody changes that. */
  noteMember(_member: CGraphicObjectBase): void {}
  /** The text of a member has changed, by whatever. */
  handleMemberText(_member: CGraphicObjectBase): void {}
  /** Brings the letters of a member to a size that fits: true where the group does that. */
  fitMember(_member: CGraphicObjectBase): boolean {
    return false;
  }
  /** The point of a diagram's data that a member shows. */
  pointOf(_member: CGraphicObjectBase): Point | null {
    return null;
  }
  /** What a member asks people to write while it is empty. */
  promptOf(_member: CGraphicObjectBase): string | undefined {
    return undefined;
  }
  /** Whether a member waits for a picture. */
  takesPicture(_member: CGraphicObjectBase): boolean {
    return false;
  }
  /** A member has another fill, line or outline. */
  handleMemberLook(_member: CGraphicObjectBase, _part: MemberLook): void {}
  /** A member is called otherwise, leads elsewhere, or its text stands otherwise in it. */
  handleMemberDetails(_member: CGraphicObjectBase): void {}

  /** Lets the text of a member stand otherwise in its shape: true where the group does that. */
  changeMemberBody(_member: CGraphicObjectBase, _bodyPr: CBodyPr): boolean {
    return false;
  }

  /** Whether a shadow is that of the group as a whole, not one of each member; then it takes one here. */
  get throwsOneShadow(): boolean {
    return false;
  }
  changeShadow(_shadow: COuterShdw | null): void {}

  handleUpdateSpTree(): void {
    this.recalcInfo.recalculateArrGraphicObjects = true;
    this.recalcBounds();
    this.group?.handleUpdateSpTree();
    this.addToRecalculate();
  }

  override handleUpdateTheme(): void {
    super.handleUpdateTheme();
    for (const member of this.spTree) member.handleUpdateTheme();
  }

  override Refresh_RecalcData(change: Pick<CChangesBase, 'Type'>): void {
    if (this.bDeleted) return;
    super.Refresh_RecalcData(change);
    fields.refresh(this, change);
    switch (change.Type) {
      case historyitem_AutoShapes_AddToDrawingObjects:
      case historyitem_ShapeSetBDeleted:
      case historyitem_SmartArtDrawing:
        this.addToRecalculate();
        break;
      case historyitem_GroupShapeAddToSpTree:
      case historyitem_GroupShapeRemoveFromSpTree:
        this.handleUpdateSpTree();
    }
  }

  recalculate(): void {
    const { recalcInfo } = this;
    if (recalcInfo.recalculateBrush) this.recalculateBrush();
    if (recalcInfo.recalculatePen) this.recalculatePen();
    recalcInfo.recalculateBrush = false;
    recalcInfo.recalculatePen = false;
    if (recalcInfo.recalculateScaleCoefficients) this.getResultScaleCoefficients();
    this.settleTransform();
    if (recalcInfo.recalculateArrGraphicObjects) this.recalculateArrGraphicObjects();
    for (const member of this.spTree) member.recalculate();
    this.settleBounds();
  }

  override getLookParts(): unknown[] {
    return this.spTree.flatMap((member) => [member.x, member.y, member.rot, ...member.getLookParts()]);
  }

  /** What lies behind the members: only diagrams have that. */
  protected drawGround(_graphics: CGraphicsBase): void {}

  draw(graphics: DrawingRenderer): void {
    this.drawInRoom(graphics, () => {
      this.drawWithEffects(graphics, {
        body: (target) => {
          this.drawGround(target);
          for (const member of this.spTree) if (!IsHiddenObj(member)) member.draw(target);
        },
      });
    });
    graphics.reset?.();
    graphics.SetIntegerGrid(true);
  }

  copy(options?: CCopyObjectProperties): CGroupShape {
    return this.copy2(makeObject(historyitem_type_GroupShape, CGroupShape), options);
  }

  copy2(copy: CGroupShape, options?: CCopyObjectProperties): CGroupShape {
    fields.copy(this, copy);
    for (const member of this.spTree) {
      const isOwnLook = options?.bSaveSourceFormatting && !member.isGroup();
      const copied = isOwnLook ? member.getCopyWithSourceFormatting() : member.copy(options);
      if (options?.idMap) options.idMap[member.Id] = copied.Id;
      copy.addToSpTree(copy.spTree.length, copied);
      copied.setGroup(copy);
    }
    this.copyCommon(copy, options);
    return copy;
  }
}
addMethods(CGroupShape, groups);
fields.addSetters(CGroupShape.prototype);
registerObjectClass(historyitem_type_GroupShape, () => new CGroupShape());

/** A drawing with the members of groups. */
export const withMembers = (drawing: CGraphicObjectBase): CGraphicObjectBase[] =>
  drawing instanceof CGroupShape ? [drawing, ...drawing.spTree.flatMap(withMembers)] : [drawing];
