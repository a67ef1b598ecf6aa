import { readFileSync } from 'node:fs';
import type { Frame, Page } from 'playwright-core';
import { inject } from 'vitest';
import { makeDocx } from '#converter/docx/testing/makeDocx.ts';
import { ZipArchive } from '#pravik/common/base/zip/ZipArchive.ts';
import { shownEditor } from './editors.ts';

// A document that somebody picks in the viewer's own page, edits and saves there.

/** A file as people pick it from their device. */
export const fileOf = (
  name: string,
  bytes: Uint8Array,
  mimeType = 'application/octet-stream',
): { name: string; mimeType: string; buffer: Buffer } => ({ name, mimeType, buffer: Buffer.from(bytes) });

/** Comes to the viewer and picks a file; gives its editor. */
export async function pickFile(page: Page, name: string, bytes: Uint8Array): Promise<Frame> {
  await page.goto(new URL('viewer/index.html', inject('address')).href);
  await page.setInputFiles('#file', fileOf(name, bytes));
  return shownEditor(page);
}

/** The same with a text of one paragraph. */
export const pickText = (page: Page): Promise<Frame> =>
  pickFile(page, 'Report.docx', makeDocx({ body: '<w:p><w:r><w:t>Text</w:t></w:r></w:p>' }));

/** The file that comes when somebody saves with the keyboard. */
export async function savedByKey(page: Page): Promise<Uint8Array> {
  const [download] = await Promise.all([page.waitForEvent('download'), page.keyboard.press('Control+S')]);
  return Uint8Array.from(readFileSync(await download.path()));
}

/** The same, to look into. */
export const saveByKey = async (page: Page): Promise<ZipArchive> => ZipArchive.open(await savedByKey(page))!;

export const textIn = (archive: ZipArchive, name: string): string =>
  new TextDecoder().decode(archive.getFile(name) ?? new Uint8Array());
