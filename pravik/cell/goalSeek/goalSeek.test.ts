/*
 * Runs the goal search on small sheets, with a start value in A1 and the formula in B1, and checks
 * the answer and that cell and history stay as they were.
 */
import { expect, it } from 'vitest';
import '../../common/index.ts';
import '../index.ts';
import { startCalculation } from '../calculation/Calculation.ts';
import { makeWorkbook } from '../testing/workbooks.ts';
import { CGoalSeek } from './CGoalSeek.ts';

startCalculation();

// With null as the last entry, several values reach the goal, as 11.6 and 12 both round to 12, so
// only success is checked; undefined means that none does: A1^2+1 never falls below 1.
it.each([
  ['=A1*2+1', '4', 7, 3],
  ['=A1^2', '1', 2, Math.SQRT2],
  ['=A1^3-A1', '', 24, 3],
  ['=1/A1', '', 4, 0.25],
  ['=PMT(A1/12,360,-100000)', '0.01', 599.5505251527576, 0.06],
  ['=EXP(A1)', '0', 1000, Math.log(1000)],
  ['=ROUND(A1,0)', '0', 12, null],
  ['=A1*1.602E-19', '2', 8.01e-19, 5],
  ['=3E8/A1*1E-12', '500', 5e-7, 600],
  ['=A1*1E-9-2E-9', '1', 0, 2],
  ['=A1^2*1E-9+1E-9', '5', 0, undefined],
  ['=A1^2+1', '5', 0, undefined],
])('finds for %s, from %j on, what gives %f', (formula, start, expected, value) => {
  const { ws, history } = makeWorkbook({ A1: start, B1: formula });
  const seek = new CGoalSeek({ ws, row: 0, col: 1 }, expected, { ws, row: 0, col: 0 });
  while (!seek.calculate());
  const { result } = seek;
  expect(result.isFound).toBe(value !== undefined);
  if (typeof value === 'number') expect(result.value).toBeCloseTo(value, 6);
  expect([ws.getRange2('A1')!.getValue(), history.Can_Undo()]).toEqual([start, false]);
});
