/*
 * Checks that settings read from selected drawings show what these share, and that applying
 * settings changes what they name and leaves the rest. Most tests build a small slide, document or
 * bare controller, apply a settings object with few fields filled, and read the drawings again.
 * Several replace pictures; for these an image loader with made-up natural sizes is set first,
 * since proportions are worked out from them. Calculated values such as extX are read after a
 * recalculation, while those under spPr.xfrm are read directly.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest';
import { openGround } from '../../../../tests/drawingGround.ts';
import { useHistory } from '../../../../tests/editing.ts';
import { useFontPack } from '../../../../tests/fontPack.ts';
import { box, openSlide, p as slideText } from '../../../../tests/openedSlide.ts';
import { doc, p } from '../../../../tests/wordDocument.ts';
import { anchored, inline, put, shape } from '../../../../tests/wordDrawings.ts';
import { c_oKweRelativeFromH, c_oKweWrapStyle2 } from '../../base/codes/binary/documentDrawings.ts';
import { text_fit_Auto } from '../../base/codes/binary/presentationBinary.ts';
import { c_oKweFill } from '../../base/codes/drawing.ts';
import { History, setEditor, setImageLoader } from '../../base/globals.ts';
import { kwe_CShadowProperty } from '../../format/effects/kwe_CShadowProperty.ts';
import { CSrcRect } from '../../format/fills/CSrcRect.ts';
import type { CSolidFill } from '../../format/fills/fillKinds.ts';
import { kwe_CImgProperty } from '../../format/interface/drawingProperties.ts';
import { c_oKweFillBlipType, kwe_CFillBlip, kwe_CFillSolid, kwe_CShapeFill } from '../../format/interface/fills.ts';
import { CreateKweColorByIndex, kwe_CColor } from '../../format/interface/kwe_CColor.ts';
import { kwe_CShapeProperty, kwe_TextArtProperties } from '../../format/interface/shapeProperties.ts';
import { CorrectUniStroke, kwe_CStroke } from '../../format/interface/strokes.ts';
import type { CHistory } from '../../history/CHistory.ts';
import { CGlobalImageLoader } from '../../images/CGlobalImageLoader.ts';
import { createShape } from '../../shapes/create/createShape.ts';
import { CreateGeometry } from '../../shapes/geometry/presets.ts';
import type { CShape } from '../../shapes/objects/CShape.ts';
import { createImage } from '../../shapes/objects/createImage.ts';
import { createDiagram } from '../../smartart/presets/createDiagram.ts';
import type { SmartArt } from '../../smartart/SmartArt.ts';
import { c_oEditorId } from '../../xml/XmlWriterContext.ts';
import { DrawingObjectsController } from '../DrawingObjectsController.ts';
import { applySettings } from './applySettings.ts';

// Fonts are set up once for the file, but the history before each test, because tests count undo
// steps and must not meet those of another.
beforeAll(useFontPack);
beforeEach(useHistory);

const solid = (r: number, g: number, b: number): kwe_CShapeFill => {
  const fill = new kwe_CShapeFill();
  fill.type = c_oKweFill.FILL_TYPE_SOLID;
  fill.fill = Object.assign(new kwe_CFillSolid(), { color: new kwe_CColor(r, g, b) });
  return fill;
};
/**
 * Fields that are not passed keep what the constructor gives them, so a test touches just the
 * properties it names.
 */
const settings = (values: Partial<kwe_CImgProperty>): kwe_CImgProperty => Object.assign(new kwe_CImgProperty(), values);
const looks = (values: Partial<kwe_CShapeProperty>): kwe_CShapeProperty =>
  Object.assign(new kwe_CShapeProperty(), values);

