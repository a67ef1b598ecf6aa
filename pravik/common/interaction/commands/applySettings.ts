import type { ParaDrawing } from '../../../word/drawing/ParaDrawing.ts';
import {
  c_oKweRelativeFromH,
  c_oKweRelativeFromV,
  c_oKweWrapStyle2,
  DISTANCE_TO_TEXT_LEFTRIGHT,
  drawing_Anchor,
  drawing_Inline,
  WRAPPING_TYPE_NONE,
  WRAPPING_TYPE_SQUARE,
  WRAPPING_TYPE_THROUGH,
  WRAPPING_TYPE_TIGHT,
  WRAPPING_TYPE_TOP_AND_BOTTOM,
} from '../../base/codes/binary/documentDrawings.ts';
import { phType_pic } from '../../base/codes/placeholders.ts';
import { align_Center, align_Right } from '../../base/codes/textFormatting.ts';
import { CEffectLst } from '../../format/effects/CEffectLst.ts';
import { CEffectProperties } from '../../format/effects/CEffectProperties.ts';
import { CBlipFill, CBlipFillStretch } from '../../format/fills/CBlipFill.ts';
import { CSrcRect } from '../../format/fills/CSrcRect.ts';
import type { CUniFill } from '../../format/fills/CUniFill.ts';
import type { CImagePositionH, kwe_CImgProperty } from '../../format/interface/drawingProperties.ts';
import { CorrectUniFill, type kwe_CShapeFill } from '../../format/interface/fills.ts';
import type { kwe_CShapeProperty, kwe_TextArtProperties } from '../../format/interface/shapeProperties.ts';
import { CorrectUniStroke } from '../../format/interface/strokes.ts';
import { textArtStyles } from '../../format/presets/textArtStyles.ts';
import { CSpPr } from '../../format/shape/CSpPr.ts';
import { hasLightText, withDarkText } from '../../format/shape/defaultStyles.ts';
import { getParaDrawing } from '../../format/shape/getParaDrawing.ts';
import { fUpdateLocksValue, LOCKS_MASKS } from '../../format/shape/locks.ts';
import { ParaTextPr } from '../../formatting/text/ParaTextPr.ts';
import { getNaturalSize } from '../../images/getNaturalSize.ts';
import { CreateGeometry, CreatePrstTxWarpGeometry } from '../../shapes/geometry/presets.ts';
import type { CGraphicObjectBase } from '../../shapes/objects/CGraphicObjectBase.ts';
import { CGroupShape } from '../../shapes/objects/CGroupShape.ts';
import { CImageShape } from '../../shapes/objects/CImageShape.ts';
import { CShape } from '../../shapes/objects/CShape.ts';
import { coverFrame } from '../../shapes/objects/objectCrop.ts';
import type { DrawingFrame } from '../../shapes/objects/objectFrame.ts';
import { FrameTrack, settleGroup } from '../tracks/frameTracks.ts';
import { hyperlinkCollectNonVisualProperties, kindOfDrawing, leavesOf, ofKind, shadowedOf } from './drawingTraits.ts';

/** Gives a drawing another frame without the pointer. */
class FrameChange extends FrameTrack {
  change(read: (frame: DrawingFrame) => Partial<DrawingFrame>): void {
    this.setFrame({ ...this.before, ...read(this.before) });
  }
}

/** Changes frames: each drawing says what becomes of its own. */
export function changeFrames(
  drawings: readonly CGraphicObjectBase[],
  change: (frame: DrawingFrame, drawing: CGraphicObjectBase) => Partial<DrawingFrame>,
): void {
  const groups = new Set<CGroupShape>();
  for (const drawing of drawings) {
    const track = new FrameChange(drawing);
    track.change((frame) => change(frame, drawing));
    track.trackEnd();
    if (drawing.group) groups.add(drawing.group.getMainGroup());
  }
  for (const group of groups) settleGroup(group);
}

/** What is given and not null. */
const given = <T extends object>(values: T): Partial<{ [Name in keyof T]: NonNullable<T[Name]> }> =>
  Object.fromEntries(Object.entries(values).filter(([, value]) => value !== null && value !== undefined)) as Partial<{
    [Name in keyof T]: NonNullable<T[Name]>;
  }>;

/** With constant proportions, the side that is not given follows the other: each drawing has its own. */
function sidesInProportion(
  { extX, extY }: Partial<DrawingFrame>,
  before: DrawingFrame,
  drawing: CGraphicObjectBase,
): Partial<DrawingFrame> {
  if ((extX === undefined) === (extY === undefined) || !drawing.isLocked('noChangeAspect')) return {};
  if (!(before.extX > 0 && before.extY > 0)) return {};
  const ratio = before.extX / before.extY;
  return extX === undefined ? { extX: extY! * ratio } : { extY: extX / ratio };
}

