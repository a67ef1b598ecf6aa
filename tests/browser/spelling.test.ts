/*
 * Types misspelled words into a letter and checks which get marked, what their menu offers, and
 * what happens while the dictionary is late or can't be had. Each test opens a blank page, picks
 * the letter and types over its whole text; the marks are then read from the spell checker of the
 * first paragraph. Marks come some time after the typing, so they are polled. Listeners and routes
 * have to be in place before the letter is opened, or the first requests would slip past them.
 */
import type { Frame, Page } from 'playwright-core';
import { expect, inject, test } from 'vitest';
import { makePackage } from '#converter/package/testing/makePackage.ts';
import type { kwe_docs_api } from '#pravik/word/api/kwe_docs_api.ts';
import type { Paragraph } from '#pravik/word/paragraph/Paragraph.ts';
import { useBrowser } from './browser.ts';
import { cursorBox, selectedText } from './editors.ts';
import { letter } from './packages.ts';
import { pickFile } from './pickedFile.ts';

// Misspelled words are marked, and mended from the menu; nobody else is asked about them.

const browser = useBrowser();
type Editor = { editor: kwe_docs_api };

const openLetter = (page: Page): Promise<Frame> => pickFile(page, 'Letter.docx', makePackage(letter));

/**
 * Blanks at the end are cut off, so the one that is typed to finish a word needn't stand in the
 * expected texts.
 */
const textOf = (frame: Frame): Promise<string> =>
  frame.evaluate(() => (window as unknown as Editor).editor.logicDocument!.GetText().trimEnd());
const marked = (frame: Frame): Promise<string[]> =>
  frame.evaluate(() => {
    // The first paragraph is enough, since the tests type over the whole text without starting a
    // second one.
    const [first] = (window as unknown as Editor).editor.logicDocument!.Content as Paragraph[];
    const { Elements } = first!.GetSpellChecker();
    return Elements.filter(({ StartMark }) => StartMark.isMisspelled()).map(({ Word }) => Word);
  });

/**
 * Half the height of the cursor leads into the line of text, so the click meets the word at the
 * cursor.
 */
async function openMenuAtCursor(page: Page, frame: Frame): Promise<void> {
  const { x, y, height } = await cursorBox(frame);
  await page.mouse.click(x, y + height / 2, { button: 'right' });
}

