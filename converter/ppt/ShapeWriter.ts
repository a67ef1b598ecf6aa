/*
 * Turns the drawing of one page into the elements of its shape tree. The method shape picks the
 * form for a shape (group, table, picture, embedded object, connector or box) and groups call it
 * again for their children. Text comes from the shape itself or from the outline of the page, and
 * relations go to the links of the page. The writer keeps the numbers it has given to shapes,
 * which connectors and animations look up, so a writer belongs to one page and animations must be
 * asked for after the shapes.
 */
import {
  artParagraphs,
  bodyProperties,
  type Drawing,
  type DrawingHost,
  type DrawnShape,
  type Frame,
  fillOf,
  isArt,
  lineOf,
  type OfficeRecord,
  Option,
  type PictureStore,
  pictureFill,
  type Rect,
  ShapeType,
  shadowOf,
  shapeProperties,
  transformOf,
} from '../escher/index.ts';
import type { EmbeddedObject } from '../package/embeddedPart.ts';
import type { FoundPictures } from '../package/foreignFile.ts';
import type { PartLinks } from '../package/TargetPackage.ts';
import { newObject } from '../pptx/newObject.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import { readAnimations } from './animations.ts';
import { emuOf, Rec } from './codes.ts';
import type { DeckMedia } from './media.ts';
import { readOlderAnimations } from './olderAnimations.ts';
import { type Placeholder, placeholderElement, placeholderOf } from './placeholders.ts';
import { type FieldTexts, schemeColor, type TextWriter } from './TextWriter.ts';
import { isTable, tableOf } from './tables.ts';
import { laterRecords, readNumberings, readTexts, type TextBlock } from './textBlocks.ts';

/** The page whose shapes are written. */
export interface Page {
  /**
   * Relations to pictures, sounds, objects and the like are added here, so these must be the links
   * of the very part the shapes go into.
   */
  links: PartLinks;
  texts: TextWriter;
  drawing: Drawing;
  /** The texts that the outline keeps for the page. */
  outline: readonly TextBlock[];
  /** Placeholders of masters say all of themselves, those of slides only what differs. */
  isMaster: boolean;
  fields: FieldTexts;
}

/**
 * Used for table cells and placeholders without text, which still get a text body.
 */
const emptyText: TextBlock = {
  kind: 4,
  text: '',
  paragraphs: [],
  characters: [],
  languages: [],
  ruler: [],
  numberings: [],
  fields: new Map(),
  links: [],
};

/**
 * A rectangle whose right edge lies left of its left edge gets no width instead of a negative one:
 * left 100 and right 40 give cx 0, with x still taken from 100.
 */
export const frameOfRect = ({ left, top, right, bottom }: Rect): Frame => ({
  x: emuOf(left),
  y: emuOf(top),
  cx: emuOf(Math.max(right - left, 0)),
  cy: emuOf(Math.max(bottom - top, 0)),
});

/** Where a shape lies on its page, or in its group. */
export function frameOf(shape: DrawnShape): Frame | undefined {
  // A place that is already known goes before the anchor, which is raw data still to be read.
  if (shape.place) return frameOfRect(shape.place);
  const reader = shape.anchor?.reader();
  // Undefined, not an empty frame, so that box can tell a placeholder that leaves its position to
  // the master.
  if (!reader || reader.length < 8) return undefined;
  // Anchors come in two widths: 16 bytes hold four numbers of 32 bits, 8 bytes four of 16 bits.
  const next = (): number => (reader.length >= 16 ? reader.i32() : reader.i16());
  // The stored order is top, left, right, bottom, and the calls run in just that order.
  const [top, left, right, bottom] = [next(), next(), next(), next()];
  return frameOfRect({ left, top, right, bottom });
}

/**
 * For shapes that need a frame but have none. Placeholders that inherit are not given it, as it
 * would override the place on the master.
 */
const nowhere: Frame = { x: 0, y: 0, cx: 0, cy: 0 };

/**
 * Also the host that the drawing functions call back, for instance to add the picture of a fill;
 * that is why so many calls pass this.
 */
export class ShapeWriter implements DrawingHost {
  readonly pictures: PictureStore;
  readonly schemeColor = schemeColor;
  private readonly found: FoundPictures;
  private readonly page: Page;
  /**
   * From the number of a shape in the old drawing to its number on the written page.
   */
  private readonly ids = new Map<number, number>();
  /**
   * Number 1 belongs to the root of the tree, so the first shape gets 2.
   */
  private lastId = 1;

