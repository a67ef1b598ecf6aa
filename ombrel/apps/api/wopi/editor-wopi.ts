// Hosts the editor for a WOPI host, and talks to that host through WOPI post messages. A server can convert the host's
// file for the editor; an office file as it is opens in the viewer, which converts it here.
import type { DocEditorConfig, EditorEvent } from '../documents/config.ts';
import type { DocEditor } from '../documents/DocEditor.ts';
import { HostedViewer } from './HostedViewer.ts';
import { WopiFile } from './WopiFile.ts';
import {
  defaultError,
  formatRefusal,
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
  // A missing element, a missing attribute and text that is no JSON all end in the catch. The
  // shape of what was parsed is not checked against `T`.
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
    // `textContent` shows the words as they are, so markup in a message stays text. An empty title
    // makes no heading.
    if (text) panel.appendChild(document.createElement(tag)).textContent = text;
  }
  cover.append(panel);
  document.body.append(cover);
}

/**
 * Answers whether there was an error to show, so that `start` can stop there.
 */
function handleWopiError(status: string | number | undefined): boolean {
  if (status === undefined || status === '') return false;
  showError(wopiErrorText(status));
  return true;
}

const fileInfo = filledIn<WopiFileInfo>('fileInfoJsonData') ?? {};
const userAuth = filledIn<WopiUserAuth>('userAuthJsonData');
const queryParams = filledIn<QueryParams>('queryParamsJsonData') ?? {};
const language = queryParams.lang ?? queryParams.ui ?? 'en';
/**
 * Only a real `true` gives a right: with no file info, or with the string "true", the file opens
 * for viewing.
 */
const canEdit = fileInfo.UserCanWrite === true;
const canRename = fileInfo.SupportsRename === true && fileInfo.UserCanRename === true;
/**
 * Without an origin the page neither sends to the host nor listens to it.
 */
const postMessageOrigin = fileInfo.PostMessageOrigin ?? '';
/**
 * `openInEditor` and `openInViewer` each put their own way of closing here. Before that,
 * `Action_Close` has nothing to close and is answered all the same.
 */
let close: () => void | Promise<void> = () => undefined;

function _postMessage(MessageId: string, values: Record<string, unknown> = {}): void {
  if (window.parent === window || !postMessageOrigin) return;
  // The two fixed entries come after the spread, so `values` can't replace them.
  const Values = { ...values, 'ui-language': language, wdUserSession: userAuth?.userSessionId };
  window.parent.postMessage(JSON.stringify({ MessageId, SendTime: Date.now(), Values }), postMessageOrigin);
}

