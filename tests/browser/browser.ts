import { type Browser, type BrowserContextOptions, chromium, type Page } from 'playwright-core';
import { afterAll, beforeAll, inject } from 'vitest';

/** A browser for the tests of one file; every page reports the errors that it raised. */
export function useBrowser(): {
  open(path: string, options?: BrowserContextOptions): Promise<{ page: Page; errors: string[] }>;
} {
  let browser: Browser;
  beforeAll(async () => {
    browser = await chromium.launch({ executablePath: process.env['CHROMIUM'] ?? '/usr/bin/chromium' });
  });
  afterAll(() => browser?.close());
  return {
    async open(path, options) {
      // What a service worker answers, no test could.
      const page = await browser.newPage({ serviceWorkers: 'block', ...options });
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
