import { g_dKoef_pt_to_mm } from '../../common/base/units.ts';
import type { CGraphicsBase } from '../../common/graphics/CGraphicsBase.ts';
import { CMatrix, global_MatrixTransformer } from '../../common/graphics/CMatrix.ts';
import { isSquare } from '../../common/text/scripts.ts';
import { drawThrough } from './letterScale.ts';

// In vertical lines of East Asian text, letters that fill a square stand upright. Brackets and dashes lie along the line, and
// commas stand in the upper right corner of their square.

const codesOf = (letters: string): ReadonlySet<number> =>
  new Set(Array.from(letters, (letter) => letter.codePointAt(0)!));
const lying = codesOf('「」『』（）〔〕［］｛｝〈〉《》【】〖〗〘〙ー－〜～＝：；｜＿');
const commas = codesOf('、。，．');
const [firstSyllable, lastSyllable] = [0xac00, 0xd7a3];
/** How far the middle of a square stands above the line, in sizes of the letters. */
const middle = 0.36;

export const standsUpright = (code: number): boolean =>
  (isSquare(code) && !lying.has(code)) || (code >= firstSyllable && code <= lastSyllable);

/** Draws a letter upright in a line that is turned clockwise; `draw` takes how far it is moved. */
export function drawUpright(
  graphics: CGraphicsBase,
  code: number,
  size: number,
  x: number,
  y: number,
  draw: (dx: number, dy: number) => void,
): void {
  const em = size * g_dKoef_pt_to_mm;
  const [centerX, centerY] = [x + em / 2, y - middle * em];
  const back = new CMatrix();
  global_MatrixTransformer.TranslateAppend(back, -centerX, -centerY);
  global_MatrixTransformer.RotateRadAppend(back, Math.PI / 2);
  global_MatrixTransformer.TranslateAppend(back, centerX, centerY);
  const corner = commas.has(code) ? em / 2 : 0;
  drawThrough(graphics, back, () => draw(corner, -corner));
}
