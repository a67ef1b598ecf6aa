/*
 * Checks how `partsAfter` cuts whole columns when an insertion wrapped by `madeBefore` tears them,
 * which it settles by halving the range until each piece moves as one.
 */
import { expect, test } from 'vitest';
import { historyitem_Worksheet_ShiftCells } from '../../common/base/codes/spreadsheetHistoryItems.ts';
import { gc_nMaxRow0 } from '../base/limits.ts';
import { Range } from '../base/Range.ts';
import { UndoRedoData_ShiftCells } from '../history/UndoRedoData.ts';
import { UndoRedoItemSerializable } from '../history/UndoRedoItemSerializable.ts';
import { g_oUndoRedoWorksheet } from '../history/undoRedoClasses.ts';
import { madeBefore, partsAfter } from './placeAfter.ts';

test('whole columns are parted where others come among them, and not into their cells', () => {
  const insert = (bbox: Range): UndoRedoItemSerializable => {
    const data = new UndoRedoData_ShiftCells(bbox, true, true);
    return new UndoRedoItemSerializable(g_oUndoRedoWorksheet, historyitem_Worksheet_ShiftCells, 'sheet', data);
  };
  const range = new Range(0, 0, 5, gc_nMaxRow0);
  const partsOf = (bbox: Range): string[] =>
    partsAfter({ sheetId: 'sheet', range }, madeBefore([insert(bbox)], false)).map(({ was }) => was.getName());
  // The first halving ends at column (0 + 5) >> 1 = 2, just before the inserted D, so neither half
  // is torn.
  expect(partsOf(new Range(3, 0, 3, gc_nMaxRow0))).toEqual(['A:C', 'D:F']);
  // Only rows 7 and 8 shift, so halving by rows adds a few pieces per level instead of one per
  // row.
  expect(partsOf(new Range(3, 7, 3, 8)).length).toBeLessThan(50);
});
