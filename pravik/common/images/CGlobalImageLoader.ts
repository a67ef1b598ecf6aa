import { editor } from '../base/globals.ts';
import { backoffOnErrorImg } from './backoffOnErrorImg.ts';
import { type EncryptedImage, type PlatformImage, prepareEncryptedImages } from './encryptedImages.ts';
import { isElsewhere, loadLinkedPicture } from './linkedPictures.ts';

export const ImageLoadStatus = { Loading: 0, Complete: 1 } as const;

/** A picture by its address. It is drawn only when it is complete and has an image: a failed one is complete without. */
export class CImage {
  src: string;
  Image: PlatformImage | null = null;
  Status: number = ImageLoadStatus.Loading;
  Type = 0;
  onEnd = (): void => {};
  /** It lies on another server, and nobody has asked for it. */
  isLinked = false;

  constructor(src: string) {
    this.src = src;
  }

  /** The image, when it can be drawn. */
  get ready(): PlatformImage | null {
    return this.Status === ImageLoadStatus.Complete ? this.Image : null;
  }
}

/** What the loader tells the editor API object. */
export interface ImageLoadListener {
  asyncImagesDocumentStartLoaded?(urls: readonly string[]): void;
  asyncImagesDocumentEndLoaded?(): void;
  asyncImageStartLoaded?(): void;
  asyncImageEndLoaded?(image: CImage): void;
  asyncImageEndLoadedBackground?(image: CImage): void;
  OpenDocumentProgress?: { CurrentImage: number };
  SendOpenProgress?(): void;
}

/** Takes the notices of a document's images in the editor's place, while themes are loaded. */
export interface ThemeLoader {
  asyncImagesStartLoaded(urls: readonly string[]): void;
  asyncImagesEndLoaded(): void;
}

type ImageUrlHook = (url: string, callback: (substitute: string) => void) => void;

/** The viewer page's hook, which may know a better address for a picture. */
function imageUrlHook(): ImageUrlHook | undefined {
  try {
    return (window.parent as unknown as { APP?: { getImageURL?: ImageUrlHook } }).APP?.getImageURL;
  } catch {
    // A page of another origin has none.
    return undefined;
  }
}

/** Loads pictures by their addresses and keeps one record for each. */
export class CGlobalImageLoader {
  map_image_index: Record<string, CImage | undefined> = Object.create(null);
  Api: ImageLoadListener | null;
  ThemeLoader: ThemeLoader | null = null;
  bIsAsyncLoadDocumentImages = false;
  bIsLoadDocumentFirst = false;
  LoadDocumentImagesCallback: (() => void) | null = null;
  /** The full address of a document's picture. */
  getFullImageSrc2: (url: string) => string = (url) => url;
  /** Hears of linked pictures that wait until the person asks for them. */
  onLinked: (() => void) | null = null;
  private areLinksWanted = false;
  /** The page or slide that is being painted. */
  private paintedPage = -1;
  /** Those that were painted without a picture, by its address. */
  private readonly incomplete = new Map<string, Set<number>>();

  constructor(api: ImageLoadListener | null = editor as ImageLoadListener | null) {
    this.Api = api;
    prepareEncryptedImages();
  }

  /** Paints a page or slide, and notes which pictures it still lacks. */
  paintPage(index: number, paint: () => void): void {
    const { paintedPage: outer } = this;
    this.paintedPage = index;
    try {
      paint();
    } finally {
      this.paintedPage = outer;
    }
  }

  /** The record of a picture that something shows. */
  findShown(address: string): CImage | undefined {
    const { paintedPage: page, incomplete } = this;
    const record = this.map_image_index[address];
    if (page >= 0 && record?.Status !== ImageLoadStatus.Complete)
      incomplete.set(address, (incomplete.get(address) ?? new Set()).add(page));
    return record;
  }

  /** The pages that were painted without a picture, which has come. */
  takeIncomplete(address: string): Iterable<number> {
    const pages = this.incomplete.get(address) ?? [];
    this.incomplete.delete(address);
    return pages;
  }

  /** Starts the platform's load, through decryption where the document is encrypted. */
  loadImageByUrl(image: PlatformImage, url: string, isSkipDecryption = false): void {
    const encrypted = image as EncryptedImage;
    if (!isSkipDecryption && encrypted.preload_crypto?.(url)) return;
    image.src = url;
  }

  /** Starts a record's load. A linked picture counts as one that failed until the person asks for it. */
  private load(record: CImage, address: string, isSkipDecryption = false): void {
    const image = record.Image!;
    if (!address) {
      // Fills of some files name no picture. There is nothing to try again.
      record.Image = null;
      queueMicrotask(record.onEnd);
      return;
    }
    if (!isElsewhere(address)) {
      this.loadImageByUrl(image, address, isSkipDecryption);
      return;
    }
    record.isLinked = true;
    record.Image = null;
    const end = async (): Promise<void> => {
      if (this.areLinksWanted) await this.loadLinked(record);
      // What lies on somebody's disk, no page can load.
      else if (!/^\s*file:/i.test(address)) this.onLinked?.();
      // There is nothing to try again.
      record.onEnd();
    };
    void Promise.resolve().then(end);
  }

  private async loadLinked(record: CImage): Promise<void> {
    const picture = await loadLinkedPicture(record.src);
    if (!picture) return;
    Object.assign(record, { Image: picture.image, src: picture.src, isLinked: false });
  }

  /** Loads all linked pictures, those to come included. Answers whether all could be had. */
  async loadLinkedPictures(): Promise<boolean> {
    this.areLinksWanted = true;
    const records = [...new Set(Object.values(this.map_image_index))].filter((record) => record?.isLinked);
    await Promise.all(records.map((record) => this.loadLinked(record!)));
    return records.every((record) => !record!.isLinked);
  }

