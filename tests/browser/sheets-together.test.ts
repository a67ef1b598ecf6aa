/*
 * People in browser pages of their own share one workbook, and the tests look at what becomes of
 * somebody's unfinished work when a change of another arrives. beginSession makes the room,
 * joinSession or enterSession brings a person in, and a person is a page for keys and mouse plus
 * an editor frame in which code runs. Keys go to whatever has the focus, which select gives to the
 * sheet. Changes take time to travel, so their arrival is waited for with expect.poll before the
 * next step builds on it. Each test ends by requiring that no page reported an error.
 */
import type { Frame, Locator } from 'playwright-core';
import { expect, inject, test } from 'vitest';
import type { kwe_spreadsheet_api } from '#pravik/cell/api/kwe_spreadsheet_api.ts';
import { c_oKweSortOptions } from '#pravik/common/base/codes/sorting.ts';
import { holdBack, useBrowser } from './browser.ts';
import { hearNotices } from './editors.ts';
import { spreadsheet } from './packages.ts';
import { beginSession, enterSession, joinSession } from './people.ts';
import { enterOnScreen } from './phone.ts';

const browser = useBrowser();

/**
 * Tells the type checker about a global of the editor's frame, where functions given to evaluate
 * run. They can't use variables or imports of this file, so what they need is passed as an
 * argument.
 */
declare const editor: kwe_spreadsheet_api;

const select = (frame: Frame, cell: string): Promise<void> =>
  frame.evaluate((name) => {
    // The sheet is the one shown at that moment, so a cell of another sheet needs its tab opened
    // first. Without the focus, keys pressed afterwards could go elsewhere.
    editor.view.select(editor.view.sheet!.getRange2(name)!.bbox);
    editor.view.focus();
  }, cell);
/** What the cells of the first sheet have. */
const read = (frame: Frame): Promise<string[]> =>
  frame.evaluate(() => {
    const cells: string[] = [];
    editor.workbook!.aWorksheets[0]!._forEachCell((cell) => {
      // A formula comes as its text, such as B3 =A3*2, not as its result, and empty cells are left
      // out, so whole lists can be compared.
      if (cell.getValueForEdit()) cells.push(`${cell.getName()} ${cell.getValueForEdit()}`);
    });
    return cells;
  });