  constructor(
    page: Page,
    pictures: PictureStore,
    found: FoundPictures,
    private readonly media: DeckMedia,
    private readonly objectOf: (id: number) => EmbeddedObject | undefined,
  ) {
    this.page = page;
    this.pictures = pictures;
    this.found = found;
  }

  /**
   * Gives undefined when the bytes yield no picture that can be stored.
   */
  addPicture(bytes: Uint8Array): readonly [attribute: string, id: string] | undefined {
    const name = this.found.add(bytes);
    return name ? this.page.links.picture(name) : undefined;
  }

  /** The tree of a page. */
  tree(more: readonly XmlElement[] = []): XmlElement {
    return xml(
      'p:spTree',
      {},
      xml('p:nvGrpSpPr', {}, xml('p:cNvPr', { id: 1, name: '' }), xml('p:cNvGrpSpPr'), xml('p:nvPr')),
      xml('p:grpSpPr'),
      this.page.drawing.shapes.map((shape) => this.shape(shape)),
      more,
    );
  }

  background(): XmlElement | undefined {
    const { background } = this.page.drawing;
    const fill = background && fillOf(background.options, this);
    // No fill is treated like no background at all, so nothing is written that would cover what
    // the page inherits.
    if (!fill || fill.name === 'a:noFill') return undefined;
    return xml('p:bg', {}, xml('p:bgPr', {}, fill, xml('a:effectLst')));
  }

  /** What moves on the page, once its shapes are written. */
  animations(record: OfficeRecord): XmlElement | undefined {
    // Flattens groups, each shape before its children, so that animated shapes inside groups are
    // found too.
    const all = (shapes: readonly DrawnShape[]): DrawnShape[] =>
      shapes.flatMap((shape) => [shape, ...all(shape.children)]);
    const shapes = all(this.page.drawing.shapes);
    // Looks up without handing out a number, unlike idOf, so an effect cannot invent a shape that
    // was not written.
    const numberOf = (id: number): number | undefined => this.ids.get(id);
    const textOf = (id: number): string | undefined => {
      const shape = shapes.find((one) => one.id === id);
      return shape && this.textOf(shape)?.text;
    };
    const soundOf = (id: number): Readonly<Record<string, string>> | undefined => this.media.sound(id, this.page.links);
    // The newer records go first; the older kind is read from the shapes when those give nothing.
    return (
      readAnimations(laterRecords(record, '___PPT10'), { numberOf, textOf, soundOf }) ??
      readOlderAnimations(shapes, numberOf, (shape) => this.textOf(shape), soundOf)
    );
  }

  /**
   * Gives a number at the first request and the same one ever after. A connector may therefore ask
   * for a shape that is written later. Numbers start at 2, so a missing entry is the one case in
   * which the test holds.
   */
  private idOf(shape: number): number {
    let id = this.ids.get(shape);
    if (!id) this.ids.set(shape, (id = ++this.lastId));
    return id;
  }

  shape(shape: DrawnShape): XmlElement {
    const frame = frameOf(shape);
    if (shape.isGroup) return this.group(shape, frame ?? nowhere);
    // Being of a picture type is not enough: where pictureFill finds no picture, the shape goes on
    // to the tests below and becomes a connector or a box.
    const isPicture = shape.type === ShapeType.picture || shape.type === ShapeType.control || shape.isObject;
    const picture =
      isPicture || shape.options.own.number(Option.picture) ? pictureFill(shape, this, 'p:blipFill') : undefined;
    if (picture) return this.object(shape, frame ?? nowhere, this.picture(shape, frame ?? nowhere, picture));
    // A line with text has to be a box, as the connector element has no place for text.
    const isLine = shape.type === ShapeType.line && !shape.textBox;
    // The box gets the frame as it is, perhaps undefined, since it decides itself whether to
    // inherit one.
    return shape.isConnector || isLine ? this.connector(shape, frame ?? nowhere) : this.box(shape, frame);
  }

