import { Range } from '../base/Range.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';

/** A formula has taken in new cells by itself: people see that. */
export const tellGrown = (ws: Worksheet, row: number, col: number): void =>
  void ws.workbook.handlers?.trigger('formulaGrown', { ws, range: new Range(col, row, col, row) });
