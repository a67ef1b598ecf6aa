import { EmphasisMark, c_oSerProp_rPrType as T } from '../../common/base/codes/binary/documentProperties.ts';
import { keptBytes } from '../../common/base/records/keptItems.ts';
import { g_dKoef_pt_to_mm } from '../../common/base/units.ts';
import type { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import type { CGraphicsBase } from '../../common/graphics/CGraphicsBase.ts';

// East Asian texts emphasize words by a mark at each of their letters: Japanese ones above, Chinese ones below.

export interface Emphasis {
  readonly mark: number;
  readonly isBelow: boolean;
  /** The size of the letters. */
  readonly size: number;
}

// Shares of the letters' size. Marks stand where the square of an ideograph ends.
const top = 0.9;
const bottom = 0.2;
const heightOfMarks = 0.25;
const radii: Readonly<Record<number, number>> = {
  [EmphasisMark.dot]: 0.07,
  [EmphasisMark.underDot]: 0.07,
  [EmphasisMark.comma]: 0.1,
  [EmphasisMark.circle]: 0.09,
};
const lineWidth = 0.02;
/** How far the handles of a curve reach that draws a quarter of a circle. */
const quarter = 0.5523;

/** The lower ten bits of a language id are the language without its country. */
const isChinese = (languageId = 0): boolean => (languageId & 0x3ff) === 4;

export function emphasisOf(textPr: CTextPr): Emphasis | null {
  const mark = keptBytes(textPr, T.Emphasis)?.[0];
  if (mark === undefined || !(mark in radii)) return null;
  const isBelow = mark === EmphasisMark.underDot || (mark === EmphasisMark.dot && isChinese(textPr.Lang.EastAsia));
  return { mark, isBelow, size: (textPr.FontSize ?? 0) * g_dKoef_pt_to_mm };
}

/** How far the marks reach above their line of text, or below it. */
export const reachOf = ({ isBelow, size }: Emphasis): number => ((isBelow ? bottom : top) + heightOfMarks) * size;

/** Draws the mark of a letter whose middle stands at a place of the line. */
export function drawEmphasisMark(graphics: CGraphicsBase, emphasis: Emphasis, x: number, line: number): void {
  const { mark, isBelow, size } = emphasis;
  const distance = reachOf(emphasis) - (heightOfMarks * size) / 2;
  const y = isBelow ? line + distance : line - distance;
  const radius = radii[mark]! * size;
  const handle = radius * quarter;
  graphics._s();
  if (mark === EmphasisMark.comma) {
    graphics._m(x - radius, y - radius);
    graphics._c(x, y - radius, x + radius, y - handle, x + radius, y + handle);
    graphics._c(x + radius, y + radius, x + handle, y + radius, x, y + radius);
    graphics._c(x - handle, y + handle, x - radius, y - handle, x - radius, y - radius);
  } else {
    graphics._m(x + radius, y);
    graphics._c(x + radius, y + handle, x + handle, y + radius, x, y + radius);
    graphics._c(x - handle, y + radius, x - radius, y + handle, x - radius, y);
    graphics._c(x - radius, y - handle, x - handle, y - radius, x, y - radius);
    graphics._c(x + handle, y - radius, x + radius, y - handle, x + radius, y);
  }
  graphics._z();
  if (mark === EmphasisMark.circle) {
    graphics.p_width(1000 * lineWidth * size);
    graphics.ds();
  } else graphics.df();
  graphics._e();
}
