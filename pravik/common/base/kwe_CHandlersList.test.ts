/*
 * Takes one handler list through adding, calling, replacing and removing, so each step depends on
 * the entries that earlier ones left.
 */
import { expect, test } from 'vitest';
import { kwe_CHandlersList } from './kwe_CHandlersList.ts';

test('one handler answers, several are called in order and emptied one by one', () => {
  const list = new kwe_CHandlersList();
  const calls: string[] = [];
  const first = (what: string) => {
    calls.push(`first ${what}`);
    return false;
  };
  const second = (what: string) => calls.push(`second ${what}`);

  expect(list.trigger('change', 1)).toBe(false);
  list.add('change', first);
  expect(list.trigger('change', 'a')).toBe(false);
  list.add('change', second);
  list.add('change', second);
  expect(list.trigger('change', 'b')).toBe(true);
  expect(calls).toEqual(['first a', 'first b', 'second b', 'second b']);

  expect(list.remove('change', second)).toBe(true);
  calls.length = 0;
  list.trigger('change', 'c');
  expect(calls).toEqual(['first c', 'second c']);

  list.remove('change', second);
  list.remove('change', first);
  // Removal empties a slot and keeps the array, so the name still counts as handled and `trigger`
  // answers true.
  expect(list.remove('change', first)).toBe(false);
  expect(list.hasTrigger('change')).toBe(true);
  expect(list.trigger('change', 'd')).toBe(true);
  list.add('change', first, true);
  expect(list.trigger('change', 'e')).toBe(false);
  // The replacement left a bare function, and removal drops that without comparing it with
  // `second`.
  expect(list.remove('change', second)).toBe(true);
  expect(list.hasTrigger('change')).toBe(false);
  // Names inherited from Object.prototype are no handlers.
  expect(list.trigger('toString')).toBe(false);
});
