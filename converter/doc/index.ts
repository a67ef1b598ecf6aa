/*
 * Opens the bytes as a compound file and turns its main stream into a package, by one of two ways
 * that the edition of the document decides. The result of that step is then chained with the
 * reader of packages to give the direct conversion to the binary format.
 */
import { FORMAT } from '#pravik/common/base/codes/fileFormats.ts';
import { CompoundFile } from '../compound/CompoundFile.ts';
import { docxToBinary } from '../docx/opening.ts';
import { fileToBinary } from '../package/conversions.ts';
import { throughPackage } from '../package/foreignFile.ts';
import { DamagedFileError } from '../package/SourcePackage.ts';
import { Bytes } from './Bytes.ts';
import { makePackage } from './DocumentPackage.ts';
import { isOlderEdition } from './FileInformation.ts';
import { makePlainPackage } from './plainText.ts';

/** A text document of the editions 97 to 2003 as a package of the open standard. */
export function docToPackage(bytes: Uint8Array, log: (line: string) => void, keepsMacros = true): Uint8Array {
  const file = new CompoundFile(bytes, log);
  const main = file.read('WordDocument');
  // Without this stream there is not even an edition to test, so the conversion ends here.
  if (!main) throw new DamagedFileError('the file holds no text document');
  const start = new Bytes(main);
  // The choice about macros reaches only the newer editions; the plain way does not receive it.
  return isOlderEdition(start) ? makePlainPackage(start, log, file) : makePackage(file, main, log, keepsMacros);
}

export const docToDocy = fileToBinary(FORMAT.doc, FORMAT.docy, throughPackage(docToPackage, docxToBinary));
