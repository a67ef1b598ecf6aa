import { c_oSerParType, c_oSerTableTypes as Table } from '../../common/base/codes/documentBinary.ts';
import { setEvenAndOddHeaders } from '../../common/base/globals.ts';
import { unpack } from '../../common/base/memory/binaryEnvelope.ts';
import type { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { items } from '../../common/base/memory/itemFraming.ts';
import { ExecuteNoHistory } from '../../common/history/ExecuteNoHistory.ts';
import { pptx_content_loader } from '../../common/shapes/binary/pptx_content_loader.ts';
import type { CDocument } from '../document/CDocument.ts';
import { CStyles } from '../styles/CStyles.ts';
import { readCommentsTable } from './commentsTable.ts';
import { DocReadResult } from './DocReadResult.ts';
import { DocumentTableReader } from './documentTable.ts';
import { readHeadersTable, readNotesTable } from './furnitureTables.ts';
import type { ItemInput } from './ItemList.ts';
import { readNumberingTable } from './numberingTable.ts';
import { readOtherTable } from './otherTable.ts';
import { sectionItems } from './sectionItems.ts';
import { readSettingsTable } from './settingsTable.ts';
import { readStyleTable } from './styleTable.ts';

export const documentSignature = 'DOCY';

/** The input is no binary of a text document. */
export class UnknownBinaryError extends Error {}

/** What the editor shows or changes nothing of. */
const keptTables = [Table.Glossary, Table.DocumentComments, Table.PackageParts];

/** Reads the binary of a text document into a document. */
export class BinaryFileReader {
  readonly Document: CDocument;
  readonly oReadResult: DocReadResult;
  /** The names of all pictures that were read. */
  readonly ImageMap: Record<string, boolean> = {};

  constructor(document: CDocument) {
    this.Document = document;
    this.oReadResult = new DocReadResult(document);
  }

  getbase64DecodedData(bytes: Uint8Array): FT_Stream2 {
    const stream = unpack(documentSignature, bytes);
    if (!stream) throw new UnknownBinaryError('the input is no binary of a text document');
    return stream;
  }

  /** Opens the binary in the place of what the document had. Opening is nothing that could be undone. */
  Read(bytes: Uint8Array): void {
    const stream = this.getbase64DecodedData(bytes);
    pptx_content_loader.Clear();
    pptx_content_loader.ImageMapChecker = this.ImageMap;
    ExecuteNoHistory(() => this.readTables(stream), this, [], true);
  }

  /** The tables stand in the order in which they were written, and are read in that in which they need each other. */
  private readTables(stream: FT_Stream2): void {
    const { Document: document, oReadResult: result } = this;
    const input: ItemInput = { stream, result };
    const places = new Map<number, { start: number; length: number }>();
    items.read(stream, stream.GetLong(), (table, length) => places.set(table, { start: stream.cur, length }));
    const read = (table: number, work: (length: number) => void): void => {
      const place = places.get(table);
      if (!place) return;
      stream.Seek2(place.start);
      work(place.length);
    };

    document.keptTables = new Map(
      keptTables.flatMap((table) => {
        const place = places.get(table);
        return place ? [[table, stream.data.slice(place.start, place.start + place.length)] as const] : [];
      }),
    );
    for (const [table, { start }] of places) {
      stream.Seek2(start);
      document.information.read(Table, table, stream);
    }
    read(Table.Other, (length) => readOtherTable(input, length, document));
    read(Table.Settings, (length) => readSettingsTable(input, length, document));
    const styles = new CStyles(false);
    read(Table.Style, (length) => {
      for (const { style } of readStyleTable(input, length)) styles.Add(style);
    });
    styles.UpdateDefaultsDependingOnCompatibility(document.GetCompatibilityMode());
    styles.SetDocumentDefaults(result.DefpPr, result.DefrPr);
    styles.AddMissingStyles();
    document.Styles = styles;
    styles.OnEndDocumentLoad(document);
    read(Table.Numbering, (length) => readNumberingTable(input, length, document.Numbering));
    styles.Check_StyleNumberingOnLoad(document.Numbering);

    read(Table.Comments, (length) => readCommentsTable(input, length, document.Comments));
    const flow = new DocumentTableReader(input);
    const readFlow = flow.readBlocks.bind(flow);
    read(Table.Footnotes, (length) => readNotesTable(input, length, document, true, readFlow));
    read(Table.Endnotes, (length) => readNotesTable(input, length, document, false, readFlow));
    read(Table.HdrFtr, (length) => readHeadersTable(input, length, document, readFlow));
    read(Table.Document, (length) => {
      document.TakeContent(flow.readBlocks(length, document));
      stream.Seek2(places.get(Table.Document)!.start);
      items.read(stream, length, (item, size) => {
        if (item === c_oSerParType.sectPr) sectionItems.read(input, size, document.SectPr);
      });
    });
    result.resolveNumbers();
    setEvenAndOddHeaders(result.EvenAndOddHeaders);
    document.Comments.UpdateAll();
    document.SectionsInfo.SetNeedUpdate();
  }
}
