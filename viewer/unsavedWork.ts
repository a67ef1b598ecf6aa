import { crc32 } from '#pravik/common/base/zip/crc32.ts';
import { whenIdle } from '#pravik/common/view/frames.ts';
import { bytesOf, ownBytes } from './bytes.ts';
import { editorApi, isModified } from './editor-frame.ts';
import { errorText } from './errors.ts';
import { closeNote, showNote } from './notes.ts';
import { pictureUrl } from './pictures.ts';
import { holdLeftWork } from './session/leftWork.ts';
import { log, type OpenDocument, open, state } from './state.ts';

// A page can end without a word: phones take its memory, browsers break off. What a person has made of a document since
// somebody got its file stays on the device until then, and is offered where the same file is opened again.

export interface UnsavedWork {
  readonly id: string;
  readonly binary: Uint8Array<ArrayBuffer>;
  readonly pictures: ReadonlyMap<string, Uint8Array<ArrayBuffer>>;
}
interface Kept extends Pick<UnsavedWork, 'id' | 'binary'> {
  /** The file that somebody has. */
  readonly file: string;
  readonly time: number;
}

/** Milliseconds. Nobody opens the file any more. */
const longest = 30 * 24 * 3600 * 1000;
/** Milliseconds without a change after which the document is kept, and how much longer than its writing takes that is. */
const pause = 2000;
const pauseFactor = 20;

/** Tells files apart. Their parts have check sums of their own at the end of a package. */
export function fileKey(bytes: Uint8Array): string {
  const most = 2 ** 18;
  return [bytes.length, crc32(bytes.subarray(0, most)), crc32(bytes.subarray(-most))].join('-');
}

const answerOf = <T>(request: IDBRequest<T>): Promise<T> =>
  new Promise((resolve, reject) => {
    request.addEventListener('success', () => resolve(request.result));
    request.addEventListener('error', () => reject(request.error));
  });

let database: Promise<IDBDatabase> | undefined;
function openDatabase(): Promise<IDBDatabase> {
  const request = indexedDB.open('tembrel', 1);
  request.addEventListener('upgradeneeded', () => {
    const documents = request.result.createObjectStore('documents', { keyPath: 'id' });
    documents.createIndex('file', 'file');
    documents.createIndex('time', 'time');
    request.result.createObjectStore('pictures');
  });
  return answerOf(request);
}
/** Works with what is kept. Some browsers keep nothing for a page in a frame: then there is nothing. */
async function withStores<T>(
  work: (documents: IDBObjectStore, pictures: IDBObjectStore) => Promise<T>,
): Promise<T | null> {
  try {
    database ??= openDatabase();
    const stores = (await database).transaction(['documents', 'pictures'], 'readwrite');
    return await work(stores.objectStore('documents'), stores.objectStore('pictures'));
  } catch (error) {
    log(`unsaved work is not kept on this device: ${errorText(error)}`);
    return null;
  }
}

const forget = (id: string): Promise<unknown> =>
  withStores((documents, pictures) => Promise.all([answerOf(documents.delete(id)), answerOf(pictures.delete(id))]));

/** A PDF file is kept as a whole. */
const mostOfPdf = 30 * 1024 * 1024;
/** Nobody may read what is encrypted. */
const isKeepable = ({ makeFile, bytes, password, keptPassword }: OpenDocument): boolean =>
  password === undefined && keptPassword === undefined && !(makeFile && bytes.length > mostOfPdf);

let timer: ReturnType<typeof setTimeout> | undefined;
/** What is kept of the open document: under which name, with how many pictures, and how long its writing took. */
let kept: { readonly doc: OpenDocument; readonly id: string; pictures: number; cost: number } | null = null;

/** The open document as it is now. What its editor has to say is taken at once. */
async function takeWork(doc: OpenDocument): Promise<UnsavedWork | null> {
  if (open.doc !== doc || state.phase !== 'ready' || !isKeepable(doc) || !isModified()) return null;
  if (kept?.doc !== doc) {
    kept = { doc, id: crypto.getRandomValues(new Uint32Array(4)).join('-'), pictures: -1, cost: 0 };
  }
  const own = kept;
  const started = performance.now();
  const binary = doc.makeFile ? await doc.makeFile(true) : bytesOf(editorApi()?.kwe_getEditorBinary?.());
  own.cost = performance.now() - started;
  return binary?.length ? { id: own.id, binary: ownBytes(binary), pictures: doc.media } : null;
}

