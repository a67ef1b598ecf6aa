/*
 * Checks how shapes, pictures, groups and text bodies are laid out, where they take their look
 * from, and how their changes are recorded and undone. Most tests build small drawings with the
 * helpers shape, picture, group and inline, change some properties, recalculate, and compare
 * rounded numbers. Positions and compiled looks are read after a recalculate, since setters alone
 * do not lay anything out. Image loader and history are global: a test that needs the size of a
 * picture calls loadImage first, and the history is cleared after each test.
 */
import { afterEach, beforeAll, expect, test, vi } from 'vitest';
import { useFontPack } from '../../../../tests/fontPack.ts';
import { group, inline, picture, shape } from '../../../../tests/wordDrawings.ts';
import {
  nVertTTvert270,
  nVOTClip,
  text_fit_Auto,
  VERTICAL_ANCHOR_TYPE_BOTTOM,
} from '../../base/codes/binary/presentationBinary.ts';
import { c_oKweFill } from '../../base/codes/drawing.ts';
import { g_oTableId, setEditor, setHistory, setImageLoader } from '../../base/globals.ts';
import { createObject } from '../../base/ids/objectClasses.ts';
import { CMemory } from '../../base/memory/CMemory.ts';
import { FT_Stream2 } from '../../base/memory/FT_Stream2.ts';
import { CEffectLst } from '../../format/effects/CEffectLst.ts';
import { CEffectProperties } from '../../format/effects/CEffectProperties.ts';
import { CSoftEdge } from '../../format/effects/effects.ts';
import { CBlipFillStretch, CBlipFillTile } from '../../format/fills/CBlipFill.ts';
import { CSrcRect } from '../../format/fills/CSrcRect.ts';
import { CreateDefaultShapeStyle } from '../../format/shape/defaultStyles.ts';
import { UniNvPr } from '../../format/shape/nonVisual.ts';
import { CBodyPr } from '../../format/text/CBodyPr.ts';
import { CTextFit } from '../../format/text/CTextFit.ts';
import { GenerateDefaultTheme } from '../../format/theme/defaultTheme.ts';
import { createChange } from '../../history/changes/CChangesBase.ts';
import { openDocument } from '../../history/testing/boxes.ts';
import { CGlobalImageLoader } from '../../images/CGlobalImageLoader.ts';
import { CGraphicBounds } from './CGraphicBounds.ts';
import { CShape } from './CShape.ts';
import { CalculateSrcRect, coverFrame } from './objectCrop.ts';
import { CDrawingBasePosWritable, type SheetAnchor } from './sheetAnchor.ts';
import { CheckNeedRecalcAutoFit, CTextBody } from './text/CTextBody.ts';
import { CAbsSizeAnchor } from './userShapeAnchors.ts';

beforeAll(useFontPack);
// A history that a test has opened would otherwise go on recording what the setters of the next
// tests do.
afterEach(() => setHistory(null));

/**
 * Adding 0 turns −0 into 0, which toEqual tells apart: −0.001 is rounded to −0 and would not equal
 * an expected 0.
 */
const round = (value: number): number => Math.round(value * 100) / 100 + 0;
const edges = ({ l = 0, t = 0, r = 0, b = 0 }: { l?: number; t?: number; r?: number; b?: number }): number[] =>
  [l, t, r, b].map(round);

/**
 * Puts in a loader that knows one picture and only its natural size. Each call replaces the whole
 * loader, so the id of an earlier call is no longer found.
 */
const loadImage = (naturalWidth: number, naturalHeight: number, id = 'a.png'): void =>
  setImageLoader(
    Object.assign(new CGlobalImageLoader(null), {
      map_image_index: { [id]: { ready: { naturalWidth, naturalHeight } } },
    }) as unknown as CGlobalImageLoader,
  );

