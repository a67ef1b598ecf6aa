import { c_oKweColor } from '../../common/base/codes/drawing.ts';
import { g_clr_dk1, g_clr_dk2, g_clr_lt1, g_clr_lt2, schemeOrder } from '../../common/base/codes/schemeColors.ts';
import type { CMemory } from '../../common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import type { FieldKind } from '../../common/base/records/record.ts';
import { type HSL, hslToRgb, type RGB, rgbToHsl, roundChannel } from '../../common/format/colors/colorSpaces.ts';
import { GetDefaultColorModsIndex } from '../../common/format/colors/paletteMods.ts';
import type { kwe_CColor } from '../../common/format/interface/kwe_CColor.ts';
import type { CTheme } from '../../common/format/theme/CTheme.ts';

/** Places in the theme's colours as files of spreadsheets count them. */
export const g_nColorTextDefault = 1;
export const g_nColorHyperlink = 10;
export const g_nColorHyperlinkVisited = 11;

/** Where the colours that spreadsheets count stand in the scheme of a theme. */
export const map_themeExcel_to_themePresentation: readonly number[] = [
  g_clr_lt1,
  g_clr_dk1,
  g_clr_lt2,
  g_clr_dk2,
  ...schemeOrder.slice(4),
];

/** A tint as files hold it: in steps of 1/32767. */
const tint = (value: number): number => Math.trunc(value * 32_767) / 32_767;
const tints = (...values: number[]): readonly number[] => [0, ...values.map(tint)];

/** The palette's shades of a colour by how light it is, from white to black. */
export const g_oThemeColorsDefaultModsSpreadsheet: readonly (readonly number[])[] = [
  tints(-0.05, -0.15, -0.25, -0.35, -0.5),
  tints(-0.1, -0.25, -0.5, -0.75, -0.9),
  tints(0.8, 0.6, 0.4, -0.25, -0.5),
  tints(0.9, 0.75, 0.5, 0.25, 0.1),
  tints(0.5, 0.35, 0.25, 0.15, 0.05),
];

abstract class CellColor {
  abstract readonly rgb: number;

  getR(): number {
    return (this.rgb >> 16) & 0xff;
  }

  getG(): number {
    return (this.rgb >> 8) & 0xff;
  }

  getB(): number {
    return this.rgb & 0xff;
  }

  getRgb(): number {
    return this.rgb;
  }

  abstract getHash(): string;
}

export class RgbColor extends CellColor {
  rgb: number;

  constructor(rgb = 0) {
    super();
    this.rgb = rgb;
  }

  clone(): RgbColor {
    return new RgbColor(this.rgb);
  }

  override getHash(): string {
    return `#${this.rgb}`;
  }

  Write_ToBinary2(writer: CMemory): void {
    writer.WriteLong(this.rgb);
  }

  Read_FromBinary2(reader: FT_Stream2): void {
    this.rgb = reader.GetULong() & 0xff_ffff;
  }
}

/** A colour of the workbook's theme. The colour manager keeps one for each place and tint. */
export class ThemeColor extends CellColor {
  theme: number | null = null;
  tint: number | null = null;
  rgb = 0;

  clone(): ThemeColor {
    return this;
  }

  override getHash(): string {
    return `${this.theme}~${this.tint ?? ''}`;
  }

  /** Computes the colour against a theme. */
  rebuild(theme: CTheme | null): void {
    const color: RGB = { R: 0, G: 0, B: 0 };
    const slot = this.theme === null ? undefined : map_themeExcel_to_themePresentation[this.theme];
    const source = slot === undefined ? undefined : theme?.themeElements.clrScheme.colors[slot];
    if (source) {
      source.check(theme);
      const { R, G, B } = source.RGBA;
      Object.assign(color, { R, G, B });
    }
    if (this.tint) lighten(color, this.tint);
    this.rgb = color.R * 0x1_0000 + color.G * 0x100 + color.B;
  }

  Write_ToBinary2(writer: CMemory): void {
    writer.WriteBool(this.theme !== null);
    if (this.theme !== null) writer.WriteByte(this.theme);
    writer.WriteBool(this.tint !== null);
    if (this.tint !== null) writer.WriteDouble(this.tint);
  }

