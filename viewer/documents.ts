import { ExitCode } from '#converter/module.ts';
import type { DocEditorConfig } from '#ombrel/apps/api/documents/config.ts';
import {
  type DocumentType,
  documentTypeOf,
  editorFormats,
  formatOfExtension,
} from '#pravik/common/base/codes/fileFormats.ts';
import { loadPatiently } from '#pravik/common/base/connection.ts';
import { whenIdle } from '#pravik/common/view/frames.ts';
import { readFile } from './bytes.ts';
import { conversionFailure, ofOldProgram, savedExtension } from './conversion.ts';
import { converterTurn, kvt } from './converter.ts';
import { showDamage } from './damage.ts';
import { isRoomy } from './device.ts';
import { connectStores } from './deviceStore.ts';
import { dictionaries } from './dictionaries.ts';
import { editServer, tellModified } from './edit-server.ts';
import { editorApi, editorStages } from './editor-frame.ts';
import { errorText, FilesLost, isCancelled, isNotLoaded, loadPart } from './errors.ts';
import {
  extensionOf,
  isBlank,
  isEncrypted,
  isOfOldProgram,
  isOwnersNote,
  kindOfFile,
  openableExtensions,
} from './file-kind.ts';
import { prepareLocalFonts, type UserFont } from './fonts/local-fonts.ts';
import { askFullScreen } from './fullScreen.ts';
import { emit } from './host.ts';
import type { ConvertResult } from './kvt/protocol.ts';
import { holdFiles } from './lostFiles.ts';
import { deviceMemory } from './memory.ts';
import { closeNotes, showNote } from './notes.ts';
import { chooseFile, hideNotice, showFailure, showNoConnection, showProgress, showStart } from './notice.ts';
import { showOwnersLimit } from './passwords/ownersPassword.ts';
import { asksForPassword, askToChange, unlock } from './passwords/passwords.ts';
import type { OwnersPasswords } from './pdf-files.ts';
import { askForPeople, tellOfMention } from './people.ts';
import { mediaUrls } from './pictures.ts';
import { followInput, inputs, untilQuiet } from './quiet.ts';
import { type HostOffers, StageEditor } from './StageEditor.ts';
import { giveCopyToHost } from './saving.ts';
import { startSession } from './session/index.ts';
import { offerLeftWork } from './session/offerLeftWork.ts';
import { hasOtherVersion, openInVersion } from './session/otherVersion.ts';
import type { EditorBehind } from './session/Rereading.ts';
import { keepKeysOfEditor, keepTyping } from './session/typedOn.ts';
import { showSignatures } from './signing/signatures.ts';
import { embedded, log, type OpenDocument, open, type Phase, state } from './state.ts';
import { submitForm } from './submitting.ts';
import { chooseText } from './textFiles.ts';
import {
  bringBack,
  clearStores,
  dropUnsavedWork,
  fileKey,
  keepUnsavedWork,
  offerUnsavedWork,
  onEditorReloaded,
  prepareSeal,
  takeAlong,
  type UnsavedWork,
} from './unsavedWork.ts';
import { askForLinkedFile, askForLinkSource, askToOpenLink } from './workbooks/linkedFiles.ts';
import { unwrapFile } from './wrappedFile.ts';

export interface FileToOpen {
  name: string;
  data: Blob;
  /** Its bytes, until somebody needs them: then nothing else holds them in memory. */
  bytes?: Uint8Array<ArrayBuffer>;
  /** Font files of the person's own computer. */
  fonts?: readonly UserFont[];
  /** The name of the person, under which changes are tracked. */
  user?: string;
  /** The host makes new documents, and keeps copies of this one. */
  offers?: HostOffers;
  /** All else that the host has said of it. */
  request?: Record<string, unknown>;
  /** With what a PDF file opens to its owner. */
  known?: OwnersPasswords;
  /** What the person had made of it when a page ended. */
  work?: UnsavedWork | null;
  /** With what it opens: the person has typed that before. */
  password?: string | undefined;
}

