/*
 * Builds small documents from strings and opens them laid out. The short functions return markup
 * to be joined; `openDocument` packs it into a file, converts that to the editor's binary form,
 * reads it into a new `CDocument` and recalculates it before returning.
 */
import { docxToBinary } from '#converter/docx/index.ts';
import { makeDocx } from '#converter/docx/testing/makeDocx.ts';
import '#pravik/word/index.ts';
import { BinaryFileReader } from '#pravik/word/binary/BinaryFileReader.ts';
import { CDocument } from '#pravik/word/document/CDocument.ts';

// Documents as files bring them, built by short functions: `openDocument(p('a') + table(p('b')))`.

const store = { has: () => false, write: () => undefined };
export const run = (text: string, look = ''): string => `<w:r><w:rPr>${look}</w:rPr><w:t>${text}</w:t></w:r>`;
/** Lines of 10 points. */
export const ten = '<w:spacing w:before="0" w:after="0" w:line="200" w:lineRule="exact"/>';
/**
 * Empty text gives a paragraph without any run.
 */
export const p = (text: string, format = ten): string => `<w:p><w:pPr>${format}</w:pPr>${text && run(text)}</w:p>`;
/**
 * In twentieths of a point, 6000 less two margins of 500 leaves 5000, the width of `table`. In
 * height, 4000 less 800 leaves 3200, or 16 lines of `ten`.
 */
export const section = (more = ''): string =>
  `<w:sectPr>${more}<w:pgSz w:w="6000" w:h="4000"/><w:pgMar w:top="400" w:bottom="400" w:left="500" w:right="500" w:header="0" w:footer="0"/></w:sectPr>`;
export const table = (cells: string, format = ''): string =>
  `<w:tbl><w:tblPr>${format}<w:tblW w:w="5000" w:type="dxa"/><w:tblLayout w:type="fixed"/></w:tblPr><w:tblGrid><w:gridCol w:w="5000"/></w:tblGrid><w:tr><w:tc><w:tcPr/>${cells}</w:tc></w:tr></w:tbl>`;

/** The body is followed by the properties of the last section; `older` are compatibility settings. */
export function openDocument(
  body: string,
  older = '',
  last = section(),
  more: Record<string, string> = {},
  files: Record<string, Uint8Array> = {},
): CDocument {
  const document = new CDocument();
  const settings = `<w:compat>${older}<w:compatSetting w:name="compatibilityMode" w:uri="http://schemas.microsoft.com/office/word" w:val="15"/></w:compat>`;
  // A `settings` in `more` replaces the one made here, and `older` with it.
  const file = makeDocx({ body: body + last, parts: { settings, ...more }, files });
  new BinaryFileReader(document).Read(docxToBinary(file, store, () => undefined));
  document.RecalculateAllAtOnce(true);
  return document;
}
