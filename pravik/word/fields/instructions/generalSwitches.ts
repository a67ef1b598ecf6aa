import { c_oKweNumberingFormat as Format } from '../../../common/base/codes/numberingFormats.ts';
import { changeLetterCase } from '../../../common/text/letterCase.ts';
import { c_oKweChangeTextCaseType as Case } from '../../../common/text/textCase.ts';

/** The result keeps the formatting that the one before had. */
export const FLAGS_MERGEFORMAT = 1;
export const NO_NUMERIC = -1;

/** How numbers are written, by the words of the general switch. Some words differ in their first letter alone. */
const formats: Readonly<Record<string, number>> = {
  Arabic: Format.Decimal,
  ARABIC: Format.Decimal,
  arabic: Format.Decimal,
  ArabicDash: Format.NumberInDash,
  ALPHABETIC: Format.UpperLetter,
  Alphabetic: Format.UpperLetter,
  alphabetic: Format.LowerLetter,
  ROMAN: Format.UpperRoman,
  Roman: Format.UpperRoman,
  roman: Format.LowerRoman,
  BahtText: Format.BahtText,
  CardText: Format.CardinalText,
  DollarText: Format.DollarText,
  Hex: Format.Hex,
  Ordinal: Format.Ordinal,
  OrdText: Format.OrdinalText,
  CHINESENUM1: Format.TaiwaneseCounting,
  CHINESENUM2: Format.ChineseLegalSimplified,
  CHINESENUM3: Format.ChineseCountingThousand,
  CIRCLENUM: Format.DecimalEnclosedCircle,
  DBCHAR: Format.DecimalFullWidth,
  GANADA: Format.Ganada,
  CHOSUNG: Format.Chosung,
  HEBREW1: Format.Hebrew1,
  HEBREW2: Format.Hebrew2,
  HINDIARABIC: Format.HindiNumbers,
  HINDICARDTEXT: Format.HindiCounting,
  HINDILETTER1: Format.HindiVowels,
  HINDILETTER2: Format.HindiConsonants,
  IROHA: Format.Iroha,
  KANJINUM1: Format.JapaneseDigitalTenThousand,
  KANJINUM2: Format.JapaneseLegal,
  KANJINUM3: Format.JapaneseCounting,
  SBCHAR: Format.DecimalHalfWidth,
  THAIARABIC: Format.ThaiNumbers,
  THAICARDTEXT: Format.ThaiCounting,
  THAILETTER: Format.ThaiLetters,
  ZODIAC1: Format.IdeographTraditional,
  ZODIAC2: Format.IdeographZodiac,
  ZODIAC3: Format.IdeographZodiacTraditional,
};

const formatsInSmallLetters = new Map(Object.entries(formats).map(([word, format]) => [word.toLowerCase(), format]));

/** How a word of the general switch writes numbers; `NO_NUMERIC` for words that say something else. */
export function generalNumericToNumFormat(word: string): number {
  if (Object.hasOwn(formats, word)) return formats[word]!;
  return /^(alphabetic|roman)$/i.test(word)
    ? GeneralToNumFormat(word)
    : (formatsInSmallLetters.get(word.toLowerCase()) ?? NO_NUMERIC);
}

/** The letters of a result, one code for each, as the words of the general switches want them. */
export function lettersBySwitches(words: readonly string[], codes: readonly number[]): readonly number[] {
  let letters = codes;
  for (const word of words) {
    const capitals = (): number[] => changeLetterCase(letters, Case.UpperCase);
    switch (word.toLowerCase()) {
      case 'upper':
        letters = capitals();
        break;
      case 'lower':
        letters = changeLetterCase(letters, Case.LowerCase);
        break;
      case 'caps': {
        const [upper, titles] = [capitals(), changeLetterCase(letters, Case.CapitalizeWords)];
        letters = letters.map((code, at) => (titles[at] === upper[at] ? upper[at]! : code));
        break;
      }
      case 'firstcap': {
        const first = letters.findIndex((code) => /\p{L}/u.test(String.fromCodePoint(code)));
        if (first >= 0) letters = changeLetterCase(letters, Case.UpperCase, first, first + 1);
        break;
      }
    }
  }
  return letters;
}

/** The same for the three usual words in any mix of letters. Everything else counts in digits. */
export function GeneralToNumFormat(word: unknown): number {
  if (typeof word !== 'string') return Format.Decimal;
  const first = word[0];
  if (word.toLowerCase() === 'alphabetic') return first === 'A' ? Format.UpperLetter : Format.LowerLetter;
  if (word.toLowerCase() === 'roman') return first === 'r' ? Format.LowerRoman : Format.UpperRoman;
  return Format.Decimal;
}
