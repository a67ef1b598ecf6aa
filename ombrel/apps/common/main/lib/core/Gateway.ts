// The editor frame's side of the channel to the page that embeds it. Both sides send JSON texts: the page commands
// ({ command, data }), the frame events ({ event, data, frameEditorId }).
import { Events } from './Events.ts';
import { Common } from './namespaces.ts';

declare module './namespaces.ts' {
  interface Common {
    Gateway: typeof Gateway;
  }
}

/** What a frame needs to reach its embedder; the frame's address says it. */
export interface Embedder {
  readonly target: { postMessage(message: string, origin: string): void } | null;
  /** The embedder's origin; a page from a local file has none that could be named. */
  readonly origin: string | null;
  readonly frameEditorId: string | null;
}

function embedderOf(frame: Window): Embedder {
  const parameters = new URLSearchParams(frame.location.search);
  const origin = parameters.get('parentOrigin');
  return {
    target: frame.parent === frame ? null : frame.parent,
    origin: origin === 'null' ? null : origin,
    frameEditorId: parameters.get('frameEditorId'),
  };
}

export class GatewayChannel extends Events {
  #embedder: Embedder = { target: null, origin: null, frameEditorId: null };

  /** Starts to hear the embedder. A command becomes an event named in lower case: "processMouse" is "processmouse". */
  init(frame: Window, embedder: Embedder = embedderOf(frame)): void {
    this.#embedder = embedder;
    frame.addEventListener('message', ({ source, origin, data }) => {
      const isEmbedder = source === embedder.target && (!embedder.origin || origin === embedder.origin);
      if (!embedder.target || !isEmbedder || typeof data !== 'string') return;
      let message: { command?: unknown; data?: unknown } | null;
      try {
        message = JSON.parse(data);
      } catch {
        // Other scripts of the embedder may speak another language.
        return;
      }
      if (typeof message?.command === 'string') this.trigger(message.command.toLowerCase(), message.data);
    });
  }

  /** Sends an event to the embedder, whose handler of that name gets the data. */
  send(event: string, data?: unknown): void {
    const { target, origin, frameEditorId } = this.#embedder;
    target?.postMessage(JSON.stringify({ event, data, frameEditorId }), origin ?? '*');
  }

  appReady = (): void => this.send('onAppReady');
  documentReady = (): void => this.send('onDocumentReady');
  reportError = (errorCode: number, errorDescription: string): void =>
    this.send('onError', { errorCode, errorDescription });
  /** What the engine says to the document server, which the embedder stands for. */
  sendDocumentServerMessage = (message: unknown): void => this.send('onDocumentServerMessage', message);
  internalMessage = (type: string, data: unknown): void => this.send('onInternalMessage', { type, data });

  setDocumentModified = (modified: boolean): void => this.send('onDocumentStateChange', modified);
  metaChange = (meta: { title?: string; favorite?: boolean }): void => this.send('onMetaChange', meta);
  updateVersion = (): void => this.send('onOutdatedVersion');
  pluginsReady = (): void => this.send('onPluginsReady');

  requestClose = (): void => this.send('onRequestClose');
  /** The person stays with the document. */
  refuseClose = (): void => this.send('onCloseRefused');
  /** The document wants all of the screen, or gives it back. */
  setFullScreen = (isFull: boolean): void => this.send('onFullScreen', isFull);
  requestOpenFile = (): void => this.send('onRequestOpenFile');
  requestEditRights = (): void => this.send('onRequestEditRights');
  /** The person wants another name, or has chosen one. */
  requestRenameUser = (name: string): void => this.send('onRequestRenameUser', name);
  requestRename = (title: string): void => this.send('onRequestRename', title);
  requestSaveAs = (url: string, title: string, fileType: string): void =>
    this.send('onRequestSaveAs', { url, title, fileType });
  /** The document is filled in, with what its forms hold. */
  submitForm = (values: unknown): void => this.send('onSubmitForm', values);
  requestCreateNew = (): void => this.send('onRequestCreateNew');
  requestInsertImage = (kind: string): void => this.send('onRequestInsertImage', { c: kind });
  requestUsers = (request: unknown): void => this.send('onRequestUsers', request);
  requestSendNotify = (notice: unknown): void => this.send('onRequestSendNotify', notice);
  requestSharingSettings = (): void => this.send('onRequestSharingSettings');
  /** The list of the document's versions is wanted, or one of them to be looked at, or to go on with. */
  requestHistory = (): void => this.send('onRequestHistory');
  requestHistoryData = (request: unknown): void => this.send('onRequestHistoryData', request);
  requestRestore = (version: unknown): void => this.send('onRequestRestore', version);
  requestHistoryClose = (): void => this.send('onRequestHistoryClose');
  showDeletedText = (isShown: boolean): void => this.send('onShowDeletedText', isShown);
  requestSelectDocument = (purpose: string): void => this.send('onRequestSelectDocument', { c: purpose });
  requestCompareFile = (): void => this.send('onRequestCompareFile');
  requestOpen = (request: unknown): void => this.send('onRequestOpen', request);
  requestReferenceData = (request: unknown): void => this.send('onRequestReferenceData', request);
  requestReferenceSource = (): void => this.send('onRequestReferenceSource');
}

export const Gateway = new GatewayChannel();
Common.Gateway = Gateway;
