import { frameOf, idOf, type OlderShape } from '../drawingml/olderPictures.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import { columnLimit, rowLimit } from './cells/references.ts';
import { olderAnchor, placeOfAnchor } from './legacyDrawing.ts';

// Objects in groups of the older drawing language have no cells of their own. The file tells in points where their group
// stands, counted in the pixels that rows and columns had in the program that has written it.

/** What a sheet tells of the sizes of its cells. */
export interface SheetSizes {
  /** The sheet without its rows. */
  readonly frame: XmlElement;
  /** The rows as text. */
  readonly rows: string;
}

/** The place of such an object, on its way to its record. */
export const placeInGroup = 'place';

const pixel = 9525;
const pixelsPerPoint = 4 / 3;
/** The pixels of a digit where nothing tells them. */
const usualDigit = 7;
/** The digits of a column where nothing tells them: 64 pixels. */
const usualWidth = 64 / usualDigit;
const isOn = (text: string | undefined): boolean => text === '1' || text === 'true';

type SizeOf = (index: number) => number;

function rowSizes({ frame, rows }: SheetSizes): SizeOf {
  const usual = frame.find('sheetFormatPr')?.get('defaultRowHeight') ?? 15;
  const heights = new Map<number, string | number>();
  let row = 0;
  for (const [, text = ''] of rows.matchAll(/<(?:[\w.-]+:)?row\b([^>]*)>/g)) {
    const told = (name: string): string | undefined => new RegExp(`\\s${name}\\s*=\\s*["']([^"']*)`).exec(text)?.[1];
    row = Number(told('r') ?? row + 1);
    heights.set(row - 1, isOn(told('hidden')) ? 0 : (told('ht') ?? usual));
  }
  return (index) => Math.floor(Number(heights.get(index) ?? usual) * pixelsPerPoint + 1e-6);
}

/** The widths of columns in digits. */
function columnWidths({ frame }: SheetSizes): SizeOf {
  const usual = Number(frame.find('sheetFormatPr')?.get('defaultColWidth') ?? usualWidth);
  const told = (frame.child('cols')?.children ?? []).map((column) => ({
    first: Number(column.get('min')) - 1,
    last: Number(column.get('max')) - 1,
    width: isOn(column.get('hidden')) ? 0 : Number(column.get('width') ?? usual),
  }));
  return (index) => told.find(({ first, last }) => first <= index && index <= last)?.width ?? usual;
}

/**
 * Shapes beside the groups tell both their cells and their points, and so how wide a digit was. The boxes of comments do not
 * always stand where they say.
 */
function digitOf(shapes: readonly OlderShape[], widthOf: SizeOf): number {
  let [digit, furthest] = [usualDigit, 0];
  for (const one of shapes) {
    const [column = 0, offset = 0] = olderAnchor(one.shape) ?? [];
    const isNote = one.shape.child('x:ClientData')?.get('ObjectType') === 'Note';
    if (isNote || one.groups.length > 0 || column <= furthest || column >= columnLimit) continue;
    let width = 0;
    for (let index = 0; index < column; index++) width += widthOf(index);
    const found = width > 0 ? Math.round((frameOf(one)[0] / pixel - offset) / width) : 0;
    if (found > 0) [digit, furthest] = [found, column];
  }
  return digit;
}

/** The line at a place, and the pixels in it up to there. */
function lineAt(place: number, sizeOf: SizeOf, limit: number): [line: number, rest: number] {
  let [line, rest] = [0, Math.max(0, Math.round(place / pixel))];
  while (line < limit - 1 && rest >= sizeOf(line)) rest -= sizeOf(line++);
  return [line, rest];
}

/** Finds the places of objects in groups by the ids of their shapes; nothing for others. */
export function placesInGroups(
  shapes: readonly OlderShape[],
  sizes: SheetSizes,
): (id: string) => XmlElement | undefined {
  const grouped = new Map(shapes.filter(({ groups }) => groups.length > 0).map((one) => [idOf(one.shape), one]));
  if (grouped.size === 0) return () => undefined;
  const [heightOf, widthOf] = [rowSizes(sizes), columnWidths(sizes)];
  const digit = digitOf(shapes, widthOf);
  const across = (index: number): number => Math.round(widthOf(index) * digit);
  return (id) => {
    const shape = grouped.get(id);
    if (!shape) return undefined;
    const [x, y, w, h] = frameOf(shape);
    const ends = [x, y, x + w, y + h].map((place, index) =>
      index % 2 ? lineAt(place, heightOf, rowLimit) : lineAt(place, across, columnLimit),
    );
    return xml(placeInGroup, {}, placeOfAnchor(ends.flat()));
  };
}
