/*
 * Copies, cuts and pastes in texts, sheets and slides in a real browser, and checks what arrives
 * in the model, on the clipboard or in the saved file. Most tests build HTML the way some other
 * program writes it, hand it over with `give` or `paste` as a made event, and read the result with
 * `saved` or by a callback inside the frame. An editor may still be at work when the event
 * returns, so results are polled or waited for before anything builds on them. A few tests press
 * the real keys instead, so that the browser's own clipboard takes part.
 */
import type { Frame, Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { makeDocx } from '#converter/docx/testing/makeDocx.ts';
import { makePackage } from '#converter/package/testing/makePackage.ts';
import { makeXlsx } from '#converter/xlsx/testing/makeXlsx.ts';
import type { kwe_spreadsheet_api } from '#pravik/cell/api/kwe_spreadsheet_api.ts';
import { ZipArchive } from '#pravik/common/base/zip/ZipArchive.ts';
import type { CGraphicFrame } from '#pravik/common/shapes/objects/CGraphicFrame.ts';
import type { kwe_slides_api } from '#pravik/slide/api/kwe_slides_api.ts';
import type { kwe_docs_api } from '#pravik/word/api/kwe_docs_api.ts';
import type { Paragraph } from '#pravik/word/paragraph/Paragraph.ts';
import { useBrowser } from './browser.ts';
import { hearNotices } from './editors.ts';
import { letter, presentation, spreadsheet } from './packages.ts';
import { convertedFile, openFile, useHost } from './viewer-host.ts';

const browser = useBrowser();
const host = useHost();

/**
 * A picture within the HTML itself, so that pasting it needs no network.
 */
const dot =
  'iVBORw0KGgoAAAANSUhEUgAAAAUAAAAFCAYAAACNbyblAAAAHElEQVQI12P4//8/w38GIAXDIBKE0DHxgljNBAAO9TXL0Y4OHwAAAABJRU5ErkJggg==';

/** HTML as a web page has it, with things that must not run. */
const webPage = `<meta http-equiv="refresh" content="0;url=about:blank"><h1>Head</h1>
  <p>a <b>bold</b> <a href="https://example.org/">link</a> <a href="javascript:parent.hacked=1">none</a></p>
  <ul><li>one<ol><li>deep</li></ol></li></ul><table><tr><td rowspan="2">A</td><td>B</td></tr><tr><td>C</td></tr></table>
  <img src="data:image/png;base64,${dot}" width="50" height="20"><img src="x" onerror="parent.hacked=1">
  <script>parent.hacked=1</script><p><span>the<br></span><span>end<br></span></p>`;

/** HTML as an office program writes it. */
const officePage = `<html><head><meta name=ProgId content=Word.Document><style><!--
  @list l0:level1 {mso-level-number-format:alpha-lower; mso-level-text:"%1\\)"; margin-left:.5in; text-indent:-.25in;}
  --></style></head><body><p class=MsoListParagraph style='mso-list:l0 level1 lfo1'><![if !supportLists]><span
  style='mso-list:Ignore'>a)<span>&nbsp;&nbsp;</span></span><![endif]>item<span style='mso-tab-count:2'>&nbsp; </span>x</p>
  <p class=MsoNormal>text<a href="#_ftn1" name="_ftnref1"><span>[1]</span></a> <!--[if gte msEquation 12]><m:oMath><span style='color:red'><m:r><u>y</u></m:r></span></m:oMath><![endif]--><![if !msEquation]><span>y</span><![endif]></p>
  <w:Sdt DateFormat="d/M/yy" CalendarType="Hijri"><p class=MsoNormal>day</p></w:Sdt>
  <div style='mso-element:footnote-list'><div style='mso-element:footnote' id=ftn1><p><a href="#_ftnref1" name="_ftn1">[1]</a> note</p></div></div></body></html>`;

/**
 * `hacked` would be set by the scripts in the pasted page if one of them ran; `copied` is filled
 * by a listener that a test adds.
 */
interface EditorPage extends Window {
  editor: { logicDocument: { Document_Undo(): void; Content: unknown[] } };
  hacked?: number;
  copied?: string | undefined;
}

/**
 * `getValue2` gives a cell in pieces of one format each, `getValueForEdit` the text that somebody
 * would see when editing it.
 */
interface SheetPage extends Window {
  editor: {
    view: {
      sheet: {
        getRange2(name: string): {
          getValue2(): { text: string; format: { b: boolean | null; va: number | null } }[];
          getValueForEdit(): string;
          setValue(text: string): void;
        };
      };
    };
  };
}

/**
 * The default body is one empty paragraph. `options` go to the browser context; other options than
 * before, such as a user agent, lead to a page of their own.
 */
async function openEditor(body = '<w:p/>', options = {}): Promise<{ page: Page; frame: Frame }> {
  const { page } = await browser.reopen('about:blank', options);
  await host.open(page);
  return { page, frame: await openFile(page, 'a.docx', makeDocx({ body })) };
}

/** Pastes as the browser does it for its user. */
const give = (frame: Frame, html: string): Promise<void> =>
  frame.evaluate((value) => {
    // Carries HTML and the word "plain" as text. No expected result has that word, so an editor
    // that fell back to the text would be noticed.
    const clipboardData = new DataTransfer();
    clipboardData.setData('text/html', value);
    clipboardData.setData('text/plain', 'plain');
    // Where the page has no such input field, the body takes the event.
    const area = document.getElementById('area_id') ?? document.body;
    area.focus();
    // A made event does nothing by itself: whatever appears was put there by the editor that heard
    // it.
    area.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }));
  }, html);

/**
 * Waits for a second block, so it suits documents that begin with one block and HTML that adds to
 * it. For a word that stays within its line, use `give` and poll.
 */
async function paste(frame: Frame, html: string): Promise<void> {
  await give(frame, html);
  // Fonts and pictures come first.
  await frame.waitForFunction(() => (window as unknown as EditorPage).editor.logicDocument.Content.length > 1);
}

/** The saved text with marks for what stands in it. */
async function saved(page: Page): Promise<{ text: string; files: string[] }> {
  const archive = ZipArchive.open(await convertedFile(page, 'out.docx'))!;
  const xml = new TextDecoder().decode(archive.getFile('word/document.xml')!);
  // The order counts: first the body is cut out, then known tags become marks, and last the
  // remaining tags go. Paragraph, cell and row each end with a bar, so the last cell of a row
  // reads B|||, any other A||. Both the first and the continued cells of a vertical merge get {v}.
  const text = xml
    .replace(/^.*<w:body>|<w:sectPr.*$/gs, '')
    .replace(/<w:pStyle w:val="([^"]*)"\/>/g, '{$1}')
    .replace(/<w:ilvl w:val="(\d)"\/>/g, '{#$1}')
    .replace(/<w:vMerge[^>]*>/g, '{v}')
    .replace(/<w:tab\/>/g, '→')
    .replace(/<w:br\/>/g, '¬')
    .replace(/<w:b\/>/g, '*')
    .replace(/<w:u w:val="single"\/>/g, '_')
    .replace(/<w:strike\/>/g, '~')
    .replace(/<(w:drawing|w:footnoteReference|m:oMath|w:hyperlink|w:date)\b[^>]*>/g, '{$1}')
    .replace(/<\/w:(?:p|tc|tr)>|<w:p\/>/g, '|')
    .replace(/<[^>]*>/g, '');
  // The paths of the pictures show how many came along, which the text with its marks can't tell
  // for sure.
  return { text, files: archive.files.filter((path) => path.includes('media/')) };
}

