import { editor, g_oTableId } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { getParaDrawing } from '../../common/format/shape/getParaDrawing.ts';
import { DrawingObjectsController } from '../../common/interaction/DrawingObjectsController.ts';
import { NullState } from '../../common/interaction/states/controllerStates.ts';
import type { EditorKeyEvent } from '../../common/view/input/types.ts';
import type { CMouseEventHandler } from '../../common/view/pointer/mouse.ts';
import type { CDocumentContentBase } from '../content/CDocumentContentBase.ts';
import type { ParaDrawing } from '../drawing/ParaDrawing.ts';
import type { CDocument } from './CDocument.ts';
import { docpostype_DrawingObjects } from './elementTypes.ts';

/** The drawings on the pages, as the user selects, moves, sizes and removes them. */
export const documentDrawings = methodsOf<CDocument>()({
  /** What selects and moves the drawings of a page: of all pages, only the current one has any selected. */
  getGraphicController(page: number): DrawingObjectsController | null {
    this.drawingsController ??= new DrawingObjectsController({
      getDrawingObjects: () => this.DrawingObjects?.getDrawingsOnPage?.(this.CurPage) ?? [],
      removeDrawing: (drawing) => void getParaDrawing(drawing)?.Remove_FromDocument(false),
      changeDrawings: (description, change) => this.changeDrawings(description, change),
      moveInline: (drawing, x, y, index) => {
        const near = this.mainText('Get_NearestPos', index, x, y);
        if (near) getParaDrawing(drawing)?.OnEnd_MoveInline(near);
      },
      canEdit: () => !editor?.isViewMode,
      updateOverlay: () => this.DrawingDocument?.SelectShow(),
    });
    return page === this.CurPage ? this.drawingsController : null;
  },

  /** Changes drawings as one step to undo. */
  changeDrawings(description: number, change: () => void): void {
    if (editor?.isViewMode) return;
    this.runAction(description, () => {
      change();
      this.Recalculate();
      this.UpdateUndoRedo();
    });
  },

  Select_DrawingObject(id: string): void {
    const { GraphicObj: drawing, PageNum = this.CurPage } = (g_oTableId.Get_ById(id) ?? {}) as Partial<ParaDrawing>;
    const controller = this.getGraphicController(this.CurPage);
    if (!drawing || !controller) return;
    controller.resetSelection();
    controller.selectObject(drawing, PageNum);
  },

  /** A search or a list of places leads into the text of a drawing. */
  enterTextOfDrawing(text: CDocumentContentBase, page: number): void {
    this.CurPage = page;
    this.enterContent(text, docpostype_DrawingObjects);
    this.getGraphicController(page)?.selectText(text, page);
  },

  /** What follows is meant for the text: no drawing stays selected, unless its text is. */
  leaveDrawings(): void {
    if (this.drawingsController?.hasDrawings()) this.drawingsController.resetSelection();
  },

  /** A press on a drawing selects it; the cursor stands beside it then. */
  pressDrawing(event: CMouseEventHandler, x: number, y: number, page: number): boolean {
    const controller = this.getGraphicController(page);
    if (!controller?.takesPress(event, x, y)) {
      controller?.resetSelection();
      return false;
    }
    if (!controller.onMouseDown(event, x, y, page)) return false;
    controller.selection.textSelection = null;
    const [drawing] = controller.getSelectedArray();
    if (drawing) getParaDrawing(drawing)?.GoToText(false);
    this.DrawingDocument?.SelectEnabled(false);
    this.DrawingDocument?.TargetEnd();
    this.DrawingDocument?.SelectShow();
    this.UpdateInterface();
    return true;
  },

  dragDrawings(event: CMouseEventHandler, x: number, y: number, page: number): boolean {
    const controller = this.drawingsController;
    if (controller && !(controller.curState instanceof NullState)) return controller.onMouseMove(event, x, y, page);
    if (event.IsLocked || !this.getGraphicController(page)?.takesPress(event, x, y)) return false;
    this.DrawingDocument?.SetCursorType(this.drawingsController?.getCursorType(x, y) ?? 'default');
    return true;
  },

  dropDrawings(event: CMouseEventHandler, x: number, y: number, page: number): boolean {
    const controller = this.drawingsController;
    return (
      controller !== null && !(controller.curState instanceof NullState) && controller.onMouseUp(event, x, y, page)
    );
  },

  keyOnDrawings(event: EditorKeyEvent): boolean {
    return this.drawingsController?.onKeyDown(event) ?? false;
  },
});
