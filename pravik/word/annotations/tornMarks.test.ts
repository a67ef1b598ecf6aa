/*
 * Checks that a bookmark or permission range keeps both ends when a removal takes only one of them
 * along. Documents are written as short texts in which brackets stand for marks and "/" parts
 * paragraphs. They are opened as real markup, edited through the document's own actions and saved,
 * and the saved markup is turned back into the same notation for comparison.
 */
import { beforeAll, expect, test } from 'vitest';
import { useFontPack } from '../../../tests/fontPack.ts';
import { openDocument } from '../../../tests/openedDocument.ts';
import { filesOf, textOf } from '../../../tests/savedDocument.ts';
import { setHistory } from '../../common/base/globals.ts';
import { CHistory } from '../../common/history/CHistory.ts';
import type { CDocument } from '../document/CDocument.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { CTable } from '../table/CTable.ts';

beforeAll(useFontPack);

const marks: Readonly<Record<string, string>> = {
  '[': '<w:bookmarkStart w:id="1" w:name="x"/>',
  ']': '<w:bookmarkEnd w:id="1"/>',
  '(': '<w:permStart w:id="2" w:edGrp="everyone"/>',
  ')': '<w:permEnd w:id="2"/>',
};
/**
 * Fourteen characters tell the four marks apart: "<w:bookmarkSta" against "<w:bookmarkEnd". For
 * the end of a permission they reach into its first attribute, so the saved file must begin that
 * with the id.
 */
const written = new Map(Object.entries(marks).map(([sign, mark]) => [mark.slice(0, 14), sign]));

/**
 * The group in the pattern keeps the signs among the parts: "a[b" gives "a", "[" and "b". Empty
 * parts, as before a leading sign, stay empty and make no run.
 */
const itemsOf = (text: string): string =>
  text
    .split(/([[\]()])/)
    .map((part) => marks[part] ?? (part && `<w:r><w:t>${part}</w:t></w:r>`))
    .join('');

/**
 * The history is set once the document is open, so that an undo finds the edits of the test.
 */
function documentOf(...texts: string[]): CDocument {
  const document = openDocument(texts.map((text) => `<w:p>${itemsOf(text)}</w:p>`).join(''));
  setHistory(new CHistory(document));
  return document;
}

/** What the file says, with a sign for each mark. */
const shown = (document: CDocument): string =>
  textOf(filesOf(document), 'word/document.xml')
    .replace(/^.*<w:body>|<w:sectPr.*$/gs, '')
    .replace(/<w:(?:bookmark|perm)(?:Start|End)[^>]*>/g, (mark) => `{${written.get(mark.slice(0, 14))}}`)
    .replaceAll('</w:p>', '/')
    .replace(/<[^>]+>/g, '')
    .replace(/[{}]/g, '')
    .replace(/\/$/, '');

// The removal runs from behind the "a" to the start of the last paragraph. In "a/b[c/d]e" that
// takes "b[c" along, and the "[" comes back where the text closes: "a[d]e". In the last case both
// ends of each pair are removed, so nothing comes back.
test.each([
  ['a/b[c/d]e', 'a[d]e'],
  ['a[b/c]/de', 'a[]de'],
  ['a/b(c/d)e', 'a(d)e'],
  ['a(b/c)/de', 'a()de'],
  ['a/b[(c)]/de', 'ade'],
])('marks that reach beyond what is removed stay: %s', (text, left) => {
  const document = documentOf(...text.split('/'));
  const [first, , last] = document.Content as Paragraph[];
  const place = (paragraph: Paragraph, distance: number) => {
    // The document must point to the paragraph as well, since its position is read from there
    // down.
    document.CurPos.ContentPos = paragraph.Index;
    paragraph.Set_ParaContentPos(paragraph.placeAtDistance(distance));
    return document.GetContentPosition();
  };
  const start = place(first!, 1);
  document.SetSelectionByContentPositions(start, place(last!, 0));
  document.runAction(0, () => document.Remove(1));
  expect(shown(document)).toBe(left);
  // One undo has to restore the text and the marks, so putting a mark back must belong to the same
  // action as the removal.
  document.Document_Undo();
  expect(shown(document)).toBe(text);
});

const cell = (text: string): string =>
  `<w:tbl><w:tblPr/><w:tblGrid><w:gridCol w:w="900"/></w:tblGrid><w:tr><w:tc><w:tcPr/><w:p>${itemsOf(text)}</w:p></w:tc></w:tr></w:tbl>`;
const p = (text: string): string => `<w:p>${itemsOf(text)}</w:p>`;

// The second block goes, and its mark moves to the start of what follows, even into the cell of a
// table.
test.each([
  ['a paragraph', p('[a') + p(']b') + p('c'), '[a/]c'],
  ['a paragraph with all the text of a mark', p('a') + p('[b') + p(']c'), 'a/[]c'],
  ['an empty line before a table', p('[a') + p(']') + cell('b') + p('c'), '[a/]b/c'],
])('%s that goes alone takes no half of a mark along', (_what, body, left) => {
  const document = openDocument(body);
  setHistory(new CHistory(document));
  document.selectElements(1, 1);
  // An empty line is removed with the cursor in it, not as a selected block.
  if ((document.Content[1] as Paragraph).IsEmpty()) document.RemoveSelection();
  document.runAction(0, () => document.Remove(1));
  expect(shown(document)).toBe(left);
});

// These marks stand between the blocks, outside any paragraph. Those before the second table keep
// their order in its cell, and the last one goes to the paragraph "d".
test('marks before a table stand in its first cell', () => {
  const document = openDocument(p('a') + itemsOf('[') + cell('b') + itemsOf('](') + cell('c') + itemsOf(')') + p('d'));
  expect(shown(document)).toBe('a/[b/](c/)d');
});

test('a row that goes takes no half of a mark along', () => {
  const row = (text: string): string => `<w:tr><w:tc><w:tcPr/><w:p>${itemsOf(text)}</w:p></w:tc></w:tr>`;
  const document = openDocument(
    `<w:tbl><w:tblPr/><w:tblGrid><w:gridCol w:w="900"/></w:tblGrid>${['a[b', 'c]d', 'e'].map(row).join('')}</w:tbl><w:p/>`,
  );
  setHistory(new CHistory(document));
  // The cursor in the second row tells the command which row to remove; its "]" then moves to the
  // row "e".
  (document.Content[0] as CTable).Content[1]!.Content[0]!.Content.SetThisElementCurrent(false);
  document.EditTable('RemoveTableRow');
  expect(shown(document)).toBe('a[b/]e');
});
