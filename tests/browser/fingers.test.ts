/*
 * Plays touches on a phone-sized page and checks what texts, sheets and slides make of them. Most
 * tests open a file in the page of a host, get the frame of the editor and a set of fingers, and
 * send taps, drags or single touch events at points worked out from the model or from boxes on the
 * screen. A drag leaves the finger on the glass, so a touchEnd has to follow it. Pauses keep one
 * gesture from running into the next, since two quick taps count as a double tap. What happened is
 * read from the editor's model, mostly by polling because scrolling, layout and focus settle late.
 */
import type { Frame } from 'playwright-core';
import { expect, test } from 'vitest';
import { makePackage } from '#converter/package/testing/makePackage.ts';
import type { kwe_spreadsheet_api } from '#pravik/cell/api/kwe_spreadsheet_api.ts';
import type { kwe_slides_api } from '#pravik/slide/api/kwe_slides_api.ts';
import type { kwe_docs_api } from '#pravik/word/api/kwe_docs_api.ts';
import type { Paragraph } from '#pravik/word/paragraph/Paragraph.ts';
import type { ParaRun } from '#pravik/word/run/ParaRun.ts';
import type { CTable } from '#pravik/word/table/CTable.ts';
import { devtoolsOf, useBrowser } from './browser.ts';
import { selectedText, untilStill } from './editors.ts';
import { presentation, spreadsheet } from './packages.ts';
import { Fingers, openOnPhone, type Phone, type Point, wait } from './phone.ts';
import { pickFile } from './pickedFile.ts';
import { useHost } from './viewer-host.ts';

// A document on a phone, in the page of a host: everything is done with fingers.

const browser = useBrowser();
const host = useHost();

/**
 * Serves to cast the window inside callbacks that run in the browser. A type leaves nothing behind
 * at run time, so those callbacks stay free of references to this module, which they could not
 * reach.
 */
type Editor = { editor: kwe_docs_api };

const words = 'one two three four five six seven eight nine ten';
const paragraph = (text: string): string => `<w:p><w:r><w:t>${text}</w:t></w:r></w:p>`;
/**
 * Sixty equal paragraphs are enough to scroll and to have lines in the lower part of the screen.
 * The constant hides the global of the same name for the compiler, so callbacks for the browser
 * write window.document or globalThis.document.
 */
const document = makePackage({
  'word/document.xml': {
    text: `<w:document><w:body>${Array.from({ length: 60 }, () => paragraph(words)).join('')}</w:body></w:document>`,
  },
});

const iPhone =
  'Mozilla/5.0 (iPhone; CPU iPhone OS 18_5 like Mac OS X) AppleWebKit/605.1.15 (KHTML, like Gecko) Mobile/15E148';

/**
 * Opens the text of sixty lines. Tests that need another file call openOnPhone themselves.
 */
const open = (userAgent = ''): Promise<Phone> => openOnPhone(browser, host, 'Words.docx', document, userAgent);

/** A place in a line of the first page: so many millimetres from its start. */
const placeIn = (frame: Frame, line: number, distance: number): Promise<Point> =>
  frame.evaluate(
    ([index, millimetres]) => {
      // Takes the middle of the paragraph's height, so the point is on its text if that fills one
      // line. Unlike placeOnPage, this adds no offset of the frame: the points are used beside
      // boxes measured from the page, so the frame has to begin at the corner of the page.
      const { editor } = window as unknown as Editor;
      const { Left, Top, Bottom } = editor.logicDocument!.Content[index]!.Get_PageBounds(0);
      const { X, Y } = editor.WordControl.toWindow(Left + millimetres, (Top + Bottom) / 2, 0);
      return [X, Y] as const;
    },
    [line, distance] as const,
  );
/**
 * The id area_id belongs to the text input. While that has the focus, the phone keeps its keyboard
 * open.
 */
const focusedId = (frame: Frame): Promise<string | undefined> =>
  frame.evaluate(() => window.document.activeElement?.id);
const caretBottom = (frame: Frame): Promise<number> =>
  frame.evaluate(() => window.document.querySelector('#id_target_cursor')!.getBoundingClientRect().bottom);

/** So long nothing more comes of a tap. */
const quiet = 800;

