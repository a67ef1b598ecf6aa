/*
 * Pins down what number formats show, mostly in tables of code, value and expected text.
 * Spreadsheet codes go through show, which joins the runs of a result into one string with visible
 * marks for blanks and fills; Word and PDF codes go through a helper of their own that calls
 * formatToWord. All of them draw on the one format cache, and the date system and current culture
 * are global too, so tests that change those rely on the reset after each test. The last table
 * checks rounded numbers instead of text.
 */
import { afterEach, describe, expect, it } from 'vitest';
import { setDate1904 } from '../base/globals.ts';
import { CellValueType, g_aCultureInfos, NumFormatType, oNumFormatCache, setCurrentCultureInfo } from './index.ts';

/** The text of a value, with "·" for a blank of some width and "<x>" for a fill. */
function show(code: string, value: number | string, digits?: number): string {
  // The type has to match the value, since it decides whether the text section applies. Leaving
  // out the digits leaves the choice to the format.
  const type = typeof value === 'string' ? CellValueType.String : CellValueType.Number;
  return oNumFormatCache
    .get(code)
    .format(value, type, digits)
    .map(({ text, format }) => (format?.skip ? '·'.repeat(text.length) : format?.repeat ? `<${text}>` : text))
    .join('');
}

// Both settings outlive a test. A 1904 start would shift the dates of later tables, and another
// culture would change their separators.
afterEach(() => {
  setDate1904(false);
  setCurrentCultureInfo(1033);
});

