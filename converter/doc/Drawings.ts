/*
 * Turns the shapes and pictures of an older text document into drawing elements. The constructor
 * reads the table of drawings once and keeps its shapes by their ids, so that an anchor in the
 * text can find its own; pictures that stand in the text are read from the data stream by their
 * location instead. Both ways work out a frame, have the shape drawn and wrap the result as an
 * inline or an anchored drawing. One counter numbers everything drawn, so a single instance has to
 * serve all parts of the document.
 */
import { signOfLongWork } from '#pravik/common/base/signOfLife.ts';
import type { TargetLinks } from '../binary/state.ts';
import { placedDrawing } from '../docx/tables/drawings.ts';
import { outlineWrap } from '../docx/wrapOutline.ts';
import { DrawingRecord, Option } from '../escher/codes.ts';
import { rgb } from '../escher/colors.ts';
import { DrawnShape, readDefaults, readDrawing } from '../escher/DrawnShape.ts';
import { linkOf } from '../escher/hyperlinks.ts';
import { type Frame, uprightFrame } from '../escher/looks.ts';
import { OfficeRecord, readRecord } from '../escher/OfficeRecord.ts';
import { PictureStore } from '../escher/PictureStore.ts';
import type { FoundPictures } from '../package/foreignFile.ts';
import { namespaces } from '../xml/namespaces.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import type { Bytes } from './Bytes.ts';
import type { DocumentFile } from './DocumentFile.ts';
import { Table } from './FileInformation.ts';
import { drawShape, type ShapeWorld } from './shapes.ts';
import { hexColor, shortBorder } from './values.ts';

/**
 * An inch has 914400 of these units and 1440 twips.
 */
const emuPerTwip = 635;
const anchorSize = 26;
/**
 * Bytes that are read of the head before a picture in the text; its size, scale and borders are
 * taken from there.
 */
const pictureHeadSize = 68;
const namedPicture = 0x66;
/**
 * The width of a rule that has none of its own, about 15.8 centimetres.
 */
const usualRule = 5_700_000;

/** The options by which a shape is placed on its page; they are newer than the records of the anchors. */
const Place = {
  polygon: 899,
  distanceLeft: 900,
  distanceTop: 901,
  distanceRight: 902,
  distanceBottom: 903,
  alignmentAcross: 911,
  anchorAcross: 912,
  alignmentDown: 913,
  anchorDown: 914,
  ruleWidth: 915,
  staysInCell: 944,
  isRule: 948,
  mayOverlap: 950,
  isBehind: 954,
} as const;

/**
 * The index is the value of the alignment option. At 0 there is no word, and the shape is placed
 * by its offset.
 */
const acrossWords = [undefined, 'left', 'center', 'right', 'inside', 'outside'];
const downWords = [undefined, 'top', 'center', 'bottom', 'inside', 'outside'];
/**
 * Indexed by the option or by two bits of the anchor's flags. A number without an entry falls back
 * to the page.
 */
const acrossAnchors = ['margin', 'page', 'column', 'character'];
const downAnchors = ['margin', 'page', 'paragraph', 'line'];
const wrapSides = ['bothSides', 'left', 'right', 'largest'];

type Corners = [number, number, number, number];
export type TextOfShape = ShapeWorld['textOf'];

/** The place of a shape before it is turned, and that place as seen from its own corner. */
function upright(shape: DrawnShape, placed: Frame): { box: Frame; own: Frame } {
  // The box is measured from the page or text, the own frame from the corner of the box: a place
  // at 100 in a box that begins at 80 becomes 20. Width and height stay those of the place.
  const box = uprightFrame(shape, placed);
  return { box, own: { ...placed, x: placed.x - box.x, y: placed.y - box.y } };
}

/** A shape in the text may keep the number that its picture had among others: the one that is there is meant. */
class SinglePicture extends PictureStore {
  override get(number: number): Uint8Array | undefined {
    return super.get(number) ?? super.get(1);
  }
}

/** The colour of the shape that lies behind all others. Where nobody chose one, it is not filled. */
function groundOf({ options: { own } }: DrawnShape): string | undefined {
  // The colour has red in its lowest byte: 0x00FF8040 is red 0x40, green 0x80 and blue 0xFF. Only
  // options of the shape itself count. White is taken for no colour, so that plain paper gets no
  // background.
  const color = own.number(Option.fillColor);
  if (color === undefined || own.flag(Option.isFilled) === false) return undefined;
  const ground = hexColor(color & 255, (color >> 8) & 255, (color >> 16) & 255);
  return ground === 'FFFFFF' ? undefined : ground;
}

