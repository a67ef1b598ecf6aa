/*
 * Turns the records of an older presentation into the parts of a package and gives back its bytes.
 * The constructor reads page sizes, flags and the numbers of the paper masters from the document
 * record; save then writes the parts and the root that lists them. Slides go first, because
 * writing one creates the master it needs, asks it for a layout, and leaves behind whether there
 * are notes and which comments were found. Masters, the notes master and the comments are finished
 * from that shared state, so the order inside save must stay.
 */
import { Types } from '#pravik/common/xml/package/partTypes.ts';
import { takeMacros } from '../compound/olderMacros.ts';
import type { Frame, OfficeRecord } from '../escher/index.ts';
import { DamagedFileError } from '../package/SourcePackage.ts';
import type { PartLinks } from '../package/TargetPackage.ts';
import { NewComments } from '../pptx/newComments.ts';
import { takeSummary } from '../properties/summary.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import { emuOf, Rec, TextKind } from './codes.ts';
import { readComments } from './comments.ts';
import { Deck, slideName } from './Deck.ts';
import { Master, masterColorMap } from './Master.ts';
import type { PresentationFile } from './PresentationFile.ts';
import { passwordToChange, verifierOf } from './passwordToChange.ts';
import { edgesFrom } from './placeholders.ts';
import { type NamedShow, readNamedShows, readShowSettings } from './showSettings.ts';
import { type Footers, type ListedSlide, readColors, readFooters, readHead, type SlideHead } from './slideHeads.ts';
import { macrosOfPresentation } from './storage.ts';
import type { TextWriter } from './TextWriter.ts';
import { TextStyles } from './textStyles.ts';
import { colorMap, themeOf } from './theme.ts';
import { readShowing } from './transition.ts';
import { readView } from './viewSettings.ts';

const presentationName = '/ppt/presentation.xml';
const notesMasterName = '/ppt/notesMasters/notesMaster1.xml';
const handoutMasterName = '/ppt/handoutMasters/handoutMaster1.xml';
/**
 * The standard keeps numbers from 2,147,483,648 upwards for masters and layouts, which share one
 * row of numbers. Those of slides start at 256 and must stay below it.
 */
const firstMasterId = 2_147_483_648;
const firstSlideId = 256;
/** What the slides are for, by the number of their size. */
const sizeTypes = ['screen4x3', 'letter', 'A4', '35mm', 'overhead', 'banner'];
/**
 * Stands in where neither a page nor its masters bring colors. The order is that of the slots in a
 * color record.
 */
const plainColors = ['FFFFFF', '000000', '808080', '000000', 'BBE0E3', '333399', '009999', '99CC00'];

/** Writes an older presentation as a package of the open standard. */
export class PresentationWriter {
  private readonly deck: Deck;
  private readonly links: PartLinks;
  /**
   * Keyed by the number of the main master and the colors used with it. The order of insertion
   * counts: save lists the masters in it, and notesStyles takes the first.
   */
  private readonly masters = new Map<string, Master>();
  private readonly slide: Frame;
  private readonly notes: Frame;
  /**
   * This and the next are persist numbers, which go straight to file.get, unlike the slide numbers
   * by which slides name their masters and notes.
   */
  private readonly notesMasterId: number;
  private readonly handoutMasterId: number;
  private readonly firstNumber: number;
  private readonly sizeType: string | undefined;
  private readonly omitsOnTitles: boolean;
  private readonly isRightToLeft: boolean;
  private readonly comments = new NewComments();
  /**
   * Set by writeNotes and read by save once the slides are through.
   */
  private hasNotes = false;

