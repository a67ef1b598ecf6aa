import type { kwe_CAdjustPrint, kwe_CDownloadOptions } from '#pravik/common/api/downloadOptions.ts';
import type { EditorApiBase } from '#pravik/common/api/EditorApiBase.ts';
import { loadFontFiles } from '#pravik/common/api/fontFilesOfPage.ts';
import type { EditorApi } from '#pravik/common/base/services.ts';
import { translateManager } from '#pravik/common/base/translateManager.ts';
import type { NamedFace } from '#pravik/common/fonts/types.ts';
import type { kwe_CColor } from '#pravik/common/format/interface/kwe_CColor.ts';
import type { CSignatureLine } from '#pravik/common/shapes/objects/CSignatureLine.ts';
import { engineTexts } from '../util/engineTexts.ts';

/** What the engine needs to open a document. */
export interface DocumentInfo {
  /** The address of the editor binary. */
  url: string;
  title: string;
  /** Tells this state of the document from all others. */
  key: string;
  fileType: string;
  mode: 'edit' | 'view';
  user: { id: string; name: string };
  permissions: Readonly<Record<string, unknown>>;
  pictures?: Readonly<Record<string, string>>;
  fonts?: readonly NamedFace[];
}

/**
 * The engine's API object as the editors' pages use it. It answers `kwe_LoadDocument` with "kwe_onDocumentContentReady"
 * or, when the document can't be opened, "kwe_onError" (id, level).
 */
export interface DocumentEngine extends EditorApi {
  kwe_LoadDocument(info: DocumentInfo): void;
  /** Hands over what the document server says; "kwe_onDocumentServerMessage" carries the engine's own messages to it. */
  kwe_onServerMessage(message: unknown): void;
  /** Whether the keys pressed in the page are the engine's. */
  kwe_enableKeyEvents(enabled: boolean): void;
  /** What the host of the page lets nobody do with the file; 0 for nothing. */
  kwe_getLocalRestrictions?(): number;
  kwe_setLocalRestrictions(restriction: number): void;
  kwe_Save?(): void;
  /** Lays all pages out for the viewer, which makes a PDF of them. */
  kwe_Print(): void;
  Undo?(): void;
  Redo?(): void;
  /** Measures the element of the document anew. */
  /** It shows the pages of a PDF file. */
  isPdfEditor?(): boolean;
  Resize(): void;
}

/** What the frame around the document asks of every editor's engine. */
export interface FrameApi extends EditorApiBase {
  /** It shows the pages of a PDF file. */
  isPdfEditor?(): boolean;
  Resize(): void;
  zoom(percent: number): void;
  zoomIn(): void;
  zoomOut(): void;
  kwe_Print(signal?: AbortSignal | null, print?: kwe_CAdjustPrint | null): void;
  kwe_DownloadAs(options: kwe_CDownloadOptions): void;
  kwe_setDocumentMode(mode: 'edit' | 'review' | 'view'): void;
  /** The person may not edit any more: what happens from now on stays here. */
  kwe_coAuthoringDisconnect(): void;
  /** Scrolls as little as it takes to see what is selected. */
  kwe_showSelection?(): void;
  /** The colours of the theme, each with its shades. */
  kwe_getThemeColors(): kwe_CColor[];
  /** The lines on which people are asked to sign. */
  kwe_getRequestSignatures?(): readonly CSignatureLine[];
  kwe_gotoSignature?(guid: string): void;
  /** Puts what has been copied elsewhere, a `c_oKweClipboardDataFormat`, at the cursor. */
  kwe_PasteData(kind: number, data: string): void;
}

/** Each editor's engine offers its API object as this class. */
export type EngineClass = new (options: { 'id-view': string }) => DocumentEngine;

/** Loads an engine once, and what its fonts need beside it: a page begins with it, and its editor waits for it. */
export function engineLoader<Engine>(load: () => Promise<Engine>): () => Promise<Engine> {
  let loading: Promise<Engine> | undefined;
  return () => {
    if (!loading) {
      loading = load();
      // The document asks for both again, and hears of a failure.
      loadFontFiles().catch(() => undefined);
      loading.catch(() => undefined);
    }
    return loading;
  };
}

/** Makes the API object, which draws into the element of this id. */
export function createEditorApi<Engine extends DocumentEngine>(
  Engine: new (options: { 'id-view': string }) => Engine,
  elementId: string,
): Engine {
  translateManager.init(engineTexts);
  const editor = new Engine({ 'id-view': elementId });
  // The viewer page and plug-ins find it there.
  Object.assign(window, { editor });
  return editor;
}

/** Milliseconds: a document that is ready comes within them. */
const rehearsalDelay = 100;

/** Makes the API object before its document comes; the engine tries itself out meanwhile. */
export function prepareEditorApi<Engine extends DocumentEngine & { kwe_rehearse(): Promise<void> }>(
  loading: Promise<new (options: { 'id-view': string }) => Engine>,
  elementId: string,
): Promise<Engine> {
  const preparing = loading.then((Engine) => createEditorApi(Engine, elementId));
  preparing.then(
    (api) => setTimeout(() => void api.kwe_rehearse(), rehearsalDelay),
    // The document hears of it.
    () => undefined,
  );
  return preparing;
}
