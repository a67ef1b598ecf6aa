/*
 * Tests tracked changes in text documents: how they are visited one after another, and what is
 * left once they are accepted or rejected. Small builders write the XML of a body, read opens it
 * and lists its revisions, and visited walks through them. The outcome is mostly judged by the XML
 * that would be saved, which bodyOf, shown and isMarked read. The editor and History are shared by
 * all tests here, so a test that sets an editor puts the former one back or clears it.
 */
import { beforeAll, expect, test, vi } from 'vitest';
import { makeDocx } from '#converter/docx/testing/makeDocx.ts';
import {
  c_oKweRevisionsChangeType as kinds,
  c_oKweDisplayModeInReview as modes,
} from '#pravik/common/base/codes/textFormatting.ts';
import { editor, History, setEditor } from '#pravik/common/base/globals.ts';
import type { EditorApi } from '#pravik/common/base/services.ts';
import { CHyperlinkProperty } from '#pravik/common/interaction/CHyperlinkProperty.ts';
import { createShape } from '#pravik/common/shapes/create/createShape.ts';
import type { CShape } from '#pravik/common/shapes/objects/CShape.ts';
import type { CDocument } from '#pravik/word/document/CDocument.ts';
import type { Paragraph } from '#pravik/word/paragraph/Paragraph.ts';
import type { CTable } from '#pravik/word/table/CTable.ts';
import { useFontPack } from './fontPack.ts';
import { filesOf, open, save, textOf } from './savedDocument.ts';

// The way from change to change, and what becomes of each.

beforeAll(useFontPack);

const by = 'w:author="A" w:date="2024-05-01T10:00:00Z"';
const r = (text: string, name = 't'): string => `<w:r><w:${name} xml:space="preserve">${text}</w:${name}></w:r>`;
const p = (...runs: string[]): string => `<w:p>${runs.join('')}</w:p>`;
/**
 * The id 9 is shared by the insertions, deletions and moved texts built here, so a change cannot
 * be told from another by its id.
 */
const added = (text: string): string => `<w:ins w:id="9" ${by}>${r(text)}</w:ins>`;
const removed = (text: string): string => `<w:del w:id="9" ${by}>${r(text, 'delText')}</w:del>`;
/**
 * The length of the side serves as the id of its range, 4 for From and 2 for To, so that start and
 * end match. The name move7 is what joins the two sides. Without isEnded the range is left open.
 */
const moved = (side: 'From' | 'To', text: string, isEnded = true): string =>
  `<w:move${side}RangeStart w:id="${side.length}" w:name="move7" ${by}/><w:move${side} w:id="9" ${by}>${r(text)}</w:move${side}>${isEnded ? `<w:move${side}RangeEnd w:id="${side.length}"/>` : ''}`;
/**
 * There is one grid column, whatever the rows hold. Tests with wider tables replace that text by
 * as many columns as they need.
 */
const table = (...rows: string[]): string =>
  `<w:tbl><w:tblPr/><w:tblGrid><w:gridCol w:w="3000"/></w:tblGrid>${rows.map((row) => `<w:tr>${row}</w:tr>`).join('')}</w:tbl>`;
const cell = (content: string): string => `<w:tc><w:tcPr/>${content}</w:tc>`;

const numbering = `<w:abstractNum w:abstractNumId="0"><w:lvl w:ilvl="0"><w:start w:val="1"/><w:numFmt w:val="decimal"/><w:lvlText w:val="%1."/><w:pPr><w:ind w:left="720" w:hanging="360"/></w:pPr></w:lvl></w:abstractNum><w:num w:numId="1"><w:abstractNumId w:val="0"/></w:num>`;

function read(body: string): CDocument {
  const document = open(makeDocx({ body, parts: { numbering } }));
  document.listRevisions();
  return document;
}
const bodyOf = (document: CDocument): string => textOf(filesOf(document), 'word/document.xml');
/**
 * The text as a reader of the final version sees it, with a slash for each closed paragraph.
 * Deleted and moved-away text goes first, as its content would otherwise survive the removal of
 * the tags. The space after moveFrom keeps the pattern from starting at a moveFromRangeStart.
 */
const shown = (document: CDocument): string =>
  bodyOf(document)
    .replace(/<w:delText.*?<\/w:delText>|<w:moveFrom .*?<\/w:moveFrom>/g, '')
    .replace(/<\/w:p>/g, '/')
    .replace(/<[^>]*>|\n/g, '');
