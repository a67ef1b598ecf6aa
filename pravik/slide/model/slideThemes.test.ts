/*
 * These vitest tests check what happens to shapes, texts, pictures, tables and colours when a
 * slide gets another layout, master or theme. Small presentations are built by openSlide from XML
 * strings, changed through CPresentation, and boiled down to short strings or number lists that
 * can be compared with literals or with an earlier snapshot. Many tests then go back with
 * Document_Undo and compare again, so the number of undo calls has to match the number of changes
 * made before. Several also send the presentation through the binary writer and reader, to show
 * that the result lives in the saved data and not just in memory.
 */
import { beforeAll, expect, test } from 'vitest';
import { useFontPack } from '../../../tests/fontPack.ts';
import { box, openSlide, p, table } from '../../../tests/openedSlide.ts';
import { phType_title } from '../../common/base/codes/placeholders.ts';
import { g_clr_bg1, g_clr_dk1, g_clr_lt1, g_clr_tx1 } from '../../common/base/codes/schemeColors.ts';
import { setImageLoader } from '../../common/base/globals.ts';
import { pointsPerMM } from '../../common/base/units.ts';
import { GetDefaultColorMap } from '../../common/format/colors/ClrMap.ts';
import { CreateUnifillSolidFillSchemeColorByIndex } from '../../common/format/fills/createFill.ts';
import { CBg, CBgPr } from '../../common/format/masters/CBg.ts';
import { GenerateDefaultTheme } from '../../common/format/theme/defaultTheme.ts';
import { getColorSchemeByName } from '../../common/format/theme/userColorSchemes.ts';
import { CDocumentRenderer } from '../../common/graphics/print/CDocumentRenderer.ts';
import { CGlobalImageLoader } from '../../common/images/CGlobalImageLoader.ts';
import type { CGraphicFrame } from '../../common/shapes/objects/CGraphicFrame.ts';
import type { CShape } from '../../common/shapes/objects/CShape.ts';
import { createImage } from '../../common/shapes/objects/createImage.ts';
import { copyDrawings } from '../../exchange/clipboard/slides/DrawingCopyObject.ts';
import '../../word/index.ts';
import { PresentationReader } from '../binary/PresentationReader.ts';
import { PresentationWriter } from '../binary/PresentationWriter.ts';
import { CPresentation } from './CPresentation.ts';

// Runs once before the first test, because the tests on shrinking and on text width depend on
// measured letters.
beforeAll(useFontPack);

/**
 * Builds a placeholder shape for a slide, a layout or a master. An empty type leaves the type
 * attribute out, and an empty text gives a shape without a paragraph from p.
 */
const holder = (text: string, type: string, idx: number, x?: number): string => {
  const shape = box(text && p(text, '', ''), {
    placeholder: `<p:ph ${type && `type="${type}"`} idx="${idx}"/>`,
    place: [x ?? 0, 0, 100, 50],
  });
  // Without x the frame is cut out of the XML, so the shape has no place of its own and takes the
  // one its layout or master gives. An x of 0 keeps the frame, hence the comparison with undefined
  // and not a test for truth.
  return x === undefined ? shape.replace(/<a:xfrm>.*<\/a:xfrm>/, '') : shape;
};

/** Each text with its place from the left, in points, and its number among the placeholders. */
const textsOf = ({ Slides: [slide] }: CPresentation): string[] =>
  slide!.cSld.spTree.map((shape) => {
    // An inherited place is known only after recalculation, so this has to come before x is read.
    // An empty placeholder gives a string that starts with a space, such as " 3 30".
    shape.recalculate();
    const text = shape.getDocContent()!.GetText().trim();
    return `${text} ${shape.getPlaceholderIndex()} ${Math.round(shape.x * pointsPerMM)}`;
  });

/**
 * Takes the presentation through a full write and read into a new CPresentation, so the result
 * shares nothing with the argument but what the binary form carries. It is recalculated before it
 * is handed back, as callers go on to read places from it.
 */
