/*
 * Opens documents in a real browser through the viewer host, works their settings dialogs by
 * mouse, keys and taps, and then reads the outcome from the editor's own model instead of from the
 * screen. The tests share one browser and one host, and `dialogIn` gives them the same handles for
 * pages, fields, lists and the OK button. After confirming, a test polls the model, because the
 * change may arrive later than the click returns. The box and the number format are also taken
 * back with a single Control+Z, and a test ends by expecting that its page raised no errors.
 */
import type { Frame, Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { makeDocx } from '#converter/docx/testing/makeDocx.ts';
import { makePackage } from '#converter/package/testing/makePackage.ts';
import type { CShape } from '#pravik/common/shapes/objects/CShape.ts';
import type { kwe_docs_api } from '#pravik/word/api/kwe_docs_api.ts';
import { useBrowser } from './browser.ts';
import { placeOnPage } from './editors.ts';
import { floatingBox, spreadsheet } from './packages.ts';
import { openOnPhone } from './phone.ts';
import { openFile, useHost } from './viewer-host.ts';

// The dialogs with all settings of drawings, tables and numbers.

const browser = useBrowser();
const host = useHost();

/**
 * The cast that callbacks inside `evaluate` need: the page keeps its editor on `window`, which
 * TypeScript doesn't know.
 */
type Editor = { editor: kwe_docs_api };

/**
 * The text goes into the XML as it is, so it must not contain characters such as & or <.
 */
const cell = (text: string): string =>
  `<w:tc><w:tcPr><w:tcW w="2000" w:type="dxa"/></w:tcPr><w:p><w:r><w:t>${text}</w:t></w:r></w:p></w:tc>`;
const table = `<w:tbl><w:tblPr><w:tblW w="0" w:type="auto"/></w:tblPr><w:tblGrid><w:gridCol w="2000"/><w:gridCol w="2000"/></w:tblGrid><w:tr>${cell('one')}${cell('two')}</w:tr></w:tbl>`;
/**
 * Hides the global of this name in the module. A callback that runs inside the page would still
 * mean the page's own document by it.
 */
const document = (body: string): Uint8Array => makeDocx({ body });

/**
 * `errors` is the live list that the page's listeners push into, so it says something only when it
 * is checked at the end of a test.
 */
async function open(name: string, bytes: Uint8Array): Promise<{ page: Page; frame: Frame; errors: string[] }> {
  const { page, errors } = await browser.reopen('about:blank', { viewport: { width: 1280, height: 900 } });
  await host.open(page);
  return { page, frame: await openFile(page, name, bytes), errors };
}

/** The dialog that was opened last, as people use it. */
function dialogIn(frame: Frame) {
  // A locator is looked up anew whenever it is used. The handles can therefore be made before the
  // dialog is there, and they would follow a second dialog if one opened above it.
  const dialog = frame.locator('.advanced-settings-dlg').last();
  return {
    dialog,
    turnTo: (page: string) => dialog.locator('.btn-category', { hasText: page }).click(),
    fill: (name: string, text: string) => dialog.locator(`.${name} input`).fill(text),
    async choose(name: string, text: string): Promise<void> {
      await dialog.locator(`.${name} .dropdown-toggle`).click();
      // Text is matched as a part and without regard to case, so several entries may fit. The
      // first one in the list wins.
      await dialog.locator(`.${name} li`, { hasText: text }).first().click();
    },
    confirm: () => dialog.getByRole('button', { name: 'OK' }).click(),
  };
}

test('a box takes its size, place and margins from one dialog, as one step to undo', async () => {
  const { page, frame, errors } = await open(
    'Box.docx',
    document(`<w:p>${floatingBox(1, 30, 60, 40)}<w:r><w:t>text</w:t></w:r></w:p>`),
  );
  // Gives left, top, width and left inner margin as whole numbers, so that small remainders from
  // converting units don't matter.
  const look = (): Promise<number[]> =>
    frame.evaluate(() => {
      const { X, Y, GraphicObj } = (window as unknown as Editor).editor.logicDocument!.GetAllDrawingObjects()[0]!;
      const { extX, getBodyPr } = GraphicObj as unknown as CShape;
      // `getBodyPr` was taken off its object above and would lose its `this` without `call`.
      return [X, Y, extX, getBodyPr.call(GraphicObj).lIns ?? 0].map(Math.round);
    });
  const before = await look();
  await page.mouse.click(...(await placeOnPage(frame, 50, 70)), { button: 'right' });
  await frame.getByText('Advanced settings…').filter({ visible: true }).click();
  const { dialog, turnTo, fill, choose, confirm } = dialogIn(frame);
  // By keys, Enter turns to the page whose name has the focus.
  await dialog.locator(':focus').waitFor();
  await page.keyboard.press('Tab');
  await dialog.getByRole('tab', { name: 'Position' }).press('Enter');
  await dialog.getByRole('tab', { name: 'Position', selected: true }).waitFor();
  await turnTo('Size');
  await fill('width', '60 mm');
  await turnTo('Position');
  await choose('across-rule', 'Alignment');
  await choose('across-alignment', 'Left');
  await choose('across-area', 'Page');
  await turnTo('Text box');
  await fill('text-Left', '10 mm');
  await confirm();
  // Left is 0 by the alignment to the page, the width is 60 and the margin 10 as typed; the top
  // stays at 60, as nothing in the dialog touched it.
  await expect.poll(look).toEqual([0, 60, 60, 10]);
  // The edits came from three pages of the dialog, yet one undo must bring back all four numbers.
  await page.keyboard.press('Control+Z');
  await expect.poll(look).toEqual(before);
  expect(errors).toEqual([]);
});

test('on a phone the dialog of a table fills the screen, and a list leads to its pages', async () => {
  const { frame, fingers, errors } = await openOnPhone(browser, host, 'Table.docx', document(`${table}<w:p/>`));
  // The place is measured in the model, a little inside the table's corner, so that the tap falls
  // into the first cell.
  const place = await frame.evaluate(() => {
    const { Left, Top } = (window as unknown as Editor).editor.logicDocument!.Content[0]!.Get_PageBounds(0);
    return [Left + 5, Top + 3] as const;
  });
  await fingers.tap(await placeOnPage(frame, ...place));
  await frame.locator('.btn-object-settings').click();
  await frame.locator('.settings-form .link', { hasText: 'Advanced settings…' }).click();
  const { dialog, turnTo, choose, confirm } = dialogIn(frame);
  await dialog.waitFor();
  // Shares of the window instead of pixels keep this independent of the phone's size.
  const size = await dialog.evaluate((el) => [el.clientWidth / innerWidth, el.clientHeight / innerHeight]);
  expect(size).toEqual([1, 1]);
  await turnTo('Cell');
  await choose('cell-align', 'Bottom');
  // On a phone the names of the pages are on a list of their own, so the way to the next page
  // leads back there first.
  await dialog.locator('.page-back').click();
  await turnTo('Text wrapping');
  await dialog.getByText('around it').click();
  await confirm();
  const settings = (): Promise<unknown[]> =>
    frame.evaluate(() => {
      const { Floating, CellsVAlign } = (window as unknown as Editor).editor.kwe_getTableSettings(true)!;
      return [Floating, CellsVAlign];
    });
  await expect.poll(settings).toEqual([true, 2]);
  expect(errors).toEqual([]);
});

test('cells show numbers in a format that people put together', async () => {
  const { page, frame, errors } = await open('Costs.xlsx', makePackage(spreadsheet));
  await page.keyboard.press('Control+1');
  const { dialog, choose, confirm } = dialogIn(frame);
  await choose('category', 'Currency');
  await choose('symbols', 'CHF');
  await dialog.locator('.decimal .spinner-down').click();
  // One step down leaves one decimal, which the example shows before anything is confirmed.
  expect(await dialog.locator('.example').textContent()).toBe('CHF 40.0');
  await confirm();
  const format = (): Promise<string> =>
    frame.evaluate(
      () =>
        (window as unknown as { editor: { kwe_getCellInfo(): { xfs: { format: string } } } }).editor.kwe_getCellInfo()
          .xfs.format,
    );
  // In the format, [$CHF] is the symbol, the backslash makes the blank a literal one, and #,##0.0
  // groups thousands and keeps one decimal: 40 is shown as CHF 40.0.
  await expect.poll(format).toBe('[$CHF]\\ #,##0.0');
  await page.keyboard.press('Control+Z');
  await expect.poll(format).toBe('General');
  expect(errors).toEqual([]);
});
