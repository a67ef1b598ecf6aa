/*
 * Turns the main tables of a presentation back into the parts of a package. The stream is scanned
 * once to note where each record lies; after that, records are decoded in the order the parts
 * need, by seeking to their spans. Numbers stored in the tables are positions among the spans of a
 * type. Names of slides are reserved first, masters and layouts are written before the slides that
 * use them, and the root of the presentation is written only once its lists are complete.
 */
import { c_oMainTables as Table } from '#pravik/common/base/codes/binary/mainTables.ts';
import type { FT_Stream2 } from '#pravik/common/base/memory/FT_Stream2.ts';
import { items } from '#pravik/common/base/memory/itemFraming.ts';
import { type PartType, Types } from '#pravik/common/xml/package/partTypes.ts';
import { readAttributeBlock } from '../binary/Record.ts';
import type { Body, Decoder } from '../binary/state.ts';
import { equation, equationAlignment } from '../docx/tables/equations.ts';
import { finishEquations } from '../drawingml/equationsInDrawings.ts';
import { wrapFrames } from '../drawingml/graphicFrame.ts';
import { theme } from '../drawingml/theme.ts';
import { readKeptParts } from '../package/keptParts.ts';
import type { PartLinks, TargetPackage } from '../package/TargetPackage.ts';
import { addInformation } from '../properties/information.ts';
import { nobody } from '../properties/nobody.ts';
import { isSet } from '../xml/scalars.ts';
import { XmlElement, xml } from '../xml/XmlElement.ts';
import { commentAuthors } from './comments.ts';
import { presentation, presentationProperties } from './presentation.ts';
import { arrangeSections, listedSlides } from './sections.ts';
import { slideInfo } from './slideInfo.ts';
import { notesMaster, notesPage, slide, slideLayout, slideMaster, slideRecord } from './slides.ts';
import { tableStyles } from './tables.ts';
import { completeView, giveGuides, viewProperties } from './view.ts';

/**
 * The start is that of the content, after the type and length of the record.
 */
interface Span {
  readonly start: number;
  readonly length: number;
}

/** Numbers of masters and layouts are one series, above those of slides. */
const firstMasterId = 2 ** 31;
/**
 * The lowest id that the format allows for a slide.
 */
const firstSlideId = 256;

const mainPart = Types.presentation.filename;

/** Writes the parts of a file from the main tables of a presentation. */
export class PresentationWriter implements Decoder {
  readonly stream: FT_Stream2;
  readonly equation = equation;
  readonly equationAlignment = equationAlignment;
  part: PartLinks;
  private readonly file: TargetPackage;
  /**
   * Spans by table type, in the order of the stream. That order is what the stored places count.
   */
  private readonly records = new Map<number, Span[]>();
  /**
   * One counter for masters and layouts together, because the format wants their ids unique across
   * both.
   */
  private nextMasterId = firstMasterId;

  constructor(file: TargetPackage, stream: FT_Stream2) {
    this.file = file;
    this.stream = stream;
    this.part = file.linksOf(mainPart);
  }

