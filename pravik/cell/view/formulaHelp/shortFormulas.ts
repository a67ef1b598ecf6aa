import type { CycleCell } from '../../api/formulasApi.ts';
import { Range } from '../../base/Range.ts';
import { mayReadSeveral } from '../../calculation/mayReadSeveral.ts';
import type { Worksheet } from '../../sheet/Worksheet.ts';
import { isNumber, kindOf, readBy } from '../listCells.ts';
import { isLeftOutBeside } from './growTotal.ts';

export interface ShortFormula extends CycleCell {
  /** The formula beside it leaves out a number at the same place: who fills in a column hears of it once. */
  readonly isKnown: boolean;
}

/**
 * The formulas above a list, or before it, that read it up to a number which was typed right behind it. Those behind a list take in
 * what comes between; here, nothing tells whether the number belongs to the list or begins something else.
 */
export function formulasEndingBefore(ws: Worksheet, row: number, col: number): ShortFormula[] {
  const kindAt = (one: number, other: number): string | null =>
    one < 0 || other < 0
      ? null
      : ws.getCell3(one, other).ofFirstCell((cell) => (isNumber(cell) && !cell.isFormula() ? kindOf(cell) : null));
  const kind = kindAt(row, col);
  if (kind === null) return [];
  const found: ShortFormula[] = [];
  const place = new Range(col, row, col, row);
  const isCandidate = mayReadSeveral(ws);
  for (const [rows, cols] of [
    [1, 0],
    [0, 1],
  ] as const) {
    const [lastRow, lastCol] = [row - rows, col - cols];
    if (kindAt(lastRow, lastCol) !== kind) continue;
    const before = rows ? new Range(col, 0, col, lastRow) : new Range(0, row, lastCol, row);
    ws.forEachFormula((_formula, cell) => {
      const text = cell.getFormula();
      if (!isCandidate(text)) return;
      const read = readBy(ws, text, cell.nRow, cell.nCol);
      const isUpTo = (range: Range): boolean =>
        range.r2 === lastRow && range.c2 === lastCol && !range.isOneCell() && before.containsRange(range);
      const isBehind = (range: Range): boolean => range.r1 > cell.nRow || range.c1 > cell.nCol;
      if (!read.some((range) => isUpTo(range) && isBehind(range)) || read.some((range) => range.contains(col, row)))
        return;
      const { nRow, nCol } = cell;
      const isKnown = isLeftOutBeside(ws, { row: nRow, col: nCol, text }, place, rows > 0);
      found.push({ ws, range: new Range(nCol, nRow, nCol, nRow), isKnown });
    }, before);
  }
  return found;
}
