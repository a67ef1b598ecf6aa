/*
 * Picks a drawing tool, drags over the page and checks what then floats there. Places are written
 * in the page's own units and turned into screen points by `onScreen`; the points then go to the
 * mouse through `drag`, or to the fingers of the phone. In the document tests `drawings` reads
 * names, frames and texts out of the engine inside the frame, so no pixels are compared; the slide
 * test reads its connector in the same way. The two mouse tests also open the file again and
 * expect the same result.
 */
import type { Frame, Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { makeDocx } from '#converter/docx/testing/makeDocx.ts';
import { makePackage } from '#converter/package/testing/makePackage.ts';
import type { kwe_docs_api } from '#pravik/word/api/kwe_docs_api.ts';
import { devtoolsOf, useBrowser } from './browser.ts';
import { placeOnPage } from './editors.ts';
import { presentation } from './packages.ts';
import { openOnPhone, type Point, wait } from './phone.ts';
import { openAgain, openFile, useHost } from './viewer-host.ts';

// Shapes, text boxes and ink that people draw onto the pages, with the mouse, a stylus and fingers.

const browser = useBrowser();
const host = useHost();

type Editor = { editor: kwe_docs_api };

const document = makeDocx({ body: '<w:p><w:r><w:t>text</w:t></w:r></w:p>' });

/**
 * The page break gives a second page, which the last tap of the phone test needs.
 */
const pages = makeDocx({ body: '<w:p><w:r><w:t>text</w:t><w:br w:type="page"/><w:t>more</w:t></w:r></w:p>' });

/**
 * Gives the points in the order of the places. They are true for the moment of the call, so they
 * are worked out right before a drag.
 */
const onScreen = (frame: Frame, ...places: Point[]): Promise<Point[]> =>
  Promise.all(places.map((place) => placeOnPage(frame, ...place)));
/** What floats on the page: its name, its frame, and what it says. */
const drawings = (frame: Frame): Promise<string[]> =>
  frame.evaluate(() =>
    (window as unknown as Editor).editor
      .logicDocument!.GetAllDrawingObjects()
      .map(({ GraphicObj: drawing, X, Y }) => {
        // Rounding keeps small fractions out of the comparison. Put into the string below, the
        // array joins with commas: left 110, top 40, width 40 and height 30 read as
        // `110,40,40,30`.
        const frame = [X, Y, drawing!.extX, drawing!.extY].map(Math.round);
        // A drawing without text content adds an empty string, and the outer trim takes off the
        // space left before it. The list is sorted afterwards, so it does not depend on the order
        // in the document.
        return `${drawing!.getCNvProps()!.name} ${frame} ${drawing!.getDocContent()?.GetText().trim() ?? ''}`.trim();
      })
      .sort(),
  );
/**
 * Presses the first button of the slot, since a click on a locator that matches several elements
 * is an error.
 */
const press = (frame: Frame, slot: string): Promise<void> =>
  frame.locator(`[data-slot=${slot}] button`).first().click();

/**
 * Presses at the first point and passes through the others in order, so three points make one bent
 * stroke and not two. The button is let go only after the last.
 */
async function drag(page: Page, [start, ...rest]: Point[]): Promise<void> {
  await page.mouse.move(...start!);
  await page.mouse.down();
  // Four moves for each leg, so that the editor sees a movement and not one jump.
  for (const point of rest) await page.mouse.move(...point, { steps: 4 });
  await page.mouse.up();
}

test('the mouse draws a text box, a shape and ink; typing goes into them, each is a step to undo, and all are saved', async () => {
  const { page, errors } = await browser.reopen('about:blank');
  await host.open(page);
  const frame = await openFile(page, 'Page.docx', document);
  await frame.locator('[role=tab]', { hasText: 'Insert' }).click();
  await press(frame, 'textbox');
  await drag(page, await onScreen(frame, [30, 40], [90, 60]));
  await page.keyboard.type('box');
  await press(frame, 'shape');
  // Counted from zero, so this is the eleventh visible item; the check below expects an ellipse
  // from it.
  await frame.locator('.shape-picker .item:visible').nth(10).click();
  await drag(page, await onScreen(frame, [110, 40], [150, 70]));
  await page.keyboard.type('shape');
  // What was used last is seen first, and the gallery is all that scrolls in its menu.
  await press(frame, 'shape');
  // Three numbers come back: how far the gallery is scrolled, how many items are marked as
  // selected, and by how much the menu's content is taller than its box.
  const scrolled = await frame.locator('.shape-picker .inner').evaluate((gallery) => {
    const menu = gallery.closest('[role=menu]')!;
    return [gallery.scrollTop, gallery.querySelectorAll('.selected').length, menu.scrollHeight - menu.clientHeight];
  });
  expect(scrolled).toEqual([0, 0, 0]);
  await page.keyboard.press('Escape');
  await frame.getByRole('tab', { name: 'Draw', exact: true }).click();
  await press(frame, 'drawpen');
  await drag(page, await onScreen(frame, [30, 75], [60, 85], [90, 75]));
  await drag(page, await onScreen(frame, [30, 65], [90, 65]));
  await page.keyboard.press('Escape');
  // Sorted by name, the ellipse comes first and the text box last, so what is left between them is
  // ink. The `pop` in the next check also takes the text box out of `inks`, which is why the count
  // after it is 2.
  const [shape, ...inks] = await drawings(frame);
  expect([shape, inks.pop()]).toEqual(['Ellipse 110,40,40,30 shape', expect.stringMatching(/^Text Box .* box$/)]);
  expect(inks.length).toBe(2);
  // Four drawings are there, and one undo takes back just the last stroke, which leaves 3. Redo
  // brings it back before the file is opened again.
  await page.keyboard.press('Control+Z');
  expect((await drawings(frame)).length).toBe(3);
  await page.keyboard.press('Control+Y');
  const drawn = await drawings(frame);
  expect(await drawings(await openAgain(page, 'Page.docx'))).toEqual(drawn);
  expect(errors).toEqual([]);
});

test('a finger draws a text box and writes into it, and ink until a stylus does: then fingers scroll', async () => {
  const { page, frame, fingers, errors } = await openOnPhone(browser, host, 'Pages.docx', pages);
  // The drag leaves the finger down, so the lift is sent on its own; the short wait lets the
  // editor finish the drawing.
  const draw = async (...places: [Point, Point]): Promise<void> => {
    const [from, to] = await onScreen(frame, ...places);
    await fingers.drag(from!, to!);
    await fingers.send('touchEnd');
    await wait(50);
  };
  // Sets the tool through the engine's own method, without a way through the ribbon of the phone.
  const take = (tool: Parameters<kwe_docs_api['kwe_setDrawingTool']>[0]): Promise<void> =>
    frame.evaluate((taken) => (window as unknown as Editor).editor.kwe_setDrawingTool(taken), tool);
  await take({ shape: 'textRect' });
  await draw([30, 40], [90, 60]);
  await page.keyboard.type('box');
  // The width is 90 - 30 = 60; the height is left open.
  await expect.poll(() => drawings(frame)).toEqual([expect.stringMatching(/^Text Box 30,40,60,\d+ box$/)]);
  await take({ pen: { color: '000000', width: 1 } });
  await draw([30, 80], [90, 90]);
  await expect.poll(async () => (await drawings(frame)).length).toBe(2);
  const devtools = await devtoolsOf(page);
  const [[x, y], [toX, toY]] = (await onScreen(frame, [30, 100], [90, 110])) as [Point, Point];
  // Playwright's mouse cannot pose as a pen, so the stylus speaks through the devtools protocol.
  // `buttons: 1` in the move says that the pen is still down.
  const pen = { pointerType: 'pen', button: 'left', clickCount: 1 } as const;
  await devtools.send('Input.dispatchMouseEvent', { type: 'mousePressed', x, y, ...pen });
  await devtools.send('Input.dispatchMouseEvent', { type: 'mouseMoved', x: toX, y: toY, buttons: 1, ...pen });
  await devtools.send('Input.dispatchMouseEvent', { type: 'mouseReleased', x: toX, y: toY, ...pen });
  expect((await drawings(frame)).length).toBe(3);
  // The same finger gesture that made ink above now adds nothing: the count stays at 3 because a
  // stylus has drawn in between.
  await draw([30, 150], [90, 120]);
  expect((await drawings(frame)).length).toBe(3);
  // The cursor is still on the first page.
  await take({ shape: 'textRect' });
  // The last argument is the index of the page, so 1 is the second. A tap without a drag is enough
  // here to get a box that takes the typing.
  await fingers.tap(await placeOnPage(frame, 50, 30, 1));
  await page.keyboard.type('second');
  await expect.poll(() => drawings(frame)).toContainEqual(expect.stringMatching(/ second$/));
  expect(errors).toEqual([]);
});

test('a new connector joins the shapes that it is drawn between, follows them, and is saved so', async () => {
  const { page, errors } = await browser.reopen('about:blank');
  await host.open(page);
  const frame = await openFile(page, 'Deck.pptx', makePackage(presentation));
  /** Where the connector begins and ends, and the sites that it is joined to. */
  const read = (editor = frame): Promise<number[]> =>
    editor.evaluate(() => {
      const controller = (window as unknown as Editor).editor.getGraphicController()!;
      // Finds the first object on the slide that has connector properties, so the slide may hold
      // no other connector before it.
      const line = controller.drawingObjects.getDrawingObjects(0).find((one) => one.getUniNvProps()?.nvUniSpPr)!;
      const { stCnxIdx = -1, endCnxIdx = -1, stCnxId, endCnxId } = line.getUniNvProps()!.nvUniSpPr!;
      const { transform, extX, extY } = line;
      // The corners 0,0 and extX,extY are in the line's own space; its transform brings them onto
      // the slide, with any turn or flip included.
      const ends = [
        transform.TransformPointX(0, 0),
        transform.TransformPointY(0, 0),
        transform.TransformPointX(extX, extY),
        transform.TransformPointY(extX, extY),
      ];
      // An index counts only if there is also an id of a shape; otherwise the end is free and
      // reads as -1.
      return [...ends.map(Math.round), stCnxId ? stCnxIdx : -1, endCnxId ? endCnxIdx : -1];
    });
  const draw = async (shape: string, from: Point, to: Point): Promise<void> => {
    await frame.evaluate((taken) => (window as unknown as Editor).editor.kwe_setDrawingTool(taken), {
      shape,
    });
    await drag(page, await onScreen(frame, from, to));
    await wait(100);
  };
  await draw('rect', [30, 30], [60, 50]);
  // So far from each other that no side stops at one of the other shape.
  await draw('rect', [100, 58], [134, 78]);
  // Drawn half a unit off both shapes. The first spans 30 to 60 and 30 to 50, so the middle of its
  // right side is 60,40; the left side of the second has its middle at 100,68. The ends must land
  // exactly there, on sites 3 and 1; an end left at 60.5 would round to 61.
  await draw('bentConnector3WithArrow', [60.5, 40.5], [99.5, 68.5]);
  expect(await read()).toEqual([60, 40, 100, 68, 3, 1]);
  await page.keyboard.press('Escape');
  // Takes the second shape by its top edge and moves it by 5,5. Its end of the connector goes from
  // 100,68 to 105,73, and the other end stays.
  await drag(page, await onScreen(frame, [122, 58], [127, 63]));
  await wait(100);
  const moved = await read();
  expect(moved).toEqual([60, 40, 105, 73, 3, 1]);
  // Shapes come in line with each other, whatever other menus there are for them.
  const item = (text: string) => frame.locator('.menu-item', { hasText: text }).filter({ visible: true });
  await frame.getByRole('tab', { name: 'Home' }).click();
  await frame.locator('.btn', { hasText: 'Arrange' }).filter({ visible: true }).click();
  await item('Align').click();
  expect(await item('To each other').getAttribute('aria-checked')).toBe('true');
  // Two menus are open, one within the other, so Escape is pressed twice.
  await page.keyboard.press('Escape');
  await page.keyboard.press('Escape');
  expect(await read(await openAgain(page, 'Deck.pptx'))).toEqual(moved);
  expect(errors).toEqual([]);
});
