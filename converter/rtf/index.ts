import { FORMAT } from '#pravik/common/base/codes/fileFormats.ts';
import { docxToBinary } from '../docx/opening.ts';
import { fileToBinary, fileToFile } from '../package/conversions.ts';
import { throughPackage } from '../package/foreignFile.ts';
import { DamagedFileError } from '../package/SourcePackage.ts';
import { RtfReader } from './RtfReader.ts';

/** Editors of plain text put a mark of their encoding before it. */
const start = /^(\xef\xbb\xbf)?\s*\{\\rtf/;

/** A rich text file as a package of the open standard. */
export function rtfToPackage(bytes: Uint8Array, log: (line: string) => void): Uint8Array {
  const head = String.fromCharCode(...bytes.subarray(0, 1024));
  if (!start.test(head)) throw new DamagedFileError('the file is no rich text');
  return new RtfReader(log).read(bytes);
}

export const rtfToDocy = fileToBinary(FORMAT.rtf, FORMAT.docy, throughPackage(rtfToPackage, docxToBinary));
export const rtfToDocx = fileToFile(FORMAT.rtf, FORMAT.docx, rtfToPackage);
