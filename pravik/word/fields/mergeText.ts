import { findCulture } from '../../common/numbers/cultureTable.ts';
import { g_oDefaultCultureInfo, splitSerialDate } from '../../common/numbers/index.ts';
import { parseTypedDate } from '../../common/numbers/typedDates.ts';
import { dateText, englishUS } from './dateText.ts';
import { numberInPicture } from './formulas/numberPicture.ts';
import { numberIn } from './formulas/tableNumbers.ts';
import type { CFieldInstructionMERGEFIELD } from './instructions/plainInstructions.ts';

/** A date that somebody has typed, in another format; null for what is none. */
export function typedDateIn(format: string, text: string, language: number | null | undefined): string | null {
  const typed = parseTypedDate(text, findCulture(language ?? englishUS) ?? g_oDefaultCultureInfo);
  if (!typed?.bDate) return null;
  const { year, month, d: day, hour, min, sec } = splitSerialDate(typed.value);
  return dateText(format, { year, month, day, hours: hour, minutes: min, seconds: sec }, language);
}

/** What a merge field shows of a recipient: dates and numbers as it asks for them, with texts that only stand beside others. */
export function mergeText(
  value: string,
  instruction: CFieldInstructionMERGEFIELD,
  decimal: string,
  language: number | null | undefined,
): string {
  if (!value.trim()) return '';
  const asked = (name: string): string => instruction.Switches.find(([one]) => one === name)?.[1] ?? '';
  const [date, picture] = [asked('@'), asked('#')];
  const number = date ? null : numberIn(value, decimal);
  let text = date ? (typedDateIn(date, value, language) ?? value) : value;
  if (picture && number !== null) text = numberInPicture(number, picture, decimal, language);
  else if (instruction.haveNumericFormat() && number !== null) text = instruction.writeNumber(Math.round(number));
  return `${asked('b')}${instruction.inLetters(text)}${asked('f')}`;
}