test('somebody types a formula while another moves its cells and renames their sheet', async () => {
  const room = await beginSession('book.xlsx', spreadsheet);
  const [anna, ben] = [await joinSession(browser, room, 'Anna'), await joinSession(browser, room, 'Ben')];
  const name = await ben.editor.evaluate(() => editor.workbook!.aWorksheets[0]!.getName());
  await select(ben.editor, 'C5');
  await ben.page.keyboard.type(`='${name}'!A1&"!"`);
  await anna.editor.evaluate(() => {
    // Ben's formula is still open. Two rows above move his C5 to C7 and A1 to A3. The apostrophe
    // in the new name is the curly one, which needs no doubling between the quotes of a formula; a
    // straight one would.
    editor.view.edit(() => void editor.view.sheet!.insertRowsBefore(0, 2));
    editor.kwe_renameWorksheet(0, 'Anna’s');
  });
  // Ben's formula names cells as he sees them; what Anna did comes once it is done.
  await ben.page.keyboard.press('Enter');
  await expect.poll(() => ben.editor.evaluate(() => editor.workbook!.aWorksheets[0]!.getName())).toBe('Anna’s');
  await expect.poll(() => read(anna.editor)).toContain(`C7 ='Anna’s'!A3&"!"`);
  await expect.poll(() => read(ben.editor)).toEqual(await read(anna.editor));
  await select(anna.editor, 'A1');
  await anna.page.keyboard.type('Hello');
  await anna.page.keyboard.press('Enter');
  await expect.poll(() => read(ben.editor)).toContain('A1 Hello');
  // Each takes back what was his own.
  await ben.page.keyboard.press('Control+Z');
  // Ben's undo has to remove C7, his formula, and not A1, which was written later but by Anna. The
  // pattern keeps just these two cells out of all that the sheet has.
  await expect
    .poll(async () => (await read(anna.editor)).filter((cell) => /^(?:C7|A1) /.test(cell)))
    .toEqual(['A1 Hello']);
  // So it is with what a dialog asks for.
  await ben.editor.evaluate(() =>
    editor.view.edit(() => {
      for (const [row, text] of ['Name', 'a', 'b', 'c'].entries())
        editor.view.sheet!.getCell3(20 + row, 0).setValue(text);
    }),
  );
  await expect.poll(() => read(anna.editor)).toContain('A24 c');
  await select(ben.editor, 'A22');
  await ben.editor.getByText('Data', { exact: true }).click();
  await ben.editor.getByRole('button', { name: 'Sort', exact: true }).first().click();
  // The row comes while the dialog is open, and moves the list from A21:A24 to A22:A25. Sorting
  // what the dialog was opened for gives c, b, a below the title; with the old addresses the last
  // value would be left out.
  await anna.editor.evaluate(() => editor.view.edit(() => void editor.view.sheet!.insertRowsBefore(0, 1)));
  await ben.editor.locator('.sort-order').first().click();
  await ben.page.keyboard.press('ArrowDown');
  await ben.page.keyboard.press('Enter');
  await ben.editor.getByRole('button', { name: 'OK', exact: true }).click();
  for (const { editor: frame } of [anna, ben])
    await expect.poll(() => read(frame)).toEqual(expect.arrayContaining(['A22 Name', 'A23 c', 'A24 b', 'A25 a']));
  // Nobody waits until a message is read.
  await ben.editor.evaluate(() => {
    // Both tables would take the same area, which brings up the message. It stays open to the end,
    // and Anna's entry has to reach Ben's cells all the same.
    for (let count = 0; count < 2; count++) editor.kwe_addTable(editor.kwe_getSortArea()!, true);
  });
  await ben.editor.getByText('This would tear a table apart').waitFor();
  await select(anna.editor, 'F2');
  await anna.page.keyboard.type('News');
  await anna.page.keyboard.press('Enter');
  await expect.poll(() => read(ben.editor)).toContain('F2 News');
  expect([...anna.errors, ...ben.errors]).toEqual([]);
});

test('a formula that somebody is typing goes on naming cells of its own row though another sorts that', async () => {
  const room = await beginSession('book.xlsx', spreadsheet);
  const [anna, ben] = [await joinSession(browser, room, 'Anna'), await joinSession(browser, room, 'Ben')];
  await anna.editor.evaluate(() =>
    editor.view.edit(() => {
      for (const [row, value] of ['3', '1', '2'].entries()) editor.view.sheet!.getCell3(row, 0).setValue(value);
    }),
  );
  await expect.poll(() => read(ben.editor)).toEqual(['A1 3', 'A2 1', 'A3 2']);
  await select(ben.editor, 'B1');
  await ben.page.keyboard.type('=A1*2');
  // Ascending by column A, 3, 1, 2 becomes 1, 2, 3: the first row goes to the third place. Ben's
  // open formula belongs to that row, so =A1*2 in B1 has to end as =A3*2 in B3.
  await anna.editor.evaluate((isUp) => {
    editor.view.edit(() => void editor.view.sheet!._doSort(editor.view.sheet!.getRange2('A1:B3')!, isUp, 0));
  }, c_oKweSortOptions.Ascending);
  // Anna's sort has to have left her editor before Ben presses Enter, or he could enter the
  // formula first and the case would be another one.
  await expect.poll(() => anna.editor.evaluate(() => editor.kwe_hasSharedAll())).toBe(true);
  await ben.page.keyboard.press('Enter');
  for (const { editor: frame } of [anna, ben])
    await expect.poll(() => read(frame)).toEqual(['A1 1', 'A2 2', 'A3 3', 'B3 =A3*2']);
  expect([...anna.errors, ...ben.errors]).toEqual([]);
});

