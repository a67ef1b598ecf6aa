import { findReplacement, withUsualLetters } from '#pravik/common/fonts/selection/replacements.ts';
import { familyOf } from '../../component/fontFaces.ts';

/** A label as the document shows it: fonts of signs, which few devices have, stand for characters of other fonts. */
export function shownLabel(text: string, font: string): { text: string; family: string } {
  const replacement = findReplacement(font);
  return { text: withUsualLetters(text, font), family: familyOf(replacement?.family ?? font) };
}
