/*
 * Measures how long generated documents take to open in the viewer, and checks that the right
 * editor comes up, also after lost scripts, a way back or a lost network. The helpers at the top
 * build packages of a chosen size from the small ones in `packages.ts`. `open` then sends one to
 * the viewer and polls until the awaited stages have times. With `BENCH=opening` the measurements
 * also run on a slowed processor and include PDF export; otherwise one quick pass remains. In the
 * measuring tests a new page is opened for each document or count, so that one does not warm up
 * the next.
 */
import type { Page } from 'playwright-core';
import { expect, inject, test } from 'vitest';
import { type MadePart, makePackage } from '#converter/package/testing/makePackage.ts';
import { madeDocument } from '#pravik/pdf/testing/madePdf.ts';
import { box, slideFile } from '../slideFile.ts';
import { devtoolsOf, giveRoom, useBrowser } from './browser.ts';
import { shownEditor } from './editors.ts';
import { letter, presentation, spreadsheet } from './packages.ts';
import { fileOf } from './pickedFile.ts';
import { openFile, useHost } from './viewer-host.ts';

// How long documents take until they can be read. All of it, also on a slow processor: `npm run bench opening`.

const browser = useBrowser();
const host = useHost();
/**
 * `At` is added to each name to find its time in what the viewer reports, as in `convertedAt`. The
 * order matters: the test demands the first seven, and `lastPage` has to stay at the end because a
 * spreadsheet never gets there.
 */
const stages = ['converted', 'frame', 'engine', 'fonts', 'read', 'faces', 'firstPage', 'lastPage'] as const;

/**
 * The index starts at 0 and nothing is put between the pieces, so each `make` has to bring its own
 * separators.
 */
const repeat = (count: number, make: (index: number) => string): string =>
  Array.from({ length: count }, (_, index) => make(index)).join('');
/**
 * The blank at the end keeps the sentences apart when the text is repeated.
 */
const words = 'Paragraphs of a long report say much the same in other words, and each fills a few lines of its page. ';

/**
 * Nine paragraphs are meant for each page, and the first of every nine begins a new one: `index %
 * 9` is 0 at 0, 9, 18 and so on. For 100 pages that makes 900 paragraphs, and the one numbered 10
 * opens the second page.
 */
const longText = (pages: number): Record<string, MadePart> => {
  const paragraph = (index: number): string =>
    `<w:p><w:pPr>${index % 9 ? '' : '<w:pageBreakBefore/>'}</w:pPr><w:r><w:t>${index + 1}. ${words.repeat(4)}</w:t></w:r></w:p>`;
  return { 'word/document.xml': { text: `<w:document><w:body>${repeat(pages * 9, paragraph)}</w:body></w:document>` } };
};

/**
 * Multiplies the single slide of `presentation`. Each copy has its own path and link, but all
 * share the same part, so the slides differ in nothing but their ids.
 */
function deck(count: number): Record<string, MadePart> {
  const { 'ppt/presentation.xml': file, 'ppt/s.xml': slide, ...rest } = presentation;
  // Slide ids begin at 256, the lowest that the format allows. With 30 slides they run to 285,
  // linked as `s0` to `s29`. The blank after `sldId` in the pattern below keeps the enclosing
  // `<p:sldIdLst>` from being matched instead.
  const ids = repeat(count, (index) => `<p:sldId id="${256 + index}" r:id="s${index}"/>`);
  const slides = Array.from({ length: count }, (_, index) => [`s${index}`, `ppt/s${index}.xml`] as const);
  return {
    'ppt/presentation.xml': {
      text: file!.text.replace(/<p:sldId [^>]*>/, ids),
      links: { ...file!.links, ...Object.fromEntries(slides.map(([id, path]) => [id, ['slide', path] as const])) },
    },
    ...rest,
    ...Object.fromEntries(slides.map(([, path]) => [path, slide!])),
  };
}

/**
 * Replaces the only row of the first sheet with `rows` rows of ten cells, A to J; the second sheet
 * stays as it is. 5000 rows give 50,000 cells.
 */
function workbook(rows: number): Record<string, MadePart> {
  // Rows count from 1 in the file and from 0 here. Cell C3 has index 2 and column 2, so its value
  // is 4. More than ten columns would need more letters in the string.
  const row = (index: number): string =>
    `<row r="${index + 1}">${repeat(10, (column) => `<c r="${'ABCDEFGHIJ'[column]}${index + 1}"><v>${index * column}</v></c>`)}</row>`;
  const sheet = spreadsheet['xl/one.xml']!;
  return {
    ...spreadsheet,
    'xl/one.xml': { ...sheet, text: sheet.text.replace(/<row.*<\/row>/, repeat(rows, row)) },
  };
}

