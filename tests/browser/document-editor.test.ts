/*
 * Each test picks a small generated document at a given window size, works on it with clicks and
 * keys, and then asks the engine behind `window.editor` or the visible controls what holds.
 * Layout, search and toolbar follow an action with some delay, so many expectations are polled.
 * `reopen` lets tests share a page, so a setting made through the developer tools has to be put
 * back by the test that made it. The errors gathered from the page are compared with an empty list
 * at the end of each test.
 */
import type { Frame, Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { makeDocx } from '#converter/docx/testing/makeDocx.ts';
import type { kwe_docs_api } from '#pravik/word/api/kwe_docs_api.ts';
import { devtoolsOf, useBrowser } from './browser.ts';
import { pickFile } from './pickedFile.ts';

// The document editor as people use it: a file is opened in the viewer, and edited with the toolbar and the panels.

const browser = useBrowser();

/** A text document of these paragraphs. */
const docx = (texts: readonly string[]): Uint8Array =>
  makeDocx({ body: texts.map((text) => `<w:p><w:r><w:t>${text}</w:t></w:r></w:p>`).join('') });

/**
 * The part of the engine these tests ask for. It is reached by a cast through `unknown`, so the
 * type checker does not compare it with the real class, and a renamed member shows up when the
 * tests run.
 */
interface Editor {
  editor: {
    logicDocument: { GetText(): string; SearchEngine: { Selection: boolean } };
    put_TextPrLang(code: number): void;
    IncreaseIndent(): void;
    kwe_getTableProps(): { get_TableLook(): { FirstRow: boolean } } | null;
    get_TextProps(): {
      get_TextPr(): { Bold?: boolean; FontSize?: number };
      get_ParaPr(): { Jc?: number; ListKind?: string; StyleName?: string };
    };
  };
}

/**
 * The size is set before the file is picked, so the editor starts with it and need not adapt
 * afterwards. `errors` is handed on for the check at the end of a test.
 */
async function open(
  width: number,
  height: number,
  texts: readonly string[],
): Promise<{ page: Page; frame: Frame; errors: string[] }> {
  const { page, errors } = await browser.reopen('about:blank');
  await page.setViewportSize({ width, height });
  const frame = await pickFile(page, 'Letter.docx', docx(texts));
  return { page, frame, errors };
}

/** What holds at the cursor, as the engine tells it. */
const state = (frame: Frame): Promise<unknown> =>
  frame.evaluate(() => {
    const formatting = (window as unknown as Editor).editor.get_TextProps();
    const { Bold, FontSize } = formatting.get_TextPr();
    const { Jc, ListKind, StyleName } = formatting.get_ParaPr();
    return { Bold, FontSize, Jc, ListKind, StyleName };
  });
const textOf = (frame: Frame): Promise<string> =>
  frame.evaluate(() => (window as unknown as Editor).editor.logicDocument.GetText());
const button = (frame: Frame, name: string) => frame.locator(`[data-slot="${name}"] button`).first();

test('the toolbar formats what is selected, and shows what holds there', async () => {
  const { page, frame, errors } = await open(1280, 800, ['A letter', 'with two lines']);
  await page.keyboard.press('Control+A');
  for (const name of ['bold', 'aligncenter', 'numbering', 'incfont']) await button(frame, name).click();
  // The list may wait for the font of its numbers.
  await expect.poll(() => state(frame)).toMatchObject({ Bold: true, Jc: 2, ListKind: 'number' });
  const isPressed = (name: string): Promise<string | null> => button(frame, name).getAttribute('aria-pressed');
  // Alignments exclude each other: with the centre chosen, the left button must not look pressed.
  expect([await isPressed('bold'), await isPressed('italic'), await isPressed('alignleft')]).toEqual([
    'true',
    'false',
    'false',
  ]);
  // The keys are the document's again.
  await page.keyboard.press('Control+B');
  // The engine is asked at once, the button is polled, because the toolbar learns of the change
  // later.
  expect(await state(frame)).toMatchObject({ Bold: false });
  await expect.poll(() => isPressed('bold')).toBe('false');
  // The heading also takes the paragraphs out of their list, hence the kind 'none'.
  await frame.locator('.style-sample', { hasText: 'Heading 1' }).first().click();
  await expect.poll(() => state(frame)).toMatchObject({ StyleName: 'heading 1', ListKind: 'none' });
  // Six steps for six changes: bold, centre, numbering, larger font, Control+B and the heading.
  // After them the text is as it was in the file.
  for (let step = 0; step < 6; step++) await page.keyboard.press('Control+Z');
  expect(await state(frame)).toMatchObject({ Bold: false, ListKind: 'none', StyleName: 'Normal' });
  // Files know some colours of markers alone.
  await frame.locator('[data-slot="highlight"] .dropdown-toggle').click();
  expect(await frame.locator('.palette-color:visible').first().getAttribute('class')).toContain('color-FFFF00');
  expect(errors).toEqual([]);
});

test('a list that is open takes the name of a font, and who closes it writes on', async () => {
  const { page, frame, errors } = await open(1280, 800, ['A letter']);
  const fonts = frame.locator('.combobox', { has: frame.getByLabel('Font', { exact: true }) });
  const toggle = fonts.locator('.dropdown-toggle');
  await page.keyboard.press('End');
  // Each list is opened and closed again by its own toggle. Two rounds and the click on the empty
  // bar below write one mark each, which makes the three in 'A letter!!!'.
  for (const list of [toggle, frame.locator('[data-slot="highlight"] .dropdown-toggle')]) {
    await list.click();
    await list.click();
    // Keys for the document go to a text area, so its focus tells that closing the list has given
    // them back. Typing earlier could lose the mark.
    await expect.poll(() => frame.evaluate(() => document.activeElement?.tagName)).toBe('TEXTAREA');
    await page.keyboard.type('!');
  }
  // Nor do the bars take the keys, where they hold nothing.
  await frame.locator('#left-menu').click({ position: { x: 20, y: 400 } });
  await page.keyboard.type('!');
  expect(await textOf(frame)).toContain('A letter!!!');
  await toggle.click();
  await page.keyboard.type('gel');
  await expect.poll(() => fonts.locator('input').inputValue()).toBe('Gelasio');
  expect(errors).toEqual([]);
});

test('what is typed into a field takes the place of the old text, and Enter writes nothing into the document', async () => {
  const { page, frame, errors } = await open(1280, 800, ['A letter']);
  // The line is selected, so an Enter or a digit that went to the document would replace 'A
  // letter'.
  await page.keyboard.press('Shift+End');
  const size = frame.getByLabel('Font size', { exact: true });
  await size.click();
  await page.keyboard.type('14');
  await page.keyboard.press('Enter');
  await expect.poll(() => frame.evaluate(() => document.activeElement?.tagName)).toBe('TEXTAREA');
  expect([await size.inputValue(), (await textOf(frame)).trim()]).toEqual(['14', 'A letter']);
  await frame.getByRole('tab', { name: 'Layout', exact: true }).click();
  const space = frame.getByRole('spinbutton', { name: 'Space before' });
  await space.click();
  // An unfinished number. If the field were rewritten now, the '5' typed later would not complete
  // it to '0.5'.
  await page.keyboard.type('0.');
  // The field shows what it learns of the text, but not while somebody writes in it.
  const indent = frame.getByRole('spinbutton', { name: 'Left indent' });
  // The indent is changed through the engine, since a click on a button could take the focus out
  // of the field.
  await frame.evaluate(() => (window as unknown as Editor).editor.IncreaseIndent());
  // Once this field has left '0 ', the panel has taken in the new state, and the other field has
  // had its chance to be overwritten.
  await expect.poll(() => indent.inputValue()).not.toMatch(/^0 /);
  await page.keyboard.type('5');
  expect(await space.inputValue()).toBe('0.5');
  expect(errors).toEqual([]);
});

test('who goes to a page writes there, and Escape puts the format brush away', async () => {
  const pages = Array.from({ length: 120 }, (_, line) => `Line ${line}`);
  const { page, frame, errors } = await open(1280, 800, pages);
  const place = frame.locator('.status-pages');
  await place.getByText('Page 1 of').click();
  await page.keyboard.type('2');
  await page.keyboard.press('Enter');
  await place.getByText('Page 2 of').waitFor();
  await page.keyboard.type('Here');
  // 'Here' must stand before a line with a number of two digits or more, at the top of page 2. Had
  // the cursor stayed behind, the text would begin with 'HereLine 0'.
  expect(await textOf(frame)).toMatch(/HereLine [1-9]\d/);
  const brush = button(frame, 'copystyle');
  await brush.dblclick();
  expect(await brush.getAttribute('aria-pressed')).toBe('true');
  await page.keyboard.press('Escape');
  expect(await brush.getAttribute('aria-pressed')).toBe('false');
  // What is said of a part does not hold for all.
  const language = frame.locator('.status-language button');
  // This selects the word 'Here' just typed, so the language is set for a part of the text and the
  // rest keeps its own.
  await page.keyboard.press('Shift+Home');
  await frame.evaluate(() => (window as unknown as Editor).editor.put_TextPrLang(1036));
  await language.filter({ hasText: 'France' }).waitFor();
  await page.keyboard.press('Control+A');
  // With everything selected the languages differ, and the status bar may no longer name the one
  // of that part.
  await language.filter({ hasNotText: 'France' }).waitFor();
  expect(errors).toEqual([]);
});

test('a text is found, listed and replaced, here and everywhere', async () => {
  const { page, frame, errors } = await open(1280, 800, ['One word', 'another word', 'a word', 'some word', 'no more']);
  await page.keyboard.press('Control+H');
  await page.keyboard.type('word');
  const count = frame.locator('.search-count');
  await count.filter({ hasText: '1 of 4' }).waitFor();
  await expect
    .poll(() => frame.locator('.search-results .item').allTextContents())
    .toEqual(['One word', 'another word', 'a word', 'some word']);
  // Keys reach the list, too.
  for (const place of [3, 1]) {
    await frame
      .locator('.search-results .item')
      .nth(place - 1)
      .press('Enter');
    await count.filter({ hasText: `${place} of 4` }).waitFor();
  }
  // Enter in the field moves on from the current place, here from 1 to 2.
  await frame.locator('.search-field input').press('Enter');
  await count.filter({ hasText: '2 of 4' }).waitFor();
  await frame.locator('.replace-field input').fill('line');
  // The next one is at hand at once.
  for (const left of ['2 of 3', '2 of 2']) {
    await frame.locator('.search-replace button').first().click();
    await count.filter({ hasText: left }).waitFor();
  }
  await expect.poll(() => textOf(frame)).toMatch(/One word\s+another line\s+a line\s+some word/);
  // The last button replaces all that is left, and the count names these two, not the two replaced
  // singly before.
  await frame.locator('.search-replace button').last().click();
  await count.filter({ hasText: 'Replaced: 2' }).waitFor();
  await expect.poll(() => textOf(frame)).toMatch(/One line\s+another line\s+a line\s+some line\s+no more/);
  // Who sets an option right behind the last letter means the text that is there now.
  await frame.locator('.search-field input').fill('more');
  await frame.getByText('Match case').click();
  await count.filter({ hasText: '1 of 1' }).waitFor();
  await frame.locator('.search-field input').press('Escape');
  await expect.poll(() => frame.locator('.search-panel').isVisible()).toBe(false);
  expect(errors).toEqual([]);
});

test('who looks for the same text again sees all its places again', async () => {
  const { page, frame, errors } = await open(1280, 800, ['One word', 'another word']);
  // Tells whether the engine shows the places it found, whatever the search bar looks like.
  const areMarked = (): Promise<boolean> =>
    frame.evaluate(() => (window as unknown as Editor).editor.logicDocument.SearchEngine.Selection);
  const find = frame.locator('.titlebar button[aria-label^="Find"]');
  await find.click();
  await frame.locator('.search-bar input').fill('word');
  await frame.locator('.search-counter', { hasText: '1/2' }).waitFor();
  await page.keyboard.press('Escape');
  await expect.poll(areMarked).toBe(false);
  await find.click();
  // Nothing is typed after reopening: the bar still has 'word', and the marks must return for that
  // unchanged text.
  await expect.poll(areMarked).toBe(true);
  expect(errors).toEqual([]);
});

test('a slow device lists all results, too', async () => {
  // 31 characters 40 times are 1240, on both sides of the word. Eighty such paragraphs make about
  // 200,000 characters to search.
  const words = 'and more of the text around it '.repeat(40);
  const { page, frame, errors } = await open(1280, 800, Array<string>(80).fill(`${words}needle ${words}`));
  const devtools = await devtoolsOf(page);
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: 6 });
  await page.keyboard.press('Control+F');
  // The word comes letter by letter, so searches for its beginnings may still be running when it
  // is complete. The list must end with the 80 places of the whole word.
  await page.keyboard.type('needle');
  await expect.poll(() => frame.locator('.search-results .item').count()).toBe(80);
  // The next test has the same page.
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: 1 });
  expect(errors).toEqual([]);
});

