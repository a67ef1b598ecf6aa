import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, inject, test } from 'vitest';
import { useBrowser } from './browser.ts';

const browser = useBrowser();
const folder = join(import.meta.dirname, 'references');

/** The share of pixels that differ visibly between two pictures of the same size; 1 for pictures of different sizes. */
const difference = (page: Page, first: Buffer, second: Buffer): Promise<number> =>
  page.evaluate(
    async (sources) => {
      const [one, two] = await Promise.all(
        sources.map(async (source) => {
          const image = await createImageBitmap(await (await fetch(`data:image/png;base64,${source}`)).blob());
          const context = new OffscreenCanvas(image.width, image.height).getContext('2d')!;
          context.drawImage(image, 0, 0);
          return context.getImageData(0, 0, image.width, image.height);
        }),
      );
      if (one!.width !== two!.width || one!.height !== two!.height) return 1;
      let different = 0;
      for (let i = 0; i < one!.data.length; i += 4) {
        const distance = [0, 1, 2].reduce((sum, c) => sum + Math.abs(one!.data[i + c]! - two!.data[i + c]!), 0);
        if (distance > 90) different++;
      }
      return different / (one!.data.length / 4);
    },
    [first.toString('base64'), second.toString('base64')],
  );

// A board that changed on purpose: look at it, then delete its reference, and the next run keeps the new one.
test.each(['shapes', 'fills', 'lines'])('the board of %s looks as it was approved', async (board) => {
  const { page, errors } = await browser.open(
    new URL(`tests/pages/gallery.html?board=${board}`, inject('sources')).href,
  );
  await page.waitForSelector('[data-done]');
  expect(errors).toEqual([]);
  const picture = await page.locator('canvas').screenshot();
  const reference = join(folder, `${board}.png`);
  if (!existsSync(reference)) writeFileSync(reference, picture);
  expect(await difference(page, picture, readFileSync(reference))).toBeLessThan(0.003);
  await page.close();
});
