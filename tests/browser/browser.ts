import {
  type Browser,
  type BrowserContext,
  type BrowserContextOptions,
  type CDPSession,
  chromium,
  type Page,
} from 'playwright-core';
import { afterAll, afterEach, beforeAll, beforeEach, inject } from 'vitest';

/** Milliseconds. On a busy machine, what is waited for comes late. */
const patience = 90_000;

/** How many times slower pages work than the machine could: what holds on a quick machine alone fails then. */
const slowness = Number(process.env['PAGE_SLOWNESS'] ?? 1);

/** Runs before a page that may keep editors waiting for documents, as on a device with much memory. */
export const giveRoom = (): void => void Object.defineProperty(Navigator.prototype, 'deviceMemory', { value: 8 });

/** Keeps a file from a page until the answer is called, as a slow connection does. */
export async function holdBack(page: Page, file: string): Promise<() => void> {
  let release!: () => void;
  const released = new Promise<void>((resolve) => (release = resolve));
  await page.route(file, async (route) => {
    await released;
    await route.continue();
  });
  return release;
}

const sessions = new WeakMap<Page, CDPSession[]>();

/** The browser's own tools for a page. They end with the test: a screen that it has changed would stay so for the next one. */
export async function devtoolsOf(page: Page): Promise<CDPSession> {
  const session = await page.context().newCDPSession(page);
  sessions.set(page, [...(sessions.get(page) ?? []), session]);
  return session;
}

/** Empties a page: it forgets its document, and what it kept on the device. */
async function empty(page: Page): Promise<void> {
  if (page.url() === 'about:blank') return;
  for (const event of ['dialog', 'request']) page.removeAllListeners(event);
  await page.unrouteAll({ behavior: 'ignoreErrors' });
  await page.goto('about:blank');
  // What it opened beside itself would stay in front of it.
  const others = page
    .context()
    .pages()
    .filter((other) => other !== page);
  await Promise.all(others.map((other) => other.close()));
  const devtools = await devtoolsOf(page);
  const { origin } = new URL(inject('address'));
  await devtools.send('Storage.clearDataForOrigin', { origin, storageTypes: 'all' });
  for (const session of sessions.get(page)!) await session.detach();
  sessions.delete(page);
}

interface Opened {
  page: Page;
  errors: string[];
}

interface Kept extends Opened {
  /** What its context was made with. */
  made: string;
  isUsed: boolean;
}

/** One for all files that a process tests, with pages that go from test to test: what they have loaded is at hand. */
let browser: Browser;
let kept: Kept[] = [];

const keptWith = (context: BrowserContext): Kept | undefined => kept.find(({ page }) => page.context() === context);

/** Ends what has been opened, apart from some contexts. */
async function endOthers(left: readonly BrowserContext[] = []): Promise<void> {
  kept = kept.filter(({ page }) => !page.isClosed());
  const ended = browser.contexts().filter((context) => !left.includes(context));
  await Promise.all(
    ended.map(async (context) => {
      const one = keptWith(context);
      if (!one) return context.close();
      if (one.isUsed) await empty(one.page);
      one.isUsed = false;
    }),
  );
}

/** What pages have written into their consoles. */
const consoles = new WeakMap<Page, string[]>();

/** Whether the browser paints it, and how far an editor is. */
async function stateOfPage(): Promise<string> {
  const painted = new Promise((resolve) => requestAnimationFrame(() => resolve('painted')));
  const late = new Promise((resolve) => setTimeout(() => resolve('not painted'), 3000));
  const { editor } = window as { editor?: { isDocumentLoadComplete?: boolean } };
  const documentState = editor ? `, document ${editor.isDocumentLoadComplete ? 'there' : 'not there'}` : '';
  return `${document.visibilityState}, ${await Promise.race([painted, late])}${documentState}`;
}

/** Writes down what a person would see when a test has failed, and what the pages said last. */
async function tellPages(): Promise<void> {
  for (const page of browser.contexts().flatMap((context) => context.pages())) {
    const seen = page.frames().map(async (frame) => {
      const text = await frame.locator('body').innerText({ timeout: 5000 }).catch(String);
      const state = await frame.evaluate(stateOfPage).catch(String);
      return `${frame.url()} (${state})\n${text.slice(0, 500)}`;
    });
    console.error([...(await Promise.all(seen)), ...(consoles.get(page) ?? []).slice(-20)].join('\n'));
  }
}

/** A browser for the tests of one file; every page reports the errors that it raised. */
export function useBrowser(): {
  /** A page that goes with its test. */
  open(path: string, options?: BrowserContextOptions): Promise<Opened>;
  /**
   * A page that tests have one after another. Each finds it as new, but what the one before has loaded is at hand. Not for
   * tests that run something before the page's own scripts.
   */
  reopen(path: string, options?: BrowserContextOptions): Promise<Opened>;
} {
  beforeAll(async () => {
    if (browser?.isConnected()) return;
    browser = await chromium.launch({ executablePath: process.env['CHROMIUM'] ?? '/usr/bin/chromium' });
  });
  afterAll(() => endOthers());
  // What was opened before the tests is for all of them.
  let shared: BrowserContext[] = [];
  beforeEach(() => {
    shared = browser.contexts().filter((context) => keptWith(context)?.isUsed !== false);
  });
  // Documents that nobody looks at any more would take the processor and the memory from the next ones.
  afterEach(async ({ task }) => {
    // What went wrong in one test is no matter of the next.
    if (task.result?.state === 'fail') {
      await tellPages();
      kept = [];
    }
    await endOthers(shared);
  });

  async function make(options?: BrowserContextOptions): Promise<Opened> {
    // What a service worker answers, no test could; and what moves while people wait takes the processor from the tests.
    const page = await browser.newPage({ serviceWorkers: 'block', reducedMotion: 'reduce', ...options });
    page.context().setDefaultTimeout(patience);
    if (slowness > 1) {
      const devtools = await page.context().newCDPSession(page);
      await devtools.send('Emulation.setCPUThrottlingRate', { rate: slowness });
    }
    // Editors that wait for a next document would take the processor from the tests beside this one.
    const noRoom = { value: 1, configurable: true };
    await page.addInitScript((memory) => Object.defineProperty(Navigator.prototype, 'deviceMemory', memory), noRoom);
    const errors: string[] = [];
    page.on('pageerror', (error) => errors.push(String(error)));
    const lines: string[] = [];
    consoles.set(page, lines);
    page.on('console', (message) => {
      // Editors load ahead what their document may need.
      if (!message.text().includes('was preloaded using link preload')) lines.push(message.text());
      if (message.type() === 'error') errors.push(message.text());
    });
    return { page, errors };
  }
  const come = async (opened: Opened, path: string): Promise<Opened> => {
    await opened.page.goto(new URL(path, inject('address')).href);
    return opened;
  };
  return {
    open: async (path, options) => come(await make(options), path),
    async reopen(path, { viewport = { width: 1280, height: 720 }, ...options } = {}) {
      const made = JSON.stringify(options);
      let opened = kept.find((one) => one.made === made && !one.isUsed);
      if (!opened) kept.push((opened = { ...(await make({ ...options, viewport })), made, isUsed: true }));
      opened.isUsed = true;
      opened.errors.length = 0;
      if (viewport) await opened.page.setViewportSize(viewport);
      return come(opened, path);
    },
  };
}
