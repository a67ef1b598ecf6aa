import { crc32 } from '#pravik/common/base/zip/crc32.ts';
import { whenIdle } from '#pravik/common/view/frames.ts';
import { bytesOf, heldBytes, ownBytes, readFile } from './bytes.ts';
import { answerOf, changeStores, obstacle, warnings, withStores } from './deviceStore.ts';
import { editorApi, isModified } from './editor-frame.ts';
import { errorText } from './errors.ts';
import { showNote } from './notes.ts';
import { mediaFile, pictureUrl } from './pictures.ts';
import { damagedText, findSeal } from './session/findSeal.ts';
import { holdLeftWork } from './session/leftWork.ts';
import { Seal, type SealLock } from './session/Seal.ts';
import { hasSecrets, log, type OpenDocument, open, state } from './state.ts';

// A page can end without a word: phones take its memory, browsers break off. What a person has made of a document since
// somebody got its file stays on the device until then, and is offered where the same file is opened again.

export interface UnsavedWork {
  readonly id: string;
  /** The file that somebody has. */
  readonly file: string;
  readonly binary: Uint8Array<ArrayBuffer>;
  readonly pictures: ReadonlyMap<string, Blob>;
  /** Those of the document now. They never go to the device, where what they protect lies sealed. */
  readonly passwords?: Pick<OpenDocument, 'password' | 'keptPassword'>;
}
interface Kept extends Pick<UnsavedWork, 'id' | 'file' | 'binary'>, SealLock {
  readonly time: number;
  readonly isSealed?: boolean;
  /** The person has removed the password that the file still has. */
  readonly losesPassword?: boolean;
}

/** The pictures of a document, by their names. */
type KeptPictures = ReadonlyMap<string, Blob | Uint8Array<ArrayBuffer>>;

/** Milliseconds. Nobody opens the file any more. */
const longest = 30 * 24 * 3600 * 1000;
/** Milliseconds without a change after which the document is kept, and how much longer than its writing takes that is. */
const pause = 2000;
const pauseFactor = 20;
/** Who writes on and on never pauses, and has most to lose: so many pauses later it is kept all the same. */
const mostPauses = 5;

/** Tells files apart. Their parts have check sums of their own at the end of a package. */
export function fileKey(bytes: Uint8Array): string {
  const most = 2 ** 18;
  return [bytes.length, crc32(bytes.subarray(0, most)), crc32(bytes.subarray(-most))].join('-');
}

export const forget = (id: string): Promise<unknown> =>
  changeStores((documents, pictures) => [documents.delete(id), pictures.delete(id)]);

const forgetWork = (id: string): Promise<unknown> => changeStores((documents) => [documents.delete(id)]);

/** A PDF file is kept as a whole. */
const mostOfPdf = 30 * 1024 * 1024;
const hasRoom = (doc: OpenDocument): boolean => !(doc.makeFile && doc.content.size > mostOfPdf);
/** Nobody may read what is encrypted. */
export const isKeepable = (doc: OpenDocument): boolean => !hasSecrets(doc) && hasRoom(doc);

let timer: ReturnType<typeof setTimeout> | undefined;
/** Since when there are changes that are not kept. */
let changedAt: number | undefined;
function stopWaiting(): void {
  clearTimeout(timer);
  changedAt = undefined;
}
/** What is kept of the open document: under which name, with how many pictures, and how long its writing took. */
let kept: {
  readonly doc: OpenDocument;
  readonly id: string;
  pictures: number;
  cost: number;
  /** It holds what the person was in the middle of when the page was left. */
  isAhead?: boolean;
  /** The person knows that nothing is kept. */
  isTold?: boolean;
  /** Others have the document open, too: what is offered to who opens its file is none of theirs. */
  isShared?: boolean;
  /** The document has a password, without which nobody reads what is kept. */
  seal: Seal | null;
  /** The editor's page has gone: what is on the device stays there until the document is open again. */
  isLeft?: boolean;
} | null = null;

