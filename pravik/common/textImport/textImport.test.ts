/*
 * Follows a text on its way into cells: bytes get a code page, the text its delimiter and rows,
 * the numbers their signs for decimals and groups, and each field a value or none. `columnKinds`
 * looks at whole columns first, and what it finds is handed to `importedValue` or `plainValue`, so
 * a field may be read otherwise than it would be alone. Null from `importedValue` keeps the field
 * as a text. One test changes the current culture and has to set it back for the others.
 */
import { expect, test } from 'vitest';
import { setCurrentCultureInfo } from '../numbers/culture.ts';
import { g_aCultureInfos } from '../numbers/cultureTable.ts';
import { decodeText, guessCodePage } from './codePages.ts';
import { guessSeparators, isOfNumbers } from './guessSeparators.ts';
import { columnKinds, cultureOfText, importedValue, plainValue } from './importedValue.ts';
import type { kwe_CTextOptions } from './kwe_CTextOptions.ts';
import { guessDelimiter, readRows } from './readRows.ts';

const comma = { delimiters: ',', qualifier: '"', isMerging: false };

// An empty line is a row with one empty field. The quote before a,b has no partner, so it stays in
// the field, and the comma and the line break behind it count as usual. The announcing line is
// dropped because its sign is the delimiter asked for.
test.each([
  ['plain', 'a,b\r\nc,\n\nd', comma, [['a', 'b'], ['c', ''], [''], ['d']]],
  ['a delimiter at the end', 'a,', comma, [['a', '']]],
  ['quotes', '"a,""b""\n",c', comma, [['a,"b"\n', 'c']]],
  ['text behind a quote', '"a"b,c', comma, [['ab', 'c']]],
  ['a quote that nothing ends', 'x,"a,b\nc', comma, [['x', '"a', 'b'], ['c']]],
  ['no qualifier', '"a,b"', { ...comma, qualifier: '' }, [['"a', 'b"']]],
  ['blanks in a row', 'a   b c', { ...comma, delimiters: ' ', isMerging: true }, [['a', 'b', 'c']]],
  ['an announced delimiter', '\ufeffsep=;\r\na;b', { ...comma, delimiters: ';' }, [['a', 'b']]],
])('rows with %s', (_name, text, separators, rows) => {
  expect([...readRows(text, separators)]).toEqual(rows);
});

test('the delimiter is that by which all rows are alike', () => {
  // By semicolons, all three rows have two columns, which scores 1 + 0.02; by commas only two of
  // three do, for 0.67 + 0.02. If the quotes were ignored, semicolons would score no more than
  // that, and the comma, tried first, would win the tie.
  expect(guessDelimiter('name;price\n"a;b";1,5\nc;2,5')).toBe(';');
  expect(guessDelimiter('a\tb, c\nd\te')).toBe('\t');
  expect(guessDelimiter('one column\nof words')).toBe(',');
  expect(guessDelimiter('sep=|\na,b')).toBe('|');
});

