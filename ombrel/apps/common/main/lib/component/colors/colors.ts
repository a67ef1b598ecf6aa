// Colours as people mix and name them.
import { ThemeColor } from '../../util/ThemeColor.ts';

export type Rgb = readonly [red: number, green: number, blue: number];
/** Hue in degrees, saturation and brightness in percent. */
export type Hsb = readonly [hue: number, saturation: number, brightness: number];

export function rgbToHsb([red, green, blue]: Rgb): Hsb {
  const most = Math.max(red, green, blue);
  const range = most - Math.min(red, green, blue);
  const brightness = (most / 255) * 100;
  if (range === 0) return [0, 0, brightness];
  const sector =
    most === red ? (green - blue) / range : most === green ? 2 + (blue - red) / range : 4 + (red - green) / range;
  return [(sector * 60 + 360) % 360, (range / most) * 100, brightness];
}

export function hsbToRgb([hue, saturation, brightness]: Hsb): Rgb {
  const channel = (offset: number): number => {
    const place = (offset + hue / 60) % 6;
    const share = Math.max(0, Math.min(place, 4 - place, 1));
    return Math.round(((brightness * (100 - saturation * share)) / 10_000) * 255);
  };
  return [channel(5), channel(3), channel(1)];
}

export const hexToRgb = (hex: string): Rgb => {
  const value = Number.parseInt(hex.replace('#', ''), 16) || 0;
  return [value >> 16, (value >> 8) & 255, value & 255];
};

/** Six lower-case hex digits. */
export const rgbToHex = (rgb: Rgb): string => rgb.map((channel) => channel.toString(16).padStart(2, '0')).join('');

/** Where each hue begins, and what its light and its dark shades are called when they have names of their own. */
const hues: readonly (readonly [from: number, name: string, light?: string, dark?: string])[] = [
  [0, 'Red', 'Pink'],
  [14, 'Orange', undefined, 'Brown'],
  [42, 'Yellow', undefined, 'Brown'],
  [70, 'Green'],
  [160, 'Turquoise'],
  [184, 'Aqua'],
  [198, 'Blue'],
  [252, 'Violet', 'Lavender'],
  [268, 'Purple', 'Lavender'],
  [312, 'Pink'],
  [346, 'Red', 'Pink'],
];

/** What a colour is called in the interface's language. */
export function getColorName(hex: string): string {
  const rgb = hexToRgb(hex);
  const [hue, saturation] = rgbToHsb(rgb);
  const lightness = (Math.max(...rgb) + Math.min(...rgb)) / 510;
  if (lightness < 0.08) return ThemeColor.getTranslation('Black');
  if (lightness > 0.97) return ThemeColor.getTranslation('White');
  const isLight = lightness > 0.74;
  const isDark = lightness < 0.3;
  const [, name, light, dark] = saturation < 10 ? ([0, 'Gray'] as const) : hues.findLast(([from]) => hue >= from)!;
  const own = isLight ? light : isDark ? dark : name;
  return own ? ThemeColor.getTranslation(own) : ThemeColor.getShadeName(name, isLight);
}
