/*
 * Turns a number into text by looking up a writer under its format code. Small factories build
 * most writers from a string of signs or a set of counting words, so a new format often needs only
 * one more entry in the table. Roman, Latin and Hebrew numerals, East Asian counting and
 * spelled-out words come from the neighbouring modules. `IntToNumberFormat` is the way in: it cuts
 * off fractions where they have no meaning, keeps negative numbers away from the writers and falls
 * back to digits when there is no writer.
 */
import {
  c_oKweCustomNumberingFormatAssociation as custom,
  c_oKweNumberingFormat as format,
} from '../../../common/base/codes/numberingFormats.ts';
import { type CountingWords, countInWords, countKoreanThings, korean, withDigits } from './eastAsianNumbers.ts';
import {
  hebrewNumber,
  longestNumeral,
  Numbering_Number_To_Alpha,
  Numbering_Number_To_Roman,
  repeatLetters,
} from './numerals.ts';
import { amountOfBaht, languageTag, spellNumber, type WordForm } from './spelledNumbers.ts';

export interface NumberFormatOptions {
  /** The language of the text, as an id or as the record of a text's languages. */
  lang?: number | { Val?: number | undefined } | null | undefined;
  /** Fields write words in small letters, list labels with a capital. */
  isFromField?: boolean | undefined;
  /** Full amounts of money go without their hundredths. */
  isSkipFractPart?: boolean | undefined;
}

/**
 * Called through `IntToNumberFormat`, a writer gets a number of 0 or more, whole unless the format
 * is one of money. Empty text is a valid result and is not replaced by digits.
 */
type Writer = (number: number, options: NumberFormatOptions) => string;

/** Counts with letters that come again, doubled and tripled. */
const letters = (text: string): Writer => {
  // Spaces are needed where one sign consists of several code points, like the Hindi अं, which
  // spreading the string would tear apart.
  const signs = text.includes(' ') ? text.split(' ') : [...text];
  return (number) => repeatLetters(number, signs);
};

/** Counts with syllables that start over behind the last one. */
const syllables = (text: string): Writer => {
  const signs = [...text];
  // With 46 signs, 47 gives index 46 % 46 = 0, the first sign again. 0 would give index -1, hence
  // the check.
  return (number) => (number < 1 ? '' : signs[(number - 1) % signs.length]!);
};

/** Signs that exist for the first numbers only; the others stay in digits. */
const signs = (text: string): Writer => {
  const known = [...text];
  // Both ends fall out of the array: with 20 signs, 21 finds nothing and becomes "21", and 0 looks
  // at index -1 and becomes "0".
  return (number) => known[number - 1] ?? String(number);
};

const digits =
  (text: string): Writer =>
  (number) =>
    withDigits(number, text);

const counting =
  (words: CountingWords): Writer =>
  (number) =>
    countInWords(number, words);

/** Counts in words up to 99 and goes on digit by digit. */
const countingThenDigits =
  (words: CountingWords): Writer =>
  (number) =>
    number < 100 ? countInWords(number, words) : withDigits(number, words.digits);

/**
 * The length is a minimum: with 2, 9 becomes 09 and 100 stays 100.
 */
const zeroPadded =
  (length: number): Writer =>
  (number) =>
    String(number).padStart(length, '0');

/**
 * `typeof null` is 'object' too, so `?.` is needed there. Null, undefined and a record without
 * `Val` all reach `languageTag` as undefined.
 */
const languageOf = ({ lang }: NumberFormatOptions): string => languageTag(typeof lang === 'object' ? lang?.Val : lang);

/**
 * The tag matters because capitals depend on the language: Turkish turns i into İ. A text that
 * begins with a digit, like 1st, stays as it is.
 */
const capitalized = (text: string, { isFromField }: NumberFormatOptions, tag: string): string =>
  isFromField ? text : text.slice(0, 1).toLocaleUpperCase(tag) + text.slice(1);

