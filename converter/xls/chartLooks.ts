import {
  type DrawingHost,
  fillOf as drawnFill,
  Option,
  pictureOf,
  readRecord,
  readRecords,
  rgb,
  ShapeOptions,
} from '../escher/index.ts';
import { turnedColor } from '../pictures/metafile/gdiObjects.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import type { Cursor } from './Cursor.ts';
import { hexColor } from './colors.ts';

// How the parts of a chart are painted.

/** How something is painted; null for no fill, or no line. What is left out is left to the program. */
export interface Look {
  fill?: number | null;
  /** The colour that the program chose. */
  usualFill?: number;
  /** One of the patterns of cells, and the colour between its dots. */
  pattern?: number;
  ground?: number;
  /** A gradient or a texture, as drawings have them. */
  drawn?: ShapeOptions;
  line?: number | null;
  /** The colour that the program chose. */
  usualLine?: number;
  dash?: number;
  /** Of four, from -1 on. */
  width?: number;
  /** The form of the points on a line, and their size in twentieths of a point. */
  marker?: number;
  markerSize?: number;
  markerFill?: number | null;
  markerLine?: number | null;
  isSmooth?: boolean;
  /** How far a piece lies from the middle, in hundredths. */
  explosion?: number;
  /** The form of deep bars. */
  solid?: string | undefined;
  /** What stands beside the points, by bits. */
  labels?: number;
}

const Part = {
  line: 0x1007,
  marker: 0x1009,
  area: 0x100a,
  piece: 0x100b,
  labels: 0x100c,
  smoothness: 0x105d,
  solid: 0x105f,
  drawnFill: 0x1066,
} as const;

const noLine = 5;
const auto = 1;
const Marker = { noFill: 0x10, noLine: 0x20 } as const;
const solids = [
  ['box', 'pyramid', 'pyramidToMax'],
  ['cylinder', 'cone', 'coneToMax'],
];

type Reader = (look: Look, body: Cursor) => void;

/** The records that say more of a look. */
export const lookRecords: Readonly<Record<number, Reader | undefined>> = {
  [Part.labels]: (look, body) => {
    look.labels = body.short();
  },
  [Part.smoothness]: (look, body) => {
    look.isSmooth = (body.short() & 1) !== 0;
  },
  [Part.piece]: (look, body) => {
    look.explosion = body.short();
  },
  [Part.solid]: (look, body) => {
    look.solid = solids[body.byte()]?.[body.byte()];
  },
  [Part.line]: (look, body) => {
    const [color, dash, width, flags] = [body.long(), body.short(), body.signedShort(), body.short()];
    if (dash === noLine) look.line = null;
    else if (flags & auto) look.usualLine = color;
    else Object.assign(look, { line: color, width, dash });
  },
  [Part.area]: (look, body) => {
    const [color, ground, pattern, flags] = [body.long(), body.long(), body.short(), body.short()];
    if (pattern === 0) look.fill = null;
    else if (flags & auto) look.usualFill = color;
    else Object.assign(look, { fill: color, ground, pattern });
  },
  [Part.marker]: (look, body) => {
    const [line, fill, form, flags] = [body.long(), body.long(), body.short(), body.short()];
    if (flags & auto) return;
    look.marker = form;
    look.markerFill = flags & Marker.noFill ? null : fill;
    look.markerLine = flags & Marker.noLine ? null : line;
    body.skip(4);
    if (body.left >= 4) look.markerSize = body.long();
  },
  [Part.drawnFill]: (look, body) => {
    look.drawn = new ShapeOptions(readRecords(body.bytes));
  },
};

const hexOf = (color: number): string => hexColor(turnedColor(color));
/** A colour of the file, or what says that there is none. */
export const inHex = (color: number | null | undefined): string | null | undefined =>
  typeof color === 'number' ? hexOf(color) : color;

export const solidFill = (hex: string): XmlElement => xml('a:solidFill', {}, xml('a:srgbClr', { val: hex }));

/** By the numbers of the patterns, from the second on. */
const patterns = (
  'pct50 pct75 pct25 dkHorz dkVert dkDnDiag dkUpDiag smCheck trellis ltHorz ltVert ltDnDiag ltUpDiag smGrid openDmnd ' +
  'pct10 pct5'
).split(' ');

/** Gradients and patterns as drawings have them. */
function fillFromDrawing(options: ShapeOptions): XmlElement | undefined {
  const picture = options.content(Option.fillPicture);
  const bitmap = picture && readRecord(picture);
  const host: DrawingHost = {
    pictures: { get: () => bitmap && pictureOf(bitmap) },
    schemeColor: () => rgb(0, 0, 0),
    addPicture: () => undefined,
  };
  return drawnFill(options, host);
}

function fillElement({ drawn, pattern = 1, ground }: Look, fill: string | null): XmlElement {
  if (fill === null) return xml('a:noFill');
  const own = drawn && fillFromDrawing(drawn);
  if (own && own.name !== 'a:solidFill') return own;
  const prst = patterns[pattern - 2];
  if (!prst || ground === undefined) return solidFill(fill);
  const colors = [xml('a:fgClr', {}, xml('a:srgbClr', { val: fill }))];
  return xml('a:pattFill', { prst }, colors, xml('a:bgClr', {}, xml('a:srgbClr', { val: hexOf(ground) })));
}

/** Hairlines, and lines of one to three widths. */
const lineWidths = [3175, 9525, 25_400, 38_100];
const dashes = [undefined, 'lgDash', 'sysDash', 'lgDashDot', 'lgDashDotDot'];

/** A line of a known colour, or none. */
export function lineElement(
  color: string | null | undefined,
  { width = 0, dash = 0 }: Look = {},
): XmlElement | undefined {
  if (color === undefined) return undefined;
  const val = color === null ? undefined : dashes[dash];
  return xml(
    'a:ln',
    { w: lineWidths[width + 1] },
    color === null ? xml('a:noFill') : solidFill(color),
    val && xml('a:prstDash', { val }),
  );
}

export function lookElement(look: Look, fill: string | null | undefined, line: string | null | undefined): XmlElement {
  return xml('c:spPr', {}, fill === undefined ? undefined : fillElement(look, fill), lineElement(line, look));
}

/** What lies behind something; the colour stands there though the program chose it. */
export function groundOf(look: Look): XmlElement | undefined {
  const color = look.fill === undefined ? look.usualFill : look.fill;
  if (color === undefined && look.line === undefined) return undefined;
  return lookElement(look, inHex(color), inHex(look.line));
}

/** The look of a line that stands for itself; a hairline where the program chose it. */
export const lineLook = (look: Look): XmlElement | undefined => {
  const color = look.line === undefined ? look.usualLine : look.line;
  if (color === undefined) return undefined;
  return xml('c:spPr', {}, lineElement(inHex(color), look.line === undefined ? { width: -1 } : look));
};
