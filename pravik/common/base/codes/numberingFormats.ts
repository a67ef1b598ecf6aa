import { numbered } from './binary/numbered.ts';

/** How a number is written: in a list label, a page number, a note mark or a field. */
export const c_oKweNumberingFormat = numbered(
  'Aiueo',
  'AiueoFullWidth',
  'ArabicAbjad',
  'ArabicAlpha',
  'BahtText',
  'Bullet',
  'CardinalText',
  'Chicago',
  'ChineseCounting',
  'ChineseCountingThousand',
  'ChineseLegalSimplified',
  'Chosung',
  'Custom',
  'Decimal',
  'DecimalEnclosedCircle',
  'DecimalEnclosedCircleChinese',
  'DecimalEnclosedFullstop',
  'DecimalEnclosedParen',
  'DecimalFullWidth',
  'DecimalFullWidth2',
  'DecimalHalfWidth',
  'DecimalZero',
  'DollarText',
  'Ganada',
  'Hebrew1',
  'Hebrew2',
  'Hex',
  'HindiConsonants',
  'HindiCounting',
  'HindiNumbers',
  'HindiVowels',
  'IdeographDigital',
  'IdeographEnclosedCircle',
  'IdeographLegalTraditional',
  'IdeographTraditional',
  'IdeographZodiac',
  'IdeographZodiacTraditional',
  'Iroha',
  'IrohaFullWidth',
  'JapaneseCounting',
  'JapaneseDigitalTenThousand',
  'JapaneseLegal',
  'KoreanCounting',
  'KoreanDigital',
  'KoreanDigital2',
  'KoreanLegal',
  'LowerLetter',
  'LowerRoman',
  'None',
  'NumberInDash',
  'Ordinal',
  'OrdinalText',
  'RussianLower',
  'RussianUpper',
  'TaiwaneseCounting',
  'TaiwaneseCountingThousand',
  'TaiwaneseDigital',
  'ThaiCounting',
  'ThaiLetters',
  'ThaiNumbers',
  'UpperLetter',
  'UpperRoman',
  'VietnameseCounting',
);

/** What a list label of one level looks like. `_Left` and `_Right` tell on which side of its place the label stands. */
export const c_oKweNumberingLevel = numbered(
  'None',
  'Bullet',
  'DecimalDot_Right',
  'DecimalDot_Left',
  'DecimalBracket_Right',
  'DecimalBracket_Left',
  'LowerLetterDot_Left',
  'LowerLetterBracket_Left',
  'UpperLetterDot_Left',
  'UpperLetterBracket_Left',
  'LowerRomanDot_Right',
  'LowerRomanBracket_Left',
  'UpperRomanDot_Right',
  'UpperRomanBracket_Left',
);

/** The lists of several levels that the editor makes by itself. */
export const c_oKweMultiLevelNumbering = numbered(
  'Numbered',
  'Bullet',
  'MultiLevel_1_a_i',
  'MultiLevel_1_11_111',
  'MultiLevel_Bullet',
  'MultiLevel_Article_Section',
  'MultiLevel_Chapter',
  'MultiLevel_I_A_1',
  'MultiLevel_1_11_111_NoInd',
);

/** What follows a list label. */
export const c_oKweNumberingSuff = numbered('Tab', 'Space', 'None');

/** The parts of a list label, in the interface's records and in the model. */
export const c_oKweNumberingLvlTextType = numbered('Text', 'Num');
export const numbering_lvltext_Text = 1;
export const numbering_lvltext_Num = 2;

export const c_oAbstractNumMultiLvlTypes = numbered('SingleLevel', 'MultiLevel', 'HybridMultiLevel');

/**
 * Formats that files describe by their first items. In the model each is a number of its own, above those of the formats
 * with names.
 */
export const c_oKweCustomNumberingFormatAssociation: Readonly<Record<string, number>> = {
  '001, 002, 003, ...': 0x4000,
  '0001, 0002, 0003, ...': 0x4001,
  '00001, 00002, 00003, ...': 0x4002,
  'α, β, γ, ...': 0x4003,
  'Α, Β, Γ, ...': 0x4004,
};
