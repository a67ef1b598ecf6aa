import type { Frame } from 'playwright-core';
import { expect, inject, test } from 'vitest';
import { makeXlsx } from '#converter/xlsx/testing/makeXlsx.ts';
import { useBrowser } from './browser.ts';
import { loaded, saveByKey, textIn } from './pickedFile.ts';
import { useHost } from './viewer-host.ts';

// Formulas that read another workbook get its values anew, from a file that the person chooses or the host gives.

const browser = useBrowser();
const host = useHost();

const report = makeXlsx({
  sheet: '<row r="1"><c r="A1"><f>SUM([1]Data!A1:A2)</f><v>3</v></c></row>',
  workbook: '<externalReferences><externalReference r:id="e"/></externalReferences>',
  workbookLinks: [['e', 'externalLink', 'externalLinks/externalLink1.xml']],
  parts: {
    'xl/externalLinks/externalLink1.xml':
      '<externalLink><externalBook r:id="b"><sheetNames><sheetName val="Data"/></sheetNames><sheetDataSet><sheetData sheetId="0"><row r="1"><cell r="A1"><v>1</v></cell></row><row r="2"><cell r="A2"><v>2</v></cell></row></sheetData></sheetDataSet></externalBook></externalLink>',
  },
  links: { 'xl/externalLinks/externalLink1.xml': [['b', 'externalLinkPath', 'prices.xlsx', true]] },
});
const prices = makeXlsx({ sheet: '<row r="1"><c r="A1"><v>10</v></c></row><row r="2"><c r="A2"><v>20</v></c></row>' });

interface Editor {
  editor: { view: { sheet: { getRange2(name: string): { getValue(): string } } } };
}
const sum = (frame: Frame): Promise<string> =>
  frame.evaluate(() => (window as unknown as Editor).editor.view.sheet.getRange2('A1').getValue());

test('a person updates a link, saves it, and takes it away', async () => {
  const { page, errors } = await browser.open('about:blank', { viewport: { width: 1280, height: 800 } });
  await page.goto(new URL('viewer/index.html', inject('address')).href);
  const file = (name: string, bytes: Uint8Array) => ({
    name,
    mimeType: 'application/octet-stream',
    buffer: Buffer.from(bytes),
  });
  await page.locator('input[type=file]').setInputFiles(file('Report.xlsx', report));
  const frame = await loaded(page, '#stage iframe');
  await frame.locator('#data').click();
  await frame.getByRole('button', { name: 'Links' }).click();
  await frame.locator('.link-actions .update button').click();
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), frame.getByText('Update all').click()]);
  await chooser.setFiles(file('Prices.xlsx', prices));
  await frame.getByText('Up to date').waitFor();
  await expect.poll(() => sum(frame)).toBe('30');
  await frame.locator('.kwe-window .footer button').click();
  await page.keyboard.press('Control+z');
  await expect.poll(() => sum(frame)).toBe('3');
  await page.keyboard.press('Control+y');
  await expect.poll(() => sum(frame)).toBe('30');
  const saved = await saveByKey(page);
  expect(textIn(saved, 'xl/externalLinks/externalLink1.xml')).toContain('<v>20</v>');
  await frame.getByRole('button', { name: 'Links' }).click();
  await frame.locator('.link-actions .delete button').click();
  await frame.getByText('No formula reads another workbook.').waitFor();
  expect(await sum(frame)).toBe('30');
  expect(errors).toEqual([]);
});

test('a host is asked for the workbook only when the person wants it', async () => {
  const { page, errors } = await browser.open('about:blank', { viewport: { width: 390, height: 760 } });
  await host.open(page);
  await page.evaluate(() => eventNamed('ready'));
  await page.evaluate(
    async (data) => call('open', { name: 'Report.xlsx', data: new Uint8Array(data), linkedFiles: true }),
    [...report],
  );
  const frame = page.frames().find((one) => one.name() === 'frameEditor')!;
  await frame.getByText('Do you want to update their values?').waitFor();
  expect(await page.evaluate(() => events.some(({ event }) => event === 'linkedFile'))).toBe(false);
  await frame.getByRole('button', { name: 'Update', exact: true }).click();
  const { data } = await page.evaluate(() => eventNamed('linkedFile'));
  expect(data).toEqual({ request: 1, path: 'prices.xlsx' });
  const answers = await page.evaluate(
    async (bytes) => {
      const late = await call('linkedFile', { request: 7, data: new Uint8Array(bytes) });
      return [late.ok, (await call('linkedFile', { request: 1, name: 'prices.xlsx', data: new Uint8Array(bytes) })).ok];
    },
    [...prices],
  );
  expect(answers).toEqual([false, true]);
  await expect.poll(() => sum(frame)).toBe('30');
  expect(errors).toEqual([]);
});
