/*
 * Checks formulas from end to end: texts are typed or set into small workbooks, or come with a
 * file, and the tests compare the values, formula texts or saved names that come out. One engine
 * is started before the first test and taken away after the last, and workbooks in between rely on
 * it. Tests that take changes back open a point in the history first, so that one undo covers one
 * step. The culture is shared state too: whoever changes it has to return to 1033, or later tests
 * read numbers differently.
 */
import { afterAll, afterEach, beforeAll, describe, expect, test } from 'vitest';
import '../../common/index.ts';
import '../index.ts';
import { c_oKweCustomAutoFilter } from '../../common/base/codes/binary/spreadsheetFilters.ts';
import { c_oKweError } from '../../common/base/codes/editorNotices.ts';
import { setHistory } from '../../common/base/globals.ts';
import { kwe_CHandlersList } from '../../common/base/kwe_CHandlersList.ts';
import { CellValueType } from '../../common/numbers/constants.ts';
import { setCurrentCultureInfo } from '../../common/numbers/culture.ts';
import { kwe_spreadsheet_api } from '../api/kwe_spreadsheet_api.ts';
import { Range } from '../base/Range.ts';
import { SpreadsheetHistory } from '../history/SpreadsheetHistory.ts';
import { formulaEngine, setFormulaEngine } from '../sheet/cells/formulaServices.ts';
import { linkOfCell } from '../sheet/links/linkOfCell.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { AutoFilter } from '../tables/AutoFilter.ts';
import { CustomFilter, CustomFilters } from '../tables/columnFilters.ts';
import { filterColumn, filtersOf, setFilter } from '../tables/filterRows.ts';
import { addTable } from '../tables/tableCommands.ts';
import { openXlsx, savedPart } from '../testing/files.ts';
import { dumpSheet, makeWorkbook } from '../testing/workbooks.ts';
import { c_oKweCalcMode } from '../workbook/CCalcPr.ts';
import { startCalculation } from './Calculation.ts';
import { readFormula, showFormula } from './typedFormula.ts';

const { FrmlOperandExpected, FrmlParenthesesCorrectCount, FrmlWrongCountArgument, FrmlMaxLength, ErrorInFormula } =
  c_oKweError.ID;

// The engine is shared by the whole module, so it has to be there before a test makes a workbook
// with formulas.
beforeAll(startCalculation);
afterAll(() => setFormulaEngine(null));

/**
 * Reads a value through the callback that visits the cells of a range. Where a range has several
 * cells, the last one visited wins, so callers name a single cell. The number format is left out,
 * so that expected values don't depend on how a cell is formatted.
 */
const shown = (ws: Worksheet, name: string): string => {
  let value = '';
  ws.getRange2(name)!._foreach((cell) => {
    value = cell.getValueWithoutFormat();
  });
  return value;
};
/**
 * Enters text as a person does: "=" at the start makes a formula, and "5" becomes a number. Tests
 * that need a formula as files store it call setFormula instead, with a text that has no "=".
 */
const type = (ws: Worksheet, name: string, text: string): void =>
  ws.getRange2(name)!._foreach((cell) => cell.setValue(text));
/**
 * The numbers are chosen so that sums tell which cells were read: A adds up to 6 and C to 60. B1
 * and B2 both begin with "ab", so a pattern such as "ab*" meets two rows but not the third.
 */
const data = { A1: '1', A2: '2', A3: '3', B1: 'ab', B2: 'abc', B3: 'x', C1: '10', C2: '20', C3: '30' };

