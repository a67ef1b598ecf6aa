/*
 * Checks how the result of a formula looks when only the formula is entered: as money, a date,
 * hours, a share or a plain number. The usual path is to build a workbook from typed texts, give
 * some cells formats, enter the formula and compare the displayed text, so a row fails on a wrong
 * number as well as on a wrong format. Calculation starts once before the tests, and the formula
 * engine is taken out after them. Each row of a table gets its own workbook, so no result leaks
 * into the next.
 */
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

// Times are parts of a day: D2, 15:45, is 0.65625. Times 24 and 2 that is 31.5, a plain number,
// while times 3 it stays hours and runs past a day, 47:15. Adding TIME(10,0,0) comes to 25:45 and
// shows 1:45. I2-I1 is about 1.448 days: ROUND to 0 places counts whole days, 1, but rounding
// quarter hours with 96 keeps 34:45.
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
  ['=I2-I1', '34:45'],
  ['=I1-I2', '-34:45'],
  ['=D1-D2', '-7:30'],
  ['=J1-C2', '4'],
  ['=K1-K2', '-0:00:00.47'],
  ['=SUM(K1:K2)', '0:02:46.43'],
  ['=MIN(K1:K2)', '01:22.98'],
  ['=ROUND(I2-I1,0)', '1'],
  ['=IF(I1="","",ROUND(I2-I1,0))', '1'],
  ['=ROUND((I2-I1)*96,0)/96', '34:45'],
  ['=FLOOR(D2,"0:30")', '15:30'],
  ['=MROUND(D2-D1,1/96)', '7:30'],
  ['=CEILING(I2-I1,1)', '2'],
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
  // The apostrophe keeps J1 a text, so J1-C2 also checks that a text which spells a date counts as
  // one: 4 days. G1 is a text above times, for the rows about headings.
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
    I1: '1/1/2024 6:45',
    J1: "'1/5/2024",
    I2: '1/2/2024 17:30',
    K1: '1:22.98',
    K2: '1:23.45',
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
  // This has to come before the formula: 10.4+10.4 is 20.8 and shows 21 only because both cells
  // already hide their decimals. A1 shows none either, yet a third of it needs them, $383.33.
  ws.getRange2('C1:C2')!.setNumFormat('#,##0');
  ws.getRange2('E5')!.setValue(formula);
  expect(ws.getRange2('E5')!.getValue()).toBe(shown);
});

test('what is made of hidden numbers is seen', () => {
  const { ws } = makeWorkbook({ A1: '2', A2: '3', B1: '' });
  // Four empty sections show nothing for any number or text. If the sum took this format over, its
  // 5 would be invisible.
  ws.getRange2('A1:A2')!.setNumFormat(';;;');
  ws.getRange2('B1')!.setValue('=A1+A2');
  expect(ws.getRange2('B1')!.getValue()).toBe('5');
});

test('a formula with a name goes into many cells, which are made beside their sheet', () => {
  const draft = makeWorkbook().ws.beginDraft(new Range(0, 0, 0, 1));
  draft.getRange2('A1:A2')!.setValue('=Rate*2');
  // The name isn't a relative reference, so the second cell must have the same text as the first.
  // Only the text is compared, not a result.
  expect(draft.getRange2('A2')!.getValueForEdit()).toBe('=Rate*2');
});

test('the value of a name looks as on the sheet that it belongs to', () => {
  const { workbook } = makeWorkbook({ A1: '1/1/2024' });
  workbook.dependencyFormulas.addDefNameOpen('start', 'Sheet1!$A$1', 0, null, 0);
  const cell = workbook.createWorksheet().getRange2('B1')!;
  // The formula is on the new sheet, but the date is in A1 of Sheet1. Looking for the format on
  // the formula's own sheet would find an empty A1 and no date.
  cell.setValue('=Sheet1!start+1');
  expect(cell.getValue()).toBe('1/2/2024');
});

test('hours on several sheets come to hours', () => {
  const { ws, workbook } = makeWorkbook({ A1: '38:15' });
  workbook.createWorksheet().getRange2('A1')!.setValue('39:45');
  // 38:15 and 39:45 make 78 hours, which must not wrap at 24. The reference counts on the new
  // sheet being called Sheet2.
  ws.getRange2('B1')!.setValue('=SUM(Sheet1:Sheet2!A1)');
  expect(ws.getRange2('B1')!.getValue()).toBe('78:00:00');
});

test('what is looked up in a table looks as there', () => {
  const { ws } = makeWorkbook({ A1: 'Shift', B1: 'From', A2: 'early', B2: '6:00' });
  addTable(ws, new Range(0, 0, 1, 1), true, 'TableStyleMedium2');
  // Row 0 and column 3 are D1, beside the table in A1:B2, so the formula doesn't look into its own
  // cell.
  ws._getCell(0, 3, (cell) => {
    cell.setValue('=VLOOKUP("early",Table1,2,FALSE)');
    expect(cell.getValue()).toBe('6:00');
  });
});

