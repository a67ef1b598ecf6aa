import { findReplacement, replaceCode } from '#pravik/common/fonts/selection/replacements.ts';
import { familyOf } from '../../component/fontFaces.ts';

/** A label as the document shows it: fonts of signs, which few devices have, stand for characters of other fonts. */
export function shownLabel(text: string, font: string): { text: string; family: string } {
  const replacement = findReplacement(font);
  if (!replacement) return { text, family: familyOf(font) };
  const codes = Array.from(text, (character) => replaceCode(character.codePointAt(0)!, replacement.map));
  return { text: String.fromCodePoint(...codes), family: familyOf(replacement.family) };
}
