/*
 * Fills in content controls as a person would: with taps on a phone, with the mouse and with the
 * keys. The forms are made in memory as markup, opened through the host page, and read back as the
 * inner texts of their controls. A control is addressed by its index in the document, which
 * `placeOf` turns into a point to press and `texts` uses as the order of its result. Besides the
 * texts, the tests watch whether the field that takes typing has the focus, which stands for the
 * keyboard being up.
 */
import type { Frame } from 'playwright-core';
import { expect, test } from 'vitest';
import { makePackage } from '#converter/package/testing/makePackage.ts';
import type { kwe_docs_api } from '#pravik/word/api/kwe_docs_api.ts';
import { useBrowser } from './browser.ts';
import { hearNotices } from './editors.ts';
import { openOnPhone, type Point, wait } from './phone.ts';
import { openAgain, openFile, useHost } from './viewer-host.ts';

// Fields in a text, which people fill in on a phone.

const browser = useBrowser();
const host = useHost();

type Editor = { editor: kwe_docs_api };

const run = (text: string): string => `<w:r><w:t xml:space="preserve">${text}</w:t></w:r>`;
/**
 * The settings decide the kind of control, the text is what it shows at first. With showingPlcHdr
 * among them that text is a placeholder, which gives way to what is filled in.
 */
const control = (settings: string, text: string): string =>
  `<w:sdt><w:sdtPr>${settings}</w:sdtPr><w:sdtContent>${run(text)}</w:sdtContent></w:sdt>`;
const box = control('<w14:checkbox><w14:checked w14:val="0"/></w14:checkbox>', '☐');
/**
 * Text and value differ on purpose: "Pears" has the value "P", and the control has to show the
 * text.
 */
const fruit = ['Apples', 'Pears'].map((name) => `<w:listItem w:displayText="${name}" w:value="${name[0]}"/>`).join('');
const list = control(`<w:showingPlcHdr/><w:dropDownList>${fruit}</w:dropDownList>`, 'Choose');
/**
 * The tests count on this order: 0 and 1 are the boxes, 2 the list, 3 the date, 4 the name and 5
 * the locked one. A new line goes to the end, or the indexes have to follow.
 */
const lines = [
  `${box}${run(' yes')}`,
  `${box}${run(' no')}`,
  `${run('Fruit: ')}${list}`,
  `${run('Day: ')}${control('<w:showingPlcHdr/><w:date><w:dateFormat w:val="yyyy"/></w:date>', 'Choose')}`,
  `${run('Name: ')}${control('<w:showingPlcHdr/><w:text/>', 'Your name')}${run('.')}`,
  control('<w:lock w:val="contentLocked"/><w:text/>', 'nobody changes this'),
];
const form = makePackage({
  'word/document.xml': {
    text: `<w:document xmlns:w14="http://schemas.microsoft.com/office/word/2010/wordml"><w:body>${lines.map((line) => `<w:p>${line}</w:p>`).join('')}</w:body></w:document>`,
  },
});

/**
 * Makes the browser give itself out as an iPhone in the second row of the first test.
 */
const iPhone =
  'Mozilla/5.0 (iPhone; CPU iPhone OS 18_5 like Mac OS X) AppleWebKit/605.1.15 (KHTML, like Gecko) Mobile/15E148';

/** The middle of a control in the window. */
const placeOf = (frame: Frame, index: number): Promise<Point> =>
  frame.evaluate((at) => {
    const { editor } = window as unknown as Editor;
    // The rectangle is measured on its page of the document, so toWindow needs the page number
    // along with the middle.
    const { X, Y, W, H, Page } = editor.logicDocument!.GetAllContentControls()[at]!.GetBoundingRect();
    const point = editor.WordControl.toWindow(X + W / 2, Y + H / 2, Page);
    // Counts from the corner of the frame. The callers press there without adding anything, so the
    // frame has to begin at the corner of the page.
    return [point.X, point.Y] as const;
  }, index);
