/*
 * Runs the viewer between a host page and two scripts that take the place of the converter and the
 * editor. The converter returns as text what it was given, so an expected string shows which file,
 * pictures and fonts reached it. The editor answers at once and prints its options as text. A test
 * sets up the routes, loads the host's page and then sends calls, comparing replies, events and
 * the messages that the editor kept. Requests are often sent together on purpose, to see which one
 * ends another.
 */
import type { Page } from 'playwright-core';
import { expect, inject, test } from 'vitest';
import { useBrowser } from './browser.ts';
import { useHost } from './viewer-host.ts';

const browser = useBrowser();
/**
 * Starts and stops its server by hooks of the test run, so it has to be called here and not within
 * a test.
 */
const host = useHost();

// The viewer's part in opening, editing and printing, with a converter and an editor that answer by the book.

/** Tells in its output what it was given. A file that holds "abort" breaks it. */
const converter = `
  const fonts = new Set();
  let local = [];
  const text = (file) => new Response(file).text();
  onmessage = async ({ data: { id, type, ...message } }) => {
    if (type === 'fonts') message.files.forEach((name) => fonts.add(name));
    if (type === 'localFonts') local = [...message.files.keys()];
    if (type !== 'convert') return postMessage({ id, ok: true, loaded: fonts.size, bytes: 0, total: fonts.size, missing: new Map() });
    const input = (await text(message.input)).replace('\\x01', '');
    if (input.includes('abort')) return postMessage({ id, ok: false, error: 'out of memory', log: [], aborted: true });
    const given = [];
    for (const [name, file] of message.files ?? []) given.push(name + '=' + (await text(file)));
    const output = [message.inputName, input, ...given, ...fonts, ...local].join(' ');
    const media = new Map(message.outputName === 'editor.bin' ? [['image1.png', new Blob(['png'])]] : []);
    postMessage({ id, ok: true, exitCode: 0, convertMs: 5, output: new TextEncoder().encode(output), media, log: [], losses: [] });
  };`;

/** Speaks with its embedder as an editor does, and prints its document's address count. */
const editor = `<script>
  const frameEditorId = new URLSearchParams(location.search).get('frameEditorId');
  const send = (event, data) => parent.postMessage(JSON.stringify({ event, data, frameEditorId }), '*');
  window.heard = [];
  window.save = (endSaveChanges) => send('onDocumentServerMessage', { type: 'saveChanges', endSaveChanges });
  window.lock = (block) => send('onDocumentServerMessage', { type: 'getLock', block });
  window.print = (text) => parent.APP.printPdf({ data: new TextEncoder().encode(text) }, () => {});
  const record = (name) => class { constructor(...values) { this.values = values; } ['kwe_set' + name](value) { this.inner = value; } };
  window.Kwe = {
    c_oKweFileType: { PDF: 7 }, c_oKwePrintType: { EntireWorkbook: 3 },
    kwe_CDownloadOptions: record('AdvancedOptions'), kwe_CAdjustPrint: record('PrintType'),
  };
  addEventListener('message', async ({ data }) => {
    const message = JSON.parse(data);
    heard.push(message);
    if (message.command !== 'openDocument') return;
    const text = await (await fetch(message.data.doc.url)).text();
    window.editor = {
      kwe_getPageCount: () => 3,
      kwe_getEditorBinary: () => new TextEncoder().encode('edited'),
      kwe_DownloadAs: ({ signal, ...options }) =>
        setTimeout(() => window.silent || signal.aborted || print('pages of ' + JSON.stringify(options)), 50),
    };
    send('onDocumentReady');
  });
  send('onAppReady');
</script>`;

/**
 * Has to run before the viewer loads, since routes don't change what is already there. The object
 * it returns stays live: manifests goes on counting after the call.
 */
