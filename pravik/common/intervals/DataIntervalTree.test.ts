/*
 * Holds the interval trees against plain lists: both go through the same random inserts and
 * removals, and what a tree finds must match a filter over the list. The dice are seeded, so a
 * failure comes back on the next run. `checkNode` looks inside the trees as well, since a broken
 * balance or maximum need not show in the answers at once. Small fixed cases for shared rows,
 * empty trees and `isSame` follow.
 */
import { expect, test } from 'vitest';
import { DataIntervalTree, DataIntervalTree2D, DataIntervalTreeWithId, type Rectangle } from './DataIntervalTree.ts';
import { isSame } from './isSame.ts';
import { type BaseNode, height, type IntervalRecord } from './Node.ts';

/** Repeatable random whole numbers from 0 to below the limit. */
function dice(seed: number): (limit: number) => number {
  let state = seed;
  return (limit) => {
    // The unsigned shift keeps the state from 0 to below 2 ** 32, so the quotient stays below 1
    // and the limit itself is never rolled. A limit of 0 gives 0.
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0;
    return Math.floor((state / 2 ** 32) * limit);
  };
}

/** Checks order, links, balance and the maxima from a node down. */
function checkNode<R extends IntervalRecord<unknown>>(node: BaseNode<R> | undefined): void {
  if (!node) return;
  const { left, right } = node;
  if (left) expect([left.parent === node, left.key < node.key]).toEqual([true, true]);
  if (right) expect([right.parent === node, right.key > node.key]).toEqual([true, true]);
  expect(node.height).toBe(Math.max(height(left), height(right)) + 1);
  expect(Math.abs(height(left) - height(right))).toBeLessThan(2);
  // Zero can stand for a missing child because no upper end in these tests is negative.
  expect(node.max).toBe(Math.max(node.getNodeHigh(), left?.max ?? 0, right?.max ?? 0));
  checkNode(left);
  checkNode(right);
}

// Trees and a plain list go through the same random changes and must answer every question alike.
test.each([40, 2000])('keys up to %i: the trees answer as a plain list does', (limit) => {
  const roll = dice(limit);
  const plain = new DataIntervalTree<number>();
  const withId = new DataIntervalTreeWithId<number>();
  let list: IntervalRecord<number>[] = [];
  // Data is the number of the step, so records with the same lower end sort by when they were
  // added, the order in which a node keeps them.
  const byKey = (a: IntervalRecord<number>, b: IntervalRecord<number>) => a.low - b.low || a.data - b.data;

  for (let step = 0; step < 1600; step++) {
    // The list grows first, then shrinks to nothing.
    if (roll(10) < (step < 800 ? 7 : 2)) {
      const low = roll(limit);
      // Three times in four the interval is short, at most 4 beyond its lower end; otherwise it
      // may be nearly as long as the whole range, which puts high maxima far up the tree.
      const high = low + roll(roll(4) ? 5 : limit);
      list.push({ low, high, data: step });
      expect(plain.insert(low, high, step)).toBe(true);
      expect(withId.insert(low, high, step, `id${step}`)).toBe(true);
    } else if (list.length > 0) {
      const { low, high, data } = list[roll(list.length)]!;
      list = list.filter((record) => record.data !== data);
      // No step has the number -1, so the first removal must fail and leave the record for the
      // second.
      expect([plain.remove(low, high, -1), plain.remove(low, high, data)]).toEqual([false, true]);
      expect([withId.remove(low, high, data, 'no'), withId.remove(low, high, data, `id${data}`)]).toEqual([
        false,
        true,
      ]);
    }
    const from = roll(limit);
    const to = from + roll(limit / 8);
    const overlapping = list.filter((record) => record.low <= to && record.high >= from).sort(byKey);
    // Undefined once the list is empty, hence the check below.
    const sample = list[roll(list.length)];
    for (const tree of [plain, withId]) {
      expect(tree.search(from, to)).toEqual(overlapping.map((record) => record.data));
      const any = tree.searchAny(from, to);
      // Which record comes back is left open: it must be one of the overlapping ones, and there
      // must be none only when nothing overlaps.
      expect(overlapping.some((record) => record.data === any)).toBe(overlapping.length > 0);
      if (sample) {
        // Several records may share both ends, so the ends are compared and not the data.
        const existing = list.find((record) => record.data === tree.searchExisting(sample.low, sample.high));
        expect(existing).toMatchObject({ low: sample.low, high: sample.high });
      }
      expect(tree.count).toBe(list.length);
    }
    if (step % 40 > 0) continue;
    checkNode(plain.tree.root);
    checkNode(withId.tree.root);
    // Sorts the list in place, and the next line relies on that. There, records carry an id that
    // the list lacks, so a partial match has to do.
    expect([...plain.inOrder()]).toEqual(list.sort(byKey));
    expect([...withId.preOrder()].sort(byKey)).toMatchObject(list);
  }
});

