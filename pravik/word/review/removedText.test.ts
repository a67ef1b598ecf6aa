/*
 * Checks how tracked changes are read wherever the text of a document is used: in fields, copies,
 * letters, Markdown and edits over a selection. Small helpers build WordprocessingML as strings,
 * openDocument turns it into a document, and readers bring the result down to one string, often
 * with a bar for the end of a paragraph. Many cases read a body twice, once with its changes open
 * and once after they were accepted, and expect the same. The fonts are prepared once, the history
 * before every test.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest';
import { CMarkdownConverter } from '#pravik/exchange/clipboard/CMarkdownConverter.ts';
import { useHistory } from '../../../tests/editing.ts';
import { useFontPack } from '../../../tests/fontPack.ts';
import { openDocument, p, run } from '../../../tests/openedDocument.ts';
import { reviewtype_Add, reviewtype_Remove } from '../../common/base/codes/textFormatting.ts';
import { History } from '../../common/base/globals.ts';
import type { CHistory } from '../../common/history/CHistory.ts';
import { mergeLetters } from '../api/forms/mailMergeApi.ts';
import type { CDocument } from '../document/CDocument.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import type { CTable } from '../table/CTable.ts';
import { CSelectedContent } from '../transfer/CSelectedContent.ts';

beforeAll(useFontPack);
beforeEach(useHistory);

const by = 'w:id="1" w:author="A"';
/**
 * Struck-out text stands in w:delText instead of w:t. Replacing w:t> catches the opening and the
 * closing tag alike.
 */
const removed = (text: string): string => `<w:del ${by}>${run(text).replaceAll('w:t>', 'w:delText>')}</w:del>`;
const added = (text: string): string => `<w:ins ${by}>${run(text)}</w:ins>`;
/** "Pay 100 EUR" has become "Pay 200 EUR". */
const paid = `${run('Pay ').replace('<w:t>', '<w:t xml:space="preserve">')}${removed('100')}${added('200')}${run('EUR')}`;
/** A line that goes on in the next one once the changes are accepted. */
const joined = (content: string): string =>
  `<w:p><w:pPr><w:rPr><w:del ${by}/></w:rPr></w:pPr>${content}</w:p><w:p>${run('!')}</w:p>`;

const sign = (kind: string): string => `<w:r><w:fldChar w:fldCharType="${kind}"/></w:r>`;
/**
 * The value that the document comes with is a question mark unless a test gives another, so a
 * field that was never computed shows up in the result.
 */
const field = (code: string, value = '?'): string =>
  `${sign('begin')}<w:r><w:instrText xml:space="preserve">${code}</w:instrText></w:r>${sign('separate')}${run(value)}${sign('end')}`;
/**
 * Start and end belong together by their id. It is fixed here, so a body with two bookmarks has to
 * give one of them another.
 */
const marked = (name: string, content: string): string =>
  `<w:bookmarkStart w:id="7" w:name="${name}"/>${content}<w:bookmarkEnd w:id="7"/>`;

const cell = (content: string, look = ''): string => `<w:tc><w:tcPr>${look}</w:tcPr>${content}</w:tc>`;
const row = (cells: string, isRemoved = false): string =>
  `<w:tr>${isRemoved ? `<w:trPr><w:del ${by}/></w:trPr>` : ''}${cells}</w:tr>`;
/**
 * The grid has three columns, enough for the widest row used here. The empty paragraph behind the
 * table adds an empty line to the text.
 */
const tableOf = (rows: string): string =>
  `<w:tbl><w:tblPr/><w:tblGrid>${'<w:gridCol w:w="1000"/>'.repeat(3)}</w:tblGrid>${rows}</w:tbl>${p('')}`;
const column = (...cells: string[]): string => tableOf(cells.map((one) => row(cell(one))).join(''));
const formula = (code: string): string => `<w:p>${field(code)}</w:p>`;
/**
 * Counting both amounts would give 350, and joining their digits 100250; with the changes accepted
 * it is 250.
 */