describe('numbers', () => {
  // Some rows guard rounding on decimal digits: 1.005 is stored slightly below its written value,
  // yet has to show 1.01. Others guard a carry: in "##0.0E+0" the exponent moves in steps of
  // three, so 999960 is first 999.96E+3, rounds to 1000.0 and must become "1.0E+6". Beyond fifteen
  // significant digits, zeros are expected.
  it.each([
    ['0', 1234.5, '1235'],
    ['0', -0.4, '-0'],
    ['0.00', 1.005, '1.01'],
    ['0.00', 1234.5678, '1234.57'],
    ['#.##', 0.5, '.5'],
    ['#.##', 12, '12.'],
    ['.00', 1.5, '1.50'],
    ['0.0##', 1.25, '1.25'],
    ['0.#0', 1, '1.00'],
    ['0???', 5, '0005'],
    ['#,##0', 1234567, '1,234,567'],
    ['#,##0', -12, '-12'],
    ['0,000', 12, '0,012'],
    ['#,##0.00', 1e15, '1,000,000,000,000,000.00'],
    ['0', 123456789012345680, '123456789012346000'],
    ['0.00000000000000000000', 0.1, '0.10000000000000000000'],
    ['0%', 0.285, '29%'],
    ['0.00%', -0.12345, '-12.35%'],
    ['0.0,,"M"', 1234567, '1.2M'],
    ['#,##0,', 1234567, '1,235'],
    ['$#,##0.00;[Red]-$#,##0.00', -5, '-$5.00'],
    ['#,##0_);(#,##0)', 5, '5·'],
    ['#,##0_);(#,##0)', -5, '(5)'],
    ['_(* #,##0.00_);_(* \\(#,##0.00\\);_(* "-"??_);_(@_)', 0, '·< >-···'],
    ['_(* #,##0.00_);_(* \\(#,##0.00\\);_(* "-"??_);_(@_)', -1234.5, '·< >(1,234.50)'],
    ['_("$"* #,##0.00_);_("$"* \\(#,##0.00\\);_("$"* "-"??_);_(@_)', 'abc', '·abc·'],
    ['000-00-0000', 123456789, '123-45-6789'],
    ['(###) ###-####', 5551234, '() 555-1234'],
    ['[<=9999999]###-####;(###) ###-####', 2065551234, '(206) 555-1234'],
    ['# ##0', 1234567, '1234 567'],
    ['0.0.0', 1.5, '1.5.0'],
    ['"x"', -5, '-x'],
    ['0"x', 5, '5x'],
    ['0.0 kg', 5, '5.0 kg'],
    ['[>0]"▲"0%;[<0]"▼"0%;0%', -0.05, '▼5%'],
    ['General_)', 5, '5·'],
    ['[$-2000401]#,##0', 1234, '١,٢٣٤'],
    [';;;', 5, ''],
    [';;;', 'abc', ''],
    ['0;;', -5, ''],
    ['0.00;-0.00;"zero"', 0, 'zero'],
    ['0;-0;"zero"', 0.1, '0'],
    ['[$€-407] #,##0.00', 5, '€ 5.00'],
    ['#,##0.00\\ [$€-x-euro2]', 5, '5.00 €'],
    ['[$CHF] 0', 5, 'CHF 5'],
    ['0.00E+00', 12345, '1.23E+04'],
    ['0.00E+00', 0.00012345, '1.23E-04'],
    ['0.00E-00', 12345, '1.23E04'],
    ['0.00e+00', 12345, '1.23e+04'],
    ['0"x"E+0', 12345, '1xE+4'],
    ['0.00E+00', 9.999, '1.00E+01'],
    ['0.00E+00', 0, '0.00E+00'],
    ['##0.0E+0', 12345, '12.3E+3'],
    ['##0.0E+0', 999960, '1.0E+6'],
    ['##0.0E+0', 0.00012345, '123.5E-6'],
    ['0E+0', 1e100, '1E+100'],
    ['0', 1e300, `1${'0'.repeat(300)}`],
  ])('%s of %s is %s', (code, value, text) => {
    expect(show(code, value)).toBe(text);
  });

  // A fraction that vanishes leaves blanks of its own width, three for "?/?". One that rounds up
  // to a whole carries over: 1.99 in eighths is 1 and 8/8, so "2". Given denominators aren't
  // reduced, which makes 1.5 in sixteenths "1 8/16", and without a whole part 1.5 in quarters is
  // "6/4".
  it.each([
    ['# ?/?', 1.5, '1 1/2'],
    ['# ?/?', 5, '5 ···'],
    ['# ?/?', 0, '0 ···'],
    ['# ?/?', 0.5, ' 1/2'],
    ['# ?/?', 0.95, '1 ···'],
    ['# ?/?', -1.25, '-1 1/4'],
    ['# ??/??', 5.25, '5 ·1/4·'],
    ['# ??/??', Math.PI, '3 ·1/7·'],
    ['# ???/???', Math.PI, '3 ·16/113'],
    ['# ?/8', 1.99, '2 ···'],
    ['?/4', 1.5, '6/4'],
    ['?/?', 0.0001, '0/1'],
    ['# 00/00', 0.5, ' 01/02'],
    ['# ??/16 "in"', 1.5, '1 ·8/16 in'],
    ['?/?', 3, '3/1'],
  ])('the fraction %s of %s is %s', (code, value, text) => {
    expect(show(code, value)).toBe(text);
  });
});

