/*
 * Translates theme colour codes of text documents into scheme colour fills and back, with one
 * table serving both directions. Making a fill looks up the scheme id and attaches tint and shade
 * as named modifiers; reading searches the table for that id and picks the modifiers out by the
 * same names. Both directions must therefore agree on the table and on these names.
 */
import { EThemeColor as theme } from '../../common/base/codes/binary/documentProperties.ts';
import * as scheme from '../../common/base/codes/schemeColors.ts';
import { CColorModifiers } from '../../common/format/colors/CColorModifiers.ts';
import { CreateSchemeUnicolorWithMods, type CUniColor } from '../../common/format/colors/CUniColor.ts';
import type { CUniFill } from '../../common/format/fills/CUniFill.ts';
import { CreateUniFillByUniColor } from '../../common/format/fills/createFill.ts';

/**
 * A code without an entry here gives no fill, and a fill whose id is not among the values reads
 * back as null.
 */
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

/** The colour of a scheme that an `EThemeColor` names. */
export const schemeColorOf = (color: number): number | undefined => schemeColors[color];

/** The fill of a theme colour as text documents name it: an `EThemeColor`, on demand with a tint and a shade in bytes. */
export function CreateThemeUnifill(
  color?: number | null,
  tint?: number | null,
  shade?: number | null,
): CUniFill | null {
  const id = typeof color === 'number' ? schemeColors[color] : undefined;
  if (id === undefined) return null;
  const mods = new CColorModifiers();
  // The type check lets a 0 through as a real modifier, while null and undefined add none: a tint
  // of null with a shade of 191 leaves `wordShade` alone.
  if (typeof tint === 'number') mods.addMod('wordTint', tint);
  if (typeof shade === 'number') mods.addMod('wordShade', shade);
  return CreateUniFillByUniColor(CreateSchemeUnicolorWithMods(id, mods.Mods.length > 0 ? mods : null));
}

/** The names that such a fill was made of; null for any other. */
export function readThemeUnifill(fill: CUniFill): { color: number; tint?: number; shade?: number } | null {
  const uniColor = (fill.fill as { color?: CUniColor } | null | undefined)?.color;
  const id = (uniColor?.color as { id?: number | null } | null | undefined)?.id;
  // Object keys are strings, so they become numbers for the lookup and again in the result.
  const color = Object.keys(schemeColors).find((key) => schemeColors[Number(key)] === id);
  if (id === undefined || id === null || color === undefined) return null;
  const modifier = (name: string): number | undefined =>
    uniColor?.Mods?.Mods.find((mod) => mod.name === name)?.val ?? undefined;
  const [tint, shade] = [modifier('wordTint'), modifier('wordShade')];
  // An absent modifier leaves no property behind, so a shade of 191 alone reads back as the colour
  // and `shade: 191`, without `tint`.
  return { color: Number(color), ...(tint !== undefined && { tint }), ...(shade !== undefined && { shade }) };
}
