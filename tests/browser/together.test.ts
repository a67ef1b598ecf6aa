/*
 * Tests what happens when several people work on one document: typing, chatting, commenting,
 * saving, editing chart data, losing the connection, updating the viewer and looking at earlier
 * versions. A session is begun under a room, people join it in pages of their own, and their
 * changes meet through a relay at the test server's address. That relay also takes requests that
 * cut, slow or lose messages, or change somebody's rights. As changes arrive with a delay, most
 * results are polled, and the models of both people are compared through `textOf`. Pages talk to
 * the viewer through a global `host`.
 */
import { readFileSync } from 'node:fs';
import type { Frame, Page } from 'playwright-core';
import { afterAll, beforeAll, describe, expect, inject, test } from 'vitest';
import { decryptFile, encryptFile } from '#converter/encryption/index.ts';
import { makePackage } from '#converter/package/testing/makePackage.ts';
import { encodePng } from '#converter/pictures/png.ts';
import { ZipArchive } from '#pravik/common/base/zip/ZipArchive.ts';
import type { CChartSpace } from '#pravik/common/charts/model/CChartSpace.ts';
import type { kwe_slides_api } from '#pravik/slide/api/kwe_slides_api.ts';
import type { kwe_docs_api } from '#pravik/word/api/kwe_docs_api.ts';
import { useBrowser } from './browser.ts';
import { hearNotices, shownEditor } from './editors.ts';
import { letter, letterWithPhoto, presentation } from './packages.ts';
import { beginSession, enterSession, joinSession, type Person } from './people.ts';
import { textIn } from './pickedFile.ts';

const browser = useBrowser();

/**
 * The page around the viewer offers this object: `call` sends a request to the viewer, and
 * `events` gathers what it has reported, oldest first as far as the tests' `find` is concerned.
 */
interface Host {
  call(method: string, params?: object): Promise<unknown>;
  events: { event: string; data: Record<string, unknown> }[];
}
/**
 * Lets callbacks for `page.evaluate` name `host` directly. They run in the page, where it exists,
 * and not in the process of the test.
 */
declare global {
  var host: Host;
}

const begin = (): Promise<string> => beginSession('letter.docx', letter);
const join = (room: string, name: string, isPhone = false): Promise<Person> =>
  joinSession(browser, room, name, isPhone);

/**
 * Reads the whole text from the model in a person's frame, so it doesn't depend on what is
 * scrolled into view or painted.
 */
const textOf = (editor: Frame): Promise<string> =>
  editor.evaluate(() =>
    (window as unknown as { editor: { logicDocument: { GetText(): string } } }).editor.logicDocument.GetText(),
  );

// Both tests use the same room and the same two pages, and the second relies on what Anna has
// typed in the first.
describe('two people', () => {
  let room: string;
  let anna: Person;
  let ben: Person;
  beforeAll(async () => {
    room = await begin();
    // Ben joins as on a phone, which the test of the name at the cursor needs.
    [anna, ben] = await Promise.all([join(room, 'Anna'), join(room, 'Ben', true)]);
  });
  // If joining failed, the variables are still empty, hence the `?.`: cleaning up must not hide
  // the first failure.
  afterAll(() => Promise.all([anna, ben].map((person) => person?.page.close())));

  test('see each other, and type in one text', async () => {
    // Each is in the other's title bar, and his cursor in the other's text.
    await expect.poll(() => anna.editor.locator('.header-users .btn-header').textContent()).toContain('2');
    await anna.editor.locator('#header use[href="#btn-save-coauth"]').waitFor();
    await anna.page.mouse.click(500, 300);
    await anna.page.keyboard.type('Dear Ben, ');
    await expect.poll(() => textOf(ben.editor)).toContain('Dear Ben, ');
    // Containing the new words isn't enough: both models must have exactly the same text, with
    // nothing doubled or out of place.
    expect(await textOf(ben.editor)).toBe(await textOf(anna.editor));
    const caret = ben.editor.locator('.person-caret');
    await caret.waitFor();
    // On a phone a name would lie over the text: it comes at a tap.
    expect(await caret.locator('span').isVisible()).toBe(false);
    // Measures the cursor anew for each tap, because it may have moved since, and taps at half its
    // height. With a second between the tries, the name has time to appear before the next tap.
    const nameAtTap = async (): Promise<string | null> => {
      const { x, y, height } = (await caret.boundingBox())!;
      await ben.page.touchscreen.tap(x, y + height / 2);
      return caret.textContent();
    };
    await expect.poll(nameAtTap, { interval: 1000 }).toBe('Anna');
    expect([...anna.errors, ...ben.errors]).toEqual([]);
  });

  test('are seen by who only reads, write to each other, and save what both have typed', async () => {
    // Who only reads sees who writes.
    const reader = await joinSession(browser, room, 'Cleo', false, 'view');
    // Three have joined by now, yet the number is 2: it counts Anna and Ben, who write, and not
    // Cleo, who reads.
    await expect.poll(() => reader.editor.locator('.header-users .btn-header').textContent()).toContain('2');

    // The chat tells of news until somebody reads them.
    await anna.editor.locator('.btn-category:has(use[href="#btn-menu-chat"])').click();
    await anna.editor.locator('#chat-msg-text').fill('Is <b>this</b> right?');
    await anna.editor.locator('#chat-msg-btn-add').click();
    // `textContent` leaves tags out, so it would give "Is this right?" if the message had been
    // taken as markup. The tags must come through as plain characters.
    await expect.poll(() => anna.editor.locator('#chat-messages p').textContent()).toBe('Is <b>this</b> right?');

    // Who has typed nothing saves all words, too, and says how far the list of the session is in the file.
    const save = async ({ page }: Person): Promise<void> => {
      // `void` keeps `evaluate` from waiting for the answer to the call, and the empty `catch`
      // keeps a refusal from counting as an error of the page. The poll below waits for the event
      // instead.
      await page.evaluate(() => void host.call('save').catch(() => undefined));
      const saved = (): Promise<unknown> =>
        page.evaluate(() => {
          // Before the event has come, `?? {}` gives three undefined fields, which simply fail the
          // comparison until the next try.
          const { name, entry, member } = host.events.find(({ event }) => event === 'saved')?.data ?? {};
          return { name, entry, member };
        });
      // The event names the member whose page did the saving, not the one who typed.
      const member = page === ben.page ? 'Ben' : 'Anna';
      await expect.poll(saved).toEqual({ name: 'letter.docx', entry: expect.any(Number), member });
    };
    await save(ben);

    // What the host has kept, nobody has to save again.
    const isModified = (): Promise<boolean> =>
      anna.editor.evaluate(() =>
        (window as unknown as { editor: { isDocumentModified(): boolean } }).editor.isDocumentModified(),
      );
    // Ben's page has handed the file over, but Anna's document still counts as modified, because
    // the host hasn't confirmed that it kept the file.
    expect(await isModified()).toBe(true);
    await ben.page.evaluate(() => {
      // The confirmation has to carry the id of the event it answers. `error: null` reports
      // success, and only after that does Anna's editor stop counting as modified, although it was
      // Ben who saved.
      const { id } = host.events.find(({ event }) => event === 'saved')!.data;
      return host.call('confirmSave', { id, error: null });
    });
    await expect.poll(isModified).toBe(false);
    // Who saves all the same has the file as it is now, not the one with which the session began.
    await save(anna);
    expect([...anna.errors, ...ben.errors, ...reader.errors]).toEqual([]);
  });
});

