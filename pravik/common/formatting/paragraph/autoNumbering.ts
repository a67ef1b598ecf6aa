/*
 * Maps the codes of automatic numbers in drawing text to a number format, the punctuation around
 * the number and the script it counts in. One table holds these facts, and most functions look a
 * code up there: to put punctuation around a number that is already formatted, to write the level
 * text of a list, or to tell the family of a code. The search also runs the other way, from a
 * format and its punctuation back to the closest code. A code that is not in the table raises no
 * error: it gives empty punctuation, `format.None` or false.
 */
import * as schemes from '../../base/codes/bullets.ts';
import { c_oKweNumberingFormat as format, c_oKweNumberingLevel as level } from '../../base/codes/numberingFormats.ts';

type Family = 'alpha' | 'arabic' | 'circle' | 'eastAsian' | 'hebrew' | 'hindi' | 'roman' | 'thai';

interface Scheme {
  /**
   * Kept apart from the format, because one family spans several: 'arabic' holds Decimal,
   * DecimalFullWidth, ArabicAlpha and ArabicAbjad, and all of these count as the same type.
   */
  family: Family;
  format: number;
  before: string;
  after: string;
}

/**
 * The full-width stop, a different character from '.'. The search for a label compares punctuation
 * exactly, so the two do not match each other there.
 */
const wideStop = '．';

/**
 * The closing mark comes first among the parameters because it is often the only one: `')', '('`
 * gives `(a)`, a lone `')'` gives `a)`, and neither gives the bare number.
 */
const scheme = (family: Family, numberFormat: number, after = '', before = ''): Scheme => ({
  family,
  format: numberFormat,
  before,
  after,
});

