/*
 * Drives a real browser through filtering a sheet with a slicer and with a timeline. Both tests
 * open one workbook, built as text, that holds a table of four rows. They press places on the
 * drawn filter by its own millimetres, which pointOn turns into points of the window. The effect
 * is read from the sheet inside the frame, as hidden rows in one test and as totals of a pivot
 * table in the other.
 */
import type { Frame } from 'playwright-core';
import { expect, test } from 'vitest';
import { makeXlsx } from '#converter/xlsx/testing/makeXlsx.ts';
import type { kwe_spreadsheet_api } from '#pravik/cell/api/kwe_spreadsheet_api.ts';
import { useBrowser } from './browser.ts';
import { openOnPhone, type Point } from './phone.ts';
import { pickFile, saveByKey, textIn } from './pickedFile.ts';
import { useHost } from './viewer-host.ts';

// People filter with the buttons and bars that lie on a sheet.

const browser = useBrowser();
const host = useHost();

type Editor = { editor: kwe_spreadsheet_api };

const text = (value: string): string => `<c t="inlineStr"><is><t>${value}</t></is></c>`;
/**
 * Serial day numbers 31, 29 and 31 apart, the first days of January to April 2024, so each row has
 * a month of its own on the timeline.
 */
const days = [45292, 45323, 45352, 45383];
/**
 * Ann and Bob take turns, and the sums are 1, 2, 4 and 8. As powers of two, they give every choice
 * of rows a different total.
 */
const rows = days.map(
  (day, at) => `<row><c s="1"><v>${day}</v></c>${text(['Ann', 'Bob'][at % 2]!)}<c><v>${2 ** at}</v></c></row>`,
);
const columns = ['Day', 'Who', 'Sum'];
const file = makeXlsx({
  sheet: `<sheetData><row>${columns.map(text).join('')}</row>${rows.join('')}</sheetData><tableParts count="1"><tablePart r:id="t"/></tableParts>`,
  sheetLinks: [['t', 'table', '../tables/t.xml']],
  styles: '<cellXfs count="2"><xf/><xf numFmtId="14" applyNumberFormat="1"/></cellXfs>',
  parts: {
    'xl/tables/t.xml': `<table id="4" name="Sales" displayName="Sales" ref="A1:C5"><autoFilter ref="A1:C5"/><tableColumns count="3">${columns.map((name, at) => `<tableColumn id="${at + 1}" name="${name}"/>`).join('')}</tableColumns></table>`,
  },
});

/** A place of the one slicer or timeline, in millimetres from its corner, as a point of the window. */
const pointOn = async (frame: Frame, x: number, y: number): Promise<Point> => {
  // The frame's own place has to be added at the end, since the mouse counts from the corner of
  // the page while getBoundingClientRect inside the frame counts from the frame.
  const around = (await (await frame.frameElement()).boundingBox())!;
  const [left, top] = await frame.evaluate(
    ([across, down]) => {
      const { view } = (window as unknown as Editor).editor;
      const { x: from, y: start } = view.sheet!.Drawings[0]!.graphicObject!;
      const grid = view.grid.getBoundingClientRect();
      const origin = view.objectRender.originAt(from + across, start + down)!;
      // Pixels for one millimetre: at a zoom of 1, 10 mm become 10 * 96 / 25.4, about 37.8 pixels.
      const scale = (view.zoom * 96) / 25.4;
      return [
        grid.left + origin.left + (from + across) * scale,
        grid.top + origin.top + (start + down) * scale,
      ] as const;
    },
    [x, y] as const,
  );
  return [around.x + left, around.y + top];
};

test('a person puts a slicer beside a table, chooses with it, and finds it in the saved file', async () => {
  const { page, errors } = await browser.reopen('about:blank', { viewport: { width: 1280, height: 800 } });
  const frame = await pickFile(page, 'Sales.xlsx', file);
  // Rows count from 0 here, so 1 to 4 are the rows of data below the header.
  const hidden = (): Promise<boolean[]> =>
    frame.evaluate(() => [1, 2, 3, 4].map((row) => (window as unknown as Editor).editor.view.sheet!.getRowHidden(row)));
  await frame.locator('#insert').click();
  await frame.getByRole('button', { name: 'Slicer', exact: true }).first().click();
  await frame.getByText('Who', { exact: true }).click();
  await frame.getByRole('button', { name: 'OK', exact: true }).click();
  // A raw mouse click does not wait for what lies above its target, so the mask must be gone
  // first.
  await frame.locator('.modals-mask').waitFor({ state: 'hidden' });
  await page.mouse.click(...(await pointOn(frame, 10, 18)));
  // Bob was chosen, so the two rows of Ann are hidden.
  await expect.poll(hidden).toEqual([true, false, true, false]);
  // With the key held, a click adds.
  await page.keyboard.down('Control');
  await page.mouse.click(...(await pointOn(frame, 10, 11)));
  await page.keyboard.up('Control');
  await expect.poll(hidden).toEqual([false, false, false, false]);
  await page.keyboard.press('Control+z');
  await expect.poll(hidden).toEqual([true, false, true, false]);
  const saved = await saveByKey(page);
  // The cache must name the id 4 that the table has in the file, and Who as column 2, counted from
  // 1.
  expect(textIn(saved, 'xl/slicerCaches/slicerCache1.xml')).toMatch(
    /<x14:extLst><ext [^>]*><x15:tableSlicerCache tableId="4" column="2"\/>/,
  );
  expect(errors).toEqual([]);
});

test('a finger chooses months of a pivot table on its timeline', async () => {
  const { frame, fingers, errors } = await openOnPhone(browser, host, 'Sales.xlsx', file);
  await frame.evaluate(() => {
    const { editor } = window as unknown as Editor;
    editor.kwe_addPivotTable('Sales');
    // Fields count from 0: Who makes the rows and Sum the values, while the timeline below takes
    // Day.
    editor.kwe_changePivotTable({ rows: [1], values: [{ field: 2, name: '', way: 'sum', shownAs: 'normal' }] });
    editor.kwe_addTimelines([0]);
    editor.view.objectRender.leave();
  });
  const total = (): Promise<string> =>
    frame.evaluate(() => (window as unknown as Editor).editor.view.sheet!.getRange2('B6')!.getValue());
  expect(await total()).toBe('15');
  // The middle of a month that is 9.5 mm wide: month 1, February, lies at 1.8 + 1.5 * 9.5 = 16.05
  // mm.
  const month = (at: number): Promise<Point> => pointOn(frame, 1.8 + (at + 0.5) * 9.5, 26);
  await fingers.drag(await month(1), await month(2));
  await fingers.send('touchEnd');
  // February and March leave 2 + 4, one row for each person, so the total stays in B6. April alone
  // leaves only Bob, and the total of 8 moves up to B5.
  await expect.poll(total).toBe('6');
  await fingers.tap(await month(3));
  await expect
    .poll(() => frame.evaluate(() => (window as unknown as Editor).editor.view.sheet!.getRange2('B5')!.getValue()))
    .toBe('8');
  expect(errors).toEqual([]);
});
