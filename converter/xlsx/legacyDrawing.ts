import { Types } from '#pravik/common/xml/package/partTypes.ts';
import type { TargetLinks } from '../binary/state.ts';
import { idOf, shapesIn } from '../drawingml/olderPictures.ts';
import { readSource } from '../package/source.ts';
import { declareNamespaces } from '../xml/namespaces.ts';
import { withLineBreaks } from '../xml/olderMarkup.ts';
import { elementToText, XmlElement, xml } from '../xml/XmlElement.ts';
import { columnLimit, rowLimit } from './cells/references.ts';

// The boxes of comments stand in a drawing of the older language, together with controls and embedded objects. What a file
// had there is kept; comments that are new get a box, and those that are gone lose theirs.

/** How the box of a comment stands there, where that is known. */
export interface NoteBox {
  /** Columns, rows and the pixels in them, from the left upper corner on. */
  anchor?: readonly number[] | undefined;
  fill?: string | undefined;
}

export interface NoteCell extends NoteBox {
  row: number;
  column: number;
  text: string;
  /** It is seen all the time, not only when somebody points at its cell. */
  isShown?: boolean;
}

const noteType = '_x0000_t202';
const idStart = '_x0000_s';
/** The first number of a shape in a drawing. */
export const firstShape = 1025;

export const shapeId = (number: number): string => idStart + number;

const noteKey = (row: number, column: number): string => `${row} ${column}`;

function noteOf(shape: XmlElement): string | undefined {
  const data = shape.child('x:ClientData');
  if (data?.get('ObjectType') !== 'Note') return undefined;
  return noteKey(Number(data.child('x:Row')?.text), Number(data.child('x:Column')?.text));
}

export const numberOf = (shape: XmlElement): number => Number(idOf(shape).slice(idStart.length)) || 0;

/** The box of a comment: beside its cell, and as high as the text needs. */
function makeNote(cell: NoteCell, number: number): XmlElement {
  const lines = cell.text.split('\n').reduce((sum, line) => sum + 1 + Math.floor(line.length / 22), 0);
  const left = Math.min(cell.column + 1, columnLimit - 3);
  const top = Math.min(Math.max(cell.row - 1, 0), rowLimit - 22);
  const { fill = '#ffffe1' } = cell;
  const anchor = cell.anchor ?? [left, 15, top, 10, left + 2, 15, top + Math.min(Math.max(lines + 1, 4), 20), 4];
  return xml(
    'v:shape',
    {
      id: shapeId(number),
      type: `#${noteType}`,
      style: `position:absolute;width:108pt;height:59.25pt;z-index:1;visibility:${cell.isShown ? 'visible' : 'hidden'}`,
      fillcolor: fill,
      'o:insetmode': 'auto',
    },
    xml('v:fill', { color2: fill }),
    xml('v:shadow', { on: 't', color: 'black', obscured: 't' }),
    xml('v:path', { 'o:connecttype': 'none' }),
    xml('v:textbox', { style: 'mso-direction-alt:auto' }),
    xml(
      'x:ClientData',
      { ObjectType: 'Note' },
      new XmlElement('x:MoveWithCells'),
      new XmlElement('x:SizeWithCells'),
      xml('x:Anchor', {}, anchor.join(', ')),
      xml('x:AutoFill', {}, 'False'),
      xml('x:Row', {}, String(cell.row)),
      xml('x:Column', {}, String(cell.column)),
      cell.isShown ? new XmlElement('x:Visible') : undefined,
    ),
  );
}

const noteShapeType = (): XmlElement =>
  xml(
    'v:shapetype',
    { id: noteType, coordsize: '21600,21600', 'o:spt': 202, path: 'm,l,21600r21600,l21600,xe' },
    xml('v:stroke', { joinstyle: 'miter' }),
    xml('v:path', { gradientshapeok: 't', 'o:connecttype': 'rect' }),
  );

/** The numbers of the shapes that a drawing has. */
export const shapeNumbers = (kept: string): Set<number> =>
  new Set(Array.from(kept.matchAll(/\b(?:sp)?id="_x0000_s(\d+)"/g), ([, number]) => Number(number)));

/** The first number behind all others. */
export const freeShape = (numbers: Iterable<number>): number => Math.max(firstShape - 1, ...numbers) + 1;

const pointsPerEmu = 1 / 12_700;
/** The same the other way round. */
export const anchorNumbers = (anchor: XmlElement): number[] =>
  ['xdr:from', 'xdr:to'].flatMap((end) =>
    ['xdr:col', 'xdr:colOff', 'xdr:row', 'xdr:rowOff'].map((name) => {
      const number = Number(anchor.find(end, name)?.text ?? 0);
      // Pixels stand there, of which an inch has 96.
      return name.endsWith('Off') ? Math.round((number * pointsPerEmu * 4) / 3) : number;
    }),
  );