function applyFrame(drawings: readonly CGraphicObjectBase[], settings: kwe_CImgProperty): void {
  const { Width: extX, Height: extY, Rot: rot, FlipH: flipH, FlipV: flipV, Position } = settings;
  const frame = given({ extX, extY, x: Position?.X, y: Position?.Y });
  if (Object.keys(frame).length)
    changeFrames(drawings, (before, drawing) => ({ ...sidesInProportion(frame, before, drawing), ...frame }));
  // Charts and some others stay upright.
  const turn = given({ rot, flipH, flipV });
  if (Object.keys(turn).length)
    changeFrames(
      drawings.filter((drawing) => drawing.canRotate()),
      () => turn,
    );
}

// In texts

const wrapTypes: Readonly<Record<number, number>> = {
  [c_oKweWrapStyle2.Square]: WRAPPING_TYPE_SQUARE,
  [c_oKweWrapStyle2.Tight]: WRAPPING_TYPE_TIGHT,
  [c_oKweWrapStyle2.Through]: WRAPPING_TYPE_THROUGH,
  [c_oKweWrapStyle2.TopAndBottom]: WRAPPING_TYPE_TOP_AND_BOTTOM,
};

function applyWrapping(holder: ParaDrawing, style: number): void {
  if (style === c_oKweWrapStyle2.Inline) {
    holder.Set_DrawingType(drawing_Inline);
    return;
  }
  // In the text of a shape, drawings stand in lines only.
  if (holder.isShapeChild()) return;
  if (holder.Is_Inline()) {
    // It stays where it stood in its line.
    const { Column } = c_oKweRelativeFromH;
    const { Paragraph } = c_oKweRelativeFromV;
    const { Internal_Position: place } = holder;
    const [x, y] = [place.Calculate_X_Value(Column), place.Calculate_Y_Value(Paragraph)];
    holder.Set_DrawingType(drawing_Anchor);
    holder.bringToTop();
    holder.Set_PositionH(Column, false, x);
    holder.Set_PositionV(Paragraph, false, y);
    const { L, T, R, B } = holder.Distance;
    if (Math.max(L, T, R, B) === 0) holder.Set_Distance(DISTANCE_TO_TEXT_LEFTRIGHT, 0, DISTANCE_TO_TEXT_LEFTRIGHT, 0);
  }
  holder.Set_BehindDoc(style === c_oKweWrapStyle2.Behind);
  holder.Set_WrappingType(wrapTypes[style] ?? WRAPPING_TYPE_NONE);
}

function ruleFrom(position: CImagePositionH, now: ParaDrawing['PositionH']): [number, boolean, number, boolean] {
  const isAligned = position.UseAlign ?? now.Align;
  const value = (isAligned ? position.Align : position.Value) ?? (isAligned === now.Align ? now.Value : 0);
  // Counted from elsewhere, a share stays one.
  const isPercent = position.Percent ?? (position.Value === null && !isAligned && now.Percent);
  return [position.RelativeFrom ?? now.RelativeFrom, isAligned, value, isPercent];
}

type Shares = Pick<kwe_CImgProperty, 'SizeRelH' | 'SizeRelV'>;
const noShare = { RelativeFrom: 0, Percent: 0 };
/** What stands in a line of text has a length only. */
const inlineShares: Shares = { SizeRelH: noShare, SizeRelV: noShare };

/** What takes no share of the page any more keeps the size that it had. */
function endShares(holder: ParaDrawing, { SizeRelH, SizeRelV }: Shares): void {
  const drawing = holder.GraphicObj;
  if (!drawing) return;
  if (SizeRelH?.Percent === 0 && holder.SizeRelH) {
    if (holder.SizeRelH.Percent) drawing.frameForSize().setExtX(drawing.extX);
    holder.SetSizeRelH(null);
  }
  if (SizeRelV?.Percent === 0 && holder.SizeRelV) {
    if (holder.SizeRelV.Percent) drawing.frameForSize().setExtY(drawing.extY);
    holder.SetSizeRelV(null);
  }
}

function applyPlacement(holder: ParaDrawing, settings: kwe_CImgProperty): void {
  const { WrappingStyle, Paddings, PositionH, PositionV, AllowOverlap } = settings;
  if (WrappingStyle !== null) applyWrapping(holder, WrappingStyle);
  if (Paddings) holder.Set_Distance(Paddings.Left, Paddings.Top, Paddings.Right, Paddings.Bottom);
  if (PositionH) holder.Set_PositionH(...ruleFrom(PositionH, holder.PositionH));
  if (PositionV) holder.Set_PositionV(...ruleFrom(PositionV, holder.PositionV));
  if (AllowOverlap !== null) holder.Set_AllowOverlap(AllowOverlap);
  const shares = holder.DrawingType === drawing_Inline ? inlineShares : settings;
  const { SizeRelH, SizeRelV } = shares;
  endShares(holder, shares);
  if (SizeRelH?.Percent) holder.SetSizeRelH(SizeRelH);
  if (SizeRelV?.Percent) holder.SetSizeRelV(SizeRelV);
  holder.Check_WrapPolygon();
}