  constructor(file: PresentationFile, log: (line: string) => void, keepsMacros: boolean) {
    this.deck = new Deck(file, log);
    this.links = this.deck.target.linksOf(presentationName);
    if (keepsMacros) takeMacros(macrosOfPresentation(file), this.deck.target, this.links);
    const reader = file.document.child(Rec.documentAtom)?.reader();
    // Each call moves the shared reader on by two numbers, so the slide size has to be read before
    // that of the notes. A stored zero falls back to 5760 by 4320, just as a missing record does.
    const size = (): Frame => ({ x: 0, y: 0, cx: emuOf(reader?.i32() || 5760), cy: emuOf(reader?.i32() || 4320) });
    this.slide = size();
    this.notes = size();
    // The two sizes took 16 bytes, so skipping 8 lands on byte 24, where findListed of
    // PresentationFile reads the same number.
    this.notesMasterId = reader?.skip(8).u32() ?? 0;
    this.handoutMasterId = reader?.u32() ?? 0;
    this.firstNumber = reader?.u16() ?? 1;
    // Number 0 is also what a changed size may be left with, so it counts only for pages of 4 to
    // 3: 5760 × 3 equals 4320 × 4 and gives screen4x3, while a wide page with number 0 gets no
    // type. The -1 of a missing record and numbers past the list give none either.
    const sizeType = reader?.u16() ?? -1;
    // Some programs change the size and not its number.
    this.sizeType = sizeType > 0 || this.slide.cx * 3 === this.slide.cy * 4 ? sizeTypes[sizeType] : undefined;
    this.omitsOnTitles = (reader?.skip(1).u8() ?? 0) > 0;
    this.isRightToLeft = (reader?.u8() ?? 0) > 0;
  }

  save(): Uint8Array {
    const { deck, links } = this;
    const { target } = deck;
    // Masters without slides are still worth a file; that case is dealt with after the slides.
    if (deck.slides.length === 0 && deck.masters.length === 0) throw new DamagedFileError('the presentation is empty');
    const slides = deck.slides.map((slide, index) => {
      this.writeSlide(slide, index);
      return xml('p:sldId', {
        id: firstSlideId + index,
        'r:id': links.relate(Types.slide.relationType, slideName(index)),
      });
    });
    // No slide has asked for a master, yet the package needs one with a layout. The first main
    // master is treated as if a slide used it.
    if (this.masters.size === 0) {
      const first = deck.masters.find(({ persistId }) => deck.file.get(persistId)?.type === Rec.mainMaster);
      if (!first) throw new DamagedFileError('the presentation has neither slides nor masters');
      // The masterId is replaced by the master's own slide number, since masterFor looks masters
      // up by that number and would otherwise not come back to this one.
      const head = { ...readHead(deck.file.get(first.persistId)!), masterId: first.slideId };
      this.masterFor(head, undefined).master.layoutFor(head, undefined);
    }
    // One counter serves masters and their layouts. If the first master asks for three numbers
    // while saving, it has 2,147,483,648, its layouts the next three, and the second master gets
    // 2,147,483,652.
    let id = firstMasterId;
    const masters = [...this.masters.values()].map((master) => {
      const element = xml('p:sldMasterId', {
        id: id++,
        'r:id': links.relate(Types.slideMaster.relationType, master.name),
      });
      // Must follow the element above, which takes the master's number before the layouts draw
      // theirs.
      master.save(() => id++);
      return element;
    });
    // Notes pages already point to this name, so the part has to be written whenever one of them
    // was.
    const notesMaster = this.hasNotes ? links.relate(Types.notesMaster.relationType, notesMasterName) : undefined;
    if (notesMaster) {
      const write = (texts: TextWriter): XmlElement => xml('p:notesStyle', {}, texts.fullLevels(TextKind.notes));
      this.writePaperMaster('p:notesMaster', this.notesMasterId, notesMasterName, write);
    }
    // Checking the type also covers a number of 0 or one that leads to another kind of record.
    const hasHandouts = deck.file.get(this.handoutMasterId)?.type === Rec.handout;
    const handoutMaster = hasHandouts ? links.relate(Types.handoutMaster.relationType, handoutMasterName) : undefined;
    if (handoutMaster) this.writePaperMaster('p:handoutMaster', this.handoutMasterId, handoutMasterName);
    this.comments.finish(links);
    const { document } = deck.file;
    const styles = new TextStyles(document.child(Rec.environment)?.children ?? []);
    const shows = readNamedShows(document);
    const settings = readShowSettings(document, shows);
    if (settings) links.add(Types.presentationProperties, () => xml('p:presentationPr', {}, settings));
    const view = readView(document);
    if (view) links.add(Types.viewProperties, () => view);
    // The standard fixes the order of these children, so a new one has to go in at its place and
    // not simply at the end.
    const root = xml(
      'p:presentation',
      { firstSlideNum: this.firstNumber, rtl: this.isRightToLeft ? 1 : undefined },
      xml('p:sldMasterIdLst', {}, masters),
      notesMaster ? xml('p:notesMasterIdLst', {}, xml('p:notesMasterId', { 'r:id': notesMaster })) : undefined,
      handoutMaster ? xml('p:handoutMasterIdLst', {}, xml('p:handoutMasterId', { 'r:id': handoutMaster })) : undefined,
      slides.length > 0 ? xml('p:sldIdLst', {}, slides) : undefined,
      xml('p:sldSz', { cx: this.slide.cx, cy: this.slide.cy, type: this.sizeType }),
      xml('p:notesSz', { cx: this.notes.cx, cy: this.notes.cy }),
      shows.length > 0
        ? xml(
            'p:custShowLst',
            {},
            shows.map((show, id) => this.showElement(show, id)),
          )
        : undefined,
      xml('p:defaultTextStyle', {}, deck.texts(styles, links).fullLevels(TextKind.other)),
      verifierOf(passwordToChange(deck.file)),
    );
    target.addXml(presentationName, Types.presentation.contentType, root);
    target.linksOf('/').relate(Types.presentation.relationType, presentationName);
    takeSummary(deck.file.container, target);
    return target.save();
  }

