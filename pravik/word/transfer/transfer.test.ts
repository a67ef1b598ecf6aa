/*
 * Copying, cutting and pasting are checked from the selection to the finished document. Text given
 * to documentOf marks the selection with brackets, the cursor with ^ and the parts between
 * paragraphs with a slash. A case selects, takes the content, then removes or deselects it, and
 * inserts it at a place; the order matters, since taking reads the current selection and the
 * cursor helpers read the current cursor. The result is read back as short strings of texts,
 * labels, lists or bookmarks. Changes that go through edit come with a function that reads their
 * result.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest';
import { documentOf, edit, paragraphs, runsOf, useHistory } from '../../../tests/editing.ts';
import { useFontPack } from '../../../tests/fontPack.ts';
import { openDocument, p, run, table } from '../../../tests/openedDocument.ts';
import { anchored, inline, put, shape } from '../../../tests/wordDrawings.ts';
import { historydescription_Document_BackSpaceButton } from '../../common/base/codes/historyDescriptions.ts';
import { c_oKweMultiLevelNumbering } from '../../common/base/codes/numberingFormats.ts';
import { para_Bookmark, para_InstrText, para_RevisionMove } from '../../common/base/codes/paraItems.ts';
import { align_Center, c_oKweRevisionsMove, reviewtype_Remove } from '../../common/base/codes/textFormatting.ts';
import { g_oTableId } from '../../common/base/globals.ts';
import { ReviewInfo } from '../../common/formatting/ReviewInfo.ts';
import { ExecuteNoHistory } from '../../common/history/ExecuteNoHistory.ts';
import { fCreateSignatureShape } from '../../common/shapes/create/createSignatureShape.ts';
import { CCommentData } from '../annotations/CCommentData.ts';
import { CParagraphBookmark } from '../annotations/CParagraphBookmark.ts';
import { ParagraphPermStart } from '../annotations/permissionMarks.ts';
import { CBlockLevelSdt } from '../controls/CBlockLevelSdt.ts';
import type { CDocument } from '../document/CDocument.ts';
import { placeOfChar } from '../fields/fieldUpdate.ts';
import { fldchartype_Begin, fldchartype_End, fldchartype_Separate, ParaFieldChar } from '../fields/ParaFieldChar.ts';
import { ParaMath } from '../math/ParaMath.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import { CParaRevisionMove } from '../review/moveMarks.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import { CTable } from '../table/CTable.ts';
import { CSelectedContent } from './CSelectedContent.ts';
import { CSelectedElement } from './CSelectedElement.ts';

beforeAll(useFontPack);
beforeEach(useHistory);

/**
 * A block that is no paragraph reads as “#”, so “x/#//y” is x, a table, an empty paragraph and y.
 */
const texts = (document: CDocument): string =>
  document.Content.map((element) =>
    element.IsParagraph() ? paragraphs(document)[element.Index]!.GetText({ ParaSeparator: '' }) : '#',
  ).join('/');

const take = (source: CDocument): CSelectedContent => source.GetSelectedContent();

/**
 * CurPos.ContentPos counts the blocks of the body, so this place is right only while the cursor
 * stands in a paragraph of the body itself.
 */
const cursorOf = (document: CDocument) => {
  const paragraph = paragraphs(document)[document.CurPos.ContentPos]!;
  return { Paragraph: paragraph, ContentPos: paragraph.Get_ParaContentPos() };
};

/**
 * Asking for the current paragraph also finds one within a table or a control, where the index of
 * a block in the body would not be enough.
 */
const cursorIn = (document: CDocument) => {
  const Paragraph = document.GetCurrentParagraph(true)!;
  return { Paragraph, ContentPos: Paragraph.Get_ParaContentPos() };
};

// A paragraph that is selected without its end runs on into the target: “b/c” in “x^y” gives
// “xb/cy”. One that is selected with its end brings the break along, so “ab/” gives “xab/y”. The
// last value is what has to be selected after the paste, which is just what came in.
test.each([
  ['a[bc]d', 'x^y', 'xbcy', 'bc'],
  ['a[b/c]d', 'x^y', 'xb/cy', 'b/c'],
  ['[ab/]cd', 'x^y', 'xab/y', 'ab/'],
  ['a[b/cd/e]f', '^', 'b/cd/e', 'b/cd/e'],
])('%s goes into %s', (source, target, expected, selected) => {
  const document = documentOf(target);
  const copied = take(documentOf(source));
  const place = cursorOf(document);
  expect(copied.CanInsert(place)).toBe(true);
  copied.Insert(place);
  expect([texts(document), document.GetSelectedText(false, { ParaSeparator: '/' })]).toEqual([expected, selected]);
  // The first document already holds the pasted text, so the same paste through edit needs a new
  // target and newly taken content.
  const other = documentOf(target);
  expect(
    edit(
      () => take(documentOf(source)).Insert(cursorOf(other)),
      () => texts(other),
    ),
  ).toBe(expected);
});

// Pasting “b/c” leaves two paragraphs: b, and c with the rest of the target. Beside “xy” the
// drawing moves on to the second one with its text; without text it stays in the first.
test.each([
  ['', [1, 0]],
  ['xy', [0, 1]],
])('a drawing beside "%s" stays with that when lines are pasted before it', (text, expected) => {
  const document = documentOf(`^${text}`);
  const [paragraph] = paragraphs(document);
  put(paragraph!, anchored(shape('rect', 20, 10), 5, 5));
  paragraph!.MoveCursorToStartPos(false);
  take(documentOf('a[b/c]d')).Insert(cursorOf(document));
  expect(paragraphs(document).map((one) => one.GetAllDrawingObjects().length)).toEqual(expected);
});