/** The pictures that follow a shape in the text, as the store of a drawing. */
function storeOf(pictures: Uint8Array): PictureStore {
  signOfLongWork();
  // The store expects a record with the pictures inside another one. So a head of eight bytes is
  // put before them, with 15 as the mark of a container, the type and the length, all
  // little-endian, and this becomes the content of the outer record.
  const data = new Uint8Array(8 + pictures.length);
  const view = new DataView(data.buffer);
  view.setUint16(0, 15, true);
  view.setUint16(2, DrawingRecord.pictureStore, true);
  view.setUint32(4, pictures.length, true);
  data.set(pictures, 8);
  return new SinglePicture(new OfficeRecord(DrawingRecord.allDrawings, 15, 0, data));
}

/** The pictures and shapes of a document, in the text and beside it. */
export class Drawings {
  private readonly data: Bytes;
  private readonly found: FoundPictures;
  private readonly store: PictureStore;
  /**
   * The order is that of reading and later decides which shape lies above another.
   */
  private readonly shapes = new Map<number, { shape: DrawnShape; order: number }>();
  /**
   * Stores by the location of their picture, so that one that is drawn again need not be unpacked
   * anew.
   */
  private readonly inlineStores = new Map<number, PictureStore>();
  private lastId = 0;
  /** The colour of the pages. */
  readonly ground: string | undefined;

  constructor(file: DocumentFile, found: FoundPictures) {
    this.data = file.data;
    this.found = found;
    const { data } = file.table(Table.Drawings);
    const all = readRecord(data);
    this.store = new PictureStore(all, file.main.data);
    const defaults = readDefaults(all);
    // Each drawing has a byte before it that tells whether it is of the pages or of their heads.
    let at = all ? 8 + all.data.length + 1 : data.length;
    // A step is the head of eight bytes, the content and the one byte before the next drawing: 100
    // bytes of content move the place by 109. Without a first record the place is already at the
    // end, and no shapes are found.
    for (let record = readRecord(data, at); record; record = readRecord(data, at)) {
      if (record.type === DrawingRecord.drawing) {
        const { shapes, background } = readDrawing(record, defaults);
        for (const shape of shapes) this.shapes.set(shape.id, { shape, order: this.shapes.size + 1 });
        // The first drawing with a usable background decides; later ones do not replace it.
        this.ground ??= background && groundOf(background);
      }
      at += 8 + record.data.length + 1;
    }
  }

  /** The drawing that stands in the text as a letter does. */
  inline(location: number, links: TargetLinks): XmlElement | undefined {
    const head = this.data.part(location, pictureHeadSize);
    const length = head.i32(0);
    // The length includes the head, so there must be more than that. A location behind the end of
    // the data reads as zeros and ends here too.
    if (length <= head.u16(4)) return undefined;
    const content = this.data.part(location, length);
    // A picture of this kind has a name before its shape, with one byte for the length. With a
    // head of 68 bytes and a name of 5, the shape begins at 74.
    const nameLength = head.u16(6) === namedPicture ? 1 + content.u8(head.u16(4)) : 0;
    const art = content.part(head.u16(4) + nameLength).data;
    const record = readRecord(art);
    if (record?.type !== DrawingRecord.shape) return undefined;
    const shape = new DrawnShape(record);
    let store = this.inlineStores.get(location);
    // What follows the shape's record, whose head takes eight bytes, are its pictures.
    if (!store) this.inlineStores.set(location, (store = storeOf(art.subarray(8 + record.data.length))));
    // The goal is in twips and the scale in thousandths, where 0 stands for full size. A goal of
    // 1440 at 500 gives 720 twips or 457200 units. At least one unit is left, so that no size is
    // zero or negative.
    const size = (goal: number, scale: number): number =>
      Math.max(Math.round((goal * (scale || 1000)) / 1000) * emuPerTwip, 1);
    // A rule has a share of the text's width, whatever that is.
    const share = shape.options.flag(Place.isRule) ? (shape.options.number(Place.ruleWidth) ?? 1000) : 0;
    const goal = head.i16(28);
    // A rule that is a share of the text's width may come without a width, and the minimum of one
    // unit would all but hide it wherever the relative width is not understood.
    const width = share > 0 && goal <= 0 ? usualRule : size(goal, head.u16(32));
    const height = size(head.i16(30), head.u16(34));
    const { own } = upright(shape, { x: 0, y: 0, cx: width, cy: height });
    // Shapes read this way get no text of boxes, and their pictures come from their own store
    // instead of the one for the whole document.
    const drawn = drawShape(
      shape,
      own,
      this.world(links, () => undefined, store),
    );
    if (!drawn) return undefined;
    addBorder(drawn.child('pic:spPr'), head);
    // The share is in tenths of a percent, the element wants thousandths: 500 becomes 50000, which
    // is half the width between the margins.
    const relative =
      share > 0
        ? xml('wp14:sizeRelH', { relativeFrom: 'margin' }, xml('wp14:pctWidth', {}, String(share * 100)))
        : undefined;
    return this.likeLetter(shape, links, drawn, { cx: width, cy: height }, relative);
  }