test('what shares a document is loaded until it comes, and people can only read before that', async () => {
  const room = await begin();
  const anna = await join(room, 'Anna');
  const { page, errors } = await browser.reopen('relay/page', { viewport: { width: 1100, height: 700 } });
  // Matches the scripts that shared editing needs, whatever follows the dash in their names.
  // Refusing them leaves an editor that opens but can't yet share.
  const parts = /assets\/(?:shareDocument|TextPlaces|People|Chat)-/;
  await page.route(parts, (route) => route.abort());
  const editor = await enterSession(page, room, 'Ben');
  const notice = editor.getByText('you can only read this document');
  await notice.waitFor();
  await page.mouse.click(500, 300);
  // Typed while the notice stands, so these letters must go nowhere: neither into Ben's own text
  // nor, later, to Anna.
  await page.keyboard.type('Lost ');
  // From now on a new try to load the scripts succeeds. Nobody reloads the page, so the notice can
  // only go if the editor tries again by itself.
  await page.unroute(parts);
  await notice.waitFor({ state: 'detached' });
  await editor.locator('#header .header-users .btn-header').waitFor();
  await page.mouse.click(500, 300);
  await page.keyboard.type('Hello ');
  // One expression for both conditions: the lookahead refuses a text with "Lost" before "Hello" is
  // looked for.
  for (const frame of [editor, anna.editor]) await expect.poll(() => textOf(frame)).toMatch(/^(?!.*Lost).*Hello/);
  // The refused scripts leave "Failed to load" messages, which the test itself has caused. Other
  // errors still count.
  expect(errors.filter((error) => !error.includes('Failed to load'))).toEqual([]);
});

test('who replaces a text does so while another goes on writing', async () => {
  const room = await begin();
  const [anna, ben] = await Promise.all([join(room, 'Anna'), join(room, 'Ben')]);
  await anna.page.keyboard.press('Control+H');
  await anna.editor.getByLabel('Find', { exact: true }).fill('Letter');
  await anna.editor.getByLabel('Replace with', { exact: true }).fill('Note');
  const replaceAll = anna.editor.getByRole('button', { name: 'Replace all', exact: true });
  // Waits until the search has found its one place. Ben's typing after that makes this result out
  // of date, which is the situation to be tested.
  await anna.editor.locator('.search-count', { hasText: '1' }).waitFor();
  await ben.page.keyboard.type('Ben ');
  await anna.editor.getByText('The document has changed.').waitFor();
  await replaceAll.click();
  // Ben's word stands at the start and the replacement directly behind it. A replacement at the
  // old position would have hit the wrong letters.
  for (const { editor } of [anna, ben]) await expect.poll(() => textOf(editor)).toMatch(/^Ben Note/);
  expect([...anna.errors, ...ben.errors]).toEqual([]);
});

