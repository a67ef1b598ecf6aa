/*
 * Runs the forecast functions through a real workbook: a formula is written next to sample columns
 * and the text of its cell is read back. Numbers are compared to six decimals, error texts
 * exactly. The engine is set once for all tests and taken away at the end.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import '../../../common/index.ts';
import '../../index.ts';
import { setFormulaEngine } from '../../sheet/cells/formulaServices.ts';
import { makeWorkbook } from '../../testing/workbooks.ts';
import { startCalculation } from '../Calculation.ts';

beforeAll(startCalculation);
afterAll(() => setFormulaEngine(null));

// In A a line, in B the same with seasons of four, in C the first days of the months of two years, in D days with a gap.
const cells: Record<string, string> = {};
for (let row = 1; row <= 24; row++) {
  cells[`A${row}`] = String(10 + 2 * row);
  // The seasons follow row % 4, so row 27, March 2024, would be 10 + 54 - 2 = 62, as the cases
  // below expect.
  cells[`B${row}`] = String(10 + 2 * row + [5, -3, 0, -2][row % 4]!);
  cells[`C${row}`] = `${((row - 1) % 12) + 1}/1/${2022 + Math.floor((row - 1) / 12)}`;
  // Day 20 is missing: one gap in 25 steps.
  cells[`D${row}`] = String(row < 20 ? row : row + 1);
  // These values follow no clean pattern, so the forecast has errors and its interval a width.
  cells[`E${row}`] = String([3, 8, 4, 9, 7][(row * 7) % 5]! + (row % 3));
}

// The failing cases are a target before the last value, lists of different lengths and times with
// uneven steps.
test.each<[string, number | string]>([
  ['FORECAST.ETS(DATE(2024,1,1),A1:A24,C1:C24)', 60],
  ['FORECAST.ETS(DATE(2024,3,1),B1:B24,C1:C24)', 62],
  ['FORECAST.ETS(DATE(2024,3,1),B1:B24,C1:C24,1)', 62],
  ['FORECAST.ETS.SEASONALITY(B1:B24,C1:C24)', 4],
  ['FORECAST.ETS.SEASONALITY(A1:A24,C1:C24)', 1],
  ['FORECAST.ETS.STAT(B1:B24,C1:C24,8)', 1],
  ['FORECAST.ETS.STAT(B1:B24,C1:C24,7)', 0],
  ['FORECAST.ETS.CONFINT(DATE(2024,3,1),B1:B24,C1:C24)', 0],
  // A gap is filled; the values around it are two apart.
  ['FORECAST.ETS.STAT(A1:A24,D1:D24,8)', 1],
  ['FORECAST.ETS(DATE(2020,1,1),A1:A24,C1:C24)', '#NUM!'],
  ['FORECAST.ETS(30,A1:A24,D1:D23)', '#N/A'],
  ['FORECAST.ETS(30,A1:A3,{1,2,3.5})', '#NUM!'],
])('=%s', (formula, expected) => {
  const { ws } = makeWorkbook({ ...cells, H1: `=${formula}` });
  const text = ws.getRange2('H1')!.getValue();
  if (typeof expected === 'number') expect(Number(text)).toBeCloseTo(expected, 6);
  else expect(text).toBe(expected);
});

test('a forecast that may be off more says so', () => {
  const { ws } = makeWorkbook({
    ...cells,
    H1: '=FORECAST.ETS.CONFINT(DATE(2024,1,1),E1:E24,C1:C24)',
    H2: '=FORECAST.ETS.CONFINT(DATE(2024,6,1),E1:E24,C1:C24)',
    H3: '=FORECAST.ETS.CONFINT(DATE(2024,1,1),E1:E24,C1:C24,0.5)',
  });
  const [near, far, loose] = ['H1', 'H2', 'H3'].map((name) => Number(ws.getRange2(name)!.getValue())) as [
    number,
    number,
    number,
  ];
  expect(near).toBeGreaterThan(1);
  expect(far).toBeGreaterThanOrEqual(near);
  // Less confidence needs a narrower interval.
  expect(loose).toBeLessThan(near);
});