// The last entry is what ends the columns of the text, a semicolon where it is left out. Null
// means that the fields decide nothing: 1,25 and 1.25 contradict each other. Beside commas as
// delimiters, the point in 3.1 is proof enough, while those of the day 3.1.2024 are none.
test.each([
  [['1,5', '12', '24.12'], { decimal: ',', group: '.' }],
  [['9.99', '1,234.50'], { decimal: '.', group: ',' }],
  [['1.5', '1 234,50'], { decimal: ',', group: ' ' }],
  [['1,234.50', '1.234,50', '2.000,00'], { decimal: ',', group: '.' }],
  [['1.234', '1,234', '24.12', '24.12.2025', '1.2.3.4'], null],
  [['1,25', '1.25'], null],
  [['Price', '12,95 €', '7 %'], { decimal: ',', group: '.' }],
  [['-12,95 EUR', 'CHF 7'], { decimal: ',', group: '.' }],
  [['12.345', '0.123'], { decimal: '.', group: ',' }],
  [['883,305', '8,336,817'], { decimal: '.', group: ',' }],
  [['883.305', '8.336.817'], { decimal: ',', group: '.' }],
  [['10.100.200.150', '1.250'], null],
  [['102.030.040', '1.250'], { decimal: '.', group: ',' }, ','],
  [['1.234', '3.1'], { decimal: '.', group: ',' }, ','],
  [['1.234', '1,5'], { decimal: ',', group: '.' }, ','],
  [['3.1.2024', '1,234'], null, ','],
  [['8471.30', '1,5', '12,50'], { decimal: ',', group: '.' }],
  [['8471.30', '12,50', '2204.10', '7,90'], { decimal: ',', group: '.' }],
  [['1234.50', '12,5'], null],
  [['1250.50', '8471.30', '1,5'], null],
  [['1250.50', '12'], { decimal: '.', group: ',' }],
  [['1.234E+03', '-5.0e-2'], { decimal: '.', group: ',' }],
])('numbers %j are written with %j', (fields, separators, delimiters = ';') => {
  expect(guessSeparators([fields], delimiters)).toEqual(separators);
});

test('amounts in the currency of the reader tell how numbers are written, whatever letters it has', () => {
  setCurrentCultureInfo(7177);
  const separators = guessSeparators([['R12,500.00'], ['R14,100']]);
  // The current culture is shared, so it is set back before the expectation: a failure there
  // cannot leave 7177 to the tests below.
  setCurrentCultureInfo(1033);
  expect(separators).toEqual({ decimal: '.', group: ',' });
});

test.each([
  [['12.50', ' 33 ', '1,000.00', '45-', '€ 12', '12%', '(1 234,5)', '3/4'], true],
  [['Amount', '1,5', '2'], true],
  [['Rp1.250.000,00', 'Rp. 75.000,-', '1,5 juta', '12,50 kr'], true],
  [['Q1,120', 'Q2,130'], false],
  [['1,2a', '2,3b'], false],
  [['2', '1,234,5'], false],
  [['3', 'a,1'], false],
  [['Net amount', 'Ann Lee'], false],
])('in the cells %j, commas are parts of numbers: %s', (lines, expected) => {
  expect(isOfNumbers(lines, ',')).toBe(expected);
});

/** What an encoding makes of its letters, turned around. */
function encode(text: string, codePage: number): Uint8Array {
  // Each byte is decoded alone, so this works for code pages with one byte a sign. Where two bytes
  // give the same sign, the later one is kept.
  const codes = new Map(Array.from({ length: 256 }, (_, byte) => [decodeText(Uint8Array.of(byte), codePage), byte]));
  // A sign that the code page lacks has no entry and would become byte 0, so a text may only use
  // letters of its page.
  return Uint8Array.from(text, (sign) => codes.get(sign)!);
}

test.each([
  ['Привет, мир! Это обычный русский текст; Москва', 1251, ''],
  ['Привет, мир! Это обычный русский текст; Москва', 20866, ''],
  ['Привет, мир! Это обычный русский текст; Москва', 866, ''],
  ['Größe, Straße, Müller, über, schön', 1252, ''],
  ['Grüße vom Chor: Bänke, Töne, Übung', 850, ''],
  ['Crème brûlée à la carte, où êtes-vous', 1252, ''],
  ['Zażółć gęślą jaźń, łódź', 1250, 'pl'],
  ['Öttl, Małgorzata;Čížek, Jiří;Weiß', 1250, 'de'],
  ['Öttl, Małgorzata;Dvořák, Jiří;Łukasz Weiß, Žák', 852, 'de'],
  ['Žák, Jiří;Weiß, Małgorzata', 28592, 'de'],
  ['Καλημέρα κόσμε, τι κάνεις', 1253, ''],
  ['שלום עולם, מה שלומך', 1255, 'he'],
  ['Temperature (°C);21,5', 1252, ''],
  ['d / µm;A / m²;± 0,5', 1252, ''],
  ['Температура, °C; 21,5 ± 0,5', 1251, ''],
])('%s is read as it was written', (text, codePage, language) => {
  const bytes = encode(text, codePage);
  const guess = guessCodePage(bytes, language);
  // The texts are compared, not the numbers of the code pages: another page that has the same
  // letters at these bytes will do as well.
  expect(decodeText(bytes, guess.codePage)).toBe(text);
  expect(guess.isSure).toBe(false);
  expect(guessCodePage(new TextEncoder().encode(text), language)).toEqual({ codePage: 65001, isSure: true });
});

