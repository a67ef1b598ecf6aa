/*
 * Drives the paragraph, list, link, header, watermark, symbol and mail merge dialogs of a viewer
 * in a real browser. The tests open a package made from inline XML through `open`, act with clicks
 * and keys as a user would, and then read the document model inside the viewer's frame through
 * `window.editor`. Several tests also undo and redo, or open the saved file again and expect the
 * same reading. They share one browser and one host, so `open` goes to a blank page first, and
 * each test ends by expecting that the page has collected no errors.
 */
import type { Frame, Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { type MadePart, makePackage } from '#converter/package/testing/makePackage.ts';
import { linerule_AtLeast } from '#pravik/common/base/codes/textFormatting.ts';
import { ZipArchive } from '#pravik/common/base/zip/ZipArchive.ts';
import type { kwe_docs_api } from '#pravik/word/api/kwe_docs_api.ts';
import type { Paragraph } from '#pravik/word/paragraph/Paragraph.ts';
import type { ParaRun } from '#pravik/word/run/ParaRun.ts';
import { devtoolsOf, holdBack, useBrowser } from './browser.ts';
import { presentation } from './packages.ts';
import { convertedFile, openAgain, openFile, useHost } from './viewer-host.ts';

// The dialogs of paragraphs, lists and links: what they change is there, can be taken back, and is saved.

const browser = useBrowser();
const host = useHost();

/**
 * What `window` holds within the viewer's frame. Callbacks given to `evaluate` run there and see
 * nothing of this module but types, so each one casts `window` to this.
 */
type Editor = { editor: kwe_docs_api };

async function open(
  name: string,
  parts: Record<string, MadePart>,
): Promise<{ page: Page; frame: Frame; errors: string[] }> {
  // The window size is fixed before the host opens, so that the layout is the same on each run,
  // and `errors` goes on filling while the test runs.
  const { page, errors } = await browser.reopen('about:blank');
  await page.setViewportSize({ width: 1280, height: 800 });
  await host.open(page);
  return { page, frame: await openFile(page, name, makePackage(parts)), errors };
}

/**
 * The selector names no particular dialog, so it serves while one settings dialog is open at a
 * time.
 */
const ok = (frame: Frame) => frame.locator('.advanced-settings-dlg .btn.primary');
/**
 * Opens the menu of a toolbar slot and clicks an entry. The same caption may also exist in hidden
 * parts of the page, hence the filter for visible ones: without it the locator could match several
 * elements, and the click would fail.
 */
async function choose(frame: Frame, slot: string, caption: string): Promise<void> {
  await frame.locator(`[data-slot=${slot}] .dropdown-toggle`).click();
  await frame.getByText(caption).filter({ visible: true }).click();
}

test('paragraphs get tab stops and a list of their own making, and a link to a heading', async () => {
  const paragraph = (text: string, look = ''): string =>
    `<w:p><w:pPr>${look}</w:pPr><w:r><w:t>${text}</w:t></w:r></w:p>`;
  const { page, frame, errors } = await open('Text.docx', {
    'word/document.xml': {
      text: `<w:document><w:body>${paragraph('Chapter', '<w:outlineLvl w:val="0"/>')}${paragraph('item')}</w:body></w:document>`,
    },
  });
  /** The second paragraph: its label, its tab stops, and where its link leads. */
  const read = (from: Frame): Promise<unknown> =>
    from.evaluate(() => {
      const document = (window as unknown as Editor).editor.logicDocument!;
      const one = document.Content[1] as Paragraph;
      // `IsValid()` guards the lookup: a paragraph without a list gives a falsy `num`, and the
      // label then reads as an empty string, as it must after the undoing below.
      const num = one.GetNumPr()?.IsValid() && document.GetNumbering().GetNum(one.GetNumPr()!.NumId!);
      const links = one.Content.flatMap((item) => ('Anchor' in item && item.Anchor ? [String(item.Anchor)] : []));
      // Positions are kept in millimetres with fractions, so they are rounded before they are
      // compared with 30 and 50.
      const tabs = one.Pr.Tabs?.Tabs.map(({ Pos }) => Math.round(Pos!)) ?? [];
      return [num ? num.GetText(0, document.getListValues(one) ?? []) : '', tabs, links];
    });
  await page.keyboard.press('Control+End');
  await choose(frame, 'linespace', 'Paragraph settings…');
  await frame.locator('.btn-category', { hasText: 'Tabs' }).click();
  // The larger place is set first, while the reading expects [30, 50]: the stops are kept in order
  // of position, not of entry.
  for (const place of ['50 mm', '30 mm']) {
    await frame.locator('.tab-position input').fill(place);
    await frame.getByText('Set', { exact: true }).click();
  }
  await ok(frame).click();

  await choose(frame, 'numbering', 'List settings…');
  await frame.locator('.list-type input').click();
  await frame.locator('.list-type li', { hasText: /^I, II, III$/ }).click();
  // `%1` stands for the number of the first level. With the type I, II, III and a start at 4, the
  // label becomes "§ IV".
  await frame.locator('.list-label input').fill('§ %1');
  await frame.locator('.list-start-at input').fill('4');
  await ok(frame).click();
  // The fonts of its labels come first.
  await expect.poll(() => read(frame)).toEqual(['§ IV', [30, 50], []]);

  await page.keyboard.press('Control+K');
  await frame.getByText('Place in this file').click();
  // No place is chosen yet, so there is nothing to link to and the dialog can't be confirmed.
  expect(await ok(frame).isDisabled()).toBe(true);
  await frame.locator('.link-places').getByText('Chapter').click();
  await ok(frame).click();
  // The link leads to a bookmark named after the heading's text, "Chapter" with an underscore
  // before it.
  const made = ['§ IV', [30, 50], ['_Chapter']];
  expect(await read(frame)).toEqual(made);
  // Each of the three dialogs is one step in the history, although the first set two tab stops and
  // the second changed type, label and start. Three undoings therefore leave neither stops, label
  // nor link.
  for (let step = 0; step < 3; step++) await page.keyboard.press('Control+Z');
  expect(await read(frame)).toEqual(['', [], []]);
  for (let step = 0; step < 3; step++) await page.keyboard.press('Control+Y');
  expect(await read(await openAgain(page, 'Text.docx'))).toEqual(made);
  expect(errors).toEqual([]);
});

test('a first line without indent gets none, and lines keep their height under another rule', async () => {
  // Line heights are in twentieths of a point: 400 is 20 pt, or about 7.06 mm, which the reading
  // rounds to 7. The first line indent of 720 is half an inch.
  const look = '<w:spacing w:line="400" w:lineRule="exact"/><w:ind w:firstLine="720"/>';
  const { frame, errors } = await open('Text.docx', {
    'word/document.xml': {
      text: `<w:document><w:body><w:p><w:pPr>${look}</w:pPr><w:r><w:t>one</w:t></w:r></w:p></w:body></w:document>`,
    },
  });
  await choose(frame, 'linespace', 'Paragraph settings…');
  // An indent of 0 has to be written as a value of its own. If the dialog took it for "nothing
  // entered", the 720 from the file would stay.
  await frame.locator('.special-by input').fill('0');
  await frame.locator('.line-rule .dropdown-toggle').click();
  await frame.locator('.line-rule li', { hasText: 'At least' }).click();
  await ok(frame).click();
  const read = (): Promise<unknown> =>
    frame.evaluate(() => {
      const { Ind, Spacing } = ((window as unknown as Editor).editor.logicDocument!.Content[0] as Paragraph).Pr;
      return [Ind.FirstLine, Math.round(Spacing.Line!), Spacing.LineRule];
    });
  // The rule has changed from exact to at least, while the height is still 7 mm: switching the
  // rule must not put a default height in its place.
  await expect.poll(read).toEqual([0, 7, linerule_AtLeast]);
  expect(errors).toEqual([]);
});

test('a number that is typed before its dialog is there counts, and nothing is composed in the text meanwhile', async () => {
  const { page, frame, errors } = await open('Text.docx', {
    'word/document.xml': { text: '<w:document><w:body><w:p><w:r><w:t>one</w:t></w:r></w:p></w:body></w:document>' },
  });
  // Keeps the script of the columns dialog from arriving until `release` is called, so that the
  // test can type in the gap between choosing the menu entry and seeing the dialog.
  const release = await holdBack(page, '**/ColumnsDialog-*.js');
  await frame.getByRole('tab', { name: 'Layout' }).click();
  await choose(frame, 'columns', 'Columns settings…');
  await page.keyboard.type('3');
  const devtools = await devtoolsOf(page);
  // Key code 229 with the key "Process" is what browsers report for a key that an input method is
  // handling. Playwright's keyboard doesn't compose text, so the events go through the DevTools
  // protocol.
  const composing = { type: 'rawKeyDown', windowsVirtualKeyCode: 229, key: 'Process' } as const;
  await devtools.send('Input.dispatchKeyEvent', composing);
  await devtools.send('Input.imeSetComposition', { text: 'に', selectionStart: 1, selectionEnd: 1 });
  // From here the dialog can load. The 3 typed earlier must turn up in its field, and the click on
  // OK waits until the button exists.
  release();
  await ok(frame).click();
  await page.keyboard.type('x');
  const read = (): Promise<unknown> =>
    frame.evaluate(() => {
      const { editor } = window as unknown as Editor;
      // The 3 has become the number of columns. In the text there is just the "x" typed after OK,
      // so neither the early 3 nor the composed character has reached the paragraph.
      return [editor.kwe_GetColumnsProps()?.get_Num(), editor.logicDocument!.Content[0]!.GetText().trim()];
    });
  await expect.poll(read).toEqual([3, 'xone']);
  expect(errors).toEqual([]);
});

test('a picture becomes the bullet of a slide: there is no OK before it has come', async () => {
  const { page, frame, errors } = await open('Deck.pptx', presentation);
  const read = (from: Frame): Promise<unknown> =>
    from.evaluate(() => {
      // A presentation has slides where a text has `Content`, so the model is cast to the few
      // members that the reading needs: the first paragraph of the first shape on the first slide.
      const { Slides } = (window as unknown as Editor).editor.logicDocument as unknown as {
        Slides: { cSld: { spTree: { getDocContent(): { Content: Paragraph[] } }[] } }[];
      };
      const bullet = Slides[0]!.cSld.spTree[0]!.getDocContent().Content[0]!.Get_PresentationNumbering()!;
      return [Boolean(bullet.m_sSrc), bullet.m_dSize];
    });
  // Turns a point on the first slide into window coordinates. The double click there puts the
  // cursor into the shape's text, which the list settings need.
  const { X, Y } = await frame.evaluate(() => (window as unknown as Editor).editor.WordControl.toWindow(40, 35, 0));
  await page.mouse.dblclick(X, Y);
  await choose(frame, 'markers', 'List settings…');
  await frame.locator('.bullet-format input').click();
  await frame.getByText('Picture…').click();
  expect(await ok(frame).isDisabled()).toBe(true);
  // The wait for the file chooser begins before the clicks that open it, since an event that comes
  // before anybody listens is lost.
  const chosen = page.waitForEvent('filechooser');
  await frame.getByText('Choose a picture').click();
  await frame.getByText('From a file…').filter({ visible: true }).click();
  const dot = 'iVBORw0KGgoAAAANSUhEUgAAAAgAAAAICAIAAABLbSncAAAAFElEQVR4nGP8z4APMOGVHbHSAEEsAROxCnMTAAAAAElFTkSuQmCC';
  await (await chosen).setFiles({ name: 'dot.png', mimeType: 'image/png', buffer: Buffer.from(dot, 'base64') });
  // The size is entered in percent and kept as a factor: 80 becomes 0.8. Without a picture bullet
  // the factor is 1, as after the undoing.
  await frame.locator('.bullet-size input').fill('80');
  await ok(frame).click();
  await expect.poll(() => read(frame)).toEqual([true, 0.8]);
  await page.keyboard.press('Control+Z');
  expect(await read(frame)).toEqual([false, 1]);
  await page.keyboard.press('Control+Y');
  const saved = await convertedFile(page, 'Deck.pptx');
  expect(await read(await openFile(page, 'Deck.pptx', saved))).toEqual([true, 0.8]);
  // The picture must be a part of the saved package, not just a reference in the slide. The name
  // is free, as long as it is a PNG in the media folder.
  expect(ZipArchive.open(saved)!.files).toContainEqual(expect.stringMatching(/^ppt\/media\/.*\.png$/));
  expect(errors).toEqual([]);
});

test('a style is made in the gallery, and a list begins anew by its menu; what is typed into dialogs stays there', async () => {
  // Both paragraphs use the list with the id 1 at its first level, so without further action they
  // would count 1 and 2.
  const item = (text: string): string =>
    `<w:p><w:pPr><w:numPr><w:ilvl w:val="0"/><w:numId w:val="1"/></w:numPr></w:pPr><w:r><w:t>${text}</w:t></w:r></w:p>`;
  const { page, frame, errors } = await open('Items.docx', {
    'word/document.xml': {
      text: `<w:document><w:body>${item('one')}${item('two')}</w:body></w:document>`,
      links: { rId1: ['numbering', 'word/numbering.xml'] },
    },
    'word/numbering.xml': {
      text: '<w:numbering><w:abstractNum w:abstractNumId="0"><w:lvl w:ilvl="0"><w:start w:val="1"/><w:numFmt w:val="decimal"/><w:lvlText w:val="%1."/></w:lvl></w:abstractNum><w:num w:numId="1"><w:abstractNumId w:val="0"/></w:num></w:numbering>',
    },
  });
  // One row for each paragraph: its text with the label in front, the number at the first level,
  // and the style's name.
  const read = (from: Frame): Promise<unknown> =>
    from.evaluate(() => {
      const document = (window as unknown as Editor).editor.logicDocument!;
      return (document.Content as Paragraph[]).map((one) => [
        one.GetText().trim(),
        document.getListValues(one)?.[0],
        document.getStyleName([one]),
      ]);
    });
  await page.keyboard.press('Control+End');
  // The context menu has to open at the cursor, which stands in the second item. Its place is
  // converted to window coordinates, 2 units below its upper end so that the click hits the line.
  const { X, Y } = await frame.evaluate(() => {
    const { editor } = window as unknown as Editor;
    const { X: x, Y: y, PageNum: place } = editor.logicDocument!.Get_TargetPos()!;
    return editor.WordControl.toWindow(x, y + 2, place);
  });
  await page.mouse.click(X, Y, { button: 'right' });
  await frame.getByText('Start at…').filter({ visible: true }).click();
  // What is typed goes to whatever has the focus, so typing waits until the field has it.
  // Otherwise the 5 could land in the document.
  await frame.locator('.list-start-value input:focus').waitFor();
  await page.keyboard.type('5');
  await page.keyboard.press('Enter');
  await frame.locator('.combo-styles .dropdown-toggle').click();
  await frame.getByText('New style from selection…').click();
  await frame.locator('.style-name input:focus').waitFor();
  await page.keyboard.type('Mine');
  await ok(frame).click();
  // The first item stays as it was. The second begins anew at 5 and has the new style, and neither
  // "5" nor "Mine" has slipped into its text.
  const made = [
    ['1.\tone', 1, 'Normal'],
    ['5.\ttwo', 5, 'Mine'],
  ];
  await expect.poll(() => read(frame)).toEqual(made);
  expect(await read(await openAgain(page, 'Items.docx'))).toEqual(made);
  expect(errors).toEqual([]);
});

test('a header is changed from its bar, and a watermark lies behind the text, also in the saved file', async () => {
  const { page, frame, errors } = await open('Pages.docx', {
    'word/document.xml': { text: '<w:document><w:body><w:p><w:r><w:t>text</w:t></w:r></w:p></w:body></w:document>' },
  });
  const read = (from: Frame): Promise<unknown> =>
    from.evaluate(() => {
      const { editor } = window as unknown as Editor;
      const { SectPr, HdrFtr } = editor.logicDocument!;
      // Reads the header that the first page shows, so the result depends on whether that page has
      // one of its own.
      return [
        SectPr.Get_TitlePage(),
        HdrFtr.GetHdrFtr(0, true)?.Content.GetText(),
        editor.kwe_GetWatermarkProps().Text,
      ];
    });
  await frame.locator('[role=tab][data-tab=layout]').click();
  await choose(frame, 'headers', 'Edit header');
  await page.keyboard.type('all pages');
  await frame.locator('.header-bar .dropdown-toggle').click();
  await frame.getByText('Different first page').click();
  // After the switch the first page has a separate header, and the cursor is in it. The reading
  // therefore begins with "title", and not with the "all pages" typed before.
  await page.keyboard.type('title');
  await frame.locator('.bar-close').click();
  await choose(frame, 'background', 'Watermark…');
  await frame.locator('.text input').fill('DRAFT');
  await ok(frame).click();
  await expect.poll(() => read(frame)).toEqual([true, expect.stringMatching(/^title/), 'DRAFT']);
  const again = await openAgain(page, 'Pages.docx');
  await expect.poll(() => read(again)).toEqual([true, expect.stringMatching(/^title/), 'DRAFT']);
  expect(errors).toEqual([]);
});

test('a symbol comes in the font of its text, here or not, and styles that the gallery lacks can be changed', async () => {
  const { page, frame, errors } = await open('Contents.docx', {
    'word/document.xml': {
      text: '<w:document><w:body><w:p><w:pPr><w:pStyle w:val="TOC1"/></w:pPr><w:r><w:rPr><w:rFonts w:ascii="Frutiger" w:hAnsi="Frutiger"/></w:rPr><w:t>text</w:t></w:r></w:p></w:body></w:document>',
      links: { rId1: ['styles', 'word/styles.xml'] },
    },
    'word/styles.xml': {
      text: '<w:styles><w:style w:type="paragraph" w:styleId="TOC1"><w:name w:val="toc 1"/></w:style></w:styles>',
    },
  });
  await page.keyboard.press('Control+End');
  await frame.locator('[role=tab][data-tab=ins]').click();
  await frame.locator('[data-slot=symbol] button').click();
  // The value is hexadecimal: 00A9 is the sign ©.
  await frame.getByLabel('Unicode value').fill('00A9');
  for (const button of ['Insert', 'Close'])
    await frame.locator('.symbol-table-dlg').getByText(button, { exact: true }).click();
  const read = (): Promise<unknown> =>
    frame.evaluate(() => {
      const [paragraph] = (window as unknown as Editor).editor.logicDocument!.Content as Paragraph[];
      const runs = (paragraph!.Content as ParaRun[]).filter((run) => run.GetText().trim());
      // One entry for each run that has visible text. A symbol that came in a font of its own
      // would make a second entry, so the single "text©" shows that it took over the font of its
      // neighbours, whether or not that is installed.
      return runs.map((run) => `${run.GetText()} ${run.Get_CompiledPr().RFonts.Ascii?.Name}`);
    });
  await expect.poll(read).toEqual(['text© Frutiger']);
  await frame.locator('[role=tab][data-tab=home]').click();
  await frame.locator('.combo-styles .dropdown-toggle').click();
  await frame.getByText('Change style…').click();
  // The file calls the style "toc 1", while the dialog shows it as "TOC 1".
  expect(await frame.locator('.style-name input').inputValue()).toBe('TOC 1');
  expect(errors).toEqual([]);
});

test('recipients who come again take the place of the former ones', async () => {
  const { page, frame, errors } = await open('Letter.docx', {
    'word/document.xml': { text: '<w:document><w:body><w:p/></w:body></w:document>' },
  });
  // Rows are separated by line breaks and cells by tabs, with the column names first. The second
  // list repeats the first and adds one row.
  const lists = ['Name\tTown\nAnna\tBonn', 'Name\tTown\nAnna\tBonn\nMax\tUlm'];
  await frame.getByRole('tab', { name: 'References' }).click();
  for (const list of lists) {
    await frame.getByRole('button', { name: 'Mail Merge' }).click();
    await frame.getByText('Recipients…').click();
    // The text is inserted at the focus, without a field being named, so it has to wait until the
    // text area has it.
    await expect.poll(() => frame.locator('textarea.recipients:focus').count()).toBe(1);
    await page.keyboard.insertText(list);
    await ok(frame).click();
  }
  const rows = await frame.evaluate(() => (window as unknown as Editor).editor.kwe_GetMailMergeData());
  // The column names count as a row, so three rows are expected. Had the second list been added to
  // the first, there would be more.
  expect(rows.map((row) => row.join('\t')).join('\n')).toBe(lists[1]);
  expect(errors).toEqual([]);
});