// Several results can be traced by hand. SUM(C:A)-SUM(3:2) turns both ranges round: 66 for the
// columns less 55 for rows 2 and 3 is 11. In -2^2 the sign binds before the power, hence 4.
// "1,000"+"12:00"+"$5" is 1000 plus half a day plus 5. Formulas that ask for huge results, such as
// REDUCE with 40 doublings, have to end in an error instead of filling the memory.
test.each([
  ['1+2*3^2-4%', '18.96'],
  ['-2^2', '4'],
  ['"a"&1&TRUE', 'a1TRUE'],
  ['A1:A3*2', '2'],
  ['1/0', '#DIV/0!'],
  ['IFERROR(1/0,"none")', 'none'],
  ['SUM(A1:A3,"4",TRUE)', '11'],
  ['SUM(C:A)-SUM(3:2)', '11'],
  ['SUMPRODUCT((A1:A3>1)*C1:C3)', '50'],
  ['SUMIF(B1:B3,"ab*",A1:A3)', '3'],
  ['COUNTIFS(A1:A3,">=2",C1:C3,"<30")', '1'],
  ['VLOOKUP("ABC",B1:C3,2,FALSE)', '20'],
  ['INDEX(C1:C3,MATCH(2.5,A1:A3))', '20'],
  // Lists without an order: halving them stops at the value itself.
  ['VLOOKUP("Nuts",{"Screws",1;"Nails",2;"Bolts",3;"Nuts",4;"Washers",5;"Hooks",6;"Anchors",7},2)', '4'],
  ['MATCH(5,{9,1,5,5,3,7,6})&MATCH(5,{1,9,5,5,3,7,6},-1)', '44'],
  ['MATCH(2,{1,2,2,2,3})&MATCH(2,{3,2,2,1},-1)&MATCH(2.5,{1,2,2,2,3})', '434'],
  [`SUM(${'A1:INDEX('.repeat(40)}A3${',1)'.repeat(40)})`, '1'],
  ['SUM(OFFSET(A1,1,0,2,1))', '5'],
  ['SUM(A1:OFFSET(A1,-1,0))', '#REF!'],
  ['SUM(A1:IF(TRUE,"A3"))', '#VALUE!'],
  ['ROUND(2.675,2)', '2.68'],
  ['TEXT(DATE(2024,2,30),"yyyy-mm-dd")', '2024-03-01'],
  ['DATEDIF(DATE(2020,1,31),DATE(2024,1,30),"y")', '3'],
  ['SUBSTITUTE("a-b-c","-","+",2)', 'a-b+c'],
  ['ROUND(PMT(0.05/12,360,200000),2)', '-1073.64'],
  ['0.1+0.2-0.3', '0'],
  ['0.1+0.2=0.3', 'TRUE'],
  ['"1,000"+"12:00"+"$5"', '1005.5'],
  ['""+1', '#VALUE!'],
  ['NOSUCHTHING(1)', '#NAME?'],
  ['SUM((A1:A2,C1),A3)', '16'],
  ["SUM('Sheet1:Sheet1'!A1:A3)", '6'],
  ['LEN(REPT("ab",20000))', '#VALUE!'],
  ['SUBSTITUTE(REPT("a",30000),"a",REPT("b",30000))', '#VALUE!'],
  ['SUMPRODUCT(ROW(1:1048576)*COLUMN(A:XFD))', '#NUM!'],
  ['ROWS(REDUCE(1,SEQUENCE(40),LAMBDA(a,b,VSTACK(a,a))))', '#NUM!'],
  ['MUNIT(100000)', '#NUM!'],
  ['FACT(1E300)', '#NUM!'],
  ['COMBIN(1E300,1E299)', '#NUM!'],
  ['COMBIN(1000,2)', '499500'],
  ['MULTINOMIAL(2,3,4)', '1260'],
  ['CUMIPMT(0.1,1E12,100,1,1E12,0)', '#NUM!'],
  ['FVSCHEDULE(1E300,{1E300})', '#NUM!'],
  ['MIRR({-5,-3},0.1,0.1)', '-1'],
  ['MIRR({5,3},0.1,0.1)', '#DIV/0!'],
  ['MAXIFS(A5:A6,B5:B6,"")', '0'],
  ['WORKDAY(45000,1E12)', '#NUM!'],
  ['WORKDAY(45003,5)', '45009'],
  ['WORKDAY(45000,-10,44999)', '44985'],
  ['WORKDAY(45000,2000)', '47800'],
  ['NETWORKDAYS(45000,45030,45001)', '22'],
  ['NETWORKDAYS.INTL(1,2958465,"0000000")', '2958465'],
  ['COUNTIF(B1:B3,"*a*b*")', '2'],
  ['COUNTIF(#REF!,"a")+SUMIFS(A1:A3,#REF!,1)', '#REF!'],
  ['IFNA(VLOOKUP(1,#REF!,2,0),0)', '#REF!'],
  ['IFNA(XMATCH(1,#REF!),0)', '#REF!'],
  ['ROWS(#REF!)', '#REF!'],
  ['SUM(A1:A3 #REF!)', '#REF!'],
  ['SUM(A1:INDEX(A:A,3) A2:C2)', '2'],
  ['SEARCH("b?a*c","xxabcabc")', '4'],
  ['SEARCH("*a*a*a*a*a*a*a*a*b",REPT("a",32767))', '#VALUE!'],
])('=%s is %s', (formula, expected) => {
  // E5 lies outside columns A to C and rows 1 to 3. Otherwise SUM(C:A) or SUM(3:2) would read the
  // cell of the formula itself and make a circle.
  const { ws } = makeWorkbook(data);
  type(ws, 'E5', `=${formula}`);
  expect(shown(ws, 'E5')).toBe(expected);
});

test('subtotals leave out what a filter hides until it shows that, and what a person hid where the code says so', () => {
  const { ws } = makeWorkbook({ A1: 'Sum', A2: '1', A3: '2', A4: '4', A5: '8' });
  setFilter(ws, null, Object.assign(new AutoFilter(), { Ref: new Range(0, 0, 0, 4) }));
  for (const [name, code] of Object.entries({ C1: 9, D1: 109 })) type(ws, name, `=SUBTOTAL(${code},A2:A5)`);
  const totals = (): string[] => ['C1', 'D1'].map((name) => shown(ws, name));
  // Rows count from 0 here, so this hides row 3 with the value 2. Code 9 still counts it and gives
  // 15, while 109 leaves it out and gives 13.
  ws.setRowHidden(true, 2, 2);
  expect(totals()).toEqual(['15', '13']);
  const belowEight = Object.assign(new CustomFilters(), {
    CustomFilters: [CustomFilter.of(c_oKweCustomAutoFilter.isLessThan, '8')],
  });
  // Applying the filter decides anew about the rows within it. Row 5 with 8 goes, and row 3,
  // hidden by hand before, comes back because 2 is below 8. Both codes therefore give 1+2+4=7; had
  // row 3 stayed hidden, 109 would give 5.
  filterColumn(ws, filtersOf(ws)[0]!, 0, belowEight);
  expect(totals()).toEqual(['7', '7']);
  // Rows stay as they are until the filter is applied again.
  type(ws, 'A5', '5');
  type(ws, 'A2', '10');
  // The 5 in A5 would pass the filter now, but its row is still hidden, so it doesn't count:
  // 10+2+4=16.
  expect(totals()).toEqual(['16', '16']);
  ws.setRowHidden(true, 2, 2);
  // While the filter is in force, code 9 leaves out the row hidden by hand as well: 10+4=14 for
  // both. Without the filter the same step changed only the result of 109.
  expect(totals()).toEqual(['14', '14']);
});

test('a change reaches what uses the cell, in the right order, and is taken back with it', () => {
  // D1 needs D2, which stands below it, and D3 needs D1. Working from top to bottom would give D1
  // an old value of D2, so the expected 7, 6 and 70 depend on following the references.
  const { ws, history } = makeWorkbook({ ...data, D1: '=D2+1', D2: '=SUM(A1:A3)', D3: '=D1*10' });
  expect(['D1', 'D2', 'D3'].map((name) => shown(ws, name))).toEqual(['7', '6', '70']);
  history.Create_NewPoint();
  type(ws, 'A1', '5');
  expect(['D1', 'D2', 'D3'].map((name) => shown(ws, name))).toEqual(['11', '10', '110']);
  history.Undo();
  expect(['D1', 'D2', 'D3'].map((name) => shown(ws, name))).toEqual(['7', '6', '70']);
  // Cells that use each other come to an end.
  type(ws, 'A1', '=D1');
  // A1 now needs D1, D1 needs D2, and D2 sums A1:A3. The test pins no number for this circle: it
  // asks that the calculation ends and leaves something in the cell.
  expect(shown(ws, 'A1')).not.toBe('');
});

