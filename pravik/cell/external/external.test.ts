/*
 * Follows links to other workbooks through opening, calculating, typing, copying, updating,
 * removing and saving. Many tests start from `open`, which builds a workbook with two links, [1]
 * to a.xlsx and [2] to b.xlsx, and compare lines of "cell value =formula" from its first sheet.
 * Updates run against a second workbook made in memory, whose sheet is renamed to match the link.
 * The last tests check the helpers for addresses and link numbers on plain text. The history is
 * shared by the whole program, so a test that edits a workbook of its own making may have to
 * install one for it first.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import '../../common/index.ts';
import '../index.ts';
import { SpreadsheetTable } from '../../common/base/codes/binary/spreadsheetBinary.ts';
import { setHistory } from '../../common/base/globals.ts';
import { Range } from '../base/Range.ts';
import { BinaryFileWriter } from '../binary/BinaryFileWriter.ts';
import { startCalculation } from '../calculation/Calculation.ts';
import { copyBlock, readBlock } from '../clipboard/CopiedBlock.ts';
import { pasteBlock, pastedParts } from '../clipboard/pasteBlock.ts';
import { SpreadsheetHistory } from '../history/SpreadsheetHistory.ts';
import { setFormulaEngine } from '../sheet/cells/formulaServices.ts';
import { openXlsx, savedAndOpened, savedPart } from '../testing/files.ts';
import { dumpSheet, makeWorkbook } from '../testing/workbooks.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { readConnections } from './CT_Connection.ts';
import { ExternalReference } from './ExternalReference.ts';
import { linkText, renumberLinks, showLinks, splitAddress } from './linkTexts.ts';
import { completePathForLocalLinks } from './localPaths.ts';
import { readSource } from './update/readSource.ts';

beforeAll(startCalculation);
afterAll(() => setFormulaEngine(null));

/**
 * The second sheet is marked with a refresh error and has no cells, which makes its content
 * unknown rather than empty. Without names the whole definedNames element is left out.
 */
const book = (sheet: string, cells: string, names = ''): string =>
  `<externalLink><externalBook r:id="b"><sheetNames><sheetName val="${sheet}"/><sheetName val="Other"/></sheetNames>${names && `<definedNames>${names}</definedNames>`}<sheetDataSet><sheetData sheetId="0">${cells}</sheetData><sheetData sheetId="1" refreshError="1"/></sheetDataSet></externalBook></externalLink>`;
const formula = (name: string, text: string, value: string | number): string =>
  `<c r="${name}"><f>${text}</f><v>${value}</v></c>`;

