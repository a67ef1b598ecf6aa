import { Base64 } from '../../base/codecs/Base64.ts';
import { fetchBytes } from '../../base/fetchBytes.ts';
import { viewerPage } from '../../base/viewerPage.ts';
import { addFontStream } from '../fontStreams.ts';
import { fontLoading } from './fontFiles.ts';

/** How far a font file has come. */
export const FontFileStatus = { NotRequested: -1, Loaded: 0, Failed: 1, Loading: 2 } as const;

/** The desktop program around the editor: it leaves a font's data as base64 text in a global value named by the id. */
interface DesktopHost {
  LoadFontBase64(id: string): void;
}

/** The program that runs the engine without a browser. */
interface NativeHost {
  GetFontBinary(id: string): Uint8Array | ArrayBuffer | null;
}

interface Hosts {
  KweDesktopEditor?: Partial<DesktopHost>;
  native?: Partial<NativeHost>;
  [fontId: string]: unknown;
}

const hosts = globalThis as unknown as Hosts;

/** Calls all, also when one fails; the failure is reported as the platform reports uncaught ones. */
function callEach(callbacks: readonly (() => void)[]): void {
  for (const callback of callbacks) {
    try {
      callback();
    } catch (error) {
      queueMicrotask(() => {
        throw error;
      });
    }
  }
}

/** One font file, loaded when it is needed. */
export class CFontFileLoader {
  Status: number = FontFileStatus.NotRequested;
  stream_index = -1;
  /** It did not come when text needed it, whether or not somebody tries again by now. */
  hasFailed = false;
  callback: (() => void) | null = null;
  externalCallback: (() => void) | null = null;
  private waiting: (() => void)[] = [];

  constructor(readonly Id: string) {}

  CheckLoaded(): boolean {
    return this.Status === FontFileStatus.Loaded;
  }

  SetStreamIndex(index: number): void {
    this.stream_index = index;
  }

  /** Takes the bytes of the file. */
  SetData(data: Uint8Array): void {
    this.SetStreamIndex(addFontStream(data));
    this.Status = FontFileStatus.Loaded;
    this.hasFailed = false;
  }

  private fail(): void {
    this.Status = FontFileStatus.Failed;
    this.hasFailed = true;
  }

  /** True when there is nothing to start. The callback runs when the file has come, or could not be loaded. */
  LoadFontAsync(basePath: string, callback: (() => void) | null): boolean | undefined {
    if (fontLoading.isLoadFontsSync) return true;
    const desktop = hosts.KweDesktopEditor;
    if (desktop?.LoadFontBase64) {
      if (this.Status !== FontFileStatus.NotRequested) return true;
      desktop.LoadFontBase64(this.Id);
      const text = hosts[this.Id];
      delete hosts[this.Id];
      if (typeof text === 'string') this.SetData(Base64.decode(text));
      else this.fail();
      callEach([callback, this.externalCallback].filter((call) => call !== null));
      return undefined;
    }
    this.callback = callback;
    if (this.Status === FontFileStatus.Loaded) return true;
    if (callback) this.waiting.push(callback);
    if (this.Status === FontFileStatus.Loading) return true;
    this.Status = FontFileStatus.Loading;
    void this.LoadFontArrayBuffer(basePath);
    return false;
  }

  /** An id that is an address of its own, as that of a font of the user's computer, stays as it is. */
  private async readFont(basePath: string): Promise<Uint8Array> {
    const isAddress = /^[a-z]+:/i.test(this.Id);
    const held = isAddress && viewerPage()?.getFontFile?.(this.Id);
    if (held) return new Uint8Array(held);
    const address = isAddress ? this.Id : basePath + encodeURIComponent(this.Id);
    const page = isAddress ? null : viewerPage();
    if (page?.loadPackFont) return new Uint8Array(await page.loadPackFont(new URL(address, location.href).href));
    return fetchBytes(address);
  }

  /** Fetches the file. */
  private async LoadFontArrayBuffer(basePath: string): Promise<void> {
    try {
      this.SetData(await this.readFont(basePath));
    } catch (error) {
      // The next need of the font asks for it again.
      this.Status = FontFileStatus.Failed;
      this.hasFailed ||= this.waiting.length > 0;
      console.warn(`The font ${this.Id} could not be loaded:`, error);
    }
    const callbacks = this.waiting;
    this.waiting = [];
    callEach(this.externalCallback ? [...callbacks, this.externalCallback] : callbacks);
  }

  /** Takes the file from the native host at once. */
  LoadFontNative(): void {
    const data = hosts.native?.GetFontBinary?.(this.Id);
    if (data) this.SetData(data instanceof Uint8Array ? data : new Uint8Array(data));
    else this.fail();
  }
}
