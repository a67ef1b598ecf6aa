/*
 * Runs picture effects over four sample pixels and compares the resulting bytes, then checks the
 * key that tells one look of a picture from another. Every colour is computed before an effect
 * gets it, because the pixel code reads only the finished RGBA.
 */
import { expect, test } from 'vitest';
import { CreateUniColorRGB, type CUniColor } from '../colors/CUniColor.ts';
import type { CBaseEffect } from './CBaseEffect.ts';
import { CAlphaModFix, CBiLevel, CClrChange, CDuotone, CGrayscl, CLumEffect } from './effects.ts';
import { applyPictureEffects, pictureLook } from './pictureEffects.ts';

const color = (r: number, g: number, b: number): CUniColor => {
  const result = CreateUniColorRGB(r, g, b);
  result.Calculate();
  return result;
};
/**
 * Set after Calculate, straight on the computed RGBA: the colour change lowers a pixel's alpha to
 * this value, so matched white goes from 255 to 0.
 */
const clear = color(255, 255, 255);
clear.RGBA.A = 0;

// Each on black, white, grey and red.
const pictures: [name: string, effects: CBaseEffect[], pixels: number[]][] = [
  ['grey', [new CGrayscl()], [0, 0, 0, 255, 255, 255, 255, 255, 128, 128, 128, 255, 76, 76, 76, 255]],
  [
    'two colours',
    [Object.assign(new CDuotone(), { colors: [color(10, 20, 30), color(255, 255, 200)] })],
    [10, 20, 30, 255, 255, 255, 200, 255, 133, 138, 115, 255, 83, 90, 81, 255],
  ],
  [
    'white made clear',
    [Object.assign(new CClrChange(), { clrFrom: color(255, 255, 255), clrTo: clear })],
    [0, 0, 0, 255, 255, 255, 255, 0, 128, 128, 128, 255, 255, 0, 0, 255],
  ],
  [
    'washed out: what is white stays so',
    [Object.assign(new CLumEffect(), { bright: 70_000, contrast: -70_000 })],
    [205, 205, 205, 255, 255, 255, 255, 255, 244, 244, 244, 255, 255, 205, 205, 255],
  ],
  [
    'one after the other',
    [new CGrayscl(), Object.assign(new CBiLevel(), { thresh: 25_000 })],
    [0, 0, 0, 255, 255, 255, 255, 255, 255, 255, 255, 255, 255, 255, 255, 255],
  ],
];
test.each(pictures)('%s', (_name, effects, pixels) => {
  // Built anew for each case, since the effects overwrite it in place. Red has lightness 0.299, so
  // grey gives round(76.245) = 76, still above the 25 % threshold and therefore white.
  const data = Uint8ClampedArray.from([0, 0, 0, 255, 255, 255, 255, 255, 128, 128, 128, 255, 255, 0, 0, 255]);
  applyPictureEffects(data, effects);
  expect([...data]).toEqual(pixels);
});

test('a picture is made anew for other colours, and not for an opacity', () => {
  const look = (r: number): string => pictureLook([Object.assign(new CDuotone(), { colors: [color(r, 0, 0)] })]);
  expect(new Set([look(1), look(1), look(2)]).size).toBe(2);
  // Opacity changes no pixels here, so the effect is filtered out and leaves the key empty.
  expect(pictureLook([Object.assign(new CAlphaModFix(), { amt: 50_000 })])).toBe('');
});
