import { c_oKweNumberingLvlTextType as parts } from '#pravik/common/base/codes/numberingFormats.ts';
import { CKweNumberingLvlText } from '#pravik/word/numbering/interfaceRecords.ts';

// The label of a list level as people type it: %1 stands for the number of the first level.

export const patternOf = (label: readonly CKweNumberingLvlText[] = []): string =>
  label.map(({ Type, Value }) => (Type === parts.Num ? `%${Number(Value) + 1}` : String(Value))).join('');

const part = (type: number, value: string | number): CKweNumberingLvlText => {
  const made = new CKweNumberingLvlText();
  made.put_Type(type);
  made.put_Value(value);
  return made;
};

/** One part for each character, as the levels have them. A label knows the numbers of its own level and of higher ones. */
export function labelOf(pattern: string, level: number): CKweNumberingLvlText[] {
  return Array.from(pattern.matchAll(/%([1-9])|./gsu), ([text, digit]) => {
    const isNumber = digit !== undefined && Number(digit) <= level + 1;
    return isNumber ? [part(parts.Num, Number(digit) - 1)] : Array.from(text, (sign) => part(parts.Text, sign));
  }).flat();
}
