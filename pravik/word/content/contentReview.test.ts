/*
 * Checks edits made while changes are tracked: what gets marked, and what is left once the marks
 * are accepted or rejected. The short tests build a document from a small notation, edit it and
 * compare the signs that `tracked` prints. The longer ones run the same work through `bothWays`,
 * once plainly and once as suggestions that are then accepted, and expect the same text from both.
 * `select` serves these by turning a paragraph number and a distance into a document selection.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest';
import { documentOf, edit, paragraphs, runsOf, useHistory } from '../../../tests/editing.ts';
import { useFontPack } from '../../../tests/fontPack.ts';
import { table as filled, openDocument, p, run } from '../../../tests/openedDocument.ts';
import { table } from '../../../tests/tables.ts';
import { doc } from '../../../tests/wordDocument.ts';
import {
  c_oKweRevisionsChangeType as kinds,
  reviewtype_Remove,
  vmerge_Continue,
} from '../../common/base/codes/textFormatting.ts';
import { ParaTextPr } from '../../common/formatting/text/ParaTextPr.ts';
import type { CDocument } from '../document/CDocument.ts';
import type { CRevisionsChange } from '../review/CRevisionsChange.ts';
import { CParaRevisionMove } from '../review/moveMarks.ts';
import type { DocumentPosition } from '../sections/CompareDocumentPositions.ts';
import type { CTable } from '../table/CTable.ts';

beforeAll(useFontPack);
beforeEach(useHistory);

/** Each paragraph with the signs of its runs and, behind it, that of its mark: `+` added, `-` removed. */
const tracked = (document: CDocument): string =>
  paragraphs(document)
    .map((paragraph) => `${runsOf(paragraph)}${['', '-', '+'][paragraph.GetReviewType()]}`)
    .join('/');

/**
 * Tracking is switched on only after the text is there, so the starting text carries no sign and
 * only later edits do.
 */
function trackedDocument(source: string): CDocument {
  const document = documentOf(source);
  document.TrackRevisions = true;
  return document;
}

test.each(['AcceptRevisionChanges', 'RejectRevisionChanges'] as const)(
  'a comment on a mere place is there once after its text was moved: %s',
  (settle) => {
    const comments = '<w:comment w:id="0" w:author="Ann"><w:p/></w:comment>';
    const line = `<w:p>${run('ab')}<w:r><w:commentReference w:id="0"/></w:r>${run('cd')}</w:p>`;
    const document = openDocument(line + p('x'), '', undefined, { comments });
    document.TrackRevisions = true;
    document.SelectRange(0, 0);
    // The content is copied before it is removed, while the selection still exists. The removed
    // original stays in the document as a suggestion, so for a while the comment has two places.
    const taken = document.GetSelectedContent();
    document.removeTaken();
    const [, Paragraph] = paragraphs(document);
    taken.Insert({ Paragraph: Paragraph!, ContentPos: Paragraph!.Get_StartPos() });
    document.TrackRevisions = false;
    // Accepting drops the original and keeps the copy, rejecting does the reverse. Either way one
    // reference must be left, and one comment with it.
    document[settle](undefined, true);
    expect(document.GetAllComments()).toHaveLength(1);
  },
);