const spelled =
  (form: WordForm): Writer =>
  (number, options) => {
    const tag = languageOf(options);
    return capitalized(spellNumber(number, tag, form), options, tag);
  };

const spelledIn =
  (tag: string): Writer =>
  (number) =>
    spellNumber(number, tag, 'cardinal');

const amountOfDollars: Writer = (number, options) => {
  // Rounding to whole cents comes before the split, so that a carry reaches the dollars: 9.999
  // gives 1000 cents, thus ten and 00/100, not nine and 100/100.
  const cents = Math.round(number * 100);
  const dollars = capitalized(spellNumber(Math.floor(cents / 100), 'en', 'cardinal'), options, 'en');
  const rest = cents % 100;
  // The option has an effect only when no cents are left over; 9.5 still ends in "and 50/100".
  return options.isSkipFractPart && !rest ? dollars : `${dollars} and ${String(rest).padStart(2, '0')}/100`;
};

const upper =
  (write: Writer): Writer =>
  (number, options) =>
    write(number, options).toUpperCase();

/** Groups of four digits with the sign for ten thousand between them. */
const inTenThousands: Writer = (number) =>
  withDigits(number, ideographs)
    .replace(/(?<=.)(?=.{4}$)/u, '万')
    .replace(/(?<=.)(?=.{4}万)/u, '億');

/**
 * `inTenThousands` above may use this constant because it reads it only when called. There 12345
 * becomes 一二三四五 and then 一万二三四五, with the sign put before the last four digits.
 */
const ideographs = '〇一二三四五六七八九';
/**
 * Zero is 零 here, as in 一百零一 for 101; the formats that go on digit by digit replace these digits
 * with `ideographs`. With `oneFrom` at 100, 10 is plain 十 while 101 begins with 一百.
 */
const chinese = { digits: '零一二三四五六七八九', units: '十百千', oneFrom: 100, isChinese: true };
const simplified: CountingWords = { ...chinese, groups: '万亿' };
const traditional: CountingWords = { ...chinese, groups: '萬億' };
/**
 * The one is left out up to the thousands: 1001 is 千一, but 10000 is 一万.
 */
const japanese: CountingWords = { digits: ideographs, units: '十百千', groups: '万億', oneFrom: 10_000 };
/**
 * Not complete by itself: each use adds its digits and groups. With `oneFrom` at 10 even ten keeps
 * its one, as in 壹拾.
 */
const legal = { units: '拾佰仟', oneFrom: 10, isChinese: true };

const circled = signs('①②③④⑤⑥⑦⑧⑨⑩⑪⑫⑬⑭⑮⑯⑰⑱⑲⑳');
const stems = '甲乙丙丁戊己庚辛壬癸';
const branches = '子丑寅卯辰巳午未申酉戌亥';
/**
 * Both cycles advance together and meet again after 60 steps, the least common multiple of 10 and
 * 12. Number 11 has index 10, which pairs the first stem with the eleventh branch: 甲戌.
 */
const sixtyYears = Array.from({ length: 60 }, (_, i) => `${stems[i % 10]}${branches[i % 12]}`);

const aiueo = 'アイウエオカキクケコサシスセソタチツテトナニヌネノハヒフヘホマミムメモヤユヨラリルレロワヲン';
const iroha = 'イロハニホヘトチリヌルヲワカヨタレソツネナラムウヰノオクヤマケフコエテアサキユメミシヱヒモセスン';

/**
 * Pairs the signs by position, so both strings must keep the same order and length.
 */
const halfWidth = Object.fromEntries(
  [...aiueo].map((sign, i) => [sign, [...'ｱｲｳｴｵｶｷｸｹｺｻｼｽｾｿﾀﾁﾂﾃﾄﾅﾆﾇﾈﾉﾊﾋﾌﾍﾎﾏﾐﾑﾒﾓﾔﾕﾖﾗﾘﾙﾚﾛﾜｦﾝ'][i]!]),
);
/**
 * Signs without a half-width partner stay as they are, such as ヰ and ヱ in `iroha`.
 */
