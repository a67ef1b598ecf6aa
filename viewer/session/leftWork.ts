import { packBytes, unpackBytes } from '#pravik/common/history/coediting/plainMessages.ts';
import { answerOf, changeStores, withStores } from '../deviceStore.ts';
import type { Entry } from './entries.ts';
import type { SealLock } from './Seal.ts';

// What somebody did last before a page went may not have reached anybody. It stays on the device, and goes out when the same
// person opens the same session again. It is kept twice: a page that goes has time for the one store alone, and browsers that
// end without a word have not written that to the disk for a minute.

/** An entry, and the number of its message. */
export interface NumberedEntry {
  readonly number: number;
  readonly entry: Entry;
}

/** With a lock, its bytes and words are sealed with a password of the document. */
export interface LeftWork extends SealLock {
  readonly member: string;
  readonly entries: readonly NumberedEntry[];
  /** Others did not get it for a time. What was done just before a page went may have left with it. */
  readonly hasWaited?: boolean;
  /** The member was in the list of a session by then: in another list, it has no place. */
  readonly hasJoined?: boolean;
  /** What the person has written in it. */
  readonly words?: string;
  /** When its document was begun, which all later files of that say, too: others may have the same name. */
  readonly begun?: number;
  /** Under which name the whole document is on the device as the person had it. */
  readonly copy?: string;
  /** It was done in another file, in a form that nobody here reads, or without the right to it. */
  readonly isForeign?: boolean;
}

/** Whose it is, how the document is called, what the session's file became, and the form of the changes. */
export interface SessionKey {
  readonly user: string;
  readonly name: string;
  readonly file: string;
  readonly form: number;
}
interface Stored extends LeftWork, SessionKey {
  readonly time: number;
}

const prefix = 'session-left-';
/** That of work which does not say its form. */
const firstForm = 14;
/** Milliseconds. Nobody opens the session any more. */
const longest = 30 * 24 * 3600 * 1000;

/** Null where the browser keeps nothing for this page. */
function store(): Storage | null {
  try {
    return window.localStorage;
  } catch {
    return null;
  }
}

/** Bytes of pictures that are kept by a page that goes. Browsers have room for little more, and a page that goes has no time for it. */
const mostOfPictures = 3 * 1024 * 1024;

const sizeOfPictures = (entries: readonly NumberedEntry[]): number =>
  entries.reduce((sum, { entry }) => sum + (entry.kind === 'picture' ? entry.blobs[0]!.length : 0), 0);

/** Keeps it before the page can go. Answers whether all has found room. */
function keepAtOnce(name: string, work: Stored): boolean {
  const keep = (entries: readonly NumberedEntry[]): boolean => {
    try {
      if (!entries.length) store()?.removeItem(name);
      else store()?.setItem(name, JSON.stringify(packBytes({ ...work, entries })));
      return store() !== null;
    } catch (error) {
      console.error('What others have not got yet could not be kept on this device at once', error);
      return false;
    }
  };
  // Words find room, whatever pictures came with them and whatever else is kept here.
  if (sizeOfPictures(work.entries) <= mostOfPictures && keep(work.entries)) return true;
  keep(work.entries.filter(({ entry }) => entry.kind !== 'picture'));
  return false;
}

const ofSession = (file: string): string => `session ${file}`;
const ofAnySession = (): IDBKeyRange => IDBKeyRange.bound(ofSession(''), ofSession('\uffff'));

type Pictures = ReadonlyMap<string, Uint8Array>;
const picturesOf = (entries: readonly NumberedEntry[]): Pictures =>
  new Map(entries.flatMap(({ entry }) => (entry.kind === 'picture' ? [[entry.name, entry.blobs[0]!]] : [])));
