// What the namespace KweCommon offers to code above it, to pages, plug-ins and scripts.

export { Base64 } from './base/codecs/Base64.ts';
export { Hex } from './base/codecs/Hex.ts';
export * from './base/codes/fontSlots.ts';
export { CMemory } from './base/memory/CMemory.ts';
export { FileStream, FT_Stream2 } from './base/memory/FT_Stream2.ts';
export { ZLib } from './base/zip/ZipArchive.ts';
export { g_nodeAttributeEnd, g_nodeAttributeStart } from './format/base/ppty.ts';
export { CClipManager } from './graphics/CClipManager.ts';
export { CGraphicsBase } from './graphics/CGraphicsBase.ts';
export { CGrRFonts } from './graphics/CGrRFonts.ts';
export { CGrState } from './graphics/CGrState.ts';
export {
  CMatrix,
  GradientGetAngleNoRotate,
  global_MatrixTransformer,
  MATRIX_ORDER_APPEND,
  MATRIX_ORDER_PREPEND,
} from './graphics/CMatrix.ts';
export { CTableMarkup } from './graphics/CTableMarkup.ts';
export { c_oKweLineDrawingRule, RendererType } from './graphics/constants.ts';
export { darkModeCorrectColor2 } from './graphics/darkMode.ts';
export { getFillRect } from './graphics/getFillRect.ts';
export { ExecuteNoHistory } from './history/ExecuteNoHistory.ts';
export { XmlParserContext } from './xml/XmlParserContext.ts';
export { c_oEditorId } from './xml/XmlWriterContext.ts';
