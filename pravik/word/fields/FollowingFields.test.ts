/*
 * Checks that the results of fields follow what happens to a document: formulas in tables,
 * references to clauses and captions, caption numbers and document properties. A test builds a
 * small document from WordprocessingML, stored field results included, changes it as a user would,
 * and compares the texts of its fields. The stored results matter: a field whose result fits its
 * sources at the start is expected to follow, while one that says something else counts as written
 * by hand and has to stay. Where notices count, a stub editor collects them, and it has to be
 * taken away again because the editor is global.
 */
import { beforeAll, expect, test, vi } from 'vitest';
import { useFontPack } from '../../../tests/fontPack.ts';
import { openDocument, p, run } from '../../../tests/openedDocument.ts';
import { c_oVariantTypes } from '../../common/base/codes/binary/variantTypes.ts';
import { c_oKweError } from '../../common/base/codes/editorNotices.ts';
import { historydescription_Document_Cut } from '../../common/base/codes/historyDescriptions.ts';
import { setEditor, setHistory } from '../../common/base/globals.ts';
import { CHistory } from '../../common/history/CHistory.ts';
import type { CDocument } from '../document/CDocument.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import type { CTable } from '../table/CTable.ts';
import { CComplexField } from './CComplexField.ts';

beforeAll(useFontPack);

/**
 * What is passed as more lands inside the tag as it is, so it needs its own leading space, as in '
 * w:fldLock="1"'.
 */
const sign = (kind: string, more = ''): string => `<w:r><w:fldChar w:fldCharType="${kind}"${more}/></w:r>`;
/**
 * A whole complex field: begin, code, separator, stored result, end. Nothing is worked out here,
 * so a test decides with value whether the field starts out right or wrong. The look holds run
 * properties of the result alone.
 */
const formula = (code: string, value: string, more = '', look = ''): string =>
  `${sign('begin', more)}<w:r><w:instrText xml:space="preserve">${code}</w:instrText></w:r>${sign('separate')}${run(value, look)}${sign('end')}`;
const line = (content: string): string => `<w:p>${content}</w:p>`;
/**
 * The grid gets its columns from the first row, so there has to be one. An empty paragraph follows
 * the table, which matters to tests that count blocks: with a table first, the next text stands at
 * Content[2].
 */
const tableOf = (...rows: string[][]): string =>
  `<w:tbl><w:tblPr/><w:tblGrid>${'<w:gridCol w:w="1500"/>'.repeat(rows[0]!.length)}</w:tblGrid>${rows
    .map((row) => `<w:tr>${row.map((one) => `<w:tc><w:tcPr/>${one}</w:tc>`).join('')}</w:tr>`)
    .join('')}</w:tbl>${p('')}`;

function open(body: string, settings?: string, numbering?: string): CDocument {
  const document = openDocument(body, '', undefined, {
    ...(settings && { settings }),
    ...(numbering && { numbering }),
  });
  // The history is global and goes to the document opened last. A test that needs two documents
  // therefore opens the one it edits and undoes in last.
  setHistory(new CHistory(document));
  return document;
}
/**
 * In the order of getAllFields, on which the expected lists rely.
 */
const totals = (document: CDocument): string[] =>
  document.getAllFields().map((field) => field.GetFieldValueText().trim());
/** Writes something else into a cell, letter by letter. */
function write(document: CDocument, row: number, column: number, text: string): void {
  // The table has to be the first block. Rows and columns count from 0 here but from 1 in
  // formulas, so row 2 and column 1 mean the cell B3.
  const cell = (document.Content[0] as CTable).Content[row]!.Content[column]!;
  const paragraph = cell.Content.GetAllParagraphs({ All: true })[0]!;
  document.RemoveSelection();
  paragraph.Document_SetThisElementCurrent(false);
  paragraph.MoveCursorToEndPos(false);
  // Removes one character backwards for each one the paragraph has now. In an empty cell with an
  // empty text nothing is changed and just the cursor moves there, which some tests use to choose
  // a row.
  for (const _ of paragraph.GetText({ Numbering: false }).trim()) document.removeAtCursor(-1, false);
  for (const letter of text) document.EnterText(letter);
}

/**
 * Columns A to D with the amounts in D2 and D3, their sum in D4 and the tax in D5. The values are
 * the stored results of these four formulas, from top to bottom: 2*10 = 20, an empty row gives 0,
 * the sum is 20.00 and 19% of it 3.80.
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
  // 3*1000 = 3000, then 20 + 3000 = 3,020.00 and 19% of that 573.80. The tax has no number format
  // in its code and still keeps the two decimals of its stored 3.80.
  expect(totals(document)).toEqual(['20', '3000', '3,020.00', '573.80']);
  // One step takes back the typed price together with the results that followed it. Had the
  // results been a step of their own, the table and its totals would disagree in between.
  document.Document_Undo();
  expect(totals(document)).toEqual(['20', '0', '20.00', '3.80']);
  document.Document_Redo();
  expect(totals(document)).toEqual(['20', '3000', '3,020.00', '573.80']);
  write(document, 1, 1, '');
  // An emptied cell counts as 0, so the first amount drops to 0 and the tax becomes 19% of 3000.
  expect(totals(document)).toEqual(['0', '3000', '3,000.00', '570.00']);
});

test('a reference to a total follows it, as the same amount in words does', () => {
  // The bookmark encloses the whole formula, so both fields behind the table lead to its result.
  // 12 + 8 = 20 is right at the start, and 12 + 9 = 21 has to reach the number and the words
  // alike.
  const total = `<w:bookmarkStart w:id="1" w:name="Total"/>${formula('=SUM(ABOVE)', '20')}<w:bookmarkEnd w:id="1"/>`;
  const words = line(formula('REF Total', '20') + formula('=Total \\* CardText', 'twenty'));
  const document = open(tableOf([p('12')], [p('8')], [line(total)]) + words);
  write(document, 1, 0, '9');
  expect(totals(document)).toEqual(['21', '21', 'twenty-one']);
});

test('what was not up to date, is locked or was typed over stays until somebody asks for it', () => {
  // With A2 = 1 and B2 = 2, both products should say 2. The first does but is locked, and the
  // second says € 3, so neither may move when A2 changes. The =A2 below them is right and follows.
  const locked = [p('1'), p('2'), line(formula('=A2*B2', '2', ' w:fldLock="1"')), line(formula('=A2*B2', '€ 3'))];
  const document = open(
    tableOf([p('a'), p('b'), p('c'), p('d')], locked, [p(''), p(''), p(''), line(formula('=A2', '1'))]),
  );
  write(document, 1, 0, '5');
  expect(totals(document)).toEqual(['2', '€ 3', '5']);
  const [, , total] = document.getAllFields();
  // Puts the cursor right behind the separator, at the start of the result. The typed 7 turns 5
  // into 75, and from then on the field counts as written by hand.
  total!.MoveCursorToChar(total!.GetSeparateChar(), true);
  document.EnterText('7');
  write(document, 1, 0, '6');
  expect(totals(document)).toEqual(['2', '€ 3', '75']);
  // An update that somebody asks for takes the fields back in, apart from the locked one.
  // Afterwards A2 = 4 gives 4*2 = 8 and 4, without the euro sign that stood there before.
  document.UpdateFields();
  write(document, 1, 0, '4');
  expect(totals(document)).toEqual(['2', '8', '4']);
});

/**
 * Decimal comma and semicolon between arguments, so that 1.250,25 reads as one thousand two
 * hundred fifty and a quarter.
 */
