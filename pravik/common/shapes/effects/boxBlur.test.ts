import { expect, test } from 'vitest';
import { blurChannel } from './boxBlur.ts';

test('a blurred edge is half covered, fades within the radius to either side, and keeps what is further in', () => {
  const width = 40;
  const height = 41;
  const half = Float32Array.from({ length: width * height }, (_, i) => (i % width < 20 ? 1 : 0));
  const row = blurChannel(half, width, height, 9).slice(20 * width, 21 * width);
  expect(row[19]! + row[20]!).toBeCloseTo(1);
  expect([row[10], row[29], row[30]].map((value) => Math.round(value! * 1000) / 1000)).toEqual([1, 0, 0]);
  expect([...row.slice(10, 30)]).toEqual([...row.slice(10, 30)].sort((a, b) => b - a));
  // Less than a pixel changes nothing.
  expect(blurChannel(half, width, height, 0.4)).toEqual(half);
});