const texts = (frame: Frame): Promise<string[]> =>
  frame.evaluate(() =>
    (window as unknown as Editor).editor.logicDocument!.GetAllContentControls().map((one) => one.GetInnerText()),
  );
/**
 * Typing goes through one hidden field. The keyboard of a phone comes up when that field has the
 * focus, so the focus is what can be checked.
 */
const hasKeyboard = (frame: Frame): Promise<boolean> => frame.evaluate(() => document.activeElement?.id === 'area_id');

/** A panel takes no taps while the one that has asked for it may still be under way. */
const quiet = 450;

test.each([
  ['a phone', ''],
  ['an iPhone', iPhone],
])('on %s, one tap checks a box or opens a list, and the keyboard comes for text alone', async (_name, userAgent) => {
  const { page, frame, fingers, errors } = await openOnPhone(browser, host, 'Form.docx', form, userAgent);
  const tap = async (index: number): Promise<void> => {
    await fingers.tap(await placeOf(frame, index));
    await wait(quiet);
  };
  await tap(0);
  await tap(1);
  // One tap each has checked both boxes, without calling the keyboard.
  expect([(await texts(frame)).slice(0, 2), await hasKeyboard(frame)]).toEqual([['☒', '☒'], false]);
  // Takes back the second box alone, so every tap is a step of its own.
  await frame.evaluate(() => (window as unknown as Editor).editor.Undo());
  expect((await texts(frame)).slice(0, 2)).toEqual(['☒', '☐']);

  await tap(2);
  await frame.locator('.choice-row', { hasText: 'Pears' }).click();
  await tap(3);
  await frame.getByRole('button', { name: 'Today' }).click();
  expect(await hasKeyboard(frame)).toBe(false);
  // The locked control is tried before the one for text: once the keyboard is up, the check that a
  // tap doesn't call it would mean nothing.
  await tap(5);
  expect(await hasKeyboard(frame)).toBe(false);
  await tap(4);
  expect(await hasKeyboard(frame)).toBe(true);
  await page.keyboard.type('Ann');
  // The format of the date is "yyyy", so choosing today leaves the year alone. "Ann" stands in
  // place of "Your name", not behind it.
  const filled = ['☒', '☐', 'Pears', String(new Date().getFullYear()), 'Ann', 'nobody changes this'];
  await expect.poll(() => texts(frame)).toEqual(filled);

  // Opened again, so that the answers are seen to be in the file and not just on the screen.
  expect(await texts(await openAgain(page, 'Form.docx'))).toEqual(filled);
  expect(errors).toEqual([]);
});

test('a date is chosen in the calendar and at the time that its control shows, or typed in place of the old one', async () => {
  const date = (format: string, language: string, calendar: string): string =>
    control(
      `<w:date w:fullDate="2024-05-06T14:05:00Z"><w:dateFormat w:val="${format}"/><w:lid w:val="${language}"/><w:calendar w:val="${calendar}"/></w:date>`,
      'Day',
    );
  const dates = [date('M/d/yyyy h:mm am/pm', 'en-US', 'gregorian'), date('d/M/yyyy', 'ar-SA', 'hijri')];
  const text = `<w:document><w:body>${dates.map((one) => `<w:p>${one}</w:p>`).join('')}</w:body></w:document>`;
  const file = makePackage({ 'word/document.xml': { text } });
  const { page, frame, fingers, errors } = await openOnPhone(browser, host, 'Dates.docx', file);
  const tap = async (index: number): Promise<void> => {
    await fingers.tap(await placeOf(frame, index));
    await wait(quiet);
  };
  await tap(0);
  // The time is set first, since the click on a day takes both: 14:05 on the 6th becomes 9:30 on
  // the 7th.
  await frame.locator('.choice-time input').fill('09:30');
  // The whole text has to be 7, or 17 and 27 would be found as well. Days of the neighbouring
  // months, which fill up the calendar, are left out.
  await frame.locator('.calendar-cell:not(.outside)', { hasText: /^7$/ }).click();
  await tap(1);
  // The 6th of May is the 27th of Shawwal.
  expect(await frame.locator('.calendar-cell.selected').textContent()).toBe('27');
  // Shawwal is the tenth month, so its first day reads 1/10/1445 in the format of this control.
  await frame.locator('.calendar-cell:not(.outside)', { hasText: /^1$/ }).click();
  await expect.poll(() => texts(frame)).toEqual(['5/7/2024 9:30 AM', '1/10/1445']);
  await tap(1);
  await frame.getByRole('button', { name: 'Use keyboard' }).click();
  await expect.poll(() => hasKeyboard(frame)).toBe(true);
  // Nothing is deleted before typing: the old date has to give way as a whole, or its digits would
  // be left beside the new ones.
  await page.keyboard.type('2/10/1445');
  await expect.poll(async () => (await texts(frame))[1]).toBe('2/10/1445');
  expect(errors).toEqual([]);
});

