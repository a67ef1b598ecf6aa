import { beforeAll, expect, test } from 'vitest';
import { useFontPack } from '../../../tests/fontPack.ts';
import { box, openSlide, p } from '../../../tests/openedSlide.ts';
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