/**
 * The space at the end of the pattern matters: without it, w:ins would also match w:instrText, and
 * w:del would match w:delText.
 */
const isMarked = (document: CDocument): boolean =>
  /<w:(?:ins|del|moveFrom|moveTo|move\w+Range\w+|\w+Change) /.test(bodyOf(document));

const names = Object.fromEntries(Object.entries(kinds).map(([name, kind]) => [kind, name]));
/**
 * Goes from change to change until there is none or the first one seems to come round again.
 * Changes are compared by kind and text, so a later change that reads like the first ends the walk
 * as well. After 20 steps without an end it throws rather than loop on.
 */
function visited(document: CDocument, direction = 1): string[] {
  const seen: string[] = [];
  for (let step = 0; step < 20; step++) {
    const change = document.goToRevisionChange(direction);
    const value = change?.GetValue();
    const text = `${names[change?.GetType() ?? 0]} ${Array.isArray(value) ? value.join('') : ''}`.trim();
    if (!change || seen[0] === text) return seen;
    seen.push(text);
  }
  throw new Error(`no end: ${seen.join()}`);
}

/**
 * A move from the first paragraph to the one after the table, a row that was added with deleted
 * text in it, and a table within a cell.
 */
const mixed =
  p(r('one '), added('two'), r(' three'), moved('From', 'gone')) +
  table(
    `<w:trPr><w:ins w:id="9" ${by}/></w:trPr>${cell(p(removed('four')))}`,
    cell(table(cell(p(added('five')))) + p(r('x'))),
  ) +
  p(moved('To', 'gone')) +
  p(removed('six'), r('.'));

// The two sides of a move come up separately, the old place as TextRem and the new one as TextAdd,
// each at its place in the text.
test('each change is visited once, in the order of the text, and a move on either side', () => {
  const document = read(mixed);
  const order = [
    'TextAdd two',
    'TextRem gone',
    'RowsAdd',
    'TextRem four',
    'TextAdd five',
    'TextAdd gone',
    'TextRem six',
  ];
  expect(visited(document)).toEqual(order);
  document.MoveCursorToEndPos();
  // Without this the walk would go on from the change visited last, and not from the cursor at the
  // end.
  document.TrackRevisionsManager.ClearCurrentChange();
  expect(visited(document, -1)).toEqual(order.toReversed());
});

// In the first case, rejecting takes the added row away with the text four, brings gone back
// behind three, and keeps six. A cell or paragraph left without text adds nothing to the expected
// string. In the second, the range of the old place has no end, yet both halves are settled. In
// the third, x goes either way: as a deletion when accepted, as an insertion when rejected.
test.each<[name: string, body: string, accepted: string, rejected: string]>([
  ['all kinds together', mixed, 'one two three/five/x/gone/./', 'one  threegone/x/six./'],
  ['half a move', p(r('a'), moved('From', 'b', false)) + p(moved('To', 'b'), r('c')), 'a/bc/', 'ab/c/'],
  [
    'changes within changes',
    p(
      `<w:ins w:id="9" ${by}>${`<w:del w:id="9" ${by}>`.repeat(9)}${r('x', 'delText')}${'</w:del>'.repeat(9)}</w:ins>`,
      r('y'),
    ),
    'y/',
    'y/',
  ],
])('%s can be settled one by one as well as all at once', (_name, body, accepted, rejected) => {
  for (const isAccepted of [true, false]) {
    const whole = read(body);
    const before = bodyOf(whole);
    if (isAccepted) whole.AcceptAllRevisionChanges();
    else whole.RejectAllRevisionChanges();
    expect(isMarked(whole)).toBe(false);
    expect(shown(whole)).toBe(isAccepted ? accepted : rejected);
    // One undo must take back the settling of all changes, down to the same XML.
    whole.Document_Undo();
    expect(bodyOf(whole)).toBe(before);

    // The second way: a fresh copy of the same body, settled change by change.
    const steps = read(body);
    const { TrackRevisionsManager: manager } = steps;
    let next = steps.goToRevisionChange(1);
    for (let count = 0; next && count < 20; count++) {
      // The place has to be asked for before the change is settled, since it then leaves the list.
      // The walk goes on from that place in what remains.
      const place = manager.placeInList(next);
      if (isAccepted) steps.AcceptRevisionChangesBySelection();
      else steps.RejectRevisionChangesBySelection();
      next = steps.goToRevisionChange(1, place);
    }
    // The undo above has brought the changes back, so they are settled once more to have something
    // to compare with.
    if (isAccepted) whole.AcceptAllRevisionChanges();
    else whole.RejectAllRevisionChanges();
    expect([isMarked(steps), shown(steps)]).toEqual([false, shown(whole)]);
  }
});

