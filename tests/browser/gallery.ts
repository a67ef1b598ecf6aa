import type { Page } from 'playwright-core';
import { beforeAll, expect, inject } from 'vitest';
import { useBrowser } from './browser.ts';

/** The page that draws the boards, one after the other: it has most of the program to load. */
export function useGallery(query = ''): (board: string) => Promise<Page> {
  const browser = useBrowser();
  let gallery: Awaited<ReturnType<typeof browser.open>>;
  const addressOf = (board: string): string =>
    new URL(`tests/pages/gallery.html${query}#${board}`, inject('sources')).href;
  beforeAll(async () => {
    gallery = await browser.open('about:blank');
    await gallery.page.goto(addressOf('none'), { timeout: 0 });
  });
  return async (board) => {
    const { page, errors } = gallery;
    errors.length = 0;
    await page.goto(addressOf(board));
    await page.waitForSelector(`[data-done=${board}]`);
    expect(errors).toEqual([]);
    return page;
  };
}