/** A file as the page has got it. */
export const givenFile = (bytes: Uint8Array<ArrayBuffer>): Pick<FileToOpen, 'data' | 'bytes'> => ({
  data: new Blob([bytes]),
  bytes,
});

/** What an opening ends with that the person has cancelled. */
export const cancelledText = 'cancelled';

const editorGoneText = 'The editor has ended. Please open the document again.';

/** The editors in the stage that have no document yet. The one that started with this page has no type at first. */
const waiting = new Map<DocumentType | null, StageEditor>();

/** Tells the editor without a type what it is for. Answers whether there is one. */
function decide(docType: DocumentType): boolean {
  const first = waiting.get(null);
  if (!first) return false;
  waiting.delete(null);
  waiting.set(docType, first);
  first.become(docType);
  return true;
}

/** Ends the editors that wait, but for those that are kept. */
function endWaiting(isKept = (_editor: StageEditor): boolean => false): void {
  for (const [docType, editor] of waiting) {
    if (isKept(editor)) continue;
    editor.remove();
    waiting.delete(docType);
  }
}
/** Ends all editors in the stage. */
function clearStage(): void {
  open.editor?.remove();
  open.editor = null;
  endWaiting();
}

/** Ends what belongs to the open document, and with it every request that waits for it. */
export function disposeDoc(): void {
  const { readyWaiter, pdfWaiter, doc } = open;
  open.readyWaiter = null;
  open.pdfWaiter = null;
  open.closing?.resolve(true);
  dropUnsavedWork();
  open.work.abort(new Error('superseded'));
  open.work = new AbortController();
  closeNotes();
  readyWaiter?.reject(new Error('superseded'));
  pdfWaiter?.reject(new Error('superseded'));
  open.editor?.remove();
  open.editor = null;
  dictionaries?.endDocument();
  tellModified(false);
  askFullScreen(false);
  const urls = doc ? [doc.binUrl, ...doc.mediaUrls.values(), ...(doc.local?.files?.keys() ?? [])] : [];
  for (const url of urls) URL.revokeObjectURL(url);
  open.doc = null;
  state.phase = 'none';
}

/** Leaves no document open, and nothing of the last one to see. */
export function closeDocument(): void {
  disposeDoc();
  state.error = null;
  if (embedded) hideNotice();
  else showStart();
  prepareEditors();
}

/** Ends an opening for which the person does not want to wait. */
export function cancelOpening(): void {
  const { readyWaiter } = open;
  if (!readyWaiter) return;
  open.readyWaiter = null;
  readyWaiter.reject(new Error(cancelledText));
  closeDocument();
  clearStage();
}

/** Closes the document, unless the person wants to stay with work that nobody has yet. Answers whether it was closed. */
export function requestClose(): Promise<boolean> {
  if (open.closing) return open.closing.answer;
  if (!open.editor || state.phase !== 'ready') {
    closeDocument();
    return Promise.resolve(true);
  }
  let resolve: (isClosed: boolean) => void = () => undefined;
  const answer = new Promise<boolean>((settle) => {
    resolve = (isClosed) => {
      open.closing = null;
      settle(isClosed);
    };
  });
  open.closing = { answer, resolve };
  open.editor.editor.requestClose();
  return answer;
}

/** The document has another name at the host. */
export function renameDocument(name: string): void {
  if (!open.doc || !open.editor) throw new Error('no document is open');
  open.doc.name = name;
  open.editor.editor.sendMessageToQV({ type: 'meta', title: name });
}

/** The person has closed the document in its editor. */
function onClosed(): void {
  const isAwaited = open.closing !== null;
  closeDocument();
  if (!isAwaited) emit('closed', {});
}

