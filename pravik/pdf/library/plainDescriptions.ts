import { isPacked } from './hiddenStreams.ts';
import { changeObjects, objectIn, readEntries } from './objectTexts.ts';
import { readBytes } from './readBytes.ts';
import { unpack } from './unpack.ts';

/**
 * The library writes the descriptions of a file in XML as they were packed, and no longer says that they are: nobody could read
 * them any more. Answers the file with plain ones.
 */
export function withPlainDescriptions(bytes: Uint8Array<ArrayBuffer>): Uint8Array<ArrayBuffer> {
  const text = readBytes(bytes);
  const changed = new Map<number, Map<string, string>>();
  const streams = new Map<number, Uint8Array>();
  for (const { index, 0: head, 1: number } of text.matchAll(
    /(?<!\d)(\d+) 0 obj\s*<<[^<>]*\/Type ?\/Metadata[^<>]*>>\s*stream\r?\n/g,
  )) {
    const entries = readEntries(objectIn(text, Number(number)));
    const start = index + head.length;
    const stream = bytes.subarray(start, start + Number(entries.get('Length')));
    if (entries.has('Filter') || !isPacked(stream)) continue;
    const plain = unpack(stream);
    changed.set(Number(number), entries.set('Length', String(plain.length)));
    streams.set(Number(number), plain);
  }
  return changed.size > 0 ? changeObjects(bytes, text, changed, [], streams) : bytes;
}