function reopen(presentation: CPresentation): CPresentation {
  const read = new CPresentation();
  new PresentationReader(read).Read(new PresentationWriter(presentation).write());
  read.Recalculate();
  return read;
}

test('texts take the places of another theme, and stay where they were when there is none for them', () => {
  // The new theme has a title at 200 and a single body, numbered 13, at 300. So "head" goes to 200
  // and "one" changes its number from 1 to 13, while "two" finds no free place and keeps both its
  // number and its 20.
  const other = openSlide('', { layout: holder('', 'title', 0, 200) + holder('', 'body', 13, 300) }).slideMasters[0]!;
  const presentation = openSlide(
    holder('head', 'title', 0) + holder('one', '', 1) + holder('two', '', 2) + holder('', '', 3),
    { layout: [0, 1, 2, 3].map((idx) => holder('', idx ? '' : 'title', idx, 10 * idx)).join('') },
  );
  presentation.addSlideMaster(other);
  const before = textsOf(presentation);
  expect(before).toEqual(['head 0 0', 'one 1 10', 'two 2 20', ' 3 30']);
  presentation.applyMaster(other, presentation.Slides);
  // The fourth placeholder was empty and has no place in the new layout, so it is dropped instead
  // of being left behind. Undo has to bring it back.
  const after = ['head 0 200', 'one 13 300', 'two 2 20'];
  expect(textsOf(presentation)).toEqual(after);
  presentation.Document_Undo();
  expect(textsOf(presentation)).toEqual(before);
  presentation.Document_Redo();
  expect([textsOf(presentation), textsOf(reopen(presentation))]).toEqual([after, after]);
});

test('tables have their styles in a theme that another person has brought along', () => {
  const presentation = openSlide(table('5C22544A-7EE6-4342-B048-85BDC9FD1C3A', [['a']]));
  const [master] = presentation.slideMasters;
  const frame = presentation.Slides[0]!.cSld.spTree[0] as CGraphicFrame;
  // What comes from others belongs to nothing yet.
  const theme = master!.Theme!.createDuplicate();
  // The theme is set inside changeDrawings to make it a step that undo and redo can repeat. After
  // the redo the master must hold the very same theme object, and the table must find its styles
  // in the presentation's own list.
  presentation.changeDrawings(0, () => master!.setTheme(theme));
  presentation.Document_Undo();
  presentation.Document_Redo();
  expect(master!.Theme).toBe(theme);
  expect(frame.Get_Styles()?.styles).toBe(presentation.globalTableStyles);
});

test('slides bring a layout along that their new theme lacks', () => {
  const other = openSlide('', { layout: holder('', 'title', 0, 200) }).slideMasters[0]!;
  // The slide number has no frame on the slide or in the layout; only the master gives one, at 90.
  // Its place therefore has to survive the move to a different master as well.
  const presentation = openSlide(holder('one', '', 1) + holder('two', '', 2) + holder('7', 'sldNum', 3), {
    layout: holder('', '', 1, 10) + holder('', '', 2, 20) + holder('', 'sldNum', 3),
    master: holder('', 'sldNum', 4, 90),
  });
  presentation.addSlideMaster(other);
  presentation.Slides[0]!.Layout!.cSld.name = 'Two texts';
  const before = textsOf(presentation);
  presentation.applyMaster(other, presentation.Slides);
  const { Layout } = presentation.Slides[0]!;
  expect([textsOf(presentation), textsOf(reopen(presentation))]).toEqual([before, before]);
  // The slide's layout now belongs to the other master, which had one layout and has two. Undo
  // takes the added one away again.
  expect([Layout!.Master, other.sldLayoutLst.length]).toEqual([other, 2]);
  presentation.Document_Undo();
  expect(other.sldLayoutLst).toHaveLength(1);
  // The same where they are pasted.
  const target = openSlide('', { layout: holder('', 'title', 0, 200) });
  target.pasteSlides(presentation.Slides, false);
  // The pasted slide comes after the one the target already had. It is moved to the front because
  // textsOf looks at the first slide only.
  target.moveSlide(1, 0);
  expect([textsOf(target), textsOf(reopen(target))]).toEqual([before, before]);
  // The target still has a single master: the pasted slide's layout was added to it as a second
  // one, and no further theme came along.
  expect(target.slideMasters.map(({ sldLayoutLst }) => sldLayoutLst.length)).toEqual([2]);
});

