import { connectionBack } from '#pravik/common/base/connection.ts';
import { answer, type HostRequest, handQuestionsTo, postToHost, refuse } from '../host.ts';
import { TAG } from '../state.ts';

// After an update, people who come to a session work with the version of the pages with which it began: its pages are still
// there, under names with that version. It runs in a frame over this page, and speaks with the host through it.

const pageVersion = (): string =>
  document.querySelector<HTMLMetaElement>('meta[name="tembrel:version"]')?.content ?? '';

/** That of this page. Undefined where it was not built. */
export const ownVersion = (): string | undefined => pageVersion() || undefined;

/** The viewer of another version; null where it is not there any more. */
async function findViewer(version: string, signal: AbortSignal): Promise<string | null> {
  // It comes from other people.
  if (!/^[\da-f]{12}$/.test(version) || version === pageVersion()) return null;
  const address = new URL(`index-${version}.html`, location.href);
  address.search = location.search;
  try {
    const answer = await fetch(address, { signal });
    // Some servers give another page for one that they don't have.
    return answer.ok && (await answer.text()).includes(`content="${version}"`) ? address.href : null;
  } catch {
    return (await connectionBack(() => undefined, signal)) ? findViewer(version, signal) : null;
  }
}

let leaveViewer: (() => Promise<void>) | null = null;
/** Whether another version has the open document. */
export const hasOtherVersion = (): boolean => leaveViewer !== null;

/** Ends the viewer of another version, once it has given away what nobody has yet. */
export async function leaveOtherVersion(): Promise<void> {
  await leaveViewer?.();
}

/** What this page does for the other version. */
interface Stage {
  readonly signal: AbortSignal;
  /** Ends what this page has of the document. */
  onFound(): void;
  onShown(): void;
  /** The document is closed before it was opened. */
  onClosed(): void;
}

/**
 * Opens a document in the viewer of the version. `request` is the host's own. Answers false where that version is gone.
 */
export async function openInVersion(
  version: string,
  request: Record<string, unknown>,
  { signal, onFound, onShown, onClosed }: Stage,
): Promise<boolean> {
  const address = await findViewer(version, signal);
  if (signal.aborted) return true;
  if (!address) return false;
  onFound();
  const frame = document.createElement('iframe');
  frame.id = 'other-version';
  frame.allow = 'autoplay; clipboard-read; clipboard-write; fullscreen; screen-wake-lock; web-share';
  frame.src = address;
  const answers = new Map<unknown, () => void>();
  const post = (request: object): void => frame.contentWindow?.postMessage(request, location.origin);
  const ask = (method: string, params: object): Promise<void> => {
    const id = `${version}-${method}`;
    post({ target: TAG, method, params, id });
    return new Promise((resolve) => answers.set(id, resolve));
  };
  /** The host's own ids of what it still waits for, by those under which that is asked there. */
  const unanswered = new Map<unknown, unknown>();
  let asked = 0;
  /** What the host asks before that viewer has the document; null from then on. */
  let early: HostRequest[] | null = [];
  const handOn = (question: HostRequest): void => {
    // Whoever closes the document does not wait until it is there: it may be asking for its password.
    if (early && question.method === 'requestClose') {
      void leaveOtherVersion();
      onClosed();
      answer(question.id, { closed: true });
      return;
    }
    const request = { ...question, id: `${version}-host-${++asked}` };
    unanswered.set(request.id, question.id);
    if (early) early.push(request);
    else post(request);
  };
  const listening = new AbortController();
  const hear = ({ source, data }: MessageEvent<{ event?: unknown; id?: unknown } | null>): void => {
    if (source !== frame.contentWindow || typeof data !== 'object' || !data) return;
    const { event, id } = data;
    // It asks for a password itself, and says why a document can't be opened.
    if (event === 'ready') {
      onShown();
      void ask('open', request).then(() => {
        for (const question of early ?? []) post(question);
        early = null;
      });
    } else if (answers.has(id)) answers.get(id)!();
    else if (unanswered.has(id)) {
      postToHost({ ...data, id: unanswered.get(id) });
      unanswered.delete(id);
    } else postToHost(data);
  };
  window.addEventListener('message', hear, { signal: listening.signal });
  document.body.append(frame);
  handQuestionsTo(handOn);
  leaveViewer = async () => {
    leaveViewer = null;
    handQuestionsTo(null);
    frame.hidden = true;
    // One that still loads, or opens the document, has nothing to give away, and may not hear it.
    if (!early) await ask('close', {});
    listening.abort();
    frame.remove();
    for (const id of unanswered.values()) refuse(id, 'superseded');
  };
  return true;
}
