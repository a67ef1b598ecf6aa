/*
 * Checks with plain numbers, and without a page, where a list opens beside its button and where a
 * window keeps clear of a selected text.
 */
import { expect, test } from 'vitest';
import { type MenuAlign, placeList, topClearOf } from './placement.ts';

const area = { left: 0, top: 0, width: 1000, height: 600 };
const button = (left: number, top: number) => ({ left, top, width: 40, height: 20 });

// In the last case the button spans 400 to 420, which leaves 180 below and 400 above; a list 900
// high therefore goes above and is cut to 400.
test.each<[string, MenuAlign, { width: number; height: number }, [number, number], object]>([
  ['below its button', 'tl-bl', { width: 200, height: 100 }, [100, 50], { left: 100, top: 70 }],
  ['below, right edges in line', 'tr-br', { width: 200, height: 100 }, [500, 50], { left: 340, top: 70 }],
  ['above when only that side has room', 'tl-bl', { width: 200, height: 300 }, [100, 500], { left: 100, top: 200 }],
  ['inside the window at its right edge', 'tl-bl', { width: 200, height: 100 }, [950, 50], { left: 800, top: 70 }],
  ['beside its item', 'tl-tr', { width: 200, height: 100 }, [100, 50], { left: 140, top: 50 }],
  ['on the left when the right has no room', 'tl-tr', { width: 200, height: 100 }, [900, 50], { left: 700, top: 50 }],
  ['higher than its item at the foot of the window', 'tl-tr', { width: 200, height: 300 }, [100, 500], { top: 300 }],
  ['on the roomier side, scrolling', 'tl-bl', { width: 200, height: 900 }, [100, 400], { top: 0, maxHeight: 400 }],
])('a list opens %s', (_, align, size, [left, top], expected) => {
  expect(placeList(size, button(left, top), align, [0, 0], area)).toMatchObject(expected);
});

// The window is 200 high with a gap of 6. Below a text ending at 470 it would reach 676, past 590,
// so it stands at 450 - 6 - 200 = 244.
test.each([
  ['below it', [100, 120], 126],
  ['above it at the foot of the window', [450, 470], 244],
  ['where it is beside a long one', [100, 500], undefined],
] as const)('a window about a selected text stands %s', (_, text, top) => {
  expect(topClearOf(text, 200, 6, [10, 590])).toBe(top);
});
