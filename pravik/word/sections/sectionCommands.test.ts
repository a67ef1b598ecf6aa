/*
 * Runs the commands for sections, page breaks, columns and hyphenation on small documents and
 * checks the outcome, mostly together with undo, redo or tracked changes. A test builds or opens a
 * document, gives it a fresh history, places the cursor or a selection and calls a command. Most
 * then compare a short picture of the document: its elements, where sections end and how they
 * begin. The history and the editor are global, so a test has to set them for its own document and
 * they are cleared again afterwards.
 */
import { afterEach, beforeAll, expect, test } from 'vitest';
import { useFontPack } from '../../../tests/fontPack.ts';
import { openDocument, run, section } from '../../../tests/openedDocument.ts';
import { table } from '../../../tests/tables.ts';
import { doc, p } from '../../../tests/wordDocument.ts';
import {
  c_oKweLineNumberRestartType,
  c_oKweSectionApplyType,
  c_oKweSectionBreakType,
} from '../../common/base/codes/binary/documentProperties.ts';
import { border_Single } from '../../common/base/codes/borders.ts';
import { c_oKweError } from '../../common/base/codes/editorNotices.ts';
import { historydescription_Document_BackSpaceButton } from '../../common/base/codes/historyDescriptions.ts';
import { setEditor, setHistory } from '../../common/base/globals.ts';
import { CDocumentBorder } from '../../common/formatting/CDocumentBorder.ts';
import { CHistory } from '../../common/history/CHistory.ts';
import type { kwe_docs_api } from '../api/kwe_docs_api.ts';
import { pageSetupApi } from '../api/pages/pageSetupApi.ts';
import type { CDocument } from '../document/CDocument.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import { CTable } from '../table/CTable.ts';
import { CDocumentSectionProps } from './CDocumentSectionProps.ts';
import { SectionLnNumType } from './pageRecords.ts';

beforeAll(useFontPack);
// The history belongs to the document of one test and must not record for the next.
afterEach(() => setHistory(null));

const { Continuous, EvenPage, NextPage } = c_oKweSectionBreakType;

/**
 * Gives a text with one paragraph per argument, on pages of 100 by 100. The history is created
 * last, so that the text and its first layout are not steps in it, and the first undo takes back
 * what the test did.
 */
function start(...texts: string[]): CDocument {
  const document = doc([100, 100], ...texts.map((text) => p(text)));
  document.RecalculateAllAtOnce(true);
  setHistory(new CHistory(document));
  return document;
}

/** Each element with a bar where a section ends, and the ways in which the sections begin. */
const partsOf = (document: CDocument): [string[], number[]] => [
  document.Content.map((element) => {
    // The last section is held by the document and not by a paragraph, so it has no bar: the list
    // of types is one longer than the number of section ends. `['one|', 'two']` goes with two
    // types.
    const isEnd = element.IsParagraph() && element.GetAllSectPrParagraphs().length > 0;
    // Trimming drops the sign for the end of a paragraph, but also spaces of the text, so ' two'
    // shows as 'two'. An empty paragraph that ends a section is a lone bar.
    return `${element.IsTable() ? '#' : element.GetText().trim()}${isEnd ? '|' : ''}`;
  }),
  document.SectionsInfo.Elements.map(({ SectPr }) => SectPr.Get_Type()),
];

/**
 * Puts the cursor `distance` steps behind the start of an element. The selection goes first, so
 * that the commands act on the cursor; an index without an element throws.
 */
function putCursor(document: CDocument, index: number, distance = 0): void {
  document.RemoveSelection();
  document.Content[index]!.MoveCursorToStartPos(false);
  document.Set_CurrentElement(index);
  for (let step = 0; step < distance; step++) document.MoveCursorRight();
}