  /**
   * Used for pictures in the text and for anchored shapes that are to stand there; neither has an
   * offset, a wrapping or a distance to the text.
   */
  private likeLetter(
    shape: DrawnShape,
    links: TargetLinks,
    drawn: XmlElement,
    { cx, cy }: Pick<Frame, 'cx' | 'cy'>,
    relative?: XmlElement,
  ): XmlElement {
    return placedDrawing(
      xml(
        'wp:inline',
        { distT: 0, distB: 0, distL: 0, distR: 0 },
        xml('wp:extent', { cx, cy }),
        this.documentProperties(shape, links),
        graphic(drawn),
        relative,
      ),
    );
  }

  /**
   * The drawing to which an anchor in the text belongs.
   *
   * @param isInText it stands in the text as a letter does, whatever its anchor says
   */
  anchored(anchor: Bytes, links: TargetLinks, isInText: boolean, textOf: TextOfShape): XmlElement | undefined {
    // An anchor begins with the id of its shape. An unknown id gives nothing, and so does an
    // anchor that is cut short, because its missing bytes would read as a place at zero.
    const entry = this.shapes.get(anchor.u32(0));
    if (!entry || anchor.length < anchorSize) return undefined;
    const { shape, order } = entry;
    const [left, top, right, bottom] = [4, 8, 12, 16].map((at) => anchor.i32(at) * emuPerTwip) as Corners;
    // Corners in the wrong order give a size of zero, not a negative one.
    const placed = { x: left, y: top, cx: Math.max(right - left, 0), cy: Math.max(bottom - top, 0) };
    const { box, own } = upright(shape, placed);
    const drawn = drawShape(shape, own, this.world(links, textOf, this.store));
    if (!drawn) return undefined;
    // The size is that of the upright box; the position and all flags of the anchor are dropped.
    if (isInText) return this.likeLetter(shape, links, drawn, box);
    // Bits 1 and 2 hold the anchor across, 3 and 4 the one down, 5 to 8 the wrapping, 9 to 12 its
    // side, 14 whether it is behind the text and 15 the lock. So 0x4064 means column, margin,
    // wrapping 3, both sides and behind.
    const flags = anchor.u16(20);
    const { options } = shape;
    const wrap = (flags >> 5) & 15;
    // Only a shape without wrapping can lie behind the text. The newer option wins over the bit,
    // even where it says no.
    const isBehind = wrap === 3 && (options.flag(Place.isBehind) ?? (flags & 0x4000) !== 0);
    // An alignment word replaces the offset, as the schema allows just one of them.
    const place = (name: string, from: string | undefined, word: string | undefined, offset: number): XmlElement =>
      xml(
        name,
        { relativeFrom: from ?? 'page' },
        word ? xml('wp:align', {}, word) : xml('wp:posOffset', {}, String(Math.round(offset))),
      );
    // The bits of the flags count only where the option is missing, since the mask binds more
    // tightly than the fallback.
    const across = acrossAnchors[options.number(Place.anchorAcross) ?? (flags >> 1) & 3];
    const down = downAnchors[options.number(Place.anchorDown) ?? (flags >> 3) & 3];
    // Distances are already in the units of the result, and the default at the sides is an eighth
    // of an inch. The options for cells and overlapping forbid something only if they are set to
    // false; a missing one allows it.
    return placedDrawing(
      xml(
        'wp:anchor',
        {
          distT: options.number(Place.distanceTop) ?? 0,
          distB: options.number(Place.distanceBottom) ?? 0,
          distL: options.number(Place.distanceLeft) ?? 114_300,
          distR: options.number(Place.distanceRight) ?? 114_300,
          simplePos: 0,
          relativeHeight: order * 1024,
          behindDoc: isBehind ? 1 : 0,
          locked: flags & 0x8000 ? 1 : 0,
          layoutInCell: options.flag(Place.staysInCell) === false ? 0 : 1,
          allowOverlap: options.flag(Place.mayOverlap) === false ? 0 : 1,
        },
        xml('wp:simplePos', { x: 0, y: 0 }),
        place('wp:positionH', across, acrossWords[options.number(Place.alignmentAcross) ?? 0], box.x),
        place('wp:positionV', down, downWords[options.number(Place.alignmentDown) ?? 0], box.y),
        xml('wp:extent', { cx: box.cx, cy: box.cy }),
        wrapping(wrap, wrapSides[(flags >> 9) & 15] ?? 'bothSides', shape),
        this.documentProperties(shape, links),
        xml('wp:cNvGraphicFramePr'),
        graphic(drawn),
      ),
    );
  }

