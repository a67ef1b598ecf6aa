import { joinBytes } from '#pravik/common/base/joinBytes.ts';

/** Gives the name of the font that stands in for a face, or nothing when the face stays. */
export type RenameFace = (face: string) => string | undefined;

const createFont = 82;
const comment = 70;
const endOfFile = 14;
const headerType = 1;
const emfSignature = 0x464d4520;
const plusSignature = 0x2b464d45;
const plusObject = 0x4008;
const plusFont = 6;
const continued = 0x8000;

const faceAt = 40;
const faceUnits = 32;

const viewOf = (bytes: Uint8Array): DataView => new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);

export const isEmf = (bytes: Uint8Array): boolean =>
  bytes.length >= 88 &&
  viewOf(bytes).getUint32(0, true) === headerType &&
  viewOf(bytes).getUint32(40, true) === emfSignature;

/** The new name for a face, when there is one that fits a picture's font record. */
export function substituteFor(face: string, rename: RenameFace): string | undefined {
  const substitute = rename(face);
  const fits = substitute !== undefined && substitute.length < faceUnits && /^[ -~]+$/.test(substitute);
  return fits && substitute !== face ? substitute : undefined;
}

function readUnits(view: DataView, at: number, count: number): string {
  let text = '';
  for (let i = 0; i < count; i++) {
    const unit = view.getUint16(at + 2 * i, true);
    if (unit === 0) break;
    text += String.fromCharCode(unit);
  }
  return text;
}

/** The records of a picture, up to its end or to the first that cannot be right. */
function* recordsOf(bytes: Uint8Array): Generator<{ type: number; at: number; size: number }> {
  const view = viewOf(bytes);
  for (let at = 0; at + 8 <= bytes.length; ) {
    const type = view.getUint32(at, true);
    const size = view.getUint32(at + 4, true);
    if (size < 8 || size % 4 !== 0 || at + size > bytes.length) return;
    yield { type, at, size };
    if (type === endOfFile) return;
    at += size;
  }
}

/** A font object of the extended records with its family renamed, or nothing when it stays. */
function renamePlusFont(record: Uint8Array, rename: RenameFace): Uint8Array | undefined {
  const view = viewOf(record);
  const nameAt = 12 + 24;
  if (record.length < nameAt) return undefined;
  const length = Math.min(view.getUint32(nameAt - 4, true), Math.floor((record.length - nameAt) / 2));
  const substitute = substituteFor(readUnits(view, nameAt, length), rename);
  if (!substitute) return undefined;
  const size = nameAt + 4 * Math.ceil(substitute.length / 2);
  const renamed = new Uint8Array(size);
  renamed.set(record.subarray(0, nameAt));
  const written = viewOf(renamed);
  written.setUint32(4, size, true);
  written.setUint32(8, size - 12, true);
  written.setUint32(nameAt - 4, substitute.length, true);
  for (let i = 0; i < substitute.length; i++) written.setUint16(nameAt + 2 * i, substitute.charCodeAt(i), true);
  return renamed;
}

/** A comment record with the fonts of the extended records in it renamed, or nothing when there are none to rename. */
function renameComment(record: Uint8Array, rename: RenameFace): Uint8Array | undefined {
  const view = viewOf(record);
  if (record.length < 16 || view.getUint32(12, true) !== plusSignature) return undefined;
  const end = Math.min(12 + view.getUint32(8, true), record.length);
  const pieces = [record.subarray(0, 16)];
  let isRenamed = false;
  let at = 16;
  while (at + 12 <= end) {
    const size = view.getUint32(at + 4, true);
    if (size < 12 || size % 4 !== 0 || at + size > end) break;
    const flags = view.getUint16(at + 2, true);
    const isFont =
      view.getUint16(at, true) === plusObject && ((flags >> 8) & 0x7f) === plusFont && !(flags & continued);
    const inner = record.subarray(at, at + size);
    const renamed = isFont ? renamePlusFont(inner, rename) : undefined;
    isRenamed ||= renamed !== undefined;
    pieces.push(renamed ?? inner);
    at += size;
  }
  if (!isRenamed) return undefined;
  const result = joinBytes([...pieces, record.subarray(at)]);
  const grown = result.length - record.length;
  viewOf(result).setUint32(4, result.length, true);
  viewOf(result).setUint32(8, view.getUint32(8, true) + grown, true);
  return result;
}

function renamePlusFonts(bytes: Uint8Array, rename: RenameFace): Uint8Array | undefined {
  const pieces: Uint8Array[] = [];
  let copied = 0;
  for (const { type, at, size } of recordsOf(bytes)) {
    const renamed = type === comment ? renameComment(bytes.subarray(at, at + size), rename) : undefined;
    if (!renamed) continue;
    pieces.push(bytes.subarray(copied, at), renamed);
    copied = at + size;
  }
  if (pieces.length === 0) return undefined;
  const result = joinBytes([...pieces, bytes.subarray(copied)]);
  // The header knows the picture's length.
  const view = viewOf(result);
  view.setUint32(48, view.getUint32(48, true) + result.length - bytes.length, true);
  return result;
}

/** An EMF picture whose font records name the substitutes, or nothing when none needs one. The input stays as it is. */
export function renameEmfFonts(bytes: Uint8Array, rename: RenameFace): Uint8Array | undefined {
  if (!isEmf(bytes)) return undefined;
  let copy: Uint8Array | undefined;
  for (const { type, at, size } of recordsOf(bytes)) {
    if (type !== createFont || size < faceAt + 2 * faceUnits) continue;
    const substitute = substituteFor(readUnits(viewOf(bytes), at + faceAt, faceUnits), rename);
    if (!substitute) continue;
    copy ??= bytes.slice();
    const view = viewOf(copy);
    for (let i = 0; i < faceUnits; i++) {
      view.setUint16(at + faceAt + 2 * i, i < substitute.length ? substitute.charCodeAt(i) : 0, true);
    }
  }
  return renamePlusFonts(copy ?? bytes, rename) ?? copy;
}