test('what somebody types while his sheet goes replaces nothing elsewhere, and he has all of it', async () => {
  const room = await beginSession('book.xlsx', spreadsheet);
  const [anna, ben] = [await joinSession(browser, room, 'Anna'), await joinSession(browser, room, 'Ben')];
  await ben.editor.getByRole('tab', { name: 'More' }).click();
  await ben.page.keyboard.type('All that');
  await anna.editor.evaluate(() => editor.kwe_deleteWorksheet(1));
  // The count of this tab falls to zero when the deletion has reached Ben. The loop types a mark
  // at a time until then, for about 30 seconds at most, so that keys fall before and around the
  // change. How many there are depends on the time it took, hence the !* in the pattern at the
  // end.
  const tabs = ben.editor.getByRole('tab', { name: 'More' });
  // He doesn't look up.
  for (const end = Date.now() + 30_000; (await tabs.count()) && Date.now() < end; ) await ben.page.keyboard.type('!');
  await ben.page.keyboard.type(' I know');
  await ben.page.keyboard.press('Enter');
  // Neither the words nor the Enter may touch the sheet that is shown instead, where A1 still has
  // its 40.
  expect(await read(ben.editor)).toEqual(['A1 40']);
  await select(ben.editor, 'B2');
  await ben.editor.getByRole('button', { name: 'Write my words here' }).click();
  await ben.page.keyboard.press('Enter');
  await expect.poll(() => read(anna.editor)).toEqual(['A1 40', expect.stringMatching(/^B2 All that!* I know$/)]);
  expect([...anna.errors, ...ben.errors]).toEqual([]);
});

test('nobody can type before the editor is able to tell others', async () => {
  const room = await beginSession('book.xlsx', spreadsheet);
  const { page, errors } = await browser.reopen('relay/page');
  const release = await holdBack(page, '**/shareWorkbook-*.js');
  // Not awaited: entering should be done only when the script has come, and that is held back
  // until release below. Waiting here would be for something that can't happen yet.
  const entering = enterSession(page, room, 'Anna');
  const held = page.frameLocator('iframe').locator('#stage iframe[inert]:not([src$="preload.html"])');
  const frame = (await (await held.elementHandle())!.contentFrame())!;
  // Polls by time, as the default is to check with each animation frame, which a frame that isn't
  // shown yet might not get.
  await frame.waitForFunction(() => 'editor' in window && editor.kwe_isShared(), undefined, { polling: 50 });
  // Chained before release, so the question is put as soon as the editor is shown. False would
  // mean that somebody could already type while changes had no way out.
  const isShared = entering.then((shown) => shown.evaluate(() => editor.kwe_hasSharedAll()));
  release();
  expect([await isShared, errors]).toEqual([true, []]);
});

test('a cell that is open on a phone shows what another writes there, and leaves it', async () => {
  const room = await beginSession('book.xlsx', spreadsheet);
  const [anna, ben] = [await joinSession(browser, room, 'Anna'), await joinSession(browser, room, 'Ben', true)];
  await select(ben.editor, 'C5');
  await ben.page.keyboard.type('Ben');
  // The next cell is open at once, with what it has.
  await enterOnScreen(ben.editor);
  await select(anna.editor, 'C6');
  await anna.page.keyboard.type('Anna');
  await anna.page.keyboard.press('Enter');
  await expect.poll(() => ben.editor.getByLabel('Cell value').first().inputValue()).toBe('Anna');
  await ben.editor.evaluate(() => editor.view.editor.leaveLetters());
  // Ben leaves C6 without typing, which must write nothing. A poll is content with the first
  // match, so an old value of his that came later would go unseen; half a second gives it time to
  // arrive.
  await ben.page.waitForTimeout(500);
  for (const { editor: frame } of [anna, ben])
    await expect.poll(() => read(frame)).toEqual(expect.arrayContaining(['C5 Ben', 'C6 Anna']));
  // Who was first to fill a cell has its entry there. The other one hears of it, and can choose what he has typed meanwhile.
  const inBoth = async (entry: string): Promise<void> => {
    for (const { editor: frame } of [anna, ben]) await expect.poll(() => read(frame)).toContain(entry);
  };
  await select(ben.editor, 'C8');
  // Beer is typed and not entered, so when Anna enters Bread in the same cell, hers is first.
  // Ben's entry then brings the notice and leaves Bread in place, which the second check for it
  // shows; the button puts Beer there.
  await ben.page.keyboard.type('Beer');
  await select(anna.editor, 'C8');
  await anna.page.keyboard.type('Bread');
  await anna.page.keyboard.press('Enter');
  await inBoth('C8 Bread');
  await enterOnScreen(ben.editor);
  const useOwn = ben.editor.getByRole('button', { name: 'Use mine instead' });
  await useOwn.waitFor();
  await ben.editor.getByText('You had written: Beer').waitFor();
  await inBoth('C8 Bread');
  await useOwn.tap();
  await inBoth('C8 Beer');
  expect([...anna.errors, ...ben.errors]).toEqual([]);
});