  /** Answers the shared colour that was written. */
  Read_FromBinary2AndReplace(reader: FT_Stream2): ThemeColor {
    const theme = reader.GetBool() ? reader.GetUChar() : null;
    return g_oColorManager.getThemeColor(theme, reader.GetBool() ? reader.GetDouble() : null);
  }
}

const maxLightness = 255;

function lighten(color: RGB, amount: number): void {
  const hsl: HSL = { H: 0, S: 0, L: 0 };
  rgbToHsl(color.R, color.G, color.B, hsl);
  const rest = 1 - Math.abs(amount);
  hsl.L = Math.trunc(amount < 0 ? hsl.L * rest : hsl.L * rest + maxLightness - maxLightness * rest);
  hslToRgb(hsl, color);
  color.R = roundChannel(color.R);
  color.G = roundChannel(color.G);
  color.B = roundChannel(color.B);
}

export type Color = RgbColor | ThemeColor;

class ColorManager {
  theme: CTheme | null = null;
  readonly aColors = new Map<number | null, Map<number | null, ThemeColor>>();

  /** The one colour with this place in the theme and this tint. */
  getThemeColor(theme: number | null, tint: number | null = null): ThemeColor {
    let byTint = this.aColors.get(theme);
    if (!byTint) {
      byTint = new Map();
      this.aColors.set(theme, byTint);
    }
    let color = byTint.get(tint);
    if (!color) {
      color = new ThemeColor();
      color.theme = theme;
      color.tint = tint;
      if (this.theme) color.rebuild(this.theme);
      byTint.set(tint, color);
    }
    return color;
  }

  /** Colours that were handed out before follow the new theme too. */
  setTheme(theme: CTheme | null): void {
    this.theme = theme;
    this.rebuildColors();
  }

  rebuildColors(): void {
    for (const byTint of this.aColors.values()) for (const color of byTint.values()) color.rebuild(this.theme);
  }

  isEqual(first: Color | null | undefined, second: Color | null | undefined): boolean {
    if (first === second) return true;
    if (!first || !second) return !first && !second;
    return first instanceof RgbColor && second instanceof RgbColor && first.rgb === second.rgb;
  }
}

export const g_oColorManager = new ColorManager();

/** A value that a file lightens or darkens, as workbooks of older programs do with what was a colour of their theme. */
export function tintedColor(rgb: number, tint: number | null): RgbColor {
  if (!tint) return new RgbColor(rgb);
  const color: RGB = { R: (rgb >> 16) & 0xff, G: (rgb >> 8) & 0xff, B: rgb & 0xff };
  lighten(color, tint);
  return createRgbColor(color.R, color.G, color.B);
}

export const createRgbColor = (r: number, g: number, b: number): RgbColor => new RgbColor((r << 16) + (g << 8) + b);

const shadesInPalette = 6;

/** The colour that somebody chose in the interface; null for the automatic one. */
export function CorrectKweColor(color: kwe_CColor | null | undefined): Color | null {
  if (!color || color.auto) return null;
  if (color.type !== c_oKweColor.COLOR_TYPE_SCHEME) return createRgbColor(color.r, color.g, color.b);
  const value = Math.trunc(color.value ?? 0);
  const theme = Math.trunc(value / shadesInPalette);
  const position = value - theme * shadesInPalette;
  const base = g_oColorManager.getThemeColor(theme);
  if (position === 0) return base;
  const band = GetDefaultColorModsIndex(base.getR(), base.getG(), base.getB());
  return g_oColorManager.getThemeColor(theme, g_oThemeColorsDefaultModsSpreadsheet[band]![position]!);
}

/** A colour in a record. Colours are never changed, so copies share them. */
export const color: FieldKind<Color> = {
  copy: (value) => value,
  isEqual: (first, second) => g_oColorManager.isEqual(first, second),
  write(writer, value) {
    writer.WriteBool(value instanceof ThemeColor);
    value.Write_ToBinary2(writer);
  },
  read(reader) {
    if (reader.GetBool()) return new ThemeColor().Read_FromBinary2AndReplace(reader);
    const value = new RgbColor();
    value.Read_FromBinary2(reader);
    return value;
  },
};
