/*
 * Builds small presentations in memory and checks what a show of them makes of their slides,
 * effects and notes. One group of tests steps a SlideShow forwards and back and reads its index,
 * clicks, text, links and duration. Another writes effects into the timing of a slide, often
 * patches the resulting markup by a text replacement, and hands it to SlideSteps, which answers
 * for a number of clicks and a time in milliseconds what is hidden, moved or painted differently.
 * The shapes of curtains and the points of motion paths are checked directly. The history is
 * global, so tests that make a CPresentation themselves set one for it before they add slides.
 */
import { beforeAll, expect, test, vi } from 'vitest';
import { useFontPack } from '../../../tests/fontPack.ts';
import { box, openSlide, p } from '../../../tests/openedSlide.ts';
import { setHistory } from '../../common/base/globals.ts';
import { CT_Hyperlink } from '../../common/format/CT_Hyperlink.ts';
import { CreateSolidFillRGB } from '../../common/format/fills/createFill.ts';
import type { CGraphics } from '../../common/graphics/canvas/CGraphics.ts';
import { CHistory } from '../../common/history/CHistory.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { docpostype_DrawingObjects } from '../../word/document/elementTypes.ts';
import '../../word/index.ts';
import type { ListDescription } from '../../word/numbering/listDescriptions.ts';
import { CKweSlideTransition } from '../model/CKweSlideTransition.ts';
import { CPresentation } from '../model/CPresentation.ts';
import { CShowPr } from '../model/CShowPr.ts';
import { CTiming } from '../model/CTiming.ts';
import { EffectSequences } from '../timing/EffectSequences.ts';
import { EFFECT_TYPE_MAP } from '../timing/effects.ts';
import { addClickEffect, setTree } from '../timing/slideEffects.ts';
import { areaAt, CurtainPainter } from './curtains.ts';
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
  // A looping show does not report an end, so eight numbers are the limit. Without it the loop
  // would not stop for the row that repeats its range.
  while (!onEnd.mock.calls.length && numbers.length < 8) {
    // A show can be over before onEnd has been called. It is then stepped once more, but no number
    // is noted for it.
    if (!show.isOver) numbers.push(show.index + 1);
    show.next();
  }
  return numbers;
}

/**
 * Both ends count from 1 and belong to the range: range(2, 4) means slides 2, 3 and 4, of which
 * the hidden second drops out, leaving [3, 4].
 */
const range = (start: number, end: number): Partial<CShowPr> => ({
  show: { showAll: null, range: { start, end }, custShow: null },
});

// The third column is an index from 0, the expected numbers count from 1. Index 1 is the hidden
// slide, so the show begins with number 3. A start before the range moves to its first slide, and
// one behind it to its last: index 5 with range(2, 4) gives [4]. A range that matches no slide is
// dropped in favour of the whole show.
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

// The numbers are places in the order before the change, and the show stands at 2 when it happens.
// Moving that slide to the front gives the order 2, 0, 1, 3, so 0, 1 and 3 are still to come. If
// it is removed, the slide that moves up into its place, 3, is seen instead.
test.each<[string, (presentation: CPresentation) => unknown, seen: number, then: number[]]>([
  ['moves the slide', ({ Slides }) => Slides.unshift(...Slides.splice(2, 1)), 2, [0, 1, 3]],
  ['removes it', ({ Slides }) => Slides.splice(2, 1), 3, []],
  ['removes those behind it', ({ Slides }) => Slides.splice(3, 1), 2, []],
  ['adds some', ({ Slides }) => Slides.push(...Slides.splice(0, 1)), 2, [3, 0]],
])('a show goes on with the slide that is seen while another %s', (_name, change, seen, then) => {
  const presentation = new CPresentation();
  setHistory(new CHistory(presentation as never));
  for (let count = 0; count < 4; count++) presentation.addSlide();
  // A copy, because the changes work on the Slides array in place. It keeps the old order, by
  // which the slides are told apart afterwards.
  const slides = presentation.Slides.slice();
  const show = new SlideShow(presentation, 2, { onSlide: () => {}, onEnd: () => {}, onAddress: () => {} });
  change(presentation);
  // The show holds an index, which the change has made stale. This has to run after the change and
  // before the index is read.
  show.followSlides();
  const numbers: number[] = [];
  for (; !show.isOver; show.next()) numbers.push(slides.indexOf(presentation.Slides[show.index]!));
  expect(numbers).toEqual([seen, ...then]);
});

