/*
 * Exercises the fields that point to other places in a document: tables of contents and of
 * figures, references to text, pages and captions, bookmarks, and the data fields of add-ins.
 * Documents come either from plain words through `start` or from WordprocessingML through
 * `openDocument`, then get a history of their own, are edited the way a user would, and are
 * compared as lines of text. The edits work at the current place of the document, so the cursor
 * has to be put there first, and in that order. The history is a global that is dropped after each
 * test, so a test that opens XML and wants to edit sets it itself.
 */
import { afterEach, beforeAll, expect, test, vi } from 'vitest';
import { useFontPack } from '../../../tests/fontPack.ts';
import { openDocument, run, table } from '../../../tests/openedDocument.ts';
import { doc, p } from '../../../tests/wordDocument.ts';
import { c_oKweSectionBreakType } from '../../common/base/codes/binary/documentProperties.ts';
import { historydescription_Document_UpdateFields } from '../../common/base/codes/historyDescriptions.ts';
import { c_oKweMultiLevelNumbering } from '../../common/base/codes/numberingFormats.ts';
import { para_Bookmark, para_Hyperlink } from '../../common/base/codes/paraItems.ts';
import { align_Center, c_oKweTabLeader, reviewtype_Remove, tab_Left } from '../../common/base/codes/textFormatting.ts';
import { History, setEditor, setHistory } from '../../common/base/globals.ts';
import { CParaTab, CParaTabs } from '../../common/formatting/paragraph/CParaTabs.ts';
import { CHistory } from '../../common/history/CHistory.ts';
import { CParagraphBookmark } from '../annotations/CParagraphBookmark.ts';
import type { CDocument } from '../document/CDocument.ts';
import { c_oKweDocumentRefenceToType } from '../fields/instructions/referenceInstructions.ts';
import { makeField } from '../fields/newField.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import { CStyles } from '../styles/CStyles.ts';
import { addNewDocumentStyles } from '../styles/newDocument.ts';
import { CTableOfContentsPr } from './CTableOfContentsPr.ts';

// Line breaks, widths and page numbers are measured with fonts, so the fonts have to be there
// before the first test lays anything out.
beforeAll(useFontPack);
afterEach(() => setHistory(null));

/** Words of paragraphs; those with a number before them are headings of that level. */
function start(...texts: string[]): CDocument {
  // A leading digit with its space is an instruction, not text: '1 One' becomes 'One', while
  // 'Table 1: prices' keeps its digit because that is not at the start. The page of 100 by 60 is
  // small on purpose of the numbers below, some of which count on its width or on a few more lines
  // filling it.
  const document = doc([100, 60], ...texts.map((text) => p(text.replace(/^\d /, ''))));
  document.Styles = new CStyles();
  addNewDocumentStyles(document.Styles, false);
  for (const [index, text] of texts.entries()) {
    // '2 Two' gives level 2, and the default headings are counted from 0, so it gets the style at
    // index 1. Texts without a digit give undefined and keep their style.
    const level = /^(\d) /.exec(text)?.[1];
    if (level)
      (document.Content[index] as Paragraph).SetPStyle(
        document.Styles.GetDefaultHeading(Number(level) - 1) ?? undefined,
      );
  }
  document.RecalculateAllAtOnce(true);
  // The history starts only now, when the paragraphs, styles and first layout are there, so no
  // undo in a test can go back behind this state.
  setHistory(new CHistory(document));
  return document;
}
/**
 * Takes in paragraphs inside tables and controls too, in document order. Tabs are kept as '\t' so
 * that an entry reads 'One\t1'. The trim removes the paragraph's end, and also spaces at either
 * edge: 'see ' comes out as 'see'.
 */
const lines = (document: CDocument): string[] =>
  document.GetAllParagraphs({ All: true }).map((paragraph) => paragraph.GetText({ TabSymbol: '\t' }).trim());
/**
 * 21 characters 40 times, 840 in all, so that one paragraph takes many lines and pushes what
 * follows to later pages.
 */
const long = 'words and more words '.repeat(40);

test('pages are counted once all of them are there', () => {
  const document = start(...Array.from({ length: 9 }, () => long));
  // Taken from the complete layout, before the count is reset below. The field is then asked for
  // after a layout that began anew and was given a single step, and it still has to tell this
  // number.
  const { length: count } = document.Pages;
  // As when the document was opened just now.
  document.FullRecalc.PagesCount = 0;
  document.RecalcInfo.Set_NeedRecalculateFromStart(true);
  document.private_Recalculate(null);
  document.step();
  expect(document.AddComplexField('NUMPAGES')!.GetFieldValueText()).toBe(String(count));
});

test('text can go on below a table of contents at the end', () => {
  const document = start('1 One', 'text');
  document.MoveCursorToEndPos();
  document.AddTableOfContents(new CTableOfContentsPr());
  // The two paragraphs come first, then the table of contents as a block that is no paragraph,
  // then one more paragraph. Without the last one there would be no place behind the table for the
  // cursor to go to.
  expect(document.Content.map((element) => element.IsParagraph())).toEqual([true, true, false, true]);
});

test('a table of contents lists the headings with their pages, follows them, and is undone', () => {
  const document = start('text', '1 One', long, '2 Two', long, '1 Three');
  document.MoveCursorToStartOfDocument();
  document.AddTableOfContents(new CTableOfContentsPr());
  const table = (): string[] => lines(document).slice(0, 4);
  // The three entries come before everything else, so each heading is found three places further
  // on: 'One' moves from 1 to 4, 'Two' from 3 to 6, 'Three' from 5 to 8. The last page of the
  // heading is the one that counts, and 1 is added because pages are numbered from 0 inside.
  const pageOf = (index: number): number => {
    const heading = document.GetAllParagraphs({ All: true })[index]!;
    return heading.GetAbsolutePage(heading.Pages.length - 1) + 1;
  };
  expect(table()).toEqual([`One\t${pageOf(4)}`, `Two\t${pageOf(6)}`, `Three\t${pageOf(8)}`, 'text']);
  // Makes sure that the numbers compared above are not all 1, which would hold without any
  // counting.
  expect(pageOf(8)).toBeGreaterThan(1);
  const heading = document.GetAllParagraphs({ All: true })[4]!;
  // Two steps are needed to put the cursor somewhere: the first sets the place inside the
  // paragraph, the second makes that paragraph the current one of the document. EnterText and the
  // commands that add fields go by both.
  heading.MoveCursorToEndPos(false);
  heading.Document_SetThisElementCurrent(false);
  document.EnterText(' more');
  document.UpdateTablesOfContents();
  expect(table()[0]).toMatch(/^One more\t/);
  const items = document.GetAllParagraphs({ All: true })[0]!.Content;
  expect(items.filter((item) => item.Type === para_Hyperlink)).toHaveLength(1);
  // Each undo takes back one action: first the update, which leaves ' more' in the heading but not
  // in the entry, then the typed words, then the table itself. After the third the document begins
  // with 'text' and 'One' again, and one redo brings the whole table back.
  document.Document_Undo();
  expect(table()[0]).toMatch(/^One\t/);
  document.Document_Undo();
  document.Document_Undo();
  expect(lines(document).slice(0, 2)).toEqual(['text', 'One']);
  document.Document_Redo();
  expect(table()[2]).toMatch(/^Three\t/);
});