const german = '<w:decimalSymbol w:val=","/><w:listSeparator w:val=";"/>';
// Every case changes the third row of the first column. In the first one A1 adds up A2 and A3
// while A2 is A3*2, so A2 has to be worked out before A1 though it stands behind it: 5 gives 10,
// then 10 + 5 = 15. In the nested table the outer sum counts the inner cell and the inner formula,
// 7 + 7 = 14. A formula within its own range has no result to reach and keeps its 0.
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

// The total has no number format in its code, so its look comes from what is shown: currency sign
// and its side, separators, grouping and decimals. 900.00 USD has no grouping, so 1100.5 becomes
// 1100.50 USD. Parentheses are a way to write a negative number, so they go once the sum is 20.
// 901 does not fit the 900 above it, with or without a currency sign, and stays.
test.each([
  ['€ 900.00', '1,100', '€ 1,100.00'],
  ['900.00 USD', '1100.5', '1100.50 USD'],
  ['1.000,00 €', '2000', '2.000,00 €', '1000'],
  ['₹ 12,34,567.00', '2345678', '₹ 23,45,678.00', '1234567'],
  ['(100.00)', '20', '20.00', '-100'],
  ['-€100.00', '-2000', '-€2000.00', '-100'],
  ['€ 901.00', '5', '€ 901.00'],
  ['901', '5', '901'],
])('a total of another program that says %s follows %s as %s', (shown, entry, expected, before = '900') => {
  const document = open(tableOf([p('')], [p('')], [p(before)], [line(formula('=SUM(ABOVE)', shown))]));
  write(document, 2, 0, entry);
  expect(totals(document)).toEqual([expected]);
  document.UpdateFields();
  // Rows whose text stayed the same now take the plain sum of the entry, 5, with nothing left of
  // the old look. The others have been right already, and an update must not cost them theirs.
  expect(totals(document)).toEqual([shown === expected ? entry : expected]);
});

test('a total that had no result for a while looks as it did', () => {
  // 6/2 = 3 at first. Emptying A3 makes it a division by zero, and 3 in its place gives 6/3 = 2.
  const document = open(tableOf([p('6')], [p('1')], [p('2')], [line(formula('=A1/A3', '3'))]));
  write(document, 2, 0, '');
  expect(totals(document)).toEqual(['!Zero Divide']);
  write(document, 2, 0, '3');
  // The value alone would not show whether the formatting of the error text has stayed behind in
  // the result. This local run hides the helper of the same name for the rest of the test.
  const run = document.getAllFields()[0]!.GetFieldValueTextPr();
  expect([totals(document), run.Bold]).toEqual([['2'], undefined]);
});

test('totals take new rows in, and are no suggestions where changes are tracked', () => {
  const document = open(invoice('20', '0', '20.00', '3.80'));
  document.SetLocalTrackRevisions(true);
  // The new price is a tracked change, 2*20 = 40, but the results that follow it are not.
  // Otherwise people would have to accept or reject every total besides their own change.
  write(document, 1, 2, '20');
  const [, , , last] = document.getAllFields();
  // Looks at the first run of each result, which has to carry no tracked change.
  const reviews = document.getAllFields().map((field) => field.valueParts()[0]!.parts[0]!.run.GetReviewType());
  expect([totals(document), reviews, last!.GetFieldValueText()]).toEqual([
    ['40', '0', '40.00', '7.60'],
    [0, 0, 0, 0],
    '7.60',
  ]);
  document.RejectAllRevisionChanges(true);
  // Rejecting puts the price back to 10, and the totals have to go back with it although they were
  // no suggestions themselves.
  expect(totals(document)).toEqual(['20', '0', '20.00', '3.80']);
  document.SetLocalTrackRevisions(false);
  // The cell is empty already, so this only sets the cursor into the third row, below which the
  // new row goes.
  write(document, 2, 1, '');
  document.EditTable('AddTableRow', false);
  write(document, 3, 3, '5');
  // The 5 stands in the new D4, and the sum has moved down to D5: 20 + 0 + 5 = 25.00. The tax has
  // to name D5 now, and 19% of 25 is 4.75.
  expect(totals(document)).toEqual(['20', '0', '25.00', '4.75']);
});

test.each(['RemoveTableRow', 'AddTableRow'] as const)('totals go on following once %s has been undone', (command) => {
  const document = open(
    tableOf([p('1')], [p('2')], [line(formula('=SUM(A1:A2)', '3'))], [line(formula('=A3*2', '6'))]),
  );
  // Makes the sum 1 + 4 = 5 and the double 10, and leaves the cursor in the second row, where the
  // command works.
  write(document, 1, 0, '4');
  document.EditTable(command, true);
  document.Document_Undo();
  expect(totals(document)).toEqual(['5', '10']);
  // Equal totals after the undo could be mere leftovers. A further change shows that the formulas
  // name the right cells again: 7 + 4 = 11 and 22.
  write(document, 0, 0, '7');
  expect(totals(document)).toEqual(['11', '22']);
});

test('a total counts a new row between its list and itself, also once all former rows are gone', () => {
  const rows = [[p('1')], [p('2')], [line(formula('=SUM(A1:A2)', '3'))], [line(formula('=A3*2', '6'))]];
  const document = open(tableOf(...rows));
  write(document, 1, 0, '4');
  // The new row lies below A2 and thus just outside A1:A2, yet it stands between the list and its
  // total. It has to be counted: 1 + 4 + 7 = 12, doubled 24.
  document.EditTable('AddTableRow', false);
  write(document, 2, 0, '7');
  expect(totals(document)).toEqual(['12', '24']);
  // From the lower row to the upper one, so that the index of the second is still right after the
  // first is gone. What remains is the added row with its 7, so the range must have kept hold of
  // it.
  for (const row of [1, 0]) {
    write(document, row, 0, '5');
    document.EditTable('RemoveTableRow');
  }
  expect(totals(document)).toEqual(['7', '14']);
});

