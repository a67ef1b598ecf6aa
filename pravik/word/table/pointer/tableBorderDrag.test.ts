/*
 * Drags the lines of a small table with mouse events sent to a real document and compares the
 * table's shape afterwards. Each test lays the document out first, since the mouse positions are
 * reckoned from the table's bounds on page 0, and lays it out again before reading the result. The
 * cases cover column lines, outer edges, row lines and mirrored tables, then letting go of a line
 * without moving it. The last test calls the table directly, for a row that spans two pages.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest';
import { edit, useHistory } from '../../../../tests/editing.ts';
import { useFontPack } from '../../../../tests/fontPack.ts';
import { table, wide } from '../../../../tests/tables.ts';
import { doc, p } from '../../../../tests/wordDocument.ts';
import { linerule_AtLeast, tbllayout_Fixed } from '../../../common/base/codes/textFormatting.ts';
import { CMouseEventHandler } from '../../../common/view/pointer/mouse.ts';
import type { CDocument } from '../../document/CDocument.ts';
import type { CTable } from '../CTable.ts';

beforeAll(useFontPack);
beforeEach(useHistory);

/**
 * The middle row has a cell over two columns, so the line at 20 is missing there and its first
 * width stays 40 while that line moves.
 */
const rows = [
  ['a', 'b', 'c'],
  [wide('d', 2), 'e'],
  ['f', 'g', 'h'],
];

/** The left edge, the widths of the cells and the heights of the rows, in whole millimetres. */
const shapeOf = (made: CTable): string => {
  // Widths come in the order of the cells, which in a mirrored table runs from right to left.
  const widths = made.Content.map(({ Content }) =>
    Content.map(({ Metrics }) => Math.round(Metrics.X_grid_end - Metrics.X_grid_start)).join(' '),
  );
  const { Left } = made.Get_PageBounds(0);
  return `${Math.round(Left)}: ${widths.join(', ')}; ${made.Content.map(({ Height }) => Math.round(Height)).join(' ')}`;
};

// Positions are offsets from the table's top left corner. Moving the line at 20 to 26 turns widths
// 20 and 20 into 26 and 14; aiming for 55 stops at 36 and 4, as the narrower column keeps 4. In a
// mirrored table the same line lies between the third and second cells, so the third one grows to
// 26. Its left edge is at 40 because 60 of table end at the right of a page 100 wide.
test.each<[name: string, from: [number, number], to: [number, number], expected: string, isMirrored?: true]>([
  ['a line between two columns', [20, 5], [26, 15], '0: 26 14 20, 40 20, 26 14 20; 10 10 10'],
  ['a line goes no further than the narrower column allows', [20, 5], [55, 5], '0: 36 4 20, 40 20, 36 4 20; 10 10 10'],
  ['the right edge', [60, 15], [70, 15], '0: 20 20 30, 40 30, 20 20 30; 10 10 10'],
  ['the left edge', [0, 5], [5, 5], '5: 15 20 20, 35 20, 15 20 20; 10 10 10'],
  ['a line between two rows', [30, 10], [30, 18], '0: 20 20 20, 40 20, 20 20 20; 18 10 10'],
  ['a row keeps room for its text', [30, 29.8], [30, 2], '0: 20 20 20, 40 20, 20 20 20; 10 10 4'],
  ['a line of a mirrored table', [20, 5], [26, 15], '40: 20 14 26, 34 26, 20 14 26; 10 10 10', true],
  ['a line no further than the columns allow', [20, 5], [55, 5], '40: 20 4 36, 24 36, 20 4 36; 10 10 10', true],
  ['the right edge of a mirrored table', [60, 5], [55, 5], '40: 15 20 20, 35 20, 15 20 20; 10 10 10', true],
  ['the left edge of a mirrored table', [0, 15], [-10, 15], '30: 20 20 30, 40 30, 20 20 30; 10 10 10', true],
])('dragging %s', (_name, from, to, expected, isMirrored) => {
  // Fixed columns and rows of at least 10 put the lines at known places: 0, 20, 40 and 60 across,
  // 10, 20 and 30 down.
  const build = table([20, 20, 20], rows, (made) => {
    made.Set_TableLayout(tbllayout_Fixed);
    if (isMirrored) made.SetPr(Object.assign(made.Pr.Copy(), { BidiVisual: true }));
    for (const row of made.Content) row.Set_Height(10, linerule_AtLeast);
  });
  const document: CDocument = doc([100, 200], build, p('after'));
  document.RecalculateAllAtOnce(true);
  const made = document.Content[0] as CTable;
  // Read once before the drag, so the target stays put even when the left edge of the table moves.
  const { Left, Top } = made.Get_PageBounds(0);
  const mouse = Object.assign(new CMouseEventHandler(), { ClickCount: 1, IsLocked: true });
  const drag = (): void => {
    document.OnMouseDown(mouse, Left + from[0], Top + from[1], 0);
    // Makes sure the press took hold of a line; otherwise the drag would merely select text and
    // the failure would be harder to place.
    expect(document.IsMovingTableBorder()).toBe(true);
    document.OnMouseMove(mouse, Left + to[0], Top + to[1], 0);
    document.OnMouseUp(mouse, Left + to[0], Top + to[1], 0);
    document.RecalculateAllAtOnce(true);
  };
  // The shape is read from layout records, so the callback lays the document out before describing
  // it.
  edit(drag, () => {
    document.RecalculateAllAtOnce(true);
    return shapeOf(made);
  });
  document.RecalculateAllAtOnce(true);
  expect(shapeOf(made)).toBe(expected);
});

