/*
 * Drives the presentation and spreadsheet editors with mouse and keys and reads the outcome from
 * the editor's own objects. `open` packs the parts, picks the file in a viewer of fixed size and
 * hands back the frame of the editor. The tests then act on that frame and look into its
 * `window.editor` through the types below. Positions for clicks are shares of the drawing area and
 * follow from where `packages.ts` puts the text. What the editor does with some delay is polled,
 * and the rest is read at once.
 */
import type { Frame, Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { type MadePart, makePackage } from '#converter/package/testing/makePackage.ts';
import type { kwe_slides_api } from '#pravik/slide/api/kwe_slides_api.ts';
import { useBrowser } from './browser.ts';
import { presentation, spreadsheet } from './packages.ts';
import { pickFile } from './pickedFile.ts';

// Presentations and spreadsheets as people use them: opened in the viewer, edited, and saved as files again.

const browser = useBrowser();

/**
 * Covers just the members that these tests touch, for casting the frame's `window`. Slides and
 * sheets share the type, so a test has to keep to the members of the kind it has opened.
 */
interface Editors {
  editor: {
    logicDocument: { GetSelectedText(): string | null; SelectAll(): void };
    StartAddShape(preset: string): void;
    presentation: { Slides: { cSld: { spTree: { getContentText(): string }[] } }[] };
    kwe_getEditorBinary(): Uint8Array;
    openBinary(bytes: Uint8Array): Promise<void>;
    view: { sheet: { getRange2(name: string): { getValue(): string } | null } };
  };
}

/**
 * Both heights are in the same unit, so their quotient tells how full the shape is; above 1 the
 * text sticks out.
 */
interface Shape {
  extY: number;
  contentHeight: number;
  getDocContent(): {
    GetAllParagraphs(options: object): { Content: { Get_CompiledPr(isCopy: boolean): { FontSize: number } }[] }[];
  };
}

/**
 * The size of the window is fixed before the file is picked, because it decides how large a slide
 * is drawn and so where the clicks land.
 */
async function open(
  name: string,
  parts: Record<string, MadePart>,
): Promise<{ page: Page; frame: Frame; errors: string[] }> {
  const { page, errors } = await browser.reopen('about:blank');
  await page.setViewportSize({ width: 1000, height: 700 });
  const frame = await pickFile(page, name, makePackage(parts));
  return { page, frame, errors };
}

test('the text of a slide is edited where it stands', async () => {
  const { page, frame, errors } = await open('Talk.pptx', presentation);
  // The text lies in the upper part of the slide, which is as wide as the view. On a busy machine it still takes its place.
  const clickText = async (): Promise<boolean> => {
    // Both shares are of the width. The text box begins at a tenth of the slide's width from the
    // left and from the top, and is a tenth of the width high. So 0.2 across and 0.17 down fall
    // inside it. The area is measured again for each try, as it may still move.
    const box = (await frame.locator('#id_viewer_overlay').boundingBox())!;
    await page.mouse.click(box.x + box.width * 0.2, box.y + box.width * 0.17);
    return frame.locator('#id_target_cursor').isVisible();
  };
  await expect.poll(clickText).toBe(true);
  await page.keyboard.press('Control+End');
  await page.keyboard.type('s');
  // Reading has a side effect: everything is selected afterwards.
  const text = (): Promise<string | null> =>
    frame.evaluate(() => {
      const { logicDocument } = (window as unknown as Editors).editor;
      logicDocument.SelectAll();
      return logicDocument.GetSelectedText();
    });
  expect((await text())?.trim()).toBe('First slides');
  await page.keyboard.press('Control+Z');
  expect((await text())?.trim()).toBe('First slide');
  // From a text, the background is one click away.
  await frame.locator('a[data-tab=design]').click();
  await frame.locator('[data-slot=slidebackground] button').click();
  await frame.locator('.right-panel', { hasText: 'Background' }).waitFor();
  expect(errors).toEqual([]);
});

test('slides are added, written on, moved and removed, and all of it is saved', async () => {
  const { page, frame, errors } = await open('Talk.pptx', presentation);
  // One string for each slide, with the texts of its shapes joined by commas. The slides here have
  // one shape each, so no comma shows up.
  const texts = (): Promise<string[]> =>
    frame.evaluate(() => {
      const { Slides } = (window as unknown as Editors).editor.presentation;
      return Slides.map(({ cSld }) => cSld.spTree.map((drawing) => drawing.getContentText()).join());
    });
  const pictures = frame.locator('.slide-thumb');
  await frame.locator('[data-slot=addslide] .btn').first().click();
  await expect.poll(() => pictures.count()).toBe(2);
  const box = (await frame.locator('#id_viewer_overlay').boundingBox())!;
  // The title of the layout takes up 13 to 27 percent of the slide's height, so 20 percent hits
  // it.
  await page.mouse.click(box.x + box.width / 2, box.y + box.height * 0.2);
  await page.keyboard.type('Second');
  expect(await texts()).toEqual(['First slide', 'Second']);
  // The drop is 5 pixels below the upper edge of the first picture, which means before it. A drop
  // in its lower half could mean the place after it.
  await pictures.nth(1).dragTo(pictures.nth(0), { targetPosition: { x: 60, y: 5 } });
  expect(await texts()).toEqual(['Second', 'First slide']);
  // The keys that follow are meant for the slide that was moved.
  await page.keyboard.press('Delete');
  expect(await texts()).toEqual(['First slide']);
  // Brings the moved slide back to the front, so the second picture is `First slide` again, and
  // the next deletion hits the other slide.
  await page.keyboard.press('Control+Z');
  await pictures.nth(1).click();
  await page.keyboard.press('Delete');
  expect(await texts()).toEqual(['Second']);
  await page.keyboard.press('Control+Z');
  expect(await texts()).toEqual(['Second', 'First slide']);
  // Writes the presentation in the editor's own format and loads it again in the same editor.
  // Order and texts have to survive that.
  await frame.evaluate(() => {
    const { editor } = window as unknown as Editors;
    return editor.openBinary(editor.kwe_getEditorBinary());
  });
  expect(await texts()).toEqual(['Second', 'First slide']);
  expect(errors).toEqual([]);
});

test('an empty presentation begins with a slide that is seen whole', async () => {
  const file = presentation['ppt/presentation.xml'] as { text: string; links: Record<string, [string, string]> };
  const { m } = file.links;
  // The list of slides goes together with its link, and only the link to the master is kept.
  // Layout and master stay, since the added slide is built from them.
  const empty = { text: file.text.replace(/<p:sldIdLst>.*<\/p:sldIdLst>/, ''), links: { m: m! } };
  const { frame } = await open('New.pptx', { ...presentation, 'ppt/presentation.xml': empty });
  await frame.locator('[data-slot=addslide] .btn').first().click();
  const isWhole = (): Promise<boolean> =>
    frame.evaluate(() => {
      const { map, viewWidth, viewHeight } = (window as unknown as { editor: kwe_slides_api }).editor.WordControl;
      // Before the slide is added there is no first page. That counts as not whole, so the poll
      // goes on.
      const [slide] = map.pages;
      return slide !== undefined && slide.width < viewWidth && slide.height < viewHeight;
    });
  await expect.poll(isWhole).toBe(true);
});

test('who goes on with one of the chosen slides means no other', async () => {
  const { page, frame } = await open('Talk.pptx', presentation);
  await frame.locator('[data-slot=addslide] .btn').first().click();
  const list = frame.locator('.slide-list');
  const chosen = frame.locator('.slide-thumb[aria-selected=true]');
  // Each key starts again from both slides chosen, so the second round does not depend on what the
  // first has left.
  for (const key of ['Tab', 'Escape']) {
    await list.press('Control+a');
    await expect.poll(() => chosen.count()).toBe(2);
    await list.press(key);
    await expect.poll(() => chosen.count()).toBe(1);
  }
  await list.press('Control+a');
  await expect.poll(() => chosen.count()).toBe(2);
  // Commands of the ribbon are for all of them.
  await frame.locator('a[data-tab=design]').click();
  // Read once and not polled: the number must not have changed, and a poll would accept it too
  // easily.
  expect(await chosen.count()).toBe(2);
  const box = (await frame.locator('#id_viewer_overlay').boundingBox())!;
  await page.mouse.click(box.x + box.width / 2, box.y + box.height * 0.2);
  await expect.poll(() => chosen.count()).toBe(1);
});

test('text that is typed stays in its box: it shrinks, or the box grows', async () => {
  // Turns the title of the layout into a body text of 28 points that may shrink, in a box of four
  // inches instead of one. The replacements need the exact texts in `packages.ts`; one that finds
  // nothing changes nothing and gives no error. 14 lines of 28 points are 392 points, more than
  // the 288 of the box, so the text has to shrink.
  const content = '<p:nvPr><p:ph type="body" idx="1"/></p:nvPr>';
  const layout = presentation['ppt/l.xml']!;
  const text = layout.text
    .replace('<p:nvPr><p:ph type="title"/></p:nvPr>', content)
    .replace('cy="914400"', 'cy="3657600"')
    .replace(
      '<a:bodyPr/>',
      '<a:bodyPr><a:normAutofit/></a:bodyPr><a:lstStyle><a:lvl1pPr><a:defRPr sz="2800"/></a:lvl1pPr></a:lstStyle>',
    );
  const { page, frame, errors } = await open('Talk.pptx', { ...presentation, 'ppt/l.xml': { ...layout, text } });
  /** The lines of the topmost shape, its height and how much of it they take, the size of the letters. */
  const state = (): Promise<{ lines: number; height: number; share: number; size: number }> =>
    frame.evaluate(() => {
      const { Slides } = (window as unknown as Editors).editor.presentation;
      // The last slide is the added one, and its last shape is the newest. The same function
      // therefore describes the placeholder first and the text box later.
      const shape = Slides.at(-1)!.cSld.spTree.at(-1) as unknown as Shape;
      const paragraphs = shape.getDocContent().GetAllParagraphs({ All: true });
      const { FontSize } = paragraphs[0]!.Content[0]!.Get_CompiledPr(false);
      const { contentHeight, extY } = shape;
      return { lines: paragraphs.length, height: extY, share: contentHeight / extY, size: FontSize };
    });
  await frame.locator('[data-slot=addslide] .btn').first().click();
  const box = (await frame.locator('#id_viewer_overlay').boundingBox())!;
  await page.mouse.click(box.x + box.width / 2, box.y + box.height * 0.4);
  const lines = Array.from({ length: 14 }, (_, index) => `Line ${index + 1}`);
  // Enter is pressed only between the lines, which gives exactly 14 paragraphs and no empty one at
  // the end.
  for (const [index, line] of lines.entries()) {
    if (index) await page.keyboard.press('Enter');
    await page.keyboard.type(line);
  }
  await expect.poll(async () => (await state()).share).toBeLessThan(1);
  const written = await state();
  expect(written.lines).toBe(14);
  // The lower limit catches text that has shrunk much further than it had to.
  expect(written.share).toBeGreaterThan(0.7);
  // Going back removes lines while the height of the box stays. With less text the letters may
  // grow again, but must not be smaller than before.
  for (let step = 0; step < 3; step++) await page.keyboard.press('Control+Z');
  const before = await state();
  expect(before.lines).toBeLessThan(14);
  expect(before.height).toBe(written.height);
  expect(before.size).toBeGreaterThanOrEqual(written.size);
  await page.keyboard.press('Escape');
  await frame.evaluate(() => (window as unknown as Editors).editor.StartAddShape('textRect'));
  await page.mouse.click(box.x + box.width / 2, box.y + box.height / 2);
  // It comes to fit its text as it is painted.
  await expect.poll(async () => (await state()).share).toBeGreaterThan(0.5);
  const empty = await state();
  await page.keyboard.type('one');
  await page.keyboard.press('Enter');
  await page.keyboard.type('two');
  // With 0 digits the ratio may be off by less than 0.5, so it has to lie between 1.2 and 2.2. It
  // stays below 2 because the margins of the box do not double with the second line.
  await expect.poll(async () => (await state()).height / empty.height).toBeCloseTo(1.7, 0);
  expect(errors).toEqual([]);
});

test('cells are typed into, and steps are taken back', async () => {
  const { page, frame, errors } = await open('Costs.xlsx', spreadsheet);
  const value = (name: string): Promise<string | undefined> =>
    frame.evaluate((cell) => (window as unknown as Editors).editor.view.sheet.getRange2(cell)?.getValue(), name);
  // The cursor starts in A1. Down leads to A2, and Tab from there to B2, which is where `rent`
  // ends up.
  await page.keyboard.press('ArrowDown');
  await page.keyboard.type('12.5');
  await page.keyboard.press('Tab');
  await page.keyboard.type('rent');
  await page.keyboard.press('Enter');
  expect([await value('A1'), await value('A2'), await value('B2')]).toEqual(['40', '12.5', 'rent']);
  // One step takes back one cell: `rent` goes.
  await page.keyboard.press('Control+Z');
  expect(await value('B2')).toBe('');
  // `value` reads from the sheet that is shown. An empty A1 proves that the sheet has changed, as
  // the first one has 40 there.
  await frame.locator('[role=tab]', { hasText: 'More' }).click();
  expect(await value('A1')).toBe('');
  expect(errors).toEqual([]);
});