  write(): void {
    const { stream, file } = this;
    // Nothing is decoded yet: a record may refer to others that come later in the stream.
    items.read(stream, stream.size - stream.cur, (type, length) => {
      const spans = this.records.get(type);
      if (spans) spans.push({ start: stream.cur, length });
      else this.records.set(type, [{ start: stream.cur, length }]);
    });
    const [kept] = this.spans(Table.PackageParts);
    if (kept) {
      stream.Seek2(kept.start);
      readKeptParts(stream, kept.length, file, mainPart);
    }
    // The names come before the presentation is decoded, since its custom shows refer to slides
    // too.
    const slideNames = this.nameSlides();
    const root = this.readFirst(Table.Presentation, presentation, 'p:presentation', mainPart);
    const main = file.linksOf(mainPart);
    const { masters, layouts } = this.writeMasters();
    root.add(xml('p:sldMasterIdLst', {}, masters));
    const notes = this.writeNotesMaster();
    if (notes) {
      const id = main.relate(Types.notesMaster.relationType, notes);
      root.add(xml('p:notesMasterIdLst', {}, xml('p:notesMasterId', { 'r:id': id })));
    }
    // The ids that the root mentions are collected before the slide list is added, so that new
    // slides can avoid them.
    const slides = this.writeSlides(slideNames, layouts, notes, listedSlides(root));
    if (slides.length > 0) root.add(xml('p:sldIdLst', {}, slides));
    // Both steps need the final slide entries with their ids, so they follow writeSlides.
    arrangeSections(root, slides);
    dropLostSlides(root, slides);
    // The lists were appended at the end, but the schema fixes the order of the children.
    presentation.children.sort(root.children);
    // The format requires a notes size. The default is 7.5 by 10 inches at 914400 units to the
    // inch, and the new element has to be sorted into place as well.
    if (!root.child('p:notesSz')) {
      root.add(new XmlElement('p:notesSz', { cx: 6_858_000, cy: 9_144_000 }));
      presentation.children.sort(root.children);
    }
    const view = this.spans(Table.ViewProps).length > 0 ? this.writeView() : null;
    // The guides go into the presentation's root, so the view is read before that root is handed
    // to the file.
    if (view) giveGuides(root, view);
    file.addXml(mainPart, Types.presentation.contentType, root);
    file.linksOf('/').relate(Types.presentation.relationType, mainPart);
    const [macros] = this.spans(Table.Macros);
    // The bytes are copied out of the stream only when the function is called.
    if (macros) main.add(Types.editorMacros, () => stream.data.slice(macros.start, macros.start + macros.length));
    const isNameless = isSet(root.get('removePersonalInfoOnSave'));
    addInformation(file, this, Table, (table) => this.spans(table)[0], isNameless);
    this.addFurther(Types.presentationProperties, Table.PresProps, presentationProperties, 'p:presentationPr');
    this.addFurther(Types.tableStyles, Table.TableStyles, tableStyles, 'a:tblStyleLst');
    this.addFurther(Types.commentAuthors, Table.CommentAuthors, commentAuthors, 'p:cmAuthorLst', (authors) => {
      // Authors stay as they are unless the presentation asks for personal information to be
      // removed. Their entries remain in either case, only the name and initials change.
      for (const author of isNameless ? authors.children : []) {
        author.set('name', nobody);
        author.set('initials', nobody[0]!);
      }
    });
  }

  /**
   * Writes the view part and also returns its root, from which write takes the guides. The caller
   * makes sure that there is a record.
   */
  private writeView(): XmlElement {
    const { file } = this;
    const { filename, contentType, relationType } = Types.viewProperties;
    const part = file.reserve(filename);
    const view = this.readFirst(Table.ViewProps, viewProperties, 'p:viewPr', part);
    completeView(view);
    file.addXml(part, contentType, view);
    file.linksOf(mainPart).relate(relationType, part);
    return view;
  }

  private spans(type: number): readonly Span[] {
    return this.records.get(type) ?? [];
  }

  /** Reads a record into an element, whose relationships are those of the part that it becomes. */
  private read({ start, length }: Span, body: Body, name: string, part: string): XmlElement {
    // The links must be set before decoding, because relationships met on the way belong to the
    // part being made. The seek is needed as spans are visited out of order, and the two finishing
    // steps work on the whole tree once it is decoded.
    this.part = this.file.linksOf(part);
    this.stream.Seek2(start);
    const root = new XmlElement(name);
    body.decode(this, length, root);
    finishEquations(root);
    wrapFrames(root);
    return root;
  }

  /**
   * For tables of which one record counts. Without a record it gives an empty element, so callers
   * need no check of their own.
   */
  private readFirst(type: number, body: Body, name: string, part: string): XmlElement {
    const [span] = this.spans(type);
    return span ? this.read(span, body, name, part) : new XmlElement(name);
  }

  /**
   * Adds an optional part next to the presentation. Without a record no name is reserved and no
   * relationship is made. What finish changes still reaches the file, as it runs before the part
   * is added.
   */
  private addFurther(
    type: PartType,
    table: number,
    body: Body,
    name: string,
    finish?: (root: XmlElement) => void,
  ): void {
    if (this.spans(table).length === 0) return;
    const part = this.file.reserve(type.filename);
    const root = this.readFirst(table, body, name, part);
    finish?.(root);
    this.file.addXml(part, type.contentType, root);
    this.file.linksOf(mainPart).relate(type.relationType, part);
  }

