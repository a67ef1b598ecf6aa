import { ESortBy } from '../../common/base/codes/binary/spreadsheetFilters.ts';
import { c_oKweSortOptions } from '../../common/base/codes/sorting.ts';
import { CellBase } from '../base/CellBase.ts';
import type { Range } from '../base/Range.ts';
import { CellXfs } from '../styles/CellXfs.ts';
import type { Color } from '../styles/colors.ts';
import { Fill } from '../styles/Fill.ts';
import { Font } from '../styles/Font.ts';
import { g_StyleCache } from '../styles/StyleCache.ts';

/** What is sorted by: a column or, where the sort ran from left to right, a row. */
export class SortCondition {
  Ref: Range | null = null;
  ConditionSortBy: number | null = null;
  ConditionDescending: boolean | null = null;
  dxf: CellXfs | null = null;
  /** The place of the format with the color among those of the workbook. */
  dxfId: number | null = null;

  clone(): SortCondition {
    return Object.assign(new SortCondition(), this, {
      Ref: this.Ref?.clone() ?? null,
      dxf: this.dxf?.clone() ?? null,
    });
  }

  /** Follows columns that were inserted or removed. True where the condition went with them. */
  changeColumns(activeRange: Range, isDelete = false): boolean {
    const { Ref } = this;
    if (!Ref) return false;
    const width = activeRange.getWidth();
    if (isDelete && activeRange.containsCol(Ref.c1)) return true;
    if (isDelete ? activeRange.c1 < Ref.c1 : activeRange.c1 <= Ref.c1)
      this.setOffset(new CellBase(0, isDelete ? -width : width));
    return false;
  }

  setOffset(offset: CellBase): void {
    const Ref = this.Ref?.clone() ?? null;
    Ref?.setOffset(offset);
    this.Ref = Ref;
  }

  getSortType(): c_oKweSortOptions | null {
    if (this.ConditionDescending !== null)
      return this.ConditionDescending ? c_oKweSortOptions.Descending : c_oKweSortOptions.Ascending;
    if (this.ConditionSortBy === ESortBy.sortbyCellColor) return c_oKweSortOptions.ByColorFill;
    return this.ConditionSortBy === ESortBy.sortbyFontColor ? c_oKweSortOptions.ByColorFont : null;
  }

  applySort(type: c_oKweSortOptions, ref: Range, color: Color | null = null): void {
    this.Ref = ref;
    if (type === c_oKweSortOptions.Ascending || type === c_oKweSortOptions.Descending) {
      this.ConditionDescending = type === c_oKweSortOptions.Descending;
      return;
    }
    const dxf = new CellXfs();
    if (type === c_oKweSortOptions.ByColorFill) {
      dxf.fill = new Fill();
      dxf.fill.fromColor(color);
      this.ConditionSortBy = ESortBy.sortbyCellColor;
    } else {
      dxf.font = new Font();
      dxf.font.setColor(color);
      this.ConditionSortBy = ESortBy.sortbyFontColor;
    }
    this.dxf = g_StyleCache.addXf(dxf);
  }
}

/** How a table or filter was sorted last. */
export class SortState {
  Ref: Range | null = null;
  CaseSensitive: boolean | null = null;
  /** The sort ran from left to right. */
  ColumnSort: boolean | null = null;
  SortMethod: number | null = null;
  SortConditions: SortCondition[] | null = null;

  clone(): SortState {
    return Object.assign(new SortState(), this, {
      Ref: this.Ref?.clone() ?? null,
      SortConditions: this.SortConditions?.map((condition) => condition.clone()) ?? null,
    });
  }

  /** Follows columns that were inserted or removed. True where no condition is left. */
  changeColumns(activeRange: Range, isDelete = false): boolean {
    const left = (this.SortConditions ?? []).filter((condition) => !condition.changeColumns(activeRange, isDelete));
    if (this.SortConditions) this.SortConditions = left;
    return left.length === 0;
  }

  /** The same for other cells; null where none of these is left. */
  movedBy(move: (range: Range) => boolean): SortState | null {
    const moved = this.clone();
    if (moved.Ref && !move(moved.Ref)) return null;
    moved.SortConditions = moved.SortConditions?.filter(({ Ref }) => !Ref || move(Ref)) ?? null;
    return moved.SortConditions?.length === 0 ? null : moved;
  }

  changeRef(col: number | null, row: number | null, bIsFirst = false): void {
    this.Ref = this.Ref?.withMovedCorner(col, row, bIsFirst) ?? null;
  }
}
