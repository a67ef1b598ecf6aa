/*
 * Fills in, redacts, marks up and protects PDF files as people would, then checks the files that
 * come out. Most tests work on one made document with two fields and three pages, sent through the
 * host page or picked in the viewer. `placeOf` turns places on a page into places in the frame for
 * fingers and mouse. Saved bytes are opened again in the viewer or examined by `qpdf` and
 * `pdftotext`, which have to be installed. Page numbers given to the editor count from 0.
 */
import { execFileSync } from 'node:child_process';
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Frame } from 'playwright-core';
import { expect, test } from 'vitest';
import type { kwe_pdf_api } from '#pravik/pdf/api/kwe_pdf_api.ts';
import { madeDocument } from '#pravik/pdf/testing/madePdf.ts';
import { useBrowser } from './browser.ts';
import { shownEditor } from './editors.ts';
import { openOnPhone, type Point, wait } from './phone.ts';
import { pickFile, savedByKey } from './pickedFile.ts';
import { useHost } from './viewer-host.ts';

const browser = useBrowser();
const host = useHost();

/**
 * Exists only in the editor's frame. It can be used inside functions given to `frame.evaluate`,
 * and nowhere else in these tests.
 */
declare const editor: kwe_pdf_api;

/**
 * PDF counts from the lower edge, so `top` is the larger number: 620 gives a field from 600 to
 * 620, 200 points wide. `more` takes further entries, such as the limit of 8 characters.
 */
const textField = (name: string, top: number, more = ''): string =>
  `<< /Type /Annot /Subtype /Widget /FT /Tx /T (${name}) /Rect [72 ${top - 20} 272 ${top}] /DA (/Helv 12 Tf 0 g) /F 4 ${more} >>`;
/**
 * The words are chosen for the check at the end: one stands on two pages in different case, one is
 * covered by hand, and the last page is to be deleted.
 */
const file = madeDocument([
  { lines: ['First page of HiddenPlace'], annotations: [textField('name', 620), textField('class', 580, '/MaxLen 8')] },
  { lines: ['Between SecretName and more', 'HIDDENPLACE'] },
  { lines: ['Last page'] },
]);

/** A place on a page, in points from its upper left corner, as one of the screen. */
async function placeOf(frame: Frame, page: number, x: number, y: number): Promise<Point> {
  // The editor measures in millimetres: 72 points become 25.4. The result counts from the corner
  // of the frame and not of the whole page.
  const { X, Y } = await frame.evaluate(
    ([index, left, top]) => editor.WordControl.toWindow((left * 25.4) / 72, (top * 25.4) / 72, index),
    [page, x, y] as const,
  );
  return [X, Y];
}

