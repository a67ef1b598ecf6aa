import { g_fontApplication } from '../../base/globals.ts';
import { g_font_files, g_font_infos, g_map_font_index } from '../loading/fontFiles.ts';

/** Where the engine's font files lie, as the page's font list says it. */
interface FontPage {
  readonly g_fonts_path?: string;
}

const faces = new Map<string, string>();

/**
 * The family by which the page draws text in a font that documents name, in the letters that the engine draws. The file is
 * the one that the engine loads for the document, and comes once; until then, the next family of the list stands in.
 */
export function pageFamilyOf(name: string): string {
  const known = faces.get(name);
  if (known) return known;
  const { g_fonts_path: path } = globalThis as FontPage;
  const served = g_fontApplication?.GetFontInfoName(name) ?? name;
  const info = g_font_infos[g_map_font_index[served] ?? -1];
  const file = info && g_font_files[info.indexR]?.Id;
  if (!file || !path) return JSON.stringify(name);
  const own = `font-name-${faces.size}`;
  document.fonts.add(new FontFace(own, `url(${JSON.stringify(new URL(file, path).href)})`, { display: 'swap' }));
  faces.set(name, own);
  return own;
}
