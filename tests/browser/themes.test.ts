/*
 * Changes the theme colours and theme fonts of a document through the Layout menus and checks what
 * the text and the header then look like. `document` has the same themed run in both places, and
 * `looks` resolves that run in the viewer's frame to a font name and an RGB value. The test
 * compares these strings before the change, after it, after undoing, and in the saved file opened
 * again.
 */
import type { Frame } from 'playwright-core';
import { expect, test } from 'vitest';
import { makePackage } from '#converter/package/testing/makePackage.ts';
import type { CTextPr } from '#pravik/common/formatting/text/CTextPr.ts';
import type { kwe_docs_api } from '#pravik/word/api/kwe_docs_api.ts';
import { useBrowser } from './browser.ts';
import { openAgain, openFile, useHost } from './viewer-host.ts';

// The colours and fonts of a theme, chosen in the menus that all editors have.

const browser = useBrowser();
const host = useHost();

type Editor = { editor: kwe_docs_api };

/**
 * The run names a font and a colour by their role in the theme. The black in `w:val` is not what
 * is shown, because `w:themeColor` goes before it.
 */
const themed =
  '<w:p><w:r><w:rPr><w:rFonts w:asciiTheme="minorHAnsi" w:hAnsiTheme="minorHAnsi"/><w:color w:val="000000" w:themeColor="accent1"/></w:rPr><w:t>text</w:t></w:r></w:p>';
const document = makePackage({
  'word/document.xml': {
    text: `<w:document><w:body>${themed}<w:sectPr><w:headerReference w:type="default" r:id="h"/></w:sectPr></w:body></w:document>`,
    links: { h: ['header', 'word/header1.xml'] },
  },
  'word/header1.xml': { text: `<w:hdr>${themed}</w:hdr>` },
});

/** The colours and the fonts of the text and of the header, as they are shown. */
const looks = (frame: Frame): Promise<string[]> =>
  frame.evaluate(() => {
    const page = (window as unknown as Editor).editor.logicDocument!;
    // One string for the body and one for the header, each taken from the first run of the first
    // paragraph.
    return page.getAllTexts().map((text) => {
      const [paragraph] = text.GetAllParagraphs({ All: true }, []);
      const run = paragraph!.Content[0] as unknown as { Get_CompiledPr(isCopy: boolean): CTextPr };
      // Asks for a copy, since the next two calls write the theme's values into these properties,
      // which otherwise belong to the document.
      const textPr = run.Get_CompiledPr(true);
      textPr.ReplaceThemeFonts(page.Get_Theme().themeElements.fontScheme);
      // The colour is worked out against the present theme and colour map here, so this has to
      // come before `getRGBAColor`.
      textPr.Unifill!.check(page.Get_Theme(), page.Get_ColorMap());
      const { R, G, B } = textPr.Unifill!.getRGBAColor();
      return `${textPr.RFonts.Ascii?.Name} ${[R, G, B].join()}`;
    });
  });

test('texts and headers take other colours and fonts, which the saved file has, too', async () => {
  const { page, errors } = await browser.reopen('about:blank');
  await page.setViewportSize({ width: 1280, height: 900 });
  await host.open(page);
  const frame = await openFile(page, 'Theme.docx', document);
  const before = await looks(frame);
  await frame.getByRole('tab', { name: 'Layout' }).click();
  await frame.getByRole('button', { name: 'Colors' }).click();
  await frame.locator('.theme-menu').getByText('Paper').click();
  await frame.getByRole('button', { name: 'Fonts', exact: true }).click();
  await frame.locator('.theme-menu b').getByText('Georgia').click();
  // The same string twice, for body and header: a change that reached just the body would fail
  // here.
  const after = ['Georgia 165,181,146', 'Georgia 165,181,146'];
  await expect.poll(() => looks(frame)).toEqual(after);
  // Colours and fonts were chosen one after the other, so they are two steps to take back and two
  // to do again.
  for (let step = 0; step < 2; step++) await frame.getByRole('button', { name: 'Undo' }).click();
  await expect.poll(() => looks(frame)).toEqual(before);
  for (let step = 0; step < 2; step++) await frame.getByRole('button', { name: 'Redo' }).click();
  expect(await looks(await openAgain(page, 'Theme.docx'))).toEqual(after);
  expect(errors).toEqual([]);
});
