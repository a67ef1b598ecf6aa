/*
 * Has the viewer make PDFs in a real browser and reads them back with command-line tools such as
 * qpdf, pdftotext and pdfimages, which must be on the path or the call throws. A test opens the
 * host page first, then sends requests from within it, with or without a document. Bytes travel
 * between browser and test as arrays of plain numbers, and reach a tool through its standard
 * input, or through a file where several tools read the same PDF. The tests share one browser, so
 * a setting changed in it has to be put back.
 */
import { execFileSync } from 'node:child_process';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { makePackage } from '#converter/package/testing/makePackage.ts';
import type { PageTaker } from '#pravik/common/base/viewerPage.ts';
import { CDocumentRenderer } from '#pravik/common/graphics/print/CDocumentRenderer.ts';
import type { kwe_docs_api } from '#pravik/word/api/kwe_docs_api.ts';
import { box, p, slideFile } from '../slideFile.ts';
import { devtoolsOf, useBrowser } from './browser.ts';
import { convertedFile, openFile, useHost } from './viewer-host.ts';

const browser = useBrowser();
const host = useHost();

/** How far a character of the font goes at 24 points: all are of one width. */
const advance = (24 * 0.6 * 25.4) / 72;

/** Two pages as an engine records them, each with text and a picture. */
function recordPages(): number[] {
  const renderer = new CDocumentRenderer();
  renderer.DocInfo({
    kwe_getTitle: () => 'Report',
    kwe_getCreator: () => 'Ann',
    kwe_getSubject: () => null,
    kwe_getKeywords: () => null,
  });
  // One page is plain and one bold, so the PDF needs two fonts, the number that the test expects
  // of pdffonts.
  for (const [text, Bold] of [
    ['First page, größer', false],
    ['Second page', true],
  ] as const) {
    renderer.BeginPage(210, 297);
    renderer.b_color1(20, 40, 90, 255);
    renderer.SetFont({ FontFamily: { Name: 'Courier New', Index: -1 }, FontSize: 24, Bold, Italic: false });
    // Spreading a string goes by code points, not UTF-16 units, so index counts whole characters
    // and the spacing stays even.
    for (const [index, letter] of [...text].entries()) {
      // Places are in millimetres: a character takes 24 × 0.6 = 14.4 points, or 5.08 mm, so the 18
      // characters of the first page start between 20 and 106.36 mm, within the width of 210.
      renderer.FillTextCode(20 + advance * index, 40, letter.codePointAt(0)!);
    }
    // The picture itself is handed over later, in media under this same name.
    renderer.drawImage('image1.png', 20, 60, 50, 50, 255);
  }
  return [...renderer.Memory.GetData()];
}

test('a host gets a real PDF for a print stream with its media', async () => {
  const { page, errors } = await browser.reopen('about:blank');
  await host.open(page);
  const reply = await page.evaluate(async (pages) => {
    // No document is opened in this test, so it has to wait by itself until the viewer can take
    // requests.
    await eventNamed('ready');
    const canvas = new OffscreenCanvas(8, 8);
    const context = canvas.getContext('2d')!;
    // The colour is half transparent on purpose: the PDF then needs a soft mask for the picture,
    // which pdfimages lists as smask.
    context.fillStyle = 'rgb(200 30 30 / 50%)';
    context.fillRect(0, 0, 8, 8);
    const picture = new Uint8Array(await (await canvas.convertToBlob()).arrayBuffer());
    const { error, result } = await call('buildPdf', {
      stream: new Uint8Array(pages),
      media: { 'image1.png': picture },
    });
    // Without a result the bytes are an empty array, so a refused request shows up as its error
    // text below and not as an exception in the page.
    return { error, bytes: [...((result?.['bytes'] as Uint8Array | undefined) ?? [])], size: result?.['pdfBinBytes'] };
  }, recordPages());
  expect(reply.error).toBeUndefined();

  const folder = mkdtempSync(join(tmpdir(), 'pdf-'));
  const file = join(folder, 'out.pdf');
  // execFileSync throws when a program exits with an error, which is why qpdf --check needs no
  // expectation of its own.
  const run = (program: string, ...args: string[]): string => execFileSync(program, args, { encoding: 'utf8' });
  try {
    writeFileSync(file, Uint8Array.from(reply.bytes));
    run('qpdf', '--check', file);
    // Line breaks and runs of blanks depend on how pdftotext lays the text out, so they are folded
    // into one blank. The ö and ß come back only if the fonts map their glyphs to Unicode.
    expect(run('pdftotext', file, '-').replace(/\s+/g, ' ')).toContain('First page, größer');
    expect(run('pdfinfo', file)).toMatch(/Title:\s+Report\n[\s\S]*Pages:\s+2\n/);
    expect(run('pdfimages', '-list', file)).toContain('smask');
    // Name, type, encoding, embedded, subset, with a Unicode map.
    const fonts = run('pdffonts', file).split('\n').slice(2, -1);
    // The two lines of the table head and the empty string after the last line break are cut off
    // above, so one entry remains for a font.
    expect(fonts).toHaveLength(2);
    for (const font of fonts) expect(font).toMatch(/yes yes yes/);
  } finally {
    rmSync(folder, { recursive: true });
  }
  expect(errors).toEqual([]);
});