const numbers = `<w:p>${removed('100')}${added('250')}</w:p>`;

const firstOf = (document: CDocument): Paragraph => document.GetAllParagraphs({ All: true })[0]!;
const valueOfField = (document: CDocument): string => {
  document.UpdateFields();
  return document.getAllFields().at(-1)!.GetFieldValueText();
};
const markdown = (document: CDocument): string =>
  new CMarkdownConverter({ convertType: 'markdown' }, document).DoMarkdown().trim();
const lines = (document: CDocument): string =>
  document.GetText({ ParaSeparator: '|', TableCellSeparator: '|', TableRowSeparator: '|' });
const control = (properties: string, content: string): string =>
  `<w:sdt><w:sdtPr>${properties}</w:sdtPr><w:sdtContent>${content}</w:sdtContent></w:sdt>`;
const textOfControl = (document: CDocument): string => document.GetAllContentControls()[0]!.GetInnerText();
const copied = (document: CDocument): string => {
  const into = document.GetAllParagraphs({ All: true })[0]!.Parent!;
  return document.Content.map((block) => block.Copy(into as never).GetText({ ParaSeparator: '|' })).join('');
};

/** Selects from one letter to another one. */
function select(document: CDocument, ...letters: readonly [from: string, to: string]): void {
  // The letters are sought in the text with its removed parts, so one that is struck out can be
  // found too. Its distance counts in that same text. The second letter stays outside the
  // selection: from a to c, c is kept.
  const [from, to] = letters.map((letter) => {
    const all = document.GetAllParagraphs({ All: true });
    const paragraph = all.find((one) => one.GetText({ WithRemoved: true }).includes(letter))!;
    const distance = paragraph.GetText({ WithRemoved: true }).indexOf(letter);
    paragraph.Set_ParaContentPos(paragraph.placeAtDistance(distance, true));
    paragraph.Document_SetThisElementCurrent(false);
    return document.GetContentPosition();
  });
  document.SetSelectionByContentPositions(from!, to!);
}
const endAboveC = (document: CDocument): string => {
  select(document, 'a', 'c');
  document.AddNewParagraph();
  return lines(document);
};

