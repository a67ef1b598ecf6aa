/*
 * Sends keys, compositions, touches and mouse moves to a test page and compares the editor's state
 * with what a person would expect. `open` loads the page, as a desktop or disguised as a phone,
 * and `read` fetches a copy of the state the page keeps on its window. Typing that Playwright
 * cannot express goes through the devtools session, as do the touches, which `gesture` sends with
 * timestamps of its own. Effects that may arrive later are polled, while the rest are compared at
 * once.
 */
import type { CDPSession, Page } from 'playwright-core';
import { expect, inject, test } from 'vitest';
import type { CTextInput2 } from '#pravik/common/view/input/CTextInput2.ts';
import type { ScrollObject } from '#pravik/common/view/scroll/ScrollObject.ts';
import { devtoolsOf, useBrowser } from './browser.ts';

// Typing, touching and scrolling as browsers report them, on a page with a small editor of plain text.

const browser = useBrowser();
/**
 * The browser remains the same one and only names itself differently, which is what the page has
 * to go by.
 */
const phones = {
  android:
    'Mozilla/5.0 (Linux; Android 15; Phone) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/156.0.0.0 Mobile Safari/537.36',
  ios: 'Mozilla/5.0 (iPhone; CPU iPhone OS 18_5 like Mac OS X) AppleWebKit/605.1.15 (KHTML, like Gecko) Mobile/15E148',
};

/**
 * The shape of the `state` object on the page's window. `anchor` and `cursor` are the ends of the
 * selection as offsets into `text`, and either may be the greater.
 */
interface State {
  text: string;
  anchor: number;
  cursor: number;
  zoom: number;
  scrollX: number;
  scrollY: number;
  events: string[];
}

async function open(phone?: keyof typeof phones): Promise<{ page: Page; errors: string[]; devtools: CDPSession }> {
  const { page, errors } = await browser.open('about:blank');
  const devtools = await devtoolsOf(page);
  // The disguise has to be complete before the page is loaded, so that its scripts find it when
  // they start.
  if (phone) {
    await devtools.send('Emulation.setUserAgentOverride', { userAgent: phones[phone] });
    await devtools.send('Emulation.setTouchEmulationEnabled', { enabled: true, maxTouchPoints: 5 });
    await devtools.send('Emulation.setDeviceMetricsOverride', {
      width: 400,
      height: 800,
      deviceScaleFactor: 2.75,
      mobile: true,
    });
  }
  await page.goto(new URL(`tests/pages/input.html${phone ? '?phone' : ''}`, inject('sources')).href);
  // The page sets this attribute itself, and nothing may be typed before it is there.
  await page.waitForSelector('[data-done]');
  return { page, errors, devtools };
}

/**
 * Spreads the state into a new object inside the page, so a result does not change when the page
 * goes on.
 */
const read = (page: Page): Promise<State> =>
  page.evaluate(() => ({ ...(window as unknown as { state: State }).state }));
/**
 * Gives all that was typed before the text the page starts with, which may be several lines.
 */
const firstLine = async (page: Page): Promise<string> => (await read(page)).text.split('\nLine 1')[0]!;

test('keys, input methods, emoji and paste write into the document', async () => {
  const { page, errors, devtools } = await open();
  // The cursor goes back over the "o" for the missing "l", then past the "o" again, so that Enter
  // comes at the end of the word.
  await page.keyboard.type('Helo');
  await page.keyboard.press('ArrowLeft');
  await page.keyboard.type('l');
  await page.keyboard.press('ArrowRight');
  await page.keyboard.press('Enter');
  expect(await firstLine(page)).toBe('Hello\n');

  // Each composition replaces the one before it, so the letters must not pile up in the document.
  for (const text of ['n', 'ni', 'ni h', 'ni hao']) {
    await devtools.send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length });
  }
  expect(await firstLine(page)).toBe('Hello\nni hao');
  // Commits other characters than were composed, and these have to take the place of "ni hao".
  await devtools.send('Input.insertText', { text: '你好' });
  await expect.poll(() => firstLine(page)).toBe('Hello\n你好');

  // The emoji is two UTF-16 units long. Two presses of Backspace take away just that, and the
  // characters before it stay.
  await devtools.send('Input.insertText', { text: '🎉' });
  await page.keyboard.press('Backspace');
  await page.keyboard.press('Backspace');
  // Without the permission the page could not write to the clipboard.
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write']);
  await page.evaluate(() => navigator.clipboard.writeText('one\ntwo'));
  await page.keyboard.press('Control+V');
  await expect.poll(() => firstLine(page)).toBe('Hello\n你好one\ntwo');
  expect(errors).toEqual([]);
});

