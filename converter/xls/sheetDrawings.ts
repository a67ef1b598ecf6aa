import type { TargetLinks } from '../binary/state.ts';
import {
  bodyProperties,
  type DrawingHost,
  type DrawnShape,
  type Frame,
  OfficeRecord,
  Option,
  PictureStore,
  pictureFill,
  type Rect,
  readDefaults,
  readDrawing,
  readRecord,
  ShapeType,
  shapeProperties,
  transformOf,
} from '../escher/index.ts';
import type { FoundPictures } from '../package/foreignFile.ts';
import type { PlacedObject } from '../xlsx/newObjects.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import type { Book } from './Book.ts';
import { type BoxText, paragraphsOf } from './boxTexts.ts';
import type { ChartReader } from './ChartReader.ts';
import { chartFrame } from './chartPart.ts';
import { hexColor } from './colors.ts';
import type { EmbeddedPlace } from './embeddedPlace.ts';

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

export interface SheetObject {
  readonly kind: number;
  readonly id: number;
  embedded?: EmbeddedPlace | undefined;
}

/** What a sheet says of the things over its cells. */
export interface DrawnSheet {
  /** The pieces of the drawing. */
  readonly drawing: readonly Uint8Array[];
  /** One for each shape, in their order. */
  readonly objects: readonly SheetObject[];
  readonly texts: ReadonlyMap<number, BoxText>;
  readonly charts: ReadonlyMap<number, ChartReader>;
  /** How large rows and columns are, in pixels. */
  columnWidth(column: number): number;
  rowHeight(row: number): number;
}

/** Lines, boxes, groups and free forms. The others are charts, notes and what people press. */
const drawnKinds: ReadonlySet<number> = new Set([0, 1, 2, 3, 4, 6, 8, 9, 0x1e]);

const frameOf = ({ left, top, right, bottom }: Rect): Frame => ({
  x: left,
  y: top,
  cx: Math.max(right - left, 0),
  cy: Math.max(bottom - top, 0),
});

const inOrder = (shape: DrawnShape): DrawnShape[] => [shape, ...shape.children.flatMap(inOrder)];

interface Corner {
  column: number;
  across: number;
  row: number;
  down: number;
}

/** Where rows or columns begin, in pixels. */
class Starts {
  private readonly known = [0];

  constructor(private readonly sizeOf: (index: number) => number) {}

  of(index: number): number {
    const { known } = this;
    for (let at = known.length; at <= index; at++) known.push(known[at - 1]! + this.sizeOf(at - 1));
    return known[index]!;
  }
}

class SheetDrawing implements DrawingHost {
  private lastId = 1;
  private readonly columns = new Starts((column) => this.sheet.columnWidth(column));
  private readonly rows = new Starts((row) => this.sheet.rowHeight(row));
  private objects: ReadonlyMap<DrawnShape, SheetObject> = new Map();
  /** Objects of other programs, which stand in the sheet itself. */
  readonly placed: PlacedObject[] = [];

  constructor(
    private readonly sheet: DrawnSheet,
    private readonly book: Book,
    readonly pictures: PictureStore,
    private readonly found: FoundPictures,
    private readonly links: TargetLinks,
    private readonly dataOf: (folder: string) => Uint8Array | undefined,
  ) {}

  schemeColor(index: number): XmlElement {
    return xml('a:srgbClr', { val: hexColor(this.book.colors.rgb(index)) });
  }

  addPicture(bytes: Uint8Array): readonly [attribute: string, id: string] | undefined {
    const name = this.found.add(bytes);
    return name === undefined ? undefined : this.links.picture(name);
  }

  anchors(record: OfficeRecord): XmlElement[] {
    const { shapes } = readDrawing(record, readDefaults(readRecord(joined(this.book.pictures))));
    const all = shapes.flatMap(inOrder).filter(({ data }) => data);
    const { objects } = this.sheet;
    // Where some are lost, nobody knows which is which: then pictures alone are sure.
    if (all.length === objects.length) this.objects = new Map(all.map((shape, index) => [shape, objects[index]!]));
    return shapes.flatMap((shape) => this.place(shape) ?? []);
  }

  private place(shape: DrawnShape): XmlElement | undefined {
    const { anchor } = shape;
    if (!anchor || anchor.data.length < anchorSize) return undefined;
    const reader = anchor.reader().skip(2);
    const corner = (): Corner => ({
      ...{ column: reader.u16(), across: reader.u16() / 1024 },
      ...{ row: reader.u16(), down: reader.u16() / 256 },
    });
    const [from, to] = [corner(), corner()];
    const place = xml('xdr:twoCellAnchor', {}, this.end('xdr:from', from), this.end('xdr:to', to));
    if (this.embed(shape, place)) return undefined;
    const drawn = this.shape(shape, this.frame(from, to));
    if (drawn) place.children.push(drawn, xml('xdr:clientData'));
    return drawn && place;
  }

