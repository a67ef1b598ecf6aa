/*
 * Drives a real browser through the editing of a workbook that lives inside another document, once
 * in a text and once on a sheet. A host file is picked into the viewer, a second editor opens over
 * the first under its own stage, and its button Done hands the result back. What came of it is
 * read twice: from the model of the outer editor, and from the package that saving yields. Undo
 * and redo are pressed before saving, so the saved file has to hold the redone state.
 */
import { expect, test } from 'vitest';
import { makePackage } from '#converter/package/testing/makePackage.ts';
import type { kwe_spreadsheet_api } from '#pravik/cell/api/kwe_spreadsheet_api.ts';
import { ZipArchive } from '#pravik/common/base/zip/ZipArchive.ts';
import type { COleObject } from '#pravik/common/shapes/objects/COleObject.ts';
import type { kwe_docs_api } from '#pravik/word/api/kwe_docs_api.ts';
import { useBrowser } from './browser.ts';
import { placeOnPage, shownEditor } from './editors.ts';
import { spreadsheet } from './packages.ts';
import { pickFile, saveByKey, savedByKey, textIn } from './pickedFile.ts';

const browser = useBrowser();

/** One cell in a text, behind a picture of one pixel. */
const letter = makePackage(
  {
    'word/document.xml': {
      text: `<w:document><w:body><w:p><w:r><w:object><v:shape id="s" style="width:150pt;height:45pt" o:ole=""><v:imagedata r:id="i" o:title=""/></v:shape><o:OLEObject Type="Embed" ProgID="Excel.Sheet.12" ShapeID="s" DrawAspect="Content" ObjectID="_1" r:id="w"/></w:object></w:r></w:p><w:sectPr><w:pgMar w:top="1134" w:left="1134"/></w:sectPr></w:body></w:document>`,
      links: { i: ['image', 'word/media/old.gif'], w: ['package', 'word/embeddings/Costs.xlsx'] },
    },
  },
  {
    'word/media/old.gif': Buffer.from('R0lGODlhAQABAIAAAAAAAP///yH5BAAAAAAALAAAAAABAAEAAAIBRAA7', 'base64'),
    'word/embeddings/Costs.xlsx': makePackage(spreadsheet),
  },
);

test('a workbook in a text is edited over it, with a new picture, in one step to undo', async () => {
  const { page, errors } = await browser.reopen('about:blank');
  const frame = await pickFile(page, 'Letter.docx', letter);
  // Names the image that stands for the workbook in the text. It runs again on each poll, because
  // the new picture may come some time after the inner editor has gone.
  const picture = (): Promise<string> =>
    frame.evaluate(() => {
      const { logicDocument } = (window as unknown as { editor: kwe_docs_api }).editor;
      return (logicDocument!.GetAllDrawingObjects()[0]!.GraphicObj as COleObject).blipFill!.RasterImageId!;
    });
  expect(await picture()).toBe('old.gif');
  // Both margins are 1134 twentieths of a point, which is 20 mm, and the shape measures 150 by 45
  // pt, about 53 by 16 mm. The point 30, 25 thus lies inside it.
  await page.mouse.dblclick(...(await placeOnPage(frame, 30, 25)));
  const cells = await shownEditor(page, '#embedded-workbook');
  const cell = cells.getByRole('textbox', { name: 'Cell', exact: true });
  // The field with the name of the cell leads to A1. Enter gives the keys back to the cells, so
  // that 77 lands there and not in the field.
  await cell.fill('A1');
  await cell.press('Enter');
  await page.keyboard.type('77');
  await page.keyboard.press('Enter');
  await page.getByRole('button', { name: 'Done' }).click();
  await page.locator('#embedded-workbook').waitFor({ state: 'detached' });
  await expect.poll(picture).toMatch(/\.png$/);

  // A single undo has to bring the old picture back. Were picture and workbook two steps, one of
  // them would stay behind.
  await page.keyboard.press('Control+Z');
  await expect.poll(picture).toBe('old.gif');
  await page.keyboard.press('Control+Y');
  await expect.poll(picture).toMatch(/\.png$/);

  const saved = await saveByKey(page);
  // The old picture must not travel along: the new one is all that may lie in the folder, so the
  // rest of the list has to be empty.
  const [shown, ...others] = saved.files.filter((name) => name.startsWith('word/media/'));
  expect([shown, others]).toEqual([expect.stringMatching(/\.png$/), []]);
  // Relations name their targets from the folder word on, so word/media/a.png is looked for as
  // "media/a.png".
  expect(textIn(saved, 'word/_rels/document.xml.rels')).toContain(`"${shown!.slice('word/'.length)}"`);
  const workbook = ZipArchive.open(saved.getFile('word/embeddings/Costs.xlsx')!)!;
  expect(textIn(workbook, 'xl/worksheets/sheet1.xml')).toContain('<v>77</v>');
  expect(errors).toEqual([]);
});

test('a new workbook comes onto a sheet as a file of its own, and can be edited once that is opened again', async () => {
  const { page, errors } = await browser.reopen('about:blank');
  const frame = await pickFile(page, 'Costs.xlsx', makePackage(spreadsheet));
  await frame.getByRole('tab', { name: 'Insert' }).click();
  await frame.getByRole('button', { name: 'Workbook', exact: true }).click();
  await shownEditor(page, '#embedded-workbook');
  await page.keyboard.type('77');
  await page.keyboard.press('Enter');
  await page.getByRole('button', { name: 'Done' }).click();
  await page.locator('#embedded-workbook').waitFor({ state: 'detached' });
  const countObjects = (): Promise<number> =>
    frame.evaluate(() => (window as unknown as { editor: kwe_spreadsheet_api }).editor.view.sheet!.Drawings.length);
  await expect.poll(countObjects).toBe(1);
  await page.keyboard.press('Control+Z');
  // Read once and without polling, so the undo has to be done when the key press returns.
  expect(await countObjects()).toBe(0);
  await page.keyboard.press('Control+Y');

  const saved = await savedByKey(page);
  const files = ZipArchive.open(saved)!;
  // Other programs know it by its type.
  const part = files.files.find((name) => name.startsWith('xl/embeddings/'))!;
  expect(part).toMatch(/\.xlsx$/);
  expect(textIn(ZipArchive.open(files.getFile(part)!)!, 'xl/worksheets/sheet1.xml')).toContain('<v>77</v>');
  const again = await pickFile(page, 'Again.xlsx', saved);
  const { x, y } = (await (await again.frameElement()).boundingBox())!;
  const place = await again.evaluate(() => {
    const { grid } = (window as unknown as { editor: kwe_spreadsheet_api }).editor.view;
    const { left, top } = grid.getBoundingClientRect();
    return [left, top] as const;
  });
  // The mouse counts from the corner of the page, the grid from that of its frame. Both offsets
  // are added, then 60 and 30 pixels to get onto the object.
  await page.mouse.dblclick(x + place[0] + 60, y + place[1] + 30);
  const cells = await shownEditor(page, '#embedded-workbook');
  const value = await cells.evaluate(() =>
    (window as unknown as { editor: kwe_spreadsheet_api }).editor.view.sheet!.getRange2('A1')!.getValue(),
  );
  expect(value).toBe('77');
  expect(errors).toEqual([]);
});
