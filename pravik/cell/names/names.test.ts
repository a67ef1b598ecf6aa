import { afterAll, beforeAll, expect, test } from 'vitest';
import '../../common/index.ts';
import '../index.ts';
import { c_oKweGetDefinedNamesList, c_oKweDefinedNameReason as Reason } from '../../common/base/codes/definedNames.ts';
import { startCalculation } from '../calculation/Calculation.ts';
import { setFormulaEngine } from '../sheet/formulaServices.ts';
import { dumpSheet, makeWorkbook } from '../testing.ts';
import { checkDefName, editDefinesNames, getDefinedNamesWB, kwe_CDefName, removeDefName } from './definedNames.ts';

beforeAll(startCalculation);
afterAll(() => setFormulaEngine(null));

test('formulas follow a name that is made, changed, renamed and removed, and an undo brings all back', () => {
  const { workbook, ws, history } = makeWorkbook({ A1: '2', A2: '3', C1: '=SUM(Sales)&" Sales"' });
  const dump = (): string => dumpSheet(ws).join('\n');
  const step = (run: () => unknown): string => {
    history.Create_NewPoint();
    run();
    workbook.sortDependency();
    return dump();
  };
  const sales = new kwe_CDefName('Sales', 'Sheet1!$A$1');
  const income = new kwe_CDefName('Income', 'Sheet1!$A$1:$A$2');
  expect(dump()).toContain('C1 #NAME?');
  expect(step(() => editDefinesNames(workbook, null, sales))).toContain('C1 2 Sales');
  const renamed = step(() => editDefinesNames(workbook, sales, income));
  expect(renamed).toContain('C1 5 Sales =SUM(Income)&" Sales"');
  expect(getDefinedNamesWB(workbook, c_oKweGetDefinedNamesList.All).map(({ Name }) => Name)).toEqual(['Income']);
  expect(step(() => removeDefName(workbook, income))).toContain('C1 #NAME?');
  history.Undo();
  expect(dump()).toBe(renamed);
  history.Undo();
  expect(dump()).toContain('C1 2 Sales =SUM(Sales)&" Sales"');
});

test.each([
  ['A1', Reason.WrongName],
  ['R1C1', Reason.WrongName],
  ['c', Reason.WrongName],
  ['two words', Reason.WrongName],
  ['x'.repeat(256), Reason.WrongName],
  ['taken', Reason.Existed],
  ['awaited', Reason.NameReserved],
  ['Größe_1', Reason.OK],
])('the name %s can be given, or why not', (name, reason) => {
  const { workbook } = makeWorkbook({ A1: '=awaited' });
  editDefinesNames(workbook, null, new kwe_CDefName('Taken', '1'));
  expect(checkDefName(workbook, name, null).reason).toBe(reason);
});
