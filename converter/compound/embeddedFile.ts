import { ZipArchive } from '#pravik/common/base/zip/ZipArchive.ts';
import { type CompoundEntry, CompoundFile } from './CompoundFile.ts';
import { type CompoundFolder, writeCompoundFile } from './writeCompoundFile.ts';

// What a person gets of an object that a document holds: the file that was put into it, as it was. Some programs pack it
// into a file of streams, with what is seen of it and its name beside it.

export interface EmbeddedFile {
  readonly name: string;
  readonly bytes: Uint8Array;
}

/** The streams of old office files. The object as a whole is such a file then. */
const oldFiles: readonly (readonly [stream: string, ending: string])[] = [
  ['WordDocument', 'doc'],
  ['Workbook', 'xls'],
  ['Book', 'xls'],
  ['PowerPoint Document', 'ppt'],
  ['VisioDocument', 'vsd'],
];
const folders: readonly (readonly [folder: string, ending: string])[] = [
  ['word/', 'docx'],
  ['xl/', 'xlsx'],
  ['ppt/', 'pptx'],
  ['visio/', 'vsdx'],
];
const openKinds: readonly (readonly [kind: string, ending: string])[] = [
  ['text', 'odt'],
  ['spreadsheet', 'ods'],
  ['presentation', 'odp'],
  ['graphics', 'odg'],
  ['formula', 'odf'],
  ['chart', 'odc'],
];
const beginnings: readonly (readonly [start: readonly number[], ending: string])[] = [
  [[0x25, 0x50, 0x44, 0x46], 'pdf'],
  [[0x89, 0x50, 0x4e, 0x47], 'png'],
  [[0xff, 0xd8, 0xff], 'jpg'],
  [[0x42, 0x4d], 'bmp'],
  [[0x7b, 0x5c, 0x72, 0x74, 0x66], 'rtf'],
];

function endingOf(bytes: Uint8Array): string {
  const known = beginnings.find(([start]) => start.every((byte, index) => bytes[index] === byte));
  if (known) return known[1];
  const archive = ZipArchive.open(bytes);
  if (!archive) return 'bin';
  const names = archive.files;
  const office = folders.find(([folder]) => names.some((name) => name.startsWith(folder)));
  if (office) return office[1];
  const kind = new TextDecoder().decode(archive.getFile('mimetype') ?? new Uint8Array(0));
  return openKinds.find(([name]) => kind.endsWith(`.${name}`))?.[1] ?? 'zip';
}

const oldLetters = new TextDecoder('windows-1252');
const wideLetters = new TextDecoder('utf-16le');

