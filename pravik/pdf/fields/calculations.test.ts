/*
 * Pins down how typed text, values from files and calculation scripts turn into numbers, dates and
 * shown text, mostly as tables of input and expected result. Formatting cases pass through calls
 * that are parsed from script text first, and calculations draw on a small table of named values,
 * so no document or field is needed.
 */
import { expect, test } from 'vitest';
import { readCalculation } from './calculations.ts';
import { enterValue, numberIn, readNumber, showValue, typedValue, valueInFile } from './formatFunctions.ts';
import { readCalls } from './scriptCalls.ts';

// The style decides only where one kind of sign could mean either: "1.234" is 1234 where the comma
// is the decimal sign, but "0.125" stays a fraction, since no group of thousands begins with zero.
test.each([
  ['1.234', 2, 1234],
  ['1.234', 0, 1.234],
  ['1,234', 0, 1234],
  ['1,234', 2, 1.234],
  ['0.125', 2, 0.125],
  ['12.5', 2, 12.5],
  ['1.234.567,89', 2, 1234567.89],
  ['1,234.56', 2, 1234.56],
  ['1,00,000', 0, 100000],
  ['-1 234,5', 3, -1234.5],
  ['3.4.1975', 2, null],
])('%s is read as people with the number style %i mean it', (text, style, value) => {
  expect(readNumber(text, style)).toBe(value);
});

// A currency turns "1.250" into 1250, while a unit such as kg leaves it 1.25.
test.each([
  ['1.234,50 €', 1234.5],
  ['1.250 €', 1250],
  ['1.250 EUR', 1250],
  ['-€1,250', -1250],
  ['1.250 kg', 1.25],
  ['Fr. 100', 100],
  ['Rs.500', 500],
  ['12 Std.', 12],
  ['$.50', 0.5],
  ['-$5', -5],
  ['€ -5', -5],
  ['-Fr. 5', -5],
  ['pre-tax 5', 5],
  ['(5.00)', -5],
  ['5,-', 5],
  ['1’234.50', 1234.5],
  ['none', 0],
])('%s counts in sums', (text, value) => {
  expect(numberIn(text)).toBe(value);
});

test('who comes back to a number sees it as it is typed, and leaves it as it is', () => {
  const calls = readCalls('AFNumber_Keystroke(3, 2, 0, 0, "", true);')!;
  const typed = typedValue(calls, '12.345');
  expect([typed, enterValue(calls, typed)]).toEqual(['12,345', '12.345']);
  // The comma style of the keystroke call makes "1,250" the value 1.250, which two decimals show
  // as "1,25".
  expect(showValue(readCalls('AFNumber_Format(2, 2)')!, valueInFile(calls, '1,250'))).toBe('1,25');
});

test.each([
  ['3.5.24', 'dd/mm/yyyy', '03/05/2024'],
  ['Friday 3.5.2024', 'dd/mm/yyyy', '03/05/2024'],
  ['3 May 2024', 'mm/dd/yyyy', '05/03/2024'],
  ['2024-05-03', 'dd/mm/yyyy', '03/05/2024'],
  // Not the first of March.
  ['3. Mai 2024', 'mm/dd/yyyy', null],
])('the date %s in the form %s is %s', (typed, form, value) => {
  expect(enterValue(readCalls(`AFDate_KeystrokeEx("${form}")`)!, typed)).toBe(value);
});

// Multiplying 1.005 by 100 gives slightly less than 100.5, so plain rounding would lose a cent
// here.
test('numbers are rounded as people round', () => {
  const shown = (value: string): string => showValue(readCalls('AFNumber_Format(2, 1, 0, 0, "", true);')!, value);
  expect(['0.285', '1.005', '-2.675', '0.284'].map(shown)).toEqual(['0.29', '1.01', '-2.68', '0.28']);
  expect(showValue(readCalls('AFPercent_Format(0, 0)')!, '0.145')).toBe('15%');
});

// An empty field is skipped in a sum but divides as zero, which leaves an empty result. The code
// "01234" keeps its zero when joined to text, yet SUM counts it as 1234: 2 + 1000.5 + 1234 =
// 2236.5.
test.each([
  ['/** BVCALC a * b EVCALC **/ event.value=AFMakeNumber(getField("a").value)*AFMakeNumber(getField("b").value)', '6'],
  ['event.value = this.getField("a").value * 1.19;', '2.38'],
  ['event.value = (getField("a").value + getField("b").value) / 2 - 1', '1.5'],
  ['event.value = getField("a").value / getField("none").value;', ''],
  ['event.value = getField("code").value + " " + getField("town").value;', '01234 Ulm'],
  ['event.value = getField("a").value + getField("none").value + getField("b").value;', '5'],
  ['event.value = getField("phone").value;', '+49 731 12'],
  ['event.value = 0.1 + 0.2 - 0.3;', '0'],
  ['AFSimple_Calculate("SUM", "a, b");', '5'],
  ['AFSimple_Calculate("SUM", new Array("a", "price", "code"));', '2236.5'],
])('%s gives %s', (script, value) => {
  const values: Readonly<Record<string, string>> = {
    a: '2',
    b: '3',
    code: '01234',
    town: 'Ulm',
    none: '',
    price: '1.000,50 €',
    phone: '+49 731 12',
  };
  expect(readCalculation(script)!.work((name) => [values[name]!])).toBe(value);
});

test('a script that does more is not taken for a calculation', () => {
  // Without a limit on depth, brackets in such numbers would exhaust the call stack; the readers
  // have to answer null instead of throwing.
  const [endless, nested] = [`event.value = ${'('.repeat(50_000)}`, `AFSimple_Calculate("SUM", ${'['.repeat(50_000)}`];
  for (const script of [
    'if (a) event.value = 1;',
    'event.value = 1; app.alert(1)',
    'event.value = f(1)',
    endless,
    nested,
  ])
    expect(readCalculation(script)).toBeNull();
});
