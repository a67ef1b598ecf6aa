/*
 * Checks that formulas in tables follow what is typed into the cells that they count, and when
 * they must not. Each document is built as markup with old results already in its fields. Then
 * write replaces the text of a cell the way a person would, and totals reads what all the fields
 * show, in document order. Undo, tracked changes and new rows are run against the same small
 * invoice.
 */
import { beforeAll, expect, test } from 'vitest';
import { useFontPack } from '../../../../tests/fontPack.ts';
import { openDocument, p, run } from '../../../../tests/openedDocument.ts';
import { setHistory } from '../../../common/base/globals.ts';
import { CHistory } from '../../../common/history/CHistory.ts';
import type { CDocument } from '../../document/CDocument.ts';
import type { CTable } from '../../table/CTable.ts';

beforeAll(useFontPack);

const sign = (kind: string, more = ''): string => `<w:r><w:fldChar w:fldCharType="${kind}"${more}/></w:r>`;
const formula = (code: string, value: string, more = ''): string =>
  `${sign('begin', more)}<w:r><w:instrText xml:space="preserve">${code}</w:instrText></w:r>${sign('separate')}${run(value)}${sign('end')}`;
const line = (content: string): string => `<w:p>${content}</w:p>`;
const tableOf = (...rows: string[][]): string =>
  `<w:tbl><w:tblPr/><w:tblGrid>${'<w:gridCol w:w="1500"/>'.repeat(rows[0]!.length)}</w:tblGrid>${rows
    .map((row) => `<w:tr>${row.map((one) => `<w:tc><w:tcPr/>${one}</w:tc>`).join('')}</w:tr>`)
    .join('')}</w:tbl>${p('')}`;

function open(body: string, settings?: string): CDocument {
  const document = openDocument(body, '', undefined, settings ? { settings } : {});
  setHistory(new CHistory(document));
  return document;
}
const totals = (document: CDocument): string[] =>
  document.getAllFields().map((field) => field.GetFieldValueText().trim());
/** Writes something else into a cell, letter by letter. */
function write(document: CDocument, row: number, column: number, text: string): void {
  const cell = (document.Content[0] as CTable).Content[row]!.Content[column]!;
  const paragraph = cell.Content.GetAllParagraphs({ All: true })[0]!;
  document.RemoveSelection();
  paragraph.Document_SetThisElementCurrent(false);
  paragraph.MoveCursorToEndPos(false);
  // Deletes backwards from the end, once for each character, so it goes through the editing
  // commands that totals listen to rather than setting the text directly.
  for (const _ of paragraph.GetText({ Numbering: false }).trim()) document.removeAtCursor(-1, false);
  for (const letter of text) document.EnterText(letter);
}

/**
 * The formulas build on each other: pieces times price, then the sum of the column, then 19% of
 * that sum. With 20 and 3 * 1000 this gives 3,020.00 and 573.80.
 */
const invoice = (...values: string[]): string => {
  const [first = '', second = '', total = '', tax = ''] = values;
  return tableOf(
    [p('Item'), p('Pieces'), p('Price'), p('Amount')],
    [p('Chair'), p('2'), p('10'), line(formula('=B2*C2', first))],
    [p('Table'), p(''), p(''), line(formula('=B3*C3', second))],
    [p('Sum'), p(''), p(''), line(formula('=SUM(ABOVE) \\# "#,##0.00"', total))],
    [p('Tax'), p(''), p(''), line(formula('=D4*19%', tax))],
  );
};

test('totals follow what people write, in the same step, while a table is still being filled in', () => {
  const document = open(invoice('20', '0', '20.00', '3.80'));
  write(document, 2, 1, '3');
  write(document, 2, 2, '1000');
  expect(totals(document)).toEqual(['20', '3000', '3,020.00', '573.80']);
  // One undo takes back all four typed digits of 1000 and the totals with them. The 3 stays, but
  // times an empty price it is still 0.
  document.Document_Undo();
  expect(totals(document)).toEqual(['20', '0', '20.00', '3.80']);
  document.Document_Redo();
  expect(totals(document)).toEqual(['20', '3000', '3,020.00', '573.80']);
  write(document, 1, 1, '');
  expect(totals(document)).toEqual(['0', '3000', '3,000.00', '570.00']);
});

