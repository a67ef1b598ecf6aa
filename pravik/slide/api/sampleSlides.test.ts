/*
 * Writes a sample presentation to bytes, reads it back only until its first slide exists, and
 * checks that this slide is already usable.
 */
import { beforeAll, expect, test } from 'vitest';
import { useFontPack } from '../../../tests/fontPack.ts';
import { setHistory } from '../../common/base/globals.ts';
import { CHistory } from '../../common/history/CHistory.ts';
import '../index.ts';
import { PresentationReader } from '../binary/PresentationReader.ts';
import { CPresentation } from '../model/CPresentation.ts';
import { writeSample } from './sampleSlides.ts';

beforeAll(useFontPack);

function createPresentation(): CPresentation {
  const presentation = new CPresentation();
  // The history is global: each new presentation replaces it, so the sample is written before the
  // second one is created.
  setHistory(new CHistory(presentation as never));
  return presentation;
}

test('a slide can be shown before the others are read', () => {
  const bytes = writeSample(createPresentation());
  const presentation = createPresentation();
  const reader = new PresentationReader(presentation);
  const steps = reader.readInSteps(bytes);
  // Stops at the first slide, or when the steps run out, so a reader that adds none cannot loop
  // forever.
  while (presentation.Slides.length === 0 && !steps.next().done);
  reader.joinFirst();
  const [slide] = presentation.Slides;
  expect([slide!.Layout?.Master?.Theme != null, reader.unread, reader.slideCount]).toEqual([true, 0, 1]);
  expect(slide!.cSld.spTree.map((drawing) => drawing.getPlaceholderType())).toEqual([0, 1, null, null, null]);
});
