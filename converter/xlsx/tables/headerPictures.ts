/*
 * Carries the pictures of headers and footers between the VML part of a sheet and binary drawing
 * items. Encoding turns each VML shape into a drawing picture, collects these in a temporary
 * legacyDrawingHF element and encodes that. Decoding builds the same element from the items and
 * writes its pictures out again as VML shapes in a new part. The id of a shape passes through both
 * ways, since it says which section shows the picture.
 */
import {
  c_oSer_LegacyDrawingHF as T,
  c_oSerWorksheetsTypes as W,
} from '#pravik/common/base/codes/binary/spreadsheetSheet.ts';
import { items } from '#pravik/common/base/memory/itemFraming.ts';
import { Types } from '#pravik/common/xml/package/partTypes.ts';
import { attribute, type Field, group, List } from '../../binary/List.ts';
import { type Body, inPart } from '../../binary/state.ts';
import { olderLook, pictureOfShape, pictureShapeType } from '../../drawingml/olderPictures.ts';
import { drawingIn } from '../../drawingml/shapeTree.ts';
import { text } from '../../xml/scalars.ts';
import { XmlElement, xml } from '../../xml/XmlElement.ts';
import { legacyPart } from '../legacyDrawing.ts';
import { sheetDrawings } from './drawings.ts';

// Pictures in headers and footers. Files have them in the older drawing language, each named like the section that shows it.

function readShape(shape: XmlElement): XmlElement | undefined {
  // A shape that yields no picture gives undefined, and the caller's flatMap then drops it.
  const picture = pictureOfShape('xdr', shape);
  return picture && xml('picture', { id: shape.get('id') }, picture);
}

/**
 * Lengths come in EMU, 12700 to a point: 914400 becomes 72pt. A missing or unreadable length
 * becomes 0pt.
 */
const points = (length: string | undefined): string => `${(Number(length) || 0) / 12_700}pt`;

/**
 * Returns undefined for a picture without a drawing or an embedded image. The index still counts
 * it, so the numbers of later shapes have a gap: index 0 gives z-index 1 and _x0000_s1025, index 2
 * gives 3 and _x0000_s1027.
 */
function writeShape(picture: XmlElement, index: number): XmlElement | undefined {
  const drawn = picture.child('xdr:pic');
  const fill = drawn?.child('xdr:blipFill');
  const image = fill?.child('a:blip')?.get('r:embed');
  if (!drawn || !image) return undefined;
  const size = drawn.find('xdr:spPr', 'a:xfrm', 'a:ext');
  const style = `position:absolute;margin-left:0;margin-top:0;width:${points(size?.get('cx'))};height:${points(size?.get('cy'))};z-index:${index + 1}`;
  const title = drawn.find('xdr:nvPicPr', 'xdr:cNvPr')?.get('name') ?? '';
  const data = { 'o:relid': image, 'o:title': title, ...olderLook(fill) };
  return xml(
    'v:shape',
    { id: picture.get('id'), 'o:spid': `_x0000_s${1025 + index}`, type: '#_x0000_t75', style },
    new XmlElement('v:imagedata', data),
    xml('o:lock', { 'v:ext': 'edit', rotation: 't' }),
  );
}

/** The part of some pictures, each named like the section that shows it. */
export const headerPicturePart = (pictures: readonly XmlElement[]): Uint8Array =>
  legacyPart(
    xml(
      'xml',
      {},
      pictureShapeType(),
      pictures.flatMap((picture, index) => writeShape(picture, index) ?? []),
    ),
  );

/**
 * The id is kept beside the drawing because the drawing itself does not say which section it
 * belongs to.
 */
const record = new List(items, [attribute('id', T.DrawingId, text), drawingIn(T.DrawingShape, sheetDrawings)]);
const pictures: Body = new List(items, [
  group('pictures', T.Drawings, new List(items, [group('picture', T.Drawing, record)], true)),
]);

export const headerPictures: Field = {
  items: [W.LegacyDrawingHF],
  elements: ['legacyDrawingHF'],
  // Writes nothing if the part cannot be opened or none of its shapes is a picture, so no empty
  // item arises.
  encode(out, framing, from) {
    const part = out.part.open(from.get('r:id') ?? '');
    const found = part?.readRoot()?.children.flatMap((shape) => readShape(shape) ?? []) ?? [];
    if (!part || found.length === 0) return;
    const list = xml('legacyDrawingHF', {}, xml('pictures', {}, found));
    // Image ids belong to the VML part, so the list is encoded inside it.
    inPart(out, part.links, () => group('legacyDrawingHF', W.LegacyDrawingHF, pictures).encode(out, framing, list));
  },
  // Decoding runs inside the new part, so that the images become relationships of that part and
  // the r:embed ids written into the shapes hold there.
  decode(input, _item, length, into) {
    const id = input.part.add(Types.vmlDrawing, (links) => {
      const list = new XmlElement('legacyDrawingHF');
      inPart(input, links, () => pictures.decode(input, length, list));
      return headerPicturePart(list.child('pictures')?.children ?? []);
    });
    into.add(new XmlElement('legacyDrawingHF', { 'r:id': id }));
  },
};