const narrow = (text: string): string => Array.from(text, (sign) => halfWidth[sign] ?? sign).join('');

/**
 * These are 29 letters, without ё, й, ъ and ь, so 30 is already аа.
 */
const russian = letters('абвгдежзиклмнопрстуфхцчшщыэюя');
const greek = letters('αβγδεζηθικλμνξοπρστυφχψω');
const fullWidthDigits = digits('０１２３４５６７８９');
const lastHebrewLetter = 'ת';
const hebrewLetters = 'אבגדהוזחטיכלמנסעפצקרשת';

/** Behind the last letter of the Hebrew alphabet, the letters come again with the last one in front. */
const hebrewAlphabet: Writer = (number) => {
  // Each round of 22 puts one more letter in front, so the text would grow without limit.
  if (number > longestNumeral) return String(number);
  // 22 is still in round 0 and gives ת; 23 is in round 1 and gives תא. For 0 the round is -1,
  // which `repeat` would reject, so the check for numbers below 1 must come first.
  const round = Math.floor((number - 1) / hebrewLetters.length);
  return number < 1 ? '' : lastHebrewLetter.repeat(round) + hebrewLetters[(number - 1) % hebrewLetters.length];
};

/**
 * The factories run while the module loads, so the strings and word sets passed to them must be
 * declared above this table.
 */
