/*
 * Drives the viewer in a browser by key presses and checks where the focus lies, what the document
 * holds and what a screen reader would be told. A test builds a small package, hands it to the
 * page's file input and then works inside the frame in which the editor appears. Focus is the
 * thread through it: a test waits until the expected element has it before it sends the next keys,
 * because keys go to whatever is focused at that moment. Results are read from the editor object
 * on the frame's window, mostly by polling, as the editor reacts some time after a press. Each
 * test ends by expecting that the page has gathered no errors.
 */
import type { Frame, Locator, Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { makePackage } from '#converter/package/testing/makePackage.ts';
import type { kwe_spreadsheet_api } from '#pravik/cell/api/kwe_spreadsheet_api.ts';
import type { kwe_slides_api } from '#pravik/slide/api/kwe_slides_api.ts';
import type { kwe_docs_api } from '#pravik/word/api/kwe_docs_api.ts';
import { devtoolsOf, holdBack, useBrowser } from './browser.ts';
import { selectedText, shownEditor } from './editors.ts';
import { letter, presentation, spreadsheet } from './packages.ts';
import { fileOf } from './pickedFile.ts';

// What people do who have no pointer.

const browser = useBrowser();

/**
 * The editor is shown before this returns, but it need not have the focus yet. Tests therefore
 * call `hasFocus` before their first key.
 */
async function open(name: string, parts: Parameters<typeof makePackage>[0]) {
  const { page, errors } = await browser.reopen('viewer/index.html');
  await page.setInputFiles('#file', fileOf(name, makePackage(parts)));
  const frame = await shownEditor(page);
  // Polls inside the frame, whose `document` is not that of the outer page. A selector that ends
  // in ` *` asks only that the focus is somewhere within an element. While nothing is focused the
  // result is undefined, which is not `true`, so the polling goes on.
  const hasFocus = (selector: string) =>
    expect.poll(() => frame.evaluate((found) => document.activeElement?.matches(found), selector)).toBe(true);
  return { page, frame, errors, hasFocus };
}

/**
 * Sends the keys strictly one after another. It does not wait for what a key brings about, so
 * where the next key depends on that, a check has to stand between two calls.
 */
async function press(page: Page, ...keys: readonly string[]): Promise<void> {
  for (const key of keys) await page.keyboard.press(key);
}

/** Types the letters over controls, by what those are called. */
async function follow(page: Page, frame: Frame, ...names: readonly string[]): Promise<void> {
  // Alt is pressed once for the whole path. The letters of one name uncover the controls among
  // which the next is looked for: 'Insert', 'Table' types the letters of the tab and then those of
  // a button on it.
  await page.keyboard.press('Alt');
  for (const name of names) {
    const control = frame.locator('[data-hint-title-lang]:visible').filter({ hasText: name }).first();
    // Two waits, since a control can be visible before the hints are drawn, and letters typed
    // before that might not be taken as hints. The attribute is surely there when it is read,
    // because the locator asks for it.
    await control.waitFor();
    await frame.locator('.hint-div').first().waitFor();
    await page.keyboard.type((await control.getAttribute('data-hint-title-lang'))!.toLowerCase());
  }
}

test('a table and a shape come into a text by keys, and the file menu is walked by them', async () => {
  const { page, frame, errors, hasFocus } = await open('Letter.docx', letter);
  // Who uses a screen reader hears how to hear more.
  await hasFocus('#area_id[aria-description*="screen reader"]');
  await follow(page, frame, 'Insert', 'Table');
  await frame.locator('.dimension-picker').waitFor();
  // The picker appears without having the focus. The first arrow leads into it, and only then can
  // further arrows choose a size and Enter insert the table.
  await press(page, 'ArrowDown');
  await hasFocus('.dimension-picker');
  await press(page, 'ArrowRight', 'Enter');
  await hasFocus('#area_id');
  await follow(page, frame, 'Insert', 'Shape');
  await hasFocus('.shape-picker .dataview');
  await press(page, 'ArrowDown', 'ArrowDown');
  await hasFocus('.shape-picker [aria-label]');
  await press(page, 'Enter');
  await hasFocus('#area_id');
  // Counting in the document itself shows that either Enter inserted exactly one thing: one table
  // and one drawing. Closed pickers and a returned focus alone would not prove that.
  const found = await frame.evaluate(() => {
    const { logicDocument } = (window as unknown as { editor: kwe_docs_api }).editor;
    return [logicDocument!.GetAllTables().length, logicDocument!.GetAllDrawingObjects().length];
  });
  expect(found).toEqual([1, 1]);
  await follow(page, frame, 'File');
  await hasFocus('#file-menu-panel');
  await frame.locator('.hint-div').first().waitFor();
  const settings = frame.locator('.fm-btn a', { hasText: 'Settings' });
  // Presses and looks in turns, so the test needn't know how many entries stand before Settings.
  // As the check follows the press within one round, the polling stops with the focus on the
  // entry, and the Enter below hits it.
  await expect
    .poll(async () => {
      await press(page, 'ArrowDown');
      return settings.evaluate((item) => item === document.activeElement);
    })
    .toBe(true);
  await press(page, 'Enter');
  await frame.getByRole('dialog', { name: 'Settings' }).waitFor();
  await press(page, 'Tab');
  await hasFocus('.panel-context *');
  await press(page, 'Escape');
  await hasFocus('#area_id');
  expect(errors).toEqual([]);
});

test('letters that are typed before the editor knows its alphabet lead on all the same', async () => {
  const { page, errors } = await browser.reopen('viewer/index.html');
  // Has to come before the file is set, as opening the file starts the editor and its requests.
  // That is why this test doesn't use `open`, which does both in one go.
  const release = await holdBack(page, '**/alphabetletters.json');
  await page.setInputFiles('#file', fileOf('Letter.docx', makePackage(letter)));
  const frame = await shownEditor(page);
  await expect.poll(() => frame.evaluate(() => document.activeElement?.id)).toBe('area_id');
  // Typed while the alphabet is still held back. `follow` would not do here, because it waits for
  // the hints to be drawn before it types.
  await press(page, 'Alt', 'i');
  release();
  // Reading the attribute waits until the button is visible, which happens only if the early `i`
  // has led to the tab after all.
  const table = frame.locator('.panel [data-hint-title-lang]:visible', { hasText: 'Table' });
  await page.keyboard.type((await table.getAttribute('data-hint-title-lang'))!.toLowerCase());
  await frame.locator('.dimension-picker').waitFor();
  // The text must still be just 'Letter'. Had the early `i` or the letters for the table fallen
  // through to the document, they would stand in it.
  const text = await frame.evaluate(() =>
    (window as unknown as { editor: kwe_docs_api }).editor.logicDocument!.GetText().trim(),
  );
  expect(text).toBe('Letter');
  expect(errors).toEqual([]);
});

test('a dialog has the keys while it is open, and the document when it closes; a panel begins with its list', async () => {
  const { page, frame, errors, hasFocus } = await open('Letter.docx', letter);
  const text = () =>
    frame.evaluate(() => (window as unknown as { editor: kwe_docs_api }).editor.logicDocument!.GetText());
  // Kept for the comparison further down, after letters have been typed while a dialog is open.
  const before = await text();
  await hasFocus('#area_id');
  // The item of the menu that has opened the dialog is gone when that closes.
  await follow(page, frame, 'Insert', 'Picture');
  await press(page, 'ArrowDown', 'ArrowDown', 'Enter');
  await hasFocus('.kwe-window input');
  // Presses where there is nothing don't take the focus from the field.
  await frame.locator('.modals-mask').click({ position: { x: 5, y: 300 } });
  await frame.locator('.kwe-window > .body').click({ position: { x: 3, y: 3 } });
  await hasFocus('.kwe-window input');
  // With a dialog open, Alt must not put hints on the controls behind it, as their letters would
  // lead out of the dialog.
  await press(page, 'Alt');
  expect(await frame.locator('.hint-div').count()).toBe(0);
  await press(page, 'Escape');
  await hasFocus('#area_id');
  // Arrows go on from where the letters have led.
  await press(page, 'Alt', 'ArrowRight');
  await hasFocus('.ribtab.active *');
  await press(page, 'Escape');
  await hasFocus('#area_id');
  // Stops after the tab, with hints on the controls of its panel. The arrow then has to go into
  // that panel instead of along the tabs.
  await follow(page, frame, 'Insert');
  await frame.locator('.panel [data-hint-title-lang]:visible').first().waitFor();
  await press(page, 'ArrowRight');
  await hasFocus('.panel *');
  await press(page, 'Escape', 'Escape');
  await hasFocus('#area_id');
  // A second way in, without letters: F6 leaves the text for the controls, and Enter goes from
  // there into the panel.
  await press(page, 'F6', 'Enter');
  await hasFocus('.panel *');
  await expect
    .poll(async () => {
      await press(page, 'Tab');
      return frame.evaluate(() => document.activeElement?.textContent.trim());
    })
    .toBe('Link');
  await press(page, 'Enter');
  await hasFocus('.kwe-window *');
  // Nothing in the dialog is checked for these letters. What counts is that the document's text is
  // the same as before them.
  await page.keyboard.type('abc');
  expect(await text()).toBe(before);
  await press(page, 'Escape', 'Escape');
  await hasFocus('#area_id');
  await press(page, 'Alt');
  // Found by its label, since `follow` looks for a control by the text it shows. So the steps of
  // `follow` are done by hand here.
  const headings = frame.locator('[aria-label="Headings"][data-hint-title-lang]');
  await page.keyboard.type((await headings.getAttribute('data-hint-title-lang'))!.toLowerCase());
  await hasFocus('[role="tree"]');
  expect(errors).toEqual([]);
});

test('undo in a field without anything to take back leaves the document alone', async () => {
  const { page, frame, errors, hasFocus } = await open('Letter.docx', letter);
  const text = () =>
    frame.evaluate(() => (window as unknown as { editor: kwe_docs_api }).editor.logicDocument!.GetText());
  await hasFocus('#area_id');
  // Gives the document something that could be undone. Without this, an undo that went past the
  // field would change nothing and the test would pass for no reason.
  await page.keyboard.type('New. ');
  await expect.poll(text).toContain('New. ');
  const before = await text();
  // The box is measured from the page's own corner even though the caret is in a frame, so it fits
  // `page.mouse`. Five pixels down puts the press within the line instead of on its upper edge.
  const { x, y } = (await frame.locator('#id_target_cursor').boundingBox())!;
  await page.mouse.click(x, y + 5, { button: 'right' });
  await frame.getByText('Paragraph settings…').click();
  await hasFocus('.kwe-window input');
  // The field has the focus but nothing was typed into it. Both presses must end there: if one
  // reached the document, 'New. ' or a part of it would be gone.
  await press(page, 'Control+Z', 'Control+Z');
  expect(await text()).toBe(before);
  expect(errors).toEqual([]);
});

test('a narrow page leads to its tools by keys, too', async () => {
  const { page, frame, errors, hasFocus } = await open('Letter.docx', letter);
  // Narrowed only after the editor has been shown, so the layout has to change while a document is
  // open. The wait for the phone's button tells when it has.
  await page.setViewportSize({ width: 390, height: 700 });
  await frame.locator('.phone button.btn-tabs').waitFor();
  await hasFocus('#area_id');
  await press(page, 'F6');
  // Compares only the beginning, so the label may go on after the word. Without a label the result
  // is undefined, and the polling presses Tab again.
  const isBold = () => frame.evaluate(() => document.activeElement?.getAttribute('aria-label')?.startsWith('Bold'));
  await expect
    .poll(async () => {
      await press(page, 'Tab');
      return isBold();
    })
    .toBe(true);
  await press(page, 'Escape');
  await hasFocus('#area_id');
  expect(errors).toEqual([]);
});

test('the key for menus opens that of the active cell, and Escape leads back to it', async () => {
  const { page, frame, errors, hasFocus } = await open('Costs.xlsx', spreadsheet);
  await hasFocus('[aria-label="Cell value"]');
  await press(page, 'ContextMenu', 'ArrowDown');
  await hasFocus('.menu-item');
  await press(page, 'Escape');
  await hasFocus('[aria-label="Cell value"]');
  // Shows that the arrow reaches the sheet again and not the closed menu. Columns count from 0, so
  // one step from A1 to B1 makes `c1` 1.
  await press(page, 'ArrowRight');
  const cell = await frame.evaluate(
    () => (window as unknown as { editor: kwe_spreadsheet_api }).editor.view.activeCell.c1,
  );
  expect(cell).toBe(1);
  expect(errors).toEqual([]);
});

test('the key for menus opens that of a drawing where it stands, also where keys have led to it', async () => {
  const { page, frame, errors, hasFocus } = await open('Talk.pptx', presentation);
  await hasFocus('#area_id');
  await press(page, 'Control+m');
  // Opens the menu, measures it and closes it again. It waits for the focus to return to the text,
  // so that it can be polled: each call begins in the same state as the one before.
  const placeOfMenu = async (): Promise<number> => {
    await press(page, 'Shift+F10');
    const { y } = (await frame.locator('[role=menu]:visible').first().boundingBox())!;
    await press(page, 'Escape');
    await hasFocus('#area_id');
    return y;
  };
  await press(page, 'Tab');
  // The place follows once the slide is painted. Without one, the menu stands in the corner.
  const { y: corner } = (await frame.locator('#editor_sdk').boundingBox())!;
  // More than 50 pixels below the upper edge of the editing area can't be the corner, so the menu
  // stands at the drawing.
  await expect.poll(placeOfMenu).toBeGreaterThan(corner + 50);
  // Measured once more, as the polling above only checks the value and doesn't hand it over. The
  // twenty arrows then move the selected drawing down, and its menu must come out lower than this.
  const first = await placeOfMenu();
  await press(page, ...Array.from({ length: 20 }, () => 'ArrowDown'));
  await expect.poll(placeOfMenu).toBeGreaterThan(first);
  expect(errors).toEqual([]);
});

test('slides are ordered in their list by keys', async () => {
  const { page, frame, errors, hasFocus } = await open('Talk.pptx', presentation);
  // Reads the ids in their order, so a move shows as two ids that have changed places, and a copy
  // or a deletion as a different length.
  const slides = () =>
    frame.evaluate(() =>
      (window as unknown as { editor: kwe_slides_api }).editor.presentation!.Slides.map(({ Id }) => Id),
    );
  await hasFocus('#area_id');
  await press(page, 'Control+m');
  await expect.poll(async () => (await slides()).length).toBeGreaterThan(1);
  const before = await slides();
  await frame.locator('.slide-list').focus();
  // Home makes the first slide the current one, and the chord moves it one place down: ids a, b, c
  // become b, a, c. With just two slides `others` is empty and the comparison still holds.
  await press(page, 'Home', 'Control+ArrowDown');
  const [first, second, ...others] = before;
  await expect.poll(slides).toEqual([second, first, ...others]);
  // Those behind a command of its menu are for the list as well.
  await frame.locator('.slide-list').click({ button: 'right', position: { x: 60, y: 40 } });
  await frame.locator('[role^=menuitem]:visible', { hasText: 'Duplicate slide' }).click();
  await expect.poll(async () => (await slides()).length).toBe(before.length + 1);
  // Pressed without focusing the list again: the menu's command must have given the keys back to
  // the list. Had they gone to the slide itself, the count would stay one too high.
  await press(page, 'Delete');
  await expect.poll(async () => (await slides()).length).toBe(before.length);
  // Copy must leave the count as it is and Paste must raise it by one. The order matters, as Paste
  // needs what Copy has taken, and the Delete after the loop removes the pasted slide.
  for (const [caption, count] of [
    ['Copy', before.length],
    ['Paste', before.length + 1],
  ] as const) {
    await frame.locator('.slide-list').click({ button: 'right', position: { x: 60, y: 40 } });
    // `hasText` matches a part of the text and ignores case, so more than one entry may fit. The
    // first is taken.
    await frame.locator('[role^=menuitem]:visible', { hasText: caption }).first().click();
    await expect.poll(async () => (await slides()).length).toBe(count);
  }
  await press(page, 'Delete');
  await expect.poll(async () => (await slides()).length).toBe(before.length);
  await press(page, 'Control+d');
  await expect.poll(async () => (await slides()).length).toBe(before.length + 1);
  await press(page, 'Delete');
  await expect.poll(async () => (await slides()).length).toBe(before.length);
  await press(page, 'Escape');
  await hasFocus('#area_id');
  expect(errors).toEqual([]);
});

test('what is typed after Tab has led into the document is its text; Escape leads out of a note, and Tab not out of a comment', async () => {
  const { page, frame, errors, hasFocus } = await open('Letter.docx', letter);
  const text = () =>
    frame.evaluate(() => (window as unknown as { editor: kwe_docs_api }).editor.logicDocument!.GetText().trim());
  await hasFocus('#area_id');
  await press(page, 'Control+Alt+M');
  await hasFocus('.review-popover textarea');
  await page.keyboard.type('Which?');
  // Three times, so that a focus which only passes through the buttons of the popover would be
  // noticed as well.
  await press(page, 'Tab', 'Tab', 'Tab');
  await hasFocus('.review-popover textarea');
  await press(page, 'Control+Enter');
  await hasFocus('#area_id');
  // End puts the caret behind 'Letter', the chord adds a note and moves into it, and Escape
  // returns to the place it was added. If the caret stayed in the note, ' one' would be missing
  // from the text.
  await press(page, 'End', 'Control+Alt+F', 'Escape');
  await page.keyboard.type(' one');
  await expect.poll(text).toBe('Letter one');
  await press(page, 'Alt');
  const comments = frame.locator('[aria-label="Comments"][data-hint-title-lang]');
  await page.keyboard.type((await comments.getAttribute('data-hint-title-lang'))!.toLowerCase());
  await hasFocus('.left-panel *');
  // However many stops the panel has, Tab ends up in the document. The caret is still behind '
  // one', so what is typed next continues there: 'Letter one two'.
  await expect
    .poll(async () => {
      await press(page, 'Tab');
      return frame.evaluate(() => document.activeElement?.id);
    })
    .toBe('area_id');
  await page.keyboard.type(' two');
  await expect.poll(text).toBe('Letter one two');
  expect(errors).toEqual([]);
});

test('a key asks for the cell to go to, arrows tell what they put into a formula, and pass merged cells', async () => {
  // Takes the usual workbook but replaces its sheet: B1 holds 40, and A3 to C3 are merged. The
  // other cells used here are empty.
  const { page, frame, errors, hasFocus } = await open('Costs.xlsx', {
    ...spreadsheet,
    'xl/one.xml': {
      text: `<worksheet xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main"><sheetData><row r="1"><c r="B1"><v>40</v></c></row></sheetData><mergeCells><mergeCell ref="A3:C3"/></mergeCells></worksheet>`,
    },
  });
  const activeCell = () =>
    frame.evaluate(() => (window as unknown as { editor: kwe_spreadsheet_api }).editor.view.activeCell.getName());
  await frame.evaluate(() => (window as unknown as { editor: kwe_spreadsheet_api }).editor.kwe_setScreenReader(true));
  await hasFocus('[aria-label="Cell value"]');
  // From B2 the first arrow enters the merged A3:C3 and the second leaves it. The column must be
  // kept on the way, so the result is B4 and not A4. Going up twice leads back to B2 in the same
  // manner.
  await press(page, 'Control+G');
  await page.keyboard.type('B2');
  await press(page, 'Enter', 'ArrowDown', 'ArrowDown');
  await expect.poll(activeCell).toBe('B4');
  const told = (text: string) =>
    expect.poll(async () => (await frame.locator('#area_id_screen_reader').textContent())!.trim()).toBe(text);
  await press(page, 'ArrowUp', 'ArrowUp');
  await told('B2');
  // The formula is begun in B2, so ArrowUp points at B1. The value of that cell is told before its
  // name, '40 B1', whereas the empty B2 was told by name alone.
  await page.keyboard.type('=');
  await press(page, 'ArrowUp');
  await told('40 B1');
  expect(errors).toEqual([]);
});

test('who listens hears how many rows a filter leaves once its dialog has closed', async () => {
  // Indices begin at 0 and rows at 1, so 'Who' becomes A1 and the last 'Ann' A4. The type `str`
  // lets the text stand in the cell itself, without a table of shared strings.
  const rows = ['Who', 'Ann', 'Bob', 'Ann'].map(
    (name, row) => `<row r="${row + 1}"><c r="A${row + 1}" t="str"><v>${name}</v></c></row>`,
  );
  const { page, frame, errors, hasFocus } = await open('List.xlsx', {
    ...spreadsheet,
    'xl/one.xml': {
      text: `<worksheet xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main"><sheetData>${rows.join('')}</sheetData></worksheet>`,
    },
  });
  await frame.evaluate(() => (window as unknown as { editor: kwe_spreadsheet_api }).editor.kwe_setScreenReader(true));
  await hasFocus('[aria-label="Cell value"]');
  // The first chord puts a filter on the list around A1, the second opens the dialog of the active
  // column.
  await press(page, 'Control+Shift+L', 'Alt+ArrowDown');
  await frame.getByPlaceholder('Find').last().fill('Bob');
  await frame.getByRole('button', { name: 'OK' }).click();
  // The heading in A1 isn't counted: of Ann, Bob and Ann, one row is left, hence 1 of 3.
  await expect.poll(() => frame.locator('#area_id_screen_reader').textContent()).toBe('1 of 3 rows are shown');
  expect(errors).toEqual([]);
});

test('an input method writes into a cell each letter once, and the key that ends it does not leave the cell', async () => {
  const { page, frame, errors, hasFocus } = await open('Costs.xlsx', spreadsheet);
  await hasFocus('[aria-label="Cell value"]');
  // Goes to the last used cell and then one below it, so the cell is empty and holds nothing but
  // what is written here.
  await page.keyboard.press('Control+End');
  await page.keyboard.press('ArrowDown');
  const devtools = await devtoolsOf(page);
  // Some browsers tell the key, and only by its code that it is not for the page.
  const pressForMethod = (key: string): Promise<unknown> =>
    devtools.send('Input.dispatchKeyEvent', { type: 'rawKeyDown', key, code: 'KeyN', windowsVirtualKeyCode: 229 });
  // The order is that of a real input method: a key it keeps for itself, the unfinished 'n', then
  // the finished letter that replaces it. Writing both the key and the result would give 'nに'.
  await pressForMethod('n');
  await devtools.send('Input.imeSetComposition', { text: 'n', selectionStart: 1, selectionEnd: 1 });
  await devtools.send('Input.insertText', { text: 'に' });
  // This Enter belongs to the method, so the cell must stay in editing and take the '1' as well.
  // The Enter after that is an ordinary one and ends the entry; ArrowUp returns to the cell, as
  // `value` reads the active one.
  await pressForMethod('Enter');
  await page.keyboard.type('1');
  await press(page, 'Enter', 'ArrowUp');
  const value = (): Promise<string> =>
    frame.evaluate(() => {
      const { view } = (window as unknown as { editor: kwe_spreadsheet_api }).editor;
      return view.sheet!.getCell3(view.activeCell.r1, view.activeCell.c1).getValueForEdit();
    });
  await expect.poll(value).toBe('に1');
  expect(errors).toEqual([]);
});

test('Tab passes what a search has found, and leaves it as it is', async () => {
  const { page, frame, errors, hasFocus } = await open('Letter.docx', letter);
  const text = () =>
    frame.evaluate(() => (window as unknown as { editor: kwe_docs_api }).editor.logicDocument!.GetText().trim());
  await hasFocus('#area_id');
  await press(page, 'Control+H');
  await hasFocus('.left-panel input');
  await page.keyboard.type('Letter');
  // What was found is selected in the document while the focus is still in the search field. A Tab
  // taken as typing would now replace the word, which the last check of the text would show.
  await expect.poll(() => selectedText(frame)).toBe('Letter');
  await expect
    .poll(async () => {
      await press(page, 'Tab');
      return frame.evaluate(() => document.activeElement?.id);
    })
    .toBe('area_id');
  // From the document Tab has to move on to another element, instead of being written over the
  // selection.
  await press(page, 'Tab');
  await hasFocus(':not(#area_id)');
  expect(await text()).toBe('Letter');
  expect(errors).toEqual([]);
});

test('a new drawing is told of; keys choose how text flows around it, and lead back to the text', async () => {
  const { page, frame, errors, hasFocus } = await open('Letter.docx', letter);
  await frame.evaluate(() => (window as unknown as { editor: kwe_docs_api }).editor.kwe_setScreenReader(true));
  const told = () => frame.locator('#area_id_screen_reader').textContent();
  await hasFocus('#area_id');
  await follow(page, frame, 'Insert', 'Shape');
  await hasFocus('.shape-picker .dataview');
  await press(page, 'ArrowDown', 'ArrowDown', 'Enter');
  await expect.poll(told).toContain('selected');
  await press(page, 'ContextMenu');
  const settings = frame.getByRole('menuitem', { name: 'Advanced settings…' });
  // Presses one key until the wanted element itself has the focus. It compares elements, not
  // captions, and stops on the wanted one, so Enter or Space can follow at once.
  const goTo = (key: string, wanted: Locator) =>
    expect
      .poll(async () => {
        await press(page, key);
        return wanted.evaluate((item) => item === document.activeElement);
      })
      .toBe(true);
  await goTo('ArrowDown', settings);
  await press(page, 'Enter');
  await goTo('Tab', frame.getByRole('tab', { name: 'Text wrapping' }));
  await press(page, 'Enter');
  const square = frame.getByRole('radio', { name: 'Square' });
  await goTo('Tab', square);
  await press(page, 'Space');
  await expect.poll(() => square.getAttribute('aria-checked')).toBe('true');
  // The first Escape closes the dialog and gives the focus back, with the drawing still selected.
  // The second lets go of the drawing, after which the paragraph is read out.
  await press(page, 'Escape');
  await hasFocus('#area_id');
  await press(page, 'Escape');
  // Texts have no slides that could end.
  await expect.poll(told).toMatch(/^\s*Letter/);
  expect(errors).toEqual([]);
});

test('the key that edits a cell has arrows go through the text or the cells in turn; Escape leaves the tabs of sheets', async () => {
  const { page, frame, errors, hasFocus } = await open('Costs.xlsx', spreadsheet);
  // Row 0 and column 1, which is B1, the cell to which the first ArrowRight leads.
  const value = () =>
    frame.evaluate(() =>
      (window as unknown as { editor: kwe_spreadsheet_api }).editor.view.sheet!.getCell3(0, 1).getValueForEdit(),
    );
  await hasFocus('[aria-label="Cell value"]');
  await press(page, 'ArrowRight');
  await page.keyboard.type('=2');
  // F2 makes arrows move within the text: one step left stands before the 2, and the 1 makes
  // '=12'. After End and '*', the second F2 makes arrows point at cells again, so ArrowLeft from
  // B1 adds A1. The result is '=12*A1'.
  await press(page, 'F2', 'ArrowLeft');
  await page.keyboard.type('1');
  await press(page, 'End');
  await page.keyboard.type('*');
  await press(page, 'F2', 'ArrowLeft', 'Enter');
  await expect.poll(value).toBe('=12*A1');
  await follow(page, frame, 'Costs');
  await hasFocus('[role="tab"]');
  await press(page, 'Escape');
  await hasFocus('[aria-label="Cell value"]');
  expect(errors).toEqual([]);
});

test('the table of symbols gets the keys again when somebody asks for it from the text', async () => {
  const { page, frame, errors, hasFocus } = await open('Letter.docx', letter);
  await hasFocus('#area_id');
  await follow(page, frame, 'Insert', 'Symbol');
  await hasFocus('.symbol-grid');
  // Takes the focus away while the table of symbols remains open. Asking for it a second time must
  // move the focus there, even if there is nothing new to show.
  await frame.locator('#area_id').focus();
  await follow(page, frame, 'Insert', 'Symbol');
  await hasFocus('.symbol-grid');
  expect(errors).toEqual([]);
});
