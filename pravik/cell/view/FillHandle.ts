import type { Range } from '../base/Range.ts';
import { accent, type GridMark } from './GridMark.ts';
import type { WorkbookView } from './WorkbookView.ts';

const size = 7;
const reach = 5;

/** How far the selection is filled, in the sense of `canPromote`. */
export interface FillStep {
  readonly isVertical: boolean;
  readonly index: number;
}

/** Where a drag to a cell leads: beyond the edge that is furthest away, or back into the selection. */
export function stepTo({ c1, r1, c2, r2 }: Range, { c1: col, r1: row }: Pick<Range, 'c1' | 'r1'>): FillStep {
  const [below, above, behind, before] = [row - r2, r1 - row, col - c2, c1 - col];
  const furthest = Math.max(below, above, behind, before);
  if (furthest > 0) {
    const isVertical = Math.max(below, above) === furthest;
    return { isVertical, index: isVertical ? row - r1 : col - c1 };
  }
  const isVertical = r2 - row >= c2 - col;
  const kept = isVertical ? row - r1 + 1 : col - c1 + 1;
  return { isVertical, index: kept === (isVertical ? r2 - r1 + 1 : c2 - c1 + 1) ? 0 : kept };
}

/** The square at the corner of the selection, by which its cells go on. */
export class FillHandle implements GridMark {
  constructor(private readonly view: WorkbookView) {}

  private get corner(): { x: number; y: number } | null {
    const { view } = this;
    if (!view.canEdit || view.isTouch || view.objectRender.isActive) return null;
    if (!view.sheet?.selectionRange.isSingleRange()) return null;
    const corner = view.cornerOfSelection(true);
    return corner && view.isOverCells(corner.x, corner.y) ? corner : null;
  }

  paint(context: CanvasRenderingContext2D): void {
    const { corner } = this;
    if (!corner) return;
    context.fillStyle = '#ffffff';
    context.fillRect(corner.x - size / 2 - 1.5, corner.y - size / 2 - 1.5, size + 2, size + 2);
    context.fillStyle = accent;
    context.fillRect(corner.x - size / 2 - 0.5, corner.y - size / 2 - 0.5, size, size);
  }

  isAt(x: number, y: number): boolean {
    const { corner } = this;
    return corner !== null && Math.abs(x - corner.x) <= reach && Math.abs(y - corner.y) <= reach;
  }
}
