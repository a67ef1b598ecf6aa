/*
 * Keeps track of what is selected inside a group: the list of selected members, and the one text
 * or chart within which the user works. Saving, painting and typing ask for the text first, then
 * the chart, and fall back on the list of members only when neither is there. The group passes
 * itself to its members as their selector, in the place where a controller would stand. A saved
 * state is restored by clearing everything, selecting the members again and then giving the inner
 * selection back.
 */
import { historyitem_type_GraphicFrame, historyitem_type_Shape } from '../../base/codes/objectTypes.ts';
import { para_TextPr } from '../../base/codes/paraItems.ts';
import { methodsOf } from '../../base/methods.ts';
import { isRealNumber } from '../../format/base/comparison.ts';
import { getParaDrawing } from '../../format/shape/getParaDrawing.ts';
import type { CMatrix } from '../../graphics/CMatrix.ts';
import type { CGraphicObjectBase } from './CGraphicObjectBase.ts';
import type { CGroupShape, SelectedChart } from './CGroupShape.ts';
import type { CShape } from './CShape.ts';
import type { DrawingSelector } from './types.ts';

/** A text in a member, as far as its selection goes. */
interface SelectableText {
  RemoveSelection?(): void;
  GetSelectionState?(): readonly object[];
  SetSelectionState?(state: readonly object[], index: number): void;
  DrawSelectionOnPage?(page: number): void;
}

/** The view, as it shows the caret and the selected text. */
interface SelectionView {
  SelectClear?(): void;
  TargetEnd?(): void;
  UpdateTargetTransform?(transform: CMatrix | null): void;
}

/** What can be selected in a member. */
interface SelectableMember extends CGraphicObjectBase {
  readonly graphicObject?: SelectableText | null;
  readonly transformText?: CMatrix;
  updateSelectionState?(view?: object | null): void;
  paragraphAdd?(item: object, isRecalculate?: boolean): void;
}

/**
 * The three forms are told apart by their key alone, so each needs one that the others lack.
 */
export type GroupSelectionState =
  | { textObject: SelectableMember; selectStartPage: number; textSelection: readonly object[] }
  | { chartObject: SelectedChart; selectStartPage: number; chartSelection: object }
  | { selection: { object: CGraphicObjectBase; pageIndex: number }[] };

const textIn = (member: CGraphicObjectBase): SelectableText | null => member.getDocContent() as SelectableText | null;