/** The work that leads from a file to a document with its editor binary. `check` throws once nobody waits for it. */
async function readDocument(file: FileToOpen, check: (phase: Phase) => void): Promise<OpenDocument> {
  const { name, fonts = [], work: left, offers } = file;
  const { signal } = open.work;
  // The page shows what it does before it is busy.
  await new Promise((resolve) => setTimeout(resolve));
  check('repairing');
  const reread = (): Promise<Uint8Array<ArrayBuffer>> =>
    readFile(file.data).catch(() => {
      throw new FilesLost();
    });
  const { bytes: given = await reread() } = file;
  delete file.bytes;
  const bytes = unwrapFile(given);
  if (bytes !== given) file.data = new Blob([bytes]);
  const key = fileKey(bytes);
  // The editor starts while the person looks for the password.
  if (isEncrypted(bytes)) decide(documentTypeOf(formatOfExtension(extensionOf(name)) ?? 0) ?? 'word');
  let unlocked = isEncrypted(bytes) ? await unlock(name, bytes, signal, file.password) : undefined;
  check('repairing');
  let data = unlocked ? await readFile(unlocked.file) : bytes;
  const ext = kindOfFile(data, name);
  // A download that never came looks so. A text may have no letter yet.
  const isOpenable = (openableExtensions as readonly string[]).includes(ext);
  const isEmpty = isOpenable ? isBlank(data) : data.length === 0;
  if (isEmpty && !['csv', 'txt'].includes(extensionOf(name))) throw new Error('The file is empty.');
  if (isOwnersNote(data))
    throw new Error('This file only says who has the document open. The name of the document itself has no "~$".');
  if (isOfOldProgram(data)) throw new Error(ofOldProgram);
  // PDF files open in the editor of texts.
  const docType = ext === 'pdf' ? 'word' : documentTypeOf(formatOfExtension(ext) ?? 0);
  if (!docType || !isOpenable) {
    const isNamedSo = ext === extensionOf(name);
    throw new Error(
      !ext
        ? 'This file is no office document.'
        : isNamedSo
          ? `This version cannot open .${ext} files.`
          : `This file is not what its name says, but .${ext}. This version cannot open such files.`,
    );
  }
  if (ext === 'pdf') {
    startEditor(docType, true);
    const { readPdf } = await loadPart(() => import('./pdf-files.ts'));
    check('loading');
    const doc = await readPdf(
      name,
      left?.binary ?? data,
      signal,
      file.known,
      left?.passwords?.password ?? file.password,
    );
    doc.file = key;
    return doc;
  }
  // It starts beside the conversion.
  const editor = startEditor(docType);
  const text = ext === 'csv' || ext === 'txt' ? await chooseText(editor, name, ext, data, signal) : undefined;
  const convert = (): Promise<ConvertResult> =>
    converterTurn(() => {
      check('converting');
      return kvt.convert({
        name: `input.${ext}`,
        data,
        to: 'editor.bin',
        formatTo: editorFormats[docType],
        prepare: { fonts: true, hasUserFonts: fonts.length > 0, file: unlocked?.file ?? file.data },
        signal,
        text,
        onFonts: (faces) => editor.expectFonts(faces),
        // Large files are in memory once.
        transfer: [data.buffer],
      });
    });
  let result = await convert();
  if (asksForPassword(ext, result)) {
    unlocked = await unlock(name, await readFile(file.data), signal, file.password);
    data = await readFile(unlocked.file);
    result = await convert();
  }
  const { exitCode, convertMs, output, media, log: lines, losses: missing, prepared } = result;
  check('loading');
  state.timings['convertMs'] = convertMs;
  state.timings['convertedAt'] = Math.round(performance.now() - openingStarted);
  if (exitCode !== ExitCode.success || !output) throw conversionFailure(exitCode, ext, lines);
  // Those who work together have the rights that their host gives them; who gets work back had them.
  const isReserved = prepared?.reservation && !left && !offers?.session && offers?.mode !== 'view';
  const mayChange = !isReserved || (await askToChange(name, prepared.reservation!, signal));
  const losses = [...(unlocked?.losses ?? []), ...missing];
  const ownFonts = [...fonts, ...(prepared?.fonts ?? [])];
  const local = ownFonts.length ? prepareLocalFonts(ownFonts, prepared?.scan ?? {}) : undefined;
  const urls = mediaUrls(media, prepared?.standIns);
  return {
    name,
    ext,
    file: key,
    docType,
    savedAs: savedExtension(docType, name, prepared?.hasMacros),
    content: prepared?.file ?? unlocked?.file ?? file.data,
    hasAliases: prepared?.hasAliases ?? false,
    losses,
    ...(losses.length > 0 && { original: file.data }),
    signatures: prepared?.signatures ?? [],
    password: unlocked?.password,
    keptPassword: unlocked?.password,
    onlyFor: mayChange ? undefined : 'view',
    text,
    editorBin: output,
    binUrl: URL.createObjectURL(new Blob([output])),
    media,
    mediaUrls: urls,
    standIns: new Map([...(prepared?.standIns ?? [])].map(([picture, file]) => [urls.get(picture)!, file])),
    mathPictures: 0,
    ...(local && { local }),
  };
}

