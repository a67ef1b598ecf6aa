/*
 * Fixes what number format codes show, which category they belong to, how they are written back,
 * and how the current culture bears on all of this. Formats come from one shared cache and the
 * current culture is global state, so what a test sets would reach the next one if 1033 were not
 * restored after each. Many cases go round in a circle: a code gives a format, the format gives
 * its category and details, and from these come codes again. The rest compare the text shown for a
 * value with a fixed one.
 */
import { afterEach, describe, expect, it, vi } from 'vitest';
import { KweFonts } from '../base/namespaces.ts';
import {
  CellValueType,
  c_oKweNumFormatType,
  cultureOfTag,
  currencyOfTag,
  DecodeGeneralFormat,
  g_aCultureInfos,
  g_oDefaultCultureInfo,
  g_oFormatParser,
  getCurrencyFormatSimple2,
  getFormatByStandardId,
  getFormatCells,
  getNumberFormat,
  getShortDateFormat,
  getShortDateFormat2,
  getShortDateMonthFormat,
  kwe_CFormatCellsInfo,
  NumFormatType,
  oGeneralEditFormatCache,
  oNumFormatCache,
  setCurrentCultureInfo,
} from './index.ts';

const types = c_oKweNumFormatType;

afterEach(() => {
  setCurrentCultureInfo(1033);
});

