import { c_oSerParType, c_oSerTableTypes as Table } from '../../common/base/codes/binary/documentBinary.ts';
import { IsCheckSymbols, setCheckSymbols, setEvenAndOddHeaders } from '../../common/base/globals.ts';
import { unpack } from '../../common/base/memory/binaryEnvelope.ts';
import { CMemory } from '../../common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { items } from '../../common/base/memory/itemFraming.ts';
import { finish, type Steps } from '../../common/base/steps.ts';
import { openLogicDocument } from '../../common/formatting/openDocument.ts';
import { ExecuteNoHistory } from '../../common/history/ExecuteNoHistory.ts';
import { pptx_content_loader } from '../../common/shapes/binary/pptx_content_loader.ts';
import type { CDocument } from '../document/CDocument.ts';
import type { CDocumentContentElementBase } from '../document/CDocumentContentElementBase.ts';
import { DocumentBackground } from '../document/DocumentBackground.ts';
import type { FormRole } from '../forms/FormDocument.ts';
import { CStyles } from '../styles/CStyles.ts';
import { defaultOfType } from '../styles/stylesRoles.ts';
import { backgroundItems } from './backgroundItems.ts';
import { readCommentsTable } from './commentsTable.ts';
import { DocReadResult } from './DocReadResult.ts';
import { DocSaveParams } from './DocSaveParams.ts';
import { DocumentTableWriter } from './DocumentTableWriter.ts';
import { DocumentTableReader } from './documentTable.ts';
import { rememberLook } from './drawingItems.ts';
import { roleItems } from './formItems.ts';
import { readHeadersTable, readNotesTable } from './furnitureTables.ts';
import { StoredGlossary } from './glossary.ts';
import type { ItemInput, ItemOutput } from './ItemList.ts';
import { readNumberingTable } from './numberingTable.ts';
import { readOtherTable } from './otherTable.ts';
import { sectionItems } from './sectionItems.ts';
import { readSettingsTable } from './settingsTable.ts';
import { readStyleTable } from './styleTable.ts';
import type { OpenTable } from './textTables.ts';

export const documentSignature = 'DOCY';

/** The input is no binary of a text document. */
export class UnknownBinaryError extends Error {}

/** What the editor shows or changes nothing of. */
const keptTables = [Table.Glossary, Table.DocumentComments, Table.PackageParts];

/** Whether items fill a list to its end: one that was cut off would open as a document without its text. */
function isFilled(stream: FT_Stream2, length: number): boolean {
  const start = stream.cur;
  let end = start;
  const take = (_item: number, size: number): void => {
    end = stream.cur + size;
  };
  items.read(stream, length, take, take);
  stream.Seek2(start);
  return end === start + length;
}

/** Reads the binary of a text document into a document. */
export class BinaryFileReader {
  readonly Document: CDocument;
  readonly oReadResult: DocReadResult;
  /** The names of all pictures that were read. */
  readonly ImageMap: Record<string, boolean> = {};
  /** The blocks of the text that have been read so far. What they refer to is there before them. */
  readonly blocks: CDocumentContentElementBase[] = [];
  private flow: DocumentTableReader | null = null;
  private text: { stream: FT_Stream2; start: number; length: number } | null = null;

  /** With `hasTableStyles` false the built-in styles of tables are left to whoever opens the document. */
  constructor(
    document: CDocument,
    private readonly hasTableStyles = true,
  ) {
    this.Document = document;
    this.oReadResult = new DocReadResult(document);
  }

  /** The table of the text whose rows are being read. */
  get openTable(): OpenTable | null {
    const { openTable = null } = this.flow ?? {};
    return openTable?.table.Parent === this.Document ? openTable : null;
  }

  /** How much of the text is still to be read: 1 for all, 0 for nothing. */
  get unread(): number {
    if (!this.text) return 1;
    const { stream, start, length } = this.text;
    return 1 - (stream.cur - start) / length;
  }

  getbase64DecodedData(bytes: Uint8Array): FT_Stream2 {
    const stream = unpack(documentSignature, bytes);
    if (!stream) throw new UnknownBinaryError('the input is no binary of a text document');
    return stream;
  }

  Read(bytes: Uint8Array): void {
    finish(this.readInSteps(bytes));
  }