test('two boxes show what they share; what is touched alone changes, in one step that undo takes back', () => {
  const presentation = openSlide(
    box(slideText('One'), { place: [20, 20, 72, 30] }) + box(slideText('Two'), { place: [100, 20, 72, 40] }),
  );
  const controller = presentation.getGraphicController(0)!;
  controller.selectAll();
  // Puts the shared values in a fixed order, so that later expectations can reuse the tail of an
  // earlier reading for what should not have changed.
  const read = () => {
    const { Width, Height, ShapeProperties: look } = controller.getDrawingProps('shape');
    const { r, g, b } = (look!.fill?.fill as kwe_CFillSolid | null)?.color ?? {};
    return [Width, Height, look!.fill?.type, [r, g, b].join(), look!.stroke?.width, Boolean(look!.shadow)];
  };
  const before = read();
  // The boxes are placed in points: 72 of them are an inch, which is 25.4 mm. Their heights of 30
  // and 40 differ, so the common height is null.
  expect(before.slice(0, 2)).toEqual([25.4, null]);
  controller.setGraphicObjectProps(looks({ fill: solid(1, 2, 3) }));
  expect(read()).toEqual([25.4, null, c_oKweFill.FILL_TYPE_SOLID, '1,2,3', ...before.slice(4)]);
  const shadow = new kwe_CShadowProperty();
  shadow.putPreset('tl');
  const stroke = Object.assign(new kwe_CStroke(), { type: 1, width: 2, color: new kwe_CColor(9, 9, 9) });
  // Frame, line and shadow travel in one call and therefore make one step to undo. Both boxes get
  // the height 25, so there is a common one from now on.
  controller.setGraphicObjectProps(settings({ Height: 25, ShapeProperties: looks({ stroke, shadow }) }));
  expect(read()).toEqual([25.4, 25, c_oKweFill.FILL_TYPE_SOLID, '1,2,3', 2, true]);
  controller.setGraphicObjectProps(looks({ shadow: null }));
  expect(read().at(-1)).toBe(false);
  // Three calls of setGraphicObjectProps came before, hence three steps back to the first reading.
  for (let step = 0; step < 3; step++) presentation.Document_Undo();
  expect(read()).toEqual(before);
});

test('what stands in a shape can still be read when its fill is taken away', () => {
  const [slide] = openSlide('').Slides;
  const shape = createShape('rect', { x: 0, y: 0, width: 40, height: 20 });
  slide!.addToSpTreeToPos(0, shape);
  shape.setParent(slide!);
  // Gives the red part of the text colour as it comes out against the current fill. The shape is
  // recalculated first, because the compiled text properties depend on the fill that was just
  // applied.
  const lightness = (): number | undefined => {
    shape.recalculate();
    const color = shape.getDocContent()!.GetFirstParagraph()!.Get_CompiledPr2(false).TextPr.Unifill!;
    color.calculate(...shape.getColorContext());
    return color.getRGBAColor().R;
  };
  const fillWith = (fill: kwe_CShapeFill): void =>
    applySettings([shape], settings({ ShapeProperties: looks({ fill }) }));
  fillWith(solid(0, 0, 99));
  // On dark blue the letters are white, with red at 255; once the fill is gone they turn black,
  // with red at 0.
  expect(lightness()).toBe(255);
  fillWith(Object.assign(new kwe_CShapeFill(), { type: c_oKweFill.FILL_TYPE_NOFILL }));
  expect(lightness()).toBe(0);
});

