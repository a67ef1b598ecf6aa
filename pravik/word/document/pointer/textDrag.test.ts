/*
 * Runs drops of selected text against small documents and reads the result back as one short
 * string. Most tests build a document, select something, call the drop helper or dropSelectedText,
 * and compare texts, selection or notes. With tracking on, a move leaves a removed and an added
 * part, so these tests also settle the changes through the document and its TrackRevisionsManager,
 * after CompleteTrackChanges. Selections made by hand must be set both in the document and in the
 * paragraph or table within it.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest';
import { documentOf, paragraphs, runsOf, useHistory } from '../../../../tests/editing.ts';
import { useFontPack } from '../../../../tests/fontPack.ts';
import { openDocument, run, section, table as tableOf, p as text } from '../../../../tests/openedDocument.ts';
import { table, textsOf } from '../../../../tests/tables.ts';
import { doc, p } from '../../../../tests/wordDocument.ts';
import { c_oKweError } from '../../../common/base/codes/editorNotices.ts';
import { para_Bookmark, para_RevisionMove } from '../../../common/base/codes/paraItems.ts';
import { setEditor, setHistory } from '../../../common/base/globals.ts';
import type { EditorApi } from '../../../common/base/services.ts';
import { CHistory } from '../../../common/history/CHistory.ts';
import type { CopyProcessor } from '../../../exchange/clipboard/CopyProcessor.ts';
import { clipboardApi } from '../../api/insertion/clipboardApi.ts';
import type { kwe_docs_api } from '../../api/kwe_docs_api.ts';
import type { Paragraph } from '../../paragraph/Paragraph.ts';
import type { CTable } from '../../table/CTable.ts';
import type { CDocument } from '../CDocument.ts';

beforeAll(useFontPack);
// Undo and the recorded steps go through a shared global, so every test starts with its own
// history.
beforeEach(useHistory);

/** Drops what is selected at a place of a paragraph. */
function drop(document: CDocument, index: number, offset: number, isCopied = false): boolean {
  // Index and offset count in the document as it stands before the drop, with the selected text
  // still in place. Removed letters that are still shown as tracked count too.
  const Paragraph = paragraphs(document)[index]!;
  return document.dropSelectedText({ Paragraph, ContentPos: Paragraph.placeAtDistance(offset) }, isCopied);
}
/**
 * Paragraphs are joined by "/", runs by "|". The review type of a paragraph's end picks the sign
 * behind it: 0 gives none, 1 gives "-", 2 gives "+". So "-ab-" is a removed run whose paragraph
 * end is removed as well, and a lone "+" is an added empty paragraph.
 */
const read = (document: CDocument): string =>
  paragraphs(document)
    .map((paragraph) => `${runsOf(paragraph)}${['', '-', '+'][paragraph.GetReviewType()]}`)
    .join('/');
/**
 * How text is split into runs may change with a drop or an undo, so the bars between runs are left
 * out of comparisons.
 */
const whole = (document: CDocument): string => read(document).replaceAll('|', '');

// Offset 5 in "abcdef" lies before "f": "bc" goes there and leaves its old place, which gives
// "adebcf". Offset 2 lies inside the selection, and 1 in the second paragraph is exactly its end,
// so both moves are refused and the text stays.
test.each<[source: string, index: number, offset: number, isCopied: boolean, result: string]>([
  ['a[bc]def', 0, 5, false, 'adebcf'],
  ['a[bc]def', 0, 0, false, 'bcadef'],
  ['a[bc]def', 0, 5, true, 'abcdebcf'],
  ['a[bc]def', 0, 2, false, 'abcdef'],
  ['a[b/c]d/ef', 2, 1, false, 'ad/eb/cf'],
  ['a[b/c]d/ef', 1, 1, false, 'ab/cd/ef'],
])('text of %s is dragged to %i, %i', (source, index, offset, isCopied, result) => {
  const document = documentOf(source);
  const before = whole(document);
  expect(drop(document, index, offset, isCopied)).toBe(result !== before);
  expect(whole(document)).toBe(result);
  // The dropped text is selected afterwards, so it can be dragged on at once; a refused drop keeps
  // the old selection. Either way it is the text between the brackets.
  expect(document.GetSelectedText(false, { ParaSeparator: '/' })).toBe(/\[(.*)\]/.exec(source)![1]);
  // A refused drop has no step of its own to take back. Otherwise a single undo must restore both
  // places, the one left and the one filled.
  if (result !== before) document.Document_Undo();
  expect(whole(document)).toBe(before);
});

