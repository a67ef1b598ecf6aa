import { type Browser, type BrowserContext, type BrowserContextOptions, chromium, type Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, beforeEach, inject } from 'vitest';

/** Runs before a page that may keep editors waiting for documents, as on a device with much memory. */
export const giveRoom = (): void => void Object.defineProperty(Navigator.prototype, 'deviceMemory', { value: 8 });

/** Empties a page: it forgets its document, and what it kept on the device. */
async function empty(page: Page): Promise<void> {
  if (page.url() === 'about:blank') return;
  await page.unrouteAll({ behavior: 'ignoreErrors' });
  await page.goto('about:blank');
  const devtools = await page.context().newCDPSession(page);
  const { origin } = new URL(inject('address'));
  await devtools.send('Storage.clearDataForOrigin', { origin, storageTypes: 'all' });
  await devtools.detach();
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

/** A browser for the tests of one file; every page reports the errors that it raised. */
export function useBrowser(): {
  /** A page that goes with its test. */
  open(path: string, options?: BrowserContextOptions): Promise<Opened>;
  /**
   * A page that the tests of the file have one after another. Each finds it as new, but what the one before has loaded
   * is at hand. Not for tests that run something before the page's own scripts.
   */
  reopen(path: string, options?: BrowserContextOptions): Promise<Opened>;
} {
  let browser: Browser;
  beforeAll(async () => {
    browser = await chromium.launch({ executablePath: process.env['CHROMIUM'] ?? '/usr/bin/chromium' });
  });
  afterAll(() => browser?.close());
  let kept: Kept[] = [];
  const keptWith = (context: BrowserContext): Kept | undefined => kept.find(({ page }) => page.context() === context);
  // What was opened before the tests is for all of them.
  let shared: BrowserContext[] = [];
  beforeEach(() => {
    shared = browser.contexts().filter((context) => keptWith(context)?.isUsed !== false);
  });
  // Documents that nobody looks at any more would take the processor and the memory from the next ones.
  afterEach(async ({ task }) => {
    // What went wrong in one test is no matter of the next.
    kept = task.result?.state === 'fail' ? [] : kept.filter(({ page }) => !page.isClosed());
    const left = browser.contexts().filter((context) => !shared.includes(context));
    await Promise.all(
      left.map(async (context) => {
        const one = keptWith(context);
        if (!one) return context.close();
        await empty(one.page);
        one.isUsed = false;
      }),
    );
  });

  async function make(options?: BrowserContextOptions): Promise<Opened> {
    // What a service worker answers, no test could; and what moves while people wait takes the processor from the tests.
    const page = await browser.newPage({ serviceWorkers: 'block', reducedMotion: 'reduce', ...options });
    // Editors that wait for a next document would take the processor from the tests beside this one.
    const noRoom = { value: 1, configurable: true };
    await page.addInitScript((memory) => Object.defineProperty(Navigator.prototype, 'deviceMemory', memory), noRoom);
    const errors: string[] = [];
    page.on('pageerror', (error) => errors.push(String(error)));
    page.on('console', (message) => message.type() === 'error' && errors.push(message.text()));
    return { page, errors };
  }
  const come = async (opened: Opened, path: string): Promise<Opened> => {
    await opened.page.goto(new URL(path, inject('address')).href);
    return opened;
  };
  return {
    open: async (path, options) => come(await make(options), path),
    async reopen(path, options) {
      const made = JSON.stringify(options ?? {});
      let opened = kept.find((one) => one.made === made && !one.isUsed);
      if (!opened) kept.push((opened = { ...(await make(options)), made, isUsed: true }));
      opened.isUsed = true;
      opened.errors.length = 0;
      await opened.page.setViewportSize(options?.viewport ?? { width: 1280, height: 720 });
      return come(opened, path);
    },
  };
}
