/*
 * Puts blocks of tried values into small workbooks, lets the calculation fill them and compares
 * what the cells then show. A block is a formula such as TABLE(,A1), set on its top left cell
 * together with the range that it fills. The values to try and the formulas to work out lie in the
 * row above the block and the column left of it. Rows and columns given as numbers count from
 * zero, and a Range takes its first column, first row, last column and last row, so new Range(1,
 * 4, 1, 5) is B5:B6.
 */
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import '../../common/index.ts';
import { kwe_CHandlersList } from '../../common/base/kwe_CHandlersList.ts';
import { pause } from '../../common/view/frames.ts';
import '../index.ts';
import { Range } from '../base/Range.ts';
import { setFormulaEngine } from '../sheet/cells/formulaServices.ts';
import { formulaOfTable, tableOfFormula } from '../sheet/inputTables.ts';
import { makeWorkbook } from '../testing/workbooks.ts';
import { c_oKweCalcMode } from '../workbook/CCalcPr.ts';
import { c_oKweCalculateType } from '../workbook/workbookProperties.ts';
import type { Helper } from './beside/Helper.ts';
import { startCalculation } from './Calculation.ts';

beforeAll(startCalculation);
afterAll(() => setFormulaEngine(null));
// The last test replaces the clock, which would otherwise stay replaced for whatever runs after
// it.
afterEach(() => void vi.restoreAllMocks());

// The cell before the comma takes values from the row above, the one behind it those from the
// column at the left. Beside the block, A5 puts 5 into A1, so C1 gives 5^2+3 = 28 and C1*2 gives
// 56.
test.each([
  [
    'beside the block',
    'TABLE(,A1)',
    { A4: '1', A5: '5', B3: '=C1', C3: '=C1*2' },
    ['4 8', '28 56'],
    ['101 202', '125 250'],
  ],
  ['above it', 'TABLE(A1,)', { B3: '1', C3: '5', A4: '=C1', A5: '=C1*2' }, ['4 28', '8 56'], ['101 125', '202 250']],
  [
    'on both sides',
    'TABLE(A1,B1)',
    { A3: '=C1', B3: '1', C3: '5', A4: '0', A5: '2' },
    ['1 25', '3 27'],
    ['1 25', '3 27'],
  ],
])('formulas are tried with values %s', (_where, formula, cells, before, after) => {
  const { ws, history } = makeWorkbook({ A1: '2', B1: '3', C1: '=A1^2+B1', ...cells });
  ws._getCell(3, 1, (cell) => cell.setFormula(formula, false, new Range(1, 3, 2, 4)));
  ws.workbook.dependencyFormulas.calcTree();
  const lines = (): string[] =>
    [4, 5].map((row) => `${ws.getRange2(`B${row}`)!.getValue()} ${ws.getRange2(`C${row}`)!.getValue()}`);
  expect(lines()).toEqual(before);
  history.Create_NewPoint();
  ws._getCell(0, 1, (cell) => cell.setValue('100'));
  // With B1 at 100 the same line gives 125 and 250. Where B1 is itself a cell for the values, its
  // own content doesn't count, and the results stay.
  expect(lines()).toEqual(after);
  // The trials leave no trace: A1 still has 2, and C1 gives 2^2+100 = 104.
  expect([ws.getRange2('A1')!.getValue(), ws.getRange2('C1')!.getValue()]).toEqual(['2', '104']);
});

test('values that are worked out from their own results are a circle, of which people hear', () => {
  const { ws, workbook } = makeWorkbook({ A1: '2', B4: '=A1*2', A5: '1', A6: '=SUM(B5:B6)' });
  let told = 0;
  workbook.handlers = new kwe_CHandlersList();
  workbook.handlers.add('circularReference', () => told++);
  // A6 is a value to try and also the sum of the block's results, which closes the circle.
  ws._getCell(4, 1, (cell) => cell.setFormula('TABLE(,A1)', false, new Range(1, 4, 1, 5)));
  const values = (): string[] => ['B5', 'B6', 'A6'].map((name) => ws.getRange2(name)!.getValue());
  workbook.dependencyFormulas.calcTree();
  expect([values(), told]).toEqual([['0', '0', '0'], 1]);
  // A plain 5 in A6 opens the circle, and B6 becomes 5*2 = 10.
  ws.getRange2('A6')!._foreach((cell) => cell.setValue('5'));
  expect(values()).toEqual(['2', '10', '5']);
});

test('a block moves together with the values and formulas beside it', () => {
  const { ws } = makeWorkbook({ A1: '2', B4: '=A1*2', A5: '1', A6: '3' });
  ws._getCell(4, 1, (cell) => cell.setFormula('TABLE(,A1)', false, new Range(1, 4, 1, 5)));
  const mayInsert = (row: number): boolean => ws.checkShift(new Range(0, row, 9, row), false, true) === 0;
  const mayRemove = (first: number, last = first): boolean =>
    ws.checkShift(new Range(0, first, 9, last), false, false) === 0;
  // A row may come above the formulas in row 4 or below the block, but not between formulas and
  // block, nor inside the block.
  expect([3, 4, 5, 6].map(mayInsert)).toEqual([true, false, false, true]);
  // Neither the row of formulas nor a single row of the block can go alone; both rows of the block
  // can go together.
  expect([2, 3, 4, 6].map((row) => mayRemove(row))).toEqual([true, false, false, true]);
  expect(mayRemove(4, 5)).toBe(true);
});

