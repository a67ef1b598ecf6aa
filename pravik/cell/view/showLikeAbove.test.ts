/*
 * Checks which entries take on the number format of the cells above them, and which keep their
 * own. Dates need a single cell above, amounts and percentages a column of three in one format.
 */
import { expect, test } from 'vitest';
import '../../common/index.ts';
import '../index.ts';
import { makeWorkbook } from '../testing/workbooks.ts';
import { showLikeAbove } from './showLikeAbove.ts';

// A day follows only a format with day, month and year but no time, and a month only one without a
// day. The plain 12 is no date, and one cell above is too few for amounts.
test.each([
  ['dd/mm/yyyy', '3/1/2026', '01/03/2026'],
  ['mmmm yyyy', '3/1/2026', '3/1/2026'],
  ['dd/mm/yyyy hh:mm', '3/1/2026', '3/1/2026'],
  ['dd/mm/yyyy', '12', '12'],
  ['mmmm yyyy', 'Feb 2026', 'February 2026'],
  ['dd/mm/yyyy', 'Feb 2026', 'Feb-26'],
])('below a day as %s, %s is shown as %s', (format, typed, shown) => {
  const { ws } = makeWorkbook({ A1: '10/27/1988', A2: typed });
  ws.getRange2('A1')!.setNumFormat(format);
  ws._getCell(1, 0, (cell) => {
    showLikeAbove(ws, cell);
    expect(cell.getValue()).toBe(shown);
  });
});

// A format is taken only if it shows all digits: 3.555 to two places is another number, and so is
// 3.25% under 0%, as 0.0325 would become 0.03.
test.each([
  ['#,##0.00', '3.5', '3.50'],
  ['#,##0.00', '3.555', '3.555'],
  ['0%', '3', '3'],
  ['0.00%', '3%', '3.00%'],
  ['0%', '3.25%', '3.25%'],
  ['#,##0.00', '3%', '3%'],
  ['#,##0,', '1500', '1500'],
  ['"$"#,##0.00', '$3', '$3.00'],
  ['"£"#,##0.00', '$3', '$3'],
  ['#,##0.00', '$3', '$3'],
  ['#,##0.0" kWh"', '1500.5', '1,500.5 kWh'],
  ['#,##0.0" kWh"', '1500.55', '1500.55'],
  ['#,##0.0" kWh"', '1,500', '1,500.0 kWh'],
  ['00000', '1010', '1010'],
  ['#,##0_);(#,##0)', '-7', '(7)'],
  ['#,##0;-#,##0;', '0', '0'],
])('below amounts as %s, %s is shown as %s', (format, typed, shown) => {
  const { ws } = makeWorkbook({ A1: '1', A2: '2', A3: '3', A4: typed, B3: '3', B4: typed });
  for (const name of ['A1:A3', 'B3']) ws.getRange2(name)!.setNumFormat(format);
  for (const column of [0, 1]) ws._getCell(3, column, (cell) => showLikeAbove(ws, cell));
  // B4 has just one number above it, so it stays as typed in every case.
  expect(['A4', 'B4'].map((name) => ws.getRange2(name)!.getValue())).toEqual([shown, typed]);
});

test('below a usual day, another one stays usual: elsewhere, both begin with the same part', () => {
  const { ws } = makeWorkbook({ A1: '3/1/2026', A2: '3/2/2026' });
  ws._getCell(1, 0, (cell) => {
    showLikeAbove(ws, cell);
    // The id is compared, since the shown text could not tell the built-in date format from a
    // custom one that looks alike.
    expect(cell.xfs!.num!.id).toBe(14);
  });
});