const pixel = 9525;
/** What the older language tells of the ends of an object: cells, and pixels in these. */
export function olderAnchor(shape: XmlElement): number[] | undefined {
  const numbers = shape.find('x:ClientData', 'x:Anchor')?.text.split(',').map(Number) ?? [];
  return numbers.length !== 8 || numbers.some(Number.isNaN) ? undefined : numbers;
}
export function placeOfAnchor(numbers: readonly number[] | undefined): XmlElement[] {
  if (!numbers) return [];
  return (['from', 'to'] as const).map((end, index) => {
    const [col, left, row, top] = numbers.slice(4 * index) as [number, number, number, number];
    const parts = { col, colOff: left * pixel, row, rowOff: top * pixel };
    const texts = Object.entries(parts).map(([part, value]) => xml(`xdr:${part}`, {}, String(value)));
    return xml(`xdr:${end}`, {}, texts);
  });
}

/** The ends of an object as the older language tells them. */
export const olderPlace = (shape: XmlElement): XmlElement[] => placeOfAnchor(olderAnchor(shape));

/** How a shape goes along with its cells: the older language tells what it does not do. */
export function behaviourOf(shape: XmlElement): string {
  const data = shape.child('x:ClientData');
  if (!data?.child('x:SizeWithCells')) return 'twoCell';
  return data.child('x:MoveWithCells') ? 'absolute' : 'oneCell';
}
export const olderBehaviour = (editAs = 'twoCell'): XmlElement[] => [
  ...(editAs === 'absolute' ? [new XmlElement('x:MoveWithCells')] : []),
  ...(editAs === 'twoCell' ? [] : [new XmlElement('x:SizeWithCells')]),
];

/** Marks the shape of an object, which goes when that does, on its way through the editor. */
const objectMark = 'pf:object';
export const markObject = (shape: XmlElement | undefined): void => void shape?.set(objectMark, 1);

/** What an element says only on its way, and no file does. */
export function takeAttribute(element: XmlElement, name: 'picture' | 'place'): string | undefined {
  const value = element.get(name);
  element.remove(name);
  return value;
}
/** The name of a picture that is to be shown: what it is in a file depends on the part that shows it. */
export const takePicture = (element: XmlElement): string | undefined => takeAttribute(element, 'picture');

/**
 * Adds the part, and gives its relationship; nothing where a sheet needs none. `objects` are the shapes of those that are
 * still there.
 */
export function addLegacyDrawing(
  links: TargetLinks,
  kept: string,
  cells: readonly NoteCell[],
  controls: readonly XmlElement[],
  objects: ReadonlySet<string> = new Set(),
): string | undefined {
  if (!kept && cells.length === 0 && controls.length === 0) return undefined;
  return links.add(Types.vmlDrawing, (own) => {
    const root = (kept && readSource(own, kept)) || new XmlElement('xml');
    const wanted = new Map(cells.map((cell) => [noteKey(cell.row, cell.column), cell]));
    const isWanted = (shape: XmlElement): boolean => {
      if (shape.get(objectMark) && !objects.has(idOf(shape))) return false;
      shape.remove(objectMark);
      if (shape.name === 'v:group') shape.children = shape.children.filter(isWanted);
      const note = noteOf(shape);
      return note === undefined || wanted.delete(note);
    };
    root.children = root.children.filter(isWanted);
    for (const shape of controls) {
      const data = shape.child('v:imagedata');
      const picture = data && takePicture(data);
      if (picture) data.set('o:relid', own.picture(picture)[1]);
      // A type is told once.
      const isTold = shape.name === 'v:shapetype' && root.children.some((one) => one.get('id') === shape.get('id'));
      if (!isTold) root.add(shape);
    }
    if (wanted.size > 0 && !root.children.some((shape) => shape.get('id') === noteType)) root.add(noteShapeType());
    let number = shapesIn(root).reduce((highest, { shape }) => Math.max(highest, numberOf(shape)), firstShape - 1);
    for (const shape of controls) if (!shape.get('id')) shape.attributes.unshift('id', shapeId(++number));
    for (const cell of wanted.values()) root.add(makeNote(cell, ++number));
    return legacyPart(root);
  });
}

/** Parts of the older language have no declaration, and no namespace of their own around their shapes. */
export function legacyPart(root: XmlElement): Uint8Array {
  for (const [name, uri] of Object.entries(declareNamespaces('v', 'o', 'x', 'r'))) root.set(name, uri);
  return new TextEncoder().encode(withLineBreaks(elementToText(root)));
}