test('a link and a table come into the text, and the table gets another look', async () => {
  const { page, frame, errors } = await open(1280, 800, ['See:', 'below']);
  await page.keyboard.press('End');
  await page.keyboard.press('Control+K');
  const ok = frame.locator('.kwe-window .btn.primary');
  await page.keyboard.type('no address');
  await ok.click();
  // What was typed is no address, so the window has to stay open and the text unchanged.
  expect(await ok.isVisible()).toBe(true);
  await frame.locator('.link-url input').fill('example.org/a');
  await ok.click();
  // No text was given for the link, so its address stands in the document, right at the cursor
  // behind 'See:'.
  expect(await textOf(frame)).toContain('See:example.org/a');
  await frame.locator('#ins').click();
  await button(frame, 'table').click();
  await frame.locator('.table-picker').click({ position: { x: 30, y: 30 } });
  await page.keyboard.type('cell');
  await frame.locator('#right-menu [aria-label="Table"]').click();
  await frame.getByText('Header row').click();
  // Outside a table the properties are null and this gives undefined, which fits neither
  // expectation. So the checks also tell that the cursor is in the new table.
  const look = () =>
    frame.evaluate(() => (window as unknown as Editor).editor.kwe_getTableProps()?.get_TableLook().FirstRow);
  // The table comes with a header row: the click takes it away, and one undo brings it back.
  expect(await look()).toBe(false);
  await page.keyboard.press('Control+Z');
  expect(await look()).toBe(true);
  expect(errors).toEqual([]);
});

