/*
 * Runs a sample plug-in inside the editor and checks what it can do, and what others can't do in
 * its name. The pages of the plug-in are served by routes in the browser, so they have to be in
 * place before the document opens. Tests then look from three sides: at the frame of the plug-in,
 * at the editor's own model, and at the page of the host, which sends messages through
 * call('plugin'). Much of this goes between windows and takes time, hence the polling.
 */
import { readFileSync } from 'node:fs';
import type { Frame, Page } from 'playwright-core';
import { expect, inject, test } from 'vitest';
import { makeDocx } from '#converter/docx/testing/makeDocx.ts';
import { madeDocument } from '#pravik/pdf/testing/madePdf.ts';
import { holdBack, useBrowser } from './browser.ts';
import { openFile, useHost } from './viewer-host.ts';

// Pages of others that work on the open document, and what they can't do.

const browser = useBrowser();
const host = useHost();

/**
 * Seven words, with "the" at 3 to 6 and at 17 to 20. The counts and marks expected below rest on
 * this sentence.
 */
const file = makeDocx({ body: '<w:p><w:r><w:t>In the beginning the end is far.</w:t></w:r></w:p>' });
const files = { 'index.html': 'text/html', 'config.json': 'application/json' };

async function openWithPlugin(
  page: Page,
  autostart: readonly string[] = [],
  name = 'Words.docx',
  data = file,
  more: Record<string, unknown> = {},
): Promise<Frame> {
  // What authors put beside their page.
  const script = await fetch(new URL('ombrel/apps/api/plugins/plugin.js', inject('address')));
  const body = await script.text();
  await page.route('**/words/plugin.js', (route) => route.fulfill({ contentType: 'text/javascript', body }));
  // The star at the end lets queries through, so index.html?more gets the same page as index.html.
  for (const [name, contentType] of Object.entries(files))
    await page.route(`**/words/${name}*`, (route) =>
      route.fulfill({ contentType, body: readFileSync(new URL(`../pages/plugins/${name}`, import.meta.url)) }),
    );
  // A second plug-in that names only the PDF editor. It shows whether the list is sorted out by
  // kind of document; its page a.html has no route, as no test opens it.
  await page.route('**/others/config.json', (route) =>
    route.fulfill({
      json: { name: 'Pages', guid: 'pages', variations: [{ type: 'panel', url: 'a.html', EditorsSupport: ['pdf'] }] },
    }),
  );
  await host.open(page);
  // plugins stands behind more, so a caller can add settings such as mode but can't replace the
  // two plug-ins.
  return openFile(page, name, data, {
    ...more,
    plugins: { pluginsData: ['/words/config.json', '/others/config.json'], autostart },
  });
}
/**
 * Undefined while the plug-in is closed, which tests use to see it go. Windows it opens from
 * index.html have a fitting address too, and the first match among the frames is taken.
 */
const pluginOf = (page: Page) => page.frames().find((one) => one.url().includes('/words/index.html'));

