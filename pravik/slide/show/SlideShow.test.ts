import { beforeAll, expect, test, vi } from 'vitest';
import { useFontPack } from '../../../tests/fontPack.ts';
import { box, openSlide, p } from '../../../tests/openedSlide.ts';
import { setHistory } from '../../common/base/globals.ts';
import { CHistory } from '../../common/history/CHistory.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { docpostype_DrawingObjects } from '../../word/document/elementTypes.ts';
import '../../word/index.ts';
import type { ListDescription } from '../../word/numbering/listDescriptions.ts';
import { CPresentation } from '../model/CPresentation.ts';
import { CShowPr } from '../model/CShowPr.ts';
import { CTiming } from '../model/CTiming.ts';
import { EffectSequences } from '../timing/EffectSequences.ts';
import { EFFECT_TYPE_MAP } from '../timing/effects.ts';
import { addClickEffect, setTree } from '../timing/slideEffects.ts';
import { pointsOfWay } from './motions.ts';
import { notesLinesOf } from './notesLines.ts';
import { SlideShow } from './SlideShow.ts';
import { SlideSteps } from './SlideSteps.ts';

beforeAll(useFontPack);

/** The numbers of the slides that a show of six goes through from its start until it ends. The second is hidden. */
function numbersOf(settings: Partial<CShowPr>, first = 0): number[] {
  const presentation = new CPresentation();
  setHistory(new CHistory(presentation as never));
  for (let count = 0; count < 6; count++) presentation.addSlide();
  presentation.Slides[1]!.setShow(false);
  presentation.properties = { showPr: Object.assign(new CShowPr(), settings), kept: undefined };
  const onEnd = vi.fn();
  const show = new SlideShow(presentation, first, { onSlide: () => {}, onEnd, onAddress: () => {} });
  const numbers: number[] = [];
  while (!onEnd.mock.calls.length && numbers.length < 8) {
    if (!show.isOver) numbers.push(show.index + 1);
    show.next();
  }
  return numbers;
}

const range = (start: number, end: number): Partial<CShowPr> => ({
  show: { showAll: null, range: { start, end }, custShow: null },
});

test.each([
  ['all but the hidden one', {}, 0, [1, 3, 4, 5, 6]],
  ['those after a hidden one', {}, 1, [3, 4, 5, 6]],
  ['a range', range(2, 4), 0, [3, 4]],
  ['a range, from behind it', range(2, 4), 5, [4]],
  ['all, where a range has no slides', range(9, 12), 0, [1, 3, 4, 5, 6]],
  ['a range again and again', { ...range(4, 6), loop: true }, 0, [4, 5, 6, 4, 5, 6, 4, 5]],
])('a show goes through %s', (_name, settings, first, expected) => {
  expect(numbersOf(settings, first)).toEqual(expected);
});

test('a covered slide is what the next step brings back, with its films', () => {
  const presentation = openSlide(box(p('Seen')));
  const show = new SlideShow(presentation, 0, { onSlide: () => {}, onEnd: () => {}, onAddress: () => {} });
  show.toggleCover('black');
  expect([show.cover, show.text]).toEqual(['black', '']);
  show.next();
  expect([show.cover, show.text.trim(), show.isOver]).toEqual([null, 'Seen', false]);
});

test('the presenter reads labels of lists and what stands out in the notes', () => {
  const presentation = openSlide('');
  const [slide] = presentation.Slides;
  const text = presentation.getNotesShape(slide!)!.getDocContent()!;
  presentation.enterContent(text, docpostype_DrawingObjects);
  presentation.SwitchText('Bold');
  presentation.EnterText([...'one'].map((letter) => letter.codePointAt(0)!));
  presentation.SetList({ Type: 'number' } as ListDescription);
  expect(notesLinesOf(slide!)).toEqual([
    { label: '1.', level: 0, parts: [{ text: 'one', isBold: true, isItalic: false, isUnderlined: false }] },
  ]);
});