  /** Whether the shape shows an object of another program, which is kept then. */
  private embed(shape: DrawnShape, place: XmlElement): boolean {
    const about = this.objects.get(shape)?.embedded;
    const bytes = about && this.dataOf(about.folder);
    const bits = bytes && this.pictures.get(shape.options.number(Option.picture) ?? 0);
    const picture = bits && this.found.add(bits);
    if (!picture) return false;
    this.placed.push({ object: { program: about.program, bytes }, picture, place });
    return true;
  }

  private end(name: string, { column, across, row, down }: Corner): XmlElement {
    const inEmu = (pixels: number): string => String(Math.round(pixels * emuPerPixel));
    return xml(
      name,
      {},
      xml('xdr:col', {}, String(column)),
      xml('xdr:colOff', {}, inEmu(across * this.sheet.columnWidth(column))),
      xml('xdr:row', {}, String(row)),
      xml('xdr:rowOff', {}, inEmu(down * this.sheet.rowHeight(row))),
    );
  }

  /** The size counts alone: the place is that of the cells. */
  private frame(from: Corner, to: Corner): Frame {
    const { sheet, columns, rows } = this;
    const left = ({ column, across }: Corner): number => columns.of(column) + across * sheet.columnWidth(column);
    const top = ({ row, down }: Corner): number => rows.of(row) + down * sheet.rowHeight(row);
    const inEmu = (pixels: number): number => Math.max(1, Math.round(pixels * emuPerPixel));
    return { x: 0, y: 0, cx: inEmu(left(to) - left(from)), cy: inEmu(top(to) - top(from)) };
  }

  private named(shape: DrawnShape, kind: string): XmlElement {
    const id = ++this.lastId;
    return xml('xdr:cNvPr', { id, name: shape.options.own.text(Option.name) || `${kind} ${id - 1}` });
  }

  private shape(shape: DrawnShape, frame: Frame): XmlElement | undefined {
    const picture = shape.isGroup ? undefined : pictureFill(shape, this, 'xdr:blipFill');
    if (picture) {
      const head = xml('xdr:nvPicPr', {}, this.named(shape, 'Picture'), xml('xdr:cNvPicPr'));
      return xml('xdr:pic', {}, head, picture, xml('xdr:spPr', {}, shapeProperties(shape, frame, this)));
    }
    const object = this.objects.get(shape);
    const chart = object && this.sheet.charts.get(object.id);
    if (chart?.isWhole) return chartFrame(chart, this.links, this.named(shape, 'Chart'));
    if (!object || !drawnKinds.has(object.kind)) return undefined;
    if (shape.isGroup) {
      const children = shape.children.flatMap(
        (child) => (child.place && this.shape(child, frameOf(child.place))) ?? [],
      );
      const head = xml('xdr:nvGrpSpPr', {}, this.named(shape, 'Group'), xml('xdr:cNvGrpSpPr'));
      const look = transformOf(shape, frame, shape.space ? frameOf(shape.space) : frame);
      return children.length ? xml('xdr:grpSp', {}, head, xml('xdr:grpSpPr', {}, look), children) : undefined;
    }
    const look = xml('xdr:spPr', {}, shapeProperties(shape, frame, this));
    const text = this.sheet.texts.get(object.id);
    if (!text?.text && (shape.isConnector || shape.type === ShapeType.line)) {
      const head = xml('xdr:nvCxnSpPr', {}, this.named(shape, 'Line'), xml('xdr:cNvCxnSpPr'));
      return xml('xdr:cxnSp', { macro: '' }, head, look);
    }
    const isTextBox = shape.type === ShapeType.textBox ? 1 : undefined;
    const head = xml('xdr:nvSpPr', {}, this.named(shape, 'Shape'), xml('xdr:cNvSpPr', { txBox: isTextBox }));
    return xml('xdr:sp', { macro: '', textlink: '' }, head, look, text && this.body(shape, text));
  }

  private body(shape: DrawnShape, text: BoxText): XmlElement {
    const body = bodyProperties(shape, shape.options);
    if (text.anchor) body.set('anchor', text.anchor);
    return xml('xdr:txBody', {}, body, xml('a:lstStyle'), paragraphsOf(text, this.book));
  }
}

/** What lies over the cells of a sheet: a drawing, where there is anything that can be shown, and objects of other programs. */
export function drawingPart(
  sheet: DrawnSheet,
  book: Book,
  store: PictureStore,
  found: FoundPictures,
  links: TargetLinks,
  dataOf: (folder: string) => Uint8Array | undefined,
): { readonly art?: XmlElement; readonly placed?: readonly PlacedObject[] } {
  const record = readRecord(joined(sheet.drawing));
  if (!(record instanceof OfficeRecord)) return {};
  const drawing = new SheetDrawing(sheet, book, store, found, links, dataOf);
  const anchors = drawing.anchors(record);
  return { art: anchors.length ? xml('xdr:wsDr', {}, anchors) : undefined, placed: drawing.placed };
}
