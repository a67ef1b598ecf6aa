/*
 * Opens slides from short pieces of file markup, works on them through the presentation and its
 * graphic controller as pointer and keys would, and checks what the shapes, texts and timing are
 * afterwards. Places are read from shapes only after a recalculation, since presses and hits are
 * worked out from them. Several tests end with a single undo, which has to bring back the state
 * from before the whole action. Lengths in shapes are millimetres, while the expected numbers of
 * outlines and fills are turned into points to be whole. One test sets the global editor and has
 * to clear it again.
 */
import { beforeAll, expect, test, vi } from 'vitest';
import { useFontPack } from '../../../tests/fontPack.ts';
import { box, openSlide, p } from '../../../tests/openedSlide.ts';
import { setEditor } from '../../common/base/globals.ts';
import type { EditorApi } from '../../common/base/services.ts';
import { newChart } from '../../common/charts/presets/newChart.ts';
import { CreateSolidFillRGB } from '../../common/format/fills/createFill.ts';
import { CreateDefaultShapeStyle } from '../../common/format/shape/defaultStyles.ts';
import type { CDrawingFormattingPasteData } from '../../common/interaction/commands/CDrawingFormattingPasteData.ts';
import { createPlainShape } from '../../common/shapes/create/createShape.ts';
import { hasTextEffects } from '../../common/shapes/effects/textEffects.ts';
import type { CGroupShape } from '../../common/shapes/objects/CGroupShape.ts';
import type { CShape } from '../../common/shapes/objects/CShape.ts';
import { toFrame } from '../../common/shapes/objects/objectBounds.ts';
import { g_mouse_button_right } from '../../common/view/pointer/events.ts';
import { CMouseEventHandler } from '../../common/view/pointer/mouse.ts';
import { docpostype_DrawingObjects } from '../../word/document/elementTypes.ts';
import type { ParaRun } from '../../word/run/ParaRun.ts';
import type { CPresentation } from './CPresentation.ts';

beforeAll(useFontPack);

// The line is drawn with clicks that are given as parts of the slide's size, counted from the
// middle of the shape. The path in the timing uses the same parts, so a click a quarter of the
// width to the right becomes "L 0.25 0". The line serves only as the way of the shape: the slide
// still has one drawing at the end, and the shape is still selected.
test('a line that is drawn for a selected drawing is its way in the show, and can be undone', () => {
  const presentation = openSlide(box(p('Moving'), { place: [50, 50, 200, 100] }));
  const [slide] = presentation.Slides;
  const controller = presentation.getGraphicController(0)!;
  const shape = slide!.cSld.spTree[0] as CShape;
  slide!.recalculate();
  controller.selectObject(shape, 0);
  controller.startTrackNewShape('customAnimPath');
  const middle = [shape.x + shape.extX / 2, shape.y + shape.extY / 2] as const;
  const { width, height } = slide!.getSize();
  // The first click sets the start and the next two add corners. The fourth is at the place of the
  // third with a ClickCount of 2, which ends the line without another corner, so the path has two
  // "L" parts and not three.
  for (const [across, down, ClickCount] of [
    [0, 0, 1],
    [0.25, 0, 1],
    [0.25, 0.5, 1],
    [0.25, 0.5, 2],
  ] as const) {
    const mouse = Object.assign(new CMouseEventHandler(), { ClickCount, IsLocked: false });
    const place = [middle[0] + across * width, middle[1] + down * height] as const;
    controller.onMouseMove(mouse, ...place, 0);
    controller.onMouseDown(Object.assign(mouse, { IsLocked: true }), ...place, 0);
    controller.onMouseUp(Object.assign(mouse, { IsLocked: false }), ...place, 0);
  }
  // Reads the path from the source text of the timing. It is undefined both when the slide has no
  // timing and when the timing has no path, so the check after the undo holds in either case.
  const pathOf = (): string | undefined => / path="([^"]*)"/.exec(slide!.timing?.source ?? '')?.[1];
  expect([pathOf(), controller.getSelectedArray(), slide!.cSld.spTree.length]).toEqual([
    'M 0 0 L 0.25 0 L 0.25 0.5 E',
    [shape],
    1,
  ]);
  presentation.Document_Undo();
  expect(pathOf()).toBeUndefined();
});

