import { g_oDefaultCultureInfo } from '../../common/numbers/culture.ts';
import { gc_nMaxCol0, gc_nMaxRow0 } from '../base/limits.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';

/** Japanese input methods offer several circles and crosses that look the same. COUNTIF(B2:B32,"○") counts one of them alone. */
const marksAlike = ['○◯〇', '×✕'];
/** Lists of who was there have a column or a row for each day of a month. */
const mostCells = 31;
const directions = [
  [-1, 0],
  [0, -1],
  [1, 0],
  [0, 1],
] as const;

/**
 * A typed text as the next cell of its column or its row has it, where they differ only by blanks at the end, or by marks that look the
 * same. Who writes one mark over another like it means it.
 */
export function entryLikeOthers(ws: Worksheet, row: number, col: number, typed: string): string {
  const text = typed.trimEnd();
  const isMark = text.length === 1 && g_oDefaultCultureInfo.Name.startsWith('ja');
  const marks = (isMark && marksAlike.find((signs) => signs.includes(text))) || '';
  const own = ws.getCell3(row, col).getValue();
  if (!text || (text === typed && (!marks || (own && marks.includes(own))))) return typed;
  for (let far = 1; far <= mostCells; far++)
    for (const [down, right] of directions) {
      const [r, c] = [row + down * far, col + right * far];
      if (r < 0 || c < 0 || r > gc_nMaxRow0 || c > gc_nMaxCol0) continue;
      const other = ws.getCell3(r, c).getValue();
      if (other === text || (other.length === 1 && marks.includes(other))) return other;
    }
  return typed;
}