  /**
   * A show names its slides by slide number, while parts are named by position, hence the search.
   * Slides that are no longer in the deck drop out of the show.
   */
  private showElement({ name, slides }: NamedShow, id: number): XmlElement {
    const { deck, links } = this;
    const shown = slides.flatMap((slide) => {
      const index = deck.slides.findIndex(({ slideId }) => slideId === slide);
      return index < 0 ? [] : xml('p:sld', { 'r:id': links.relate(Types.slide.relationType, slideName(index)) });
    });
    return xml('p:custShow', { name, id }, xml('p:sldLst', {}, shown));
  }

  /**
   * Goes from the slide number that other pages refer to, over the list of masters, to the persist
   * number that finds the record.
   */
  private pageWithId(id: number): OfficeRecord | undefined {
    const listed = this.deck.masters.find(({ slideId }) => slideId === id);
    return listed && this.deck.file.get(listed.persistId);
  }

  /** The master of a slide, and the one for titles that may stand between them. */
  private masterFor(
    head: SlideHead,
    own: readonly string[] | undefined,
  ): { master: Master; titleMaster: OfficeRecord | undefined } {
    const { deck } = this;
    // A slide may point to a title master, which is a record of the slide type and in turn points
    // to the main one. The chain is then slide, title master, main master; otherwise the first
    // step already gives the main master.
    const direct = this.pageWithId(head.masterId);
    const titleMaster = direct?.type === Rec.slide ? direct : undefined;
    const mainId = titleMaster ? readHead(titleMaster).masterId : head.masterId;
    const main =
      this.pageWithId(mainId) ??
      deck.masters.map(({ persistId }) => deck.file.get(persistId)).find((record) => record?.type === Rec.mainMaster);
    if (!main) throw new DamagedFileError('the presentation has no master');
    // The nearest colors win: those of the slide, then the title master, the main master and the
    // plain ones.
    const colors = own ?? readColors(titleMaster) ?? readColors(main) ?? plainColors;
    // Colors are part of the key because a written master carries one set of them. Two slides that
    // follow the main master share an entry; a third with colors of its own gets a second Master
    // made from the same record.
    const key = `${mainId} ${colors.join()}`;
    let master = this.masters.get(key);
    if (!master) this.masters.set(key, (master = new Master(deck, main, colors, this.slide)));
    return { master, titleMaster };
  }