describe('sections', () => {
  // The rows fix which section takes a value and who writes the minus. "[<0]" drops the sign, as
  // -5 gives "5", while "[<100]" and "[<=-100]" keep it. A last section with "@" is for text even
  // in second place, so -3 in "0;@" falls to the first. A number that no condition accepts fills
  // the cell, and a semicolon in quotes doesn't split.
  it.each([
    ['[>=100]0.0;[<=-100]0.00;0', 150, '150.0'],
    ['[>=100]0.0;[<=-100]0.00;0', -150, '-150.00'],
    ['[>=100]0.0;[<=-100]0.00;0', 7, '7'],
    ['[Red][<0]0;0', -5, '5'],
    ['[<100]0;0.0', -5, '-5'],
    ['[<10]0" Wow"', 12.5, '12.5'],
    ['[>0]0" up"', -5, '-5'],
    ['[>=1000000]0.0,,"M";[>=1000]0.0,"K";0', 1500, '1.5K'],
    ['[>=1000000]0.0,,"M";[>=1000]0.0,"K";0', -1500, '-1500'],
    ['[=1]"one";[=2]"two"', 3, '<#>'],
    ['[=1]"one";0;@', 'text', 'text'],
    ['0;@', -3, '-3'],
    ['0.0;"minus "0.0;"none";"<"@">"', 'a', '<a>'],
    ['0', 'text', 'text'],
    ['@', 5, '5'],
    ['@" kg"', 5, '5 kg'],
    ['General" kg"', -1.5, '-1.5 kg'],
    ['General;[Red]-General', -1.5, '-1.5'],
    ['[DBNum4]', 1.5, '1.5'],
    [';;', 1.5, ''],
    ['0;-0;""', 0, ''],
    ['[=0];0.0', 0, ''],
    ['\\x', 'a;b', 'a;b'],
    ['0";"0', 12, '1;2'],
  ])('%s of %s is %s', (code, value, text) => {
    expect(show(code, value)).toBe(text);
  });

  it('gives the colour of a section to every run of it, blanks among them', () => {
    const color = { rgb: 0xff0000 };
    // The blank run still carries the "0" whose width it takes up. toMatchObject compares only the
    // properties listed here.
    expect(oNumFormatCache.get('[Red]0.?').format(5)).toMatchObject([
      { text: '5.', format: { skip: null, c: color } },
      { text: '0', format: { skip: true, c: color } },
    ]);
    expect(oNumFormatCache.get('[Color3]General').format(5)).toMatchObject([{ text: '5', format: { c: color } }]);
  });
});

describe('General', () => {
  // The point and a zero before it use up places, the sign doesn't: 1/3 in 11 places keeps nine
  // decimals, and -1234.5678 in 6 is "-1234.6". 99999999999.9 has eleven figures before the point,
  // but rounding makes it twelve, so it turns to "1E+11".
  it.each([
    [0, 11, '0'],
    [1234.5, 11, '1234.5'],
    [1 / 3, 11, '0.333333333'],
    [1 / 3, 15, '0.333333333333333'],
    [0.1 + 0.2, 15, '0.3'],
    [12345678901, 11, '12345678901'],
    [123456789012, 11, '1.23457E+11'],
    [123456789012, 15, '123456789012'],
    [1234567.891234, 11, '1234567.891'],
    [99999999999.9, 11, '1E+11'],
    [0.00001, 11, '0.00001'],
    [0.0000123456, 11, '1.23456E-05'],
    [0.000123456789, 11, '0.000123457'],
    [1e100, 11, '1E+100'],
    [1.23456789e-100, 11, '1.2346E-100'],
    [-1234.5678, 6, '-1234.6'],
    [1234.5678, 4, '1235'],
    [1234567, 5, '1E+06'],
    [1e15, 15, '1E+15'],
  ])('%s in %s places is %s', (value, digits, text) => {
    expect(show('General', value, digits)).toBe(text);
  });

  it('is shorter on a chart than in a cell that offers all digits', () => {
    const format = oNumFormatCache.get('General');
    expect(format.formatToChart(1 / 3)).toBe('0.333333333');
    expect(format._formatToText(1 / 3)).toBe('0.333333333333333');
  });
});