const documents: [name: string, parts: Record<string, MadePart>][] = [
  ['letter.docx', letter],
  ['100 pages.docx', longText(100)],
  ['30 slides.pptx', deck(30)],
  ['5000 rows.xlsx', workbook(5000)],
];

/** Opens a file in the viewer and gives the time of each stage. */
const open = (page: Page, name: string, data: Uint8Array): Promise<Record<string, number>> =>
  page.evaluate(
    async ({ name, bytes }) => {
      // The bytes come into the page as a plain array of numbers and become a `Uint8Array` again
      // here.
      const opened = await call('open', { name, data: Uint8Array.from(bytes) });
      if (!opened.ok) throw new Error(opened.error);
      // The answer comes with the first page.
      if (!('firstPageAt' in (opened.result!['timings'] as object))) throw new Error('no page is on the screen');
      // A spreadsheet has no pages whose layout would come to an end.
      const awaited = name.endsWith('xlsx') ? ['firstPageAt'] : ['firstPageAt', 'lastPageAt'];
      // This loop has no limit of its own. If a stage never comes, the time limit of the test ends
      // it.
      for (;;) {
        const timings = (await call('describe')).result!['timings'] as Record<string, number>;
        // Asks whether the stage is there and not whether it is truthy, so that a time of 0 counts
        // as reached.
        if (awaited.every((stage) => stage in timings)) return timings;
        await new Promise((resolve) => setTimeout(resolve, 50));
      }
    },
    { name, bytes: Array.from(data) },
  );

/**
 * Decides about the slowed run, the third opening of each document and the whole test of PDF
 * files.
 */
const isFull = process.env['BENCH'] === 'opening';

test.each(isFull ? [1, 4] : [1])(
  'documents open stage by stage, with 1/%i of the processor',
  async (slowness) => {
    const lines = [`${'ms'.padEnd(24)}${stages.map((stage) => stage.padStart(10)).join('')}`];
    for (const [name, parts] of documents) {
      // Packed once and before the page exists, so that making the file is not part of any
      // measured time.
      const data = makePackage(parts);
      const { page, errors } = await browser.open('about:blank');
      // Scripts of this kind run only in documents that load after they were added, so this has to
      // come before `host.open`.
      if (isFull) await page.addInitScript(giveRoom);
      await host.open(page);
      await page.evaluate(() => eventNamed('ready'));
      const session = await devtoolsOf(page);
      // Set only once the viewer is ready: its own loading runs at full speed, and just the
      // opening of documents is slowed. A rate of 1 changes nothing, 4 leaves a quarter of the
      // speed.
      await session.send('Emulation.setCPUThrottlingRate', { rate: slowness });
      // First while the viewer has just come, then in place of the document, then with an editor that has waited for it.
      for (const time of isFull ? ['fresh', 'again', 'awaited'] : ['fresh', 'again']) {
        // With the document closed, the viewer gets time to prepare an editor for the next one.
        // The pause grows with the slowness, from 3 to 12 seconds, because the preparation is
        // slowed as well.
        if (time === 'awaited') {
          await page.evaluate(() => call('close'));
          await page.waitForTimeout(3000 * slowness);
        }
        const timings = await open(page, name, data);
        // A stage that was not reported is `undefined` here. It leaves its column blank in the
        // table.
        const times = stages.map((stage) => timings[`${stage}At`]);
        lines.push(`${`${name}, ${time}`.padEnd(24)}${times.map((ms) => String(ms ?? '').padStart(10)).join('')}`);
        // `undefined >= 0` is false, so a stage that never came fails here just as a negative time
        // would. `lastPage` is left out, and the line of the table serves as the message.
        expect(
          times.slice(0, 7).every((ms) => ms! >= 0),
          lines.at(-1),
        ).toBe(true);
      }
      expect(errors).toEqual([]);
      await page.close();
    }
    // The table is printed after the last document, so a failed expectation above leaves only its
    // own line to read.
    console.info(lines.join('\n'));
  },
  300_000,
);

const black = '<a:srgbClr val="000000"/>';
/**
 * Lengths are in EMU, 12,700 to a point: the shadow is blurred by 5 points and the glow reaches 8.
 * `own` finds the first entry by its exact text.
 */
const effects = [
  `<a:outerShdw blurRad="63500" dist="38100">${black}</a:outerShdw>`,
  `<a:glow rad="101600">${black}</a:glow>`,
  '<a:softEdge rad="63500"/>',
];

