/*
 * Writes a slide master with its theme and the layouts that its slides ask for. The constructor
 * only reserves the part name and reads drawing and styles; each slide then asks for a layout,
 * which is made at the first request and shared from then on. Saving comes last, because the
 * master has to list each of its layouts. The deck supplies the package, the fonts and the
 * writers, and a master in other colours is a separate instance with its own layouts and theme.
 */
import { Types } from '#pravik/common/xml/package/partTypes.ts';
import type { Drawing, Frame, OfficeRecord } from '../escher/index.ts';
import type { PartLinks } from '../package/TargetPackage.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import { Rec, TextKind } from './codes.ts';
import type { Deck } from './Deck.ts';
import { arrangementOf, layoutShapes } from './layouts.ts';
import { isFooter, placeholderOf, typeOf } from './placeholders.ts';
import { frameOf } from './ShapeWriter.ts';
import { readHead, type SlideHead } from './slideHeads.ts';
import { laterRecords } from './textBlocks.ts';
import { textIn } from './textIn.ts';
import { TextStyles } from './textStyles.ts';
import { colorMap, themeOf } from './theme.ts';

/**
 * Which text of the master record names its design; it is handed to the theme.
 */
const designName = 2;

export const masterColorMap = (): XmlElement => xml('p:clrMapOvr', {}, xml('a:masterClrMapping'));

/** A master in one set of colours: slides with colours of their own get a copy of it. */
export class Master {
  readonly name: string;
  readonly drawing: Drawing;
  readonly styles: TextStyles;
  private readonly links: PartLinks;
  /**
   * Part names of the layouts by what makes them differ. The order of insertion is the order in
   * which save lists them.
   */
  private readonly layouts = new Map<string, string>();
  private readonly deck: Deck;
  private readonly colors: readonly string[];
  private readonly slide: Frame;

  constructor(
    deck: Deck,
    private readonly record: OfficeRecord,
    colors: readonly string[],
    slide: Frame,
  ) {
    this.deck = deck;
    this.colors = colors;
    this.slide = slide;
    // Reserved before anything is written, since layouts point to the master by this name long
    // before save adds its content.
    this.name = deck.target.reserve(Types.slideMaster.filename);
    this.links = deck.target.linksOf(this.name);
    this.drawing = deck.drawingOf(record);
    this.styles = new TextStyles([
      ...(deck.file.document.child(Rec.environment)?.children ?? []),
      ...record.children,
      ...laterRecords(record, '___PPT9'),
    ]);
  }

  /** The layout of a slide: the master for titles, or one made for its placeholders. */
  layoutFor(head: SlideHead, titleMaster: OfficeRecord | undefined): string {
    // Slides share a layout if they agree in geometry and in the order of their placeholders:
    // geometry 1 with placeholders 13 and 14 gives the key "1 13,14". With a title master, only
    // its id counts.
    const key = titleMaster ? `title ${head.masterId}` : `${head.geometry} ${head.placeholders.join()}`;
    let name = this.layouts.get(key);
    if (!name) {
      name = this.deck.target.reserve(Types.slideLayout.filename);
      this.layouts.set(key, name);
      const links = this.deck.target.linksOf(name);
      // The layout points to its master here; the way back, from master to layout, is added by
      // save.
      links.relate(Types.slideMaster.relationType, this.name);
      const layout = titleMaster ? this.titleLayout(titleMaster, links) : this.plainLayout(head, links);
      this.deck.target.addXml(name, Types.slideLayout.contentType, layout);
    }
    return name;
  }

  private titleLayout(record: OfficeRecord, links: PartLinks): XmlElement {
    const { deck } = this;
    const head = readHead(record);
    const drawing = deck.drawingOf(record);
    const texts = deck.texts(this.styles, links);
    const writer = deck.shapes({ links, texts, drawing, outline: [], isMaster: true, fields: {} });
    // A background is written only if the title master has one of its own; otherwise that of the
    // master shows through.
    const background = head.hasMasterBackground ? undefined : writer.background();
    return xml(
      'p:sldLayout',
      { showMasterSp: head.hasMasterShapes ? undefined : 0, type: 'title', preserve: 1 },
      xml('p:cSld', { name: 'Title Slide' }, background, writer.tree()),
      masterColorMap(),
      writer.animations(record),
    );
  }

  private plainLayout({ geometry, placeholders }: SlideHead, links: PartLinks): XmlElement {
    const { deck } = this;
    // Copied because footers are added below, and the slide's head must keep its own list, which
    // also went into the key.
    const kinds = [...placeholders];
    let body: Frame | undefined;
    for (const shape of this.drawing.shapes) {
      // Shapes that are no placeholder count as kind 0. The master's footers are taken over, and
      // its body placeholder lends its frame; if there are several, the last one counts.
      const kind = placeholderOf(shape)?.kind ?? 0;
      if (isFooter(kind)) kinds.push(kind);
      if (typeOf(kind) === 'body') body = frameOf(shape);
    }
    const { type, name } = arrangementOf(geometry);
    const texts = deck.texts(this.styles, links);
    // Left empty, as the layout's shapes come from its arrangement and not from a drawing in the
    // file.
    const drawing: Drawing = { shapes: [], background: undefined, connections: new Map() };
    const writer = deck.shapes({ links, texts, drawing, outline: [], isMaster: true, fields: {} });
    return xml(
      'p:sldLayout',
      { type, preserve: 1 },
      xml('p:cSld', { name }, writer.tree(layoutShapes(geometry, kinds, body, this.slide))),
      masterColorMap(),
    );
  }

  /** Writes the master when all its layouts are known; `nextId` numbers masters and layouts alike. */
  save(nextId: () => number): void {
    // A layout requested after this point would be missing from the master's list, so all slides
    // must have asked before.
    const { deck, links, styles, drawing } = this;
    const texts = deck.texts(styles, links);
    const writer = deck.shapes({ links, texts, drawing, outline: [], isMaster: true, fields: {} });
    // Each layout takes one number from the shared counter, as ids of masters and layouts must not
    // collide within a presentation.
    const layouts = [...this.layouts.values()].map((name) =>
      xml('p:sldLayoutId', { id: nextId(), 'r:id': links.relate(Types.slideLayout.relationType, name) }),
    );
    // Takes the font of the first level. No font number counts as 0, and a number beyond the list
    // gives Arial: with 2 fonts, number 3 does.
    const font = (kind: number): string => deck.fonts[styles.level(kind, 0).characters.font ?? 0] ?? 'Arial';
    const theme = deck.target.reserve(Types.themePresentation.filename);
    // An empty design name is passed on as undefined.
    deck.target.addXml(
      theme,
      Types.themePresentation.contentType,
      themeOf(this.colors, font(TextKind.title), font(TextKind.body), textIn(this.record, designName) || undefined),
    );
    links.relate(Types.themePresentation.relationType, theme);
    // The order of the children is fixed by the PresentationML schema: content, colour map,
    // layouts, animations and text styles last.
    const root = xml(
      'p:sldMaster',
      { preserve: 1 },
      deck.content(writer, writer.background()),
      colorMap(),
      xml('p:sldLayoutIdLst', {}, layouts),
      writer.animations(this.record),
      xml(
        'p:txStyles',
        {},
        xml('p:titleStyle', {}, texts.fullLevels(TextKind.title)),
        xml('p:bodyStyle', {}, texts.fullLevels(TextKind.body)),
        xml('p:otherStyle', {}, texts.fullLevels(TextKind.other)),
      ),
    );
    deck.target.addXml(this.name, Types.slideMaster.contentType, root);
  }
}
