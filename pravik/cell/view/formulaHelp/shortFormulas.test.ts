/*
 * Builds small workbooks, enters a new value beside or between existing entries and checks which
 * formulas `formulasLeavingOut` reports as not reading it. Each test starts the calculation before
 * it makes its workbook, then compares the names of the cells found, in order. Rows and columns
 * passed to `Range` and `getCell3` count from 0, as column before row in the one and row before
 * column in the other, while the names expected are the usual ones from row 1.
 */
import { expect, test } from 'vitest';
import '../../../common/index.ts';
import '../../index.ts';
import { Range } from '../../base/Range.ts';
import { startCalculation } from '../../calculation/Calculation.ts';
import { makeWorkbook } from '../../testing/workbooks.ts';
import { formulasLeavingOut } from './shortFormulas.ts';

test.each([
  ['between balances', 2, '5', ['Sheet1!C4']],
  ['behind the first balance', 1, '5', ['Sheet1!C3']],
  ['behind the last balance', 4, '5', ['Next!A1']],
  ['between balances, with its own', 2, '=C2+B3', []],
])('names the formulas that go past a number %s', (_place, row, entry, expected) => {
  startCalculation();
  const cells = { B1: '10', C1: '=B1', B2: '20', C2: '=C1+B2', B3: '30', C3: '=C2+B3', B4: '40', C4: '=C3+B4' };
  const { ws, workbook } = makeWorkbook(cells);
  workbook.createWorksheet(null, 'Next').getRange2('A1')!.setValue(`=${ws.getName()}!C4`);
  // The rows below move down and their references follow: with row 2, =C2+B3 leaves C3 and stands
  // in C4 as =C2+B4, past the new B3.
  ws.insertRowsBefore(row, 1);
  ws.getCell3(row, 1).setValue('5');
  // A filled cell beside the number ends the search in that column, as the next row still has a
  // balance of its own.
  if (entry !== '5') ws.getCell3(row, 2).setValue(entry);
  const found = formulasLeavingOut(ws, new Range(1, row, 1, row), 1);
  expect(found.map((one) => `${one.ws.getName()}!${one.range.getName()}`)).toEqual(expected);
});

test('names the formula that goes past a gross amount between balances', () => {
  startCalculation();
  const row = (at: number) => ({ [`A${at}`]: '10', [`B${at}`]: `=A${at}*2`, [`C${at}`]: `=C${at - 1}+B${at}` });
  const { ws } = makeWorkbook({ C1: '5', ...row(2), ...row(3), ...row(4) });
  ws.insertRowsBefore(3, 1);
  // C4 stays free, so C5, now =C3+B5, still goes on from the balance above the new row. B4 is a
  // formula and has no kind of number; it counts as an entry because it repeats B3 one row down.
  for (const [place, entry] of ['10', '=A4*2'].entries()) ws.getCell3(3, place).setValue(entry);
  expect(formulasLeavingOut(ws, new Range(1, 3, 1, 3), 1).map(({ range }) => range.getName())).toEqual(['C5']);
});

test('a result further below is no balance', () => {
  startCalculation();
  // C2 counts B2 but reads no earlier cell of column C, and C6 reads no B6, so neither makes a
  // running balance.
  const { ws } = makeWorkbook({ B2: '100', C2: '=B2*1.2', B3: '5', C6: '=C2-C4' });
  expect(formulasLeavingOut(ws, new Range(1, 2, 1, 2), 1).map(({ range }) => range.getName())).toEqual([]);
});

test.each([
  ['behind its column', 3, '=A4*2', 'B2:B3', ['E1']],
  ['before its column', 1, '=A2*2', 'B3:B4', ['E1']],
  ['that says something else', 3, '=A4/2', 'B2:B3', []],
])('names the totals elsewhere that leave out a formula %s', (_place, row, entry, counted, expected) => {
  startCalculation();
  const column = { B1: 'Gross', A2: '1', B2: '=A2*2', A3: '2', B3: '=A3*2', A4: '3', B4: '=A4*2' };
  const { ws } = makeWorkbook({ ...column, E1: `=SUM(${counted})` });
  // Only a formula equal to its neighbour's, shifted by one row, belongs to the column: =A4*2
  // follows =A3*2, but =A4/2 doesn't.
  ws.getCell3(row, 1).setValue(entry);
  const found = formulasLeavingOut(ws, new Range(1, row, 1, row), 1);
  expect(found.map(({ range }) => range.getName())).toEqual(expected);
});

