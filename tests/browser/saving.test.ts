/*
 * Types into real editors and follows the words until somebody has them: the host, a download or
 * the browser's own storage. Most tests drive a host page with `call(...)` and read the `saved`
 * and `modified` events that it has gathered; others use the viewer on its own, with its file
 * picker. Giving a file to the host is half of a save: the work counts as unsaved until
 * `confirmSave` answers for the same id. Files are compared as text, through `wordsOf`. Much of
 * this happens after the call that caused it, so expectations are polled, and the order of typing,
 * hiding, confirming and closing is what each test is about.
 */
import type { Frame, Page, Route } from 'playwright-core';
import { expect, inject, test } from 'vitest';
import { decryptFile, encryptFile } from '#converter/encryption/index.ts';
import { type MadePart, makePackage } from '#converter/package/testing/makePackage.ts';
import { encodePng } from '#converter/pictures/png.ts';
import { double, long, makeXls, record, short } from '#converter/xls/testing/makeXls.ts';
import { makeXlsx } from '#converter/xlsx/testing/makeXlsx.ts';
import { ZipArchive } from '#pravik/common/base/zip/ZipArchive.ts';
import { shortHash } from '#pravik/common/protection/passwordHash.ts';
import { devtoolsOf, useBrowser } from './browser.ts';
import { shownEditor } from './editors.ts';
import { letter, letterWithPhoto, presentation, spreadsheet } from './packages.ts';
import { fileOf, pickFile, savedByKey } from './pickedFile.ts';
import { convertedFile, openFile, useHost } from './viewer-host.ts';

// What becomes of people's work: the host gets what was typed, and nobody loses what nobody has.

const browser = useBrowser();
const host = useHost();

/** The names of the parts of a file, and the texts in them, where people's words stand. */
function wordsOf(bytes: ArrayLike<number>): string {
  // The names come first, so a test can also look for a part such as `ppt/media/`. Each tag turns
  // into a space, which means that a word split over two runs comes apart: `<t>Let</t><t>ter</t>`
  // reads as "Let", two spaces, "ter". An expected text must therefore stand in one run.
  const archive = ZipArchive.open(Uint8Array.from(bytes))!;
  const parts = archive.files.filter((name) => name.endsWith('.xml'));
  const texts = parts.map((name) => new TextDecoder().decode(archive.getFile(name)!).replace(/<[^>]*>/g, ' '));
  return [...archive.files, ...texts].join(' ');
}

/**
 * Starts from a blank page, loads the host's page and lets that open the file. `offers` is spread
 * after the user, so a test can add options or replace Ann, whose name the test of tracked changes
 * looks for as the author.
 */
async function open(
  name: string,
  parts: Record<string, MadePart>,
  offers: Record<string, unknown> = {},
): Promise<{ page: Page; frame: Frame; errors: string[] }> {
  const { page, errors } = await browser.reopen('about:blank', { viewport: { width: 1000, height: 700 } });
  await host.open(page);
  return { page, frame: await openFile(page, name, makePackage(parts), { user: 'Ann', ...offers }), errors };
}

/** The host's own request for the file, as it is in this moment. */
const convert = async (page: Page, to: string): Promise<string> => wordsOf(await convertedFile(page, to));

/**
 * Serves both events that are read here: `saved` brings id, name and bytes, while `modified`
 * brings the flag, which is optional for that reason.
 */
interface SavedEvent {
  event: string;
  data: { id: string; name: string; bytes: Uint8Array; modified?: boolean };
}

/** The files that the host was given. */
const saved = async (page: Page): Promise<{ id: string; name: string; words: string }[]> => {
  // The bytes cross from the page to the test as a plain array of numbers, and `wordsOf` makes a
  // `Uint8Array` of them again. The order of the events is kept, so `at(-1)` is the newest file
  // and `[0]` the first.
  const files = await page.evaluate(() =>
    (events as SavedEvent[])
      .filter(({ event }) => event === 'saved')
      .map(({ data: { id, name, bytes } }) => ({ id, name, bytes: [...bytes] })),
  );
  return files.map(({ id, name, bytes }) => ({ id, name, words: wordsOf(bytes) }));
};
/**
 * Without `error` the answer means that the host has the file with this id. With one, the text is
 * shown to the person, and the work must not be dropped.
 */
const confirm = (page: Page, id: string, error?: string) =>
  page.evaluate(([saveId, text]) => call('confirmSave', { id: saveId, error: text }), [id, error] as const);
/** It says so for a moment alone: who wants to see it looks for it beforehand, and in each frame of the page. */
const untilSaved = (frame: Frame): Promise<unknown> =>
  frame.waitForFunction(() =>
    [...document.querySelectorAll('.caption')].some((one) => one.textContent === 'Saved' && one.checkVisibility()),
  );
/**
 * Gives the whole series of reports, of which the last is the state that holds now. Before the
 * first report `at(-1)` is undefined, which is neither of the values that the tests wait for.
 */
const modified = (page: Page): Promise<(boolean | undefined)[]> =>
  page.evaluate(() =>
    (events as SavedEvent[]).filter(({ event }) => event === 'modified').map(({ data }) => data.modified),
  );