/** A workbook that reads two others. What "Other" holds is unknown. */
function open(): { workbook: Workbook; history: SpreadsheetHistory; type(name: string, text: string): void } {
  // The stored results agree with the cells of the links where these are known: A1 is 5*2, B1 is
  // 1+2+3 and an empty C9, C1 is 7+1 and E1 is 7*2. D1 reads a sheet of unknown content, and F1
  // needs a table and a function of the other workbook, so 77 and 5 can come only from the file.
  const cells = [
    formula('A1', '[1]Data!A1*2', 10),
    formula('B1', 'SUM([2]Prices!$A$1:$A$3)+[2]Prices!C9', 6),
    formula('C1', 'rate+1', 8),
    formula('D1', '[1]Other!B2', 77),
    formula('E1', '[1]!whole*2', 14),
    formula('F1', '[1]!Table1[Sum]+[1]!Own(A1)', 5),
  ];
  const workbook = openXlsx({
    sheet: `<sheetData><row r="1">${cells.join('')}</row></sheetData><conditionalFormatting sqref="A9"><cfRule type="expression" priority="1"><formula>[2]Prices!$A$1&gt;1</formula></cfRule></conditionalFormatting>`,
    workbook:
      '<externalReferences><externalReference r:id="e1"/><externalReference r:id="e2"/></externalReferences><definedNames><definedName name="rate">[1]Data!$B$1</definedName></definedNames>',
    workbookLinks: [
      ['e1', 'externalLink', 'externalLinks/externalLink1.xml'],
      ['e2', 'externalLink', 'externalLinks/externalLink2.xml'],
    ],
    parts: {
      'xl/externalLinks/externalLink1.xml': book(
        'Data',
        '<row r="1"><cell r="A1"><v>5</v></cell><cell r="B1"><v>7</v></cell><cell r="C1" t="e"><v>#FIELD!</v></cell></row>',
        '<definedName name="whole" refersTo="=Data!$B$1"/>',
      ),
      'xl/externalLinks/externalLink2.xml': book(
        'Prices',
        '<row r="1"><cell r="A1"><v>1</v></cell></row><row r="2"><cell r="A2"><v>2</v></cell></row><row r="3"><cell r="A3"><v>3</v></cell></row>',
      ),
    },
    links: {
      'xl/externalLinks/externalLink1.xml': [['b', 'externalLinkPath', 'file:///C:\\my%20files\\a.xlsx', true]],
      'xl/externalLinks/externalLink2.xml': [['b', 'externalLinkPath', 'b.xlsx', true]],
    },
  });
  const history = new SpreadsheetHistory(workbook);
  setHistory(history);
  const ws = workbook.getWorksheet(0)!;
  return {
    workbook,
    history,
    type(name, text) {
      // Each typed text gets a point of its own, so that one Undo takes back one call.
      history.Create_NewPoint();
      ws.getRange2(name)!._foreach((cell) => cell.setValue(text));
    },
  };
}
const shown = (workbook: Workbook): string[] => dumpSheet(workbook.getWorksheet(0)!);
/**
 * The listing runs row by row, so cells typed below row 1 follow these six lines. Several tests
 * rely on this with slice(6) and at(-1).
 */
const opened = [
  'A1 10 =[1]Data!A1*2',
  'B1 6 =SUM([2]Prices!$A$1:$A$3)+[2]Prices!C9',
  'C1 8 =rate+1',
  'D1 77 =[1]Other!B2',
  'E1 14 =[1]!whole*2',
  'F1 5 =[1]!Table1[Sum]+[1]!Own(A1)',
];

test('formulas calculate with the cells that are known, and keep their values without', () => {
  const { workbook, type } = open();
  // Recalculates everything, so a value that is still there was either worked out again from known
  // cells or kept on purpose.
  workbook.dependencyFormulas.unlockRecal(true);
  expect(shown(workbook)).toEqual(opened);
  // The known cell holds an error, which the new formula passes on as it is, unlike the #REF! of
  // an unknown cell.
  type('G1', '=[1]Data!C1');
  expect(shown(workbook).at(-1)).toBe('G1 #FIELD! =[1]Data!C1');
});

test('formulas keep their values where the file says nothing of another workbook', () => {
  const link = 'xl/externalLinks/externalLink1.xml';
  const workbook = openXlsx({
    sheet: `<sheetData><row r="1">${formula('A1', '[1]Data!A1*2', 10)}${formula('B1', 'A1+1', 11)}</row></sheetData>`,
    workbook: '<externalReferences><externalReference r:id="e"/></externalReferences>',
    workbookLinks: [['e', 'externalLink', 'externalLinks/externalLink1.xml']],
    parts: {
      [link]:
        '<externalLink><externalBook r:id="b"><sheetNames><sheetName val="Data"/></sheetNames></externalBook></externalLink>',
    },
    links: { [link]: [['b', 'externalLinkPath', 'b.ods', true]] },
  });
  const ws = workbook.getWorksheet(0)!;
  // The formulas move down and A1+1 becomes A2+1, but [1]Data!A1 must not shift, since the row was
  // inserted in this workbook and not in the linked one.
  ws.insertRowsBefore(0, 1);
  expect(shown(workbook)).toEqual(['A2 10 =[1]Data!A1*2', 'B2 11 =A2+1']);
  // What the old formula asked for is remembered only in memory. Saving must not invent cells that
  // the file never had.
  expect(savedPart(workbook, link)).not.toContain('sheetDataSet');
  // No formula of the file read A9, so it is unknown to a new formula, while A2 keeps its 10.
  ws.getRange2('C2')!.setValue('=[1]Data!A9');
  expect(shown(workbook)[2]).toBe('C2 #REF! =[1]Data!A9');
});

