import type {
  EditorMessage,
  LockBlock,
  Participant,
  SessionMessage,
  SessionRights,
} from '#pravik/common/history/coediting/sessionMessages.ts';
import { Agreement, type AgreementHost } from './Agreement.ts';
import { type Entry, Parts, readEntry, writeEntry } from './entries.ts';
import { Hues } from './hues.ts';
import type { LeftWork, NumberedEntry } from './leftWork.ts';

// Everybody who has the document open gets the same list of entries from the host, and works out from it alone which
// changes are accepted and who holds what. Nobody asks anybody.

/** What a host says of the person and of the session that it opens a document in. */
export interface SessionOffer {
  readonly member: string;
  readonly user: Participant['user'];
  readonly rights: SessionRights;
  readonly hasChat: boolean;
  readonly hasVersions: boolean;
  /** By which the host's servers know the person's plug-ins. */
  readonly token?: string;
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

export interface SessionHost extends AgreementHost {
  post(number: number, bytes: Uint8Array<ArrayBuffer>): void;
  askForEntries(from: number): void;
  /** Has the editor tell all that the person has done, at once. */
  shareAll(): void;
  /** Keeps on the device what a member has done and nobody has got; nothing any more where that is empty. */
  keep(work: LeftWork): void;
  /** Offers the person what has no place in the list. It is on the device until he has decided. */
  offerLeft(work: LeftWork): void;
  /**
   * The same of what he has just done here, before the editor takes it back: the words of so many messages, and of what went with
   * none. Without words it may be nothing, or comments, which still reach others.
   */
  offerOwn(work: LeftWork, messages: number, isOnlyOfWords: boolean): void;
  /** Lets people type: this version can share the session, or there is no connection to ask. */
  admit(): void;
}

interface Lock {
  readonly member: string;
  readonly time: number;
  readonly block: LockBlock;
}

/** What was posted and has not come back. */
interface Posted extends NumberedEntry {
  readonly bytes: Uint8Array<ArrayBuffer>;
  readonly time: number;
}

/** Milliseconds without a receipt, after which the connection counts as lost. */
const patience = 5000;
/** Milliseconds in which somebody whose changes came too late can send them once more before others go on. */
const courtesy = 800;
/** Who is late again gets twice the time, so many times: on a slow line, others are heard late, too. */
const longerCourtesies = 3;
/** Milliseconds after which one's own changes go out, whoever is late. */
const longestHold = 15_000;
/** Milliseconds until something is said again. */
const retryAfter = 2000;
/** Bytes that are said again without a question. More may still be on its way, for minutes. */
const fewBytes = 32 * 1024;
/** Milliseconds after which the list is asked for more though nothing says that there is any. */
const quietTime = 30_000;
/** The least time without an answer after which what is new is kept on the device, and how much longer than that takes. */
const keepingPause = 3000;
const keepingFactor = 20;
/** Milliseconds after which a host has told at the latest that somebody is gone. */
const farewell = 45_000;
/**
 * The form in which changes travel, and which of them are accepted. A test reads what was sent in it, and fails where that
 * has come to mean something else: then raise it.
 */
export const changesForm = 34;

/** The last entry that was known to who made the first of these changes. */
const baseOf = (entries: readonly NumberedEntry[]): number => {
  const [base = Number.POSITIVE_INFINITY] = entries.flatMap(({ entry }) =>
    entry.kind === 'changes' ? [entry.base] : [],
  );
  return base;
};

export class Session {
  private readonly participants = new Map<string, Participant>();
  private readonly hues = new Hues();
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
    readonly offer: SessionOffer,
    /** What the document's file became, by which editors know that they have the same. */
    private readonly file: string,
    private readonly host: SessionHost,
    private readonly tell: (message: SessionMessage) => void,
    /** The session can't be shared with this version of the editor, but with that which began it, if it says which one. */
    private readonly onForeign: (version: string | undefined) => void,
    /** The own version. */
    private readonly version?: string,
  ) {
    const { member, user, rights } = offer;
    this.participants.set(member, { member, user, rights });
    this.agreement = new Agreement(member, {
      signal: (text) => host.signal(text),
      reread: () => host.reread(),
      endRereading: () => host.endRereading(),
      // What the shown editor has done must be in the list.
      replace: () => !this.isUnsettled && host.replace(),
    });
  }

