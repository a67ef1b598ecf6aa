import { Range } from '../base/Range.ts';
import { g_oRangeCache } from '../base/rangeCache.ts';
import { ColorFilter, CustomFilters, Filters, Top10 } from './columnFilters.ts';
import { DynamicFilter } from './DynamicFilter.ts';
import type { SortState } from './SortState.ts';

export type ColumnFilter = Filters | CustomFilters | Top10 | ColorFilter | DynamicFilter;

/** What a column of a filter shows. The records of a kind are never changed but replaced. */
export class FilterColumn {
  /** The column's place in the filtered range. */
  ColId: number | null = null;
  /** Unset means shown. */
  ShowButton: boolean | null = null;
  Filters: Filters | null = null;
  CustomFiltersObj: CustomFilters | null = null;
  Top10: Top10 | null = null;
  ColorFilter: ColorFilter | null = null;
  DynamicFilter: DynamicFilter | null = null;

  get filter(): ColumnFilter | null {
    return this.Filters ?? this.CustomFiltersObj ?? this.Top10 ?? this.ColorFilter ?? this.DynamicFilter;
  }
  set filter(filter: ColumnFilter | null) {
    this.Filters = filter instanceof Filters ? filter : null;
    this.CustomFiltersObj = filter instanceof CustomFilters ? filter : null;
    this.Top10 = filter instanceof Top10 ? filter : null;
    this.ColorFilter = filter instanceof ColorFilter ? filter : null;
    this.DynamicFilter = filter instanceof DynamicFilter ? filter : null;
  }

  clone(): FilterColumn {
    return Object.assign(new FilterColumn(), this);
  }
}

/** Hides the rows of a range that its columns' filters leave out. */
export class AutoFilter {
  Ref: Range | null = null;
  FilterColumns: FilterColumn[] | null = null;
  SortState: SortState | null = null;
  /** What named views call it. */
  uid: string | null = null;

  clone(): AutoFilter {
    return Object.assign(new AutoFilter(), this, {
      Ref: this.Ref?.clone() ?? null,
      FilterColumns: this.FilterColumns?.map((column) => column.clone()) ?? null,
      SortState: this.SortState?.clone() ?? null,
    });
  }

  /** The same for other cells; null where none of these is left. Columns keep their filters. */
  movedBy(move: (range: Range) => boolean): AutoFilter | null {
    const moved = this.clone();
    const { Ref } = this;
    if (!Ref || !moved.Ref || !move(moved.Ref)) return null;
    const first = moved.Ref.c1;
    moved.FilterColumns =
      moved.FilterColumns?.filter((column) => {
        const col = Ref.c1 + (column.ColId ?? 0);
        const place = new Range(col, Ref.r1, col, Ref.r2);
        const isLeft = move(place);
        column.ColId = place.c1 - first;
        return isLeft;
      }) ?? null;
    moved.SortState = moved.SortState?.movedBy(move) ?? null;
    return moved;
  }

  setStringRef(text: string): void {
    this.Ref = g_oRangeCache.getKweRange(text);
  }

  changeRef(col: number | null, row: number | null, bIsFirst = false): void {
    this.Ref = this.Ref?.withMovedCorner(col, row, bIsFirst) ?? null;
  }

  /** Whether the column at this place has a button to open its filter. */
  isShowButton(colId: number): boolean {
    return this.FilterColumns?.find(({ ColId }) => ColId === colId)?.ShowButton !== false;
  }

  showButton(isShown: boolean): void {
    if (isShown) {
      for (const column of this.FilterColumns ?? []) column.ShowButton = true;
      return;
    }
    this.FilterColumns ??= [];
    const width = this.Ref?.getWidth() ?? 0;
    for (let colId = 0; colId < width; colId++) {
      let column = this.FilterColumns.find(({ ColId }) => ColId === colId);
      if (!column) {
        column = new FilterColumn();
        column.ColId = colId;
        this.FilterColumns.push(column);
      }
      column.ShowButton = false;
    }
  }
}
