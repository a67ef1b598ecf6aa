/*
 * Builds small slides from XML, changes the format of the page, and compares places, text sizes,
 * line widths and comments with what they were. The first test calls fitToSize directly and hands
 * it slides only; the others go through changeSlideSize, and several of them also check that
 * Document_Undo brings the former values back. Several tests measure through a local function that
 * reads the model anew at each call.
 */
import { beforeAll, expect, test } from 'vitest';
import { useFontPack } from '../../../tests/fontPack.ts';
import { box, openSlide, p, table } from '../../../tests/openedSlide.ts';
import { ExecuteNoHistory } from '../../common/history/ExecuteNoHistory.ts';
import type { CGraphicFrame } from '../../common/shapes/objects/CGraphicFrame.ts';
import type { CShape } from '../../common/shapes/objects/CShape.ts';
import { CCommentData } from '../../word/annotations/CCommentData.ts';
import { SlideComment } from '../comments/slideComments.ts';
import { fitToSize } from './fitToSize.ts';

beforeAll(useFontPack);

test('drawings of another format keep their shape and their text, placeholders go with the page', () => {
  const {
    Slides: slides,
    Width,
    Height,
  } = openSlide(
    box(p('free'), { place: [0, 0, 100, 100] }) +
      box(p('title', '', ''), { place: [0, 0, 100, 100], placeholder: '<p:ph type="title"/>' }),
  );
  const [free, title] = slides[0]!.cSld.spTree as CShape[];
  const sizeOf = (shape: CShape): number => {
    let size = 0;
    shape
      .getDocContent()!
      .GetFirstParagraph()!
      .CheckRunContent((run) => {
        // Returning false lets the walk go on, so it is ||= that holds on to the first size found.
        size ||= run.Get_CompiledPr(false).FontSize!;
        return false;
      });
    return size;
  };
  const before = [sizeOf(free!), sizeOf(title!)];
  // fitDrawing writes into these same xfrm objects, so their numbers are copied beforehand;
  // otherwise the frames would be compared with themselves.
  const frames = [free, title].map((shape) => ({ ...shape!.spPr!.xfrm! }));
  // Half the width at full height gives across 0.5, down 1 and both 0.5, so that keeping
  // proportions and stretching with the page lead to different heights.
  const half = { Width: Width / 2, Height };
  // Without layouts and masters, the size that the title takes from there stays as it is, hence
  // the unchanged second size below.
  ExecuteNoHistory(() => fitToSize(slides, [], [], { Width, Height }, half), null, []);
  const [freeFrame, titleFrame] = [free, title].map((shape) => shape!.spPr!.xfrm!);
  expect(freeFrame!.extX! / freeFrame!.extY!).toBeCloseTo(frames[0]!.extX! / frames[0]!.extY!);
  // The box starts at the upper edge and shrinks towards the middle of the page: Height / 2 + (0 -
  // Height / 2) * 0.5 is Height / 4.
  expect(freeFrame!.offY).toBeCloseTo(Height / 4);
  expect([titleFrame!.extX, titleFrame!.extY]).toEqual([frames[1]!.extX! / 2, frames[1]!.extY]);
  expect([sizeOf(free!), sizeOf(title!)]).toEqual([before[0]! / 2, before[1]]);
});

test('a band that is turned by a quarter reaches from edge to edge as before, and gets no higher', () => {
  const turned = box(p('')).replace('<a:xfrm>', '<a:xfrm rot="5400000">');
  const presentation = openSlide(turned);
  const { Width, Height } = presentation;
  const frame = presentation.Slides[0]!.cSld.spTree[0]!.spPr!.xfrm!;
  // As broad as the slide and 20 high, at its lower edge.
  const set = (width: number, height: number, middle: readonly [number, number]): void => {
    frame.setExtX(width);
    frame.setExtY(height);
    frame.setOffX(middle[0] - width / 2);
    frame.setOffY(middle[1] - height / 2);
  };
  // The frame is stored unturned: its width of 20 shows as the height of the band, and its height
  // runs from left to right.
  set(20, Width, [Width / 2, Height - 10]);
  // Only the height grows: across is 1, down 1.5 and both 1. The middle of the band lies Height /
  // 2 - 10 below that of the page and keeps this distance from the new one at Height * 0.75, which
  // gives Height * 1.25 - 10.
  presentation.changeSlideSize({ Width, Height: Height * 1.5 });
  const { offX, offY, extX, extY } = frame;
  const middle = [offX! + extX! / 2, offY! + extY! / 2];
  expect([extX!, extY!, ...middle].map(Math.round)).toEqual([20, Width, Width / 2, Height * 1.25 - 10].map(Math.round));
});

