/*
 * Checks the corners that `CPolygon` returns for single, widened, adjoining and separate
 * rectangles.
 */
import { expect, it } from 'vitest';
import { CPolygon } from './CPolygon.ts';

const rect = (X: number, Y: number, W: number, H: number) => ({ X, Y, W, H, Page: 2 });

it.each([
  ['one rectangle', [rect(1, 1, 4, 2)], 0, ['1,1 5,1 5,3 1,3']],
  ['with room around', [rect(1, 1, 4, 2)], 1, ['0,0 6,0 6,4 0,4']],
  ['two lines of text', [rect(4, 0, 6, 2), rect(0, 2, 7, 2)], 0, ['4,0 10,0 10,2 7,2 7,4 0,4 0,2 4,2']],
  ['apart', [rect(0, 0, 1, 1), rect(3, 3, 1, 1)], 0, ['0,0 1,0 1,1 0,1', '3,3 4,3 4,4 3,4']],
])('draws the outline of %s', (_name, rects, shift, outlines) => {
  const polygon = new CPolygon();
  polygon.fill(rects);
  const paths = polygon.GetPaths(shift);
  // The comparison is exact, so it also fixes the order of paths, their starting corner and their
  // direction.
  expect(paths.map(({ Points }) => Points.map(({ X, Y }) => `${X},${Y}`).join(' '))).toEqual(outlines);
});