/** Puts the cursor where typing goes on. */
const start: Record<string, (page: Page, frame: Frame) => Promise<unknown>> = {
  docx: (page) => page.keyboard.press('Control+End'),
  xlsx: (page) => page.keyboard.press('Control+Home'),
  // A slide takes typing after a click into one of its texts. Both offsets are shares of the
  // width: in an overlay 800 wide, the click lands 160 to the right and 136 down from its corner.
  async pptx(page, frame) {
    const box = (await frame.locator('#id_viewer_overlay').boundingBox())!;
    await page.mouse.click(box.x + box.width * 0.2, box.y + box.width * 0.17);
    await page.keyboard.press('Control+End');
  },
};

test.each([
  ['docx', letter],
  ['xlsx', spreadsheet],
  ['pptx', presentation],
])('%s: what is typed is in the file at once, and what was saved outlives what was not', async (kind, parts) => {
  const { page, frame, errors } = await open(`Work.${kind}`, parts);
  await start[kind]!(page, frame);
  // A text whose font has yet to come counts, too.
  await page.keyboard.insertText('kept漢');
  // The host asks for the file before anything was saved, so the text has to come from the open
  // document and can't come from an earlier save.
  expect(await convert(page, `now.${kind}`)).toContain('kept漢');
  await page.keyboard.type('more');
  await page.keyboard.press('Control+S');
  await frame.getByText('Saving…').waitFor();
  await expect
    .poll(() => saved(page))
    .toMatchObject([{ name: `Work.${kind}`, words: expect.stringContaining('kept漢more') }]);
  // The id ties the answer to this very file. Until it is sent, the editor goes on saying that it
  // is saving.
  const { id } = (await saved(page))[0]!;
  await Promise.all([untilSaved(frame), confirm(page, id)]);
  await expect.poll(() => modified(page).then((all) => all.at(-1))).toBe(false);
  // A cell has what was typed once the typing has ended.
  await page.keyboard.type('x');
  if (kind === 'xlsx') await page.keyboard.press('Tab');
  await expect.poll(() => modified(page).then((all) => all.at(-1))).toBe(true);
  // Undoing leads back to the state that was saved, and that counts as unmodified again. A flag
  // that is merely set with each change would stay true here.
  await page.keyboard.press('Control+Z');
  await expect.poll(() => modified(page).then((all) => all.at(-1))).toBe(false);
  // Nobody has to end the typing to be asked.
  await page.keyboard.type('dropped');
  // Not awaited yet: the call is answered when the person has chosen, and the click that chooses
  // comes in the next line. Awaiting it here would wait forever.
  const closing = page.evaluate(() => call('requestClose'));
  await frame.getByText("Don't save").click();
  expect((await closing).result).toEqual({ closed: true });
  // Still the one file from before: what the person chose to drop was not given to the host.
  expect(await saved(page)).toHaveLength(1);
  expect(errors).toEqual([]);
});

/** Somebody looks at another page, or comes back. */
const hide = (page: Page, isHidden = true): Promise<void> =>
  page
    .frames()
    .find((one) => one.url().includes('viewer/'))!
    .evaluate((value) => {
      // An own property on the document hides the browser's value, and as no real change takes
      // place, the event has to be sent by hand. `configurable` lets a later call with `false`
      // define the property again; without it, that second call would throw.
      Object.defineProperty(document, 'hidden', { value, configurable: true });
      document.dispatchEvent(new Event('visibilitychange'));
    }, isHidden);

test('a person stays, a host refuses or keeps silent, and nothing is lost', async () => {
  const { page, frame } = await open('Work.docx', letter);
  await page.keyboard.press('Control+End');
  await page.keyboard.type(' one');
  // The question stays open until somebody answers it, so the promise is kept and awaited after
  // the click on "Stay".
  const closing = page.evaluate(() => call('requestClose'));
  await frame.getByText('Stay').click();
  expect((await closing).result).toEqual({ closed: false });
  await page.keyboard.type(' two');
  await page.keyboard.press('Control+S');
  await expect.poll(() => saved(page)).toHaveLength(1);
  // Typed while the host has the file but has not answered. The refusal below concerns the older
  // file, yet these words must reach the host as well.
  await page.keyboard.type(' three');
  await confirm(page, (await saved(page))[0]!.id, 'The storage is full.');
  await frame.getByText('The storage is full.').waitFor();
  const download = page.waitForEvent('download');
  await frame.getByText('Download a copy').click();
  expect((await download).suggestedFilename()).toBe('Work.docx');
  // Whoever has the copy, the host does not.
  expect((await modified(page)).at(-1)).toBe(true);

  // The page vanishes: the host is given what nobody has, without a question.
  await page.keyboard.type(' four');
  // Nobody can be asked once the page is hidden, so the file is expected without a dialog. It
  // holds " three" and " four", neither of which was in the file that the host refused.
  await hide(page);
  await expect.poll(() => saved(page).then((files) => files.at(-1)?.words)).toContain('Letter one two three four');
  await page.keyboard.type(' five');
  // A host that has asked for the file just before learns that it gets that by itself.
  await frame.evaluate(() =>
    Object.assign((window as unknown as { editor: object }).editor, {
      // A calculation that never ends keeps the save waiting, so the close surely overtakes it.
      // The close itself must not depend on that calculation, as its file is still expected below.
      kwe_finishCalculation: () => new Promise(() => {}),
    }),
  );
  // Both calls start within one evaluation, which leaves no time between them for the save to end.
  // The save is answered with `superseded`, and the words arrive with the file that the close
  // gives.
  const [saving] = await page.evaluate(() => Promise.all([call('save'), call('close')]));
  expect(saving.error).toBe('superseded');
  await expect.poll(() => saved(page).then((files) => files.at(-1)?.words)).toContain('Letter one two three four five');
});

