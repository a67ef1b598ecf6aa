/*
 * Drives a page of user interface controls in a real browser and compares what they report, where
 * the focus is and what stays visible. Every test begins with openBoard, which loads the page anew
 * and demands that it loads without errors. Keys, mouse or touch then work the controls, which
 * write lines into a `log` array on the window. reports reads that array and empties it, so an
 * expected list covers just the steps since the previous reading. Tests without device options
 * share one page, and therefore its storage and its viewport, one after the other.
 */
import type { BrowserContextOptions, Page } from 'playwright-core';
import { afterEach, beforeAll, expect, inject, test } from 'vitest';
import type { NotificationCenter } from '#ombrel/apps/common/main/lib/core/NotificationCenter.ts';
import { devtoolsOf, useBrowser } from './browser.ts';

const browser = useBrowser();

/** One page for all tests has the board's many modules at hand. */
let shared: Awaited<ReturnType<typeof browser.open>>;
// Has to be finished before the first openBoard, which takes the page and its list of errors from
// here.
beforeAll(async () => {
  shared = await browser.open('about:blank');
});
// Recent colours, fonts and the like would otherwise pass from one test to the next. The page must
// have left about:blank by now, because that document has no origin that grants access to
// localStorage.
afterEach(() => shared.page.evaluate(() => localStorage.clear()));

/**
 * With device options it opens a page of its own, since touch and mobile mode belong to a browser
 * context and cannot be switched on later. Without them it navigates the shared page again, which
 * resets the state held by scripts but not the storage.
 */
async function openBoard(query = '', device?: BrowserContextOptions): Promise<Page> {
  const { page, errors } = device ? await browser.open('about:blank', device) : shared;
  // Emptied in place, because the array belongs to the opened page and a new one here would be
  // unknown to it. It happens before the navigation, so that errors during loading count and those
  // of an earlier test do not.
  errors.length = 0;
  await page.goto(new URL(`tests/pages/controls.html${query}`, inject('sources')).href);
  // The attribute marks the end of the page's own set-up; the errors are compared after it, when
  // the controls have been built.
  await page.waitForSelector('[data-done]');
  expect(errors).toEqual([]);
  return page;
}

/** What the controls have reported since the last call. */
const reports = (page: Page): Promise<string[]> =>
  page.evaluate(() => (window as unknown as { log: string[] }).log.splice(0));
/**
 * Waits for each key before sending the next, so the order holds and the focus may move between
 * two keys.
 */
const press = async (page: Page, ...keys: string[]): Promise<void> => {
  for (const key of keys) await page.keyboard.press(key);
};
/**
 * Gives the trimmed text of the focused element, or an empty string without one. An input has no
 * text content, so tests that expect the focus in a field compare its id instead.
 */
const focused = (page: Page): Promise<string> => page.evaluate(() => document.activeElement?.textContent?.trim() ?? '');

test('keys open a menu, find its items by letters, enter sub-menus and leave them', async () => {
  const page = await openBoard();
  await page.focus('#align button');
  await press(page, 'ArrowDown', 'ArrowDown');
  expect(await focused(page)).toBe('Align');
  const found = [];
  // Three items begin with the letter, so the fourth press shows that the search goes round to the
  // first of them again.
  for (const letter of ['b', 'b', 'b', 'b']) {
    await press(page, letter);
    found.push(await focused(page));
  }
  expect(found).toEqual(['Bold', 'Border', 'Box', 'Bold']);
  await press(page, 'Escape');
  expect(await page.locator('#align.open').count()).toBe(0);

  await page.focus('#headers button');
  // ArrowRight enters the sub-menu of the item that the arrows reached, and ArrowLeft below must
  // return to that same item, not to the start of the menu.
  await press(page, 'Enter', 'ArrowDown', 'ArrowDown', 'ArrowRight');
  expect(await focused(page)).toBe('Top of page');
  await press(page, 'ArrowLeft');
  expect(await focused(page)).toContain('Page number');
  // The line and the disabled item have no place among the keys' stops.
  await press(page, 'ArrowDown');
  expect(await focused(page)).toBe('Different first page');
  await press(page, 'Enter');
  // Counts open parts on the whole page, so a sub-menu left behind would be noticed too.
  expect(await page.locator('.open').count()).toBe(0);
  // Looks for one line among others, because opening the menu may add a report of its own.
  expect(await reports(page)).toContain('menu Different first page');
});

