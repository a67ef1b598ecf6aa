import { g_font_files, g_font_infos, g_map_font_index } from '#pravik/common/fonts/loading/fontFiles.ts';

declare global {
  interface Window {
    /** Where the engine's font files lie. */
    g_fonts_path?: string;
  }
}

const faces = new Map<string, string>();

/**
 * The family by which the page draws a name in the font's own letters. The file is the one that the engine loads for the
 * document, and comes once; until then, and for letters that the font lacks, the interface's font stands in.
 */
export function familyOf(name: string): string {
  const known = faces.get(name);
  if (known) return known;
  const info = g_font_infos[g_map_font_index[name] ?? -1];
  const file = info && g_font_files[info.indexR]?.Id;
  let family = JSON.stringify(name);
  if (file && window.g_fonts_path) {
    const own = `font-name-${faces.size}`;
    document.fonts.add(
      new FontFace(own, `url(${JSON.stringify(new URL(file, window.g_fonts_path).href)})`, { display: 'swap' }),
    );
    family = own;
  }
  const result = `${family}, var(--font-family)`;
  faces.set(name, result);
  return result;
}
