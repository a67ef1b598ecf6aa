import { CellValueType } from '../../common/numbers/constants.ts';
import type { Range } from '../base/Range.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';

/** So many entries are looked at above a cell, and below it. */
const mostEntries = 1000;

/** The texts next to a cell in its column, without an empty cell between. */
function* textsBeside(ws: Worksheet, row: number, col: number): Generator<string> {
  for (const step of [-1, 1])
    for (let count = 1; count <= mostEntries && row + step * count >= 0; count++) {
      const text = ws.getCell3(row + step * count, col).ofFirstCell((cell) => {
        if (cell.isNullText()) return null;
        const isEntry = cell.getType() === CellValueType.String && !cell.isFormula();
        return isEntry && ws.isUserProtectedRangesCanView(cell.nRow, cell.nCol) ? cell.getValue() : '';
      });
      if (text === null) break;
      yield text;
    }
}

/** What somebody is typing as a cell beside has it; null where none begins so, or several do. */
export function completeEntry(ws: Worksheet, { r1, c1 }: Range, typed: string): string | null {
  // A number may be all that is meant.
  if (!/^\p{L}/u.test(typed)) return null;
  const start = typed.toLowerCase();
  const found = new Map<string, string>();
  for (const text of textsBeside(ws, r1, c1)) {
    const key = text.toLowerCase();
    if (key.startsWith(start) && !found.has(key)) found.set(key, text);
    if (found.size > 1) return null;
  }
  const [entry = ''] = found.values();
  return entry.length > typed.length && !entry.includes('\n') ? entry : null;
}
