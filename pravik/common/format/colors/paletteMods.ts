import { CColorModifiers } from './CColorModifiers.ts';

// The colour palette shows five shades of each theme colour. How far they go depends on how light the colour is: white
// can only get darker, black only lighter.

interface Shade {
  lumMod: number;
  /** -1 means none. */
  lumOff: number;
}

const darker = (lumMod: number): Shade => ({ lumMod, lumOff: -1 });
const lighter = (lumMod: number): Shade => ({ lumMod, lumOff: 100_000 - lumMod });

export const g_oThemeColorsDefaultModsPowerPoint: readonly (readonly Shade[])[] = [
  [darker(95_000), darker(85_000), darker(75_000), darker(65_000), darker(50_000)],
  [darker(90_000), darker(75_000), darker(50_000), darker(25_000), darker(10_000)],
  [lighter(20_000), lighter(40_000), lighter(60_000), darker(75_000), darker(50_000)],
  [lighter(10_000), lighter(25_000), lighter(50_000), lighter(75_000), lighter(90_000)],
  [lighter(50_000), lighter(65_000), lighter(75_000), lighter(85_000), lighter(95_000)],
];

const wordShade = (val: number) => ({ name: 'wordShade', val });
const wordTint = (val: number) => ({ name: 'wordTint', val });

export const g_oThemeColorsDefaultModsWord: readonly (readonly { name: string; val: number }[])[] = [
  [wordShade(0xf2), wordShade(0xd9), wordShade(0xbf), wordShade(0xa6), wordShade(0x80)],
  [wordShade(0xe6), wordShade(0xbf), wordShade(0x80), wordShade(0x40), wordShade(0x1a)],
  [wordTint(0x33), wordTint(0x66), wordTint(0x99), wordShade(0xbf), wordShade(0x80)],
  [wordTint(0x1a), wordTint(0x40), wordTint(0x80), wordTint(0xbf), wordTint(0xe6)],
  [wordTint(0x80), wordTint(0xa6), wordTint(0xbf), wordTint(0xd9), wordTint(0xf2)],
];

/** The lightness band of a colour, from 0 for white to 4 for black. */
export function GetDefaultColorModsIndex(r: number, g: number, b: number): number {
  const lightness = (Math.max(r, g, b) + Math.min(r, g, b)) / 2 / 255;
  if (lightness === 1) return 0;
  if (lightness >= 0.8) return 1;
  if (lightness >= 0.2) return 2;
  return lightness > 0 ? 3 : 4;
}

const presentationEditor = 0;
const textEditor = 1;

/** The modifiers of a theme colour's shade: `pos` 1 to 5 counts the shades, 0 is the colour itself. */
export function GetDefaultMods(
  r: number,
  g: number,
  b: number,
  pos: number,
  editorId: number,
): CColorModifiers['Mods'] {
  const mods = new CColorModifiers();
  const band = GetDefaultColorModsIndex(r, g, b);
  if (editorId === presentationEditor) {
    const { lumMod, lumOff } = g_oThemeColorsDefaultModsPowerPoint[band]?.[pos - 1] ?? { lumMod: -1, lumOff: -1 };
    if (lumMod !== -1) mods.addMod('lumMod', lumMod);
    if (lumOff !== -1) mods.addMod('lumOff', lumOff);
  } else if (editorId === textEditor) {
    const shade = g_oThemeColorsDefaultModsWord[band]?.[pos - 1];
    if (shade) mods.addMod(shade.name, shade.val);
  }
  return mods.Mods;
}
