const firstEastAsian = 0x2e80;
const firstSyllable = 0xac00;
const lastSyllable = 0xd7ff;
const ideographic = /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Bopomofo}]/u;
const joined =
  /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Bopomofo}\p{Script=Thai}\p{Script=Lao}\p{Script=Khmer}\p{Script=Myanmar}]/u;
const alphabetic = /[\p{Script=Latin}\p{Script=Greek}\p{Script=Cyrillic}]/u;

/** A character of East Asian text, whatever its width. */
export const isEastAsian = (codePoint: number): boolean => codePoint >= firstEastAsian;

/** A letter of the scripts that are written in squares, without spaces. */
export const isIdeographic = (codePoint: number): boolean =>
  isEastAsian(codePoint) && ideographic.test(String.fromCodePoint(codePoint));

/** Whether a text has letters of the scripts that leave no spaces between words. */
export const hasJoinedWords = (text: string): boolean => joined.test(text);

/** A sign of text without spaces: each counts as a word, also its punctuation and what is as wide. */
export const isCountedAlone = (codePoint: number): boolean =>
  (codePoint > 0x3000 && codePoint <= 0x30ff) ||
  (codePoint > 0xff00 && codePoint <= 0xff60) ||
  isIdeographic(codePoint);

/** A letter of the scripts that are written in words, in its usual width. */
export const isAlphabetic = (codePoint: number): boolean =>
  !isEastAsian(codePoint) && alphabetic.test(String.fromCodePoint(codePoint));

/** A syllable of Korean. */
export const isSyllable = (codePoint: number): boolean => codePoint >= firstSyllable && codePoint <= lastSyllable;

/** A character of East Asian text that takes a square: ideographs and their punctuation, but no syllables. */
export const isSquare = (codePoint: number): boolean => isEastAsian(codePoint) && !isSyllable(codePoint);

const opening = new Set(Array.from('「『（〔［｛〈《【〖〘〚｟', (bracket) => bracket.codePointAt(0)!));

/** What justified text leaves room behind: brackets stay right before what they open. */
export const isSpread = (codePoint: number): boolean => isSquare(codePoint) && !opening.has(codePoint);

const airy = new Set(Array.from('、。，．：︰；！？', (mark) => mark.codePointAt(0)!));

/** Punctuation of ideographs that is mostly empty: a line may end with it beyond its edge, or make it narrower. */
export const isAiry = (codePoint: number): boolean => airy.has(codePoint);
/** Whether such a mark may stand beyond the edge, right behind a letter. */
export const canHang = (before: number, mark: number): boolean => isAiry(mark) && isIdeographic(before);
/** The share of its width that a line may take. */
export const spareShare = 0.25;
