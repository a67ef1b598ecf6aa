import { EThemeColor as theme } from '../../common/base/codes/documentProperties.ts';
import * as scheme from '../../common/base/codes/schemeColors.ts';
import { CColorModifiers } from '../../common/format/colors/CColorModifiers.ts';
import { CreateSchemeUnicolorWithMods } from '../../common/format/colors/CUniColor.ts';
import type { CUniFill } from '../../common/format/fills/CUniFill.ts';
import { CreateUniFillByUniColor } from '../../common/format/fills/createFill.ts';

const schemeColors: Readonly<Record<number, number | undefined>> = {
  [theme.themecolorAccent1]: scheme.g_clr_accent1,
  [theme.themecolorAccent2]: scheme.g_clr_accent2,
  [theme.themecolorAccent3]: scheme.g_clr_accent3,
  [theme.themecolorAccent4]: scheme.g_clr_accent4,
  [theme.themecolorAccent5]: scheme.g_clr_accent5,
  [theme.themecolorAccent6]: scheme.g_clr_accent6,
  [theme.themecolorBackground1]: scheme.g_clr_bg1,
  [theme.themecolorBackground2]: scheme.g_clr_bg2,
  [theme.themecolorDark1]: scheme.g_clr_dk1,
  [theme.themecolorDark2]: scheme.g_clr_dk2,
  [theme.themecolorFollowedHyperlink]: scheme.g_clr_folHlink,
  [theme.themecolorHyperlink]: scheme.g_clr_hlink,
  [theme.themecolorLight1]: scheme.g_clr_lt1,
  [theme.themecolorLight2]: scheme.g_clr_lt2,
  [theme.themecolorText1]: scheme.g_clr_tx1,
  [theme.themecolorText2]: scheme.g_clr_tx2,
};

/** The fill of a theme colour as text documents name it: an `EThemeColor`, on demand with a tint and a shade in bytes. */
export function CreateThemeUnifill(
  color?: number | null,
  tint?: number | null,
  shade?: number | null,
): CUniFill | null {
  const id = typeof color === 'number' ? schemeColors[color] : undefined;
  if (id === undefined) return null;
  const mods = new CColorModifiers();
  if (typeof tint === 'number') mods.addMod('wordTint', tint);
  if (typeof shade === 'number') mods.addMod('wordShade', shade);
  return CreateUniFillByUniColor(CreateSchemeUnicolorWithMods(id, mods.Mods.length > 0 ? mods : null));
}
