/*
 * Puts a small table into a cell of another one and compares the resulting rows as strings. There
 * "|" parts cells, "*2" marks a cell over two columns, "^" one that continues the cell above, and
 * "/" parts texts that follow each other in one cell. The listed cases run first as plain edits,
 * then with tracked changes, accepted in one table and rejected in another. The last test compares
 * the shading of cells instead of their text.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest';
import { edit, useHistory } from '../../../tests/editing.ts';
import { useFontPack } from '../../../tests/fontPack.ts';
import { type CellText, table, textsOf, wide } from '../../../tests/tables.ts';
import { doc, p } from '../../../tests/wordDocument.ts';
import { c_oKweShd } from '../../common/base/codes/textFormatting.ts';
import type { CDocument } from '../document/CDocument.ts';
import type { CTable } from '../table/CTable.ts';
import { CSelectedContent } from './CSelectedContent.ts';
import { CSelectedElement } from './CSelectedElement.ts';

beforeAll(useFontPack);
beforeEach(useHistory);

const plain = [
  ['a', 'b', 'c'],
  ['d', 'e', 'f'],
  ['g', 'h', 'i'],
];
/**
 * Index and column differ here: "b" is cell 1 of its row but stands in column 2, counted from 0. A
 * source two columns wide that starts there needs a fourth column.
 */
const across = [
  [wide('a', 2), 'b'],
  ['c', 'd', 'e'],
  [wide('f', 2), 'g'],
];
const down = [
  ['a', 'b', 'c'],
  ['^', 'd', 'e'],
  ['f', 'g', 'h'],
];

function open(rows: readonly (readonly CellText[])[]): CTable {
  // The longest row sets the number of columns, and spans aren't counted. At least one row must
  // therefore have a cell for each column, or the grid is too narrow.
  const widths = Array.from({ length: Math.max(...rows.map(({ length }) => length)) }, () => 20);
  const document = doc([100, 200], table(widths, rows), p('after'));
  document.RecalculateAllAtOnce(true);
  return document.Content[0] as CTable;
}

// The place counts cells of a row, not columns. The last entry is needed only where accepted
// changes differ from a plain edit: with "1", "2", "3" over "a*2|b", the wide cell is parted into
// "1|2|3", but when tracked it stays whole and takes two texts, "1/2*2|3".
test.each<
  [
    what: string,
    target: CellText[][],
    at: [row: number, cell: number],
    CellText[][],
    expected: string[],
    accepted?: string[],
  ]
>([
  [
    'a wide one',
    plain,
    [0, 0],
    [
      [wide('1', 2), '2'],
      ['3', '4', '5'],
    ],
    ['1*2|2', '3|4|5', 'g|h|i'],
  ],
  [
    'a wide one, beyond the last column',
    plain,
    [1, 1],
    [
      [wide('1', 2), '2'],
      ['3', '4', '5'],
    ],
    ['a|b|c|', 'd|1*2|2', 'g|3|4|5'],
  ],
  [
    'a high one',
    plain,
    [1, 1],
    [
      ['1', '2'],
      ['^', '3'],
    ],
    ['a|b|c', 'd|1|2', 'g|^|3'],
  ],
  [
    'the same ones',
    across,
    [0, 0],
    [
      [wide('1', 2), '2'],
      ['3', '4', '5'],
    ],
    ['1*2|2', '3|4|5', 'f*2|g'],
  ],
  ['one where two were merged', across, [0, 0], [['1']], ['1*2|b', 'c|d|e', 'f*2|g']],
  [
    'more cells than a row has',
    across,
    [0, 0],
    [['1', '2', '3']],
    ['1|2|3', 'c|d|e', 'f*2|g'],
    ['1/2*2|3', 'c|d|e', 'f*2|g'],
  ],
  ['each cell of a row', across, [0, 0], [['1', '2']], ['1*2|2', 'c|d|e', 'f*2|g']],
  [
    'a wide one over the half of another',
    across,
    [0, 1],
    [[wide('1', 2)], ['2', '3']],
    ['a*2|1*2', 'c|d|2|3', 'f*2|g|'],
  ],
  [
    'one text for each row of a high one',
    down,
    [0, 0],
    [['1'], ['2']],
    ['1|b|c', '2|d|e', 'f|g|h'],
    ['1/2|b|c', '^|d|e', 'f|g|h'],
  ],
  ['a high one over the half of another', down, [1, 1], [['1'], ['^']], ['a|b|c', '^|1|e', 'f|^|h']],
  [
    'a wide one over two beside a high one',
    [
      ['a', 'b', 'c'],
      ['d', 'e', 'f'],
      ['g', 'h', '^'],
    ],
    [0, 0],
    [['1', '2'], [wide('3', 2)]],
    ['1|2|c', '3*2|f', 'g|h|^'],
  ],
  [
    'a large one over a high one and two others',
    [
      ['a', 'b'],
      ['^', 'c'],
    ],
    [0, 0],
    [[wide('1', 2)], [wide('^', 2)], ['2', '3']],
    ['1*2', '^*2', '2|3'],
  ],
])('copied cells are merged as they were: %s', (_what, target, [row, cell], source, expected, accepted = expected) => {
  const read = ({ Parent }: CTable): string[] => textsOf((Parent as CDocument).Content[0] as CTable);
  const put = (made: CTable): void => {
    const content = new CSelectedContent();
    content.Add(new CSelectedElement(open(source), true));
    const paragraph = made.Content[row]!.Content[cell]!.Content.GetFirstParagraph()!;
    content.Insert({ Paragraph: paragraph, ContentPos: paragraph.Get_StartPos() });
  };
  const made = open(target);
  expect(
    edit(
      () => put(made),
      () => read(made),
    ),
  ).toEqual(expected);
  // Tracking starts after the tables are built, so that only the insertion is a change. Accepting
  // and rejecting each use up the changes, hence two tables.
  const suggested = [open(target), open(target)].map((one) => {
    (one.Parent as CDocument).SetGlobalTrackRevisions(true);
    put(one);
    return one;
  });
  (suggested[0]!.Parent as CDocument).AcceptRevisionChanges(undefined, true);
  (suggested[1]!.Parent as CDocument).RejectRevisionChanges(undefined, true);
  // Rejecting has to give back the untouched target, without the rows and columns that were added.
  expect(suggested.map(read)).toEqual([accepted, textsOf(open(target))]);
});

test('copied cells bring the ground that their text was written for', () => {
  const dark = { Value: c_oKweShd.Clear, Fill: { r: 112, g: 48, b: 160 } };
  const made = open(plain);
  const put = (): void => {
    const content = new CSelectedContent();
    // Only "1" has a ground. "2" lands in the next cell and leaves it without one, so the row
    // reads 112, undefined, undefined.
    content.Add(new CSelectedElement(open([[['1', (cell) => cell.Set_Shd(dark)], '2']]), true));
    const paragraph = made.Content[1]!.Content[0]!.Content.GetFirstParagraph()!;
    content.Insert({ Paragraph: paragraph, ContentPos: paragraph.Get_StartPos() });
  };
  const grounds = (): (number | undefined)[] => made.Content[1]!.Content.map(({ Pr }) => Pr.Shd?.Fill?.r);
  expect(edit(put, grounds)).toEqual([112, undefined, undefined]);
});
