/*
 * Drives the viewer as a host page does, with requests and events, and as a person does, with a
 * chosen or dropped file. It looks at the answers, at the notices on the page and at the errors
 * that the page raises. Most cases are failures: wrong requests, a worker that does not load or
 * stays silent, broken or misnamed files, and senders that are not the host. A test sets up
 * routes, init scripts and listeners before the viewer loads, as they would miss its first
 * requests otherwise.
 */
import { strToU8, zipSync } from 'fflate';
import { expect, inject, test } from 'vitest';
import { makeDocx } from '#converter/docx/testing/makeDocx.ts';
import { encryptFile } from '#converter/encryption/index.ts';
import { useBrowser } from './browser.ts';
import { openFile, useHost } from './viewer-host.ts';

const browser = useBrowser();
const host = useHost();

/**
 * A package with the parts of a Word document but nothing in them: enough to be recognised by its
 * content, not enough to be opened.
 */
const office = [
  ...zipSync({ '[Content_Types].xml': strToU8('<Types/>'), 'word/document.xml': strToU8('<w:document/>') }),
];

test('a host is told when the viewer is ready, and gets one answer for each request', async () => {
  const { page, errors } = await browser.open('about:blank');
  await host.open(page);
  const ready = await page.evaluate(() => eventNamed('ready'));
  expect(ready.data).toEqual({ version: '0.1.0', kvt: 'ready', source: '', crossOriginIsolated: false });
  // The requests go out together without waiting for one another, so an answer has to find its own
  // request.
  const replies = await page.evaluate(async () => {
    // An object has toString without anybody defining it, so looking a method up by name must not
    // find inherited ones.
    const requests = [
      call('describe'),
      call('toString'),
      call(undefined as unknown as string),
      call('exportPdf'),
      call('open', { name: 'a.docx' }),
      call('open', { name: 'a.docx', data: new Uint8Array(3), macros: 'no' }),
      ...['out.csv', 'out.PDF', ''].map((to) => call('convert', { to })),
      call('convert', { to: 'input.docx', name: 'x.docx' }),
      call('convert', { to: 'out.nothing', name: '../../x.docx', data: new Uint8Array(3) }),
    ];
    // Promise.all keeps the order of the requests, whatever order the answers come in, so the list
    // can be compared place by place.
    return (await Promise.all(requests)).map(({ ok, result, error }) => (ok ? result : error));
  });
  // Of the three targets without a file, out.csv fails for want of a document, out.PDF is known as
  // PDF despite its capitals, and the empty name is refused for having no extension.
  expect(replies).toEqual([
    {
      phase: 'none',
      error: null,
      timings: {},
      kvt: 'ready',
      document: null,
      localFonts: null,
      editor: { api: false, downloadAs: false, pages: null },
    },
    'unknown method: toString',
    'a request needs the name of a method',
    'no document is open',
    'open needs a name, and the bytes of a file as data',
    'macros needs to be true or false',
    'no document is open',
    'PDF needs the layout engine: open the document and call exportPdf',
    'convert needs "to", a file name whose extension names the format',
    'to convert another file, convert needs its name and data',
    'kvt exit=4: this document can be had as .docx, and as a PDF from exportPdf',
  ]);
  // Refused requests are ordinary answers and must not surface as errors of the page.
  expect(errors).toEqual([]);
});

test('a host and its user learn that the converter was lost on its way, and documents open once it can be had', async () => {
  const { page } = await browser.reopen('about:blank');
  // Has to stand before the host opens the viewer, or the worker would already be loaded.
  await page.route('**/kvt-worker*', (route) => route.abort());
  await host.open(page);
  // The event still comes when the converter is lost, with kvt telling of it, so a host does not
  // wait for ever.
  expect((await page.evaluate(() => eventNamed('ready'))).data).toMatchObject({ kvt: 'failed' });
  const viewer = page.frameLocator('#viewer');
  await viewer.getByText('The converter could not be loaded. Please try again').waitFor();
  const letter = makeDocx({ body: '<w:p><w:r><w:t>Text</w:t></w:r></w:p>' });
  await expect(openFile(page, 'letter.docx', letter)).rejects.toThrow('The converter could not be loaded.');
  await page.unroute('**/kvt-worker*');
  // The page is not loaded anew in between: the same viewer has to ask for the worker again.
  await openFile(page, 'letter.docx', letter);
  await viewer.locator('#picker').waitFor({ state: 'hidden' });
});

