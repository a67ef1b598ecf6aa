/*
 * Signs office documents and PDF files, changes them in the editor, and looks at what then becomes
 * of the signature. It is judged in two ways: states runs readSignatures on the bytes of a saved
 * file outside the browser, and texts in the page tell what somebody who opens the file is told.
 * The first test signs through the dialog, the others make a signed file in code and open it. An
 * office document asks before an edit counts, and a yes ends the signature; a PDF file takes
 * additions and keeps it.
 */
import { readFileSync } from 'node:fs';
import type { Frame } from 'playwright-core';
import { expect, test } from 'vitest';
import { type MadePart, makePackage } from '#converter/package/testing/makePackage.ts';
import { openCertificate } from '#converter/signatures/openCertificate.ts';
import { signPackage } from '#converter/signatures/signPackage.ts';
import { makeCertificate } from '#converter/signatures/testing/makeCertificate.ts';
import { signatureToBe, signPdf } from '#converter/signatures/testing/signPdf.ts';
import type { CShape } from '#pravik/common/shapes/objects/CShape.ts';
import type { kwe_pdf_api } from '#pravik/pdf/api/kwe_pdf_api.ts';
import { madeDocument } from '#pravik/pdf/testing/madePdf.ts';
import type { kwe_docs_api } from '#pravik/word/api/kwe_docs_api.ts';
import { readSignatures } from '../../viewer/kvt/signatures.ts';
import { devtoolsOf, useBrowser } from './browser.ts';
import { shownEditor } from './editors.ts';
import { letter, presentation, spreadsheet } from './packages.ts';
import { fileOf, pickFile, pickText, savedByKey } from './pickedFile.ts';
import { openFile, useHost } from './viewer-host.ts';

// Documents that somebody signs, and what others see of that.

const browser = useBrowser();
const host = useHost();

const states = async (file: Uint8Array): Promise<unknown> =>
  (await readSignatures(file, () => undefined)).map(({ signer, state }) => [signer, state]);

