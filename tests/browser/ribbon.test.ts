/*
 * Opens a document of each kind in a real browser, clicks through the visible tabs of its ribbon
 * and gathers the parts that stick out above or below the active panel. The list holds tab and
 * text instead of a mere count, so a failed run names the control to look for.
 */
import { expect, test } from 'vitest';
import { makePackage } from '#converter/package/testing/makePackage.ts';
import { madeDocument } from '#pravik/pdf/testing/madePdf.ts';
import { useBrowser } from './browser.ts';
import { letter, presentation, spreadsheet } from './packages.ts';
import { pickFile } from './pickedFile.ts';

// Whatever a tab holds is to be seen: buttons lie within the ribbon, with captions of two lines at most.

const browser = useBrowser();

test.each([
  ['Letter.docx', makePackage(letter), 'protect'],
  ['Sheet.xlsx', makePackage(spreadsheet), 'protect'],
  ['Talk.pptx', makePackage(presentation), 'protect'],
  ['Pages.pdf', madeDocument([{ lines: ['Page'] }]), 'pages'],
])('all that the tabs of %s hold has its place in the ribbon', async (name, bytes, lastTab) => {
  const { page, errors } = await browser.reopen('about:blank');
  await page.setViewportSize({ width: 1280, height: 800 });
  const frame = await pickFile(page, name, bytes);
  await frame.locator(`#${lastTab}`).waitFor();
  const misplaced: string[] = [];
  for (const tab of await frame.locator('.ribtab:visible:not(.x-lone) > a').all()) {
    await tab.click();
    misplaced.push(
      ...(await frame.evaluate(() => {
        const panel = document.querySelector('.box-panels > .panel.active')!;
        const room = panel.getBoundingClientRect();
        // Parts without height are not shown and don't count. One pixel of tolerance absorbs
        // rounding: in a panel from 40 to 106, a part from 39 to 107 passes, and one that ends at
        // 107.5 is reported.
        const isOutside = (part: Element): boolean => {
          const { top, bottom, height } = part.getBoundingClientRect();
          return height > 0 && (top < room.top - 1 || bottom > room.bottom + 1);
        };
        const parts = [...panel.querySelectorAll('button, .caption, .btn-color-value-line')];
        return parts.filter(isOutside).map((part) => `${panel.getAttribute('data-tab')}: ${part.textContent}`);
      })),
    );
  }
  expect(misplaced).toEqual([]);
  // The ribbon tells of controls without a place.
  expect(errors).toEqual([]);
});
