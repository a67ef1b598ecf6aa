import type { TargetLinks } from '../binary/state.ts';
import {
  type DrawingHost,
  type DrawnShape,
  OfficeRecord,
  PictureStore,
  pictureFill,
  readDrawing,
  readRecord,
  shapeProperties,
} from '../escher/index.ts';
import type { FoundPictures } from '../package/foreignFile.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import type { Book } from './Book.ts';
import { hexColor } from './colors.ts';

const emuPerPixel = 9525;
const anchorSize = 18;

export function joined(pieces: readonly Uint8Array[]): Uint8Array {
  const whole = new Uint8Array(pieces.reduce((length, piece) => length + piece.length, 0));
  let at = 0;
  for (const piece of pieces) {
    whole.set(piece, at);
    at += piece.length;
  }
  return whole;
}

/** The pictures that all sheets of a workbook share. */
export const picturesOf = (book: Book): PictureStore => new PictureStore(readRecord(joined(book.pictures)));

/** How large rows and columns are, in pixels. */
export interface CellSizes {
  columnWidth(column: number): number;
  rowHeight(row: number): number;
}

/** The pictures over a sheet; nothing where there are none. */
export function drawingPart(
  pieces: readonly Uint8Array[],
  book: Book,
  store: PictureStore,
  found: FoundPictures,
  sizes: CellSizes,
  links: TargetLinks,
): XmlElement | undefined {
  const record = readRecord(joined(pieces));
  if (!(record instanceof OfficeRecord)) return undefined;
  const host: DrawingHost = {
    pictures: store,
    schemeColor: (index) => xml('a:srgbClr', { val: hexColor(book.colors.rgb(index)) }),
    addPicture(bytes) {
      const name = found.add(bytes);
      return name === undefined ? undefined : links.picture(name);
    },
  };
  const anchors = readDrawing(record).shapes.flatMap((shape, index) => place(shape, index + 2, host, sizes) ?? []);
  return anchors.length ? xml('xdr:wsDr', {}, anchors) : undefined;
}

function place(shape: DrawnShape, id: number, host: DrawingHost, sizes: CellSizes): XmlElement | undefined {
  const { anchor } = shape;
  const picture = pictureFill(shape, host, 'xdr:blipFill');
  if (!picture || !anchor || anchor.data.length < anchorSize) return undefined;
  const reader = anchor.reader().skip(2);
  const corner = (name: string): XmlElement => {
    const [column, across, row, down] = [reader.u16(), reader.u16(), reader.u16(), reader.u16()];
    const offset = (share: number, size: number): string => String(Math.round(share * size * emuPerPixel));
    return xml(
      name,
      {},
      xml('xdr:col', {}, String(column)),
      xml('xdr:colOff', {}, offset(across / 1024, sizes.columnWidth(column))),
      xml('xdr:row', {}, String(row)),
      xml('xdr:rowOff', {}, offset(down / 256, sizes.rowHeight(row))),
    );
  };
  const [from, to] = [corner('xdr:from'), corner('xdr:to')];
  const properties = shapeProperties(shape, { x: 0, y: 0, cx: emuPerPixel, cy: emuPerPixel }, host);
  return xml(
    'xdr:twoCellAnchor',
    {},
    from,
    to,
    xml(
      'xdr:pic',
      {},
      xml('xdr:nvPicPr', {}, xml('xdr:cNvPr', { id, name: `Picture ${id - 1}` }), xml('xdr:cNvPicPr')),
      picture,
      xml('xdr:spPr', {}, properties),
    ),
    xml('xdr:clientData'),
  );
}