test('a document is signed with a certificate, until somebody changes it', async () => {
  const { page, errors } = await browser.reopen('about:blank', { viewport: { width: 1280, height: 900 } });
  let frame = await pickText(page);
  await frame.locator('#id_viewer_overlay').click();
  await page.keyboard.type('I owe you 10. ');
  await page.keyboard.press('Control+Enter');
  await frame.getByRole('tab', { name: 'Protection' }).click();
  const choose = async (name: string): Promise<void> => {
    await frame.getByRole('button', { name: 'Signature', exact: true }).click();
    await frame.getByText(name, { exact: true }).click();
  };
  await choose('Add a line for a signature');
  await frame.getByLabel('Who is to sign').fill('Ann');
  await frame.getByRole('button', { name: 'OK', exact: true }).click();
  await frame.locator('#right-menu [aria-label="Signatures"]').click();
  await choose('Sign the document');
  await frame.getByLabel('Your name on the line').fill('Ann Lee');
  const sign = frame.getByRole('button', { name: 'Sign', exact: true });
  expect(await sign.isDisabled()).toBe(true);
  // The wait for the chooser begins before the click that opens it, as an event that comes earlier
  // than its listener is lost.
  const choosing = page.waitForEvent('filechooser');
  await frame.getByRole('button', { name: 'Choose your certificate…' }).click();
  await (await choosing).setFiles(fileOf('Ann.p12', makeCertificate('Ann Lee', 'secret')));
  const password = page.getByLabel('Password', { exact: true });
  // A wrong password has to leave the question open, so that the right one can go into the same
  // field.
  await password.fill('wrong');
  await password.press('Enter');
  await page.getByText('The password is wrong.').waitFor();
  await password.fill('secret');
  await password.press('Enter');
  await frame.locator('.sign-certificate').getByText('Ann Lee').waitFor();
  const [download] = await Promise.all([page.waitForEvent('download'), sign.click()]);
  const signed = Uint8Array.from(readFileSync(await download.path()));
  expect(await states(signed)).toEqual([['Ann Lee', 'valid']]);
  await frame.locator('.sign-dialog').waitFor({ state: 'detached' });
  await frame.getByLabel('Valid signatures').getByText('Ann Lee').waitFor();
  const nameOnLine = (): Promise<string | null | undefined> =>
    frame.evaluate(() => {
      const { editor } = window as unknown as { editor: kwe_docs_api };
      const [drawing] = editor.logicDocument!.GetAllDrawingObjects();
      // Gives the address of a picture while the signature on the line holds, and null once the
      // text has been changed.
      return editor.pictureOfSignature((drawing!.GraphicObj as CShape).signatureLine!.id!);
    });
  await expect.poll(nameOnLine).toContain('blob:');
  // Nobody has changed it: it is the same file, also where a phone has the page of the editor begin anew.
  await Promise.all([page.waitForEvent('framedetached'), frame.evaluate(() => location.reload())]);
  // The old frame is of no use after the reload. nameOnLine reads the variable when it is called,
  // so setting it anew is enough for that function to ask the new frame.
  frame = await shownEditor(page);
  expect(await states(await savedByKey(page))).toEqual([['Ann Lee', 'valid']]);
  await expect.poll(nameOnLine).toContain('blob:');
  await frame.locator('#id_viewer_overlay').click({ position: { x: 300, y: 500 } });
  const edit = async (answer: string): Promise<void> => {
    await page.keyboard.type('A');
    await frame.getByText('Edit all the same?').waitFor();
    await frame.getByRole('button', { name: answer, exact: true }).click();
  };
  await edit('No');
  expect(await states(await savedByKey(page))).toEqual([['Ann Lee', 'valid']]);
  // The A that raised the question isn't lost with a yes: together with what is typed now it reads
  // And more. After a no, the saved file still had its valid signature.
  await edit('Yes');
  await page.keyboard.type('nd more.');
  expect(
    await frame.evaluate(() => (window as unknown as { editor: kwe_docs_api }).editor.logicDocument!.GetText()),
  ).toContain('And more.');
  // Nobody has signed that, also as long as it is not saved.
  expect(await nameOnLine()).toBeNull();
  expect(await states(await savedByKey(page))).toEqual([]);
  expect(await nameOnLine()).toBeNull();
  // These are the bytes of the first download, made before the edit, so the page calls the
  // document unchanged.
  await pickFile(page, 'Signed.docx', signed);
  await page.getByText('signed by Ann Lee, and has not changed since').waitFor();
  // Whoever prints it at once hasn't seen the line yet: it, the name and the day are pictures with a mask each.
  await host.open(page);
  await openFile(page, 'Signed.docx', signed);
  // latin1 makes one character of each byte, so a pattern can search a binary file. Three pictures
  // with a mask each are 3 × 2 = 6 image objects; without any, match returns null and the result
  // is undefined.
  const pictures = await page.evaluate(async () => {
    const { result } = await call('exportPdf');
    return new TextDecoder('latin1').decode(result!['bytes'] as Uint8Array).match(/\/Subtype ?\/Image/g)?.length;
  });
  expect(pictures).toBe(6);
  expect(errors).toEqual([]);
});

test('whoever does not want to change a signed file after all has it as it was', async () => {
  const { page, errors } = await browser.reopen('about:blank', { viewport: { width: 1280, height: 900 } });
  // page.keyboard sends finished keys; a word under composition, as a phone's keyboard makes it,
  // is sent through the devtools protocol.
  const devtools = await devtoolsOf(page);
  const signer = (await openCertificate(makeCertificate('Ann Lee', 'secret'), 'secret'))!;
  const change = async (
    name: string,
    parts: Record<string, MadePart>,
    edit: (frame: Frame) => Promise<unknown>,
  ): Promise<void> => {
    const file = await signPackage(makePackage(parts), signer, { line: '', text: '', image: '', purpose: '' });
    const frame = await pickFile(page, name, file);
    await frame.locator('#editor_sdk').click();
    await edit(frame);
    const question = frame.getByText('Edit all the same?');
    await question.waitFor();
    await frame.getByRole('button', { name: 'No', exact: true }).click();
    // Saving comes after the question has gone. A valid signature then means that nothing of the
    // edit, whatever it was, is in the file.
    await question.waitFor({ state: 'detached' });
    expect(await states(await savedByKey(page))).toEqual([['Ann Lee', 'valid']]);
  };
  // As phones type: a word that is not done yet changes with each letter.
  await change('Letter.docx', letter, async (frame) => {
    // The composition grows from w to wo and isn't ended, so there is more than one change to take
    // back when the answer is No.
    for (const text of ['w', 'wo'])
      await devtools.send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length });
    // What comes before the question is answered may be a step of its own.
    await frame.evaluate(() => (window as unknown as { editor: kwe_docs_api }).editor.put_AddPageBreak());
  });
  await change('Costs.xlsx', spreadsheet, () => page.keyboard.type('5\n'));
  await change('Talk.pptx', presentation, () => page.keyboard.press('Control+M'));
  expect(errors).toEqual([]);
});

