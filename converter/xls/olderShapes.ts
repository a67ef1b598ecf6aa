import { type Frame, freeForm } from '../escher/index.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import type { Book } from './Book.ts';
import { type BoxText, boxPlaces, paragraphsOf } from './boxTexts.ts';
import type { Cursor, TextRun } from './Cursor.ts';
import { hexColor } from './colors.ts';

// Lines and boxes over the cells of files that have no drawings yet: each is one record, its text included.

const Kind = { line: 1, box: 2, ellipse: 3, arc: 4, text: 6, polygon: 9 } as const;
const forms: Readonly<Record<number, string | undefined>> = {
  [Kind.line]: 'line',
  [Kind.box]: 'rect',
  [Kind.ellipse]: 'ellipse',
  [Kind.arc]: 'arc',
  [Kind.text]: 'rect',
  [Kind.polygon]: 'polygon',
};
/** The quarters of an ellipse that arcs are, from the upper right one on against the clock. */
const quarters: readonly Pick<OlderShape, 'isMirrored' | 'isRising'>[] = [
  {},
  { isMirrored: true },
  { isMirrored: true, isRising: true },
  { isRising: true },
];
const closed = 0x100;
/** The corners of polygons are shares of their frame. */
const cornerUnits = 0x4000;
const isAutomatic = 1;
const noLine = 255;
const dashes = [undefined, 'dash', 'dot', 'dashDot', 'lgDashDotDot'];
/** By their numbers, in points. */
const widths = [0.25, 0.75, 1.5, 2.25];
const emuPerPoint = 12_700;
const runSize = 8;

export interface OlderShape {
  readonly form: string;
  /** A colour of the palette; nothing for none. */
  readonly fill?: number | undefined;
  readonly line?: { readonly color: number; readonly dash: string | undefined; readonly width: number } | undefined;
  /** A line can rise instead of falling. */
  readonly isRising?: boolean;
  readonly isMirrored?: boolean;
  /** Those of a polygon, which stand in a record of their own behind it. */
  readonly corners?: (readonly [x: number, y: number])[];
  readonly isClosed?: boolean;
  readonly text?: BoxText | undefined;
}

const [usualFill, usualLine] = [65, 64];

function readFill(body: Cursor): number | undefined {
  const [ground, front, pattern, flags] = [body.byte(), body.byte(), body.byte(), body.byte()];
  if (flags & isAutomatic) return usualFill;
  return pattern === 0 ? undefined : pattern === 1 ? front : ground;
}

function readLine(body: Cursor): OlderShape['line'] {
  const [color, style, width, flags] = [body.byte(), body.byte(), body.byte(), body.byte()];
  if (flags & isAutomatic) return { color: usualLine, dash: undefined, width: widths[0]! };
  return style === noLine ? undefined : { color, dash: dashes[style], width: widths[width] ?? widths[0]! };
}

function readText(body: Cursor, nameLength: number, macroSize: number): BoxText | undefined {
  const length = body.short();
  body.skip(2);
  const [runBytes, font] = [body.short(), body.short()];
  body.skip(2);
  const places = boxPlaces(body.short(), body.short());
  body.skip(8);
  // Texts take whole words of two bytes.
  const toWord = (): void => body.skip(body.pos % 2);
  if (nameLength > 0) {
    body.text(1);
    toWord();
  }
  body.skip(macroSize);
  const { text } = body.letters(length);
  toWord();
  const runs: TextRun[] = [];
  // The last one only says where the text ends.
  for (let left = runBytes / runSize; left > 1 && body.left >= runSize; left--) {
    runs.push({ start: body.short(), font: body.short() });
    body.skip(4);
  }
  return text ? { text, runs: runs.length > 0 ? runs : [{ start: 0, font }], ...places } : undefined;
}