test('a press on a sheet leads there though another writes meanwhile', async () => {
  const room = await beginSession('book.xlsx', spreadsheet);
  const [anna, ben] = [await joinSession(browser, room, 'Anna'), await joinSession(browser, room, 'Ben')];
  // Pressing and letting go are apart, with Anna's entry between them. A browser gives an element
  // its click when both happen on it, so a tab that was built anew at each change would lose it.
  await ben.editor.getByRole('tab', { name: 'More' }).hover();
  await ben.page.mouse.down();
  await select(anna.editor, 'C5');
  await anna.page.keyboard.type('Anna');
  await anna.page.keyboard.press('Enter');
  await expect.poll(() => read(ben.editor)).toContain('C5 Anna');
  await ben.page.mouse.up();
  await expect.poll(() => ben.editor.evaluate(() => editor.view.sheet!.getName())).toBe('More');
  // Whoever has moved the tabs finds them there when another renames a sheet.
  await anna.editor.evaluate(() => {
    for (let count = 2; count < 30; count++) editor.kwe_addWorksheet(count);
  });
  const tabs = ben.editor.locator('#editor_sdk [role=tab]');
  await expect.poll(() => tabs.count()).toBe(30);
  await tabs.nth(20).scrollIntoViewIfNeeded();
  const moved = (): Promise<number> => tabs.first().evaluate((tab) => tab.parentElement!.scrollLeft);
  const before = await moved();
  await anna.editor.evaluate(() => editor.kwe_renameWorksheet(25, 'Anna'));
  await tabs.filter({ hasText: 'Anna' }).waitFor();
  // Without the first check, a row of tabs that hadn't scrolled at all would pass too, with 0
  // before and after. The renamed tab was waited for, so the change has been drawn by now.
  expect([before > 0, await moved()]).toEqual([true, before]);
  expect([...anna.errors, ...ben.errors]).toEqual([]);
});

test('who may only comment does so, on a phone too, and changes nothing else', async () => {
  const room = await beginSession('book.xlsx', spreadsheet);
  const [anna, ben] = [
    await joinSession(browser, room, 'Anna'),
    await joinSession(browser, room, 'Ben', true, 'comment'),
  ];
  const { editor: frame, page } = ben;
  const comments = (): Promise<string[]> =>
    anna.editor.evaluate(() => editor.placedComments().map(({ comment }) => comment.thread?.text ?? ''));
  expect(await frame.evaluate(() => editor.isCommenting)).toBe(true);
  const before = await read(anna.editor);
  await select(frame, 'A1');
  const told = await hearNotices(frame);
  const refusal = expect.stringContaining('You can comment on this document');
  await page.keyboard.press('x');
  await expect.poll(told).toEqual([refusal]);
  for (const key of ['Enter', 'F2', 'Delete', 'Control+D', 'Control+V', 'Control+Shift+L'])
    await page.keyboard.press(key);
  // What no button offers is refused all the same.
  await frame.evaluate(() => {
    // Goes past keys and buttons straight to the calls that change a cell and a sheet's name, so
    // the refusal has to come from the editor itself.
    editor.view.edit(() => void editor.view.sheet!.getRange2('A1')!.setValue('forced'));
    editor.edit(() => editor.workbook!.aWorksheets[0]!.setName('forced'));
  });
  expect(await read(frame)).toEqual(before);
  await page.keyboard.press('Shift+F2');
  await page.keyboard.type('Why?');
  await frame.getByRole('button', { name: 'Add', exact: true }).tap();
  await expect.poll(comments).toEqual(['Why?']);
  await frame.getByRole('button', { name: 'Undo' }).tap();
  await expect.poll(comments).toEqual([]);
  expect(await read(anna.editor)).toEqual(before);
  expect([...anna.errors, ...ben.errors]).toEqual([]);
});