test('boxes with different shadows keep them, but for what is changed; one without gets one only where they are switched on', () => {
  const three = [20, 60, 100].map((y) => box(slideText('a'), { place: [20, y, 72, 30] })).join('');
  const controller = openSlide(three).getGraphicController(0)!;
  const boxes = controller.drawingObjects.getDrawingObjects();
  const shadowOf = (preset: string): kwe_CShadowProperty => {
    const shadow = new kwe_CShadowProperty();
    shadow.putPreset(preset);
    return shadow;
  };
  // Only the first two boxes get a shadow. The third stays without one, to show when a common
  // change gives it one.
  for (const [index, preset] of ['br', 'ctr'].entries())
    applySettings([boxes[index]!], settings({ ShapeProperties: looks({ shadow: shadowOf(preset) }) }));
  // Each box is read as angle, size, red part of the colour and transparency, or as null where it
  // has no shadow.
  const read = (): unknown[] =>
    boxes.map((one) => {
      const shadow = Object.assign(new kwe_CShadowProperty(), one.getEffects()?.outerShdw?.createDuplicate());
      return shadow.color
        ? [shadow.getAngle(), shadow.getSize(), shadow.getShownColor().r, shadow.getTransparency()]
        : null;
    });
  // standForMany marks the shadow as one that speaks for several drawings. It comes before the
  // edit, so that what edit changes can be told from what the preset 'tl' brought along.
  const change = (edit: (shadow: kwe_CShadowProperty) => void): unknown[] => {
    const shadow = shadowOf('tl');
    shadow.standForMany();
    edit(shadow);
    applySettings(boxes, settings({ ShapeProperties: looks({ shadow }) }));
    return read();
  };
  // Red becomes 200 in both shadows, while their angles of 225 and 0 and sizes of 100 and 102 stay
  // apart. A mere change of colour gives the third box no shadow.
  expect(change((shadow) => shadow.putColor(new kwe_CColor(200, 0, 0)))).toEqual([
    [225, 100, 200, 60],
    [0, 102, 200, 60],
    null,
  ]);
  expect(change((shadow) => shadow.putTransparency(20))).toEqual([[225, 100, 200, 20], [0, 102, 200, 20], null]);
  // With nothing edited, the shadow counts as switched on: the third box gets the preset as it is,
  // and the first two keep theirs, including the colour and transparency set before.
  expect(change(() => {})).toEqual([
    [225, 100, 200, 20],
    [0, 102, 200, 20],
    [45, 100, 0, 60],
  ]);
});

// Neither a line nor a connector encloses an area. The brace looks like a line, too, but its
// geometry can be filled.
test.each([
  ['line', false],
  ['bentConnector3', false],
  ['leftBrace', true],
])('whether there is anything to fill: %s', (preset, canFill) => {
  const geometry = `<a:prstGeom prst="${preset}"><a:avLst/></a:prstGeom>`;
  const controller = openSlide(box('', { geometry })).getGraphicController(0)!;
  controller.selectAll();
  expect(controller.getDrawingProps('shape').ShapeProperties!.canFill).toBe(canFill);
});

test('another picture brings nothing along of what the file says of the one before', () => {
  const picture = createImage('a.png', 0, 0, 10, 10);
  // The content does not matter here; the test only follows whether the same array is still there
  // afterwards.
  const drawingOfLines = [{ item: 255, bytes: Uint8Array.of(1) }];
  picture.blipFill!.kept = drawingOfLines;
  // Renaming leaves the fill alone, so what was kept survives; only a new ImageUrl drops it.
  applySettings([picture], settings({ Name: 'named' }));
  expect(picture.blipFill).toMatchObject({ RasterImageId: 'a.png', kept: drawingOfLines });
  applySettings([picture], settings({ ImageUrl: 'b.png' }));
  expect(picture.blipFill).toMatchObject({ RasterImageId: 'b.png', kept: undefined });
});

test('pictures of different proportions keep them when they get the same height', () => {
  const pictures = [createImage('a.png', 0, 0, 30, 20), createImage('b.png', 0, 0, 20, 30)];
  const sizes = () => pictures.map(({ spPr }) => [spPr!.xfrm!.extX, spPr!.xfrm!.extY]);
  // With the aspect locked, each picture is scaled by its own factor: 30 × 20 grows threefold to
  // 90 × 60, and 20 × 30 twofold to 40 × 60.
  applySettings(pictures, settings({ lockAspect: true, Height: 60 }));
  expect(sizes()).toEqual([
    [90, 60],
    [40, 60],
  ]);
  // Unlocked, the width alone is set and both heights stay at 60, whatever that does to the
  // proportions.
  applySettings(pictures, settings({ lockAspect: false, Width: 50 }));
  expect(sizes()).toEqual([
    [50, 60],
    [50, 60],
  ]);
});

