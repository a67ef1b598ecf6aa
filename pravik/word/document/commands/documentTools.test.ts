/*
 * Exercises tools that work on a whole document: drop caps and frames, text turned into tables,
 * the reading view, and letters merged from a list of recipients. Most tests build a document from
 * a marked string or from XML, run a command and compare plain text, often once more after an undo
 * or after saving and reopening. Previews fill the template in place and give it back at their
 * end, while mergeLetters leaves the finished letters in the same document. The last tests reject
 * tracked changes.
 */
import { afterEach, beforeAll, expect, test, vi } from 'vitest';
import { makeDocx } from '#converter/docx/testing/makeDocx.ts';
import { documentOf, paragraphs, runsOf } from '../../../../tests/editing.ts';
import { useFontPack } from '../../../../tests/fontPack.ts';
import { openDocument, p as paragraphXml, run, section } from '../../../../tests/openedDocument.ts';
import { open, save } from '../../../../tests/savedDocument.ts';
import { textsOf } from '../../../../tests/tables.ts';
import { doc, layoutOf, p } from '../../../../tests/wordDocument.ts';
import { anchored, put, shape } from '../../../../tests/wordDrawings.ts';
import { hdrftr_Footer, hdrftr_Header } from '../../../common/base/codes/binary/documentProperties.ts';
import { c_oKweError } from '../../../common/base/codes/editorNotices.ts';
import { historydescription_Document_AddComment } from '../../../common/base/codes/historyDescriptions.ts';
import { para_Bookmark, para_Hyperlink } from '../../../common/base/codes/paraItems.ts';
import {
  align_Center,
  c_oKweDropCap,
  c_oKweXAlign,
  reviewtype_Add,
} from '../../../common/base/codes/textFormatting.ts';
import { setEditor, setHistory } from '../../../common/base/globals.ts';
import type { EditorApi } from '../../../common/base/services.ts';
import { CGraphicsBase } from '../../../common/graphics/CGraphicsBase.ts';
import { CHistory } from '../../../common/history/CHistory.ts';
import { mailMergeApi, mergeLetters } from '../../api/forms/mailMergeApi.ts';
import type { ParaHyperlink } from '../../fields/ParaHyperlink.ts';
import type { CHeaderFooter } from '../../headers-footers/CHeaderFooter.ts';
import type { Paragraph } from '../../paragraph/Paragraph.ts';
import type { ParaRun } from '../../run/ParaRun.ts';
import { SectPr } from '../../sections/SectPr.ts';
import type { HeaderFooter } from '../../sections/sectionServices.ts';
import { CStyles } from '../../styles/CStyles.ts';
import type { CTable } from '../../table/CTable.ts';
import type { CDocument } from '../CDocument.ts';

beforeAll(useFontPack);
afterEach(() => setHistory(null));

/**
 * In a marked string a slash parts paragraphs, ^ is the cursor and brackets hold the selection.
 * Styles, compiled properties and a first layout are set up here because the tools rely on them.
 * The history comes last, so that none of this is a step a test could undo.
 */
function editable(source: string): CDocument {
  const document = documentOf(source);
  document.Styles = new CStyles();
  document.Styles.OnEndDocumentLoad(document);
  for (const paragraph of paragraphs(document)) paragraph.RecalcCompiledPr();
  document.RecalculateAllAtOnce(true);
  setHistory(new CHistory(document));
  return document;
}
/**
 * Pairs the text of each paragraph with its kind of drop cap, which is undefined where there is no
 * frame.
 */
const look = (document: CDocument): unknown[] =>
  paragraphs(document).map((one) => [one.GetText({ ParaSeparator: '' }), one.Get_FramePr()?.DropCap]);

test('a drop cap takes the first letter, gets other settings, is saved, and gives the letter back', () => {
  const words =
    'a time there was a very long line of words that went on and on without an end, or so it seemed '.repeat(2);
  // The cursor stands in the second word on purpose: the cap takes the first letter of the
  // paragraph, not the one at the cursor.
  const document = editable(`Once up^on ${words}/end`);
  expect(document.AddDropCap(c_oKweDropCap.Drop)).toBe(true);
  expect(look(document).slice(0, 2)).toEqual([
    ['O', c_oKweDropCap.Drop],
    [`nce upon ${words}`, undefined],
  ]);
  const [letter, text] = paragraphs(document);
  // Its foot stands on the third line.
  const foot = letter!.Pages[0]!.Y + letter!.Lines[0]!.Y - (letter!.Content[0] as ParaRun).Pr.Position!;
  expect(Math.abs(foot - text!.Pages[0]!.Y - text!.Lines[2]!.Y)).toBeLessThan(0.2);
  // Three lines give way to it, and no more.
  const beside = text!.Lines.slice(0, 4).map(({ Ranges }) => Ranges.at(-1)!.XVisible > 5);
  // A line counts as standing beside the letter if its visible text begins further along than 5;
  // the fourth line is back at the edge.
  expect(beside).toEqual([true, true, true, false]);

  // The current settings are spread first, so that just the kind, the number of lines and the
  // distance differ from what the frame had.
  document.SetFrameSettings({ ...document.getFrameSettings(), DropCap: c_oKweDropCap.Margin, Lines: 2, HSpace: 3 });
  const saved = open(save(document));
  // The distance is compared loosely because a file holds whole twentieths of a point: 3 mm are
  // about 170.08 of them and are kept as 170.
  expect((saved.Content[0] as typeof letter)!.Get_FramePr()).toMatchObject({
    DropCap: 2,
    Lines: 2,
    HSpace: expect.closeTo(3, 1),
  });
  setHistory(null);
});

test('a letter takes its marks along, and stands on the right in text that begins there', () => {
  // The first letter consists of two code points, the alef and its vowel sign. A cap that took
  // just one of them would tear the letter apart.
  const document = editable('א\u05b8ד^ם');
  const [text] = paragraphs(document);
  // The direction is set before the cap is made, so its frame belongs on the right side of the
  // text.
  text!.SetParagraphBidi(true);
  document.AddDropCap(c_oKweDropCap.Drop);
  expect(look(document)[0]).toEqual(['א\u05b8', c_oKweDropCap.Drop]);
  document.RecalculateAllAtOnce(true);
  // The left edge and the width add up to the right edge of the frame, which has to meet the right
  // limit of the text.
  const { L2, W2 } = paragraphs(document)[0]!.CalculatedFrame!;
  expect(L2 + W2).toBeCloseTo(text!.XLimit, 1);
  // Marks reach out of its lines.
  const graphics = new CGraphicsBase();
  // The spy watches a whole page being drawn, so a clip around any of its lines would be noticed.
  const clip = vi.spyOn(graphics, 'AddClipRect');
  document.DrawPage(0, graphics);
  expect(clip).not.toHaveBeenCalled();
  setHistory(null);
});

test('a picture that floats from the start of a text leaves the first letter to a drop cap', () => {
  const document = editable('On^ce');
  // The picture is anchored in the paragraph whose first letter is wanted, so the cap has to look
  // past an element that is no text.
  put(paragraphs(document)[0]!, anchored(shape('rect', 10, 10), 30, 0));
  expect(document.AddDropCap(c_oKweDropCap.Drop)).toBe(true);
  expect(look(document)).toEqual([
    ['O', c_oKweDropCap.Drop],
    ['nce', undefined],
  ]);
  // The picture stays with the text and does not move into the paragraph of the cap.
  expect(paragraphs(document)[1]!.GetAllDrawingObjects()).toHaveLength(1);
});

