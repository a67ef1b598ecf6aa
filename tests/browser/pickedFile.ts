import type { Frame, Page } from 'playwright-core';
import { inject } from 'vitest';
import { makePackage } from '#converter/package/testing/makePackage.ts';
import type { EditorApiBase } from '#pravik/common/api/EditorApiBase.ts';
import { ZipArchive } from '#pravik/common/base/zip/ZipArchive.ts';

// A document that somebody picks in the viewer's own page, edits and saves there.

export const loaded = async (page: Page, selector: string): Promise<Frame> => {
  const frame = (await (await page.waitForSelector(selector)).contentFrame())!;
  await frame.waitForFunction(
    () => (window as unknown as { editor?: EditorApiBase }).editor?.isDocumentLoadComplete === true,
  );
  await frame.locator('#loading-mask').waitFor({ state: 'detached' });
  return frame;
};

/** Opens a text of one paragraph; gives its editor. */
export async function pickText(page: Page): Promise<Frame> {
  await page.goto(new URL('viewer/index.html', inject('address')).href);
  const text = '<w:document><w:body><w:p><w:r><w:t>Text</w:t></w:r></w:p></w:body></w:document>';
  const buffer = Buffer.from(makePackage({ 'word/document.xml': { text } }));
  const file = { name: 'Report.docx', mimeType: 'application/octet-stream', buffer };
  await page.locator('input[type=file]').setInputFiles(file);
  return loaded(page, '#stage iframe');
}

export async function saveByKey(page: Page): Promise<ZipArchive> {
  const [download] = await Promise.all([page.waitForEvent('download'), page.keyboard.press('Control+S')]);
  const chunks: Buffer[] = [];
  for await (const chunk of await download.createReadStream()) chunks.push(chunk as Buffer);
  return ZipArchive.open(new Uint8Array(Buffer.concat(chunks)))!;
}

export const textIn = (archive: ZipArchive, name: string): string =>
  new TextDecoder().decode(archive.getFile(name) ?? new Uint8Array());