test('a total that the settings of a form work out goes on counting the same cells', () => {
  // The formula stands in the settings of the form field and not in its code, which just says
  // FORMTEXT. Moving rows therefore has to change the default of the text input.
  const settings =
    '<w:textInput><w:type w:val="calculated"/><w:default w:val="=SUM(A1:A2)"/><w:format w:val="0.00"/></w:textInput>';
  // The helper writes the begin character as an empty element. Here it is opened up so that it can
  // hold the settings, and this text replaces the closed form.
  const begin = `"begin"><w:ffData><w:enabled/>${settings}</w:ffData></w:fldChar>`;
  const document = open(tableOf([p('1')], [p('2')], [line(formula('FORMTEXT', '3.00').replace('"begin"/>', begin))]));
  const told = (): (string | undefined)[] => {
    const [field] = document.getAllFields();
    return [field!.InstructionLine, field!.GetBeginChar()!.GetFFData()!.textInput!.default, field!.CalculateValue()];
  };
  write(document, 0, 0, '4');
  document.EditTable('AddTableRow', true);
  // A row above the first moves both amounts down by one, so A1:A2 becomes A2:A3 and the sum stays
  // 4 + 2 = 6.00. Undo and redo have to carry the settings along in the same way.
  expect(told()).toEqual(['FORMTEXT', '=SUM(A2:A3)', '6.00']);
  document.Document_Undo();
  document.RecalculateAllAtOnce(true);
  expect(told()).toEqual(['FORMTEXT', '=SUM(A1:A2)', '6.00']);
  document.Document_Redo();
  document.RecalculateAllAtOnce(true);
  expect(told()).toEqual(['FORMTEXT', '=SUM(A2:A3)', '6.00']);
});

test('a total that somebody has added as a suggestion goes with that, also once others have changed its amounts', () => {
  const added = '<w:ins w:id="9" w:author="Eve" w:date="2026-01-02T03:04:05Z">';
  // The whole field, code and result, is a tracked insertion. Its result follows to 6 + 3 = 9, and
  // the new text has to remain part of that insertion: if it did not, a 9 would be left in the
  // cell after rejecting.
  const document = open(tableOf([p('6')], [p('1')], [line(`${added}${formula('=SUM(ABOVE)', '7')}</w:ins>`)]));
  write(document, 1, 0, '3');
  expect(totals(document)).toEqual(['9']);
  document.RejectAllRevisionChanges(true);
  expect(document.GetText().trim().split(/\s+/)).toEqual(['6', '3']);
});

const numbering = `<w:abstractNum w:abstractNumId="0"><w:lvl w:ilvl="0"><w:start w:val="1"/><w:numFmt w:val="decimal"/><w:lvlText w:val="%1."/></w:lvl></w:abstractNum><w:num w:numId="1"><w:abstractNumId w:val="0"/></w:num>`;
/**
 * A numbered clause that is a heading of the first level, too. Captions that take their chapter
 * number from a heading, or start again at one, therefore react to these clauses.
 */
const item = '<w:pPr><w:numPr><w:ilvl w:val="0"/><w:numId w:val="1"/></w:numPr><w:outlineLvl w:val="0"/></w:pPr>';
/**
 * A heading of the first level without a number, for captions that start counting again.
 */
const chapter = '<w:pPr><w:outlineLvl w:val="0"/></w:pPr>';
/**
 * The id is the length of the name. Names of the same length share one, as A and F do, so such
 * bookmarks may follow each other but must not overlap.
 */
const mark = (name: string, text: string): string =>
  `<w:bookmarkStart w:id="${name.length}" w:name="${name}"/>${text}<w:bookmarkEnd w:id="${name.length}"/>`;
/**
 * Reads like Figure:2-1: the number of the chapter, then that of the figure, which starts again at
 * every heading of the first level. The parameter chapter hides the constant of that name.
 */
const figure = (name: string, chapter: string, number: string): string =>
  line(
    mark(
      name,
      `${run('Figure:')}${formula('STYLEREF 1 \\s', chapter)}${run('-')}${formula('SEQ Figure \\s 1', number)}`,
    ),
  );

test('references follow clauses and captions in the same step, and keep their look', () => {
  const document = open(
    [
      line(item + run('Parties')),
      figure('F', '1', '1'),
      line(item + mark('Price', run('Price'))),
      figure('Fig', '2', '1'),
      line(formula('REF Price \\r', '2', '', '<w:b/>') + formula('REF Price \\r', '7')),
      line(formula('REF Fig \\h', 'Figure:2-1', '', '<w:i/>')),
    ].join(''),
    undefined,
    numbering,
  );
  // The last three fields are the references; the ones before them belong to the captions.
  const references = (): string[] => totals(document).slice(-3);
  const [first] = document.Content as Paragraph[];
  first!.Document_SetThisElementCurrent(false);
  first!.MoveCursorToEndPos(false);
  // A new clause behind the first makes Price the third, and the figure below it moves to chapter
  // 3. The reference saying 7 never fitted and stays.
  document.AddNewParagraph();
  expect(references()).toEqual(['3', '7', 'Figure:3-1']);
  document.Document_Undo();
  expect(references()).toEqual(['2', '7', 'Figure:2-1']);
  document.Document_Redo();
  expect(references()).toEqual(['3', '7', 'Figure:3-1']);
  // The new clause has shifted the blocks, so Content[2] is the first figure and place 4 lies
  // between Price and its figure. The copy becomes 3-1 and pushes the old one to 3-2.
  document.edit(0, () => document.AddToContent(4, document.Content[2]!.Copy(document)));
  expect(references()).toEqual(['3', '7', 'Figure:3-2']);
  expect(
    document
      .getAllFields()
      .slice(-3)
      .map((field) => field.GetFieldValueTextPr()),
  ).toMatchObject([{ Bold: true }, {}, { Italic: true }]);
});

