import { sha512 } from '@noble/hashes/sha2.js';
import { chooseFiles } from '../base/chooseFiles.ts';
import { encodeBase64 } from '../base/codecs/Base64.ts';
import { Hex } from '../base/codecs/Hex.ts';
import { c_oKweError } from '../base/codes/editorNotices.ts';
import { editor, g_oDocumentBlobUrls, g_oDocumentUrls } from '../base/globals.ts';
import { viewerPage } from '../base/viewerPage.ts';
import { fetchLinkedPicture, isElsewhere } from './linkedPictures.ts';
import { asStored, forDocuments } from './photoOrientation.ts';
import { lightenPhoto, paintDrawing } from './repackPicture.ts';

// New pictures of a document. There is no server that keeps them: they stay in this page, under an address of its own,
// and travel with what the page saves and prints.

const drawingType = 'image/svg+xml';

/** The kinds of pictures that documents hold, by their file endings. */
const extensions: Readonly<Record<string, string | undefined>> = {
  'image/png': 'png',
  'image/jpeg': 'jpg',
  'image/gif': 'gif',
  'image/bmp': 'bmp',
  'image/webp': 'webp',
  [drawingType]: 'svg',
};

/** The kinds of films and sounds, likewise. */
export const mediaKinds: Readonly<Record<string, string | undefined>> = {
  'video/mp4': 'mp4',
  'video/quicktime': 'mov',
  'video/webm': 'webm',
  'video/ogg': 'ogv',
  'audio/mpeg': 'mp3',
  'audio/mp4': 'm4a',
  'audio/x-m4a': 'm4a',
  'audio/wav': 'wav',
  'audio/x-wav': 'wav',
  'audio/ogg': 'ogg',
};

/** Where a picture went: its address here, null when it could not be had, and its path among the document's files. */
export interface UploadedImage {
  url: string | null;
  path: string;
}

const { No, UplImageExt, UplImageUrl } = c_oKweError.ID;

const nameLength = 16;

/** The same picture has one name, whoever brings it. */
const nameOf = (bytes: Uint8Array, extension: string): string =>
  `image_${Hex.encode(sha512(bytes).subarray(0, nameLength))}.${extension}`;

async function keep(picture: Blob): Promise<UploadedImage | null> {
  const kept = await forDocuments(picture);
  const image = keepPicture(new Uint8Array(await kept.arrayBuffer()), kept.type);
  if (image?.url && kept.type === drawingType)
    await addPainted(image.path.slice(g_oDocumentUrls.mediaPrefix.length), image.url);
  return image;
}

/** Keeps a picture in the page and among the document's files; nothing for a kind that documents cannot hold. */
export function keepPicture(bytes: Uint8Array<ArrayBuffer>, type: string): UploadedImage | null {
  const extension = extensions[type];
  if (!extension) return null;
  const name = nameOf(bytes, extension);
  const path = g_oDocumentUrls.mediaPrefix + name;
  const known = g_oDocumentUrls.getImageUrl(name);
  if (known) return { url: known, path };
  const url = takePicture(name, bytes, type);
  // Others need it before the changes that show it.
  editor?.sharePicture?.(name, bytes);
  return { url, path };
}

/** The same for a film or a sound; answers its name among the document's files. */
export function keepMedia(bytes: Uint8Array<ArrayBuffer>, type: string): string | null {
  const extension = mediaKinds[type];
  if (!extension) return null;
  const name = nameOf(bytes, extension);
  if (!g_oDocumentUrls.getImageUrl(name)) {
    takePicture(name, bytes, type);
    editor?.sharePicture?.(name, bytes);
  }
  return name;
}

