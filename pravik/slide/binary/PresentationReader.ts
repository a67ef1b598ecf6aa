/*
 * Turns the bytes of a presentation into its model, table by table. A first pass looks ahead for
 * the table that says which layout and notes each slide has. The main pass then reads the tables
 * in the order of the file into the presentation and into private lists of themes, layouts and
 * notes, and join links these by their places at the end. The work pauses between tables, so that
 * a caller can follow it with unread and slideCount or show the first slide early through
 * joinFirst. The lists are not emptied between binaries, so each binary needs a reader of its own.
 */
import { c_oMainTables as Table } from '../../common/base/codes/binary/mainTables.ts';
import { unpack } from '../../common/base/memory/binaryEnvelope.ts';
import { FileStream } from '../../common/base/memory/FT_Stream2.ts';
import { finish, type Steps } from '../../common/base/steps.ts';
import { emuPerMM } from '../../common/base/units.ts';
import type { CTheme } from '../../common/format/theme/CTheme.ts';
import { usableFont } from '../../common/format/theme/FontScheme.ts';
import { BinaryPPTYLoader } from '../../common/shapes/binary/BinaryPPTYLoader.ts';
import { keepChild, recordEnd } from '../../common/shapes/binary/DrawingRecord.ts';
import type { CNotes } from '../model/CNotes.ts';
import type { CPresentation } from '../model/CPresentation.ts';
import type { SlideLayout } from '../model/SlideLayout.ts';
import { commentAuthors } from './commentRecords.ts';
import { addKnownTableStyle, usualTableStyle } from './knownTableStyles.ts';
import { presentation as presentationRecord } from './presentationRecord.ts';
import { presentationProperties } from './showRecords.ts';
import { type SlideEntry, slideEntries } from './slideEntries.ts';
import { notesMaster, notesPage, slide, slideLayout, slideMaster } from './slideRecords.ts';
import { readTableStyles } from './tableStyles.ts';
import { viewProperties } from './viewRecords.ts';

/** Reads the main tables of a binary into a presentation. */
export class PresentationReader {
  /** The names of all pictures. */
  readonly ImageMap: Record<string, boolean> = {};
  /**
   * Holds the one stream that all record forms read from. Its cursor is shared, so whoever reads a
   * table must leave it exactly behind that table.
   */
  private readonly loader = new BinaryPPTYLoader();
  /**
   * Other tables refer to themes, layouts and notes by their places in these lists, so they have
   * to keep the order of the file.
   */
  private readonly themes: CTheme[] = [];
  private readonly layouts: SlideLayout[] = [];
  private readonly notes: CNotes[] = [];
  private entries: readonly SlideEntry[] = [];
  /** Where the slides end. */
  private end = 0;

  constructor(private readonly presentation: CPresentation) {
    this.loader.presentation = presentation;
    // The same object and not a copy: what the loader puts down shows up in ImageMap.
    this.loader.ImageMapChecker = this.ImageMap;
    this.loader.addKnownTableStyle = (guid) => addKnownTableStyle(presentation, guid);
  }

  Read(bytes: Uint8Array): void {
    finish(this.readInSteps(bytes));
  }

  /** Bytes of slides that are still to be read. */
  get unread(): number {
    // Measured to the start of the slide info table: with that at 5000 and the cursor at 1200,
    // 3800 bytes are left. Behind that start the number is below zero.
    return this.end - this.loader.stream.cur;
  }

  /**
   * Known from the first pass, before a single slide is read.
   */
  get slideCount(): number {
    return this.entries.length;
  }

  /** Puts together what the first slide shows, so that people see it before the others are read. */
  joinFirst(): void {
    const { presentation, layouts, entries } = this;
    const [first] = presentation.Slides;
    // Only layouts that were read so far can be found. That does no lasting harm, since join sets
    // the layout of every slide again.
    if (first) first.Layout = this.layoutOf(entries[0]);
    for (const one of [...presentation.slideMasters, ...layouts]) one.presentation = presentation;
  }

