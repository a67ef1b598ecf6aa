// Cuts a font of the pack down to the characters that no other one has.
import { readFileSync, writeFileSync } from 'node:fs';
import { Subsetter } from '#converter/fonts/Subsetter.ts';
import { FT_CreateLibrary, FT_Done_Library, FT_Open_Face, loadFontEngine } from '#fontengine/index.ts';

/**
 * Overwrites the file at `path`, which must not be among `others`, or none of its characters would
 * remain. Where the others have A and B, a font with A, B and C is cut to C.
 */
export async function cutToRest(path: string, others: readonly string[]): Promise<void> {
  await loadFontEngine();
  const library = FT_CreateLibrary();
  const charactersOf = (data: Uint8Array): Uint32Array => {
    const face = library && FT_Open_Face(library, { data, size: data.length }, 0);
    // A file that cannot be opened counts as having no characters.
    const characters = face?.getCharacters() ?? new Uint32Array();
    face?.close();
    return characters;
  };
  const known = new Set(others.flatMap((other) => [...charactersOf(new Uint8Array(readFileSync(other)))]));
  const font = new Uint8Array(readFileSync(path));
  const rest = charactersOf(font).filter((character) => !known.has(character));
  if (library) FT_Done_Library(library);
  const cut = (await Subsetter.create()).withCharacters(font, rest);
  // Thrown before the write, so the file stays as it was.
  if (!cut) throw new Error(`${path} can't be cut`);
  writeFileSync(path, cut);
}
