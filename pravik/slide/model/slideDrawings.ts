import { historydescription_Document_AddLetter } from '../../common/base/codes/historyDescriptions.ts';
import { editor } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { DrawingObjectsController } from '../../common/interaction/DrawingObjectsController.ts';
import { CShape } from '../../common/shapes/objects/CShape.ts';
import type { EditorKeyEvent } from '../../common/view/input/types.ts';
import { CDocument } from '../../word/document/CDocument.ts';
import { docpostype_DrawingObjects } from '../../word/document/elementTypes.ts';
import type { CPresentation } from './CPresentation.ts';

const { prototype: base } = CDocument;

const Key = { Enter: 13, Escape: 27, PageUp: 33, PageDown: 34, Left: 37, Up: 38, Right: 39, Down: 40 } as const;
/** Without anything selected, keys lead from slide to slide. */
const back: readonly number[] = [Key.PageUp, Key.Left, Key.Up];
const forward: readonly number[] = [Key.PageDown, Key.Right, Key.Down];

/** The drawings of the slides, as the user selects, moves and removes them. */
export const slideDrawings = methodsOf<CPresentation>()({
  getGraphicController(page: number): DrawingObjectsController | null {
    return this.Slides[page]?.graphicObjects ?? null;
  },

  /** Puts the cursor behind the text of the one drawing that is selected. */
  startEditTextCurrentShape(): boolean {
    const controller = this.getGraphicController(this.CurPage);
    const [shape, ...others] = controller?.getSelectedArray() ?? [];
    if (!controller || others.length || !(shape instanceof CShape) || !shape.canEditText() || editor?.isViewMode)
      return false;
    if (!shape.getDocContent())
      this.changeDrawings(historydescription_Document_AddLetter, () => void shape.createTextBodyOnEdit());
    this.enterContent(shape.getDocContent()!, docpostype_DrawingObjects);
    controller.selection.textSelection = shape;
    this.onTarget('MoveCursorToEndPos', false);
    this.UpdateSelection();
    this.UpdateInterface();
    return true;
  },

  /** Typing on a selected drawing goes on with its text. */
  EnterText(value?: string | number | readonly number[] | null): boolean {
    if (!this.targetContent && !this.startEditTextCurrentShape()) return false;
    return base.EnterText.call(this, value);
  },

  OnKeyDown(event: EditorKeyEvent): boolean {
    const { keyCode } = event;
    const controller = this.getGraphicController(this.CurPage);
    if (this.targetContent) {
      if (keyCode !== Key.Escape) return base.OnKeyDown.call(this, event);
      this.stopText();
      return true;
    }
    if (controller?.onKeyDown(event)) return true;
    if (keyCode === Key.Enter && controller?.hasDrawings()) return this.startEditTextCurrentShape();
    if (back.includes(keyCode) || forward.includes(keyCode)) {
      const page = this.GoToPage(this.CurPage + (forward.includes(keyCode) ? 1 : -1));
      if (page !== undefined) this.DrawingDocument?.m_oWordControl.GoToPage(page);
      return true;
    }
    return base.OnKeyDown.call(this, event);
  },
});