// There are two ways to get rid of a cap, the command for frames and Backspace from the text
// behind the letter. Both must join the letter with its text again.
test.each<[string, (document: CDocument) => void]>([
  ['removing it', (document) => void document.RemoveFrame()],
  ['Backspace behind it', (document) => void document.removeAtCursor(-1, false)],
])('undoing a drop cap and %s leaves the paragraph as it was', (_name, remove) => {
  const document = editable('Once up^on a time');
  const before = look(document);
  document.AddDropCap(c_oKweDropCap.Drop);
  // Text that has a cap already is not offered a second one.
  expect(document.CanAddDropCap()).toBe(false);
  remove(document);
  expect(look(document)).toEqual(before);
  // The first undo brings the cap back and the second takes away its making, so the result equals
  // the state that the removal had reached.
  document.Document_Undo();
  document.Document_Undo();
  expect(look(document)).toEqual(before);
});

test('a drop cap gives back all that stands in it', () => {
  // The letter lies within a link, and the bookmark opens in the paragraph of the cap but closes
  // in the next one. Both have to survive when the two paragraphs become one.
  const letter = '<w:hyperlink w:anchor="x"><w:r><w:rPr><w:sz w:val="90"/></w:rPr><w:t>O</w:t></w:r></w:hyperlink>';
  const document = openDocument(
    `<w:p><w:pPr><w:framePr w:dropCap="drop" w:lines="3"/></w:pPr><w:bookmarkStart w:id="1" w:name="here"/>${letter}</w:p>` +
      '<w:p><w:r><w:rPr><w:sz w:val="30"/></w:rPr><w:t>nce</w:t></w:r><w:bookmarkEnd w:id="1"/></w:p>',
  );
  const beside = paragraphs(document)[1]!;
  // Backspace joins the paragraphs only from the very start of the text, so the cursor is put
  // there first.
  beside.MoveCursorToStartPos(false);
  beside.SetThisElementCurrent(false);
  document.removeAtCursor(-1, false);
  expect(look(document)).toEqual([['Once', undefined]]);
  const [text] = paragraphs(document);
  const held = text!.Content.filter((item) => !item.IsRun()).map(({ Type }) => Type);
  // The bookmark still opens in front of the link, as it did in the paragraph of the cap.
  expect(held.slice(0, 2)).toEqual([para_Bookmark, para_Hyperlink]);
  // Files give sizes in half points, so the 30 of the text reads as 15. The O came with 90, which
  // is 45, and takes the size of the text when it returns to it.
  expect(runsOf(text!)).toBe('15:O|15:nce');
});

test('an equation keeps its font where a style takes the place of its frame', () => {
  const font = '<w:rFonts w:ascii="Cambria Math" w:hAnsi="Cambria Math"/>';
  // The run has two kinds of direct formatting, bold and the equation font, of which the style may
  // clear just the first.
  const document = openDocument(
    `<w:p><w:pPr><w:framePr w:dropCap="drop" w:lines="3"/></w:pPr><m:oMath><m:r><w:rPr><w:b/>${font}</w:rPr><m:t>x</m:t></m:r></m:oMath></w:p>${paragraphXml('text')}`,
  );
  const [framed] = paragraphs(document);
  framed!.SetParagraphStyleById(document.Styles!.GetDefaultParagraph());
  const [run] = document.GetAllParaMaths()[0]!.Root.Content as ParaRun[];
  // Bold is gone, but without its own font the equation could not be set as one.
  expect([run!.Pr.Bold, run!.Pr.RFonts.Ascii?.Name]).toEqual([undefined, 'Cambria Math']);
});

test('text that joins a frame at the end of the document takes it along', () => {
  const document = editable('one^/two');
  paragraphs(document)[0]!.Set_FramePr({ W: 30, X: 10, Y: 5 });
  // A positive count deletes forward, so the end of the framed paragraph goes and the last
  // paragraph moves up into it.
  document.removeAtCursor(1, false);
  expect(look(document)).toEqual([['onetwo', undefined]]);
  // The last paragraph had no frame, and the joined one now has none either.
  expect(paragraphs(document)[0]!.Get_FramePr()).toBeNull();
});

test('the settings of a frame hold for all of its paragraphs', () => {
  const document = editable('one/tw^o/three');
  // Neighbours with the same settings stand in one frame. The cursor is in the second of them, so
  // the command has to reach back to the first as well.
  for (const paragraph of paragraphs(document).slice(0, 2)) paragraph.Set_FramePr({ W: 30, X: 10, Y: 5 });
  document.RecalculateAllAtOnce(true);
  document.SetFrameSettings({ W: 40, XAlign: c_oKweXAlign.Right, Y: 5, hasBox: true });
  const frames = paragraphs(document).map((one) => one.Get_FramePr());
  // The alignment takes the place of the old X, which is therefore undefined. The third paragraph
  // was never in the frame and stays out of it.
  expect(frames.map((frame) => frame && [frame.W, frame.X, frame.XAlign])).toEqual([
    [40, undefined, c_oKweXAlign.Right],
    [40, undefined, c_oKweXAlign.Right],
    null,
  ]);
  expect(document.getFrameSettings()?.hasBox).toBe(true);
});

// Each case names the text, the proposed rows and columns, and the cells with bars between them. A
// short line is filled up with an empty cell, as in "d|e|", and two tabs in a row leave one in the
// middle. Without tabs or semicolons each paragraph is a row.
test.each([
  ['[a\tb\tc/d\te]', 2, 3, ['a|b|c', 'd|e|']],
  ['[a;b/c;d]', 2, 2, ['a|b', 'c|d']],
  ['[a/b/c]', 3, 1, ['a', 'b', 'c']],
  ['[a\t\tb]', 1, 3, ['a||b']],
])('the text %j becomes a table of %i rows', (source, rows, columns, wanted) => {
  const document = editable(`${source}/end`);
  // The proposal is passed on unchanged, so the separator that was guessed from the text is the
  // one used for parting it.
  const properties = document.GetConvertTextToTableProps()!;
  expect([properties.get_RowsCount(), properties.get_ColsCount()]).toEqual([rows, columns]);
  document.ConvertTextToTable(properties);
  expect(textsOf(document.Content[0] as unknown as CTable)).toEqual(wanted);
  // The paragraph behind the selection must not be drawn into the table.
  expect(document.Content[1]!.GetText()).toContain('end');
  document.Document_Undo();
  // One undo is enough to leave nothing but paragraphs.
  expect(document.Content.map((element) => element.IsParagraph())).not.toContain(false);
});

test('paragraphs become as many columns as somebody asks for', () => {
  const document = editable('[a]/end');
  const properties = document.GetConvertTextToTableProps()!;
  // One paragraph in three columns makes a single row with two empty cells; the number asked for
  // counts even where there is not enough text.
  properties.put_ColsCount(3);
  document.ConvertTextToTable(properties);
  expect(textsOf(document.Content[0] as unknown as CTable)).toEqual(['a||']);
});

test.each([
  ['paragraphs', '</w:p><w:p>', ['a', 'b']],
  ['columns', '<w:r><w:tab/></w:r>', ['a|b']],
])('a field over several %s leaves its text in the cells', (_name, between, wanted) => {
  const char = (type: string): string => `<w:r><w:fldChar w:fldCharType="${type}"/></w:r>`;
  const code = '<w:r><w:instrText> TOC </w:instrText></w:r>';
  const start = `<w:p>${char('begin')}${code}${char('separate')}${run('a')}`;
  // What lies between a and b is either the end of a paragraph or a tab. The same field thus
  // reaches over two rows in one case and over two columns in the other.
  const document = openDocument(`${start}${between}${run('b')}${char('end')}</w:p>`);
  setHistory(new CHistory(document));
  document.SelectAll();
  document.ConvertTextToTable(document.GetConvertTextToTableProps()!);
  expect(textsOf(document.Content[0] as unknown as CTable)).toEqual(wanted);
  // The wrapping of the field is gone from the cells as well as from the text around them, while a
  // and b are still there.
  expect(document.GetAllParagraphs({ All: true }).flatMap((one) => one.GetAllFields())).toEqual([]);
});

