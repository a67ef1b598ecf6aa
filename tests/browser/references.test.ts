import { expect, inject, test } from 'vitest';
import { makePackage } from '#converter/package/testing/makePackage.ts';
import type { EditorApiBase } from '#pravik/common/api/EditorApiBase.ts';
import { ZipArchive } from '#pravik/common/base/zip/ZipArchive.ts';
import { useBrowser } from './browser.ts';

const browser = useBrowser();

test('a table of contents, notes and references are made by hand, and are in the saved file', async () => {
  const { page, errors } = await browser.open('about:blank');
  await page.goto(new URL('viewer/index.html', inject('address')).href);
  const p = (text: string, level?: number): string =>
    `<w:p>${level === undefined ? '' : `<w:pPr><w:outlineLvl w:val="${level}"/></w:pPr>`}<w:r><w:t>${text}</w:t></w:r></w:p>`;
  const text = `<w:document><w:body>${p('See:')}${p('First part', 0)}${p('words')}${p('Second part', 1)}</w:body></w:document>`;
  const buffer = Buffer.from(makePackage({ 'word/document.xml': { text } }));
  const file = { name: 'Parts.docx', mimeType: 'application/octet-stream', buffer };
  await page.locator('input[type=file]').setInputFiles(file);
  const frame = (await (await page.waitForSelector('#stage iframe')).contentFrame())!;
  await frame.waitForFunction(
    () => (window as unknown as { editor?: EditorApiBase }).editor?.isDocumentLoadComplete === true,
  );
  await frame.locator('#loading-mask').waitFor({ state: 'detached' });
  const click = (name: string): Promise<void> => frame.getByRole('button', { name, exact: true }).first().click();

  await frame.getByText('References', { exact: true }).click();
  await page.keyboard.press('End');
  await click('Cross-reference');
  await frame
    .getByText('1 First part')
    .or(frame.getByText('First part', { exact: true }))
    .first()
    .click();
  await click('OK');
  await page.keyboard.press('Control+Alt+F');
  await page.keyboard.type('as a note says');
  await frame.evaluate(() => {
    const { logicDocument } = (
      window as unknown as { editor: { logicDocument: { MoveCursorToStartOfDocument(): void } } }
    ).editor;
    logicDocument.MoveCursorToStartOfDocument();
  });
  await click('Table of Contents');
  await frame.getByText('Insert or change…').first().click();
  await click('OK');

  const [download] = await Promise.all([page.waitForEvent('download'), page.keyboard.press('Control+S')]);
  const chunks: Buffer[] = [];
  for await (const chunk of await download.createReadStream()) chunks.push(chunk as Buffer);
  const saved = ZipArchive.open(new Uint8Array(Buffer.concat(chunks)))!;
  const read = (name: string): string => new TextDecoder().decode(saved.getFile(name)!);
  expect(read('word/footnotes.xml')).toContain('as a note says');
  const body = read('word/document.xml');
  const words = body.replaceAll(/<w:instrText.*?<\/w:instrText>/gs, '').replaceAll(/<w:tab\/>/g, '\t');
  expect(words.replaceAll(/<\/w:p>/g, '\n').replaceAll(/<[^>]+>/g, '')).toContain(
    'First part\t1\nSecond part\t1\nSee:First part\nFirst part\nwords',
  );
  expect(body).toMatch(
    /w:docPartGallery w:val="Table of Contents".*TOC \\o .*w:anchor="_Toc\d+".*REF _Ref\d+.*w:footnoteReference/s,
  );
  expect(errors).toEqual([]);
});