// Both ways of input have to find a text by themselves, as nothing is selected when the first
// letters come. Composed input needs its three calls in this order: begin, replace, end.
test.each([
  ['typed', (to: CPresentation, codes: number[]) => to.EnterText(codes)],
  [
    'composed',
    (to: CPresentation, codes: number[]) => {
      to.Begin_CompositeInput();
      to.Replace_CompositeText(codes);
      to.End_CompositeInput();
    },
  ],
])('what is %s fills the placeholders of a slide one after the other, and goes on on a new slide', (_, type) => {
  const holder = (type: string): string => box(p(''), { placeholder: `<p:ph type="${type}"/>` });
  // The picture placeholder comes first and has to stay empty, because only placeholders for text
  // are counted. The title is thus number 0 and the body number 1. After "Title" the cursor goes
  // from 0 to 1; after "Text" there is no number 2, so a second slide is added and becomes the
  // current one, with CurPage 1.
  const presentation = openSlide(holder('pic') + holder('title') + holder('body'));
  const texts = (): (string | undefined)[][] =>
    presentation.Slides.map(({ cSld }) => cSld.spTree.map((drawing) => drawing.getDocContent()?.GetText().trim()));
  for (const text of ['Title', 'Text']) {
    type(
      presentation,
      Array.from(text, (letter) => letter.charCodeAt(0)),
    );
    presentation.goToNextPlaceholder();
  }
  expect([texts()[0], presentation.Slides.length, presentation.CurPage]).toEqual([['', 'Title', 'Text'], 2, 1]);
});

test('the handle of bent text bends it; when that is undone, the shape is still selected', () => {
  const bent = '<a:prstTxWarp prst="textSlantUp"><a:avLst/></a:prstTxWarp>';
  const presentation = openSlide(box(p('Bent'), { place: [50, 50, 200, 100], body: `>${bent}` }));
  const controller = presentation.getGraphicController(0)!;
  const shape = presentation.Slides[0]!.cSld.spTree[0] as CShape;
  // Gives the place of the handle on the slide. It recalculates on each call, because the drag and
  // the undo change the adjustment from which the outline is made. The handle's own place is
  // within the outline of the bent text, so the matrix of that outline has to take it to the slide
  // before the pointer can press there.
  const handleOf = (): [number, number] => {
    presentation.Slides[0]!.recalculate();
    const { geometry, matrix } = shape.getAdjustedOutlines().find(({ isWarp }) => isWarp)!;
    const { posX, posY } = geometry.ahXYLst[0]!;
    return toFrame(matrix, posX, posY);
  };
  controller.selectObject(shape, 0);
  const [x, y] = handleOf();
  const mouse = Object.assign(new CMouseEventHandler(), { ClickCount: 1, IsLocked: true });
  presentation.OnMouseDown(mouse, x, y, 0);
  // Lengths grow downwards, so this drags the handle 3 mm up. The check below allows a difference
  // of less than 0.05 mm, since the place comes back through the adjustment value and not straight
  // from the pointer.
  presentation.OnMouseMove(mouse, x, y - 3, 0);
  presentation.OnMouseUp(mouse, x, y - 3, 0);
  expect(handleOf()[1]).toBeCloseTo(y - 3, 1);
  presentation.Document_Undo();
  expect([handleOf()[1].toFixed(2), controller.getSelectedArray().includes(shape)]).toEqual([y.toFixed(2), true]);
});