// The first pair given to group is the space of its members, the next two numbers are its own
// size. The outer group scales by 100 / 200 = 0.5, the inner one by 100 / 50 = 2, so together they
// give the inner group 2 × 0.5 = 1 across.
test('members of groups are scaled with the space that they lie in, once for each group around them', () => {
  const member = shape('rect', 10, 10, { x: 10, y: 20 });
  const inner = group([50, 50], 100, 50, member);
  const outer = group([200, 50], 100, 50, inner);
  outer.updatePosition3(2, 1000, 2000);
  outer.recalculate();
  expect([inner.getResultScaleCoefficients(), outer.getResultScaleCoefficients()]).toEqual([
    { cx: 1, cy: 1 },
    { cx: 0.5, cy: 1 },
  ]);
  expect([member.x, member.y, member.extX, member.extY].map(round)).toEqual([10, 20, 10, 10]);
  expect(edges(member.bounds)).toEqual([10, 20, 20, 30]);
  // The transform counts from the page: 1000 + 10 and 2000 + 20, while x and y of the member count
  // from its group.
  expect([member.transform.tx, member.transform.ty, member.pageIndex].map(round)).toEqual([1010, 2020, 2]);

  inner.changeSize(2, 3);
  // A change of size goes down to the members: the height 50 × 3 is 150 and the member's offset 20
  // × 3 is 60. The scale across is still 1.
  expect([inner.getResultScaleCoefficients().cx, inner.spPr!.xfrm!.extY, member.spPr!.xfrm!.offY]).toEqual([
    1, 150, 60,
  ]);
});

test('a member on its side becomes higher, not broader, where its group does', () => {
  const member = shape('rect', 20, 10, { x: 10, y: 15, rot: 90 });
  const whole = group([60, 40], 60, 40, member);
  whole.changeSize(1, 3);
  whole.recalculate();
  // The centre moves from (20, 20) to (20, 60). As the member lies on its side, its own width runs
  // down the page and takes the factor 3, 20 × 3 = 60, while its height keeps 10. Half of each off
  // the centre gives 20 − 30 = −10 and 60 − 5 = 55.
  expect([member.x, member.y, member.extX, member.extY].map(round)).toEqual([-10, 55, 60, 10]);
});

test('groups that say nothing of their frames take those of their members, however many lie in each other', () => {
  let outer = group([1, 1], 1, 1, shape('rect', 10, 10, { x: 10, y: 20 }));
  for (let depth = 0; depth < 150; depth++) {
    outer.spPr!.setXfrm(null);
    outer.checkXfrm();
    outer = group([1, 1], 1, 1, outer);
  }
  // The loop has wrapped the last checked group once more, so that group is now the first member.
  // Its frame and the space of its members are both those of the rectangle, which keeps the scale
  // at 1 and adds no offset at any depth.
  const { offX, offY, extX, chOffY, chExtX } = outer.spTree[0]!.spPr!.xfrm!;
  expect([offX, offY, extX, chOffY, chExtX]).toEqual([10, 20, 10, 20, 10]);
});

test('a member that is laid out before its group stands where the group has gone', () => {
  const member = shape('rect', 10, 10);
  const outer = group([100, 50], 100, 50, group([100, 50], 100, 50, member));
  outer.recalculate();
  const before = member.transform.tx;
  outer.spPr!.xfrm!.setOffX(outer.spPr!.xfrm!.offX! + 30);
  // The member goes first, at a time when its groups still have the transforms of the first
  // layout. It must not rely on those, or it would stay 30 behind.
  for (const drawing of [member, outer]) drawing.recalculate();
  expect(member.transform.tx - before).toBeCloseTo(30);
});

test('a group follows its members when they change inside it, and they stay where they are', () => {
  const member = shape('rect', 10, 10, { x: 30, y: 0 });
  const whole = group([40, 10], 80, 10, shape('rect', 10, 10), member);
  whole.updatePosition(0, 0);
  whole.recalculate();
  const before = edges(member.bounds);
  whole.removeFromSpTreeByPos(0);
  whole.updateCoordinatesAfterInternalResize();
  whole.recalculate();
  // The group scales by 80 / 40 = 2, so the member that is left stands at 30 × 2 = 60 and is 10 ×
  // 2 = 20 wide. The frame closes in on just that.
  expect([whole.spPr!.xfrm!.offX, whole.spPr!.xfrm!.extX]).toEqual([60, 20]);
  expect(edges(member.bounds)).toEqual(before);
});

