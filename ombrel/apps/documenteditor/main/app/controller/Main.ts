/*
 * Leads the editor from launch to an open document, by way of messages from the embedder. 'init'
 * brings the configuration, which sets up features, layout, desktop and header; 'opendocument'
 * brings the document, which waits for the engine, gets its callbacks and is then loaded. The
 * configuration has to come first, because opening reads the mode and the user from it. When the
 * engine says the content is ready, the skeleton goes, the embedder is told and the rest of the
 * program hears 'app:ready'. Until that moment, critical errors are reported to the embedder as a
 * failure to open.
 */
import { c_oKweError } from '../../../../../../pravik/common/base/codes/editorNotices.ts';
import { hideSkeleton } from '../../../../common/main/lib/boot/skeleton.ts';
import { Desktop, type DesktopConfig } from '../../../../common/main/lib/controller/Desktop.ts';
import { HintManager } from '../../../../common/main/lib/controller/HintManager.ts';
import { LaunchController } from '../../../../common/main/lib/controller/LaunchController.ts';
import { type LayoutConfig, LayoutManager } from '../../../../common/main/lib/controller/LayoutManager.ts';
import { Themes } from '../../../../common/main/lib/controller/Themes.ts';
import { Controller } from '../../../../common/main/lib/core/Controller.ts';
import { createEditorApi, type DocumentEngine } from '../../../../common/main/lib/core/engine.ts';
import { Gateway } from '../../../../common/main/lib/core/Gateway.ts';
import { NotificationCenter } from '../../../../common/main/lib/core/NotificationCenter.ts';
import { FeaturesManager } from '../../../../common/main/lib/util/FeaturesManager.ts';
import { texts } from '../../../../common/main/lib/util/Locale.ts';
import { applyCustomizationPlugins } from '../../../../common/main/lib/util/page.ts';
import { loadEngine } from '../engine.ts';

declare module '../../../../common/main/lib/core/Application.ts' {
  interface ApplicationControllers {
    Main: Main;
  }
}

/** What the embedder says of the editor. */
export interface EditorConfiguration extends Omit<DesktopConfig, 'customization'> {
  /**
   * Only 'view' makes a difference: with another value, or none, the document opens for editing.
   */
  mode?: string;
  lang?: string;
  user?: { id?: string; name?: string };
  customization?: DesktopConfig['customization'] & {
    features?: Record<string, unknown>;
    layout?: LayoutConfig;
    /** Scripts that change the editor, and other origins that may give them. */
    customScripts?: readonly string[];
    trustedScriptOrigins?: readonly string[];
  };
}

/** What the embedder says of the document. */
export interface DocumentRecord {
  url?: string;
  title?: string;
  key?: string;
  fileType?: string;
  permissions?: Record<string, unknown>;
}

const mainTexts = texts('DE.Controllers.Main', {
  textLoadingDocument: 'Loading document',
  errorOpen: 'The document could not be opened.',
});

/** The spine of the document editor: it holds the engine, the options and the open document. */
export class Main extends Controller {
  api: DocumentEngine | null = null;
  editorConfig: EditorConfiguration = {};
  document: DocumentRecord = {};
  /**
   * Turned on once the content is ready and not turned off again here; from then on `onError`
   * reports nothing.
   */
  _isDocReady = false;
  /** On its way while the embedder prepares the document. */
  readonly #engine = loadEngine();

  override onLaunch(): void {
    NotificationCenter.on('uitheme:changed', () => this.api?.Resize());
    // Other controllers trigger this after their commands, and so the document gets the keys back.
    NotificationCenter.on('edit:complete', () => this.onEditComplete());
    Gateway.on('init', this.loadConfig, this);
    Gateway.on('opendocument', this.loadDocument, this);
    Gateway.on('documentservermessage', (message: unknown) => this.api?.kwe_onServerMessage(message));
    const commands = { save: 'kwe_Save', print: 'kwe_Print', undo: 'Undo', redo: 'Redo' } as const;
    // The engine is looked up when a command comes, not now, as there is none at launch. 'undo'
    // thus becomes a listener that calls `api.Undo()`, and does nothing while the engine or the
    // method is missing.
    const runs = Object.entries(commands).map(([name, method]) => [name, () => this.api?.[method]?.()] as const);
    this.addListeners({ 'Common.Views.Header': { ...Object.fromEntries(runs), rename: Gateway.requestRename } });
    const shortcuts = this.getApplication().getController('Common.Controllers.Shortcuts');
    // The engine answers keys while the document has the focus; these two also work from the rest of the page.
    shortcuts?.onAction('Save', () => this.api?.kwe_Save?.());
    shortcuts?.onAction('PrintPreviewAndPrint', () => this.api?.kwe_Print());
    // Stays last: the handlers for 'init' and 'opendocument' must be in place before the embedder
    // can answer.
    Gateway.appReady();
  }