describe('dates and times', () => {
  const moment = 45356.64931712963; // 5 March 2024, 15:35:01

  // Times round to the smallest unit shown only from seconds down: 0.6 seconds past noon is
  // "12:00:01", but one second before noon stays "11:59" in "h:mm". Serial 60 is 29 February 1900,
  // a day that never was but that spreadsheets count, so 61 is 1 March. Serial 2958466 lies one
  // day past the end of 9999 and fills the cell. An "m" beside seconds means minutes, even in
  // "s:m".
  it.each([
    ['m/d/yyyy', moment, '3/5/2024'],
    ['dd\\-mmm\\-yyyy\\ hh:mm:ss.000', moment, '05-Mar-2024 15:35:01.000'],
    ['dddd, mmmm d, yyyy', moment, 'Tuesday, March 5, 2024'],
    ['[$-F800]dddd\\,\\ mmmm\\ dd\\,\\ yyyy', moment, 'Tuesday, March 5, 2024'],
    ['[$-x-sysdate]dd/mm/yyyy', moment, 'Tuesday, March 5, 2024'],
    ['[$-407]d. mmmm yyyy', moment, '5. März 2024'],
    ['[$-419]d mmmm yyyy', moment, '5 марта 2024'],
    ['[$-419]mmmm yyyy', moment, 'март 2024'],
    ['[$-de-AT]mmmm', 45292, 'Jänner'],
    ['mmmmm-yy;@', moment, 'M-24'],
    ['yyyy"年"m"月"d"日"', moment, '2024年3月5日'],
    ['[$-411]ggge"年"', moment, '令和6年'],
    ['[$-411]ge.m.d', moment, 'R6.3.5'],
    ['[$-404]e/m/d', moment, '113/3/5'],
    ['[$-107041E]d mmm yy', moment, '5 มี.ค. 67'],
    ['[$-187041E]d mmm yyyy', moment, '5 มี.ค. 2567'],
    ['[$-D07041E]d/m/yyyy', moment, '๕/๓/๒๕๖๗'],
    ['bbbb', moment, '2567'],
    ['B2yyyy/mm/dd', moment, '1445/08/24'],
    ['[$-6040A]yyyy', moment, '1445'],
    ['[DBNum1][$-804]yyyy"年"', moment, '二〇二四年'],
    ['[$-804]aaaa', moment, '星期二'],
    ['h:mm AM/PM', moment, '3:35 PM'],
    ['h:mm a/p', moment, '3:35 p'],
    ['上午/下午h"时"mm"分"', moment, '下午3时35分'],
    ['hh:mm', 0.999999999, '00:00'],
    ['h:mm:ss', 0.5 + 0.6 / 86400, '12:00:01'],
    ['h:mm', 0.5 - 1 / 86400, '11:59'],
    ['mm:ss.0', 0.5 + 61.25 / 86400, '01:01.3'],
    ['[h]:mm:ss', 1.5, '36:00:00'],
    ['[hh]:mm:ss.00', 0.0001, '00:00:08.64'],
    ['[mm]:ss', 1 / 24, '60:00'],
    ['[s]', 1, '86400'],
    ['s:m" @ hour "[hh]', 1.52, '48:28 @ hour 36'],
    ['[h]" hours, "h', 1.52, '36 hours, 36'],
    ['d "h" h', 1.25, '1 h 6'],
    ['yyyy-mm-dd', 60, '1900-02-29'],
    ['yyyy-mm-dd', 59, '1900-02-28'],
    ['yyyy-mm-dd ddd', 61, '1900-03-01 Thu'],
    ['m/d/yyyy', 0, '1/0/1900'],
    ['ddd', 1, 'Sun'],
    ['yyyy-mm-dd', 2958465, '9999-12-31'],
    ['yyyy-mm-dd', 2958466, '<#>'],
    ['h:mm', -0.5, '<#>'],
    ['[h]:mm', -1.5, '-36:00'],
    ['[h]:mm', -1e-4, '0:00'],
    ['[h]:mm;([h]:mm)', -1.5, '(36:00)'],
  ])('%s of %s is %s', (code, value, text) => {
    expect(show(code, value)).toBe(text);
  });

  it('counts from 1904 where the workbook does, and has negative times there', () => {
    const format = oNumFormatCache.get('yyyy-mm-dd h:mm');
    expect(format._formatToText(0)).toBe('1900-01-00 0:00');
    // The format was fetched before the switch. It has to follow the new start at once, so the
    // date system may not be fixed when a format is created or cached.
    setDate1904(true);
    expect(format._formatToText(0)).toBe('1904-01-01 0:00');
    expect(show('[h]:mm', -0.5)).toBe('-12:00');
  });
});