test('a document opens though the browser has lost the first worker: it neither runs nor fails', async () => {
  const { page } = await browser.open('about:blank');
  // An init script runs in the frames of the page too, before their own scripts, so the viewer
  // finds the replaced Worker.
  await page.addInitScript(() => {
    let isLost = true;
    window.Worker = class extends Worker {
      constructor(address: string | URL, options?: WorkerOptions) {
        // The first worker gets an empty script: it loads without an error event and never sends a
        // message, so nothing but the missing answer can give it away. Later ones get their real
        // address.
        super(isLost ? URL.createObjectURL(new Blob([], { type: 'text/javascript' })) : address, options);
        isLost = false;
      }
    };
  });
  await host.open(page);
  // There is no expectation, because openFile rejects when a document does not open.
  await openFile(page, 'letter.docx', makeDocx({ body: '<w:p><w:r><w:t>Text</w:t></w:r></w:p>' }));
});

test('what opens becomes another file, whatever it is called; anything else says why it does not', async () => {
  const { page } = await browser.open('about:blank');
  await host.open(page);
  const bytesOf = (text: string): number[] => [...new TextEncoder().encode(text)];
  // A name, the bytes and the extension wanted. The first three hold RTF, HTML and plain text
  // under names of Word files; the fourth begins like a ZIP archive but is none, and the fifth is
  // encrypted.
  const files: [string, number[], string][] = [
    ['a.doc', bytesOf('{\\rtf1 Hello}'), 'docx'],
    ['b.doc', bytesOf('<html><body><p>Hello</p></body></html>'), 'docx'],
    ['c.docx', bytesOf('Hello'), 'docx'],
    ['d.docx', bytesOf('PK\x03\x04Hello'), 'docx'],
    ['e.docx', [...encryptFile(Uint8Array.from(office), 'secret')], 'docx'],
    ['f.html', bytesOf('<html>Hello</html>'), 'docx'],
    ['g.xls', office, 'xlsx'],
  ];
  const answers = await page.evaluate(async (given) => {
    const texts = [];
    for (const [name, data, to] of given) {
      const { result, error } = await call('convert', { name, data: new Uint8Array(data), to: `x.${to}` });
      // A file of the wanted kind is a ZIP archive and begins with PK, so two bytes tell success
      // from an error text.
      texts.push(error ?? String.fromCharCode(...(result!['bytes'] as Uint8Array).subarray(0, 2)));
    }
    return texts;
  }, files);
  // HTML is converted under the name b.doc but refused as f.html, so the content does not decide
  // alone. In g.xls it does: the Word package inside is not given out as xlsx.
  expect(answers).toEqual([
    ...['PK', 'PK', 'PK', 'kvt exit=5', 'kvt exit=6'],
    'kvt exit=4: .html files cannot be read',
    'kvt exit=4: this document can be had as .docx, and as a PDF from exportPdf',
  ]);
});

test('only the host is answered, and only where it names the viewer', async () => {
  const { page } = await browser.open('about:blank');
  await host.open(page);
  const answered = await page.evaluate(async () => {
    await eventNamed('ready');
    // This request comes from the host but lacks the target that the stranger's message carries,
    // so it must stay unanswered.
    post({ method: 'describe', id: 'no tag' });
    // The script has to run inside another frame, because the window that posts a message is the
    // source that the viewer sees.
    const stranger = document.body.appendChild(document.createElement('iframe'));
    const script = stranger.contentDocument!.createElement('script');
    script.textContent = `parent.viewer.postMessage({ target: 'tembrel', method: 'describe', id: 'stranger' }, '*')`;
    // Must be set before the script is appended, since an inline script runs at that moment and
    // reads parent.viewer.
    Object.assign(window, { viewer: document.querySelector<HTMLIFrameElement>('#viewer')!.contentWindow });
    stranger.contentDocument!.head.append(script);
    await call('describe');
    return replies.map(({ id }) => id);
  });
  // One answer is there, to the proper request sent last; neither of the other two ids appears.
  expect(answered).toEqual([1]);
});

