/*
 * Opens a small workbook from file parts, with one table, one array formula and a formula that
 * sums a column, and checks how changes to the sheet and the table keep in step. A fresh workbook,
 * sheet and history stand ready before each test, so tests may change them freely. Most tests make
 * a change, read cells, column names or the saved part, and then undo it to see the old state come
 * back. The last tests need no table: they rename columns in formula texts and choose the usual
 * styles.
 */
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest';
import '../../common/index.ts';
import '../index.ts';
import { c_oKweError } from '../../common/base/codes/editorNotices.ts';
import { setHistory } from '../../common/base/globals.ts';
import { startCalculation } from '../calculation/Calculation.ts';
import { SpreadsheetHistory } from '../history/SpreadsheetHistory.ts';
import { setFormulaEngine } from '../sheet/cells/formulaServices.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { openXlsx, savedPart } from '../testing/files.ts';
import { dumpSheet } from '../testing/workbooks.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { renameColumns } from './columnReferences.ts';
import { changeTable } from './tableCommands.ts';

const { No, PartOfArray, PartOfTable, TableHeader } = c_oKweError.ID;
const text = (place: string, value: string): string => `<c r="${place}" t="str"><v>${value}</v></c>`;
/**
 * The formula is a whole f element, as it has to stand before the value; the value is what the
 * file claims, not what the formula gives.
 */
const number = (place: string, value: number, formula = ''): string => `<c r="${place}">${formula}<v>${value}</v></c>`;
const tablePart = 'xl/tables/table1.xml';

// B2:C5 is a table with a header and totals, E8:F9 an array formula. The value of G1 is not what its formula says.
const cells = [
  number('G1', 7, '<f>SUM(Sales[Amount])+SUM(Sales[[#All],[Amount]])</f>'),
  text('B2', 'Amount') + text('C2', 'Who'),
  number('B3', 1) + text('C3', 'me'),
  number('B4', 2) + text('C4', 'you'),
  number('B5', 3),
  '',
  '',
  number('E8', 1, '<f t="array" ref="E8:F9">B3:B4*2</f>') + number('F8', 1),
  number('E9', 1) + number('F9', 1),
].map((row, index) => `<row r="${index + 1}">${row}</row>`);

/**
 * Ids start at 4, so that they can't be confused with positions, and a new column is seen to get
 * 6. Other names than those in B2 and C2 make the table disagree with its header cells.
 */
const openTable = (names = ['Amount', 'Who']): Workbook =>
  openXlsx({
    sheet: `<sheetData>${cells.join('')}</sheetData><tableParts count="1"><tablePart r:id="t"/></tableParts>`,
    sheetLinks: [['t', 'table', '../tables/table1.xml']],
    parts: {
      [tablePart]: `<table id="1" name="Sales" displayName="Sales" ref="B2:C5" totalsRowCount="1"><tableColumns count="2">${names.map((name, index) => `<tableColumn id="${index + 4}" name="${name}"/>`).join('')}</tableColumns></table>`,
    },
  });

let workbook: Workbook;
let ws: Worksheet;
let history: SpreadsheetHistory;
const columns = (): string[] => ws.TableParts[0]!.TableColumns.map(({ Name, id }) => `${id} ${Name}`);
/**
 * Only sets the cell: the table's columns take their new names when followHeaders is called.
 */
const type = (place: string, value: string): void => ws.getRange2(place)!.setValue(value);

beforeAll(startCalculation);
afterAll(() => setFormulaEngine(null));
// There is no history while the file is read; the new one needs the finished workbook and is set
// last.
beforeEach(() => {
  setHistory(null);
  workbook = openTable();
  ws = workbook.getWorksheet(0)!;
  history = new SpreadsheetHistory(workbook);
  setHistory(history);
});

// Worked out, G1 would be 9: 1 + 2 from the rows, and 1 + 2 + 3 with the totals. The 7 shows that
// opening leaves stored values alone.
it('takes the values of formulas from the file, also where a header is put right', () => {
  expect(dumpSheet(ws)[0]).toContain('G1 7 ');
  // The table says Sum where B2 says Amount: the cell gives way.
  const other = openTable(['Sum', 'Who']).getWorksheet(0)!;
  expect([other.getRange2('B2')!.getValue(), other.getRange2('G1')!.getValue()]).toEqual(['Sum', '7']);
});

