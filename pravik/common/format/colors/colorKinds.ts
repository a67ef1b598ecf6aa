import { c_oKweColor } from '../../base/codes/drawing.ts';
import { g_clr_phClr } from '../../base/codes/schemeColors.ts';
import { bool, given, local, long, text } from '../../base/records/kinds.ts';
import type { FieldKind } from '../../base/records/record.ts';
import { FormatRecord, formatRecord } from '../base/formatRecord.ts';
import type { CTheme } from '../theme/CTheme.ts';
import { isModifierName } from './applyModifiers.ts';
import { CColorModifiers } from './CColorModifiers.ts';
import { type ClrMap, GetDefaultColorMap } from './ClrMap.ts';
import { FormatRGBAColor, type RGBA, rgba } from './FormatRGBAColor.ts';
import { mapPrstColor } from './presetColors.ts';
import { systemColors } from './systemColors.ts';

/** Whatever can bring a colour map: a slide, its layout, its master. */
export interface ColorMapHolder {
  clrMap?: ClrMap | null | undefined;
}

/** What colours are computed against. All of it is optional. */
export type ColorContext = [
  theme?: CTheme | null,
  slide?: ColorMapHolder | null,
  layout?: ColorMapHolder | null,
  master?: ColorMapHolder | null,
  /** What the placeholder colour stands for. */
  RGBA?: Readonly<RGBA> | null,
  /** A colour map that comes before those of slide, layout and master. */
  colorMap?: ClrMap | null,
];

/** The XML reader, as far as a colour's modifiers need it. */
export interface ModifierReader {
  MoveToNextAttribute(): boolean;
  GetNameNoNS(): string;
  GetValue(): string;
}

/** The value of a modifier in a file: per cent, or thousandths as a plain number. Nothing for other texts. */
function modifierValue(value: string): number | undefined {
  const isPercent = value.indexOf('%') === value.length - 1 && value.length > 1;
  const number = Number(isPercent ? value.slice(0, -1) : value);
  if (Number.isNaN(number) || value.trim() === '') return undefined;
  return (number * (isPercent ? 1000 : 1) + 0.5) | 0;
}

/** What a colour starts from, before its modifiers. */
export abstract class CBaseColor extends FormatRecord {
  /** The colour itself; that of a reference is computed. */
  declare RGBA: FormatRGBAColor;
  /** The modifiers that were read from a file together with this colour: `CreateUniColorOf` hands them on. */
  declare Mods?: CColorModifiers;

  /** Computes the colour of a reference. */
  Calculate(..._context: ColorContext): void {}

  /** Computes the colour of a reference; true when it changed. */
  check(_theme?: CTheme | null, _colorMap?: ClrMap['color_map'] | null): boolean {
    return false;
  }

  setR(value: number): void {
    this.RGBA.R = value;
  }

  setG(value: number): void {
    this.RGBA.G = value;
  }

  setB(value: number): void {
    this.RGBA.B = value;
  }

  /** Reads one modifier element of a colour. It never takes the element's content: the answer is always false. */
  readModifier(name: string, reader: ModifierReader): false {
    if (!isModifierName(name)) return false;
    let val: number | undefined;
    while (reader.MoveToNextAttribute()) {
      if (reader.GetNameNoNS() !== 'val') continue;
      val = modifierValue(reader.GetValue());
      break;
    }
    this.Mods ??= new CColorModifiers();
    this.Mods.addMod(name, val);
    return false;
  }
}

const ownRGBA = given(rgba, () => new FormatRGBAColor());
const computedRGBA = given(local(rgba), () => {
  const color = new FormatRGBAColor();
  color.needRecalc = true;
  return color;
});

/** A colour of its own. */
export class CRGBColor extends formatRecord({ RGBA: ownRGBA }, CBaseColor) {
  get type() {
    return c_oKweColor.COLOR_TYPE_SRGB;
  }

  setColor(R: number, G: number, B: number): void {
    this.RGBA.take({ R, G, B, A: this.RGBA.A });
  }
}

/** A colour that has a name in office documents. */
export class CPrstColor extends formatRecord({ id: text, RGBA: computedRGBA }, CBaseColor) {
  get type() {
    return c_oKweColor.COLOR_TYPE_PRST;
  }

