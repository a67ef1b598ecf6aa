import { ExitCode } from '#converter/module.ts';
import { type DocumentType, documentTypeOf, formatOfExtension } from '#pravik/common/base/codes/fileFormats.ts';
import { crc32 } from '#pravik/common/base/zip/crc32.ts';
import { packBytes } from '#pravik/common/history/coediting/plainMessages.ts';
import type { SessionMessage } from '#pravik/common/history/coediting/sessionMessages.ts';
import { bytesOf } from './bytes.ts';
import { conversionFailure } from './conversion.ts';
import { errorText, isCancelled } from './errors.ts';
import { extensionOf } from './file-kind.ts';
import { emit } from './host.ts';
import { convertOther } from './otherDocuments.ts';
import { mediaUrls } from './pictures.ts';
import { StageEditor } from './StageEditor.ts';
import { entriesOf, offersVersions } from './session/index.ts';
import { listReader } from './session/listReader.ts';
import type { ListEntry } from './session/Session.ts';
import { log, open } from './state.ts';

// Earlier versions of the open document. The host keeps them; one is looked at in an editor of its own over the document,
// which stays as it is, with all that nobody else has yet.

/** What the editor of a version does for who looks at it. */
interface VersionApi {
  readonly sharing?: { readonly entry: number | null } | null;
  /** What comes from now on are the changes that the person wants to see. */
  kwe_startVersion?(author: { userId: string; userName: string; dateOfRevision: string }): void;
  kwe_showDeletedText?(isShown: boolean): Promise<boolean>;
}

interface ShownVersion {
  readonly element: HTMLElement;
  readonly ending: AbortController;
  editor?: StageEditor;
  /** What is seen until this one is there. */
  before: ShownVersion | null;
}

let shown: ShownVersion | null = null;
/** The host is asked for this one. */
let wanted: { version: number; change?: string; isDeletedShown: boolean } | null = null;

const tellEditor = (data: object): void => open.editor?.editor.setHistoryData(data);

/** The list that stands beside the document. */
export function setVersions(versions: unknown): void {
  if (!open.editor) throw new Error('no document is open');
  if (!offersVersions()) throw new Error('the open document has no session with versions');
  const isVersion = (one: { version?: unknown } | null): boolean => Number.isSafeInteger(one?.version);
  if (!Array.isArray(versions) || !versions.every(isVersion))
    throw new Error('setVersions needs versions with a number');
  open.editor.editor.refreshHistory({ versions });
}

export function requestVersion(request: unknown): void {
  const { version, change, isDeletedShown } = (request ?? {}) as Record<string, unknown>;
  if (typeof version !== 'number') return;
  wanted = { version, ...(typeof change === 'string' && { change }), isDeletedShown: isDeletedShown === true };
  emit('requestVersion', { version, ...(wanted.change !== undefined && { change: wanted.change }) });
}

/** So many places in a row are looked at for something that lies over the pages. */
const looks = 8;

type Area = Readonly<Record<'left' | 'top' | 'width' | 'height', number>>;

/** Whether anything but these parts of a page is seen in an area of it. */
function hasOver({ left, top, width, height }: Area, parts: readonly Element[]): boolean {
  const page = parts[0]!.ownerDocument;
  for (let at = 0; at < looks * looks; at++) {
    const x = left + (width * ((at % looks) + 0.5)) / looks;
    const y = top + (height * (Math.floor(at / looks) + 0.5)) / looks;
    const seen = page.elementFromPoint(x, y);
    // Notices go by themselves.
    if (!seen || seen.closest('.quiet-notice')) continue;
    if (!parts.some((part) => part.contains(seen) || seen.contains(part))) return true;
  }
  return false;
}

/** The window over the pages of the document: it follows their place, and leaves the list of versions free. */
function makeWindow(ending: AbortSignal): HTMLElement {
  const element = document.createElement('section');
  element.id = 'version';
  element.setAttribute('aria-label', 'Earlier version');
  document.body.append(element);
  const frame = open.editor?.editor.frame;
  const pages = frame?.contentDocument?.getElementById('editor_sdk');
  const list = frame?.contentDocument?.getElementById('left-panel-history');
  const strip = frame?.contentDocument?.getElementById('slide-panel');
  if (!frame || !pages) return element;
  const follow = (): void => {
    const outer = frame.getBoundingClientRect();
    const { left: start, right, top, bottom } = pages.getBoundingClientRect();
    // A strip of slides beside the pages belongs to them.
    const beside = strip?.getBoundingClientRect();
    const left = beside && beside.width > 0 && beside.right <= start + 1 ? beside.left : start;
    const width = right - left;
    // On a phone the list lies over the lower part of the pages.
    const over = list?.getBoundingClientRect();
    const below = over && over.width > 0 && over.left < right - 1 && over.right > start + 1 ? over.top : bottom;
    const height = Math.min(bottom, below) - top;
    const isCovered = hasOver({ left, top, width, height }, [pages, ...(strip ? [strip] : [])]);
    Object.assign(element.style, {
      visibility: isCovered ? 'hidden' : '',
      left: `${outer.left + left}px`,
      top: `${outer.top + top}px`,
      width: `${width}px`,
      height: `${height}px`,
    });
  };
  const observer = new ResizeObserver(follow);
  for (const part of [pages, document.body, list]) if (part) observer.observe(part);
  // Questions and menus of the editor lie in its frame, and so below this window, which makes way for them.
  let turn = 0;
  const opened = new MutationObserver(() => {
    cancelAnimationFrame(turn);
    turn = requestAnimationFrame(follow);
  });
  opened.observe(pages.ownerDocument.body, {
    subtree: true,
    childList: true,
    attributeFilter: ['class', 'style', 'hidden'],
  });
  ending.addEventListener('abort', () => {
    observer.disconnect();
    opened.disconnect();
    cancelAnimationFrame(turn);
  });
  follow();
  return element;
}

