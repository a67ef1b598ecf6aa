import { linerule_AtLeast } from '../../common/base/codes/textFormatting.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { CGraphicFrame } from '../../common/shapes/objects/CGraphicFrame.ts';
import type { CPresentation } from './CPresentation.ts';

export const slideTables = methodsOf<CPresentation>()({
  /** The rows of a table keep the heights that they have now; those with a height of their own keep that, unless it is ignored. */
  Check_GraphicFrameRowHeight(frame: CGraphicFrame, ignoresHeights = false): void {
    frame.recalculate();
    for (const row of frame.graphicObject?.Content ?? []) {
      const { HRule, Value } = row.Pr.Height ?? {};
      const hasOwn = HRule === linerule_AtLeast && Value !== undefined && Value > 0;
      if (ignoresHeights || !hasOwn) row.Set_Height(row.Height, linerule_AtLeast);
    }
  },
});