test('an item that comes among those of another list counts with them, unless it brings other text', () => {
  const document = documentOf('a/b/c/d/e');
  const [first, second] = [document.Numbering.CreateNum(), document.Numbering.CreateNum()];
  for (const list of [first, second]) list.CreateDefault(c_oKweMultiLevelNumbering.Numbered);
  for (const [index, list] of [first, first, second, second].entries())
    paragraphs(document)[index]!.SetNumPr(list.Id, 0);
  // The place is an index into the paragraphs as they are at the time of the call, so the second
  // call has to count the item that the first one added.
  const copy = (from: number, to: number, place: number): void => {
    document.SelectRange(from, to);
    const copied = take(document);
    document.RemoveSelection();
    const Paragraph = paragraphs(document)[place]!;
    copied.Insert({ Paragraph, ContentPos: Paragraph.Get_StartPos() });
  };
  // Items of the first list give 1 and those of the second 2. A 0 stands for no list as well as
  // for a list that is neither of them.
  const lists = (): number[] =>
    paragraphs(document).map(({ Pr }) => [first.Id, second.Id].indexOf(Pr.NumPr?.NumId ?? '') + 1);
  // “b” of the first list comes before “d”, among items of the second, and takes that list: 1, 1,
  // 2, 2, 0 becomes 1, 1, 2, 2, 2, 0.
  edit(() => copy(1, 1, 3), lists);
  expect(lists()).toEqual([1, 1, 2, 2, 2, 0]);
  // Paragraphs 4 and 5 are now “d” of the second list and “e” of none. As plain text comes with
  // it, “d” does not join the first list between “a” and “b”.
  copy(4, 5, 1);
  // Its own list begins further down, and would have other numbers there.
  expect(lists()).toEqual([1, 0, 0, 1, 2, 2, 2, 0]);
  // This tells the two meanings of 0 apart: the pasted “d” still has a number, but from a list
  // that is neither the first nor the second.
  expect(paragraphs(document)[1]!.GetNumPr()?.IsValid()).toBe(true);
});

// “b”, or “a” and “b”, go back in right before “c”, which begins the second list. Taking the list
// of the neighbour behind them, as a copied item may do, would move them from the first list to
// the second.
test.each([
  ['its last item', 2],
  ['all of it', 1],
])('what is cut from a list and pasted back stays in it, though another list follows: %s', (_what, from) => {
  const document = documentOf('x/a/b/c/d');
  const [first, second] = [document.Numbering.CreateNum(), document.Numbering.CreateNum()];
  for (const list of [first, second]) list.CreateDefault(c_oKweMultiLevelNumbering.Numbered);
  for (const [index, list] of [first, first, second, second].entries())
    paragraphs(document)[index + 1]!.SetNumPr(list.Id, 0);
  const lists = (): (string | undefined)[] => paragraphs(document).map(({ Pr }) => Pr.NumPr?.NumId);
  // Ids are compared before and after, since both lists are made alike and their labels alone
  // could hide a change from one to the other.
  const before = lists();
  document.SelectRange(from, 2);
  const taken = take(document);
  document.removeTaken();
  taken.Insert(cursorOf(document));
  expect(lists()).toEqual(before);
});

const blockControl = `<w:sdt><w:sdtPr/><w:sdtContent>${p('control')}</w:sdtContent></w:sdt>`;
/**
 * Tables begin with “T:” and controls with “C:”, and the paragraphs in them are joined by a space.
 * So “C:control control” is one control with two lines, not two controls.
 */
const outline = (document: CDocument): string =>
  document.Content.map((element) => {
    const sign = element.IsParagraph() ? '' : element.IsTable() ? 'T:' : 'C:';
    return sign + element.GetText({ ParaSeparator: ' ', TableCellSeparator: '', TableRowSeparator: '' })!.trim();
  }).join('/');

// Once the lines are gone, the nearest text is that of the control or table behind them. They have
// to come back before it as blocks of the body and not inside it, so the outline must be the same
// as before the cut.
test.each([
  ['a control', p('a') + p('b') + blockControl, 0, 1],
  ['a control, with a table', p('a') + table(p('t')) + blockControl, 0, 1],
  ['a table', p('a') + p('b') + table(p('t')), 1, 1],
  ['a table, behind another one', table(p('s')) + p('b') + table(p('t')), 1, 1],
])('lines that are cut right before %s come back there, as often as they are pasted', (_what, body, from, to) => {
  const document = openDocument(body + p('end'));
  const before = outline(document);
  const cut = (): CSelectedContent => {
    document.SelectRange(from, to);
    // Taking a selection does not tell a cut from a copy, so the flag is set by hand. The content
    // has to be taken first, as removeTaken leaves nothing to collect.
    const taken = Object.assign(take(document), { IsCut: true });
    document.removeTaken();
    return taken;
  };
  edit(
    () => cut().Insert(cursorIn(document)),
    () => outline(document),
  );
  expect(outline(document)).toBe(before);
});

// Block 1 is the control as a whole, so its only line is taken together with it. Pasted back into
// the same control, the line must come alone: a nested control would make the list of controls
// longer than the one read at the start.
test.each([
  ['cut', 'a/C:control/end'],
  ['copied', 'a/C:control control/end'],
])('the only line of a control that is %s and pasted there brings no control into it', (how, expected) => {
  const document = openDocument(p('a') + blockControl + p('end'));
  const controls = document.GetAllContentControls();
  const paste = (): void => {
    document.SelectRange(1, 1);
    const taken = Object.assign(take(document), { IsCut: how === 'cut' });
    // A cut empties the control but leaves it standing, so there is still a paragraph in it to
    // paste into.
    if (how === 'cut') controls[0]!.ClearContentControlExt();
    const Paragraph = (controls[0] as CBlockLevelSdt).Content.GetLastParagraph()!;
    document.RemoveSelection();
    taken.Insert({ Paragraph, ContentPos: Paragraph.Get_StartPos() });
  };
  edit(paste, () => outline(document));
  expect([outline(document), document.GetAllContentControls()]).toEqual([expected, controls]);
});

