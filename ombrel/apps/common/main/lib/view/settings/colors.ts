import type { kwe_CColor } from '#pravik/common/format/interface/kwe_CColor.ts';
import { type PaletteColor, type PaletteThemeColor, ThemeColor } from '../../util/ThemeColor.ts';

const digitsOf = ({ r, g, b }: kwe_CColor): string => ThemeColor.getHexColor(r, g, b).toUpperCase();

/** A colour of the document as palettes and colour buttons hold it. */
export const toPalette = (color: kwe_CColor): PaletteColor =>
  color.value === null ? digitsOf(color) : { color: digitsOf(color), effectId: color.value };

/** The colours of the document's theme, in the order of the palette. */
export const themePalette = (colors: readonly kwe_CColor[]): PaletteThemeColor[] =>
  colors.map((color, effectId) => ({ color: digitsOf(color), effectId }));