// Each row holds the first and last selected paragraph, then the expected parts, types and indexes
// of sections with two columns. Paragraphs 1 to 2 need an end before and one behind them, hence
// three sections; a selection that touches the start or the end of the text needs one, and the
// whole text none.
test.each([
  ['the middle', 1, 2, ['one|', 'two', 'three|', 'four'], [NextPage, Continuous, Continuous], [1]],
  ['the start', 0, 0, ['one|', 'two', 'three', 'four'], [NextPage, Continuous], [0]],
  ['the end', 2, 3, ['one', 'two|', 'three', 'four'], [NextPage, Continuous], [1]],
  ['all', 0, 3, ['one', 'two', 'three', 'four'], [NextPage], [0]],
])('columns for %s of a text leave what stands around it', (_name, first, last, texts, types, changed) => {
  const document = start('one', 'two', 'three', 'four');
  // The command runs on a plain object with the methods of `pageSetupApi` and just the two fields
  // given here, with no real editor around it.
  const api = Object.assign({ logicDocument: document, WordControl: {} }, pageSetupApi) as unknown as kwe_docs_api;
  // Set apart from Continuous, so that the check can tell the start that the first section keeps
  // from those that the command makes.
  document.SectPr.Set_Type(NextPage);
  document.selectElements(first, last);
  const selected = document.GetSelectedText(false);
  api.change_Columns(2);
  // `flatMap` drops the empty lists, so what is left are the indexes of the sections with two
  // columns.
  const columns = (): number[] =>
    document.SectionsInfo.Elements.flatMap(({ SectPr }, index) => (SectPr.GetColumnCount() === 2 ? index : []));
  expect([partsOf(document), columns(), document.GetSelectedText(false)]).toEqual([[texts, types], changed, selected]);
  // The same selection means the same section again.
  api.change_Columns(1);
  // Going back to one column does not join the sections again: texts and types are as before, only
  // the columns are gone.
  expect([partsOf(document), columns()]).toEqual([[texts, types], []]);
  // One undo for each of the two commands. The section ends went in with the first, so they leave
  // with it.
  document.Document_Undo();
  document.Document_Undo();
  expect([partsOf(document), columns()]).toEqual([[['one', 'two', 'three', 'four'], [NextPage]], []]);
});

test.each([
  [1, 1],
  [1, 2],
])('columns for paragraphs %i to %i are theirs while changes are tracked, too', (first, last) => {
  const document = start('one', 'two', 'three', 'four');
  document.SetLocalTrackRevisions(true);
  document.selectElements(first, last);
  const selected = document.GetSelectedText(false);
  // Hides the imported `section` helper within this test. Both selections begin at the second
  // paragraph, so 'one' becomes section 0 and the selected text section 1, whichever paragraph
  // ends it.
  const [section] = document.partSelection();
  expect([document.SectionsInfo.Find(section), document.GetSelectedText(false)]).toEqual([1, selected]);
});

test('the end of a section before a table goes with the key that removes what follows', () => {
  const document = doc([100, 100], p('one'), table([30], [['two']]), p('three'));
  document.RecalculateAllAtOnce(true);
  setHistory(new CHistory(document));
  putCursor(document, 1);
  document.AddSectionBreak(Continuous);
  // Three steps to the right lead behind the last letter of 'one', just before the section end
  // that the break has put there.
  putCursor(document, 0, 3);
  // A count of 1 removes forwards and -1 backwards.
  document.runAction(0, () => document.Remove(1));
  expect(partsOf(document)).toEqual([['one', '#', 'three'], [NextPage]]);
});

test('a section that was tracked and is taken out by the same person leaves no tracked change', () => {
  const document = start('one', 'two');
  document.SetLocalTrackRevisions(true);
  putCursor(document, 1);
  document.AddSectionBreak(Continuous);
  document.runAction(0, () => document.Remove(-1));
  // The break was itself a tracked insertion by the same person, so removing it cancels it. A
  // `PrChange` left behind would show as a change to review although the document is as it was.
  expect([partsOf(document), document.SectPr.PrChange]).toEqual([[['one', 'two'], [NextPage]], null]);
});

