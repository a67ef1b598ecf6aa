import { afterAll, beforeAll, expect, test } from 'vitest';
import '../../common/index.ts';
import '../index.ts';
import { Range } from '../base/Range.ts';
import { setFormulaEngine } from '../sheet/cells/formulaServices.ts';
import { addTable } from '../tables/tableCommands.ts';
import { makeWorkbook } from '../testing/workbooks.ts';
import { startCalculation } from './Calculation.ts';

beforeAll(startCalculation);
afterAll(() => setFormulaEngine(null));

test.each([
  ['=A1*2', '$5.00'],
  ['=SUM(A1:A1)+B1', '$3.50'],
  ['=DATE(2024,3,1)', '3/1/2024'],
  ['=C1-C2', '2'],
  ['=C1+1', '1/4/2024'],
  ['=IF(B1,B1/4,A1)', '0.25'],
  ['=COUNT(A1:B1)', '2'],
  ['=5%', '5%'],
  ['=TIME(25,0,0)', '1:00'],
  ['=E1*A1', '$0.25'],
  ['=B1*A1', '$2.50'],
  ['=B1*E1', '0.1'],
  ['=E1*E1', '1%'],
  ['=E1*B1', '0.1'],
  ['=A1/A1', '1'],
  ['=A1/2', '$1.25'],
  ['=-PMT(0,2,A1)', '$1.25'],
  ['=D2-D1', '7:30'],
  ['=(D2-D1)*24', '7.5'],
  ['=D2*24*2', '31.5'],
  ['=D2*3', '47:15'],
  ['=SUM(D1:D3)', '39:30'],
  ['=D1+D2+D3', '39:30'],
  ['=D2+TIME(10,0,0)', '1:45'],
  ['=SUBTOTAL(9,D1:D3)', '39:30'],
  ['=SUBTOTAL(2,D1:D3)', '3'],
  ['=C1+D2', '1/3/2024 15:45'],
  ['=F2-F1', '1:55'],
  ['=F2-D1', '12:45 AM'],
  // Times and dates that a formula spells out.
  ['=D2/"1:00"', '15.75'],
  ['=D2+"10:00"', '1:45'],
  ['=C1-"1/1/2024"', '2'],
  ['=2*"15:00"', '30:00'],
  ['=MOD(D1-D2,1)', '16:30'],
  ['=MOD(C1,7)', '4'],
  ['=IF(C1="","",MOD(D1-D2,1))', '16:30'],
  // What stands above numbers is their heading.
  ['=SUM(G:G)', '39:30'],
  ['=SUMIFS(G1:G4,G1:G4,">0.5")', '31:15'],
  ['=VLOOKUP("Hours",G1:H4,1,FALSE)', 'Hours'],
  ['=VLOOKUP(1.5,B1:D2,3)', '8:15'],
  ['=INDEX(G1:G4,3)', '15:45'],
])('%s shows %s', (formula, shown) => {
  const { ws } = makeWorkbook({
    A1: '$2.50',
    B1: '1',
    C1: '1/3/2024',
    C2: '1/1/2024',
    D1: '8:15',
    E1: '10%',
    D2: '15:45',
    D3: '15:30',
    F1: '7:05 AM',
    F2: '9:00 AM',
    G1: 'Hours',
    G2: '8:15',
    G3: '15:45',
    G4: '15:30',
    E5: formula,
  });
  expect(ws.getRange2('E5')!.getValue()).toBe(shown);
});

test.each([
  // A part of a whole amount, a rate of a month, a balance, the sum of a list.
  ['=A1/3', '$383.33'],
  ['=B1/12', '0.42%'],
  ['=A2+A3', '1,065.63'],
  ['=SUM(A2:A3)', '1,065.63'],
  ['=A1/2', '$575'],
  // Somebody has hidden the decimals of what it's made from.
  ['=SUM(C1:C2)', '21'],
])('%s hides no decimals but those that were hidden: %s', (formula, shown) => {
  const { ws } = makeWorkbook({ A1: '$1,150', A2: '1,150', A3: '-84.37', B1: '5%', C1: '10.4', C2: '10.4', E5: '' });
  ws.getRange2('C1:C2')!.setNumFormat('#,##0');
  ws.getRange2('E5')!.setValue(formula);
  expect(ws.getRange2('E5')!.getValue()).toBe(shown);
});

test('what is looked up in a table looks as there', () => {
  const { ws } = makeWorkbook({ A1: 'Shift', B1: 'From', A2: 'early', B2: '6:00' });
  addTable(ws, new Range(0, 0, 1, 1), true, 'TableStyleMedium2');
  ws._getCell(0, 3, (cell) => {
    cell.setValue('=VLOOKUP("early",Table1,2,FALSE)');
    expect(cell.getValue()).toBe('6:00');
  });
});

test('a date that becomes a number of days is shown as one, while a chosen format stays', () => {
  const { ws } = makeWorkbook({ A1: '1/1/2024', A2: '1/3/2024', B1: '=A2', B2: '=A2', B3: '=A2' });
  ws.getRange2('B2')!.setNumFormat('yyyy');
  const retype = (row: number, text: string): string => {
    ws._getCell(row, 1, (cell) => cell.setValue(text));
    return ws.getCell3(row, 1).getValue();
  };
  expect([retype(0, '=A2-A1'), retype(1, '=A2-A1'), retype(2, '=A2+1')]).toEqual(['2', '1900', '1/4/2024']);
});
