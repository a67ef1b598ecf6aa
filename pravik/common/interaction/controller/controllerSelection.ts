import type { CDocumentContentBase } from '../../../word/content/CDocumentContentBase.ts';
import {
  historyitem_type_ChartSpace,
  historyitem_type_Cnx,
  historyitem_type_Control,
  historyitem_type_GraphicFrame,
  historyitem_type_GroupShape,
  historyitem_type_ImageShape,
  historyitem_type_OleObject,
  historyitem_type_Shape,
  historyitem_type_SlicerView,
  historyitem_type_SmartArt,
} from '../../base/codes/objectTypes.ts';
import { editor } from '../../base/globals.ts';
import { methodsOf } from '../../base/methods.ts';
import type { CGraphicObjectBase } from '../../shapes/objects/CGraphicObjectBase.ts';
import { CGroupShape } from '../../shapes/objects/CGroupShape.ts';
import { canSelectDrawing } from '../../shapes/objects/objectBounds.ts';
import { drawingOfText } from '../../shapes/objects/text/drawingTexts.ts';
import type { DrawingObjectsController } from '../DrawingObjectsController.ts';
import { isFramedOn } from '../handles.ts';
import { NullState } from '../states/controllerStates.ts';

/** What was selected, as undo brings it back. */
export interface DrawingSelectionState {
  readonly drawings: readonly CGraphicObjectBase[];
  readonly group: CGroupShape | null;
  readonly members: readonly CGraphicObjectBase[];
  readonly page: number;
  /** What within the one selected drawing is selected. */
  readonly part: object | null;
  /** Whether somebody works with the points of its outline. */
  readonly hasPoints: boolean;
}

/** Drawings by their kinds. */
export interface ObjectsByTypes {
  shapes: CGraphicObjectBase[];
  images: CGraphicObjectBase[];
  groups: CGraphicObjectBase[];
  charts: CGraphicObjectBase[];
  tables: CGraphicObjectBase[];
  oleObjects: CGraphicObjectBase[];
  slicers: CGraphicObjectBase[];
  smartArts: CGraphicObjectBase[];
}

const listOfType: Readonly<Record<number, keyof ObjectsByTypes | undefined>> = {
  [historyitem_type_Shape]: 'shapes',
  [historyitem_type_Control]: 'shapes',
  [historyitem_type_Cnx]: 'shapes',
  [historyitem_type_ImageShape]: 'images',
  [historyitem_type_GroupShape]: 'groups',
  [historyitem_type_ChartSpace]: 'charts',
  [historyitem_type_GraphicFrame]: 'tables',
  [historyitem_type_OleObject]: 'oleObjects',
  [historyitem_type_SlicerView]: 'slicers',
  [historyitem_type_SmartArt]: 'smartArts',
};
/** Of the members of groups, these are listed with the others. */
const listedMembers: readonly (keyof ObjectsByTypes)[] = ['shapes', 'images', 'charts', 'tables', 'oleObjects'];

/** Sorts drawings by their kinds; on request, with the members of groups. */
export function getObjectsByTypesFromArr(
  drawings: readonly CGraphicObjectBase[],
  isWithMembers = false,
): ObjectsByTypes {
  const found: ObjectsByTypes = {
    shapes: [],
    images: [],
    groups: [],
    charts: [],
    tables: [],
    oleObjects: [],
    slicers: [],
    smartArts: [],
  };
  for (const drawing of drawings) {
    const name = listOfType[drawing.getObjectType()];
    if (name) found[name].push(drawing);
    if (!isWithMembers || name !== 'groups') continue;
    const inner = getObjectsByTypesFromArr((drawing as CGroupShape).spTree, true);
    for (const list of listedMembers) found[list].push(...inner[list]);
  }
  return found;
}

/** The drawing outside of groups that a drawing belongs to. */
export const topOf = (drawing: CGraphicObjectBase): CGraphicObjectBase => drawing.group?.getMainGroup() ?? drawing;

