/*
 * Builds pivot tables from a small made list and reads the result from the cells of the live
 * editor. The first test works with fingers on a phone: it drags fields into the rows, changes
 * their order and folds an item. The second works on a wide ribbon and compares the width of a
 * column before and after a refresh. Both reach into the editor's view through the window of its
 * frame, and poll, because the table is filled in some time after the gesture.
 */
import type { Frame, Locator } from 'playwright-core';
import { expect, test } from 'vitest';
import { makeXlsx } from '#converter/xlsx/testing/makeXlsx.ts';
import { useBrowser } from './browser.ts';
import { openOnPhone, type Point, wait } from './phone.ts';
import { openFile, useHost } from './viewer-host.ts';

// A person on a phone sums up a list, and puts the summary in order.

const browser = useBrowser();
const host = useHost();

const list = [
  ['Who', 'Where', 'Sum'],
  ['Ann', 'North', 1],
  ['Bob', 'South', 2],
  ['Cid', 'North', 4],
  ['Ann', 'South', 8],
];
/**
 * Numbers go in bare and texts as t="str", so that Sum can be added up. Values are not escaped: a
 * text with < or & would break the XML.
 */
const cell = (value: string | number, name: string): string =>
  typeof value === 'number' ? `<c r="${name}"><v>${value}</v></c>` : `<c r="${name}" t="str"><v>${value}</v></c>`;
/**
 * Names are made from the indexes: row 1 and column 2 give C2, the 1 of Ann. 'ABC' has room for
 * three columns, and a fourth would be named "undefined2".
 */
const sales = makeXlsx({
  sheet: list
    .map(
      (line, row) =>
        `<row r="${row + 1}">${line.map((value, at) => cell(value, `${'ABC'[at]}${row + 1}`)).join('')}</row>`,
    )
    .join(''),
});

/**
 * Just the parts of the editor's window that the tests touch. Ranges stay unknown where they are
 * only handed on from getRange2 to boxInView.
 */
interface Editor {
  editor: {
    view: {
      grid: HTMLElement;
      sheet: { getRange2(name: string): { getValue(): string; bbox: unknown } };
      boxInView(cells: unknown): { x: number; y: number; w: number; h: number };
    };
  };
}
/**
 * Row labels from A4 down, in one text. Five cells are read, so what lies lower goes unseen: with
 * Who before Where, Cid would stand in A9.
 */
const labels = (frame: Frame): Promise<string> =>
  frame.evaluate(() => {
    const { sheet } = (window as unknown as Editor).editor.view;
    return ['A4', 'A5', 'A6', 'A7', 'A8'].map((name) => sheet.getRange2(name).getValue()).join(' ');
  });
/** A place in a cell, as a share of its width. */
const placeOf = (frame: Frame, name: string, share: number): Promise<Point> =>
  frame.evaluate(
    ([own, part]) => {
      const { view } = (window as unknown as Editor).editor;
      // The point is counted from the corner of the frame, while fingers count from that of the
      // page. The two agree as long as the frame begins at the top left of the page.
      const { left, top } = view.grid.getBoundingClientRect();
      const { x, y, w, h } = view.boxInView(view.sheet.getRange2(own).bbox);
      return [left + x + w * part, top + y + h / 2] as const;
    },
    [name, share] as const,
  );
const middleOf = async (frame: Frame, text: string): Promise<Point> => {
  const { x, y, width, height } = (await frame.locator('.pivot-entries button', { hasText: text }).boundingBox())!;
  return [x + width / 2, y + height / 2];
};

