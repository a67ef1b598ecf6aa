import { historydescription_Spreadsheet_ParagraphAdd } from '../../base/codes/historyDescriptions.ts';
import { phType_ctrTitle, phType_title } from '../../base/codes/placeholders.ts';
import { addMethods, type MethodsIn } from '../../base/methods.ts';
import type { CGraphicObjectBase } from '../../shapes/objects/CGraphicObjectBase.ts';
import { CShape } from '../../shapes/objects/CShape.ts';
import { createImage } from '../../shapes/objects/createImage.ts';
import { DrawingObjectsController } from '../DrawingObjectsController.ts';
import { cellCommands } from './cellCommands.ts';

const groups = [cellCommands] as const;
export interface SheetDrawingsController extends MethodsIn<typeof groups> {}

/** The drawings of a sheet. While they are selected, they take the commands of cells; the surface ties them to these. */
export class SheetDrawingsController extends DrawingObjectsController {
  /** Puts drawings above the others, and selects them. The caller has opened the step to undo. */
  addDrawings(drawings: readonly CGraphicObjectBase[]): void {
    this.resetSelection();
    this.drawingObjects.replaceDrawings([], drawings);
    for (const drawing of drawings) this.selectObject(drawing, 0);
  }

  /** A picture at a place of the sheet, in millimetres. */
  addImageFromParams(image: string, x: number, y: number, width: number, height: number): void {
    this.addDrawings([createImage(image, x, y, width, height)]);
  }

  /** Types at the cursor, or on in the text of the one selected shape. Answers whether a text has the cursor then. */
  enterText(codePoints: number | readonly number[]): boolean {
    if (!this.drawingObjects.canEdit()) return false;
    if (!this.getTargetDocContent() && !this.startEditTextCurrentShape()) return false;
    this.changeDrawings(
      historydescription_Spreadsheet_ParagraphAdd,
      () => void this.commandTexts('EnterText', codePoints),
    );
    this.updateSelectionState();
    return this.getTargetDocContent() !== null;
  }

  /** Without its drawing, a sheet that is one chart would be nothing. */
  override remove(): boolean {
    return !this.getSelectedArray().some(({ drawingBase }) => drawingBase?.isWholeSheet) && super.remove();
  }

  /** A press on a control is for that, and leads nowhere else. */
  override hyperlinkCanAdd(isCheckingInside = false): boolean {
    const isControl = this.getSelectedArray().some(({ drawingBase }) => drawingBase?.isControl);
    return !isControl && super.hyperlinkCanAdd(isCheckingInside);
  }

  /** Titles have one level. */
  canIncreaseParagraphLevel(isIncrease: boolean): boolean {
    const { textSelection: shape } = this.selection;
    const type = shape?.getPlaceholderType();
    if (!(shape instanceof CShape) || type === phType_title || type === phType_ctrTitle) return false;
    return this.getTargetDocContent()?.Can_IncreaseParagraphLevel(isIncrease) ?? false;
  }
}
addMethods(SheetDrawingsController, groups);