/** A name that leads into no folder. */
const plainName = (name: string): string =>
  name
    .slice(Math.max(name.lastIndexOf('/'), name.lastIndexOf('\\')) + 1)
    .replace(/[\p{Cc}\p{Cf}<>:"|?*]/gu, '')
    .trim();

/** A file that was packed with its name and its old places. Null where the stream holds the bare data of some program. */
function readPackedFile(stream: Uint8Array): EmbeddedFile | null {
  const view = new DataView(stream.buffer, stream.byteOffset, stream.byteLength);
  let at = 6;
  const text = (): string => {
    const end = stream.indexOf(0, at);
    if (end < 0) throw new RangeError('the text has no end');
    const found = oldLetters.decode(stream.subarray(at, end));
    at = end + 1;
    return found;
  };
  const size = (): number => {
    at += 4;
    return view.getUint32(at - 4, true);
  };
  const wideText = (): string => {
    const length = size() * 2;
    at += length;
    return wideLetters.decode(stream.subarray(at - length, at));
  };
  try {
    if (view.getUint16(4, true) !== 2) return null;
    let name = text();
    text();
    at += 4;
    const skipped = size();
    at += skipped;
    const length = size();
    if (at + length > stream.length) return null;
    const bytes = stream.slice(at, at + length);
    at += length;
    if (at + 8 <= stream.length) {
      // The same names again, in letters of all scripts: where the file lay for a while, and its own.
      wideText();
      name = wideText() || name;
    }
    return { name: plainName(name), bytes };
  } catch (error) {
    if (error instanceof RangeError) return null;
    throw error;
  }
}

/** The program that packs files of all kinds. */
export const packer = { name: 'Package', id: '0c0003000000000000c0000000000046' };

/** A file of any kind as an object that a document can hold, with its name. */
export function packFile(name: string, bytes: Uint8Array): Uint8Array {
  const own = plainName(name);
  // Letters that older programs don't know are lines there; the whole name stands behind the file.
  const narrow = Uint8Array.from(`${own.replace(/[^ -~]/g, '_')}\0`, (letter) => letter.charCodeAt(0));
  const wide = Uint16Array.from(own, (letter) => letter.charCodeAt(0));
  const size = (length: number): Uint8Array => new Uint8Array(Uint32Array.of(length).buffer);
  const names = [own, own, own].flatMap(() => [size(wide.length), new Uint8Array(wide.buffer)]);
  const parts = [
    ...[Uint8Array.of(2, 0), narrow, narrow, Uint8Array.of(0, 0, 3, 0), size(narrow.length), narrow],
    ...[size(bytes.length), bytes, ...names],
  ];
  const length = parts.reduce((sum, part) => sum + part.length, 0);
  const stream = new Uint8Array(4 + length);
  let at = 0;
  for (const part of [size(length), ...parts]) {
    stream.set(part, at);
    at += part.length;
  }
  return writeCompoundFile({ '\x01Ole10Native': stream }, packer.id);
}

/** What the program calls its objects, such as "Worksheet". */
function kindName(file: CompoundFile): string | undefined {
  const stream = file.read('\x01CompObj');
  if (!stream || stream.length < 32) return undefined;
  const length = new DataView(stream.buffer, stream.byteOffset).getUint32(28, true);
  const name = plainName(oldLetters.decode(stream.subarray(32, 32 + Math.min(length, 80))));
  // Letters of other scripts were written as some old system had them.
  return /^[ -~]+$/.test(name) ? name : undefined;
}

/** A stream of an object; nothing where it has none, or is damaged: the object is kept all the same. */
export function streamOf(bytes: Uint8Array, name: string): Uint8Array | undefined {
  try {
    return new CompoundFile(bytes).read(name);
  } catch {
    return undefined;
  }
}

/** The name by which an object finds its program; nothing where it has none, or is damaged. */
export function programOf(bytes: Uint8Array): string | undefined {
  const stream = streamOf(bytes, '\x01CompObj');
  if (!stream) return undefined;
  const view = new DataView(stream.buffer, stream.byteOffset, stream.byteLength);
  let at = 28;
  const block = (): Uint8Array => {
    const length = view.getUint32(at, true);
    // Formats that systems know have a number in place of a name.
    const size = length >= 0xffff_fffe ? 4 : length;
    at += 4 + size;
    return stream.subarray(at - size, at);
  };
  try {
    block();
    block();
    return plainName(oldLetters.decode(block())) || undefined;
  } catch (error) {
    if (error instanceof RangeError) return undefined;
    throw error;
  }
}

function readCompound(bytes: Uint8Array, usualName: string): EmbeddedFile {
  const file = new CompoundFile(bytes);
  const packed = file.read('\x01Ole10Native');
  const own = packed && readPackedFile(packed);
  const name = kindName(file) ?? usualName;
  if (own) return own.name ? own : { ...own, name: `${name}.${endingOf(own.bytes)}` };
  const inner = packed?.slice(4) ?? file.read('Package') ?? file.read('EmbeddedOdf') ?? file.read('CONTENTS');
  if (inner) return { name: `${name}.${endingOf(inner)}`, bytes: inner };
  const old = oldFiles.find(([stream]) => file.find(stream));
  return { name: `${name}.${old?.[1] ?? 'bin'}`, bytes };
}

/** The file in an embedded object. `part` is the name that the object has in its document. */
export function embeddedFile(bytes: Uint8Array, part: string | null): EmbeddedFile {
  const partName = plainName(part ?? '').replace(/\.\w+$/, '');
  const usualName = !partName || /^oleObject\d*$/i.test(partName) ? 'Object' : partName.replaceAll('_', ' ');
  if (CompoundFile.isCompound(bytes)) {
    try {
      return readCompound(bytes, usualName);
    } catch {
      // A damaged object is still worth saving.
    }
  }
  return { name: `${usualName}.${endingOf(bytes)}`, bytes };
}

/** Where newer programs put their files. */
const packageStream = 'Package';
/** A picture of what was in the object. */
const oldPicture = '\x02OlePres';

const copyOf = ({ children }: CompoundEntry): CompoundFolder =>
  Object.fromEntries(children.map((child) => [child.name, child.isFolder ? copyOf(child) : child.read()]));

/** A folder of a compound file as a file of its own. */
export const folderAsFile = (folder: CompoundEntry): Uint8Array => writeCompoundFile(copyOf(folder), folder.classId);

/** The object with another file of the same program in it. Null where that has no place of its own there. */
export function replaceEmbeddedFile(bytes: Uint8Array, file: Uint8Array): Uint8Array | null {
  if (!CompoundFile.isCompound(bytes)) return file;
  const { root } = new CompoundFile(bytes);
  if (!root.children.some(({ name }) => name === packageStream)) return null;
  const streams = Object.entries(copyOf(root)).filter(([name]) => !name.startsWith(oldPicture));
  return writeCompoundFile({ ...Object.fromEntries(streams), [packageStream]: file }, root.classId);
}
