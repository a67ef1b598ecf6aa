/*
 * Runs click effects on opened slides and checks them by what a show hides after a number of
 * clicks, mostly not by the text of the tree. Effects are made with addClickEffect or through
 * slideEffectsApi mixed into a plain object. Text is then changed by presentation commands, after
 * which the paragraph ranges in the timing must have followed. Transitions and the event about
 * lost animations are tested with the same kind of stand-alone api object.
 */
import { beforeAll, expect, test, vi } from 'vitest';
import { useFontPack } from '../../../tests/fontPack.ts';
import { box, openSlide, p } from '../../../tests/openedSlide.ts';
import type { CDocumentContent } from '../../word/content/CDocumentContent.ts';
import { docpostype_DrawingObjects } from '../../word/document/elementTypes.ts';
import type { Paragraph } from '../../word/paragraph/Paragraph.ts';
import type { kwe_slides_api } from '../api/kwe_slides_api.ts';
import { slideEffectsApi } from '../api/slideEffectsApi.ts';
import { CKweSlideTransition } from '../model/CKweSlideTransition.ts';
import type { Slide } from '../model/Slide.ts';
import { SlideSteps } from '../show/SlideSteps.ts';
import { addClickEffect, removeEffects, setTree } from './slideEffects.ts';

beforeAll(useFontPack);

/** What is seen of a text after each click. */
function seenIn(slide: Slide, text: CDocumentContent): string[] {
  // The steps are read from the present timing at each call, so a helper kept across edits still
  // sees the latest tree. With n clicks the result has n + 1 entries, the first being what stands
  // there before any click.
  const steps = new SlideSteps(slide, slide.timing!.source);
  return Array.from({ length: steps.count + 1 }, (_, clicks) => {
    const hidden = steps.hiddenAfter(clicks);
    return text.Content.map((one) => (hidden.has(one) ? '' : (one as Paragraph).GetText().trim()))
      .join(' ')
      .trim();
  });
}

test('drawings and paragraphs come one after the other, and without the last of them nothing is left in the file', () => {
  const [slide] = openSlide(box(p('Question')) + box(p('One') + p('Two'))).Slides;
  const [question, answers] = slide!.cSld.spTree;
  const [first, second] = [question!, answers!].map((drawing) => drawing.getFormatId()!) as [number, number];
  const [, two] = answers!.getDocContent()!.Content;
  const seenLater = (): unknown[] => {
    const steps = new SlideSteps(slide!, slide!.timing!.source);
    return Array.from({ length: steps.count }, (_, clicks) => [...steps.hiddenAfter(clicks)]);
  };
  addClickEffect(slide!, first, 'fadeIn');
  addClickEffect(slide!, second, 'appear', 1);
  // Just the states before each click are listed, so the last one, with nothing hidden, is
  // missing. Paragraph 1 is Two; One has no effect and is seen from the start.
  expect(seenLater()).toEqual([[question, two], [two]]);
  removeEffects(slide!, first);
  expect(seenLater()).toEqual([[two]]);
  removeEffects(slide!, second);
  // With its last effect gone the main sequence is empty; setTree cuts it out, finds no steps left
  // and sets the timing to null.
  expect(slide!.timing).toBe(null);
});

test('paragraphs that come one by one go on to do so where others come or go, and new ones join them', () => {
  const presentation = openSlide(box(p('One') + p('Two') + p('Three')));
  const [slide] = presentation.Slides;
  const [drawing] = slide!.cSld.spTree;
  const text = drawing!.getDocContent()!;
  for (const place of [0, 1, 2]) addClickEffect(slide!, drawing!.getFormatId()!, 'appear', place);
  const seen = (): string[] => seenIn(slide!, text);
  const atFirst = ['', 'One', 'One Two', 'One Two Three'];
  expect(seen()).toEqual(atFirst);
  presentation.enterContent(text, docpostype_DrawingObjects);
  presentation.onTarget('MoveCursorToStartPos', false);
  presentation.onTarget('MoveCursorToEndOfLine', false);
  presentation.AddNewParagraph();
  presentation.EnterText('New');
  // The new paragraph has place 1, so Two and Three move to 2 and 3, and the effect of place 0 is
  // copied behind itself for place 1. That gives New a click of its own.
  expect(seen()).toEqual(['', 'One', 'One New', 'One New Two', 'One New Two Three']);
  // One undo takes back the entered text and one the paragraph; the effects have to return along
  // with them.
  presentation.Document_Undo();
  presentation.Document_Undo();
  expect(seen()).toEqual(atFirst);
  // One had place 0 and nothing replaces it, as what stands there now is the old Two. Its effect
  // is dropped, and the ranges 1 and 2 become 0 and 1.
  presentation.edit(0, () => text.Internal_Content_Remove(0, 1));
  expect(seen()).toEqual(['', 'Two', 'Two Three']);
});

test('lines that replace others come one by one as those did, whatever the first one does', () => {
  const presentation = openSlide(box(p('One') + p('Two') + p('Three')) + box(p('A') + p('B') + p('C')));
  const [slide] = presentation.Slides;
  const [drawing, others] = slide!.cSld.spTree;
  const text = drawing!.getDocContent()!;
  for (const place of [1, 2]) addClickEffect(slide!, drawing!.getFormatId()!, 'appear', place);
  // Removing and adding belong in one edit: the new lines can take over the places of the old ones
  // only if both are seen together. A removal by itself would drop the effects.
  presentation.edit(0, () => {
    text.Internal_Content_Remove(1, 2);
    for (const [at, one] of others!.getDocContent()!.Content.entries())
      text.Internal_Content_Add(at + 1, one.Copy(text));
  });
  // A and B take over places 1 and 2 with their effects. C, at place 3, has no forerunner and gets
  // a copy of the effect before it, while One stays without any.
  expect(seenIn(slide!, text)).toEqual(['One', 'One A', 'One A B', 'One A B C']);
});