test('text of two sections is no table', () => {
  const document = editable('[a/b]/end');
  // The section ends on the first of two paragraphs and would break off inside the table. On the
  // last paragraph it would be no obstacle.
  paragraphs(document)[0]!.Set_SectionPr(new SectPr(document));
  expect(document.GetConvertTextToTableProps()).toBeNull();
});

test('text beside a drop cap becomes a table with its first letter', () => {
  const document = editable('Once up^on/end');
  document.AddDropCap(c_oKweDropCap.Drop);
  // The cursor goes into the text and not into the letter, so the conversion must find the cap in
  // front of it without help.
  paragraphs(document)[1]!.Document_SetThisElementCurrent(false);
  document.ConvertTextToTable(document.GetConvertTextToTableProps()!);
  // The letter is back in its word before the cells are filled; otherwise the cell would begin
  // with "nce".
  expect(textsOf(document.Content[0] as unknown as CTable)).toEqual(['Once upon']);
  expect(document.Content[1]!.GetText()).toContain('end');
});

test('in the reading view text and drawings fit the window; the pages come back as they were', () => {
  // The indents are chosen to fail in a narrow window: 100 is more than the whole width of 80 set
  // below, and -20 would begin left of its edge.
  const document = doc(
    [200, 100],
    p('one two three four five six seven eight nine ten eleven twelve', ({ Pr }) => (Pr.Ind.Left = 100)),
    p('beside'),
    p('last', ({ Pr }) => (Pr.Ind.Left = -20)),
  );
  put(paragraphs(document)[1]!, anchored(shape('rect', 150, 30), 20, 10));
  document.RecalculateAllAtOnce(true);
  setHistory(new CHistory(document));
  // The layout is kept before the view changes, to be compared when the printed pages come back.
  const before = layoutOf(document);
  document.SetDocumentReadMode(80, 150, 1);
  document.RecalculateAllAtOnce();
  const [page] = document.Pages;
  const [first, second, last] = paragraphs(document);
  // Despite its negative indent, the last paragraph must begin inside the window.
  expect(last!.Lines[0]!.Ranges[0]!.XVisible).toBeGreaterThan(0);
  const [drawing] = second!.GetAllDrawingObjects();
  // The page is as wide as the window, but lower than its 150 because the text does not fill it.
  // The first paragraph breaks into several lines.
  expect([page!.Width, page!.Height < 150, first!.Lines.length > 1]).toEqual([80, true, true]);
  expect(first!.Lines.every(({ Ranges }) => Ranges[0]!.XEnd <= 80)).toBe(true);
  // The picture is 150 wide and has to shrink to stay within 80.
  expect(drawing!.X >= 0 && drawing!.X + drawing!.GraphicObj!.extX <= 80).toBe(true);
  // Beside it, no word would have room.
  expect(drawing!.Is_Inline()).toBe(true);
  // The reading view refuses typing but, as the next check shows, lets somebody add a comment.
  expect(document.EnterText('x')).toBe(false);
  const ofComment = historydescription_Document_AddComment;
  expect(document.CanPerformAction(false, undefined, null, false, ofComment)).toBe(true);
  // What asPrinted runs sees the real page, so the width is 200 even while the view shows 80.
  expect(document.asPrinted(() => document.SectPr.GetPageWidth())).toBe(200);

  document.SetDocumentPrintMode();
  document.RecalculateAllAtOnce();
  expect(layoutOf(document)).toEqual(before);
  // The view changed both the size of the picture and the way it stands in the text. Neither may
  // be left behind in the document.
  expect([drawing!.GraphicObj!.extX, drawing!.Is_Inline()]).toEqual([150, false]);
});

test('in the reading view text keeps apart from its number, however little room that has', () => {
  const hanging = (width: number): string =>
    paragraphXml(
      'text',
      `<w:numPr><w:ilvl w:val="0"/><w:numId w:val="1"/></w:numPr><w:ind w:left="${width}" w:hanging="${width}"/>`,
    );
  // The list begins at 21 and each number ends in ".1", so they are wide compared with the smaller
  // indents.
  const numbering =
    '<w:abstractNum w:abstractNumId="0"><w:lvl w:ilvl="0"><w:start w:val="21"/><w:numFmt w:val="decimal"/><w:lvlText w:val="%1.1"/></w:lvl></w:abstractNum><w:num w:numId="1"><w:abstractNumId w:val="0"/></w:num>';
  // Thirty indents from 400 to 980 in steps of 20 let the number end at many distances from its
  // text. A single width could pass by chance.
  const widths = Array.from({ length: 30 }, (_, index) => hanging(400 + 20 * index));
  const document = openDocument(widths.join(''), '', section(), { numbering });
  document.SetDocumentReadMode(60, 150, 1);
  document.RecalculateAllAtOnce();
  const gaps = document.GetAllParagraphs({ All: true }).map(({ Numbering }) => Numbering.WidthSuff);
  // The smallest gap decides, since one paragraph whose number touches its text is enough to fail.
  expect(Math.min(...gaps)).toBeGreaterThan(0.5);
});

test('a letter is shown as each recipient gets it, and stays a template', () => {
  const document = editable('Dear ^,/bye');
  document.SetMailMergeData(['Full name'], [{ 'Full name': 'Ann' }, { 'Full name': 'Ben' }]);
  // The list comes back as rows, with the names of the columns first and one row of values for
  // each recipient.
  expect(document.Get_MailMergeReceptionsList()).toEqual([['Full name'], ['Ann'], ['Ben']]);
  document.Add_MailMergeField('Full name');
  const text = (): string => document.Content[0]!.GetText({ ParaSeparator: '' });
  const seen = [text()];
  // There are two recipients, so index 5 is past the end and shows the last of them.
  for (const index of [0, 1, 5]) {
    document.Preview_MailMergeResult(index);
    seen.push(text());
  }
  // While a recipient is shown, typing is refused, or it would end up in a text that is about to
  // be replaced by the template.
  expect(document.EnterText('x')).toBe(false);
  document.EndPreview_MailMergeResult();
  expect([...seen, text()]).toEqual(['Dear «Full name»,', 'Dear Ann,', 'Dear Ben,', 'Dear Ben,', 'Dear «Full name»,']);
  // Previews leave no step behind: a single undo reaches the insertion of the field.
  document.Document_Undo();
  expect(text()).toBe('Dear ,');
  // Whoever writes the code sees the field, too.
  for (const code of ['NEXT', 'MERGEFIELD "Full name"']) document.AddComplexField(code);
  // Outside a preview each field shows a name between angle quotes, and NEXT has one as well.
  expect(text()).toBe('Dear «Next Record»«Full name»,');
  document.Preview_MailMergeResult(0);
  // NEXT moves on to the following recipient before the name is written, so the preview of the
  // first shows the second. It leaves no text itself.
  expect(text()).toBe('Dear Ben,');
});

test('letters can be made while somebody stands behind a merge field', () => {
  const document = editable('Dear ^');
  document.SetMailMergeData(['Name'], [{ Name: 'Ann' }]);
  document.Add_MailMergeField('Name');
  const line = document.Content[0] as Paragraph;
  // The cursor is to stand right behind the mark that ends the field. That mark is found through
  // the run that holds it, and adding 1 steps over it. Once the field has become plain text, this
  // place no longer exists.
  const place = line.Get_PosByElement(line.GetAllFields()[0]!.GetEndChar()!.GetRun()!)!;
  place.Add(1);
  line.Set_ParaContentPos(place);
  document.withMergedText(() => mergeLetters(document, document.MailMergeMap!));
  expect(line.GetText({ ParaSeparator: '' })).toBe('Dear Ann');
  // Nine signs are asked for and eight exist, so the whole line lies before the cursor, which has
  // found a valid place at its end.
  expect(line.getTextBeforeCursor(9)).toBe('Dear Ann');
});