  private layoutOf(entry: SlideEntry | undefined): SlideLayout | null {
    // A missing entry or layout becomes place −1, which the list does not have, and so falls to
    // the first layout of the first master. The answer is null only if that is missing too.
    return this.layouts[entry?.layout ?? -1] ?? this.presentation.slideMasters[0]?.sldLayoutLst[0] ?? null;
  }

  /** Which layouts and notes the slides have stands behind them. */
  private readEntries(): void {
    const { stream } = this.loader;
    const start = stream.cur;
    while (stream.cur < stream.size) {
      // Taken ahead of the type byte, so that the end of the slides is the very start of this
      // table.
      const { cur } = stream;
      if (stream.GetUChar() === Table.SlideInfo) {
        this.end = cur;
        ({ entries: this.entries } = slideEntries.read(this.loader));
      } else stream.SkipRecord();
    }
    // The main pass starts from here again, and there skips the slide info that is already read.
    stream.Seek2(start);
  }

  /** Reads a binary with a pause behind every slide. */
  *readInSteps(bytes: Uint8Array): Steps {
    const body = unpack('PPTY', bytes);
    // Thrown before anything was read into the presentation.
    if (!body) throw new Error('The binary holds no presentation');
    const stream = new FileStream();
    stream.FromStream(body);
    this.loader.stream = stream;
    const { presentation } = this;
    // A master info does not say whose it is: the first belongs to the first master, the second to
    // the second, and so on.
    let masterCount = 0;
    // Has to come before the main loop, because unread, slideCount and joinFirst need its results
    // while slides are still being read.
    this.readEntries();
    while (stream.cur < stream.size) {
      const type = stream.GetUChar();
      switch (type) {
        case Table.Presentation:
          this.readPresentation();
          break;
        case Table.Themes: {
          // A theme is read with its type.
          stream.Seek2(stream.cur - 1);
          const theme = this.loader.ReadTheme();
          if (theme) this.themes.push(theme);
          break;
        }
        case Table.SlideLayouts:
          this.layouts.push(slideLayout.read(this.loader)!);
          break;
        case Table.SlideMasters:
          presentation.slideMasters.push(slideMaster.read(this.loader)!);
          break;
        case Table.MasterInfo:
          this.readMasterInfo(masterCount++);
          break;
        case Table.NotesMasters:
          presentation.notesMasters.push(notesMaster.read(this.loader)!);
          break;
        case Table.NotesSlides:
          this.notes.push(notesPage.read(this.loader)!);
          break;
        case Table.Slides:
          presentation.insertSlide(presentation.Slides.length, slide.read(this.loader)!);
          break;
        case Table.SlideInfo:
          stream.SkipRecord();
          break;
        case Table.TableStyles: {
          // Table styles are taken twice from the same start: once kept as they are, for the
          // writer to put back, and once read for use.
          const start = stream.cur;
          keepChild(stream, presentation, type);
          stream.Seek2(start);
          readTableStyles(this.loader, presentation);
          break;
        }
        case Table.PresProps:
          presentation.properties = presentationProperties.read(this.loader);
          break;
        case Table.ViewProps:
          presentation.viewProperties = viewProperties.read(this.loader);
          break;
        case Table.CommentAuthors: {
          const { members, kept } = commentAuthors.read(this.loader);
          presentation.CommentAuthors = Object.assign(members, { kept });
          break;
        }
        case Table.Macros: {
          // This leaves the cursor at the first byte of the content, so that everything from there
          // to the end is the text, in UTF-8.
          const end = recordEnd(stream);
          presentation.macros = new TextDecoder().decode(stream.data.subarray(stream.cur, end));
          stream.Seek2(end);
          break;
        }
        case Table.Core:
        case Table.App:
        case Table.CustomProperties: {
          const end = recordEnd(stream);
          presentation.information.read(Table, type, stream);
          // The cursor goes to the end of the record, however much of it was read.
          stream.Seek2(end);
          break;
        }
        default:
          // A table of a type not handled above is kept whole, and the writer puts it back.
          keepChild(stream, presentation, type);
      }
      // The pause comes behind tables of every type, so the number of steps is not the number of
      // slides.
      yield;
    }
    // Stands behind the loop so that a default read from the file, wherever its table stood, goes
    // first.
    presentation.DefaultTableStyleId ??= this.loader.findTableStyle(usualTableStyle) ?? null;
    this.join();
  }