test('who loses the right to edit in the middle of a cell hears what others did not get, and has none of it', async () => {
  const room = await beginSession('book.xlsx', spreadsheet);
  const { page, editor: frame, errors } = await joinSession(browser, room, 'Ben');
  await select(frame, 'B2');
  await page.keyboard.type('All');
  await page.keyboard.press('Enter');
  await expect.poll(() => frame.evaluate(() => editor.kwe_hasSharedAll())).toBe(true);
  await page.keyboard.type('Half a wo');
  await fetch(new URL(`relay/${room}/rights?member=Ben&rights=view`, inject('address')), { method: 'POST' });
  // The note quotes the words that were lost, and stands in the page around the editor, hence
  // parentFrame.
  const words = '.note:has-text("“Half a wo”")';
  await frame.parentFrame()!.locator(words).waitFor();
  // Files take what is being typed.
  await page.evaluate(() => host.call('convert', { to: 'book.xlsx' }));
  expect(await read(frame)).toEqual(['A1 40', 'B2 All']);
  // The page may end before he has read that.
  const comeBack = async (member: string): Promise<Locator> => {
    await page.goto(new URL('relay/page', inject('address')).href);
    return (await enterSession(page, room, 'Ben', { member, rights: 'view' })).parentFrame()!.locator(words);
  };
  const note = await comeBack('Ben again');
  await note.getByText('Close').click();
  // A second passes before the page goes, to let what the closing sets off finish. The count
  // afterwards looks just once and doesn't wait.
  await page.waitForTimeout(1000);
  expect(await (await comeBack('Ben once more')).count()).toBe(0);
  expect(errors).toEqual([]);
});

test('a chart that somebody holds until he saves has a frame, and goes with its cells', async () => {
  const room = await beginSession('book.xlsx', spreadsheet);
  const [anna, ben] = [await joinSession(browser, room, 'Anna'), await joinSession(browser, room, 'Ben')];
  await anna.editor.evaluate(() => editor.kwe_insertChart(0));
  await expect.poll(() => ben.editor.evaluate(() => editor.view.sheet!.Drawings.length)).toBe(1);
  await ben.editor.evaluate(() => {
    // From here on Ben's changes stay with him until the mode is switched back, and Anna sees a
    // frame instead of the moved chart.
    editor.kwe_SetFastCollaborative(false);
    const { objectRender, sheet } = editor.view;
    objectRender.changeDrawings(0, () => sheet!.Drawings[0]!.graphicObject!.spPr!.xfrm!.setOffX(90));
  });
  /** The upper edges of frames as large as a chart. */
  const frames = (): Promise<number[]> =>
    anna.editor
      .locator('.person-frame:visible')
      .evaluateAll((all) =>
        all.flatMap((one) => (one.clientHeight > 100 ? Math.round(one.getBoundingClientRect().top) : [])),
      );
  await expect.poll(async () => (await frames()).length).toBe(1);
  const [before] = await frames();
  await anna.editor.evaluate(() => editor.view.edit(() => void editor.view.sheet!.insertRowsBefore(0, 2)));
  // Two rows above push the chart down, and its frame has to follow though Ben still holds his
  // change. 20 pixels is less than two rows of usual height, and more than rounding could give.
  await expect.poll(async () => (await frames())[0]! - before!).toBeGreaterThan(20);
  await ben.editor.evaluate(() => editor.kwe_SetFastCollaborative(true));
  await expect.poll(frames).toEqual([]);
  expect([...anna.errors, ...ben.errors]).toEqual([]);
});

