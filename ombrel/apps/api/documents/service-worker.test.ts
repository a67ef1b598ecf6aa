/*
 * Runs the service worker outside a browser: `beforeAll` replaces the globals that it uses, then
 * imports it, and `ask` calls the fetch listener it has registered. The stubs must stand before
 * the import, since the module reads `location` and adds its listeners while it loads. `served`
 * plays the network, `kept` holds what was cached under any cache name, and `isRefusing` makes the
 * cache throw.
 */
import { beforeAll, beforeEach, expect, test, vi } from 'vitest';

const root = 'http://server/docs/';
const listeners: Record<string, (event: object) => void> = {};
const kept = new Map<string, Response>();
let isRefusing = false;
let served: string | null = null;

const cache = {
  // A body can be read only once, so each hit gives a clone and the kept answer stays readable.
  match: async (request: Request | string) => kept.get(typeof request === 'string' ? request : request.url)?.clone(),
  put: async (request: Request | string, response: Response) => {
    if (isRefusing) throw new Error('QuotaExceededError');
    kept.set(typeof request === 'string' ? request : request.url, response);
  },
  // With no keys to count, the worker's trimming of old entries deletes nothing, so this cache
  // needs no `delete`.
  keys: async () => [],
};

beforeAll(async () => {
  vi.stubGlobal('location', new URL(`${root}service-worker.js`));
  vi.stubGlobal('addEventListener', (type: string, listener: (event: object) => void) => {
    listeners[type] = listener;
  });
  vi.stubGlobal('caches', {
    open: async () => cache,
    match: async (request: Request | string) => {
      if (isRefusing) throw new Error('UnknownError');
      return cache.match(request);
    },
  });
  vi.stubGlobal('fetch', async () => {
    if (served === null) throw new TypeError('Failed to fetch');
    // A constructed `Response` has the type "default", and the worker keeps only "basic" ones.
    // Without this nothing would be cached.
    return Object.defineProperty(new Response(served), 'type', { value: 'basic' });
  });
  await import('./service-worker.ts');
});

beforeEach(() => {
  kept.clear();
  isRefusing = false;
});

/** What a page gets for an address; null where the network alone answers. */
async function ask(name: string): Promise<string | null> {
  const work: Promise<unknown>[] = [];
  const answers: Promise<Response>[] = [];
  listeners['fetch']!({
    request: new Request(root + name),
    waitUntil: (one: Promise<unknown>) => work.push(one),
    respondWith: (one: Promise<Response>) => answers.push(one),
  });
  const [answer] = answers;
  const text = answer ? (await answer).text() : null;
  // The worker writes to the cache after it has answered. Waiting here lets the next `ask` find
  // the entry, and a refused write does not fail the test.
  await Promise.allSettled(work);
  return text;
}

test.each([
  ['a file whose name tells what it holds', 'assets/engine-0123abcd.js', 'old'],
  ['a font of such a name', 'assets/Arimo-0123abcd.ttf', 'old'],
  ['a page', 'viewer/index.html?lang=ru', 'new'],
  ['a document of the same server', 'files/letter.docx', null],
])('%s is there without a network, once it was loaded', async (_what, name, next) => {
  served = 'old';
  await ask(name);
  served = 'new';
  // The hashed names still give "old" from the cache, while the page gives "new" from the network,
  // which also replaces its copy for the offline round below.
  expect(await ask(name)).toBe(next);
  served = null;
  expect(await ask(name)).toBe(next);
});

test('a device that keeps nothing gets all from the network', async () => {
  isRefusing = true;
  served = 'script';
  expect(await ask('assets/engine-0123abcd.js')).toBe('script');
  expect(await ask('fonts/AllFonts.js')).toBe('script');
});