/** The seals of documents that one person works on. */
const seals = new WeakMap<OpenDocument, { readonly password: string; readonly seal: Seal }>();
const passwordOf = ({ password, keptPassword }: OpenDocument): string | undefined => password ?? keptPassword;
function sealOf(doc: OpenDocument): Seal | null {
  if (kept?.doc === doc && kept.isShared) return kept.seal;
  const made = seals.get(doc);
  return made && made.password === passwordOf(doc) ? made.seal : null;
}
const canKeep = (doc: OpenDocument): boolean => hasRoom(doc) && (!hasSecrets(doc) || sealOf(doc) !== null);

/** Makes the key for the password of the open document: a page that goes has no time for that. */
export async function prepareSeal(): Promise<void> {
  const { doc } = open;
  const password = doc ? passwordOf(doc) : undefined;
  if (!doc || password === undefined || sealOf(doc)) return;
  try {
    const seal = await Seal.of(password);
    if (passwordOf(doc) === password) seals.set(doc, { password, seal });
  } catch (error) {
    log(`nothing can be encrypted here: ${errorText(error)}`);
    if (open.doc === doc) showNote('not-kept', warnings.closed);
  }
  // What the person has done meanwhile waits for it.
  if (open.doc === doc && isModified()) keepUnsavedWork();
}

/** The document has another password, or none any more. What is on the device follows. */
export async function followPassword(): Promise<void> {
  const { doc } = open;
  await prepareSeal();
  if (doc) await keep(doc, Date.now());
}

/** What an editor writes while the page answers: null where the document changes meanwhile, nothing where it can't do that. */
async function writeInTurns({ makeFile }: OpenDocument): Promise<ArrayBufferView | null | undefined> {
  try {
    return await (makeFile ? undefined : editorApi()?.kwe_writeInTurns?.());
  } catch (error) {
    log(`unsaved work cannot be read beside other work: ${errorText(error)}`);
    return undefined;
  }
}

function keptOf(doc: OpenDocument): NonNullable<typeof kept> {
  if (kept?.doc !== doc) {
    kept = { doc, id: crypto.getRandomValues(new Uint32Array(4)).join('-'), pictures: -1, cost: 0, seal: null };
  }
  setSeal(kept, sealOf(doc));
  return kept;
}
function setSeal(own: NonNullable<typeof kept>, seal: Seal | null): void {
  // Pictures that open with another password are written anew.
  if (own.seal !== seal) own.pictures = -1;
  own.seal = seal;
}

/** Whether there is something to keep. Who leaves the page may never come back to what he is in the middle of. */
const hasWork = (isLeft: boolean): boolean => (isLeft && editorApi()?.kwe_hasUnsaved?.()) || isModified();

/** The open document as it is now. What its editor has to say is taken at once, unless somebody has it already. */
async function takeWork(doc: OpenDocument, isLeft: boolean, written?: ArrayBufferView): Promise<UnsavedWork | null> {
  const own = keptOf(doc);
  const { file, media: pictures, password, keptPassword } = doc;
  const started = performance.now();
  try {
    const api = editorApi();
    const write = (): unknown => (isLeft && api?.kwe_getWholeBinary?.()) || api?.kwe_getEditorBinary?.();
    const binary = doc.makeFile ? await doc.makeFile(true) : bytesOf(written ?? write());
    own.cost = written ? own.cost : performance.now() - started;
    if (!binary?.length) return null;
    return { id: own.id, file, binary: ownBytes(binary), pictures, passwords: { password, keptPassword } };
  } catch (error) {
    log(`unsaved work cannot be read: ${errorText(error)}`);
    return null;
  }
}

/** The pictures under a seal, but for those that have to be read first: a page that goes has no time for that. */
const sealFiles = (pictures: ReadonlyMap<string, Blob>, seal: Seal): KeptPictures =>
  new Map(
    [...pictures].flatMap(([name, picture]) => {
      const bytes = heldBytes(picture);
      return bytes ? [[name, seal.closeBytes(bytes)]] : [];
    }),
  );

