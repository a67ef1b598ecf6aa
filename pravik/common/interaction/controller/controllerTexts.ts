import type { CDocumentContentBase } from '../../../word/content/CDocumentContentBase.ts';
import {
  historydescription_CommonDrawings_ChangeChart,
  historydescription_Spreadsheet_AddNewParagraph,
} from '../../base/codes/historyDescriptions.ts';
import { methodsOf } from '../../base/methods.ts';
import { CMatrix } from '../../graphics/CMatrix.ts';
import { CGraphicFrame } from '../../shapes/objects/CGraphicFrame.ts';
import type { CGraphicObjectBase } from '../../shapes/objects/CGraphicObjectBase.ts';
import { CShape } from '../../shapes/objects/CShape.ts';
import { editableText } from '../../shapes/objects/text/drawingTexts.ts';
import type { DrawingObjectsController } from '../DrawingObjectsController.ts';

/** The drawing whose text has the cursor. */
export const getTargetTextObject = ({ selection }: DrawingObjectsController): CGraphicObjectBase | null =>
  selection.textSelection;

const isTable = (drawing: CGraphicObjectBase): boolean => drawing instanceof CGraphicFrame && drawing.isTable();

/** The one selected drawing that takes a text: a shape, or a table. */
function drawingForText(controller: DrawingObjectsController): CGraphicObjectBase | null {
  const [drawing, ...others] = controller.getSelectedArray();
  if (!drawing || others.length) return null;
  return (drawing instanceof CShape ? drawing.canEditText() : isTable(drawing)) ? drawing : null;
}

/** The one selected drawing with a part selected in it that has a text. */
function withWrittenPart(controller: DrawingObjectsController): CGraphicObjectBase | null {
  const [drawing, ...others] = controller.getSelectedArray();
  return drawing?.parts?.canWrite && !others.length ? drawing : null;
}

/** Whether typing can go on in the text of what is selected. */
export const CanStartEditText = (controller: DrawingObjectsController): boolean =>
  (drawingForText(controller) ?? withWrittenPart(controller)) !== null;

/** The text in drawings. The surface knows which text has the cursor: all here follows from that. */
export const controllerTexts = methodsOf<DrawingObjectsController>()({
  getTargetDocContent(): CDocumentContentBase | null {
    return getTargetTextObject(this)?.getDocContent() ?? null;
  },

  getTargetTransform(): CMatrix {
    const drawing = getTargetTextObject(this) as { transformText?: CMatrix } | null;
    return drawing?.transformText?.CreateDublicate() ?? new CMatrix();
  },

  /** Puts the cursor behind the text of the one selected shape, which gets one if it has none, or into the first cell of a table. */
  startEditTextCurrentShape(): boolean {
    const whole = withWrittenPart(this);
    if (whole) return this.startWritingPart(whole);
    const drawing = drawingForText(this);
    if (!drawing || !this.drawingObjects.canEdit()) return false;
    if (drawing instanceof CShape && !drawing.getShownText())
      this.changeDrawings(historydescription_Spreadsheet_AddNewParagraph, () => drawing.needText());
    const text = editableText(drawing);
    if (!text) return false;
    // In what was only just made, the cursor has no place yet.
    this.layOutSelected();
    this.drawingObjects.enterText(text, drawing.selectStartPage);
    this.selectText(text, drawing.selectStartPage);
    if (isTable(drawing)) text.MoveCursorToStartPos(false);
    else text.MoveCursorToEndPos(false);
    this.updateSelectionState();
    return true;
  },

  /** What is typed takes the place of the whole title or label. */
  startWritingPart(drawing: CGraphicObjectBase): boolean {
    const parts = drawing.parts!;
    if (!this.drawingObjects.canEdit()) return false;
    if (!parts.isWritten)
      this.changeDrawings(historydescription_CommonDrawings_ChangeChart, () => void parts.needText());
    const text = parts.needText();
    if (!text) return false;
    this.drawingObjects.enterText(text, drawing.selectStartPage);
    this.selectText(text, drawing.selectStartPage);
    text.SelectAll();
    this.updateSelectionState();
    return true;
  },

  /** Shows the cursor where it is now. */
  updateSelectionState(): void {
    this.drawingObjects.sendGraphicObjectProps();
    this.updateOverlay();
  },
});