async function useFakes(page: Page): Promise<{ manifests: number }> {
  const served = { manifests: 0 };
  await page.route('**/kvt-worker*', (route) => route.fulfill({ contentType: 'text/javascript', body: converter }));
  await page.route('**/*editor/main/index*.html*', (route) =>
    route.fulfill({ contentType: 'text/html', body: editor }),
  );
  await page.route('**/math-fonts.json', (route) => route.fulfill({ json: { files: [], faces: {} } }));
  await page.route('**/fonts-manifest.json', (route) => {
    served.manifests++;
    // The first request for the font list fails and later ones succeed, so each test can show both
    // what happens without fonts and that they are asked for again.
    return served.manifests === 1
      ? route.fulfill({ status: 404 })
      : route.fulfill({ json: { base: 'fonts/', files: ['pack.ttf'] } });
  });
  return served;
}

declare global {
  function openText(name: string, text: string): ReturnType<typeof call>;
  function textOf(reply: Awaited<ReturnType<typeof call>>): string | undefined;
}

async function openHost(): Promise<{ page: Page; served: { manifests: number } }> {
  const { page } = await browser.open('about:blank');
  const served = await useFakes(page);
  await host.open(page);
  await page.evaluate(() => {
    // A file of letters alone would be a text, whatever its name says.
    window.openText = (name, text) => call('open', { name, data: new TextEncoder().encode(`${text}\x01`) });
    // Gives the bytes of a good reply as text, or else its error, so that one comparison covers
    // both.
    window.textOf = ({ ok, error, result }) => (ok ? new TextDecoder().decode(result?.['bytes'] as Uint8Array) : error);
  });
  return { page, served };
}

/**
 * It looks the frame up on each call, as another document may bring another frame. An editor must
 * already be open.
 */
const editorOf = (page: Page) => page.frames().find((frame) => frame.url().includes('/main/index'))!;

test('a document opens, is edited, converted and printed', async () => {
  const { page, served } = await openHost();
  const opened = await page.evaluate(async () => (await openText('My.report.xls', 'file')).result);
  // The picture comes from the converter, which adds one when it makes editor.bin, and the 3 pages
  // from the editor's page count.
  expect(opened).toMatchObject({
    phase: 'ready',
    document: { name: 'My.report.xls', docType: 'cell', media: 1, mathPictures: 0 },
    editor: { api: true, downloadAs: true, pages: 3 },
  });
  // The first PDF finds no fonts, the next one asks for them again. Of two at once, the newer one ends the other.
  expect(await page.evaluate(async () => textOf(await call('exportPdf')))).toBe(
    'the fonts could not be loaded: fonts-manifest.json is missing',
  );
  const pdfs = await page.evaluate(async () => (await Promise.all([call('exportPdf'), call('exportPdf')])).map(textOf));
  // What the editor was asked to print: options made with 7, the PDF type, holding a print setting
  // of 3, the entire workbook.
  const printed = 'pages of {"values":[7],"inner":{"values":[],"inner":3}}';
  // Reads from the inside out. Opening turned "file" into "input.xls file"; the PDF conversion got
  // that as output.bin, then the printed pages, the picture and the font.
  const pdf = `output.bin input.xls file pdf.bin=${printed} media/image1.png=png pack.ttf`;
  expect(pdfs).toEqual(['superseded', pdf]);
  // One failed request and one that both exports shared, or that the second found done.
  expect(served.manifests).toBe(2);

  const convert = () => page.evaluate(async () => textOf(await call('convert', { to: 'out.csv' })));
  // Nothing has been changed yet, so the file as it was opened is converted, not what the editor
  // holds.
  expect(await convert()).toBe('input.xls file pack.ttf');
  const frame = editorOf(page);
  const answers = await frame.evaluate(async () => {
    const scope = window as unknown as { heard: { command: string; data: unknown }[] } & Record<
      'save' | 'lock',
      (value: unknown) => void
    >;
    // A block is named by a string or by an object with a guid. The locks in the answer are keyed
    // by that name, so these two become a and b.
    scope.lock(['a', { guid: 'b' }]);
    // False marks a part of a save with more to come; its answer is savePartChanges. True ends the
    // save, and so does undefined: both get unSaveLock, with index 1 and then 2.
    scope.save(false);
    scope.save(true);
    scope.save(undefined);
    const isAnswer = ({ command }: { command: string }): boolean => command === 'documentServerMessage';
    while (scope.heard.filter(isAnswer).length < 4) await new Promise((resolve) => setTimeout(resolve, 10));
    return scope.heard.filter(isAnswer).map(({ data }) => data);
  });
  expect(answers).toMatchObject([
    { type: 'getLock', locks: { a: { block: 'a' }, b: { block: { guid: 'b' } } } },
    { type: 'savePartChanges', changesIndex: 0 },
    { type: 'unSaveLock', index: 1, syncChangesIndex: 1 },
    { type: 'unSaveLock', index: 2 },
  ]);
  // A changed document is converted as it is now.
  expect(await convert()).toBe('input.xlsy edited media/image1.png=png pack.ttf');

  await frame.evaluate(() => (window as unknown as { print(text: string): void }).print('by hand'));
  const event = await page.evaluate(async () => {
    const { data } = await eventNamed('pdf');
    const text = new TextDecoder().decode(data['data'] as ArrayBuffer);
    return { name: data['name'], text, names: events.map(({ event: name }) => name) };
  });
  expect(event.name).toBe('My.report.pdf');
  expect(event.text).toContain('pdf.bin=by hand');
  // The exports asked for by call were answered by replies and raised no pdf event; only printing
  // by hand did. Three saves gave a single modified event.
  expect(event.names).toEqual(['ready', 'modified', 'pdf']);
});

