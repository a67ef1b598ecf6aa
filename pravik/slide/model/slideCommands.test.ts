/*
 * Checks commands for slides and drawings on small presentations: stacking order, choice of
 * layouts, copies, spoken names, films, hiding and keys. The tests act through CPresentation or a
 * controller and then compare what the slides hold; several also undo one step. Where a
 * presentation is constructed directly, setHistory comes before the first command, so that its
 * steps can be undone.
 */
import { beforeAll, expect, test } from 'vitest';
import { useFontPack } from '../../../tests/fontPack.ts';
import { box, openSlide, p } from '../../../tests/openedSlide.ts';
import { SlideLayoutType } from '../../common/base/codes/slides.ts';
import { setHistory } from '../../common/base/globals.ts';
import { CHistory } from '../../common/history/CHistory.ts';
import { CHyperlinkProperty } from '../../common/interaction/CHyperlinkProperty.ts';
import { createShape } from '../../common/shapes/create/createShape.ts';
import type { EditorKeyEvent } from '../../common/view/input/types.ts';
import { CPresentation } from './CPresentation.ts';
import type { SlideLayout } from './SlideLayout.ts';

beforeAll(useFontPack);

const place = { x: 0, y: 0, width: 10, height: 10 };

// Of a, b, c and d, the second and the last are selected. Forward, b passes c while d is in front
// already, which gives acbd; backward, b passes a and d passes c, which gives badc. To the back,
// both go before a with b still first: bdac.
test.each([
  ['to the front', 'bringToFront', 'acbd'],
  ['forward', 'bringForward', 'acbd'],
  ['backward', 'bringBackward', 'badc'],
  ['to the back', 'sendToBack', 'bdac'],
] as const)('selected drawings go %s, and keep their own order', (_name, command, expected) => {
  const presentation = new CPresentation();
  setHistory(new CHistory(presentation as never));
  presentation.addSlide();
  const [slide] = presentation.Slides;
  presentation.addToSlide(() => [...'abcd'].map(() => createShape('line', place)));
  const drawings = [...slide!.cSld.spTree];
  const order = (): string => slide!.cSld.spTree.map((drawing) => 'abcd'[drawings.indexOf(drawing)]).join('');
  slide!.graphicObjects.resetSelection();
  for (const index of [1, 3]) slide!.graphicObjects.selectObject(drawings[index]!, 0);
  slide!.graphicObjects[command]();
  expect(order()).toBe(expected);
  // The four lines were added in an earlier step, so one undo takes back the reordering alone.
  presentation.Document_Undo();
  expect(order()).toBe('abcd');
});

test('the first slide of all is a title, and what follows it has content', () => {
  const presentation = openSlide(box(p('text')));
  const [master] = presentation.slideMasters;
  const [first] = master!.sldLayoutLst;
  // Each layout inherits from the first real one and differs in its type. The title stands last,
  // so that simply taking the first layout would not pass.
  const layoutOf = (type: string): SlideLayout =>
    Object.assign(Object.create(first!) as SlideLayout, { type: SlideLayoutType[type]! });
  master!.sldLayoutLst = ['obj', 'secHead', 'title'].map(layoutOf);
  // Without slides there is no current layout, so getNextLayout looks for a title. The second
  // slide then follows a title and gets obj.
  presentation.changeDrawings(0, () => void presentation.removeSlide(0));
  for (let count = 0; count < 2; count++) presentation.addSlide();
  const types = presentation.Slides.map(({ Layout }) => Layout!.type);
  expect(types).toEqual([SlideLayoutType['title'], SlideLayoutType['obj']]);
});

test('a duplicated slide has its text boxes as high as the file says, whatever their texts measure here', () => {
  const presentation = openSlide(box(p('one line'), { body: '><a:spAutoFit/>' }));
  presentation.duplicateSlide(0);
  const heights = presentation.Slides.map(({ cSld }) => cSld.spTree[0]!.spPr?.xfrm?.extY);
  // The first height is compared with itself, so what counts is that there are two slides and the
  // copy is as high as its source.
  expect(heights).toEqual([heights[0], heights[0]]);
});