// Looks

function applyTextArt(shape: CShape, settings: kwe_TextArtProperties): void {
  const { Form, Style } = settings;
  const { Fill, Line } = (Style !== null && textArtStyles()[Style]) || settings;
  const text = shape.getDocContent();
  if (Fill || Line) {
    text?.SetApplyToAll(true);
    const now = text?.GetCalculatedTextPr();
    const fill = Fill ? CorrectUniFill(Fill, now?.TextFill ?? now?.Unifill) : null;
    const line = Line ? CorrectUniStroke(Line, now?.TextOutline) : null;
    // On slides and sheets, the letters' own fill is their colour.
    const filled = fill ? (shape.bWordShape ? { TextFill: fill } : { Unifill: fill }) : {};
    text?.AddToParagraph(new ParaTextPr({ ...filled, ...(line ? { TextOutline: line } : {}) }));
    text?.SetApplyToAll(false);
  }
  if (!Form) return;
  shape.changeBodyPr((bodyPr) => {
    bodyPr.prstTxWarp = CreatePrstTxWarpGeometry(Form);
  });
}

function applyTextSettings(shape: CShape, settings: kwe_CShapeProperty): void {
  const { verticalTextAlign, vert, textFitType, paddings, columnNumber, columnSpace, textArtProperties } = settings;
  if (verticalTextAlign !== null) shape.setVerticalAlign(verticalTextAlign);
  if (vert !== null) shape.setVert(vert);
  if (paddings) shape.setPaddings(given({ ...paddings }));
  if (columnNumber !== null || columnSpace !== null) shape.setTextColumns(columnNumber, columnSpace);
  if (textFitType !== null) shape.setTextFitType(textFitType);
  if (textArtProperties) applyTextArt(shape, textArtProperties);
}

function applyShadow(drawing: CGraphicObjectBase, given: kwe_CShapeProperty['shadow']): void {
  const shadow = given?.appliedTo(drawing.getEffects()?.outerShdw ?? null);
  if (drawing instanceof CGroupShape) {
    drawing.changeShadow(shadow ?? null);
    return;
  }
  if (!drawing.spPr) drawing.setSpPr(new CSpPr());
  drawing.spPr!.changeShadow(shadow);
  if (shadow || !drawing.getEffects()?.outerShdw) return;
  // The style gives one: effects of the drawing's own take its place.
  const none = new CEffectProperties();
  none.EffectLst = new CEffectLst();
  drawing.spPr!.setEffectPr(none);
}

/** Another picture in a shape covers it, and isn't distorted there. */
function chosenFill(drawing: CGraphicObjectBase, chosen: kwe_CShapeFill): CUniFill | null {
  const result = CorrectUniFill(chosen, drawing.brush);
  const [old, picture] = [drawing.getBlipFill(), result?.fill];
  if (!old || old.tile || !(picture instanceof CBlipFill) || picture.tile) return result;
  if (picture.RasterImageId === old.RasterImageId) return result;
  picture.stretch = new CBlipFillStretch();
  coverFrame(picture, drawing.extX, drawing.extY);
  return result;
}

function applyLook(drawing: CGraphicObjectBase, settings: kwe_CShapeProperty): void {
  const { fill, stroke, type } = settings;
  const part = drawing.parts?.getLook();
  if (part) {
    if (fill && part.canFill) drawing.parts!.setFill(CorrectUniFill(fill, part.brush)!);
    const line = stroke && CorrectUniStroke(stroke, part.pen);
    if (line) drawing.parts!.setLine(line);
    return;
  }
  if (!drawing.spPr) drawing.setSpPr(new CSpPr());
  const spPr = drawing.spPr!;
  if (type !== null) {
    spPr.setGeometry(CreateGeometry(type));
    if (drawing instanceof CShape) drawing.fitToOutline();
  }
  if (fill && !(drawing instanceof CImageShape)) spPr.setFill(chosenFill(drawing, fill));
  if (fill && spPr.hasNoFill() && drawing instanceof CShape && hasLightText(drawing.style))
    drawing.setStyle(withDarkText(drawing.style));
  if (stroke) spPr.setLn(CorrectUniStroke(stroke, drawing.pen));
  if (drawing instanceof CShape) applyTextSettings(drawing, settings);
}