test('a covered slide is what the next step brings back, with its films', () => {
  const presentation = openSlide(box(p('Seen')));
  const show = new SlideShow(presentation, 0, { onSlide: () => {}, onEnd: () => {}, onAddress: () => {} });
  show.toggleCover('black');
  expect([show.cover, show.text]).toEqual(['black', '']);
  // The presentation has a single slide. If this step did more than lift the cover, the show would
  // be over, which is why isOver is checked too.
  show.next();
  expect([show.cover, show.text.trim(), show.isOver]).toEqual([null, 'Seen', false]);
});

test('the presenter reads labels of lists and what stands out in the notes', () => {
  const presentation = openSlide('');
  const [slide] = presentation.Slides;
  const text = presentation.getNotesShape(slide!)!.getDocContent()!;
  presentation.enterContent(text, docpostype_DrawingObjects);
  // Bold is switched on before the letters are entered, so that they take it from the cursor. No
  // text is selected that it could apply to.
  presentation.SwitchText('Bold');
  presentation.EnterText([...'one'].map((letter) => letter.codePointAt(0)!));
  presentation.SetList({ Type: 'number' } as ListDescription);
  expect(notesLinesOf(slide!)).toEqual([
    { label: '1.', level: 0, parts: [{ text: 'one', isBold: true, isItalic: false, isUnderlined: false }] },
  ]);
  // A fraction has no plain letters of its own, so the notes give it as a line of text, with a
  // slash between its two parts, in a part after the bold word.
  presentation.AddMathML('<math><mfrac><mi>a</mi><mi>b</mi></mfrac></math>');
  expect(notesLinesOf(slide!)[0]!.parts.map((part) => part.text)).toEqual(['one', 'a/b']);
});

test('effects bring and take what they speak of, click by click, and going back shows an earlier slide whole', () => {
  const presentation = openSlide(box(p('Question')) + box(p('One') + p('Two')));
  const [slide] = presentation.Slides;
  const [question, answers] = slide!.cSld.spTree;
  const [one, two] = answers!.getDocContent()!.Content;
  // All three effects carry the class of an entrance, even the one that hides the question. What
  // counts is the value set for the visibility: the question is seen from the start because its
  // first effect hides it. An empty range aims at the whole drawing, a paragraph range at that
  // paragraph alone.
  const effect = (drawing: CGraphicObjectBase, nodeType: string, shown: string, range = ''): string =>
    `<p:par><p:cTn id="9" presetID="1" presetClass="entr" nodeType="${nodeType}"><p:childTnLst><p:set><p:cBhvr><p:tgtEl><p:spTgt spid="${drawing.getFormatId()}">${range}</p:spTgt></p:tgtEl><p:attrNameLst><p:attrName>style.visibility</p:attrName></p:attrNameLst></p:cBhvr><p:to><p:strVal val="${shown}"/></p:to></p:set></p:childTnLst></p:cTn></p:par>`;
  const paragraph = (at: number): string => `<p:txEl><p:pRg st="${at}" end="${at}"/></p:txEl>`;
  // Three effects, but two clicks: the third has the type withEffect and runs along with the
  // second. So the click that brings the last answer also takes the question away.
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
  // The show tells how many clicks have been made, and these steps, made from the same timing,
  // tell what is hidden after that many. Together they show the state of the slide on the screen.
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
  // Going back from the end lands on the slide as it was after its last click, with clicks at 2
  // again and not at 0. The next step back then undoes one click.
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
  // The sequence belongs to the question, not to the main one that sequenceOf(null) gives. Its
  // effect therefore waits for a click on that drawing, and makes the drawing count as a link.
  setTree(slide!, sequences.append(sequences.sequenceOf(question!), effect));
  const show = new SlideShow(presentation, 0, { onSlide: () => {}, onEnd: () => {}, onAddress: () => {} });
  const words = (): string[] => show.text.trim().split(/\s+/);
  expect([words(), show.isLink(5, 5), show.isLink(5, 75)]).toEqual([['Ask'], true, false]);
  // A click on the question is followed as a link is, and its result tells that there was
  // something to follow. The step back afterwards takes back this effect, not a step of the main
  // sequence.
  expect(show.follow(5, 5)).toBe(true);
  expect(words()).toEqual(['Ask', 'Answer']);
  show.previous();
  expect(words()).toEqual(['Ask']);
});