test('an address has no free line for what its recipient lacks', () => {
  const field = (name: string): string =>
    `<w:fldSimple w:instr="MERGEFIELD ${name}"><w:r><w:t>?</w:t></w:r></w:fldSimple>`;
  // The second line joins two fields with a space and must go when both are empty, although the
  // space is still there. The fourth line is empty in the template itself and therefore stays.
  const lines = [
    field('Name'),
    `${field('Flat')}<w:r><w:t xml:space="preserve"> </w:t></w:r>${field('Street')}`,
    field('Town'),
    '',
    run('Hello'),
  ];
  const document = open(makeDocx({ body: lines.map((line) => `<w:p>${line}</w:p>`).join('') }));
  const text = (): string => document.GetText({ ParaSeparator: '|' });
  const template = text();
  document.SetMailMergeData(
    ['Name', 'Flat', 'Street', 'Town'],
    [
      { Name: 'Ann', Flat: '', Street: '', Town: 'Ulm' },
      { Name: 'Ben', Flat: '2', Street: 'Elm St', Town: 'York' },
    ],
  );
  const seen = [0, 1].map((index) => {
    document.Preview_MailMergeResult(index);
    return text();
  });
  document.EndPreview_MailMergeResult();
  expect([...seen, text()]).toEqual(['Ann|Ulm||Hello|', 'Ben|2 Elm St|York||Hello|', template]);
  mergeLetters(document, document.MailMergeMap!);
  // Merging writes the letters one behind the other into the same document, so they read exactly
  // like the two previews joined.
  expect(text()).toBe(seen.join(''));
});

test('amounts of a list are read as their column writes them', () => {
  const field = '<w:fldSimple w:instr="MERGEFIELD Pay \\# 0"><w:r><w:t>?</w:t></w:r></w:fldSimple>';
  const part = (type: string): string => `<w:r><w:fldChar w:fldCharType="${type}"/></w:r>`;
  const code = (text: string): string => `<w:r><w:instrText xml:space="preserve">${text}</w:instrText></w:r>`;
  // The merge field stands inside the code of the condition below, so its amount has to be read
  // before the two sides are compared.
  const pay = part('begin') + code('MERGEFIELD Pay') + part('separate') + code('1') + part('end');
  const condition = `${part('begin')}${code('IF ')}${pay}${code(' &gt; 10000 " much" " little"')}${part('separate')}${part('end')}`;
  const document = open(makeDocx({ body: `<w:p>${field}${condition}</w:p>` }));
  // With a comma as the decimal sign, 14,100 alone would read as 14.1. The other amount of the
  // column, 28,500.00, shows that its commas part thousands.
  vi.spyOn(document, 'GetDecimalSymbol').mockReturnValue(',');
  document.SetMailMergeData(['Pay'], [{ Pay: '14,100' }, { Pay: '28,500.00' }]);
  document.Preview_MailMergeResult(0);
  // The first field writes the amount without its comma, and as 14100 is more than 10000, the
  // condition gives "much".
  expect(document.GetText({ ParaSeparator: '' })).toBe('14100 much');
  document.EndPreview_MailMergeResult();
});

test('letters are of the day on which they are made, but for a locked date', () => {
  // The two paragraphs differ only in their lock, and both hold the stored year 1999.
  const day = (lock: string): string =>
    `<w:p><w:fldSimple w:instr="DATE \\@ yyyy" w:fldLock="${lock}"><w:r><w:t>1999</w:t></w:r></w:fldSimple></w:p>`;
  const document = open(makeDocx({ body: `${day('0')}${day('1')}` }));
  document.SetMailMergeData(['Name'], [{ Name: 'Ann' }]);
  document.Preview_MailMergeResult(0);
  const seen = document.GetText({ ParaSeparator: '|' });
  document.EndPreview_MailMergeResult();
  const template = document.GetText({ ParaSeparator: '|' });
  // The unlocked date shows the current year during the preview. The template afterwards has 1999
  // in both places again.
  expect([seen, template]).toEqual([`${new Date().getFullYear()}|1999|`, '1999|1999|']);
});

test('letters keep free lines that begin a page or keep tables apart', () => {
  const free = '<w:fldSimple w:instr="MERGEFIELD Flat"><w:r><w:t>?</w:t></w:r></w:fldSimple>';
  const table = `<w:tbl><w:tblGrid><w:gridCol w:w="900"/></w:tblGrid><w:tr><w:tc>${paragraphXml('a')}</w:tc></w:tr></w:tbl>`;
  // Both fields come out empty, so their paragraphs look like lines to be dropped. The first one
  // keeps two tables from running together, and the second begins a new page.
  const body = `${table}<w:p>${free}</w:p>${table}<w:p><w:pPr><w:pageBreakBefore/></w:pPr>${free}</w:p>${paragraphXml('b')}`;
  const document = open(makeDocx({ body }));
  document.SetMailMergeData(['Flat'], [{ Flat: '' }]);
  mergeLetters(document, document.MailMergeMap!);
  // The five elements are table, free line, table, free line and text; a dropped line would make
  // the list shorter.
  expect(document.Content.map((one) => one.IsTable())).toEqual([true, false, true, false, false]);
});

test('what a recipient has decides on the texts that hang on conditions', () => {
  const sign = (kind: string): string => `<w:r><w:fldChar w:fldCharType="${kind}"/></w:r>`;
  const field = (code: string, value: string): string =>
    `${sign('begin')}${code}${sign('separate')}${value}${sign('end')}`;
  const code = (text: string): string => `<w:r><w:instrText xml:space="preserve">${text}</w:instrText></w:r>`;
  // This merge field is part of the code of the condition, not of its result, so the comparison
  // needs its value for the recipient in view.
  const own = field(code(' MERGEFIELD sex '), code('m'));
  const condition = field(`${code(' IF ')}${own}${code(' = "m" "Mr" "Ms"')}`, '<w:r><w:t>Mr</w:t></w:r>');
  const document = open(makeDocx({ body: `<w:p>${condition}</w:p>` }));
  document.SetMailMergeData(['sex'], [{ sex: 'f' }, { sex: 'm' }]);
  const shown = [0, 1].map((index) => {
    document.Preview_MailMergeResult(index);
    return document.getAllFields()[0]!.GetFieldValueText();
  });
  // The stored result is "Mr", so the "Ms" of the first recipient proves that the condition was
  // decided anew.
  expect(shown).toEqual(['Ms', 'Mr']);
});

test('a condition on what a recipient has is written in braces, shown so, and saved as fields', () => {
  const document = editable('Dear ^,/bye');
  document.SetMailMergeData(
    ['sex', 'name'],
    [
      { sex: 'f', name: 'Ann' },
      { sex: 'm', name: 'Ben' },
    ],
  );
  // Braces enclose the fields within the code. A brace with a backslash in front opens none, so
  // the code is understood and reads back just as it was written.
  const code = ' IF {MERGEFIELD sex} = "m" "Mr {MERGEFIELD name}" "Ms \\{x" ';
  const field = document.AddComplexField(code)!;
  expect([field.codeInBraces(), field.isUnderstood()]).toEqual([code, true]);
  const text = (one = document): string => one.Content[0]!.GetText({ ParaSeparator: '' });
  document.EditComplexFieldInstruction(field, code.replace('Ms \\{x', 'Mrs'));
  // Saved before the first preview, so that the file holds the edited code with its fields and no
  // values of a recipient.
  const saved = save(document);
  const seen = [text()];
  for (const index of [0, 1]) {
    document.Preview_MailMergeResult(index);
    seen.push(text());
  }
  document.EndPreview_MailMergeResult();
  // Outside a preview the condition falls to its last text, the same that the first recipient
  // gets. The second one matches "m" and brings in the name from the field within.
  expect(seen).toEqual(['Dear Mrs,', 'Dear Mrs,', 'Dear Mr Ben,']);
  // The first undo takes back the edit of the code, and the next one the field itself.
  document.Document_Undo();
  expect(text()).toBe('Dear Ms \\{x,');
  document.Document_Undo();
  expect(text()).toBe('Dear ,');
  expect(open(saved).getAllFields()[0]!.codeInBraces()).toBe(code.replace('Ms \\{x', 'Mrs'));
});