test('texts that shrink fit the places of other layouts, and have room for the letters of other themes and fonts', () => {
  // The size is in hundredths of a point, so 2000 means 20 points and 4000 means 40. It sits in
  // the layout's list style, and the text on the slide names no size, so a change of layout
  // changes the size of the letters.
  const place = (height: number, size: number): string =>
    box('', {
      placeholder: '<p:ph type="body" idx="1"/>',
      place: [0, 0, 200, height],
      list: `<a:lvl1pPr><a:defRPr sz="${size}"><a:latin typeface="+mn-lt"/></a:defRPr></a:lvl1pPr>`,
    });
  // The frame is removed so that the box follows the layout. The normAutofit element carries no
  // scale, which means the text starts out unshrunk.
  const text = box(p('little '.repeat(14), '', ''), {
    placeholder: '<p:ph type="body" idx="1"/>',
    body: '><a:normAutofit/>',
  }).replace(/<a:xfrm>.*<\/a:xfrm>/, '');
  const presentation = openSlide(text, { layout: place(150, 2000) });
  const [own, larger] = [presentation, openSlide('', { layout: place(150, 4000) })].map((one) => one.slideMasters[0]!);
  presentation.addSlideMaster(larger!);
  const shape = presentation.Slides[0]!.cSld.spTree[0] as CShape;
  // Tells whether the text is shrunk and whether it stays within its box. Either a font scale or a
  // line spacing reduction counts as shrunk, since a slight overflow may need only the latter.
  const isFitted = (): [isShrunk: boolean, isWithin: boolean] => {
    shape.recalculate();
    const { fontScale, lnSpcReduction } = shape.getBodyPr().textFit!;
    // Lines of another font may be a little higher.
    return [(fontScale ?? lnSpcReduction) !== undefined, shape.contentHeight <= shape.extY * 1.02];
  };
  expect(isFitted()).toEqual([false, true]);
  presentation.applyMaster(larger!, presentation.Slides);
  expect(isFitted()).toEqual([true, true]);
  presentation.Document_Undo();
  expect(isFitted()).toEqual([false, true]);
  // The same pair of layouts is tried through changeLayout. Going back to the 20 point layout must
  // remove the scale, not just leave a smaller text that happens to fit.
  presentation.changeLayout(larger!.sldLayoutLst[0]!);
  expect(isFitted()).toEqual([true, true]);
  presentation.changeLayout(own!.sldLayoutLst[0]!);
  expect(isFitted()).toEqual([false, true]);
  // The size stays at 20 points here and only the font changes. The letters of Courier New are all
  // equally wide, so narrow ones such as those in "little" need more room and the text breaks into
  // more lines.
  presentation.changeTheme((theme) =>
    theme.setFontScheme(GenerateDefaultTheme(null, 'Courier New').themeElements.fontScheme),
  );
  expect(isFitted()).toEqual([true, true]);
  presentation.Document_Undo();
  expect(isFitted()).toEqual([false, true]);
  const target = openSlide('', { layout: place(150, 4000) });
  target.pasteSlides(presentation.Slides, false);
  const { textFit } = (target.Slides[1]!.cSld.spTree[0] as CShape).getBodyPr();
  // 100,000 stands for 100 percent. Nothing in the test recalculates the pasted shape, so the
  // paste itself has to store the scale; a missing one fails too, because undefined is not less
  // than a number.
  expect(textFit?.fontScale).toBeLessThan(100_000);
});