test('effects bring and take what they speak of, click by click, and going back shows an earlier slide whole', () => {
  const presentation = openSlide(box(p('Question')) + box(p('One') + p('Two')));
  const [slide] = presentation.Slides;
  const [question, answers] = slide!.cSld.spTree;
  const [one, two] = answers!.getDocContent()!.Content;
  const effect = (drawing: CGraphicObjectBase, nodeType: string, shown: string, range = ''): string =>
    `<p:par><p:cTn id="9" presetID="1" presetClass="entr" nodeType="${nodeType}"><p:childTnLst><p:set><p:cBhvr><p:tgtEl><p:spTgt spid="${drawing.getFormatId()}">${range}</p:spTgt></p:tgtEl><p:attrNameLst><p:attrName>style.visibility</p:attrName></p:attrNameLst></p:cBhvr><p:to><p:strVal val="${shown}"/></p:to></p:set></p:childTnLst></p:cTn></p:par>`;
  const paragraph = (at: number): string => `<p:txEl><p:pRg st="${at}" end="${at}"/></p:txEl>`;
  const effects = [
    effect(answers!, 'clickEffect', 'visible', paragraph(0)),
    effect(answers!, 'clickEffect', 'visible', paragraph(1)),
    effect(question!, 'withEffect', 'hidden'),
  ];
  slide!.setTiming(
    new CTiming(
      `<p:timing><p:tnLst><p:par><p:cTn id="1" nodeType="tmRoot"><p:childTnLst><p:seq><p:cTn id="2" nodeType="mainSeq"><p:childTnLst>${effects.join('')}</p:childTnLst></p:cTn></p:seq></p:childTnLst></p:cTn></p:par></p:tnLst></p:timing>`,
    ),
  );
  const show = new SlideShow(presentation, 0, { onSlide: () => {}, onEnd: () => {}, onAddress: () => {} });
  const steps = new SlideSteps(slide!, slide!.timing!.source);
  const hidden = (): unknown[] => [show.clicks, ...steps.hiddenAfter(show.clicks)];
  expect(hidden()).toEqual([0, one, two]);
  show.next();
  expect([hidden(), show.text.trim().split(/\s+/)]).toEqual([
    [1, two],
    ['Question', 'One'],
  ]);
  show.next();
  expect(hidden()).toEqual([2, question]);
  show.next();
  expect(show.isOver).toBe(true);
  show.previous();
  expect(hidden()).toEqual([2, question]);
  show.previous();
  expect(hidden()).toEqual([1, two]);
});

test('what waits for a click on a drawing is not seen before, comes with it, and goes when somebody goes back', () => {
  const presentation = openSlide(
    box(p('Ask'), { place: [0, 0, 100, 50] }) + box(p('Answer'), { place: [0, 200, 100, 50] }),
  );
  const [slide] = presentation.Slides;
  const [question, answer] = slide!.cSld.spTree.map((drawing) => drawing.getFormatId()!);
  const sequences = new EffectSequences('');
  const effect = sequences.createEffect(answer!, EFFECT_TYPE_MAP['fadeIn']!, 'clickEffect');
  setTree(slide!, sequences.append(sequences.sequenceOf(question!), effect));
  const show = new SlideShow(presentation, 0, { onSlide: () => {}, onEnd: () => {}, onAddress: () => {} });
  const words = (): string[] => show.text.trim().split(/\s+/);
  expect([words(), show.isLink(5, 5), show.isLink(5, 75)]).toEqual([['Ask'], true, false]);
  expect(show.follow(5, 5)).toBe(true);
  expect(words()).toEqual(['Ask', 'Answer']);
  show.previous();
  expect(words()).toEqual(['Ask']);
});

test('a film that is to start with a click takes one', () => {
  const [slide] = openSlide(box(p('Film'))).Slides;
  const drawing = slide!.cSld.spTree[0]!.getFormatId()!;
  addClickEffect(slide!, drawing, 'fadeIn');
  const start = `<p:cmd type="call" cmd="playFrom(0.0)"><p:cBhvr><p:tgtEl><p:spTgt spid="${drawing}"/></p:tgtEl></p:cBhvr></p:cmd>`;
  const source = slide!.timing!.source.replace(/<p:set>.*<\/p:animEffect>/s, start);
  const steps = new SlideSteps(slide!, source);
  expect([steps.count, steps.callsAfter(0), steps.callsAfter(1)]).toEqual([1, [], [{ drawing, command: 'play' }]]);
});

