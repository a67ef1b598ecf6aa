/*
 * Checks where a view ends up when rows vanish or come back, with places given as row numbers
 * instead of pixels.
 */
import { expect, test } from 'vitest';
import { AxisMap } from './AxisMap.ts';
import { scrollStep } from './scrollStep.ts';

const rows = (hidden: (row: number) => boolean): AxisMap => new AxisMap(100, 1000, 20, (row) => (hidden(row) ? 0 : 20));
const all = rows(() => false);

// The view has room for ten rows, and the sheet holds a hundred.
test.each([
  ['rows before those that are seen', 50, 0, (row: number) => row < 10, 40],
  ['rows before them, below a row that stands still', 50, 1, (row: number) => row > 0 && row < 11, 40],
  ['rows behind them', 50, 0, (row: number) => row > 60, 50],
  ['all but the first rows', 50, 0, (row: number) => row > 2, 0],
  ['all but the first and the last rows', 50, 0, (row: number) => row > 9 && row < 95, 6],
  ['rows, while somebody looks behind the last one', 95, 0, (row: number) => row < 10, 85],
])(
  'after a change that hides %s, the same ones are seen, or the last that are left',
  (_name, from, frozen, hidden, to) => {
    // Rows are 20 high, so row 50 is a scroll of 1000 and a room of 200 holds ten.
    const shown = { scroll: from * 20, room: 200, frozen, used: 100 };
    // With rows 10 to 94 hidden, 16 rows up to the free one remain: 320 pixels less 200 of room is
    // 120, so row 6. Scrolling to where row 50 now begins, at 200, would leave the view partly
    // empty.
    expect(from + scrollStep(all, rows(hidden), shown) / 20).toBe(to);
  },
);

test.each([
  ['those that are seen move nothing', 40, 50],
  ['all others are seen', 0, 0],
])('rows that come back before %s', (_name, from, to) => {
  const shown = { scroll: from * 20, room: 200, frozen: 0, used: 100 };
  const filtered = rows((row) => row < 10);
  expect(from + scrollStep(filtered, all, shown) / 20).toBe(to);
});