function applyNames(drawing: CGraphicObjectBase, { Name, Title, Description }: kwe_CImgProperty): void {
  for (const record of hyperlinkCollectNonVisualProperties(drawing)) {
    if (Name !== null) record.setName(Name);
    if (Title !== null) record.setTitle(Title);
    if (Description !== null) record.setDescr(Description);
  }
}

/**
 * Whether a picture has as many pixels each way as that of a drawing: a plan that was drawn anew, say. It lies just as the
 * one before did, so that what is written and drawn over it still points at the right places.
 */
export function isLikePicture(drawing: CGraphicObjectBase, name: string): boolean {
  const [old, size] = [drawing.getBlipFill()?.RasterImageId ?? '', name].map(getNaturalSize);
  return !!old && old.Width === size?.Width && old.Height === size.Height;
}

function applyPicture(drawing: CGraphicObjectBase, name: string, { Width, Height }: kwe_CImgProperty): void {
  const fill = drawing.getBlipFill()?.createDuplicate();
  if (!fill) return;
  const isNewer = isLikePicture(drawing, name);
  fill.setRasterImageId(name);
  // Another picture is not cropped as the one before was. What the file says beyond that is of that one, too: other
  // programs would go on showing the drawing of lines that it may come with.
  if (!isNewer) Object.assign(fill, { srcRect: undefined, stretch: fill.stretch && new CBlipFillStretch() });
  fill.kept = undefined;
  const isFull = isPicturePlace(drawing) || isCutToShape(drawing) || kindOfDrawing(drawing) !== 'image';
  if (!isNewer) coverFrame(fill, Width ?? drawing.extX, Height ?? drawing.extY, isFull);
  if (!isNewer && !isFull) standInLine(drawing, fill);
  drawing.putBlipFill(fill);
}

/** The room beside a picture in a line of text is where that has its own: a logo stays at the margin, and on the line. */
function standInLine(drawing: CGraphicObjectBase, fill: CBlipFill): void {
  const holder = drawing.group ? null : getParaDrawing(drawing);
  if (!fill.srcRect || !holder?.Is_Inline() || drawing.rot) return;
  const { l = 0, t = 0 } = fill.srcRect;
  const alignment = holder.Get_ParentParagraph()?.Get_CompiledPr2(false).ParaPr.Jc;
  const left = alignment === align_Right ? 2 * l : alignment === align_Center ? l : 0;
  fill.srcRect = new CSrcRect(left, 2 * t, left + 100 - 2 * l, 100);
}

/** A picture in a circle, say: that is no ellipse for the next one. Rectangles get other sides, also those with round corners. */
export function isCutToShape(drawing: CGraphicObjectBase): boolean {
  const geometry = drawing.spPr?.geometry;
  return !!geometry && !/rect$/i.test(geometry.preset ?? '') && kindOfDrawing(drawing) === 'image';
}

/** Whether one sees where the frame of a picture ends, and not just where the picture does. */
export const hasSeenFrame = (drawing: CGraphicObjectBase): boolean =>
  (drawing.spPr?.geometry?.preset ?? 'rect') !== 'rect' ||
  drawing.pen?.isVisible() === true ||
  Object.values(drawing.getEffects() ?? {}).some(Boolean);

/** A place of a slide that is meant for a picture alone: that covers all of it. */
export const isPicturePlace = (drawing: CGraphicObjectBase): boolean =>
  drawing.isPlaceholder() && drawing.getPlaceholderType() === phType_pic;

/** Writes what is set in a record to each of the drawings. */
export function applySettings(drawings: readonly CGraphicObjectBase[], settings: kwe_CImgProperty): void {
  const { ShapeProperties: look, ImageUrl } = settings;
  const lockAspect = settings.lockAspect ?? look?.lockAspect ?? null;
  for (const drawing of drawings) {
    if (lockAspect !== null)
      drawing.setLocks(fUpdateLocksValue(drawing.locks ?? 0, LOCKS_MASKS.noChangeAspect, lockAspect));
    applyNames(drawing, settings);
    settings.ChartProperties?.applyTo(drawing);
    if (ImageUrl) applyPicture(drawing, ImageUrl, settings);
  }
  const looking = ofKind(drawings, settings.LookOf);
  if (look) for (const leaf of leavesOf(looking)) applyLook(leaf, look);
  if (look?.shadow !== undefined)
    for (const drawing of shadowedOf(looking)) if (!drawing.parts?.getLook()) applyShadow(drawing, look.shadow);
  applyFrame(drawings, settings);
  for (const drawing of drawings) {
    const holder = drawing.group ? null : getParaDrawing(drawing);
    if (holder) applyPlacement(holder, settings);
    if (settings.CellAnchor === null || !drawing.drawingBase?.setDrawingBaseType) continue;
    drawing.drawingBase.setDrawingBaseType(settings.CellAnchor);
    drawing.checkDrawingBaseCoords();
  }
}
