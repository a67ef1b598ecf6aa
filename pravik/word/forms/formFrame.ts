import { align_Left, linerule_Auto } from '../../common/base/codes/textFormatting.ts';
import { CreateNoFillUniFill } from '../../common/format/fills/createFill.ts';
import { createOutline } from '../../common/shapes/create/createShape.ts';
import { CreateGeometry } from '../../common/shapes/geometry/presets.ts';
import { formPadding } from '../../common/shapes/objects/text/shapeText.ts';
import { ParaDrawing } from '../drawing/ParaDrawing.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';

/** A frame for a form of a fixed size, as a drawing that stands in a line, and the paragraph in it. Cells and signs fill it. */
export function createFormFrame(
  anchor: Paragraph,
  width: number,
  height: number,
  isFilled: boolean,
): [ParaDrawing, Paragraph] {
  const shape = createOutline(CreateGeometry('rect'), 'Form', { x: 0, y: 0, width, height }, true);
  shape.spPr!.setFill(CreateNoFillUniFill());
  const drawing = new ParaDrawing(width, height, null, anchor.LogicDocument?.DrawingDocument ?? null, null, anchor);
  shape.setParent(drawing);
  drawing.Set_GraphicObject(shape);
  shape.createTextBoxContent();
  const side = isFilled ? 0 : formPadding;
  shape.setBodyPr(Object.assign(shape.bodyPr!.createDuplicate(), { lIns: side, rIns: side, tIns: 0, bIns: 0 }));
  drawing.SetForm(true);
  const paragraph = shape.getDocContent()!.GetFirstParagraph()!;
  // Whatever usual paragraphs look like: the text begins at the edge of the frame.
  paragraph.Set_Align(align_Left);
  paragraph.Set_Ind({ Left: 0, Right: 0, FirstLine: 0 });
  const single = { Line: 1, LineRule: linerule_Auto };
  paragraph.Set_Spacing({ Before: 0, BeforeAutoSpacing: false, After: 0, AfterAutoSpacing: false, ...single }, false);
  return [drawing, paragraph];
}
