import { asStored } from '#pravik/common/images/photoOrientation.ts';
import { repackPicture } from '#pravik/common/images/repackPicture.ts';
import { heldBytes, readFile } from './bytes.ts';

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

/** A picture, a film or a sound of a document, as the kind of file that its name tells. */
export const mediaFile = (name: string, data: Blob | Uint8Array<ArrayBuffer>): Blob =>
  new Blob([data], {
    type: pictureTypes[name.slice(name.lastIndexOf('.') + 1).toLowerCase()] ?? 'application/octet-stream',
  });

/** Another picture that is shown in the place of one. */
export const standInFile = (data: Uint8Array<ArrayBuffer>): Blob =>
  new Blob([data], { type: standInTypes.get(data[0]!)! });

/** Gives the files of a document addresses, under which pages show them or what stands in for them. */
export const mediaUrls = (
  media: ReadonlyMap<string, Blob>,
  standIns?: ReadonlyMap<string, Blob>,
): Map<string, string> =>
  new Map([...media].map(([name, file]) => [name, URL.createObjectURL(standIns?.get(name) ?? file)]));

/** So many bytes of a photo hold what its camera says of it. */
const headSize = 0x20000;
const headOf = async (picture: Blob, size: number): Promise<Uint8Array> =>
  heldBytes(picture)?.subarray(0, size) ?? readFile(picture.slice(0, size));

/** Gives a picture an address that nobody has looked at yet. */
export const pictureUrl = async (picture: Blob): Promise<string> =>
  URL.createObjectURL(asStored(picture, await headOf(picture, headSize)));

/** How kinds begin that browsers know and the converter does not: WebP and AVIF. */
const browserKind = /^(?:RIFF.{4}WEBP|.{4}ftypavif)/s;

/** Whether the converter does not know such pictures. */
export const isForBrowsers = async (picture: Blob): Promise<boolean> =>
  browserKind.test(String.fromCharCode(...(await headOf(picture, 12))));

/** Such a picture as the converter knows it. One that is damaged is left out, as others are. */
export const asPng = (picture: Blob): Promise<Blob> => repackPicture(picture).catch(() => picture);
