import { g_clr_accent1, g_clr_accent6 } from '../../base/codes/schemeColors.ts';
import { CColorModifiers } from '../../format/colors/CColorModifiers.ts';
import { CreateSchemeUnicolorWithMods } from '../../format/colors/CUniColor.ts';
import type { CUniFill } from '../../format/fills/CUniFill.ts';
import { CreateSolidFillRGB, CreateUniFillByUniColor } from '../../format/fills/createFill.ts';
import { CSolidFill } from '../../format/fills/fillKinds.ts';

// The fills of series and points in charts whose style is one of the numbered ones.

const full = 100_000;

/** A copy of a solid fill, lighter by a positive amount and darker by a negative one. */
export function CreateUniFillSolidFillWidthTintOrShade(fill: CUniFill, amount: number): CUniFill {
  const copy = fill.createDuplicate();
  const color = copy.fill instanceof CSolidFill ? copy.fill.color : undefined;
  if (!color || amount === 0) return copy;
  color.Mods ??= new CColorModifiers();
  color.Mods.addMod(amount > 0 ? 'tint' : 'shade', Math.abs(amount) * full);
  return copy;
}

export const CreateUnifillSolidFillSchemeColor = (id: number, amount: number): CUniFill =>
  CreateUniFillSolidFillWidthTintOrShade(CreateUniFillByUniColor(CreateSchemeUnicolorWithMods(id)), amount);

/** How far the shades of one fill reach. */
const reach = 1.4;

/** As many fills as there are series: the base fills again and again, first darker ones, then lighter ones. */
export function getArrayFillsFromBase(base: readonly CUniFill[], count: number): CUniFill[] {
  const last = Math.trunc((count - 1) / base.length);
  return Array.from({ length: count }, (_, index) => {
    const place = ((Math.floor(index / base.length) + 1) / (last + 2)) * reach - reach / 2;
    const amount = place < 0 ? -(1 + place) : 1 - place;
    return CreateUniFillSolidFillWidthTintOrShade(base[index % base.length]!, amount);
  });
}

const grays = [85, 158, 114, 70, 131, 193];

/** The base fills of a group of styles: grays, the accents of the theme, or one of the accents. */
export function CreateColorMapByIndex(index: number): CUniFill[] {
  if (index === 1) return grays.map((gray) => CreateSolidFillRGB(gray, gray, gray));
  const accents = Array.from({ length: g_clr_accent6 - g_clr_accent1 + 1 }, (_, accent) => g_clr_accent1 + accent);
  const slots = index === 2 ? accents : [g_clr_accent1 + index - 3];
  return slots.map((slot) => CreateUnifillSolidFillSchemeColor(slot, 0));
}