test('a stretched group reaches as far as a member on its side is seen', () => {
  const member = shape('rect', 20, 10, { x: 0, y: 5 });
  member.spPr!.xfrm!.setRot(Math.PI / 2);
  const whole = group([20, 20], 20, 60, member);
  whole.updatePosition(0, 0);
  whole.recalculate();
  const before = edges(member.bounds);
  whole.updateCoordinatesAfterInternalResize();
  whole.recalculate();
  const { offX, offY, extX, extY } = whole.spPr!.xfrm!;
  // The scale is 1 across and 3 down. The centre of the member goes from (10, 10) to (10, 30), and
  // its turned box is 10 wide and 60 high, so the frame has to run from (5, 0) to (15, 60). Taking
  // the unturned box would give other edges.
  expect([offX, offY, offX! + extX!, offY! + extY!].map((one) => round(one!))).toEqual(before);
  expect(edges(member.bounds)).toEqual(before);
});

test('a group in one that has no width keeps its place when a member changes', () => {
  const member = shape('rect', 10, 10, { x: 30, y: 0 });
  const inner = group([40, 20], 40, 20, shape('rect', 10, 10), member);
  const outer = group([40, 20], 0, 20, inner);
  member.spPr!.xfrm!.setExtX(20);
  outer.updateCoordinatesAfterInternalResize();
  const { offX, offY, extX, extY } = inner.spPr!.xfrm!;
  // The outer scale is 0 / 40 = 0, by which no place can be divided back. The inner frame still
  // follows its members, from 0 to 30 + 20 = 50 across and 10 down, and its offset stays 0.
  expect([offX, offY, extX, extY]).toEqual([0, 0, 50, 10]);
});

test('members of a turned group in a stretched one stay where they are when one of them changes', () => {
  const member = shape('rect', 10, 10, { x: 30, y: 0 });
  const inner = group([40, 20], 40, 20, shape('rect', 10, 10), member);
  inner.spPr!.xfrm!.setRot(0.5);
  const outer = group([40, 20], 80, 20, inner);
  outer.updatePosition(0, 0);
  outer.recalculate();
  const before = edges(member.bounds);
  // The members now reach down to 18 instead of 20, so the centre about which the inner group
  // turns moves from 10 to 9. The new frame has to make up for that shift, or the untouched member
  // would swing to another place.
  inner.spTree[0]!.spPr!.xfrm!.setExtY(18);
  outer.updateCoordinatesAfterInternalResize();
  outer.recalculate();
  expect(edges(member.bounds)).toEqual(before);
});

test('a picture in a text that only looks nice has no words, whatever its file was called', () => {
  const one = picture('a.png', 10, 10);
  one.setNvPicPr(new UniNvPr());
  one.getCNvProps()!.setDescr('photo.jpg');
  expect(one.getDescription()).toBe('photo.jpg');
  const holder = inline(one);
  // In a text docPr speaks for the picture, and it does so even while it has no description: the
  // picture's own words are a fallback only where docPr itself is absent.
  expect(one.getDescription()).toBe('');
  holder.docPr.setDescr('A bridge');
  expect(one.getDescription()).toBe('A bridge');
});

test('a member takes the fill of its group only when it asks for it; outside of groups there is none', () => {
  const grouped = {
    fill: { type: c_oKweFill.FILL_TYPE_GRP },
    type: c_oKweFill.FILL_TYPE_GRP,
    createDuplicate: vi.fn(),
  };
  const whole = group([10, 10], 10, 10);
  // The fill only says that it is to be taken from the group around. This group lies in none, so
  // there is nothing to resolve it with and the result is null, not the placeholder fill.
  whole.spPr!.Fill = grouped as never;
  expect(whole.getCompiledFill()).toBeNull();
});

test('a member with a fill of its own does not take the transparency of its group', () => {
  const member = shape('rect', 10, 10, { fill: [1, 2, 3] });
  const whole = group([10, 10], 10, 10, member);
  const { Fill } = shape('rect', 1, 1, { fill: [9, 9, 9] }).spPr!;
  Fill!.transparent = 100;
  whole.spPr!.setFill(Fill);
  whole.recalculate();
  // The transparency of 100 came with the group's fill, and the member is painted with its own
  // fill, whose transparency stays undefined.
  expect([whole.getCompiledTransparent(), member.brush!.transparent]).toEqual([100, undefined]);
});

