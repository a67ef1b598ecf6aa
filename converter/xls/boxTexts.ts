import { type XmlElement, xml } from '../xml/XmlElement.ts';
import type { Book } from './Book.ts';
import type { Cursor, RichText, TextRun } from './Cursor.ts';
import { hexColor } from './colors.ts';
import { automaticColor } from './formats.ts';
import { formulaOfObject } from './formulas.ts';

/** The text of a box over the cells. */
export interface BoxText extends RichText {
  align: string | undefined;
  anchor: string | undefined;
  /** How its lines run, if not from left to right. */
  flow?: string | undefined;
  /** The cell whose text it shows. */
  link?: string | undefined;
  /** People may change it although the sheet and the box are protected. */
  isOpen?: boolean;
}

const aligns = [undefined, undefined, 'ctr', 'r', 'just', undefined, undefined, 'dist'];
const anchors = [undefined, 't', 'ctr', 'b', 'just', undefined, undefined, 'dist'];
const flows = [undefined, 'wordArtVert', 'vert270', 'vert'];
const runSize = 8;

/** How the text of a box stands in it, by the numbers that files have for that. */
export const boxPlaces = (flags: number, turn: number): Pick<BoxText, 'align' | 'anchor' | 'flow'> => ({
  align: aligns[(flags >>> 1) & 7],
  anchor: anchors[(flags >>> 4) & 7],
  flow: flows[turn],
});

/** The text and its fonts stand where the record is continued. */
export function readBoxText(body: Cursor, book: Book): BoxText | undefined {
  const flags = body.short();
  const places = boxPlaces(flags, body.short());
  body.skip(6);
  const [length, runBytes] = [body.short(), body.short()];
  const [start] = body.breaks;
  if (start === undefined || length === 0) return undefined;
  body.skip(2);
  const link = body.pos + 2 < start ? formulaOfObject(body, book) : undefined;
  const letters = body.at(start);
  const text = letters.characters(length, false);
  const runs: TextRun[] = [];
  const at = body.breaks.find((one) => one >= letters.pos);
  const fonts = body.at(at ?? body.bytes.length);
  // The last one only says where the text ends.
  for (let left = runBytes / runSize; left > 1 && fonts.left >= runSize; left--) {
    runs.push({ start: fonts.short(), font: fonts.short() });
    fonts.skip(4);
  }
  return { text, runs, ...places, link, isOpen: !(flags & 0x200) };
}

/**
 * A long drawing goes on behind the objects and the texts that stand between its shapes, as if it continued those records.
 * @param isText whether a text and its fonts continue the record first
 */
export function drawingBehind(body: Cursor, isText = false): Uint8Array[] {
  const { breaks, bytes } = body;
  let start: number | undefined = breaks[0];
  const head = body.at(10);
  const [length, runBytes] = isText ? [head.short(), head.short()] : [0, 0];
  if (start !== undefined && length > 0) {
    const letters = body.at(start);
    letters.characters(length, false);
    const runs = breaks.find((one) => one >= letters.pos) ?? bytes.length;
    start = breaks.find((one) => one >= runs + runBytes);
  }
  return start === undefined ? [] : [bytes.subarray(start)];
}

export function textProperties(font: number, book: Book, name = 'a:rPr'): XmlElement | undefined {
  const own = book.styles.font(font);
  if (!own) return undefined;
  const color = typeof own.color === 'number' && own.color !== automaticColor ? book.colors.rgb(own.color) : undefined;
  return xml(
    name,
    {
      sz: own.size * 5,
      b: own.weight >= 600 ? 1 : undefined,
      i: own.isItalic ? 1 : undefined,
      u: own.underline ? 'sng' : undefined,
      strike: own.isStruck ? 'sngStrike' : undefined,
    },
    color === undefined ? undefined : xml('a:solidFill', {}, xml('a:srgbClr', { val: hexColor(color) })),
    xml('a:latin', { typeface: own.name }),
  );
}

export function paragraphsOf({ text, runs, align }: BoxText, book: Book): XmlElement[] {
  let start = 0;
  return text.split('\n').map((line) => {
    const end = start + line.length;
    const from = start;
    start = end + 1;
    const pieces = (runs[0]?.start === 0 ? runs : [{ start: 0, font: 0 }, ...runs]).flatMap(
      ({ start: first, font }, index, all) => {
        const part = text.slice(Math.max(first, from), Math.min(all[index + 1]?.start ?? end, end));
        return part && first < end ? xml('a:r', {}, textProperties(font, book), xml('a:t', {}, part)) : [];
      },
    );
    return xml('a:p', {}, align ? xml('a:pPr', { algn: align }) : undefined, pieces);
  });
}