test('letters hold plain text where their template asks for the recipient', () => {
  const code = (text: string): string => `<w:r><w:instrText xml:space="preserve">${text}</w:instrText></w:r>`;
  const char = (type: string): string => `<w:r><w:fldChar w:fldCharType="${type}"/></w:r>`;
  const field = (line: string, value: string): string =>
    `${char('begin')}${line}${char('separate')}<w:r><w:t>${value}</w:t></w:r>${char('end')}`;
  const sum = field(code('MERGEFIELD sum'), '1');
  const mail = char('begin') + code('MERGEFIELD mail') + char('separate') + code('?') + char('end');
  // The template has a condition that compares a merge field, the same merge field on its own, and
  // a link whose target is filled in by another.
  const document = open(
    makeDocx({
      body: `<w:p>${field(code('IF ') + sum + code(' &gt; 10 "much" "little"'), 'little')}${sum}${field(code('HYPERLINK "') + mail + code('"'), 'write')}</w:p>`,
    }),
  );
  document.SetMailMergeData(
    ['sum', 'mail'],
    [
      { sum: '20', mail: 'a@b.example' },
      { sum: '3', mail: 'c@d.example' },
    ],
  );
  mergeLetters(document, document.MailMergeMap!);
  const letters = open(save(document));
  // 20 is more than 10 and gives "much", while 3 gives "little". Conditions and amounts are plain
  // text now, so the links are the only fields left, each with the target of its recipient.
  expect(letters.GetText({ ParaSeparator: '|' })).toBe('much20write|little3write|');
  expect(letters.getAllFields().map((one) => one.GetInstructionLine())).toEqual([
    'HYPERLINK "a@b.example"',
    'HYPERLINK "c@d.example"',
  ]);
});

test('merge fields find their columns, write what these hold as they ask for it, and lead from label to label', () => {
  const field = (code: string): string =>
    `<w:fldSimple w:instr="${code.replaceAll('"', '&quot;')}"><w:r><w:t>?</w:t></w:r></w:fldSimple>`;
  // The codes do not match their columns letter by letter: First_name stands for "First name", and
  // "since" and "street" differ from theirs in case.
  const codes = [
    'MERGEFIELD First_name \\* Upper',
    'MERGEFIELD City \\b " of "',
    'MERGEFIELD since \\@ "d MMMM yyyy"',
    'MERGEFIELD Pay \\# "$#,##0"',
    'MERGEFIELD street',
  ];
  const label = `<w:p>${codes.map(field).join('')}</w:p>`;
  // The second label begins with NEXT, so a letter serves two recipients. Three of them need two
  // letters, and the last label stays blank.
  const document = open(makeDocx({ body: `${label}${label.replace('<w:p>', `<w:p>${field('NEXT')}`)}` }));
  const names = ['First name', 'City', 'Since', 'Pay', 'Street'];
  const rows = [
    ['Ann', 'Ulm', '3/15/2023', '2,500.40', 'A 1\nB'],
    ['Ben', '', 'May', '', ''],
    ['Cy', '', '', '', ''],
  ];
  document.SetMailMergeData(
    names,
    rows.map((row) => Object.fromEntries(row.map((value, index) => [names[index]!, value]))),
  );
  mergeLetters(document, document.MailMergeMap!);
  // The text of the \b switch is left out together with an empty city, and 2,500.40 is written as
  // $2,500. "May" is no full date and stands as it was given. The line break in the street is
  // kept.
  expect(document.GetText({ ParaSeparator: '|', NewLineSeparator: '/' })).toBe(
    'ANN of Ulm15 March 2023$2,500A 1/B|BENMay|CY||',
  );
});

test('names in text boxes are those of their labels, wherever in the first line the boxes are fixed', () => {
  const field = (code: string): string => `<w:fldSimple w:instr="${code}"><w:r><w:t>?</w:t></w:r></w:fldSimple>`;
  const name = `<w:p>${field('MERGEFIELD Name')}</w:p>`;
  const shape = `<wps:wsp><wps:spPr/><wps:txbx><w:txbxContent>${name}</w:txbxContent></wps:txbx><wps:bodyPr/></wps:wsp>`;
  const box = `<w:r><w:drawing><wp:inline><wp:extent cx="720000" cy="720000"/><wp:docPr id="1" name="b"/><a:graphic><a:graphicData uri="http://schemas.microsoft.com/office/word/2010/wordprocessingShape">${shape}</a:graphicData></a:graphic></wp:inline></w:drawing></w:r>`;
  const next = field('NEXT');
  // The cells hold a box alone, a box behind NEXT and a box in front of it. A line below with the
  // same field shows whose label the cell is.
  const cells = [box, next + box, box + next].map((line) => `<w:tc><w:p>${line}</w:p>${name}</w:tc>`);
  const document = open(
    makeDocx({ body: `<w:tbl><w:tr>${cells.join('')}</w:tr></w:tbl><w:p>${box}${next}${box}</w:p>` }),
  );
  const names = ['Ann', 'Ben', 'Cy', 'Di'];
  document.SetMailMergeData(
    ['Name'],
    names.map((one) => ({ Name: one })),
  );
  mergeLetters(document, document.MailMergeMap!);
  const texts = document.GetAllParagraphs({ All: true }).map((one) => one.GetText({ ParaSeparator: '' }).trim());
  // Each cell names its recipient twice, in the box and in the line below, even where the box
  // comes before NEXT. Outside the table a box keeps to its place: the one before NEXT still has
  // the third name, the one behind it the fourth.
  expect(texts.filter(Boolean)).toEqual(['Ann', 'Ann', 'Ben', 'Ben', 'Cy', 'Cy', 'Cy', 'Di']);
});

test('badges have the numbers of their recipients, those behind the last one none', () => {
  const field = (code: string): string => `<w:fldSimple w:instr="${code}"><w:r><w:t>1</w:t></w:r></w:fldSimple>`;
  // The picture of three zeros pads the number of the recipient, so 1 is written as 001.
  const badge = `${field('MERGEREC \\# 000')}<w:r><w:t xml:space="preserve"> </w:t></w:r>${field('MERGEFIELD Name')}`;
  const document = open(makeDocx({ body: `<w:p>${badge}</w:p><w:p>${field('NEXT')}${badge}</w:p>` }));
  document.SetMailMergeData(
    ['Name'],
    ['Ann', 'Ben', 'Cy'].map((one) => ({ Name: one })),
  );
  mergeLetters(document, document.MailMergeMap!);
  const texts = document.GetAllParagraphs({ All: true }).map((one) => one.GetText({ ParaSeparator: '' }).trim());
  // Two badges to a letter make four places for three recipients. The last badge must be blank,
  // without a number, or the filter would let it through.
  expect(texts.filter(Boolean)).toEqual(['001 Ann', '002 Ben', '003 Cy']);
  // The fields of the blank badge have to go as well, not just those that found a value.
  expect(document.getAllFields()).toHaveLength(0);
});

