/*
 * Opens small workbooks in a browser, works on them with keys, mouse and taps, and compares what
 * the cells and the line above the sheet then hold. `open` prepares the page for a device, picks a
 * workbook into it and wraps page and frame in a `Sheet`, which turns names of cells into points
 * to click. Input goes through the page, while contents are read from the editor's own objects
 * inside the frame. Steps within a test build on one another, as the cursor, the cells and the
 * undo history carry over.
 */
import type { BrowserContextOptions, Frame, Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { makePackage } from '#converter/package/testing/makePackage.ts';
import { makeXlsx } from '#converter/xlsx/testing/makeXlsx.ts';
import { holdBack, useBrowser } from './browser.ts';
import { hearNotices } from './editors.ts';
import { pickFile } from './pickedFile.ts';

// Formulas as people type them: with the keys, the mouse and fingers, and with what helps them.

const browser = useBrowser();

const sheets = 'xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main"';
/**
 * The cells carry no references, so they take their places in order: A1 is 3, B1 is 4, A2 is 5 and
 * B2 is 6. Most results expected below are worked out from these four.
 */
const numbers =
  '<sheetData><row><c><v>3</v></c><c><v>4</v></c></row><row><c><v>5</v></c><c><v>6</v></c></row></sheetData>';
/**
 * Both sheets hold the same numbers. The second name has a space, so formulas must put it in
 * quotes.
 */
const file = makePackage({
  'xl/workbook.xml': {
    text: `<workbook ${sheets}><sheets><sheet name="One" sheetId="1" r:id="one"/><sheet name="The other" sheetId="2" r:id="two"/></sheets></workbook>`,
    links: { one: ['worksheet', 'xl/one.xml'], two: ['worksheet', 'xl/two.xml'] },
  },
  'xl/one.xml': { text: `<worksheet ${sheets}>${numbers}</worksheet>` },
  'xl/two.xml': { text: `<worksheet ${sheets}>${numbers}</worksheet>` },
});

/** The same with a function of its own, whose cell came with another value. */
const script = `(function () {
  /**
   * @customfunction
   * @param {number} amount
   * @param {number} [share=0.5]
   */
  async function addShare(amount, share) {
    const isOpen = await fetch(location.href).then(() => true, () => false);
    return isOpen ? 'open' : amount * (1 + share);
  }
  Api.AddCustomFunction(addShare);
})();`;
const relation = (id: string, type: string, target: string): string =>
  `<Relationship Id="${id}" Type="${type}" Target="${target}"/>`;
const text = (value: string): Uint8Array => new TextEncoder().encode(value);
/**
 * B1 comes with 77, which the function can't give: 4 * (1 + 0.5) is 6. So the value tells whether
 * the function has run. The relationships are written out here because the macros need one of
 * their own type beside the sheet's.
 */
const fileWithFunctions = makePackage(
  {
    'xl/workbook.xml': {
      text: `<workbook ${sheets}><sheets><sheet name="One" sheetId="1" r:id="one"/></sheets></workbook>`,
    },
    'xl/one.xml': {
      text: `<worksheet ${sheets}><sheetData><row><c><v>4</v></c><c><f>ADDSHARE(A1)</f><v>77</v></c></row></sheetData></worksheet>`,
    },
  },
  {
    'xl/macros.json': text(JSON.stringify({ customFunctions: { macrosArray: [{ name: 'share', value: script }] } })),
    'xl/_rels/workbook.xml.rels': text(
      `<Relationships xmlns="http://schemas.openxmlformats.org/package/2006/relationships">${[
        relation('one', 'http://schemas.openxmlformats.org/officeDocument/2006/relationships/worksheet', '/xl/one.xml'),
        relation('own', 'urn:pravik:relationships/editorMacros', '/xl/macros.json'),
      ].join('')}</Relationships>`,
    ),
  },
);

/**
 * The part of the editor's global that the tests use inside the frame. `window` is cast to it, so
 * the compiler doesn't notice when the editor's own names change.
 */
interface Editor {
  editor: {
    kwe_setSheetView(settings: { isRightToLeft: boolean }): void;
    view: {
      grid: HTMLElement;
      /**
       * The box counts from the corner of the grid, not of the frame; `at` adds the difference.
       */
      boxInView(range: object): { x: number; y: number; w: number; h: number };
      sheet: {
        getName(): string;
        getRange2(name: string): { bbox: object; getValue(): string; getValueForEdit(): string };
      };
    };
  };
}

class Sheet {
  constructor(
    readonly page: Page,
    readonly frame: Frame,
  ) {}

  /**
   * Gives the box of a cell in the coordinates of the page, which its mouse and touchscreen
   * expect. Three offsets add up: a box at 50 in a grid at 20 in a frame at 100 begins at 170.
   */
  async at(name: string): Promise<{ x: number; y: number; w: number; h: number }> {
    const inner = await this.frame.evaluate((cell) => {
      const { view } = (window as unknown as Editor).editor;
      const { left, top } = view.grid.getBoundingClientRect();
      const { x, y, w, h } = view.boxInView(view.sheet.getRange2(cell).bbox);
      return { x: left + x, y: top + y, w, h };
    }, name);
    // `boundingBox` gives null for an element that isn't visible, so the frame has to be in sight.
    const outer = (await (await this.frame.frameElement()).boundingBox())!;
    return { ...inner, x: outer.x + inner.x, y: outer.y + inner.y };
  }
  /**
   * Aims at the middle of the cell, away from its edges and from the corner by which a reference
   * is dragged.
   */
  async click(name: string): Promise<void> {
    const { x, y, w, h } = await this.at(name);
    await this.page.mouse.click(x + w / 2, y + h / 2);
  }
  async clickWith(key: string, name: string): Promise<void> {
    await this.page.keyboard.down(key);
    await this.click(name);
    await this.page.keyboard.up(key);
  }
  /**
   * Playwright taps only where the device was opened with `hasTouch`.
   */
  async tap(name: string): Promise<void> {
    const { x, y, w, h } = await this.at(name);
    await this.page.touchscreen.tap(x + w / 2, y + h / 2);
  }
  /**
   * Starts from a point rather than a cell, so that a test can take hold of a corner or of the
   * inside. The steps make the mouse pass places in between, as a hand does.
   */
  async drag(from: { x: number; y: number }, to: string): Promise<void> {
    const { x, y, w, h } = await this.at(to);
    await this.page.mouse.move(from.x, from.y);
    await this.page.mouse.down();
    await this.page.mouse.move(x + w / 2, y + h / 2, { steps: 3 });
    await this.page.mouse.up();
  }
  /**
   * The keys go to whatever has the focus, be it a cell, the line above the sheet or a dialog.
   */
  type(text: string): Promise<void> {
    return this.page.keyboard.type(text);
  }
  press(key: string): Promise<void> {
    return this.page.keyboard.press(key);
  }
  /** What stands in the line above the sheet. */
  line(): Promise<string> {
    return this.frame.getByLabel('Cell value').first().inputValue();
  }
  /**
   * Reads at once, without waiting. Where a result comes later, as after a paste or a function of
   * the workbook, the tests poll this. A plain entry gives the same text twice.
   */
  cell(name: string): Promise<[formula: string, value: string]> {
    return this.frame.evaluate((cell) => {
      const range = (window as unknown as Editor).editor.view.sheet.getRange2(cell);
      return [range.getValueForEdit(), range.getValue()];
    }, name);
  }
}

/**
 * Starts from a blank page, so that no workbook of an earlier test is left in it. `errors` goes on
 * filling while the test runs, which is why it is compared at the end.
 */
async function open(device: BrowserContextOptions, content = file): Promise<{ sheet: Sheet; errors: string[] }> {
  const { page, errors } = await browser.reopen('about:blank', device);
  const frame = await pickFile(page, 'Numbers.xlsx', content);
  return { sheet: new Sheet(page, frame), errors };
}

test('a formula is typed with a list of functions, and with cells of two sheets', async () => {
  const { sheet, errors } = await open({ viewport: { width: 1280, height: 800 } });
  const { frame } = sheet;
  await sheet.click('D1');
  await sheet.type('=sumpr');
  // Tab takes the function from the list, so the list has to be there first.
  await frame.getByRole('option', { name: /^SUMPRODUCT/ }).waitFor();
  await sheet.press('Tab');
  await sheet.click('A1');
  // F4 fixes the reference just clicked. The formula is still being typed, hence no closing
  // parenthesis yet.
  await sheet.press('F4');
  expect(await sheet.line()).toBe('=SUMPRODUCT($A$1');
  // The bottom right corner of A1 is the handle that stretches the reference down to A2.
  const { x, y, w, h } = await sheet.at('A1');
  await sheet.drag({ x: x + w, y: y + h }, 'A2');
  await sheet.type(',');
  // The comma has moved the help on to the second argument.
  expect(await frame.locator('.formula-help b').textContent()).toBe('[array2]');
  // Going to another sheet must leave the formula open, and the cells clicked there get the name
  // of that sheet.
  await frame.getByRole('tab', { name: 'The other' }).click();
  await sheet.click('B1');
  await sheet.press('Shift+ArrowDown');
  expect(await sheet.line()).toMatch(/,'The other'!B1:B2$/);
  // Escape drops the whole entry and leaves D1 empty for the next one.
  await sheet.press('Escape');
  expect(await sheet.line()).toBe('');
  await sheet.type('=A1*');
  await frame.getByRole('tab', { name: 'The other' }).click();
  await sheet.click('B2');
  await sheet.press('Enter');
  // 3 from this sheet times 6 from the other. Enter has also led back to the sheet where the
  // formula began.
  expect(await sheet.cell('D1')).toEqual(["=A1*'The other'!B2", '18']);
  // The line above the sheet has gone on to the next cell.
  expect(await sheet.line()).toBe('');
  await sheet.click('E1');
  await sheet.type('=SUM(');
  await sheet.click('A1');
  // Shift on a tab spans the sheets from the first to this one, so A1 counts on both: 3 + 3 is 6.
  // Enter adds the missing parenthesis.
  await frame.getByRole('tab', { name: 'The other' }).click({ modifiers: ['Shift'] });
  await sheet.press('Enter');
  expect(await sheet.cell('E1')).toEqual(["=SUM('One:The other'!A1)", '6']);
  await sheet.click('D2');
  await sheet.type('-A2*2');
  // Control+Enter keeps the cursor in D2, so the line still shows the formula, with the equals
  // sign that the minus brought along.
  await sheet.press('Control+Enter');
  expect(await sheet.line()).toBe('=-A2*2');
  // Nothing is being typed now, so Enter just moves down to D3, where the next entry goes.
  await sheet.press('Enter');
  expect(await sheet.cell('D2')).toEqual(['=-A2*2', '-10']);
  // In a cell of percentages a number is one.
  await sheet.type('19%');
  // The first Enter puts 19% into D3, ArrowUp returns there, and the 7 replaces it. D3 shows
  // percentages by then, so the 7 becomes 7% rather than 700%.
  for (const key of ['Enter', 'ArrowUp', '7', 'Enter']) await sheet.press(key);
  expect(await sheet.cell('D3')).toEqual(['7%', '7%']);
  // A formula may know a name before it is given.
  await sheet.type('=Rate+1');
  await sheet.press('Enter');
  await sheet.click('A1');
  // The box for the cell's name gives A1 the name Rate. D4, entered before that, must then follow:
  // 3 + 1 is 4.
  await frame.getByLabel('Cell', { exact: true }).fill('Rate');
  await sheet.press('Enter');
  expect(await sheet.cell('D4')).toEqual(['=Rate+1', '4']);
  expect(errors).toEqual([]);
});

test.each([
  ['types', ['ArrowDown', '7', 'Tab', '8', 'Enter', '9', 'Enter'], '8'],
  ['pastes', ['Shift+ArrowRight', 'Control+C', 'ArrowDown', 'Control+V', 'ArrowDown', 'Control+V'], '6'],
])(
  'who %s numbers below a list hears once of totals on another sheet that leave them out',
  async (_does, keys, last) => {
    // The totals stand on a sheet that is out of sight and end at row 2, while the keys fill rows
    // 3 and 4 of the list.
    const { sheet, errors } = await open(
      { viewport: { width: 1280, height: 800 } },
      makePackage({
        'xl/workbook.xml': {
          text: `<workbook ${sheets}><sheets><sheet name="List" sheetId="1" r:id="one"/><sheet name="Sum" sheetId="2" r:id="two"/></sheets></workbook>`,
          links: { one: ['worksheet', 'xl/one.xml'], two: ['worksheet', 'xl/two.xml'] },
        },
        'xl/one.xml': { text: `<worksheet ${sheets}>${numbers}</worksheet>` },
        'xl/two.xml': {
          text: `<worksheet ${sheets}><sheetData><row><c><f>SUM(List!A1:A2)</f><v>8</v></c><c><f>SUM(List!B1:B2)</f><v>10</v></c></row></sheetData></worksheet>`,
        },
      }),
    );
    // Listening has to begin before the keys, or an early notice would be missed.
    const told = await hearNotices(sheet.frame);
    await sheet.click('A2');
    // Tab and then Enter lead from B3 back to column A, so the 9 lands in A4. In the other case
    // A2:B2 is copied into rows 3 and 4, so B3 gets the 6 of B2.
    for (const key of keys) await sheet.press(key);
    // One notice names both totals, although numbers went into two rows.
    await expect.poll(told).toEqual([expect.stringContaining('Sum!A1, Sum!B1')]);
    await expect.poll(() => sheet.cell('B3')).toEqual([last, last]);
    expect(errors).toEqual([]);
  },
);

test('a sign begins a formula, and keys lead to all of the cells that it is to name', async () => {
  const { sheet, errors } = await open({ viewport: { width: 1280, height: 800 } });
  // Clicks the cell, takes the steps in order, confirms with Enter and returns what the cell then
  // holds for editing.
  const enter = async (place: string, ...steps: (() => Promise<void>)[]): Promise<string> => {
    await sheet.click(place);
    for (const step of steps) await step();
    await sheet.press('Enter');
    return (await sheet.cell(place))[0]!;
  };
  // These return functions instead of acting at once, as `enter` has to click the cell before the
  // first step.
  const type = (text: string) => () => sheet.type(text);
  const press = (key: string) => () => sheet.press(key);
  const click = (place: string) => () => sheet.click(place);
  // After a sign, a click names a cell as it does after an equals sign.
  expect(await enter('D1', type('+'), click('A2'), type('*2'))).toBe('=+A2*2');
  expect(await enter('D2', type('+5+3'))).toBe('=+5+3');
  // More than one dash between digits makes this a telephone number here, not a subtraction.
  expect(await enter('D3', type('+49-171-234567'))).toBe('+49-171-234567');
  // An arrow after a lone sign names no cell: the sign stays as text.
  expect(await enter('D4', type('-'), press('ArrowDown'))).toBe('-');
  expect(await enter('D6', type('=SUM('), click('A1'), () => sheet.clickWith('Shift', 'B2'))).toBe('=SUM(A1:B2)');
  // The cursor of the other sheet is in A1, so one step down names A2, and Shift stretches that to
  // A3.
  const other = [press('Control+PageDown'), press('ArrowDown'), press('Shift+ArrowDown')];
  expect(await enter('D7', type('=ROWS('), ...other)).toBe("=ROWS('The other'!A2:A3)");
  // Arrows lead to where they point.
  await sheet.frame.evaluate(() => (window as unknown as Editor).editor.kwe_setSheetView({ isRightToLeft: true }));
  // From right to left, column C lies to the right of D. ArrowRight therefore names C8, and Shift
  // adds B8.
  const toStart = [press('ArrowRight'), press('Shift+ArrowRight')];
  expect(await enter('D8', type('=SUM('), ...toStart)).toBe('=SUM(B8:C8)');
  await sheet.click('D9');
  // ArrowLeft ends the entry of the 7 and moves to E9, which lies to the left of D9 in this view.
  for (const key of ['7', 'ArrowLeft', '8', 'Enter']) await sheet.press(key);
  expect([await sheet.cell('D9'), await sheet.cell('E9')].flat()).toEqual(['7', '7', '8', '8']);
  expect(errors).toEqual([]);
});

test('cells for texts go on counting numbers, and a total lets an entry go that is put below it', async () => {
  // The second format is number 49, the one for text, and `s="1"` in the rows picks it, as formats
  // count from 0.
  const styles = `<styleSheet ${sheets}><fonts><font/></fonts><fills><fill/></fills><borders><border/></borders><cellXfs><xf/><xf numFmtId="49" applyNumberFormat="1"/></cellXfs></styleSheet>`;
  const rows = ['<c s="1"><v>3</v></c>', '<c s="1"><v>4</v></c>', '<c s="1"/>'].map((one) => `<row>${one}</row>`);
  const content = makePackage({
    'xl/workbook.xml': {
      text: `<workbook ${sheets}><sheets><sheet name="One" sheetId="1" r:id="one"/></sheets></workbook>`,
      links: { one: ['worksheet', 'xl/one.xml'], styles: ['styles', 'xl/styles.xml'] },
    },
    'xl/one.xml': { text: `<worksheet ${sheets}><sheetData>${rows.join('')}</sheetData></worksheet>` },
    'xl/styles.xml': { text: styles },
  });
  const { sheet, errors } = await open({ viewport: { width: 1280, height: 800 } }, content);
  await sheet.click('A1');
  // Typed over a number, the 5 stays a number although the cell is one for text. The sum of 9
  // below, 5 + 4, proves it.
  await sheet.type('5');
  await sheet.press('Enter');
  await sheet.click('A3');
  await sheet.press('Alt+=');
  await sheet.press('Enter');
  await expect.poll(() => sheet.cell('A3')).toEqual(['=SUM(A1:A2)', '9']);
  // A number cut from the range and put below the total must not pull the range along over the
  // total itself. The range shrinks to A1, and one undo brings back both the cell and the range.
  await sheet.click('A2');
  await sheet.press('Control+X');
  await sheet.click('A5');
  await sheet.press('Control+V');
  await expect.poll(() => sheet.cell('A3')).toEqual(['=SUM(A1)', '5']);
  await sheet.press('Control+Z');
  await expect.poll(() => sheet.cell('A3')).toEqual(['=SUM(A1:A2)', '9']);
  // New entries stay texts there.
  await sheet.click('A2');
  // Emptied first, the cell has no number left to go on from, so the 4 becomes text and the notice
  // appears.
  await sheet.press('Delete');
  await sheet.type('4');
  await sheet.press('Enter');
  await sheet.frame.getByText('totals don’t count this number').waitFor();
  expect(errors).toEqual([]);
});

test('several cells get one formula, a sum finds its numbers, and a dialog asks for arguments', async () => {
  const { sheet, errors } = await open({ viewport: { width: 1280, height: 800 } });
  const { frame } = sheet;
  // Nine pixels in from the edge is inside the cell, so the drag selects D1:D2.
  const from = await sheet.at('D1');
  await sheet.drag({ x: from.x + 9, y: from.y + 9 }, 'D2');
  await sheet.type('=A1:A2*B1:B2');
  await sheet.press('Control+Shift+Enter');
  // D1 gets 3 * 4 and D2 gets 5 * 6. Both cells belong to one formula, so a single undo empties
  // both.
  expect([await sheet.line(), (await sheet.cell('D2'))[1]]).toEqual(['{=A1:A2*B1:B2}', '30']);
  await sheet.press('Control+Z');
  expect([await sheet.cell('D1'), await sheet.cell('D2')]).toEqual([
    ['', ''],
    ['', ''],
  ]);
  await sheet.click('A3');
  await sheet.press('Alt+=');
  await sheet.press('Enter');
  expect(await sheet.cell('A3')).toEqual(['=SUM(A1:A2)', '8']);
  await sheet.click('B3');
  // Who knows the dialog types before it is there.
  const release = await holdBack(sheet.page, '**/FunctionDialog-*.js');
  await sheet.press('Shift+F3');
  await sheet.type('counting');
  // One Backspace for each of the two letters: "counting" becomes "counti", and the f makes it
  // "countif".
  for (const _ of 'ng') await sheet.press('Backspace');
  await sheet.type('f');
  // The dialog's script may load only now, so the keys above had to be kept and handed over in
  // their order.
  release();
  const search = frame.getByRole('textbox', { name: 'Search for a function' });
  await expect.poll(() => search.inputValue()).toBe('countif');
  await sheet.press('Enter');
  // With the dialog open, dragging over cells fills in its first argument.
  await sheet.drag(await sheet.at('A1').then(({ x, y }) => ({ x: x + 9, y: y + 9 })), 'B2');
  await sheet.press('Tab');
  // The condition is typed without quotes, and the dialog adds them. Of 3, 4, 5 and 6 two are
  // above 4.
  await sheet.type('>4');
  await expect.poll(() => frame.locator('.function-result b').textContent()).toBe('2');
  await sheet.press('Enter');
  await expect.poll(() => sheet.cell('B3')).toEqual(['=COUNTIF(A1:B2, ">4")', '2']);
  // A formula that uses its own result is found out while somebody types the next cell.
  const told = await hearNotices(frame);
  await sheet.click('D5');
  await sheet.type('=D5');
  await sheet.press('Enter');
  await expect.poll(told).toEqual([expect.stringContaining('own results')]);
  // Typed into D6 once the notice is there, which must not take the keys away from the sheet.
  await sheet.type('Total');
  await sheet.press('Enter');
  expect((await sheet.cell('D6'))[1]).toBe('Total');
  expect(errors).toEqual([]);
});

test('people hear which cells do not follow what they type, as their functions are unknown', async () => {
  const row = '<row r="1"><c r="A1"><v>1</v></c><c r="B1"><f>MYTAX(A1)</f><v>7</v></c></row>';
  const { sheet, errors } = await open({ viewport: { width: 1280, height: 800 } }, makeXlsx({ sheet: row }));
  const told = await hearNotices(sheet.frame);
  await sheet.click('A1');
  // The 2 goes into A1, on which B1 rests, and the 3 into A2. B1 keeps its 7, as nothing can work
  // it out anew.
  for (const entry of ['2', '3']) {
    await sheet.type(entry);
    await sheet.press('Enter');
  }
  await expect.poll(told).toEqual([expect.stringContaining('keep the values that they had')]);
  expect([(await sheet.cell('B1'))[1], (await sheet.cell('A2'))[1], errors]).toEqual(['7', '3', []]);
});

test('a total in sight takes in new rows without a word, and an undo takes back that alone', async () => {
  const { sheet, errors } = await open({ viewport: { width: 1280, height: 800 } });
  const told = await hearNotices(sheet.frame);
  // Enter moves down, so several entries fill the cells from `place` downwards.
  const enter = async (place: string, ...entries: string[]): Promise<void> => {
    await sheet.click(place);
    for (const entry of entries) {
      await sheet.type(entry);
      await sheet.press('Enter');
    }
  };
  await enter('A6', '=SUM(A1:A2)');
  await enter('A3', '1', '2');
  expect((await sheet.cell('A6'))[0]).toBe('=SUM(A1:A4)');
  // The wider range is a step of its own: undoing it leaves the 2 in A4, and the total is 3 + 5 +
  // 1 again.
  await sheet.press('Control+Z');
  expect([await sheet.cell('A4'), await sheet.cell('A6')]).toEqual([
    ['2', '2'],
    ['=SUM(A1:A3)', '9'],
  ]);
  // A number that comes from elsewhere counts, too.
  await sheet.press('Control+Z');
  await sheet.click('B2');
  await sheet.press('Control+X');
  await sheet.click('A4');
  await sheet.press('Control+V');
  // The 6 from B2 now stands in A4: 3 + 5 + 1 + 6 is 15.
  await expect.poll(() => sheet.cell('A6')).toEqual(['=SUM(A1:A4)', '15']);
  expect([await told(), errors]).toEqual([[], []]);
});

test('fingers name cells, and fix them', async () => {
  const device = { viewport: { width: 390, height: 760 }, hasTouch: true, isMobile: true };
  const { sheet, errors } = await open(device);
  for (let tap = 0; tap < 2; tap++) await sheet.tap('D2');
  await sheet.type('=MAX(');
  await sheet.tap('B2');
  // The button of the help does for fingers what F4 does for keys.
  await sheet.frame.locator('.formula-help button').tap();
  expect(await sheet.line()).toBe('=MAX($B$2');
  await sheet.press('Enter');
  expect(await sheet.cell('D2')).toEqual(['=MAX($B$2)', '6']);
  expect(errors).toEqual([]);
});

test('functions that came with a workbook run once somebody allows them, and reach nothing', async () => {
  const { sheet, errors } = await open({ viewport: { width: 1280, height: 800 } }, fileWithFunctions);
  const allow = sheet.frame.getByRole('button', { name: 'Allow' });
  await allow.waitFor();
  // Until somebody allows the function, the cell shows the value that the file brought.
  expect(await sheet.cell('B1')).toEqual(['=ADDSHARE(A1)', '77']);
  await allow.click();
  // The function gives "open" if its request gets through, so the 6 shows both that it ran and
  // that it reached nothing.
  await expect.poll(() => sheet.cell('B1')).toEqual(['=ADDSHARE(A1)', '6']);
  await sheet.click('A1');
  await sheet.type('10');
  await sheet.press('Enter');
  await expect.poll(() => sheet.cell('B1')).toEqual(['=ADDSHARE(A1)', '15']);
  // Given several values where it takes one, it answers for each.
  await sheet.click('D1');
  await sheet.type('=SUM(ADDSHARE({2,4,6}))');
  await sheet.press('Enter');
  // 3, 6 and 9 add up to 18; a function called for the first value alone would give 3.
  await expect.poll(() => sheet.cell('D1')).toEqual(['=SUM(ADDSHARE({2,4,6}))', '18']);
  expect(errors).toEqual([]);
});