test('the button for it copies what is selected in browsers that copy from fields alone', async () => {
  // The editor takes the browser for the one that this string names, and so takes its way for such
  // browsers.
  const userAgent = 'Mozilla/5.0 (X11; Linux x86_64; rv:140.0) Gecko/20100101 Firefox/140.0';
  const { frame } = await openEditor('<w:p><w:r><w:t>words</w:t></w:r></w:p>', { userAgent });
  // Listens on the window, which a bubbling event reaches after the elements below it, and so sees
  // what handlers there have put on the clipboard.
  await frame.evaluate(() =>
    window.addEventListener('copy', ({ clipboardData }) => {
      (window as unknown as EditorPage).copied = clipboardData?.getData('text/plain');
    }),
  );
  await frame.locator('#area_id').press('Control+a');
  await frame
    .getByRole('button', { name: /^Copy\b/ })
    .first()
    .click();
  await expect.poll(() => frame.evaluate(() => (window as unknown as EditorPage).copied)).toContain('words');
});

test('HTML of a web page becomes text, and nothing of it runs', async () => {
  const { page, frame } = await openEditor();
  await paste(frame, webPage);
  const { text, files } = await saved(page);
  // Of the two links, one is left as a hyperlink; the one with a script keeps its word and loses
  // its target. The break inside the last paragraph stays as ¬, while those at the ends of its
  // lines add no empty line.
  expect(text).toMatchInlineSnapshot(
    `"{Heading1}Head|a *bold {w:hyperlink}link _none|{#0}one|{#1}deep|{v}A||B|||{v}||C|||{w:drawing}|the¬end|"`,
  );
  // The HTML has two pictures, but the second has no usable source and must leave nothing behind.
  expect(files).toHaveLength(1);
  expect(await frame.evaluate(() => (window as unknown as EditorPage).hacked)).toBeUndefined();
  await frame.evaluate(() => (window as unknown as EditorPage).editor.logicDocument.Document_Undo());
  // A single undo takes the whole paste away: one bar is the empty paragraph that the document
  // began with.
  expect((await saved(page)).text).toBe('|');
});

test('one cell of a sheet is a word in the sentence where it is pasted', async () => {
  const { page, frame } = await openEditor();
  await page.keyboard.type('See ');
  // The document keeps its one paragraph here, so `paste` would wait in vain. The two blanks
  // inside the cell count as one, as in HTML.
  await give(frame, '<meta name="ProgId" content="Excel.Sheet"><table><tr><td class="x">the  fee</td></tr></table>');
  await expect.poll(async () => (await saved(page)).text).toBe('See the fee|');
});

test('lines through a cell or below a paragraph are those of its words', async () => {
  const { page, frame } = await openEditor();
  // The line is set on the cell and on the paragraph, not on the words, which have to inherit it.
  const [refused, due] = ['line-through', 'underline'].map((line) => `style="text-decoration:${line}"`);
  await paste(frame, `<table><tr><td ${refused}>9</td><td>8</td></tr></table><p ${due}>by <b>May</b></p><p>on</p>`);
  // Only the 9 is struck out. Both pieces of the paragraph are underlined, the bold one as well,
  // and the next paragraph has no line.
  expect((await saved(page)).text).toBe('~9||8|||_by *_May|on|');
});

// The blank at the end is an ordinary one before the closing fragment mark in one case, and a
// non-breaking one in a span of its own in the other.
test.each([
  ['an office program', '<html><body>\r\n<!--StartFragment--><span>to us </span><!--EndFragment-->\r\n</body></html>'],
  ['a browser', '<span style="color:black">to us<span>&nbsp;</span></span>'],
])('words out of a line of %s keep the blank behind them', async (_source, html) => {
  const { page, frame } = await openEditor();
  await page.keyboard.type('Given today');
  // Puts the cursor before "today", so a lost blank would show as "to ustoday".
  await page.keyboard.press('Control+ArrowLeft');
  await give(frame, html);
  await expect.poll(async () => (await saved(page)).text).toBe('Given to us today|');
});

// The cursor stands at the start of "Next line". Whole blocks stay apart from that line, while
// loose words at the end, or the words of a single heading, flow into it. In preformatted text the
// line ends become breaks, with the empty line kept and the last one dropped.
test.each([
  ['whole paragraphs', '<h1>Head</h1><p>end</p>', '{Heading1}Head|end|Next line|'],
  ['items', '<ul><li>one</li><li>two</li></ul>', '{#0}one|{#0}two|Next line|'],
  ['a piece of the last line', '<p>one</p><span>two </span>', 'one|two Next line|'],
  ['a word of a heading', '<h1>On</h1>', 'OnNext line|'],
  ['code with an empty line', '<pre>a\n\nb\n</pre><p>c</p>', 'a¬¬b|c|Next line|'],
])('%s of a web page, pasted before a line', async (_what, html, expected) => {
  const { page, frame } = await openEditor('<w:p><w:r><w:t>Next line</w:t></w:r></w:p>');
  await give(frame, html);
  await expect.poll(async () => (await saved(page)).text).toBe(expected);
});

test('pasted paragraphs take the place of what a control asks for, without a line more', async () => {
  // The control is marked as showing its prompt, so the paste has to replace this text, not stand
  // beside it.
  const asked = '<w:p><w:r><w:t>Click here to write</w:t></w:r></w:p>';
  const { page, frame } = await openEditor(
    `<w:sdt><w:sdtPr><w:showingPlcHdr/></w:sdtPr><w:sdtContent>${asked}</w:sdtContent></w:sdt><w:p><w:r><w:t>Next</w:t></w:r></w:p>`,
  );
  await give(frame, '<p>one</p><p>two</p>');
  // Exactly two paragraphs take the place of the prompt; an empty one after them would add a bar
  // before "Next".
  await expect.poll(async () => (await saved(page)).text).toBe('one|two|Next|');
});

