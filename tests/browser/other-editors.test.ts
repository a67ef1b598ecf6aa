import type { Frame, Page } from 'playwright-core';
import { expect, inject, test } from 'vitest';
import { type MadePart, makePackage } from '#converter/package/testing/makePackage.ts';
import { useBrowser } from './browser.ts';

// Presentations and spreadsheets as people use them: opened in the viewer, edited, and saved as files again.

const browser = useBrowser();

const tree = (content = ''): string =>
  `<p:cSld><p:spTree><p:nvGrpSpPr><p:cNvPr id="1" name=""/><p:cNvGrpSpPr/><p:nvPr/></p:nvGrpSpPr><p:grpSpPr/>${content}</p:spTree></p:cSld>`;
const shape = `<p:sp><p:nvSpPr><p:cNvPr id="2" name="Text"/><p:cNvSpPr txBox="1"/><p:nvPr/></p:nvSpPr><p:spPr><a:xfrm><a:off x="914400" y="914400"/><a:ext cx="7315200" cy="914400"/></a:xfrm><a:prstGeom prst="rect"/></p:spPr><p:txBody><a:bodyPr/><a:p><a:r><a:rPr sz="4000"/><a:t>First slide</a:t></a:r></a:p></p:txBody></p:sp>`;
const presentation: Record<string, MadePart> = {
  'ppt/presentation.xml': {
    text: '<p:presentation><p:sldMasterIdLst><p:sldMasterId id="2147483648" r:id="m"/></p:sldMasterIdLst><p:sldIdLst><p:sldId id="256" r:id="s"/></p:sldIdLst><p:sldSz cx="9144000" cy="6858000"/><p:notesSz cx="6858000" cy="9144000"/></p:presentation>',
    links: { m: ['slideMaster', 'ppt/m.xml'], s: ['slide', 'ppt/s.xml'] },
  },
  'ppt/m.xml': {
    text: `<p:sldMaster>${tree()}<p:clrMap bg1="lt1" tx1="dk1" bg2="lt2" tx2="dk2"/><p:sldLayoutIdLst><p:sldLayoutId id="2147483649" r:id="l"/></p:sldLayoutIdLst></p:sldMaster>`,
    links: { l: ['slideLayout', 'ppt/l.xml'] },
  },
  'ppt/l.xml': {
    text: `<p:sldLayout>${tree(shape.replace('<p:nvPr/>', '<p:nvPr><p:ph type="title"/></p:nvPr>'))}</p:sldLayout>`,
    links: { m: ['slideMaster', 'ppt/m.xml'] },
  },
  'ppt/s.xml': { text: `<p:sld>${tree(shape)}</p:sld>`, links: { l: ['slideLayout', 'ppt/l.xml'] } },
};

const sheets = 'xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main"';
const spreadsheet: Record<string, MadePart> = {
  'xl/workbook.xml': {
    text: `<workbook ${sheets}><sheets><sheet name="Costs" sheetId="1" r:id="one"/><sheet name="More" sheetId="2" r:id="two"/></sheets></workbook>`,
    links: { one: ['worksheet', 'xl/one.xml'], two: ['worksheet', 'xl/two.xml'] },
  },
  'xl/one.xml': {
    text: `<worksheet ${sheets}><sheetData><row r="1"><c r="A1"><v>40</v></c></row></sheetData></worksheet>`,
  },
  'xl/two.xml': { text: `<worksheet ${sheets}><sheetData/></worksheet>` },
};

interface Editors {
  editor: {
    isDocumentLoadComplete: boolean;
    logicDocument: { GetSelectedText(): string | null; SelectAll(): void };
    presentation: { Slides: { cSld: { spTree: { getContentText(): string }[] } }[] };
    kwe_getEditorBinary(): Uint8Array;
    openBinary(bytes: Uint8Array): Promise<void>;
    view: { sheet: { getRange2(name: string): { getValue(): string } | null } };
  };
}

