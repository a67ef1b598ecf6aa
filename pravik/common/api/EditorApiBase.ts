import { c_oKweError } from '../base/codes/editorNotices.ts';
import { g_image_loader, g_inputContext, g_oDocumentUrls, setEditor, setImageLoader } from '../base/globals.ts';
import { kwe_CHandlersList } from '../base/kwe_CHandlersList.ts';
import type { EditorApi } from '../base/services.ts';
import { CGlobalImageLoader } from '../images/CGlobalImageLoader.ts';
import type { EditorId } from '../xml/XmlWriterContext.ts';
import { startEditorFonts } from './fontsOfPage.ts';
import { viewerPage } from './viewerPage.ts';

export { viewerPage };

/** Milliseconds after the first change. */
const savingDelay = 1000;

type Handler = (...args: never[]) => void;

/** What an editor is told of the document that it opens. */
export interface OpenedDocument {
  url: string;
  title?: string;
  key?: string;
  fileType?: string;
  mode?: 'edit' | 'view';
  user?: { id: string; name: string };
  permissions?: Readonly<Record<string, unknown>>;
}

/** What the API objects of all editors share: events, opening, and the keys. */
export abstract class EditorApiBase implements EditorApi {
  abstract readonly editorId: EditorId;
  readonly handlers = new kwe_CHandlersList();
  readonly elementId: string;
  isViewMode = false;
  isDocumentLoadComplete = false;
  DocInfo: EditorApi['DocInfo'] = null;
  document: OpenedDocument = { url: '' };
  private hasKeys = false;
  private restrictions = 0;
  private isModified = false;
  private isSavingStopped = false;
  private savingTimer: ReturnType<typeof setTimeout> | null = null;

  constructor({ 'id-view': elementId }: { 'id-view': string }) {
    this.elementId = elementId;
    setEditor(this);
  }

  // Events

  kwe_registerCallback(name: string, handler: Handler): void {
    this.handlers.add(name, handler);
  }
  kwe_unregisterCallback(name: string, handler: Handler): void {
    this.handlers.remove(name, handler);
  }
  sendEvent(name: string, ...args: unknown[]): void {
    this.handlers.trigger(name, ...args);
  }

  getEditorId(): EditorId {
    return this.editorId;
  }

  // Opening

  /** Loads the fonts alone, so that a later page finds them in the browser's cache. */
  kwe_loadFontsFromServer(): void {
    void startEditorFonts();
  }

  kwe_LoadDocument(info: OpenedDocument): void {
    this.document = info;
    this.isViewMode = info.mode === 'view';
    const { id = '', name = '' } = info.user ?? {};
    this.DocInfo = { get_UserName: () => name, get_UserId: () => id };
    this.open().catch((error: unknown) => {
      console.error(error);
      this.sendEvent('kwe_onError', c_oKweError.ID.Unknown, c_oKweError.Level.Critical);
    });
  }

  private async open(): Promise<void> {
    const [bytes] = await Promise.all([this.fetchDocument(), startEditorFonts()]);
    if (!g_image_loader) setImageLoader(new CGlobalImageLoader());
    g_image_loader.getFullImageSrc2 = (name) => this.getImageAddress(name);
    await this.openBinary(bytes);
    this.isDocumentLoadComplete = true;
    this.sendEvent('kwe_onDocumentContentReady');
  }

  private async fetchDocument(): Promise<Uint8Array> {
    const response = await fetch(this.document.url);
    if (!response.ok) throw new Error(`The document could not be loaded: HTTP ${response.status}`);
    return new Uint8Array(await response.arrayBuffer());
  }

  /** The pictures of a document lie beside it, or with the viewer page. */
  private getImageAddress(name: string): string {
    if (/^(?:blob|data|https?):/.test(name)) return name;
    const known = g_oDocumentUrls.getImageUrl(name);
    if (known) return known;
    let address = '';
    viewerPage()?.getImageURL?.(g_oDocumentUrls.mediaPrefix + name, (url) => {
      address = url;
    });
    if (address) g_oDocumentUrls.addImageUrl(name, address);
    return address || name;
  }

  /** Loads pictures by their names in the document: what shows them is drawn anew as they arrive. */
  protected async loadPictures(names: readonly string[], onArrival: () => void): Promise<void> {
    const addresses = new Set(names.map((name) => g_image_loader.getFullImageSrc2(name)));
    const load = (address: string): Promise<void> =>
      new Promise((resolve) => {
        g_image_loader.LoadImagesWithCallback([address], () => {
          onArrival();
          resolve();
        });
      });
    await Promise.all(Array.from(addresses, load));
  }

  /** Reads a document and lays out what is seen first. */
  protected abstract openBinary(bytes: Uint8Array): Promise<void>;

  // Keys, and what may be done

  kwe_IsFocus(): boolean {
    return this.hasKeys;
  }
  kwe_enableKeyEvents(isEnabled: boolean): void {
    this.hasKeys = isEnabled;
    if (g_inputContext) g_inputContext.InterfaceEnableKeyEvents = isEnabled;
    if (isEnabled) g_inputContext?.HtmlArea?.focus({ preventScroll: true });
  }
  kwe_getLocalRestrictions(): number {
    return this.restrictions;
  }
  kwe_setLocalRestrictions(restriction: number): void {
    this.restrictions = restriction;
  }
  /** The user has changed the document: the server is told after a pause, once for many changes. */
  onDocumentChanged(): void {
    this.isModified = true;
    this.sendEvent('kwe_onDocumentModifiedChanged', true);
    if (!this.isSavingStopped) this.savingTimer ??= setTimeout(() => this.kwe_Save(), savingDelay);
  }
  /** Whether there are changes that the server does not have yet. */
  isDocumentModified(): boolean {
    return this.isModified;
  }
  /** Keeps changes here until saving goes on: somebody decides about them. */
  kwe_stopSaving(): void {
    this.isSavingStopped = true;
    if (this.savingTimer !== null) clearTimeout(this.savingTimer);
    this.savingTimer = null;
  }
  kwe_continueSaving(): void {
    this.isSavingStopped = false;
    if (this.isModified) this.savingTimer ??= setTimeout(() => this.kwe_Save(), savingDelay);
  }
  /** Sends the server what it does not have yet. */
  kwe_Save(): void {
    if (!this.isModified || this.isSavingStopped) return;
    if (this.savingTimer !== null) clearTimeout(this.savingTimer);
    this.savingTimer = null;
    this.isModified = false;
    this.sendEvent('kwe_onDocumentModifiedChanged', false);
    this.sendEvent('kwe_onDocumentServerMessage', {
      type: 'saveChanges',
      startSaveChanges: true,
      endSaveChanges: true,
    });
  }

  kwe_onServerMessage(message: unknown): void {
    this.sendEvent('kwe_onServerMessage', message);
  }
}