test('a template leaves recipients out, and has some on the letter of another, by its conditions', () => {
  const code = (text: string): string => `<w:r><w:instrText xml:space="preserve">${text}</w:instrText></w:r>`;
  const char = (type: string): string => `<w:r><w:fldChar w:fldCharType="${type}"/></w:r>`;
  const field = (...inner: string[]): string =>
    `${char('begin')}${inner.join('')}${char('separate')}${run('?')}${char('end')}`;
  const [paid, name] = ['Paid', 'Name'].map((column) => field(code(`MERGEFIELD ${column}`)));
  // Conditions are nested three deep: the value of Paid decides on "done" or "open", and that word
  // decides whether the recipient is skipped.
  const state = field(code('IF '), paid!, code(' = "yes" "done" "open"'));
  const skip = field(code('SKIPIF '), state, code(' = "done"'));
  // The star stands for any ending, so a name with B at its start puts the next recipient on the
  // second line of the same letter.
  const next = field(code('NEXTIF '), name!, code(' = "B*"'));
  const number = `${field(code('MERGESEQ'))}${run('/')}${field(code('MERGEREC'))}${run(':')}`;
  const document = open(
    makeDocx({ body: `<w:p>${skip}${number}${name}</w:p><w:p>${next}${run('and:')}${name}</w:p>` }),
  );
  // The pattern marks the first and the fourth as paid; these are the ones to be left out.
  const people = ['Ann', 'Ben', 'Cy', 'Di', 'Eve'].map((one) => ({ Name: one, Paid: /A|D/.test(one) ? 'yes' : 'no' }));
  document.SetMailMergeData(['Name', 'Paid'], people);
  // If the template skips everybody it is given, there is no letter at all.
  expect(document.groupRecipients([people[0]!, people[3]!])).toEqual([]);
  mergeLetters(document, people);
  // MERGESEQ counts those who are merged and MERGEREC gives their place in the list. The second
  // person begins as 1/2, the third follows on that letter as number two, and the fifth is
  // therefore 3/5.
  expect(document.GetText({ ParaSeparator: '|' })).toBe('1/2:Ben|and:Cy|3/5:Eve|and:Eve|');
});

test('addresses, greetings and dates are written for each recipient', () => {
  const code = (text: string): string => `<w:r><w:instrText xml:space="preserve">${text}</w:instrText></w:r>`;
  // The marks of the fields are in German, and the dates come out in that form: 12/31/2024 becomes
  // 31.12.2024.
  const char = (type: string): string =>
    `<w:r><w:rPr><w:lang w:val="de-DE"/></w:rPr><w:fldChar w:fldCharType="${type}"/></w:r>`;
  // Carriage returns part the code into several runs, so a placeholder can begin in one run and
  // end in another.
  const field = (...lines: string[]): string =>
    `<w:p>${char('begin')}${lines.map((line) => code(line.replace(/</g, '&lt;'))).join('<w:r><w:cr/></w:r>')}${char('separate')}<w:r><w:t>?</w:t></w:r>${char('end')}</w:p>`;
  // The \e switch names the country that is left out of its own addresses, so just the other two
  // end with theirs. The columns give no company, and no free line is left where it would stand.
  const address = [
    'ADDRESSBLOCK \\f "<<_TITLE0_ >><<_FIRST0_>><< _LAST0_>>',
    '<<_COMPANY_',
    '>><<_STREET1_',
    '>><<_POSTAL_ >><<_CITY_>><<',
    '_COUNTRY_>>" \\l 1031 \\c 2 \\e "Deutschland" \\d',
  ];
  // The \e text takes the place of the greeting where there is no name, as for the third
  // recipient.
  const greeting = 'GREETINGLINE \\f "<<_BEFORE_ Guten Tag >><<_TITLE0_>><< _LAST0_>><<_AFTER_ ,>>" \\e "Guten Tag,"';
  const dates = field('MERGEFIELD Seit') + field('MERGEFIELD Bis');
  const document = open(makeDocx({ body: field(...address) + field(greeting) + dates }));
  // Nobody says which column is which part of an address, so the parts must be found by these
  // German names.
  const names = ['Anrede', 'Vorname', 'Name', 'Straße', 'PLZ', 'Ort', 'Land', 'Seit', 'Bis'];
  const rows = [
    ['Frau', 'Eva', 'Roth', 'Weg 1', '10115', 'Berlin', 'Deutschland', '12/31/2024', '3/1/2026'],
    ['', 'Ann', 'Poe', '2 Elm St', '60601', 'Chicago', 'USA', '2/1/2025', ''],
    ['', '', '', 'Gasse 3', '1010', 'Wien', 'Österreich', '', ''],
  ];
  document.SetMailMergeData(
    names,
    rows.map((row) => Object.fromEntries(row.map((value, index) => [names[index]!, value]))),
  );
  mergeLetters(document, document.MailMergeMap!);
  // The order of city and postal code follows the country: the number comes first in Berlin and
  // Wien, and behind the city in Chicago.
  expect(document.GetText({ ParaSeparator: '|', NewLineSeparator: '/' }).split('|')).toEqual([
    'Frau Eva Roth/Weg 1/10115 Berlin',
    'Guten Tag Frau Roth,',
    '31.12.2024',
    '01.03.2026',
    'Ann Poe/2 Elm St/Chicago 60601/USA',
    'Guten Tag Poe,',
    '01.02.2025',
    '',
    'Gasse 3/1010 Wien/Österreich',
    'Guten Tag,',
    '',
    '',
  ]);
});

test('many letters are made step by step; who stops that has the template as it was', async () => {
  const field = '<w:fldSimple w:instr="MERGEFIELD name"><w:r><w:t>?</w:t></w:r></w:fldSimple>';
  const document = open(makeDocx({ body: `<w:p>${field}</w:p>` }));
  document.SetMailMergeData(['name'], [{ name: 'a' }, { name: 'b' }, { name: 'c' }]);
  const given: string[] = [];
  const giveDocument = (name: string): void => void given.push(name);
  // The finished file is handed to the parent window, which is replaced here by an object that
  // notes the names.
  vi.stubGlobal('window', { parent: { APP: { giveDocument } } });
  // Each letter takes longer than people wait for an answer.
  let time = 0;
  // The clock moves on by 1000 with each reading, so the merge finds its time used up and pauses
  // between the letters.
  const clock = vi.spyOn(performance, 'now').mockImplementation(() => (time += 1000));
  const steps: number[] = [];
  const make = (last: number): Promise<boolean> => {
    // Ending the preview from within a notice is how the merge is stopped. No step has the index
    // -1, so that call runs to the end.
    const sendEvent = (_event: string, index: number): void => {
      steps.push(index);
      if (index === last) document.EndPreview_MailMergeResult();
    };
    const shareBeforePreview = (): void => undefined;
    // The real methods are reached through the prototype, and the members that this test replaces
    // are laid over them.
    const api = Object.assign(Object.create(mailMergeApi), { logicDocument: document, sendEvent, shareBeforePreview });
    return api.kwe_MailMerge('letters.docx');
  };
  try {
    // The values are worked out from left to right, so given.length is read after the stopped
    // merge and before the full one. The steps are a single 0 from the first, and then 0 and 1
    // from the second.
    expect([await make(0), given.length, await make(-1), given, steps]).toEqual([
      true,
      0,
      true,
      ['letters.docx'],
      [0, 0, 1],
    ]);
  } finally {
    // Runs even if the check above fails, since the clock and the window are shared with later
    // tests.
    clock.mockRestore();
    vi.unstubAllGlobals();
  }
  // Neither the stopped merge nor the full one may leave letters in the open document or keep it
  // in the preview.
  expect([document.GetText({ ParaSeparator: '|' }), document.MailMergePreview]).toEqual(['?|', false]);
});

test('formulas reckon with the money and the shares of each recipient', () => {
  const document = editable('^/');
  document.SetMailMergeData(
    ['sum', 'share'],
    [
      { sum: '£1,200.50', share: '3.5%' },
      { sum: '(£12.00)', share: '50%' },
    ],
  );
  // The first recipient gives (1200.50 + 1) × 0.035 × 100 = 4205.25. An amount in parentheses is
  // negative, so the second gives (−12 + 1) × 0.5 × 100 = −550.
  document.AddComplexField('=SUM({MERGEFIELD sum},1)*{MERGEFIELD share}*100 \\# "£,0.00"');
  const shown = [0, 1].map((index) => {
    document.Preview_MailMergeResult(index);
    return document.Content[0]!.GetText({ ParaSeparator: '' });
  });
  expect(shown).toEqual(['£4,205.25', '-£550.00']);
});