test('two people edit the numbers of one chart at once, and all that both have typed stays', async () => {
  const room = await begin();
  const [anna, ben] = [await join(room, 'Anna'), await join(room, 'Ben')];
  await anna.editor.getByText('Insert', { exact: true }).click();
  await anna.editor.getByRole('button', { name: 'Chart', exact: true }).first().click();
  await anna.editor.getByText('Stacked column', { exact: true }).click();
  // The values of the chart's first series. Until the chart has arrived, the optional steps give
  // an empty list instead of an error, so this can be polled.
  const numbers = ({ editor: frame }: Person): Promise<unknown[]> =>
    frame.evaluate(() => {
      const { logicDocument } = (window as unknown as { editor: kwe_docs_api }).editor;
      const chart = logicDocument!.GetAllDrawingObjects()[0]?.GraphicObj as CChartSpace | undefined;
      const [series] = chart?.getAllSeries() ?? [];
      return series?.getValLit()?.pts.map(({ val }) => val) ?? [];
    });
  // Opens the table behind the chart and returns its frame. The chart has to be selected first,
  // because the command works on the selection. Its promise is not awaited, as the table must
  // first be filled in and closed by `write`.
  const edit = async ({ editor: frame }: Person): Promise<Frame> => {
    await frame.evaluate(() => {
      const { editor } = window as unknown as { editor: kwe_docs_api };
      editor.getGraphicController()!.selectAlone(editor.logicDocument!.GetAllDrawingObjects()[0]!.GraphicObj!, 0);
      void editor.kwe_editChartData();
    });
    return shownEditor(frame.parentFrame()!, '#chart-data');
  };
  // Typing a place such as B2 into the cell field and pressing Enter moves there, and the keys
  // then go into that cell. "Done" lies outside the table's frame, in the page that holds the
  // editor.
  const write = async ({ editor: frame, page }: Person, data: Frame, place: string, value: string): Promise<void> => {
    const cell = data.getByRole('textbox', { name: 'Cell', exact: true });
    await cell.fill(place);
    await cell.press('Enter');
    await page.keyboard.type(value);
    await frame.parentFrame()!.getByRole('button', { name: 'Done' }).click();
  };
  // Ben can only edit the chart once it has reached him, and the test needs at least two values to
  // change.
  await expect.poll(async () => (await numbers(ben)).length).toBeGreaterThan(2);
  // Both tables are open before either is changed, so Anna's still has the old B2 when Ben writes
  // 77.
  const [first, second] = [await edit(anna), await edit(ben)];
  await write(ben, second, 'B2', '77');
  await expect.poll(() => numbers(anna)).toContain(77);
  // Anna hands back a table in which B2 is old and B3 is 88. The result must be [77, 88]: just the
  // cell she has changed may count, not her outdated copy of the other.
  await write(anna, first, 'B3', '88');
  for (const person of [anna, ben])
    await expect.poll(async () => (await numbers(person)).slice(0, 2)).toEqual([77, 88]);
  // Both at once: what Ben has typed comes while Anna's numbers become a file.
  const [third, fourth] = [await edit(anna), await edit(ben)];
  await anna.editor.parentFrame()!.evaluate(() => {
    // Holds back one message to a worker, the first of type "convert", for four seconds. Other
    // messages pass at once. The original function is put back before the delayed call, so that
    // call and later conversions go through normally.
    const { postMessage } = Worker.prototype;
    Worker.prototype.postMessage = function (this: Worker, message: { type?: string }, options?: object) {
      if (message.type !== 'convert') return postMessage.call(this, message, options);
      Worker.prototype.postMessage = postMessage;
      setTimeout(() => this.postMessage(message, options as StructuredSerializeOptions), 4000);
    };
  });
  await write(anna, third, 'B2', '66');
  // Ben's 99 arrives while Anna's conversion is still waiting. Both must end with [66, 99], so
  // neither her finished file nor his change may undo the other.
  await write(ben, fourth, 'B3', '99');
  for (const person of [anna, ben])
    await expect.poll(async () => (await numbers(person)).slice(0, 2)).toEqual([66, 99]);
  expect([...anna.errors, ...ben.errors]).toEqual([]);
  // Four editors take a while.
});

test('who may only comment on a text does so by keys and changes nothing else, until he may', async () => {
  const room = await begin();
  const cleo = await join(room, 'Cleo');
  const { page, editor: frame, errors } = await joinSession(browser, room, 'Dan', false, 'comment');
  const isReading = (): Promise<boolean> =>
    frame.evaluate(() => (window as unknown as { editor: { isViewMode: boolean } }).editor.isViewMode);
  // The right to comment opens the editor in the same view mode as mere reading, so the keys for
  // comments have to work there.
  expect(await isReading()).toBe(true);
  const before = await textOf(cleo.editor);
  // Puts the cursor on the text, which gives the comment its place.
  await page.mouse.click(270, 242);
  // The first three keys would change the text in an editor that may write. The last one begins a
  // comment, so what is typed next goes into that.
  for (const key of ['x', 'Enter', 'Delete', 'Control+Alt+M']) await page.keyboard.press(key);
  await page.keyboard.type('Why?');
  await page.keyboard.press('Control+Enter');
  await cleo.editor.getByRole('button', { name: 'Comments', exact: true }).first().click();
  await expect.poll(() => cleo.editor.locator('.comments-panel .comment-message').allTextContents()).toEqual(['Why?']);
  // Both models are compared with the text from before, since a change could show in Dan's editor
  // alone without being sent.
  expect([await textOf(frame), await textOf(cleo.editor)]).toEqual([before, before]);

  // The relay changes Dan's rights while he is connected. He neither reloads nor joins again, so
  // the editor has to leave its view mode by itself.
  await fetch(new URL(`relay/${room}/rights?member=Dan&rights=edit`, inject('address')), { method: 'POST' });
  await expect.poll(isReading).toBe(false);
  await page.mouse.click(270, 242);
  await page.keyboard.type('Now ');
  await expect.poll(() => textOf(cleo.editor)).toContain('Now ');
  expect([...cleo.errors, ...errors]).toEqual([]);
});

