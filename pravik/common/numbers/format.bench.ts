/*
 * Times the formatting of a million numbers by the shared format cache against the ssf library.
 * Both runs take the same codes and values, paired by index, and discard the results.
 */
import ssf from 'ssf';
import { bench, describe } from 'vitest';
import { CellValueType, gc_nMaxDigCount, oNumFormatCache } from './index.ts';

// A large sheet: a million cells in ten formats, most values different from each other.

const codes = [
  ...['General', '0', '0.00', '#,##0', '#,##0.00', '0.0%', '0.00E+00'],
  ...['_(* #,##0.00_);_(* \\(#,##0.00\\);_(* "-"??_);_(@_)', 'm/d/yyyy', 'h:mm:ss'],
];
const count = 1_000_000;
let seed = 1;
const random = () => {
  // A fixed seed repeats the same values in every run. The product stays below 2^53, so it is
  // exact.
  seed = (seed * 48271) % 2147483647;
  return seed / 2147483647;
};
/**
 * Indexes ending in 8 or 9 meet the date and time codes and get serials below 60000; the others
 * get amounts with two decimals.
 */
const values = Float64Array.from({ length: count }, (_, index) =>
  index % 10 > 7 ? random() * 60000 : Math.round(random() * 1e8) / 100,
);

describe('format a million cells', () => {
  const once = { iterations: 1, warmupIterations: 0, time: 0, warmupTime: 0 };

  bench(
    'oNumFormatCache',
    () => {
      for (let i = 0; i < count; i++) {
        oNumFormatCache.get(codes[i % 10]!).format(values[i]!, CellValueType.Number, gc_nMaxDigCount);
      }
    },
    once,
  );

  bench(
    'ssf',
    () => {
      for (let i = 0; i < count; i++) ssf.format(codes[i % 10]!, values[i]!);
    },
    once,
  );
});