  /** Adds the theme at a place among all, for a master that has it to itself. */
  private addTheme(place: number, master: string): void {
    // A place of -1, which readMasterInfo gives when none is stored, finds no span, and the master
    // then gets no theme here.
    const span = this.spans(Table.Themes)[place];
    if (!span) return;
    const { relationType, contentType, filename } = Types.themePresentation;
    const name = this.file.reserve(filename);
    const root = new XmlElement('a:theme');
    // This doesn't go through read, so it sets the links and the position of the stream itself.
    this.part = this.file.linksOf(name);
    // A theme is read with its type and its length.
    this.stream.Seek2(span.start - 5);
    theme.decode(this, span.length + 5, root);
    this.file.addXml(name, contentType, root);
    this.file.linksOf(master).relate(relationType, name);
  }

  private readMasterInfo(span: Span | undefined): { theme: number; layouts: number[] } {
    const { stream } = this;
    const layouts: number[] = [];
    // A master without info falls back to the first theme and has no layouts.
    if (!span) return { theme: 0, layouts };
    const end = span.start + span.length;
    // Takes attribute 0 of a block as the place, and leaves -1 when the block is empty, as the
    // reader writes it for a missing theme.
    const readPlace = (): number => {
      let place = -1;
      readAttributeBlock(stream, end, (index) => {
        if (index === 0) place = stream.GetLong();
        return index === 0;
      });
      return place;
    };
    stream.Seek2(span.start);
    const place = readPlace();
    // Passes over the stored number of layouts, a 32-bit value: the items are read up to the end
    // of the span instead.
    stream.Skip2(4);
    items.read(stream, end - stream.cur, () => void layouts.push(readPlace()));
    return { theme: place, layouts };
  }

  /**
   * Writes each master with its layouts and theme. Gives the entries for the presentation's list,
   * and the part names of the layouts by their place, which writeSlides needs.
   */
  private writeMasters(): { masters: XmlElement[]; layouts: string[] } {
    const { file } = this;
    const layouts: string[] = [];
    const info = this.spans(Table.MasterInfo);
    const masters = this.spans(Table.SlideMasters).map((span, index) => {
      const { filename, contentType, relationType } = Types.slideMaster;
      const name = file.reserve(filename);
      const root = this.read(span, slideMaster, 'p:sldMaster', name);
      // The master takes its id before its layouts do: the first gets 2147483648, its two layouts
      // the next two numbers, and the second master 2147483651.
      const id = this.nextMasterId++;
      const of = this.readMasterInfo(info[index]);
      const entries = of.layouts.flatMap((place) => {
        const layout = this.writeLayout(place, name);
        if (!layout) return [];
        // Stored by place and not pushed, so that a slide's layout number finds it. Places that no
        // master names stay empty.
        layouts[place] = layout;
        const link = file.linksOf(name).relate(Types.slideLayout.relationType, layout);
        return [new XmlElement('p:sldLayoutId', { id: this.nextMasterId++, 'r:id': link })];
      });
      if (entries.length > 0) root.add(xml('p:sldLayoutIdLst', {}, entries));
      // The layout list was appended last and has to move to where the schema wants it.
      slideMaster.children.sort(root.children);
      this.addTheme(of.theme, name);
      file.addXml(name, contentType, root);
      return new XmlElement('p:sldMasterId', { id, 'r:id': file.linksOf(mainPart).relate(relationType, name) });
    });
    return { masters, layouts };
  }

  /**
   * Gives the name of the new part, or undefined for a place without a record. It makes the link
   * from layout to master; the caller makes the one from master to layout.
   */
  private writeLayout(place: number, master: string): string | undefined {
    const span = this.spans(Table.SlideLayouts)[place];
    if (!span) return undefined;
    const { filename, contentType } = Types.slideLayout;
    const name = this.file.reserve(filename);
    this.file.addXml(name, contentType, this.read(span, slideLayout, 'p:sldLayout', name));
    this.file.linksOf(name).relate(Types.slideMaster.relationType, master);
    return name;
  }

  private writeNotesMaster(): string | undefined {
    const [span] = this.spans(Table.NotesMasters);
    if (!span) return undefined;
    const { filename, contentType } = Types.notesMaster;
    const name = this.file.reserve(filename);
    const root = this.read(span, notesMaster, 'p:notesMaster', name);
    // The theme child only carries a number from the reader and is no part of a notes master, so
    // it is removed before the root is written. Without it the first theme is taken.
    const place = root.child('theme')?.get('index');
    root.children = root.children.filter((child) => child.name !== 'theme');
    this.addTheme(Number(place ?? 0), name);
    this.file.addXml(name, contentType, root);
    return name;
  }

