/*
 * Opens documents in the viewer and checks what a person sees and can do while editors start,
 * wait, and take over a document. Most tests begin with openWithRoom and give a file to #file; the
 * picker going hidden is their sign that the document shows. Those that look at the very first
 * pages get hold of a waiting frame beforehand and register a callback in it, as that moment would
 * be over if they began to listen after giving the file. Errors that the page collects are
 * compared at the end, where a test expects none or just the one that it causes.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { ElementHandle, Page } from 'playwright-core';
import { expect, inject, test } from 'vitest';
import { makePackage } from '#converter/package/testing/makePackage.ts';
import type { kwe_spreadsheet_api } from '#pravik/cell/api/kwe_spreadsheet_api.ts';
import type { CShape } from '#pravik/common/shapes/objects/CShape.ts';
import type { kwe_slides_api } from '#pravik/slide/api/kwe_slides_api.ts';
import type { Paragraph } from '#pravik/word/paragraph/Paragraph.ts';
import { devtoolsOf, giveRoom, holdBack, useBrowser } from './browser.ts';
import { letter, presentation, spreadsheet } from './packages.ts';
import { fileOf } from './pickedFile.ts';
import { useHost } from './viewer-host.ts';

const browser = useBrowser();
const host = useHost();

/** The viewer on a device with room for editors that wait. */
async function openWithRoom(): Promise<{ page: Page; errors: string[] }> {
  // An init script works only for pages that are loaded after it was added. That is why a blank
  // page comes first: giveRoom has to have run before the scripts of the viewer do.
  const opened = await browser.open('about:blank');
  await opened.page.addInitScript(giveRoom);
  await opened.page.goto(new URL('viewer/index.html', inject('address')).href);
  return opened;
}

const made = (name: string, parts: Parameters<typeof makePackage>[0]) => fileOf(name, makePackage(parts));

test('editors wait unseen for their documents, also beside an open one', async () => {
  const { page, errors } = await openWithRoom();
  const failures: string[] = [];
  page.on('console', (message) => /could not be tried out/.test(message.text()) && failures.push(message.text()));
  const frames = page.locator('#stage iframe');
  const countAtRest = async (): Promise<number> => {
    // The page itself is among the frames asked and counts as false, as does a frame that has no
    // editor yet.
    const isAtRest = (): boolean => (window as { editor?: { hasRehearsed?: boolean } }).editor?.hasRehearsed === true;
    // A frame that goes away or loads while it is asked rejects the call. It counts as not at
    // rest, and the poll asks again.
    const all = await Promise.all(page.frames().map((frame) => frame.evaluate(isAtRest).catch(() => false)));
    return all.filter(Boolean).length;
  };
  await expect.poll(countAtRest).toBe(3);
  // The mark stays with the element. A frame that was removed and made anew would lack it, so the
  // three marks found at the end prove that these are still the same frames and that the document
  // went into one of them.
  await frames.evaluateAll((all) => {
    for (const frame of all) frame.dataset['waited'] = 'yes';
  });
  // An editor that starts unseen must not take the focus from the page, or keys would go to
  // something that nobody sees.
  expect(await page.evaluate(() => document.activeElement === document.body)).toBe(true);
  const shown = page.locator('#stage iframe:visible');
  expect(await shown.count()).toBe(0);
  await page.setInputFiles('#file', made('Work.docx', letter));
  await page.locator('#picker').waitFor({ state: 'hidden' });
  expect(await shown.count()).toBe(1);
  expect(await shown.getAttribute('title')).toBe('Work.docx');
  expect(await frames.evaluateAll((all) => all.map((frame) => frame.dataset['waited']))).toEqual(['yes', 'yes', 'yes']);
  expect([...errors, ...failures]).toEqual([]);
});

