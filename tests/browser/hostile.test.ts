/*
 * Drives the viewer page in a real browser with documents that point at another server, are
 * damaged or never finish converting, and checks what the page requests, shows and saves. A small
 * local server plays the foreign one and notes the paths it is asked for in one shared list, which
 * tests empty before they count. Documents are built from parts, handed to the page's file input,
 * and then watched through the picker, the notices and the editor's own frame. Two tests replace
 * the worker script before the page loads, so that a conversion or a save hangs on purpose.
 */
import { readFileSync } from 'node:fs';
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, inject, test } from 'vitest';
import { makeDocx } from '#converter/docx/testing/makeDocx.ts';
import { type MadePart, makePackage } from '#converter/package/testing/makePackage.ts';
import { useBrowser } from './browser.ts';
import { hostileFiles } from './hostileFiles.ts';
import { letter, presentation } from './packages.ts';

// Files that a stranger sent.

const browser = useBrowser();

/** Somebody else's server, which counts who asks. */
let server: Server;
/**
 * The server's handler holds on to this very array, so tests empty it with `length = 0` and never
 * put another in its place.
 */
const asked: string[] = [];
const pixel = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mP8z8BQDwAEhQGAhKmMIQAAAABJRU5ErkJggg==',
  'base64',
);
beforeAll(async () => {
  server = createServer(({ url = '' }, response) => {
    asked.push(url);
    response.setHeader('Content-Type', 'image/png');
    // Only an address with "open" in it may be read by scripts of another origin. `open.docx.png`
    // gets the header, `closed.png` does not, though both get the same picture.
    if (url.includes('open')) response.setHeader('Access-Control-Allow-Origin', '*');
    response.end(pixel);
  });
  // Port 0 lets the system pick a free port. The wait matters, because `elsewhere` reads the
  // chosen port from the server and has nothing to read before it listens.
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
});
afterAll(() => server?.close());
/**
 * Works only once the server listens. That is why documents with such addresses are built inside
 * functions that tests call, and not while the module loads.
 */
const elsewhere = (path: string): string => `http://127.0.0.1:${(server.address() as AddressInfo).port}/${path}`;

/**
 * `r:link` names a relationship that leads out of the package, where `r:embed` would name a
 * picture inside it. The id "pic" has to match the key in `links` of the part that uses this.
 */
const fill = '<a:blip r:link="pic"/><a:stretch><a:fillRect/></a:stretch>';
/**
 * There are 914400 units to an inch, so the picture is two inches wide and one inch high.
 */
const place =
  '<a:xfrm><a:off x="914400" y="914400"/><a:ext cx="1828800" cy="914400"/></a:xfrm><a:prstGeom prst="rect"/>';

/**
 * The keys are at once the cases of the first test and the extensions of its file names, so a new
 * kind needs nothing but an entry here.
 */
const kinds: Record<string, (address: string) => Record<string, MadePart>> = {
  docx: (address) => ({
    'word/document.xml': {
      text: `<w:document><w:body><w:p><w:r><w:drawing><wp:inline><wp:extent cx="1828800" cy="914400"/><wp:docPr id="1" name="a"/><a:graphic><a:graphicData uri="http://schemas.openxmlformats.org/drawingml/2006/picture"><pic:pic><pic:nvPicPr><pic:cNvPr id="1" name="a"/><pic:cNvPicPr/></pic:nvPicPr><pic:blipFill>${fill}</pic:blipFill><pic:spPr>${place}</pic:spPr></pic:pic></a:graphicData></a:graphic></wp:inline></w:drawing></w:r></w:p></w:body></w:document>`,
      links: { pic: ['image', address] },
    },
  }),
  // The picture goes in as the last child of the slide's shape tree. The slide's own links are
  // spread in first, or its other relationships would be lost.
  pptx: (address) => ({
    ...presentation,
    'ppt/s.xml': {
      text: presentation['ppt/s.xml']!.text.replace(
        '</p:spTree>',
        `<p:pic><p:nvPicPr><p:cNvPr id="3" name="a"/><p:cNvPicPr/><p:nvPr/></p:nvPicPr><p:blipFill>${fill}</p:blipFill><p:spPr>${place}</p:spPr></p:pic></p:spTree>`,
      ),
      links: { ...presentation['ppt/s.xml']!.links, pic: ['image', address] },
    },
  }),
};

/**
 * Returns when the picker is hidden, so it suits only files that open. With one that ends in a
 * failure notice or hangs, the wait would run into its timeout.
 */
