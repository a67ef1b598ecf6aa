/*
 * Checks that own steps, or the taking back of one, lead to the expected text once others have
 * changed the same document. Most tests fill a root container with boxes that hold a letter each,
 * make changes on it with Redo, hand these to Rebase or Reversal, and compare the text read back
 * from the containers. What others did stands in the document before the own part is made on top.
 * The last test asks Neighbours directly and needs no document.
 */
import { afterEach, expect, test } from 'vitest';
import { historydescription_Collaborative_Reversal } from '../../base/codes/historyDescriptions.ts';
import { g_oTableId, setHistory } from '../../base/globals.ts';
import type { CChangesBase } from '../changes/CChangesBase.ts';
import { CChangesTableIdDescription } from '../changes/CChangesTableId.ts';
import { Box, BoxContent, BoxSize, openDocument } from '../testing/boxes.ts';
import type { SharedChange } from './CoHistory.ts';
import { stepWith } from './historySteps.ts';
import { Neighbours } from './Neighbours.ts';
import { Reversal } from './Reversal.ts';
import { Rebase } from './rebase.ts';

// The history is a global, so it is cleared lest one test's reach the next.
afterEach(() => setHistory(null));

/** Adds or removes letters at a place. */
type Step = ['add' | 'remove', position: number, letters: string];

// Own positions count from the text as the earlier own steps leave it, without those of others. In
// the last case the own steps alone turn "abcd" into "xcdy", so "y" is added at 3; others have
// left only "a", and "xy" remains.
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
  // Removals have to name the very boxes that stand in the root, so these are looked up by letter;
  // a letter outside "abcd" gets a new box.
  const all = new Map(Array.from('abcd', (letter) => [letter, box(letter)]));
  root.content = [...all.values()];
  const make = ([kind, position, letters]: Step): BoxContent => {
    const items = Array.from(letters, (letter) => all.get(letter) ?? box(letter));
    return new BoxContent(root, position, items, kind === 'add');
  };
  // The own changes are only described here. They reach the document in make(), after those of
  // others.
  const row = new Rebase(own.map(make));
  for (const change of others.map(make)) {
    change.Redo();
    row.pass(change);
  }
  row.make();
  expect(textOf(root)).toBe(result);
});

/**
 * The tests above can use these helpers because their bodies run only once the whole module has
 * been evaluated.
 */
const box = (text: string): Box => Object.assign(new Box(), { text });
const textOf = ({ content }: Box): string => content.map(({ text }) => text).join('');
const byOther = (change: CChangesBase): SharedChange => ({ change, isOwn: false, member: 'b' });

test.each([
  ['before it', 0, 'ab|xycd'],
  ['behind it', 1, 'abxy|cd'],
])(
  'text that comes back keeps its look, though others have cut off the text %s for another one',
  (_where, changed, result) => {
    const { root } = openDocument();
    const rest = box('');
    root.content = Array.from('abxycd', box);
    // Takes "xy" out of "abxycd"; the cut at 2 then parts "abcd" exactly where these letters
    // stood.
    const removal = new BoxContent(root, 2, root.content.slice(2, 4), false);
    removal.Redo();
    const cut = { from: { container: root, position: 2 }, to: { container: rest, position: 0 } };
    // A place begins a cut and null ends it. The changes between the two carry text along and
    // don't count as removals or additions of their own.
    const marker = (place: typeof cut | null): CChangesBase =>
      ({
        getCut: () => place,
        IsContentChange: () => false,
        IsDescriptionChange: () => false,
      }) as unknown as CChangesBase;
    const carried = root.content.slice(2);
    const move = [new BoxContent(root, 2, carried, false), new BoxContent(rest, 0, carried, true)];
    for (const change of move) change.Redo();
    // The size is changed on one side of the cut only, and "xy" has to come back on the other:
    // with 0 the root changes, and the letters go before "cd" in the rest.
    const others = [marker(cut), ...move, marker(null), new BoxSize([root, rest][changed]!, null, 1)];
    new Reversal([removal], [{ change: removal, isOwn: true }, ...others.map(byOther)]).make();
    expect([root, rest].map(textOf).join('|')).toBe(result);
  },
);

test('what two have deleted side by side comes back in its order, whoever is first', () => {
  for (const first of [0, 1]) {
    const { root } = openDocument();
    root.content = Array.from('abcdef', box);
    const removals = [[1, 3], [2]].map((places) => {
      const items = places.map((place) => root.content.find(({ text }) => text === 'abcdef'[place])!);
      const change = new BoxContent(root, 0, items, false);
      // With UseArray the places come from PosArray, each as it is once the items before it have
      // gone: "b" and "d" at 1 and 3 give 1 and 2.
      Object.assign(change, { UseArray: true, PosArray: items.map((item, at) => root.content.indexOf(item) - at) });
      change.Redo();
      return change;
    });
    const all: SharedChange[] = removals.map((change) => ({ change, isOwn: true }));
    // What the first reversal made joins the list, so that the second one finds its place among
    // letters that are back already.
    for (const one of [first, 1 - first])
      for (const change of new Reversal([removals[one]!], all).make()) all.push({ change, isOwn: true });
    expect(textOf(root)).toBe('abcdef');
  }
});

test('a letter comes back behind the one before it, though that has come back with others, and with a step that led past them', () => {
  const { root } = openDocument();
  const letter = (text: string): Box => ({ Type: 1, Value: text, text }) as unknown as Box;
  // The third is another object with the same letter as the first, as when a removed letter is
  // brought back as a new one.
  const [one, two, again] = [letter('a'), letter('b'), letter('a')];
  root.content = [one, two];
  const isBack = { Description: historydescription_Collaborative_Reversal };
  const step = Object.assign(stepWith([]), isBack);
  const removal = new BoxContent(root, 1, [two], false);
  // The root goes from "ab" to "a", to nothing, to the new "a", to nothing again, and back to the
  // first "a". Only "b" is missing then, and it belongs behind that.
  const all: SharedChange[] = [
    { change: removal, isOwn: true },
    byOther(new BoxContent(root, 0, [one], false)),
    byOther(new CChangesTableIdDescription(g_oTableId, isBack)),
    byOther(new BoxContent(root, 0, [again])),
    { change: new BoxContent(root, 0, [again], false), isOwn: true, step },
    { change: new BoxContent(root, 0, [one]), isOwn: true, step },
  ];
  for (const { change } of all) if (change.IsContentChange()) change.Redo();
  new Reversal([removal], all).make();
  expect(textOf(root)).toBe('ab');
});

test('nothing in a text is put behind the paragraph that what a link held has come into', () => {
  const link = { SetParagraph: () => undefined };
  const neighbours = new Neighbours();
  // As in Rebase, the arguments are what the cut was made on, the container it takes from and the
  // one it leads to.
  neighbours.cut(link, { Content: [link] }, { SetParagraph: () => undefined });
  expect([...neighbours.partsOf(link)]).toEqual([]);
});