/** Entries with the bytes of their pictures, which are kept apart from them; without any, they have none. */
const withPictures = (entries: readonly NumberedEntry[], pictures?: Pictures): NumberedEntry[] =>
  entries.flatMap((one) => {
    if (one.entry.kind !== 'picture') return one;
    const bytes = pictures?.get(one.entry.name);
    if (pictures && !bytes) return [];
    return { ...one, entry: { ...one.entry, blobs: bytes ? [bytes] : [] } };
  });
/** The names of the pictures that are kept of a member's work: they are not written again with each word. */
const keptPictures = new Map<string, string>();

/** Replaces what was kept of a member's work; nothing is left of an empty one. Answers whether all of it is kept. */
export async function keepLeftWork(key: SessionKey, left: LeftWork): Promise<boolean> {
  const { member, entries } = left;
  const id = prefix + member;
  const work = { ...left, ...key, time: Date.now() };
  const isKept = keepAtOnce(id, work);
  const pictures = picturesOf(entries);
  const names = [...pictures.keys()].map((name) => `${left.salt} ${name}`).join();
  const hasOthers = names !== (keptPictures.get(id) ?? '');
  // That there is nothing must be known, too: what the other store has may be from before.
  const bare = { id, ...work, entries: withPictures(entries), file: ofSession(key.file) };
  const answer = await changeStores((documents, files) => [documents.put(bare), hasOthers && files.put(pictures, id)]);
  if (answer) keptPictures.set(id, names);
  return isKept || answer !== null || !entries.length;
}

function read(text: string | null): Stored | null {
  try {
    return unpackBytes(JSON.parse(text ?? 'null')) as Stored | null;
  } catch {
    return null;
  }
}

/**
 * What this person has left in the session, but for what other pages have or see to. It stays here until it is replaced. When all
 * have gone, the document goes on from a newer file: what has waited in an older one of the same name is foreign there.
 */
export async function takeLeftWork(
  { user, name: ownName, file, form }: SessionKey,
  signal: AbortSignal,
): Promise<LeftWork[]> {
  const kept = store();
  const found = new Map<string, Stored>();
  for (const name of Object.keys(kept ?? {}).filter((one) => one.startsWith(prefix))) {
    const one = read(kept!.getItem(name));
    if (!one || Date.now() - one.time > longest) kept!.removeItem(name);
    else found.set(one.member, one);
  }
  const whole = await withStores(async (documents, files) => {
    const all = (await answerOf(documents.index('file').getAll(ofAnySession()))) as Stored[];
    const pictures = await Promise.all(all.map(({ member }) => answerOf(files.get(prefix + member))));
    return all.map((one, at) => ({
      ...one,
      file: one.file.slice(ofSession('').length),
      entries: withPictures(one.entries, pictures[at] ?? new Map()),
    }));
  });
  for (const one of whole ?? []) if (one.time >= (found.get(one.member)?.time ?? 0)) found.set(one.member, one);
  const left: Stored[] = [];
  for (const one of found.values()) {
    const isForeign = one.isForeign === true || one.file !== file || (one.form ?? firstForm) !== form;
    const isHere = !isForeign || (one.hasWaited === true && (one.file === file || one.name === ownName));
    const isOwn = one.user === user && one.entries.length > 0;
    if (isOwn && isHere && (await holdLeftWork(one.member, signal))) left.push({ ...one, isForeign });
  }
  return left.sort((one, other) => one.time - other.time);
}

/** Keeps other pages from a member's work until the signal comes. Answers false where one of them does the same. */
export function holdLeftWork(member: string, signal: AbortSignal): Promise<boolean> {
  const end = new Promise<void>((resolve) => {
    if (signal.aborted) resolve();
    else signal.addEventListener('abort', () => resolve());
  });
  return new Promise((resolve) => {
    const hold = (lock: Lock | null): Promise<void> | null => {
      resolve(lock !== null);
      return lock && end;
    };
    // A page that keeps nothing has no locks either.
    if (!navigator.locks) resolve(true);
    else navigator.locks.request(prefix + member, { ifAvailable: true }, hold).catch(() => resolve(true));
  });
}
