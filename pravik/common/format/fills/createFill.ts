import { g_clr_folHlink, g_clr_hlink } from '../../base/codes/schemeColors.ts';
import { CColorModifiers } from '../colors/CColorModifiers.ts';
import { CreateSchemeUnicolorWithMods, CreateUniColorRGB, type CUniColor } from '../colors/CUniColor.ts';
import { CBlipFill, CBlipFillStretch } from './CBlipFill.ts';
import { CUniFill } from './CUniFill.ts';
import { CNoFill, CSolidFill, type FillKind } from './fillKinds.ts';

// Fills in one call. Models, charts, scripts and plug-ins each know some of them by a name of their own.

function uniFillOf(fill: FillKind): CUniFill {
  const result = new CUniFill();
  result.fill = fill;
  return result;
}

export const CreateNoFillUniFill = (): CUniFill => uniFillOf(new CNoFill());

export function CreateUniFillByUniColor(color: CUniColor): CUniFill {
  const solid = new CSolidFill();
  solid.color = color;
  return uniFillOf(solid);
}

export const CreateUniFillByUniColorCopy = (color: CUniColor): CUniFill =>
  CreateUniFillByUniColor(color.createDuplicate());

export const CreateSolidFillRGB = (r: number, g: number, b: number): CUniFill =>
  CreateUniFillByUniColor(CreateUniColorRGB(r, g, b));

export { CreateSolidFillRGB as CreateUnfilFromRGB };

export function CreateSolidFillRGBA(r: number, g: number, b: number, a: number): CUniFill {
  const color = CreateUniColorRGB(r, g, b);
  color.color!.RGBA.A = a;
  color.Calculate();
  return CreateUniFillByUniColor(color);
}

export const CreateUnifillSolidFillSchemeColorByIndex = (index: number): CUniFill =>
  CreateUniFillByUniColor(CreateSchemeUnicolorWithMods(index));

/** A colour of the theme, made lighter (a tint above 0) or darker (below), as spreadsheets count: from -1 to 1. */
export function CreateUniFillSchemeColorWidthTint(index: number, tint: number): CUniFill {
  const mods = new CColorModifiers();
  const lightness = Math.round((1 - Math.abs(tint)) * 100_000);
  if (tint !== 0) mods.addMod('lumMod', lightness);
  if (tint > 0) mods.addMod('lumOff', 100_000 - lightness);
  return CreateUniFillByUniColor(CreateSchemeUnicolorWithMods(index, tint === 0 ? null : mods));
}

/** A picture stretched over the shape. */
export function CreateBlipFillUniFillFromUrl(url: string): CUniFill {
  const blip = new CBlipFill();
  blip.RasterImageId = url;
  blip.stretch = new CBlipFillStretch();
  return uniFillOf(blip);
}

export { CreateBlipFillUniFillFromUrl as CreateBlipFillRasterImageId };

/** The theme's colours of hyperlinks and of visited ones. They are shared: whoever changes one takes a copy. */
export const G_O_HLINK_COLOR: CUniColor = CreateSchemeUnicolorWithMods(g_clr_hlink);
export const G_O_VISITED_HLINK_COLOR: CUniColor = CreateSchemeUnicolorWithMods(g_clr_folHlink);