test('what covers a document gives way in the picture that shows its first page', async () => {
  const { page, errors } = await openWithRoom();
  // Without 'attached' this would wait for a visible frame, and those that wait for a document are
  // not visible.
  const waiting = await page.waitForSelector('#stage iframe', { state: 'attached' });
  const frame = (await waiting.contentFrame())!;
  await frame.waitForFunction(() => 'editor' in window);
  // The promise is kept and awaited only after the file is given. Awaiting it here would hang, as
  // the callback comes with a document.
  const covers = frame.evaluate(async () => {
    const { editor } = window as unknown as { editor: { kwe_registerCallback(name: string, run: () => void): void } };
    // What follows the promise runs within the animation frame, before the browser paints it. So
    // the values read below are those of the very picture that has the first page, not of a later
    // one.
    await new Promise<void>((resolve) =>
      editor.kwe_registerCallback('kwe_onFirstPagesShown', () => requestAnimationFrame(() => resolve())),
    );
    const mask = document.querySelector('#loading-mask')!;
    return [getComputedStyle(mask).opacity, parent.document.querySelector<HTMLElement>('#picker')!.hidden];
  });
  await page.setInputFiles('#file', made('Work.docx', letter));
  expect(await covers).toEqual(['0', true]);
  expect(errors).toEqual([]);
});

test('a press on a sheet that is only seen yet chooses its cell once that can be done', async () => {
  const { page, errors } = await openWithRoom();
  const waiting = await page.waitForSelector('#stage iframe[src*="spreadsheet"]', { state: 'attached' });
  const frame = (await waiting.contentFrame())!;
  await frame.waitForFunction(() => 'editor' in window);
  await frame.evaluate(() => {
    const { editor } = window as unknown as { editor: kwe_spreadsheet_api };
    const place = { clientX: 400, clientY: 400, pointerId: 1, pointerType: 'mouse' };
    // The press goes to the mask that still lies over the sheet, as a real one would at that time.
    // If the mask were gone already, nothing would be pressed and no cell chosen.
    const press = (): unknown =>
      document.getElementById('loading-mask')?.dispatchEvent(new PointerEvent('pointerdown', place));
    // A microtask runs after the code that calls back has finished, but before the browser takes
    // up another task. The press thus comes before the rest of the loading can go on in a later
    // task.
    editor.kwe_registerCallback('kwe_onFirstPagesShown', () => queueMicrotask(press));
  });
  await page.setInputFiles('#file', made('Costs.xlsx', spreadsheet));
  const cell = (): Promise<string | undefined> =>
    frame.evaluate(() => (window as unknown as { editor: kwe_spreadsheet_api }).editor.view.activeCell?.getName());
  // F11 is the cell under the point 400, 400 of the frame. The press is carried out later than it
  // is made, so the cell is polled for.
  await expect.poll(cell).toBe('F11');
  expect(errors).toEqual([]);
});

test('what is typed and pressed on the first page of a long text is done once all of it is there', async () => {
  const { page, errors } = await openWithRoom();
  const waiting = await page.waitForSelector('#stage iframe', { state: 'attached' });
  const frame = (await waiting.contentFrame())!;
  await frame.waitForFunction(() => 'editor' in window);
  await page.mouse.move(600, 500);
  await frame.evaluate(() => {
    const { editor } = window as unknown as { editor: { kwe_registerCallback(name: string, run: () => void): void } };
    const place = { clientX: 600, clientY: 500, pointerId: 1, pointerType: 'mouse' };
    const press = (): unknown =>
      document.getElementById('loading-mask')?.dispatchEvent(new PointerEvent('pointerdown', place));
    // This writes to whatever has the focus in the frame, so the editor has to have it by the time
    // of the first page.
    const type = (text: string): unknown => document.execCommand('insertText', false, text);
    // The order matters: the first text belongs to the start of the document, the press moves the
    // cursor, and the second text belongs to where the press was. Were they carried out in another
    // order, the texts would end up in other paragraphs.
    const act = (): void => {
      type('Dear reader,\n');
      press();
      type(' And more.');
    };
    // The timeout makes a task of its own, so typing begins after the callback has returned.
    editor.kwe_registerCallback('kwe_onFirstPagesShown', () => setTimeout(act));
  });
  const text = `<w:document><w:body>${'<w:p><w:r><w:t>Some words of a report.</w:t></w:r></w:p>'.repeat(5000)}</w:body></w:document>`;
  await page.setInputFiles('#file', made('Long.docx', { 'word/document.xml': { text } }));
  /** The texts that differ from the file's, and where they stand. */
  const written = (): Promise<string[]> =>
    frame.evaluate(() => {
      const { editor } = window as unknown as { editor: { logicDocument?: { Content: { GetText(): string }[] } } };
      // As long as there is no document the list is empty, which differs from what is expected,
      // and the poll goes on.
      const texts = editor.logicDocument?.Content.map((paragraph) => paragraph.GetText().trim()) ?? [];
      return texts.flatMap((text, index) =>
        text === 'Some words of a report.' ? [] : `${index > 5 ? 'below' : 'first'}: ${text}`,
      );
    });
  // The line break splits the first paragraph: "Dear reader," stands alone at index 0, and the
  // file's own words after it are unchanged and drop out of the list. The press falls on a
  // paragraph with an index above 5, at whose end " And more." is added, hence "below".
  await expect.poll(written).toEqual(['first: Dear reader,', 'below: Some words of a report. And more.']);
  expect(errors).toEqual([]);
});

