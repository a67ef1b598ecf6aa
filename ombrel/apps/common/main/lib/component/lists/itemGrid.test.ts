/*
 * Checks how item positions become rows and columns, and where arrow keys lead from there, with
 * invented positions in place of a page.
 */
import { expect, test } from 'vitest';
import { Keys } from '../keys.ts';
import { buildGrid, type Cell, moveInGrid } from './itemGrid.ts';

/** Rows of items, 50 pixels apart: each a text with a letter for an item and a blank for a hole. */
const cells = (...rows: string[]): Cell[] =>
  rows.flatMap((row, top) =>
    [...row].flatMap((item, column) => (item === ' ' ? [] : [{ left: column * 50 + 0.4, top: top * 50 }])),
  );

test('items that wrap give rows, and groups begin rows of their own', () => {
  expect(buildGrid(cells('xxx', 'xxx', 'xxx', 'x'), 50)).toMatchObject({ rows: 4, columns: 3 });
  // Each lower top opens a row, however short the one before; the numbers count on through all
  // items.
  expect(buildGrid(cells('xx', 'xxx', 'xx'), 50).itemsIndexes).toEqual([
    [0, 1],
    [2, 3, 4],
    [5, 6],
  ]);
});

test('hidden items have no cell', () => {
  const grid = buildGrid([null, null, ...cells('xx')], 50);
  // A hidden item still takes its entry in places, so an item's index finds its own place.
  expect(grid.places[1]).toEqual({ topIdx: -1, leftIdx: -1 });
  expect(grid.itemsIndexes).toEqual([[2, 3]]);
});

// The grid is 0 1 2, 3 4 5, 6. Down from 5, in column 2, the last row has only column 0, so 6 is
// nearest.
test.each<[string, number, number, number | undefined]>([
  ['right, to the next line', 2, Keys.RIGHT, 3],
  ['left, to the line before', 3, Keys.LEFT, 2],
  ['down a column', 1, Keys.DOWN, 4],
  ['down, where the line is short', 5, Keys.DOWN, 6],
  ['up out of the grid', 0, Keys.UP, undefined],
  ['down out of the grid', 6, Keys.DOWN, undefined],
  ['from nowhere, to the first item', -1, Keys.DOWN, 0],
])('a key leads %s', (_, from, key, to) => {
  expect(moveInGrid(buildGrid(cells('xxx', 'xxx', 'x'), 50), from, key)).toBe(to);
});

test('from right to left the sideways keys change places', () => {
  // Left steps forward here, from 1 to 2.
  expect(moveInGrid(buildGrid(cells('xxx'), 50), 1, Keys.LEFT, true)).toBe(2);
});