// In "[ab/]" the paragraph end is selected too, so the end itself is tracked as moved. In
// "a[b/c]d" the first end is removed along with "b" and "c"; accepting joins what remains into
// "ad", while "ef" is split around the inserted "b/c".
test.each<[source: string, index: number, offset: number, marked: string, accepted: string, rejected: string]>([
  ['a[bc]def', 0, 5, 'a-bcde+bcf', 'adebcf', 'abcdef'],
  ['ab/c[de]f', 0, 1, 'a+deb/c-def', 'adeb/cf', 'ab/cdef'],
  ['[ab/]cd/ef/gh', 3, 0, '-ab-/cd/ef/+ab+/gh', 'cd/ef/ab/gh', 'ab/cd/ef/gh'],
  ['ab/cd/[ef//]gh', 0, 0, '+ef+/+/ab/cd/-ef-/-/gh', 'ef//ab/cd/gh', 'ab/cd/ef//gh'],
  ['a[b/c]d/ef', 2, 1, 'a-b-/-cd/e+b+/+cf', 'ad/eb/cf', 'ab/cd/ef'],
  ['[ab/]cd/ef', 2, 1, '-ab-/cd/e+ab+/f', 'cd/eab/f', 'ab/cd/ef'],
])('while changes are tracked, dragged text has moved: %s', (source, index, offset, marked, accepted, rejected) => {
  for (const isAccepted of [true, false]) {
    for (const isSelected of [true, false]) {
      // Settling uses up the changes, so each of the four combinations needs a new document.
      const document = documentOf(source);
      document.TrackRevisions = true;
      drop(document, index, offset);
      expect(whole(document)).toBe(marked);
      const { TrackRevisionsManager: manager } = document;
      manager.CompleteTrackChanges();
      manager.ClearCurrentChange();
      // Clearing the current change makes the walk start afresh. The two steps meet the two ends
      // of the move; when settling by selection the list is empty, and the check below passes
      // without testing anything.
      const changes = isSelected ? [] : [manager.GetNextChange(), manager.GetNextChange()];
      expect(changes.every((change) => change?.IsComplexChange())).toBe(true);
      if (isSelected) document[isAccepted ? 'AcceptRevisionChangesBySelection' : 'RejectRevisionChangesBySelection']();
      else document[isAccepted ? 'AcceptRevisionChange' : 'RejectRevisionChange'](changes[0]!);
      // One end is enough: settling it settles the other too, or changes would still be reported
      // below.
      expect(whole(document)).toBe(isAccepted ? accepted : rejected);
      manager.CompleteTrackChanges();
      expect(manager.Have_Changes()).toBe(false);
    }
  }
});

test('what is typed at the end of a dragged paragraph stands in it, and its end can be deleted', () => {
  const document = documentOf('[ab/]cd/ef/gh');
  document.TrackRevisions = true;
  drop(document, 3, 0);
  document.RemoveSelection();
  // The drop before "gh" put the new paragraph at index 3 and pushed "gh" to 4.
  const moved = paragraphs(document)[3]!;
  moved.Set_ParaContentPos(moved.Get_EndPos(false));
  moved.Document_SetThisElementCurrent(false);
  document.EnterText('!');
  expect(whole(document)).toBe('-ab-/cd/ef/+ab!+/gh');
  document.SelectAll();
  document.removeAtCursor(1, false);
  // The added paragraph vanishes outright, as it was never part of the accepted text, while the
  // older text is merely marked as removed. The last paragraph end stays unmarked.
  expect(whole(document)).toBe('-ab-/-cd-/-ef-/-gh');
  document.RejectAllRevisionChanges();
  expect(whole(document)).toBe('ab/cd/ef/gh');
});

test('a letter beside moved text is dragged without the mark of that move', () => {
  const document = documentOf('ab[cd]ef/gh');
  document.TrackRevisions = true;
  drop(document, 0, 6);
  const [first] = paragraphs(document);
  // Behind the place that the letters have left.
  document.RemoveSelection();
  first!.Document_SetThisElementCurrent(false);
  // selectRange reaches no further than the paragraph, so the document's own selection has to be
  // switched on and pointed at block 0.
  document.Selection.Use = true;
  document.Selection.StartPos = document.Selection.EndPos = 0;
  // The removed "cd" still counts, so 4 to 5 is the "e" right behind it.
  first!.selectRange(first!.placeAtDistance(4), first!.placeAtDistance(5));
  drop(document, 1, 1);
  expect(whole(document)).toBe('ab-cd-ef+cd/g+eh');
  document.TrackRevisionsManager.CompleteTrackChanges();
  // One start and one end belong to the move of "e"; more would mean that marks of the earlier
  // move were carried along.
  const marks = paragraphs(document)[1]!.Content.filter(({ Type }) => Type === para_RevisionMove);
  expect(marks).toHaveLength(2);
});