// There, the text input lies over the pages.
test.each([
  ['a phone', ''],
  ['an iPhone', iPhone],
])(
  'on %s, taps set the cursor, a double tap selects, a grip stretches, and the bar cuts while the keyboard stays',
  async (_name, userAgent) => {
    const { page, frame, fingers, errors } = await open(userAgent);
    const bar = frame.locator('.selection-bar');
    // The two single taps are kept apart by a pause. Without it they could be taken for one double
    // tap, which would select a word and show the bar.
    await fingers.tap(await placeIn(frame, 3, 12));
    await wait(quiet);
    await fingers.tap(await placeIn(frame, 5, 20));
    await wait(quiet);
    await expect.poll(async () => [await bar.isVisible(), await focusedId(frame)]).toEqual([false, 'area_id']);

    // Eleven millimetres into the line lies the word two. The selection takes the space behind it
    // along, as the expected text shows.
    const word = await placeIn(frame, 8, 11);
    await fingers.tap(word, 2);
    await bar.waitFor();
    await expect.poll(() => selectedText(frame)).toBe('two ');
    const grip = (await frame.locator('.selection-grip').last().boundingBox())!;
    const from: Point = [grip.x + grip.width / 2, grip.y + grip.height / 2];
    // The distance between the middles of two neighbouring paragraphs is the height of a line on
    // the screen, whatever the zoom.
    const line = (await placeIn(frame, 9, 0))[1] - word[1];
    // The last grip stands at the end of the selection. Two lines further down it comes to rest
    // behind the word two of paragraph ten, so the selection runs from two in paragraph eight over
    // all of nine to there.
    await fingers.drag(from, [from[0], from[1] + 2 * line]);
    // The lens is there only while the finger is down, so it is looked for before the touch ends.
    await frame.locator('.selection-lens').waitFor();
    await fingers.send('touchEnd');
    await bar.waitFor();
    await expect.poll(() => selectedText(frame)).toMatch(/^two three .* ten\s+one two .* ten\s+one two $/s);

    const { x, y, width, height } = (await bar.getByText('Cut').boundingBox())!;
    await fingers.tap([x + width / 2, y + height / 2]);
    // What is left of paragraph eight is its first word, and the rest of paragraph ten joins it:
    // 'one ' and 'three four' make 'one three four'.
    await expect
      .poll(() => frame.evaluate(() => (window as unknown as Editor).editor.logicDocument!.Content[8]!.GetText()))
      .toMatch(/^one three four/);
    await expect.poll(async () => [await bar.isVisible(), await focusedId(frame)]).toEqual([false, 'area_id']);

    // The text keeps the focus while a menu is open: a key of a tablet closes it all the same.
    const items = frame.locator('.menu-item:visible');
    // The menu is opened twice, to be closed once by a key and once by a tap in the text.
    const tabs = (await frame.locator('button.btn-tabs').boundingBox())!;
    await fingers.tap([tabs.x + 20, tabs.y + 20]);
    await expect.poll(() => items.count()).toBeGreaterThan(0);
    await page.keyboard.press('Escape');
    await expect.poll(() => items.count()).toBe(0);
    await fingers.tap([tabs.x + 20, tabs.y + 20]);
    await expect.poll(() => items.count()).toBeGreaterThan(0);
    await fingers.tap(await placeIn(frame, 3, 12));
    await expect.poll(() => items.count()).toBe(0);
    expect(errors).toEqual([]);
  },
);

test('a word that the keyboard proposes for one that was tapped twice has one space behind it', async () => {
  const { page, frame, fingers, errors } = await open(iPhone);
  await fingers.tap(await placeIn(frame, 8, 11), 2);
  await expect.poll(() => selectedText(frame)).toBe('two ');
  // Inserted as one piece, the way a keyboard hands over a proposal. The selected 'two ' already
  // has its space, so 'new ' replaces it as it is; the x then shows where the cursor stands and
  // that there is no second space.
  await page.keyboard.insertText('new ');
  await page.keyboard.insertText('x');
  await expect
    .poll(() => frame.evaluate(() => (window as unknown as Editor).editor.logicDocument!.Content[8]!.GetText()))
    .toMatch(/^one new xthree four/);
  expect(errors).toEqual([]);
});

test('where the ribbon has room for one style, a tap on that shows the others, and the text keeps its own look', async () => {
  // The run is bold by itself and not through a style, so a style applied by mistake would show in
  // the name, and formatting that got lost would show in the second value.
  const text = '<w:p><w:r><w:rPr><w:b/></w:rPr><w:t>Moved on Monday</w:t></w:r></w:p>';
  const file = makePackage({ 'word/document.xml': { text: `<w:document><w:body>${text}</w:body></w:document>` } });
  const { frame, fingers, errors } = await openOnPhone(browser, host, 'Notes.docx', file);
  const look = (): Promise<unknown> =>
    frame.evaluate(() => {
      const { logicDocument } = (window as unknown as Editor).editor;
      const paragraph = logicDocument!.Content[0] as Paragraph;
      return [logicDocument!.getStyleName([paragraph]), (paragraph.Content[0] as ParaRun).Pr.Bold];
    });
  await fingers.tap(await placeIn(frame, 0, 10));
  // The ribbon shows a single style here. The tap on it must open the list and not apply that
  // style, which is why the look is checked before a heading is chosen.
  await frame.locator('.combo-styles .view .item').tap();
  const heading = frame.locator('.combo-styles [role=menu] .item', { hasText: 'Heading 1' });
  await heading.waitFor();
  expect(await look()).toEqual(['Normal', true]);
  await heading.tap();
  // The pair is turned into one text, such as 'heading 1,true', and only the name is searched for
  // in it. Whether the bold survives the heading is left open.
  await expect.poll(async () => String(await look())).toMatch('heading 1');
  expect(errors).toEqual([]);
});

test('the cursor stays in sight when the host says that a keyboard covers its frame', async () => {
  const { page, frame, fingers, errors } = await open();
  await fingers.tap(await placeIn(frame, 42, 20));
  // The cursor has to stand below 400 first. Otherwise it would be in sight at a height of 380
  // anyway, and the test would prove nothing.
  await expect.poll(() => caretBottom(frame)).toBeGreaterThan(400);
  const height = await frame.evaluate(() => innerHeight);
  // The function call belongs to the page of the host, not to the editor's frame. It sends the
  // request and gives back the answer.
  const answer = await page.evaluate(() => call('setVisibleHeight', { height: 380 }));
  expect(answer.ok).toBe(true);
  // The bounds leave 50 pixels free at the top and at the bottom of the 380 that remain visible.
  const isInSight = async (): Promise<boolean> => {
    const bottom = await caretBottom(frame);
    return bottom > 50 && bottom < 330;
  };
  await expect.poll(isInSight).toBe(true);
  // Without a height the frame takes its full size again, which is compared with the one noted
  // before.
  await page.evaluate(() => call('setVisibleHeight'));
  await expect.poll(() => frame.evaluate(() => innerHeight)).toBe(height);
  expect(errors).toEqual([]);
});

