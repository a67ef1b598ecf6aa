/*
 * Takes watches through adding, a shift of cells, removal and reopening, with A2 in both added
 * ranges to show that it is listed once.
 */
import { expect, it } from 'vitest';
import '../../common/index.ts';
import '../index.ts';
import { makeWorkbook, reopen } from '../testing/workbooks.ts';
import { addWatches, removeWatches, watchesOf } from './cellWatches.ts';

it('watches each cell once, follows them, and stays with the file', () => {
  const { ws, workbook } = makeWorkbook({ A1: '1', A2: '2' });
  const names = (sheet = ws): string[] => watchesOf(sheet).map((cell) => cell.getName());
  addWatches(ws, ws.getRange2('A1:A2')!.bbox);
  addWatches(ws, ws.getRange2('A2:B2')!.bbox);
  expect(names()).toEqual(['A1', 'A2', 'B2']);
  // The shift moves A1, A2 and B2 to A2, A3 and B3, so B3 is the one removed next.
  ws.getRange2('A1:B1')!.addCellsShiftBottom();
  removeWatches(ws, [ws.getRange2('B3')!.bbox]);
  expect(names(reopen(workbook).getWorksheet(0)!)).toEqual(['A2', 'A3']);
});
