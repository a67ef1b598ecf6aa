import type {
  EditorMessage,
  LockBlock,
  Participant,
  SessionMessage,
  SessionRights,
} from '#pravik/common/history/coediting/sessionMessages.ts';
import { type Entry, Parts, readEntry, writeEntry } from './entries.ts';

// Everybody who has the document open gets the same list of entries from the host, and works out from it alone which
// changes are accepted and who holds what. Nobody asks anybody.

/** What a host says of the person and of the session that it opens a document in. */
export interface SessionOffer {
  readonly member: string;
  readonly user: Participant['user'];
  readonly rights: SessionRights;
  readonly hasChat: boolean;
  readonly hasVersions: boolean;
}

/** An entry of the list, as the host hands it out. */
export interface ListEntry {
  readonly index: number;
  readonly member?: string;
  readonly number?: number;
  readonly bytes?: Uint8Array;
  /** The member has come, or has gone for good. */
  readonly joined?: string;
  readonly left?: string;
  readonly user?: Participant['user'];
  readonly rights?: SessionRights;
}

export interface SessionHost {
  post(number: number, bytes: Uint8Array<ArrayBuffer>): void;
  askForEntries(from: number): void;
  signal(text: string): void;
}

interface Lock {
  readonly member: string;
  readonly time: number;
  readonly block: LockBlock;
}

/** What was posted and has not come back. */
interface Posted {
  readonly number: number;
  readonly bytes: Uint8Array<ArrayBuffer>;
  readonly entry: Entry;
}

/** Milliseconds without a receipt, after which the connection counts as lost. */
const patience = 5000;
/** Milliseconds in which somebody whose changes came too late can send them once more before others go on. */
const courtesy = 800;
/** Milliseconds until something is said again. */
const retryAfter = 2000;
/** Milliseconds after which the list is asked for more though nothing says that there is any. */
const quietTime = 30_000;
/**
 * The form in which changes travel, and which of them are accepted. A test reads what was sent in it, and fails where that
 * has come to mean something else: then raise it.
 */
export const changesForm = 4;

export class Session {
  private readonly participants = new Map<string, Participant>();
  /** The last entry that was taken, and later ones that wait for those between. */
  index = 0;
  private readonly early = new Map<number, ListEntry>();
  /** The last entry that somebody says to have. */
  private known = 0;
  /** The last entry with accepted changes, whose they are, and the last one of anybody else. */
  lastChanges = 0;
  private lastAuthor = '';
  private lastOfOthers = 0;
  private readonly numbers = new Map<string, number>();
  private readonly parts = new Parts();
  private readonly locks = new Map<string, Lock>();
  private readonly released = new Map<string, number>();
  private posted: Posted[] = [];
  private count = 0;
  private timer: ReturnType<typeof setInterval> | null = null;
  private lastSign = Date.now();
  private isLost = false;
  private isStarted = false;

  constructor(
    private readonly offer: SessionOffer,
    /** What the document's file became, by which editors know that they have the same. */
    private readonly file: string,
    /** Who may only comment does so in texts; elsewhere he reads. */
    private readonly hasComments: boolean,
    private readonly host: SessionHost,
    private readonly tell: (message: SessionMessage) => void,
    /** The session can't be shared with this editor. */
    private readonly onForeign: () => void,
  ) {
    const { member, user, rights } = offer;
    this.participants.set(member, { member, user, rights });
  }

  /** The editor has the document. */
  start(): void {
    const { member, hasChat, hasVersions } = this.offer;
    this.tell({
      type: 'session',
      member,
      participants: [...this.participants.values()],
      index: 0,
      hasChat,
      hasVersions,
    });
    this.timer = setInterval(() => this.watch(), 1000);
    this.host.askForEntries(1);
  }
  /** Nothing of the session reaches the editor any more, nor the other way. */
  isOver = false;
  end(): void {
    this.isOver = true;
    if (this.timer) clearInterval(this.timer);
    this.timer = null;
  }

  // The connection