async function open(
  name: string,
  parts: Record<string, MadePart>,
): Promise<{ page: Page; frame: Frame; errors: string[] }> {
  const { page, errors } = await browser.open('about:blank');
  await page.setViewportSize({ width: 1000, height: 700 });
  await page.goto(new URL('viewer/index.html', inject('address')).href);
  const buffer = Buffer.from(makePackage(parts));
  await page.locator('input[type=file]').setInputFiles({ name, mimeType: 'application/octet-stream', buffer });
  const frame = (await (await page.waitForSelector('iframe')).contentFrame())!;
  await frame.waitForFunction(() => (window as unknown as Partial<Editors>).editor?.isDocumentLoadComplete);
  await frame.locator('#loading-mask').waitFor({ state: 'detached' });
  return { page, frame, errors };
}

test('the text of a slide is edited where it stands', async () => {
  const { page, frame, errors } = await open('Talk.pptx', presentation);
  const box = (await frame.locator('#id_viewer_overlay').boundingBox())!;
  // The text lies in the upper part of the slide, which is as wide as the view.
  await page.mouse.click(box.x + box.width * 0.2, box.y + box.width * 0.17);
  await page.keyboard.press('Control+End');
  await page.keyboard.type('s');
  const text = (): Promise<string | null> =>
    frame.evaluate(() => {
      const { logicDocument } = (window as unknown as Editors).editor;
      logicDocument.SelectAll();
      return logicDocument.GetSelectedText();
    });
  expect((await text())?.trim()).toBe('First slides');
  await page.keyboard.press('Control+Z');
  expect((await text())?.trim()).toBe('First slide');
  expect(errors).toEqual([]);
});

test('slides are added, written on, moved and removed, and all of it is saved', async () => {
  const { page, frame, errors } = await open('Talk.pptx', presentation);
  const texts = (): Promise<string[]> =>
    frame.evaluate(() => {
      const { Slides } = (window as unknown as Editors).editor.presentation;
      return Slides.map(({ cSld }) => cSld.spTree.map((drawing) => drawing.getContentText()).join());
    });
  const pictures = frame.locator('.slide-thumb');
  await frame.locator('[data-slot=addslide] .btn').first().click();
  expect(await pictures.count()).toBe(2);
  const box = (await frame.locator('#id_viewer_overlay').boundingBox())!;
  await page.mouse.click(box.x + box.width / 2, box.y + box.height * 0.2);
  await page.keyboard.type('Second');
  expect(await texts()).toEqual(['First slide', 'Second']);
  await pictures.nth(1).dragTo(pictures.nth(0), { targetPosition: { x: 60, y: 5 } });
  expect(await texts()).toEqual(['Second', 'First slide']);
  await pictures.nth(1).click();
  await page.keyboard.press('Delete');
  expect(await texts()).toEqual(['Second']);
  await page.keyboard.press('Control+Z');
  expect(await texts()).toEqual(['Second', 'First slide']);
  await frame.evaluate(() => {
    const { editor } = window as unknown as Editors;
    return editor.openBinary(editor.kwe_getEditorBinary());
  });
  expect(await texts()).toEqual(['Second', 'First slide']);
  expect(errors).toEqual([]);
});

test('cells are typed into, and steps are taken back', async () => {
  const { page, frame, errors } = await open('Costs.xlsx', spreadsheet);
  const value = (name: string): Promise<string | undefined> =>
    frame.evaluate((cell) => (window as unknown as Editors).editor.view.sheet.getRange2(cell)?.getValue(), name);
  await page.keyboard.press('ArrowDown');
  await page.keyboard.type('12.5');
  await page.keyboard.press('Tab');
  await page.keyboard.type('rent');
  await page.keyboard.press('Enter');
  expect([await value('A1'), await value('A2'), await value('B2')]).toEqual(['40', '12.5', 'rent']);
  await page.keyboard.press('Control+Z');
  expect(await value('B2')).toBe('');
  await frame.locator('[role=tab]', { hasText: 'More' }).click();
  expect(await value('A1')).toBe('');
  expect(errors).toEqual([]);
});