// The path takes 2000 ms. An effect that runs by itself stretches the stay to its end, so waits of
// 0 and 1000 both become 2000. With a wait of 0, an effect that needs a click leaves the slide
// without a duration, whereas a wait of 5000 holds even though the click has not come.
test.each([
  ['at once, and waits for a click', 0, 'clickEffect', null],
  ['at once, and moves by itself', 0, 'afterEffect', 2000],
  ['after a second, and moves by itself', 1000, 'afterEffect', 2000],
  ['after five seconds, and waits for a click', 5000, 'clickEffect', 5000],
])('a slide that is to give way %s', (_when, time, nodeType, duration) => {
  const presentation = openSlide(box(p('One')));
  const [slide] = presentation.Slides;
  const timing = { SlideAdvanceAfter: true, SlideAdvanceDuration: time };
  slide!.applyTransition(Object.assign(new CKweSlideTransition(), timing));
  const sequences = new EffectSequences('');
  const drawing = slide!.cSld.spTree[0]!.getFormatId()!;
  const effect = sequences.createEffect(drawing, EFFECT_TYPE_MAP['pathDown']!, nodeType);
  setTree(slide!, sequences.append(sequences.sequenceOf(null), effect));
  const show = new SlideShow(presentation, 0, { onSlide: () => {}, onEnd: () => {}, onAddress: () => {} });
  expect(show.duration).toBe(duration);
});

// The film lasts 3000 ms and the slide is to wait 1000, so the film decides. With numSld="999" the
// medium plays on over the following slides, and the slide need not wait for it.
test.each([
  ['a film that it plays is over', '', 3000],
  ['its own time is over, while music goes on', ' numSld="999"', 1000],
])('a slide gives way once %s', (_what, settings, duration) => {
  const presentation = openSlide(box(p('One')));
  const [slide] = presentation.Slides;
  const timing = { SlideAdvanceAfter: true, SlideAdvanceDuration: 1000 };
  slide!.applyTransition(Object.assign(new CKweSlideTransition(), timing));
  const Image = { width: 160, height: 90 } as HTMLImageElement;
  presentation.AddMedia({ name: 'film.mp4', isVideo: true, picture: '' }, { Image, src: 'film.png' });
  const target = `<p:tgtEl><p:spTgt spid="${slide!.cSld.spTree.at(-1)!.getFormatId()}"/></p:tgtEl>`;
  // The attribute goes into the media node that AddMedia has just written to the timing; $& puts
  // the matched start of the tag back in front of it.
  const sequences = new EffectSequences(slide!.timing!.source.replace('<p:cMediaNode', `$&${settings}`));
  const text = `<p:par><p:cTn id="9" presetID="1" presetClass="mediacall" fill="hold" nodeType="afterEffect"><p:stCondLst><p:cond delay="0"/></p:stCondLst><p:childTnLst><p:cmd type="call" cmd="playFrom(0.0)"><p:cBhvr><p:cTn id="10" dur="3000" fill="hold"/>${target}</p:cBhvr></p:cmd></p:childTnLst></p:cTn></p:par>`;
  // The effect made here is kept except for its markup, which is replaced by the command that
  // plays the film. That is why a fade and the number 1 can serve as a pattern.
  const effect = { ...sequences.createEffect(1, EFFECT_TYPE_MAP['fadeIn']!, 'afterEffect'), text };
  setTree(slide!, sequences.append(sequences.sequenceOf(null), effect));
  const show = new SlideShow(presentation, 0, { onSlide: () => {}, onEnd: () => {}, onAddress: () => {} });
  expect(show.duration).toBe(duration);
});

test('a link is where its drawing has gone', () => {
  const presentation = openSlide(box(p('On'), { place: [0, 0, 100, 50] }));
  const [slide] = presentation.Slides;
  const [drawing] = slide!.cSld.spTree;
  drawing!.getCNvProps()!.setHlinkClick(Object.assign(new CT_Hyperlink(), { id: 'https://a.example' }));
  addClickEffect(slide!, drawing!.getFormatId()!, 'pathDown');
  const show = new SlideShow(presentation, 0, { onSlide: () => {}, onEnd: () => {}, onAddress: () => {} });
  // The path leads a quarter of the slide's height down. A point 5 below the top edge is hit
  // before the click, and the same point moved by that quarter after it.
  const below = slide!.getSize().height / 4;
  const linked = (): boolean[] => [5, below + 5].map((y) => show.isLink(5, y));
  expect(linked()).toEqual([true, false]);
  show.next();
  expect(linked()).toEqual([false, true]);
});

