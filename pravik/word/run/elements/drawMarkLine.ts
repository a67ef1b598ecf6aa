import { g_oTextMeasurer } from '../../../common/base/globals.ts';
import { translateManager } from '../../../common/base/translateManager.ts';
import type { CGraphicsBase } from '../../../common/graphics/CGraphicsBase.ts';

/** The font of the names of breaks, which documents may not have otherwise. */
export const fontOfMarks = 'Courier New';
const size = 8;
const filler = '.';

/** Draws the sign of a break that fills its line: its name in the middle of a row of dots. */
export function drawMarkLine(graphics: CGraphicsBase, x: number, y: number, width: number, name: string): void {
  g_oTextMeasurer.SetFontInternal(fontOfMarks, size, 0);
  const letter = g_oTextMeasurer.Measure(filler).Width;
  const step = (letter * 2) / 3;
  if (letter <= 0 || width < letter) return;
  const text = ` ${translateManager.getValue(name)} `;
  const textWidth = text.length * letter;
  graphics.SetFontInternal(fontOfMarks, size, 0);
  graphics.b_color1(0, 0, 0, 255);
  const side = width >= textWidth ? (width - textWidth) / 2 : 0;
  const dots = Math.floor(side / step);
  for (let index = 0; index < dots; index++) {
    graphics.FillText(x + index * step, y, filler);
    graphics.FillText(x + width - (index + 1) * step, y, filler);
  }
  if (width < textWidth) return;
  Array.from(text, (sign, index) => graphics.FillText(x + side + index * letter, y, sign));
}