test('own sheets and names of the same name leave links alone', () => {
  const { workbook, type } = open();
  const ws = workbook.getWorksheet(0)!;
  // From here on the workbook has a sheet with the same name as one behind link [2].
  workbook.createWorksheet(null, 'Prices');
  // Pushes A1 down by two rows to A3. Its link must still point to A1 of the other workbook.
  ws.getRange2('A1:A2')!.addCellsShiftBottom();
  expect(shown(workbook).at(-1)).toBe('A3 10 =[1]Data!A1*2');
  ws.setName('Renamed');
  // Removes the own sheet Prices. If links were matched by sheet name alone, B1 would lose its
  // reference here.
  workbook.removeWorksheet(1);
  type('G9', '=1');
  // A1 has moved away, so B1 and C1 now lead the listing.
  expect(shown(workbook).slice(0, 2)).toEqual([opened[1], opened[2]]);
});

test('a typed link gets a number, an unknown cell an error, and both are there after saving', () => {
  const { workbook, type, history } = open();
  // The typed path has a space where the stored address has %20, and still it has to be recognised
  // as link [1]. B1 is 7 there, which gives 8.
  type('A2', "='C:\\my files\\[a.xlsx]Data'!B1+1");
  // No link leads to this workbook yet, so it becomes number 3, and its cell is unknown.
  type('A3', '=[new.xlsx]List!A1');
  type('A4', '=[b.xlsx]Prices!A2');
  // Spans two sheets. A2 is known in Prices but not in Other, and one unknown cell is enough for
  // an error.
  type('A5', "=SUM('[b.xlsx]Prices:Other'!A2)");
  const lines = [
    'A2 8 =[1]Data!B1+1',
    'A3 #REF! =[3]List!A1',
    'A4 2 =[2]Prices!A2',
    "A5 #REF! =SUM('[2]Prices:Other'!A2)",
  ];
  expect(shown(workbook).slice(6)).toEqual(lines);
  // The quotes go around path, workbook and sheet together. Where no sheet is named, the brackets
  // around the workbook go too.
  expect(showLinks(workbook, "[1]Data!B1+'[3]My list'!A1&[1]!whole")).toBe(
    "'C:\\my files\\[a.xlsx]Data'!B1+'[new.xlsx]My list'!A1&'C:\\my files\\a.xlsx'!whole",
  );
  const again = savedAndOpened(workbook);
  again.dependencyFormulas.unlockRecal(true);
  expect(shown(again)).toEqual([...opened, ...lines]);
  expect(savedPart(workbook, 'xl/externalLinks/_rels/externalLink3.xml.rels')).toContain('new.xlsx');
  // Takes back A5, A4 and A3 in this order. Link 3 came with A3, so it goes with it, while A2 used
  // a link that was there before.
  for (let step = 0; step < 3; step++) history.Undo();
  expect(workbook.externalReferences).toHaveLength(2);
});

test('people may name a workbook without quotes, but for names that sheets have', () => {
  const { workbook } = open();
  // An own sheet whose name looks like a file name wins over a workbook of that name, with or
  // without quotes. Text inside double quotes is not touched either.
  workbook.getWorksheet(0)!.sName = 'own.csv';
  expect(workbook.takeLinks('b.xlsx!Rate+"b.xlsx!"&own.csv!A1&\'own.csv\'!A1')).toBe(
    '[2]!Rate+"b.xlsx!"&own.csv!A1&\'own.csv\'!A1',
  );
});