test('a line that is cut right before a table comes back there, and else goes into the cell that somebody has gone to', async () => {
  const line = (text: string): string => `<w:p><w:r><w:t>${text}</w:t></w:r></w:p>`;
  const cell = '<w:tc><w:tcPr><w:tcW w:w="3000" w:type="dxa"/></w:tcPr><w:p/></w:tc>';
  const grid = '<w:tblGrid><w:gridCol w:w="3000"/><w:gridCol w:w="3000"/></w:tblGrid>';
  // The second line is bold so that the choice of text alone can be seen later: its * has to
  // vanish from the saved text.
  const { page, frame } = await openEditor(
    `${line('one')}${line('two').replace('<w:r>', '<w:r><w:rPr><w:b/></w:rPr>')}<w:tbl>${grid}<w:tr>${cell}${cell}</w:tr></w:tbl>${line('end')}`,
  );
  // One string for each block. The table with its two empty cells reads as a single bar, and as
  // "two|" once the first cell holds the line.
  const hasBlocks = (...texts: string[]): Promise<void> =>
    expect
      .poll(() =>
        frame.evaluate(() => {
          const { Content } = (window as unknown as { editor: kwe_docs_api }).editor.logicDocument!;
          return Content.map((block) =>
            block.GetText({ ParaSeparator: '', TableCellSeparator: '|', TableRowSeparator: '' }),
          );
        }),
      )
      .toEqual(texts);
  // Selects the block with index 1 as a whole, so the cut removes the paragraph and not just its
  // words.
  await frame.evaluate(() => (window as unknown as { editor: kwe_docs_api }).editor.logicDocument!.SelectRange(1, 1));
  await page.keyboard.press('Control+X');
  await hasBlocks('one', '|', 'end');
  await page.keyboard.press('Control+V');
  // The line has to come back as a block between "one" and the table, not inside the first cell.
  await hasBlocks('one', 'two', '|', 'end');
  await frame.locator('.paste-options button').first().click();
  await frame.getByText('Text only').first().click();
  await expect.poll(async () => (await saved(page)).text).not.toContain('*');
  await hasBlocks('one', 'two', '|', 'end');
  await page.keyboard.press('Control+Z');
  // Choosing another way to paste adds no step: one undo leads back to where the line was cut.
  await hasBlocks('one', '|', 'end');
  // Tab and back ends in the same cell, but now somebody has gone there on purpose. The same paste
  // then goes into the cell.
  for (const keys of ['Tab', 'Shift+Tab', 'Control+V']) await page.keyboard.press(keys);
  await hasBlocks('one', 'two|', 'end');
});

test('whole rows that are cut, or come from another program, come in above the row with the cursor', async () => {
  const cell = (text: string): string =>
    `<w:tc><w:tcPr><w:tcW w:w="3000" w:type="dxa"/></w:tcPr><w:p><w:r><w:t>${text}</w:t></w:r></w:p></w:tc>`;
  const row = (...texts: string[]): string => `<w:tr>${texts.map(cell).join('')}</w:tr>`;
  const border = ['top', 'left', 'bottom', 'right', 'insideH', 'insideV']
    .map((side) => `<w:${side} w:val="single" w:sz="4"/>`)
    .join('');
  const { page, frame } = await openEditor(
    `<w:tbl><w:tblPr><w:tblBorders>${border}</w:tblBorders></w:tblPr><w:tblGrid><w:gridCol w:w="3000"/><w:gridCol w:w="3000"/></w:tblGrid>${row('a', '1')}${row('b', '2')}${row('c', '3')}</w:tbl><w:p/>`,
  );
  // Rows are compared as cells with a bar between them and a slash behind each row, so a missing
  // cell or a row too many shows.
  const hasRows = (...rows: string[]): Promise<void> =>
    expect
      .poll(() =>
        frame.evaluate(() => {
          const [table] = (window as unknown as { editor: kwe_docs_api }).editor.logicDocument!.Content;
          return table!.GetText({ ParaSeparator: '', TableCellSeparator: '|', TableRowSeparator: '/' });
        }),
      )
      .toBe(rows.map((one) => `${one}/`).join(''));
  const selectRow = (): Promise<void> =>
    frame.evaluate(() => (window as unknown as { editor: kwe_docs_api }).editor.selectRow());
  await page.keyboard.press('Control+Home');
  // Five steps, one for each letter: from a over 1, b, 2 and c to 3, which is in the last row.
  for (const _ of 'abcde') await page.keyboard.press('Tab');
  await selectRow();
  await page.keyboard.press('Control+X');
  await hasRows('a|1', 'b|2');
  await page.keyboard.press('Control+V');
  // Right after the cut the row returns to its old place at the end.
  await hasRows('a|1', 'b|2', 'c|3');
  await page.keyboard.press('Control+Z');
  await page.keyboard.press('Control+Home');
  // The cut row is still on the clipboard. With the cursor in the first row, it now has to come in
  // above that one.
  await page.keyboard.press('Tab');
  await page.keyboard.press('Control+V');
  await hasRows('c|3', 'a|1', 'b|2');
  await give(frame, '<table><tr><td style="background:#ff0">x</td><td>9</td></tr></table>');
  // The cursor is still in the row with a, so the new row lands right above it and below the one
  // pasted before.
  await hasRows('c|3', 'x|9', 'a|1', 'b|2');
  // Takes the button that is shown after a paste and has the same content put in another way.
  const replaceCells = async (): Promise<void> => {
    await frame.locator('.paste-options button').first().click();
    await frame.getByText('Replace the cells').first().click();
  };
  await replaceCells();
  // The row from the clipboard now takes the place of "a|1" instead of standing above it.
  await hasRows('c|3', 'x|9', 'b|2');
  // Fewer cells than a row has take no words away, either, and one is a word.
  await give(frame, '<table><tr><td>7</td></tr><tr><td>8</td></tr></table>');
  // Two cells below each other come as two new rows, filled in the column of the cursor and empty
  // beside it.
  await hasRows('c|3', '|7', '|8', 'x|9', 'b|2');
  await replaceCells();
  // As a replacement, 7 goes over the 9 and 8 over the 2 below it; the first column keeps its
  // words.
  await hasRows('c|3', 'x|7', 'b|8');
  await page.keyboard.press('End');
  await give(frame, '<table><tr><td><font face="Arial">0</font></td></tr></table>');
  // A lone cell is taken as a word: 0 is written behind the 8, and the table keeps its shape.
  await hasRows('c|3', 'x|7', 'b|80');
  // Extends the selection to the cell above, so two cells of the second column are selected.
  await page.keyboard.press('Shift+ArrowUp');
  await give(frame, '<meta name="ProgId" content="Excel.Sheet"><table><tr><td>1</td></tr></table>');
  // One copied cell fills both selected ones.
  await hasRows('c|3', 'x|1', 'b|1');
  // Text alone is for each of the selected cells, too.
  await page.keyboard.press('Shift+ArrowUp');
  // The 5 is bold, so the marks in the saved text tell whether its format has gone.
  await give(frame, '<table><tr><td><b>5</b></td></tr><tr><td>6</td></tr></table>');
  await hasRows('c|3', 'x|5', 'b|6');
  await frame.locator('.paste-options button').first().click();
  await frame.getByText('Text only').first().click();
  await expect.poll(async () => (await saved(page)).text).not.toContain('*');
  // Without formats the two values still go to one cell each and don't both land in the first.
  await hasRows('c|3', 'x|5', 'b|6');
});

test('text alone has the number that its item had among the others', async () => {
  const { page, frame } = await openEditor();
  await paste(frame, '<ol><li>one</li><li>two</li></ol>');
  // Selects the second item without the first, copies it, and lets End drop the selection so that
  // the paste follows the words.
  for (const keys of ['Control+Home', 'ArrowDown', 'Shift+End', 'Control+C', 'End', 'Control+V'])
    await page.keyboard.press(keys);
  await frame.locator('.paste-options button').first().click();
  await frame.getByText('Text only').first().click();
  // The item was copied alone but was second in its list: as text it gets "2." and a tab, not
  // "1.".
  await expect.poll(async () => (await saved(page)).text).toContain('{#0}one|{#0}two2.→two|');
});

