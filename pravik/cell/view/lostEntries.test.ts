/*
 * Checks what happens to entries that a cell reads as something else than was typed, such as a
 * code without its zeros or an amount that became a day. Table rows mostly fill one column of a
 * small workbook, then ask a check about a cell by its row and column counted from 0, so A3 is 2,
 * 0. The typed text is handed over beside the cell, which may hold only what it was read as. How a
 * text is read hangs on the current culture, shared by all tests, so it is set before any cell is
 * filled.
 */
import { afterEach, expect, test } from 'vitest';
import '../../common/index.ts';
import '../index.ts';
import { setCurrentCultureInfo } from '../../common/numbers/culture.ts';
import { startCalculation } from '../calculation/Calculation.ts';
import { makeWorkbook } from '../testing/workbooks.ts';
import {
  amountLost,
  correctsDate,
  dayLost,
  isCodeLost,
  isLeftOut,
  isMeantInThousands,
  isResultLost,
  isThousandLost,
  losesZeros,
} from './lostEntries.ts';

// Tables that set no culture count on 1033, so one left behind by an earlier test would change how
// their entries are read.
afterEach(() => setCurrentCultureInfo(1033));

test.each([
  ['7', '@', true],
  ['007', '@', false],
  ['x', '@', false],
  ['7', 'General', false],
])('%s below a number in a cell for texts is left out of totals, in one as %s: %s', (typed, format, expected) => {
  // The order matters: A1 gets its 1 before the format for texts and so stays a number, while A2
  // gets its format first and takes 7 as a text. The second check, on A1 itself, is false because
  // a number isn't left out.
  const { ws } = makeWorkbook({ A1: '1' });
  ws.getRange2('A1')!.setNumFormat('@');
  const cell = ws.getRange2('A2')!;
  cell.setNumFormat(format);
  cell.setValue(typed);
  expect([isLeftOut(ws, 1, 0), isLeftOut(ws, 0, 0)]).toEqual([expected, false]);
});

// Without spaces, points and commas, a code is a 0 with three more digits at least, or a plus with
// nine. So 007 is too short, and +1,500,000 has seven digits. 0000.5 becomes 00005 and passes that
// pattern, but the cell holds 0.5 and not 5.
test.each([
  ['0612345678', 'General', true, '612345678'],
  ['0612345678', '0', true, '612345678'],
  ['０６０００４２', 'General', true, '600042'],
  ["'01097", 'General', false, '01097'],
  ['01097', '00000', false, '01097'],
  ['01097', '@', false, '01097'],
  ['1097', 'General', false, '1097'],
  ['007', 'General', false, '7'],
  ['0000.5', 'General', false, '0.5'],
  ['+491701234567', 'General', true, '491701234567'],
  ['+1,500,000', 'General', false, '1,500,000'],
])('%s in a cell as %s is a code that loses its zeros: %s', (typed, format, expected, shown) => {
  const { ws } = makeWorkbook({});
  const cell = ws.getRange2('A1')!;
  cell.setNumFormat(format);
  cell.setValue(typed);
  expect([losesZeros(ws, 0, 0, typed), cell.getValue()]).toEqual([expected, shown]);
});

// For 2001.10, the cell above must hold 2001.9 and the one above that 2001.8; for 2001.100, they
// are 2001.99 and 2001.98. The price 12.90 is held as 12.9, which would fit before 12.10, so only
// the missing 12.8 above it tells that no code counts on.
test.each([
  ['2001.8', '2001.9', '2001.10', true],
  ['2001.98', '2001.99', '2001.100', true],
  ['', '2001.7 a–c', '2001.10', true],
  ['', '1998.12.3', '2001.120', true],
  ['', "'1.10", '1.20', true],
  ['1.8', '1.9', "'1.10", false],
  ['1.7', '1.8', '1.10', false],
  ['1.8', '1.9', '1.11', false],
  // Prices.
  ['Price', '12.90', '12.10', false],
  ['Price', '4.90 / pack', '4.50', false],
  ['', 'Price', '1.10', false],
])('below %s and %s, %s loses the zero at the end of a code: %s', (first, above, typed, expected) => {
  const { ws } = makeWorkbook({ A1: first, A2: above });
  ws.getRange2('A3')!.setValue(typed);
  expect(losesZeros(ws, 2, 0, typed)).toBe(expected);
});