/** Slides with shapes that are the same on each, and with one that is its own: each has another effect. */
const effectSlides = (slides: number): Uint8Array => {
  const fill = '<a:solidFill><a:srgbClr val="FFFFFF"/></a:solidFill>';
  // The four positions lie 130 apart, at 50, 180, 310 and 440, so that shapes with a height of 80
  // do not touch. The position also chooses the effect.
  const shape = (at: number, width: number): string =>
    box('', { place: [50, 50 + 130 * at, width, 80], more: `${fill}<a:effectLst>${effects[at % 3]}</a:effectLst>` });
  // Position 3 gets `effects[0]`, as 3 % 3 is 0, and that one is then exchanged. Slide 4 has a
  // shape of width 204 with a glow. The width differs on each slide, so no two slides have the
  // same shape here.
  const own = (slide: number): string => shape(3, 200 + slide).replace(effects[0]!, effects[slide % 3]!);
  const all = Array.from({ length: slides }, (_, slide) => shape(0, 600) + shape(1, 500) + shape(2, 400) + own(slide));
  return slideFile(all[0]!, { others: all.slice(1) });
};

// What a page or a cell costs stays the same in longer documents.
test.runIf(isFull)(
  'PDF files of slides with effects and of large sheets are made',
  async () => {
    // The second count is four times the first, so equal costs per unit mean that the time grows
    // in step with the length. A row has ten cells: 4000 rows count as 40,000 units.
    const cases: [name: string, make: (count: number) => Uint8Array, counts: number[], unitsOfEach: number][] = [
      ['slide with effects.pptx', effectSlides, [20, 80], 1],
      ['cell.xlsx', (rows) => makePackage(workbook(rows)), [4000, 16_000], 10],
    ];
    const lines: string[] = [];
    for (const [name, make, counts, unitsOfEach] of cases)
      for (const count of counts) {
        const { page, errors } = await browser.open('about:blank');
        await host.open(page);
        await openFile(page, name, make(count));
        const times = await page.evaluate(async () => {
          // The clock runs inside the page, so the way between test and browser is not measured.
          const taken: number[] = [];
          for (let time = 0; time < 4; time++) {
            const start = performance.now();
            const { error } = await call('exportPdf');
            if (error) throw new Error(error);
            taken.push(performance.now() - start);
          }
          return taken;
        });
        const units = count * unitsOfEach;
        // The first export stands alone because it may include work that later ones are spared; of
        // the other three the fastest counts. 2000 ms for 40,000 cells come out as 50.0 µs.
        const [first, again] = [times[0]!, Math.min(...times.slice(1))].map((ms) => ((1000 * ms) / units).toFixed(1));
        lines.push(`PDF, µs for each ${name}, of ${units}: ${first}, then ${again}`);
        expect(errors).toEqual([]);
        await page.close();
      }
    console.info(lines.join('\n'));
  },
  300_000,
);

// Each row gives the end of the title, the delay of the document in milliseconds, whether the
// script gets lost, and the editor pages that the browser may request, in order.
test.each([
  ['', 0, false, ['documenteditor']],
  [', also where that comes a moment later', 600, false, ['documenteditor']],
  [', which loads again when its script gets lost', 0, true, ['documenteditor', 'spreadsheeteditor']],
])('the first editor becomes the one that the first document needs%s', async (_, delay, isLost, loaded) => {
  const { page } = await browser.open('about:blank');
  await page.addInitScript(giveRoom);
  if (isLost) {
    // The name of the script has a changing part, so it is read from the page itself. This request
    // comes from the test and not from the browser, so it is not counted in `pages`.
    const address = new URL('ombrel/apps/spreadsheeteditor/main/index.html', inject('address'));
    const [script] = /assets\/start-[\w-]+\.js/.exec(await (await fetch(address)).text())!;
    // The page asks for it ahead, and then once more.
    await page.route(`**/${script}`, (route) => route.abort(), { times: 2 });
  }
  // Collects the folder of each editor page that is requested. The pattern stops at `index`, so
  // `index.first.html` counts as well. The listener has to be in place before `host.open`, or the
  // first request would be missed.
  const pages: string[] = [];
  page.on('request', (request) => {
    const [, name] = /(\w+)\/main\/index/.exec(request.url()) ?? [];
    if (name) pages.push(name);
  });
  // A host sends its document as soon as it has it.
  await page.addInitScript(
    ({ bytes, delay }) => {
      const open = (): unknown => call('open', { name: 'list.xlsx', data: new Uint8Array(bytes) });
      // Added before the scripts of the page run, so the `ready` message cannot come too early for
      // it.
      addEventListener('message', ({ data }) => data.event === 'ready' && setTimeout(open, delay));
    },
    { bytes: [...makePackage(spreadsheet)], delay },
  );
  await host.open(page);
  const editor = await shownEditor((await (await page.waitForSelector('#viewer')).contentFrame())!);
  // In the first two cases the spreadsheet editor is shown although its page was never requested:
  // the one that was loaded first has turned into it. Only the lost script makes a second page
  // necessary.
  expect(pages).toEqual(loaded);
  expect(editor.url()).toContain('/spreadsheeteditor/main/index.html?');
  expect(await editor.getAttribute('body', 'data-editor-type')).toBe('spreadsheet');
});