test('a workbook may leave them until somebody asks', () => {
  const { ws, workbook } = makeWorkbook({ A1: '2', B4: '=A1*2', A5: '1' });
  workbook.calcPr.calcMode = c_oKweCalcMode.autoNoTable;
  ws._getCell(4, 1, (cell) => cell.setFormula('TABLE(,A1)', false, new Range(1, 4, 1, 4)));
  workbook.dependencyFormulas.calcTree();
  const values = (): string[] => ['B4', 'B5'].map((name) => ws.getRange2(name)!.getValue());
  ws.getRange2('A5')!._foreach((cell) => cell.setValue('7'));
  ws.getRange2('A1')!._foreach((cell) => cell.setValue('5'));
  // B4 follows A1 at once, while B5 keeps 1*2 = 2 from the first calculation.
  expect(values()).toEqual(['10', '2']);
  workbook.recalculate(c_oKweCalculateType.All, null);
  expect(values()).toEqual(['10', '14']);
});

test('a block whose cell for the values was deleted says so, in files as well', () => {
  const { ws } = makeWorkbook({ A1: '2', B4: '=D9', A5: '1', A6: '#N/A' });
  const block = new Range(1, 4, 1, 5);
  ws._getCell(4, 1, (cell) => cell.setFormula('TABLE(,A1)', false, block));
  // Takes A1 away and moves the block up by one row, so its first cell is B4 now.
  ws.removeRows(0, 0);
  const first = ws.getRange2('B4')!;
  expect(first.getValue()).toBe('#REF!');
  const written = tableOfFormula(first.getValueForEdit().slice(1), block);
  expect(written).toMatchObject({ r1: null, del1: true, del2: false, dtr: false });
  expect(formulaOfTable(written!)).toBe('TABLE(,#REF!)');
});

test('values are tried as they are, in place of a formula as well', () => {
  const { ws } = makeWorkbook({ A1: '=1+1', B4: '=A1', A5: '#N/A', A6: 'x' });
  ws._getCell(4, 1, (cell) => cell.setFormula('TABLE(,A1)', false, new Range(1, 4, 1, 5)));
  ws.workbook.dependencyFormulas.calcTree();
  expect(['B5', 'B6'].map((name) => ws.getRange2(name)!.getValue())).toEqual(['#N/A', 'x']);
  // A1's own formula is left out of the trials, or it would overwrite the value being tried;
  // afterwards it is there as before.
  expect(ws.getRange2('A1')!.getValueForEdit()).toBe('=1+1');
});

test('each value has its own result, also where formulas find cells that others come to fill', () => {
  const cells = { A1: '1', C1: '=SUM(D2:D9)', D1: '=SEQUENCE(A1)', B4: '=INDIRECT("C1")', A5: '3', A6: '4', A7: '2' };
  const { ws } = makeWorkbook(cells);
  ws._getCell(4, 1, (cell) => cell.setFormula('TABLE(,A1)', false, new Range(1, 4, 1, 6)));
  ws.workbook.dependencyFormulas.calcTree();
  // For 3 the sequence fills D1:D3, and D2:D9 adds up to 2+3 = 5. The smaller 2 comes after 4 on
  // purpose: cells left filled from the trial before would make its sum too large.
  expect(['B5', 'B6', 'B7'].map((name) => ws.getRange2(name)!.getValue())).toEqual(['5', '9', '2']);
});

test('a large block is worked out while the page goes on, which sees the cells as they are', async () => {
  let now = 0;
  // Each look at the clock moves it on by one, so time runs out after a number of looks, however
  // fast the computer is.
  vi.spyOn(performance, 'now').mockImplementation(() => (now += 1));
  const count = 60;
  // How many values a formula has depends on the one that is tried.
  const { ws, workbook } = makeWorkbook({ A1: '2', C1: '=SUM(D1:D99)', B4: '=C1+B1', H1: '=SUM(B5:B64)' });
  ws._getCell(0, 3, (cell) => cell.setFormula('SEQUENCE(A1)', false, new Range(3, 0, 3, 0), { cm: 1 }));
  const formulas = workbook.dependencyFormulas;
  const value = (name: string): string => ws.getRange2(name)!.getValue();
  for (let row = 0; row < count; row++) ws._getCell(4 + row, 0, (cell) => cell.setValue(String(row + 1)));
  // A helper that isn't there takes no work, so the trials run in the page itself.
  formulas.shareTime(() => ({ isThere: false, begin: () => undefined, giveBack: () => [] }) as unknown as Helper);
  ws._getCell(4, 1, (cell) => cell.setFormula('TABLE(,A1)', false, new Range(1, 4, 1, 3 + count)));
  formulas.calcTree();
  let turns = 0;
  for (; formulas.isCalculating; turns++) {
    // Between two turns the cells must show the results for the real A1 of 2, a sequence of 1 and
    // 2, and nothing of the value being tried.
    expect(['A1', 'C1', 'D2', 'D3', 'B4'].map(value)).toEqual(['2', '3', '2', '', '3']);
    // What has nothing to do with the block doesn't begin it anew.
    ws._getCell(0, 9, (cell) => cell.setValue(String(turns)));
    await pause();
  }
  expect(turns).toBeGreaterThan(3);
  // B64 is the sum of 1 to 60, 60*61/2 = 1830, and H1 adds up all 60 such sums.
  expect(['B5', 'B64', 'H1'].map(value)).toEqual(['1', '1830', '37820']);
  // B4 reads B1, so this change does begin the block anew: each result grows by 1, and H1 by 60.
  ws._getCell(0, 1, (cell) => cell.setValue('1'));
  expect(formulas.isCalculating).toBe(true);
  // Works out the rest without further pauses, so the results can be read right behind it.
  formulas.finishCalculation();
  expect(['B5', 'B64', 'H1'].map(value)).toEqual(['2', '1831', '37880']);
});