test('labels that lists of HTML have not are right in a mail, and lists again in our other windows', async () => {
  // The second label joins the numbers of two levels, and the third has a bracket behind a letter.
  // Both are more than a plain HTML list can show.
  const levels = [
    ['decimal', '%1.'],
    ['decimal', '%1.%2'],
    ['lowerLetter', '%3)'],
  ].map(
    ([format, text], index) =>
      `<w:lvl w:ilvl="${index}"><w:start w:val="1"/><w:numFmt w:val="${format}"/><w:lvlText w:val="${text}"/></w:lvl>`,
  );
  const numbering = `<w:abstractNum w:abstractNumId="0">${levels.join('')}</w:abstractNum><w:num w:numId="1"><w:abstractNumId w:val="0"/></w:num>`;
  const item = (level: number): string =>
    `<w:p><w:pPr><w:numPr><w:ilvl w:val="${level}"/><w:numId w:val="1"/></w:numPr></w:pPr><w:r><w:t>x</w:t></w:r></w:p>`;
  const { page } = await browser.reopen('about:blank');
  await host.open(page);
  // Goes back from the third level to the second and down again, so the letters have to begin
  // anew.
  const body = [0, 1, 2, 2, 1, 2].map(item).join('');
  const source = await openFile(page, 'a.docx', makeDocx({ body, parts: { numbering } }));
  await source.locator('#area_id').press('Control+a');
  const html = await source.evaluate(() => {
    const clipboardData = new DataTransfer();
    document
      .getElementById('area_id')!
      .dispatchEvent(new ClipboardEvent('copy', { clipboardData, bubbles: true, cancelable: true }));
    // Without a g flag this removes the first class attribute alone. The paste below has to find
    // the labels in the markup that is left.
    return clipboardData.getData('text/html').replace(/class="[^"]*"/, '');
  });
  const shown = html
    .replace(/<ol[^>]*>/g, '1.')
    .replace(/<\/p>/g, '|')
    .replace(/<[^>]*>/g, '');
  // Blanks that don't break stand between label and text and are drawn as an arrow here. The
  // letters run a, b and begin again with a below 1.2.
  expect(shown.replace(/\u00a0+/g, '→')).toBe('1.x|1.1→x|a)→x|b)→x|1.2→x|a)→x|');
  const { frame } = await openEditor();
  await paste(frame, html);
  const labels = await frame.evaluate(() =>
    ((window as unknown as EditorPage).editor.logicDocument.Content as Paragraph[]).map(
      (one) => `${one.GetNumberingText()}|${one.GetText({ ParaSeparator: '', TabSymbol: '→', Numbering: false })}`,
    ),
  );
  // Before the bar is the label of a real list, behind it the text. "1." and the letters become
  // lists again, while 1.1 and 1.2 stay text with a tab.
  expect(labels).toEqual(['1.|x', '|1.1→x', 'a)|x', 'b)|x', '|1.2→x', 'a)|x']);
});

test('text alone keeps the labels of lists on a slide, too', async () => {
  const { page } = await browser.reopen('about:blank');
  await host.open(page);
  const frame = await openFile(page, 'a.pptx', makePackage(presentation));
  const picture = `<img src="data:image/png;base64,${dot}" width="50" height="20">`;
  await give(frame, `<ol><li>one</li><li>two<ul><li>deep</li></ul></li><li>three</li></ol>${picture}`);
  await frame.locator('.paste-options button').first().click();
  await frame.getByText('Text only').first().click();
  const lines = (): Promise<string[] | undefined> =>
    frame.evaluate(() => {
      const [slide] = (window as unknown as { editor: kwe_slides_api }).editor.presentation!.Slides;
      // Looks at the shape that came last. If it has no text, the result is undefined and the poll
      // goes on.
      const pasted = slide!.cSld.spTree.at(-1)?.getDocContent()?.GetAllParagraphs({ All: true });
      return pasted?.map((one) => one.GetText({ ParaSeparator: '', TabSymbol: '→' }));
    });
  // The inner list has its own sign and doesn't disturb the count: the item behind it is number 3.
  await expect.poll(lines).toEqual(['1.→one', '2.→two', 'o→deep', '3.→three']);
});

test('blanks that indent HTML are no text', async () => {
  const { page, frame } = await openEditor();
  await page.keyboard.type('ad');
  // The cursor now stands between the two letters, so the paste has to split them.
  await page.keyboard.press('ArrowLeft');
  await paste(frame, '<html><body>\n <p>b</p>\n <p>c</p>\n</body></html>');
  // The first paragraph joins the a before it, and the d is left on a line of its own. Line ends
  // and blanks between the tags add neither blanks nor paragraphs.
  expect((await saved(page)).text).toBe('ab|c|d|');
});

test('an equation of a web page comes once, with room for text before it, and items are labelled as programs say it of each', async () => {
  const { page, frame } = await openEditor();
  // Pages often carry an equation twice: as MathML for screen readers, moved out of sight, and as
  // drawn signs that those readers skip.
  const forEars = '<math xmlns="http://www.w3.org/1998/Math/MathML"><mi>y</mi></math>';
  await paste(
    frame,
    `<p>so <span><span style="position:absolute">${forEars}</span><span aria-hidden="true">y2</span></span> is</p><p>${forEars} too</p>
    <ol><li style="list-style-type:lower-alpha">one</li></ol>`,
  );
  // Goes from the last item up to the start of the paragraph that begins with an equation. What is
  // typed there must not get into the equation.
  for (const key of ['ArrowUp', 'Home']) await page.keyboard.press(key);
  await page.keyboard.type('For ');
  // The equation is there once in each paragraph, and the drawn "y2" has left nothing.
  expect((await saved(page)).text).toBe('so {m:oMath}y is|For {m:oMath}y too|{#0}one|');
  const archive = ZipArchive.open(await convertedFile(page, 'out.docx'))!;
  // The kind of label is set on the item, not on its list, and has to be taken from there.
  expect(new TextDecoder().decode(archive.getFile('word/numbering.xml')!)).toContain('"lowerLetter"');
});

test('text from right to left keeps its side, and its tables their first column on the right', async () => {
  const { page, frame } = await openEditor();
  const cells = '<table><tr><td align="right">ד</td><td>ה</td></tr></table>';
  await paste(frame, `<div dir="rtl"><p style="text-align:right">א</p><p style="text-align:left">ב</p>${cells}</div>`);
  const archive = ZipArchive.open(await convertedFile(page, 'out.docx'))!;
  const xml = new TextDecoder().decode(archive.getFile('word/document.xml')!);
  // Keeps just the tags for direction and side and the Hebrew letters, in the order of the
  // document.
  const said = xml.match(/<w:(?:bidi|bidiVisual|jc)\b[^>]*>|[א-ת]/g)!.join('');
  const bidi = '<w:bidi/>';
  // A paragraph that runs from right to left is on the right by itself, so that side needs no tag.
  // Text on the left is saved as "right", as the sides are swapped in such paragraphs. The table
  // gets its own mark for the order of columns.
  expect(said).toBe(`${bidi}א${bidi}<w:jc w:val="right"/>ב<w:bidiVisual/>${bidi}ד${bidi}ה`);
});

