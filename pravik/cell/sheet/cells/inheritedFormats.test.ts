/*
 * Runs edits on small sheets and checks what cells look like when their format or hidden state
 * comes from a whole row or column instead of a record of their own. Each test builds its own
 * workbook, so nothing carries over from one to the next. Looks are compared as small maps of bold
 * cells, hidden rows as lists of flags, often again after undo, redo or a round trip through a
 * file. Limits on the length of the saved part catch formats or rows that get written out one by
 * one. The last test turns to texts typed with a leading apostrophe.
 */
import { expect, it } from 'vitest';
import '../../../common/index.ts';
import '../../index.ts';
import { c_oKweBorderStyles } from '../../../common/base/codes/cellFormatting.ts';
import { gc_nMaxRow0 } from '../../base/limits.ts';
import { copyBlock } from '../../clipboard/CopiedBlock.ts';
import { pasteBlock } from '../../clipboard/pasteBlock.ts';
import { promoteFromTo } from '../../fill/rangeFill.ts';
import { Border, BorderProp } from '../../styles/Border.ts';
import { savedAndOpened, savedPart } from '../../testing/files.ts';
import { makeWorkbook, reopen } from '../../testing/workbooks.ts';
import type { Worksheet } from '../Worksheet.ts';

const box = (ws: Worksheet, name: string) => ws.getRange2(name)!.bbox;
/**
 * Draws A1:D6 as six strings, one for each row, with "#" for bold. A cell without any format
 * counts as plain, so the map shows the resulting look, wherever it comes from.
 */
const boldOf = (ws: Worksheet): string[] =>
  [0, 1, 2, 3, 4, 5].map((row) =>
    [0, 1, 2, 3].map((col) => (ws.getCellFormat(row, col)?.font?.b ? '#' : '.')).join(''),
  );
/**
 * Pasting leaves column widths alone; the calls add `isTransposed` themselves.
 */
const all = { hasValues: true, hasFormulas: true, hasFormats: true, hasBelongings: true, hasWidths: false };

// Column B and row 4 are bold; their cells have no records.
const before = ['.#..', '.#..', '.#..', '####', '.#..', '.#..'];

// The last entry is the map expected after the edit, its rows parted by spaces. Cutting B2:C2 to
// C5:D5 takes the bold of B2 along: row 2 becomes "....", although column B is still bold, and row
// 5 becomes ".##.", with B5 bold by its column and C5 by the move.
it.each<[string, (ws: Worksheet) => unknown, string]>([
  ['cut', (ws) => ws._moveRange(box(ws, 'B2:C2'), box(ws, 'C5:D5')), '.#.. .... .#.. #### .##. .#..'],
  ['copied', (ws) => ws._moveRange(box(ws, 'A2:B2'), box(ws, 'B5:C5'), true), '.#.. .#.. .#.. #### ..#. .#..'],
  [
    'pasted',
    (ws) => pasteBlock(copyBlock(ws, box(ws, 'A2:B2')), ws, box(ws, 'B5:C5'), { ...all, isTransposed: false }),
    '.#.. .#.. .#.. #### ..#. .#..',
  ],
  ['filled', (ws) => promoteFromTo(box(ws, 'A3'), ws, box(ws, 'A4:B4'), ws), '.#.. .#.. .#.. ..## .#.. .#..'],
  ['moved up', (ws) => ws.getRange2('B3:C3')!.deleteCellsShiftUp(), '.#.. .#.. .##. ##.# .#.. .#..'],
  ['moved down', (ws) => ws.getRange2('B4:C4')!.addCellsShiftBottom(), '.#.. .#.. .#.. ##.# .##. .#..'],
  ['moved left', (ws) => ws.getRange2('A2')!.deleteCellsShiftLeft(), '.#.. #... .#.. #### .#.. .#..'],
  ['above a bold end', (ws) => ws.getRange2('C3:C1048576')!.setBold(true), '.#.. .#.. .##. #### .##. .##.'],
  ['above a plain end', (ws) => ws.getRange2('B3:B1048576')!.cleanFormat(), '.#.. .#.. .... #.## .... ....'],
  ['above bold rows', (ws) => ws.getRange2('3:1048576')!.setBold(true), '.#.. .#.. #### #### #### ####'],
  ['above plain rows', (ws) => ws.getRange2('3:1048576')!.cleanFormat(), '.#.. .#.. .... .... .... ....'],
  ['cut with the column', (ws) => ws._moveRange(box(ws, 'B:B'), box(ws, 'D:D')), '...# ...# ...# #### ...# ...#'],
])('lets cells that are %s keep what they look like by their row or column', (_, edit, after) => {
  const { ws, workbook, history } = makeWorkbook();
  ws.getRange2('B:B')!.setBold(true);
  ws.getRange2('4:4')!.setBold(true);
  expect(boldOf(ws)).toEqual(before);
  edit(ws);
  expect(boldOf(ws)).toEqual(after.split(' '));
  expect(boldOf(reopen(workbook).getWorksheet(0)!)).toEqual(after.split(' '));
  // Some of these edits reach down to row 1048576. Storing a format for every cell on the way
  // would go far beyond this length.
  expect(savedPart(workbook).length).toBeLessThan(2000);
  // A single undo has to bring the whole map back, so an edit must be one step in the history,
  // even where it changes both the source and the target.
  history.Undo();
  expect(boldOf(ws)).toEqual(before);
  history.Redo();
  expect(boldOf(ws)).toEqual(after.split(' '));
});