  /** Slides refer to each other: they have their names before any of them is written. */
  private nameSlides(): string[] {
    const { file } = this;
    const info = this.readFirst(Table.SlideInfo, slideInfo, 'slides', mainPart).children;
    // One name for each slide record, at the same index; writeSlides relies on that pairing.
    return this.spans(Table.Slides).map((_span, index) => {
      const { filename, contentType, relationType } = Types.slide;
      const part = file.reserve(filename);
      const id = info[index]?.get('id');
      // Offers the part under the same record that PresentationReader sets for a slide with this
      // id.
      if (id) file.offer(slideRecord(id), { contentType, relation: relationType, part });
      // The link is the slide's position when the file was read. A slide without one is not
      // entered in the map.
      const link = Number(info[index]?.get('link') ?? -1);
      if (link >= 0) file.slides.set(link, part);
      return part;
    });
  }

  private writeSlides(
    names: readonly string[],
    layouts: readonly string[],
    notesMasterPart: string | undefined,
    listed: readonly string[],
  ): XmlElement[] {
    const { file } = this;
    const info = this.readFirst(Table.SlideInfo, slideInfo, 'slides', mainPart).children;
    // What was said of a slide that is gone is not meant for a new one.
    const taken = new Set([...info.map((entry) => entry.get('id')), ...listed].map(Number));
    let nextId = firstSlideId;
    return this.spans(Table.Slides).map((span, index) => {
      const { contentType, relationType } = Types.slide;
      const name = names[index]!;
      const links = file.linksOf(name);
      const entry = info[index];
      // A slide without a layout number takes place 0. If its place holds no written layout, the
      // first one that exists is used, and find passes over the gaps in the array.
      const layout = layouts[Number(entry?.get('layout') ?? 0)] ?? layouts.find(Boolean);
      if (layout) links.relate(Types.slideLayout.relationType, layout);
      const root = this.read(span, slide, 'p:sld', name);
      const comments = root.child('p:cmLst');
      // The reader put the comments into the slide's record. They become a part of their own and
      // must leave the tree before the slide is added.
      if (comments) {
        root.children = root.children.filter((child) => child !== comments);
        links.add(Types.slideComments, () => comments);
      }
      file.addXml(name, contentType, root);
      const notes = entry?.get('notes');
      // Notes need a notes master to relate to; without one they are not written.
      if (notes !== undefined && notesMasterPart) this.writeNotes(Number(notes), name, notesMasterPart);
      let id = Number(entry?.get('id') ?? 0);
      // Ids in the valid range are kept. Others get the next free one from 256 on: with 256 and
      // 257 taken, the first new slide gets 258 and the second 259, provided those are free.
      if (id < firstSlideId || id >= firstMasterId) {
        while (taken.has(nextId)) nextId++;
        id = nextId++;
      }
      return new XmlElement('p:sldId', { id, 'r:id': file.linksOf(mainPart).relate(relationType, name) });
    });
  }

  /**
   * Links the notes page to its master and its slide, and the slide back to the notes page.
   */
  private writeNotes(place: number, slidePart: string, master: string): void {
    const span = this.spans(Table.NotesSlides)[place];
    if (!span) return;
    const { filename, contentType, relationType } = Types.notesSlide;
    const name = this.file.reserve(filename);
    this.file.addXml(name, contentType, this.read(span, notesPage, 'p:notes', name));
    const links = this.file.linksOf(name);
    links.relate(Types.notesMaster.relationType, master);
    links.relate(Types.slide.relationType, slidePart);
    this.file.linksOf(slidePart).relate(relationType, name);
  }
}

/** Extensions and custom shows list slides: those that are gone must go there too. */
function dropLostSlides(root: XmlElement, slides: readonly XmlElement[]): void {
  // Holds the ids as finally given, so an entry in an extension stays only if a written slide has
  // its id.
  const ids = new Set(slides.map((entry) => entry.get('id')));
  const clean = (element: XmlElement): void => {
    // Goes down the whole tree, since the entries sit at some depth within the extensions, and
    // filters before descending so that dropped branches aren't visited.
    element.children = element.children.filter((child) => child.name !== 'p14:sldId' || ids.has(child.get('id') ?? ''));
    for (const child of element.children) clean(child);
  };
  for (const extensions of root.all('p:extLst')) clean(extensions);
  // Custom shows lead to their slides: to one that is gone, nothing leads.
  for (const show of root.all('p:custShowLst').flatMap(({ children }) => children))
    for (const list of show.all('p:sldLst')) list.children = list.children.filter((slide) => slide.get('r:id'));
}