test('cells of a sheet whose text is turned have it so in a text, and their row is high enough', async () => {
  const { page, frame } = await openEditor();
  const cell = (style: string): string => `<td style="${style}">long caption</td>`;
  // Quarter turns have a counterpart in a text; the slant of 30 degrees has none.
  const turned = ['mso-rotate:90;writing-mode:vertical-rl', 'mso-rotate:-90;writing-mode:vertical-rl', 'mso-rotate:30'];
  await paste(frame, `<table><tr>${turned.map(cell).join('')}</tr></table>`);
  const archive = ZipArchive.open(await convertedFile(page, 'out.docx'))!;
  const xml = new TextDecoder().decode(archive.getFile('word/document.xml')!);
  // Two tags for three cells: 90 degrees reads upwards, -90 downwards, and the slanted cell stays
  // as it is.
  expect(xml.match(/<w:textDirection[^>]*>/g)!.join('')).toBe(
    '<w:textDirection w:val="btLr"/><w:textDirection w:val="tbRl"/>',
  );
  // Heights are in twentieths of a point, so the row must be higher than 40 points for the upright
  // caption.
  expect(Number(/<w:trHeight w:val="(\d+)"/.exec(xml)![1])).toBeGreaterThan(800);
});

test('a table that goes to the end of a section is as wide as its column, whatever text stands before it', async () => {
  // A page of 10000 less two margins of 1000 leaves a column of 8000, which is the width that the
  // table is to have.
  const page = '<w:pgSz w:w="10000" w:h="8000"/><w:pgMar w:left="1000" w:right="1000" w:top="1000" w:bottom="1000"/>';
  const end = `<w:p><w:pPr><w:sectPr>${page}</w:sectPr></w:pPr></w:p>`;
  const text = (words: string): string => `<w:p><w:r><w:t>${words}</w:t></w:r></w:p>`;
  const opened = await openEditor(`${text('The whole table with all that was measured:')}${end}${text('after')}`);
  // Moves from the end of the first line into the empty paragraph that closes the section.
  for (const key of ['Control+Home', 'End', 'ArrowRight']) await opened.page.keyboard.press(key);
  // 2000 pixels are far more than the column has room for, so the table can't simply keep its
  // width.
  await give(opened.frame, '<table width="2000"><tr><td>one</td><td>two</td></tr></table>');
  const width = async (): Promise<number> => {
    const archive = ZipArchive.open(await convertedFile(opened.page, 'out.docx'))!;
    const xml = new TextDecoder().decode(archive.getFile('word/document.xml')!);
    // Without a table the result is NaN, which is close to nothing, and the poll goes on.
    return Number(/<w:tblW[^>]* w:w="(\d+)"/.exec(xml)?.[1]);
  };
  // A precision of -1 allows for a difference of less than 5.
  await expect.poll(width).toBeCloseTo(8000, -1);
});

test('slides have no styles: headings of a web page are bold there, and empty cells as high as others', async () => {
  const { page } = await browser.reopen('about:blank');
  await host.open(page);
  const frame = await openFile(page, 'a.pptx', makePackage(presentation));
  await give(frame, '<h2>Head</h2><p>text</p>');
  const isBold = (): Promise<(boolean | undefined)[] | undefined> =>
    frame.evaluate(() => {
      const [slide] = (window as unknown as { editor: kwe_slides_api }).editor.presentation!.Slides;
      const pasted = slide!.cSld.spTree.at(-1)?.getDocContent();
      return pasted?.GetAllParagraphs({ All: true }).map((one) => one.GetFirstRunPr().Bold);
    });
  // The heading has bold set on its words; the text has nothing set, which is undefined and not
  // false.
  await expect.poll(isBold).toEqual([true, undefined]);
  await give(frame, '<table style="font-size:9pt"><tr><td>a</td><td></td></tr></table>');
  const sizes = (): Promise<(number | undefined)[] | undefined> =>
    frame.evaluate(() => {
      const [slide] = (window as unknown as { editor: kwe_slides_api }).editor.presentation!.Slides;
      const { graphicObject: table } = slide!.cSld.spTree.at(-1) as CGraphicFrame;
      // An empty cell has no words to ask, so the size is read from the end of its paragraph,
      // which decides how high the line is.
      return table?.GetAllParagraphs({ All: true }).map((one) => (one as Paragraph).GetParaEndRun()?.Pr.FontSize);
    });
  await expect.poll(sizes).toEqual([9, 9]);
});

test('amounts and dates of a sheet stay in one line on a slide, however narrow their column was', async () => {
  const { page } = await browser.reopen('about:blank');
  await host.open(page);
  const frame = await openFile(page, 'a.pptx', makePackage(presentation));
  const cells = ['2027-02-01', '267,500.50', 'Channel'].map((text) => `<td>${text}</td>`).join('');
  // The first font of the table is wide enough to matter, and `nowrap` stands on the table while
  // its first row takes it back.
  const style = "white-space:nowrap;font:10pt 'DejaVu Sans'";
  await give(
    frame,
    `<table style="${style}"><tr style="white-space:normal"><td>a<td>b<td>c</tr><tr>${cells}</tr></table>`,
  );
  const lines = (): Promise<number[] | undefined> =>
    frame.evaluate(() => {
      const { Slides } = (window as unknown as { editor: kwe_slides_api }).editor.presentation!;
      const table = (Slides[0]!.cSld.spTree.at(-1) as CGraphicFrame).graphicObject;
      // Takes the second row and counts the lines of the first paragraph in each cell.
      return table?.Content[1]?.Content.map(({ Content }) => (Content.Content[0] as Paragraph).Lines.length);
    });
  await expect.poll(lines).toEqual([1, 1, 1]);
});

test('signs of lists are the same on slides and in texts', async () => {
  // The sign comes with a blank behind it, which isn't part of the sign that is saved.
  const list = `<ul style="list-style-type:'– '"><li>one</li></ul><p>two</p>`;
  const { page, frame: text } = await openEditor();
  await paste(text, list);
  const numbering = new TextDecoder().decode(
    ZipArchive.open(await convertedFile(page, 'out.docx'))!.getFile('word/numbering.xml')!,
  );
  expect(numbering).toContain('<w:lvlText w:val="–"/>');
  // The first page is still in use, so this opens another one beside it.
  const { page: other } = await browser.reopen('about:blank');
  await host.open(other);
  const slides = await openFile(other, 'a.pptx', makePackage(presentation));
  const signs = (): Promise<unknown> =>
    slides.evaluate(() => {
      const [slide] = (window as unknown as { editor: kwe_slides_api }).editor.presentation!.Slides;
      const [first] = slide!.cSld.spTree.at(-1)!.getDocContent()!.GetAllParagraphs({ All: true });
      // The sign is in the paragraph's own bullet here, not in a numbering part as in a text.
      return first!.Pr.Bullet?.bulletType?.Char;
    });
  await give(slides, list);
  await expect.poll(signs).toBe('–');
  // Turns the lettered level of the office page into a bullet given by its code in a symbol font.
  const ticks = officePage.replace(
    /alpha-lower; mso-level-text:"[^"]*"/,
    'bullet; mso-level-text:\\F0FC; font-family:Wingdings',
  );
  await give(slides, ticks);
  // Symbol fonts repeat their signs from F000 on: F0FC stands for FC, which is ü as a plain
  // letter.
  await expect.poll(signs).toBe('ü');
});

