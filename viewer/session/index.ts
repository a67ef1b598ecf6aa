import { crc32 } from '#pravik/common/base/zip/crc32.ts';
import { packBytes, unpackBytes } from '#pravik/common/history/coediting/plainMessages.ts';
import type { EditorMessage, SessionMessage, SessionRights } from '#pravik/common/history/coediting/sessionMessages.ts';
import { bytesOf, ownBytes } from '../bytes.ts';
import { obstacle, warnings } from '../deviceStore.ts';
import { editorApi, putInPlace } from '../editor-frame.ts';
import { emit, switchOf } from '../host.ts';
import { showNote } from '../notes.ts';
import { dropSignatures } from '../signing/signatures.ts';
import { type OpenDocument, open, state } from '../state.ts';
import { forget, forgetWaitingWork, keepWaitingWork, leaveWaitingWork, readWork } from '../unsavedWork.ts';
import { damagedText } from './findSeal.ts';
import { holdLeftWork, keepLeftWork, type LeftWork, type NumberedEntry, takeLeftWork } from './leftWork.ts';
import { ownVersion } from './otherVersion.ts';
import { type EditorBehind, Rereading } from './Rereading.ts';
import type { Seal } from './Seal.ts';
import { SealedWork } from './SealedWork.ts';
import { changesForm, type ListEntry, Session, type SessionOffer } from './Session.ts';

const allRights: readonly SessionRights[] = ['edit', 'comment', 'view'];

function userOf(value: unknown): SessionOffer['user'] {
  const { id, name, picture } = (value ?? {}) as Record<string, unknown>;
  if (typeof id !== 'string' || typeof name !== 'string') throw new Error('a user needs an id and a name');
  if (typeof (picture ?? '') !== 'string') throw new Error('the picture of a user needs to be an address');
  return { id, name, ...(typeof picture === 'string' && { picture }) };
}
function rightsOf(value: unknown): SessionRights {
  const rights = allRights.find((one) => one === value);
  if (!rights) throw new Error(`a session knows no rights "${String(value)}"`);
  return rights;
}

/** The session that a host opens a document in. */
export function sessionOffer(value: unknown): SessionOffer | undefined {
  if (value === undefined) return undefined;
  const { member, user, rights, chat, versions, token, ...given } = (value ?? {}) as Record<string, unknown>;
  if (typeof member !== 'string' || !member) throw new Error('a session needs a member');
  if (typeof (token ?? '') !== 'string') throw new Error('token needs to be a text');
  for (const name of Object.keys(given)) console.warn(`a session knows no option "${name}"`);
  return {
    member,
    user: userOf(user),
    rights: rightsOf(rights),
    hasChat: switchOf('chat', chat) === true,
    hasVersions: switchOf('versions', versions) === true,
    ...(typeof token === 'string' && { token }),
  };
}

/** Pages of PDF files have no changes that others could make. */
export const canBeShared = ({ ext }: Pick<OpenDocument, 'ext'>): boolean => ext !== 'pdf';

let session: Session | null = null;
const leftOutText = 'This document was changed with another version of the editor.';
/** The open document lacks what people have made of it. */
let isLeftOut = false;
/** Throws where the host has more of the open document than this page, which must not take its place. */
export function checkIsCurrent(): void {
  if (session && isLeftOut) throw new Error(leftOutText);
}
/** With these the document is no longer the file that somebody has signed. */
const changing: ReadonlySet<SessionMessage['type']> = new Set(['saveChanges', 'ownChanges', 'unSaveLock', 'kept']);
/** Milliseconds after which a page that was about to go is there to stay. */
const askedMs = 1000;

const noChange: NumberedEntry = { number: 0, entry: { kind: 'changes', base: 0, releaseLocks: [], blobs: [] } };