  override Calculate(): void {
    this.check();
  }

  override check(): boolean {
    const { RGBA } = this;
    const value = this.id === undefined ? undefined : mapPrstColor[this.id];
    if (value === undefined) return false;
    const isNew = RGBA.needRecalc === true;
    RGBA.needRecalc = false;
    return RGBA.take({ R: value >> 16, G: (value >> 8) & 0xff, B: value & 0xff, A: 255 }) || isNew;
  }
}

/** A colour of the operating system, with the value that it had where the document was written. */
export class CSysColor extends formatRecord({ id: text, RGBA: ownRGBA }, CBaseColor) {
  get type() {
    return c_oKweColor.COLOR_TYPE_SYS;
  }

  /** Takes the usual value of the named colour, for a document that brings none. */
  setDefaultColor(): void {
    const value = this.id === undefined ? undefined : systemColors[this.id];
    if (value !== undefined) this.RGBA.take({ R: value >> 16, G: (value >> 8) & 0xff, B: value & 0xff, A: 255 });
  }
}

/** A colour that the style of a chart gives: by its number, or by the place of the styled part. */
export class CStyleColor extends formatRecord({ bAuto: bool, val: long, RGBA: computedRGBA }, CBaseColor) {
  get type() {
    return c_oKweColor.COLOR_TYPE_STYLE;
  }
}

const black: Readonly<RGBA> = { R: 0, G: 0, B: 0, A: 255 };

/** A reference to a slot of the theme's colour scheme. */
export class CSchemeColor extends formatRecord({ id: long, RGBA: computedRGBA }, CBaseColor) {
  get type() {
    return c_oKweColor.COLOR_TYPE_SCHEME;
  }

  /** The colour of the theme that this slot shows: the scheme colour's own modifiers play no part. */
  private source(theme: CTheme | null | undefined, colorMap: ClrMap['color_map']): Readonly<RGBA> | undefined {
    const colors = theme?.themeElements?.clrScheme?.colors;
    const { id } = this;
    if (!colors || id === undefined) return undefined;
    const mapped = colorMap[id];
    return ((mapped !== null && mapped !== undefined && colors[mapped]?.color) || colors[id]?.color)?.RGBA;
  }

  override Calculate(...[theme, slide, layout, master, placeholder, colorMap]: ColorContext): void {
    if (!theme?.themeElements?.clrScheme) return;
    const map = colorMap ?? slide?.clrMap ?? layout?.clrMap ?? master?.clrMap ?? GetDefaultColorMap();
    const source = this.id === g_clr_phClr ? placeholder : this.source(theme, map.color_map);
    if (!source) return;
    this.RGBA.needRecalc = false;
    this.RGBA.take(source);
  }

  override check(theme?: CTheme | null, colorMap?: ClrMap['color_map'] | null): boolean {
    const source = this.source(theme, colorMap ?? GetDefaultColorMap().color_map) ?? black;
    const isNew = this.RGBA.needRecalc === true;
    this.RGBA.needRecalc = false;
    return this.RGBA.take(source) || isNew;
  }
}

export type ColorKind = CRGBColor | CPrstColor | CSchemeColor | CSysColor | CStyleColor;

const colorClasses: Readonly<Record<number, new () => ColorKind>> = {
  [c_oKweColor.COLOR_TYPE_SRGB]: CRGBColor,
  [c_oKweColor.COLOR_TYPE_PRST]: CPrstColor,
  [c_oKweColor.COLOR_TYPE_SCHEME]: CSchemeColor,
  [c_oKweColor.COLOR_TYPE_SYS]: CSysColor,
  [c_oKweColor.COLOR_TYPE_STYLE]: CStyleColor,
};

/** A colour of any kind as the field of a record: the number of its kind, then what the kind holds. */
export const colorKind: FieldKind<ColorKind> = {
  copy: (color) => color.createDuplicate() as ColorKind,
  isEqual: (first, second) => (first as CBaseColor).IsIdentical(second),
  write(writer, color) {
    writer.WriteLong(color.type);
    color.Write_ToBinary(writer);
  },
  read(reader) {
    const Class = colorClasses[reader.GetLong()];
    const color = Class ? new Class() : undefined;
    color?.Read_FromBinary(reader);
    return color as ColorKind;
  },
};