test('all slides get another format as one step', () => {
  const look = { place: [0, 0, 100, 100], placeholder: '<p:ph type="title"/>' } as const;
  const title = box(p('title', '', ''), look);
  // Without an xfrm of its own, this title has its frame from the layout, so its width halves only
  // if the layout is changed as well.
  const held = title.replace(/<a:xfrm>.*?<\/a:xfrm>/, '');
  const empty = box('<a:p><a:endParaRPr sz="2000"/></a:p>', { body: 'wrap="none"><a:spAutoFit/>' });
  const presentation = openSlide(held + box(p('free'), { place: [0, 0, 100, 100] }) + empty, { layout: title });
  const { Width, Height } = presentation;
  const state = (): unknown[] => [
    presentation.Width,
    ...presentation.Slides[0]!.cSld.spTree.map((drawing) => drawing.getFrame().extX),
    (presentation.Slides[0]!.cSld.spTree[1] as CShape).getFirstFontSize(),
    (presentation.Slides[0]!.cSld.spTree[2] as CShape).getDocContent()!.GetFirstParagraph()!.TextPr.Value.FontSize,
  ];
  const before = state();
  presentation.addGuide(true);
  presentation.changeSlideSize({ Width: Width / 2, Height: Height / 2 });
  const halves = before.map((value) => (value as number) / 2);
  expect(state()).toEqual(halves);
  expect([presentation.Pages[0]!.Width, presentation.Pages[0]!.Height]).toEqual([Width / 2, Height / 2]);
  presentation.Document_Undo();
  expect(state()).toEqual(before);
  expect(presentation.Pages[0]!.Width).toBe(Width);
});

test('comments stay with what they stand on', () => {
  const presentation = openSlide(
    box(p('title', '', ''), { place: [20, 10, 600, 60], placeholder: '<p:ph type="title"/>' }) +
      box(p('plan'), { place: [60, 120, 300, 200] }),
  );
  const [slide] = presentation.Slides;
  const corners = (): number[][] =>
    slide!.cSld.spTree.map((drawing) => [drawing.getFrame().x, drawing.getFrame().y].map(Math.round));
  const marks = (): number[][] => slide!.comments.map(({ x, y }) => [x, y].map(Math.round));
  const before = corners();
  // Each comment sits on the upper left corner of a drawing. The two drawings do not overlap, so
  // fitComments finds the right one for each.
  slide!.setComments(
    slide!.cSld.spTree.map(
      (drawing) => new SlideComment(new CCommentData(), drawing.getFrame().x, drawing.getFrame().y),
    ),
  );
  // Here across is 0.75 and down 1: the corner of the title goes to x * 0.75 with the same y,
  // whereas the other box shrinks around the middle of the page, which changes its y too.
  presentation.changeSlideSize({ Width: presentation.Width * 0.75, Height: presentation.Height });
  expect(marks()).toEqual(corners());
  expect(marks()).not.toEqual(before);
  presentation.Document_Undo();
  expect(marks()).toEqual(before);
});

