import { afterAll, beforeAll, expect, test } from 'vitest';
import '../../common/index.ts';
import '../index.ts';
import { setFormulaEngine } from '../sheet/formulaServices.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { makeWorkbook } from '../testing.ts';
import { startCalculation } from './Calculation.ts';

beforeAll(startCalculation);
afterAll(() => setFormulaEngine(null));

const shown = (ws: Worksheet, name: string): string => {
  let value = '';
  ws.getRange2(name)!._foreach((cell) => {
    value = cell.getValueWithoutFormat();
  });
  return value;
};
const type = (ws: Worksheet, name: string, text: string): void =>
  ws.getRange2(name)!._foreach((cell) => cell.setValue(text));
const data = { A1: '1', A2: '2', A3: '3', B1: 'ab', B2: 'abc', B3: 'x', C1: '10', C2: '20', C3: '30' };

test.each([
  ['1+2*3^2-4%', '18.96'],
  ['-2^2', '4'],
  ['"a"&1&TRUE', 'a1TRUE'],
  ['A1:A3*2', '#VALUE!'],
  ['1/0', '#DIV/0!'],
  ['IFERROR(1/0,"none")', 'none'],
  ['SUM(A1:A3,"4",TRUE)', '11'],
  ['SUMPRODUCT((A1:A3>1)*C1:C3)', '50'],
  ['SUMIF(B1:B3,"ab*",A1:A3)', '3'],
  ['COUNTIFS(A1:A3,">=2",C1:C3,"<30")', '1'],
  ['VLOOKUP("ABC",B1:C3,2,FALSE)', '20'],
  ['INDEX(C1:C3,MATCH(2.5,A1:A3))', '20'],
  ['SUM(OFFSET(A1,1,0,2,1))', '5'],
  ['ROUND(2.675,2)', '2.68'],
  ['TEXT(DATE(2024,2,30),"yyyy-mm-dd")', '2024-03-01'],
  ['DATEDIF(DATE(2020,1,31),DATE(2024,1,30),"y")', '3'],
  ['SUBSTITUTE("a-b-c","-","+",2)', 'a-b+c'],
  ['ROUND(PMT(0.05/12,360,200000),2)', '-1073.64'],
  ['NOSUCHTHING(1)', '#NAME?'],
])('=%s is %s', (formula, expected) => {
  const { ws } = makeWorkbook(data);
  type(ws, 'E5', `=${formula}`);
  expect(shown(ws, 'E5')).toBe(expected);
});

test('a change reaches what uses the cell, in the right order, and is taken back with it', () => {
  const { ws, history } = makeWorkbook({ ...data, D1: '=D2+1', D2: '=SUM(A1:A3)', D3: '=D1*10' });
  expect(['D1', 'D2', 'D3'].map((name) => shown(ws, name))).toEqual(['7', '6', '70']);
  history.Create_NewPoint();
  type(ws, 'A1', '5');
  expect(['D1', 'D2', 'D3'].map((name) => shown(ws, name))).toEqual(['11', '10', '110']);
  history.Undo();
  expect(['D1', 'D2', 'D3'].map((name) => shown(ws, name))).toEqual(['7', '6', '70']);
  // Cells that use each other come to an end.
  type(ws, 'A1', '=D1');
  expect(shown(ws, 'A1')).not.toBe('');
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
  expect([formulas(), shown(ws, 'D1')]).toEqual([['SUM($A$1:A4)+A3', '', 'C4'], '8']);
  history.Undo();
  expect([formulas(), shown(ws, 'D1')]).toEqual([['SUM($A$1:A3)+A2', 'C3', ''], '8']);

  const other = workbook.createWorksheet();
  type(other, 'A1', `=${ws.getName()}!A3`);
  ws.setName('My data');
  other.getRange2('A1')!._foreach((cell) => expect(cell.getFormula()).toBe("'My data'!A3"));
  type(ws, 'A3', '8');
  expect(shown(other, 'A1')).toBe('8');
});