// Lines cut before a table come back before it only as long as nothing happens in between. As soon
// as somebody moves the cursor or types in the first cell, that cell is the place that was chosen,
// and the lines go there.
test.each<[string, (document: CDocument) => void]>([
  ['puts the cursor there', (document) => void document.MoveCursorToStartOfLine()],
  [
    'has written there',
    (document) => {
      document.EnterText('x');
      // The letter is removed again, so the text is the same as right after the cut. Only the fact
      // that somebody wrote there can make the difference.
      document.edit(historydescription_Document_BackSpaceButton, () => document.Remove(-1));
    },
  ],
])('lines that were cut before a table go into its first cell where somebody %s', (_what, act) => {
  const document = openDocument(p('a') + table(p('t')) + p('end'));
  document.SelectRange(0, 0);
  const taken = Object.assign(take(document), { IsCut: true });
  document.removeTaken();
  const content = taken.again();
  act(document);
  content.Insert(cursorIn(document));
  // “a” is now the first line of the cell and “t” the second, which the outline joins to “a t”.
  expect(outline(document)).toBe('T:a t/end');
});

// “c” begins the second list, and it is the one that is cut and pasted at the very top. There it
// is number 1 of its own, “a” and “b” above the gap stay 1 and 2, and “d” and “e” begin at 1 again
// although the item that began their list is gone.
test('items cut from a list that begins anew leave it and the list above which they are pasted their numbers', () => {
  const document = documentOf('x/a/b/y/c/d/e');
  const first = document.Numbering.CreateNum();
  first.CreateDefault(c_oKweMultiLevelNumbering.Numbered);
  const second = first.CreateRestarted(0, 1)!;
  for (const [index, list] of [null, first, first, null, second, second, second].entries())
    if (list) paragraphs(document)[index]!.SetNumPr(list.Id, 0);
  const [top] = paragraphs(document);
  document.SelectRange(4, 4);
  const taken = Object.assign(take(document), { IsCut: true });
  document.removeTaken();
  taken.Insert({ Paragraph: top!, ContentPos: top!.Get_StartPos() });
  // Labels are read from each paragraph after the paste and its text without them, so a wrong
  // number cannot hide in the text.
  const labels = paragraphs(document).map(
    (one) => one.GetNumberingText() + one.GetText({ ParaSeparator: '', Numbering: false }),
  );
  expect(labels).toEqual(['1.c', 'x', '1.a', '2.b', 'y', '1.d', '2.e']);
});

// One control takes blocks and the other, with w:text, nothing but plain text, so the paste can go
// two ways. On both the temporary control has to vanish with its prompt: if it stayed, the first
// block would read “#” instead of “ab”.
test.each(['', '<w:text/>'])('a prompt that goes with the first text takes what is pasted into it: %s', (kind) => {
  const control = `<w:sdt><w:sdtPr><w:temporary/><w:showingPlcHdr/>${kind}</w:sdtPr><w:sdtContent>${p('prompt')}</w:sdtContent></w:sdt>`;
  const document = openDocument(control + p('x'));
  const Paragraph = document.GetAllParagraphs({ All: true })[0]!;
  take(documentOf('[ab]')).Insert({ Paragraph, ContentPos: Paragraph.Get_StartPos() });
  expect(texts(document)).toBe('ab/x');
});

// The field begins in the first line and ends in the second, whose end sign goes when that line is
// removed. Only “b” is centred, and it must not take the look of the line before it, neither after
// the cut, with two lines left, nor after the paste, with three.
test('the line behind a field keeps its look when the one goes that the field ends in, also when that comes back', () => {
  const sign = (type: string): string => `<w:r><w:fldChar w:fldCharType="${type}"/></w:r>`;
  const start = `<w:p>${sign('begin')}<w:r><w:instrText>TOC</w:instrText></w:r>${sign('separate')}<w:r><w:t>a</w:t></w:r></w:p>`;
  const end = `<w:p>${sign('end')}<w:r><w:br w:type="page"/></w:r></w:p>`;
  const document = openDocument(start + end + p('b', '<w:jc w:val="center"/>'));
  const looks = (): (number | undefined)[] => paragraphs(document).map(({ Pr }) => Pr.Jc);
  document.SelectRange(1, 1);
  const taken = take(document);
  document.removeTaken();
  expect(looks()).toEqual([undefined, align_Center]);
  taken.Insert(cursorOf(document));
  expect(looks()).toEqual([undefined, undefined, align_Center]);
});

// Under tracking Remove only marks “x” as removed, so the line still begins with it when the table
// comes in. Accepting then takes it away. If the struck text had been put on a line of its own
// before or behind the table, an empty line would be left, as in “#//y”.
test('a table goes in before a line whose start is struck out, and leaves no line of its own there', () => {
  const target = documentOf('[x]y');
  const copied = new CSelectedContent();
  copied.Add(new CSelectedElement(openDocument(table(p('t'))).Content[0]!, true));
  copied.EndCollect(target);
  target.TrackRevisions = true;
  target.Remove(1);
  copied.Insert(cursorOf(target));
  target.AcceptRevisionChanges(undefined, true);
  expect(texts(target)).toBe('#/y');
});