/** Removes a version, and all that is still seen instead of it. */
function removeVersion(version: ShownVersion | null): void {
  for (let one = version; one; one = one.before) {
    one.ending.abort(new Error('superseded'));
    one.editor?.remove();
    one.element.remove();
  }
}

export function closeVersion(): void {
  const old = shown;
  shown = null;
  wanted = null;
  removeVersion(old);
}

export async function showDeletedText(isShown: boolean): Promise<void> {
  if (wanted) wanted.isDeletedShown = isShown;
  const page = shown?.editor?.editor.frame?.contentWindow as { editor?: VersionApi } | null | undefined;
  await page?.editor?.kwe_showDeletedText?.(isShown);
}

interface HostVersion {
  readonly name: string;
  readonly data: Uint8Array;
  /** The stretch of a session's list that leads from the file to the version. */
  readonly entries: readonly ListEntry[];
  /** From this entry on, they are what the version has changed. */
  readonly from: number;
  readonly user: { id?: string; name?: string };
  readonly created: string;
}

/** The host's answer to "requestVersion". */
export async function setVersion(answer: Record<string, unknown>): Promise<void> {
  const { version, change, error } = answer;
  if (!Number.isSafeInteger(version)) throw new Error('setVersion needs the version of a requestVersion event');
  // The person may want another one by now, or none.
  if (!wanted || version !== wanted.version || (change ?? undefined) !== wanted.change) return;
  if (error !== undefined) {
    tellEditor({ version, error: errorText(error) });
    return;
  }
  const data = bytesOf(answer['data']);
  if (!data) throw new Error('setVersion needs data, or an error');
  const { name, entries = [], from = 1, user, created = '' } = answer;
  const { isDeletedShown } = wanted;
  const host: HostVersion = {
    name: typeof name === 'string' ? name : (open.doc?.name ?? ''),
    data,
    entries: entriesOf(entries),
    from: Number(from),
    user: (user ?? {}) as HostVersion['user'],
    created: String(created),
  };
  const ending = new AbortController();
  open.work.signal.addEventListener('abort', () => closeVersion(), { signal: ending.signal });
  const next: ShownVersion = { element: makeWindow(ending.signal), ending, before: shown };
  shown = next;
  try {
    await showIn(next, host);
    removeVersion(next.before);
    next.before = null;
    if (shown === next && isDeletedShown) await showDeletedText(true);
    if (shown === next) tellEditor({ version });
  } catch (failure) {
    ending.abort();
    next.editor?.remove();
    next.element.remove();
    if (shown !== next) return;
    shown = next.before;
    const isHashError = failure instanceof ForeignList;
    log(`version ${String(version)}: ${errorText(failure)}`);
    tellEditor(isHashError ? { version, isHashError } : { version, error: errorText(failure) });
    throw failure;
  }
}

/** The list belongs to another file. */
class ForeignList extends Error {}

function typeOf(ext: string): DocumentType {
  const docType = documentTypeOf(formatOfExtension(ext) ?? 0);
  if (!docType) throw new Error(`This version cannot open .${ext} files.`);
  return docType;
}

async function showIn(version: ShownVersion, { name, data, entries, from, user, created }: HostVersion): Promise<void> {
  const { signal } = version.ending;
  // It mostly has the password of the document.
  const reading = { signal, fonts: true, password: open.doc?.keptPassword };
  const { ext, docType, output, result } = await convertOther(name, data, typeOf, reading).catch((error: unknown) => {
    throw isCancelled(error) ? conversionFailure(ExitCode.encryptedInput, extensionOf(name), []) : error;
  });
  const { media, prepared } = result;
  const binUrl = URL.createObjectURL(new Blob([output]));
  const pictures = Object.fromEntries(mediaUrls(media, prepared?.standIns));
  signal.addEventListener('abort', () => {
    for (const url of [binUrl, ...Object.values(pictures)]) URL.revokeObjectURL(url);
  });
  const editor = new StageEditor(docType, {}, undefined, version.element);
  version.editor = editor;
  await editor.open({ binUrl, name, ext, pictures }, '', { mode: 'view', isBare: true });
  if (!entries.length) return;
  const api = (): VersionApi | undefined =>
    (editor.editor.frame?.contentWindow as { editor?: VersionApi } | null | undefined)?.editor;
  let isForeign = false;
  const tell = (message: SessionMessage): void => editor.editor.sendMessageToQV(packBytes(message));
  const session = listReader(`${output.length}-${crc32(output)}`, tell, () => {
    isForeign = true;
  });
  session.start();
  try {
    const take = async (part: readonly ListEntry[]): Promise<void> => {
      session.deliver(part);
      if (isForeign) throw new ForeignList('the list belongs to another file');
      // The editor makes the changes in turns of its own.
      while (!signal.aborted && (api()?.sharing?.entry ?? null) !== session.lastChanges)
        await new Promise((resolve) => setTimeout(resolve, 50));
    };
    await take(entries.filter(({ index }) => index < from));
    api()?.kwe_startVersion?.({ userId: user.id ?? '', userName: user.name ?? '', dateOfRevision: created });
    await take(entries.filter(({ index }) => index >= from));
  } finally {
    session.end();
  }
}
