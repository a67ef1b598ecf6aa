/*
 * Builds new shapes for a slide from a preset outline and a place in millimetres. The plain
 * builder gives a shape its name, frame and outline but neither style nor text; the other two
 * start from it and add both, except that a line gets no text.
 */
import { text_fit_Auto, VERTICAL_ANCHOR_TYPE_CENTER } from '../../common/base/codes/presentationBinary.ts';
import { align_Center } from '../../common/base/codes/textFormatting.ts';
import { CSpPr } from '../../common/format/shape/CSpPr.ts';
import { CXfrm } from '../../common/format/shape/CXfrm.ts';
import { CreateDefaultShapeStyle, CreateDefaultTextRectStyle } from '../../common/format/shape/defaultStyles.ts';
import { fUpdateLocksValue, LOCKS_MASKS } from '../../common/format/shape/locks.ts';
import { UniNvPr } from '../../common/format/shape/nonVisual.ts';
import { CBodyPr } from '../../common/format/text/CBodyPr.ts';
import { CTextFit } from '../../common/format/text/CTextFit.ts';
import { CreateGeometry } from '../../common/shapes/geometry/presets.ts';
import { CShape } from '../../common/shapes/objects/CShape.ts';

/** Where a drawing comes, in millimetres. */
export interface Place {
  x: number;
  y: number;
  width: number;
  height: number;
}

/**
 * The frame and the properties are attached before the measures are set and the geometry is added,
 * so this order should stay. Callers get a shape without a style.
 */
export function createPlainShape(preset: string, name: string, { x, y, width, height }: Place): CShape {
  const shape = new CShape();
  const properties = new UniNvPr();
  const spPr = new CSpPr();
  properties.cNvPr!.setName(name);
  spPr.setXfrm(new CXfrm());
  shape.setBDeleted(false);
  shape.setNvSpPr(properties);
  shape.setSpPr(spPr);
  shape.setTransformParams(x, y, width, height, 0, false, false);
  spPr.setGeometry(CreateGeometry(preset));
  return shape;
}

/** A shape with a preset outline, and its text in the middle. */
export function createShape(preset: string, place: Place): CShape {
  const shape = createPlainShape(preset, preset, place);
  shape.setStyle(CreateDefaultShapeStyle(preset));
  // A line has its style by now, but goes without a text body.
  if (preset === 'line') return shape;
  const bodyPr = new CBodyPr();
  bodyPr.anchor = VERTICAL_ANCHOR_TYPE_CENTER;
  const body = shape.createTextBody();
  body.setBodyPr(bodyPr);
  // The anchor above centres the text from top to bottom only; from side to side it is a matter of
  // each paragraph.
  for (const paragraph of body.content.GetAllParagraphs({ All: true })) paragraph.Set_Align(align_Center);
  return shape;
}

export function createTextBox(place: Place): CShape {
  const shape = createPlainShape('rect', 'Text Box', place);
  // Starting from 0 means that no other lock is carried in.
  shape.setLocks(fUpdateLocksValue(0, LOCKS_MASKS.txBox, true));
  shape.setStyle(CreateDefaultTextRectStyle());
  const bodyPr = new CBodyPr();
  bodyPr.textFit = new CTextFit(text_fit_Auto);
  shape.createTextBody().setBodyPr(bodyPr);
  return shape;
}
