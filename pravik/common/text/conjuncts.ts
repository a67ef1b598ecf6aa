/** What joins a consonant to the next one in Devanagari, Bengali, Gujarati, Oriya, Telugu and Malayalam. */
const linkers = new Set([0x94d, 0x9cd, 0xacd, 0xb4d, 0xc4d, 0xd4d]);
const joiner = 0x200d;
const letter = /\p{Lo}/u;

/** Whether a consonant is one letter with the consonant before it, as people see and select them. */
export function isConjoined(codePoints: readonly number[], index: number): boolean {
  const before = codePoints[index - 1] === joiner ? codePoints[index - 2] : codePoints[index - 1];
  return before !== undefined && linkers.has(before) && letter.test(String.fromCodePoint(codePoints[index]!));
}