test('what was not up to date, is locked or was typed over stays until somebody asks for it', () => {
  // The first result is right but locked. The second shows a currency sign that calculating
  // doesn't give, so it counts as not up to date and is left alone.
  const locked = [p('1'), p('2'), line(formula('=A2*B2', '2', ' w:fldLock="1"')), line(formula('=A2*B2', '€ 2'))];
  const document = open(
    tableOf([p('a'), p('b'), p('c'), p('d')], locked, [p(''), p(''), p(''), line(formula('=A2', '1'))]),
  );
  write(document, 1, 0, '5');
  expect(totals(document)).toEqual(['2', '€ 2', '5']);
  const [, , total] = document.getAllFields();
  total!.MoveCursorToChar(total!.GetSeparateChar(), true);
  document.EnterText('7');
  write(document, 1, 0, '6');
  expect(totals(document)).toEqual(['2', '€ 2', '75']);
  // Asking for it gives 6*2 and 6 in the fields that aren't locked. From then on they are up to
  // date again and follow the 4.
  document.UpdateFields();
  write(document, 1, 0, '4');
  expect(totals(document)).toEqual(['2', '8', '4']);
});

const german = '<w:decimalSymbol w:val=","/><w:listSeparator w:val=";"/>';
// The entry goes into the first cell of the third row in each case. In the first one, A2 becomes
// 5*2, and the total above it has to be worked out again after that: 10+5 is 15. The last one
// counts its own cell and keeps its 0, as it would grow with each update.
test.each<[what: string, body: string, entry: string, expected: string[], settings?: string]>([
  [
    'a total above its amounts',
    tableOf([line(formula('=SUM(BELOW)', '3'))], [line(formula('=A3*2', '2'))], [p('1')]),
    '5',
    ['15', '10'],
  ],
  [
    'German numbers',
    tableOf([p('')], [p('')], [p('1,50')], [line(formula('=SUM(A1:A3)*2', '3,00'))]),
    '1.250,25',
    ['2.500,50'],
    german,
  ],
  [
    'what names a total elsewhere',
    tableOf(
      [p('')],
      [p('')],
      [p('1')],
      [line(`<w:bookmarkStart w:id="1" w:name="Net"/>${formula('=SUM(ABOVE)', '1')}<w:bookmarkEnd w:id="1"/>`)],
    ) + line(formula('=Net*2', '2')),
    '7',
    ['7', '14'],
  ],
  [
    'a table within a cell',
    tableOf([p('')], [p('')], [tableOf([p('1')], [line(formula('=A1', '1'))])], [line(formula('=SUM(ABOVE)', '2'))]),
    '7',
    ['7', '14'],
  ],
  ['one that counts itself', tableOf([p('')], [p('')], [p('')], [line(formula('=SUM(A1:A4)', '0'))]), '7', ['0']],
])('%s follows as far as it can', (_, body, entry, expected, settings) => {
  const document = open(body, settings);
  write(document, 2, 0, entry);
  expect(totals(document)).toEqual(expected);
});

test('a total that had no result for a while looks as it did', () => {
  const document = open(tableOf([p('6')], [p('1')], [p('2')], [line(formula('=A1/A3', '3'))]));
  // An empty cell counts as 0, so the division fails for a while. Afterwards 6/3 gives 2, and the
  // formatting of the message must not stay on the result.
  write(document, 2, 0, '');
  expect(totals(document)).toEqual(['!Zero Divide']);
  write(document, 2, 0, '3');
  const run = document.getAllFields()[0]!.GetFieldValueTextPr();
  expect([totals(document), run.Bold]).toEqual([['2'], undefined]);
});

test('totals take new rows in, and are no suggestions where changes are tracked', () => {
  const document = open(invoice('20', '0', '20.00', '3.80'));
  document.SetLocalTrackRevisions(true);
  write(document, 1, 2, '20');
  const [, , , last] = document.getAllFields();
  const reviews = document.getAllFields().map((field) => field.valueParts()[0]!.parts[0]!.run.GetReviewType());
  expect([totals(document), reviews, last!.GetFieldValueText()]).toEqual([
    ['40', '0', '40.00', '7.60'],
    [0, 0, 0, 0],
    '7.60',
  ]);
  // Rejecting brings the price back to 10, and the totals have to follow although they carry no
  // marks of their own.
  document.RejectAllRevisionChanges(true);
  expect(totals(document)).toEqual(['20', '0', '20.00', '3.80']);
  document.SetLocalTrackRevisions(false);
  write(document, 2, 1, '');
  // The cursor is still in the third row, so the new row comes below it and the sum moves from D4
  // to D5. The tax is 19% of 25.00, not of the 5 that now stands in D4, so its formula has to
  // follow the sum.
  document.EditTable('AddTableRow', false);
  write(document, 3, 3, '5');
  expect(totals(document)).toEqual(['20', '0', '25.00', '4.75']);
});
