/*
 * Takes colours through all the conversions and back, then checks the names of sample shades.
 */
import { expect, test } from 'vitest';
import { getColorName, hexToRgb, hsbToRgb, rgbToHex, rgbToHsb } from './colors.ts';

test('a colour survives its way through hue, saturation and brightness', () => {
  for (const hex of ['000000', 'ffffff', 'ff0000', '00ff7f', '123456', 'c0ffee', '7f7f80', '0a0b0c']) {
    expect(rgbToHex(hsbToRgb(rgbToHsb(hexToRgb(hex))))).toBe(hex);
  }
});

test.each([
  ['000000', 'Black'],
  ['FFFFFF', 'White'],
  ['7F7F7F', 'Gray'],
  ['C00000', 'Red'],
  ['FFC000', 'Yellow'],
  ['00B050', 'Green'],
  ['0070C0', 'Blue'],
  ['7030A0', 'Purple'],
  ['BDD7EE', 'Light blue'],
  ['833C0B', 'Brown'],
])('%s is called %s', (hex, name) => {
  // Letter case does not count here, so "Light Blue" would pass for "Light blue" as well.
  expect(getColorName(hex).toLowerCase()).toBe(name.toLowerCase());
});