test('a phone leaves the page most of its screen, with the tools below it', async () => {
  const { frame, errors } = await open(390, 800, ['A letter']);
  const box = async (selector: string) => (await frame.locator(selector).boundingBox())!;
  const [paper, tools] = [await box('#editor_sdk'), await box('#toolbar')];
  // More than 680 of the 800 pixels. The tools must begin where the paper ends, with one pixel
  // allowed for rounding.
  expect(paper.height).toBeGreaterThan(0.85 * 800);
  expect(tools.y).toBeGreaterThanOrEqual(paper.y + paper.height - 1);
  await button(frame, 'bold').click();
  expect(await state(frame)).toMatchObject({ Bold: true });
  // At this width the tabs are entries of a menu behind one button, so 'View' is reached in two
  // steps.
  await frame.locator('.btn-tabs button').click();
  await frame.locator('.btn-tabs .menu-item', { hasText: /^\s*View\s*$/ }).click();
  await button(frame, 'navigation').click();
  expect((await box('#left-menu')).width).toBe(390);
  expect(errors).toEqual([]);
});

test('lengths are taken in every unit, and paragraphs that differ keep what nobody touched', async () => {
  const { page, frame, errors } = await open(1280, 800, ['One', 'two']);
  interface Lengths {
    editor: {
      logicDocument: {
        Content: { Pr: { Ind: { Left?: number; FirstLine?: number }; Spacing: { Before?: number } } }[];
      };
    };
  }
  // Lengths of the first two paragraphs in millimetres, rounded to tenths. One that is not set
  // stays undefined, which is not the same as 0: it shows that the paragraph was left alone.
  const paragraphs = () =>
    frame.evaluate(() =>
      (window as unknown as Lengths).editor.logicDocument.Content.slice(0, 2).map(({ Pr: { Ind, Spacing } }) =>
        [Ind.Left, Ind.FirstLine, Spacing.Before].map((length) => length && Math.round(length * 10) / 10),
      ),
    );
  await frame.locator('#file').click();
  await frame.locator('#file-menu-panel').getByRole('menuitem', { name: 'Settings' }).click();
  await frame.getByText('Point', { exact: true }).click();
  await page.keyboard.press('Escape');
  await frame.locator('#layout').click();
  const field = (name: string) => frame.locator(`[data-slot="${name}"] input`);
  // The cursor is in the first paragraph.
  await field('indentleft').fill('72');
  await field('indentleft').press('Enter');
  await field('spacebefore').fill('100');
  await field('spacebefore').press('Enter');
  expect(await paragraphs()).toEqual([
    [25.4, undefined, 35.3],
    [undefined, undefined, undefined],
  ]);
  // The focus has to leave the field first, or Control+A would select the number in it.
  await frame.locator('#editor_sdk').click();
  await page.keyboard.press('Control+A');
  await frame.locator('#home').click();
  await button(frame, 'linespace').click();
  await frame.getByText('Paragraph settings…').click();
  await frame.locator('.special-kind .combobox button').click();
  await frame.locator('.special-kind').getByText('Hanging').click();
  await frame.locator('.kwe-window .btn.primary').click();
  // Hanging moves the first line back by 12.7 mm and the rest in by as much: 25.4 becomes 38.1,
  // and an unset indent becomes 12.7. The spacing differed between the two and was not touched, so
  // it remains 35.3 and undefined.
  expect(await paragraphs()).toEqual([
    [38.1, -12.7, 35.3],
    [12.7, -12.7, undefined],
  ]);
  expect(errors).toEqual([]);
});

