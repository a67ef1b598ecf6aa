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
export { StringShaper } from './StringShaper.ts';
