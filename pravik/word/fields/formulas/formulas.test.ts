/*
 * Checks how formulas are calculated and how numbers and cell names are read and written, with
 * plain texts in place of a document. Formulas go through one helper that turns a result or an
 * error into a string, so both fit in one table of cases. The other cases call the functions for
 * numbers, pictures and names directly.
 */
import { expect, it } from 'vitest';
import { cultureOfTag } from '../../../common/numbers/index.ts';
import { CFormulaParser } from './CFormulaParser.ts';
import { formulaErrorText } from './formulaErrors.ts';
import { numberInPicture } from './numberPicture.ts';
import { asInFormula, cellName, numberIn, withNumberOf } from './tableNumbers.ts';

function result(formula: string, list = ',', decimal = '.'): string {
  const parser = new CFormulaParser(list, decimal);
  // Null stands for no surrounding content, which is why SUM(ABOVE) ends in the error about
  // tables.
  parser.parse(formula, null);
  // An error from parsing comes first; only without one is the queue calculated, which may return
  // an error of its own, as 1/0 does.
  const error = parser.error ?? parser.parseQueue?.calculate();
  return error ? formulaErrorText(error) : (parser.parseQueue?.resultS ?? '');
}

// Halves go away from zero, and 1.005 must give 1.01 although its binary value lies slightly
// below.
it.each([
  ['1+2*3^2', '19'],
  ['(1+2)*-3', '-9'],
  ['10/4', '2.5'],
  ['2/3', '0.67'],
  ['50%', '0.5'],
  ['SUM(1,2,3)', '6'],
  ['IF(2>1,AVERAGE(2,4),0)', '3'],
  ['ROUND(2.345,2)', '2.35'],
  ['ROUND(-2.5,0)', '-3'],
  ['1.005', '1.01'],
  ['.5+1', '1.5'],
  ['DEFINED(nothing)+DEFINED(1/0)', '0'],
  ['DEFINED(2*(1+1))', '1'],
  ['1/0', '!Zero Divide'],
  ['SUM(ABOVE)', '!The Formula Not In Table'],
  ['2*', '!Syntax Error'],
  ['NONE(1)', '!Syntax Error, NONE'],
  ['मूल्य*2', '!Undefined Bookmark, मूल्य'],
  ['', ''],
])('%s is %s', (formula, value) => {
  expect(result(formula)).toBe(value);
});

it('writes fractions and lists as the user does', () => {
  expect(result('SUM(1,5;2)', ';', ',')).toBe('3,5');
  // A comma still parts the two TRUE here, but begins a fraction between digits: 1 + 1 + 1.5.
  expect(result('SUM(TRUE,TRUE;1,5)', ';', ',')).toBe('3,5');
});

// "5 200 g" gives 5 because a letter follows, so the blank may part two numbers; "15 000.50 €" has
// none and is read whole.
it.each([
  ['1,234.50 €', 1234.5],
  ['($20)', -20],
  ['1’234\u202f567.5', 1234567.5],
  ['-3', -3],
  ['–5,00 €', -5],
  ['Rent – 500', 500],
  ['S/.20', 20],
  ['12,50', 12.5],
  ['1.234,50 €', 1234.5],
  ['0,125', 0.125],
  ['1,234', 1234],
  ['1.234.567 €', 1234567],
  ['15 000.50 €', 15000.5],
  ['5 200 g', 5],
  ['none', null],
  ['3½ points', 3.5],
  ['-2 ¼', -2.25],
  ['½ h', 0.5],
  ['Pipe ½ 12 m', 12],
  ['Pipe ½', null],
  ['4/6', 4],
  ['٩٢', 92],
  ['١٬٢٣٤٫٥ جنيه', 1234.5],
  ['１２，５００円', 12500],
])('finds the number in %s', (text, value) => {
  expect(numberIn(text, '.')).toBe(value);
});

it.each([
  ['12.50', 12.5],
  ['1.234', 1234],
  ['1.234.567', 1234567],
  ['Miete, 1,50', 1.5],
  ['12 500,5 kg', 12500.5],
  ['١٢٬٥٠٠', 12500],
])('finds the number in %s where fractions begin with a comma', (text, value) => {
  expect(numberIn(text, ',')).toBe(value);
});

// The blanks of "000 000 000 00000" are no thousands signs, as five digits follow the last.
it.each([
  ['fr-FR', ',', '# ### ##0,00', 1234567.5, '1 234 567,50'],
  ['fr-FR', ',', '000 000 000 00000', 12345678901234, '123 456 789 01234'],
  ['de-CH', '.', "#'##0.00 'CHF'", 1234.5, "1'234.50 CHF"],
  ['de-DE', ',', '#’##0.00', 1234.5, '1.234,50'],
])('a number in %s with fractions behind "%s" in the picture %s', (language, decimal, picture, number, text) => {
  const shown = numberInPicture(number, picture, decimal, cultureOfTag(language));
  expect(shown.replace(/\s/g, ' ')).toBe(text);
});

it('a fraction in one sign goes with its number', () => {
  // The fraction sign must be replaced too, or "4½ P." would come out.
  expect([withNumberOf('3½ P.', '4', '.'), withNumberOf('3\u202f½', '4', '.'), asInFormula('3½', ',')]).toEqual([
    '4 P.',
    '4',
    '3,5',
  ]);
});

it('knows cells by their names', () => {
  // Rows and columns count from 0, so AA is 1 * 26 + 1 - 1 = 26; three letters are no column.
  expect(['B3', 'AA', '7', 'SUM1'].map(cellName)).toEqual([
    { row: 2, column: 1 },
    { row: null, column: 26 },
    { row: 6, column: null },
    null,
  ]);
});