function takePicture(name: string, bytes: Uint8Array<ArrayBuffer>, type: string): string {
  const file = new Blob([bytes], { type });
  const url = URL.createObjectURL(asStored(file, bytes));
  g_oDocumentUrls.addImageUrl(name, url);
  const page = viewerPage();
  if (page?.addPicture) page.addPicture(name, file);
  // Nobody else has it when it is printed.
  else if (extensions[type]) g_oDocumentBlobUrls.addImageBase64(url, encodeBase64(bytes, 0, bytes.length, false));
  return url;
}

/** Other programs show no drawings of lines: beside each lies a picture of it, which the file gets in its place. */
async function addPainted(name: string, url: string): Promise<void> {
  try {
    viewerPage()?.addPicture?.(`${name}.png`, await paintDrawing(url));
  } catch {
    // Then the drawing itself is all there is.
  }
}

/** Takes a picture, a film or a sound that somebody else has brought into the document. Null for what nobody could have sent. */
export function takeSharedPicture(name: string, bytes: Uint8Array<ArrayBuffer>): string | null {
  const [type, extension] =
    Object.entries({ ...extensions, ...mediaKinds }).find(([, ending]) => name.endsWith(`.${ending}`)) ?? [];
  if (!type || !extension || name !== nameOf(bytes, extension)) return null;
  const known = g_oDocumentUrls.getImageUrl(name);
  if (known) return known;
  const url = takePicture(name, bytes, type);
  if (type === drawingType) void addPainted(name, url);
  return url;
}

async function fetchPicture(address: string, isAsked: boolean): Promise<UploadedImage> {
  const failed = { url: null, path: address };
  try {
    if (isElsewhere(address)) {
      const picture = isAsked ? await fetchLinkedPicture(address) : null;
      return (picture && (await keep(picture))) || failed;
    }
    const response = await fetch(address);
    return (response.ok && (await keep(await response.blob()))) || failed;
  } catch {
    // The address is wrong, or its server gives the picture to no other page.
    return failed;
  }
}

/**
 * Takes the pictures of these addresses into the document. The answers come together, in the same order. Pictures of other
 * servers stay links, unless the person has asked for these very ones.
 */
export function sendImgUrls(
  _api: object,
  addresses: readonly string[],
  callback: (images: UploadedImage[]) => void,
  _isSheet?: boolean,
  _token?: string,
  isAsked = false,
): void {
  void Promise.all(addresses.map((address) => fetchPicture(address, isAsked))).then(callback);
}

/** Who picks, for editors whose pictures go to a server. */
export type UploadIdentity = [
  documentId: string | null | undefined,
  userId: string | null | undefined,
  token: string | null | undefined,
  shardKey: string | null | undefined,
  wopiSource: string | null | undefined,
  userSessionId: string | null | undefined,
];

/**
 * Lets the user pick a picture file, or several. Closing the dialog without a choice calls nothing back. A dialog that
 * takes the pictures into the document itself would call `onUploaded` with their addresses; that of the browser does not.
 */
export function ShowImageFileDialog(
  ...args: [
    ...UploadIdentity,
    onPicked: (error: number, files: File[]) => void,
    onUploaded?: (error: number, urls: string[]) => void,
    isMany?: boolean,
  ]
): void {
  const onPicked = args[6];
  const take = (files: readonly File[]): void => {
    const isKnown = files.every(({ type }) => extensions[type]);
    onPicked(isKnown ? No : UplImageExt, [...files]);
  };
  chooseFiles(Object.keys(extensions).join(), take, args[8]);
}

/** Takes picked files into the document and answers their addresses. */
export function UploadImageFiles(
  ...args: [files: readonly Blob[], ...UploadIdentity, callback: (error: number, urls: string[]) => void]
): void {
  const [files] = args;
  const callback = args[7];
  const pixels = editor?.getPicturePixels?.();
  void Promise.all(files.map(async (file) => keep(await lightenPhoto(file, pixels)))).then(
    (images) => {
      const urls = images.flatMap((image) => image?.url ?? []);
      callback(urls.length === files.length ? No : UplImageExt, urls);
    },
    () => callback(UplImageUrl, []),
  );
}
