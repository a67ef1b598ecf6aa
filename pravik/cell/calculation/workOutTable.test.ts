/*
 * Checks that a block of TABLE results is filled by trying the values at its border in the input
 * cells, and that these cells then have their own content again. Two tests put a TABLE formula
 * into a cell and read what the block shows; the last calls workOutTable directly with a
 * `calculate` of its own. The formula engine has to run before the first test and is taken away
 * after the last.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import '../../common/index.ts';
import '../index.ts';
import { Range } from '../base/Range.ts';
import { setFormulaEngine } from '../sheet/formulaServices.ts';
import { tableOfFormula } from '../sheet/inputTables.ts';
import { makeWorkbook } from '../testing.ts';
import { startCalculation } from './Calculation.ts';
import { errors } from './values.ts';
import { workOutTable } from './workOutTable.ts';

beforeAll(startCalculation);
afterAll(() => setFormulaEngine(null));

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
  // Cells are named by row, then column, but Range takes columns first: this is B4 with the block
  // B4:C5.
  ws._getCell(3, 1, (cell) => cell.setFormula(formula, false, new Range(1, 3, 2, 4)));
  ws.workbook.dependencyFormulas.calcTree();
  const lines = (): string[] =>
    [4, 5].map((row) => `${ws.getRange2(`B${row}`)!.getValue()} ${ws.getRange2(`C${row}`)!.getValue()}`);
  expect(lines()).toEqual(before);
  history.Create_NewPoint();
  // This is B1. With 1 tried in A1, C1 goes from 1+3=4 to 1+100=101; where B1 itself takes the
  // tried values, nothing changes.
  ws._getCell(0, 1, (cell) => cell.setValue('100'));
  expect(lines()).toEqual(after);
  expect([ws.getRange2('A1')!.getValue(), ws.getRange2('C1')!.getValue()]).toEqual(['2', '104']);
});

test('a block whose cell for the values was deleted says so, in files as well', () => {
  const { ws } = makeWorkbook({ A1: '2', B4: '=D9', A5: '1', A6: '#N/A' });
  const block = new Range(1, 4, 1, 5);
  ws._getCell(4, 1, (cell) => cell.setFormula('TABLE(,A1)', false, block));
  ws.removeRows(0, 0);
  const first = ws.getRange2('B4')!;
  expect(first.getValue()).toBe('#REF!');
  const written = tableOfFormula(first.getValueForEdit().slice(1), block);
  expect(written).toMatchObject({ r1: null, del1: true, del2: false, dtr: false });
});

test('values are tried as they are, and what takes too long leaves the cells as they were', () => {
  const { ws } = makeWorkbook({ A1: '=1+1', B4: '=A1', A5: '#N/A', A6: 'x' });
  const tryAll = (tries: number): ReturnType<typeof workOutTable> => {
    let left = tries;
    return workOutTable(ws, new Range(1, 4, 1, 5), { across: '', down: 'A1' }, () => {
      ws.workbook.dependencyFormulas.calcTree();
      return left-- > 0;
    });
  };
  // With one round allowed, the second value already finds no time, which gives null; two are
  // enough, as the answer to the closing call in `finally` is ignored.
  expect([tryAll(1), tryAll(2)]).toEqual([null, [[errors.na], ['x']]]);
  expect(ws.getRange2('A1')!.getValueForEdit()).toBe('=1+1');
});