test('words that had not left with a closed page come to all when the person opens the session again', async () => {
  const room = await begin();
  const [anna, ben] = await Promise.all([join(room, 'Anna'), join(room, 'Ben')]);
  // Tells the relay how many messages to drop. The test sets 1 before Anna's words and 0 once her
  // page is gone, so that the later ones arrive.
  const loseMessages = (lost: number): Promise<unknown> =>
    fetch(new URL(`relay/${room}/trouble`, inject('address')), { method: 'POST', body: JSON.stringify({ lost }) });
  await anna.page.mouse.click(500, 300);
  await loseMessages(1);
  // At once: what is typed later than the first letters may be kept later, too.
  await anna.page.keyboard.insertText('Dear Ben, ');
  // Both stores have it, whether or not the page gets the time to keep it when it goes.
  const areKept = (): Promise<boolean> =>
    anna.page.evaluate(async () => {
      const name = Object.keys(localStorage).find((one) => one.startsWith('session-left'));
      if (!name) return false;
      const request = indexedDB.open('tembrel');
      await new Promise((resolve) => request.addEventListener('success', resolve));
      const kept = request.result.transaction('documents').objectStore('documents').get(name);
      await new Promise((resolve) => kept.addEventListener('success', resolve));
      request.result.close();
      return kept.result?.time === JSON.parse(localStorage.getItem(name)!).time;
    });
  await expect.poll(areKept).toBe(true);
  // Leaving with unsent words may raise a question, and the navigation goes on only once that is
  // accepted.
  anna.page.on('dialog', (question) => question.accept());
  await anna.page.goto('about:blank');
  await loseMessages(0);
  await ben.page.mouse.click(500, 300);
  await ben.page.keyboard.type('Hello. ');
  // Proves that the words really were lost on their way. Without this, finding them later would
  // say nothing about the copy on the device.
  expect(await textOf(ben.editor)).not.toContain('Dear');
  await anna.page.goto(new URL('relay/page', inject('address')).href);
  // A browser that was killed has not written this to the disk yet.
  await anna.page.evaluate(() => localStorage.clear());
  // Anna returns as a new member, so the words have to be found by the document and not by her
  // former membership.
  const editor = await enterSession(anna.page, room, 'Anna', { member: 'Anna again' });
  await expect.poll(() => textOf(ben.editor)).toContain('Dear Ben, ');
  await expect.poll(() => textOf(editor)).toBe(await textOf(ben.editor));
  expect([...anna.errors, ...ben.errors]).toEqual([]);
});

/** Makes the viewer of a page a later version, whose changes have another form. */
async function updateViewer(page: Page): Promise<void> {
  // There is just one group, so `$1` is followed by literal digits: `form:3` becomes `form:99999`,
  // and `form!==3` becomes `form!==99999`. Scripts changed in this way no longer accept changes in
  // the form of the earlier ones.
  const changed = [
    { files: '**/viewer/index.html', from: /(tembrel:version" content=")\w+/, to: '$1000000000000' },
    { files: '**/assets/*.js*', from: /\b(form(?::|!==))\d+/g, to: '$199999' },
  ];
  for (const { files, from, to } of changed) {
    await page.route(files, async (route) => {
      // Scripts are changed only for the current viewer page. A page of an earlier version asks
      // for the same folder, and its files must stay as they were, or it couldn't read the session
      // either.
      if (!route.request().frame().url().endsWith('/viewer/index.html') && !files.endsWith('html')) {
        await route.continue();
        return;
      }
      const response = await route.fetch();
      // The earlier version must not get these files from the browser's cache: these have other names. Scripts within a page
      // stay as its policy knows them.
      const names = files.endsWith('html') ? /(?<=(?:src|href)="[^"]*\.js)(?=")/g : /(?<=\.js)(?=["'`])/g;
      const body = (await response.text()).replace(from, to).replace(names, '?later');
      await route.fulfill({ response, body });
    });
  }
}

test('who comes to a session after an update works in the version of the pages with which it began', async () => {
  const room = await begin();
  const anna = await join(room, 'Anna');
  await anna.page.mouse.click(500, 300);
  await anna.page.keyboard.type('Dear Ben, ');
  const { page, errors } = await browser.open('relay/page', { viewport: { width: 1100, height: 700 } });
  await updateViewer(page);
  // The host goes on asking for files while the document changes hands.
  await page.evaluate(() => {
    // Kept on `window`, so that a later `evaluate` can read what the listener has gathered.
    const answers: unknown[] = [];
    Object.assign(window, { answers });
    window.addEventListener('message', ({ data, source }) => {
      // An error is recorded as it is, and a file as true if it has any bytes. One failed request
      // among the six would therefore show up in the comparison.
      if (data?.id === 'asked') answers.push(data.error ?? data.result.bytes.length > 0);
      // The message with the id "Ben-1" sets off the first question, and each answer sets off the
      // next, so one is waiting nearly without a break. The sixth answer ends the chain.
      if (!['Ben-1', 'asked'].includes(data?.id) || answers.length === 6) return;
      const question = { target: 'tembrel', method: 'exportPdf', params: {}, id: 'asked' };
      (source as Window).postMessage(question, '*');
    });
  });
  // Ben's viewer counts as newer than the session, so the editor returned here is the one of the
  // earlier version, in a frame within the viewer.
  const editor = await enterSession(page, room, 'Ben', { isOtherVersion: true });
  const answered = (): Promise<unknown> => page.evaluate(() => (window as unknown as { answers: unknown }).answers);
  // Six times true: no question was refused or lost while the session moved from one version to
  // the other.
  await expect.poll(answered).toEqual(Array(6).fill(true));
  await expect.poll(() => textOf(editor)).toContain('Dear Ben, ');
  await page.mouse.click(500, 300);
  await page.keyboard.type('Hello. ');
  await expect.poll(() => textOf(anna.editor)).toContain('Hello. ');
  // The host speaks with that version, and what it opens next is this one's again.
  expect(await page.evaluate(() => host.call('describe'))).toMatchObject({ phase: 'ready' });
  await page.evaluate(() => host.call('close'));
  // Closing must also take away the frame of the earlier version, so that the next document opens
  // in the viewer itself.
  expect(await page.frameLocator('iframe').locator('#other-version').count()).toBe(0);
  // Handlers may still be busy with a request when the page goes, and their errors would say
  // nothing about the test.
  await page.unrouteAll({ behavior: 'ignoreErrors' });
  expect([...anna.errors, ...errors]).toEqual([]);
});

