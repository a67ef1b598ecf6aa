/*
 * Checks how references in a text behave: those made by hand, the headings they lead to, and the
 * notices about ones that are broken or out of date. The documents are put together from small
 * pieces of markup, opened with pickFile, and changed by clicks and keys. The outcome is read from
 * the saved file, from the panel of headings or from the notice. The tests share one browser, and
 * each begins by reopening it at a blank page.
 */
import { expect, test } from 'vitest';
import { makePackage } from '#converter/package/testing/makePackage.ts';
import { useBrowser } from './browser.ts';
import { pickFile, saveByKey, textIn } from './pickedFile.ts';

const browser = useBrowser();

interface TextEditor {
  editor: { put_ShowParaMarks(isShown: boolean): void };
}

const sign = (kind: string): string => `<w:r><w:fldChar w:fldCharType="${kind}"/></w:r>`;
const run = (text: string): string => `<w:r><w:t>${text}</w:t></w:r>`;
/**
 * A field keeps its code and the result last shown side by side. As the result is given freely
 * here, it can contradict the code: field('PAGEREF Rules', '7') claims page 7 wherever the
 * bookmark stands.
 */
const field = (code: string, shown: string): string =>
  `${sign('begin')}<w:r><w:instrText xml:space="preserve">${code}</w:instrText></w:r>${sign('separate')}${run(shown)}${sign('end')}`;

test('a table of contents, notes and references are made by hand, and are in the saved file', async () => {
  const { page, errors } = await browser.reopen('about:blank');
  // Levels in the file count from 0, so the level is compared with undefined: a plain test for
  // truth would take the top level for none.
  const p = (text: string, level?: number): string =>
    `<w:p>${level === undefined ? '' : `<w:pPr><w:outlineLvl w:val="${level}"/></w:pPr>`}<w:r><w:t>${text}</w:t></w:r></w:p>`;
  const text = `<w:document><w:body>${p('See:')}${p('First part', 0)}${p('words')}${p('Second part', 1)}</w:body></w:document>`;
  const frame = await pickFile(page, 'Parts.docx', makePackage({ 'word/document.xml': { text } }));
  const click = (name: string): Promise<void> => frame.getByRole('button', { name, exact: true }).first().click();

  await frame.getByText('References', { exact: true }).click();
  // The cursor goes behind "See:", where the reference is to stand.
  await page.keyboard.press('End');
  await click('Cross-reference');
  await frame.getByRole('listbox', { name: 'Target' }).focus();
  await page.keyboard.type('First');
  await click('OK');
  // The cursor moves into the new footnote, so what is typed next becomes the text of the note.
  await page.keyboard.press('Control+Alt+F');
  await page.keyboard.type('as a note says');
  await frame.evaluate(() => {
    const { logicDocument } = (
      window as unknown as { editor: { logicDocument: { MoveCursorToStartOfDocument(): void } } }
    ).editor;
    // The cursor is still in the note. It has to go back to the start of the document for the
    // table of contents to stand above "See:".
    logicDocument.MoveCursorToStartOfDocument();
  });
  await click('Table of Contents');
  await frame.getByText('Insert or change…').first().click();
  await click('OK');

  const saved = await saveByKey(page);
  expect(textIn(saved, 'word/footnotes.xml')).toContain('as a note says');
  const body = textIn(saved, 'word/document.xml');
  // The codes of the fields go first, as they would be left as ordinary words once the tags are
  // gone. Tabs and ends of paragraphs become characters before the remaining tags are removed, for
  // the same reason.
  const words = body.replaceAll(/<w:instrText.*?<\/w:instrText>/gs, '').replaceAll(/<w:tab\/>/g, '\t');
  expect(words.replaceAll(/<\/w:p>/g, '\n').replaceAll(/<[^>]+>/g, '')).toContain(
    'First part\t1\nSecond part\t1\nSee:First part\nFirst part\nwords',
  );
  // The order counts as well: the table with its links, then the reference, then the mark of the
  // note. The s flag lets the dots run across line breaks.
  expect(body).toMatch(
    /w:docPartGallery w:val="Table of Contents".*TOC \\o .*w:anchor="_Toc\d+".*REF _Ref\d+.*w:footnoteReference/s,
  );
  expect(errors).toEqual([]);
});

test('headings change their levels in their panel, and get new ones beside them', async () => {
  const { page, errors } = await browser.reopen('about:blank');
  const text = ['One', 'Two']
    .map((name, level) => `<w:p><w:pPr><w:outlineLvl w:val="${level}"/></w:pPr><w:r><w:t>${name}</w:t></w:r></w:p>`)
    .join('');
  const file = makePackage({ 'word/document.xml': { text: `<w:document><w:body>${text}</w:body></w:document>` } });
  const frame = await pickFile(page, 'Parts.docx', file);
  await frame.getByText('View', { exact: true }).click();
  await frame.getByRole('button', { name: 'Headings', exact: true }).last().click();
  const items = frame.locator('.navigation-panel .tree-item');
  // The panel counts levels from 1 and the file from 0, so "Two" with the value 1 starts as "2
  // Two" and becomes "1 Two" when moved up.
  const tree = (): Promise<string[]> =>
    items.evaluateAll((all) => all.map((one) => `${one.getAttribute('aria-level')} ${one.textContent?.trim()}`));
  const choose = (name: string): Promise<void> => frame.locator('.menu-item:visible', { hasText: name }).click();
  await items.nth(1).click({ button: 'right' });
  await choose('One level up');
  await expect.poll(tree).toEqual(['1 One', '1 Two']);
  // The new subheading goes below the chosen heading: with "One" of level 1 chosen, "Between" gets
  // level 2 and stands ahead of "Two".
  await items.nth(0).click();
  await frame.locator('.navigation-buttons button').first().click();
  await choose('New subheading');
  await page.keyboard.type('Between');
  await expect.poll(tree).toEqual(['1 One', '2 Between', '1 Two']);
  // Another panel takes its place, and one click brings it back.
  await page.keyboard.press('Control+f');
  await expect.poll(() => items.first().isVisible()).toBe(false);
  await frame.locator('#left-menu').getByRole('button', { name: 'Headings', exact: true }).click();
  await expect.poll(() => items.first().isVisible()).toBe(true);
  expect(errors).toEqual([]);
});