it.each([
  ['columns', 'B:D', 'C:C'],
  ['rows', '2:4', '3:3'],
  ['columns with a bold row', 'B:D', '3:3'],
  ['the cells of columns', 'B:D', 'B3:D3'],
])('draws the lines of %s on through what is inserted among them', (_, lined, inserted) => {
  const { ws } = makeWorkbook({ B3: 'x' });
  const border = new Border();
  // The inner lines, "ih" and "iv", are set as well, so a cell in the middle of the block has
  // lines on all four sides.
  for (const side of ['l', 't', 'r', 'b', 'ih', 'iv'] as const) {
    border[side] = new BorderProp();
    border[side].setStyle(c_oKweBorderStyles.Thin);
  }
  ws.getRange2(lined)!.setBorder(border);
  // Gives the row above the inserted one a format of its own, besides the lines that come from the
  // columns.
  ws.getRange2('2:2')!.setBold(true);
  const range = ws.getRange2(inserted)!;
  if (inserted === 'C:C') range.addCellsShiftRight();
  else range.addCellsShiftBottom();
  // Rows and columns count from 0 here, so these are C3 and C4. With row 3 inserted, C3 is new and
  // C4 is the former C3; with column C inserted, both are new.
  for (const row of [2, 3])
    expect(ws.getCellFormat(row, 2)?.border).toMatchObject(
      Object.fromEntries(['l', 't', 'r', 'b'].map((side) => [side, { s: c_oKweBorderStyles.Thin }])),
    );
});

it('lets hidden cells keep their look when their column is formatted again after rows have gone', () => {
  const { ws, history } = makeWorkbook();
  ws.insertRowsBefore(0, 4);
  ws.setRowHidden(true, 2, 2);
  // While this is set, formatting passes over hidden rows: B3 stays plain in a column that turns
  // bold.
  ws.bExcludeHiddenRows = true;
  ws.getRange2('B:B')!.setBold(true);
  ws.bExcludeHiddenRows = false;
  const after = ['.#..', '.#..', '....', '.#..', '.#..', '.#..'];
  expect(boldOf(ws)).toEqual(after);
  // Going all the way back also takes out the four inserted rows. Redoing must then leave out the
  // hidden row again, and not make B3 bold with its column.
  while (history.Can_Undo()) history.Undo();
  while (history.Can_Redo()) history.Redo();
  expect(boldOf(ws)).toEqual(after);
});

it('brings removed columns back that look like all others', () => {
  const { ws, history } = makeWorkbook();
  ws.getWholeRange().setBold(true);
  // A and B get a width, which sets them apart from C and D. The two that are removed next have
  // nothing but the look that the whole sheet shares.
  ws.setColWidth(20, 0, 1);
  ws.removeCols(2, 3);
  history.Undo();
  expect(boldOf(ws)[0]).toBe('####');
});