// Both ways of closing are tried, each with the answer that the host is due: the state after
// closing, or whether it closed.
test.each([
  ['close', { phase: 'none' }],
  ['requestClose', { closed: true }],
])('a host that asks for "%s" while an earlier version still loads has all its answers', async (closing, closed) => {
  const room = await begin();
  const anna = await join(room, 'Anna');
  await anna.page.mouse.click(500, 300);
  await anna.page.keyboard.type('Dear Ben, ');
  const { page } = await browser.open('relay/page', { viewport: { width: 1100, height: 700 } });
  await updateViewer(page);
  // Its page never comes.
  await page.route(/\/index-\w{12}\.html/, (route) => {
    if (!route.request().isNavigationRequest()) return route.fallback();
  });
  // Not awaited, because the editor never gets ready. The `catch` takes the failure that comes
  // when the page ends.
  enterSession(page, room, 'Ben', { isOtherVersion: true }).catch(() => undefined);
  const other = page.frameLocator('iframe').locator('#other-version');
  // The frame has to be there before the host closes, or the test would miss the time of loading.
  // It need not be visible, hence "attached".
  await other.waitFor({ state: 'attached' });
  // The host may still wait for an answer to what it has delivered meanwhile.
  const answers = await page.evaluate((last) => {
    // The method's name is also the id of the message, so each listener picks out the answer to
    // its own question and leaves the others alone.
    const ask = (method: string): Promise<unknown> =>
      new Promise((resolve) => {
        window.addEventListener('message', ({ data }) => data.id === method && resolve(data.error ?? data.result));
        document.querySelector('iframe')!.contentWindow!.postMessage({ target: 'tembrel', method, id: method }, '*');
      });
    // The second question is sent without waiting for the first. "describe" is therefore still
    // open when the closing comes, and has to be answered with "superseded" instead of staying
    // without an answer.
    return Promise.all([ask('describe'), ask(last)]);
  }, closing);
  expect(answers).toMatchObject(['superseded', closed]);
  expect(await other.count()).toBe(0);
  await page.unrouteAll({ behavior: 'ignoreErrors' });
});

test('an earlier version lies over the document, with what was deleted, and leaves it as it was', async () => {
  const { page, editor, errors } = await join(await begin(), 'Anna');
  await page.mouse.click(500, 300);
  // The typed word takes the place of the whole selection, so "Letter" is now deleted text, which
  // is looked for further down.
  await page.keyboard.press('Control+A');
  await page.keyboard.type('News');
  await expect.poll(() => textOf(editor)).toContain('News');
  await editor.locator('#review').click();
  await editor.locator('[data-slot=history] button').click();
  await editor.locator('.history-list .tree-item').first().click();
  // The frame is looked up on each call, because it comes and goes, and another version brings
  // another frame.
  const version = (): Frame | undefined => page.frames().find((frame) => frame.url().includes('=version-'));
  // While the frame can't answer yet, this gives an empty text, so that polling goes on.
  const shown = async (): Promise<string> => textOf(version()!).catch(() => '');
  await expect.poll(shown).toContain('News');
  // It has one of its own.
  const statusbar = editor.locator('#statusbar');
  await expect.poll(() => statusbar.isVisible()).toBe(false);
  // Beside the list, the pages may be narrower than it.
  const size = page.viewportSize()!;
  const height = async (): Promise<number> => (await (await version()!.frameElement()).boundingBox())!.height;
  await page.setViewportSize({ ...size, width: 640 });
  // In a window 640 wide, the pages beside the list still get more than half of the height, rather
  // than a strip of it.
  await expect.poll(height).toBeGreaterThan(size.height / 2);
  await page.setViewportSize(size);
  await editor.locator('.history-options button').click();
  await editor.getByText('Show deleted text').click();
  const everything = (): Promise<string> =>
    version()!.evaluate(() => {
      const { logicDocument } = (window as unknown as { editor: kwe_docs_api }).editor;
      // The same call as in `textOf`, but with removed text included. This is the way to find
      // "Letter", which the plain text no longer has.
      return logicDocument!.GetText({ WithRemoved: true });
    });
  await expect.poll(() => everything().catch(() => '')).toContain('Letter');
  // A question lies over the version.
  await editor.locator('.history-restore').click();
  await editor.getByRole('button', { name: 'Cancel' }).click();
  // Who doesn't wait for another one leaves both.
  const isAnotherComing = editor
    .parentFrame()!
    .waitForFunction(() => document.querySelectorAll('#version').length === 2);
  await editor.locator('.history-list .tree-item').first().click();
  await isAnotherComing;
  await editor.getByText('Back to the document').click();
  // Going back while the second version loads must remove both frames, and the one still coming
  // must not appear afterwards.
  await expect.poll(version).toBeUndefined();
  await expect.poll(() => statusbar.isVisible()).toBe(true);
  expect(await textOf(editor)).not.toContain('Letter');
  // What others have by now is a step of its own.
  const undo = async (): Promise<string> => {
    await page.keyboard.press('Control+Z');
    return textOf(editor);
  };
  await expect.poll(undo).toContain('Letter');
  expect(errors).toEqual([]);
  // Without a connection nobody knows what versions there are.
  await page.setViewportSize({ ...size, width: 1280 });
  await page.context().setOffline(true);
  await editor.locator('[data-slot=history] button').click();
  await editor.getByText('as soon as there is a connection').waitFor();
  // Offline there is a notice in place of the list, rather than an old or empty list.
  expect(await editor.locator('.history-list').isVisible()).toBe(false);
  await page.context().setOffline(false);
  // Nothing is clicked after the connection returns: the list has to come by itself.
  await editor.locator('.history-list .tree-item').first().waitFor();
});

