/*
 * Drives the document editor in a real browser through a host page, and compares what its forms
 * hold with what the host receives and what a reopened file gives back. Two documents feed the
 * tests: a small package written here as markup, and one that the setup step builds once by
 * clicking through the ribbon. Fields are filled by touch, by keyboard, by simulated composition
 * or through the editor's API, and are mostly read back by code evaluated inside the editor's
 * frame. Notices pile up in a list, so listening has to begin before the action that causes one.
 */
import type { Frame } from 'playwright-core';
import { beforeAll, expect, test } from 'vitest';
import { makeDocx } from '#converter/docx/testing/makeDocx.ts';
import { makePackage } from '#converter/package/testing/makePackage.ts';
import { makeXlsx } from '#converter/xlsx/testing/makeXlsx.ts';
import type { kwe_docs_api } from '#pravik/word/api/kwe_docs_api.ts';
import type { CInlineLevelSdt } from '#pravik/word/controls/CInlineLevelSdt.ts';
import { devtoolsOf, holdBack, useBrowser } from './browser.ts';
import { hearNotices } from './editors.ts';
import { openOnPhone, type Point, wait } from './phone.ts';
import { convertedFile, openAgain, openFile, useHost } from './viewer-host.ts';

// Forms with keys and formats, which a person fills in on a phone and a host reads.

const browser = useBrowser();
const host = useHost();

/**
 * Callbacks given to evaluate run inside the frame and can't reach variables of this module, so
 * they cast the window to this type themselves.
 */
type Editor = { editor: kwe_docs_api };

/**
 * The placeholder mark makes "Fill in" count as no answer: an untouched field reads as an empty
 * string.
 */
const form = (settings: string): string =>
  `<w:p><w:sdt><w:sdtPr><w:showingPlcHdr/>${settings}</w:sdtPr><w:sdtContent><w:r><w:t>Fill in</w:t></w:r></w:sdtContent></w:sdt></w:p>`;
const text = (key: string, format: string): string =>
  form(`<pf:form pf:key="${key}"/><pf:text pf:maxLength="8"><pf:format ${format}/></pf:text>`);
/**
 * The order matters, because one test picks fields by index: 0 and 1 share a key, 2 takes digits,
 * 3 an address, 4 a picture. The shared key gives one value, so these five fields are read as
 * four.
 */
const forms = [
  text('name', 'pf:type="none"'),
  text('name', 'pf:type="none"'),
  text('code', 'pf:type="digit"'),
  text('mail', 'pf:type="regExp" pf:value="(\\w+)+@\\w+"'),
  form('<w:picture/><pf:form pf:key="face"/>'),
];
const file = makePackage({
  'word/document.xml': {
    text: `<w:document xmlns:pf="urn:pravik:forms"><w:body>${forms.join('')}</w:body></w:document>`,
  },
});
const picture =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==';

/**
 * Fifteen characters are just enough for "data:image/png;", so a picture is compared by its prefix
 * while the short answers used here stay whole.
 */
const values = (frame: Frame): Promise<unknown[]> =>
  frame.evaluate(() =>
    (window as unknown as Editor).editor.GetAllFormsData().map(({ value }) => String(value).slice(0, 15)),
  );

/** Where a person touches a form of a key: in the middle of what it shows. */
const placeOf = (frame: Frame, key: string): Promise<Point> =>
  frame.evaluate((wanted) => {
    const { editor } = window as unknown as Editor;
    // Radio buttons are found by the key of their group, other fields by their own. The first
    // match wins, so a group's key leads to its first button.
    const form = editor
      .logicDocument!.FormsManager.GetAllForms()
      .find((one) => (one.GetRadioButtonGroupKey() ?? one.GetFormKey()) === wanted)!;
    const { X, Y, W, H, Page } = form.GetBoundingRect();
    // The rectangle is measured on its page, while a tap needs window coordinates, so the middle
    // is converted together with the page number.
    const place = editor.WordControl.toWindow(X + W / 2, Y + H / 2, Page);
    return [place.X, place.Y] as const;
  }, key);