// Both cells are empty at first, but A9 lies in a row without data and D2 in one that has some.
// The undo takes the new cell away again, and the second entry still has to reach the range that
// F1 reads: 66 from the data plus 100 is 166.
test.each(['A9', 'D2'])('what is typed into %s again after an undo counts', (name) => {
  const { ws, history } = makeWorkbook({ ...data, F1: '=SUM(A1:D20)' });
  for (let time = 0; time < 2; time++) {
    history.Create_NewPoint();
    type(ws, name, '100');
    expect(shown(ws, 'F1')).toBe('166');
    if (time === 0) history.Undo();
  }
});

test('a formula can be a link, whose place goes by the new name of its sheet', () => {
  const { ws, workbook } = makeWorkbook({ A1: 'a.example', B1: '=A1' });
  type(ws, 'A2', '=IF(A1="","",HYPERLINK("https://"&A1,"there"))');
  type(ws, 'A3', `=HYPERLINK("#'Sheet2'!B5")`);
  const other = workbook.createWorksheet();
  // The new name has double quotes on purpose. The place stands inside a text of the formula,
  // where such a quote has to be doubled, yet the link must come out with single ones.
  other.setName('Year "1"');
  const linkAt = (row: number): string | null | undefined => linkOfCell(ws, row, 0)?.Hyperlink;
  expect([linkAt(0), linkAt(1), linkAt(2)]).toEqual([undefined, 'https://a.example', `#'Year "1"'!B5`]);
  expect(shown(ws, 'A2')).toBe('there');
  type(ws, 'A1', '');
  expect(linkAt(1)).toBeUndefined();
});

test('many cells are emptied at once as each would be', () => {
  const cells = { A1: '1', A2: 'x', B1: '=A1+1', B2: '=SEQUENCE(2)', C1: '=SUM(A1:B3)' };
  // The same steps run twice on equal workbooks, once with cleanText and once with emptyBlock, and
  // the results are compared at the end. Within each run, undo and redo have to reproduce the
  // dumps taken before and after.
  const states = [false, true].map((isBlock) => {
    const { ws, history } = makeWorkbook(cells);
    // Formatted cells may stay behind without content, so the comparison covers cells that
    // emptying can't simply forget. B2 also fills B3, and the block takes in both of them.
    ws.getRange2('A1:A3')!.setBold(true);
    const before = dumpSheet(ws);
    const block = ws.getRange2('A1:B3')!;
    history.Create_NewPoint();
    if (isBlock) ws.emptyBlock(block.bbox);
    else block.cleanText();
    ws.workbook.dependencyFormulas.calcTree();
    const after = dumpSheet(ws);
    history.Undo();
    expect(dumpSheet(ws)).toEqual(before);
    history.Redo();
    expect(dumpSheet(ws)).toEqual(after);
    // Lines with nothing but a cell name are dropped. The two ways may differ in which empty cells
    // they leave behind, and that is no difference for whoever reads the sheet.
    return after.filter((line) => !/^[A-Z]+\d+ $/.test(line));
  });
  expect(states[1]).toEqual(states[0]);
  expect(states[1]).toContain('C1 0 =SUM(A1:B3)');
});

test('formulas follow rows that are inserted and removed, and sheets that are renamed', () => {
  const { ws, workbook, history } = makeWorkbook({ ...data, D1: '=SUM($A$1:A3)+A2', D2: '=C3' });
  const formulas = (): string[] =>
    ['D1', 'D2', 'D3'].map((name) => {
      let text = '';
      ws.getRange2(name)!._foreach((cell) => {
        text = cell.getFormula();
      });
      return text;
    });
  history.Create_NewPoint();
  ws.insertRowsBefore(1, 1);
  // The new row comes before row 2. D1 stays where it is, but its range grows to A4 and A2 becomes
  // A3; the formula of D2 moves to D3 and now reads C4. The sum is still 6+2=8, as the added row
  // is empty.
  expect([formulas(), shown(ws, 'D1')]).toEqual([['SUM($A$1:A4)+A3', '', 'C4'], '8']);
  history.Undo();
  expect([formulas(), shown(ws, 'D1')]).toEqual([['SUM($A$1:A3)+A2', 'C3', ''], '8']);

  const other = workbook.createWorksheet();
  type(other, 'A1', `=${ws.getName()}!A3`);
  ws.setName('My data');
  other.getRange2('A1')!._foreach((cell) => expect(cell.getFormula()).toBe("'My data'!A3"));
  // The text of the formula is not enough: a change on the renamed sheet must still find its
  // reader on the other one.
  type(ws, 'A3', '8');
  expect(shown(other, 'A1')).toBe('8');
});

test('of formulas whose cells move, only those are worked out that read others than before, or ask where cells are', () => {
  const formulas = { D1: '=A1+1', D3: '=A3+C3', E1: '=SUM(A1:A3)', E3: '=D3*2', F3: '=ROW()', F1: '=SUM(C1:C1)' };
  const { ws, workbook, history } = makeWorkbook({ ...data, ...formulas });
  const other = workbook.createWorksheet();
  type(other, 'A1', `=SUM(${ws.getName()}!C3:C4)`);
  // Puts -1 into the formula cells, takes the step, and lists those that still have -1, which were
  // thus not worked out. This holds because no formula here gives -1 by itself. The list is
  // sorted, so expected lists have to be in the order of their texts.
  const notWorkedOut = (step: () => unknown): string[] => {
    for (const sheet of workbook.aWorksheets)
      sheet.forEachFormula((_formula, cell) => {
        cell.setTypeInternal(CellValueType.Number);
        cell.setValueNumberInternal(-1);
      });
    history.Create_NewPoint();
    step();
    const found: string[] = [];
    for (const sheet of workbook.aWorksheets)
      sheet.forEachFormula((_formula, cell) => void (cell.getNumberValue() === -1 && found.push(cell.getFormula())));
    return found.sort();
  };
  // Two formulas are missing here because they have to be worked out: SUM(A1:A3) now takes in an
  // inserted cell, and ROW() has moved to another row. D3, E3 and the sum on the other sheet have
  // new texts but read the same cells as before.
  const below = ['A1+1', 'A4+C4', 'D4*2', 'SUM(C1:C1)', 'SUM(Sheet1!C4:C5)'];
  expect(notWorkedOut(() => ws.insertRowsBefore(1, 1))).toEqual(below);
  // A range may have ended beside removed cells.
  expect(notWorkedOut(() => history.Undo())).toEqual(['A3+C3', 'D3*2', 'SUM(Sheet1!C3:C4)']);
  expect(notWorkedOut(() => history.Redo())).toEqual(below);
});

