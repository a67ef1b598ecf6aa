import { CFont } from '../../common/fonts/selection/FontPickerByCharacter.ts';

/** What tells its fonts: documents, the texts of shapes, headers. */
interface TextWithFonts {
  Document_CreateFontMap?(fonts: Record<string, unknown>): void;
}

/** The faces that texts are seen in. */
export function facesOf(texts: Iterable<TextWithFonts>): CFont[] {
  const fonts: Record<string, { Name: string; Style: number }> = {};
  for (const text of texts) text.Document_CreateFontMap?.(fonts);
  // Each size has an entry of its own.
  const faces = new Map(Object.values(fonts).map(({ Name, Style }) => [`${Style} ${Name}`, new CFont(Name, Style)]));
  return [...faces.values()].filter(({ name }) => name);
}
