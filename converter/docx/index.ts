/*
 * Wires the binary-to-document direction: a reader passes the package and stream to a writer, and
 * the file-level conversion reuses that same reader.
 */
import { FORMAT } from '#pravik/common/base/codes/fileFormats.ts';
import { binaryReader, binaryToFile } from '../package/conversions.ts';
import { binaryToXlsx } from '../xlsx/index.ts';
import { DocumentWriter } from './DocumentWriter.ts';
import { signature } from './opening.ts';

export { docxToBinary, docxToDocy } from './opening.ts';

/** The file of a text document that an editor has written. */
export const binaryToDocx = binaryReader(
  { signature, kind: 'text document', folder: '/word' },
  (file, stream, pictures, log) => {
    // Workbooks share this document's pictures and log; set before write() so it is there
    // throughout writing.
    file.makeWorkbook = (binary) => binaryToXlsx(binary, pictures, log);
    new DocumentWriter(file, stream).write();
  },
);

export const docyToDocx = binaryToFile(FORMAT.docy, FORMAT.docx, binaryToDocx);
