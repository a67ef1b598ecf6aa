/*
 * Runs `readEntry` over tables of typed texts, each with the value it must give, or null where the
 * text has to stay one. Days are serial numbers and times are parts of a day, so the two helpers
 * put both in the unit that the reader returns. The first table reads each text in five cultures
 * at once; the later ones take single regions for local money, dotted days and wide signs.
 * Cultures come from the shared table by number or name, and a changed one is a copy.
 */
import { expect, test } from 'vitest';
import { g_aCultureInfos } from '../numbers/index.ts';
import { type NumberKind, readEntry } from './readEntry.ts';

/**
 * A day has 86_400_000 milliseconds, and the sum puts 1970-01-01 at 25569, so 2024-03-05 is 45356.
 * A text with an hour needs its Z: without it, the zone of the machine would shift the value.
 */
const day = (text: string): number => Date.parse(text) / 86_400_000 + 25_569;
const time = (hours: number, minutes = 0): number => (hours * 60 + minutes) / 1440;
const [english, german, french, swiss, chinese] = [1033, 1031, 1036, 2055, 2052];

type Values = readonly [english: number | null, german?: number | null, french?: number | null, swiss?: number | null];

/** The last value holds for the cultures that follow, and the first one for Chinese, too. */
test.each<[text: string, kind: NumberKind, values: Values]>([
  ['1,234', 'date', [1234, 1.234, 1.234, null]],
  ['1,234.50', 'date', [1234.5]],
  ["1'234.50", 'date', [1234.5]],
  ['1 234,50', 'date', [1234.5]],
  ['8,336,817', 'date', [8_336_817]],
  ['102.030.040', 'date', [null, 102_030_040, null]],
  ['5.3.2024', 'date', [day('2024-03-05')]],
  ['2027. 1. 15.', 'date', [day('2027-01-15')]],
  ['24.12.2026 15:30', 'date', [day('2026-12-24T15:30Z')]],
  ['24.12.26', 'date', [null, day('2026-12-24')]],
  ['1.2.10', 'date', [null, day('2010-02-01'), null, day('2010-02-01')]],
  ['31.2.2026', 'date', [null]],
  ['24.12', 'date', [24.12, day(`${new Date().getFullYear()}-12-24`), null, day(`${new Date().getFullYear()}-12-24`)]],
  // What can be no day is an amount where decimals have points.
  ['40.50', 'date', [40.5, null, null, 40.5]],
  ['3/5/2024', 'date', [day('2024-03-05'), day('2024-05-03')]],
  // An amount of money is no day, and has three decimals only where people write the price of a litre so.
  ['12.5 €', 'date', [12.5]],
  ['7.5%', 'date', [0.075]],
  ['$1,200', 'date', [1200]],
  ['€1,250', 'date', [1250]],
  ['-1.250 €', 'date', [-1250]],
  ['1.250 EUR', 'date', [1250]],
  ['€ 1.250', 'date', [1250]],
  ['1,200 USD', 'date', [1200]],
  ['$3.459', 'date', [3.459, 3459, 3.459]],
  ['1,759 €', 'date', [1759, 1.759]],
  ['0.985 €', 'date', [0.985]],
  ['CHF 12.50', 'date', [12.5]],
  ['CHF –1’250.00', 'date', [-1250]],
  ["CHF-1'250.00", 'date', [-1250]],
  ['3.-', 'date', [null, 3, null, 3]],
  ['3,-', 'date', [3]],
  ['1.250,– €', 'date', [1250]],
  ['31.12.-', 'date', [null]],
  ['CAD-12', 'date', [null]],
  ['Fr-33', 'date', [null]],
  // Among numbers, the sign for decimals may be that of another country.
  ['12.5', 'number', [12.5]],
  ['12,50', 'number', [12.5]],
  ['3.1416', 'number', [3.1416]],
  ['1.234E-7', 'number', [1.234e-7]],
  ['1.250', 'number', [1.25, 1250, null, 1.25]],
  ['1.250.000', 'number', [1_250_000]],
  ['5.3.2024', 'number', [day('2024-03-05')]],
  ['7.30', 'time', [time(7, 30)]],
  ['7,30', 'time', [time(7, 30)]],
  ['40.30', 'time', [time(40, 30)]],
  ['-1.30', 'time', [-time(1, 30)]],
  ['7', 'time', [7]],
  ['7.30', 'race', [7.3 / 86400]],
  ['1:30', 'race', [90 / 86400]],
  ['75', 'race', [75 / 86400]],
  ['1:00:30', 'race', [3630 / 86400]],
])('%s as a %s', (text, kind, values) => {
  // The cultures stand in the order of `Values`, with Chinese behind them. A text that is not read
  // becomes null, so that the table can ask for it.
  const read = [english, german, french, swiss, chinese].map(
    (culture) => readEntry(text, kind, g_aCultureInfos[culture!])?.value ?? null,
  );
  // Short lists are filled up from their end: [1759, 1.759] becomes 1759, 1.759, 1.759, 1.759. The
  // first value then follows once more for Chinese.
  const expected = [0, 1, 2, 3].map((at) => values[Math.min(at, values.length - 1)]!);
  // Null has to pass as it is, for only numbers can be close to one another. Nine decimals of a
  // day are fine enough for the times of a race.
  expect(read).toEqual([...expected, values[0]].map((value) => value && expect.closeTo(value, 9)));
});