// The same two frames get four pictures in turn. Going from broad to upright twice shows that
// sizes do not drift with repeated replacing.
test('pictures of other shapes stand whole in the place of those before, week after week, and go back to their own sizes', () => {
  const images = { 'a.png': [200, 100], 'upright.png': [300, 600], 'broad.png': [600, 300] };
  const map_image_index = Object.fromEntries(
    Object.entries(images).map(([name, [naturalWidth, naturalHeight]]) => [
      name,
      { ready: { naturalWidth, naturalHeight } },
    ]),
  );
  setImageLoader(Object.assign(new CGlobalImageLoader(null), { map_image_index }) as unknown as CGlobalImageLoader);
  const [plain, lined] = [createImage('a.png', 0, 0, 60, 30), createImage('a.png', 0, 50, 60, 30)];
  lined!.spPr!.setLn(
    CorrectUniStroke(Object.assign(new kwe_CStroke(), { type: 1, color: new kwe_CColor(9, 9, 9) }), null),
  );
  const pictures = [plain!, lined!];
  for (const picture of pictures) picture.getCNvProps()!.setDescr('Soup');
  const { controller } = openGround(DrawingObjectsController, pictures);
  for (const picture of pictures) controller.selectObject(picture, 0);
  expect(controller.getAlternativeTexts()).toEqual(['Soup']);
  const replace = (name: string) => {
    controller.replacePictures(name);
    // The frame is read from extX and extY, which follow the new transform only after
    // recalculating.
    for (const picture of pictures) picture.recalculate();
    return pictures.map((picture) => {
      // Missing edges mean the whole picture, so an absent crop and one of 0, 0, 100, 100 read
      // alike.
      const { l = 0, t = 0, r = 100, b = 100 } = picture.getBlipFill()!.srcRect ?? {};
      return [picture.extX, picture.extY, l, t, r, b].map(Math.round);
    });
  };
  const whole = [0, 0, 100, 100];
  const weeks = ['upright.png', 'broad.png', 'upright.png', 'a.png'].map(replace);
  // The picture without a line keeps its 60 × 30 frame. An upright one of 1:2 is 15 wide at height
  // 30, so the frame spans four picture widths, from -150 to 250 percent, with the picture in the
  // middle. The one with a line gets a frame of 30 × 60 instead and shows the picture without such
  // margins.
  const upright = [
    [60, 30, -150, 0, 250, 100],
    [30, 60, ...whole],
  ];
  const broad = [
    [60, 30, ...whole],
    [60, 30, ...whole],
  ];
  expect(weeks).toEqual([upright, broad, upright, broad]);
  // 'Soup' described the earlier picture, so the description goes when that is replaced.
  expect(controller.getAlternativeTexts()).toEqual([]);
  controller.restorePictureSizes();
  // The last picture is 200 pixels wide. Millimetres are turned back into pixels at 96 to the
  // inch, and the comparison is a close one because of the division by 25.4.
  expect(pictures.map(({ spPr }) => (spPr!.xfrm!.extX! / 25.4) * 96)).toEqual(
    [200, 200].map((side) => expect.closeTo(side)),
  );
});

// Turned by a quarter, the 40 × 30 frame at 50, 50 looks 30 wide and 40 high around its centre 70,
// 65. The new photo has those proportions, so the frame becomes 30 × 40 without rotation. Its
// corner moves to 55, 45, which keeps the centre.
test('a photo that takes the place of one that had to be turned stands upright there', () => {
  const map_image_index = { 'a.png': { ready: { naturalWidth: 300, naturalHeight: 400 } } };
  setImageLoader(Object.assign(new CGlobalImageLoader(null), { map_image_index }) as unknown as CGlobalImageLoader);
  const picture = createImage('b.png', 50, 50, 40, 30);
  picture.spPr!.xfrm!.setRot(Math.PI / 2);
  const { controller } = openGround(DrawingObjectsController, [picture]);
  picture.recalculate();
  controller.selectObject(picture, 0);
  controller.replacePictures('a.png');
  expect(picture.spPr!.xfrm).toMatchObject({ rot: 0, offX: 55, offY: 45, extX: 30, extY: expect.closeTo(40) });
});

