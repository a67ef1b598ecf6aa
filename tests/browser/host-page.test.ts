/*
 * Runs the example page of the README as somebody who copied it would. The page is cut out of the
 * text, pointed at the server of the tests and opened from a temporary folder. It then opens a
 * document in a hidden frame, shows it, saves it and downloads a PDF, and at last opens another
 * while somebody writes elsewhere on the page.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { expect, inject, onTestFinished, test } from 'vitest';
import { makeDocx } from '#converter/docx/testing/makeDocx.ts';
import { useBrowser } from './browser.ts';
import { shownEditor } from './editors.ts';
import { fileOf, savedByKey } from './pickedFile.ts';

const browser = useBrowser();

/** What the page defines. */
declare function ask(method: string, params?: object): Promise<{ phase: string }>;

test('the host page of the README opens a document out of sight, shows it whole, keeps it and makes a PDF', async () => {
  const readme = readFileSync(join(import.meta.dirname, '../../README.md'), 'utf8');
  // Takes the first HTML block that begins with a doctype, up to the nearest closing fence.
  const [, example] = /```html\n(<!doctype html>.*?)```/s.exec(readme)!;
  const folder = mkdtempSync(join(tmpdir(), 'host-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const saved = join(folder, 'host.html');
  writeFileSync(saved, example!.replace('http://127.0.0.1:8080/', inject('address')));
  const { page, errors } = await browser.open(pathToFileURL(saved).href);
  const frame = page.locator('iframe');
  await frame.evaluate((element) => {
    element.style.display = 'none';
  });
  const file = makeDocx({ body: '<w:p><w:r><w:t>Text</w:t></w:r></w:p>' });
  await page.setInputFiles('input', fileOf('letter.docx', file));
  await page.waitForFunction(async () => (await ask('describe')).phase === 'ready');
  await frame.evaluate((element) => {
    element.style.display = '';
  });
  const editor = await shownEditor((await (await frame.elementHandle())!.contentFrame())!);
  // An editor that started without a size must fill the frame once shown, so its status bar ends
  // exactly at the bottom.
  const bottom = await editor.locator('.statusbar').evaluate((bar) => innerHeight - bar.getBoundingClientRect().bottom);
  expect(bottom).toBe(0);
  await editor.locator('#id_viewer_overlay').click();
  await page.keyboard.type('More ');
  // A .docx is a ZIP archive, and those begin with PK.
  expect(new TextDecoder().decode((await savedByKey(page)).subarray(0, 2))).toBe('PK');
  // The wait starts before the click, or a quick download could slip by.
  const [download] = await Promise.all([page.waitForEvent('download'), page.click('button')]);
  expect(readFileSync(await download.path(), 'latin1').slice(0, 5)).toBe('%PDF-');

  // Who writes to somebody while a document opens keeps the keys.
  await page.evaluate(
    async (bytes) => {
      const letter = document.body.appendChild(document.createElement('textarea'));
      const opening = ask('open', { name: 'next.docx', data: new Uint8Array(bytes) });
      await ask('describe');
      letter.focus();
      await opening;
    },
    [...file],
  );
  // Leaves the editor time to take the focus late, which would send "Hello" to the document.
  await page.waitForTimeout(300);
  await page.keyboard.type('Hello');
  expect(await page.locator('textarea').inputValue()).toBe('Hello');
  expect(errors).toEqual([]);
});