test.each([
  ['@Sheet1!A1:A9', '3'],
  ['INDEX(Sheet1!A1:A9,0)', '3'],
  ['TEXTSPLIT(Sheet1!A1:A9,"-")', '3'],
  ['COUNTBLANK(B3:B1048576)', '1048573'],
])(
  'of several cells on another sheet, a formula takes the one beside its new row; columns end with the sheet: %s',
  (text, after) => {
    const { ws, workbook, history } = makeWorkbook({ A1: '1', A2: '2', A3: '3' });
    const other = workbook.createWorksheet();
    // Set without "=" and as a formula of one cell, it takes one value out of the list. In A2 that
    // is the 2 of Sheet1!A2. Once a row is put above it, the formula stands in A3 and takes 3,
    // though its reference has not changed.
    other._getCell(1, 0, (cell) => cell.setFormula(text));
    workbook.dependencyFormulas.calcTree();
    const before = shown(other, 'A2');
    history.Create_NewPoint();
    other.insertRowsBefore(0, 1);
    // COUNTBLANK reads its own sheet, so its range moves to B4 but can't go beyond the last row:
    // 1048576-4+1 is 1048573, one less than before.
    expect(shown(other, 'A3')).toBe(after);
    history.Undo();
    expect([shown(other, 'A2'), shown(ws, 'A2')]).toEqual([before, '2']);
  },
);

test('cells may go up to one whose sheet is named again, whatever becomes of that', () => {
  const { ws, workbook } = makeWorkbook({ A1: '1', A2: '2' });
  const other = workbook.createWorksheet();
  type(other, 'A1', '=SUM(Sheet1!A1:Sheet1!A2)');
  const formula = (): string => other.getRange2('A1')!.ofFirstCell((cell) => `${cell.getFormula()} ${cell.getValue()}`);
  ws.setName('My data');
  expect(formula()).toBe("SUM('My data'!A1:'My data'!A2) 3");
  ws.setName('Jan');
  workbook.removeWorksheet(ws.getIndex());
  // Both ends carry the sheet name, so both have to be renamed, and both have to be lost when the
  // sheet goes.
  expect(formula()).toBe('SUM(#REF!:#REF!) #REF!');
});

test('sheets from one to another end with their neighbours when an end goes, and what is left of a table is no cell', () => {
  const { ws, workbook, history } = makeWorkbook({ A1: '1' });
  const others = [10, 100, 1000].map((number) => {
    const other = workbook.createWorksheet();
    type(other, 'A1', String(number));
    return other;
  });
  const [, third, last] = others as [Worksheet, Worksheet, Worksheet];
  // The table covers C1:D3 of Sheet3 with its heads in the first row, so the 5 typed into D2 is
  // the one number in Column2.
  const { DisplayName } = addTable(third, new Range(2, 0, 3, 2), true, '');
  type(third, 'D2', '5');
  type(last, 'B1', '=SUM(Sheet1:Sheet3!A1)');
  type(last, 'B2', `=SUM(${DisplayName}[Column2])`);
  const formulas = (): string[] =>
    ['B1', 'B2'].map((name) => {
      let text = '';
      last.getRange2(name)!._foreach((cell) => {
        text = `${cell.getFormula()} ${cell.getValue()}`;
      });
      return text;
    });
  const before = formulas();
  expect(before).toEqual(['SUM(Sheet1:Sheet3!A1) 111', `SUM(${DisplayName}[Column2]) 5`]);
  // The changes are independent, as each is undone before the next. Moving Sheet1 to the end or
  // removing it makes Sheet2 the new start: 10+100=110. Without Sheet3 the range ends at Sheet2,
  // 1+10=11, and the table is gone. Removing column D takes only the table column, so the first
  // sum stays 111.
  const changes: [change: () => void, first: string, second: string | undefined][] = [
    [() => workbook.replaceWorksheet(0, 3), "SUM('Sheet2:Sheet3'!A1) 110", before[1]],
    [() => void workbook.removeWorksheet(ws.getIndex()), "SUM('Sheet2:Sheet3'!A1) 110", before[1]],
    [() => void workbook.removeWorksheet(2), "SUM('Sheet1:Sheet2'!A1) 11", 'SUM(#REF!) #REF!'],
    [() => third.removeCols(3, 3), before[0]!, 'SUM(#REF!) #REF!'],
  ];
  for (const [change, ...expected] of changes) {
    history.Create_NewPoint();
    change();
    expect(formulas()).toEqual(expected);
    history.Undo();
    expect(formulas()).toEqual(before);
  }
  type(third, 'G1', '=SUM(Sheet1:Sheet3!A1)+Sheet3!A1');
  const copy = workbook.copyWorksheet(2)!;
  // A range of sheets keeps its ends in the copy, while a reference to the copied sheet itself
  // goes over to the copy.
  copy.getRange2('G1')!._foreach((cell) => expect(cell.getFormula()).toBe("SUM(Sheet1:Sheet3!A1)+'Sheet3 (1)'!A1"));
});

