// The two conversions of the colour model: to hue, saturation and lightness, and to linear light. All channels run from
// 0 to 255 and stay fractional, so that a chain of modifiers is rounded once, at its end.

export interface RGB {
  R: number;
  G: number;
  B: number;
}

/** 255 is a full turn of hue, full saturation, full lightness. */
export interface HSL {
  H: number;
  S: number;
  L: number;
}

export const clampChannel = (value: number): number => Math.min(Math.max(value, 0), 255);

/** Rounds a channel and keeps it in 0 to 255. */
export const roundChannel = (value: number): number => clampChannel((value + 0.5) | 0);

export function rgbToHsl(R: number, G: number, B: number, hsl: HSL): void {
  const max = Math.max(R, G, B);
  const min = Math.min(R, G, B);
  const delta = max - min;
  const lightness = (max + min) / 510;
  let hue = 0;
  let saturation = 0;
  if (delta !== 0) {
    saturation = delta / (lightness < 0.5 ? max + min : 510 - max - min);
    if (R === max) hue = (G - B) / (6 * delta);
    else if (G === max) hue = 1 / 3 + (B - R) / (6 * delta);
    else hue = 2 / 3 + (R - G) / (6 * delta);
    if (hue < 0) hue += 1;
    else if (hue > 1) hue -= 1;
  }
  hsl.H = clampChannel(hue * 255);
  hsl.S = clampChannel(saturation * 255);
  hsl.L = clampChannel(lightness * 255);
}

/** One channel of a hue: `p` and `q` are its lowest and highest value, all three from 0 to 1. */
export function hueToChannel(p: number, q: number, hue: number): number {
  const turn = hue < 0 ? hue + 1 : hue > 1 ? hue - 1 : hue;
  if (turn < 1 / 6) return p + (q - p) * 6 * turn;
  if (turn < 1 / 2) return q;
  if (turn < 2 / 3) return p + (q - p) * (2 / 3 - turn) * 6;
  return p;
}

export function hslToRgb({ H, S, L }: Readonly<HSL>, rgb: RGB): void {
  if (S === 0) {
    rgb.R = rgb.G = rgb.B = L;
    return;
  }
  const hue = H / 255;
  const saturation = S / 255;
  const lightness = L / 255;
  const q = lightness < 0.5 ? lightness * (1 + saturation) : lightness + saturation - saturation * lightness;
  const p = 2 * lightness - q;
  rgb.R = 255 * hueToChannel(p, q, hue + 1 / 3);
  rgb.G = 255 * hueToChannel(p, q, hue);
  rgb.B = 255 * hueToChannel(p, q, hue - 1 / 3);
}

/** The linear light of an sRGB channel. */
export function toLinear(channel: number): number {
  const value = channel / 255;
  return 255 * (value <= 0.04045 ? value / 12.92 : ((value + 0.055) / 1.055) ** 2.4);
}

/** The sRGB channel of a linear light. */
export function fromLinear(light: number): number {
  const value = light / 255;
  return 255 * (value <= 0.0031308 ? value * 12.92 : 1.055 * value ** (1 / 2.4) - 0.055);
}