test('letters of Central Europe come from older systems of every kind', () => {
  expect(decodeText(Uint8Array.of(0x41, 0x84, 0x88, 0x90), 10029)).toBe('AĄąź');
});

test.each(['Имя;Город\n', '一月,北京\n', 'שם עיר\r\n', 'Name\n'])('%j in two bytes a sign needs no mark', (text) => {
  const little = new Uint8Array(Uint16Array.from(text, (sign) => sign.charCodeAt(0)).buffer);
  expect(guessCodePage(little, 'en')).toEqual({ codePage: 1200, isSure: true });
  // `at ^ 1` swaps neighbours, 0 with 1 and 2 with 3. `map` fills a new array, so the bytes it
  // reads are still in their old order.
  const big = little.map((_, at) => little[at ^ 1]!);
  expect(guessCodePage(big, 'en')).toEqual({ codePage: 1201, isSure: true });
});

test('fields are numbers and dates only where nothing of them is lost', () => {
  const german = g_aCultureInfos[1031]!;
  const read = (field: string): unknown => importedValue(field, german)?.value ?? field;
  expect(['1.234,5', '-7', '15.03.2024', '50%', '0,5'].map(read)).toEqual([1234.5, -7, 45366, 0.5, 0.5]);
  // A minus behind a number counts where there are decimals; 12- is among the texts below. In the
  // next line, decimals likewise make numbers of +101325,0 and -012,5, while +4930123456 and -012
  // are kept.
  expect(['1.234,50-', "1'234.50-", '0,50-', '192.168.500'].map(read)).toEqual([-1234.5, -1234.5, -0.5, 192168500]);
  expect(['+101325,0', '-012,5', '2024-03-15T12:00:00,000'].map(read)).toEqual([101325, -12.5, 45366.5]);
  // Most fields of long files need no closer look.
  expect(['12', '12.34'].map((field) => plainValue(field, german))).toEqual([12, null]);
  expect(['12.34', '007'].map((field) => plainValue(field, g_aCultureInfos[1033]!))).toEqual([12.34, null]);
  // As numbers, many of these would lose something: 007 its zeros, and 1234567890123456789 its
  // last figures, since a double holds whole numbers exactly only up to about 9e15. Others, such
  // as 3-4 or 3:2, may mean several things.
  const texts = [
    '007',
    '12-',
    '+4930123456',
    '-012',
    '1234567890123456789',
    '3-4',
    '0003-12',
    '12-4711',
    'MAR1',
    'a1',
    '',
    '1,2,3',
    '1E5',
    '3:2',
    '1.10.2',
    '192.168.178.100',
    '1234.567',
    '1.2345',
    '01.01.0001 00:00:00',
  ];
  expect(texts.map(read)).toEqual(texts);
  expect(['03/2027', '31.12.9999'].map(read)).toEqual([46447, 2958465]);
  expect(importedValue('5-Mar-24', g_aCultureInfos[1033]!)?.value).toBe(45356);
  expect(importedValue('31-Dec-9999', g_aCultureInfos[1033]!)?.value).toBe(2958465);
  expect(importedValue('5.3.2024', g_aCultureInfos[1033]!)).toMatchObject({ value: 45356, format: 'm/d/yyyy' });
  const amounts = ['12,95 €', '-1.250,00\u00a0€', '3,50 $', '₺ 7'];
  // The region stays 1033 and only the two signs change, as when an American opens a text with
  // decimal commas. The cast is needed because just three of the options are given.
  const abroad = cultureOfText({ culture: 1033, decimal: ',', group: '.' } as kwe_CTextOptions);
  expect(amounts.map((field) => importedValue(field, abroad)?.value)).toEqual([12.95, -1250, 3.5, 7]);
  expect(importedValue('12,95 €', abroad)?.format).toBe('[$€-409]#,##0.00');
  const ofBanks = ['-12,34 EUR', 'CHF 1.250,00', '−3,50\u00a0USD', '1.084,37 -'];
  expect(ofBanks.map((field) => importedValue(field, abroad)?.value)).toEqual([-12.34, 1250, -3.5, -1084.37]);
  expect(ofBanks.slice(0, 2).map((field) => importedValue(field, abroad)?.format)).toEqual([
    '#,##0.00\\ [$EUR-409]',
    '[$CHF-409]\\ #,##0.00',
  ]);
  // Its cents make this an amount. In CAD-12 and EUR1, capitals stand right against a number
  // without a separator, which is how codes look.
  expect(importedValue('EUR-12,50', abroad)?.value).toBe(-12.5);
  for (const field of ['3 TRY', '12 EUROS', 'EUR', 'CAD-12', 'EUR1', 'CAD 0012'])
    expect(importedValue(field, abroad)).toBeNull();
  expect([abroad, g_aCultureInfos[1033]!].map((culture) => importedValue('31.12.24', culture)?.value)).toEqual([
    45657,
    undefined,
  ]);
});