test('what refers to a place of a letter, repeats it or reckons with it does so in each letter', () => {
  const code = (text: string): string => `<w:r><w:instrText xml:space="preserve">${text}</w:instrText></w:r>`;
  const char = (type: string): string => `<w:r><w:fldChar w:fldCharType="${type}"/></w:r>`;
  const field = (line: string): string =>
    `${char('begin')}${line}${char('separate')}<w:r><w:t>?</w:t></w:r>${char('end')}`;
  // The bookmark encloses the merge field. The reference, the formula and the link all go by its
  // name, which would be ambiguous if several letters had the same one.
  const mark = '<w:bookmarkStart w:id="1" w:name="sum"/>';
  const link = '<w:hyperlink w:anchor="sum"><w:r><w:t>up</w:t></w:r></w:hyperlink>';
  const document = open(
    makeDocx({
      body: `<w:p>${mark}${field(code('MERGEFIELD sum'))}<w:bookmarkEnd w:id="1"/>${field(code('REF sum \\h'))}${field(code('=sum*2'))}${link}</w:p>`,
    }),
  );
  document.SetMailMergeData(['sum'], [{ sum: '20' }, { sum: '3' }, { sum: '4' }]);
  mergeLetters(document, document.MailMergeMap!);
  const letters = open(save(document));
  // A letter reads as the amount, the amount repeated, its double and the text of the link: 20,
  // 20, 40 and "up" make "202040up".
  expect(letters.GetText({ ParaSeparator: '|' })).toBe('202040up|336up|448up|');
  const { BookmarksManager: manager } = letters;
  // The last letter keeps the plain name, and those before it get a number behind theirs.
  expect([0, 1, 2].map((index) => manager.GetName(index))).toEqual(['sum_1', 'sum_2', 'sum']);
  // The codes have to follow the new names, or an update would take the amount of another letter.
  expect(letters.getAllFields().map((one) => one.GetInstructionLine())).toEqual(
    ['sum_1', 'sum_2', 'sum'].flatMap((name) => [`REF ${name} \\h`, `=${name}*2`]),
  );
  expect(
    paragraphs(letters).flatMap(({ Content }) =>
      Content.filter(({ Type }) => Type === para_Hyperlink).map((one) => (one as ParaHyperlink).Anchor),
    ),
  ).toEqual(['sum_1', 'sum_2', 'sum']);
});

test('forms share values within a letter, and with no other one', () => {
  const form = (key: string): string =>
    `<w:sdt><w:sdtPr><pf:form xmlns:pf="urn:pravik:forms" pf:key="${key}"/></w:sdtPr><w:sdtContent>${run('?')}</w:sdtContent></w:sdt>`;
  // Two forms have the same key and share a value. The third key already looks like one with a
  // number, so a simple ending could make it collide with another.
  const document = open(makeDocx({ body: `<w:p>${form('name')}${form('name')}${form('by_1')}</w:p>` }));
  mergeLetters(document, [{}, {}, {}]);
  const forms = open(save(document)).GetFormsManager().GetAllForms();
  // The keys of the last letter stay as they are, while the others get two underscores and a
  // number, which turns by_1 into by_1__1. Equal keys stay equal within a letter.
  expect(forms.map((one) => one.GetFormKey())).toEqual(
    ['__1', '__2', ''].flatMap((own) => [`name${own}`, `name${own}`, `by_1${own}`]),
  );
});

test('lists begin anew in each letter, also those of styles', () => {
  const level = '<w:start w:val="1"/><w:numFmt w:val="decimal"/><w:lvlText w:val="%1."/>';
  const list = (id: number): string =>
    `<w:abstractNum w:abstractNumId="${id}"><w:lvl w:ilvl="0">${level}</w:lvl></w:abstractNum>`;
  const listed = (settings: string): string => `<w:p><w:pPr>${settings}</w:pPr><w:r><w:t>x</w:t></w:r></w:p>`;
  // These paragraphs name their list themselves, while the third one in the body has its list only
  // through the style Clause.
  const own = listed('<w:numPr><w:ilvl w:val="0"/><w:numId w:val="1"/></w:numPr>');
  const document = open(
    makeDocx({
      body: own + own + listed('<w:pStyle w:val="Clause"/>'),
      parts: {
        numbering: `${list(0)}${list(1)}<w:num w:numId="1"><w:abstractNumId w:val="0"/></w:num><w:num w:numId="2"><w:abstractNumId w:val="1"/></w:num>`,
        styles:
          '<w:style w:type="paragraph" w:styleId="Clause"><w:name w:val="Clause"/><w:pPr><w:numPr><w:numId w:val="2"/></w:numPr></w:pPr></w:style>',
      },
    }),
  );
  mergeLetters(document, [{}, {}, {}]);
  document.RecalculateAllAtOnce(true);
  // Each letter counts 1, 2 in the first list and 1 in the list of the style. Without a new start
  // the second letter would go on with 3.
  expect(paragraphs(document).map((one) => one.GetNumberingText(false))).toEqual(
    [1, 2, 3].flatMap(() => ['1.', '2.', '1.']),
  );
});

test('each letter has the pages of its template, and headers with its own recipient', () => {
  const document = editable('Dear ^,/terms/bye');
  document.SetMailMergeData(['name'], [{ name: 'Ann' }, { name: 'Ben' }, { name: 'Cy' }]);
  document.Add_MailMergeField('name');
  const [, end] = paragraphs(document);
  const letter = new SectPr(document);
  end!.Set_SectionPr(letter);
  const header = document.createHdrFtr(letter, hdrftr_Header, false, false);
  // The header gets a copy of the line with the merge field, so it has to be filled in for each
  // recipient like the text.
  header.Content.fillWithCopies([document.Content[0]!]);
  document.createHdrFtr(document.GetFinalSectPr(), hdrftr_Footer, false, false);
  // The last section is turned on its side, so that the two sections of a letter can be told apart
  // by their width.
  document.GetFinalSectPr().SetPageSize(297, 210);
  document.RecalculateAllAtOnce(true);
  mergeLetters(document, document.MailMergeMap!);

  const merged = open(save(document));
  const sections = [...merged.GetAllSectPrParagraphs().map((one) => one.Get_SectionPr()!), merged.GetFinalSectPr()];
  const shown = (one: HeaderFooter | null): string | undefined =>
    (one as CHeaderFooter | null)?.Content.GetText({ ParaSeparator: '' });
  // The first section of the template has no footer, yet an empty one is expected in each letter.
  // A section without one takes over that of the section before, which here would belong to the
  // previous letter.
  expect(
    sections.map((one) => [Math.round(one.PageSize.W), shown(one.HeaderDefault), shown(one.FooterDefault)]),
  ).toEqual([
    [210, 'Dear Ann,', ''],
    [297, undefined, ''],
    [210, 'Dear Ben,', ''],
    [297, undefined, ''],
    [210, 'Dear Cy,', ''],
    [297, undefined, ''],
  ]);
  expect(merged.GetText({ ParaSeparator: '|' })).toBe('Dear Ann,|terms|bye|Dear Ben,|terms|bye|Dear Cy,|terms|bye|');
});

