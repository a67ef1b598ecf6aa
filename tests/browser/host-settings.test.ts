/*
 * Puts an editor into a host page and checks what passes between them in both directions. Some
 * messages go straight to the editor through `tellEditor`; others go through functions of the host
 * page, which sends calls and collects events. What the editor does with them is read from its
 * document, its menus and the events that come back.
 */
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
  // The cursor is at the start of the document, so the text lands before the exclamation mark.
  await tellEditor(frame, 'insertPlainText', 'Hello');
  const text = (): Promise<string> =>
    frame.evaluate(() => {
      const { editor } = window as unknown as { editor: { logicDocument: { GetText(): string } } };
      return editor.logicDocument.GetText().trim();
    });
  await expect.poll(text).toBe('Hello!');

  const url = 'about:blank#folder';
  // Settings may also come after the document is open; the File menu opened next has to know the
  // folder.
  await tellEditor(frame, 'init', {
    config: { mode: 'edit', region: 'de-DE', customization: { goback: { url }, leftMenu: false } },
  });
  await frame.getByText('File', { exact: true }).click();
  // Listens before the click that opens the new tab.
  const folder = page.context().waitForEvent('page');
  await frame.getByText('Open the folder').click();
  expect((await folder).url()).toContain('about:blank');
  expect(errors).toEqual([]);
});

test('a comment names people whom the host knows, and the host hears of it', async () => {
  const { page, errors } = await browser.reopen('about:blank');
  await host.open(page);
  const file = makeDocx({ body: '<w:p><w:r><w:t>Plan</w:t></w:r></w:p>' });
  const frame = await openFile(page, 'Plan.docx', file, { knowsPeople: true });
  await frame.getByRole('tab', { name: 'Review' }).click();
  await frame.getByRole('button', { name: 'Comment', exact: true }).click();
  await page.keyboard.type('Ask @be');
  // The editor asks for people with what was typed after the @, and the host answers with its
  // list.
  const asked = await page.evaluate(async () => {
    const { data } = await eventNamed('requestPeople');
    const people = [
      { name: 'Ann', email: 'ann@example.org' },
      { name: 'Béla', email: 'bartok@example.org' },
    ];
    return { data, error: (await call('setPeople', { people })).error };
  });
  expect(asked).toEqual({ data: { search: 'be', from: 0, count: 100 }, error: undefined });
  await frame.locator('.mention').waitFor();
  // Enter takes the person found, and Control+Enter sends the comment.
  await page.keyboard.press('Enter');
  await page.keyboard.press('Control+Enter');
  const mention = await page.evaluate(() => eventNamed('mention'));
  // The message names the person by address, not by the name shown.
  expect(mention.data).toMatchObject({ emails: ['bartok@example.org'], message: 'Ask @bartok@example.org' });
  // Whoever waits for a document that is closed meanwhile is told.
  const late = await page.evaluate(async () => {
    // Not awaited yet, so that the document closes while the script is still due.
    const waiting = call('runScript', { script: '1' });
    await call('close');
    return (await waiting).error;
  });
  expect(late).toBe('superseded');
  expect(errors).toEqual([]);
});
