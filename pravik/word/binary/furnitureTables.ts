import {
  footnote_ContinuationNotice,
  footnote_ContinuationSeparator,
  footnote_Separator,
  c_oSerHdrFtrTypes as H,
  c_oSerNotes as N,
} from '../../common/base/codes/binary/documentBinary.ts';
import { hdrftr_Footer, hdrftr_Header } from '../../common/base/codes/binary/documentProperties.ts';
import { closeItem, items } from '../../common/base/memory/itemFraming.ts';
import type { CDocumentContentBase } from '../content/CDocumentContentBase.ts';
import type { CDocument } from '../document/CDocument.ts';
import type { CDocumentContentElementBase } from '../document/CDocumentContentElementBase.ts';
import { CHeaderFooter } from '../headers-footers/CHeaderFooter.ts';
import { CFootEndnote } from '../notes/CFootEndnote.ts';
import type { ItemInput, ItemOutput } from './ItemList.ts';

// What stands beside the text of the pages: headers, footers and notes. Each is a flow of blocks of its own.

type ReadFlow = (length: number, owner: CDocumentContentBase) => CDocumentContentElementBase[];
type WriteFlow = (content: CDocumentContentBase) => void;

/** Sections name headers and footers by their places in these lists. */
export function readHeadersTable(input: ItemInput, length: number, document: CDocument, readFlow: ReadFlow): void {
  const { stream, result } = input;
  items.read(stream, length, (list, size) => {
    if (list !== H.Header && list !== H.Footer) return;
    const isHeader = list === H.Header;
    items.read(stream, size, (kind, inner) => {
      const type = isHeader ? hdrftr_Header : hdrftr_Footer;
      const headerFooter = new CHeaderFooter(document.HdrFtr, document, null, type);
      items.read(stream, inner, (item, flow) => {
        if (item === H.HdrFtr_Content) headerFooter.Content.TakeContent(readFlow(flow, headerFooter.Content));
      });
      (isHeader ? result.headers : result.footers).push({ kind, headerFooter });
    });
  });
}

/** Those that are the same in several sections get the same numbers for their changes, too: files have such a one once. */
export function writeHeadersTable({ memory, params }: ItemOutput, writeFlow: WriteFlow): void {
  const first = params.trackRevisionId;
  let next = first;
  for (const [list, entries] of [
    [H.Header, params.headers],
    [H.Footer, params.footers],
  ] as const) {
    if (entries.length === 0) continue;
    const mark = items.open(memory, list);
    for (const { kind, content } of entries) {
      const entry = items.open(memory, kind);
      const flow = items.open(memory, H.HdrFtr_Content);
      params.countRevisionsFrom(first);
      writeFlow(content);
      next = Math.max(next, params.trackRevisionId);
      closeItem(memory, flow);
      closeItem(memory, entry);
    }
    closeItem(memory, mark);
  }
  params.countRevisionsFrom(next);
}

/** The lines that part notes from the text, with the numbers under which they are written. */
export const specialNotes = (
  notes: CDocument['Footnotes'] | CDocument['Endnotes'],
): { id: number; note: CFootEndnote; kind: number }[] =>
  specialKinds
    .flatMap(([name, kind]) => (notes[name] ? [{ note: notes[name], kind }] : []))
    .map((one, index) => ({ ...one, id: index - 1 }));

/** The lines that part notes from the text are notes too; their numbers begin below those of others. */
const specialKinds = [
  ['Separator', footnote_Separator],
  ['ContinuationSeparator', footnote_ContinuationSeparator],
  ['ContinuationNotice', footnote_ContinuationNotice],
] as const;

export function readNotesTable(
  input: ItemInput,
  length: number,
  document: CDocument,
  isFootnotes: boolean,
  readFlow: ReadFlow,
): void {
  const { stream, result } = input;
  const notes = isFootnotes ? document.Footnotes : document.Endnotes;
  const known = isFootnotes ? result.footnotes : result.endnotes;
  items.read(stream, length, (item, size) => {
    if (item !== N.Note) return;
    let kind = 0;
    let id: number | undefined;
    const note = new CFootEndnote(notes);
    let hasContent = false;
    items.read(stream, size, (part, inner) => {
      if (part === N.NoteType) kind = stream.GetUChar();
      else if (part === N.NoteId) id = stream.GetLong();
      else if (part === N.NoteContent) {
        hasContent = true;
        result.note = note;
        const blocks = readFlow(inner, note);
        if (blocks.length) note.TakeContent(blocks);
        result.note = null;
      }
    });
    if (id === undefined || !hasContent) return;
    if (result.bCopyPaste && kind !== 0) {
      // What only passes through leaves the document its own lines between text and notes.
      const name = specialKinds.find((one) => one[1] === kind)?.[0];
      if (name) result.separators.push({ isOfFootnotes: isFootnotes, name, note });
      return;
    }
    if (kind === footnote_Separator) notes.SetSeparator(note);
    else if (kind === footnote_ContinuationSeparator) notes.SetContinuationSeparator(note);
    else if (kind === footnote_ContinuationNotice) notes.SetContinuationNotice(note);
    else known.set(id, note);
  });
}

/** Writes the notes that the text refers to; those of a whole document with the lines that part notes from the text. */
export function writeNotesTable(
  { memory, params }: ItemOutput,
  document: CDocument,
  isFootnotes: boolean,
  writeFlow: WriteFlow,
  isWhole = true,
): void {
  const notes = isFootnotes ? document.Footnotes : document.Endnotes;
  const write = (id: number, note: CFootEndnote, kind?: number): void => {
    const mark = items.open(memory, N.Note);
    if (kind !== undefined) items.byte(memory, N.NoteType, kind);
    items.long(memory, N.NoteId, id);
    const flow = items.open(memory, N.NoteContent);
    writeFlow(note);
    closeItem(memory, flow);
    closeItem(memory, mark);
  };
  for (const { id, note, kind } of isWhole ? specialNotes(notes) : []) write(id, note, kind);
  // A note may hold references to others, which then follow.
  const list = isFootnotes ? params.footnotes : params.endnotes;
  for (let index = 0; index < list.length; index++) write(index + firstNoteId, list[index]!);
}

/** The numbers below it belong to the lines between text and notes. */
export const firstNoteId = 2;
