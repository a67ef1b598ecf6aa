/*
 * Walks small sheets by their filled cells: where a jump in one direction stops, and how far a
 * connected region reaches.
 */
import { expect, it } from 'vitest';
import '../../common/index.ts';
import '../index.ts';
import { makeWorkbook } from '../testing/workbooks.ts';
import { nextEdge, regionAround } from './dataEdges.ts';

it('finds the ends of content', () => {
  const { ws } = makeWorkbook({
    A1: 'Name',
    B1: 'Kind',
    A2: 'fig',
    B2: 'x',
    A3: 'pear',
    A4: 'kiwi',
    B4: 'x',
    D9: 'far',
  });
  expect(regionAround(ws, 2, 0).getName()).toBe('A1:B4');
  // From D9 to the left nothing is filled, so the jump ends in the first column.
  expect(
    [nextEdge(ws, 0, 0, 1, 0), nextEdge(ws, 3, 3, 1, 0), nextEdge(ws, 8, 3, 0, -1)].map((one) => one.getName()),
  ).toEqual(['A4', 'D9', 'A9']);
  // With rows 4 and 9 hidden, the jumps stop at A3 and run past D9 to the last row.
  ws.setRowHidden(true, 3, 3);
  ws.setRowHidden(true, 8, 8);
  expect([nextEdge(ws, 0, 0, 1, 0), nextEdge(ws, 1, 3, 1, 0)].map((one) => one.getName())).toEqual(['A3', 'D1048576']);
});

it('counts formulas to a list before they are worked out', () => {
  const { workbook, ws } = makeWorkbook({ A1: '1', A2: '2' });
  // While this lock holds, the formulas have no results yet.
  workbook.dependencyFormulas.lockRecal();
  ws.getRange2('B1:B2')!.setValue('=A1');
  expect(regionAround(ws, 0, 0).getName()).toBe('A1:B2');
});
