/*
 * Checks, on fresh workbooks, the pixel sizes that SheetMetrics gives rows and columns without
 * settings of their own, and how it widens a range over merged cells.
 */
import { expect, test } from 'vitest';
import { makeWorkbook } from '../testing/workbooks.ts';
import { SheetMetrics } from './SheetMetrics.ts';

test('rows that a sheet doesn’t mention are hidden where it says so', () => {
  const { ws } = makeWorkbook();
  ws.getAllRow().setHidden(true);
  // Only row 1 gets a record that differs; the others fall back to the hidden default, so their
  // size is 0.
  ws.setRowHidden(false, 1, 1);
  const { rows } = new SheetMetrics(ws);
  expect([rows.sizeOf(1) > 0, rows.sizeOf(2), rows.sizeOf(500)]).toEqual([true, 0, 0]);
});

// The base width in characters counts only while no default width is set: 10 alone gives 80, but
// with 9.140625 beside it 64.
test.each([
  ['nothing', {}, 64],
  ['the room of ten characters', { nBaseColWidth: 10 }, 80],
  ['a width for all', { nBaseColWidth: 10, dDefaultColWidth: 9.140625 }, 64],
  ['a wide one', { dDefaultColWidth: 20.7109375 }, 145],
])('columns of a sheet that says %s are that wide', (_, format, pixels) => {
  const { ws } = makeWorkbook();
  Object.assign(ws.oSheetFormatPr, format);
  expect(new SheetMetrics(ws).columns.sizeOf(3)).toBe(pixels);
});

// Merges chain: B2:B3 meets B3:C3, the wider range then meets C2:D2, and that one D3:D4, until
// nothing grows at B2:D4. Whole columns and rows stay as they are, though A1:F1 crosses B:C.
test.each([
  ['B2:B3', 'B2:D4'],
  ['F1', 'A1:F1'],
  ['B:C', 'B:C'],
  ['3:3', '3:3'],
])('%s is selected as %s where cells are merged', (cells, expected) => {
  const { ws } = makeWorkbook();
  for (const merged of ['A1:F1', 'B3:C3', 'C2:D2', 'D3:D4']) ws.getRange2(merged)!.merge();
  const whole = new SheetMetrics(ws).wholeCells(ws.getRange2(cells)!.bbox);
  expect(whole.isEqual(ws.getRange2(expected)!.bbox)).toBe(true);
});
