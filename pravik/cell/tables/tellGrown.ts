import { Range } from '../base/Range.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';

/** A formula that has taken in new cells by itself. */
export interface GrownFormula {
  readonly ws: Worksheet;
  readonly range: Range;
  /** They may be something else than what it adds. */
  readonly isUnsure: boolean;
}

/** People see it. */
export const tellGrown = (ws: Worksheet, row: number, col: number, isUnsure = false): void =>
  void ws.workbook.handlers?.trigger('formulaGrown', {
    ws,
    range: new Range(col, row, col, row),
    isUnsure,
  } satisfies GrownFormula);
