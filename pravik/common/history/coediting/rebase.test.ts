import { afterEach, expect, test } from 'vitest';
import { setHistory } from '../../base/globals.ts';
import { Box, BoxContent, openDocument } from '../testModel.ts';
import { Rebase } from './rebase.ts';

afterEach(() => setHistory(null));

/** Adds or removes letters at a place. */
type Step = ['add' | 'remove', position: number, letters: string];

test.each<[what: string, own: Step[], others: Step[], result: string]>([
  ['what others type at the same place goes behind it', [['add', 1, 'xy']], [['add', 1, 'N']], 'axyNbcd'],
  ['text that others have put before it moves it', [['add', 3, 'x']], [['add', 0, 'NM']], 'NMabcxd'],
  ['both remove the same, and one of them more', [['remove', 1, 'bc']], [['remove', 1, 'b']], 'ad'],
  ['a removal around what others type leaves that', [['remove', 1, 'bc']], [['add', 2, 'N']], 'aNd'],
  [
    'later steps follow the earlier ones',
    [
      ['remove', 0, 'ab'],
      ['add', 0, 'x'],
      ['add', 3, 'y'],
    ],
    [['remove', 1, 'bcd']],
    'xy',
  ],
])('%s', (_what, own, others, result) => {
  const { root } = openDocument();
  const box = (text: string): Box => Object.assign(new Box(), { text });
  const all = new Map(Array.from('abcd', (letter) => [letter, box(letter)]));
  root.content = [...all.values()];
  const make = ([kind, position, letters]: Step): BoxContent => {
    const items = Array.from(letters, (letter) => all.get(letter) ?? box(letter));
    return new BoxContent(root, position, items, kind === 'add');
  };
  const row = new Rebase(own.map(make));
  for (const change of others.map(make)) {
    change.Redo();
    row.pass(change);
  }
  row.make();
  expect(root.content.map(({ text }) => text).join('')).toBe(result);
});