describe('cultures', () => {
  it('show separators of their own, and the current one is asked where none is given', () => {
    const format = oNumFormatCache.get('#,##0.00');
    // A culture passed in goes before the current one. This one groups three figures first and
    // then pairs, which the other cultures here don't show.
    expect(format.format(1234567.5, undefined, 15, false, g_aCultureInfos[1081])[0]?.text).toBe('12,34,567.50');
    expect(format._formatToText(1234.5)).toBe('1,234.50');
    setCurrentCultureInfo(1031);
    expect(format._formatToText(1234.5)).toBe('1.234,50');
    // Separators given along with a culture replace its own for numbers. The date below keeps the
    // order of its code and takes only the separator "." from the culture.
    setCurrentCultureInfo(1031, '.', "'");
    expect(format._formatToText(1234.5)).toBe("1'234.50");
    expect(show('m/d/yyyy', 45356)).toBe('3.5.2024');
  });
});

describe('field pictures', () => {
  // The dialect is part of the cache key, so the same code can be read as a Word picture or a PDF
  // format without the two sharing an object.
  const word = (code: string, value: number, type: NumFormatType, culture = 1033) =>
    oNumFormatCache.get(code, type).formatToWord(value, 15, g_aCultureInfos[culture]);

  // In `'o''clock'` the doubled quote closes one literal and opens the next, so no apostrophe
  // appears. "A/P" is no half-day mark in this dialect and stays as text.
  it.each([
    ['dddd, d MMMM yyyy', 'Tuesday, 5 March 2024'],
    ['DD/MM/YYYY HH:mm:ss', '05/03/2024 15:35:01'],
    ["h 'o''clock' am/pm", '3 oclock PM'],
    ['A/P yy', 'A/P 24'],
  ])('the Word date %s is %s', (code, text) => {
    expect(word(code, 45356.64931712963, NumFormatType.WordFieldDate)).toBe(text);
  });

  // Unlike in spreadsheet codes, "#" keeps a space for a missing digit, so 15 in "$###" is "$ 15".
  // "x" drops the digits to its left, leaving 492 of 222492, and "-" leaves a space before a
  // positive number.
  it.each([
    ['#,##0.00', 1234.5, '1,234.50'],
    ['$#,##0.00;($#,##0.00)', -5, '($ 5.00)'],
    ['$,0.00', 1234.5, '$1,234.50'],
    ['$,0.00', 12, '$12.00'],
    ['$###', 15, '$ 15'],
    ['x##', 222492, '492'],
    ['0.00x', 0.125, '0.125'],
    ['+0', 5, '+5'],
    ['-0', 5, ' 5'],
    ["0 'pcs'", 5, '5 pcs'],
    ['0%', 5, '5%'],
  ])('the Word number %s of %s is %s', (code, value, text) => {
    expect(word(code, value, NumFormatType.WordFieldNumeric)).toBe(text);
  });

  // Parts of a length that PDF doesn't know vanish, while the spaces between them remain.
  it.each([
    ['yyyy-mm-dd HH:MM', '2024-03-05 15:35'],
    ['yyy yyyyy ddddd hhh|dddd', '   |Tuesday'],
    ['h:MM tt', '3:35 PM'],
    ['YD', 'YD'],
  ])('the PDF date %s is %s', (code, text) => {
    expect(word(code, 45356.64931712963, NumFormatType.PDFFormDate)).toBe(text);
  });
});

// The result returns to the scale of the value: 0.126 is seen as 13% and gives 0.13, and 1234567
// in "0," is seen as 1235 and gives 1235000. The sign survives a section for negatives. General,
// fractions, times and codes without digits hand the value back unchanged.
it.each([
  ['0.00', 1.005, 1.01],
  ['0.00;0.0', -1.25, -1.3],
  ['0%', 0.126, 0.13],
  ['0,', 1_234_567, 1_235_000],
  ['0.0E+00', 12_345, 12_000],
  ['General', 1 / 3, 1 / 3],
  ['# ?/?', 0.3, 0.3],
  ['h:mm', 0.123, 0.123],
  ['"none"', 7.5, 7.5],
])('knows the number that people see (%s)', (code, value, seen) => {
  expect(oNumFormatCache.get(code).roundAsShown(value)).toBe(seen);
});
