import { type Browser, type BrowserContext, type BrowserContextOptions, chromium, type Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, beforeEach, inject } from 'vitest';

/** Runs before a page that may keep editors waiting for documents, as on a device with much memory. */
export const giveRoom = (): void => void Object.defineProperty(Navigator.prototype, 'deviceMemory', { value: 8 });

/** A browser for the tests of one file; every page reports the errors that it raised, and goes with its test. */
export function useBrowser(): {
  open(path: string, options?: BrowserContextOptions): Promise<{ page: Page; errors: string[] }>;
} {
  let browser: Browser;
  beforeAll(async () => {
    browser = await chromium.launch({ executablePath: process.env['CHROMIUM'] ?? '/usr/bin/chromium' });
  });
  afterAll(() => browser?.close());
  let shared: BrowserContext[] = [];
  beforeEach(() => {
    shared = browser.contexts();
  });
  // Documents that nobody looks at any more would take the processor and the memory from the next ones.
  afterEach(async () => {
    const left = browser.contexts().filter((context) => !shared.includes(context));
    await Promise.all(left.map((context) => context.close()));
  });
  return {
    async open(path, options) {
      // What a service worker answers, no test could; and what moves while people wait takes the processor from the tests.
      const page = await browser.newPage({ serviceWorkers: 'block', reducedMotion: 'reduce', ...options });
      // Editors that wait for a next document would take the processor from the tests beside this one.
      const noRoom = { value: 1, configurable: true };
      await page.addInitScript((memory) => Object.defineProperty(Navigator.prototype, 'deviceMemory', memory), noRoom);
      const errors: string[] = [];
      page.on('pageerror', (error) => errors.push(String(error)));
      page.on('console', (message) => message.type() === 'error' && errors.push(message.text()));
      await page.goto(new URL(path, inject('address')).href);
      return { page, errors };
    },
  };
}
