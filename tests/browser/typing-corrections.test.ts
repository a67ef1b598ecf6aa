/*
 * Drives the editors in a browser and reads the document back, to check what automatic corrections
 * make of typed text. Two tests type into a letter, one by key presses and one by composing words
 * as a phone's keyboard does; the third types addresses into cells. Each first opens a file and
 * selects where to type, then types, then compares. The text is mostly polled, since corrections
 * may arrive after the last key, and each test ends by checking that the page collected no errors.
 */
import type { Frame, Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { makePackage } from '#converter/package/testing/makePackage.ts';
import type { kwe_spreadsheet_api } from '#pravik/cell/api/kwe_spreadsheet_api.ts';
import type { kwe_docs_api } from '#pravik/word/api/kwe_docs_api.ts';
import { devtoolsOf, useBrowser } from './browser.ts';
import { letter, spreadsheet } from './packages.ts';
import { pickFile } from './pickedFile.ts';

// Quotes, dashes and lists come by themselves while somebody types, on a desktop and on a phone.

const browser = useBrowser();
type Editor = { editor: kwe_docs_api };

const androidPhone =
  'Mozilla/5.0 (Linux; Android 15; Phone) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/156.0.0.0 Mobile Safari/537.36';

const openLetter = (page: Page): Promise<Frame> => pickFile(page, 'Letter.docx', makePackage(letter));

/**
 * Trailing white space is cut off, so a space typed last doesn't show in what the tests compare.
 */
const textOf = (frame: Frame): Promise<string> =>
  frame.evaluate(() => (window as unknown as Editor).editor.logicDocument!.GetText().trimEnd());
/** The text that the keyboard knows. */
const fieldOf = (frame: Frame): Promise<string> =>
  frame.evaluate(() => {
    // The field may be a form control with a value or a plain element with text, so both are read.
    // Only the start is trimmed: a space too many at the end would show.
    const area = document.querySelector<HTMLElement>('#area_id')!;
    return ('value' in area ? String(area.value) : area.textContent!).trimStart();
  });

test('by key presses; undo takes back one correction after the other, and choices are kept', async () => {
  const { page, errors } = await browser.reopen('about:blank');
  let frame = await openLetter(page);
  // With everything selected, the first key replaces the letter's text, so the expected strings
  // are the whole document.
  await page.keyboard.press('Control+A');
  await page.keyboard.type('"well," she said -- 1');
  await expect.poll(() => textOf(frame)).toBe('“Well,” she said — 1');
  // The number, the space, the dash.
  for (let step = 0; step < 3; step++) await page.keyboard.press('Control+Z');
  expect(await textOf(frame)).toBe('“Well,” she said --');
  // The dash that was undone must not come back: a third hyphen and a space leave three hyphens.
  // The space itself is trimmed by textOf.
  await page.keyboard.type('- ');
  expect(await textOf(frame)).toBe('“Well,” she said ---');
  await page.keyboard.press('Enter');
  await page.keyboard.type('1. one');
  await page.keyboard.press('Enter');
  await page.keyboard.type('two');
  // The list may wait for the font of its numbers.
  await expect.poll(async () => (await textOf(frame)).split(/\r?\n/).slice(1)).toEqual(['1.\tOne', '2.\ttwo']);

  // The choice is made in the first document's editor and must still hold in the next one. Quotes
  // stay straight there while two hyphens still become a dash, so turning off one correction
  // leaves the other on.
  await frame.evaluate(() => (window as unknown as Editor).editor.kwe_setTypingCorrections({ quotes: false }));
  frame = await openLetter(page);
  await page.keyboard.press('Control+A');
  await page.keyboard.type('"A--');
  await expect.poll(() => textOf(frame)).toBe('"A—');
  expect(errors).toEqual([]);
});

test('a phone composes its words: the keyboard learns what became of them', async () => {
  const { page, errors } = await browser.reopen('about:blank', {
    userAgent: androidPhone,
    viewport: { width: 390, height: 780 },
    hasTouch: true,
    isMobile: true,
  });
  const devtools = await devtoolsOf(page);
  const frame = await openLetter(page);
  await frame.evaluate(() => {
    const { editor } = window as unknown as Editor;
    editor.kwe_enableKeyEvents(true);
    editor.logicDocument!.SelectAll();
  });
  await frame.locator('#area_id').focus();
  for (const word of ['"well,"', 'she', 'said', '--', '1']) {
    for (let length = 1; length <= word.length; length++) {
      const text = word.slice(0, length);
      // Each word grows letter by letter with the caret at its end: "she" is composed as "s",
      // "sh", "she", and then insertText commits it.
      await devtools.send('Input.imeSetComposition', { text, selectionStart: length, selectionEnd: length });
    }
    await devtools.send('Input.insertText', { text: word });
    // The last word gets no space, because fieldOf would show it.
    if (word !== '1') await devtools.send('Input.insertText', { text: ' ' });
  }
  await expect.poll(() => textOf(frame)).toBe('“well,” she said — 1');
  await expect.poll(() => fieldOf(frame)).toBe('“well,” she said — 1');
  expect(errors).toEqual([]);
});

test('addresses in cells become links, unless the person wants none', async () => {
  const { page, errors } = await browser.reopen('about:blank');
  const frame = await pickFile(page, 'Costs.xlsx', makePackage(spreadsheet));
  const hasLink = async (row: number): Promise<boolean> => {
    const select = (to: number): Promise<boolean> =>
      frame.evaluate((r) => {
        const { editor } = window as unknown as { editor: kwe_spreadsheet_api };
        // The move is relative, so the way is reckoned from wherever the active cell is now: from
        // row 21 to row 20 it is -1.
        editor.view.move(r - editor.view.activeCell.r1, 0);
        return editor.kwe_hasHyperlink();
      }, to);
    await select(row);
    await page.keyboard.type('www.example.org');
    await page.keyboard.press('Enter');
    return select(row);
  };
  expect(await hasLink(20)).toBe(true);
  await frame.locator('.ribtab', { hasText: 'File' }).click();
  await frame.locator('#file-menu-panel').getByRole('menuitem', { name: 'Settings' }).click();
  await frame.getByText('Autocorrect options').click();
  await frame.locator('.autocorrect-dlg').getByText('While typing').click();
  await frame.locator('.autocorrect-dlg').getByText('Links in place of addresses').click();
  // The dialog goes first, then the menu.
  await page.keyboard.press('Escape');
  await frame.locator('.autocorrect-dlg').waitFor({ state: 'detached' });
  await page.keyboard.press('Escape');
  await frame.locator('#file-menu-panel').waitFor({ state: 'hidden' });
  // Another row than before, so that the link made in row 20 can't be mistaken for a new one.
  expect(await hasLink(22)).toBe(false);
  expect(errors).toEqual([]);
});