test('who reads changes nothing by tapping, and finds what is searched for above the keyboard, even right after a flick', async () => {
  const { page, frame, fingers, errors } = await open();
  // The point is so far to the right that it lies beside the short line. A double tap there must
  // not add anything to the document.
  const beside = await placeIn(frame, 3, 150);
  await fingers.tap(beside, 2);
  await wait(quiet);
  expect(await frame.evaluate(() => (window as unknown as Editor).editor.isDocumentModified())).toBe(false);
  // The finger goes up by 400 pixels and leaves, and no pause follows: the tap on Find has to work
  // while the page may still be rolling.
  await fingers.drag([200, 500], [200, 100], 5);
  await fingers.send('touchEnd');
  const search = (await frame.locator('.titlebar button[aria-label^="Find"]').boundingBox())!;
  await fingers.tap([search.x + 10, search.y + 10]);
  const bar = frame.locator('.search-bar');
  await bar.waitFor();
  await page.evaluate(() => call('setVisibleHeight', { height: 380 }));
  await expect.poll(() => frame.evaluate(() => innerHeight)).toBe(380);
  await expect.poll(async () => (await bar.boundingBox())!.y).toBeLessThan(60);
  expect(errors).toEqual([]);
});

test('a finger makes the column with the cursor wider, and scrolls everywhere else', async () => {
  const cell = '<w:tc><w:tcPr><w:tcW w:w="3000" w:type="dxa"/></w:tcPr><w:p/></w:tc>';
  // Three columns of 3000 twentieths of a point are 52.9 mm each, rounded to 53. Their borders are
  // thus at 53 and 106 mm, and the fixed layout keeps empty cells from changing that.
  const table = `<w:tbl><w:tblPr><w:tblLayout w:type="fixed"/></w:tblPr><w:tblGrid>${'<w:gridCol w:w="3000"/>'.repeat(3)}</w:tblGrid>${`<w:tr>${cell.repeat(3)}</w:tr>`.repeat(9)}</w:tbl>`;
  const lines = paragraph(words).repeat(30);
  const file = makePackage({
    'word/document.xml': { text: `<w:document><w:body>${lines}${table}${lines}</w:body></w:document>` },
  });
  const { frame, fingers, errors } = await openOnPhone(browser, host, 'Rooms.docx', file);
  // Thirty paragraphs stand before the table, which makes it entry 30 of the content.
  const widths = (): Promise<number[]> =>
    frame.evaluate(() =>
      ((window as unknown as Editor).editor.logicDocument!.Content[30] as unknown as CTable).TableGrid.map(Math.round),
    );
  const scrolled = (): Promise<number> =>
    frame.evaluate(() => (window as unknown as Editor).editor.WordControl.m_oScrollVerApi!.scrollVCurrentY);
  // Starts three pixels beside a border, as a finger does not hit it exactly. The border after the
  // first column is the default, and 106 means the one after the second.
  const drag = async (x: number, y: number, line = 53): Promise<void> => {
    const [left, top] = await placeIn(frame, 30, line);
    await fingers.drag([left + 3, top], [left + 3 + x, top + y]);
    await fingers.send('touchEnd');
    await wait(quiet);
  };
  // The cursor is not in the table yet, so the same drag that widens a column later must leave all
  // of them alone.
  await drag(40, 0);
  expect(await widths()).toEqual([53, 53, 53]);
  await fingers.tap(await placeIn(frame, 30, 20));
  const isInTable = (): Promise<boolean> =>
    frame.evaluate(() => (window as unknown as Editor).editor.logicDocument!.CurPos.ContentPos === 30);
  await expect.poll(isInTable).toBe(true);
  await wait(quiet);
  // The cursor is in the first column now, but this border lies between the second and the third,
  // so nothing may move.
  await drag(-40, 4, 106);
  expect(await widths()).toEqual([53, 53, 53]);
  await drag(40, 4);
  await expect.poll(async () => (await widths())[0]).toBeGreaterThan(65);
  const [first, second] = await widths();
  // What the first column gains, the second gives up. A precision of -1 allows the sum to be off
  // by less than 5 mm, enough for the rounding of both widths.
  expect(first! + second!).toBeCloseTo(106, -1);
  await frame.getByRole('button', { name: 'Undo' }).tap();
  await expect.poll(widths).toEqual([53, 53, 53]);
  // This begins at the same border with the cursor in its column, but goes up far more than
  // sideways, so it has to scroll.
  await drag(4, -150);
  await expect.poll(scrolled).toBeGreaterThan(0);
  // A swipe rolls on after the finger has left. The places for the next steps are taken from the
  // screen, so the page must have come to rest.
  await untilStill(scrolled);
  expect(await widths()).toEqual([53, 53, 53]);
  // Where the page is wider than the screen, the same swipe moves that.
  await frame.evaluate(() => {
    const { editor } = window as unknown as Editor;
    // At full size the page is wider than the phone, so there is something to move sideways.
    // Scrolling to the top gives the swipe a known start.
    editor.zoom(100);
    editor.WordControl.m_oScrollVerApi!.scrollToY(0);
  });
  await wait(quiet);
  const aside = (): Promise<number> =>
    frame.evaluate(() => (window as unknown as Editor).editor.WordControl.m_oScrollHorApi!.scrollHCurrentX);
  const before = await aside();
  await drag(-60, 0);
  await expect.poll(aside).toBeGreaterThan(before);
  expect(await widths()).toEqual([53, 53, 53]);
  expect(errors).toEqual([]);
});

