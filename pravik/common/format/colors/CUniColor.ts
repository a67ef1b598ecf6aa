import { g_clr_phClr } from '../../base/codes/schemeColors.ts';
import type { CMemory } from '../../base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../base/memory/FT_Stream2.ts';
import { given, local, nested } from '../../base/records/kinds.ts';
import type { FieldKind } from '../../base/records/record.ts';
import { formatRecord } from '../base/formatRecord.ts';
import type { CTheme } from '../theme/CTheme.ts';
import { type CColorMod, CColorModifiers, colorModifiers } from './CColorModifiers.ts';
import type { ClrMap } from './ClrMap.ts';
import { type ColorContext, type ColorKind, CRGBColor, CSchemeColor, colorKind } from './colorKinds.ts';
import { FormatRGBAColor, type RGBA, rgba } from './FormatRGBAColor.ts';

const hundredPercent = 100_000;

/** Texts that are recorded with their drawing carry their colours computed: both sides switch it on. */
interface CompiledColorsSwitch {
  bWriteCompiledColors?: boolean;
  bReadCompiledColors?: boolean;
}

/** A colour of a drawing: what it starts from, the modifiers that derive it, and the colour that comes out. */
export class CUniColor extends formatRecord({
  color: colorKind,
  Mods: colorModifiers,
  RGBA: given(local(rgba), () => new FormatRGBAColor()),
}) {
  addColorMod(mod: CColorMod): void {
    this.Mods ??= new CColorModifiers();
    this.Mods.Mods.push(mod.createDuplicate());
  }

  /** The value of a modifier; of several with one name the last, which decides. */
  getModValue(name: string): number | undefined {
    return this.Mods?.Mods.findLast((mod) => mod.name === name)?.val;
  }

  removeMods(name: string): void {
    if (this.Mods) this.Mods.Mods = this.Mods.Mods.filter((mod) => mod.name !== name);
  }

  /** Computes the colour. The placeholder colour takes `RGBA`; a given map comes before those of slide and master. */
  Calculate(...context: ColorContext): void {
    if (!this.color) return;
    this.color.Calculate(...context);
    this.derive(this.color.RGBA);
  }

  /** Computes the colour against a theme and a colour map; true when it changed. */
  check(theme?: CTheme | null, colorMap?: ClrMap | null): boolean {
    if (!this.color) return false;
    const isBaseChanged = this.color.check(theme, colorMap?.color_map);
    return this.derive(this.color.RGBA) || isBaseChanged;
  }

  private derive(base: Readonly<RGBA>): boolean {
    const { R, G, B, A } = this.RGBA;
    this.RGBA.take(base);
    this.Mods?.Apply(this.RGBA);
    return R !== this.RGBA.R || G !== this.RGBA.G || B !== this.RGBA.B || A !== this.RGBA.A;
  }

  getRGBAColor(): FormatRGBAColor {
    return this.RGBA;
  }

  /**
   * Puts a colour in the place of the placeholder, where this is one. The given colour's own modifiers come first: the
   * placeholder stands for the finished colour, from which this one is derived. Without them the base colour alone is
   * taken.
   */
  checkPhColor(color: CUniColor | null | undefined, withModifiers = true): void {
    if (!(this.color instanceof CSchemeColor) || this.color.id !== g_clr_phClr || !color?.color) return;
    this.color = color.color.createDuplicate() as ColorKind;
    if (!withModifiers || !color.Mods?.Mods.length) return;
    const mods = color.Mods.createDuplicate();
    if (this.Mods) mods.Mods.push(...this.Mods.Mods);
    this.Mods = mods;
  }

  /** A colour without modifiers and one with an empty list of them are the same. */
  override IsIdentical(other: CUniColor | null | undefined): boolean {
    if (!other) return false;
    if (!this.color || !other.color ? this.color !== other.color : !colorKind.isEqual(this.color, other.color)) {
      return false;
    }
    return this.Mods ? this.Mods.IsIdentical(other.Mods) : !other.Mods?.Mods.length;
  }

  /** The colour, where both are the same: two different colours have nothing in common that could be shown. */
  override compare(other: this | null | undefined): this | undefined {
    return this.IsIdentical(other) ? this.createDuplicate() : undefined;
  }

  /** The computed colour as one of its own, which no longer asks a theme. */
  saveSourceFormatting(): CUniColor {
    if (this.color && !(this.color instanceof CSchemeColor)) this.Calculate();
    const { R, G, B, A } = this.RGBA;
    const copy = CreateUniColorRGB(R, G, B);
    if (A !== 255) {
      copy.Mods = new CColorModifiers();
      copy.Mods.addMod('alpha', Math.round((A / 255) * hundredPercent));
    }
    copy.RGBA.A = A;
    return copy;
  }

  /** Whether the modifiers are the tint or the shade of a text document. */
  checkWordMods(): boolean {
    const name = this.Mods?.Mods[0]?.name;
    return name === 'wordTint' || name === 'wordShade';
  }

  /** Turns the tint or the shade of a text document into modifiers of drawings. */
  convertToPPTXMods(): void {
    if (!this.checkWordMods()) return;
    const { name, val = 0 } = this.Mods!.Mods[0]!;
    const lightness = Math.trunc((val / 255) * hundredPercent);
    this.Mods = new CColorModifiers();
    this.Mods.addMod('lumMod', lightness);
    if (name === 'wordTint') this.Mods.addMod('lumOff', hundredPercent - lightness);
  }

  /** Whether a text document can express the modifiers: as a shade, or as a tint. */
  canConvertPPTXModsToWord(): boolean {
    return this.wordMod() !== undefined;
  }

  convertToWordMods(): void {
    const mod = this.wordMod();
    if (!mod) return;
    this.Mods = new CColorModifiers();
    this.Mods.addMod(...mod);
  }

  private wordMod(): [name: string, value: number] | undefined {
    const [first, second, ...rest] = this.Mods?.Mods ?? [];
    if (first?.name !== 'lumMod' || !first.val || first.val > hundredPercent || rest.length > 0) return undefined;
    const value = Math.round((first.val / hundredPercent) * 255);
    if (!second) return ['wordShade', value];
    return second.name === 'lumOff' && first.val + (second.val ?? 0) === hundredPercent
      ? ['wordTint', value]
      : undefined;
  }

  override Write_ToBinary(writer: CMemory & CompiledColorsSwitch): void {
    super.Write_ToBinary(writer);
    const { R, G, B } = this.RGBA;
    if (writer.bWriteCompiledColors) writer.WriteLong((R << 16) | (G << 8) | B);
  }

  override Read_FromBinary(reader: FT_Stream2 & CompiledColorsSwitch): void {
    super.Read_FromBinary(reader);
    if (!reader.bReadCompiledColors) return;
    const value = reader.GetLong();
    this.RGBA.take({ R: (value >> 16) & 0xff, G: (value >> 8) & 0xff, B: value & 0xff, A: this.RGBA.A });
  }
}

export const uniColor: FieldKind<CUniColor> = {
  ...nested<CUniColor>(() => CUniColor),
  common: (first, second) => first.compare(second),
};

/** The colour that starts from a base colour, with the modifiers that were read together with it. */
export function CreateUniColorOf(color: ColorKind): CUniColor {
  const result = new CUniColor();
  result.color = color;
  result.Mods = color.Mods;
  return result;
}

export function CreateUniColorRGB(R: number, G: number, B: number): CUniColor {
  const base = new CRGBColor();
  base.setColor(R, G, B);
  const color = CreateUniColorOf(base);
  color.Calculate();
  return color;
}

export function CreateSchemeUnicolorWithMods(id: number, mods: CColorModifiers | null = null): CUniColor {
  const base = new CSchemeColor();
  base.id = id;
  const color = CreateUniColorOf(base);
  if (mods) color.Mods = mods;
  return color;
}

/** Whether two colours are written alike. Here an empty list of modifiers is not the same as none. */
export function CompareUniColor(first: CUniColor | null | undefined, second: CUniColor | null | undefined): boolean {
  if (!first || !second) return !first && !second;
  return first.IsIdentical(second) && !first.Mods === !second.Mods;
}