test('the first page of a long text is still seen when the window gets another size before all of it is there', async () => {
  const { page, errors } = await openWithRoom();
  const waiting = await page.waitForSelector('#stage iframe', { state: 'attached' });
  const frame = (await waiting.contentFrame())!;
  await frame.waitForFunction(() => 'editor' in window);
  /** Whether text is seen in each moment from the new size on to the whole document. */
  const seen = frame.evaluate(async () => {
    const { editor } = window as unknown as {
      editor: { logicDocument: object | null; kwe_registerCallback(name: string, run: () => void): void };
    };
    const canvas = document.querySelector<HTMLCanvasElement>('#id_viewer')!;
    const hasText = (): boolean => {
      // The data has four numbers for each pixel: red, green, blue and alpha. The indexes 0, 4, 8
      // and so on are the reds, and one below 128 is taken for text.
      const { data } = canvas.getContext('2d')!.getImageData(0, 0, canvas.width, canvas.height);
      return data.some((value, index) => index % 4 === 0 && value < 128);
    };
    await new Promise<void>((resolve) => editor.kwe_registerCallback('kwe_onFirstPagesShown', resolve));
    // The width from before the change is kept, so that the loop can tell when the canvas has
    // taken its new size. Moments before that are not recorded.
    const { width } = canvas;
    Object.assign((window.frameElement as HTMLElement).style, { width: '500px', height: '400px' });
    const found: boolean[] = [];
    while (!editor.logicDocument) {
      if (canvas.width !== width) found.push(hasText());
      // A timeout set in an animation frame normally runs once that frame is painted, so the
      // canvas is looked at between pictures. The wait also lets the loading go on, without which
      // the loop would not end.
      await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
    }
    return found;
  });
  const text = `<w:document><w:body>${'<w:p><w:r><w:t>Some words of a report.</w:t></w:r></w:p>'.repeat(20_000)}</w:body></w:document>`;
  await page.setInputFiles('#file', made('Long.docx', { 'word/document.xml': { text } }));
  expect(await seen).not.toContain(false);
  expect(errors).toEqual([]);
});

test('a page whose script gets lost on its way comes anew, says so when that goes on, and opens documents', async () => {
  const { page } = await browser.open('about:blank');
  const address = new URL('viewer/index.html', inject('address')).href;
  // The name of the script has a part that may differ from build to build, so it is read from the
  // page as it is served.
  const [script] = /assets\/index-[\w-]+\.js/.exec(await (await fetch(address)).text())!;
  await page.route(`**/${script}`, (route) => route.abort());
  // Only the start of the navigation is awaited. The page loads itself again, which would get in
  // the way of waiting for it to be complete.
  await page.goto(address, { waitUntil: 'commit' });
  await page.getByText('It loads again by itself').waitFor();
  // The script is let through only after the message was seen, so the message stands for a failure
  // that lasts, and the picker after it for a later load that worked.
  await page.unroute(`**/${script}`);
  await page.locator('#picker[data-view="choose"]').waitFor();
  // The state of the history outlives a reload, so loads can be counted there. Once the page works
  // the number has to be back at 0, or a later failure would start from the old count.
  expect(await page.evaluate(() => history.state)).toEqual({ loads: 0 });
  await page.setInputFiles('#file', made('Talk.pptx', presentation));
  await page.locator('iframe[title="Talk.pptx"]').waitFor();
  await page.locator('#picker').waitFor({ state: 'hidden' });
});