test('a wrong word is marked once it is written, and put right, passed over or learnt from its menu', async () => {
  const { page, errors } = await browser.open('about:blank');
  const asked: string[] = [];
  page.on('request', (request) => asked.push(request.url()));
  let frame = await openLetter(page);
  await page.keyboard.press('Control+A');
  await page.keyboard.type('Zorbly is recieved and wrold');
  // The last word isn't marked while the cursor still stands at its end; the blank typed next
  // finishes it.
  await expect.poll(() => marked(frame)).toEqual(['Zorbly', 'recieved']);
  await page.keyboard.type(' ');
  await expect.poll(() => marked(frame)).toEqual(['Zorbly', 'recieved', 'wrold']);

  // Starts behind the blank: the first step passes it, the next two pass d and l, so the cursor
  // stands inside wrold.
  const openMenuOfLastWord = async (): Promise<void> => {
    for (let step = 0; step < 3; step++) await page.keyboard.press('ArrowLeft');
    await openMenuAtCursor(page, frame);
  };
  await openMenuOfLastWord();
  await frame.getByRole('menuitem', { name: 'world', exact: true }).click();
  await expect.poll(() => textOf(frame)).toBe('Zorbly is recieved and world');
  await page.keyboard.press('Control+Z');
  await page.keyboard.press('End');
  await expect.poll(() => marked(frame)).toEqual(['Zorbly', 'recieved', 'wrold']);
  await openMenuOfLastWord();
  await frame.getByRole('menuitem', { name: 'Ignore all' }).click();
  await expect.poll(() => marked(frame)).toEqual(['Zorbly', 'recieved']);
  await page.keyboard.press('Control+Home');
  await openMenuAtCursor(page, frame);
  await frame.getByRole('menuitem', { name: 'Add to dictionary' }).click();
  await expect.poll(() => marked(frame)).toEqual(['recieved']);
  // Of a selected word, nothing stays selected that the next letter would take away.
  for (let step = 0; step < 12; step++) await page.keyboard.press('ArrowRight');
  // Twelve steps from the start pass the ten characters of "Zorbly is " and two letters more, so
  // the double click falls inside recieved.
  const { x, y, height } = await cursorBox(frame);
  await page.mouse.dblclick(x, y + height / 2);
  await expect.poll(() => selectedText(frame)).toMatch(/^recieved/);
  await page.mouse.click(x, y + height / 2, { button: 'right' });
  await frame.getByRole('menuitem', { name: 'received', exact: true }).click();
  await page.keyboard.type('!');
  await expect.poll(() => textOf(frame)).toBe('Zorbly is received! and wrold');

  const origin = new URL(inject('address')).origin;
  // Blob and data addresses are made within the page and ask no server; whatever else lies outside
  // the test server's origin counts as a stranger.
  const strangers = asked.filter((url) => !url.startsWith(origin) && !/^(?:blob|data):/.test(url));
  expect(strangers).toEqual([]);

  // The letter is opened anew in the same page: the learnt Zorbly stays unmarked, while wrold,
  // which was ignored in the earlier document, is marked again.
  frame = await openLetter(page);
  await page.keyboard.press('Control+A');
  await page.keyboard.type('Zorbly wrold ');
  await expect.poll(() => marked(frame)).toEqual(['wrold']);
  await frame.getByRole('tab', { name: 'Review' }).click();
  await frame.getByRole('button', { name: 'Spelling' }).click();
  await expect.poll(() => marked(frame)).toEqual([]);
  await frame.getByRole('button', { name: 'Word Count', exact: true }).click();
  // Both words count although one is unknown. The pattern wants a blank behind the 2, so 20
  // wouldn't pass.
  await expect.poll(() => frame.locator('.statistics-dialog .statistics').innerText()).toMatch(/Words\s+2\s/);
  expect(errors).toEqual([]);
});

test('an open menu gains what is meant by the word with the cursor once the dictionary has come', async () => {
  const { page, errors } = await browser.open('about:blank');
  // The promise hands its resolver out, so the test decides when the dictionary may come. The
  // executor runs at once, so the empty function is replaced before anybody calls it.
  let arrive = (): void => undefined;
  const arrival = new Promise<void>((resolve) => {
    arrive = resolve;
  });
  await page.route('**/languages/*.zip', async (route) => {
    await arrival;
    await route.continue();
  });
  const frame = await openLetter(page);
  await page.keyboard.press('Control+A');
  await page.keyboard.type('wrold');
  await openMenuAtCursor(page, frame);
  // This entry needs no dictionary, so it shows that the menu is open. Without that wait, the
  // missing "Ignore all" would prove nothing.
  await frame.getByRole('menuitem', { name: 'Select all' }).waitFor();
  expect(await frame.getByRole('menuitem', { name: 'Ignore all' }).isVisible()).toBe(false);
  arrive();
  await frame.getByRole('menuitem', { name: 'Ignore all' }).waitFor();
  await frame.getByRole('menuitem', { name: 'world', exact: true }).click();
  await expect.poll(() => textOf(frame)).toBe('world');
  expect(errors).toEqual([]);
});

test('without its dictionary typing goes on, and the person is told once', async () => {
  const { page } = await browser.open('about:blank');
  await page.route('**/languages/*.zip', (route) => route.abort());
  const frame = await openLetter(page);
  const notice = frame.getByText('The spelling is not checked');
  await notice.waitFor();
  await page.keyboard.press('Control+A');
  await page.keyboard.type('Wrold goes on');
  expect(await textOf(frame)).toBe('Wrold goes on');
  // Counted after the typing, so a second notice brought by the new words would fail here.
  expect([await notice.count(), await marked(frame)]).toEqual([1, []]);
});