// The columns are the kind of change, whether it is accepted, the text that stood in the paragraph
// before, and what shown gives in the end.
test.each([
  ['removed', true, '', 'a/b/'],
  ['added', false, '', 'a/b/'],
  ['removed', false, '', 'a/gone/b/'],
  ['added', true, '', 'a/gone/b/'],
  ['added', false, 'old', 'a/old/b/'],
] as const)(
  'a paragraph that was %s as a whole is settled in one step (%s%s)',
  (kind, isAccepted, before, expected) => {
    const isRemoved = kind === 'removed';
    // A mark in the run properties of the paragraph itself says that its end was inserted or
    // deleted, apart from the runs in it.
    const mark = `<w:pPr><w:rPr><w:${isRemoved ? 'del' : 'ins'} w:id="8" ${by}/></w:rPr></w:pPr>`;
    const document = read(
      p(r('a')) + p(mark, before && r(before), isRemoved ? removed('gone') : added('gone')) + p(r('b')),
    );
    // Completes the search for changes, so that the following paragraph is known when the whole
    // one is judged.
    document.TrackRevisionsManager.CompleteTrackChanges();
    const change = document.goToRevisionChange(1);
    if (isAccepted) document.AcceptRevisionChange(change);
    else document.RejectRevisionChange(change);
    // With old in the paragraph, rejecting takes out the text gone but leaves the paragraph and
    // its mark, so the document is still marked. In the other cases nothing stays open.
    expect([shown(document), isMarked(document)]).toEqual([expected, before !== '']);
  },
);

// Settling the old place of b settles the new one too: accepted, b stands behind d; rejected,
// behind a. The insertion and the deletion in the same paragraphs must still be there afterwards.
test.each([true, false])('what stands beside a move stays open when that is settled (accepted: %s)', (isAccepted) => {
  const document = read(
    p(r('a '), moved('From', 'b '), r('c '), added('new')) + p(r('d '), moved('To', 'b '), r('e '), removed('old')),
  );
  document.goToRevisionChange(1);
  if (isAccepted) document.AcceptRevisionChangesBySelection();
  else document.RejectRevisionChangesBySelection();
  document.listRevisions();
  expect(shown(document)).toBe(isAccepted ? 'a c new/d b e /' : 'a b c new/d e /');
  expect(visited(document)).toEqual(['TextAdd new', 'TextRem old']);
});

const locked = (content: string): string =>
  `<w:sdt><w:sdtPr><w:lock w:val="contentLocked"/></w:sdtPr><w:sdtContent>${content}</w:sdtContent></w:sdt>`;
// In each body b is an added text inside the lock and c an added text outside it.
test.each([
  ['in a line', p(locked(r('a') + added('b')), r(' '), added('c'))],
  ['around blocks', locked(p(r('a'), added('b'))) + p(added('c'))],
  ['around a cell', table(locked(cell(p(r('a'), added('b'))))) + p(added('c'))],
])('the changes in a locked control %s stay open, and with them all changes at once', (_name, body) => {
  const document = read(body);
  const before = bodyOf(document);
  // Counts how often the document says that something is locked. Each of the four steps below must
  // add exactly one refusal and leave the XML as it was.
  const refusal = vi.spyOn(document, 'tellLocked');
  const steps = [
    () => document.AcceptAllRevisionChanges(),
    () => document.RejectAllRevisionChanges(),
    () => document.RejectRevisionChange(document.goToRevisionChange(1)),
    () => {
      document.SelectAll();
      // With no current change, the command works on the selection, which is the whole document
      // here and so reaches into the lock.
      document.TrackRevisionsManager.ClearCurrentChange();
      document.AcceptRevisionChangesBySelection();
    },
  ];
  for (const [index, step] of steps.entries()) {
    step();
    expect([bodyOf(document) === before, refusal.mock.calls.length]).toEqual([true, index + 1]);
  }
  // Backwards from the end, the first change is c, which lies outside the lock and can be
  // rejected. The trailing slashes and spaces are cut off because the three bodies end
  // differently.
  document.MoveCursorToEndPos();
  document.RejectRevisionChange(document.goToRevisionChange(-1));
  expect([shown(document).replace(/[ /]+$/, ''), visited(document)]).toEqual(['ab', ['TextAdd b']]);
});

