import type { CDocumentContentBase } from '../../../word/content/CDocumentContentBase.ts';
import { historydescription_Spreadsheet_AddNewParagraph } from '../../base/codes/historyDescriptions.ts';
import { methodsOf } from '../../base/methods.ts';
import { CMatrix } from '../../graphics/CMatrix.ts';
import type { CGraphicObjectBase } from '../../shapes/objects/CGraphicObjectBase.ts';
import { CShape } from '../../shapes/objects/CShape.ts';
import type { DrawingObjectsController } from '../DrawingObjectsController.ts';

/** The drawing whose text has the cursor. */
export const getTargetTextObject = ({ selection }: DrawingObjectsController): CGraphicObjectBase | null =>
  selection.textSelection;

/** The one selected shape that takes a text. */
function shapeForText(controller: DrawingObjectsController): CShape | null {
  const [shape, ...others] = controller.getSelectedArray();
  return shape instanceof CShape && !others.length && shape.canEditText() ? shape : null;
}

/** Whether typing can go on in the text of what is selected. */
export const CanStartEditText = (controller: DrawingObjectsController): boolean => shapeForText(controller) !== null;

/** The text in drawings. The surface knows which text has the cursor: all here follows from that. */
export const controllerTexts = methodsOf<DrawingObjectsController>()({
  getTargetDocContent(): CDocumentContentBase | null {
    return getTargetTextObject(this)?.getDocContent() ?? null;
  },

  getTargetTransform(): CMatrix {
    const drawing = getTargetTextObject(this) as { transformText?: CMatrix } | null;
    return drawing?.transformText?.CreateDublicate() ?? new CMatrix();
  },

  /** Puts the cursor behind the text of the one selected shape, which gets a text if it has none. */
  startEditTextCurrentShape(): boolean {
    const shape = shapeForText(this);
    if (!shape || !this.drawingObjects.canEdit()) return false;
    if (!shape.getDocContent())
      this.changeDrawings(historydescription_Spreadsheet_AddNewParagraph, () => shape.needText());
    const text = shape.getDocContent();
    if (!text) return false;
    this.drawingObjects.enterText(text, shape.selectStartPage);
    this.selectText(text, shape.selectStartPage);
    text.MoveCursorToEndPos(false);
    this.updateSelectionState();
    return true;
  },

  /** Shows the cursor where it is now. */
  updateSelectionState(): void {
    this.drawingObjects.sendGraphicObjectProps();
    this.updateOverlay();
  },
});
