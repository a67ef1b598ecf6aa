/*
 * These tests edit small tables and compare the outcome with short strings of cell texts. Most
 * open a fresh three-column table, place the cursor or a range of cells, run one table method and
 * read the whole table back. Many hand the change and a reader to `edit`, or run it through the
 * document's own `edit` so that tracked changes can then be accepted or rejected. Later tests
 * cover cursor moves, selection, hit testing, column widths, formatting and copying, which rest on
 * positions from a layout or on the table's selection state.
 */
import { beforeAll, beforeEach, expect, onTestFinished, test } from 'vitest';
import { edit, useHistory } from '../../../tests/editing.ts';
import { useFontPack } from '../../../tests/fontPack.ts';
import { type CellText, table, textsOf, wide } from '../../../tests/tables.ts';
import { doc, p } from '../../../tests/wordDocument.ts';
import { inline, shape } from '../../../tests/wordDrawings.ts';
import {
  c_oKweRevisionsChangeType,
  c_oKweTableSelectionType,
  reviewtype_Common,
  reviewtype_Remove,
  tbllayout_AutoFit,
  tbllayout_Fixed,
  tblwidth_Mm,
  vmerge_Continue,
  vmerge_Restart,
} from '../../common/base/codes/textFormatting.ts';
import { ReviewInfo } from '../../common/formatting/ReviewInfo.ts';
import { CTextFormattingPasteData } from '../../common/formatting/text/CTextFormattingPasteData.ts';
import { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import { ParaTextPr } from '../../common/formatting/text/ParaTextPr.ts';
import { global_mouseEvent } from '../../common/view/pointer/mouse.ts';
import { CInlineLevelSdt } from '../controls/CInlineLevelSdt.ts';
import type { CDocument } from '../document/CDocument.ts';
import { ParaHyperlink } from '../fields/ParaHyperlink.ts';
import { ParaRun } from '../run/ParaRun.ts';
import { CSelectedContent } from '../transfer/CSelectedContent.ts';
import type { CTable } from './CTable.ts';

beforeAll(useFontPack);
beforeEach(useHistory);

/**
 * Nine different letters, so that a wrong result shows which cell moved, vanished or took in
 * another.
 */
const square = [
  ['a', 'b', 'c'],
  ['d', 'e', 'f'],
  ['g', 'h', 'i'],
];

/**
 * Lays the rows out in fixed columns 20 wide, on a page 100 by 200. The table stands between two
 * paragraphs, hence `Content[1]`. The full recalculation comes before the return because tests
 * read bounds, grid widths and hit points straight away.
 */
function open(rows: readonly (readonly CellText[])[] = square): CTable {
  const widths = [20, 20, 20];
  const build = table(widths, rows, (made) => made.Set_TableLayout(tbllayout_Fixed));
  const document = doc([100, 200], p('before'), build, p('after'));
  document.RecalculateAllAtOnce(true);
  return document.Content[1] as CTable;
}

/** Puts the cursor into a cell, or selects from one cell to another: `1.2` is the third cell of the second row. */
function select(made: CTable, from: string, to?: string): void {
  const [row = 0, cell = 0] = from.split('.').map(Number);
  // Some tests call this several times on one table, so the selection of the step before has to go
  // before the cursor gets its new cell.
  made.RemoveSelection();
  made.CurCell = made.Content[row]!.Content[cell]!;
  // `SelectRange` takes the cell before the row for both corners, the reverse of the `row.cell`
  // notation. From `0.1` to `1.2` becomes `SelectRange(1, 0, 2, 1)`. Without `to` there is just a
  // cursor and no range.
  const [endRow = 0, endCell = 0] = (to ?? '').split('.').map(Number);
  if (to) made.SelectRange(cell, row, endCell, endRow);
}

/**
 * Here the index of a cell and its grid column differ: `b` is cell 1 of its row but stands in
 * column 2, since `a` covers columns 0 and 1. `c` goes on through the last row, whose cell 0 is a
 * mere continuation.
 */
const across = [
  [wide('a', 2), 'b'],
  ['c', 'd', 'e'],
  ['^', 'f', 'g'],
];

/**
 * `e` begins in the middle row and goes on into the last one, with ordinary cells on both sides.
 */
const merged = [
  ['a', 'b', 'c'],
  ['d', 'e', 'f'],
  ['g', '^', 'i'],
];

// In the expected strings `|` parts cells, `*2` is a span of two grid columns, `^` a cell that
// continues the one above, `/` parts paragraphs that were joined in one cell, and a dot at either
// end a grid column that the row leaves uncovered. Rows that are left out of a case mean `square`.
test.each<[name: string, from: string, to: string | undefined, (made: CTable) => unknown, string[], CellText[][]?]>([
  ['a row below', '1.0', undefined, (made) => made.AddTableRow(false, 1), ['a|b|c', 'd|e|f', '||', 'g|h|i']],
  ['two rows above', '1.0', '2.0', (made) => made.AddTableRow(true, 2), ['a|b|c', '||', '||', 'd|e|f', 'g|h|i']],
  [
    'a row in a merged cell',
    '1.1',
    undefined,
    (made) => made.AddTableRow(false, 1),
    ['a*2|b', 'c|d|e', '^||', '^|f|g'],
    across,
  ],
  ['a column on the right', '0.0', undefined, (made) => made.AddTableColumn(false, 1), ['a||b|c', 'd||e|f', 'g||h|i']],
  [
    'a column in a wide cell',
    '1.0',
    undefined,
    (made) => made.AddTableColumn(false, 1),
    ['a*3|b', 'c||d|e', '^||f|g'],
    across,
  ],
  ['no second row', '1.2', undefined, (made) => made.RemoveTableRow(), ['a|b|c', 'g|h|i']],
  ['no first two columns', '0.0', '0.1', (made) => made.RemoveTableColumn(), ['c', 'f', 'i']],
  ['a narrower wide cell', '1.1', undefined, (made) => made.RemoveTableColumn(), ['a|b', 'c|e', '^|g'], across],
  ['no cell', '1.0', '1.0', (made) => made.RemoveTableCells(), ['a|b|c', 'e|f.', 'g|h|i']],
  [
    'no row in which a merged cell begins',
    '1.1',
    undefined,
    (made) => made.RemoveTableRow(),
    ['a*2|b', 'c|f|g'],
    across,
  ],
  ['no cell before a merged one', '1.0', '1.0', (made) => made.RemoveTableCells(), ['a|b|c', 'e|f.', 'g||i'], merged],
  ['no merged cell', '1.1', '1.1', (made) => made.RemoveTableCells(), ['a|b|c', 'd|f.', 'g|i.'], merged],
  ['one of four cells', '0.0', '1.1', (made) => made.MergeTableCells(), ['a/b/d/e*2|c', '^*2|f', 'g|h|i']],
  ['rows that were merged whole as one', '0.0', '1.2', (made) => made.MergeTableCells(), ['a/b/c/d/e/f*3', 'g|h|i']],
  ['two cells of one', '1.1', undefined, (made) => made.SplitTableCells(2, 1), ['a|b*2|c', 'd|e||f', 'g|h*2|i']],
  [
    'four cells of one',
    '1.1',
    undefined,
    (made) => made.SplitTableCells(2, 2),
    ['a|b*2|c', 'd|e||f', '^|||^', 'g|h*2|i'],
  ],
  ['empty cells', '0.1', '1.2', (made) => made.Remove(), ['a||', 'd||', 'g|h|i']],
])('an edit gives %s', (_name, from, to, action, expected, rows) => {
  // Passing `undefined` for `rows` brings in the default of `open`, so cases without a last entry
  // get the plain nine letters.
  const made = open(rows);
  const texts = edit(
    () => {
      select(made, from, to);
      action(made);
    },
    () => textsOf(made),
  );
  // One case traced: in `merged`, taking out `d` moves `e` and `f` one column to the left, giving
  // `e|f.`. The cell under the old place of `e` then has nothing to continue, so the last row
  // reads `g||i`, with an empty cell of its own instead of `^`.
  expect(texts).toEqual(expected);
  for (const row of made.Content) {
    // Spans plus uncovered columns must add up to the grid, or cells would no longer line up
    // between rows. For `e|f.` that is 0 before, 1 + 1 for the cells and 1 after, which makes 3.
    // Continuing cells count like others.
    const end = row.Content.reduce((sum, cell) => sum + cell.GetGridSpan(), row.columnsBefore) + row.columnsAfter;
    expect(end, 'every row covers the grid').toBe(made.TableGrid.length);
  }
});

// Merges and splits are made with tracking on and then rejected, which must bring back the letters
// in their old cells. `to` is missing for the split, which starts from a cursor.
test.each<[name: string, to: string | undefined, (made: CTable) => unknown, string[]]>([
  ['merged', '1.1', (made) => made.MergeTableCells(), ['a|b|c', 'd|e|f', 'g|h|i']],
  ['merged, whole rows of them', '1.2', (made) => made.MergeTableCells(), ['a|b|c', 'd|e|f', 'g|h|i']],
  [
    'merged, and once more with another one',
    '1.1',
    (made) => {
      // This replaces the range that the test body has selected. `b`, `c`, `e` and `f` are joined
      // first, so in the next selection `0.1` already names the joined cell, and `a` is merged
      // with that.
      select(made, '0.1', '1.2');
      made.MergeTableCells();
      select(made, '0.0', '0.1');
      made.MergeTableCells();
    },
    ['a|b|c', 'd|e|f', 'g|h|i'],
  ],
  [
    'merged, below a row that is new since,',
    '1.1',
    (made) => {
      made.MergeTableCells();
      // With tracking off the new row is no tracked change, so rejecting leaves it in place. It
      // takes the shape of the merged row it was made from, one cell over two columns and one
      // more, hence `*2|` in the result.
      (made.Parent as CDocument).SetGlobalTrackRevisions(false);
      made.AddTableRow(true, 1);
    },
    ['*2|', 'a|b|c', 'd|e|f', 'g|h|i'],
  ],
  ['split', undefined, (made) => made.SplitTableCells(2, 2), ['a|b|c', 'd|e|f', 'g|h|i']],
])('cells that were %s while changes were tracked can be had back', (_name, to, action, expected) => {
  const made = open();
  const document = made.Parent as CDocument;
  document.SetGlobalTrackRevisions(true);
  select(made, '0.0', to);
  document.edit(0, () => action(made));
  // Proves that the action did change something; without this, an action that does nothing would
  // pass the comparison after the rejection.
  expect(textsOf(made)).not.toEqual(expected);
  const texts = edit(
    () => document.RejectRevisionChanges(undefined, true),
    () => textsOf(made),
  );
  expect(texts).toEqual(expected);
});

// The four columns are 10, 20, 30 and 40 wide, so a width that comes back wrong cannot hide behind
// equal columns. Positions count cells, not columns: in the first case `0.0` to `0.1` joins `a`
// over columns 0 and 1 with `b` in column 2.
test.each([
  ['0.0', '0.1', [[wide('a', 2), 'b', 'c']]],
  ['0.0', '0.1', [['a', wide('b', 2), 'c']]],
  ['0.1', '0.2', [['a', wide('b', 2), 'c']]],
])('cells from %s to %s that are had back are as wide as they were, also over several columns', (from, to, rows) => {
  const build = table([10, 20, 30, 40], [...rows, ['d', 'e', 'f', 'g']], (made) =>
    made.Set_TableLayout(tbllayout_Fixed),
  );
  const document = doc([110, 200], build, p('after'));
  document.RecalculateAllAtOnce(true);
  const made = document.Content[0] as CTable;
  // Reads the preferred widths of the first row along with the texts, as the spans alone could be
  // right while the cells have kept the width of the merged one.
  const read = (): unknown => [textsOf(made), made.Content[0]!.Content.map((cell) => cell.Pr.TableCellW?.W)];
  const before = read();
  document.SetGlobalTrackRevisions(true);
  select(made, from, to);
  document.edit(0, () => void made.MergeTableCells());
  document.RejectRevisionChanges(undefined, true);
  expect(read()).toEqual(before);
});

test.each([
  ['the row', c_oKweRevisionsChangeType.RowsRem],
  ['the text of a cell', c_oKweRevisionsChangeType.TextRem],
])('rows removed while changes are tracked are seen by their text, and come back with %s', (_name, change) => {
  const made = open();
  const document = made.Parent as CDocument;
  document.SetGlobalTrackRevisions(true);
  select(made, '1.0');
  document.edit(0, () => made.RemoveTableRow());
  // A row counts as struck when the paragraphs of all its cells have a run that is marked as
  // removed and holds something. The check on the length keeps an empty run with that mark from
  // standing in for text.
  const struckRows = (): boolean[] =>
    made.Content.map(({ Content }) =>
      Content.every(({ Content: text }) =>
        text
          .GetAllParagraphs()
          .every((one) =>
            one.CheckRunContent((run) => run.GetReviewType() === reviewtype_Remove && run.Content.length > 0),
          ),
      ),
    );
  // The row is still in the table after its removal, since tracking marks it instead of taking it
  // out.
  expect(struckRows()).toEqual([false, true, false]);
  // To reject the row change the whole row is selected. For the text change the cursor simply
  // stays in cell `1.0`.
  if (change === c_oKweRevisionsChangeType.RowsRem) made.SelectRows(1, 1);
  document.edit(0, () => made.RejectRevisionChanges(change));
  expect(struckRows()).toEqual([false, false, false]);
  // Both ways must clear the mark of the row itself too, even when the change that was rejected is
  // the text of one cell.
  expect(made.Content[1]!.GetReviewType()).toBe(reviewtype_Common);
});

test.each([
  ['0.1', '0.1'],
  ['1.1', '1.1'],
  ['0.1', '1.1'],
])('accepting that rows %s to %s go leaves what there would be had nobody tracked it', (from, to) => {
  // The same removal runs once untracked and once tracked, and the two results are compared with
  // each other. `a` covers the first two rows, so the cases take out the row where it begins, the
  // row where it goes on, and both.
  const left = [false, true].map((isTracked) => {
    const made = open([
      ['a', 'b'],
      ['^', 'c'],
      ['d', 'e'],
    ]);
    const document = made.Parent as CDocument;
    document.SetGlobalTrackRevisions(isTracked);
    select(made, from, to);
    document.edit(0, () => void made.RemoveTableRow());
    document.AcceptRevisionChanges(undefined, true);
    return textsOf(made);
  });
  expect(left[1]).toEqual(left[0]);
});

// Two tables whose columns no longer match what they were at the start: in `joined` the width
// changes after the merge, in `late` a column is added before it.
test('texts of cells that were merged come back after the columns have changed, and none is hidden', () => {
  const joined = open([[wide('title', 3)], ...square.slice(0, 2)]);
  const late = open([
    ['a', 'b', 'c'],
    ['^', 'e', 'f'],
  ]);
  const texts = [joined, late].map((made) => {
    const document = made.Parent as CDocument;
    document.SetGlobalTrackRevisions(true);
    if (made === late) {
      select(made, '1.1');
      made.AddTableColumn();
    }
    // In `late` the second row has four cells by now, so `1.3` is `f`. In `joined` the range takes
    // in `a`, `b`, `d` and `e`, below the title.
    select(made, '1.0', made === late ? '1.3' : '2.1');
    document.edit(0, () => void made.MergeTableCells());
    select(made, '1.0');
    if (made === joined) document.edit(0, () => made.SetColumnWidth(30));
    document.RejectRevisionChanges(undefined, true);
    return textsOf(made);
  });
  expect(texts[0]).toEqual(['title*3', 'a|b|c', 'd|e|f']);
  // For this table the test asks just that `f` is still somewhere in the texts, not in which cell
  // it ends up.
  expect(texts[1]!.join()).toContain('f');
});

// Removing column 0 takes away `a`, `d` and `g`, while the cells over it lose one column of their
// span: `title*3` becomes `title*2`, and `total*2` becomes a plain `total`. The grid is compared
// as well, so a column without cells would be noticed.
test('accepting that a column goes makes titles over it narrower, as without tracking', () => {
  const [plain, settled] = [false, true].map((isTracked) => {
    const made = open([[wide('title', 3)], ...square, [wide('total', 2), 'j']]);
    const document = made.Parent as CDocument;
    document.SetGlobalTrackRevisions(isTracked);
    select(made, '1.0');
    document.edit(0, () => void made.RemoveTableColumn());
    document.AcceptRevisionChanges(undefined, true);
    return [textsOf(made), made.TableGrid];
  });
  expect(plain![0]).toEqual(['title*2', 'b|c', 'e|f', 'h|i', 'total|j']);
  expect(settled).toEqual(plain);
});

test('a row that comes back leaves alone what other people have removed in it', () => {
  const made = open();
  const document = made.Parent as CDocument;
  // The first runs of `d` and `e`. The one of `e` is marked as removed under another user name
  // before tracking starts, so its mark is older than the removal of the row.
  const [own, others] = made.Content[1]!.Content.map(
    ({ Content }) => Content.GetFirstParagraph()!.Content[0] as ParaRun,
  );
  const other = new ReviewInfo();
  other.UserName = 'Ann';
  others!.SetReviewTypeWithInfo(reviewtype_Remove, other);
  document.SetGlobalTrackRevisions(true);
  select(made, '1.0');
  document.edit(0, () => made.RemoveTableRow());
  made.SelectRows(1, 1);
  document.edit(0, () => made.RejectRevisionChanges(c_oKweRevisionsChangeType.RowsRem));
  // Rejecting the row gives back `d`, which went with the row, but `e` keeps the mark that belongs
  // to the other user.
  expect([own!.GetReviewType(), others!.GetReviewType()]).toEqual([reviewtype_Common, reviewtype_Remove]);
});

test('a row that is added while changes are tracked comes with its looks', () => {
  const made = open();
  const document = made.Parent as CDocument;
  // Height and bold are set before tracking is switched on, so they are no tracked changes
  // themselves. The last two expectations then show that the new row has the formatting without a
  // record of a formatting change.
  made.Content[1]!.SetHeight(20);
  made.Content[1]!.Content[0]!.Content.GetFirstParagraph()!.SetDirectTextPr(
    Object.assign(new CTextPr(), { Bold: true }),
  );
  document.SetGlobalTrackRevisions(true);
  select(made, '1.0');
  made.AddTableRow();
  const row = made.Content[2]!;
  const mark = row.Content[0]!.Content.GetFirstParagraph()!.GetParaEndRun()!;
  expect([row.Pr.Height?.Value, mark.Pr.Bold, row.Pr.HavePrChange(), mark.HavePrChange()]).toEqual([
    20,
    true,
    false,
    false,
  ]);
});

// The first cell gets five items in front of its `a`, and just the bold words may lend their looks
// to the new row. Italic, underline or strikeout in the result would name the item that was
// wrongly taken: the placeholder, the link or the run without text.
test.each([false, true])(
  'words of a new row look like those above, behind others (in a control: %s)',
  (isInControl) => {
    const made = open();
    const line = made.Content[0]!.Content[0]!.Content.GetFirstParagraph()!;
    const runOf = (look: Partial<CTextPr>, text = ''): ParaRun => {
      const run = new ParaRun(line);
      run.AddText(text);
      run.Set_Pr(Object.assign(new CTextPr(), look));
      return run;
    };
    const picture = runOf({});
    picture.Add_ToContent(0, inline(shape('rect', 5, 5)));
    const link = new ParaHyperlink();
    link.AddToContent(0, runOf({ Underline: true }, 'link'));
    const blank = new CInlineLevelSdt();
    blank.AddToContent(0, runOf({ Italic: true }, 'Choose'));
    // This turns the italic text into a placeholder, which is a prompt and not something that was
    // written in the cell.
    blank.SetShowingPlcHdr(true);
    const control = new CInlineLevelSdt();
    const words = runOf({ Bold: true }, 'words');
    control.AddToContent(0, words);
    const items = [picture, runOf({ Strikeout: true }), link, blank, isInControl ? control : words];
    // Index and position go up together, so the items keep the order of the array and the old
    // content is pushed behind them.
    for (const [index, item] of items.entries()) line.Internal_Content_Add(index, item);
    select(made, '0.0');
    made.AddTableRow();
    // The cell in the new row is empty, so its looks are read from the run that holds the end mark
    // of its paragraph.
    const { Pr } = made.Content[1]!.Content[0]!.Content.GetFirstParagraph()!.GetParaEndRun()!;
    expect([Pr.Bold, Pr.Underline, Pr.Italic, Pr.Strikeout]).toEqual([true, undefined, undefined, undefined]);
  },
);

// Splitting `e` into one column and two rows adds a row to the table. `d` and `f` must then span
// both rows, so they restart a merge in the first and continue it in the second, while the lower
// half of `e` starts anew.
test('the cells beside a split one say that they go on', () => {
  const made = open();
  select(made, '1.1');
  made.SplitTableCells(1, 2);
  const merges = made.Content.map(({ Content }) => Content.map(({ Pr }) => Pr.VMerge));
  const [Go, Start] = [vmerge_Continue, vmerge_Restart];
  expect(merges.slice(1, 3)).toEqual([
    [Start, undefined, Start],
    [Go, Start, Go],
  ]);
});

// Rows repeat as headings only as an unbroken block from the top. The first two are headings, so a
// row put above or between them must become one as well, and so must both halves of a split
// heading row. A row below the block stays ordinary.
test.each([
  ['above all headings', '0.0', (made: CTable) => made.AddTableRow(true), [true, true, true, undefined]],
  ['between headings', '0.0', (made: CTable) => made.AddTableRow(), [true, true, true, undefined]],
  ['below them', '1.0', (made: CTable) => made.AddTableRow(), [true, true, undefined, undefined]],
  ['in a part of one', '1.1', (made: CTable) => made.SplitTableCells(1, 2), [true, true, true, undefined]],
])('a new row %s leaves no gap in what repeats', (_name, at, change, expected) => {
  const made = open();
  for (const row of made.Content.slice(0, 2)) row.SetHeader(true);
  select(made, at);
  change(made);
  expect(made.Content.map(({ Pr }) => Pr.TableHeader)).toEqual(expected);
});

test('a frame in a cell is not for new rows', () => {
  const made = open();
  const [framed] = made.Content[1]!.Content[0]!.Content.GetAllParagraphs();
  // Even a frame without any settings counts, as the property is then defined. The new row takes
  // its paragraph from this one but must come without it.
  framed!.Set_FramePr({});
  select(made, '1.0');
  made.AddTableRow(false);
  expect(made.Content[2]!.Content[0]!.Content.GetFirstParagraph()!.Pr.FramePr).toBeUndefined();
});

// With everything selected, each of the three removals returns false and changes nothing, so a
// table never ends up without cells.
test('what would leave nothing is refused', () => {
  const made = open();
  made.SelectAll();
  expect([made.RemoveTableRow(), made.RemoveTableColumn(), made.RemoveTableCells()]).toEqual([false, false, false]);
  expect(textsOf(made)).toHaveLength(3);
  // A range that leaves one row over is accepted: cells in rows 0 and 1 are enough to take out
  // both rows whole.
  select(made, '0.0', '1.1');
  expect(made.Row_Remove2()).toBe(true);
  expect(textsOf(made)).toEqual(['g|h|i']);
});

test('the rows of a table that was split know their places after redo, too', () => {
  const made = open();
  const document = made.Parent as CDocument;
  edit(
    () => {
      // Splitting at row 1 leaves one row in the old table and returns a new one with the other
      // two. The caller has to put that into the document, right behind the old table at position
      // 2.
      select(made, '1.0');
      document.AddToContent(2, made.Split()!);
    },
    () => document.Content.map((element) => (element as CTable).Content.map((row) => row.Index ?? '')),
  );
  // The rows had the indexes 1 and 2 before, and must count from 0 in their new table.
  expect((document.Content[2] as CTable).Content.map(({ Index }) => Index)).toEqual([0, 1]);
});

// No recalculation takes place here, so the new column has to get its width from the stored grid:
// 30, like the column of the cursor.
test('a column is added to a table that was never laid out', () => {
  const document = doc([100, 200], table([20, 30], [['a', 'b']]), p(''));
  const made = document.Content[0] as CTable;
  select(made, '0.1');
  made.AddTableColumn(false, 1);
  expect(made.TableGrid).toEqual([20, 30, 30]);
});

// The table fills the page of 80 with a single column. With automatic layout the two columns share
// that width, 40 each; with fixed layout the new one is as wide as its neighbour, 80, and the
// table grows beyond the page.
test.each([
  ['the text', tbllayout_AutoFit, [40, 40]],
  ['nothing', tbllayout_Fixed, [80, 80]],
])('where %s sets the widths, a table has those that fit the page with a new column', (_what, layout, expected) => {
  const document = doc(
    [80, 200],
    table([80], [['a']], (made) => made.Set_TableLayout(layout)),
    p(''),
  );
  document.RecalculateAllAtOnce(true);
  const made = document.Content[0] as CTable;
  // Grid widths first, then the widths that the cells carry, which is why the expected numbers are
  // listed twice. Both must agree, or the next layout could work from the wrong one.
  const widths = (): number[] =>
    [...made.TableGrid, ...made.Content[0]!.Content.map((cell) => cell.GetW().GetCalculatedValue(0))].map(Math.round);
  select(made, '0.0');
  document.edit(0, () => void made.AddTableColumn(false, 1));
  expect(widths()).toEqual([...expected, ...expected]);
});

test('the cursor goes from cell to cell, and a selection that leaves a cell takes whole ones', () => {
  const made = open(across);
  const place = (): string => `${made.CurCell!.GetRowIndex()}.${made.CurCell!.Index}`;
  made.MoveCursorToStartPos(false);
  const seen: string[] = [place()];
  // One move may just pass a letter, so a place is noted only when the cell changes. The walk ends
  // when the move returns false, at the end of the table. `2.0` never shows up, because it
  // continues `c` and has no place for the cursor.
  while (made.MoveCursorRight(false, false)) if (seen.at(-1) !== place()) seen.push(place());
  expect(seen).toEqual(['0.0', '0.1', '1.0', '1.1', '1.2', '2.1', '2.2']);
  expect(made.MoveCursorUp(false) && place()).toBe('1.2');
  // From below, a merged cell is entered where it begins.
  made.MoveCursorUpToLastRow(5, 0, false);
  expect(place()).toBe('1.0');
  select(made, '1.1');
  // From the end of `d` the first step to the right takes the paragraph mark and the second leaves
  // the cell, which turns the selection into whole cells `d` and `e`. Going down adds `f` and `g`.
  made.CurCell!.Content.MoveCursorToEndPos(false);
  // The mark of the paragraph comes first.
  made.MoveCursorRight(true, false);
  made.MoveCursorRight(true, false);
  made.MoveCursorDown(true);
  expect([made.IsCellSelection(), made.GetSelectedText()]).toEqual([true, expect.stringMatching(/^d\s*e\s*f\s*g/)]);
  // The tab key selects what is in the next cell; the document knows, and lets go of it.
  const document = made.Parent as CDocument;
  document.RemoveSelection();
  made.MoveCursorToCell(true);
  expect(document.IsSelectionUse()).toBe(true);
  document.RemoveSelection();
  expect(made.CurCell!.Content.IsSelectionUse()).toBe(false);
});

// Ranges follow grid columns and grow until no merged cell is cut. From `f`, one step to the left
// reaches the continuation of `c`, which begins a row higher, so `1.0` and `1.1` come along. At
// the outer edge of the table the selection is the cell itself.
test.each<[from: string, keys: string, selected: string]>([
  ['0.1', '↓↓', '0.1 1.2 2.2'],
  ['1.2', '↑↓', '1.2'],
  ['1.2', '→', '1.2'],
  ['1.0', '←', '1.0'],
  ['2.1', '←', '1.0 1.1 2.0 2.1'],
  ['1.0', '→→→', '1.0 1.1 1.2 2.0 2.1 2.2'],
])('from cell %s, %s with Shift selects %s', (from, keys, selected) => {
  const made = open(across);
  select(made, from);
  // The loop repeats a key until whole cells are selected, then a further key acts once, since the
  // body runs before the check. A move that never gets to whole cells would keep the test running
  // forever.
  const moves = { '↑': 'MoveCursorUp', '↓': 'MoveCursorDown', '←': 'MoveCursorLeft', '→': 'MoveCursorRight' } as const;
  // The letter of the cell and its end may come first.
  for (const key of keys)
    do made[moves[key as keyof typeof moves]](true);
    while (!made.IsCellSelection());
  expect(
    made
      .GetSelectionArray()
      .map(({ Row, Cell }) => `${Row}.${Cell}`)
      .join(' '),
  ).toBe(selected);
});

test('a column is selected at its top, and without the title over all of them', () => {
  const made = open([[wide('title', 3)], ...square]);
  const selected = (): string => made.GetSelectedText()!.replaceAll(/\s/g, '');
  // The cursor is in `e`, and the title over all three columns would widen the range to the full
  // table if it counted. It is left out, so just `b`, `e` and `h` remain.
  select(made, '2.1');
  made.SelectTable(c_oKweTableSelectionType.Column);
  expect(selected()).toBe('beh');
  const plain = open();
  const { Top, Left } = plain.Get_PageBounds(0);
  // A press just under the top edge selects the column below it: 50 lies in the third one, from 40
  // to 60. Dragging on to 30 reaches the second, which is added.
  plain.Selection_SetStart(Left + 50, Top + 0.2, 0);
  expect(plain.GetSelectedText()!.replaceAll(/\s/g, '')).toBe('cfi');
  for (const x of [40, 30]) plain.Selection_SetEnd(Left + x, Top + 0.2, 0, null);
  expect(plain.GetSelectedText()!.replaceAll(/\s/g, '')).toBe('bcefhi');
});

test('a selection that comes from outside takes whole rows', () => {
  const made = open();
  const document = made.Parent as CDocument;
  document.MoveCursorToStartPos();
  const { X, Y } = made.Content[1]!.Content[1]!.Content.GetFirstParagraph()!;
  // The selection starts in the paragraph before the table and ends in the middle cell `e`, yet
  // `f` belongs to it too. One more step to the right then takes the next row as a whole.
  document.MoveCursorToXY(X, Y + 1, true, true, 0);
  expect(made.GetSelectedText()?.replaceAll(/\s/g, '')).toBe('abcdef');
  document.MoveCursorRight(true);
  expect(made.GetSelectedText()?.replaceAll(/\s/g, '')).toBe('abcdefghi');
});

test('what is typed over a row stands where people see it, not in what goes on a cell above', () => {
  const made = open(across);
  made.SelectRows(2, 2);
  made.Remove(1, false, false, true);
  // The first cell of the row continues `c`, so text typed there would not be seen. The cursor
  // goes to `f` instead.
  expect(made.CurCell).toBe(made.Content[2]!.Content[1]);
  // Somebody else merges the cell with the cursor.
  select(made, '2.2');
  made.Content[2]!.Content[2]!.SetVMerge(vmerge_Continue);
  // Once its cell has become a continuation, the cursor must move to the cell above, where the
  // merge begins.
  expect(made.CurCell).toBe(made.Content[1]!.Content[2]);
});

test('a point finds its cell, its borders and the strips that select rows and columns', () => {
  const made = open(across);
  made.Set_TableCellMar(2, 0, 2, 0);
  (made.Parent as CDocument).RecalculateAllAtOnce(true);
  const { Top, Left } = made.Get_PageBounds(0);
  // The points lie in columns 20 wide, measured from the corner of the table. At (5, 9) the row is
  // the last one, but the answer is `1, 0`, as `c` begins there; at (30, 1) the wide `a` is cell 0
  // although the point is in column 1.
  const at = (x: number, y: number): number[] => Object.values(made.private_GetCellByXY(Left + x, Top + y, 0));
  expect([at(30, 1), at(50, 1), at(5, 9), at(30, 9)]).toEqual([
    [0, 0],
    [0, 1],
    [1, 0],
    [2, 1],
  ]);
  const hit = (x: number, y: number) => made.private_CheckHitInBorder(Left + x, Top + y, 0);
  // 39.8 is just left of the edge between `a` and `b` at 40 and gives 1, the right border; 4 is
  // near the bottom of the first row and gives 2. At 30 there is no border near, which is -1.
  expect([hit(39.8, 2).Border, hit(10, 4).Border, hit(30, 2).Border]).toEqual([1, 2, -1]);
  // Left of the table is the strip for rows, above it the one for columns, and right after the
  // left edge of a cell, here 20, the one for that cell.
  expect([hit(-3, 2).RowSelection, hit(30, -1.2).ColumnSelection, hit(20.9, 6).CellSelection]).toEqual([
    true,
    true,
    true,
  ]);
  expect([made.IsTableBorder(Left + 40.2, Top + 2, 0), made.IsTableBorder(Left + 30, Top + 2, 0)]).toEqual([
    made,
    null,
  ]);
  // Dragging from the wide `a` down to `d` also selects `c`, because the range takes in the full
  // width of `a`, from 0 to 40.
  made.Selection_SetStart(Left + 30, Top + 1, 0);
  made.Selection_SetEnd(Left + 30, Top + 6, 0, null);
  expect(made.GetSelectionArray()).toEqual([
    { Row: 0, Cell: 0 },
    { Row: 1, Cell: 0 },
    { Row: 1, Cell: 1 },
  ]);
  expect(made.getSelectionRects(0)).toHaveLength(3);
  // A finger there means the start of the line.
  global_mouseEvent.isFinger = true;
  // The flag is shared by the whole module, so it is put back even if the expectation below fails.
  onTestFinished(() => void (global_mouseEvent.isFinger = false));
  expect(hit(20.9, 6).CellSelection).toBe(false);
});

test('formatting goes to all of the selected cells, typing to the first one', () => {
  const made = open();
  select(made, '0.0', '1.1');
  made.AddToParagraph(new ParaTextPr({ Bold: true }));
  made.SetParagraphAlign(2);
  const isBold = made.allCells().map((cell) => cell.Content.GetFirstParagraph()!.Get_FirstTextPr().Bold === true);
  // Nine digits, row by row: the first two cells of the first two rows are bold.
  expect(isBold.map(Number).join('')).toBe('110110000');
  expect(made.GetCalculatedTextPr()?.Bold).toBe(true);
  made.SelectAll();
  // All cells together are partly bold and partly not, and the same goes for the alignment, so
  // neither has a common value.
  expect([made.GetCalculatedTextPr()?.Bold, made.GetCalculatedParaPr()?.Jc]).toEqual([undefined, undefined]);
  // With these arguments just the first cell is emptied, as for typing over a selection.
  // `Remove()` without arguments empties all selected cells.
  made.Remove(1, true, false, true);
  expect(textsOf(made)[0]).toBe('|b|c');
  made.Set_TableInd(13);
  made.SelectAll();
  made.IncreaseDecreaseIndent(true);
  // The indent goes from 13 to 25, which is twice 12.5; adding 12.5 to it would have given 25.5.
  expect(made.Pr.TableInd).toBe(25);
  // As a file gives one step.
  made.Set_TableInd((709 / 1440) * 25.4);
  // The indent is now 709 / 1440 × 25.4, about 12.506. That tiny bit above 12.5 must not cost a
  // step of its own, so one decrease goes all the way to 0.
  made.IncreaseDecreaseIndent(false);
  expect(made.Pr.TableInd).toBe(0);
});

test('sizes: equal columns, one width, and the whole table', () => {
  const made = open();
  const widths = (): number[] => made.TableGrid.map((width) => Math.round(width * 10) / 10);
  select(made, '0.0');
  made.SetColumnWidth(2);
  // The width asked for is 2, but the column stops at 4.2: there is a lower limit.
  expect(widths()).toEqual([4.2, 20, 20]);
  made.RecalcInfo.TableGrid = true;
  made.RemoveSelection();
  // Without a selection all columns take part: (4.2 + 20 + 20) / 3 is about 14.7.
  made.DistributeTableCells(true);
  expect(widths()).toEqual([14.7, 14.7, 14.7]);
  // The new size is twice the old width of 44.2, and a height of 30 for three rows, which gives 10
  // for each. The sum of rounded widths may be slightly off, hence the loose comparison.
  made.Resize(88.4, 30);
  expect(widths().reduce((sum, width) => sum + width)).toBeCloseTo(88.4, 0);
  expect(made.Content[0]!.Get_Height().Value).toBeCloseTo(10, 1);
});

test('a typed width is taken in a table with a width of its own, which follows', () => {
  const made = open();
  made.Set_TableLayout(tbllayout_AutoFit);
  made.Set_TableW(tblwidth_Mm, 60);
  select(made, '0.0');
  made.SetColumnWidth(10);
  (made.LogicDocument as CDocument).RecalculateAllAtOnce(true);
  // The columns now add up to 50, not 60. Had the table kept its own width, the other columns
  // would have had to grow, or the typed 10 would have been lost.
  expect(made.TableGridCalc.map(Math.round)).toEqual([10, 20, 20]);
});

// A width typed for a cell that spans columns is shared among them: 90 for the title gives three
// columns of 30. When all rows are selected, 30 is meant for single columns, and the title must
// still span all three.
test.each([
  ['1.0', undefined, 30, [30, 20, 20]],
  ['0.0', undefined, 90, [30, 30, 30]],
  ['0.0', '4.1', 30, [30, 30, 30]],
])('a width for cells from %s to %s leaves a title over its columns', (from, to, width, expected) => {
  const made = open([[wide('title', 3)], ...square, [wide('total', 2), 'j']]);
  select(made, from, to);
  made.SetColumnWidth(width);
  expect([textsOf(made)[0], textsOf(made)[4]]).toEqual(['title*3', 'total*2|j']);
  expect(made.TableGrid.map(Math.round)).toEqual(expected);
});

const wideOverMerged = [
  [wide('a', 2), 'b'],
  ['c', 'd', '^'],
];

test.each<[what: string, rows: CellText[][], change: (made: CTable) => unknown, expected: string[]]>([
  ['equal columns', wideOverMerged, (made) => made.DistributeTableCells(true), ['a*2|b', 'c|d|^']],
  ['a width', wideOverMerged, (made) => made.SetColumnWidth(33), ['a*2|b', 'c|d|^']],
  [
    'equal columns with a short row',
    [
      ['a', 'b'],
      ['c', '^', 'd'],
    ],
    (made) => made.DistributeTableCells(true),
    ['a|b.', 'c|^|d'],
  ],
])('cells that are merged downwards stay below each other: %s', (_what, rows, change, expected) => {
  const made = open(rows);
  select(made, '0.0');
  // Makes the first column or columns much wider, so that the change after it really has to move
  // edges. The cursor stays in this cell when the selection is removed, so the second width
  // applies there as well.
  made.SetColumnWidth(50);
  made.RemoveSelection();
  change(made);
  expect(textsOf(made)).toEqual(expected);
});

// In the third case the range runs upwards from `f` to `b`. The title `a` is copied whole although
// it begins one column further left, so the rows below it start with an uncovered column, shown as
// the leading dot.
test.each<[what: string, rows: CellText[][], from: string, to: string | undefined, expected: string[]]>([
  ['cells', square, '0.1', '1.2', ['b|c', 'e|f']],
  ['rows', across, '1.0', '2.2', ['c|d|e', '^|f|g']],
  ['cells under a wide one', across, '2.1', '0.1', ['a*2|b', '.d|e', '.f|g']],
  ['the whole table', square, '0.0', '2.2', ['a|b|c', 'd|e|f', 'g|h|i']],
])('a copy of %s is a table', (_what, rows, from, to, expected) => {
  const made = open(rows);
  made.Set_TableW(tblwidth_Mm, 60);
  select(made, from, to);
  const selected = new CSelectedContent();
  made.GetSelectedContent(selected);
  const copy = selected.Elements[0]!.Element as CTable;
  expect(textsOf(copy)).toEqual(expected);
  // The copy must not keep the 60 of the source: two of the three columns make a table 40 wide.
  expect(copy.Pr.TableW!.W).toBeCloseTo(20 * copy.TableGrid.length);
});

test('a copy of letters in a cell is a paragraph', () => {
  const made = open();
  select(made, '1.1');
  made.CurCell!.Content.SelectAll();
  // The text was selected directly in the content of the cell, so the selection of the table is
  // set by hand to match it.
  Object.assign(made.Selection, { Use: true, Type: 1 });
  const selected = new CSelectedContent();
  made.GetSelectedContent(selected);
  expect(selected.Elements.map(({ Element }) => [Element.IsParagraph(), Element.GetText()])).toEqual([
    [true, expect.stringMatching(/^e/)],
  ]);
});

test.each<[name: string, size: number | undefined, change: (document: CDocument) => unknown]>([
  ['a larger font', 11, (document) => document.StepFontSize(true)],
  ['no formatting', undefined, (document) => document.ClearFormatting()],
  [
    'that of other text',
    undefined,
    (document) => document.ApplyFormatting(new CTextFormattingPasteData(new CTextPr(), null)),
  ],
])('the whole text of selected cells gets %s', (_name, size, change) => {
  const made = open([
    ['one a', 'one b'],
    ['one c', 'one d'],
  ]);
  const document = made.Parent as CDocument;
  const runs = (): ParaRun[] =>
    made.Content.flatMap((row) => row.Content).map(({ Content }) => Content.GetFirstParagraph()!.Content[0] as ParaRun);
  // A known size in all runs makes it visible which cells the change reached: the first row gets
  // the new size, the second keeps 10.
  for (const run of runs()) run.SetFontSize(10);
  // The cursor is in a word of the first.
  made.Content[0]!.Content[0]!.Content.SetThisElementCurrent();
  document.MoveCursorRight(false, false);
  document.onTarget('SelectTable', c_oKweTableSelectionType.Row);
  change(document);
  const letters = 'one a'.length;
  // The length is checked too, because the cursor was inside a word: a change to that word alone
  // would split the run and leave fewer than five letters in it.
  expect(runs().map(({ Content, Pr }) => [Content.length, Pr.FontSize])).toEqual([
    [letters, size],
    [letters, size],
    [letters, 10],
    [letters, 10],
  ]);
});

test('cells that are selected within rows are rows of plain text, too', () => {
  const made = table(
    [20, 20, 20],
    [
      ['a', 'b', 'c'],
      ['x', 'y', 'z'],
    ],
  )(doc([100, 100], p('')));
  // Cells of a row are parted by tabs and rows end with a line break, also when the range covers
  // just two of three columns.
  made.selectCells({ Row: 0, Cell: 0 }, { Row: 1, Cell: 1 });
  expect(made.GetSelectedText()).toBe('a\tb\r\nx\ty\r\n');
});

test('a tap is for an empty cell, though all of its new row is selected', () => {
  const made = open();
  select(made, '0.0');
  made.AddTableRow();
  made.Document_SetThisElementCurrent(false);
  const document = made.Parent as CDocument;
  document.RecalculateAllAtOnce(true);
  const isFor = (row: number): boolean => {
    // Taps the middle of the paragraph in the second cell, so the point is surely inside the cell
    // and away from its borders.
    const { Left, Right, Top, Bottom } = made.Content[row]!.Content[1]!.Content.Content[0]!.Get_PageBounds(0);
    return document.takesTap((Left + Right) / 2, (Top + Bottom) / 2, 0);
  };
  // The new row is selected after it was added, but its cell is empty and takes the tap. The cell
  // above has text, so there the answer is false.
  expect([0, 1].map(isFor)).toEqual([false, true]);
  // Whoever has selected other cells, too, means them all.
  made.selectCells({ Row: 0, Cell: 0 }, { Row: 1, Cell: 1 });
  expect(isFor(1)).toBe(false);
});