test.each([
  ['MAX(INDEX((Data!A1:A3&gt;1)*Data!C1:C3,0))', '30'],
  ['INDEX(Data!C1:C3,Data!A1:A3+1)', '30'],
  ['LOOKUP(2,1/(Data!A1:A3&gt;2),Data!C1:C3)', '30'],
  ['AGGREGATE(14,6,Data!C1:C3/(Data!A1:A3&gt;2),1)', '30'],
  ['MODE((Data!A1:A3&gt;0)*5)', '5'],
  ['SUM(FREQUENCY(Data!A1:A3*2,5))', '3'],
  ['SLOPE(Data!C1:C3*2,Data!A1:A3)', '20'],
  ['SUMX2MY2(Data!A1:A3*2,Data!A1:A3)', '42'],
  ['SUM(MMULT(Data!A1:A3*2,{1}))', '12'],
  ['ROUND(INDEX(LINEST(Data!C1:C3*2,Data!A1:A3),1),9)', '20'],
  ['Data!A1:C3*2', '10'],
  ['Data!A1:C1*2', '4'],
])('a formula of one cell, as older files have it, takes the values beside it: =%s', (formula, expected) => {
  // Cells carry no names, so their place follows from their order in the row.
  const row = (r: number, values: readonly number[]): string =>
    `<row r="${r}">${values.map((value) => `<c><v>${value}</v></c>`).join('')}</row>`;
  const workbook = openXlsx({
    sheet: [row(1, [1, 2, 10]), row(2, [2, 5, 20]), row(3, [3, 8, 30])].join(''),
    otherSheets: '<sheet name="Other" sheetId="8" r:id="other"/>',
    workbookLinks: [['other', 'worksheet', 'worksheets/sheet2.xml']],
    parts: {
      'xl/worksheets/sheet2.xml': `<worksheet><sheetData><row r="2"><c r="B2"><f>${formula}</f></c></row></sheetData></worksheet>`,
    },
  });
  // The formula stands in B2 without being marked as an array, so position counts. Data!A1:C3*2
  // meets row 2 and column B at 5 and gives 10; Data!A1:C1*2 has one row, so the column decides:
  // 2*2=4. INDEX(Data!C1:C3,Data!A1:A3+1) takes 2+1 and reads the third cell, 30.
  expect(shown(workbook.getWorksheet(1)!, 'B2')).toBe(expected);
});

test('names stay with their sheets and cells, whatever moves, goes and comes back', () => {
  const sheets = ['<definedName name="_xlnm.Print_Area" localSheetId="0">Data!$A$1:$C$9</definedName>'];
  const workbook = openXlsx({
    sheet: '<row r="1"><c r="A1"><v>4</v></c></row><row r="3"><c r="A3"><f>rate*2</f><v>8</v></c></row>',
    workbook: `<definedNames>${sheets.join('')}<definedName name="rate" shortcutKey="r">Data!$A$1</definedName></definedNames>`,
  });
  const history = new SpreadsheetHistory(workbook);
  setHistory(history);
  // Compares names as they would be written to a file, so that sheet numbers and attributes such
  // as shortcutKey count too, not just what the names mean in memory.
  const saved = (): string =>
    /<definedNames.*<\/definedNames>/s
      .exec(savedPart(workbook, 'xl/workbook.xml'))![0]
      .replace(/<\/?definedNames[^>]*>/g, '');
  const before = saved();
  expect(before).toContain('shortcutKey="r"');
  const step = (change: () => void): string => {
    history.Create_NewPoint();
    change();
    return saved();
  };
  // Here data is a sheet and hides the cell values of the same name above. The steps build on each
  // other: the new sheet makes this one number 1, which is why removing sheet 1 later takes away
  // Data and its print area, while rate stays behind with #REF!.
  const data = workbook.getWorksheet(0)!;
  expect(step(() => void workbook.createWorksheet(0))).toContain('localSheetId="1">Data!$A$1:$C$9<');
  expect(step(() => data.removeRows(0, 0))).toContain(
    '$C$8</definedName><definedName name="rate" shortcutKey="r">Data!#REF!<',
  );
  expect(step(() => void workbook.removeWorksheet(1))).toBe(
    '<definedName name="rate" shortcutKey="r">#REF!</definedName>',
  );
  for (let steps = 3; steps > 0; steps--) history.Undo();
  expect(saved()).toBe(before);
  expect(shown(data, 'A3')).toBe('8');
});

test('a formula follows what a name of another sheet stands for there', () => {
  const { workbook, ws } = makeWorkbook();
  const prices = workbook.createWorksheet(null, 'Prices');
  type(prices, 'A1', '1');
  type(prices, 'A2', '2');
  // The third argument ties the name to the sheet at index 1, Prices. A formula elsewhere
  // therefore has to write Prices!all, and still has to notice when A1 there changes: 5+2=7.
  workbook.dependencyFormulas.addDefNameOpen('all', 'Prices!$A$1:$A$2', 1, null, 0);
  type(ws, 'B1', '=SUM(Prices!all)');
  type(prices, 'A1', '5');
  expect(shown(ws, 'B1')).toBe('7');
  expect(formulaEngine.isDynamic!('Prices!all', ws)).toBe(true);
});

test('the value of a part of a formula is told with all its digits, as people write them', () => {
  const { ws } = makeWorkbook();
  const api = kwe_spreadsheet_api.prototype;
  const place = { sheet: ws, cell: new Range(3, 3, 3, 3) };
  api.kwe_setLocale('de');
  const told = ['1/8000', '12345,678', '0,1+0,2', '1=1', '"a"'].map((text) => api.kwe_workOut(text, place));
  // The culture goes back before the comparison, so that a failure here can't leave German
  // separators to the tests that follow.
  setCurrentCultureInfo(1033);
  expect(told).toEqual(['0,000125', '12345,678', '0,3', 'TRUE', '"a"']);
});

test.each([
  ['SUM(A1:A3)', false],
  ['SUM(MMULT(A1:B2,A1:B2))', false],
  ['SUM(ROW(A1:A3))', true],
  ['SUMPRODUCT(A1:A3,TRANSPOSE(B1:D1))', true],
])('other programs hear whether %s works on many values at once: %s', (formula, expected) => {
  expect(formulaEngine.isDynamic!(formula, makeWorkbook().ws)).toBe(expected);
});

