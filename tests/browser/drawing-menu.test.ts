/*
 * Plays one scene on a phone: two floating boxes are selected with the finger, saved as a picture,
 * aligned and grouped. Places are given in millimetres on the page and turned into screen points
 * for each touch. The results are read from the downloaded file and from the engine's list of
 * drawings.
 */
import { readFileSync } from 'node:fs';
import type { Frame } from 'playwright-core';
import { expect, test } from 'vitest';
import { makeDocx } from '#converter/docx/testing/makeDocx.ts';
import type { kwe_docs_api } from '#pravik/word/api/kwe_docs_api.ts';
import { useBrowser } from './browser.ts';
import { placeOnPage } from './editors.ts';
import { floatingBox } from './packages.ts';
import { openOnPhone, type Phone, wait } from './phone.ts';
import { useHost } from './viewer-host.ts';

// What fingers do with selected drawings by their menu.

const browser = useBrowser();
const host = useHost();

type Editor = { editor: kwe_docs_api };

const document = makeDocx({
  body: `<w:p>${floatingBox(1, 30, 60)}${floatingBox(2, 100, 80)}<w:r><w:t>text</w:t></w:r></w:p>`,
});

const drawings = (frame: Frame): Promise<string[]> =>
  frame.evaluate(() => {
    const found = (window as unknown as Editor).editor.logicDocument!.GetAllDrawingObjects();
    return found.map(({ X, Y, Extent: { W, H } }) => [X, Y, W, H].map(Math.round).join());
  });

/**
 * Serves both as the time a finger is held down and as the pause after a touch.
 */
const long = 700;

async function tapOn({ frame, fingers }: Phone, text: string): Promise<void> {
  const item = await frame.locator(`text="${text}"`).filter({ visible: true }).first().boundingBox();
  await fingers.tap([item!.x + item!.width / 2, item!.y + item!.height / 2]);
  await wait(long);
}

test('the menu of two selected boxes saves them as a picture, brings them into line and makes a group of them', async () => {
  const phone = await openOnPhone(browser, host, 'Boxes.docx', document);
  const { frame, fingers, errors } = phone;
  const hold = async (x: number, y: number): Promise<void> => {
    await fingers.send('touchStart', await placeOnPage(frame, x, y));
    await wait(long);
    await fingers.send('touchEnd');
    await wait(long);
  };
  await fingers.tap(await placeOnPage(frame, 45, 70));
  await wait(long);
  await hold(115, 90);
  await hold(45, 70);
  await tapOn(phone, '…');
  // The wait for the download starts before the tap, or the event could be missed.
  const [download] = await Promise.all([phone.page.waitForEvent('download'), tapOn(phone, 'Save as picture…')]);
  // A PNG has its width at byte 16 and its height at byte 20.
  const picture = readFileSync(await download.path());
  // The boxes take 100 by 40 mm of the page.
  expect(picture.readUInt32BE(16) / picture.readUInt32BE(20)).toBeCloseTo(2.5, 1);
  for (const way of [['Align', 'Top'], ['Group']]) {
    await hold(45, 70);
    for (const text of ['…', 'Arrange', ...way]) await tapOn(phone, text);
  }
  // One drawing is left. Aligning moved the second box from 80 up to 60, so the group spans 30 to
  // 130 and is 20 high; unaligned it would be 40.
  expect(await drawings(frame)).toEqual(['30,60,100,20']);
  expect(errors).toEqual([]);
});
