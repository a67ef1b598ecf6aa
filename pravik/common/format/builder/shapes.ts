/*
 * Turns the colour names and picture addresses that scripts pass into the model's own objects: a
 * scheme colour, or a picture fill wrapped in the general fill.
 */
import {
  g_clr_accent1,
  g_clr_accent2,
  g_clr_accent3,
  g_clr_accent4,
  g_clr_accent5,
  g_clr_accent6,
  g_clr_bg1,
  g_clr_bg2,
  g_clr_dk1,
  g_clr_dk2,
  g_clr_lt1,
  g_clr_lt2,
  g_clr_tx1,
  g_clr_tx2,
} from '../../base/codes/schemeColors.ts';
import { CreateSchemeUnicolorWithMods, type CUniColor } from '../colors/CUniColor.ts';
import { CBlipFill, CBlipFillStretch, CBlipFillTile } from '../fills/CBlipFill.ts';
import { CUniFill } from '../fills/CUniFill.ts';

// What scripts make drawings of.

/** The colours that scripts know by name. */
const colorNames: Readonly<Record<string, number>> = {
  accent1: g_clr_accent1,
  accent2: g_clr_accent2,
  accent3: g_clr_accent3,
  accent4: g_clr_accent4,
  accent5: g_clr_accent5,
  accent6: g_clr_accent6,
  bg1: g_clr_bg1,
  bg2: g_clr_bg2,
  dk1: g_clr_dk1,
  dk2: g_clr_dk2,
  lt1: g_clr_lt1,
  lt2: g_clr_lt2,
  tx1: g_clr_tx1,
  tx2: g_clr_tx2,
};

/**
 * A name outside the table gives the tx2 colour. The own-property test matters because a plain
 * object also answers to inherited names: "toString" would otherwise yield a function where a
 * colour number belongs.
 */
export const builder_CreateSchemeColor = (name: string): CUniColor =>
  CreateSchemeUnicolorWithMods(Object.hasOwn(colorNames, name) ? colorNames[name]! : g_clr_tx2);

/** A fill with a picture: repeated ("tile"), stretched ("stretch"), or left to whoever draws it. */
export function builder_CreateBlipFill(address: string, kind: string): CUniFill {
  const picture = new CBlipFill();
  picture.setRasterImageId(address);
  // With any other kind neither mode is set, and no error tells the script of a misspelt one.
  if (kind === 'tile') picture.setTile(new CBlipFillTile());
  else if (kind === 'stretch') picture.setStretch(new CBlipFillStretch());
  const fill = new CUniFill();
  fill.setFill(picture);
  return fill;
}
