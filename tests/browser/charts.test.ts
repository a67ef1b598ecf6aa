import type { Frame, Page } from 'playwright-core';
import { expect, inject, test } from 'vitest';
import { makePackage } from '#converter/package/testing/makePackage.ts';
import type { EditorApiBase } from '#pravik/common/api/EditorApiBase.ts';
import { ZipArchive } from '#pravik/common/base/zip/ZipArchive.ts';
import { useBrowser } from './browser.ts';

const browser = useBrowser();

const loaded = async (page: Page, selector: string): Promise<Frame> => {
  const frame = (await (await page.waitForSelector(selector)).contentFrame())!;
  await frame.waitForFunction(
    () => (window as unknown as { editor?: EditorApiBase }).editor?.isDocumentLoadComplete === true,
  );
  await frame.locator('#loading-mask').waitFor({ state: 'detached' });
  return frame;
};

test('a chart comes into a text, its numbers are edited, and the file has them with their workbook', async () => {
  const { page, errors } = await browser.open('about:blank');
  await page.goto(new URL('viewer/index.html', inject('address')).href);
  const text = '<w:document><w:body><w:p><w:r><w:t>Text</w:t></w:r></w:p></w:body></w:document>';
  const buffer = Buffer.from(makePackage({ 'word/document.xml': { text } }));
  const file = { name: 'Report.docx', mimeType: 'application/octet-stream', buffer };
  await page.locator('input[type=file]').setInputFiles(file);
  const frame = await loaded(page, '#stage iframe');
  await frame.getByText('Insert', { exact: true }).click();
  await frame.getByRole('button', { name: 'Chart', exact: true }).first().click();
  await frame.getByText('Stacked column', { exact: true }).click();
  await frame.getByRole('button', { name: 'Chart', exact: true }).last().click();
  await frame.getByRole('button', { name: 'Edit data' }).click();
  const data = await loaded(page, '#chart-data iframe');
  const cell = data.getByRole('textbox', { name: 'Cell', exact: true });
  await cell.fill('B2');
  await cell.press('Enter');
  await page.keyboard.type('77');
  await page.keyboard.press('Enter');
  await page.getByRole('button', { name: 'Done' }).click();
  await page.locator('#chart-data').waitFor({ state: 'detached' });

  const [download] = await Promise.all([page.waitForEvent('download'), page.keyboard.press('Control+S')]);
  const chunks: Buffer[] = [];
  for await (const chunk of await download.createReadStream()) chunks.push(chunk as Buffer);
  const saved = ZipArchive.open(new Uint8Array(Buffer.concat(chunks)))!;
  const read = (archive: ZipArchive, name: string): string => new TextDecoder().decode(archive.getFile(name)!);
  expect(read(saved, 'word/charts/chart1.xml')).toMatch(/grouping val="stacked".*<c:v>77</s);
  const workbook = ZipArchive.open(saved.getFile('word/embeddings/Microsoft_Excel_Sheet1.xlsx')!)!;
  expect(read(workbook, 'xl/worksheets/sheet1.xml')).toContain('<v>77</v>');
  expect(errors).toEqual([]);
});
