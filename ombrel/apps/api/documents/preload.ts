// Loads the editors' scripts and styles ahead of time, so that a later editor opens from the browser's cache.
import { registerServiceWorker } from './registerServiceWorker.ts';

interface EngineApi {
  kwe_loadFontsFromServer(): void;
}

interface EngineWindow extends Window {
  KweNotLoadAllScript?: boolean;
  Kwe?: { kwe_docs_api?: new (options: { 'id-view': string }) => EngineApi };
}

const editorsFolder = new URL('../../', location.href);
/** The text editor is opened most: its scripts run, the others only wait in the cache. */
const runPage = 'documenteditor/main/index.html';
const keptPages = ['spreadsheeteditor/main/index.html', 'presentationeditor/main/index.html'];

/** Gigabytes, roughly. Few browsers tell. */
const { deviceMemory = 4 } = navigator as { deviceMemory?: number };

interface PageFiles {
  modules: string[];
  others: string[];
}

/** The scripts and styles that a page of the editors names; none of a page that does not come now. */
async function filesOf(page: string): Promise<PageFiles> {
  const address = new URL(page, editorsFolder);
  const response = await fetch(address).catch(() => null);
  if (!response?.ok) return { modules: [], others: [] };
  const content = new DOMParser().parseFromString(await response.text(), 'text/html');
  const addresses = (selector: string, attribute: string): string[] =>
    [...content.querySelectorAll(selector)].map((element) => new URL(element.getAttribute(attribute)!, address).href);
  return {
    modules: addresses('link[rel="modulepreload"]', 'href'),
    others: [
      ...addresses('script[src]', 'src'),
      ...addresses('link[rel="stylesheet"]', 'href'),
      ...addresses('link[rel="preload"]', 'href'),
    ],
  };
}

const asked = new Set<string>();
let fetched: Promise<unknown> = Promise.resolve();

/** A script that comes as data would have the browser forget what it made of it when it ran: it comes by a link. */
const bringScript = (href: string): Promise<unknown> =>
  new Promise((done) => {
    const link = document.createElement('link');
    Object.assign(link, { rel: 'preload', as: 'script', crossOrigin: '', fetchPriority: 'low', href });
    link.onload = done;
    link.onerror = done;
    document.head.append(link);
  });
const bringData = async (address: string): Promise<unknown> =>
  (await fetch(address, { priority: 'low' })).arrayBuffer();

/** Brings a file into the browser's cache, behind those that were asked for before. */
function prefetch(address: string): void {
  if (asked.has(address)) return;
  asked.add(address);
  const bring = address.endsWith('.js') ? bringScript : bringData;
  // One that does not come now is loaded when it is needed.
  fetched = fetched.then(() => bring(address)).catch(() => undefined);
}

/** Whether the page that this one stands in has an editor. */
function isEditorThere(): boolean {
  try {
    return parent !== window && parent.document.querySelector('iframe[name="frameEditor"]') !== null;
  } catch {
    // A page of another origin.
    return false;
  }
}

/** What the page around this one, and the editors in it, have loaded of their own files by now: no documents. */
function filesThere(): string[] {
  const folders = ['assets', 'fonts', 'languages', 'ombrel'].map(
    (name) => new URL(`../../${name}/`, editorsFolder).href,
  );
  try {
    const frames = [...parent.document.querySelectorAll('iframe')].map(({ contentWindow }) => contentWindow);
    return [parent, ...frames]
      .flatMap((page) => page?.performance.getEntriesByType('resource').map(({ name }) => name) ?? [])
      .filter((address) => folders.some((folder) => address.startsWith(folder)));
  } catch {
    // A page of another origin.
    return [];
  }
}

const scope = window as EngineWindow;
scope.KweNotLoadAllScript = true;
const isFirstTime = !navigator.serviceWorker?.controller;
await registerServiceWorker();
const { modules, others } = await filesOf(runPage);
for (const address of others) prefetch(address);
// The engine's modules run without the page that belongs to them, where there is room for that and none has run them yet.
if (deviceMemory >= 8 && !isEditorThere())
  await Promise.allSettled(modules.map((address) => import(/* @vite-ignore */ address)));
else for (const address of modules) prefetch(address);
for (const page of keptPages) {
  const files = await filesOf(page);
  for (const address of [...files.modules, ...files.others]) prefetch(address);
}
// The service worker could not keep what came before it.
if (isFirstTime) for (const address of filesThere()) prefetch(address);
if (scope.Kwe?.kwe_docs_api) new scope.Kwe.kwe_docs_api({ 'id-view': 'editor_sdk' }).kwe_loadFontsFromServer();
