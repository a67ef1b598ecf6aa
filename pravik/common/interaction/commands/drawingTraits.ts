import { historyitem_type_ChartSpace, historyitem_type_GraphicFrame } from '../../base/codes/objectTypes.ts';
import { getParaDrawing } from '../../format/shape/getParaDrawing.ts';
import type { CNvPr } from '../../format/shape/nonVisual.ts';
import type { CGraphicObjectBase } from '../../shapes/objects/CGraphicObjectBase.ts';
import { CGroupShape } from '../../shapes/objects/CGroupShape.ts';
import { CImageShape } from '../../shapes/objects/CImageShape.ts';

/** What people take a drawing for: groups are shapes to them. */
export type DrawingKind = 'image' | 'shape' | 'chart' | 'table';

export function kindOfDrawing(drawing: CGraphicObjectBase): DrawingKind {
  if (drawing instanceof CImageShape) return 'image';
  const type = drawing.getObjectType();
  if (type === historyitem_type_ChartSpace) return 'chart';
  return type === historyitem_type_GraphicFrame ? 'table' : 'shape';
}

/** The drawings of one kind, or all. */
export const ofKind = (
  drawings: readonly CGraphicObjectBase[],
  kind: DrawingKind | null | undefined,
): readonly CGraphicObjectBase[] => (kind ? drawings.filter((drawing) => kindOfDrawing(drawing) === kind) : drawings);

/** The drawings with the members of groups in place of these. */
export const leavesOf = (drawings: readonly CGraphicObjectBase[]): CGraphicObjectBase[] =>
  drawings.flatMap((drawing) => (drawing instanceof CGroupShape ? drawing.getArrGraphicObjects() : [drawing]));

/** What throws the shadows of drawings: the members of groups, and diagrams as a whole. */
export const shadowedOf = (drawings: readonly CGraphicObjectBase[]): CGraphicObjectBase[] =>
  drawings.flatMap((drawing) =>
    drawing instanceof CGroupShape && drawing.throwsOneShadow ? [drawing] : leavesOf([drawing]),
  );

/**
 * The records that say what a drawing is called and where it leads. In the text of a document the holder of the drawing
 * has one, and a picture another.
 */
export function hyperlinkCollectNonVisualProperties(drawing: CGraphicObjectBase): CNvPr[] {
  const own = drawing.getCNvProps();
  const holder = drawing.group ? null : getParaDrawing(drawing);
  if (!holder) return own ? [own] : [];
  return drawing instanceof CImageShape && own ? [own, holder.docPr] : [holder.docPr];
}