  private watch(): void {
    const isWaiting = this.posted.length > 0 || this.early.size > 0;
    if (!isWaiting) {
      this.lastSign = Date.now();
      const pause = this.known > this.index ? retryAfter : quietTime;
      if (this.lastSign - this.lastAsked >= pause) this.catchUp();
    }
    const silence = Date.now() - this.lastSign;
    if (silence < retryAfter) return;
    if (silence >= patience) this.setLost(true);
    this.host.askForEntries(this.index + 1);
    // What got lost on the way goes once more. Nobody takes an entry twice.
    for (const { number, bytes } of this.posted) this.host.post(number, bytes);
  }
  private lastAsked = Date.now();
  /** The last message may have got lost, or a phone has slept. */
  catchUp(): void {
    this.lastAsked = Date.now();
    this.known = 0;
    this.host.askForEntries(this.index + 1);
  }
  private setLost(isLost: boolean): void {
    if (this.isLost === isLost) return;
    this.isLost = isLost;
    this.tell({ type: 'connection', isLost });
  }

  // From the list

  deliver(entries: readonly ListEntry[]): void {
    if (this.isOver) return;
    this.lastSign = Date.now();
    for (const entry of entries) if (entry.index > this.index) this.early.set(entry.index, entry);
    for (let next = this.early.get(this.index + 1); next && !this.isOver; next = this.early.get(this.index + 1)) {
      this.early.delete(next.index);
      this.index = next.index;
      this.take(next);
    }
    if (this.isOver) return;
    if (this.early.size) this.host.askForEntries(this.index + 1);
    this.setLost(false);
    if (!this.isStarted && !this.early.size) this.join();
  }

  /** Who comes first says what everybody must have. */
  private join(): void {
    this.isStarted = true;
    if (!this.hasStart && this.offer.rights !== 'view')
      this.post({ kind: 'start', form: changesForm, file: this.file });
  }
  private hasStart = false;

  private take(entry: ListEntry): void {
    const { joined, left, user, rights, member, number, bytes, index } = entry;
    if (joined !== undefined && user && rights) {
      this.participants.set(joined, { member: joined, user, rights });
      this.tellParticipants();
    } else if (left !== undefined) this.onLeft(left);
    if (member === undefined || number === undefined || !bytes) return;
    // A message that was sent again, or one before which another got lost: the sender sends both once more.
    if (number !== (this.numbers.get(member) ?? 0) + 1) return;
    this.numbers.set(member, number);
    const [first] = this.posted;
    const own = member === this.offer.member && first?.number === number ? first : null;
    if (own) this.posted.shift();
    const read = readEntry(bytes);
    const whole = read && this.parts.add(member, read);
    if (whole) this.takeWhole(whole, member, index);
  }

  private onLeft(member: string): void {
    const isOwn = member === this.offer.member;
    if (!isOwn) this.participants.delete(member);
    const locks = [...this.locks].flatMap(([guid, lock]) => (lock.member === member ? [guid] : []));
    this.release(locks, this.index);
    this.tellParticipants();
  }
  private tellParticipants(): void {
    this.tell({ type: 'participants', participants: [...this.participants.values()] });
  }

  private takeWhole(entry: Entry, member: string, index: number): void {
    const time = Date.now();
    const isOwn = member === this.offer.member;
    const rights = this.participants.get(member)?.rights ?? 'view';
    if (entry.kind === 'message') {
      this.tell({ type: 'message', member, time, message: entry.text });
      return;
    }
    if (entry.kind === 'start') {
      // Who only reads decides nothing for others.
      if (this.hasStart || rights === 'view') return;
      this.hasStart = true;
      if (entry.form === changesForm && entry.file === this.file) return;
      this.end();
      this.onForeign();
      return;
    }
    if (rights === 'view' || (rights === 'comment' && !this.hasComments)) return;
    switch (entry.kind) {
      case 'changes': {
        // Everybody knows what he has sent himself.
        const isAccepted = (member === this.lastAuthor ? this.lastOfOthers : this.lastChanges) <= entry.base;
        if (isAccepted) {
          if (member !== this.lastAuthor) this.lastOfOthers = this.lastChanges;
          this.lastAuthor = member;
          this.lastChanges = index;
        }
        // A slow phone would never be in time while somebody else goes on and on.
        if (!isOwn) this.lateSince = isAccepted ? 0 : Date.now();
        if (isAccepted) this.postHeld();
        if (isOwn) this.tell(isAccepted ? { type: 'unSaveLock', index, time } : { type: 'changesRefused' });
        else if (isAccepted) {
          const { releaseLocks, blobs: changes } = entry;
          this.tell({ type: 'saveChanges', index, member, rights, time, changes, releaseLocks });
        }
        if (isAccepted) this.release(entry.releaseLocks, index, member);
        break;
      }
      case 'locks':
        this.grant(entry.blocks, entry.base, member, time);
        break;
      case 'release':
        this.release(entry.locks, index, member);
        break;
      case 'picture':
        if (!isOwn) this.tell({ type: 'picture', name: entry.name, bytes: entry.blobs[0]! });
    }
  }

