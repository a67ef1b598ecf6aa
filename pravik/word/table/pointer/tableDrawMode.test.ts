/*
 * Draws and erases in a small laid-out table through DrawTableCells and compares the outcome as
 * text, by borders or by grid. A table comes fresh from open() in each test, so no test sees the
 * strokes of another. In the expected texts a bar parts cells, ^ is a cell that goes on from the
 * row above, a slash joins the contents of merged cells and *2 is a span of two grid columns.
 * Strokes are given in the millimetres of the layout, which is why the table must be recalculated
 * before it is drawn on.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest';
import { edit, useHistory } from '../../../../tests/editing.ts';
import { useFontPack } from '../../../../tests/fontPack.ts';
import { table, textsOf } from '../../../../tests/tables.ts';
import { doc, p } from '../../../../tests/wordDocument.ts';
import { linerule_Exact, tbllayout_Fixed } from '../../../common/base/codes/textFormatting.ts';
import type { CDocument } from '../../document/CDocument.ts';
import type { CTable } from '../CTable.ts';

beforeAll(useFontPack);
beforeEach(useHistory);

/** Three rows of 10 millimetres, three columns of 20. */
function open(isMirrored = false): CTable {
  // Cell a goes down over the first two rows, so strokes near it also try how merged cells are
  // handled.
  const rows = [
    ['a', 'b', 'c'],
    ['^', 'd', 'e'],
    ['f', 'g', 'h'],
  ];
  const build = table([20, 20, 20], rows, (made) => {
    // Fixed columns and exact row heights keep the lines at 0, 20, 40 and 60 across and 0, 10, 20
    // and 30 down, whatever the text measures. The strokes below rely on these places.
    made.Set_TableLayout(tbllayout_Fixed);
    if (isMirrored) made.SetPr(Object.assign(made.Pr.Copy(), { BidiVisual: true }));
    for (const row of made.Content) row.Set_Height(10, linerule_Exact);
  });
  const document = doc([100, 200], build);
  document.RecalculateAllAtOnce(true);
  return document.Content[0] as CTable;
}

test.each<[name: string, figure: [number, number, number, number], isPen: boolean, expected: string[]]>([
  ['a vertical line through two rows', [30, 1, 31, 19], true, ['a*1|b||c', '^|d||e', 'f|g*2|h']],
  ['a line through one of the rows of a merged cell', [10, 1, 11, 9], true, ['a|*1|b|c', '^|^|d|e', 'f*2|g|h']],
  ['a horizontal line through one cell', [42, 15, 58, 16], true, ['a|b|c', '^|d|e', '^|^|', 'f|g|h']],
  ['an eraser across the line between two cells', [35, 12, 45, 18], false, ['a|b|c', '^|d/e*2', 'f|g|h']],
  ['an eraser that clicks on a line', [40, 15, 40, 15], false, ['a|b|c', '^|d/e*2', 'f|g|h']],
  ['an eraser that follows a line down', [40, 2, 40.5, 28], false, ['a|b/c*2', '^|d/e*2', 'f|g/h*2']],
  ['an eraser that follows a line across', [22, 20, 58, 20.5], false, ['a|b|c', '^|d/g|e/h', 'f|^|^']],
  ['an eraser along a row', [-2, 22, 62, 28], false, ['a|b|c', '^|d|e']],
  ['an eraser along a column', [41, -2, 59, 32], false, ['a|b', '^|d', 'f|g']],
  ['a pen that touches nothing', [80, 50, 80, 60], true, ['a|b|c', '^|d|e', 'f|g|h']],
])('%s', (_name, [x1, y1, x2, y2], isPen, expected) => {
  const made = open();
  const draw = (): void => void made.DrawTableCells(x1, y1, x2, y2, 0, 0, isPen);
  // The pen stroke that touches nothing is drawn outside edit, since it leaves the table as it
  // was. The horizontal line also keeps a|b|c as its first row, but it expects four rows and so
  // goes through edit.
  if (expected[0] === 'a|b|c' && expected.length === 3 && isPen) draw();
  else edit(draw, () => textsOf(made));
  expect(textsOf(made)).toEqual(expected.map((row) => row.replaceAll('*1', '')));
});

