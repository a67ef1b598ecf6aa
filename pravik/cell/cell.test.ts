/*
 * Checks what cells, rows, columns and whole sheets do with typed text, formats, sorting, merging
 * and removal, and that history takes such changes back and makes them again. Many tests build a
 * sheet from a map of addresses and texts, change it through a range or a cell, and compare shown
 * values or the lines of dumpSheet, which hold content and look together. The culture is state
 * that all tests share and that decides how text is read and shown, so a test that sets another
 * one has to return to 1033.
 */
import { beforeEach, expect, it, onTestFinished } from 'vitest';
import { c_oKweSortOptions } from '../common/base/codes/sorting.ts';
import '../common/index.ts';
import './index.ts';
import { c_oKweBorderStyles } from '../common/base/codes/cellFormatting.ts';
import { align_Center } from '../common/base/codes/textFormatting.ts';
import { CellValueType } from '../common/numbers/constants.ts';
import { cultureOfTag, setCurrentCultureInfo } from '../common/numbers/culture.ts';
import { c_oKweChangeTextCaseType } from '../common/text/textCase.ts';
import { Range } from './base/Range.ts';
import { Hyperlink } from './sheet/links/Hyperlink.ts';
import type { WorksheetRange } from './sheet/ranges/WorksheetRange.ts';
import type { Worksheet } from './sheet/Worksheet.ts';
import { CMultiTextElem } from './strings/CMultiTextElem.ts';
import { Border, BorderProp } from './styles/Border.ts';
import { createRgbColor } from './styles/colors.ts';
import { Fill } from './styles/Fill.ts';
import { Font } from './styles/Font.ts';
import { dumpSheet, makeWorkbook, reopen } from './testing/workbooks.ts';

/**
 * Each call makes a new Font, so a test may change the one it gets without touching another's.
 */
const bold = (): Font => Object.assign(new Font(), { fn: 'Arial', fs: 10, b: true });
const red = (): Fill => {
  const fill = new Fill();
  fill.fromColor(createRgbColor(255, 0, 0));
  return fill;
};

/** Thin lines around a range, thick ones between its cells. */
function thinLines(): Border {
  const border = new Border();
  for (const side of ['l', 't', 'r', 'b', 'ih', 'iv'] as const) {
    border[side] = new BorderProp();
    // For B2 in the corner of B2:C3 this gives "t1r2b2l1" in a dump: top and left are outer sides,
    // right and bottom are inner ones.
    border[side].setStyle(side.startsWith('i') ? c_oKweBorderStyles.Medium : c_oKweBorderStyles.Thin);
  }
  return border;
}

// A leading quote makes a text of what follows, so '007 keeps its zeros. Sixteen significant
// digits stay a text too, digit for digit, while a one followed by seventeen zeros is read as a
// number and shown as 1E+17.
it.each([
  ['12.50', CellValueType.Number, '12.5'],
  ['true', CellValueType.Bool, 'TRUE'],
  ['#n/a', CellValueType.Error, '#N/A'],
  ['#FIELD!', CellValueType.Error, '#FIELD!'],
  ["'007", CellValueType.String, '007'],
  ['25%', CellValueType.Number, '25%'],
  ['1/2/2024', CellValueType.Number, '1/2/2024'],
  ['two words', CellValueType.String, 'two words'],
  ['4539148803436467', CellValueType.String, '4539148803436467'],
  ['100000000000000000', CellValueType.Number, '1E+17'],
])('reads the typed text %s', (text, type, shown) => {
  const { ws } = makeWorkbook({ A1: text });
  ws._getCell(0, 0, (cell) => {
    expect(cell.getType()).toBe(type);
    expect(cell.getValue()).toBe(shown);
  });
});

// Each text goes into two cells with the format "@": A1, which held the number 7, and B1, which
// was empty. Only A1 may come out as a number, and only for texts that look like plain amounts:
// "1,234.5" becomes 1,234.50 there and stays as typed in B1. Leading zeros, a plus sign, exponents
// and what could be a date remain text in both.
it.each([
  ['12', CellValueType.Number, '12'],
  ['1.10', CellValueType.Number, '1.10'],
  ['1,234.5', CellValueType.Number, '1,234.50'],
  ['-.05', CellValueType.Number, '-0.05'],
  ['5%', CellValueType.Number, '5%'],
  ['$5', CellValueType.Number, '$5'],
  ['007', CellValueType.String, '007'],
  ['+49', CellValueType.String, '+49'],
  ['1E5', CellValueType.String, '1E5'],
  ['3-4', CellValueType.String, '3-4'],
  ['1/2', CellValueType.String, '1/2'],
  ['4539148803436467', CellValueType.String, '4539148803436467'],
  ['=A2', CellValueType.String, '=A2'],
])('%s in a cell for texts takes the place of a number as one, if it is no code', (text, type, shown) => {
  const { ws } = makeWorkbook({ A1: '7', B1: '' });
  const [filled, empty] = ['A1', 'B1'].map((name) => ws.getRange2(name)!);
  for (const cell of [filled!, empty!]) {
    // The format has to be there before the text is typed, since it has a say in how the text is
    // read.
    cell.setNumFormat('@');
    cell.setValue(text);
  }
  expect([filled!.ofFirstCell((cell) => cell.getType()), filled!.getValue()]).toEqual([type, shown]);
  expect([empty!.ofFirstCell((cell) => cell.getType()), empty!.getValue()]).toEqual([CellValueType.String, text]);
});

