import type { DocumentType } from '#pravik/common/base/codes/fileFormats.ts';
import {
  correct_app_type,
  editorTypeOf,
  extendAppPath,
  getAppAddress,
  getBasePath,
  getShardkey,
  storeEditorType,
} from './addresses.ts';
import { type DocEditorConfig, type DocumentConfig, type EditorConfig, extend } from './config.ts';
import { MessageDispatcher } from './MessageDispatcher.ts';

const defaults: DocEditorConfig = { type: 'desktop', width: '100%', height: '100%', editorConfig: { lang: 'en' } };

/** Which editor a page is to become, and the address of that. */
export interface Decision {
  readonly type: DocumentType;
  readonly address: string;
}

export interface EditorFrame extends HTMLIFrameElement {
  /** Where the editor starts before anybody knows what it opens, its page finds it here. */
  decision?: Promise<Decision>;
}

export function createIframe(config: DocEditorConfig, address: string): EditorFrame {
  const iframe: EditorFrame = document.createElement('iframe');
  const attributes = {
    src: address,
    width: config.width ?? '100%',
    height: config.height ?? '100%',
    align: 'top',
    frameborder: '0',
    name: 'frameEditor',
    allowfullscreen: '',
    allow: 'autoplay; camera; microphone; display-capture; clipboard-write;',
  };
  for (const [name, value] of Object.entries(attributes)) iframe.setAttribute(name, value);
  if (typeof config.title === 'string') iframe.title = config.title;
  if (config.type === 'mobile') {
    iframe.style.position = 'fixed';
    iframe.style.overflow = 'hidden';
    document.body.style.overscrollBehaviorY = 'contain';
  }
  return iframe;
}

/** An editor in a page: a frame that takes the place of one of its elements, and the messages to and from it. */
export class DocEditor {
  readonly frameOrigin: string;
  readonly frame: EditorFrame | null = null;
  private readonly dispatcher: MessageDispatcher | null = null;
  private readonly config: DocEditorConfig;
  private isReady = false;
  private decide: (decision: Decision) => void = () => undefined;

  constructor(
    private readonly placeholderId: string,
    config: DocEditorConfig = {},
  ) {
    this.config = extend(config, structuredClone(defaults));
    correct_app_type(this.config);
    getShardkey(this.config);
    const address = new URL(getAppAddress(this.config, placeholderId), location.href);
    this.frameOrigin = address.origin;
    const placeholder = document.getElementById(placeholderId);
    if (!placeholder) return;
    this.frame = createIframe(this.config, address.href);
    if (config.isUndecided)
      this.frame.decision = new Promise((resolve) => {
        this.decide = resolve;
      });
    this.frame.addEventListener('load', () => {
      const { url, directUrl, token, key } = this.config.document ?? {};
      this.sendCommand('checkParams', { url, directUrl, token, key });
    });
    this.dispatcher = new MessageDispatcher((message) => this._onMessage(message), this);
    placeholder.replaceWith(this.frame);
  }

  /** Tells an editor that has started undecided what it opens. */
  become(type: DocumentType): void {
    Object.assign(this.config, { documentType: type, isUndecided: false });
    this.decide({ type, address: new URL(getAppAddress(this.config, this.placeholderId), location.href).href });
  }

  /** Loads the editors' scripts ahead of time, in a frame that nobody sees. */
  static warmUp(id: string): void {
    const placeholder = document.getElementById(id);
    if (!placeholder) return;
    const frame = document.createElement('iframe');
    frame.width = '0';
    frame.height = '0';
    frame.setAttribute('frameborder', '0');
    // Tab doesn't lead there either.
    frame.inert = true;
    frame.src = `${extendAppPath({}, getBasePath())}api/documents/preload.html`;
    placeholder.replaceWith(frame);
  }

  private post(message: unknown): void {
    // The origin of a page from a local file has no name to send to.
    const target = this.frameOrigin === 'null' ? '*' : this.frameOrigin;
    this.frame?.contentWindow?.postMessage(JSON.stringify(message), target);
  }

  private sendCommand(command: string, data?: unknown): void {
    this.post({ command, data });
  }

  _onMessage(message: Record<string, unknown>): void {
    if (message['type'] === 'onExternalPluginMessage') {
      this.post(message);
      return;
    }
    if (message['type'] === 'onExternalPluginMessageCallback' && window.parent !== window) {
      window.parent.postMessage(JSON.stringify(message), this.config.parentOrigin ?? '*');
      return;
    }
    if (String(message['frameEditorId']) !== this.placeholderId) return;
    this.handleEvent(String(message['event']), message['data']);
  }

  private handleEvent(event: string, data: unknown): void {
    const events = this.config.events ?? {};
    const handler = Object.hasOwn(events, event) ? events[event] : undefined;
    if (!handler && event === 'onRequestEditRights') {
      this.sendCommand('applyEditRights', { allowed: false, message: "handler isn't defined" });
      return;
    }
    if (!handler && event === 'onSwitchEditorType') {
      const { type, restart } = (data ?? {}) as { type?: unknown; restart?: unknown };
      if (typeof type === 'string') storeEditorType(type);
      if (restart) location.reload();
      return;
    }
    if (event === 'onAppReady') this.onAppReady();
    if (typeof handler === 'function') handler.call(this, { target: this, data });
  }

  private onAppReady(): void {
    this.isReady = true;
    this.sendDocument();
    for (const type of ['mouseup', 'mousemove'] as const) window.addEventListener(type, this._processMouse);
  }