async function openFile(page: Page, name: string, parts: Record<string, MadePart>): Promise<void> {
  await page.setInputFiles('#file', { name, mimeType: '', buffer: Buffer.from(makePackage(parts)) });
  await page.locator('#picker').waitFor({ state: 'hidden' });
}

test.each(Object.keys(kinds))('a linked picture of a .%s is loaded only when the person asks', async (kind) => {
  const { page, errors } = await browser.reopen('viewer/index.html');
  asked.length = 0;
  await openFile(page, `linked.${kind}`, kinds[kind]!(elsewhere(`open.${kind}.png`)));
  const load = page.getByRole('button', { name: 'Load pictures' });
  // The button appears when the document is up and its pictures are held back. Checking the list
  // before that would prove nothing.
  await load.waitFor();
  expect(asked).toEqual([]);
  await load.click();
  await load.waitFor({ state: 'detached' });
  // Comparing the whole list also catches a second request for the same picture.
  expect(asked).toEqual([`/open.${kind}.png`]);
  expect(errors).toEqual([]);
});

test('a picture that its server lets nobody read is shown, and printed as a frame with its description', async () => {
  const { page, errors } = await browser.reopen('viewer/index.html');
  await openFile(page, 'linked.docx', kinds['docx']!(elsewhere('closed.png')));
  const load = page.getByRole('button', { name: 'Load pictures' });
  await load.click();
  await load.waitFor({ state: 'detached' });
  // The editor runs in a frame of its own, found by its address. Its `editor` object is a global
  // of that frame, not of the page.
  const frame = page.frames().find((one) => one.url().includes('documenteditor'))!;
  // Waiting begins together with printing. If it began afterwards, the download could come before
  // anybody listens for it.
  const [download] = await Promise.all([
    page.waitForEvent('download'),
    frame.evaluate(() => (window as unknown as { editor: { kwe_Print(): void } }).editor.kwe_Print()),
  ]);
  // Latin-1 turns each byte into one character, so a binary PDF can be searched with a pattern.
  expect(readFileSync(await download.path(), 'latin1')).toMatch(/\/Subtype ?\/Image/);
  // The browser says itself that the picture may not be read.
  expect(errors.filter((text) => !/CORS|ERR_FAILED/.test(text))).toEqual([]);
});

test('what was copied from a page asks nobody when it is pasted', async () => {
  const { page, errors } = await browser.reopen('viewer/index.html');
  await openFile(page, 'letter.docx', letter);
  asked.length = 0;
  const frame = page.frames().find((one) => one.url().includes('documenteditor'))!;
  await frame.locator('#viewport').waitFor();
  // The address goes in as an argument, because this function runs inside the frame and sees
  // nothing of the test's variables.
  await frame.evaluate((address) => {
    const data = new DataTransfer();
    // The background and the `img` ask for different addresses, so a failure shows in the list
    // which of the two got through.
    const style = `background: url(${address}?style)`;
    data.setData('text/html', `<p style="${style}">pasted<img src="${address}" width="90" height="60"></p>`);
    const event = new ClipboardEvent('paste', { clipboardData: data, bubbles: true, cancelable: true });
    (document.activeElement ?? document.body).dispatchEvent(event);
  }, elsewhere('pasted.png'));
  // The button proves that the paste was taken in and its picture held back. Only then does an
  // empty list mean anything.
  await page.getByRole('button', { name: 'Load pictures' }).waitFor();
  expect(asked).toEqual([]);
  // The browser reports what the page's policy has blocked as an error, and here that is expected.
  expect(errors.filter((text) => !text.includes('Content Security Policy'))).toEqual([]);
});

