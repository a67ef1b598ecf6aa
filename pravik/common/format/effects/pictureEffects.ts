import type { CUniColor } from '../colors/CUniColor.ts';
import type { CBaseEffect } from './CBaseEffect.ts';
import {
  CAlphaBiLevel,
  CAlphaCeiling,
  CAlphaFloor,
  CAlphaInv,
  CAlphaRepl,
  CBiLevel,
  CClrChange,
  CClrRepl,
  CDuotone,
  CGrayscl,
  CLumEffect,
} from './effects.ts';

/** The four channels of a pixel, 0 to 255. */
type Pixel = [r: number, g: number, b: number, a: number];
type PixelChange = (pixel: Pixel) => void;

const hundredPercent = 100_000;
/** Colours that differ by no more than this are one: compressed pictures are never quite even. */
const sameColor = 4;

const share = (value: number | undefined, otherwise: number): number => (value ?? otherwise) / hundredPercent;
const lightness = ([r, g, b]: Pixel): number => (0.299 * r + 0.587 * g + 0.114 * b) / 255;

const rgbaOf = (color: CUniColor | undefined): Pixel => {
  const { R, G, B, A } = color?.RGBA ?? { R: 0, G: 0, B: 0, A: 255 };
  return [R, G, B, A];
};

function paint(pixel: Pixel, [r, g, b]: Pixel): void {
  [pixel[0], pixel[1], pixel[2]] = [r, g, b];
}

/** Contrast spreads the shades around the middle; brightness of 100 % moves even the darkest of them to white. */
function changeLight({ bright, contrast }: CLumEffect): PixelChange {
  const spread = share(contrast, 0);
  const gain = spread > 0 ? 1 / Math.max(1 - spread, 1e-3) : 1 + spread;
  const shift = (share(bright, 0) * (1 + gain)) / 2;
  const table = Uint8ClampedArray.from({ length: 256 }, (_, value) => 255 * ((value / 255 - 0.5) * gain + 0.5 + shift));
  return (pixel) => paint(pixel, [table[pixel[0]]!, table[pixel[1]]!, table[pixel[2]]!, 0]);
}

function changeColor({ clrFrom, clrTo, useA }: CClrChange): PixelChange {
  const from = rgbaOf(clrFrom);
  const to = rgbaOf(clrTo);
  return (pixel) => {
    if (!pixel.every((value, channel) => channel === 3 || Math.abs(value - from[channel]!) <= sameColor)) return;
    paint(pixel, to);
    if (useA !== false) pixel[3] = Math.min(pixel[3], to[3]);
  };
}

/** Dark pixels take the first colour, light ones the second. */
function useTwoColors({ colors }: CDuotone): PixelChange {
  const dark = rgbaOf(colors[0]);
  const light = rgbaOf(colors[1] ?? colors[0]);
  return (pixel) => {
    const part = lightness(pixel);
    for (const channel of [0, 1, 2] as const)
      pixel[channel] = Math.round(dark[channel] + (light[channel] - dark[channel]) * part);
  };
}

/** What an effect does to each pixel; nothing for those that work on the whole picture, or on how it is painted. */
function pixelChangeOf(effect: CBaseEffect): PixelChange | null {
  if (effect instanceof CLumEffect) return changeLight(effect);
  if (effect instanceof CClrChange) return changeColor(effect);
  if (effect instanceof CDuotone) return effect.colors.length ? useTwoColors(effect) : null;
  if (effect instanceof CGrayscl) {
    return (pixel) => {
      const grey = Math.round(255 * lightness(pixel));
      paint(pixel, [grey, grey, grey, 0]);
    };
  }
  if (effect instanceof CBiLevel) {
    const limit = share(effect.thresh, hundredPercent / 2);
    return (pixel) => paint(pixel, lightness(pixel) < limit ? [0, 0, 0, 0] : [255, 255, 255, 0]);
  }
  if (effect instanceof CClrRepl) {
    const color = rgbaOf(effect.color);
    return (pixel) => paint(pixel, color);
  }
  const setAlpha =
    (change: (alpha: number) => number): PixelChange =>
    (pixel) => {
      pixel[3] = change(pixel[3]);
    };
  if (effect instanceof CAlphaBiLevel) {
    const limit = 255 * share(effect.tresh, hundredPercent / 2);
    return setAlpha((alpha) => (alpha < limit ? 0 : 255));
  }
  if (effect instanceof CAlphaCeiling) return setAlpha((alpha) => (alpha > 0 ? 255 : 0));
  if (effect instanceof CAlphaFloor) return setAlpha((alpha) => (alpha < 255 ? 0 : 255));
  if (effect instanceof CAlphaInv) return setAlpha((alpha) => 255 - alpha);
  if (effect instanceof CAlphaRepl) return setAlpha(() => 255 * share(effect.a, hundredPercent));
  return null;
}

/** Changes the pixels of a picture, four bytes each, as the effects say, one after the other. */
export function applyPictureEffects(pixels: Uint8ClampedArray, effects: readonly CBaseEffect[]): void {
  const changes = effects.map(pixelChangeOf).filter((change) => change !== null);
  const pixel: Pixel = [0, 0, 0, 0];
  for (let at = 0; at < pixels.length; at += 4) {
    for (let channel = 0; channel < 4; channel++) pixel[channel] = pixels[at + channel]!;
    for (const change of changes) change(pixel);
    for (let channel = 0; channel < 4; channel++) pixels[at + channel] = pixel[channel]!;
  }
}

/** What tells one look of a picture from another; empty for one that is shown as it is. */
export function pictureLook(effects: readonly CBaseEffect[]): string {
  return effects
    .filter((effect) => pixelChangeOf(effect) !== null)
    .map((effect) => {
      const values = Object.values(effect).map((value) => {
        const colors = (Array.isArray(value) ? value : [value]) as (CUniColor | undefined)[];
        return colors.map((color) => (color?.RGBA ? rgbaOf(color).join(',') : String(color))).join(' ');
      });
      return [effect.Type, ...values].join(';');
    })
    .join('|');
}

/** The colours that the effects of a picture use: they come from the theme as those of other fills do. */
export function colorsOfEffects(effects: readonly CBaseEffect[]): (CUniColor | undefined)[] {
  return effects.flatMap((effect) => {
    if (effect instanceof CDuotone) return effect.colors;
    if (effect instanceof CClrChange) return [effect.clrFrom, effect.clrTo];
    return effect instanceof CClrRepl ? [effect.color] : [];
  });
}
