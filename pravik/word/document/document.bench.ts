import { beforeAll, bench } from 'vitest';
import { useFontPack } from '../../../tests/fontPack.ts';
import { doc, p } from '../../../tests/wordDocument.ts';

const text = 'The quick brown fox jumps over the lazy dog, and 12 others follow it into the “forest”. '.repeat(8);

beforeAll(useFontPack);

bench(
  'lay out 100 pages of text',
  () => {
    const document = doc([170, 250], ...Array.from({ length: 700 }, () => p(text)));
    document.RecalculateAllAtOnce(true);
    if (document.Pages.length < 90) throw new Error(`${document.Pages.length} pages`);
  },
  { iterations: 3, time: 0 },
);