test('effects of shapes that look the same stand in the PDF once, wherever these are', async () => {
  const { page, errors } = await browser.reopen('about:blank');
  await host.open(page);
  // Lengths are in EMU, 12700 to a point: the shadow lies 254000 / 12700 = 20 points away with a
  // blur of 5, and direction 0 is to the right.
  const shadow = (color: string): string =>
    `<a:solidFill><a:srgbClr val="FFFFFF"/></a:solidFill><a:effectLst><a:outerShdw blurRad="63500" dist="254000" dir="0"><a:srgbClr val="${color}"/></a:outerShdw></a:effectLst>`;
  const shape = (x: number, color = 'FF0000'): string => box('', { place: [x, 100, 100, 100], more: shadow(color) });
  // Three shapes have a red shadow, at 100 and 400 on the first slide and at 250 on the second.
  // The third slide has a blue one at 100.
  const file = slideFile(shape(100) + shape(400), { others: [shape(250), shape(100, '0000FF')] });
  await openFile(page, 'a.pptx', file);
  const bytes = await page.evaluate(async () => [...((await call('exportPdf')).result!['bytes'] as Uint8Array)]);
  const input = Uint8Array.from(bytes);
  const list = execFileSync('pdfimages', ['-list', '-'], { input, encoding: 'utf8' });
  // Page, number, kind, …, and the number of the object.
  const masks = list.split('\n').flatMap((line) => (/ smask /.test(line) ? [line.trim().split(/\s+/)[10]] : []));
  // Four shadows are drawn with two mask objects: the red ones share one across both pages, and
  // the blue one has its own.
  expect([masks.length, new Set(masks).size]).toEqual([4, 2]);
  // One point of the page is a pixel: the shadows lie 20 points to the right.
  const shown = (number: number): ((x: number) => string) => {
    const options = ['-r', '72', '-f', String(number), '-l', String(number)];
    // The picture is uncompressed, three bytes to a pixel, and may exceed the 1 MiB of output that
    // Node allows by default; this allows 64 MiB.
    const picture = execFileSync('pdftoppm', options, { input, maxBuffer: 1 << 26 });
    // In latin1 one byte is one character, so the length of the matched head is also the offset at
    // which the pixels begin.
    const [head, width] = /^P6\s+(\d+)\s+\d+\s+255\s/.exec(picture.subarray(0, 30).toString('latin1'))!;
    // Reads the pixel at x in row 150, the middle of shapes that reach from 100 to 200, as six hex
    // digits.
    return (x) =>
      picture
        .subarray(head.length + 3 * (150 * Number(width) + x))
        .subarray(0, 3)
        .toString('hex');
  };
  // The first shape covers 100 to 200 and its shadow 120 to 220: 150 shows the white fill, 210 the
  // shadow. The second shadow ends at 520, so 510 is red, while 50 and 350 are bare page.
  expect([50, 150, 210, 350, 510].map(shown(1))).toEqual(['ffffff', 'ffffff', 'ff0000', 'ffffff', 'ff0000']);
  expect([360, 210].map(shown(2))).toEqual(['ff0000', 'ffffff']);
  expect([210, 360].map(shown(3))).toEqual(['0000ff', 'ffffff']);
  expect(errors).toEqual([]);
});