test('dark pages are remembered', async () => {
  const { page, frame, errors } = await open(1280, 800, ['A letter']);
  // Gives the red value in the middle of the view, where the short text does not reach: 255 on
  // white paper. The frame is a parameter because the second file comes with its own.
  const paper = (one: Frame): Promise<number> =>
    one.evaluate(() => {
      const canvas = document.querySelector<HTMLCanvasElement>('#id_viewer')!;
      return canvas.getContext('2d')!.getImageData(canvas.width / 2, canvas.height / 2, 1, 1).data[0]!;
    });
  expect(await paper(frame)).toBe(255);
  await frame.click('.ribtab >> text="View"');
  await button(frame, 'darkpages').click();
  await expect.poll(() => paper(frame)).toBeLessThan(80);
  // The second file is picked without touching the button, so the dark colour has to come from
  // what was stored.
  const next = await pickFile(page, 'Letter.docx', docx(['Another']));
  await expect.poll(() => paper(next)).toBeLessThan(80);
  expect(errors).toEqual([]);
});

test('a window that comes to a screen with more dots shows its pages as large as before', async () => {
  const { page, frame, errors } = await open(1280, 800, ['A letter']);
  const devtools = await devtoolsOf(page);
  // Dots of the canvas for each pixel of the layout. It equals the scale of the screen if the
  // canvas gets more dots while its size on the page stays the same.
  const dots = (): Promise<number> =>
    frame.evaluate(() => {
      const canvas = document.querySelector<HTMLCanvasElement>('#id_viewer')!;
      return canvas.width / canvas.clientWidth;
    });
  // The second round goes back to 1, so the scale does not stay at 2 on the page.
  for (const deviceScaleFactor of [2, 1]) {
    const screen = { width: 1280, height: 800, deviceScaleFactor, mobile: false };
    await devtools.send('Emulation.setDeviceMetricsOverride', screen);
    await page.keyboard.type('a');
    await expect.poll(dots).toBe(deviceScaleFactor);
  }
  expect(errors).toEqual([]);
});