test('rectangles are found as in a plain list', () => {
  const roll = dice(7);
  const tree = new DataIntervalTree2D<Rectangle>();
  const rectangle = (size: number): Rectangle => {
    const [r1, c1] = [roll(60), roll(60)];
    return { r1, c1, r2: r1 + roll(size), c2: c1 + roll(size) };
  };
  let list = Array.from({ length: 300 }, () => rectangle(6));
  for (const one of list) tree.insert(one, one);
  while (list.length > 0) {
    const gone = list[roll(list.length)]!;
    // Each rectangle is its own data, so a twin with the same cells must stay in the tree.
    tree.remove(gone, gone);
    list = list.filter((one) => one !== gone);
    const wanted = rectangle(12);
    const meeting = list.filter(
      (one) => one.r1 <= wanted.r2 && one.r2 >= wanted.r1 && one.c1 <= wanted.c2 && one.c2 >= wanted.c1,
    );
    // Sets, because the tree answers by rows and columns while the list keeps the order of
    // creation.
    expect(new Set(tree.searchNodes(wanted).map((record) => record.data))).toEqual(new Set(meeting));
    const any = tree.searchAny(wanted);
    expect(any === null ? meeting.length === 0 : meeting.includes(any)).toBe(true);
  }
});

test('rectangles of the same rows share one record, and stay apart by their columns', () => {
  const tree = new DataIntervalTree2D<string>();
  tree.insert({ r1: 1, r2: 3, c1: 1, c2: 2 }, 'a');
  tree.insert({ r1: 1, r2: 3, c1: 5, c2: 6 }, 'b');
  // Counts row intervals, not rectangles: both lie in rows 1 to 3.
  expect(tree.tree.count).toBe(1);
  expect(tree.searchNodes({ r1: 2, r2: 2, c1: 4, c2: 10 })).toEqual([{ low: 5, high: 6, data: 'b' }]);
});

test('an empty tree answers every question with nothing', () => {
  const tree = new DataIntervalTree<number>();
  expect([tree.searchAny(0, 9), tree.searchExisting(0, 9), tree.search(0, 9), [...tree.inOrder()]]).toEqual([
    undefined,
    undefined,
    [],
    [],
  ]);
  expect([...tree.preOrder(), ...new DataIntervalTree2D().searchNodes({ r1: 0, r2: 9, c1: 0, c2: 9 })]).toEqual([]);
});

test('two records are compared by their own fields', () => {
  const inner = {};
  expect(isSame({ a: 1, inner }, { inner, a: 1 })).toBe(true);
  expect(isSame({ a: 1, inner }, { a: 1, inner: {} })).toBe(false);
  // Both fields read as undefined, so only the names of the keys tell the two apart.
  expect(isSame({ a: undefined }, { b: undefined })).toBe(false);
  expect(isSame(null, {})).toBe(false);
  // Without a key it answers undefined and leaves the decision to the fields, where 1 and '1' then
  // count as equal.
  const looser = (a: unknown, b: unknown, key?: string) => (key ? Number(a) === Number(b) : undefined);
  expect(isSame({ a: 1 }, { a: '1' }, looser)).toBe(true);
});