test('page numbers follow the edge of the text, with what leads to them', () => {
  const document = start('text', '1 One');
  document.MoveCursorToStartOfDocument();
  document.AddTableOfContents(new CTableOfContentsPr());
  // Looked up anew on each call, because an update may put other paragraphs in the place of the
  // entries.
  const tab = (): CParaTab => (document.GetAllParagraphs({ All: true })[0] as Paragraph).Pr.Tabs!.Tabs[0]!;
  const edge = tab().Pos;
  tab().Leader = c_oKweTabLeader.Hyphen;
  document.SectPr!.SetPageSize(150, 60);
  // Whoever updates it may be on a narrower page.
  document.MoveCursorToEndPos();
  document.AddSectionBreak(c_oKweSectionBreakType.NextPage);
  // This narrows the last section, where the cursor now is, while the table stays in the first
  // one. That page has grown from 100 to 150 with the same margins, so the tab has to move by 50
  // whatever the width here. The hyphens set by hand must outlive the update.
  document.SectPr!.SetPageSize(80, 60);
  document.RecalculateAllAtOnce(true);
  document.UpdateTablesOfContents();
  expect(tab()).toMatchObject({ Pos: edge! + 50, Leader: c_oKweTabLeader.Hyphen });
});

test('entries of a table of contents run as their headings do', () => {
  const document = start('text', '1 מבוא', '1 One');
  document.Content[1]!.SetParagraphBidi(true);
  document.MoveCursorToStartOfDocument();
  document.AddTableOfContents(new CTableOfContentsPr());
  const entries = document.GetAllParagraphs({ All: true }).slice(0, 2);
  // The first three characters in stored order are enough to tell the entries apart. Each entry
  // takes the direction from its own heading, so both directions occur within one table.
  expect(entries.map((entry) => [entry.GetText().slice(0, 3), entry.isRtlDirection()])).toEqual([
    ['מבו', true],
    ['One', false],
  ]);
});

test('a table that begins behind a heading of its own, in the same paragraph, leaves it alone', () => {
  const document = start('Contents', '1 One', '1 Two');
  const [first] = document.GetAllParagraphs({ All: true });
  // The field starts behind the word 'Contents' in the same paragraph, so replacing the value of
  // the field must not take the whole paragraph with it.
  first!.MoveCursorToEndPos(false);
  first!.Document_SetThisElementCurrent(false);
  document.AddComplexField('TOC \\o "1-2"');
  const expected = ['Contents', 'One\t1', 'Two\t1', 'One', 'Two'];
  // The second round works on what the first has produced. An update that swallowed the title, or
  // left one more paragraph behind, would show here at the latest.
  for (let round = 0; round < 2; round++) {
    document.UpdateTablesOfContents();
    expect(lines(document)).toEqual(expected);
  }
});

// With \\b only what lies inside the bookmark is listed, so 'One' is missing. With \\f and no \\o
// the table asks for TC fields; there are none in this document, so the value 'old' stays and
// headings do not fill the gap.
test.each([
  ['TOC \\o "1-2" \\b part', ['Two\t1', 'One', 'Two']],
  ['TOC \\h \\f', ['old', 'One', 'Two']],
])('%s lists no other headings', (code, expected) => {
  const document = start('', '1 One', '1 Two');
  const [first, , second] = document.GetAllParagraphs({ All: true });
  second!.AddToContent(0, new CParagraphBookmark(true, '1', 'part'));
  // The end of the bookmark goes before the last item of the paragraph, which is the run with the
  // paragraph's end. The length is read after the start mark was added, so it already counts that
  // one.
  second!.AddToContent(second!.Content.length - 1, new CParagraphBookmark(false, '1'));
  const { run, field } = makeField(first!, code);
  first!.AddToContent(0, run);
  document.RecalculateAllAtOnce(true);
  field.replaceValue([field.valueRun('old')]);
  document.UpdateFields();
  expect(lines(document)).toEqual(expected);
  expect(field.GetInstruction()!.ToString().trim()).toBe(code);
});

test.each([
  ['TOC \\o "1-2" \\f', ['One\t1', 'Named here\t1', 'Without page', 'Two\t2']],
  ['TOC \\f \\l 2-3', ['Without page']],
  ['TOC \\f x', ['Of another list\t1']],
  ['TOC \\t "Heading 1,1"', ['One\t1', 'Two\t1']],
])('%s lists what it asks for', (code, expected) => {
  const document = start('', '1 One', 'text', '1 Two');
  const [first, , text] = document.GetAllParagraphs({ All: true });
  // Three TC fields that differ in what the tables ask for. The first has neither list nor level
  // and is found by a plain \\f. The second belongs to list C at level 2 and wants no page number.
  // The third belongs to list X and is found by '\\f x', so neither the letter of the list nor the
  // name of the field depends on case.
  const names = [' TC "Named here" ', ' TC "Without page" \\f C \\l 2 \\n ', 'tc "Of another list" \\f X'];
  for (const name of names) text!.AddToContent(text!.Content.length - 1, makeField(text!, name).run);
  first!.AddToContent(0, makeField(first!, code).run);
  document.RecalculateAllAtOnce(true);
  // The second round shows that the result is stable. The entries themselves take room: the four
  // of the first case push 'Two' to page 2, whereas the two of the last case leave it on page 1,
  // so the numbers must be those after the table has its final size.
  for (let round = 0; round < 2; round++) {
    document.UpdateFields();
    expect(lines(document)).toEqual([...expected, 'One', 'text', 'Two']);
  }
});

test('a reference follows its caption when a new one comes before that; the table of figures needs one update', () => {
  const document = start('', 'see ', 'Figure ', 'Figure ');
  const [table, reference, first, second] = document.GetAllParagraphs({ All: true }) as Paragraph[];
  const addNumber = (caption: Paragraph): void => {
    caption.MoveCursorToEndPos(false);
    caption.Document_SetThisElementCurrent(false);
    document.AddComplexField('SEQ Figure');
  };
  // The later caption gets its number first and is 'Figure 1' when the reference and the table are
  // made. Numbering the earlier caption afterwards turns it into 'Figure 2'.
  addNumber(second!);
  reference!.MoveCursorToEndPos(false);
  reference!.Document_SetThisElementCurrent(false);
  document.AddRefToCaption('Figure', second!, c_oKweDocumentRefenceToType.OnlyLabelAndNumber);
  table!.Document_SetThisElementCurrent(false);
  document.AddComplexField('TOC \\c Figure');
  addNumber(first!);
  // The reference has followed at once, without an update. The table still has its one entry from
  // before, and gets the second with the update below.
  expect(lines(document)).toEqual(['Figure 1\t1', 'see Figure 2', 'Figure 1', 'Figure 2']);
  document.UpdateFields();
  expect(lines(document)).toEqual(['Figure 1\t1', 'Figure 2\t1', 'see Figure 2', 'Figure 1', 'Figure 2']);
});