test('whatever file comes in, host and person get a text and the page works on', async () => {
  const { page, errors } = await browser.open('about:blank');
  await host.open(page);
  const answers = await page.evaluate(async (bytes) => {
    const data = new Uint8Array(bytes);
    // An archive cut off after 90 bytes, an empty file, a kind that is not supported, and a Word
    // package under a foreign extension.
    const files: [string, Uint8Array][] = [
      ['report.docx', data.subarray(0, 90)],
      ['nothing.docx', new Uint8Array()],
      ['movie.mp4', new Uint8Array(5000)],
      ['named-wrongly.bin', data],
    ];
    const texts = [];
    for (const [name, content] of files) texts.push((await call('open', { name, data: content })).error);
    // Each opening gives way to the next one.
    const many = await Promise.all(Array.from({ length: 10 }, () => call('open', { name: 'a.docx', data })));
    const { result } = await call('describe');
    return { texts, many: many.map(({ error }) => error), phase: result?.['phase'], error: result?.['error'] };
  }, office);
  expect(answers.texts.every((text) => typeof text === 'string' && text !== '')).toBe(true);
  // The wording is compared for the empty file and the film; for the other two any text will do.
  expect(answers.texts.slice(1, 3)).toEqual(['The file is empty.', 'This version cannot open .mp4 files.']);
  // Ten openings start at once, and the first nine are given up for the one after them.
  expect(answers.many.slice(0, 9)).toEqual(Array(9).fill('superseded'));
  // The last opening fails as well, and its error is the one that describe and the notice on the
  // page show.
  expect(answers.many[9]).toBe(answers.error);
  expect(answers.phase).toBe('failed');
  const notice = page.frameLocator('#viewer').locator('#picker');
  expect(await notice.innerText()).toContain(answers.error);
  // With a host around the viewer, the person is not offered to choose a file, not even after a
  // failure.
  expect(await notice.locator('label').isVisible()).toBe(false);
  expect(errors).toEqual([]);
});

test('scripts that come ahead of time come as such, for browsers keep what they made of them', async () => {
  // Where none may come, the page waits half a minute for its service worker.
  const { page } = await browser.open('about:blank', { serviceWorkers: 'allow' });
  const scripts: string[] = [];
  // Listens before the page is loaded, so that the earliest requests are recorded as well.
  page.on('request', (request) => {
    if (request.url().endsWith('.js')) scripts.push(`${request.resourceType()} ${request.url()}`);
  });
  await page.goto(new URL('viewer/index.html', inject('address')).href);
  // What only spreadsheets need comes late.
  await expect.poll(() => scripts.some((script) => script.includes('/workbook-'))).toBe(true);
  // The list is looked at once the late script has been asked for. An entry begins with its
  // resource type, so a script fetched ahead as plain data would remain here and fail the test.
  expect(scripts.filter((script) => !script.startsWith('script '))).toEqual([]);
});

test('without a host a person chooses or drops a file', async () => {
  const { page, errors } = await browser.open('viewer/index.html');
  const label = page.getByText('Choose or drop a .docx / .xlsx / .pptx file');
  expect(await label.isVisible()).toBe(true);
  const file = { name: 'chosen.mp4', mimeType: 'video/mp4', buffer: Buffer.from('film') };
  await page.setInputFiles('#file', file);
  await page.getByText('This version cannot open .mp4 files.').waitFor();
  await page.evaluate(() => {
    // The drop is made up inside the page, because a DataTransfer with a File cannot be handed in
    // from the test.
    const dataTransfer = new DataTransfer();
    dataTransfer.items.add(new File(['film'], 'dropped.mkv'));
    // The event bubbles, so a listener above the body hears it, and it is cancelable, as a real
    // drop is.
    document.body.dispatchEvent(new DragEvent('drop', { dataTransfer, bubbles: true, cancelable: true }));
  });
  // The extension differs from that of the chosen film, so the notice left from before cannot pass
  // for this one.
  await page.getByText('This version cannot open .mkv files.').waitFor();
  // Without a host the invitation stays after a failure, so that the person can try another file.
  expect(await label.isVisible()).toBe(true);
  expect(errors).toEqual([]);
});
