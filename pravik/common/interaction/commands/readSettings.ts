/*
 * Gathers what selected drawings have in common into one settings object for panels to show.
 * settingsOf reads frames, placement and names from the whole selection, then hands the drawings
 * of one kind to readPicture and shapeSettingsOf for their looks. Single values go through common,
 * which gives null as soon as one drawing differs; fills and lines are joined pairwise in commonOf
 * instead. A null can therefore mean "they differ" as well as "there is none".
 */
import type { ParaDrawing } from '../../../word/drawing/ParaDrawing.ts';
import {
  c_oKweWrapStyle2,
  WRAPPING_TYPE_NONE,
  WRAPPING_TYPE_SQUARE,
  WRAPPING_TYPE_THROUGH,
  WRAPPING_TYPE_TIGHT,
  WRAPPING_TYPE_TOP_AND_BOTTOM,
} from '../../base/codes/binary/documentDrawings.ts';
import { c_oDashType } from '../../base/codes/drawing.ts';
import { hasSameContent } from '../../base/hasSameContent.ts';
import { kwe_CShadowProperty } from '../../format/effects/kwe_CShadowProperty.ts';
import { CompareUniFill, type CUniFill } from '../../format/fills/CUniFill.ts';
import { CreateNoFillUniFill } from '../../format/fills/createFill.ts';
import {
  CImagePositionH,
  CImagePositionV,
  CPosition,
  kwe_CImgProperty,
  kwe_CPaddings,
} from '../../format/interface/drawingProperties.ts';
import {
  CompareTextArtProperties,
  CreateKweShapeProp,
  CreateKweTextArtProps,
  type kwe_CShapeProperty,
  type TextArtProperties,
} from '../../format/interface/shapeProperties.ts';
import { CreateKweStroke, c_oKweStrokeType } from '../../format/interface/strokes.ts';
import { type CLn, CreateNoFillLine } from '../../format/lines/CLn.ts';
import { getParaDrawing } from '../../format/shape/getParaDrawing.ts';
import { normalizeRotate } from '../../format/shape/rotation.ts';
import type { CTextPr } from '../../formatting/text/CTextPr.ts';
import type { CGraphicObjectBase } from '../../shapes/objects/CGraphicObjectBase.ts';
import { CImageShape } from '../../shapes/objects/CImageShape.ts';
import { CShape } from '../../shapes/objects/CShape.ts';
import { hyperlinkCollectNonVisualProperties, kindOfDrawing, leavesOf, shadowedOf } from './drawingTraits.ts';

/** Lengths that differ by less look the same. */
const near = 0.005;

/** What all have in common; null where they differ. */
function common<Item, Value>(items: readonly Item[], read: (item: Item) => Value | null): Value | null {
  // The others are compared with the first value, not with each other: 10 and 10.004 count as the
  // same length and give 10, while 10 and 10.1 give null. An empty list gives null, too.
  const [first, ...others] = items;
  const value = first === undefined ? null : read(first);
  return others.every((item) => hasSameContent(read(item), value, near)) ? value : null;
}

const wrapStyles: Readonly<Record<number, number>> = {
  [WRAPPING_TYPE_SQUARE]: c_oKweWrapStyle2.Square,
  [WRAPPING_TYPE_TIGHT]: c_oKweWrapStyle2.Tight,
  [WRAPPING_TYPE_THROUGH]: c_oKweWrapStyle2.Through,
  [WRAPPING_TYPE_TOP_AND_BOTTOM]: c_oKweWrapStyle2.TopAndBottom,
};

function wrapStyleOf(holder: ParaDrawing): number {
  if (holder.Is_Inline()) return c_oKweWrapStyle2.Inline;
  // A wrapping type that the table does not know is shown as Square.
  if (holder.wrappingType !== WRAPPING_TYPE_NONE) return wrapStyles[holder.wrappingType] ?? c_oKweWrapStyle2.Square;
  // Without wrapping, two styles are left, and behindDoc alone tells them apart.
  return holder.behindDoc ? c_oKweWrapStyle2.Behind : c_oKweWrapStyle2.InFront;
}

function positionOf<Position extends CImagePositionH>(
  Class: new () => Position,
  { RelativeFrom, Align, Value, Percent }: ParaDrawing['PositionH'],
): Position {
  // The one Value of a position means an alignment or an offset, depending on Align. It lands in
  // the field of that name and the other one is null, so an aligned drawing never equals one with
  // an offset.
  return Object.assign(new Class(), {
    RelativeFrom,
    UseAlign: Align,
    Align: Align ? Value : null,
    Value: Align ? null : Value,
    Percent,
  });
}

function paddingsOf(Left: number, Top: number, Right: number, Bottom: number): kwe_CPaddings {
  return Object.assign(new kwe_CPaddings(), { Left, Top, Right, Bottom });
}

