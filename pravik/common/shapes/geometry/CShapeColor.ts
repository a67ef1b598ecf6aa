import { fApproxEqual } from '../../format/base/comparison.ts';

/** Rounds a colour channel and keeps it within the given limits. */
export const ClampColor2 = (value: number, min: number, max: number): number =>
  Math.min(max, Math.max(min, (value + 0.5) | 0));

export const ClampColor = (value: number): number => ClampColor2(value, 0, 255);

/** A colour with the shadings that the fill modes of paths name. */
export class CShapeColor {
  r: number;
  g: number;
  b: number;

  constructor(r: number, g: number, b: number) {
    this.r = r;
    this.g = g;
    this.b = b;
  }

  /** Lighter towards white for a positive brightness, darker towards black for a negative one. */
  getColorData(brightness: number): CShapeColor {
    if (fApproxEqual(brightness, 0)) return this;
    const shade = (channel: number): number =>
      ClampColor(brightness >= 0 ? channel * (1 - brightness) + 255 * brightness : channel * (1 + brightness));
    return new CShapeColor(shade(this.r), shade(this.g), shade(this.b));
  }

  darken(): CShapeColor {
    return this.getColorData(-0.4);
  }

  darkenLess(): CShapeColor {
    return this.getColorData(-0.2);
  }

  lighten(): CShapeColor {
    return this.getColorData(0.4);
  }

  lightenLess(): CShapeColor {
    return this.getColorData(0.2);
  }

  norm(): CShapeColor {
    return this;
  }
}
