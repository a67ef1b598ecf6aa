/*
 * Drives the SmartArt gallery twice, in a text document with mouse and keyboard and on a sheet
 * with touches. Both tests insert a diagram, type into the item that has the cursor, add a second
 * item and compare the texts. The first reads them from the saved package, the second from the
 * shapes of the live drawing.
 */
import { expect, test } from 'vitest';
import { makeXlsx } from '#converter/xlsx/testing/makeXlsx.ts';
import type { kwe_spreadsheet_api } from '#pravik/cell/api/kwe_spreadsheet_api.ts';
import type { CShape } from '#pravik/common/shapes/objects/CShape.ts';
import type { SmartArt } from '#pravik/common/smartart/SmartArt.ts';
import { useBrowser } from './browser.ts';
import { openOnPhone, type Point, wait } from './phone.ts';
import { pickText, saveByKey, textIn } from './pickedFile.ts';
import { useHost } from './viewer-host.ts';

const browser = useBrowser();
const host = useHost();

test('a diagram is chosen, written, grows, and is saved with its data and its shapes', async () => {
  const { page, errors } = await browser.reopen('about:blank');
  const frame = await pickText(page);
  await frame.getByText('Insert', { exact: true }).click();
  await frame.getByRole('button', { name: 'SmartArt', exact: true }).first().click();
  await frame.getByAltText('Vertical box list', { exact: true }).click();
  await frame.locator('.diagram-picker').waitFor({ state: 'detached' });
  await page.keyboard.type('First');
  await frame.getByRole('button', { name: 'SmartArt', exact: true }).last().click();
  // Order matters here: earlier, later, remove. With the cursor in the first item the answer is
  // [false, true, true]; the added item stands second with others behind it, so all three are
  // enabled.
  const possible = (): Promise<boolean[]> =>
    Promise.all(
      ['Move earlier', 'Move later', 'Remove'].map((name) => frame.getByRole('button', { name }).isEnabled()),
    );
  await expect.poll(possible).toEqual([false, true, true]);
  await frame.getByRole('button', { name: 'Add item after' }).click();
  // The word is split around the change of layout. 'Second' comes out whole only if the cursor is
  // still in the same item afterwards.
  await page.keyboard.type('Sec');
  await expect.poll(possible).toEqual([true, true, true]);
  await frame.getByRole('button', { name: 'Change layout' }).click();
  await frame.getByAltText('Vertical bullet list', { exact: true }).click();
  await frame.locator('.diagram-picker').waitFor({ state: 'detached' });
  // Who writes goes on with the same item.
  await page.keyboard.type('ond');

  const saved = await saveByKey(page);
  // The texts are stored twice, in the data and in the drawn shapes, and both must agree. Items
  // nobody wrote in hold '[Text]' and are left out.
  for (const part of ['data', 'drawing']) {
    const texts = textIn(saved, `word/diagrams/${part}1.xml`).match(/(?<=<a:t>)[^<]+/g);
    expect(
      texts?.filter((text) => text !== '[Text]'),
      part,
    ).toEqual(['First', 'Second']);
  }
  expect(errors).toEqual([]);
});

test('on a sheet, fingers scroll through the gallery, and a long press on a text adds an item', async () => {
  const file = makeXlsx({ sheet: '<sheetData/>' });
  const { page, frame, fingers, errors } = await openOnPhone(browser, host, 'Empty.xlsx', file);
  await frame.getByRole('button', { name: 'Home' }).click();
  await frame.getByRole('menuitemradio', { name: 'Insert' }).click();
  await frame.getByRole('button', { name: 'SmartArt', exact: true }).first().click();
  await frame.locator('.diagram-picker img').first().waitFor();
  const chart = frame.getByAltText('Organization chart', { exact: true });
  // `count` does not wait, so each round of the poll drags once more, 440 pixels upwards, until
  // the entry exists.
  await expect
    .poll(async () => {
      await fingers.drag([195, 600], [195, 160], 6);
      await fingers.send('touchEnd');
      return chart.count();
    })
    .toBe(1);
  await chart.click();
  const isThere = (): boolean => {
    const { view } = (window as unknown as { editor: kwe_spreadsheet_api }).editor;
    return view.objectRender.texts.targetContent !== null;
  };
  await frame.waitForFunction(isThere);
  await page.keyboard.type('Ann');

  // Gives each shape that has a text body with its centre in pixels of the frame. Lengths are in
  // millimetres: a left edge at 50.8 and a width of 25.4 put the centre at 63.5, which is 240
  // pixels.
  const items = (): Promise<[text: string, place: Point][]> =>
    frame.evaluate(() => {
      const { view } = (window as unknown as { editor: kwe_spreadsheet_api }).editor;
      const { left, top } = view.grid.getBoundingClientRect();
      const [pane] = view.panes();
      const diagram = view.sheet!.Drawings[0]!.graphicObject as SmartArt;
      return (diagram.spTree as CShape[]).flatMap((shape) => {
        const text = shape.txBody?.content.GetText().trim();
        const { tx, ty } = shape.transform;
        const place = [tx + shape.extX / 2, ty + shape.extY / 2].map((length) => (length * 96) / 25.4) as [
          number,
          number,
        ];
        return text === undefined ? [] : [[text, [left + pane!.left + place[0], top + pane!.top + place[1]]] as const];
      });
    }) as Promise<[string, Point][]>;
  const [[, [x, y]]] = (await items()) as [[string, Point]];
  // Touches count from the corner of the page, the places from that of the frame, so its offset is
  // added.
  const around = (await (await frame.frameElement()).boundingBox())!;
  await wait(600);
  await fingers.send('touchStart', [around.x + x, around.y + y]);
  const more = frame.locator('.dropdown-menu').getByText('SmartArt', { exact: true });
  await more.waitFor();
  // The finger stays down until the menu is there, which makes this a long press.
  await fingers.send('touchEnd');
  await more.click();
  await frame.getByText('Add item below', { exact: true }).click();
  await page.keyboard.type('Ben');
  await expect.poll(async () => (await items()).map(([text]) => text).filter(Boolean)).toEqual(['Ann', 'Ben']);
  expect(errors).toEqual([]);
});