test('an editor from before, which a browser has put into the frame on the way back, gives way to the right one', async () => {
  const { page } = await browser.open('about:blank');
  await page.addInitScript(giveRoom);
  // Plays the browser that restores an old frame: whoever asks for the first editor is sent on to
  // the finished text editor. `location.replace` leaves no extra step in the history.
  await page.route('**/index.first.html?*', (route) => {
    const former = route.request().url().replace('index.first', 'index').replace('stage-first', 'stage-word');
    return route.fulfill({ contentType: 'text/html', body: `<script>location.replace('${former}')</script>` });
  });
  await page.goto(new URL('viewer/index.html', inject('address')).href);
  await page.setInputFiles('#file', fileOf('list.xlsx', makePackage(spreadsheet)));
  const editor = await shownEditor(page);
  expect(await editor.getAttribute('body', 'data-editor-type')).toBe('spreadsheet');
});

test('other kinds of documents open without a network, too, once the page has settled', async () => {
  const { page } = await browser.open('about:blank', { serviceWorkers: 'allow' });
  await host.open(page);
  const first = await openFile(page, 'letter.docx', makePackage(letter));
  // Reads the spreadsheet editor's page and the preload page, gathers the files they link to and
  // looks for each in the caches. It runs in the editor's frame, where `../../` leads from
  // `apps/documenteditor/main/` to `apps/`.
  const areKept = (): Promise<boolean> =>
    first.evaluate(async () => {
      const pages = ['spreadsheeteditor/main/index.html', 'api/documents/preload.html'].map(async (name) => {
        const address = new URL(`../../${name}`, location.href);
        const page = new DOMParser().parseFromString(await (await fetch(address)).text(), 'text/html');
        // `querySelectorAll` does not look into templates, so their contents are searched as parts
        // of their own.
        const parts = [page, ...Array.from(page.querySelectorAll('template'), ({ content }) => content)];
        const files = parts.flatMap((part) => [...part.querySelectorAll('link[crossorigin], link[rel="stylesheet"]')]);
        // The raw attribute is resolved by hand, because a document from `DOMParser` takes its
        // base address from the running page and not from the one that was fetched.
        return files.map((file) => new URL(file.getAttribute('href')!, address));
      });
      const equations = new URL('../../../../fonts/STIXTwoMath-Regular.ttf', location.href);
      const addresses = [equations, ...(await Promise.all(pages)).flat()];
      // A missing file gives `undefined`. `ignoreVary` lets a kept answer match even if it was
      // requested with other headers.
      const kept = await Promise.all(addresses.map((one) => caches.match(one, { ignoreVary: true })));
      return kept.every(Boolean);
    });
  // They come one after the other.
  await expect.poll(areKept, { interval: 500, timeout: 200_000 }).toBe(true);
  // From here on, whatever an editor needs has to come from what the browser has kept.
  await page.context().setOffline(true);
  const next = await openFile(page, 'list.xlsx', makePackage(spreadsheet));
  expect(await next.evaluate(() => document.styleSheets.length)).toBeGreaterThan(0);
  const slides = await openFile(page, 'Talk.pptx', makePackage(presentation));
  // The slide show is started as well, since the presentation may open without the files that only
  // the show needs.
  await slides.locator('.slide-thumb').first().click();
  await page.keyboard.press('F5');
  await slides.locator('.slide-show').waitFor();
  await page.keyboard.press('Escape');
  await openFile(page, 'file.pdf', madeDocument([{ lines: ['Page'] }]));
  // Nobody keeps the fonts of all scripts.
  const text = { text: '<w:document><w:body><w:p><w:r><w:t>文書</w:t></w:r></w:p></w:body></w:document>' };
  await openFile(page, 'letters.docx', makePackage({ 'word/document.xml': text }));
  const note = page.frameLocator('#viewer').getByText('Some letters of this document are missing');
  await note.waitFor();
  // Once the network is back, the note has to go without anybody opening the document again.
  await page.context().setOffline(false);
  await note.waitFor({ state: 'detached' });
});
