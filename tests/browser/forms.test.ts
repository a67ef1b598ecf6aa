import type { Frame } from 'playwright-core';
import { expect, test } from 'vitest';
import { makePackage } from '#converter/package/testing/makePackage.ts';
import type { kwe_docs_api } from '#pravik/word/api/kwe_docs_api.ts';
import { useBrowser } from './browser.ts';
import { openOnPhone, wait } from './phone.ts';
import { useHost } from './viewer-host.ts';

// Forms with keys and formats, which a person fills in on a phone and a host reads.

const browser = useBrowser();
const host = useHost();

type Editor = { editor: kwe_docs_api };

const form = (settings: string): string =>
  `<w:p><w:sdt><w:sdtPr><w:showingPlcHdr/>${settings}</w:sdtPr><w:sdtContent><w:r><w:t>Fill in</w:t></w:r></w:sdtContent></w:sdt></w:p>`;
const text = (key: string, format: string): string =>
  form(`<pf:form pf:key="${key}"/><pf:text pf:maxLength="8"><pf:format ${format}/></pf:text>`);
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

const values = (frame: Frame): Promise<unknown[]> =>
  frame.evaluate(() =>
    (window as unknown as Editor).editor.GetAllFormsData().map(({ value }) => String(value).slice(0, 15)),
  );

test('values follow their keys, formats hold for keyboards that compose, and the file keeps all', async () => {
  const { page, frame, fingers, errors } = await openOnPhone(browser, host, 'Form.docx', file);
  await frame.evaluate(() => (window as unknown as Editor).editor.logicDocument!.setFilling(true));
  const devtools = await page.context().newCDPSession(page);
  const fillIn = async (index: number, ...states: string[]): Promise<void> => {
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
  await fillIn(2, '1', '12', '12a');
  await expect.poll(() => values(frame)).toEqual(['Ann', '12', '', '']);
  await fillIn(3, `${'a'.repeat(7)}`);
  await fillIn(1);
  // What is no address was taken back, and said.
  await frame.locator('.modals-mask, .kwe-window').first().waitFor();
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
  await page.evaluate(async () => {
    const { bytes } = (await call('convert', { to: 'Form.docx' })).result as { bytes: Uint8Array };
    await call('open', { name: 'Form.docx', data: bytes });
  });
  const again = page.frames().find((one) => one.name() === 'frameEditor')!;
  await expect.poll(() => values(again)).toEqual(filled);
  expect(errors).toEqual([]);
});