test('fill and line come from the style, and what the shape has itself lies above', () => {
  const own = shape('rect', 20, 10);
  own.setStyle(CreateDefaultShapeStyle('rect'));
  // The parent offers a theme and nothing else. The shape has no fill of its own at this point, so
  // the blue comes from the style together with that theme.
  own.parent = { getParentObjects: () => ({ theme: GenerateDefaultTheme(), slide: null, layout: null, master: null }) };
  own.recalculate();
  const styled = [own.brush!.getRGBAColor(), own.pen!.isVisible()];
  expect(styled).toEqual([expect.objectContaining({ R: 0x4f, G: 0x81, B: 0xbd }), true]);
  own.spPr!.setFill(shape('rect', 1, 1, { fill: [1, 2, 3] }).spPr!.Fill);
  own.recalculate();
  expect(own.brush!.getRGBAColor()).toMatchObject({ R: 1, G: 2, B: 3 });
});

test('text stands where body properties and turns put it, and is never mirrored', () => {
  const origin = (change: (box: CShape) => void, look = {}): number[] => {
    const box = shape('rect', 60, 40, look, 'a');
    box.setBodyPr(Object.assign(new CBodyPr(), { lIns: 2, tIns: 1, rIns: 2, bIns: 1, anchor: 4 }));
    change(box);
    box.updatePosition(100, 100);
    box.recalculate();
    const { tx, ty, sx, shy } = box.transformText;
    return [tx, ty, sx, shy].map(round);
  };
  const nothing = (): void => {};
  // The box starts at (100, 100), and the insets of 2 and 1 move the text to (102, 101). A
  // horizontal flip changes nothing.
  expect(origin(nothing)).toEqual([102, 101, 1, 0]);
  expect(origin(nothing, { flipH: true })).toEqual([102, 101, 1, 0]);
  // A vertical flip turns the text by half a circle instead of mirroring it, so it starts from the
  // opposite corner: 100 + 60 − 2 = 158 and 100 + 40 − 1 = 139.
  expect(origin(nothing, { flipV: true })).toEqual([158, 139, -1, 0]);
  // From the centre (130, 120) the text starts at (−28, −19). A quarter turn makes that (19, −28),
  // which is (149, 92) on the page.
  expect(origin(nothing, { rot: 90 })).toEqual([149, 92, 0, 1]);
  // Here the box stands still and only the text turns. It reads upwards from the lower left
  // corner: 100 + 2 = 102 and 140 − 1 = 139.
  expect(origin((box) => box.setVert(nVertTTvert270))).toEqual([102, 139, 0, -1]);
  const bottom = origin((box) => box.setVerticalAlign(VERTICAL_ANCHOR_TYPE_BOTTOM));
  expect(bottom[1]).toBeGreaterThan(130);
});

test('a box that follows its text is as high as the lines need', () => {
  const box = shape('rect', 40, 3, {}, 'Many words that need some lines in a box which is not very wide.');
  const lines = (): number => box.textBoxContent!.GetFirstParagraph()!.Lines.length;
  box.setBodyPr(Object.assign(new CBodyPr(), { textFit: new CTextFit(text_fit_Auto) }));
  box.recalculate();
  const height = box.extY;
  // The box was made 3 high and grows to its three lines. The 2.54 on top of the text are the
  // upper and lower insets, 1.27 each.
  expect([lines(), round(height)]).toEqual([3, round(box.textBoxContent!.GetSummaryHeight() + 2.54)]);
  box.spPr!.xfrm!.setExtX(80);
  box.recalculate();
  expect(lines()).toBeLessThan(3);
  expect(box.extY).toBeLessThan(height);
});

test('insets keep text away from the line, and never turn its room inside out', () => {
  const box = shape('rect', 15, 30, { line: 2 }, 'a');
  box.recalculate();
  // Half of the line's width of 2 lies inside the shape, so 1 is added to each default inset: 2.54
  // + 1 and 1.27 + 1.
  expect(Object.values(box.getInsets()).map(round)).toEqual([3.54, 2.27, 3.54, 2.27]);
  box.setPaddings({ Left: 10, Right: 10 });
  const { l, r } = box.getTextRectBoundsWithInsets();
  // Paddings of 10 on both sides ask for more than the 15 that the box is wide. The room shrinks
  // to a sliver of 0.02 about the middle, 15 / 2 = 7.5, so right never comes before left.
  expect([round(r - l), round((l + r) / 2)]).toEqual([0.02, 7.5]);
});

