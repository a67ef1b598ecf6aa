import { historydescription_Document_FormatText } from '../../common/base/codes/historyDescriptions.ts';
import { text_fit_NormAuto } from '../../common/base/codes/presentationBinary.ts';
import { History } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { CGroupShape } from '../../common/shapes/objects/CGroupShape.ts';
import { CShape } from '../../common/shapes/objects/CShape.ts';
import { drawingOfText } from '../../common/shapes/objects/drawingTexts.ts';
import { CDocument } from '../../word/document/CDocument.ts';
import type { CTextPr } from '../../word/properties/CTextPr.ts';
import type { CPresentation } from './CPresentation.ts';

const { prototype: base } = CDocument;

function* changedShapes(drawings: readonly CGraphicObjectBase[]): Generator<CShape> {
  for (const drawing of drawings) {
    if (drawing instanceof CGroupShape) yield* changedShapes(drawing.spTree);
    else if (drawing instanceof CShape && drawing.bCheckAutoFitFlag) yield drawing;
  }
}

/** Texts and their shapes come to fit each other. */
export const presentationTexts = methodsOf<CPresentation>()({
  /** What a command has done to texts concerns their shapes: that belongs to the same step. */
  private_CheckAdditionalOnFinalize(): void {
    base.private_CheckAdditionalOnFinalize.call(this);
    this.gatherChanges();
    for (const { cSld } of this.Slides)
      for (const shape of changedShapes(cSld.spTree)) shape.checkExtentsByDocContent();
  },

  /** Lets the drawings learn from the history what was changed in them since the last time. */
  gatherChanges(): void {
    History.Get_RecalcData?.();
    History.Reset_RecalcIndex?.();
  },

  /** A step back has restored the frames; how small the letters are follows from the text. */
  refitTexts(): void {
    for (const { cSld } of this.Slides)
      for (const shape of changedShapes(cSld.spTree)) {
        shape.bCheckAutoFitFlag = false;
        if (shape.getBodyPr().textFit?.type === text_fit_NormAuto) shape.fitTextToFrame();
      }
  },

  /** Letters that cannot become smaller any more would not take the size that somebody asks for. */
  FormatText(values: Partial<CTextPr>): boolean {
    const shape = this.targetContent && 'FontSize' in values ? drawingOfText(this.targetContent) : null;
    if (!(shape instanceof CShape)) return base.FormatText.call(this, values);
    return this.edit(historydescription_Document_FormatText, () => {
      shape.checkResetAutoFit(true);
      return base.FormatText.call(this, values);
    });
  },
});
