import { zlibSync } from 'fflate';
import { unpackStream } from './hiddenStreams.ts';
import { changeObjects, endOf, placesIn, readEntries } from './objectTexts.ts';
import { type ChangedPicture, toPhoto } from './ownPictures.ts';
import { readBytes } from './readBytes.ts';

// The library writes pictures whose dots were blackened with three bytes for each: a scan of black and white is many times as
// large then, and a photograph as well, where it can't be packed in the library's memory.

type Entries = Map<string, string>;

/** How many objects a file had, and one more: all with higher numbers are new. */
function sizeOf(bytes: Uint8Array): number {
  const tail = readBytes(bytes.subarray(-2048));
  const [, table] = /^startxref\s+(\d+)/.exec(tail.slice(tail.lastIndexOf('startxref'))) ?? [];
  const text = readBytes(bytes.subarray(Number(table)));
  return Number(/\/Size\s+(\d+)/.exec(text)?.[1] ?? Number.NaN);
}

const packPhoto = (dots: Uint8Array, width: number, height: number): Promise<Uint8Array | null> =>
  toPhoto(width, height, (data) => {
    for (let from = 0, to = 0; to < data.length; from += 3, to += 4) {
      data.set(dots.subarray(from, from + 3), to);
      data[to + 3] = 255;
    }
  });

/** One bit for each dot where all are black or white, one byte where all are gray; null where there are colors. */
function packGray(dots: Uint8Array, width: number, height: number): { bits: number; data: Uint8Array } | null {
  const gray = new Uint8Array(width * height);
  let isPlain = true;
  for (let from = 0, to = 0; to < gray.length; from += 3, to++) {
    const value = dots[from]!;
    if (value !== dots[from + 1] || value !== dots[from + 2]) return null;
    isPlain &&= value === 0 || value === 255;
    gray[to] = value;
  }
  if (!isPlain) return { bits: 8, data: gray };
  const row = Math.ceil(width / 8);
  const data = new Uint8Array(row * height);
  for (let at = 0; at < gray.length; at++)
    if (gray[at]) data[Math.floor(at / width) * row + ((at % width) >> 3)]! |= 128 >> ((at % width) & 7);
  return { bits: 1, data };
}

/** Answers a file with such pictures packed again; null where there is nothing to do. The opened file tells which are new. */
export async function packPictures(
  bytes: Uint8Array,
  opened: Uint8Array,
  pictures: readonly ChangedPicture[],
): Promise<Uint8Array<ArrayBuffer> | null> {
  const first = sizeOf(opened);
  const text = readBytes(bytes);
  const changed = new Map<number, Entries>();
  const streams = new Map<number, Uint8Array>();
  for (const [number, start] of placesIn(text)) {
    if (!(number >= first) || !text.startsWith('<<', start)) continue;
    const end = endOf(text, start);
    const entries = readEntries(text.slice(start, end));
    const [width, height] = [Number(entries.get('Width')), Number(entries.get('Height'))];
    const picture = pictures.find((one) => one.width === width && one.height === height);
    const isRaw = entries.get('ColorSpace') === '/DeviceRGB' && entries.get('BitsPerComponent') === '8';
    const begin = /\s*stream\r?\n/y;
    begin.lastIndex = end;
    if (!picture || !isRaw || entries.get('Filter') !== '/FlateDecode' || !begin.test(text)) continue;
    const stream = bytes.subarray(begin.lastIndex, begin.lastIndex + Number(entries.get('Length')));
    const dots = unpackStream(stream, '/FlateDecode');
    if (dots?.length !== 3 * width * height) continue;
    const photo = picture.isPhoto ? await packPhoto(dots, width, height) : null;
    const gray = photo ? null : packGray(dots, width, height);
    const packed = photo ?? (gray && zlibSync(gray.data));
    if (!packed || packed.length >= stream.length) continue;
    if (photo) entries.set('Filter', '/DCTDecode');
    else entries.set('ColorSpace', '/DeviceGray').set('BitsPerComponent', String(gray!.bits));
    changed.set(number, entries.set('Length', String(packed.length)));
    streams.set(number, packed);
  }
  return changed.size > 0 ? changeObjects(bytes, text, changed, [], streams) : null;
}
