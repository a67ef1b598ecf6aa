import { bytesOf } from './bytes.ts';
import { type ClosingDocument, type Conversion, convert } from './conversion.ts';
import { showDamage } from './damage.ts';
import { giveToPerson, takeBackOffer } from './delivery.ts';
import { editorApi, finishFields, isModified } from './editor-frame.ts';
import { errorText, FilesLost, isCancelled, noPdfOffline } from './errors.ts';
import { extensionOf, withoutExtension } from './file-kind.ts';
import { emit, hasHost } from './host.ts';
import { closeNote, showNote } from './notes.ts';
import { checkIsCurrent, ownMember, tellKept } from './session/index.ts';
import { log, type OpenDocument, open, state } from './state.ts';
import {
  type ClosedWork,
  forgetClosed,
  goOnWithWork,
  keepUnsavedWorkAtOnce,
  leaveWaitingWork,
  leaveWork,
} from './unsavedWork.ts';

/** How long a host may take to say that it has kept a file: it may have to send photos over the network of a phone. */
const answerMs = ({ bytes }: Conversion): number => 10_000 + bytes.length / bytesInMs;
const bytesInMs = 250;

/** What somebody has now: its name, and whether the format is another than that of the file that was opened. */
export interface SavedFile {
  name: string;
  isOtherFormat: boolean;
}

export function savedFile({ name, ext, savedAs: extension }: OpenDocument): SavedFile {
  // Browsers and mail programs put endings behind those of a file, as in "a.docx.download".
  const named = [name, withoutExtension(name)].find((one) => extensionOf(one) === extension);
  return {
    name: named ?? `${withoutExtension(name)}.${extension}`,
    isOtherFormat: ext !== extension.replace(/m$/, 'x'),
  };
}

/** The files that the host has not answered for, by their ids. */
const unanswered = new Map<string, (error: string | null) => void>();
let sent = 0;
/** Others give the same host files, too. */
const firstSent = Date.now().toString(36);

/**
 * Gives the host a file; resolves once it has kept it. A late answer counts as long as the document is open; then `onLate`
 * hears of it, which holds no document in memory.
 */
function giveToHost(
  file: { name: string; member?: string },
  made: Conversion,
  closed: AbortSignal,
  onLate?: () => void,
): Promise<void> {
  const { bytes, entry } = made;
  const id = `save-${firstSent}-${++sent}`;
  const forget = (): void => {
    if (unanswered.has(id)) unanswered.set(id, (error) => error === null && onLate?.());
  };
  setTimeout(() => {
    if (closed.aborted) forget();
    else if (unanswered.has(id)) closed.addEventListener('abort', forget);
  }, answerMs(made));
  return new Promise((resolve, reject) => {
    unanswered.set(id, (error) => (error === null ? resolve() : reject(new Error(error))));
    emit('saved', { id, ...file, bytes, ...(entry !== undefined && { entry }) }, [bytes.buffer]);
  });
}

/** The host's answer to `saved`. */
export function confirmSave({ id, error }: Record<string, unknown>): void {
  const answer = unanswered.get(String(id));
  if (!answer) throw new Error('no file waits for this answer');
  unanswered.delete(String(id));
  answer(error === undefined || error === null ? null : errorText(error));
}

/** A document that may be gone before somebody has its file. */
interface Vanishing {
  /** Gets the file as it goes to the host. What it gives runs when the host says late that it has kept it. */
  onSent(bytes: Uint8Array<ArrayBuffer>): () => void;
  closing?: ClosingDocument;
}

/**
 * Makes the open document's file and gives it to the host, else to the person. A copy always goes to the person. `finish` makes
 * of it what is given.
 */
