import { type XmlElement, xml } from '../xml/XmlElement.ts';

interface Point {
  readonly x: number;
  readonly y: number;
}

/** Outlines are measured in so many parts of the drawing's size. */
export const outlineSize = 21_600;

const box: readonly Point[] = [
  { x: 0, y: 0 },
  { x: 0, y: outlineSize },
  { x: outlineSize, y: outlineSize },
  { x: outlineSize, y: 0 },
  { x: 0, y: 0 },
];

/** Text that follows the outline of a drawing, or fills its gaps, too. Without an outline it follows the box. */
export function outlineWrap(outline: readonly Point[], wrapText: string, fillsGaps: boolean): XmlElement {
  const points = outline.length > 2 ? outline : box;
  const polygon = points.map(({ x, y }, index) => xml(index === 0 ? 'wp:start' : 'wp:lineTo', { x, y }));
  return xml(
    fillsGaps ? 'wp:wrapThrough' : 'wp:wrapTight',
    { wrapText },
    xml('wp:wrapPolygon', { edited: 0 }, polygon),
  );
}