test('digits of other scripts are read and kept as others are', () => {
  const fields = ['١٥/٠٣/٢٠٢٤', '٢/٣/٢٠٢٤', '٨٥٫٥', '٠٥٠١٢٣٤٥٦٧', '０９０１２３', '١٥/٧/١٤٤٧'];
  // The 15 in the first field cannot be a month, so the column has its days first. That makes the
  // second field March 2, 45353, where an American would read February 3.
  const kind = columnKinds(fields.slice(0, 2).map((field) => [field])).get(0);
  expect(fields.map((field) => importedValue(field, g_aCultureInfos[1033]!, kind)?.value)).toEqual([
    45366,
    45353,
    85.5,
    undefined,
    undefined,
    undefined,
  ]);
});

// The whole column decides: 08:00:00 shows its seconds because the next row has 07, while a column
// of midnights alone shows none. Past 24 hours the format needs [h], or 30 would appear as 6.
test.each([
  [['2024-03-01 08:00:00', '2024-03-01 08:00:07'], 'm/d/yyyy h:mm:ss'],
  [['2024-03-01 00:00:00', '2024-03-02 00:00:00'], 'm/d/yyyy h:mm'],
  [['2024-03-01T08:00:07.125'], 'm/d/yyyy h:mm:ss.000'],
  [['08:00:07,12'], 'h:mm:ss.00'],
  [['30:00:07.5'], '[h]:mm:ss.0'],
  [['08:00:07'], 'h:mm:ss'],
])('the times %j are shown as precisely as they are written', (fields, format) => {
  // `columnKinds` takes rows, so each field becomes a row of one cell, and the kind is found under
  // column 0.
  const kind = columnKinds(fields.map((field) => [field])).get(0);
  expect(importedValue(fields[0]!, g_aCultureInfos[1033]!, kind)?.format).toBe(format);
});

// Alone, 1.10.12 could be October 1, 2012 for a German. Among a run from 1.10.9 to 1.10.29 it has
// to stay a text.
test.each([
  ['15/03/26', ['01/02/26', '1/2/6', '15/03/26'], true],
  ['1/15/26', ['2/3/26', '1/2/6', '1/15/26'], true],
  ['15.03.26', ['01.02.26', '1.2.6', '15.03.26'], true],
  ['1.10.12', ['1.10.9', ...Array.from({ length: 20 }, (_, at) => `1.10.${at + 10}`)], false],
])('%s among %j is a day: %s', (field, fields, isDay) => {
  const kind = columnKinds(fields.map((one) => [one])).get(0);
  expect(importedValue(field, g_aCultureInfos[1031]!, kind)?.bDate === true).toBe(isDay);
});

