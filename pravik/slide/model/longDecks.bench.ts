/*
 * Times moving the first slide in decks of 20 and 200 slides, so that the two results can be
 * compared.
 */
import { beforeAll, bench, describe } from 'vitest';
import { useFontPack } from '../../../tests/fontPack.ts';
import { box, openSlide, p } from '../../../tests/openedSlide.ts';
import type { CPresentation } from './CPresentation.ts';

// A step on one slide costs the same, however many there are.

beforeAll(useFontPack);

const options = { iterations: 5, time: 0, warmupIterations: 1, warmupTime: 0 };
const slide = box(p('A title'), { place: [50, 50, 600, 80] }) + box(p('Its text'), { place: [50, 200, 600, 200] });

describe.each([20, 200])('%i slides', (count) => {
  let opened: CPresentation | undefined;
  const open = (): CPresentation => {
    // The deck is opened once, in the warm-up run, and kept, so the measured runs hold only the
    // move. The first slide counts too: 20 is 1 and 19 others.
    opened ??= openSlide(slide, { others: new Array<string>(count - 1).fill(slide) });
    return opened;
  };
  const move = (): void => {
    const presentation = open();
    presentation.moveSlides([presentation.Slides[0]!], 3);
  };
  bench('move a slide', move, options);
});