test('a table tells the pages behind another one that has grown after it', () => {
  const document = start('', '', '1 One', ...Array.from({ length: 12 }, () => 'Figure '));
  const [contents, figures, , ...captions] = document.GetAllParagraphs({ All: true }) as Paragraph[];
  const add = (paragraph: Paragraph, code: string): void => {
    document.RemoveSelection();
    paragraph.MoveCursorToEndPos(false);
    paragraph.Document_SetThisElementCurrent(false);
    document.AddComplexField(code);
  };
  // Both tables are made while no caption has a number, so the table of figures is empty at first.
  // The update gives it twelve lines, which move the heading 'One' down behind it. The table above
  // was made first, yet has to tell the page where the heading ends up.
  add(contents!, 'TOC \\u');
  add(figures!, 'TOC \\c Figure');
  for (const caption of captions) add(caption, 'SEQ Figure');
  // The spy lets the real layout run and only counts the calls. Clearing it before each update
  // gives either command a count of its own.
  const layout = vi.spyOn(document, 'RecalculateAllAtOnce');
  for (const update of [() => document.UpdateFields(), () => document.UpdateTablesOfContents()]) {
    layout.mockClear();
    update();
    // A long document takes its time for each. The page numbers move nothing.
    expect(layout.mock.calls.length).toBeLessThan(2);
    // The paragraph is searched for by its exact text with its end, 'One\\r\\n', which the entry
    // cannot match because a tab and a number follow its word.
    expect(lines(document)[0]).toBe(
      `One\t${document.Content.find((one) => one.GetText() === 'One\r\n')!.GetAbsolutePage(0) + 1}`,
    );
  }
});

test('references in the text name the right pages again with those of tables, and count as old until then', () => {
  const document = start('see ', long, long, '1 One');
  const [reference, , , heading] = document.GetAllParagraphs({ All: true }) as Paragraph[];
  heading!.addBookmarkAround('9', 'there', heading!.Content.length - 1);
  const { run, field } = makeField(reference!, 'PAGEREF there');
  reference!.AddToContent(1, run);
  document.RecalculateAllAtOnce(true);
  // A wrong page is written in by hand: the heading stands behind two long paragraphs, while the
  // field says 1. That is what hasOldPages has to notice.
  field.replaceValue([field.valueRun('1')]);
  expect(document.hasOldPages()).toBe(true);
  document.UpdateTablesOfContents(true);
  expect(lines(document)[0]).toBe(`see ${heading!.GetAbsolutePage(0) + 1}`);
  // The first value guards the test itself: if the heading were on page 1, the value written by
  // hand would have been right all along.
  expect([lines(document)[0] === 'see 1', document.hasOldPages()]).toEqual([false, false]);
});

test('a reference whose words have changed is old until it is brought up to date', () => {
  const document = start('see ', 'Alpha');
  const [reference, name] = document.GetAllParagraphs({ All: true }) as Paragraph[];
  name!.addBookmarkAround('9', 'there', name!.Content.length - 1);
  reference!.AddToContent(1, makeField(reference!, 'REF there').run);
  document.UpdateFields();
  expect(document.newWordsOfReferences()).toEqual([]);
  // Two characters into 'Alpha', between 'l' and 'p', so the typed letter lands inside the
  // bookmark and gives 'AlXpha'.
  name!.Set_ParaContentPos(name!.placeAtDistance(2));
  name!.Document_SetThisElementCurrent(false);
  document.EnterText('X');
  expect(document.newWordsOfReferences()).toEqual(['AlXpha']);
  document.UpdateFields();
  expect([lines(document)[0], document.newWordsOfReferences()]).toEqual(['see AlXpha', []]);
  const [field] = document.getAllFields();
  // The value now differs from the target only in its capitals, and that does not count as old.
  field!.replaceValue([field!.valueRun('alxpha')]);
  expect(document.newWordsOfReferences()).toEqual([]);
});

// The second item is the whole table as it should read after the change, one line per entry with
// its number but without its page. Numbers shift with the list: when 'text' joins the list without
// being a heading it takes 2, so 'Two' becomes 3. When 'text' becomes a heading without joining
// the list, it is listed without a number.
test.each<[string, string, (document: CDocument, lines: readonly Paragraph[], list: string) => void]>([
  [
    'has other words',
    '1.\tXOne\n2.\tTwo',
    (_, [one]) => {
      const run = one!.createRun();
      run.AddText('X');
      one!.AddToContent(0, run);
    },
  ],
  [
    'is new',
    '1.\tOne\ntext\n2.\tTwo',
    (document, [, text]) => text!.SetPStyle(document.Styles!.GetDefaultHeading(0) ?? undefined),
  ],
  ['has another number', '1.\tOne\n3.\tTwo', (_, [, text], list) => text!.SetNumPr(list, 0)],
  ['has gone', '1.\tTwo', (document, [one]) => document.RemoveFromContent(one!.Index, 1)],
  [
    'has moved',
    '1.\tTwo\n2.\tOne',
    (document, [one, , two]) => {
      document.RemoveFromContent(one!.Index, 1);
      // The index of the last heading is asked for only after the removal, since taking out a
      // paragraph before it shifts its place by one.
      document.AddToContent(two!.Index + 1, one!);
    },
  ],
])('a table of contents is old from when a heading %s until it is brought up to date', (_, expected, change) => {
  const document = start('', '', '1 One', 'text', '1 Two');
  const list = document.GetNumbering().CreateNum();
  list.CreateDefault(c_oKweMultiLevelNumbering.MultiLevel_1_11_111);
  const texts = document.GetAllParagraphs({ All: true }).slice(-3) as Paragraph[];
  for (const heading of [texts[0]!, texts[2]!]) heading.SetNumPr(list.GetId(), 0);
  document.MoveCursorToStartOfDocument();
  document.AddTableOfContents(new CTableOfContentsPr());
  // A table that was just made must not count as old. Without this check, the one expected below
  // could have been there before the change.
  expect(document.newWordsOfReferences()).toEqual([]);
  document.edit(0, () => change(document, texts, list.GetId()));
  expect(document.newWordsOfReferences()).toEqual([expected]);
  document.UpdateFields();
  expect(document.newWordsOfReferences()).toEqual([]);
});

test('tables tell the pages that new numbers in the text have left to the headings', () => {
  const document = start('', 'see ', '1 One');
  const [contents, reference, heading] = document.GetAllParagraphs({ All: true }) as [Paragraph, Paragraph, Paragraph];
  heading.addBookmarkAround('9', 'there', heading.Content.length - 1);
  const { run, field } = makeField(reference, 'PAGEREF there');
  reference.AddToContent(1, run);
  contents.AddToContent(0, makeField(contents, 'TOC \\u').run);
  document.RecalculateAllAtOnce(true);
  // The 840 characters in place of a page number push the heading away from the first page. The
  // update shrinks them to '1' again and the heading comes back, so a table filled from the pages
  // before that would tell the wrong one.
  field.replaceValue([field.valueRun(long)]);
  document.UpdateFields();
  expect(lines(document)).toEqual(['One\t1', 'see 1', 'One']);
});