// Clause and caption are the second of their kind at first and the first one when they come back,
// hence 2 and then 1. The reference to a text says others while its bookmark holds words, so it
// counts as written by hand and causes no notice.
test.each([
  ['clause', ['Parties', 'Price', 'Term'].map((name) => line(item + mark(name, run(name)))), 'REF Price \\r', '2', '1'],
  [
    'caption',
    ['A', 'F'].map((name, at) => line(mark(name, run('No.:') + formula('SEQ Figure', `${at + 1}`)))),
    'REF F',
    'No.:2',
    'No.:1',
  ],
  ['text', [p('a'), line(mark('T', run('words'))), p('b')], 'REF T', 'others', 'others'],
])(
  'a reference to a %s that has gone keeps what it says, which people hear of, until that is back',
  (kind, lines, code, shown, back) => {
    const document = open(lines.join('') + line(formula(code, shown)), undefined, numbering);
    const told: unknown[] = [];
    // Collects the ids of error notices. The stub has nothing but sendEvent, which is why it is
    // cast.
    setEditor({ sendEvent: (name: string, id: unknown) => name === 'kwe_onError' && told.push(id) } as never);
    // Copied before the removal, so that the same clause with its bookmark can be put back later.
    const gone = document.Content[1]!.Copy(document);
    document.edit(0, () => document.RemoveFromContent(1, 1));
    document.edit(0, () => document.RemoveFromContent(0, 1));
    // Two edits have followed the loss, the second without the clause in sight, yet there is one
    // notice and not two.
    expect([totals(document).at(-1), told]).toEqual([shown, kind === 'text' ? [] : [c_oKweError.ID.NumberGone]]);
    document.edit(0, () => document.AddToContent(0, gone));
    expect(totals(document).at(-1)).toBe(back);
    // Who cuts it out to paste it elsewhere hears nothing.
    const heard = told.length;
    document.edit(historydescription_Document_Cut, () => document.RemoveFromContent(0, 1));
    document.edit(0, () => document.AddToContent(1, gone.Copy(document)));
    expect(told).toHaveLength(heard);
    // A cut leaves open whether the clause will be pasted again, so the notice waits. The next
    // thing somebody does, here typing a letter, settles it, and then it comes.
    document.edit(historydescription_Document_Cut, () => document.RemoveFromContent(1, 1));
    document.EnterText('a');
    expect(told).toHaveLength(kind === 'text' ? 0 : heard + 1);
    setEditor(null);
  },
);

// The length tells how many characters are selected backwards from the end of the line: 5 take the
// whole No.:1, 1 takes just the number. Typing the very same No.:1 still loses the caption, as
// plain characters have replaced its field.
test.each([
  ['text they have deleted', 5, (document: CDocument) => document.edit(0, () => document.Remove(1))],
  ['text they have typed over', 5, (document: CDocument) => document.EnterText('No.:1')],
  ['number they have typed over', 1, (document: CDocument) => document.EnterText('Words')],
])('people hear of references to a caption whose %s, though its line is still there', (_what, length, change) => {
  const captions = ['A', 'F'].map((name, at) => line(mark(name, run('No.:') + formula('SEQ Figure', `${at + 1}`))));
  const document = open(captions.join('') + line(formula('REF A', 'No.:1')));
  const told: unknown[] = [];
  setEditor({ sendEvent: (name: string, id: unknown) => name === 'kwe_onError' && told.push(id) } as never);
  const first = document.Content[0] as Paragraph;
  first.Document_SetThisElementCurrent(false);
  document.MoveCursorToEndOfLine();
  for (let letter = 0; letter < length; letter++) document.MoveCursorLeft(true);
  change(document);
  // The field of the first caption is gone, so the other one counts as 1. The reference keeps its
  // text and does not slip to the remaining caption.
  expect([totals(document), told]).toEqual([['1', 'No.:1'], [c_oKweError.ID.NumberGone]]);
  // What others do brings no second message.
  document.following.trust(document.getAllFields());
  document.edit(0, () => document.AddNewParagraph());
  expect(told).toHaveLength(1);
  setEditor(null);
});

test.each([
  ['Our dog sleeps. It snores.', 'Fig.:1', [c_oKweError.ID.NumberGone, c_oKweError.ID.FieldsLeft]],
  ['Fig. 7', 'Fig. 7', [c_oKweError.ID.NumberGone]],
])(
  'an update after a caption was typed over with "%s" leaves %s in references to its number',
  (typed, expected, notices) => {
    const caption = line(mark('_Ref1', run('Fig.:') + formula('SEQ Figure', '1')) + run(': A dog'));
    const document = open(caption + line(formula('REF _Ref1', 'Fig.:1')));
    const told: unknown[] = [];
    setEditor({ sendEvent: (name: string, id: unknown) => name === 'kwe_onError' && told.push(id) } as never);
    (document.Content[0] as Paragraph).Document_SetThisElementCurrent(false);
    document.MoveCursorToStartOfLine();
    // Selects the line, so that the first typed letter replaces it and the others follow.
    document.MoveCursorToEndOfLine(true);
    for (const letter of typed) document.EnterText(letter);
    document.UpdateFields();
    setEditor(null);
    // Words that still look like a caption are taken into the reference, while a sentence is not,
    // and people then hear that a field was left as it was. The caption has no field any more, so
    // the reference is the single one in the list.
    expect([totals(document), told]).toEqual([[expected], notices]);
    expect(document.newWordsOfReferences()).toEqual([]);
  },
);

test('a reference that leads to a clause now, and no longer to a caption, follows that', () => {
  const lines = [line(item + run('Parties')), line(item + mark('Price', run('Price')))];
  const caption = line(mark('F', run('No.:') + formula('SEQ Figure', '1')));
  const document = open([...lines, caption, line(formula('REF F', 'No.:1'))].join(''), undefined, numbering);
  // Adds a copy of the first clause on top, which moves the others down by one: Price goes from 2
  // to 3, and with the second call to 4.
  const insertClause = (): void =>
    void document.edit(0, () => document.AddToContent(0, document.Content[0]!.Copy(document)));
  insertClause();
  // The field has to give up the caption it followed so far and take Price instead. Otherwise the
  // second clause would leave its number behind.
  document.EditComplexFieldInstruction(document.getAllFields().at(-1)!, 'REF Price \\r');
  insertClause();
  expect(totals(document)).toEqual(['1', '4']);
});

test('a text tells a new name of the product at once, but for what somebody has written in its place', () => {
  const document = open(line(['1', '1', 'one'].map((shown) => formula('DOCPROPERTY Product', shown)).join('')));
  const name = (value: string): void =>
    void document.edit(0, () => {
      // The first call adds the property and later ones change it in place, so there is never a
      // second one of that name.
      const { CustomProperties } = document.information;
      if (CustomProperties.properties.length)
        CustomProperties.ModifyProperty(0, 'Product', c_oVariantTypes.vtLpwstr, value);
      else CustomProperties.AddProperty('Product', c_oVariantTypes.vtLpwstr, value);
    });
  // With this value the two stored results 1 become right, and the fields can be followed. The one
  // that says one does not match and stays as written throughout.
  name('1');
  name('2');
  expect(totals(document)).toEqual(['2', '2', 'one']);
  document.Document_Undo();
  expect(totals(document)).toEqual(['1', '1', 'one']);
  name('3');
  expect(totals(document)).toEqual(['3', '3', 'one']);
  // An empty value in between must not break the tie: the fields take up the next one again.
  name('');
  name('4');
  expect(totals(document)).toEqual(['4', '4', 'one']);
});

