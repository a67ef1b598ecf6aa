/*
 * Checks how the store shifts, empties and copies records. Each table case changes a store of
 * records 10 to 13 and compares its first index and values as text. Since a record starts out
 * holding its own index, the text shows where it went and which gaps are zero.
 */
import { expect, it } from 'vitest';
import { SheetMemory } from './SheetMemory.ts';

/** A store whose records hold their index, and what it looks like: the first index and the values from there on. */
function filled(from: number, to: number): SheetMemory {
  const store = new SheetMemory(8, 1000);
  for (let index = from; index <= to; index++) {
    // Has to come first: setInt32 never makes room, and a typed array silently ignores writes
    // outside its bounds.
    store.checkIndex(index);
    store.setInt32(index, 0, index);
  }
  return store;
}
const look = (store: SheetMemory): string => {
  const values: number[] = [];
  for (let index = store.getMinIndex(); index >= 0 && index <= store.getMaxIndex(); index++)
    values.push(store.getInt32(index, 0));
  return `${store.getMinIndex()}: ${values.join(' ')}`;
};

// In the copyRecords case the clone matters: record 10 is zeroed before it is copied to 14, so
// reading from the store itself would give 0 there.
it.each<[name: string, change: (store: SheetMemory) => void, expected: string]>([
  ['grows to the front', (store) => store.checkIndex(8), '8: 0 0 10 11 12 13'],
  ['removes records before the first', (store) => store.deleteRange(0, 5), '5: 10 11 12 13'],
  ['removes the first ones', (store) => store.deleteRange(8, 4), '8: 12 13'],
  ['removes the last ones', (store) => store.deleteRange(12, 9), '10: 10 11'],
  ['removes some in between', (store) => store.deleteRange(11, 2), '10: 10 13'],
  ['removes all', (store) => store.deleteRange(0, 99), '-1: '],
  ['inserts before', (store) => store.insertRange(4, 3), '13: 10 11 12 13'],
  ['inserts in between', (store) => store.insertRange(12, 2), '10: 10 11 0 0 12 13'],
  ['inserts behind', (store) => store.insertRange(20, 2), '10: 10 11 12 13'],
  ['copies over itself', (store) => store.copyRange(store, 10, 11, 3), '10: 10 10 11 12'],
  ['copies nothing over something', (store) => store.copyRange(store, 50, 11, 2), '10: 10 0 0 13'],
  [
    'puts records into others',
    (store) => store.copyRecords(store.clone(), [13, 9, 10], [8, 10, 14]),
    '8: 13 0 0 11 12 13 10',
  ],
  ['repeats a record', (store) => store.setAreaByRow(10, 12, 3), '10: 10 11 10 10 10'],
])('%s', (_name, change, expected) => {
  const store = filled(10, 13);
  change(store);
  expect(look(store)).toBe(expected);
});

it('drops what an insertion pushes over the end', () => {
  const store = new SheetMemory(8, 5);
  for (let index = 2; index <= 5; index++) {
    store.checkIndex(index);
    store.setInt32(index, 0, index);
  }
  // The limit of 5 leaves room for four records: 3 moves to 5, 3 and 4 become empty, and the old 4
  // and 5 are lost.
  store.insertRange(3, 2);
  expect(look(store)).toBe('2: 2 0 0 3');
});