test('text that is dragged on comes from where it was at first', () => {
  const document = documentOf('a[bc]def/gh');
  document.TrackRevisions = true;
  drop(document, 0, 5);
  drop(document, 1, 1);
  // The stop before "f" leaves no trace: the added "bc" is gone from there, and the removal at the
  // first place still stands. The move keeps its id, so one rejection brings the text straight
  // home.
  expect(whole(document)).toBe('a-bcdef/g+bch');
  document.TrackRevisionsManager.CompleteTrackChanges();
  document.RejectRevisionChange(document.TrackRevisionsManager.GetPrevChange());
  expect(whole(document)).toBe('abcdef/gh');
});

test('from a note the way leads back to moved text, which is settled there', () => {
  const document = documentOf('a[bc]def');
  document.TrackRevisions = true;
  drop(document, 0, 5);
  // Tracking is switched off so that the new note is not itself a change, which would spoil the
  // final check that none are left.
  document.TrackRevisions = false;
  document.AddFootnote();
  const { TrackRevisionsManager: manager } = document;
  manager.CompleteTrackChanges();
  manager.ClearCurrentChange();
  // The cursor stands in the note, so the search has to leave it for the main text. The note must
  // survive the rejection, and "bc" is selected at its first place.
  document.RejectRevisionChange(document.goToRevisionChange(1));
  expect(document.GetFootnotesList()).toHaveLength(1);
  expect(document.GetSelectedText(false)).toBe('bc');
  manager.CompleteTrackChanges();
  expect(manager.Have_Changes()).toBe(false);
});

// The numbers are the first and last selected row and the row dropped on, counted before the move.
// Rows land above the one they are dropped on: row 0 dropped on row 2 ends up between the others.
// Rows dropped on one of themselves stay.
test.each([
  ['into themselves', 0, 1, 1, ['a|b', 'c|d', 'e|f']],
  ['above another one', 0, 0, 2, ['c|d', 'a|b', 'e|f']],
  ['above the only other one', 1, 2, 0, ['c|d', 'e|f', 'a|b']],
])('selected rows are dragged %s', (_name, first, last, row, expected) => {
  const rows = [
    ['a', 'b'],
    ['c', 'd'],
    ['e', 'f'],
  ];
  for (const isTracked of [false, true]) {
    const document = doc([100, 100], table([30, 30], rows), p('below'));
    document.RecalculateAllAtOnce(true);
    document.TrackRevisions = isTracked;
    const made = document.Content[0] as CTable;
    made.Document_SetThisElementCurrent(false);
    made.SelectRange(0, first, 1, last);
    Object.assign(document.Selection, { Use: true, StartPos: 0, EndPos: 0 });
    const Paragraph = made.Content[row]!.Content[0]!.Content.GetFirstParagraph()!;
    document.dropSelectedText({ Paragraph, ContentPos: Paragraph.placeAtDistance(0) }, false);
    // With tracking on, the old rows remain until accepted; without it there is nothing to settle.
    // Both ways must end in the same table.
    document.AcceptAllRevisionChanges();
    expect(textsOf(document.Content[0] as CTable)).toEqual(expected);
  }
});