/** What the host can ask for, by message id. */
const commandMap: Record<string, (message: WopiMessage) => void> = {
  Host_PostmessageReady: () => _postMessage('App_LoadingStatus', { Status: 'Frame_Ready' }),
  Action_Close: async () => {
    // The answer waits for the closing, which in the viewer includes a save on its way and the
    // release of the lock.
    await close();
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
  // JSON may hold `null`, hence the first check. `Object.hasOwn` keeps an id such as "toString"
  // from reaching what the map inherits.
  if (message && typeof id === 'string' && Object.hasOwn(commandMap, id)) commandMap[id]?.(message);
}

/** Sends the host the message that stands for an event of the editor. */
const passOn =
  (messageId: string, values?: (data: unknown) => Record<string, unknown>) =>
  ({ data }: EditorEvent): void =>
    _postMessage(messageId, values?.(data));

function buildConfig(): DocEditorConfig {
  // Without a name from the host, the last part of the title's path serves: "a/b/letter.docx"
  // gives "letter.docx".
  const name = fileInfo.BaseFileName ?? queryParams.title?.split('/').at(-1) ?? '';
  const folder = getWopiFolder(fileInfo, queryParams);
  const key = filledIn<string>('keyData');
  const url = getWopiFileUrl(fileInfo, userAuth);
  // Spreading an empty or missing value adds no property, so optional entries are absent rather
  // than undefined. The file type is what follows the last dot, in lower case: "Letter.DOCX" gives
  // "docx", and a name without a dot gives the whole name.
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

const loading = (Status: string): void => _postMessage('App_LoadingStatus', { Status });

function openInEditor(config: DocEditorConfig): void {
  // Replaces the whole `events` object, including what the merged configuration may have brought,
  // and must happen before the editor is made from it.
  config.events = {
    onAppReady: () => loading('Frame_Ready'),
    onDocumentReady: () => loading('Document_Loaded'),
    onRequestClose: passOn('UI_Close'),
    onRequestEditRights: passOn('UI_Edit'),
    onRequestHistory: passOn('UI_FileVersions'),
    // What has a handler is offered to the person.
    ...(fileInfo.FileSharingPostMessage && { onRequestSharingSettings: passOn('UI_Sharing') }),
    ...(canRename && { onRequestRename: passOn('File_Rename', (data) => ({ NewName: data })) }),
    onDocumentStateChange: passOn('Edit_Notification', (data) => ({ Modified: data === true })),
  };
  const editor: DocEditor = new window.VeriZIR.DocEditor('iframeEditor', config);
  close = () => editor.destroyEditor();
}

/** The host's file, and why it can't be held for who would change it. */
interface Original {
  readonly file: WopiFile;
  readonly refusal: string;
}

/** Holds the file for whoever may change it. */
async function hold({ document: file, editorConfig }: DocEditorConfig): Promise<Original | null> {
  // Null means that no lock was asked for, because the file is only viewed or there is no WOPI
  // address to lock it at.
  if (editorConfig?.mode === 'view' || !userAuth?.wopiSrc) return null;
  const original = new WopiFile(userAuth);
  // A format that is refused is never locked, as `hold` runs only when the first part is empty. An
  // empty refusal means that the lock is held.
  return { file: original, refusal: formatRefusal(file?.title ?? '') || (await original.hold()) };
}

function openInViewer(
  { document: file, editorConfig }: DocEditorConfig,
  data: ArrayBuffer,
  original: Original | null,
): void {
  let name = file?.title ?? '';
  let saving = Promise.resolve();
  let isSaving = false;
  // True only for an empty refusal: without an original the comparison is with undefined, and a
  // refusal has text. Editing, renaming and releasing all depend on this.
  const isHeld = original?.refusal === '';
  const textOf = (failure: unknown): string => (failure instanceof Error ? failure.message : String(failure));
  const save = async ({ id, bytes }: { id: string; bytes: Uint8Array<ArrayBuffer> }): Promise<void> => {
    isSaving = true;
    // A failed write becomes text instead of a rejection, so the viewer hears about either
    // outcome; null stands for success. `isSaving` covers just the write, which is the part that
    // needs the lock.
    const error = await original!.file.write(bytes).then(() => null, textOf);
    isSaving = false;
    await viewer.ask('confirmSave', { id, error });
  };
  const rename = async (wanted: string): Promise<void> => {
    // The host gets and gives names without the ending, so it is put back here: "letter.docx"
    // renamed to "report" becomes "report.docx". If the host refuses, `name` stays and goes to the
    // viewer with the error.
    const ending = name.slice(name.lastIndexOf('.'));
    let error: string | undefined;
    try {
      const given = await original!.file.rename(wanted);
      name = given + ending;
      _postMessage('File_Rename', { NewName: given });
    } catch (failure) {
      error = `The file could not be renamed: ${textOf(failure)}`;
    }
    await viewer.ask('rename', { name, error });
  };
  const open = async (): Promise<void> => {
    const offers = {
      user: editorConfig?.user?.name,
      canShare: fileInfo.FileSharingPostMessage === true,
      canClose: fileInfo.ClosePostMessage === true,
      canRename: isHeld && canRename,
      showsVersions: fileInfo.FileVersionPostMessage === true,
      reason: original?.refusal || undefined,
      mode: isHeld ? 'edit' : 'view',
    };
    // Hands the buffer over without a copy, so `data` can't be read here any more and this works
    // only once. The checksum and the look at its first bytes in `start` come earlier for that
    // reason.
    await viewer.ask('open', { name, data, ...offers }, [data]);
    loading('Document_Loaded');
  };
  const leave = async (): Promise<void> => {
    // Unlocking during a write would let others change the file before it has arrived. With no
    // save so far, this is a promise that is already resolved.
    await saving;
    if (isHeld) original.file.release();
  };
  const handlers: Record<string, (data: unknown) => void> = {
    ready: () => {
      loading('Frame_Ready');
      // Why a file does not open, the viewer tells the person.
      open().catch(console.error);
    },
    modified: (state) => {
      _postMessage('Edit_Notification', { Modified: (state as { modified: boolean }).modified });
    },
    saved: (made) => {
      // Kept so that `leave` can wait for it.
      saving = save(made as Parameters<typeof save>[0]);
    },
    share: () => _postMessage('UI_Sharing'),
    requestVersions: () => _postMessage('UI_FileVersions'),
    rename: (wanted) => void rename((wanted as { name: string }).name).catch(console.error),
    // The host hears of the closing only after the lock has been let go, so it can take the frame
    // away at once.
    closed: () => void leave().then(() => _postMessage('UI_Close')),
  };
  // The functions above use `viewer` before this line declares it. That works because they run
  // only on events, which come after the constructor has returned.
  const viewer = new HostedViewer(
    document.getElementById('iframeEditor')!,
    editorConfig?.lang ?? language,
    (event, told) => handlers[event]?.(told),
  );
  // The viewer is asked first, while its frame still exists: a "saved" event that comes before its
  // answer sets `saving`, and `leave` then waits for that write. Removing the frame earlier would
  // leave `ask` without a reply.
  close = async () => {
    await viewer.ask('close');
    await leave();
    viewer.remove();
  };
  // What is still on its way needs the lock.
  window.addEventListener('pagehide', () => isSaving || !isHeld || original.file.release());
  // Browsers bring pages back as they were.
  window.addEventListener('pageshow', ({ persisted }) => persisted && isHeld && void original.file.hold());
}

/** What a server has converted begins with the name of the editor's own format. */
const isConverted = (data: ArrayBuffer): boolean =>
  /^(DOC|XLS|PPT)Y/.test(new TextDecoder('latin1').decode(data.slice(0, 4)));

/**
 * Goes from the server's error record through the configuration and the lock to the file's bytes,
 * and these decide between editor and viewer.
 */
async function start(): Promise<void> {
  if (handleWopiError(userAuth?.errorStatus)) return;
  const config = buildConfig();
  const { url } = config.document ?? {};
  // Held before it is read, so that nobody changes it in between.
  const original = await hold(config);
  // A missing address and a failed request both give null, which shows the default message; an
  // HTTP error shows the text for its status.
  const response = url ? await fetch(url).catch(() => null) : null;
  if (!response?.ok || !window.VeriZIR) {
    // Nothing will be written, so others need not wait for the lock to run out. Where `hold` was
    // refused, `release` does nothing.
    original?.file.release();
    showError(response ? wopiErrorText(response.status) : undefined);
    return;
  }
  const data = await response.arrayBuffer();
  // Remembers the checksum, by which a later save that has lost its lock can tell whether somebody
  // else changed the file.
  original?.file.wasRead(new Uint8Array(data));
  // Bytes that begin with "DOCY" go to the editor, for example; an untouched .docx is a zip,
  // begins with "PK" and goes to the viewer.
  if (isConverted(data)) {
    // The server that has converted it writes it back.
    original?.file.release();
    openInEditor(config);
  } else openInViewer(config, data, original);
}

// Listening starts before the file is fetched, so the host gets answers while it loads.
window.addEventListener('message', _onMessage);
void start();