  /** Opens the binary in the place of what the document had. Opening is nothing that could be undone. */
  *readInSteps(bytes: Uint8Array): Steps {
    const stream = this.getbase64DecodedData(bytes);
    pptx_content_loader.Clear();
    pptx_content_loader.ImageMapChecker = this.ImageMap;
    const { Document: document } = this;
    const steps = this.readTables(stream);
    const takeStep = (): boolean => {
      // What is read is nothing that somebody adds now, nor to the document that is open meanwhile.
      const documents = [document, openLogicDocument() as CDocument | null].filter((one) => one !== null);
      const own = documents.map(({ LocalTrackRevisions }) => LocalTrackRevisions);
      for (const one of documents) one.LocalTrackRevisions = false;
      try {
        return steps.next().done === true;
      } finally {
        for (const [index, one] of documents.entries()) one.LocalTrackRevisions = own[index]!;
      }
    };
    while (!ExecuteNoHistory(takeStep, this, [], true)) yield;
  }

  /** The tables stand in the order in which they were written, and are read in that in which they need each other. */
  private *readTables(stream: FT_Stream2): Steps {
    const { Document: document, oReadResult: result } = this;
    const input: ItemInput = { stream, result };
    const places = new Map<number, { start: number; length: number }>();
    const size = stream.GetLong();
    let isWhole = isFilled(stream, size);
    items.read(stream, size, (table, length) => places.set(table, { start: stream.cur, length }));
    const text = places.get(Table.Document);
    if (text) {
      stream.Seek2(text.start);
      isWhole &&= isFilled(stream, text.length);
    }
    if (!text || !isWhole) throw new UnknownBinaryError('the binary of the document is damaged');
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
    const { clrScheme, fontScheme } = document.theme.themeElements;
    document.fileTheme = { clrScheme, fontScheme };
    read(Table.Settings, (length) => readSettingsTable(input, length, document));
    const styles = new CStyles(false);
    read(Table.Style, (length) => {
      for (const { style, isDefault } of readStyleTable(input, length, styles)) {
        styles.Add(style);
        // Of several the last one counts.
        if (isDefault) styles.Default[defaultOfType[style.Type]!] = style.Id;
      }
    });
    styles.UpdateDefaultsDependingOnCompatibility(document.GetCompatibilityMode());
    styles.SetDocumentDefaults(result.DefpPr, result.DefrPr);
    styles.ListUnmarkedStyles();
    styles.AddMissingStyles(this.hasTableStyles);
    document.Styles = styles;
    styles.OnEndDocumentLoad(document);
    // Most levels of lists are never seen: whoever shows some asks for the fonts of their characters.
    const isCheckingSymbols = IsCheckSymbols;
    setCheckSymbols(false);
    read(Table.Numbering, (length) => readNumberingTable(input, length, document.Numbering));
    setCheckSymbols(isCheckingSymbols);
    styles.Check_StyleNumberingOnLoad(document.Numbering);

    read(Table.Comments, (length) => readCommentsTable(input, length, document.Comments));
    const flow = new DocumentTableReader(input);
    const readFlow = flow.readBlocks.bind(flow);
    read(Table.Footnotes, (length) => readNotesTable(input, length, document, true, readFlow));
    read(Table.Endnotes, (length) => readNotesTable(input, length, document, false, readFlow));
    read(Table.HdrFtr, (length) => readHeadersTable(input, length, document, readFlow));
    stream.Seek2(text.start);
    document.macros = '';
    document.Background = null;
    items.read(stream, text.length, (item, size) => {
      if (item === c_oSerParType.sectPr) sectionItems.read(input, size, document.SectPr);
      else if (item === c_oSerParType.Background)
        document.Background = backgroundItems.read(input, size, new DocumentBackground());
      else if (item === c_oSerParType.JsaProject)
        document.macros = new TextDecoder().decode(stream.data.subarray(stream.cur, stream.cur + size));
    });
    stream.Seek2(text.start);
    this.flow = flow;
    this.text = { stream, ...text };
    document.TakeContent(yield* flow.readInSteps(text.length, document, [], this.blocks));
    result.resolveNumbers();
    result.joinDrawings();
    const roles: FormRole[] = [];
    read(Table.FormRoles, (length) => roleItems.read(input, length, { roles }));
    document.VelformDocument.setRoles(roles);
    const glossary = document.keptTables.get(Table.Glossary);
    document.GlossaryDocument.reset(glossary ? new StoredGlossary(glossary) : null);
    document.FormsManager.OnEndLoad();
    document.boundData.onOpened(document.keptTables.get(Table.PackageParts));
    setEvenAndOddHeaders(result.EvenAndOddHeaders);
    document.Comments.UpdateAll();
    document.SectionsInfo.SetNeedUpdate();
    if (result.translated.length === 0) return;
    const out: ItemOutput = { memory: new CMemory(), params: DocSaveParams.ofFile(document) };
    // It writes the texts in drawings.
    new DocumentTableWriter(out);
    for (const drawing of result.translated) rememberLook(out, drawing);
  }
}
