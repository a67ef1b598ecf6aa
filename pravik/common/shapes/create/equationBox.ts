import type { ParaMath } from '../../../word/math/ParaMath.ts';
import type { CGraphicObjectBase } from '../objects/CGraphicObjectBase.ts';
import { CGroupShape } from '../objects/CGroupShape.ts';
import { COleObject } from '../objects/COleObject.ts';
import type { CShape } from '../objects/CShape.ts';
import { createShape, textBoxPreset } from './createShape.ts';

/** The old equations among drawings and in their groups. */
export const oldEquations = (drawings: readonly CGraphicObjectBase[]): COleObject[] =>
  drawings.flatMap((drawing) => {
    if (drawing instanceof CGroupShape) return oldEquations(drawing.spTree);
    return drawing instanceof COleObject && drawing.m_oMathObject ? [drawing] : [];
  });

/** A text box in the place of an old equation, with one that can be edited. */
export function equationBox({ spPr, m_oMathObject }: COleObject): CShape {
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

/** Puts a drawing in the place that another one has in its group. */
export function replaceInGroup(old: CGraphicObjectBase, added: CGraphicObjectBase): void {
  const group = old.group!;
  const place = group.spTree.indexOf(old);
  group.removeFromSpTreeByPos(place);
  group.addToSpTree(place, added);
  added.setGroup(group);
}
