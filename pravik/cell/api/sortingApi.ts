import { c_oKweError } from '../../common/base/codes/editorNotices.ts';
import { c_oKweSortOptions } from '../../common/base/codes/sorting.ts';
import { columnName } from '../../common/base/columnNames.ts';
import { g_R1C1Mode } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { translateManager } from '../../common/base/translateManager.ts';
import { Range } from '../base/Range.ts';
import type { SortLevel } from '../sheet/ranges/sortCells.ts';
import type { Color } from '../styles/colors.ts';
import { AutoFilter } from '../tables/AutoFilter.ts';
import { removeDuplicates } from '../tables/duplicates.ts';
import { contentOfColumn, filtersOf, type PlacedFilter, withNewRows } from '../tables/filterRows.ts';
import { lastSortIn, recordSort } from '../tables/recordSort.ts';
import { canResizeTable, resizeTable } from '../tables/tableCommands.ts';
import { hasHeader, headingRows } from '../view/listHeadings.ts';
import { withoutSums } from '../view/listTotals.ts';
import type { kwe_spreadsheet_api } from './kwe_spreadsheet_api.ts';
import { rangeToSort, sortGroups, withColumnsBeside } from './sheetsApi.ts';

/** What a sort or a search for duplicates goes over, without its header. */
export interface SortArea {
  readonly range: Range;
  readonly hasHeader: boolean;
}
export interface SortRequest {
  readonly hasHeader: boolean;
  /** The columns are ordered by rows. */
  readonly isByRow: boolean;
  readonly isCaseSensitive: boolean;
  /** The first one counts most. */
  readonly levels: readonly SortLevel[];
}

/** Sorting by several keys, and removing rows that are there twice. */
export const sortingApi = methodsOf<kwe_spreadsheet_api>()({
  /** The cells around the selection that belong together. */
  kwe_getSortArea(isWithOthers?: boolean): SortArea | null {
    this.settleCells();
    const { sheet, selectedRange } = this.view;
    if (!sheet) return null;
    const { row, col } = sheet.selectionRange.activeCell;
    const placed = filtersOf(sheet)
      .map((one) => withNewRows(sheet, one))
      .find(({ header, rows }) => header.contains(col, row) || rows.contains(col, row));
    const range = placed
      ? placed.header.union(withColumnsBeside(sheet, placed.rows))
      : rangeToSort(sheet, selectedRange, isWithOthers);
    // The columns beside tell, too.
    return { range, hasHeader: placed !== undefined || hasHeader(sheet, rangeToSort(sheet, selectedRange, true)) };
  },
  /** Goes on with that area, after the question whether the columns beside several selected ones go along. */
  kwe_withSortArea(action: (area: SortArea) => void): void {
    if (!this.view.sheet || !this.canEdit()) return;
    this.askForOthers(
      (isWithOthers) => this.kwe_getSortArea(isWithOthers)!.range,
      (isWithOthers) => action(this.kwe_getSortArea(isWithOthers)!),
    );
  },
  /** What the columns (or rows) of an area are called: by their headers, or by their places. */
  kwe_getSortNames({ range }: SortArea, isNamed: boolean, isByRow: boolean, unnamed = '(%1)'): string[] {
    const { r1, c1, r2, c2 } = range;
    const [first, last] = isByRow ? [r1, r2] : [c1, c2];
    const text = translateManager.getValue(isByRow ? 'Row %1' : 'Column %1');
    return Array.from({ length: Math.min(last - first + 1, 500) }, (_, place) => {
      const [row, col] = isByRow ? [first + place, c1] : [r1, first + place];
      const name = text.replace('%1', isByRow || g_R1C1Mode ? String(first + place + 1) : columnName(col));
      return isNamed ? this.view.sheet!.getCell3(row, col).getValue() || unnamed.replace('%1', name) : name;
    });
  },
  /** How an area was sorted last. The places count from its first column. */
  kwe_getLastSort({ range }: SortArea): SortLevel[] {
    const { sheet } = this.view;
    const levels = sheet ? lastSortIn(sheet, range) : [];
    return levels.map((level) => ({ ...level, index: level.index - range.c1 }));
  },
  /** The colors by which a column can be sorted. */
  kwe_getSortColors(
    { range }: SortArea,
    place: number,
  ): { fills: readonly (Color | null)[]; fonts: readonly (Color | null)[] } {
    const col = range.c1 + place;
    const placed: PlacedFilter = {
      filter: new AutoFilter(),
      table: null,
      header: new Range(col, range.r1, col, range.r1),
      rows: new Range(col, range.r1 + 1, col, range.r2),
    };
    return contentOfColumn(this.view.sheet!, placed, 0);
  },
  /** Sorts an area by several of its columns, whose places count from its first one. */
  kwe_sortBy({ range }: SortArea, request: SortRequest): void {
    const { sheet } = this.view;
    if (!sheet) return;
    const { hasHeader: isNamed, isByRow, isCaseSensitive } = request;
    const cells = isByRow ? withoutSums(sheet, range) : range.clone();
    if (isNamed) isByRow ? cells.c1++ : (cells.r1 += headingRows(sheet, range, true));
    const levels = request.levels.map((level) => ({ ...level, index: level.index + (isByRow ? range.r1 : range.c1) }));
    if (!this.view.allows(sheet.checkSort(cells, isByRow))) return;
    this.changeOrder(cells, () => {
      if (!isByRow) {
        sortGroups(sheet, cells, levels, isCaseSensitive);
        recordSort(sheet, cells, levels, isCaseSensitive);
        return;
      }
      const { r1, c1, r2, c2 } = cells;
      const area = sheet.getRange3(r1, c1, r2, c2);
      sheet._doSort(area, c_oKweSortOptions.Ascending, 0, null, false, true, levels, isCaseSensitive);
    });
  },
  /** Removes the rows whose cells in some columns say what those of a row above say. Answers how many went and stayed. */
  kwe_removeDuplicates(
    { range }: SortArea,
    isNamed: boolean,
    places: readonly number[],
  ): { removed: number; left: number } {
    const { sheet } = this.view;
    const counts = { removed: 0, left: 0 };
    const cells = range.clone();
    if (isNamed && sheet) cells.r1 += headingRows(sheet, range, true);
    if (!sheet || !this.view.allows(sheet.checkOrder(cells))) return counts;
    // The first row stays, with a formula that begins there.
    const others = new Range(cells.c1, cells.r1 + 1, cells.c2, cells.r2);
    if (sheet.hasFormulaOfLines(others, false) && !this.view.allows(c_oKweError.ID.FormulaOfSeveral)) return counts;
    this.changeSheet(() => {
      Object.assign(counts, removeDuplicates(sheet, cells, places));
      if (counts.removed) this.view.fitRows(cells);
      const isOf = (rows: Range | null | undefined): boolean =>
        rows?.containsRange(cells) === true && rows.r2 === cells.r2;
      const table = sheet.TableParts.find((one) => isOf(one.getRangeWithoutHeaderFooter()));
      if (!table?.Ref || counts.removed === 0) return;
      // The table ends with its last row.
      const left = table.Ref.clone();
      left.r2 = cells.r2 - counts.removed;
      if (canResizeTable(sheet, table, left)) resizeTable(sheet, table, left);
    });
    return counts;
  },
});
