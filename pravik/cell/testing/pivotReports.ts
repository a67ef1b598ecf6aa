import { expect } from 'vitest';
import type { Range } from '../base/Range.ts';
import type { SpreadsheetHistory } from '../history/SpreadsheetHistory.ts';
import { followPivots } from '../pivots/following/followPivots.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import type { Workbook } from '../workbook/Workbook.ts';

// For tests of pivot tables, and of what filters them.

/** Makes a change as people do: a step that their reports allow, and follow. */
export function stepWithReports(workbook: Workbook, history: SpreadsheetHistory, change: () => void): void {
  history.Create_NewPoint();
  history.StartTransaction();
  const follow = followPivots(workbook);
  change();
  expect(follow(history.LastItems)).toBe(0);
  history.EndTransaction();
}

/** What the cells of a range show, row by row. */
export const shownRows = (ws: Worksheet, { c1, r1, c2, r2 }: Range, separator: string): string[] =>
  Array.from({ length: r2 - r1 + 1 }, (_, row) =>
    Array.from({ length: c2 - c1 + 1 }, (_one, col) =>
      ws.getCell3(r1 + row, c1 + col).ofFirstCell((cell) => cell.getValue()),
    ).join(separator),
  );