// A result has one figure behind the colon, so 3:10 stays a time. With the apostrophe, the typed
// text fails the pattern before the cell is looked at.
test.each([
  ['3:1', 'General', true],
  ['2-1', 'General', true],
  ['3:10', 'General', false],
  ['3:1', '@', false],
  ["'3:1", 'General', false],
])('%s in a cell as %s is a result that becomes a time or a day: %s', (typed, format, expected) => {
  const { ws } = makeWorkbook({});
  const cell = ws.getRange2('A1')!;
  cell.setNumFormat(format);
  cell.setValue(typed);
  expect(isResultLost(ws, 0, 0, typed)).toBe(expected);
});

// Only whole days nearby turn 1-6 into a day. The colon in 3:1 skips that question, and 10-12 is
// itself shown as a day without a year, so it doesn't count as one.
test.each([
  ['1/4/2027', '1-6', false],
  ['1/4/2027', '3:1', true],
  ['10-12', '2-1', true],
])('below %s and another entry, %s is a result that was lost: %s', (first, typed, expected) => {
  const { ws } = makeWorkbook({ A1: first, A2: '1-5', A3: typed });
  expect(isResultLost(ws, 2, 0, typed)).toBe(expected);
});

// 12E5 is a code by its two figures before the E, unless a neighbour has the same number format,
// while 8E5 needs a text beside it that is a code. For 12/5, a text must have the same sign, which
// 555-1234 lacks. A plain number such as 7 is enough only where days have another sign, and never
// for a year of four figures, as in 3/2028.
test.each([
  [1045, 'Batch', '12E5', true],
  [1033, 'Batch', '2E03', true],
  [1033, 'Count', '1E5', false],
  [1033, '2E3', '10E3', false],
  [1045, 'Batch', "'12E5", false],
  [1033, "'3E5", '8E5', true],
  [1033, 'WH-50', '8E5', true],
  [1033, "'3E5", '12-10', true],
  [1045, '7', '12/5', true],
  [1045, '7', '10-12', true],
  [1045, "'12a", '12/5', true],
  [1045, 'FV 1/2027', '2/2027', true],
  [1045, '13/2027', '2/2027', true],
  [1045, '2027-09', '10/2027', false],
  [1045, '7', '3/2028', false],
  [1045, 'House', '12/5', false],
  [1045, '2027', '12/5', false],
  [1045, '3.12.2026', '12/5', false],
  // There, it may be a day in a form.
  [1033, '7', '12/5', false],
  [1033, '12a', '12/5', true],
  [1033, 'Visit 1', '12/5', false],
  [1033, '1st', '12/5', false],
  [1033, '555-1234', '12/5', false],
])('in culture %s, below %s, %s is a code that was lost: %s', (culture, above, typed, expected) => {
  // A2 stays empty on purpose: the search for a neighbour steps over blank cells and reaches A1.
  setCurrentCultureInfo(culture);
  const { ws } = makeWorkbook({ A1: above });
  ws.getRange2('A3')!.setValue(typed);
  expect(isCodeLost(ws, 2, 0, typed)).toBe(expected);
});

// Of 12.50 and 13.90, the first becomes a month and the second can be none, so each shows the
// other to be an amount, whichever is typed last. 31.02 is no day either, but neither of its parts
// is beyond a day or month, so below 3.1. it isn't clearly an amount.
test.each([
  [1031, '12', '4.80', '4,80'],
  [1031, '12', '45.90', '45,90'],
  [1036, '12', '4.80', '4,80'],
  // The first part of a chapter.
  [1036, '4', '4.1', null],
  [1033, '12', '4,80', '4.80'],
  [1031, '12', '4,80', null],
  [1031, '12', '1.250', null],
  [1031, '3.1.', '4.1', null],
  [1031, 'Betrag', '4.80', null],
  [1031, '12.50', '13.90', '13,90'],
  [1031, '13.90', '12.50', '12,50'],
  [1031, '3.1.', '31.02', null],
])('in culture %s, below %s, %s is an amount that was lost: %s', (culture, above, typed, expected) => {
  setCurrentCultureInfo(culture);
  const { ws } = makeWorkbook({ A1: above });
  ws.getRange2('A3')!.setValue(typed);
  expect(amountLost(ws, 2, 0, typed)).toBe(expected);
});