test('a long text in a cell goes on in the next line, and the sheet stays where it is', async () => {
  const { page, frame, fingers, errors } = await openOnPhone(browser, host, 'Costs.xlsx', makePackage(spreadsheet));
  // Two slow taps on one cell open it for typing, where a single one only selects it.
  await fingers.tap([200, 200]);
  await wait(quiet);
  await fingers.tap([200, 200]);
  await wait(quiet);
  await page.keyboard.type(`${words} ${words}`);
  // The line above the sheet carries the same label as the field in the cell, so the last of them
  // is taken.
  const field = frame.locator('textarea[aria-label="Cell value"]').last();
  await expect.poll(async () => (await field.boundingBox())!.height).toBeGreaterThan(40);
  const { x, width } = (await field.boundingBox())!;
  // The field has to grow downwards and not beyond the right edge of the screen. The check after
  // it covers the other way this can go wrong: a browser scrolls a parent sideways to keep the
  // cursor of a field in view, which would shift the sheet.
  expect(x + width).toBeLessThanOrEqual(391);
  expect(await field.evaluate(({ parentElement }) => parentElement!.scrollLeft)).toBe(0);
  expect(errors).toEqual([]);
});

test('the space that a keyboard puts behind a proposed word is no part of what is searched for or put into a cell', async () => {
  const text = 'Ms Holm, a holmium, ms holm and Holm.';
  const file = makePackage({
    'word/document.xml': { text: `<w:document><w:body>${paragraph(text)}</w:body></w:document>` },
  });
  const contract = await openOnPhone(browser, host, 'Contract.docx', file);
  await contract.frame.getByRole('button', { name: 'Find' }).first().tap();
  const bar = contract.frame.locator('.search-bar');
  await bar.getByRole('textbox').fill('Holm ');
  // Without its space the word is found four times regardless of case, the beginning of holmium
  // included. With the space only 'holm and' would match, and the counter would say 1/1.
  await expect.poll(() => bar.locator('.search-counter').textContent()).toBe('1/4');
  await bar.getByRole('button', { name: 'Find and replace' }).tap();
  await contract.frame.getByRole('textbox', { name: 'Replace with' }).fill('Hill ');
  await contract.frame.getByRole('button', { name: 'Replace all' }).tap();
  const read = (): Promise<string> =>
    contract.frame.evaluate(() => (window as unknown as Editor).editor.logicDocument!.Content[0]!.GetText());
  // The counter included holmium, but replacing spares it: three whole words change. The space
  // behind Hill is dropped as well, or one would stand before the comma and the full stop.
  await expect.poll(read).toMatch('Ms Hill, a holmium, ms Hill and Hill.');
  expect(contract.errors).toEqual([]);

  const { page, frame, fingers, errors } = await openOnPhone(browser, host, 'Costs.xlsx', makePackage(spreadsheet));
  for (let tap = 0; tap < 2; tap++) {
    await fingers.tap([60, 130]);
    await wait(quiet);
  }
  await page.keyboard.type('Ben ');
  // A file that is made meanwhile has it, and nothing is newer then.
  const isNewer = await frame.evaluate(() => {
    const { editor } = window as unknown as { editor: kwe_spreadsheet_api };
    // The cell is still open with 'Ben ' in it when the handing over starts. It must take that
    // text along, so that after a successful end the document does not count as modified.
    editor.kwe_endHandingOver(editor.kwe_startHandingOver(), true);
    return editor.isDocumentModified();
  });
  expect(isNewer).toBe(false);
  await page.keyboard.press('Enter');
  const typed = (): Promise<string> =>
    frame.evaluate(() => {
      const { sheet } = (window as unknown as { editor: kwe_spreadsheet_api }).editor.view;
      // Joining three cells makes the test independent of the row that the taps have hit, as long
      // as the other two are empty. A space that was kept would show in the result.
      return ['A2', 'A3', 'A4'].map((name) => sheet!.getRange2(name)!.getValue()).join('');
    });
  await expect.poll(typed).toBe('Ben');
  expect(errors).toEqual([]);
});

test('letters of twice the size have room in the line above the sheet and in the fields of the toolbar', async () => {
  const { frame, errors } = await openOnPhone(browser, host, 'Costs.xlsx', makePackage(spreadsheet));
  const cut = await frame.evaluate(() => {
    const letters = 32;
    globalThis.document.body.style.setProperty('--font-size', '28px');
    const fields = globalThis.document.querySelectorAll<HTMLElement>(
      '[aria-label="Cell value"], .document-toolbar .form-control',
    );
    // The letters are set on hidden fields too, but only visible ones are counted afterwards.
    for (const field of fields) field.style.font = `${letters}px/36px Arial`;
    const seen = [...fields].filter((field) => field.checkVisibility());
    // The first value makes sure that there were fields to measure, since none cut out of none
    // would pass too. The second counts those lower than 35.2 pixels, which is 1.1 times the
    // letters of 32.
    return [seen.length > 1, seen.filter((field) => field.clientHeight < letters * 1.1).length];
  });
  expect(cut).toEqual([true, 0]);
  expect(errors).toEqual([]);
});