/** The look of all that a drawing says, as word art has one. */
function textArtOf(shape: CShape): TextArtProperties | null {
  const text = shape.getDocContent();
  if (!text) return null;
  // The formatting is read for the whole text, not for the cursor or selection in it. The flag has
  // to be switched off again right after, or later commands on this text would apply to all of it.
  text.SetApplyToAll(true);
  const textPr: CTextPr | null = text.GetCalculatedTextPr();
  text.SetApplyToAll(false);
  return {
    Fill: textPr?.TextFill ?? textPr?.Unifill,
    Line: textPr?.TextOutline,
    Form: shape.getBodyPr().prstTxWarp?.preset ?? 'textNoShape',
  };
}

/** Fills and lines of several drawings as one, with computed colours. */
function commonOf<Look extends CUniFill | CLn>(
  drawings: readonly CGraphicObjectBase[],
  read: (drawing: CGraphicObjectBase) => Look,
  join: (first: Look, second: Look) => Look | null | undefined,
): Look | null {
  const [first, ...others] = drawings;
  if (!first) return null;
  let look: Look | null = read(first);
  // One drawing alone gives its own look, with nothing joined or calculated.
  if (!others.length) return look;
  // Once a join gives nothing, look stays null for the rest. Joined colours are then computed in
  // the colour context of the first drawing.
  for (const drawing of others) look = look && (join(look, read(drawing)) ?? null);
  look?.calculate(...first.getColorContext());
  return look;
}

/** How drawings look that people format alike. */
export function shapeSettingsOf(drawings: readonly CGraphicObjectBase[]): kwe_CShapeProperty {
  const leaves = leavesOf(drawings);
  const shapes = leaves.filter((leaf) => leaf instanceof CShape);
  // Pictures have no say in the common fill, but they do in the common line, which is read from
  // all leaves.
  const filled = leaves.filter((leaf) => !(leaf instanceof CImageShape));
  const lookOf = (leaf: CGraphicObjectBase): Pick<CGraphicObjectBase, 'brush' | 'pen'> => leaf.parts?.getLook() ?? leaf;
  // A drawing without a brush counts as one with an explicit empty fill, so a filled and an
  // unfilled shape are compared like any other two.
  const brush = commonOf(filled, (leaf) => lookOf(leaf).brush ?? CreateNoFillUniFill(), CompareUniFill);
  const pen = commonOf(
    leaves,
    (leaf) => lookOf(leaf).pen ?? CreateNoFillLine(),
    (first, second) => first.compare(second),
  );
  const settings = CreateKweShapeProp({
    brush,
    pen,
    getNoChangeAspect: () => common(drawings, (drawing) => drawing.isLocked('noChangeAspect')) ?? false,
  });
  // The length is checked because every() is true for an empty list, which would otherwise offer
  // arrows with nothing selected.
  settings.stroke = CreateKweStroke(pen, leaves.length > 0 && leaves.every((leaf) => leaf.canChangeArrows()));
  // A line without a type is a solid one.
  if (settings.stroke.type === c_oKweStrokeType.STROKE_COLOR)
    settings.stroke.prstDash = common(leaves, (leaf) => lookOf(leaf).pen?.prstDash ?? c_oDashType.solid);
  settings.type = common(leaves, (leaf) => leaf.getGeometry()?.preset ?? null);
  // One leaf that can be filled is enough, unlike the arrows above, which all leaves must allow.
  settings.canFill = filled.some((leaf) => leaf.parts?.getLook()?.canFill ?? leaf.canHaveFill());
  settings.isFromSmartArtInternal = leaves.some((leaf) => leaf.isObjectInSmartArt());
  const shadows = shadowedOf(drawings).map((drawing) => drawing.getEffects()?.outerShdw ?? null);
  const [shadow = null] = shadows;
  // Drawings share a shadow if all have an identical one or if none has any; one with and one
  // without do not.
  const isShared = shadows.every((one) => (one && shadow ? one.IsIdentical(shadow) : one === shadow));
  // Where shadows differ, the field is not assigned at all, whereas null is assigned where no
  // drawing has one. What is handed out is built from a duplicate, not from the shadow of the
  // drawing.
  if (isShared) settings.shadow = shadow && Object.assign(new kwe_CShadowProperty(), shadow.createDuplicate());
  if (!shapes.length) return settings;
  settings.canHoldText = shapes.some((shape) => shape.canEditText());
  settings.verticalTextAlign = common(shapes, (shape) => shape.getBodyPr().anchor ?? null);
  settings.vert = common(shapes, (shape) => shape.getBodyPr().vert ?? null);
  settings.textFitType = common(shapes, (shape) => shape.getBodyPr().textFit?.type ?? null);
  // A body without a column count, or with 0, counts as one column, so it matches a body that says
  // 1.
  settings.columnNumber = common(shapes, (shape) => shape.getBodyPr().numCol || 1);
  settings.columnSpace = common(shapes, (shape) => shape.getBodyPr().spcCol || 0);
  settings.paddings = common(shapes, (shape) => {
    const { lIns, tIns, rIns, bIns } = shape.getBodyPr();
    return paddingsOf(lIns ?? 0, tIns ?? 0, rIns ?? 0, bIns ?? 0);
  });
  // Shapes without text are left out here, so they do not spoil the common word art of those that
  // have some.
  const [first, ...others] = shapes.map(textArtOf).filter((look) => look !== null);
  const textArt = first && others.reduce<TextArtProperties | null>(CompareTextArtProperties, first);
  settings.textArtProperties = CreateKweTextArtProps(textArt) ?? null;
  return settings;
}