// Each case gives a name, a body, a way to read it and the result. In the sum, 100 is struck out
// and 250 and 300 remain, which makes 550. In the sum of rows, A2 holds 2 while the struck-out row
// still stands, and after it has gone the formula has to follow its cell to reach 6 again. Below
// headings, neither the 7 of the removed row nor the year in Plan 2025 may count, which leaves 30.
test.each<[what: string, body: string, read: (document: CDocument) => string, expected: string]>([
  ['a text', `<w:p>${paid}</w:p>`, lines, 'Pay 200EUR|'],
  ['lines that are to be joined', joined(paid), lines, 'Pay 200EUR!|'],
  ['rows', tableOf(row(cell(p('a')), true) + row(cell(p('b')))), lines, 'b||'],
  ['a copy', `<w:p>${paid}</w:p>`, copied, 'Pay 200EUR|'],
  [
    'letters to many',
    joined(paid),
    (document) => {
      // Three records give three letters. They are read with removed text, so a struck-out 100
      // that had been carried along would show.
      mergeLetters(document, [{}, {}, {}]);
      return document.GetText({ ParaSeparator: '|', WithRemoved: true });
    },
    'Pay 200EUR!|Pay 200EUR!|Pay 200EUR!|',
  ],
  ['a sum', column(numbers, p('300'), formula('=SUM(ABOVE)')), valueOfField, '550'],
  [
    'a sum of rows',
    tableOf(row(cell(p('7')), true) + row(cell(p('2'))) + row(cell(formula('=A2*3')))),
    valueOfField,
    '6',
  ],
  [
    'a sum below headings',
    tableOf(
      row(cell(p('a')) + cell(p('7')), true) +
        row(cell(p('Item')) + cell(p('Plan 2025'))) +
        row(cell(p('b')) + cell(p('30'))) +
        row(cell(p('')) + cell(formula('=SUM(ABOVE)'))),
    ),
    valueOfField,
    '30',
  ],
  [
    'a sum by its name',
    `<w:p>${marked('all', removed('100') + added('250'))}</w:p>${formula('=all*2')}`,
    valueOfField,
    '500',
  ],
  ['a reference', `<w:p>${marked('all', paid)}</w:p>${formula('REF all')}`, valueOfField, 'Pay 200EUR'],
  [
    'a heading that is repeated',
    `<w:p><w:pPr><w:outlineLvl w:val="0"/></w:pPr>${paid}</w:p>${formula('STYLEREF 1')}`,
    valueOfField,
    'Pay 200EUR',
  ],
  ['a control in a line', `<w:p>${control('<w:text/>', paid)}</w:p>`, textOfControl, 'Pay 200EUR'],
  ['a control around lines', control('', joined(paid)), textOfControl, 'Pay 200EUR!'],
  ['a control around a cell', tableOf(row(control('', cell(`<w:p>${paid}</w:p>`)))), textOfControl, 'Pay 200EUR'],
  [
    'a link',
    `<w:p><w:hyperlink w:anchor="a">${paid}</w:hyperlink></w:p>`,
    (document) => firstOf(document).textOfItem(firstOf(document).Content.find((item) => 'Anchor' in item)!),
    'Pay 200EUR',
  ],
  [
    'letters with a date that was chosen anew',
    `<w:p>${control('<w:date/>', removed('6 May') + added('7 May'))}</w:p>`,
    (document) => {
      mergeLetters(document, [{}, {}]);
      return document.GetText({ ParaSeparator: '|', WithRemoved: true });
    },
    '7 May|7 May|',
  ],
  [
    'a sum of chosen entries',
    column(`<w:p>${control('<w:dropDownList/>', removed('100') + added('250'))}</w:p>`, formula('=SUM(ABOVE)')),
    valueOfField,
    '250',
  ],
  [
    'a large first letter',
    `<w:p>${removed('Old')}${run('New')}</w:p>`,
    (document) => {
      firstOf(document).SelectFirstLetter();
      return firstOf(document).GetSelectedText(true)!;
    },
    'N',
  ],
  ['Markdown', `<w:p>${paid}</w:p>`, markdown, 'Pay 200EUR'],
  [
    'whole lines in place of which a new one begins',
    `${p('a')}<w:p>${removed('b')}${run('c')}</w:p>`,
    endAboveC,
    '|c|',
  ],
  [
    'lines in place of which a new one ends, though the last of them goes on',
    `${p('a')}${joined(run('b')).replace(run('!'), removed('b') + run('c'))}`,
    endAboveC,
    '|c|',
  ],
  [
    'a line below whole ones over which somebody types',
    p('a') + joined(removed('b')).replace('!', 'c'),
    (document) => {
      select(document, 'a', 'c');
      // The typed letter takes the place of the whole lines a and b. The line of c remains one of
      // its own, although the end of b was struck out.
      document.EnterText('x');
      return lines(document);
    },
    'x|c|',
  ],
  [
    'the end of a line with its mark, over which somebody types',
    joined(run('a')) + p('c'),
    (document) => {
      select(document, '!', 'c');
      // The selection takes in the exclamation mark and the end of its line, so a, x and c come to
      // stand in one line.
      document.EnterText('x');
      return lines(document);
    },
    'axc|',
  ],
  ['whole lines in Markdown', `${p('a')}${joined(removed('b'))}`, markdown, 'a\n\n!'],
])('what is struck out counts no more than once it is gone: %s', (_, body, read, expected) => {
  expect(read(openDocument(body))).toBe(expected);
  // Some readers edit the document, so the second round opens the body afresh.
  const settled = openDocument(body);
  settled.AcceptAllRevisionChanges(true);
  expect(read(settled)).toBe(expected);
});

