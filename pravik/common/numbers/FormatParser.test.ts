/*
 * Checks what typed text turns into: a value with the format code it implies, or null where it is
 * neither number nor date. The tables of typed texts go through one helper, which picks a culture
 * by LCID and hands the text to the shared parser. For short entries the parser tries a plain
 * number, then one with symbols, groups or a fraction, then a date, so null means that the date
 * reader refused as well. The last group calls single steps of the parser directly. Dates without
 * a year depend on the clock, which their test therefore freezes.
 */
import { describe, expect, it, vi } from 'vitest';
import { c_oKweNumFormatType, g_aCultureInfos, type ParsedText, g_oFormatParser as parser } from './index.ts';

const english = g_aCultureInfos[1033]!;
/**
 * Reduces the result to value and format, so the flags such as bPercent are not compared here. An
 * LCID that the table lacks gives undefined, and parse then takes its default culture: a mistyped
 * LCID raises no error.
 */
const read = (text: string, lcid = 1033): [number, string] | null => {
  const result: ParsedText | null = parser.parse(text, g_aCultureInfos[lcid]);
  return result && [result.value, result.format];
};

describe('typed numbers', () => {
  // Percent outranks the fraction's format: "1 1/2%" is first 1.5 with "# ?/?", then becomes
  // 1.5e-2 = 0.015 with "0.00%". In "-$.5" a 0 is put in behind the symbol before the pattern
  // runs, and the sign is applied last.
  it.each([
    ['12', [12, 'General']],
    [' -1.5 ', [-1.5, 'General']],
    ['.5', [0.5, 'General']],
    ['1e3', [1000, '0.00E+00']],
    ['50%', [0.5, '0%']],
    ['%12.5', [0.125, '0.00%']],
    ['.5%', [0.005, '0.00%']],
    ['-$.5', [-0.5, '[$$-409]#,##0.00']],
    ['$1,234.50', [1234.5, '[$$-409]#,##0.00']],
    ['€5', [5, '[$€]\\ #,##0']],
    ['(5)', [-5, 'General']],
    ['-$5', [-5, '[$$-409]#,##0']],
    ['1,234', [1234, '#,##0']],
    ['1 1/2', [1.5, '# ?/?']],
    ['1 1/2%', [0.015, '0.00%']],
    ['$1 1/2', [1.5, '[$$-409]#,##0.00']],
    ['1,234 1/2', [1234.5, '# ?/?']],
    ['-2 10/25', [-2.4, '# ??/??']],
  ])('%s is %j', (text, expected) => {
    expect(read(text)).toEqual(expected);
  });

  // The refusals come from different steps: "12,34" has a last group of two digits, "1.5 1/2" adds
  // a fraction to a number that isn't whole, "1 1/1000" has a denominator of more than three
  // digits, "-(5)" has two signs, and "$5%" has two symbols where one is allowed.
  it.each([
    '',
    ' ',
    'abc',
    '-',
    '12,34',
    '1 1/0',
    '1.5 1/2',
    '1 1/1000',
    '-(5)',
    '(5',
    '5%%',
    '$5%',
    '$5€',
    '1.2.3.4',
    '+-5',
  ])('"%s" is no number', (text) => {
    expect(read(text)).toBeNull();
  });

  it('follow the notation of the culture', () => {
    expect(read('1.234,5', 1031)).toEqual([1234.5, '#,##0.00']);
    expect(read('1.5 €', 1031)).toBeNull();
    // The symbol "B/." ends in the decimal point. The search for a missing 0 starts behind the
    // whole symbol, at "12.50"; starting at the first point would turn the text into "B/0.12.50".
    expect(read('-B/.12.50', 6154)).toEqual([-12.5, '[$B/.-180A]\\ #,##0.00']);
    expect(read('1 234,5', 1036)).toEqual([1234.5, '#,##0.00']);
    expect(read('45,50 $', 3084)).toEqual([45.5, '#,##0.00\\ [$$-C0C]']);
    // Group lengths are checked from the right against the culture's sizes: 567 needs three
    // digits, 34 here just two. With groups of three throughout, 34 would be too short.
    expect(read('12,34,567', 1081)).toEqual([1234567, '#,##0']);
    // Decimals behind the dots settle that they separate groups. Without decimals, as in the next
    // case, the main culture of the language must use dots too.
    expect(read('1.234,50', 3079)).toEqual([1234.5, '#,##0.00']);
    expect(read('12.400', 3079)).toEqual([12400, '#,##0']);
    expect(read('-1.250.000', 2070)).toEqual([-1250000, '#,##0']);
    // A whole number with dots must begin with 1 to 9, so this stays a decimal in foreign notation
    // and is refused.
    expect(read('0.985', 3079)).toBeNull();
    expect(read('192.168.178.100', 3079)).toBeNull();
    expect(read('12.400', 1036)).toBeNull();
    expect(read('1’234.50', 2055)).toEqual([1234.5, '#,##0.00']);
    expect(read('\u221212,5\u00a0%', 1053)).toEqual([-0.125, '0.00%']);
    // The comparison is exact, so the percentage has to be made by shifting the exponent, 0.14e-2,
    // and not by a division that leaves noise.
    expect(read('\u2013 0,14 %', 1031)).toEqual([-0.0014, '0.00%']);
    expect(parser.isLocaleNumber('1,5', english)).toBe(false);
    expect(parser.parseLocaleNumber('1,5', g_aCultureInfos[1031])).toBe(1.5);
    expect(parser.parseLocaleNumber('x', english)).toBeNaN();
  });

  it('take no time where they nearly match', () => {
    const start = performance.now();
    // These texts exceed the 255 characters that parse accepts, so they test the early exit and
    // its check for a plain number.
    for (const text of ['$', '1', ' ', '1,', '1 1/', 'a ', '1:', '%', 'р.']) read(`${text.repeat(100_000)}x`);
    // With the leading 1 and the final x, these have 252 characters, just under the limit, so they
    // do reach the number pattern. The x makes it fail at the very end, where an ambiguous pattern
    // would retry countless splits. A limit below 252 would make this loop pointless.
    for (const text of ['$', '1', ' ', '1,', '1/', 'a ', '%']) read(`1${text.repeat(Math.floor(250 / text.length))}x`);
    expect(performance.now() - start).toBeLessThan(3000);
  });
});

