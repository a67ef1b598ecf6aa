/**
 * Roman numbers and letters get longer with the number, and any file can ask for a list that starts in the billions.
 * Beyond this one numbers are written with digits.
 */
export const longestNumeral = 32_767;

export const romanNumerals = [
  [1000, 'M'],
  [900, 'CM'],
  [500, 'D'],
  [400, 'CD'],
  [100, 'C'],
  [90, 'XC'],
  [50, 'L'],
  [40, 'XL'],
  [10, 'X'],
  [9, 'IX'],
  [5, 'V'],
  [4, 'IV'],
  [1, 'I'],
] as const;

/** A sum of numerals, the highest first. */
export function addUp(number: number, numerals: readonly (readonly [value: number, text: string])[]): string {
  let rest = number;
  let text = '';
  for (const [value, numeral] of numerals) {
    for (; rest >= value; rest -= value) text += numeral;
  }
  return text;
}

/** The Roman numerals of a number; none for 0 and below. */
export function Numbering_Number_To_Roman(number: number, isLower: boolean): string {
  if (number > longestNumeral) return String(number);
  const text = addUp(number, romanNumerals);
  return isLower ? text.toLowerCase() : text;
}

/** Counts with letters: behind the last one, all of them come again doubled, then tripled. */
export function repeatLetters(number: number, letters: readonly string[]): string {
  if (number > longestNumeral) return String(number);
  if (number < 1) return '';
  return letters[(number - 1) % letters.length]!.repeat(Math.ceil(number / letters.length));
}

const latinLetters = [...'ABCDEFGHIJKLMNOPQRSTUVWXYZ'];

/** A, B, … Z, AA, BB, …; none for 0 and below. */
export function Numbering_Number_To_Alpha(number: number, isLower: boolean): string {
  const text = repeatLetters(number, latinLetters);
  return isLower ? text.toLowerCase() : text;
}

const hebrewNumerals = [
  ...[...'תשרקצפעסנמלכ'].map(
    (letter, i) => [[400, 300, 200, 100, 90, 80, 70, 60, 50, 40, 30, 20][i]!, letter] as const,
  ),
  // 15 and 16 would spell parts of the name of God.
  [16, 'טז'],
  [15, 'טו'],
  [10, 'י'],
  ...[...'טחזוהדגבא'].map((letter, i) => [9 - i, letter] as const),
] as const;

/** Numbers as Hebrew letters that add up. Thousands stand in front, behind them a mark. */
export function hebrewNumber(number: number): string {
  if (number > longestNumeral) return String(number);
  const thousands = addUp(Math.floor(number / 1000), hebrewNumerals);
  return (thousands && `${thousands}׳`) + addUp(number % 1000, hebrewNumerals);
}