test('handles, angles and hits of a shape', () => {
  const own = shape('rect', 20, 10, { fill: [0, 0, 0] });
  own.updatePosition(30, 40);
  own.recalculate();
  // Handle 7 is the middle of the left side and 1 the middle of the top. The numbers end at 7, and
  // one beyond gives undefined instead of a point.
  expect([7, 1, 8].map((index) => own.getHandlePosByIndex(index))).toEqual([
    { x: 30, y: 45 },
    { x: 40, y: 40 },
    undefined,
  ]);
  // Angles are measured about the centre (40, 45) from straight up and grow clockwise: a point
  // above gives 0, one to the right a quarter turn.
  expect([own.getRotateAngle(40, 0), own.getRotateAngle(90, 45)].map(round)).toEqual([0, round(Math.PI / 2)]);
  // The bounds take hits up to 3 outside the shape, and the limit itself still counts: 30 − 3 = 27
  // hits, 26.9 does not. The same margin is in getBoundsByDrawing, there counted from the shape's
  // own corner.
  expect([own.checkHitToBounds(27, 45), own.checkHitToBounds(26.9, 45)]).toEqual([true, false]);
  expect([own.hit(35, 45), own.hit(60, 45)]).toEqual([true, false]);
  expect(edges(own.getBoundsByDrawing())).toEqual([-3, -3, 23, 13]);
});

test('the id of a picture is recorded in parts, and comes back with an undo', () => {
  const { history } = openDocument();
  const own = picture('a.png', 10, 10);
  history.Create_NewPoint(0);
  const long = 'x'.repeat(2_500_000);
  const fill = own.blipFill!.createDuplicate();
  fill.RasterImageId = long;
  own.setBlipFill(fill);
  // One call of setBlipFill leaves six changes in the point because of the long id. Undo and Redo
  // have to run through all of them, or the id would come back cut off.
  const parts = history.Points[0]!.Items.length;
  history.Undo();
  const undone = own.blipFill!.RasterImageId;
  history.Redo();
  expect([parts, undone, own.blipFill!.RasterImageId === long]).toEqual([6, 'a.png', true]);
});

test('pictures fit into their frames or fill them', () => {
  loadImage(200, 100);
  const own = picture('a.png', 100, 100);
  own.recalculate();
  own.checkSrcRect();
  // To be seen whole, the picture is drawn 100 wide and 50 high in a square of 100. The frame is
  // then twice as high as the picture, which makes −50 to 150 percent of it.
  expect(edges(own.fittedPart(100, 100, false)!)).toEqual([0, -50, 100, 150]);
  own.setSrcRect(own.fittedPart(100, 100, true)!);
  // To fill the square, the picture is drawn 200 wide, of which the middle 100 shows: 25 to 75
  // percent.
  expect(edges(own.blipFill!.srcRect!)).toEqual([25, 0, 75, 100]);
  // What shows an even part already keeps it, and takes another one in a frame of other proportions.
  const fill = own.blipFill!.createDuplicate();
  // The square of 80 has the proportions of the part already shown and leaves it alone. In a frame
  // of 100 by 200 the picture would be 400 wide, and 100 of that is a quarter: 37.5 to 62.5.
  const shown = [
    [80, 80],
    [100, 200],
  ].map(([width, height]) => {
    coverFrame(fill, width!, height!);
    return edges(fill.srcRect!);
  });
  expect(shown).toEqual([
    [25, 0, 75, 100],
    [37.5, 0, 62.5, 100],
  ]);
  // The whole picture lies behind the part that is shown.
  own.updatePosition(0, 0);
  expect(own.createCropObject()).toBe(true);
  // The frame of 100 shows half of the picture, so the whole is 200 wide, and the quarter that is
  // cut off on the left puts its start at −50.
  expect([own.cropObject!.extX, own.cropObject!.posX].map((value) => round(value!))).toEqual([200, -50]);
  // Reads the part back from where the crop object and the frame lie, and then lets go of the crop
  // object.
  own.calculateSrcRect();
  expect([edges(own.blipFill!.srcRect!), own.cropObject]).toEqual([[25, 0, 75, 100], null]);
  // A part of the picture can fill more than the frame.
  fill.srcRect = new CSrcRect(0, 0, 50, 100);
  // The left half of the picture is spread from −50 to 150 percent of the frame. The frame sees
  // the middle of that, from 25 to 75 percent of the half, which is 12.5 to 37.5 of the whole
  // picture.
  fill.stretch = Object.assign(new CBlipFillStretch(), { fillRect: new CSrcRect(-50, 0, 150, 100) });
  own.setBlipFill(fill);
  own.createCropObject();
  expect(own.cropObject!.getBlipFill()!.stretch).toBeUndefined();
  own.calculateSrcRect();
  expect(edges(own.blipFill!.srcRect!)).toEqual([12.5, 0, 37.5, 100]);
  const flipped = own.transform.CreateDublicate();
  flipped.sx = -1;
  // Against a mirrored transform the left edge is found on the right. The two have to be put in
  // order, as a part whose left lies beyond its right is no usable rectangle.
  const part = CalculateSrcRect(own.transform, { min_x: 0, min_y: 0, max_x: 10, max_y: 10 }, flipped, 10, 10);
  expect(part.l! <= part.r!).toBe(true);
});