  loadConfig({ config }: { config?: EditorConfiguration }): void {
    this.editorConfig = config ?? {};
    const { mode, user, customization } = this.editorConfig;
    FeaturesManager.init(customization?.features);
    LayoutManager.init(customization?.layout);
    // `isEdit` stands after the spread, so the mode decides even if the configuration has a field
    // of that name.
    Desktop.init({ ...this.editorConfig, isEdit: mode !== 'view' });
    applyCustomizationPlugins(customization?.customScripts, customization?.trustedScriptOrigins);
    const header = this.getApplication().getController('Viewport')?.header;
    header?.setConfig({ isEdit: mode !== 'view', canPrint: true });
    header?.setUserName(user?.name);
  }

  async loadDocument({ doc }: { doc?: DocumentRecord }): Promise<void> {
    // Without a record the document is an empty one, and `openDocument` fills in empty strings for
    // its address, title, key and type.
    this.document = doc ?? {};
    this.getApplication().getController('Viewport')?.header.setDocumentCaption(this.document.title);
    this.showLoadingText(`${mainTexts.textLoadingDocument}…`);
    try {
      // The engine began to load when this controller was made, so a failed load comes to light
      // only at this `await`. Making the api and opening the document stand in the same `try`:
      // whichever of them throws, the embedder gets error -1.
      this.openDocument(createEditorApi(await this.#engine, 'editor_sdk'));
    } catch (error) {
      console.error(error);
      this.onError(-1);
    }
  }

  private openDocument(api: DocumentEngine): void {
    // Set before the callbacks are registered and the document is loaded, because
    // `onDocumentContentReady` and `onEditComplete` work through this field.
    this.api = api;
    HintManager.init(api);
    LaunchController.init(api);
    const { url = '', title = '', key = '', fileType = '', permissions = {} } = this.document;
    const { mode, user } = this.editorConfig;
    api.kwe_registerCallback('kwe_onDocumentContentReady', () => this.onDocumentContentReady());
    api.kwe_registerCallback('kwe_onDocumentServerMessage', Gateway.sendDocumentServerMessage);
    api.kwe_registerCallback('kwe_onError', (id: number, level: number) => {
      // Notices that are not critical stop here. The others go on to `onError`, which still drops
      // them once the document is ready.
      if (level !== c_oKweError.Level.NoCritical) this.onError(id);
    });
    // Comes after the callbacks, so that nothing the engine says while it loads is missed.
    api.kwe_LoadDocument({
      url,
      title,
      key,
      fileType,
      mode: mode === 'view' ? 'view' : 'edit',
      user: { id: user?.id ?? '', name: user?.name ?? '' },
      permissions,
    });
  }

  onDocumentContentReady(): void {
    // Goes first, so that an error in a later step is no longer told to the embedder as a document
    // that could not be opened.
    this._isDocReady = true;
    hideSkeleton();
    LayoutManager.applyCustomization();
    Desktop.process('preloader:hide');
    const header = this.getApplication().getController('Viewport')?.header;
    if (this.api && header) Desktop._onDocumentReady(this.api, header);
    NotificationCenter.trigger('app:face', this.editorConfig);
    Gateway.documentReady();
    void Themes.on_document_ready();
    // Work that has to wait for an open document hangs on this, such as the corrections that
    // `Proofing` applies.
    NotificationCenter.trigger('app:ready', this.editorConfig);
    this.onEditComplete();
  }

  /** Gives the keys back to the document. On a phone that would bring up the keyboard, which nobody asked for. */
  onEditComplete(): void {
    if (!matchMedia('(pointer: coarse)').matches) this.api?.kwe_enableKeyEvents(true);
  }

  /**
   * Takes the engine's error numbers, and -1 for an engine or document that failed by throwing.
   * The embedder gets the same text for all of them.
   */
  onError(id: number): void {
    if (!this._isDocReady) Gateway.reportError(id, mainTexts.errorOpen);
  }

  private showLoadingText(text: string): void {
    const element = document.getElementById('loadmask-text');
    if (element) element.textContent = text;
  }
}
