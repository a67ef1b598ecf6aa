/** The first of the colours that an emoji takes on from the character behind it. Fonts of emoji have it. */
export const skinColor = 0x1f3fb;

const joiner = 0x200d;
const nonJoiner = 0x200c;
const keycap = 0x20e3;
/** Asks for the sign before it to be drawn as an emoji. */
const emojiStyle = 0xfe0f;

const isStyle = (codePoint: number): boolean => codePoint >= 0xfe00 && codePoint <= emojiStyle;
const isSkinColor = (codePoint: number): boolean => codePoint >= skinColor && codePoint <= skinColor + 4;
const isFlagLetter = (codePoint: number): boolean => codePoint >= 0x1f1e6 && codePoint <= 0x1f1ff;

/** Whether a character is a picture of its own, rather than a sign of a text. */
export const isEmoji = (codePoint: number): boolean => codePoint >= 0x1f000 && codePoint <= 0x1faff;

/** Whether the character at a place is joined to the one before it. */
export const isJoined = (codePoints: readonly number[], index: number): boolean =>
  index > 0 && codePoints[index - 1] === joiner;

/** Whether what follows makes an emoji of a sign that texts have, too. */
export function becomesEmoji(codePoints: readonly number[], index: number): boolean {
  if (index + 1 >= codePoints.length) return false;
  const next = codePoints[index + 1]!;
  return next === emojiStyle || next === keycap || isSkinColor(next);
}

/** Whether a character goes on with what is there: one picture that is made of several, or a sign and its style. */
export function continuesSign(codePoints: readonly number[], codePoint: number): boolean {
  const { length } = codePoints;
  if (length === 0) return false;
  if (codePoints[length - 1] === joiner) return true;
  if (codePoint < nonJoiner) return false;
  if (codePoint <= joiner || codePoint === keycap || isStyle(codePoint) || isSkinColor(codePoint)) return true;
  if (!isFlagLetter(codePoint)) return false;
  // Two letters make a flag; the third begins another one.
  const before = length - 1 - codePoints.findLastIndex((one) => !isFlagLetter(one));
  return before % 2 === 1;
}