test('people hear that references lead to what they have removed, until they take that back', async () => {
  const { page } = await browser.reopen('about:blank');
  // The bookmark F encloses the whole caption, "No." and its number, and the second paragraph
  // refers to it.
  const caption = `<w:bookmarkStart w:id="1" w:name="F"/>${run('No.')}${field('SEQ Figure', '1')}<w:bookmarkEnd w:id="1"/>`;
  const text = `<w:document><w:body><w:p>${caption}</w:p><w:p>${run('See ')}${field('REF F', 'No.1')}</w:p></w:body></w:document>`;
  const frame = await pickFile(page, 'Figures.docx', makePackage({ 'word/document.xml': { text } }));
  await page.keyboard.press('Control+Home');
  // From the start of the document this selects the first paragraph, so the deletion takes the
  // bookmark away together with the text.
  await page.keyboard.press('Shift+ArrowDown');
  await page.keyboard.press('Delete');
  const notice = frame.getByText('References elsewhere lead to what was removed');
  await notice.waitFor();
  await page.keyboard.press('Control+Z');
  // Two paragraphs again mean that the undo is done. Only then does the absence of the notice say
  // anything.
  await frame.waitForFunction(() => {
    const { logicDocument } = (window as unknown as { editor: { logicDocument: { Content: unknown[] } } }).editor;
    return logicDocument.Content.length === 2;
  });
  expect(await notice.count()).toBe(0);
});

test('who makes a PDF can read all that is wrong with its references', async () => {
  const { page } = await browser.reopen('about:blank');
  const heading = `<w:p><w:bookmarkStart w:id="1" w:name="Rules"/>${run('Rules')}<w:bookmarkEnd w:id="1"/></w:p>`;
  // One field for each kind of trouble: a page 7 in a document far shorter than that, the text
  // "Laws" where the bookmark says "Rules", and a bookmark that does not exist. The notice has to
  // name them in this order, with an empty line between.
  const fields = [
    field('PAGEREF Rules', '7'),
    field('REF Rules', 'Laws'),
    field('REF gone', 'Error! Reference source not found.'),
  ];
  const text = `<w:document><w:body>${heading}<w:p>${fields.join('')}</w:p></w:body></w:document>`;
  const frame = await pickFile(page, 'Act.docx', makePackage({ 'word/document.xml': { text } }));
  await page.keyboard.press('Control+End');
  await page.keyboard.type('.');
  await frame.getByRole('tab', { name: 'File' }).click();
  await frame.getByRole('menuitem', { name: 'Download as' }).click();
  // The wait for the download begins together with the click, as an event that came before it
  // would be missed.
  await Promise.all([page.waitForEvent('download'), frame.getByRole('button', { name: 'PDF' }).click()]);
  const notice = frame.locator('.quiet-notice');
  await expect
    .poll(() => notice.textContent())
    .toMatch(/name other pages.*\n\n.*say something else.*\n\n.*say "Error/s);
});

test('who makes a PDF of a changed document hears that its table of contents names other pages', async () => {
  const { page } = await browser.reopen('about:blank');
  const heading = `<w:p><w:bookmarkStart w:id="1" w:name="_Toc1"/>${run('Rules')}<w:bookmarkEnd w:id="1"/></w:p>`;
  const notice = 'The table of contents or references name other pages than these.';
  // Some of two pages that only people see who look at all signs.
  const hidden = `<w:p><w:r><w:rPr><w:vanish/></w:rPr><w:t>${'word '.repeat(1500)}</w:t></w:r></w:p>`;
  // The number shown in the table, how many notices are due, what stands before the heading, and
  // whether the document is changed. The heading is on page 1: "1" is right, "7" is wrong but
  // passes without a notice in an unchanged document. In the last case the hidden text pushes the
  // heading to page 2 on the screen only, so "2" is wrong for the PDF.
  for (const [shown, count, before, isChanged] of [
    ['1', 0, '', true],
    ['7', 1, '', true],
    ['7', 0, '', false],
    ['2', 1, hidden, true],
  ] as const) {
    const contents = `<w:p>${sign('begin')}<w:r><w:instrText>TOC</w:instrText></w:r>${sign('separate')}${field('PAGEREF _Toc1', shown)}${sign('end')}</w:p>`;
    const text = `<w:document><w:body>${contents}${before}${heading}</w:body></w:document>`;
    const frame = await pickFile(page, 'Act.docx', makePackage({ 'word/document.xml': { text } }));
    if (isChanged) {
      await page.keyboard.press('Control+End');
      await page.keyboard.type('.');
    }
    // With the signs shown, the hidden words take up room on the screen, which they do not in the
    // PDF.
    if (before) await frame.evaluate(() => (window as unknown as TextEditor).editor.put_ShowParaMarks(true));
    await frame.getByRole('tab', { name: 'File' }).click();
    await frame.getByRole('menuitem', { name: 'Download as' }).click();
    await Promise.all([page.waitForEvent('download'), frame.getByRole('button', { name: 'PDF' }).click()]);
    await expect.poll(() => frame.getByText(notice).count()).toBe(count);
  }
});
