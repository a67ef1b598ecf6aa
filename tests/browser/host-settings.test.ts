import { expect, test } from 'vitest';
import { makeDocx } from '#converter/docx/testing/makeDocx.ts';
import { useBrowser } from './browser.ts';
import { tellEditor } from './editors.ts';
import { openFile, useHost } from './viewer-host.ts';

// What the page around an editor says of it, and asks of it.

const browser = useBrowser();
const host = useHost();

test('the page around the editor names a folder to go back to, and puts text at the cursor', async () => {
  const { page, errors } = await browser.reopen('about:blank');
  await host.open(page);
  const frame = await openFile(page, 'Note.docx', makeDocx({ body: '<w:p><w:r><w:t>!</w:t></w:r></w:p>' }));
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
