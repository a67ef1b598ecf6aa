/** The files of the open document: each by its local name ("media/image1.png") and the address where it can be got. */
export class CDocumentUrls {
  readonly mediaPrefix = 'media/';
  private readonly urls = new Map<string, string>();
  private readonly locals = new Map<string, string>();

  addUrl(local: string, url: string): void {
    this.urls.set(local, url);
    this.locals.set(url, local);
  }

  addImageUrl(image: string, url: string): void {
    this.addUrl(this.mediaPrefix + image, url);
  }

  /** Forgets everything, for another document. */
  clear(): void {
    this.urls.clear();
    this.locals.clear();
  }

  getUrl(local: string): string | undefined {
    return this.urls.get(local);
  }

  getImageUrl(image: string): string | undefined {
    return this.getUrl(this.mediaPrefix + image);
  }

  /** Local names and addresses. */
  entries(): [string, string][] {
    return [...this.urls];
  }

  getLocal(url: string): string | undefined {
    return this.locals.get(url);
  }

  /** The name of a picture in the media folder. */
  getImageLocal(url: string): string | undefined {
    const local = this.getLocal(url);
    return local === undefined ? undefined : this.imagePath2Local(local);
  }

  imagePath2Local(path: string): string {
    return path.startsWith(this.mediaPrefix) ? path.slice(this.mediaPrefix.length) : path;
  }
}

/** Pictures that exist in this page only, as base64 text by their blob address. */
export class CDocumentBlobUrls {
  private readonly images = new Map<string, string>();

  addImageBase64(url: string, base64: string): void {
    this.images.set(url, base64);
  }

  clear(): void {
    this.images.clear();
  }

  getImageBase64(url: string): string | undefined {
    return this.images.get(url);
  }
}