test.each([
  ['rates', ['1.0925', '1.0850'], '0.0000'],
  ['codes of goods that look like amounts', ['8471.30', '8517.12'], '0.00'],
  ['without zeros at their end', ['3.14', '2.71'], 'General'],
  ['some of them whole', ['12.50', '3'], 'General'],
  ['some of them longer', ['12.50', '3.125'], 'General'],
])('numbers of a column keep their last zeros where all have as many decimals: %s', (_what, fields, format) => {
  const kind = columnKinds([['Name'], ...fields.map((field) => [field])]).get(0);
  const formatsIn = (culture: number, texts: string[]): (string | undefined)[] =>
    texts.map((text) => importedValue(text, g_aCultureInfos[culture]!, kind)?.format);
  const expected = fields.map(() => format);
  expect(formatsIn(1033, fields)).toEqual(expected);
  // The kind comes from texts with points and has to serve the same numbers with commas, so it
  // must not depend on the sign for decimals.
  expect(
    formatsIn(
      1031,
      fields.map((field) => field.replace('.', ',')),
    ),
  ).toEqual(expected);
  expect(importedValue(fields[0]!, g_aCultureInfos[1033]!, kind, 'number')?.format).toBe('General');
});

// A time below 0 needs [h], since h:mm cannot show it. Among times with hundredths, 59.87 are
// seconds, but beside a single such time, 12.50 and 62.34 stay plain numbers.
test.each([
  ['a slip makes no text of the others', ['8:30', '7:5', '12:05'], ['h:mm', undefined, 'h:mm']],
  ['overtime goes below 0', ['2:15', '-1:30'], ['h:mm', '[h]:mm']],
  ['they count also with a plus', ['+1:30', '-00:45'], ['h:mm', '[h]:mm']],
  ['those of a race have minutes', ['1:02.45', '59.87', '1:30', '7'], ['mm:ss.00', 'mm:ss.00', 'mm:ss.00', 'General']],
  ['among prices and lengths, they change none', ['4:25.10', '12.50', '62.34'], ['mm:ss.00', '0.00', '0.00']],
])('times of a column: %s', (_what, fields, formats) => {
  const kind = columnKinds(fields.map((field) => [field])).get(0);
  expect(fields.map((field) => importedValue(field, g_aCultureInfos[1033]!, kind)?.format)).toEqual(formats);
});

// 75 cannot be minutes, so the point in 3.75 is one of decimals, and that in 3.10 with it. Without
// such a field, 3.45 is a quarter to four, or 3.75 / 24 of a day.
test.each([
  [
    ['3.75', '3,25', '3.10', '3.5'],
    [3.75, 3.25, 3.1, 3.5],
  ],
  // Indonesian times have points.
  [
    ['3.45', '3.10'],
    [3.75 / 24, (3 + 10 / 60) / 24],
  ],
])('people answered %j, which are %j', (fields, numbers) => {
  const kind = columnKinds(fields.map((field) => [field])).get(0);
  const read = fields.map((field) => importedValue(field, g_aCultureInfos[1057]!, kind)?.value);
  for (const [at, number] of numbers.entries()) expect(read[at]).toBeCloseTo(number, 9);
});

