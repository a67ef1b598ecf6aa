/*
 * Checks that a correction list, the engine it drives and the storage behind it stay in step. Two
 * maps stand in for engine and storage, and `open` builds a list over both. Replacing only the
 * engine map and opening again plays a new editor that finds the old storage.
 */
import { beforeEach, expect, test } from 'vitest';
import { CorrectionList } from './CorrectionList.ts';

const stored = new Map<string, string>();
const store = {
  getItem: (key: string) => stored.get(key) ?? null,
  setItem: (key: string, value: string) => void stored.set(key, value),
};
const builtIn = [
  ['\\beta', 'β'],
  ['\\Alpha', 'Α'],
] as const;
let engine = new Map<string, string>();
const open = (): CorrectionList =>
  new CorrectionList(
    {
      defaults: () => builtIn,
      // Reads `engine` when called, so a list follows whichever map the test has put there.
      put: (text, by) => void engine.set(text, by),
      remove: (text) => void engine.delete(text),
    },
    store,
    { add: 'add', rem: 'rem' },
    true,
  );
const shown = (list: CorrectionList): string[] =>
  list.entries.map(({ text, by, isDisabled }) => `${isDisabled ? '-' : ''}${text}=${by}`);

beforeEach(() => {
  stored.clear();
  engine = new Map(builtIn);
});

test('the engine has what the list shows, also in the next editor and when all is restored', () => {
  const list = open();
  list.put('\\aa', 'å');
  list.put('\\own', 'x');
  list.put('\\beta', 'b');
  const entry = (text: string) => list.entries.find((one) => one.text === text)!;
  list.toggle(entry('\\beta'));
  expect(shown(list)).toEqual(['\\aa=å', '\\Alpha=Α', '-\\beta=b', '\\own=x']);
  expect(engine.has('\\beta')).toBe(false);
  // A default that comes back is what the list says, not what it was at first.
  list.toggle(entry('\\beta'));
  expect(engine.get('\\beta')).toBe('b');
  // An entry of one's own that is switched off is gone from the next list, while a switched-off
  // default stays there, marked as disabled.
  list.toggle(entry('\\own'));
  list.toggle(entry('\\Alpha'));

  const after = new Map(engine);
  engine = new Map(builtIn);
  const next = open();
  next.apply();
  expect(engine).toEqual(after);
  expect(shown(next)).toEqual(['\\aa=å', '-\\Alpha=Α', '\\beta=b']);
  next.reset();
  expect(engine).toEqual(new Map(builtIn));
  expect([stored.get('add'), stored.get('rem')]).toEqual(['[]', '[]']);
});

test('damaged storage gives the defaults', () => {
  // Only the last item is a pair of texts, so it alone is kept; the unfinished JSON below counts
  // as nothing removed.
  stored.set('add', '[["a"],5,"b",["\\\\x","y"]]');
  stored.set('rem', '{');
  expect(shown(open())).toEqual(['\\Alpha=Α', '\\beta=β', '\\x=y']);
});