/** What is done with what an editor says of its document. */
function editorEvents(): DocEditorConfig['events'] {
  const answerServer = editServer();
  return {
    onDocumentServerMessage: ({ data }) => answerServer(data),
    onDocumentStateChange: ({ data }) => tellModified(data === true),
    onRequestClose: onClosed,
    onCloseRefused: () => open.closing?.resolve(false),
    onRequestOpenFile: () => chooseFile(),
    onFullScreen: ({ data }) => askFullScreen(data === true),
    onRequestReferenceData: ({ data }) => askForLinkedFile(data),
    onRequestReferenceSource: () => askForLinkSource(),
    onRequestOpen: ({ data }) => askToOpenLink(data),
    onRequestRename: ({ data }) => emit('rename', { name: String(data) }),
    onRequestCreateNew: () => emit('createNew', {}),
    onRequestSharingSettings: () => emit('share', {}),
    onRequestUsers: ({ data }) => askForPeople(data),
    onRequestSendNotify: ({ data }) => tellOfMention(data),
    // The newest version has the words that were typed just now.
    onRequestHistory: async () => {
      await editorApi()?.kwe_finishSharing?.();
      emit('requestVersions', {});
    },
    onRequestHistoryData: async ({ data }) => (await loadPart(() => import('./versions.ts'))).requestVersion(data),
    onRequestRestore: ({ data }) => emit('restoreVersion', (data ?? {}) as object),
    onRequestHistoryClose: async () => (await loadPart(() => import('./versions.ts'))).closeVersion(),
    onShowDeletedText: async ({ data }) =>
      (await loadPart(() => import('./versions.ts'))).showDeletedText(data === true),
    onSubmitForm: ({ data }) => void submitForm(data),
    onRequestSaveAs: ({ data }) => void giveCopyToHost((data ?? {}) as object),
  };
}

/** Opens the document as its file is in another editor, out of sight. `hear` gets what that has to say to others. */
function openBehind({ user, offers }: FileToOpen, hear: (message: unknown) => void): EditorBehind {
  const doc = open.doc!;
  type Events = Record<string, ((event: { data?: unknown }) => void) | undefined>;
  const events = editorEvents() as Events;
  const ofThis = Object.keys(events).map((name) => {
    const take = (event: { data?: unknown }): void => {
      if (open.editor === editor) events[name]?.(event);
      else if (name === 'onDocumentServerMessage') hear(event.data);
    };
    return [name, take] as const;
  });
  const editor = new StageEditor(doc.docType, Object.fromEntries(ofThis) as DocEditorConfig['events']);
  return { editor, opened: editor.open(doc, user, offers, false) };
}