  private writeSlide(listed: ListedSlide, index: number): void {
    const { deck } = this;
    const name = slideName(index);
    const record = deck.file.get(listed.persistId)!;
    const head = readHead(record);
    // Passing undefined lets masterFor go on to the colors of the masters.
    const { master, titleMaster } = this.masterFor(head, head.hasMasterColors ? undefined : readColors(record));
    const links = deck.target.linksOf(name);
    links.relate(Types.slideLayout.relationType, master.layoutFor(head, titleMaster));
    // A slide without a footer record of its own takes the document's, kept as instance 3;
    // instance 4 is that for paper.
    const footers = readFooters(record.child(Rec.headersFooters) ?? deck.file.document.child(Rec.headersFooters, 3));
    // With a first number of 5, the slide at index 2 shows 7.
    const fields = { ...footers.texts, number: this.firstNumber + index };
    const texts = deck.texts(master.styles, links);
    const drawing = deck.drawingOf(record);
    const page = { links, texts, drawing, outline: listed.texts, isMaster: false, fields };
    const writer = deck.shapes(page);
    // Geometry 0 is the one the omitsOnTitles flag applies to; such slides get no shapes from the
    // edges of the master.
    const isWithout = this.omitsOnTitles && head.geometry === 0;
    const source = titleMaster ? deck.drawingOf(titleMaster) : master.drawing;
    const shown = isWithout ? [] : edgesFrom(source, drawing, footers.shown);
    // Left undefined, the slide shows the background of its master.
    const background = head.hasMasterBackground ? undefined : writer.background();
    const content = deck.content(
      writer,
      background,
      shown.map((shape) => writer.shape(shape)),
    );
    const { isHidden, transition } = readShowing(record, (id) => deck.media.sound(id, links));
    // The content has to exist before writer.animations runs, because the animations refer to the
    // numbers that the shapes were given while being written.
    const root = xml(
      'p:sld',
      {
        showMasterSp: head.hasMasterShapes ? undefined : 0,
        show: isHidden ? 0 : undefined,
      },
      content,
      masterColorMap(),
      transition,
      writer.animations(record),
    );
    this.writeNotes(head.notesId, index, links);
    this.comments.add(links, readComments(record));
    deck.target.addXml(name, Types.slide.contentType, root);
  }

  private writeNotes(id: number, index: number, slideLinks: PartLinks): void {
    const { deck } = this;
    // A notes number of 0 means that the slide has none.
    const listed = id ? deck.notes.find(({ slideId }) => slideId === id) : undefined;
    const record = listed && deck.file.get(listed.persistId);
    if (!record) return;
    this.hasNotes = true;
    const name = deck.target.reserve(Types.notesSlide.filename);
    const links = deck.target.linksOf(name);
    // Links run both ways between slide and notes, and from the notes to a master part that save
    // writes later.
    links.relate(Types.notesMaster.relationType, notesMasterName);
    links.relate(Types.slide.relationType, slideName(index));
    slideLinks.relate(Types.notesSlide.relationType, name);
    const texts = deck.texts(this.notesStyles(), links);
    const footers = this.paperFooters();
    const fields = { ...footers.texts, number: this.firstNumber + index };
    const drawing = deck.drawingOf(record);
    const writer = deck.shapes({ links, texts, drawing, outline: listed.texts, isMaster: false, fields });
    const shown = edgesFrom(deck.drawingOf(deck.file.get(this.notesMasterId)), drawing, footers.shown);
    const content = deck.content(
      writer,
      undefined,
      shown.map((shape) => writer.shape(shape)),
    );
    const root = xml('p:notes', {}, content, masterColorMap());
    deck.target.addXml(name, Types.notesSlide.contentType, root);
  }

  /** What notes and hand-outs say at their edges. */
  private paperFooters(): Footers {
    return readFooters(this.deck.file.document.child(Rec.headersFooters, 4));
  }

  /**
   * Notes have no styles of their own here and borrow those of the first master. By the time a
   * slide writes its notes, masterFor has put at least one in the map.
   */
  private notesStyles(): TextStyles {
    const [first] = this.masters.values();
    return first?.styles ?? new TextStyles([]);
  }

  /** The master of notes or hand-outs, whose pages are paper. */
  private writePaperMaster(
    root: 'p:notesMaster' | 'p:handoutMaster',
    persistId: number,
    name: string,
    more: (texts: TextWriter) => XmlElement | undefined = () => undefined,
  ): void {
    const { deck } = this;
    const record = deck.file.get(persistId);
    const links = deck.target.linksOf(name);
    const texts = deck.texts(this.notesStyles(), links);
    const { header, footer } = this.paperFooters().texts;
    // No number is passed on, as a master stands for many pages.
    const fields = { header, footer };
    const page = { links, texts, drawing: deck.drawingOf(record), outline: [], isMaster: true, fields };
    const writer = deck.shapes(page);
    // Each paper master gets a theme part of its own, built from its colors, rather than sharing
    // that of a slide master.
    const theme = deck.target.reserve(Types.themePresentation.filename);
    const colors = readColors(record) ?? plainColors;
    deck.target.addXml(theme, Types.themePresentation.contentType, themeOf(colors, 'Arial', 'Arial'));
    links.relate(Types.themePresentation.relationType, theme);
    const type = root === 'p:notesMaster' ? Types.notesMaster : Types.handoutMaster;
    const element = xml(root, {}, deck.content(writer, writer.background()), colorMap(), more(texts));
    deck.target.addXml(name, type.contentType, element);
  }
}