test('suggestions are chosen while the focus stays in the text', async () => {
  const page = await openBoard();
  await page.click('#formula');
  await page.keyboard.type('SU');
  // The focus never enters the list, so the marked entry is known by its class. textContent fails
  // when the locator finds several elements, which also proves that one entry at most is marked.
  const marked = () => page.locator('a.focus').textContent();
  // Up from the start goes round to the end of the list, at SUMSQ. Of the two presses down, the
  // first goes round to the top and the second reaches SUMIF.
  await press(page, 'ArrowUp');
  expect(await marked()).toContain('SUMSQ');
  await press(page, 'ArrowDown', 'ArrowDown');
  expect(await marked()).toContain('SUMIF');
  expect(await page.evaluate(() => document.activeElement?.id)).toBe('formula');
  await press(page, 'Enter');
  expect(await reports(page)).toEqual(['function SUMIF']);
  expect(await page.locator('.open').count()).toBe(0);
  // Sideways keys close the list and still move in the text.
  await page.keyboard.type('M');
  await press(page, 'ArrowLeft');
  expect(await page.locator('.open').count()).toBe(0);
  // Choosing SUMIF has reported it but left the typed text to the page: SU and M put the caret at
  // 3, and ArrowLeft moves it to 2.
  expect(await page.$eval('#formula', (input) => (input as HTMLInputElement).selectionStart)).toBe(2);
});

test('a press on an item reports it and closes the menu; a disabled one does neither', async () => {
  const page = await openBoard();
  await page.click('#headers button');
  await page.click('text=Remove');
  // The press on the disabled item leaves the menu open. That it was not reported either shows
  // further down, where the one line about a menu names another item.
  expect(await page.locator('#headers.open').count()).toBe(1);
  // The pointer has to rest on the parent item first, since the entry clicked next belongs to its
  // sub-menu.
  await page.hover('text=Page number');
  await page.click('text=Bottom of page');
  expect(await page.locator('.open, .over').count()).toBe(0);
  // Leaves out the lines that pressing the button itself adds, such as "click headers".
  expect((await reports(page)).filter((line) => line.startsWith('menu'))).toEqual(['menu Bottom of page']);
  await page.click('#headers button');
  await page.click('h2');
  expect(await page.locator('.open').count()).toBe(0);
});

test('under a finger a sub-menu stays open, and the toolbar leaves the focus in the text', async () => {
  const phone = await openBoard('', { hasTouch: true, isMobile: true, viewport: { width: 412, height: 800 } });
  await phone.tap('#name');
  // A press on a button usually takes the focus; here it has to remain in the field, so that a
  // command can apply to the text being edited.
  await phone.tap('#bold');
  expect(await phone.evaluate(() => document.activeElement?.id)).toBe('name');
  await phone.tap('#headers button');
  await phone.tap('text=Page number');
  // Gives a delayed closing time to happen. Without the pause the next tap could hit the sub-menu
  // before it vanished, and the test would pass for the wrong reason.
  await phone.waitForTimeout(400);
  await phone.tap('text=Top of page');
  expect(await reports(phone)).toEqual(['click bold', 'click headers', 'menu Top of page']);
});

test('a list of 1000 entries opens at once, with the chosen one in view', async () => {
  const page = await openBoard();
  const devtools = await devtoolsOf(page);
  // What the page itself has to do, however busy the machine is.
  await devtools.send('Performance.enable', { timeDomain: 'threadTicks' });
  const worked = async (): Promise<number> => {
    const { metrics } = await devtools.send('Performance.getMetrics');
    // The metric is in seconds and grows as long as the page lives, so it is turned into
    // milliseconds and read twice: from 0.30 to 0.42 makes 120 ms.
    return 1000 * metrics.find(({ name }) => name === 'TaskDuration')!.value;
  };
  const before = await worked();
  await page.evaluate(async () => {
    document.querySelector<HTMLElement>('#long .dropdown-toggle')!.click();
    // Waits for the next frame, so that work which opening the list puts off until then is not
    // left out by ending right after the click.
    await new Promise(requestAnimationFrame);
  });
  const time = (await worked()) - before;
  // Printed before the comparison, so the figure is there when the limit is exceeded as well.
  console.log(`a list of 1000 entries: ${time.toFixed(0)} ms`);
  expect(time).toBeLessThan(250);
  expect(await page.locator('#long .selected').isVisible()).toBe(true);
  // Visibility alone does not tell whether an entry is scrolled out of its list, so the two boxes
  // are compared: the entry must lie wholly between the top and bottom edges.
  const [list, item] = await Promise.all(
    ['#long .dropdown-menu', '#long .selected'].map((selector) => page.locator(selector).boundingBox()),
  );
  expect(item!.y).toBeGreaterThan(list!.y);
  expect(item!.y + item!.height).toBeLessThan(list!.y + list!.height);
});

test('an editable list commits typed text once, and never half of it', async () => {
  const page = await openBoard();
  const input = page.locator('#size input');
  await input.fill('13.5');
  await input.press('Enter');
  // Leaving the field is another occasion to commit. As Enter has already done so, the list of
  // reports must still hold a single line.
  await page.click('h2');
  expect(await reports(page)).toEqual(['size typed 13.5']);
  // What it was before counts as well, and a list that is left alone leaves the text alone.
  await input.fill('11');
  // Here there was no Enter, so leaving the field is what commits 11.
  await page.click('h2');
  await input.fill('13.5');
  await input.press('Enter');
  await page.click('#size .dropdown-toggle');
  await press(page, 'Escape');
  expect(await input.inputValue()).toBe('13.5');
  expect(await reports(page)).toEqual(['size typed 11', 'size typed 13.5']);
  // An unfinished entry: the user types 1 and then turns to the list.
  await input.fill('1');
  await page.click('#size .dropdown-toggle');
  // Drops whatever opening the list reports, so that the next comparison sees the choice alone.
  // The typed 1 must not follow it as a second change.
  await reports(page);
  await page.click('#size li >> text=24');
  expect(await reports(page)).toEqual(['size selected 24']);
  await input.fill('99');
  // Escape gives up the typed 99 and returns to the last value in force, the 24 chosen from the
  // list.
  await input.press('Escape');
  expect(await input.inputValue()).toBe('24');
});

