/*
 * Builds small sheets and compares the address of the range that is found with the expected one.
 * Most cases start at A1 and go through listAround, so finding the region, its headings and its
 * totals is tested together; the last one hands a fixed range to withoutSums. Calculation is
 * started once, before all cases.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import '../../common/index.ts';
import '../index.ts';
import { Range } from '../base/Range.ts';
import { startCalculation } from '../calculation/Calculation.ts';
import { setFormulaEngine } from '../sheet/cells/formulaServices.ts';
import { makeList, makeWorkbook } from '../testing/workbooks.ts';
import { listAround, withoutSums } from './listTotals.ts';

beforeAll(startCalculation);
// The engine is set outside the workbooks, so it would outlast them.
afterAll(() => setFormulaEngine(null));

const cells = { A1: 'Name', B1: 'Kind', A2: 'fig', B2: 'x', A3: 'pear', B3: 'y', A4: 'kiwi', B4: 'x', D9: 'far' };

// B5 decides each case. =SUM(B2:B3) stops above the filled B4, so row 5 stays in the list; with B4
// emptied, the same formula is a total.
it.each<[string, string, Record<string, string>?]>([
  ['=SUM(B2:B4)', 'A1:B4'],
  ['=SUBTOTAL(9,B2:B4)', 'A1:B4'],
  ['=SUM(B2:B3)', 'A1:B5'],
  ['=ROUND(SUM(B2:B4),2)', 'A1:B4'],
  ['=B2+B3+B4', 'A1:B4'],
  ['=B2+B3', 'A1:B5'],
  // What totals read by itself belongs to them.
  ['=SUM(B2:B4)', 'A1:B4', { A6: 'Rate', B6: '19%', A7: 'Tax', B7: '=B5*B6', A8: 'All', B8: '=B5+B7' }],
  ['19%', 'A1:B4', { A6: 'Tax', B6: '=SUM(B2:B4)*B5' }],
  ['19%', 'A1:C4', { C2: '=ROW()*B$5', C3: '=ROW()*B$5', C4: '=ROW()*B$5' }],
  ['19%', 'A1:B6', { A6: 'x', B6: '=B5*2' }],
  // A rate elsewhere stands in the row of an entry by chance.
  ['7', 'A1:C5', { C2: '=B2*E$5', C3: '=B3*E$5', C4: '=B4*E$5', E5: '19%' }],
  // The last entry has no amount yet.
  ['=SUM(B2:B3)', 'A1:B4', { B4: '' }],
  ['=COUNTIF(A2:A4,"f*")', 'A1:B4', { A6: 'Tax', B6: '=B5*19%', A7: 'All', B7: '=B5+B6' }],
  // Each row reads those above it.
  ['=SUM(B2:B4)', 'A1:B5', { B4: '=SUM(B1:B3)' }],
])('leaves the totals below a list out (%s)', (formula, area, more = {}) => {
  // Spread last, so that a case can replace B4 as well as add cells.
  const { ws } = makeWorkbook({ ...cells, A5: 'Total', B5: formula, ...more });
  expect(listAround(ws, 0, 0).getName()).toBe(area);
});

// Typed numbers only, no formulas: 1+2+3+4+5 = 15 drops the last row, while a lone 100 above
// another 100 drops nothing.
it.each([
  ['one bonus', 'Name,Bonus,Town;a,100,x;b,,x;c,,x;d,,x;e,,x;f,100,', 'A1:C7'],
  ['a bonus among zeros', 'Name,Bonus,Town;a,0,x;b,0,x;c,0,x;d,0,x;e,9,x;f,9,;g,0,x', 'A1:C8'],
  ['a total', 'Name,Bonus,Town;a,1,x;b,2,x;c,3,x;d,4,x;e,5,x;All,15,', 'A1:C6'],
  ['a total beside a zero', 'Name,Off,Bonus,Town;a,0,1,x;b,0,2,x;c,0,3,x;d,0,4,x;e,0,5,x;All,0,15,', 'A1:D6'],
  ['an entry of zeros', 'Name,Off,Bonus,Town;a,0,1,x;b,0,0,x;c,0,0,x;d,0,0,x;e,0,0,x;f,0,0,', 'A1:D7'],
  ['net, tax and gross', 'Item,Count,Price;a,1,10;b,2,20;c,1,30;d,4,20;e,5,20;Net,,100;Tax,,19;Sum,,119', 'A1:C6'],
])('takes a last number for the sum of many, not of few: %s', (_what, rows, area) => {
  expect(listAround(makeList(rows), 0, 0).getName()).toBe(area);
});

it('sorts columns without the sums beside them', () => {
  const { ws } = makeWorkbook({
    A1: 'Who',
    B1: 'Feb',
    C1: 'Jan',
    D1: 'Sum',
    E1: 'Share',
    A2: 'a',
    B2: '1',
    C2: '2',
    D2: '=B2+C2',
    E2: '=D2/9',
  });
  // The range is A1:E2, columns first. E2 reads one cell and moves nothing; D2 reads B2 and C2
  // right beside it, so the end becomes C.
  expect(withoutSums(ws, new Range(0, 0, 4, 1)).getName()).toBe('A1:C2');
});