// Numbers count days: 0.5 is noon, 1.5 is 36 hours, and 45323.5 is noon on 1 February 2024. The
// text for editing tells more than h:mm shows, as typing it again must not lose the day or the
// seconds.
it.each([
  [0.5, '12:00:00 PM'],
  [1.5, '36:00:00'],
  [45_323.5, '2/1/2024 12:00:00'],
])('a cell with the format h:mm and %s is edited as %s, which gives the same', (number, text) => {
  const cell = makeWorkbook({ A1: String(number) }).ws.getRange2('A1')!;
  cell.setNumFormat('h:mm');
  expect(cell.getValueForEdit()).toBe(text);
  cell.setValue(text);
  expect(cell.getValueWithoutFormat()).toBe(String(number));
});

// The typed text is one minute and 23.45 seconds. For editing, the hours are written out as 0, so
// three parts stand there instead of two.
it('gives the time of a race for editing as people write it, with its hundredths', () => {
  const cell = makeWorkbook({ A1: '1:23.45' }).ws.getRange2('A1')!;
  expect([cell.getValue(), cell.getValueForEdit()]).toEqual(['01:23.45', '0:01:23.45']);
});

// The cell's format decides here: -3/4 is read as -0.75, with a free denominator as well as with
// one fixed to 4.
it.each(['# ?/?', '#\\ ?/4'])('takes a fraction for a number where the cell has fractions as %s', (format) => {
  const { ws } = makeWorkbook();
  const cell = ws.getRange2('A1')!;
  cell.setNumFormat(format);
  cell.setValue('-3/4');
  expect(cell.getValueWithoutFormat()).toBe('-0.75');
});

// In Finnish, culture 1035, dates and times are both written with points, so 18.05.00 could be a
// day as well. The format h:mm makes it five past six in the evening.
it('takes figures for a time where the cell has times, and times are written with points', () => {
  setCurrentCultureInfo(1035);
  const cell = makeWorkbook().ws.getRange2('A1')!;
  cell.setNumFormat('h:mm');
  cell.setValue('18.05.00');
  expect(cell.getValue()).toBe('18.05');
  setCurrentCultureInfo(1033);
});

// What is typed either keeps the cell's format or brings its own. A date in a percent cell is
// shown as a date, but under yyyy-mm it takes that form. Under 0.00%, "12" is the number twelve
// and shows 1200.00%, while "12%" is 0.12. Under mm:ss.00 a bare 75 counts as seconds and gives
// 01:15.00, and 1:30 under mm:ss is a minute and a half. A time without a day falls on day 0,
// hence 1/0/1900.
it.each([
  ['0%', '1/5/2026', '1/5/2026'],
  ['0.00%', '$5', '$5'],
  ['0.00E+00', '10:30', '10:30'],
  ['0.00%', '12%', '12.00%'],
  ['0.00%', '12', '1200.00%'],
  ['0.0%_);\\(0.0%\\)', '12%', '12.0% '],
  ['0.0%_);\\(0.0%\\)', '1/5/2026', '1/5/2026'],
  ['#\\ ?/4', '1/5/2026', '1/5/2026'],
  ['yyyy-mm', '1/5/2026', '2026-01'],
  ['mmm-yy', '7:45', '7:45'],
  ['h:mm', '1/5/2026', '1/5/2026'],
  ['General', '-1:30', '-1:30'],
  ['m/d/yyyy h:mm', '7:45', '1/0/1900 7:45'],
  ['#,##0.00', '$5', '5.00'],
  ['mm:ss.00', '58.45', '00:58.45'],
  ['mm:ss.00', '75', '01:15.00'],
  ['mm:ss.00', '1:23.4', '01:23.40'],
  ['mm:ss', '1:30', '01:30'],
  ['mm:ss', '7:5', '07:05'],
  ['[mm]:ss', '90:15', '90:15'],
  ['h:mm', '7.30', '7:30'],
])('a cell with the format %s into which %s is typed shows %s', (format, text, shown) => {
  const cell = makeWorkbook({}).ws.getRange2('A1')!;
  cell.setNumFormat(format);
  cell.setValue(text);
  expect(cell.getValue()).toBe(shown);
});

