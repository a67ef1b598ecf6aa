import { expect, inject, test } from 'vitest';
import { makeDocx } from '#converter/docx/testing/makeDocx.ts';
import { ZipArchive } from '#pravik/common/base/zip/ZipArchive.ts';
import { useBrowser } from './browser.ts';

// The open document beside another version of it, which the person picks.

const browser = useBrowser();
const run = (text: string): string => `<w:r><w:t xml:space="preserve">${text}</w:t></w:r>`;
const file = (name: string, ...paragraphs: string[]): { name: string; mimeType: string; buffer: Buffer } => ({
  name,
  mimeType: 'application/octet-stream',
  buffer: Buffer.from(makeDocx({ body: paragraphs.map((content) => `<w:p>${content}</w:p>`).join('') })),
});

test('what another version has changed is marked, once its own changes count as accepted', async () => {
  const { page, errors } = await browser.open(new URL('viewer/index.html', inject('address')).href);
  await page
    .locator('input[type=file]')
    .setInputFiles(file('Old.docx', run('The old text'), run('stays'), run('goes')));
  const frame = (await (await page.waitForSelector('iframe:visible')).contentFrame())!;
  await frame.locator('#loading-mask').waitFor({ state: 'detached' });
  await frame.getByRole('tab', { name: 'Review' }).click();
  const compare = async (answer: string): Promise<void> => {
    await frame.getByRole('button', { name: 'Compare', exact: true }).click();
    const item = frame.getByText('Document from a file').filter({ visible: true });
    const [chooser] = await Promise.all([page.waitForEvent('filechooser'), item.click()]);
    const added = `<w:ins w:id="1" w:author="B">${run('new')}</w:ins>`;
    await chooser.setFiles(file('New.docx', `${run('The ')}${added}${run(' text')}`, run('stays')));
    await frame.getByRole('button', { name: answer, exact: true }).click();
  };
  const saved = async (): Promise<string> => {
    const [download] = await Promise.all([page.waitForEvent('download'), page.keyboard.press('Control+S')]);
    const chunks: Buffer[] = [];
    for await (const chunk of await download.createReadStream()) chunks.push(chunk as Buffer);
    const document = ZipArchive.open(new Uint8Array(Buffer.concat(chunks)))!.getFile('word/document.xml')!;
    return new TextDecoder().decode(document);
  };
  const marked = (xml: string): string[] =>
    Array.from(
      xml.matchAll(/<w:(ins|del) [^>]*[^/]>.*?<\/w:\1>/gs),
      ([all, kind]) => `${kind} ${all.replace(/<[^>]*>|\s/g, '')}`,
    );

  await compare('No');
  expect(marked(await saved())).toEqual([]);
  await compare('Yes');
  await expect.poll(async () => marked(await saved())).toEqual(['del old', 'ins new', 'del goes']);
  expect(errors).toEqual([]);
});