test('who types while all go on from another file writes nothing there, and can put his words into it', async () => {
  const room = await begin();
  const { page, editor: former, errors } = await join(room, 'Anna');
  const before = await textOf(former);
  await page.mouse.click(500, 300);
  await page.keyboard.type('Dear ');
  await expect
    .poll(() => former.evaluate(() => (window as unknown as { editor: kwe_docs_api }).editor.kwe_hasSharedAll()))
    .toBe(true);
  // Nobody gets what is on its way by then.
  const trouble = new URL(`relay/${room}/trouble`, inject('address'));
  await fetch(trouble, { method: 'POST', body: JSON.stringify({ slow: 10_000 }) });
  await page.keyboard.type('friend');
  // Begins the same room again with the original file. The people in it have to go on from that,
  // while "friend" is still on its way.
  await beginSession('letter.docx', letter, room);
  const offer = '.quiet-notice button:text("Write my words here")';
  // Each try types another x and then looks for the offer in every frame, because the former
  // editor and the new one may both exist for a while. `allSettled` allows for frames that vanish
  // during the count.
  const isOffered = async (): Promise<boolean> => {
    await page.keyboard.press('x');
    const found = page.frames().map((frame) => frame.locator(offer).count());
    // The former editor may go meanwhile.
    return (await Promise.allSettled(found)).some((one) => one.status === 'fulfilled' && one.value > 0);
  };
  await expect.poll(isOffered, { interval: 50 }).toBe(true);
  // The former frame may be gone, so the present editor is looked up from the page again.
  const editor = await shownEditor((await (await page.waitForSelector('iframe')).contentFrame())!);
  // Equal to the text at the start: neither "friend" nor any x has been written into the new file
  // unasked.
  expect(await textOf(editor)).toBe(before);
  await editor.locator(offer).click();
  // The words taken over begin with "friend" and the x's typed during the polling. "Dear " isn't
  // among them, as it had been shared already.
  await expect.poll(() => textOf(editor)).toMatch(/^friendx+/i);
  expect(errors).toEqual([]);
});

/** A letter that was begun in a year. */
const letterOf = (year: number, text = 'Letter'): typeof letter => {
  const link = (id: string, kind: string, target: string): string =>
    `<Relationship Id="${id}" Type="http://schemas.openxmlformats.org/${kind}" Target="${target}"/>`;
  const main = link('rId1', 'officeDocument/2006/relationships/officeDocument', 'word/document.xml');
  const core = link('rId2', 'package/2006/relationships/metadata/core-properties', 'docProps/core.xml');
  const names = 'xmlns:cp="http://schemas.openxmlformats.org/package/2006/metadata/core-properties"';
  // Letters made for different years differ in their date of creation, and two letters of one year
  // may differ in their text. The test below uses this to tell another document from a newer state
  // of the same one.
  return {
    'word/document.xml': { text: letter['word/document.xml']!.text.replace('Letter', text) },
    'docProps/core.xml': {
      text: `<cp:coreProperties ${names} xmlns:dcterms="http://purl.org/dc/terms/"><dcterms:created>${year}-05-01T00:00:00Z</dcterms:created></cp:coreProperties>`,
    },
    '_rels/.rels': {
      text: `<Relationships xmlns="http://schemas.openxmlformats.org/package/2006/relationships">${main}${core}</Relationships>`,
    },
  };
};

test('words that somebody has written offline are offered to him after all have gone on from a newer file, and a copy', async () => {
  const room = await beginSession('letter.docx', letterOf(2025));
  const { page, errors } = await join(room, 'Anna');
  await page.mouse.click(500, 300);
  const trouble = new URL(`relay/${room}/trouble`, inject('address'));
  // Cuts Anna's connection alone. What she types from now on stays on her device.
  await fetch(trouble, { method: 'POST', body: JSON.stringify({ cut: ['Anna'] }) });
  await page.keyboard.type('On the train ');
  /** What the device has of it: the words, and the size of the document. */
  const kept = (): Promise<(string | number)[]> =>
    page.evaluate(async () => {
      const request = indexedDB.open('tembrel');
      await new Promise((resolve) => request.addEventListener('success', resolve));
      const all = request.result.transaction('documents').objectStore('documents').getAll();
      await new Promise((resolve) => all.addEventListener('success', resolve));
      request.result.close();
      // Takes the words of a record, or else the length of its binary document. A record with
      // neither adds nothing, since `flatMap` drops the empty list.
      return all.result.flatMap(({ words, binary }) => words || binary?.length || []);
    });
  // Waits for both kinds of record, because the offer needs the words and the copy needs the
  // document. Leaving earlier could lose one of them.
  await expect.poll(kept).toEqual(expect.arrayContaining(['On the train ', expect.any(Number)]));
  page.on('dialog', (question) => question.accept());
  await page.goto('about:blank');
  const offer = '.note:has-text("On the train")';
  const start = new URL('relay/page', inject('address')).href;
  // Another letter has the same name.
  await page.goto(start);
  // Same file name and same person, but another room and another date of creation, so the words
  // from the train don't belong here.
  const elsewhere = await beginSession('letter.docx', letterOf(2026));
  const other = await enterSession(page, elsewhere, 'Anna', { member: 'Anna elsewhere' });
  // That something doesn't appear can't be polled, so the test gives the offer a second in which
  // it could wrongly come.
  await page.waitForTimeout(1000);
  expect(await other.parentFrame()!.locator(offer).count()).toBe(0);
  await page.goto('about:blank');
  // The others have gone, and the host begins with what they have made.
  await beginSession('letter.docx', letterOf(2025, 'Newer'), room);
  await page.goto(start);
  const editor = await enterSession(page, room, 'Anna', { member: 'Anna again' });
  const viewer = editor.parentFrame()!;
  const note = viewer.locator(offer);
  await note.waitFor();
  // Listening starts before the click, as the download could otherwise begin unnoticed.
  const download = page.waitForEvent('download');
  await note.locator('button:text("Download a copy")').click();
  expect(
    textIn(ZipArchive.open(Uint8Array.from(readFileSync(await (await download).path())))!, 'word/document.xml'),
  ).toContain('On the train');
  await note.locator('button:text("Write my words here")').click();
  await expect.poll(() => textOf(editor)).toContain('On the train ');
  await expect.poll(() => note.count()).toBe(0);
  // Once the words are in the document, the device keeps nothing of them, so they won't be offered
  // a second time.
  await expect.poll(kept).toEqual([]);
  // The cut connection leaves this network error in the log, which the test expects.
  expect(errors.filter((text) => !text.includes('ERR_EMPTY_RESPONSE'))).toEqual([]);
});