// A unit typed after the number is dropped if it is the one in the format, so "0,75 l" gives 0.75,
// while "5 ml" stays a text in a cell for "l". Formats that divide by a thousand with a comma take
// no unit: "5k" stays a text. A point is accepted as decimal where it can't group thousands, so
// "12.5" is 12.5, but "1.250" is 1250.
it.each([
  ['0.00#" l"', '0,75 l', '0.75', '0,75 l'],
  ['0.0" °C"', '-5°C', '-5', '-5,0 °C'],
  ['"Nr. "0', 'Nr. 7', '7', 'Nr. 7'],
  ['0.00" l"', '5 ml', '5 ml', '5 ml'],
  ['0.0,"k"', '5k', '5k', '5k'],
  ['[<1000]0" kg";0.0," kg"', '1500 kg', '1500 kg', '1500 kg'],
  ['0.0" kg"', '12.5 kg', '12.5', '12,5 kg'],
  ['#,##0.00 "£"', '€12.50', '12.5', '12,50 £'],
  ['#,##0.00 "£"', '9.90 £', '9.9', '9,90 £'],
  ['0.00" €/m²"', '12,50 €/m²', '12.5', '12,50 €/m²'],
  ['0.000', '3.1416', '3.1416', '3,142'],
  ['#,##0.00 "€"', '12.5', '12.5', '12,50 €'],
  ['#,##0.00 "€"', '9.90 €', '9.9', '9,90 €'],
  ['0.00E+00', '1.234E-7', '1.234e-7', '1,23E-07'],
  ['#,##0.00 "€"', '1.250', '1250', '1.250,00 €'],
])('where commas are decimal, a cell with the format %s takes %s for %s', (format, text, value, shown) => {
  setCurrentCultureInfo(cultureOfTag('de-DE')!);
  const cell = makeWorkbook({}).ws.getRange2('A1')!;
  cell.setNumFormat(format);
  cell.setValue(text);
  // The value without format is written with a point in this culture too; only the shown text has
  // the comma.
  expect([cell.getValueWithoutFormat(), cell.getValue()]).toEqual([value, shown]);
  setCurrentCultureInfo(1033);
});

/**
 * Each edit gets the range B2:C3 and its sheet, which holds "one" in A1, "5" in B2 and "x" in C3.
 * The line is one that the dump must contain afterwards. Two rows inserted before row 2, for
 * example, bring the 5 from B2 to B4, and without the first two rows the x goes from C3 to C1. An
 * edit that returns something is wrapped in `void`.
 */
const edits: readonly (readonly [name: string, edit: (range: WorksheetRange, ws: Worksheet) => void, line: string])[] =
  [
    ['a value', (range) => range.setValue('new'), 'B2 new'],
    ['an address', (range) => range.setValue('www.example.org'), 'C3 www.example.org -> http://www.example.org'],
    ['a formula', (range) => range.setValue('=A1+1'), 'B2  =A1+1'],
    ['bold', (range) => range.setBold(true), 'B2 5 bold'],
    ['a fill', (range) => range.setFill(red()), 'B2 5 on ff0000'],
    ['a number format', (range) => range.setNumFormat('0.00'), 'B2 5.00 0.00'],
    ['merged cells', (range) => range.merge(), 'merged B2:C3'],
    ['a removed cell', (range) => range.cleanAll(), 'A1 one'],
    ['the width of a column', (_, ws) => ws.setColWidth(20, 1, 1), 'col 1: 20'],
    ['a hidden row', (_, ws) => ws.setRowHidden(true, 1, 1), 'row 1:  hidden'],
    ['the height of a row', (_, ws) => ws.setRowHeight(30, 0, 2), 'row 2: 30'],
    ['inserted rows', (_, ws) => void ws.insertRowsBefore(1, 2), 'B4 5'],
    ['inserted columns', (_, ws) => void ws.insertColsBefore(0, 1), 'C2 5'],
    ['removed rows', (_, ws) => ws.removeRows(0, 1), 'C1 x'],
    ['removed columns', (_, ws) => ws.removeCols(1, 1), 'B3 x'],
    ['inserted cells', (range) => void range.addCellsShiftRight(), 'D2 5'],
    ['removed cells', (range) => void range.deleteCellsShiftLeft(), 'A1 one'],
    ['sorted rows', (_, ws) => void ws._doSort(ws.getRange2('A1:C3')!, c_oKweSortOptions.Ascending, 2), 'C1 x'],
    [
      'a row that others have sorted to below all rows',
      (_, ws) => ws.getRange2('A1:C9')!.orderCells(new Range(0, 0, 2, 8), [0, 8], [8, 0], false),
      'A9 one',
    ],
    ['the border of a range', (range) => range.setBorder(thinLines()), 'B2 5 t1r2b2l1'],
    ['the font of a column', (_, ws) => ws.getRange2('B:B')!.setItalic(true), 'B2 5 italic'],
  ];

it.each(edits)('takes back, makes again and saves %s', (_name, edit, line) => {
  const { workbook, ws, history } = makeWorkbook({ A1: 'one', B2: '5', C3: 'x' });
  const before = dumpSheet(ws);
  edit(ws.getRange2('B2:C3')!, ws);
  const after = dumpSheet(ws);
  expect(after).toContain(line);
  // However many cells an edit touches, it must be a single point, because the one Undo below has
  // to take back all of it.
  expect(history.Points).toHaveLength(1);
  history.Undo();
  // Formats of cells that there were not stay behind as cells without content.
  const withoutEmpty = (lines: string[]): string[] => lines.filter((text) => !/^[A-Z]+\d+ ?$/.test(text));
  // The lines from before need no filter: a sheet made of values alone has no cell without
  // content.
  expect(withoutEmpty(dumpSheet(ws))).toEqual(before);
  history.Redo();
  expect(withoutEmpty(dumpSheet(ws))).toEqual(withoutEmpty(after));
  // The reopened workbook must give the same lines, so what the edit changed has to get through
  // saving and reading.
  expect(withoutEmpty(dumpSheet(reopen(workbook).getWorksheet(0)!))).toEqual(withoutEmpty(after));
});

