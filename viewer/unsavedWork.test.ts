/*
 * Drives unsavedWork.ts in made-up surroundings: editor frames of plain objects and event targets,
 * timers that a test moves on itself, and a device store whose requests end on their own. Tests
 * put a document and an editor into the shared `open`, report changes or let the page go, and look
 * at what was written, called back or offered. Globals and module state carry over: the
 * `indexedDB` of the test about a lost connection also serves those after it, so their order
 * matters.
 */
import { expect, test, vi } from 'vitest';

vi.mock('./notes.ts', () => ({ showNote: vi.fn() }));
const page = new EventTarget();
// state.ts compares `window.parent` with `window` and resolves `location.href` while it loads, so
// these have to be there before the imports below.
vi.stubGlobal('window', { parent: page });
vi.stubGlobal('navigator', {});
vi.stubGlobal('location', { href: 'https://example.org/viewer/index.html' });
const { bringBack, keepUnsavedWork, keepUnsavedWorkAtOnce, offerUnsavedWork, onEditorReloaded } = await import(
  './unsavedWork.ts'
);
const { open, state } = await import('./state.ts');
const { showNote } = await import('./notes.ts');

/** What the document is opened with again once the page of its editor has begun anew. */
async function afterReload(doc: object, isModified: boolean): Promise<unknown> {
  const editor = { isDocumentModified: () => isModified, kwe_getEditorBinary: () => Uint8Array.of(1, 2) };
  const frame = Object.assign(new EventTarget(), {
    contentDocument: {},
    contentWindow: Object.assign(new EventTarget(), { editor }),
  });
  state.phase = 'ready';
  Object.assign(open, {
    doc: { file: 'saved', content: new Blob(), media: new Map(), ...doc },
    editor: { editor: { frame } },
  });
  const work = new Promise((resolve) => onEditorReloaded(resolve));
  // The order counts: onEditorReloaded listens for "load" only once "pagehide" has come. The work
  // is taken at "pagehide", while the old editor can still be asked, and handed over at "load".
  frame.contentWindow.dispatchEvent(new Event('pagehide'));
  frame.dispatchEvent(new Event('load'));
  return work;
}

// Changes, or a file that is outdated, make takeAlong hand over the work. With neither it answers
// null, and the editor begins with what the file says.
test.each([
  ['that is as its file was', {}, false, null],
  ['with changes', {}, true, { binary: Uint8Array.of(1, 2) }],
  ['that was saved since', { isOutdated: true }, false, { file: 'saved', binary: Uint8Array.of(1, 2) }],
  ['with a password', { password: 'new' }, true, { passwords: { password: 'new' } }],
])('an editor that begins anew gets a document %s as it was', async (_what, doc, isModified, expected) => {
  const work = await afterReload(doc, isModified);
  if (expected) expect(work).toMatchObject(expected);
  else expect(work).toBeNull();
});

/** Types for so many seconds; gives how often the document was written. */
async function type(time: number, media = new Map<string, Blob>()): Promise<number> {
  vi.useFakeTimers();
  const kwe_getEditorBinary = vi.fn(() => Uint8Array.of(1, 2));
  const editor = { isDocumentModified: () => true, kwe_getEditorBinary };
  state.phase = 'ready';
  // Work is tracked by the identity of this object: a new one for each call starts with no
  // pictures counted and nobody told that keeping failed.
  Object.assign(open, {
    doc: { file: 'saved', content: new Blob(), media },
    editor: { editor: { frame: { contentDocument: {}, contentWindow: { editor } } } },
  });
  for (let seconds = 0; seconds < time; seconds++) {
    keepUnsavedWork();
    await vi.advanceTimersByTimeAsync(1000);
  }
  vi.useRealTimers();
  return kwe_getEditorBinary.mock.calls.length;
}

// A change each second restarts the pause of 2000 ms, so waiting for a pause alone would write
// nothing. Five pauses after the first change, at 10 seconds, it is written all the same, and
// counting begins anew with the next change: 33 seconds have room for three such rounds. Each
// fails to reach the device, but `isTold` lets only the first one show the note.
test('who types without a pause does not wait for one until the work is kept, and hears once that it cannot be', async () => {
  expect(await type(33)).toBe(3);
  expect(showNote).toHaveBeenCalledExactlyOnceWith('not-kept', expect.stringContaining('not kept on this device'));
});

/**
 * Serves as a request and as a transaction: whoever listens for the end hears of it in a
 * microtask, so no timer has to be moved for that.
 */
const later = (result?: unknown) => ({
  result,
  addEventListener: (type: string, done: () => void) =>
    type === 'success' || type === 'complete' ? queueMicrotask(done) : undefined,
});
const put = vi.fn((_kept: unknown) => later());
/** What keeps work on the device. */
const remove = vi.fn(() => later());
const store = { put, delete: remove, transaction: { commit: () => undefined } };

test('work is kept though the phone has ended the connection to what keeps it', async () => {
  const lost = {
    transaction: () => {
      throw new DOMException('The connection is closing.', 'InvalidStateError');
    },
  };
  const good = { transaction: () => ({ ...later(), objectStore: () => store }) };
  vi.stubGlobal('indexedDB', { open: vi.fn(() => later(good)).mockReturnValueOnce(later(lost)) });
  // Eleven seconds reach the limit of ten once. That one round puts twice, the work and its
  // pictures: even an empty map is written, as the count of pictures starts at -1.
  await type(11);
  expect(put).toHaveBeenCalledTimes(2);
});

