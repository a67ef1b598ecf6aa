/*
 * Reads the parts of a presentation package and writes them as numbered main tables. The slides
 * and masters are found first, and a file without a presentation root, or whose slides are all
 * unreadable, is refused; smaller losses are logged and worked around. Masters go before slides,
 * because records refer to each other by position: the layouts and the theme count gathered while
 * masters are written supply the numbers stored later.
 */
import { c_oMainTables as Table } from '#pravik/common/base/codes/binary/mainTables.ts';
import { g_nodeAttributeEnd, g_nodeAttributeStart } from '#pravik/common/format/base/ppty.ts';
import type { OpenXmlPart } from '#pravik/common/xml/package/OpenXmlPackage.ts';
import { type PartType, Types } from '#pravik/common/xml/package/partTypes.ts';
import type { Body } from '../binary/state.ts';
import { equation, equationAlignment } from '../docx/tables/equations.ts';
import { theme } from '../drawingml/theme.ts';
import { readMacros } from '../package/editorMacros.ts';
import { PartReader } from '../package/PartReader.ts';
import { DamagedFileError, PartLinks } from '../package/SourcePackage.ts';
import { XmlElement } from '../xml/XmlElement.ts';
import { commentAuthors } from './comments.ts';
import { presentation, presentationProperties } from './presentation.ts';
import { slideInfo } from './slideInfo.ts';
import { notesMaster, notesPage, slide, slideLayout, slideMaster, slideRecord } from './slides.ts';
import { limitTables, tableStyles } from './tables.ts';
import { guidesOfView, viewProperties } from './view.ts';

interface ListedPart {
  readonly part: OpenXmlPart;
  readonly id: string | undefined;
}

/** Reads a presentation with its parts into the main tables, one record for each slide, layout, master and theme. */
export class PresentationReader extends PartReader {
  readonly equation = equation;
  readonly equationAlignment = equationAlignment;
  protected override readonly told = new Set([
    'slideMaster',
    'slideLayout',
    'slide',
    'notesMaster',
    'notesSlide',
    'theme',
  ]);
  /**
   * The position here is the position of the master's record in its table, and of its entry in the
   * master info.
   */
  private readonly masters: OpenXmlPart[] = [];
  /**
   * Layouts of all masters in one series. A slide stores its layout as a position in this array.
   */
  private readonly layouts: OpenXmlPart[] = [];
  /**
   * Counts the themes written so far, so it is also the place of the next one. The slide masters'
   * themes come first, then that of the notes master.
   */
  private themeCount = 0;

  read(): void {
    const { file, main } = this;
    const root = this.readPart(main);
    if (root?.name !== 'p:presentation') throw new DamagedFileError('the file holds no presentation');
    const links = new PartLinks(file, main);
    // Follows the relationship ids of a list to parts, in the order of the list. Entries that lead
    // nowhere are counted and logged.
    const listed = (list: string, type: PartType, name: string): ListedPart[] => {
      const entries = root.child(list)?.children ?? [];
      // A part that is listed twice stands there once.
      const found = new Map<string, ListedPart>();
      let lost = 0;
      for (const entry of entries) {
        const part = links.part(entry.get('r:id') ?? '');
        if (!part) lost++;
        else if (!found.has(part.uri)) found.set(part.uri, { part, id: entry.get('id') });
      }
      if (!found.size && (lost || this.cutOff.has(root))) {
        // The list leads nowhere or is cut off: the parts may still be there.
        this.log(`the order of the ${name}s is lost`);
        // Without a usable order the parts are taken by their numbering, and ids are paired with
        // them by position, as far as there are entries.
        return file.numbered(type).map((part, index) => ({ part, id: entries[index]?.get('id') }));
      }
      if (lost) this.log(`${lost === 1 ? `a ${name} is` : `${lost} ${name}s are`} lost`);
      // A Map keeps the order of insertion, so the slides stay in order and the first entry of a
      // repeated part gives the id.
      return [...found.values()];
    };
    const slides = listed('p:sldIdLst', Types.slide, 'slide');
    // A presentation without slides is valid, but one that was cut off can't be known to be empty.
    const isEmpty = !root.child('p:sldIdLst')?.children.length && !this.cutOff.has(root);
    // Looks for the cSld tag in the raw text, with or without a prefix, so damaged XML can still
    // count as a slide.
    const isLost = ({ part }: ListedPart): boolean => !/<(\w+:)?cSld[\s>]/.test(file.read(part) ?? '');
    // One readable slide is enough to go on. An empty result also throws here when the list had
    // entries, since every() is true for an empty array.
    if (!isEmpty && slides.every(isLost)) throw new DamagedFileError('the file has lost its slides');
    // Done before any table is written, so that the record of each slide is known whichever part
    // is written first.
    for (const { part, id } of slides) file.records.set(part.uri, slideRecord(id));
    this.masters.push(...listed('p:sldMasterIdLst', Types.slideMaster, 'slide master').map(({ part }) => part));

    this.writeTable(Table.PresProps, presentationProperties, this.readRelated('presProps'));
    this.writeTable(Table.ViewProps, viewProperties, guidesOfView(this.readRelated('viewProps'), root));
    // The root was parsed earlier and other parts have been read since, so the current links are
    // set to those of the main part before its table is written.
    this.part = links;
    this.writeTable(Table.Presentation, presentation, root);
    this.writeTable(Table.CommentAuthors, commentAuthors, this.readRelated('commentAuthors'));
    this.writeTable(Table.TableStyles, tableStyles, this.readRelated('tableStyles'));
    this.writeMasters();
    const [notes] = listed('p:notesMasterIdLst', Types.notesMaster, 'notes master');
    if (notes) this.writeNotesMaster(notes.part);
    this.writeSlides(slides);
    const macros = readMacros(links);
    if (macros) this.writeItem(Table.Macros, () => this.memory.WriteBuffer(macros));
    this.writeInformation(Table);
    this.writeKeptParts(Table.PackageParts);
  }