test('an eraser across all of a table takes it away', () => {
  const made = open();
  const document = made.Parent as CDocument;
  // The paragraph is what must be left in the document once the table is gone.
  document.AddToContent(1, p('after')(document));
  made.DrawTableCells(-2, -2, 62, 32, 0, 0, false);
  expect(document.Content.map((element) => element.IsTable())).toEqual([false]);
});

test('a frame in a cell is a table of its own, and a merged cell is found once by its head', () => {
  const made = open();
  // At 12 by 5 millimetres the stroke is straight in neither direction, so it becomes a frame in
  // cell g, put before the paragraph of that cell.
  made.DrawTableCells(23, 22, 35, 27, 0, 0, true);
  expect(made.Content[2]!.Content[1]!.Content.Content.map((element) => element.IsTable())).toEqual([true, false]);
  expect(made.GetCellsByRect(5, 14, 25, 16, 0)).toEqual([
    { Row: 0, Cell: 0 },
    { Row: 1, Cell: 1 },
  ]);
  expect(made.FindCellsToDelete({ Row: 0, Cell: 0 })).toHaveLength(2);
  expect(made.FindCellsToDelete({ Row: 0, Cell: 1 })).toEqual([]);
});

test('an eraser that clicks on an outer line takes the line alone', () => {
  const made = open();
  const corner = made.Content[0]!.Content[2]!;
  // With lines above and below, the cell is not open on all its outer sides, so losing the right
  // one does not remove the cell.
  for (const side of [0, 1, 2] as const) corner.CheckNonEmptyBorder(side);
  made.DrawTableCells(60.2, 5, 60.2, 5, 0, 0, false);
  expect(textsOf(made)).toEqual(['a|b|c', '^|d|e', 'f|g|h']);
  expect(([0, 1, 2] as const).map((side) => corner.GetBorder(side).IsNone())).toEqual([false, true, false]);
});

test('where columns run from right to left, the pen and the eraser work where they are seen', () => {
  const made = open(true);
  const left = made.Pages[0]!.X;
  made.DrawTableCells(left + 25, 11, left + 25, 19, 0, 0, true);
  expect(textsOf(made)[1]).toBe('^|d||e');
  // The cut is 5 from the left edge of the middle column and 15 from its right edge. The grid
  // counts from the right here, so 15 comes before 5.
  expect(made.TableGrid.map(Math.round)).toEqual([20, 15, 5, 20]);
  const corner = made.Content[0]!.Content[0]!;
  const sides = (): boolean[] => ([1, 3] as const).map((side) => corner.GetBorder(side).IsNone());
  // The first cell stands at the right, so the outer line seen at its right is side 3 of the cell,
  // not side 1.
  made.DrawTableCells(left + 59.8, 5, left + 59.8, 5, 0, 0, true);
  expect(sides()).toEqual([true, false]);
  // A line at the top keeps the cell from being deleted when its outer line is erased next.
  corner.CheckNonEmptyBorder(0);
  made.DrawTableCells(left + 60.2, 5, left + 60.2, 5, 0, 0, false);
  expect(sides()).toEqual([true, true]);
});

test('a click of the pen draws the line below a merged cell', () => {
  const made = open();
  // Row 1 holds the lower end of the merged cell, so the line goes to the cell there and not to
  // its head in row 0.
  made.DrawTableCells(10, 19.8, 10, 19.8, 0, 0, true);
  expect(made.Content.map(({ Content }) => Content[0]!.GetBorder(2).IsNone())).toEqual([true, false, true]);
});

test.each<[name: string, figure: [number, number, number, number], isPen: boolean]>([
  ['a line down', [30, 1, 30, 19], true],
  ['a line across', [42, 15, 58, 15], true],
  ['a row less', [-2, 22, 62, 28], false],
  ['a column less', [41, -2, 59, 32], false],
])('what was drawn while changes were tracked can be had back: %s', (_name, figure, isPen) => {
  const made = open();
  const document = made.Parent as CDocument;
  const before = textsOf(made);
  document.SetGlobalTrackRevisions(true);
  document.edit(0, () => void made.DrawTableCells(...figure, 0, 0, isPen));
  document.RejectRevisionChanges(undefined, true);
  expect(textsOf(made)).toEqual(before);
});