test('vouchers are numbered on from letter to letter as an update numbers them, notes anew in each', () => {
  const field = (code: string): string => `<w:fldSimple w:instr="${code}"><w:r><w:t>?</w:t></w:r></w:fldSimple>`;
  // The number lies in a bookmark that REF repeats on the same line, so both must show the number
  // of the same letter.
  const marked = `<w:bookmarkStart w:id="1" w:name="No"/>${field('SEQ Voucher \\# &quot;0000&quot;')}<w:bookmarkEnd w:id="1"/>`;
  const notes = '<w:r><w:footnoteReference w:id="2"/></w:r><w:r><w:endnoteReference w:id="2"/></w:r>';
  const noteOf = (kind: string): string => `<w:${kind} w:id="2">${paragraphXml('note')}</w:${kind}>`;
  const document = open(
    makeDocx({
      body: `<w:p>${marked}${run('-')}${field('MERGEFIELD name')}${run('-')}${field('REF No')}${notes}</w:p>`,
      parts: { footnotes: noteOf('footnote'), endnotes: noteOf('endnote') },
    }),
  );
  mergeLetters(document, [{ name: 'Ann' }, { name: 'Ben' }, { name: 'Cem' }]);
  const letters = open(save(document));
  const text = (): string => letters.GetText({ ParaSeparator: '|' });
  expect(text()).toBe('0001-Ann-0001|0002-Ben-0002|0003-Cem-0003|');
  // An update may change nothing: the numbers written by the merge are already those that the
  // fields reckon for themselves.
  letters.UpdateFields();
  expect(text()).toBe('0001-Ann-0001|0002-Ben-0002|0003-Cem-0003|');
  const all = [...letters.GetFootnotesList(), ...letters.GetEndnotesList()];
  // Every letter has one footnote and one endnote, each with the number 1 on its own page, counted
  // from 0.
  expect(all.map((note) => `${note.GetNumber()} on ${note.GetAbsolutePage(0)}`)).toEqual(
    ['footnote', 'endnote'].flatMap(() => [0, 1, 2].map((page) => `1 on ${page}`)),
  );
});

test('figures of each letter have the numbers that its own list of them names', () => {
  const field = (code: string, text: string): string =>
    `<w:fldSimple w:instr="${code}"><w:r><w:t>${text}</w:t></w:r></w:fldSimple>`;
  // The list asks for "Figure" while the sequence is written "figure"; they belong together
  // despite the case.
  const list = field('TOC \\c &quot;Figure&quot;', 'Figure 1');
  const body = `<w:p>${list}</w:p><w:p>${run('Figure')}${field('SEQ figure', '1')}</w:p><w:p>${field('SEQ No', '1')}</w:p>`;
  const document = open(makeDocx({ body }));
  mergeLetters(document, [{}, {}]);
  // The figure begins at 1 in the second letter, as the list there says. No list names the other
  // sequence, so that one goes on to 2.
  expect(document.GetText({ ParaSeparator: '|' })).toBe('Figure 1|Figure1|1|Figure 1|Figure1|2|');
});

test('references in letters of several sections know their endnotes, which go on from letter to letter', () => {
  const field = '<w:fldSimple w:instr="NOTEREF n"><w:r><w:t>i</w:t></w:r></w:fldSimple>';
  const note = '<w:r><w:endnoteReference w:id="2"/></w:r>';
  const marked = `<w:bookmarkStart w:id="1" w:name="n"/>${note}<w:bookmarkEnd w:id="1"/>`;
  // The note and the reference to it stand in different sections, so looking within one section
  // would not find the number.
  const body = `<w:p><w:pPr><w:sectPr/></w:pPr>${marked}</w:p><w:p>${field}</w:p>`;
  const endnotes = `<w:endnote w:id="2">${paragraphXml('note')}</w:endnote>`;
  const document = open(makeDocx({ body, parts: { endnotes } }));
  mergeLetters(document, [{}, {}, {}]);
  // The paragraph with the note has no text of its own, hence the empty parts. Each reference
  // shows the number of the note in its own letter, while the notes count on.
  expect(document.GetText({ ParaSeparator: '|' })).toBe('|i||ii||iii|');
});

test.each([
  ['of one section', '', [2, 1], ['2', '2', '1']],
  ['of several', '<w:p><w:pPr><w:sectPr/></w:pPr></w:p>', [3, 2], ['', '3', '3', '', '2']],
])('letters %s count their own pages', (_name, begin, inText, inFooters) => {
  const count = '<w:fldSimple w:instr="NUMPAGES"><w:r><w:t>?</w:t></w:r></w:fldSimple>';
  const lines = '<w:fldSimple w:instr="MERGEFIELD lines"><w:r><w:t>?</w:t></w:r></w:fldSimple>';
  const document = open(makeDocx({ body: `${begin}<w:p>${count}</w:p><w:p>${lines}</w:p>` }));
  const footer = document.createHdrFtr(document.GetFinalSectPr(), hdrftr_Footer, false, false);
  // The paragraph before the last holds the page count, which is thus asked for in the text and in
  // the footer alike.
  footer.Content.fillWithCopies([document.Content.at(-2)!]);
  document.RecalculateAllAtOnce(true);
  // Seventy line breaks push the first letter onto a second page, and one line leaves the other on
  // a single page. An extra section in front adds one page to each.
  mergeLetters(document, [{ lines: 'x\n'.repeat(70) }, { lines: 'x' }]);

  const letters = open(save(document));
  letters.RecalculateAllAtOnce(true);
  // A single digit can only be a page count here; the lines of x and the empty paragraph of the
  // section are dropped.
  const texts = letters.Content.map((one) => one.GetText({ ParaSeparator: '' })).filter((text) => /^\d$/.test(text));
  expect(texts.map(Number)).toEqual(inText);
  const footers = letters.Pages.map((_, page) => {
    // One footer serves several pages, so it is told which page it stands on before its value is
    // asked for.
    letters.HdrFtr.GetHdrFtr(page, false)?.Set_Page(page);
    const [shown] = letters.HdrFtr.GetHdrFtr(page, false)?.Content.GetAllParagraphs({ All: true }) ?? [];
    // A count that is still a field gives its live value; one that has become plain text is read
    // as text below.
    const live = shown?.GetAllFields(false).map((field) => field.liveValue());
    return live?.[0] ?? shown?.GetText({ ParaSeparator: '' });
  });
  // The empty entries are the pages of the extra section, whose footer has no count.
  expect(footers).toEqual(inFooters);
});

test.each<[string, (document: CDocument) => void]>([
  ['becomes a table', (document) => document.ConvertTextToTable(document.GetConvertTextToTableProps()!)],
  ['begins with a drop cap', (document) => document.AddDropCap(c_oKweDropCap.Drop)],
])('text that %s while changes are tracked is there when all are rejected', (_name, change) => {
  const document = editable('one^ two/end');
  const told: unknown[] = [];
  const sendEvent = (_name: string, notice: unknown): void => void told.push(notice);
  // The notice goes out through the global editor, so a small one that collects the notices is put
  // in its place.
  setEditor({ WordControl: { m_oLogicDocument: document }, sendEvent } as unknown as EditorApi);
  document.TrackRevisions = true;
  change(document);
  // Neither change can be recorded for review, and the person at the keyboard must be told so.
  expect(told).toContain(c_oKweError.ID.NotTracked);
  document.TrackRevisions = false;
  setEditor(null);
  document.RejectAllRevisionChanges(true);
  const texts = document.GetAllParagraphs({ All: true }).map((one) => one.GetText().trim());
  // Nothing was marked as added, so rejecting takes no text away. The words are joined because a
  // table and a cap part them differently.
  expect(texts.join('')).toBe('one twoend');
});

test('a new paragraph that is joined with an old one looks on there, until the changes are rejected', () => {
  const document = editable('new^/old');
  setEditor({ WordControl: { m_oLogicDocument: document }, sendEvent: () => undefined } as unknown as EditorApi);
  const [added] = paragraphs(document);
  added!.Set_Align(align_Center);
  document.TrackRevisions = true;
  // With its end marked as added, the first paragraph counts as new, while the second one was
  // there before.
  added!.GetParaEndRun()!.SetReviewType(reviewtype_Add, true);
  // The cursor stands at the end of the new paragraph, so deleting forward joins it with the old
  // one.
  document.Remove(1);
  document.TrackRevisions = false;
  setEditor(null);
  const aligned = () => paragraphs(document).map((one) => [one.GetText().trim(), one.Pr.Jc]);
  // As long as the changes stand, the joined paragraph is centred like the new one.
  expect(aligned()).toEqual([['newold', align_Center]]);
  document.RejectAllRevisionChanges(true);
  // Rejecting gives it the settings of the old paragraph, which had no alignment. The text was
  // never marked as added, so it stays.
  expect(aligned()).toEqual([['newold', undefined]]);
});