test('a film that is to start with a click takes one', () => {
  const [slide] = openSlide(box(p('Film'))).Slides;
  const drawing = slide!.cSld.spTree[0]!.getFormatId()!;
  addClickEffect(slide!, drawing, 'fadeIn');
  const start = `<p:cmd type="call" cmd="playFrom(0.0)"><p:cBhvr><p:tgtEl><p:spTgt spid="${drawing}"/></p:tgtEl></p:cBhvr></p:cmd>`;
  // The fade is exchanged for a command to play, while the click node around it stays. The s flag
  // lets the dot run over line breaks between the two tags.
  const source = slide!.timing!.source.replace(/<p:set>.*<\/p:animEffect>/s, start);
  const steps = new SlideSteps(slide!, source);
  expect([steps.count, steps.callsAfter(0), steps.callsAfter(1)]).toEqual([
    1,
    [],
    [{ drawing, command: 'play', end: 0 }],
  ]);
});

test('nobody sees the picture of a sound that plays in the background', () => {
  const [slide] = openSlide(box(p('Sound')) + box(p('Text'))).Slides;
  const [sound] = slide!.cSld.spTree;
  const node = `<p:cMediaNode showWhenStopped="0"><p:cTn id="9"/><p:tgtEl><p:spTgt spid="${sound!.getFormatId()}"/></p:tgtEl></p:cMediaNode>`;
  // The same node stands once in an audio and once in a video element. With showWhenStopped="0"
  // the picture of the sound is hidden from the start, but that of the film stays.
  const hidden = ['audio', 'video'].map((kind) => {
    slide!.timing = new CTiming(`<p:timing><p:tnLst><p:${kind}>${node}</p:${kind}></p:tnLst></p:timing>`);
    return [...new SlideSteps(slide!, slide!.timing.source).hiddenAfter(0)];
  });
  expect(hidden).toEqual([[sound], []]);
});

// The way is measured at the middle of the drawing, which neither growing nor turning moves. A
// full turn ends with the scale it began with, [1, 1]; only the first row keeps a larger one. The
// down path ends at 0.25 of the slide's height.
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
  expect([steps.count, steps.motionTimeOf(1), steps.motionTimeOf(2)]).toEqual([2, 2000, 500]);
  const { height } = slide!.getSize();
  const middle = [drawing!.x + drawing!.extX / 2, drawing!.y + drawing!.extY / 2] as const;
  const placeAt = (clicks: number, time: number): number[] => {
    const pose = steps.posesAfter(clicks, time).get(drawing!);
    const [x, y] = pose ? [pose.TransformPointX(...middle), pose.TransformPointY(...middle)] : middle;
    // Adding 0 turns a negative zero from the rounding into a plain one, since toEqual tells the
    // two apart.
    return [x - middle[0], (y - middle[1]) / height].map((one) => +one.toFixed(3) + 0);
  };
  // Halfway through the 2000 ms the drawing has gone half its way. At the start of the second
  // click it still stands at the end of the first motion, so poses carry over from one click to
  // the next.
  expect([placeAt(0, 0), placeAt(1, 0), placeAt(1, 1000), placeAt(2, 0)]).toEqual([
    [0, 0],
    [0, 0],
    way.map((one) => one! / 2),
    way,
  ]);
  // An infinite time stands for the end of whatever the click has started.
  const pose = steps.posesAfter(1, Number.POSITIVE_INFINITY).get(drawing!)!;
  expect([pose.sx, pose.sy].map((one) => +one.toFixed(3))).toEqual(scale);
});

