import { para_Hyperlink } from '../../common/base/codes/paraItems.ts';
import type { ClrMap } from '../../common/format/colors/ClrMap.ts';
import type { CUniFill } from '../../common/format/fills/CUniFill.ts';
import { G_O_HLINK_COLOR } from '../../common/format/fills/createFill.ts';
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

/** Links in the text of drawings have the colour of the theme for them, whatever their text says. */
export function drawnLinkColor(
  run: { readonly Paragraph: { readonly bFromDocument: boolean } | null; GetParent(): unknown },
  theme?: CTheme | null,
  colorMap?: ClrMap | null,
): CDocumentColor | undefined {
  const parent = run.GetParent() as { readonly Type?: number } | null;
  if (run.Paragraph?.bFromDocument !== false || parent?.Type !== para_Hyperlink) return undefined;
  G_O_HLINK_COLOR.check(theme, colorMap);
  const { R, G, B } = G_O_HLINK_COLOR.RGBA;
  return new CDocumentColor(R, G, B);
}
