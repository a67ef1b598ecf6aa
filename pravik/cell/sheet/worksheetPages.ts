import { methodsOf } from '../../common/base/methods.ts';
import { keptOf } from '../../common/base/records/keptItems.ts';
import { gc_nMaxCol0, gc_nMaxRow0 } from '../base/limits.ts';
import type { Range } from '../base/Range.ts';
import { changeBelongings } from '../belongings/followers.ts';
import { breaksOf, type CRowColBreaks, withBreaks } from '../pages/CRowColBreaks.ts';
import { printNameOf, printRanges } from '../pages/printNames.ts';
import type { Worksheet } from './Worksheet.ts';

/** Where the pages of a sheet end, and which of its cells are printed. */
export const worksheetPages = methodsOf<Worksheet>()({
  /** The columns (or rows) across which a break counts: those of a part of the print area, or all. */
  spanOfBreak(range: Range | null, isByColumn: boolean): { min: number | null; max: number } {
    if (range && printNameOf(this, 'Print_Area'))
      return isByColumn ? { min: range.r1, max: range.r2 } : { min: range.c1, max: range.c2 };
    return { min: null, max: isByColumn ? gc_nMaxRow0 : gc_nMaxCol0 };
  },

  changeBreaks(isByColumn: boolean, change: (breaks: CRowColBreaks) => boolean): boolean {
    const breaks = breaksOf(this, isByColumn);
    if (!change(breaks)) return false;
    changeBelongings(this, () => {
      this.kept = withBreaks(keptOf(this), isByColumn, breaks);
    });
    return true;
  },

  /** Puts a break at `to`, moves one there or, without `to`, takes it away. */
  changeRowColBreaks(from: number, to: number | null, range: Range | null, isByColumn: boolean): void {
    const { min, max } = this.spanOfBreak(range, isByColumn);
    this.changeBreaks(isByColumn, (breaks) => {
      if (!breaks.isBreak(from, min, max)) return Boolean(to) && breaks.addBreak(to!, min, max, true, null);
      return to ? breaks.changeBreak(from, to, min, max, true) : breaks.removeBreak(from, min, max);
    });
  },

  isBreak(index: number, range: Range | null, isByColumn: boolean): boolean {
    const { min, max } = this.spanOfBreak(range, isByColumn);
    return breaksOf(this, isByColumn).isBreak(index, min, max);
  },

  resetAllPageBreaks(): void {
    for (const isByColumn of [false, true])
      this.changeBreaks(isByColumn, (breaks) => breaks.breaks.splice(0).length > 0);
  },

  /** The part of the print area that has a cell. */
  getPrintAreaRangeByRowCol(row: number, col: number): Range | null {
    return printRanges(this, 'Print_Area').find((range) => range.contains(col, row)) ?? null;
  },
});