test('a dialog keeps the focus, takes the text of its field, and gives the focus back', async () => {
  const page = await openBoard();
  await page.click('#open-window');
  expect(await page.evaluate(() => document.activeElement?.id)).toBe('title');
  // Four stops lie inside the dialog, so four presses go round to the title again. Without the
  // trap the focus would end up on the page behind.
  await press(page, 'Tab', 'Tab', 'Tab', 'Tab');
  expect(await page.evaluate(() => document.activeElement?.id)).toBe('title');
  await page.keyboard.type('Annual report');
  await press(page, 'Enter');
  // The order matters: the field hands over its text before the dialog reports ok, so a handler of
  // the latter finds the new title.
  expect(await reports(page)).toEqual(['title Annual report', 'window ok']);
  expect(await page.locator('.kwe-window').count()).toBe(0);
  expect(await page.evaluate(() => document.activeElement?.id)).toBe('open-window');
  // The mask outlasts the window for a moment and would catch the next click, so the test waits
  // until it is hidden.
  await page.waitForSelector('.modals-mask', { state: 'hidden' });

  await page.click('#open-warning');
  await page.click('text=show this message again');
  await press(page, 'Escape');
  // The last word is the state of the box ticked above; a warning closed with the box untouched
  // reports false.
  expect(await reports(page)).toEqual(['warning close true']);
});

test('in a dialog, Enter chooses from an open list, and Tab goes on from there past what is disabled', async () => {
  const page = await openBoard();
  await page.click('#open-window');
  await page.evaluate(() => {
    // Disabled fields keep their place in the order of the page.
    const field = document.querySelector<HTMLInputElement>('#page-setup #title')!;
    // With this tabIndex the field still looks like a stop to code that collects stops by that
    // property, yet a disabled field cannot take the focus.
    field.tabIndex = 0;
    field.disabled = true;
  });
  const combo = page.locator('#page-setup .combobox input');
  // Keys that a busy page hears all at once have the same effect as slow ones.
  await combo.evaluate((input) => {
    // The click and both keys run within one task, so no timer or frame gets a turn between them.
    // A list that prepared its keys later would miss ArrowDown, or leave Enter to the dialog.
    (input as HTMLElement).click();
    // The target is looked up anew for each key, because the first one may move the focus from the
    // field into the list.
    for (const [key, keyCode] of [
      ['ArrowDown', 40],
      ['Enter', 13],
    ] as const)
      document.activeElement!.dispatchEvent(
        new KeyboardEvent('keydown', { key, keyCode, bubbles: true, cancelable: true }),
      );
  });
  // Enter has been used up by the list; had it reached the dialog as well, the window would be
  // confirmed and gone.
  expect(await page.locator('#page-setup').count()).toBe(1);
  expect(await combo.inputValue()).toBe('Letter');
  expect(await combo.evaluate((input) => input === document.activeElement)).toBe(true);
  // Three presses make the round here instead of four, since the disabled title is passed over.
  await press(page, 'Tab', 'Tab', 'Tab');
  expect(await combo.evaluate((input) => input === document.activeElement)).toBe(true);
});

test('in a dialog, Enter presses a button that keys led to, and confirms after a click on it', async () => {
  const page = await openBoard();
  await page.click('#open-window');
  await page.evaluate(() => {
    // The button is added after the dialog has opened, so the dialog has to judge it when the key
    // comes, not from a list made at the start.
    const button = Object.assign(document.createElement('button'), { id: 'inner', textContent: 'Add' });
    button.addEventListener('click', () => (window as unknown as { log: string[] }).log.push('added'));
    document.querySelector('#page-setup .b')!.append(button);
  });
  await page.focus('#page-setup .combobox input');
  // The round of Tabs makes the keyboard the last thing used before a script moves the focus, so
  // the button counts as reached by keys.
  await press(page, 'Tab', 'Tab', 'Tab', 'Tab');
  await page.focus('#inner');
  await press(page, 'Enter');
  expect([await reports(page), await page.locator('#page-setup').count()]).toEqual([['added'], 1]);
  await page.click('#inner');
  // The button has the focus as before, but a pointer brought it there. Enter therefore goes to
  // the dialog: "added" comes from the click alone, and "window ok" from the key.
  await press(page, 'Enter');
  expect([await reports(page), await page.locator('#page-setup').count()]).toEqual([['added', 'window ok'], 0]);
});

