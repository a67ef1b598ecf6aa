import { repackPicture } from './repackPicture.ts';

// Cameras store a photo as their chip saw it, and say beside it how they were held. Browsers turn it by that; office
// files say themselves how a picture is turned, and mean the pixels as they are stored.

const orientationTag = 0x112;
const upright = 1;
const text = (bytes: Uint8Array, at: number, length: number): string =>
  String.fromCharCode(...bytes.subarray(at, at + length));

/** Where a photo says how its camera was held; -1 where it doesn't. */
function findOrientation(bytes: Uint8Array): number {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  if (bytes.length < 4 || view.getUint16(0) !== 0xffd8) return -1;
  for (let at = 2; at + 18 < bytes.length && bytes[at] === 0xff && bytes[at + 1] !== 0xda; ) {
    const end = at + 2 + view.getUint16(at + 2);
    if (bytes[at + 1] === 0xe1 && text(bytes, at + 4, 6) === 'Exif\0\0') {
      const start = at + 10;
      const isLittle = text(bytes, start, 2) === 'II';
      const entries = start + view.getUint32(start + 4, isLittle);
      if (entries + 2 > bytes.length) return -1;
      const count = view.getUint16(entries, isLittle);
      for (let i = 0, entry = entries + 2; i < count && entry + 12 <= bytes.length; i++, entry += 12) {
        if (view.getUint16(entry, isLittle) === orientationTag) return entry + (isLittle ? 8 : 9);
      }
      return -1;
    }
    at = end;
  }
  return -1;
}

/** Whether browsers turn a photo. */
export function isTurnedPhoto(bytes: Uint8Array): boolean {
  const at = findOrientation(bytes);
  return at >= 0 && bytes[at]! > upright && bytes[at]! <= 8;
}

/** The photo as browsers show it when they leave it as it is stored; `bytes` are its own, or at least the first of them. */
export function asStored(photo: Blob, bytes: Uint8Array): Blob {
  if (!isTurnedPhoto(bytes)) return photo;
  const at = findOrientation(bytes);
  // The new file shares the data of the old one.
  return new Blob([photo.slice(0, at), Uint8Array.of(upright), photo.slice(at + 1)], { type: photo.type });
}

const quality = 0.95;

/** What a WebP picture becomes: a photo, unless it may be clear in places. */
const typeForWebp = (bytes: Uint8Array): string => {
  const kind = text(bytes, 12, 4);
  const isOpaque = kind === 'VP8 ' || (kind === 'VP8X' && !(bytes[20]! & 0x10));
  return isOpaque ? 'image/jpeg' : 'image/png';
};

/**
 * A picture that somebody brings into a document, as every office program shows it: with the pixels of a photo turned as
 * the person knows it, and of a kind that they all read.
 */
export async function forDocuments(picture: Blob): Promise<Blob> {
  const bytes = new Uint8Array(await picture.arrayBuffer());
  const isWebp = picture.type === 'image/webp';
  if (!isWebp && !isTurnedPhoto(bytes)) return picture;
  return repackPicture(picture, { type: isWebp ? typeForWebp(bytes) : picture.type, quality });
}
