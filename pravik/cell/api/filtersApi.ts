import type { c_oKweSortOptions } from '../../common/base/codes/sorting.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { g_oDefaultCultureInfo } from '../../common/numbers/culture.ts';
import { SpeechWorker } from '../../common/view/speech/CWorkerSpeech.ts';
import { SpeechWorkerCommands, say } from '../../common/view/speech/descriptions.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { CellXfs } from '../styles/CellXfs.ts';
import type { Color } from '../styles/colors.ts';
import { Fill } from '../styles/Fill.ts';
import { g_StyleCache } from '../styles/StyleCache.ts';
import { AutoFilter, type ColumnFilter } from '../tables/AutoFilter.ts';
import { ColorFilter } from '../tables/columnFilters.ts';
import { type FilterRequest, filterOfRequest, requestOfFilter } from '../tables/filterRequest.ts';
import {
  applyFilter,
  type ColumnContent,
  contentOfColumn,
  type FilterValue,
  filterAgain,
  filterColumn,
  filterOfValues,
  filtersOf,
  isFiltering,
  isInUse,
  lastRowOf,
  type PlacedFilter,
  setFilter,
  showAllRows,
  withNewRows,
} from '../tables/filterRows.ts';
import { recordSort } from '../tables/recordSort.ts';
import { headingRows } from '../view/listHeadings.ts';
import { listAround } from '../view/listTotals.ts';
import type { kwe_spreadsheet_api } from './kwe_spreadsheet_api.ts';
import { sortGroups, usedOf, withColumnsBeside } from './sheetsApi.ts';

const focusMs = 200;

