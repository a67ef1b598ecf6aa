/*
 * Puts pictures into a text document in a real browser and checks them where they end up, in the
 * exported PDF. One test goes through the Insert menu with a picture drawn on a canvas, the other
 * drops two files on the editor. Both then export through the page of the host and let the program
 * pdfimages list the pictures, again and again until the list fits, so that program has to be
 * installed.
 */
import { execFileSync } from 'node:child_process';
import { expect, test } from 'vitest';
import { makePackage } from '#converter/package/testing/makePackage.ts';
import { useBrowser } from './browser.ts';
import { letter } from './packages.ts';
import { openFile, useHost } from './viewer-host.ts';

const browser = useBrowser();
const host = useHost();

/** What a camera says that was held upright, so that its picture lies on its side. */
const heldUpright = Buffer.from(
  'ffe1001e457869660000 49492a0008000000 0100 1201 0300 01000000 06000000'.replaceAll(' ', ''),
  'hex',
);

test.each([
  ['photo.jpg', 'image/jpeg', '30 60 jpeg'],
  ['sticker.webp', 'image/webp', '60 30 image'],
])('%s goes into a document as every program and every PDF shows it', async (name, type, expected) => {
  const { page, errors } = await browser.reopen('about:blank');
  await host.open(page);
  const frame = await openFile(page, 'a.docx', makePackage(letter));
  const made = await page.evaluate(async (mime) => {
    const canvas = new OffscreenCanvas(60, 30);
    canvas.getContext('2d')!.fillRect(0, 0, 30, 30);
    return [...new Uint8Array(await (await canvas.convertToBlob({ type: mime })).arrayBuffer())];
  }, type);
  // The block goes right behind the two bytes that begin a JPEG file. The canvas is 60 wide and 30
  // high, so the expected 30 60 means that the turn has been carried out.
  if (type === 'image/jpeg') made.splice(2, 0, ...heldUpright);
  await frame.getByText('Insert', { exact: true }).first().click();
  await frame.getByText('Picture', { exact: true }).first().click();
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), frame.getByText('From a file…').click()]);
  await chooser.setFiles({ name, mimeType: type, buffer: Buffer.from(made) });
  await expect
    .poll(async () => {
      const bytes = await page.evaluate(async () => [...((await call('exportPdf')).result!['bytes'] as Uint8Array)]);
      const list = execFileSync('pdfimages', ['-list', '-'], { input: Uint8Array.from(bytes), encoding: 'utf8' });
      // Two lines of headings come first, so index 2 is the first picture. While there is none,
      // the line is empty, kind is undefined and the poll goes on.
      const [, , kind, width, height, , , , coding] = (list.split('\n')[2] ?? '').trim().split(/\s+/);
      return kind && `${width} ${height} ${coding}`;
    })
    .toBe(expected);
  expect(errors).toEqual([]);
});

test('dropped pictures come into the document in their order', async () => {
  const { page, errors } = await browser.reopen('about:blank');
  await host.open(page);
  const frame = await openFile(page, 'a.docx', makePackage(letter));
  await frame.evaluate(async () => {
    const data = new DataTransfer();
    for (const width of [40, 20]) {
      const canvas = new OffscreenCanvas(width, 10);
      canvas.getContext('2d')!.fillRect(0, 0, width, 10);
      // The widths tell the files apart in the PDF. 40 comes before 20, so sorting by name or by
      // width would turn the order round and be noticed.
      data.items.add(new File([await canvas.convertToBlob()], `${width}.png`, { type: 'image/png' }));
    }
    // dispatchEvent answers false once a listener has prevented the default, which it can do only
    // if the event is cancelable.
    const event = new DragEvent('drop', { bubbles: true, cancelable: true, dataTransfer: data });
    // Unanswered, it would lead the browser away.
    if (document.getElementById('editor_sdk')!.dispatchEvent(event)) throw new Error('nobody took the files');
  });
  await expect
    .poll(async () => {
      const bytes = await page.evaluate(async () => [...((await call('exportPdf')).result!['bytes'] as Uint8Array)]);
      const list = execFileSync('pdfimages', ['-list', '-'], { input: Uint8Array.from(bytes), encoding: 'utf8' });
      return list.split('\n').flatMap((line) => /image +(\d+)/.exec(line)?.[1] ?? []);
    })
    .toEqual(['40', '20']);
  expect(errors).toEqual([]);
});