// In the sources `^` is the cursor, brackets hold the selection and `/` parts paragraphs. Each row
// then gives the marked text and the texts after accepting and rejecting. In `ab-/cd` the sign
// belongs to the paragraph mark: accepting its removal joins the lines to `abcd`, rejecting it
// keeps `ab/cd`.
test.each<[string, (document: CDocument) => void, string, string, string]>([
  ['ab^cd', (d) => d.EnterText('xy'), 'ab|+xy|cd', 'abxycd', 'abcd'],
  ['ab^cd', (d) => d.Remove(-1), 'a|-b|cd', 'acd', 'abcd'],
  ['a[bc]d', (d) => d.EnterText('x'), 'a|-bc|+x|d', 'axd', 'abcd'],
  ['ab^cd', (d) => d.AddNewParagraph(), 'ab+/cd', 'ab/cd', 'abcd'],
  ['ab^/cd', (d) => d.Remove(1), 'ab-/cd', 'abcd', 'ab/cd'],
  ['a[b/cd/e]f', (d) => d.Remove(1), 'a|-b-/-cd-/-e|f', 'af', 'ab/cd/ef'],
  ['a[bc]d', (d) => d.AddToParagraph(new ParaTextPr({ Bold: true })), 'a|b:bc|d', 'a|b:bc|d', 'a|bc|d'],
])('a tracked edit of %s can be accepted and rejected', (source, action, marked, accepted, rejected) => {
  // Settling may leave text split into several runs, so the borders between runs are left out of
  // the comparison: `ab|xy|cd` and `abxycd` count as equal.
  const joined = (text: string): string => text.replaceAll('|', '');
  const document = trackedDocument(source);
  const read = (): string => tracked(document);
  expect(edit(() => action(document), read)).toBe(marked);
  document.TrackRevisions = false;
  expect(joined(edit(() => document.AcceptRevisionChanges(undefined, true), read))).toBe(joined(accepted));
  document.TrackRevisions = true;
  // Accepting has used up the marks of the first document, so rejecting needs a second one with
  // the same edit.
  const other = trackedDocument(source);
  action(other);
  other.TrackRevisions = false;
  expect(
    joined(
      edit(
        () => other.RejectRevisionChanges(undefined, true),
        () => tracked(other),
      ),
    ),
  ).toBe(joined(rejected));
});

test('a paragraph mark that was removed stays removed when its paragraph is parted', () => {
  const document = trackedDocument('ab^/cd');
  // Marks the end of the first line as removed, giving `ab-/cd`. The cursor is then set behind the
  // `a`, and Enter gives that part a new, added mark while the removed one stays behind the `b`.
  document.Remove(1);
  document.CurPos.ContentPos = 0;
  paragraphs(document)[0]!.MoveCursorToStartPos();
  document.MoveCursorRight();
  expect(
    edit(
      () => document.AddNewParagraph(),
      () => tracked(document),
    ),
  ).toBe('a+/b-/cd');
});

// The bookmark stands before the text, so the start of the paragraph is not yet inside the removed
// run. The cursor has to end up in that run, with nothing selected.
test('the cursor stands in the text where a whole paragraph with a bookmark was removed', () => {
  const bookmark = '<w:bookmarkStart w:id="1" w:name="a"/><w:bookmarkEnd w:id="1"/>';
  const document = openDocument(`<w:p>${bookmark}<w:r><w:t>one</w:t></w:r></w:p>${p('two')}`);
  document.TrackRevisions = true;
  const [first] = paragraphs(document);
  first!.SelectAll();
  document.Selection.Use = true;
  document.Remove(1);
  expect([document.GetSelectedText(), first!.getCurrentRun()?.GetReviewType()]).toEqual(['', reviewtype_Remove]);
});

// Both letters are suggestions of the same user, so Backspace really takes out the `y` instead of
// striking it through.
test('what the user typed just now is deleted without a trace', () => {
  const document = trackedDocument('ab^cd');
  document.EnterText('xy');
  document.Remove(-1);
  expect(tracked(document)).toBe('ab|+x|cd');
});