  readonly agreement: Agreement;
  private get isUnsettled(): boolean {
    return this.posted.length + this.held.length + this.left.length + this.takenUp.length > 0;
  }
  /** Another editor has the document from now on, with all of the list: it gets what was told beside that. */
  onReplaced(): void {
    this.ownTold = 0;
    this.tellParticipants();
    if (this.lastKept > 0) this.tell({ type: 'kept', index: this.lastKept });
    for (const place of this.places.values()) place.isTold = false;
    this.tellPlaces();
  }

  /** The editor has the document. */
  start(left: readonly LeftWork[] = []): void {
    const { member, hasChat, hasVersions, token } = this.offer;
    this.left = [...left];
    this.startedAt = Date.now();
    this.tell({
      type: 'session',
      member,
      participants: [...this.participants.values()],
      index: 0,
      hasChat,
      hasVersions,
      ...(token !== undefined && { token }),
    });
    this.timer = setInterval(() => this.watch(), 1000);
    this.host.askForEntries(1);
  }
  private startedAt = 0;
  /** Nothing of the session reaches the editor any more, nor the other way. */
  isOver = false;
  end(): void {
    this.isOver = true;
    if (this.timer) clearInterval(this.timer);
    this.timer = null;
  }

  // The connection

  private watch(): void {
    this.agreement.judge();
    // Without the list, nobody knows what was made on top of it.
    const isReady = ({ entries }: LeftWork): boolean => this.isStarted || baseOf(entries) === 0;
    if (Date.now() - this.startedAt > farewell) this.takeUpLeftWork(isReady);
    const isWaiting = this.posted.length > 0 || this.early.size > 0 || !this.isStarted;
    if (!isWaiting) {
      this.lastSign = Date.now();
      const pause = this.known > this.index ? retryAfter : quietTime;
      if (this.lastSign - this.lastAsked >= pause) this.catchUp();
    }
    const silence = Date.now() - this.lastSign;
    if (silence < retryAfter) return;
    if (silence >= patience) this.setLost(true);
    this.keepAtTimes();
    this.host.askForEntries(this.index + 1);
    if (this.posted.reduce((sum, { bytes }) => sum + bytes.length, 0) <= fewBytes) this.repeat();
    else this.askForLost();
  }
  /** What got lost on the way goes once more. Nobody takes an entry twice. */
  private repeat(): void {
    for (const { number, bytes } of this.posted) this.host.post(number, bytes);
    this.repeatedTo = this.count;
    this.repeatedAt = Date.now();
    this.repeats++;
  }
  /** The last message that went when all were repeated, when that was, and how often since one of them came back. */
  private repeatedTo = 0;
  private repeatedAt = 0;
  private repeats = 0;
  /** A short message behind a picture tells, where it comes back first, that the picture got lost. */
  private askForLost(): void {
    if (Date.now() - this.repeatedAt < retryAfter * 2 ** Math.min(this.repeats, 5)) return;
    const last = this.posted.at(-1)!;
    if (last.number > this.repeatedTo && last.bytes.length <= fewBytes) this.host.post(last.number, last.bytes);
    else this.post({ kind: 'release', locks: [] });
  }
  private lastAsked = Date.now();
  /** The last message may have got lost, or a phone has slept. */
  catchUp(): void {
    this.lastAsked = Date.now();
    this.agreement.tellOwn();
    this.known = 0;
    this.host.askForEntries(this.index + 1);
  }
  private setLost(isLost: boolean): void {
    if (isLost) this.admit();
    if (this.isLost === isLost) return;
    this.isLost = isLost;
    this.repeats = 0;
    this.tell({ type: 'connection', isLost });
  }

  // From the list