test.each([
  [100, []],
  [50, [c_oKweError.ID.OtherPaper]],
])('who removes the end of a section before one that is %s wide hears of other paper', (width, expected) => {
  const document = start('one', 'two');
  putCursor(document, 1);
  document.AddSectionBreak(NextPage);
  // Changes the last section alone; the one before it keeps its width of 100. With 100 the two
  // agree and nothing is reported, with 50 they differ.
  document.SectPr.SetPageSize(width, 100);
  const told: unknown[] = [];
  // Stands in for the editor and notes the ids of errors; the `&&` passes over events of other
  // names.
  setEditor({ sendEvent: (name: string, id: unknown) => name === 'kwe_onError' && told.push(id) } as never);
  document.edit(historydescription_Document_BackSpaceButton, () => document.Remove(-1));
  // Cleared before the check, since a failing `expect` would end the test and leave this editor to
  // the next one.
  setEditor(null);
  expect([document.SectionsInfo.GetSectionsCount(), told]).toEqual([1, expected]);
});

test('a section begins at the cursor, in one step', () => {
  const document = start('one', 'two', 'three');
  // Both settings are made while there is a single section. The break then has to leave them with
  // the text before it, while the new section gets its own start and a numbering that runs on.
  document.SectPr.SetPageNumStart(5);
  document.SectPr.Set_Type(EvenPage);
  // Two steps into 'two', so the break parts it into 'tw' and 'o'.
  putCursor(document, 1, 2);
  expect(document.AddSectionBreak(NextPage)).toBe(true);
  expect(partsOf(document)).toEqual([
    ['one', 'tw|', 'o', 'three'],
    [EvenPage, NextPage],
  ]);
  const starts = document.SectionsInfo.Elements.map(({ SectPr }) => SectPr.GetPageNumStart());
  // The value -1 means that numbers run on. Had the new section copied the 5, its pages would
  // count from 5 again.
  expect(starts).toEqual([5, -1]);
  // At the start of a paragraph, the one before ends the section: nothing empty comes between.
  putCursor(document, 3);
  // The cursor is at the start of 'three', so the existing paragraph 'o' can take the section end.
  document.AddSectionBreak(Continuous);
  expect(partsOf(document)).toEqual([
    ['one', 'tw|', 'o|', 'three'],
    [EvenPage, NextPage, Continuous],
  ]);
  // Two undos for two breaks: each break is one step, although it parts a paragraph and changes
  // two sections.
  document.Document_Undo();
  document.Document_Undo();
  expect(partsOf(document)).toEqual([['one', 'two', 'three'], [EvenPage]]);
  document.Document_Redo();
  expect(partsOf(document)).toEqual([
    ['one', 'tw|', 'o', 'three'],
    [EvenPage, NextPage],
  ]);
});

test.each([
  ['its end', (document: CDocument) => document.Remove(-1, true)],
  [
    'the paragraph that ends it',
    (document: CDocument) => {
      // Selects 'two', the paragraph that carries the section end, where the other case removes
      // backwards from the start of 'three'.
      document.selectElements(1, 1);
      document.Remove(1, true);
    },
  ],
])('where somebody removes %s, the text before begins and is numbered as it was', (_what, remove) => {
  const document = start('one', 'two', 'three');
  document.SectPr.SetPageNumStart(5);
  document.SectPr.Set_Type(EvenPage);
  putCursor(document, 2);
  document.AddSectionBreak(Continuous);
  putCursor(document, 2);
  remove(document);
  const { SectPr, SectionsInfo } = document;
  // What remains is the document's own section, which the break had made Continuous. It has to
  // take over EvenPage and 5 from the section whose end is gone, or the start of the text would
  // change.
  expect([SectionsInfo.Elements.length, SectPr.Get_Type(), SectPr.GetPageNumStart()]).toEqual([1, EvenPage, 5]);
});

