/*
 * Writes the default text sizes of one list style into the shapes of a tree, level by level, where
 * the other style would give a different size. Groups are walked by recursion, and levels that
 * already have their own size stay untouched.
 */
import { TextListStyle } from '../../common/format/text/TextListStyle.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { CGroupShape } from '../../common/shapes/objects/CGroupShape.ts';
import { CShape } from '../../common/shapes/objects/CShape.ts';
import { CParaPr } from '../../word/properties/paragraph/CParaPr.ts';
import { CTextPr } from '../../word/properties/text/CTextPr.ts';

const sizeAt = (style: TextListStyle | null, level: number): number | undefined =>
  style?.levels[level]?.DefaultRunPr?.FontSize;

/** Text that had the usual size of its presentation keeps it in one where another size is usual. */
export function keepUsualSizes(
  drawings: readonly CGraphicObjectBase[],
  from: TextListStyle,
  to: TextListStyle | null,
): void {
  for (const drawing of drawings) {
    if (drawing instanceof CGroupShape) keepUsualSizes(drawing.spTree, from, to);
    if (!(drawing instanceof CShape) || !drawing.txBody || drawing.isPlaceholder()) continue;
    // Sizes are filled into a copy, which setLstStyle puts in place only if a level has changed.
    const own = drawing.txBody.lstStyle?.createDuplicate() ?? new TextListStyle();
    let isChanged = false;
    for (const level of from.levels.keys()) {
      const size = sizeAt(from, level);
      // With 18 points in `from` and 12 in `to`, a level without its own size gets 18.
      if (size === undefined || size === sizeAt(to, level) || sizeAt(own, level) !== undefined) continue;
      own.levels[level] ??= new CParaPr();
      own.levels[level].DefaultRunPr ??= new CTextPr();
      own.levels[level].DefaultRunPr.FontSize = size;
      isChanged = true;
    }
    if (isChanged) drawing.txBody.setLstStyle(own);
  }
}
