// What the namespace KweCommon offers to code above it, to pages, plug-ins and scripts.

export { Base64 } from './base/codecs/Base64.ts';
export { Hex } from './base/codecs/Hex.ts';
export { c_oMainTables } from './base/codes/binary/mainTables.ts';
export { c_oVariantTypes } from './base/codes/binary/variantTypes.ts';
export * from './base/codes/fontSlots.ts';
export { c_oKweFormatPainterState } from './base/codes/formatPainter.ts';
export * from './base/codes/lockChecks.ts';
export * from './base/codes/textFormatting.ts';
export { g_oDocumentBlobUrls, g_oDocumentUrls } from './base/globals.ts';
export { RgbaHexToRGBA } from './base/hexColor.ts';
export { IsPunctuation } from './base/IsPunctuation.ts';
export { CMemory } from './base/memory/CMemory.ts';
export { FileStream, FT_Stream2 } from './base/memory/FT_Stream2.ts';
export { vaKSize, vaKSub, vaKSuper } from './base/scriptText.ts';
export { translateManager } from './base/translateManager.ts';
export { UserInfoParser } from './base/UserInfoParser.ts';
export * from './base/units.ts';
export { c_oKweUrlType, getUrlType, prepareUrl } from './base/urlTypes.ts';
export { ZLib } from './base/zip/ZipArchive.ts';
export { isRealObject } from './format/base/comparison.ts';
export { g_nodeAttributeEnd, g_nodeAttributeStart } from './format/base/ppty.ts';
export { CColorModifiers } from './format/colors/CColorModifiers.ts';
export { GetDefaultColorModsIndex, GetDefaultMods } from './format/colors/paletteMods.ts';
export { CreateKweGradFillByIndex } from './format/interface/fills.ts';
export { CreateKweColor, CreateKweColorByIndex, CreateKweColorCustom } from './format/interface/kwe_CColor.ts';
export { g_oAutoShapesGroups } from './format/presets/g_oAutoShapesGroups.ts';
export { g_oUserTexturePresets } from './format/presets/g_oUserTexturePresets.ts';
export { IsHiddenObj } from './format/shape/nonVisual.ts';
export {
  g_oUserColorScheme,
  getColorSchemeByIdx,
  getColorSchemeByName,
  getIndexColorSchemeInArray,
  getKweColorScheme,
} from './format/theme/userColorSchemes.ts';
export { CBoundsController } from './graphics/CBoundsController.ts';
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
export { CNativeGraphics } from './graphics/CNativeGraphics.ts';
export { CPolygon } from './graphics/CPolygon.ts';
export { CSlideBoundsChecker } from './graphics/CSlideBoundsChecker.ts';
export { CTableMarkup } from './graphics/CTableMarkup.ts';
export { CTableOutline } from './graphics/CTableOutline.ts';
export { CGraphics } from './graphics/canvas/CGraphics.ts';
export { g_comment_image, g_comment_image_offsets, OverlayRasterIcons } from './graphics/canvas/markIcons.ts';
export {
  c_oKweLineDrawingRule,
  RendererType,
  TRACK_CIRCLE_RADIUS,
  TRACK_DISTANCE_ROTATE,
} from './graphics/constants.ts';
export { darkModeCorrectColor2 } from './graphics/darkMode.ts';
export { getFillRect } from './graphics/getFillRect.ts';
export { CDocumentRenderer } from './graphics/print/CDocumentRenderer.ts';
export { CMetafile } from './graphics/print/CMetafile.ts';
export { getCloudPrintingUrl, isCloudPrintingUrl } from './graphics/print/cloudPrinting.ts';
export { GetHeadingsByBookmarks, GetHeadingsByHeadings, WriteHeadings } from './graphics/print/headings.ts';
export { AddAndExecuteChange } from './history/AddAndExecuteChange.ts';
export { CHistory } from './history/CHistory.ts';
export { CCollaborativeChanges } from './history/coediting/CCollaborativeChanges.ts';
export { CLock, c_oKweLockTypes } from './history/coediting/CLock.ts';
export { ExecuteNoHistory } from './history/ExecuteNoHistory.ts';
export { getImageFromChanges } from './history/getImageFromChanges.ts';
export { CGlobalImageLoader, CImage, ImageLoadStatus } from './images/CGlobalImageLoader.ts';
export { getSourceImageSize } from './images/getSourceImageSize.ts';
export { ShowImageFileDialog, sendImgUrls, UploadImageFiles } from './images/uploadImages.ts';
export { DataIntervalTree, DataIntervalTree2D, DataIntervalTreeWithId } from './intervals/DataIntervalTree.ts';
export { CellFormat } from './numbers/CellFormat.ts';
export { CellValueType, gc_nMaxDigCount, gc_nMaxDigCountView, NumFormatType } from './numbers/constants.ts';
export {
  checkCultureInfoFontPicker,
  g_oDefaultCultureInfo,
  getShortDateFormat,
  getShortDateFormat2,
  getShortDateMonthFormat,
  setCurrentCultureInfo,
} from './numbers/culture.ts';
export { g_aCultureInfos } from './numbers/cultureTable.ts';
export { FormatParser, g_oFormatParser } from './numbers/FormatParser.ts';
export { oNumFormatCache } from './numbers/formatCache.ts';
export { DecodeGeneralFormat, oGeneralEditFormatCache } from './numbers/generalFormat.ts';
export { NumFormat } from './numbers/NumFormat.ts';
export { compareNumbers, getNumberParts } from './numbers/significantDigits.ts';
export { canGetFormatByStandardId, getFormatByStandardId, getFormatCells } from './numbers/standardFormats.ts';
export { CApp, PartTitle } from './properties/CApp.ts';
export { CCore } from './properties/CCore.ts';
export { CCustomProperties, CCustomProperty } from './properties/CCustomProperties.ts';
export { CVariant, CVariantArray, CVariantVector, CVariantVStream } from './properties/CVariant.ts';
export { CSearchSettings } from './search/CSearchSettings.ts';
export { CSignatureDrawer } from './shapes/create/CSignatureDrawer.ts';
export { ShapeToImageConverter } from './shapes/objects/ShapeToImageConverter.ts';
export { g_oBinarySmartArts } from './smartart/gallery/CSmartArtBinCache.ts';
export { IsComplexScript } from './text/IsComplexScript.ts';
export * from './view/exports.ts';
export { XmlParserContext } from './xml/XmlParserContext.ts';
export { c_oEditorId } from './xml/XmlWriterContext.ts';