test('a locked control that was deleted while changes were tracked goes once that is accepted', () => {
  const document = read(p(r('a'), locked(r('b')), r('c')));
  document.SetLocalTrackRevisions(true);
  document.SelectAll();
  // While changes are tracked this marks the content as deleted, and the locked control is still
  // there. Accepting then removes it although its content is locked.
  document.removeAtCursor(1, false);
  document.SetLocalTrackRevisions(false);
  expect(isMarked(document)).toBe(true);
  document.AcceptAllRevisionChanges();
  expect([shown(document), document.GetAllContentControls()]).toEqual(['', []]);
});

test('changes in selected cells are settled, and those in a note', () => {
  // The first row has two cells and the second has one, so the grid gets two columns below.
  const row = cell(p(added('a'))) + cell(p(removed('b'), r('c')));
  const document = read(
    table(row, cell(p(added('d')))).replace('<w:gridCol w:w="3000"/>', '<w:gridCol w:w="1000"/>'.repeat(2)) + p(r('.')),
  );
  document.SetLocalTrackRevisions(true);
  document.MoveCursorToEndPos();
  document.AddFootnote();
  document.EnterText('note');
  document.SetLocalTrackRevisions(false);
  // The cursor is still in the note, so the selection made here lies within it, and accepting
  // concerns the note alone.
  document.onTarget('MoveCursorLeft', true, true);
  document.AcceptRevisionChangesBySelection();
  const notes = textOf(filesOf(document), 'word/footnotes.xml');
  expect([notes.includes('note'), /<w:(?:ins|\w+Change) /.test(notes)]).toEqual([true, false]);
  document.MoveCursorToStartOfDocument();
  // Three steps to the right with selection lead from the first cell into the second, so the
  // changes of the first row are settled. The one in the second row stays, as does the insertion
  // without text that came with the note.
  for (let step = 0; step < 3; step++) document.onTarget('MoveCursorRight', true, false);
  document.AcceptRevisionChangesBySelection();
  expect([shown(document), visited(document)]).toEqual(['a/c/d/./', ['TextAdd d', 'TextAdd']]);
});

test('a paragraph that somebody has added goes at once, though the next one has not been looked through yet', () => {
  const mark = `<w:pPr><w:rPr><w:ins w:id="9" ${by}/></w:rPr></w:pPr>`;
  const document = read(p(r('a')) + p(mark, added('b')) + p(r('c')));
  // Unlike the test of whole paragraphs above, nothing completes the search for changes first.
  document.RejectRevisionChange(document.goToRevisionChange(1));
  expect(shown(document)).toBe('a/c/');
});

test('whom the host lets suggest changes alone does nothing else, and settles only his own', () => {
  const document = read(p(r('a'), added('b')));
  const known = editor;
  // An editor with isReviewOnly makes typing a suggestion although tracking was not switched on in
  // the document.
  setEditor({ sendEvent: () => undefined, isReviewOnly: true } as unknown as EditorApi);
  try {
    document.MoveCursorToStartOfDocument();
    document.EnterText('x');
    document.AcceptAllRevisionChanges();
    // Accepting all has settled neither change. The cursor stands behind x at the start, so the
    // walk meets b first and comes round to x.
    expect(visited(document)).toEqual(['TextAdd b', 'TextAdd x']);
    for (const _change of ['x', 'b']) document.RejectRevisionChange(document.goToRevisionChange(1));
    // His own x is gone, whereas b, which has another author, is still in the text.
    expect(shown(document)).toBe('ab/');
  } finally {
    setEditor(known);
  }
});

test('a change tells words apart that stand in two lines', () => {
  // The line break and the tab between the letters each count as one space in the value of the
  // change, and the tab at the start leaves none.
  const lines = `<w:ins w:id="9" ${by}><w:r><w:tab/><w:t>a</w:t><w:br/><w:t>b</w:t><w:tab/><w:t>c</w:t></w:r></w:ins>`;
  expect(visited(read(p(lines)))).toEqual(['TextAdd a b c']);
});