  deliver(entries: readonly ListEntry[]): void {
    // A session that has not begun asks for all of the list when it does.
    if (this.isOver || !this.timer) return;
    this.lastSign = Date.now();
    for (const entry of entries) {
      if (entry.joined !== undefined) this.met.add(entry.joined);
      if (entry.index > this.index) this.early.set(entry.index, entry);
    }
    for (let next = this.early.get(this.index + 1); next && !this.isOver; next = this.early.get(this.index + 1)) {
      this.early.delete(next.index);
      this.index = next.index;
      this.take(next);
    }
    if (this.isOver) return;
    this.tellPlaces();
    if (this.early.size) this.host.askForEntries(this.index + 1);
    this.setLost(false);
    if (!this.isStarted && !this.early.size) this.join();
    // Two versions may have come to an empty list at once.
    if (this.isStarted && (this.starter || this.offer.rights === 'view')) this.admit();
  }
  private admit(): void {
    if (this.isAdmitted) return;
    this.isAdmitted = true;
    this.host.admit();
  }
  private isAdmitted = false;

  /** Who comes first says what everybody must have. */
  private join(): void {
    this.isStarted = true;
    this.setForeignAside();
    const { rights } = this.offer;
    const isSaid = this.starter !== null && (this.starter === 'edit' || rights === 'comment');
    const { file, version } = this;
    if (!isSaid && rights !== 'view')
      this.post({ kind: 'start', form: changesForm, file, ...(version && { version }) });
    this.postHeld();
  }
  /** The rights of who has said so. Who may only comment says it for those who do the same, until somebody edits. */
  private starter: SessionRights | null = null;
  /** Who may only comment does so with another editor. */
  private hasForeignComments = false;

  private take(entry: ListEntry): void {
    const { joined, left, user, rights, member, number, bytes, index } = entry;
    if (joined !== undefined && user && rights) {
      const hasLostRight = rights !== 'edit' && this.participants.get(joined)?.rights === 'edit';
      if (joined === this.offer.member && hasLostRight) this.offerUnsent(rights);
      this.hues.join(joined, user);
      this.participants.set(joined, { member: joined, user, rights });
      this.tellParticipants();
    } else if (left !== undefined) {
      this.takeUpLeftWork((work) => work.member === left);
      this.onLeft(left);
    }
    if (member === undefined || number === undefined || !bytes) return;
    // A message that was sent again, or one before which another got lost: the sender sends both once more.
    const expected = (this.numbers.get(member) ?? 0) + 1;
    if (number !== expected) {
      if (member === this.offer.member && number > Math.max(expected, this.repeatedTo)) this.repeat();
      return;
    }
    this.numbers.set(member, number);
    const [first] = this.posted;
    const own = member === this.offer.member && first?.number === number ? first : null;
    if (own) {
      this.posted.shift();
      this.repeats = 0;
      // What has arrived nobody takes from the device: it is in the list.
      if (this.isKept && !this.posted.length) this.keep();
    }
    this.forgetArrived(member, number);
    const read = readEntry(bytes);
    const whole = read && this.parts.add(member, read);
    if (whole) this.takeWhole(whole, member, index);
  }

  /** Others leave out from now on what they have not got yet, but for what he says to them. */
  private offerUnsent(rights: SessionRights): void {
    const { isWaiting, isRefused } = this;
    // The editor may hold more than it has sent.
    this.host.shareAll();
    const work = this.unsentWork;
    const entries = work.entries.filter(({ entry }) => entry.kind !== 'message');
    const messages = entries.filter(({ entry }) => entry.kind === 'changes').length;
    const isOnlyOfWords = !entries.length || (rights === 'comment' && !isWaiting);
    const own = { ...work, entries, hasWaited: true, isForeign: true };
    this.host.offerOwn(own, isRefused ? Number.POSITIVE_INFINITY : messages, isOnlyOfWords);
  }

  /** The editor has not sent again yet what came too late. */
  private isRefused = false;

