// Hosts the editor for a WOPI host, and talks to that host through WOPI post messages.
import type { DocEditorConfig, EditorEvent } from '../documents/config.ts';
import type { DocEditor } from '../documents/DocEditor.ts';
import {
  defaultError,
  getWopiFileUrl,
  getWopiFolder,
  mergeDeep,
  type WopiFileInfo,
  type WopiUserAuth,
  wopiErrorText,
} from './wopi.ts';

interface WopiMessage {
  MessageId?: string;
  Values?: Record<string, unknown>;
}

interface QueryParams {
  title?: string;
  lang?: string;
  ui?: string;
  [name: string]: string | undefined;
}

/** A record that the server filled in; nothing where it did not. */
function filledIn<T>(id: string): T | undefined {
  try {
    return JSON.parse(document.getElementById(id)?.dataset['json'] ?? '');
  } catch {
    return undefined;
  }
}

/** Covers the page with a message. */
function showError(message = defaultError, title = ''): void {
  const cover = document.createElement('div');
  const panel = document.createElement('main');
  cover.className = 'cover';
  panel.className = 'panel';
  panel.setAttribute('role', 'alert');
  for (const [tag, text] of [
    ['h1', title],
    ['p', message],
  ] as const) {
    if (text) panel.appendChild(document.createElement(tag)).textContent = text;
  }
  cover.append(panel);
  document.body.append(cover);
}

function handleWopiError(status: string | number | undefined): boolean {
  if (status === undefined || status === '') return false;
  showError(wopiErrorText(status));
  return true;
}

const fileInfo = filledIn<WopiFileInfo>('fileInfoJsonData') ?? {};
const userAuth = filledIn<WopiUserAuth>('userAuthJsonData');
const queryParams = filledIn<QueryParams>('queryParamsJsonData') ?? {};
const language = queryParams.lang ?? queryParams.ui ?? 'en';
const canEdit = fileInfo.UserCanWrite === true;
const canRename = fileInfo.SupportsRename === true && fileInfo.UserCanRename === true;
const postMessageOrigin = fileInfo.PostMessageOrigin ?? '';
let editor: DocEditor | undefined;

function _postMessage(MessageId: string, values: Record<string, unknown> = {}): void {
  if (window.parent === window || !postMessageOrigin) return;
  const Values = { ...values, 'ui-language': language, wdUserSession: userAuth?.userSessionId };
  window.parent.postMessage(JSON.stringify({ MessageId, SendTime: Date.now(), Values }), postMessageOrigin);
}

/** What the host can ask for, by message id. */
const commandMap: Record<string, (message: WopiMessage) => void> = {
  Host_PostmessageReady: () => _postMessage('App_LoadingStatus', { Status: 'Frame_Ready' }),
  Action_Close: () => {
    editor?.destroyEditor();
    _postMessage('Action_Close_Resp', { success: true });
  },
};

function _onMessage({ origin, data }: MessageEvent<unknown>): void {
  if (!postMessageOrigin || origin !== postMessageOrigin || typeof data !== 'string') return;
  let message: WopiMessage | null;
  try {
    message = JSON.parse(data);
  } catch {
    return;
  }
  const id = message?.MessageId;
  if (message && typeof id === 'string' && Object.hasOwn(commandMap, id)) commandMap[id]?.(message);
}

/** Sends the host the message that stands for an event of the editor. */
const passOn =
  (messageId: string, values?: (data: unknown) => Record<string, unknown>) =>
  ({ data }: EditorEvent): void =>
    _postMessage(messageId, values?.(data));

function buildConfig(): DocEditorConfig {
  const name = fileInfo.BaseFileName ?? queryParams.title?.split('/').at(-1) ?? '';
  const folder = getWopiFolder(fileInfo, queryParams);
  const key = filledIn<string>('keyData');
  const url = getWopiFileUrl(fileInfo, userAuth);
  const config: DocEditorConfig = {
    title: name,
    document: {
      title: name,
      fileType: name.slice(name.lastIndexOf('.') + 1).toLowerCase(),
      ...(key && { key }),
      ...(url && { url }),
      ...(folder && { info: { folder } }),
      permissions: { edit: canEdit, rename: canRename },
    },
    editorConfig: {
      mode: canEdit ? 'edit' : 'view',
      lang: language,
      user: { id: fileInfo.UserId ?? '', name: fileInfo.UserFriendlyName ?? '' },
      wopi: { FileNameMaxLength: fileInfo.FileNameMaxLength },
      ...(fileInfo.ClosePostMessage && { canRequestClose: true }),
    },
  };
  return mergeDeep(config, filledIn('veriZirConfigJsonData'));
}

function start(): void {
  if (handleWopiError(userAuth?.errorStatus)) return;
  const config = buildConfig();
  if (!config.document?.url || !window.VeriZIR) {
    showError();
    return;
  }
  config.events = {
    onAppReady: passOn('App_LoadingStatus', () => ({ Status: 'Frame_Ready' })),
    onDocumentReady: passOn('App_LoadingStatus', () => ({ Status: 'Document_Loaded' })),
    onRequestClose: passOn('UI_Close'),
    onRequestEditRights: passOn('UI_Edit'),
    onRequestHistory: passOn('UI_FileVersions'),
    // What has a handler is offered to the person.
    ...(fileInfo.FileSharingPostMessage && { onRequestSharingSettings: passOn('UI_Sharing') }),
    ...(canRename && { onRequestRename: passOn('File_Rename', (data) => ({ NewName: data })) }),
    onDocumentStateChange: passOn('Edit_Notification', (data) => ({ Modified: data === true })),
  };
  editor = new window.VeriZIR.DocEditor('iframeEditor', config);
}

window.addEventListener('message', _onMessage);
start();
