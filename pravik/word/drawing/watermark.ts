/*
 * Builds a watermark as a drawing anchored in a paragraph. `createWatermark` lets either
 * `createLetters` or `createPicture` make the object, both sized by `growthIn` when the size is
 * automatic, and then wraps it in a `ParaDrawing` that is centred between the margins behind the
 * text. Empty text or a picture without a known size ends in null before any holder is created.
 */
import {
  c_oKweRelativeFromH,
  c_oKweRelativeFromV,
  drawing_Anchor,
  WRAPPING_TYPE_NONE,
} from '../../common/base/codes/binary/documentDrawings.ts';
import { nTWTNone } from '../../common/base/codes/binary/presentationBinary.ts';
import { c_oKweXAlign, c_oKweYAlign, linerule_Auto } from '../../common/base/codes/textFormatting.ts';
import { CAlphaModFix } from '../../common/format/effects/effects.ts';
import { CreateNoFillUniFill, CreateUniFillByUniColor } from '../../common/format/fills/createFill.ts';
import {
  automaticSize,
  type CKweWatermarkProperties,
  c_oKweWatermarkType,
} from '../../common/format/interface/CKweWatermarkProperties.ts';
import { CorrectUniColor, CreateKweColorCustom } from '../../common/format/interface/kwe_CColor.ts';
import { CDocumentColor } from '../../common/formatting/CDocumentColor.ts';
import { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import { getNaturalSize } from '../../common/images/getNaturalSize.ts';
import { createOutline } from '../../common/shapes/create/createShape.ts';
import { CreateGeometry } from '../../common/shapes/geometry/presets.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import type { CShape } from '../../common/shapes/objects/CShape.ts';
import { createImage } from '../../common/shapes/objects/createImage.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import { ParaDrawing } from './ParaDrawing.ts';

/** Programs know a watermark by its name. */
const watermarkName = 'PowerPlusWaterMarkObject';
export const watermarkFont = 'Arial';
const silver = CreateKweColorCustom(192, 192, 192);
/**
 * Opacity runs from 0 to 255, while the alpha effect of a picture counts in 100,000ths.
 */
const opaque = 255;
const wholeAmount = 100_000;

/** Letters are measured at this size, in points; no program takes larger ones than the largest. */
const measuredSize = 100;
const largestSize = 1638;

interface Size {
  readonly width: number;
  readonly height: number;
}

/** By how much something may grow to fill a room in which it lies turned. */
function growthIn(room: Size, { width, height }: Size, rotation: number): number {
  const [sine, cosine] = [Math.abs(Math.sin(rotation)), Math.abs(Math.cos(rotation))];
  // The turned box must fit both ways, so the smaller ratio wins. 100 x 20 turned by 45 degrees is
  // 84.85 wide and high; in a room of 160 x 210 that gives 1.886 rather than 2.475. An empty box
  // divides by 1 instead of 0.
  return Math.min(
    room.width / (width * cosine + height * sine || 1),
    room.height / (width * sine + height * cosine || 1),
  );
}

/** What other programs show that know no letters one can see through. */
const mixed = (value: number, opacity: number): number =>
  Math.round((value * opacity + opaque * (opaque - opacity)) / opaque);

function createLetters(props: CKweWatermarkProperties, room: Size): CShape {
  const { Text, TextPr, Opacity, XfrmRot } = props;
  // The size of 1 x 1 is provisional: the real one is known only after the letters have been
  // measured.
  const shape = createOutline(CreateGeometry('rect'), watermarkName, { x: 0, y: 0, width: 1, height: 1 }, true);
  shape.spPr!.setFill(CreateNoFillUniFill());
  shape.createTextBoxContent();
  const bodyPr = shape.bodyPr!.createDuplicate();
  // No wrapping and no insets, and below no spacing, so that the measured text is exactly the size
  // of the shape.
  shape.setBodyPr(Object.assign(bodyPr, { wrap: nTWTNone, lIns: 0, tIns: 0, rIns: 0, bIns: 0 }));
  const paragraph = shape.getDocContent()!.GetFirstParagraph()!;
  paragraph.Set_Spacing({ Before: 0, After: 0, Line: 1, LineRule: linerule_Auto }, false);
  const run = paragraph.createRun();
  run.AddText(Text);
  paragraph.AddToContent(0, run);

  const look = new CTextPr();
  const color = TextPr?.Color ?? silver;
  const { r, g, b } = color;
  look.SetFontFamily(TextPr?.FontFamily?.Name || watermarkFont);
  Object.assign(look, { Bold: TextPr?.Bold, Italic: TextPr?.Italic });
  // `Color` is blended with white, while `TextFill` keeps the true colour and its transparency. At
  // opacity 127, 192 becomes (192 * 127 + 255 * 128) / 255, rounded to 224.
  look.Color = new CDocumentColor(mixed(r, Opacity), mixed(g, Opacity), mixed(b, Opacity));
  look.TextFill = CreateUniFillByUniColor(CorrectUniColor(color, null)!);
  if (Opacity < opaque) look.TextFill.setTransparent(Opacity);
  // Sets the size and measures the text at it. The run gets a copy, because `look` is changed
  // again by the second call.
  const setSize = (size: number): Size => {
    look.FontSize = size;
    look.FontSizeCS = size;
    run.SetPr(look.Copy());
    return {
      width: paragraph.RecalculateMinMaxContentWidth().Max,
      height: paragraph.RecalculateMinMaxContentWidth(true).Max,
    };
  };
  // The measure at 100 points is scaled up: a growth of 1.886 gives 188.6, which is cut to 188 and
  // becomes 188.5. The cap keeps the result at 1637.5 or less.
  const measured = setSize(measuredSize);
  // Half a point tells letters that fill the page from those with a size of their own.
  const fitting = Math.floor(Math.min(measuredSize * growthIn(room, measured, XfrmRot), largestSize - 1)) + 0.5;
  const chosen = TextPr?.FontSize;
  // The second call leaves the run at its final size, and its measure becomes that of the shape. A
  // missing, zero or automatic size takes the fitting one.
  const { width, height } = setSize(chosen && chosen !== automaticSize ? chosen : fitting);
  shape.setTransformParams(0, 0, width, height, XfrmRot, false, false);
  return shape;
}

function createPicture(
  { ImageUrl, Scale, Opacity, XfrmRot }: CKweWatermarkProperties,
  room: Size,
): CGraphicObjectBase | null {
  const size = ImageUrl && getNaturalSize(ImageUrl);
  // Without an address or a natural size there is nothing to scale.
  if (!size) return null;
  const natural = { width: size.Width, height: size.Height };
  // A picture by itself is as wide as the text, whatever its height.
  const scale = Scale === automaticSize ? growthIn({ ...room, height: Infinity }, natural, XfrmRot) : Scale;
  const picture = createImage(ImageUrl, 0, 0, natural.width * scale, natural.height * scale);
  if (XfrmRot) picture.spPr!.xfrm!.setRot(XfrmRot);
  if (Opacity < opaque) {
    // The fill is changed on a copy and then set as a whole. Opacity 127 becomes an amount of
    // 49804.
    const fill = picture.blipFill!.createDuplicate();
    fill.Effects = [Object.assign(new CAlphaModFix(), { amt: Math.round((Opacity / opaque) * wholeAmount) })];
    picture.setBlipFill(fill);
  }
  return picture;
}

/**
 * A watermark for a paragraph of a header: it stands in the middle of the room for text, behind it. Null where there is nothing
 * to show.
 */
export function createWatermark(props: CKweWatermarkProperties, anchor: Paragraph, room: Size): ParaDrawing | null {
  const isPicture = props.Type === c_oKweWatermarkType.Image;
  if (!isPicture && !props.Text.trim()) return null;
  const object = isPicture ? createPicture(props, room) : createLetters(props, room);
  if (!object) return null;
  // Holder and object share one size, taken from the object after any scaling.
  const { extX, extY } = object.spPr!.xfrm!;
  const holder = new ParaDrawing(extX!, extY!, null, null, null, anchor);
  holder.Set_DrawingType(drawing_Anchor);
  // No wrapping, so the text of the page runs on as if nothing were there.
  holder.Set_WrappingType(WRAPPING_TYPE_NONE);
  holder.Set_BehindDoc(true);
  holder.docPr.setName(`${watermarkName}${holder.Id}`);
  object.setParent(holder);
  holder.Set_GraphicObject(object);
  holder.CheckWH();
  holder.Set_PositionH(c_oKweRelativeFromH.Margin, true, c_oKweXAlign.Center);
  holder.Set_PositionV(c_oKweRelativeFromV.Margin, true, c_oKweYAlign.Center);
  return holder;
}