test.each([
  ['all of it', 1, 2, NextPage],
  ['its last words', 2, 2, Continuous],
])(
  'where a section loses %s with its end, what follows begins as it did, and what is left of it, too',
  (_what, from, to, expected) => {
    // The two breaks give three sections: 'one', then 'two' and 'three' (Continuous), then 'four'
    // and 'five' (NextPage). Removing paragraphs 1 to 2 empties the middle one, so the last keeps
    // NextPage. Removing only paragraph 2 leaves 'two', which now runs on into 'four', and the
    // joined section begins as 'two' did.
    const document = start('one', 'two', 'three', 'four', 'five');
    putCursor(document, 1);
    document.AddSectionBreak(Continuous);
    putCursor(document, 3);
    document.AddSectionBreak(NextPage);
    document.selectElements(from, to);
    document.removeAtCursor(1, false);
    expect(partsOf(document)[1]).toEqual([NextPage, expected]);
    // A single undo has to bring back the paragraphs, the section end and the types together.
    document.Document_Undo();
    expect(partsOf(document)).toEqual([
      ['one|', 'two', 'three|', 'four', 'five'],
      [NextPage, Continuous, NextPage],
    ]);
  },
);

test.each([
  [false, ['text', 'end']],
  [true, ['text', 'end']],
  // What stood behind the cover goes with it.
  [false, ['end']],
  [true, ['end']],
])('the text behind a cover that is page 0 begins as it did without it (tracked %s, left %s)', (isTracked, left) => {
  const document = start('cover', 'its end', 'text', 'end');
  // The cover counts as page 0, so the text behind it is on page 1 without a start of its own.
  document.SectPr.SetPageNumStart(0);
  document.SectPr.Set_Type(Continuous);
  putCursor(document, 2);
  document.AddSectionBreak(NextPage);
  document.SetLocalTrackRevisions(isTracked);
  // With two paragraphs left, this selects 0 to 1, the cover and its end. With one left it selects
  // 0 to 2, so that the first paragraph of the next section goes as well.
  document.selectElements(0, 3 - left.length);
  document.Remove(1, true);
  document.AcceptAllRevisionChanges(true);
  // Taking over the start of the cover would make the text page 0 and Continuous. It must have
  // NextPage, and a start of 1 that is now written down.
  expect([partsOf(document), document.SectPr.GetPageNumStart()]).toEqual([[left, [NextPage]], 1]);
});

test.each([
  ['a text', p('two')],
  ['a table', table([30], [['two']])],
])('a section that begins before %s while changes are tracked leaves nothing once it is rejected', (_what, second) => {
  const document = doc([100, 100], p('one'), second, p('three'));
  document.RecalculateAllAtOnce(true);
  setHistory(new CHistory(document));
  const before = partsOf(document);
  document.SetLocalTrackRevisions(true);
  putCursor(document, 1);
  document.AddSectionBreak(Continuous);
  // Alters the section that the tracked break has just made. Rejecting the break has to drop this,
  // too: a 5 at the end would mean that the number had moved on to the section that stays.
  document.edit(0, () => document.SectionsInfo.GetSectPrByIndex(0)!.SetPageNumStart(5));
  document.RejectAllRevisionChanges(true);
  expect([partsOf(document), document.SectPr.GetPageNumStart()]).toEqual([before, -1]);
});

test('text behind a section that another program has added begins on a new page once that is rejected', () => {
  // An insertion mark in the properties of a paragraph's end says that this end, and the section
  // end with it, is tracked as added.
  const added = '<w:rPr><w:ins w:id="1" w:author="A" w:date="2026-01-01T00:00:00Z"/></w:rPr>';
  const end = (more = ''): string => `<w:p><w:pPr>${more}${section()}</w:pPr></w:p>`;
  const last = section('<w:type w:val="continuous"/>');
  // Three sections, of which the second ends in the tracked paragraph and the last is continuous.
  // After the rejection two are left, and the second must begin on a new page instead of keeping
  // the continuous start of the last.
  const document = openDocument(`${end()}<w:p/>${end(added)}<w:p/>`, '', last);
  setHistory(new CHistory(document));
  document.RejectAllRevisionChanges(true);
  expect(partsOf(document)[1]).toEqual([NextPage, NextPage]);
});