it('calls columns what their headers say, and so do formulas', () => {
  type('H12', '=FILTER(Sales[Amount],Sales[Amount]>1)');
  history.Create_NewPoint();
  history.StartTransaction();
  // For a moment both headers read "who" but for case. Names are followed after both cells are
  // typed, so neither column gets a substitute name.
  type('B2', 'who');
  type('C2', '5');
  ws.followHeaders();
  history.EndTransaction();
  expect(columns()).toEqual(['4 who', '5 5']);
  type('C2', 'WHO');
  // An empty header can't name a column, so B2 leads to Column1.
  type('B2', '');
  ws.followHeaders();
  expect(columns()).toEqual(['4 Column1', '5 WHO']);
  // The column is called by the text of the formula, not by its error.
  type('C2', '=1/0&"left"');
  ws.followHeaders();
  expect(columns()[1]).toBe('5 =1/0&"left"');
  type('C2', 'WHO');
  ws.followHeaders();
  // What fills several cells is worked out with its new text, too.
  expect(ws.getRange2('H12')!.getValue()).toBe('2');
  expect(ws.getRange2('G1')!.getValueForEdit()).toBe('=SUM(Sales[Column1])+SUM(Sales[[#All],[Column1]])');
  expect(savedPart(workbook, tablePart)).toContain('name="Column1"');
  while (history.Can_Undo()) history.Undo();
  expect(columns()).toEqual(['4 Amount', '5 Who']);
  // G1 now shows 9 instead of the stored 7, since the changes and their undoing had it worked out.
  expect(dumpSheet(ws).slice(0, 3)).toEqual([
    'G1 9 =SUM(Sales[Amount])+SUM(Sales[[#All],[Amount]])',
    'B2 Amount',
    'C2 Who',
  ]);
});

it('names the columns that are inserted, in the sheet as well', () => {
  // Indexes count from 0: two columns come before C, inside the table. They get the ids 6 and 7,
  // after the highest one, and "Who" keeps its 5 although it moves to E.
  ws.insertColsBefore(2, 2);
  expect(columns()).toEqual(['4 Amount', '6 Column1', '7 Column2', '5 Who']);
  expect([3, 4].map((col) => ws.getCell3(1, col - 1).getValue())).toEqual(['Column1', 'Column2']);
  history.Undo();
  expect([columns(), ws.getRange2('C2')!.getValue()]).toEqual([['4 Amount', '5 Who'], 'Who']);
  history.Redo();
  expect([columns()[1], ws.getRange2('C2')!.getValue()]).toEqual(['6 Column1', 'Column1']);
});

it('forgets totals with their row', () => {
  // Index 4 is row 5, the totals row of B2:C5.
  ws.removeRows(4, 4);
  expect(ws.TableParts[0]!.isTotalsRow()).toBe(false);
  history.Undo();
  expect(ws.TableParts[0]!.isTotalsRow()).toBe(true);
});

it('puts totals above formulas whose results are still to come', () => {
  const { dependencyFormulas: formulas } = workbook;
  changeTable(ws, ws.TableParts[0]!, { hasTotals: false });
  // While this lock holds, C5 has a formula but no result yet. It must still count as filled, so
  // that the totals row pushes it down to C6 instead of taking its place.
  formulas.lockRecal();
  type('C5', '=1+1');
  changeTable(ws, ws.TableParts[0]!, { hasTotals: true });
  formulas.unlockRecal();
  expect(ws.getRange2('C6')!.getValueForEdit()).toBe('=1+1');
});

