// What the namespace KweFormat offers to code above it, to pages, plug-ins and scripts.

export { DISTANCE_TO_TEXT_LEFTRIGHT } from '../base/codes/binary/documentDrawings.ts';
export {
  c_dScalePPTXSizes,
  nHOTClip,
  nHOTOverflow,
  nTWTNone,
  nTWTSquare,
  nVertTTeaVert,
  nVertTThorz,
  nVertTTmongolianVert,
  nVertTTvert,
  nVertTTvert270,
  nVertTTwordArtVert,
  nVertTTwordArtVertRtl,
  nVOTClip,
  nVOTEllipsis,
  nVOTOverflow,
  text_fit_Auto,
  text_fit_No,
  text_fit_NormAuto,
  VERTICAL_ANCHOR_TYPE_BOTTOM,
  VERTICAL_ANCHOR_TYPE_CENTER,
  VERTICAL_ANCHOR_TYPE_DISTRIBUTED,
  VERTICAL_ANCHOR_TYPE_JUSTIFIED,
  VERTICAL_ANCHOR_TYPE_TOP,
} from '../base/codes/binary/presentationBinary.ts';
export * from '../base/codes/bullets.ts';
export { ORIENTATION_MAX_MIN, ORIENTATION_MIN_MAX } from '../base/codes/charts.ts';
export * from '../base/codes/drawing.ts';
export * from '../base/codes/placeholders.ts';
export * from '../base/codes/schemeColors.ts';
export { ExecuteNoHistory } from '../history/ExecuteNoHistory.ts';
export { CBaseFormatNoIdObject, CBaseFormatObject, CBaseNoIdObject, CBaseObject } from './base/CBaseObject.ts';
export { CreateBinaryReader } from './base/CreateBinaryReader.ts';
export { fApproxEqual, getValOrDefault, IsEqualObjects, isRealBool, isRealNumber } from './base/comparison.ts';
export { FormatRecord } from './base/formatRecord.ts';
export * from './base/historyValues.ts';
export * from './builder/charts.ts';
export { builder_CreateBlipFill, builder_CreateSchemeColor } from './builder/shapes.ts';
export { CBuBlip, CBulletColor, CBulletSize, CBulletTypeface } from './bullets/bulletParts.ts';
export { CBullet } from './bullets/CBullet.ts';
export { CBulletType } from './bullets/CBulletType.ts';
export { CT_Hyperlink } from './CT_Hyperlink.ts';
export { getGrayscaleValue } from './colors/applyModifiers.ts';
export { CColorMod, CColorModifiers } from './colors/CColorModifiers.ts';
export { ClrMap, GenerateDefaultColorMap, GetDefaultColorMap } from './colors/ClrMap.ts';
export {
  CompareUniColor,
  CreateSchemeUnicolorWithMods,
  CreateUniColorOf,
  CreateUniColorRGB,
  CUniColor,
} from './colors/CUniColor.ts';
export {
  CBaseColor,
  CPrstColor,
  CRGBColor,
  CSchemeColor,
  CStyleColor,
  CSysColor,
} from './colors/colorKinds.ts';
export { FormatRGBAColor } from './colors/FormatRGBAColor.ts';
export { GetDefaultColorModsIndex, GetDefaultMods } from './colors/paletteMods.ts';
export { mapPrstColor } from './colors/presetColors.ts';
export { CEffectLst } from './effects/CEffectLst.ts';
export { CEffectProperties } from './effects/CEffectProperties.ts';
export * from './effects/effects.ts';
export { kwe_CShadowProperty } from './effects/kwe_CShadowProperty.ts';
export { CBlipFill, CBlipFillStretch, CBlipFillTile } from './fills/CBlipFill.ts';
export { CSrcRect } from './fills/CSrcRect.ts';
export { CompareUniFill, CompareUnifillBool, CUniFill } from './fills/CUniFill.ts';
export {
  CreateBlipFillRasterImageId,
  CreateBlipFillUniFillFromUrl,
  CreateNoFillUniFill,
  CreateSolidFillRGB,
  CreateSolidFillRGBA,
  CreateUnfilFromRGB,
  CreateUniFillByUniColor,
  CreateUniFillByUniColorCopy,
  CreateUniFillSchemeColorWidthTint,
  CreateUnifillSolidFillSchemeColorByIndex,
  G_O_HLINK_COLOR,
  G_O_VISITED_HLINK_COLOR,
} from './fills/createFill.ts';
export { CGradFill, CGrpFill, CGs, CNoFill, CPattFill, CSolidFill, GradLin, GradPath } from './fills/fillKinds.ts';
export { CorrectUniFill, CreateKweFill } from './interface/fills.ts';
export { CorrectUniColor } from './interface/kwe_CColor.ts';
export { CompareTextArtProperties, CreateKweShapeProp, CreateKweTextArtProps } from './interface/shapeProperties.ts';
export { CorrectUniStroke, CreateKweStroke } from './interface/strokes.ts';
export { builder_CreateLine, CLn, CreateNoFillLine, CreatePenFromParams } from './lines/CLn.ts';
export { EndArrow, LineJoin } from './lines/lineParts.ts';
export { CFontProps, CLineStyle } from './lines/themeStyles.ts';
export { CBg, CBgPr } from './masters/CBg.ts';
export { CPres } from './masters/CPres.ts';
export { CTextStyles } from './masters/CTextStyles.ts';
export { HF } from './masters/HF.ts';
export { redrawSlide } from './masters/redrawSlide.ts';
export { checkObjectUnifill, checkTableCellPr } from './masters/tableCells.ts';
export { fGetAttributeString } from './presets/fGetAttributeString.ts';
export { aSparklinesStyles } from './presets/sparklineStyles.ts';
export { CNvUniSpPr } from './shape/CNvUniSpPr.ts';
export { CShapeStyle } from './shape/CShapeStyle.ts';
export { CSpPr } from './shape/CSpPr.ts';
export { CXfrm } from './shape/CXfrm.ts';
export { CreateDefaultShapeStyle, CreateDefaultTextRectStyle, LINE_PRESETS_MAP } from './shape/defaultStyles.ts';
export { getParaDrawing } from './shape/getParaDrawing.ts';
export { fUpdateLocksValue, LOCKS_MASKS } from './shape/locks.ts';
export { AUDIO_FILE, CNvPr, NvPr, Ph, UniMedia, UniNvPr, VIDEO_FILE } from './shape/nonVisual.ts';
export { checkNormalRotate, normalizeRotate } from './shape/rotation.ts';
export { CBodyPr } from './text/CBodyPr.ts';
export { CTextFit } from './text/CTextFit.ts';
export { TextListStyle } from './text/TextListStyle.ts';
export { CClrSchemeExtLst, ClrScheme, CVarColor, CVariationClrScheme } from './theme/ClrScheme.ts';
export { CTheme, ThemeElements } from './theme/CTheme.ts';
export { CThemeExt } from './theme/CThemeExt.ts';
export { DefaultShapeDefinition } from './theme/DefaultShapeDefinition.ts';
export { GenerateDefaultTheme, GenerateDefaultVisioTheme } from './theme/defaultTheme.ts';
export { ExtraClrScheme } from './theme/ExtraClrScheme.ts';
export { CEffectStyle, FmtScheme } from './theme/FmtScheme.ts';
export { checkThemeFonts, FontCollection, FontScheme } from './theme/FontScheme.ts';
export { FontRef, fntStyleInd_major, fntStyleInd_minor, fntStyleInd_none, StyleRef } from './theme/StyleRef.ts';
