import { given, list, long, nested, text } from '../../base/records/kinds.ts';
import type { FieldKind } from '../../base/records/record.ts';
import { formatRecord } from '../base/formatRecord.ts';
import { applyModifiers } from './applyModifiers.ts';
import { type HSL, hslToRgb, hueToChannel, type RGB, rgbToHsl, roundChannel } from './colorSpaces.ts';
import type { RGBA } from './FormatRGBAColor.ts';

/** One step by which a colour is derived from another. Percentages are in thousandths, angles in 60000ths of a degree. */
export class CColorMod extends formatRecord({ name: text, val: long }) {
  constructor(name?: string, val?: number) {
    super();
    this.name = name;
    this.val = val;
  }
}

/** The steps that lead from a base colour to the colour that is shown, in order. */
export class CColorModifiers extends formatRecord({
  Mods: given(list(nested<CColorMod>(() => CColorMod)), () => []),
}) {
  addMod(name: string, val?: number): void {
    this.Mods.push(new CColorMod(name, val));
  }

  /** An empty list is as good as none. */
  override IsIdentical(other: this | null | undefined): boolean {
    return other ? super.IsIdentical(other) : this.Mods.length === 0;
  }

  /** Applies the steps to a colour in place. */
  Apply(color: RGBA): void {
    applyModifiers(this.Mods, color);
  }

  RGB2HSL(R: number, G: number, B: number, hsl: HSL): void {
    rgbToHsl(R, G, B, hsl);
  }

  HSL2RGB(hsl: Readonly<HSL>, rgb: RGB, isRounded = false): void {
    hslToRgb(hsl, rgb);
    if (!isRounded) return;
    rgb.R = roundChannel(rgb.R);
    rgb.G = roundChannel(rgb.G);
    rgb.B = roundChannel(rgb.B);
  }

  Hue_2_RGB(p: number, q: number, hue: number): number {
    return hueToChannel(p, q, hue);
  }
}

export const colorModifiers: FieldKind<CColorModifiers> = nested<CColorModifiers>(() => CColorModifiers);
