// What shapes add to the namespace KweFormat.

export { BinaryPPTYLoader } from './binary/BinaryPPTYLoader.ts';
export { CBinaryFileWriter } from './binary/CBinaryFileWriter.ts';
export { CBuilderImages } from './binary/CBuilderImages.ts';
export { CorrectUniColorAlpha } from './binary/colorRecords.ts';
export { CPPTXContentLoader, pptx_content_loader } from './binary/pptx_content_loader.ts';
export { CPPTXContentWriter, pptx_content_writer } from './binary/pptx_content_writer.ts';
export {
  Backdrop,
  BackdropAnchor,
  BackdropNorm,
  BackdropUp,
  Bevel,
  Camera,
  LightRig,
  Rot3d,
  Scene3d,
  Sp3d,
} from './binary/space3d.ts';
export { builder_CreateShape } from './create/builder_CreateShape.ts';
export { ClampColor, ClampColor2, CShapeColor } from './geometry/CShapeColor.ts';
export { cToRad } from './geometry/formulas.ts';
export { Geometry } from './geometry/Geometry.ts';
export { DIST_HIT_IN_LINE } from './geometry/hit.ts';
export { Path } from './geometry/Path.ts';
export { Path2 } from './geometry/Path2.ts';
export { CreateGeometry, CreatePrstTxWarpGeometry, getNumByTxPrst, getPrstByNumber } from './geometry/presets.ts';
export { CGraphicBounds } from './objects/CGraphicBounds.ts';
export { CGraphicObjectBase } from './objects/CGraphicObjectBase.ts';
export { CGroupShape } from './objects/CGroupShape.ts';
export { CImageShape, createRasterImageHistoryChunks } from './objects/CImageShape.ts';
export { CMediaData, CreateMediaData } from './objects/CMediaData.ts';
export { CShape } from './objects/CShape.ts';
export { CSignatureLine } from './objects/CSignatureLine.ts';
export { CheckObjectLine, canSelectDrawing } from './objects/objectBounds.ts';
export { CalculateSrcRect } from './objects/objectCrop.ts';
export { HitToRect } from './objects/shapeHits.ts';
export { CDrawingBaseCoordsWritable, CDrawingBasePosWritable } from './objects/sheetAnchor.ts';
export { CDrawingDocContent } from './objects/text/CDrawingDocContent.ts';
export { CheckNeedRecalcAutoFit, CTextBody } from './objects/text/CTextBody.ts';
export { CCopyObjectProperties } from './objects/types.ts';
export { CAbsSizeAnchor, CRelSizeAnchor } from './objects/userShapeAnchors.ts';
export { CShapeDrawer } from './painter/CShapeDrawer.ts';
