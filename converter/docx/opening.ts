/*
 * Opens text documents: the bytes of a package go through SourcePackage and DocumentReader into a
 * CMemory, which is packed behind the signature. The exported conversion wraps the plain one to
 * load what inserted files need before that work starts.
 */
import { FORMAT } from '#pravik/common/base/codes/fileFormats.ts';
import { pack } from '#pravik/common/base/memory/binaryEnvelope.ts';
import { CMemory } from '#pravik/common/base/memory/CMemory.ts';
import { Types } from '#pravik/common/xml/package/partTypes.ts';
import type { Conversion } from '../index.ts';
import { fileToBinary } from '../package/conversions.ts';
import { DamagedFileError, type MediaStore, SourcePackage } from '../package/SourcePackage.ts';
import { DocumentReader } from './DocumentReader.ts';
import { loadOtherKinds, takesInFiles } from './insertedFiles.ts';

/** What the binaries of text documents begin with. */
export const signature = 'DOCY';

/** A text document as the binary that the editor opens. */
export function docxToBinary(bytes: Uint8Array, media: MediaStore, log: (line: string) => void): Uint8Array {
  // Media and log are handed on here; the reader below works on this one package.
  const file = new SourcePackage(bytes, media, log);
  const main = file.mainPart(Types.mainDocument);
  // Without a main part there is nothing to read, so this ends the conversion with an error rather
  // than with an empty document.
  if (!main) throw new DamagedFileError('the package holds no document');
  const memory = new CMemory();
  new DocumentReader(file, main, memory, log).read();
  return pack(signature, memory);
}

/**
 * Kept apart so that the conversion below can take over its other members and still call its run.
 */
const plainDocx = fileToBinary(FORMAT.docx, FORMAT.docy, docxToBinary);

export const docxToDocy: Conversion = {
  ...plainDocx,
  // docxToBinary gives its result at once and cannot wait for anything, so the loading has to be
  // finished before it is called.
  async run(job) {
    // The input is read here only to decide; files that take in no others are spared the loading.
    if (takesInFiles(job.FS.read(job.parameters.input))) await loadOtherKinds();
    return plainDocx.run(job);
  },
};