test('a name that stands for cells of a sheet stands for those of a copy there', () => {
  const { workbook, ws } = makeWorkbook();
  workbook.dependencyFormulas.addDefNameOpen('start', 'Sheet1!$A$1', null, null, 0);
  type(ws, 'A1', '1');
  type(ws, 'B1', '=start*2');
  // The name points to Sheet1, yet in the copy it has to mean the cell of the copy: 5*2=10 there,
  // while the first sheet still shows 2.
  const copy = workbook.copyWorksheet(0)!;
  type(copy, 'A1', '5');
  expect([ws, copy].map((sheet) => shown(sheet, 'B1'))).toEqual(['2', '10']);
});

test.each([
  ['', 'A1 3 =1+2|B1 4 =A1+1|C1 7 =1+1|D1 5 =EUROCONVERT(1)|E1 6 =twice*1|F1 ab ="a"&"b"'],
  ['<calcPr fullCalcOnLoad="1"/>', 'A1 3 =1+2|B1 4 =A1+1|C1 2 =1+1|D1 5 =EUROCONVERT(1)|E1 6 =twice*1|F1 ab ="a"&"b"'],
  ['<calcPr forceFullCalc="1"/>', 'A1 3 =1+2|B1 4 =A1+1|C1 2 =1+1|D1 5 =EUROCONVERT(1)|E1 6 =twice*1|F1 ab ="a"&"b"'],
])('opening works out what has no value, and all where the file asks for it: %s', (workbook, expected) => {
  const cell = (name: string, formula: string, value = ''): string => `<c r="${name}"><f>${formula}</f>${value}</c>`;
  // Values that differ from their formulas show what was worked out. B1 comes with 9 but becomes
  // 4, since A1 had no value and B1 reads it. C1 keeps 7 unless the file asks for everything, when
  // it becomes 2. D1 keeps 5 in all three cases, as EUROCONVERT is not worked out.
  const cells = [
    cell('A1', '1+2'),
    cell('B1', 'A1+1', '<v>9</v>'),
    cell('C1', '1+1', '<v>7</v>'),
    cell('D1', 'EUROCONVERT(1)', '<v>5</v>'),
    cell('E1', 'twice*1'),
    cell('F1', '"a"&"b"').replace('r=', 't="str" r='),
  ];
  const sheet = `<row r="1">${cells.join('')}</row>`;
  const names = '<definedNames><definedName name="twice">Data!$A$1*2</definedName></definedNames>';
  expect(dumpSheet(openXlsx({ sheet, workbook: names + workbook }).getWorksheet(0)!).join('|')).toBe(expected);
});

