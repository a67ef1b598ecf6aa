import { Base64, encodeBase64 } from '../base/codecs/Base64.ts';
import { packBytes } from '../base/zip/packBytes.ts';
import { deflated, unpackEntry } from '../base/zip/unpackEntry.ts';

/** So many bytes are packed: browsers take seconds to hand over the letters of a long payload. */
const muchData = 500_000;
/** Before the length of packed data. */
const mark = 'packed';

/** A long payload as text; null for one that can go as it is. */
export function packPayload(bytes: Uint8Array): string | null {
  if (bytes.length < muchData) return null;
  return `${mark}${bytes.length};${encodeBase64(packBytes(bytes, { level: 1 }))}`;
}

/** The bytes of such a text; null for any other, or a damaged one. */
export function unpackPayload(data: string): Uint8Array | null {
  if (!data.startsWith(mark)) return null;
  const at = data.indexOf(';');
  const size = Number.parseInt(data.slice(mark.length, at), 10);
  try {
    const packed = Base64.decode(data, false, undefined, at + 1);
    return unpackEntry({ name: 'copied data', method: deflated, size, packed });
  } catch {
    return null;
  }
}
