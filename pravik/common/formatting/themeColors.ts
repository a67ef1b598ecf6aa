import { para_Hyperlink } from '../base/codes/paraItems.ts';
import type { ClrMap } from '../format/colors/ClrMap.ts';
import type { CUniFill } from '../format/fills/CUniFill.ts';
import { G_O_HLINK_COLOR } from '../format/fills/createFill.ts';
import type { CTheme } from '../format/theme/CTheme.ts';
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

interface LinkedRun {
  readonly Paragraph: { readonly bFromDocument: boolean } | null;
  GetParent(): unknown;
}
const parentOf = (run: LinkedRun) => run.GetParent() as { readonly Type?: number; isOwnColored?: boolean } | null;

/** Whether a run is a link in the text of a drawing. */
export const isDrawnLink = (run: LinkedRun): boolean =>
  run.Paragraph?.bFromDocument === false && parentOf(run)?.Type === para_Hyperlink;

/** Links in the text of drawings have the colour of the theme for them, unless they say that they keep that of their text. */
export function drawnLinkColor(
  run: LinkedRun,
  theme?: CTheme | null,
  colorMap?: ClrMap | null,
): CDocumentColor | undefined {
  if (!isDrawnLink(run) || parentOf(run)?.isOwnColored) return undefined;
  G_O_HLINK_COLOR.check(theme, colorMap);
  const { R, G, B } = G_O_HLINK_COLOR.RGBA;
  return new CDocumentColor(R, G, B);
}