  /** Gives its document to an editor that was made without one; what is known only now of the person comes with it. */
  openDocument(doc: DocumentConfig, editorConfig: EditorConfig = {}): void {
    this.config.document = doc;
    Object.assign(this.config.editorConfig!, editorConfig);
    if (this.frame && doc.title) this.frame.title = doc.title;
    if (this.isReady) this.sendDocument();
  }

  /** What there is to do in a document that may not be edited. */
  private get withoutEditing(): EditorConfig {
    const { document: doc, editorConfig } = this.config;
    const { edit, review, comment, fillForms } = doc?.permissions ?? {};
    const type = editorTypeOf(this.config);
    if (edit !== false || (review === true && type === 'word')) return {};
    if (comment === true && type !== 'pdf') return { rights: 'comment' };
    const isFilledIn = fillForms === true || editorConfig?.['purpose'] === 'fill';
    return isFilledIn && (type === 'word' || type === 'pdf') ? { purpose: 'fill' } : { mode: 'view' };
  }

  private sendDocument(): void {
    const { editorConfig, document: doc, events = {} } = this.config;
    if (!doc) return;
    // A page can be asked for what it listens to.
    const canRename = events['onRequestRename'] !== undefined;
    const canRequestSharingSettings = events['onRequestSharingSettings'] !== undefined;
    const canRequestUsers = events['onRequestUsers'] !== undefined;
    const canRequestSendNotify = events['onRequestSendNotify'] !== undefined;
    const canRequestSelectDocument = events['onRequestSelectDocument'] !== undefined;
    const canRequestCompareFile = events['onRequestCompareFile'] !== undefined;
    const canRequestInsertImage = events['onRequestInsertImage'] !== undefined;
    const canRequestCreateNew = events['onRequestCreateNew'] !== undefined;
    const canRequestSaveAs = events['onRequestSaveAs'] !== undefined;
    const known = {
      canRequestCreateNew,
      canRequestSaveAs,
      canRename,
      canRequestSharingSettings,
      canRequestUsers,
      canRequestSendNotify,
      canRequestSelectDocument,
      canRequestCompareFile,
      canRequestInsertImage,
    };
    this.sendCommand('init', { config: { ...known, ...editorConfig, ...this.withoutEditing } });
    this.sendCommand('openDocument', { doc });
  }

  /** A drag that began in the frame can end outside it: the frame learns of it from here. */
  readonly _processMouse = (event: MouseEvent): void => {
    if (event.type === 'mousemove' && event.buttons === 0) return;
    const frame = this.frame?.getBoundingClientRect();
    if (!frame) return;
    const { type, button, buttons, detail, clientX, clientY, ctrlKey, shiftKey, altKey, metaKey } = event;
    this.sendCommand('processMouse', {
      type,
      x: clientX - frame.left,
      y: clientY - frame.top,
      event: { type, button, buttons, detail, clientX, clientY, ctrlKey, shiftKey, altKey, metaKey },
    });
  };

  /** Passes a message of the document server on to the editor. */
  sendMessageToQV(message: unknown): void {
    this.sendCommand('documentServerMessage', message);
  }

  /** Answers and orders of the embedding page that the editor's own channel knows by these names. */
  applyEditRights = (allowed: boolean, message?: string): void =>
    this.sendCommand('applyEditRights', { allowed, message });
  /** The person may not edit any more, and is told why. */
  processRightsChange = (enabled: boolean, message?: string): void =>
    this.sendCommand('processRightsChange', { enabled, message });
  /** Asks the person about work that nobody has yet: "onRequestClose" or "onCloseRefused" is the answer. */
  requestClose = (): void => this.sendCommand('requestClose');
  /** Answers "onRequestInsertImage" with pictures: `{ c, images: [{ url }] }`. */
  insertImage = (data: unknown): void => this.sendCommand('insertImage', data);
  /** Puts text at the cursor. */
  insertPlainText = (text: string): void => this.sendCommand('insertPlainText', text);
  /** The versions of the document, for the list beside it; and the end of that. */
  refreshHistory = (data: unknown): void => this.sendCommand('refreshHistory', data);
  closeHistory = (): void => this.sendCommand('closeHistory');
  setHistoryData = (data: unknown): void => this.sendCommand('setHistoryData', data);
  setFavorite = (favorite: boolean): void => this.sendCommand('setFavorite', { favorite });
  showSharingSettings = (): void => this.sendCommand('showSharingSettings');
  setSharingSettings = (data: unknown): void => this.sendCommand('setSharingSettings', data);
  /** Answers "onRequestUsers": `{ c, users }`, with the `c` of the question. */
  setUsers = (data: unknown): void => this.sendCommand('setUsers', data);
  setRevisedFile = (data: unknown): void => this.sendCommand('setRevisedFile', data);
  setRequestedDocument = (data: unknown): void => this.sendCommand('setRequestedDocument', data);
  setReferenceData = (data: unknown): void => this.sendCommand('setReferenceData', data);
  setReferenceSource = (data: unknown): void => this.sendCommand('setReferenceSource', data);
  /** An order between parts of the editor itself: its `type` tells which. */
  serviceCommand = (type: string, data: unknown): void => this.sendCommand('internalCommand', { type, data });

  destroyEditor(): void {
    const placeholder = document.createElement('div');
    placeholder.id = this.placeholderId;
    if (!this.frame) return;
    this.dispatcher?.unbindEvents();
    for (const type of ['mouseup', 'mousemove'] as const) window.removeEventListener(type, this._processMouse);
    this.frame.replaceWith(placeholder);
  }

  _destroyEditor = (): void => this.destroyEditor();
}
