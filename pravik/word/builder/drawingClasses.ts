/*
 * Gives each kind of drawing its own wrapper class and picks the class that fits a given object.
 * The classes have no methods of their own here; drawings.ts attaches those when it loads.
 * Inheritance mirrors kinship, so a wrapped SmartArt also counts as an ApiGroup and an OLE object
 * as an ApiImage.
 */
import { CChartSpace } from '../../common/charts/model/CChartSpace.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { CGroupShape } from '../../common/shapes/objects/CGroupShape.ts';
import { CImageShape } from '../../common/shapes/objects/CImageShape.ts';
import { COleObject } from '../../common/shapes/objects/COleObject.ts';
import { CShape } from '../../common/shapes/objects/CShape.ts';
import { SmartArt } from '../../common/smartart/SmartArt.ts';
import { ApiDrawing } from './frame.ts';

// The kinds of drawings. Text documents and presentations give them methods of their own.

export class ApiShape extends ApiDrawing {}
export class ApiImage extends ApiDrawing {}
export class ApiGroup extends ApiDrawing {}
export class ApiSmartArt extends ApiGroup {}
export class ApiOleObject extends ApiImage {}
export class ApiChart extends ApiDrawing {
  /**
   * Only narrows the type: declare emits no field, so what the base class stored stays untouched.
   */
  declare readonly Drawing: CChartSpace;
}

/** The wrapper of a drawing by its kind. */
export function GetApiDrawing(drawing: CGraphicObjectBase): ApiDrawing {
  // Narrower kinds are asked for before wider ones, so an object that is both a COleObject and a
  // CImageShape gets the OLE wrapper. An object that matches none still gets a plain ApiDrawing.
  if (drawing instanceof CChartSpace) return new ApiChart(drawing);
  if (drawing instanceof SmartArt) return new ApiSmartArt(drawing);
  if (drawing instanceof CGroupShape) return new ApiGroup(drawing);
  if (drawing instanceof COleObject) return new ApiOleObject(drawing);
  if (drawing instanceof CImageShape) return new ApiImage(drawing);
  return drawing instanceof CShape ? new ApiShape(drawing) : new ApiDrawing(drawing);
}