test('a locked control keeps its text and says why', async () => {
  const lock = '<w:lock w:val="contentLocked"/>';
  const text = `<w:document><w:body><w:p>${control(lock, 'recieve money')}</w:p></w:body></w:document>`;
  const { page, errors } = await browser.reopen('about:blank');
  await host.open(page);
  const frame = await openFile(page, 'Locked.docx', makePackage({ 'word/document.xml': { text } }));
  // Listens before the key is pressed, so the notice can't come and go unheard.
  const notices = await hearNotices(frame);
  const [x, y] = await placeOf(frame, 0);
  // The middle of "recieve money" is near the blank; 20 pixels to the left is within the misspelt
  // word, which the menu below needs.
  await page.mouse.click(x - 20, y);
  await page.keyboard.type('x');
  await expect.poll(notices).toEqual([expect.stringContaining('A locked control keeps this as it is.')]);
  // The word is not being written there: its menu has other spellings, which it doesn't take either.
  await page.mouse.click(x - 20, y, { button: 'right' });
  // The other spelling is listed but can't be chosen, and the text is checked afterwards to be as
  // before.
  await frame.locator('.dropdown-menu .disabled', { hasText: 'receive' }).first().waitFor();
  expect(await texts(frame)).toEqual(['recieve money']);
  expect(errors).toEqual([]);
});

test('who presses in the middle of a choice writes there', async () => {
  const text = `<w:document><w:body><w:p>${control('<w:comboBox><w:listItem w:value="A"/></w:comboBox>', 'oooo')}</w:p></w:body></w:document>`;
  const { page, errors } = await browser.reopen('about:blank');
  await host.open(page);
  const frame = await openFile(page, 'Choice.docx', makePackage({ 'word/document.xml': { text } }));
  // The middle of "oooo" is between the second and the third letter. The press opens the list and
  // also sets the cursor there, so the typed letter gives "ooxoo".
  await page.mouse.click(...(await placeOf(frame, 0)));
  await frame.locator('.choice-row').first().waitFor();
  await page.keyboard.type('x');
  await expect.poll(() => texts(frame)).toEqual(['ooxoo']);
  expect(errors).toEqual([]);
});

test('who fills in a form with keys opens its lists with the arrow', async () => {
  const { page, errors } = await browser.reopen('about:blank');
  await host.open(page);
  const frame = await openFile(page, 'Form.docx', form, { mode: 'fill' });
  // Two tabs lead past the two boxes to the list, index 2, which the arrow then opens.
  for (const key of ['Tab', 'Tab', 'ArrowDown']) await page.keyboard.press(key);
  await frame.locator('.choice-row').first().waitFor();
  for (const key of ['ArrowDown', 'Enter']) await page.keyboard.press(key);
  // Either fruit will do, as it doesn't matter where the arrow starts. The placeholder "Choose"
  // matches neither, so something must have been chosen.
  await expect.poll(async () => (await texts(frame))[2]).toMatch(/Apples|Pears/);
  expect(errors).toEqual([]);
});
