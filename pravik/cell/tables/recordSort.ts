import { ESortBy } from '../../common/base/codes/binary/spreadsheetFilters.ts';
import { c_oKweSortOptions } from '../../common/base/codes/sorting.ts';
import { Range } from '../base/Range.ts';
import { changeBelongings } from '../belongings/followers.ts';
import type { SortLevel } from '../sheet/sortCells.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { filtersOf, type PlacedFilter } from './filterRows.ts';
import { SortCondition, SortState } from './SortState.ts';

/** By what the rows of a table or filter were sorted last: the first level counts most. */
export function lastSortOf(ws: Worksheet, { table }: PlacedFilter): SortLevel[] {
  const state = (table ?? ws.AutoFilter)?.SortState;
  return (state?.ColumnSort ? [] : (state?.SortConditions ?? [])).flatMap((condition) => {
    // Files don't say of most columns that they go upwards.
    const type = condition.getSortType() ?? c_oKweSortOptions.Ascending;
    const { Ref, dxfId, ConditionSortBy } = condition;
    if (!Ref || ConditionSortBy === ESortBy.sortbyIcon) return [];
    const { fill, font } = condition.dxf ?? ws.workbook.aDxfs[dxfId ?? -1] ?? {};
    return { index: Ref.c1, type, color: (type === c_oKweSortOptions.ByColorFill ? fill?.bg() : font?.c) ?? null };
  });
}

/** Keeps with a table or filter how its rows were sorted, for who opens the file. */
export function recordSort(ws: Worksheet, cells: Range, levels: readonly SortLevel[], isCaseSensitive: boolean): void {
  const placed = filtersOf(ws).find(({ rows }) => rows.containsRange(cells));
  if (!placed) return;
  const state = new SortState();
  state.Ref = cells.clone();
  if (isCaseSensitive) state.CaseSensitive = true;
  state.SortConditions = levels.map(({ index, type, color }) => {
    const condition = new SortCondition();
    condition.applySort(type, new Range(index, cells.r1, index, cells.r2), color);
    if (condition.dxf) condition.dxfId = ws.workbook.placeOfDxf(condition.dxf);
    return condition;
  });
  changeBelongings(ws, () => {
    if (!placed.table) {
      ws.AutoFilter = ws.AutoFilter!.clone();
      ws.AutoFilter.SortState = state;
      return;
    }
    const changed = placed.table.clone();
    changed.SortState = state;
    ws.TableParts = ws.TableParts.map((table) => (table === placed.table ? changed : table));
  });
}
