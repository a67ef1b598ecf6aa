/*
 * Writes a presentation as the tables that PresentationReader takes apart. Themes, layouts and
 * notes go out as flat lists, and masters and slides refer to them by their places there, so the
 * list that is written and the list that places are looked up in must be the same. Some values are
 * first stored in the model, such as the comments of slides and the theme places of notes masters,
 * and this has to happen before the tables that hold them are written.
 */
import { c_oMainTables as Table } from '../../common/base/codes/binary/mainTables.ts';
import { keptOf } from '../../common/base/records/keptItems.ts';
import { g_nodeAttributeEnd, g_nodeAttributeStart } from '../../common/format/base/ppty.ts';
import type { CTheme } from '../../common/format/theme/CTheme.ts';
import { ExecuteNoHistory } from '../../common/history/ExecuteNoHistory.ts';
import { CBinaryFileWriter } from '../../common/shapes/binary/CBinaryFileWriter.ts';
import { type RecordForm, writeKeptChild } from '../../common/shapes/binary/DrawingRecord.ts';
import { authorsOf } from '../comments/slideComments.ts';
import type { CPresentation } from '../model/CPresentation.ts';
import { createMaster } from '../model/presentationNotes.ts';
import { commentAuthors } from './commentRecords.ts';
import { presentation as presentationRecord, StoredPresentation } from './presentationRecord.ts';
import { presentationProperties } from './showRecords.ts';
import { slideEntries } from './slideEntries.ts';
import { notesMaster, notesPage, slide, slideLayout, slideMaster } from './slideRecords.ts';
import { viewProperties } from './viewRecords.ts';

/** Writes a presentation as its main tables. */
export class PresentationWriter {
  private readonly writer = new CBinaryFileWriter();

  constructor(private readonly presentation: CPresentation) {}

  write(): Uint8Array {
    const write = (): unknown => this.writer.WriteDocument3(this.presentation, false, null, () => this.writeTables());
    // Writing also sets values in the model, and these are no changes for the history.
    return ExecuteNoHistory(write, null, []) as Uint8Array;
  }

  /**
   * Every value gets a record of its own with the same type, which the reader then meets as so
   * many tables. An empty list writes nothing.
   */
  private writeAll<T>(type: number, values: readonly T[], form: RecordForm<T>): void {
    for (const value of values) this.writer.WriteRecord1(type, value, () => form.write(this.writer, value));
  }

  /**
   * The counterpart of readPlace in the reader: null writes just the two marks, which are read as
   * −1.
   */
  private writePlace(place: number | null): void {
    const { writer } = this;
    writer.WriteUChar(g_nodeAttributeStart);
    if (place !== null) writer._WriteInt1(0, place);
    writer.WriteUChar(g_nodeAttributeEnd);
  }

  private writeTables(): void {
    const { writer, presentation } = this;
    const { Slides, slideMasters } = presentation;
    // Slides without notes to write leave no gap: if only the slides at 0 and 2 have some, those
    // of slide 2 stand at place 1.
    const notes = Slides.flatMap((one) => one.writtenNotes ?? []);
    // Where there are neither notes masters nor notes, this is empty and no such table is written.
    const notesMasters = presentation.notesMasters.length
      ? presentation.notesMasters
      : // Others have copied a slide with the first notes: the master of these isn't known here.
        notes.slice(0, 1).map(({ Master }) => Master ?? createMaster(presentation));
    writer.tableStylesGuides = presentation.tableStyleGuids;
    // What the reader kept unchanged, table styles among it, goes back as it was.
    for (const table of keptOf(presentation)) writeKeptChild(writer, table);
    const { properties, CommentAuthors } = presentation;
    // Has to come before writecomments is read below for the authors.
    for (const one of Slides) one.storeComments(CommentAuthors);
    if (properties) this.writeAll(Table.PresProps, [properties], presentationProperties);
    if (presentation.viewProperties) this.writeAll(Table.ViewProps, [presentation.viewProperties], viewProperties);
    const speaking = authorsOf(
      Slides.flatMap(({ writecomments }) => writecomments),
      CommentAuthors,
    );
    const authors = { members: speaking, kept: CommentAuthors.kept };
    if (speaking.length) this.writeAll(Table.CommentAuthors, [authors], commentAuthors);
    this.writeAll(Table.Presentation, [StoredPresentation.of(presentation)], presentationRecord);
    const themes: CTheme[] = [];
    // The answer of push is the new length, so one less is the place: 0 for the first theme, 1 for
    // the second. A theme that two masters share is written twice, once for each.
    const themeOf = (theme: CTheme | null): number | null => (theme ? themes.push(theme) - 1 : null);
    const themePlaces = slideMasters.map(({ Theme }) => themeOf(Theme));
    const notesThemes = notesMasters.map(({ Theme }) => themeOf(Theme));
    for (const theme of themes) writer.WriteTheme(theme);
    // The layouts of all masters in one row: if the first master has 3, the first layout of the
    // second stands at place 3.
    const layouts = slideMasters.flatMap(({ sldLayoutLst }) => sldLayoutLst);
    this.writeAll(Table.SlideLayouts, layouts, slideLayout);
    this.writeAll(Table.SlideMasters, slideMasters, slideMaster);
    // Written for every master, even one without a theme or layouts, since the reader matches
    // infos and masters by counting.
    for (const [index, { sldLayoutLst }] of slideMasters.entries()) {
      writer.WriteRecord1(Table.MasterInfo, sldLayoutLst, (own) => {
        this.writePlace(themePlaces[index] ?? null);
        writer.WriteULong(own.length);
        for (const layout of own) writer.WriteRecord1(0, layout, () => this.writePlace(layouts.indexOf(layout)));
      });
    }
    for (const [index, master] of notesMasters.entries()) {
      // The place is part of the master's own record, unlike that of a slide master, and so must
      // be set before the record is written.
      master.themePlace = notesThemes[index] ?? null;
      this.writeAll(Table.NotesMasters, [master], notesMaster);
    }
    this.writeAll(Table.NotesSlides, notes, notesPage);
    this.writeAll(Table.Slides, Slides, slide);
    // One entry for each slide, in their order. A slide without a layout or notes keeps null, so
    // that it is not taken for place 0.
    const entries = Slides.map((one) => ({
      layout: one.Layout && layouts.indexOf(one.Layout),
      notes: one.writtenNotes && notes.indexOf(one.writtenNotes),
      id: one.fileId,
      link: one.linkPlace,
    }));
    // Stands behind the slides, because the reader takes the start of this table for their end.
    this.writeAll(Table.SlideInfo, [{ entries }], slideEntries);
    if (presentation.macros)
      writer.WriteRecord1(Table.Macros, presentation.macros, (text) => writer.WriteXmlString(text));
    presentation.information.write(Table, (type, content) =>
      writer.WriteRecord1(type, content, (bytes) => writer.WriteBuffer(bytes)),
    );
  }
}
