import type { AttributeGetter } from '../../common/xml/EasySAXParser.ts';
import { type Color, g_oColorManager, tintedColor } from './colors.ts';

// What formats read from the elements that files of spreadsheets have for them.

/** The attributes by name. */
export function attributesOf(attributes: AttributeGetter): Readonly<Record<string, string | undefined>> {
  const values = attributes();
  return values === true ? {} : values;
}

/** The attribute "val", which says it all for most elements. */
export const readValAttr = (attributes: AttributeGetter): string | undefined => attributesOf(attributes)['val'];

/** A number, or what was there before. */
export function getNumFromXml(text: string | undefined, otherwise: number | null = null): number | null {
  const value = Number.parseFloat(text ?? '');
  return Number.isFinite(value) ? value : otherwise;
}

/** An element or attribute without a word is a yes. */
export const getBoolFromXml = (text: string | undefined): boolean => text !== '0' && text !== 'false' && text !== 'off';

/** A colour from the attributes of its element; null for the automatic one. */
export function getColorFromXml(attributes: AttributeGetter): Color | null {
  const { theme, tint, rgb } = attributesOf(attributes);
  const place = getNumFromXml(theme);
  if (place !== null) return g_oColorManager.getThemeColor(place, getNumFromXml(tint));
  return rgb ? tintedColor(Number.parseInt(rgb, 16) & 0xff_ffff, getNumFromXml(tint)) : null;
}