/** What the viewer does for a session. */
interface SessionStage {
  /** Opens the document in the version of the pages with which the session began, and answers whether there is one. */
  goOnWith(version: string): Promise<boolean>;
  /** Opens the document as its file is in another editor, out of sight. */
  openBehind(hear: (message: unknown) => void): EditorBehind;
  /** The document is in another editor from now on. */
  followEditor(): void;
  /** Offers the person what others have gone on without; `seal` opens its document, and `forget` takes it from the device. */
  offerLeft(work: LeftWork, seal: Seal | null, mayWrite: boolean, forget: () => void): void;
}

let rereading: Rereading | null = null;
let sealAgain: (() => Promise<void>) | null = null;
const replacedText =
  'This document had come to differ from what others see. It now shows what all have. What you did before can no longer be undone.';

/**
 * The open document is shared: what people do goes through the host. Whether its version can share it is found out while the
 * editor opens the document; what this gives is called once it has.
 */
export function startSession(
  offer: SessionOffer,
  doc: OpenDocument,
  { goOnWith, openBehind, followEditor, offerLeft }: SessionStage,
): () => void {
  const { signal } = open.work;
  const canShare = canBeShared(doc);
  if (!canShare && offer.rights === 'edit')
    showNote('session', 'Several people can read a PDF file together, but not change it.');
  const key = {
    user: offer.user.id,
    name: doc.name,
    file: `${doc.editorBin.length}-${crc32(doc.editorBin)}`,
    form: changesForm,
  };
  const { member } = offer;
  let isAdmitted = offer.rights === 'view';
  const early: SessionMessage[] = [];
  let setReady: (() => void) | null = null;
  const ready = new Promise<void>((resolve) => {
    setReady = resolve;
  });
  const tellEditor = (message: SessionMessage): void => {
    // Somebody else's file is newer than the one that was opened here, though there is nothing left to save.
    if (message.type === 'kept') doc.isOutdated = true;
    if (changing.has(message.type)) dropSignatures();
    if (setReady) early.push(message);
    else if (canShare) open.editor?.editor.sendMessageToQV(packBytes(message));
  };
  /** Nobody changes anything before the editor can tell others: they would never hear of it. */
  const letIn = async (): Promise<void> => {
    if (canShare) await editorApi()?.kwe_whenShared?.();
    if (!signal.aborted) open.editor?.hold(false);
  };
  const admit = (): void => {
    isAdmitted = true;
    if (!setReady) void letIn();
  };
  const endRereading = (): void => {
    rereading?.end();
    rereading = null;
  };
  let rereadings = 0;
  const reread = (): void => {
    endRereading();
    const askForEntries = (from: number): void => emit('missing', { member, from });
    const onFingerprint = (index: number, text: string): void => started.agreement.takeReread(index, text);
    const series = `${member}~${++rereadings}`;
    rereading = new Rereading(openBehind, key.file, offer, series, askForEntries, onFingerprint);
  };
  /** The person is not in the middle of something, and both editors have the whole list. */
  const canReplace = (): boolean => {
    const { editor: shown, nested } = open;
    const isHeld = !shown || nested !== null || shown.editor.frame?.inert === true || state.phase !== 'ready';
    const api = editorApi();
    return !isHeld && api?.kwe_canBeReplaced?.() === true && api.kwe_getSharedEntry?.() === rereading?.lastChanges;
  };
  const replace = (): boolean => {
    if (!rereading || !canReplace()) return false;
    putInPlace(rereading.handOver());
    rereading = null;
    followEditor();
    started.onReplaced();
    showNote('replaced', replacedText);
    return true;
  };
  let isLeaving = false;
  /** The person knows that not all is kept. */
  let isTold = false;
  const sealed = new SealedWork(doc, signal);
  const keep = async (work: LeftWork): Promise<void> => {
    const { member: whose, entries, copy } = work;
    // The document was kept for these alone.
    if (!entries.length && copy !== undefined) void forget(copy);
    // A page that goes has no time to wait.
    if (sealed.coming) await sealed.coming;
    const left = entries.length ? sealed.close(work) : null;
    const isKept = await keepLeftWork(key, left ?? { member: whose, entries: [] });
    if ((isKept && (left || !entries.length)) || isTold || signal.aborted) return;
    isTold = true;
    showNote('not-kept', warnings[left ? (obstacle ?? 'full') : 'closed']);
  };
  const getBegun = (): number | undefined => editorApi()?.kwe_getCoreProps?.()?.created?.getTime();
  /** Should others go on without what waits, no change will say any more what it was. */
  const withDocument = (work: LeftWork, isAtOnce = isLeaving): LeftWork => {
    if (work.member !== member) return work;
    if (!work.hasWaited) {
      forgetWaitingWork();
      return work;
    }
    const copy = keepWaitingWork(isAtOnce, sealed.sealOf(member));
    const begun = getBegun();
    const words = editorApi()?.kwe_getUnsentWords?.() ?? '';
    return { ...work, words, ...(begun !== undefined && { begun }), ...(copy && { copy }) };
  };
  /** Of what nobody can read any more, all that may be left is the whole document. */
  const offerRest = async (work: LeftWork): Promise<void> => {
    const { copy } = work;
    const seal = sealed.sealOf(work.member);
    const hasCopy = copy !== undefined && (await readWork(copy, seal)) !== null;
    await ready;
    if (signal.aborted) return;
    const forgetWork = (): void => void keep({ ...work, entries: [] });
    if (hasCopy) {
      offerLeft({ ...work, entries: [], words: '' }, seal, false, forgetWork);
      return;
    }
    forgetWork();
    showNote(`left ${work.member}`, damagedText);
  };
  const openLeft = async (work: LeftWork): Promise<LeftWork | null> => {
    const opened = await sealed.open(work);
    if (opened !== 'damaged') return opened;
    void offerRest(work);
    return null;
  };
  const offerToPerson = (work: LeftWork, mayWrite: boolean): void =>
    void ready.then(async () => {
      const isOfOther = work.begun !== undefined && work.begun !== (getBegun() ?? work.begun);
      // It waits for its own document.
      const opened = signal.aborted || isOfOther ? null : await openLeft(work);
      if (!opened || signal.aborted) return;
      offerLeft(opened, sealed.sealOf(work.member), mayWrite, () => void keep({ ...work, entries: [] }));
    });
  const started = new Session(
    offer,
    key.file,
    {
      // The last ones come when the host has the next document in mind already.
      post: (number, bytes) => emit('post', { member, number, bytes }),
      askForEntries: (from) => emit('missing', { member, from }),
      signal: (text) => emit('signal', { member, bytes: new TextEncoder().encode(text) }),
      shareAll: () => editorApi()?.kwe_shareAll?.(),
      keep: (work) => void keep(withDocument(work)),
      offerLeft: (work) => offerToPerson(work, offer.rights === 'edit'),
      offerOwn: (own, messages, isOnlyOfWords) => {
        const words = editorApi()?.kwe_getUnsentWords?.(messages) ?? '';
        if (isOnlyOfWords && !words) return;
        // What stands in an open cell alone is in no document. An empty change keeps it on the device.
        const kept = own.entries.length ? withDocument(own, true) : { ...own, entries: [noChange] };
        const work = { ...kept, words, member: `${member} before` };
        leaveWaitingWork();
        void keep(work);
        offerToPerson(work, false);
      },
      admit,
      reread,
      endRereading,
      replace,
    },
    tellEditor,
    async (version) => {
      await ready;
      // Who had to begin without the list must be able to copy what he has written.
      if (signal.aborted || (version && !state.modified && (await goOnWith(version)))) return;
      admit();
      isLeftOut = true;
      open.editor?.editor.processRightsChange(false, `${leftOutText} Here it can only be read, without those changes.`);
    },
    ownVersion(),
  );
  session = started;
  isLeftOut = false;
  void holdLeftWork(member, signal);
  const leave = (): void => {
    isLeaving = true;
    started.leave();
  };
  signal.addEventListener('abort', () => {
    if (session !== started) return;
    leave();
    leaveWaitingWork();
    started.end();
    endRereading();
    session = null;
    sealAgain = null;
  });
  const stay = (): void => {
    if (document.hidden) return;
    isLeaving = false;
    started.stay();
  };
  const onShown = (): void => {
    if (document.hidden) leave();
    else {
      stay();
      started.catchUp();
    }
  };
  document.addEventListener('visibilitychange', onShown, { signal });
  window.addEventListener('pagehide', leave, { signal });
  const onAsked = (): void => {
    leave();
    setTimeout(stay, askedMs);
  };
  window.addEventListener('beforeunload', onAsked, { signal });
  sealAgain = async () => {
    await sealed.prepare();
    started.keepAgain();
  };
  const start = async (): Promise<void> => {
    const isReady = sealed.prepare();
    const left: LeftWork[] = [];
    for (const work of await takeLeftWork(key, signal)) {
      // Who only reads now may have had another right, and get it again.
      if (offer.rights === 'view' && !work.isForeign) continue;
      // What has no place in the list is opened when it is offered.
      const opened = work.isForeign ? work : await openLeft(work);
      if (opened) left.push(opened);
    }
    await isReady;
    if (!signal.aborted) started.start(left);
  };
  void start();
  return () => {
    setReady?.();
    setReady = null;
    for (const message of early) tellEditor(message);
    if (offer.rights === 'view') return;
    open.editor?.hold(true);
    if (isAdmitted) void letIn();
  };
}