/** Work as it may lie on the device. */
async function underSeal(
  { doc, seal }: NonNullable<typeof kept>,
  work: Pick<Kept, 'id' | 'file' | 'binary'>,
  isLeft: boolean,
): Promise<Omit<Kept, 'time'>> {
  if (!seal) return work;
  const binary = isLeft ? seal.closeBytes(work.binary) : await seal.closeLarge(work.binary);
  return { ...work, ...seal.lock, binary, isSealed: true, losesPassword: doc.password === undefined };
}

/** Writes work to the device, and the pictures where others lie there. Answers what was in the way. */
async function write(
  own: NonNullable<typeof kept>,
  pictures: ReadonlyMap<string, Blob>,
  work?: Omit<Kept, 'time'>,
): Promise<typeof obstacle> {
  const { id, seal } = own;
  const count = pictures.size;
  // Other pages leave it alone as long as this one is there.
  if (own.pictures < 0 && !own.isLeft) void holdLeftWork(id, open.work.signal);
  let isPut = false;
  // Pictures that are read first come later: what the person has done meanwhile may be there by then.
  const put = (media?: KeptPictures): Promise<unknown> =>
    changeStores((documents, files) => [
      !isPut && work && documents.put({ ...work, time: Date.now() } satisfies Kept),
      media && files.put(media, id),
    ]);
  /** Some browsers keep no files for a page that is to leave no traces, but bytes. Nobody keeps files that are lost. */
  const putBytes = async (): Promise<unknown> => {
    const media = new Map<string, Uint8Array<ArrayBuffer>>();
    for (const [name, picture] of pictures) {
      const bytes = await readFile(picture).catch(() => null);
      if (bytes) media.set(name, seal ? await seal.closeLarge(bytes) : bytes);
    }
    // Those under another password may be there by now.
    return own.seal === seal ? put(media) : null;
  };
  const areNew = own.pictures !== count;
  let files: KeptPictures | undefined = pictures;
  // To seal them takes a while: only a page that goes does that in one go.
  if (seal && areNew) files = own.isAhead ? sealFiles(pictures, seal) : undefined;
  isPut = (await put(areNew ? files : undefined)) !== null;
  if ((isPut && (!areNew || files?.size === count)) || (areNew && !obstacle && (await putBytes()))) {
    if (own.seal === seal) own.pictures = count;
    return null;
  }
  const found = obstacle;
  // Words find room where pictures do not.
  if (found === 'full' && areNew && work) await put();
  return found;
}

/** Has the pictures of a document on the device, from where they can be had again. Answers whether they are there. */
export async function storePictures(doc: OpenDocument): Promise<boolean> {
  const own = keptOf(doc);
  await write(own, doc.media);
  if (kept !== own && !own.isLeft) await forget(own.id);
  return own.pictures === doc.media.size;
}

/** How often work was taken to be kept: what was begun earlier and ends later says less. */
let writings = 0;

/** `since` is when the first of the changes was made; without it there is no time to lose. */
async function keep(doc: OpenDocument, since?: number): Promise<void> {
  stopWaiting();
  if (open.doc !== doc || state.phase !== 'ready') return;
  const isLeft = since === undefined || document.hidden;
  const isWorth = hasWork(isLeft);
  // All may have been taken back.
  if (!isWorth && kept) void forgetWork(kept.id);
  if (!isWorth || !canKeep(doc)) return;
  const writing = ++writings;
  const written = isLeft ? undefined : await writeInTurns(doc);
  // It may have been kept as it was left, saved or closed meanwhile, or have a password.
  if (writing !== writings || open.doc !== doc || !hasWork(isLeft) || !canKeep(doc)) return;
  if (written === null) {
    changedAt = since;
    keepUnsavedWork();
    return;
  }
  const own = keptOf(doc);
  const isDropped = (): boolean => kept !== own && !own.isLeft;
  const work = await takeWork(doc, isLeft, written);
  if (!work) return;
  const { id, file, binary, pictures } = work;
  const left = await underSeal(own, { id, file: own.isShared ? `shared ${file}` : file, binary }, isLeft);
  if (isDropped() || writing !== writings) return;
  own.isAhead = isLeft;
  const found = await write(own, pictures, left);
  if (found) {
    if (!own.isTold && open.doc === doc) showNote('not-kept', warnings[found]);
    own.isTold = true;
  }
  // It may have been saved or closed meanwhile.
  if (isDropped()) await forget(id);
  else if (doc.file !== file) await forgetWork(id);
}