test('the input follows the cursor, and a screen reader is told where it goes', async () => {
  const { page, errors } = await open();
  await page.keyboard.type('abc');
  // Polled, because the field may follow the cursor a little later. Its left edge meets that of
  // the cursor, and its top lies 50 pixels below the cursor's bottom.
  await expect
    .poll(() =>
      page.evaluate(() => {
        const cursor = document.querySelector<HTMLElement>('#cursor')!.getBoundingClientRect();
        const area = document.querySelector('#area_id')!.getBoundingClientRect();
        return [area.left - cursor.left, area.top - cursor.bottom];
      }),
    )
    .toEqual([0, 50]);
  await page.keyboard.press('ArrowLeft');
  expect(await page.locator('#area_id_screen_reader').textContent()).toBe('c');
  expect(errors).toEqual([]);
});

test('an open list of suggestions takes its keys, the others reach the document', async () => {
  const { page, errors } = await open();
  // Not awaited yet: the promise is settled only by the Enter that is pressed further down.
  const taken = page.evaluate(() => {
    const list = document.createElement('ul');
    list.id = 'suggestions';
    document.body.append(list);
    (window as unknown as { input: CTextInput2 }).input.setInputHelper('suggestions', true);
    return new Promise((done) => {
      list.addEventListener('keydown', (event) => {
        if (event.keyCode !== 13) return;
        event.preventDefault();
        done([event.which, event.shiftKey]);
      });
    });
  });
  // The evaluation above may still be on its way, so the list is waited for before any key is
  // pressed. An empty list may have no size, hence `attached` and not visible.
  await page.waitForSelector('#suggestions', { state: 'attached' });
  await page.keyboard.type('a');
  await page.keyboard.press('Shift+Enter');
  expect(await taken).toEqual([13, true]);
  // Had Enter reached the document as well, a line break would follow the "a".
  expect(await firstLine(page)).toBe('a');
  expect(errors).toEqual([]);
});

type Finger = [x: number, y: number];
const wait = (time: number): Promise<void> => new Promise((done) => setTimeout(done, time));

/** Moves fingers from their first places to their last in steps of a frame, and lifts them. */
/** However long a busy machine takes, the fingers are as fast as they say. */
async function gesture(devtools: CDPSession, from: Finger[], to: Finger[], steps = 8): Promise<void> {
  // Touch timestamps are in seconds. They advance by 16 milliseconds an event, whatever time
  // really passes, so the speed worked out from them stays the same.
  const begun = Date.now() / 1000;
  let count = 0;
  const send = (type: 'touchStart' | 'touchMove' | 'touchEnd', fingers: Finger[]) =>
    devtools.send('Input.dispatchTouchEvent', {
      type,
      touchPoints: fingers.map(([x, y], id) => ({ x, y, id })),
      timestamp: begun + 0.016 * count++,
    });
  await send('touchStart', from);
  // With 0 steps there is no move at all, which makes a tap. From 600 to 300 in 8 steps, a finger
  // moves 37.5 pixels at a time.
  for (let step = 1; step <= steps; step++) {
    const part = step / steps;
    const between = from.map(([x, y], index): Finger => {
      const [endX, endY] = to[index]!;
      return [x + (endX - x) * part, y + (endY - y) * part];
    });
    await send('touchMove', between);
    await wait(16);
  }
  // An empty list means that no finger is left on the screen.
  await send('touchEnd', []);
}