test('pages, scroll bars and rulers come back where the device has taken all pictures away', async () => {
  const { page, errors } = await browser.open('about:blank');
  type Noting = { canvases: HTMLCanvasElement[] };
  // Runs in every new document before its own scripts, so no canvas made by `createElement` is
  // missed, not even one that is never put into the page. `querySelectorAll` would not find those.
  await page.addInitScript(() => {
    const canvases: HTMLCanvasElement[] = [];
    Object.assign(window, { canvases });
    // A frame may get another document after this.
    const { createElement } = Document.prototype;
    Document.prototype.createElement = function (this: Document, name: string) {
      const element = createElement.call(this, name);
      if (element instanceof HTMLCanvasElement) canvases.push(element);
      return element;
    } as typeof createElement;
  });
  const frame = await pickFile(page, 'Letter.docx', docx(['A letter with some words']));
  await frame.click('.ribtab >> text="View"');
  await button(frame, 'rulers').click();
  await frame.waitForSelector('#id_hor_ruler');
  // All canvases of the editor as one text, with their ids, so that a single comparison covers
  // pages, scroll bars and rulers.
  const seen = (): Promise<string> =>
    frame.evaluate(() => {
      const canvases = document.querySelectorAll<HTMLCanvasElement>('#editor_sdk canvas');
      return Array.from(canvases, (canvas) => `${canvas.id} ${canvas.toDataURL()}`).join('\n');
    });
  let before = '';
  // True when two readings in a row, 500 ms apart, are equal and the middle of the page is not
  // transparent. Each call also stores its reading in `before`, and the last one serves as the
  // picture to come back to.
  const isPainted = async (): Promise<boolean> => {
    const last = before;
    before = await seen();
    const isEmpty = await frame.evaluate(() => {
      const canvas = document.querySelector<HTMLCanvasElement>('#id_viewer')!;
      return !canvas.getContext('2d')!.getImageData(canvas.width / 2, canvas.height / 2, 1, 1).data[3];
    });
    return !isEmpty && before === last;
  };
  await expect.poll(isPainted, { interval: 500 }).toBe(true);
  await frame.evaluate(() => {
    // That empties them, and they forget how they draw.
    for (const canvas of (window as unknown as Noting).canvases) canvas.width = Number(canvas.width);
  });
  // Without this check the comparison at the end would also pass if nothing had been emptied.
  expect(await seen()).not.toBe(before);
  // Setting a width loses no context, so the browser sends no event of its own. It goes to the
  // page canvas alone, and yet the others have to be painted again, too.
  await frame.evaluate(() => document.querySelector('#id_viewer')!.dispatchEvent(new Event('contextrestored')));
  await expect.poll(seen).toBe(before);
  expect(errors).toEqual([]);
});