/** How the text flows around drawings, and where they stand in it. */
function readPlacement(settings: kwe_CImgProperty, holders: readonly ParaDrawing[]): void {
  const [first, ...others] = holders;
  if (!first) return;
  settings.WrappingStyle = common(holders, wrapStyleOf);
  settings.Paddings = common(holders, (holder) => {
    const { L, T, R, B } = holder.Get_Distance();
    return paddingsOf(L, T, R, B);
  });
  settings.PositionH = common(holders, ({ PositionH }) => positionOf(CImagePositionH, PositionH));
  settings.PositionV = common(holders, ({ PositionV }) => positionOf(CImagePositionV, PositionV));
  settings.AllowOverlap = common(holders, ({ AllowOverlap }) => AllowOverlap);
  settings.SizeRelH = common(holders, ({ SizeRelH }) => SizeRelH);
  settings.SizeRelV = common(holders, ({ SizeRelV }) => SizeRelV);
  // The computed position belongs to one drawing, so it is given only when a single one is
  // selected.
  if (!others.length) settings.anchor = first.Internal_Position;
}

function readPicture(settings: kwe_CImgProperty, drawings: readonly CGraphicObjectBase[]): void {
  settings.ImageUrl = common(drawings, (drawing) => drawing.getBlipFill()?.RasterImageId ?? null);
  settings.IsCropping = drawings.some(({ cropObject }) => cropObject !== null);
  // The edges are percentages of the picture, and a missing one means uncropped. With l = 25 and r
  // = 75 the width coefficient is (75 - 25) / 100 = 0.5. Only the first picture is asked, even
  // when several are selected.
  const { l = 0, t = 0, r = 100, b = 100 } = drawings[0]?.getBlipFill()?.srcRect ?? {};
  settings.cropWidthCoefficient = (r - l) / 100;
  settings.cropHeightCoefficient = (b - t) / 100;
}

/**
 * What the selected drawings have in common. Frames, places and names are those of all of them; the looks are those of
 * the drawings of one kind, which have a panel of their own.
 */
export function settingsOf(
  selected: readonly CGraphicObjectBase[],
  ofKind: readonly CGraphicObjectBase[] = selected,
): kwe_CImgProperty {
  const settings = new kwe_CImgProperty();
  settings.Width = common(selected, ({ extX }) => extX);
  settings.Height = common(selected, ({ extY }) => extY);
  settings.Rot = common(selected, ({ rot }) => normalizeRotate(rot));
  settings.FlipH = common(selected, ({ flipH }) => flipH);
  settings.FlipV = common(selected, ({ flipV }) => flipV);
  settings.lockAspect = common(selected, (drawing) => drawing.isLocked('noChangeAspect'));
  // A drawing inside a group has no placement of its own and counts as null here, so one such
  // drawing keeps readPlacement from running for the whole selection.
  const holders = selected.map((drawing) => (drawing.group ? null : getParaDrawing(drawing)));
  // Placement in a text needs a holder for each drawing, and a plain Position needs that none has
  // one. A mixed selection gets neither.
  if (holders.every((holder) => holder !== null)) readPlacement(settings, holders);
  else if (selected.every((drawing) => !getParaDrawing(drawing)))
    settings.Position = common(selected, ({ x: X, y: Y }) => Object.assign(new CPosition(), { X, Y }));
  settings.CellAnchor = common(selected, ({ drawingBase }) => drawingBase?.getDrawingBaseType?.() ?? null);
  // Name, title and description come from the last record of a drawing. A missing one is read as
  // an empty string, so that common can tell it from null, which stands for differing names.
  const names = selected.map((drawing) => hyperlinkCollectNonVisualProperties(drawing).at(-1));
  settings.Name = common(names, (name) => name?.name ?? '');
  settings.Title = common(names, (name) => name?.title ?? '');
  settings.Description = common(names, (name) => name?.descr ?? '');
  // With an empty ofKind this is true as well; readPicture then gives no ImageUrl, no cropping and
  // coefficients of 1.
  if (ofKind.every((drawing) => kindOfDrawing(drawing) === 'image')) readPicture(settings, ofKind);
  settings.ShapeProperties = shapeSettingsOf(ofKind);
  return settings;
}