let ws: Worksheet;
// This runs before each test of the file. A test that needs filled cells either assigns to `ws` or
// declares one of its own, which hides this one.
beforeEach(() => {
  ({ ws } = makeWorkbook());
});

it('gives a new cell the format of its row, else that of its column', () => {
  ws.getRange2('B:B')!.setBold(true);
  // The column is bold already when the row turns italic, so B3, where they cross, gets both,
  // while B2 has only what the column gives.
  ws.getRange2('3:3')!.setItalic(true);
  ws.getRange2('B2:B3')!.setValue('x');
  expect(dumpSheet(ws)).toEqual(expect.arrayContaining(['B2 x bold', 'B3 x bold italic']));
});

it('hands a nested change the cell that is in use', () => {
  ws._getCell(0, 0, (outer) => {
    outer.setValue('a');
    ws._getCell(0, 0, (inner) => {
      // It has to be the same object, not just the same address: with two objects for one cell,
      // either the text set outside or the bold set inside could get lost.
      expect(inner).toBe(outer);
      inner.setBold(true);
    });
  });
  expect(dumpSheet(ws)).toEqual(['A1 a bold']);
});

it('keeps the fonts of pieces of text until they are all the same', () => {
  const { ws, history } = makeWorkbook();
  ws._getCell(0, 0, (cell) => {
    cell.setValue2([new CMultiTextElem('plain '), new CMultiTextElem('strong', bold())]);
  });
  expect(dumpSheet(ws)).toEqual(['A1 plain strong [plain ][strong*]']);
  // Without formats both pieces look alike, so the cell goes back to one plain text. Undo has to
  // bring the pieces back, not only their fonts.
  ws.getRange2('A1')!.cleanFormat();
  expect(dumpSheet(ws)).toEqual(['A1 plain strong']);
  history.Undo();
  expect(dumpSheet(ws)).toEqual(['A1 plain strong [plain ][strong*]']);
  // A font for the whole cell also ends the pieces; the bold now belongs to the cell, and the
  // brackets are gone from the line.
  ws._getCell(0, 0, (cell) => cell.setFont(bold()));
  expect(dumpSheet(ws)).toEqual(['A1 plain strong bold']);
});

it('changes nothing else in pieces of text that come to look alike', () => {
  const large = Object.assign(bold(), { fs: 20 });
  ws._getCell(0, 0, (cell) => {
    // The clone is needed: without it, `i` would be set on `large` itself, and the second piece
    // would be slanted from the start as well.
    cell.setValue2([
      new CMultiTextElem('slanted', Object.assign(large.clone(), { i: true })),
      new CMultiTextElem('not', large),
    ]);
  });
  // Now both pieces are bold, slanted and of size 20. Size and bold weren't named in this change
  // and must not be lost, and getValue2 still gives two pieces.
  ws.getRange2('A1')!.setItalic(true);
  const looks = ws.getRange2('A1')!.getValue2();
  expect(looks.map(({ format: { fs, b, i } }) => [fs, b, i])).toEqual([
    [20, true, true],
    [20, true, true],
  ]);
});

it('works a change of formats out once for all cells with the same', () => {
  ws.getRange2('A1:C3')!.setAlignHorizontal(align_Center);
  const formats = new Set<unknown>();
  ws._forEachCell((cell) => void formats.add(cell.xfs));
  // A Set tells objects apart by identity, so a size of 1 means that the cells share one `xfs`
  // object, not merely equal ones.
  expect(formats.size).toBe(1);
});

it('walks rows over the columns that have cells there', () => {
  for (const name of ['C6:C9', 'H1:H4']) ws.getRange2(name)!.setValue('x');
  const seen: string[] = [];
  // The cells come row by row. Rows 3 and 4 have a cell in H only, rows 6 and 7 in C only, and row
  // 5 has none, so H comes before C here.
  ws.getRange2('A3:J7')!._foreachNoEmpty((cell) => void seen.push(cell.getName()));
  expect(seen).toEqual(['H3', 'H4', 'C6', 'C7']);
});

it('sorts by value, empty cells last, and moves formulas along', () => {
  ({ ws } = makeWorkbook({
    A1: 'n',
    A2: '10',
    A3: 'b',
    A5: '9',
    A6: 'A',
    B2: '=A2+1',
    B5: '=A5+$A$2',
    A7: '#N/A',
    A8: '#DIV/0!',
  }));
  // The last argument keeps the first row in place as a heading. Below it come numbers, then texts
  // regardless of letter size, then errors in the order they had, and the empty cell last. The row
  // with 9 moves from 5 to 2, so its =A5+$A$2 becomes =A2+$A$2: the relative part follows the row,
  // the fixed part stays.
  ws.getRange2('A1:B8')!.sort(c_oKweSortOptions.Ascending, 0, null, true);
  expect(dumpSheet(ws)).toEqual([
    'A1 n',
    'A2 9',
    'B2  =A2+$A$2',
    'A3 10',
    'B3  =A3+1',
    'A4 A',
    'A5 b',
    'A6 #N/A',
    'A7 #DIV/0!',
  ]);
});