async function keep(doc: OpenDocument): Promise<void> {
  // All may have been taken back.
  if (open.doc === doc && state.phase === 'ready' && !isModified()) dropUnsavedWork();
  const work = await takeWork(doc);
  if (!work || kept?.id !== work.id) return;
  const { id, binary, pictures } = work;
  const hasNewPictures = kept.pictures !== pictures.size;
  kept.pictures = pictures.size;
  // Other pages leave it alone as long as this one is there.
  void holdLeftWork(id, open.work.signal);
  await withStores((documents, files) => {
    const entry: Kept = { id, binary, file: doc.file, time: Date.now() };
    return Promise.all([answerOf(documents.put(entry)), hasNewPictures && answerOf(files.put(pictures, id))]);
  });
  // It may have been saved or closed meanwhile.
  if (kept?.id !== id) await forget(id);
}

/** The open document was changed: it is kept once the person pauses. */
export function keepUnsavedWork(): void {
  const { doc } = open;
  if (!doc) return;
  clearTimeout(timer);
  const cost = kept?.doc === doc ? kept.cost : 0;
  timer = setTimeout(() => whenIdle(() => void keep(doc)), Math.max(pause, cost * pauseFactor));
}

/** Somebody has the work, or does not want it. */
export function dropUnsavedWork(): void {
  clearTimeout(timer);
  if (kept) void forget(kept.id);
  kept = null;
}

/** Somebody has the document's file now. */
export function onFileKept(doc: OpenDocument, file: string): void {
  doc.file = file;
  if (open.doc !== doc) return;
  dropUnsavedWork();
  if (isModified()) keepUnsavedWork();
}

/** Puts what a person has made of a document in the place of what its file says. */
export function bringBack(doc: OpenDocument, { id, binary, pictures }: UnsavedWork): void {
  kept = { doc, id, pictures: -1, cost: 0 };
  Object.assign(doc, { isOutdated: true, isUnsaved: true });
  // A PDF file was read as it was left.
  if (doc.makeFile) return;
  URL.revokeObjectURL(doc.binUrl);
  const known = new Map([...doc.media].map(([name, bytes]) => [fileKey(bytes), doc.mediaUrls.get(name)]));
  const address = (picture: [string, Uint8Array<ArrayBuffer>]): [string, string] => {
    const same = known.get(fileKey(picture[1]));
    return same ? [picture[0], same] : pictureUrl(picture);
  };
  Object.assign(doc, {
    editorBin: binary,
    binUrl: URL.createObjectURL(new Blob([binary])),
    media: new Map(pictures),
    mediaUrls: new Map([...pictures].map(address)),
  });
}

/** Looks whether a page ended with unsaved work on the file that was opened, and offers it. */
export async function offerUnsavedWork(openAgain: (work: UnsavedWork) => Promise<void>): Promise<void> {
  const { doc, work } = open;
  if (!doc || doc.isUnsaved || !isKeepable(doc)) return;
  const found = await withStores(async (documents) => {
    const old = await answerOf(documents.index('time').getAllKeys(IDBKeyRange.upperBound(Date.now() - longest)));
    const all = (await answerOf(documents.index('file').getAll(doc.file))) as Kept[];
    return { old, last: all.sort((one, other) => other.time - one.time)[0] };
  });
  for (const id of found?.old ?? []) void forget(String(id));
  const { id, binary } = found?.last ?? {};
  // Another page may be at work on it.
  if (!id || !binary || !(await holdLeftWork(id, work.signal)) || work.signal.aborted) return;
  const note = 'unsaved';
  showNote(note, 'What was changed last in this document had not been saved. It is still on this device.', {
    action: 'Get it back',
    async run() {
      const pictures = (await withStores((_, files) => answerOf(files.get(id)))) as UnsavedWork['pictures'] | null;
      closeNote(note);
      await openAgain({ id, binary, pictures: pictures ?? doc.media });
    },
    onClose: () => void forget(id),
  });
}

/**
 * A page of an editor can begin anew by itself, as a person can make it: calls back with what the document was then. Null
 * where nothing was changed.
 */
export function onEditorReloaded(callback: (work: UnsavedWork | null) => void): void {
  const { doc, editor, work } = open;
  const frame = editor?.editor.frame;
  if (!doc || !frame) return;
  const { signal } = work;
  const onGone = (): void => {
    const left = takeWork(doc);
    // What is on the device stays there until the document is open again.
    kept = null;
    frame.addEventListener('load', async () => callback(await left), { signal, once: true });
  };
  frame.contentWindow?.addEventListener('pagehide', onGone, { signal, once: true });
}
