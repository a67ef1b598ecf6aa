/*
 * Checks that macros survive opening and saving in text documents, presentations and workbooks.
 * Each kind supplies a function that makes a file with a `vbaProject.bin` and one that opens it as
 * an `Opened`, so a single test body serves all three. That test sets the editor's own macros,
 * saves with and without macros, and looks into the resulting archives. A last test covers undo in
 * a text document.
 */
import { beforeAll, expect, test } from 'vitest';
import { binaryToDocx } from '#converter/docx/index.ts';
import { makeDocx } from '#converter/docx/testing/makeDocx.ts';
import { makePackage } from '#converter/package/testing/makePackage.ts';
import { binaryToPptx, pptxToBinary } from '#converter/pptx/index.ts';
import { binaryToXlsx, xlsxToBinary } from '#converter/xlsx/index.ts';
import { makeXlsx } from '#converter/xlsx/testing/makeXlsx.ts';
import { BinaryFileReader } from '#pravik/cell/binary/BinaryFileReader.ts';
import { BinaryFileWriter as SpreadsheetWriter } from '#pravik/cell/binary/BinaryFileWriter.ts';
import { getFileMacros, setFileFunctions, setFileMacros } from '#pravik/cell/customFunctions/fileFunctions.ts';
import { Workbook } from '#pravik/cell/workbook/Workbook.ts';
import { History, setHistory } from '#pravik/common/base/globals.ts';
import { ZipArchive } from '#pravik/common/base/zip/ZipArchive.ts';
import { CHistory } from '#pravik/common/history/CHistory.ts';
import { PresentationReader } from '#pravik/slide/binary/PresentationReader.ts';
import { PresentationWriter } from '#pravik/slide/binary/PresentationWriter.ts';
import { CPresentation } from '#pravik/slide/model/CPresentation.ts';
import { BinaryFileWriter } from '#pravik/word/binary/BinaryFileWriter.ts';
import '#pravik/cell/index.ts';
import '#pravik/common/index.ts';
import '#pravik/slide/index.ts';
import { useFontPack } from './fontPack.ts';
import { nothing, open, store, textOf } from './savedDocument.ts';

// Macros stay with a document: the editor's own, and those of other programs.

beforeAll(useFontPack);

/**
 * The `Ä` takes more than one byte in UTF-8, so lengths counted in characters where bytes are
 * meant would show.
 */
const text = '{"macrosArray":[{"guid":"1","name":"Ä","autostart":true,"value":"1"}],"current":0}';
const project = new Uint8Array([1, 2, 3]);

/**
 * What the three editors have in common here. `macros` is read once on opening and does not follow
 * `set`; to see what was stored, the saved file has to be opened again.
 */
interface Opened {
  readonly macros: string;
  set(text: string): void;
  save(hasMacros: boolean): Uint8Array;
}
/**
 * `folder` is also the path in the archive where the project is expected, for example
 * `word/vbaProject.bin`.
 */
type Kind = readonly [folder: string, file: () => Uint8Array, open: (file: Uint8Array) => Opened];

function openDocument(file: Uint8Array): Opened {
  const document = open(file);
  return {
    macros: document.macros,
    set: (macros) => document.SetMacros(macros),
    save: (hasMacros) => binaryToDocx(new BinaryFileWriter(document).GetResult(), nothing, nothing, hasMacros),
  };
}

function openPresentation(file: Uint8Array): Opened {
  const presentation = new CPresentation();
  // The history is global, so opening another presentation replaces it. It is put in place before
  // anything is read into the model.
  setHistory(new CHistory(presentation));
  new PresentationReader(presentation).Read(pptxToBinary(file, store, nothing));
  return {
    macros: presentation.macros,
    set: (macros) => presentation.SetMacros(macros),
    save: (hasMacros) => binaryToPptx(new PresentationWriter(presentation).write(), nothing, nothing, hasMacros),
  };
}

function openWorkbook(file: Uint8Array): Opened {
  const workbook = new Workbook();
  new BinaryFileReader().Read(xlsxToBinary(file, store, nothing), workbook);
  return {
    macros: getFileMacros(workbook),
    set(macros) {
      // Custom functions are stored beside the macros, so the workbook also shows that
      // `getFileMacros` gives back the macros alone.
      setFileFunctions(workbook, { macrosArray: [{ name: 'f', value: '2' }] });
      setFileMacros(workbook, macros);
    },
    save: (hasMacros) => binaryToXlsx(new SpreadsheetWriter(workbook).Write(), nothing, nothing, hasMacros),
  };
}

/**
 * The project hangs on the presentation by a relationship of type `vbaProject`, next to the one
 * for the only slide.
 */
const slides = (): Uint8Array =>
  makePackage(
    {
      'ppt/presentation.xml': {
        text: '<p:presentation><p:sldIdLst><p:sldId id="300" r:id="s"/></p:sldIdLst></p:presentation>',
        links: { s: ['slide', 'ppt/s.xml'], v: ['vbaProject', 'ppt/vbaProject.bin'] },
      },
      'ppt/s.xml': { text: '<p:sld><p:cSld><p:spTree/></p:cSld></p:sld>' },
    },
    { 'ppt/vbaProject.bin': project },
  );

const kinds: readonly Kind[] = [
  [
    'word',
    () =>
      makeDocx({
        body: '<w:p/>',
        files: { 'word/vbaProject.bin': project },
        links: { v: ['vbaProject', 'vbaProject.bin'] },
      }),
    openDocument,
  ],
  ['ppt', slides, openPresentation],
  [
    'xl',
    () => makeXlsx({ workbookLinks: [['v', 'vbaProject', 'vbaProject.bin']], files: { 'xl/vbaProject.bin': project } }),
    openWorkbook,
  ],
];

test.each(kinds)(
  'macros come back with a file in %s/, and those of other programs where it says so',
  (folder, make, openFile) => {
    const opened = openFile(make());
    // The file has a project of another program, yet this is empty: only the editor's own macros
    // are meant.
    expect(opened.macros).toBe('');
    opened.set(text);
    const saved = opened.save(true);
    expect(openFile(saved).macros).toBe(text);
    const archive = ZipArchive.open(saved)!;
    // A missing project turns into an empty list, so the test fails with a readable difference
    // from 1, 2, 3.
    expect([...(archive.getFile(`${folder}/vbaProject.bin`) ?? [])]).toEqual([1, 2, 3]);
    expect(textOf(archive, '[Content_Types].xml')).toContain('macroEnabled');
    // Other programs refuse a plain file that has macros.
    const plain = ZipArchive.open(opened.save(false))!;
    // Saved from the same opened model as before, so leaving the project out is decided by the
    // flag at saving. The content type must change as well, not just the list of files.
    expect(plain.files.filter((name) => /vba/i.test(name))).toEqual([]);
    expect(textOf(plain, '[Content_Types].xml')).not.toContain('macroEnabled');
  },
);

test('a change of macros is a step to undo', () => {
  const document = open(makeDocx({ body: '<w:p/>' }));
  document.SetMacros(text);
  expect(document.macros).toBe(text);
  // Imports are live bindings, so `History` is whatever history is current at this moment, not the
  // one from when the module loaded.
  History.Undo!();
  expect(document.macros).toBe('');
});