test.each([
  // Files need not say how a colour of the system looked.
  ['<a:sysClr val="window"/>', [255, 255, 255]],
  ['<a:sysClr val="window" lastClr="ABCDEF"/>', [0xab, 0xcd, 0xef]],
  ['<a:hslClr hue="14400000" sat="100%" lum="25%"/>', [0, 0, 128]],
  ['<a:scrgbClr r="100000" g="50000" b="0"/>', [255, 188, 0]],
])('a shape has the colour %s', (color, channels) => {
  const [slide] = openSlide(box('', { more: `<a:solidFill>${color}</a:solidFill>` })).Slides;
  const shape = slide!.cSld.spTree[0] as CShape;
  shape.recalculate();
  const { R, G, B } = shape.brush!.getRGBAColor();
  expect([R, G, B]).toEqual(channels);
});

test('an outline of a file has names that begin with a digit, and lengths in the units of files', () => {
  // The box is 100 by 50 points, and 12700 units of a file are one point, so 127000 is 10. The
  // guide "x" is a quarter of the width, 25. The arc starts at the middle of the top edge at 270
  // degrees, with half the width and half the height as radii; a quarter turn takes it to the
  // middle of the right edge, at 100 and 25.
  const geometry = `<a:custGeom><a:avLst/><a:gdLst><a:gd name="x" fmla="*/ w 1 4"/></a:gdLst><a:ahLst/><a:cxnLst><a:cxn ang="3cd4"><a:pos x="hc" y="127000"/></a:cxn></a:cxnLst><a:rect l="x" t="127000" r="r" b="b"/><a:pathLst><a:path><a:moveTo><a:pt x="hc" y="0"/></a:moveTo><a:arcTo wR="wd2" hR="hd2" stAng="3cd4" swAng="5400000"/></a:path></a:pathLst></a:custGeom>`;
  const [slide] = openSlide(box('', { geometry })).Slides;
  const shape = slide!.cSld.spTree[0] as CShape;
  shape.recalculate();
  const points = (...lengths: number[]): number[] => lengths.map((length) => Math.round((length * 72) / 25.4));
  const { cnxLst, rect, pathLst } = shape.calcGeometry!;
  const end = pathLst[0]!.getContinuousSubpaths()[0]!.ArrPathCommand.at(-1);
  expect(cnxLst.map(({ ang, x, y }) => [ang, ...points(x, y)])).toEqual([[16_200_000, 50, 10]]);
  expect(points(rect.l, rect.t)).toEqual([25, 10]);
  // Only a curve has X2 and Y2 as its end. If the last command were another one, or there were
  // none, the value would be false or undefined and the comparison would fail, so the check also
  // covers the kind of command.
  expect(end && 'X2' in end && points(end.X2, end.Y2)).toEqual([100, 25]);
});

test('the fill of a group spreads over all its members', () => {
  const member = (x: number, fill = '<a:grpFill/>'): string => box('', { place: [x, 10, 50, 20], more: fill });
  const frame = '<a:off x="127000" y="0"/><a:ext cx="2540000" cy="1270000"/>';
  // The frame for the members is the same as that of the group, so their places count without
  // scaling or shift. The group begins at 10 and 0 points and is 200 by 100 in size.
  const group = `<p:grpSp><p:nvGrpSpPr><p:cNvPr id="9" name="g"/><p:cNvGrpSpPr/><p:nvPr/></p:nvGrpSpPr><p:grpSpPr><a:xfrm>${frame}${frame.replace('off', 'chOff').replace('ext', 'chExt')}</a:xfrm><a:solidFill><a:srgbClr val="FF0000"/></a:solidFill></p:grpSpPr>${member(10)}${member(110)}${member(110, '<a:noFill/>')}</p:grpSp>`;
  const [slide] = openSlide(group).Slides;
  const holder = slide!.cSld.spTree[0] as CGroupShape;
  holder.recalculate();
  // Adding 0 turns a negative zero from the rounding into a plain one; toEqual takes the two for
  // different values.
  const points = (length: number): number => Math.round((length * 72) / 25.4) + 0;
  // Each box is counted from the corner of its own member. The member at 110 and 10 sees the
  // group's corner at 10 and 0, which is -100 and -10 from it. The third member has a fill of its
  // own, an empty one, and so gets no box.
  const boxes = holder.spTree.map((one) => one.getFillBox());
  expect(boxes.map((one) => one && [one.x, one.y, one.w, one.h].map(points))).toEqual([
    [0, -10, 200, 100],
    [-100, -10, 200, 100],
    null,
  ]);
});

