/*
 * Checks that a formula still being typed takes in rows that a table has got meanwhile. Each test
 * watches the tables first, lets one grow, and only then asks for the grown text.
 */
import { expect, test } from 'vitest';
import '../../common/index.ts';
import { setCurrentCultureInfo } from '../../common/numbers/culture.ts';
import '../index.ts';
import { Range } from '../base/Range.ts';
import { startCalculation } from '../calculation/Calculation.ts';
import { growTable, growthAt } from '../tables/growTable.ts';
import { addTable } from '../tables/tableCommands.ts';
import { makeWorkbook } from '../testing/workbooks.ts';
import { type PlaceOf, watchTables } from './watchTables.ts';

test('a formula that is typed while another goes on with a table adds up the new rows, too', () => {
  startCalculation();
  const { workbook, ws } = makeWorkbook({ A1: 'Hours', A2: '3', A3: '4' });
  addTable(ws, new Range(0, 0, 0, 2), true, '');
  const tables = watchTables(workbook);
  ws.getRange2('1:1')!.addCellsShiftBottom();
  // The inserted row has moved the data to A3:A4, and row index 4 adds A5. So SUM(A3:A4) becomes
  // SUM(A3:A5), while single cells and the partial A4:A4 stay.
  growTable(ws, growthAt(ws, 4, 0)!);
  // The formula names its cells as they are below the new row.
  const placeOf: PlaceOf = (_sheet, { c1, r1, c2, r2 }) => new Range(c1, r1 + 1, c2, r2 + 1);
  const grow = (typed: string): string => tables.grow(typed, { sheet: ws, cell: new Range(2, 0, 2, 0) }, placeOf);
  expect(['=SUM(A3:A4)', '=SUM(A3:A4)/A4', '=A3+A4', '=SUM(A4:A4)'].map(grow)).toEqual([
    '=SUM(A3:A5)',
    '=SUM(A3:A5)/A4',
    '=A3+A4',
    '=SUM(A4:A4)',
  ]);
});

// The table takes in row 4. A formula in A4 would then stand in the new row itself and stays as it
// is, while one in A6 grows. Beside D2:D3, which is no part of the table, A2:A3 keeps its length.
test.each([
  ['A4', '=SUM(A2:A3)', '=SUM(A2:A3)'],
  ['A6', '=SUM(A2:A3)', '=SUM(A2:A4)'],
  ['A6', '=SUMPRODUCT(A2:A3;D2:D3)', '=SUMPRODUCT(A2:A3;D2:D3)'],
])('in %s, %s becomes %s when another writes in the row below the table', (cell, typed, expected) => {
  startCalculation();
  const { workbook, ws } = makeWorkbook({ A1: 'Hours', B1: 'Rate', A2: '3', A3: '4' });
  addTable(ws, new Range(0, 0, 1, 2), true, '');
  const tables = watchTables(workbook);
  growTable(ws, growthAt(ws, 3, 1)!);
  setCurrentCultureInfo(1031);
  const grown = tables.grow(typed, { sheet: ws, cell: ws.getRange2(cell)!.bbox }, (_sheet, range) => range);
  // The culture is put back before the expectation, so that a failing one doesn't leave it to
  // later tests.
  setCurrentCultureInfo(1033);
  expect(grown).toBe(expected);
});
