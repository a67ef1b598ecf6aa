import { expect, test } from 'vitest';
import '../../common/index.ts';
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
