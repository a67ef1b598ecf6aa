import { methodsOf } from '../../common/base/methods.ts';
import { AutoFilter } from '../tables/AutoFilter.ts';
import {
  applyFilter,
  type FilterValue,
  filterColumn,
  filtersOf,
  type PlacedFilter,
  setFilter,
  valuesOfColumn,
} from '../tables/filterRows.ts';
import { c_oKweSortOptions } from '../tables/SortState.ts';
import { regionAround } from '../view/dataEdges.ts';
import type { kwe_spreadsheet_api } from './kwe_spreadsheet_api.ts';

/** Filters, which show some rows of a table. Their columns are named by the cells with the buttons. */
export const filtersApi = methodsOf<kwe_spreadsheet_api>()({
  filterAt(row: number, col: number): PlacedFilter | null {
    const { sheet } = this.view;
    return (sheet && filtersOf(sheet).find(({ header }) => header.contains(col, row))) ?? null;
  },

  /** Whether the sheet has a filter, or the table with the active cell. */
  kwe_hasFilter(): boolean {
    const { sheet } = this.view;
    if (!sheet) return false;
    const { row, col } = sheet.selectionRange.activeCell;
    const table = sheet.TableParts.find(({ Ref }) => Ref?.contains(col, row));
    return (table ?? sheet).AutoFilter !== null;
  },

  /** Puts buttons over the cells around the active one, or takes them away and shows all rows. */
  kwe_toggleFilter(): void {
    this.changeSheet((sheet, selected) => {
      const { row, col } = sheet.selectionRange.activeCell;
      const table = sheet.TableParts.find(({ Ref }) => Ref?.contains(col, row)) ?? null;
      const known = filtersOf(sheet).find((placed) => placed.table === table);
      if (known) {
        setFilter(sheet, table, null);
        applyFilter(sheet, { ...known, filter: new AutoFilter() });
        return;
      }
      const filter = new AutoFilter();
      filter.Ref = table?.Ref?.clone() ?? (selected.isOneCell() ? regionAround(sheet, row, col) : selected);
      if (table) filter.Ref.r2 = table.getRangeWithoutHeaderFooter()!.r2;
      filter.Ref.r2 = Math.min(filter.Ref.r2, Math.max(sheet.nRowsCount - 1, filter.Ref.r1));
      setFilter(sheet, table, filter);
    });
  },

  kwe_getFilterValues(row: number, col: number): FilterValue[] {
    const placed = this.filterAt(row, col);
    return placed ? valuesOfColumn(this.view.sheet!, placed, col - placed.header.c1) : [];
  },

  /** Shows the rows with these values alone; null shows all. */
  kwe_filterColumn(row: number, col: number, texts: readonly string[] | null): void {
    const placed = this.filterAt(row, col);
    if (placed)
      this.changeSheet((sheet) => filterColumn(sheet, placed, col - placed.header.c1, texts && new Set(texts)));
  },

  kwe_sortFiltered(row: number, col: number, isDescending: boolean): void {
    const placed = this.filterAt(row, col);
    if (!placed) return;
    this.changeSheet((sheet) => {
      const { r1, c1, r2, c2 } = placed.rows;
      const order = isDescending ? c_oKweSortOptions.Descending : c_oKweSortOptions.Ascending;
      sheet._doSort(sheet.getRange3(r1, c1, r2, c2), order, col);
      if (placed.filter.FilterColumns?.length) applyFilter(sheet, placed);
    });
  },
});
