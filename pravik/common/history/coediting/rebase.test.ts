import { afterEach, expect, test } from 'vitest';
import { setHistory } from '../../base/globals.ts';
import type { CChangesBase } from '../changes/CChangesBase.ts';
import { Box, BoxContent, BoxSize, openDocument } from '../testModel.ts';
import type { Cut } from './containers.ts';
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

test.each([
  ['before it', 0, 'ab|xycd'],
  ['behind it', 1, 'abxy|cd'],
])(
  'text that comes back keeps its look, though others have cut off the text %s for another one',
  (_where, changed, result) => {
    const { root } = openDocument();
    const box = (text: string): Box => Object.assign(new Box(), { text });
    const parts = [Object.assign(root, { content: Array.from('abcd', box) }), box('')] as const;
    const back = Array.from('yx', (letter) => new BoxContent(root, 2, [box(letter)], true));
    const row = new Rebase(back, true);
    const cut = { from: { container: root, position: 2 }, to: { container: parts[1], position: 0 } };
    const marker = (place: typeof cut | null): CChangesBase =>
      ({ getCut: () => place, IsContentChange: () => false }) as unknown as CChangesBase;
    row.pass(marker(cut));
    parts[1].content = root.content.splice(2);
    row.pass(marker(null));
    row.pass(new BoxSize(parts[changed]!, null, 1));
    row.make();
    expect(parts.map(({ content }) => content.map(({ text }) => text).join('')).join('|')).toBe(result);
  },
);

test('a text that becomes one with another again leaves where it is what somebody has cut off before it', () => {
  const { root } = openDocument();
  const [joined, elsewhere] = [new Box(), new Box()];
  root.content = [joined];
  let made: Cut | null = null;
  const marker = (place: Cut | null): CChangesBase =>
    ({
      getCut: () => place,
      setCut: (cut: Cut) => {
        made ??= cut;
      },
      GetClass: () => root,
      IsContentChange: () => false,
      Redo: () => undefined,
    }) as unknown as CChangesBase;
  const cutTo = (container: object): Cut => ({
    from: { container: joined, position: 0 },
    to: { container, position: 0 },
  });
  const row = new Rebase([new BoxContent(root, 0, [joined], false), marker(cutTo(root)), marker(null)], true);
  row.pass(marker(cutTo(elsewhere)));
  row.pass(marker(null));
  row.make();
  expect(made!.from.container).toBe(joined);
});
