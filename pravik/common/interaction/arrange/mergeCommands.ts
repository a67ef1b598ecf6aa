import { historydescription_CommonDrawings_MergeShapes } from '../../base/codes/historyDescriptions.ts';
import { methodsOf } from '../../base/methods.ts';
import { type CMatrix, global_MatrixTransformer } from '../../graphics/CMatrix.ts';
import { boxOf, type Contour, contoursOf, geometryOf, pathOf, plainPoint } from '../../shapes/create/contours.ts';
import type { Point } from '../../shapes/geometry/curves.ts';
import { loadPathBoolean, type Outline, type PathBoolean, pathOperations } from '../../shapes/geometry/PathBoolean.ts';
import type { CGraphicObjectBase } from '../../shapes/objects/CGraphicObjectBase.ts';
import { CImageShape } from '../../shapes/objects/CImageShape.ts';
import { COleObject } from '../../shapes/objects/COleObject.ts';
import { CShape } from '../../shapes/objects/CShape.ts';
import { CheckObjectLine, toFrame } from '../../shapes/objects/objectBounds.ts';
import { CalculateSrcRect } from '../../shapes/objects/objectCrop.ts';
import { animateLike } from '../../shapes/transfer/copyTogether.ts';
import { writeFrame } from '../commands/groupCommands.ts';
import { resetShapes } from '../connectors/connectedDrawings.ts';
import type { DrawingObjectsController } from '../DrawingObjectsController.ts';
import { isInline } from '../handles.ts';
import { frameOf, settleGroup } from '../tracks/frameTracks.ts';

type Merged = CShape | CImageShape;

/** Tables, charts and groups have no outline of their own, and what is embedded has no parts. */
const isMerged = (drawing: CGraphicObjectBase): drawing is Merged =>
  (drawing instanceof CShape || drawing instanceof CImageShape) &&
  !(drawing instanceof COleObject) &&
  !drawing.isObjectInSmartArt() &&
  !isInline(drawing) &&
  !CheckObjectLine(drawing) &&
  !drawing.isLocked('noChangeShapeType');

/** Letters that are bent, or painted as shapes, and nothing around them. */
function lettersOf(drawing: Merged): { contours: Contour[]; look: Pick<CShape, 'brush' | 'pen'> } | null {
  if (!(drawing instanceof CShape) || drawing.isFilled()) return null;
  const drawn = drawing.txWarpStruct ?? drawing.txWarpStructNoTransform;
  const pieces = drawn?.structure.m_aByLines.flatMap((lines) => lines.flatMap((line) => line.getText())) ?? [];
  const [first] = pieces;
  if (!drawn || !first) return null;
  const contours = pieces.flatMap(({ geometry }) => geometry.pathLst.flatMap((path) => contoursOf(path)));
  const { place } = drawn;
  return { contours: contours.map((contour) => moved(contour, place)), look: first };
}

function moved({ points, isClosed }: Contour, matrix: CMatrix): Contour {
  const put = ({ x, y }: Point): Point => {
    const [px, py] = toFrame(matrix, x, y);
    return { x: px, y: py };
  };
  return {
    isClosed,
    points: points.map((point) => ({
      ...put(point),
      before: point.before && put(point.before),
      after: point.after && put(point.after),
    })),
  };
}

/** The places of a layout are given without an outline: they cover their frames. */
const frameContour = ({ extX, extY }: Merged): Contour => ({
  isClosed: true,
  points: [plainPoint(0, 0), plainPoint(extX, 0), plainPoint(extX, extY), plainPoint(0, extY)],
});

/** What a drawing covers, on the page. Of several paths, some only draw lines into it. */
function outlineOn(drawing: Merged, paths: PathBoolean): Outline {
  const own = lettersOf(drawing)?.contours;
  if (own) return own.map((contour) => moved(contour, drawing.transform));
  const geometry = drawing.getGeometry();
  if (!geometry) return [moved(frameContour(drawing), drawing.transform)];
  const all = geometry.pathLst;
  const filled = all.filter(({ fill }) => fill !== 'none');
  const parts = (filled.length ? filled : all).map((path) =>
    contoursOf(path).map((contour) => moved(contour, drawing.transform)),
  );
  return paths.combine(parts, 'unite')[0] ?? [];
}

