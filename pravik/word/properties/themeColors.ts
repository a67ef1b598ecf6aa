import type { ClrMap } from '../../common/format/colors/ClrMap.ts';
import type { CUniFill } from '../../common/format/fills/CUniFill.ts';
import type { CTheme } from '../../common/format/theme/CTheme.ts';
import { CDocumentColor } from './CDocumentColor.ts';

/** What colours of the theme are computed against: a paragraph, or a table. */
export interface ThemeOwner {
  Get_Theme(): CTheme | null;
  Get_ColorMap(): ClrMap | null;
}

/** A drawing fill as one colour of a text document. */
export function computeFillColor(fill: CUniFill, theme?: CTheme | null, colorMap?: ClrMap | null): CDocumentColor {
  fill.check(theme, colorMap);
  const { R, G, B } = fill.getRGBAColor();
  return new CDocumentColor(R, G, B);
}
