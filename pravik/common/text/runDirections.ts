import { resolveLevels } from './bidiLevels.ts';
import { FLAG } from './KweBidi.ts';

const strongLetter = FLAG.STRONG | FLAG.LETTER;

/**
 * Which characters of a paragraph belong to text from right to left, given by their classes and codes. Files say so of
 * signs, blanks and numbers too: other programs put them where they belong by that alone.
 */
export function runDirections(types: readonly number[], codes: readonly number[], isRtl: boolean): boolean[] {
  const levels = resolveLevels(types, codes, isRtl);
  // Numbers go with what is before them.
  let last = isRtl;
  return types.map((type, index) => {
    const level = levels[index]!;
    const isLetter = (type & strongLetter) === strongLetter;
    if (isLetter || level === 0 || level & 1) last = isLetter ? (type & FLAG.RTL) !== 0 : level > 0;
    return last;
  });
}