/** The open document was changed: it is kept once the person pauses. */
export function keepUnsavedWork(): void {
  const { doc } = open;
  if (!doc) return;
  clearTimeout(timer);
  const now = Date.now();
  changedAt ??= now;
  const wait = Math.max(pause, (kept?.doc === doc ? kept.cost : 0) * pauseFactor);
  const longestWait = changedAt + wait * mostPauses - now;
  const since = longestWait > wait ? changedAt : undefined;
  const onPause = (): void => {
    stopWaiting();
    whenIdle(() => void keep(doc, since), pause);
  };
  timer = setTimeout(onPause, Math.min(wait, longestWait));
}

/** Ends when a document is on the device that had to get there at once: who reads it may be faster. */
let keeping = Promise.resolve();

/**
 * Others in a session do not get what the person does, and may go on without it: then the document as he has it is all that is
 * left. Answers under which name it is kept.
 */
export function keepWaitingWork(isAtOnce: boolean, seal: Seal | null): string | null {
  const { doc } = open;
  if (!doc || state.phase !== 'ready' || !(seal || isKeepable(doc))) return null;
  const own = keptOf(doc);
  own.isShared = true;
  setSeal(own, seal);
  if (isAtOnce) keeping = keep(doc);
  else keepUnsavedWork();
  return own.id;
}

/** They have it all. */
export function forgetWaitingWork(): void {
  stopWaiting();
  writings++;
  if (kept) void forgetWork(kept.id);
}

/** The document is closed. What waits stays on the device. */
export function leaveWaitingWork(): void {
  if (kept) kept.isLeft = true;
  kept = null;
}

/** A document that is on the device; null where there was no room for it, or where it is there no more. */
export async function readWork(
  id: string,
  seal: Seal | null,
): Promise<Pick<UnsavedWork, 'binary' | 'pictures'> | null> {
  await keeping;
  const work = (await withStores((documents) => answerOf(documents.get(id)))) as Kept | null | undefined;
  if (!work?.isSealed) return work ? { binary: work.binary, pictures: await readPictures(id) } : null;
  try {
    return seal && { binary: await seal.openLarge(work.binary), pictures: await readPictures(id, seal) };
  } catch (error) {
    log(`a document on this device stays encrypted: ${errorText(error)}`);
    return null;
  }
}

/** The page is no longer seen and may end at any moment, before the host has kept the file that it gets now. */
export async function keepUnsavedWorkAtOnce(): Promise<void> {
  const { doc, nested } = open;
  if (!doc) return;
  await keep(doc);
  const edited = await nested?.read();
  if (!edited || open.nested !== nested) return;
  await editorApi()?.kwe_noteNested?.(edited);
  if (document.hidden) await keep(doc);
}
/** The person has come back to the page, and may finish it otherwise. */
export function goOnWithWork(): void {
  if (kept?.isAhead) keepUnsavedWork();
}

/** Somebody has the work, or does not want it. */
export function dropUnsavedWork(): void {
  stopWaiting();
  // What is got back stays on the device until its document is open, and what no file can be made of until it is got back.
  if (kept && state.phase === 'ready' && !kept.doc.lacksFiles) void forget(kept.id);
  kept = null;
}

/** For documents that were closed before somebody had their file: what happens once the person may have them back. */
const closed = new Map<string, () => void>();
const nothing = (): void => undefined;

/** Somebody has the file of a closed document now. Who was offered it before decides himself what becomes of it. */
export function forgetClosed(id: string): void {
  if (closed.delete(id)) void forget(id);
}

/** What is on the device of such a document. */
export interface ClosedWork {
  readonly id: string;
  /** Whether it has found room there. */
  readonly isStored: Promise<boolean>;
  /** Somebody has the file, or nobody is known to have got it: he may still say so. */
  end(isKept: boolean): void;
}