it('saves what is hidden down to the last row in a few words', () => {
  const { ws, workbook, history } = makeWorkbook({ A1: 'x', A4: 'y' });
  ws.setRowHidden(true, 1, 1);
  ws.setRowHidden(true, 8, gc_nMaxRow0);
  const hidden = (sheet: Worksheet) => [0, 1, 2, 3, 7, 8, 999, gc_nMaxRow0].map((row) => sheet.getRowHidden(row));
  // More than a million rows are hidden, so the saved part stays this short only if they aren't
  // listed singly.
  expect(savedPart(workbook).length).toBeLessThan(1000);
  const again = savedAndOpened(workbook).getWorksheet(0)!;
  expect(hidden(again)).toEqual([false, true, false, false, false, true, true, true]);
  expect(hidden(reopen(workbook).getWorksheet(0)!)).toEqual(hidden(again));
  // Takes back the second hiding alone: row index 1 stays hidden.
  history.Undo();
  expect(hidden(ws)).toEqual([false, true, false, false, false, false, false, false]);
  history.Redo();
  expect(hidden(ws)).toEqual(hidden(again));
});

it('copies and saves a sheet whose hidden end has moved down', () => {
  const { ws, workbook, history } = makeWorkbook({ A1: 'x' });
  ws.setRowHidden(true, 8, gc_nMaxRow0);
  ws.insertRowsBefore(0, 2);
  const copy = workbook.copyWorksheet(0, 1)!;
  const hidden = (sheet: Worksheet) => [8, 9, 10, gc_nMaxRow0].map((row) => sheet.getRowHidden(row));
  // The hidden part began at index 8 and now begins at 10, two rows further down, while the
  // sheet's last row is still its end.
  for (const sheet of [ws, copy]) expect(hidden(sheet)).toEqual([false, false, true, true]);
  // Rows in the file count from 1, so the last one is `gc_nMaxRow0 + 1`. The number looked for
  // here would lie just past the end of the sheet.
  expect(savedPart(workbook)).not.toContain(`r="${gc_nMaxRow0 + 2}"`);
  while (history.Can_Undo()) history.Undo();
  expect(hidden(ws)).toEqual([false, false, false, false]);
});

it.each([
  ['on the same sheet', false],
  ['on another sheet', true],
])('lets a row that is pasted %s look like the columns that it comes from', (_, isOther) => {
  const { ws, workbook, history } = makeWorkbook({ A2: 'x' });
  ws.getWholeRange().setBold(true);
  ws.getRange2('B:B')!.setBold(false);
  ws.getRange2('3:3')!.setBold(false);
  const target = isOther ? workbook.createWorksheet() : ws;
  const before = boldOf(target);
  pasteBlock(copyBlock(ws, box(ws, '2:3'), false, true), target, box(target, '5:6'), { ...all, isTransposed: false });
  // Row 2 is bold except in column B, and row 3 is plain throughout. Rows 5 and 6 must take over
  // both looks, whether the target's own columns are bold or not.
  expect(boldOf(target)).toEqual([...before.slice(0, 4), '#.##', '....']);
  expect(savedPart(workbook).length).toBeLessThan(2000);
  history.Undo();
  expect(boldOf(target)).toEqual(before);
});

it('keeps the digits of a number that was typed as a text, also in a cell for texts', () => {
  const { ws } = makeWorkbook({ A1: "'00130" });
  const cell = ws.getRange2('A1')!;
  expect(cell.getValueForEdit()).toBe("'00130");
  cell.setNumFormat('@');
  // Edits the text as a person would, with the apostrophe still in front. Even in a cell with the
  // format for texts, it must not become part of the value.
  cell.setValue(cell.getValueForEdit().replace('30', '31'));
  expect(cell.getValue()).toBe('00131');
  // The apostrophe goes before 00129 and 2:1, but stays where it belongs to what was written, as
  // in '68 or 't Hooft.
  const typed = ["'00129", "'2:1", "'68", "'98-99", "'t Hooft"].map((text) => {
    cell.setValue(text);
    return cell.getValue();
  });
  expect(typed).toEqual(['00129', '2:1', "'68", "'98-99", "'t Hooft"]);
});