test('a picture takes the place that another layout has for it, and a text gives way', () => {
  const map_image_index = { 'a.png': { ready: { naturalWidth: 100, naturalHeight: 100 } } };
  // The loader is global and has to know the picture before it is inserted. Its natural size of
  // 100 by 100 makes it square, which the expected frames and crops below rely on.
  setImageLoader(Object.assign(new CGlobalImageLoader(null), { map_image_index }) as unknown as CGlobalImageLoader);
  const place = (type: string, idx: number, frame: readonly [number, number, number, number], text = ''): string =>
    box(text && p(text, '', ''), { placeholder: `<p:ph ${type && `type="${type}"`} idx="${idx}"/>`, place: frame });
  const layouts = [
    place('', 1, [0, 0, 200, 100]) + place('', 2, [200, 0, 200, 100]),
    place('body', 2, [0, 0, 100, 50]) + place('pic', 1, [0, 100, 100, 50]),
    place('', 2, [50, 0, 100, 200]) + place('body', 3, [0, 200, 100, 50]),
  ];
  const masters = layouts.slice(1).map((layout) => openSlide('', { layout }).slideMasters[0]!);
  const shapes = place('', 1, [0, 0, 200, 100]) + place('', 2, [200, 0, 200, 100], 'text');
  const presentation = openSlide(shapes, { layout: layouts[0]! });
  for (const master of masters) presentation.addSlideMaster(master);
  const [slide] = presentation.Slides;
  // The empty placeholder is selected first, so the picture fills it and takes over its number 1
  // instead of lying beside it as a free drawing.
  slide!.graphicObjects.selectObject(slide!.cSld.spTree[0]!, 0);
  presentation.addToSlide(() => [createImage('a.png', 0, 0, 10, 10)]);
  const look = ({ Slides: [shown] }: CPresentation): string[] =>
    shown!.cSld.spTree.map((drawing) => {
      const { x, y, extX, extY } = drawing.getFrame();
      // The crop edges are percentages of the picture's height. A picture without a crop rectangle
      // counts as shown from 0 to 100, and a shape without a picture gets no crop numbers at all.
      const { t: top = 0, b: bottom = 100 } = drawing.getBlipFill()?.srcRect ?? {};
      const numbers = [x, y, extX, extY].map((length) => Math.round(length * pointsPerMM));
      return [drawing.getPlaceholderIndex(), ...numbers, ...(drawing.getBlipFill() ? [top, bottom] : [])].join(' ');
    });
  // In the box of 200 by 100 the square picture is fitted to 100 by 100 and centred, so x is 50.
  // The picture placeholder of 100 by 50 is filled instead: at a width of 100 only half the height
  // shows, from 25 to 75. In the last layout the picture claims place 2, fitted into 100 by 200
  // and centred at y 50, and the text moves from 2 to the body numbered 3.
  const looks = [
    ['1 50 0 100 100 0 100', '2 200 0 200 100'],
    ['1 0 100 100 50 25 75', '2 0 0 100 50'],
    ['2 50 50 100 100 0 100', '3 0 200 100 50'],
  ];
  expect(look(presentation)).toEqual(looks[0]);
  for (const [index, master] of masters.entries()) {
    presentation.changeLayout(master.sldLayoutLst[0]!);
    expect([look(presentation), look(reopen(presentation))]).toEqual([looks[index + 1], looks[index + 1]]);
  }
  for (const before of [looks[1], looks[0]]) {
    presentation.Document_Undo();
    expect(look(presentation)).toEqual(before);
  }
});

