import { linerule_AtLeast } from '../../base/codes/textFormatting.ts';

interface SlideTableRow {
  /** The height as it is laid out. */
  readonly Height: number;
  readonly Pr: { readonly Height?: { readonly HRule?: number; readonly Value?: number } | null };
  Set_Height(height: number, rule: number): void;
}

/** The frame of a table on a slide. */
export interface TableFrame {
  recalculate(): void;
  readonly graphicObject: {
    readonly Content: readonly SlideTableRow[];
    private_SetTableLayoutFixedAndUpdateCellsWidth(column: number): void;
  };
}

/** What a presentation does with the tables of its slides. */
export const slideTables = {
  /** The rows keep the heights that they have now; those with a height of their own keep that, unless it is ignored. */
  Check_GraphicFrameRowHeight(frame: TableFrame, ignoresHeights = false): void {
    frame.recalculate();
    const table = frame.graphicObject;
    table.private_SetTableLayoutFixedAndUpdateCellsWidth(-1);
    for (const row of table.Content) {
      const { HRule, Value } = row.Pr.Height ?? {};
      const hasOwn = HRule === linerule_AtLeast && typeof Value === 'number' && Value > 0;
      if (ignoresHeights || !hasOwn) row.Set_Height(row.Height, linerule_AtLeast);
    }
  },
};
