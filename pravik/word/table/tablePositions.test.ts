/*
 * Checks how positions lead into a table and back, how its rows fall on pages, and how tables are
 * split and joined. Most cases start from one small document whose row heights force a page break,
 * while those on controls, joining and floating tables open markup directly. Changes that are to
 * be checked as edits run through a helper that also reads the resulting texts. Places on pages
 * are only asked for once the document is laid out.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest';
import { edit, useHistory } from '../../../tests/editing.ts';
import { useFontPack } from '../../../tests/fontPack.ts';
import { openDocument } from '../../../tests/openedDocument.ts';
import { table, textsOf } from '../../../tests/tables.ts';
import { doc, p } from '../../../tests/wordDocument.ts';
import { linerule_Exact } from '../../common/base/codes/textFormatting.ts';
import type { CDocument } from '../document/CDocument.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { DocumentPositionStep } from '../sections/CompareDocumentPositions.ts';
import type { CTable } from './CTable.ts';

beforeAll(useFontPack);
// Set up anew before each test, so that no test builds on the changes of another.
beforeEach(useHistory);

/**
 * Each cell has its own letter, so the text alone tells which cell the cursor is in.
 */
const rows = [
  ['a', 'b'],
  ['c', 'd'],
  ['e', 'f'],
];

/** Rows of 30 millimetres, behind a paragraph, on pages with room for two. */
function open(): { document: CDocument; made: CTable } {
  const build = table([20, 20], rows, (one) => {
    for (const row of one.Content) row.Set_Height(30, linerule_Exact);
  });
  // On a page 75 high, the third row of 30 no longer fits under the first two and opens the second
  // page.
  const document = doc([100, 75], p('before'), build, p('after'));
  document.RecalculateAllAtOnce(true);
  return { document, made: document.Content[1] as CTable };
}

// A number in brackets is a deleted step; the first step is for the row, the second for the cell.
// The caret in the expected text shows on which side of the letter the cursor stands. Row 7 of
// three falls back to the end of the last cell. Deleted row 1 leads to the start of the row that
// took its place, whatever the cell step says, while deleted row 3 has nothing after it and leads
// to the end of row 2.
test.each<[what: string, steps: (number | [deleted: number])[], flag: number, cursor: string]>([
  ['a row that is not there any more', [7, 0], 0, 'f^'],
  ['a removed row before another one', [[1], 1], 0, '^c'],
  ['the removed last row', [[3], 1], 0, 'f^'],
  ['a removed cell', [1, [1]], 0, '^d'],
  ['the start', [], 1, '^a'],
  ['the end', [], -1, 'f^'],
])('the cursor goes to %s', (_what, steps, flag, cursor) => {
  const { made } = open();
  const path = steps.map((step, index): DocumentPositionStep => {
    const [Position, Deleted] = typeof step === 'number' ? [step, false] : [step[0], true];
    // The table compares only the step for its row with itself, so the first row can serve for
    // each cell step.
    return { Class: index === 0 ? made : made.Content[0]!, Position, Deleted };
  });
  made.SetContentPosition(path, 0, flag);
  const { Content: content } = made.CurCell!;
  const text = content.GetText({ ParaSeparator: '' }).trim();
  expect(content.IsCursorAtBegin() ? `^${text}` : `${text}^`).toBe(cursor);
});

test('places are told by row and cell, and lead back to where they were taken', () => {
  const { made } = open();
  made.CurCell = made.Content[2]!.Content[1]!;
  made.CurCell.Content.MoveCursorToEndPos();
  const place = made.GetContentPosition();
  expect(place.slice(0, 2).map(({ Position }) => Position)).toEqual([2, 1]);
  // Takes the cursor away first; otherwise the last check would hold even if nothing were
  // restored.
  made.MoveCursorToStartPos(false);
  made.SetContentPosition(place, 0, 0);
  expect([made.CurCell, made.CurCell.Content.IsCursorAtEnd()]).toEqual([made.Content[2]!.Content[1], true]);
});

test('a table knows its pages, and those of the tables in it', () => {
  const { document, made } = open();
  const { Content: inside } = made.Content[0]!.Content[0]!;
  const inner = table([5], [['x']])(inside);
  // The inner table goes into the first row, so it must show up on the first page only, after the
  // table that holds it.
  inside.Internal_Content_Add(0, inner);
  document.RecalculateAllAtOnce(true);
  expect(made.Pages.map(({ FirstRow, LastRow }) => [FirstRow, LastRow])).toEqual([
    [0, 1],
    [2, 2],
  ]);
  const found = (page: number) => document.GetAllTablesOnPage(page).map((one) => [one.Table, one.Page]);
  expect([found(0), found(1), found(2)]).toEqual([
    [
      [made, 0],
      [inner, 0],
    ],
    [[made, 1]],
    [],
  ]);
  // Row 0 begins the table but not the page, since a paragraph stands before it; row 2 is the
  // first on the second page.
  expect([0, 1, 2].map((row) => made.IsTableFirstRowOnNewPage(row))).toEqual([false, false, true]);
  // The cursor is put into each row in turn and asked about page 0, on which row 2 does not lie.
  const isLaidOut = made.Content.map((row) => {
    made.CurCell = row.Content[0]!;
    return made.CanUpdateTarget(0);
  });
  expect([isLaidOut[0], isLaidOut[2]]).toEqual([true, false]);
});

