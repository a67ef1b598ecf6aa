import {
  nTWTNone,
  nVertTTvert,
  text_fit_Auto,
  text_fit_No,
  VERTICAL_ANCHOR_TYPE_CENTER,
  VERTICAL_ANCHOR_TYPE_TOP,
} from '../../base/codes/binary/presentationBinary.ts';
import { c_oKweLineCap, LineEndType, LineJoinType } from '../../base/codes/drawing.ts';
import { historyitem_type_Cnx, historyitem_type_Shape } from '../../base/codes/objectTypes.ts';
import { g_clr_lt1, g_clr_tx1 } from '../../base/codes/schemeColors.ts';
import { align_Center, align_Left } from '../../base/codes/textFormatting.ts';
import { editor } from '../../base/globals.ts';
import { makeObject } from '../../base/ids/objectClasses.ts';
import { CreateNoFillUniFill, CreateUnifillSolidFillSchemeColorByIndex } from '../../format/fills/createFill.ts';
import { CLn } from '../../format/lines/CLn.ts';
import { EndArrow, LineJoin } from '../../format/lines/lineParts.ts';
import { CSpPr } from '../../format/shape/CSpPr.ts';
import { CXfrm } from '../../format/shape/CXfrm.ts';
import {
  CreateDefaultShapeStyle,
  CreateDefaultTextRectStyle,
  LINE_PRESETS_MAP,
  withDarkText,
} from '../../format/shape/defaultStyles.ts';
import { fUpdateLocksValue, LOCKS_MASKS } from '../../format/shape/locks.ts';
import { UniNvPr } from '../../format/shape/nonVisual.ts';
import { CBodyPr } from '../../format/text/CBodyPr.ts';
import { CTextFit } from '../../format/text/CTextFit.ts';
import type { Geometry } from '../geometry/Geometry.ts';
import { shapePresets } from '../geometry/presetData.ts';
import { CreateGeometry } from '../geometry/presets.ts';
import { CConnectionShape } from '../objects/CConnectionShape.ts';
import type { CGraphicObjectBase } from '../objects/CGraphicObjectBase.ts';
import { CShape } from '../objects/CShape.ts';

/** Where a drawing comes, in millimetres. */
export interface Place {
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
  /** A line may lead upward, or to the left. */
  readonly flipH?: boolean;
  readonly flipV?: boolean;
}

const halfPoint = 6350;

/** The names by which lines with arrows are asked for: that of the line, and how many of its ends have one. */
const arrowed = /^(.+?)With(Two)?Arrows?$/;

/** The outline behind the name of a new shape, and the arrows at its end and its start. */
export function presetOf(name: string): { preset: string; arrows: number } {
  const [, preset = name, two] = arrowed.exec(name) ?? [];
  if (preset !== name) return { preset, arrows: two ? 2 : 1 };
  return { preset: isTextBoxPreset(name) ? 'rect' : name, arrows: 0 };
}

/** Asks for a text box. */
export const textBoxPreset = 'textRect';
/** Asks for one whose lines run from top to bottom. */
const verticalBoxPreset = 'textRectVertical';
export const isTextBoxPreset = (name: string): boolean => name === textBoxPreset || name === verticalBoxPreset;

/** Whether a shape can be made by the name: files with others are damaged. */
export const isKnownPreset = (name: string): boolean => Object.hasOwn(shapePresets, presetOf(name).preset);

/** Whether a shape is nothing but a line: there is no text in it, and it goes from end to end. */
export const isLinePreset = (name: string): boolean => Object.hasOwn(LINE_PRESETS_MAP, presetOf(name).preset);

/** Whether it goes from end to end, wherever these are. */
export const isStraight = (name: string): boolean => /^line$|Connector\d$/.test(presetOf(name).preset);

/** A shape without a look and a text. In a text document, its text will be one of that document. */
export function createOutline(geometry: Geometry, name: string, place: Place, isWord = false): CShape {
  const { x, y, width, height, flipH = false, flipV = false } = place;
  const shape =
    isStraight(geometry.preset ?? '') && !isWord
      ? makeObject(historyitem_type_Cnx, CConnectionShape)
      : makeObject(historyitem_type_Shape, CShape);
  const properties = new UniNvPr();
  const spPr = new CSpPr();
  if (isWord) shape.setWordShape(true);
  properties.cNvPr!.setName(name);
  spPr.setXfrm(new CXfrm());
  shape.setBDeleted(false);
  shape.setNvSpPr(properties);
  shape.setSpPr(spPr);
  shape.setTransformParams(x, y, width, height, 0, flipH, flipV);
  spPr.setGeometry(geometry);
  return shape;
}

export const createPlainShape = (preset: string, name: string, place: Place): CShape =>
  createOutline(CreateGeometry(preset), name, place);

