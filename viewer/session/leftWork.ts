import { packBytes, unpackBytes } from '#pravik/common/history/coediting/plainMessages.ts';
import type { Entry } from './entries.ts';

// What somebody did last before a page went may not have reached anybody. It stays on the device, and goes out when the same
// person opens the same session again.

/** An entry, and the number of its message. */
export interface NumberedEntry {
  readonly number: number;
  readonly entry: Entry;
}

export interface LeftWork {
  readonly member: string;
  readonly entries: readonly NumberedEntry[];
}

/** Whose it is, what the session's file became, and the form of the changes. */
export interface SessionKey {
  readonly user: string;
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

/** Bytes of pictures that are kept. Browsers have room for little more, and a page that goes has no time for it. */
const mostOfPictures = 3 * 1024 * 1024;

const sizeOfPictures = (entries: readonly NumberedEntry[]): number =>
  entries.reduce((sum, { entry }) => sum + (entry.kind === 'picture' ? entry.blobs[0]!.length : 0), 0);

/** Replaces what was kept of a member's work; nothing is left of an empty one. */
export function keepLeftWork(key: SessionKey, { member, entries }: LeftWork): void {
  const name = prefix + member;
  const keep = (some: readonly NumberedEntry[]): boolean => {
    try {
      if (!some.length) store()?.removeItem(name);
      else store()?.setItem(name, JSON.stringify(packBytes({ ...key, member, entries: some, time: Date.now() })));
      return true;
    } catch (error) {
      console.error('What others have not got yet could not be kept on this device', error);
      return false;
    }
  };
  // Words find room, whatever pictures came with them and whatever else is kept here.
  if (sizeOfPictures(entries) > mostOfPictures || !keep(entries))
    keep(entries.filter(({ entry }) => entry.kind !== 'picture'));
}

function read(text: string | null): Stored | null {
  try {
    return unpackBytes(JSON.parse(text ?? 'null')) as Stored | null;
  } catch {
    return null;
  }
}

/** What this person has left in the session, but for what other pages have or see to. It stays here until it is replaced. */
export async function takeLeftWork({ user, file, form }: SessionKey, signal: AbortSignal): Promise<LeftWork[]> {
  const kept = store();
  const left: Stored[] = [];
  for (const name of Object.keys(kept ?? {}).filter((one) => one.startsWith(prefix))) {
    const one = read(kept!.getItem(name));
    if (!one || Date.now() - one.time > longest) kept!.removeItem(name);
    else if (
      one.user === user &&
      one.file === file &&
      (one.form ?? firstForm) === form &&
      (await holdLeftWork(one.member, signal))
    )
      left.push(one);
  }
  return left.sort((one, other) => one.time - other.time);
}

/** Keeps other pages from a member's work until the signal comes. Answers false where one of them does the same. */
export function holdLeftWork(member: string, signal: AbortSignal): Promise<boolean> {
  const end = new Promise<void>((resolve) => signal.addEventListener('abort', () => resolve()));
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