test.each([
  ['its own format', 'copy.docx', 0],
  // It can't take the place of the document's file.
  ['another format', 'copy.docm', 1],
])('a document that a host got in %s, as %s, is given to it %i times when it closes', async (_what, name, times) => {
  const { page } = await open('Work.docx', letter);
  await page.keyboard.type('Precious ');
  // What the host got by converting to the document's own format counts as handed over, so closing
  // has nothing left to give. After the conversion to .docm, the .docx is still owed.
  await convertedFile(page, name);
  await page.evaluate(() => call('close'));
  expect(await saved(page)).toHaveLength(times);
});

test('a copy that the host keeps beside the document leaves that unsaved', async () => {
  const { page, frame } = await open('Work.docx', letter, { keepCopies: true });
  await page.keyboard.type('Precious ');
  await frame.locator('#file').click();
  await frame.locator('.fm-btn', { hasText: 'Save a copy' }).click();
  // Without this wait the close could come before the copy, and the test would pass without having
  // tried what it is about.
  await page.evaluate(() => eventNamed('copy'));
  await page.evaluate(() => call('close'));
  expect((await saved(page)).at(-1)?.words).toContain('Precious');
});

test('who types on while an older file gets its new format loses no word', async () => {
  const { page } = await browser.reopen('about:blank');
  const frame = await pickFile(page, 'Old.rtf', new TextEncoder().encode('{\\rtf1 Old}'));
  await page.keyboard.press('End');
  await page.keyboard.type(' but');
  await savedByKey(page);
  // The new name shows that the change from .rtf to .docx has begun to show, and the next words
  // are typed on top of it. The second save has to hold the text of the old file, what was typed
  // before and what was typed after: "Old", " but" and " kept".
  await frame.getByText('“Old.docx”').waitFor();
  await page.keyboard.type(' kept');
  expect(wordsOf(await savedByKey(page))).toContain('Old but kept');
});

test('a comment that nobody has sent yet counts when the document is closed', async () => {
  const { page, frame } = await open('Work.docx', letter);
  const comment = async (text: string): Promise<void> => {
    await page.keyboard.press('Control+Alt+M');
    await frame.locator('.review-popover textarea').waitFor();
    await page.keyboard.type(text);
  };
  await comment('one');
  await hide(page);
  // Hiding the page keeps the draft on the side but must neither send it nor empty its field,
  // since the person may come back to it.
  expect(await frame.locator('.review-popover textarea').inputValue()).toBe('one');
  const closing = page.evaluate(() => call('requestClose'));
  await frame.getByText('Stay').click();
  expect((await closing).result).toEqual({ closed: false });
  await page.keyboard.press('Control+Home');
  await comment('two');
  await page.evaluate(() => call('close'));
  // The file may list the two comments in either order, so both are accepted. The `s` flag lets
  // the dot pass over line breaks between them.
  await expect.poll(() => saved(page).then((files) => files.at(-1)?.words)).toMatch(/one.*two|two.*one/s);
});

/** Inserts a chart, and types a number of it. */
async function editNumber(page: Page, frame: Frame, number: string): Promise<void> {
  await frame.getByText('Insert', { exact: true }).click();
  // Several buttons bear this name: the first opens the choice of charts, and the last, once a
  // kind is chosen, inserts it.
  await frame.getByRole('button', { name: 'Chart', exact: true }).first().click();
  await frame.getByText('Stacked column', { exact: true }).click();
  await frame.getByRole('button', { name: 'Chart', exact: true }).last().click();
  await page.keyboard.press('Shift+F10');
  await frame.getByRole('menuitem', { name: 'Edit data…' }).click();
  // The numbers are edited in an editor of their own, which lies beside the document's frame and
  // not within it. Hence the search starts from the parent frame.
  const data = await shownEditor(frame.parentFrame()!, '#chart-data');
  const cell = data.getByRole('textbox', { name: 'Cell', exact: true });
  await cell.fill('B2');
  await cell.press('Enter');
  // No Enter follows, so the number is still being typed in its cell when the caller goes on. That
  // is the state in which it could get lost.
  await page.keyboard.type(number);
}

test('who goes back from the numbers of a chart comes to its document, which has them', async () => {
  const { page, frame } = await open('Work.docx', letter);
  await editNumber(page, frame, '77123');
  // With the numbers open, a request to close leads back to the document instead of closing it, so
  // the answer is `false` though nobody chose to stay.
  expect((await page.evaluate(() => call('requestClose'))).result).toEqual({ closed: false });
  await expect.poll(() => convert(page, 'now.docx')).toContain('77123');
  // The host opens another document, and does not ask.
  await page.keyboard.press('Shift+F10');
  await frame.getByRole('menuitem', { name: 'Edit data…' }).click();
  // The second number takes the longest way: from a cell that is still being edited into the
  // chart, from there into the document, and with its file to the host, all because another
  // document is opened.
  await shownEditor(frame.parentFrame()!, '#chart-data');
  await page.keyboard.type('88123');
  await openFile(page, 'Next.docx', makePackage(letter));
  await expect.poll(() => saved(page).then((files) => files.at(-1)?.words)).toContain('88123');
});