test('what people add to a signed PDF file stands behind what was signed, which other programs go on to take for valid', async () => {
  const field =
    '<< /Type /Annot /Subtype /Widget /FT /Tx /T (name) /Rect [72 600 272 620] /DA (/Helv 12 Tf 0 g) /F 4 >>';
  const mark =
    '<< /Type /Annot /Subtype /Highlight /Rect [72 760 172 782] /QuadPoints [72 782 172 782 72 760 172 760] /C [1 1 0] /T (Bob) /Contents (Ten is too much) /F 4 >>';
  const place = '<< /Type /Annot /Subtype /Widget /FT /Sig /T (signature) /Rect [72 500 272 550] /F 4 /V 4 0 R >>';
  // In a PDF file, 4 0 R points to object 4, so place relies on how madeDocument numbers its
  // objects.
  const made = madeDocument([{ lines: ['I owe you 10.'], annotations: [field, mark, place] }], [signatureToBe]);
  const signed = signPdf(made, 'Ann Lee');
  const { page, errors } = await browser.reopen('about:blank', { viewport: { width: 1280, height: 900 } });
  const frame = await pickFile(page, 'Owed.pdf', signed);
  await page.getByText('signed by Ann Lee, and has not changed since').waitFor();
  const press = async (x: number, y: number): Promise<void> => {
    const { X, Y } = await frame.evaluate(
      ([left, top]) => {
        const { editor } = window as unknown as { editor: kwe_docs_api };
        // Points of 1/72 inch, counted from the left and upper edges, become millimetres: 72 gives
        // 25.4. The rectangles above count from the bottom instead, so on a page 842 points high
        // 232 means 610, the middle of the field's 600 to 620.
        return editor.WordControl.toWindow((left * 25.4) / 72, (top * 25.4) / 72, 0);
      },
      [x, y] as const,
    );
    await page.mouse.click(X, Y);
  };
  await press(100, 232);
  await page.keyboard.type('Bob Ray');
  await page.keyboard.press('Enter');
  await frame.getByRole('button', { name: 'Edit', exact: true }).click();
  await press(100, 72);
  await frame.locator('[data-slot="remark"] .btn').first().click();
  await frame.getByLabel('Your answer').fill('Five, then');
  await frame.getByRole('button', { name: 'OK', exact: true }).click();
  // A signature in a PDF file covers fixed ranges of bytes. The name and the answer have to be
  // added behind them, or the file, opened again, would no longer be told to have what was signed.
  const saved = await savedByKey(page);
  await pickFile(page, 'Owed.pdf', saved);
  await page.getByText('signed by Ann Lee. What was signed is in it as it was').waitFor();
  // What is taken away can't stay behind.
  const again = await shownEditor(page);
  await again.getByRole('button', { name: 'Edit', exact: true }).click();
  const remove = (): Promise<boolean> =>
    again.evaluate(() => {
      const { pdf } = (window as unknown as { editor: kwe_pdf_api }).editor;
      // Takes the first remark of the first page, or null where there is none, as the default
      // steps in for a missing element. isThere is kept before the change, and the poll repeats
      // all this until a remark was found.
      [pdf!.pressedRemark = null] = pdf!.remarksOf(0);
      const isThere = pdf!.pressedRemark !== null;
      pdf!.changeRemark(null, '');
      return isThere;
    });
  await expect.poll(remove).toBe(true);
  await savedByKey(page);
  await page.getByText('signed by Ann Lee, but that does not hold').waitFor();
  expect(errors).toEqual([]);
});