  private readPresentation(): void {
    const { presentation } = this;
    const stored = presentationRecord.read(this.loader);
    presentation.pres = stored;
    // The file measures in EMU and the model in millimetres: 9,144,000 EMU make 254 mm.
    presentation.Width = stored.SlideSize.cx / emuPerMM;
    presentation.Height = stored.SlideSize.cy / emuPerMM;
  }

  /** Which theme and which layouts a master has. */
  private readMasterInfo(index: number): void {
    const { loader, themes, layouts } = this;
    const { stream } = loader;
    const master = this.presentation.slideMasters[index];
    const end = recordEnd(stream);
    // The block of attributes stands alone: it is read as if it were a record of its own.
    const readPlace = (): number => {
      // Behind the start mark, each attribute 0 is followed by its number. The first other byte,
      // the end mark, is consumed and stops the loop. A block without a number gives −1, which
      // finds nothing in a list.
      let found = -1;
      stream.Skip2(1);
      for (let attribute = stream.GetUChar(); attribute === 0; attribute = stream.GetUChar()) found = stream.GetLong();
      return found;
    };
    master?.setTheme(themes[readPlace()] ?? this.createTheme());
    // The end of the record stops the loop as well, whatever the count says.
    for (let count = stream.GetULong(); count > 0 && stream.cur < end; count--) {
      // Each place sits in a record of its own, whose type byte and four bytes of length are
      // passed over here.
      stream.Skip2(5);
      const layout = layouts[readPlace()];
      if (layout) master?.addToSldLayoutLstToPos(master.sldLayoutLst.length, layout);
    }
    stream.Seek2(end);
  }

  /** A few files lack the theme that their texts take fonts and colours from. */
  private createTheme(): CTheme {
    // The fonts are set on a duplicate, so that the presentation's own theme is not the one that
    // gets them.
    const theme = this.presentation.theme.createDuplicate();
    const { majorFont, minorFont } = theme.themeElements.fontScheme;
    for (const fonts of [majorFont, minorFont]) fonts.setLatin(usableFont);
    return theme;
  }

  /** Puts together what stood in tables apart. */
  private join(): void {
    const { presentation, layouts, notes, themes, entries } = this;
    // The first notes master serves all notes pages, and it alone gets its theme here.
    const [notesMasterOfAll] = presentation.notesMasters;
    notesMasterOfAll?.setTheme(themes[notesMasterOfAll.themePlace ?? -1] ?? null);
    for (const page of notes) page.Master = notesMasterOfAll ?? null;
    // Slides that were added since have no place that a link could name.
    const isEdited = entries.some(({ link }) => link !== null);
    for (const [index, one] of presentation.Slides.entries()) {
      // Entries and slides are matched by order alone.
      const entry = entries[index];
      one.Layout = this.layoutOf(entry);
      one.notes = notes[entry?.notes ?? -1] ?? null;
      one.fileId = entry?.id ?? null;
      // If no entry has a link, the slide at index 2 gets place 2. As soon as one entry has a
      // link, a slide without its own gets null.
      one.linkPlace = entry?.link ?? (isEdited ? null : index);
      // Needs the authors, whose table may stand behind the slides, and so waits until all tables
      // are read.
      one.Load_Comments(presentation.CommentAuthors);
    }
    for (const one of [...presentation.slideMasters, ...layouts, ...notes, ...presentation.notesMasters])
      one.presentation = presentation;
  }
}
