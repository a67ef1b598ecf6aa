import { c_oKweError } from '../../common/base/codes/editorNotices.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { Range } from '../base/Range.ts';
import type { PivotRecord } from '../binary/pivotItems.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { setPivots } from './changePivots.ts';
import { pivotsOf } from './pivotsOf.ts';

const { No, PivotOverlap, PastInMergeAreaError, LockedCellPivot } = c_oKweError.ID;

const isCut = (ranges: readonly Range[], range: Range): boolean =>
  ranges.some((one) => range.isIntersect(one)) && !ranges.every((one) => range.containsRange(one));

/** Where pivot tables can stand on a sheet, and what their reports allow. The answers are members of `c_oKweError.ID`. */
export const worksheetPivots = methodsOf<Worksheet>()({
  /** Takes a pivot table away with its cells. What nothing else needs goes at the end of the step. */
  _deletePivotTable(pivot: PivotRecord): void {
    this.keepOpen(pivot.ranges, () => {
      for (const { r1, c1, r2, c2 } of pivot.ranges) this.getRange3(r1, c1, r2, c2).cleanAll();
    });
    setPivots(
      this,
      pivotsOf(this).filter((one) => one !== pivot),
    );
  },

  inPivotTable(range: Range, except: PivotRecord | null = null): boolean {
    return pivotsOf(this).some((pivot) => pivot !== except && pivot.ranges.some((one) => one.isIntersect(range)));
  },

  _isPivotsIntersectRangeButNotInIt(range: Range): boolean {
    return pivotsOf(this).some(({ ranges }) => isCut(ranges, range));
  },

  /** Whether some cells are a part of a report, but not the whole. */
  isPivotCutBy(cells: readonly Range[]): boolean {
    return pivotsOf(this).some(({ ranges }) => {
      const left = ranges.flatMap((one) =>
        cells.reduce((rest, cell) => rest.flatMap((part) => cell.difference(part)), [one]),
      );
      const isTouched = ranges.some((one) => cells.some((cell) => cell.isIntersect(one)));
      return isTouched && left.length > 0;
    });
  },

  /** Whether a shift leaves all reports in one piece. `moved` are all cells that go elsewhere, with those that come or go. */
  checkShiftPivotTable(bbox: Range, moved: Range, isInsert: boolean): boolean {
    return pivotsOf(this).every(({ ranges }) => {
      if (!ranges.some((one) => moved.isIntersect(one))) return true;
      if (!ranges.every((one) => moved.containsRange(one))) return false;
      return isInsert || !ranges.some((one) => bbox.isIntersect(one)) || ranges.every((one) => bbox.containsRange(one));
    });
  },

  /** Why a report can't fill some cells. */
  checkPivotReportLocationForError(ranges: readonly Range[], except: PivotRecord | null = null): number {
    for (const range of ranges) {
      if (this.TableParts.some(({ Ref }) => Ref?.isIntersect(range))) return PivotOverlap;
      if (this.inPivotTable(range, except)) return PivotOverlap;
      if (this.mergeManager.get(range).outer.length > 0) return PastInMergeAreaError;
    }
    return No;
  },

  /** Whether people have to agree first: a report would cover cells that aren't its own. Nothing changes. */
  checkPivotReportLocationForConfirm(
    ranges: readonly Range[],
    { oldRanges = [] }: { readonly oldRanges?: readonly Range[] } = {},
  ): number {
    for (const range of ranges) {
      const { inner } = this.mergeManager.get(range);
      if (inner.some(({ bbox }) => !oldRanges.some((own) => own.containsRange(bbox)))) return PivotOverlap;
      for (const { r1, c1, r2, c2 } of oldRanges.reduce(
        (rest, own) => rest.flatMap((part) => own.difference(part)),
        [range],
      ))
        if (this.getRange3(r1, c1, r2, c2).hasContent()) return PivotOverlap;
    }
    return No;
  },

  /** Whether a block can come to another place, as far as pivot tables are concerned: they go as a whole. */
  checkMovePivotTable(from: Range, to: Range, isCopy: boolean, sheet?: Worksheet): number {
    const target = sheet ?? this;
    /** What moves along stands in nobody's way. */
    const isInWay = (ranges: readonly Range[]): boolean =>
      isCut(ranges, to) && (isCopy || target !== this || !ranges.every((one) => from.containsRange(one)));
    if (this.inPivotTable(from) && target.TableParts.some(({ Ref }) => Ref && isInWay([Ref]))) return PivotOverlap;
    if (this._isPivotsIntersectRangeButNotInIt(from)) return LockedCellPivot;
    return pivotsOf(target).some(({ ranges }) => isInWay(ranges)) ? LockedCellPivot : No;
  },
});