// In an empty paragraph “ab” begins the line and stays centred, while “cd” runs on into the
// target's paragraph and takes its alignment: centred, then undefined. Behind “x” the text “ab”
// joins a line that has begun, so neither line is centred.
test('paragraphs keep their formatting where they begin a paragraph; text takes that around it', () => {
  const source = documentOf('[ab/cd]');
  for (const paragraph of paragraphs(source)) paragraph.SetParagraphAlign(align_Center);
  const [empty, beside, full] = [documentOf('^'), documentOf('^'), documentOf('x^')];
  // A floating drawing is no text, so this paragraph has to be treated like the empty one.
  put(paragraphs(beside)[0]!, anchored(shape('rect', 20, 10), 5, 5));
  for (const target of [empty, beside]) {
    take(source).Insert(cursorOf(target));
    expect(paragraphs(target).map(({ Pr }) => Pr.Jc)).toEqual([align_Center, undefined]);
  }
  take(source).Insert(cursorOf(full));
  expect(paragraphs(full).map(({ Pr }) => Pr.Jc)).toEqual([undefined, undefined]);
});

test('a copy of text that was moved is no part of the move', () => {
  const document = documentOf('[ab]/c^');
  const [first, last] = paragraphs(document) as [Paragraph, Paragraph];
  // Added at 0, the first mark pushes the run to index 1. The second one then goes to 2, so that
  // the two enclose the run.
  first.AddToContent(0, new CParaRevisionMove(true, true, 'move'));
  first.AddToContent(2, new CParaRevisionMove(false, true, 'move'));
  const info = new ReviewInfo();
  info.SetMove(c_oKweRevisionsMove.MoveFrom);
  (first.Content[1] as ParaRun).SetReviewTypeWithInfo(reviewtype_Remove, info);
  first.SelectAll(1);
  const copied = new CSelectedContent();
  first.GetSelectedContent(copied);
  copied.Insert({ Paragraph: last, ContentPos: last.Get_EndPos(false) });
  const copies = paragraphs(document)
    .slice(1)
    .flatMap(({ Content }) => Content);
  expect(copies.filter(({ Type }) => Type === para_RevisionMove)).toEqual([]);
  // The copy stays struck out, as removed text should, but its information must no longer say that
  // it was moved away: the mark of a move without its other end would mean nothing.
  const removed = copies.filter((item): item is ParaRun => item.IsRun() && item.GetReviewType() === reviewtype_Remove);
  expect(removed.map((run) => run.GetReviewInfo()?.GetMoveType())).toEqual([c_oKweRevisionsMove.NoMove]);
});

// Each of the two marks of a bookmark gives its name once, so a complete one reads “here,here”.
// While the first paragraph still has it, a copy must come without, as the name would stand twice.
// Once that paragraph is removed, the pasted text brings it along.
test.each([false, true])(
  'a bookmark stays when its text is copied, and goes along when that is moved (a mere place: %s)',
  (isPlace) => {
    const document = documentOf('[ab]/c^');
    const names = (): string[] =>
      paragraphs(document).map((paragraph) =>
        paragraph.Content.flatMap((item) =>
          item.Type === para_Bookmark ? (item as CParagraphBookmark).BookmarkName : [],
        ).join(),
      );
    const [first, last] = paragraphs(document) as [Paragraph, Paragraph];
    // An end of 0 puts both marks at the same place, with no text between them.
    first.addBookmarkAround('1', 'here', isPlace ? 0 : first.Content.length - 1);
    first.SelectAll(1);
    const copied = new CSelectedContent();
    first.GetSelectedContent(copied);
    copied.Insert({ Paragraph: last, ContentPos: last.Get_EndPos(false) });
    expect(names()).toEqual(['here,here', '', '']);
    // The content is taken once more, and before the paragraph is removed. What it brings depends
    // on whether the bookmark is still in the document when it is inserted, not when it was taken.
    const moved = new CSelectedContent();
    first.SelectAll(1);
    first.GetSelectedContent(moved);
    document.RemoveFromContent(0, 1);
    moved.Insert({ Paragraph: last, ContentPos: last.Get_EndPos(false) });
    expect(names().filter(Boolean)).toEqual(['here,here']);
  },
);

// Both documents have a bookmark of the same name, so the one that comes in gets a new name, and
// the code of the reference has to follow it. That holds even where both clauses say “rent”: equal
// text does not make them the same clause.
test.each([
  ['own', '_Ref1', /^_Ref\d{2,}$/],
  ['rent', '_Ref1', /^_Ref\d{2,}$/],
  ['rent', 'Total', /^Total_2$/],
])('references come in with the clause that they lead to, though “%s” is called %s, too', (own, known, renewed) => {
  const withClause = (text: string, id: string): CDocument => {
    const made = documentOf(text);
    const [clause] = paragraphs(made);
    clause!.addBookmarkAround(id, known, clause!.Content.length - 1);
    return made;
  };
  const document = withClause(`${own}/x^y`, '1');
  // Its number is the one of the bookmark that comes into it.
  const [first, second] = paragraphs(document);
  // This bookmark runs from the start of the first paragraph to the end of the second and has the
  // number 2, as has the one in the source. If marks were paired by number alone after the paste,
  // its start could find the wrong end.
  first!.AddToContent(0, new CParagraphBookmark(true, '2', 'whole'));
  second!.AddToContent(second!.Content.length - 1, new CParagraphBookmark(false, '2', 'whole'));
  const source = withClause('[rent/see ]', '2');
  const last = paragraphs(source)[1]!;
  const run = last.createRun();
  run.AddInstrText(`REF ${known} \\r`);
  // Written after the code, but at index 0, the begin sign comes before it; the end sign goes
  // behind all of it.
  run.AddToContent(0, new ParaFieldChar(fldchartype_Begin));
  run.AddToContent(run.Content.length, new ParaFieldChar(fldchartype_End));
  last.AddToContent(last.Content.length - 1, run);
  source.SelectAll();
  Object.assign(take(source), { IsForeign: true }).Insert(cursorOf(document));
  const codes: string[] = [];
  for (const paragraph of paragraphs(document))
    paragraph.CheckRunContent(({ Content }) => {
      const letters = Content.filter(({ Type }) => Type === para_InstrText).map((one) => one.GetCodePoint());
      if (letters.length) codes.push(String.fromCodePoint(...letters));
      return false;
    });
  // Without a match the name is empty, and the comparison below fails on it instead of an
  // exception here.
  const name = /^REF (\w+) \\r$/.exec(codes.join())?.[1] ?? '';
  const target = (one: string) =>
    document.BookmarksManager.GetBookmarkByName(one)?.[0].GetParagraph()?.GetText({ ParaSeparator: '' });
  document.updateBookmarks();
  // The old name still leads to the clause of the target. The new one leads to “xrent”, as the
  // pasted “rent” runs on behind the “x” at the cursor.
  expect([name, target(known), target(name)]).toEqual([expect.stringMatching(renewed), own, 'xrent']);
  const { BookmarksManager: manager } = document;
  // The bookmark around everything still has both of its own ends, with the pasted lines between
  // them.
  expect(manager.GetBookmarkText(manager.GetBookmarkByName('whole')!)).toBe(`${own}\nxrent\nsee \ny`);
});