test.each([
  ['the text before it ends it', p('two'), ['one|', 'two', 'three']],
  ['a table can end none', table([30], [['two']]), ['one|', '#', 'three']],
])('once a section that was tracked is accepted, it leaves no empty line: %s', (_what, second, parts) => {
  const document = doc([100, 100], p('one'), second, p('three'));
  document.RecalculateAllAtOnce(true);
  setHistory(new CHistory(document));
  document.SetLocalTrackRevisions(true);
  putCursor(document, 1);
  document.AddSectionBreak(Continuous);
  document.AcceptAllRevisionChanges(true);
  // In both cases 'one' carries the section end, though the cursor was at the start of the element
  // behind it.
  expect(partsOf(document)[0]).toEqual(parts);
  document.Document_Undo();
  // With the acceptance undone there are four elements again: the three of the text and the
  // paragraph that held the tracked end.
  expect(partsOf(document)[0]).toHaveLength(4);
});

test.each([
  ['section', (document: CDocument) => document.AddSectionBreak(NextPage)],
  ['page', (document: CDocument) => document.addPageBreak()],
  ['column', (document: CDocument) => document.addColumnBreak()],
])('where a new %s begins with a numbered text, all numbers stay as they were', (kind, add) => {
  const numbering = `<w:abstractNum w:abstractNumId="0"><w:lvl w:ilvl="0"><w:start w:val="1"/><w:numFmt w:val="decimal"/><w:lvlText w:val="%1."/></w:lvl></w:abstractNum><w:num w:numId="1"><w:abstractNumId w:val="0"/></w:num>`;
  const item = (text: string): string =>
    `<w:p><w:pPr><w:numPr><w:ilvl w:val="0"/><w:numId w:val="1"/></w:numPr></w:pPr>${run(text)}</w:p>`;
  const document = openDocument(item('one') + item('two'), '', undefined, { numbering });
  setHistory(new CHistory(document));
  // Gives the texts of the paragraphs that have a valid number. The cast holds because this
  // document has no tables.
  const numbered = (): string[] =>
    document.Content.filter((element) => (element as Paragraph).GetNumPr()?.IsValid()).map((one) =>
      one.GetText().trim(),
    );
  const before = numbered();
  putCursor(document, 0);
  add(document);
  // One paragraph has come in, and it must not be in the list: with a number of its own it would
  // turn 1 and 2 into 2 and 3.
  expect([document.Content.length, numbered()]).toEqual([3, before]);
  document.RecalculateAllAtOnce(true);
  // How far below the start of the second page the numbered text stands. A column break leads
  // there as well, because the section has only one column.
  const top = (document.Content[1] as Paragraph).Pages[0]!.Y - document.Pages[1]!.Y;
  // In files of older programs, the end of a paragraph goes to the next page, too.
  if (kind !== 'page') expect(top).toBeLessThan(1);
  document.Document_Undo();
  expect([document.Content.length, numbered()]).toEqual([2, before]);
});

test('what follows the end of a page is a paragraph of its own, which keeps the look that was chosen for it', () => {
  const styles = `<w:style w:type="paragraph" w:styleId="H"><w:name w:val="heading 1"/><w:next w:val="B"/></w:style><w:style w:type="paragraph" w:styleId="B"><w:name w:val="B"/></w:style>`;
  const document = openDocument(
    `<w:p>${run('one')}</w:p><w:p><w:pPr><w:pStyle w:val="H"/></w:pPr></w:p>`,
    '',
    undefined,
    { styles },
  );
  setHistory(new CHistory(document));
  const texts = (): string[] => document.Content.map((element) => element.GetText().trim());
  const styleOf = (index: number): unknown => (document.Content[index] as Paragraph).GetParagraphStyle();
  // The heading style names `B` as the style that follows it. The check further down makes sure
  // that a page break does not switch to it, as the cursor is in a heading that is still empty.
  const style = styleOf(1);
  putCursor(document, 1);
  document.addPageBreak();
  // The cursor has moved on to the new paragraph, index 2, where typing is to continue.
  expect([texts(), document.GetCurrentParagraph()!.Index]).toEqual([['one', '', ''], 2]);
  expect(styleOf(2)).toBe(style);
  putCursor(document, 0, 1);
  document.addPageBreak();
  expect(texts()).toEqual(['o', 'ne', '', '']);
  document.RecalculateAllAtOnce(true);
  // Two page breaks make three pages; the empty paragraphs add none.
  expect(document.Pages.length).toBe(3);
  document.Document_Undo();
  document.Document_Undo();
  expect(texts()).toEqual(['one', '']);
});