describe('typed formulas', () => {
  afterEach(() => void setCurrentCultureInfo(1033));

  test.each([
    ['SUM(A1', 'SUM(A1)'],
    ['((1+2', '((1+2))'],
    ['2(3)', '2*(3)'],
    ['sum (A1:A3 A2:C2)', 'SUM(A1:A3 A2:C2)'],
    ['concat("concat(",Filter(A:A,1))', '_xlfn.CONCAT("concat(",_xlfn._xlws.FILTER(A:A,1))'],
    ['sum(b2:$c$4,a:b,a1#,"a1")+tax_1+my(a1)*true', 'SUM(B2:$C$4,A:B,_xlfn.ANCHORARRAY(A1),"a1")+tax_1+my(A1)*TRUE'],
    ['LET(x,2,x*A1)', '_xlfn.LET(_xlpm.x,2,_xlpm.x*A1)'],
    ['LAMBDA(x,[y],x+y)(1)', '_xlfn.LAMBDA(_xlpm.x,_xlop.y,_xlpm.x+_xlpm.y)(1)'],
    ['SUM(BYROW(A1:B2,sum))', 'SUM(_xlfn.BYROW(A1:B2,_xleta.SUM))'],
    ['LET(max,1,MAX(max,2))', '_xlfn.LET(_xlpm.max,1,MAX(_xlpm.max,2))'],
    ['SUM(A1#)+@B1:B3', 'SUM(_xlfn.ANCHORARRAY(A1))+_xlfn.SINGLE(B1:B3)'],
    ["[1]Sheet1!$A$1+'[Other book.xlsx]My sheet'!A1", "[1]Sheet1!$A$1+'[Other book.xlsx]My sheet'!A1"],
    ['SUM(Jan:Dec!A1,(A1,B2),Table1[[#This Row],[a b]],A1:INDEX(A:A,3))', null],
    ['{1,2;"a",TRUE}', null],
    ['#REF!A1+-5%', null],
    ['T[@Qty]*T[@[a b]]', 'T[[#This Row],[Qty]]*T[[#This Row],[a b]]'],
    ['SUM(T[@[Qty]:[a b]],T[@])', 'SUM(T[[#This Row],[Qty]:[a b]],T[#This Row])'],
    ['SUM(T[b [m]])*T[@b [m]]', "SUM(T[b '[m']])*T[[#This Row],[b '[m']]]"],
    ["T[@[b [m]]]+SUM(T[[b '[m']]:[h]])", "T[[#This Row],[b '[m']]]+SUM(T[[b '[m']]:[h]])"],
    ['ＳＵＭ（Ｂ３：B4，２）＋１．５', 'SUM(B3:B4,2)+1.5'],
    ['IF(B3＞0，"是，否"，“（否）”)', 'IF(B3>0,"是，否","（否）")'],
    ['SUMPRODUCT(—(B3>0))–B4×2÷"2×3"', 'SUMPRODUCT(--(B3>0))-B4*2/"2×3"'],
    ['IF(‚Mein Blatt‘!B3="x",„1–2“,“a„b”)', `IF('Mein Blatt'!B3="x","1–2","a„b")`],
    ['表１[金額（円）]＊売上２＋ＡＢＣ！Ａ１', '表１[金額（円）]*売上２+ＡＢＣ!A1'],
    ['IF(B٣>٢٫٥،٥٠٪؛"٢،٥")+فصل٢!A١', 'IF(B3>2.5,50%,"٢،٥")+فصل٢!A1'],
    ['A1+', FrmlOperandExpected],
    ['SUM(,*)', FrmlOperandExpected],
    ['(1+2))', FrmlParenthesesCorrectCount],
    ['{1,2', FrmlParenthesesCorrectCount],
    ['1 2', ErrorInFormula],
    ['SUM({1,2;3})', ErrorInFormula],
    ['"a', FrmlOperandExpected],
    ['VLOOKUP(1)', FrmlWrongCountArgument],
  ])('=%s is stored as %s', (typed, expected) => {
    const read = readFormula(typed);
    // In the table, null means that the typed text is stored unchanged, and a number is the code
    // of the error that the reader gives instead of a text.
    expect(read).toBe(expected ?? typed);
    if (typeof read === 'number') return;
    // What people see need not be what they typed, but reading it again has to give the same
    // stored text, without the prefixes ever showing. Otherwise opening a formula for editing and
    // confirming it would change it.
    expect(readFormula(showFormula(read))).toBe(read);
    expect(showFormula(read)).not.toContain('_xl');
  });

  test('within a table its columns need not name it', () => {
    expect(readFormula('[@Qty]*[@[a b]]+SUM([Qty],T[Qty],U[[#All],[x]])&"[Qty]"', 'T')).toBe(
      'T[[#This Row],[Qty]]*T[[#This Row],[a b]]+SUM(T[Qty],T[Qty],U[[#All],[x]])&"[Qty]"',
    );
    // Brackets before a sheet name stand for another book, not for a column, so they must not get
    // the name of the table.
    expect(readFormula("[1]Sheet1!A1+'[b.xlsx]My sheet'!A1", 'T')).toBe("[1]Sheet1!A1+'[b.xlsx]My sheet'!A1");
  });

  test('with the separators of the culture', () => {
    setCurrentCultureInfo(1031);
    const typed = 'SUM(1,5;A1;{1\\2;3,5\\4};"1,5;";T[[#All];[a b]])';
    const stored = 'SUM(1.5,A1,{1,2;3.5,4},"1,5;",T[[#All],[a b]])';
    expect(readFormula(typed)).toBe(stored);
    expect(showFormula(stored)).toBe(typed);
    // With these separators, 1.250 could mean 1250 or a mistyped 1.25. It is refused rather than
    // guessed, whereas 0.125 and digits within quotes go through.
    for (const thousands of ['1.250*2', 'SUM(A1;12.500,75)'])
      expect(readFormula(thousands)).toBe(c_oKweError.ID.FrmlThousands);
    expect(readFormula('A1*0.125&"1.250"')).toBe('A1*0.125&"1.250"');
    // This culture has a point in its numbers but still a semicolon between arguments. A comma is
    // then free to separate the columns of a list, so no backslash is needed.
    setCurrentCultureInfo(2055);
    expect(readFormula('SUM(1.5;A1;{1,2;3.5,4};"1,5;")')).toBe('SUM(1.5,A1,{1,2;3.5,4},"1,5;")');
  });

  test.each([
    ['A1&"x"', '1,5x'],
    ['"1,5"+1', '2,5'],
    ['"1.5.2020"-"1.4.2020"', '30'],
    ['COUNTIF(A1:A2;">"&A1)', '1'],
    ['COUNTIF(A1:A2;"250.0%")', '1'],
    ['TEXT(1234,5;"#.##0,00")', '1.234,50'],
    ['TEXT(1234,5;"#,##0.00")', '1.234,50'],
    ['TEXT(43952;"TT.MM.JJJJ")', '01.05.2020'],
    ['TEXT(43952;"gg/mm/aaaa")', '01.05.2020'],
    ['TEXT(A1;"Standard")', '1,5'],
    ['IMSUM("1+2i";A1)', '2.5+2i'],
    ['DOLLAR(-1234,5;1)', '-1.234,5 €'],
  ])('=%s is %s where a comma stands within numbers', (formula, expected) => {
    // The culture has to be set before the workbook is made, because "1,5" in A1 becomes a number
    // only where the comma is the decimal separator.
    setCurrentCultureInfo(1031);
    const { ws } = makeWorkbook({ A1: '1,5', A2: '2,5', B1: `=${formula}` });
    ws.getRange2('B1')!._foreach((cell) => expect(cell.getValue()).toBe(expected));
  });

  test.each([
    ['usual numbers', 0x411, 'TEXT(1.5,"G/標準個")', '1.5個'],
    ['hours beyond a day', 0x406, 'TEXT(2,5+1/48;"[t]:mm")', '60.30'],
  ])('formats name %s as people do', (_, culture, formula, expected) => {
    setCurrentCultureInfo(culture);
    const { ws } = makeWorkbook({ B1: `=${formula}` });
    expect(shown(ws, 'B1')).toBe(expected);
  });

  test('what is no formula stays a text', () => {
    const { ws } = makeWorkbook({ A1: '=1+' });
    expect(dumpSheet(ws)).toEqual(['A1 =1+']);
  });

  test('texts within them are as long as files can have them', () => {
    // 510 quotes within a text are 255 doubled ones, thus 255 characters, the longest text that a
    // formula can hold. Three more have to go into a second text joined by "&".
    const [long, short] = ['"'.repeat(510), 'x'.repeat(3)];
    expect(readFormula(`LEN("${long}")`)).toBe(`LEN("${long}")`);
    // The joined parts get brackets of their own, so that operators around them can't come
    // between. Lists in braces can't hold an operator, so there the long text stays whole.
    expect(readFormula(`LEN("${long}${short}")*2`)).toBe(`LEN(("${long}"&"${short}"))*2`);
    expect(readFormula(`{"${long}${short}",1}`)).toBe(`{"${long}${short}",1}`);
  });

  test('as long as files can have them', () => {
    const { ws } = makeWorkbook({ A1: `=${'1+'.repeat(4000)}1` });
    // This formula has 8001 characters and still works; the one below has 8201 and is refused.
    expect(shown(ws, 'A1')).toBe('4001');
    expect(readFormula(`${'1+'.repeat(4100)}1`)).toBe(FrmlMaxLength);
  });
});