/** The file of a form that somebody makes with the ribbon. */
let made: Uint8Array;
beforeAll(async () => {
  const { page, errors } = await browser.reopen('about:blank');
  await host.open(page);
  const frame = await openFile(page, 'New.docx', makeDocx({ body: '<w:p/>' }));
  await frame.locator('#forms').click();
  const press = (slot: string): Promise<void> => frame.locator(`[data-slot="${slot}"] button`).first().click();
  const dialog = frame.locator('.kwe-window');
  // Waiting until the dialog is gone keeps the next typing or click from landing in it.
  const accept = async (): Promise<void> => {
    await dialog.getByRole('button', { name: 'OK' }).click();
    await dialog.waitFor({ state: 'detached' });
  };
  // The ribbon was clicked last, so the document has to be clicked before typed text can go there.
  await frame.locator('#id_viewer_overlay').click();
  // Both fields get the key "name" and must be filled in, so that a single answer later serves the
  // two of them.
  for (const label of ['Name: ', ' again: ']) {
    await page.keyboard.type(label);
    await press('formtext');
    await press('formsettings');
    await frame.locator('.form-key').fill('name');
    await frame.locator('.form-required').getByText('Must be filled in').click();
    await accept();
  }
  await page.keyboard.type(' Number: ');
  // A comb asks how many cells it has.
  await press('formcomb');
  await frame.locator('.form-length input').fill('4');
  await frame.locator('.form-line button').click();
  await frame.locator('.color-FF0000:visible').click();
  await accept();
  // The comb was inserted last, so it is the last form at this point; the radio buttons come only
  // after this. A comb without a border would give undefined and fail the comparison.
  const lineColor = await frame.evaluate(() => {
    const forms = (window as unknown as Editor).editor.logicDocument!.GetFormsManager().GetAllForms();
    return (forms.at(-1) as CInlineLevelSdt).getFormBorder(false)?.Get_Color2().ToHexColor();
  });
  expect(lineColor).toBe('FF0000');
  for (const label of [' a ', ' b ']) {
    await press('formradio');
    await page.keyboard.type(label);
  }
  made = await convertedFile(page, 'New.docx');
  expect(errors).toEqual([]);
  await page.close();
});

test('a form that somebody makes with the ribbon is filled in on a phone, and comes back to the host', async () => {
  const phone = await openOnPhone(browser, host, 'New.docx', made, '', { mode: 'fill', canSubmit: true });
  const { frame: form } = phone;
  const send = (): Promise<void> => form.getByText('Send', { exact: true }).first().click();
  // The host wants nothing else changed.
  expect(await form.locator('[data-action=edit]').isVisible()).toBe(false);
  expect(await form.locator('.ready').count()).toBe(0);
  // Who only reads is not led to the fields.
  for (const state of ['hidden', 'visible'] as const) {
    // The same button turns the view on and off: the first click hides the way to the next field,
    // the second brings it back.
    await form.getByRole('button', { name: 'Reading view' }).first().click();
    await form.locator('[data-action=next]').waitFor({ state });
  }
  // The cursor goes to what is missing.
  const told = await hearNotices(form);
  // The required name is still empty, so this click yields a notice instead of a submission, and
  // "Ann" can be typed without tapping the field.
  await send();
  await expect.poll(told).toHaveLength(1);
  await phone.page.keyboard.type('Ann');
  await phone.fingers.tap(await placeOf(form, 'group1'));
  await wait(450);
  await phone.fingers.tap(await placeOf(form, 'text1'));
  await wait(450);
  // The comb was given four cells, so the fifth digit is dropped and "1234" remains.
  await phone.page.keyboard.type('12345');
  await expect.poll(() => values(form)).toEqual(['Ann', '1234', 'choice1']);
  await form.locator('.ready[data-action=send]').waitFor();
  await send();
  // The bytes leave the page as a plain array of numbers and become a Uint8Array again when the
  // sent file is opened below.
  const { bytes, sent } = await phone.page.evaluate(async () => {
    const { data } = await eventNamed('submit');
    const { bytes: file, values: filled } = data as { bytes: Uint8Array; values: { value: unknown }[] };
    return { bytes: [...file], sent: filled.map(({ value }) => value) };
  });
  expect(sent).toEqual(['Ann', '1234', 'choice1']);
  expect(await values(await openFile(phone.page, 'Sent.docx', Uint8Array.from(bytes)))).toEqual(sent);
  expect(phone.errors).toEqual([]);
});

