/*
 * Turns the bytes of a presentation package into the editor's binary: it opens the package, gets
 * its main part, writes the signature and lets the reader add the rest to the same memory.
 */
import { FORMAT } from '#pravik/common/base/codes/fileFormats.ts';
import { beginBinary } from '#pravik/common/base/memory/binaryEnvelope.ts';
import { CMemory } from '#pravik/common/base/memory/CMemory.ts';
import { Types } from '#pravik/common/xml/package/partTypes.ts';
import { fileToBinary } from '../package/conversions.ts';
import { DamagedFileError, type MediaStore, SourcePackage } from '../package/SourcePackage.ts';
import { makePresentation } from './lostPresentation.ts';
import { PresentationReader } from './PresentationReader.ts';

/** What the binaries of presentations begin with. */
export const signature = 'PPTY';

/** A presentation as the binary that the editor opens. */
export function pptxToBinary(bytes: Uint8Array, media: MediaStore, log: (line: string) => void): Uint8Array {
  const file = new SourcePackage(bytes, media, log);
  // makePresentation can supply a root from the slides that are left; where there is none either,
  // the error below follows.
  const main = file.mainPart(Types.presentation, makePresentation);
  if (!main) throw new DamagedFileError('the package holds no presentation');
  const memory = new CMemory();
  // Comes before the reader, since the binary has to begin with the signature.
  beginBinary(signature, memory);
  new PresentationReader(file, main, memory, log).read();
  return memory.GetData();
}

export const pptxToPpty = fileToBinary(FORMAT.pptx, FORMAT.ppty, pptxToBinary);
