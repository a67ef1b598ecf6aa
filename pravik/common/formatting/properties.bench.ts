/*
 * Measures how long it takes to copy, merge and compare formatting, and to choose font slots. The
 * records are built once, outside the measured functions, so that building them is not timed.
 */
import { bench, describe } from 'vitest';
import { CParaPr } from './paragraph/CParaPr.ts';
import { CTextPr } from './text/CTextPr.ts';
import { GetFontSlotByTextPr } from './text/GetFontSlotByTextPr.ts';

// Layout compiles the formatting of every run and paragraph: a copy of what is inherited, and what is set laid over it.

const compiledText = new CTextPr();
compiledText.InitDefault();
const runText = new CTextPr();
runText.Set_FromObject({ Bold: true, FontSize: 12, RFonts: { Ascii: { Name: 'Arial' } } });
const equalText = compiledText.Copy();

const compiledParagraph = new CParaPr();
compiledParagraph.InitDefault();
const ownParagraph = new CParaPr();
ownParagraph.Set_FromObject({ Jc: 1, Ind: { Left: 10 }, Spacing: { After: 3 } });

describe('character formatting', () => {
  bench('copy', () => void compiledText.Copy());
  // The target is not renewed between rounds: from the second one on, the same values are laid
  // over themselves.
  bench('merge what a run sets', () => compiledText.Merge(runText));
  bench('compare equal formatting', () => void compiledText.Is_Equal(equalText));
});

describe('paragraph formatting', () => {
  bench('copy', () => void compiledParagraph.Copy());
  bench('merge what a paragraph sets', () => compiledParagraph.Merge(ownParagraph));
});

describe('font slots', () => {
  bench('of 1000 characters', () => {
    // Steps of 60 spread the 1000 codes from 0 to 59940 instead of keeping them in one block.
    for (let code = 0; code < 1000; code++) GetFontSlotByTextPr(code * 60, compiledText);
  });
});
