import { FORMAT } from '../../pravik/common/base/codes/fileFormats.ts';
import { pack, unpack } from '../../pravik/common/base/memory/binaryEnvelope.ts';
import { CMemory } from '../../pravik/common/base/memory/CMemory.ts';
import { FontLibrary } from '../fonts/FontLibrary.ts';
import type { Conversion, ConversionJob } from '../index.ts';
import { ExitCode } from '../module.ts';
import { DamagedFileError, EncryptedFileError, type MediaStore, SourcePackage } from '../package/SourcePackage.ts';
import { type PictureSource, TargetPackage } from '../package/TargetPackage.ts';
import { metafileToSvg } from '../svg/metafileToSvg.ts';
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
export function binaryToDocx(bytes: Uint8Array, pictures: PictureSource, log: (line: string) => void): Uint8Array {
  const stream = unpack(signature, bytes);
  if (!stream) throw new DamagedFileError('the input is no binary of a text document');
  const file = new TargetPackage('/word', pictures, log);
  new DocumentWriter(file, stream).write();
  return file.save();
}

function run({ print }: ConversionJob, convert: () => void): number {
  try {
    convert();
    return ExitCode.success;
  } catch (error) {
    print(error instanceof Error ? error.message : String(error));
    if (error instanceof EncryptedFileError) return ExitCode.encryptedInput;
    return error instanceof DamagedFileError ? ExitCode.damagedInput : ExitCode.failed;
  }
}

/** The pictures of the document go to the media folder, under the names that the binary has for them. */
export const docxToDocy: Conversion = {
  from: [FORMAT.docx],
  to: [FORMAT.docy],
  run: (job) =>
    run(job, () => {
      const { FS, parameters, print } = job;
      const { input, output, media } = parameters;
      FS.makeFolder(media);
      let fonts: FontLibrary | undefined;
      const store: MediaStore = {
        has: (name) => FS.exists(`${media}/${name}`),
        write: (name, bytes) => FS.write(`${media}/${name}`, bytes),
        drawMetafile(bytes) {
          fonts ??= new FontLibrary(FS, parameters.fonts);
          return metafileToSvg(bytes, fonts, (reason) => print(`a picture cannot be drawn: ${reason}`));
        },
      };
      try {
        FS.write(output, docxToBinary(FS.read(input), store, print));
      } finally {
        fonts?.shaper.close();
      }
    }),
};

export const docyToDocx: Conversion = {
  from: [FORMAT.docy],
  to: [FORMAT.docx],
  run: (job) =>
    run(job, () => {
      const { FS, parameters, print } = job;
      const { input, output, media } = parameters;
      const picture: PictureSource = (name) => {
        const path = `${media}/${name}`;
        return !name.includes('..') && FS.exists(path) && !FS.isFolder(path) ? FS.read(path) : undefined;
      };
      FS.write(output, binaryToDocx(FS.read(input), picture, print));
    }),
};
