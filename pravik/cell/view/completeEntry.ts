import { CellValueType } from '../../common/numbers/constants.ts';
import { gc_nMaxCol0 } from '../base/limits.ts';
import { Range } from '../base/Range.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { hasHeader } from './listHeadings.ts';

/** So many entries are looked at above a cell, and below it. */
const mostEntries = 1000;

/** Whether a text at the upper end of its column names that: nobody enters it once more. */
function isHeading(ws: Worksheet, row: number, col: number): boolean {
  const isFilled = (at: number): boolean => !ws.getCell3(row, at).isNullTextString();
  let [c1, c2] = [col, col];
  while (c1 > 0 && isFilled(c1 - 1)) c1--;
  while (c2 < gc_nMaxCol0 && isFilled(c2 + 1)) c2++;
  return hasHeader(ws, new Range(c1, row, c2, row + 1));
}

/** The texts next to a cell in its column that begin in some way, without an empty cell between. */
function* textsBeside(ws: Worksheet, row: number, col: number, start: string): Generator<string> {
  const textAt = (place: number): string | null => {
    if (place < 0) return null;
    return ws.getCell3(place, col).ofFirstCell((cell) => {
      if (cell.isNullText()) return null;
      const isEntry = cell.getType() === CellValueType.String && !cell.isFormula();
      // Keyboards of phones leave a blank behind each word, which nobody sees and look-ups stumble over.
      return isEntry && ws.isUserProtectedRangesCanView(cell.nRow, cell.nCol) ? cell.getValue().trimEnd() : '';
    });
  };
  for (const step of [-1, 1]) {
    let text = textAt(row + step);
    for (let count = 1; count <= mostEntries && text !== null; count++) {
      const next = textAt(row + step * (count + 1));
      const isTop = step < 0 && next === null;
      // Of a list that only begins, nobody knows yet whether it has a heading.
      const isEntry = (): boolean => !isTop || (count > 1 && !isHeading(ws, row - count, col));
      if (text.toLowerCase().startsWith(start) && isEntry()) yield text;
      text = next;
    }
  }
}

/** What somebody is typing as a cell beside has it; null where none begins so, or several do. */
export function completeEntry(ws: Worksheet, { r1, c1 }: Range, typed: string): string | null {
  // A number may be all that is meant.
  if (!/^\p{L}/u.test(typed)) return null;
  const start = typed.toLowerCase();
  const found = new Map<string, string>();
  for (const text of textsBeside(ws, r1, c1, start)) {
    const key = text.toLowerCase();
    if (!found.has(key)) found.set(key, text);
    if (found.size > 1) return null;
  }
  const [entry = ''] = found.values();
  return entry.length > typed.length && !entry.includes('\n') ? entry : null;
}