// Two steps down select “one” with its end, from the start of its line to the start of “two”. No
// other paragraph may have a mark afterwards, so neither an end left behind in “two” nor a second
// bookmark passes.
test('a paragraph that is cut out as a whole takes its bookmark along', () => {
  const document = documentOf('x/[one/]two');
  paragraphs(document)[1]!.AddBookmarkForTOC();
  document.MoveCursorToStartOfDocument();
  document.MoveCursorDown();
  document.MoveCursorDown(true);
  const copied = take(document);
  document.onTarget('Remove', 1, true);
  document.MoveCursorToStartOfDocument();
  copied.Insert(cursorOf(document));
  const marked = paragraphs(document).filter(({ Content }) => Content.some(({ Type }) => Type === para_Bookmark));
  expect(marked.map((paragraph) => paragraph.GetText({ ParaSeparator: '' }))).toEqual(['one']);
});

test('under tracking what comes in is new, and a table takes the place of an empty paragraph', () => {
  const document = documentOf('x^y');
  document.TrackRevisions = true;
  take(documentOf('a[bc]d')).Insert(cursorOf(document));
  // The plus sign stands before a run that counts as added, so only the pasted part is new and the
  // text around it is not.
  expect(runsOf(paragraphs(document)[0]!)).toBe('x|+bc|y');
  for (const isTracked of [false, true]) {
    const other = documentOf('x/^/y');
    other.TrackRevisions = isTracked;
    const tables = new CSelectedContent();
    tables.Add(new CSelectedElement(new CTable(null, other, true, 1, 1, [50]), true));
    tables.EndCollect(other);
    tables.Select = false;
    tables.Insert(cursorOf(other));
    // The table comes before the empty paragraph, which stays behind it. The result is the same
    // with tracking and without, and no further empty line may appear.
    expect(texts(other)).toBe('x/#//y');
  }
});

// “a/b/” is selected with the end of its last line, which would leave an empty line behind “b”. At
// the end of a cell that line is dropped. Under tracking the paragraph that was there has to stay,
// as rejecting needs it to give back the old cell.
test.each([
  ['', false, 'a/b'],
  ['x', false, 'xa/b'],
  ['', true, 'a/b/'],
])(
  'whole lines at the end of a cell with “%s” leave an empty one for tracked changes only (%s)',
  (before, isTracked, expected) => {
    const document = openDocument(table(p(before)) + p(''));
    document.TrackRevisions = isTracked;
    const cell = (): Paragraph[] => (document.Content[0] as CTable).GetAllParagraphs({ All: true }) as Paragraph[];
    const read = (): string =>
      cell()
        .map((line) => line.GetText().trim())
        .join('/');
    const [Paragraph] = cell();
    const copied = take(documentOf('[a/b/]'));
    expect(edit(() => copied.Insert({ Paragraph: Paragraph!, ContentPos: Paragraph!.Get_EndPos(false) }), read)).toBe(
      expected,
    );
    // Rejecting leaves the cell as it was before the paste. Without tracking nothing is rejected,
    // and the lines stay.
    if (isTracked) document.RejectAllRevisionChanges(false);
    expect(read()).toBe(isTracked ? before : expected);
  },
);

// At distance 0 the table comes before the marked paragraph, and the bookmark still covers only
// “x”. At distance 1 the lines come in right behind “x” and before the end of the bookmark, which
// now covers them too: “xa”, then “b”.
test('a bookmark stays on its text when a table comes before it, and lines at the end of its cell', () => {
  const [start, end] = ['Start w:name="sum"', 'End'].map((mark) => `<w:bookmark${mark} w:id="1"/>`);
  const marked = `<w:p>${start}${run('x')}${end}</w:p>`;
  const inserted = (document: CDocument, copied: CSelectedContent, distance: number): string | null => {
    const Paragraph = document.Content[0]!.FindParagraph(() => true) as Paragraph;
    const read = (): string | null => {
      // Bookmarks are collected anew before each reading, since the paste has moved or added the
      // paragraphs that hold the marks.
      document.updateBookmarks();
      const bookmark = document.GetBookmarksManager().GetBookmarkByName('sum');
      return bookmark && document.GetBookmarksManager().GetBookmarkText(bookmark);
    };
    return edit(() => copied.Insert({ Paragraph, ContentPos: Paragraph.placeAtDistance(distance) }), read);
  };
  const other = openDocument(table(p('t')) + p(''));
  other.SelectRange(0, 0);
  expect(inserted(openDocument(marked + p('')), take(other), 0)).toBe('x');
  expect(inserted(openDocument(table(marked) + p('')), take(documentOf('[a/b/]')), 1)).toBe('xa\nb');
});

