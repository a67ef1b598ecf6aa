import { gunzipSync, unzipSync } from 'fflate';
import { decodeXml } from '../../common/xml/entities.ts';
import type { BlackTexts } from './BlackTexts.ts';
import { readItems } from './objectTexts.ts';
import { PdfFile, PdfRefusal } from './PdfFile.ts';
import type { Pdfium } from './pdfium.ts';
import { readBytes } from './readBytes.ts';
import { unpack } from './unpack.ts';

// What streams say that no page shows: descriptions in XML, scripts, attached files.

/** Files within files within files: who goes on there has something else in mind. */
const deepest = 4;
/** An attachment that grows further when it is unpacked is one of those that are made to fill the memory. */
const mostBytes = 1 << 28;

function fromHex(text: string): Uint8Array {
  const digits = text.replace(/>[\s\S]*|[^\da-f]/gi, '');
  return Uint8Array.from(digits.match(/../g) ?? [], (pair) => Number.parseInt(pair, 16));
}

/** Five letters stand for four bytes. */
function fromBase85(text: string): Uint8Array {
  const letters = text.replace(/~>?[\s\S]*|\s/g, '').replaceAll('z', '!!!!!');
  const bytes: number[] = [];
  for (let at = 0; at < letters.length; at += 5) {
    const group = letters.slice(at, at + 5);
    let number = 0;
    for (const letter of group.padEnd(5, 'u')) number = number * 85 + letter.charCodeAt(0) - 33;
    for (let index = 0; index < group.length - 1; index++) bytes.push(Math.floor(number / 256 ** (3 - index)) & 255);
  }
  return Uint8Array.from(bytes);
}

const unpackers: Readonly<Record<string, ((bytes: Uint8Array) => Uint8Array) | undefined>> = {
  '/FlateDecode': unpack,
  '/ASCIIHexDecode': (bytes) => fromHex(readBytes(bytes)),
  '/ASCII85Decode': (bytes) => fromBase85(readBytes(bytes)),
};

/** What a stream holds; null where nobody here can unpack it. */
export function unpackStream(bytes: Uint8Array, filter: string | undefined): Uint8Array | null {
  let unpacked = bytes;
  for (const name of filter?.startsWith('[') ? readItems(filter) : filter ? [filter] : []) {
    const run = unpackers[name];
    if (!run) return null;
    unpacked = run(unpacked);
  }
  // The library writes descriptions as they were packed, and doesn't say so.
  return !filter && isPacked(unpacked) ? unpack(unpacked) : unpacked;
}

/** In pictures and the like, shorter words stand by chance. */
const shortestInNoise = 6;
const isNoise = (bytes: Uint8Array): boolean => bytes.some((byte) => byte < 9);

const decoders = ['windows-1252', 'utf-8', 'utf-16le', 'utf-16be'].map((name) => new TextDecoder(name));

/** What bytes may say, each way that they can be read. */
function* readingsOf(bytes: Uint8Array): Generator<string> {
  const [narrow, ...others] = decoders;
  yield narrow!.decode(bytes);
  const isPlain = bytes.every((byte) => byte > 0 && byte < 128);
  // In older formats, texts with two bytes for a letter begin anywhere.
  if (!isPlain) for (const decoder of others) for (const start of [0, 1]) yield decoder.decode(bytes.subarray(start));
}

/** Words can be parted by tags, and written by the numbers of their letters. */
const withoutTags = (text: string): string => decodeXml(text.replace(/<[^<>]*>/g, ''));

/** Whether bytes begin as packed streams do. */
export const isPacked = ([first = 0, second = 0]: Uint8Array): boolean =>
  first === 0x78 && (256 * first + second) % 31 === 0;

function filesWithin(bytes: Uint8Array): readonly Uint8Array[] {
  const [first, second, third] = bytes;
  if (isPacked(bytes)) return [unpack(bytes)];
  try {
    if (first === 0x1f && second === 0x8b) return [gunzipSync(bytes)];
    if (first !== 0x50 || second !== 0x4b || third !== 3) return [];
    let size = 0;
    const filter = ({ originalSize }: { originalSize: number }): boolean => {
      size += originalSize;
      return size < mostBytes;
    };
    return Object.entries(unzipSync(bytes, { filter })).flatMap(([name, file]) => [
      new TextEncoder().encode(name),
      file,
    ]);
  } catch {
    // Damaged ones are searched as they are.
    return [];
  }
}

function* pagesWithin(pdfium: Pdfium, bytes: Uint8Array): Generator<string> {
  if (readBytes(bytes.subarray(0, 5)) !== '%PDF-') return;
  let file: PdfFile;
  try {
    file = new PdfFile(pdfium, bytes);
  } catch (error) {
    // Locked and damaged ones can't be read.
    if (error instanceof PdfRefusal) return;
    throw error;
  }
  try {
    for (let page = 0; page < file.pageCount; page++) {
      yield file.getText(page);
      for (const { value, label, options } of file.getNotes(page).fields) yield [value, label, ...options].join('\n');
      for (const { said } of file.getRemarks(page)) yield said;
    }
  } finally {
    file.close();
  }
}

/** Whether bytes say something that was blacked out: as a text, in XML, or as a file of pages or of other files. */
export function saysBlack(pdfium: Pdfium, black: BlackTexts, bytes: Uint8Array, depth = 0): boolean {
  const least = isNoise(bytes) ? shortestInNoise : undefined;
  for (const text of readingsOf(bytes)) {
    if (black.isIn(text, least)) return true;
    // Scripts and drawings have texts in brackets, which may be parted, too.
    if (text.includes('<') && black.isIn(withoutTags(text), least)) return true;
    if (text.includes(')') && black.isIn(text.replace(/\)[^()]{0,40}\(/g, ''), least)) return true;
  }
  for (const text of pagesWithin(pdfium, bytes)) if (black.isIn(text)) return true;
  return depth < deepest && filesWithin(bytes).some((file) => saysBlack(pdfium, black, file, depth + 1));
}

/** Whether the description of a file says something of that, or has a small picture of its first page. */
export function describesBlack(black: BlackTexts, bytes: Uint8Array): boolean {
  const [, wide] = decoders;
  const text = wide!.decode(bytes);
  if (/<[\w:]*Thumbnails\b/.test(text)) return true;
  const values = Array.from(text.matchAll(/="([^"]*)"|>([^<>]+)</g), ([, attribute, content]) =>
    decodeXml(attribute ?? content!),
  );
  return values.some((value) => black.without(value) !== value);
}