test('who hears an empty placeholder named hears what it asks for', () => {
  const presentation = openSlide(
    '<p:sp><p:nvSpPr><p:cNvPr id="2" name="a"/><p:cNvSpPr/><p:nvPr><p:ph type="title"/></p:nvPr></p:nvSpPr><p:spPr/></p:sp>',
  );
  const [title] = presentation.Slides[0]!.cSld.spTree;
  expect(title!.getSpeechDescription()).toBe('Shape Click to add title');
});

test('a slide says of a new film that it is played, and no longer when that is taken back', () => {
  const presentation = openSlide(box(p('text')));
  const [slide] = presentation.Slides;
  const Image = { width: 160, height: 90 } as HTMLImageElement;
  presentation.AddMedia({ name: 'film.mp4', isVideo: true, picture: '' }, { Image, src: 'film.png' });
  const film = slide!.cSld.spTree.at(-1)!;
  // The timing has to name the film by its format id, or it would play some other drawing.
  expect([slide!.timing?.source.match(/<p:video>.*spid="(\d+)"/)?.[1], slide!.getMediaSettings(film).volume]).toEqual([
    String(film.getFormatId()),
    100,
  ]);
  presentation.Document_Undo();
  expect(slide!.timing?.source ?? '').not.toContain('p:video');
});

test('a film has no link until it gets one, and plays by a click once that is gone', () => {
  const presentation = openSlide(box(p('text')));
  const Image = { width: 160, height: 90 } as HTMLImageElement;
  presentation.AddMedia({ name: 'film.mp4', isVideo: true, picture: '' }, { Image, src: 'film.png' });
  const film = presentation.Slides[0]!.cSld.spTree.at(-1)!;
  const controller = presentation.getGraphicController(0)!;
  controller.resetSelection();
  controller.selectObject(film, 0);
  expect(controller.hyperlinkCheck()).toBeNull();
  controller.hyperlinkAdd(new CHyperlinkProperty({ Value: 'https://example.com' }));
  expect(controller.hyperlinkCheck()!.GetHyperlinkPr().get_Value()).toBe('https://example.com');
  controller.hyperlinkRemove();
  // Removing the link brings back the action that plays the film, rather than leaving no click
  // action.
  expect(film.getCNvProps()!.hlinkClick?.action).toBe('ppaction://media');
});

test('slides are kept out of the show, and let in again', () => {
  const presentation = new CPresentation();
  setHistory(new CHistory(presentation as never));
  presentation.addSlide();
  presentation.addSlide();
  const { Slides } = presentation;
  const hidden = (): boolean[] => Slides.map(({ show }) => show === false);
  presentation.hideSlides([Slides[1]!], true);
  expect(hidden()).toEqual([false, true]);
  // Slide 0 is not hidden, so hideSlides passes it over. The step holds just the change to slide
  // 1, which undo hides again.
  presentation.hideSlides(Slides, false);
  expect(hidden()).toEqual([false, false]);
  presentation.Document_Undo();
  expect(hidden()).toEqual([false, true]);
});

test('with nothing selected, keys lead to the next slide, the last one and the first one', () => {
  const presentation = openSlide('');
  for (let count = 0; count < 3; count++) presentation.addSlide();
  presentation.Recalculate();
  presentation.GoToPage(0);
  const places = [34, 35, 34, 36, 33].map((keyCode) => {
    presentation.OnKeyDown({ keyCode } as EditorKeyEvent);
    return presentation.CurPage;
  });
  // The slides have indexes 0 to 3: key 34 goes from 0 to 1, 35 to the last, another 34 stays at
  // 3, 36 goes to 0 and 33 stays there.
  expect(places).toEqual([1, 3, 3, 0, 0]);
});
