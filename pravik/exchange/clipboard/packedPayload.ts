import { Base64, encodeBase64 } from '../../common/base/codecs/Base64.ts';
import { packBytes } from '../../common/base/zip/packBytes.ts';
import { deflated, unpackEntry } from '../../common/base/zip/unpackEntry.ts';

/** So many bytes are packed: browsers take seconds to hand over the letters of a long payload. */
const muchData = 500_000;
/** Before the length of packed data. */
const mark = 'packed';
/** Before each picture that lies behind the data. */
const pictureMark = '|';

/**
 * A payload as text, with pictures as addresses that hold them: they are packed already, and stay as they are. Null for a
 * short one without any, which can go as it is.
 */
export function packPayload(bytes: Uint8Array, pictures: Iterable<string> = []): string | null {
  const beside = [...pictures];
  if (bytes.length < muchData && !beside.length) return null;
  const packed = `${mark}${bytes.length};${encodeBase64(packBytes(bytes, { level: 1 }))}`;
  return [packed, ...beside].join(pictureMark);
}

/** The bytes of such a text, and its pictures; null for any other, or a damaged one. */
export function unpackPayload(data: string): { readonly bytes: Uint8Array; readonly pictures: string[] } | null {
  if (!data.startsWith(mark)) return null;
  const [letters = '', ...pictures] = data.split(pictureMark);
  const at = letters.indexOf(';');
  const size = Number.parseInt(letters.slice(mark.length, at), 10);
  try {
    const packed = Base64.decode(letters, false, undefined, at + 1);
    return { bytes: unpackEntry({ name: 'copied data', method: deflated, size, packed }), pictures };
  } catch {
    return null;
  }
}
