import type { Frame } from 'playwright-core';
import { expect, test } from 'vitest';
import { makePackage } from '#converter/package/testing/makePackage.ts';
import type { kwe_slides_api } from '#pravik/slide/api/kwe_slides_api.ts';
import { useBrowser } from './browser.ts';
import { presentation } from './packages.ts';
import { openAgain, openFile, useHost } from './viewer-host.ts';

const browser = useBrowser();
const host = useHost();

/** The notes that belong to the first slide. */
const notesOf = (frame: Frame): Promise<string | null> =>
  frame.evaluate(() => {
    const [slide] = (window as unknown as { editor: kwe_slides_api }).editor.presentation!.Slides;
    return slide!.notes?.cSld.spTree.map((drawing) => drawing.getContentText()).join('') ?? null;
  });

test('notes are typed below a slide that had none, taken back, and saved in the file', async () => {
  const { page, errors } = await browser.reopen('about:blank');
  await host.open(page);
  const frame = await openFile(page, 'Talk.pptx', makePackage(presentation));
  await frame.locator('#view').click();
  await frame.locator('[data-slot=notes] .btn').click();
  await frame.locator('.notes-pane').click();
  expect(await notesOf(frame)).toBe(null);
  await page.keyboard.type('Hello');
  // Letters wait for the font of notes.
  await expect.poll(() => notesOf(frame)).toBe('Hello');
  await page.keyboard.press('Control+Z');
  expect(await notesOf(frame)).toBe(null);
  await page.keyboard.press('Control+Y');
  expect(await notesOf(frame)).toBe('Hello');
  await page.keyboard.press('Control+Z');
  await page.keyboard.type('Greet all');
  await page.keyboard.press('Enter');
  await page.keyboard.type('twice');
  await page.keyboard.press('Home');
  await frame.locator('.notes-caret').waitFor();
  expect(await notesOf(await openAgain(page, 'Talk.pptx'))).toBe('Greet all twice');
  expect(errors).toEqual([]);
});