test('on a phone, a PDF file is filled in and blacked out, and a page goes; the host gets the file of that', async () => {
  const { page, frame, fingers, errors } = await openOnPhone(browser, host, 'form.pdf', file);
  // The event is sent straight to the button, which works even where the toolbar of a phone has it
  // out of view.
  const press = async (slot: string): Promise<void> => {
    await frame.locator(`[data-slot="${slot}"] .btn`).first().dispatchEvent('click');
    await wait(200);
  };
  // A finger need not meet the field.
  await fingers.tap(await placeOf(frame, 0, 60, 230));
  await frame.locator('.pdf-field').waitFor();
  await page.keyboard.type('Ann');
  // Whoever closes the file now is asked, and a copy has the letters.
  expect(await frame.evaluate(() => editor.isDocumentModified())).toBe(true);
  await frame.evaluate(() => editor.kwe_finishTyping());
  expect(await frame.evaluate(() => editor.pdf!.GetAllWidgets('name')[0]!.value)).toBe('Ann');
  // Finishing has stored `Ann` without leaving the field, so these letters are added to it and the
  // file gets `Ann Example`.
  await page.keyboard.type(' Example');
  // One tap leads from field to field.
  await fingers.tap(await placeOf(frame, 0, 100, 270));
  await frame.locator('.pdf-field[aria-label="class"]').waitFor();
  const done = frame.locator('[data-action="done"]');
  await done.click();
  await expect.poll(() => done.isDisabled()).toBe(true);
  // A form is there to be filled in, until somebody wants more.
  await frame.evaluate(() => editor.kwe_setFillingMode(false));
  await frame.evaluate(() => editor.goToPage(1));
  await press('markarea');
  // The two corners enclose `SecretName` in the first line of the second page. The words on both
  // sides have to stay, as the text of the saved file shows later.
  const text = [await placeOf(frame, 1, 124, 60), await placeOf(frame, 1, 186, 80)] as const;
  await fingers.drag(...text);
  await fingers.send('touchEnd');
  await expect.poll(() => frame.evaluate(() => editor.pdf!.redactMarks.length)).toBe(1);
  // What is found can be marked wherever it stands.
  await frame.locator('.titlebar button[aria-label^="Find"]').dispatchEvent('click');
  await frame.locator('.search-bar button[aria-label="Find and redact"]').click();
  // Written in small letters, it has to find `HiddenPlace` on the first page and `HIDDENPLACE` on
  // the second.
  await page.keyboard.type('hiddenplace');
  await frame.getByText('2 of 2').waitFor();
  await frame.getByText('Mark all').first().click();
  await frame.getByText('Marked: 2').waitFor();
  await frame.locator('.search-panel button[aria-label="Close"]').click();
  await press('applymarks');
  await frame.getByText('Yes', { exact: true }).click();
  await frame.evaluate(() => editor.goToPage(2));
  await press('deletepage');

  // The save is started but not awaited yet. Its bytes come with an event, whose id has to be
  // confirmed, and only then is the answer read.
  const saved = await page.evaluate(async () => {
    const saving = call('save');
    const { data } = await eventNamed('saved');
    const bytes = [...(data['bytes'] as Uint8Array)];
    await call('confirmSave', { id: data['id'] });
    return { bytes, answer: await saving };
  });
  expect(saved.answer.error).toBeUndefined();
  const folder = mkdtempSync(join(tmpdir(), 'pdf-'));
  // A program that ends with an error makes this throw, so the check by `qpdf` needs no
  // expectation. With `latin1` each byte becomes one character, and binary output passes through
  // unchanged.
  const run = (program: string, ...args: string[]): string => execFileSync(program, args, { encoding: 'latin1' });
  try {
    const path = join(folder, 'saved.pdf');
    writeFileSync(path, Uint8Array.from(saved.bytes));
    run('qpdf', '--check', path);
    const words = run('pdftotext', path, '-').replace(/\s+/g, ' ');
    expect(words).toMatch(/First page of Ann Example Between +and more/);
    expect(words).not.toContain('Last');
    // The visible text is not enough: this form of the file has its streams unpacked, so words
    // left behind in the page contents or in other objects would show.
    expect(run('qpdf', '--qdf', '--object-streams=disable', path, '-')).not.toMatch(/Secret|Hidden|Last page/i);
  } finally {
    rmSync(folder, { recursive: true });
  }
  // Nothing leads back to what is gone from the file.
  expect(await frame.evaluate(() => editor.isDocumentModified())).toBe(false);
  await frame.evaluate(() => editor.Undo());
  // One area was drawn and two were found. All three are still applied after the undo.
  expect(await frame.evaluate(() => editor.pdf!.appliedRedactsData.length)).toBe(3);
  expect(errors).toEqual([]);
});

test('a PDF file is filled in by keys alone', async () => {
  const { page } = await browser.reopen('viewer/index.html');
  await page.setInputFiles('#file', { name: 'form.pdf', mimeType: 'application/pdf', buffer: Buffer.from(file) });
  const frame = await shownEditor(page);
  // Polls, because the focus may move a moment after the key.
  const hasFocus = (selector: string) =>
    expect.poll(() => frame.evaluate((found) => document.activeElement?.matches(found), selector)).toBe(true);
  await hasFocus('#area_id');
  await page.keyboard.press('Tab');
  await hasFocus('.pdf-field[aria-label="name"]');
  // Much longer than the field is wide, to bring up the note about it as soon as the field is
  // left.
  await page.keyboard.type('Ann of the house by the river behind the hills');
  await page.keyboard.press('Tab');
  await hasFocus('.pdf-field[aria-label="class"]');
  await frame.getByText('others see only a part of it').first().waitFor();
  await page.keyboard.press('Shift+Tab');
  await hasFocus('.pdf-field[aria-label="name"]');
  // Coming back by key selects what the field holds, so this replaces the long text. The last line
  // of the test relies on it.
  await page.keyboard.type('Ann');
  await page.keyboard.press('Tab');
  await hasFocus('.pdf-field[aria-label="class"]');
  // What is too long to be pasted is never cut off.
  const pasted = await frame.evaluate(() =>
    ['DE12 3456', 'Class of Ann'].map((data) => {
      const field = document.activeElement as HTMLInputElement;
      const event = new InputEvent('beforeinput', { data, inputType: 'insertFromPaste', cancelable: true });
      // `dispatchEvent` gives false when the editor has stopped the browser's own pasting. `DE12
      // 3456` has nine characters, but eight without the blank, and fits. `Class of Ann` still has
      // ten without blanks, so it is refused and the old value stays.
      return [field.dispatchEvent(event), field.value];
    }),
  );
  expect(pasted).toEqual([
    [false, 'DE123456'],
    [false, 'DE123456'],
  ]);
  // Nor are the last digits of a number that is typed with its blanks.
  await page.keyboard.press('Control+A');
  // Nine keys for eight places: the blank is dropped, which leaves room for the 7.
  await page.keyboard.type('DE12 3457');
  expect(await frame.evaluate(() => (document.activeElement as HTMLInputElement).value)).toBe('DE123457');
  await page.keyboard.press('Escape');
  await hasFocus('#area_id');
  expect(await frame.evaluate(() => editor.pdf!.GetAllWidgets('name')[0]!.value)).toBe('Ann');
});