/** How each automatic number of drawings is written. */
const table: Readonly<Record<number, Scheme>> = {
  [schemes.numbering_presentationnumfrmt_AlphaLcParenBoth]: scheme('alpha', format.LowerLetter, ')', '('),
  [schemes.numbering_presentationnumfrmt_AlphaLcParenR]: scheme('alpha', format.LowerLetter, ')'),
  [schemes.numbering_presentationnumfrmt_AlphaLcPeriod]: scheme('alpha', format.LowerLetter, '.'),
  [schemes.numbering_presentationnumfrmt_AlphaUcParenBoth]: scheme('alpha', format.UpperLetter, ')', '('),
  [schemes.numbering_presentationnumfrmt_AlphaUcParenR]: scheme('alpha', format.UpperLetter, ')'),
  [schemes.numbering_presentationnumfrmt_AlphaUcPeriod]: scheme('alpha', format.UpperLetter, '.'),
  [schemes.numbering_presentationnumfrmt_Arabic1Minus]: scheme('arabic', format.ArabicAlpha, '-'),
  [schemes.numbering_presentationnumfrmt_Arabic2Minus]: scheme('arabic', format.ArabicAbjad, '-'),
  [schemes.numbering_presentationnumfrmt_ArabicDbPeriod]: scheme('arabic', format.DecimalFullWidth, wideStop),
  [schemes.numbering_presentationnumfrmt_ArabicDbPlain]: scheme('arabic', format.DecimalFullWidth),
  [schemes.numbering_presentationnumfrmt_ArabicParenBoth]: scheme('arabic', format.Decimal, ')', '('),
  [schemes.numbering_presentationnumfrmt_ArabicParenR]: scheme('arabic', format.Decimal, ')'),
  [schemes.numbering_presentationnumfrmt_ArabicPeriod]: scheme('arabic', format.Decimal, '.'),
  [schemes.numbering_presentationnumfrmt_ArabicPlain]: scheme('arabic', format.Decimal),
  [schemes.numbering_presentationnumfrmt_CircleNumDbPlain]: scheme('circle', format.DecimalEnclosedCircle),
  [schemes.numbering_presentationnumfrmt_CircleNumWdBlackPlain]: scheme('circle', format.DecimalEnclosedCircle),
  [schemes.numbering_presentationnumfrmt_CircleNumWdWhitePlain]: scheme('circle', format.DecimalEnclosedCircle),
  [schemes.numbering_presentationnumfrmt_Ea1ChsPeriod]: scheme('eastAsian', format.ChineseCounting, '.'),
  [schemes.numbering_presentationnumfrmt_Ea1ChsPlain]: scheme('eastAsian', format.ChineseCounting),
  [schemes.numbering_presentationnumfrmt_Ea1ChtPeriod]: scheme('eastAsian', format.TaiwaneseCounting, '.'),
  [schemes.numbering_presentationnumfrmt_Ea1ChtPlain]: scheme('eastAsian', format.TaiwaneseCounting),
  [schemes.numbering_presentationnumfrmt_Ea1JpnChsDbPeriod]: scheme('eastAsian', format.JapaneseCounting, wideStop),
  [schemes.numbering_presentationnumfrmt_Ea1JpnKorPeriod]: scheme('eastAsian', format.JapaneseCounting, '.'),
  [schemes.numbering_presentationnumfrmt_Ea1JpnKorPlain]: scheme('eastAsian', format.JapaneseCounting),
  [schemes.numbering_presentationnumfrmt_Hebrew2Minus]: scheme('hebrew', format.Hebrew2, '-'),
  [schemes.numbering_presentationnumfrmt_HindiAlpha1Period]: scheme('hindi', format.HindiVowels, '.'),
  [schemes.numbering_presentationnumfrmt_HindiAlphaPeriod]: scheme('hindi', format.HindiConsonants, '.'),
  [schemes.numbering_presentationnumfrmt_HindiNumParenR]: scheme('hindi', format.HindiNumbers, ')'),
  [schemes.numbering_presentationnumfrmt_HindiNumPeriod]: scheme('hindi', format.HindiNumbers, '.'),
  [schemes.numbering_presentationnumfrmt_RomanLcParenBoth]: scheme('roman', format.LowerRoman, ')', '('),
  [schemes.numbering_presentationnumfrmt_RomanLcParenR]: scheme('roman', format.LowerRoman, ')'),
  [schemes.numbering_presentationnumfrmt_RomanLcPeriod]: scheme('roman', format.LowerRoman, '.'),
  [schemes.numbering_presentationnumfrmt_RomanUcParenBoth]: scheme('roman', format.UpperRoman, ')', '('),
  [schemes.numbering_presentationnumfrmt_RomanUcParenR]: scheme('roman', format.UpperRoman, ')'),
  [schemes.numbering_presentationnumfrmt_RomanUcPeriod]: scheme('roman', format.UpperRoman, '.'),
  [schemes.numbering_presentationnumfrmt_ThaiAlphaParenBoth]: scheme('thai', format.ThaiLetters, ')', '('),
  [schemes.numbering_presentationnumfrmt_ThaiAlphaParenR]: scheme('thai', format.ThaiLetters, ')'),
  [schemes.numbering_presentationnumfrmt_ThaiAlphaPeriod]: scheme('thai', format.ThaiLetters, '.'),
  [schemes.numbering_presentationnumfrmt_ThaiNumParenBoth]: scheme('thai', format.ThaiNumbers, ')', '('),
  [schemes.numbering_presentationnumfrmt_ThaiNumParenR]: scheme('thai', format.ThaiNumbers, ')'),
  [schemes.numbering_presentationnumfrmt_ThaiNumPeriod]: scheme('thai', format.ThaiNumbers, '.'),
};

/** Whether a kind of bullet counts its paragraphs. */
export const isAutoNumbering = (type: number): boolean => type in table;

/** The number format of a scheme. */
export const getAdaptedNumberingFormat = (type: number): number => table[type]?.format ?? format.None;

/** Numbers in black circles: what takes the places of those in white ones. */
const whiteCircles = '①②③④⑤⑥⑦⑧⑨⑩⑪⑫⑬⑭⑮⑯⑰⑱⑲⑳';
/**
 * Each place here answers to the same place in the white ones, so the two strings must keep their
 * length and order. Every character is a single UTF-16 unit, which is what lets an index from one
 * string serve in the other.
 */
const blackCircles = '❶❷❸❹❺❻❼❽❾❿⓫⓬⓭⓮⓯⓰⓱⓲⓳⓴';

/** The label around a number: with the punctuation of its scheme. */
export function getHighlightForNumbering(type: number, number: string): string {
  // The number arrives in a white circle, as the three circle schemes share one format. '③' is
  // found at index 2 and becomes '❸'. A number that is not found gives index -1, which reads as
  // undefined, so the number stays as it came.
  if (type === schemes.numbering_presentationnumfrmt_CircleNumWdBlackPlain)
    return blackCircles[whiteCircles.indexOf(number)] ?? number;
  // With ArabicParenBoth '7' becomes '(7)'. A type without a scheme returns the number unchanged.
  return `${table[type]?.before ?? ''}${number}${table[type]?.after ?? ''}`;
}