test('the changes of a paragraph are listed, and those in the selection are picked', () => {
  const document = trackedDocument('one two^ three');
  document.EnterText('xy z');
  document.AddNewParagraph();
  const [first] = paragraphs(document);
  first!.SetParagraphAlign(2);
  const listed: CRevisionsChange[] = [];
  const picked: CRevisionsChange[] = [];
  const manager = {
    AddChange: (_id: string, change: CRevisionsChange) => listed.push(change),
    GetElementChanges: () => listed,
    AddSelectedChange: (change: CRevisionsChange) => picked.push(change),
    GetProcessTrackMove: () => null,
    RegisterMoveMark() {},
    UnregisterMoveMark() {},
  };
  Object.assign(document, { GetTrackRevisionsManager: () => manager });
  first!.CheckRevisionsChanges(manager as never);
  expect(listed.map((change) => change.GetType())).toEqual([kinds.TextAdd, kinds.ParaAdd, kinds.ParaPr]);
  expect(listed[0]!.GetValue()).toEqual(['xy z']);
  // The layout is brought up to date after the edits, before parts of the paragraph are selected.
  document.RecalculateAllAtOnce(true);
  document.CurPos.ContentPos = 0;
  // The added text begins at distance 7, behind `one two`. A selection up to 3 misses it and one
  // up to 8 takes in its first letter, which is enough to pick the whole change. The new paragraph
  // mark and the alignment are not picked by either.
  first!.selectRange(first!.Get_StartPos(), first!.placeAtDistance(3));
  first!.CollectSelectedReviewChanges(manager as never);
  expect(picked).toEqual([]);
  first!.selectRange(first!.Get_StartPos(), first!.placeAtDistance(8));
  first!.CollectSelectedReviewChanges(manager as never);
  expect(picked.map((change) => change.GetType())).toEqual([kinds.TextAdd]);
});

// In the second case the selection runs over the end of the paragraph, yet the selected text of
// this paragraph is still just `b`.
test.each<[string, string]>([
  ['ab[cd]ef', 'cd'],
  ['a[b/]cd', 'b'],
])('the marks of a move stand around the selected text, which stays selected: %s', (source, selected) => {
  const document = documentOf(source);
  const paragraph = paragraphs(document)[0]!;
  const marks = (): string[] =>
    paragraph.Content.flatMap((item) => (item instanceof CParaRevisionMove ? [item.IsStart() ? 'start' : 'end'] : []));
  // Both marks get the same name, which is what pairs them. The second argument tells the start
  // from the end.
  paragraph.AddTrackMoveMark(true, true, 'move1');
  paragraph.AddTrackMoveMark(true, false, 'move1');
  expect(paragraph.GetSelectedText(false, { ParaSeparator: '' })).toBe(selected);
  expect([true, false].map((isStart) => paragraph.CheckTrackMoveMarkInSelection(isStart))).toEqual(['move1', 'move1']);
  const move = document.TrackRevisionsManager.StartProcessReviewMove('move1', '');
  move.SetFrom(true);
  edit(() => paragraph.AcceptRevisionChanges(kinds.MoveMark, true), marks);
  // `marks` sees only the direct items of the paragraph, so a mark inside the run of the paragraph
  // end would escape it. That run must therefore be down to its one remaining item.
  expect([marks(), paragraph.GetParaEndRun()!.Content.length, move.others.size]).toEqual([[], 1, 0]);
});

test('the look of an added row is no change of its own', () => {
  const document = doc([200, 200], table([40, 40], [['a', 'b']]));
  document.RecalculateAllAtOnce(true);
  const grid = document.Content[0] as CTable;
  document.TrackRevisions = true;
  grid.SelectRows(0, 0);
  grid.AddTableRow();
  const cells = grid.Content.map((row) => row.GetCell(0)!);
  // The existing cell records the merge as a change of its look. The cell of the new row must not,
  // since the row as a whole is already the suggestion.
  cells[0]!.SetVMerge(vmerge_Continue);
  expect(cells.map((cell) => cell.Pr.HavePrChange())).toEqual([true, false]);
});

test('an equation in a link goes with it once its removal is accepted', () => {
  const equation = '<w:hyperlink w:anchor="x"><m:oMath><m:r><m:t>ab</m:t></m:r></m:oMath></w:hyperlink>';
  const document = openDocument(`<w:p><w:r><w:t>x</w:t></w:r>${equation}</w:p><w:p/>`);
  document.TrackRevisions = true;
  document.SelectAll();
  document.Remove(1);
  // While the removal is only a suggestion, the equation is still in the document. It goes when
  // the suggestion is accepted.
  expect(document.GetAllParaMaths()).toHaveLength(1);
  document.AcceptRevisionChanges(undefined, true);
  expect([document.GetText().trim(), document.GetAllParaMaths()]).toEqual(['', []]);
});