async function handOver(isCopy: boolean, vanishing?: Vanishing, finish?: FinishFile): Promise<SavedFile> {
  const { doc } = open;
  if (!doc || state.phase !== 'ready') throw new Error('no document is open');
  const file = savedFile(doc);
  const toHost = hasHost() && !isCopy;
  if (toHost) checkIsCurrent();
  const { signal } = open.work;
  const member = ownMember();
  return new Promise((resolve, reject) => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    let isMade = false;
    const deliver = async (plain: Conversion): Promise<void> => {
      const made = finish ? { ...plain, bytes: await finish(plain.bytes) } : plain;
      isMade = true;
      if (!toHost) return giveToPerson(made.bytes, file.name, isCopy ? undefined : doc);
      // An answer that comes later still counts for the document.
      timer = setTimeout(() => reject(new Error('There was no answer that the file was kept.')), answerMs(made));
      const onLate = vanishing?.onSent(made.bytes);
      return giveToHost({ name: file.name, ...member }, made, signal, onLate).then(() => {
        if (open.doc === doc) tellKept(made.entry);
      });
    };
    const request = { to: `output.${doc.savedAs}`, isVanishing: vanishing !== undefined, isCopy: isCopy && hasHost() };
    convert(request, deliver, 'The file is being made…', vanishing?.closing)
      .then(
        () => {
          if (open.doc === doc && !request.isCopy) showDamage(true);
          resolve(file);
        },
        (error: unknown) => {
          // Whoever has closed the document meanwhile has had its file by itself.
          const isOver = signal.aborted && error === signal.reason;
          const isTold = isMade || isOver || isCancelled(error) || error instanceof FilesLost;
          if (!isTold) log(`no file of the document: ${errorText(error)}`);
          const isOffline = doc.savedAs === 'pdf' && !navigator.onLine;
          reject(isTold ? error : new Error(isOffline ? noPdfOffline : 'No file could be made of the document.'));
        },
      )
      .finally(() => clearTimeout(timer));
  });
}

type FinishFile = (bytes: Uint8Array<ArrayBuffer>) => Promise<Uint8Array<ArrayBuffer>>;

/** Saves the open document with something done to its file on the way. */
export const saveSigned = (finish: FinishFile): Promise<SavedFile> => handOver(false, undefined, finish);

/** Makes a file of the open document for who keeps copies. Null where there is none: the person knows why. */
export async function makeCopy(): Promise<{ url: string; fileType: string } | null> {
  const { doc } = open;
  if (!doc) return null;
  const fileType = doc.savedAs;
  const address = ({ bytes }: Conversion): string => URL.createObjectURL(new Blob([bytes]));
  try {
    const url = await convert({ to: `output.${fileType}`, isCopy: true }, address, 'The file is being made…');
    return { url, fileType };
  } catch (error) {
    if (!isCancelled(error))
      showNote('no-copy', error instanceof FilesLost ? error.message : 'No copy could be made of the document.');
    return null;
  }
}

/** Gives the host a copy that the person wants to have there. */
export async function giveCopyToHost({ url, title }: { url?: unknown; title?: unknown }): Promise<void> {
  const address = String(url);
  // Only this page's own files are meant.
  if (!address.startsWith(`blob:${location.origin}/`)) return;
  const bytes = new Uint8Array(await (await fetch(address)).arrayBuffer());
  URL.revokeObjectURL(address);
  emit('copy', { name: String(title), bytes }, [bytes.buffer]);
}

let running: { readonly doc: typeof open.doc; readonly file: Promise<SavedFile> } | null = null;

/** Saves the open document. Who asks again while that goes on, and has changed nothing since, gets the same answer. */
export async function saveDocument(isCopy = false): Promise<SavedFile> {
  if (isCopy) return handOver(true);
  const { doc } = open;
  // A file that still waits for a tap is older than the document may be.
  const isStale = doc !== null && takeBackOffer(doc);
  if (running?.doc === doc && !isStale) {
    const file = await running.file;
    if (!isModified()) return file;
  }
  const saving = { doc, file: handOver(false) };
  running = saving;
  try {
    return await saving.file;
  } finally {
    if (running === saving) running = null;
  }
}