  private writePart(type: number, body: Body, part: OpenXmlPart): void {
    // An unreadable part still gets a record, from a placeholder element. Leaving it out would
    // shift the positions of the records after it.
    this.writeTable(type, body, this.readPart(part) ?? new XmlElement('lost'));
  }

  /** Writes the theme of a master and gives its place. */
  private writeTheme(master: OpenXmlPart): number | undefined {
    const root = this.readRelated('theme', master);
    if (!root) return undefined;
    theme.encode(this, root);
    return this.themeCount++;
  }

  /** Themes and layouts come before what says which master has which. */
  private writeMasters(): void {
    const { memory, file } = this;
    const entries = this.masters.map((master) => {
      const links = new PartLinks(file, master);
      const root = this.readPart(master);
      const layouts = (root?.child('p:sldLayoutIdLst')?.children ?? []).flatMap((entry) => {
        const part = links.part(entry.get('r:id') ?? '');
        // push returns the new length, so the third layout returns 3 and gets place 2. Entries
        // that lead to no part take no place.
        return part ? [this.layouts.push(part) - 1] : [];
      });
      return { theme: this.writeTheme(master), layouts };
    });
    for (const layout of this.layouts) this.writePart(Table.SlideLayouts, slideLayout, layout);
    for (const master of this.masters) this.writePart(Table.SlideMasters, slideMaster, master);
    // Writes an attribute block that holds the place as attribute 0, or an empty block when there
    // is none.
    const writePlace = (place: number | undefined): void => {
      memory.WriteByte(g_nodeAttributeStart);
      if (place !== undefined) {
        memory.WriteByte(0);
        memory.WriteLong(place);
      }
      memory.WriteByte(g_nodeAttributeEnd);
    };
    // The entries follow the order of the masters, since PresentationWriter pairs both tables by
    // index.
    for (const { theme: place, layouts } of entries) {
      this.writeItem(Table.MasterInfo, () => {
        writePlace(place);
        memory.WriteULong(layouts.length);
        for (const layout of layouts) this.writeItem(0, () => writePlace(layout));
      });
    }
  }

  private writeNotesMaster(part: OpenXmlPart): void {
    const place = this.writeTheme(part);
    const root = this.readPart(part);
    // The notes master has no entry in the master info, so the place of its theme travels in an
    // added child, which the writer takes out again.
    if (place !== undefined) root?.add(new XmlElement('theme', { index: place }));
    this.writeTable(Table.NotesMasters, notesMaster, root);
  }

  /** The layout whose places a slide fills that has lost its own. */
  private likelyLayout(slide: OpenXmlPart): OpenXmlPart | undefined {
    if (this.layouts.length === 0) return undefined;
    this.log('a slide layout is lost');
    // A place is known by its type and idx as they are written, such as type="body",idx="1". A
    // part without places gives an empty set.
    const placesOf = (part: OpenXmlPart): Set<string> =>
      new Set(
        this.file
          .read(part)
          ?.match(/<p:ph\b[^>]*>/g)
          ?.map((place) => `${place.match(/\b(type|idx)="\w+"/g)}`),
      );
    const filled = placesOf(slide);
    const fits = this.layouts.map((layout) => {
      const places = placesOf(layout);
      const common = [...filled].filter((place) => places.has(place)).length;
      // Places that only one side has lower the score. For a slide with two places, a layout with
      // just those scores 2/4, and one with three more scores 2/7. The 1 avoids dividing zero by
      // zero.
      return common / (filled.size + places.size || 1);
    });
    // On a tie the first layout wins.
    return this.layouts[fits.indexOf(Math.max(...fits))];
  }

  private writeSlides(slides: readonly { part: OpenXmlPart; id: string | undefined }[]): void {
    const info = new XmlElement('slides');
    // Counts only slides that have notes, which makes it the position of the record in the notes
    // table.
    let notesCount = 0;
    for (const [link, { part, id }] of slides.entries()) {
      const layout = this.file.related(part, 'slideLayout') ?? this.likelyLayout(part);
      const notes = this.file.related(part, 'notesSlide');
      // Compared by uri; a layout that no master lists has no place, and the slide is then written
      // without a layout number.
      const place = layout ? this.layouts.findIndex(({ uri }) => uri === layout.uri) : -1;
      info.add(
        new XmlElement('slide', {
          id,
          layout: place < 0 ? undefined : place,
          notes: notes ? notesCount++ : undefined,
          link,
        }),
      );
      if (notes) this.writePart(Table.NotesSlides, notesPage, notes);
      const comments = this.readRelated('comments', part);
      // A lost slide becomes an empty one, so that slides and their info stay paired by index.
      const root = this.readPart(part) ?? new XmlElement('p:sld');
      limitTables(root, this.log);
      // Comments are a part of their own in the package but travel inside the slide's record.
      if (comments?.name === 'p:cmLst' && comments.children.length > 0) root.add(comments);
      this.writeTable(Table.Slides, slide, root);
    }
    this.writeTable(Table.SlideInfo, slideInfo, info);
  }
}
