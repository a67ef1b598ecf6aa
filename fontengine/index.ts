export { isFontEngineLoaded, loadFontEngine } from './engine.ts';
export {
  FontFace,
  FontLibrary,
  type FontStream,
  FT_CreateLibrary,
  FT_Done_Face,
  FT_Done_Library,
  FT_Open_Face,
  FT_Set_Char_Size,
  FT_Set_TrueType_HintProp,
  GlyphPart,
  LOAD_MODE_DEFAULT,
  LOAD_MODE_HINTING,
  type LoadedGlyph,
  LoadFlag,
  OutlineStep,
  outlineStepPoints,
  TT_INTERPRETER_VERSION_35,
  TT_INTERPRETER_VERSION_40,
} from './FontFace.ts';
export type { FaceInfo, FaceName } from './faceInfo.ts';
export * from './MathTable.ts';
export { HB_DIRECTION, HB_SCRIPT, tagOf } from './scripts.ts';
export {
  type FontFeatures,
  fontFeatures,
  HB_Shape,
  hb_get_script_by_unicode,
  hb_get_script_horizontal_direction,
  isBackward,
  type ShapedGlyph,
  type ShapedText,
  shapeCodePoints,
} from './shaping.ts';
