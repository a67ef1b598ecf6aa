import { type XmlElement, xml } from '../xml/XmlElement.ts';

/**
 * How large letters are that fill a shape, in half points: those along a curve are not stretched.
 * @param width of the shape, in points
 */
export function artLetterSize(lines: readonly string[], width: number, height: number): number {
  const byWidth = width / Math.max(...lines.map(({ length }) => length * 0.6), 1);
  return Math.max(Math.round(Math.min((height / lines.length) * 0.8, byWidth) * 2), 2);
}

/** Around letters that are a shape there is nothing to be seen. */
export const unseenFrame = (): XmlElement[] => [
  xml('a:prstGeom', { prst: 'rect' }, xml('a:avLst')),
  xml('a:noFill'),
  xml('a:ln', {}, xml('a:noFill')),
];