  /** Makes a record whose picture tells when it has ended, one way or the other. */
  private createRecord(url: string, onEnd: (record: CImage) => void, isSkipDecryption = false): CImage {
    const record = new CImage(url);
    const image = new Image();
    record.Image = image;
    this.map_image_index[url] = record;
    const end = (isLoaded: boolean) => (): void => {
      if (record.Status === ImageLoadStatus.Complete) return;
      record.Status = ImageLoadStatus.Complete;
      // Somebody may have asked for it again meanwhile: pages show the one that comes first.
      if (isLoaded && !this.map_image_index[url]?.ready) this.map_image_index[url] = record;
      if (!isLoaded) record.Image = null;
      onEnd(record);
    };
    record.onEnd = () => end(record.Image !== null)();
    image.onload = end(true);
    image.onerror = end(false);
    backoffOnErrorImg(image, (again) => {
      again.removeAttribute('crossOrigin');
      this.loadImageByUrl(again, record.src, isSkipDecryption);
    });
    image.crossOrigin = 'anonymous';
    return record;
  }

  /** The record of a picture, in whatever state; without one its load begins and nothing is returned. */
  LoadImage(url: string, type = 0): CImage | null {
    const known = this.map_image_index[url];
    if (known) return known;
    this.Api?.asyncImageStartLoaded?.();
    const record = this.createRecord(url, (image) => this.Api?.asyncImageEndLoaded?.(image));
    record.Type = type;
    this.load(record, url);
    return null;
  }

  /** Loads a picture in the background. The callback runs as soon as its address is known. */
  LoadImageAsync(url: string, callback?: () => void): void {
    const record = this.createRecord(url, (image) => this.Api?.asyncImageEndLoadedBackground?.(image));
    const start = (substitute: string): void => {
      if (substitute) {
        this.map_image_index[substitute] = record;
        record.src = substitute;
      }
      if (record.Image) this.load(record, substitute || url);
      callback?.();
    };
    const hook = imageUrlHook();
    if (hook) hook(url, start);
    else start('');
  }

  /** Loads what is not complete yet, and calls back once all have ended. */
  LoadImagesWithCallback(
    urls: readonly string[],
    callback: (this: unknown, argument?: unknown) => void,
    argument?: unknown,
    isSkipDecryption = false,
    onEach?: () => void,
  ): void {
    const wanted = urls.filter((url) => this.map_image_index[url]?.Status !== ImageLoadStatus.Complete);
    let left = wanted.length;
    if (left === 0) {
      callback.call(this.Api, argument);
      return;
    }
    const onEnd = (): void => {
      left--;
      onEach?.();
      if (left === 0) callback.call(this.Api, argument);
    };
    for (const url of wanted) {
      const record = this.createRecord(url, onEnd, isSkipDecryption);
      record.Image!.parentImage = record;
      this.load(record, url, isSkipDecryption);
    }
  }

  /** A picture has another address. One that could not be had at the old one is loaded, and then calls back. */
  moveImage(former: string, url: string, onArrival: () => void): void {
    const record = this.map_image_index[former];
    if (!record) return;
    if (record.ready) {
      record.src = url;
      this.map_image_index[url] = record;
    } else this.LoadImagesWithCallback([url], onArrival);
  }

  /** Loads a document's pictures: those it needs to be shown first, the others behind them where that is allowed. */
  LoadDocumentImages(urls: string[], isSkipLoaded = false, required: Record<string, unknown> | null = null): void {
    if (isSkipLoaded) {
      for (let i = urls.length - 1; i >= 0; i--) {
        const record = this.map_image_index[this.getFullImageSrc2(urls[i]!)];
        if (record?.Status === ImageLoadStatus.Complete) urls.splice(i, 1);
      }
      if (urls.length === 0) return;
    }
    const full = urls.map((url) => this.getFullImageSrc2(url));
    const marked = new Set(urls.filter((url) => required && url in required).map((url) => this.getFullImageSrc2(url)));
    for (const url of Object.keys(required ?? {})) {
      const address = this.getFullImageSrc2(url);
      if (marked.has(address)) continue;
      marked.add(address);
      full.push(address);
    }
    if (this.ThemeLoader) this.ThemeLoader.asyncImagesStartLoaded(full);
    else this.Api?.asyncImagesDocumentStartLoaded?.(full);
    if (this.bIsAsyncLoadDocumentImages) this._LoadImagesAsync(full, marked);
    else this._LoadImages(full);
  }

  private readonly countProgress = (): void => {
    if (!this.bIsLoadDocumentFirst || !this.Api?.OpenDocumentProgress) return;
    this.Api.OpenDocumentProgress.CurrentImage++;
    this.Api.SendOpenProgress?.();
  };

  _LoadImages(urls: readonly string[]): void {
    const end = (): void => {
      if (this.ThemeLoader) this.ThemeLoader.asyncImagesEndLoaded();
      else this.Api?.asyncImagesDocumentEndLoaded?.();
    };
    this.LoadImagesWithCallback(urls, end, [], false, this.countProgress);
  }

  _LoadImagesAsync(urls: readonly string[], required: ReadonlySet<string>): void {
    const first = urls.filter((url) => required.has(url));
    const others = urls.filter((url) => !required.has(url));
    const loadOthers = (): void => {
      let left = others.length;
      if (left === 0) this.LoadDocumentImagesCallback?.();
      const countDown = (): void => {
        console.log('IN DONE');
        if (--left === 0) setTimeout(() => this.LoadDocumentImagesCallback?.(), 100);
      };
      for (const url of others) this.LoadImageAsync(url, countDown);
    };
    this.LoadImagesWithCallback(first, loadOthers, [], false, this.countProgress);
  }
}