test('fields and items go where a finger puts them', async () => {
  const { frame, fingers, errors } = await openOnPhone(browser, host, 'Sales.xlsx', sales);
  await frame.getByRole('button', { name: 'Home' }).click();
  await frame.locator('.menu-item:visible', { hasText: 'Insert' }).click();
  await frame.getByRole('button', { name: 'Pivot table' }).click();
  await frame.getByRole('button', { name: 'OK', exact: true }).click();
  // The finger rests for half a second and then gets to its goal in one move. Fingers.drag would
  // set off at once, without the long press.
  const drag = async (from: Point, to: Point): Promise<void> => {
    await fingers.send('touchStart', from);
    await wait(500);
    await fingers.send('touchMove', to);
    await fingers.send('touchEnd');
  };
  const field = (name: string): Locator => frame.locator('.pivot-fields label', { hasText: name });
  await frame.locator('[data-area=rows]').scrollIntoViewIfNeeded();
  const [list, rows] = [await field('Who').boundingBox(), await frame.locator('[data-area=rows]').boundingBox()];
  await drag([list!.x + 40, list!.y + 9], [rows!.x + 40, rows!.y + 9]);
  await expect.poll(() => labels(frame)).toContain('Ann');
  // A field comes behind the one on whose lower half it is put.
  const [[x, y], where] = [await middleOf(frame, 'Who'), await field('Where').boundingBox()];
  // y is the middle of the entry Who, so 6 pixels further down is its lower half, and Where lands
  // second: Ann with North and South, then Bob with South.
  await drag([where!.x + 40, where!.y + 9], [x, y + 6]);
  await field('Sum').click();
  await expect.poll(() => labels(frame)).toBe('Ann North South Bob South');
  await frame.locator('.pivot-entries button', { hasText: 'Where' }).scrollIntoViewIfNeeded();
  // Measured only after the scrolling, since these are places on the screen and older ones would
  // miss.
  const [from, to] = [await middleOf(frame, 'Who'), await middleOf(frame, 'Where')];
  await drag(from, to);
  await expect.poll(() => labels(frame)).toBe('North Ann Cid South Ann');
  await frame.getByRole('button', { name: 'Close' }).last().click();
  // The sign at the end of a label hides what is below it.
  await fingers.tap(await placeOf(frame, 'A4', 0.92));
  // With North folded, Ann and Cid below it are gone, and South moves up from A7 to A5. That lets
  // the total come into view in A8.
  await expect.poll(() => labels(frame)).toBe('North South Ann Bob Grand Total');
  expect(errors).toEqual([]);
});

test('columns get room for what a refresh brings, also on a sheet that nobody looks at', async () => {
  const { page } = await browser.reopen('about:blank');
  await host.open(page);
  const frame = await openFile(page, 'Sales.xlsx', sales);
  await frame.locator('#insert').click();
  await frame.getByRole('button', { name: 'Pivot table' }).first().click();
  await frame.getByRole('button', { name: 'OK', exact: true }).click();
  for (const name of ['Who', 'Sum']) await frame.locator('.pivot-fields label', { hasText: name }).click();
  await expect.poll(() => labels(frame)).toContain('Ann');
  // Rows and columns count from zero here, so this is B4, the first sum beside the labels.
  const widthOfValues = (): Promise<number> =>
    frame.evaluate(() => (window as unknown as Editor).editor.view.boxInView({ r1: 3, c1: 1, r2: 3, c2: 1 }).w);
  const before = await widthOfValues();
  // The sheet with the list is called like a tab of the ribbon.
  await frame.getByRole('tab', { name: 'Data' }).last().click();
  const cell = frame.getByRole('textbox', { name: 'Cell', exact: true });
  await cell.fill('C2');
  await cell.press('Enter');
  // This replaces the 1 of Ann in C2, so her sum needs far more digits than the 9 it had. The
  // sheet with the pivot table is out of sight until the refresh has been asked for.
  await page.keyboard.type('123456789012345');
  await page.keyboard.press('Enter');
  await frame.locator('#data').click();
  await frame.getByRole('button', { name: 'Refresh' }).click();
  await frame.getByRole('tab', { name: 'Sheet1' }).click();
  await expect.poll(widthOfValues).toBeGreaterThan(before);
});