test('dialogs on top of each other share one mask, which goes with the last', async () => {
  const page = await openBoard();
  // Keeps a handle on the array inside the page instead of a copy. The listener goes on filling it
  // while dialogs close, and its content is fetched at the end.
  const notices = await page.evaluateHandle(() => {
    const heard: boolean[] = [];
    const { hub } = (window as unknown as { controls: { hub: Pick<typeof NotificationCenter, 'on'> } }).controls;
    hub.on('modal:close', (_window: unknown, isMaskGone: boolean) => heard.push(isMaskGone));
    return heard;
  });
  await page.click('#open-window');
  // Clicked by script, because the mask lies over the button and would stop a real pointer.
  await page.evaluate(() => document.getElementById('open-warning')!.click());
  // The mask counts the windows above it. It goes from 2 to 1 with the first Escape and may hide
  // once the second has closed the last window.
  expect(await page.getAttribute('.modals-mask', 'counter')).toBe('2');
  expect(await page.locator('#page-setup.dethrone').count()).toBe(1);
  await press(page, 'Escape');
  expect(await page.locator('#page-setup.dethrone').count()).toBe(0);
  // Long enough for a mistaken fading of the mask to show; checking at once would still find it
  // visible.
  await page.waitForTimeout(400);
  expect(await page.locator('.modals-mask').isVisible()).toBe(true);
  await press(page, 'Escape');
  await page.waitForSelector('.modals-mask', { state: 'hidden' });
  // One entry for each closing, in order: the mask stays after the first and goes with the second.
  expect(await notices.jsonValue()).toEqual([false, true]);
});

test('a question stays in the middle when a phone is turned', async () => {
  const page = await openBoard();
  // The page is shared, so its size is remembered here and put back at the end for the tests that
  // follow.
  const before = page.viewportSize()!;
  await page.setViewportSize({ width: 780, height: 390 });
  await page.evaluate(() => document.getElementById('open-warning')!.click());
  await page.setViewportSize({ width: 390, height: 780 });
  const beside = () =>
    page.$eval('.kwe-window', (frame) => {
      const { left, right } = frame.getBoundingClientRect();
      // The left margin less the right one. A window from 45 to 345 on a screen 390 wide has 45 on
      // both sides, which gives 0.
      return Math.round(left - (innerWidth - right));
    });
  // Asked repeatedly, as the window may be moved some time after the resizing. One pixel is
  // allowed for rounding.
  await expect.poll(async () => Math.abs(await beside())).toBeLessThanOrEqual(1);
  await page.setViewportSize(before);
});

test('a question that outlives the dialog which asked it has the keys until it is answered', async () => {
  const page = await openBoard();
  // Takes the last match, because two dialogs with the same id are open at once and the later one
  // is on top. A script clicks, since the mask and the windows cover what lies below.
  const click = (selector: string) =>
    page.evaluate((found) => [...document.querySelectorAll<HTMLElement>(found)].at(-1)!.click(), selector);
  await click('#open-window');
  await click('#open-window');
  await click('#open-warning');
  // Confirms the upper of the two dialogs while the question still stands above it. The lower
  // dialog must not come forward yet, so it keeps its mark.
  await click('#page-setup .dlg-btn.primary');
  expect(await page.locator('#page-setup.dethrone').count()).toBe(1);
  await reports(page);
  await press(page, 'Escape');
  expect(await reports(page)).toEqual(['warning close false']);
  expect(await page.locator('#page-setup:not(.dethrone)').count()).toBe(1);
  // Once the question is answered, the focus has to land in the dialog that remains, or the next
  // Escape would not reach it.
  expect(await page.evaluate(() => document.activeElement?.closest('#page-setup') !== null)).toBe(true);
  await press(page, 'Escape');
  await page.waitForSelector('.modals-mask', { state: 'hidden' });
});

test('a finger reads what is wrong with a field', async () => {
  const phone = await openBoard('', { hasTouch: true, isMobile: true });
  // There is no pointer to hover with, so the tap on the sign beside the field has to open the
  // tooltip, and a tap elsewhere has to remove it.
  await phone.tap('.input-field:has(#wrong) .input-error');
  expect(await phone.textContent('.tooltip')).toBe('Not a range');
  await phone.tap('h2');
  expect(await phone.locator('.tooltip').count()).toBe(0);
});

test('a dialog moves by its header, and grows by its edges within its limits', async () => {
  const page = await openBoard();
  await page.click('#open-window');
  const frame = page.locator('.kwe-window');
  const drag = async (selector: string, x: number, y: number): Promise<void> => {
    const box = (await page.locator(selector).boundingBox())!;
    await page.mouse.move(box.x + box.width / 2, box.y + box.height / 2);
    await page.mouse.down();
    // Sends the movement in several parts, as a real pointer does, so handlers that follow each
    // move get more than one.
    await page.mouse.move(box.x + box.width / 2 + x, box.y + box.height / 2 + y, { steps: 3 });
    await page.mouse.up();
  };
  // Much farther than the screen reaches, so the window must stop in the corner at 0, 0.
  await drag('.kwe-window .title', -4000, -4000);
  expect(await frame.boundingBox()).toMatchObject({ x: 0, y: 0, width: 320 });
  await drag('.kwe-window .title', 200, 100);
  // The corners have the class of their side too, so they are excluded to get the plain edge. The
  // width goes from 320 to 380 and the left side stays at 200.
  await drag('.resize-border.right:not(.top, .bottom)', 60, 0);
  expect(await frame.boundingBox()).toMatchObject({ x: 200, y: 100, width: 380 });
  // The right edge stays where it is, also where the width has reached its least.
  await drag('.resize-border.left:not(.top, .bottom)', 500, 0);
  expect(await frame.boundingBox()).toMatchObject({ x: 320, width: 260 });
});