  private world(links: TargetLinks, textOf: TextOfShape, pictures: PictureStore): ShapeWorld {
    return {
      textOf,
      // The same counter gives the ids of the document properties, so the two kinds never share a
      // number.
      nextId: () => ++this.lastId,
      host: {
        pictures,
        // Text documents have no scheme of their own: the colours are those of windows, text on paper.
        schemeColor: (index) => (index % 2 === 0 ? rgb(255, 255, 255) : rgb(0, 0, 0)),
        // The links are those of the part that is being written, so a picture used in the body and
        // in a header is related to each. Bytes for which no name comes back leave the shape
        // without a picture.
        addPicture: (bytes) => {
          const name = this.found.add(bytes);
          return name ? links.picture(name) : undefined;
        },
      },
    };
  }

  private documentProperties(shape: DrawnShape, links: TargetLinks): XmlElement {
    const { options } = shape;
    const id = ++this.lastId;
    // An empty name counts as a missing one and is replaced by one with the id.
    const name = options.text(Option.name) || `Drawing ${id}`;
    const descr = options.text(Option.description) || undefined;
    return xml('wp:docPr', { id, name, descr }, linkOf(shape, links));
  }
}

const bordersAt = 46;
/**
 * Widths of borders are in eighths of a point, and a point has 12700 units.
 */
const emuPerEighth = 12_700 / 8;
/** Pictures in the text can have borders like paragraphs: one of them stands for all. */
function addBorder(look: XmlElement | undefined, head: Bytes): void {
  const border = shortBorder(head, bordersAt);
  // A line that the shape has drawn for itself is kept, as a second one would break the schema.
  if (!look || !border || border['w:val'] === 'nil' || look.child('a:ln')) return;
  const color = border['w:color'] === 'auto' ? '000000' : border['w:color'];
  // Anything thinner than a quarter of a point is drawn as that: a size of 4 gives 6350 units, a
  // size of 0 gives 3175.
  const w = Math.round(Math.max(Number(border['w:sz']), 2) * emuPerEighth);
  look.add(xml('a:ln', { w }, xml('a:solidFill', {}, xml('a:srgbClr', { val: color }))));
}

const graphic = (drawn: XmlElement): XmlElement => {
  // The data must name the namespace of what it holds, which is looked up by the prefix of the
  // element: a name that begins with "pic:" gives that of pictures.
  const uri = namespaces[drawn.name.slice(0, drawn.name.indexOf(':'))];
  return xml('a:graphic', {}, xml('a:graphicData', { uri }, drawn));
};

function wrapping(wrap: number, wrapText: string, { options }: DrawnShape): XmlElement {
  if (wrap === 1) return xml('wp:wrapTopAndBottom');
  if (wrap === 3) return xml('wp:wrapNone');
  // Every value other than 1, 3, 4 and 5 ends as a square, among them 0 and 2.
  if (wrap !== 4 && wrap !== 5) return xml('wp:wrapSquare', { wrapText });
  const list = options.list(Place.polygon);
  // Points of four bytes have two numbers of 16 bits, all others two of 32. Each read moves on
  // within the item, so x has to come before y. A missing list gives an outline without points.
  const read = (list?.items ?? []).map((item) =>
    list?.size === 4 ? { x: item.i16(), y: item.i16() } : { x: item.i32(), y: item.i32() },
  );
  return outlineWrap(read, wrapText, wrap === 5);
}
