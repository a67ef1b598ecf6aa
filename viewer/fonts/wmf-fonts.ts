/*
 * Walks the records of a WMF picture and swaps the face in each font record that has a substitute.
 * Untouched stretches are only viewed, and copied once when all pieces are joined. A new face can
 * change a record's length, so the sizes in the header are written again at the end.
 */
import { joinBytes } from '#pravik/common/base/joinBytes.ts';
import { type RenameFace, substituteFor } from './emf-fonts.ts';

const placeableKey = 0x9ac6cdd7;
const createFontIndirect = 0x02fb;
const faceAt = 6 + 18;
const headerWords = 9;

const windows1252 = new TextDecoder('windows-1252');

/** A font record with its face renamed, or nothing when it stays. */
function renameFont(record: Uint8Array, rename: RenameFace): Uint8Array | undefined {
  // Without a closing zero the face runs to the end of the record.
  const end = record.indexOf(0, faceAt);
  const face = windows1252.decode(record.subarray(faceAt, end < 0 ? record.length : end));
  const substitute = substituteFor(face, rename);
  if (!substitute) return undefined;
  // Leaves room for a closing zero and keeps whole words: 4 letters take 6 bytes, and so do 5.
  const renamed = new Uint8Array(faceAt + 2 * Math.floor(substitute.length / 2 + 1));
  renamed.set(record.subarray(0, faceAt));
  renamed.set(new TextEncoder().encode(substitute), faceAt);
  new DataView(renamed.buffer).setUint32(0, renamed.length / 2, true);
  return renamed;
}

/** A WMF picture whose font records name the substitutes, or nothing when none needs one. The input stays as it is. */
export function renameWmfFonts(bytes: Uint8Array, rename: RenameFace): Uint8Array | undefined {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  const header = bytes.length >= 40 && view.getUint32(0, true) === placeableKey ? 22 : 0;
  if (bytes.length < header + 18) return undefined;
  const kind = view.getUint16(header, true);
  if ((kind !== 1 && kind !== 2) || view.getUint16(header + 2, true) !== headerWords) return undefined;

  const pieces: Uint8Array[] = [];
  let copied = 0;
  let longest = view.getUint32(header + 12, true);
  for (let at = header + 2 * headerWords; at + 6 <= bytes.length; ) {
    const words = view.getUint32(at, true);
    const end = at + 2 * words;
    const type = view.getUint16(at + 4, true);
    // A record of fewer than three words cannot hold its own size and type, and a size of zero
    // would keep the loop in place. What follows the stop is still copied.
    if (words < 3 || end > bytes.length || type === 0) break;
    const isFont = type === createFontIndirect && end - at > faceAt;
    const renamed = isFont ? renameFont(bytes.subarray(at, end), rename) : undefined;
    if (renamed) {
      pieces.push(bytes.subarray(copied, at), renamed);
      copied = end;
      longest = Math.max(longest, renamed.length / 2);
    }
    at = end;
  }
  if (pieces.length === 0) return undefined;
  const result = joinBytes([...pieces, bytes.subarray(copied)]);
  const written = new DataView(result.buffer);
  // Sizes count words of two bytes, without the 22 bytes that may precede the header.
  written.setUint32(header + 6, (result.length - header) >> 1, true);
  written.setUint32(header + 12, longest, true);
  return result;
}