// The photo is twice as wide as high. In the ellipse the square frame stays and the middle half of
// the photo fills it, from 25 to 75 percent. In the rounded rectangle the photo stays whole, so
// the frame shrinks to 40 × 20.
test.each([
  ['ellipse', { offY: 50, extX: 40, extY: 40 }, { l: 25, r: 75 }],
  ['roundRect', { offY: 50, extX: 40, extY: 20 }, undefined],
])('a broad photo that takes the place of one in a square %s fills that, or fits there', (preset, frame, part) => {
  const map_image_index = { 'a.png': { ready: { naturalWidth: 400, naturalHeight: 200 } } };
  setImageLoader(Object.assign(new CGlobalImageLoader(null), { map_image_index }) as unknown as CGlobalImageLoader);
  const picture = createImage('b.png', 50, 50, 40, 40);
  picture.spPr!.setGeometry(CreateGeometry(preset));
  const { controller } = openGround(DrawingObjectsController, [picture]);
  picture.recalculate();
  controller.selectObject(picture, 0);
  controller.replacePictures('a.png');
  expect(picture.spPr!.xfrm).toMatchObject({ offX: 50, ...frame });
  // For the rounded rectangle part is undefined, and the expectation is then that there is no crop
  // at all.
  expect(picture.getBlipFill()!.srcRect).toEqual(part && expect.objectContaining(part));
});

test('a broad photo in a shape that showed another one covers it', () => {
  const ready = { naturalWidth: 400, naturalHeight: 200 };
  const map_image_index = { 'a.png': { ready } };
  setImageLoader(Object.assign(new CGlobalImageLoader(null), { map_image_index }) as unknown as CGlobalImageLoader);
  const circle = shape('ellipse', 40, 40);
  const { controller } = openGround(DrawingObjectsController, [circle]);
  controller.selectObject(circle, 0);
  // The first address fills a shape that showed no picture before, and no crop is set. The second
  // one replaces a picture, and of its 400 pixels the middle 200 cover the circle.
  const parts = ['b.png', 'a.png'].map((url) => {
    const fill = Object.assign(new kwe_CShapeFill(), { type: c_oKweFill.FILL_TYPE_BLIP, fill: new kwe_CFillBlip() });
    Object.assign(fill.fill, { url, type: c_oKweFillBlipType.STRETCH });
    controller.setGraphicObjectProps(settings({ ShapeProperties: looks({ fill }) }));
    circle.recalculate();
    return circle.getBlipFill()?.srcRect;
  });
  expect(parts).toEqual([undefined, expect.objectContaining({ l: 25, r: 75 })]);
});

test('a plan that is drawn anew lies as the old one did: turned, and cropped to the same part', () => {
  // Both plans have the same natural size, so rotation, frame and crop can all stay as they were
  // and only the picture changes.
  const ready = { naturalWidth: 300, naturalHeight: 200 };
  const map_image_index = { 'old.png': { ready }, 'new.png': { ready } };
  setImageLoader(Object.assign(new CGlobalImageLoader(null), { map_image_index }) as unknown as CGlobalImageLoader);
  const plan = createImage('old.png', 50, 50, 40, 30);
  plan.spPr!.xfrm!.setRot(Math.PI / 2);
  plan.setSrcRect(new CSrcRect(10, 5, 90, 95));
  const { controller } = openGround(DrawingObjectsController, [plan]);
  plan.recalculate();
  controller.selectObject(plan, 0);
  controller.replacePictures('new.png');
  expect(plan.spPr!.xfrm).toMatchObject({ rot: Math.PI / 2, offX: 50, offY: 50, extX: 40, extY: 30 });
  expect(plan.getBlipFill()).toMatchObject({ RasterImageId: 'new.png', srcRect: { l: 10, t: 5, r: 90, b: 95 } });
});