test('a person opens a plug-in, which reads, marks and changes the text, and closes it', async () => {
  const { page, errors } = await browser.reopen('about:blank', { viewport: { width: 1280, height: 800 } });
  const engine = '**/CPluginsManager-*.js';
  // The script of the plug-in engine is held until release is called. Waiting for its request
  // begins before the document opens, or the request could pass unnoticed. Between the two, the
  // editor is known to have asked and to have got nothing yet.
  const release = await holdBack(page, engine);
  const asked = page.waitForRequest(engine);
  const editor = await openWithPlugin(page);
  await asked;
  // Nobody is offered a button that does nothing yet.
  expect(await editor.locator('#plugins').isVisible()).toBe(false);
  release();
  await editor.locator('#plugins').click();
  await editor.locator('#plugins-panel').getByText('Words').click();
  await expect.poll(() => pluginOf(page)?.locator('#count').textContent()).toBe('7 words (word)');
  // Start and end of the marks in the first paragraph, as the editor itself keeps them, with the
  // end behind the last letter. No annotator or no marks gives an empty list.
  const marked = () =>
    editor.evaluate(() => {
      const { textAnnotator, Content } = (window as unknown as { editor: { logicDocument: Annotated } }).editor
        .logicDocument;
      const ranges = textAnnotator?.getEventObject(Content[0]).ranges.values() ?? [];
      return [...ranges].flatMap((own) => [...own.values()].map(({ start, end }) => [start, end]));
    });
  await expect.poll(marked).toEqual([
    [3, 6],
    [17, 20],
  ]);
  // A window of the plug-in gets its own answers, and goes alone.
  await pluginOf(page)!.evaluate(
    "Plugin.method('ShowWindow', 'cells', { url: 'index.html?c', EditorsSupport: ['cell'] })",
  );
  await pluginOf(page)!.evaluate("Plugin.method('ShowWindow', 'more', { url: 'index.html?more' })");
  const more = () => page.frames().find((one) => one.url().endsWith('?more'));
  await expect.poll(() => more()?.locator('#count').textContent()).toBe('7 words (word)');
  // Two windows were asked for, but 'cells' names only the cell editor and this is a text
  // document, so 'more' stands alone.
  expect(await editor.locator('.plugin-dlg').count()).toBe(1);
  await editor.locator('.plugin-dlg .close').click();
  await expect.poll(more).toBeUndefined();
  // The plug-in closes the window itself when told of the button, and logs only after that.
  // Buttons count from zero, so No in the window 'ask' gives "ask1".
  await pluginOf(page)!.evaluate(`
    Plugin.on('windowButton', ({ id, button }) => Plugin.method('CloseWindow', id).then(() => log(id + button)));
    Plugin.method('ShowWindow', 'ask', { url: 'index.html?more', buttons: [{ text: 'Yes' }, { text: 'No' }] })`);
  await editor.locator('.plugin-dlg').getByText('No').click();
  await pluginOf(page)!.getByText('ask1').waitFor();
  await expect.poll(more).toBeUndefined();
  // The last click was in a window of the plug-in. Without the focus here, the keys would not be
  // sure to reach the text.
  await editor.locator('#area_id').focus();
  await page.keyboard.press('Control+Home');
  await page.keyboard.type('So: ');
  // "So: " is four characters long, and both marks have to move along with their words: 3 becomes
  // 7, 17 becomes 21.
  await expect.poll(marked).toEqual([
    [7, 10],
    [21, 24],
  ]);
  await page.keyboard.press('Control+A');
  await editor.locator('#editor_sdk').click({ button: 'right', position: { x: 300, y: 200 } });
  await editor.getByText('Look it up').click();
  await pluginOf(page)!.getByText('look: So: In the beginning').waitFor();
  await pluginOf(page)!.locator('#replace').click();
  await pluginOf(page)!.getByText('replaced: true').waitFor();
  // The marked words were part of the selection that has been replaced, so their marks must not
  // stay behind.
  await expect.poll(marked).toEqual([]);
  await editor.locator('.plugin-panel .plugin-close button').click();
  await expect.poll(() => pluginOf(page)).toBeUndefined();
  // Scripts bring more of them.
  await editor.evaluate(() => {
    const { Kwe, editor: api } = window as unknown as Scripted;
    const variations = [{ url: 'index.html', EditorsSupport: ['word'], type: 'panel' }];
    Kwe.createPluginsManager(api).loadExtensionPlugins([{ name: 'Late', guid: 'late', variations }]);
  });
  const names = () => editor.locator('#plugins-panel .btn-slot').allInnerTexts();
  // Late joins the list of the running editor without pushing out Words. Pages is missing in both
  // states because it is meant for PDF files.
  await expect.poll(names).toEqual(['Words', 'Late']);
  expect(errors).toEqual([]);
});

test('in a PDF file, people are offered the plug-ins that run there', async () => {
  const { page } = await browser.reopen('about:blank', { viewport: { width: 1280, height: 800 } });
  const editor = await openWithPlugin(page, [], 'Words.pdf', madeDocument([{ lines: ['In the beginning'] }]));
  await editor.locator('#plugins').click();
  expect(await editor.locator('#plugins-panel .btn-slot').allInnerTexts()).toEqual(['Pages']);
});

test('who only reads starts what is made for readers from the title bar', async () => {
  const { page } = await browser.reopen('about:blank', { viewport: { width: 1280, height: 800 } });
  const editor = await openWithPlugin(page, [], 'Words.docx', file, { mode: 'view' });
  // The same entry starts and stops the plug-in, so a second call closes what the first one
  // opened.
  const choose = async (): Promise<void> => {
    await editor.getByRole('button', { name: 'Plugins' }).click();
    await editor.getByRole('menuitemcheckbox', { name: 'Words' }).click();
  };
  await choose();
  await expect.poll(() => pluginOf(page)?.locator('#count').textContent()).toBe('7 words (word)');
  await choose();
  await expect.poll(() => pluginOf(page)).toBeUndefined();
});