test('a removed link leaves values, and the others get new numbers', () => {
  const { workbook, history } = open();
  workbook.removeExternalReferences([workbook.externalReferences[0]!.getKweLink()]);
  // Only formulas that reach link 1 turn into values. C1 does so through the name rate, although
  // its own text has no link. B1 stays a formula, and its link moves from 2 to 1.
  const left = ['A1 10', 'B1 6 =SUM([1]Prices!$A$1:$A$3)+[1]Prices!C9', 'C1 8', 'D1 77', 'E1 14', 'F1 5'];
  expect(shown(workbook)).toEqual(left);
  // The rule of the conditional formatting has to get the new number as well, or it would point to
  // a link that is gone.
  expect(savedPart(workbook)).toContain('<formula>[1]Prices!$A$1&gt;1</formula>');
  expect(savedPart(workbook, 'xl/workbook.xml')).toContain('<definedName name="rate">#REF!</definedName>');
  expect(shown(savedAndOpened(workbook))).toEqual(left);
  history.Undo();
  expect(shown(workbook)).toEqual(opened);
  history.Redo();
  expect(shown(workbook)).toEqual(left);
});

test('the address of a link in the text of its formulas follows when the link leads elsewhere', () => {
  const { workbook, type } = open();
  const [first, longer] = ['"b.xlsx"', '"see b.xlsx"'];
  // The formula in A3 also reads link 2, so its text that equals the address exactly is changed.
  // The longer text only contains the address and stays. A4 has the same text but no link, so it
  // stays too.
  type('A3', `=IF(1,${first}&${longer},[2]Prices!A1)`);
  type('A4', `=${first}`);
  // The flag copies the sheet names as well; without it the clone would have none. Working on a
  // clone leaves the reference in the workbook unchanged until it is replaced.
  const changed = (workbook.externalReferences[1] as ExternalReference).clone(true);
  changed.setId('c.xlsx');
  // Links are numbered from 1, so 2 stands for the reference at index 1.
  workbook.changeExternalReference(2, changed);
  expect(shown(workbook).slice(6)).toEqual([
    'A3 c.xlsxsee b.xlsx =IF(1,"c.xlsx"&"see b.xlsx",[2]Prices!A1)',
    'A4 b.xlsx ="b.xlsx"',
  ]);
});

test('new formulas change nothing of what older ones know', () => {
  const { workbook, type } = open();
  type('A3', '=[1]Other!C5');
  type('A4', '=[1]Other!B2+1');
  type('A5', '=[2]Prices!C9+1');
  workbook.dependencyFormulas.unlockRecal(true);
  // A4 reads the same cell as D1 but gets an error, while D1 keeps its stored 77. C9 of Prices has
  // no cell in the file either, but B1 has read it, so it counts as empty and A5 is 0+1.
  const lines = ['A3 #REF! =[1]Other!C5', 'A4 #REF! =[1]Other!B2+1', 'A5 1 =[2]Prices!C9+1'];
  expect(shown(workbook)).toEqual([...opened, ...lines]);
  const again = savedAndOpened(workbook);
  again.dependencyFormulas.unlockRecal(true);
  expect(shown(again)).toEqual([...opened, ...lines]);
});

test('a new formula has no value as long as some of its cells are unknown', () => {
  const { workbook, type } = open();
  // Only A1 is known to be 5. A2 and A3 were never read, and a sum of 5 would hide that.
  type('A3', '=SUM([1]Data!A1:A3)');
  expect(shown(workbook).at(-1)).toBe('A3 #REF! =SUM([1]Data!A1:A3)');
  const { workbook: source } = makeWorkbook({ A1: '50', A3: '7' });
  source.getWorksheet(0)!.sName = 'Data';
  const reference = workbook.externalReferences[0] as ExternalReference;
  // The update fetches the ranges that formulas read now, here A1:A3. Nothing recalculates until
  // the two calls below, which must come after the new cells are written.
  reference.updateFrom(source, workbook.linkedRanges().get(reference)!);
  workbook.dependencyFormulas.onNamesChanged();
  workbook.dependencyFormulas.calcTree(true);
  type('A4', '=SUM([1]Data!A2:A3)');
  // The source has no A2, but having been read it is now known to be empty. So A3 is 50+7, and A4
  // finds all its cells without another update.
  expect(shown(workbook).slice(-2)).toEqual(['A3 57 =SUM([1]Data!A1:A3)', 'A4 7 =SUM([1]Data!A2:A3)']);
  // Errors are left out of what is counted.
  type('A5', '=COUNTIF([1]Data!A2:A4,7)');
  expect(shown(workbook).at(-1)).toBe('A5 #REF! =COUNTIF([1]Data!A2:A4,7)');
});