describe('typed dates and times', () => {
  // Values count days, with the time as a fraction: 6:00 on day 45356 is 45356 + 6/24 = 45356.25.
  // Day 60 is 29 February 1900, which the real calendar lacks, so later days are numbered one
  // higher than a true count. Two-digit years split at 30: "1/1/30" is in 1930, "1/1/29" in 2029.
  it.each([
    ['3/5/2024', 1033, [45356, 'm/d/yyyy']],
    ['5.3.2024', 1031, [45356, 'dd/mm/yyyy']],
    ['2024-03-05', 1031, [45356, 'dd/mm/yyyy']],
    ['5 March 2024', 1033, [45356, 'd-mmm-yy']],
    ['Mar 5, 2024', 1033, [45356, 'd-mmm-yy']],
    ['5. Sept. 2024', 1031, [45540, 'dd-mmm-yy']],
    ['5. März 2024', 1031, [45356, 'dd-mmm-yy']],
    ['5 марта 2024', 1049, [45356, 'dd-mmm-yy']],
    ['5th March 2024', 2057, [45356, 'dd-mmm-yy']],
    ['March 5th, 2024', 1033, [45356, 'd-mmm-yy']],
    ['1º de março de 2024', 1046, [45352, 'dd-mmm-yy']],
    ['March 5/6th', 2057, null],
    ['5/6th', 2057, null],
    ['March 2024', 1033, [45352, 'mmm-yy']],
    ['1 March 1912', 1033, [4444, 'd-mmm-yyyy']],
    ['March 1912', 1033, [4444, 'mmm-yyyy']],
    ['1/1/30', 1033, [10959, 'm/d/yyyy']],
    ['1/1/29', 1033, [47119, 'm/d/yyyy']],
    ['2/29/1900', 1033, [60, 'm/d/yyyy']],
    ['12:30', 1033, [12.5 / 24, 'h:mm']],
    ['1:30 pm', 1033, [13.5 / 24, 'h:mm AM/PM']],
    ['12 AM', 1033, [0, 'h:mm AM/PM']],
    ['7.30pm', 2057, [19.5 / 24, 'h:mm AM/PM']],
    ['5/3/2024 7.30 p.m.', 2057, [45356.8125, 'dd/mm/yyyy h:mm']],
    ['12.75 pm', 2057, null],
    ['36:00:00', 1033, [1.5, '[h]:mm:ss']],
    ['-1:30', 1033, [-0.0625, '[h]:mm']],
    ['-1.30.00', 1030, [-0.0625, '[h]:mm:ss']],
    ['-1:30 PM', 1033, null],
    ['0:01.5', 1033, [1.5 / 86400, 'mm:ss.00']],
    ['0:00:01.5', 1033, [1.5 / 86400, 'mm:ss.00']],
    ['1:23.456', 1033, [83.456 / 86400, 'mm:ss.000']],
    ['75:30.25', 1033, [4530.25 / 86400, 'h:mm:ss.00']],
    ['1:23,45', 1031, [83.45 / 86400, 'mm:ss.00']],
    ['1:01:02.33', 1033, [3662.33 / 86400, 'h:mm:ss.00']],
    ['1:01:02.5 PM', 1033, [46862.5 / 86400, 'h:mm:ss.00 AM/PM']],
    ['3/5/2024 6:00', 1033, [45356.25, 'm/d/yyyy h:mm']],
    ['Mar 5, 2024 6:00 PM', 1033, [45356.75, 'm/d/yyyy h:mm']],
    // What a cell offers for editing where times are written with points.
    ['1.30.00 PM', 1030, [13.5 / 24, 'h:mm:ss AM/PM']],
    ['24.12.24 18.00.00', 1030, [45650.75, 'dd/mm/yyyy h:mm']],
    ['5.3.2024 6.00.00', 1035, [45356.25, 'd/m/yyyy h:mm']],
    ['13.30', 1035, [13.5 / 24, 'h:mm']],
    ['2024年3月5日', 1041, [45356, 'yyyy"年"m"月"d"日"']],
    ['令和６年３月５日', 1041, [45356, '[$-411]ggge"年"m"月"d"日"']],
    ['3/5/2024', 2052, [45356, 'yyyy/m/d']],
    // Where the year comes first by rule, the day is before the month as in words: in South Africa, but not in Canada.
    ['3/5/2024', 7177, [45415, 'yyyy/mm/dd']],
    ['2024/03/05', 7177, [45356, 'yyyy/mm/dd']],
    ['3/5/24', 7177, [45415, 'yyyy/mm/dd']],
    ['99/12/31', 7177, [36525, 'yyyy/mm/dd']],
    ['24-05-03', 1053, [45415, 'yyyy/mm/dd']],
    ['3/5/2024', 4105, [45356, 'yyyy/mm/dd']],
    ['12時00分', 1041, [0.5, 'h:mm']],
    ['오후 6시 0분', 1042, [0.75, 'h:mm AM/PM']],
    ['２０２４/３/５ 午後6:00', 1041, [45356.75, 'yyyy/mm/dd h:mm']],
    ['2027/1', 1041, [46388, 'yyyy"年"m"月"']],
    ['1/2027', 1042, [46388, 'yyyy"년" m"월"']],
    ['2024/25', 1041, null],
    ['4711/12', 1041, null],
    ['￥１，２３４', 1041, [1234, '[$¥-411]#,##0']],
    ['\\1,234', 1041, [1234, '[$¥-411]#,##0']],
    ['\\1,234', 1033, null],
    ['R9.1.3', 1041, [46390, '[$-411]ge\\.m\\.d']],
    ['h31/4/30', 1041, [43585, '[$-411]ge\\.m\\.d']],
    ['R9.1.3', 1033, null],
    ['令和9年1月', 1041, [46388, '[$-411]ggge"年"m"月"']],
    ['١٢٫٥', 1025, [12.5, 'General']],
    ['١٢.٥%', 1025, [0.125, '0.00%']],
    ['2024년 3월 5일 6:00', 1042, [45356.25, 'yyyy/mm/dd h:mm']],
    ['2024年12月', 2052, [45627, 'yyyy"年"m"月"']],
    // Whole dates as they stand in letters.
    ['31 de diciembre de 2024', 3082, [45657, 'd-mmm-yy']],
    ['31 декабря 2024 г.', 1049, [45657, 'dd-mmm-yy']],
    ['31.12.24 г.', 1026, [45657, 'd/mm/yyyy']],
    ['2024. dec. 31.', 1038, [45657, 'dd-mmm-yy']],
    ['31 tháng 12, 2024', 1066, [45657, 'd-mmm-yy']],
    ['5 ΙΟΥΛΙΟΥ 2027', 1032, [46573, 'd-mmm-yy']],
    ['3:30 p.\u00a0m.', 2058, [15.5 / 24, 'h:mm AM/PM']],
    ['Dec-24', 2057, [45627, 'mmm-yy']],
    // A day that the month hasn't is no year, as 29 February in most years.
    ['31 June', 2057, null],
    ['6/31', 1033, null],
    ['6/45', 1033, [16589, 'mmm-yy']],
    // With the day of the week, if it is the right one.
    ['Tuesday, March 5, 2024', 1033, [45356, 'dddd, mmmm d, yyyy']],
    ['Tue 3/5/2024', 1033, [45356, 'ddd m/d/yyyy']],
    ['Di, 5. Mär 2024', 1031, [45356, 'ddd, d. mmm yyyy']],
    ['Di. 5.3.2024 19:30', 1031, [45356.8125, 'ddd. dd/mm/yyyy h:mm']],
    ['mardi 5 mars 2024', 1036, [45356, 'dddd d mmmm yyyy']],
    ['mar. 5 janv. 2027', 1036, [46392, 'ddd d mmm yyyy']],
    ['viernes, 1 de enero de 2027', 3082, [46388, 'dddd, d "de" mmmm "de" yyyy']],
    ['сб, 1 мая 2027', 1049, [46508, 'ddd, d mmmm yyyy']],
    ['Wed, Mar 5, 2024', 1033, null],
    // A price in francs: the first of December 1950 was a Friday.
    ['Fr. 12.50', 2055, null],
    ['Tue 12', 1033, null],
  ])('%s in %s is %j', (text, lcid, expected) => {
    const result = read(text, lcid);
    // Times such as 83.456 / 86400 have no exact binary form, so the value is compared to nine
    // decimals of a day, far below a millisecond; the format must match exactly.
    if (!expected) expect(result).toBeNull();
    else expect(result).toEqual([expect.closeTo(expected[0] as number, 9), expected[1]]);
  });

  it('without a year are of this year', () => {
    // Months count from 0 here, so the clock stands at 1 June 2024. Without it, the expected
    // serials would hold in 2024 alone.
    vi.useFakeTimers({ now: new Date(2024, 5, 1) });
    expect(read('3/5')).toEqual([45356, 'd-mmm']);
    expect(read('5-Mar')).toEqual([45356, 'd-mmm']);
    // 40 can be no day, so it is read as the year 1940 and the value is the first of March.
    expect(read('3/40')).toEqual([14671, 'mmm-yy']);
    // In Sweden, the month is first where the year is left out before it.
    for (const text of ['24/12', '12-24']) expect(read(text, 1053)).toEqual([45650, 'dd-mmm']);
    // Behind a day of the week stands a day, and no month of a year. Hours are none.
    expect(read('Sun Mar 24', 2057)).toEqual([45375, 'ddd mmm d']);
    // Both 9 May and 5 September 2024 are Thursdays, so the refusal doesn't come from a wrong day
    // of the week.
    expect(read('Thu 9-5')).toBeNull();
    // The 24th is no year.
    expect([read('March 24th', 2057), read('March 24', 2057)]).toEqual([
      [45375, 'dd-mmm'],
      [45352, 'mmm-yy'],
    ]);
    // Gives the real clock back to the tests that follow.
    vi.useRealTimers();
  });

  it.each([
    '2/30/2024',
    '13/13/2024',
    '25:61',
    '13 PM',
    '2a',
    'Foo 5',
    '5 6 7',
    '1/2/3/4',
    '0/1/2024',
    '1/1/1899',
    'May',
  ])('"%s" is no date', (text) => {
    expect(read(text)).toBeNull();
  });
});

