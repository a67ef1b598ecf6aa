/*
 * Runs the text editor in Node and brings texts in and out of it. Given files are read and, where
 * needed, converted when their function is called. startEditor sets up fonts and page, then keeps
 * one editor for all later calls, so opening a text replaces the one opened before it.
 */
import { readFileSync } from 'node:fs';
import { extname, resolve } from 'node:path';
import { docToPackage } from '#converter/doc/index.ts';
import { binaryToDocx, docxToBinary } from '#converter/docx/index.ts';
import { odtToPackage } from '#converter/odf/index.ts';
import { rtfToPackage } from '#converter/rtf/index.ts';
import { resetIds, setHistory } from '#pravik/common/base/globals.ts';
import { CHistory } from '#pravik/common/history/CHistory.ts';
import { kwe_docs_api } from '#pravik/word/api/kwe_docs_api.ts';
import { BinaryFileReader } from '#pravik/word/binary/BinaryFileReader.ts';
import { BinaryFileWriter } from '#pravik/word/binary/BinaryFileWriter.ts';
import { CDocument } from '#pravik/word/document/CDocument.ts';
import '#pravik/common/index.ts';
import '#pravik/word/index.ts';
import { useFontPack } from '../fontPack.ts';
import { nothing, store } from '../savedDocument.ts';
import { startPage } from './page.ts';

/** The editor of texts as one person has it, without a browser. */
class TextEditor extends kwe_docs_api {
  openText(file: Uint8Array): CDocument {
    resetIds();
    // What was sought and tracked in the last one is nothing to this one.
    this.kwe_endFindText();
    // The editor has no document while the next one is being built; it gets the new one once
    // content and styles are in place.
    this.WordControl.m_oLogicDocument = null;
    const document = new CDocument();
    const history = new CHistory(document);
    history.Api = this;
    // With no history set, reading the file and adding styles leave nothing to undo. The new
    // history is set just before the first layout.
    setHistory(null);
    new BinaryFileReader(document).Read(docxToBinary(file, store, nothing));
    document.Styles!.AddMissingStyles();
    document.DrawingDocument = this.WordControl.m_oDrawingDocument;
    this.WordControl.m_oLogicDocument = document;
    setHistory(history);
    document.RecalculateAllAtOnce(true);
    document.MoveCursorToStartOfDocument();
    document.listRevisions();
    return document;
  }
}

export const binaryOf = (document: CDocument): Uint8Array => new BinaryFileWriter(document).GetResult();
export const fileOf = (binary: Uint8Array): Uint8Array => binaryToDocx(binary, nothing, nothing);

const packages: Readonly<Record<string, typeof rtfToPackage>> = {
  '.doc': docToPackage,
  '.odt': odtToPackage,
  '.rtf': rtfToPackage,
};

/** The texts that somebody has given to begin with, as packages of the open standard. */
export const givenTexts = process.argv.slice(3).map((path) => (): Uint8Array => {
  // INIT_CWD is the folder in which npm was called, so relative paths count from there.
  const bytes = new Uint8Array(readFileSync(resolve(process.env['INIT_CWD'] ?? '.', path)));
  // An ending that the table lacks, such as .docx, lets the bytes through as they are.
  return packages[extname(path)]?.(bytes, nothing) ?? bytes;
});

let editor: TextEditor | undefined;

export async function startEditor(): Promise<TextEditor> {
  if (!editor) {
    await useFontPack();
    startPage();
    editor = new TextEditor({ 'id-view': 'text' });
  }
  return editor;
}
