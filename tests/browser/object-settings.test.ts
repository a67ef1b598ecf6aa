/*
 * Selects boxes, table cells and signature lines in small documents and works the settings that
 * the right menu shows for them, on a wide page and on a phone. Clicks are aimed with placeOnPage,
 * which turns a place on the document's page into one on the screen. Results are mostly read from
 * the editor's own model inside the frame and polled, since panels load late and changes arrive
 * after the click. Some tests open the document again to see what has been kept.
 */
import type { Frame, Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { makeDocx } from '#converter/docx/testing/makeDocx.ts';
import type { kwe_docs_api } from '#pravik/word/api/kwe_docs_api.ts';
import { useBrowser } from './browser.ts';
import { placeOnPage, tellEditor } from './editors.ts';
import { floatingBox } from './packages.ts';
import { openOnPhone, type Phone, wait } from './phone.ts';
import { openAgain, openFile, useHost } from './viewer-host.ts';

// The settings of selected drawings: beside the document, and on a phone below it.

const browser = useBrowser();
const host = useHost();

/**
 * The frame's window is cast to this within evaluate to reach the editor.
 */
type Editor = { editor: kwe_docs_api };

/**
 * All drawings hang on one paragraph, with a word of text after them.
 */
const boxes = (...drawings: string[]): Uint8Array =>
  makeDocx({ body: `<w:p>${drawings.join('')}<w:r><w:t>text</w:t></w:r></w:p>` });
/**
 * Line widths are in EMU, 12,700 to the point: the default is one point, and 38,100 makes three.
 */
const box = (id: number, x: number, y: number, line = 12_700): string => floatingBox(id, x, y, 40, line);

/**
 * For the wide page only; the phone test has openOnPhone instead.
 */
async function open(name: string, bytes: Uint8Array): Promise<{ page: Page; frame: Frame; errors: string[] }> {
  const { page, errors } = await browser.reopen('about:blank', { viewport: { width: 1280, height: 900 } });
  await host.open(page);
  return { page, frame: await openFile(page, name, bytes), errors };
}

/** The line's width in points and its colour, and the kind of the fill with the places of its stops. */
const looks = (frame: Frame): Promise<unknown[]> =>
  frame.evaluate(() =>
    (window as unknown as Editor).editor.logicDocument!.GetAllDrawingObjects().map(({ GraphicObj }) => {
      const { pen, brush } = GraphicObj!;
      const { R, G, B } = (pen!.Fill!.fill as unknown as { color: { RGBA: Record<'R' | 'G' | 'B', number> } }).color
        .RGBA;
      // A plain fill has no stops, which makes the last entry of a box an empty text.
      const { colors = [] } = brush!.fill as unknown as { colors?: { pos: number }[] };
      // Stops are kept in thousandths of a percent, so 0 and 100,000 read "0,100"; a line of
      // 38,100 reads 3.
      return [pen!.w! / 12_700, [R, G, B].join(), colors.map(({ pos }) => Math.round(pos / 1000)).join()];
    }),
  );

/**
 * The text is matched as a part of an entry and regardless of case, so it has to fit one entry of
 * the list only.
 */
async function choose(frame: Frame, field: string, text: string): Promise<void> {
  await frame.locator(`.${field} .dropdown-toggle`).click();
  await frame.locator(`.${field} li`, { hasText: text }).click();
}

test('the settings of a shape are reached without a mouse, and the document gets its keys back', async () => {
  const { page, frame, errors } = await open('Box.docx', boxes(box(1, 30, 60)));
  await page.mouse.click(...(await placeOnPage(frame, 50, 70)));
  // The button is enabled only once the click has selected the box.
  await frame.locator('#right-menu [aria-label="Shape"]:enabled').waitFor();
  type Launch = { Common: { Controllers: { LaunchController: { isScriptLoaded(): boolean } } } };
  // Scripts that load after the document have to be there before the keys are tried.
  await frame.waitForFunction(() => (window as unknown as Launch).Common.Controllers.LaunchController.isScriptLoaded());
  const focused = () => frame.evaluate(() => document.activeElement?.getAttribute('aria-label'));
  const walkTo = async (name: string) => {
    // The focus is looked at before each key, so nothing is pressed when it is there already.
    // After 60 steps the walk gives up without a word, and the check that follows fails.
    for (let left = 60; left > 0 && (await focused()) !== name; left--) await page.keyboard.press('Tab');
  };
  await page.keyboard.press('F6');
  await walkTo('Shape');
  await page.keyboard.press('Enter');
  // The panel comes a moment later.
  await frame.locator('.line-width input').waitFor();
  // The opened panel takes the focus to its first control, and the walk to the width goes on from
  // there.
  await expect.poll(focused).toBe('Close');
  await walkTo('Width');
  // The arrow opens the list of widths and puts the focus on an entry, which Enter then takes.
  await page.keyboard.press('ArrowDown');
  await frame.locator('.line-width .open a:focus').waitFor();
  await page.keyboard.press('Enter');
  // This is the element that receives what is typed into the document.
  await expect.poll(() => frame.evaluate(() => document.activeElement?.id)).toBe('area_id');
  expect(errors).toEqual([]);
});

test('boxes with different lines take a colour and a gradient, and a drag is one step to undo', async () => {
  const { page, frame, errors } = await open('Boxes.docx', boxes(box(1, 30, 60), box(2, 100, 60, 38_100)));
  await page.mouse.click(...(await placeOnPage(frame, 50, 70)));
  // With Control held, the second click adds to the selection instead of replacing it.
  await page.keyboard.down('Control');
  await page.mouse.click(...(await placeOnPage(frame, 120, 70)));
  await page.keyboard.up('Control');
  await frame.locator('#right-menu [aria-label="Shape"]').click();
  const width = frame.locator('.line-width input');
  await width.waitFor();
  // Lines of one and of three points have no width in common, so the field stays empty.
  expect(await width.inputValue()).toBe('');
  await frame.locator('.line-color .dropdown-toggle').click();
  await frame.locator('.color-FF0000').click();
  // The colour goes to both boxes, and each keeps its own width.
  await expect
    .poll(() => looks(frame))
    .toEqual([
      [1, '255,0,0', ''],
      [3, '255,0,0', ''],
    ]);
  await choose(frame, 'fill-type', 'Gradient');
  // A new gradient has one stop at either end. This is also the state to which a single undo has
  // to return.
  const before = [
    [1, '255,0,0', '0,100'],
    [3, '255,0,0', '0,100'],
  ];
  await expect.poll(() => looks(frame)).toEqual(before);
  const stop = (await frame.locator('.gradient-stops .thumb').first().boundingBox())!;
  const [x, y] = [stop.x + stop.width / 2, stop.y + stop.height / 2];
  await page.mouse.move(x, y);
  await page.mouse.down();
  // Twelve moves of 8 pixels, with pauses, give the editor time to apply changes on the way. A
  // single move could not show whether they become one step.
  for (let step = 1; step <= 12; step++) {
    await page.mouse.move(x + 8 * step, y);
    await wait(20);
  }
  // The boxes follow before the button is let go.
  await expect.poll(() => looks(frame)).not.toEqual(before);
  await page.mouse.up();
  const after = await looks(frame);
  // If the moves had been recorded one by one, this would take back the last of them only.
  await page.keyboard.press('Control+Z');
  expect(await looks(frame)).toEqual(before);
  await page.keyboard.press('Control+Y');
  expect(await looks(frame)).toEqual(after);

  // The look has to be the same when the document is opened once more, not just in the running
  // editor.
  expect(await looks(await openAgain(page, 'Boxes.docx'))).toEqual(after);
  expect(errors).toEqual([]);
});

test('the settings of a table are those of the selected cells', async () => {
  // Widths are in twentieths of a point, 1,440 to the inch: 1500 is 1.04 inches and 3000 is 2.08.
  const widths = [1500, 3000];
  const cell = (width: number) => `<w:tc><w:tcPr><w:tcW w:w="${width}" w:type="dxa"/></w:tcPr><w:p/></w:tc>`;
  const body = `<w:tbl><w:tblPr><w:tblLayout w:type="fixed"/></w:tblPr><w:tblGrid>${widths
    .map((width) => `<w:gridCol w:w="${width}"/>`)
    .join('')}</w:tblGrid><w:tr>${widths.map(cell).join('')}</w:tr></w:tbl><w:p/>`;
  const { page, frame, errors } = await open('Table.docx', makeDocx({ body }));
  // No click into the document is needed: the table comes first in it, so the cursor is in its
  // first cell.
  await frame.locator('#right-menu [aria-label="Table"]:enabled').click();
  const merge = frame.locator('.edit a', { hasText: 'Merge cells' });
  await frame.locator('.edit button').click();
  // There is nothing to merge while the cursor is in a single cell.
  expect(await merge.getAttribute('aria-disabled')).toBe('true');
  await page.keyboard.press('Escape');
  const color = frame.locator('.background .btn-color-value-box');
  const red = 'background: rgb(255, 0, 0);';
  await frame.locator('.background .dropdown-toggle').click();
  await frame.locator('.background .color-FF0000').click();
  await expect.poll(() => color.getAttribute('style')).toBe(red);
  // The cell is empty, so one step leads into the next, which has kept its own background. The key
  // reaches the document only if choosing the colour has given the focus back.
  await page.keyboard.press('ArrowRight');
  await expect.poll(() => color.getAttribute('style')).not.toBe(red);
  // The selection now spans both cells, whose widths differ, so the field is empty.
  await page.keyboard.press('Shift+ArrowLeft');
  const width = frame.locator('.settings-panel:visible .width input');
  await expect.poll(() => width.inputValue()).toBe('');
  // Both get the width of the first, not the least one that there is.
  await frame.locator('.settings-panel:visible .width .spinner-up').click();
  await expect.poll(() => width.inputValue()).toMatch(/^1\.04/);
  expect(errors).toEqual([]);
});

/** Whether the selected drawing stands between the title bar and whatever covers the page. */
const isInSight = ({ frame }: Phone): Promise<boolean> =>
  frame.evaluate(() => {
    const { WordControl: view } = (window as unknown as Editor).editor;
    const { Box } = view.MobileTouchManager.delegate.GetContextMenuPosition();
    const seen = view.visibleBox();
    // Only top and bottom are compared, as the sheet and the keyboard cover the page from below.
    return Box.top >= seen.top && Box.bottom <= seen.bottom;
  });

test('on a phone the settings come from below, and the box stays in sight', async () => {
  // The box lies far down the page, where a sheet that comes from below would hide it if the view
  // did not move.
  const phone = await openOnPhone(browser, host, 'Boxes.docx', boxes(box(1, 60, 265)));
  const { page, frame, fingers, errors } = phone;
  const offer = frame.locator('.btn-object-settings');
  // The button for the settings is offered only while a drawing is selected.
  expect(await offer.isVisible()).toBe(false);
  await fingers.tap(await placeOnPage(frame, 80, 275));
  await offer.click();
  const sheet = frame.locator('#right-menu');
  const field = frame.locator('.settings-form .width input');
  await field.waitFor();
  /** The share of the page that the sheet covers. */
  const share = (): Promise<number> => sheet.evaluate((el) => el.getBoundingClientRect().height / innerHeight);
  await expect.poll(share).toBeCloseTo(0.5);
  await expect.poll(() => isInSight(phone)).toBe(true);
  // The keyboard takes the lower half: the row that is written in is left of the sheet.
  await field.tap();
  // This runs in the page around the editor, not in the frame: it tells the editor that half of
  // the height is left, as when a keyboard opens.
  await page.evaluate(() => call('setVisibleHeight', { height: innerHeight / 2 }));
  await expect.poll(share).toBeLessThan(0.2);
  // What is typed takes the place of the old size.
  await page.keyboard.insertText('9 cm');
  await page.keyboard.press('Enter');
  // Enter ends the writing, so the sheet grows again although the height is still halved.
  await expect.poll(share).toBeGreaterThan(0.3);
  await expect.poll(() => isInSight(phone)).toBe(true);
  const width = await frame.evaluate(
    () => (window as unknown as Editor).editor.logicDocument!.GetAllDrawingObjects()[0]!.GraphicObj!.extX,
  );
  // The model measures in millimetres, so 9 cm are 90.
  expect(width).toBeCloseTo(90, 1);
  // Without a height, the whole page counts as visible again.
  await page.evaluate(() => call('setVisibleHeight'));
  await expect.poll(share).toBeCloseTo(0.5);
  const grip = (await frame.locator('.sheet-grip').boundingBox())!;
  // Pulling the grip down by 192 pixels closes the sheet, but only when the finger is lifted,
  // which is sent as a step of its own.
  await fingers.drag([grip.x + 190, grip.y + 8], [grip.x + 190, grip.y + 200]);
  await fingers.send('touchEnd');
  await sheet.waitFor({ state: 'hidden' });
  expect(errors).toEqual([]);
});

test('settings that do not come are said to be missing, and come when the connection is back', async () => {
  // The errors are not asked for here, because a request is made to fail on purpose.
  const { page, frame } = await open('Box.docx', boxes(box(1, 30, 60)));
  const settings = /ShapeSettings/;
  // This has to be in place before the button is first clicked, since that is when the settings
  // are loaded.
  await page.route(settings, (route) => route.abort());
  await page.mouse.click(...(await placeOnPage(frame, 50, 70)));
  const button = frame.locator('#right-menu [aria-label="Shape"]');
  await button.click();
  await frame.getByText('could not be loaded').waitFor();
  await frame.getByRole('button', { name: 'OK' }).click();
  await page.unroute(settings);
  // The same button has to ask for the settings anew; a failure that was remembered would leave
  // the panel missing for good.
  await button.click();
  await frame.locator('.line-width input').waitFor();
});

test('a document lists who is to sign and who has signed, and asks anew for signatures that a change removes', async () => {
  // The id serves twice: as that of the shape and, in braces, as that of the signature line, by
  // which a signature finds its line.
  const line = (id: string, signer: string): string =>
    `<w:r><w:pict><v:shape id="${id}" style="width:192pt;height:96pt"><v:imagedata r:id="rId9" o:title=""/>
    <o:signatureline v:ext="edit" id="{${id}}" o:suggestedsigner="${signer}" issignatureline="t"/></v:shape></w:pict></w:r>`;
  // It names Bob Ray's line in its SetupID but carries no signature value, so it is listed as
  // invalid. Ann Lee's line has no signature and is listed as requested.
  const signature = new TextEncoder().encode(
    '<Signature><SignedInfo><Reference URI="#a"/></SignedInfo><Object Id="a"><SetupID>{0A1C}</SetupID></Object></Signature>',
  );
  const bytes = makeDocx({
    body: `<w:p>${line('0A1B', 'Ann Lee')}${line('0A1C', 'Bob Ray')}</w:p>`,
    files: { '_xmlsignatures/sig1.xml': signature },
  });
  const { page, frame, errors } = await open('Contract.docx', bytes);
  await frame.locator('#right-menu [aria-label="Signatures"]').click();
  // Gives the signer of the selected line, or undefined when none is selected.
  const selected = (): Promise<unknown> =>
    frame.evaluate(() => (window as unknown as Editor).editor.kwe_getSignatureLine()?.signer);
  // The list stays while it leads from one to the next.
  await frame.locator('.invalid .item').click();
  await expect.poll(selected).toBe('Bob Ray');
  expect(await frame.locator('.requested .item').allInnerTexts()).toEqual(['Ann Lee\n']);
  await frame.locator('.requested .item').click({ button: 'right' });
  await frame.getByText('Show in the document').click();
  await expect.poll(selected).toBe('Ann Lee');
  await frame.locator('.requested .caret-button').click();
  await frame.getByText('Remove the line').click();
  await frame.locator('.requested .item').waitFor({ state: 'detached' });
  const again = await openAgain(page, 'Contract.docx');
  await again.locator('#right-menu [aria-label="Signatures"]').click();
  // Removing Ann's line changed the document, which takes Bob's signature away. His line stays and
  // is now among the requested ones.
  await expect.poll(() => again.locator('.requested .item').allInnerTexts()).toEqual(['Bob Ray\n']);
  expect(errors).toEqual([]);
});

test('a box is filled with a picture that the page around the editor keeps', async () => {
  const { page, frame, errors } = await open('Box.docx', boxes(box(1, 30, 60)));
  // The editor has to be told that the page around it can supply pictures before the storage is
  // used as a source.
  await tellEditor(frame, 'init', { config: { mode: 'edit', canRequestInsertImage: true } });
  await page.mouse.click(...(await placeOnPage(frame, 50, 70)));
  await frame.locator('#right-menu [aria-label="Shape"]').click();
  await choose(frame, 'fill-type', 'Picture');
  await frame.getByText('Select picture').click();
  await frame.getByText('From storage').click();
  // A data address needs no server, and the encoding keeps the quotes and brackets of the drawing
  // out of it.
  const url = `data:image/svg+xml,${encodeURIComponent('<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"/>')}`;
  // Answers are told apart by c. This one belongs to another panel and must neither fill the box
  // nor use up the request that the next answer meets.
  await tellEditor(frame, 'insertImage', { c: 'change', images: [{ url: 'for another panel' }] });
  await tellEditor(frame, 'insertImage', { c: 'fill', images: [{ url }] });
  const picture = (): Promise<boolean> =>
    frame.evaluate(() => {
      const [drawing] = (window as unknown as Editor).editor.logicDocument!.GetAllDrawingObjects();
      // Without a picture fill there is no image id, so this is false until the second answer has
      // arrived.
      return Boolean(drawing!.GraphicObj!.getBlipFill()?.RasterImageId);
    });
  await expect.poll(picture).toBe(true);
  expect(errors).toEqual([]);
});
