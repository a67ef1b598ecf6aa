/*
 * Checks that correcting a misread amount also corrects the look of the formulas that depend on
 * it, directly or through others.
 */
import { expect, onTestFinished, test } from 'vitest';
import '../../common/index.ts';
import '../index.ts';
import { setCurrentCultureInfo } from '../../common/numbers/culture.ts';
import { startCalculation } from '../calculation/Calculation.ts';
import { makeWorkbook } from '../testing/workbooks.ts';
import { lookLikeSources, resultsLike } from './takenLooks.ts';

test('results of an amount that was taken for a day look like the corrected amount, others as before', () => {
  startCalculation();
  setCurrentCultureInfo(1045);
  // The culture is shared state, so it is put back even when the test fails.
  onTestFinished(() => void setCurrentCultureInfo(1033));
  const { ws } = makeWorkbook({ A1: '12.05', B1: '=A1*2', C1: '=B1+1', D1: '=A1' });
  ws.getRange2('D1')!.setNumFormat('0.000');
  // The results have to be gathered while A1 still has its old look.
  const results = resultsLike(ws, 0, 0);
  const cell = ws.getRange2('A1')!;
  cell.setNumFormat('General');
  cell.setValue('12,05 zł');
  lookLikeSources(ws, results);
  ws.workbook.dependencyFormulas.calcTree();
  const shown = ['B1', 'C1', 'D1'].map((place) =>
    ws
      .getRange2(place)!
      .getValue2()
      .map(({ text }) => text)
      .join(''),
  );
  // D1 was given a format of its own, so it keeps three decimals.
  expect(shown).toEqual(['24,10 zł', '25,10 zł', '12,050']);
});