test('things keep their sides and their order in layouts that number them in another way', () => {
  const place = (type: string, idx: number, ...[x, y, width, height]: readonly number[]): string =>
    box('', { placeholder: `<p:ph ${type && `type="${type}"`} idx="${idx}"/>`, place: [x!, y!, width!, height!] });
  const title = place('title', 0, 0, 0, 400, 40);
  // Drops the placeholder numbers and sorts by text, so neither the numbering nor the order of the
  // shapes matters, only where a text stands.
  const sides = ({ Slides: [slide] }: CPresentation): string[] =>
    textsOf({ Slides: [slide] } as CPresentation)
      .map((text) => text.replace(/ \d+ /, ' '))
      .toSorted();
  // The left edges differ slightly between layouts, with columns at 0 and 210, 1 and 211, or 2 and
  // 212. The x alone thus tells which layout a place came from and which column it is, though not
  // which of two boxes stacked in that column was taken.
  const layouts = {
    two: title + place('', 1, 0, 50, 190, 200) + place('', 2, 210, 50, 190, 200),
    comparison: `${title}${place('body', 1, 1, 50, 190, 20)}${place('', 2, 1, 70, 190, 180)}${place('body', 3, 211, 50, 190, 20)}${place('', 4, 211, 70, 190, 180)}`,
    // All are of one kind, and the right one comes first.
    texts: `${title}${place('body', 4, 212, 70, 190, 180)}${place('body', 3, 212, 50, 190, 20)}${place('body', 2, 2, 70, 190, 180)}${place('body', 1, 2, 50, 190, 20)}`,
    blank: '',
    start: place('ctrTitle', 0, 3, 100, 300, 90) + place('subTitle', 1, 3, 200, 300, 40),
    // Its middle is a little nearer to the second of two columns.
    one: title + place('', 1, 0, 50, 402, 200),
  };
  const masters = Object.entries(layouts).map(
    ([name, layout]) => [name, openSlide('', { layout, master: title }).slideMasters[0]!] as const,
  );
  const shapes = holder('head', 'title', 0) + holder('a', '', 1) + holder('b', '', 2);
  // The steps of a case run one after another on the same presentation, so their order matters:
  // "blank" has no places and keeps those of the step before. In the second case "a" comes from a
  // box 402 wide with its middle at 201, which is 106 from the middle of the first column, 95, and
  // 104 from that of the second, 305. It must still go to the first.
  const cases: readonly (readonly [from: keyof typeof layouts, shapes: string, steps: Record<string, string>])[] = [
    [
      'two',
      shapes,
      { comparison: 'a 1,b 211,head 0', texts: 'a 2,b 212,head 0', blank: 'a 2,b 212,head 0', two: 'a 0,b 210,head 0' },
    ],
    ['one', holder('head', 'title', 0) + holder('a', '', 1), { blank: 'a 0,head 0', two: 'a 0,head 0' }],
    ['start', holder('head', 'ctrTitle', 0) + holder('a', 'subTitle', 1), { blank: 'a 3,head 3', one: 'a 0,head 0' }],
  ];
  for (const [from, texts, steps] of cases) {
    // The master has a title at 0, yet in the third case "head" stays at 3 on the blank layout. A
    // title that only the master has is not a place for the slide's text.
    const presentation = openSlide(texts, { layout: layouts[from], master: title });
    for (const [, master] of masters) presentation.addSlideMaster(master);
    for (const [name, places] of Object.entries(steps)) {
      presentation.changeLayout(masters.find(([one]) => one === name)![1].sldLayoutLst[0]!);
      // Placeholders left empty by a layout begin with a space and are ignored, as only the filled
      // ones are compared here.
      const filled = sides(presentation).filter((text) => !text.startsWith(' '));
      // The layout's name is compared along with the places so that a failure shows at which step
      // it happened.
      expect([name, filled.join()]).toEqual([name, places]);
    }
  }
});

test('a text that somebody has moved goes to the place of a new layout, and home when its own layout is chosen again', () => {
  const layouts = [10, 10, 50].map((y) => openSlide('', { layout: holder('', '', 1, y) }).slideMasters[0]!);
  const presentation = openSlide(holder('one', '', 1, 90), { layout: holder('', '', 1, 10) });
  for (const master of layouts) presentation.addSlideMaster(master);
  // The first change goes to a layout whose place is also 10, so the text keeps its own 90.
  // Choosing that layout a second time resets it to 10. The third change moves it to 50, and the
  // fourth finds it there already.
  const places = [0, 0, 2, 2].map((at) => {
    presentation.changeLayout(layouts[at]!.sldLayoutLst[0]!);
    return textsOf(presentation)[0];
  });
  expect(places).toEqual(['one 1 90', 'one 1 10', 'one 1 50', 'one 1 50']);
  // The first undo still shows 50, because choosing the same layout again is a step of its own
  // even when nothing moves. The next two lead back to 10 and then to the 90 that was left after
  // the first change.
  for (const before of ['one 1 50', 'one 1 10', 'one 1 90']) {
    presentation.Document_Undo();
    expect(textsOf(presentation)).toEqual([before]);
  }
});