/** The same label for a level of a list, as files write it: `%1)`. */
export const getLvlTextOfScheme = (type: number, level: number): string =>
  `${table[type]?.before ?? ''}%${level + 1}${table[type]?.after ?? ''}`;

/** The scheme that writes a number of a list most like its level does; none where drawings have no such numbers. */
export function schemeOfLabel(numberFormat: number, before: string, after: string): number | undefined {
  // Several schemes can share a format, as three do for LowerLetter. The filter makes a new array,
  // so sorting it in place below does not disturb the table.
  const alike = Object.entries(table).filter(([, scheme]) => scheme.format === numberFormat);
  // The closing mark weighs more than the opening one, and a full stop breaks ties. For Decimal
  // with '' before and '-' after, ArabicPeriod scores 1.5, ArabicParenR and ArabicPlain 1 and
  // ArabicParenBoth 0, so the number is written with a full stop.
  const likeness = ({ before: first, after: last }: Scheme): number =>
    (last === after ? 2 : 0) + (first === before ? 1 : 0) + (last === '.' ? 0.5 : 0);
  // The highest score comes first. Sorting is stable, so schemes with equal scores, such as the
  // three circles, stay in the order in which the table lists its keys.
  const [best] = alike.sort(([, first], [, second]) => likeness(second) - likeness(first));
  // Object keys come back as text, hence the conversion. Where no scheme has the format, `best` is
  // undefined and is returned as such.
  return best && Number(best[0]);
}

/**
 * Builds one test for each family. A type outside the table has an undefined family, which equals
 * none of them, so the answer is false.
 */
const isOf = (family: Family) => (type: number) => table[type]?.family === family;
export const IsAlphaPrNumbering = isOf('alpha');
export const IsArabicPrNumbering = isOf('arabic');
export const IsCirclePrNumbering = isOf('circle');
export const IsEaPrNumbering = isOf('eastAsian');
export const IsHebrewPrNumbering = isOf('hebrew');
export const IsHindiPrNumbering = isOf('hindi');
export const IsRomanPrNumbering = isOf('roman');
export const IsThaiPrNumbering = isOf('thai');

/** Whether two schemes count in the same script. */
export function IsPrNumberingSameType(first: number, second: number): boolean {
  // Without the check for undefined, two types that are both outside the table would count as the
  // same.
  const family = table[first]?.family;
  return family !== undefined && family === table[second]?.family;
}

/**
 * The side that a level is aligned to is lost here: DecimalDot_Right and DecimalDot_Left both
 * become ArabicPeriod. A kind that has no entry gives undefined.
 */
const schemeOfLevel: Readonly<Record<number, number>> = {
  [level.DecimalBracket_Right]: schemes.numbering_presentationnumfrmt_ArabicParenR,
  [level.DecimalBracket_Left]: schemes.numbering_presentationnumfrmt_ArabicParenR,
  [level.DecimalDot_Right]: schemes.numbering_presentationnumfrmt_ArabicPeriod,
  [level.DecimalDot_Left]: schemes.numbering_presentationnumfrmt_ArabicPeriod,
  [level.UpperRomanDot_Right]: schemes.numbering_presentationnumfrmt_RomanUcPeriod,
  [level.LowerRomanDot_Right]: schemes.numbering_presentationnumfrmt_RomanLcPeriod,
  [level.UpperRomanBracket_Left]: schemes.numbering_presentationnumfrmt_RomanUcParenR,
  [level.LowerRomanBracket_Left]: schemes.numbering_presentationnumfrmt_RomanLcParenR,
  [level.UpperLetterDot_Left]: schemes.numbering_presentationnumfrmt_AlphaUcPeriod,
  [level.LowerLetterDot_Left]: schemes.numbering_presentationnumfrmt_AlphaLcPeriod,
  [level.UpperLetterBracket_Left]: schemes.numbering_presentationnumfrmt_AlphaUcParenR,
  [level.LowerLetterBracket_Left]: schemes.numbering_presentationnumfrmt_AlphaLcParenR,
};

/** The scheme of a kind of list that the interface offers; none for bullets. */
export const convertFromKweTypeToPresentation = (kind: number): number | undefined => schemeOfLevel[kind];