test('a command that changes something can be undone, though it has not asked for the button', () => {
  const document = start('1 One', 'text');
  const sendEvent = vi.fn();
  // An editor that has nothing but sendEvent is enough here, as the events are all that the test
  // looks at.
  setEditor({ sendEvent } as never);
  document.runAction(historydescription_Document_UpdateFields, () =>
    (document.Content[1] as Paragraph).SetParagraphAlign(align_Center),
  );
  // The editor is global as well, but afterEach resets only the history. It is taken away before
  // the expectation, which would otherwise leave it to the next tests when it fails.
  setEditor(null);
  expect(sendEvent).toHaveBeenCalledWith('kwe_onCanUndo', true);
});

test('words that stand out in a heading do so in the contents, and a heading that stands out as a whole does not', () => {
  const document = start('', 'Table 1: prices', 'Costs');
  const [table, ...headings] = document.GetAllParagraphs({ All: true }) as Paragraph[];
  for (const [index, heading] of headings.entries()) {
    heading.SetParagraphPr(Object.assign(heading.Pr.Copy(), { OutlineLvl: 0 }));
    const run = heading.Content[0] as ParaRun;
    // 'Table 1:' has 8 characters. The split leaves those in this run and moves ' prices' to
    // another, so only the first part is marked below. 'Costs' is not split and is marked as a
    // whole.
    if (index === 0) run.Split2(8, heading, 0);
    run.SetBold(true);
    run.SetUnderline(true);
    run.Set_Caps(true);
  }
  table!.Document_SetThisElementCurrent(false);
  document.AddComplexField('TOC \\u');
  const [first, second] = document.GetAllParagraphs({ All: true }) as Paragraph[];
  // Goes by the compiled properties, so marks that reach a run through a style would be found too.
  // Parts with none of the three drop out, which is why the entry for 'Costs' gives an empty list.
  const marked = (entry: Paragraph): unknown[] =>
    entry.partsBetween(entry.Get_StartPos(), entry.Get_EndPos(false)).flatMap(({ run, from, to }) => {
      const { Bold, Underline, Caps } = run.Get_CompiledPr(false);
      return Bold || Underline || Caps ? [[run.textOfPart(from, to), Bold, Underline, Caps]] : [];
    });
  expect([first!, second!].map(marked)).toEqual([[['Table 1:', true, true, true]], []]);
});

test('headings and captions that are removed while changes are tracked count no longer', () => {
  const document = start('', 'One', 'Figure ', 'Two', 'Figure ', 'see ');
  const [table, one, first, two, second, last] = document.GetAllParagraphs({ All: true }) as Paragraph[];
  for (const heading of [one!, two!]) heading.SetParagraphPr(Object.assign(heading.Pr.Copy(), { OutlineLvl: 0 }));
  for (const caption of [first!, second!]) {
    caption.MoveCursorToEndPos(false);
    caption.Document_SetThisElementCurrent(false);
    document.AddComplexField('SEQ Figure');
  }
  last!.MoveCursorToEndPos(false);
  last!.Document_SetThisElementCurrent(false);
  document.AddRefToParagraph(two!, c_oKweDocumentRefenceToType.Text);
  table!.Document_SetThisElementCurrent(false);
  document.AddComplexField('TOC \\u');
  document.SetLocalTrackRevisions(true);
  document.SelectRange(one!.Index, first!.Index);
  document.Remove(1);
  // The paragraphs from 'One' to the first caption are only marked as removed at this point. The
  // update must already treat them as gone: 'One' is not listed, and the second caption becomes
  // 'Figure 1'.
  document.UpdateFields();
  document.AcceptAllRevisionChanges();
  const accepted = lines(document);
  document.UpdateFields();
  // Once the removal is accepted, another update finds nothing to change, which shows that the
  // update before it had counted correctly. The empty lines are filtered out below because only
  // the words matter.
  expect(lines(document)).toEqual(accepted);
  expect(accepted.filter(Boolean)).toEqual(['Two\t1', 'Two', 'Figure 1', 'see Two']);
});

test('a line that is to be joined with an empty heading is listed as one', () => {
  const document = start('', 'One', '1 ');
  const [table, one] = document.GetAllParagraphs({ All: true }) as Paragraph[];
  // The end of 'One' is marked as removed, so accepting that would join it with the empty heading
  // after it. 'One' has no heading style itself and is listed only because the joined paragraph
  // would be a heading.
  one!.GetParaEndRun()!.SetReviewType(reviewtype_Remove);
  table!.Document_SetThisElementCurrent(false);
  document.AddComplexField('TOC \\o "1-3" \\n');
  document.UpdateFields();
  expect(lines(document)[0]).toBe('One');
});

test('an equation in a heading stays one in the contents, and is told as one by a reference', () => {
  const document = start('contents', '1 Power ', 'text');
  const heading = document.Content[1] as Paragraph;
  heading.MoveCursorToEndPos(false);
  heading.Document_SetThisElementCurrent(false);
  document.AddMathML('<math><mi>P</mi><mo>=</mo><mfrac><mi>U</mi><mi>R</mi></mfrac></math>');
  document.MoveCursorToStartPos();
  document.AddTableOfContents(new CTableOfContentsPr());
  const [entry] = document.GetAllParagraphs({ All: true });
  expect(entry!.GetText({ TabSymbol: '|' }).trim()).toBe('Power P=U/R|1');
  // The equation has to read the same in the entry and in the heading when the two are compared,
  // or the table would count as old right after it was made.
  expect(document.newWordsOfReferences()).toEqual([]);
  document.MoveCursorToEndPos();
  const { Text } = c_oKweDocumentRefenceToType;
  document.AddRefToParagraph(heading, Text, false, false, '');
  expect(lines(document).at(-1)).toContain('Power P=U/R');
});

test('a heading that has come into a row which is to go is not listed', () => {
  // The mark goes into the properties of the row, while the paragraph and its run carry none.
  // Whoever looks only at the text would therefore still take 'One' for a heading that stays.
  const rowWith = (text: string, mark = ''): string =>
    `<w:tr>${mark}<w:tc><w:tcPr/><w:p><w:pPr><w:outlineLvl w:val="0"/></w:pPr><w:r><w:t>${text}</w:t></w:r></w:p></w:tc></w:tr>`;
  const rows = rowWith('One', '<w:trPr><w:del w:id="1" w:author="A"/></w:trPr>') + rowWith('Two');
  const document = openDocument(`<w:p/><w:tbl><w:tblPr/><w:tblGrid><w:gridCol/></w:tblGrid>${rows}</w:tbl><w:p/>`);
  setHistory(new CHistory(document));
  document.AddComplexField('TOC \\u \\n');
  document.UpdateFields();
  // The first line is the only entry, without a page because of \\n. The two cells follow, with
  // 'One' still in its row as nothing has been accepted yet, and then the last paragraph.
  expect(lines(document)).toEqual(['Two', 'One', 'Two', '']);
});

