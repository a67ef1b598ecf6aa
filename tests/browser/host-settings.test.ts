import { expect, test } from 'vitest';
import { makePackage } from '#converter/package/testing/makePackage.ts';
import { useBrowser } from './browser.ts';
import { tellEditor, useHost } from './viewer-host.ts';

// What the page around an editor says of it, and asks of it.

const browser = useBrowser();
const host = useHost();

test('the page around the editor names a folder to go back to, and puts text at the cursor', async () => {
  const { page, errors } = await browser.open('about:blank');
  await host.open(page);
  await page.evaluate(() => eventNamed('ready'));
  const document = makePackage({
    'word/document.xml': { text: '<w:document><w:body><w:p><w:r><w:t>!</w:t></w:r></w:p></w:body></w:document>' },
  });
  const bytes = [...document];
  await page.evaluate((given) => call('open', { name: 'Note.docx', data: new Uint8Array(given) }), bytes);
  const frame = page.frames().find((one) => one.name() === 'frameEditor')!;
  await frame.locator('#loading-mask').waitFor({ state: 'detached' });
  await tellEditor(frame, 'insertPlainText', 'Hello');
  const text = (): Promise<string> =>
    frame.evaluate(() => {
      const { editor } = window as unknown as { editor: { logicDocument: { GetText(): string } } };
      return editor.logicDocument.GetText().trim();
    });
  await expect.poll(text).toBe('Hello!');

  const url = 'about:blank#folder';
  await tellEditor(frame, 'init', {
    config: { mode: 'edit', region: 'de-DE', customization: { goback: { url }, leftMenu: false } },
  });
  await frame.getByText('File', { exact: true }).click();
  const folder = page.context().waitForEvent('page');
  await frame.getByText('Open the folder').click();
  expect((await folder).url()).toContain('about:blank');
  expect(errors).toEqual([]);
});