/** Starts the editor for a document that is on its way, unless it waits for one already. */
function startEditor(docType: DocumentType, opensPdf = false): StageEditor {
  decide(docType);
  const known = waiting.get(docType);
  const kept = known && !known.hasFailed && known.opensPdf === opensPdf && !isOutdated(known) ? known : undefined;
  open.editor?.remove();
  open.editor = null;
  if (!kept) known?.remove();
  const editor = kept ?? new StageEditor(docType, editorEvents(), undefined, undefined, opensPdf);
  waiting.set(docType, editor);
  editor.expectDocument();
  // That takes a while, in which the converter is at work already. Those that are still busy would hold this one up.
  const { signal } = open.work;
  setTimeout(() => signal.aborted || endWaiting((other) => other === editor || (hasRoomForAll && other.isAtRest)));
  return editor;
}

function giveToEditor(doc: OpenDocument, { user, offers }: FileToOpen): Promise<void> {
  const editor = waiting.get(doc.docType)!;
  waiting.delete(doc.docType);
  for (const other of waiting.values()) noteSettings(other);
  open.editor = editor;
  keepKeysOfEditor();
  doc.hasKeeper = offers?.keepCopies === true;
  return editor.open(doc, user, offers);
}

const allTypes: readonly DocumentType[] = ['word', 'cell', 'slide'];
/** The editors that wait for a document ahead of time: as many as there is room for. A phone is busy enough with one. */
const preparedTypes = allTypes.slice(0, isRoomy ? 3 : deviceMemory >= 2 ? 1 : 0);
const hasRoomForAll = preparedTypes.length === allTypes.length;
/** Milliseconds. */
const quietTime = 300;
/** The same while an editor waits that can still become any: the wrong one would cost the first document more than a late start. */
const undecidedTime = 1500;
let isPreparing = false;

/** Starts editors while nobody waits for anything, so that the next document finds one running. */
export function prepareEditors(): void {
  if (isPreparing) return;
  isPreparing = true;
  const prepare = (): void => {
    isPreparing = false;
    if (open.doc || open.readyWaiter || hasOtherVersion()) return;
    endWaiting((editor) => !isOutdated(editor));
    const next = preparedTypes.find((docType) => !waiting.has(docType));
    if (next) {
      if (!decide(next)) waiting.set(next, new StageEditor(next, editorEvents(), prepareEditors));
      return;
    }
    kvt.readAhead();
    prefetchEditors();
  };
  // A host that has a document sends it at once.
  setTimeout(() => whenIdle(prepare), waiting.has(null) ? undecidedTime : quietTime);
}

/** Milliseconds without any input: the person reads. */
const readingTime = 3000;
/** The person's settings that editors beside an open document know. What changes there they never learn. */
const knownSettings = new WeakMap<StageEditor, string>();

function storedSettings(): string {
  try {
    return JSON.stringify(localStorage);
  } catch {
    // Switched off.
    return '';
  }
}
function noteSettings(editor: StageEditor): void {
  if (!knownSettings.has(editor)) knownSettings.set(editor, storedSettings());
}
const isOutdated = (editor: StageEditor): boolean =>
  knownSettings.has(editor) && knownSettings.get(editor) !== storedSettings();

/**
 * Starts the editor of the next document while the person reads this one, where there is room for both. The files of all
 * others come, too: there may be no network any more when they are needed.
 */
function prepareNextEditor(): void {
  const { doc, editor, work } = open;
  const page = editor?.editor.frame?.contentWindow;
  if (!doc || !page) return;
  const reading = new AbortController();
  const start = (): void => {
    if (work.signal.aborted || reading.signal.aborted) return;
    reading.abort();
    if (!hasRoomForAll) {
      prefetchEditors();
      return;
    }
    const next = new StageEditor(doc.docType, editorEvents(), () => {
      noteSettings(next);
      prefetchEditors();
    });
    waiting.set(doc.docType, next);
  };
  let timer: ReturnType<typeof setTimeout> | undefined;
  const wait = (): void => {
    clearTimeout(timer);
    timer = setTimeout(() => void untilQuiet().then(() => whenIdle(start)), readingTime);
  };
  followInput(page);
  for (const type of inputs)
    page.addEventListener(type, wait, { capture: true, passive: true, signal: reading.signal });
  wait();
}