test('a page ends before a link and within it', () => {
  const document = openDocument(`<w:p><w:hyperlink w:anchor="x">${run('one')}</w:hyperlink></w:p>`);
  setHistory(new CHistory(document));
  const texts = (): string[] => document.Content.map((element) => element.GetText().trim());
  putCursor(document, 0);
  document.addPageBreak();
  // The link moves down whole, and an empty paragraph before it holds the page break.
  expect(texts()).toEqual(['', 'one']);
  // One step into the link, which is now in the second paragraph, so both halves of it must
  // survive: 'o' and 'ne'.
  putCursor(document, 1, 1);
  document.addPageBreak();
  expect(texts()).toEqual(['', 'o', 'ne']);
});

test('a control in the text is not parted: the section begins behind it', () => {
  const control = `<w:sdt><w:sdtPr><w:text/></w:sdtPr><w:sdtContent>${run('one')}</w:sdtContent></w:sdt>`;
  const document = openDocument(`<w:p>${control}${run(' two')}</w:p>`);
  setHistory(new CHistory(document));
  // Two steps end inside 'one', in the middle of the control. The section end may not go there, so
  // it follows the control, and ' two' begins the next section.
  putCursor(document, 0, 2);
  document.AddSectionBreak(NextPage);
  expect(partsOf(document)[0]).toEqual(['one|', 'two']);
});

test('a table is parted between its rows', () => {
  const document = start('one', 'two');
  // A table of three rows and one column, 50 wide, between the two paragraphs.
  document.Internal_Content_Add(1, new CTable(null, document, true, 3, 1, [50]));
  const table = document.Content[1] as CTable;
  // Puts the cursor into the only cell of the second row.
  table.Content[1]!.Content[0]!.Content.SetThisElementCurrent(false);
  document.AddSectionBreak(NextPage);
  // A table cannot carry a section end, so an empty paragraph comes between the two parts to hold
  // it.
  expect(partsOf(document)[0]).toEqual(['one', '#', '|', '#', 'two']);
  // The row with the cursor goes to the second part: one row stays above and two follow.
  expect([1, 3].map((index) => (document.Content[index] as CTable).Content.length)).toEqual([1, 2]);
});

