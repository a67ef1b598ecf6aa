/*
 * Puts a whole document into one memory, table after table, and packs that with the signature of
 * the format. The tables share one ItemOutput, so what the text leaves in saveParams, such as
 * headers, notes and placeholders, is there for the tables behind it; this fixes the order of the
 * calls. The work is a generator that can pause between the blocks of the text, and GetResult runs
 * it to its end at once. One instance serves one save, because saveParams fills on the way and is
 * not emptied.
 */
import { c_oSerParType, c_oSerTableTypes as Table } from '../../common/base/codes/binary/documentBinary.ts';
import { pack } from '../../common/base/memory/binaryEnvelope.ts';
import { CMemory } from '../../common/base/memory/CMemory.ts';
import { closeItem, items } from '../../common/base/memory/itemFraming.ts';
import { finish, type Steps } from '../../common/base/steps.ts';
import { numberJoined } from '../../common/shapes/binary/drawingNumbers.ts';
import type { CDocument } from '../document/CDocument.ts';
import { documentSignature } from './BinaryFileReader.ts';
import { backgroundItems } from './backgroundItems.ts';
import { writeCommentsTable } from './commentsTable.ts';
import { DocSaveParams } from './DocSaveParams.ts';
import { DocumentTableWriter } from './DocumentTableWriter.ts';
import { roleItems } from './formItems.ts';
import { writeHeadersTable, writeNotesTable } from './furnitureTables.ts';
import { writeGlossary } from './glossary.ts';
import type { ItemOutput } from './ItemList.ts';
import { isListWritten, writeNumberingTable } from './numberingTable.ts';
import { writeOtherTable } from './otherTable.ts';
import { writeSettingsTable } from './settingsTable.ts';
import { writeStyleTable } from './styleTable.ts';

/** Writes a document as the binary from which the editor opens it, and the converter makes files. */
export class BinaryFileWriter {
  readonly Document: CDocument;
  readonly memory: CMemory;
  readonly saveParams: DocSaveParams;

  constructor(document: CDocument, memory = new CMemory()) {
    this.Document = document;
    this.memory = memory;
    this.saveParams = DocSaveParams.ofFile(document);
    this.saveParams.hasLayout = true;
    this.saveParams.leftBookmarks = document.GetBookmarksManager().getLeftBehind();
  }

  GetResult(): Uint8Array {
    return finish(this.steps());
  }

  /** The same by and by. */
  *steps(): Steps<Uint8Array> {
    this.memory.pos = 0;
    yield* this.writeTables();
    return pack(documentSignature, this.memory);
  }

  /** Headers and notes come behind the text, which refers to them: only then are they known. */
  private *writeTables(): Steps {
    const { Document: document, memory, saveParams: params } = this;
    // Comes before the text, because drawings are written as part of it. Those without a
    // GraphicObj drop out of the list.
    numberJoined(document.GetAllDrawingObjects([]).flatMap(({ GraphicObj }) => GraphicObj ?? []));
    const out: ItemOutput = { memory, params };
    const flow = new DocumentTableWriter(out);
    // Bound, because the tables below call it as a bare function and writeBlocks needs its this.
    const writeFlow = flow.writeBlocks.bind(flow);
    memory.WriteLong(0);
    // The place right behind the long, which closeItem takes at the end as it takes the marks of
    // items.open.
    const start = memory.pos;
    const table = (type: number, write: () => void): void => {
      const mark = items.open(memory, type);
      write();
      closeItem(memory, mark);
    };
    // Opened by hand, since the callback of table could not yield between the blocks.
    const text = items.open(memory, Table.Document);
    yield* flow.steps(document.Content);
    // This section stands in no paragraph, so its headers follow those that the text has put into
    // the shared lists.
    table(c_oSerParType.sectPr, () => flow.writeSection(document.SectPr));
    const { Background, macros } = document;
    if (Background) table(c_oSerParType.Background, () => backgroundItems.write(out, Background));
    if (macros) table(c_oSerParType.JsaProject, () => memory.WriteXmlString(macros));
    closeItem(memory, text);
    table(Table.HdrFtr, () => writeHeadersTable(out, writeFlow));
    table(Table.Footnotes, () => writeNotesTable(out, document, true, writeFlow));
    table(Table.Endnotes, () => writeNotesTable(out, document, false, writeFlow));
    // isListWritten judges by params, which text, headers and notes have had their chance to fill
    // by now.
    table(Table.Numbering, () => writeNumberingTable(out, document.Numbering, isListWritten(params, document.Styles)));
    table(Table.Comments, () => writeCommentsTable(out, document.Comments));
    if (document.Styles) table(Table.Style, () => writeStyleTable(out, document.Styles!));
    table(Table.Other, () => writeOtherTable(out, document));
    table(Table.Settings, () => writeSettingsTable(out, document));
    const roles = document.VelformDocument.describeRoles();
    if (roles.length) table(Table.FormRoles, () => roleItems.write(out, { roles }));
    document.information.write(Table, (type, bytes) => table(type, () => memory.WriteBuffer(bytes, 0, bytes.length)));
    const tableOf = (type: number, kept: Uint8Array | null): void => {
      if (kept) table(type, () => memory.WriteBuffer(kept, 0, kept.length));
    };
    // Needs the placeholders that controls have named, so it follows text, headers and notes.
    tableOf(Table.Glossary, writeGlossary(document, params.placeholders));
    // Package parts go through the manager of the bound data first. A kept glossary is passed
    // over, because the line above is in charge of that table.
    for (const [type, kept] of document.keptTables) {
      if (type === Table.PackageParts) tableOf(type, document.boundData.manager.writeParts(kept));
      else if (type !== Table.Glossary) tableOf(type, kept);
    }
    closeItem(memory, start);
  }
}
