/*
 * Pins down the exact text that `IntToNumberFormat` gives for each format, language and option.
 * The large table covers the formats with default options, and the later tests cover languages,
 * field options and the numbers that fall back to digits. A further test goes through the format
 * codes themselves, so a new code without a writer shows up there.
 */
import { expect, test } from 'vitest';
import {
  c_oKweCustomNumberingFormatAssociation as custom,
  c_oKweNumberingFormat as formats,
} from '../../../common/base/codes/numberingFormats.ts';
import { IntToNumberFormat } from './IntToNumberFormat.ts';
import { Numbering_Number_To_Alpha, Numbering_Number_To_Roman } from './numerals.ts';

// For each format: numbers with how they are written.
test.each<[keyof typeof formats, string]>([
  ['Decimal', '0 0,7 7,2024 2024'],
  ['DecimalHalfWidth', '12 12'],
  ['DecimalZero', '1 01,9 09,10 10,100 100'],
  ['DecimalFullWidth', '105 １０５'],
  ['DecimalFullWidth2', '7 ７'],
  ['DecimalEnclosedCircle', '1 ①,20 ⑳,21 21'],
  ['DecimalEnclosedCircleChinese', '10 ⑩'],
  ['DecimalEnclosedFullstop', '1 ⒈,20 ⒛,21 21'],
  ['DecimalEnclosedParen', '1 ⑴,20 ⒇,21 21'],
  ['UpperRoman', '4 IV,1994 MCMXCIV,4000 MMMM'],
  ['LowerRoman', '9 ix,49 xlix'],
  ['UpperLetter', '1 A,26 Z,27 AA,53 AAA'],
  ['LowerLetter', '2 b,28 bb'],
  ['Hex', '10 A,255 FF'],
  ['Chicago', '1 *,2 †,3 ‡,4 §,5 **,8 §§'],
  ['NumberInDash', '3 - 3 -'],
  ['None', '5 '],
  ['Bullet', '5 '],
  ['Custom', '5 5'],
  ['Ordinal', '1 1st,2 2nd,3 3rd,11 11th,112 112th,121 121st'],
  ['CardinalText', '1 One,21 Twenty-one,100 One hundred,1342 One thousand three hundred forty-two'],
  ['OrdinalText', '1 First,12 Twelfth,20 Twentieth,21 Twenty-first,100 One hundredth'],
  ['DollarText', '9 Nine and 00/100'],
  ['BahtText', '21 ยี่สิบเอ็ดบาทถ้วน'],
  ['IdeographDigital', '10 一〇,205 二〇五'],
  ['TaiwaneseDigital', '31 三一'],
  ['IdeographEnclosedCircle', '1 ㈠,10 ㈩,11 11'],
  ['IdeographTraditional', '1 甲,10 癸,11 11'],
  ['IdeographZodiac', '1 子,12 亥,13 13'],
  ['IdeographZodiacTraditional', '1 甲子,2 乙丑,11 甲戌,60 癸亥,61 61'],
  ['ChineseCounting', '10 十,11 十一,20 二十,99 九十九,100 一〇〇'],
  ['TaiwaneseCounting', '25 二十五,101 一〇一'],
  ['ChineseCountingThousand', '10 十,101 一百零一,110 一百一十,1010 一千零一十,10001 一万零一,205000 二十万五千'],
  ['TaiwaneseCountingThousand', '12 十二,10000 一萬'],
  ['ChineseLegalSimplified', '10 壹拾,234 贰佰叁拾肆,1005 壹仟零伍'],
  ['IdeographLegalTraditional', '36 參拾陸'],
  ['JapaneseCounting', '10 十,100 百,111 百十一,1001 千一,10000 一万'],
  ['JapaneseLegal', '11 壱拾壱,20 弐拾'],
  ['JapaneseDigitalTenThousand', '20 二〇,12345 一万二三四五'],
  ['Aiueo', '1 ｱ,46 ﾝ,47 ｱ'],
  ['AiueoFullWidth', '2 イ'],
  ['Iroha', '1 ｲ,25 ヰ'],
  ['IrohaFullWidth', '3 ハ,48 ン'],
  ['KoreanCounting', '10 십,21 이십일,105 백오,10000 만'],
  ['KoreanLegal', '1 하나,11 열하나,20 스물,99 아흔아홉,101 백하나'],
  ['KoreanDigital', '10 일영,26 이육'],
  ['KoreanDigital2', '10 一零'],
  ['Ganada', '1 가,14 하,15 가'],
  ['Chosung', '1 ㄱ,14 ㅎ'],
  ['VietnameseCounting', '1 một,15 mười lăm,21 hai mươi mốt'],
  ['RussianLower', '1 а,10 к,29 я,30 аа'],
  ['RussianUpper', '2 Б'],
  ['Hebrew1', '1 א,15 טו,16 טז,115 קטו,784 תשפד,5784 ה׳תשפד'],
  ['Hebrew2', '1 א,22 ת,23 תא'],
  ['ArabicAlpha', '1 أ,2 ب,3 ت,29 أأ'],
  ['ArabicAbjad', '3 ج,4 د'],
  ['HindiVowels', '1 अ,2 आ,13 अः'],
  ['HindiConsonants', '1 क,33 ह'],
  ['HindiNumbers', '12 १२'],
  ['HindiCounting', '1 एक,21 इक्कीस'],
  ['ThaiLetters', '1 ก,41 ฮ,42 กก'],
  ['ThaiNumbers', '10 ๑๐'],
  ['ThaiCounting', '1 หนึ่ง,21 ยี่สิบเอ็ด'],
])('%s', (name, cases) => {
  // Commas part the cases, so an expected text can't contain one.
  for (const each of cases.split(',')) {
    // Only the first space parts number and text. The text may hold spaces, as in '3 - 3 -', or be
    // empty, as in '5 ' for None and Bullet.
    const [, number, text] = /^(\d+) (.*)$/.exec(each)!;
    expect(IntToNumberFormat(Number(number), formats[name])).toBe(text);
  }
});