test('a long press opens the menu of a cell, also where a handle of the selection reaches over it', async () => {
  const { frame, fingers, errors } = await openOnPhone(browser, host, 'Costs.xlsx', makePackage(spreadsheet));
  const selected = (): Promise<string> =>
    frame.evaluate(() => (window as unknown as { editor: kwe_spreadsheet_api }).editor.view.selectedRange.getName());
  await fingers.tap([200, 200]);
  await frame.locator('.selection-grip:visible').last().waitFor();
  const before = await selected();
  const grip = (await frame.locator('.selection-grip:visible').last().boundingBox())!;
  // The finger goes down beside the handle's middle, where its area for touches covers the cell
  // below. No touchEnd is sent, so the menu must come from the pressing alone, and it has to be
  // about that cell.
  await fingers.send('touchStart', [grip.x + 20, grip.y + 30]);
  await frame.locator('.menu-item:visible', { hasText: 'Paste' }).waitFor();
  const below = await selected();
  expect(below).not.toBe(before);
  expect(below).not.toContain(':');
  // The finger still lies there, and trembles.
  await fingers.send('touchMove', [grip.x + 40, grip.y + 42]);
  await fingers.send('touchEnd');
  expect(await selected()).toBe(below);
  expect(await frame.locator('.menu-item:visible', { hasText: 'Paste' }).count()).toBe(1);

  // So does one on the number of a selected row.
  await frame.page().keyboard.press('Escape');
  // Twelve pixels from the left edge are the numbers of the rows. A whole row has a name with a
  // colon, which tells it from a single cell.
  await fingers.tap([12, 200]);
  await expect.poll(selected).toContain(':');
  const { x, y, width, height } = (await frame.locator('.selection-grip:visible').last().boundingBox())!;
  await fingers.send('touchStart', [x + width / 2 - 10, y + height / 2 - 8]);
  await frame.locator('.menu-item:visible', { hasText: 'Paste' }).waitFor();
  await fingers.send('touchEnd');

  // Its commands mean the cells, though a field had the focus before.
  await frame.page().keyboard.press('Escape');
  const name = frame.getByRole('textbox', { name: 'Cell', exact: true });
  await name.tap();
  // The name typed here selects B3 and leaves the focus on a field just before the long press. Cut
  // has to take the cell, not the text of that field.
  await name.fill('B3');
  await name.press('Enter');
  await expect.poll(selected).toBe('B3');
  const corner = (await frame.locator('.selection-grip:visible').last().boundingBox())!;
  // The point is up and to the left of the handle's box, so it falls into B3, whose lower right
  // corner the handle holds.
  await fingers.send('touchStart', [corner.x - 20, corner.y - 4]);
  await frame.locator('.menu-item:visible', { hasText: 'Cut' }).waitFor();
  await fingers.send('touchEnd');
  await frame.locator('.menu-item:visible', { hasText: 'Cut' }).tap();
  const cut = (): Promise<string | undefined> =>
    frame.evaluate(() => (window as unknown as { editor: kwe_spreadsheet_api }).editor.copied?.taken?.getName());
  await expect.poll(cut).toBe('B3');

  // On the square that fills the cells below, a drag may still come of it until the finger goes.
  const items = frame.locator('.menu-item:visible');
  const square = await frame.evaluate((): Point => {
    const { view } = (window as unknown as { editor: kwe_spreadsheet_api }).editor;
    const { x, y, w, h } = view.boxInView(view.selectedRange)!;
    const { left, top } = view.grid.getBoundingClientRect();
    // The box of the selection counts from the grid, so the grid's own corner is added. The point
    // is in the middle of its width and 7 pixels under its lower edge.
    return [left + x + w / 2, top + y + h + 7];
  });
  await fingers.send('touchStart', square);
  // This pause is as long as the one that follows taps, yet no menu may appear, as the finger
  // could still drag the square. It opens when the finger goes, for B4, the cell under the square
  // and right below B3.
  await wait(quiet);
  expect(await items.count()).toBe(0);
  await fingers.send('touchEnd');
  await expect.poll(() => items.filter({ hasText: 'Paste' }).count()).toBe(1);
  expect(await selected()).toBe('B4');
  expect(errors).toEqual([]);
});

