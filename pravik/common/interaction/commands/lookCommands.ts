import { historydescription_Document_PasteFormatting } from '../../base/codes/historyDescriptions.ts';
import { editor } from '../../base/globals.ts';
import { methodsOf } from '../../base/methods.ts';
import type { CTextFormattingPasteData } from '../../formatting/text/CTextFormattingPasteData.ts';
import { ExecuteNoHistory } from '../../history/ExecuteNoHistory.ts';
import type { CGraphicObjectBase } from '../../shapes/objects/CGraphicObjectBase.ts';
import { CImageShape } from '../../shapes/objects/CImageShape.ts';
import { CShape } from '../../shapes/objects/CShape.ts';
import { isTextFixed } from '../../shapes/objects/text/drawingTexts.ts';
import type { DrawingObjectsController } from '../DrawingObjectsController.ts';
import { CDrawingFormattingPasteData } from './CDrawingFormattingPasteData.ts';
import { leavesOf } from './drawingTraits.ts';
import { inWholeText } from './textCommands.ts';

/** All text of a drawing looks as that of another one begins. */
function pasteTextLook(source: CGraphicObjectBase, drawing: CGraphicObjectBase): void {
  const [from, to] = [source.getDocContent(), drawing.getDocContent()];
  if (!from || !to || from.IsEmpty() || isTextFixed(to)) return;
  from.MoveCursorToStartPos(false);
  const look = from.GetFormattingPasteData();
  inWholeText(to, 'ClearParagraphFormatting', []);
  inWholeText(to, 'PasteFormatting', [look]);
}

/** The format painter on drawings. */
export const lookCommands = methodsOf<DrawingObjectsController>()({
  /** What the painter picks up: the look of a shape or a picture, else the formatting of the text with the cursor. */
  getFormatPainterData(isCalculated = false): CTextFormattingPasteData | CDrawingFormattingPasteData | null {
    const text = this.getTargetDocContent();
    if (text) return text.GetFormattingPasteData(isCalculated);
    const [drawing, ...others] = this.getSelectedArray();
    if (!drawing || others.length) return null;
    if (drawing instanceof CShape || drawing instanceof CImageShape)
      return ExecuteNoHistory(() => new CDrawingFormattingPasteData(drawing), undefined, [], true);
    return drawing.getDocContent()?.GetFormattingPasteData(isCalculated) ?? null;
  },

  /** Gives drawings the look of another one. */
  pasteFormatting(source: CGraphicObjectBase, drawings?: readonly CGraphicObjectBase[]): boolean {
    const leaves = leavesOf(drawings ?? this.getSelectedArray());
    if (!leaves.length) return false;
    return this.changeDrawings(historydescription_Document_PasteFormatting, () => {
      for (const leaf of leaves) {
        leaf.pasteDrawingFormatting(source);
        pasteTextLook(source, leaf);
      }
    });
  },

  /** The same for the drawing under a point. */
  pasteFormattingWithPoint(source: CGraphicObjectBase, x: number, y: number, page: number): boolean {
    const { drawing } = this.hitTest(x, y, page) ?? {};
    return drawing ? this.pasteFormatting(source, [drawing]) : false;
  },

  /** A press with the painter in the hand gives the drawing under it the look that was picked up. */
  checkFormatPainterOnMouseEvent(x: number, y: number, page: number): boolean {
    const look = editor?.brush?.getDrawingLook();
    if (!look || !this.pasteFormattingWithPoint(look, x, y, page)) return false;
    editor?.brush?.onUsed();
    return true;
  },
});