test('a PDF of slides has none that is hidden', async () => {
  const { page, errors } = await browser.reopen('about:blank');
  await host.open(page);
  const text = (words: string): string => box(p(words), { place: [100, 100, 400, 100] });
  const frame = await openFile(page, 'a.pptx', slideFile(text('Reserve'), { others: [text('Plan'), text('Costs')] }));
  await frame.locator('.slide-thumb').first().click({ button: 'right' });
  await frame.locator('.menu-item:visible', { hasText: 'Hide in the show' }).click();
  const bytes = await page.evaluate(async () => [...((await call('exportPdf')).result!['bytes'] as Uint8Array)]);
  const words = execFileSync('pdftotext', ['-', '-'], { input: Uint8Array.from(bytes), encoding: 'utf8' });
  // Matching words drops the form feeds between pages. The first slide, hidden through its menu,
  // must leave no text behind.
  expect(words.match(/\w+/g)).toEqual(['Plan', 'Costs']);
  expect(errors).toEqual([]);
});

/** What happens once the first pages of a long document are on their way to the converter. */
type Meanwhile = 'nothing' | 'typing' | 'printing' | 'exporting' | 'closing';

test('a long document is written while it is recorded, whatever happens meanwhile', async () => {
  const { page, errors } = await browser.reopen('about:blank');
  await host.open(page);
  // A paragraph has 12 × 47 = 564 characters, and 260 of them fill the more than 20 pages that the
  // test asks for.
  const paragraph = `<w:p><w:r><w:t>${'Long reports say much the same in other words. '.repeat(12)}</w:t></w:r></w:p>`;
  const text = `<w:document><w:body>${paragraph.repeat(260)}</w:body></w:document>`;
  const frame = await openFile(page, 'report.docx', makePackage({ 'word/document.xml': { text } }));
  const devtools = await devtoolsOf(page);
  // A slowed processor keeps the recording going long enough for something else to happen in
  // between. The rate is set back to 1 at the end.
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: 6 });
  await frame.evaluate(() => {
    const { APP } = parent as unknown as { APP: { printPages(signal: AbortSignal | null): PageTaker } };
    const begin = APP.printPages;
    // Wraps the taker of the recorded pages, so that the test learns when the first part has been
    // passed on and can hold back the end.
    APP.printPages = (signal) => {
      const taker = begin(signal);
      const tell = (data: Uint8Array, fonts: Parameters<PageTaker['add']>[1]): void => {
        taker.add(data, fonts);
        (window as unknown as { onPart?(): void }).onPart?.();
        // The hook is dropped after its first call, so a round acts once, however many parts
        // follow.
        Object.assign(window, { onPart: undefined });
      };
      // As long as mayEnd is not set, awaiting it delays the end by no more than a microtask.
      const end = async (isComplete: boolean): Promise<void> => {
        await (window as { mayEnd?: Promise<void> }).mayEnd;
        taker.end(isComplete);
      };
      // The taker stays the prototype, so whatever else it offers still works; add and end are
      // replaced.
      return Object.defineProperties(Object.create(taker) as PageTaker, { add: { value: tell }, end: { value: end } });
    };
  });
  /** The pages of each PDF that comes of it, or why there is none, and whether its text has what was typed. */
  const exportWhile = async (meanwhile: Meanwhile): Promise<string[]> => {
    await frame.evaluate((what) => {
      const { editor } = window as unknown as { editor: kwe_docs_api };
      const onPart = (): void => {
        // Not within the page that is being recorded.
        setTimeout(() => {
          if (what === 'typing') editor.EnterText(Array.from('Changed', (letter) => letter.charCodeAt(0)));
          if (what === 'printing') editor.kwe_Print();
          if (what === 'exporting' || what === 'closing') top!.postMessage({ event: 'part' }, '*');
        });
      };
      Object.assign(window, { onPart });
    }, meanwhile);
    const files = await page.evaluate(async (what) => {
      events.length = 0;
      const read = ({ error, result }: Awaited<ReturnType<typeof call>>): string | number[] =>
        error ?? [...(result!['bytes'] as Uint8Array)];
      const answers = [call('exportPdf')];
      // The listener is added in the same task that sends the first request, so the message about
      // the first part cannot come too early.
      const heard = new Promise<void>((resolve) =>
        addEventListener('message', ({ data }) => void (data.event === 'part' && resolve())),
      );
      if (what === 'exporting' || what === 'closing') {
        await heard;
        answers.push(call(what === 'closing' ? 'close' : 'exportPdf'));
      }
      // When closing, the answer to close itself is left out; what counts is what becomes of the
      // export.
      const made = (await Promise.all(answers.slice(0, what === 'closing' ? 1 : 2))).map(read);
      // A PDF that comes of printing is no answer to a request but arrives as an event, so it is
      // awaited separately.
      if (what === 'printing') made.push([...new Uint8Array((await eventNamed('pdf')).data['data'] as ArrayBuffer)]);
      return made;
    }, meanwhile);
    return files.map((file) => {
      if (typeof file === 'string') return file;
      const words = execFileSync('pdftotext', ['-', '-'], { input: Uint8Array.from(file), encoding: 'utf8' });
      // pdftotext ends a page with a form feed, so three pages split into four pieces, and one is
      // subtracted.
      return `${words.split('\f').length - 1}${words.includes('Changed') ? ' changed' : ''}`;
    });
  };
  const [pages] = await exportWhile('nothing');
  expect(Number(pages)).toBeGreaterThan(20);
  // A second export replaces the first, which is answered with superseded, whereas printing in the
  // next line lets both finish.
  expect(await exportWhile('exporting')).toEqual(['superseded', pages]);
  expect(await exportWhile('printing')).toEqual([pages, pages]);
  expect(await exportWhile('typing')).toEqual([`${pages} changed`]);
  // Who saves does not wait for the PDF, whose last page is still to come.
  const part = await frame.evaluateHandle(() => {
    const held = window as unknown as { mayEnd: Promise<void>; letEnd(): void; onPart(): void };
    // The end of the recording now waits for this promise until letEnd is called. It stays
    // resolved afterwards, so the later round with closing is not held up.
    held.mayEnd = new Promise((resolve) => Object.assign(held, { letEnd: resolve }));
    // The promise is wrapped in an object, because a bare one would be awaited before
    // evaluateHandle returns.
    return { come: new Promise<void>((resolve) => Object.assign(held, { onPart: resolve })) };
  });
  // Not awaited here: the export has to be still open while the document is converted below.
  const exported = page.evaluate(async () => (await call('exportPdf')).ok);
  await part.evaluate(({ come }) => come);
  expect((await convertedFile(page, 'report.docx')).length).toBeGreaterThan(1000);
  await frame.evaluate(() => (window as unknown as { letEnd(): void }).letEnd());
  expect(await exported).toBe(true);
  expect(await exportWhile('closing')).toEqual(['superseded']);
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: 1 });
  expect(errors).toEqual([]);
});