test('however long a finger rests on a cell, it names that in a formula', async () => {
  const { page, frame, fingers, errors } = await openOnPhone(browser, host, 'Costs.xlsx', makePackage(spreadsheet));
  for (let tap = 0; tap < 2; tap++) {
    await fingers.tap([200, 300]);
    await wait(quiet);
  }
  await page.keyboard.type('=SUM(');
  await fingers.send('touchStart', [100, 200]);
  await wait(quiet);
  await fingers.send('touchEnd');
  const field = frame.locator('textarea[aria-label="Cell value"]').last();
  // Exactly one reference has to stand behind the bracket. A second one, a range or a closing
  // bracket would not match.
  await expect.poll(() => field.inputValue()).toMatch(/^=SUM\([A-Z]+\d+$/);
  expect(await frame.locator('.menu-item:visible').count()).toBe(0);
  expect(errors).toEqual([]);
});

test('a sheet stays in its place when a finger pulls it past its beginning, or a keyboard comes and goes', async () => {
  const { page, frame, fingers, errors } = await openOnPhone(browser, host, 'Costs.xlsx', makePackage(spreadsheet));
  // Browsers go back to the last page with what nobody has taken.
  await frame.evaluate(() => {
    const taken: boolean[] = [];
    Object.assign(window, { taken });
    // Listening at the window comes after the handlers of the elements inside, so the event
    // already shows whether one of them has prevented the browser's own move.
    window.addEventListener('touchmove', ({ defaultPrevented }) => taken.push(defaultPrevented));
  });
  // With a rest, the finger lies still before it moves, which is another gesture than a swipe.
  const taken = async (from: Point, to: Point, rest = 0): Promise<boolean[]> => {
    if (rest > 0) {
      await fingers.send('touchStart', from);
      await wait(rest);
      await fingers.send('touchMove', to);
    } else await fingers.drag(from, to);
    await fingers.send('touchEnd');
    await wait(quiet);
    // Taking all entries out empties the list for the next gesture. The set reduces them to the
    // distinct ones: [true] means that every move was taken, [false] that none was, and both
    // values would mean that it changed on the way.
    return frame.evaluate(() => [...new Set((window as unknown as { taken: boolean[] }).taken.splice(0))]);
  };
  expect(await taken([80, 400], [300, 410])).toEqual([true]);
  expect(await taken([300, 400], [80, 410])).toEqual([false]);
  // The swipe before went 220 pixels the other way, so 70 back fall short of the beginning and the
  // sheet itself can scroll.
  expect(await taken([80, 400], [150, 404])).toEqual([false]);
  // In a field nothing moves either, but for a finger that has rested: it selects text.
  const box = (await frame.locator('input[aria-label="Cell"]').boundingBox())!;
  const from: Point = [box.x + 10, box.y + box.height / 2];
  const to: Point = [from[0] + 150, from[1] + 4];
  expect(await taken(from, to)).toEqual([true]);
  expect(await taken(from, to, 400)).toEqual([false]);
  const place = (): Promise<number> =>
    frame.evaluate(() => (window as unknown as { editor: kwe_spreadsheet_api }).editor.view.scrollY);
  await frame.evaluate(() => {
    // Far more than the sheet has, so the view settles at its own limit. That is the place most
    // easily lost when the height changes.
    (window as unknown as { editor: kwe_spreadsheet_api }).editor.view.scrollY = 1e6;
  });
  const before = await untilStill(place);
  const { width, height } = page.viewportSize()!;
  // Half the height stands for a keyboard that comes, the full one for its going. Both times the
  // sheet must be where it was.
  for (const now of [height / 2, height]) {
    await page.setViewportSize({ width, height: now });
    expect(await untilStill(place)).toBe(before);
  }
  expect(errors).toEqual([]);
});

test('a finger drags a corner along its row, and selects whole rows by their numbers', async () => {
  const { frame, fingers, errors } = await openOnPhone(browser, host, 'Costs.xlsx', makePackage(spreadsheet));
  const selected = (): Promise<string> =>
    frame.evaluate(() => (window as unknown as { editor: kwe_spreadsheet_api }).editor.view.selectedRange.getName());
  const release = async (): Promise<void> => {
    await fingers.send('touchEnd');
    await wait(quiet);
  };
  const cell = (await frame.locator('[aria-label="Sheet"]').boundingBox())!;
  await fingers.tap([cell.x + 60, cell.y + 70]);
  const grip = frame.locator('.selection-grip:visible').last();
  await grip.waitFor();
  await wait(quiet);
  const start = await selected();
  const { x, y } = (await grip.boundingBox())!;
  // The finger ends two pixels lower than it began, so the selection grows to the right and stays
  // in its row.
  await fingers.drag([x + 6, y + 6], [x + 100, y + 8]);
  await release();
  // The column is a single letter, so cutting off one character leaves the row: from A3, for
  // example, the name would become A3:C3.
  await expect.poll(selected).toBe(`${start}:C${start.slice(1)}`);

  await fingers.tap([cell.x + 15, cell.y + 210]);
  await wait(quiet);
  await expect.poll(selected).toMatch(/^(\d+):\1$/);
  const row = await selected();
  // Starts on a number below the selected row and ends 40 pixels further down. The long press
  // later at 270 lies between both, hence on one of the rows selected here.
  await fingers.drag([cell.x + 15, cell.y + 250], [cell.x + 15, cell.y + 290]);
  await release();
  await expect.poll(selected).not.toBe(row);
  const rows = await selected();
  expect(rows).toMatch(/^\d+:\d+$/);
  // Held on one of their numbers, it opens the menu of all.
  await fingers.send('touchStart', [cell.x + 15, cell.y + 270]);
  await frame.locator('.menu-item:visible', { hasText: 'Delete' }).waitFor();
  await release();
  expect(await selected()).toBe(rows);
  await frame.page().keyboard.press('Escape');

  // The square below the cells fills those around, but not while a second finger zooms.
  await fingers.tap([cell.x + 60, cell.y + 30]);
  await grip.waitFor();
  /** Between the grips. */
  const squareAt = (): Promise<Point> =>
    frame.locator('.selection-grip:visible').evaluateAll((grips): Point => {
      const [left, right] = grips.map((one) => one.getBoundingClientRect());
      // The square has no element to ask for, so its place is derived from the two grips: halfway
      // between the right side of the first and the left side of the second, 10 pixels under the
      // top of the latter. It needs both grips in sight.
      return [(left!.right + right!.left) / 2, right!.top + 10];
    });
  const square = await squareAt();
  await fingers.send('touchStart', square);
  // The first step puts a second finger down, the others move both. One goes 9 pixels a step and
  // the other 4, so their distance changes as in a zoom, although the first finger lies on the
  // square and would fill cells alone.
  for (let step = 0; step < 10; step++) {
    const other: Point = [square[0] + 60, square[1] + 60 + 4 * step];
    await fingers.send(step ? 'touchMove' : 'touchStart', [square[0], square[1] + 9 * step], other);
    await wait(16);
  }
  await release();
  // Nor does one that hardly moves: it would take away what stands to its right.
  const corner = (await grip.boundingBox())!;
  await fingers.drag([corner.x + 6, corner.y + 6], [corner.x + 130, corner.y + 6]);
  await release();
  const [middle, below] = await squareAt();
  await fingers.drag([middle, below], [middle, below + 3], 3);
  await release();
  // Undo is still disabled, so none of the gestures since the file was opened has changed a cell.
  // Selecting is no step to undo.
  expect(await frame.getByRole('button', { name: 'Undo' }).isDisabled()).toBe(true);

  // Held at the edge, it goes on to cells that were not seen.
  await fingers.tap([cell.x + 60, cell.y + 110]);
  await wait(quiet);
  const [x0, y0] = await squareAt();
  // The drag ends at the lower edge and no touchEnd is sent yet. Scrolling has to go on from the
  // finger being held there, which is why it is polled before the release.
  await fingers.drag([x0, y0], [x0, cell.y + cell.height]);
  const scrolled = (): Promise<number> =>
    frame.evaluate(() => (window as unknown as { editor: kwe_spreadsheet_api }).editor.view.scrollY);
  await expect.poll(scrolled).toBeGreaterThan(200);
  await release();
  // The digits at the end of the name are the last row: A5:A40 gives 40. A name without any gives
  // null, which counts as 0 and lets the poll go on.
  await expect.poll(async () => Number(/\d+$/.exec(await selected()))).toBeGreaterThan(36);
  expect(errors).toEqual([]);
});

test('a finger changes the size of a row that is selected, and hides none', async () => {
  const { frame, fingers, errors } = await openOnPhone(browser, host, 'Costs.xlsx', makePackage(spreadsheet));
  const heights = (): Promise<number[]> =>
    frame.evaluate(() => {
      const { rows } = (window as unknown as { editor: kwe_spreadsheet_api }).editor.view.metrics!;
      return [0, 1, 2, 3, 4, 5].map((row) => rows.sizeOf(row));
    });
  const sheet = (await frame.locator('[aria-label="Sheet"]').boundingBox())!;
  // The horizontal place is on the numbers of the rows, and the vertical one falls into the third
  // row, which has index 2 in the heights.
  const [x, third] = [sheet.x + 15, sheet.y + 70];
  const drag = async (from: number, to: number): Promise<void> => {
    await fingers.drag([x, from], [x, to]);
    await fingers.send('touchEnd');
    await wait(quiet);
  };
  const before = await heights();
  // Three starts, 8 pixels apart, cover different parts of a row, also places near its border. No
  // row is selected yet, so none may change its size.
  for (const start of [third, third + 8, third + 16]) await drag(start, start - 45);
  expect(await heights()).toEqual(before);
  await fingers.tap([x, third]);
  await wait(quiet);
  const end = (await frame.locator('.selection-grip:visible').last().boundingBox())!;
  // The border of the row is just above the box of the grip, so the drag starts 3 pixels over
  // that.
  const edge = end.y - 3;
  // Sixty pixels up is more than the row is high and would leave nothing of it. The row has to
  // keep its size then, while the drag down must make it higher.
  await drag(edge, edge - 60);
  expect(await heights()).toEqual(before);
  await drag(edge, edge + 30);
  expect((await heights())[2]).toBeGreaterThan(before[2]! + 15);
  expect(errors).toEqual([]);
});

test('keys of a keyboard beside the screen go to what a finger has touched in the document', async () => {
  const file = makePackage(presentation);
  const { page, frame, fingers, errors } = await openOnPhone(browser, host, 'Talk.pptx', file);
  const count = (): Promise<number[]> =>
    frame.evaluate(() => {
      const { Slides: slides } = (window as unknown as { editor: kwe_slides_api }).editor.presentation!;
      return [slides.length, slides[0]!.cSld.spTree.length];
    });
  // Both numbers are noted because Delete could hit either of them: the slide if the keys still go
  // to the list, the drawing if they go to the document.
  const [slides, drawings] = await count();
  const slide = (await frame.locator('.slide-list').boundingBox())!;
  await fingers.tap([slide.x + 20, slide.y + slide.height / 2]);
  await expect.poll(() => frame.evaluate(() => window.document.activeElement!.className)).toBe('slide-list');
  const box = await frame.evaluate(() => {
    const { editor } = window as unknown as { editor: kwe_slides_api };
    const { x, y } = editor.presentation!.Slides[0]!.cSld.spTree[0]!;
    // One millimetre inside the upper left corner of the first drawing, so the tap lands on it and
    // not beside it.
    const { X, Y } = editor.WordControl.toWindow(x + 1, y + 1, 0);
    return [X, Y] as const;
  });
  await fingers.tap(box);
  await wait(quiet);
  await page.keyboard.press('Delete');
  await expect.poll(count).toEqual([slides, drawings! - 1]);
  expect(errors).toEqual([]);
});

test('the menu of a slide pastes, though fingers have not given its page the focus', async () => {
  const phone = { viewport: { width: 390, height: 780 }, isMobile: true, hasTouch: true };
  // Opened without the host: the page that holds the frame must have the focus itself here, which
  // is what this test is about.
  const { page, errors } = await browser.reopen('about:blank', phone);
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write']);
  const fingers = new Fingers(await devtoolsOf(page));
  const frame = await pickFile(page, 'Talk.pptx', makePackage(presentation));
  await page.evaluate(() => {
    // Browsers let a page write to the clipboard only while it has the focus. This also puts the
    // focus outside the editor's frame, where the touches that follow leave it.
    window.focus();
    return navigator.clipboard.writeText('Guests');
  });
  const beside: Point = [200, 300];
  await fingers.tap(beside);
  await wait(quiet);
  await fingers.send('touchStart', beside);
  await wait(quiet);
  await fingers.send('touchEnd');
  await frame.getByText('Paste', { exact: true }).tap();
  const texts = (): Promise<(string | undefined)[]> =>
    frame.evaluate(() =>
      (window as unknown as { editor: kwe_slides_api }).editor.presentation!.Slides[0]!.cSld.spTree.map((drawing) =>
        drawing.getContentText(),
      ),
    );
  // The text has to turn up in a drawing of the first slide, wherever it stands in the list.
  await expect.poll(texts).toContain('Guests');
  expect(errors).toEqual([]);
});

test('a tap on a handle that stands off over other text goes there, and beside all text the keyboard may go', async () => {
  // Units are 36000 to a millimetre. A box starts at 25.4 mm from the left, is 203.2 mm wide and
  // 38.9 mm high. The two tops below differ by just this height, so the upper box ends where the
  // lower begins, at 108.3 mm.
  const box = (id: number, top: number, text: string): string =>
    `<p:sp><p:nvSpPr><p:cNvPr id="${id}" name="Box"/><p:cNvSpPr txBox="1"/><p:nvPr/></p:nvSpPr><p:spPr><a:xfrm><a:off x="914400" y="${top}"/><a:ext cx="7315200" cy="1400000"/></a:xfrm><a:prstGeom prst="rect"/></p:spPr><p:txBody><a:bodyPr/><a:p><a:r><a:rPr sz="2400"/><a:t>${text}</a:t></a:r></a:p></p:txBody></p:sp>`;
  const slide = presentation['ppt/s.xml']!;
  const text = slide.text.replace(
    '</p:spTree>',
    `${box(8, 2_500_000, 'upper')}${box(9, 3_900_000, 'lower')}</p:spTree>`,
  );
  const file = makePackage({ ...presentation, 'ppt/s.xml': { ...slide, text } });
  const { frame, fingers, errors } = await openOnPhone(browser, host, 'Talk.pptx', file);
  const at = (x: number, y: number): Promise<Point> =>
    frame.evaluate(
      ([left, top]) => {
        const { X, Y } = (window as unknown as Editor).editor.WordControl.toWindow(left, top, 0);
        return [X, Y] as const;
      },
      [x, y] as const,
    );
  // The paragraph with the cursor tells which box is being edited. It is undefined while there is
  // none, and the poll goes on.
  const textAtCursor = (): Promise<string | undefined> =>
    frame.evaluate(() => (window as unknown as Editor).editor.logicDocument!.GetCurrentParagraph()?.GetText().trim());
  await fingers.tap(await at(35, 76));
  await expect.poll(textAtCursor).toBe('upper');
  await wait(quiet);
  // There, the lower handle of the upper box stands.
  await fingers.tap(await at(127, 113));
  await expect.poll(textAtCursor).toBe('lower');
  await wait(quiet);
  await expect.poll(() => focusedId(frame)).toBe('area_id');
  // This point is outside the text of the boxes. The input has to give up the focus, as that is
  // what lets the keyboard go.
  await fingers.tap([200, 600]);
  await wait(quiet);
  await expect.poll(() => focusedId(frame)).not.toBe('area_id');
  expect(errors).toEqual([]);
});

test('a window that a keyboard covers still shows how to go on', async () => {
  const { page, frame, errors } = await openOnPhone(browser, host, 'Costs.xlsx', makePackage(spreadsheet));
  await frame.evaluate(() => {
    const { editor } = window as unknown as { editor: kwe_spreadsheet_api };
    // A filter has to exist before its window can be asked for. The event then opens that window
    // without a tap on the small button in the sheet.
    editor.kwe_toggleFilter();
    editor.sendEvent('kwe_onShowFilter', 0, 0);
  });
  const button = frame.locator('.kwe-window .btn.primary');
  await button.waitFor();
  await page.evaluate(() => call('setVisibleHeight', { height: 380 }));
  const bottom = async (): Promise<number> => {
    const { y, height } = (await button.boundingBox())!;
    return y + height;
  };
  // The lower edge of the main button counts, not its top, so that it is in sight as a whole above
  // the keyboard.
  await expect.poll(bottom).toBeLessThan(380);
  expect(errors).toEqual([]);
});

test('columns that stand still leave room on a phone for the others to scroll', async () => {
  const frozen =
    '<sheetViews><sheetView workbookViewId="0"><pane xSplit="2" topLeftCell="C1" state="frozen"/></sheetView></sheetViews>';
  // The order is that of the file format: the views, then the columns, then the data. Two columns
  // of 40 characters are wider than a phone, so if both stood still, no other could come into
  // sight.
  const sheet = spreadsheet['xl/one.xml']!.text.replace(
    '<sheetData>',
    `${frozen}<cols><col min="1" max="2" width="40" customWidth="1"/></cols><sheetData>`,
  );
  const file = makePackage({ ...spreadsheet, 'xl/one.xml': { text: sheet } });
  const { frame, fingers, errors } = await openOnPhone(browser, host, 'Costs.xlsx', file);
  const seen = (): Promise<{ c1: number; c2: number }> =>
    frame.evaluate(() => (window as unknown as { editor: kwe_spreadsheet_api }).editor.view.panes()[0]!.cells);
  expect((await seen()).c1).toBeLessThan(2);
  await fingers.drag([350, 400], [20, 400]);
  await fingers.send('touchEnd');
  // Columns count from 0, so an index above 1 means C or one behind it: the swipe has brought in a
  // column beyond the two that were to stand still.
  await expect.poll(async () => (await seen()).c2).toBeGreaterThan(1);
  expect(errors).toEqual([]);
});

test('a letter is painted into its page as if all of the page had been painted anew', async () => {
  const { page, frame, fingers, errors } = await open();
  await fingers.tap(await placeIn(frame, 8, 11));
  // One letter reaches below its line and the other has a ring above the capital. If too small a
  // part of the page were painted for them, pieces would be missing.
  await page.keyboard.type('gÅ');
  await wait(quiet);
  const differences = await frame.evaluate(async () => {
    const { WordControl: view } = (window as unknown as Editor).editor;
    const canvas = view.m_oEditor.HtmlElement;
    const read = () => canvas.getContext('2d')!.getImageData(0, 0, canvas.width, canvas.height).data;
    const before = read();
    // Drops the painted pages, so that the canvas is filled anew within the pause that follows.
    // The cursor is an element of its own and does not disturb the comparison by blinking.
    view.m_oDrawingDocument.ClearCachePages();
    await new Promise((done) => setTimeout(done, 300));
    const after = read();
    // Counts bytes and not pixels: one pixel has four and can add as many to the sum. Only 0 means
    // that both pictures are equal.
    return before.reduce((count, value, index) => count + Number(value !== after[index]), 0);
  });
  expect(differences).toBe(0);
  expect(errors).toEqual([]);
});