test.each([
  ['growShrink', [0, 0], [1.5, 1.5]],
  ['spin', [0, 0], [1, 1]],
  ['pathDown', [0, 0.25], [1, 1]],
])('%s takes a click, and the drawing stays as it is in the end', (name, way, scale) => {
  const presentation = openSlide(box(p('One')) + box(p('Two')));
  const [slide] = presentation.Slides;
  const [drawing] = slide!.cSld.spTree;
  addClickEffect(slide!, drawing!.getFormatId()!, name);
  addClickEffect(slide!, drawing!.getFormatId()!, 'fadeOut');
  const steps = new SlideSteps(slide!, slide!.timing!.source);
  expect([steps.count, steps.motionTimeOf(1), steps.motionTimeOf(2)]).toEqual([2, 2000, 0]);
  const { height } = slide!.getSize();
  const middle = [drawing!.x + drawing!.extX / 2, drawing!.y + drawing!.extY / 2] as const;
  const placeAt = (clicks: number, time: number): number[] => {
    const pose = steps.posesAfter(clicks, time).get(drawing!);
    const [x, y] = pose ? [pose.TransformPointX(...middle), pose.TransformPointY(...middle)] : middle;
    return [x - middle[0], (y - middle[1]) / height].map((one) => +one.toFixed(3) + 0);
  };
  expect([placeAt(0, 0), placeAt(1, 0), placeAt(1, 1000), placeAt(2, 0)]).toEqual([
    [0, 0],
    [0, 0],
    way.map((one) => one! / 2),
    way,
  ]);
  const pose = steps.posesAfter(1, Number.POSITIVE_INFINITY).get(drawing!)!;
  expect([pose.sx, pose.sy].map((one) => +one.toFixed(3))).toEqual(scale);
});

test('what flies in or out is seen on its way, and stands in its place afterwards', () => {
  const presentation = openSlide(box(p('One')));
  const [slide] = presentation.Slides;
  const [drawing] = slide!.cSld.spTree;
  for (const name of ['flyRightIn', 'flyRightOut', 'fadeIn']) addClickEffect(slide!, drawing!.getFormatId()!, name);
  const steps = new SlideSteps(slide!, slide!.timing!.source);
  const { width } = slide!.getSize();
  const seen = (clicks: number, time?: number): number | null => {
    if (steps.hiddenAfter(clicks, time).has(drawing!)) return null;
    const pose = steps.posesAfter(clicks, time ?? Number.POSITIVE_INFINITY).get(drawing!);
    return +(((pose?.tx ?? 0) + drawing!.x) / width).toFixed(3);
  };
  const place = +(drawing!.x / width).toFixed(3);
  expect([seen(0), seen(1, 0), seen(1), seen(2, 0), seen(2), seen(3)]).toEqual([null, 1, place, place, null, place]);
});

test.each([
  ['letter by letter', '<p:iterate type="lt"><p:tmPct val="10000"/></p:iterate>', [0, 1, 4, 8]],
  ['word by word', '<p:iterate type="wd"><p:tmAbs val="100"/></p:iterate>', [0, 3, 6, 8]],
  ['at once', '', [0, 8, 8, 8]],
])('text that comes %s is seen as far as it has come', (_how, pace, seen) => {
  const [slide] = openSlide(box(p('One two') + p('so'))).Slides;
  const drawing = slide!.cSld.spTree[0]!;
  addClickEffect(slide!, drawing.getFormatId()!, 'fadeIn');
  const source = slide!.timing!.source.replace(/nodeType="clickEffect"[\s\S]*?<\/p:stCondLst>/, `$&${pace}`);
  const steps = new SlideSteps(slide!, source);
  const lettersAt = (clicks: number, time: number): number => {
    const hidden = steps.hiddenAfter(clicks, time);
    let count = 0;
    if (!hidden.has(drawing))
      drawing.getDocContent()!.CheckRunContent(({ Content }) => {
        count += Content.filter((one) => one.IsText() && !hidden.has(one)).length;
        return false;
      });
    return count;
  };
  expect([lettersAt(0, 0), lettersAt(1, 0), lettersAt(1, 150), lettersAt(1, 1000)]).toEqual(seen);
});

test('ways of files may be curves, closed, and count from point to point', () => {
  const points = pointsOfWay('M 0 0 L 0.1 0 c 0 0.1 0.1 0.1 0.1 0 Z E');
  expect([points.length, points[1], points[13]!.map((one) => +one.toFixed(3)), points.at(-1)]).toEqual([
    15,
    [0.1, 0],
    [0.2, 0],
    [0, 0],
  ]);
});

test('a show that starts over does so until that is undone', () => {
  const presentation = openSlide(box(p('One')));
  presentation.setLoop(true);
  expect(presentation.isLoop()).toBe(true);
  presentation.Document_Undo();
  expect(presentation.isLoop()).toBe(false);
  presentation.Document_Redo();
  expect(presentation.isLoop()).toBe(true);
});
