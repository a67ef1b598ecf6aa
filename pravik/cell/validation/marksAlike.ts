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

/** A typed mark as the next cell of its column or its row has it. Who writes one over another that looks the same means it. */
export function markLikeOthers(ws: Worksheet, row: number, col: number, typed: string): string {
  if (typed.length !== 1 || !g_oDefaultCultureInfo.Name.startsWith('ja')) return typed;
  const marks = marksAlike.find((signs) => signs.includes(typed));
  if (!marks) return typed;
  const own = ws.getCell3(row, col).getValue();
  if (own && marks.includes(own)) return typed;
  for (let far = 1; far <= mostCells; far++)
    for (const [down, right] of directions) {
      const [r, c] = [row + down * far, col + right * far];
      if (r < 0 || c < 0 || r > gc_nMaxRow0 || c > gc_nMaxCol0) continue;
      const other = ws.getCell3(r, c).getValue();
      if (other.length === 1 && marks.includes(other)) return other;
    }
  return typed;
}