it.each([
  ['sv-SE', ['a', 'z', 'ä']],
  ['de-DE', ['a', 'ä', 'z']],
  // By how their file reads them aloud: "ä" as "ん", "a" as "い".
  ['ja-JP', ['z', 'a', 'ä']],
])('sorts texts as people of %s do', (region, sorted) => {
  setCurrentCultureInfo(cultureOfTag(region)!);
  const { ws, workbook } = makeWorkbook({ A1: 'z', A2: 'ä', A3: 'a' });
  // All three regions get these readings, but only the order for Japanese follows them: "い" comes
  // before "ん", so "a" stands before "ä", and "z", which has no reading, comes first. Each reading
  // covers the one letter from 0 to 1.
  for (const [text, reading] of [
    ['ä', 'ん'],
    ['a', 'い'],
  ] as const)
    workbook.sharedStrings.readings.set(text, `<rPh sb="0" eb="1"><t>${reading}</t></rPh>`);
  ws.getRange2('A1:A3')!.sort(c_oKweSortOptions.Ascending, 0);
  // The culture goes back before the comparison, so that a failure there doesn't leave it set for
  // later tests.
  setCurrentCultureInfo(1033);
  expect(['A1', 'A2', 'A3'].map((name) => ws.getRange2(name)!.getValue())).toEqual(sorted);
});

it('sorts cells with the look that they have from their row, and leaves the borders of columns', () => {
  const { ws, history } = makeWorkbook({ A1: '2', A2: '1', D1: '=A1' });
  ws.getRange2('D:D')!.setBorder(thinLines());
  ws.getRange2('1:1')!.setBold(true);
  const looks = (): string[] =>
    ['A1', 'B1', 'D1', 'A2', 'B2', 'D2'].filter((name) => {
      const { r1, c1 } = ws.getRange2(name)!.bbox;
      const xfs = ws.getCellFormat(r1, c1);
      // A name is kept if the cell is bold and has a border exactly when it lies in column D. The
      // list thus tells where the bold went, and a border that moved or got lost would drop a
      // name.
      return xfs?.font?.b && (xfs.border?.notEmpty() ?? false) === (c1 === 3);
    });
  history.Create_NewPoint();
  // The 2 in A1 goes below the 1, and the bold goes with it into row 2, even in B, where neither
  // row has a value.
  ws._doSort(ws.getRange2('A1:D2')!, c_oKweSortOptions.Ascending, 0);
  expect(looks()).toEqual(['A2', 'B2', 'D2']);
  history.Undo();
  expect(looks()).toEqual(['A1', 'B1', 'D1']);
});

// With 3, 1 and 2 in column A, row 2 goes to the top, row 3 to the middle and row 1 to the end. A
// reference to another sorted row follows that row: in the third case =A1 moves from B2 to B1 and
// becomes =A3, where the 3 now is. Running sums and chains such as =B1+A2 keep their pattern by
// place instead, and A4 or D1, outside the sorted range, stay as they are.
it.each([
  ['=A1*2', '=A2*2', '=A3*2', '=A1*2, =A2*2, =A3*2'],
  ['=SUM($A$1:A1)', '=SUM($A$1:A2)', '=SUM($A$1:A3)', '=SUM($A$1:A1), =SUM($A$1:A2), =SUM($A$1:A3)'],
  ['=A2', '=A1', '=A3', '=A3, =A2, =A1'],
  ['=A1', 'x', '=A3', 'x, =A2, =A3'],
  ['=A1', '=B1+A2', '=B2+A3', '=A1, =B1+A2, =B2+A3'],
  // The first row has no other before it, and numbers count on.
  ['', '=A2-A1', '=A3-A2', ', =A2-A1, =A3-A2'],
  ['1', '=B1+1', '=B2+1', '1, =B1+1, =B2+1'],
  // What isn't sorted, or is as a whole, is named without a "$", too.
  ['=A1*A4', '=A2*A4', '=A3*A4', '=A1*A4, =A2*A4, =A3*A4'],
  ['=A1/SUM(A1:A3)', '=A2/SUM(A1:A3)', '=A3/SUM(A1:A3)', '=A1/SUM(A1:A3), =A2/SUM(A1:A3), =A3/SUM(A1:A3)'],
  ['=A1*D1', '=A2*D1', '=A3*D1', '=A1*D1, =A2*D1, =A3*D1'],
  ['=Other!A1', '=Other!A2', '=Other!A3', '=Other!A2, =Other!A3, =Other!A1'],
])('formulas %s, %s and %s go with their rows when these are sorted, and back', (first, second, third, expected) => {
  const { ws, history } = makeWorkbook({ A1: '3', A2: '1', A3: '2', A4: '4', B1: first, B2: second, B3: third });
  // Lines of other columns become an empty array, which flatMap leaves out. Cutting three
  // characters takes off the name and a blank, which fits rows of one digit.
  const shown = (): string =>
    dumpSheet(ws)
      .flatMap((line) => (line.startsWith('B') ? line.slice(3).trim() : []))
      .join(', ');
  const before = shown();
  history.Create_NewPoint();
  ws._doSort(ws.getRange2('A1:B3')!, c_oKweSortOptions.Ascending, 0);
  expect(shown()).toBe(expected);
  history.Undo();
  expect(shown()).toBe(before);
  history.Redo();
  expect(shown()).toBe(expected);
});