test('lists, notes and equations of office programs', async () => {
  const { page, frame } = await openEditor();
  await paste(frame, officePage);
  // The label "a)" is in a part for readers without lists and isn't repeated as text. A tab count
  // of 2 gives two arrows. The equation is taken once although a plain y follows it for other
  // readers, and the note itself leaves the body for its reference.
  expect((await saved(page)).text).toMatchInlineSnapshot(
    `"{#0}item→→x|text{w:footnoteReference} {m:oMath}_y|{w:date}day|"`,
  );
});

test('what office programs write for readers that know less is no text, and blanks and numbers are as they were', async () => {
  const { page, frame } = await openEditor();
  // The first level counts from 0, the second has an empty label. Neither may fall back to what is
  // usual.
  const levels = ['{mso-level-start-at:0;}', '{mso-level-suffix:none; mso-level-text:"";}'];
  // Levels are numbered from 1 in these rules, the array from 0.
  const rules = levels.map((rule, index) => `@list l0:level${index + 1} ${rule}`).join('\n');
  const item = (level: number, text: string): string => `<p style='mso-list:l0 level${level} lfo1'>${text}</p>`;
  const commented = (text: string): string => `<a style='mso-comment-reference:AB_1'>${text}</a>`;
  // The line end inside the remark is a blank of the HTML source, not a new line.
  const remark = ['two lines\r\nof HTML', 'more'].map((text) => `<p class=MsoCommentText>${text}</p>`).join('\n');
  await paste(
    frame,
    `<html><head><style><!--${rules}--></style></head><body>${item(1, 'zero')}${item(2, 'none')}
    <p style='mso-list:l1 level1 lfo2'><![if !supportLists]><span style='mso-list:Ignore'>3.</span><![endif]>three</p>
    <p><span style='mso-spacerun:yes'>&nbsp; </span>a.<span style='mso-spacerun:yes'>&nbsp; </span>${commented('b')}</p><p>${commented('B')}</p>
    <table><tr><td>c</td></tr><tr style='display:none'><td>hidden</td></tr>
    <tr><td style='display:none'>hidden</td></tr>
    <![if !supportMisalignedColumns]>
    <tr height=0><td width=64></td></tr><![endif]></table>
    <div style='mso-element:comment-list'><div style='mso-element:comment'><div id="_com_1">${remark}</div></div></div></body></html>`,
  );
  // The hidden rows are gone. Behind c come the ends of paragraph, cell and row, and then an empty
  // paragraph after the table.
  expect((await saved(page)).text).toBe('{#0}zero|{#1}none|{#0}three|  a.  b|B|c||||');
  const archive = ZipArchive.open(await convertedFile(page, 'out.docx'))!;
  const read = (part: string): string => new TextDecoder().decode(archive.getFile(`word/${part}.xml`)!);
  const marks = read('document').match(/<w:comment\w+|[bB](?=<)/g);
  // Both pieces refer to the same comment, so one range spans them: it opens before b, closes
  // after B, and has one reference.
  expect(marks).toEqual(['<w:commentRangeStart', 'b', 'B', '<w:commentRangeEnd', '<w:commentReference']);
  expect(read('comments').match(/(?<=<w:t[^>]*>)[^<]+/g)).toEqual(['two lines of HTML', 'more']);
  const levelsOf = (list: string): string[] => list.match(/<w:(?:start|lvlText) [^>]*>/g)!;
  // The blank at the end of the tag keeps the split from matching `w:abstractNumId`. The first
  // piece is what stands before the first list.
  const [, first, second] = read('numbering').split('<w:abstractNum ');
  // The second list has no rules, just the label "3." in the part for other readers; its start is
  // taken from there.
  expect(levelsOf(second!)[0]).toBe('<w:start w:val="3"/>');
  // A start and a label for each of the two levels: 0 as the rule says, then the empty label kept
  // empty.
  expect(levelsOf(first!).slice(0, 4)).toEqual([
    '<w:start w:val="0"/>',
    '<w:lvlText w:val="%1."/>',
    '<w:start w:val="1"/>',
    '<w:lvlText w:val=""/>',
  ]);
});

test('values and texts with several fonts go to cells and from there', async () => {
  const { page } = await browser.reopen('about:blank');
  await host.open(page);
  const frame = await openFile(page, 'a.xlsx', makeXlsx({ sheet: '' }));
  const pieces = (): Promise<string[] | undefined> =>
    frame.evaluate(() => {
      const { view } = (window as unknown as SheetPage).editor;
      // A bold piece gets a star and a lowered one its code, so "22" below is the text 2 with the
      // code 2.
      return view.sheet
        .getRange2('A1')
        .getValue2()
        .map(({ text, format: { b, va } }) => `${text}${b ? '*' : ''}${va ?? ''}`);
    });
  // The rows fill A1 to A5: mixed fonts, a number in two fonts, a text that looks like a date, and
  // two numbers whose exact values are in attributes and differ from what is shown.
  await give(
    frame,
    '<table><tr><td>H<sub>2</sub>O is <b>wet</b></td></tr><tr><td><i>12</i><b>.5</b></td></tr>' +
      '<tr><td x:str style="mso-char-indent-count:2">May 2022</td></tr>' +
      '<tr><td align="right" sdval="0.126" sdnum="1033;0;0%">13%</td></tr>' +
      `<tr><td data-sheets-value='{"1":3,"3":1234.56}' data-sheets-numberformat='{"1":4,"2":"#,##0"}'>1,235</td></tr></table>`,
  );
  const expected = ['H', '22', 'O is ', 'wet*'];
  await expect.poll(pieces).toEqual(expected);
  const [html, text] = await frame.evaluate(() => {
    const clipboardData = new DataTransfer();
    document.body.dispatchEvent(new ClipboardEvent('copy', { clipboardData, bubbles: true, cancelable: true }));
    const { sheet } = (window as unknown as SheetPage).editor.view;
    // Emptied in the same step as the copy, so that the later check can't pass on the old content.
    sheet.getRange2('A1').setValue('');
    return ['html', 'plain'].map((kind) => clipboardData.getData(`text/${kind}`)) as [string, string];
  });
  // 12 and .5 have different fonts but are one number.
  expect(html).toContain(' x:num="12.5"');
  expect(html).toMatch(/ x:str [^>]*mso-char-indent-count:2[^>]*>May 2022</);
  // The exact value goes along beside the rounded text: 0.126 is shown as 13%.
  expect(html).toMatch(/ x:num="0.126" [^>]*>13%</);
  expect(html).toMatch(/ x:num="1234.56" [^>]*>1,235</);
  await give(frame, html.replace(/class="[^"]*"/, ''));
  await expect.poll(pieces).toEqual(expected);
  // The text alone, as some keys paste it, stands for the values: rounded ones and dates made of words would be others.
  await frame.evaluate((own) => {
    const { sheet } = (window as unknown as SheetPage).editor.view;
    for (const name of ['A1', 'A3', 'A5']) sheet.getRange2(name).setValue('');
    const clipboardData = new DataTransfer();
    // Line ends come back from the clipboard as two characters here, and the editor must still
    // recognize its own text.
    clipboardData.setData('text/plain', own.replaceAll('\n', '\r\n'));
    document.body.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }));
  }, text);
  await expect.poll(pieces).toEqual(expected);
  expect(
    await frame.evaluate(() => {
      const { sheet } = (window as unknown as SheetPage).editor.view;
      // Read as mere text, A3 could turn into a date and A5 into the rounded 1235.
      return ['A3', 'A5'].map((name) => sheet.getRange2(name).getValueForEdit());
    }),
  ).toEqual(['May 2022', '1234.56']);
  // Lines of a text whose tabs make columns are rows.
  const tab = "<span style='mso-tab-count:1'>&nbsp;&nbsp; </span>";
  // Two tabs in a row leave the column between them empty, so 1.50 belongs into C2.
  await give(frame, `<p><b>Soup</b>${tab}<i>7.80</i></p><p>Bread${tab}${tab}1.50</p>`);
  const values = (): Promise<unknown[]> =>
    frame.evaluate(() => {
      const { sheet } = (window as unknown as SheetPage).editor.view;
      return ['A1', 'B1', 'A2', 'B2', 'C2'].map((name) => sheet.getRange2(name).getValueForEdit());
    });
  // 7.80 and 1.50 arrive as numbers and lose their last zero.
  await expect.poll(values).toEqual(['Soup', '7.8', 'Bread', '', '1.5']);
});

