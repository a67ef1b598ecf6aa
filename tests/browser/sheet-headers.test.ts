/*
 * Drives the spreadsheet editor in a browser. A workbook opens with header codes in three
 * sections, the middle one is rewritten by keys and buttons in the dialog, and the codes that the
 * editor then has are compared as one string. At the end a footer is laid out for printing while
 * the page's requests are listened to.
 */
import { expect, test } from 'vitest';
import { makeXlsx } from '#converter/xlsx/testing/makeXlsx.ts';
import type { kwe_spreadsheet_api } from '#pravik/cell/api/kwe_spreadsheet_api.ts';
import { useBrowser } from './browser.ts';
import { pickFile } from './pickedFile.ts';

const browser = useBrowser();

test('headers are written as they will look: letters with fonts, lines, and what each page has', async () => {
  const { page, errors } = await browser.open('about:blank', { viewport: { width: 1280, height: 800 } });
  // Left and right have a font and a colour that the dialog is to leave as they are.
  const sheet =
    '<sheetData/><headerFooter><oddHeader>&amp;L&amp;"-,Bold"kept&amp;Cold&amp;R&amp;K04+050&amp;A</oddHeader></headerFooter>';
  const frame = await pickFile(page, 'Headers.xlsx', makeXlsx({ sheet }));
  const header = () =>
    frame.evaluate(() => (window as unknown as { editor: kwe_spreadsheet_api }).editor.kwe_getPageOptions().oddHeader);
  await frame.click('text=Layout');
  await frame.locator('button:visible', { hasText: /^\s*Header\s*and\s*footer/ }).click();
  const text = frame.getByRole('textbox', { name: 'Header, middle' });
  await text.click();
  await page.keyboard.press('Control+A');
  await page.keyboard.type('Report');
  await page.keyboard.press('Enter');
  await page.keyboard.type('& 24');
  // Two presses select just the 24, so the space before it stays upright.
  for (let letter = 0; letter < 2; letter++) await page.keyboard.press('Shift+ArrowLeft');
  await frame.getByRole('button', { name: 'Italic' }).last().click();
  await page.keyboard.press('End');
  await frame.click('.header-dialog .btn:has-text("Insert")');
  await frame.locator('.dropdown-menu:visible').getByText('page', { exact: true }).click();
  await page.keyboard.type('!');
  await frame.getByRole('button', { name: 'OK', exact: true }).click();
  // A typed & is doubled, since a single one begins a code; the page number is &P.
  expect(await header()).toBe('&L&"-,Bold"kept&CReport\n&& &"-,Italic"24&P!&R&K04+050&A');
  await page.keyboard.press('Control+Z');
  expect(await header()).toBe('&L&"-,Bold"kept&Cold&R&K04+050&A');

  // Letters laid out in one font and printed in another would be others.
  const fonts: string[] = [];
  // Listens before the footer is set, or the request could be missed.
  page.on('request', (request) => fonts.push(request.url()));
  await frame.evaluate(async () => {
    const { editor } = window as unknown as { editor: kwe_spreadsheet_api };
    editor.kwe_setPageOptions({ oddFooter: '&C&"Georgia,Bold"new' });
    await editor.kwe_getPrintedPages();
  });
  expect(fonts.join()).toMatch(/gelasio/i);
  expect(errors).toEqual([]);
});