test('what somebody types into a panel stays there while another works on', async () => {
  const room = await beginSession('book.xlsx', spreadsheet);
  const [anna, ben] = [await joinSession(browser, room, 'Anna'), await joinSession(browser, room, 'Ben')];
  await ben.editor.evaluate(() => editor.kwe_insertChart(0));
  await ben.editor.locator('#right-menu').getByRole('button', { name: 'Chart', exact: true }).click();
  await ben.editor.getByLabel('Title', { exact: true }).click();
  await ben.page.keyboard.type('Our ');
  await select(anna.editor, 'A1');
  await anna.page.keyboard.type('41');
  await anna.page.keyboard.press('Enter');
  // Our is typed and not entered when Anna's 41 arrives. Ben goes on without another click, so the
  // title becomes Our costs only if the panel keeps both the focus of the field and its text.
  await expect.poll(() => read(ben.editor)).toContain('A1 41');
  await ben.page.keyboard.type('costs');
  await ben.page.keyboard.press('Enter');
  const title = (): Promise<string | undefined> => ben.editor.evaluate(() => editor.kwe_getChartSettings()?.title);
  await expect.poll(title).toBe('Our costs');
  expect([...anna.errors, ...ben.errors]).toEqual([]);
});

test('two people write in one text box: each sees the cursor of the other, and goes on at his own', async () => {
  const room = await beginSession('book.xlsx', spreadsheet);
  const [anna, ben] = [await joinSession(browser, room, 'Anna'), await joinSession(browser, room, 'Ben')];
  const write = (frame: Frame): Promise<void> =>
    frame.evaluate(() => {
      const { controller, pointer, texts } = editor.view.objectRender;
      // The box is added by whoever comes first; the second person finds it and enters the same
      // one. So Ben may call this only when Anna's box has reached him, or he would make another.
      if (!editor.view.sheet!.Drawings.length) texts.addToSheet(() => [texts.createBoxOf([])]);
      controller.selectAlone(editor.view.sheet!.Drawings[0]!.graphicObject!, 0);
      controller.startEditTextCurrentShape();
      pointer.takeKeys();
    });
  const text = (frame: Frame): Promise<string | undefined> =>
    frame.evaluate(() => editor.view.sheet!.Drawings[0]?.graphicObject?.getDocContent()?.GetText().trim());
  const areBoth = async (wanted: string): Promise<void> => {
    for (const { editor: frame } of [anna, ben]) await expect.poll(() => text(frame)).toBe(wanted);
  };
  await write(anna.editor);
  await anna.page.keyboard.type('world');
  await areBoth('world');
  await write(ben.editor);
  await ben.page.keyboard.press('Home');
  await ben.page.keyboard.type('Hello ');
  await areBoth('Hello world');
  const cursorOf = (frame: Frame): Promise<number> =>
    frame.locator('.person-caret:visible').evaluate((mark) => mark.getBoundingClientRect().left);
  // Each editor shows the mark of the other person: Ben sees Anna's behind world, Anna sees Ben's
  // behind Hello, so the difference is about the width of a word.
  await expect.poll(async () => (await cursorOf(ben.editor)) - (await cursorOf(anna.editor))).toBeGreaterThan(20);
  await anna.page.keyboard.type('!');
  await areBoth('Hello world!');
  await anna.page.keyboard.press('Control+Z');
  await areBoth('Hello world');
  await anna.page.keyboard.type('?');
  await areBoth('Hello world?');
  // Both at once: what is said later is made again on what was first.
  const delay = 40;
  // Both type at 40 ms a key, so their letters cross on the way. Anna's go on at the end and Ben's
  // behind Hello; each cursor has to move along with the other's letters for the words to stay
  // whole.
  await Promise.all([
    anna.page.keyboard.type(' How are you', { delay }),
    ben.page.keyboard.type('my dear ', { delay }),
  ]);
  await areBoth('Hello my dear world? How are you');
  // What is selected stays so while the other writes.
  await anna.page.keyboard.press('Control+Shift+ArrowLeft');
  // Anna has selected the last word, you. Ben's four characters in front shift it by four places;
  // if her selection didn't shift too, what she types next would replace the wrong letters.
  await ben.page.keyboard.type('old ');
  await areBoth('Hello my dear old world? How are you');
  await anna.page.keyboard.type('they');
  await areBoth('Hello my dear old world? How are they');
  const told = await hearNotices(anna.editor);
  await ben.page.keyboard.press('Escape');
  await ben.page.keyboard.press('Delete');
  await expect.poll(told).toContainEqual(expect.stringContaining('Ben has removed the text'));
  // What she goes on writing is not for the cells.
  const cells = await read(anna.editor);
  await anna.page.keyboard.type('and so on');
  await anna.page.keyboard.press('Enter');
  expect(await read(anna.editor)).toEqual(cells);
  expect([...anna.errors, ...ben.errors]).toEqual([]);
});