/** Everything in it that knows an address names somebody else's server. */
const curious = (): Uint8Array =>
  makeDocx({
    body: `<w:p><w:hyperlink r:id="link"><w:r><w:t>somewhere else</w:t></w:r></w:hyperlink></w:p>
      <w:p><w:r><w:fldChar w:fldCharType="begin"/></w:r><w:r><w:instrText> INCLUDEPICTURE "${elsewhere('field.png')}" </w:instrText></w:r><w:r><w:fldChar w:fldCharType="separate"/></w:r><w:r><w:t>field</w:t></w:r><w:r><w:fldChar w:fldCharType="end"/></w:r></w:p>
      <w:p><w:r><w:drawing><wp:inline><wp:extent cx="1828800" cy="914400"/><wp:docPr id="1" name="a"/><a:graphic><a:graphicData uri="http://schemas.openxmlformats.org/drawingml/2006/picture"><pic:pic><pic:nvPicPr><pic:cNvPr id="1" name="a"/><pic:cNvPicPr/></pic:nvPicPr><pic:blipFill><a:blip r:embed="drawing"/><a:stretch><a:fillRect/></a:stretch></pic:blipFill><pic:spPr>${place}</pic:spPr></pic:pic></a:graphicData></a:graphic></wp:inline></w:drawing></w:r></w:p>`,
    parts: { settings: '<w:attachedTemplate r:id="template"/>' },
    links: {
      link: ['hyperlink', elsewhere('link'), true],
      template: ['attachedTemplate', elsewhere('template.dotm'), true],
      drawing: ['image', 'media/a.svg'],
    },
    files: {
      'word/media/a.svg': new TextEncoder().encode(
        `<svg xmlns="http://www.w3.org/2000/svg" width="90" height="45"><style>@import "${elsewhere('a.css')}";</style><image href="${elsewhere('a.png')}" width="9" height="9"/><rect width="9" height="9" fill="url(${elsewhere('a.svg')}#a)"/></svg>`,
      ),
    },
  });

test('whatever a person does with a document, no other server hears of it', async () => {
  const { page, errors } = await browser.reopen('viewer/index.html');
  // A second net beside `asked`: it notes requests to any other origin, not just to the server of
  // this test.
  const away: string[] = [];
  page.on('request', (request) => {
    const { protocol, origin } = new URL(request.url());
    // Addresses such as `blob:` and `data:` stay out, since they reach no server. The page's
    // origin is read anew at each request.
    if (protocol.startsWith('http') && origin !== new URL(page.url()).origin) away.push(request.url());
  });
  asked.length = 0;
  await page.setInputFiles('#file', { name: 'curious.docx', mimeType: '', buffer: Buffer.from(curious()) });
  await page.locator('#picker').waitFor({ state: 'hidden' });
  const frame = page.frames().find((one) => one.url().includes('documenteditor'))!;
  // The mouse passes 25 heights, from 20 to 308 pixels below the top of this box and 200 pixels
  // left of its middle.
  const box = (await frame.locator('#viewport').boundingBox())!;
  // Over the link, and all around it.
  for (let y = 20; y < 320; y += 12) await page.mouse.move(box.x + box.width / 2 - 200, box.y + y);
  await page.mouse.click(box.x + box.width / 2, box.y + 300);
  // ArrowRight drops the selection before the paste, so that the copy is added and does not
  // replace what was selected.
  for (const keys of ['Control+a', 'Control+c', 'ArrowRight', 'Control+v']) await page.keyboard.press(keys);
  await page.keyboard.press('Control+f');
  await page.keyboard.type('somewhere');
  await frame.locator('.search-count').waitFor();
  await page.keyboard.press('Escape');
  await Promise.all([
    page.waitForEvent('download'),
    frame.evaluate(() => (window as unknown as { editor: { kwe_Print(): void } }).editor.kwe_Print()),
  ]);
  await Promise.all([page.waitForEvent('download'), frame.getByRole('button', { name: 'Save' }).first().click()]);
  // One comparison of all three lists shows everything that went wrong at once.
  expect([asked, away, errors]).toEqual([[], [], []]);
});

test('whatever comes in, the next file opens in the same page', async () => {
  const { page, errors } = await browser.reopen('viewer/index.html');
  const away: string[] = [];
  // One of the files declares an entity at a host with "elsewhere" in its name, and this notes any
  // attempt to fetch it.
  page.on('request', (request) => request.url().includes('elsewhere') && away.push(request.url()));
  const answers: string[] = [];
  const files = hostileFiles();
  // The page is not loaded again between files, so whatever one of them leaves behind meets the
  // next.
  for (const [name, bytes] of files) {
    await page.setInputFiles('#file', { name, mimeType: '', buffer: Buffer.from(bytes) });
    const [failure, shown] = [page.locator('#picker[data-view=failure]'), page.locator('#picker[hidden]')];
    // The notice of the file before goes first.
    await page.locator('#notice-title', { hasText: name }).waitFor({ state: 'attached' });
    // Either outcome ends the wait: the picker in its failure view, or the picker hidden because
    // the file opened.
    await failure.or(shown).waitFor({ state: 'attached' });
    answers.push(`${name}: ${(await failure.count()) ? await page.locator('#notice-text').textContent() : ''}`);
  }
  expect(answers).toEqual(files.map(([name, , answer]) => `${name}: ${answer}`));
  await openFile(page, 'letter.docx', letter);
  // The scripts in these files set the mark on `top`, which is the page itself, so it is looked
  // for here and not in the editor's frame.
  expect(await page.evaluate(() => 'wasHarmed' in window)).toBe(false);
  expect([away, errors]).toEqual([[], []]);
});

