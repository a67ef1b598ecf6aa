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

/** Brings a file into the browser's cache, behind those that were asked for before. Links for that work in some browsers. */
function prefetch(address: string): void {
  if (asked.has(address)) return;
  asked.add(address);
  const bring = async (): Promise<unknown> => (await fetch(address, { priority: 'low' })).arrayBuffer();
  // One that does not come now is loaded when it is needed.
  fetched = fetched.then(bring).catch(() => undefined);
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

const serviceWorker = registerServiceWorker();
const scope = window as EngineWindow;
scope.KweNotLoadAllScript = true;
const { modules, others } = await filesOf(runPage);
await serviceWorker;
for (const address of others) prefetch(address);
// The engine's modules run without the page that belongs to them, where there is room for that and none has run them yet.
if (deviceMemory >= 8 && !isEditorThere())
  await Promise.allSettled(modules.map((address) => import(/* @vite-ignore */ address)));
else for (const address of modules) prefetch(address);
for (const page of keptPages) {
  const files = await filesOf(page);
  for (const address of [...files.modules, ...files.others]) prefetch(address);
}
if (scope.Kwe?.kwe_docs_api) new scope.Kwe.kwe_docs_api({ 'id-view': 'editor_sdk' }).kwe_loadFontsFromServer();
