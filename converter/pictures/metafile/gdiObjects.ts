import type { GdiObject } from './GdiContext.ts';

/** A colour with red in its lowest byte, turned round. */
export const turnedColor = (color: number): number => ((color & 255) << 16) | (color & 0xff00) | ((color >> 16) & 255);

const brush = (color: number): GdiObject => ({ kind: 'brush', paint: 'solid', color });
const pen = (color: number, style = 0): GdiObject => ({ kind: 'pen', style, width: 0, color, isCosmetic: true });
const font = (name: string, height: number): GdiObject => ({
  kind: 'font',
  height,
  escapement: 0,
  weight: 400,
  isItalic: false,
  isUnderlined: false,
  isStruckOut: false,
  charset: 0,
  name,
});

/** The objects that every device has, by their number. */
const stock: Readonly<Record<number, GdiObject>> = {
  0: brush(0xffffff),
  1: brush(0xc0c0c0),
  2: brush(0x808080),
  3: brush(0x404040),
  4: brush(0),
  5: { kind: 'brush', paint: 'none' },
  6: pen(0xffffff),
  7: pen(0),
  8: pen(0, 5),
  10: font('Courier New', -12),
  11: font('Courier New', -12),
  12: font('Arial', -12),
  13: font('Arial', -13),
  14: font('Arial', -13),
  16: font('Courier New', -13),
  17: font('Arial', -12),
  18: brush(0xffffff),
  19: pen(0),
};

export const stockObject = (index: number): GdiObject | undefined => stock[index];
