/*
 * Counts the words, paragraphs, symbols and pages of small documents and compares the totals left
 * in their statistics. Start counts a first slice at once and leaves the rest to timers, so the
 * totals are final only when its promise has settled. That promise gives true for a finished count
 * and false for one that another Start has replaced.
 */
import { beforeAll, expect, test, vi } from 'vitest';
import { useFontPack } from '../../../tests/fontPack.ts';
import { openDocument, run } from '../../../tests/openedDocument.ts';
import { doc, p } from '../../../tests/wordDocument.ts';
import { c_oKweDropCap, reviewtype_Remove } from '../../common/base/codes/textFormatting.ts';
import { kwe_docs_api } from '../api/kwe_docs_api.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import '../index.ts';

beforeAll(useFontPack);

test('long documents are counted in parts, and what is selected alone', async () => {
  const document = doc([200, 100], ...Array.from({ length: 50 }, () => p('two words')), p(' '));
  document.RecalculateAllAtOnce(true);
  const parts = vi.spyOn(document, 'Statistics_GetParagraphsInfo');
  const { Statistics: statistics } = document;
  // Not awaited, so that the next Start finds this count unfinished and ends it with false.
  const replaced = statistics.Start(true);
  expect(await Promise.all([replaced, statistics.Start(true)])).toEqual([false, true]);
  // The replaced count got through one slice. The other one took 51 elements in slices of 22, 22
  // and 7.
  expect(parts).toHaveBeenCalledTimes(1 + 3);
  const { Words, Paragraphs, SymbolsWOSpaces, SymbolsWhSpaces } = statistics;
  // "two words" has 8 letters and a space: 50 times 8 is 400, and 50 times 9 is 450. The blank
  // paragraph adds its one space, but neither a word nor a paragraph.
  expect({ Words, Paragraphs, SymbolsWOSpaces, SymbolsWhSpaces }).toEqual({
    Words: 100,
    Paragraphs: 50,
    SymbolsWOSpaces: 400,
    SymbolsWhSpaces: 451,
  });

  document.MoveCursorToStartOfDocument();
  // Selects "two " with its space: one word, four symbols.
  document.MoveCursorRight(true, true);
  await statistics.Start(true);
  expect([statistics.isOfSelection, statistics.Words, statistics.SymbolsWhSpaces]).toEqual([true, 1, 4]);
  // The second argument asks for the whole document although the selection is still there.
  await statistics.Start(true, true);
  expect([statistics.isOfSelection, statistics.Words]).toEqual([false, 100]);
});

// In the first text each Japanese character and punctuation mark counts as one, while "ABC" and
// "2026" are one word each: 13 + 2 = 15. Korean is divided at its spaces, and the two emoji side
// by side make one word.
test.each([
  ['本契約はABC株式会社と、2026年に。', 15],
  ['한국어 문장', 2],
  ['hi 🎉❤️ you', 3],
])('text without spaces has as many words as signs: %s', async (text, words) => {
  const document = doc([200, 100], p(text));
  await document.Statistics.Start(true);
  expect(document.Statistics.Words).toBe(words);
});

test('letters with their reading above them are counted, and the reading is not', async () => {
  const guided = `<w:r><w:ruby><w:rt>${run('とうきょう')}</w:rt><w:rubyBase>${run('東京')}</w:rubyBase></w:ruby></w:r>`;
  const document = openDocument(`<w:p>${guided}${run('の工場')}</w:p>`);
  await document.Statistics.Start(true);
  // Two base characters and three after them make 5; the five signs of the reading would make it
  // 10.
  expect([document.Statistics.Words, document.Statistics.SymbolsWhSpaces]).toEqual([5, 5]);
});

test('what is struck out is not counted', async () => {
  const document = doc([200, 100], p('three words stay'), p('gone'));
  const [, gone] = document.GetAllParagraphs({ All: true });
  // The run stays in the document and is only marked as removed. A paragraph with nothing else in
  // it does not count either.
  (gone!.Content[0] as ParaRun).SetReviewType(reviewtype_Remove);
  await document.Statistics.Start(true);
  const { Words, Paragraphs, SymbolsWhSpaces } = document.Statistics;
  expect([Words, Paragraphs, SymbolsWhSpaces]).toEqual([3, 1, 16]);
});

test('of fields, what they show is counted: neither their codes nor values that nobody sees', async () => {
  const char = (type: string, data = ''): string => `<w:r><w:fldChar w:fldCharType="${type}">${data}</w:fldChar></w:r>`;
  const code = (text: string): string => `<w:r><w:instrText>${text}</w:instrText></w:r>`;
  // This field will stand within the code of the next one, so even its value "of whom" is never
  // seen.
  const name = `${char('begin')}${code('MERGEFIELD name')}${char('separate')}${run('of whom')}${char('end')}`;
  const greeting = `${char('begin')}${code('IF')}${name}${code('=x y')}${char('separate')}${run('Dear')}${char('end')}`;
  const list = '<w:ffData><w:ddList><w:listEntry w:val="New York"/></w:ddList></w:ffData>';
  // There is no separate part with a result here: what the field shows is its list entry.
  const city = `${char('begin', list)}${code('FORMDROPDOWN')}${char('end')}`;
  const document = openDocument(`<w:p>${greeting}</w:p><w:p>${city}</w:p>`);
  await document.Statistics.Start(true);
  const { Words, Paragraphs, SymbolsWhSpaces } = document.Statistics;
  // "Dear" and "New York" are seen: 4 + 8 = 12 symbols in three words.
  expect([Words, Paragraphs, SymbolsWhSpaces]).toEqual([3, 2, 12]);
});

test('a word that begins with a drop cap is one word, and its paragraph one paragraph', async () => {
  const document = doc([200, 100], p('two words'));
  document.AddDropCap(c_oKweDropCap.Drop);
  // Makes sure that the letter really stands in a paragraph of its own; otherwise the totals below
  // would prove nothing.
  expect(document.Content).toHaveLength(2);
  await document.Statistics.Start(true);
  const { Words, Paragraphs, SymbolsWhSpaces } = document.Statistics;
  expect([Words, Paragraphs, SymbolsWhSpaces]).toEqual([2, 1, 9]);
});

test('pages count that are still being laid out', async () => {
  const document = doc([200, 100], ...Array.from({ length: 15 }, () => p('two words '.repeat(200))));
  document.RecalculateFromStart();
  // Layout has only begun, so this is fewer pages than there will be. The count must wait for the
  // rest before it settles.
  const { length: first } = document.Pages;
  await document.Statistics.Start(true);
  const { Pages: counted } = document.Statistics;
  document.RecalculateAllAtOnce();
  expect(counted).toBeGreaterThan(first);
  expect(counted).toBe(document.Pages.length);
  // An object with the methods of the api but without running its constructor; it gets just the
  // document that the page count needs.
  const api = Object.create(kwe_docs_api.prototype, { logicDocument: { value: document } }) as kwe_docs_api;
  expect(api.kwe_getPageCount()).toBe(counted);
  // Fonts that come late lay out everything anew.
  document.RecalculateFromStart();
  // With layout under way again the number is not known, and null says so.
  expect(api.kwe_getPageCount()).toBeNull();
});
