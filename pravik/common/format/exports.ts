// What the namespace KweFormat offers to code above it, to pages, plug-ins and scripts.

export * from '../base/codes/drawing.ts';
export * from '../base/codes/schemeColors.ts';
export { ExecuteNoHistory } from '../history/ExecuteNoHistory.ts';
export { CBaseFormatNoIdObject, CBaseFormatObject, CBaseNoIdObject, CBaseObject } from './base/CBaseObject.ts';
export { fApproxEqual, IsEqualObjects, isRealNumber } from './base/comparison.ts';
export { FormatRecord } from './base/formatRecord.ts';
export * from './base/historyValues.ts';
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
export { builder_CreateLine, CLn, CreateNoFillLine, CreatePenFromParams } from './lines/CLn.ts';
export { EndArrow, LineJoin } from './lines/lineParts.ts';
export { CFontProps, CLineStyle } from './lines/themeStyles.ts';
export { fGetAttributeString } from './presets/fGetAttributeString.ts';
export { CClrSchemeExtLst, ClrScheme, CVarColor, CVariationClrScheme } from './theme/ClrScheme.ts';
export { CTheme, ThemeElements } from './theme/CTheme.ts';
export { CThemeExt } from './theme/CThemeExt.ts';
export { DefaultShapeDefinition } from './theme/DefaultShapeDefinition.ts';
export { GenerateDefaultTheme, GenerateDefaultVisioTheme } from './theme/defaultTheme.ts';
export { ExtraClrScheme } from './theme/ExtraClrScheme.ts';
export { CEffectStyle, FmtScheme } from './theme/FmtScheme.ts';
export { checkThemeFonts, FontCollection, FontScheme } from './theme/FontScheme.ts';
export { FontRef, fntStyleInd_major, fntStyleInd_minor, fntStyleInd_none, StyleRef } from './theme/StyleRef.ts';
