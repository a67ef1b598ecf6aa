/*
 * Checks the notes of slides in the pane below them: typing, undoing, saving, reaching them by
 * keys and finding text in them. The tests open a small presentation in a host page and act by
 * keys and clicks. The results come from the editor's model inside the frame, or from what the
 * page shows and tells a screen reader.
 */
import type { Frame } from 'playwright-core';
import { expect, test } from 'vitest';
import { makePackage } from '#converter/package/testing/makePackage.ts';
import type { kwe_slides_api } from '#pravik/slide/api/kwe_slides_api.ts';
import { docpostype_DrawingObjects } from '#pravik/word/document/elementTypes.ts';
import { useBrowser } from './browser.ts';
import { presentation } from './packages.ts';
import { openAgain, openFile, useHost } from './viewer-host.ts';

const browser = useBrowser();
const host = useHost();

/** The notes that belong to the first slide. */
const notesOf = (frame: Frame): Promise<string | null> =>
  frame.evaluate(() => {
    const [slide] = (window as unknown as { editor: kwe_slides_api }).editor.presentation!.Slides;
    // Null says that the slide has no notes at all, which differs from the empty text of notes
    // that exist.
    return slide!.notes?.cSld.spTree.map((drawing) => drawing.getContentText()).join('') ?? null;
  });

test('notes are typed below a slide that had none, taken back, and saved in the file', async () => {
  const { page, errors } = await browser.reopen('about:blank');
  await host.open(page);
  const frame = await openFile(page, 'Talk.pptx', makePackage(presentation));
  await frame.locator('#view').click();
  await frame.locator('[data-slot=notes] .btn').click();
  await frame.locator('.notes-pane').click();
  // Opening the pane and clicking into it must not create notes; only typing does.
  expect(await notesOf(frame)).toBe(null);
  await page.keyboard.type('Hello');
  // Letters wait for the font of notes.
  await expect.poll(() => notesOf(frame)).toBe('Hello');
  await page.keyboard.press('Control+Z');
  // One undo takes back all the letters and the notes that were created for them, so null is back
  // and not an empty text.
  expect(await notesOf(frame)).toBe(null);
  await page.keyboard.press('Control+Y');
  expect(await notesOf(frame)).toBe('Hello');
  await page.keyboard.press('Control+Z');
  await page.keyboard.type('Greet all');
  await page.keyboard.press('Enter');
  await page.keyboard.type('twice');
  await page.keyboard.press('Home');
  await frame.locator('.notes-caret').waitFor();
  // This reads the file opened anew. The two paragraphs come out as one text, with a space where
  // Enter was pressed.
  expect(await notesOf(await openAgain(page, 'Talk.pptx'))).toBe('Greet all twice');
  expect(errors).toEqual([]);
});

test('keys lead to the notes, whose text is told on the way and at the cursor', async () => {
  const { page, errors } = await browser.reopen('about:blank');
  await host.open(page);
  const frame = await openFile(page, 'Talk.pptx', makePackage(presentation));
  await frame.evaluate(() => (window as unknown as { editor: kwe_slides_api }).editor.kwe_setScreenReader(true));
  await frame.locator('#view').click();
  await frame.locator('[data-slot=notes] .btn').click();
  const notes = frame.locator('.notes-text');
  // Focus alone does not start typing; Enter leads from the focused text into the notes.
  await notes.focus();
  await page.keyboard.press('Enter');
  await expect.poll(() => frame.locator('#area_id_screen_reader').textContent()).toContain('Notes, blank');
  await page.keyboard.type('Greet');
  // The label carries the text too, so that it is told to those who only pass by.
  await expect.poll(() => notes.getAttribute('aria-label')).toBe('Notes: Greet');
  expect(errors).toEqual([]);
});

test('what is found in notes is shown below its slide, also where a phone has little room', async () => {
  const { page, errors } = await browser.open('about:blank', { viewport: { width: 390, height: 780 } });
  await host.open(page);
  const frame = await openFile(page, 'Talk.pptx', makePackage(presentation));
  // The number of the place is handed over as an argument, because imports of the test do not
  // exist inside the page.
  await frame.evaluate((place) => {
    const deck = (window as unknown as { editor: kwe_slides_api }).editor.presentation!;
    // A slide half as high as wide takes less of the narrow window, and the pane is expected to
    // show below it.
    deck.changeSlideSize({ Width: deck.Width, Height: deck.Width / 2 });
    for (let slides = 1; slides < 6; slides++) deck.duplicateSlide(0);
    // Only the second of the six slides gets the word. Slide 0 is shown again afterwards, so the
    // search has to change the slide.
    deck.enterContent(deck.getNotesShape(deck.Slides[1]!)!.getDocContent()!, place);
    deck.EnterText(Array.from('Greet', (letter) => letter.codePointAt(0)!));
    deck.showSlide(0);
  }, docpostype_DrawingObjects);
  const pane = frame.locator('.notes-pane:visible');
  await pane.waitFor();
  await frame.locator('.slide-tools .btn').first().click();
  // The pane has to be gone before the search, or its return would prove nothing.
  await pane.waitFor({ state: 'detached' });
  await page.keyboard.press('Control+F');
  await page.keyboard.insertText('greet');
  await pane.waitFor();
  const found = (): Promise<unknown> =>
    frame.evaluate(() => {
      const deck = (window as unknown as { editor: kwe_slides_api }).editor.presentation!;
      return [deck.CurPage, deck.GetSelectedText()];
    });
  // The second slide, counted from 0, with the word as it was typed there, though the search was
  // in small letters.
  expect(await found()).toEqual([1, 'Greet']);
  expect(errors).toEqual([]);
});
