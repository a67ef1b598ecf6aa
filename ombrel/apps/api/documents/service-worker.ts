// Keeps the editors' scripts and styles, so that an editor opens without asking the network again. Their addresses carry
// a hash of what they hold: a kept answer never grows old.

interface LifetimeEvent extends Event {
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
const hashedAddress = /\/assets\/[^/?]+-[\w-]{8}\.(?:js|css|wasm)$/;
/** Several builds' worth: what is older goes. */
const mostEntries = 400;

async function keep(request: Request, response: Response): Promise<void> {
  const cache = await scope.caches.open(cacheName);
  await cache.put(request, response);
  const keys = await cache.keys();
  await Promise.all(keys.slice(0, Math.max(0, keys.length - mostEntries)).map((key) => cache.delete(key)));
}

async function answer(event: RequestEvent): Promise<Response> {
  const kept = await scope.caches.match(event.request);
  if (kept) return kept;
  const response = await fetch(event.request);
  if (response.ok && response.type === 'basic') event.waitUntil(keep(event.request, response.clone()));
  return response;
}

scope.addEventListener('install', (event) => event.waitUntil(scope.skipWaiting()));
scope.addEventListener('activate', (event) => event.waitUntil(scope.clients.claim()));
scope.addEventListener('fetch', (event) => {
  const { method, url } = event.request;
  const { origin, pathname } = new URL(url);
  if (method === 'GET' && origin === location.origin && hashedAddress.test(pathname)) event.respondWith(answer(event));
});