// The cell keeps a look from 4.8, which is a day of a month, while 5.90 is a month of a year. Both
// looks must count as typed ones.
test('an amount is lost in a cell that a lost one has made a day', () => {
  setCurrentCultureInfo(1031);
  const { ws } = makeWorkbook({ A1: '12', A2: '4.8' });
  ws.getRange2('A2')!.setValue('5.90');
  expect(amountLost(ws, 1, 0, '5.90')).toBe('5,90');
});

// 3.75 has too many minutes for a time and proves 3.50 an amount; 3.50 and 3.25 may both be times.
// In 1031, times have colons, so the time above proves nothing.
test.each([
  // Indonesian times have points.
  [1057, '3.50', '3.75', '3,75'],
  [1057, '3.75', '3.50', '3,50'],
  [1057, '3.50', '3.25', null],
  [1057, '3.50', '3', null],
  [1031, '3:50', '3.75', null],
])('in culture %s, beside %s, %s is an amount that was lost: %s', (culture, above, typed, expected) => {
  setCurrentCultureInfo(culture);
  const { ws } = makeWorkbook({ A1: above, A2: typed });
  expect(amountLost(ws, 1, 0, typed)).toBe(expected);
});

// 3,50 matches the corrected figures of the cell, which is enough without a look at its
// neighbours. 4,50 doesn't, and the only neighbour is a time, not an amount.
test('an amount typed over its own figures, which have become a time, is one', () => {
  setCurrentCultureInfo(1057);
  const { ws } = makeWorkbook({ A1: '3.50', A2: '3.25' });
  const corrects = (typed: string): boolean => ws.getCell3(0, 0).ofFirstCell((cell) => correctsDate(ws, cell, typed));
  expect([corrects('3,50'), corrects('4,50')]).toEqual([true, false]);
});

// These formats are set beforehand and differ from those that typing brings, so the cell counts as
// one meant for days or times.
test.each([
  ['dd.mm.yyyy', '24.12'],
  ['h:mm', '8.30'],
])('a cell that is there for %s loses no amount with %s', (format, typed) => {
  setCurrentCultureInfo(1031);
  const { ws } = makeWorkbook({ A1: '12' });
  const cell = ws.getRange2('A2')!;
  cell.setNumFormat(format);
  cell.setValue(typed);
  expect(amountLost(ws, 1, 0, typed)).toBeNull();
});

// The second value is the typed amount where its figures can be told, and otherwise the sample
// 12,50. 1,250 falls to the sample because three decimals may mean thousands, and 5 Mio. because
// of its unit.
test.each([
  ['12 Euro', '12'],
  ['62,50 Euro', '62,50'],
  ['- 62.50 Euro', '-62,50'],
  ['7,50.', '7,50'],
  // Here, these are other amounts, and among hours, this is 8,83.
  ['8:50', '12,50'],
  ['1,250 Euro', '12,50'],
  ['5 Mio. Euro', '12,50'],
  ['3 x 5', '12,50'],
  ['12,50 €', null],
  ['50 %', null],
  ['N85.000', '85.000'],
  ['Rs. 500', '500'],
  ['₦85, 000', '12,50'],
  ['Q3', null],
  ['#5', null],
  ["'12 Euro", null],
  ['ohne', null],
  ['Rp50rb', '12,50', 1057],
  // Alone, it may be a Friday.
  ['Fr. 5', '5', 2055],
])(
  'among the amounts of a total, %s is lost, and people read how to write one: %s',
  (typed, expected, culture = 1031) => {
    // Once A4 holds a plain 7, the same text is no longer lost: having amounts around it isn't
    // enough without a total. In the second workbook, the sum ends at A2, so A3 is found as a cell
    // that the total could take in.
    startCalculation();
    setCurrentCultureInfo(culture);
    const { ws } = makeWorkbook({ A1: '5', A2: typed, A3: '7', A4: '=SUM(A1:A3)' });
    expect(amountLost(ws, 1, 0, typed)).toBe(expected);
    ws.getRange2('A4')!.setValue('7');
    expect(amountLost(ws, 1, 0, typed)).toBeNull();
    const { ws: other } = makeWorkbook({ A1: '5', A2: '7', A3: typed, A4: '=SUM(A1:A2)' });
    expect(amountLost(other, 2, 0, typed), 'right above the total').toBe(expected);
  },
);