// w:sz counts half points: the pasted empty line with 16 has size 8, while the one in the cell
// with 80 has 40. Size 8 at the end shows that the last line looks like the pasted one and not
// like the one that stood in the cell.
test('an empty line at the end of whole lines in a cell keeps its own look', () => {
  const line = (size: number): string => `<w:p><w:pPr><w:rPr><w:sz w:val="${size}"/></w:rPr></w:pPr></w:p>`;
  const source = openDocument(p('a') + line(16) + p(''));
  source.SelectRange(0, 1);
  const document = openDocument(table(line(80)) + p(''));
  const cell = (): Paragraph[] => document.Content[0]!.GetAllParagraphs({ All: true }) as Paragraph[];
  take(source).Insert({ Paragraph: cell()[0]!, ContentPos: cell()[0]!.Get_EndPos(false) });
  expect(cell().at(-1)!.GetParaEndRun()!.Pr.FontSize).toBe(8);
});

// The permission begins right at the start of “x”, where the table goes in. Each of the three
// lines has to lie in one range, the empty one above the table as well, so the range begins before
// the table and reaches over it to “x”.
test('a table that comes to the start of text which some people may edit is a part of that', () => {
  const document = openDocument(
    `<w:p><w:permStart w:id="1" w:edGrp="everyone"/>${run('x')}<w:permEnd w:id="1"/></w:p>`,
  );
  const other = openDocument(table(p('t')) + p(''));
  other.SelectRange(0, 0);
  const [Paragraph] = paragraphs(document);
  take(other).Insert({ Paragraph: Paragraph!, ContentPos: Paragraph!.placeAtDistance(0) });
  document.RecalculateAllAtOnce(true);
  const lines = document.GetAllParagraphs({ All: true }) as Paragraph[];
  const ranges = lines.map((one) => [one.GetText().trim(), one.GetPermRangesByPos(one.placeAtDistance(0)).length]);
  expect(ranges).toEqual([
    ['', 1],
    ['t', 1],
    ['x', 1],
  ]);
});

// Only “bc” has the comment, yet all paragraphs are copied. The copy must quote “bc” alone and not
// all that came with it, and it needs another durable id than the 7 of the first, since it is a
// comment of its own.
test('a comment that comes with whole paragraphs is on their text, and another one', () => {
  const document = documentOf('a/[bc]/d/^');
  document.AddComment(Object.assign(new CCommentData(), { m_nDurableId: 7 }));
  document.SelectAll();
  const copied = document.GetSelectedContent();
  document.RemoveSelection();
  const last = paragraphs(document).at(-1)!;
  document.edit(0, () => copied.Insert({ Paragraph: last, ContentPos: last.Get_ParaContentPos() }));
  const comments = document.Comments.m_arrComments;
  expect(comments.map((comment) => comment.GetQuoteText())).toEqual(['bc', 'bc']);
  expect(comments[1]!.GetData().m_nDurableId).not.toBe(7);
});

// The copy keeps who has to sign, but not the id of the line. With one id for both, a signature
// could not tell the two lines apart.
test('a copied line for a signature asks for one of its own', () => {
  const document = documentOf('a/^');
  const [first, second] = paragraphs(document);
  put(first!, inline(fCreateSignatureShape({ signer: 'Ann' }, true, 60, 30)));
  document.SelectAll();
  const copied = document.GetSelectedContent();
  document.RemoveSelection();
  copied.Insert({ Paragraph: second!, ContentPos: second!.Get_ParaContentPos() });
  const lines = document.GetAllDrawingObjects([]).map((drawing) => drawing.signedShape()!.signatureLine!);
  expect(lines.map(({ signer }) => signer)).toEqual(['Ann', 'Ann']);
  expect(lines[0]!.id).not.toBe(lines[1]!.id);
});

// The comment is on “bc” in “abcd”. Distances 0 to 2 take “ab” and cut it apart, so the count
// stays 1. Distances 0 to 4 take all of it and make 2. From 1 to 3 the selection is just “bc”,
// with the marks at its very edges, and still the comment comes along: 3.
test('a comment on copied text is copied; of one that was cut apart nothing comes', () => {
  const document = documentOf('a[bc]d/^');
  const [first, second] = paragraphs(document);
  document.AddComment(new CCommentData());
  const select = (from: number, to: number): void => {
    document.RemoveSelection();
    // The position that is read below starts from the block that the document holds as current, so
    // that has to be the first paragraph again after each paste into the second.
    document.CurPos.ContentPos = 0;
    first!.Set_ParaContentPos(first!.placeAtDistance(from));
    const start = document.GetContentPosition();
    first!.Set_ParaContentPos(first!.placeAtDistance(to));
    document.SetSelectionByContentPositions(start, document.GetContentPosition());
  };
  const insert = (): number => {
    const copied = document.GetSelectedContent();
    document.RemoveSelection();
    second!.MoveCursorToEndPos();
    copied.Insert({ Paragraph: second!, ContentPos: second!.Get_ParaContentPos() });
    return document.GetAllComments().length;
  };
  select(0, 2);
  expect(insert()).toBe(1);
  select(0, 4);
  expect(insert()).toBe(2);
  expect(second!.GetText({ ParaSeparator: '' })).toBe('ababcd');
  // Its marks stand where the selection begins and ends.
  select(1, 3);
  expect(insert()).toBe(3);
});