test('rows are as high as their texts need in the widths that whole columns bring', async () => {
  const { page } = await browser.reopen('about:blank');
  await host.open(page);
  const words = 'Please keep a seat for my guest, who comes by the train at noon.';
  const sheet =
    `<cols><col min="1" max="1" width="70" customWidth="1"/></cols><sheetData><row r="1"><c r="A1" t="inlineStr"><is>` +
    `<t>${words}&#10;Thanks!</t></is></c></row></sheetData>`;
  const frame = await openFile(page, 'a.xlsx', makeXlsx({ sheet }));
  const name = frame.getByLabel('Cell', { exact: true });
  const go = async (place: string): Promise<void> => {
    await name.fill(place);
    await name.press('Enter');
  };
  await go('A1');
  await page.keyboard.press('F2');
  // Opens the cell and adds a line, so that the row is measured anew in the narrow column.
  await page.keyboard.press('Alt+Enter');
  await page.keyboard.press('Enter');
  const height = (): Promise<number> =>
    frame.evaluate(
      () => (window as unknown as { editor: kwe_spreadsheet_api }).editor.view.sheet!.getRowHeight(0) ?? 0,
    );
  // The measuring comes later than the keys. `before` may be taken only when the row has grown.
  await expect.poll(height).toBeGreaterThan(40);
  const before = await height();
  // The whole column is copied, which brings its width to C as well.
  await go('A:A');
  await page.keyboard.press('Control+C');
  await go('C1');
  await page.keyboard.press('Control+V');
  await expect
    .poll(() =>
      frame.evaluate(() => (window as unknown as SheetPage).editor.view.sheet.getRange2('C1').getValueForEdit()),
    )
    .toContain(words);
  // Checked once the text is there. Measured in another width, the words would wrap differently
  // and change the row.
  expect(await height()).toBe(before);
});

test('empty cells of a text look in a sheet as what people write into them would have', async () => {
  const { page } = await browser.reopen('about:blank');
  await host.open(page);
  const frame = await openFile(page, 'a.xlsx', makeXlsx({ sheet: '' }));
  const look = '<p style="text-align:center"><span style="font-family:Caladea;font-size:14pt">';
  // One cell with a letter and two that look empty: one holds a blank that doesn't break, the
  // other a line break.
  const cells = ['x', '&nbsp;', '<br>'].map((text) => `<td>${look}${text}</span></p></td>`);
  await give(frame, `<table><tr>${cells.join('')}</tr></table>`);
  const looks = (): Promise<object[]> =>
    frame.evaluate(() => {
      const { sheet } = (window as unknown as { editor: kwe_spreadsheet_api }).editor.view;
      return ['A1', 'B1', 'C1'].map((name) => {
        const xfs = sheet!.getRange2(name)!.getXfs();
        return { side: xfs?.align?.hor, font: xfs?.font?.fn, size: xfs?.font?.fs };
      });
    });
  const centered = { side: 2, font: 'Caladea', size: 14 };
  // The empty cells have to take the same side, font and size as the one with a letter.
  await expect.poll(looks).toEqual([centered, centered, centered]);
});

test('a paste that was refused is offered in no other way: that would begin with an undo', async () => {
  const { page } = await browser.reopen('about:blank');
  await host.open(page);
  const frame = await openFile(page, 'a.xlsx', makeXlsx({ sheet: '<sheetData/><sheetProtection sheet="1"/>' }));
  await give(frame, '<table><tr><td>one</td><td>two</td></tr></table>');
  // The notice comes first: `isVisible` answers at once and would be false for a button that is
  // merely late.
  await frame.getByText('The cells are protected.').waitFor();
  expect(await frame.getByRole('button', { name: 'Other ways to paste' }).isVisible()).toBe(false);
});

test('cells take no part of merged ones away, and a text has all its values seen there', async () => {
  const { page } = await browser.reopen('about:blank');
  await host.open(page);
  // B1 to D1 are one merged cell with the value 5, so three cells from A1 on would cover just two
  // of its three.
  const sheet =
    '<sheetData><row><c r="B1"><v>5</v></c></row></sheetData><mergeCells><mergeCell ref="B1:D1"/></mergeCells>';
  const frame = await openFile(page, 'a.xlsx', makeXlsx({ sheet }));
  const seen = (): Promise<unknown[]> =>
    frame.evaluate(() => {
      const sheet = (window as unknown as { editor: kwe_spreadsheet_api }).editor.view.sheet!;
      // The number of merged areas first, then the values of the three cells.
      return [sheet.mergeManager.getCount(), ...['A1', 'B1', 'C1'].map((name) => sheet.getRange2(name)!.getValue())];
    });
  await give(frame, '<table><tr><td>x</td><td>y</td><td>z</td></tr></table>');
  await frame.getByText('This would change only a part of merged cells.').waitFor();
  // The refusal is complete: not even A1, which lies outside the merged cells, has been filled.
  expect(await seen()).toEqual([1, '', '5', '']);
  // Closes the message, so that the next paste reaches the sheet.
  await page.keyboard.press('Enter');
  await frame.evaluate(() => {
    const clipboardData = new DataTransfer();
    clipboardData.setData('text/plain', 'x\ty\tz');
    document.body.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }));
  });
  // Plain text is taken: the merged cell is dissolved, the count falls to 0, and the three values
  // are visible.
  await expect.poll(seen).toEqual([0, 'x', 'y', 'z']);
});

