import { beforeAll, expect, test } from 'vitest';
import { useFontPack } from '../../../tests/fontPack.ts';
import { box, openSlide, p } from '../../../tests/openedSlide.ts';
import { docpostype_DrawingObjects } from '../../word/document/elementTypes.ts';
import type { Paragraph } from '../../word/paragraph/Paragraph.ts';
import type { kwe_slides_api } from '../api/kwe_slides_api.ts';
import { slideEffectsApi } from '../api/slideEffectsApi.ts';
import { CKweSlideTransition } from '../model/CKweSlideTransition.ts';
import { SlideSteps } from '../show/SlideSteps.ts';
import { addClickEffect, removeEffects } from './slideEffects.ts';

beforeAll(useFontPack);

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
  expect(seenLater()).toEqual([[question, two], [two]]);
  removeEffects(slide!, first);
  expect(seenLater()).toEqual([[two]]);
  removeEffects(slide!, second);
  expect(slide!.timing).toBe(null);
});

test('paragraphs that come one by one go on to do so where others come or go, and new ones join them', () => {
  const presentation = openSlide(box(p('One') + p('Two') + p('Three')));
  const [slide] = presentation.Slides;
  const [drawing] = slide!.cSld.spTree;
  const text = drawing!.getDocContent()!;
  for (const place of [0, 1, 2]) addClickEffect(slide!, drawing!.getFormatId()!, 'appear', place);
  /** What is seen after each click. */
  const seen = (): string[] => {
    const steps = new SlideSteps(slide!, slide!.timing!.source);
    return Array.from({ length: steps.count + 1 }, (_, clicks) => {
      const hidden = steps.hiddenAfter(clicks);
      return text.Content.map((one) => (hidden.has(one) ? '' : (one as Paragraph).GetText().trim()))
        .join(' ')
        .trim();
    });
  };
  const atFirst = ['', 'One', 'One Two', 'One Two Three'];
  expect(seen()).toEqual(atFirst);
  presentation.enterContent(text, docpostype_DrawingObjects);
  presentation.onTarget('MoveCursorToStartPos', false);
  presentation.onTarget('MoveCursorToEndOfLine', false);
  presentation.AddNewParagraph();
  presentation.EnterText('New');
  expect(seen()).toEqual(['', 'One', 'One New', 'One New Two', 'One New Two Three']);
  presentation.Document_Undo();
  presentation.Document_Undo();
  expect(seen()).toEqual(atFirst);
  presentation.edit(0, () => text.Internal_Content_Remove(0, 1));
  expect(seen()).toEqual(['', 'Two', 'Two Three']);
});

test('the paragraphs of a copied slide come one by one, too', () => {
  const presentation = openSlide(box(p('One') + p('Two') + p('Three')));
  const [slide] = presentation.Slides;
  for (const place of [0, 1, 2]) addClickEffect(slide!, slide!.cSld.spTree[0]!.getFormatId()!, 'appear', place);
  presentation.duplicateSlide(0);
  const copy = presentation.Slides[1]!;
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
  slide!.applyTransition(
    Object.assign(new CKweSlideTransition(), { SlideAdvanceAfter: true, SlideAdvanceDuration: 5 }),
  );
  api.kwe_setTransition('p:push');
  api.kwe_setTransition(null);
  expect(slide!.transition).toMatchObject({ SlideAdvanceAfter: true, SlideAdvanceDuration: 5 });
  // A show in a shop's window runs by itself.
  presentation.addSlide();
  api.kwe_setSlideTime(3);
  api.kwe_setSlideTimeForAll();
  expect(presentation.Slides.map(({ transition }) => transition?.SlideAdvanceDuration)).toEqual([3000, 3000]);
});

test('a drawing comes once, whatever was chosen before, and goes as well', () => {
  const presentation = openSlide(box(p('One') + p('Two')));
  const [slide] = presentation.Slides;
  const { spTree } = slide!.cSld;
  const getDrawingsToAnimate = () => [slide, spTree];
  const api = Object.assign({ presentation }, slideEffectsApi, { getDrawingsToAnimate }) as unknown as kwe_slides_api;
  const clicks = (): number => new SlideSteps(slide!, slide!.timing!.source).count;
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