test('every format of files has a form of its own', () => {
  // A format counts as plain only if both numbers come out as ordinary digits. One number would
  // not do: Hex writes 3 as 3 but 10 as A, and DecimalZero writes 10 as 10 but 3 as 03.
  const plain = Object.keys(formats).filter((name) =>
    [3, 10].every((number) => IntToNumberFormat(number, formats[name as keyof typeof formats]) === String(number)),
  );
  // These have no writer and rely on the fallback to digits. A format added without a writer would
  // join this list and fail the test.
  expect(plain).toEqual(['Custom', 'Decimal', 'DecimalHalfWidth']);
  // The order follows the keys of the custom table. The last sign is a Greek capital beta, not the
  // Latin B it looks like.
  expect(Object.values(custom).map((format) => IntToNumberFormat(2, format))).toEqual([
    '002',
    '0002',
    '00002',
    'β',
    'Β',
  ]);
});

// The last row has an id without a language of its own here, and the words come out in English.
// `as const` keeps the names literal, so that they can index `formats`.
test.each([
  [0x407, 'CardinalText', 21, 'Einundzwanzig'],
  [0x407, 'Ordinal', 3, '3.'],
  [0x40c, 'CardinalText', 81, 'Quatre-vingt-un'],
  [0x40c, 'OrdinalText', 1, 'Premier'],
  [0x40c, 'Ordinal', 1, '1er'],
  [0x419, 'CardinalText', 2000, 'Две тысячи'],
  [0x419, 'OrdinalText', 21, 'Двадцать первый'],
  [0xc0a, 'CardinalText', 101, 'Ciento uno'],
  [0x40a, 'OrdinalText', 3, 'Tercero'],
  [0x415, 'OrdinalText', 100, 'Setny'],
  [0x404, 'CardinalText', 10000, '一萬'],
  [0x816, 'Ordinal', 2, '2º'],
  [0x7fff, 'CardinalText', 2, 'Two'],
] as const)('language %i writes %s of %i as %s', (lang, name, number, text) => {
  expect(IntToNumberFormat(number, formats[name], { lang })).toBe(text);
  // The record form must give the same text as the bare id.
  expect(IntToNumberFormat(number, formats[name], { lang: { Val: lang } })).toBe(text);
});

test('fields write words in small letters, and amounts without hundredths on demand', () => {
  expect(IntToNumberFormat(2, formats.CardinalText, { isFromField: true })).toBe('two');
  // 9 has no hundredths, so the option drops the whole "and 00/100".
  expect(IntToNumberFormat(9, formats.DollarText, { isFromField: true, isSkipFractPart: true })).toBe('nine');
});

// The length of such numerals grows with the number, so beyond a limit digits take over. 32767
// must still be below that limit and the largest signed 32-bit number above it.
test('numbers that would fill pages with letters stay in digits', () => {
  const { UpperRoman, LowerLetter, Chicago, Hebrew1, Hebrew2, RussianLower, CardinalText } = formats;
  for (const format of [UpperRoman, LowerLetter, Chicago, Hebrew1, Hebrew2, RussianLower]) {
    expect(IntToNumberFormat(32_767, format)).not.toBe('32767');
    expect(IntToNumberFormat(2_147_483_647, format)).toBe('2147483647');
  }
  expect(IntToNumberFormat(2_147_483_647, CardinalText)).toBe('2147483647');
  // The sign is dealt with before a writer is chosen, so the Roman numerals never see -3.
  expect(IntToNumberFormat(-3, UpperRoman)).toBe('-3');
  // Called directly, without that check in front, both functions give empty text for 0 and below.
  expect([0, -1].map((number) => Numbering_Number_To_Roman(number, false))).toEqual(['', '']);
  expect([0, -1].map((number) => Numbering_Number_To_Alpha(number, false))).toEqual(['', '']);
});