/**
 * The document is about to close, and somebody to get its file: until then it stays on the device. Who opens the old file again
 * meanwhile is offered it, and decides what becomes of it there.
 */
export function leaveWork(
  doc: OpenDocument,
  binary: Uint8Array | Promise<Uint8Array>,
  onOffered: () => void,
): ClosedWork | null {
  if (!canKeep(doc)) return null;
  const own = keptOf(doc);
  const { id } = own;
  const { file, media } = doc;
  stopWaiting();
  writings++;
  own.isLeft = true;
  kept = null;
  let isOver = false;
  closed.set(id, onOffered);
  const store = async (bytes: Uint8Array): Promise<boolean> => {
    const found = await write(own, media, await underSeal(own, { id, file, binary: ownBytes(bytes) }, true));
    if (isOver) await forget(id);
    return found === null;
  };
  return {
    id,
    // Whoever gets the file of a PDF document takes its bytes away. Why there is none is told where it is given.
    isStored:
      binary instanceof Promise ? binary.then((bytes) => store(bytes.slice())).catch(() => false) : store(binary),
    end(isKept) {
      if (!closed.has(id)) return;
      isOver = isKept;
      if (isKept) forgetClosed(id);
      // The document need not stay in memory for that.
      else closed.set(id, nothing);
    },
  };
}

/** Somebody has the document's file now. */
export function onFileKept(doc: OpenDocument, file: string): void {
  doc.file = file;
  if (open.doc !== doc) return;
  stopWaiting();
  // The pictures stay until the document is closed: what is changed next needs them again.
  if (kept) void forgetWork(kept.id);
  if (kept?.isAhead && document.hidden) void keep(doc);
  else if (isModified()) keepUnsavedWork();
}

/** Tells the pictures of a document apart. Those of one screen may have the same size, and begin and end alike. */
const pictureKey = async (picture: Blob): Promise<string> => `${picture.size}-${crc32(await readFile(picture))}`;

/** The pictures that lie on the device under a name. */
async function readPictures(id: string, seal?: Seal | null): Promise<Map<string, Blob>> {
  const stored = (await withStores((_, files) => answerOf(files.get(id)))) as KeptPictures | null | undefined;
  const files = new Map<string, Blob>();
  for (const [name, data] of stored ?? []) {
    try {
      files.set(name, mediaFile(name, seal && data instanceof Uint8Array ? await seal.openLarge(data) : data));
    } catch (error) {
      log(`a picture on this device is damaged: ${errorText(error)}`);
    }
  }
  return files;
}
/** Those of the open document. */
export const storedPictures = async (doc: OpenDocument): Promise<ReadonlyMap<string, Blob>> =>
  kept?.doc === doc ? readPictures(kept.id, kept.seal) : new Map();

/** Puts what a person has made of a document in the place of what its file says. */
export async function bringBack(
  doc: OpenDocument,
  { id, file, binary, pictures, passwords }: UnsavedWork,
): Promise<void> {
  kept = { doc, id, pictures: -1, cost: 0, seal: null };
  // Nobody is offered it in another page meanwhile.
  void holdLeftWork(id, open.work.signal);
  Object.assign(doc, { file, ...passwords, isOutdated: true, isUnsaved: true });
  // A PDF file was read as it was left.
  if (doc.makeFile) return;
  // Signatures hold for the file, which is another one.
  doc.signatures = [];
  URL.revokeObjectURL(doc.binUrl);
  const known = new Map<string, string>();
  for (const [name, picture] of doc.media) known.set(await pictureKey(picture), doc.mediaUrls.get(name)!);
  const urls = new Map<string, string>();
  for (const [name, picture] of pictures)
    urls.set(name, known.get(await pictureKey(picture)) ?? (await pictureUrl(picture)));
  Object.assign(doc, {
    editorBin: binary,
    binUrl: URL.createObjectURL(new Blob([binary])),
    media: new Map(pictures),
    mediaUrls: urls,
  });
}