test.each([
  [4, '=STDEV.S(A2:B4)', ['E1', 'E2']],
  [4, '=VLOOKUP(5,$A$2:$C$4,3,0)', ['E1', 'E2']],
  [2, '=AVERAGE(A2:B2)', []],
])(
  'names the formulas over several columns that leave out a new sample below row %i: %s',
  (last, formula, expected) => {
    startCalculation();
    const row = (at: number) => ({ [`A${at}`]: '5', [`B${at}`]: '6', [`C${at}`]: `=AVERAGE(A${at}:B${at})` });
    // The samples fill rows 2 to `last` as named in the sheet; since `last` counts from 0 below,
    // the new one lands right under them.
    const samples = Array.from({ length: last - 1 }, (_, place) => row(place + 2));
    const { ws } = makeWorkbook(Object.assign({ A1: 'First', B1: 'Second', E1: formula, E2: formula }, ...samples));
    ws.getCell3(last, 1).setValue('7');
    const found = formulasLeavingOut(ws, new Range(1, last, 1, last), 1);
    expect(found.map(({ range }) => range.getName())).toEqual(expected);
  },
);

test('names the totals that leave out a mark, though its own row counts it', () => {
  startCalculation();
  const row = (at: number) => ({ [`A${at}`]: '/', [`B${at}`]: '/', [`C${at}`]: `=COUNTIF(A${at}:B${at},"/")` });
  // C4 already reads A4, yet A5 ends at A3 and must still be named.
  const { ws } = makeWorkbook({ ...row(1), ...row(2), ...row(3), ...row(4), A5: '=COUNTIF(A1:A3,"/")' });
  expect(formulasLeavingOut(ws, new Range(0, 3, 0, 3), 0).map(({ range }) => range.getName())).toEqual(['A5']);
});

test('names the totals of all columns that leave out a new first row, though the next one lacks some cells', () => {
  startCalculation();
  const column = (name: string) => ({ [`${name}1`]: 'Day', [`${name}2`]: '1', [`${name}4`]: '1', [`${name}5`]: '1' });
  const total = (name: string) => ({ [`${name}7`]: `=SUM(${name}3:${name}5)` });
  const { ws } = makeWorkbook({
    ...column('A'),
    ...column('B'),
    ...column('C'),
    A3: '1',
    C3: '1',
    ...total('A'),
    ...total('C'),
  });
  // One call for column A answers for the whole new row; B has neither a number in row 3 nor a
  // total.
  expect(formulasLeavingOut(ws, new Range(0, 1, 2, 1), 0).map(({ range }) => range.getName())).toEqual(['A7', 'C7']);
});

test.each([
  ['F', 'F3', ['H3', 'I3']],
  ['F', 'E3', ['H3', 'I3']],
  ['F', 'E4', []],
  ['remark', 'E3', []],
])('names the counts behind a plan that leave out a shift on a new day: %s in %s', (entry, place, expected) => {
  startCalculation();
  const day = { A3: 'Ann', B3: 'F', C3: 'N', D3: 'F', A4: 'Ben', B4: 'N', C4: 'N', D4: 'F', E5: 'F' };
  const counts = [3, 4, 5].flatMap((row) => [
    [`H${row}`, `=COUNTIF($B${row}:$D${row},"F")`],
    [`I${row}`, `=COUNTIF($B${row}:$D${row},"N")`],
  ]);
  const { ws } = makeWorkbook({ ...day, ...Object.fromEntries(counts) });
  const { bbox } = ws.getRange2(place)!;
  ws.getRange2(place)!.setValue(entry);
  // For E4 the counts in row 4 are found but already known, as E5 is left out in the same way by
  // those below.
  const found = formulasLeavingOut(ws, bbox, bbox.c1).filter(({ isKnown }) => !isKnown);
  expect(found.map(({ range }) => range.getName())).toEqual(expected);
});