/** A drawing like another one with an outline of its own: it stands as that one did, with its look and its text. */
function createShapeByCompoundPath(outline: Outline, like: Merged, hasText: boolean): Merged {
  const inverse = global_MatrixTransformer.Invert(like.transform);
  const contours = outline.map((contour) => moved(contour, inverse));
  const box = boxOf(contours);
  // What it has from a placeholder is its own then.
  const made = (like.isPlaceholder() ? like.getCopyWithSourceFormatting() : like.copy()) as Merged;
  made.removePlaceholder();
  const letters = lettersOf(like);
  if (made instanceof CShape) {
    if (letters) {
      made.spPr!.setFill(letters.look.brush?.createDuplicate() ?? null);
      made.spPr!.setLn(letters.look.pen?.createDuplicate() ?? null);
    }
    if (letters || !hasText) {
      made.setTxBody(null);
      made.setTextBoxContent(null);
    }
  }
  // Pictures stay where they were; the outline shows another part of them.
  if (like.createCropObject()) {
    const { transform, extX, extY } = like.cropObject!;
    const edges = { min_x: box.x, min_y: box.y, max_x: box.x + box.width, max_y: box.y + box.height };
    const part = CalculateSrcRect(like.transform, edges, global_MatrixTransformer.Invert(transform), extX, extY);
    like.clearCropObject();
    made.checkSrcRect();
    made.setSrcRect(part);
  }
  const { group } = like;
  const center = toFrame(like.transform, box.x + box.width / 2, box.y + box.height / 2);
  const [x, y] = group ? toFrame(global_MatrixTransformer.Invert(group.transform), ...center) : center;
  made.setGroup(group);
  made.spPr!.setGeometry(geometryOf([pathOf(contours, box)]));
  writeFrame(made, {
    ...frameOf(like),
    x: x - box.width / 2,
    y: y - box.height / 2,
    extX: box.width,
    extY: box.height,
  });
  made.setBDeleted(false);
  return made;
}

/** Several shapes become one, or the parts into which they cut each other. */
export const mergeCommands = methodsOf<DrawingObjectsController>()({
  canMergeSelectedShapes(): boolean {
    const [first, ...others] = this.getSelectedArray();
    const isTogether = others.length > 0 && others.every(({ group }) => group === first!.group);
    return isTogether && [first!, ...others].every(isMerged) && this.drawingObjects.canEdit();
  },

  /** Whether some of the selected shapes say something that the merged one won't: it has the text of the first. */
  losesTextWhenMerged(): boolean {
    const [, ...others] = this.getSelectedArray().filter(isMerged);
    return others.some((drawing) => drawing.getDocContent()?.IsEmpty() === false && !lettersOf(drawing));
  },

  /**
   * Merges the selected shapes in the order of their selection, as one step to undo. The first one gives the look. False
   * for what cannot be merged, or where nothing is left.
   */
  async mergeSelectedShapes(operation: string): Promise<boolean> {
    return this.canMergeSelectedShapes() && this.mergeWith(await loadPathBoolean(), operation);
  },
  mergeWith(paths: PathBoolean, operation: string): boolean {
    const known = pathOperations.find((one) => one === operation);
    // Somebody may have gone on with something else meanwhile.
    const selected = this.getSelectedArray().filter(isMerged);
    const [first] = selected;
    if (!known || !first || !this.canMergeSelectedShapes()) return false;
    this.layOutSelected();
    const outlines = paths.combine(
      selected.map((drawing) => outlineOn(drawing, paths)),
      known,
    );
    if (!outlines.length) return false;
    return this.changeDrawings(historydescription_CommonDrawings_MergeShapes, () => {
      const merged = outlines.map((outline, index) => createShapeByCompoundPath(outline, first, index === 0));
      animateLike(merged.slice(0, 1), [first]);
      this.replaceShapes(selected, merged);
    });
  },

  /** Puts shapes in the place of others, on the page or in their group, and selects them. */
  replaceShapes(old: readonly CGraphicObjectBase[], added: readonly CGraphicObjectBase[]): void {
    const page = old[0]?.selectStartPage ?? 0;
    const group = old[0]?.group;
    this.resetSelection();
    resetShapes(this, old);
    if (group) {
      const above = group.spTree.findLastIndex((member) => old.includes(member));
      for (const [index, drawing] of added.entries()) group.addToSpTree(above + 1 + index, drawing);
      for (const { Id } of old) group.removeFromSpTree(Id);
      settleGroup(group.getMainGroup());
    } else this.drawingObjects.replaceDrawings(old, added);
    for (const drawing of added) this.selectMember(drawing, page);
  },
});