test('a number field converts units, stays in its range, and counts a held key as one change', async () => {
  const page = await openBoard();
  const input = page.locator('#width input');
  const type = async (text: string): Promise<string> => {
    await input.fill(text);
    await input.press('Enter');
    return input.inputValue();
  };
  expect(await type('1"')).toBe('2.54 cm');
  // A point is 1/72 inch, so 12 of them are 2.54 / 6 cm, rounded to six decimals.
  expect(await type('12 pt')).toBe('0.423333 cm');
  expect(await type('5 mm ')).toBe('0.5 cm');
  expect(await type('2 in')).toBe('5.08 cm');
  await input.fill('5 mm');
  // The text has not been committed yet, so the key first has to read it as 0.5 cm and then add a
  // step of 0.1.
  await press(page, 'ArrowUp');
  expect(await input.inputValue()).toBe('0.6 cm');
  // A bare number is taken in the field's unit and cut to the upper limit of 55. Text that is no
  // number then leaves that value as it was.
  expect(await type('900')).toBe('55 cm');
  expect(await type('nonsense')).toBe('55 cm');
  expect(await type('3')).toBe('3 cm');
  await reports(page);
  // Playwright sends one keydown here and no repeats, so the field itself has to go on counting
  // until the key is released.
  await page.keyboard.down('ArrowUp');
  // From 3 in steps of 0.1 this takes several changes, yet they make a single report.
  await expect.poll(async () => Number.parseFloat(await input.inputValue())).toBeGreaterThan(3.2);
  await page.keyboard.up('ArrowUp');
  expect(await reports(page)).toHaveLength(1);
});

test('arrow keys follow a gallery as it is seen, and Enter chooses', async () => {
  const page = await openBoard();
  await page.focus('[aria-label="Shapes"]');
  // Up and down go by the rows on the screen, so the entry reached depends on how many fit side by
  // side.
  await press(page, 'ArrowDown', 'ArrowDown', 'ArrowRight', 'ArrowRight', 'Enter');
  expect(await reports(page)).toEqual(['gallery btn-field']);
});

test('Shift selects a range of rows from where the last plain press was', async () => {
  const page = await openBoard();
  const selected = () => page.locator('.listview .selected').allTextContents();
  await page.click('text=Row 3');
  await page.click('text=Row 1', { modifiers: ['Shift'] });
  expect(await selected()).toEqual(['Row 1', 'Row 2', 'Row 3']);
  // Row 3 is still the starting point, though Row 1 was pressed last: a press with Shift does not
  // move it. The new range replaces the old one, so Rows 1 and 2 drop out.
  await page.click('text=Row 4', { modifiers: ['Shift'] });
  expect(await selected()).toEqual(['Row 3', 'Row 4']);
  // Control changes this one row and leaves the others alone; as Row 3 was selected, it is taken
  // out.
  await page.click('text=Row 3', { modifiers: ['Control'] });
  expect(await selected()).toEqual(['Row 4']);
});

test('a closed branch hides all its rows, and opens as it was', async () => {
  const page = await openBoard();
  const rows = () => page.locator('.tree-item:not(.hidden) .name').allTextContents();
  const caret = (name: string) => page.locator('.tree-item', { hasText: name }).locator('.tree-caret');
  await caret('Section 2').click();
  expect(await rows()).toContain('Deep');
  // Closes the branch above an open one. The rows two levels down must go as well, and must be
  // back after the next press because Section 2 itself was never closed.
  await caret('Chapter 1').click();
  expect(await rows()).toEqual(['Chapter 1', 'Chapter 2']);
  await caret('Chapter 1').click();
  expect(await rows()).toContain('Deep');

  // The same by keys: to the row above, which closes and opens, and into it.
  const selected = () => page.locator('.tree-item.selected .name').textContent();
  await page.locator('.tree-item .name', { hasText: 'Deep' }).click();
  // The first press goes from Deep up to Section 2, the second closes that branch, and the third
  // goes on to Chapter 1.
  await press(page, 'ArrowLeft', 'ArrowLeft', 'ArrowLeft');
  expect(await selected()).toBe('Chapter 1');
  await press(page, 'ArrowLeft');
  expect(await rows()).toEqual(['Chapter 1', 'Chapter 2']);
  // The first press opens Chapter 1 and the second enters its first row. Deep stays away, because
  // Section 2 was closed by keys on the way up.
  await press(page, 'ArrowRight', 'ArrowRight');
  expect(await rows()).not.toContain('Deep');
  expect(await selected()).toContain('A section');
});

