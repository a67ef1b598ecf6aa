/*
 * Tests the matcher and the pattern made from the same search options, which have to agree on what
 * counts as found, and then the search of a sheet for numbers as they are shown.
 */
import { expect, it, vi } from 'vitest';
import { makeWorkbook } from '../testing/workbooks.ts';
import { c_oKweFindLookIn, kwe_CFindOptions, soughtPattern, textMatcher } from './findOptions.ts';

// A row gives the sought text, the cell's text, that text with each find replaced by _, and
// whether whole words are asked for. Whole numbers are asked for in every row, which is why Lot 1
// passes over Lot 12.
it.each([
  ["ann's", 'Ann’s', '_'],
  ['10 €', '10\u00a0€', '_'],
  ['a+b', 'x a+b', 'x _'],
  ['Ab 12', 'Ａｂ 12, ab １２', '_, _'],
  ['１２％', '12%', '_'],
  ['東 太郎', '東　太郎', '_'],
  ['2月', '１２月 ２月', '１２月 _'],
  ['é', 'cafe\u0301s', 'caf_s'],
  ['محمد', 'مُحَمَّدٌ x', '_ x'],
  ['कम', 'कमी ✔️कम', 'कमी ✔️_', true],
  ['ราคา', 'ราคาทัวร์ ราคา฿5', '_ทัวร์ _฿5', true],
  ['a a', 'ba a a', 'ba _', true],
  ['.5', '12.5 .5', '12.5 _', true],
  ['Lot 1', 'Lot 12, Lot 1', 'Lot 12, _'],
  ['12.2026', '31.12.2026', '31._'],
  ['50 €', '12,50 € 50 €', '12,50 € _'],
])('finds and replaces %s in %s', (findWhat, text, expected, isWholeWord = false) => {
  const options = Object.assign(new kwe_CFindOptions(), { findWhat, isWholeWord, areNumbersWhole: true });
  expect(textMatcher(options)(text)).toBe(true);
  expect(text.replace(soughtPattern(options), '_')).toBe(expected);
});

// The spy sits on the shared prototype, so it is restored at the end; 50 replacements in one text
// may cost one segmentation.
it('looks up the words of a long text once, however many of them are replaced', () => {
  const lookUp = vi.spyOn(Intl.Segmenter.prototype, 'segment');
  const options = Object.assign(new kwe_CFindOptions(), { findWhat: 'ราคา', isWholeWord: true });
  expect('ราคาทัวร์'.repeat(50).replace(soughtPattern(options), '_')).toBe('_ทัวร์'.repeat(50));
  expect(lookUp).toHaveBeenCalledTimes(1);
  lookUp.mockRestore();
});

// A4 shows 1250.5 with a separator and A5 shows 1250 without; both are found by 1250 and by 1,250.
// The text 0125 is in neither, so nothing is expected.
it.each([
  ['e+2', 'A1'],
  ['hour', 'A3'],
  ['1250', 'A4,A5'],
  ['1,250', 'A4,A5'],
  ['0125', ''],
])('finds %s among numbers that show it, with separators or not', (findWhat, expected) => {
  const { ws } = makeWorkbook({ A1: '1E+21', A2: '1.5', A3: '7', A4: '1250.5', A5: '1250' });
  ws.getRange2('A4')!.setNumFormat('#,##0.00 €');
  ws.getRange2('A3')!.setNumFormat('0" hours"');
  const options = Object.assign(new kwe_CFindOptions(), { findWhat, lookIn: c_oKweFindLookIn.Value });
  expect(
    ws
      ._findAllCells(options)
      .map(({ row }) => `A${row + 1}`)
      .join(),
  ).toBe(expected);
});