test('new lines above a table go with their ends when somebody types over them', () => {
  const texts = [true, false].map((isTracked) => {
    const document = openDocument(p('abcd'));
    document.SetLocalTrackRevisions(isTracked);
    const placeIn = (index: number, distance: number) => {
      const paragraph = document.GetAllParagraphs({ All: true })[index]!;
      paragraph.Set_ParaContentPos(paragraph.placeAtDistance(distance));
      paragraph.Document_SetThisElementCurrent(false);
      return document.GetContentPosition();
    };
    // Cutting from the back keeps the first paragraph the one to cut: abcd becomes abc and d, then
    // a, bc and d.
    for (const distance of [3, 1]) {
      placeIn(0, distance);
      document.AddNewParagraph();
    }
    placeIn(1, 1);
    document.AddTable(1, 2);
    // Each call moves the cursor and returns its place; the selection is set after both places are
    // known.
    document.SetSelectionByContentPositions(placeIn(0, 0), placeIn(2, 0));
    document.EnterText('x');
    document.AcceptAllRevisionChanges(true);
    return lines(document);
  });
  expect(texts).toEqual(Array(2).fill('x|||d|'));
});

test('whoever asks for all of a text gets it with its changes', () => {
  const document = openDocument(joined(paid));
  expect(document.GetText({ ParaSeparator: '|', WithRemoved: true })).toBe('Pay 100200EUR|!|');
  const selected = new CSelectedContent();
  document.SelectAll();
  document.GetSelectedContent(selected);
  const copy = selected.Elements.map(({ Element }) => Element.GetText({ ParaSeparator: '|', WithRemoved: true }));
  expect(copy.join('')).toBe('Pay 100200EUR|!|');
});

test('a reference tells what it leads to until that has gone', () => {
  const document = openDocument(`<w:p>${marked('all', removed('clause 7'))}</w:p>${formula('REF all')}`);
  // Nothing else is left in the bookmark, so the struck-out words are shown as long as their
  // removal is not accepted.
  expect(valueOfField(document)).toBe('clause 7');
});

test('sums follow when changes are accepted, or taken back', () => {
  // The field comes with 550 and is read without UpdateFields. Rejecting therefore has to compute
  // it anew: 100 and 300 make 400.
  const body = column(numbers, p('300'), `<w:p>${field('=SUM(ABOVE)', '550')}</w:p>`);
  const settled = [true, false].map((isAccepted) => {
    const document = openDocument(body);
    if (isAccepted) document.AcceptAllRevisionChanges(true);
    else document.RejectAllRevisionChanges(true);
    return document.getAllFields()[0]!.GetFieldValueText();
  });
  expect(settled).toEqual(['550', '400']);
});

/**
 * The value restart begins a merged cell; w:vMerge without a value goes on with the one above.
 */
const merged = (from: string): string => `<w:vMerge${from && ` w:val="${from}"`}/>`;
// Total spans two columns of the grid, so above the second cell of its row stands 30 and not 2.
// Merged cells give 5 and 7, which make 12. A percent sign divides by a hundred: 100 times 19% is
// 19, and with 1 added to the share it is 119. A sum of shares alone stays a share, 22.5%. Two
// paragraphs in one cell, 10 and 20, count as 30.
test.each([
  [
    'the same column, whatever is merged beside it',
    row(['1', '2', '30'].map((one) => cell(p(one))).join('')) +
      row(cell(p('Total'), '<w:gridSpan w:val="2"/>') + cell(formula('=SUM(ABOVE)'))),
    '30',
  ],
  [
    'merged cells once',
    row(cell(p('5'))) +
      row(cell(p('7'), merged('restart'))) +
      row(cell(p(''), merged(''))) +
      row(cell(formula('=SUM(ABOVE)'))),
    '12',
  ],
  ['a share', row(cell(p('100')) + cell(p('19%')) + cell(formula('=A1*B1'))), '19'],
  ['an amount with its share', row(cell(p('100')) + cell(p('19 %')) + cell(formula('=A1*(1+B1)'))), '119'],
  ['shares together', row(cell(p('10%')) + cell(p('12.5%')) + cell(formula('=SUM(LEFT)'))), '22.5%'],
  [
    'shares as they are asked for',
    row(cell(p('10%')) + cell(p('20%')) + cell(formula('=SUM(LEFT)*2 \\# "0%"'))),
    '60%',
  ],
  ['all lines of a cell', row(cell(p('10') + p('20'))) + row(cell(formula('=SUM(ABOVE)'))), '30'],
])('a formula finds %s', (_, rows, value) => {
  expect(valueOfField(openDocument(tableOf(rows)))).toBe(value);
});