test('the next editor starts while a person reads, and is not taken when settings have changed', async () => {
  const { page, errors } = await openWithRoom();
  const frames = page.locator('#stage iframe');
  const openNext = async (name: string): Promise<void> => {
    await page.setInputFiles('#file', made(name, letter));
    await page.locator(`iframe[title="${name}"]`).waitFor();
    await page.locator('#picker').waitFor({ state: 'hidden' });
  };
  await openNext('First.docx');
  // Second.docx opens in the frame that was marked while it waited. Before Third.docx a setting
  // changes, which the waiting frame has read already, so that frame has to be given up for one
  // without the mark.
  for (const [name, isKept] of [
    ['Second.docx', true],
    ['Third.docx', false],
  ] as const) {
    // One frame has the open document, the other waits for the next. The mark must not be set
    // before both are there, as the last frame would then be the one in use.
    await expect.poll(() => frames.count()).toBe(2);
    const next = (await frames.last().elementHandle()) as ElementHandle<HTMLElement>;
    await next.evaluate((frame) => {
      frame.dataset['waited'] = 'yes';
    });
    // By the time that its engine is there, it has read the settings.
    await (await next.contentFrame())!.waitForFunction(() => 'editor' in window);
    expect(await page.locator('#stage iframe:visible').count()).toBe(1);
    if (!isKept) await page.evaluate(() => localStorage.setItem('de-settings-unit', '1'));
    await openNext(name);
    // The list has a single entry: the frame of the former document is gone by now, and the next
    // one to wait has not been added yet.
    expect(await frames.evaluateAll((all) => all.map((frame) => frame.dataset['waited'] === 'yes'))).toEqual([isKept]);
  }
  expect(errors).toEqual([]);
});

test('of three documents in a row the last one shows, and none leaves anything behind', async () => {
  const { page, errors } = await browser.open('about:blank');
  await host.open(page);
  await page.evaluate(() => eventNamed('ready'));
  const files = [made('a.docx', letter), made('b.xlsx', spreadsheet), made('c.pptx', presentation)];
  // The bytes cross into the page as plain numbers and become a Uint8Array again there.
  const documents = files.map(({ name, buffer }) => ({ name, bytes: [...buffer] }));
  const session = await devtoolsOf(page);
  await session.send('Performance.enable');
  const openAll = async (pause: number): Promise<{ answers: unknown[]; documents: number }> => {
    const answers = await page.evaluate(
      async ({ documents, pause }) => {
        const replies = documents.map(async ({ name, bytes }, index) => {
          // With a pause of 60 the calls start after 0, 60 and 120 milliseconds, without waiting
          // for one another's answers. Each document thus arrives while the one before may still
          // be opening.
          await new Promise((resolve) => setTimeout(resolve, index * pause));
          const { ok, result, error } = await call('open', { name, data: Uint8Array.from(bytes) });
          return ok ? (result!['document'] as { name: string }).name : error;
        });
        return Promise.all(replies);
      },
      { documents, pause },
    );
    // The metric also counts documents that are merely not collected yet. What one collection lets
    // go may be freed only by the next, hence several.
    for (let time = 0; time < 3; time++) await session.send('HeapProfiler.collectGarbage');
    const { metrics } = await session.send('Performance.getMetrics');
    return { answers, documents: metrics.find(({ name }) => name === 'Documents')!.value };
  };
  const first = await openAll(60);
  // A call that a later one overtakes is still answered, with an error, so a host does not wait
  // for it forever.
  expect(first.answers).toEqual(['superseded', 'superseded', 'c.pptx']);
  // In the middle of the conversion, of the editor's start, and of the layout.
  for (const pause of [20, 150, 400]) expect((await openAll(pause)).answers.at(-1)).toBe('c.pptx');
  // Each attempt opens three more documents. If something stayed behind, the number would grow
  // from attempt to attempt instead of coming down to that of the first round.
  await expect.poll(async () => (await openAll(60)).documents).toBeLessThanOrEqual(first.documents);
  expect(errors).toEqual([]);
});