test('a paragraph behind several that come together comes with them', () => {
  const presentation = openSlide(box(p('One') + p('Two') + p('Three')));
  const [slide] = presentation.Slides;
  const text = slide!.cSld.spTree[0]!.getDocContent()!;
  for (const place of [0, 2]) addClickEffect(slide!, slide!.cSld.spTree[0]!.getFormatId()!, 'appear', place);
  // addClickEffect writes ranges of a single paragraph, so the group is made by widening the first
  // range in the text from 0–0 to 0–1.
  setTree(slide!, slide!.timing!.source.replaceAll('st="0" end="0"', 'st="0" end="1"'));
  presentation.edit(0, () => text.Internal_Content_Add(2, text.Content[0]!.Copy(text)));
  // The copy lands at place 2, right behind the end of range 0–1, which grows to 0–2 instead of
  // getting another click. Three moves from 2 to 3 and keeps its own.
  expect(seenIn(slide!, text)).toEqual(['', 'One Two One', 'One Two One Three']);
});

test('the paragraphs of a copied slide come one by one, too', () => {
  const presentation = openSlide(box(p('One') + p('Two') + p('Three')));
  const [slide] = presentation.Slides;
  for (const place of [0, 1, 2]) addClickEffect(slide!, slide!.cSld.spTree[0]!.getFormatId()!, 'appear', place);
  presentation.duplicateSlide(0);
  const copy = presentation.Slides[1]!;
  // None of the earlier paragraphs is in a text that came as a whole, so its present ones are
  // taken as the earlier ones and the ranges stay.
  expect(new SlideSteps(copy, copy.timing!.source).count).toBe(3);
});

test('a slide without a transition says nothing of it, and one that gets another keeps its time', () => {
  const presentation = openSlide('');
  const [slide] = presentation.Slides;
  const api = Object.assign(
    { presentation, getChosenSlides: () => [slide] },
    slideEffectsApi,
  ) as unknown as kwe_slides_api;
  api.kwe_setTransitionForAll();
  expect(slide!.transition).toBe(null);
  api.kwe_setTransition('p:fade');
  api.kwe_setTransition(null);
  expect(slide!.transition).toBe(null);
  // Once the slide advances by itself, taking the effect away may not clear the transition as it
  // did above, or the time would be lost with it.
  slide!.applyTransition(
    Object.assign(new CKweSlideTransition(), { SlideAdvanceAfter: true, SlideAdvanceDuration: 5 }),
  );
  api.kwe_setTransition('p:push');
  api.kwe_setTransition(null);
  expect(slide!.transition).toMatchObject({ SlideAdvanceAfter: true, SlideAdvanceDuration: 5 });
  // A show in a shop's window runs by itself.
  presentation.addSlide();
  // The time is given in seconds and kept in milliseconds: 3 becomes 3000, on the added slide as
  // well.
  api.kwe_setSlideTime(3);
  api.kwe_setSlideTimeForAll();
  expect(presentation.Slides.map(({ transition }) => transition?.SlideAdvanceDuration)).toEqual([3000, 3000]);
});

test('a drawing comes once, whatever was chosen before, and goes as well', () => {
  const presentation = openSlide(box(p('One') + p('Two')));
  const [slide] = presentation.Slides;
  const { spTree } = slide!.cSld;
  const getDrawingsToAnimate = () => [slide, spTree];
  // The own getDrawingsToAnimate comes last, so it wins over one of the same name in
  // slideEffectsApi.
  const api = Object.assign({ presentation }, slideEffectsApi, { getDrawingsToAnimate }) as unknown as kwe_slides_api;
  const clicks = (): number => new SlideSteps(slide!, slide!.timing!.source).count;
  // Each row goes on from the slide the former one left. By paragraphs, two lines need 2 clicks in
  // place of 1, and going adds a third. Coming at once then replaces those two and stands behind
  // going, which leaves 2.
  for (const [animation, all, count] of [
    ['come', ['come'], 1],
    ['come', ['come'], 1],
    ['comeByParagraph', ['comeByParagraph'], 2],
    ['go', ['comeByParagraph', 'go'], 3],
    ['come', ['go', 'come'], 2],
  ] as const) {
    api.kwe_animate(animation);
    expect([api.kwe_getAnimations(), clicks()]).toEqual([all, count]);
    // Other programs read there that the text comes in parts.
    expect(slide!.timing!.source.includes('build="p"')).toBe(all.some((one) => one === 'comeByParagraph'));
  }
});

test('who groups drawings that come with a click hears that their group does not', () => {
  const presentation = openSlide(box(p('Moon')) + box(p('Moon and stars')));
  const [slide] = presentation.Slides;
  const [drawing, group] = slide!.cSld.spTree;
  let selected = drawing;
  const sendEvent = vi.fn();
  // The selection is read at each call, so the callbacks below can change it between the look
  // before and the look after.
  const getDrawingsToAnimate = () => [slide, [selected]];
  const own = { presentation, sendEvent };
  const api = Object.assign(own, slideEffectsApi, { getDrawingsToAnimate }) as unknown as kwe_slides_api;
  api.kwe_animate('come');
  api.tellLostAnimations(() => (selected = group));
  expect(sendEvent).toHaveBeenCalledTimes(1);
  // Going back from the group, which has no effects, to the drawing loses nothing, so the count
  // stays at 1.
  api.tellLostAnimations(() => (selected = drawing));
  expect(sendEvent).toHaveBeenCalledTimes(1);
});
