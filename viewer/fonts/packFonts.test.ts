/*
 * Checks how long loadPackFont keeps files, with fetch replaced by a function that notes or counts
 * the requests.
 */
import { afterEach, expect, test, vi } from 'vitest';

afterEach(() => {
  vi.unstubAllGlobals();
  // The kept files live in the module, so each test needs a fresh copy of it.
  vi.resetModules();
});

test('fonts of the last documents are there for the next, as far as there is room, and what failed is asked for again', async () => {
  const asked: string[] = [];
  let isOffline = true;
  vi.stubGlobal('navigator', {});
  vi.stubGlobal('fetch', async (address: string) => {
    asked.push(address);
    if (isOffline) throw new Error('offline');
    return new Response(new Uint8Array(10 * 2 ** 20), { status: address === 'missing' ? 404 : 200 });
  });
  const { loadPackFont } = await import('./packFonts.ts');
  await expect(loadPackFont('a')).rejects.toThrow('offline');
  isOffline = false;
  await expect(loadPackFont('missing')).rejects.toThrow('404');
  const [first, again] = await Promise.all([loadPackFont('a'), loadPackFont('a')]);
  expect(again).toBe(first);
  await loadPackFont('b');
  await loadPackFont('a');
  // Three files of 10 MB exceed the 24 MB that may stay. The second request for a moved it behind
  // b, so b is dropped.
  await loadPackFont('c');
  // The one that nobody has needed for longest had to go.
  expect(await loadPackFont('a')).toBe(first);
  await loadPackFont('b');
  expect(asked).toEqual(['a', 'missing', 'a', 'b', 'c', 'b']);
});

test('a file that never comes is asked for again by a later document', async () => {
  vi.stubGlobal('navigator', {});
  const fetch = vi.fn(async () => new Response(new Uint8Array(8)));
  // The first request never settles; the later ones answer at once.
  vi.stubGlobal('fetch', fetch.mockReturnValueOnce(new Promise(() => undefined)));
  vi.useFakeTimers();
  const { loadPackFont } = await import('./packFonts.ts');
  void loadPackFont('a');
  void loadPackFont('a');
  expect(fetch).toHaveBeenCalledTimes(1);
  // Just past the 10 seconds for which others wait on a pending file.
  vi.advanceTimersByTime(10_001);
  expect((await loadPackFont('a')).byteLength).toBe(8);
  vi.useRealTimers();
});