test('mixed colours are kept, the newest last and each once', async () => {
  const page = await openBoard();
  const mix = async (hex: string): Promise<void> => {
    await page.click('#more-colors');
    await page.fill('.color-text', hex);
    await page.click('.extended-color-dlg .primary');
  };
  await mix('12ab34');
  // Three digits are not read as the short form of CSS but filled up with zeros from the left, so
  // F00 becomes 000F00.
  await mix('F00');
  // As pages write it.
  await mix('#12AB34');
  expect(await reports(page)).toEqual(['color 12ab34', 'color 000f00', 'color 12ab34']);
  const shown = () =>
    page.$$eval('.palette-color-dynamiccolors a[color]', (cells) => cells.map((cell) => cell.getAttribute('color')));
  // Mixing the first colour again neither adds a cell nor moves the old one.
  expect(await shown()).toEqual(['12AB34', '000F00']);
  // Discards all that the page's scripts hold, so the colours can come back only from storage.
  await page.reload();
  await page.waitForSelector('[data-done]');
  expect(await shown()).toEqual(['12AB34', '000F00']);
  // However often the palette has taken other colours.
  await page.click('.palette-color.color-C00000');
  expect(await reports(page)).toEqual(['color C00000']);
});

test('a mixed colour has the channels that its fields show', async () => {
  const page = await openBoard();
  await page.click('#more-colors');
  await page.fill('.color-text', '102030');
  const channel = page.locator('.spin-r input');
  const type = async (text: string): Promise<string> => {
    await channel.click();
    await press(page, 'Control+a');
    // Inserts the text without key presses, so it reaches the field even where single keys are
    // filtered.
    await page.keyboard.insertText(text);
    await press(page, 'Tab');
    return `${await channel.inputValue()} ${await page.inputValue('.color-text')}`;
  };
  // The red part of 102030 is 10 in hexadecimal, which is 16. Text that is no number restores it.
  expect(await type('none')).toBe('16 102030');
  // These are the Arabic-Indic digits for 128, which is 80 in hexadecimal.
  expect(await type('١٢٨')).toBe('128 802030');
  expect(await type('0.125')).toBe('0 002030');
  await channel.click();
  await press(page, 'Control+a');
  await page.keyboard.type('12.5');
  await press(page, 'Tab');
  // This time the keys are typed one by one; the half is rounded up to a whole channel value.
  expect(await channel.inputValue()).toBe('13');
});

test('a colour button offers the automatic colour, a palette for the keys, and more', async () => {
  const page = await openBoard();
  const toggle = page.locator('#color .dropdown-toggle');
  const bar = () => page.$eval('#color .btn-color-value-line', (line) => (line as HTMLElement).style.background);
  await toggle.click();
  await page.click('#color .menu-item >> text=Automatic');
  expect(await bar()).toBe('rgb(0, 0, 0)');
  await toggle.focus();
  await press(page, 'ArrowDown', 'ArrowDown', 'ArrowDown');
  // From the palette's first cell up to the item above it, and in again.
  await press(page, 'ArrowUp');
  expect(await focused(page)).toBe('Automatic');
  await press(page, 'ArrowDown', 'ArrowRight', 'ArrowRight', 'Enter');
  // The first report comes from the click on Automatic, the second from Enter in the palette.
  const [auto, chosen] = await reports(page);
  expect(auto).toBe('font colour auto');
  expect(chosen).toContain('font colour');
  expect(await page.locator('.open').count()).toBe(0);
});

test('the ribbon moves what does not fit behind its More button, and back', async () => {
  const page = await openBoard();
  const groups = () => page.locator('.panel.active > .group').count();
  const all = await groups();
  await page.setViewportSize({ width: 420, height: 700 });
  // The groups are moved after the resizing, so the test waits for the button before it counts.
  await page.waitForSelector('.slot-btn-more button');
  const left = await groups();
  expect(left).toBeLessThan(all);
  await page.click('.slot-btn-more button');
  // No group may be lost or doubled: if two of five stay in the panel, three must be in the
  // container.
  expect(await page.locator('.more-container .group').count()).toBe(all - left);
  expect(await page.locator('.more-container .btn').last().isVisible()).toBe(true);
  await page.setViewportSize({ width: 1280, height: 700 });
  await page.waitForSelector('.slot-btn-more', { state: 'detached' });
  expect(await groups()).toBe(all);
});