test.each([
  ['xlsx', spreadsheet],
  ['pptx', presentation],
])('%s: a host that closes the document and takes the frame away gets what was typed last', async (kind, parts) => {
  const { page, frame } = await open(`Work.${kind}`, parts);
  await start[kind]!(page, frame);
  await page.keyboard.type('last');
  // Both steps run in one evaluation, so the frame is gone as soon as the close is answered.
  // Whatever the frame has to give must have left it by then.
  await page.evaluate(async () => {
    await call('close');
    document.getElementById('viewer')!.remove();
  });
  await expect.poll(() => saved(page).then((files) => files.at(-1)?.words)).toContain('last');
});

test('a host that keeps silent is told of once, and its late answer counts; what is being composed does, too', async () => {
  const { page, frame } = await open('Work.docx', letter);
  await page.keyboard.press('Control+End');
  const session = await devtoolsOf(page);
  // Sets a text that is still being composed and not yet entered, with the cursor at its end: the
  // space and two characters make 3. `insertText` below then ends the composition with the longer
  // text, which must replace this one and not follow it.
  await session.send('Input.imeSetComposition', { text: ' こん', selectionStart: 3, selectionEnd: 3 });
  expect(await convert(page, 'now.docx')).toContain('Letter こん');
  await session.send('Input.insertText', { text: ' こんにちは' });
  await page.keyboard.press('Control+S');
  // The test leaves out `confirmSave` on purpose and waits until the editor gives up waiting.
  // Silence is no consent: the document stays modified.
  await frame.getByText('There was no answer that the file was kept.').waitFor();
  await frame.locator('.kwe-window').getByText('Close', { exact: true }).click();
  expect((await modified(page)).at(-1)).toBe(true);
  const [file] = await saved(page);
  expect(file!.words).toContain('Letter こんにちは');
  // The answer comes after the notice was closed, and it still counts for the file with its id.
  await confirm(page, file!.id);
  await expect.poll(() => modified(page).then((all) => all.at(-1))).toBe(false);

  await page.keyboard.type('last');
  await page.evaluate(() => call('close'));
  // The editor has been closed, so this notice stands in the viewer around it. It is taken away by
  // the late answer for the newest file, whose id differs from the one confirmed above.
  const note = page.frameLocator('#viewer').getByText('Work.docx could not be saved.');
  await note.waitFor();
  await confirm(page, (await saved(page)).at(-1)!.id);
  await note.waitFor({ state: 'detached' });
});

test('who closes a notice goes on in the cells of the sheet that is open by then, and edits none', async () => {
  const { page } = await open('Work.xlsx', spreadsheet);
  await page.keyboard.press('Control+Home');
  await page.keyboard.type('last');
  // The host never confirms this file, which brings up the notice that outlives the document and
  // stays beside the next one.
  await page.evaluate(() => call('close'));
  const viewer = page.frameLocator('#viewer');
  await viewer.getByText('Work.xlsx could not be saved.').waitFor();
  const next = await openFile(page, 'Next.xlsx', makePackage(spreadsheet));
  await viewer.locator('#notes').getByRole('button', { name: 'Close' }).click();
  await page.keyboard.press('ArrowDown');
  // From A1 one step down is A2. The name is reached if closing the notice gave the keyboard back
  // to the cells and the key moved the selection.
  await expect.poll(() => next.getByLabel('Cell', { exact: true }).inputValue()).toBe('A2');
});

test('who edits a document that tracks changes sees it, chooses for himself alone, and is named', async () => {
  const settings = '<w:settings><w:trackRevisions/></w:settings>';
  // The document's part needs a link to the settings, or the editor would not learn of them. The
  // rest of the letter's part is taken over as it is.
  const tracked: Record<string, MadePart> = {
    'word/document.xml': { ...letter['word/document.xml']!, links: { s: ['settings', 'word/settings.xml'] } },
    'word/settings.xml': { text: settings },
  };
  const { page, frame } = await open('Work.docx', tracked);
  const mode = frame.locator('button.btn-header-mode');
  await mode.filter({ hasText: 'Reviewing' }).waitFor();
  await page.keyboard.press('Control+End');
  await page.keyboard.type(' mine');
  await mode.click();
  await frame.locator('.header-mode-menu .menu-item', { hasText: 'Editing' }).click();
  await page.keyboard.type(' plain');
  const bytes = await page.evaluate(async () => {
    const { result } = await call('convert', { to: 'now.docx' });
    return [...(result!['bytes'] as Uint8Array)];
  });
  const archive = ZipArchive.open(Uint8Array.from(bytes))!;
  const partOf = (name: string): string => new TextDecoder().decode(archive.getFile(name)!);
  // The choice of "Editing" holds for this person alone: the file goes on asking others to track
  // their changes.
  expect(partOf('word/settings.xml')).toContain('<w:trackRevisions');
  // " mine" has to stand within an insertion by Ann, and " plain" after the end of one, as text
  // that is not tracked.
  expect(partOf('word/document.xml')).toMatch(/<w:ins [^>]*w:author="Ann".* mine<.*<\/w:ins>.* plain</);
});

test.each([
  ['Work.docx', letter],
  ['Work.xlsx', spreadsheet],
])('%s: without a host the file is downloaded, and closing leads back to the start', async (name, parts) => {
  const { page, errors } = await browser.open('about:blank');
  const frame = await pickFile(page, name, makePackage(parts));
  await page.keyboard.type('home');
  // The waits for the download and the caption are begun before the key is pressed. Begun
  // afterwards, they could miss both.
  const [download] = await Promise.all([
    page.waitForEvent('download'),
    untilSaved(frame),
    page.keyboard.press('Control+S'),
  ]);
  expect(download.suggestedFilename()).toBe(name);
  await frame.locator('#file').click();
  await frame.locator('#file-menu-panel').getByText('Close', { exact: true }).click();
  await page.getByText('Choose or drop').waitFor();
  // The next editor may be on its way, and waits unseen.
  expect(await page.locator('#stage iframe:visible').count()).toBe(0);
  expect(errors).toEqual([]);
});

