/*
 * Turns ids of drawings, paragraphs and tables into boxes on pages, and joins boxes that stand
 * close together into common frames. Ids that lead to nothing in use give no box, so callers may
 * pass outdated ones.
 */
import { g_oTableId } from '../../common/base/globals.ts';
import type { CShape } from '../../common/shapes/objects/CShape.ts';
import { getAbsoluteRectBoundsObject } from '../../common/shapes/objects/rectBounds.ts';
import type { PageBox } from '../../common/view/carets/ForeignCarets.ts';
import type { CDocumentContentElementBase } from '../document/CDocumentContentElementBase.ts';

/** Millimetres between paragraphs that one frame goes around. */
const nearEnough = 6;

/** Where a drawing stands; null for one that has gone. */
export function boxOf(id: string | undefined): PageBox | null {
  const drawing = id === undefined ? null : g_oTableId.Get_ById<Partial<CShape>>(id);
  if (!drawing?.transform || drawing.bDeleted || drawing.IsUseInDocument?.() === false) return null;
  const { minX: x, minY: y, maxX, maxY } = getAbsoluteRectBoundsObject(drawing as CShape);
  return { page: drawing.GetAbsolutePage?.(0) ?? drawing.pageIndex ?? 0, x, y, w: maxX - x, h: maxY - y };
}

/** The parts of pages that a drawing, a paragraph or a table takes up. */
function boxesOf(id: string): PageBox[] {
  const drawing = boxOf(id);
  if (drawing) return [drawing];
  const block = g_oTableId.Get_ById<Partial<CDocumentContentElementBase>>(id) as CDocumentContentElementBase | null;
  // Only the presence of the method is tested, not its answer: it tells document blocks from other
  // objects in the table.
  if (!block?.IsBlockLevelSdt || !block.IsUseInDocument()) return [];
  const matrix = block.Parent?.Get_ParentTextTransform?.() ?? null;
  return Array.from({ length: block.GetPagesCount() }, (_, part) => {
    const { Left, Top, Right, Bottom } = block.Get_PageBounds(part);
    // All four corners are transformed, since under a rotation any of them may be the outermost;
    // the box is drawn around the results.
    const corners = [Left, Right].flatMap((x) =>
      [Top, Bottom].map((y) => (matrix ? [matrix.TransformPointX(x, y), matrix.TransformPointY(x, y)] : [x, y])),
    ) as [number, number][];
    const [x, y] = [Math.min(...corners.map(([left]) => left)), Math.min(...corners.map(([, top]) => top))];
    const [right, bottom] = [Math.max(...corners.map(([left]) => left)), Math.max(...corners.map(([, top]) => top))];
    return { page: block.GetAbsolutePage(part), x, y, w: right - x, h: bottom - y };
  }).filter(({ h }) => h > 0);
}

/** Frames around what somebody holds, one for all that stands together. */
export function framesOf(ids: Iterable<string>): PageBox[] {
  const boxes = Array.from(ids, boxesOf).flat();
  // From top to bottom within a page, so that each box need only be compared with the lower edge
  // of the frames before it.
  boxes.sort((a, b) => a.page - b.page || a.y - b.y);
  const frames: PageBox[] = [];
  for (const box of boxes) {
    // A frame from y 10 with height 20 ends at 30: a box at 35 joins it, one at 37 does not. They
    // must also overlap sideways, so neighbouring columns stay apart.
    const at = frames.findLastIndex(
      ({ page, x, y, w, h }) => page === box.page && box.y <= y + h + nearEnough && box.x < x + w && x < box.x + box.w,
    );
    const known = frames[at];
    if (!known) {
      frames.push(box);
      continue;
    }
    // The frame grows to hold both: with that box at 35 and 10 high, it reaches from 10 to 45, and
    // the next box is measured from there.
    const [x, y] = [Math.min(known.x, box.x), Math.min(known.y, box.y)];
    const right = Math.max(known.x + known.w, box.x + box.w);
    const bottom = Math.max(known.y + known.h, box.y + box.h);
    frames[at] = { page: box.page, x, y, w: right - x, h: bottom - y };
  }
  return frames;
}