test('formulas go on naming their cells while rows and columns come and go, and when a tracked row is rejected', () => {
  const rows = ['100', '20', '3'].map((one) => row(cell(p('Item')) + cell(p(one)))).join('');
  const sums = ['=SUM(B1:B3)', '=B4*2 \\# "0.00"', '=B2+B3'].map((code) => row(cell(p('Sum')) + cell(formula(code))));
  const document = openDocument(tableOf(rows + sums.join('')));
  const codes = (): string => {
    document.RecalculateAllAtOnce(true);
    return document
      .getAllFields()
      .map((one) => one.codeInBraces().trim())
      .join(' | ');
  };
  // Paragraphs are counted through the table, two to a row at first: 0 is the first cell of row 1,
  // 2 that of row 2, 4 that of row 3.
  const place = (index: number): void => {
    document.RemoveSelection();
    document.GetAllParagraphs({ All: true })[index]!.MoveCursorToStartPos();
    document.GetAllParagraphs({ All: true })[index]!.Document_SetThisElementCurrent(false);
  };
  const before = codes();
  place(2);
  document.EditTable('AddTableRow', false, 2);
  // Two new rows below row 2 make row 3 the fifth and row 4 the sixth. B2 stays, and the range
  // grows with its end.
  const grown = '=SUM(B1:B5) | =B6*2 \\# "0.00" | =B2+B5';
  expect(codes()).toBe(grown);
  place(0);
  document.EditTable('AddTableColumn', true);
  expect(codes()).toBe(grown.replaceAll('B', 'C'));
  document.Document_Undo();
  document.Document_Undo();
  expect(codes()).toBe(before);

  document.SetGlobalTrackRevisions(true);
  place(0);
  document.EditTable('AddTableRow', true);
  expect(codes()).toBe('=SUM(B2:B4) | =B5*2 \\# "0.00" | =B3+B4');
  document.RejectAllRevisionChanges();
  expect(codes()).toBe(before);
  document.SetGlobalTrackRevisions(false);

  place(4);
  document.EditTable('RemoveTableRow');
  // B3 went with its row: a range shrinks to what is left, a single reference becomes A0.
  expect(codes()).toBe('=SUM(B1:B2) | =B3*2 \\# "0.00" | =B2+A0');
  document.Document_Undo();

  // Others may want the row back.
  document.SetGlobalTrackRevisions(true);
  place(4);
  document.EditTable('RemoveTableRow');
  // A tracked removal keeps the row, yet the formula already counts it as gone. Rejecting brings
  // back 20 and 3, so 23.
  expect(valueOfField(document)).toBe('!Table Index Cannot be Zero, A0');
  document.RejectAllRevisionChanges();
  expect([codes(), valueOfField(document)]).toEqual([before, '23']);
  document.SetGlobalTrackRevisions(false);

  place(0);
  document.EditTable('SplitTableCells', 2, 2);
  // Cell A1 is cut into two columns and two rows. In row 1 the amount moves to C1, and the rows
  // below move down by one.
  expect(codes()).toBe('=SUM(C1,B3:B4) | =B5*2 \\# "0.00" | =B3+B4');
  document.Document_Undo();
  place(2);
  document.EditTable('SplitTable');
  // The second table begins with the former row 2, which is its row 1 now; the amount of the row
  // above drops out of the sum.
  expect(codes()).toBe('=SUM(B1:B2) | =B3*2 \\# "0.00" | =B1+B2');
});

