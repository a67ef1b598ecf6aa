/*
 * Runs `kwe_replaceText` on small workbooks, with a few stubbed members laid over the real
 * prototype. One test expects replacing all at once and cell by cell to end in the same texts; the
 * other collects the formulas that a replacement has broken.
 */
import { beforeAll, expect, it, onTestFinished } from 'vitest';
import '../../common/index.ts';
import '../index.ts';
import { useFontPack } from '../../../tests/fontPack.ts';
import { setCurrentCultureInfo } from '../../common/numbers/culture.ts';
import { Range } from '../base/Range.ts';
import { startCalculation } from '../calculation/Calculation.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { makeWorkbook } from '../testing/workbooks.ts';
import { kwe_spreadsheet_api } from './kwe_spreadsheet_api.ts';

beforeAll(useFontPack);

/**
 * `Object.create` skips the constructor. The stubs run actions at once, so results can be read
 * right after the call.
 */
const apiOf = (ws: Worksheet): kwe_spreadsheet_api =>
  Object.assign(Object.create(kwe_spreadsheet_api.prototype) as kwe_spreadsheet_api, {
    view: { sheet: ws, edit: (action: () => void) => action() },
    workbook: ws.workbook,
    canEdit: () => true,
    takeTyped: () => true,
    hasSeveralCells: () => false,
    withFontsFor: (_text: string, action: () => void) => action(),
    sendEvent() {},
  });

// In the first case 12,5 shows that the comma is the decimal sign, so 1.250 without its unit
// becomes 1250 and not 1.25.
it.each([
  [
    'weights without their unit, by how the column writes them',
    ['1.250 kg', '12,5 kg', '7 kg'],
    ' kg',
    '',
    ['1250', '12.5', '7'],
  ],
  ['codes, which stay texts', ['A12-05', 'A3/4', 'A1E10', 'A007'], 'A', '', ['12-05', '3/4', '1E10', '007']],
  ['codes of goods', ['8471-30-00', '2204-10', '9619-00-81'], '-', '.', ['8471.30.00', '2204.10', '9619.00.81']],
  ['words with a dotless i', ['KIL kıl', 'KİL kil'], 'kıl', 'yün', ['yün yün', 'KİL kil']],
  ['capitals with a dot', ['İSTANBUL iz', 'Iğdır'], 'istanbul', 'Bursa', ['Bursa iz', 'Iğdır']],
  ['formulas', ['x=1+1'], 'x', '', ['=1+1']],
])('replaces parts of %s', (_what, texts, Text, replacement, expected) => {
  const { ws } = makeWorkbook(Object.fromEntries(texts.map((text, row) => [`A${row + 1}`, text])));
  const api = apiOf(ws);
  const textsNow = (): string[] =>
    texts.map((_text, row) => ws.getCell3(row, 0).ofFirstCell((cell) => cell.getValueForEdit()));
  api.kwe_replaceText({ Text }, replacement, true);
  expect(textsNow()).toEqual(expected);
  for (const [row, text] of texts.entries()) ws.getCell3(row, 0).setValue(text);
  // One by one, the last one is alone with its text.
  for (const row of [...texts.keys()].reverse()) {
    // Without `isAll` only the active cell changes. Cells replaced before are remembered, so 12,5
    // still decides how 1.250 is read when that comes last.
    ws.selectionRange.assign2(new Range(0, row, 0, row));
    api.kwe_replaceText({ Text }, replacement, false);
  }
  expect(textsNow()).toEqual(expected);
});

it('tells people of formulas that a replacement has made texts', () => {
  startCalculation();
  setCurrentCultureInfo(1031);
  // The culture is shared by the tests, so it is set back even if this one fails.
  onTestFinished(() => void setCurrentCultureInfo(1033));
  const { ws } = makeWorkbook({ A1: '=2*1,125', A2: '=2*1,5', A3: "'=1,125" });
  const told: string[] = [];
  const warnOfFormulas: kwe_spreadsheet_api['warnOfFormulas'] = (_error, cells) =>
    void told.push(...cells.map(({ range }) => range.getName()));
  Object.assign(apiOf(ws), { warnOfFormulas }).kwe_replaceText({ Text: ',' }, '.', true);
  // A1 turns into `=2*1.125`, which can't be read with a decimal comma. A3 was a text before, so
  // it isn't told.
  expect(told).toEqual(['A1']);
});