test('numbers that somebody has written stay while clauses go and come back, and in copies', () => {
  const clauses = ['Parties', 'Price'].map((name) => line(item + mark(name, run(name))));
  // With Price as the second clause, 2 is right, while 9 and 2(a) are not what the field would
  // give. These two have to survive every step below.
  const written = line(['2', '9', '2(a)'].map((shown) => formula('REF Price \\r', shown)).join(''));
  const document = open(clauses.join('') + written, undefined, numbering);
  const [first, price] = document.Content.map((block) => block.Copy(document));
  document.edit(0, () => document.RemoveFromContent(1, 1));
  // Price comes back in front of Parties and is the first clause now.
  document.edit(0, () => document.AddToContent(0, price!));
  expect(totals(document)).toEqual(['1', '9', '2(a)']);
  document.edit(0, () => document.AddToContent(2, document.Content[2]!.Copy(document)));
  // Another clause on top makes Price the second again. The copied line has to follow like its
  // source, and its written numbers have to stay like those of the source.
  document.edit(0, () => document.AddToContent(0, first!));
  expect(totals(document)).toEqual(['2', '9', '2(a)', '2', '9', '2(a)']);
  // What is cut out is not there any more when it comes back.
  const references = document.Content[4]!.Copy(document);
  document.SelectRange(3, 4);
  document.edit(historydescription_Document_Cut, () => document.removeTaken());
  document.RemoveSelection();
  document.edit(0, () => document.AddToContent(0, references));
  expect(totals(document)).toEqual(['2', '9', '2(a)']);
});

test('a reference that comes with its clause tells the number of that there, also where it is the first one', () => {
  const clause = line(item + mark('Price', run('Price')));
  // The stored 2 is the number of the clause in neither of the two documents. As the reference
  // arrives together with its clause, it takes the number from there.
  const other = open(clause + line(formula('REF Price \\r', '2')), undefined, numbering);
  const [price, reference] = other.Content as Paragraph[];
  const document = open(p('a') + line(item + run('Parties')), undefined, numbering);
  const { NumId, Lvl } = (document.Content[1] as Paragraph).GetNumPr()!;
  document.edit(0, () => {
    // The reference goes in before the clause, as both are put at the top and the clause should
    // end up first. All of it is one edit, so the number is asked for after the clause has joined
    // the list of this document.
    document.AddToContent(0, reference!.Copy(document));
    document.AddToContent(0, price!.Copy(document));
    (document.Content[0] as Paragraph).SetNumPr(NumId, Lvl);
  });
  expect(totals(document)).toEqual(['1']);
});

test.each([
  ['the number of a clause that is not here', 'REF Insurance \\r', '2', true],
  ['words that are not here', 'REF Buyer', 'words', false],
  ['the number of a clause', 'REF Price \\r', '1', false],
])('people hear of a reference that comes from elsewhere with %s', (_what, code, shown, isTold) => {
  const document = open(line(item + mark('Price', run('Price'))) + p(''), undefined, numbering);
  const told: unknown[] = [];
  // Opened without the helper above, which would hand the global history to this second document.
  const [clause] = openDocument(line(run('See ') + formula(code, shown))).Content;
  setEditor({ sendEvent: (name: string, id: unknown) => name === 'kwe_onError' && told.push(id) } as never);
  document.edit(0, () => document.AddToContent(1, clause!.Copy(document)));
  // Who moves it on has heard of it.
  document.SelectRange(1, 1);
  // The copy now comes from this very document, so it brings no further notice and keeps its text
  // like the first one.
  document.edit(0, () => document.AddToContent(0, document.Content[1]!.Copy(document)));
  expect([totals(document), told]).toEqual([[shown, shown], isTold ? [c_oKweError.ID.NumberElsewhere] : []]);
  setEditor(null);
});

// The reference in the third claim follows Lid, while the fourth has its number typed as plain
// text. People hear of a typed number when it is worded like the reference and its claim has
// moved. A number of another law or another text does not count, and neither does claim 1, which
// still leads to Box.
test.each([
  ['a claim', 'claim 2', ['claim 2']],
  ['an article', '第２条', ['第２条']],
  ['an article of a law', '民法第2条', []],
  ['an article of a law with its year', '法律（平成15年）第2条', []],
  ['a number behind another word', 'part 2', []],
  ['a claim of another text', 'claim 2 of the Lid Patent', []],
  ['a claim that has its number still', 'claim 1', []],
  ['a claim that is back at its number', 'claim 2', [], true],
])('people hear once that a typed number follows nothing: %s', (_, typed, expected, isBack = false) => {
  // Left open at its end, as it serves both as an empty element on the paragraph mark and as the
  // tag around the inserted text.
  const change = '<w:ins w:id="90" w:author="A" w:date="2026-01-01T00:00:00Z"';
  const added = line(
    `${item.replace('</w:pPr>', `<w:rPr>${change}/></w:rPr></w:pPr>`)}${change}>${run('New')}</w:ins>`,
  );
  // Wraps the reference in the same words as the typed number, so that it reads as claim 2 or 第2条.
  // Digits of full width, as in the typed article, have to be recognised as well.
  const [before, behind] = typed.endsWith('条') ? ['第', '条'] : ['claim\u00a0', ''];
  const reference = run(`Lid by ${before}`) + formula('REF Lid \\r', isBack ? '3' : '2') + run(behind);
  const claims = [run('Box'), mark('Lid', run('Lid')), reference, run(`Seal by ${typed}`)].map((one) =>
    line(item + one),
  );
  const document = open((isBack ? added : '') + claims.join(''), undefined, numbering);
  // Counts the lists before anything changes, so that there are former numbers to compare with.
  document.countedLists();
  const told: unknown[] = [];
  setEditor({ sendEvent: (name: string, ...more: unknown[]) => name === 'kwe_onError' && told.push(more[2]) } as never);
  if (isBack) document.RejectAllRevisionChanges(true);
  else
    for (const _ of ['once', 'again'])
      document.edit(0, () => document.AddToContent(1, document.Content[0]!.Copy(document)));
  // In the last case the rejected claim stood on top, so Lid falls from 3 back to 2. The typed
  // claim 2 is right again, and nothing is told.
  expect([totals(document), told]).toEqual([[isBack ? '2' : '4'], expected]);
  setEditor(null);
});

test('people hear of typed numbers once they write a new line, which may get another level before', () => {
  const claims = [run('Box'), mark('Lid', run('Lid')), run('Lid by claim\u00a0') + formula('REF Lid \\r', '2(a)')];
  const document = open(
    [...claims, run('Seal by claim 2')].map((one) => line(item + one)).join(''),
    undefined,
    numbering.replace('%1.', '%1(a)'),
  );
  document.countedLists();
  const told: unknown[] = [];
  setEditor({ sendEvent: (name: string, ...more: unknown[]) => name === 'kwe_onError' && told.push(more[2]) } as never);
  (document.Content[0] as Paragraph).MoveCursorToEndPos(false);
  // Lid becomes 3(a) at once, but the notice about the typed claim 2 waits while the new line is
  // empty, and comes with its first letter.
  document.edit(0, () => document.AddNewParagraph());
  expect([totals(document), told]).toEqual([['3(a)'], []]);
  document.EnterText('N');
  expect(told).toEqual(['claim 2']);
  setEditor(null);
});