// The flags are isHorizontal and isInsert. A header can't go alone, nor can all rows below it
// (3:4), but the whole table can (1:5). Cells that shift must take a table or array along
// entirely: B3 would move one of two table columns, and B4:E4 takes both of these but only column
// E of the array E8:F9. Inserting at 8:8 moves the array whole, at 9:9 it would tear it.
it.each([
  ['2:2', false, false, TableHeader],
  ['3:4', false, false, TableHeader],
  ['1:5', false, false, No],
  ['4:4', false, false, No],
  ['2:2', false, true, No],
  ['B3:B3', false, true, PartOfTable],
  ['B4:E4', false, true, PartOfArray],
  ['A3:A3', true, true, PartOfTable],
  ['A1:A6', true, true, No],
  ['C:C', true, false, No],
  ['9:9', false, true, PartOfArray],
  ['8:8', false, true, No],
  ['F1:F9', true, false, PartOfArray],
  ['E1:F9', true, false, No],
])('knows whether the cells %s can go or come', (place, isHorizontal, isInsert, answer) => {
  expect(ws.checkShift(ws.getRange2(place)!.bbox, isHorizontal, isInsert)).toBe(answer);
});

it('changes array formulas as a whole', () => {
  // F9 and E8:F8 cover only some cells of the array; the others hold all of it or nothing of it.
  const answers = ['F9', 'E8:F8', 'E8:F9', 'A1:H9', 'B3'].map((place) => ws.checkContents([ws.getRange2(place)!.bbox]));
  expect(answers).toEqual([PartOfArray, PartOfArray, No, No, No]);
  // Rows of a table are added, removed and sorted one by one.
  const into = ['C4:D5', 'H4:I5'].map((place) =>
    ws.checkBlock(ws, ws.getRange2('E8:F9')!.bbox, ws.getRange2(place)!.bbox, true),
  );
  expect(into).toEqual([PartOfTable, No]);
  const before = dumpSheet(ws);
  // Row 7 and column 4, counted from 0, are E8, the first cell of the array. B3:B4 is one column
  // wide, so 3 and 6 are repeated across E and F.
  ws._getCell(7, 4, (cell) => cell.changeArrayFormula(ws.getArrayFormulas()[0]!, 'B3:B4*3'));
  expect(['E8', 'F8', 'E9', 'F9'].map((place) => ws.getRange2(place)!.getValue())).toEqual(['3', '3', '6', '6']);
  expect(savedPart(workbook)).toContain('<f t="array" ref="E8:F9">B3:B4*3</f>');
  history.Undo();
  expect(ws.getArrayFormulas().map(({ formula, ref }) => `${ref.getName()} ${formula.getFormula()}`)).toEqual([
    'E8:F9 B3:B4*2',
  ]);
  // Only the number of lines is compared: the file stores 1 in all four cells, which is not what
  // B3:B4*2 gives.
  expect(dumpSheet(ws)).toHaveLength(before.length);
});

// Only references to T change, in any case of letters: not T2, nor a quoted text or sheet name.
// After @, a name with a space needs brackets of its own, and brackets within a name get an
// apostrophe before them.
it.each([
  ['SUM(T[a])+T2[a]+"T[a]"', 'SUM(T[b c])+T2[a]+"T[a]"'],
  ["t[[#This Row],[A]]*'T[a]'!A1", "t[[#This Row],[b c]]*'T[a]'!A1"],
  ['T[@a]+T[[a]:[x]]', 'T[@b c]+T[[b c]:[x]]'],
  ["T[it''s]", "T[['[x'], y]]"],
])('renames columns in %s', (formula, expected) => {
  // Names stand here as people read them: "it's" is found where the formula writes it''s.
  const names = new Map([
    ['a', 'b c'],
    ["it's", '[x], y'],
  ]);
  expect(renameColumns(formula, 'T', names)).toBe(expected);
});

it.each([
  ['a style of the file', 'Mine', 'Mine'],
  ['one of those that every workbook offers', 'TableStyleDark3', 'TableStyleDark3'],
  ['the usual one, where the file has lost its own', 'Gone', 'TableStyleMedium2'],
])('new tables get %s', (_name, named, expected) => {
  const styles = `<dxfs><dxf><font><b/></font></dxf></dxfs><tableStyles defaultTableStyle="${named}"><tableStyle name="Mine" pivot="0"><tableStyleElement type="headerRow" dxfId="0"/></tableStyle></tableStyles>`;
  const { TableStyles } = openXlsx({ sheet: '', styles });
  // The file names no usual style for pivot tables, so that answer stays the same in all three
  // cases.
  expect([TableStyles.getUsual(false), TableStyles.getUsual(true)]).toEqual([expected, 'PivotStyleLight16']);
});
