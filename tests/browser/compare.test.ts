/*
 * Opens a document, lets the person pick a second file with "Compare" or "Combine", and checks the
 * marks that this leaves. The files are made in memory from runs and paragraphs, some with tracked
 * changes or comments of their own. What comes out is read from the saved XML and not from the
 * screen: `marked` boils it down to short entries such as "ins new". Since saving is part of the
 * reading, a polled expectation saves again at each try.
 */
import { expect, test } from 'vitest';
import { makeDocx } from '#converter/docx/testing/makeDocx.ts';
import { useBrowser } from './browser.ts';
import { fileOf, pickFile, saveByKey, savedByKey, textIn } from './pickedFile.ts';

// The open document beside another version of it, which the person picks.

const browser = useBrowser();
/**
 * Without the attribute the blank at the end of "The " would be dropped and the words would run
 * together.
 */
const run = (text: string): string => `<w:r><w:t xml:space="preserve">${text}</w:t></w:r>`;
const comments = '<w:comment w:id="3" w:author="B"><w:p><w:r><w:t>why?</w:t></w:r></w:p></w:comment>';
/**
 * Takes the ready markup of the paragraphs, not plain text. Every file made here carries comment
 * 3, but it belongs to words only where a paragraph has the range for it.
 */
const file = (...paragraphs: string[]): Uint8Array =>
  makeDocx({ body: paragraphs.map((content) => `<w:p>${content}</w:p>`).join(''), parts: { comments } });
/**
 * Gives kind and text without tags and blanks, so a deletion of "old" becomes "del old". The
 * character before the first ">" must not be a slash, which passes over empty marks such as that
 * of a changed paragraph end. The back reference finds the closing tag of the same kind.
 */
const marked = (xml: string): string[] =>
  Array.from(
    xml.matchAll(/<w:(ins|del) [^>]*[^/]>.*?<\/w:\1>/gs),
    ([all, kind]) => `${kind} ${all.replace(/<[^>]*>|\s/g, '')}`,
  );

test('what another version has changed is marked, once its own changes count as accepted', async () => {
  const { page, errors } = await browser.reopen('about:blank');
  const frame = await pickFile(page, 'Old.docx', file(run('The old text'), run('stays'), run('goes')));
  await frame.getByRole('tab', { name: 'Review' }).click();
  const compare = async (answer: string): Promise<void> => {
    await frame.getByRole('button', { name: 'Compare', exact: true }).click();
    const item = frame.getByText('Document from a file').filter({ visible: true });
    // The wait starts together with the click. If it began afterwards, the chooser could already
    // have opened unheard.
    const [chooser] = await Promise.all([page.waitForEvent('filechooser'), item.click()]);
    // The picked file has a tracked insertion itself, which is why the editor asks first. The
    // answer given to `compare` is the button pressed then.
    const added = `<w:ins w:id="1" w:author="B">${run('new')}</w:ins>`;
    const asked = `<w:commentRangeStart w:id="3"/>${run('stays')}<w:commentRangeEnd w:id="3"/>`;
    await chooser.setFiles(fileOf('New.docx', file(`${run('The ')}${added}${run(' text')}`, asked)));
    await frame.getByRole('button', { name: answer, exact: true }).click();
  };
  const saved = async (): Promise<string> => textIn(await saveByKey(page), 'word/document.xml');
  await compare('No');
  // After "No" nothing is compared, so the document has no marks and the second round starts from
  // the same state.
  expect(marked(await saved())).toEqual([]);
  await compare('Yes');
  // "The old text" against "The new text" gives the first two entries; "stays" is the same in
  // both; the third paragraph is absent from the picked file, hence "del goes".
  await expect.poll(async () => marked(await saved())).toEqual(['del old', 'ins new', 'del goes']);
  expect(textIn(await saveByKey(page), 'word/comments.xml')).toContain('why?');
  expect(errors).toEqual([]);
});