test('who tries another layout and comes back finds all where he had put it, and what he had removed is not there', () => {
  const layouts = [holder('', 'title', 0, 10) + holder('', '', 1, 20), holder('', '', 1, 50) + holder('', '', 2, 60)];
  // The layout has a title but the slide has none, as if somebody had removed it. Coming back to
  // this layout must not create it anew.
  const presentation = openSlide(holder('one', '', 1, 90), { layout: layouts[0]! });
  const own = presentation.Slides[0]!.Layout!;
  presentation.addSlideMaster(openSlide('', { layout: layouts[1]! }).slideMasters[0]!);
  const before = textsOf(presentation);
  presentation.changeLayout(presentation.slideMasters[1]!.sldLayoutLst[0]!);
  expect(textsOf(presentation)).toEqual(['one 1 50', ' 2 60']);
  presentation.changeLayout(own);
  // The text is at 90 again, not at the layout's 20, and the empty placeholder numbered 2 that the
  // other layout had added is gone.
  expect([textsOf(presentation), textsOf(reopen(presentation))]).toEqual([before, before]);
  presentation.Document_Undo();
  expect(textsOf(presentation)).toEqual(['one 1 50', ' 2 60']);
  presentation.Document_Undo();
  expect(textsOf(presentation)).toEqual(before);
});

test('empty placeholders that a layout has no place for come back with their own frame and kind', () => {
  // Both shapes differ from their layout on purpose: the first is a body where the layout has a
  // subtitle, and the second stands at 90 instead of 30. If they were simply made again from the
  // layout, they would come back as a subtitle and at 30.
  const presentation = openSlide(holder('', 'body', 1, 20) + holder('', '', 2, 90), {
    layout: holder('', 'subTitle', 1, 20) + holder('', '', 2, 30),
  });
  const own = presentation.Slides[0]!.Layout!;
  presentation.addSlideMaster(openSlide('').slideMasters[0]!);
  const look = ({ Slides: [slide] }: CPresentation): unknown[] => [
    textsOf(presentation),
    slide!.cSld.spTree.map((drawing) => drawing.getPlaceholderType()),
  ];
  const before = look(presentation);
  presentation.changeLayout(presentation.slideMasters[1]!.sldLayoutLst[0]!);
  expect(textsOf(presentation)).toEqual([]);
  presentation.changeLayout(own);
  expect([look(presentation), look(reopen(presentation))]).toEqual([before, before]);
});

test('slides without a theme get one that names the font they are drawn with', () => {
  const presentation = openSlide('');
  // With no theme on the master, the writer has to supply one. The name +mn-lt refers to the
  // theme's Latin body font, and checkFont turns it into the font's real name.
  presentation.slideMasters[0]!.setTheme(null);
  expect(reopen(presentation).getShownTheme().themeElements.fontScheme.checkFont('+mn-lt')).toBe('Arial');
});