test('a settled change is not the current one any more', () => {
  const document = read(p(r('a'), added('b'), removed('c')));
  document.AcceptRevisionChange(document.goToRevisionChange(1));
  expect(document.TrackRevisionsManager.GetCurrentChange()).toBeNull();
});

test('a look at the final text leaves the document, its undos and its redos as they were', () => {
  const document = read(p(r('a'), added('b'), removed('c')));
  const known = editor;
  let changes = 0;
  setEditor({
    sendEvent: () => undefined,
    kwe_getEditorBinary: () => new Uint8Array([7]),
    onDocumentChanged: () => changes++,
  } as unknown as EditorApi);
  try {
    // Three steps and one undo leave x and y in the text and z to be redone, which is needed to
    // see that the redo survives.
    for (const letter of 'xyz') document.edit(0, () => document.EnterText(letter));
    document.Document_Undo();
    // Hands over what has been done so far, so that Have_Changes starts out false and anything
    // that a change of view adds would show.
    History.EndHandingOver!(History.StartHandingOver!(), true);
    const before = bodyOf(document);
    // The array is evaluated from left to right: the count is read first and then set to zero for
    // what follows.
    const [made] = [changes, (changes = 0)];
    expect(made).toBeGreaterThan(0);
    document.SetDisplayModeInReview(modes.Final);
    expect([shown(document), isMarked(document)]).toEqual(['axyb/', false]);
    expect(History.Have_Changes!()).toBe(false);
    // In this view an edit is refused, and the view keeps the bytes that the editor gave when it
    // began.
    expect([document.edit(0, () => document.EnterText('!')), document.ViewModeInReview.binary]).toEqual([
      false,
      new Uint8Array([7]),
    ]);
    // A handing over that begins and ends around a change of view must not find anything to hand
    // over either.
    const place = History.StartHandingOver!();
    document.SetDisplayModeInReview(modes.Original);
    // The original has c again and lacks b; x and y were typed without tracking and belong to both
    // views.
    expect(shown(document)).toBe('axyc/');
    History.EndHandingOver!(place, true);
    document.SetDisplayModeInReview(modes.Edit);
    // Back in editing, the XML is the same, no change was announced, and nothing waits to be
    // handed over. The redo below still finds z.
    expect([bodyOf(document) === before, changes, History.Have_Changes!()]).toEqual([true, 0, false]);
    document.Document_Redo();
    expect([shown(document), History.Have_Changes!()]).toEqual(['axyzb/', true]);
  } finally {
    setEditor(known);
  }
});

test.each(['AddTableColumn', 'RemoveTableColumn'])(
  '%s can be accepted and rejected where changes are tracked',
  (command) => {
    const row = cell(p(r('a'))) + cell(p(r('b'))) + cell(p(r('c')));
    const body = table(row, row).replace('<w:gridCol w:w="3000"/>', '<w:gridCol w:w="1000"/>'.repeat(3)) + p();
    // Writes a table as text, with a bar between cells and a slash between rows, from the first
    // paragraph of each cell.
    const cells = (document: CDocument): string =>
      (document.Content[0] as CTable).Content.map(({ Content }) =>
        Content.map(({ Content: { Content: blocks } }) => (blocks[0] as Paragraph).GetText().trim()).join('|'),
      ).join('/');
    const change = (): CDocument => {
      const document = read(body);
      // The second paragraph is that of cell b in the first row. The column is added behind it or
      // is the one removed, in both rows.
      document.GetAllParagraphs({ All: true })[1]!.Document_SetThisElementCurrent(false);
      document.SetLocalTrackRevisions(true);
      document.EditTable(command as 'AddTableColumn');
      document.SetLocalTrackRevisions(false);
      // The tracked change passes through a saved file, so it must be settled from what the file
      // says of it.
      return open(save(document));
    };
    const accepted = change();
    accepted.listRevisions();
    accepted.AcceptAllRevisionChanges();
    expect([cells(accepted), isMarked(accepted)]).toEqual([
      command === 'AddTableColumn' ? 'a|b||c/a|b||c' : 'a|c/a|c',
      false,
    ]);
    const rejected = change();
    rejected.listRevisions();
    rejected.RejectAllRevisionChanges();
    expect([cells(rejected), isMarked(rejected)]).toEqual(['a|b|c/a|b|c', false]);
  },
);