/** Opens the session of a document that asks for these passwords. */
async function enterProtected(page: Page, room: string, member: string, passwords: readonly string[]): Promise<Frame> {
  // Not awaited yet, because entering can only finish after the passwords below have been given.
  const entering = enterSession(page, room, 'Anna', { member });
  for (const password of passwords) {
    const found = page.frameLocator('iframe').getByLabel('Password', { exact: true });
    // The next question may follow at once.
    const field = (await found.elementHandle())!;
    // Works on this very element and not on the locator, which would also match the field of the
    // next question. Waiting for it to be hidden therefore ends even if another question already
    // stands there.
    await field.fill(password);
    await field.press('Enter');
    await field.waitForElementState('hidden');
  }
  return entering;
}

test('an earlier version of a document with a password opens without another question', async () => {
  const room = await beginSession('letter.docx', encryptFile(makePackage(letter), 'secret'));
  const { page, errors } = await browser.open('relay/page', { viewport: { width: 1100, height: 700 } });
  const editor = await enterProtected(page, room, 'Anna', ['secret']);
  await page.mouse.click(500, 300);
  await page.keyboard.type('News');
  await editor.locator('#review').click();
  await editor.locator('[data-slot=history] button').click();
  // No password is given after this click, so the version has to open with the one entered at the
  // start.
  await editor.locator('.history-list .tree-item').last().click();
  const version = (): Frame | undefined => page.frames().find((frame) => frame.url().includes('=version-'));
  // The letter's own text being readable shows that the version was decrypted, and not just that
  // its frame exists.
  await expect.poll(() => textOf(version()!).catch(() => '')).toContain('Letter');
  expect(errors).toEqual([]);
});

test('words written offline in a document with a password open on the device with that one alone, also when it has another', async () => {
  // Two pixels with three channels each, hence six bytes. The same bytes are looked for in the
  // copy at the end.
  const photo = encodePng({ width: 2, height: 1, channels: 3, colors: Uint8Array.of(9, 8, 7, 6, 5, 4) });
  const file = makePackage(letterWithPhoto, { 'word/media/photo.png': photo });
  const encrypted = (password: string): Uint8Array => encryptFile(file, password);
  const room = await beginSession('letter.docx', encrypted('old'));
  const { page } = await browser.open('relay/page', { viewport: { width: 1100, height: 700 } });
  await enterProtected(page, room, 'Anna', ['old']);
  await page.mouse.click(500, 300);
  const trouble = new URL(`relay/${room}/trouble`, inject('address'));
  await fetch(trouble, { method: 'POST', body: JSON.stringify({ cut: ['Anna'] }) });
  await page.keyboard.type('On the train ');
  /** Whether it is known that the work has waited, and all that is said of it. */
  const kept = (): Promise<{ hasWaited?: boolean; words?: string; entries: unknown[] }> =>
    page.evaluate(() => {
      const name = Object.keys(localStorage).find((one) => one.startsWith('session-left'));
      // Without an entry this parses "{}", so the comparison fails quietly until the entry is
      // there.
      return JSON.parse((name && localStorage.getItem(name)) || '{}');
    });
  // The words must not lie on the device as they were typed. "On the train " has spaces and just
  // 13 characters, so it can't match at least 40 characters from the base64 set.
  await expect.poll(kept).toMatchObject({
    hasWaited: true,
    words: expect.stringMatching(/^[\w+/]{40,}=*$/),
  });
  page.on('dialog', (question) => question.accept());
  await page.goto('about:blank');
  // The same room goes on from a file with another password, so the words left on the device
  // belong to the old one and the session to the new.
  await beginSession('letter.docx', encrypted('new'), room);
  await page.goto(new URL('relay/page', inject('address')).href);
  // Two questions follow each other: "new" opens the document of the session, and "old" opens the
  // words that were left.
  const editor = await enterProtected(page, room, 'Anna again', ['new', 'old']);
  const note = editor.parentFrame()!.locator('.note:has-text("On the train")');
  const download = page.waitForEvent('download');
  await note.locator('button:text("Download a copy")').click();
  // The copy is protected with the password that the document has now, although its words were
  // kept under the old one.
  const copy = decryptFile(Uint8Array.from(readFileSync(await (await download).path())), 'new');
  // Stops with the reason if decrypting failed, and also lets TypeScript know that `bytes` exists
  // below.
  if (copy.result !== 'open') throw new Error(copy.result);
  const parts = ZipArchive.open(copy.bytes)!;
  expect(textIn(parts, 'word/document.xml')).toContain('On the train');
  // The package has exactly one PNG, and it is unchanged byte for byte: the copy has its pictures,
  // not just its text.
  expect(parts.files.flatMap((name) => (name.endsWith('.png') ? [parts.getFile(name)] : []))).toEqual([photo]);
});