test('beside an older file, the words of the open document are the new ones', async () => {
  const { page, errors } = await browser.reopen('about:blank');
  const frame = await pickFile(page, 'Report.docx', file(run('The text')));
  await page.keyboard.type('Changed. ');
  // Saved between the two pieces of typing, so this file has "Changed." but not "New.", which is
  // then the whole difference.
  const older = await savedByKey(page);
  await page.keyboard.type('New. ');
  await frame.getByRole('tab', { name: 'Review' }).click();
  await frame.getByRole('button', { name: 'Compare', exact: true }).click();
  const item = frame.getByText('Document from a file').filter({ visible: true });
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), item.click()]);
  await chooser.setFiles(fileOf('Older.docx', older));
  // Says which of the two counts as the new one. Taken the other way round, "New." would be a
  // deletion.
  await frame.getByRole('button', { name: 'The open document', exact: true }).click();
  await expect.poll(async () => marked(textIn(await saveByKey(page), 'word/document.xml'))).toEqual(['ins New.']);
  expect(errors).toEqual([]);
});

test('what others have answered to a comment comes with their copy', async () => {
  const { page, errors } = await browser.reopen('about:blank');
  // paraId is the id behind seven zeros, so 3 becomes 00000003. Word's extended part ties an
  // answer to its comment by these, and they fit for ids of one digit.
  const comment = (id: number, author: string, text: string): string =>
    `<w:comment w:id="${id}" w:author="${author}"><w:p w14:paraId="0000000${id}">${run(text)}</w:p></w:comment>`;
  const around = (id: number, text: string): string =>
    `<w:commentRangeStart w:id="${id}"/>${run(text)}<w:commentRangeEnd w:id="${id}"/>`;
  // Every answer gets the id 4, so this is good for one answer at most. Comments 3 and 5 have the
  // same author and words, and differ in the text they stand on.
  const copy = (...answers: string[]): Uint8Array =>
    makeDocx({
      body: `<w:p>${around(3, 'text')}${around(5, 'more')}</w:p>`,
      parts: {
        comments:
          comment(3, 'B', 'why?') + answers.map((text) => comment(4, 'C', text)).join('') + comment(5, 'B', 'why?'),
        commentsExtended: answers
          .map(() => '<w15:commentEx w15:paraId="00000004" w15:paraIdParent="00000003"/>')
          .join(''),
      },
    });
  const frame = await pickFile(page, 'Text.docx', copy());
  await frame.getByRole('tab', { name: 'Review' }).click();
  await frame.getByRole('button', { name: 'Combine', exact: true }).click();
  const item = frame.getByText('Document from a file').filter({ visible: true });
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), item.click()]);
  await chooser.setFiles(fileOf('Copy.docx', copy('so')));
  const texts = async (): Promise<string[]> =>
    Array.from(textIn(await saveByKey(page), 'word/comments.xml').matchAll(/<w:t[^>]*>([^<]*)/g), ([, text]) => text!);
  // The answer has to come right after the first "why?". Matching by author and words alone could
  // as well put it after the second.
  await expect.poll(texts).toEqual(['why?', 'so', 'why?']);
  expect(errors).toEqual([]);
});

test('who combines copies hears where both have replaced the same words, and both stay whole', async () => {
  const { page, errors } = await browser.reopen('about:blank');
  // Replaces as many digits of "200" as it is given: "3" leaves "00" and makes 1,300, while "45"
  // leaves "0" and makes 1,450. So the two deletions overlap without being equal.
  const copy = (author: string, digits: string): Uint8Array => {
    const by = `w:id="1" w:author="${author}"`;
    const gone = `<w:del ${by}><w:r><w:delText>${'200'.slice(0, digits.length)}</w:delText></w:r></w:del>`;
    return file(
      `${run('Rent: 1,')}${gone}<w:ins ${by}>${run(digits)}</w:ins>${run(`${'200'.slice(digits.length)} a month`)}`,
    );
  };
  const frame = await pickFile(page, 'Rent.docx', copy('Eve', '3'));
  await frame.getByRole('tab', { name: 'Review' }).click();
  await frame.getByRole('button', { name: 'Combine', exact: true }).click();
  const item = frame.getByText('Document from a file').filter({ visible: true });
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), item.click()]);
  await chooser.setFiles(fileOf('Copy.docx', copy('Bob', '45')));
  // The message names the whole numbers as they read in each copy, not the digits "3" and "45"
  // that were typed.
  await frame.getByText('“1,300” and “1,450”').waitFor();
  await frame.getByRole('button', { name: 'OK', exact: true }).click();
  // Eve's change stays as it was, and Bob's number is inserted in full. His digits alone would
  // have been mixed with hers. The last comma belongs to 1,450 and parts no entries.
  expect(marked(textIn(await saveByKey(page), 'word/document.xml')).join()).toBe('del 2,ins 3,ins 1,450');
  expect(errors).toEqual([]);
});