test('copied formulas take their links along, within the workbook and to another one', () => {
  const { workbook } = open();
  const ws = workbook.getWorksheet(0)!;
  // A Range takes first column, first row, last column and last row, counted from 0: this is
  // A1:B1, and the target below is A5:B5.
  const copied = copyBlock(ws, new Range(0, 0, 1, 0));
  // The written form is what the other workbook reads further down, where the links have to travel
  // inside it.
  const payload = copied.write();
  pasteBlock(copied, ws, new Range(0, 4, 1, 4), pastedParts.everything);
  // Relative references move four rows along with the paste, from A1 to A5 and from C9 to C13, to
  // cells that nobody has read. The absolute range stays.
  expect(shown(workbook).slice(6)).toEqual([
    'A5 #REF! =[1]Data!A5*2',
    'B5 #REF! =SUM([2]Prices!$A$1:$A$3)+[2]Prices!C13',
  ]);
  const other = openXlsx({ sheet: '<row r="9"><c r="A9"><v>1</v></c></row>' });
  // The edits below belong to the other workbook, so its history has to replace the one that
  // `open` installed.
  setHistory(new SpreadsheetHistory(other));
  // Pasted at the same place, the references do not move, and the known cells come along so that
  // the values are 10 and 6 again.
  pasteBlock(readBlock(payload)!, other.getWorksheet(0)!, new Range(0, 0, 1, 0), pastedParts.everything);
  expect(shown(other).slice(0, 2)).toEqual(opened.slice(0, 2));
  pasteBlock(readBlock(payload)!, other.getWorksheet(0)!, new Range(0, 19, 1, 19), pastedParts.formulas);
  other.sortDependency();
  expect(shown(other).at(-2)).toBe('A20 #REF! =[1]Data!A20*2');
  // Two pastes still leave one link for each workbook, in the order of their numbers.
  expect(other.externalReferences.map(({ Id }) => Id)).toEqual(['file:///C:\\my%20files\\a.xlsx', 'b.xlsx']);
});

test('an update takes the cells of the source, and keeps what is known of sheets that it lacks', () => {
  const { workbook } = open();
  const { workbook: source } = makeWorkbook({ A1: '50', B1: '70', A2: "'007" });
  source.getWorksheet(0)!.sName = 'Data';
  const reference = workbook.externalReferences[0] as ExternalReference;
  const update = (): string[] => {
    // Updates the cells first, then lets the names and formulas catch up. The empty map stands in
    // when no formula reads the link.
    const missing = reference.updateFrom(source, workbook.linkedRanges().get(reference) ?? new Map());
    workbook.dependencyFormulas.onNamesChanged();
    workbook.dependencyFormulas.calcTree(true);
    return missing;
  };
  // A1 is 50*2, C1 is 70+1 and E1 is 70*2. The source has no name "whole", but its known target
  // Data!$B$1 is kept. B1 reads the other link, D1 a sheet that the source lacks.
  const updated = ['A1 100 =[1]Data!A1*2', opened[1], 'C1 71 =rate+1', opened[3], 'E1 140 =[1]!whole*2', opened[5]];
  expect(update()).toEqual(['Other']);
  expect(shown(workbook)).toEqual(updated);
  // The wrong workbook.
  source.getWorksheet(0)!.sName = 'Pictures';
  expect(update()).toEqual(['Data', 'Other']);
  expect(shown(workbook)).toEqual(updated);
  const again = savedAndOpened(workbook);
  again.dependencyFormulas.unlockRecal(true);
  expect(shown(again)).toEqual(updated);
});