  private named(shape: DrawnShape, kind: string): XmlElement {
    const { own } = shape.options;
    const id = this.idOf(shape.id);
    // A shape can carry two actions, as instances 0 and 1; one that is missing adds nothing.
    const actions = [0, 1].flatMap((instance) => shape.data?.child(Rec.action, instance) ?? []);
    return xml(
      'p:cNvPr',
      {
        id,
        name: own.text(Option.name) || `${kind} ${id}`,
        descr: own.text(Option.description),
        hidden: own.flag(Option.isHidden) ? 1 : undefined,
      },
      actions.map((action) => this.page.texts.link(action)),
    );
  }

  private group(shape: DrawnShape, frame: Frame): XmlElement {
    // The space is the coordinate system of the children. Without one the frame serves as both,
    // which leaves the children unscaled.
    const inner = shape.space ? frameOfRect(shape.space) : frame;
    // Tables are kept as groups of cells. If tableOf cannot make a table of them, the shape is
    // written as a plain group further down, and idOf gives it the same number again.
    if (isTable(shape)) {
      const head = xml(
        'p:nvGraphicFramePr',
        {},
        this.named(shape, 'Table'),
        xml('p:cNvGraphicFramePr', {}, xml('a:graphicFrameLocks', { noGrp: 1 })),
        xml('p:nvPr'),
      );
      const table = tableOf(shape, frame, inner, {
        host: this,
        text: (cell) => this.cellText(cell),
      });
      if (table) return xml('p:graphicFrame', {}, head, transformOf(shape, frame, undefined, 'p:xfrm'), table);
    }
    return xml(
      'p:grpSp',
      {},
      xml('p:nvGrpSpPr', {}, this.named(shape, 'Group'), xml('p:cNvGrpSpPr'), xml('p:nvPr')),
      xml('p:grpSpPr', {}, transformOf(shape, frame, inner)),
      shape.children.map((child) => this.shape(child)),
    );
  }

  private picture(shape: DrawnShape, frame: Frame, fill: XmlElement): XmlElement {
    // The same reference may lead to a sound or film, handled here, or to an embedded object,
    // handled in the method object.
    const object = shape.data?.child(Rec.objectReference)?.reader().u32();
    return xml(
      'p:pic',
      {},
      xml(
        'p:nvPicPr',
        {},
        this.named(shape, 'Picture'),
        xml('p:cNvPicPr', {}, xml('a:picLocks', { noChangeAspect: 1 })),
        xml('p:nvPr', {}, object === undefined ? [] : this.media.playedBy(object, this.page.links)),
      ),
      fill,
      xml('p:spPr', {}, shapeProperties(shape, frame, this)),
    );
  }

  /** A picture, with the object that it shows if there is one. */
  private object(shape: DrawnShape, frame: Frame, picture: XmlElement): XmlElement {
    // The picture is made beforehand and is handed to newObject as what the object looks like. If
    // the number leads to no embedded object, the picture alone is the result.
    const reference = shape.data?.child(Rec.objectReference);
    const object = reference && this.objectOf(reference.reader().u32());
    if (!object) return picture;
    return xml(
      'p:graphicFrame',
      {},
      xml('p:nvGraphicFramePr', {}, this.named(shape, 'Object'), xml('p:cNvGraphicFramePr'), xml('p:nvPr')),
      transformOf(shape, frame, undefined, 'p:xfrm'),
      xml('a:graphic', {}, newObject(picture, object, frame, this.page.links)),
    );
  }

  private connector(shape: DrawnShape, frame: Frame): XmlElement {
    // The shape and the site at the start, then those at the end. A shape number of 0 leaves that
    // end loose.
    const [from, fromSite, to, toSite] = this.page.drawing.connections.get(shape.id) ?? [0, 0, 0, 0];
    return xml(
      'p:cxnSp',
      {},
      xml(
        'p:nvCxnSpPr',
        {},
        this.named(shape, 'Connector'),
        xml(
          'p:cNvCxnSpPr',
          {},
          from ? xml('a:stCxn', { id: this.idOf(from), idx: fromSite }) : undefined,
          to ? xml('a:endCxn', { id: this.idOf(to), idx: toSite }) : undefined,
        ),
        xml('p:nvPr'),
      ),
      xml('p:spPr', {}, shapeProperties(shape, frame, this)),
    );
  }