test.each([
  ['Fr. 12', 12],
  ['Fr. 13.', 13],
  ['Fr. 12.5', 12.5],
  ['Fr. 08.00', 8],
])('"%s" is a Friday for the Swiss, too, and among numbers an amount', (text, amount) => {
  // `friday` matches all four texts, so `Fr` does not count as the currency unless the kind is
  // 'number'. "Fr. 1250.50" has too many figures for a day and is an amount without a kind, too.
  expect(readEntry(text, undefined, g_aCultureInfos[swiss])).toBeNull();
  expect(readEntry(text, 'number', g_aCultureInfos[swiss])?.value).toBe(amount);
});

test('a price in euros is one to the thousandth where people write their own so', () => {
  const dutch = g_aCultureInfos[1043]!;
  expect(['€ 1,759', '€ 1.759'].map((text) => readEntry(text, 'date', dutch)?.value)).toEqual([1.759, 1759]);
  // The reader of a text that has decimal commas may live where dollars have none.
  const abroad = { ...g_aCultureInfos[1033]!, NumberDecimalSeparator: ',', NumberGroupSeparator: '.' };
  // The copy keeps its LCID, by which `decimalOfMoney` finds how dollars are written at home: the
  // comma in $1,200 is one of thousands. Euros are not from there, so `toTheThousandth` decides,
  // and 1,759 € keeps its comma for decimals.
  expect(['$1,200', '1,759 €'].map((text) => readEntry(text, 'date', abroad)?.value)).toEqual([1200, 1.759]);
});

test('wide signs of keyboards are the plain ones', () => {
  const japanese = g_aCultureInfos[1041]!;
  expect(readEntry('￥１，２３４', undefined, japanese)).toEqual(readEntry('¥1,234', undefined, japanese));
  expect(readEntry('１２．５％', 'date', japanese)?.value).toBe(0.125);
});

test('a day of Korean offices looks as it was typed, and a version stays a text', () => {
  const korean = g_aCultureInfos[1042]!;
  // The parser gets 2027-1-2 for both days, and the format depends on whether the text has a
  // space. Without its last dot, the third text does not match `officialDay`.
  const read = ['2027. 1. 2.', '2027.1.2.', '2027.1.2'].map((text) => readEntry(text, undefined, korean)?.format);
  expect(read).toEqual(['yyyy\\. m\\. d\\.', 'yyyy\\.m\\.d\\.', undefined]);
});