test('references that are struck out tell the new number once they are back', () => {
  const document = open(
    line(item + run('Parties')) +
      line(item + mark('Price', run('Price'))) +
      line(formula('REF Price \\r', '2')) +
      p(''),
    undefined,
    numbering,
  );
  document.SetLocalTrackRevisions(true);
  document.SelectRange(2, 2);
  // With tracking on, the line is just marked as removed. Its reference has to learn the new
  // number all the same: the clause added next makes Price the third, which shows once the removal
  // is rejected.
  document.edit(0, () => document.removeTaken());
  document.SetLocalTrackRevisions(false);
  document.edit(0, () => document.AddToContent(0, document.Content[0]!.Copy(document)));
  document.RejectAllRevisionChanges(true);
  expect(totals(document)).toEqual(['3']);
});

test('references of another program that were right before its tracked changes follow once these are settled', () => {
  const change = 'w:id="90" w:author="A" w:date="2026-01-01T00:00:00Z"';
  // The optional markup goes to the paragraph mark, so that the clause as a whole counts as
  // removed and not just its text.
  const clause = (name: string, review = ''): string =>
    line(`${item.replace('</w:pPr>', `<w:rPr>${review}</w:rPr></w:pPr>`)}${mark(name, run(name))}`);
  // Without the tracked changes, Parties, Price and Gone are 1, 2 and 3; with the insertion
  // counted, Gone is 4. So 2 and 3 fit the former text, the last 4 fits the text that has both,
  // and 7 fits neither.
  const body =
    clause('Parties') +
    line(
      `${item.replace('</w:pPr>', `<w:rPr><w:ins ${change}/></w:rPr></w:pPr>`)}<w:ins ${change}>${run('New')}</w:ins>`,
    ) +
    clause('Price') +
    clause('Gone', `<w:del ${change}/>`).replace(
      run('Gone'),
      `<w:del ${change}>${run('Gone').replaceAll('w:t', 'w:delText')}</w:del>`,
    ) +
    line(
      ['Price', 'Price', 'Gone', 'Gone']
        .map((name, at) => formula(`REF ${name} \\r`, ['2', '7', '3', '4'][at]!))
        .join(''),
    );
  const document = open(body, undefined, numbering);
  const told: unknown[] = [];
  setEditor({ sendEvent: (name: string, id: unknown) => name === 'kwe_onError' && told.push(id) } as never);
  document.AcceptAllRevisionChanges(true);
  // Accepting makes New the second clause and Price the third. Gone really goes, so both
  // references to it keep their text and one notice comes for the two.
  expect([totals(document), told]).toEqual([['3', '7', '3', '4'], [c_oKweError.ID.NumberGone]]);
  document.Document_Undo();
  expect(totals(document)).toEqual(['2', '7', '3', '4']);
  document.RejectAllRevisionChanges(true);
  // Rejecting removes New and brings Gone back as the third clause, so the reference that said 4
  // goes to 3.
  expect(totals(document)).toEqual(['2', '7', '3', '3']);
  setEditor(null);
});

test('a formula tells that its cells have gone, though their names hold a number like its last one', () => {
  const document = open(tableOf([p('0')], [p('1')], [line(formula('=A1', '0'))]));
  // The cell gets the value it had, and the cursor ends up in the row that is removed next.
  write(document, 0, 0, '0');
  document.EditTable('RemoveTableRow');
  // The name now reads A0. Its digit equals the last result, 0, and the formula must not pass that
  // off as still being right.
  expect(totals(document)).toEqual(['!Table Index Cannot be Zero, A0']);
});

test('what somebody has brought up to date follows from then on', () => {
  const clauses = ['Parties', 'Price'].map((name) => line(item + mark(name, run(name)))).join('');
  const document = open(clauses + line(formula('REF Price \\r', '7')), undefined, numbering);
  // The 7 becomes 2, and from here on the field counts as right. The added clause then takes it to
  // 3.
  document.UpdateFields();
  document.edit(0, () => document.AddToContent(0, document.Content[0]!.Copy(document)));
  expect(totals(document)).toEqual(['3']);
});

test('captions behind one that is struck out count without it', () => {
  const captions = ['1', '2'].map((number) => line(run('No.') + formula('SEQ Figure', number))).join('');
  const document = open(captions + p(''));
  const first = document.Content[0] as Paragraph;
  document.SetLocalTrackRevisions(true);
  first.Document_SetThisElementCurrent(false);
  first.selectRange(first.Get_StartPos(), first.Get_EndPos(false));
  document.edit(0, () => document.Remove(1));
  // The removal is only marked, so the field is still listed, but with an empty result. The second
  // caption counts from 1.
  expect(totals(document)).toEqual(['', '1']);
  document.Document_Undo();
  expect(totals(document)).toEqual(['1', '2']);
});

test('references follow clauses whose hidden text is shown, and captions headings that come and go', () => {
  const clauses = ['Parties', 'Price'].map((name) => line(item + mark(name, run(name))));
  // Both the paragraph mark and the text are hidden, so this clause takes no number at first and
  // Price is the second.
  const hidden = line(item.replace('</w:pPr>', '<w:rPr><w:vanish/></w:rPr></w:pPr>') + run('Term', '<w:vanish/>'));
  const caption = line(formula('SEQ Figure \\s 1', '2'));
  // The same caption stands before and behind the line a. Its stored 2 fits the later place and is
  // turned into 1 for the earlier one.
  const document = open(
    [hidden, ...clauses, line(formula('REF Price \\r', '2')), caption.replace('>2<', '>1<'), p('a'), caption].join(''),
    undefined,
    numbering,
  );
  const [first, , , , , heading] = document.Content as Paragraph[];
  document.edit(0, () => {
    // Showing the text gives the clause its number and makes Price the third, though no paragraph
    // has come or gone.
    (first!.Content[0] as ParaRun).SetVanish(false);
    document.Recalculate();
  });
  expect(totals(document)).toEqual(['3', '1', '2']);
  // As a heading of the first level, the line between the captions makes the second one start
  // again at 1. Once it is none, or is removed altogether, the count goes on to 2.
  document.edit(0, () => heading!.SetOutlineLvl(0));
  expect(totals(document)).toEqual(['3', '1', '1']);
  document.edit(0, () => heading!.SetOutlineLvl(undefined));
  expect(totals(document)).toEqual(['3', '1', '2']);
  document.edit(0, () => heading!.SetOutlineLvl(0));
  document.edit(0, () => document.RemoveFromContent(5, 1));
  expect(totals(document)).toEqual(['3', '1', '2']);
});

