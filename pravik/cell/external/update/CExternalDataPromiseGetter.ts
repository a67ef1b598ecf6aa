import type { ExternalReference } from '../ExternalReference.ts';
import type { LinkAnswer, SourceReader } from './CExternalDataLoader.ts';

/** A program around the editor that reads files of the device. */
export interface DesktopHost {
  convertFile(
    url: string,
    format: number,
    callback: (file: { get(): ArrayBuffer; close(): void } | null) => void,
  ): void;
}

/** The form in which the program gives workbooks. */
const desktopFormat = 8194;

/** Gets the source of one link. Nothing is thrown: without a source there are no bytes. */
export class CExternalDataPromiseGetter {
  constructor(
    readonly api: SourceReader,
    readonly externalReference: ExternalReference,
    readonly data: LinkAnswer,
    private readonly desktop: DesktopHost | null,
  ) {}

  getPromise(): Promise<Uint8Array | null> {
    return this.desktop ? this.getLocalDesktopPromise(this.desktop) : this.getSDKPromise();
  }

  private get fileUrl(): string {
    return this.data.url ?? this.externalReference.Id ?? '';
  }

  getLocalDesktopPromise(desktop: DesktopHost): Promise<Uint8Array | null> {
    const { fileUrl } = this;
    if (!fileUrl) return Promise.resolve(null);
    return new Promise((resolve) => {
      desktop.convertFile(fileUrl, desktopFormat, (file) => {
        const bytes = file && new Uint8Array(file.get());
        file?.close();
        resolve(bytes);
      });
    });
  }

  async getSDKPromise(): Promise<Uint8Array | null> {
    const { url, fileType = '', token } = this.data;
    if (!url) return null;
    try {
      return await this.api.getConvertedXLSXFileFromUrl({ url, format: fileType, ...(token && { token }) });
    } catch (error) {
      console.error(error);
      return null;
    }
  }
}
