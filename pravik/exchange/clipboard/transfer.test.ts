/*
 * Checks copying and pasting of text by whole documents in memory. Most tests take the editor's
 * own data from a `CopyProcessor`, hand them to a `PasteProcessor` of another document and compare
 * texts, numbers, styles or fields; others paste again into the same document, paste plain text,
 * or read the HTML, text and Markdown that are made. In the strings for `documentOf`, a slash
 * parts paragraphs, brackets hold the selection and a caret is the cursor. The chosen way to paste
 * is global state in `g_specialPasteHelper`, so tests that set it switch `specialPasteStart` off
 * again in a `finally`.
 */
import { beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { documentOf, paragraphs, runsOf, useHistory } from '../../../tests/editing.ts';
import { useFontPack } from '../../../tests/fontPack.ts';
import { openDocument, p as textParagraph } from '../../../tests/openedDocument.ts';
import { filesOf, textOf } from '../../../tests/savedDocument.ts';
import { table, textsOf } from '../../../tests/tables.ts';
import { doc, p } from '../../../tests/wordDocument.ts';
import { inline, picture, put } from '../../../tests/wordDrawings.ts';
import '../../word/index.ts';
import { WaitingChanges } from '../../common/api/WaitingChanges.ts';
import { styletype_Paragraph, styletype_Table } from '../../common/base/codes/binary/documentProperties.ts';
import { c_oSpecialPasteProps as options } from '../../common/base/codes/clipboard.ts';
import { c_oKweError } from '../../common/base/codes/editorNotices.ts';
import {
  c_oKweNumberingFormat as levelFormats,
  c_oKweNumberingLevel as levels,
  c_oKweMultiLevelNumbering as lists,
} from '../../common/base/codes/numberingFormats.ts';
import { break_Line } from '../../common/base/codes/paraItems.ts';
import { align_Center, c_oKweDropCap, reviewtype_Remove, tab_Right } from '../../common/base/codes/textFormatting.ts';
import { History, setEditor } from '../../common/base/globals.ts';
import type { EditorApi } from '../../common/base/services.ts';
import { CreateUniColorRGB } from '../../common/format/colors/CUniColor.ts';
import { CreateUnifillSolidFillSchemeColorByIndex } from '../../common/format/fills/createFill.ts';
import { CParaTab, CParaTabs } from '../../common/formatting/paragraph/CParaTabs.ts';
import { NumPr } from '../../common/formatting/paragraph/NumPr.ts';
import { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import { ParaTextPr } from '../../common/formatting/text/ParaTextPr.ts';
import { computeFillColor } from '../../common/formatting/themeColors.ts';
import type { CHistory } from '../../common/history/CHistory.ts';
import { CCommentData } from '../../word/annotations/CCommentData.ts';
import { CParagraphBookmark } from '../../word/annotations/CParagraphBookmark.ts';
import { CBlockLevelSdt } from '../../word/controls/CBlockLevelSdt.ts';
import { CInlineLevelSdt } from '../../word/controls/CInlineLevelSdt.ts';
import { CSdtCheckBoxPr } from '../../word/controls/sdtRecords.ts';
import type { CDocument } from '../../word/document/CDocument.ts';
import { CSdtFormPr } from '../../word/forms/formRecords.ts';
import { CHeaderFooter } from '../../word/headers-footers/CHeaderFooter.ts';
import { ParaMath } from '../../word/math/ParaMath.ts';
import type { CNum } from '../../word/numbering/CNum.ts';
import type { Paragraph } from '../../word/paragraph/Paragraph.ts';
import { CRunBreak } from '../../word/run/elements/CRunBreak.ts';
import type { ParaRun } from '../../word/run/ParaRun.ts';
import { SectPr } from '../../word/sections/SectPr.ts';
import { CStyle } from '../../word/styles/CStyle.ts';
import { CStyles } from '../../word/styles/CStyles.ts';
import type { CTable } from '../../word/table/CTable.ts';
import { CMarkdownConverter } from './CMarkdownConverter.ts';
import { CopyProcessor } from './CopyProcessor.ts';
import { CSpecialPasteHelper, g_specialPasteHelper } from './CSpecialPasteHelper.ts';
import { PasteProcessor } from './PasteProcessor.ts';

beforeAll(useFontPack);
// Comes before each test, not once, since many tests undo through the global `History` and expect
// a single step to take back their own paste and no more.
beforeEach(useHistory);

/**
 * Puts a new style sheet into the document that it is given and returns that same document, so the
 * call can stand around `documentOf`. Styles that were set before are gone.
 */
const withStyles = (document: CDocument): CDocument => {
  document.Styles = new CStyles();
  return document;
};
/** Everything has come already. */
const apiOf = (logicDocument: CDocument) => ({
  logicDocument,
  waitingChanges: new WaitingChanges(() => undefined),
  // Hands the promise back untouched, and `pre_Paste` below runs its callback at once. A paste is
  // therefore finished when the call returns, and tests can look at the target in the next line.
  tellPictures: <Pictures>(coming: Promise<Pictures>) => coming,
  tellPictureError: () => undefined,
  pre_Paste: (_fonts: unknown, _images: unknown, callback: () => void): void => callback(),
});
/**
 * Makes a new processor for each paste, so nothing of an earlier paste is left in it. The same
 * document serves as the one of the API and as the target.
 */
const paste = (target: CDocument): PasteProcessor => new PasteProcessor(apiOf(target), target);
/**
 * One string for each block of the body, without paragraph marks and list labels, so that cases
 * can be written as plain words.
 */
const texts = (document: CDocument): string[] =>
  document.Content.map((element) => element.GetText({ ParaSeparator: '', Numbering: false }));

/**
 * The processor takes what is selected at this moment. Tests may remove the selection or move the
 * cursor afterwards and still paste from it.
 */
const copied = (source: CDocument): CopyProcessor => new CopyProcessor(source);
/** What is selected, as it comes to another document when only its text is wanted. */
function pastedAsText(source: CDocument, plainText = copied(source).getText()): string[] {
  // The option is global and must be set before the paste reads it. The target is an empty
  // paragraph, so the result shows only what the paste itself has made.
  const target = withStyles(documentOf('^'));
  g_specialPasteHelper.specialPasteStart = true;
  g_specialPasteHelper.specialPasteProps = options.keepTextOnly;
  try {
    // The plain text is put on the processor before the paste, as it would come along on a
    // clipboard. An empty string plays a source that offers none, and then labels may turn out
    // differently.
    Object.assign(paste(target), { plainText }).pasteDocumentData(payload(source));
    return target.Content.map((element) => element.GetText({ ParaSeparator: '', TabSymbol: '→' }));
  } finally {
    g_specialPasteHelper.specialPasteStart = false;
  }
}
/**
 * `getInternal` begins with a marker that tells whose data these are, and `pasteDocumentData`
 * wants what follows it. Cutting by the length of the marker keeps the two in step.
 */
const payload = (source: CDocument): string => copied(source).getInternal().slice('docData;'.length);

// The first copied line joins the text before the cursor, and the last one the text behind it:
// "b/c" into "x^y" gives "xb" and "cy". A selection that reaches the start of the next line, as in
// "[ab/]", brings the line end along, so "y" stands alone.
test.each([
  ['a[bc]d', 'x^y', ['xbcy']],
  ['a[b/c]d', 'x^y', ['xb', 'cy']],
  ['[ab/]cd', 'x^y', ['xab', 'y']],
])('%s goes from one document into %s of another, and back out by one step', (source, target, expected) => {
  const data = payload(withStyles(documentOf(source)));
  const document = withStyles(documentOf(target));
  const before = texts(document);
  // The answer is true when the data were understood and taken. It is checked apart from the text,
  // since callers rely on it.
  expect(paste(document).pasteDocumentData(data)).toBe(true);
  expect(texts(document)).toEqual(expected);
  // A single undo has to bring the old text back, however many paragraphs the paste has touched.
  (History as CHistory).Undo();
  expect(texts(document)).toEqual(before);
});

// Tracked changes, hidden text and a field with a condition hold more than is seen, while a page
// number field does not. The second value of each case says what is expected of `hasUnseen`.
test.each([
  ['<w:r><w:t>plain</w:t></w:r>', false],
  ['<w:del w:id="1" w:author="Ann"><w:r><w:delText>gone</w:delText></w:r></w:del><w:r><w:t>x</w:t></w:r>', true],
  ['<w:ins w:id="1" w:author="Ann"><w:r><w:t>new</w:t></w:r></w:ins>', true],
  ['<w:r><w:rPr><w:vanish/></w:rPr><w:t>hidden</w:t></w:r><w:r><w:t>x</w:t></w:r>', true],
  ['<w:fldSimple w:instr="PAGE"><w:r><w:t>1</w:t></w:r></w:fldSimple>', false],
  ['<w:fldSimple w:instr="IF 1 = 1 a b"><w:r><w:t>a</w:t></w:r></w:fldSimple>', true],
])('a copy knows whether its own data say more than people see: %s', (runs, isMore) => {
  const document = openDocument(`<w:p>${runs}</w:p><w:p/>`, '', '');
  document.SelectAll();
  expect(copied(document).hasUnseen()).toBe(isMore);
});

test('lines of a paragraph are parted in plain text as office programs write it', () => {
  const document = withStyles(documentOf('^'));
  paste(document).pasteText('a\u000bb\u0001c\nd');
  const lines = paragraphs(document).map((one) => one.GetText({ ParaSeparator: '', NewLineSeparator: '¬' }));
  expect(lines).toEqual(['a¬bc', 'd']);
});

test('a long text is packed on its way to another document', () => {
  // Five letters 60,000 times are 300,000 characters, so data below 100,000 can only come from
  // packing. The text is compared as well, since a small payload that loses words would pass the
  // first check.
  const long = 'long '.repeat(60_000);
  const data = payload(withStyles(documentOf(`[${long}]`)));
  expect(data.length).toBeLessThan(100_000);
  const document = withStyles(documentOf('^'));
  paste(document).pasteDocumentData(data);
  expect(texts(document)).toEqual([long]);
});

test('lists, styles and tables find their place in another document', () => {
  const source = withStyles(documentOf('[one/two/three]'));
  // Both paragraphs hang on one list, at levels 0 and 1. The list has an id of the source, which
  // means nothing in the target.
  const num = source.Numbering.CreateNum();
  num.CreateDefault(lists.Numbered);
  const [first, second] = paragraphs(source);
  first!.SetNumPr(num.Id, 0);
  second!.SetNumPr(num.Id, 1);
  // A copy of a built-in style under a new name is a style that the target cannot have, so the
  // paste must bring it along and not just find it by name.
  const mine = source.Styles!.Get(source.Styles!.GetStyleIdByName('heading 2'))!.Copy();
  mine.Set_Name('Mine');
  first!.Pr.PStyle = source.Styles!.Add(mine);
  const target = withStyles(documentOf('^'));
  paste(target).pasteDocumentData(payload(source));
  const [one, two] = paragraphs(target);
  expect(target.Styles!.GetName(one!.Pr.PStyle!)).toBe('Mine');
  expect([one!.Pr.NumPr?.Lvl, two!.Pr.NumPr?.Lvl]).toEqual([0, 1]);
  // The id must lead to a list of the target. The next check asks for the same id on both items,
  // for two lists would count apart.
  expect(target.Numbering.GetNum(one!.Pr.NumPr!.NumId!)).not.toBeNull();
  expect(two!.Pr.NumPr!.NumId).toBe(one!.Pr.NumPr!.NumId);
});

test('a table of many columns keeps its words whole on a page that is narrower than they are', () => {
  // Widths in this markup are twentieths of a point: 11906 is a page of 210 mm. Margins of 500
  // leave 10906 for text in the source, and margins of 1700 leave only 8506 in the target.
  const wide = (margins: string, body: string): CDocument =>
    openDocument(
      `${body}<w:p/><w:sectPr><w:pgSz w:w="11906" w:h="16838"/><w:pgMar ${margins} w:top="900" w:bottom="900"/></w:sectPr>`,
      '',
      '',
    );
  const cells = Array.from(
    { length: 12 },
    (_, at) => `<w:tc>${textParagraph(at % 3 ? '31.12.2025' : '1,250.00')}</w:tc>`,
  );
  // Twelve columns of 1200 are 14400 together, more than either page has room for, so the widths
  // must be worked out anew from the words in the cells.
  const grid = '<w:gridCol w:w="1200"/>'.repeat(12);
  const source = wide(
    'w:left="500" w:right="500"',
    `<w:tbl><w:tblGrid>${grid}</w:tblGrid><w:tr>${cells.join('')}</w:tr></w:tbl>`,
  );
  source.SelectAll();
  const target = wide('w:left="1700" w:right="1700"', '');
  paste(target).pasteDocumentData(payload(source));
  // Column widths exist only after layout, so it has to be run before `CellNeeds` and
  // `TableGridCalc` are read.
  target.RecalculateAllAtOnce(true);
  const table = target.Content.find((block) => block.IsTable()) as CTable;
  const { least } = table.joinNeeds(table.CellNeeds!);
  // Lists the columns that are narrower than their least need, by more than a hundredth of a
  // millimetre to allow for rounding. An empty list means that no word is broken.
  expect(table.TableGridCalc.filter((width, column) => width < least[column]! - 0.01)).toEqual([]);
  const { Left, Right } = table.Get_PageBounds(0);
  // The margins are about 30 mm here, so the table may reach into them, but it has to end more
  // than 9 mm from either edge of the 210 mm page.
  expect([Left > 9, Right < 201]).toEqual([true, true]);
});

// The place is 9000 wide in one column. In two columns with 1000 between them it is (9000 − 1000)
// / 2 = 4000, and tables of 9000 and 6000 shrink to that. The table of 9500 is only a little wider
// than its 9000 and keeps its width.
test.each([
  ['fixed columns off the paper', '<w:tblLayout w:type="fixed"/>', 9000, 2, 4000],
  ['a width of its own on the next column', '<w:tblW w:w="6000" w:type="dxa"/>', 6000, 2, 4000],
  ['a little reach into the margin', '<w:tblW w:w="9500" w:type="dxa"/>', 9500, 1, 9500],
])('a table with %s is as wide as its place here', (_, look, width, columns, expected) => {
  const page = (count: number): string =>
    `<w:p/><w:sectPr><w:pgSz w:w="11000" w:h="16000"/><w:pgMar w:left="1000" w:right="1000" w:top="900" w:bottom="900"/><w:cols w:num="${count}" w:space="1000"/></w:sectPr>`;
  const cell = `<w:tc><w:tcPr><w:tcW w:w="${width / 2}" w:type="dxa"/></w:tcPr>${textParagraph('word')}</w:tc>`;
  const grid = `<w:gridCol w:w="${width / 2}"/>`.repeat(2);
  const rows = `<w:tblPr>${look}</w:tblPr><w:tblGrid>${grid}</w:tblGrid><w:tr>${cell.repeat(2)}</w:tr>`;
  const source = openDocument(`<w:tbl>${rows}</w:tbl>${page(1)}`, '', '');
  source.SelectAll();
  const target = openDocument(page(columns), '', '');
  // The target is laid out before the paste as well, so that the width of its columns is known
  // when the table comes in.
  target.RecalculateAllAtOnce(true);
  paste(target).pasteDocumentData(payload(source));
  target.RecalculateAllAtOnce(true);
  const pasted = target.Content.find((block) => block.IsTable()) as CTable;
  // `gridWidth` is in millimetres, hence the way back by 25.4 and 1440. A precision of -1 allows a
  // difference of less than 5, which covers rounding in the conversion.
  expect(Math.round((pasted.gridWidth() / 25.4) * 1440)).toBeCloseTo(expected, -1);
});

// The numbers are the page starts of the sections from first to last, where -1 means that a
// section counts on. The 5 of the target must stay with its first section alone, and the 3 of the
// source must not appear.
test.each([
  ['columns', [5, -1, -1]],
  ['same pages', [5, -1]],
])('pages are counted anew once only, where text with a section of its own comes (%s)', (kind, expected) => {
  // With columns, the pasted section differs from the text around it and needs breaks on both
  // sides, which makes three sections. Without them, two are enough.
  const columns = kind === 'columns' ? '<w:cols w:num="2"/>' : '';
  const source = openDocument(
    `<w:p><w:pPr><w:sectPr><w:pgNumType w:start="3"/>${columns}</w:sectPr></w:pPr><w:r><w:t>x</w:t></w:r></w:p>${textParagraph('y')}`,
    '',
    '',
  );
  source.SelectAll();
  const body = `${textParagraph('a')}${textParagraph('b')}<w:sectPr><w:pgNumType w:start="5"/></w:sectPr>`;
  const target = openDocument(body, '', '');
  // The cursor goes behind "a", into the middle of the only section, so that text of that section
  // stands before and behind what is pasted.
  target.Content[0]!.MoveCursorToEndPos(false);
  target.Set_CurrentElement(0);
  paste(target).pasteDocumentData(payload(source));
  const count = target.SectionsInfo.GetSectionsCount();
  const starts = Array.from({ length: count }, (_, at) => target.SectionsInfo.GetSectPrByIndex(at)!.GetPageNumStart());
  expect(starts).toEqual(expected);
});

test('a chapter with wide pages that is cut and pasted further on has its pages counted on', () => {
  // A section ends in the paragraph that carries its properties. This makes such an empty
  // paragraph, with the page size and, on request, a start for the page numbers.
  const end = (more: string, start = ''): string => `<w:p><w:pPr><w:sectPr>${start}${more}</w:sectPr></w:pPr></w:p>`;
  const [upright, wide] = ['<w:pgSz w:w="6000" w:h="8000"/>', '<w:pgSz w:w="8000" w:h="6000" w:orient="landscape"/>'];
  const chapter = `${textParagraph('moved')}${end(upright, '<w:pgNumType w:start="1"/>')}${textParagraph('table')}${end(wide)}`;
  const document = openDocument(
    `${textParagraph('first')}${chapter}${textParagraph('second')}${textParagraph('last')}<w:sectPr>${upright}</w:sectPr>`,
    '',
    '',
  );
  // Elements 1 to 4 are "moved", the end of the upright section, "table" and the end of the wide
  // one. Both breaks are cut along with the words.
  document.SelectRange(1, 4);
  const copier = copied(document);
  const again = copier.getAgain();
  copier.remove();
  expect(texts(document)).toEqual(['first', 'second', 'last']);
  // The cursor stands before "last", one paragraph further on than where the chapter was cut, so
  // the breaks now close over other text than before.
  document.Content[2]!.MoveCursorToStartPos(false);
  document.Set_CurrentElement(2);
  again(paste(document));
  expect(texts(document)).toEqual(['first', 'second', 'moved', '', 'table', '', 'last']);
  // "first" and "second" now belong to the section that starts at 1. The wide pages and the rest
  // have no start of their own, or numbers would begin anew in the middle.
  expect(document.SectionsInfo.Elements.map(({ SectPr: one }) => one.GetPageNumStart())).toEqual([1, -1, -1]);
});

// Each pair is the page start and the number of columns, for the section before the break and the
// one behind it. A start of -1 is not written into the markup, so that section counts on.
test.each([
  ['of the same pages', [5, 1], [9, 1]],
  ['in columns', [5, 1], [9, 2]],
  ['that are counted on', [5, 2], [-1, 1]],
])('text across a section break that is cut and pasted back leaves both sections %s as they were', (_kind, ...both) => {
  const [first, second] = both.map(
    ([start, columns]) =>
      `<w:sectPr>${start! > 0 ? `<w:pgNumType w:start="${start}"/>` : ''}<w:cols w:num="${columns}"/></w:sectPr>`,
  );
  const end = `<w:p><w:pPr>${first}</w:pPr><w:r><w:t>b</w:t></w:r></w:p>`;
  const document = openDocument(
    `${textParagraph('a')}${end}${textParagraph('c')}${textParagraph('d')}${second}`,
    '',
    '',
  );
  // The selection takes "b", which carries the break, and "c" behind it. Cutting both leaves "a"
  // and "d" in one section, as the count below shows, so the paste has to rebuild the first
  // section's properties.
  document.SelectRange(1, 2);
  const copier = copied(document);
  const again = copier.getAgain();
  copier.remove();
  expect(document.SectionsInfo.GetSectionsCount()).toBe(1);
  again(paste(document));
  const sections = document.SectionsInfo.Elements.map(({ SectPr: one }) => [one.GetPageNumStart(), one.Columns.Num]);
  // Compares with the very values that the markup was made from: page starts and columns must both
  // return, for the pasted section and for the one that was left.
  expect([texts(document), sections]).toEqual([['a', 'b', 'c', 'd'], both]);
});

const sign = (type: string): string => `<w:r><w:fldChar w:fldCharType="${type}"/></w:r>`;
/**
 * Text that begins with an equals sign becomes a field with its parts in order: begin,
 * instruction, separator, the last result and end. The result is a 6 in each case, as only
 * instructions are compared.
 */
const cellWith = (code: string): string =>
  code.startsWith('=')
    ? `<w:p>${sign('begin')}<w:r><w:instrText>${code}</w:instrText></w:r>${sign('separate')}<w:r><w:t>6</w:t></w:r>${sign('end')}</w:p>`
    : textParagraph(code);
/** A table, and an empty line. */
function openTable(...rows: string[][]): CDocument {
  const lines = rows.map((row) => `<w:tr>${row.map((code) => `<w:tc>${cellWith(code)}</w:tc>`).join('')}</w:tr>`);
  const grid = `<w:tblGrid>${'<w:gridCol w:w="900"/>'.repeat(rows[0]!.length)}</w:tblGrid>`;
  return openDocument(`<w:tbl>${grid}${lines.join('')}</w:tbl><w:p/>`, '', '');
}

// The cells B2 to C3 are copied. As a table of their own they begin at A1, so "=B2*2" turns into
// "=A1*2". Put at B3 of another table they move down by one row, and the same field says "=B3*2".
test.each([
  ['below its text', 1, ['=A1*2', '=A2*B1']],
  ['over cells of another table', 0, ['=B3*2', '=B4*C3']],
])('cells that come to another document %s count each other', (_, at, expected) => {
  const source = openTable(['a', '3', ''], ['b', '3', '=B2*2'], ['c', '3', '=B3*C2']);
  const cells = source.Content[0] as CTable;
  cells.SelectRange(1, 1, 2, 2);
  // Selecting cells marks them in the table only. The table must also be the current element, so
  // that the copy finds them.
  cells.Document_SetThisElementCurrent(false);
  const data = payload(source);
  // Four empty rows leave room for two copied rows from row 3 on, so the cells are filled and the
  // table need not grow.
  const target = openTable(...Array.from({ length: 4 }, () => ['', '', '']));
  const block = target.Content[at]!;
  // For 1 the place is the paragraph behind the table, and for 0 it is the cell in row 3 and
  // column B, counted from zero as 2 and 1.
  const place = at ? block : (block as CTable).Content[2]!.Content[1]!.Content;
  place.GetAllParagraphs({ All: true })[0]!.Document_SetThisElementCurrent(false);
  paste(target).pasteDocumentData(data);
  expect(target.getAllFields().map((field) => field.GetInstructionLine())).toEqual(expected);
});

// The field moves from row 1 to row 3. A copy counts relative to its place, so A1 becomes A3. A
// cut cell was moved and goes on counting A1. After an undo the cell is back in its old place, and
// what is pasted counts as a copy again.
test.each([
  ['copied', false, false, '=A3*2'],
  ['cut', true, false, '=A1*2'],
  ['cut, brought back by undo and pasted', true, true, '=A3*2'],
])('an amount that is %s into another row counts what people expect', (_, isCut, isBack, expected) => {
  const document = openTable(['3', '=A1*2'], ['3', ''], ['3', '']);
  const cells = document.Content[0] as CTable;
  // The arguments are column and row of the first cell, then of the last: column 1 in row 0 is B1,
  // the cell with the field.
  cells.SelectRange(1, 0, 1, 0);
  cells.Document_SetThisElementCurrent(false);
  const copier = copied(document);
  const again = copier.getAgain();
  if (isCut) copier.remove();
  // The undo comes after `getAgain`, so the function must find out at the paste whether the cut
  // still holds. What it knew when it was made is out of date.
  if (isBack) (History as CHistory).Undo();
  document.RemoveSelection();
  cells.Content[2]!.Content[1]!.Content.GetAllParagraphs({ All: true })[0]!.Document_SetThisElementCurrent(false);
  again(paste(document));
  // Where the first field is still there, it stands in row 1. The pasted one is in row 3 and so
  // comes last.
  expect(document.getAllFields().at(-1)!.GetInstructionLine()).toBe(expected);
});

// One cell over one selected cell simply takes its place. Two cells pasted at "e" would also take
// "f", which was not selected, so they get a row of their own above it, with the first cell left
// empty.
test.each([
  ['one cell, over the words that a key has selected', 0, false, ['a|1|c', 'd|e|f']],
  ['one cell, over such words that are marked as removed', 0, true, ['a|1|c', 'd|e|f']],
  ['two cells, of which one would take other words', 1, false, ['a|b|c', '|1|2', 'd|e|f']],
])('rows of a narrower table take no words away: %s', (_what, last, isTracked, expected) => {
  const rows = [
    ['a', 'b', 'c'],
    ['d', 'e', 'f'],
  ];
  // Cuts the row to one or two cells: for `last` 0 it is only "1". The same number chooses the row
  // of the target in which the cursor is put.
  const narrow = [['1', '2'].slice(0, last + 1)];
  const document = withStyles(doc([100, 200], table([20, 20, 20], rows), p(''), table([20, 20], narrow), p('')));
  document.RecalculateAllAtOnce(true);
  const [target, , source] = document.Content as CTable[];
  source!.SelectRows(0, 0);
  source!.Document_SetThisElementCurrent(false);
  const again = copied(document).getAgain();
  document.RemoveSelection();
  // The cursor is set in the first cell of the row, so that the tab key below moves to the second
  // one and selects its words, as it does for somebody who types.
  target!.CurCell = target!.Content[last]!.Content[0]!;
  target!.Document_SetThisElementCurrent(false);
  document.onTabKey(false);
  // Switched on only now, so that making the selection is not tracked but the paste is. The words
  // that are replaced are then marked and not taken out.
  document.TrackRevisions = isTracked;
  again(paste(document));
  expect(textsOf(target!)).toEqual(expected);
  // One undo must take back the new row as well as the changed cells, in the tracked case, too.
  (History as CHistory).Undo();
  expect(textsOf(target!)).toEqual(['a|b|c', 'd|e|f']);
});

test.each([
  ['words', 'e', ['a|b|c', '|1|2', 'd|e|f']],
  ['free cells', '', ['a|b|c', 'd|1|2']],
])('cells of another document that are fewer than those of a row go over no words: %s', (_what, text, expected) => {
  const source = openTable(['1', '2']);
  const row = source.Content[0] as CTable;
  row.SelectRows(0, 0);
  row.Document_SetThisElementCurrent(false);
  const data = payload(source);
  // With "e" the row is d, e, f. With an empty text the `&&` makes the third cell empty as well,
  // so the two copied cells find free places from the second cell on and no row is added.
  const target = openTable(['a', 'b', 'c'], ['d', text, text && 'f']);
  const cells = target.Content[0] as CTable;
  const rows = textsOf(cells);
  cells.Content[1]!.Content[1]!.Content.GetFirstParagraph()!.Document_SetThisElementCurrent(false);
  paste(target).pasteDocumentData(data);
  expect(textsOf(cells)).toEqual(expected);
  // Filling cells and adding a row must each be one step in the history, so the table is compared
  // with its texts from before.
  (History as CHistory).Undo();
  expect(textsOf(cells)).toEqual(rows);
});

test('a list that goes on behind a new beginning has the same numbers in another document', () => {
  const source = withStyles(documentOf('[one/two/three/four]'));
  const num = source.Numbering.CreateNum();
  num.CreateDefault(lists.Numbered);
  // A second list over the same levels that begins at 1 again. The fourth item belongs to the
  // first list but goes on behind the new beginning, so the numbers are 1, 2, 1, 2 and not 1, 2,
  // 1, 3.
  const again = num.CreateRestarted(0, 1)!;
  for (const [index, { Id }] of [num, num, again, num].entries()) paragraphs(source)[index]!.SetNumPr(Id, 0);
  const target = withStyles(documentOf('^'));
  paste(target).pasteDocumentData(payload(source));
  const numbersOf = (document: CDocument): string[] => paragraphs(document).map((one) => one.GetNumberingText());
  // The source is checked first. Otherwise a wrong count there would make the comparison below
  // meaningless, as both sides could be wrong alike.
  expect(numbersOf(source)).toEqual(['1.', '2.', '1.', '2.']);
  expect(numbersOf(target).slice(0, 4)).toEqual(numbersOf(source));
});

// The parts "one/two" fill the empty item, which makes four items with "a" and "b". Whole lines
// bring their last line end along, so the empty item stays behind them and there are five.
test.each([
  ['part of the last line', false, ['1.', '2.', '3.', '4.']],
  ['whole lines', true, ['1.', '2.', '3.', '4.', '5.']],
])('items of another document count with those among which they are pasted: %s', (_what, isWhole, expected) => {
  const listed = (text: string): CDocument => {
    const document = withStyles(documentOf(text));
    const num = document.Numbering.CreateNum();
    num.CreateDefault(lists.Numbered);
    for (const paragraph of paragraphs(document)) paragraph.SetNumPr(num.Id, 0);
    return document;
  };
  // Source and target have lists of the same look but with separate definitions. The numbers can
  // run from 1 to the end only if the pasted items join the list of the target.
  const [source, target] = [listed('[one/two]/three'), listed('a/^/b')];
  if (isWhole) source.SelectRange(0, 1);
  paste(target).pasteDocumentData(payload(source));
  expect(paragraphs(target).map((one) => one.GetNumberingText())).toEqual(expected);
});

// The third case has the same heading style in two spellings, with a capital in the source and a
// small letter in the target. They must be taken for one style, or the headings would count apart.
test.each([
  ['Clause', true],
  ['Clause', false],
  ['Heading 1', false],
])(
  'headings count with those of another document, where their style is called "%s", also numbered one by one: %s',
  (name, isRepeated) => {
    const numbered = (text: string, isDirect: boolean, called = name): CDocument => {
      const document = withStyles(documentOf(text));
      const num = document.Numbering.CreateNum();
      num.CreateDefault(lists.Numbered);
      const known = document.Styles!.Get(document.Styles!.GetStyleIdByName(called));
      // A style that the document already has is changed in place. Another name gets a new style,
      // which is added to the sheet only when its properties are complete.
      const style = known ?? new CStyle(called, null, null, styletype_Paragraph);
      style.Name = called;
      // The style itself carries the list and an outline level, so a paragraph gets its number by
      // its style alone. With `isDirect`, the paragraph says the same once more for itself.
      Object.assign(style.ParaPr, { NumPr: new NumPr(num.Id, 0), OutlineLvl: 0 });
      if (!known) document.Styles!.Add(style);
      for (const one of paragraphs(document)) {
        one.Style_Add(style.Id);
        if (isDirect) one.SetNumPr(num.Id, 0);
      }
      return document;
    };
    const target = numbered('one/^/two', false, name.replace('H', 'h'));
    paste(target).pasteDocumentData(payload(numbered('[a/b/]c', isRepeated)));
    const labels = paragraphs(target).map(
      (one) => `${one.GetNumberingText()}${one.GetText({ Numbering: false }).trim()}`,
    );
    // Two whole lines come in at the empty second paragraph, which stays behind them as item 4.
    // Without a common list, "a" would begin at 1 again.
    expect(labels).toEqual(['1.one', '2.a', '3.b', '4.', '5.two']);
  },
);

// Items go on with the list above only if it ends right above them and looks the same. A line
// without number between them, another look, a start of 5 set by the source, or an outline level
// that makes them headings keeps the lists apart.
test.each<[text: string, kind: keyof typeof lists, expected: string, change?: (item: Paragraph, num: CNum) => void]>([
  ['one/two/^', 'Numbered', '1. one|2. two|3. a|4. b|'],
  ['one/two/^end', 'Numbered', '1. one|2. two|3. a|4. b|end'],
  ['one/-/^', 'Numbered', '1. one|-|1. a|2. b|'],
  ['one/two/^', 'MultiLevel_1_a_i', '1. one|2. two|1) a|2) b|'],
  ['one/two/^', 'Numbered', '1. one|2. two|5. a|6. b|', (_item, num) => num.SetLvlOverride(null, 0, 5)],
  ['one/two/^', 'Numbered', '1. one|2. two|1. a|2. b|', (item) => item.SetOutlineLvl(0)],
])(
  'items of another document go on with a list of their look right above: %s, %s: %s',
  (text, kind, expected, change) => {
    const listed = (source: string, look: number): [CDocument, CNum] => {
      const document = withStyles(documentOf(source));
      const num = document.Numbering.CreateNum();
      num.CreateDefault(look);
      // Only these words are items. The dash, the empty line at the cursor and "end" stay without
      // a number, which lets the cases put plain lines between lists.
      for (const one of paragraphs(document)) if (/^(one|two|a|b)$/.test(textAlone(one))) one.SetNumPr(num.Id, 0);
      return [document, num];
    };
    const textAlone = (one: Paragraph): string => one.GetText({ ParaSeparator: '', Numbering: false });
    const [target] = listed(text, lists.Numbered);
    const [source, num] = listed('[a/b/]c', lists[kind]);
    // The change is made before `payload` is taken, so it travels with the copied data. It gets
    // the first paragraph and the list, and each case uses the one that it needs.
    change?.(paragraphs(source)[0]!, num);
    paste(target).pasteDocumentData(payload(source));
    // Numbers depend on the items before them, so the whole document is laid out again before
    // labels are read.
    target.RecalculateAllAtOnce(true);
    const shown = paragraphs(target).map((one) => `${one.GetNumberingText()} ${textAlone(one)}`.trim());
    expect(shown.join('|')).toBe(expected);
  },
);

// The letters a and b belong to one list, x, y and z to its new beginning. The rule in these cases
// is that the originals keep their numbers, while the copies count on with a list that they come
// into or stand right behind, and otherwise begin at 1.
test.each([
  ['copied above both lists', '^/a/b/four/[x/y/]z', '1. x|2. y||1. a|2. b|four|1. x|2. y|3. z'],
  ['copied twice', '^/a/four/[x/]y', '1. x|2. x||1. a|four|1. x|2. y'],
  ['copied up to a part of the last one', '^/a/b/four/[x/y]/z', '1. x|2. y|1. a|2. b|four|1. x|2. y|3. z'],
  ['copied among the others of their list', 'a/four/x/^/[y/]z', '1. a|four|1. x|2. y||3. y|4. z'],
  ['copied into the other list', 'a/b^/four/[x/y/]z', '1. a|2. bx|3. y|4.|four|1. x|2. y|3. z'],
  ['copied to the end', 'a/four/[x/]y/^', '1. a|four|1. x|2. y|3. x|'],
  ['copied above a list that goes on', 'a/^/four/[b/]', '1. a|2. b||four|3. b|'],
  ['cut and pasted', '^/a/[b/]four/x', '1. b||2. a|four|1. x'],
  ['copied, unless these are headings', '^/a/[b/]four', '1. b||2. a|3. b|four'],
  ['copied, unless that is right above their list', '^/x/[y/z]', '1. y|2. z|3. x|4. y|5. z'],
])('items keep their numbers where others are %s', (what, text, expected) => {
  // The caret is taken out before the document is made, as the brackets already say what is
  // selected. The place for the paste is found later from the text as it was written in the case.
  const document = withStyles(documentOf(text.replace('^', '')));
  const first = document.Numbering.CreateNum();
  first.CreateDefault(lists.Numbered);
  // Both lists share their levels, so items of one could push the numbers of the other. That makes
  // it a harder case than two lists that have nothing to do with each other.
  const restarted = first.CreateRestarted(0, 1)!;
  for (const one of paragraphs(document)) {
    const letter = one.GetText({ ParaSeparator: '' });
    if (/^[ab]$/.test(letter)) one.SetNumPr(first.Id, 0);
    // An outline level makes each paragraph a heading. Such items go on counting with their list,
    // so the pasted "b" is 2 and the original becomes 3.
    if (what.endsWith('headings')) one.SetOutlineLvl(0);
    if (/^[xyz]$/.test(letter)) one.SetNumPr(restarted.Id, 0);
  }
  document.RecalculateAllAtOnce(true);
  const copier = copied(document);
  // The index of the part with the caret is the index of the paragraph. It is looked up before
  // anything is cut, while paragraphs and parts still match.
  const place = paragraphs(document)[text.split('/').findIndex((part) => part.includes('^'))]!;
  if (what === 'cut and pasted') copier.remove();
  document.RemoveSelection();
  place.MoveCursorToEndPos(false);
  place.Document_SetThisElementCurrent(false);
  copier.getAgain()(paste(document));
  // The second paste begins where the first one has left the cursor. Both copies must count
  // together, as 1 and 2, and leave the list below alone.
  if (what === 'copied twice') copier.getAgain()(paste(document));
  document.RecalculateAllAtOnce(true);
  const shown = paragraphs(document).map((one) =>
    `${one.GetNumberingText()} ${one.GetText({ ParaSeparator: '', Numbering: false })}`.trim(),
  );
  expect(shown.join('|')).toBe(expected);
});

// With a whole line copied, the label only marks the item before which the line is put, and "a"
// moves down to 3. With part of a line, the text replaces the label itself: "c" and "a" join into
// "ca" without a number.
test.each([
  ['whole lines come above it', '[c/]a/b', '1. c|2. c|3. a|4. b'],
  ['text takes its place', '[c]/a/b', '1. c|ca|2. b'],
])('where the label of an item is selected, %s', (_what, text, expected) => {
  const document = withStyles(documentOf(text));
  const list = document.Numbering.CreateNum();
  list.CreateDefault(lists.Numbered);
  const items = paragraphs(document).filter((one) => !one.IsEmpty());
  for (const one of items) one.SetNumPr(list.Id, 0);
  document.RecalculateAllAtOnce(true);
  const copier = copied(document);
  const item = items.find((one) => one.GetText({ ParaSeparator: '', Numbering: false }) === 'a')!;
  item.MoveCursorToStartPos();
  // Selects the label and not the text behind it, as a click on the number does. The copier was
  // made before this, so it still holds "c".
  document.SelectNumbering(item.GetNumPr()!, item);
  copier.getAgain()(paste(document));
  document.RecalculateAllAtOnce(true);
  const shown = paragraphs(document).map((one) =>
    `${one.GetNumberingText()} ${one.GetText({ ParaSeparator: '', Numbering: false })}`.trim(),
  );
  expect(shown.join('|')).toBe(expected);
});

test('page numbers of a table of contents stay at the right in a document that had none', () => {
  const [source, target] = [withStyles(documentOf('[one/two]')), withStyles(documentOf('^'))];
  // The style for the first level of a table of contents, looked up by its role in the sheet of
  // the document, as the ids of the two documents need not be the same.
  const entryOf = ({ Styles: sheet }: CDocument): CStyle => sheet!.Get(sheet!.GetDefaultTOC(0))!;
  const tabs = new CParaTabs();
  // A right tab at 160 mm is what holds the page numbers at the edge. It is set in the style, not
  // in the paragraphs, so it is lost unless the style of the target takes it over.
  tabs.Add(new CParaTab(tab_Right, 160));
  entryOf(source).Set_ParaPr({ Tabs: tabs });
  for (const paragraph of paragraphs(source)) paragraph.Pr.PStyle = entryOf(source).Id;
  entryOf(target).offer();
  paste(target).pasteDocumentData(payload(source));
  expect(entryOf(target).ParaPr.Tabs?.Tabs.map(({ Pos }) => Math.round(Pos ?? 0))).toEqual([160]);
  (History as CHistory).Undo();
  // Taking over the tabs has changed a style of the target. That belongs to the paste, so the undo
  // must clear it as well.
  expect(entryOf(target).ParaPr.Tabs).toBeUndefined();
});

// The language stands in the defaults of each document and not in the text. It has to be written
// to the pasted run only where the defaults differ: 1036 over 2057 is written, 2057 over 2057
// leaves the run without one.
test.each([
  ['French lines stay in their language', '[one/two]', 1036, 1036],
  ['English ones need no word of that', '[one/two]', 2057, undefined],
  ['a French word gets the language of its new line', 'one [two] three', 1036, undefined],
])('in an English document, %s', (_name, text, language, written) => {
  const [source, target] = [withStyles(documentOf(text)), withStyles(documentOf('^'))];
  source.Styles!.Default.TextPr.Lang.Val = language;
  target.Styles!.Default.TextPr.Lang.Val = 2057;
  paste(target).pasteDocumentData(payload(source));
  // Reads the properties of the run itself, not the computed ones, which would name a language in
  // any case.
  expect((paragraphs(target)[0]!.Content[0] as ParaRun).Pr.Lang.Val).toBe(written);
});

test('the text behind a pasted line keeps its own look, though the copy reached into the next line', () => {
  const source = withStyles(documentOf('[one/]two'));
  // Only the second paragraph is centred, and the copy takes no more of it than the way to its
  // start. Its alignment must not come along.
  paragraphs(source)[1]!.SetParagraphAlign(align_Center);
  const target = withStyles(documentOf('^'));
  paste(target).pasteDocumentData(payload(source));
  // The first paragraph is the pasted line, the second is what was left behind the cursor in the
  // target. Neither has been centred.
  expect(paragraphs(target).map(({ Pr }) => Pr.Jc)).toEqual([undefined, undefined]);
});

test.each(['a[b]c', '[ab/cd]'])('a control around %s takes its own placeholder along', (text) => {
  const source = withStyles(documentOf(text));
  source.addControl('richText')!.SetPlaceholderText('Say who');
  // The selection is made anew around the whole document, so that the copy holds the control
  // itself with its properties, and not just the text in it.
  source.MoveCursorToStartOfDocument();
  source.SelectAll();
  const target = withStyles(documentOf('^x'));
  paste(target).pasteDocumentData(payload(source));
  // The list has one entry in both cases, so the control also has not been split or doubled where
  // it goes around two paragraphs.
  expect(target.GetAllContentControls().map((control) => control.GetPlaceholderText())).toEqual(['Say who']);
});

test.each([
  [['box'], 'box', true],
  [['box'], 'other', false],
  [[], 'box', false],
])('who pastes a field next to %j hears whether %s is filled in together with them', (keys, key, isShared) => {
  // Makes a document with one checked box for each key. The form key is what ties fields together:
  // those with the same key are filled in as one.
  const withFields = (fields: readonly string[]): CDocument => {
    const document = withStyles(documentOf('^'));
    for (const Key of fields) {
      const form = new CInlineLevelSdt();
      paragraphs(document)[0]!.AddToContent(0, form);
      form.AddToContent(0, paragraphs(document)[0]!.createRun());
      form.SetFormPr(Object.assign(new CSdtFormPr(), { Key }));
      form.SetCheckBoxPr(new CSdtCheckBoxPr());
      form.SetCheckBoxChecked(true);
    }
    return document;
  };
  const source = withFields([key]);
  source.SelectAll();
  // The data are taken before the editor below is set, so that only notices from the paste can get
  // into `told`.
  const bytes = payload(source);
  const target = withFields(keys);
  const told: unknown[] = [];
  // Gathers each notice instead of showing it. The check at the end asks only whether the one
  // about shared fields is among them, so other notices do no harm.
  const sendEvent = (_name: string, notice: unknown): void => void told.push(notice);
  setEditor({ sendEvent } as unknown as EditorApi);
  paste(target).pasteDocumentData(bytes);
  setEditor(null);
  // The field must come in whether it is shared or not: the notice informs and does not stop the
  // paste.
  expect(target.FormsManager.GetAllForms()).toHaveLength(keys.length + 1);
  expect(told.includes(c_oKweError.ID.FieldsShared)).toBe(isShared);
});

test('bookmarks stay around the text that they had', () => {
  const source = withStyles(documentOf('[text]'));
  const [paragraph] = paragraphs(source);
  // These marks go in at places 0, 1 and 2, before the text: both bookmarks begin, then the first
  // one ends. It is empty, and its place before the word must be kept.
  for (const [index, [isStart, id]] of (
    [
      [true, '1'],
      [true, '2'],
      [false, '1'],
    ] as const
  ).entries())
    paragraph!.AddToContent(index, new CParagraphBookmark(isStart, id, `mark${id}`));
  // The last item of a paragraph is the run with its mark, so one place before the end is right
  // behind the text. The second bookmark goes around the word.
  paragraph!.AddToContent(paragraph!.Content.length - 1, new CParagraphBookmark(false, '2', 'mark2'));
  source.SelectAll();
  const target = withStyles(documentOf('^'));
  paste(target).pasteDocumentData(payload(source));
  // Turns the content into names, slashes for ends and "text". Empty runs and the run with the
  // paragraph mark are left out by way of an empty array, as the paste may divide runs
  // differently.
  const order = paragraphs(target)[0]!.Content.flatMap((item) => {
    if (item instanceof CParagraphBookmark) return item.IsStart() ? item.GetBookmarkName() : '/';
    return item.IsRun() && !item.IsParaEndRun() && (item as ParaRun).Content.length ? 'text' : [];
  });
  expect(order).toEqual(['mark1', 'mark2', '/', 'text', '/']);
});

test('a note belongs to the copied reference, and stands on its page', () => {
  const source = withStyles(documentOf('a^b'));
  source.AddFootnote();
  // Leads from the new note back to the body, since the copy is to hold the text with the
  // reference and not the text of the note.
  source.MoveCursorToStartOfDocument();
  source.SelectAll();
  const target = withStyles(documentOf('^x'));
  paste(target).pasteDocumentData(payload(source));
  const [note] = target.GetFootnotesList();
  // Goes from the note to its reference, the run and the paragraph around it. If the note still
  // pointed at the paragraph that was read from the data, that one would not be in use in the
  // document.
  expect(note!.GetRef()!.GetRun()!.Paragraph!.IsUseInDocument()).toBe(true);
});

test('text that is cut keeps what its notes say, however often it is pasted', () => {
  const document = withStyles(documentOf('a^b/c'));
  document.AddFootnote()!.EnterText('note');
  document.MoveCursorToStartOfDocument();
  document.SelectAll();
  const copier = copied(document);
  // The function is fetched before the text is removed and then used twice. Each paste has to make
  // a note of its own from the kept copy, with the words in it, although the original is gone.
  const again = copier.getAgain();
  copier.remove();
  again(paste(document));
  again(paste(document));
  // Trimmed because the text of a note has a blank before it, which belongs to the sign of the
  // note and not to what it says.
  const notes = document.GetFootnotesList().map(({ Content }) => Content[0]!.GetText({ ParaSeparator: '' }).trim());
  expect(notes).toEqual(['note', 'note']);
});

// In the expected strings, a bar parts the runs of the note and a minus stands before a struck
// one. Its first run is the single blank behind the sign.
test.each([
  [false, 'stay struck out', ' |one |-two'],
  [true, 'stay behind where changes are tracked', ' |one '],
])('struck words of a copied note (tracked: %s) %s', (isTracked, _what, expected) => {
  const document = withStyles(documentOf('a^b/c'));
  const note = document.AddFootnote()!;
  for (const text of ['one ', 'two']) {
    const run = note.GetFirstParagraph()!.createRun();
    run.AddText(text);
    // Only "two" is marked as removed, so the note has both kinds of text. Each run is put before
    // the paragraph mark, which must stay last.
    if (text === 'two') run.SetReviewType(reviewtype_Remove);
    note.GetFirstParagraph()!.AddToContent(note.GetFirstParagraph()!.Content.length - 1, run);
  }
  document.EndFootnotesEditing();
  document.MoveCursorToStartOfDocument();
  document.SelectAll();
  document.TrackRevisions = isTracked;
  // Both ways of the copy are prepared while tracking is on or off. It is switched off before
  // anything is pasted, so a difference in the result can only come from the time of copying.
  const [data, again] = [payload(document), copied(document).getAgain()];
  document.TrackRevisions = false;
  const target = withStyles(documentOf('^x'));
  paste(target).pasteDocumentData(data);
  again(paste(document));
  // The first note comes from the payload and the second from pasting again. The selection was
  // still there for the latter, so its paste has replaced the original and the document has one
  // note, not two.
  const copies = [target, document].flatMap((one) => one.GetFootnotesList());
  expect(copies.map((copy) => runsOf(copy.GetFirstParagraph()!))).toEqual([expected, expected]);
});

test('a copy is whole again for the next place, where one has no notes', () => {
  const document = withStyles(documentOf('a^b/c'));
  const note = document.AddFootnote()!;
  document.EndFootnotesEditing();
  document.MoveCursorToStartOfDocument();
  document.SelectAll();
  const again = copied(document).getAgain();
  // The first paste goes into the note itself, where a reference to a note cannot stand and has to
  // be left out. That must be done to the copy for this place and not to what is kept.
  note.SetThisElementCurrent(false);
  again(paste(document));
  document.EndFootnotesEditing();
  document.MoveCursorToStartOfDocument();
  again(paste(document));
  // The original and the one from the second paste. The paste inside the note has added none.
  expect(document.GetFootnotesList()).toHaveLength(2);
});

test('a comment on text in a table comes to another document', () => {
  const source = withStyles(doc([100, 100], table([10], [['x']]), p('after')));
  source.MoveCursorToStartOfDocument();
  // The cursor is in the only cell at this point, so the comment hangs on text in the table and
  // not on a paragraph of the body, which is the easier case to find.
  source.AddComment(new CCommentData());
  source.SelectAll();
  const target = withStyles(documentOf('^x'));
  paste(target).pasteDocumentData(payload(source));
  expect(target.GetAllComments()).toHaveLength(1);
});

test('text is pasted where the cursor stands on the mark of a bookmark', () => {
  const document = withStyles(documentOf('^x'));
  const [paragraph] = paragraphs(document);
  paragraph!.AddToContent(0, new CParagraphBookmark(true, '1', 'mark'));
  // Points the cursor at the bookmark instead of a run. A bookmark holds no text, so the paste
  // must look for a run next to it, or the letter has nowhere to go.
  paragraph!.CurPos.ContentPos = 0;
  paste(document).pasteText('a');
  expect(texts(document)).toEqual(['ax']);
});

test('a heading that is cut comes back before the next one, in which its bookmark ends', () => {
  const mark = (id: number, kind: string): string => `<w:bookmark${kind} w:id="${id}" w:name="mark${id}"/>`;
  const line = (marks: string, text: string): string => `<w:p>${marks}<w:r><w:t>${text}</w:t></w:r></w:p>`;
  // The bookmarks overlap the paragraph ends: the first begins at "moved" and ends only in "next",
  // behind the start of the second. A cut at the start of "next" therefore runs between these
  // marks.
  const next = line(mark(2, 'Start') + mark(1, 'End'), 'next');
  const document = openDocument(
    textParagraph('first') + line(mark(1, 'Start'), 'moved') + next + line(mark(2, 'End'), ''),
  );
  const [, moved, behind] = paragraphs(document);
  // Takes the position at the start of "moved" and at the start of "next". The selection between
  // them is the whole heading with its line end, as somebody selects it from the margin.
  const [from, to] = [moved!, behind!].map((paragraph) => {
    paragraph.MoveCursorToStartPos(false);
    document.Set_CurrentElement(paragraph.Index);
    return document.GetContentPosition();
  });
  document.SetSelectionByContentPositions(from!, to!);
  const copier = copied(document);
  const again = copier.getAgain();
  copier.remove();
  again(paste(document));
  // The order is the one from before the cut. If the cursor had been left behind the words of
  // "next", the heading would come back after them.
  expect(texts(document)).toEqual(['first', 'moved', 'next', '']);
});

test('a cell that is pasted over another one has comments of its own', () => {
  const document = withStyles(doc([100, 100], table([10], [['x'], ['']]), p('after')));
  document.RecalculateAllAtOnce(true);
  document.MoveCursorToStartOfDocument();
  document.AddComment(new CCommentData());
  const cells = document.Content[0] as CTable;
  cells.SelectRange(0, 0, 0, 0);
  // `SelectRange` marks the cell within the table. The document must also say that its selection
  // lies in element 0, or the copy would see nothing selected.
  Object.assign(document.Selection, { Use: true, StartPos: 0, EndPos: 0 });
  const again = copied(document).getAgain();
  document.RemoveSelection();
  cells.Content[1]!.Content[0]!.Content.GetFirstParagraph()!.Document_SetThisElementCurrent(false);
  again(paste(document));
  // The text is in both cells, and each has its own comment. One comment for two places would be a
  // count of 1.
  expect([textsOf(cells), document.GetAllComments().length]).toEqual([['x', 'x'], 2]);
});

test('the HTML of a copy has lists, looks and safe text', () => {
  const source = withStyles(documentOf('[a <b>  c/two]'));
  const num = source.Numbering.CreateNum();
  num.CreateDefault(lists.Bullet);
  const [first, second] = paragraphs(source);
  second!.SetNumPr(num.Id, 0);
  // Walks through the runs of the paragraph. Returning false lets the walk go on to the next one,
  // so each run becomes bold.
  first!.CheckRunContent((run) => {
    run.Pr.Bold = true;
    return false;
  });
  // Styles are cut out because sizes and fonts are not the point here. The editor's own data
  // travel as the class of the first element.
  const html = copied(source)
    .getHtml('docData;x')
    .replace(/ style="[^"]*"/g, '');
  // Signs of markup are escaped, and of two blanks the second is one that does not break, since a
  // browser would show two plain ones as one.
  expect(html).toBe(
    '<p class="docData;x"><span><b>a &lt;b&gt; \u00a0c</b></span></p><ul><li><p><span>two</span></p></li></ul>',
  );
});

test('a part of a list that begins in an inner one has its numbers in the HTML of a copy', () => {
  const source = withStyles(documentOf('a/b/[c/d]'));
  const num = source.Numbering.CreateNum();
  num.CreateDefault(lists.Numbered);
  // The levels are 0, 1, 1, 0. So the labels are 1, a, b and 2, and the selection begins with the
  // second inner item, "c", whose outer item is not part of the copy.
  for (const [index, one] of paragraphs(source).entries()) one.SetNumPr(num.Id, index % 3 ? 1 : 0);
  const said = copied(source)
    .getHtml('')
    .match(/list-style-type:[a-z-]+(?:" start="\d")?|[cd](?=<)/g);
  // The inner list starts at 2 for "c", which shows as b, and the outer one at 2 for "d". Without
  // a start, both would show the first number.
  expect(said!.slice(-4)).toEqual([
    'list-style-type:lower-alpha" start="2"',
    'c',
    'list-style-type:decimal" start="2"',
    'd',
  ]);
});

// A plain number with a dot is what HTML lists show by themselves, so it becomes a real list. For
// other labels the sign is written as text before the item. A level without number and text gives
// bare paragraphs.
test.each([
  ['%1.', levelFormats.Decimal, '<ol><li><p>x</p></li><li><p>y</p></li></ol>'],
  ['%1)', levelFormats.LowerLetter, '<p>a)→x</p><p>b)→y</p>'],
  ['(%1)', levelFormats.LowerRoman, '<p>(i)→x</p><p>(ii)→y</p>'],
  ['§ %1', levelFormats.Decimal, '<p>§ 1→x</p><p>§ 2→y</p>'],
  ['', levelFormats.None, '<p>x</p><p>y</p>'],
])('items with the label "%s" have it in the HTML of a copy', (label, format, expected) => {
  const source = withStyles(documentOf('[x/y]'));
  const num = source.Numbering.CreateNum();
  num.SetLvlByFormat(0, format, label);
  for (const one of paragraphs(source)) one.SetNumPr(num.Id, 0);
  const html = copied(source).getHtml('');
  // Keeps only the tags for lists, items and paragraphs. The row of blanks between label and text
  // becomes one arrow, however many blanks it takes.
  const said = html.replace(/<(?!\/?(?:ol|li|p)\b)[^>]*>| style="[^"]*"/g, '').replace(/\u00a0+/g, '→');
  expect(said).toBe(expected);
});

test('headings and rows have their numbers in the HTML of a copy, and words out of a line make no line there', () => {
  const rows = ['a', 'b', 'c'].map((text) => ['', text]);
  const source = withStyles(doc([100, 100], p('Head'), table([20, 20], rows), p('')));
  const [head, cells] = source.Content as [Paragraph, CTable];
  head.Pr.PStyle = source.Styles!.GetDefaultHeading(0)!;
  const items = cells.Content.map((row) => row.Content[0]!.Content.Content[0] as Paragraph);
  // The heading has a list of its own and the first cells of the rows share another. Both begin at
  // 1, so a mix-up of their counters would show in the numbers.
  for (const list of [[head], items]) {
    const num = source.Numbering.CreateNum();
    num.CreateDefault(lists.Numbered);
    for (const one of list) one.SetNumPr(num.Id, 0);
  }
  const said = (): string =>
    copied(source)
      .getHtml('')
      .match(/<(?:h1|p|ol)|start="\d"|[^<>]+(?=<)/g)!
      .join('')
      .replaceAll('\u00a0', '');
  source.SelectAll();
  // The heading has its number as text, "1. Head". Each cell is a list of its own in HTML, so the
  // second and third need a start of 2 and 3 to go on from the row above.
  expect(said()).toBe('<h11. Head<ol<p<pa<olstart="2"<p<pb<olstart="3"<p<pc<p');
  copied(source).getAgain()(paste(source));
  // Counters are noted on paragraphs only for the way from copy to paste. Left behind in the
  // document, they would speak of numbers that may have changed since.
  expect(source.GetAllParagraphs({ All: true }).filter((one) => (one as Paragraph).savedCounters)).toEqual([]);
  source.MoveCursorToStartPos(false);
  source.MoveCursorRight(true);
  // One letter out of the heading is a plain paragraph without the number. As a heading it would
  // turn the whole line at the place of the paste into one.
  expect(said()).toBe('<pH');
});

test('the HTML of a copy reads as the text does without what tracked changes have removed', () => {
  const removed = '<w:del w:id="1" w:author="Ann"/>';
  const gone = `<w:del w:id="2" w:author="Ann"><w:r><w:delText>gone</w:delText></w:r></w:del>`;
  // The mark goes into the properties of the paragraph end. If the end is removed, the paragraph
  // runs on into the next one, even though its own words stay.
  const line = (text: string, mark = ''): string => `<w:p><w:pPr><w:rPr>${mark}</w:rPr></w:pPr>${text}</w:p>`;
  const words = (text: string): string => `<w:r><w:t>${text}</w:t></w:r>`;
  const row = (text: string, mark = ''): string => `<w:tr><w:trPr>${mark}</w:trPr><w:tc>${line(text)}</w:tc></w:tr>`;
  const source = openDocument(
    line(words('a'), removed) +
      line(words('b')) +
      line(gone, removed) +
      `<w:tbl><w:tblGrid><w:gridCol w:w="900"/></w:tblGrid>${row(gone, removed)}${row(words('c'))}</w:tbl>${line(words('d'))}`,
  );
  source.SelectAll();
  const tags = copied(source)
    .getHtml('')
    .match(/<(?:p|tr)\b|[a-d]+(?=<)/g);
  // The end of "a" is removed, so "a" and "b" are one paragraph. The line with nothing but removed
  // words and the removed row leave no empty tags behind, and "c" and "d" follow.
  expect(tags!.join('')).toBe('<pab<tr<pc<pd');
});

test('letters with their reading above them are words of every copy', () => {
  const part = (name: string, text: string): string => `<w:${name}><w:r><w:t>${text}</w:t></w:r></w:${name}>`;
  // The first part is the small reading above, the second the letters of the line. The copies
  // below keep the letters and leave the reading out, as it would double the word.
  const ruby = `<w:ruby>${part('rt', 'かん')}${part('rubyBase', '漢')}</w:ruby>`;
  const source = openDocument(`<w:p><w:r><w:t>a</w:t>${ruby}<w:t>b</w:t></w:r></w:p>`);
  source.SelectAll();
  const copy = copied(source);
  const markdown = new CMarkdownConverter({ convertType: 'markdown' }, source).DoMarkdown();
  const texts = [copy.getText(), copy.getHtml('').replace(/<[^>]*>/g, ''), markdown];
  expect(texts.map((text) => text.trim())).toEqual(['a漢b', 'a漢b', 'a漢b']);
});

test('an empty line is as high in the HTML of a copy as in the text', () => {
  const source = withStyles(documentOf('[a//b]'));
  // The size is set on the paragraph mark, which alone gives an empty line its height. In HTML the
  // line needs a blank that does not break to carry that size, as an empty paragraph would
  // collapse.
  paragraphs(source)[1]!.setMarkTextPr(Object.assign(new CTextPr(), { FontSize: 7 }));
  expect(copied(source).getHtml('x')).toMatch(/font-size:7pt[^>]*>\u00a0</);
});

test('before an equation that begins a line there is a place for text, also for a line that was cut and comes back', () => {
  const equation = '<m:oMath><m:r><m:t>x+y</m:t></m:r></m:oMath>';
  const mark = '<w:pPr><w:rPr><w:b/></w:rPr></w:pPr>';
  const document = openDocument(`${textParagraph('one')}<w:p>${mark}${equation}<w:r><w:t>, so</w:t></w:r></w:p>`);
  const before = textOf(filesOf(document), 'word/document.xml');
  // The two runs are those of "one" and ", so". The place for text before the equation exists in
  // memory only and is not written to the file while it is empty.
  expect(before.match(/<w:r>/g)).toHaveLength(2);
  document.MoveCursorToStartPos(false);
  // Selects from the start of "one" to the start of the next line, so the line end is cut, too.
  // The paste then comes right before the equation.
  document.MoveCursorDown(true);
  const data = payload(document);
  copied(document).remove();
  expect(texts(document)).toEqual(['x+y, so']);
  paste(document).pasteDocumentData(data);
  expect(texts(document)).toEqual(['one', 'x+y, so']);
  // Comparing the whole file shows that the cut and the paste have left no empty run or lost
  // property around the equation.
  expect(textOf(filesOf(document), 'word/document.xml')).toBe(before);
  document.EnterText('If ');
  // Typed text has to come in a run of its own before the equation, with the bold look that the
  // paragraph mark of this line has.
  expect(textOf(filesOf(document), 'word/document.xml')).toMatch(
    /<w:rPr><w:b\/><\/w:rPr><w:t[^>]*>If <\/w:t><\/w:r><m:oMath>/,
  );
});

test('an equation is one in the HTML of a copy, with its text for programs that know none', () => {
  const source = withStyles(documentOf('[x]'));
  // The two dashes are chosen with care: the equation travels inside an HTML comment, and two
  // dashes in it could end that comment early.
  const equation = ParaMath.fromMathML('<math><mfrac><mi>a--</mi><mi>b</mi></mfrac></math>');
  paragraphs(source)[0]!.AddToContent(0, equation);
  source.SelectAll();
  // The equation itself stands in a conditional comment, and the pattern allows no two dashes
  // before its end. Behind it, the line "a--/b" is there for programs that skip comments, in a
  // size given in points.
  expect(copied(source).getHtml('')).toMatch(
    /<!--\[if gte msEquation 12\]><m:oMath>(?:(?!--).)*<m:num>(?:(?!--).)*<w:sz w:val="\d+"(?:(?!--).)*-->.*<span style="font-size:[\d.]+pt">\(?a--\)?\/b<\/span>/,
  );
});

test('what a tracked paste changed of a paragraph is there again when it is redone', () => {
  const document = withStyles(documentOf('x^'));
  document.TrackRevisions = true;
  paste(document).pasteText('one\ntwo');
  const last = paragraphs(document)[1]!;
  // Looks at the paragraph and at its mark, since each keeps its own note of a tracked change.
  // `last` is the same object throughout, so undo and redo must restore the notes on it.
  const changes = (): boolean[] => [last.Pr, last.GetParaEndRun()!.Pr].map((pr) => pr.HavePrChange());
  expect(changes()).toEqual([true, true]);
  (History as CHistory).Undo();
  (History as CHistory).Redo();
  expect(changes()).toEqual([true, true]);
});

test('what was removed elsewhere does not come back as new text or as rows under tracking', () => {
  const source = withStyles(doc([100, 100], p('one'), table([20], [['a'], ['b']]), p('end')));
  source.SelectAll();
  // A removed run in the paragraph and a removed second row are both in the source. The target has
  // to drop them, as under tracking they would come in as newly inserted.
  const removed = paragraphs(source)[0]!.createRun();
  removed.AddText('gone');
  removed.SetReviewType(reviewtype_Remove);
  paragraphs(source)[0]!.AddToContent(1, removed);
  (source.Content[1] as CTable).Content[1]!.SetReviewType(reviewtype_Remove);
  const data = payload(source);
  const target = withStyles(documentOf('^'));
  target.TrackRevisions = true;
  paste(target).pasteDocumentData(data);
  // Tables bring separators of their own into the text, so it is split at blanks and only the
  // words are compared: "gone" and "b" are not among them.
  expect(texts(target).join(' ').trim().split(/\s+/)).toEqual(['one', 'a', 'end']);
  // Rejecting leaves one empty paragraph, so text and table were both marked as inserted. A part
  // without that mark would stay behind.
  target.RejectAllRevisionChanges(true);
  expect(texts(target)).toEqual(['']);
});

test('plain text comes in lines, in the look of the place', () => {
  const document = withStyles(documentOf('x^y'));
  paragraphs(document)[0]!.CheckRunContent((run) => {
    run.Pr.Italic = true;
    return false;
  });
  // A return with a line feed is one line end, not two, and the tab stays a tab. The pasted runs
  // are separate ones but take the italic look from the place.
  paste(document).pasteText('one\r\ntwo\t2');
  expect(paragraphs(document).map(runsOf)).toEqual(['i:x|i:one', 'i:two→2|i:y']);
});

test.each([false, true])('plain text looks like the begin of what it replaces, selected backwards: %s', (isBack) => {
  const document = withStyles(documentOf('^one'));
  const [paragraph] = paragraphs(document);
  document.MoveCursorRight(true, false);
  // Only the first letter, "o", is bold. The whole word is then selected in either direction, and
  // the pasted text must look like its beginning, wherever the cursor itself stands.
  document.AddToParagraph(new ParaTextPr({ Bold: true }));
  if (isBack) document.MoveCursorToEndPos(false);
  else document.MoveCursorToStartPos(false);
  if (isBack) document.MoveCursorToStartPos(true);
  else document.MoveCursorToEndPos(true);
  paste(document).pasteText('new');
  expect(runsOf(paragraph!)).toBe('b:new');
});

test.each(['here', 'here '])('%j, pasted over a word that a finger has chosen, has one space behind it', (text) => {
  const source = withStyles(documentOf(`[${text}]`));
  // Goes through the same cases as plain text and as data of a document, since the two come in by
  // different methods but have to treat the space alike.
  for (const put of [
    (target: CDocument) => paste(target).pasteText(text),
    (target: CDocument) => paste(target).pasteDocumentData(payload(source)),
  ]) {
    const document = withStyles(documentOf('go [there ]now'));
    // Marks the selection as words chosen by touch, which take the space behind them along. For
    // "here" that space must be left, and "here " must not bring a second one.
    document.GetCurrentParagraph()!.keepWordsChosen();
    put(document);
    expect(texts(document)).toEqual(['go here now']);
  }
});

test('a picture, pasted over a word that a finger has chosen, leaves the space behind it, too', () => {
  const [source, document] = [withStyles(documentOf('^x')), withStyles(documentOf('go [there ]now'))];
  // The picture stands in a line of text, and the selection below covers one step to the right of
  // the start, so the copy is the picture without the "x".
  put(paragraphs(source)[0]!, inline(picture('a.png', 10, 10)));
  source.MoveCursorToStartPos(false);
  source.MoveCursorRight(true, false);
  document.GetCurrentParagraph()!.keepWordsChosen();
  paste(document).pasteDocumentData(payload(source));
  // A picture has no letters in the text, so "go  now" has two spaces: the one before it and the
  // one that was kept behind it.
  expect([document.GetAllDrawingObjects().length, texts(document)]).toEqual([1, ['go  now']]);
});

test.each([
  ['new\n', ['new', 'two']],
  ['new', ['new', 'two']],
])('the text %j over a whole line leaves the next one as it is', (text, expected) => {
  const document = withStyles(documentOf('^one/two'));
  const [, lower] = paragraphs(document);
  lower!.SetParagraphAlign(align_Center);
  // Moving down a line goes by the layout, so that has to exist first. The selection then runs
  // from the start of "one" to the start of "two" and covers the line end.
  document.RecalculateAllAtOnce(true);
  document.MoveCursorDown(true);
  paste(document).pasteText(text);
  expect(texts(document)).toEqual(expected);
  // Without its own line end, "new" would run into "two", and the joined paragraph could take the
  // wrong alignment. The second one must still be centred and the first must not be.
  expect(paragraphs(document).map(({ Pr }) => Pr.Jc)).toEqual([undefined, align_Center]);
});

test('blanks that hold words together, and narrow ones, are pasted as what they are', () => {
  const document = withStyles(documentOf('^'));
  // Contains a blank that does not break, a thin one and a narrow one that does not break. Made
  // into plain spaces, they would let a line end inside the number.
  const text = '«\u00a0oui\u00a0» 10\u2009000\u202fm';
  paste(document).pasteText(text);
  expect(texts(document)).toEqual([text]);
});

// The first letter with a direction decides, so the digit in "1." is passed over and the Hebrew
// word counts. A line that already has "x" keeps its direction, and each further line is judged by
// its own text.
test.each([
  ['^', '1. שלום abc', [true]],
  ['^', 'abc שלום', [false]],
  ['x^', ' שלום', [false]],
  ['^', 'مرحبا\nabc', [true, false]],
  ['x^', ' y\nمرحبا', [false, true]],
])('into "%s", the text "%s" is pasted in the direction in which it would be typed', (before, text, expected) => {
  const document = withStyles(documentOf(before));
  const directions = (): boolean[] => paragraphs(document).map((one) => one.isRtlDirection());
  paste(document).pasteText(text);
  expect(directions()).toEqual(expected);
  // The direction is changed by the same step that brings the text, so one undo must reset both.
  // The same holds for typing below.
  (History as CHistory).Undo();
  expect(directions()).toEqual([false]);
  // Typing is compared for single lines only, since a line feed is not entered as a letter.
  if (text.includes('\n')) return;
  document.EnterText(text);
  expect(directions()).toEqual(expected);
  (History as CHistory).Undo();
  expect(directions()).toEqual([false]);
});

test.each(['abc (d)!', 'abc\nd'])('a text that is pasted over one from the right runs as it is written: %s', (text) => {
  const document = withStyles(documentOf('[שלום]'));
  const [paragraph] = paragraphs(document);
  // The paragraph and its runs are set to run from the right before the paste. The new text must
  // clear both, as brackets and signs in it would otherwise be shown in the wrong order.
  paragraph!.SetParagraphBidi(true);
  paragraph!.markDirections();
  paste(document).pasteText(text);
  // The paragraph and its first run keep their directions apart, so each is read by itself.
  const looks = paragraphs(document).map((one) => [one.isRtlDirection(), (one.Content[0] as ParaRun).Pr.RTL === true]);
  expect(looks).toEqual(text.split('\n').map(() => [false, false]));
});

test('programs without formatting get the tabs and lines of a text, but nothing that was removed from it', () => {
  const document = withStyles(documentOf('[one]'));
  const run = paragraphs(document)[0]!.Content[0] as ParaRun;
  // The text "one" becomes "o", a tab, "bne". The line break then goes in at place 3, behind "b",
  // so the copy is "o", tab, "b", a new line and "ne".
  run.AddText('\tb', 1);
  run.AddToContent(3, new CRunBreak(break_Line));
  const removed = paragraphs(document)[0]!.createRun();
  removed.AddText('gone');
  removed.SetReviewType(reviewtype_Remove);
  paragraphs(document)[0]!.AddToContent(1, removed);
  document.SelectAll();
  // The pattern is closed at the end, with room for one last line end, so the removed word "gone"
  // would make it fail.
  expect(copied(document).getText()).toMatch(/^o\tb\r\nne(?:\r\n)?$/);
});

test('a table becomes lines with tabs', () => {
  // The inner table goes into the middle cell, behind "y". Its rows become lines of their own, and
  // the outer row goes on after them with a tab, as "→z".
  const inner = table([10], [['in1'], ['in2']]);
  const document = doc(
    [100, 100],
    table(
      [20, 20, 20],
      [
        ['a', '', 'c'],
        ['x', ['y', (cell) => cell.Content.Internal_Content_Add(1, inner(cell.Content))], 'z'],
      ],
    ),
    p(''),
  );
  // The tabs show the cells: an empty one between "a" and "c" leaves two arrows side by side, so
  // the columns can still be counted.
  const lines = paste(document)._convertTableToText(document.Content[0] as CTable);
  expect(lines.map((line) => line.GetText({ ParaSeparator: '', TabSymbol: '→' }))).toEqual([
    'a→→c',
    'x→y',
    'in1',
    'in2',
    '→z',
  ]);
});

test('text alone has that of content controls, also in cells', () => {
  const source = doc([100, 100], table([20, 20], [['a', 'b']]), p(''));
  const controlOf = (text: string): CBlockLevelSdt => {
    const control = new CBlockLevelSdt(source);
    (control.Content.Content[0] as Paragraph).MakeSingleRunParagraph().AddText(text);
    return control;
  };
  // One control stands in the cell behind "a", the other between the table and the last paragraph.
  // Text has to be found at both depths.
  (source.Content[0] as CTable).Content[0]!.Content[0]!.Content.AddToContent(1, controlOf('in cell'));
  source.AddToContent(1, controlOf('between'));
  source.SelectAll();
  const { selected } = copied(withStyles(source));
  g_specialPasteHelper.specialPasteStart = true;
  g_specialPasteHelper.specialPasteProps = options.keepTextOnly;
  try {
    const { Elements } = paste(withStyles(documentOf('^'))).applyPasteOption(selected);
    const plain = Elements.map(
      ({ Element }) => Element.IsParagraph() && Element.GetText({ ParaSeparator: '', TabSymbol: '→' }),
    );
    // The cell has two paragraphs, "a" and that of the control. The next cell follows the last of
    // them, so the tab and "b" stand behind "in cell".
    expect(plain).toEqual(['a', 'in cell→b', 'between', '']);
  } finally {
    g_specialPasteHelper.specialPasteStart = false;
  }
});

test('columns of a wider table within are columns of the table that a slide gets', () => {
  const inner = table([5, 5, 5], [['1', '2', '3']]);
  const document = doc(
    [100, 100],
    table([30, 30], [[['a', ({ Content }) => Content.Internal_Content_Add(1, inner(Content))], 'b']]),
    p(''),
  );
  // A table on a slide cannot hold another one. The inner row becomes a row of its own, and the 60
  // mm of the outer table are shared by the three columns that this needs, 20 each.
  const { TableGrid, Content } = paste(document)._convertTableToPPTX(document.Content[0] as CTable);
  expect(Content.map((row) => row.Content.length)).toEqual([3, 3]);
  expect(TableGrid).toEqual([20, 20, 20]);
});

// Bars part the runs, and a "<" stands before one that runs from the right. Signs belong to the
// words around them: in the first case the bracket before "USD" is still in the Hebrew run, and so
// are the one behind it and the "5.".
test.each([
  ['סך (USD) עד 5.', '<סך (|USD|<) עד 5.'],
  ['אב ABC, D (x) גד', '<אב |ABC, D (x)|< גד'],
  ['The (שלום), 5 or "אב" x', 'The (|<שלום|), 5 or "|<אב|" x'],
])('typed and pasted, %s says of its signs and blanks how they run, as other programs want it', (text, expected) => {
  const runs = (enter: (document: CDocument) => void): string => {
    const document = withStyles(documentOf('^'));
    enter(document);
    const found: string[] = [];
    paragraphs(document)[0]!.CheckRunContent((run) => {
      const own = run.GetText();
      if (run.IsParaEndRun() || !own) return false;
      const sign = run.Pr.RTL ? '<' : '';
      // Neighbours with the same direction are joined before the comparison, as typing and pasting
      // may divide the text into runs differently without any change in what is shown.
      const isSame = found.length > 0 && found.at(-1)!.startsWith('<') === (sign !== '');
      if (isSame) found.push(found.pop()! + own);
      else found.push(sign + own);
      return false;
    });
    return found.join('|');
  };
  const typed = runs((document) => {
    // Letters come one by one, so each sign has to be judged while the text behind it is not yet
    // known, and corrected later. The paste sees the whole text at once, and both must agree.
    for (const letter of text) document.EnterText(letter);
  });
  expect([typed, runs((document) => paste(document).pasteText(text))]).toEqual([expected, expected]);
});

test('the button with ways to paste comes with the layout behind a paste', async () => {
  const helper = new CSpecialPasteHelper();
  const show = vi.fn(() => true);
  helper.Api = {
    kwe_ShowSpecialPasteButton: vi.fn(),
    kwe_hideSpecialPasteButton: vi.fn(),
    kwe_specialPasteShowButton: show,
  };
  // While a paste is running, a call to show the button does nothing, as the place of the pasted
  // text is not settled.
  helper.pasteStart = true;
  helper.showButtonIdParagraph = 'p';
  helper.SpecialPasteButtonById_Show();
  expect([show.mock.calls.length, helper.endRecalcDocument]).toEqual([0, false]);
  helper.doNotShowButton = true;
  // The paste ends with the button switched off. The remembered paragraph is cleared, so a later
  // layout cannot bring the button up for it.
  helper.Paste_Process_End(true);
  helper.SpecialPasteButtonById_Show();
  expect([show.mock.calls.length, helper.showButtonIdParagraph]).toEqual([0, null]);
  helper.showButtonIdParagraph = 'q';
  helper.SpecialPasteButtonById_Show();
  // The button is shown in a microtask after the call, so the test has to let one pass before it
  // counts.
  await Promise.resolve();
  expect([show.mock.calls.length, helper.showSpecialPasteButton]).toEqual([1, true]);
});

test.each([0, 1])('another way to paste takes back what the paste has changed, %i steps', (steps) => {
  const document = documentOf('^');
  const helper = new CSpecialPasteHelper();
  helper.Api = { kwe_ShowSpecialPasteButton() {}, kwe_hideSpecialPasteButton() {} };
  helper.specialPasteData.repeat = () => {};
  document.EnterText('before');
  // Notes where the history stands. "before" was typed ahead of this and must never be undone by
  // choosing another way to paste.
  helper.Paste_Process_Start();
  // Without this line the paste has changed nothing, and undoing a step would take away "before".
  // With it there is exactly one step to take back.
  if (steps) document.EnterText('pasted');
  helper.buttonInfo.options = [options.keepTextOnly];
  helper.isPasteOptions = true;
  helper.Paste_Process_End();
  const undo = vi.fn();
  helper.Special_Paste_Start(options.keepTextOnly, undo);
  expect(undo).toHaveBeenCalledTimes(steps);
});

test.each([
  ['markdown', {}, '# Title\n\nplain **bold** &lt;\\*\n\n- item\n    1. deep\n\n```\na<b*\nmore\n```\n>said\n\n'],
  [
    'html',
    { demoteHeadings: true },
    '<h2>Title</h2>\n<p>plain <strong>bold</strong> &lt;*</p>\n<ul>\n<li>item</li>\n<ol>\n<li>deep</li>\n</ol>\n</ul>\n\n<pre class="prettyprint">\na&lt;b*\nmore\n</pre>\n<blockquote>said</blockquote>\n',
  ],
] as const)('a document as %s', (convertType, config, expected) => {
  const document = withStyles(documentOf('Title/plain /item/deep/a<b*/more/said^'));
  const [title, plain, item, deep, code, more, said] = paragraphs(document);
  const styleOf = (name: string): string => document.Styles!.GetStyleIdByName(name)!;
  title!.Pr.PStyle = styleOf('Title');
  said!.Pr.PStyle = styleOf('Quote');
  // The second run has signs that both formats give a meaning to. They must be escaped in text,
  // but "a<b*" in the block of code stays as it is in Markdown.
  for (const text of ['bold', ' <*']) {
    const run = plain!.createRun();
    run.AddText(text);
    run.Pr.Bold = text === 'bold';
    plain!.AddToContent(plain!.Content.length - 1, run);
  }
  const num = document.Numbering.CreateNum();
  num.CreateDefault(lists.Bullet);
  // The first level has bullets and the second numbers, so the inner list differs in kind from the
  // outer one and is indented by four blanks in Markdown.
  num.SetLvlByType(1, levels.DecimalDot_Right);
  item!.SetNumPr(num.Id, 0);
  deep!.SetNumPr(num.Id, 1);
  for (const line of [code!, more!])
    line.CheckRunContent((run) => {
      // A font with letters of equal width is what marks a line as code. Two such lines in a row
      // become one block and not two.
      run.Pr.RFonts.SetAll('Courier New');
      run.Recalc_CompiledPr(false);
      return false;
    });
  const converter = new CMarkdownConverter({ convertType, ...config }, document);
  expect(convertType === 'html' ? converter.DoHtml() : converter.DoMarkdown()).toBe(expected);
});

// Markdown and HTML lists can show "1." but not "a)" or "1.1", so those labels are written as
// text. That breaks the outer list, and "d" has to say that it is number 2.
test.each([
  ['markdown', '1. a\n\n    a) b\n\n    1.1 c\n\n2. d\n    - e\n\n# 3\\. Head\n\n'],
  [
    'html',
    '<ol>\n<li>a</li>\n</ol>\n<p>a) b</p>\n<p>1.1 c</p>\n<ol>\n<li value="2">d</li>\n<ul>\n<li>e</li>\n</ul>\n</ol>\n<h1>3. Head</h1>\n',
  ],
] as const)('a document as %s has the labels that people see', (convertType, expected) => {
  const document = withStyles(documentOf('a/b/c/d/e/Head'));
  const num = document.Numbering.CreateNum();
  num.CreateDefault(lists.Numbered);
  num.SetLvlByFormat(1, levelFormats.LowerLetter, '%2)');
  // The pattern leaves out the second level, so the label of "c" is "1.1" and not "1.a.1".
  num.SetLvlByFormat(2, levelFormats.Decimal, '%1.%3');
  for (const [index, one] of paragraphs(document).entries()) one.SetNumPr(num.Id, [0, 1, 2, 0, 0, 0][index]);
  const signs = document.Numbering.CreateNum();
  signs.CreateDefault(lists.Bullet);
  // The fifth paragraph leaves the list for a bullet at the second level. It is not counted, so
  // the heading behind it is 3 and not 4.
  paragraphs(document)[4]!.SetNumPr(signs.Id, 1);
  paragraphs(document)[5]!.Pr.PStyle = document.Styles!.GetDefaultHeading(0)!;
  const converter = new CMarkdownConverter({ convertType }, document);
  expect(convertType === 'html' ? converter.DoHtml() : converter.DoMarkdown()).toBe(expected);
});

test('Markdown marks what runs have in common once', () => {
  const document = withStyles(documentOf('x'));
  const [paragraph] = paragraphs(document);
  // The runs cut across the marks: "bo" and "ld " share bold but not size, and "both" is bold
  // within italic. Marks must open and close only where the look really changes.
  for (const [text, look] of [
    ['bo', { Bold: true }],
    ['ld ', { Bold: true, FontSize: 20 }],
    ['it', { Italic: true }],
    ['both', { Italic: true, Bold: true }],
    ['it', { Italic: true }],
    [' ', {}],
    ['a>b', { Bold: true, RFonts: { Ascii: { Name: 'Consolas' } } }],
  ] as const) {
    const run = paragraph!.createRun();
    run.AddText(text);
    run.Pr.Set_FromObject(look);
    paragraph!.AddToContent(paragraph!.Content.length - 1, run);
  }
  const markdown = new CMarkdownConverter({ convertType: 'markdown' }, document).DoMarkdown();
  // The blank behind "bold" stands outside the stars, since Markdown does not close bold behind a
  // blank. Within code, the ">" is not escaped.
  expect(markdown.trim()).toBe('x**bold** *it**both**it* **`a>b`**');
});

// Only what Markdown would read as a list or a rule gets a backslash. "-5" and "1.5" have no blank
// behind the sign and need none. In the last case the tab goes, and the line break is written as a
// backslash at the end of the line.
test.each([
  ['- 5 °C', '\\- 5 °C'],
  ['2027. A year', '2027\\. A year'],
  ['---', '\\---'],
  ['-5 and 1.5', '-5 and 1.5'],
  ['\t- in\n- out', '\\- in \\\n\\- out'],
])('%s stays what it is in Markdown', (text, expected) => {
  const converter = new CMarkdownConverter({ convertType: 'markdown' }, withStyles(documentOf(text)));
  expect(converter.DoMarkdown().trim()).toBe(expected);
});

test('text alone goes without what tracked changes have removed', () => {
  const document = withStyles(documentOf('[gone/one/two]'));
  const [gone, one] = paragraphs(document);
  // The words and the end of the first paragraph are removed, and of the second only its end. So
  // nothing is left of "gone", not even an empty line, and "one" runs into "two".
  for (const run of [gone!.Content[0] as ParaRun, gone!.GetParaEndRun()!, one!.GetParaEndRun()!])
    run.SetReviewType(reviewtype_Remove);
  expect(pastedAsText(document)).toEqual(['onetwo']);
});

test('text alone keeps its lines and tabs, also from cells', () => {
  const source = doc([100, 100], table([20, 20], [['', 'b']]), p(''));
  const [paragraph] = (source.Content[0] as CTable).Content[0]!.Content[0]!.Content.Content as Paragraph[];
  // The text has a line break and a tab within one cell. The break stays in the paragraph, and the
  // tab in the words looks the same as the one that parts the cells.
  paragraph!.MakeSingleRunParagraph().AddText('too short\nor\tclosed');
  source.SelectAll();
  const { selected } = copied(withStyles(source));
  g_specialPasteHelper.specialPasteStart = true;
  g_specialPasteHelper.specialPasteProps = options.keepTextOnly;
  try {
    const { Elements } = paste(withStyles(documentOf('^'))).applyPasteOption(selected);
    const [{ Element }] = Elements as [(typeof Elements)[0]];
    const signs = { ParaSeparator: '', NewLineSeparator: '/', TabSymbol: '→' };
    expect(Element.GetText(signs)).toBe('too short/or→closed→b');
  } finally {
    g_specialPasteHelper.specialPasteStart = false;
  }
});

test.each([false, true])('lines of a paragraph stay in it as text alone, whole ones: %s', (isWhole) => {
  const source = withStyles(documentOf('a/[b]/c'));
  paragraphs(source)[0]!.MakeSingleRunParagraph().AddText('one\ntwo');
  source.SelectRange(0, 1);
  // Draws the end of the selection back over the last line end. Then no empty line follows the
  // "b", while the break inside the first paragraph is kept in both cases.
  if (!isWhole) source.MoveCursorLeft(true);
  expect(pastedAsText(source)).toEqual(isWhole ? ['one\rtwo', 'b', ''] : ['one\rtwo', 'b']);
});

test('text alone keeps the labels of lists', () => {
  const document = withStyles(documentOf('zero/[one/two/three]'));
  const num = document.Numbering.CreateNum();
  num.CreateDefault(lists.Numbered);
  // "zero" is item 1 but is not copied. So the labels show whether the numbers are those of the
  // source, 2 and 3, or were counted anew in the target.
  for (const paragraph of paragraphs(document)) paragraph.SetNumPr(num.Id, 0);
  const sign = document.Numbering.CreateNum();
  sign.CreateDefault(lists.Bullet);
  paragraphs(document)[3]!.SetNumPr(sign.Id, 0);
  document.RecalculateAllAtOnce(true);
  expect(pastedAsText(document)).toEqual(['2.→one', '3.→two', '•→three']);
  // What has no plain text of its own, such as a web page, counts here.
  expect(pastedAsText(document, '')).toEqual(['1.→one', '2.→two', '•→three']);
});

// A line has its label only if its beginning was copied: "ne" has none, but "thr" has. An empty
// item keeps its label, and an item whose end is removed counts as one with the next, so
// "two-three" is 2 and "four" is 3.
test.each([
  ['o[n]e', 'n'],
  ['[one/]two', '1.→one|'],
  ['o[ne/two/thr]ee', 'ne|2.→two|3.→thr'],
  ['one/[two//four]', '2.→two|3.→|4.→four'],
  ['one/[two-/three/four]', '2.→two-three|3.→four'],
])('text alone has the labels that were copied, also of a style: %s', (text, expected) => {
  const document = withStyles(documentOf(text));
  const num = document.Numbering.CreateNum();
  num.CreateDefault(lists.Numbered);
  const style = new CStyle('Items', null, null, styletype_Paragraph);
  // The list stands only in the style, so the labels have to be taken from the computed properties
  // and not from those of the paragraph.
  style.ParaPr.NumPr = new NumPr(num.Id, 0);
  document.Styles!.Add(style);
  for (const paragraph of paragraphs(document)) {
    paragraph.Style_Add(style.Id);
    // A tracked change joins it to the next one.
    if (paragraph.GetText().includes('-')) paragraph.GetParaEndRun()!.SetReviewType(reviewtype_Remove);
  }
  document.RecalculateAllAtOnce(true);
  expect(pastedAsText(document).join('|')).toBe(expected);
});

test.each([true, false])(
  'text alone keeps the lines of copied cells apart in those that were selected, with a plain text: %s',
  (isPlain) => {
    const source = withStyles(
      doc(
        [100, 100],
        table(
          [20, 20],
          [
            ['one\ntwo', 'inner'],
            ['שלום (1).', '4'],
          ],
        ),
        p(''),
      ),
    );
    const from = source.Content[0] as CTable;
    const { Content: around } = from.Content[0]!.Content[1]!;
    // Puts a table with two cells before "inner". Cells within a cell cannot become cells of the
    // target, so "a" and "b" must end up as one line there.
    around.AddToContent(0, table([5, 5], [['a', 'b']])(around));
    const selectCells = (document: CDocument): void => {
      (document.Content[0] as CTable).SelectRange(0, 0, 1, 1);
      Object.assign(document.Selection, { Use: true, StartPos: 0, EndPos: 0 });
    };
    selectCells(source);
    // The target has a third column that is not selected. It shows that the paste stays within the
    // four selected cells, as "3" and "6" must remain.
    const target = openTable(['1', '2', '3'], ['4', '5', '6']);
    selectCells(target);
    g_specialPasteHelper.specialPasteStart = true;
    g_specialPasteHelper.specialPasteProps = options.keepTextOnly;
    try {
      // Without a plain text the paste has only the data of the document to go by. The result has
      // to be the same either way.
      const plainText = isPlain ? copied(source).getText() : '';
      Object.assign(paste(target), { plainText }).pasteDocumentData(payload(source));
    } finally {
      g_specialPasteHelper.specialPasteStart = false;
    }
    const cells = target.Content[0] as CTable;
    expect(textsOf(cells)).toEqual(['one/two|a b/inner|3', 'שלום (1).|4|6']);
    // The direction comes from the text that was pasted, although the cell held only a number
    // before.
    expect(cells.Content[1]!.Content[0]!.Content.GetFirstParagraph()!.isRtlDirection()).toBe(true);
  },
);

test('text alone has the numbers of rows', () => {
  const rows = [
    ['', 'fig'],
    ['', 'pear'],
  ];
  const document = withStyles(doc([100, 100], table([20, 20], rows), p('')));
  const num = document.Numbering.CreateNum();
  num.CreateDefault(lists.Numbered);
  for (const row of (document.Content[0] as CTable).Content)
    (row.Content[0]!.Content.Content[0] as Paragraph).SetNumPr(num.Id, 0);
  document.SelectAll();
  // The first arrow follows the label and the second parts the cells, as the first cell has
  // nothing but its number. Behind the rows come the empty paragraph of the source and that of the
  // target.
  expect(pastedAsText(document)).toEqual(['1.→→fig', '2.→→pear', '', '']);
});

test('a word from a heading keeps its look in another text, if somebody wants that', () => {
  const source = withStyles(documentOf('a[b]c'));
  const heading = source.Styles!.GetDefaultHeading(0)!;
  paragraphs(source)[0]!.Pr.PStyle = heading;
  const { FontSize } = source.Styles!.Get_Pr(heading, styletype_Paragraph).TextPr;
  const target = documentOf('x^y');
  // Both documents have the same styles here, so the look cannot be kept by bringing a style
  // along. The size of the heading has to be written to the run itself.
  target.Styles = source.Styles;
  g_specialPasteHelper.specialPasteStart = true;
  g_specialPasteHelper.specialPasteProps = options.sourceformatting;
  try {
    const { Elements } = paste(target).applyPasteOption(copied(source).selected);
    const sizes: (number | undefined)[] = [];
    Elements[0]!.Element.CheckRunContent(({ Pr }: ParaRun) => {
      sizes.push(Pr.FontSize);
      return false;
    });
    // The set has one value if the runs agree, so a run that was left without the size would show
    // up as a second one.
    expect([...new Set(sizes)]).toEqual([FontSize]);
  } finally {
    g_specialPasteHelper.specialPasteStart = false;
  }
});

test('text that keeps its look has the colours and fonts of its own theme, and new styles only where these differ', () => {
  const source = withStyles(documentOf('[one/two]'));
  const heading = source.Styles!.GetDefaultHeading(0)!;
  paragraphs(source)[0]!.Pr.PStyle = heading;
  // Colour and font are given by their roles in the theme and not as values. What they look like
  // therefore depends on the document that the text stands in.
  const look = { Unifill: CreateUnifillSolidFillSchemeColorByIndex(0), RFonts: { AsciiTheme: 'majorHAnsi' } };
  source.Styles!.Get(heading)!.TextPr.Set_FromObject(look);
  const firstRun = (paragraph: Paragraph): ParaRun => paragraph.Content.find((item): item is ParaRun => item.IsRun())!;
  firstRun(paragraphs(source)[1]!).Pr.Set_FromObject(look);
  const { clrScheme, fontScheme } = source.theme.themeElements;
  const lookIn = (target: CDocument): unknown[] => {
    paste(target).pasteDocumentData(payload(source));
    return paragraphs(target).map((paragraph) => {
      const { Unifill, Color, RFonts } = firstRun(paragraph).Get_CompiledPr(false);
      // The colour may come as a reference to the theme or as a plain value. Either is turned into
      // numbers as the target would show it.
      const { r, g, b } = Unifill ? computeFillColor(Unifill, target.theme, target.Get_ColorMap()) : Color!;
      return [r, g, b, RFonts.Ascii?.Name, target.Styles!.GetName(paragraph.Pr.PStyle ?? '')];
    });
  };
  g_specialPasteHelper.specialPasteStart = true;
  g_specialPasteHelper.specialPasteProps = options.sourceformatting;
  try {
    const alike = withStyles(documentOf('^'));
    // This target has the same look in its heading and the same theme, so no second style is
    // needed and the name stays as it is.
    alike.Styles!.Get(alike.Styles!.GetDefaultHeading(0)!)!.TextPr.Set_FromObject(look);
    expect(lookIn(alike)[0]).toContain('heading 1');
    // Only now does the theme of the source change, after the first check. The data are made anew
    // on each call of `lookIn`, so the next paste sees the new colour and font.
    clrScheme.addColor(0, CreateUniColorRGB(200, 10, 20));
    fontScheme.majorFont.setLatin('Georgia');
    const expected = [200, 10, 20, 'Georgia'];
    // The heading differs by its theme, so it comes as a style with a number behind its name. The
    // second paragraph has its look on the run and is checked for the look only.
    expect(lookIn(withStyles(documentOf('^')))).toEqual([
      [...expected, 'heading 1 (2)'],
      [...expected, expect.anything()],
    ]);
  } finally {
    g_specialPasteHelper.specialPasteStart = false;
  }
});

test('a table that keeps its look brings its style along where the document has another one of that name', () => {
  const withTableStyle = (document: CDocument, shade: number): CStyle => {
    const style = new CStyle('Own', null, null, styletype_Table);
    style.TableCellPr.Set_FromObject({ Shd: { Value: 0, Color: { r: shade, g: 0, b: 0 } } });
    withStyles(document).Styles!.Add(style);
    return style;
  };
  const source = doc([100, 100], table([10], [['x']]), p('after'));
  // The source has the style "Own" with a shade of 200. The targets have one of that name with 200
  // and with 10, so a comparison by name alone would miss the second difference.
  (source.Content[0] as CTable).Set_TableStyle(withTableStyle(source, 200).Id);
  source.SelectAll();
  g_specialPasteHelper.specialPasteStart = true;
  g_specialPasteHelper.specialPasteProps = options.sourceformatting;
  try {
    const shades = [200, 10].map((shade) => {
      const target = documentOf('^');
      withTableStyle(target, shade);
      paste(target).pasteDocumentData(payload(source));
      const pasted = target.Content.find((block): block is CTable => block.IsTable())!;
      const { Name, TableCellPr } = target.Styles!.Get(pasted.GetTableStyle())!;
      return [Name, TableCellPr.Shd?.Color?.r];
    });
    // An equal style is used as it is. Beside a different one, the copied style is added as "Own
    // (2)", and the style that was there keeps its look.
    expect(shades).toEqual([
      ['Own', 200],
      ['Own (2)', 200],
    ]);
  } finally {
    g_specialPasteHelper.specialPasteStart = false;
  }
});

test('a cell over more columns than there is memory for comes as a wide one', () => {
  const source = withStyles(doc([100, 100], table([10], [['x']]), p('after')));
  const cellOf = (document: CDocument) =>
    document.Content.find((block): block is CTable => block.IsTable())!.Content[0]!.Content[0]!;
  // The span of 2^30 columns stands for broken or hostile input from a file. Making a grid of that
  // size would use up the memory, so the paste has to limit it while reading.
  cellOf(source).Pr.GridSpan = 2 ** 30;
  source.SelectAll();
  const target = withStyles(documentOf('^x'));
  paste(target).pasteDocumentData(payload(source));
  // The exact limit is not part of the check, only that the cell comes in and that its span is of
  // a size that a table can be laid out with.
  expect(cellOf(target).GetGridSpan()).toBeLessThan(2000);
});

test('a section brings its header, and the text behind it keeps its own', () => {
  const withHeader = (document: CDocument, section: SectPr, text: string): void => {
    const header = new CHeaderFooter(document.HdrFtr, document);
    header.Content.GetAllParagraphs({ All: true })[0]!.AddText(text);
    section.Set_Header_Default(header);
  };
  const source = withStyles(documentOf('[one/two]'));
  const section = new SectPr(source);
  withHeader(source, section, 'theirs');
  // The section ends with the first paragraph, so "one" stands under the header "theirs", while
  // "two" belongs to the section behind it.
  paragraphs(source)[0]!.Set_SectionPr(section);
  const document = withStyles(documentOf('before/^'));
  withHeader(document, document.GetFinalSectPr(), 'ours');
  paste(document).pasteDocumentData(payload(source));
  const headers = document.GetSections().GetAllHdrFtrs() as CHeaderFooter[];
  // The order is that of the sections: the text before the paste, the pasted one and the text
  // behind it. The first needs a break of its own now and has to take the header "ours" along.
  expect(headers.map(({ Content }) => Content.GetText({ ParaSeparator: '' }))).toEqual(['ours', 'theirs', 'ours']);
});

test('sections come along, and the text around them keeps its own', () => {
  const source = withStyles(documentOf('[one/two/three]'));
  const columns = new SectPr(source);
  columns.Set_Columns_Num(2);
  paragraphs(source)[1]!.Set_SectionPr(columns);
  const document = withStyles(documentOf('before/^'));
  // Puts the number of columns behind a paragraph that ends a section, and nothing behind the
  // others.
  const read = (): string[] =>
    paragraphs(document).map((one) => `${one.GetText({ ParaSeparator: '' })}${one.SectPr?.Columns.Num ?? ''}`);
  const data = payload(source);
  paste(document).pasteDocumentData(data);
  // "two" brings the break with two columns. "before" has got one with a single column, since
  // otherwise it would fall into the section that ends at "two".
  expect(read()).toEqual(['before1', 'one', 'two2', 'three']);
  // The break on "before" was added by the paste to a paragraph that was there already, so the
  // undo must take it out as well.
  (History as CHistory).Undo();
  expect(read()).toEqual(['before', '']);
});

test('for other programs, a drop cap stands in the paragraph whose first word it begins', () => {
  const source = withStyles(documentOf('^Once/more'));
  // Makes the first letter a paragraph of its own, in a frame beside the rest. Taken as it is, the
  // copy would have "O" and "nce" on two lines.
  source.AddDropCap(c_oKweDropCap.Drop);
  source.SelectAll();
  const copy = copied(source);
  expect(copy.getText()).toMatch(/^Once\r\nmore/);
  // Cuts at the first closing tag, so the letter and the rest of the word must stand together in
  // the first paragraph.
  const [first] = copy.getHtml('').split('</p>');
  expect(first!.replace(/<[^>]*>/g, '')).toBe('Once');
});