/** Has the converter get what other documents need. A host that wants a PDF of this one asks for it at once. */
function readAheadSoon(): void {
  setTimeout(() => void untilQuiet().then(() => kvt.readAhead()), quietTime);
}

/** Starts an editor at once: a host may have its document ready. Answers whether there is room for one. */
export function startFirstEditor(): boolean {
  const [first] = preparedTypes;
  if (!first) return false;
  // Elsewhere no page can take the address of another one.
  const docType = location.protocol.startsWith('http') ? null : first;
  waiting.set(docType, new StageEditor(docType, editorEvents(), prepareEditors));
  return true;
}

/** Links that have the browser read the files which all editors begin with. */
const linksToEditorFiles = (): HTMLLinkElement[] => [
  ...(document.querySelector<HTMLTemplateElement>('#editor-files')?.content.querySelectorAll('link') ?? []),
];

/**
 * Has the files come that all editors begin with. They are not read yet: an editor that starts meanwhile would read them
 * a second time. As data, they would have the browser forget what it made of them when they ran.
 */
export function fetchEditorFiles(): void {
  for (const link of linksToEditorFiles()) {
    const fetching = link.cloneNode() as HTMLLinkElement;
    fetching.rel = 'preload';
    fetching.as = 'script';
    document.head.append(fetching);
  }
}

/** Brings the files of the other editors into the browser's cache. */
function prefetchEditors(): void {
  const id = 'prefetch';
  if (document.getElementById(id)) return;
  // What is read by now, an editor need not read again.
  if (!preparedTypes.length) document.head.append(...linksToEditorFiles());
  import('./pdf-files.ts').catch(() => undefined);
  const place = document.createElement('div');
  const frame = document.createElement('div');
  place.id = id;
  frame.id = `${id}-frame`;
  place.append(frame);
  document.body.append(place);
  window.VeriZIR.DocEditor.warmUp(frame.id);
}

let openingStarted = 0;

/** Adds to the timings when the editor passed each stage of the opening; the last page may come long after the first. */
export function noteStages(): void {
  for (const [stage, ms] of editorStages(openingStarted)) state.timings[`${stage}At`] = ms;
}

/** Who works with others has his work there when its editor ends. */
function followSharedEditor(file: FileToOpen): void {
  onEditorReloaded(() => {
    closeDocument();
    Object.assign(state, { phase: 'failed', error: editorGoneText });
    showFailure(file.name, editorGoneText);
  });
}

/** Milliseconds after which unsaved work is offered, however busy the page is: people begin to do it again. */
const latestOffer = 2000;

/** What the person does must outlive the pages. */
function followWork(file: FileToOpen): void {
  if (file.work) keepUnsavedWork();
  whenIdle(() => void clearStores());
  const openAgain = async (work: UnsavedWork | null, known = file.known): Promise<void> => {
    const data = (!work && open.doc?.signedFile) || file.data;
    await openFile({ ...file, data, work, ...(known && { known }) }).catch((error: unknown) =>
      log(`not opened again: ${errorText(error)}`),
    );
  };
  if (file.offers?.session) {
    followSharedEditor(file);
    return;
  }
  onEditorReloaded(openAgain);
  // Who only reads has no use for it.
  if (file.offers?.mode === 'view') return;
  void prepareSeal();
  const { doc, work: opened } = open;
  const { signal } = opened;
  if (doc?.hasOwner) {
    doc.openAsOwner = async (known) => {
      const work = await takeAlong(doc);
      if (!signal.aborted) await openAgain(work, known);
    };
    if (doc.onlyFor) showOwnersLimit(doc.onlyFor);
  }
  // Somebody else has changed it, or he did with a password that he has not given this time.
  if (doc?.onlyFor === 'view') return;
  const takeBack = async (work: UnsavedWork): Promise<void> => {
    // The host may have opened another document while the person was asked about this one.
    if ((await requestClose()) && !open.readyWaiter && !open.doc) await openAgain(work);
  };
  whenIdle(() => signal.aborted || void offerUnsavedWork(takeBack), latestOffer);
}

