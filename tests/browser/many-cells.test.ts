/*
 * Copies, pastes, sorts and scrolls a sheet of 40,000 rows, work that the editor splits into
 * turns, and checks what can be seen between them. The file is built once and picked anew by each
 * test. Where the order of events matters, callbacks in the frame write to a list on its window,
 * and the test polls that list from outside. Other checks read a cell, the selection or the
 * visible rows straight from the editor's view.
 */
import { expect, test } from 'vitest';
import { makePackage } from '#converter/package/testing/makePackage.ts';
import { useBrowser } from './browser.ts';
import { pickFile } from './pickedFile.ts';

// More cells than a page can do at once, and more rows than one element can be high.

const browser = useBrowser();

const sheets = 'xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main"';
const count = 40_000;
/**
 * The first row holds 0 and A1*2, the last one 39999 and A40000*2. The cells carry no addresses,
 * so their order alone places them in columns A and B.
 */
const rows = Array.from({ length: count }, (_, row) => `<row><c><v>${row}</v></c><c><f>A${row + 1}*2</f></c></row>`);
const file = makePackage({
  'xl/workbook.xml': {
    text: `<workbook ${sheets}><sheets><sheet name="Many" sheetId="1" r:id="one"/></sheets></workbook>`,
    links: { one: ['worksheet', 'xl/one.xml'] },
  },
  'xl/one.xml': { text: `<worksheet ${sheets}><sheetData>${rows.join('')}</sheetData></worksheet>` },
});

/**
 * The window of the editor's frame, not Playwright's page. The member told is not the editor's:
 * the tests put it there.
 */
interface Page extends Window {
  editor: {
    canEdit(): boolean;
    isDocumentModified(): boolean;
    kwe_sort(isDescending: boolean): void;
    Undo(): void;
    /**
     * Sorting raises this flag as well, so both kinds of work are waited for in the same way.
     */
    pasting: { isAtWork: boolean };
    kwe_registerCallback(name: string, handler: (part: number | null) => void): void;
    view: {
      sheet: { getRange2(name: string): { getValueForEdit(): string } };
      selectedRange: { getName(): string };
      scroller: HTMLElement;
      panes(): { cells: { r1: number; r2: number } }[];
    };
  };
  told: string[];
}

test('many cells are copied and pasted in turns; a stop or an undo leaves nothing', async () => {
  const { page, errors } = await browser.reopen('about:blank', { viewport: { width: 1280, height: 800 } });
  const frame = await pickFile(page, 'Many.xlsx', file);
  // The callbacks are registered before any key is pressed, so that no beginning is missed.
  await frame.evaluate(() => {
    const { editor } = window as unknown as Page;
    const told: string[] = [];
    Object.assign(window, { told });
    for (const name of ['kwe_onCopying', 'kwe_onPasting'])
      editor.kwe_registerCallback(name, (part) => {
        // Zero marks a beginning and null the end. Parts in between give an empty text and are not
        // noted.
        const news = part === 0 ? `${name} begins` : part === null ? `${name} ends` : '';
        // On a busy machine the first turn may end with nothing done.
        if (news && news !== told.at(-1)) told.push(news);
      });
  });
  const told = (): Promise<string[]> => frame.evaluate(() => (window as unknown as Page).told);
  // Columns A and B pasted at D1 land in D and E, so this reads the copy of the very last formula.
  const last = (): Promise<string> =>
    frame.evaluate(
      (name) => (window as unknown as Page).editor.view.sheet.getRange2(name).getValueForEdit(),
      `E${count}`,
    );
  await page.keyboard.press('Control+A');
  await page.keyboard.press('Control+C');
  await expect.poll(told).toEqual(['kwe_onCopying begins', 'kwe_onCopying ends']);
  await page.keyboard.press('Control+Home');
  // Three steps to the right of A1 is D1, which also shifts the formulas by three columns:
  // A40000*2 becomes D40000*2.
  for (let step = 0; step < 3; step++) await page.keyboard.press('ArrowRight');
  await page.keyboard.press('Control+V');
  await expect.poll(last).toBe(`=D${count}*2`);
  await page.keyboard.press('Control+Z');
  // This is read once, without polling: the undo must have emptied the cell by the time the key
  // press has been dealt with.
  expect(await last()).toBe('');
  await page.keyboard.press('Control+V');
  // Cells that are still on their way count.
  await page.keyboard.press('Control+End');
  expect(await frame.evaluate(() => (window as unknown as Page).editor.view.selectedRange.getName())).toBe(`E${count}`);
  // Nothing has waited for the second paste to end, so the undo may meet it halfway and still has
  // to take all of it back.
  await page.keyboard.press('Control+Z');
  expect(await last()).toBe('');
  await page.keyboard.press('Control+V');
  await page.keyboard.press('Escape');
  await frame.waitForFunction(() => !(window as unknown as Page).editor.pasting.isAtWork);
  // Fast machines are done before anybody can stop them. Both are asked at once: in between, cells could come.
  const found = await frame.evaluate((name) => {
    const { editor } = window as unknown as Page;
    return {
      isPasted: editor.view.sheet.getRange2(name).getValueForEdit() !== '',
      isModified: editor.isDocumentModified(),
    };
  }, `E${count}`);
  // Either the paste was done before Escape and both are true, or it was stopped and both are
  // false. The latter also needs the two undos above to have left the document unmodified.
  expect(found.isModified).toBe(found.isPasted);
  expect(errors).toEqual([]);
});