  // Locks. Who is first in the list has them, unless somebody else has just changed what the asker has not seen yet

  private grant(blocks: readonly LockBlock[], base: number, member: string, time: number): void {
    const answer: Record<string, Lock> = {};
    for (const block of blocks) {
      const { guid } = block;
      const holder = this.locks.get(guid);
      const isFree = holder ? holder.member === member : (this.released.get(guid) ?? 0) <= base;
      if (isFree && !holder) this.locks.set(guid, { member, time, block });
      const lock = this.locks.get(guid);
      if (lock) answer[guid] = lock;
    }
    this.tell({ type: 'getLock', locks: answer });
    // Nobody holds it, but what the asker wanted to change is another thing by now.
    const refused = blocks.flatMap(({ guid }) => (answer[guid] ? [] : [guid]));
    if (refused.length && member === this.offer.member) this.tell({ type: 'releaseLock', locks: refused });
  }

  private release(guids: readonly string[], index: number, member?: string): void {
    const freed = guids.filter((guid) => {
      const holder = this.locks.get(guid);
      return holder && (member === undefined || holder.member === member);
    });
    for (const guid of freed) {
      this.locks.delete(guid);
      this.released.set(guid, index);
    }
    if (freed.length) this.tell({ type: 'releaseLock', locks: freed });
  }

  // From the editor

  hear(message: EditorMessage): void {
    if (this.isOver) return;
    switch (message.type) {
      case 'saveChanges': {
        const { base, releaseLocks, changes: blobs } = message;
        this.postInTurn({ kind: 'changes', base, releaseLocks, blobs });
        break;
      }
      case 'getLock':
        this.postInTurn({ kind: 'locks', base: message.base, blocks: message.block });
        break;
      case 'unLockDocument':
        if (message.releaseLocks.length) this.postInTurn({ kind: 'release', locks: message.releaseLocks });
        break;
      case 'picture':
        this.postInTurn({ kind: 'picture', name: message.name, blobs: [message.bytes] });
        break;
      case 'message':
        if (this.offer.hasChat) this.postInTurn({ kind: 'message', text: message.message });
        break;
      case 'cursor':
        this.host.signal(`${this.index} ${message.cursor}`);
        break;
      case 'getParticipants':
        this.tellParticipants();
    }
  }

  /** When the changes of somebody else came too late for the own ones. */
  private lateSince = 0;
  private held: Entry[] = [];
  private holding: ReturnType<typeof setTimeout> | undefined;
  /** What waits for somebody else goes out. */
  postHeld(): void {
    clearTimeout(this.holding);
    for (const entry of this.held.splice(0)) this.post(entry);
  }
  /** In their order, but not before somebody who was late, where the own changes are the last ones. */
  private postInTurn(entry: Entry): void {
    const isTurnOfOther =
      entry.kind === 'changes' &&
      this.lastAuthor === this.offer.member &&
      Date.now() - this.lateSince < courtesy &&
      !globalThis.document?.hidden;
    if (!this.held.length && !isTurnOfOther) {
      this.post(entry);
      return;
    }
    this.held.push(entry);
    if (globalThis.document?.hidden) this.postHeld();
    else if (this.held.length === 1) this.holding = setTimeout(() => !this.isOver && this.postHeld(), courtesy);
  }

  private post(entry: Entry): void {
    if (!this.posted.length) this.lastSign = Date.now();
    for (const bytes of writeEntry(entry)) {
      const number = ++this.count;
      this.posted.push({ number, bytes, entry });
      this.host.post(number, bytes);
    }
  }

  /** Somebody's cursor has moved. */
  takeSignal(member: string, signal: string): void {
    if (this.isOver || member === this.offer.member || !this.participants.has(member)) return;
    const [, index = '', cursor = ''] = /^(\d{1,9}) (.*)$/s.exec(signal) ?? [];
    this.known = Math.max(this.known, Number(index));
    this.tell({ type: 'cursor', member, cursor });
  }
}