test.each<[what: string, block: string, remove?: (document: CDocument) => void]>([
  ['a table', tableOf([line(chapter)])],
  ['a row', tableOf([line(chapter)], [p('x')]), (document) => document.EditTable('RemoveTableRow')],
  ['a control', `<w:sdt><w:sdtPr/><w:sdtContent>${line(chapter)}</w:sdtContent></w:sdt>`],
])('captions count on when %s goes with its heading', (_, block, remove) => {
  const caption = line(formula('SEQ Figure \\s 1', '1'));
  const document = open(p('a') + caption + block + caption);
  // From here on, the numbers of lists are known.
  document.AddNewParagraph();
  // The line added at the top moves the block with the heading to place 3. The cursor has to be in
  // its first row for the command that removes a row.
  document.Content[3]!.GetAllParagraphs({ All: true })[0]!.Document_SetThisElementCurrent(false);
  document.edit(0, () => (remove ?? (() => document.RemoveFromContent(3, 1)))(document));
  expect(totals(document)).toEqual(['1', '2']);
});

test('a new line asks no caption for its number', () => {
  const document = open(p('a') + line(formula('SEQ Figure', '1')));
  document.AddNewParagraph();
  // Set up after a first new line, so that whatever has to be counted once is done by then. The
  // spy still calls the real method.
  const ask = vi.spyOn(CComplexField.prototype, 'numberTold');
  document.AddNewParagraph();
  expect(ask).not.toHaveBeenCalled();
});

test.each([
  ['a row', 0, ['20', '30', '0', '50.00', '9.50']],
  ['a formula', 3, ['20', '0', '20.00', '3.80']],
])('%s that is copied to another one counts its new row', (_, column, expected) => {
  // The formula of the third row is replaced by one that names no cells. If =B3*C3 shows up there
  // later, it can only come from the copy.
  const document = open(invoice('20', '0', '20.00', '3.80').replace('=B3*C3', '=1*0'));
  const table = document.Content[0] as CTable;
  table.SelectRange(column, 1, 3, 1);
  table.Document_SetThisElementCurrent(false);
  const copied = document.GetSelectedContent();
  document.RemoveSelection();
  const target = table.Content[2]!.Content[column]!.Content.GetAllParagraphs({ All: true })[0]!;
  document.edit(0, () => copied.Insert({ Paragraph: target, ContentPos: target.Get_StartPos() }));
  // A whole row goes in as a new one before the old third row, and its 3 pieces give 30. A single
  // formula replaces the one in its cell, where pieces and price are empty, so the result is 0.
  write(document, 2, 1, column ? '' : '3');
  expect(totals(document)).toEqual(expected);
  expect(document.getAllFields()[1]!.GetInstructionLine()).toBe('=B3*C3');
});

// Rows that take their pieces and prices along count these at the new place. Amounts dragged
// without them still need the old cells, also if a note beside them, which no formula names, comes
// along.
test.each([
  ['rows bring along what their formulas name', 0, ['=B4*C4', '=B5*C5']],
  ['amounts alone go on counting the same cells', 3, ['=B2*C2', '=B3*C3']],
  ['amounts with notes go on counting the same cells', 3, ['=B2*C2', '=B3*C3'], 4],
])('%s when they are dragged elsewhere', (_, column, expected, last = 3) => {
  const row = (...codes: string[]): string[] => [
    p('Chair'),
    p('2'),
    p('10'),
    ...codes.map((code) => line(formula(code, '20'))),
    p('red'),
  ];
  const empty = ['', '', '', '', ''].map((text) => p(text));
  const document = open(tableOf(empty, row('=B2*C2'), row('=B3*C3'), empty, empty));
  const table = document.Content[0] as CTable;
  table.SelectRange(column, 1, last, 2);
  table.Document_SetThisElementCurrent(false);
  const Paragraph = table.Content[3]!.Content[column]!.Content.GetAllParagraphs({ All: true })[0]!;
  document.dropSelectedText({ Paragraph, ContentPos: Paragraph.Get_StartPos() }, false);
  expect(document.getAllFields().map((field) => field.GetInstructionLine())).toEqual(expected);
  expect(totals(document)).toEqual(['20', '20']);
});

type CellPlace = readonly [column: number, row: number];
// Copied formulas move names of cells that came along and keep the others: three rows down,
// B3*C3*E1 becomes B6*C6*E1. A formula copied alone moves the names beside it but keeps the rate
// in E1, and a total moves to the next column only in line with its old place. Cutting a single
// amount changes nothing.
test.each<[what: string, from: CellPlace, to: CellPlace, place: CellPlace, expected: string[], isCut?: boolean]>([
  ['rows with their total count themselves', [0, 1], [3, 3], [0, 4], ['=B5*C5', '=B6*C6*E1', '=SUM(D5:D6)']],
  ['rows that are cut do, too', [0, 1], [3, 2], [0, 4], ['=B5*C5', '=B6*C6*E1'], true],
  ['a block beside its old place does, too', [1, 2], [3, 2], [2, 2], ['=C3*D3*E1']],
  ['a price times a rate elsewhere keeps the rate', [3, 2], [3, 2], [3, 4], ['=B5*C5*E1']],
  ['a total counts its new column', [3, 3], [3, 3], [4, 3], ['=SUM(E2:E3)']],
  ['a total elsewhere is the same', [3, 3], [3, 3], [4, 5], ['=SUM(D2:D3)']],
  ['an amount that is cut alone is the same', [3, 1], [3, 1], [3, 4], ['=B2*C2'], true],
])('copied cells: %s', (_, [left, top], [right, bottom], [column, row], expected, isCut = false) => {
  const cells = (text: string): string[] =>
    text.split('|').map((one) => (one.startsWith('=') ? line(formula(one, '0')) : p(one)));
  const empty = cells('||||');
  const document = open(
    tableOf(
      cells('Item|Pieces|Price|Sum|1.5'),
      cells('Chair|2|10|=B2*C2|'),
      cells('Table|3|20|=B3*C3*E1|'),
      cells('Sum|||=SUM(D2:D3)|'),
      ...[empty, empty, empty],
    ),
  );
  const table = document.Content[0] as CTable;
  table.SelectRange(left, top, right, bottom);
  table.Document_SetThisElementCurrent(false);
  const copied = document.GetSelectedContent();
  if (isCut) document.edit(historydescription_Document_Cut, () => document.removeTaken());
  // Taken after the cut, so that what is new later on comes from the insertion alone.
  const known = new Set(document.getAllFields());
  const Paragraph = table.Content[row]!.Content[column]!.Content.GetAllParagraphs({ All: true })[0]!;
  document.edit(0, () => copied.Insert({ Paragraph, ContentPos: Paragraph.Get_StartPos() }, isCut));
  const added = document.getAllFields().filter((field) => !known.has(field));
  expect(added.map((field) => field.GetInstructionLine())).toEqual(expected);
});