const writers: Readonly<Record<number, Writer | undefined>> = {
  [format.None]: () => '',
  [format.Bullet]: () => '',
  [format.DecimalZero]: zeroPadded(2),
  [format.LowerLetter]: (number) => Numbering_Number_To_Alpha(number, true),
  [format.UpperLetter]: (number) => Numbering_Number_To_Alpha(number, false),
  [format.LowerRoman]: (number) => Numbering_Number_To_Roman(number, true),
  [format.UpperRoman]: (number) => Numbering_Number_To_Roman(number, false),
  [format.Hex]: (number) => number.toString(16).toUpperCase(),
  [format.Chicago]: letters('*†‡§'),
  [format.NumberInDash]: (number) => `- ${number} -`,
  [format.CardinalText]: spelled('cardinal'),
  [format.OrdinalText]: spelled('ordinal'),
  [format.Ordinal]: spelled('digits'),
  [format.DollarText]: amountOfDollars,

  [format.DecimalEnclosedCircle]: circled,
  [format.DecimalEnclosedCircleChinese]: circled,
  [format.DecimalEnclosedFullstop]: signs('⒈⒉⒊⒋⒌⒍⒎⒏⒐⒑⒒⒓⒔⒕⒖⒗⒘⒙⒚⒛'),
  [format.DecimalEnclosedParen]: signs('⑴⑵⑶⑷⑸⑹⑺⑻⑼⑽⑾⑿⒀⒁⒂⒃⒄⒅⒆⒇'),
  [format.DecimalFullWidth]: fullWidthDigits,
  [format.DecimalFullWidth2]: fullWidthDigits,

  [format.IdeographDigital]: digits(ideographs),
  [format.TaiwaneseDigital]: digits(ideographs),
  [format.IdeographEnclosedCircle]: signs('㈠㈡㈢㈣㈤㈥㈦㈧㈨㈩'),
  [format.IdeographTraditional]: signs(stems),
  [format.IdeographZodiac]: signs(branches),
  // Each entry is two characters long, so `signs`, which splits its text into single ones, does
  // not fit. The fallback is the same: 61 stays 61.
  [format.IdeographZodiacTraditional]: (number) => sixtyYears[number - 1] ?? String(number),
  [format.ChineseCounting]: countingThenDigits({ ...simplified, digits: ideographs }),
  [format.ChineseCountingThousand]: counting(simplified),
  [format.ChineseLegalSimplified]: counting({ ...legal, digits: '零壹贰叁肆伍陆柒捌玖', groups: '万亿' }),
  [format.TaiwaneseCounting]: countingThenDigits({ ...traditional, digits: ideographs }),
  [format.TaiwaneseCountingThousand]: counting(traditional),
  [format.IdeographLegalTraditional]: counting({ ...legal, digits: '零壹貳參肆伍陸柒捌玖', groups: '萬億' }),

  [format.JapaneseCounting]: counting(japanese),
  [format.JapaneseLegal]: counting({ digits: '零壱弐参四伍六七八九', units: '拾百千', groups: '萬億', oneFrom: 10 }),
  [format.JapaneseDigitalTenThousand]: inTenThousands,
  [format.Aiueo]: syllables(narrow(aiueo)),
  [format.AiueoFullWidth]: syllables(aiueo),
  [format.Iroha]: syllables(narrow(iroha)),
  [format.IrohaFullWidth]: syllables(iroha),

  [format.KoreanCounting]: counting(korean),
  [format.KoreanLegal]: countKoreanThings,
  [format.KoreanDigital]: digits(korean.digits),
  [format.KoreanDigital2]: digits('零一二三四五六七八九'),
  [format.Ganada]: syllables('가나다라마바사아자차카타파하'),
  [format.Chosung]: syllables('ㄱㄴㄷㄹㅁㅂㅅㅇㅈㅊㅋㅌㅍㅎ'),

  [format.VietnameseCounting]: spelledIn('vi'),
  [format.ThaiCounting]: spelledIn('th'),
  [format.ThaiNumbers]: digits('๐๑๒๓๔๕๖๗๘๙'),
  [format.ThaiLetters]: letters('กขคงจฉชซฌญฎฏฐฑฒณดตถทธนบปผฝพฟภมยรลวศษสหฬอฮ'),
  [format.BahtText]: amountOfBaht,
  [format.HindiCounting]: spelledIn('hi'),
  [format.HindiNumbers]: digits('०१२३४५६७८९'),
  [format.HindiVowels]: letters('अ आ इ ई उ ऊ ऋ ए ऐ ओ औ अं अः'),
  [format.HindiConsonants]: letters('कखगघङचछजझञटठडढणतथदधनपफबभमयरलवशषसह'),

  [format.ArabicAlpha]: letters('أبتثجحخدذرزسشصضطظعغفقكلمنهوي'),
  [format.ArabicAbjad]: letters('أبجدهوزحطيكلمنسعفصقرشتثخذضظغ'),
  [format.Hebrew1]: hebrewNumber,
  [format.Hebrew2]: hebrewAlphabet,

  [format.RussianLower]: russian,
  [format.RussianUpper]: upper(russian),

  [custom['001, 002, 003, ...']!]: zeroPadded(3),
  [custom['0001, 0002, 0003, ...']!]: zeroPadded(4),
  [custom['00001, 00002, 00003, ...']!]: zeroPadded(5),
  [custom['α, β, γ, ...']!]: greek,
  [custom['Α, Β, Γ, ...']!]: upper(greek),
};

/** Money has hundredths in words, too. All other formats write whole numbers. */
export const hasHundredths = (numberFormat: number): boolean =>
  numberFormat === format.DollarText || numberFormat === format.BahtText;

/**
 * A number as list labels, page numbers, notes and fields show it: `numberFormat` is one of `c_oKweNumberingFormat` or of
 * the custom formats. Numbers below 0 and those that a format has no form for are written with digits. Only amounts of money
 * have a fraction.
 */
export function IntToNumberFormat(number: number, numberFormat: number, options: NumberFormatOptions = {}): string {
  // Cuts towards zero: 5.9 becomes 5 and -3.7 becomes -3.
  const whole = Math.trunc(number);
  const told = hasHundredths(numberFormat) ? number : whole;
  // `??` rather than `||` keeps the empty text of None and Bullet; only a missing writer or a
  // negative number leads to digits.
  return (number < 0 ? undefined : writers[numberFormat]?.(told, options)) ?? String(whole);
}
