import { beforeAll, beforeEach, expect, test } from 'vitest';
import { edit, useHistory } from '../../../tests/editing.ts';
import { useFontPack } from '../../../tests/fontPack.ts';
import { type CellText, table, textsOf, wide } from '../../../tests/tables.ts';
import { doc, p } from '../../../tests/wordDocument.ts';
import type { CDocument } from '../document/CDocument.ts';
import type { CTable } from '../table/CTable.ts';

beforeAll(useFontPack);
beforeEach(useHistory);

const plain = [
  ['a', 'b', 'c'],
  ['d', 'e', 'f'],
  ['g', 'h', 'i'],
];
const merged = [
  ['a', 'b', 'c'],
  ['d', 'e', 'f'],
  ['^', 'h', 'i'],
  ['^', 'k', 'l'],
];

const widthOf = ({ TableGrid }: CTable): number => Math.round(TableGrid.reduce((sum, width) => sum + width, 0));

test.each<
  [
    what: string,
    target: CellText[][],
    at: [row: number, cell: number],
    source: CellText[][] | null,
    rows: [first: number, last: number],
    expected: string[],
  ]
>([
  ['from the last column on', plain, [1, 2], null, [2, 2], ['a|b|c', 'g|h|i', 'd|e|f', 'g|h|i']],
  ['two', plain, [0, 1], null, [1, 2], ['d|e|f', 'g|h|i', 'a|b|c', 'd|e|f', 'g|h|i']],
  ['over empty ones', [...plain, ['', '', '']], [3, 1], null, [0, 0], ['a|b|c', 'd|e|f', 'g|h|i', 'a|b|c']],
  ['a title', [[wide('t', 3)], ...plain], [2, 1], null, [0, 0], ['t*3', 'a|b|c', 't*3', 'd|e|f', 'g|h|i']],
  ['within a high cell', merged, [2, 1], null, [3, 3], ['a|b|c', 'd|e|f', '^|k|l', '^|h|i', '^|k|l']],
  ['with words for a high cell', merged, [3, 1], null, [0, 0], ['a|b|c', 'a|b|c', 'd|e|f', '^|h|i', '^|k|l']],
  ['with a high cell', merged, [0, 1], null, [1, 3], ['d|e|f', '^|h|i', '^|k|l', 'a|b|c', 'd|e|f', '^|h|i', '^|k|l']],
  ['with fewer cells', plain, [1, 1], [['1', '2']], [0, 0], ['a|b|c', '1|2|', 'd|e|f', 'g|h|i']],
  [
    'with more cells',
    plain,
    [1, 1],
    [['1', '2', '3', '4']],
    [0, 0],
    ['a*2|b*2|c*2', '1|2*2|3*2|4', 'd*2|e*2|f*2', 'g*2|h*2|i*2'],
  ],
  ['with titles', plain, [1, 1], [[wide('1', 2)], ['2', '3']], [0, 1], ['a|b|c', '1*2|', '2|3|', 'd|e|f', 'g|h|i']],
])('rows come in above another one: %s', (_what, target, [row, cell], source, [first, last], expected) => {
  const widths = (rows: readonly (readonly CellText[])[]): number[] =>
    Array.from({ length: Math.max(...rows.map(({ length }) => length)) }, () => 20);
  const document = doc(
    [100, 200],
    table(widths(target), target),
    p('between'),
    table(source ? widths(source) : [20], source ?? [['']]),
    p('after'),
  );
  document.RecalculateAllAtOnce(true);
  const made = document.Content[0] as CTable;
  const from = source ? (document.Content[2] as CTable) : made;
  const width = widthOf(made);
  const put = (): void => {
    from.SelectRange(0, first, from.Content[last]!.Content.length - 1, last);
    from.Document_SetThisElementCurrent(false);
    const copied = document.GetSelectedContent();
    document.RemoveSelection();
    const Paragraph = made.Content[row]!.Content[cell]!.Content.GetFirstParagraph()!;
    copied.Insert({ Paragraph, ContentPos: Paragraph.Get_StartPos() });
  };
  expect(edit(put, () => textsOf(made))).toEqual(expected);
  expect(widthOf(made)).toBe(width);
});

test.each([false, true])('a row is dragged above another one, as a suggestion: %s', (isTracked) => {
  const open = (): CDocument => {
    const document = doc([100, 200], table([20, 20, 20], plain), p('after'));
    document.RecalculateAllAtOnce(true);
    const made = document.Content[0] as CTable;
    document.SetGlobalTrackRevisions(isTracked);
    made.SelectRange(0, 2, 2, 2);
    made.Document_SetThisElementCurrent(false);
    const Paragraph = made.Content[0]!.Content[1]!.Content.GetFirstParagraph()!;
    document.dropSelectedText({ Paragraph, ContentPos: Paragraph.Get_StartPos() }, false);
    return document;
  };
  const [accepted, rejected] = [open(), open()];
  accepted.AcceptRevisionChanges(undefined, true);
  rejected.RejectRevisionChanges(undefined, true);
  const read = ({ Content: [made] }: CDocument): string[] => textsOf(made as CTable);
  expect(read(accepted)).toEqual(['g|h|i', 'a|b|c', 'd|e|f']);
  expect(read(rejected)).toEqual(isTracked ? ['a|b|c', 'd|e|f', 'g|h|i'] : ['g|h|i', 'a|b|c', 'd|e|f']);
});