test('the name of a film, and what a plain picture is', () => {
  const own = picture('media/a.png', 10, 5);
  expect(own.getMediaFileName()).toBeNull();
  const media = { type: 7, media: 'maskFile.mp4' };
  own.nvPicPr = { nvPr: { unimedia: media } } as never;
  // The name comes from the picture, without its folder, and only the ending from the media: a.png
  // and maskFile.mp4 make a.mp4.
  expect(own.getMediaFileName()).toBe('a.mp4');
  media.type = 3;
  expect(own.getMediaFileName()).toBeNull();
  // Others would see what was cropped.
  setEditor({} as never);
  own.blipFill!.RasterImageId = 'data:image/png;base64,AA';
  loadImage(20, 10, own.blipFill!.RasterImageId);
  const isPlain = (): boolean => own.getPictureBase64Data() !== null;
  const plain = isPlain();
  own.blipFill!.srcRect = new CSrcRect(0, 40, 100, 100);
  expect([plain, isPlain()]).toEqual([true, false]);
  // The crop goes away before the tile comes, so that the tile alone is what makes the picture no
  // longer plain.
  own.blipFill!.srcRect = undefined;
  own.blipFill!.tile = new CBlipFillTile();
  expect(isPlain()).toBe(false);
});

test('a cropped photo on its side is drawn as fine as its file, without transparency', () => {
  const own = picture('a.jpg', 10, 5);
  loadImage(800, 400, 'a.jpg');
  own.blipFill!.srcRect = new CSrcRect(0, 0, 50, 100);
  own.recalculate();
  // Across, half of 800 pixels lies on 10, which makes 40; down, 400 pixels lie on 5, which makes
  // 80. The finer of the two counts.
  expect([own.getPictureFineness(), own.isPhoto()]).toEqual([80, true]);
  own.spPr!.xfrm!.setRot(Math.PI / 2);
  own.recalculate();
  const effects = Object.assign(new CEffectProperties(), { EffectLst: new CEffectLst() });
  own.spPr!.setEffectPr(effects);
  // A quarter turn still fills an upright box to its corners, and an effect list with nothing in
  // it fades nothing, so the picture may still count as a photo.
  const isPhotoOnSide = own.isPhoto();
  effects.EffectLst.softEdge = new CSoftEdge();
  const isFading = !own.isPhoto();
  own.spPr!.setEffectPr(null);
  // The effects are gone by now, so it is the slant alone that rules the photo out: a tilted
  // picture leaves the corners of its box empty.
  own.spPr!.xfrm!.setRot(0.3);
  own.recalculate();
  expect([isPhotoOnSide, isFading, own.isPhoto()]).toEqual([true, true, false]);
});

