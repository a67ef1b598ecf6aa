/** The first of the colours that an emoji takes on from the character behind it. Fonts of emoji have it. */
export const skinColor = 0x1f3fb;

const joiner = 0x200d;
const keycap = 0x20e3;
const isStyleMark = (codePoint: number): boolean => codePoint >= 0xfe00 && codePoint <= 0xfe0f;

/** Whether a character is a picture of its own, rather than a sign of a text. */
export const isEmoji = (codePoint: number): boolean => codePoint >= 0x1f000 && codePoint <= 0x1faff;

/** Whether a character only says how those around it join or look: it goes with them, whatever it is itself. */
export const isJoinerOrStyle = (codePoint: number): boolean =>
  codePoint === 0x200c || codePoint === joiner || isStyleMark(codePoint);

/** Whether the character at a place joins the one before it, as in a family or a flag of two signs. */
export const isJoined = (codePoints: readonly number[], index: number): boolean => codePoints[index - 1] === joiner;

/** Whether the character at a place stands on a key. */
export function isOnKey(codePoints: readonly number[], index: number): boolean {
  const next = codePoints[index + 1] ?? 0;
  return next === keycap || (isStyleMark(next) && codePoints[index + 2] === keycap);
}