test('values follow their keys, formats hold for keyboards that compose, and the file keeps all', async () => {
  const { page, frame, fingers, errors } = await openOnPhone(browser, host, 'Form.docx', file);
  await frame.evaluate(() => (window as unknown as Editor).editor.logicDocument!.setFilling(true));
  const devtools = await devtoolsOf(page);
  // Taps a field and plays the steps of a composing keyboard. Every state is the whole text so
  // far, not an addition, and the last one is then committed. Without states it only taps, which
  // is how a field is left for another.
  const fillIn = async (index: number, ...states: string[]): Promise<void> => {
    // Going by index reaches the second field of a shared key, which a search by key would never
    // return.
    const point = await frame.evaluate((at) => {
      const { editor } = window as unknown as Editor;
      const { X, Y, W, H, Page } = editor.logicDocument!.FormsManager.GetAllForms()[at]!.GetBoundingRect();
      const place = editor.WordControl.toWindow(X + W / 2, Y + H / 2, Page);
      return [place.X, place.Y] as const;
    }, index);
    await fingers.tap(point);
    await wait(450);
    for (const state of states) {
      const { length } = state;
      await devtools.send('Input.imeSetComposition', { text: state, selectionStart: length, selectionEnd: length });
    }
    if (states.length) await devtools.send('Input.insertText', { text: states.at(-1)! });
  };
  await fillIn(0, 'A', 'An', 'Ann');
  // The letter is committed along with the digits, but the digit format lets only "12" through.
  await fillIn(2, '1', '12', '12a');
  await expect.poll(() => values(frame)).toEqual(['Ann', '12', '', '']);
  const told = await hearNotices(frame);
  // What checks addresses comes when the field has been left already.
  const release = await holdBack(page, '**/build-*.js');
  // Seven letters fit the limit of eight, so nothing is cut off; the text fails only for want of
  // an @.
  await fillIn(3, 'a'.repeat(7));
  await fillIn(1);
  // While the script is held back the wrong answer stands, even though the field has been left.
  await expect.poll(() => values(frame)).toEqual(['Ann', '12', 'a'.repeat(7), '']);
  release();
  // What is no address was taken back, and said.
  await expect.poll(told).toHaveLength(1);
  expect(await values(frame)).toEqual(['Ann', '12', '', '']);

  await frame.evaluate(
    (face) =>
      (window as unknown as Editor).editor.SetAllFormsData([
        { key: 'mail', value: 'a@b' },
        { key: 'face', value: face },
      ]),
    picture,
  );
  const filled = ['Ann', '12', 'a@b', 'data:image/png;'];
  await expect.poll(() => values(frame)).toEqual(filled);
  expect(await values(await openAgain(page, 'Form.docx'))).toEqual(filled);
  expect(errors).toEqual([]);
});

test('a form is not sent before its answers can be checked, and people hear why', async () => {
  const { page } = await browser.reopen('about:blank');
  await host.open(page);
  const frame = await openFile(page, 'Form.docx', file, { mode: 'fill', canSubmit: true });
  const fillIn = (value: string): Promise<boolean> =>
    frame.evaluate(
      (text) => (window as unknown as Editor).editor.SetAllFormsData([{ key: 'mail', value: text }]),
      value,
    );
  const told = await hearNotices(frame);
  // Notices accumulate, so only the latest is compared, and polling gives it time to appear.
  const send = async (answer: string): Promise<void> => {
    await frame.getByText('Send', { exact: true }).first().click();
    await expect.poll(async () => (await told()).at(-1)).toContain(answer);
  };
  const checks = '**/build-*.js';
  // With the script blocked the answer can't be judged, so the first attempt must end in a refusal
  // and not in a submission.
  await page.route(checks, (route) => route.abort());
  await fillIn('nowhere');
  await send('The form was not sent');
  // Once the script can load, the same answer is judged and refused for its format, so the earlier
  // failure to load was not final.
  await page.unroute(checks);
  await send('does not have the format');
  await fillIn('a@b');
  // This click expects a submission and no notice, so it does not go through the helper, which
  // would wait for one.
  await frame.getByText('Send', { exact: true }).first().click();
  const sent = await page.evaluate(async () => (await eventNamed('submit')).data['values']);
  expect(sent).toContainEqual(expect.objectContaining({ key: 'mail', value: 'a@b' }));
});