it('sorts what is shown and leaves hidden rows where they are', () => {
  ({ ws } = makeWorkbook({ A1: '4', A2: '1', A3: '3', A4: '2' }));
  ws.setRowHidden(true, 1, 1);
  // Row 2 is hidden and keeps its 1, so only 4, 3 and 2 are put in order, in rows 1, 3 and 4.
  ws.getRange2('A1:A4')!.sort(c_oKweSortOptions.Ascending, 0);
  expect(dumpSheet(ws).filter((line) => line.startsWith('A'))).toEqual(['A1 2', 'A2 1', 'A3 3', 'A4 4']);
});

it('moves links along with their cells when rows are sorted, and takes that back', () => {
  const { ws, history } = makeWorkbook({ A1: 'b', A2: 'c', A3: 'a' });
  for (const [place, address] of [
    ['A1', 'b.org'],
    ['A3', 'a.org'],
    ['B2:C3', 'both.org'],
  ] as const)
    ws.getRange2(place)!.setHyperlink(Object.assign(new Hyperlink(), { Hyperlink: address }), true);
  // The list is sorted as text, so it doesn't matter in which order the manager gives the links.
  const links = (): string[] =>
    ws.hyperlinkManager
      .getAll()
      .map(({ bbox, data }) => `${bbox.getName()} ${data.Hyperlink}`)
      .sort();
  const before = links();
  // Row 3 goes to the top, row 1 to the middle and row 2 to the end. The link on B2:C3 is only
  // partly in the sorted range and breaks up: its cells in B go along to B3 and B1, while C2:C3
  // stays one piece.
  ws.getRange2('A1:B3')!.sort(c_oKweSortOptions.Ascending, 0);
  const after = ['A1 a.org', 'A2 b.org', 'B1 both.org', 'B3 both.org', 'C2:C3 both.org'];
  expect(links()).toEqual(after);
  history.Undo();
  expect(links()).toEqual(before);
  history.Redo();
  expect(links()).toEqual(after);
});

// Taking away a full row or column of the merged A1:B2 leaves a smaller merged area that still has
// the title. Taking A1 alone breaks the shape: the merge ends, the title is gone, and "below"
// moves up to A2.
it.each([
  ['A1:B1', true, ['A1 title', 'merged A1:B1']],
  ['A1:A2', false, ['A1 title', 'merged A1:A2']],
  ['A1', true, ['A2 below']],
])('without %s, merged cells go on showing their text, or are no longer merged', (cells, isUp, left) => {
  const { ws, history } = makeWorkbook({ A1: 'title', A3: 'below' });
  ws.getRange2('A1:B2')!.merge();
  const before = dumpSheet(ws);
  history.Create_NewPoint();
  const range = ws.getRange2(cells)!;
  isUp ? range.deleteCellsShiftUp() : range.deleteCellsShiftLeft();
  expect(dumpSheet(ws)).toEqual(expect.arrayContaining(left));
  // The first line expected is a cell and a second one, if there is one, is a merged area, so the
  // length less one is the number of merges left.
  expect(ws.mergeManager.getCount()).toBe(left.length - 1);
  history.Undo();
  expect(dumpSheet(ws)).toEqual(before);
});

it.each(['rows', 'columns', 'cells'])('is as long as before when removed %s are back', (kind) => {
  const { ws, history } = makeWorkbook({ A1: '1', C4: '2' });
  const ends = (): number[] => [ws.getRowsCount(), ws.getColsCount()];
  const name = { rows: '1:2', columns: 'A:B', cells: 'A1:C2' }[kind]!;
  // Three rounds are made because an end that moves a little each time would add up. C4 is the
  // last cell, hence four rows and three columns at the end.
  for (let time = 0; time < 3; time++) {
    history.Create_NewPoint();
    ws.shiftCells(ws.getRange2(name)!.bbox, kind === 'columns', false);
    history.Undo();
  }
  expect(ends()).toEqual([4, 3]);
});

it('gives a new sheet a name that differs by more than the size of letters', () => {
  const { workbook, ws } = makeWorkbook();
  ws.setName('SHEET2');
  expect(workbook.createWorksheet().getName()).toBe('Sheet1');
  // "Sheet2" is passed over, as it differs from "SHEET2" only in the size of its letters.
  expect(workbook.createWorksheet().getName()).toBe('Sheet3');
});

it('takes the format of all columns away with that of the whole sheet', () => {
  const whole = ws.getWholeRange();
  whole.setBold(true);
  whole.cleanFormat();
  // A new cell takes the format of its column, so bold left behind on the columns would show up
  // here.
  ws.getRange2('D4')!.setValue('x');
  expect(dumpSheet(ws)).toEqual(['D4 x']);
});