test('people mark words of a page and say what they think of them', async () => {
  const { page, errors } = await browser.reopen('about:blank', { viewport: { width: 1280, height: 900 } });
  const frame = await pickFile(page, 'Plan.pdf', madeDocument([{ lines: ['Pay 10 by May'] }]));
  // Selecting needs to know where the letters stand, so they are read before the drag begins.
  await frame.evaluate(() => editor.pdf!.readLetters({ file: 0, index: 0 }));
  // A drag may begin beside the line.
  const [[x, y], [endX]] = [await placeOf(frame, 0, 30, 72), await placeOf(frame, 0, 300, 72)];
  // The mouse counts from the corner of the whole page, so the position of the frame is added to
  // what `placeOf` gives.
  const { x: left, y: top } = (await (await frame.frameElement()).boundingBox())!;
  await page.mouse.move(left + x, top + y);
  await page.mouse.down();
  await page.mouse.move(left + endX, top + y, { steps: 4 });
  await page.mouse.up();
  expect(await frame.evaluate(() => editor.pdf!.GetSelectedText(false))).toBe('Pay 10 by May');
  await frame.getByRole('button', { name: 'Remark', exact: true }).click();
  await frame.getByLabel('What you think of it').fill('Too late');
  await frame.getByRole('button', { name: 'OK', exact: true }).click();
  // The remark is read from the saved file in a newly opened editor, so it has to be in the bytes
  // and not just on the screen.
  const again = await pickFile(page, 'Plan.pdf', await savedByKey(page));
  await expect.poll(() => again.evaluate(() => editor.pdf!.remarksOf(0).map(({ text }) => text))).toEqual(['Too late']);
  expect(errors).toEqual([]);
});

test('on a phone, somebody draws a field onto a page, moves it, and others fill it in', async () => {
  const { page, frame, fingers, errors } = await openOnPhone(browser, host, 'Plan.pdf', madeDocument([{}]));
  const openDialog = (): Promise<void> => frame.locator('[data-slot="formfield"] .btn').first().dispatchEvent('click');
  const accept = (): Promise<void> => frame.getByRole('button', { name: 'OK', exact: true }).click();
  await openDialog();
  await accept();
  // Nobody would know what a field without a name asks for.
  await frame.getByLabel('What it asks for').fill('First');
  await accept();
  // The new field is still chosen, so the dialog now changes its name instead of making another.
  // The single value at the end of the test confirms that.
  await openDialog();
  await frame.getByLabel('What it asks for').fill('First name');
  await accept();
  const rectOf = () => frame.evaluate(() => editor.pdf!.getChosenField()!.getFrame());
  const { x, y } = await rectOf();
  // The frame of the field is in millimetres and `placeOf` takes points, hence the factor. The
  // finger takes hold 20 mm to the right of the corner and 3 mm below it, well inside the field.
  const [left, top] = await placeOf(frame, 0, ((x + 20) * 72) / 25.4, ((y + 3) * 72) / 25.4);
  await fingers.drag([left, top], [left, top - 100]);
  await fingers.send('touchEnd');
  // The distance is given in pixels and checked in millimetres. Moving up makes `y` smaller.
  await expect.poll(async () => (await rectOf()).y).toBeLessThan(y - 20);
  const saved = await page.evaluate(async () => {
    const saving = call('save');
    const { data } = await eventNamed('saved');
    await call('confirmSave', { id: data['id'] });
    await saving;
    return [...(data['bytes'] as Uint8Array)];
  });
  expect(errors).toEqual([]);
  const { page: other } = await browser.reopen('about:blank');
  const again = await pickFile(other, 'Plan.pdf', Uint8Array.from(saved));
  await other.keyboard.press('Tab');
  await again.locator('.pdf-field[aria-label="First name"]').waitFor();
  await other.keyboard.type('Ann');
  await other.keyboard.press('Tab');
  expect(await again.evaluate(() => editor.pdf!.getFormsData().map(({ value }) => value))).toEqual(['Ann']);
});

