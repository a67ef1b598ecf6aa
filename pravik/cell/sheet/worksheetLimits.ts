import { c_oKweError } from '../../common/base/codes/editorNotices.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { CellBase } from '../base/CellBase.ts';
import type { Range } from '../base/Range.ts';
import type { IndexedTable } from '../workbook/IndexedTable.ts';
import { arraysMade, type CellFormula } from './cells/formulaServices.ts';
import { bordersOf, inputsOf } from './inputTables.ts';
import { shiftGetBBox } from './ranges/RangeDataManager.ts';
import type { Worksheet } from './Worksheet.ts';

const { No, LockedCellPivot, PartOfArray, PartOfTable, TableHeader, SheetIsFull, UserProtectedRange } = c_oKweError.ID;
const { FormulaOfSeveral, PastInMergeAreaError } = c_oKweError.ID;

/** A formula whose results fill several cells, and these. */
export interface ArrayFormula {
  readonly formula: CellFormula;
  readonly ref: Range;
}

interface ListedFormulas {
  readonly made: number;
  count: number;
  readonly found: CellFormula[];
}
const listed = new WeakMap<IndexedTable<CellFormula>, ListedFormulas>();

/** The formulas of a workbook that fill cells, each of which a change asks for. Only new ones are looked through. */
function formulasOfCells(all: IndexedTable<CellFormula>): readonly CellFormula[] {
  let known = listed.get(all);
  if (known?.made !== arraysMade) {
    known = { made: arraysMade, count: 0, found: [] };
    listed.set(all, known);
  }
  while (known.count < all.count) {
    const formula = all.get(++known.count)!;
    if (formula.getArrayFormulaRef()) known.found.push(formula);
  }
  return known.found;
}

/** What moves as a whole with an array formula: a data table reads the values and formulas right beside it and above it. */
const wholeOf = ({ formula, ref }: ArrayFormula): Range =>
  inputsOf(formula.getFormula()) ? bordersOf(ref).reduce((whole, border) => whole.union(border), ref) : ref;