/** The document has another password: what was kept before could be read without it. */
export const onPasswordChanged = (): void => void sealAgain?.();

/** Takes what the editor tells other people; false where there are none. */
export function tellSession(message: unknown): boolean {
  session?.hear(unpackBytes(message) as EditorMessage);
  return session !== null;
}

function entryOf(value: unknown): ListEntry {
  const { index, member, number, bytes, joined, left, user, rights } = (value ?? {}) as Record<string, unknown>;
  if (!Number.isSafeInteger(index) || (index as number) < 1) throw new Error('an entry needs an index');
  const place = { index: index as number };
  if (typeof left === 'string') return { ...place, left };
  if (typeof joined === 'string') return { ...place, joined, user: userOf(user), rights: rightsOf(rights) };
  const data = bytesOf(bytes);
  if (typeof member !== 'string' || !Number.isSafeInteger(number) || !data)
    throw new Error('an entry needs member, number and bytes, or who has joined or left');
  return { ...place, member, number: number as number, bytes: ownBytes(data) };
}

/** The last entry that the open document holds, from the last one with changes that its editor has made; null while more is on its way. */
export const lastEntryOf = (made: number | null | undefined): number | null =>
  session && !session.isOver && made === session.lastChanges ? session.index : null;

/** The host has kept a file of the open document. */
export function tellKept(entry: number | undefined): void {
  if (entry !== undefined) session?.onKept(entry);
}

/** Whether people can look at earlier versions of the open document here. */
export const offersVersions = (): boolean => session?.offer.hasVersions === true;

/** Whether others in the session do not get what the person does. */
export const isWaiting = (): boolean => session?.isWaiting === true;

/** Under which name the open document is in its session, if it has one. */
export const ownMember = (): { member?: string } => (session ? { member: session.offer.member } : {});

export function entriesOf(entries: unknown): ListEntry[] {
  if (!Array.isArray(entries)) throw new Error('entries of a session come as a list');
  return entries.map(entryOf);
}

/** Null for what comes too early or too late: the session asks for what it lacks. */
function runningSession(): Session | null {
  if (!session && state.phase === 'ready') throw new Error('the open document has no session');
  return session;
}

export function deliver(entries: unknown): void {
  const running = runningSession();
  const given = entriesOf(entries);
  running?.deliver(given);
  rereading?.deliver(given);
}

export function takeSignal(member: unknown, bytes: unknown): void {
  const data = bytesOf(bytes);
  if (typeof member !== 'string' || !data) throw new Error('signal needs member and bytes');
  runningSession()?.takeSignal(member, new TextDecoder().decode(data));
}
