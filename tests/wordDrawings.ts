import '#pravik/common/index.ts';
import '#pravik/word/index.ts';
import {
  c_oKweRelativeFromH,
  c_oKweRelativeFromV,
  drawing_Anchor,
  WRAPPING_TYPE_SQUARE,
} from '#pravik/common/base/codes/binary/documentDrawings.ts';
import { CBlipFill, CBlipFillStretch } from '#pravik/common/format/fills/CBlipFill.ts';
import { CreateSolidFillRGB } from '#pravik/common/format/fills/createFill.ts';
import { CLn } from '#pravik/common/format/lines/CLn.ts';
import { CSpPr } from '#pravik/common/format/shape/CSpPr.ts';
import { CXfrm } from '#pravik/common/format/shape/CXfrm.ts';
import { CreateGeometry } from '#pravik/common/shapes/geometry/presets.ts';
import type { CGraphicObjectBase } from '#pravik/common/shapes/objects/CGraphicObjectBase.ts';
import { CGroupShape } from '#pravik/common/shapes/objects/CGroupShape.ts';
import { CImageShape } from '#pravik/common/shapes/objects/CImageShape.ts';
import { CShape } from '#pravik/common/shapes/objects/CShape.ts';
import { ParaDrawing } from '#pravik/word/drawing/ParaDrawing.ts';
import type { Paragraph } from '#pravik/word/paragraph/Paragraph.ts';

// Drawings for text documents, built by short functions.

type Rgb = readonly [number, number, number];

interface Look {
  fill?: Rgb;
  /** The width of the line in millimetres. */
  line?: number;
  lineColor?: Rgb;
  /** In degrees. */
  rot?: number;
  x?: number;
  y?: number;
  flipH?: boolean;
  flipV?: boolean;
}

function frame(drawing: CGraphicObjectBase, preset: string, w: number, h: number, look: Look): void {
  const spPr = new CSpPr();
  const xfrm = new CXfrm();
  spPr.setXfrm(xfrm);
  const { x = 0, y = 0, rot = 0, flipH = false, flipV = false } = look;
  drawing.setBDeleted(false);
  drawing.setSpPr(spPr);
  drawing.setTransformParams(x, y, w, h, (rot * Math.PI) / 180, flipH, flipV);
  spPr.setGeometry(CreateGeometry(preset));
  if (look.fill) spPr.setFill(CreateSolidFillRGB(...look.fill));
  if (look.line === undefined) return;
  const line = new CLn();
  line.Fill = CreateSolidFillRGB(...(look.lineColor ?? [31, 78, 121]));
  line.w = look.line * 36_000;
  spPr.setLn(line);
}

/** A shape of a text document, with paragraphs in it when it has a text. */
export function shape(preset: string, w: number, h: number, look: Look = {}, text?: string): CShape {
  const result = new CShape();
  result.setWordShape(true);
  frame(result, preset, w, h, look);
  if (text === undefined) return result;
  result.createTextBoxContent();
  const paragraph = result.textBoxContent!.GetFirstParagraph()!;
  const run = paragraph.createRun();
  run.AddText(text);
  paragraph.AddToContent(0, run);
  return result;
}

export function picture(address: string, w: number, h: number, look: Look = {}): CImageShape {
  const result = new CImageShape();
  frame(result, 'rect', w, h, look);
  const fill = new CBlipFill();
  fill.setRasterImageId(address);
  fill.setStretch(new CBlipFillStretch());
  result.setBlipFill(fill);
  return result;
}

/** A group whose members lie in a space of a size; the group itself is as large as asked. */
export function group(
  size: Rgb | readonly [number, number],
  w: number,
  h: number,
  ...members: CGraphicObjectBase[]
): CGroupShape {
  const result = new CGroupShape();
  result.setBDeleted(false);
  result.setSpPr(new CSpPr());
  result.spPr!.setXfrm(new CXfrm());
  result.setTransformParams(0, 0, w, h, 0, false, false);
  const xfrm = result.spPr!.xfrm!;
  xfrm.setChOffX(0);
  xfrm.setChOffY(0);
  xfrm.setChExtX(size[0]);
  xfrm.setChExtY(size[1]);
  for (const member of members) result.adoptMember(member);
  return result;
}

/** A holder for a drawing that stands in its line. */
export function inline(object: CGraphicObjectBase): ParaDrawing {
  const { extX, extY } = object.spPr!.xfrm!;
  const drawing = new ParaDrawing(extX!, extY!);
  object.setParent(drawing);
  drawing.Set_GraphicObject(object);
  return drawing;
}

/** A holder for a drawing that floats at a place, counted from the column and the paragraph. */
export function anchored(object: CGraphicObjectBase, x: number, y: number, wrap = WRAPPING_TYPE_SQUARE): ParaDrawing {
  const drawing = inline(object);
  drawing.Set_DrawingType(drawing_Anchor);
  drawing.Set_WrappingType(wrap);
  drawing.Set_Distance(3.2, 0, 3.2, 0);
  drawing.Set_PositionH(c_oKweRelativeFromH.Column, false, x);
  drawing.Set_PositionV(c_oKweRelativeFromV.Paragraph, false, y);
  return drawing;
}

/** Puts a drawing into the first run of a paragraph. */
export function put(paragraph: Paragraph, drawing: ParaDrawing, position = 0): void {
  const run = paragraph.Content[0]!;
  if (run.IsRun()) run.AddToContent(position, drawing);
}