test('a reference leaves out words that are removed while changes are tracked', () => {
  const document = start('One two', 'see ');
  const [heading, last] = document.GetAllParagraphs({ All: true }) as [Paragraph, Paragraph];
  last.MoveCursorToEndPos(false);
  last.Document_SetThisElementCurrent(false);
  document.AddRefToParagraph(heading, c_oKweDocumentRefenceToType.Text);
  document.SetLocalTrackRevisions(true);
  heading.MoveCursorToStartPos(false);
  heading.Document_SetThisElementCurrent(false);
  // Extends the selection by a word, so that 'One ' with its space is what gets marked as removed
  // and 'two' is left.
  document.MoveCursorRight(true, true);
  document.Remove(1);
  document.UpdateFields();
  expect(lines(document)).toEqual(['two', 'see two']);
});

test('whoever rejects tracked changes keeps the new values of fields', () => {
  const document = start('see ', '1 One');
  const [first, heading] = document.GetAllParagraphs({ All: true });
  first!.MoveCursorToEndPos(false);
  first!.Document_SetThisElementCurrent(false);
  document.AddRefToParagraph(heading!, c_oKweDocumentRefenceToType.Text);
  document.MoveCursorToStartOfDocument();
  document.AddTableOfContents(new CTableOfContentsPr());
  // Tracking is on only for the update. If new values were recorded as tracked changes, rejecting
  // them all would empty the fields or bring back old words; the lines have to be the same as
  // before.
  document.SetLocalTrackRevisions(true);
  document.UpdateFields();
  document.RejectAllRevisionChanges();
  expect(lines(document)).toEqual(['One\t1', 'see One', 'One']);
});

test('references show what they lead to, and fields can be changed or become text', () => {
  const document = start('see ', '1 One', 'Figure ', 'end');
  const paragraphs = document.GetAllParagraphs({ All: true });
  const goTo = (index: number): void => {
    document.RemoveSelection();
    paragraphs[index]!.MoveCursorToEndPos(false);
    paragraphs[index]!.Document_SetThisElementCurrent(false);
  };
  goTo(2);
  // The caption is built as a user would do it: the label is there, the number is a field, and the
  // words typed behind it are the caption's text. The references below take 'Figure 1' and 'A
  // picture' from it separately.
  document.AddComplexField(' SEQ Figure \\* ARABIC ');
  document.EnterText(' A picture');
  expect(document.getCaptionLabels()).toEqual(['Figure']);
  const { Text, OnlyLabelAndNumber, OnlyCaptionText, PageNum } = c_oKweDocumentRefenceToType;
  goTo(0);
  document.AddRefToParagraph(paragraphs[1]!, Text, true);
  document.EnterText(', ');
  document.AddRefToCaption('Figure', paragraphs[2]!, OnlyLabelAndNumber);
  document.EnterText(',');
  document.AddRefToCaption('Figure', paragraphs[2]!, OnlyCaptionText);
  document.EnterText(', page ');
  document.AddRefToParagraph(paragraphs[3]!, PageNum);
  expect(lines(document)[0]).toBe('see One, Figure 1, A picture, page 1');
  const field = paragraphs[0]!.GetAllFields(false)[0]!;
  // Only the field goes and its words stay as plain text. That is why the line reads the same
  // while the number of fields falls from 4 to 3, and why the undo is checked by that number.
  document.RemoveComplexFieldWrapper(field);
  expect(paragraphs[0]!.GetAllFields(false)).toHaveLength(3);
  expect(lines(document)[0]).toBe('see One, Figure 1, A picture, page 1');
  document.Document_Undo();
  expect(paragraphs[0]!.GetAllFields(false)).toHaveLength(4);
});

const sign = (kind: string): string => `<w:r><w:fldChar w:fldCharType="${kind}"/></w:r>`;
/**
 * A caption with a complex field: the label, then the begin sign, the instruction, the separator,
 * the value '1' and the end sign, each in a run of its own. The cases below put other things
 * before, into or behind it.
 */
const numbered = `<w:r><w:t xml:space="preserve">Figure </w:t></w:r>${sign('begin')}<w:r><w:instrText> SEQ Figure </w:instrText></w:r>${sign('separate')}<w:r><w:t>1</w:t></w:r>${sign('end')}`;
const drawn =
  '<wp:extent cx="720000" cy="360000"/><wp:docPr id="1" name="a"/><a:graphic><a:graphicData uri="p"><pic:pic><pic:nvPicPr><pic:cNvPr id="1" name="a"/><pic:cNvPicPr/></pic:nvPicPr><pic:blipFill/><pic:spPr/></pic:pic></a:graphicData></a:graphic>';
const picture = `<w:r><w:drawing><wp:inline>${drawn}</wp:inline></w:drawing></w:r>`;
/**
 * Holds the same picture as the one above and differs only in being anchored, so it floats instead
 * of standing in the line.
 */
const floating = `<w:r><w:drawing><wp:anchor>${drawn}</wp:anchor></w:drawing></w:r>`;
const lineBreak = '<w:r><w:br/></w:r>';

// The last value is the number of pictures that the reference may bring along, 0 when left out. A
// picture before, behind or floating in the caption is dropped. One between two parts of its words
// is kept, and adds no text, so ': press' and 'now' come out as 'pressnow'.
test.each<[what: string, caption: string, kind: 'OnlyLabelAndNumber' | 'Text', expected: string, pictures?: number]>([
  [
    'an equation before it',
    `<m:oMath><m:r><m:t>x=2</m:t></m:r></m:oMath><w:r><w:tab/></w:r>${numbered}`,
    'OnlyLabelAndNumber',
    'Figure 1',
  ],
  ['a picture before it', picture + lineBreak + numbered, 'OnlyLabelAndNumber', 'Figure 1'],
  [
    'what floats in its label',
    numbered.replace('ure ', `ure </w:t></w:r>${floating}<w:r><w:t>`),
    'OnlyLabelAndNumber',
    'Figure 1',
  ],
  ['a picture behind it', `${numbered}${run(': dam')}${lineBreak}${picture}`, 'Text', 'Figure 1: dam'],
  [
    'a picture behind its last equation',
    `${numbered}<w:r><w:t xml:space="preserve">: </w:t></w:r><m:oMath><m:r><m:t>x=2</m:t></m:r></m:oMath>${picture}`,
    'Text',
    'Figure 1: x=2',
  ],
  [
    'nothing of its words around a picture',
    `${numbered}${run(': press')}${picture}${run('now')}`,
    'Text',
    'Figure 1: pressnow',
    1,
  ],
])('a reference to a caption leaves out %s', (_what, shown, kind, expected, pictures = 0) => {
  const document = openDocument(`<w:p/><w:p>${shown}</w:p>`);
  const [text, caption] = document.GetAllParagraphs({ All: true }) as [Paragraph, Paragraph];
  setHistory(new CHistory(document));
  text.MoveCursorToStartPos(false);
  text.Document_SetThisElementCurrent(false);
  document.AddRefToCaption('Figure', caption, c_oKweDocumentRefenceToType[kind]);
  expect([lines(document)[0], text.GetAllDrawingObjects().length]).toEqual([expected, pictures]);
});