/** Selection goes from the outside in: a drawing, a member of its group, the text in either. */
export const controllerSelection = methodsOf<DrawingObjectsController>()({
  selectObject(drawing: CGraphicObjectBase, page: number): void {
    drawing.select(this, page);
    this.lastSelectedObject = null;
    editor?.addMacroStepData?.('SelectDrawing', [...this.selectedObjects]);
  },

  deselectObject(drawing: CGraphicObjectBase): void {
    if (!this.selectedObjects.includes(drawing)) return;
    drawing.deselect(this);
    if (!this.selectedObjects.length) this.lastSelectedObject = drawing;
    editor?.addMacroStepData?.('DeselectDrawing', { name: drawing.getObjectName() });
  },

  /** Selects a drawing wherever it is: a member of a group with its group. */
  selectMember(drawing: CGraphicObjectBase, page: number): void {
    const top = topOf(drawing);
    if (!this.selectedObjects.includes(top)) this.selectObject(top, page);
    if (top === drawing || !(top instanceof CGroupShape)) return;
    this.selection.groupSelection = top;
    top.selectObject(drawing, page);
    this.onChangeDrawingsSelection();
  },

  /** Leaves what is selected within the drawings; they stay selected. */
  resetInternalSelection(): void {
    this.endMarks();
    const { groupSelection } = this.selection;
    this.selection.groupSelection = null;
    groupSelection?.resetSelection(this);
    this.onChangeDrawingsSelection();
  },

  resetSelection(): void {
    this.resetInternalSelection();
    for (const drawing of [...this.selectedObjects]) drawing.deselect(this);
    this.selectedObjects = [];
    this.onChangeDrawingsSelection();
    this.updateOverlay();
  },

  resetSelectionState(): void {
    this.resetSelection();
    this.clearTrackObjects();
    this.clearPreTrackObjects();
    const tool = this.getTool();
    if (tool) tool.drop();
    else this.changeCurrentState(new NullState(this));
  },

  onChangeDrawingsSelection(): void {
    this.drawingObjects.onSelectionChanged?.();
  },

  /** All drawings, or within a group all of its members. */
  selectAll(): void {
    const { groupSelection: group } = this.selection;
    if (group) {
      group.resetSelection(this);
      for (const member of group.getArrGraphicObjects()) group.selectObject(member, group.selectStartPage);
      this.onChangeDrawingsSelection();
    } else {
      this.resetSelection();
      for (const drawing of this.drawingObjects.getDrawingObjects()) this.selectObject(drawing, drawing.pageIndex);
    }
    this.updateOverlay();
  },

  /**
   * Keys lead from drawing to drawing, and within a group from member to member. In texts they have other uses, until a drawing
   * is asked for.
   */
  selectNext(isBack: boolean, isAsked = false): boolean {
    const { drawingObjects: surface, selection } = this;
    const { groupSelection: group } = selection;
    if (surface.hasWordShapes && !isAsked && !this.hasDrawings()) return false;
    if (!surface.canEdit() || selection.textSelection) return false;
    const drawings = (group?.getArrGraphicObjects() ?? surface.getDrawingObjects()).filter(canSelectDrawing);
    const step = isBack ? -1 : 1;
    const from = this.getSelectedArray().at(isBack ? 0 : -1);
    const at = from ? drawings.indexOf(from) + step : Math.min(step, 0);
    const next = drawings.at(at % drawings.length);
    if (!next) return false;
    const page = group?.selectStartPage ?? next.pageIndex;
    group?.resetSelection(this);
    if (!group) this.resetSelection();
    this.selectMember(next, page);
    surface.sendGraphicObjectProps();
    this.updateOverlay();
    return true;
  },

  /** The selected drawings, or the selected members of the group that is worked on. */
  getSelectedArray(): CGraphicObjectBase[] {
    const { drawingObjects: surface, selectedObjects } = this;
    const { groupSelection: group } = this.selection;
    if (group && surface.hasDrawing(group)) {
      const members = group.getArrGraphicObjects();
      const selected = group.selectedObjects.filter((member) => members.includes(member));
      if (selected.length) return selected;
    }
    return selectedObjects.filter((drawing) => surface.hasDrawing(drawing));
  },

  /** Those with a frame on a page: a text with the cursor may have gone on there in another box than its own. */
  getFramedArray(page: number): CGraphicObjectBase[] {
    return this.getSelectedArray().filter((drawing) => isFramedOn(drawing, page));
  },

  getSelectedObjectsByTypes(isWithMembers = false): ObjectsByTypes {
    return getObjectsByTypesFromArr(this.getSelectedArray(), isWithMembers);
  },

  /** Whether drawings are selected, and no text in them. */
  hasDrawings(): boolean {
    return this.selectedObjects.length > 0 && !this.selection.textSelection && this.getSelectedArray().length > 0;
  },

  /** The cursor has gone into a text: its drawing is selected with it. */
  selectText(text: CDocumentContentBase, page: number): void {
    const drawing = drawingOfText(text);
    if (!drawing) return;
    const isSelected = this.getSelectedArray().includes(drawing) && this.selectedObjects.length === 1;
    if (!isSelected) {
      this.resetSelection();
      this.selectMember(drawing, page);
    }
    drawing.parts?.enterText(text);
    this.updateOverlay();
  },

  /** Goes one level up: from a text to its drawing, from a member to its group, and from there to nothing. */
  leaveLevel(): boolean {
    const { textSelection, groupSelection } = this.selection;
    const parts = this.getSelectedArray().find((drawing) => drawing.parts?.isSelected)?.parts;
    if (this.marks.size && this.endMarks()) return true;
    if (textSelection) {
      const { selectStartPage } = topOf(textSelection);
      const part = textSelection.parts?.getState() ?? null;
      this.drawingObjects.enterText(null, selectStartPage);
      if (!this.getSelectedArray().includes(textSelection)) this.selectMember(textSelection, selectStartPage);
      textSelection.parts?.leaveText();
      textSelection.parts?.setState(part);
    } else if (parts) parts.leave();
    else if (groupSelection) this.resetInternalSelection();
    else if (this.selectedObjects.length) this.resetSelection();
    else return false;
    this.drawingObjects.sendGraphicObjectProps();
    this.updateOverlay();
    return true;
  },

  /** Ends what lies over the drawings for as long as somebody works with it. */
  endMarks(): boolean {
    let isEnded = false;
    for (const marks of [...this.marks])
      if (marks.end) {
        this.marks.delete(marks);
        marks.end();
        isEnded = true;
      }
    return isEnded;
  },

  // What undo brings back

  getSelectionState(): DrawingSelectionState[] {
    const { selectedObjects, selection } = this;
    const { groupSelection: group } = selection;
    const [drawing, ...others] = this.getSelectedArray();
    return [
      {
        // One that a script or somebody else has removed is selected no more.
        drawings: selectedObjects.filter((one) => this.drawingObjects.hasDrawing(one)),
        group,
        members: group ? [...group.selectedObjects] : [],
        page: selectedObjects[0]?.selectStartPage ?? 0,
        part: others.length ? null : (drawing?.parts?.getState() ?? null),
        hasPoints: selection.geometrySelection !== null,
      },
    ];
  },

  setSelectionState(states: readonly DrawingSelectionState[], index = states.length - 1): void {
    const state = states[index];
    this.resetSelectionState();
    if (!state) return;
    const { drawings, group, members, page, part, hasPoints } = state;
    for (const drawing of drawings) if (this.drawingObjects.hasDrawing(drawing)) this.selectObject(drawing, page);
    if (group && this.selectedObjects.includes(group)) {
      const present = group.getArrGraphicObjects();
      for (const member of members) if (present.includes(member)) this.selectMember(member, page);
    }
    this.getSelectedArray()[0]?.parts?.setState(part);
    if (hasPoints) this.startEditGeometry();
  },
});
