/*
 * Checks the numbers of footnotes and endnotes from opened documents: how they are written, where
 * they go on or start again, what a field that refers to one shows, and how they follow when text
 * moves. Each test builds its document as markup, with the notes as a part of their own that the
 * body refers to by id. The ids start at 2 and the numbers at 1, so an id shown in place of a
 * number would be noticed.
 */
import { beforeAll, expect, test } from 'vitest';
import { useFontPack } from '../../../tests/fontPack.ts';
import { openDocument, p, run, section, table } from '../../../tests/openedDocument.ts';
import { setHistory } from '../../common/base/globals.ts';
import { CHistory } from '../../common/history/CHistory.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import { CRunFootnoteReference } from './elements/noteReferences.ts';

beforeAll(useFontPack);

// A section that asks for no format still has its references numbered, in plain digits.
test.each([
  ['upperRoman', 'I II'],
  ['chicago', '* †'],
  ['decimalEnclosedCircle', '① ②'],
  ['none', '1 2'],
])('references to notes are written as the section says: %s', (format, expected) => {
  const ids = [2, 3];
  const references = ids.map((id) => `<w:r><w:footnoteReference w:id="${id}"/></w:r>`).join('');
  const footnotes = ids.map((id) => `<w:footnote w:id="${id}"><w:p/></w:footnote>`).join('');
  const last = section(`<w:footnotePr><w:numFmt w:val="${format}"/></w:footnotePr>`);
  const document = openDocument(`<w:p>${references}</w:p>`, '', last, { footnotes });
  const shown: string[] = [];
  (document.Content[0] as Paragraph).CheckRunContent(({ Content }) => {
    for (const element of Content)
      if (element instanceof CRunFootnoteReference) shown.push(element.private_GetString());
    return false;
  });
  expect(shown.join(' ')).toBe(expected);
});

/**
 * Puts the reference behind the text, as the last run of the paragraph. What is given as format
 * goes to the paragraph itself: with section properties there, the paragraph is the last one of
 * its section.
 */
const noted = (id: number, format = ''): string =>
  p('a', format).replace('</w:p>', `<w:r><w:footnoteReference w:id="${id}"/></w:r></w:p>`);
const columns = section('').replace('</w:sectPr>', '<w:cols w:num="2" w:space="200"/></w:sectPr>');
const each = '<w:footnotePr><w:numRestart w:val="eachSect"/></w:footnotePr>';

// In the first case note 2 closes the section with two columns, and notes 3 and 4 follow in the
// continuous one below. In the second, notes 2 to 4 belong to the first section, the one in the
// table too, and only note 5 lies in the last, where counting starts again: 1 2 3 1.
test.each([
  [
    'below columns of which the last has a note',
    `${p('')}<w:p><w:r><w:br w:type="column"/></w:r></w:p>${noted(2, columns)}${noted(3)}${noted(4)}`,
    '<w:type w:val="continuous"/>',
    '1 2 3',
  ],
  [
    'in a table of an earlier section',
    noted(2) + table(noted(3)) + noted(4, section(each)) + noted(5),
    each,
    '1 2 3 1',
  ],
])('notes go on counting %s', (_name, body, last, expected) => {
  // All four notes have a text in each case, though the first body refers to three of them only.
  // The list must leave out the one without a reference.
  const footnotes = [2, 3, 4, 5].map((id) => `<w:footnote w:id="${id}">${p('n')}</w:footnote>`).join('');
  const document = openDocument(body, '', section(last), { footnotes });
  const numbers = document.GetFootnotesList().map((note) => note.GetNumber());
  expect(numbers.join(' ')).toBe(expected);
});

test.each([
  ['NOTEREF mark', undefined],
  ['NOTEREF mark \\f', 'footnote reference'],
])('%s is the number of a note in the style %s', (code, expected) => {
  const marked =
    '<w:bookmarkStart w:id="1" w:name="mark"/><w:r><w:footnoteReference w:id="2"/></w:r><w:bookmarkEnd w:id="1"/>';
  const styles = '<w:style w:type="character" w:styleId="Ref"><w:name w:val="footnote reference"/></w:style>';
  const char = (type: string): string => `<w:r><w:fldChar w:fldCharType="${type}"/></w:r>`;
  // The field comes with 9 as its old result, so the 1 expected below can only come from the
  // update.
  const field = `${char('begin')}<w:r><w:instrText>${code}</w:instrText></w:r>${char('separate')}${run('9')}${char('end')}`;
  const footnotes = `<w:footnote w:id="2">${p('n')}</w:footnote>`;
  const document = openDocument(`<w:p>${marked}</w:p><w:p>${field}</w:p>`, '', section(), { footnotes, styles });
  // The update changes the document, so the history has to belong to this document before it runs.
  setHistory(new CHistory(document));
  document.UpdateFields();
  const [reference] = (document.Content[1] as Paragraph).GetAllFields();
  // Without the switch the result names no character style, and the name expected is undefined.
  const style = document.Styles?.Get(reference!.GetFieldValueTextPr().RStyle ?? null);
  expect([reference!.GetFieldValueText(), style?.GetName()]).toEqual(['1', expected]);
});

test('endnotes have new numbers, in the text and before their own, when one moves to the front', () => {
  const ids = [2, 3];
  const endnotes = ids.map((id) => `<w:endnote w:id="${id}"><w:p><w:r><w:endnoteRef/></w:r></w:p></w:endnote>`);
  const [first, moved] = ids.map((id) =>
    p('a').replace('</w:p>', `<w:r><w:endnoteReference w:id="${id}"/><w:t>b</w:t></w:r></w:p>`),
  );
  // The paragraph to be moved has index 31: one with the first note, then thirty without any.
  const body = first + p('c').repeat(30) + moved + p('d').repeat(30);
  const document = openDocument(body, '', section(), { endnotes: endnotes.join('') });
  setHistory(new CHistory(document));
  const [Paragraph, last] = [0, 31].map((index) => document.Content[index] as Paragraph);
  last!.MoveCursorToStartPos(false);
  last!.Document_SetThisElementCurrent(false);
  // Selects from the start of that paragraph one line down, so that its reference is in what is
  // dropped before the first paragraph.
  document.MoveCursorDown(true);
  document.dropSelectedText({ Paragraph: Paragraph!, ContentPos: Paragraph!.Get_StartPos() }, false);
  // Layout may go on in steps after the drop. They have to be through before the numbers are read.
  while (document.FullRecalc.Continue) document.step();
  // Pairs the number at the reference in the text with the one that stands before the note's own
  // text. Both must have changed together.
  const marks = document.GetEndnotesList().map((note) => {
    let own = '';
    note.CheckRunContent(({ Content }) => {
      for (const element of Content) if (element instanceof CRunFootnoteReference) own += element.private_GetString();
      return false;
    });
    return `${note.GetRef()!.private_GetString()}=${own}`;
  });
  expect(marks).toEqual(['i=i', 'ii=ii']);
});
