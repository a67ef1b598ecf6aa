// What the namespace KweFonts offers to code above it, to pages, plug-ins and scripts.

export { isUseBitmapStrikes } from './bitmapStrikes.ts';
export { CFontFile } from './CFontFile.ts';
export { CFontFilesCache, CFontManager, TextMeasureMode } from './CFontManager.ts';
export { CTextFontInfo, DEFAULT_TEXTFONTINFO } from './CTextFontInfo.ts';
export { CTextMeasurer } from './CTextMeasurer.ts';
export { CTextShaper } from './CTextShaper.ts';
export { g_fonts_streams } from './fontStreams.ts';
export {
  AddGlyphToGrapheme,
  DrawGrapheme,
  FontNameMap,
  GetGrapheme,
  GetGraphemeCodePoints,
  GetGraphemeFont,
  GetGraphemeWidth,
  InitGrapheme,
  MEASURE_FONTSIZE,
  NO_GRAPHEME,
} from './graphemes.ts';
export { CFontFileLoader } from './loading/CFontFileLoader.ts';
export { CFontInfo } from './loading/CFontInfo.ts';
export {
  CFontFileLoaderEmbed,
  CFontInfoEmbed,
  getEmbeddedFontPrefix,
  initEmbeddedFonts,
  loadEmbeddedFont,
} from './loading/embeddedFonts.ts';
export { FontStyle } from './loading/FontStyle.ts';
export {
  g_font_files,
  g_font_infos,
  g_font_infos_embed,
  g_map_font_index_embed,
} from './loading/fontFiles.ts';
export { GenerateMapId } from './loading/GenerateMapId.ts';
export { StringShaper } from './StringShaper.ts';
export { CFontSelect } from './selection/CFontSelect.ts';
export { CFontSelectFormat } from './selection/CFontSelectFormat.ts';
export { CFont, FontPickerByCharacter } from './selection/FontPickerByCharacter.ts';
export { LanguagesFontSelectTypes } from './selection/languages.ts';