/** Clears the device of work that is old, and of pictures that pages left which ended after their work was saved. */
export async function clearStores(): Promise<void> {
  const { signal } = open.work;
  const found = await withStores(async (documents, files) => {
    const old = await answerOf(documents.index('time').getAllKeys(IDBKeyRange.upperBound(Date.now() - longest)));
    const ids = await answerOf(documents.getAllKeys());
    const pictured = await answerOf(files.getAllKeys());
    return [...old, ...pictured.filter((id) => !ids.includes(id))].map(String);
  });
  for (const id of found ?? []) if (id !== kept?.id && (await holdLeftWork(id, signal))) void forget(id);
}

/** Work from the device as it was; null where the person does not give its password. */
async function openKept(
  doc: OpenDocument,
  { id, file, binary, isSealed, losesPassword, salt, proof }: Kept,
  signal: AbortSignal,
): Promise<UnsavedWork | 'damaged' | null> {
  // There may have been no room for them, or only for some.
  const allPictures = async (seal?: Seal): Promise<UnsavedWork['pictures']> =>
    new Map([...doc.media, ...(await readPictures(id, seal))]);
  if (!isSealed) return { id, file, binary, pictures: await allPictures() };
  const { keptPassword } = doc;
  const text = 'What was changed last in this document is still on this device, under another password.';
  const known = keptPassword === undefined ? [] : [keptPassword];
  const found = await findSeal({ doc, text, signal, salt, proof }, known);
  if (!found) return null;
  const { seal, password } = found;
  let opened: UnsavedWork['binary'];
  try {
    opened = await seal.openLarge(binary);
  } catch (error) {
    log(`unsaved work is damaged: ${errorText(error)}`);
    return 'damaged';
  }
  const passwords = { password: losesPassword ? undefined : password, keptPassword };
  return { id, file, binary: opened, pictures: await allPictures(seal), passwords };
}

/** Looks whether pages ended with unsaved work on the file that was opened, and offers the latest; who declines it, the next. */
export async function offerUnsavedWork(openAgain: (work: UnsavedWork) => Promise<void>): Promise<void> {
  const { doc, work } = open;
  if (!doc || doc.isUnsaved) return;
  const found = await withStores((documents) => answerOf(documents.index('file').getAll(doc.file)));
  const all = (found ?? []) as Kept[];
  for (const one of all.sort((one, other) => other.time - one.time)) {
    const { id } = one;
    // Another page may be at work on it, or offer it by now.
    const isFree = await holdLeftWork(id, work.signal);
    if (work.signal.aborted) return;
    if (!isFree) continue;
    closed.get(id)?.();
    closed.delete(id);
    const onClose = async (): Promise<void> => {
      await forget(id);
      if (!work.signal.aborted) await offerUnsavedWork(openAgain);
    };
    showNote('unsaved', 'What was changed last in this document had not been saved. It is still on this device.', {
      action: 'Get it back',
      async run() {
        const left = await openKept(doc, one, work.signal);
        if (left === 'damaged') {
          void forget(id);
          showNote('unsaved', damagedText, { onClose });
        } else if (left) await openAgain(left);
      },
      closing: 'Discard',
      onClose,
    });
    return;
  }
}

/** What the person has made of the document, for another editor that goes on with it; null where that is its file. */
export const takeAlong = async (doc: OpenDocument): Promise<UnsavedWork | null> =>
  hasWork(true) || doc.isOutdated ? takeWork(doc, true) : null;

/**
 * A page of an editor can begin anew by itself, as a person can make it: calls back with what the document was then. Null
 * where that is what the file said that was opened.
 */
export function onEditorReloaded(callback: (work: UnsavedWork | null) => void): void {
  const { doc, editor, work } = open;
  const frame = editor?.editor.frame;
  if (!doc || !frame) return;
  const { signal } = work;
  const onGone = (): void => {
    // Another one has the document.
    if (open.editor !== editor) return;
    const left = takeAlong(doc);
    if (kept) kept.isLeft = true;
    kept = null;
    const onLoad = async (): Promise<void> => {
      const work = await left;
      if (!signal.aborted) callback(work);
    };
    frame.addEventListener('load', onLoad, { signal, once: true });
  };
  frame.contentWindow?.addEventListener('pagehide', onGone, { signal, once: true });
}
