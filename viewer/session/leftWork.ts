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

/** Whose it is, and what the session's file became. */
export interface SessionKey {
  readonly user: string;
  readonly file: string;
}
interface Stored extends LeftWork, SessionKey {
  readonly time: number;
}

const prefix = 'session-left-';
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

/** Replaces what was kept of a member's work; nothing is left of an empty one. */
export function keepLeftWork(key: SessionKey, { member, entries }: LeftWork): void {
  const name = prefix + member;
  try {
    if (!entries.length) store()?.removeItem(name);
    else store()?.setItem(name, JSON.stringify(packBytes({ ...key, member, entries, time: Date.now() })));
  } catch (error) {
    console.error('What others have not got yet could not be kept on this device', error);
  }
}

function read(text: string | null): Stored | null {
  try {
    return unpackBytes(JSON.parse(text ?? 'null')) as Stored | null;
  } catch {
    return null;
  }
}

/** Takes what this person has left in the session, but for what belongs to pages that are still there. */
export async function takeLeftWork({ user, file }: SessionKey): Promise<LeftWork[]> {
  const kept = store();
  const names = Object.keys(kept ?? {}).filter((name) => name.startsWith(prefix));
  if (!kept || !names.length) return [];
  const { held = [] } = (await navigator.locks?.query()) ?? {};
  const open = new Set(held.map(({ name }) => name));
  const left: Stored[] = [];
  for (const name of names) {
    if (open.has(name)) continue;
    const one = read(kept.getItem(name));
    const isOfSession = one?.user === user && one.file === file;
    if (isOfSession) left.push(one);
    if (isOfSession || !one || Date.now() - one.time > longest) kept.removeItem(name);
  }
  return left.sort((one, other) => one.time - other.time);
}

/** Says to other pages that a member is still there, until the signal comes. */
export function holdLeftWork(member: string, signal: AbortSignal): void {
  const end = new Promise<void>((resolve) => signal.addEventListener('abort', () => resolve()));
  void navigator.locks?.request(prefix + member, () => end);
}
