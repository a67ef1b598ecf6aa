/*
 * Checks that a held cell is tracked through structural edits of a sheet, and through their undo
 * and redo. Each case holds B3, applies one edit and compares the sheet and address where the cell
 * ends up, or that it has gone.
 */
import { expect, test } from 'vitest';
import '../../../common/index.ts';
import '../../index.ts';
import { c_oKweSortOptions } from '../../../common/base/codes/sorting.ts';
import { Range } from '../../base/Range.ts';
import { makeWorkbook } from '../../testing/workbooks.ts';
import type { Worksheet } from '../Worksheet.ts';
import { HeldCells } from './HeldCells.ts';

// Ranges count from 0 as column, row, column, row: (1, 2, 1, 2) is B3. Sorting puts the 1 of A3
// first, so B3 goes up to B1.
test.each<[name: string, edit: (ws: Worksheet) => unknown, after: string]>([
  ['rows above them', (ws) => ws.insertRowsBefore(0, 2), 'Sheet1!B5'],
  ['a column that goes', (ws) => ws.removeCols(0, 0), 'Sheet1!A3'],
  ['their own row, which goes', (ws) => ws.removeRows(2, 2), 'gone'],
  ['a block that is moved', (ws) => ws._moveRange(new Range(1, 2, 1, 2), new Range(4, 4, 4, 4)), 'Sheet1!E5'],
  [
    'a block that goes to another sheet',
    (ws) => ws._moveRange(new Range(0, 0, 1, 2), new Range(1, 0, 2, 2), false, ws.workbook.getWorksheet(1)!),
    'Other!C3',
  ],
  ['sorted rows', (ws) => ws.getRange2('A1:B3')!.sort(c_oKweSortOptions.Ascending, 0), 'Sheet1!B1'],
])('a change that comes later finds its cells after %s, and after the undo', (_name, edit, after) => {
  const { ws, workbook, history } = makeWorkbook({ A1: '3', A2: '2', A3: '1', B3: 'here' });
  workbook.createWorksheet(null, 'Other');
  // Comes before the hold, which copies the selection when it is made.
  ws.selectionRange.assign2(new Range(1, 2, 1, 2));
  const held = new HeldCells(ws);
  // Asks `areThere` first, because removed cells still have their last range.
  const place = (): string => (held.areThere ? `${held.sheet.getName()}!${held.cells.ranges[0]!.getName()}` : 'gone');
  history.Create_NewPoint();
  edit(ws);
  expect(place()).toBe(after);
  history.Undo();
  expect(place()).toBe('Sheet1!B3');
  history.Redo();
  expect(place()).toBe(after);
});
