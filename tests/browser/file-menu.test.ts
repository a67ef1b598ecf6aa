/*
 * Works with whole files in the viewer as a person would: opens them with passwords, moves through
 * the file menu by keys, describes a document, exports sheets and prints pages. Each test starts
 * from a fresh viewer page, puts bytes into its file input and mostly waits for the shown editor
 * before it goes on. Results are taken from the editor's model inside the frame, or from a
 * downloaded file that is decrypted or read by PDF tools of the machine. Those tools, pdftotext
 * and pdfinfo, must be installed. Each test ends by asking that the page has met no errors.
 */
import { execFileSync } from 'node:child_process';
import { readFileSync } from 'node:fs';
import type { Frame, Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { decryptFile, encryptFile } from '#converter/encryption/index.ts';
import { password as olderPassword, protectedText } from '#converter/encryption/testing/protectedFiles.ts';
import { makePackage } from '#converter/package/testing/makePackage.ts';
import { makeXlsx } from '#converter/xlsx/testing/makeXlsx.ts';
import type { kwe_docs_api } from '#pravik/word/api/kwe_docs_api.ts';
import { holdBack, useBrowser } from './browser.ts';
import { shownEditor } from './editors.ts';
import { letter, presentation, spreadsheet } from './packages.ts';
import { fileOf } from './pickedFile.ts';

// What people do with a whole file: they encrypt it, describe it and print it.

const browser = useBrowser();

const choose = (page: Page, name: string, bytes: Uint8Array): Promise<void> =>
  page.setInputFiles('#file', fileOf(name, bytes));

/**
 * The menu has to be opened first, since its entries are pressed by their captions. A caption is
 * matched as a part of the text and without regard to case.
 */
async function openPage(frame: Frame, caption: string): Promise<void> {
  await frame.locator('#file').click();
  await frame.locator('.fm-btn', { hasText: caption }).click();
}

/**
 * Waiting for the download begins together with the action that starts it. If the action were
 * awaited first, a quick download could be over before anyone listened.
 */
async function downloaded(page: Page, start: () => Promise<unknown>): Promise<string> {
  const [download] = await Promise.all([page.waitForEvent('download'), start()]);
  return download.path();
}

// Three files are encrypted here with the same call, the fourth is an older binary one with a
// password of its own. All go through the same dialogs.
test.each([
  ['Letter.docx', encryptFile(makePackage(letter), 'old'), 'old'],
  ['Costs.xlsx', encryptFile(makePackage(spreadsheet), 'old'), 'old'],
  ['Talk.pptx', encryptFile(makePackage(presentation), 'old'), 'old'],
  ['Letter.doc', protectedText(), olderPassword],
])('%s opens with its password alone, and gets another one', async (name, bytes, password) => {
  const { page, errors } = await browser.reopen('viewer/index.html');
  await choose(page, name, bytes);
  // A locator is looked up anew at each use, so this one serves the dialog that opens the file and
  // later the one that changes the password.
  const field = page.getByLabel('Password', { exact: true });
  // The wrong password comes first, to show that the dialog stays and takes a second attempt.
  await field.fill('wrong');
  await field.press('Enter');
  await page.getByText('The password is wrong.').waitFor();
  await field.fill(password);
  await field.press('Enter');
  const frame = await shownEditor(page);
  await frame.locator('#id-box-doc-crypted').waitFor();

  await openPage(frame, 'Protect');
  await frame.getByText('Change the password').click();
  await field.fill('new');
  await page.getByLabel('The password again').fill('now');
  await field.press('Enter');
  await page.getByText('The two passwords differ.').waitFor();
  await page.getByLabel('The password again').fill('new');
  await field.press('Enter');
  await page.locator('dialog').waitFor({ state: 'detached' });
  // The type is that of the text editor, but the call is made in the editors of sheets and slides
  // too.
  const isModified = (): Promise<boolean> =>
    frame.evaluate(() => (window as unknown as { editor: kwe_docs_api }).editor.isDocumentModified());
  // A new password counts as a change of the document, though nothing of its content is different.
  // Otherwise there would seem to be nothing to save.
  expect(await isModified()).toBe(true);
  const saved = await downloaded(page, () => frame.locator('.fm-btn', { hasText: 'Save' }).first().click());
  // The download can be there before the editor notes that it has saved, hence the poll.
  await expect.poll(isModified).toBe(false);
  const file = new Uint8Array(readFileSync(saved));
  expect(decryptFile(file, password).result).toBe('wrongPassword');
  const decrypted = decryptFile(file, 'new');
  expect(decrypted).toMatchObject({ result: 'open', isIntact: true });
  // The bytes exist only where the result is 'open', so the condition also satisfies the compiler.
  // PK begins a zip package, and that is expected for Letter.doc as well: it went in as a binary
  // file and comes out as a package.
  expect(Buffer.from(decrypted.result === 'open' ? decrypted.bytes.subarray(0, 2) : []).toString()).toBe('PK');
  expect(errors).toEqual([]);
});

test('who does not know the password goes back to where files are chosen', async () => {
  const { page, errors } = await browser.reopen('viewer/index.html');
  await choose(page, 'Letter.docx', encryptFile(makePackage(letter), 'old'));
  await page.getByRole('dialog').getByText('Cancel').click();
  await page.locator('#picker[data-view="choose"]').waitFor();
  expect(errors).toEqual([]);
});

test('who does not know the password for changes reads the file', async () => {
  const { page, errors } = await browser.reopen('viewer/index.html');
  // This file is not encrypted. It only asks for a password before changes, so it can be opened
  // without one, and then the editor has to be in view mode.
  await choose(page, 'Costs.xlsx', makeXlsx({ workbook: '<fileSharing reservationPassword="CC1A"/>' }));
  await page.getByRole('dialog').getByText('Only read').click();
  const frame = await shownEditor(page);
  expect(await frame.evaluate(() => (window as unknown as { editor: kwe_docs_api }).editor.isViewMode)).toBe(true);
  expect(errors).toEqual([]);
});

test('keys alone lead into the file menu, through its pages and back to the text', async () => {
  const { page, errors } = await browser.reopen('viewer/index.html');
  await choose(page, 'Letter.docx', makePackage(letter));
  const frame = await shownEditor(page);
  // Asks the document inside the frame, and polls, since the focus moves some time after the key.
  const hasFocus = (selector: string) =>
    expect.poll(() => frame.evaluate((found) => document.activeElement?.matches(found), selector)).toBe(true);
  await hasFocus('#area_id');
  // Goes the way of the key hints: Alt shows them, F opens the file menu, and the letters for an
  // entry are read from its attribute instead of being written down here. The attribute is polled
  // because typing before the hints are set would send nothing useful.
  const reach = async (caption: string): Promise<void> => {
    await page.keyboard.press('Alt');
    await frame.locator('.hint-div', { hasText: /^F$/ }).waitFor();
    await page.keyboard.press('f');
    const item = frame.locator('.fm-btn a', { hasText: caption }).first();
    await expect.poll(() => item.getAttribute('data-hint-title-lang')).toBeTruthy();
    await page.keyboard.type((await item.getAttribute('data-hint-title-lang'))!.toLowerCase());
  };
  await reach('Settings');
  await frame.locator('.panel-context [data-hint-title-lang]').first().waitFor();
  // It takes two Escapes to get from a control on the page of settings out of the menu.
  await page.keyboard.press('Escape');
  await page.keyboard.press('Escape');
  await expect.poll(() => frame.locator('#file-menu-panel').isVisible()).toBe(false);
  await hasFocus('#area_id');
  // Saving closes the menu at once, and what is typed next is text.
  await reach('Save');
  // Nothing is awaited between the saving and the typing. The cursor has not left the start of the
  // text, so the letters must arrive before the word Letter.
  await page.keyboard.type('New ');
  await expect
    .poll(() => frame.evaluate(() => (window as unknown as { editor: kwe_docs_api }).editor.logicDocument!.GetText()))
    .toContain('New Letter');
  expect(errors).toEqual([]);
});

test('a title, an author and a date are typed into the page about the document', async () => {
  const { page, errors } = await browser.reopen('viewer/index.html');
  await choose(page, 'Letter.docx', makePackage(letter));
  const frame = await shownEditor(page);
  await openPage(frame, 'Document info');
  await frame.getByLabel('Title').fill('Plan');
  // The comma belongs to the name: one author has to come of it, not two.
  await frame.getByLabel('Add an author').fill('Lee, Ann');
  await frame.getByLabel('Add an author').press('Enter');
  await frame.getByLabel('Remove Lee, Ann').waitFor();
  await frame.getByText('Add a property').click();
  const dialog = frame.locator('.kwe-window');
  await dialog.getByLabel('Name').fill('Due');
  await dialog.locator('.property-kind .dropdown-toggle').click();
  await dialog.getByText('Date', { exact: true }).click();
  await dialog.locator('.property-date button').first().click();
  // A month can show days of its neighbours at both ends, but never a second 15, so this matches
  // one cell.
  await frame.locator('.calendar-cell', { hasText: /^15$/ }).click();
  await dialog.getByText('OK').click();
  const told = await frame.evaluate(() => {
    const { editor } = window as unknown as { editor: kwe_docs_api };
    const due = editor.kwe_getAllCustomProperties()[0]!;
    const core = editor.kwe_getCoreProps()!;
    return [core.kwe_getTitle(), core.kwe_getCreator(), due.kwe_getName(), (due.kwe_getValue() as Date).getDate()];
  });
  expect(told).toEqual(['Plan', 'Lee, Ann', 'Due', 15]);
  // A name is there once.
  await frame.getByText('Add a property').click();
  await dialog.getByLabel('Name').fill('Due');
  await dialog.getByLabel('Value').first().fill('x');
  await dialog.getByText('OK').click();
  await dialog.getByLabel('There is a property of this name').waitFor();
  // From here the name has to match exactly. The message about a property of this name is a label
  // too, and a loose match on Name would find both.
  await dialog.getByLabel('Name', { exact: true }).fill('Sum');
  await dialog.locator('.property-kind .dropdown-toggle').click();
  await dialog.getByText('Number', { exact: true }).click();
  // The comma separates thousands, so the value read back is the number 1000 and not 1 or a text.
  await dialog.getByLabel('Value').first().fill('1,000');
  await dialog.getByText('OK').click();
  // The property added last is the last in the list, after Due.
  const sum = (): Promise<unknown> =>
    frame.evaluate(() =>
      (window as unknown as { editor: kwe_docs_api }).editor.kwe_getAllCustomProperties().at(-1)!.kwe_getValue(),
    );
  expect(await sum()).toBe(1000);
  // One that is there gets another value at once.
  await frame.getByLabel('Sum').first().click();
  // The click has to leave the old value ready to be replaced: if the digit were merely added to
  // 1000, the sum would not be 5.
  await page.keyboard.type('5');
  await page.keyboard.press('Enter');
  await expect.poll(sum).toBe(5);
  expect(errors).toEqual([]);
});

/** A program of the machine that tells what a file holds. */
const run = (program: string, ...args: string[]): string => execFileSync(program, args, { encoding: 'utf8' });

test('who hands out one sheet shows none of the others', async () => {
  const { page, errors } = await browser.reopen('viewer/index.html');
  // The second sheet is a copy of the first with 50 for 40, so each number tells which sheet it
  // came from.
  const more = { text: spreadsheet['xl/one.xml']!.text!.replace('40', '50') };
  await choose(page, 'Costs.xlsx', makePackage({ ...spreadsheet, 'xl/two.xml': more }));
  const frame = await shownEditor(page);
  const numbersIn = async (which: string): Promise<string[]> => {
    await openPage(frame, 'Download as');
    const pdf = await downloaded(page, () => frame.locator('.file-formats button', { hasText: which }).click());
    // The dash makes pdftotext write to its output instead of a file. Splitting at white space
    // leaves empty strings at the ends, which the filter drops.
    return run('pdftotext', pdf, '-').split(/\s+/).filter(Boolean);
  };
  expect([await numbersIn('this sheet'), await numbersIn('all sheets')]).toEqual([['40'], ['40', '50']]);
  expect(errors).toEqual([]);
});

test('some pages are printed on other paper', async () => {
  const { page, errors } = await browser.reopen('viewer/index.html');
  const texts = ['one', 'two', 'three'].map(
    (text) => `<w:p><w:pPr><w:pageBreakBefore/></w:pPr><w:r><w:t>${text}</w:t></w:r></w:p>`,
  );
  const body = `<w:document><w:body>${texts.join('')}</w:body></w:document>`;
  await choose(page, 'Three.docx', makePackage({ 'word/document.xml': { text: body } }));
  const frame = await shownEditor(page);
  // Holds the script of the print page back, so that the menu is left and opened again while its
  // first request is still pending. In between the cursor goes to page three, and the late page
  // has to show that one, not the page from the first opening.
  const release = await holdBack(page, '**/PrintWithPreview-*.js');
  await openPage(frame, 'Print');
  // The tab below the menu leads back to the text.
  await frame.getByRole('tab', { name: 'Home' }).click();
  await frame.locator('#file-menu-panel').waitFor({ state: 'hidden' });
  await page.keyboard.press('Control+End');
  await openPage(frame, 'Print');
  release();
  // The page that is being read is shown first.
  await expect.poll(() => frame.locator('#print-number-page input').inputValue()).toBe('3');
  const pick = async (place: string, text: string): Promise<void> => {
    await frame.locator(`.${place} .dropdown-toggle`).click();
    await frame.locator(`.${place} li`, { hasText: text }).click();
  };
  await pick('print-range', 'Some pages');
  await frame.getByRole('textbox', { name: 'Some pages' }).fill('2-3');
  await pick('print-paper', 'A5');
  const pdf = await downloaded(page, () => frame.locator('.print-go button').click());
  expect(run('pdftotext', pdf, '-').split(/\s+/).filter(Boolean)).toEqual(['two', 'three']);
  // A5 is 148 by 210 mm, which makes about 419.5 by 595.3 points.
  expect(run('pdfinfo', pdf)).toMatch(/Page size:\s+419\.\d+ x 595/);
  expect(errors).toEqual([]);
});

test('the preview of a long text follows its layout to the last page', async () => {
  const { page, errors } = await browser.reopen('viewer/index.html');
  const text = `<w:p><w:pPr><w:pageBreakBefore/></w:pPr><w:r><w:t>${'some words '.repeat(200)}</w:t></w:r></w:p>`;
  const body = `<w:document><w:body>${text.repeat(500)}</w:body></w:document>`;
  await choose(page, 'Long.docx', makePackage({ 'word/document.xml': { text: body } }));
  const frame = await shownEditor(page);
  await openPage(frame, 'Print');
  // Each of the 500 paragraphs starts a page and fits on it. The count grows while the layout goes
  // on, so it is polled until it arrives.
  await expect.poll(() => frame.locator('.print-count').textContent()).toBe('of 500');
  expect(errors).toEqual([]);
});