describe('the steps of reading', () => {
  // A group may be longer than its size but not shorter, hence 10000 for "1,0000". In "0,123" the
  // part before the comma is 0, so the comma stays in the text and the plain number check refuses
  // it.
  it.each([
    ['1,234', '', '', english, { number: 1234, thouthand: true }],
    ['12,34', '', '', english, null],
    ['1,0000', '', '', english, { number: 10000, thouthand: true }],
    ['0,123', '', '', english, null],
    ['3', '1', '4', english, { number: 3.25, thouthand: false }],
    ['3.5', '1', '4', english, null],
    ['3', '1', '0', english, null],
  ])('%s with the fraction %s/%s', (number, numerator, denominator, culture, expected) => {
    expect(parser._parseThouthand(number, numerator, denominator, culture)).toEqual(expected);
  });

  it('counts the symbols on both sides', () => {
    const counts = new Map();
    // Both calls add to the same map, and the boolean says which side is counted. Whole symbols
    // are taken out before the rest is counted by character, so "р." doesn't fall apart into a
    // letter and a point.
    parser._parseStringLetters('$ ', '$', true, counts);
    parser._parseStringLetters(' р.', '$', false, counts);
    expect(Object.fromEntries(counts)).toEqual({
      $: { before: 1, after: 0, all: 1 },
      ' ': { before: 1, after: 1, all: 2 },
      'р.': { before: 0, after: 1, all: 1 },
    });
  });

  it('keeps the format of cells whose format says more than the typed text', () => {
    const types = c_oKweNumFormatType;
    const keeps = (type: c_oKweNumFormatType, code = '') => parser._shouldPreserveFormat(type, code);
    expect([types.Number, types.Date, types.General, types.Text].map((type) => keeps(type))).toEqual([
      ...[true, true, false, false],
    ]);
    // A fixed denominator such as 4 says more than the typed text and stays; a placeholder behind
    // the slash gives way.
    expect([keeps(types.Fraction, '# ?/4'), keeps(types.Fraction, '# ?/?')]).toEqual([true, false]);
    // "0.00%" is what the parser itself proposes for percentages with decimals, so keeping it
    // would save nothing.
    expect([keeps(types.Percent, '0%'), keeps(types.Percent, '0.00%')]).toEqual([true, false]);
    // Both flags are false, so the type alone decides whether the cell's format, here "own", is
    // returned.
    const select = (numerator: string, denominator: string, type = types.General as c_oKweNumFormatType) =>
      parser._selectFractionFormat(numerator, denominator, false, false, type, 'own');
    // The length limit is three digits: 250 passes, 1000 doesn't. A cell that is already a
    // fraction returns its format before the lengths are looked at.
    expect([select('10', '250'), select('1', '1000'), select('1', '1000', types.Fraction)]).toEqual([
      ...['# ??/??', null, 'own'],
    ]);
  });
});
