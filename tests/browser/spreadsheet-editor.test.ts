/*
 * Opens small workbooks in the spreadsheet editor, works on them with keys, mouse and ribbon, and
 * reads the outcome from the cells, the view or the saved file. Many tests start from one list of
 * fruits, built as XML and picked as a file, with the cursor in A1. Functions that run inside the
 * frame reach the editor through a global of the page, whose used part the Editor interface
 * describes. Places for the mouse are counted from the canvas, with 30 pixels for the row numbers,
 * 20 for the column letters and 20 for a usual row. Steps within a test build on each other, so a
 * step added in between changes what a later undo takes back.
 */
import type { BrowserContextOptions, Frame, Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { makePackage } from '#converter/package/testing/makePackage.ts';
import { makeXlsx } from '#converter/xlsx/testing/makeXlsx.ts';
import type { kwe_spreadsheet_api } from '#pravik/cell/api/kwe_spreadsheet_api.ts';
import { useBrowser } from './browser.ts';
import { enterOnScreen } from './phone.ts';
import { pickFile, saveByKey, textIn } from './pickedFile.ts';

// The spreadsheet editor as people use it: with the toolbar, the keys, the menus and the mouse.

/** Pixels of a column of the usual width. */
const columnWidth = 64;

const browser = useBrowser();

const sheets = 'xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main"';
/**
 * Neither column is in order, so a sort shows: by name it gives apple, fig, pear, and 12, 7, 3
 * beside them. A heading that was sorted along, or a column left behind, would be seen at once.
 */
const rows = [
  ['Name', 'Sum'],
  ['pear', 3],
  ['apple', 12],
  ['fig', 7],
];
/**
 * Texts are written into the cell itself, so the workbook needs no table of shared strings. The
 * value goes into the XML as it is, so it must not hold signs such as & or <.
 */
const cell = (value: string | number): string =>
  typeof value === 'number' ? `<c><v>${value}</v></c>` : `<c t="inlineStr"><is><t>${value}</t></is></c>`;
/**
 * Rows and cells carry no reference, so their order gives their place: the first cell of the first
 * row is A1.
 */
const fruit = `<sheetData>${rows.map((row) => `<row>${row.map(cell).join('')}</row>`).join('')}</sheetData>`;

/**
 * Describes just the members that these tests use by way of window. Tests that need more of the
 * editor cast to kwe_spreadsheet_api instead.
 */
interface Editor {
  editor: {
    kwe_getCellInfo(): { xfs: object };
    kwe_getCellFill(): { fill: { PatternType: number } };
    kwe_getEditorBinary(): Uint8Array;
    kwe_deleteCells(kind: string): void;
    kwe_insertCells(kind: string): void;
    kwe_freezePanes(row: number, col: number): void;
    getSelectionState(): { hints: string };
    kwe_getScrollBars(): object;
    kwe_hideTracks(isRows: boolean): void;
    view: {
      selectedRange: { getName(): string };
      edgeOnAxis(isRows: boolean, index: number): number | null;
      scrollCells(x: number, y: number): boolean;
      room: { lastRow: number };
      sheet: {
        getRange2(name: string): {
          getValue(): string;
          getValueForEdit(): string;
          getNumFormatStr(): string;
          /**
           * A cell comes in pieces of equal look, in the order of the text. The format of a piece
           * can be null, so readers ask with ?. and take null for the usual look.
           */
          getValue2(): { text: string; format: { va: number | null; b: boolean | null; fs: number } | null }[];
        };
        getRowHidden(row: number): boolean;
        getRowHeight(row: number): number | null;
        isBreak(index: number, range: null, isByColumn: boolean): boolean;
      };
    };
  };
}

const desktop: BrowserContextOptions = { viewport: { width: 1280, height: 800 } };
/**
 * Without hasTouch, Playwright refuses the taps on the touchscreen that the phone test makes.
 */
const phone: BrowserContextOptions = { viewport: { width: 390, height: 760 }, hasTouch: true, isMobile: true };

/**
 * Takes the inner XML of a worksheet and builds a workbook around it with the single sheet Fruit,
 * a name that formulas and expected texts rely on. The format prescribes an order for that XML:
 * views come before sheetData, merged cells and validations after it.
 */
async function open(device = desktop, sheet = fruit): Promise<{ page: Page; frame: Frame; errors: string[] }> {
  const { page, errors } = await browser.reopen('about:blank', device);
  const file = makePackage({
    'xl/workbook.xml': {
      text: `<workbook ${sheets}><sheets><sheet name="Fruit" sheetId="1" r:id="one"/></sheets></workbook>`,
      links: { one: ['worksheet', 'xl/one.xml'] },
    },
    'xl/one.xml': { text: `<worksheet ${sheets}>${sheet}</worksheet>` },
  });
  const frame = await pickFile(page, 'Fruit.xlsx', file);
  return { page, frame, errors };
}
/** The same with an empty sheet and what its first cells allow. */
const openRule = (kind: string, formulas: string): ReturnType<typeof open> =>
  open(
    desktop,
    `<sheetData/><dataValidations><dataValidation ${kind} sqref="A1:A9">${formulas}</dataValidation></dataValidations>`,
  );

/**
 * Reads rows 1 to 5, one more than the list fills, so a row that is added or pushed down shows.
 * The texts are those that the cells show, with number format and region applied. The letter is
 * passed as an argument because the function runs in the page and can't see variables of the test.
 */
const column = (frame: Frame, letter: string): Promise<string[]> =>
  frame.evaluate(
    (name) =>
      [1, 2, 3, 4, 5].map((row) => (window as unknown as Editor).editor.view.sheet.getRange2(name + row).getValue()),
    letter,
  );
/**
 * A slot can hold several buttons, and this takes the first. Tests that need the arrow beside it
 * ask for the last button or the toggle of the list.
 */
const button = (frame: Frame, name: string) => frame.locator(`[data-slot="${name}"] button`).first();

test('cells of several sizes take the one that the first has', async () => {
  const { page, frame, errors } = await open();
  const size = frame.getByLabel('Font size', { exact: true });
  const first = await size.inputValue();
  await page.keyboard.press('ArrowDown');
  await size.click();
  await page.keyboard.type('20');
  await page.keyboard.press('Enter');
  await expect.poll(() => size.inputValue()).toBe('20');
  // A1 still has its first size and A2 has 20. The size typed next is the one that A1 has already,
  // and it must be applied all the same, or A2 would keep its 20.
  await page.keyboard.press('Control+Home');
  await page.keyboard.press('Shift+ArrowDown');
  await size.click();
  await page.keyboard.type(first);
  await page.keyboard.press('Enter');
  await page.keyboard.press('ArrowDown');
  await expect.poll(() => size.inputValue()).toBe(first);
  expect(errors).toEqual([]);
});

test('a font whose name is only taken out of its field stays', async () => {
  const { page, frame, errors } = await open();
  const font = frame.getByLabel('Font', { exact: true });
  const name = await font.inputValue();
  await font.click();
  await page.keyboard.press('Backspace');
  await page.keyboard.press('Enter');
  await expect.poll(() => font.inputValue()).toBe(name);
  // Going to another cell and back fills the field from the cell again, so this also shows that
  // the cell kept its font, not just the field its text.
  for (const key of ['ArrowDown', 'ArrowUp']) await page.keyboard.press(key);
  expect(await font.inputValue()).toBe(name);
  expect(errors).toEqual([]);
});

test('cells are formatted, copied and sorted, each as one step to take back', async () => {
  const { page, frame, errors } = await open();
  const look = (): Promise<object> => frame.evaluate(() => (window as unknown as Editor).editor.kwe_getCellInfo().xfs);
  await page.keyboard.press('Control+Shift+ArrowDown');
  // Two buttons and one key make three steps, and three undos below bring back the look from
  // before. The selection A1:A4 outlasts them, so the copy that follows takes the whole column of
  // names.
  for (const name of ['bold', 'aligncenter']) await button(frame, name).click();
  await page.keyboard.press('Control+I');
  expect(await look()).toMatchObject({ isBold: true, isItalic: true, align: 2 });
  expect(await button(frame, 'italic').getAttribute('aria-pressed')).toBe('true');
  for (let step = 0; step < 3; step++) await page.keyboard.press('Control+Z');
  expect(await look()).toMatchObject({ isBold: false, isItalic: false, align: null });
  await page.keyboard.press('Control+C');
  await page.keyboard.press('ArrowRight');
  await page.keyboard.press('ArrowRight');
  await page.keyboard.press('Control+V');
  await expect.poll(() => column(frame, 'C')).toEqual(['Name', 'pear', 'apple', 'fig', '']);
  await page.keyboard.press('Control+Z');
  expect(await column(frame, 'C')).toEqual(['', '', '', '', '']);
  await page.keyboard.press('Control+Home');
  // A1 alone is selected, and yet the whole list is sorted: the heading stays on top, and the sums
  // go with their names.
  await button(frame, 'sortup').click();
  expect([await column(frame, 'A'), await column(frame, 'B')]).toEqual([
    ['Name', 'apple', 'fig', 'pear', ''],
    ['Sum', '12', '7', '3', ''],
  ]);
  expect(errors).toEqual([]);
});

test('a border stands on the side that was chosen, also where columns run from right to left', async () => {
  // With columns running from the right, the side of A1 that is on the left of the screen faces
  // B1. The file has to call that side right, though the command is named left.
  const view = '<sheetViews><sheetView rightToLeft="1" workbookViewId="0"/></sheetViews>';
  const { page, frame, errors } = await open(desktop, `${view}<sheetData/>`);
  await frame.locator('[data-slot="borders"] button').last().click();
  await frame.getByText('Left border', { exact: true }).click();
  // Files call the side left at which the columns begin.
  expect(textIn(await saveByKey(page), 'xl/styles.xml')).toContain('<right style="thin"');
  expect(errors).toEqual([]);
});

test('numbers lose the last place that their column shows', async () => {
  const { page, frame, errors } = await open();
  for (let count = 0; count < 2; count++) await page.keyboard.press('ArrowRight');
  await page.keyboard.type('=-10/3');
  await page.keyboard.press('Enter');
  await page.keyboard.press('ArrowUp');
  // The value has endless places, but the count starts from what the column shows. The first click
  // leaves four places and the second three.
  for (const shown of ['-3.3333', '-3.333']) {
    await button(frame, 'decdecimal').click();
    await expect.poll(async () => (await column(frame, 'C'))[0]).toBe(shown);
  }
  await button(frame, 'incdecimal').click();
  await expect.poll(async () => (await column(frame, 'C'))[0]).toBe('-3.3333');
  expect(errors).toEqual([]);
});

test('rows are as high as their texts after these were sorted or replaced', async () => {
  const { page, frame, errors } = await open();
  const highRows = (): Promise<number[]> =>
    frame.evaluate(() => {
      // Rows are counted from 0 here. One without a height of its own gives null, which counts as
      // 0 and so as not high.
      const { sheet } = (window as unknown as Editor).editor.view;
      return [0, 1, 2, 3].filter((row) => (sheet.getRowHeight(row) ?? 0) > 20);
    });
  await page.keyboard.press('ArrowDown');
  await page.keyboard.type('ripe');
  await page.keyboard.press('Alt+Enter');
  await page.keyboard.type('pear');
  await page.keyboard.press('Enter');
  expect(await highRows()).toEqual([1]);
  await page.keyboard.press('Control+Home');
  await button(frame, 'sortup').click();
  // The text of two lines has gone from row 2 to row 4. Its height must go with it, from index 1
  // to index 3, instead of staying where the text was.
  expect(await column(frame, 'A')).toEqual(['Name', 'apple', 'fig', 'ripe\npear', '']);
  expect(await highRows()).toEqual([3]);
  // The search opens with the cursor in the field for what is sought, and Tab leads on to the
  // replacement. That text is far wider than the column, so the row needs more lines than the two
  // it has.
  await page.keyboard.press('Control+H');
  await page.keyboard.type('ripe');
  await page.keyboard.press('Tab');
  await page.keyboard.type('a pear that is ripe and was sold long ago');
  const before = await frame.evaluate(() => (window as unknown as Editor).editor.view.sheet.getRowHeight(3)!);
  await frame.getByRole('button', { name: 'Replace all', exact: true }).click();
  await expect
    .poll(() => frame.evaluate(() => (window as unknown as Editor).editor.view.sheet.getRowHeight(3)!))
    .toBeGreaterThan(before);
  expect(errors).toEqual([]);
});

test('rows of which some columns are selected are sorted as a whole, or as the person says', async () => {
  const { page, frame, errors } = await open();
  await page.keyboard.press('ArrowRight');
  await page.keyboard.press('ArrowRight');
  for (const text of ['Note', 'p', 'a', 'f']) {
    await page.keyboard.type(text);
    await page.keyboard.press('Enter');
  }
  await page.keyboard.press('Control+Home');
  // Selects A1:B4 and leaves the notes in column C outside, which is what makes the sort ask
  // whether the rows stay together.
  for (const key of ['ArrowRight', 'ArrowDown', 'ArrowDown', 'ArrowDown']) await page.keyboard.press(`Shift+${key}`);
  const question = frame.locator('.kwe-window', { hasText: 'stay together' });
  // Waits until the question is gone before it reads, and reads column C, the one outside the
  // selection, because it tells the answers apart.
  const answer = async (text: string): Promise<string[]> => {
    await question.getByRole('button', { name: text, exact: true }).click();
    await question.waitFor({ state: 'detached' });
    return column(frame, 'C');
  };
  await button(frame, 'sortup').click();
  // Sorted by name, the rows are apple, fig, pear, and their notes a, f, p come along. After the
  // undo, "No" sorts A and B alone and leaves the notes at p, a, f.
  expect(await answer('Yes')).toEqual(['Note', 'a', 'f', 'p', '']);
  await page.keyboard.press('Control+Z');
  await button(frame, 'sortup').click();
  expect(await answer('No')).toEqual(['Note', 'p', 'a', 'f', '']);
  expect(await column(frame, 'A')).toEqual(['Name', 'apple', 'fig', 'pear', '']);
  // The other direction would turn the names around, so column A, still rising below, shows that
  // "Cancel" has sorted nothing.
  await button(frame, 'sortdown').click();
  expect(await answer('Cancel')).toEqual(['Note', 'p', 'a', 'f', '']);
  expect(await column(frame, 'A')).toEqual(['Name', 'apple', 'fig', 'pear', '']);
  // The dialog that comes next has the keys.
  await frame.getByRole('tab', { name: 'Data', exact: true }).click();
  await button(frame, 'sortby').click();
  await answer('Yes');
  // Finds something only where the focus lies inside a window, so it fails if the closing question
  // has taken the keys with it.
  await frame.locator('.kwe-window.modal :focus, .kwe-window :focus').waitFor();
  expect(errors).toEqual([]);
});

test('the first row counts among equal ones where somebody says that it names nothing', async () => {
  const towns = ['Rome', '5 Oslo', 'Rome', '5 Oslo'].map((town) => `<row>${cell(town)}${cell(1)}</row>`);
  const { frame, errors } = await open(desktop, `<sheetData>${towns.join('')}</sheetData>`);
  await frame.getByRole('tab', { name: 'Data', exact: true }).click();
  await button(frame, 'duplicates').click();
  const dialog = frame.locator('.kwe-window', { hasText: 'names the columns' });
  const header = dialog.locator('.field-hasHeader input');
  // Ticked, the dialog calls the column by its first cell, and unticked by its letter. Waiting for
  // either label makes sure that the dialog has followed the box before OK is pressed.
  await header.setChecked(true);
  await dialog.getByText('Rome').waitFor();
  await header.setChecked(false);
  await dialog.getByText('Column A').waitFor();
  await dialog.getByRole('button', { name: 'OK' }).click();
  // Without a heading, the four rows hold two different towns. Had the first been taken for a
  // heading, the third Rome would have had no equal and stayed as a third row.
  await expect.poll(() => column(frame, 'A')).toEqual(['Rome', '5 Oslo', '', '', '']);
  expect(errors).toEqual([]);
});

test('numbers of a catalogue stay texts where a part of them is replaced, and amounts are counted', async () => {
  // Without their beginning, 1-3 could be read as a day and 3E5 as 300000, while 1250 is an
  // amount. The last text is nothing but the beginning, so its cell ends up empty.
  const texts = ['No. 1-3', 'No. 3E5', 'No. 1250', 'No. '];
  // The last text ends with a blank that the search needs. The attribute asks readers of the XML
  // to keep it.
  const { page, frame, errors } = await open(
    desktop,
    `<sheetData>${texts.map((text) => `<row>${cell(text).replace('<t>', '<t xml:space="preserve">')}</row>`).join('')}</sheetData>`,
  );
  await page.keyboard.press('Control+H');
  await frame.getByLabel('Find', { exact: true }).fill('No. ');
  await frame.getByRole('button', { name: 'Replace all', exact: true }).click();
  await expect.poll(() => column(frame, 'A')).toEqual(['1-3', '3E5', '1250', '', '']);
  await page.keyboard.press('Escape');
  await page.keyboard.press('Control+Home');
  await page.keyboard.press('ArrowRight');
  // The sum tells numbers from texts that look like them: 1250 means that just the amount was
  // counted, and 3E5 taken for a number would have added 300000.
  await page.keyboard.type('=SUM(A1:A4)');
  await page.keyboard.press('Enter');
  await expect.poll(() => column(frame, 'B')).toEqual(['1250', '', '', '', '']);
  expect(errors).toEqual([]);
});

test('replacing keeps the look of the letters beside it, and says which formulas fail then, and whether that still holds', async () => {
  const { page, frame, errors } = await open();
  // Makes the first two letters of pear bold from within the cell, so A2 consists of two pieces
  // before anything is replaced.
  for (const key of ['ArrowDown', 'F2', 'Home', 'Shift+ArrowRight', 'Shift+ArrowRight', 'Control+B', 'Enter'])
    await page.keyboard.press(key);
  await page.keyboard.press('Control+Home');
  for (let count = 0; count < 3; count++) await page.keyboard.press('ArrowRight');
  // The name of the sheet holds an r. Replacing r by x in this formula makes it point at Fxuit, a
  // sheet that isn't there, so D1 fails.
  await page.keyboard.type('=Fruit!B2');
  await page.keyboard.press('Enter');
  await page.keyboard.press('Control+H');
  await frame.getByLabel('Find', { exact: true }).fill('r');
  await frame.getByLabel('Replace with', { exact: true }).fill('x');
  await frame.getByRole('button', { name: 'Replace all', exact: true }).click();
  await frame.locator('.quiet-notice', { hasText: 'errors since their text was replaced: D1.' }).waitFor();
  await frame.getByText('It still stands in: names of sheets.').waitFor();
  const pieces = await frame.evaluate(() =>
    (window as unknown as Editor).editor.view.sheet
      .getRange2('A2')
      .getValue2()
      .map(({ text }) => text),
  );
  // The replaced r stood in the plain piece, so the x joins the a there and the bold "pe" stays
  // apart.
  expect(pieces).toEqual(['pe', 'ax']);
  // The two are pear in A2 and the formula in D1. The name of the sheet has an r as well, but
  // replacing in cells doesn't rename it, as the notice above says.
  await frame.locator('.search-count', { hasText: 'Replaced: 2' }).waitFor();
  await frame.getByRole('button', { name: 'Undo' }).first().click();
  await frame.getByText('The document has changed.').waitFor();
  expect(errors).toEqual([]);
});

test('who deletes a sheet hears which formulas of others had its cells', async () => {
  const { page, frame, errors } = await open();
  await frame.locator('#editor_sdk button', { hasText: '+' }).click();
  // The first formula needs the sheet that is deleted below and the second doesn't, so the notice
  // must name A1 and leave out A2.
  for (const text of ['=SUM(Fruit!B2:B4)', '=1+1']) {
    await page.keyboard.type(text);
    await page.keyboard.press('Enter');
  }
  await frame.locator('#editor_sdk [role=tab]', { hasText: 'Fruit' }).click({ button: 'right' });
  // The pattern is tied to both ends, so an entry that merely contains the word isn't clicked.
  await frame.locator('.menu-item:visible', { hasText: /^\s*Delete\s*$/ }).click();
  await frame.locator('.quiet-notice', { hasText: 'have errors without them: A1. Undo' }).waitFor();
  await page.keyboard.press('Control+Z');
  await expect.poll(() => frame.locator('#editor_sdk [role=tab]').count()).toBe(2);
  expect(errors).toEqual([]);
});

test('a command of the ribbon finds what is still typed in its cell, and says what it can’t do', async () => {
  const { page, frame, errors } = await open();
  await page.keyboard.press('ArrowDown');
  // The text isn't finished with Enter. The command has to write it into A2 first and then sort,
  // falling: zebra, fig, apple.
  await page.keyboard.type('zebra');
  await button(frame, 'sortdown').click();
  expect(await column(frame, 'A')).toEqual(['Name', 'zebra', 'fig', 'apple', '']);
  // An unfinished formula can't be written, so the command has to stop with a message. Had it
  // sorted upwards all the same, apple would stand in A2.
  await page.keyboard.type('=SUM(');
  await button(frame, 'sortup').click();
  await frame.locator('.kwe-window .btn.primary').click();
  expect(await column(frame, 'A')).toEqual(['Name', 'zebra', 'fig', 'apple', '']);
  await page.keyboard.press('Escape');
  // The heading of a column has no places; its numbers have.
  await page.keyboard.press('ArrowRight');
  // Selects the whole of column B, with its heading in B1 and its numbers below.
  await page.keyboard.press('Control+Space');
  await button(frame, 'incdecimal').click();
  // A number that is still typed has two already.
  await page.keyboard.press('Control+Home');
  // Leads to D1. The number typed there shows two places, so one more gives 0.000, although the
  // cell itself still had the General format.
  for (let column = 0; column < 3; column++) await page.keyboard.press('ArrowRight');
  await page.keyboard.type('1.25');
  await button(frame, 'incdecimal').click();
  const formats = await frame.evaluate(() =>
    ['B1', 'B2', 'D1'].map((name) => (window as unknown as Editor).editor.view.sheet.getRange2(name).getNumFormatStr()),
  );
  expect(formats).toEqual(['General', '0.0', '0.000']);
  // A single cell gets what stands above it.
  await page.keyboard.press('Control+Home');
  await page.keyboard.press('ArrowDown');
  await page.keyboard.press('Control+D');
  expect(await column(frame, 'A')).toEqual(['Name', 'Name', 'fig', 'apple', '']);
  await page.keyboard.press('Shift+ArrowRight');
  await frame.locator('[data-slot="merge"] .dropdown-toggle').click();
  await frame.locator('.menu-item', { hasText: 'Merge across' }).click();
  await frame.locator('.kwe-window', { hasText: 'keep only the content' }).waitFor();
  await page.keyboard.press('Escape');
  // Of a whole sheet, all goes that there is.
  await page.keyboard.press('Control+A');
  await page.keyboard.press('Control+A');
  await frame.evaluate(() => (window as unknown as Editor).editor.kwe_deleteCells('rows'));
  expect(await column(frame, 'A')).toEqual(['', '', '', '', '']);
  expect(errors).toEqual([]);
});

test('letters that are selected in a cell are raised, and stay so when others are typed', async () => {
  const { page, frame, errors } = await open();
  const pieces = (): Promise<unknown> =>
    frame.evaluate(() => {
      const { view } = (window as unknown as Editor).editor;
      return view.sheet
        .getRange2('A1')
        .getValue2()
        .map(({ text, format }) => [text, format?.va || 0]);
    });
  await page.keyboard.type('m2');
  await page.keyboard.press('Enter');
  await page.keyboard.press('Control+Home');
  await page.keyboard.press('F2');
  // With the cursor behind the text, this selects the 2 alone. The pieces are read below without
  // an Enter in between, so the command itself has to write the cell.
  await page.keyboard.press('Shift+ArrowLeft');
  await button(frame, 'superscript').click();
  expect(await pieces()).toEqual([
    ['m', 0],
    ['2', 1],
  ]);
  await page.keyboard.press('F2');
  await page.keyboard.press('Home');
  // The new letter is typed beside the m and takes its plain look, so the two become one piece and
  // the 2 stays raised.
  await page.keyboard.type('k');
  await page.keyboard.press('Enter');
  expect(await pieces()).toEqual([
    ['km', 0],
    ['2', 1],
  ]);
  expect(errors).toEqual([]);
});

test('who chooses a look while typing goes on, and the next letters have it', async () => {
  const { page, frame, errors } = await open();
  // Presses the subscript button between each two parts, so the look turns on and off in turn: CO,
  // 2 and " in ml" give CO{2} in ml, with braces around lowered letters. An empty last part means
  // that the button is pressed and nothing follows. ArrowUp goes back to A1, from where the next
  // call types over the cell.
  const type = async (...parts: string[]): Promise<unknown> => {
    for (const [index, part] of parts.entries()) {
      if (index > 0) await button(frame, 'subscript').click();
      await page.keyboard.type(part);
    }
    await page.keyboard.press('Enter');
    await page.keyboard.press('ArrowUp');
    return frame.evaluate(() => {
      const { view } = (window as unknown as Editor).editor;
      const pieces = view.sheet.getRange2('A1').getValue2();
      return pieces.map(({ text, format }) => (format?.va ? `{${text}}` : text)).join('');
    });
  };
  expect(await type('CO', '2', ' in ml')).toBe('CO{2} in ml');
  // Goes behind CO and selects the 2. The button has to show the look of the selected letter, not
  // that of the whole cell.
  for (const key of ['F2', 'Home', 'ArrowRight', 'ArrowRight', 'Shift+ArrowRight']) await page.keyboard.press(key);
  await expect.poll(() => button(frame, 'subscript').getAttribute('aria-pressed')).toBe('true');
  for (const key of ['Escape', 'Delete']) await page.keyboard.press(key);
  // With nothing more to come, it is for the whole cell.
  expect(await type('low', '')).toBe('{low}');
  await page.keyboard.press('Delete');
  // Delete takes the text away but leaves the cell lowered by {low}. This press takes that look
  // off, or the H would be lowered too.
  await button(frame, 'subscript').click();
  expect(await type('H', '2', '')).toBe('H{2}');
  // What would be a day without it stays what it says.
  expect(await type('10', '-3')).toBe('10{-3}');
  // The rest of "fig" is only proposed: the next letter takes its place.
  expect(await type('fi', 've')).toBe('fi{ve}');
  await page.keyboard.press('Delete');
  // Here the look is changed by its key instead of a button, and the proposed rest of the word
  // must give way just the same.
  await page.keyboard.type('fi');
  await page.keyboard.press('Control+B');
  expect(await type('ve')).toBe('five');
  // Who gives up what they type has what the cell had.
  await page.keyboard.type('old');
  for (const key of ['Control+B', 'Escape']) await page.keyboard.press(key);
  expect(await type('')).toBe('five');
  // A digit that was saved meanwhile, and is taken back, is none of the number.
  await page.keyboard.type('5.0');
  await frame.getByLabel('Font size', { exact: true }).click();
  // Two digits and Enter are for the size field. Enter gives the keys back to the cell, where the
  // last 1 goes behind the 5.0 that is still being typed.
  for (const key of ['1', '1', 'Enter', '1']) await page.keyboard.press(key);
  await saveByKey(page);
  await page.keyboard.press('Backspace');
  expect(await type('')).toBe('5');
  // Several looks, also from a field, are for what is typed next alone, though the file was saved meanwhile.
  await page.keyboard.type('5.0');
  await button(frame, 'bold').click();
  await saveByKey(page);
  const size = frame.getByLabel('Font size', { exact: true });
  // Types the size digit by digit and ends the field with Enter. Further keys go to the cell,
  // whose entry is still open, and a last Enter finishes that entry.
  const choose = async (points: string, ...keys: string[]): Promise<void> => {
    await size.click();
    for (const key of [...points, 'Enter', ...keys]) await page.keyboard.press(key);
  };
  // The blank and kg come after bold and 20 were chosen, so they form a piece of their own, and
  // 5.0 keeps size 11 and its typed place. For Title nothing follows the choice, so size 30 is for
  // the whole of A2.
  await choose('20', 'Space', 'k', 'g', 'Enter');
  await page.keyboard.type('Title');
  await choose('30', 'Enter');
  const state = await frame.evaluate(() => {
    const { sheet } = (window as unknown as Editor).editor.view;
    const pieces = sheet.getRange2('A1').getValue2();
    // Index 1 is the second row, which has to grow for the large letters of Title.
    return [pieces.map(({ text, format }) => [text, format?.b === true, format?.fs]), sheet.getRowHeight(1)! > 30];
  });
  expect(state).toEqual([
    [
      ['5.0', false, 11],
      [' kg', true, 20],
    ],
    true,
  ]);
  expect(errors).toEqual([]);
});

test('the search of a filter finds days by the months that they are listed under', async () => {
  const { page, frame, errors } = await open(desktop, '<sheetData/>');
  for (const text of ['Born', '1/15/1990', '2/1/1991', '1/7/2000']) {
    await page.keyboard.type(text);
    await page.keyboard.press('Enter');
  }
  for (const key of ['Control+Home', 'Control+Shift+L', 'Alt+ArrowDown']) await page.keyboard.press(key);
  const search = frame.locator('.filter-dialog input[type=text]');
  const ok = frame.locator('.kwe-window .btn.primary');
  // None of these finds a day: the first is no month, the second is just the end of a month's
  // name, and the third has an unfinished year. While nothing is found, OK must stay disabled, or
  // it would hide the whole list.
  for (const typed of ['Januaryy', 'uary', 'January 199']) {
    await search.fill(typed);
    await expect.poll(() => ok.isDisabled()).toBe(true);
    await search.fill('');
  }
  // Small letters count like capitals. Both Januaries are found, whatever their year, so the day
  // in February at index 2 is the one row that gets hidden.
  await search.fill('january');
  await ok.click();
  await frame.locator('.modals-mask').waitFor({ state: 'hidden' });
  const hidden = await frame.evaluate(() =>
    [0, 1, 2, 3].map((row) => (window as unknown as Editor).editor.view.sheet.getRowHidden(row)),
  );
  expect(hidden).toEqual([false, false, true, false]);
  expect(errors).toEqual([]);
});

test('rows are filtered and inserted, a text is replaced, and a sheet gets a name', async () => {
  const { page, frame, errors } = await open();
  await button(frame, 'filter').click();
  const grid = (await frame.locator('#editor_sdk canvas').first().boundingBox())!;
  // The button of the first column.
  await page.mouse.click(grid.x + 30 + columnWidth - 8, grid.y + 20 + 12);
  // The search has the keys.
  await page.keyboard.type('fi');
  // The click takes the tick from fig, the one value that the search for "fi" leaves in the list.
  // What the search has left out keeps its tick, so fig alone is hidden.
  await frame.locator('.filter-values label', { hasText: 'fig' }).click();
  await frame.locator('.kwe-window .btn.primary').click();
  await frame.locator('.modals-mask').waitFor({ state: 'hidden' });
  const hidden = (): Promise<boolean[]> =>
    frame.evaluate(() => [0, 1, 2, 3].map((row) => (window as unknown as Editor).editor.view.sheet.getRowHidden(row)));
  expect(await hidden()).toEqual([false, false, false, true]);
  await page.keyboard.press('Control+Z');
  expect(await hidden()).toEqual([false, false, false, false]);
  // This time nothing is clicked: a search that is confirmed as it stands keeps what it has found,
  // so fig stays and the other two are hidden.
  await page.mouse.click(grid.x + 30 + columnWidth - 8, grid.y + 20 + 12);
  await page.keyboard.type('fig');
  await frame.locator('.kwe-window .btn.primary').click();
  await frame.locator('.modals-mask').waitFor({ state: 'hidden' });
  expect(await hidden()).toEqual([false, true, true, false]);
  // Keys alone lead to the values: here to the first entry, which ticks all.
  for (const key of ['Control+Home', 'Alt+ArrowDown', 'ArrowDown', 'Space', 'Enter']) await page.keyboard.press(key);
  await frame.locator('.modals-mask').waitFor({ state: 'hidden' });
  expect(await hidden()).toEqual([false, false, false, false]);
  await page.keyboard.press('Control+Z');
  expect(await hidden()).toEqual([false, true, true, false]);
  const spoken = await frame.evaluate(() => (window as unknown as Editor).editor.getSelectionState().hints);
  expect(spoken).toBe('has a filter menu. filtered');
  // What is hidden is neither filled nor removed.
  await page.mouse.click(grid.x + 30 + columnWidth + 20, grid.y + 20 + 10);
  // Rows 2 and 3 are hidden, so one step down leads from B1 to B4. The fill puts Sum into B4 and
  // must leave the 3 and the 12 in between alone.
  await page.keyboard.press('Shift+ArrowDown');
  await page.keyboard.press('Control+D');
  expect(await column(frame, 'B')).toEqual(['Sum', '3', '12', 'Sum', '']);
  await page.keyboard.press('Control+Z');
  // Of the selected cells just B1 and B4 are seen, so these two go and the hidden 3 and 12 move
  // up.
  await frame.evaluate(() => (window as unknown as Editor).editor.kwe_deleteCells('vertical'));
  expect(await column(frame, 'B')).toEqual(['3', '12', '', '', '']);
  // The first undo brings the cells back, the second takes the filter off. All rows are seen again
  // then, so the click 30 pixels below the letters meets the number of row 2.
  await page.keyboard.press('Control+Z');
  await page.keyboard.press('Control+Z');
  await page.mouse.click(grid.x + 10, grid.y + 20 + 30);
  expect(await frame.evaluate(() => (window as unknown as Editor).editor.view.selectedRange.getName())).toBe('2:2');
  await page.mouse.click(grid.x + 10, grid.y + 20 + 30, { button: 'right' });
  await frame.locator('.menu-item', { hasText: 'Insert' }).last().hover();
  // Whole rows leave no choice of what else could be meant.
  await frame.locator('.menu-item:visible', { hasText: 'Rows above' }).waitFor();
  expect(await frame.locator('.menu-item:visible', { hasText: /columns|move the others/i }).count()).toBe(0);
  await frame.locator('.menu-item', { hasText: 'Rows above' }).last().click();
  expect(await column(frame, 'A')).toEqual(['Name', '', 'pear', 'apple', 'fig']);
  // Several selected cells would be all that is searched.
  await page.keyboard.press('Control+Home');
  await page.keyboard.press('Control+H');
  // Of the texts in the list pear alone has these letters, and after the insertion above it stands
  // in A3.
  await frame.locator('.search-field input').fill('ea');
  const results = frame.locator('.search-results .item');
  await results.first().click();
  expect(await selected(frame)).toBe('A3');
  await page.keyboard.press('Delete');
  // What is listed leads nowhere else once cells have changed.
  await frame.locator('.search-again').waitFor();
  await page.keyboard.press('Control+Z');
  await frame.locator('.search-again').click();
  await results.filter({ hasText: 'Fruit!A3: pear' }).waitFor();
  await frame.locator('.replace-field input').fill('ie');
  await frame.locator('.search-replace .btn', { hasText: 'all' }).click();
  expect(await column(frame, 'A')).toEqual(['Name', '', 'pier', 'apple', 'fig']);
  await page.keyboard.press('Escape');
  await frame.locator('[role=tab]', { hasText: 'Fruit' }).dblclick();
  await page.keyboard.press('Control+A');
  await page.keyboard.type('Trees');
  await page.keyboard.press('Enter');
  await frame.locator('#editor_sdk [role=tab]', { hasText: 'Trees' }).waitFor();
  expect(errors).toEqual([]);
});

test('keys ask what is deleted, and a text is replaced in the sheet that is seen', async () => {
  const { page, frame, errors } = await open();
  const press = async (...keys: string[]): Promise<void> => {
    for (const key of keys) await page.keyboard.press(key);
  };
  await press('Control+Home', 'ArrowDown', 'Control+Minus');
  await frame.locator('.radio-list').waitFor();
  // Two steps up lead to the choice that removes whole rows. The 3 in column B goes as well,
  // although just A2 was selected.
  await press('ArrowUp', 'ArrowUp', 'Enter');
  await expect.poll(() => column(frame, 'B')).toEqual(['Sum', '12', '7', '', '']);
  await frame.locator('#editor_sdk button', { hasText: '+' }).click();
  // The new sheet gets the same word as the first one, so the replacement shows whether it keeps
  // to the sheet in view: fig becomes date here and stays in Fruit.
  await page.keyboard.type('fig');
  await press('Enter', 'Control+H');
  await frame.locator('.search-field input').fill('fig');
  await frame.locator('.replace-field input').fill('date');
  await frame.locator('.search-replace .btn', { hasText: 'all' }).click();
  await expect.poll(() => column(frame, 'A')).toEqual(['date', '', '', '', '']);
  await frame.locator('#editor_sdk [role=tab]', { hasText: 'Fruit' }).click();
  expect(await column(frame, 'A')).toEqual(['Name', 'apple', 'fig', '', '']);
  expect(errors).toEqual([]);
});

/**
 * Gives names such as A3, 2:2 or B:C, so it shows whole rows and columns too. Tests further up can
 * use it because they run after the module has been read to its end.
 */
const selected = (frame: Frame): Promise<string> =>
  frame.evaluate(() => (window as unknown as Editor).editor.view.selectedRange.getName());

test('entries go on where people expect, also in a sheet that was just chosen or added', async () => {
  const { page, frame, errors } = await open();
  await page.keyboard.press('Control+Home');
  // Tab goes from A1 to B1 and C1. Enter then leads back below the cell where the row of entries
  // began, to A2 and not to C2.
  for (const key of ['a', 'Tab', 'b', 'Tab', 'c', 'Enter']) await page.keyboard.press(key);
  // An input method finds a field before the first letter.
  const isWaiting = frame.evaluate(() => document.activeElement?.hasAttribute('data-waiting'));
  expect([await selected(frame), await isWaiting]).toEqual(['A2', true]);
  const tabs = frame.locator('#editor_sdk [role=tab]');
  await frame.locator('#editor_sdk button', { hasText: '+' }).click();
  await page.keyboard.type(' new');
  await page.keyboard.press('Enter');
  expect([await tabs.count(), (await column(frame, 'A'))[0]]).toEqual([2, ' new']);
  await tabs.first().click();
  // The first sheet still has its cursor in A2 from before, and the tab that was clicked must not
  // keep the keys.
  await page.keyboard.type('old');
  await page.keyboard.press('Enter');
  expect((await column(frame, 'A'))[1]).toBe('old');
  expect(errors).toEqual([]);
});

test('on a phone Enter opens the next cell, a tap within the selection its cell, and a tab its menu', async () => {
  const { page, frame, errors } = await open(phone);
  const grid = (await frame.locator('#editor_sdk canvas').first().boundingBox())!;
  // Counts rows from 0 and taps 12 pixels into column A, at half the height of the row, so tap(5)
  // means A6.
  const tap = (row: number): Promise<void> => page.touchscreen.tap(grid.x + 30 + 12, grid.y + 20 + row * 20 + 10);
  // Keyboards that are attached write there, also where the tap met a handle of the cell before.
  await tap(1);
  await page.keyboard.press('ArrowDown');
  expect(await selected(frame)).toBe('A3');
  // The first tap selects A6, and the second, now within the selection, opens it for typing.
  await tap(5);
  await tap(5);
  const input = frame.getByLabel('Cell value').last();
  // Leaves a mark if the field loses the focus even once, because the keyboard on the screen would
  // close then. The mark is looked for after three cells have been written.
  await input.evaluate((field) => field.addEventListener('blur', () => field.setAttribute('data-left', '')));
  await page.keyboard.type('one');
  await enterOnScreen(frame);
  await page.keyboard.type('two');
  // Some keyboards send no key.
  await input.evaluate(() => document.execCommand('insertLineBreak'));
  await page.keyboard.type('three');
  // From A6, two ways of ending a line have led to A8, and the same field has kept the focus
  // throughout. Escape then gives up "three", so A8 stays empty.
  expect([await selected(frame), await input.getAttribute('data-left')]).toEqual(['A8', null]);
  await page.keyboard.press('Escape');
  const values = () =>
    frame.evaluate(() =>
      [6, 7, 8].map((row) => (window as unknown as Editor).editor.view.sheet.getRange2(`A${row}`).getValue()),
    );
  expect(await values()).toEqual(['one', 'two', '']);
  // Those that are attached go on to the sheet, though a menu has left the focus nowhere: the next keys are for its cells.
  await frame.evaluate(() => (document.activeElement as HTMLElement).blur());
  // The focus lies nowhere, and yet the word has to reach A8. The undo must reach the sheet in the
  // same way and take back that word alone.
  await page.keyboard.type('four');
  await page.keyboard.press('Enter');
  await page.keyboard.press('Control+z');
  await expect.poll(values).toEqual(['one', 'two', '']);
  // A double tap on the edge of a column fits its width.
  const widthOfFirst = () => frame.evaluate(() => (window as unknown as Editor).editor.view.edgeOnAxis(false, 1)! - 30);
  const width = await widthOfFirst();
  // Both taps are sent without waiting for the first to end, so that they come close enough to
  // count as a double tap. The texts are narrower than the usual column, so fitting it makes it
  // smaller.
  await Promise.all([1, 2].map(() => page.touchscreen.tap(grid.x + 30 + width, grid.y + 10)));
  await expect.poll(widthOfFirst).toBeLessThan(width - 5);
  await frame.locator('#editor_sdk [role=tab]').first().tap();
  await frame.locator('.menu-item', { hasText: 'Rename' }).last().waitFor();
  expect(errors).toEqual([]);
});

test('a wrong formula stays open until it is right, and numbers are read as the person writes them', async () => {
  // With German habits a comma parts the decimals and a semicolon the arguments, both in what is
  // typed and in what the cell shows.
  const { page, frame, errors } = await open({ ...desktop, locale: 'de-DE' });
  await page.keyboard.press('Control+Home');
  const typed = frame.getByLabel('Cell value').last();
  await page.keyboard.type('=B2+');
  await page.keyboard.press('Enter');
  await frame.locator('.alert').waitFor();
  // Enter has to close the message here without trying the entry once more, or a second message
  // would keep the mask up.
  await page.keyboard.press('Enter');
  await frame.locator('.modals-mask').waitFor({ state: 'hidden' });
  expect(await typed.inputValue()).toBe('=B2+');
  // The typing goes on behind =B2+ and gives =B2+SUM(1,5;B3. The decimal key of the number pad
  // writes a comma here, and the missing bracket is filled in. 3 and 1.5 and 12 make 16.5, shown
  // as 16,5.
  await page.keyboard.type('SUM(1');
  await page.keyboard.press('Shift+NumpadDecimal');
  await page.keyboard.type('5;B3');
  await page.keyboard.press('Enter');
  expect([await column(frame, 'A'), await selected(frame)]).toEqual([['16,5', 'pear', 'apple', 'fig', ''], 'A2']);
  expect(errors).toEqual([]);
});

test('input methods write formulas with signs of their own, also where cells are pointed at', async () => {
  const { page, frame, errors } = await open();
  const grid = (await frame.locator('#editor_sdk canvas').first().boundingBox())!;
  // Clicks into the middle of column B, with rows counted from 1, so point(2) means B2.
  const point = (row: number): Promise<void> =>
    page.mouse.click(grid.x + 30 + 1.5 * columnWidth, grid.y + 20 + (row - 0.5) * 20);
  await page.mouse.click(grid.x + 30 + 3.5 * columnWidth, grid.y + 30);
  // insertText sends the text without any key being pressed, as input methods do. The wide sign
  // has to open a formula all the same, or the click that follows would leave the cell instead of
  // adding B2.
  await page.keyboard.insertText('＝');
  await point(2);
  await page.keyboard.insertText('＋ＳＵＭ（');
  await point(3);
  await page.keyboard.insertText('，１）');
  await page.keyboard.press('Enter');
  // Three equals signs make no formula, so the text stays as it was typed, with its wide signs and
  // without a message.
  await page.keyboard.insertText('＝＝＝');
  await page.keyboard.press('Enter');
  const typed = (): Promise<string[]> =>
    frame.evaluate(() =>
      ['D1', 'D2'].map((name) => (window as unknown as Editor).editor.view.sheet.getRange2(name).getValueForEdit()),
    );
  await expect.poll(typed).toEqual(['=B2+SUM(B3,1)', '＝＝＝']);
  expect(errors).toEqual([]);
});

test('cells that somebody points at for a dialog stay as they are, and keys take them', async () => {
  const { page, frame, errors } = await open();
  await frame.locator('[role=tab]', { hasText: 'Layout' }).click();
  await frame.locator('#toolbar button:visible', { hasText: 'Titles' }).click();
  const fields = frame.locator('.dialog-fields input:visible');
  // The button in the field puts the dialog aside for a small window that takes its range from the
  // sheet.
  await frame.locator('.dialog-fields .input-btn button').first().click();
  await frame.locator('.cell-range input').waitFor();
  const grid = (await frame.locator('#editor_sdk canvas').first().boundingBox())!;
  await page.mouse.click(grid.x + 10, grid.y + 20 + 30);
  await expect.poll(() => frame.locator('.cell-range input').inputValue()).toBe('2:2');
  // While cells are pointed at, Delete must not empty row 2, which the last check would show.
  // Enter takes the range and brings the dialog back.
  for (const key of ['Delete', 'Enter']) await page.keyboard.press(key);
  await frame.locator('.cell-range').waitFor({ state: 'hidden' });
  // The keys have to be with the first field again: Tab leads from there to the second, where the
  // a arrives.
  for (const key of ['Tab', 'a']) await page.keyboard.press(key);
  await expect
    .poll(() => fields.evaluateAll((all) => all.map((one) => (one as HTMLInputElement).value)))
    .toEqual(['2:2', 'a']);
  expect(await column(frame, 'A')).toEqual(['Name', 'pear', 'apple', 'fig', '']);
  expect(errors).toEqual([]);
});

test('columns are selected by their letters, whatever title lies across them', async () => {
  const { page, frame } = await open();
  // Selects A1:D1 for the title, so columns B and C both lie beneath it.
  for (let column = 0; column < 3; column++) await page.keyboard.press('Shift+ArrowRight');
  await button(frame, 'merge').click();
  await frame.locator('.kwe-window .btn.primary').click();
  const grid = (await frame.locator('#editor_sdk canvas').first().boundingBox())!;
  // Gives a place in the row of letters, with columns counted from 0, so letter(1) lies on B.
  const letter = (column: number): [x: number, y: number] => [grid.x + 30 + (column + 0.4) * columnWidth, grid.y + 10];
  await page.mouse.move(...letter(1));
  await page.mouse.down();
  await page.mouse.move(...letter(2));
  await page.mouse.up();
  // Widened by the merged title, the selection would be A:D.
  expect(await selected(frame)).toBe('B:C');
});

test('a title across the columns is one cell, above a list that is taken without it', async () => {
  const { frame, errors } = await open();
  const found = await frame.evaluate(() => {
    const { editor } = window as unknown as { editor: kwe_spreadsheet_api };
    const { view, workbook } = editor;
    const sheet = view.sheet!;
    // Puts a row on top with a title across both columns, so the list moves down to A2:B5 while
    // A1:B1 is one merged cell.
    view.edit(() => {
      sheet.insertRowsBefore(0, 1);
      sheet._getCell(0, 0, (title) => title.setValue('Prices'));
      sheet.mergeManager.add(sheet.getRange2('A1:B1')!.bbox.clone());
    });
    // With the title selected, the source of a pivot table still has to be the list below it,
    // headings included, and not the title.
    view.select(sheet.getRange2('A1:B1')!.bbox.clone());
    const source = editor.kwe_getPivotSource();
    // The name goes to the first cell of the merged title, as $A$1, and not to the two cells that
    // it covers.
    view.goToOrName('heading');
    const name = workbook!.dependencyFormulas.defNames[0]!.Ref;
    // Whoever has a view of his own filters the rows there, and not for everybody.
    editor.kwe_addNamedSheetView();
    editor.kwe_toggleFilter();
    return [source, name, sheet.AutoFilter!.Ref!.getName(), editor.kwe_getNamedSheetViews()[0]!.isActive];
  });
  expect(found).toEqual(['Fruit!A2:B5', 'Fruit!$A$1', 'A2:B5', true]);
  expect(errors).toEqual([]);
});

test('a block is moved by its frame, and by cutting and pasting', async () => {
  const { page, frame, errors } = await open();
  const grid = (await frame.locator('#editor_sdk canvas').first().boundingBox())!;
  // Columns and rows are counted from 0, and the fraction says where within the cell: 0.5 is its
  // middle, a whole number the line before it. So at(3.5, 0.5) is the middle of D1.
  const at = (col: number, row: number): [number, number] => [grid.x + 30 + col * columnWidth, grid.y + 20 + row * 20];
  await page.mouse.click(...at(3.5, 0.5));
  await page.keyboard.type('=B2+B3');
  await page.keyboard.press('Enter');
  await page.mouse.click(...at(1.5, 1.5));
  await page.keyboard.press('Shift+ArrowDown');
  // The upper edge of B2, where the frame of the selection B2:B3 can be taken hold of. The middle
  // of the cell would start a new selection instead.
  await page.mouse.move(...at(1.5, 1));
  await page.mouse.down();
  await page.mouse.move(...at(2.5, 3.5), { steps: 4 });
  await page.mouse.up();
  expect([await column(frame, 'B'), await column(frame, 'C'), await selected(frame)]).toEqual([
    ['Sum', '', '', '7', ''],
    ['', '', '', '3', '12'],
    'C4:C5',
  ]);
  await page.keyboard.press('Control+X');
  // Pasting at B3 needs B3 and B4, and B4 still holds the 7, so the editor asks before it is
  // overwritten.
  await page.mouse.click(...at(1.5, 2.5));
  await page.keyboard.press('Control+V');
  await frame.locator('.kwe-window .btn', { hasText: 'Yes' }).click();
  await expect.poll(() => column(frame, 'B')).toEqual(['Sum', '', '3', '12', '']);
  const formula = (): Promise<string> =>
    frame.evaluate(() => (window as unknown as Editor).editor.view.sheet.getRange2('D1').getValueForEdit());
  expect([await column(frame, 'C'), await formula()]).toEqual([['', '', '', '', ''], '=B3+B4']);
  // One undo takes back the whole move: the cells, the 7 that was overwritten and the formula,
  // which follows its cells both ways.
  await page.keyboard.press('Control+Z');
  expect([await column(frame, 'B'), await formula()]).toEqual([['Sum', '', '', '7', ''], '=C4+C5']);
  // What was cut waits again then, whatever is done before the next paste.
  await page.mouse.click(...at(4.5, 1.5));
  // The new row pushes the cut cells from C4:C5 down to C5:C6. The paste has to find them there
  // and put them at E2, and the formula goes along to E2 and E3.
  await frame.evaluate(() => (window as unknown as Editor).editor.kwe_insertCells('rows'));
  await page.keyboard.press('Control+V');
  await expect.poll(() => column(frame, 'E')).toEqual(['', '3', '12', '', '']);
  expect([await column(frame, 'C'), await formula()]).toEqual([['', '', '', '', ''], '=E2+E3']);
  for (let step = 0; step < 2; step++) await page.keyboard.press('Control+Z');
  // What has taken its place stays there.
  await page.mouse.click(...at(2.5, 3.5));
  // Overwrites the 3 in C4, one of the two cells that are waiting to be moved.
  await page.keyboard.type('5');
  await page.keyboard.press('Enter');
  await page.mouse.click(...at(4.5, 1.5));
  await page.keyboard.press('Control+V');
  await expect.poll(() => column(frame, 'E')).toEqual(['', '3', '12', '', '']);
  // The paste still brings 3 and 12 to column E, but empties nothing any more: the new 5 stays,
  // and so does the 12 below it.
  expect(await column(frame, 'C')).toEqual(['', '', '', '5', '12']);
  for (let step = 0; step < 2; step++) await page.keyboard.press('Control+Z');
  expect([await column(frame, 'B'), await formula()]).toEqual([['Sum', '', '', '7', ''], '=C4+C5']);
  // Below a row that stays in view, the frame is where its cells are seen.
  await page.mouse.click(...at(1.5, 0.5));
  for (let row = 1; row < 4; row++) await page.keyboard.press('Shift+ArrowDown');
  await frame.evaluate(() => {
    const { editor } = window as unknown as Editor;
    // Row 1 stays in view, and 40 pixels hide rows 2 and 3. Row 4 is then seen right below row 1,
    // between 20 and 40 pixels.
    editor.kwe_freezePanes(1, 0);
    editor.view.scrollCells(0, 40);
  });
  // The lower edge of the selection B1:B4 as it is seen now. The drag ends at the same visible row
  // three columns further, so the block lands in E1:E4 without moving up or down.
  await page.mouse.move(...at(1.5, 2));
  await page.mouse.down();
  await page.mouse.move(...at(4.5, 1.5), { steps: 4 });
  await page.mouse.up();
  expect([await column(frame, 'B'), await column(frame, 'E')]).toEqual([
    ['', '', '', '', ''],
    ['Sum', '', '', '7', ''],
  ]);
  expect(errors).toEqual([]);
});

test('a block goes as far as its frame is dragged, though a title lies across it', async () => {
  const { page, frame, errors } = await open();
  await page.keyboard.press('Shift+ArrowRight');
  await button(frame, 'merge').click();
  await frame.locator('.kwe-window .btn.primary').click();
  await frame.locator('.modals-mask').waitFor({ state: 'hidden' });
  // Extends the merged A1:B1 down to row 4, so the block to be dragged is A1:B4.
  for (let row = 1; row < 4; row++) await page.keyboard.press('Shift+ArrowDown');
  const grid = (await frame.locator('#editor_sdk canvas').first().boundingBox())!;
  // Takes the frame one pixel inside its right side, in column B, and lets go in column C. The
  // block has to move by that one column to B1:C4, although the title covers two.
  await page.mouse.move(grid.x + 30 + 2 * columnWidth - 1, grid.y + 30);
  await page.mouse.down();
  await page.mouse.move(grid.x + 30 + 2.5 * columnWidth, grid.y + 30, { steps: 3 });
  await page.mouse.up();
  expect([await column(frame, 'B'), await selected(frame)]).toEqual([['Name', 'pear', 'apple', 'fig', ''], 'B1:C4']);
  expect(errors).toEqual([]);
});

test('cells are filled by the handle of the selection, and then in another way', async () => {
  const { page, frame, errors } = await open();
  const grid = (await frame.locator('#editor_sdk canvas').first().boundingBox())!;
  const at = (col: number, row: number): [number, number] => [grid.x + 30 + col * columnWidth, grid.y + 20 + row * 20];
  await page.mouse.click(...at(2.5, 0.5));
  for (const text of ['Mon', 'Tue']) {
    await page.keyboard.type(text);
    await page.keyboard.press('Enter');
  }
  await page.mouse.click(...at(2.5, 0.5));
  await page.keyboard.press('Shift+ArrowDown');
  // The corner where C2 ends is the handle of the selection C1:C2. The two days are continued as
  // far as the drag goes, to Thu in C4.
  await page.mouse.move(...at(3, 2));
  await page.mouse.down();
  await page.mouse.move(...at(2.5, 3.5), { steps: 3 });
  await page.mouse.up();
  expect([await column(frame, 'C'), await selected(frame)]).toEqual([['Mon', 'Tue', 'Wed', 'Thu', ''], 'C1:C4']);
  const [x, y] = at(3, 4);
  // Beside the corner of the filled block, a button offers other ways to fill. It is found by its
  // distance from the corner of C4.
  await page.mouse.click(x + 14, y + 14);
  await frame.locator('.menu-item', { hasText: 'Copy cells' }).last().click();
  expect(await column(frame, 'C')).toEqual(['Mon', 'Tue', 'Mon', 'Tue', '']);
  // Changing the way of filling replaces the first fill, so a single undo takes both back and
  // leaves the two typed days.
  await page.keyboard.press('Control+Z');
  expect(await column(frame, 'C')).toEqual(['Mon', 'Tue', '', '', '']);
  // A drag goes on behind the last cells as far as somebody wants.
  const scroll = (): number => {
    const { view } = (window as unknown as Editor).editor;
    // 50 steps of 200 pixels make 10000, or 500 rows of 20 pixels. More than 400 can be reached
    // only if the sheet goes on growing behind its last used row.
    for (let step = 0; step < 50; step++) view.scrollCells(0, 200);
    return view.room.lastRow;
  };
  expect(await frame.evaluate(scroll)).toBeGreaterThan(400);
  expect(errors).toEqual([]);
});

test('a fill that ends on a title leaves the cells beside it alone', async () => {
  // The merged A5:C5 lies right below the list and reaches into column C, where the fill comes
  // from.
  const title = '<mergeCells><mergeCell ref="A5:C5"/></mergeCells>';
  const { page, frame, errors } = await open(desktop, fruit + title);
  const grid = (await frame.locator('#editor_sdk canvas').first().boundingBox())!;
  const at = (col: number, row: number): [number, number] => [grid.x + 30 + col * columnWidth, grid.y + 20 + row * 20];
  await page.mouse.click(...at(2.5, 3.5));
  // Takes the handle of the empty C4 and drags it into C5, a part of the title. Taking the whole
  // title in would widen the fill to columns A and B and empty them, so a message has to come
  // instead.
  await page.mouse.move(...at(3, 4));
  await page.mouse.down();
  await page.mouse.move(...at(2.5, 4.5), { steps: 3 });
  await page.mouse.up();
  await frame.locator('.kwe-window').waitFor();
  expect([await column(frame, 'A'), await column(frame, 'B')]).toEqual([
    ['Name', 'pear', 'apple', 'fig', ''],
    ['Sum', '3', '12', '7', ''],
  ]);
  expect(errors).toEqual([]);
});

test('cells become a table, lead somewhere, offer a list, and are protected', async () => {
  const { page, frame, errors } = await open();
  const grid = (await frame.locator('#editor_sdk canvas').first().boundingBox())!;
  // Columns and rows are counted from 0. The click falls left of the middle, clear of the buttons
  // that stand at the right side of headings.
  const press = (col: number, row: number): Promise<void> =>
    page.mouse.click(grid.x + 30 + (col + 0.4) * columnWidth, grid.y + 20 + (row + 0.5) * 20);
  // Waits until the mask behind the dialog is gone, since it would catch the next click on the
  // sheet.
  const confirm = async (): Promise<void> => {
    await frame.locator('.kwe-window .btn.primary').click();
    await frame.locator('.modals-mask').waitFor({ state: 'hidden' });
  };
  const tab = (name: string): Promise<void> => frame.locator('.tabs [role=tab]', { hasText: name }).first().click();
  await press(0, 1);
  await page.keyboard.press('Control+T');
  await confirm();
  await tab('Table');
  // The row of totals appears below the list in row 5, with 3 + 12 + 7 = 22.
  await button(frame, 'tabletotals').click();
  expect(await column(frame, 'B')).toEqual(['Sum', '3', '12', '7', '22']);
  // Behind its last cell, a new row begins.
  await press(1, 3);
  // Tab in the last cell of the table, B4, adds a row above the totals. The x goes to its first
  // column and the 8 beside it, so B5 now shows 8 where the total was.
  for (const key of ['Tab', 'x', 'Tab', '8', 'Enter']) await page.keyboard.press(key);
  expect(await column(frame, 'B')).toEqual(['Sum', '3', '12', '7', '8']);
  // The new row and the two entries are three steps, after which the total stands in B5 again.
  for (let step = 0; step < 3; step++) await page.keyboard.press('Control+Z');
  expect(await column(frame, 'B')).toEqual(['Sum', '3', '12', '7', '22']);
  // It begins where people see it.
  await press(0, 3);
  // Hides column A, where the cursor is. The same click now meets B4, and the new row has to begin
  // in B5, the first cell of it that is seen.
  await frame.evaluate(() => (window as unknown as Editor).editor.kwe_hideTracks(false));
  await press(0, 3);
  await page.keyboard.press('Tab');
  expect([await selected(frame), (await column(frame, 'B'))[4]]).toEqual(['B5', '']);
  for (let step = 0; step < 2; step++) await page.keyboard.press('Control+Z');

  await press(4, 0);
  await page.keyboard.press('Control+K');
  await frame.locator('.field-kind .dropdown-toggle').click();
  await frame.locator('.field-kind li', { hasText: 'Place' }).click();
  await frame.locator('.field-place input').fill('A3');
  await frame.locator('.field-text input').fill('there');
  await confirm();
  // Moves the cursor away first. The click with Control held then follows the link in E1, so A3
  // becomes selected.
  await press(5, 5);
  await page.keyboard.down('Control');
  await press(4, 0);
  await page.keyboard.up('Control');
  expect([await selected(frame), (await column(frame, 'E'))[0]]).toEqual(['A3', 'there']);

  await press(3, 1);
  await tab('Data');
  await button(frame, 'validation').click();
  await frame.locator('.field-type .dropdown-toggle').click();
  await frame.locator('.field-type li', { hasText: 'list' }).click();
  await frame.locator('.field-first input').fill('red, green');
  await confirm();
  await page.keyboard.press('Alt+ArrowDown');
  await frame.locator('.menu-item', { hasText: 'green' }).click();
  // Not in the list, so the entry is refused with a message. Once that is confirmed, Escape gives
  // the text up and D2 has green again.
  await page.keyboard.type('pink');
  await page.keyboard.press('Enter');
  await confirm();
  await page.keyboard.press('Escape');
  expect((await column(frame, 'D'))[1]).toBe('green');
  // Who only looks at the settings has no step to take back.
  await button(frame, 'validation').click();
  // Confirmed without a change, the dialog must leave nothing to undo. The undo that follows
  // therefore has to reach the choice of green and empty D2, and Control+Y brings it back.
  await confirm();
  await page.keyboard.press('Control+Z');
  expect((await column(frame, 'D'))[1]).toBe('');
  await page.keyboard.press('Control+Y');

  await tab('Review');
  await button(frame, 'protectsheet').click();
  await confirm();
  await frame.locator('[data-slot=protectsheet] .active').waitFor();
  await press(3, 1);
  // On the protected sheet the key brings a message instead of emptying D2, and green stays there.
  await page.keyboard.press('Delete');
  await confirm();
  expect((await column(frame, 'D'))[1]).toBe('green');
  // What a dialog was asked for isn't refused in silence.
  await tab('Data');
  await button(frame, 'validation').click();
  await frame.locator('.field-first input').fill('blue');
  // Clicked by itself, without the helper: the message that follows keeps the mask up, and the
  // helper would wait in vain for it to go.
  await frame.locator('.kwe-window .btn.primary').click();
  await frame.locator('.kwe-window.alert').waitFor();
  await confirm();

  // What nobody may change keeps no other cell from changing.
  await frame.locator('#editor_sdk button', { hasText: '+' }).click();
  // Writes green into A1 of a sheet that isn't protected, while the protected one has the same
  // word in D2. Replacing all must still change this cell.
  for (const key of ['g', 'r', 'e', 'e', 'n', 'Enter', 'Control+Home', 'Control+H']) await page.keyboard.press(key);
  await frame.locator('.search-field input').fill('green');
  await frame.locator('.search-results .item').first().waitFor();
  await frame.locator('.replace-field input').fill('blue');
  await frame.locator('.search-replace .btn', { hasText: 'all' }).click();
  expect((await column(frame, 'A'))[0]).toBe('blue');
  expect(errors).toEqual([]);
});

test('a message about an entry that may stay is closed by a key', async () => {
  const { page, frame, errors } = await openRule(
    'type="whole" errorStyle="information" showErrorMessage="1"',
    '<formula1>1</formula1><formula2>5</formula2>',
  );
  // The rule allows whole numbers from 1 to 5, so 7 breaks it. With the style information the
  // message merely tells so, and the 7 stays.
  await page.keyboard.type('7');
  await page.keyboard.press('Enter');
  const message = frame.locator('.kwe-window.alert');
  // The focus has to be in the message, or the Enter that follows would go to the sheet and leave
  // the message open.
  await message.locator(':focus').waitFor();
  await page.keyboard.press('Enter');
  await message.waitFor({ state: 'detached' });
  await page.keyboard.type('3');
  await page.keyboard.press('Enter');
  expect(await column(frame, 'A')).toEqual(['7', '3', '', '', '']);
  expect(errors).toEqual([]);
});

test('what cells allow may go on naming a function of other programs, but names no new one', async () => {
  const { frame, errors } = await openRule('type="custom"', '<formula1>IsFree(A1)</formula1>');
  await frame.locator('.tabs [role=tab]', { hasText: 'Data' }).first().click();
  const dialog = frame.locator('.kwe-window');
  // Changes one field of the rule and confirms. It doesn't wait for the dialog to close, because
  // the second use expects it to stay open.
  const change = async (name: string, value: string): Promise<void> => {
    await button(frame, 'validation').click();
    await frame.locator(`.field-${name} input`).fill(value);
    await dialog.locator('.btn.primary').click();
  };
  // The formula with the unknown function came with the file and isn't touched here, so it must
  // not keep the new title from being saved.
  await change('promptTitle', 'Free days');
  await dialog.waitFor({ state: 'detached' });
  // This name is new to the rule and no function has it, so the dialog stays open with a message
  // at the field.
  await change('first', '=Nope(A1)');
  await dialog.getByLabel('that doesn’t exist').waitFor();
  expect(errors).toEqual([]);
});

test('a message keeps its lines when something else of the rule is changed, and so does the text of a link', async () => {
  // In the format, _x000a_ stands for a line break within an attribute. The dialog has to show it
  // as a real break and keep it on saving.
  const { page, frame, errors } = await openRule('type="custom" prompt="one_x000a_two"', '<formula1>TRUE</formula1>');
  const fill = async (name: string, value: string): Promise<void> => {
    await frame.locator(`.field-${name} input`).fill(value);
    await frame.locator('.kwe-window .btn.primary').click();
    await frame.locator('.kwe-window').waitFor({ state: 'detached' });
  };
  await frame.locator('.tabs [role=tab]', { hasText: 'Data' }).first().click();
  await button(frame, 'validation').click();
  // Saves the rule with a new title only. The message passes through the dialog with it, and is
  // read again below to see that its break has survived.
  await fill('promptTitle', 'Days');
  await button(frame, 'validation').click();
  expect(await frame.locator('.field-prompt textarea').inputValue()).toBe('one\ntwo');
  await page.keyboard.press('Escape');
  // Leaves A1 with two lines and the cursor on it again, for the link that is added next.
  for (const key of ['a', 'Alt+Enter', 'b', 'Enter', 'Control+Home']) await page.keyboard.press(key);
  await page.keyboard.press('Control+K');
  // Fills in the address alone. The dialog knows the text of the cell too, and confirming must not
  // write it back without its break.
  await fill('address', 'example.com');
  expect((await column(frame, 'A'))[0]).toBe('a\nb');
  expect(errors).toEqual([]);
});

test('numbers and dates are typed and shown as people of the chosen region write them', async () => {
  const { page, frame, errors } = await open();
  const choose = async (region: string): Promise<void> => {
    await frame.locator('#file').click();
    await frame.locator('.fm-btn', { hasText: 'Settings' }).click();
    await frame.locator('.region .dropdown-toggle').click();
    await frame.locator('.region li', { hasText: region }).click();
    await page.keyboard.press('Escape');
  };
  await choose('Deutsch – Deutschland');
  for (let step = 0; step < 2; step++) await page.keyboard.press('ArrowRight');
  await page.keyboard.type('1,5');
  await page.keyboard.press('Enter');
  for (const text of ['31.12.2024', '1.1.2025', '20']) {
    await page.keyboard.type(text);
    await page.keyboard.press('Enter');
  }
  // Enter has led below the 20, so this goes back to it, and the currency format is for C4 alone.
  await page.keyboard.press('ArrowUp');
  await page.keyboard.press('Control+Shift+Digit4');
  expect(await column(frame, 'C')).toEqual(['1,5', '31.12.2024', '01.01.2025', '20,00 € ', '']);
  /** The file but for the time at which it is written. */
  const saved = async (): Promise<string> => {
    // Spread into an array of plain numbers, so that the bytes can pass from the page to the test.
    const bytes = await frame.evaluate(() => [...(window as unknown as Editor).editor.kwe_getEditorBinary()]);
    // Leaving out the zero bytes puts the letters of texts with two bytes each next to one
    // another, so the pattern can find a time such as T12:30:00Z. With latin1, each byte left
    // gives one character.
    return Buffer.from(bytes.filter(Boolean))
      .toString('latin1')
      .replace(/T[\d:]+Z/g, '');
  };
  const before = await saved();
  await choose('English – United States');
  // Euros don't become dollars.
  expect(await column(frame, 'C')).toEqual(['1.5', '12/31/2024', '1/1/2025', '20.00 € ', '']);
  // The region changes how numbers and dates are shown and typed, and the file must stay the same
  // byte for byte apart from its time.
  expect(await saved()).toBe(before);
  expect(errors).toEqual([]);
});

test('pages end where somebody drags their ends, and a sheet can begin on the right', async () => {
  const { page, frame, errors } = await open();
  const look = () =>
    frame.evaluate(() => {
      const { view } = (window as unknown as Editor).editor;
      return {
        breaks: [1, 2, 3].filter((row) => view.sheet.isBreak(row, null, false)),
        cell: view.selectedRange.getName(),
      };
    });
  // Two steps lead to A3, so the page that begins at the active cell has its break before row
  // index 2.
  await page.keyboard.press('ArrowDown');
  await page.keyboard.press('ArrowDown');
  await frame.locator('#layout').click();
  await button(frame, 'breaks').click();
  await frame.getByText('Begin a page at the active cell').click();
  await frame.locator('#view').click();
  await button(frame, 'showpages').click();
  const end = frame.locator('div[style*="row-resize"]').first();
  const { x, y } = (await end.boundingBox())!;
  // Takes the line four pixels below its upper side and pulls it down by 20, the height of one
  // row. The break goes from index 2 to 3, and the selected cell stays where it was.
  await page.mouse.move(x + 200, y + 4);
  await page.mouse.down();
  await page.mouse.move(x + 200, y + 24, { steps: 4 });
  await page.mouse.up();
  expect(await look()).toEqual({ breaks: [3], cell: 'A3' });
  await page.keyboard.press('Control+Z');
  expect((await look()).breaks).toEqual([2]);
  await button(frame, 'righttoleft').click();
  // With the columns running from the right, the column after A lies to its left, so this key goes
  // from A3 to B3.
  await page.keyboard.press('ArrowLeft');
  expect((await look()).cell).toBe('B3');
  expect(errors).toEqual([]);
});

test('a sheet moves past the next one that is seen, and a workbook gets the scroll bar back that it came without', async () => {
  const { page, errors } = await browser.reopen('about:blank', desktop);
  const names = ['First', 'Hidden', 'Last'];
  // The sheet in the middle is hidden. Number, link and file name of each sheet follow from its
  // index, so the three lists made here fit together.
  const list = names.map(
    (name, at) => `<sheet name="${name}" sheetId="${at + 1}"${at === 1 ? ' state="hidden"' : ''} r:id="s${at}"/>`,
  );
  const parts = names.map((_, at) => [`xl/s${at}.xml`, { text: `<worksheet ${sheets}><sheetData/></worksheet>` }]);
  const file = makePackage({
    'xl/workbook.xml': {
      text: `<workbook ${sheets}><bookViews><workbookView showVerticalScroll="0"/></bookViews><sheets>${list.join('')}</sheets></workbook>`,
      links: Object.fromEntries(names.map((_, at) => [`s${at}`, ['worksheet', `xl/s${at}.xml`]])),
    },
    ...Object.fromEntries(parts),
  });
  const frame = await pickFile(page, 'Tabs.xlsx', file);
  const tabs = (): Promise<string[]> => frame.locator('#editor_sdk [role="tab"]').allInnerTexts();
  await frame.getByRole('tab', { name: 'First' }).click({ button: 'right' });
  // One step has to pass both Hidden and Last. A move by a single place would put First behind the
  // hidden sheet, and nobody would see a difference.
  await frame.getByText('Move to the right', { exact: true }).click();
  await expect.poll(tabs).toEqual(['Last', 'First']);
  await frame.locator('#view').click();
  const bars = (): Promise<object> => frame.evaluate(() => (window as unknown as Editor).editor.kwe_getScrollBars());
  expect(await bars()).toEqual({ isVertical: false, isHorizontal: true });
  await button(frame, 'scrollbars').click();
  await frame.getByText('Vertical', { exact: true }).click();
  expect(await bars()).toEqual({ isVertical: true, isHorizontal: true });
  // Showing the bar again is a step like others, so one undo takes it back to what the file had
  // said.
  await page.keyboard.press('Control+Z');
  expect([await bars(), errors]).toEqual([{ isVertical: false, isHorizontal: true }, []]);
});

test('cells get a pattern from their panel, and letters that only a formula comes to show once their font is there', async () => {
  const { page, frame, errors } = await open();
  const grid = (await frame.locator('#editor_sdk canvas').first().boundingBox())!;
  // Starts four pixels inside the cell. The picture taken there is 40 by 13 pixels, so the lines
  // around a cell of 64 by 20 stay out of it.
  const placeOf = (column: number, row: number) => ({
    x: grid.x + 30 + column * columnWidth + 4,
    y: grid.y + 20 + row * 20 + 4,
  });
  const look = async (row: number): Promise<string> =>
    (await page.screenshot({ clip: { ...placeOf(3, row), width: 40, height: 13 } })).toString('base64');
  const { x, y } = placeOf(3, 0);
  await page.mouse.click(x, y);
  // 26408 is the code of the sign 木 that is typed into the cell below. D1 gets it from a formula
  // alone, so no text in the sheet holds it yet.
  await page.keyboard.type('=UNICHAR(26408)');
  await page.keyboard.press('Enter');
  await page.keyboard.type('木');
  await page.keyboard.press('Enter');
  // The pictures are the same only once both cells are drawn with the same letter shape. Until the
  // font has come, they may differ, so this polls.
  await expect.poll(async () => (await look(0)) === (await look(1))).toBe(true);
  await frame.locator('[aria-label="Cells"]').first().click();
  await frame.locator('.fill-type .dropdown-toggle').click();
  await frame.locator('.fill-type li', { hasText: 'Pattern' }).click();
  const pattern = await frame.evaluate(() => (window as unknown as Editor).editor.kwe_getCellFill().fill.PatternType);
  expect([pattern, errors]).toEqual([8, []]);
});

test('files wait for a protection whose password is still worked out', async () => {
  const { frame } = await open();
  const found = await frame.evaluate(async () => {
    const { editor } = window as unknown as { editor: kwe_spreadsheet_api };
    // Deliberately not awaited: the protection is still being worked out when the next line asks.
    // The document must count as modified at once, or it could be left without being saved.
    void editor.kwe_protectSheet('secret', []);
    const isModified = editor.isDocumentModified();
    // Has to wait for the pending protection, so the sheet is found protected right after it.
    await editor.kwe_finishSharing();
    return [isModified, editor.kwe_isSheetProtected()];
  });
  expect(found).toEqual([true, true]);
});

test('the side of a frozen column makes that one wider, not the one that is scrolled below it', async () => {
  const pane = '<sheetViews><sheetView workbookViewId="0"><pane xSplit="1" state="frozen"/></sheetView></sheetViews>';
  const { page, frame, errors } = await open(desktop, `${pane}${fruit}`);
  const grid = (await frame.locator('#editor_sdk canvas').first().boundingBox())!;
  const side = grid.x + 30 + columnWidth;
  // Index 1 is the edge behind the frozen column A. Index 4 is an edge further on, which shows how
  // the scrolled part moves along.
  const edges = (): Promise<(number | null)[]> =>
    frame.evaluate(() => [1, 4].map((index) => (window as unknown as Editor).editor.view.edgeOnAxis(false, index)));
  // By a part of a column, and by whole ones.
  for (const distance of [columnWidth + 30, columnWidth - 30]) {
    // The first round scrolls by 94 pixels, one column and 30 pixels. The second adds 34, which
    // makes 128 or two whole columns, so a column boundary then lies right at the frozen side.
    await frame.evaluate((x) => (window as unknown as Editor).editor.view.scrollCells(x, 0), distance);
    const [first, other] = await edges();
    await page.mouse.move(side + 1, grid.y + 10);
    await page.mouse.down();
    await page.mouse.move(side + 41, grid.y + 10, { steps: 4 });
    await page.mouse.up();
    // Both edges move by the 40 pixels of the drag. Had the scrolled column beneath been made
    // wider, the edge of column A would have stayed in its place.
    await expect.poll(edges).toEqual([first! + 40, other! + 40]);
    await page.keyboard.press('Control+Z');
    await expect.poll(edges).toEqual([first, other]);
  }
  expect(errors).toEqual([]);
});

test('the headings of a window that another program has split are still seen there after somebody has saved it here', async () => {
  const { page, errors } = await browser.reopen('about:blank', desktop);
  const pane =
    '<pane ySplit="1200" topLeftCell="A40" activePane="bottomLeft"/><selection pane="bottomLeft" activeCell="A42" sqref="A42"/>';
  const views = `<sheetViews><sheetView workbookViewId="0">${pane}</sheetView></sheetViews>`;
  await pickFile(page, 'List.xlsx', makeXlsx({ sheet: `${views}<sheetData/>` }));
  // The file has A42 as its active cell, in the lower part, so the text goes there and the upper
  // part isn't touched.
  await page.keyboard.type('Name');
  await page.keyboard.press('Enter');
  const saved = textIn(await saveByKey(page), 'xl/worksheets/sheet1.xml');
  // Looks at the opening tag of the view alone, since the pane inside has a topLeftCell by right.
  // One on the view itself would make the upper part begin elsewhere than at the headings in row
  // 1.
  expect(saved.match(/<sheetView [^>]*>/)?.[0]).not.toContain('topLeftCell');
  expect(saved).toMatch(/<pane [^>]*ySplit="1200"/);
  expect(errors).toEqual([]);
});

test('hidden rows below frozen ones are seen once they come back, here and where the saved file is opened', async () => {
  const { page, errors } = await browser.reopen('about:blank', desktop);
  // Without the state frozen, ySplit would be a height; with it, it counts rows. Row 1 stays in
  // view, and the part below begins at A2, the row that is hidden.
  const pane = '<pane ySplit="1" topLeftCell="A2" activePane="bottomLeft" state="frozen"/>';
  const hidden = [1, 2, 3, 4].map((row) => `<row r="${row}"${row === 2 ? ' hidden="1"' : ''}/>`).join('');
  const text = `<sheetViews><sheetView workbookViewId="0">${pane}</sheetView></sheetViews><sheetData>${hidden}</sheetData>`;
  const frame = await pickFile(page, 'List.xlsx', makeXlsx({ sheet: text }));
  await page.keyboard.type('Name');
  await page.keyboard.press('Enter');
  // Row 3 is the first that is seen there, but the file must go on naming A2. With A3 instead, row
  // 2 would stay scrolled out of sight once it is shown again.
  expect(textIn(await saveByKey(page), 'xl/worksheets/sheet1.xml')).toContain('topLeftCell="A2"');
  const first = await frame.evaluate(() => {
    const { view } = (window as unknown as { editor: kwe_spreadsheet_api }).editor;
    // Rows are counted from 0, so this shows row 2 again.
    view.sheet!.setRowHidden(false, 1, 1);
    view.refresh();
    // The first pane has to begin at index 1, the row that has just come back, and not at index 2,
    // where it began while that row was hidden.
    return view.panes()[0]!.cells.r1;
  });
  expect(first).toBe(1);
  expect(errors).toEqual([]);
});
