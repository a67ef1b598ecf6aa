/*
 * Turns selected content of a text document into a string, and such a string back into content
 * that belongs to no document yet. Writing puts tables one behind another: the text comes early,
 * and the styles and lists it turns out to use follow. Reading first notes where each table lies
 * and then visits them in an order of its own, with styles and lists before the text. Both
 * directions run without history and borrow a shared writer or loader of drawings, which they set
 * up beforehand and put back in a finally block.
 */
import { encodeBase64 } from '../../common/base/codecs/Base64.ts';
import { bytesOfLetters } from '../../common/base/codecs/plainBase64.ts';
import {
  c_nVersionBase64,
  c_oSerParType,
  c_oSerTableTypes as Table,
} from '../../common/base/codes/binary/documentBinary.ts';
import { styletype_Paragraph as paragraphStyle } from '../../common/base/codes/binary/documentProperties.ts';
import { g_oDocumentUrls } from '../../common/base/globals.ts';
import { pack, unpack } from '../../common/base/memory/binaryEnvelope.ts';
import { CMemory } from '../../common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { closeItem, items } from '../../common/base/memory/itemFraming.ts';
import type { CTheme } from '../../common/format/theme/CTheme.ts';
import type { CParaPr } from '../../common/formatting/paragraph/CParaPr.ts';
import type { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import { ExecuteNoHistory } from '../../common/history/ExecuteNoHistory.ts';
import { nameBeside, PicturesBeside } from '../../common/shapes/binary/CBinaryFileWriter.ts';
import type { CBuilderImages } from '../../common/shapes/binary/CBuilderImages.ts';
import { numberJoined } from '../../common/shapes/binary/drawingNumbers.ts';
import { pptx_content_loader } from '../../common/shapes/binary/pptx_content_loader.ts';
import { pptx_content_writer } from '../../common/shapes/binary/pptx_content_writer.ts';
import type { CComment } from '../../word/annotations/CComment.ts';
import { CComments } from '../../word/annotations/CComments.ts';
import { readCommentsTable, writeCommentsTable } from '../../word/binary/commentsTable.ts';
import { DocReadResult } from '../../word/binary/DocReadResult.ts';
import { DocSaveParams } from '../../word/binary/DocSaveParams.ts';
import { DocumentTableWriter } from '../../word/binary/DocumentTableWriter.ts';
import { DocumentTableReader } from '../../word/binary/documentTable.ts';
import {
  readHeadersTable,
  readNotesTable,
  writeHeadersTable,
  writeNotesTable,
} from '../../word/binary/furnitureTables.ts';
import { writePlaceholders } from '../../word/binary/glossary.ts';
import type { ItemInput, ItemOutput } from '../../word/binary/ItemList.ts';
import { readNumberingTable, writeNumberingTable } from '../../word/binary/numberingTable.ts';
import { readOtherTable, writeOtherTable } from '../../word/binary/otherTable.ts';
import { sectionItems } from '../../word/binary/sectionItems.ts';
import { readStyleTable, writeStyleTable } from '../../word/binary/styleTable.ts';
import { paragraphsOf } from '../../word/content/walk.ts';
import type { CDocument } from '../../word/document/CDocument.ts';
import type { BlockElement } from '../../word/document/documentServices.ts';
import { CNumbering } from '../../word/numbering/CNumbering.ts';
import { levelCount } from '../../word/numbering/LevelEditor.ts';
import { Paragraph } from '../../word/paragraph/Paragraph.ts';
import { SectPr } from '../../word/sections/SectPr.ts';
import type { CStyle } from '../../word/styles/CStyle.ts';
import type { CSelectedContent } from '../../word/transfer/CSelectedContent.ts';
import { CSelectedElement } from '../../word/transfer/CSelectedElement.ts';
import { packPayload, unpackPayload } from './packedPayload.ts';
import { embedPictures } from './pictures/embedPictures.ts';

// A part of a text document on its way to another one: the document's binary with what the text needs and nothing else.

const signature = 'DOCY';

/**
 * Keeps the lists whose Id is asked for, then the definitions these point to. With the ids {"7"},
 * and list 7 based on definition 3, the result has list 7 and definition 3. An id that no list has
 * is passed over. The two records are new, but the lists and definitions in them are those of the
 * document.
 */
function usedLists(
  { Num, AbstractNum }: CNumbering,
  ids: ReadonlySet<string>,
): Pick<CNumbering, 'AbstractNum' | 'Num'> {
  const lists = Object.values(Num).filter(({ Id }) => ids.has(Id));
  const definitions = new Set(lists.map(({ AbstractNumId }) => AbstractNumId));
  return {
    Num: Object.fromEntries(lists.map((list) => [list.Id, list])),
    AbstractNum: Object.fromEntries(Object.entries(AbstractNum).filter(([id]) => definitions.has(id))),
  };
}

/** A last paragraph that came with its mark is followed by an empty one, which has none. */
function flowOf({ Elements }: CSelectedContent): Pick<CDocument, 'Content'> {
  // The map makes a new array, so the paragraph that may be added below does not get into the
  // selection itself.
  const Content = Elements.map(({ Element }) => Element) as CDocument['Content'];
  const last = Elements.at(-1);
  if (last?.SelectedAll && last.Element.IsParagraph()) Content.push(new Paragraph());
  return { Content };
}

/** Of all paragraphs: how many numbers each has, and these. */
function writeItemNumbers(memory: CMemory, paragraphs: readonly Paragraph[]): void {
  // A paragraph without counters still writes a zero, because the reader finds the paragraph that
  // numbers belong to by position alone. Counters [2, 1] become the longs 2, 2, 1.
  for (const { savedCounters } of paragraphs) {
    const numbers = savedCounters ?? [];
    for (const number of [numbers.length, ...numbers]) memory.WriteLong(number);
  }
}

/**
 * Undoes writeItemNumbers: takes a count and then as many numbers, until the end of the table.
 * Entry n belongs to the n-th paragraph that was written.
 */
function readItemNumbers(stream: FT_Stream2, length: number): number[][] {
  const end = stream.cur + length;
  const all: number[][] = [];
  while (stream.cur < end) {
    // The count comes from the data, so it is held to levelCount before an array of that length is
    // made. A negative count gives an empty array.
    const count = Math.min(stream.GetLong(), levelCount);
    all.push(Array.from({ length: count }, () => stream.GetLong()));
  }
  return all;
}

/** What was selected, as text that any editor of text documents can read. */
export function writeDocumentPayload(selected: CSelectedContent, document: CDocument): string {
  const memory = new CMemory();
  // The writers note here which styles, lists and placeholders they come across. The tables for
  // these are therefore written after the text, when the sets are complete.
  const params = new DocSaveParams(document.Styles);
  const out: ItemOutput = { memory, params };
  const writer = new DocumentTableWriter(out);
  const writeFlow = writer.writeBlocks.bind(writer);
  // Wraps what is written in an item of the given type. The length is not known before the body is
  // there, so closeItem enters it afterwards at the mark.
  const table = (type: number, write: () => void): void => {
    const mark = items.open(memory, type);
    write();
    closeItem(memory, mark);
  };
  const write = (): void => {
    // Holds the place for the length of all tables together, which closeItem fills in at the end.
    // The reader takes it with its first GetLong.
    memory.WriteLong(0);
    const start = memory.pos;
    // Goes before the first table, so that the drawings have their numbers when the text that
    // holds them is written.
    numberJoined(selected.DrawingObjects.flatMap(({ GraphicObj }) => GraphicObj ?? []));
    const comments = selected.CommentsMarks;
    // The writer asks its source for GetAllComments and nothing more here, so a small object will
    // do. It offers the comments with marks in the selection instead of those of the whole
    // document.
    table(Table.Comments, () =>
      writeCommentsTable(out, {
        GetAllComments: () =>
          Object.fromEntries(Object.entries(comments).map(([id, { Comment }]): [string, CComment] => [id, Comment])),
      }),
    );
    // Made once and used for both tables below: the paragraph that flowOf may add then counts in
    // the item numbers as well, and positions agree with the text.
    const flow = flowOf(selected);
    table(Table.ItemNumbers, () => writeItemNumbers(memory, paragraphsOf(flow.Content)));
    table(Table.Document, () => {
      writeFlow(flow);
      // The properties of the last section go along when a selected paragraph ends a section. Text
      // from within one section says nothing about its page.
      const hasSections = selected.Elements.some(
        ({ Element }) => Element.IsParagraph() && (Element as Paragraph).SectPr !== null,
      );
      if (!hasSections || !selected.LastSection) return;
      const section = items.open(memory, c_oSerParType.sectPr);
      writer.writeSection(selected.LastSection);
      closeItem(memory, section);
    });
    // Headers and notes go through the same writer as the text, so styles and lists used just
    // there are noted too before the tables for them are written.
    table(Table.HdrFtr, () => writeHeadersTable(out, writeFlow));
    table(Table.Footnotes, () => writeNotesTable(out, document, true, writeFlow, false));
    table(Table.Endnotes, () => writeNotesTable(out, document, false, writeFlow, false));
    // The usual paragraph style is written even if no paragraph names it, since the reader looks
    // for it to fill base.style.
    const usual = document.Styles?.GetDefaultParagraph();
    if (usual) params.namedStyles.add(usual);
    const styles = document.Styles ? document.Styles.GetStylesForWrite(params.namedStyles) : [];
    // A list may be in use through a style alone, without a paragraph that names it. So the lists
    // of the written styles join those of the text.
    const lists = new Set(params.numbers.keys());
    for (const { ParaPr } of styles) if (ParaPr.NumPr?.NumId) lists.add(ParaPr.NumPr.NumId);
    table(Table.Numbering, () => writeNumberingTable(out, usedLists(document.Numbering, lists)));
    if (document.Styles) table(Table.Style, () => writeStyleTable(out, document.Styles!, styles));
    const placeholders = writePlaceholders(document, params.placeholders);
    if (placeholders) table(Table.Glossary, () => memory.WriteBuffer(placeholders));
    table(Table.Other, () => writeOtherTable(out, document));
    closeItem(memory, start);
  };
  const { BinaryFileWriter: writerOfDrawings } = pptx_content_writer;
  const pictures = new PicturesBeside();
  pptx_content_writer._Start();
  writerOfDrawings.beside = pictures;
  try {
    // Writing makes a paragraph and may number drawings. Without history, copying leaves no step
    // that could be undone.
    ExecuteNoHistory(() => embedPictures(write), null, []);
  } finally {
    // The writer of drawings is shared, so its picture store is taken away even if writing throws.
    // Otherwise the next one to use it would add to this store.
    writerOfDrawings.beside = null;
    pptx_content_writer._End();
  }
  // The plain form, used when packPayload gives nothing: signature, version and byte count, each
  // with a semicolon, then the bytes as Base64. The count is right only after the writing, when
  // memory.pos stands at the end.
  const head = `${signature};v${c_nVersionBase64};${memory.pos};`;
  return packPayload(pack(signature, memory), pictures.addresses) ?? head + encodeBase64(memory.GetData());
}

/** What a payload holds. It is no part of the document yet: its styles, lists and comments are its own. */
export interface DocumentPayload {
  Elements: CSelectedElement[];
  styles: ReadonlyMap<string, CStyle>;
  /** What the text looks like where it says nothing. */
  base?: { ParaPr: CParaPr | null; TextPr: CTextPr | null; style: string | null };
  /** Whose fonts and colours the text has. */
  theme?: CTheme;
  numbering: CNumbering;
  comments: CComments;
  /** What empty controls say that have a text of their own. */
  placeholders?: Uint8Array;
  images: CBuilderImages[];
  /** The numbers that each paragraph had in its list. */
  itemNumbers: readonly (readonly number[])[];
  /** What stands between the text and its notes. */
  separators?: DocReadResult['separators'];
  /** The last section. */
  section: SectPr;
  /** The same where there are several. */
  lastSection?: SectPr;
}

/** Null for what is no such data, or holds nothing. A whole document may be empty. */
export function readDocumentPayload(
  data: string | Uint8Array,
  document: CDocument,
  isWhole = false,
): DocumentPayload | null {
  // Three forms are taken: a packed string, a string of plain letters, and bytes as they are. Only
  // the packed one brings a list of picture addresses.
  const packed = typeof data === 'string' ? unpackPayload(data) : null;
  const bytes = packed?.bytes ?? (typeof data === 'string' ? bytesOfLetters(data) : data);
  const stream = unpack(signature, bytes);
  if (!stream) return null;
  const result = new DocReadResult(document);
  result.bCopyPaste = true;
  const input: ItemInput = { stream, result };
  // Start and length of each table by its type. The text was written before the styles but has to
  // be read after them, so places are collected first and then looked up. If a type occurs twice,
  // the later place counts.
  const places = new Map<number, { start: number; length: number }>();
  const numbering = new CNumbering();
  const comments = new CComments(document);
  const read = (table: number, work: (length: number) => void): void => {
    // A table that is not there is no error: what it would have filled keeps its first value, such
    // as an empty list of item numbers.
    const place = places.get(table);
    if (!place) return;
    stream.Seek2(place.start);
    work(place.length);
  };
  const section = new SectPr(document);
  const lastSections: SectPr[] = [];
  let base: DocumentPayload['base'];
  let placeholders: Uint8Array | undefined;
  let itemNumbers: number[][] = [];
  const look: { theme?: CTheme } = {};
  const readTables = (): BlockElement[] => {
    // The callback just notes where each body begins; nothing is decoded in this round.
    items.read(stream, stream.GetLong(), (table, length) => places.set(table, { start: stream.cur, length }));
    read(Table.Style, (length) => {
      const usual = readStyleTable(input, length).find(
        ({ isDefault, style }) => isDefault && style.Type === paragraphStyle,
      );
      base = { ParaPr: result.DefpPr, TextPr: result.DefrPr, style: usual?.style.Id ?? null };
    });
    read(Table.Numbering, (length) => readNumberingTable(input, length, numbering));
    read(Table.Comments, (length) => readCommentsTable(input, length, comments));
    read(Table.Glossary, (length) => {
      // A slice is a copy, so these bytes do not depend on the stream afterwards.
      placeholders = stream.data.slice(stream.cur, stream.cur + length);
    });
    read(Table.ItemNumbers, (length) => {
      itemNumbers = readItemNumbers(stream, length);
    });
    read(Table.Other, (length) => readOtherTable(input, length, document, look));
    const flow = new DocumentTableReader(input);
    const readFlow = flow.readBlocks.bind(flow);
    read(Table.Footnotes, (length) => readNotesTable(input, length, document, true, readFlow));
    read(Table.Endnotes, (length) => readNotesTable(input, length, document, false, readFlow));
    read(Table.HdrFtr, (length) => readHeadersTable(input, length, document, readFlow));
    let blocks: BlockElement[] = [];
    read(Table.Document, (length) => {
      const start = stream.cur;
      blocks = flow.readBlocks(length, document);
      // The table is gone through twice: once for its blocks, then again from the start for the
      // section item that may stand among them.
      stream.Seek2(start);
      items.read(stream, length, (item, size) => {
        if (item !== c_oSerParType.sectPr) return;
        sectionItems.read(input, size, section);
        // The list serves as a sign that such an item was there. The entry is the same object as
        // section, which exists in either case.
        lastSections.push(section);
      });
    });
    // These two come after all tables, when both ends of each reference have been read.
    result.resolveNumbers();
    result.joinDrawings();
    return blocks;
  };
  pptx_content_loader.Clear();
  const loader = pptx_content_loader.CheckStreamStart(stream);
  loader.Start_UseFullUrl();
  // The picture at place n gets the name that nameBeside gives for n, which is how the bytes refer
  // to it, and is mapped to its address. Without a packed string the map is empty.
  const beside = packed?.pictures.map((address, place) => [g_oDocumentUrls.mediaPrefix + nameBeside(place), address]);
  loader.insertDocumentUrlsData = { imageMap: Object.fromEntries(beside ?? []) };
  let blocks: BlockElement[];
  let images: CBuilderImages[];
  try {
    blocks = ExecuteNoHistory(readTables, null, []);
  } finally {
    // Ending the mode also hands over the pictures that were met. It stands in the finally block
    // so that the shared loader leaves this mode even when reading throws.
    images = loader.End_UseFullUrl();
    loader.insertDocumentUrlsData = null;
    pptx_content_loader.Clear();
  }
  const last = blocks.at(-1);
  // A paragraph at the very end came without its mark and is not whole; the rest is. Paragraph,
  // table, paragraph gives true, true, false, while a table at the end is whole. This is the
  // counterpart of the empty paragraph that flowOf adds.
  const Elements = blocks.map((block) => new CSelectedElement(block, block !== last || !block.IsParagraph()));
  if (Elements.length === 0 && !isWhole) return null;
  return {
    Elements,
    styles: new Map([...result.styles.values()].map((style) => [style.Id, style])),
    numbering,
    comments,
    images,
    itemNumbers,
    separators: result.separators,
    section,
    ...(lastSections.length && { lastSection: section }),
    ...(base && { base }),
    ...look,
    ...(placeholders && { placeholders }),
  };
}
