/*
 * Checks that a saved cursor or selection finds its place again after edits, undo and redo, and
 * that text put in later at a held place leaves the cursor where it was. Documents are written as
 * short strings, in which / parts paragraphs and ^ is the cursor, and `shown` gives the result in
 * the same form. Once the saved states are loaded or dropped, History.Positions must no longer be
 * in use.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest';
import { documentOf, paragraphs, shown, useHistory } from '../../../tests/editing.ts';
import { useFontPack } from '../../../tests/fontPack.ts';
import { openDocument, p } from '../../../tests/openedDocument.ts';
import { History } from '../../common/base/globals.ts';
import type { CTable } from '../table/CTable.ts';
import type { CDocument } from './CDocument.ts';

beforeAll(useFontPack);
beforeEach(useHistory);

/**
 * ContentPos picks the paragraph, and only then is the place set within it: at(d, 0, 1) turns
 * ab/cd^ef into a^b/cdef.
 */
function at(document: CDocument, index: number, offset: number): CDocument {
  document.RemoveSelection();
  document.CurPos.ContentPos = index;
  paragraphs(document)[index]!.Set_ParaContentPos(paragraphs(document)[index]!.placeAtDistance(offset));
  return document;
}

test.each<[name: string, source: string, edit: (document: CDocument) => unknown, result: string]>([
  ['letters before it', 'ab/cd^ef', (d) => at(d, 1, 0).EnterText('xy'), 'ab/xycd^ef'],
  ['a paragraph before it', 'ab/cd^ef', (d) => at(d, 0, 1).AddNewParagraph(), 'a/b/cd^ef'],
  ['a cut of its run', 'ab/cd^ef', (d) => at(d, 1, 1).AddNewParagraph(), 'ab/c/d^ef'],
  ['the removal of what is around it', 'ab/cd^ef/gh', (d) => d.RemoveFromContent(1, 1), 'ab/^gh'],
])('the saved cursor follows %s, and comes back with undo and redo', (_name, source, edit, result) => {
  const document = documentOf(source);
  History.Create_NewPoint(0);
  for (const rounds of [0, 1]) {
    // The first round saves before the edit. The second saves in the edited document, and the
    // place must outlast its text being undone and redone.
    const state = document.SaveDocumentState();
    if (rounds === 0) edit(document);
    else {
      History.Undo!();
      History.Redo!();
    }
    document.LoadDocumentState(state);
    expect(shown(document)).toBe(result);
    expect(History.Positions!.isUsed).toBe(false);
  }
  const state = document.SaveDocumentState();
  History.Undo!();
  document.LoadDocumentState(state);
  // Where the paragraph with the cursor was removed, the cursor has gone on to gh, so undo isn't
  // expected to give the source with its old cursor.
  if (!result.includes('^gh')) expect(shown(document)).toBe(source);
});

test('a saved selection keeps the mark of its paragraph', () => {
  const document = documentOf('ab^/cd');
  document.MoveCursorToStartOfDocument();
  // Three steps take in a, b and the paragraph mark, which reads as a line break in the selected
  // text.
  for (let step = 0; step < 3; step++) document.onTarget('MoveCursorRight', true, false);
  const selected = document.GetSelectedText(false);
  document.LoadDocumentState(document.SaveDocumentState());
  expect([selected, document.GetSelectedText(false)]).toEqual(['ab\r\n', 'ab\r\n']);
});

/** As people do it who select by keys: from the start of a line to that of the next. */
function deleteDown(document: CDocument): void {
  document.MoveCursorToStartOfLine(false);
  document.MoveCursorDown(true);
  document.Remove(1);
}

// A null result means that the held place is gone: `change` must return false, and no # may
// appear.
test.each<[name: string, source: string, edit: (document: CDocument) => unknown, result: string | null]>([
  ['the place itself, which it comes before', 'ab/cd^ef/gh', (d) => d.EnterText('xy'), 'ab/cd#xy^ef/gh'],
  ['another paragraph', 'ab/cd^ef/gh', (d) => at(d, 0, 1).EnterText('xy'), 'axy^b/cd#ef/gh'],
  ['a new paragraph there', 'ab/cd^ef/gh', (d) => d.AddNewParagraph(), 'ab/cd#/^ef/gh'],
  ['nothing, once it is gone', 'ab/cd^ef/gh', (d) => at(d, 0, 1).RemoveFromContent(1, 1), null],
  ['nothing, once it was deleted up to the next one', 'ab/cd^ef/gh', deleteDown, null],
])('what comes late leaves the person at their place, after an edit of %s', (_name, source, edit, result) => {
  const document = documentOf(source);
  const place = document.holdPlace();
  edit(document);
  const before = shown(document);
  const isMade = place.change(() => document.EnterText('#'));
  expect([isMade, shown(document)]).toEqual([result !== null, result ?? before]);
  expect(History.Positions!.isUsed).toBe(false);
});

test('rows that begin with a merged cell are selected with the text behind them as before', () => {
  const cell = (more: string): string => `<w:tc><w:tcPr>${more}</w:tcPr>${p('a')}</w:tc>`;
  const rows = ['<w:vMerge w:val="restart"/>', '<w:vMerge/>'].map((merge) => `<w:tr>${cell(merge)}${cell('')}</w:tr>`);
  const grid = '<w:tblPr/><w:tblGrid><w:gridCol w:w="900"/><w:gridCol w:w="900"/></w:tblGrid>';
  const document = openDocument(`<w:tbl>${grid}${rows.join('')}</w:tbl>${p('b')}`);
  const table = document.Content[0] as CTable;
  document.SelectAll();
  // Narrows the selection in the table to its second row, whose first cell continues the one
  // above. Loading must give back rows 1 to 1, without growing to row 0 where the merged cell
  // begins.
  table.SelectRows(1, 1);
  document.LoadDocumentState(document.SaveDocumentState());
  expect(table.GetSelectedRowsRange()).toEqual({ Start: 1, End: 1 });
});
