import { type FormatCode, isMacroFile } from '#pravik/common/base/codes/fileFormats.ts';
import { unpack } from '#pravik/common/base/memory/binaryEnvelope.ts';
import type { FT_Stream2 } from '#pravik/common/base/memory/FT_Stream2.ts';
import { ZipArchive } from '#pravik/common/base/zip/ZipArchive.ts';
import { type PartType, Types } from '#pravik/common/xml/package/partTypes.ts';
import { FontLibrary } from '../fonts/FontLibrary.ts';
import type { Conversion, ConversionJob } from '../index.ts';
import { ExitCode } from '../module.ts';
import { metafileToSvg } from '../svg/metafileToSvg.ts';
import { DamagedFileError, EncryptedFileError, type MediaStore, OldFileError } from './SourcePackage.ts';
import { mainTypeOf, type PictureSource, packFile, TargetPackage } from './TargetPackage.ts';

// The roads between office files and the binaries that editors open: they differ only in what turns bytes into bytes.

type Log = (line: string) => void;

function run({ print }: ConversionJob, convert: () => void): number {
  try {
    convert();
    return ExitCode.success;
  } catch (error) {
    print(error instanceof Error ? error.message : String(error));
    if (error instanceof EncryptedFileError) return ExitCode.encryptedInput;
    if (error instanceof OldFileError) return ExitCode.oldInput;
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
const mainTypes: readonly (readonly [kinds: RegExp, main: PartType])[] = [
  [/application\/vnd\.[\w.-]+[.-]word(processingml)?\.[\w.]+\.main\+xml/, Types.mainDocument],
  [/application\/vnd\.[\w.-]+[.-](excel|spreadsheetml)\.[\w.]+\.main\+xml/, Types.workbook],
  [/application\/vnd\.[\w.-]+[.-](powerpoint|presentationml)\.[\w.]+\.main\+xml/, Types.presentation],
];
const macroPart = /\/vba(Project|Data)[^/]*$/i;
const macroEntry = /<(?:\w+:)?(?:Relationship|Override)\s[^>]*\/vba(?:Project|Data)[^>]*\/>/g;

/** Changes the text of a part. Answers whether that made a difference. */
function rewritePart(archive: ZipArchive, name: string, rewrite: (text: string) => string): boolean {
  const bytes = archive.getFile(name);
  const text = bytes ? new TextDecoder().decode(bytes) : '';
  const written = rewrite(text);
  if (written === text) return false;
  archive.addFile(name, new TextEncoder().encode(written));
  return true;
}

/**
 * A template or a slide show becomes a document, with macros or without: programs refuse files that say of themselves what
 * their name does not.
 */
function asDocument(bytes: Uint8Array, hasMacros: boolean): Uint8Array {
  const archive = ZipArchive.open(bytes);
  if (!archive) throw new DamagedFileError('the file is no package');
  const macros = hasMacros ? [] : archive.files.filter((name) => macroPart.test(name));
  for (const name of macros) archive.removeFile(name);
  const lists = macros.length > 0 ? archive.files.filter((name) => name.endsWith('.rels')) : [];
  for (const name of lists) rewritePart(archive, name, (text) => text.replace(macroEntry, ''));
  const isOther = rewritePart(archive, contentTypes, (text) =>
    mainTypes.reduce(
      (all, [kinds, main]) => all.replace(kinds, mainTypeOf(main.contentType, hasMacros)),
      macros.length > 0 ? text.replace(macroEntry, '') : text,
    ),
  );
  return isOther || macros.length > 0 ? archive.save() : bytes;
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
      const hasMacros = isMacroFile(output);
      FS.write(output, convert ? packFile(convert(bytes, lose, hasMacros)) : asDocument(bytes, hasMacros));
    }),
});
