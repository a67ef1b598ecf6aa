// Loads the editors' scripts and styles ahead of time, so that a later editor opens from the browser's cache.
import { registerServiceWorker } from './registerServiceWorker.ts';

const editorsFolder = new URL('../../', location.href);
/** The text editor is opened most: its scripts run, the others only wait in the cache. */
const runPage = 'documenteditor/main/index.html';
const keptPages = [
  'documenteditor/main/index.first.html',
  'spreadsheeteditor/main/index.html',
  'presentationeditor/main/index.html',
];
const pdfPage = 'documenteditor/main/index.pdf.html';
/** What most texts, bullets and equations are set in. A document without its fonts has other lines, and may lack letters. */
const usualFonts = [
  'Tinos-Regular',
  'Tinos-Bold',
  'Arimo-Regular',
  'Arimo-Bold',
  'Carlito-Regular',
  'Carlito-Bold',
  'NotoSansSymbols2-Regular',
  'STIXTwoMath-Regular',
].map((name) => new URL(`../../fonts/${name}.ttf`, editorsFolder).href);

/** Gigabytes, roughly. Few browsers tell. */
const { deviceMemory = 4 } = navigator as { deviceMemory?: number };

/** What the browser says of the network; some say nothing. */
interface Connection {
  readonly type?: string;
  readonly saveData?: boolean;
}
const { connection } = navigator as { connection?: Connection };

const asked = new Set<string>();

interface PageFiles {
  modules: string[];
  others: string[];
}

/** The scripts and styles that a page of the editors names; none of a page that does not come now. */
async function filesOf(page: string): Promise<PageFiles> {
  const address = new URL(page, editorsFolder);
  asked.add(address.href);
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

/** The build names in this page what workers load, and what pages load at any time. */
const listedFiles = (id: string): string[] =>
  [...(document.querySelector<HTMLTemplateElement>(`template#${id}`)?.content.querySelectorAll('link') ?? [])].map(
    (link) => new URL(link.getAttribute('href')!, location.href).href,
  );

/** Nobody has asked for any of this: it goes on when nobody waits for something else. */
async function untilQuiet(): Promise<void> {
  try {
    await (parent as { APP?: { untilQuiet?(): Promise<void> } }).APP?.untilQuiet?.();
  } catch {
    // A page of another origin.
  }
}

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
  fetched = fetched
    .then(untilQuiet)
    .then(() => bring(address))
    .catch(() => undefined);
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

/** The pages' own files, by their places in the folder of all: no documents. */
const ownFile = /^(?:(?:assets|fonts|languages|ombrel|viewer)\/|(?:themes|plugins)\.json$)/;

/** What the page around this one, and the editors in it, have loaded of them by now. */
function filesThere(): string[] {
  const root = new URL('../../', editorsFolder).href;
  try {
    const frames = [...parent.document.querySelectorAll('iframe')].map(({ contentWindow }) => contentWindow);
    return [parent, ...frames]
      .flatMap((page) => page?.performance.getEntries() ?? [])
      .map(({ name }) => name.replace(/[?#].*/, ''))
      .filter((address) => address.startsWith(root) && ownFile.test(address.slice(root.length)));
  } catch {
    // A page of another origin.
    return [];
  }
}

/** The build lists them by their places in the folder of all. */
declare const translationFiles: readonly string[];

/** What all editors say in the language of those that are there. */
function translationsToKeep(): string[] {
  const nameOf = (address: string): string | undefined => /\/locale\/([^/]+)$/.exec(address)?.[1];
  const names = new Set(filesThere().map(nameOf));
  return translationFiles
    .filter((file) => names.has(nameOf(file)))
    .map((file) => new URL(`../../${file}`, editorsFolder).href);
}

async function keepPage(page: string): Promise<void> {
  const { modules, others } = await filesOf(page);
  for (const address of [...modules, ...others]) prefetch(address);
}

Object.assign(window, { KweNotLoadAllScript: true });
async function keepFiles(): Promise<void> {
  const isFirstTime = !navigator.serviceWorker?.controller;
  await registerServiceWorker();
  // What came through the service worker is kept.
  if (!isFirstTime) for (const address of filesThere()) asked.add(address);
  const { modules, others } = await filesOf(runPage);
  for (const address of others) prefetch(address);
  // The engine's modules run without the page that belongs to them, where there is room for that and none has run them yet.
  if (deviceMemory >= 8 && !isEditorThere())
    for (const address of modules) {
      await untilQuiet();
      await import(/* @vite-ignore */ address).catch(() => undefined);
      await new Promise((resolve) => setTimeout(resolve));
    }
  else for (const address of modules) prefetch(address);
  for (const page of keptPages) await keepPage(page);
  for (const address of translationsToKeep()) prefetch(address);
  // Without a network, people go on to look for dialogs and lists that they have not opened before.
  if (!connection?.saveData) for (const address of listedFiles('parts')) prefetch(address);
  // The service worker could not keep what came before it.
  if (isFirstTime) for (const address of [...filesThere(), ...listedFiles('converter')]) prefetch(address);
  // Some megabytes that many never need: a phone gets them where they cost nothing, or else when its owner comes again.
  if (connection ? !connection.saveData && connection.type !== 'cellular' : !isFirstTime) {
    await keepPage(pdfPage);
    for (const address of [...listedFiles('pdf-library'), ...usualFonts]) prefetch(address);
  }
}
/** Milliseconds after which browsers complain of files that a page has asked for and doesn't use itself. */
const checkTime = 4000;
addEventListener('load', () => setTimeout(() => void keepFiles(), checkTime), { once: true });
