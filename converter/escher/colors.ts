import { type XmlElement, xml } from '../xml/XmlElement.ts';
import { Option } from './codes.ts';
import type { PictureStore } from './PictureStore.ts';
import type { ShapeOptions } from './ShapeOptions.ts';

/** What drawings ask of the document that holds them. */
export interface DrawingHost {
  readonly pictures: Pick<PictureStore, 'get'>;
  /** The colour with a number of the document's scheme or palette. */
  schemeColor(index: number): XmlElement;
  /** Takes a picture into the package: the attribute that names it, and its relationship. */
  addPicture(bytes: Uint8Array): readonly [attribute: string, id: string] | undefined;
}

export const rgb = (red: number, green: number, blue: number): XmlElement =>
  xml('a:srgbClr', {
    val: ((red << 16) | (green << 8) | blue).toString(16).padStart(6, '0').toUpperCase(),
  });

/** The colours that the system gives to parts of windows, as they usually are. */
const systemColors = (
  'C0C0C0 000000 C0C0C0 000080 FFFFFF FFFFFF 000080 FFFFFF 808080 000000 808080 808080 C0C0C0 FFFFE1 000000 000000 ' +
  'C0C0C0 FFFFFF 000000'
).split(' ');

/** Colours that are those of another part of the shape. */
const related: Readonly<Record<number, number>> = {
  240: Option.fillColor,
  241: Option.lineColor,
  242: Option.lineColor,
  243: Option.shadowColor,
  245: Option.fillBackColor,
  246: Option.lineBackColor,
  247: Option.fillColor,
};

const maxSteps = 4;

/** A colour as drawings note it. */
export function colorOf(
  value: number,
  options: ShapeOptions,
  host: DrawingHost,
  opacity?: number,
  step = 0,
): XmlElement {
  const color = plainColor(value, options, host, step);
  if (opacity !== undefined && opacity < 1) {
    color.children.push(xml('a:alpha', { val: Math.round(Math.max(opacity, 0) * 100_000) }));
  }
  return color;
}

function plainColor(value: number, options: ShapeOptions, host: DrawingHost, step: number): XmlElement {
  const kind = value >>> 24;
  const low = value & 0xff;
  if (kind & 0x08) return host.schemeColor(low);
  if (!(kind & 0x10)) return rgb(low, (value >> 8) & 0xff, (value >> 16) & 0xff);
  const source = related[low];
  const found = source && step < maxSteps ? options.number(source) : undefined;
  const color =
    found === undefined
      ? xml('a:srgbClr', { val: systemColors[low] ?? 'FFFFFF' })
      : colorOf(found, options, host, undefined, step + 1);
  const share = Math.round((((value >> 16) & 0xff) / 255) * 100_000);
  const change = (value >> 8) & 0x0f;
  if (change === 1) color.children.push(xml('a:lumMod', { val: share }));
  if (change === 2) {
    color.children.push(xml('a:lumMod', { val: share }), xml('a:lumOff', { val: 100_000 - share }));
  }
  return color;
}
