import type { Geometry } from '../geometry/Geometry.ts';

/** The levels of a list in the text of a drawing. */
const listLevels = 9;

/** What a drawing must compute again before it is asked for it. */
export class CRecalcInfo {
  recalculateBrush = true;
  recalculatePen = true;
  recalculateFill = true;
  recalculateLine = true;
  recalculateStyle = true;
  recalculateTransparent = true;
  recalculateTransform = true;
  recalculateGeometry = true;
  recalculateContent = true;
  recalculateContent2 = true;
  recalculateTransformText = true;
  recalculateBounds = true;
  recalculateWrapPolygon = true;
  recalculateShapeStyleForParagraph = true;
  recalculateGroupHierarchy = true;
  recalculateScaleCoefficients = true;
  recalculateArrGraphicObjects = true;
  recalculateTextStyles: boolean[] = new Array<boolean>(listLevels).fill(true);
  oContentMetrics: object | null = null;
  /** The outline that the text is bent to. */
  warpGeometry: Geometry | null = null;
}