test('a host that wants forms filled in, or says why people can only read, has nothing else changed', async () => {
  const { page, errors } = await browser.reopen('about:blank');
  await host.open(page);
  const isViewMode = (frame: Frame): Promise<boolean> =>
    frame.evaluate(() => (window as unknown as Editor).editor.isViewMode);
  // A workbook has no forms.
  expect(await isViewMode(await openFile(page, 'a.xlsx', makeXlsx({ sheet: '' }), { mode: 'fill' }))).toBe(true);
  // Giving a reason is enough for view mode; no mode is passed along with it.
  expect(await isViewMode(await openFile(page, 'a.docx', file, { reason: 'Ben writes in it.' }))).toBe(true);
  expect(errors).toEqual([]);
});

test('a protected document with forms is filled in, or takes suggestions, as whoever protected it wants', async () => {
  const { page, errors } = await browser.reopen('about:blank');
  await host.open(page);
  let frame = await openFile(page, 'a.docx', file, { purpose: 'edit' });
  // The expected pair says whether the document can be edited and whether it is in form filling
  // mode, in that order.
  for (const [kind, mode] of [
    ['trackedChanges', [true, false]],
    ['forms', [false, true]],
  ] as const) {
    await frame.evaluate(async (allowed) => {
      const { editor } = window as unknown as Editor;
      // The second round starts with the protection of the first, which is lifted before the new
      // kind is set.
      await editor.kwe_unprotectDocument();
      await editor.kwe_protectDocument(allowed);
    }, kind);
    frame = await openAgain(page, 'a.docx');
    const found = await frame.evaluate(() => {
      const document = (window as unknown as Editor).editor.logicDocument!;
      return [document.CanEdit(), document.IsFillingFormMode()];
    });
    // The kind stands on both sides so that a failure shows which round it belongs to.
    expect([kind, found]).toEqual([kind, mode]);
  }
  // The loop ends with protection for forms, and even there cutting and pasting stay available.
  for (const name of ['Cut', 'Paste']) expect(await frame.getByRole('button', { name }).first().isEnabled()).toBe(true);
  expect(errors).toEqual([]);
});

test('a form is said to be protected only when its file is, and can be protected while it is filled in', async () => {
  const { page, errors } = await browser.reopen('about:blank');
  await host.open(page);
  let frame = await openFile(page, 'a.docx', file);
  const state = async (): Promise<unknown[]> => {
    await frame.getByRole('tab', { name: 'Protection' }).click();
    const isFilling = await frame.evaluate(() => (window as unknown as Editor).editor.logicDocument!.isFilling);
    return [isFilling, await button().getAttribute('aria-pressed')];
  };
  // A function and not a stored locator, because the frame is replaced on reopening and a locator
  // would stay bound to the old one.
  const button = () => frame.getByRole('button', { name: 'Protect text' });
  // Filling is already on for a document with forms before anything protects it, so the button
  // must not take that for protection.
  expect(await state()).toEqual([true, 'false']);
  await button().click();
  await frame.locator('.kwe-window').getByRole('button', { name: 'OK' }).click();
  await expect.poll(state).toEqual([true, 'true']);
  frame = await openAgain(page, 'a.docx');
  expect(await state()).toEqual([true, 'true']);
  // Whoever ends that wants to edit.
  await button().click();
  // Lifting the protection takes no dialog here, and it ends filling too, unlike the state before
  // protecting.
  await expect.poll(state).toEqual([false, 'false']);
  expect(errors).toEqual([]);
});