/**
 * Doubles the row of the table, as `$&` stands for the matched text: two rows, each with a cell
 * `fg`.
 */
const rows = filled(p('fg')).replace(/<w:tr>.*<\/w:tr>/s, '$&$&');
/**
 * Between `aa` and `hh` this gives the paragraph numbers `bc` 1, `de` 2 and `fg` 3, with `hh` as
 * 4.
 */
const cells = `${filled(p('bc'))}${p('de')}${filled(p('fg'))}`;
type Place = [paragraph: number, distance: number];

/**
 * The numbers count paragraphs in table cells too. Each place is reached by really setting the
 * cursor there and reading the position back, so both ends must be read before the selection is
 * made.
 */
function select(document: CDocument, from: Place, to: Place): void {
  const [start, end] = [from, to].map(([index, distance]): DocumentPosition => {
    const paragraph = document.GetAllParagraphs({ All: true })[index]!;
    paragraph.Set_ParaContentPos(paragraph.placeAtDistance(distance));
    // Makes the paragraph the current one all the way up. Without it the position read next would
    // still be that of the old cursor.
    paragraph.Document_SetThisElementCurrent(false);
    return document.GetContentPosition();
  });
  document.SetSelectionByContentPositions(start!, end!);
}

/** The text after some work, and after the same work as suggestions that are accepted. */
function bothWays(body: string, work: (document: CDocument) => void): [string, string] {
  const textAfter = (isTracked: boolean): string => {
    const document = openDocument(body);
    document.TrackRevisions = isTracked;
    work(document);
    // Tracking is off before the changes are settled. In the plain pass there is nothing to
    // accept, so the call leaves the text alone.
    document.TrackRevisions = false;
    document.AcceptRevisionChanges(undefined, true);
    return document.GetText({ ParaSeparator: '/' });
  };
  return [textAfter(false), textAfter(true)];
}

// The selections begin or end inside a table, or span one or two of them. The last two rows use
// the table of two rows, of which only the first is touched.
test.each<[body: string, from: Place, to: Place]>([
  [`${p('aa')}${cells}${p('hh')}`, [0, 1], [1, 0]],
  [`${p('aa')}${cells}${p('hh')}`, [0, 1], [3, 1]],
  [`${p('aa')}${cells}${p('hh')}`, [0, 1], [4, 1]],
  [`${p('aa')}${cells}${p('hh')}`, [1, 0], [3, 1]],
  [`${p('aa')}${filled(p('bc'))}${p('de')}${rows}${p('hh')}`, [1, 0], [3, 0]],
  [`${p('aa')}${rows}${p('hh')}`, [1, 0], [2, 1]],
])('what is typed over %s with tables is there once the changes are accepted', (body, from, to) => {
  const [plain, accepted] = bothWays(body, (document) => {
    select(document, from, to);
    document.EnterText('x');
    document.AddNewParagraph();
    document.EnterText('y');
  });
  // The expected text is not spelled out: the untracked pass defines what is right.
  expect(accepted).toBe(plain);
});

test.each<[between: string, lower: number, from: Place]>([
  ['', 1, [1, 1]],
  [filled(p('xx')), 2, [0, 1]],
])(
  'a line keeps its end before a removed table, also where the line above has gone on in it',
  (between, lower, from) => {
    const texts = bothWays(`${p('aa')}${between}${p('bc')}${filled(p('de'))}${p('hh')}`, (document) => {
      select(document, [0, 1], [lower, 1]);
      document.Remove(1);
      // The plain pass has already joined the lines to `ac`, so the next selection runs from
      // behind that `a` to the end of `de`, now paragraph 1. The tracked pass still has all
      // paragraphs, so it needs the old numbers: `de` is at `lower + 1`.
      const isJoined = !document.TrackRevisions;
      select(document, isJoined ? [0, 1] : from, [isJoined ? 1 : lower + 1, 2]);
      document.Remove(1);
    });
    expect(texts).toEqual(['a/hh/', 'a/hh/']);
  },
);