test('what somebody types in a cell that another removes can be put into the next one', async () => {
  const room = await beginSession('book.xlsx', spreadsheet);
  const [anna, ben] = [await joinSession(browser, room, 'Anna'), await joinSession(browser, room, 'Ben')];
  await select(anna.editor, 'B5');
  await anna.page.keyboard.type('New words');
  // B5 is in the row with index 4, within 3 to 5, so the cell under Anna's open entry goes. The
  // words are kept, and the button puts them into the cell that has moved up to B5.
  await ben.editor.evaluate(() => editor.view.edit(() => void editor.view.sheet!.removeRows(3, 5)));
  await anna.editor.getByRole('button', { name: 'Write my words here' }).click();
  await anna.page.keyboard.press('Enter');
  await expect.poll(() => read(ben.editor)).toContain('B5 New words');
  expect([...anna.errors, ...ben.errors]).toEqual([]);
});

test('rows that are hidden keep what they have, whoever hides them, unless somebody goes there', async () => {
  const room = await beginSession('book.xlsx', spreadsheet);
  const [anna, ben] = [await joinSession(browser, room, 'Anna'), await joinSession(browser, room, 'Ben')];
  const place = (): Promise<string> =>
    ben.editor.evaluate(() => `${editor.view.activeCell.getName()} of ${editor.view.selectedRange.getName()}`);
  const type = async (text: string): Promise<void> => {
    for (const key of [...text, 'Control+Enter']) await ben.page.keyboard.press(key);
  };
  /** Leaves out a value of the list; null shows all. */
  const leaveOut = ({ editor: frame }: typeof anna, left: string | null): Promise<void> =>
    frame.evaluate((text) => {
      const { values } = editor.kwe_getFilterOptions(0, 0);
      const shown = values.filter((value) => value.text !== text);
      editor.kwe_filterByValues(0, 0, values, shown);
    }, left);
  await anna.editor.evaluate(() => {
    editor.view.edit(() => {
      for (const [row, text] of ['Name', 'a', 'b', 'c', 'd'].entries())
        editor.view.sheet!.getCell3(row, 0).setValue(text);
    });
    editor.kwe_toggleFilter();
  });
  await expect.poll(() => read(ben.editor)).toEqual(['A1 Name', 'A2 a', 'A3 b', 'A4 c', 'A5 d']);
  await select(ben.editor, 'A3');
  // Hides row 3, where Ben is, and he moves on to the next row that is seen. His x therefore goes
  // into A4 and replaces c, while the hidden b stays.
  await leaveOut(anna, 'b');
  await expect.poll(place).toBe('A4 of A4');
  await type('x');
  expect(await read(ben.editor)).toEqual(['A1 Name', 'A2 a', 'A3 b', 'A4 x', 'A5 d']);
  await expect.poll(() => read(anna.editor)).toContain('A4 x');
  // Several selected cells stay so.
  await select(ben.editor, 'A2:B5');
  // The selection stays A2:B5, and just the active cell moves out of hidden row 2 to A3.
  // Shift+ArrowDown then stretches from there, which gives A3:B6.
  await leaveOut(anna, 'a');
  await expect.poll(place).toBe('A3 of A2:B5');
  await ben.page.keyboard.press('Shift+ArrowDown');
  expect(await place()).toBe('A3 of A3:B6');
  await leaveOut(anna, 'b');
  await expect.poll(place).toBe('A4 of A3:B6');
  await leaveOut(anna, null);
  await expect.poll(() => ben.editor.evaluate(() => editor.view.sheet!.getRowHidden(2))).toBe(false);
  // Who is typing in a row goes on from there.
  await select(ben.editor, 'A2');
  // The same a as before, so that entering it leaves the value which the filter hides unchanged.
  // Enter goes down from A2, which by then is in a hidden row, to A3.
  await ben.page.keyboard.type('a');
  await leaveOut(anna, 'a');
  await expect.poll(() => anna.editor.evaluate(() => editor.kwe_hasSharedAll())).toBe(true);
  await ben.page.keyboard.press('Enter');
  await expect.poll(() => ben.editor.evaluate(() => editor.view.sheet!.getRowHidden(1))).toBe(true);
  expect(await place()).toBe('A3 of A3');
  await leaveOut(anna, null);
  await expect.poll(() => ben.editor.evaluate(() => editor.view.sheet!.getRowHidden(1))).toBe(false);
  // His own steps: rows that he hides come back by the next command, or by undo.
  await select(ben.editor, 'A2');
  await ben.editor.evaluate(() => editor.kwe_hideTracks(true));
  expect(await place()).toBe('A3 of A3');
  await ben.editor.evaluate(() => editor.kwe_showTracks(true));
  // The steps were hide, then show. The first undo takes back the show, so row 2 is hidden again
  // and Ben is at A3; the second takes back the hide, which brings him to A2; redo hides once
  // more.
  await ben.page.keyboard.press('Control+Z');
  expect(await place()).toBe('A3 of A3');
  await ben.page.keyboard.press('Control+Z');
  expect(await place()).toBe('A2 of A2');
  await ben.page.keyboard.press('Control+Y');
  expect(await place()).toBe('A3 of A3');
  // Row 2 is hidden now, and going there by name is allowed: y is written into A2. Picking cells
  // in between, as done next, has to return to that place too.
  await ben.editor.evaluate(() => editor.view.goToOrName('A2'));
  await type('y');
  await ben.editor.evaluate(() => {
    editor.kwe_startPicking();
    editor.view.select(editor.view.sheet!.getRange2('C5')!.bbox);
    editor.kwe_endPicking();
  });
  expect(await place()).toBe('A2 of A2');
  // Leaving for the other sheet and coming back doesn't count as going to the hidden row, so he is
  // moved to A3.
  await ben.editor.evaluate(() => [1, 0].map((index) => editor.view.showSheet(index)));
  expect(await place()).toBe('A3 of A3');
  // A formula goes there, though its cells are chosen on another sheet.
  await ben.editor.evaluate(() => editor.view.goToOrName('B2'));
  // B2 is in the hidden row as well. The entry begins there, takes its reference from the other
  // sheet, and has to come back. The undo afterwards removes the formula, so that the list at the
  // end has none in B2.
  await ben.page.keyboard.type('=');
  await ben.editor.getByRole('tab', { name: 'More' }).click();
  await ben.editor.evaluate(() => editor.view.editor.refer(editor.view.sheet!.getRange2('A1')!.bbox));
  await ben.page.keyboard.press('Control+Shift+Enter');
  expect(await place()).toBe('B2 of B2');
  await ben.page.keyboard.press('Control+Z');
  // Rows that were hidden together come back together.
  await ben.editor.evaluate(() => {
    editor.kwe_showTracks(true);
    for (const name of ['A2', 'A4']) editor.view.addSelection(editor.view.sheet!.getRange2(name)!.bbox);
    editor.kwe_hideTracks(true);
    editor.kwe_showTracks(true);
  });
  expect(await ben.editor.evaluate(() => [1, 3].map((row) => editor.view.sheet!.getRowHidden(row)))).toEqual([
    false,
    false,
  ]);
  await select(ben.editor, 'A2');
  await ben.editor.evaluate(() => editor.kwe_hideTracks(true));
  // Of a block, the first cell that is seen is typed into.
  await select(ben.editor, 'A2:A5');
  // The block begins in hidden row 2, so z goes into A3 and y stays in A2.
  await ben.page.keyboard.type('z');
  await ben.page.keyboard.press('Enter');
  expect(await read(ben.editor)).toEqual(['A1 Name', 'A2 y', 'A3 z', 'A4 x', 'A5 d']);
  expect([...anna.errors, ...ben.errors]).toEqual([]);
});
