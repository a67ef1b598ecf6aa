import { CMemory } from '../../common/base/memory/CMemory.ts';
import type { Steps } from '../../common/base/steps.ts';
import { Fingerprint } from '../../common/history/coediting/Fingerprint.ts';
import type { CDocument } from '../document/CDocument.ts';
import { writeCommentsTable } from './commentsTable.ts';
import { DocSaveParams } from './DocSaveParams.ts';
import { DocumentTableWriter } from './DocumentTableWriter.ts';
import { writeHeadersTable, writeNotesTable } from './furnitureTables.ts';
import { isListWritten, writeNumberingTable } from './numberingTable.ts';
import { writeStyleTable } from './styleTable.ts';

/** What a text says and how it looks, as far as its file has that. What only its saving settles is no part of it. */
export function* fingerprintOfText(document: CDocument): Steps<string> {
  const fingerprint = new Fingerprint(new CMemory());
  const { memory } = fingerprint;
  const params = DocSaveParams.ofFile(document);
  const out = { memory, params };
  const flow = new DocumentTableWriter(out);
  const writeFlow = flow.writeBlocks.bind(flow);
  for (const block of document.Content) {
    fingerprint.add(() => writeFlow({ Content: [block] }));
    yield;
  }
  const tables = [
    () => flow.writeSection(document.SectPr),
    () => writeHeadersTable(out, writeFlow),
    () => writeNotesTable(out, document, true, writeFlow),
    () => writeNotesTable(out, document, false, writeFlow),
    () => writeNumberingTable(out, document.Numbering, isListWritten(params, document.Styles)),
    () => writeCommentsTable(out, document.Comments),
    () => document.Styles && writeStyleTable(out, document.Styles),
  ];
  for (const write of tables) {
    fingerprint.add(write);
    yield;
  }
  return fingerprint.text;
}
