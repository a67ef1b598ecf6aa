import type { Frame, Page } from 'playwright-core';
import { expect, inject, test } from 'vitest';
import { makePackage } from '#converter/package/testing/makePackage.ts';
import { useBrowser } from './browser.ts';

// The spreadsheet editor as people use it: with the toolbar, the keys, the menus and the mouse.

const browser = useBrowser();

const sheets = 'xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main"';
const rows = [
  ['Name', 'Sum'],
  ['pear', 3],
  ['apple', 12],
  ['fig', 7],
];
const cell = (value: string | number): string =>
  typeof value === 'number' ? `<c><v>${value}</v></c>` : `<c t="inlineStr"><is><t>${value}</t></is></c>`;
const file = makePackage({
  'xl/workbook.xml': {
    text: `<workbook ${sheets}><sheets><sheet name="Fruit" sheetId="1" r:id="one"/></sheets></workbook>`,
    links: { one: ['worksheet', 'xl/one.xml'] },
  },
  'xl/one.xml': {
    text: `<worksheet ${sheets}><sheetData>${rows.map((row) => `<row>${row.map(cell).join('')}</row>`).join('')}</sheetData></worksheet>`,
  },
});

interface Editor {
  editor: {
    isDocumentLoadComplete: boolean;
    kwe_getCellLook(): object;
    view: {
      selectedRange: { getName(): string };
      sheet: { getRange2(name: string): { getValue(): string }; getRowHidden(row: number): boolean };
    };
  };
}

async function open(): Promise<{ page: Page; frame: Frame; errors: string[] }> {
  const { page, errors } = await browser.open('about:blank');
  await page.setViewportSize({ width: 1280, height: 800 });
  await page.goto(new URL('viewer/index.html', inject('address')).href);
  const buffer = Buffer.from(file);
  await page
    .locator('input[type=file]')
    .setInputFiles({ name: 'Fruit.xlsx', mimeType: 'application/octet-stream', buffer });
  const frame = (await (await page.waitForSelector('iframe')).contentFrame())!;
  await frame.waitForFunction(() => (window as unknown as Partial<Editor>).editor?.isDocumentLoadComplete);
  await frame.locator('#loading-mask').waitFor({ state: 'detached' });
  return { page, frame, errors };
}

const column = (frame: Frame, letter: string): Promise<string[]> =>
  frame.evaluate(
    (name) =>
      [1, 2, 3, 4, 5].map((row) => (window as unknown as Editor).editor.view.sheet.getRange2(name + row).getValue()),
    letter,
  );
const button = (frame: Frame, name: string) => frame.locator(`[data-slot="${name}"] button`).first();

test('cells are formatted, copied and sorted, each as one step to take back', async () => {
  const { page, frame, errors } = await open();
  const look = (): Promise<object> => frame.evaluate(() => (window as unknown as Editor).editor.kwe_getCellLook());
  await page.keyboard.press('Control+Shift+ArrowDown');
  for (const name of ['bold', 'aligncenter']) await button(frame, name).click();
  await page.keyboard.press('Control+I');
  expect(await look()).toMatchObject({ isBold: true, isItalic: true, align: 2 });
  expect(await button(frame, 'italic').getAttribute('aria-pressed')).toBe('true');
  for (let step = 0; step < 3; step++) await page.keyboard.press('Control+Z');
  expect(await look()).toMatchObject({ isBold: false, isItalic: false, align: null });
  await page.keyboard.press('Control+C');
  await page.keyboard.press('ArrowRight');
  await page.keyboard.press('ArrowRight');
  await page.keyboard.press('Control+V');
  await expect.poll(() => column(frame, 'C')).toEqual(['Name', 'pear', 'apple', 'fig', '']);
  await page.keyboard.press('Control+Z');
  expect(await column(frame, 'C')).toEqual(['', '', '', '', '']);
  await page.keyboard.press('Control+Home');
  await button(frame, 'sortup').click();
  expect([await column(frame, 'A'), await column(frame, 'B')]).toEqual([
    ['Name', 'apple', 'fig', 'pear', ''],
    ['Sum', '12', '7', '3', ''],
  ]);
  expect(errors).toEqual([]);
});

test('rows are filtered and inserted, a text is replaced, and a sheet gets a name', async () => {
  const { page, frame, errors } = await open();
  await button(frame, 'filter').click();
  const grid = (await frame.locator('#editor_sdk canvas').first().boundingBox())!;
  // The button of the first column, whose width is 64 pixels.
  await page.mouse.click(grid.x + 30 + 64 - 8, grid.y + 20 + 12);
  await frame.locator('.filter-values label', { hasText: 'fig' }).click();
  await frame.locator('.kwe-window .btn.primary').click();
  await frame.locator('.modals-mask').waitFor({ state: 'hidden' });
  const hidden = (): Promise<boolean[]> =>
    frame.evaluate(() => [0, 1, 2, 3].map((row) => (window as unknown as Editor).editor.view.sheet.getRowHidden(row)));
  expect(await hidden()).toEqual([false, false, false, true]);
  await page.keyboard.press('Control+Z');
  expect(await hidden()).toEqual([false, false, false, false]);
  await page.mouse.click(grid.x + 10, grid.y + 20 + 30);
  expect(await frame.evaluate(() => (window as unknown as Editor).editor.view.selectedRange.getName())).toBe('2:2');
  await page.mouse.click(grid.x + 10, grid.y + 20 + 30, { button: 'right' });
  await frame.locator('.menu-item', { hasText: 'Insert' }).last().hover();
  await frame.locator('.menu-item', { hasText: 'Rows above' }).last().click();
  expect(await column(frame, 'A')).toEqual(['Name', '', 'pear', 'apple', 'fig']);
  await page.keyboard.press('Control+H');
  await frame.locator('.search-text input').fill('ea');
  await frame.locator('.replace-text input').fill('ie');
  await frame.locator('[result=replaceall]').click();
  expect(await column(frame, 'A')).toEqual(['Name', '', 'pier', 'apple', 'fig']);
  await frame.locator('.alert .btn').last().click();
  await frame.locator('.modals-mask').waitFor({ state: 'hidden' });
  await page.keyboard.press('Escape');
  await frame.locator('[role=tab]', { hasText: 'Fruit' }).dblclick();
  await page.keyboard.press('Control+A');
  await page.keyboard.type('Trees');
  await page.keyboard.press('Enter');
  await frame.locator('#editor_sdk [role=tab]', { hasText: 'Trees' }).waitFor();
  expect(errors).toEqual([]);
});