test('what is typed over a whole line leaves the next one as it is, also behind letters that are to go', () => {
  const texts = bothWays(`${p('aa')}${p('xbc')}${p('de')}`, (document) => {
    select(document, [1, 0], [1, 1]);
    document.Remove(1);
    // The struck `x` still takes up one place in the tracked pass, so the rest of the line begins
    // at 1 there and at 0 in the plain pass.
    select(document, [1, document.TrackRevisions ? 1 : 0], [2, 0]);
    document.EnterText('y');
  });
  expect(texts).toEqual(['aa/y/de/', 'aa/y/de/']);
});

test('a new line stands where a table was that the same person had added', () => {
  const [plain, accepted] = bothWays(`${p('aa')}${filled(p('bc'))}${p('hh')}`, (document) => {
    // Copies `aa` and the table to a place before `hh`. The copies are then paragraphs 2 and 3,
    // and in the tracked pass they are additions of the same user, which can disappear at once
    // when the new line replaces them.
    select(document, [0, 0], [2, 0]);
    const copied = document.GetSelectedContent();
    const last = paragraphs(document).at(-1)!;
    copied.Insert({ Paragraph: last, ContentPos: last.Get_StartPos() });
    select(document, [2, 2], [3, 2]);
    document.AddNewParagraph();
    document.EnterText('x');
  });
  expect(accepted).toBe(plain);
});

test('a line that was to be joined ends where a table has come behind it, though that goes again', () => {
  const texts = bothWays(`${p('aa')}${p('bb')}${filled(p('cc'))}${p('hh')}`, (document) => {
    // Copies the table before the lines are joined, as the paragraph numbers differ between the
    // two passes afterwards.
    select(document, [2, 0], [3, 0]);
    const copied = document.GetSelectedContent();
    select(document, [0, 1], [1, 1]);
    document.Remove(1);
    const line = paragraphs(document).findLast((one) => one.GetText().includes('b'))!;
    // The line reads `ab` in the plain pass and still `bb` in the tracked one, so the place is 1
    // in the first and 0 in the second. In both the table lands before the remaining `b`.
    copied.Insert({ Paragraph: line, ContentPos: line.placeAtDistance(line.GetText().startsWith('bb') ? 0 : 1) });
    // Paragraph 1 is now the cell of the inserted table. Removing its only row takes the table
    // away again, yet `a` and `b` must stay on separate lines.
    paragraphs(document)[1]!.Document_SetThisElementCurrent(false);
    document.EditTable('RemoveTableRow');
  });
  expect(texts[1]).toBe(texts[0]);
  expect(texts[0]).toBe('a/b/cc\r\nhh/');
});

test.each(['', 'b'])('Delete before a table takes away a line that has been emptied of "%s"', (text) => {
  const texts = bothWays(`${p('aa')}${p(text)}${filled(p('cc'))}${p('hh')}`, (document) => {
    select(document, [1, 0], [1, 0]);
    document.RemoveSelection();
    // One Delete for each letter and one more for the emptied line: once for an empty text, twice
    // for `b`.
    for (let count = 0; count <= text.length; count++) document.Remove(1);
  });
  expect(texts).toEqual(['aa/cc\r\nhh/', 'aa/cc\r\nhh/']);
});

test('Delete before a table leaves the end of a line that begins above a table that is to go', () => {
  const [first, second] = [filled(p('xx')), filled(p('cc'))];
  const texts = bothWays(`${p('aa')}${first}${p('b')}${second}${p('hh')}`, (document) => {
    select(document, [0, 1], [2, 1]);
    // The first Delete removes the selection from `aa` over the first table into `b`. The second
    // comes directly before the next table and must change nothing, as the line still holds an
    // `a`.
    document.Remove(1);
    document.Remove(1);
    // The last paragraph but one is the cell of the second table, whose only row is then removed.
    paragraphs(document).at(-2)!.Document_SetThisElementCurrent(false);
    document.EditTable('RemoveTableRow');
  });
  expect(texts).toEqual(['a/hh/', 'a/hh/']);
});

