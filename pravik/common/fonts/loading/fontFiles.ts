import type { CFontFileLoader } from './CFontFileLoader.ts';
import type { CFontInfo } from './CFontInfo.ts';
import type { CFontFileLoaderEmbed, CFontInfoEmbed } from './embeddedFonts.ts';

// The fonts that the engine knows. The lists are filled when an editor starts, and stay the same objects.

/** All font files: first those of the families, then those of the open document. */
export const g_font_files: (CFontFileLoader | CFontFileLoaderEmbed)[] = [];
export const g_font_infos: CFontInfo[] = [];
/** Family name to position in `g_font_infos`. */
export const g_map_font_index: Record<string, number> = Object.create(null);

/** The fonts that the open document brings with it. */
export const g_font_infos_embed: CFontInfoEmbed[] = [];
export const g_map_font_index_embed: Record<string, number> = Object.create(null);

/** How fonts come into the engine. */
export const fontLoading = {
  /** All font files are there from the start. */
  isLoadFontsSync: false,
  /** A text whose font is missing may start one load of missing fonts. */
  IsLoadFontOnCheckSymbols: true,
  /** Such a load is on its way. */
  IsLoadFontOnCheckSymbolsWait: false,
  /** Files that text was laid out or shown without. */
  missed: new Set<CFontFileLoader>(),
};