test('a caption in a text box is told once, not also for the paragraph that holds the box', () => {
  const caption =
    '<w:p><w:r><w:t xml:space="preserve">Figure </w:t></w:r><w:fldSimple w:instr="SEQ Figure"><w:r><w:t>1</w:t></w:r></w:fldSimple></w:p>';
  const box = `<wps:wsp><wps:spPr/><wps:txbx><w:txbxContent>${caption}</w:txbxContent></wps:txbx><wps:bodyPr/></wps:wsp>`;
  const document = openDocument(
    `<w:p/><w:p><w:r><w:drawing><wp:inline><wp:extent cx="720000" cy="720000"/><wp:docPr id="1" name="b"/><a:graphic><a:graphicData uri="http://schemas.microsoft.com/office/word/2010/wordprocessingShape">${box}</a:graphicData></a:graphic></wp:inline></w:drawing></w:r></w:p>`,
  );
  setHistory(new CHistory(document));
  // The caption belongs to a paragraph inside the box, which in turn belongs to a paragraph of the
  // document. Searching both must not give two targets.
  expect(document.getReferenceTargets('caption', 'Figure').map(({ text }) => text)).toEqual(['Figure 1']);
  (document.Content[0] as Paragraph).Document_SetThisElementCurrent(false);
  document.AddComplexField('TOC \\c Figure');
  // Only entries have a tab before their page number, so the filter leaves out the caption itself
  // and the paragraph around the box.
  expect(lines(document).filter((line) => line.includes('\t'))).toEqual(['Figure 1\t1']);
});

test('headings are numbered, but not the one above a table of contents', () => {
  const document = start('Contents', '1 One');
  const [title, heading] = document.GetAllParagraphs({ All: true }) as [Paragraph, Paragraph];
  title.SetPStyle(document.Styles!.GetStyleIdByName('TOC Heading'));
  const list = document.GetNumbering().CreateNum();
  list.CreateDefault(c_oKweMultiLevelNumbering.Numbered);
  // Ties the levels of the list to the heading styles, so a paragraph is numbered through its
  // style and not by a setting of its own. The title has the style 'TOC Heading' and must not get
  // a number that way.
  list.LinkWithHeadings(document.Styles!);
  expect([title, heading].map((paragraph) => paragraph.HaveNumbering())).toEqual([false, true]);
});

test.each([
  ['MultiLevel_Chapter', 'Chapter 1 One\t1', []],
  ['MultiLevel_Article_Section', 'Article I.\tOne\t1', [23]],
  ['MultiLevel_1_11_111', '1.\tOne\t1', []],
] as const)(
  'a table of contents keeps the number, text and page of a heading in one line: %s',
  (kind, line, places) => {
    const document = start('text', '1 One');
    // Capitals are wider, a number may stand before the edge of the text, and the style may have a place for what follows it.
    const { TextPr, ParaPr } = document.Styles!.Get(document.Styles!.GetDefaultTOC(0)!)!;
    TextPr.Caps = true;
    // The first line begins at 5 - 5 = 0, where the number stands, and further lines at 5.
    // Together with the tab at 15 this gives the entry several places that the text could wrongly
    // jump to.
    Object.assign(ParaPr.Ind, { Left: 5, FirstLine: -5 });
    ParaPr.Tabs = new CParaTabs();
    ParaPr.Tabs.Add(new CParaTab(tab_Left, 15));
    const list = document.GetNumbering().CreateNum();
    list.CreateDefault(c_oKweMultiLevelNumbering[kind]);
    list.LinkWithHeadings(document.Styles!);
    document.MoveCursorToStartOfDocument();
    document.AddTableOfContents(new CTableOfContentsPr());
    expect(lines(document)[0]).toBe(line);
    const { Lines, Pr } = document.GetAllParagraphs({ All: true })[0] as Paragraph;
    expect(Lines).toHaveLength(1);
    // The last tab is the one for the page number, so what remains are places made for the text
    // behind the heading's number. Only 'Article I.' in capitals gets one, at about 23, beyond the
    // 15 of the style.
    expect(Pr.Tabs!.Tabs.slice(0, -1).map(({ Pos }) => Math.round(Pos!))).toEqual(places);
  },
);

test('a reference that is a link leads to its target, on the screen and on printed pages', () => {
  const document = start('see ', '1 One');
  const [text, heading] = document.GetAllParagraphs({ All: true }) as [Paragraph, Paragraph];
  const { Text } = c_oKweDocumentRefenceToType;
  const links = [false, true].map((isLink) => {
    text.MoveCursorToStartPos(false);
    document.AddRefToParagraph(heading, Text, isLink);
    // The cursor stands right behind the new reference. One unit to the left and half a line down
    // is a point within its last letter, on the first page.
    const { X, Y, Height } = text.RecalculateCurPos(false, false, false)!;
    return document.findLink(X - 1, Y + Height / 2, 0)?.Anchor;
  });
  // A plain reference gives no link there. For the other, asking the heading for a bookmark again
  // has to return the one that the reference already uses, otherwise the names would differ.
  expect(links).toEqual([undefined, heading.AddBookmarkForRef()]);
});

test('references lead to numbers: not to bullets, nor to what is deleted', () => {
  const document = start('one', 'two', 'three', 'four');
  const [one, two, three] = document.GetAllParagraphs({ All: true }) as [Paragraph, Paragraph, Paragraph];
  const [bullets, numbers] = [true, false].map((isBulleted) => {
    const list = document.GetNumbering().CreateNum();
    list.CreateDefault(isBulleted ? c_oKweMultiLevelNumbering.Bullet : c_oKweMultiLevelNumbering.Numbered);
    return list.GetId();
  });
  one.SetNumPr(bullets, 0);
  for (const paragraph of [two, three]) paragraph.SetNumPr(numbers, 0);
  // The number of a paragraph goes with its end, so marking the end as removed is enough to take
  // 'three' out of the targets, though its words are not marked.
  three.GetParaEndRun()!.SetReviewType(reviewtype_Remove);
  const added = two.createRun();
  added.AddText('new');
  // 'two' is marked as removed and 'new' is put behind it, so the text of the target has to be '1.
  // new', with the number but without the removed word.
  (two.Content[0] as ParaRun).SetReviewType(reviewtype_Remove);
  two.AddToContent(1, added);
  const [target, ...others] = document.getReferenceTargets('numbered');
  expect([target!.paragraph, target!.text, others]).toEqual([two, '1. new', []]);
});

