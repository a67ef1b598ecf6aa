import { type XmlElement, xml } from '../../xml/XmlElement.ts';
import { hexColor, points, share, twips } from '../base/measures.ts';
import type { OdfElement } from '../base/OdfElement.ts';
import { borderElement } from './paragraphProperties.ts';

/** Lines up to this width, in points, look like the usual one. */
const usualWidth = 0.75;

/**
 * What stands above the notes of a page, where that is another line than the usual one: the border of an empty paragraph,
 * or nothing at all.
 * @param textWidth how wide the text of the page is, in twips
 */
export function separatorLine(look: OdfElement | undefined, textWidth: number): XmlElement | undefined {
  if (!look) return undefined;
  const style = look.get('style:line-style') ?? 'solid';
  const width = style === 'none' ? 0 : (points(look.get('style:width')) ?? usualWidth);
  const part = share(look.get('style:rel-width')) ?? 0.25;
  const color = hexColor(look.get('style:color')) ?? '000000';
  const side = look.get('style:adjustment') ?? 'left';
  const isUsual = width > 0 && width <= usualWidth && style === 'solid' && color === '000000' && side === 'left';
  if (isUsual && part >= 0.2 && part <= 0.4) return undefined;
  const rest = Math.round(textWidth * Math.max(1 - part, 0));
  const isDrawn = width > 0 && part > 0;
  const indent = { left: [0, rest], right: [rest, 0], center: [rest >> 1, rest >> 1] }[side] ?? [0, rest];
  const border = isDrawn ? borderElement('w:top', { width, style, color }, 0) : undefined;
  const spacing = {
    'w:before': twips(look.get('style:distance-before-sep')) ?? 0,
    'w:after': twips(look.get('style:distance-after-sep')) ?? 0,
    'w:line': 20,
    'w:lineRule': 'exact',
  };
  const ind = isDrawn ? xml('w:ind', { 'w:left': indent[0], 'w:right': indent[1] }) : undefined;
  return xml('w:p', {}, xml('w:pPr', {}, border && xml('w:pBdr', {}, border), xml('w:spacing', spacing), ind));
}