test('shapes and texts follow the colours and fonts of the theme, there and back', () => {
  const fill = '<a:solidFill><a:schemeClr val="accent1"/></a:solidFill>';
  const text = '<a:p><a:r><a:rPr sz="1000"><a:latin typeface="+mn-lt"/></a:rPr><a:t>iiiii</a:t></a:r></a:p>';
  const presentation = openSlide(box(text, { more: fill }));
  // Returns the fill colour and the unbroken width of the text, times ten and rounded so that
  // small differences still show in a whole number.
  const look = ({ Slides: [slide] }: CPresentation): unknown[] => {
    const shape = slide!.cSld.spTree[0] as CShape;
    shape.recalculate();
    const { R, G, B } = shape.brush!.getRGBAColor();
    return [R, G, B, Math.round(shape.getDocContent()!.RecalculateMinMaxContentWidth().Max * 10)];
  };
  const before = look(presentation);
  presentation.changeTheme((theme) => theme.changeColorScheme(getColorSchemeByName('Paper')!));
  expect(look(presentation).slice(0, 3)).toEqual([0xa5, 0xb5, 0x92]);
  presentation.changeTheme((theme) => {
    // The font scheme is changed in a duplicate and then set as a whole, so the scheme that undo
    // returns to is not touched. The width of "iiiii" reveals the new font, since an i in Courier
    // New is as wide as any other letter.
    const fonts = theme.themeElements.fontScheme.createDuplicate();
    fonts.minorFont.setLatin('Courier New');
    theme.setFontScheme(fonts);
  });
  const after = look(presentation);
  expect(after[3]).not.toBe(before[3]);
  expect(look(reopen(presentation))).toEqual(after);
  // Colours and fonts were changed in two separate calls of changeTheme, so it takes two undos to
  // get back to the first look.
  for (let step = 0; step < 2; step++) presentation.Document_Undo();
  expect(look(presentation)).toEqual(before);
});

/**
 * Notes the fill colours in the order in which they are set while drawing, and passes them on so
 * that the renderer works as usual.
 */
class FillRecorder extends CDocumentRenderer {
  readonly fills: string[] = [];
  override b_color1(...color: [R: number, G: number, B: number, A: number]): void {
    this.fills.push(color.join());
    super.b_color1(...color);
  }
}

test('the background and the drawings of the master follow a slide that maps its colours anew', () => {
  const fill = '<a:solidFill><a:schemeClr val="tx1"/></a:solidFill>';
  const presentation = openSlide('', { master: box('', { more: fill }) });
  const background = Object.assign(new CBg(), { bgPr: new CBgPr() });
  background.bgPr.Fill = CreateUnifillSolidFillSchemeColorByIndex(g_clr_bg1);
  presentation.slideMasters[0]!.changeBackground(background);
  const [slide] = presentation.Slides;
  const painted = (): string[] => {
    const recorder = new FillRecorder();
    slide!.draw(recorder, 100, 100);
    // The slide has no shapes of its own, so the first two fills are the background and then the
    // master's box, which is drawn on top of it.
    return recorder.fills.slice(0, 2);
  };
  const [black, white] = ['0,0,0,255', '255,255,255,255'];
  expect(painted()).toEqual([white, black]);
  // By default bg1 leads to the light colour and tx1 to the dark one. The duplicate swaps the two,
  // so white on the background and black in the box trade places, although neither fill is
  // changed. Setting the override to null brings the inherited map back.
  const dark = GetDefaultColorMap().createDuplicate();
  dark.color_map[g_clr_bg1] = g_clr_dk1;
  dark.color_map[g_clr_tx1] = g_clr_lt1;
  slide!.setClMapOverride(dark);
  expect(painted()).toEqual([black, white]);
  slide!.setClMapOverride(null);
  expect(painted()).toEqual([white, black]);
});

test('a title without a place in its layout is a title still after it was cut and pasted, a copy beside it is a text', () => {
  const presentation = openSlide(holder('head', 'title', 0, 10), { layout: holder('', 'body', 1, 20) });
  const [slide] = presentation.Slides;
  const [title] = slide!.cSld.spTree;
  // Both copies are taken while the title is still on the slide, since it is removed before the
  // first paste. addCopies gets the two together.
  const [plain, own] = [copyDrawings([title!]), copyDrawings([title!], true)];
  const typesAfter = (): (number | null)[] => {
    presentation.addCopies(plain, own, false, 'here');
    return slide!.cSld.spTree.map((drawing) => drawing.getPlaceholderType());
  };
  presentation.changeDrawings(0, () => slide!.removeDrawing(title!));
  // The calls run from left to right and build on each other. The first finds no title on the
  // slide, so the pasted shape becomes the title; the second finds one, so its shape has no
  // placeholder type and is a plain text.
  expect([typesAfter(), typesAfter()]).toEqual([[phType_title], [phType_title, null]]);
});