test('the actual size of a photo in a text ends where texts have no more room, and keeps its proportions', () => {
  const map_image_index = { 'a.png': { ready: { naturalWidth: 4000, naturalHeight: 3000 } } };
  setImageLoader(Object.assign(new CGlobalImageLoader(null), { map_image_index }) as unknown as CGlobalImageLoader);
  const settings = Object.assign(new kwe_CImgProperty(), { ImageUrl: 'a.png', WrappingStyle: 0 });
  // At 96 pixels to the inch the photo would be about 1058 mm wide. The width ends at 558.8 mm,
  // which is 22 inches, and the height follows at three quarters of that, 419.1 mm.
  expect(settings.kwe_getCropOriginSize()).toMatchObject({ Width: 558.8, Height: expect.closeTo(419.1) });
});

test('a line that is chosen for the pictures among the selected drawings is theirs alone', () => {
  const drawings = [createImage('a.png', 0, 0, 60, 40), shape('rect', 30, 20)];
  const { controller } = openGround(DrawingObjectsController, drawings);
  for (const drawing of drawings) controller.selectObject(drawing, 0);
  // LookOf comes from the reading for images and is passed back with the change. That ties the
  // line to the pictures, although the rectangle is selected as well.
  const { LookOf } = controller.getDrawingProps('image');
  const stroke = Object.assign(new kwe_CStroke(), { type: 1, width: 2, color: new kwe_CColor(9, 9, 9) });
  controller.setGraphicObjectProps(settings({ LookOf, ShapeProperties: looks({ stroke }) }));
  // The rectangle has no line record even afterwards, hence undefined rather than a width of 0.
  expect(drawings.map(({ spPr }) => spPr?.ln?.getWidthMM())).toEqual([2, undefined]);
});

test('an inline drawing that comes to float stays where it is, above others, and goes back into its line', () => {
  const drawn = shape('rect', 30, 20, { fill: [0, 0, 0] });
  const other = anchored(shape('rect', 5, 5), 150, 0);
  // A known height in the stack, so that the drawing which starts to float can be expected just
  // above it, at 1001.
  other.Set_RelativeHeight(1000);
  const document = doc(
    [200, 100],
    p('first '),
    p('second ', (paragraph) => put(paragraph, inline(drawn))),
    p('third', (paragraph) => put(paragraph, other)),
  );
  (History as CHistory).Document = document;
  document.RecalculateAllAtOnce(true);
  const [holder] = document.GetAllDrawingObjects();
  document.Select_DrawingObject(holder!.Id);
  const controller = document.getGraphicController(0)!;
  // Rounded to a tenth of a millimetre, since the offsets of a floating drawing need not match its
  // place in the line to the last digit.
  const place = () => [holder!.X, holder!.Y].map((length) => Math.round(length * 10) / 10);
  const before = place();
  const apply = (values: Partial<kwe_CImgProperty>): void => {
    controller.setGraphicObjectProps(settings(values));
    document.RecalculateAllAtOnce(true);
  };
  expect(controller.getDrawingProps().WrappingStyle).toBe(c_oKweWrapStyle2.Inline);
  apply({ WrappingStyle: c_oKweWrapStyle2.Square, Description: 'A box' });
  expect([place(), holder!.Is_Inline(), controller.getDrawingProps().WrappingStyle]).toEqual([
    before,
    false,
    c_oKweWrapStyle2.Square,
  ]);
  expect(controller.getDrawingProps().Description).toBe('A box');
  // One above the 1000 of the other drawing.
  expect(holder!.RelativeHeight).toBe(1001);
  apply({ Width: 50 });
  expect([holder!.Extent.W, drawn.extX]).toEqual([50, 50]);
  // The width is now a quarter of the page instead of a length of its own.
  apply({ SizeRelH: { RelativeFrom: c_oKweRelativeFromH.Page, Percent: 0.25 } });
  const share = drawn.extX;
  apply({ WrappingStyle: c_oKweWrapStyle2.Inline });
  // Back in the line, the relative size is gone, but the width that it last gave stays as a plain
  // one.
  expect([place(), holder!.Is_Inline(), holder!.SizeRelH, drawn.extX]).toEqual([before, true, null, share]);
  // There were four calls of apply, each one step, although the first changed both wrapping and
  // description. Undoing them brings back the width of 30 and the missing description.
  for (let step = 0; step < 4; step++) document.Document_Undo();
  document.RecalculateAllAtOnce(true);
  expect([place(), holder!.Extent.W, holder!.docPr.descr]).toEqual([before, 30, null]);
});