test('a phone types by compositions, and corrects words that stand already', async () => {
  const { page, errors, devtools } = await open('android');
  await gesture(devtools, [[100, 30]], [[100, 30]], 0);
  await expect.poll(() => page.evaluate(() => document.activeElement?.id)).toBe('area_id');
  // `replaced` gives a range in the field whose text the composition takes over, as a keyboard
  // does when it corrects an earlier word.
  const compose = (text: string, replaced?: [number, number]) =>
    devtools.send('Input.imeSetComposition', {
      text,
      selectionStart: text.length,
      selectionEnd: text.length,
      ...(replaced && { replacementStart: replaced[0], replacementEnd: replaced[1] }),
    });
  const commit = (text: string) => devtools.send('Input.insertText', { text });
  await compose('Tge');
  await commit('Tge');
  await commit(' ');
  await compose('cat');
  await commit('cat');
  expect(await firstLine(page)).toBe('Tge cat');
  // The line break before the text counts.
  await compose('The', [1, 4]);
  await commit('The');
  expect(await firstLine(page)).toBe('The cat');
  // A gesture on the keyboard moves the cursor of the field.
  await page.evaluate(() => (document.activeElement as HTMLTextAreaElement).setSelectionRange(4, 4));
  // Position 4 in the field is 3 in the document, because the field has a line break before the
  // text.
  await expect.poll(async () => (await read(page)).cursor).toBe(3);
  await compose('n');
  await commit('n');
  expect(await firstLine(page)).toBe('Then cat');
  expect(errors).toEqual([]);
});

test('a phone whose keyboard wants an editable block has one', async () => {
  const { page, errors, devtools } = await open('ios');
  await gesture(devtools, [[100, 30]], [[100, 30]], 0);
  await expect.poll(() => page.evaluate(() => (document.activeElement as HTMLElement).isContentEditable)).toBe(true);
  await page.keyboard.type('One ');
  // The word is committed differently from how it was composed, as with a correction made by the
  // keyboard.
  await devtools.send('Input.imeSetComposition', { text: 'twp', selectionStart: 3, selectionEnd: 3 });
  await devtools.send('Input.insertText', { text: 'two' });
  await page.keyboard.press('Enter');
  await page.keyboard.type('and  more');
  await page.keyboard.press('Backspace');
  expect(await firstLine(page)).toBe('One two\nand  mor');
  // Right after the focus came, the cursor of the field moves by itself.
  await page.waitForTimeout(1000);
  await page.evaluate(() => getSelection()!.modify('move', 'backward', 'word'));
  // One word back from the end lies before "mor", at offset 13, and what is typed next has to land
  // there.
  await expect.poll(async () => (await read(page)).cursor).toBe('One two\nand  '.length);
  await page.keyboard.type('no ');
  expect(await firstLine(page)).toBe('One two\nand  no mor');
  expect(errors).toEqual([]);
});

test('one finger scrolls with momentum, two zoom, and one that rests selects', async () => {
  const { page, errors, devtools } = await open('android');
  await gesture(devtools, [[200, 600]], [[200, 300]]);
  const atEnd = (await read(page)).scrollY;
  expect(atEnd).toBeGreaterThan(200);
  // No finger is down any more, so these further 100 pixels can come only from momentum.
  await expect.poll(async () => (await read(page)).scrollY).toBeGreaterThan(atEnd + 100);
  // A touch stops the document and is no tap.
  const { cursor } = await read(page);
  // The touch has to stop the movement without placing the cursor, so the cursor is compared with
  // the one from before.
  await gesture(devtools, [[200, 300]], [[200, 300]], 0);
  const stopped = await read(page);
  await wait(100);
  expect(await read(page)).toMatchObject({ scrollY: stopped.scrollY, cursor });

  // The fingers go from 100 to 150 pixels apart, and 100 percent becomes 150. The next gesture
  // goes from 300 to 200 apart, which leads back to 100.
  await gesture(
    devtools,
    [
      [150, 400],
      [250, 400],
    ],
    [
      [125, 400],
      [275, 400],
    ],
  );
  expect((await read(page)).zoom).toBe(150);
  await gesture(
    devtools,
    [
      [50, 400],
      [350, 400],
    ],
    [
      [100, 400],
      [300, 400],
    ],
  );
  expect((await read(page)).zoom).toBe(100);

  await page.evaluate(() => (window as unknown as { vertical: ScrollObject }).vertical.scrollToY(0));
  // Sorts the two ends first, since a selection may run backwards.
  const selected = async (): Promise<string> => {
    const { text, anchor, cursor } = await read(page);
    return text.slice(Math.min(anchor, cursor), Math.max(anchor, cursor));
  };
  // The second line reads "Line 1 of a long text", in letters of 10 by 24 pixels.
  const middle = 20 + 1.5 * 24;
  // Forty steps without movement hold the finger down for at least 640 milliseconds, long enough
  // to count as resting.
  const hold = gesture(devtools, [[140, middle]], [[140, middle]], 40);
  await hold;
  expect(await selected()).toBe('long');
  // Takes hold at the lower right corner of the selected word and pulls 50 pixels to the right,
  // five letters of 10 pixels: a blank and "text".
  await gesture(devtools, [[180, middle + 12]], [[230, middle + 12]]);
  expect(await selected()).toBe('long text');
  await expect.poll(async () => (await read(page)).events).toContain('kwe_onShowPopMenu');
  expect(errors).toEqual([]);
});