/** Gives a shape an empty text. */
function addText(
  shape: CShape,
  anchor: number,
  align: number,
  fit: number,
  more: Partial<Pick<CBodyPr, 'vert' | 'wrap'>> = {},
): void {
  const bodyPr = Object.assign(new CBodyPr(), more);
  bodyPr.anchor = anchor;
  bodyPr.textFit = new CTextFit(fit);
  if (shape.bWordShape) {
    shape.createTextBoxContent();
    shape.setBodyPr(bodyPr);
  } else shape.createTextBody().setBodyPr(bodyPr);
  for (const paragraph of shape.getDocContent()!.GetAllParagraphs({ All: true })) paragraph.Set_Align(align);
}

function arrowsOf(count: number): CLn {
  const line = new CLn();
  const arrow = (): EndArrow => Object.assign(new EndArrow(), { type: LineEndType.Triangle });
  line.tailEnd = arrow();
  if (count > 1) line.headEnd = arrow();
  return line;
}

/** A shape with a preset outline in the usual look, and its text in the middle. */
export function createShape(name: string, place: Place, isWord = false): CShape {
  if (isTextBoxPreset(name)) return createTextBox(place, isWord, name === verticalBoxPreset);
  const { preset, arrows } = presetOf(name);
  const shape = createOutline(CreateGeometry(preset), editor?.shapeNames?.[name] ?? preset, place, isWord);
  shape.setStyle(CreateDefaultShapeStyle(preset));
  if (arrows) shape.spPr!.setLn(arrowsOf(arrows));
  if (!isLinePreset(preset)) addText(shape, VERTICAL_ANCHOR_TYPE_CENTER, align_Center, text_fit_No);
  return shape;
}

/** What lies below a text box doesn't show through it any longer. */
export function giveGround(shape: CShape): void {
  const line = new CLn();
  line.w = halfPoint;
  line.setFill(CreateUnifillSolidFillSchemeColorByIndex(g_clr_tx1));
  shape.spPr!.setFill(CreateUnifillSolidFillSchemeColorByIndex(g_clr_lt1));
  shape.spPr!.setLn(line);
}

/** A text box. On a page full of text it has a ground and a frame; elsewhere only its text is seen. */
export function createTextBox(place: Place, isWord = false, isVertical = false): CShape {
  const shape = createOutline(CreateGeometry('rect'), 'Text Box', place, isWord);
  shape.setLocks(fUpdateLocksValue(0, LOCKS_MASKS.txBox, true));
  shape.setStyle(CreateDefaultTextRectStyle());
  if (isWord) giveGround(shape);
  addText(shape, VERTICAL_ANCHOR_TYPE_TOP, align_Left, text_fit_Auto, isVertical ? { vert: nVertTTvert } : {});
  return shape;
}

/** A line of the hand. Where it comes back to its start it is a shape like others; a pen of its own draws ink. */
export function createFreeform(
  geometry: Geometry,
  place: Place,
  { isClosed, pen, isWord }: { isClosed: boolean; pen?: CLn | null; isWord?: boolean },
): CShape {
  const shape = createOutline(geometry, pen ? 'Ink' : 'Freeform', place, isWord);
  if (pen) {
    const line = pen.createDuplicate();
    line.setCap(c_oKweLineCap.rnd);
    line.setJoin(new LineJoin(LineJoinType.Round));
    shape.spPr!.setLn(line);
  } else shape.setStyle(isClosed ? CreateDefaultShapeStyle() : withDarkText(CreateDefaultShapeStyle()));
  if (pen || !isClosed) shape.spPr!.setFill(CreateNoFillUniFill());
  return shape;
}

/** What a pen has drawn: a line of its own that holds nothing. */
export const isInk = (drawing: CGraphicObjectBase): drawing is CShape =>
  drawing instanceof CShape &&
  drawing.spPr?.geometry?.preset === null &&
  !drawing.getDocContent() &&
  drawing.pen?.isVisible() === true &&
  drawing.brush?.isVisible() !== true;

/** In points. */
const textArtSize = 40;

/** Letters as a picture: a box that is as large as they are, and grows with them. They get their look from whoever adds them. */
export function createTextArt(text: string, place: Place, isWord = false): CShape {
  const shape = createOutline(CreateGeometry('rect'), 'Text Art', place, isWord);
  shape.spPr!.setFill(CreateNoFillUniFill());
  addText(shape, VERTICAL_ANCHOR_TYPE_TOP, align_Center, text_fit_Auto, { wrap: nTWTNone });
  const paragraph = shape.getDocContent()!.GetFirstParagraph()!;
  const run = paragraph.createRun();
  run.AddText(text);
  run.SetFontSize(textArtSize);
  paragraph.AddToContent(0, run);
  return shape;
}