test('many cells are sorted behind a sign, in the order in which people ask for it, and so taken back', async () => {
  const { page, errors } = await browser.reopen('about:blank', { viewport: { width: 1280, height: 800 } });
  const frame = await pickFile(page, 'Many.xlsx', file);
  // The sorts below are called directly, without any control that would hold them back until
  // editing is possible.
  await frame.waitForFunction(() => (window as unknown as Page).editor.canEdit());
  await frame.evaluate(() => {
    const { editor } = window as unknown as Page;
    const told: string[] = [];
    Object.assign(window, { told });
    // A1 tells the order of the rows at that moment: 0 when ascending, 39999 when descending.
    const first = (): string => editor.view.sheet.getRange2('A1').getValueForEdit();
    editor.kwe_registerCallback('kwe_onPasting', (part) => void (part === 0 && told.push(`sign over ${first()}`)));
    editor.kwe_registerCallback('kwe_onUndoRedo', () => told.push(`back to ${first()}`));
    editor.kwe_sort(true);
    // This is asked while the first sort is still due. It has to wait its turn, or the second sign
    // would also stand over 0.
    editor.kwe_sort(false);
  });
  const told = (): Promise<string[]> => frame.evaluate(() => (window as unknown as Page).told);
  const last = String(count - 1);
  await expect.poll(told).toEqual(['sign over 0', `sign over ${last}`]);
  // The list is complete as soon as the second sort begins, so its end has to be awaited before
  // anything is undone.
  await frame.waitForFunction(() => !(window as unknown as Page).editor.pasting.isAtWork);
  await frame.evaluate(() => {
    const { editor } = window as unknown as Page;
    editor.Undo();
    editor.Undo();
  });
  // The first undo starts from ascending rows and leads to descending ones, the second leads back
  // to the file's order. The two signs of the sorts themselves are cut off.
  const back = ['sign over 0', `back to ${last}`, `sign over ${last}`, 'back to 0'];
  await expect.poll(async () => (await told()).slice(2)).toEqual(back);
  expect(errors).toEqual([]);
});

test('all rows of a sheet come into view, by name, the scroll bar and the wheel', async () => {
  const { page, errors } = await browser.reopen('about:blank', { viewport: { width: 1280, height: 800 } });
  const frame = await pickFile(page, 'Many.xlsx', file);
  const shown = (): Promise<{ r1: number; r2: number }> =>
    frame.evaluate(() => {
      const { r1, r2 } = (window as unknown as Page).editor.view.panes()[0]!.cells;
      return { r1, r2 };
    });
  await frame.getByLabel('Cell', { exact: true }).fill('A1048576');
  await page.keyboard.press('Enter');
  // Rows count from zero here, so row 1,048,576, the last of a sheet, is 1,048,575.
  await expect.poll(async () => (await shown()).r2).toBe(1_048_575);
  await frame.evaluate(() => {
    const { scroller } = (window as unknown as Page).editor.view;
    scroller.scrollTop = (scroller.scrollHeight - scroller.clientHeight) / 2;
  });
  // Half of the 2 ** 20 rows of a sheet, or 524,288. The bar is rough at this scale, hence the
  // margin of 100 rows.
  const middle = 2 ** 19;
  await expect.poll(async () => Math.abs((await shown()).r1 - middle)).toBeLessThan(100);
  const before = await shown();
  // The wheel acts on what is under the mouse, so the mouse has to be over the cells.
  await page.mouse.move(600, 400);
  await page.mouse.wheel(0, 200);
  await expect.poll(async () => (await shown()).r1 - before.r1).toBeGreaterThan(5);
  // With rows of about 20 pixels, 200 pixels are some ten rows. The wheel must go by the height of
  // rows, however many of them a pixel of the bar stands for.
  expect((await shown()).r1 - before.r1).toBeLessThan(20);
  await page.keyboard.press('Control+Home');
  await expect.poll(async () => (await shown()).r1).toBe(0);
  expect(errors).toEqual([]);
});