/** Shows what an animation of other programs does with one click: which boxes are seen, and how far the second has gone. */
function effectsAt(ofPath: string, later = 'withEffect'): (time: number, clicks?: number) => number[] {
  const presentation = openSlide(box(p('One')) + box(p('Two')));
  const [slide] = presentation.Slides;
  const [first, second] = slide!.cSld.spTree;
  const sequences = new EffectSequences('');
  const sequence = sequences.sequenceOf(null);
  // The first click fades the first box in, and brings and moves the second. The second click
  // fades the first box out, which gives the motion of the second box a later step to outlast.
  for (const [drawing, type, nodeType] of [
    [first!, 'fadeIn', 'clickEffect'],
    [second!, 'pathDown', later],
    [second!, 'fadeIn', 'withEffect'],
    [first!, 'fadeOut', 'clickEffect'],
  ] as const)
    sequence.effects.push(sequences.createEffect(drawing.getFormatId()!, EFFECT_TYPE_MAP[type]!, nodeType));
  // The extra attributes go to the first path effect, the one way in the tree, so the fades keep
  // their own timing.
  const source = sequences.buildTree(sequence).replace('presetClass="path"', `$& ${ofPath}`);
  const steps = new SlideSteps(slide!, source);
  const { height } = slide!.getSize();
  return (time, clicks = 1) => {
    const hidden = steps.hiddenAfter(clicks, time);
    const down = steps.posesAfter(clicks, time).get(second!)?.ty ?? 0;
    return [Number(!hidden.has(first!)), Number(!hidden.has(second!)), +(down / height).toFixed(3)];
  };
}
// Each moment gives whether the first and second box are seen and how far the second has gone. The
// path runs 2000 ms to 0.25. After a fade of 500 ms it starts at 500, so at 1500 it is halfway:
// 0.125. Running back, it is halfway again at 3000. A repeatCount of 2000 means two rounds, as it
// counts in thousandths. Without end, 9000 is 1000 into the fifth round.
test.each([
  ['at once', '', 'withEffect', { 1000: [1, 1, 0.125], 9000: [1, 1, 0.25] }],
  ['after another', '', 'afterEffect', { 400: [1, 0, 0], 500: [1, 1, 0], 1500: [1, 1, 0.125] }],
  ['there and back', 'autoRev="1"', 'withEffect', { 3000: [1, 1, 0.125], 9000: [1, 1, 0] }],
  ['twice', 'repeatCount="2000"', 'withEffect', { 3000: [1, 1, 0.125], 9000: [1, 1, 0.25] }],
  ['for ever', 'repeatCount="indefinite"', 'withEffect', { 9000: [1, 1, 0.125] }],
])('what comes and moves %s does so in its time', (_how, attributes, later, moments) => {
  const seen = effectsAt(attributes, later);
  expect(Object.fromEntries(Object.keys(moments).map((time) => [time, seen(Number(time))]))).toEqual(moments);
});

test('what moves for ever does not stand still when more comes', () => {
  const seen = effectsAt('repeatCount="indefinite"');
  // One second after the second click the first box has faded out, and the second is in the middle
  // of a round, not held at 0 or at 0.25.
  expect(seen(1000, 2)).toEqual([0, 1, 0.125]);
});

test('of a text whose paragraphs fly in, only these move, and it takes no click for a ground that it has not', () => {
  const [slide] = openSlide(box(p('One') + p('Two'))).Slides;
  const [text] = slide!.cSld.spTree;
  const drawing = text!.getFormatId()!;
  // The first paragraph gets two effects so that one of them can be turned into an effect on the
  // ground of the box below. The match runs from the first effect up to where the next one starts,
  // so the others keep their paragraphs.
  for (const place of [0, 0, 1]) addClickEffect(slide!, drawing, 'flyRightIn', place);
  const source = slide!.timing!.source.replace(
    /(<p:cTn id="\d+" presetID[\s\S]*?)(?=<p:cTn id="\d+" presetID)/,
    (first) => first.replace(/<p:txEl>.*?<\/p:txEl>/g, '<p:bg/>'),
  );
  const steps = new SlideSteps(slide!, source);
  const { width } = slide!.getSize();
  const [one] = text!.getDocContent()!.Content;
  // Three click effects leave two clicks. The pose belongs to the paragraph, not to the box, so
  // the box itself stays where it is.
  expect([steps.count, ...steps.posesAfter(1, 0).keys()]).toEqual([2, one]);
  // At the start the paragraph is moved so far to the right that it begins beyond the slide's
  // edge; after 500 ms its shift is 0.
  expect(steps.posesAfter(1, 0).get(one!)!.tx).toBeGreaterThan(width - text!.x - text!.extX / 2);
  expect(steps.posesAfter(1, 500).get(one!)!.tx).toBe(0);
});

