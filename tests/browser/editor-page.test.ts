import type { Frame, Page } from 'playwright-core';
import { expect, inject, test } from 'vitest';
import { useBrowser } from './browser.ts';

const browser = useBrowser();

/** A page that embeds an editor and keeps what it hears from it. */
const embedder = (lang: string): string => `<!doctype html>
<style>html, body, iframe { margin: 0; width: 100%; height: 100%; border: 0 }</style>
<div id="placeholder"></div>
<script src="/ombrel/apps/api/documents/api.js"></script>
<script>
  window.heard = [];
  const keep = (name) => ({ data }) => heard.push([name, data]);
  const names = ['onAppReady', 'onDocumentReady', 'onDocumentServerMessage', 'onError'];
  window.docEditor = new VeriZIR.DocEditor('placeholder', {
    documentType: 'word',
    document: { url: 'blob:document', title: 'Report.docx', fileType: 'docx', key: 'k1' },
    editorConfig: { lang: '${lang}', mode: 'edit', user: { id: 'u1', name: 'Ann' } },
    events: Object.fromEntries(names.map((name) => [name, keep(name)])),
  });
</script>`;

/** An engine that answers by the book, in place of the real one. */
const engine = `
  class Engine {
    handlers = {};
    calls = [];
    kwe_registerCallback(name, handler) { (this.handlers[name] ??= []).push(handler); }
    send(name, ...values) { for (const handler of this.handlers[name] ?? []) handler(...values); }
    kwe_LoadDocument(info) { this.info = info; }
    kwe_onServerMessage(message) { this.calls.push(message); }
    kwe_enableKeyEvents() {}
    Resize() {}
  }
  export const loadEngine = async () => Engine;
  export const createEditorApi = (Engine) => (window.editor = new Engine());`;

interface Heard {
  heard: [name: string, data: unknown][];
}

async function embed(site: string, { lang = 'en', isDark = false } = {}): Promise<{ page: Page; frame: Frame }> {
  const { page } = await browser.open('viewer/index.html');
  await page.emulateMedia({ colorScheme: isDark ? 'dark' : 'light' });
  await page.route('**/embedder.html', (route) => route.fulfill({ contentType: 'text/html', body: embedder(lang) }));
  await page.route('**/documenteditor/main/app/engine.ts*', (route) =>
    route.fulfill({ contentType: 'text/javascript', body: engine }),
  );
  await page.goto(new URL('embedder.html', site).href);
  await page.waitForFunction(() => (window as unknown as Heard).heard.some(([name]) => name === 'onAppReady'));
  return { page, frame: page.frames()[1]! };
}

const heardBy = (page: Page): Promise<Heard['heard']> =>
  page.evaluate(() => (window as unknown as Heard).heard.filter(([name]) => name !== 'onAppReady'));

test('the page shows an editor on its way, in the colours of the system', async () => {
  const { frame } = await embed(inject('address'), { isDark: true });
  await frame.locator('#loadmask-text').filter({ hasText: 'Loading document' }).waitFor();
  const classes = await frame.evaluate(() => document.body.className.split(' '));
  expect(classes).toEqual(expect.arrayContaining(['theme-dark', 'theme-type-dark', 'pixel-ratio__1']));
  expect(await frame.locator('#sktoolbar').isVisible()).toBe(true);
  expect(await frame.title()).toBe('Quorvane Document Editor');
});

test('embedder, page and engine speak with each other', async () => {
  const { page, frame } = await embed(inject('sources'));
  await frame.waitForFunction(() => 'editor' in window);
  const info = await frame.evaluate(() => (window as unknown as { editor: { info: unknown } }).editor.info);
  expect(info).toMatchObject({ url: 'blob:document', title: 'Report.docx', user: { id: 'u1', name: 'Ann' } });

  type Fake = { editor: { calls: unknown[]; send(name: string, value?: unknown): void } };
  await frame.evaluate(() => {
    const { editor } = window as unknown as Fake;
    editor.send('kwe_onDocumentServerMessage', { type: 'isSaveLock' });
    editor.send('kwe_onDocumentContentReady');
  });
  await frame.locator('#loading-mask').waitFor({ state: 'detached' });
  expect(await heardBy(page)).toEqual([
    ['onDocumentServerMessage', { type: 'isSaveLock' }],
    ['onDocumentReady', undefined],
  ]);
  await page.evaluate(() => {
    const { docEditor } = window as unknown as { docEditor: { sendMessageToQV(message: unknown): void } };
    docEditor.sendMessageToQV({ type: 'saveLock' });
  });
  await frame.waitForFunction(() => (window as unknown as Fake).editor.calls.length > 0);
  expect(await frame.evaluate(() => (window as unknown as Fake).editor.calls)).toEqual([{ type: 'saveLock' }]);
});