test('the fonts that a document brings serve it alone', async () => {
  const { page, errors } = await openWithRoom();
  // A real font file goes into the package under the invented name House, so a font of that name
  // can come from the document only.
  const font = readFileSync(join(import.meta.dirname, '../../generated/fontpack/Gelasio-Bold.ttf'));
  const own = {
    'word/document.xml': {
      text: '<w:document><w:body><w:p><w:r><w:rPr><w:rFonts w:ascii="House" w:hAnsi="House"/></w:rPr><w:t>Letter</w:t></w:r></w:p></w:body></w:document>',
      links: { f: ['fontTable', 'word/fontTable.xml'] },
    },
    'word/fontTable.xml': {
      text: '<w:fonts><w:font w:name="House"><w:embedRegular r:id="r"/></w:font></w:fonts>',
      links: { r: ['font', 'word/fonts/one.odttf'] },
    },
  } as const;
  const fontsAfter = async (name: string, bytes: Uint8Array): Promise<unknown> => {
    await page.setInputFiles('#file', { name, mimeType: '', buffer: Buffer.from(bytes) });
    // The last document is there until this one comes.
    const frame = await (await page.waitForSelector(`iframe[title="${name}"]`)).contentFrame();
    await page.locator('#picker').waitFor({ state: 'hidden' });
    return frame!.evaluate(() => {
      const { editor, KweFonts } = window as unknown as {
        editor: { kwe_getFontNames(): string[] };
        KweFonts: { g_font_files: { Id: string; Status: number }[] };
      };
      // The fonts that come out of a document are those with a blob address as their Id.
      const files = KweFonts.g_font_files.filter(({ Id }) => Id.startsWith('blob:'));
      return [editor.kwe_getFontNames().includes('House'), files.map(({ Status }) => Status)];
    });
  };
  const loaded = 0;
  expect(await fontsAfter('Own.docx', makePackage(own, { 'word/fonts/one.odttf': font }))).toEqual([true, [loaded]]);
  // The editor of the next document starts beside this one.
  await expect.poll(() => page.locator('#stage iframe').count()).toBe(2);
  // That the frame is attached does not tell how far its editor has come. The pause gives it time
  // to start while the fonts of Own.docx are still in use, which is when they could reach it.
  await page.waitForTimeout(1500);
  expect(await fontsAfter('Other.docx', makePackage(letter))).toEqual([false, []]);
  expect(errors).toEqual([]);
});

test('a text is there before a font that takes long, and is laid out anew with that', async () => {
  const { page, errors } = await openWithRoom();
  // The document asks for Courier New, for which the file of Cousine is loaded. It is held back
  // until release is called.
  const release = await holdBack(page, '**/Cousine-Regular.ttf');
  const body =
    '<w:p><w:r><w:rPr><w:rFonts w:ascii="Courier New" w:hAnsi="Courier New"/></w:rPr><w:t>iiiiiiiiii</w:t></w:r></w:p>';
  await page.setInputFiles(
    '#file',
    made('Slow.docx', { 'word/document.xml': { text: `<w:document><w:body>${body}</w:body></w:document>` } }),
  );
  const frame = await (await page.waitForSelector('iframe[title="Slow.docx"]')).contentFrame();
  await page.locator('#picker').waitFor({ state: 'hidden' });
  // Ten times the letter i is narrow in most fonts, but in one of fixed width it takes as much
  // room as any ten letters. So the width of the line tells which font it was laid out with.
  const width = (): Promise<number> =>
    frame!.evaluate(() => {
      type Line = { Ranges: { W: number }[] };
      const { editor } = window as unknown as { editor: { logicDocument: { Content: { Lines: Line[] }[] } } };
      return editor.logicDocument.Content[0]!.Lines[0]!.Ranges[0]!.W;
    });
  // This has to be measured before the release. Afterwards the line might have its final width
  // already, and could not grow by half again.
  const before = await width();
  release();
  await expect.poll(width).toBeGreaterThan(1.5 * before);
  expect(errors).toEqual([]);
});