test('the folded ribbon opens a panel on demand', async () => {
  const page = await openBoard();
  const isOpen = () => page.locator('.box-controls').isVisible();
  // A double click folds the ribbon; a single one on a tab then shows its panel until a press
  // elsewhere.
  await page.dblclick('.ribtab >> text=Home');
  expect(await isOpen()).toBe(false);
  await page.click('.ribtab >> text=Insert');
  expect(await isOpen()).toBe(true);
  expect(await page.locator('.panel.active').getAttribute('data-tab')).toBe('ins');
  await page.mouse.click(600, 600);
  expect(await isOpen()).toBe(false);
  await page.evaluate(() =>
    (window as unknown as { controls: { ribbon: { setFolded(value: boolean): void } } }).controls.ribbon.setFolded(
      false,
    ),
  );
  // The tab chosen while the ribbon was folded remains the active one after unfolding.
  expect(await page.locator('.ribtab.active').textContent()).toBe('Insert');
});

test('a month after the 31st is the next one, also when it is shorter', async () => {
  const page = await openBoard();
  await page.click('.next-arrow button');
  // Raising the month alone would turn 31 January 2024 into 31 February, which JavaScript dates
  // carry over to 2 March.
  expect(await page.textContent('.calendar-title')).toBe('February 2024');
  await page.focus('.calendar-cell.current');
  // The day after the current cell is the first of a month, so the step has to cross from one
  // month into another.
  await press(page, 'ArrowRight', 'Enter');
  expect(await reports(page)).toEqual(['date 1']);
});

test('a stop added to a gradient takes a colour between its neighbours', async () => {
  const page = await openBoard();
  const colors = await page.evaluate(() => {
    const { gradient } = (
      window as unknown as {
        controls: {
          gradient: import('#ombrel/apps/common/main/lib/component/fields/MultiSliderGradient.ts').MultiSliderGradient;
        };
      }
    ).controls;
    gradient.setColorValue('FF0000', 0);
    gradient.setColorValue('0000FF', 1);
    // The colour is left undefined, so it is worked out from the neighbours: half of 255 is 127.5,
    // rounded to 128, or 80 in hexadecimal, for red and for blue.
    gradient.addNewThumb(undefined, 25, 0);
    return gradient.getColorValues();
  });
  expect(colors.slice(0, 3)).toEqual(['#FF0000', '#800080', '#0000FF']);
});

test('the table picker reports the size under the pointer', async () => {
  const page = await openBoard();
  await page.locator('.dimension-picker canvas').click({ position: { x: 70, y: 30 } });
  // Columns come first, then rows, both counted from one. With cells of 20 pixels, 70 would lie in
  // the fourth column and 30 in the second row.
  expect(await reports(page)).toEqual(['table 4 2']);
});

test('a font name is completed while it is typed, and the fonts used last come first', async () => {
  const page = await openBoard();
  const input = page.locator('#fonts input');
  await input.click();
  await page.keyboard.press('Control+a');
  await page.keyboard.type('ca');
  await page.waitForFunction(() => document.querySelector<HTMLInputElement>('#fonts input')!.value === 'Calibri');
  // The completed rest is selected, so the new letter replaces it: "ca" and "m" make "cam", which
  // leads to Cambria.
  await page.keyboard.type('m');
  await page.waitForFunction(() => document.querySelector<HTMLInputElement>('#fonts input')!.value === 'Cambria');
  await press(page, 'Enter');
  // A shortened name is not completed again, and a name that no font has is a new one.
  await page.keyboard.press('Control+a');
  await page.keyboard.type('Geo');
  await page.waitForFunction(() => document.querySelector<HTMLInputElement>('#fonts input')!.value === 'Georgia');
  // Delete removes the completed "rgia" and Backspace the "o". The pause afterwards gives a late
  // completion the time to spoil the result.
  await press(page, 'Delete', 'Backspace');
  await page.waitForTimeout(200);
  expect(await input.inputValue()).toBe('Ge');
  await page.keyboard.press('Control+a');
  await page.keyboard.type('My own');
  await press(page, 'Enter');
  await page.click('#fonts .dropdown-toggle');
  await page.click('#fonts li >> text=Verdana');
  expect(await reports(page)).toEqual(['font Cambria', 'font My own (new)', 'font Verdana']);
  await page.click('#fonts .dropdown-toggle');
  // The newest stands first. "My own" was chosen between the two but is not listed, and Georgia
  // was merely completed, never confirmed.
  expect((await page.locator('#fonts li').allTextContents()).slice(0, 3)).toEqual(['Verdana', 'Cambria', 'Arial']);
  // One of the latest that is chosen again stays marked where it goes.
  await page.locator('#fonts li').nth(1).click();
  await page.click('#fonts .dropdown-toggle');
  expect(await page.locator('#fonts li.selected').allTextContents()).toEqual(['Cambria']);
  // The name counts also where people go on by Tab, and with the blank that phones add.
  await press(page, 'Escape');
  await reports(page);
  await page.click('h2');
  await input.click();
  await page.keyboard.press('Control+a');
  await page.keyboard.type('Ver');
  await page.waitForFunction(() => document.querySelector<HTMLInputElement>('#fonts input')!.value === 'Verdana');
  await press(page, 'Tab');
  // Upper and lower case and the blank at the end make no difference, so the known font is
  // reported under its proper name and not as a new one.
  await input.fill('arial ');
  await press(page, 'Enter');
  expect(await reports(page)).toEqual(['font Verdana', 'font Arial']);
});