// 31/11/2026 stays a text because November has 30 days, while 6/12/26 is read as a day and nothing
// is lost.
test.each([
  ['6.12.26', '31/12/2026'],
  ['6.12.', '31/12/2026'],
  ['2026. 12. 6', '31/12/2026'],
  ['31/11/2026', '31/12/2026'],
  ['6/12/26', null],
  ["'6.12.26", null],
  ['0-3', null],
  ['30-31', null],
  ['soon', null],
])('among days, %s is lost, and people read how to write one: %s', (typed, expected) => {
  // Column B holds the same text below a word: without a day beside it, none is lost.
  setCurrentCultureInfo(2057);
  const { ws } = makeWorkbook({ A1: '5/12/2026', A2: typed, B1: 'Version', B2: typed });
  expect([dayLost(ws, 1, 0, typed), dayLost(ws, 1, 1, typed)]).toEqual([expected, null]);
});

// The only neighbour is the formula, across a blank cell. It is enough for the text 8,30 but not
// for 8:30, which was read as a time.
test('the first time above a total is none that was meant as an amount', () => {
  startCalculation();
  const { ws } = makeWorkbook({ A3: '=SUM(A1:A2)', B3: '=SUM(B1:B2)' });
  for (const [col, typed] of ['8:30', '8,30'].entries()) ws.getCell3(0, col).setValue(typed);
  expect([amountLost(ws, 0, 0, '8:30'), amountLost(ws, 0, 1, '8,30')]).toEqual([null, '8.30']);
});

// Thousands are asked for first, since below R5 both checks would say yes. 2026 counts as a year
// and not as a thousand, and 1,125 has three decimals itself, so 12,500 may have them too.
test.each([
  ['Price', '12,500', 'lost'],
  ['12,50', '12,500', 'lost'],
  ['1,125', '12,500', 'decimal'],
  ['Price', '12,50', 'decimal'],
  ['R5', '12,500', 'thousand'],
  ['8500', '-12,500', 'thousand'],
  ['2026', '12,500', 'lost'],
  ['R5', '12,500', 'decimal', '@'],
  ['R5', '12,500', 'decimal', '"R"0.000'],
])('in South Africa, below %s, %s is read as a %s', (above, typed, expected, format = 'General') => {
  setCurrentCultureInfo(7177);
  const { ws } = makeWorkbook({ A1: above, A2: typed });
  ws.getRange2('A2')!.setNumFormat(format);
  const found = isMeantInThousands(ws, 1, 0, typed) ? 'thousand' : isThousandLost(ws, 1, 0, typed) ? 'lost' : 'decimal';
  expect(found).toBe(expected);
});

test.each([
  ['12', '4.80', '4,80', true],
  ['12', '4.8', '5', true],
  ['12', '12:50', '12,50', true],
  ['12', '4.8', '4.9', false],
  ['3.1.', '4.1', '5', false],
  ['Betrag', '12.50', '12,50', true],
  ['Betrag', '12.50', '12', false],
])('below %s, %s is corrected to the amount %s: %s', (above, typed, entry, expected) => {
  // The entry isn't put into the cell: the check needs the day or time that it is about to
  // replace.
  setCurrentCultureInfo(1031);
  const { ws } = makeWorkbook({ A1: above, A2: typed });
  expect(ws.getCell3(1, 0).ofFirstCell((cell) => correctsDate(ws, cell, entry))).toBe(expected);
});