test('a first slide that is shown before the others gets a font that came at the second attempt', async () => {
  const { page, errors } = await openWithRoom();
  let attempts = 0;
  // The first request sees 0 and is aborted; the count is then 1 or more, and later requests go
  // through.
  await page.route('**/Cousine-Regular.ttf', (route) => (attempts++ ? route.continue() : route.abort()));
  const slide = presentation['ppt/s.xml']!;
  const { text: list, links } = presentation['ppt/presentation.xml']!;
  const font = '<a:rPr><a:latin typeface="Courier New"/></a:rPr>';
  // The second slide carries a description of 90,000 times five characters, 450,000 in all.
  // Reading it takes time, in which the first slide can show on its own. That first slide has the
  // line in Courier New.
  const parts = {
    ...presentation,
    'ppt/presentation.xml': {
      text: list.replace('</p:sldIdLst>', '<p:sldId id="257" r:id="t"/></p:sldIdLst>'),
      links: { ...links, t: ['slide', 'ppt/t.xml'] as const },
    },
    'ppt/s.xml': { ...slide, text: slide.text.replace('<a:rPr sz="4000"/><a:t>First slide', `${font}<a:t>iiiiiiiiii`) },
    'ppt/t.xml': { ...slide, text: slide.text.replace('name="Text"', `name="Text" descr="${'long '.repeat(90_000)}"`) },
  };
  await page.setInputFiles('#file', made('Deck.pptx', parts));
  const frame = (await (await page.waitForSelector('iframe[title="Deck.pptx"]')).contentFrame())!;
  await page.locator('#picker').waitFor({ state: 'hidden' });
  const width = (): Promise<number> =>
    frame.evaluate(() => {
      const { editor } = window as unknown as { editor: kwe_slides_api };
      const [shape] = editor.presentation!.Slides[0]!.cSld.spTree as CShape[];
      const [paragraph] = shape!.txBody!.content.Content as Paragraph[];
      return paragraph!.Lines[0]!.Ranges[0]!.W;
    });
  // Only the fixed-width font makes ten times i wider than 30, so this is reached once the second
  // attempt has brought the font and the slide is laid out with it.
  await expect.poll(width).toBeGreaterThan(30);
  // The aborted request leaves exactly one error. A second one would mean that the font failed
  // again or that something else went wrong.
  expect(errors).toEqual(['Failed to load resource: net::ERR_FAILED']);
});

test('a sheet is there before a font that takes long', async () => {
  const { page, errors } = await openWithRoom();
  // The three characters in A1 are Chinese, and the font held back here is the one whose arrival
  // changes how the sheet looks.
  const release = await holdBack(page, '**/DroidSansFallback*');
  const sheet =
    '<worksheet xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main"><sheetData><row r="1"><c r="A1" t="inlineStr"><is><t>三三三</t></is></c></row></sheetData></worksheet>';
  await page.setInputFiles('#file', made('Slow.xlsx', { ...spreadsheet, 'xl/one.xml': { text: sheet } }));
  const frame = (await (await page.waitForSelector('iframe[title="Slow.xlsx"]')).contentFrame())!;
  await page.locator('#picker').waitFor({ state: 'hidden' });
  // The cells are drawn on a canvas and have no text to ask for, so pictures of it are compared.
  // The first has to be taken before the release.
  const cell = async (): Promise<string> =>
    (await frame.locator('#editor_sdk canvas').first().screenshot()).toString('base64');
  const before = await cell();
  release();
  await expect.poll(cell).not.toBe(before);
  expect(errors).toEqual([]);
});