test.each([
  ['1.250 TL', 1055, 1250, '#,##0\\ [$TL-41F]'],
  ['1.250,5 TL', 1055, 1250.5, '#,##0.00\\ [$TL-41F]'],
  ['100 руб.', 1049, 100, '#,##0\\ [$руб.-419]'],
  ['12,000원', 1042, 12000, '#,##0[$원-412]'],
  ['-1,200 円', 1041, -1200, '#,##0[$円-411]'],
  ['Fr. 1250.50', 2055, 1250.5, '[$Fr.-807]\\ #,##0.00'],
  ['-12.50 SFr.', 2055, -12.5, '#,##0.00\\ [$SFr.-807]'],
  ['Fr. 120.--', 2055, 120, '[$Fr.-807]\\ #,##0.00'],
  ['12.50 fr.', 4108, 12.5, '#,##0.00\\ [$fr.-100C]'],
  ['1,200元', 1028, 1200, '#,##0[$元-404]'],
])('at home, "%s" is an amount, and abroad a text', (text, region, value, format) => {
  // Letters of East Asia are joined to the number even where a space was typed, as in "-1,200 円".
  // In "Fr. 120.--" the dashes become 00 before parsing, hence the two decimals.
  expect(readEntry(text, undefined, g_aCultureInfos[region])).toMatchObject({ value, format });
  for (const abroad of [german, 1033]) expect(readEntry(text, undefined, g_aCultureInfos[abroad])).toBeNull();
});

// Where the kind is left out, R-12 stays a text. South African amounts show both uses of the
// comma: three figures behind it in R12,500 are thousands, two in R12,50 are cents.
test.each([
  ['Rp. 50.000', 'id-ID', 50000],
  ['Rp.75.000,-', 'id-ID', 75000],
  ['-rp 50.000', 'id-ID', -50000],
  ['RP12', 'id-ID', null],
  ['R12500.00', 'en-ZA', 12500],
  ['R12,500', 'en-ZA', 12500],
  ['R12,50', 'en-ZA', 12.5],
  ['EUR 12.50', 'en-ZA', 12.5],
  ['R12', 'en-ZA', 12],
  // Rooms, parts and litres.
  ['R1.2', 'en-ZA', null],
  ['R007', 'en-ZA', null],
  ['R-12', 'en-ZA', null],
  ['R-12', 'en-ZA', -12, 'number'],
  ['40 L', 'es-HN', null],
  ['40 L', 'es-HN', 40, 'number'],
  ['40 L', 'ro-MD', 40],
  ['Rs. 500', 'en-IN', 500],
  ['500 rs', 'en-IN', 500],
  ['Rs. 1,500/-', 'en-IN', 1500],
  ['50/-', 'en-IN', 50],
  ['50/-', 'en-GB', null],
  ['INR 1,500.50', 'en-IN', 1500.5],
  ['12,500/=', 'sw-KE', 12500],
  ['KES 12,500', 'sw-KE', 12500],
  ['KES12,500', 'sw-KE', 12500],
  ['KES12', 'sw-KE', null],
  ['KES 12,500', 'en-GB', null],
  ['Kshs.500', 'sw-KE', 500],
  ['12,500 KSh', 'sw-KE', 12500],
  ['50.000đ', 'vi-VN', 50000],
  ['Đ 5', 'vi-VN', null],
  ['Ден 5', 'mk-MK', null],
  ['500 ден', 'mk-MK', 500],
  ['EUR 0123', 'en-US', null, 'number'],
  ['(EUR 0123)', 'en-US', null],
  ['50 Kr.', 'sv-SE', 50],
  ['Kr. 500', 'da-DK', 500],
  ['kr.500', 'nb-NO', 500],
  ['KR 12345', 'nb-NO', null],
  ['12.50 kr', 'sv-SE', 12.5],
  ['kr 1.250', 'nb-NO', 1250],
  ['kr 1,250', 'nb-NO', 1.25],
  ['Rm 12', 'ms-MY', null],
  ['12 km', 'bs-Latn-BA', null],
  ['R$ 50,00', 'pt-BR', 50],
] as const)('%s in %s is read as people write their own money', (text, name, value, kind?: NumberKind) => {
  // The name has to be one of the table: with undefined, `readEntry` would take its default
  // culture, and the row would test another country.
  const culture = Object.values(g_aCultureInfos).find(({ Name }) => Name === name)!;
  expect(readEntry(text, kind, culture)?.value ?? null).toBe(value);
});