test('a text body takes what it does not say from the placeholders, the nearest first', () => {
  const holder = (values: object): object => {
    const body = new CTextBody();
    body.bodyPr = Object.assign(new CBodyPr(), values);
    return { txBody: body };
  };
  const body = new CTextBody();
  body.parent = {
    isPlaceholder: () => true,
    getHierarchy: () => [holder({ anchor: 1 }), null, holder({ anchor: 0, lIns: 7 })],
  };
  // Each value is looked up for itself: anchor 1 from the nearest holder hides the 0 farther off,
  // the gap of null is passed over, lIns 7 comes from the last one, and tIns, which nobody names,
  // from the defaults.
  expect(body.getBodyPr()).toMatchObject({ anchor: 1, lIns: 7, tIns: 1.27 });
  body.setBodyPr(Object.assign(new CBodyPr(), { vertOverflow: nVOTClip, lIns: 1 }));
  // The body's own lIns of 1 now wins over the 7. The properties compiled by the call before must
  // not be kept past setBodyPr.
  expect(body.getBodyPr()).toMatchObject({ anchor: 1, lIns: 1, vertOverflow: nVOTClip });
  const fitted = (type: number, fontScale?: number): CBodyPr =>
    Object.assign(new CBodyPr(), { textFit: Object.assign(new CTextFit(type), { fontScale }) });
  // A new run is due where type 2 is on one side and the other differs in scale or is missing.
  // Equal scales need none, and neither does a change between the types 0 and 1.
  expect([
    CheckNeedRecalcAutoFit(fitted(2, 9), fitted(2, 9)),
    CheckNeedRecalcAutoFit(fitted(2, 9), fitted(2, 8)),
    CheckNeedRecalcAutoFit(fitted(2), null),
    CheckNeedRecalcAutoFit(fitted(0), fitted(1)),
  ]).toEqual([false, true, true, false]);
});

const textOfBody = (body: CTextBody): string => {
  let text = '';
  body.content.CheckRunContent((run) => {
    for (const element of run.Content)
      text += element.IsSpace() ? ' ' : String.fromCodePoint(element.GetCodePoint() || 32);
    return false;
  });
  return text.trim();
};

test('a text that is too long for its line ends in dots', () => {
  const body = new CTextBody();
  body.content.XLimit = 30;
  body.recalculateOneString('Short');
  expect([body.bFit, textOfBody(body)]).toEqual([true, 'Short']);
  body.recalculateOneString('Far_too_long_for_thirty_millimetres');
  expect([body.bFit, body.fitWidth, textOfBody(body)]).toEqual([false, null, expect.stringMatching(/^Far_.+\.\.\.$/)]);
  // Not even the dots have room in 0.1, so the line is left empty instead of running over.
  body.content.XLimit = 0.1;
  body.recalculateOneString('Nothing fits');
  expect(textOfBody(body)).toBe('');
});

test('columns that overflow grow until all their text stands on one page', () => {
  const body = new CTextBody();
  body.setBodyPr(Object.assign(new CBodyPr(), { numCol: 2, spcCol: 5 }));
  body.checkContentFit('Words in two columns. '.repeat(12));
  const { content } = body;
  content.RecalculateContent(100, 200, 0);
  const columns = (): number[][] => content.Pages[0]!.Sections[0]!.Columns.map(({ X, XLimit }) => [X, XLimit]);
  // The gap of 5 is taken off first, and the rest is shared: (100 − 5) / 2 = 47.5. The second
  // column starts at 47.5 + 5 = 52.5.
  expect(columns()).toEqual([
    [0, 47.5],
    [52.5, 100],
  ]);
  const single = content.GetSummaryHeight();
  content.AddToContent(1, content.createParagraph());
  content.RecalculateContent(100, 12, 0);
  // At 51 the point lies in the gap between 47.5 and 52.5, nearer to the second column, and counts
  // as part of it.
  const parts = [10, 51, 90].map((x) => content.private_GetElementPageIndexByXY(0, x, 0, 0));
  expect([parts, content.Internal_GetContentPosByXY(10, 5, 0)]).toEqual([[0, 1, 1], 0]);
  content.RemoveFromContent(1, 1);
  // A height of 5 is too little for the text even in two columns. They grow past it evenly instead
  // of opening a second page, so the height falls well below that of the text in one column.
  content.RecalculateContent(100, 5, 0);
  expect(content.Pages.length).toBe(1);
  expect(content.GetSummaryHeight()).toBeLessThan(single * 0.7);
});