it('changes and takes away what rows, columns and cells look like on a sheet with a colour', () => {
  const { ws, workbook, history } = makeWorkbook({ A1: 'x' });
  // Each name in the text is replaced by its look and the commas stay, so "C3, D3" can be compared
  // as "red, none".
  const look = (names: string, sheet = ws): string =>
    names.replace(/\w+/g, (name) => {
      const { r1, c1 } = sheet.getRange2(name)!.bbox;
      const { fill, font } = sheet.getCellFormat(r1, c1) ?? {};
      return (fill?.bg() ? 'red' : 'none') + (font?.b ? ' bold' : '');
    });
  ws.getWholeRange().setFill(red());
  ws.getRange2('D:D')!.setFill(null);
  ws.getRange2('3:3')!.setBold(true);
  expect(look('C3, D3, C4, D4')).toBe('red bold, none bold, red, none');
  // Each of the three changes above is a step of its own, so this takes back only the bold of row
  // 3; the red sheet and the column without a fill remain.
  history.Undo();
  expect(look('C3, D3')).toBe('red, none');
  for (const [cleared, names] of [
    ['5:5', 'C5, C6'],
    ['F:F', 'F9, G9'],
    ['B7:B8', 'B8, B9'],
  ] as const) {
    // In each pair the first name lies in the cleared part and the second just outside it. The
    // cleared part must not fall back to the sheet's red, neither here nor after reopening, so
    // having no fill needs to be stored as such.
    ws.getRange2(cleared)!.cleanFormat();
    expect(look(names)).toBe('none, red');
    expect(look(names, reopen(workbook).getWorksheet(0)!)).toBe('none, red');
    history.Undo();
    expect(look(names)).toBe('red, red');
  }
});

it('shows a value in joined cells as it was shown in its own', () => {
  const { ws, history } = makeWorkbook({ B2: '12%', C2: 'x' });
  ws.getRange2('B2')!.setBold(true);
  ws.getRange2('B2')!.setBorder(thinLines());
  history.Create_NewPoint();
  ws.getRange2('A2:C2')!.merge();
  // The first value found moves to A2 with its bold and percent format, and the "x" in C2 is given
  // up. The whole line is compared, so the borders of B2 must not come along.
  expect(dumpSheet(ws)).toContain('A2 12% bold 0%');
  history.Undo();
  expect(ws.getRange2('A2')!.getValue()).toBe('');
});

// Two neighbours share a line, and each can have it on its own side. Clearing C:C therefore has to
// reach the right side of B3, and clearing C3 the bottom of C2, though these cells are outside the
// cleared range.
it.each([
  ['B:B', 'C:C', 'r', 'B3'],
  ['2:2', '3:3', 'b', 'C2'],
  ['A:XFD', 'C:C', 'l', 'D3'],
  ['A:XFD', '3:3', 't', 'C4'],
  ['A:XFD', 'C3', 'b', 'C2'],
  ['B:B', 'C3', 'r', 'B3'],
] as const)('after lines for %s, %s without any has none from its neighbours either', (lined, cleared, side, name) => {
  const { ws, history } = makeWorkbook();
  const line = (): number | undefined => {
    const { r1, c1 } = ws.getRange2(name)!.bbox;
    return ws.getCellFormat(r1, c1)?.border?.[side]?.s;
  };
  ws.getRange2(lined)!.setBorder(thinLines());
  const before = line();
  expect(before).not.toBe(c_oKweBorderStyles.None);
  ws.getRange2(cleared)!.setBorder(null);
  // It has to be None itself. `line` gives undefined where there is no border at all, and that
  // wouldn't pass.
  expect(line()).toBe(c_oKweBorderStyles.None);
  history.Undo();
  expect(line()).toBe(before);
});

it('leaves the colour of a column in rows with a height when the whole sheet gets lines', () => {
  ws.getRange2('B:B')!.setFill(red());
  ws.setRowHeight(30, 4, 4, true);
  ws.getWholeRange().setBorder(thinLines());
  // Row index 4 has a height of its own and row index 5 has none; both must end up with the
  // column's red and the inner line, as neither lies at the edge of the sheet.
  for (const row of [4, 5]) {
    const { fill, border } = ws.getCellFormat(row, 1)!;
    expect([fill?.bg()?.rgb, border?.t?.s]).toEqual([0xff0000, c_oKweBorderStyles.Medium]);
  }
});

it('takes formats of the whole sheet back from rows, columns and cells that have come since', () => {
  const { ws, history } = makeWorkbook();
  // Looks along the diagonal A1, B2, C3 and D4, which meets a plain cell, column B, row 3 and the
  // cell filled last. Only bold and height are compared, not italic.
  const looks = (): unknown => [0, 1, 2, 3].map((at) => [!!ws.getCellFormat(at, at)?.font?.b, ws.getRowHeight(at)]);
  // The order matters: column B and row 3 get italics after the sheet became bold, and D4 gets its
  // value after the formats were cleared. Undo has to reach these later entries too. The first
  // step spans the sheet, whose last row has the index 1,048,575.
  const steps = [
    () => ws.setRowHeight(30, 0, 1_048_575),
    () => ws.getWholeRange().setBold(true),
    () => ws.getRange2('B:B')!.setItalic(true),
    () => ws.getRange2('3:3')!.setItalic(true),
    () => ws.getWholeRange().cleanFormat(),
    () => ws.getRange2('D4')!.setValue('1'),
  ];
  const states = steps.map((step) => {
    const before = looks();
    history.Create_NewPoint();
    // The transaction makes each step one point, whatever it changes inside, so that one Undo
    // below belongs to one step.
    history.StartTransaction();
    step();
    history.EndTransaction();
    return before;
  });
  // The states are walked from the last step to the first, each compared with how things looked
  // before that step.
  for (const state of states.reverse()) {
    history.Undo();
    expect(looks()).toEqual(state);
  }
});