test('a shade of the theme is written as drawings have it, in text documents, too', () => {
  const drawn = shape('rect', 30, 20);
  const document = doc(
    [200, 100],
    p('text ', (paragraph) => put(paragraph, inline(drawn))),
  );
  document.RecalculateAllAtOnce(true);
  document.Select_DrawingObject(document.GetAllDrawingObjects()[0]!.Id);
  const fill = solid(0, 0, 0);
  (fill.fill as kwe_CFillSolid).color = CreateKweColorByIndex(25);
  // Just enough of an editor to be taken for the one of text documents. It is taken away again
  // after the change, so that later tests do not run with it.
  const textEditor = { getEditorId: () => c_oEditorId.Word, sendEvent: () => undefined };
  setEditor(textEditor as unknown as Parameters<typeof setEditor>[0]);
  document.getGraphicController(0)!.setGraphicObjectProps(looks({ fill }));
  setEditor(null);
  const names = (drawn.spPr!.Fill!.fill as CSolidFill).color!.Mods!.Mods.map(({ name }) => name);
  // What counts is the form of the shade: the two luminance modifiers that drawings use, in this
  // order.
  expect(names).toEqual(['lumMod', 'lumOff']);
});

test('the text of a box comes into columns', () => {
  const controller = openSlide(box(slideText('One'), { place: [20, 20, 72, 30] })).getGraphicController(0)!;
  controller.selectAll();
  controller.setGraphicObjectProps(looks({ columnNumber: 2 }));
  // The second change names only the space, and the column count from the first one has to survive
  // it.
  controller.setGraphicObjectProps(looks({ columnSpace: 5 }));
  expect(controller.getDrawingProps('shape').ShapeProperties).toMatchObject({ columnNumber: 2, columnSpace: 5 });
});

test('a diagram finds the sizes of its letters itself, whatever is chosen for all that is selected', () => {
  const presentation = openSlide(box(slideText('One')));
  presentation.AddNewDrawing(() => createDiagram('Basic_Block_List', { x: 0, y: 0, width: 100, height: 60 }), 100, 60);
  const [plain, diagram] = presentation.Slides[0]!.cSld.spTree as [CShape, SmartArt];
  const controller = presentation.getGraphicController(0)!;
  controller.selectAll();
  // The diagram is laid out before the first reading, so that any difference found later comes
  // from the setting and not from the layout.
  controller.layOutSelected();
  const fits = () => [plain, ...(diagram.spTree as CShape[])].map((one) => one.txBody?.bodyPr?.textFit?.type);
  // The value of the plain box is dropped, because that one is expected to change; those of the
  // diagram are kept for comparison.
  const [, ...before] = fits();
  controller.setGraphicObjectProps(looks({ textFitType: text_fit_Auto }));
  expect(fits()).toEqual([text_fit_Auto, ...before]);
});

test('whoever bends a text sees that at once: the cursor leaves it', () => {
  const controller = openSlide(box(slideText('One'), { place: [20, 20, 72, 30] })).getGraphicController(0)!;
  controller.selectAll();
  controller.startEditTextCurrentShape();
  const isInText = (): boolean => controller.selection.textSelection !== null;
  const bend = Object.assign(new kwe_TextArtProperties(), { Form: 'textArchUp' });
  expect(isInText()).toBe(true);
  controller.setGraphicObjectProps(looks({ textArtProperties: bend }));
  // The text selection ends, but the box itself stays selected, so the next command still has
  // something to work on.
  expect([isInText(), controller.getSelectedArray().length]).toEqual([false, 1]);
});