describe('a shared format', () => {
  it('is one object for a code and dialect, and remembers the runs of a value', () => {
    const format = oNumFormatCache.get('0.00');
    expect(oNumFormatCache.get('0.00')).toBe(format);
    expect(oNumFormatCache.get('0.00', NumFormatType.WordFieldNumeric)).not.toBe(format);
    // `toBe` asks for the very same array: runs are kept by value and handed out again, which is
    // why callers must not change them.
    expect(format.format(1.5)).toBe(format.format(1.5));
    // The last argument asks for empty runs. It is part of the key under which runs are kept, so
    // the same 0 without it still gives "0.00" on the next line.
    expect(format.format(0, undefined, 15, false, null, false, true)).toEqual([]);
    expect(format.format(0)).toEqual([{ text: '0.00' }]);
  });

  it('reads numbers in text, unless the value is meant as text', () => {
    const format = oNumFormatCache.get('0.0');
    expect(format._formatToText('1e1')).toBe('10.0');
    expect(format._formatToText('12', CellValueType.String)).toBe('12');
    // An empty text must not be read as a number, though `Number('')` is 0: it would show as
    // "0.0".
    expect(format._formatToText('')).toBe('');
    expect(format._formatToText(Number.NaN)).toBe('NaN');
    // An error keeps its bare text even where the code has a section that puts signs around texts.
    expect(oNumFormatCache.get('"<"@">"')._formatToText('#N/A', CellValueType.Error)).toBe('#N/A');
  });

  it.each([
    ['General', types.General],
    ['@', types.Text],
    ['0.00', types.Number],
    ['#,##0;[Red]#,##0', types.Number],
    ['0.0%', types.Percent],
    ['0.00E+00', types.Scientific],
    ['# ??/??', types.Fraction],
    ['"$"#,##0.00', types.Currency],
    ['_("$"* #,##0_);_("$"* \\(#,##0\\);_("$"* "-"_);_(@_)', types.Accounting],
    ['[$-409]d-mmm;@', types.Date],
    ['m/d/yyyy h:mm', types.Date],
    ['[h]:mm', types.Time],
    ['0.0" kg"', types.Custom],
    ['0.00" €/m²"', types.Custom],
    ['#,##0,\\ "€"', types.Custom],
    ['#,##0\\ "€";;"free"', types.Custom],
    ['"R$"\\ #,##0.00', types.Currency],
    ['[>5]0.0;0', types.Custom],
  ])('of the code %s has the category %s', (code, type) => {
    // An amount counts as money only if nothing but its currency is said. With "€" taken out,
    // "€/m²" still has the letter m, a comma behind the digits scales to thousands, and "free" is
    // another word for 0, so these three are custom. "R$" passes as up to three capitals before a
    // dollar sign. Codes that are not money must equal one that their category offers, which `0.0"
    // kg"` does not.
    expect(oNumFormatCache.get(code).getType()).toBe(type);
  });

  it('takes letters for a currency where people pay with it', () => {
    const format = oNumFormatCache.get('#,##0.00\\ "zł"');
    // The category is worked out at each call from the current culture. Under 1033 the letters of
    // "zł" are a word like any other; under pl-PL they are the culture's own symbol. Both answers
    // are therefore taken down before they are compared.
    const before = format.getType();
    setCurrentCultureInfo(cultureOfTag('pl-PL')!);
    const after = format.getType();
    setCurrentCultureInfo(cultureOfTag('en-US')!);
    expect([before, after]).toEqual([types.Custom, types.Currency]);
  });

  it.each([
    ['#,##0.00\\ "€"', '#,##0\\ [$€-40C]'],
    ['#,##0.00\\ "€"_ ;\\-#,##0.00\\ "€"\\ ', '#,##0\\ [$€-40C]'],
    ['#,##0.00\\ _€', '#,##0\\ _€'],
    ['"$"#,##0.00', '#,##0\\ [$$]'],
    ['"R$"\\ #,##0.00', '#,##0\\ [$R$]'],
  ])('of money in %s keeps its currency with fewer decimals', (code, expected) => {
    setCurrentCultureInfo(cultureOfTag('fr-FR')!);
    // In this culture "€" is the user's own symbol and is written with the culture's number, 40C
    // being 1036 in hexadecimal. "$" and "R$" are foreign here and keep the sign alone.
    const info = oNumFormatCache.get(code).getTypeInfo();
    info.kwe_setDecimalPlaces(0);
    expect(getFormatCells(info)[0]).toBe(expected);
  });

  it.each([
    ['0', 2, '0.00'],
    ['0.00', -1, '0.0'],
    ['0.0', -5, '0'],
    ['#,##0,', 1, '#,##0.0,'],
    ['0%', 1, '0.0%'],
    ['0.00E+00', 1, '0.000E+00'],
    ['_(* #,##0.0_);_(* \\(#,##0.0\\);_(* "-"?_);_(@_)', 1, '_(* #,##0.00_);_(* (#,##0.00);_(* -??_);_(@_)'],
    ['[Red][<5]0" kg";[$€-407]\\ 0.0', 1, '[Red][<5]0.0" kg";[$€-407] 0.00'],
    ['General', 1, undefined],
    ['h:mm', 1, undefined],
    ['# ?/?', 1, undefined],
    ['@', 1, undefined],
  ])('%s with %s more places is %s', (code, shift, expected) => {
    const output: { format?: string } = {};
    // The places change in all sections, and -5 on one decimal stops at none. General, times,
    // fractions and texts have no decimals to shift: the answer is false and `output` stays
    // untouched.
    expect(oNumFormatCache.get(code).shiftFormat(output, shift)).toBe(expected !== undefined);
    expect(output.format).toBe(expected);
  });

  it('writes its code so that it reads the same again, and in the notation of the user', () => {
    const codes = [
      '[$-411]ggge"年"m"月"d"日"',
      '[DBNum1][$-804]General',
      '[hh]:mm:ss.00 AM/PM',
      '# ??/16\\ "a""b"',
      '0\\"',
    ];
    for (const code of codes) {
      const written = oNumFormatCache.get(code).toString();
      // The written code may differ from the first in its quotes and escapes, so what both show is
      // compared. 45356.6 is 5 March 2024, 14:24, and thus gives dates, times and fractions
      // something to show.
      expect(oNumFormatCache.get(written)._formatToText(45356.6)).toBe(
        oNumFormatCache.get(code)._formatToText(45356.6),
      );
    }
    setCurrentCultureInfo(1031);
    // The second argument turns on the user's notation: German letters for dates, a decimal comma,
    // and "Standard" for General.
    expect(oNumFormatCache.get('dd/mm/yyyy h:mm:ss.0').toString(0, true)).toBe('TT/MM/JJJJ h:mm:ss,0');
    expect(oNumFormatCache.get('#,##0.0;General').toString(0, true)).toBe('#.##0,0;Standard');
  });

  it('has the fonts loaded for its characters and for the cultures it names', () => {
    const getFontsByString = vi.fn();
    Object.assign(KweFonts, { FontPickerByCharacter: { getFontsByString } });
    oNumFormatCache.get('[$-411]yyyy"年"').checkCultureInfoFontPicker();
    Object.assign(KweFonts, { FontPickerByCharacter: undefined });
    const texts = getFontsByString.mock.calls.flat();
    expect(texts.slice(0, 2)).toEqual(['[$-411]yyyy"年"', '¥']);
    // No weekday stands in the code: this name can come only from the culture that [$-411] names.
    expect(texts).toContain('火曜日');
  });

  it.each([
    ['[', 10_000],
    ['"', 9_999],
    ['?/?', 3_333],
    [',', 10_000],
    ['0,', 5_000],
    ['%', 10_000],
    ['m', 10_000],
    ['[$-a-', 2_000],
    ['[h]', 3_333],
    [';', 10_000],
    ['E+0', 3_333],
    ['.0', 5_000],
    ['General', 1_428],
    ['#', 10_000],
  ])('of %s repeated ten thousand characters long takes no time', (piece, count) => {
    // The limit holds for one piece in all dialects together, with reading, four values, writing
    // with a shift, and the category. Work that starts again from each character would grow with
    // the square of the length. The odd number of quotes leaves the last one open.
    const start = performance.now();
    for (const type of Object.values(NumFormatType)) {
      const format = oNumFormatCache.get(piece.repeat(count), type);
      for (const value of [1234.5, 1e300, -1e-300, 'text']) format._formatToText(value);
      format.toString(1);
      format.getType();
    }
    expect(performance.now() - start).toBeLessThan(1000);
  });
});

