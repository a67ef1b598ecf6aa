import { asStored } from '#pravik/common/images/photoOrientation.ts';
import { repackPicture } from '#pravik/common/images/repackPicture.ts';

const pictureTypes: Record<string, string> = {
  png: 'image/png',
  jpg: 'image/jpeg',
  jpeg: 'image/jpeg',
  gif: 'image/gif',
  bmp: 'image/bmp',
  svg: 'image/svg+xml',
  webp: 'image/webp',
  // Films and sounds lie beside the pictures.
  mp4: 'video/mp4',
  m4v: 'video/mp4',
  mov: 'video/quicktime',
  webm: 'video/webm',
  ogv: 'video/ogg',
  avi: 'video/x-msvideo',
  wmv: 'video/x-ms-wmv',
  mp3: 'audio/mpeg',
  m4a: 'audio/mp4',
  wav: 'audio/wav',
  ogg: 'audio/ogg',
};

/** What a picture is, by its first byte. */
const standInTypes = new Map([
  [0x3c, 'image/svg+xml'],
  [0x89, 'image/png'],
  [0xff, 'image/jpeg'],
]);

/** Makes an address for a file of a document; `standIn` is another picture in its place. */
export const pictureUrl = (
  [name, bytes]: [string, Uint8Array<ArrayBuffer>],
  standIn?: Uint8Array<ArrayBuffer>,
): [string, string] => {
  if (standIn) return [name, URL.createObjectURL(new Blob([standIn], { type: standInTypes.get(standIn[0]!)! }))];
  const type = pictureTypes[name.slice(name.lastIndexOf('.') + 1).toLowerCase()] ?? 'application/octet-stream';
  return [name, URL.createObjectURL(new Blob([asStored(bytes)], { type }))];
};

/** How kinds begin that browsers know and the converter does not: WebP and AVIF. */
const browserKind = /^(?:RIFF.{4}WEBP|.{4}ftypavif)/s;

/** The picture as the converter knows it: one of a kind for browsers alone becomes a PNG file. */
export async function forConverter(bytes: Uint8Array): Promise<Uint8Array> {
  if (!browserKind.test(String.fromCharCode(...bytes.subarray(0, 12)))) return bytes;
  // One that is damaged is left out, as others are.
  const packed = await repackPicture(new Blob([bytes.slice()])).catch(() => null);
  return packed ? new Uint8Array(await packed.arrayBuffer()) : bytes;
}