test('the scroll bar follows the mouse: thumb, arrows, track and wheel', async () => {
  const { page, errors } = await open();
  const bar = (await page.locator('#vertical canvas').boundingBox())!;
  const x = bar.x + bar.width / 2;
  const scroll = async (): Promise<number> => (await read(page)).scrollY;

  // Five pixels above the lower end lies the arrow, and one click on it scrolls by 48.
  await page.mouse.click(x, bar.y + bar.height - 5);
  expect(await scroll()).toBe(48);
  await page.mouse.move(x, bar.y + bar.height - 5);
  await page.mouse.down();
  // A held arrow repeats its step, so more than four steps have to come without another click.
  await expect.poll(scroll).toBeGreaterThan(48 * 4);
  await page.mouse.up();
  const held = await scroll();
  // Time enough for a repeat that had not been stopped to show itself.
  await wait(150);
  expect(await scroll()).toBe(held);

  // The thumb is held and dragged past the end, and the pointer leaves the bar.
  const thumb = () => page.evaluate(() => ({ ...(window as unknown as { vertical: ScrollObject }).vertical.scroller }));
  await page.mouse.move(x, bar.y + (await thumb()).y + 10);
  await page.mouse.down();
  // The pointer ends outside the bar in both directions. The drag has to go on and stop exactly at
  // the greatest position.
  await page.mouse.move(x - 200, bar.y + bar.height + 50, { steps: 4 });
  const end = await page.evaluate(() => (window as unknown as { vertical: ScrollObject }).vertical.maxScrollY);
  expect(await scroll()).toBe(end);
  await page.mouse.up();
  expect(await scroll()).toBe(end);

  // The track leads on by what is seen at once, and a step of that stays.
  await page.mouse.click(x, bar.y + 100);
  const screen = await page.evaluate(() => (window as unknown as { vertical: ScrollObject }).vertical.settings.screenH);
  // A page is what is visible less one step of 48, so some of the text seen before remains in
  // view.
  const next = Math.max(0, end - (screen - 48));
  expect(await scroll()).toBe(next);
  await page.mouse.move(300, 300);
  await page.mouse.wheel(0, -120);
  await expect.poll(scroll).toBeLessThan(next);
  expect(errors).toEqual([]);
});

test('the scroll bar tells its owner where it is, and once when it is at the end', async () => {
  const { page, errors } = await open();
  const log = await page.evaluate(() => {
    const bar = (window as unknown as { vertical: ScrollObject }).vertical;
    const heard: unknown[] = [];
    const end = bar.maxScrollY;
    // The part after the dot names this listener, so that `unbind` can take it away again.
    bar.bind('scrollvertical.test', ({ scrollD }: { scrollD: number }) => heard.push(scrollD - end));
    // This event tells either a number or an object with a position, and the log keeps the two
    // apart.
    bar.bind('scrollVEnd', (told: number | { pos: number }) => heard.push(typeof told === 'number' ? told : 'end'));
    bar.scrollToY(end - 10);
    bar.scrollByY(30);
    bar.scrollByY(20);
    bar.scrollToY(end);
    bar.unbind('scrollvertical.test');
    bar.scrollToY(0);
    // Nothing may be heard from here on, as the first listener is gone and 0 is not the end.
    bar.scrollToY(0);
    // While this returns true the bar must not move: `scrollToY(100)` leaves it at 0, the last
    // entry of the log.
    bar.checkDisableCurrentScroll = () => true;
    bar.scrollToY(100);
    heard.push(bar.scrollVCurrentY);
    return heard;
  });
  expect(log).toEqual([-10, 20, 0, 20, 'end', 0]);
  expect(errors).toEqual([]);
});
