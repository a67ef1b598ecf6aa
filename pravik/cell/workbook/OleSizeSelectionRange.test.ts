/*
 * Checks the range that a workbook shows in another document by reading it from the saved workbook
 * part after each step: an insertion of rows, a choice with several tries, undo and redo.
 */
import { expect, it } from 'vitest';
import '../../common/index.ts';
import '../index.ts';
import { setHistory } from '../../common/base/globals.ts';
import { Range } from '../base/Range.ts';
import { SpreadsheetHistory } from '../history/SpreadsheetHistory.ts';
import { openXlsx, savedPart } from '../testing/files.ts';
import { OleSizeSelectionRange, oleSizeOf } from './OleSizeSelectionRange.ts';

it('follows its cells, and all that was tried for it is one step to undo', () => {
  setHistory(null);
  const workbook = openXlsx({ sheet: '<sheetData/>', workbook: '<oleSize ref="B2:C4"/>' });
  const history = new SpreadsheetHistory(workbook);
  setHistory(history);
  const ws = workbook.getWorksheet(0)!;
  const saved = (): string | undefined => /<oleSize ref="(.*?)"/.exec(savedPart(workbook, 'xl/workbook.xml'))?.[1];
  expect(saved()).toBe('B2:C4');
  ws.insertRowsBefore(0, 2);
  expect(saved()).toBe('B4:C6');
  const chosen = new OleSizeSelectionRange(ws, oleSizeOf(workbook));
  // This first point, B4:C6, is what Undo returns to.
  chosen.addPointToLocalHistory(true);
  // The tries are A1:H8, A1:I9 and A1:J10; addToGlobalHistory takes just the first and last
  // points, so those between leave no step.
  for (const end of [7, 8, 9]) {
    chosen.assign2(new Range(0, 0, end, end));
    chosen.addPointToLocalHistory();
  }
  chosen.addToGlobalHistory();
  expect(saved()).toBe('A1:J10');
  history.Undo();
  expect(saved()).toBe('B4:C6');
  history.Redo();
  expect(saved()).toBe('A1:J10');
});