test.each([
  ['=A2', '=A2-A1', '2'],
  ['=A2', '=A2-A1+1', '3'],
  ['=A2', '=YEAR(A2)-1', '2023'],
  ['=A4-A3', '=(A4-A3)*24', '7.5'],
  ['=A4-A3', '=ROUND((A4-A3)*24,1)', '7.5'],
  ['=A2', '=A2+1', '1/4/2024'],
])('%s that becomes %s shows %s', (before, after, shown) => {
  const { ws } = makeWorkbook({ A1: '1/1/2024', A2: '1/3/2024', A3: '8:00', A4: '15:30', B1: before });
  const cell = ws.getRange2('B1')!;
  // B1 already has a formula, and with it perhaps the look of a date or of hours. That look must
  // give way when the new result is something else: A2-A1 shows 2, not a day in 1900.
  cell.setValue(after);
  expect(cell.getValue()).toBe(shown);
  // A format that is set by hand is different: it has to outlast both changes of the formula.
  cell.setNumFormat('yyyy');
  cell.setValue(before);
  cell.setValue(after);
  expect(cell.getNumFormatStr()).toBe('yyyy');
});

/**
 * Negative numbers stand red in brackets. The _) leaves room for a closing bracket behind the
 * others, which is why expected texts such as '50,000 ' end with a space that must stay.
 */
const bracketed = '#,##0_);[Red]\\(#,##0\\)';
test.each([
  // A ratio, a share of a share, a month's share that one decimal would make nothing.
  ['=B2/B1', '-0.64'],
  ['=B2/B8', '(0.64)'],
  ['=B3*B3', '0.3%'],
  ['=B4/12', '0.025% '],
  ['=B1/B5', '83333.3333333333'],
  // Shares keep being shares where negative ones are red, whatever comes first.
  ['=B4*B1', '3,000 '],
  ['=SUMPRODUCT(B3:B3,B1:B1)', '50,000 '],
  // Hours at a price, pieces at an amount of money.
  ['=B6*B7', '3,291.75'],
  ['=B5*C1', '$30.00'],
  ['=C1/C2', '2.5'],
  ['=C1/C6', '$1.25'],
  // Thousands and units stay what they are.
  ['=C3+C3', '2,500'],
  ['=C3/1000', '1250'],
  ['=C4/10000', '0.015'],
  ['=C4*B1/10000', '15,000 '],
  // A price for each square metre, and a whole one.
  ['=D1*2', '25.00 €/m²'],
  ['=D1*D2', '1000'],
  ['=D1*D3', '1000'],
  ['=SUMPRODUCT(D3:D3,D1:D1)', '1000'],
  // Quarters and eighths, and numbers with powers of ten.
  ['=D4+D5', ' 2/4'],
  ['=D6*D6', '4.00E+06'],
  ['=D1+D2', '92.5'],
  // What is looked up among unlike numbers may be any of them.
  ['=INDEX(B1:B8,MATCH(12,B1:B8,0))', '12'],
  ['=INDEX(B1:C8,3,1)', '5.0%'],
  ['=HLOOKUP(1000000,B1:B3,3,FALSE)', '5.0%'],
  ['=VLOOKUP("Costs",A1:B3,2,FALSE)', '-640000'],
  ['=CHOOSE(2,B1,B2)', '(640,000)'],
  ['=MAX(0,B1)*B3', '50,000 '],
  ['=IF(B1>0,0,B3)', '0.0%'],
  ['=IF(B1>0,B3,B1)', '0.05'],
  ['=Growth*B1', '50,000 '],
  ['=A1', 'Sales'],
  ['=EOMONTH(C5,1)', 'Feb 26'],
  ['=B5+C5', 'Feb 26'],
])('in a model of a business, %s shows %s', (formula, shown) => {
  const { ws, workbook } = makeWorkbook({
    ...{ A1: 'Sales', B1: '1000000', A2: 'Costs', B2: '-640000', A3: 'Growth', B3: '0.05', B4: '0.003', B5: '12' },
    ...{
      B6: '38.5',
      B7: '85.5',
      B8: '1000000',
      C1: '$2.50',
      C2: '$1.00',
      C3: '1250000',
      C4: '150',
      C5: '1/31/2026',
      C6: '2',
      D1: '12.5',
      D2: '80',
      D3: '80',
      D4: '0.25',
      D5: '0.25',
      D6: '2000',
    },
  });
  // B1 and B8 hold the same number, but B8 gets no format here: that alone makes B2/B1 show -0.64
  // and B2/B8 (0.64). The last comma in the format of C3 hides three digits, so 2500000 shows as
  // 2,500, while C3/1000 really is 1250.
  const codes = {
    ...{ 'A1:B2': bracketed, B3: '0.0%', B4: '0.0%_);[Red]\\(0.0%\\)', B5: '0', B6: '0.0', B7: '#,##0.00' },
    ...{ D1: '0.00" €/m²"', D2: '0" m²"', D4: '# ?/4', D5: '# ?/8', D6: '0.00E+00' },
    ...{ C3: '#,##0,', C4: '0" bps"', C5: 'mmm yy', C6: '_(* #,##0_);_(* \\(#,##0\\);_(* "-"_);_(@_)' },
  };
  for (const [name, code] of Object.entries(codes)) ws.getRange2(name)!.setNumFormat(code);
  workbook.dependencyFormulas.addDefNameOpen('Growth', `${ws.getName()}!$B$3`, null, null, 0);
  const cell = ws.getRange2('E9')!;
  // Goes in last, once the formats and the name Growth are there to be used.
  cell.setValue(formula);
  expect(cell.getValue()).toBe(shown);
});