test.each([
  ['cannot come', (route: Route) => route.abort('internetdisconnected')],
  ['came and says nothing', (route: Route) => route.fulfill({ contentType: 'text/html', body: '<!doctype html>' })],
])('a person is told soon of an editor that %s', async (_what, answer) => {
  const { page } = await browser.open('about:blank');
  // Set before the page is loaded, so that the editor's own page is caught from the first request
  // on. In the second case that page loads without an error, and the viewer has to notice by
  // itself that it stays silent.
  await page.route('**/*editor/main/index*.html*', answer);
  await page.goto(new URL('viewer/index.html', inject('address')).href);
  await page.setInputFiles('#file', fileOf('Work.docx', makePackage(letter)));
  await page.getByText('The editor could not be loaded.').waitFor();
});

test('the PDF of a list asks for no more fonts than its pages show', async () => {
  // A page that has shown another document may have its fonts.
  const { page } = await browser.open('about:blank');
  await host.open(page);
  await openFile(page, 'List.docx', makePackage(letter));
  await page.keyboard.type('1. One');
  const fonts = new Set<string>();
  // Listening begins after the typing, so the fonts that were needed to show the document are left
  // out and those that the export asks for are counted.
  page.context().on('request', (request) => {
    // Takes the last part of an address that ends in `.ttf`: `/fonts/Tinos-Bold.ttf` gives
    // `Tinos-Bold.ttf`, which the filter below lets pass. Other requests give undefined and are
    // skipped.
    const name = /[^/]+\.ttf$/.exec(request.url())?.[0];
    if (name) fonts.add(name);
  });
  expect(await page.evaluate(async () => (await call('exportPdf')).ok)).toBe(true);
  expect([...fonts].filter((name) => !/^(?:Carlito|Arimo|Tinos)-/.test(name))).toEqual([]);
});

// The first pattern fits each address, so nothing comes at all. The second lets the remaining
// requests through, so that a part of the editor is there while another part is missing.
test.each([
  ['editor', /./],
  ['engine', /\/(?:engine|workbook)-|AllFonts|viewer\/index/],
])('a document whose %s is lost with the connection opens once that is back', async (_part, lost) => {
  const { page } = await browser.open('about:blank');
  await page.goto(new URL('viewer/index.html', inject('address')).href);
  // The viewer itself has loaded by now, and what it asks for from here on is lost. `unroute`
  // needs the same pattern to bring the connection back.
  await page.route(lost, (route) => route.abort('internetdisconnected'));
  // The one that waits is for texts.
  await page.setInputFiles('#file', fileOf('Work.xlsx', makePackage(spreadsheet)));
  await page.getByText('There is no connection.').waitFor();
  await page.unroute(lost);
  await page.frameLocator('#stage iframe:visible').locator('#toolbar').waitFor();
});

/** Runs before a page that is always busy. */
function neverIdle(): void {
  // A callback without a timeout never runs. One with a timeout of 2000 runs after 2000
  // milliseconds and is told that it has no time left, so work that relies on idle moments alone
  // is shown up.
  window.requestIdleCallback = (run, { timeout } = {}) =>
    timeout ? Number(setTimeout(run, timeout, { didTimeout: true, timeRemaining: () => 0 })) : 0;
}

/** The letters and numbers of what the device keeps, among others. */
const kept = (page: Pick<Page, 'evaluate'>): Promise<string> =>
  page.evaluate(async () => {
    // Opened too early, it would be made here.
    if (!(await indexedDB.databases()).some(({ name }) => name === 'tembrel')) return '';
    const request = indexedDB.open('tembrel');
    await new Promise((resolve) => request.addEventListener('success', resolve));
    const all = request.result.transaction('documents').objectStore('documents').getAll();
    await new Promise((resolve) => all.addEventListener('success', resolve));
    // Text is looked for as units of two bytes, which may begin at an even or an odd place, so
    // each record is read twice. The bytes 00 41 00 42 00 give "AB" when read from the second byte
    // on, and other characters when read from the first.
    const words = (bytes: Uint8Array): string => new TextDecoder('utf-16le').decode(bytes);
    const texts = (all.result as { binary: Uint8Array }[]).map(
      ({ binary }) => words(binary) + words(binary.subarray(1)),
    );
    // What is not printable ASCII shrinks to spaces. A record of sealed bytes thus still gives a
    // text that is not empty, and the tests with passwords tell by this that something is kept.
    return texts.join('').replace(/[^\x20-\x7e]+/g, ' ');
  });

