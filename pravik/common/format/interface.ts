// What drawing formatting adds to the namespace Kwe, which the interface uses.

export {
  c_oKweChartDataLabelsPos,
  c_oKweChartLegendShowSettings,
  c_oKweTickLabelsPos,
  c_oKweTickMark,
  c_oKweValAxUnits,
} from '../base/codes/charts.ts';
export * from '../base/codes/editorNotices.ts';
export { CBullet as kwe_CBullet } from './bullets/CBullet.ts';
export { kwe_CShadowProperty } from './effects/kwe_CShadowProperty.ts';
export { CKweWatermarkProperties, c_oKweWatermarkType } from './interface/CKweWatermarkProperties.ts';
export {
  c_oKweFillBlipType,
  kwe_CFillBlip,
  kwe_CFillGrad,
  kwe_CFillHatch,
  kwe_CFillSolid,
  kwe_CShapeFill,
} from './interface/fills.ts';
export { kwe_CColor } from './interface/kwe_CColor.ts';
export { kwe_CShapeProperty, kwe_TextArtProperties } from './interface/shapeProperties.ts';
export { c_oKweStrokeType, kwe_CStroke } from './interface/strokes.ts';
