import { c_oKweNumberingFormat as Format } from '../../../common/base/codes/numberingFormats.ts';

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

/** How a word of the general switch writes numbers; `NO_NUMERIC` for words that say something else. */
export const generalNumericToNumFormat = (word: string): number =>
  Object.hasOwn(formats, word) ? formats[word]! : NO_NUMERIC;

/** The same for the three usual words in any mix of letters. Everything else counts in digits. */
export function GeneralToNumFormat(word: unknown): number {
  if (typeof word !== 'string') return Format.Decimal;
  const first = word[0];
  if (word.toLowerCase() === 'alphabetic') return first === 'A' ? Format.UpperLetter : Format.LowerLetter;
  if (word.toLowerCase() === 'roman') return first === 'r' ? Format.LowerRoman : Format.UpperRoman;
  return Format.Decimal;
}
