/*
 * Compares DataIntervalTree2D with a plain filter for finding overlapping areas, and times
 * DataIntervalTree while 20,000 row intervals go in and out. The areas and the filled 2D tree are
 * built once, outside the measured code; the searches only read them.
 */
import { bench, describe } from 'vitest';
import { DataIntervalTree, DataIntervalTree2D, type Rectangle } from './DataIntervalTree.ts';

// A sheet with 20,000 merged areas: finding those near a cell must not cost a walk over all of them.

const areas: Rectangle[] = Array.from({ length: 20_000 }, (_, i) => {
  const r1 = Math.floor(i / 4) * 3;
  const c1 = (i % 4) * 5;
  return { r1, r2: r1 + (i % 3), c1, c2: c1 + 3 };
});
const tree = new DataIntervalTree2D<Rectangle>();
for (const area of areas) tree.insert(area, area);

/**
 * Start rows run from 0 to 14,751, so the searches spread over nearly all the areas, whose last
 * start row is 14,997.
 */
const queries: Rectangle[] = Array.from({ length: 100 }, (_, i) => ({ r1: i * 149, r2: i * 149 + 40, c1: 3, c2: 9 }));

describe('100 searches among 20,000 areas', () => {
  bench('tree', () => {
    for (const query of queries) tree.searchNodes(query);
  });
  bench('plain list', () => {
    for (const { r1, r2, c1, c2 } of queries)
      areas.filter((area) => area.r1 <= r2 && area.r2 >= r1 && area.c1 <= c2 && area.c2 >= c1);
  });
});

describe('20,000 intervals', () => {
  bench('added in order, then removed', () => {
    const rows = new DataIntervalTree<Rectangle>();
    for (const area of areas) rows.insert(area.r1, area.r2, area);
    for (const area of areas) rows.remove(area.r1, area.r2, area);
  });
});