// With nothing before the control the table opens the page; an empty paragraph before it takes
// that place.
test.each([
  ['', true],
  ['<w:p/>', false],
])('a table in a control begins a page where the control does', (before, expected) => {
  const rows = '<w:tbl><w:tr><w:tc><w:p/></w:tc></w:tr></w:tbl>';
  const document = openDocument(`${before}<w:sdt><w:sdtContent>${rows}</w:sdtContent></w:sdt><w:p/>`);
  const made = document.GetAllTablesOnPage(0)[0]!.Table as CTable;
  expect(made.IsTableFirstRowOnNewPage(0)).toBe(expected);
});

test('the rows from the cursor on become a table of their own', () => {
  const { made } = open();
  // With the cursor in the first row there would be nothing left above the cut, so no table is
  // made.
  expect(made.Split()).toBeNull();
  const [last] = made.Content.slice(2);
  made.CurCell = last!.Content[1]!;
  let next: CTable | null = null;
  const left = edit(
    () => {
      // Kept in an outer variable, because the helper hands back the texts and not the new table.
      next = made.Split();
    },
    () => textsOf(made),
  );
  expect([left, textsOf(next!), next!.Content[0]]).toEqual([['a|b', 'c|d'], ['e|f'], last]);
});

// The last value is the row in which the cursor ends up: Delete leads into the first row taken
// from below, Backspace stays in the row above.
test.each<[how: string, remove: (document: CDocument) => void, row: number]>([
  ['Delete', (document) => document.Remove(1), 1],
  ['Backspace', (document) => document.Remove(-1), 0],
  ['a rejected addition', (document) => document.RejectRevisionChanges(undefined, true), 1],
])('tables with nothing left between them are one: %s', (_how, remove, row) => {
  const cells = (...texts: string[]): string =>
    `<w:tr>${texts.map((text) => `<w:tc><w:p>${text}</w:p></w:tc>`).join('')}</w:tr>`;
  const word = (text: string): string => `<w:r><w:t>${text}</w:t></w:r>`;
  // The formula names a cell of its own table. Once a row stands above it, A1 has become A2, and
  // the instruction must follow.
  const total = `<w:fldSimple w:instr="=SUM(A1:A1)">${word('5')}</w:fldSimple>`;
  // An empty paragraph whose mark is a tracked insertion, so that rejecting the changes removes it
  // as the keys do.
  const added = '<w:p><w:pPr><w:rPr><w:ins w:id="1" w:author="Ann"/></w:rPr></w:pPr></w:p>';
  const upper = `<w:tbl><w:tblGrid><w:gridCol w:w="2000"/></w:tblGrid>${cells(word('3'))}</w:tbl>`;
  // Two narrow columns against one wide one above: tables with different grids must join too.
  const lower = `<w:tbl><w:tblGrid><w:gridCol w:w="500"/><w:gridCol w:w="500"/></w:tblGrid>${cells(word('5'), total)}</w:tbl>`;
  const document = openDocument(`${upper}${added}${lower}<w:p/>`);
  document.RecalculateAllAtOnce(true);
  // The cursor starts in the paragraph between the tables, so both keys act on it.
  (document.Content[1] as Paragraph).Document_SetThisElementCurrent(false);
  const tables = (): string[][] => document.Content.flatMap((one) => (one.IsTable() ? [textsOf(one as CTable)] : []));
  let entered: number | undefined;
  const joinedTexts = edit(() => {
    remove(document);
    entered = (document.Content[0] as CTable).CurCell?.GetRowIndex();
  }, tables);
  expect([joinedTexts, entered]).toEqual([[['3.', '5|5']], row]);
  const [joined] = document.Content as [CTable];
  const [field] = joined.GetAllParagraphs({ All: true }).flatMap((one) => one.GetAllFields());
  expect(field?.GetInstructionLine()).toContain('SUM(A2:A2)');
});

test('the parts of a floating table stand one below the other', () => {
  const row = '<w:tr><w:tc><w:p/></w:tc></w:tr>';
  // Aligned to the bottom on purpose: a shorter first part would sink if it kept this alignment
  // after the split.
  const place = '<w:tblpPr w:horzAnchor="margin" w:tblpXSpec="right" w:vertAnchor="margin" w:tblpYSpec="bottom"/>';
  const document = openDocument(`<w:tbl><w:tblPr>${place}</w:tblPr>${row.repeat(4)}</w:tbl><w:p/>`);
  const made = document.Content[0] as CTable;
  const { Left, Top } = made.GetPageBounds(0);
  // The cut goes before the third of four rows, which leaves two in each part.
  made.Content[2]!.Content[0]!.Content.SetThisElementCurrent(false);
  document.SplitTable();
  document.RecalculateAllAtOnce(true);
  const [first, second] = [made.GetPageBounds(0), (document.Content[2] as CTable).GetPageBounds(0)];
  // The first part must not move at all, and the second keeps the same left edge.
  expect([first.Left, first.Top, second.Left]).toEqual([Left, Top, Left]);
  expect(second.Top).toBeGreaterThan(first.Bottom);
});