test('another document ends what waits for the last one; a broken converter is replaced with its fonts', async () => {
  const { page } = await openHost();
  await page.evaluate(() => openText('one.docx', 'one'));
  // Uses up the failing font list, so that the exports below get as far as the editor.
  await page.evaluate(() => call('exportPdf'));
  // This editor now never prints, so exports stay waiting until something ends them.
  await editorOf(page).evaluate(() => Object.assign(window, { silent: true }));
  const answers = await page.evaluate(async () => {
    const waiting = [call('exportPdf'), call('exportPdf')];
    // Time for the second export to end the first and reach the editor before another document
    // comes.
    await new Promise((resolve) => setTimeout(resolve, 200));
    const replaced = openText('two.docx', 'two');
    const last = await openText('three.docx', 'three');
    // Neither of these two waits for the other. The first breaks the converter, and the second
    // must still be carried out, with the open document "three".
    const broken = call('convert', { name: 'x.docx', to: 'x.txt', data: new TextEncoder().encode('abort') });
    const after = call('convert', { to: 'x.txt' });
    return {
      waiting: (await Promise.all([...waiting, replaced])).map(({ error }) => error),
      phase: last.result?.['phase'],
      broken: textOf(await broken),
      after: textOf(await after),
      pdf: textOf(await call('exportPdf')),
    };
  });
  // Only the last document opened remains. The opening of "two" was overtaken by "three", whose
  // new editor isn't silent and prints again. A text document gets no print setting, so its
  // options end after the 7.
  expect(answers).toEqual({
    waiting: ['superseded', 'superseded', 'superseded'],
    phase: 'ready',
    broken: 'out of memory',
    after: 'input.docx three',
    pdf: 'output.bin input.docx three pdf.bin=pages of {"values":[7]} media/image1.png=png pack.ttf',
  });
});

test('without a host a printed document is saved as a download', async () => {
  const { page } = await browser.open('about:blank');
  await useFakes(page);
  await page.goto(new URL('viewer/index.html', inject('address')).href);
  await page.setInputFiles('#file', { name: 'notes.rtf', mimeType: '', buffer: Buffer.from('file') });
  // The picker goes away once a document is open; before that, editorOf could find no editor.
  await page.locator('#picker').waitFor({ state: 'hidden' });
  const print = (): Promise<void> =>
    editorOf(page).evaluate(() => (window as unknown as { print(text: string): void }).print('by hand'));
  // The first time there are no fonts.
  await Promise.all([page.waitForEvent('console', (message) => message.text().includes('PDF failed')), print()]);
  // The download is awaited from before the printing starts. This second try finds the fonts, and
  // the name comes from notes.rtf with its ending replaced.
  const [saved] = await Promise.all([page.waitForEvent('download'), print()]);
  expect(saved.suggestedFilename()).toBe('notes.pdf');
});
