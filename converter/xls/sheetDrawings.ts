/*
 * Turns the shapes, charts, pictures and notes over a sheet's cells into the anchors of a drawing
 * part, and sets apart what has to stand in the sheet itself: embedded objects and controls.
 * Shapes are first matched with the sheet's objects by their order, since the object tells what a
 * shape is. Each outer shape then gets an anchor from its two corners, and groups are walked with
 * their children's places worked out in pixels. The same class draws what lies on a chart, where
 * places are shares of the chart's size instead of cells.
 */
import { joinBytes } from '#pravik/common/base/joinBytes.ts';
import { Types } from '#pravik/common/xml/package/partTypes.ts';
import type { TargetLinks } from '../binary/state.ts';
import {
  artParagraphs,
  bodyProperties,
  colorOf,
  type DrawingHost,
  type DrawnShape,
  type Frame,
  isArt,
  linkOf,
  type OfficeRecord,
  Option,
  type PictureStore,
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
import type { NoteBox } from '../xlsx/legacyDrawing.ts';
import type { PlacedObject } from '../xlsx/newObjects.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import { type Book, placeOfLink } from './Book.ts';
import { type BoxText, paragraphsOf } from './boxTexts.ts';
import type { ChartReader } from './ChartReader.ts';
import { chartFrame, type ShapesOnChart } from './chartPart.ts';
import { hexColor } from './colors.ts';
import type { EmbeddedPlace } from './embeddedPlace.ts';
import type { ControlValues } from './formControls.ts';
import { type OlderShape, olderShapeElement } from './olderShapes.ts';

const emuPerPixel = 9525;
/**
 * Two bytes of flags and then sixteen of places: eight numbers of two bytes on a sheet, or four of
 * four bytes on a chart.
 */
const anchorSize = 18;
/** The places on a chart count in so many parts of its width and height. */
const chartUnits = 4000;
const note = 25;
/** What becomes of drawings when cells move or grow. */
const moves = [undefined, 'absolute', 'oneCell', 'absolute'];

export interface SheetObject {
  readonly kind: number;
  readonly id: number;
  /** People may change it although its sheet is protected. */
  isOpen?: boolean;
  /** It stays on the screen when the sheet is printed. */
  isUnprinted?: boolean;
  embedded?: EmbeddedPlace | undefined;
  control?: ControlValues | undefined;
  macro?: string | undefined;
}

/** A thing over the cells of an older file. */
export interface OlderObject {
  readonly id: number;
  readonly from: Corner;
  readonly to: Corner;
  picture?: Uint8Array;
  readonly shape?: OlderShape | undefined;
}

/** What a sheet says of the things over its cells. */
export interface DrawnSheet {
  /** The pieces of the drawing. */
  readonly drawing: readonly Uint8Array[];
  /** One for each shape, in their order. */
  readonly objects: readonly SheetObject[];
  readonly olderObjects: readonly OlderObject[];
  readonly texts: ReadonlyMap<number, BoxText>;
  readonly charts: ReadonlyMap<number, ChartReader>;
  /** Those of notes are found here. */
  readonly noteBoxes: Map<number, NoteBox>;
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

/**
 * A group comes before its children, and those before the next shape. The matching with the
 * sheet's objects rests on this order.
 */
const inOrder = (shape: DrawnShape): DrawnShape[] => [shape, ...shape.children.flatMap(inOrder)];

/** A place of a group's own space as one of the space that the group takes. */
function inSpace(place: Rect, from: Rect, to: Rect): Rect {
  // A space without width or height counts as 1, which avoids dividing by zero. With a space from
  // 0 to 100 put on pixels 200 to 250, the factor is 0.5 and a left of 40 becomes 220.
  const across = (to.right - to.left) / (from.right - from.left || 1);
  const down = (to.bottom - to.top) / (from.bottom - from.top || 1);
  return {
    left: to.left + (place.left - from.left) * across,
    top: to.top + (place.top - from.top) * down,
    right: to.left + (place.right - from.left) * across,
    bottom: to.top + (place.bottom - from.top) * down,
  };
}

/**
 * The shares across and down are parts of the size of that one column or row, not pixels: 512 of
 * 1024 is read as 0.5, the middle of the column.
 */
interface Corner {
  column: number;
  across: number;
  row: number;
  down: number;
}

/** @param next gives the next two bytes */
export const readCorner = (next: () => number): Corner => ({
  ...{ column: next(), across: next() / 1024 },
  ...{ row: next(), down: next() / 256 },
});

/** Where rows or columns begin, in pixels. */
class Starts {
  /**
   * Sums of the sizes so far, made only as far as somebody asks. A size is not asked for again
   * once its sum is here, so sizes must not change while the drawing is made.
   */
  private readonly known = [0];

  constructor(
    private readonly sizeOf: (index: number) => number,
    private readonly count: number,
  ) {}

  /** The row or column at a place, and how much of it lies before that, as a share of its size. */
  at(place: number): readonly [index: number, share: number] {
    // With columns of 64 pixels, place 100 lies in column 1, which begins at 64, with a share of
    // 36 / 64 = 0.5625. Columns without width are stepped over, as the next one begins at the same
    // place. Beyond the last column the result stays there, with a share of at most 1.
    let index = 0;
    while (index < this.count - 1 && this.of(index + 1) <= place) index++;
    const share = (place - this.of(index)) / (this.sizeOf(index) || 1);
    return [index, Math.min(Math.max(share, 0), 1)];
  }

  of(index: number): number {
    const { known } = this;
    for (let at = known.length; at <= index; at++) known.push(known[at - 1]! + this.sizeOf(at - 1));
    return known[index]!;
  }
}

/**
 * Holds what one drawing gathers while its shapes are walked: the last id given, the objects of
 * the shapes, and the lists of things that stand in the sheet.
 */
class SheetDrawing implements DrawingHost {
  /**
   * Shared by older objects and shapes, so that no two get the same id. The first id given is 2,
   * and made-up names count one less, which gives names such as Shape 1.
   */
  private lastId = 1;
  private readonly columns = new Starts((column) => this.sheet.columnWidth(column), 256);
  private readonly rows = new Starts((row) => this.sheet.rowHeight(row), 65_536);
  /**
   * Stays empty when shapes and objects differ in number. Then only shapes with a picture are
   * drawn, as everything else needs its object.
   */
  private objects: ReadonlyMap<DrawnShape, SheetObject> = new Map();
  /** Objects of other programs, which stand in the sheet itself. */
  readonly placed: PlacedObject[] = [];
  private readonly shapesOnChart: ShapesOnChart;
  /** What people press, tick and choose from. */
  readonly controls: XmlElement[] = [];

  constructor(
    private readonly sheet: DrawnSheet,
    private readonly book: Book,
    readonly pictures: PictureStore,
    private readonly found: FoundPictures,
    private readonly links: TargetLinks,
    private readonly dataOf: (place: EmbeddedPlace) => Uint8Array | undefined,
  ) {
    this.shapesOnChart = shapesOnCharts(book, pictures, found);
  }

  schemeColor(index: number): XmlElement {
    return xml('a:srgbClr', { val: hexColor(this.book.colors.rgb(index)) });
  }

  addPicture(bytes: Uint8Array): readonly [attribute: string, id: string] | undefined {
    const name = this.found.add(bytes);
    return name === undefined ? undefined : this.links.picture(name);
  }

  anchors(record: OfficeRecord): XmlElement[] {
    const anchors: XmlElement[] = [];
    for (const shape of this.shapesOf(record)) {
      const { length } = this.controls;
      anchors.push(...[this.place(shape) ?? []].flat());
      // Controls that this shape added learn how many things lie below them, anchors and earlier
      // controls together: after two anchors and one control, the next control gets 3. A control
      // out of a group comes after the anchor of that group, which is already in the list.
      for (const [at, control] of this.controls.entries()) if (at >= length) control.set('place', anchors.length + at);
    }
    return anchors;
  }

  /** The same for what lies on a chart: its places are shares of the size of that. */
  onChart(record: OfficeRecord, { cx, cy }: Frame): XmlElement[] {
    return this.shapesOf(record).flatMap((shape) => {
      const reader = shape.anchor?.reader().skip(2);
      if (!reader || reader.length < anchorSize) return [];
      const [left, top, right, bottom] = [reader.i32(), reader.i32(), reader.i32(), reader.i32()].map(
        (one) => one / chartUnits,
      ) as [number, number, number, number];
      // A shape from 1000 to 3000 reaches from 0.25 to 0.75 of the chart, so it is half as wide.
      // The shares themselves go into the anchor, and this size into the shape's own properties.
      const size = { x: 0, y: 0, cx: Math.round((right - left) * cx), cy: Math.round((bottom - top) * cy) };
      const drawn = this.shape(shape, size, { left: 0, top: 0, right: 0, bottom: 0 });
      const end = (name: string, x: number, y: number): XmlElement =>
        xml(name, {}, xml('cdr:x', {}, String(x)), xml('cdr:y', {}, String(y)));
      if (!drawn) return [];
      return xml('cdr:relSizeAnchor', {}, end('cdr:from', left, top), end('cdr:to', right, bottom), ofChart(drawn));
    });
  }

  /**
   * Has to run before any shape is placed or drawn, since it fills the map of objects. It returns
   * the outer shapes alone; children are reached through their groups.
   */
  private shapesOf(record: OfficeRecord): readonly DrawnShape[] {
    const { shapes } = readDrawing(record, readDefaults(this.book.drawings));
    const all = shapes.flatMap(inOrder).filter(({ data }) => data);
    const { objects } = this.sheet;
    // Where some are lost, nobody knows which is which: then pictures alone are sure.
    if (all.length === objects.length) this.objects = new Map(all.map((shape, index) => [shape, objects[index]!]));
    return shapes;
  }

  private place(shape: DrawnShape): XmlElement | undefined {
    const { anchor } = shape;
    if (!anchor || anchor.data.length < anchorSize) return undefined;
    const reader = anchor.reader();
    const editAs = moves[reader.u16() & 3];
    const next = (): number => reader.u16();
    const [from, to] = [readCorner(next), readCorner(next)];
    const object = this.objects.get(shape);
    // A note gets no anchor in this drawing. Its box is left in the sheet's map under the object's
    // id.
    if (object?.kind === note) {
      this.sheet.noteBoxes.set(object.id, this.noteBox(shape, from, to));
      return undefined;
    }
    const place = this.between(from, to);
    if (editAs) place.set('editAs', editAs);
    // Comes before drawing, because a shape that the sheet takes over must not appear in the
    // drawing too. The place, with its editAs, is handed on in that case.
    if (this.standsInSheet(shape, place)) return undefined;
    const drawn = this.shape(shape, this.frame(from, to), this.pixels(from, to));
    const about = {
      fLocksWithSheet: object?.isOpen ? 0 : undefined,
      fPrintsWithSheet: object?.isUnprinted ? 0 : undefined,
    };
    // A shape that gives no element leaves no anchor either, since an anchor without content would
    // not be valid.
    if (drawn) place.children.push(drawn, xml('xdr:clientData', about));
    return drawn && place;
  }

  private noteBox({ options }: DrawnShape, from: Corner, to: Corner): NoteBox {
    const { sheet } = this;
    // Eight numbers, four for each corner: the column, the pixels into it, the row, the pixels
    // into that. Half of a column of 64 pixels gives 32.
    const anchor = [from, to].flatMap(({ column, across, row, down }) => [
      ...[column, Math.round(across * sheet.columnWidth(column)), row, Math.round(down * sheet.rowHeight(row))],
    ]);
    const color = options.number(Option.fillColor);
    const fill = color === undefined ? undefined : colorOf(color, options, this).get('val');
    return { anchor, fill: fill && `#${fill.toLowerCase()}` };
  }

  /** What lies over the cells of older files. */
  older({ id, from, to, picture, shape }: OlderObject): XmlElement | undefined {
    // A whole chart goes before a picture, and a picture before a shape. Without any of them the
    // object is left out, though its number is used up.
    const chart = this.sheet.charts.get(id);
    const [attribute, part] = (picture && this.addPicture(picture)) ?? [];
    const number = ++this.lastId;
    const named = (kind: string): XmlElement => xml('xdr:cNvPr', { id: number, name: `${kind} ${number - 1}` });
    const place = this.between(from, to);
    if (chart?.isWhole)
      place.add(chartFrame(chart, this.links, named('Chart'), this.frame(from, to), this.shapesOnChart));
    else if (attribute) {
      const fill = xml(
        'xdr:blipFill',
        {},
        xml('a:blip', { [attribute]: part }),
        xml('a:stretch', {}, xml('a:fillRect')),
      );
      const form = xml('a:prstGeom', { prst: 'rect' }, xml('a:avLst'));
      const head = xml('xdr:nvPicPr', {}, named('Picture'), xml('xdr:cNvPicPr'));
      place.add(xml('xdr:pic', {}, head, fill, xml('xdr:spPr', {}, form)));
    } else if (shape) place.add(olderShapeElement(shape, this.frame(from, to), named('Shape'), this.book));
    else return undefined;
    place.add(xml('xdr:clientData'));
    return place;
  }

  private between(from: Corner, to: Corner): XmlElement {
    return xml('xdr:twoCellAnchor', {}, this.end('xdr:from', from), this.end('xdr:to', to));
  }

  /** Whether a shape shows what belongs to the sheet itself, and to none of its drawings. */
  private standsInSheet(shape: DrawnShape, place: XmlElement): boolean {
    // More than a question: a yes has already added the shape to the controls or the placed
    // objects. So it may be asked only once for a shape, and the caller must not draw the shape
    // afterwards.
    const object = this.objects.get(shape);
    const { embedded, control } = object ?? {};
    if (object && control) {
      this.controls.push(this.control(shape, place, this.sheet.texts.get(object.id), control));
      return true;
    }
    const bytes = embedded && this.dataOf(embedded);
    const bits = bytes && this.pictures.get(shape.options.number(Option.picture) ?? 0);
    const picture = bits && this.found.add(bits);
    // Without its data or a picture to show for it, an embedded object does not go into the sheet,
    // and the caller goes on to draw it as a usual shape.
    if (!picture) return false;
    const cells = embedded.control && { ...embedded.control, name: shape.options.own.text(Option.name) };
    this.placed.push({
      object: { program: embedded.program, bytes, ...(cells && { control: cells }) },
      picture,
      place,
    });
    return true;
  }

  private control(
    shape: DrawnShape,
    { children }: XmlElement,
    text: BoxText | undefined,
    values: ControlValues,
  ): XmlElement {
    // The control is not in the list yet, so the first one without a name gets number 1.
    const name = shape.options.own.text(Option.name) || `${values['objectType']} ${this.controls.length + 1}`;
    const body = text && xml('shape', {}, xml('xdr:sp', {}, xml('xdr:spPr'), this.body(shape, text)));
    // Only the two corners of the place are taken over. Its own editAs is not among the children,
    // and the anchor is given twoCell instead.
    return xml('control', { name, ...values }, xml('anchor', { editAs: 'twoCell' }, children), body);
  }

  /** A shape of a group that has to stand in the sheet gets a place of its own there. */
  private isLifted(child: DrawnShape, { left, top, right, bottom }: Rect): boolean {
    const object = this.objects.get(child);
    if (!object?.embedded && !object?.control) return false;
    const corner = (x: number, y: number): Corner => {
      // The way back from pixels to cells, needed because a child's place is known only within its
      // group. Corners of outer shapes come from the file as cells already.
      const [[column, across], [row, down]] = [this.columns.at(x), this.rows.at(y)];
      return { column, across, row, down };
    };
    return this.standsInSheet(child, this.between(corner(left, top), corner(right, bottom)));
  }

  private end(name: string, { column, across, row, down }: Corner): XmlElement {
    // A share of 0.5 in a column of 64 pixels is 32 pixels, or 304800 here.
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

  private pixels(from: Corner, to: Corner): Rect {
    const { sheet, columns, rows } = this;
    const across = (one: Corner): number => columns.of(one.column) + one.across * sheet.columnWidth(one.column);
    const down = (one: Corner): number => rows.of(one.row) + one.down * sheet.rowHeight(one.row);
    return { left: across(from), top: down(from), right: across(to), bottom: down(to) };
  }

  /** The size counts alone: the place is that of the cells. */
  private frame(from: Corner, to: Corner): Frame {
    const { left, top, right, bottom } = this.pixels(from, to);
    // At least 1, so that corners which coincide or are swapped still give a size above zero.
    const inEmu = (pixels: number): number => Math.max(1, Math.round(pixels * emuPerPixel));
    return { x: 0, y: 0, cx: inEmu(right - left), cy: inEmu(bottom - top) };
  }

  private named(shape: DrawnShape, kind: string): XmlElement {
    const id = ++this.lastId;
    const { own } = shape.options;
    const about = {
      name: own.text(Option.name) || `${kind} ${id - 1}`,
      descr: own.text(Option.description),
      hidden: own.flag(Option.isHidden) ? 1 : undefined,
    };
    // An address that begins with # leads to a place in the book and is rewritten before it is
    // linked; others go on as they are.
    const link = (address: string): string => this.links.link(address.startsWith('#') ? placeOfLink(address) : address);
    return xml('xdr:cNvPr', { id, ...about }, linkOf(shape, { link }));
  }

  /** @param onSheet the pixels that the shape takes there */
  private shape(shape: DrawnShape, frame: Frame, onSheet: Rect): XmlElement | undefined {
    // Pictures come first because they need no object, and so survive when shapes and objects
    // could not be matched.
    const picture = shape.isGroup ? undefined : pictureFill(shape, this, 'xdr:blipFill');
    if (picture) {
      const head = xml('xdr:nvPicPr', {}, this.named(shape, 'Picture'), xml('xdr:cNvPicPr'));
      return xml('xdr:pic', {}, head, picture, xml('xdr:spPr', {}, shapeProperties(shape, frame, this)));
    }
    const object = this.objects.get(shape);
    const chart = object && this.sheet.charts.get(object.id);
    if (chart?.isWhole)
      return chartFrame(chart, this.links, this.named(shape, 'Chart'), frame, this.shapesOnChart, !!shape.place);
    // From here on the object is needed. Kinds outside the list end here, among them charts that
    // are not whole.
    if (!object || !drawnKinds.has(object.kind)) return undefined;
    if (shape.isGroup) {
      const space = shape.space ?? shape.place;
      const children = shape.children.flatMap((child) => {
        if (!child.place) return [];
        // Follows the child down to real pixels of the sheet, through as many groups as there are.
        // Only lifting needs this; a child that stays is drawn with its place in the group's own
        // space.
        const inside = space ? inSpace(child.place, space, onSheet) : onSheet;
        return this.isLifted(child, inside) ? [] : (this.shape(child, frameOf(child.place), inside) ?? []);
      });
      const head = xml('xdr:nvGrpSpPr', {}, this.named(shape, 'Group'), xml('xdr:cNvGrpSpPr'));
      const look = transformOf(shape, frame, shape.space ? frameOf(shape.space) : frame);
      // A group whose children were all lifted or could not be drawn is left out as well.
      return children.length ? xml('xdr:grpSp', {}, head, xml('xdr:grpSpPr', {}, look), children) : undefined;
    }
    const look = xml('xdr:spPr', {}, shapeProperties(shape, frame, this));
    const text = this.sheet.texts.get(object.id);
    // A connector has no room for text in this format, so a line with letters on it goes on as a
    // usual shape.
    if (!text?.text && (shape.isConnector || shape.type === ShapeType.line)) {
      const head = xml('xdr:nvCxnSpPr', {}, this.named(shape, 'Line'), xml('xdr:cNvCxnSpPr'));
      return xml('xdr:cxnSp', { macro: '' }, head, look);
    }
    const isTextBox = shape.type === ShapeType.textBox ? 1 : undefined;
    const head = xml('xdr:nvSpPr', {}, this.named(shape, 'Shape'), xml('xdr:cNvSpPr', { txBox: isTextBox }));
    const { macro = '' } = object;
    const about = { macro, textlink: text?.link ?? '', fLocksText: text?.isOpen ? 0 : undefined };
    return xml('xdr:sp', about, head, look, this.letters(shape, text));
  }

  private letters(shape: DrawnShape, text: BoxText | undefined): XmlElement | undefined {
    // Such a shape carries its letters in its own options, so the text of the sheet's object is
    // not used for it.
    if (!isArt(shape)) return text && this.body(shape, text);
    const body = bodyProperties(shape, shape.options);
    return xml('xdr:txBody', {}, body, xml('a:lstStyle'), artParagraphs(shape, this));
  }

  private body(shape: DrawnShape, text: BoxText): XmlElement {
    const body = bodyProperties(shape, shape.options);
    // What the object says of its text replaces what the shape's options gave. This has to come
    // after those properties are made.
    if (text.anchor) body.set('anchor', text.anchor);
    if (text.flow) body.set('vert', text.flow);
    if (shape.options.flag(Option.autoTextMargin)) setNarrowMargins(body, text);
    return xml('xdr:txBody', {}, body, xml('a:lstStyle'), paragraphsOf(text, this.book));
  }
}

/** The room around letters of boxes that leave it to the program: next to none, and that only where the text begins. */
function setNarrowMargins(body: XmlElement, { align, anchor }: BoxText): void {
  // Text without align or anchor begins at the top left and gets room there only. With align r the
  // left side gets none; an anchor other than t or b, as for centred text, gives room both above
  // and below.
  const [aside, above] = [27_432, 22_860];
  body.set('lIns', align === 'r' ? 0 : aside);
  body.set('tIns', anchor === 'b' ? 0 : above);
  body.set('rIns', align ? aside : 0);
  body.set('bIns', anchor && anchor !== 't' ? above : 0);
}

/** An element of a sheet's drawing as one of a chart's. */
function ofChart({ name, attributes, children, text }: XmlElement): XmlElement {
  // Only the prefix of the drawing itself changes, at every depth; names with a: stay. Attributes
  // are added afterwards just as they were.
  const copy = xml(name.replace(/^xdr:/, 'cdr:'), {}, children.map(ofChart), text);
  copy.attributes.push(...attributes);
  return copy;
}

export const shapesOnCharts =
  (book: Book, store: PictureStore, found: FoundPictures): ShapesOnChart =>
  ({ drawing, objects, texts }, links, size) => {
    const record = readRecord(joinBytes(drawing));
    if (!record || objects.length === 0) return undefined;
    // On a chart there are no cells, so sizes are 0, and no charts or notes of its own are passed
    // on.
    const none = { olderObjects: [], charts: new Map(), noteBoxes: new Map() };
    const sheet = { drawing, objects, texts, ...none, columnWidth: () => 0, rowHeight: () => 0 };
    // The new part brings its own links, so pictures on the chart are tied to this part and not to
    // the chart. Embedded data is never given here.
    const id = links.add(Types.chartDrawing, (own) =>
      xml('c:userShapes', {}, new SheetDrawing(sheet, book, store, found, own, () => undefined).onChart(record, size)),
    );
    return xml('c:userShapes', { 'r:id': id });
  };

/** What lies over the cells of a sheet: a drawing, and what stands in the sheet itself. */
export function drawingPart(
  sheet: DrawnSheet,
  book: Book,
  store: PictureStore,
  found: FoundPictures,
  links: TargetLinks,
  dataOf: (place: EmbeddedPlace) => Uint8Array | undefined,
): {
  readonly anchors: readonly XmlElement[];
  readonly placed: readonly PlacedObject[];
  readonly controls: readonly XmlElement[];
} {
  const record = readRecord(joinBytes(sheet.drawing));
  const drawing = new SheetDrawing(sheet, book, store, found, links, dataOf);
  // Made first, so older objects get the lower ids, but put last. The places of controls count
  // only the anchors of the record, and anchors put before those would shift them.
  const older = sheet.olderObjects.flatMap((object) => drawing.older(object) ?? []);
  const anchors = [...(record ? drawing.anchors(record) : []), ...older];
  // These two lists are filled while the anchors are made, so they are complete only now.
  return { anchors, placed: drawing.placed, controls: drawing.controls };
}
