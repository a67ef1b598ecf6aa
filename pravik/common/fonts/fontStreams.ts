import type { FontStream } from '#fontengine/index.ts';
import { forgetShapedWords } from './shapedWords.ts';

/** The bytes of all font files that were loaded. A font file's record names its place here. */
export const g_fonts_streams: FontStream[] = [];

/** Takes the bytes of a font file and gives their place. */
export function addFontStream(data: Uint8Array): number {
  forgetShapedWords();
  return g_fonts_streams.push({ data, size: data.length }) - 1;
}
