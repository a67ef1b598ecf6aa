import type { WaitingChanges } from '../../common/api/WaitingChanges.ts';
import { g_image_loader, g_oDocumentUrls } from '../../common/base/globals.ts';
import { CFont, FontPickerByCharacter } from '../../common/fonts/selection/FontPickerByCharacter.ts';
import { sendImgUrls, type UploadedImage } from '../../common/images/uploadImages.ts';
import type { CBuilderImages } from '../../common/shapes/binary/CBuilderImages.ts';

// Before anything is pasted, its fonts are there and its pictures belong to the document.

/** Pictures by whatever names them, each with the address under which it is used. */
export type ImageMap = Record<string, string>;

export interface PreparingApi {
  readonly waitingChanges: Pick<WaitingChanges, 'add' | 'after' | 'afterReading'>;
  /** Loads fonts and pictures, then goes on. */
  pre_Paste(fonts: readonly CFont[], images: ImageMap, callback: () => void): void;
}

interface NativeHost {
  readonly native?: { GetImageUrl?(address: string): string };
}

/** A picture among the files of the document: its name has no place in it. */
const isLocalImage = (address: string): boolean => !/[:/\\]/.test(address);
const isThemeImage = (address: string): boolean => /^theme\d+\//.test(address);

const localNameOf = ({ path }: UploadedImage): string => g_oDocumentUrls.imagePath2Local(path);

/** Puts the pictures that needed no upload before the others. */
export function addThemeImagesToMap(
  images: ImageMap,
  uploaded: readonly string[] | null | undefined,
  all: readonly ({ Url: string } | null)[] | null | undefined,
): void {
  if (!Array.isArray(uploaded) || !Array.isArray(all) || uploaded.length === all.length) return;
  const others = (all as readonly ({ Url: string } | null)[]).flatMap((image) =>
    image && !uploaded.includes(image.Url) ? [image.Url] : [],
  );
  const moved = Object.keys(images)
    .map(Number)
    .sort((first, second) => first - second)
    .map((index) => images[index]!);
  for (const name of Object.keys(images)) delete images[name];
  for (const [index, address] of [...others, ...moved].entries()) images[index] = address;
}

/** Takes the pictures of these addresses into the document. Then they can tell how large they are. */
export const takeAddresses = (api: object, addresses: readonly string[]): Promise<readonly UploadedImage[]> =>
  new Promise((resolve) =>
    sendImgUrls(api, addresses, (images) => {
      const urls = images.flatMap(({ url }) => url ?? []);
      if (g_image_loader) g_image_loader.LoadImagesWithCallback(urls, () => resolve(images));
      else resolve(images);
    }),
  );

/** Loads the fonts, takes foreign pictures into the document, and has the editor load them. */
export function Check_LoadingDataBeforePrepaste(
  api: PreparingApi,
  fonts: Readonly<Record<string, unknown>>,
  images: ImageMap,
  callback: () => void,
): void {
  const list = Object.keys(fonts).map((name) => new CFont(name));
  FontPickerByCharacter.extendFonts(list);
  const host = (globalThis as NativeHost).native;
  const foreign: string[] = [];
  const all: { Url: string }[] = [];
  for (const [name, address] of Object.entries(images)) {
    if (host?.GetImageUrl) images[name] = host.GetImageUrl(address);
    else if (!g_oDocumentUrls.getImageLocal(address) && !isLocalImage(address) && !isThemeImage(address))
      foreign.push(address);
    all.push({ Url: images[name]! });
  }
  if (foreign.length === 0) {
    api.pre_Paste(list, images, callback);
    return;
  }
  void api.waitingChanges.afterReading(takeAddresses(api, foreign), (results) => {
    const numbered: ImageMap = {};
    for (const [index, result] of results.slice(0, foreign.length).entries()) {
      const address = foreign[index]!;
      numbered[index] = result.url ? localNameOf(result) : address;
      if (!result.url) continue;
      for (const [name, value] of Object.entries(images)) if (value === address) images[name] = localNameOf(result);
    }
    addThemeImagesToMap(numbered, foreign, all);
    api.pre_Paste(list, numbered, callback);
  });
}

export function GetObjectsForImageDownload(
  images: readonly CBuilderImages[],
  isSameDocument?: boolean,
): { aUrls: string[]; aBuilderImagesByUrl: CBuilderImages[][] } {
  const own = images.filter(({ Url }) => Url && !isLocalImage(Url) && !isThemeImage(Url));
  const foreign = isSameDocument === true ? [] : images.filter(({ Url }) => Url && !isLocalImage(Url));
  return {
    aUrls: [...own.map(({ Url }) => Url), ...foreign.flatMap(({ AdditionalUrls }) => AdditionalUrls.filter(Boolean))],
    aBuilderImagesByUrl: own.map((image) => [image]),
  };
}

/** Gives the pictures the names that they got in the document. */
export function ResetNewUrls(
  results: readonly UploadedImage[],
  addresses: readonly string[],
  images: readonly (readonly CBuilderImages[])[],
  map: ImageMap,
): void {
  for (const [index, result] of results.slice(0, images.length).entries()) {
    if (!result.url) {
      map[index] = addresses[index]!;
      continue;
    }
    const name = localNameOf(result);
    for (const image of images[index]!) image.SetUrl(name);
    map[index] = name;
  }
}