// The addresses hold what could confuse the reading of a formula: brackets that look like a link
// number, an apostrophe that must be doubled inside quotes, and escaped characters.
test.each(["file:///C:\\old%20[1]\\it's.xlsx", '/share/%C3%A4%20b.xlsx', 'https://host/a%20b/c.xlsx', 'b.xlsx'])(
  'what people see of a link to %s means the same when they type it again',
  (address) => {
    const { workbook } = open();
    workbook.externalReferences[1]!.setId(address);
    const text = "SUM([2]Prices!A1:A3,'[2]Other sheet'!B1)+[2]!name";
    expect(workbook.takeLinks(showLinks(workbook, text))).toBe(text);
    // A third link would mean that the shown address was not recognised as the one it came from.
    expect(workbook.externalReferences).toHaveLength(2);
  },
);

test('people see a name of the workbook behind its title, and may type it so', () => {
  const { workbook, type } = open();
  vi.spyOn(workbook, 'title', 'get').mockReturnValue("Ann's (1).xlsx");
  // Number 0 is the workbook itself. The title needs quotes, and its apostrophe is doubled inside
  // them.
  expect(showLinks(workbook, '[0]!rate+1')).toBe("'Ann''s (1).xlsx'!rate+1");
  type('A2', "='Ann''s (1).xlsx'!rate+1");
  // The name rate leads to 7 in link 1, so the result is 8.
  expect(shown(workbook).at(-1)).toBe('A2 8 =[0]!rate+1');
});