test.each<[what: string, command: (document: CDocument) => void, codes: string]>([
  ['a new column', (document) => document.EditTable('AddTableColumn', true), '=SUM(C:C) | =SUM(2:2) | =SUM(C1:C3)'],
  ['a new row', (document) => document.EditTable('AddTableRow', true), '=SUM(B:B) | =SUM(3:3) | =SUM(B2:B4)'],
  // The price beside merged cells has come to stand where the others have their count.
  [
    'merged cells',
    (document) => {
      // Indexes count from 0, so these are the cells A2 and B2. Once they are one, B2 is the
      // former C2, and column B leaves row 2 out.
      (document.Content[0] as CTable).selectCells({ Row: 1, Cell: 0 }, { Row: 1, Cell: 1 });
      document.EditTable('MergeTableCells');
    },
    '=SUM(B1,B3:B4) | =SUM(2:2) | =SUM(B1,B3)',
  ],
])('formulas go on naming columns, rows and parts of these beside %s', (_what, command, expected) => {
  const rows = ['1', '2', '3'].map((one) => row(cell(p('Item')) + cell(p(one)) + cell(p(`${one}0`))));
  // The last cells are those of another table.
  const others = '+SUM(Prices B1:B3)';
  const codes = ['=SUM(B:B)', '=SUM(2:2)', `=SUM(B1:B3)${others}`];
  const document = openDocument(tableOf(rows.join('') + row(codes.map((code) => cell(formula(code))).join(''))));
  document.MoveCursorToStartPos(false);
  command(document);
  document.RecalculateAllAtOnce(true);
  expect(document.getAllFields().map((one) => one.codeInBraces())).toEqual(`${expected}${others}`.split(' | '));
});

test('whoever rejects another code of a formula gets the former one', () => {
  const former = `<w:del ${by}><w:r><w:delInstrText>=SUM(A1:A2)</w:delInstrText></w:r></w:del>`;
  const codes = `${former}<w:ins ${by}><w:r><w:instrText>=A1</w:instrText></w:r></w:ins>`;
  const document = openDocument(
    column(p('1'), p('2'), `<w:p>${sign('begin')}${codes}${sign('separate')}${sign('end')}</w:p>`),
  );
  document.RejectAllRevisionChanges();
  document.RecalculateAllAtOnce(true);
  expect(document.getAllFields()[0]!.codeInBraces()).toBe('=SUM(A1:A2)');
});

test('text that was added and removed is an addition again, however often that is undone and done again', () => {
  const letters = firstOf(openDocument(p('a'))).Content[0] as ParaRun;
  const history = History as CHistory;
  // Every change gets its own point, so one Undo takes back one step. Two of them lead to the
  // plain letter, and the Redo brings back the addition without the removal.
  history.Create_NewPoint(0);
  letters.SetReviewTypeWithInfo(reviewtype_Add);
  history.Create_NewPoint(0);
  letters.SetReviewType(reviewtype_Remove);
  for (const step of ['Undo', 'Undo', 'Redo'] as const) history[step]();
  expect(letters.GetReviewType()).toBe(reviewtype_Add);
});

test('a text that stays after all has its bookmark back from the one that came with the changes', () => {
  // Two bookmarks share the name F, and their ids tell them apart.
  const other = marked('F', run('other')).replaceAll('w:id="7"', 'w:id="8"');
  // The content closes one paragraph and opens the next between start and end, so the bookmark
  // spans two lines.
  const lines = marked('F', `${removed('my')}</w:p><w:p>${removed('own')}`);
  const document = openDocument(`<w:p>${lines}</w:p><w:p>${other}</w:p>${p('')}`);
  const { BookmarksManager: manager } = document;
  const texts = (): string[] => manager.getBookmarksByName('F').map((one) => manager.GetBookmarkText(one));
  document.RejectAllRevisionChanges(true);
  expect(texts()).toEqual(['my\nown']);
  document.Document_Undo();
  expect(texts()).toHaveLength(2);
  document.AcceptAllRevisionChanges(true);
  expect(texts()).toEqual(['other']);
});