/** For a person who sees another document by now. */
function tellNotSaved(name: string, isOnDevice: boolean, bytes?: Uint8Array<ArrayBuffer>): void {
  const note = lostNote(name);
  const text =
    isOnDevice && !bytes
      ? `${name} could not be saved yet. What you have changed is kept on this device and will be offered to you when you open it again.`
      : `${name} could not be saved.`;
  const run = async (): Promise<void> => {
    if (bytes) await giveToPerson(bytes, name);
    closeNote(note);
  };
  showNote(note, text, { outlivesDocument: true, ...(bytes && { action: 'Download a copy', run }) });
}
const lostNote = (name: string): string => `lost ${name}`;

/** The host has kept the file after all. This stands apart from what holds the document in memory. */
const onKeptLate = (name: string, work?: string) => (): void => {
  closeNote(lostNote(name));
  if (work !== undefined) forgetClosed(work);
};

/** Leaves a document on the device of which no file can be made before it is opened again. */
async function leaveWithoutFile(doc: OpenDocument): Promise<void> {
  const binary = bytesOf(editorApi()?.kwe_getEditorBinary?.());
  if (!binary) return;
  const work = leaveWork(doc, binary, () => undefined);
  work?.end(false);
  await work?.isStored;
}

/**
 * Gives the host what it does not have yet, before the document can vanish; ends when that is on its way, or has to wait for a
 * connection. A person who sees another document by the time that this fails gets the file. Who only looks at another page
 * goes on with his comment when he comes back; else it counts as it is.
 */
export function keepWork(isLeft = true): Promise<void> {
  const { doc } = open;
  if (!hasHost() || !doc || state.phase !== 'ready') return Promise.resolve();
  if (isLeft) finishFields();
  if (!isModified()) return Promise.resolve();
  // A session keeps on the device itself what others do not have.
  const isClosing = isLeft && ownMember().member === undefined;
  if (doc.lacksFiles) return isClosing ? leaveWithoutFile(doc) : Promise.resolve();
  const { name } = savedFile(doc);
  return new Promise((resolve) => {
    let bytes: Uint8Array<ArrayBuffer> | undefined;
    const keepCopy = (sent: Uint8Array<ArrayBuffer>): (() => void) => {
      bytes = sent.slice();
      closeNote(lostNote(name));
      resolve();
      return onKeptLate(name, work?.id);
    };
    let work: ClosedWork | null = null;
    const giving = new AbortController();
    const onOffered = (): void => {
      if (!bytes) giving.abort();
    };
    const closing: ClosingDocument = {
      signal: giving.signal,
      take(binary) {
        work = leaveWork(doc, binary, onOffered);
      },
      async onLost() {
        tellNotSaved(name, (await work?.isStored) === true);
        resolve();
      },
    };
    handOver(false, { onSent: keepCopy, ...(isClosing && { closing }) }).then(
      () => work?.end(true),
      async (error: unknown) => {
        work?.end(false);
        const isOnDevice = (await work?.isStored) === true;
        resolve();
        // The person is offered it where he has opened its file again.
        if (giving.signal.aborted) {
          closeNote(lostNote(name));
          return;
        }
        log(`not saved: ${errorText(error)}`);
        if (open.doc !== doc) tellNotSaved(name, isOnDevice, bytes);
      },
    );
    // Where the editor cannot give its document any more, what it gave before stays on the device.
    if (isClosing && !work) leaveWaitingWork();
  });
}

/** A phone drops pages that are not seen, and asks nobody. */
export function saveWhenHidden(): void {
  const onHidden = (): void => {
    void keepWork(false);
    // A session keeps on the device itself what others do not have.
    if (ownMember().member === undefined) void keepUnsavedWorkAtOnce();
  };
  document.addEventListener('visibilitychange', () => (document.hidden ? onHidden() : goOnWithWork()));
  // Some browsers leave a page without hiding it first.
  window.addEventListener('pagehide', () => document.hidden || onHidden());
}