  private onLeft(member: string): void {
    const isOwn = member === this.offer.member;
    if (!isOwn) this.participants.delete(member);
    this.places.delete(member);
    this.agreement.leave(member);
    this.late.delete(member);
    this.hues.leave(member);
    const locks = [...this.locks].flatMap(([guid, lock]) => (lock.member === member ? [guid] : []));
    this.release(locks, this.index);
    this.tellParticipants();
  }
  private tellParticipants(): void {
    const participants = [...this.participants.values()].map((one) => ({ ...one, hue: this.hues.of(one.member) }));
    this.tell({ type: 'participants', participants });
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
      if (rights === 'view' || this.starter === 'edit' || this.starter === rights) return;
      this.starter = rights;
      const isForeign = entry.form !== changesForm || entry.file !== this.file;
      this.hasForeignComments = isForeign && rights === 'comment';
      if (!isForeign || (this.hasForeignComments && this.offer.rights !== 'comment')) return;
      this.end();
      this.onForeign(entry.version);
      return;
    }
    if (rights === 'view') {
      if (isOwn && entry.kind === 'changes') this.tell({ type: 'unSaveLock', index, time, rights });
      return;
    }
    if (rights === 'comment' && this.hasForeignComments) return;
    switch (entry.kind) {
      case 'changes': {
        // Everybody knows what he has sent himself.
        const isAccepted = (member === this.lastAuthor ? this.lastOfOthers : this.lastChanges) <= entry.base;
        if (isAccepted) {
          // What was left was made without these changes.
          this.takeUpLeftWork((work) => work.member !== member && baseOf(work.entries) < index);
          if (member !== this.lastAuthor) this.lastOfOthers = this.lastChanges;
          this.lastAuthor = member;
          this.lastChanges = index;
        }
        this.noteTurn(member, isAccepted);
        const stale = isAccepted && !isOwn ? this.held.filter(({ kind }) => kind === 'changes') : [];
        this.held = this.held.filter((one) => !stale.includes(one));
        if (isAccepted && this.leftToOther <= 0) this.postHeld();
        if (isOwn ? !isAccepted : stale.length > 0) this.isRefused = true;
        if (isOwn) this.tell(isAccepted ? { type: 'unSaveLock', index, time, rights } : { type: 'changesRefused' });
        else if (isAccepted) {
          const { releaseLocks, blobs: changes } = entry;
          this.tell({ type: 'saveChanges', index, member, rights, time, changes, releaseLocks });
          // The editor puts them on top of these, and sends them again.
          for (const _ of stale) this.tell({ type: 'changesRefused' });
        }
        if (isAccepted) this.release(entry.releaseLocks, index, member);
        break;
      }
      case 'locks':
        // Comments are in nobody's way.
        if (rights !== 'comment') this.grant(entry.blocks, entry.base, member, time);
        break;
      case 'release':
        this.release(entry.locks, index, member);
        break;
      case 'picture':
        // Comments have none.
        if (!isOwn && rights === 'edit') this.tell({ type: 'picture', name: entry.name, bytes: entry.blobs[0]! });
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

  // What the person had done when an earlier page went. Some of it may still come; the rest is made again at its place in the
  // list, and goes out as if it had just been done. Until then what is new waits.

  private left: LeftWork[] = [];
  private ownTold = 0;
  /** What the editor has, and has not sent again yet: until then it stays on the device. */
  private takenUp: LeftWork[] = [];

  /** Everybody who has ever come into this list. */
  private readonly met = new Set<string>();
  /**
   * All may have gone on from another file, or from the same one in another list: what was made on top of the former one has no
   * place here.
   */
  private isForeign({ isForeign, hasJoined, member, entries }: LeftWork): boolean {
    const base = baseOf(entries);
    const isOfList = hasJoined === true || (base > 0 && Number.isFinite(base));
    return isForeign === true || (isOfList && !this.met.has(member));
  }
  /** The other list may go on elsewhere, as one file can have two. What has not waited has most likely left with its page. */
  private setForeignAside(): void {
    const foreign = this.left.filter((work) => this.isForeign(work));
    this.left = this.left.filter((work) => !foreign.includes(work));
    for (const work of foreign) if (work.hasWaited) this.host.offerLeft(work);
  }

  private forgetArrived(member: string, number: number): void {
    if (!this.left.length) return;
    const rest = ({ entries }: LeftWork): NumberedEntry[] => entries.filter((one) => one.number !== number);
    this.left = this.left.map((work) => (work.member === member ? { ...work, entries: rest(work) } : work));
    this.takeUpLeftWork(({ entries }) => !entries.length);
  }

  private takeUpLeftWork(isReady: (work: LeftWork) => boolean): void {
    const ready = this.left.filter((work) => isReady(work) && !this.isForeign(work));
    if (!ready.length) return;
    this.left = this.left.filter((work) => !ready.includes(work));
    for (const work of ready) {
      const { member, entries } = work;
      const changes: Uint8Array[] = [];
      for (const { entry } of entries) {
        if (entry.kind === 'changes') changes.push(...entry.blobs);
        else this.post(entry);
        if (entry.kind === 'picture') this.tell({ type: 'picture', name: entry.name, bytes: entry.blobs[0]! });
      }
      if (!changes.length) {
        this.host.keep({ ...work, entries: [] });
        continue;
      }
      this.takenUp.push(work);
      this.tell({ type: 'ownChanges', member, changes });
      this.ownTold++;
      // The editor puts them on top of these, and sends them again.
      this.held = this.held.filter(({ kind }) => kind !== 'changes');
    }
    this.postHeld();
  }

  /** The page may never come back: what nobody has got yet stays on the device. */
  leave(): void {
    if (this.isOver) return;
    this.host.shareAll();
    this.postHeld();
    this.isLeaving = true;
    this.keep();
  }
  /** It is still there. */
  stay(): void {
    this.isLeaving = false;
  }
  private isLeaving = false;
  /** Something is on the device, and stays there until it has arrived. */
  private isKept = false;
  private isKeptAsWaiting = false;
  /** Others do not get what the person does. */
  get isWaiting(): boolean {
    const [first] = this.posted;
    const isLate = first !== undefined && Date.now() - first.time >= patience;
    return !this.isOver && (this.isLost || isLate || globalThis.navigator?.onLine === false);
  }
  private keepAgainAt = 0;
  /** What waits for an answer may do so for hours, in which the page can end without a word. */
  private keepAtTimes(): void {
    const started = Date.now();
    if (started < this.keepAgainAt) return;
    this.host.shareAll();
    if (this.posted.length + this.held.length > 0 && !(this.isKept && this.isKeptAsWaiting)) this.keep();
    this.keepAgainAt = Date.now() + Math.max(keepingPause, (Date.now() - started) * keepingFactor);
  }
  private keepNews(): void {
    if (this.isLeaving || this.isKept) this.keep();
  }
  /** What is on the device must not stay there as it is. */
  keepAgain(): void {
    if (this.isKept && !this.isOver) this.keep();
  }
  private keep(): void {
    const left = this.unsentWork;
    this.isKept = left.entries.length > 0;
    this.isKeptAsWaiting = this.isKept && this.isWaiting;
    this.host.keep(this.isKeptAsWaiting ? { ...left, hasWaited: true } : left);
  }
  private get unsentWork(): LeftWork {
    const all: NumberedEntry[] = [...this.posted, ...this.held.map((entry) => ({ number: 0, entry }))];
    const wanted = all.filter(({ entry: { kind } }, at) => {
      const isWhole = all[at]!.entry !== all[at + 1]?.entry;
      return isWhole && (kind === 'changes' || kind === 'picture' || kind === 'message');
    });
    // Others were faster than earlier ones, which have been sent again.
    const base = baseOf(wanted.toReversed());
    const { member } = this.offer;
    const ofOthers = member === this.lastAuthor ? this.lastOfOthers : this.lastChanges;
    const isSentAgain = (own: number): boolean => own !== base && own < ofOthers;
    const entries = wanted.filter(({ entry }) => entry.kind !== 'changes' || !isSentAgain(entry.base));
    const hasJoined = this.met.has(member);
    return { member, hasJoined, entries: entries.map(({ number, entry }) => ({ number, entry })) };
  }

  // From the editor

  hear(message: EditorMessage): void {
    if (this.isOver) return;
    switch (message.type) {
      case 'saveChanges': {
        const { base, own, releaseLocks, changes: blobs } = message;
        if (own < this.ownTold) break;
        this.isRefused = false;
        this.postInTurn({ kind: 'changes', base, releaseLocks, blobs });
        for (const work of this.takenUp.splice(0)) this.host.keep({ ...work, entries: [] });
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
      case 'fingerprint': {
        const { index, text } = message;
        this.agreement.takeOwn({ index, text, isOfList: this.offer.rights === 'view' });
        break;
      }
      case 'getParticipants':
        this.tellParticipants();
    }
  }

  // A slow phone would never be in time while others go on and on: who has been late for the longest time is next.

  /** Whose last changes came too late, and when. */
  private readonly late = new Map<string, number>();
  /** How much longer than others somebody needs. */
  private readonly slowness = new Map<string, number>();

  private noteTurn(member: string, isInTime: boolean): void {
    const slowness = this.slowness.get(member) ?? -1;
    if (!isInTime) {
      this.late.set(member, Date.now());
      this.slowness.set(member, Math.min(slowness + 1, longerCourtesies));
    } else if (!this.late.delete(member)) this.slowness.set(member, Math.max(slowness - 1, -1));
  }
  /** Milliseconds for which the next changes are those of somebody else. */
  private get leftToOther(): number {
    for (const [member, since] of this.late) {
      if (member === this.offer.member) break;
      const left = since + courtesy * 2 ** this.slowness.get(member)! - Date.now();
      if (left > 0) return left;
    }
    return 0;
  }

  private held: Entry[] = [];
  private holding: ReturnType<typeof setTimeout> | undefined;
  /** What waits for somebody else goes out. */
  private postHeld(): void {
    if (this.left.length || !this.isStarted) return;
    clearTimeout(this.holding);
    for (const entry of this.held.splice(0)) this.post(entry);
  }
  /** In their order, but not before somebody who was late. */
  private postInTurn(entry: Entry): void {
    const { leftToOther } = this;
    const isTurnOfOther = entry.kind === 'changes' && leftToOther > 0 && !globalThis.document?.hidden;
    // Until the list is there, nobody knows whether the session can be shared.
    if (!this.held.length && !isTurnOfOther && !this.left.length && this.isStarted) {
      this.post(entry);
      return;
    }
    this.held.push(entry);
    this.keepNews();
    if (globalThis.document?.hidden) this.postHeld();
    else if (this.held.length === 1) this.holdOn(Date.now() + longestHold);
  }

  private holdOn(end: number): void {
    clearTimeout(this.holding);
    this.holding = setTimeout(
      () => {
        if (this.isOver) return;
        if (this.leftToOther > 0 && Date.now() < end) this.holdOn(end);
        else this.postHeld();
      },
      Math.max(this.leftToOther, courtesy),
    );
  }

  private post(entry: Entry): void {
    if (!this.posted.length) this.lastSign = Date.now();
    for (const bytes of writeEntry(entry)) {
      const number = ++this.count;
      this.posted.push({ number, bytes, entry, time: Date.now() });
      this.host.post(number, bytes);
    }
    this.keepNews();
  }

  /** Where others are, as they last told: in the document as it was with an entry, which may still be under way. */
  private readonly places = new Map<string, { readonly index: number; readonly cursor: string; isTold: boolean }>();
  takeSignal(member: string, signal: string): void {
    if (this.isOver || member === this.offer.member || !this.participants.has(member)) return;
    const kept = /^kept (\d{1,9})$/.exec(signal);
    if (kept) {
      this.lastKept = Math.max(this.lastKept, Number(kept[1]));
      this.tell({ type: 'kept', index: Number(kept[1]) });
      return;
    }
    if (this.agreement.take(member, signal)) return;
    // Who is heard for the first time has only now begun to listen.
    if (!this.places.has(member)) {
      this.tellKept();
      this.agreement.tellOwn();
    }
    const [, at = '', cursor = ''] = /^(\d{1,9}) (.*)$/s.exec(signal) ?? [];
    const index = Number(at);
    this.known = Math.max(this.known, index);
    // A later one may have overtaken it.
    if (index < (this.places.get(member)?.index ?? 0)) return;
    this.places.set(member, { index, cursor, isTold: false });
    this.tellPlaces();
  }
  /** The host has a file with the list up to this entry: others have nothing to save, either, until somebody goes on. */
  onKept(entry: number): void {
    this.keptEntry = entry;
    this.lastKept = Math.max(this.lastKept, entry);
    this.tellKept();
  }
  private keptEntry = 0;
  /** The last entry of a file that anybody has. */
  private lastKept = 0;
  private tellKept(): void {
    if (this.keptEntry > 0 && !this.isOver) this.host.signal(`kept ${this.keptEntry}`);
  }
  private tellPlaces(): void {
    for (const [member, place] of this.places) {
      const { cursor, index, isTold } = place;
      if (isTold || index > this.index) continue;
      place.isTold = true;
      this.tell({ type: 'cursor', member, cursor });
    }
  }
}