test('commands change the section with the cursor, or those that are asked for', () => {
  const document = start('one', 'two', 'three');
  // Each break falls at the start of a paragraph and adds none, so the indexes stay valid and
  // there are three sections of one paragraph each.
  for (const index of [1, 2]) {
    putCursor(document, index);
    document.AddSectionBreak(NextPage);
  }
  const read = <T>(get: (section: CDocument['SectPr']) => T): T[] =>
    document.SectionsInfo.Elements.map(({ SectPr }) => get(SectPr));
  putCursor(document, 1);
  const props = new CDocumentSectionProps();
  props.put_LeftMargin(20);
  props.put_MirrorMargins(true);
  document.Set_SectionProps(props);
  // The margin belongs to the section with the cursor, index 1, while mirrored margins hold for
  // the whole document. The next undo takes back both, so they were one step.
  expect([read((section) => section.GetPageMarginLeft()), document.IsMirrorMargins()]).toEqual([[0, 20, 0], true]);
  document.Document_Undo();
  expect([read((section) => section.GetPageMarginLeft()), document.IsMirrorMargins()]).toEqual([[0, 0, 0], false]);
  // From the section with the cursor to the last one; the first keeps its 0.
  document.Set_SectionProps(props, c_oKweSectionApplyType.ToEnd);
  expect(read((section) => section.GetPageMarginLeft())).toEqual([0, 20, 20]);
  document.Document_Undo();

  const numbers = new SectionLnNumType(undefined, undefined, undefined, c_oKweLineNumberRestartType.NewSection);
  document.SetLineNumbersProps(c_oKweSectionApplyType.ToEnd, numbers);
  // Gives false for a section without line numbers, else how often a number shows. `numbers` sets
  // only the restart, so the 1 is what an unset count comes to.
  expect(read((section) => section.HaveLineNumbers() && section.GetLineNumbersCountBy())).toEqual([false, 1, 1]);
  document.SetLineNumbersProps(c_oKweSectionApplyType.All, null);
  expect(read((section) => section.HaveLineNumbers())).toEqual([false, false, false]);
  // With a selection, `Current` means each section that it touches, here the first two.
  document.SelectRange(0, 1);
  document.SetLineNumbersProps(c_oKweSectionApplyType.Current, numbers);
  expect(read((section) => section.HaveLineNumbers())).toEqual([true, true, false]);
  document.RemoveSelection();
  document.SetLineNumbersProps(c_oKweSectionApplyType.All, null);
  // A selected line ends where the next one begins.
  document.MoveCursorToStartPos(false);
  document.MoveCursorByParagraph(false, true);
  document.SetLineNumbersProps(c_oKweSectionApplyType.Current, numbers);
  // The selection reaches to the start of the second paragraph, which is in the next section, yet
  // only the first section gets numbers: a section counts when some of its text is selected, not
  // when the selection merely ends at its start.
  expect([document.GetSelectedText(false), read((section) => section.HaveLineNumbers())]).toEqual([
    expect.stringMatching(/^\w+\s+$/),
    [true, false, false],
  ]);
  document.RemoveSelection();

  const line = (look: Partial<CDocumentBorder>): CDocumentBorder =>
    Object.assign(new CDocumentBorder(), { Value: border_Single }, look);
  // Only the last section has a `Kind` before the command runs.
  document.SectPr.Set_Borders_Top(line({ Kind: 2 }));
  // The settings name no `Kind`, so each section takes the new size and keeps the kind that it
  // had: undefined twice, then 2.
  document.SetPageBorders(c_oKweSectionApplyType.All, { Top: line({ Size: 1 }) });
  expect(read(({ Borders: { Top } }) => [Top.Size, Top.Kind])).toEqual([
    [1, undefined],
    [1, undefined],
    [1, 2],
  ]);
  // A `Kind` in the settings themselves wins over what the sections have.
  document.SetPageBorders(c_oKweSectionApplyType.All, { Top: line({ Size: 1 }), Kind: 3 });
  expect(read(({ Borders: { Top } }) => Top.Kind)).toEqual([3, 3, 3]);
});

test('all settings for hyphens change in one step, and none where nothing is new', () => {
  const document = start('one');
  const record = document.getAutoHyphenationSettings();
  // Neither this call nor the next brings a new value, so neither may add a step to the history.
  document.setAutoHyphenationSettings(record);
  document.setAutoHyphenation(false);
  const { Settings } = document;
  record.setAutoHyphenation(true);
  record.setHyphenationLimit(2);
  record.setHyphenateCaps(false);
  document.setAutoHyphenationSettings(record);
  expect(document.getAutoHyphenationSettings()).toEqual(record);
  document.Document_Undo();
  // One undo takes back all three settings, which shows that they were made in one step.
  expect([Settings.isAutoHyphenation(), Settings.getConsecutiveHyphenLimit(), Settings.isHyphenateCaps()]).toEqual([
    false,
    0,
    true,
  ]);
  // Finds nothing left to undo. Had one of the calls without a new value left a step, this would
  // take it back, the redo would bring back only that, and hyphenation would still be off.
  document.Document_Undo();
  document.Document_Redo();
  expect(Settings.isAutoHyphenation()).toBe(true);
});