// Content that was made outside of the history need not be copied: a paragraph of plain text can
// be registered and used as it is. What counts is that each part, from the table down to the
// paragraph, is known by its id afterwards.
test('a new table goes in itself and becomes known with all that is in it', () => {
  const document = documentOf('a^');
  const table = ExecuteNoHistory(
    () => {
      const made = new CTable(null, document, true, 1, 2, [20, 20]);
      (made.Content[0]!.Content[1]!.Content.Content[0] as Paragraph).AddText('text');
      return made;
    },
    null,
    [],
  );
  // The paragraph is held from before the paste, to show that this very object is in the table
  // afterwards and no copy of it.
  const [paragraph] = table.Content[0]!.Content[1]!.Content.Content;
  const selected = new CSelectedContent();
  selected.Add(new CSelectedElement(table, true));
  selected.IsNew = true;
  edit(
    () => selected.Insert(cursorOf(document)),
    () => document.Content.map((element) => element.GetText()),
  );
  const inserted = document.Content[1] as CTable;
  const cells = inserted.Content[0]!.Content;
  expect(cells[1]!.Content.Content[0]).toBe(paragraph);
  // Found under its id, each part has to be the same object that the document holds: an unknown
  // one could not be named by later changes.
  for (const known of [inserted, ...inserted.Content, ...cells, ...cells.map(({ Content }) => Content), paragraph!])
    expect(g_oTableId.Get_ById(known.Id)).toBe(known);
});

// The field has no end sign and the permission no end, so the selection holds half of each. Copied
// alone, a begin sign would open a field that nothing closes. So the code is left out, the shown
// “12” stays as text, and everything in the copy is a run.
test('of fields and permissions that a selection cuts apart, the text is copied', () => {
  const document = documentOf('ab^');
  const first = paragraphs(document)[0]!;
  const run = first.createRun();
  run.AddToContent(0, new ParaFieldChar(fldchartype_Begin));
  run.AddInstrText(' PAGE ');
  run.AddToContent(run.Content.length, new ParaFieldChar(fldchartype_Separate));
  run.AddText('12');
  first.AddToContent(0, run);
  first.AddToContent(0, ParagraphPermStart.fromObject({ id: '7' }));
  first.SelectAll(1);
  const copied = new CSelectedContent();
  first.GetSelectedContent(copied);
  copied.EndCollect(document);
  const [{ Element: copy }] = copied.Elements as [CSelectedElement];
  expect([copy.GetText({ ParaSeparator: '' }), (copy as Paragraph).Content.every((item) => item.IsRun())]).toEqual([
    '12ab',
    true,
  ]);
});

// With the field behind “abc ” the line reads “abc 12”. The selection runs backwards from the end
// of the field to before “c” and then grows by one letter, to “bc 12”, which goes between the two
// x. A REF stays a field with its code; of a SEQ only the “12” comes, so no code follows the text.
test.each([
  ['REF here', ['xbc 12x', 'REF here']],
  ['SEQ Figure', ['xbc 12x']],
])('%s and text before it go elsewhere', (code, expected) => {
  const document = documentOf('abc /xx');
  const [first, second] = paragraphs(document);
  const run = first!.createRun();
  run.AddToContent(0, new ParaFieldChar(fldchartype_Begin));
  run.AddInstrText(code);
  run.AddToContent(run.Content.length, new ParaFieldChar(fldchartype_Separate));
  run.AddText('12');
  run.AddToContent(run.Content.length, new ParaFieldChar(fldchartype_End));
  first!.AddToContent(1, run);
  document.RecalculateAllAtOnce(true);
  document.selectElements(0, 0);
  first!.selectRange(placeOfChar(first!.GetAllFields()[0]!.EndChar, false)!.path, first!.placeAtDistance(2));
  // Its result is not used. Taking content must leave the selection as it is, with its start still
  // the end that moves.
  take(document);
  // The selection goes on growing at its start.
  document.MoveCursorLeft(true);
  const content = take(document);
  document.RemoveSelection();
  content.Insert({ Paragraph: second!, ContentPos: second!.placeAtDistance(1) });
  document.RecalculateAllAtOnce(true);
  const codes = second!.GetAllFields().map((one) => one.GetInstructionLine());
  expect([second!.GetText({ ParaSeparator: '' }), ...codes]).toEqual(expected);
});

// “a”, the 3 that the field shows for 1+2 and the “b” of the control run together behind “x”. The
// empty second paragraph comes from the end of the paragraph, which SelectAll takes too.
test('the text of a diagram takes what fields and controls show, and neither of them', () => {
  const source = documentOf('a^');
  source.AddComplexField(' =1+2 ');
  source.SetContentControlText('b', source.addControl('text'));
  source.SelectAll();
  const document = documentOf('x^');
  const [paragraph] = paragraphs(document);
  // Text of a diagram is recognised by this flag, which is set by hand instead of building a
  // diagram.
  paragraph!.bFromDocument = false;
  take(source).Insert(cursorOf(document));
  const others = paragraphs(document).flatMap((one) => [...one.GetAllFields(), ...one.GetAllContentControls()]);
  expect([texts(document), others]).toEqual(['xa3b/', []]);
});

// One step back from the end of “one” selects the “e”, which comes as a bare paragraph. With
// everything selected, the second of three elements is no paragraph but the control itself.
test('a part of the text in a control goes elsewhere without the control, all of it with that', () => {
  const document = documentOf('a/b');
  const control = new CBlockLevelSdt(document);
  document.AddToContent(1, control);
  const own = control.Content.Content[0] as Paragraph;
  own.MoveCursorToStartPos(false);
  own.Document_SetThisElementCurrent(false);
  document.EnterText('one');
  document.MoveCursorLeft(true);
  const part = take(document);
  expect(part.Elements.map(({ Element }) => Element.GetText().trim())).toEqual(['e']);
  expect(part.Elements[0]!.Element.IsParagraph()).toBe(true);
  document.SelectAll();
  expect(take(document).Elements.map(({ Element }) => Element.IsParagraph())).toEqual([true, false, true]);
});