/** Filters, which show some rows of a table. Their columns are named by the cells with the buttons. */
export const filtersApi = methodsOf<kwe_spreadsheet_api>()({
  filterAt(row: number, col: number): PlacedFilter | null {
    const { sheet } = this.view;
    return (sheet && filtersOf(sheet).find(({ header }) => header.contains(col, row))) ?? null;
  },

  /** The same, as it is when somebody uses it: what is still on its way into cells is in them. */
  filterToUse(row: number, col: number): PlacedFilter | null {
    this.waitingChanges.run();
    const placed = this.filterAt(row, col);
    return placed && withNewRows(this.view.sheet!, placed);
  },

  /** The names of months as dates have them. */
  kwe_getMonthNames(): readonly string[] {
    return g_oDefaultCultureInfo.MonthNames;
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
      // Whether there are buttons is the same for everybody.
      sheet.setActiveNamedSheetView(null);
      const { row, col } = sheet.selectionRange.activeCell;
      const table = sheet.TableParts.find(({ Ref }) => Ref?.contains(col, row)) ?? null;
      const known = filtersOf(sheet).find((placed) => placed.table === table);
      if (known) {
        setFilter(sheet, table, null);
        applyFilter(sheet, { ...known, filter: new AutoFilter() });
        return;
      }
      const filter = new AutoFilter();
      filter.Ref =
        table?.Ref?.clone() ?? (this.view.hasSeveralCells ? usedOf(sheet, selected) : listAround(sheet, row, col));
      if (table) filter.Ref.r2 = table.getRangeWithoutHeaderFooter()!.r2;
      filter.Ref.r2 = Math.min(filter.Ref.r2, Math.max(sheet.nRowsCount - 1, filter.Ref.r1));
      setFilter(sheet, table, filter);
    });
  },

  /** Whether a column leaves out rows. */
  kwe_isFiltered(row: number, col: number): boolean {
    const placed = this.filterAt(row, col);
    return placed !== null && isFiltering(placed.filter, col - placed.header.c1);
  },
  /** What there is in a column to filter by. */
  kwe_getFilterOptions(row: number, col: number): ColumnContent {
    const placed = this.filterToUse(row, col);
    if (!placed) return { values: [], kind: 'text', fills: [], fonts: [] };
    return contentOfColumn(this.view.sheet!, placed, col - placed.header.c1);
  },
  /** The condition that a column has. */
  kwe_getFilterCondition(row: number, col: number, kind: ColumnContent['kind']): FilterRequest {
    const placed = this.filterAt(row, col);
    const column = placed?.filter.FilterColumns?.find(({ ColId }) => ColId === col - placed.header.c1);
    return requestOfFilter(column?.filter ?? null, kind);
  },
  /** Shows the rows that a filter of the column lets through; null shows all. */
  applyColumnFilter(row: number, col: number, filter: ColumnFilter | null): void {
    const placed = this.filterToUse(row, col);
    if (!placed) return;
    this.changeSheet((sheet) => filterColumn(sheet, placed, col - placed.header.c1, filter));
    this.tellRowsLeft(({ table }) => table?.DisplayName === placed.table?.DisplayName);
  },
  /** Who can't see hears how many rows filters have left. */
  tellRowsLeft(isMeant: (placed: PlacedFilter) => boolean = () => true, ws?: Worksheet): void {
    const sheet = ws ?? this.view.sheet;
    if (!sheet || !SpeechWorker.isEnabled) return;
    const rows = filtersOf(sheet)
      .filter(isMeant)
      .flatMap((placed) => {
        const { r1 } = placed.rows;
        return Array.from({ length: Math.max(0, lastRowOf(sheet, placed) - r1 + 1) }, (_, place) => r1 + place);
      });
    if (!rows.length) return;
    const left = rows.filter((row) => !sheet.getRowHidden(row)).length;
    const text = say('%1 of %2 rows are shown', String(left), String(rows.length));
    // The dialog gives the focus back first, and the cell with that is told.
    setTimeout(() => SpeechWorker.speech(SpeechWorkerCommands.Text, { text }), focusMs);
  },
  /** Shows the rows with some values, of all that there are. */
  kwe_filterByValues(row: number, col: number, all: readonly FilterValue[], shown: readonly FilterValue[]): void {
    this.applyColumnFilter(row, col, filterOfValues(all, shown));
  },
  /** Shows the rows whose cells meet a condition. */
  kwe_filterByCondition(row: number, col: number, request: FilterRequest, kind: ColumnContent['kind']): void {
    this.applyColumnFilter(row, col, filterOfRequest(request, kind));
  },
  /** Shows the rows whose cell has a color, as a fill or as that of the text. */
  kwe_filterByColor(row: number, col: number, color: Color | null, isFill: boolean): void {
    const dxf = new CellXfs();
    dxf.fill = new Fill();
    dxf.fill.fromColor(color);
    const filter = new ColorFilter();
    filter.DxfId = this.workbook?.placeOfDxf(g_StyleCache.addXf(dxf)) ?? null;
    if (!isFill) filter.CellColor = false;
    this.applyColumnFilter(row, col, filter);
  },
  /** Filters the rows as they are now. */
  kwe_reapplyFilters(): void {
    this.changeSheet((sheet) => {
      for (const placed of filtersOf(sheet)) filterAgain(sheet, withNewRows(sheet, placed));
    });
    this.tellRowsLeft();
  },
  /** Shows all rows; the buttons stay. */
  kwe_clearFilters(): void {
    this.changeSheet((sheet) => {
      for (const placed of filtersOf(sheet)) showAllRows(sheet, placed);
    });
    this.tellRowsLeft();
  },

  /** Sorts the rows by a column: its values, or a color that comes first. */
  kwe_sortFiltered(row: number, col: number, type: c_oKweSortOptions, color: Color | null = null): void {
    const placed = this.filterToUse(row, col);
    const { sheet: shown } = this.view;
    if (!placed || !shown) return;
    const rows = withColumnsBeside(shown, placed.rows);
    if (!placed.table) rows.r1 = placed.header.r1 + headingRows(shown, placed.header.union(placed.rows));
    if (!this.view.allows(shown.checkSort(rows))) return;
    this.changeOrder(rows, (sheet) => {
      const hasNewRows = !placed.table && !sheet.getActiveNamedSheetViewId() && placed.filter !== sheet.AutoFilter;
      if (hasNewRows) setFilter(sheet, null, placed.filter);
      const levels = [{ index: col, type, color }];
      sortGroups(sheet, rows, levels);
      recordSort(sheet, rows, levels, false);
      if (isInUse(placed.filter)) applyFilter(sheet, placed);
    });
  },
});