test.each(['REF here', 'DATE', 'SEQ Figure', 'HYPERLINK "http://a.example/"'])('a field is moved alone: %s', (code) => {
  const mark = (type: string): string => `<w:r><w:fldChar w:fldCharType="${type}"/></w:r>`;
  const field = `${mark('begin')}<w:r><w:instrText>${code}</w:instrText></w:r>${mark('separate')}${run('12')}${mark('end')}`;
  const document = openDocument(`<w:p>${run('ab')}${field}${run('c')}</w:p>${text('xy')}`);
  setHistory(new CHistory(document));
  document.RecalculateAllAtOnce(true);
  const select = (): void => {
    document.MoveCursorToStartPos(false);
    // The field's code takes no steps, so four go past "a", "b", "1" and "2", and two back select
    // just the result "12".
    for (let step = 0; step < 4; step++) document.MoveCursorRight();
    for (let step = 0; step < 2; step++) document.MoveCursorLeft(true);
  };
  select();
  const cut = clipboardApi.getCopier.call({ logicDocument: document } as kwe_docs_api, true) as CopyProcessor;
  let marks = 0;
  cut.selected.Elements[0]!.Element.CheckRunContent(({ Content }) => {
    marks += Content.filter((element) => element.IsFieldChar()).length;
    return false;
  });
  // Begin, separate and end are all taken although only the result was selected; a field without
  // one of them would be broken.
  expect(marks).toBe(3);
  // Selected anew, so that the drop does not depend on what the copier did to the selection.
  select();
  expect(drop(document, 1, 1)).toBe(true);
  document.RecalculateAllAtOnce(true);
  const found = paragraphs(document).map((one) => [
    one.GetText({ ParaSeparator: '' }),
    ...one.GetAllFields().map((each) => each.GetInstructionLine()),
  ]);
  expect(found).toEqual([['abc'], ['x12y', code]]);
});

test('a bookmark goes along with text that is dragged', () => {
  const document = documentOf('one/two');
  paragraphs(document)[0]!.AddBookmarkForTOC();
  document.MoveCursorToStartOfDocument();
  document.MoveCursorDown(true);
  drop(document, 1, 3);
  const marked = paragraphs(document).filter(({ Content }) => Content.some(({ Type }) => Type === para_Bookmark));
  expect(marked.map((paragraph) => paragraph.GetText({ ParaSeparator: '' }))).toEqual(['twoone']);
});

// A tracked move shows two notes because the removed text keeps its reference until the change is
// settled. A copy gets a note of its own.
test.each([
  ['moved', false, false, ['note']],
  ['moved while changes are tracked', false, true, ['note', 'note']],
  ['copied', true, false, ['note', 'note']],
])(
  'a note goes along with text that is %s, and is there again after an undo',
  (_way, isCopied, isTracked, expected) => {
    const document = documentOf('ab/cdef');
    document.AddFootnote();
    document.EnterText('note');
    document.EndFootnotesEditing();
    document.SelectAll();
    const notes = (): string[] => document.GetFootnotesList().map((note) => note.GetText().trim());
    expect(notes()).toEqual(['note']);
    const [first] = paragraphs(document);
    document.RemoveSelection();
    first!.SelectAll(1);
    document.Selection.Use = true;
    document.Selection.StartPos = document.Selection.EndPos = 0;
    document.TrackRevisions = isTracked;
    drop(document, 1, 2, isCopied);
    expect(notes()).toEqual(expected);
    document.Document_Undo();
    expect(notes()).toEqual(['note']);
    // The note's text alone would not tell where its reference stands; after the undo it must be
    // back in the first paragraph.
    expect(document.GetFootnotesList()[0]!.GetRef()!.GetRun()!.Paragraph === first).toBe(true);
  },
);

// Dragging all cells must take the table itself along, not leave an empty one behind.
test('a table that is selected as a whole is dragged away as a whole', () => {
  const document = doc([100, 100], table([30, 30], [['a', 'b']]), p('one'), p('two'));
  document.RecalculateAllAtOnce(true);
  const made = document.Content[0] as CTable;
  made.Document_SetThisElementCurrent(false);
  made.SelectRange(0, 0, 1, 0);
  Object.assign(document.Selection, { Use: true, StartPos: 0, EndPos: 0 });
  const Paragraph = document.Content[2] as Paragraph;
  document.dropSelectedText({ Paragraph, ContentPos: Paragraph.placeAtDistance(0) }, false);
  const shown = document.Content.map((one) =>
    one.IsTable() ? textsOf(one as CTable).join('/') : one.GetText().trim(),
  );
  expect(shown).toEqual(['one', 'a|b', 'two']);
});

test('text is not dropped into a box that stands in it', () => {
  const inner = `${tableOf(text('in'))}${text('')}`;
  const box = `<w:r><w:pict><v:rect style="width:100pt;height:30pt"><v:textbox><w:txbxContent>${inner}</w:txbxContent></v:textbox></v:rect></w:pict></w:r>`;
  const document = openDocument(text('one').replace('</w:p>', `${box}</w:p>`) + text('two'));
  setHistory(new CHistory(document));
  document.selectElements(0, 0);
  // The place is two levels down, in a table cell inside the box, yet it still lies within the
  // selected paragraph and would vanish with it.
  const Paragraph = document.GetAllParagraphs({ All: true }).find((one) => one.GetText().startsWith('in'))!;
  expect(document.dropSelectedText({ Paragraph, ContentPos: Paragraph.Get_StartPos() }, false)).toBe(false);
});

