import { CFont, FontPickerByCharacter } from '../../common/fonts/selection/FontPickerByCharacter.ts';
import type { UsedFont } from '../../common/formatting/text/CTextPr.ts';

/** What tells its fonts: documents, the texts of shapes, headers. */
interface TextWithFonts {
  Document_CreateFontMap?(fonts: Record<string, UsedFont>): void;
}

/**
 * The faces that texts are seen in. Most texts name fonts for scripts that they have no letter of: some are large, and nobody
 * is to wait for them. Without letters, those of all texts count.
 */
export function facesOf(texts: Iterable<TextWithFonts>, letters?: Iterable<number>): CFont[] {
  const fonts: Record<string, UsedFont> = {};
  for (const text of texts) text.Document_CreateFontMap?.(fonts);
  const unseen = (['eastAsian', 'complex'] as const).filter((own) => !FontPickerByCharacter.hasLetters(own, letters));
  const seen = Object.values(fonts).filter(({ only }) => !only || !unseen.includes(only));
  // Each size has an entry of its own.
  const faces = new Map(seen.map(({ Name, Style }) => [`${Style} ${Name}`, new CFont(Name, Style)]));
  return [...faces.values()].filter(({ name }) => name);
}
