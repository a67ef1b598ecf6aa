import {
  historydescription_Document_AddEquation,
  historydescription_Presentation_AddDrawing,
} from '../../common/base/codes/historyDescriptions.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { createOleObject, type NewOleObject } from '../../common/shapes/create/createOleObject.ts';
import { createShape, textBoxPreset } from '../../common/shapes/create/createShape.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { CGroupShape } from '../../common/shapes/objects/CGroupShape.ts';
import { COleObject } from '../../common/shapes/objects/COleObject.ts';
import type { CShape } from '../../common/shapes/objects/CShape.ts';
import type { ParaDrawing } from '../../word/drawing/ParaDrawing.ts';
import type { ParaMath } from '../../word/math/ParaMath.ts';
import type { CPresentation } from './CPresentation.ts';
import type { Slide } from './Slide.ts';

/** The old equations among drawings and in their groups. */
const oldEquations = (drawings: readonly CGraphicObjectBase[]): COleObject[] =>
  drawings.flatMap((drawing) => {
    if (drawing instanceof CGroupShape) return oldEquations(drawing.spTree);
    return drawing instanceof COleObject && drawing.m_oMathObject ? [drawing] : [];
  });

/** A text box in the place of an object, with its equation. */
function boxOf({ spPr, m_oMathObject }: COleObject): CShape {
  const { offX, offY, extX, extY } = spPr!.xfrm!;
  const box = createShape(textBoxPreset, { x: offX ?? 0, y: offY ?? 0, width: extX ?? 0, height: extY ?? 0 });
  const paragraph = box.txBody!.content.GetFirstParagraph()!;
  const equation = m_oMathObject!.Copy() as ParaMath;
  equation.Correct_AfterConvertFromEquation();
  equation.ProcessingOldEquationConvert();
  paragraph.AddToContent(0, equation);
  paragraph.CorrectContent();
  box.bCheckAutoFitFlag = true;
  return box;
}

/** The objects of other programs on slides. */
export const slideObjects = methodsOf<CPresentation>()({
  AddOleObject(object: NewOleObject): ParaDrawing | null {
    const place = (room: number, size: number): number => (room - size) / 2;
    this.addToSlide(
      () => [createOleObject(object, place(this.Width, object.width), place(this.Height, object.height))],
      historydescription_Presentation_AddDrawing,
    );
    return null;
  },

  /** Puts equations that can be edited in the place of an old one, or of all, as one step to undo. */
  ConvertOldEquations(only: COleObject | null): void {
    const found = this.Slides.flatMap((slide) =>
      oldEquations(slide.cSld.spTree).flatMap((object) => (!only || object === only ? [{ slide, object }] : [])),
    );
    if (!found.length) return;
    this.leaveText();
    this.changeDrawings(historydescription_Document_AddEquation, () => {
      for (const { slide, object } of found) this.replaceInPlace(slide, object, boxOf(object));
    });
    this.UpdateInterface();
  },

  replaceInPlace(slide: Slide, old: CGraphicObjectBase, added: CGraphicObjectBase): void {
    const { group } = old;
    if (group) {
      const place = group.spTree.indexOf(old);
      group.removeFromSpTreeByPos(place);
      group.addToSpTree(place, added);
      added.setGroup(group);
      return;
    }
    const place = slide.cSld.spTree.indexOf(old);
    slide.removeFromSpTreeByPos(place);
    slide.addToSpTreeToPos(place, added);
  },
});