test('page setup that is changed while changes are tracked is one change for each section', () => {
  const section = '<w:sectPr><w:pgSz w:w="12240" w:h="15840"/></w:sectPr>';
  // Finds the old width in a recorded change as well as the current one, so a section with a
  // tracked change gives two numbers.
  const widths = (document: CDocument): string =>
    [...bodyOf(document).matchAll(/<w:pgSz w:w="(\d+)"/g)].map(([, width]) => width).join();
  const before = read(`<w:p><w:pPr>${section}</w:pPr>${r('a')}</w:p>${p(r('b'))}${section}`);
  before.SetLocalTrackRevisions(true);
  before.edit(0, () => {
    // Both sections change in one step. 100 mm are 100 / 25.4 * 1440 = 5669 twips.
    for (const index of [0, 1]) before.SectionsInfo.GetSectPrByIndex(index)!.SetPageSize(100, 200);
  });
  before.SetLocalTrackRevisions(false);
  expect(widths(before)).toBe('5669,12240,5669,12240');
  before.Document_Undo();
  expect([widths(before), isMarked(before)]).toEqual(['12240,12240', false]);
  before.Document_Redo();

  const document = open(save(before));
  document.listRevisions();
  // Both sections have such a change, but they read alike, so visited stops at the second one. The
  // widths below show that they are settled separately.
  expect(visited(document)).toEqual(['SectionPr']);
  document.AcceptRevisionChange(document.goToRevisionChange(1));
  // The first section has lost its old width; the second still has both.
  expect(widths(document)).toBe('5669,5669,12240');
  // The section of the document ends with what is now its last paragraph.
  document.MoveCursorToEndPos();
  document.edit(0, () => document.AddNewParagraph());
  document.RejectRevisionChange(document.goToRevisionChange(1));
  expect([widths(document), isMarked(document)]).toEqual(['5669,12240', false]);
});

/** New text asks the editor whether changes are tracked. */
function editIn(document: CDocument, change: () => unknown): void {
  // The editor exists just for the time of the change and is cleared afterwards.
  setEditor({ sendEvent() {}, onDocumentChanged() {}, WordControl: { m_oLogicDocument: document } } as never);
  document.edit(0, change);
  setEditor(null);
}

test('nothing of a new box is tracked any more once all is accepted', () => {
  const document = read(p(r('a')));
  document.SetLocalTrackRevisions(true);
  const box = (): CShape => createShape('ellipse', { x: 0, y: 0, width: 20, height: 15 }, true);
  editIn(document, () => document.addDrawingsInText(() => document.onTarget('AddNewDrawing', box, 20, 15)));
  expect(isMarked(document)).toBe(true);
  document.AcceptAllRevisionChanges();
  expect(isMarked(document)).toBe(false);
});

const target = new CHyperlinkProperty();
target.put_Bookmark('here');

test('a link around a box that is rejected leaves the text in the box', () => {
  const box = `<w:txbxContent>${p(r('in a box'))}${p()}</w:txbxContent>`;
  const document = read(
    p(
      r('a '),
      `<w:r><w:pict><v:rect style="width:100pt;height:30pt"><v:textbox>${box}</v:textbox></v:rect></w:pict></w:r>`,
    ),
  );
  const paragraph = document.Content[0] as Paragraph;
  document.SetLocalTrackRevisions(true);
  paragraph.selectRange(paragraph.Get_StartPos(), paragraph.Get_EndPos(false));
  editIn(document, () => paragraph.AddHyperlink(target));
  expect(isMarked(document)).toBe(true);
  document.RejectAllRevisionChanges();
  // The first slash ends the paragraph in the box, the second the one around it. The empty
  // paragraph of the box adds none.
  expect([shown(document), isMarked(document)]).toEqual(['a in a box//', false]);
});

const linked = (text: string): string => `<w:hyperlink w:anchor="there">${r(text)}</w:hyperlink>`;
const square = table(cell(p(r('a'))) + cell(p(r('b'))), cell(p(r('c'))) + cell(p(r('d')))).replace(
  '<w:gridCol w:w="3000"/>',
  '<w:gridCol w:w="1000"/>'.repeat(2),
);