/** People have begun to work in the document with another version of this page, which has it from now on. */
async function openInOtherVersion(version: string, { name, data, request = {} }: FileToOpen): Promise<boolean> {
  const { signal } = open.work;
  showProgress(name, 'loading');
  const onFound = (): void => {
    disposeDoc();
    clearStage();
  };
  try {
    // That version may know no other form of it.
    const asSent = { ...request, data: await readFile(data) };
    return await openInVersion(version, asSent, { signal, onFound, onShown: hideNotice, onClosed: closeDocument });
  } finally {
    if (open.doc) hideNotice();
  }
}

/** Opens a file in place of the open document. Host, picker and drop all come through here. */
export function openFile(file: FileToOpen): Promise<void> {
  if (file.offers?.session) keepTyping(disposeDoc, open.doc?.name === file.name);
  else disposeDoc();
  state.error = null;
  const started = performance.now();
  openingStarted = started;
  for (const name of Object.keys(state.timings)) if (name.endsWith('At')) delete state.timings[name];
  open.opening = new Promise((resolve, reject) => {
    const waiter = { resolve, reject };
    open.readyWaiter = waiter;
    const check = (phase: Phase): void => {
      if (open.readyWaiter !== waiter) throw new Error('superseded');
      state.phase = phase;
      showProgress(file.name, phase);
    };
    let onSharedShown: (() => void) | undefined;
    const show = async (): Promise<void> => {
      check(open.doc ? 'loading' : 'repairing');
      if (open.doc) startEditor(open.doc.docType, open.doc.ext === 'pdf');
      else {
        const doc = await readDocument(file, check);
        // Another document may be on its way by now, whose place and editor this one must not take.
        check('loading');
        open.doc = doc;
        file.password = doc.password;
        if (file.work) await bringBack(doc, file.work);
        check('loading');
        if (file.offers?.session)
          onSharedShown = startSession(file.offers.session, open.doc, {
            goOnWith: (version) => openInOtherVersion(version, file),
            openBehind: (hear) => openBehind(file, hear),
            followEditor: () => followSharedEditor(file),
            offerLeft: offerLeftWork,
          });
      }
      await giveToEditor(open.doc, file);
    };
    const { signal } = open.work;
    const onLost = (): void => {
      if (open.readyWaiter === waiter) showNoConnection(file.name);
    };
    const run = async (): Promise<void> => {
      void connectStores();
      await loadPatiently(show, isNotLoaded, onLost, signal);
      onSharedShown?.();
      check('ready');
      open.readyWaiter = null;
      state.timings['openMs'] = Math.round(performance.now() - started);
      log(`opened ${file.data.size} B in ${state.timings['openMs']} ms`);
      hideNotice();
      showDamage();
      showSignatures();
      if (file.offers?.reason) showNote('reason', file.offers.reason);
      prepareNextEditor();
      readAheadSoon();
      followWork(file);
      void holdFiles(open.doc!, file.data);
      resolve();
    };
    run().catch((error: unknown) => {
      // An opening that another one replaced has had its answer.
      if (open.readyWaiter !== waiter) return;
      if (isCancelled(error)) {
        cancelOpening();
        return;
      }
      open.readyWaiter = null;
      disposeDoc();
      clearStage();
      Object.assign(state, { phase: 'failed', error: errorText(error) });
      log(`not opened: ${errorText(error)}`);
      showFailure(file.name, errorText(error));
      prepareEditors();
      reject(error);
    });
  });
  return open.opening;
}
