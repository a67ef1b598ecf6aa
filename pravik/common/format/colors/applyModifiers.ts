import {
  clampChannel,
  fromLinear,
  type HSL,
  hslToRgb,
  type RGB,
  rgbToHsl,
  roundChannel,
  toLinear,
} from './colorSpaces.ts';
import type { RGBA } from './FormatRGBAColor.ts';

// The arithmetic of the colour modifiers, as office programs do it:
// - hue, saturation and lightness change in the HSL space of the sRGB channels, each kept in its range;
// - tint, shade, inversion and the single channels work on linear light, where mixing with white or black looks even;
// - nothing is rounded before the end, but in text documents. The old presentation format, for one, writes a darker
//   colour as gamma, shade, invGamma, and the three are exact only together.

/** A modifier: percentages in thousandths, angles in 60000ths of a degree. */
interface Modifier {
  readonly name?: string | undefined;
  readonly val?: number | undefined;
}

const hundredPercent = 100_000;
const fullTurn = 360 * 60_000;
const nearlyWhole = 1e-4;

// How bright each channel looks beside the others.
const redWeight = 0.2225;
const greenWeight = 0.7169;
const blueWeight = 0.0606;

/** How light a colour looks, from 0 to 255. */
export const getGrayscaleValue = ({ R, G, B }: Readonly<RGB>): number =>
  R * redWeight + G * greenWeight + B * blueWeight;

/** The colour on its way: as channels, or as hue, saturation and lightness while modifiers of these follow each other. */
const state = { R: 0, G: 0, B: 0, A: 0, H: 0, S: 0, L: 0, isHsl: false };
type State = typeof state;
type Step = (color: State, value: number) => void;

function toHsl(color: State): void {
  if (color.isHsl) return;
  rgbToHsl(color.R, color.G, color.B, color);
  color.isHsl = true;
}

function toRgb(color: State): void {
  if (!color.isHsl) return;
  hslToRgb(color, color);
  color.isHsl = false;
}

const inHsl =
  (change: (hsl: HSL, value: number) => void): Step =>
  (color, value) => {
    toHsl(color);
    change(color, value);
  };

function eachChannel(change: (channel: number, value: number) => number): Step {
  return (color, value) => {
    toRgb(color);
    color.R = clampChannel(change(color.R, value));
    color.G = clampChannel(change(color.G, value));
    color.B = clampChannel(change(color.B, value));
  };
}

const inLight = (change: (light: number, value: number) => number): Step =>
  eachChannel((channel, value) => fromLinear(clampChannel(change(toLinear(channel), value))));

function oneChannel(name: 'R' | 'G' | 'B', change: (light: number, value: number) => number): Step {
  return (color, value) => {
    toRgb(color);
    color[name] = fromLinear(clampChannel(change(toLinear(color[name]), value)));
  };
}

/**
 * The tints and shades of text documents. Their files name the resulting colour, too: it drops the fractions of its
 * channels, and of a coloured one that comes out whole, the last step.
 */
const inText =
  (change: (lightness: number, value: number) => number): Step =>
  (color, value) => {
    toHsl(color);
    color.L = change(color.L, value);
    const spare = color.S === 0 ? nearlyWhole : -nearlyWhole;
    toRgb(color);
    color.R = clampChannel(Math.floor(color.R + spare));
    color.G = clampChannel(Math.floor(color.G + spare));
    color.B = clampChannel(Math.floor(color.B + spare));
  };

const turnBy = (hue: number, turns: number): number => {
  const turned = (hue / 255 + turns) % 1;
  return 255 * (turned < 0 ? turned + 1 : turned);
};

const set = (_: number, value: number): number => 255 * value;
const scale = (channel: number, value: number): number => channel * value;
const shift = (channel: number, value: number): number => channel + 255 * value;

/** What each modifier does. Its value arrives as a fraction: 1 is 100 per cent, or a full turn. */
const steps: Readonly<Record<string, Step>> = {
  tint: inLight((light, value) => light * value + 255 * (1 - value)),
  shade: inLight(scale),
  comp: inHsl((hsl) => {
    hsl.H = turnBy(hsl.H, 0.5);
  }),
  inv: inLight((light) => 255 - light),
  gray(color) {
    toRgb(color);
    color.R = color.G = color.B = getGrayscaleValue(color);
  },
  alpha(color, value) {
    color.A = clampChannel(set(color.A, value));
  },
  alphaOff(color, value) {
    color.A = clampChannel(shift(color.A, value));
  },
  alphaMod(color, value) {
    color.A = clampChannel(scale(color.A, value));
  },
  hue: inHsl((hsl, value) => {
    hsl.H = turnBy(0, value);
  }),
  hueOff: inHsl((hsl, value) => {
    hsl.H = turnBy(hsl.H, value);
  }),
  hueMod: inHsl((hsl, value) => {
    hsl.H = turnBy(0, (hsl.H / 255) * value);
  }),
  sat: inHsl((hsl, value) => {
    hsl.S = clampChannel(set(hsl.S, value));
  }),
  satOff: inHsl((hsl, value) => {
    hsl.S = clampChannel(shift(hsl.S, value));
  }),
  satMod: inHsl((hsl, value) => {
    hsl.S = clampChannel(scale(hsl.S, value));
  }),
  lum: inHsl((hsl, value) => {
    hsl.L = clampChannel(set(hsl.L, value));
  }),
  lumOff: inHsl((hsl, value) => {
    hsl.L = clampChannel(shift(hsl.L, value));
  }),
  lumMod: inHsl((hsl, value) => {
    hsl.L = clampChannel(scale(hsl.L, value));
  }),
  red: oneChannel('R', set),
  redOff: oneChannel('R', shift),
  redMod: oneChannel('R', scale),
  green: oneChannel('G', set),
  greenOff: oneChannel('G', shift),
  greenMod: oneChannel('G', scale),
  blue: oneChannel('B', set),
  blueOff: oneChannel('B', shift),
  blueMod: oneChannel('B', scale),
  gamma: eachChannel(fromLinear),
  invGamma: eachChannel(toLinear),
  // The tint and the shade of text documents, whose values are bytes.
  wordTint: inText((lightness, value) => lightness * value + 255 * (1 - value)),
  wordShade: inText(scale),
};

const withoutValue: ReadonlySet<string> = new Set(['comp', 'inv', 'gray', 'gamma', 'invGamma']);

const unit = (name: string): number =>
  name === 'hue' || name === 'hueOff' ? fullTurn : name === 'wordTint' || name === 'wordShade' ? 255 : hundredPercent;

/** The modifiers that colours in files carry. */
export const isModifierName = (name: string): boolean => Object.hasOwn(steps, name) && !name.startsWith('word');

/** Applies modifiers to a colour in place, one after another. Unknown ones, and ones that lack their value, do nothing. */
export function applyModifiers(modifiers: readonly Modifier[], color: RGBA): void {
  if (modifiers.length === 0) return;
  state.R = color.R;
  state.G = color.G;
  state.B = color.B;
  state.A = color.A;
  state.isHsl = false;
  for (const { name, val } of modifiers) {
    if (name === undefined || !Object.hasOwn(steps, name)) continue;
    if (val !== undefined) steps[name]!(state, val / unit(name));
    else if (withoutValue.has(name)) steps[name]!(state, 0);
  }
  toRgb(state);
  color.R = roundChannel(state.R);
  color.G = roundChannel(state.G);
  color.B = roundChannel(state.B);
  color.A = roundChannel(state.A);
}
