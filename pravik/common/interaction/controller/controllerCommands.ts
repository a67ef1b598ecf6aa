import {
  historydescription_CommonDrawings_ChangeChart,
  historydescription_Presentation_AddDrawing,
  historydescription_Spreadsheet_Remove,
} from '../../base/codes/historyDescriptions.ts';
import { methodsOf } from '../../base/methods.ts';
import { getParaDrawing } from '../../format/shape/getParaDrawing.ts';
import type { CGraphicObjectBase } from '../../shapes/objects/CGraphicObjectBase.ts';
import type { CGroupShape } from '../../shapes/objects/CGroupShape.ts';
import type { EditorKeyEvent } from '../../view/input/types.ts';
import { changeConnected, resetShapes } from '../connectors/connectedDrawings.ts';
import type { DrawingObjectsController } from '../DrawingObjectsController.ts';
import { isInline } from '../handles.ts';
import { MoveState } from '../states/controllerStates.ts';
import { settleGroup } from '../tracks/frameTracks.ts';

export const Key = {
  Backspace: 8,
  Tab: 9,
  Enter: 13,
  Escape: 27,
  Left: 37,
  Up: 38,
  Right: 39,
  Down: 40,
  Delete: 46,
  F2: 113,
} as const;

/** The ways of the arrow keys. */
const directions: Readonly<Record<number, readonly [x: number, y: number]>> = {
  [Key.Left]: [-1, 0],
  [Key.Up]: [0, -1],
  [Key.Right]: [1, 0],
  [Key.Down]: [0, 1],
};

/** What is done to the selected drawings. */
export const controllerCommands = methodsOf<DrawingObjectsController>()({
  /** Every change of drawings goes through here. It is one step to undo; false where nothing may be changed. */
  changeDrawings(description: number, change: () => void): boolean {
    const { drawingObjects: surface } = this;
    const isNew = description === historydescription_Presentation_AddDrawing;
    if (!surface.canEdit() || (!isNew && surface.areKept?.(this.selectedObjects))) return false;
    const { textSelection } = this.selection;
    surface.changeDrawings(description, () => changeConnected(this, change));
    if (textSelection) this.leaveReplaced(textSelection);
    surface.sendGraphicObjectProps();
    return true;
  },

  /** Where a diagram was laid out anew, another shape has come for the one with the cursor. */
  leaveReplaced(drawing: CGraphicObjectBase): void {
    const { group, selectStartPage } = drawing;
    if (!group?.isSmartArtObject() || group.spTree.includes(drawing)) return;
    const [successor = group] = group.selectedObjects;
    this.drawingObjects.enterText(null, selectStartPage);
    this.selectMember(successor, selectStartPage);
  },

  /** Removes what is selected. A group that loses all of its members goes with them. */
  remove(description: number = historydescription_Spreadsheet_Remove): boolean {
    const { groupSelection: group } = this.selection;
    const drawings = this.getSelectedArray();
    if (!drawings.length || drawings.some((drawing) => getParaDrawing(drawing)?.CheckDeletingLock())) return false;
    // What is gone isn't dragged on.
    this.cancelDrag();
    const isPart = group !== null && drawings.length < group.getArrGraphicObjects().length;
    return this.changeDrawings(description, () => {
      this.resetSelection();
      if (isPart && group.removeMembers(drawings)) {
        this.selectObject(group, group.selectStartPage);
        return;
      }
      resetShapes(this, !isPart && group ? [group] : drawings);
      if (!isPart) {
        for (const drawing of group ? [group] : drawings) this.drawingObjects.removeDrawing(drawing);
        return;
      }
      for (const member of drawings) removeMember(member.group!, member.Id);
      settleGroup(group);
      this.selectObject(group, group.selectStartPage);
    });
  },

  /** Removes what is selected within a drawing; false where the drawing itself is. */
  removePart(): boolean {
    const parts = this.getSelectedArray().find((drawing) => drawing.parts?.isSelected)?.parts;
    if (parts) this.changeDrawings(historydescription_CommonDrawings_ChangeChart, () => void parts.remove());
    return parts !== undefined;
  },

  /** What keys do with selected drawings; answers whether the key was used. */
  onKeyDown({ keyCode, ctrlKey, shiftKey }: EditorKeyEvent): boolean {
    if (keyCode === Key.Escape) return this.cancelDrag() || this.leaveLevel();
    if (keyCode === Key.Enter && this.endMarks()) return true;
    if (keyCode === Key.Tab && !ctrlKey) return this.selectNext(shiftKey === true);
    if (!this.hasDrawings()) return false;
    if (keyCode === Key.Delete || keyCode === Key.Backspace) return this.removePart() || this.remove();
    if (keyCode === Key.Enter || keyCode === Key.F2) return this.startEditTextCurrentShape();
    const direction = directions[keyCode];
    return direction !== undefined && this.moveSelectedObjectsByDir(direction, ctrlKey === true);
  },

  /** Lets go of what is being dragged: it stays where it was. A tool stays in the hand. */
  cancelDrag(): boolean {
    if (!this.isDragging) return false;
    const tool = this.getTool();
    if (tool) tool.drop();
    else this.curState.cancel();
    return true;
  },

  /** Moves what is selected without the pointer. */
  moveSelectedObjects(dx: number, dy: number): boolean {
    this.checkSelectedObjectsForMove();
    // The arrow keys lead past a drawing in a line, as past a letter.
    this.arrPreTrackObjects = this.arrPreTrackObjects.filter(
      ({ originalObject }) => originalObject && (originalObject.group || !isInline(originalObject)),
    );
    const major = this.arrPreTrackObjects[0]?.originalObject;
    if (!major || !this.drawingObjects.canEdit()) {
      this.clearPreTrackObjects();
      return false;
    }
    this.swapTrackObjects();
    const state = new MoveState(this, major, 0, 0);
    state.moveBy(dx, dy);
    state.commit();
    return true;
  },
});

/** Takes a member out of its group, and groups that are left empty with it. */
export function removeMember(group: CGroupShape, id: string): void {
  group.removeFromSpTree(id);
  if (!group.spTree.length && group.group) removeMember(group.group, group.Id);
}