test('a bookmark marks the selection, moves with its name and goes', () => {
  const document = start('one two', 'three');
  document.SelectRange(0, 0);
  document.AddBookmark('Here');
  const manager = document.GetBookmarksManager();
  const marked = (): string => manager.GetBookmarkText(manager.GetBookmarkByName('Here')!);
  expect(marked()).toBe('one two');
  document.SelectRange(1, 1);
  // The same name again moves the bookmark: the count stays 1 and the name now marks 'three'.
  document.AddBookmark('Here');
  expect([manager.GetCount(), marked()]).toEqual([1, 'three']);
  // Written in small letters, while the bookmark was made as 'Here': the name is found regardless
  // of case.
  document.RemoveBookmark('here');
  expect(manager.GetCount()).toBe(0);
  document.Document_Undo();
  expect(marked()).toBe('three');
});

// The numbers are the paragraph, the characters before the cursor, and the steps of the selection,
// negative for leftwards. From 5 back by 3 covers the same 'e t' as from 2 on by 3. From the start
// of 'three' the first step back takes in the end of the line before, the next two 'o' and 'w'.
test.each([
  ['at the cursor', 0, 2, 0, '', 'on!e two/three'],
  ['around text that was selected', 0, 2, 3, 'e t', 'on!wo/three'],
  ['around text that was selected backwards', 0, 5, -3, 'e t', 'on!wo/three'],
  ['around the end of a line that was selected backwards', 1, 0, -3, 'wo', 'one t!three'],
])('a bookmark is made %s', (_where, index, offset, steps, marked, typed) => {
  const document = start('one two', 'three');
  const paragraph = document.Content[index] as Paragraph;
  paragraph.Set_ParaContentPos(paragraph.placeAtDistance(offset));
  paragraph.Document_SetThisElementCurrent(false);
  for (let step = 0; step < Math.abs(steps); step++)
    if (steps > 0) document.MoveCursorRight(true);
    else document.MoveCursorLeft(true);
  document.AddBookmark('Here');
  const manager = document.GetBookmarksManager();
  const marks = document
    .GetAllParagraphs({ All: true })
    .flatMap(({ Content }) => Content.filter(({ Type }) => Type === para_Bookmark));
  // Both sides must hold the same marks in document order, so the start comes before the end even
  // when the selection was made backwards.
  expect(manager.GetBookmarkByName('Here')).toEqual(marks);
  expect(manager.GetBookmarkText(manager.GetBookmarkByName('Here')!).trim()).toBe(marked);
  // Typing replaces what is selected, so the result shows that making the bookmark has left the
  // selection or the cursor where it was. In the last case the selected end of the line goes too,
  // and the two lines become one.
  document.EnterText('!');
  expect(lines(document).join('/')).toBe(typed);
});

test('an add-in finds the fields again in which it keeps its data', () => {
  const document = start('text');
  document.MoveCursorToStartOfDocument();
  document.AddAddinField({ Value: 'cite {"id": 7}', Content: '[1]' });
  document.AddAddinField({ Value: 'note' });
  const [cite, note] = document.getAddinFields();
  // The second field was given no content and shows as the four spaces between '[1]' and 'text'.
  expect(lines(document)[0]).toBe('[1]    text');
  expect([cite, note]).toMatchObject([{ Value: 'cite {"id": 7}', Content: '[1]' }, { Value: 'note' }]);
  expect([document.SelectAddinField('none'), document.SelectAddinField(cite!.FieldId!)]).toEqual([false, true]);
  // Selecting the first field by its id covers it completely, so the typed letter replaces it and
  // one add-in field is left. An unknown id only gives false.
  document.EnterText('x');
  expect(document.getAddinFields()).toHaveLength(1);
});

test('the text of a diagram takes what a field says, and neither tables nor controls', () => {
  const document = start('text');
  const [paragraph] = document.GetAllParagraphs({ All: true });
  // From here on the paragraph counts as text outside the document's body. The formula then leaves
  // its result, 3, as plain words and no field, and the table of contents adds nothing.
  paragraph!.bFromDocument = false;
  document.MoveCursorToStartOfDocument();
  document.AddComplexField('=1+2');
  document.AddTableOfContents(new CTableOfContentsPr());
  expect([document.AddTable(2, 2), document.addControl('text')]).toEqual([false, null]);
  expect([lines(document), document.getAllFields()]).toEqual([['3text'], []]);
});

test('a table of contents in a cell goes with the control around it, wherever the cursor is', () => {
  const char = (type: string): string => `<w:r><w:fldChar w:fldCharType="${type}"/></w:r>`;
  const field = `${char('begin')}<w:r><w:instrText>TOC \\o</w:instrText></w:r>${char('separate')}${run('One')}${char('end')}`;
  const part = '<w:docPartObj><w:docPartGallery w:val="Table of Contents"/></w:docPartObj>';
  const contents = `<w:sdt><w:sdtPr>${part}</w:sdtPr><w:sdtContent><w:p>${field}</w:p></w:sdtContent></w:sdt>`;
  // The cell has an empty paragraph behind the control, and that one must remain when the control
  // goes. The cursor is put into the last paragraph, far from the table of contents, so the
  // command has to search the document for it.
  const document = openDocument(`${table(`${contents}<w:p/>`)}<w:p>${run('end')}</w:p>`);
  setHistory(new CHistory(document));
  document.MoveCursorToEndPos();
  document.RemoveTableOfContents();
  expect([lines(document), document.GetAllContentControls()]).toEqual([['', 'end'], []]);
});

test('a control that holds no table of contents stays', () => {
  const document = start('one', 'two', 'three');
  document.SelectAll();
  document.addControl('richText');
  document.RemoveTableOfContents();
  // The control around all three paragraphs is still the first element, with one empty paragraph
  // behind it. Removing a table of contents must not take just any control.
  expect([document.Content[0]!.IsBlockLevelSdt(), lines(document)]).toEqual([true, ['one', 'two', 'three', '']]);
});

test.each([
  ['PAGE', true],
  ['DATE \\@ "yyyy"', true],
  ['TOC \\o "1-2"', true],
  ['REF nowhere', true],
  ['NEXT', true],
  ['AUTHOR', false],
  ['whatever', false],
])('whoever asks for a field %s hears whether anything can tell what it says', (code, isUnderstood) => {
  const document = start('text');
  const field = document.AddComplexField(code)!;
  const changes = (): unknown => (History as CHistory).Points.at(-1)?.Items.length;
  const before = changes();
  // The items of an array are worked out from left to right, so the changes are counted after
  // isUnderstood has run. The equal count shows that asking leaves nothing in the history.
  expect([field.isUnderstood(), changes()]).toEqual([isUnderstood, before]);
  // The answer has to follow the instruction as it is now, not the one that the field was made
  // with.
  document.EditComplexFieldInstruction(field, 'unknown');
  expect(field.isUnderstood()).toBe(false);
});