test('nothing is dropped into a locked control, nor is its text dragged away', () => {
  const lock = '<w:lock w:val="contentLocked"/>';
  const control = `<w:sdt><w:sdtPr>${lock}</w:sdtPr><w:sdtContent>${run('firm')}</w:sdtContent></w:sdt>`;
  const document = openDocument(`${text('abcd')}<w:p>${control}</w:p>${text('ef')}`);
  setHistory(new CHistory(document));
  // First "bc" is dropped into the locked text, then "ir" is dragged out of it. Both must leave
  // everything alone, so one document serves for both.
  for (const [from, to] of [
    [0, 1],
    [1, 0],
  ] as const) {
    const start = paragraphs(document)[from]!;
    document.RemoveSelection();
    start.Set_ParaContentPos(start.placeAtDistance(1));
    start.Document_SetThisElementCurrent(false);
    for (let step = 0; step < 2; step++) document.MoveCursorRight(true);
    drop(document, to, 2);
    expect(whole(document)).toBe('abcd/firm/ef');
  }
});

// The paragraph in the table cell counts too, so index 5 is "tail" and 4 is "after". When the
// table goes without "before", the upright section's end passes on to "after", which now stands
// before the table. Dropping behind "after" splits it and leaves an empty paragraph.
test.each([
  ['with the text before it', 1, 5, 0, 'intro/after/before|/table/caption-/tail'],
  ['to the start of a line', 2, 5, 0, 'intro/before/after|/table/caption-/tail'],
  ['behind a line', 2, 4, 5, 'intro/before/after|/table/caption-//tail'],
])('a table on wide pages is dragged %s, and no page ends where none did', (_name, first, index, offset, expected) => {
  const wide = section().replace('/><w:pgMar', ' w:orient="landscape"/><w:pgMar');
  const document = openDocument(
    `${text('intro')}${text('before', section())}${tableOf(text('table'))}${text('caption', wide)}${text('after')}${text('tail')}`,
  );
  const read = (): string =>
    document.Content.map((block) => {
      // A paragraph that ends a section gets "|" for upright pages and "-" for wide ones.
      const end = block.IsParagraph() ? (block as Paragraph).SectPr : null;
      return `${block.GetText({ ParaSeparator: '' }).trim()}${end ? '|-'[end.GetOrientation()] : ''}`;
    }).join('/');
  Object.assign(document.Selection, { Use: true, StartPos: first, EndPos: 3 });
  for (const block of document.Content.slice(first, 4)) block.SelectAll(1);
  drop(document, index, offset);
  expect(read()).toBe(expected);
});

test('a fraction that was dragged while changes are tracked leaves nothing there once that is rejected', () => {
  const part = (name: string): string => `<m:${name}><m:r><m:t>${name}</m:t></m:r></m:${name}>`;
  const fraction = `<w:p><m:oMath><m:f>${part('num')}${part('den')}</m:f></m:oMath></w:p>`;
  const document = openDocument(fraction + text('two') + text('three'));
  setHistory(new CHistory(document));
  const before = document.GetText();
  document.SetLocalTrackRevisions(true);
  document.selectElements(0, 0);
  expect(drop(document, 1, 1)).toBe(true);
  document.RejectAllRevisionChanges(true, false);
  // The count is checked too, since an empty equation left at the drop place might not show in the
  // text.
  expect([document.GetText(), document.GetAllParaMaths().length]).toEqual([before, 1]);
});

test.each([true, false])(
  'a field that is copied with the mouse is filled in together with its source: %s',
  (isCopied) => {
    const document = documentOf('^/ab');
    document.addForm('checkBox');
    document.selectElements(0, 0);
    const told: unknown[] = [];
    const sendEvent = (_name: string, notice: unknown): void => void told.push(notice);
    setEditor({ sendEvent } as unknown as EditorApi);
    try {
      expect(drop(document, 1, 1, isCopied)).toBe(true);
    } finally {
      setEditor(null);
    }
    // After a move there is still a single field, so nothing is shared and no notice may come.
    expect(told.includes(c_oKweError.ID.FieldsShared)).toBe(isCopied);
  },
);
