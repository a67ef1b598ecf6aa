/*
 * Builds small workbooks in memory, groups, folds, inserts or moves their rows and columns, and
 * checks the groups and sizes that result. Levels are the only thing stored: groups are worked out
 * from them afresh at each call, so an expected group also proves the levels behind it. Indexes
 * count from 0, while addresses such as "2:3" count from 1 and mean rows 1 and 2.
 */
import { expect, it } from 'vitest';
import '../../../common/index.ts';
import '../../index.ts';
import { gc_nMaxRow0 } from '../../base/limits.ts';
import { makeWorkbook, reopen } from '../../testing/workbooks.ts';
import type { Worksheet } from '../Worksheet.ts';
import { foldGroup, levelsOf, outlineGroups, showLevels } from './outline.ts';
import { heightOfRow, outlineLevelOfRow } from './Row.ts';

/**
 * Looks at rows 0 to 6 only, the seven that the first test fills.
 */
const shownRows = (ws: Worksheet): number[] => [0, 1, 2, 3, 4, 5, 6].filter((row) => !ws.getRowHidden(row));

it('groups rows, folds them with what is folded within, and comes back from a file', () => {
  const { ws, workbook, history } = makeWorkbook(
    Object.fromEntries([1, 2, 3, 4, 5, 6, 7].map((row) => [`A${row}`, 'x'])),
  );
  // The first argument is true for ungrouping. After both calls, rows 0 to 6 have the levels 0, 1,
  // 2, 2, 1, 1, 0, so the inner group closes at row 4 and the outer one at row 6.
  ws.setGroupRow(false, 1, 5);
  ws.setGroupRow(false, 2, 3);
  const [outer, inner] = outlineGroups(ws, true);
  expect([outer, inner]).toEqual([
    { first: 1, last: 5, level: 1, summary: 6 },
    { first: 2, last: 3, level: 2, summary: 4 },
  ]);
  // Rows that change alike are one record.
  ws.setGroupRow(false, 0, 6);
  // The levels are now 1, 2, 3, 3, 2, 2, 1. Rows 0, 1, 2 to 3, 4 to 5 and 6 each had another level
  // than their neighbours before, which makes five records.
  expect([outlineGroups(ws, true).length, history.LastItems.length]).toEqual([3, 5]);
  history.Undo();
  expect(outlineGroups(ws, true)).toEqual([outer, inner]);
  // Folding marks row 4, the summary of the inner group. That mark makes the inner group stay
  // hidden when the outer one unfolds below.
  foldGroup(ws, true, inner!, true);
  expect(shownRows(ws)).toEqual([0, 1, 4, 5, 6]);
  foldGroup(ws, true, outer!, true);
  expect(shownRows(ws)).toEqual([0, 6]);
  foldGroup(ws, true, outer!, false);
  expect(shownRows(ws)).toEqual([0, 1, 4, 5, 6]);
  // What was shown otherwise since comes back, too.
  ws.setRowHidden(false, 1, 5);
  // Folding drops the mark of an inner group whose rows are shown, so unfolding has nothing to
  // hide again.
  for (const isFolding of [true, false]) foldGroup(ws, true, outer!, isFolding);
  expect(shownRows(ws)).toHaveLength(7);
  const again = reopen(workbook).getWorksheet(0)!;
  expect(outlineGroups(again, true)).toEqual([outer, inner]);
  history.Create_NewPoint();
  // Only groups of level 3 or deeper would fold, and there are none.
  showLevels(again, true, 3);
  expect(shownRows(again)).toHaveLength(7);
  // The outer group folds first and hides rows 1 to 5. The inner one then counts as folded already
  // and is passed over.
  showLevels(again, true, 1);
  expect(shownRows(again)).toEqual([0, 6]);
});

it('shows and ungroups rows and columns without making any that go their own way later', () => {
  const { ws } = makeWorkbook({ A1: 'x' });
  ws.setRowHidden(false, 2, 3);
  ws.setGroupRow(true, 2, 3);
  ws.setRowHeight(30, 0, gc_nMaxRow0);
  ws.setColHidden(false, 2, 3);
  ws.setGroupCol(true, 2, 3);
  // Null means that neither call left a row or column behind with settings of its own.
  expect([heightOfRow(ws, 2), ws._getColNoEmpty(2)]).toEqual([null, null]);
});

it('puts the button of columns before them where the sheet says so', () => {
  const { ws } = makeWorkbook({ A1: 'x' });
  ws.setGroupCol(false, 2, 3);
  expect(outlineGroups(ws, false)).toEqual([{ first: 2, last: 3, level: 1, summary: 4 }]);
  // The summary moves from the column after the group, 4, to the one before it, 1.
  ws.getSheetPr().SummaryRight = false;
  expect(outlineGroups(ws, false)[0]!.summary).toBe(1);
});

it('lets rows and columns that are inserted look like those before, and belong to the group around them', () => {
  const { ws, history } = makeWorkbook({ A1: 'x', F6: 'x' });
  ws.setGroupRow(false, 1, 3);
  ws.setGroupCol(false, 1, 3);
  ws.setRowHeight(30, 1, 1);
  ws.setColWidth(20, 1, 1);
  ws.getRange2('2:2')!.setBold(true);
  ws.insertRowsBefore(2, 2);
  ws.insertColsBefore(2, 1);
  // Row 6 comes right after the group, which ends at 5 by now, so the new row stays outside.
  ws.insertRowsBefore(6, 1);
  expect([true, false].map((isRows) => outlineGroups(ws, isRows).map(({ first, last }) => [first, last]))).toEqual([
    [[1, 5]],
    [[1, 4]],
  ]);
  // Row 4 is the old row 2, which never had a height. Column 9 has no cells, so its bold comes
  // from the row.
  const look = () => [ws.getRowHeight(2), ws.getRowHeight(4), ws.getColWidth(2), ws.getCellFormat(2, 9)?.font?.b];
  expect(look()).toEqual([30, null, 20, true]);
  // One step for each insertion; the grouping before them remains.
  for (let step = 0; step < 3; step++) history.Undo();
  expect([outlineGroups(ws, true)[0]!.last, ...look()]).toEqual([3, null, null, null, undefined]);
});

it('groups rows and columns that move as they were, within the groups that they come into', () => {
  const { ws, history } = makeWorkbook({ A2: 'x', F1: 'x', B1: 'y' });
  ws.setGroupRow(false, 1, 2);
  ws.setGroupCol(false, 1, 1);
  ws.setGroupRow(false, 11, 11);
  // The three rows and the column where the moves below end.
  const depths = () => [7, 8, 11].map((row) => outlineLevelOfRow(ws, row)).concat(levelsOf(ws, false)(6));
  history.Create_NewPoint();
  history.StartTransaction();
  for (const [from, to] of [
    ['2:3', '8:9'],
    ['5:5', '12:12'],
    ['B:B', 'G:G'],
  ] as const)
    ws._moveRange(ws.getRange2(from)!.bbox, ws.getRange2(to)!.bbox);
  history.EndTransaction();
  // Row 4 had no level, but row 11 keeps the 1 that it had before.
  expect(depths()).toEqual([1, 1, 1, 1]);
  history.Undo();
  expect(depths()).toEqual([0, 0, 1, 0]);
});
