import { FORMAT } from '#pravik/common/base/codes/fileFormats.ts';
import { pack, unpack } from '#pravik/common/base/memory/binaryEnvelope.ts';
import { CMemory } from '#pravik/common/base/memory/CMemory.ts';
import { binaryToFile, fileToBinary } from '../package/conversions.ts';
import { DamagedFileError, type MediaStore, SourcePackage } from '../package/SourcePackage.ts';
import { type PictureSource, TargetPackage } from '../package/TargetPackage.ts';
import { binaryToXlsx } from '../xlsx/index.ts';
import { DocumentReader } from './DocumentReader.ts';
import { DocumentWriter } from './DocumentWriter.ts';

const signature = 'DOCY';

/** A text document as the binary that the editor opens. */
export function docxToBinary(bytes: Uint8Array, media: MediaStore, log: (line: string) => void): Uint8Array {
  const file = new SourcePackage(bytes, media, log);
  const main = file.related(file.parts.getRootPart(), 'officeDocument') ?? file.parts.getPart('/word/document.xml');
  if (!main) throw new DamagedFileError('the package holds no document');
  const memory = new CMemory();
  new DocumentReader(file, main, memory, log).write();
  return pack(signature, memory);
}

/** The file of a document that an editor has written. */
export function binaryToDocx(
  bytes: Uint8Array,
  pictures: PictureSource,
  log: (line: string) => void,
  hasMacros = false,
): Uint8Array {
  const stream = unpack(signature, bytes);
  if (!stream) throw new DamagedFileError('the input is no binary of a text document');
  const file = new TargetPackage('/word', pictures, log);
  file.hasMacros = hasMacros;
  file.makeWorkbook = (binary) => binaryToXlsx(binary, pictures, log);
  new DocumentWriter(file, stream).write();
  return file.savePacked();
}

export const docxToDocy = fileToBinary(FORMAT.docx, FORMAT.docy, docxToBinary);
export const docyToDocx = binaryToFile(FORMAT.docy, FORMAT.docx, binaryToDocx);