// Names have to go with the rows they meant. Moved up by one, Lamp becomes row 3 and Table row 4,
// so D2+D3+D4 turns into D2+D4+D3, while a range over the same three rows stays D2:D4. Chair moved
// out of the list leaves the range, whose sum falls from 60 to 50, but the formula that names its
// cell directly still counts it.
test.each<[what: string, first: number, last: number, to: number, expected: string, isTracked?: boolean]>([
  ['up', 3, 3, 2, '=B2*C2 =B3*C3*B2 =B4*C4*D7 =SUM(D2:D4) =D2+D4+D3'],
  ['to the top of their list', 3, 3, 1, '=B2*C2*B3 =B3*C3 =B4*C4*D7 =SUM(D2:D4) =D3+D4+D2'],
  ['to its end', 1, 2, 4, '=B2*C2*B3 =B3*C3 =B4*C4*D7 =SUM(D2:D4) =D3+D4+D2'],
  ['out of it', 1, 1, 6, '=B2*C2*D7 =B3*C3*B6 =SUM(D2:D3) =D6+D2+D3 =B6*C6'],
  ['to an empty one', 1, 1, 7, '=B2*C2*D6 =B3*C3*B7 =SUM(D2:D3) =D7+D2+D3 =B7*C7'],
  ['as a suggestion', 3, 3, 1, '=B2*C2*B3 =B3*C3 =B4*C4*D7 =SUM(D2:D4) =D3+D4+D2', true],
  ['to an empty one as a suggestion', 1, 1, 7, '=B2*C2*D6 =B3*C3*B7 =SUM(D2:D3) =D7+D2+D3 =B7*C7', true],
])('formulas go on with rows that are moved %s', (_, first, last, to, expected, isTracked = false) => {
  const row = (name: string, pieces: string, price: string, code: string, value: string): string[] => [
    ...[name, pieces, price].map((text) => p(text)),
    code ? line(formula(code, value)) : p(value),
  ];
  const document = open(
    tableOf(
      row('Item', 'Pieces', 'Price', '', 'Amount'),
      row('Chair', '1', '10', '=B2*C2', '10'),
      row('Table', '2', '10', '=B3*C3*D7', '20'),
      row('Lamp', '3', '10', '=B4*C4*B2', '30'),
      row('Sum', '', '', '=SUM(D2:D4)', '60'),
      row('Same', '', '', '=D2+D3+D4', '60'),
      row('Rate', '', '', '', '1'),
      row('', '', '', '', ''),
    ),
  );
  const table = document.Content[0] as CTable;
  const codes = (): string =>
    document
      .getAllFields()
      .flatMap((field) => (field.isMarkedRemoved() ? [] : field.GetInstructionLine()))
      .join(' ');
  const read = (): unknown[] => [codes(), table.GetText(), ...totals(document)];
  const before = read();
  document.SetLocalTrackRevisions(isTracked);
  table.SelectRange(0, first, 3, last);
  table.Document_SetThisElementCurrent(false);
  const copied = Object.assign(document.GetSelectedContent(), { IsCut: true });
  // Found before the cut, as the row numbers shift once the rows are gone.
  const Paragraph = table.Content[to]!.Content[1]!.Content.GetFirstParagraph()!;
  document.edit(historydescription_Document_Cut, () => document.removeTaken());
  const place = { Paragraph, ContentPos: Paragraph.Get_StartPos() };
  document.edit(0, () => copied.Insert(place, copied.hasMovedFormulas()));
  if (isTracked) document.AcceptAllRevisionChanges(true);
  const after = read();
  // Sorted, since moving rows changes the order of the fields.
  expect([codes(), totals(document).sort()]).toEqual([
    expected,
    ['10', '20', '30', expected.includes('D2:D3') ? '50' : '60', '60'],
  ]);
  // The cut and the insertion are one step each, and accepting the suggestions is a third.
  for (let steps = isTracked ? 3 : 2; steps; steps--) document.Document_Undo();
  expect(read()).toEqual(before);
  for (let steps = isTracked ? 3 : 2; steps; steps--) document.Document_Redo();
  expect(read()).toEqual(after);
  if (!isTracked) return;
  // Takes back just the acceptance, so that the same suggestions can now be rejected. That has to
  // restore the formulas as well as the rows.
  document.Document_Undo();
  document.RejectAllRevisionChanges(true);
  expect(read()).toEqual(before);
});

test('a total that is copied right above itself is no entry of its list', () => {
  const document = open(tableOf([p('1')], [p('2')], [line(formula('=SUM(A1:A2)', '3'))]));
  const table = document.Content[0] as CTable;
  table.SelectRange(0, 2, 0, 2);
  table.Document_SetThisElementCurrent(false);
  const copied = document.GetSelectedContent();
  const Paragraph = table.Content[2]!.Content[0]!.Content.GetFirstParagraph()!;
  // The copy lands between the list and its total, where a new amount would be counted. Counting
  // it would give 6.
  document.edit(0, () => copied.Insert({ Paragraph, ContentPos: Paragraph.Get_StartPos() }));
  expect(totals(document)).toEqual(['3', '3']);
});

test('a copied total counts the cells beside its new place', () => {
  const total = line(formula('=SUM(ABOVE)', '3'));
  const document = open(tableOf([p('1'), p('5')], [p('2'), p('6')], [total, p('')]));
  const table = document.Content[0] as CTable;
  table.SelectRange(0, 2, 0, 2);
  table.Document_SetThisElementCurrent(false);
  const copied = document.GetSelectedContent();
  const Paragraph = table.Content[2]!.Content[1]!.Content.GetAllParagraphs({ All: true })[0]!;
  document.edit(0, () => copied.Insert({ Paragraph, ContentPos: Paragraph.Get_StartPos() }));
  // The copy adds up its own column, 5 + 6 = 11, and the original keeps 1 + 2 = 3.
  expect(totals(document)).toEqual(['3', '11']);
});

test('a result by an unknown formula stays when rows move its cells, until somebody writes another formula', () => {
  const document = open(tableOf([p('2')], [line(formula('=SUMME(A1)', '2'))]));
  document.MoveCursorToStartOfDocument();
  document.EditTable('AddTableRow', true);
  document.UpdateFields();
  const [field] = document.getAllFields();
  // The cell name follows the new row although the function is unknown. The result stays even
  // through an update, as the formula is still the one that came with the document.
  expect([field!.GetInstructionLine(), ...totals(document)]).toEqual(['=SUMME(A2)', '2']);
  field!.MoveCursorToChar(field!.BeginChar, true);
  document.ToggleFieldCodes();
  // A single space within the code is enough to make the formula one that somebody has written
  // here, and then the update reports the unknown function.
  document.EnterText(' ');
  document.RecalculateAllAtOnce(true);
  document.UpdateFields();
  expect(totals(document)).toEqual(['!Syntax Error, SUMME']);
});