test('people stay where they read, when fonts come late and when they format what they see a part of', async () => {
  const lines = Array.from({ length: 900 }, (_, index) => `Paragraph ${index} ${'of some words '.repeat(12)}`);
  const { page, frame, errors } = await open(1280, 800, lines);
  type Shown = { editor: kwe_docs_api };
  // Layout goes on in steps after the document is shown. Places read before it has finished could
  // still move.
  const laidOut = () =>
    frame.waitForFunction(() => !(window as unknown as Shown).editor.logicDocument!.FullRecalc.Continue);
  await laidOut();
  await frame.evaluate(() => {
    const { WordControl: view } = (window as unknown as Shown).editor;
    view.GoToPage(25);
    view.scrollBy(0, 400);
  });
  // Names the paragraph at the upper edge of the view. 13 characters are 'Paragraph ' and three
  // digits, enough to tell neighbours apart.
  const seen = (): Promise<string> =>
    frame.evaluate(() => {
      const { WordControl: view, logicDocument: document } = (window as unknown as Shown).editor;
      const { left, top } = view.visibleBox();
      const { X, Y, Page } = view.toPage(left + view.viewWidth / 2, top);
      return document!.mainText('Get_NearestPos', Page, X, Y)!.Paragraph.GetText().slice(0, 13);
    });
  const before = await seen();
  await frame.evaluate(() => {
    const { editor } = window as unknown as Shown;
    // Other fonts have other widths; here it is the line that is shorter.
    editor.logicDocument!.SectPr.PageMargins.Left += 30;
    editor.onFontsArrived();
  });
  await laidOut();
  expect(await seen()).toBe(before);

  const scrolled = () => frame.evaluate(() => (window as unknown as Shown).editor.WordControl.scrollTop);
  const place = await scrolled();
  await page.keyboard.press('Control+A');
  await page.keyboard.press('Control+U');
  await laidOut();
  // Underlining changes no widths, so the offset must be exactly the same, although the selection
  // reaches far beyond the view.
  expect(await scrolled()).toBe(place);
  expect(errors).toEqual([]);
});

test('who turns a phone reads on there, also when the cursor stands elsewhere', async () => {
  const lines = Array.from({ length: 300 }, (_, index) => `Paragraph ${index} ${'of some words '.repeat(12)}`);
  const { page, frame, errors } = await open(390, 800, lines);
  type Shown = { editor: kwe_docs_api };
  await frame.evaluate(() => {
    const { WordControl: view } = (window as unknown as Shown).editor;
    view.GoToPage(3);
    view.scrollBy(0, 150);
  });
  // Page and height in one number: 120 mm down page 3 is 3120. A difference below 60 therefore
  // means the same page and less than 60 mm away, as another page adds about 1000.
  const middle = (): Promise<number> =>
    frame.evaluate(() => {
      const { WordControl: view } = (window as unknown as Shown).editor;
      const { top, bottom } = view.visibleBox();
      const { Y, Page } = view.toPage(view.viewWidth / 2, (top + bottom) / 2);
      return 1000 * Page + Math.round(Y);
    });
  const before = await middle();
  const toolsHeight = (): Promise<number> => frame.locator('#toolbar').evaluate((tools) => tools.clientHeight);
  const upright = await toolsHeight();
  for (const [width, height] of [
    [800, 390],
    [390, 800],
  ] as const) {
    await page.setViewportSize({ width, height });
    // 500 lies between the two widths, so this waits until the view has taken the new one: true
    // for 800, false for 390.
    await frame.waitForFunction(
      (isWide) => (window as unknown as Shown).editor.WordControl.viewWidth > 500 === isWide,
      width > 500,
    );
    // The tools take another height then.
    await expect.poll(async () => Math.abs((await middle()) - before)).toBeLessThan(60);
  }
  // While the page came up, they may have been higher.
  await expect.poll(toolsHeight).toBeLessThanOrEqual(upright);
  expect(errors).toEqual([]);
});
