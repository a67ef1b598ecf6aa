/*
 * Checks the date in a slide's footer through the dialog that sets it. The browser runs with a
 * German locale, so the form offered must be a German one. The test applies the offered date first
 * and typed words second, and after each compares the text on the slide with what the field held.
 */
import { expect, test } from 'vitest';
import { makePackage } from '#converter/package/testing/makePackage.ts';
import type { kwe_slides_api } from '#pravik/slide/api/kwe_slides_api.ts';
import { useBrowser } from './browser.ts';
import { presentation } from './packages.ts';
import { openFile, useHost } from './viewer-host.ts';

const browser = useBrowser();
const host = useHost();

test('a slide shows the date that was chosen, in the language of who chose it, or the words that were typed', async () => {
  const { page, errors } = await browser.reopen('about:blank', { locale: 'de-DE' });
  await host.open(page);
  const layout = presentation['ppt/l.xml']!;
  // The title placeholder of the layout is turned into one for a date, which gives the slide a
  // date to take over.
  const dated = { ...layout, text: String(layout.text).replace('type="title"', 'type="dt"') };
  const frame = await openFile(page, 'Talk.pptx', makePackage({ ...presentation, 'ppt/l.xml': dated }));
  const shown = (): Promise<string> =>
    frame.evaluate(() => {
      const [slide] = (window as unknown as { editor: kwe_slides_api }).editor.presentation!.Slides;
      // The date is looked for as the last drawing of the slide.
      return slide!.cSld.spTree.at(-1)!.getContentText();
    });
  const field = frame.getByLabel('Form of the date');
  const ask = async (): Promise<void> => {
    await frame.getByRole('button', { name: 'Footer' }).click();
    await field.waitFor();
  };
  const apply = (): Promise<void> => frame.getByRole('button', { name: 'Apply', exact: true }).click();
  await frame.getByRole('tab', { name: 'Insert' }).click();
  await ask();
  await frame.getByText('Date and time', { exact: true }).click();
  const offered = await field.inputValue();
  // Two digits, two digits and four, with dots, as in 31.01.2024.
  expect(offered).toMatch(/^\d\d\.\d\d\.\d{4}$/);
  await apply();
  await expect.poll(shown).toBe(offered);
  await ask();
  await field.fill('Im Januar');
  await apply();
  await expect.poll(shown).toBe('Im Januar');
  expect(errors).toEqual([]);
});
