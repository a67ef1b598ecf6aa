/*
 * Keeps the selected flag of a drawing in step with the list that it stands in, and leads the
 * cursor into its text. Both select and deselect find that list through selectionList and change
 * it in place, so they have to reach the same array. SetControllerTextSelection starts from a
 * reset, selects through the controller and, for a member, through the outermost group, and then
 * notes whose text is selected.
 */
import type { CDocumentContentBase } from '../../../word/content/CDocumentContentBase.ts';
import { methodsOf } from '../../base/methods.ts';
import { getParaDrawing } from '../../format/shape/getParaDrawing.ts';
import type { CGraphicObjectBase } from './CGraphicObjectBase.ts';
import { canSelectDrawing } from './objectBounds.ts';
import type { DrawingSelector } from './types.ts';

interface DocumentWithDrawings {
  enterTextOfDrawing?(text: CDocumentContentBase, page: number): void;
}

/** The user selects drawings: at the top level in the list of the controller, in groups in that of the outermost group. */
export const objectSelection = methodsOf<CGraphicObjectBase>()({
  selectionList(controller: DrawingSelector | null | undefined): CGraphicObjectBase[] {
    // A top-level drawing without a controller gets a new empty array here, so what is pushed to
    // it is lost and only the drawing's own fields change.
    return this.group ? this.group.getMainGroup().selectedObjects : (controller?.selectedObjects ?? []);
  },

  select(controller: DrawingSelector | null | undefined, page: number): void {
    if (!canSelectDrawing(this)) return;
    this.selected = true;
    this.selectStartPage = page;
    this.getDocContent()?.Set_StartPage(page);
    const list = this.selectionList(controller);
    // deselect takes out one entry only, so a drawing must not be listed twice.
    if (!list.includes(this)) list.push(this);
    controller?.onChangeDrawingsSelection?.();
  },

  deselect(controller?: DrawingSelector | null): CGraphicObjectBase {
    this.selected = false;
    this.parts?.clear();
    const list = this.selectionList(controller);
    const at = list.indexOf(this);
    if (at >= 0) list.splice(at, 1);
    (this as { graphicObject?: { RemoveSelection(): void } | null }).graphicObject?.RemoveSelection();
    controller?.onChangeDrawingsSelection?.();
    return this;
  },

  /** Takes the cursor into the text of the drawing, whose selection stays. */
  Set_CurrentElement(_isUpdateStates: boolean, page: number, text: CDocumentContentBase): void {
    const { parent } = this.group?.getMainGroup() ?? this;
    const { presentation } = (parent ?? {}) as { presentation?: DocumentWithDrawings | null };
    const document = presentation ?? (getParaDrawing(this)?.LogicDocument as DocumentWithDrawings | null | undefined);
    document?.enterTextOfDrawing?.(text, page);
  },

  /** Selects the drawing, and its text if it has any. */
  SetControllerTextSelection(controller: DrawingSelector | null | undefined, page: number): void {
    if (!controller) return;
    controller.resetSelection?.(true);
    const text = this.getDocContent() ? this : null;
    if (!this.group) {
      controller.selectObject(this, page);
      if (text) controller.selection.textSelection = text;
      return;
    }
    const group = this.group.getMainGroup();
    controller.selectObject(group, page);
    group.selectObject(this, page);
    // The text of a member is noted at the group and not at the controller, which learns of the
    // group alone through groupSelection.
    if (text) group.selection.textSelection = text;
    controller.selection.groupSelection = group;
  },
});
