import { text_fit_NormAuto } from '../../common/base/codes/binary/presentationBinary.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { withMembers } from '../../common/shapes/objects/CGroupShape.ts';
import { CShape } from '../../common/shapes/objects/CShape.ts';

/** Other places and other fonts give texts other room: those that shrink to fit come to do so at the end of the step. */
export function fitTexts(drawings: readonly CGraphicObjectBase[]): void {
  for (const drawing of drawings.flatMap(withMembers))
    if (drawing instanceof CShape && drawing.getBodyPr().textFit?.type === text_fit_NormAuto)
      drawing.txBody?.noteRoom();
}