describe('the current culture', () => {
  it('switches with separators of its own or the given ones, and never touches the table', () => {
    expect(setCurrentCultureInfo(99999)).toBe(false);
    // The answer tells whether anything has changed, and 1033 is already set.
    expect(setCurrentCultureInfo(1033)).toBe(false);
    expect(setCurrentCultureInfo(1033, ',', '.')).toBe(true);
    // One sign can't mean both.
    expect([setCurrentCultureInfo(1033, ','), setCurrentCultureInfo(1033, null, '.')]).toEqual([false, false]);
    // Both calls above ended with the signs that were already in force, hence their false.
    expect(g_oDefaultCultureInfo).toMatchObject({ NumberDecimalSeparator: ',', NumberGroupSeparator: '.' });
    expect(g_aCultureInfos[1033]).toMatchObject({ NumberDecimalSeparator: '.', NumberGroupSeparator: ',' });
    // The comma given for groups is also the French decimal sign. The given sign wins, and the
    // decimal sign becomes a point.
    setCurrentCultureInfo(1036, null, ',');
    expect(g_oDefaultCultureInfo).toMatchObject({ NumberDecimalSeparator: '.', NumberGroupSeparator: ',' });
    expect(setCurrentCultureInfo(1033)).toBe(true);
    expect(g_oDefaultCultureInfo.NumberDecimalSeparator).toBe('.');
  });

  it.each([
    ['de-DE', 1031],
    ['de', 1031],
    ['pt', 1046],
    ['en_GB', 2057],
    ['fr_FR.UTF-8', 1036],
    ['sr-RS', 10266],
    // Countries that the table lacks.
    ['en-NG', 2057],
    ['en-GU', 1033],
    ['pt-AO', 1046],
    ['no', 1044],
    ['no-NO', 1044],
    ['tlh-US', null],
    [1049, 1049],
    ['no language', null],
  ])('is found for %s', (region, expected) => {
    // Underscores and an encoding behind the tag do no harm, and a language alone gets one main
    // country. Where the table lacks a country, another with the same language steps in; an
    // unknown language gives null even with a known country. Numbers pass through.
    expect(cultureOfTag(region)).toBe(expected);
  });

  it.each([
    ['en-NG', '₦'],
    ['en-KE', 'Ksh'],
    ['en-DE', '€'],
    ['en-ET', 'Br'],
    ['en-UG', 'USh'],
    ['pt-AO', 'Kz'],
    ['en-GB', '£'],
  ])('of %s has the money of the country, which formats and their categories tell', (region, money) => {
    // Nigeria borrows the British culture 2057, whose own money is the pound, so the currency of
    // the country is handed over separately.
    setCurrentCultureInfo(cultureOfTag(region)!, null, null, currencyOfTag(region));
    const format = getFormatByStandardId(7)!;
    const info = oNumFormatCache.get(format).getTypeInfo();
    expect(format).toContain(`"${money}"`);
    // The bracket is left open in the comparison, as the number of a culture may follow the
    // symbol.
    expect(getFormatCells(info)[0]).toContain(`[$${money}`);
    setCurrentCultureInfo(1033);
  });

  it.each([
    [1031, { Name: 'de-DE', NumberDecimalSeparator: ',', ShortDatePattern: '135', CurrencySymbol: '€' }],
    [1041, { Name: 'ja-JP', ShortDatePattern: '531', AMDesignator: '午前' }],
    [1049, { MonthNames: expect.arrayContaining(['май']), MonthGenitiveNames: expect.arrayContaining(['мая']) }],
    [1081, { NumberGroupSizes: [3, 2] }],
    [2052, { Name: 'zh-CN', DayNames: expect.arrayContaining(['星期日']) }],
  ])('%s has the customs of its country', (lcid, expected) => {
    expect(g_aCultureInfos[lcid]).toMatchObject(expected);
  });

  it('gives its date codes', () => {
    const culture = { ...g_aCultureInfos[1031]!, ShortDatePattern: '1.3.5' };
    expect(getShortDateFormat(culture)).toBe('dd/mm/yyyy');
    // The numbers say how many letters day, month and year get; with 0 for the year its separator
    // goes as well.
    expect(getShortDateFormat2(1, 1, 2, culture)).toBe('d/m/yy');
    expect(getShortDateFormat2(1, 1, 0, culture)).toBe('d/m');
    expect(getShortDateMonthFormat(true, true, culture)).toBe('dd-mmm-yy');
    setCurrentCultureInfo(1031);
    // Without a culture given, the current one counts.
    expect(getShortDateMonthFormat(true, true)).toBe('dd/mmm/yy');
    expect(getFormatByStandardId(14)).toBe('dd/mm/yyyy');
  });

  it.each([
    [1033, 57, '7/2/2024'],
    [1033, 33, '18:00:00'],
    [1041, 57, 'R6.7.2'],
    [1041, 52, '2024年7月'],
    [1042, 31, '2024년 07월 02일'],
    [2052, 53, '7月2日'],
    [2052, 55, '下午6时00分'],
    [1028, 28, '113年7月2日'],
    [1054, 62, '๔๕,๔๗๕.๗๕'],
    [1054, 77, '๒/๗/๒๕๖๗ ๑๘:๐๐'],
    [1033, 60, '45475.75'],
    [1033, 74, 'Jul-24'],
    [1033, 81, '2/7/67'],
  ])('%s has a format of its own for the number %s: %s', (lcid, id, expected) => {
    setCurrentCultureInfo(lcid);
    // 45475.75 is 2 July 2024, 18:00. Other calendars count that year as Reiwa 6, as 113 (less
    // 1911) or as 2567 (plus 543). The same number stands for different codes by culture, so the
    // culture must be set before the code is asked for.
    expect(oNumFormatCache.get(getFormatByStandardId(id)!)._formatToText(45475.75)).toBe(expected);
  });

  // A copy, since the table is shared by all tests.
  const withPattern = (CurrencyNegativePattern: number) => ({ ...g_aCultureInfos[1033]!, CurrencyNegativePattern });

  it('gives its number and currency codes', () => {
    expect(getNumberFormat(withPattern(1), true, 2, true)).toBe('#,##0.00_ ;[Red]\\-#,##0.00\\ ');
    // `_)` leaves a blank as wide as the bracket, so that positive and negative numbers line up.
    expect(getNumberFormat(withPattern(0), false, 0, false)).toBe('0_);\\(0\\)');
    // Without a symbol given, the culture's own is written with its number, 409 for 1033; a given
    // one such as "kr" stands alone. Where the symbol is not to be shown, `_$` keeps its width
    // free.
    expect(getCurrencyFormatSimple2(withPattern(1), 0, true, null, true)).toBe('[$$-409]#,##0;[Red][$$-409]#,##0');
    expect(getCurrencyFormatSimple2(withPattern(8), 2, true, 'kr', false)).toBe('#,##0.00\\ [$kr]');
    expect(getCurrencyFormatSimple2(withPattern(5), 0, false, null, false)).toBe('#,##0_$');
    expect(getFormatByStandardId(44)).toBe('_("$"* #,##0.00_);_("$"* \\(#,##0.00\\);_("$"* "-"??_);_(@_)');
  });

  it('offers codes that show every category in its own way', () => {
    const info = new kwe_CFormatCellsInfo();
    // One `info` serves all calls, so both type and symbol are set anew each time.
    const shown = (type: (typeof types)[keyof typeof types], lcid: number | false, value: number) => {
      info.kwe_setType(type);
      info.kwe_setSymbol(lcid);
      return getFormatCells(info).map((code) => oNumFormatCache.get(code)._formatToText(value));
    };
    const amount = -1234.1234567890124;
    // Two entries look alike because text does not show colours.
    expect(shown(types.Number, false, amount)).toEqual(['-1234.12', '1234.12', '(1234.12)', '(1234.12)']);
    // 1031 decides on the symbol and its place, while the separators are those of the current
    // culture, 1033: "1,234.12 €", not "1.234,12 €".
    expect(shown(types.Currency, 1031, amount)).toEqual(['-1,234.12 €', '1,234.12 €', '-1,234.12 € ', '-1,234.12 € ']);
    expect(shown(types.Accounting, 1031, amount)).toEqual(['-1,234.12 € ']);
    expect(shown(types.Date, 1036, 38822)).toContain('15 avril 2006');
    // 1.534 days are 36.816 hours, which makes 36:48:57.6, rounded to 58 seconds. The hours run on
    // past 24.
    expect(shown(types.Time, 1033, 1.534)).toContain('36:48:58');
  });
});