test('what somebody writes or chooses for something that another removes goes to nothing else', async () => {
  const line = (text: string): string => `<w:p><w:r><w:t>${text}</w:t></w:r></w:p>`;
  const room = await beginSession('letter.docx', {
    'word/document.xml': {
      text: `<w:document><w:body>${line('First') + line('Second')}</w:body></w:document>`,
    },
  });
  const [anna, ben] = await Promise.all([join(room, 'Anna'), join(room, 'Ben')]);
  // Listening begins before anything is removed, so that notices which stand only briefly are
  // found, too.
  const notices = await hearNotices(ben.editor);
  const told = (text: string): Promise<void> => expect.poll(notices).toContainEqual(expect.stringContaining(text));
  // The answer to a comment becomes one of its own.
  await anna.page.keyboard.press('Control+Alt+M');
  await anna.page.keyboard.type('Why?');
  await anna.page.keyboard.press('Control+Enter');
  await ben.editor.getByRole('button', { name: 'Comments', exact: true }).first().click();
  await ben.editor.locator('.comments-panel .comment-item').click();
  await ben.editor.locator('.comments-popover').getByRole('button', { name: 'Answer' }).click();
  await ben.page.keyboard.type('Because');
  // Anna takes back her comment while Ben is still writing his answer to it.
  await anna.page.keyboard.press('Control+Z');
  await told('The comment was removed');
  // Ben goes on in the same field. The halves "Because" and " so" must end up together, so the
  // field has to survive the removal of the comment.
  await ben.page.keyboard.type(' so');
  await ben.page.keyboard.press('Control+Enter');
  const comments = ben.editor.locator('.comments-panel .comment-message');
  await expect.poll(() => comments.allTextContents()).toEqual(['Because so']);
  // Who deletes a line before she knows of the comment leaves its place.
  const commentsOfAnna = (): Promise<number> =>
    anna.editor.evaluate(() => {
      const { logicDocument } = (window as unknown as { editor: kwe_docs_api }).editor;
      return Object.keys(logicDocument!.Comments.GetAllComments()).length;
    });
  // Anna has to know of Ben's comment before she deletes the line below, or its place would stay
  // in the document.
  await expect.poll(commentsOfAnna).toBe(1);

  // The settings of a paragraph are none for the next one.
  await ben.page.keyboard.press('ContextMenu');
  await ben.editor.getByText('Paragraph settings…').last().click();
  // Ben's dialog is open for the paragraph with his cursor, and has to stay open while that
  // paragraph goes.
  await ben.editor.getByRole('dialog').getByRole('button', { name: 'OK' }).waitFor();
  // Anna sees Ben's cursor, which marks the paragraph of his dialog. Her triple click slightly to
  // the right of it selects that paragraph for deletion.
  const { x, y, height } = (await anna.editor.locator('.person-caret').boundingBox())!;
  await anna.page.mouse.click(x + 10, y + height / 2, { clickCount: 3 });
  await anna.page.keyboard.press('Delete');
  await expect.poll(() => textOf(ben.editor)).not.toContain('First');
  await ben.page.keyboard.type('2');
  await ben.editor.getByRole('dialog').getByRole('button', { name: 'OK' }).click();
  // OK applies nothing and says so. Had the settings gone to "Second", which has moved up, the
  // wrong paragraph would have changed.
  await told('its place is no longer in the document');
  expect(await textOf(ben.editor)).toBe(await textOf(anna.editor));
  expect([...anna.errors, ...ben.errors]).toEqual([]);
});

test('what somebody chooses from a menu for a slide that another deletes goes to no other', async () => {
  const room = await beginSession('talk.pptx', presentation);
  const [anna, ben] = await Promise.all([join(room, 'Anna'), join(room, 'Ben')]);
  // The number of slides and the transition of the present slide, where null means none.
  const slides = ({ editor: frame }: Person): Promise<[count: number, transition: string | null]> =>
    frame.evaluate(() => {
      const { editor } = window as unknown as { editor: kwe_slides_api };
      return [editor.presentation!.Slides.length, editor.kwe_getTransition()];
    });
  await anna.page.keyboard.press('Control+M');
  await expect.poll(() => slides(ben)).toEqual([2, null]);
  await ben.editor.getByRole('tab', { name: 'Design' }).click();
  // The menu is open for the first slide before Anna deletes it, and the entry is chosen only
  // afterwards.
  await ben.editor.getByRole('button', { name: 'Transition' }).click();
  await anna.editor.getByLabel('Slide 1', { exact: true }).click();
  await anna.page.keyboard.press('Delete');
  await expect.poll(() => slides(anna)).toEqual([1, null]);
  // Long enough for others' changes.
  await ben.page.waitForTimeout(500);
  await ben.editor.getByText('Fade', { exact: true }).click();
  // One slide is left in both editors and it has no transition: the fade meant for the deleted
  // slide hasn't gone to the one that took its place.
  for (const person of [ben, anna]) await expect.poll(() => slides(person)).toEqual([1, null]);
  expect([...anna.errors, ...ben.errors]).toEqual([]);
});