// Without tracking, removed things are still taken: both lines, “c” and the row with “d”. With
// tracking they stay behind, and as the end of the line “x” is removed too, “x” and “b” become one
// line, “xb”. The same is asked of the table and of the control.
test('what tracked changes have removed is not taken along, in tables and controls neither', () => {
  // Word's markup keeps removed text in w:delText, so the tags of the run are exchanged.
  const removed = (text: string): string =>
    `<w:del w:id="1" w:author="A">${run(text).replaceAll('w:t>', 'w:delText>')}</w:del>`;
  const joined = `<w:p><w:pPr><w:rPr><w:del w:id="3" w:author="A"/></w:rPr></w:pPr>${run('x')}</w:p>`;
  const struck = `${joined}<w:p>${run('b')}${removed('c')}</w:p>`;
  const cell = (content: string): string => `<w:tc><w:tcPr/>${content}</w:tc>`;
  const rows = `<w:tr>${cell(struck)}</w:tr><w:tr><w:trPr><w:del w:id="2" w:author="A"/></w:trPr>${cell(p('d'))}</w:tr>`;
  const grid = '<w:tblPr/><w:tblGrid><w:gridCol w:w="2000"/></w:tblGrid>';
  const control = `<w:sdt><w:sdtPr/><w:sdtContent>${struck}</w:sdtContent></w:sdt>`;
  const document = openDocument(`${p('a')}<w:tbl>${grid}${rows}</w:tbl>${control}${p('e')}`);
  const taken = (): string => {
    document.SelectAll();
    // Removed text is asked for as well; otherwise “c” and “d” would be missing from the string
    // even if they had been taken.
    return take(document)
      .Elements.map(({ Element }) => Element.GetText({ WithRemoved: true }).trim().replace(/\s+/g, '/'))
      .join(' ');
  };
  expect(taken()).toBe('a x/bc/d x/bc e');
  document.SetGlobalTrackRevisions(true);
  expect(taken()).toBe('a xb xb e');
  const [first] = document.Content as Paragraph[];
  // Tracking is off while the line is written, so that “.” and “f” are ordinary text and only the
  // end of the first paragraph counts as removed. Taken with tracking, the two lines join to
  // “a.f”.
  document.SetGlobalTrackRevisions(false);
  first!.MoveCursorToEndPos();
  first!.Document_SetThisElementCurrent(false);
  document.EnterText('.');
  document.AddNewParagraph();
  document.EnterText('f');
  first!.GetParaEndRun()!.SetReviewType(reviewtype_Remove);
  document.SetGlobalTrackRevisions(true);
  expect(taken()).toBe('a.f xb xb e');
});

// Alone, a drawing 400 wide is brought down to the width of the column or cell that it comes into,
// although “xy” stands there already. Together with text it keeps its 400.
test.each([
  ['alone', '', p('xy'), true],
  ['with text', 'text', p('xy'), false],
  ['alone into a cell', '', `${table(p('xy')).replaceAll('5000', '2000')}${p('')}`, true],
])('a drawing that comes %s gets no larger than its column, whatever stands there', (_what, text, place, isFitted) => {
  const document = openDocument(`<w:p>${run(text)}</w:p>${place}`);
  const [source, target] = document.GetAllParagraphs();
  const drawing = inline(shape('rect', 400, 100));
  drawing.takeDocument(document);
  source!.AddToContent(0, source!.createRun());
  put(source!, drawing);
  // X and XLimit of the target are set when the pages are laid out, so this has to come before the
  // paste that fits the drawing and before the comparison with them.
  document.Recalculate();
  source!.SelectAll();
  const copied = new CSelectedContent();
  source!.GetSelectedContent(copied);
  copied.EndCollect(document);
  copied.Insert({ Paragraph: target!, ContentPos: target!.Get_ParaContentPos() });
  expect(target!.GetAllDrawingObjects()[0]!.Extent.W).toBeCloseTo(isFitted ? target!.XLimit - target!.X : 400);
});

// Places are counted in steps of the cursor from the start, and the parts of the equation take
// steps of their own. So 3 is just at the start of the equation, 8 at its end and 10 behind the
// “c”. A selection that only touches the equation must bring no empty one along; one from 0 to 8
// brings it whole.
test.each([
  ['up to the start of an equation', 0, 3, ['ab']],
  ['from the end of an equation on', 8, 10, ['c']],
  ['with a whole equation', 0, 8, ['ab', 'x/y']],
])('text is copied %s', (_name, from, to, expected) => {
  const part = (name: string, text: string): string => `<m:${name}><m:r><m:t>${text}</m:t></m:r></m:${name}>`;
  const fraction = `<m:oMath><m:f>${part('num', 'x')}${part('den', 'y')}</m:f></m:oMath>`;
  const document = openDocument(`<w:p>${run('ab')}${fraction}${run('cd')}</w:p>`);
  const [start, end] = [from, to].map((steps) => {
    // The second place is counted from the start too, so the cursor has to go back there first.
    document.MoveCursorToStartPos();
    for (let step = 0; step < steps; step++) document.MoveCursorRight();
    return document.GetContentPosition();
  });
  document.SetSelectionByContentPositions(start!, end!);
  const copied = document.GetSelectedContent().Elements[0]!.Element as Paragraph;
  // The last item is the run that ends the paragraph and is left out. An equation is read through
  // its root, as it is no run.
  const texts = copied.Content.slice(0, -1).map((item) =>
    item instanceof ParaMath ? item.Root.GetTextOfElement().GetText() : (item as ParaRun).GetText(),
  );
  expect(texts).toEqual(expected);
});
