import type { Frame } from '../escher/index.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import type { Book } from './Book.ts';
import { type BoxText, boxPlaces, paragraphsOf } from './boxTexts.ts';
import type { Cursor, TextRun } from './Cursor.ts';
import { hexColor } from './colors.ts';

// Lines and boxes over the cells of files that have no drawings yet: each is one record, its text included.

const Kind = { line: 1, box: 2, ellipse: 3, text: 6 } as const;
const forms: Readonly<Record<number, string | undefined>> = {
  [Kind.line]: 'line',
  [Kind.box]: 'rect',
  [Kind.ellipse]: 'ellipse',
  [Kind.text]: 'rect',
};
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
  const nameLength = body.short();
  body.skip(2);
  if (kind === Kind.line) {
    const line = readLine(body);
    body.skip(2);
    return { form, line, isRising: body.left > 0 && body.byte() % 2 === 1 };
  }
  const [fill, line] = [readFill(body), readLine(body)];
  body.skip(2);
  return { form, fill, line, text: kind === Kind.text ? readText(body, nameLength, macroSize) : undefined };
}

export function olderShapeElement(
  { form, fill, line, isRising, text }: OlderShape,
  { x, y, cx, cy }: Frame,
  name: XmlElement,
  book: Book,
): XmlElement {
  const paint = (color: number): XmlElement =>
    xml('a:solidFill', {}, xml('a:srgbClr', { val: hexColor(book.colors.rgb(color)) }));
  const look = xml(
    'xdr:spPr',
    {},
    xml('a:xfrm', { flipV: isRising ? 1 : undefined }, xml('a:off', { x, y }), xml('a:ext', { cx, cy })),
    xml('a:prstGeom', { prst: form }, xml('a:avLst')),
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