interface Scripted {
  readonly Kwe: { createPluginsManager(api: object): { loadExtensionPlugins(list: readonly object[]): boolean } };
  readonly editor: object;
}
/**
 * The marks of a paragraph lie in two levels of maps, which is why marked flattens them. The
 * annotator may be null.
 */
interface Annotated {
  readonly Content: readonly [object];
  readonly textAnnotator: {
    getEventObject(paragraph: object): { ranges: Map<string, Map<string, { start: number; end: number }>> };
  } | null;
}

test('nobody speaks for a plug-in but its own page, and a tool of the host only for itself', async () => {
  const { page } = await browser.reopen('about:blank', { viewport: { width: 390, height: 760 } });
  const editor = await openWithPlugin(page, ['sample-words']);
  await expect.poll(() => pluginOf(page)?.locator('#count').textContent()).toBe('7 words (word)');
  const text = () =>
    editor.evaluate(() =>
      (window as unknown as { editor: { runScript(script: string): Promise<{ value: string }> } }).editor
        .runScript('Api.GetDocument().GetText()')
        .then(({ value }) => value),
    );
  // Harmless in itself, but easy to find in the text should any of the senders below be obeyed.
  const command = { type: 'command', data: 'Api.GetDocument().GetElement(0).AddText("HACKED")' };

  // A page of the editor's own address, and the editor's window itself.
  const message = JSON.stringify({ ...command, guid: 'sample-words' });
  // A frame made by the editor's document shares its address, so the address alone can't tell the
  // message apart from one of the editor. It carries the guid of the running plug-in, yet comes
  // from another window.
  const other = await editor.evaluateHandle(() => document.body.appendChild(document.createElement('iframe')));
  await (await other.contentFrame())!.evaluate((data) => parent.postMessage(data, '*'), message);
  await editor.evaluate((data) => postMessage(data, '*'), message);
  const plugin = (message: object) => page.evaluate((given) => call('plugin', { message: given }), message);
  await plugin({ ...command, guid: 'sample-words' });
  // Had this been obeyed, the plug-in would be closed, which the check for its frame would show.
  await plugin({ type: 'unregister', guid: 'sample-words' });
  // A refused message leaves nothing to wait for, so the test gives a wrong effect time to appear
  // before it looks.
  await page.waitForTimeout(300);
  expect(await text()).not.toContain('HACKED');
  expect(pluginOf(page)).toBeDefined();

  await plugin({ type: 'register', guid: 'tool' });
  // The value of the last expression, 5, comes back to the host as commandReturnData. Once that
  // answer is there, the script has run, and the text can be read without polling.
  await plugin({ type: 'command', guid: 'tool', data: 'Api.GetDocument().GetElement(0).AddText(" Told."); 5' });
  const answer = await page.evaluate(() => eventNamed('plugin'));
  expect(answer).toMatchObject({ data: { type: 'onCommandCallback', guid: 'tool', commandReturnData: 5 } });
  expect(await text()).toContain('far. Told.');
});

test('a tool of the host has its button in an editor without plug-ins', async () => {
  const { page } = await browser.reopen('about:blank');
  await host.open(page);
  const editor = await openFile(page, 'a.docx', makeDocx({ body: '<w:p/>' }));
  const button = { name: 'AddToolbarButton', args: ['view', [{ id: 'b', text: 'Tool of the host' }]] };
  await page.evaluate(async (method) => {
    // Fills in the guid, so that both messages come from one tool. They are sent without waiting
    // in between, registration first.
    const tell = (message: object): Promise<unknown> => call('plugin', { message: { guid: 'tool', ...message } });
    await Promise.all([tell({ type: 'register' }), tell({ type: 'method', ...method })]);
  }, button);
  // The button was put on the tab 'view', so that tab has to be open before the button can be
  // seen.
  await editor.getByRole('tab', { name: 'View', exact: true }).click();
  await editor.getByRole('button', { name: 'Tool of the host' }).waitFor();
});
