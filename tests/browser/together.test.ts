import type { Frame, Page } from 'playwright-core';
import { expect, inject, test } from 'vitest';
import { makePackage } from '#converter/package/testing/makePackage.ts';
import { useBrowser } from './browser.ts';
import { shownEditor } from './editors.ts';
import { letter } from './packages.ts';

// Two people have one document open, each in a browser of his own. The development server is their host.

const browser = useBrowser();

interface Host {
  call(method: string): Promise<unknown>;
  events: { event: string; data: Record<string, unknown> }[];
}
declare global {
  var host: Host;
}

interface Person {
  readonly page: Page;
  readonly editor: Frame;
  readonly errors: string[];
}

async function join(room: string, name: string, phone = false): Promise<Person> {
  const { page, errors } = await browser.open('relay/page', {
    viewport: phone ? { width: 390, height: 780 } : { width: 1100, height: 700 },
    ...(phone && { hasTouch: true, isMobile: true }),
  });
  // As a text: imports of functions that are sent to a page are those of the tests.
  await page.evaluate(`(async () => {
    document.body.innerHTML = '<iframe style="position:fixed;inset:0;width:100%;height:100%;border:0"></iframe>';
    const { join } = await import('/relay/host.js');
    globalThis.host = await join(document.querySelector('iframe'), '${room}', { member: '${name}', name: '${name}' });
  })()`);
  const viewer = await (await page.waitForSelector('iframe')).contentFrame();
  return { page, editor: await shownEditor(viewer!), errors };
}

/** Begins a session with a small letter. */
async function begin(): Promise<string> {
  const room = `test-${Date.now()}`;
  const file = new URL(`relay/${room}/file?name=letter.docx`, inject('address'));
  await fetch(file, { method: 'POST', body: Uint8Array.from(makePackage(letter)) });
  return room;
}

const textOf = (editor: Frame): Promise<string> =>
  editor.evaluate(() =>
    (window as unknown as { editor: { logicDocument: { GetText(): string } } }).editor.logicDocument.GetText(),
  );

test('two people see each other, type in one text, and write to each other', async () => {
  const room = await begin();
  const anna = await join(room, 'Anna');
  const ben = await join(room, 'Ben', true);

  // Each is in the other's title bar, and his cursor in the other's text.
  await expect.poll(() => anna.editor.locator('.header-users .btn-header').textContent()).toContain('2');
  await anna.editor.locator('#header use[href="#btn-save-coauth"]').waitFor();
  await anna.page.mouse.click(500, 300);
  await anna.page.keyboard.type('Dear Ben, ');
  await expect.poll(() => textOf(ben.editor)).toContain('Dear Ben, ');
  expect(await textOf(ben.editor)).toBe(await textOf(anna.editor));
  const caret = ben.editor.locator('.person-caret');
  await caret.waitFor();
  // On a phone a name would lie over the text: it comes at a tap.
  expect(await caret.locator('span').isVisible()).toBe(false);
  const { x, y, height } = (await caret.boundingBox())!;
  await ben.page.touchscreen.tap(x, y + height / 2);
  await expect.poll(() => caret.textContent()).toBe('Anna');

  // The chat tells of news until somebody reads them.
  await anna.editor.locator('.btn-category:has(use[href="#btn-menu-chat"])').click();
  await anna.editor.locator('#chat-msg-text').fill('Is <b>this</b> right?');
  await anna.editor.locator('#chat-msg-btn-add').click();
  await expect.poll(() => anna.editor.locator('#chat-messages p').textContent()).toBe('Is <b>this</b> right?');

  // Who has typed nothing saves all words, too, and says how far the list of the session is in the file.
  await ben.page.evaluate(() => host.call('save').catch(() => undefined));
  const saved = await ben.page.evaluate(() => host.events.find(({ event }) => event === 'saved')?.data);
  expect(saved).toMatchObject({ name: 'letter.docx', entry: expect.any(Number) });
  expect([...anna.errors, ...ben.errors]).toEqual([]);
});

test('an earlier version lies over the document, with what was deleted, and leaves it as it was', async () => {
  const { page, editor, errors } = await join(await begin(), 'Anna');
  await page.mouse.click(500, 300);
  await page.keyboard.press('Control+A');
  await page.keyboard.type('News');
  await expect.poll(() => textOf(editor)).toContain('News');
  await editor.locator('#review').click();
  await editor.locator('[data-slot=history] button').click();
  await editor.locator('.history-list .tree-item').first().click();
  const version = (): Frame | undefined => page.frames().find((frame) => frame.url().includes('=version-'));
  const shown = async (): Promise<string> => textOf(version()!).catch(() => '');
  await expect.poll(shown, { timeout: 20_000 }).toContain('News');
  await editor.locator('.history-options button').click();
  await editor.getByText('Show deleted text').click();
  await expect.poll(shown).toContain('Letter');
  await editor.getByText('Back to the document').click();
  await expect.poll(version).toBeUndefined();
  expect(await textOf(editor)).not.toContain('Letter');
  // What others have by now is a step of its own.
  const undo = async (): Promise<string> => {
    await page.keyboard.press('Control+Z');
    return textOf(editor);
  };
  await expect.poll(undo).toContain('Letter');
  expect(errors).toEqual([]);
});