test('what ties a drawing to its cells is recorded, and survives its binary form', () => {
  const { history } = openDocument();
  const own = shape('rect', 10, 10);
  own.setDrawingBasePos(1, 2);
  const cell = { col: 0, colOff: 0, row: 0, rowOff: 0 };
  // Both ends get copies of the cell, so that a change of one does not reach the other, and cell
  // itself stays as it was for the comparison after the undo.
  const anchor: SheetAnchor = { from: { ...cell }, to: { ...cell }, Pos: { X: 0, Y: 0 }, ext: { cx: 0, cy: 0 } };
  own.drawingBase = anchor;
  history.Create_NewPoint(0);
  own.setDrawingBaseCoords(1, 0.5, 2, 0.25, 3, 0, 4, 0, 10, 20, 30, 40);
  const [item] = history.Points[0]!.Items;
  const memory = new CMemory();
  // The change is written while it is applied. After the undo, a new change object that knows only
  // these bytes has to bring about the same anchor, as it would for another user.
  item!.Data!.WriteToBinary(memory);
  history.Undo();
  expect(anchor).toMatchObject({ from: cell, ext: { cx: 0 } });
  const arrived = createChange(item!.Data!.Type, own)!;
  arrived.ReadFromBinary(new FT_Stream2(memory.GetData()));
  arrived.Redo();
  expect(anchor).toEqual({
    from: { col: 1, colOff: 0.5, row: 2, rowOff: 0.25 },
    to: { col: 3, colOff: 0, row: 4, rowOff: 0 },
    Pos: { X: 10, Y: 20 },
    ext: { cx: 30, cy: 40 },
  });
  const empty = new CMemory();
  new CDrawingBasePosWritable().Write_ToBinary(empty);
  expect(empty.GetCurPosition()).toBe(13);
  const userShape = new CAbsSizeAnchor();
  // The order is both starts and then both ends: 1 and 2 are fromX and fromY, 3 and 4 are toX and
  // toY.
  userShape.setFromTo(1, 2, 3, 4);
  expect(userShape).toMatchObject({ fromX: 1, toX: 3, toY: 4 });
});

test('a shape copies itself with its text, and travels by its id and its changes', () => {
  const own = shape('roundRect', 30, 20, { fill: [9, 9, 9] }, 'Text');
  own.setMacro('Run');
  const copy = own.copy();
  expect([copy.getContentText(), copy.macro, copy.spPr!.geometry!.preset, copy.bWordShape]).toEqual([
    'Text',
    'Run',
    'roundRect',
    true,
  ]);
  // The copied text has to name the copy as its parent, and the properties must be an object of
  // their own, or edits of the copy would reach the original.
  expect([copy.textBoxContent!.Parent === copy, copy.spPr === own.spPr]).toEqual([true, false]);
  const memory = new CMemory();
  own.Write_ToBinary2(memory);
  const reader = new FT_Stream2(memory.GetData());
  // The kind of object comes first in the stream and has to be read before the rest, since it
  // decides which class is created to read on.
  const arrived = createObject(reader.GetLong())!;
  arrived.Read_FromBinary2(reader);
  expect([arrived instanceof CShape, arrived.Get_Id()]).toEqual([true, own.Id]);
  // Two shapes go by the same id now, so the table is told again that the id means the first one.
  g_oTableId.Add(own, own.Id);
});

test('boxes grow, turn and meet', () => {
  const box = new CGraphicBounds(0, 0, 10, 20);
  box.checkByOther(new CGraphicBounds(-5, 5, 5, 25));
  // The joined box runs from −5 to 10 and from 0 to 25. Touching in one corner, here (10, 25),
  // already counts as meeting; starting at 11 does not.
  expect([box.w, box.h, box.isIntersect(10, 25, 30, 30), box.isIntersect(11, 0, 12, 5)]).toEqual([15, 25, true, false]);
  expect(new CSrcRect(0, 0, 100, 100).isFullRect()).toBe(true);
});

test('a text on a slide is styled by its shape, and smaller where it did not fit', () => {
  const own = shape('rect', 60, 40);
  own.setWordShape(false);
  const body = own.createTextBody();
  body.checkContentFit('Some words');
  // The text and what the body has compiled are both dropped before each measurement, so that the
  // second height does not rest on the first.
  const height = (): number => {
    own.recalcText();
    body.dropCompiledText();
    own.recalculate();
    return own.contentHeight;
  };
  const full = height();
  body.setBodyPr(Object.assign(new CBodyPr(), { textFit: Object.assign(new CTextFit(2), { fontScale: 50_000 }) }));
  // The scale of 50 000 halves the text, and the height follows to within 0.05 of one half.
  expect(height() / full).toBeCloseTo(0.5, 1);
  own.setStyle(CreateDefaultShapeStyle('rect'));
  const { styles, lastId } = own.getStyles(0);
  // The shape has received a style, and the colour of the text reaches the last style of the chain
  // through it.
  expect(styles.Get(lastId)!.TextPr.Unifill).toBeDefined();
});