test('all selected fields show their codes, and then what they say again', () => {
  const document = start('text');
  document.MoveCursorToStartOfDocument();
  // The cursor leaves each field before the next is added; otherwise the second would end up
  // inside the first.
  for (let count = 0; count < 2; count++) document.AddComplexField('DATE \\@ "yyyy"')!.MoveCursorOutsideElement();
  const [paragraph] = document.GetAllParagraphs({ All: true });
  document.SelectAll();
  // Each round measures first and toggles afterwards: index 0 is the width with values, 1 with
  // codes, 2 with values again. The code is much longer than the four digits of a year, hence the
  // margin of 1.3.
  const widths = [0, 1, 2].map(() => {
    const width = paragraph!.Lines[0]!.Ranges[0]!.W;
    document.ToggleFieldCodes();
    return width;
  });
  expect(widths[1]).toBeGreaterThan(widths[0]! * 1.3);
  expect(widths[2]).toBe(widths[0]);
});

test('a field shows its code while that is asked for, and takes what is typed there', () => {
  const document = start('text');
  document.MoveCursorToStartOfDocument();
  const field = document.AddComplexField('DATE \\@ "yyyy"')!;
  const [paragraph] = document.GetAllParagraphs({ All: true });
  const width = (): number => paragraph!.Lines[0]!.Ranges[0]!.W;
  const before = width();
  // Leaves the field and then goes one step back, so that the cursor is at the field again when
  // its code is asked for. What is typed next lands at the start of the instruction.
  field.MoveCursorOutsideElement();
  document.MoveCursorLeft();
  document.ToggleFieldCodes();
  const wide = width();
  expect(wide).toBeGreaterThan(before * 1.3);
  document.EnterText('X');
  expect(field.GetInstructionLine()).toBe('XDATE \\@ "yyyy"');
  // Takes back only the typed letter. The code is still shown after that, so it has to be toggled
  // off before the width can equal the first one.
  document.Document_Undo();
  document.ToggleFieldCodes();
  expect([field.GetInstructionLine(), width()]).toEqual(['DATE \\@ "yyyy"', before]);
});

test('letters of a table of contents are as wide as they are drawn from the first layout on, whatever links look like', () => {
  const toc = `${sign('begin')}<w:r><w:instrText> TOC \\h </w:instrText></w:r>${sign('separate')}`;
  const letters = '<w:r><w:rPr><w:rStyle w:val="Hyperlink"/></w:rPr><w:t>one</w:t></w:r>';
  // The size is given in half points, so 80 means 40 points. If the layout took it for the letters
  // at one time and not at another, the widths would differ widely.
  const styles = `<w:style w:type="character" w:styleId="Hyperlink"><w:name w:val="Hyperlink"/><w:rPr><w:sz w:val="80"/></w:rPr></w:style>`;
  const link = `<w:hyperlink w:anchor="a">${letters}</w:hyperlink>`;
  const document = openDocument(`<w:p>${toc}${link}${sign('end')}</w:p>`, '', undefined, { styles });
  const [paragraph] = document.GetAllParagraphs({ All: true });
  const width = (): number => paragraph!.Lines[0]!.Ranges[0]!.W;
  const first = width();
  // Throws away the compiled properties of the runs, so the second layout has to work them out
  // anew. The width from opening has to agree with it already.
  paragraph!.Recalc_RunsCompiledPr();
  document.RecalculateAllAtOnce(true);
  expect(first).toBeCloseTo(width());
});

/**
 * The id of the bookmark is made from the digits in its name: '_Toc9' gives 9, on both the start
 * and the end, which belong together by that id. Without a name the content stands unmarked.
 */
const heading = (text: string, mark = '', content = run(text)): string => {
  const id = `w:id="${mark.replace(/\D/g, '')}"`;
  const marked = mark ? `<w:bookmarkStart ${id} w:name="${mark}"/>${content}<w:bookmarkEnd ${id}/>` : content;
  return `<w:p><w:pPr><w:pStyle w:val="H"/></w:pPr>${marked}</w:p>`;
};
const removed = (text: string): string =>
  `<w:del w:id="7" w:author="a"><w:r><w:delText>${text}</w:delText></w:r></w:del>`;
// In most cases the table lists 'One' and 'Two' and is right to do so, whatever else stands around
// it, so nothing is expected. Only the last reports a missing entry. It has the same mark,
// '_Toc9', as the title in the first case, but that heading stands before the table and this one
// behind the others.
test.each([
  ['whose own title was taken out of it', '', (toc: string, one: string) => heading('Contents', '_Toc9') + toc + one],
  [
    'of another program that lists no text boxes',
    '',
    (toc: string, one: string) =>
      `${toc}${one}<w:p><w:r><w:pict><v:shape style="width:50pt;height:50pt"><v:textbox><w:txbxContent>${heading('Box')}</w:txbxContent></v:textbox></v:shape></w:pict></w:r></w:p>`,
  ],
  [
    'that is not asked for outline levels',
    '',
    (toc: string, one: string) => `${toc}${one}<w:p><w:pPr><w:outlineLvl w:val="0"/></w:pPr>${run('Own')}</w:p>`,
  ],
  [
    'of a part that ends where the next heading begins',
    '\\b part',
    (toc: string, one: string) =>
      `${toc}<w:bookmarkStart w:id="5" w:name="part"/>${one}<w:bookmarkEnd w:id="5"/>${heading('Next')}`,
  ],
  [
    'with words that are only marked as removed',
    '',
    (toc: string) => toc + heading('', '_Toc1', removed('One')) + heading('', '_Toc2', removed('T') + run('wo')),
  ],
  [
    'of styles with the separator of another language',
    '\\t "Own;1"',
    (toc: string) => toc + heading('One', '_Toc1') + heading('Two', '_Toc2').replace('"H"', '"O"'),
  ],
  [
    'without a chapter that came with the mark of another table',
    '',
    (toc: string, one: string) => toc + one + heading('Three', '_Toc9'),
    ['One\nTwo\nThree'],
  ],
])('people hear only of what a table of contents should have: one %s', (_, more, bodyOf, expected: string[] = []) => {
  const field = (code: string, value: string): string =>
    `${sign('begin')}<w:r><w:instrText xml:space="preserve">${code}</w:instrText></w:r>${sign('separate')}${value}${sign('end')}`;
  const line = (text: string, mark: string): string =>
    `${run(text)}<w:r><w:tab/></w:r>${field(`PAGEREF ${mark}`, run('1'))}`;
  // The value closes the first paragraph and opens the second, so one field spans both lines: it
  // begins in the first and ends in the second. Each line holds a PAGEREF field of its own to the
  // bookmark of its heading.
  const toc = `<w:p>${field(`TOC \\o "1-3" ${more}`, `${line('One', '_Toc1')}</w:p><w:p>${line('Two', '_Toc2')}`)}</w:p>`;
  const styles =
    '<w:style w:type="paragraph" w:styleId="H"><w:name w:val="heading 1"/><w:pPr><w:outlineLvl w:val="0"/></w:pPr></w:style><w:style w:type="paragraph" w:styleId="O"><w:name w:val="Own"/></w:style>';
  const body = bodyOf(toc, heading('One', '_Toc1') + heading('Two', '_Toc2'));
  expect(openDocument(body, '', undefined, { styles }).newWordsOfReferences()).toEqual(expected);
});
