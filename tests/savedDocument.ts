/*
 * Takes a DOCX file through the editor's binary format into a laid-out document, and back again
 * into bytes, an archive or the text of one part.
 */
import { binaryToDocx, docxToBinary } from '#converter/docx/index.ts';
import { setHistory } from '#pravik/common/base/globals.ts';
import { ZipArchive } from '#pravik/common/base/zip/ZipArchive.ts';
import { CHistory } from '#pravik/common/history/CHistory.ts';
import '#pravik/word/index.ts';
import { BinaryFileReader } from '#pravik/word/binary/BinaryFileReader.ts';
import { BinaryFileWriter } from '#pravik/word/binary/BinaryFileWriter.ts';
import { CDocument } from '#pravik/word/document/CDocument.ts';

// Documents on the road from a file into the editor, and back.

export const store = { has: () => false, write: () => undefined };
export const nothing = (): undefined => undefined;

export function open(file: Uint8Array): CDocument {
  const document = new CDocument();
  new BinaryFileReader(document).Read(docxToBinary(file, store, nothing));
  document.RecalculateAllAtOnce(true);
  // The history is global and starts afresh after reading, so it holds no steps from loading. With
  // two documents open, it belongs to the one opened last.
  setHistory(new CHistory(document));
  return document;
}

export const save = (document: CDocument): Uint8Array =>
  binaryToDocx(new BinaryFileWriter(document).GetResult(), nothing, nothing);
export const filesOf = (document: CDocument): ZipArchive => ZipArchive.open(save(document))!;
/**
 * A part that isn't in the archive reads as an empty string and raises no error.
 */
export const textOf = (archive: ZipArchive, name: string): string =>
  new TextDecoder().decode(archive.getFile(name) ?? new Uint8Array());
