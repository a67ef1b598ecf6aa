// Keeps the editors' scripts and styles, so that an editor opens without asking the network again. Their addresses carry
// a hash of what they hold: a kept answer never grows old. Pages, fonts and dictionaries keep their addresses: they come
// from the network, and what came last serves where there is none.

export interface LifetimeEvent extends Event {
  waitUntil(work: Promise<unknown>): void;
}

interface RequestEvent extends LifetimeEvent {
  readonly request: Request;
  respondWith(response: Promise<Response>): void;
}

interface WorkerScope {
  readonly caches: CacheStorage;
  readonly clients: { claim(): Promise<void> };
  skipWaiting(): Promise<void>;
  addEventListener(type: 'install' | 'activate', listener: (event: LifetimeEvent) => void): void;
  addEventListener(type: 'fetch', listener: (event: RequestEvent) => void): void;
}

const scope = globalThis as unknown as WorkerScope;
const cacheName = 'editor-scripts';
const hashedAddress = /\/assets\/[^/?]+-[\w-]{8}\.(?:js|css|wasm|ttf)$/;
/** Only files that are the same for everybody: other folders of this server may hold documents, or pages made for one person. */
const latestAddress =
  /^(?:(?:fonts|math-fonts|languages|pravik|viewer|ombrel\/apps\/(?:\w+\/main|api\/documents))\/|(?:themes|plugins)\.json$)/;
const latestName = 'editor-files';
const folder = new URL('./', location.href).pathname;
/** Three builds' worth: what is older goes. */
const mostEntries = 1200;

/** What comes by a link may ask otherwise than what comes as data, and gets the same. */
const whoeverAsks = { ignoreVary: true };

/** What is kept for an address. A device without room, or a private window, may refuse to look: then there is nothing. */
const find = (request: RequestInfo, options?: MultiCacheQueryOptions): Promise<Response | undefined> =>
  scope.caches.match(request, { ...whoeverAsks, ...options }).catch(() => undefined);

async function keep(request: Request, response: Response): Promise<void> {
  const cache = await scope.caches.open(cacheName);
  await cache.put(request, response);
  const keys = await cache.keys();
  await Promise.all(keys.slice(0, Math.max(0, keys.length - mostEntries)).map((key) => cache.delete(key)));
}

async function answer(event: RequestEvent): Promise<Response> {
  const kept = await find(event.request);
  if (kept) return kept;
  const response = await fetch(event.request);
  if (response.ok && response.type === 'basic') event.waitUntil(keep(event.request, response.clone()));
  return response;
}

const versionOf = ({ headers }: Response): string | null => headers.get('ETag') ?? headers.get('Last-Modified');

async function keepLatest(address: string, response: Response): Promise<void> {
  const cache = await scope.caches.open(latestName);
  const kept = await cache.match(address, whoeverAsks);
  const version = versionOf(response);
  if (kept && version && versionOf(kept) === version) await response.body?.cancel();
  else await cache.put(address, response);
}

/** The address is without what an editor is told by it: the page is the same for each document. */
async function answerWithLatest(event: RequestEvent, address: string): Promise<Response> {
  try {
    const response = await fetch(event.request);
    const isWhole = response.status === 200 && response.type === 'basic' && !response.redirected;
    if (isWhole) event.waitUntil(keepLatest(address, response.clone()));
    return response;
  } catch (error) {
    const kept = await find(address, { cacheName: latestName });
    if (kept) return kept;
    throw error;
  }
}

scope.addEventListener('install', (event) => event.waitUntil(scope.skipWaiting()));
scope.addEventListener('activate', (event) => event.waitUntil(scope.clients.claim()));
scope.addEventListener('fetch', (event) => {
  const { method, url } = event.request;
  const { origin, pathname } = new URL(url);
  if (method !== 'GET' || origin !== location.origin) return;
  if (hashedAddress.test(pathname)) event.respondWith(answer(event));
  else if (pathname.startsWith(folder) && latestAddress.test(pathname.slice(folder.length)))
    event.respondWith(answerWithLatest(event, origin + pathname));
});