test('with a key held, the text of a box without a fill stands for the box; the painter gives texts their look, too', () => {
  const glow = '<a:effectLst><a:glow rad="9"><a:srgbClr val="FF0000"/></a:glow></a:effectLst>';
  const bold = `<a:p><a:pPr algn="r"/><a:r><a:rPr b="1" sz="1000">${glow}</a:rPr><a:t>bold</a:t></a:r></a:p>`;
  const presentation = openSlide(box(bold) + box(p('plain'), { place: [0, 60, 100, 50] }));
  const controller = presentation.getGraphicController(0)!;
  const [first, second] = presentation.Slides[0]!.cSld.spTree as [CShape, CShape];
  presentation.Slides[0]!.recalculate();
  controller.selectObject(first, 0);
  // The point is 2 mm inside the corner of the second box, where its text is. Shift makes the hit
  // mean the box, even while the cursor is in the text of the other one. Once the cursor is in
  // this very text, the key no longer does that and the hit stays "text".
  const hitWith = (ShiftKey: boolean): string | undefined =>
    controller.hitTest(second.x + 2, second.y + 2, 0, { ShiftKey, CtrlKey: false, ClickCount: 1 })?.place;
  expect([hitWith(false), hitWith(true)]).toEqual(['text', 'body']);
  const enter = (shape: CShape): void => {
    presentation.enterContent(shape.getDocContent()!, docpostype_DrawingObjects);
    controller.selectText(shape.getDocContent()!, 0);
  };
  enter(first);
  expect([hitWith(false), hitWith(true)]).toEqual(['text', 'body']);
  enter(second);
  expect(hitWith(true)).toBe('text');
  controller.selectAlone(first, 0);

  // Takes bold from the text, the effects from what is kept with it, and the alignment from the
  // compiled paragraph, as pasting has to reach all three. The expected 0 is the right alignment
  // of the first box.
  const lookOf = (): unknown => {
    const paragraph = second.getDocContent()!.GetFirstParagraph()!;
    const { Bold, kept } = paragraph.Get_FirstTextPr2();
    return [Bold, hasTextEffects(kept), paragraph.Get_CompiledPr2(false).ParaPr.Jc];
  };
  const before = lookOf();
  controller.pasteFormatting(first, [second]);
  expect(lookOf()).toEqual([true, true, 0]);
  presentation.Document_Undo();
  expect(lookOf()).toEqual(before);
});

test('the look of a drawing comes to the one whose words are pressed', () => {
  const presentation = openSlide(box(p('bold', '', 'b="1"')) + box(p('plain'), { place: [0, 60, 100, 50] }));
  const [source, target] = presentation.Slides[0]!.cSld.spTree as [CShape, CShape];
  presentation.Slides[0]!.recalculate();
  const onUsed = vi.fn();
  // The editor is global, and the press finds the brush through it. It is set back to null before
  // the last check, so that a failure there does not leave the brush to later tests.
  setEditor({ brush: { getDrawingLook: () => source, onUsed }, sendEvent: () => {} } as unknown as EditorApi);
  const mouse = Object.assign(new CMouseEventHandler(), { ClickCount: 1, IsLocked: true });
  const menu = Object.assign(new CMouseEventHandler(), { ...mouse, Button: g_mouse_button_right });
  // The press with the right button comes first, while the brush is still unused. If it took the
  // look as well, the count of uses at the end would be 2.
  presentation.OnMouseDown(menu, target.x + 3, target.y + 3, 0);
  expect(onUsed, 'who asks for a menu').not.toHaveBeenCalled();
  presentation.OnMouseDown(mouse, target.x + 3, target.y + 3, 0);
  setEditor(null);
  const run = target.getDocContent()!.GetFirstParagraph()!.Content[0] as ParaRun;
  expect([run.Pr.Bold, onUsed.mock.calls.length]).toEqual([true, 1]);
});