test('where some codes of a column begin with a zero, all of them are texts, and dates show which part is the month', () => {
  const rows = [
    ['Town', 'Sum', '1/2/2026', '3/1/2026'],
    ['01067', '10115', '12/31/2025', '1/1/2026'],
    ['10115', '0,5', 'x', ''],
    ['7', '3', '', ''],
    ['100000', '4', '', ''],
  ];
  const kinds = columnKinds(rows);
  const read = (column: number): unknown[] =>
    rows.map((row) => importedValue(row[column]!, g_aCultureInfos[1031]!, kinds.get(column))?.value ?? row[column]);
  // In column 0, 01067 makes texts of 10115 and 100000, though not of 7. The 31 in 12/31/2025 puts
  // the month first for column 2, and column 3, which has no such proof, follows: 3/1/2026 is
  // March 1, 46082, and not the January 3 of a German.
  expect([read(0), read(1), read(2), read(3)]).toEqual([
    ['Town', '01067', '10115', 7, '100000'],
    ['Sum', 10115, 0.5, 3, 4],
    [46024, 46022, 'x', '', ''],
    [46082, 46023, '', '', ''],
  ]);
  // Dates of several kinds say nothing of others.
  const mixed = columnKinds([['31/1/2026', '1/31/2026', '1/2/2026']]);
  // `month` is the place of the month, counted from 1. The first two columns contradict each
  // other, so the third gets none.
  expect([0, 1, 2].map((column) => mixed.get(column)?.month)).toEqual([2, 1, undefined]);
});

test.each([
  ['codes of goods', ['8471.30', '8471.30.00', '22.04.10', '9619.00.81'], []],
  ['those that begin with a zero', ['0901.21', '2204.10', '0902.30'], []],
  ['short ones', ['22.04.10', '84.71.30', '96.19.00', '84.71'], []],
  ['one in a form, with a year, a price and a count', ['8471.30.00', '2025', '1250.50', '12'], [2025, 1250.5, 12]],
  ['measurements', ['1013.2500', '1012.7500', '12.50'], [1013.25, 1012.75, 12.5]],
  ['days, with some that are missing', ['2026.04.03', '0000.00.00', '9999.99.99'], [46115]],
  ['numbers of bills', ['9/2026', '12/2026', '13/2026'], []],
  ['months', ['9/2026', '12/2026'], [46266, 46357]],
  ['amounts', ['8471.30', '12.50'], [8471.3, 12.5]],
  ['amounts with one that begins with a zero', ['0123.45', '12.50', '7.25'], [12.5, 7.25]],
  ['days, with a slip', ['22.04.10', '15.13.26'], [40290]],
  ['days that begin with the year', ['2026.04.03', '1250.50'], [46115, 1250.5]],
])('%s: of %j, numbers are %j', (_name, fields, numbers) => {
  const culture = { ...g_aCultureInfos[1031]!, NumberDecimalSeparator: '.', NumberGroupSeparator: ',' };
  const kind = columnKinds(fields.map((field) => [field])).get(0);
  // Both readers get the same kind, or the quick one could make numbers of codes that the other
  // keeps as texts.
  const read = (field: string): number | null =>
    plainValue(field, culture, kind) ?? importedValue(field, culture, kind)?.value ?? null;
  expect(fields.map(read).filter((value) => value !== null)).toEqual(numbers);
});

// 27 can be no month, so 27/03/26 has it in second place. 26-04-13 may begin with a year or a day,
// which leaves it open, and 20-45-77 is no day in any order, which gives 0.
test.each<[kind: string, fields: string[], month: number | undefined]>([
  ['with short years', ['05/08/90', '27/03/26'], 2],
  ['with dashes', ['01-03-2026', '13-02-1975'], 2],
  ['with both', ['05-08-90', '13-02-75'], 2],
  ['that may begin with the year', ['26-03-01', '26-04-13'], undefined],
  ['that begin with the year', ['75-02-13', '01-02-03'], undefined],
  ['that are codes of banks', ['20-10-11', '20-45-77'], 0],
])('days in figures %s show their month', (_name, fields, month) => {
  expect(columnKinds(fields.map((field) => [field])).get(0)?.month).toBe(month);
  const read = importedValue(fields[0]!, g_aCultureInfos[1033]!, { month: month as 0 });
  // Month 0 keeps the field a text. Where the place is open, the American order tries the first
  // figures as the month, which fails for 26 and 75.
  expect(read === null).toBe(month === 0 || (month === undefined && Number(fields[0]!.slice(0, 2)) > 12));
  // Where years come first, so do short ones.
  expect(columnKinds([['26/03/13']], g_aCultureInfos[1041]!).get(0)).toBeUndefined();
});