test('what could not be saved without a connection goes to the host when that is back, and stays on the device until the host has it', async () => {
  const { page } = await browser.open('about:blank');
  // Scripts like this one run with each later navigation, so it has to be added before the host's
  // page is opened.
  await page.addInitScript(neverIdle);
  // Some has come by then, but not what makes the file.
  await page.route(/assets\/docx-/, (route) => route.abort('internetdisconnected'));
  await host.open(page);
  await openFile(page, 'Work.docx', makePackage(letter));
  await page.keyboard.type('Precious ');
  await page.route('**/*', (route) => route.abort('internetdisconnected'));
  await page.evaluate(
    (data) => {
      // `void` lets the evaluation end at once. Opening can't succeed while there is no
      // connection, and waiting for it would hold up the test.
      void call('open', { name: 'Next.xlsx', data: new Uint8Array(data) });
    },
    [...makePackage(spreadsheet)],
  );
  const viewer = page.frameLocator('#viewer');
  await viewer.getByText('There is no connection.').waitFor();
  await viewer.getByText('Work.docx could not be saved yet.').waitFor();
  await page.unrouteAll();
  await expect.poll(() => saved(page)).toMatchObject([{ words: expect.stringContaining('Precious') }]);
  // A refusal is not the end of the work: the host got the file but does not have it, so the
  // device must go on keeping it.
  await confirm(page, (await saved(page))[0]!.id, 'The disk is full.');
  await viewer.getByText('Download a copy').waitFor();

  await openFile(page, 'Work.docx', makePackage(letter));
  await viewer.getByText('Get it back').click();
  await viewer.getByText('Get it back').waitFor({ state: 'detached' });
  const shown = (): Promise<unknown> => page.evaluate(async () => (await call('describe')).result);
  // The offer vanishes before the document is open, so the test waits for the viewer to say that
  // it is ready. Closing too early could hit a document without the recovered words.
  await expect.poll(shown).toMatchObject({ phase: 'ready', document: { name: 'Work.docx' } });
  await page.evaluate(() => call('close'));
  await expect.poll(() => saved(page).then((files) => files[1]?.words)).toContain('Precious');
  const device = (await (await page.waitForSelector('#viewer')).contentFrame())!;
  // The host has been given the second file but has not answered, so the words are still on the
  // device. Once it has confirmed, the poll below expects the store to be empty.
  expect(await kept(device)).toContain('Precious');
  await confirm(page, (await saved(page))[1]!.id);
  await expect.poll(() => kept(device)).toBe('');
});

test('who opens the old file again while the host still takes the newer one gets back what he did', async () => {
  const { page } = await open('Work.docx', letter);
  await page.keyboard.type('Precious ');
  await openFile(page, 'Work.docx', makePackage(letter));
  const offer = page.frameLocator('#viewer').getByText('Get it back');
  await offer.waitFor();
  // Comes between the offer and the click on it. The host's answer means that the device need not
  // keep the work any longer, and yet what is on offer must still come back.
  await confirm(page, (await saved(page))[0]!.id);
  await offer.click();
  await offer.waitFor({ state: 'detached' });
  await page.frameLocator('#viewer').locator('#picker').waitFor({ state: 'hidden' });
  expect(await convert(page, 'Work.docx')).toContain('Precious');
});

const dropPicture = (_page: Page, frame: Frame): Promise<unknown> =>
  frame.evaluate(async () => {
    const data = new DataTransfer();
    const canvas = new OffscreenCanvas(2000, 2000);
    canvas.getContext('2d')!.fillRect(0, 0, 30, 30);
    data.items.add(new File([await canvas.convertToBlob()], 'a.png', { type: 'image/png' }));
    // The drop is made by hand within the frame and carries a real file. Nothing waits for the
    // picture to be read, and its size leaves time in which the next document is opened.
    const event = new DragEvent('drop', { bubbles: true, cancelable: true, dataTransfer: data });
    document.getElementById('editor_sdk')!.dispatchEvent(event);
  });

async function typeTitle(page: Page, frame: Frame): Promise<void> {
  await frame.locator('#file').click();
  await frame.locator('.fm-btn', { hasText: 'Document info' }).click();
  await frame.getByRole('textbox', { name: 'Title' }).click();
  await page.keyboard.type('Budget');
}

test.each([
  ['a letter whose font has yet to come', 'docx', letter, (page: Page) => page.keyboard.insertText('漢'), '漢'],
  ['a picture that is still read', 'pptx', presentation, dropPicture, 'ppt/media/'],
  ['a title that stands in its field', 'xlsx', spreadsheet, typeTitle, 'Budget'],
])(
  '%s is in the .%s file that a host gets when it opens the next one at once',
  async (_, kind, parts, put, expected) => {
    const { page, frame } = await open(`Work.${kind}`, parts);
    // Fonts take a second longer from here on, so the one for the typed letter is still on its way
    // when the next document is opened.
    await page.route('**/*.ttf', async (route) => {
      await new Promise((resolve) => setTimeout(resolve, 1000));
      await route.continue();
    });
    await put(page, frame);
    await openFile(page, 'Next.docx', makePackage(letter));
    await expect.poll(() => saved(page)).toMatchObject([{ words: expect.stringContaining(expected) }]);
  },
);

/** The photo of a letter, which is large enough that memory for it is given back early. */
const photo = encodePng({
  width: 800,
  height: 600,
  channels: 3,
  colors: Uint8Array.from({ length: 800 * 600 * 3 }, (_, at) => Math.sin(at) * 1e6),
});

/** The page has gone: the file is opened in another one. */
async function getBack(page: Page, name: string, bytes: Uint8Array): Promise<void> {
  await pickFile(page, name, bytes);
  await page.getByText('Get it back').click();
  await page.getByText('Get it back').waitFor({ state: 'detached' });
  await page.locator(`iframe[title="${name}"]`).waitFor();
  await page.locator('#picker').waitFor({ state: 'hidden' });
}

/** Begins a comment. */
const comment = async (page: Page, frame: Frame, text: string): Promise<void> => {
  await frame.getByRole('tab', { name: 'Review' }).click();
  await frame.getByRole('button', { name: 'Comment', exact: true }).click();
  await page.keyboard.type(text);
};