/** Reads a shape from behind its corners on; nothing for what is none. */
export function readOlderShape(kind: number, body: Cursor): OlderShape | undefined {
  const form = forms[kind];
  if (!form) return undefined;
  const macroSize = body.short();
  body.skip(2);
  // The first programs gave no names to their shapes.
  const nameLength = body.form.isEarly ? 0 : body.short();
  if (!body.form.isEarly) body.skip(2);
  if (kind === Kind.line) {
    const line = readLine(body);
    body.skip(2);
    return { form, line, isRising: body.left > 0 && body.byte() % 2 === 1 };
  }
  const [fill, line] = [readFill(body), readLine(body)];
  if (kind === Kind.arc) return { form, fill, line, ...quarters[body.byte()] };
  if (kind === Kind.polygon) return { form, fill, line, corners: [], isClosed: (body.short() & closed) !== 0 };
  body.skip(2);
  return { form, fill, line, text: kind === Kind.text ? readText(body, nameLength, macroSize) : undefined };
}

/** Takes the corners of a polygon from the record behind it. */
export function readCorners({ corners }: OlderShape, body: Cursor): void {
  while (corners && body.left >= 4) corners.push([body.short(), body.short()]);
}

const point = (x: number, y: number): XmlElement => xml('a:pt', { x, y });
const moveTo = (x: number, y: number): XmlElement => xml('a:moveTo', {}, point(x, y));
const lineTo = (x: number, y: number): XmlElement => xml('a:lnTo', {}, point(x, y));

/** A quarter of an ellipse; its ground reaches to the middle of that. */
function arcForm(): XmlElement {
  const [size, rightAngle] = [{ w: 100, h: 100 }, 5_400_000];
  const bow = (): XmlElement[] => [
    moveTo(0, 0),
    xml('a:arcTo', { wR: size.w, hR: size.h, stAng: 3 * rightAngle, swAng: rightAngle }),
  ];
  return freeForm([
    xml('a:path', { ...size, stroke: 0 }, bow(), lineTo(0, size.h), xml('a:close')),
    xml('a:path', { ...size, fill: 'none' }, bow()),
  ]);
}

function formElement({ form, corners, isClosed }: OlderShape): XmlElement {
  if (form === 'arc') return arcForm();
  if (!corners) return xml('a:prstGeom', { prst: form }, xml('a:avLst'));
  const steps = corners.map(([x, y], index) => (index === 0 ? moveTo(x, y) : lineTo(x, y)));
  return freeForm([xml('a:path', { w: cornerUnits, h: cornerUnits }, steps, isClosed ? xml('a:close') : undefined)]);
}

export function olderShapeElement(
  shape: OlderShape,
  { x, y, cx, cy }: Frame,
  name: XmlElement,
  book: Book,
): XmlElement {
  const { fill, line, isRising, isMirrored, text } = shape;
  const paint = (color: number): XmlElement =>
    xml('a:solidFill', {}, xml('a:srgbClr', { val: hexColor(book.colors.rgb(color)) }));
  const look = xml(
    'xdr:spPr',
    {},
    xml(
      'a:xfrm',
      { flipH: isMirrored ? 1 : undefined, flipV: isRising ? 1 : undefined },
      xml('a:off', { x, y }),
      xml('a:ext', { cx, cy }),
    ),
    formElement(shape),
    fill === undefined ? xml('a:noFill') : paint(fill),
    line
      ? xml(
          'a:ln',
          { w: Math.round(line.width * emuPerPoint) },
          paint(line.color),
          line.dash ? xml('a:prstDash', { val: line.dash }) : undefined,
        )
      : xml('a:ln', {}, xml('a:noFill')),
  );
  const body =
    text &&
    xml(
      'xdr:txBody',
      {},
      xml('a:bodyPr', { vert: text.flow, wrap: 'square', anchor: text.anchor }),
      xml('a:lstStyle'),
      paragraphsOf(text, book),
    );
  return xml(
    'xdr:sp',
    { macro: '', textlink: '' },
    xml('xdr:nvSpPr', {}, name, xml('xdr:cNvSpPr', { txBox: text ? 1 : undefined })),
    look,
    body,
  );
}
