/*
 * Checks that formulas, other names and lists of values keep their meaning while names are made,
 * renamed, removed or undone, and while cells and sheets move. The tests fill small workbooks,
 * change names through editDefinesNames and compare dumps that show value and formula together.
 * Numbers are chosen so that a name found in the wrong scope gives another result. A name without
 * a third argument belongs to the workbook, one with a number to the sheet at that place. The old
 * name is looked up by text and scope alone, so its Ref may be empty.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import '../../common/index.ts';
import '../index.ts';
import { c_oKweGetDefinedNamesList, c_oKweDefinedNameReason as Reason } from '../../common/base/codes/definedNames.ts';
import { setHistory } from '../../common/base/globals.ts';
import { startCalculation } from '../calculation/Calculation.ts';
import { SpreadsheetHistory } from '../history/SpreadsheetHistory.ts';
import { setFormulaEngine } from '../sheet/cells/formulaServices.ts';
import { openXlsx, savedPart } from '../testing/files.ts';
import { dumpSheet, makeWorkbook } from '../testing/workbooks.ts';
import { checkDefName, editDefinesNames, getDefinedNamesWB, removeDefName } from './definedNames.ts';
import { kwe_CDefName } from './kwe_CDefName.ts';

beforeAll(startCalculation);
// The engine is set for the module and not for one workbook, so it is taken out again at the end.
afterAll(() => setFormulaEngine(null));

test('formulas follow a name that is made, changed, renamed and removed, and an undo brings all back', () => {
  const { workbook, ws, history } = makeWorkbook({ A1: '2', A2: '3', C1: '=SUM(Sales)&" Sales"' });
  const dump = (): string => dumpSheet(ws).join('\n');
  // Opens a point before the change, so that one Undo takes back the names together with the
  // formulas that a rename rewrote.
  const step = (run: () => unknown): string => {
    history.Create_NewPoint();
    run();
    return dump();
  };
  const sales = new kwe_CDefName('Sales', 'Sheet1!$A$1');
  const income = new kwe_CDefName('Income', 'Sheet1!$A$1:$A$2');
  expect(dump()).toContain('C1 #NAME?');
  expect(step(() => editDefinesNames(workbook, null, sales))).toContain('C1 2 Sales');
  // Name and cells change in one call: the sum goes from 2 to 2+3=5, while the quoted " Sales"
  // stays as it is.
  const renamed = step(() => editDefinesNames(workbook, sales, income));
  expect(renamed).toContain('C1 5 Sales =SUM(Income)&" Sales"');
  expect(getDefinedNamesWB(workbook, c_oKweGetDefinedNamesList.All).map(({ Name }) => Name)).toEqual(['Income']);
  // Removing rewrites no formula: C1 goes on naming Income, which stands for nothing now.
  expect(step(() => removeDefName(workbook, income))).toContain('C1 #NAME?');
  history.Undo();
  expect(dump()).toBe(renamed);
  history.Undo();
  expect(dump()).toContain('C1 2 Sales =SUM(Sales)&" Sales"');
});

test('names with marks and figures of their own language are names in formulas, and are renamed as a whole', () => {
  // One name begins with the whole of the other, and the Thai and Hindi names hold combining
  // marks: a match that stops at either would cut a name in two.
  const { workbook, ws } = makeWorkbook({ A1: '2', B1: '=売上２*10', B2: '=売上*10', B3: '=SUM(มูลค่า,मूल्य)' });
  const [longer, short] = ['売上２', '売上'].map((name) => new kwe_CDefName(name, 'Sheet1!$A$1')) as [
    kwe_CDefName,
    kwe_CDefName,
  ];
  for (const name of [longer, short, new kwe_CDefName('มูลค่า', '3'), new kwe_CDefName('मूल्य', '4')])
    editDefinesNames(workbook, null, name);
  editDefinesNames(workbook, short, new kwe_CDefName('合計', 'Sheet1!$A$1'));
  expect(dumpSheet(ws).join('\n')).toContain('B1 20 =売上２*10\nB2 20 =合計*10\nB3 7 =SUM(มูลค่า,मूल्य)');
});

// The form of a name is checked before its use. "A1" is a cell, "R1C1" and a bare "c" read as rows
// and columns, 256 letters are one too many, and "taken" meets "Taken" because case doesn't count.
test.each([
  ['A1', Reason.WrongName],
  ['R1C1', Reason.WrongName],
  ['c', Reason.WrongName],
  ['two words', Reason.WrongName],
  ['x'.repeat(256), Reason.WrongName],
  ['taken', Reason.Existed],
  ['awaited', Reason.NameReserved],
  ['Größe_1', Reason.OK],
  ['第１回', Reason.OK],
])('the name %s can be given, or why not', (name, reason) => {
  const { workbook } = makeWorkbook({ A1: '=awaited' });
  editDefinesNames(workbook, null, new kwe_CDefName('Taken', '1'));
  expect(checkDefName(workbook, name, null).reason).toBe(reason);
});

test('names without a "$" count from the cell that uses them, whatever is inserted', () => {
  const { workbook, ws } = makeWorkbook({ A1: '1', A2: '2', B1: '10', B2: '20' });
  // Counted from A1, the last column is one step to the left and the last row one step up, round
  // the edge of the sheet. So "left" in C2 and "above" in B3 both lead to B2, and "first" in D2
  // gives A2*2=4.
  const names = { left: 'Sheet1!XFD1', above: 'Sheet1!A1048576', first: 'Sheet1!$A1*2', fixed: 'Sheet1!$B$2' };
  for (const [name, text] of Object.entries(names)) editDefinesNames(workbook, null, new kwe_CDefName(name, text));
  for (const [cell, text] of Object.entries({ C2: '=left', B3: '=above', D2: '=first', E2: '=fixed' }))
    ws.getRange2(cell)!._foreach((one) => one.setValue(text));
  const values = (...cells: string[]): string => cells.map((cell) => ws.getRange2(cell)!.getValue()).join(' ');
  expect(values('C2', 'B3', 'D2', 'E2')).toBe('20 20 4 20');
  ws.getRange2('B2')!._foreach((one) => one.setValue('30'));
  expect(values('C2', 'B3', 'D2', 'E2')).toBe('30 30 4 30');
  // All cells move one down and one to the right. Relative parts keep their distance, but the
  // fixed column of "first" must go from A to B, or E3 would no longer give 4.
  ws.insertRowsBefore(0, 1);
  ws.insertColsBefore(0, 1);
  expect(values('D3', 'C4', 'E3', 'F3')).toBe('30 30 4 30');
});

test('lists of values follow a name that is called otherwise, and an undo', () => {
  const list = '<dataValidation type="list" sqref="B1"><formula1>Sales</formula1></dataValidation>';
  const workbook = openXlsx({
    sheet: `<sheetData/><dataValidations count="1">${list}</dataValidations>`,
    workbook: '<definedNames><definedName name="Sales">Data!$A$1:$A$3</definedName></definedNames>',
  });
  // The history has to be in place before the name changes, since the Undo below works on this
  // one.
  const history = new SpreadsheetHistory(workbook);
  setHistory(history);
  const named = (): string | undefined => /<formula1>(.*?)</.exec(savedPart(workbook))?.[1];
  history.Create_NewPoint();
  editDefinesNames(workbook, new kwe_CDefName('Sales', ''), new kwe_CDefName('Income', 'Data!$A$1:$A$3'));
  expect(named()).toBe('Income');
  history.Undo();
  expect(named()).toBe('Sales');
});

test('a formula that moves to another sheet goes on using the names of its own', () => {
  const { workbook, ws } = makeWorkbook({ A1: '2', A2: '20', B1: '=A1*rate&" rate"', B2: '=Sheet1!Rate' });
  const other = workbook.createWorksheet();
  editDefinesNames(workbook, null, new kwe_CDefName('rate', 'Sheet1!$A$1'));
  // The same name is no obstacle here, as its scope differs: on this sheet "rate" is now 20,
  // elsewhere 2.
  editDefinesNames(workbook, null, new kwe_CDefName('rate', 'Sheet1!$A$2', ws.getIndex()));
  const [from, to] = ['B1:B2', 'C1:C2'].map((name) => ws.getRange2(name)!.bbox.clone());
  ws._moveRange(from!, to!, false, other);
  // 2*20=40 shows that the sheet's own name is still used; the moved formula has to say "Sheet1!"
  // for that.
  expect(dumpSheet(other)).toEqual(['C1 40 rate =Sheet1!A1*Sheet1!rate&" rate"', 'C2 20 =Sheet1!Rate']);
  // Back on the sheet, a name of the workbook must not become that of the sheet.
  other.getRange2('D1')!._foreach((cell) => cell.setValue('=rate'));
  other._moveRange(other.getRange2('D1')!.bbox.clone(), ws.getRange2('D1')!.bbox.clone(), false, ws);
  expect(dumpSheet(ws)).toContain('D1 2 =[0]!rate');
  editDefinesNames(workbook, new kwe_CDefName('rate', ''), new kwe_CDefName('tax', 'Sheet1!$A$1'));
  expect(dumpSheet(ws)).toContain('D1 2 =[0]!tax');
});

test('a copied sheet has names of its own, and others are called otherwise without them', () => {
  const { workbook, ws } = makeWorkbook({ A1: '2', B1: '=rate*10', B2: '=twice', C1: '=[0]!rate' });
  // "twice" can be made before "rate" exists, because a Ref only has to be non-empty.
  editDefinesNames(workbook, null, new kwe_CDefName('twice', 'rate*2'));
  editDefinesNames(workbook, null, new kwe_CDefName('rate', 'Sheet1!$A$1'));
  const copy = workbook.copyWorksheet(0)!;
  copy.getRange2('A1')!._foreach((cell) => cell.setValue('3'));
  // Joins three results into one text: 3 from the copy's rate, 2 from the workbook's, which Sheet1
  // falls back to, and 6 from the copy's twice, hence "326".
  ws.getRange2('B3')!._foreach((cell) => cell.setValue("='Sheet1 (1)'!rate&Sheet1!rate&'Sheet1 (1)'!twice"));
  const shown = (): string[] => [ws, copy].map((one) => dumpSheet(one).slice(1).join(', '));
  expect(shown()).toEqual([
    "B1 20 =rate*10, C1 2 =[0]!rate, B2 4 =twice, B3 326 ='Sheet1 (1)'!rate&Sheet1!rate&'Sheet1 (1)'!twice",
    "B1 30 =rate*10, C1 3 ='Sheet1 (1)'!rate, B2 6 =twice",
  ]);
  // Only the workbook's name changes. "Sheet1!rate" follows, as Sheet1 has none of its own; the
  // copy's formulas stay.
  editDefinesNames(workbook, new kwe_CDefName('rate', ''), new kwe_CDefName('tax', 'Sheet1!$A$1'));
  expect(shown()).toEqual([
    "B1 20 =tax*10, C1 2 =[0]!tax, B2 4 =twice, B3 326 ='Sheet1 (1)'!rate&Sheet1!tax&'Sheet1 (1)'!twice",
    "B1 30 =rate*10, C1 3 ='Sheet1 (1)'!rate, B2 6 =twice",
  ]);
  // The other way round: with scope 1 just the copy's name is renamed, also where another sheet
  // refers to it.
  editDefinesNames(workbook, new kwe_CDefName('rate', '', 1), new kwe_CDefName('own', "'Sheet1 (1)'!$A$1", 1));
  expect(shown()).toEqual([
    "B1 20 =tax*10, C1 2 =[0]!tax, B2 4 =twice, B3 326 ='Sheet1 (1)'!own&Sheet1!tax&'Sheet1 (1)'!twice",
    "B1 30 =own*10, C1 3 ='Sheet1 (1)'!own, B2 6 =twice",
  ]);
});

test('a name of the workbook is made of others of the workbook, whatever the sheet calls so that uses it', () => {
  const { workbook, ws } = makeWorkbook({ A1: '2', A2: '20', B1: '=total&rate' });
  for (const [name, text] of Object.entries({ rate: 'Sheet1!$A$1', total: 'rate*10' }))
    editDefinesNames(workbook, null, new kwe_CDefName(name, text));
  editDefinesNames(workbook, null, new kwe_CDefName('rate', 'Sheet1!$A$2', 0));
  // "total" is 2*10=20 by the workbook's rate, followed by the sheet's own 20. With the sheet's
  // rate in "total" it would start with 200.
  expect(ws.getRange2('B1')!.getValue()).toBe('2020');
  ws.getRange2('A1')!._foreach((cell) => cell.setValue('3'));
  expect(ws.getRange2('B1')!.getValue()).toBe('3020');
  // Only the case differs, so the name in the way is the renamed one itself. That is allowed, and
  // the Ref of "total" follows.
  editDefinesNames(workbook, new kwe_CDefName('rate', ''), new kwe_CDefName('Rate', 'Sheet1!$A$1'));
  expect(workbook.dependencyFormulas.defNames.map(({ Ref }) => Ref)).toContain('Rate*10');
});

test('a name of the workbook that is called like that of a sheet goes on meaning its own cells there', () => {
  const { workbook, ws } = makeWorkbook({ A1: '2', A2: '20', B1: '=vat' });
  const other = workbook.createWorksheet();
  editDefinesNames(workbook, null, new kwe_CDefName('vat', 'Sheet1!$A$1:$A$2'));
  other.getRange2('A1')!._foreach((cell) => cell.setValue('=SUM(1,Sheet1!vat,Sheet2!vat)&"Sheet1!vat"'));
  editDefinesNames(workbook, null, new kwe_CDefName('tax', 'Sheet1!$A$2', 0));
  // Sheet1 already has a "tax" for A2 alone. A plain "tax" there would change its meaning, so uses
  // on Sheet1 become "[0]!tax", while Sheet2, without such a name, keeps its prefix.
  editDefinesNames(workbook, new kwe_CDefName('vat', ''), new kwe_CDefName('tax', 'Sheet1!$A$1:$A$2'));
  ws.getRange2('C1')!._foreach((cell) => cell.setValue('=[0]!tax*2'));
  expect(dumpSheet(ws)).toEqual(['A1 2', 'B1 2 =[0]!tax', 'C1 4 =[0]!tax*2', 'A2 20', 'C2 40']);
  // 1+22+22=45: both uses still add up A1:A2, and the quoted text isn't touched.
  expect(dumpSheet(other)).toEqual(['A1 45Sheet1!vat =SUM(1,[0]!tax,Sheet2!tax)&"Sheet1!vat"']);
});
