import type { CDocumentContentBase } from '../../../word/content/CDocumentContentBase.ts';
import type { CDocumentContentElementBase } from '../../../word/document/CDocumentContentElementBase.ts';
import type { ParaDrawing } from '../../../word/drawing/ParaDrawing.ts';
import type { NearestPos } from '../../../word/paragraph/caret/nearPosition.ts';
import { methodsOf } from '../../base/methods.ts';
import { global_MatrixTransformer } from '../../graphics/CMatrix.ts';
import type { CGraphicObjectBase } from '../../shapes/objects/CGraphicObjectBase.ts';
import { toFrame } from '../../shapes/objects/objectBounds.ts';
import { getAbsoluteRectBoundsArr } from '../../shapes/objects/rectBounds.ts';
import type { DrawingObjectsController } from '../DrawingObjectsController.ts';
import { type DrawingHit, type PointerState, plainPointer } from '../hits/DrawingHit.ts';
import { hitSurface, hitTest } from '../hits/hitTest.ts';

/** What surrounds drawings on a page. */
export interface DrawingBounds {
  minX: number;
  minY: number;
  maxX: number;
  maxY: number;
  pageIndex: number;
}

/** What lies under a point, and where the selection is. Nothing changes by asking. */
export const controllerQueries = methodsOf<DrawingObjectsController>()({
  hitTest(x: number, y: number, page: number, pointer: PointerState = plainPointer): DrawingHit | null {
    return hitTest(this, x, y, page, pointer);
  },

  /** The text in a drawing under a point, whatever is selected. */
  findText(x: number, y: number, page: number): CDocumentContentBase | null {
    return hitSurface(this.drawingObjects, x, y, page, { ...plainPointer, ClickCount: 2 })?.content ?? null;
  },

  /** Whether a press takes hold of a drawing; on request, only of one that is selected, or also of a text. */
  isPointInDrawingObjects3(x: number, y: number, page: number, isSelected = false, isText = false): boolean {
    const hit = this.hitTest(x, y, page);
    if (!hit || !this.drawingObjects.canEdit()) return false;
    if (hit.place === 'text') {
      // On a drawing that is selected as such, a finger is meant for it.
      const isHeld = isSelected && this.hasDrawings() && this.isSelected(hit.drawing);
      return isText || isHeld;
    }
    return !isSelected || !hit.drawing || this.isSelected(hit.drawing);
  },

  /** Whether a drawing is selected, itself or with its group. */
  isSelected(drawing: CGraphicObjectBase | null): boolean {
    if (!drawing) return false;
    return (
      this.getSelectedArray().includes(drawing) ||
      this.selectedObjects.includes(drawing.group?.getMainGroup() ?? drawing)
    );
  },

  /** 0 for nothing or a text, 2 for the body of a drawing, 3 for its frame or a handle. */
  isPointInDrawingObjects4(x: number, y: number, page: number): number {
    const hit = this.hitTest(x, y, page);
    if (!hit || hit.place === 'text') return 0;
    return hit.place === 'body' ? 2 : 3;
  },

  /** The paragraph, or another element of the text in a drawing, under a point. */
  getParagraphByXY(x: number, y: number, page: number): CDocumentContentElementBase | null {
    const { content } = this.hitTest(x, y, page) ?? {};
    const matrix = content?.GetParent()?.Get_ParentTextTransform?.();
    const inverse = matrix && global_MatrixTransformer.Invert(matrix);
    if (!content) return null;
    return (
      content.Content[content.findElementAt(...(inverse ? toFrame(inverse, x, y) : ([x, y] as const)), 0).index] ?? null
    );
  },

  /** The place in the text with the cursor that a point leads to. */
  getNearestPos(x: number, y: number, _page: number, drawing: ParaDrawing | null = null): NearestPos | null {
    const content = this.getTargetDocContent();
    const matrix = content?.GetParent()?.Get_ParentTextTransform?.();
    const inverse = matrix && global_MatrixTransformer.Invert(matrix);
    return inverse ? content!.Get_NearestPos(0, ...toFrame(inverse, x, y), false, drawing) : null;
  },

  /** What surrounds the selected drawings on the first of their pages; null without any, or while a text is edited. */
  getSelectedObjectsBounds(isTextSelectionUse = false): DrawingBounds | null {
    if (this.selection.textSelection && !isTextSelectionUse) return null;
    const selected = this.getSelectedArray();
    if (!selected.length) return null;
    const pageIndex = Math.min(...selected.map(({ selectStartPage }) => selectStartPage));
    const bounds = getAbsoluteRectBoundsArr(selected.filter(({ selectStartPage }) => selectStartPage === pageIndex));
    return bounds && { ...bounds, pageIndex };
  },

  /** Where a menu opens that keys ask for: at the cursor, or at the drawing that was selected last. */
  getContextMenuPosition(page: number): { X: number; Y: number; PageIndex: number } {
    const text = this.getTargetDocContent();
    if (text) {
      const { X, Y } = text.GetCursorPosXY();
      const [x, y] = toFrame(this.getTargetTransform(), X, Y);
      return { X: x, Y: y, PageIndex: page };
    }
    const drawing = this.getSelectedArray().at(-1);
    if (!drawing) return { X: 0, Y: 0, PageIndex: page };
    const { extX, extY, transform, selectStartPage } = drawing;
    const [x, y] = toFrame(transform, extX / 2, extY / 2);
    return { X: x - extX / 2, Y: y - extY / 2, PageIndex: selectStartPage };
  },
});