test('neither the blank line between two verses nor what has gone into a group takes a click', () => {
  const [slide] = openSlide(box(p('One') + p('') + p('Two'))).Slides;
  const [text] = slide!.cSld.spTree;
  // Four effects are added in all, for three paragraphs and for a drawing number that the slide
  // does not hold. Those for the empty paragraph and for the missing drawing fall away, which
  // leaves two clicks. After the first of these, the last paragraph alone is hidden.
  for (const place of [0, 1, 2]) addClickEffect(slide!, text!.getFormatId()!, 'fadeIn', place);
  const elsewhere = 99;
  addClickEffect(slide!, elsewhere, 'fadeIn');
  const steps = new SlideSteps(slide!, slide!.timing!.source);
  const [, , two] = text!.getDocContent()!.Content;
  expect([steps.count, ...steps.hiddenAfter(1)]).toEqual([2, two]);
});

test('what fades in after a while does so from then on, and in a fade out it is seen to its end', () => {
  const [slide] = openSlide(box(p('One'))).Slides;
  const [drawing] = slide!.cSld.spTree;
  for (const name of ['fadeIn', 'fadeOut']) addClickEffect(slide!, drawing!.getFormatId()!, name);
  // The delay is changed in the entrance alone, so the fade lasts from 1000 to 1500 ms. At 1250
  // half of it is done, and at 999 the drawing is still hidden.
  const source = slide!.timing!.source.replace(/(presetClass="entr"[^>]*><p:stCondLst><p:cond delay=)"0"/, '$1"1000"');
  const steps = new SlideSteps(slide!, source);
  const shareAt = (clicks: number, time: number): number | null => {
    if (steps.hiddenAfter(clicks, time).has(drawing!)) return null;
    let shown = 1;
    const curtains = {
      paint: (...[, , , { isComing }, share]: Parameters<CurtainPainter['paint']>) => {
        shown = isComing ? share : 1 - share;
      },
    } as CurtainPainter;
    steps.stagesAfter(clicks, time, [], {} as CGraphics, curtains).get(drawing!)?.(() => {});
    return shown;
  };
  expect([0, 999, 1250, 1500].map((time) => shareAt(1, time))).toEqual([null, null, 0.5, 1]);
  expect([0, 250, 500].map((time) => shareAt(2, time))).toEqual([1, 0.5, null]);
});

// The effect takes 2000 ms, so the third column is the colour at 1000. Red to blue gives [128, 0,
// 128]. The hue is counted in 60000ths of a degree, so 7200000 turns red by 120 degrees to green;
// halfway the channels are mixed, [128, 128, 0], not the hue. A change of the outline leaves the
// fill red.
test.each([
  ['fillcolor', '<p:to><a:srgbClr val="0000FF"/></p:to>', [128, 0, 128], [0, 0, 255]],
  ['fillcolor', '<p:by><p:hsl h="7200000" s="0" l="0"/></p:by>', [128, 128, 0], [0, 255, 0]],
  ['stroke.color', '<p:to><a:srgbClr val="0000FF"/></p:to>', [255, 0, 0], [255, 0, 0]],
])('an effect on %s changes that color alone, and it stays: %s', (name, value, half, end) => {
  const [slide] = openSlide(box(p('One'))).Slides;
  const [drawing] = slide!.cSld.spTree;
  drawing!.recalculate();
  // The fill is set after the recalculation, so that nothing worked out there replaces it.
  drawing!.brush = CreateSolidFillRGB(255, 0, 0);
  addClickEffect(slide!, drawing!.getFormatId()!, 'spin');
  const source = slide!
    .timing!.source.replace(/<p:animRot[^>]*>([\s\S]*?)<\/p:animRot>/, `<p:animClr clrSpc="rgb">$1${value}</p:animClr>`)
    .replace('<p:attrName>r<', `<p:attrName>${name}<`);
  const steps = new SlideSteps(slide!, source);
  const colorAt = (time: number): number[] => {
    let color: number[] = [];
    const note = (): void => {
      const { R, G, B } = drawing!.brush!.getRGBAColor();
      color = [R, G, B];
    };
    const stage = steps.stagesAfter(1, time, [], {} as CGraphics, {} as CurtainPainter).get(drawing!);
    // The changed fill is in place just while the stage draws. The colour is therefore read within
    // the callback, and the last check of this test finds the drawing's own red again.
    if (stage) stage(note);
    else note();
    return color;
  };
  expect([colorAt(0), colorAt(1000), colorAt(2000)]).toEqual([[255, 0, 0], half, end]);
  expect(drawing!.brush!.getRGBAColor().R).toBe(255);
});

