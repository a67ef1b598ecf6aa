/*
 * Drives the image loader with fake platform images and fake timers, so that a test decides when a
 * picture loads or fails. Each fake adds itself to a shared list when it is made, and the tests
 * reach it there by its index to call onload or onerror. They then look at the loader's records by
 * address, at how often callbacks ran and at which sources were started. The list and the globals
 * are set up anew for each test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { CGlobalImageLoader, ImageLoadStatus } from './CGlobalImageLoader.ts';

/** Platform images, which load when a test says so. */
let images: FakeImage[] = [];

class FakeImage {
  src = '';
  crossOrigin: string | null = null;
  onload = (): void => {};
  onerror = (): void => {};
  constructor() {
    images.push(this);
  }
  /**
   * Whatever attribute is named, crossOrigin is what gets cleared; the first test reads it after
   * the failures.
   */
  removeAttribute(): void {
    this.crossOrigin = null;
  }
}

const started = (): string[] => images.map(({ src }) => src);

// The stubs must be in place before a loader is made or used. The bare parent object stands for a
// page without a hook; the test with a hook puts its own window over it.
beforeEach(() => {
  images = [];
  vi.useFakeTimers();
  vi.stubGlobal('Image', FakeImage);
  vi.stubGlobal('window', { parent: {} });
  vi.spyOn(console, 'log').mockReturnValue();
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

// The check stands before the failure in each pass, so b.png fails three times with the set still
// waiting, and the fourth failure releases it. The second request finds both records complete, the
// failed one included: it calls back at once and makes no fourth image.
test('a set calls back once, when its last picture has ended; one that failed to the last counts as ended', () => {
  const loader = new CGlobalImageLoader(null);
  const callback = vi.fn();
  loader.LoadImagesWithCallback(['a.png', 'b.png', 'c.png'], callback, 'set');
  images[0]!.onload();
  images[2]!.onload();
  for (let tries = 0; tries < 4; tries++) {
    expect(callback).not.toHaveBeenCalled();
    images[1]!.onerror();
    vi.runAllTimers();
  }
  expect(callback.mock.calls).toEqual([['set']]);
  expect(images[1]!.crossOrigin).toBeNull();
  expect(loader.map_image_index['a.png']).toMatchObject({ Status: ImageLoadStatus.Complete, ready: images[0] });
  expect(loader.map_image_index['b.png']).toMatchObject({ Status: ImageLoadStatus.Complete, ready: null });

  loader.LoadImagesWithCallback(['a.png', 'b.png'], callback, 'again');
  expect(callback).toHaveBeenLastCalledWith('again');
  expect(images).toHaveLength(3);
});

// The empty address ends as complete without a picture, and no onload is needed for it. Awaiting a
// resolved promise lets a callback from a microtask run first.
test('a fill without a picture keeps nobody waiting', async () => {
  const loader = new CGlobalImageLoader(null);
  const callback = vi.fn();
  loader.LoadImagesWithCallback([''], callback, 'fill');
  await Promise.resolve();
  expect(callback.mock.calls).toEqual([['fill']]);
  expect(loader.map_image_index['']).toMatchObject({ Status: ImageLoadStatus.Complete, ready: null });
});

test('a picture of another server is not asked for until the person wants it', async () => {
  const loader = new CGlobalImageLoader(null);
  const [onLinked, callback] = [(loader.onLinked = vi.fn()), vi.fn()];
  // The forms to be recognised include one without a scheme and one with a leading space and
  // capitals.
  const foreign = ['http://other/a.png', '//other/b.png', ' HTTPS://other/c.png', 'file://share/d.png'];
  loader.LoadImagesWithCallback([...foreign, 'blob:http://page/1', 'data:image/png,x', 'e.png'], callback);
  await Promise.resolve();
  // The images of the linked addresses keep an empty src, which the filter drops.
  expect(started().filter(Boolean)).toEqual(['blob:http://page/1', 'data:image/png,x', 'e.png']);
  expect(foreign.map((address) => loader.map_image_index[address])).toMatchObject(
    foreign.map(() => ({ isLinked: true, ready: null, Status: ImageLoadStatus.Complete })),
  );
  // Four foreign addresses give three calls.
  expect(onLinked).toHaveBeenCalledTimes(foreign.length - 1);
  // Images are made in the order of the request, so the first four belong to the foreign addresses
  // and only the other three have to load.
  for (const image of images.slice(foreign.length)) image.onload();
  expect(callback).toHaveBeenCalledOnce();
});

test('a picture that is loading already is not started again', () => {
  const api = { asyncImageStartLoaded: vi.fn(), asyncImageEndLoaded: vi.fn() };
  const loader = new CGlobalImageLoader(api);
  expect(loader.LoadImage('a.png', 2)).toBeNull();
  const record = loader.LoadImage('a.png');
  // Type is still the 2 of the first call, though the second call gave none.
  expect(record).toMatchObject({ Status: ImageLoadStatus.Loading, Type: 2, ready: null });
  images[0]!.onload();
  expect([images.length, api.asyncImageStartLoaded.mock.calls.length]).toEqual([1, 1]);
  expect(api.asyncImageEndLoaded).toHaveBeenCalledExactlyOnceWith(record);
});

// The hook in the second row answers blob:1 to whatever it is asked, yet first.png keeps its own
// address in both rows: only the rest goes through the hook.
test.each([
  ['without a hook of the page', undefined, ['first.png', 'rest.png'], 'rest.png'],
  [
    'with another address from the page',
    (_url: string, answer: (url: string) => void) => answer('blob:1'),
    ['first.png', 'blob:1'],
    'blob:1',
  ],
])('the pictures a document must have come first, the rest behind them, %s', (_, getImageURL, sources, address) => {
  vi.stubGlobal('window', { parent: { APP: { getImageURL } } });
  const loader = new CGlobalImageLoader({});
  loader.bIsAsyncLoadDocumentImages = true;
  const done = (loader.LoadDocumentImagesCallback = vi.fn());
  loader.LoadDocumentImages(['rest.png', 'first.png'], false, { 'first.png': 1 });
  expect(started()).toEqual(['first.png']);
  images[0]!.onload();
  expect(started()).toEqual(sources);
  vi.runAllTimers();
  expect(done).toHaveBeenCalledOnce();
  // The original address and the one from the page lead to the same record, not to two equal ones.
  expect(loader.map_image_index['rest.png']).toBe(loader.map_image_index[address]);
});

// blob:1 had loaded, so its image is found under blob:3 without a new start or a call of
// onArrival. blob:2 had failed, so blob:4 is started, and its load makes the one call.
test('pictures that get another address are not loaded again, but for those that the old one did not give', () => {
  const loader = new CGlobalImageLoader(null);
  const onArrival = vi.fn();
  loader.LoadImagesWithCallback(['blob:1', 'blob:2'], () => {});
  images[0]!.onload();
  images[1]!.onerror();
  loader.moveImage('blob:1', 'blob:3', onArrival);
  loader.moveImage('blob:2', 'blob:4', onArrival);
  expect(loader.map_image_index['blob:3']?.ready).toBe(images[0]);
  expect(started()).toEqual(['blob:1', 'blob:2', 'blob:4']);
  images[2]!.onload();
  expect(onArrival).toHaveBeenCalledOnce();
});

// Pages 0 and 1 are painted before logo.png is asked for and page 2 while it loads, so all three
// are noted; page 3 comes after the load and is not. A lookup outside paintPage notes no page.
// Taking the pages empties the set, so a second take gives none.
test('a picture that has come is told the pages that were painted without it', () => {
  const loader = new CGlobalImageLoader(null);
  const paint = (page: number, ...shown: readonly string[]): void =>
    loader.paintPage(page, () => shown.forEach((address) => void loader.findShown(address)));
  paint(0, 'logo.png', 'a.png');
  paint(1, 'logo.png');
  loader.LoadImagesWithCallback(['logo.png', 'a.png'], () => {});
  paint(2, 'logo.png');
  // Who measures it shows nothing.
  loader.findShown('logo.png');
  images[0]!.onload();
  paint(3, 'logo.png');
  expect([[...loader.takeIncomplete('logo.png')], [...loader.takeIncomplete('a.png')]]).toEqual([[0, 1, 2], [0]]);
  expect([...loader.takeIncomplete('logo.png')]).toEqual([]);
});

// Two requests overlap, but a single onload of the first image is enough for the picture to be
// found.
test('a picture that somebody copies while it loads is shown as soon as it has come once', () => {
  const loader = new CGlobalImageLoader(null);
  for (let asked = 0; asked < 2; asked++) loader.LoadImagesWithCallback(['a.png'], () => {});
  images[0]!.onload();
  expect(loader.findShown('a.png')?.ready).toBe(images[0]);
});