test('the painter picks up what a placeholder has from its layout and master, and leaves the colours to the theme', () => {
  const color = (name: string): string => `<a:solidFill><a:schemeClr val="${name}"/></a:solidFill>`;
  const title = '<p:ph type="title"/>';
  // The source has no look of its own: its fill comes from the layout, and size, bold and colour
  // from the title style of the master. The other box inherits neither, so all of this has to be
  // written into it. A size of 4400 in the file is 44 points. Its own italic has to go, because
  // the source has none.
  const presentation = openSlide(box(p('title', '', ''), { placeholder: title }) + box(p('other', '', 'i="1"')), {
    layout: box(p(''), { placeholder: title, more: color('accent1') }),
    txStyles: `<p:titleStyle><a:lvl1pPr algn="ctr"><a:defRPr sz="4400" b="1">${color('accent2')}</a:defRPr></a:lvl1pPr></p:titleStyle>`,
  });
  const controller = presentation.getGraphicController(0)!;
  const [source, target] = presentation.Slides[0]!.cSld.spTree as [CShape, CShape];
  const runOf = (shape: CShape): ParaRun => shape.getDocContent()!.GetFirstParagraph()!.Content[0] as ParaRun;
  controller.selectAlone(source, 0);
  const look = controller.getFormatPainterData() as CDrawingFormattingPasteData;
  controller.pasteFormatting(look.getDocData(), [target]);
  expect(target.spPr!.Fill!.isSolidFillScheme()).toBe(true);
  const { FontSize, Bold, Italic, Unifill } = runOf(target).Pr;
  expect([FontSize, Bold, Italic, Unifill!.isSolidFillScheme()]).toEqual([44, true, undefined, true]);
  // Back on the source, the same look equals what it inherits anyway, so nothing may be written
  // into its run. Otherwise it would no longer follow its layout and master.
  controller.pasteFormatting(look.getDocData(), [source]);
  expect(runOf(source).Pr).toMatchObject({ FontSize: undefined, Bold: undefined, Unifill: undefined });
});

test('a chart takes the fill of a shape, and keeps the number of its own style', () => {
  const presentation = openSlide(box(p('a')));
  const style = CreateDefaultShapeStyle('rect');
  const shape = presentation.Slides[0]!.cSld.spTree[0] as CShape;
  shape.setStyle(style);
  shape.spPr!.setFill(CreateSolidFillRGB(1, 2, 3));
  const chart = newChart(0, { x: 0, y: 0, width: 100, height: 60 })!;
  const before = chart.style;
  presentation.getGraphicController(0)!.pasteFormatting(shape, [chart]);
  // The shape has a style object, while the style of a chart is a number of another kind. Only the
  // fill may come over.
  expect([chart.spPr!.Fill!.getRGBAColor(), chart.style]).toEqual([{ R: 1, G: 2, B: 3, A: 255 }, before]);
});

test.each([
  ['', 2, 3],
  [' that has the last number there is', 0xffff_ffff, 2],
])('effects know a new drawing at once, beside one%s', (_, known, added) => {
  // Although the number follows "$1" directly, the replacement works: the pattern has a single
  // group, so "$12" is read as group 1 and then a 2. Only the first number is replaced, that of
  // the box.
  const presentation = openSlide(box(p('text')).replace(/(<p:cNvPr id=")\d+/, `$1${known}`));
  presentation.AddNewDrawing(() => createPlainShape('rect', 'new', { x: 0, y: 0, width: 50, height: 30 }), 50, 30);
  const numbers = presentation.Slides[0]!.cSld.spTree.map((drawing) => drawing.getFormatId());
  // A new drawing normally gets one more than the highest number, so 2 leads to 3. After
  // 0xffffffff, the highest that 32 bits can hold, there is none above it, and the new one gets 2,
  // which is still free.
  expect(numbers).toEqual([known, added]);
});