test('a click near a line is for the text, and Escape lets go of a line that is being dragged', () => {
  const build = table([20, 20, 20], rows, (made) => made.Set_TableLayout(tbllayout_Fixed));
  const document: CDocument = doc([100, 200], build, p('after'));
  document.RecalculateAllAtOnce(true);
  const made = document.Content[0] as CTable;
  const { Left, Top } = made.Get_PageBounds(0);
  const mouse = Object.assign(new CMouseEventHandler(), { ClickCount: 1, IsLocked: true });
  const before = shapeOf(made);
  // Half a millimetre beside the line at 20 is near enough to take hold of it.
  document.OnMouseDown(mouse, Left + 20.5, Top + 2, 0);
  expect(document.IsMovingTableBorder()).toBe(true);
  // Released where it was pressed, so this first round must leave the widths alone.
  document.OnMouseUp(mouse, Left + 20.5, Top + 2, 0);
  document.OnMouseDown(mouse, Left + 20.5, Top + 2, 0);
  document.OnMouseMove(mouse, Left + 30, Top + 2, 0);
  // Key code 27 is Escape. It comes while the line is held at 30, and the release that follows
  // must not apply that move.
  document.OnKeyDown({ keyCode: 27 } as Parameters<CDocument['OnKeyDown']>[0]);
  document.OnMouseUp(mouse, Left + 30, Top + 2, 0);
  document.RecalculateAllAtOnce(true);
  expect([shapeOf(made), document.IsMovingTableBorder()]).toEqual([before, false]);
});

// Pulling the left edge from 0.2 to 50 would leave the first column less than nothing; it stops at
// 4 and the other two keep their 20.
test('an edge that is dragged over the whole table leaves its column a width', () => {
  const build = table([20, 20, 20], rows, (made) => made.Set_TableLayout(tbllayout_Fixed));
  const document: CDocument = doc([100, 200], build, p('after'));
  document.RecalculateAllAtOnce(true);
  const made = document.Content[0] as CTable;
  const { Left, Top } = made.Get_PageBounds(0);
  const mouse = Object.assign(new CMouseEventHandler(), { ClickCount: 1, IsLocked: true });
  document.OnMouseDown(mouse, Left + 0.2, Top + 2, 0);
  document.OnMouseMove(mouse, Left + 50, Top + 2, 0);
  document.OnMouseUp(mouse, Left + 50, Top + 2, 0);
  document.RecalculateAllAtOnce(true);
  expect(made.TableGrid.map(Math.round)).toEqual([4, 20, 20]);
});

test('a row that goes on on the next page gets higher by as much as its line is dragged', () => {
  // Twenty line breaks in one cell on a page only 60 high make the single row run over two pages.
  const document = doc([100, 60], table([50], [['a\n'.repeat(20)]]), p('after'));
  const made = document.Content[0] as CTable;
  // Lays the document out and gives the row's height on each page. The first call also provides
  // the layout that shiftRowLine works from.
  const heights = (): number[] => {
    document.RecalculateAllAtOnce(true);
    return Object.values(made.RowsInfo[0]!.H);
  };
  const sum = (lengths: number[]): number => lengths.reduce((total, one) => total + one);
  const before = heights();
  expect(before).toHaveLength(2);
  made.shiftRowLine(0, 10);
  // The total is compared, since the added 10 may be shared out between the pages differently; one
  // decimal allows a difference below 0.05.
  expect(sum(heights())).toBeCloseTo(sum(before) + 10, 1);
});