it('stores an outline level that is cut to the deepest there is', () => {
  // The 5 is kept and the 9 is cut to 7. The row is fetched again for the check, so the cut level
  // must have been stored.
  for (const level of [5, 9]) ws._getRow(2, (row) => row.setOutlineLevel(level));
  ws._getRow(2, (row) => expect(row.getOutlineLevel()).toBe(7));
});

it.each([
  [c_oKweChangeTextCaseType.UpperCase, 'IT’S ONE. two?'.toUpperCase()],
  [c_oKweChangeTextCaseType.SentenceCase, 'It’s one. Two?'],
  [c_oKweChangeTextCaseType.CapitalizeWords, 'It’s One. Two?'],
  [c_oKweChangeTextCaseType.ToggleCase, 'IT’S oNE. TWO?'],
])('writes letters in case %s, and keeps the fonts of pieces', (type, text) => {
  ws._getCell(0, 0, (cell) => {
    // The word "One" is split between the fonts, so cases have to be worked out over the whole
    // text: done piece by piece, "ne" would get a capital as a word of its own. The "s" after the
    // apostrophe doesn't begin a word either.
    cell.setValue2([new CMultiTextElem('it’s O'), new CMultiTextElem('ne. two?', bold())]);
    cell.changeTextCase(type);
    expect(cell.getValue()).toBe(text);
    expect(cell.multiText).toHaveLength(2);
  });
});

it('writes letters as the region does', () => {
  setCurrentCultureInfo(1055);
  // Unlike a last line of the test, this also runs when an expectation fails.
  onTestFinished(() => void setCurrentCultureInfo(1033));
  ws._getCell(0, 0, (cell) => {
    cell.setValue('izmir ve ısparta');
    for (const [type, text] of [
      [c_oKweChangeTextCaseType.UpperCase, 'İZMİR VE ISPARTA'],
      [c_oKweChangeTextCaseType.LowerCase, 'izmir ve ısparta'],
      [c_oKweChangeTextCaseType.CapitalizeWords, 'İzmir Ve Isparta'],
    ] as const) {
      // Each change starts from what the one before left. Lower case thus has to lead from "İ" and
      // "I" back to "i" and "ı", the Turkish pairs.
      cell.changeTextCase(type);
      expect(cell.getValue()).toBe(text);
    }
  });
});

it('writes "ß" as two large letters, also in a text of several fonts', () => {
  ws._getCell(0, 0, (cell) => {
    cell.setValue2([new CMultiTextElem('Straße '), new CMultiTextElem('süd', bold())]);
    // The first piece grows from seven characters to eight. Cutting the new text at the old
    // lengths would push its blank into the second piece.
    cell.changeTextCase(c_oKweChangeTextCaseType.UpperCase);
    expect(cell.multiText?.map(({ text }) => text)).toEqual(['STRASSE ', 'SÜD']);
  });
});

it.each([1031, 1033])('gives for editing what is the same once typed, in culture %i', (culture) => {
  setCurrentCultureInfo(culture);
  const times = { A5: '1:23.45', A6: '11:02:59.9', A7: '-0:58.07', A8: '2026-02-01 20:30:00.5' };
  const { ws } = makeWorkbook({ A1: '25:30', A2: '20:30', A3: '2026-02-01 20:30', A4: '5%', ...times });
  for (const name of ['A1', 'A2', 'A3', 'A4', ...Object.keys(times)]) {
    const cell = ws.getRange2(name)!;
    const before = [cell.getValue(), cell.getValueWithoutFormat()];
    // What the cell offers for editing is typed back unchanged, and neither the shown text nor the
    // number may move. The times include more than a day, a negative one and fractions of seconds,
    // where a shortened text would lose something.
    cell.setValue(cell.getValueForEdit());
    expect([cell.getValue(), cell.getValueWithoutFormat()]).toEqual(before);
  }
  setCurrentCultureInfo(1033);
});

it('selects joined cells together, though a file has one of them selected', () => {
  const { ws } = makeWorkbook({ B2: 'x' });
  // The joined cells are B2:D3, and the selection below is C3 alone. It has to grow to the whole
  // area, and the active cell has to move to its upper left corner, B2.
  ws.mergeManager.add(new Range(1, 1, 3, 2));
  ws.selectionRange.assign2(new Range(2, 2, 2, 2));
  ws.selectionRange.takeJoined();
  expect([ws.selectionRange.ranges, ws.selectionRange.activeCell]).toMatchObject([
    [{ r2: 2, c2: 3 }],
    { row: 1, col: 1 },
  ]);
});