test("the workbook of somebody's own macros is looked for among them until another one is chosen", () => {
  const kind = 'http://schemas.microsoft.com/office/2006/relationships/xlExternalLinkPath/xlStartup';
  const part = 'xl/externalLinks/externalLink1.xml';
  const workbook = openXlsx({
    sheet: `<row r="1">${formula('A1', '[1]!Own(2)', 5)}</row>`,
    workbook: '<externalReferences><externalReference r:id="e"/></externalReferences>',
    workbookLinks: [['e', 'externalLink', 'externalLinks/externalLink1.xml']],
    parts: { [part]: book('Data', '') },
    links: { [part]: [['b', kind, 'PERSONAL.XLSB', true]] },
  });
  const link = (): string => savedPart(workbook, 'xl/externalLinks/_rels/externalLink1.xml.rels');
  // The type of the relationship says where to look for the file, so it must survive saving next
  // to the bare file name.
  expect(link()).toContain(`Type="${kind}" Target="PERSONAL.XLSB"`);
  // A chosen path counts as it stands, so the special type gives way to the ordinary one.
  workbook.externalReferences[0]!.setSource({ path: 'own.xlsx' });
  expect(link()).toMatch(/\/externalLinkPath" Target="own.xlsx"/);
});

test('a link to what is no workbook stays as it is until somebody removes it', () => {
  const link = '<ddeLink ddeService="Quotes" ddeTopic="Rates"><ddeItems><ddeItem name="EUR"/></ddeItems></ddeLink>';
  const workbook = openXlsx({
    sheet: `<row r="1">${formula('A1', "[1]!'EUR'", 5)}${formula('B1', 'A1+1', 6)}</row>`,
    workbook: '<externalReferences><externalReference r:id="e"/></externalReferences>',
    workbookLinks: [
      ['e', 'externalLink', 'externalLinks/externalLink1.xml'],
      ['c', 'connections', 'connections.xml'],
    ],
    parts: {
      'xl/externalLinks/externalLink1.xml': `<externalLink>${link}</externalLink>`,
      'xl/connections.xml':
        '<connections><connection id="1" name="Orders" type="5"/><connection deleted="1"/></connections>',
    },
  });
  setHistory(new SpreadsheetHistory(workbook));
  workbook.dependencyFormulas.unlockRecal(true);
  const [known] = workbook.externalReferences.map((one) => one.getKweLink());
  // The source is put together from the service and the topic. There is no workbook to read, so an
  // update is not offered.
  expect([known!.kwe_getSource(), known!.kwe_canUpdate()]).toEqual(['Quotes Rates', false]);
  expect(shown(workbook)).toEqual(["A1 5 =[1]!'EUR'", 'B1 6 =A1+1']);
  // The element is written back exactly as it was read.
  expect(savedPart(workbook, 'xl/externalLinks/externalLink1.xml')).toBe(link);
  const connections = readConnections(workbook.keptTables.get(SpreadsheetTable.PackageParts));
  // The second connection is marked as deleted and must not show up.
  expect(connections.map(({ name, type }) => `${name} ${type}`)).toEqual(['Orders 5']);
  workbook.removeExternalReferences([known!]);
  // A1 becomes a plain 5, while B1 has no link of its own and stays a formula.
  expect(shown(workbook)).toEqual(['A1 5', 'B1 6 =A1+1']);
});

test('an update brings the names that formulas use', () => {
  const { workbook, type } = open();
  type('A3', '=[b.xlsx]!total*2+[b.xlsx]Prices!own');
  const { workbook: source } = makeWorkbook({ A1: '50', B7: '8' });
  source.getWorksheet(0)!.sName = 'Prices';
  const names = source.dependencyFormulas;
  // This name holds for the whole workbook and the next one only for the sheet at index 0,
  // matching [2]!total and [2]Prices!own. Upper and lower case do not matter.
  names.addDefNameOpen('Total', 'Prices!$B$7', null, null, 0);
  names.addDefNameOpen('own', 'Prices!$A$1', 0, null, 0);
  // updateFrom looks up only the names that the reference already lists, so those in the typed
  // formula have to be noted before it runs.
  workbook.noteLinkedNames();
  const reference = workbook.externalReferences[1] as ExternalReference;
  reference.updateFrom(source, workbook.linkedRanges(true).get(reference)!);
  workbook.dependencyFormulas.onNamesChanged();
  workbook.sortDependency();
  // The update also reads the cells that the names lead to: 8*2+50 is 66.
  expect(shown(workbook)[6]).toBe('A3 66 =[2]!total*2+[2]Prices!own');
  const again = savedAndOpened(workbook);
  again.dependencyFormulas.unlockRecal(true);
  expect(shown(again)[6]).toBe('A3 66 =[2]!total*2+[2]Prices!own');
});

test('the formulas of another workbook are worked out where its file has no results', () => {
  const { ws, workbook } = makeWorkbook();
  // While calculation is locked, B1 gets no result, so the written bytes hold its formula alone.
  // The 6 below can only come from readSource.
  workbook.dependencyFormulas.lockRecal();
  for (const [name, text] of [
    ['A1', '2'],
    ['B1', '=A1*3'],
  ] as const)
    ws.getRange2(name)!.setValue(text);
  const source = readSource(workbook, new BinaryFileWriter(workbook).Write())!;
  expect(dumpSheet(source.getWorksheet(0)!)).toEqual(['A1 2', 'B1 6 =A1*3']);
});

test('removed links leave the values of formulas that fill several cells', () => {
  const { workbook, history, type } = open();
  const ws = workbook.getWorksheet(0)!;
  // Fills A3:A5 with one formula, while the one typed in C3 spreads over C3:C5 by itself. The
  // known 1, 2 and 3 give 2, 4, 6 and 2, 3, 4.
  ws.getRange2('A3')!._foreach((cell) => cell.setFormula('[2]Prices!A1:A3*2', false, new Range(0, 2, 0, 4)));
  workbook.sortDependency();
  type('C3', '=[2]Prices!A1:A3+1');
  const before = ['A3 2', 'C3 2', 'A4 4', 'C4 3', 'A5 6', 'C5 4'];
  const values = (): string[] =>
    shown(workbook)
      .slice(6)
      .map((line) => line.replace(/ =.*/, ''));
  expect(values()).toEqual(before);
  history.Create_NewPoint();
  workbook.removeExternalReferences([workbook.externalReferences[1]!.getKweLink()]);
  // Compared without stripping formulas, so each cell of both blocks must now hold a plain value,
  // not just the first.
  expect(shown(workbook).slice(6)).toEqual(before);
  history.Undo();
  expect(values()).toEqual(before);
  expect(shown(workbook)[6]).toContain('=[2]Prices!A1:A3*2');
});

// The path keeps its last separator, so path and name joined give the address again. A bare file
// name has an empty path.
test.each([
  ['file:///C:\\a\\b.xlsx', 'file:///C:\\a\\', 'b.xlsx'],
  ['file:///C:/a/b.ods', 'file:///C:/a/', 'b.ods'],
  ['https://host/a/b.xlsx', 'https://host/a/', 'b.xlsx'],
  ['b.xlsx', '', 'b.xlsx'],
  ['file:///b.xlsx', 'file:///', 'b.xlsx'],
])('%s is a path and a name', (address, path, name) => {
  expect(splitAddress(address)).toEqual({ path, name });
});

// A drive path gets backslashes, a relative one keeps its slashes, and what already has a scheme
// is left alone. The second argument counts only when the first is empty, and then it loses its
// drive.
test.each([
  ['C:/a/b.xlsx', undefined, 'file:///C:\\a\\b.xlsx'],
  ['a/b.xlsx', undefined, 'file:///a/b.xlsx'],
  ['file:///C:\\b.xlsx', undefined, 'file:///C:\\b.xlsx'],
  ['https://host/b.xlsx', undefined, 'https://host/b.xlsx'],
  ['', 'C:\\a\\b.xlsx', '/a/b.xlsx'],
  ['', undefined, ''],
])('the path %s is kept as an address', (path, absolute, expected) => {
  expect(new ExternalReference()._checkAndCorrectPath(path, absolute)).toBe(expected);
});

test('only links get other numbers', () => {
  const text = `"[1]A!B1"&T1[1]&'it''s'!A1&[1]A!$B$1:C2&'[2]b c'!A1&[3]!name&[9]X!A1`;
  const numbers: Record<number, number | null> = { 1: null, 2: 1, 3: 2 };
  // A number that maps to null turns the whole reference into #REF!, with both ends of its range.
  // Number 1 is not above 3, so the fallback gives null again, while 9 stays 9. Quoted text and
  // the column in T1[1] only look like links.
  expect(renumberLinks(text, (number) => numbers[number] ?? (number > 3 ? number : null))).toBe(
    `"[1]A!B1"&T1[1]&'it''s'!A1&#REF!&'[1]b c'!A1&[2]!name&[9]X!A1`,
  );
  expect([linkText(1, 'Sheet'), linkText(1, 'My sheet'), linkText(1, '')]).toEqual([
    '[1]Sheet!',
    "'[1]My sheet'!",
    '[1]!',
  ]);
});

test.each([
  ['file:///C:/a/b.xlsx', 'C:/a/b.xlsx'],
  ['data/b.xlsx', 'C:\\docs\\data\\b.xlsx'],
  ['/data/b.xlsx', 'C:\\data\\b.xlsx'],
  ['https://example.org/b.xlsx', 'https://example.org/b.xlsx'],
])('beside a file of this computer, %s is %s', (link, path) => {
  // Outside the desktop program nothing is known of the folder, so the link comes back unchanged.
  expect(completePathForLocalLinks(link)).toBe(link);
  vi.stubGlobal('KweDesktopEditor', { IsLocalFile: () => true, LocalFileGetSourcePath: () => 'C:\\docs\\own.xlsx' });
  // A relative link is joined to the folder of the open file, and one with a leading slash starts
  // at the root of its drive.
  expect(completePathForLocalLinks(link)).toBe(path);
  // Without this the next row would find the stub in place, and its first check expects none.
  vi.unstubAllGlobals();
});