test('a formula that nobody can work out keeps the value that it came with', () => {
  // The tag is left open after "<f", so that a case can bring attributes, such as the array range
  // of the last one, as well as the formula.
  const cell = (name: string, formula: string): string => `<c r="${name}"><f${formula}</f><v>7</v></c>`;
  const endless = '<c r="E2"><f t="array" ref="E2:XFD1048576">1+1</f></c>';
  // Deep brackets, a very long sum, braces that don't close and an array over nearly the whole
  // sheet: none may end in an exception or run on without end, and the 7 from the file has to
  // stay.
  const formulas = [
    `>${'('.repeat(50_000)}1${')'.repeat(50_000)}`,
    `>1${'+1'.repeat(100_000)}`,
    `>${'{'.repeat(50_000)}`,
    ' t="array" ref="D1:XFD1048576">1+1',
  ];
  const cells = formulas.map((formula, index) => cell(`${'ABCD'[index]}1`, formula));
  const ws = openXlsx({ sheet: `<row r="1">${cells.join('')}</row><row r="2">${endless}</row>` }).getWorksheet(0)!;
  ws.workbook.dependencyFormulas.unlockRecal(true);
  expect(['A1', 'B1', 'C1', 'D1'].map((name) => shown(ws, name))).toEqual(['7', '7', '7', '7']);
});

test.each(['MYTAX(A1)', 'MYTAX(A1)+TODAY()'])('people hear once that nobody can work out %s', (formula) => {
  const cells = `<c r="A1"><v>1</v></c><c r="B1"><f>${formula}</f><v>7</v></c>`;
  const ws = openXlsx({ sheet: `<row r="1">${cells}</row>` }).getWorksheet(0)!;
  const handlers = new kwe_CHandlersList();
  ws.workbook.handlers = handlers;
  let told = 0;
  handlers.add('outdatedFormulas', () => told++);
  ws.workbook.dependencyFormulas.unlockRecal(true);
  const heard = [told];
  for (const value of ['2', '3']) {
    ws.getRange2('A1')!.setValue(value);
    ws.workbook.dependencyFormulas.unlockRecal();
    heard.push(told);
  }
  // Nothing is told on opening, as the value from the file still fits. The first change to A1
  // makes it outdated and is told; the second adds nothing new, so the count stays at 1.
  expect([shown(ws, 'B1'), ...heard]).toEqual(['7', 0, 1, 1]);
});

test.each([
  ['manual', 'Sheet1!B1'],
  ['autoNoTable', 'Sheet1!B5'],
] as const)('people hear once which formulas wait until somebody asks for them: %s', (mode, expected) => {
  const { workbook, ws } = makeWorkbook({ A1: '1', B1: '=A1*2', B4: '=A1', A5: '1' });
  // B5 is a data table of one cell: it puts the 1 from A5 in place of A1 and takes the result of
  // B4 above it.
  ws._getCell(4, 1, (cell) => cell.setFormula('TABLE(,A1)', false, new Range(1, 4, 1, 4)));
  // Everything is worked out before the mode changes, so that nothing is waiting when the handler
  // is added.
  workbook.dependencyFormulas.calcTree();
  workbook.calcPr.calcMode = c_oKweCalcMode[mode];
  const told: string[] = [];
  workbook.handlers = new kwe_CHandlersList();
  workbook.handlers.add('waitingFormulas', ([first]: readonly { ws: Worksheet; range: Range }[]) =>
    told.push(`${first!.ws.getName()}!${first!.range.getName()}`),
  );
  ws.getRange2('D1')!.setValue('=A1');
  // A formula that was just typed is worked out even in manual mode, and that alone is nothing to
  // tell people about.
  expect([shown(ws, 'D1'), told]).toEqual(['1', []]);
  for (const value of ['2', '3']) ws.getRange2('A1')!.setValue(value);
  expect(told).toEqual([expected]);
});

test('a formula about a pivot table that the file has lost keeps its value as long as the cells are there', () => {
  const cells = '<c r="A1" t="str"><v>Sum of Qux</v></c><c r="B1"><f>GETPIVOTDATA("Sum of Qux",A1)</f><v>57</v></c>';
  const ws = openXlsx({ sheet: `<row r="1">${cells}</row>` }).getWorksheet(0)!;
  ws.workbook.dependencyFormulas.unlockRecal(true);
  expect(shown(ws, 'B1')).toBe('57');
  // As long as the label is there, the saved 57 is trusted although no pivot table is found. Once
  // the cell is emptied, the formula has nothing left to refer to.
  ws.getRange2('A1')!.cleanText();
  ws.workbook.dependencyFormulas.unlockRecal(true);
  expect(shown(ws, 'B1')).toBe('#REF!');
});

test.each([
  ['SLOPE(C1:C3*2,ROW(A1:A3))', '20'],
  ['SUMXMY2(A1:A3*1,A1:A3-2)', '12'],
  ['SUM(A1:A3*1)', '2'],
])('in files, formulas of one cell work out lists for functions that compare them: %s', (formula, expected) => {
  const { ws } = makeWorkbook(data);
  // In E2, a plain A1:A3*1 takes the value of row 2, which is why the SUM gives 2. Functions that
  // compare two lists need them whole: SUMXMY2 adds three squares of 2 and gives 12.
  ws._getCell(1, 4, (cell) => cell.setFormula(formula));
  ws.workbook.dependencyFormulas.unlockRecal(true);
  expect(shown(ws, 'E2')).toBe(expected);
});

test('running totals cost no more memory than their cells', () => {
  const { workbook, ws } = makeWorkbook();
  const count = 3000;
  // Holding the calculation back lets all formulas be worked out in one go below, where the memory
  // is measured.
  workbook.dependencyFormulas.lockRecal();
  for (let row = 0; row < count; row++) {
    ws._getCell(row, 0, (cell) => cell.setValue('1'));
    ws._getCell(row, 1, (cell) => cell.setFormula(`SUM(A$1:A${row + 1})+MAX(A$1:A${row + 1})`));
  }
  // Measured once the cells are there, so that only the calculation counts. If each range kept a
  // list of its values, 3000 growing ranges would hold about 4.5 million numbers for SUM alone,
  // and as many again for MAX.
  const before = process.memoryUsage().heapUsed;
  workbook.dependencyFormulas.unlockRecal(true);
  expect(shown(ws, `B${count}`)).toBe(String(count + 1));
  expect(process.memoryUsage().heapUsed - before).toBeLessThan(80e6);
});