test('what is to go with the next click is there until then', () => {
  const [slide] = openSlide(box(p('One')) + box(p('Two'))).Slides;
  const [one, two] = slide!.cSld.spTree;
  for (const drawing of [one!, two!]) addClickEffect(slide!, drawing.getFormatId()!, 'appear');
  const later = `<p:subTnLst><p:set><p:cBhvr><p:cTn dur="1" masterRel="nextClick"/><p:tgtEl><p:spTgt spid="${one!.getFormatId()}"/></p:tgtEl><p:attrNameLst><p:attrName>style.visibility</p:attrName></p:attrNameLst></p:cBhvr><p:to><p:strVal val="hidden"/></p:to></p:set></p:subTnLst>`;
  // A text pattern replaces its first match alone, so just the first drawing gets the follow-up.
  // It comes with click 1 and is gone with click 2, when the second one appears.
  const source = slide!.timing!.source.replace('</p:set></p:childTnLst>', `$&${later}`);
  const steps = new SlideSteps(slide!, source);
  expect([0, 1, 2].map((clicks) => [...steps.hiddenAfter(clicks)])).toEqual([[one, two], [two], [one]]);
});

test.each([
  'wipe(left)',
  'wipe(down)',
  'blinds(horizontal)',
  'checkerboard(across)',
  'checkerboard(down)',
  'randombar(vertical)',
  'dissolve',
  'strips(downLeft)',
  'wedge',
  'wheel(4)',
  'box(in)',
  'box(out)',
  'circle(in)',
  'diamond(out)',
  'plus(in)',
  'barn(inVertical)',
])('%s brings more and more, and in the end all', (filter) => {
  // A grid of 30 by 30 points in the unit square. The offsets 0.48 and 0.52 keep them off the
  // diagonals and off lines at round fractions, where it would be unclear on which side a point
  // lies.
  const places = Array.from({ length: 900 }, (_, at) => [((at % 30) + 0.48) / 30, (Math.floor(at / 30) + 0.52) / 30]);
  const coverAt = (share: number): number => {
    // Each edge that crosses the height of the point to its right flips the answer; at(-1) closes
    // the outline with the last point. A level edge fails the first test, so the division is not
    // by zero. A point is covered when it lies in an odd number of outlines, so an outline within
    // another one cuts a hole.
    const isIn = ([x, y]: number[]): boolean =>
      areaAt(filter, share)!.filter((points) =>
        points.reduce((isInside, [x1, y1], at) => {
          const [x2, y2] = points.at(at - 1)!;
          return y1 > y! !== y2 > y! && x! < ((x2 - x1) * (y! - y1)) / (y2 - y1) + x1 ? !isInside : isInside;
        }, false),
      ).length %
        2 ===
      1;
    return places.filter(isIn).length / places.length;
  };
  // The bounds are wide, as the filters grow at different speeds: they rule out one that jumps or
  // stands still. At a share of 1 all 900 points must be covered, without gaps between the pieces.
  const [start, early, late, end] = [0.001, 0.3, 0.7, 1].map(coverAt);
  expect(start).toBeLessThan(0.05);
  expect(early).toBeGreaterThan(0.05);
  expect(late! - early!).toBeGreaterThan(0.2);
  expect(late).toBeLessThan(0.98);
  expect(end).toBe(1);
});

test('ways that a file makes up are none, and none takes for ever', () => {
  // Every plain object has a property of this name, so a careless lookup by the name from the file
  // would find something that is no filter.
  expect(areaAt('constructor(left)', 0.5)).toBeNull();
  // The number of spokes comes from the file. It must be bounded, or a billion outlines would be
  // built for each frame.
  expect(areaAt('wheel(1e9)', 0.5)!.length).toBeLessThan(100);
});