test('a damaged PDF file ends in a plain sentence', async () => {
  const { page } = await browser.reopen('about:blank');
  await host.open(page);
  // The first 60 bytes are only the beginning of the file, without the table that a PDF ends with.
  // The failure comes back as an answer with `error` and is not thrown.
  const answer = await page.evaluate(
    async (bytes) => {
      await eventNamed('ready');
      return call('open', { name: 'cut.pdf', data: new Uint8Array(bytes) });
    },
    [...file.subarray(0, 60)],
  );
  expect(answer.error).toBe('The file is damaged and cannot be opened.');
});

test('who fills in a protected form leaves its protection, and the owner can change it', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'pdf-'));
  const run = (...args: string[]): string => execFileSync('qpdf', args, { encoding: 'latin1' });
  const path = join(folder, 'form.pdf');
  // Leaves the bytes in `path` for whoever reads that file next. The call of `pdftotext` below
  // depends on this.
  const rightsOf = (bytes: Uint8Array, password: string): string => {
    writeFileSync(path, bytes);
    return run(`--password=${password}`, '--show-encryption', path);
  };
  try {
    writeFileSync(path, file);
    // Sets `secret` as the owner's password and allows others only to fill in the form. The
    // protected file takes the place of the plain one.
    run('--encrypt', '', 'secret', '256', '--modify=form', '--', '--replace-input', path);
    const { page, errors } = await browser.reopen('about:blank', { viewport: { width: 1280, height: 900 } });
    // Not a constant, because the document is shown anew once the owner is recognised. `fill` uses
    // whichever frame is current.
    let frame = await pickFile(page, 'Form.pdf', Uint8Array.from(readFileSync(path)));
    await page.getByText('lets others fill it in, and change nothing else').waitFor();
    const fill = (value: string): Promise<unknown> =>
      frame.evaluate((name) => editor.SetAllFormsData([{ key: 'name', value: name }]), value);
    await fill('Ann');
    const saved = await savedByKey(page);
    expect(rightsOf(saved, '')).toMatch(/modify forms: allowed[\s\S]*modify other: not allowed/);
    expect(rightsOf(saved, 'secret')).toContain('Supplied password is owner password');
    // Not saved before the password is asked for, so that the end of the test can tell whether
    // entries survive the change to the owner's rights.
    await fill('Ann Lee');
    // He alone has a say in its passwords.
    await frame.evaluate(() => editor.kwe_changePassword());
    await page.getByText('Only the owner of this file can change its passwords.').waitFor();
    await page.getByRole('button', { name: 'I am the owner' }).click();
    const password = page.getByLabel('Password', { exact: true });
    await password.fill('wrong');
    await password.press('Enter');
    await page.getByText('The password is wrong.').waitFor();
    await password.fill('secret');
    await password.press('Enter');
    await page.getByText('Only the owner of this file').waitFor({ state: 'detached' });
    frame = await shownEditor(page);
    await frame.getByRole('button', { name: 'Edit', exact: true }).click();
    // Removes the third page, which the right to fill in forms does not include.
    await frame.evaluate(() => editor.pdf!.deleteSlide(2));
    const changed = await savedByKey(page);
    expect(rightsOf(changed, '')).toMatch(/modify forms: allowed[\s\S]*modify other: not allowed/);
    // Reads the file that `rightsOf` has just written. The pattern wants `Ann Lee` with no `Last
    // page` anywhere after it; `[\s\S]` is used because a dot stops at line breaks.
    expect(execFileSync('pdftotext', [path, '-'], { encoding: 'latin1' })).toMatch(/Ann Lee(?![\s\S]*Last page)/);
    expect(rightsOf(changed, 'secret')).toContain('Supplied password is owner password');
    expect(errors).toEqual([]);
  } finally {
    rmSync(folder, { recursive: true });
  }
});