test('Backspace behind a table takes away a new line in which all text has been struck out', () => {
  const texts = bothWays(`${filled(p('aa'))}${p('bc')}${p('dd')}`, (document) => {
    select(document, [1, 0], [1, 2]);
    // Enter over the selected `bc` leaves two empty lines behind the table. Backspace at the start
    // of the first takes one away, so one empty line stays before `dd`.
    document.AddNewParagraph();
    select(document, [1, 0], [1, 0]);
    document.RemoveSelection();
    document.Remove(-1);
  });
  expect(texts).toEqual(['aa\r\n/dd/', 'aa\r\n/dd/']);
});

test('a table goes with the text before it where the rows that are not selected are to go already', () => {
  const texts = bothWays(`${p('aa')}${rows}${p('hh')}`, (document) => {
    // The second row is marked for removal first. The later selection reaches only into the first
    // row, but together they cover the table, so nothing of it may be left over.
    select(document, [2, 0], [2, 0]);
    document.RemoveSelection();
    document.EditTable('RemoveTableRow');
    select(document, [0, 0], [1, 1]);
    document.Remove(1);
  });
  expect(texts).toEqual(['hh/', 'hh/']);
});

test('a paragraph that the same person has begun goes with what is selected around it', () => {
  const document = trackedDocument('ab^cd/ef');
  // The text is now `ab+/cd/ef`. The added mark vanishes with the removal, while `cd` and the mark
  // behind it were there before and are only struck out.
  document.AddNewParagraph();
  const [first, , last] = paragraphs(document);
  first!.MoveCursorToEndPos();
  // The index of the current paragraph is set by hand, and must be right before each position is
  // read, since moving the cursor inside a paragraph is not relied on to change it.
  document.CurPos.ContentPos = 0;
  const start = document.GetContentPosition();
  last!.MoveCursorToStartPos();
  document.CurPos.ContentPos = 2;
  document.SetSelectionByContentPositions(start, document.GetContentPosition());
  document.Remove(1);
  expect(tracked(document)).toBe('ab|-cd-/ef');
});

const list =
  '<w:abstractNum w:abstractNumId="0"><w:lvl w:ilvl="0"><w:lvlText w:val="%1."/></w:lvl></w:abstractNum><w:num w:numId="1"><w:abstractNumId w:val="0"/></w:num>';
const item = (content: string): string =>
  `<w:p><w:pPr><w:numPr><w:ilvl w:val="0"/><w:numId w:val="1"/></w:numPr></w:pPr>${content}</w:p>`;

// The number is how many letters are struck out before Enter. With all of `ab` gone the item
// leaves the list and no line is added. With `c` left over, or an equation that was not touched,
// Enter makes a second item.
test.each([
  ['<w:r><w:t>ab</w:t></w:r>', 2, [false]],
  ['<w:r><w:t>abc</w:t></w:r>', 2, [true, true]],
  ['<m:oMath><m:r><m:t>ab</m:t></m:r></m:oMath>', 0, [true, true]],
])('Enter leaves a list where all of the item "%s" has been struck out', (content, length, left) => {
  const isListed = (document: CDocument): boolean[] =>
    paragraphs(document).map((one) => one.GetNumPr()?.IsValid() === true);
  const document = openDocument(item(content), '', undefined, { numbering: list });
  document.TrackRevisions = true;
  // A length of 0 skips the removal, so the equation stays as it is.
  if (length) {
    select(document, [0, 0], [0, length]);
    document.Remove(1);
  }
  document.AddNewParagraph();
  expect(isListed(document)).toEqual(left);
  // Rejecting has to bring back the one listed paragraph, whether Enter had taken it out of the
  // list or split it.
  document.RejectRevisionChanges(undefined, true);
  expect(isListed(document)).toEqual([true]);
});