/** What can be changed as a whole only. The answers are members of `c_oKweError.ID`: why not, or `No`. */
export const worksheetLimits = methodsOf<Worksheet>()({
  /** Those that fill as many cells as they need find their place anew: they are left out but for `withSpills`. */
  getArrayFormulas(withSpills = false): ArrayFormula[] {
    const arrays: ArrayFormula[] = [];
    for (const formula of formulasOfCells(this.workbook.workbookFormulas)) {
      const ref = formula.getArrayFormulaRef();
      if (!ref || ref.isOneCell() || formula.ws !== this || (formula.getCm() !== null && !withSpills)) continue;
      // The workbook remembers formulas that were replaced.
      this._getCellNoEmpty(ref.r1, ref.c1, (cell) => {
        if (cell?.formulaParsed === formula) arrays.push({ formula, ref });
      });
    }
    return arrays;
  },

  /** Whether the contents of some cells can change, or with `isTaken` go away. */
  checkContents(ranges: readonly Range[], isTaken = false): number {
    if (ranges.some((range) => this.isIntersectionOtherUserProtectedRanges(range))) return UserProtectedRange;
    if (isTaken ? this.isPivotCutBy(ranges) : ranges.some((range) => this.inPivotTable(range))) return LockedCellPivot;
    const isTorn = this.getArrayFormulas().some(({ ref }) => {
      const common = ranges.flatMap((range) => range.intersectionSimple(ref) ?? []);
      return common.length > 0 && !common.some((part) => part.isEqual(ref));
    });
    return isTorn ? PartOfArray : No;
  },

  /** Whether no cells of a range belong together, as merged ones do and those of an array formula. */
  hasSingleCells(range: Range): boolean {
    return !this.mergeManager.getAny(range) && !this.getArrayFormulas().some(({ ref }) => ref.isIntersect(range));
  },
  /** Whether the rows or columns of a range can get another order. */
  checkOrder(range: Range): number {
    if (this.mergeManager.getAny(range)) return PastInMergeAreaError;
    if (this.hasTableEdge(range)) return PartOfTable;
    return this.hasSingleCells(range) ? this.checkContents([range]) : PartOfArray;
  },
  /** The same where the rows are sorted, or with `isByRow` the columns. */
  checkSort(range: Range, isByRow = false): number {
    return this.hasFormulaOfLines(range, isByRow) ? FormulaOfSeveral : this.checkOrder(range);
  },
  /** Whether one formula fills several rows (or columns) of a range: sorted, it would begin in another one of them. */
  hasFormulaOfLines(range: Range, isByRow: boolean): boolean {
    return this.getArrayFormulas(true).some(
      ({ ref }) => range.contains(ref.c1, ref.r1) && (isByRow ? ref.getWidth() : ref.getHeight()) > 1,
    );
  },
  /** Whether the header or the totals of a table are among some cells: they have their place. */
  hasTableEdge(range: Range): boolean {
    return this.TableParts.some((table) => {
      const common = table.Ref?.intersectionSimple(range);
      const rows = common && table.getRangeWithoutHeaderFooter();
      return !!rows && (common.r1 < rows.r1 || common.r2 > rows.r2);
    });
  },

  /** Whether a block of a sheet can come to a place of this one: tables and array formulas there go as a whole or not at all. */
  checkBlock(source: Worksheet, from: Range, to: Range, isCopy: boolean): number {
    if (this.isIntersectionOtherUserProtectedRanges(to)) return UserProtectedRange;
    const pivots = source.checkMovePivotTable(from, to, isCopy, this);
    if (pivots) return pivots;
    const isOwn = (range: Range): boolean => source === this && !isCopy && from.containsRange(range);
    const isCut = (range: Range): boolean => to.isIntersect(range) && !to.containsRange(range) && !isOwn(range);
    if (this.getArrayFormulas().some(({ ref }) => isCut(ref))) return PartOfArray;
    return this.isTableCutBy(source, from, to, isOwn) ? PartOfTable : No;
  },

  /** Whether a block brings a table or an array formula to a place that has a part of another table. */
  isTableCutBy(source: Worksheet, from: Range, to: Range, isOwn: (range: Range) => boolean = () => false): boolean {
    const areas = [...source.TableParts.map(({ Ref }) => Ref), ...source.getArrayFormulas().map(({ ref }) => ref)];
    const isBringing = areas.some((area) => area && from.containsRange(area));
    const isCut = (range: Range): boolean => to.isIntersect(range) && !to.containsRange(range) && !isOwn(range);
    return isBringing && this.TableParts.some(({ Ref }) => Ref && isCut(Ref));
  },

  /** Whether cells can be inserted at a range, or removed with it, so that others move. */
  checkShift(bbox: Range, isHorizontal: boolean, isInsert: boolean): number {
    const sign = isInsert ? 1 : -1;
    const offset = isHorizontal ? new CellBase(0, sign * bbox.getWidth()) : new CellBase(sign * bbox.getHeight(), 0);
    if (!this.checkShiftArrayFormulas(bbox, offset)) return PartOfArray;
    const moved = shiftGetBBox(bbox, isHorizontal);
    if (!this.checkShiftPivotTable(bbox, moved, isInsert)) return LockedCellPivot;
    for (const table of this.TableParts) {
      const { Ref } = table;
      if (!Ref || !moved.isIntersect(Ref)) continue;
      if (!bbox.isIntersectForShift(Ref, offset)) return PartOfTable;
      if (isHorizontal || isInsert || bbox.containsRange(Ref)) continue;
      const rows = table.getRangeWithoutHeaderFooter()!;
      const hasAllRows = bbox.r1 <= rows.r1 && rows.r2 <= bbox.r2;
      if (hasAllRows || (table.isHeaderRow() && bbox.containsRow(Ref.r1))) return TableHeader;
    }
    const range = this.getRange3(bbox.r1, bbox.c1, bbox.r2, bbox.c2);
    const hasRoom = isHorizontal ? range._canShiftLeftRight(!isInsert) : range._canShiftUpDown(!isInsert);
    return hasRoom ? No : SheetIsFull;
  },
  /** The same for what a person does: merged cells stay in one piece, too. */
  checkShiftByHand(bbox: Range, isHorizontal: boolean, isInsert: boolean): number {
    const reason = this.checkShift(bbox, isHorizontal, isInsert);
    if (reason !== No) return reason;
    const isTorn = ({ bbox: { r1, c1, r2, c2 } }: { readonly bbox: Range }): boolean =>
      isHorizontal ? r1 < bbox.r1 || r2 > bbox.r2 : c1 < bbox.c1 || c2 > bbox.c2;
    return this.mergeManager.get(shiftGetBBox(bbox, isHorizontal)).all.some(isTorn) ? PastInMergeAreaError : No;
  },

  /** Whether a shift leaves all array formulas in one piece. */
  checkShiftArrayFormulas(bbox: Range, offset: Readonly<{ row: number; col: number }>): boolean {
    const isHorizontal = offset.col !== 0;
    const isDeletion = offset.row < 0 || offset.col < 0;
    const moved = shiftGetBBox(bbox, isHorizontal);
    const isWithin = (place: number, first: number, last: number): boolean => place >= first && place <= last;
    return this.getArrayFormulas().every((array) => {
      const ref = wholeOf(array);
      if (!moved.isIntersect(ref) || (isDeletion && bbox.containsRange(array.ref))) return true;
      if (isDeletion && bbox.isIntersect(ref)) return false;
      return isHorizontal
        ? !isWithin(bbox.r1, ref.r1 + 1, ref.r2) &&
            !isWithin(bbox.r2, ref.r1, ref.r2 - 1) &&
            !isWithin(bbox.c1, ref.c1 + 1, ref.c2)
        : !isWithin(bbox.c1, ref.c1 + 1, ref.c2) &&
            !isWithin(bbox.c2, ref.c1, ref.c2 - 1) &&
            !isWithin(bbox.r1, ref.r1 + 1, ref.r2);
    });
  },
});
