/*
 * Translates between the words of spreadsheet files and the numeric codes that formats use. Pairs
 * of word and code are searched by word for reading and by code for writing, so the order of pairs
 * matters where codes repeat. What an unknown word or code gives differs between functions, and
 * callers rely on that: the readers of formats test for -1 or null and then keep what they had.
 * The last table stands apart and turns cell patterns into patterns of drawings.
 */
import { c_oSerGradientType } from '../../common/base/codes/binary/spreadsheetStyles.ts';
import {
  c_oKweBorderStyles,
  c_oKwePatternType,
  c_oKweVAlign,
  EUnderline,
} from '../../common/base/codes/cellFormatting.ts';
import { align_Center, align_Justify, align_Left, align_Right } from '../../common/base/codes/textFormatting.ts';
import { CellValueType } from '../../common/numbers/constants.ts';

// The words that files of spreadsheets have for the values of formats.

/** A word with its value. Where several words have one value, the first is written. */
type Words = readonly (readonly [word: string, value: number])[];

/**
 * The comparison is exact, capitals included. An unknown word gives undefined, and callers replace
 * it with `??`, not `||`, so that a code of 0 survives.
 */
const numberOf = (words: Words, word: string): number | undefined => words.find(([name]) => name === word)?.[1];
const wordOf = (words: Words, value: number | null | undefined): string | undefined =>
  words.find(([, number]) => number === value)?.[0];

/**
 * Changes the first letter alone: DarkGray becomes darkGray. The name must not be empty.
 */
const lowerFirst = (name: string): string => name[0]!.toLowerCase() + name.slice(1);
/**
 * The words come from the keys of the code tables, so renaming a key there changes what is read
 * from and written to files.
 */
const wordsOf = (values: Readonly<Record<string, number>>): Words =>
  Object.entries(values).map(([name, value]) => [lowerFirst(name), value]);

const patterns = wordsOf(c_oKwePatternType);
const borders = wordsOf(c_oKweBorderStyles);

/**
 * Here -1 means an unknown or missing word; `patternContext` then leaves the fill's type as it is.
 */
export const FromXml_ST_PatternType = (word: string): number => numberOf(patterns, word) ?? -1;
export const ToXml_ST_PatternType = (value: number): string | undefined => wordOf(patterns, value);

export const FromXml_ST_BorderStyle = (word: string): number => numberOf(borders, word) ?? -1;
/** A side without a line is not written. */
export const ToXml_ST_BorderStyle = (value: number): string | null =>
  value === c_oKweBorderStyles.None ? null : (wordOf(borders, value) ?? null);

/**
 * Several words share a code, so reading and writing does not bring every word back: 'fill' and
 * 'distributed' are read as justify and written as 'justify', and 'centerContinuous' is written as
 * 'center'.
 */
const horizontal: Words = [
  ['left', align_Left],
  ['center', align_Center],
  ['right', align_Right],
  ['justify', align_Justify],
  ['fill', align_Justify],
  ['distributed', align_Justify],
  ['centerContinuous', align_Center],
];
/** What an alignment without a word of its own is. */
const generalAlign = -1;

/**
 * 'general' is not in the table, so it gives the same answer as an unknown word: -1, or null if
 * the caller asks for that.
 */
export const FromXml_ST_HorizontalAlignment = (word: string, isNullDefault = false): number | null =>
  numberOf(horizontal, word) ?? (isNullDefault ? null : generalAlign);
export function ToXml_ST_HorizontalAlignment(value: number | null, isNullDefault = false): string | number | null {
  // This test comes first because the table has no word for this value.
  if (value === generalAlign) return 'general';
  return wordOf(horizontal, value) ?? (isNullDefault ? null : generalAlign);
}

const vertical: Words = [
  ['top', c_oKweVAlign.Top],
  ['center', c_oKweVAlign.Center],
  ['bottom', c_oKweVAlign.Bottom],
  ['justify', c_oKweVAlign.Just],
  ['distributed', c_oKweVAlign.Dist],
];
export const FromXml_ST_VerticalAlignment = (word: string): number => numberOf(vertical, word) ?? -1;
export const ToXml_ST_VerticalAlignment = (value: number | null, isNullDefault = false): string | number | null =>
  wordOf(vertical, value) ?? (isNullDefault ? null : -1);

const underlines: Words = [
  ['single', EUnderline.underlineSingle],
  ['double', EUnderline.underlineDouble],
  ['singleAccounting', EUnderline.underlineSingleAccounting],
  ['doubleAccounting', EUnderline.underlineDoubleAccounting],
  ['none', EUnderline.underlineNone],
];
/**
 * Null marks an unknown word and stays distinct from 'none', which has a code of its own.
 */
export const FromXml_ST_UnderlineValues = (word: string): number | null => numberOf(underlines, word) ?? null;
export const ToXml_ST_UnderlineValues = (value: number): string | null => wordOf(underlines, value) ?? null;

export const FromXml_ST_GradientType = (word: string): number => numberOf(wordsOf(c_oSerGradientType), word) ?? -1;

/**
 * Four words give String, so a caller that must tell them apart, such as 's' from 'inlineStr',
 * needs the word itself. For the same reason the code alone cannot give the word back.
 */
const cellTypes: Words = [
  ['s', CellValueType.String],
  ['str', CellValueType.String],
  ['inlineStr', CellValueType.String],
  ['d', CellValueType.String],
  ['n', CellValueType.Number],
  ['e', CellValueType.Error],
  ['b', CellValueType.Bool],
];
export const FromXml_ST_CellValueType = (word: string): CellValueType | undefined =>
  numberOf(cellTypes, word) as CellValueType | undefined;

/** The patterns of drawings that look like those of cells. */
const hatches: Readonly<Record<number, string | undefined>> = {
  [c_oKwePatternType.DarkGray]: 'pct70',
  [c_oKwePatternType.LightGray]: 'pct25',
  [c_oKwePatternType.DarkHorizontal]: 'dkHorz',
  [c_oKwePatternType.DarkVertical]: 'dkVert',
  [c_oKwePatternType.DarkDown]: 'dkDnDiag',
  [c_oKwePatternType.DarkUp]: 'dkUpDiag',
  [c_oKwePatternType.DarkGrid]: 'smCheck',
  [c_oKwePatternType.DarkTrellis]: 'trellis',
  [c_oKwePatternType.LightHorizontal]: 'ltHorz',
  [c_oKwePatternType.LightVertical]: 'ltVert',
  [c_oKwePatternType.LightDown]: 'ltDnDiag',
  [c_oKwePatternType.LightUp]: 'ltUpDiag',
  [c_oKwePatternType.LightGrid]: 'smGrid',
  [c_oKwePatternType.LightTrellis]: 'pct30',
  [c_oKwePatternType.Gray125]: 'pct20',
  [c_oKwePatternType.Gray0625]: 'pct10',
};
/**
 * A pattern that the table lacks becomes 'pct50'.
 */
export const hatchFromExcelToWord = (type: number): string => hatches[type] ?? 'pct50';