  private box(shape: DrawnShape, frame: Frame | undefined): XmlElement {
    const placeholder = placeholderOf(shape);
    // On a slide a placeholder takes its look from the master, so it writes its own settings
    // alone; on a master it has nothing to take from and is written in full.
    const inherits = placeholder !== undefined && !this.page.isMaster;
    const look = inherits ? this.differences(shape, frame) : shapeProperties(shape, frame ?? nowhere, this);
    // An undefined fill is not the same as a:noFill, which is an element: here it means that the
    // background of the page shows in the shape. For an inheriting placeholder undefined would
    // merely mean that nothing differs, so it is left out.
    const isThrough = !inherits && !isArt(shape) && fillOf(shape.options, this) === undefined;
    return xml(
      'p:sp',
      { useBgFill: isThrough ? 1 : undefined },
      xml(
        'p:nvSpPr',
        {},
        this.named(shape, placeholder ? 'Placeholder' : 'Shape'),
        xml('p:cNvSpPr', { txBox: shape.type === ShapeType.textBox && !placeholder ? 1 : undefined }),
        xml('p:nvPr', {}, placeholder && placeholderElement(placeholder)),
      ),
      xml('p:spPr', {}, look),
      this.text(shape, 'p:txBody', inherits ? shape.options.own : shape.options, placeholder),
    );
  }

  /** What a placeholder does not have from its master. */
  private differences(shape: DrawnShape, frame: Frame | undefined): XmlElement[] {
    const { options } = shape;
    // The tests ask whether the shape itself set the flag, not whether it is on. A flag set to
    // false still counts as a difference, for it may have to switch off a fill or line of the
    // master; one that is not set leaves the master's in force.
    const parts = [
      frame && transformOf(shape, frame),
      options.own.flag(Option.isFilled) === undefined ? undefined : fillOf(options, this),
      options.own.flag(Option.hasLine) === undefined ? undefined : lineOf(options, this),
      options.own.flag(Option.hasShadow) === undefined ? undefined : shadowOf(options, this),
    ];
    return parts.filter((part) => part !== undefined);
  }

  /** The text of a shape, which may lie in the outline. */
  textOf(shape: DrawnShape): TextBlock | undefined {
    const records = shape.textBox?.children;
    if (!records) return undefined;
    const reference = records.find(({ type }) => type === Rec.outlineText);
    const numberings = laterRecords(shape.data, '___PPT9').find(({ type }) => type === Rec.numberedStyles);
    // A text box holds one text, so the first is taken.
    const own = readTexts(records, () => readNumberings(numberings))[0];
    // The reference is an index into the outline texts: 1 means the second. If the outline has no
    // such entry, the text in the shape is used.
    const outlined = reference && this.page.outline[reference.reader().u32()];
    // Wording and formatting come from the outline, but a ruler that the shape has itself goes
    // before that of the outline.
    return outlined ? { ...outlined, ruler: own?.ruler.length ? own.ruler : outlined.ruler } : own;
  }

  private cellText(cell: DrawnShape): XmlElement {
    const { texts, fields } = this.page;
    const paragraphs = texts.paragraphs(this.textOf(cell) ?? emptyText, fields, true);
    return xml('a:txBody', {}, xml('a:bodyPr'), xml('a:lstStyle'), paragraphs);
  }

  private text(
    shape: DrawnShape,
    name: string,
    options: DrawnShape['options'],
    placeholder?: Placeholder,
  ): XmlElement | undefined {
    // For art the wording is made from the shape by artParagraphs, so textOf is not asked.
    if (isArt(shape)) {
      return xml(name, {}, bodyProperties(shape, options), xml('a:lstStyle'), artParagraphs(shape, this));
    }
    // An ordinary shape without text gets no body, while a placeholder gets an empty one.
    const block = this.textOf(shape) ?? (placeholder && emptyText);
    return block && this.body(name, shape, block, options, placeholder);
  }

  /**
   * The options are the shape's own for an inheriting placeholder and the full set otherwise, so
   * the body properties follow the same rule as the look in box.
   */
  private body(
    name: string,
    shape: DrawnShape,
    block: TextBlock,
    options: DrawnShape['options'],
    placeholder?: Placeholder,
  ): XmlElement {
    const { texts, fields } = this.page;
    return xml(
      name,
      {},
      bodyProperties(shape, options),
      texts.listStyle(block.kind, placeholder !== undefined),
      texts.paragraphs(block, fields),
    );
  }
}
