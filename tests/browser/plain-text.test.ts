/*
 * Opens text files in the viewer's own page and follows them through the question about how to
 * read them. The tests cover a file in an old encoding, another file picked while the question is
 * open, an empty file and bytes that are no text. Cells are read straight from the editor's sheet.
 * Where a question comes, it has to be answered and the loading mask gone before the cells can be
 * compared.
 */
import type { Frame, Page } from 'playwright-core';
import { expect, inject, test } from 'vitest';
import type { kwe_spreadsheet_api } from '#pravik/cell/api/kwe_spreadsheet_api.ts';
import { useBrowser } from './browser.ts';
import { shownEditor } from './editors.ts';

// Files of plain text open after a question, and texts in cells are split into columns.

const browser = useBrowser();
type Editor = { editor: kwe_spreadsheet_api };

/**
 * Returns as soon as the file is handed over, without waiting for an editor: what follows may be a
 * question, a sheet or a refusal, and each test waits for its own.
 */
async function choose(page: Page, name: string, buffer: Buffer): Promise<void> {
  await page.goto(new URL('viewer/index.html', inject('address')).href);
  await page.locator('input[type=file]').setInputFiles({ name, mimeType: 'text/plain', buffer });
}

/**
 * The first two rows and four columns, one text for each row. Empty cells still leave their bars,
 * so an empty row reads '|||'.
 */
const cellsOf = (frame: Frame): Promise<string[]> =>
  frame.evaluate(() => {
    const { sheet } = (window as unknown as Editor).editor.view;
    const textOfCell = (row: number, column: number): string =>
      sheet!.getCell3(row, column).ofFirstCell((cell) => cell.getValueForEdit());
    return [0, 1].map((row) => [0, 1, 2, 3].map((column) => textOfCell(row, column)).join('|'));
  });

test('a file in an old encoding becomes cells, whose texts can be split', async () => {
  const { page, errors } = await browser.reopen('about:blank');
  // "Имя" and "Анна" as programs wrote them before Unicode.
  await choose(
    page,
    'list.csv',
    Buffer.from('\xc8\xec\xff \xe8 \xe8\xec\xff;b\r\n"\xc0\xed\xed\xe0, 007";1.5\r\n', 'latin1'),
  );
  const frame = (await (await page.waitForSelector('iframe[name=frameEditor]:not([style*=hidden])')).contentFrame())!;
  const dialog = frame.locator('.open-dlg');
  await expect.poll(() => dialog.locator('.preview-block').textContent()).toContain('Анна, 007');
  await dialog.locator('.footer .primary').click();
  await frame.locator('#loading-mask').waitFor({ state: 'detached' });
  expect(await cellsOf(frame)).toEqual(['Имя и имя|b||', 'Анна, 007|1.5||']);

  // Down to A2, whose text is to be split. The parts are sent to C2 and D2, so A2 keeps its text,
  // and 007 keeps its zeros.
  await frame.evaluate(() => (window as unknown as Editor).editor.view.move(1, 0));
  await frame.locator('.ribtab', { hasText: 'Data' }).click();
  await frame.locator('[data-slot=textcolumns] button').click();
  await dialog.locator('.text-range input').fill('C2');
  await dialog.locator('.footer .primary').click();
  const split = ['Имя и имя|b||', 'Анна, 007|1.5|Анна|007'];
  await expect.poll(() => cellsOf(frame)).toEqual(split);
  // A single Undo has to take back both new cells.
  await frame.evaluate(() => (window as unknown as Editor).editor.Undo());
  expect(await cellsOf(frame)).toEqual(['Имя и имя|b||', 'Анна, 007|1.5||']);
  expect(errors).toEqual([]);
});

test('a question goes with its file, and the keys are in the cells of the next one', async () => {
  const { page } = await browser.reopen('about:blank');
  const file = { name: 'list.csv', mimeType: 'text/plain', buffer: Buffer.from('a;b') };
  await choose(page, file.name, file.buffer);
  const frame = (await (await page.waitForSelector('iframe[name=frameEditor]:not([style*=hidden])')).contentFrame())!;
  const dialogs = frame.getByRole('dialog');
  await dialogs.getByText('Numbers and quotes').click();
  await expect.poll(() => dialogs.count()).toBe(2);
  // Set on the input directly, since choose would load the page anew and the open dialogs would
  // vanish by that alone. The new name is awaited before counting, or the old dialogs might be
  // counted.
  await page.locator('input[type=file]').setInputFiles({ ...file, name: 'other.csv' });
  await dialogs.getByText('other.csv').waitFor();
  expect(await dialogs.count()).toBe(1);
  await dialogs.locator('.footer .primary').click();
  await frame.locator('#loading-mask').waitFor({ state: 'detached' });
  await frame.getByRole('region', { name: 'Sheet' }).click();
  expect(await frame.evaluate(() => (window as unknown as Editor).editor.kwe_IsFocus())).toBe(true);
});

test('a file without a word is an empty sheet, without a question', async () => {
  const { page } = await browser.reopen('about:blank');
  await choose(page, 'new.csv', Buffer.alloc(0));
  // No dialog is answered on the way, so a question would keep the editor from showing these
  // cells.
  expect(await cellsOf(await shownEditor(page))).toEqual(['|||', '|||']);
});

test('bytes that are no text are refused', async () => {
  const { page } = await browser.reopen('about:blank');
  // 197 is odd, so 256 steps in a row give each byte value once: 0, 197, 138, 79 and so on. The
  // 5000 bytes hold each value at least 19 times, zero included.
  await choose(page, 'noise.csv', Buffer.from(Array.from({ length: 5000 }, (_, at) => (at * 197) % 256)));
  await expect.poll(() => page.locator('#notice-text').textContent()).toBe('This file holds no text.');
});