// Each case gives a body and a change made through the document or its first paragraph. Distances
// count from the start of the paragraph: in 'a long link b', the link begins at 2, so 5 lies
// behind 'lon', and 4 to 6 is 'ng'.
test.each<[what: string, body: string, change: (document: CDocument, first: Paragraph) => unknown]>([
  [
    'merged cells',
    square + p(),
    ({ Content: [one] }) => {
      (one as CTable).selectCells({ Row: 0, Cell: 0 }, { Row: 1, Cell: 1 });
      (one as CTable).MergeTableCells();
    },
  ],
  [
    'a link that Enter has parted',
    p(r('a '), linked('long link'), r(' b')),
    (document, first) => {
      first.Set_ParaContentPos(first.placeAtDistance(5));
      document.AddNewParagraph();
    },
  ],
  [
    'a new link',
    p(r('one two')),
    (_document, first) => {
      first.selectRange(first.placeAtDistance(4), first.placeAtDistance(7));
      first.AddHyperlink(target);
      expect(first.IsCursorInHyperlink()?.GetAnchor()).toBe('here');
    },
  ],
  [
    'the target of a link',
    p(r('a '), linked('link'), r(' b')),
    (_document, first) => {
      first.Set_ParaContentPos(first.placeAtDistance(4));
      first.ModifyHyperlink(target);
      expect(first.IsCursorInHyperlink()?.GetAnchor()).toBe('here');
    },
  ],
  [
    'the text of a link in which some was removed before',
    p(r('a '), linked('long link'), r(' b')),
    (_document, first) => {
      first.selectRange(first.placeAtDistance(4), first.placeAtDistance(6));
      first.Remove(-1);
      const other = new CHyperlinkProperty();
      other.put_Text('short');
      first.ModifyHyperlink(other);
    },
  ],
  [
    'a link that is none any more',
    p(r('a '), linked('link'), r(' b')),
    (_document, first) => {
      first.Set_ParaContentPos(first.placeAtDistance(4));
      first.RemoveHyperlink();
      expect(first.IsCursorInHyperlink()).toBeNull();
    },
  ],
  [
    'the indents of a list',
    p('<w:pPr><w:numPr><w:ilvl w:val="0"/><w:numId w:val="1"/></w:numPr></w:pPr>', r('a')).repeat(2),
    (_document, first) => first.Shift_NumberingLvl(false),
  ],
])('%s: nothing stays once that is rejected, and accepted it is as if nobody had tracked it', (_what, body, change) => {
  // Makes the same change with or without tracking. The tracked document is saved and opened
  // again, so what follows works on the file; the other one is the measure for the accepted text.
  const changed = (isTracked: boolean): CDocument => {
    const document = read(body);
    const [first] = document.GetAllParagraphs({ All: true });
    first!.Document_SetThisElementCurrent(false);
    document.SetLocalTrackRevisions(isTracked);
    editIn(document, () => change(document, first!));
    document.SetLocalTrackRevisions(false);
    if (!isTracked) return document;
    const opened = open(save(document));
    opened.listRevisions();
    return opened;
  };
  // Text that was parted may stay in more pieces than it had.
  const xmlOf = (document: CDocument): string =>
    bodyOf(document).replace(
      /<\/w:t><\/w:r><w:r><w:t(?: xml:space="preserve")?>|<w:tcPr><\/w:tcPr>| xml:space="preserve"/g,
      '',
    );
  const rejected = changed(true);
  // Makes sure that something was tracked at all, as rejecting nothing would also give back the
  // old XML.
  expect(visited(rejected)).not.toEqual([]);
  rejected.RejectAllRevisionChanges();
  expect(xmlOf(rejected)).toBe(xmlOf(read(body)));
  const accepted = changed(true);
  accepted.AcceptAllRevisionChanges();
  expect([shown(accepted), isMarked(accepted)]).toEqual([shown(changed(false)), false]);
});

test('where nothing is suggested, there is nothing to settle, and no step to undo', () => {
  const document = read(p(r('a')) + table(cell(p(r('b')))) + p(r('c')));
  document.AcceptAllRevisionChanges();
  document.RejectAllRevisionChanges();
  // Neither command may leave an empty step behind.
  expect(History.Can_Undo!()).toBe(false);
});