test('what was being written when the page was left does not take the place of what was kept then', async () => {
  put.mockReset().mockImplementation(() => later());
  const page = { hidden: false };
  vi.stubGlobal('document', page);
  let endWriting = (_binary: Uint8Array): void => undefined;
  const editor = {
    isDocumentModified: () => true,
    kwe_writeInTurns: () =>
      new Promise<Uint8Array>((resolve) => {
        endWriting = resolve;
      }),
    kwe_getWholeBinary: () => Uint8Array.of(2),
  };
  vi.useFakeTimers();
  Object.assign(open, {
    doc: { file: 'saved', content: new Blob(), media: new Map() },
    editor: { editor: { frame: { contentDocument: {}, contentWindow: { editor } } } },
  });
  keepUnsavedWork();
  await vi.advanceTimersByTimeAsync(3000);
  page.hidden = true;
  await keepUnsavedWorkAtOnce();
  // The slow writing ends last, with the older state. By then keepUnsavedWorkAtOnce has raised
  // `writings`, so keep() sees that its own number is no longer the latest and drops these bytes.
  endWriting(Uint8Array.of(1));
  await vi.advanceTimersByTimeAsync(1000);
  vi.useRealTimers();
  // The same `put` gets the maps of pictures, too. They have no `binary` and fall out here.
  const binaries = put.mock.calls.flatMap(([work]) => (work as { binary?: Uint8Array }).binary ?? []);
  expect(binaries).toEqual([Uint8Array.of(2)]);
});

test('what is being kept while the page goes stays on the device', async () => {
  put.mockReset().mockImplementation(() => later());
  const contentWindow = Object.assign(new EventTarget(), {
    editor: { isDocumentModified: () => true, kwe_getEditorBinary: () => Uint8Array.of(3) },
  });
  Object.assign(open, {
    doc: { file: 'saved', content: new Blob(), media: new Map() },
    editor: { editor: { frame: Object.assign(new EventTarget(), { contentDocument: {}, contentWindow }) } },
  });
  onEditorReloaded(() => undefined);
  const keeping = keepUnsavedWorkAtOnce();
  // Comes while keep() is waiting for the work it took. The handler sets `kept` to null, which
  // otherwise means that the work was dropped and has to be deleted; `isLeft` is what tells the
  // two apart.
  contentWindow.dispatchEvent(new Event('pagehide'));
  await keeping;
  expect(put).toHaveBeenCalled();
  expect(remove).not.toHaveBeenCalled();
});

test('a browser that keeps no files gets the bytes of pictures', async () => {
  put.mockReset().mockImplementation((kept) => {
    if (kept instanceof Map && kept.get('a.png') instanceof Blob) throw new DOMException('', 'DataCloneError');
    return later();
  });
  await type(11, new Map([['a.png', new Blob(['png'])]]));
  // The pictures are read and put a second time after the first attempt was refused, which may end
  // later than type() does.
  await vi.waitFor(() =>
    expect(put).toHaveBeenCalledWith(new Map([['a.png', new TextEncoder().encode('png')]]), expect.anything()),
  );
});

test('work that is got back shows each picture in its place, though two of them begin and end alike', async () => {
  // One byte in the middle of 1 MiB differs. A key of the size and the 256 KiB at either end, as
  // fileKey makes it, would be the same for both, and both names would get "blob:2.bmp".
  const screen = (color: number): Blob => new Blob([new Uint8Array(2 ** 20).fill(color, 2 ** 19, 2 ** 19 + 1)]);
  const media = new Map([1, 2].map((color) => [`${color}.bmp`, screen(color)]));
  const mediaUrls = new Map([...media.keys()].map((name) => [name, `blob:${name}`]));
  const doc = { binUrl: '', media, mediaUrls };
  const pictures = new Map([1, 2].map((color) => [`kept${color}.bmp`, screen(color)]));
  await bringBack(doc as never, { id: '', file: '', binary: new Uint8Array(), pictures });
  expect([...doc.mediaUrls]).toEqual([
    ['kept1.bmp', 'blob:1.bmp'],
    ['kept2.bmp', 'blob:2.bmp'],
  ]);
});

test('work is offered though another page has done more in the same file since, and is still there', async () => {
  const kept = ['alive', 'left', 'older'].map((id, age) => ({
    id,
    file: 'saved',
    binary: Uint8Array.of(age),
    time: -age,
  }));
  const remove = vi.fn((id: string) => {
    // Changed in place, so that the next look at the store no longer finds what was deleted.
    kept.splice(0, 9, ...kept.filter((one) => one.id !== id));
    return later();
  });
  Object.assign(store, { index: () => ({ getAll: () => later([...kept]) }), delete: remove, get: () => later() });
  // A lock that is null means that another page holds it: "alive" is the latest work, but is
  // passed over for "left".
  const request = async (name: string, _options: unknown, hold: (lock: object | null) => unknown): Promise<void> =>
    void hold(name.endsWith('alive') ? null : {});
  vi.stubGlobal('navigator', { locks: { request } });
  Object.assign(open, { doc: { file: 'saved', content: new Blob(), media: new Map() } });
  const openAgain = vi.fn(async () => undefined);
  const offered = async (): Promise<unknown> => {
    await vi.mocked(showNote).mock.lastCall![2]!.run!();
    return openAgain.mock.lastCall;
  };
  await offerUnsavedWork(openAgain);
  expect(await offered()).toMatchObject([{ id: 'left' }]);
  // Declining deletes "left" and looks again, without anybody waiting for it here. Until the next
  // note is shown, offered() still runs the old one, hence the repeated tries.
  vi.mocked(showNote).mock.lastCall![2]!.onClose!();
  await vi.waitFor(async () => expect(await offered()).toMatchObject([{ id: 'older' }]));
});