describe('the code and edit text of General', () => {
  it.each([
    [0, '0', '0'],
    [1.5, '0.0', '1.5'],
    [1 / 3, '0.000000000000000', '0.333333333333333'],
    [1.5e20, '0.0E+00', '150000000000000000000'],
    [1e21, '0E+00', '1E+21'],
    [-1.25e-12, '0.00E+00', '-1.25E-12'],
    [1e-9, '0.000000000', '0.000000001'],
  ])('of %s are %s and %s', (value, code, text) => {
    // The code keeps to 15 digits and may turn to powers of ten earlier than the edit text: 1.5e20
    // is still edited with all its digits, 1e21 no longer.
    expect(DecodeGeneralFormat(value, CellValueType.Number, 15)).toBe(code);
    expect(oGeneralEditFormatCache.format(value)).toBe(text);
  });

  it('drops the zeros behind the point', () => {
    const culture = g_aCultureInfos[1033]!;
    const shorten = (text: string) => oGeneralEditFormatCache._removeTileZeros(text, culture);
    // The point goes too when nothing is left behind it; a zero between digits stays.
    expect(['12.500', '12.000', '12.05'].map(shorten)).toEqual(['12.5', '12', '12.05']);
  });
});

it('reads a month with its year where numbers have the dots of dates, and shows its name with one dot', () => {
  setCurrentCultureInfo(1031);
  const read = (text: string): number | undefined => g_oFormatParser.parse(text)?.value;
  // The dot also groups thousands here. "3.2026" has four digits behind it and a possible month
  // before it, so it is 1 March 2026, or 46082. "3.000" is a well-formed group, and 13 is no
  // month, so these two remain numbers.
  expect(['3.2026', '3.000', '13.2026'].map(read)).toEqual([46082, 3000, 132026]);
  // 46380 is 24 December 2026.
  const shown = oNumFormatCache.get(getShortDateMonthFormat(true, true)).format(46380, CellValueType.Number);
  expect(shown.map(({ text }) => text).join('')).toBe('24.Dez.26');
});