test('languages and shapes chosen last stand on top, each once', async () => {
  const page = await openBoard();
  const choose = async (caption: string): Promise<void> => {
    await page.click('#language button');
    // A language chosen earlier also has a row on top, so the last match is the one in the full
    // list.
    await page.locator('#language li', { hasText: caption }).last().click();
  };
  for (const caption of ['Français', 'Italiano', 'Français', 'Deutsch']) await choose(caption);
  const rows = await page.locator('#language li').allTextContents();
  // Two rows are kept on top. After Français, Italiano and Français again, Deutsch pushes Italiano
  // out; the full list starts with the second Deutsch.
  expect(rows.slice(0, 4)).toEqual(['Deutsch', 'Français', 'Deutsch', 'English']);

  await page.click('#shapes button');
  expect(await page.locator('.recent-items').isVisible()).toBe(false);
  // The index is not unique within the menu, so the position among the matches settles which shape
  // is meant.
  await page.click('#shapes .item[data-index="2"] >> nth=0');
  await page.click('#shapes button');
  await page.click('#shapes [data-index="1"] >> nth=-1');
  await page.click('#shapes button');
  const recent = page.locator('.recent-items .item');
  expect(await recent.evaluateAll((items) => items.map((item) => item.getAttribute('aria-label')))).toEqual([
    'btn-notes',
    'btn-text',
  ]);
});

test('keys go from a gallery in a menu to the items below it, and back', async () => {
  const page = await openBoard();
  await page.focus('#shapes button');
  await press(page, 'Enter', 'ArrowDown', 'ArrowDown', 'ArrowDown');
  expect(await focused(page)).toBe('Edit points');
  // Up from the item must go back into the gallery, so that Enter chooses a shape there instead of
  // Edit points.
  await press(page, 'ArrowUp', 'Enter');
  expect(await reports(page)).toEqual(['shape btn-symbol']);
  expect(await page.locator('#shapes.open').count()).toBe(0);
});

// The second value is the sign of a movement towards the end of the row, so the same distances and
// widths serve both directions.
test.each([
  ['ltr', 1],
  ['rtl', -1],
])('%s: a splitter moves on its grid, stays inside its bounds and resizes its panel', async (dir, way) => {
  const page = await openBoard(`?dir=${dir}`);
  const drag = async (index: number, x: number): Promise<void> => {
    const splitter = page.locator('#boxes .layout-resizer').nth(index);
    await splitter.scrollIntoViewIfNeeded();
    const box = (await splitter.boundingBox())!;
    await page.mouse.move(box.x + 2, box.y + 20);
    await page.mouse.down();
    await page.mouse.move(box.x + 2 + way * x, box.y + 20, { steps: 4 });
    await page.mouse.up();
  };
  const widths = () =>
    page.$$eval('#boxes > div:not(.layout-resizer)', (panels) =>
      panels.map((panel) => (panel as HTMLElement).offsetWidth),
    );
  expect(await widths()).toEqual([100, 240, 80]);
  await drag(0, 33);
  // The splitter stands on its grid, at 120; its own 4 pixels belong to the panel.
  expect(await widths()).toEqual([124, 216, 80]);
  // The bound stops the splitter at 60, and its 4 pixels make 64. The neighbour takes up the
  // difference, so the three widths still add up to 420.
  await drag(0, -100);
  expect(await widths()).toEqual([64, 276, 80]);
  // The second splitter moves 30 pixels from the middle panel to the last one; the first panel is
  // not touched.
  await drag(1, -30);
  expect(await widths()).toEqual([64, 246, 110]);
});

test('a picked date goes into its field, and the calendar keeps it', async () => {
  const page = await openBoard();
  await page.click('.input-field:has(#day) button');
  // Days of the neighbouring months are shown too and are left out here. The quotes ask for the
  // exact text.
  await page.click('.input-field:has(#day) .calendar-cell:not(.outside) >> text="15"');
  expect(await page.inputValue('#day')).toMatch(/^15\//);
  await page.click('.input-field:has(#day) button');
  expect(await page.textContent('.input-field:has(#day) .calendar-cell.selected')).toBe('15');
});

// A count of zero is the edge case: cutting the recent entries down to none must not remove the
// menu's own item that was passed as recent.
test('a menu that keeps no recent entries keeps all of its own', async () => {
  const page = await openBoard();
  // As a text: the test's own module loader is not the page's.
  const captions = await page.evaluate(`(async () => {
    const { MenuSimple } = await import('/ombrel/apps/common/main/lib/component/menus/MenuSimple.ts');
    const recent = { key: 'test-no-recent', count: 0, offset: 0, valueField: 'caption' };
    const menu = new MenuSimple({ recent, items: [{ caption: 'one' }, { caption: 'two' }] });
    menu.render(document.createElement('div'));
    menu.makeItems();
    menu.addItemToRecent(menu.items[0]);
    return menu.items.map(({ caption }) => caption);
  })()`);
  expect(captions).toEqual(['one', 'two']);
});