test('copied slides are one picture in a mail, and whole in our other windows and later pages', async () => {
  const { page } = await browser.reopen('about:blank');
  await host.open(page);
  const frame = await openFile(page, 'a.pptx', makePackage(presentation));
  const copySlides = async (from: Frame): Promise<string> => {
    // The focus has to be in the list of slides, since the copy goes to the focused element and is
    // then about slides, not about shapes.
    await from.locator('.slide-list').press('Control+a');
    return from.evaluate(() => {
      const clipboardData = new DataTransfer();
      document.activeElement!.dispatchEvent(
        new ClipboardEvent('copy', { clipboardData, bubbles: true, cancelable: true }),
      );
      return clipboardData.getData('text/html');
    });
  };
  const html = await copySlides(frame);
  expect(html).toMatch(/^<img /);
  // The data for our own editors must not travel in the HTML, which is nothing but a picture to
  // others.
  expect(html).not.toContain('pptData');
  // Hands over the HTML alone, so the slides have to be found by way of it. The count goes from
  // one to two.
  const pasteInto = async (name: string): Promise<Frame> => {
    const other = await openFile(page, name, makePackage(presentation));
    await other.evaluate((value) => {
      const clipboardData = new DataTransfer();
      clipboardData.setData('text/html', value);
      document.activeElement!.dispatchEvent(
        new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }),
      );
    }, html);
    const countSlides = (): Promise<number> =>
      other.evaluate(() => (window as unknown as { editor: kwe_slides_api }).editor.presentation!.Slides.length);
    await expect.poll(countSlides).toBe(2);
    return other;
  };
  await pasteInto('b.pptx');
  // Phones end the page between two documents.
  await host.open(page);
  // This presentation has two slides by now, which the notice below depends on.
  const two = await copySlides(await pasteInto('c.pptx'));
  // Texts and sheets get the picture of the first one, and people hear of the other.
  for (const [name, parts] of [['d.docx', letter] as const, ['e.xlsx', spreadsheet] as const]) {
    const other = await openFile(page, name, makePackage(parts));
    await give(other, two);
    await other.getByText('Only the first of the copied slides is here').waitFor();
  }
});

test('a copy comes back from a mail whole, with what somebody has written there, too', async () => {
  // Mails count lists, but not with such words: these are in the own data alone.
  const item =
    '<w:p><w:pPr><w:numPr><w:ilvl w:val="0"/><w:numId w:val="1"/></w:numPr></w:pPr><w:r><w:t>"a"</w:t></w:r></w:p>';
  const level =
    '<w:lvl w:ilvl="0"><w:start w:val="1"/><w:numFmt w:val="decimal"/><w:lvlText w:val="Art. %1:"/></w:lvl>';
  const numbering = `<w:abstractNum w:abstractNumId="0">${level}</w:abstractNum><w:num w:numId="1"><w:abstractNumId w:val="0"/></w:num>`;
  const { page } = await browser.reopen('about:blank');
  await host.open(page);
  const frame = await openFile(page, 'a.docx', makeDocx({ body: item + item, parts: { numbering } }));
  // Plays the mail: an editable area takes the real paste, gets some more words, and everything in
  // it is copied again. The page's former document is gone after that.
  const copy = async (words = ''): Promise<void> => {
    await page.setContent('<div contenteditable></div>');
    await page.locator('div').press('Control+v');
    await page.keyboard.type(words);
    for (const key of ['a', 'c']) await page.keyboard.press(`Control+${key}`);
  };
  const paste = async (name: string): Promise<string> => {
    // The mail has replaced the viewer, so the host is opened again.
    await host.open(page);
    const other = await openFile(page, name, makeDocx({ body: '<w:p/>' }));
    // A real key press, unlike `give`: the browser itself reads the clipboard that the mail has
    // filled.
    await other.locator('#area_id').press('Control+v');
    const read = (): Promise<string> =>
      other.evaluate(() => (window as unknown as { editor: kwe_docs_api }).editor.logicDocument!.GetText().trim());
    await expect.poll(read).not.toBe('');
    return read();
  };
  for (const key of ['a', 'c']) await frame.locator('#area_id').press(`Control+${key}`);
  await copy();
  // The labels come with their words and count on, which shows that the list is whole.
  expect(await paste('b.docx')).toMatch(/^Art. 1:\s"a"\s+Art. 2:\s"a"$/);
  await copy(' and written');
  // What was written in the mail follows the copied text and is not lost to the older data.
  expect(await paste('c.docx')).toMatch(/"a" and written$/);
});

test('who copies and goes on to search at once writes into the search, not into the document', async () => {
  const { page, frame } = await openEditor('<w:p><w:r><w:t>All of it</w:t></w:r></w:p>');
  await page.keyboard.press('Control+A');
  await page.keyboard.press('Control+F');
  // Runs on the search field that has the focus. The callback moves the focus to the editor's
  // area, copies, and goes back without waiting.
  const isLeft = await frame.locator('input:focus').evaluate(async (field) => {
    const area = document.getElementById('area_id')!;
    area.focus();
    const clipboardData = new DataTransfer();
    area.dispatchEvent(new ClipboardEvent('copy', { clipboardData, bubbles: true, cancelable: true }));
    // On a busy machine, the next keys come before the copy is over.
    field.focus();
    await new Promise((done) => setTimeout(done, 50));
    // Both have to hold after the pause: the text was copied, and the focus was not taken back
    // from the search.
    return clipboardData.getData('text/plain') === 'All of it' && document.activeElement === field;
  });
  expect(isLeft).toBe(true);
});

test('a picture of a mail that the clipboard lacks is told, one that only counts readers is not', async () => {
  const { frame } = await openEditor('<w:p><w:r><w:t>Text</w:t></w:r></w:p>');
  // Listening begins before the first paste, so that an early notice isn't missed.
  const told = await hearNotices(frame);
  const texts = (): Promise<string> =>
    frame.evaluate(() => (window as unknown as { editor: kwe_docs_api }).editor.logicDocument!.GetText());
  // The address points into the mail, and the clipboard has no such part. One pixel each way is
  // the size of a picture that only counts readers.
  await give(frame, '<p>seen <img src="cid:a" width="1" height="1"></p>');
  // The text is awaited first; an empty list of notices would prove nothing before the paste is
  // over.
  await expect.poll(texts).toContain('seen');
  expect(await told()).toEqual([]);
  await give(frame, '<p>photo <img src="cid:b" width="100"></p>');
  // Exactly one notice, from the second paste, whose picture is wide enough to be missed.
  await expect.poll(told).toEqual([expect.stringContaining('The picture could not be loaded')]);
});