test.each([
  ['a comment', 'docx', letter, comment],
  ['a comment', 'xlsx', spreadsheet, comment],
  ['a number of a chart', 'pptx', presentation, editNumber],
])('%s that was being written in a .%s file when a phone ended the page comes back', async (_, kind, parts, write) => {
  const { page, errors } = await browser.open('about:blank');
  const name = `Work.${kind}`;
  const bytes = makePackage(parts);
  const frame = await pickFile(page, name, bytes);
  await write(page, frame, '771');
  await hide(page);
  await expect.poll(() => kept(page)).toContain('771');
  // Who comes back goes on with it.
  await hide(page, false);
  await page.keyboard.type('23');
  // "77123" contains "771", too, so this waits until the draft kept while the page was hidden has
  // left the device. Hiding the page again has to store the longer number anew.
  await expect.poll(() => kept(page)).not.toContain('771');
  await hide(page);
  await expect.poll(() => kept(page)).toContain('77123');
  await getBack(page, name, bytes);
  expect(wordsOf(await savedByKey(page))).toContain('77123');
  // Both editors ask before they are left, and the browser says that it asks once.
  expect(errors.filter((text) => !text.includes('beforeunload'))).toEqual([]);
});

test('what was typed before a page went is there when the file is opened again, with its photo', async () => {
  const { page } = await browser.open('about:blank');
  const bytes = makePackage(letterWithPhoto, { 'word/media/photo.png': photo });
  await pickFile(page, 'Work.docx', bytes);
  await page.keyboard.type('Precious ');
  await expect.poll(() => kept(page)).toContain('Precious');
  // The first word is on the device by now. This one is typed right before the page is left, so it
  // has to be kept at the page's end.
  await page.keyboard.type('last ');
  await getBack(page, 'Work.docx', bytes);
  const file = await savedByKey(page);
  expect(wordsOf(file)).toContain('Precious last');
  const savedPhoto = ZipArchive.open(file)!.getFile('word/media/photo.png');
  expect(Buffer.compare(savedPhoto ?? new Uint8Array(), photo)).toBe(0);
});

const typePassword = async (page: Page, password: string): Promise<void> => {
  const field = page.getByLabel('Password', { exact: true });
  await field.fill(password);
  await field.press('Enter');
  await page.locator('dialog').waitFor({ state: 'detached' });
};

/** As `pickFile`, with the password that the file opens with, if it has one. */
async function pickLocked(page: Page, bytes: Uint8Array, password: string): Promise<Frame> {
  await page.goto(new URL('viewer/index.html', inject('address')).href);
  await page.setInputFiles('#file', fileOf('Work.docx', bytes));
  if (password) await typePassword(page, password);
  return shownEditor(page);
}

async function choosePassword(page: Page, frame: Frame, action: string): Promise<void> {
  await frame.locator('#file').click();
  await frame.locator('.fm-btn', { hasText: 'Protect' }).click();
  await frame.getByText(action).click();
  if (action === 'Remove the password') return;
  // The repetition is filled in first, because `typePassword` presses Enter after the other field
  // and so sends both.
  await page.getByLabel('The password again').fill('new');
  await typePassword(page, 'new');
}

// The columns are the password that opens the file, the action in the menu, the passwords asked
// for on the way back, and the one that the saved file has. In the third case the file still opens
// with "old" while the work is sealed with "new", so both are typed.
test.each([
  ['a password', 'old', '', [], 'old'],
  ['a new password', '', 'Encrypt with a password', ['new'], 'new'],
  ['another password by then', 'old', 'Change the password', ['new'], 'new'],
  ['no password any more', 'old', 'Remove the password', [], ''],
])(
  'what was typed in a document with %s is sealed on the device, and comes back',
  async (_, password, action, asked, last) => {
    const { page } = await browser.open('about:blank');
    const plain = makePackage(letterWithPhoto, { 'word/media/photo.png': photo });
    const bytes = password ? encryptFile(plain, password) : plain;
    const frame = await pickLocked(page, bytes, password);
    await page.keyboard.type('Precious ');
    if (action) await choosePassword(page, frame, action);
    // Waits until something is kept; without this, the next line would pass on an empty store.
    await expect.poll(() => kept(page)).toBeTruthy();
    expect(await kept(page)).not.toContain('Precious');
    await pickLocked(page, bytes, password);
    await page.getByText('Get it back').click();
    for (const one of asked) await typePassword(page, one);
    await page.getByText('Get it back').waitFor({ state: 'detached' });
    await page.locator('#picker').waitFor({ state: 'hidden' });
    await shownEditor(page);
    const saved = await savedByKey(page);
    const opened = last ? decryptFile(saved, last) : { result: 'open', bytes: saved };
    if (!('bytes' in opened)) throw new Error(opened.result);
    expect(wordsOf(opened.bytes)).toContain('Precious');
    expect(Buffer.compare(ZipArchive.open(opened.bytes)!.getFile('word/media/photo.png')!, photo)).toBe(0);
  },
);