/** A converter that never ends with one file, and tells with every other one that it was there. */
const stuckConverter = `
  onmessage = ({ data: { id, type, input } }) => {
    if (type === 'convert' && new TextDecoder('latin1').decode(input).includes('stuck')) for (;;);
    postMessage({ id, ok: true, exitCode: 5, convertMs: 0, output: null, media: new Map(), log: [], losses: [] });
  };`;

test('a file that never ends is left by its button or by the next file', async () => {
  // The worker's replacement has to be in place before the viewer loads, so the test starts from a
  // blank page.
  const { page } = await browser.reopen('about:blank');
  await page.route('**/kvt-worker*', (route) =>
    route.fulfill({ contentType: 'text/javascript', body: stuckConverter }),
  );
  await page.goto(new URL('viewer/index.html', inject('address')).href);
  // Does not wait for the file to open, because a stuck one never does.
  const choose = (text: string): Promise<void> =>
    page.setInputFiles('#file', { name: 'a.rtf', mimeType: '', buffer: Buffer.from(`{\\rtf ${text}}`) });
  await choose('stuck');
  await page.getByRole('button', { name: 'Cancel' }).click();
  await page.locator('#picker[data-view=choose]').waitFor();
  await choose('stuck');
  // The next file must arrive while this one is being converted, or the test would not show that a
  // running conversion is left.
  await page.getByText('Converting the document').waitFor();
  // A worker caught in its loop handles no further message, so this answer can only come from a
  // new one. Its exit code 5 without output leads to the notice below.
  await choose('damaged');
  await page.getByText('The file is damaged and cannot be opened.').waitFor();
});

test('a damaged file says what it lacks, and can be had as it came', async () => {
  const { page } = await browser.reopen('viewer/index.html');
  // A deep copy, because other tests build on the same `presentation`.
  const parts = structuredClone(presentation) as Record<string, MadePart>;
  // Adds a slide whose relationship leads to `ppt/gone.xml`, a part the package does not contain.
  parts['ppt/presentation.xml'] = {
    text: presentation['ppt/presentation.xml']!.text.replace(
      '</p:sldIdLst>',
      '<p:sldId id="257" r:id="gone"/></p:sldIdLst>',
    ),
    links: { ...presentation['ppt/presentation.xml']!.links, gone: ['slide', 'ppt/gone.xml'] },
  };
  await openFile(page, 'talk.pptx', parts);
  await page.getByText('Parts of this file are damaged and missing').waitFor();
  const [download] = await Promise.all([
    page.waitForEvent('download'),
    page.getByRole('button', { name: 'Keep the original file' }).click(),
  ]);
  // Packs the same parts a second time, so the comparison relies on `makePackage` giving equal
  // bytes for equal parts.
  expect(readFileSync(await download.path())).toEqual(Buffer.from(makePackage(parts)));
});

test('a save that takes too long can be ended, and the next one works', async () => {
  const { page } = await browser.reopen('about:blank');
  // Read whenever the worker script is fetched, so changing it affects only workers that start
  // later.
  let isStuck = true;
  await page.route('**/kvt-worker*', async (route) => {
    const response = await route.fetch();
    // Loops only on the message that asks for `output.docx`, so the letter itself can still be
    // opened.
    const stop = `addEventListener('message', ({ data }) => { if (data.outputName === 'output.docx') for (;;); });`;
    // The loop stands before the real script, so its listener is registered first and blocks the
    // worker before the real one can answer.
    await route.fulfill({ response, body: (isStuck ? stop : '') + (await response.text()) });
  });
  await page.goto(new URL('viewer/index.html', inject('address')).href);
  await openFile(page, 'letter.docx', letter);
  const frame = page.frames().find((one) => one.url().includes('documenteditor'))!;
  const save = frame.getByRole('button', { name: 'Save' }).first();
  await save.click();
  await page.getByText('The file is being made').waitFor();
  // Has to change before Cancel is pressed, because the worker that follows may be fetched right
  // away.
  isStuck = false;
  await page.getByRole('button', { name: 'Cancel' }).click();
  await page.getByText('The file is being made').waitFor({ state: 'detached' });
  await Promise.all([page.waitForEvent('download'), save.click()]);
});
