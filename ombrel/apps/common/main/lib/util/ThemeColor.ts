import { c_oKweColor } from '#pravik/common/base/codes/drawing.ts';
import { RgbaHexToRGBA } from '#pravik/common/base/hexColor.ts';
import { kwe_CColor } from '#pravik/common/format/interface/kwe_CColor.ts';
import { texts } from './Locale.ts';
import { strings } from './strings.ts';

/** A colour of the document's theme in a palette. */
export interface PaletteThemeColor {
  /** Six hex digits. */
  color: string;
  /** The colour's place in the engine's palette: its column times six, and its shade. */
  effectId: number;
}

/** What palettes and colour buttons hold: six hex digits, "transparent", or a theme colour. */
export type PaletteColor = string | PaletteThemeColor;

const colorTexts = texts('Common.Utils.ThemeColor', {
  txtaqua: 'Aqua',
  txtblack: 'Black',
  txtblue: 'Blue',
  txtbrown: 'Brown',
  txtgray: 'Gray',
  txtgreen: 'Green',
  txtlavender: 'Lavender',
  txtorange: 'Orange',
  txtpink: 'Pink',
  txtpurple: 'Purple',
  txtred: 'Red',
  txtturquoise: 'Turquoise',
  txtviolet: 'Violet',
  txtwhite: 'White',
  txtyellow: 'Yellow',
  textLight: 'Light {0}',
  textDark: 'Dark {0}',
});

export const ThemeColor = {
  getRgbColor(color: PaletteColor): kwe_CColor {
    const { R, G, B } = RgbaHexToRGBA(typeof color === 'string' ? color : color.color);
    const result = new kwe_CColor(R, G, B);
    if (typeof color !== 'string') {
      result.type = c_oKweColor.COLOR_TYPE_SCHEME;
      result.value = color.effectId;
    }
    return result;
  },

  getHexColor: (r: number, g: number, b: number): string =>
    [r, g, b].map((channel) => channel.toString(16).padStart(2, '0')).join(''),

  /** The name of a light or a dark shade of a colour. */
  getShadeName(name: string, isLight: boolean): string {
    const shade = isLight ? colorTexts.textLight : colorTexts.textDark;
    return strings.format(shade, ThemeColor.getTranslation(name).toLowerCase());
  },

  /** The name of a colour in the interface's language. */
  getTranslation(name: string): string {
    const known = colorTexts as Record<string, string | undefined>;
    return known[`txt${name.toLowerCase()}`] ?? name;
  },
};