test('sealed work that is damaged says so, and goes', async () => {
  const { page } = await browser.open('about:blank');
  const bytes = encryptFile(makePackage(letter), 'old');
  await pickLocked(page, bytes, 'old');
  await page.keyboard.type('Precious ');
  await expect.poll(() => kept(page)).toBeTruthy();
  await page.evaluate(async () => {
    const request = indexedDB.open('tembrel');
    await new Promise((resolve) => request.addEventListener('success', resolve));
    const store = request.result.transaction('documents', 'readwrite').objectStore('documents');
    // The changed records are put back right after this request succeeds, while its transaction
    // still lives. Waiting for something else in between could let that end.
    const all = store.getAll();
    await new Promise((resolve) => all.addEventListener('success', resolve));
    for (const one of all.result as { binary: Uint8Array }[]) {
      one.binary[99]! ^= 1;
      store.put(one);
    }
    // Who leaves the page would write it anew.
    Object.assign(IDBDatabase.prototype, { transaction: undefined });
  });
  await pickLocked(page, bytes, 'old');
  await page.getByText('Get it back').click();
  await page.getByText('is damaged there and cannot be read any more').waitFor();
  expect(await kept(page)).toBe('');
});

test('who only reads a file is not offered what was done in it with its password', async () => {
  const { page } = await browser.open('about:blank');
  const bytes = makeXlsx({ workbook: `<fileSharing reservationPassword="${shortHash('old')}"/>` });
  await pickLocked(page, bytes, 'old');
  await page.keyboard.type('Precious\n');
  await expect.poll(() => kept(page)).toContain('Precious');
  await page.goto(new URL('viewer/index.html', inject('address')).href);
  await page.setInputFiles('#file', fileOf('Work.docx', bytes));
  await page.getByText('Only read').click();
  await shownEditor(page);
  const offer = page.getByText('Get it back');
  // That an offer stays away can't be waited for, and a count of 0 right after opening would prove
  // little. The last lines show that the work was there all along.
  await page.waitForTimeout(3000);
  expect(await offer.count()).toBe(0);
  await pickLocked(page, bytes, 'old');
  await offer.waitFor();
});

test('what was typed before a tab was closed is there in the next one', async () => {
  const { page } = await browser.open('about:blank');
  const context = await page.context().browser()!.newContext();
  // Both tabs belong to one context and so share its storage, in which the second finds what the
  // first left.
  const [tab, next] = [await context.newPage(), await context.newPage()];
  const bytes = makePackage(letter);
  await pickFile(tab, 'Work.docx', bytes);
  // On a busy machine, browsers may lose what a page gives at its end to a store that they have only just made.
  await tab.waitForTimeout(1500);
  await tab.keyboard.type('Closed ');
  await tab.close();
  await getBack(next, 'Work.docx', bytes);
  expect(wordsOf(await savedByKey(next))).toContain('Closed');
});

test('what is typed right after opening is kept though the page ends at once and was never idle', async () => {
  const { page } = await browser.open('about:blank');
  await page.addInitScript(neverIdle);
  const bytes = makePackage(letter);
  await pickFile(page, 'Work.docx', bytes);
  await page.keyboard.type('Hasty ');
  await getBack(page, 'Work.docx', bytes);
  expect(wordsOf(await savedByKey(page))).toContain('Hasty');
});

test('a phone shares the file at another tap where its browser has forgotten the first', async () => {
  const { page, errors } = await browser.open('about:blank', { hasTouch: true, isMobile: true });
  await page.addInitScript(() => {
    const shared: string[] = [];
    const tries: string[] = [];
    Object.assign(window, { shared, tries });
    const share = async ({ files }: { files: readonly File[] }): Promise<void> => {
      const names = files.map(({ name }) => name);
      // `push` returns the new length, so the tries numbered 1 and 2 are refused, and the third,
      // made by the button "Share", succeeds.
      if (tries.push(...names) < 3) throw new DOMException('The tap was too long ago.', 'NotAllowedError');
      shared.push(...names);
    };
    Object.defineProperties(navigator, { canShare: { value: () => true }, share: { value: share } });
  });
  const frame = await pickFile(page, 'Work.docx', makePackage(letter));
  await frame.getByRole('button', { name: /^Save/ }).tap();
  await page.getByText('Work.docx is ready.').waitFor();
  // Who saves again gets a newer file, and not the one that waits.
  await frame.getByRole('button', { name: /^Save/ }).tap();
  // The notice of the first try may still be there with the same text, so the count of tries shows
  // that the second has taken place.
  await page.waitForFunction(() => (window as unknown as { tries: string[] }).tries.length === 2);
  await page.getByText('Work.docx is ready.').waitFor();
  await page.getByRole('button', { name: 'Share' }).tap();
  await page.getByText('Work.docx is ready.').waitFor({ state: 'detached' });
  expect(await page.evaluate(() => (window as unknown as { shared: string[] }).shared)).toEqual(['Work.docx']);
  expect(errors).toEqual([]);
});

test('a workbook of an older format whose formulas had no results is saved with them', async () => {
  // The operands come before the operator, which gives `2+3` in the new file. The record carries 0
  // as its result, so the 5 has to be calculated.
  const sum = [0x1e, ...short(2), 0x1e, ...short(3), 0x03];
  const cell = record(0x06, ...short(0, 0, 0), ...double(0), ...short(0), ...long(0), ...short(sum.length), ...sum);
  const { page } = await browser.reopen('about:blank');
  await host.open(page);
  await openFile(page, 'Old.xls', makeXls(cell));
  const saved = ZipArchive.open(await convertedFile(page, 'Old.xlsx'))!;
  expect(new TextDecoder().decode(saved.getFile('xl/worksheets/sheet1.xml')!)).toContain('<f>2+3</f><v>5</v>');
});
