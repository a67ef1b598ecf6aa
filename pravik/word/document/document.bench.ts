/*
 * Measures the layout of a long text as a whole, and then single edits at its start, middle and
 * end. The edits share one document that is laid out once, so they are timed against a finished
 * layout.
 */
import { beforeAll, bench, describe } from 'vitest';
import { useFontPack } from '../../../tests/fontPack.ts';
import { doc, p } from '../../../tests/wordDocument.ts';
import { setHistory } from '../../common/base/globals.ts';
import { CHistory } from '../../common/history/CHistory.ts';
import type { CDocument } from './CDocument.ts';

const text = 'The quick brown fox jumps over the lazy dog, and 12 others follow it into the “forest”. '.repeat(8);

beforeAll(useFontPack);

bench(
  'lay out 100 pages of text',
  () => {
    const document = doc([170, 250], ...Array.from({ length: 700 }, () => p(text)));
    document.RecalculateAllAtOnce(true);
    // A shorter result would make the time look good for less work.
    if (document.Pages.length < 90) throw new Error(`${document.Pages.length} pages`);
  },
  { iterations: 3, time: 0 },
);

/**
 * Kept for all edits below, so letters and paragraphs pile up from one run to the next. The first
 * call also bears the cost of building it.
 */
let opened: CDocument;
const openOnce = (): CDocument => {
  if (opened) return opened;
  opened = doc([170, 250], ...Array.from({ length: 700 }, () => p(text)));
  opened.RecalculateAllAtOnce(true);
  setHistory(new CHistory(opened));
  return opened;
};

/** A letter is to be there within 4 ms, wherever it is typed. */
describe.each([0, 350, 699])('in 100 pages, in paragraph %i', (index) => {
  bench(
    'type a letter',
    () => {
      const document = openOnce();
      document.CurPos.ContentPos = index;
      document.EnterText('a');
    },
    { iterations: 30, time: 0 },
  );
  bench(
    'press Enter, and lay out what moves',
    () => {
      const document = openOnce();
      document.CurPos.ContentPos = index;
      document.AddNewParagraph();
      // Layout goes on in steps after the command; running them all counts the whole of it.
      while (document.FullRecalc.Continue) document.step();
    },
    { iterations: 10, time: 0 },
  );
});
