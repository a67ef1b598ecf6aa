import { align_Left, linerule_Auto } from '../../common/base/codes/textFormatting.ts';
import { CreateNoFillUniFill } from '../../common/format/fills/createFill.ts';
import { createOutline } from '../../common/shapes/create/createShape.ts';
import { CreateGeometry } from '../../common/shapes/geometry/presets.ts';
import { ParaDrawing } from '../drawing/ParaDrawing.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';

/** A frame for a form of a fixed size, as a drawing that stands in a line, and the paragraph in it. */
export function createFormFrame(anchor: Paragraph, width: number, height: number): [ParaDrawing, Paragraph] {
  const shape = createOutline(CreateGeometry('rect'), 'Form', { x: 0, y: 0, width, height }, true);
  shape.spPr!.setFill(CreateNoFillUniFill());
  shape.createTextBoxContent();
  const drawing = new ParaDrawing(width, height, null, anchor.LogicDocument?.DrawingDocument ?? null);
  shape.setParent(drawing);
  drawing.Set_GraphicObject(shape);
  drawing.SetForm(true);
  const paragraph = shape.getDocContent()!.GetFirstParagraph()!;
  paragraph.Set_Align(align_Left);
  paragraph.Set_Spacing({ Before: 0, After: 0, Line: 1, LineRule: linerule_Auto }, false);
  return [drawing, paragraph];
}