test('what flies in or out is seen on its way, and stands in its place afterwards', () => {
  const presentation = openSlide(box(p('One')));
  const [slide] = presentation.Slides;
  const [drawing] = slide!.cSld.spTree;
  for (const name of ['flyRightIn', 'flyRightOut', 'fadeIn']) addClickEffect(slide!, drawing!.getFormatId()!, name);
  const steps = new SlideSteps(slide!, slide!.timing!.source);
  const { width } = slide!.getSize();
  // Gives the left edge as a share of the slide's width, or null while hidden. A value of 1 means
  // that the drawing stands just beyond the right edge. After it has flown out, the third click
  // fades it in at its own place, so the shift of the way out does not remain.
  const seen = (clicks: number, time?: number): number | null => {
    if (steps.hiddenAfter(clicks, time).has(drawing!)) return null;
    const pose = steps.posesAfter(clicks, time ?? Number.POSITIVE_INFINITY).get(drawing!);
    return +(((pose?.tx ?? 0) + drawing!.x) / width).toFixed(3);
  };
  const place = +(drawing!.x / width).toFixed(3);
  expect([seen(0), seen(1, 0), seen(1), seen(2, 0), seen(2), seen(3)]).toEqual([null, 1, place, place, null, place]);
});

// The text has eight letters; blanks are not counted and take no turn. A fade takes 500 ms, and
// 10000 means 10 percent, so a letter starts every 50 ms: at 150 four have begun. Word by word
// with 100 ms between them, two words have begun by then, which makes six letters.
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
        // Returning false lets the walk go on to the next run, so the letters of both paragraphs
        // are counted.
        return false;
      });
    return count;
  };
  expect([lettersAt(0, 0), lettersAt(1, 0), lettersAt(1, 150), lettersAt(1, 1000)]).toEqual(seen);
});

test('letters that come or go one after the other each fade in their own time', () => {
  const [slide] = openSlide(box(p('One'))).Slides;
  const drawing = slide!.cSld.spTree[0]!;
  for (const name of ['fadeIn', 'fadeOut']) addClickEffect(slide!, drawing.getFormatId()!, name);
  // 40 percent of 500 ms puts 200 ms between the letters, which start at 0, 200 and 400. At 500
  // the first is done, the second has had 300 of its 500 ms, 0.6, and the third 100, 0.2. The last
  // one ends at 900, which is the motion time of the click.
  const pace = '<p:iterate type="lt"><p:tmPct val="40000"/></p:iterate>';
  const source = slide!.timing!.source.replace(/nodeType="clickEffect"[\s\S]*?<\/p:stCondLst>/g, `$&${pace}`);
  const steps = new SlideSteps(slide!, source);
  const strengthsAt = (clicks: number, time: number): number[] => {
    let strength = 1;
    const graphics = { put_GlobalAlpha: (_: boolean, alpha: number) => (strength *= alpha), globalAlpha: 1 };
    const given = [[], graphics as unknown as CGraphics, new CurtainPainter()] as const;
    const stages = steps.letterStagesAfter(clicks, time, ...given);
    const hidden = steps.hiddenAfter(clicks, time);
    const strengths: number[] = [];
    drawing.getDocContent()!.CheckRunContent(({ Content }) => {
      for (const letter of Content.filter((one) => one.IsText())) {
        strength = 1;
        // The strength is read while the stage draws, as the product of the alphas it has set. A
        // letter without a stage counts as 0 or 1, by whether it or its drawing is hidden.
        stages.get(letter)?.(() => strengths.push(strength), { x: 0, y: 0, w: 1, h: 1 });
        if (!stages.has(letter)) strengths.push(hidden.has(letter) || hidden.has(drawing) ? 0 : 1);
      }
      return false;
    });
    return strengths.map((one) => +one.toFixed(2));
  };
  expect([250, 500, 900].map((time) => strengthsAt(1, time))).toEqual([
    [0.5, 0.1, 0],
    [1, 0.6, 0.2],
    [1, 1, 1],
  ]);
  expect([250, 900].map((time) => strengthsAt(2, time))).toEqual([
    [0.5, 0.9, 1],
    [0, 0, 0],
  ]);
  expect([1, 2].map((clicks) => steps.motionTimeOf(clicks))).toEqual([900, 900]);
});

test('ways of files may be curves, closed, and count from point to point', () => {
  // The small c counts from the point reached, so the curve ends at 0.1 + 0.1 = 0.2. It is broken
  // into 12 points, which follow the start and the end of the line and put its end at index 13. Z
  // adds the start again as the fifteenth point.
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
  // The setting is one step of the history, so a single undo takes it back and a single redo
  // restores it.
  presentation.Document_Undo();
  expect(presentation.isLoop()).toBe(false);
  presentation.Document_Redo();
  expect(presentation.isLoop()).toBe(true);
});
