import { expect, test } from 'vitest';
import '../../../common/index.ts';
import '../../index.ts';
import { Range } from '../../base/Range.ts';
import { startCalculation } from '../../calculation/Calculation.ts';
import { makeWorkbook } from '../../testing/workbooks.ts';
import { formulasLeavingOut } from './shortFormulas.ts';

test.each([
  ['between balances', 2, '5', ['Sheet1!C4']],
  ['behind the first balance', 1, '5', ['Sheet1!C3']],
  ['behind the last balance', 4, '5', ['Next!A1']],
  ['between balances, with its own', 2, '=C2+B3', []],
])('names the formulas that go past a number %s', (_place, row, entry, expected) => {
  startCalculation();
  const cells = { B1: '10', C1: '=B1', B2: '20', C2: '=C1+B2', B3: '30', C3: '=C2+B3', B4: '40', C4: '=C3+B4' };
  const { ws, workbook } = makeWorkbook(cells);
  workbook.createWorksheet(null, 'Next').getRange2('A1')!.setValue(`=${ws.getName()}!C4`);
  ws.insertRowsBefore(row, 1);
  ws.getCell3(row, 1).setValue('5');
  if (entry !== '5') ws.getCell3(row, 2).setValue(entry);
  const found = formulasLeavingOut(ws, new Range(1, row, 1, row), 1);
  expect(found.map((one) => `${one.ws.getName()}!${one.range.getName()}`)).toEqual(expected);
});

test('a result further below is no balance', () => {
  startCalculation();
  const { ws } = makeWorkbook({ B2: '100', C2: '=B2*1.2', B3: '5', C6: '=C2-C4' });
  expect(formulasLeavingOut(ws, new Range(1, 2, 1, 2), 1).map(({ range }) => range.getName())).toEqual([]);
});