/** What is selected in a group. */
export const groupSelection = methodsOf<CGroupShape>()({
  selectObject(member: CGraphicObjectBase, page: number): void {
    member.select(this as unknown as DrawingSelector, page);
  },

  // Works on the list and the flag directly, without the member's own deselect. A member that is
  // not in the list still loses its flag.
  deselectObject(member: CGraphicObjectBase): void {
    const at = this.selectedObjects.indexOf(member);
    if (at >= 0) this.selectedObjects.splice(at, 1);
    member.selected = false;
  },

  resetSelection(controller?: DrawingSelector | null): void {
    this.selection.textSelection = null;
    this.selection.chartSelection?.resetSelection();
    this.selection.chartSelection = null;
    // Goes over a reversed copy, so the list may shrink while members are deselected.
    for (const member of this.selectedObjects.toReversed()) {
      // One that has left the group meanwhile goes from this list all the same.
      const { group } = member;
      // For the length of the call the member points to this group, whatever it belongs to now;
      // its real group is put back right after.
      member.group = this;
      member.deselect(controller);
      member.group = group;
    }
  },

  resetInternalSelectionObject(member: SelectableMember): void {
    const { selection } = this;
    if (selection.textSelection === member) {
      // A table keeps its text in graphicObject, other members in their document content.
      const isTable = member.getObjectType() === historyitem_type_GraphicFrame;
      (isTable ? member.graphicObject : textIn(member))?.RemoveSelection?.();
    }
    if (selection.chartSelection === (member as CGraphicObjectBase)) {
      selection.chartSelection.resetSelection();
      selection.chartSelection = null;
    }
  },

  /** The group is about to go: nothing in it stays selected. */
  deselectInternal(controller: DrawingSelector): void {
    // The selection is kept by the outermost group, even when the one that goes is nested deeper.
    const main = this.getMainGroup();
    if (!main.selectedObjects.length) return;
    const drop = (member: CGraphicObjectBase): void => {
      main.deselectObject(member);
      main.resetInternalSelectionObject(member);
    };
    // Deleted members go first, wherever they lie in the outer group. Each drop splices the list,
    // hence the copies in both loops.
    for (const member of main.selectedObjects.toReversed()) if (member.bDeleted) drop(member);
    const own = new Set(this.getArrGraphicObjects());
    for (const member of [...main.selectedObjects]) if (own.has(member)) drop(member);
    // The controller lets go of the group only when nothing else in it is selected.
    if (!main.selectedObjects.length) controller.selection.groupSelection = null;
  },

  getSelectionState(): GroupSelectionState {
    const { textSelection, chartSelection } = this.selection;
    if (textSelection) {
      // A member without text content gives an empty state, so the member itself can still be
      // selected again later.
      const state = textIn(textSelection)?.GetSelectionState?.() ?? [];
      return { textObject: textSelection, selectStartPage: textSelection.selectStartPage, textSelection: state };
    }
    if (chartSelection) {
      const { selectStartPage } = chartSelection;
      return { chartObject: chartSelection, selectStartPage, chartSelection: chartSelection.getSelectionState() };
    }
    return { selection: this.selectedObjects.map((object) => ({ object, pageIndex: object.selectStartPage })) };
  },

  setSelectionState(state: GroupSelectionState): void {
    // The old selection must go first, or its members would stay in the list beside the restored
    // ones.
    this.resetSelection(this as unknown as DrawingSelector);
    if ('textObject' in state) {
      this.selectObject(state.textObject, state.selectStartPage);
      this.selection.textSelection = state.textObject;
      // The index points to the last entry of the saved state: 2 for three entries, -1 for an
      // empty one.
      textIn(state.textObject)?.SetSelectionState?.(state.textSelection, state.textSelection.length - 1);
    } else if ('chartObject' in state) {
      this.selectObject(state.chartObject, state.selectStartPage);
      this.selection.chartSelection = state.chartObject;
      state.chartObject.setSelectionState(state.chartSelection);
    } else for (const { object, pageIndex } of state.selection) this.selectObject(object, pageIndex);
  },

  documentUpdateSelectionState(): void {
    // An inner group comes after an edited text but before a chart. With none of the three, the
    // view drops both the selected text and the caret.
    const { textSelection, groupSelection: inner, chartSelection } = this.selection;
    const view = this.getDrawingDocument() as SelectionView | null;
    if (textSelection) (textSelection as SelectableMember).updateSelectionState?.(view);
    else if (inner) inner.documentUpdateSelectionState();
    else if (chartSelection) chartSelection.documentUpdateSelectionState();
    else {
      view?.SelectClear?.();
      view?.TargetEnd?.();
    }
  },

  drawSelectionPage(page: number): void {
    const { textSelection, chartSelection } = this.selection;
    // A title or another text inside a chart is found through the chart's own selection. A chart
    // selected without a text in it paints nothing here.
    const member = (textSelection ?? chartSelection?.selection.textSelection) as SelectableMember | null | undefined;
    if (!member) return;
    const view = this.getDrawingDocument() as SelectionView | null;
    // The view gets the transform before the selection is drawn, and as a copy, so it doesn't
    // share the member's matrix. Null tells it that the member has no transform for text.
    view?.UpdateTargetTransform?.(member.transformText?.CreateDublicate() ?? null);
    textIn(member)?.DrawSelectionOnPage?.(page);
  },

  // Text properties go to all selected members, while other items need one place to go: the edited
  // text, the chart, or a single selected shape, which then begins to be edited.
  paragraphAdd(item: { readonly Type?: number }, isRecalculate?: boolean): void {
    const { textSelection, chartSelection } = this.selection;
    if (textSelection) {
      (textSelection as SelectableMember).paragraphAdd?.(item, isRecalculate);
      return;
    }
    if (chartSelection) {
      chartSelection.paragraphAdd(item, isRecalculate);
      return;
    }
    const [first, ...others] = this.selectedObjects as SelectableMember[];
    if (item.Type === para_TextPr) {
      for (const member of this.selectedObjects as SelectableMember[]) member.paragraphAdd?.(item, isRecalculate);
      return;
    }
    if (first && !others.length && first.getObjectType() === historyitem_type_Shape) {
      if (!(first as unknown as CShape).canEditText()) return;
      // Set before the item is added, so from here on the shape counts as the edited text and the
      // next item takes the short way above.
      this.selection.textSelection = first;
      first.paragraphAdd?.(item, isRecalculate);
      // Selected again on the page where its selection began; without a real page number this is
      // left out.
      if (isRealNumber(first.selectStartPage)) this.selectObject(first, first.selectStartPage);
    } else if (first) {
      // Several members, or a single one that is no shape, have no common text. The cursor moves
      // to the text that holds the drawing and the group's selection is cleared; the item itself
      // is not added here. Without such a holder nothing changes.
      const holder = getParaDrawing(this);
      if (!holder) return;
      holder.GoToText();
      this.resetSelection();
    }
  },
});
