import { findCulture } from '../../common/numbers/cultureTable.ts';
import { g_oDefaultCultureInfo, splitSerialDate } from '../../common/numbers/index.ts';
import { parseTypedDate } from '../../common/numbers/typedDates.ts';
import { dateText, englishUS } from './dateText.ts';
import { numberInPicture } from './formulas/numberPicture.ts';
import { isNumberAlone, numberIn } from './formulas/tableNumbers.ts';
import type { FieldInstructionBase } from './instructions/FieldInstructionBase.ts';
import type { CFieldInstructionMERGEFIELD } from './instructions/plainInstructions.ts';

/** A date that somebody has typed, in another format; null for what is none. */
export function typedDateIn(format: string, text: string, language: number | null | undefined): string | null {
  const typed = parseTypedDate(text, findCulture(language ?? englishUS) ?? g_oDefaultCultureInfo);
  if (!typed?.bDate) return null;
  const { year, month, d: day, hour, min, sec } = splitSerialDate(typed.value);
  return dateText(format, { year, month, day, hours: hour, minutes: min, seconds: sec }, language);
}

/**
 * A text as a field asks for it: dates and numbers can have pictures, and letters another case. The value may be from a list that
 * has another sign before its decimals.
 */
export function valueAsAsked(
  value: string,
  instruction: FieldInstructionBase,
  decimal: string,
  language: number | null | undefined,
  decimalOfValue = decimal,
): string {
  const date = instruction.wordsOf('@')?.[0];
  const { numberPicture: picture } = instruction;
  const number = date ? null : numberIn(value, decimalOfValue);
  let text = date ? (typedDateIn(date, value, language) ?? value) : value;
  if (picture && number !== null) text = numberInPicture(number, picture, decimal, language);
  else if (instruction.haveNumericFormat() && number !== null && isNumberAlone(value))
    text = instruction.writeNumber(number);
  return instruction.inLetters(text);
}

/** What a merge field shows of a recipient, with texts that only stand beside others. */
export function mergeText(
  value: string,
  instruction: CFieldInstructionMERGEFIELD,
  decimal: string,
  language: number | null | undefined,
  decimalOfValue?: string,
): string {
  if (!value.trim()) return '';
  const beside = (letter: string): string => instruction.wordsOf(letter)?.[0] ?? '';
  return `${beside('b')}${valueAsAsked(value, instruction, decimal, language, decimalOfValue)}${beside('f')}`;
}