test('a PDF goes without a font that does not come, and says so', async () => {
  const { page } = await browser.open('about:blank');
  // The file that is kept from loading is called Gelasio, yet the loss is reported for Georgia,
  // the name that the document uses.
  await page.route(/Gelasio/, (route) => route.abort());
  await host.open(page);
  const run = (font: string): string =>
    `<w:p><w:r><w:rPr><w:rFonts w:ascii="${font}" w:hAnsi="${font}"/></w:rPr><w:t>Set in ${font}</w:t></w:r></w:p>`;
  // The line in Calibri shows that one missing font is reported alone and leaves the other text as
  // it is.
  const text = `<w:document><w:body>${run('Georgia')}${run('Calibri')}</w:body></w:document>`;
  await openFile(page, 'a.docx', makePackage({ 'word/document.xml': { text } }));
  const { losses, bytes } = await page.evaluate(async () => {
    const { losses, bytes } = (await call('exportPdf')).result as { losses: string[]; bytes: Uint8Array };
    return { losses, bytes: [...bytes] };
  });
  expect(losses).toEqual(['the font Georgia did not come: its text is in another one']);
  const words = execFileSync('pdftotext', ['-', '-'], { input: Uint8Array.from(bytes), encoding: 'utf8' });
  expect(words).toMatch(/Set in Georgia\s+Set in Calibri/);
  const viewer = (await (await page.waitForSelector('#viewer')).contentFrame())!;
  await viewer.getByText('The PDF differs from the document: the font Georgia').waitFor();
});
