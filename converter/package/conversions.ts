import { type FormatCode, isMacroFile } from '#pravik/common/base/codes/fileFormats.ts';
import { unpack } from '#pravik/common/base/memory/binaryEnvelope.ts';
import type { FT_Stream2 } from '#pravik/common/base/memory/FT_Stream2.ts';
import { ZipArchive } from '#pravik/common/base/zip/ZipArchive.ts';
import { FontLibrary } from '../fonts/FontLibrary.ts';
import type { Conversion, ConversionJob } from '../index.ts';
import { ExitCode } from '../module.ts';
import { metafileToSvg } from '../svg/metafileToSvg.ts';
import { DamagedFileError, EncryptedFileError, type MediaStore } from './SourcePackage.ts';
import { type PictureSource, packFile, TargetPackage } from './TargetPackage.ts';

// The roads between office files and the binaries that editors open: they differ only in what turns bytes into bytes.

type Log = (line: string) => void;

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

/** Makes the file of a document that an editor has written. */
export const binaryReader =
  (
    { signature, kind, folder }: { signature: string; kind: string; folder: string },
    write: (file: TargetPackage, stream: FT_Stream2, pictures: PictureSource, log: Log) => void,
  ) =>
  (bytes: Uint8Array, pictures: PictureSource, log: Log, hasMacros = false): Uint8Array => {
    const stream = unpack(signature, bytes);
    if (!stream) throw new DamagedFileError(`the input is no binary of a ${kind}`);
    const file = new TargetPackage(folder, pictures, log);
    file.hasMacros = hasMacros;
    write(file, stream, pictures, log);
    return file.savePacked();
  };

/** The pictures of the document go to the media folder, under the names that the binary has for them. */
export const fileToBinary = (
  from: FormatCode,
  to: FormatCode,
  convert: (bytes: Uint8Array, media: MediaStore, log: Log) => Uint8Array,
): Conversion => ({
  from: [from],
  to: [to],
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
        FS.write(output, convert(FS.read(input), store, job.lose));
      } finally {
        fonts?.shaper.close();
      }
    }),
});

export const binaryToFile = (
  from: FormatCode,
  to: FormatCode,
  convert: (bytes: Uint8Array, pictures: PictureSource, log: Log, hasMacros: boolean) => Uint8Array,
): Conversion => ({
  from: [from],
  to: [to],
  run: (job) =>
    run(job, () => {
      const { FS, parameters, lose } = job;
      const { input, output, media } = parameters;
      const picture: PictureSource = (name) => {
        const path = `${media}/${name}`;
        return !name.includes('..') && FS.exists(path) && !FS.isFolder(path) ? FS.read(path) : undefined;
      };
      FS.write(output, convert(FS.read(input), picture, lose, isMacroFile(output)));
    }),
});

const contentTypes = '[Content_Types].xml';
const mainTypes: readonly (readonly [of: RegExp, document: string])[] = [
  [/(wordprocessingml|ms-word)\.template\b/, '$1.document'],
  [/(spreadsheetml|ms-excel)\.template\b/, '$1.sheet'],
  [/(presentationml|ms-powerpoint)\.(template|slideshow)\b/, '$1.presentation'],
  [/macroEnabledTemplate/, 'macroEnabled'],
];

/** A template or a slide show becomes a document: programs refuse files that say of themselves what their name does not. */
function asDocument(bytes: Uint8Array): Uint8Array {
  const archive = ZipArchive.open(bytes);
  const types = archive?.getFile(contentTypes);
  if (!archive || !types) return bytes;
  const text = new TextDecoder().decode(types);
  const written = mainTypes.reduce((all, [type, document]) => all.replace(type, document), text);
  if (written === text) return bytes;
  archive.addFile(contentTypes, new TextEncoder().encode(written));
  return archive.save();
}

/**
 * A file of another format as one of the open standard, and a file of the asked format as it is. Macros come along where the
 * name of the new file says that it has some.
 */
export const fileToFile = (
  from: FormatCode,
  to: FormatCode,
  convert?: (bytes: Uint8Array, log: Log, keepsMacros: boolean) => Uint8Array,
): Conversion => ({
  from: [from],
  to: [to],
  run: (job) =>
    run(job, () => {
      const { FS, parameters, lose } = job;
      const { input, output } = parameters;
      const bytes = FS.read(input);
      FS.write(output, convert ? packFile(convert(bytes, lose, isMacroFile(output))) : asDocument(bytes));
    }),
});