test('what stands around letters is scaled with them, so that lines break where they did', () => {
  // Spacing and bullet size are given in points, as percentages would follow the letters without
  // being scaled. The margin is 10 mm at 36000 EMU each, and the negative indent takes the first
  // line back to 0.
  const indented = p('a a a').replace(
    '<a:p>',
    '<a:p><a:pPr marL="360000" indent="-360000"><a:lnSpc><a:spcPts val="1500"/></a:lnSpc><a:spcAft><a:spcPts val="800"/></a:spcAft><a:buSzPts val="900"/><a:buChar char="-"/><a:tabLst><a:tab pos="720000" algn="l"/></a:tabLst></a:pPr>',
  );
  const presentation = openSlide(box(indented, { place: [0, 0, 40, 20] }) + table('', [['b']]));
  const { Width, Height } = presentation;
  const roomOf = (): number[] => {
    const [shape, frame] = presentation.Slides[0]!.cSld.spTree as [CShape, CGraphicFrame];
    const { Left, Top } = shape.getPaddings()!;
    const { Ind, Spacing, Tabs, Bullet } = shape.getDocContent()!.GetFirstParagraph()!.Pr;
    return [
      Left,
      Top,
      Ind.Left!,
      Ind.FirstLine!,
      Spacing.Line!,
      Spacing.After!,
      Tabs!.Tabs[0]!.Pos!,
      Bullet!.bulletSize!.val!,
      frame.graphicObject!.Content[0]!.Content[0]!.GetMargins().Left.W,
    ];
  };
  const before = roomOf();
  presentation.changeSlideSize({ Width: Width / 2, Height: Height / 2 });
  expect(roomOf()).toEqual(before.map((length) => length / 2));
  presentation.Document_Undo();
  expect(roomOf()).toEqual(before);
});

test('letters of an equation keep their proportion to those around it', () => {
  const letters = '<m:r><a:rPr sz="4000"/><m:t>a</m:t></m:r>';
  const fraction = `<a14:m><m:oMath><m:f><m:num>${letters}</m:num><m:den>${letters}</m:den></m:f></m:oMath></a14:m>`;
  const presentation = openSlide(box(`<a:p><a:r><a:rPr sz="1000"/><a:t>x</a:t></a:r>${fraction}</a:p>`));
  const { Width, Height } = presentation;
  presentation.changeSlideSize({ Width: Width / 2, Height: Height / 2 });
  // Numerator and denominator have the same size and become one entry. A set keeps the order of
  // insertion, so the expected list follows the text.
  const sizes = new Set<number | undefined>();
  presentation.Slides[0]!.cSld.spTree[0]!.getDocContent()!.CheckRunContent((run) => {
    if (!run.IsEmpty()) sizes.add(run.Get_CompiledPr(false).FontSize);
    return false;
  });
  // The mark at the end has the usual size.
  expect([...sizes]).toEqual([5, 20, 9]);
});

test('letters never grow more than the frames that they just fit into', () => {
  const presentation = openSlide(box(p('a', '', 'sz="900"')));
  const { Width, Height } = presentation;
  // 9 * 3.311 is 29.799. The nearest half point would be 30, more than the frame has grown, so the
  // size goes down to 29.5.
  presentation.changeSlideSize({ Width: Width * 3.311, Height: Height * 3.311 });
  expect((presentation.Slides[0]!.cSld.spTree[0] as CShape).getFirstFontSize()).toBe(29.5);
});

test('lines are as thick beside their drawings as before, whoever says how thick they are', () => {
  const line = (width: string): string => `<a:ln ${width}><a:solidFill><a:srgbClr val="000000"/></a:solidFill></a:ln>`;
  const presentation = openSlide(
    box(p('a'), { more: line('w="25400"') }) + box(p('a'), { more: line('') }) + box(p('a')),
  );
  const { Width, Height } = presentation;
  const widths = (): (number | undefined)[] => {
    presentation.Slides[0]!.recalculate();
    return presentation.Slides[0]!.cSld.spTree.map(({ pen }) => pen?.getWidthMM());
  };
  const before = widths();
  presentation.changeSlideSize({ Width: Width * 4, Height: Height * 4 });
  // Where there is no pen, there is no width, and && passes that on. closeTo leaves room for
  // scaleLines, which rounds to whole EMU.
  expect(widths()).toEqual(before.map((width) => width && expect.closeTo(width * 4)));
  presentation.Document_Undo();
  expect(widths()).toEqual(before);
});

test('text whose size its shape gives to all levels is scaled once', () => {
  const list = '<a:lvl1pPr><a:defRPr sz="2000"/></a:lvl1pPr>';
  const presentation = openSlide(box(p('a', '', ''), { list }));
  const { Width, Height } = presentation;
  presentation.changeSlideSize({ Width: Width / 2, Height: Height / 2 });
  // The run has no size of its own, so halving the 20 points of the list is enough; a second
  // scaling would end at 5.
  expect((presentation.Slides[0]!.cSld.spTree[0] as CShape).getFirstFontSize()).toBe(10);
});
