import { ESortBy } from '../../common/base/codes/binary/spreadsheetFilters.ts';
import { c_oSerWorksheetsTypes as SheetItem } from '../../common/base/codes/binary/spreadsheetSheet.ts';
import { c_oKweSortOptions } from '../../common/base/codes/sorting.ts';
import { keptOf } from '../../common/base/records/keptItems.ts';
import { Range } from '../base/Range.ts';
import { changeBelongings } from '../belongings/followers.ts';
import { readOnce, withItem } from '../belongings/keptLists.ts';
import { readRecord, writeRecord } from '../binary/recordBytes.ts';
import { sortItems } from '../binary/tableItems.ts';
import type { SortLevel } from '../sheet/ranges/sortCells.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { filtersOf, type PlacedFilter, withNewRows } from './filterRows.ts';
import { SortCondition, SortState } from './SortState.ts';

function levelsOf(ws: Worksheet, state: SortState | null | undefined): SortLevel[] {
  return (state?.ColumnSort ? [] : (state?.SortConditions ?? [])).flatMap((condition) => {
    // Files don't say of most columns that they go upwards.
    const type = condition.getSortType() ?? c_oKweSortOptions.Ascending;
    const { Ref, dxfId, ConditionSortBy } = condition;
    if (!Ref || ConditionSortBy === ESortBy.sortbyIcon) return [];
    const { fill, font } = condition.dxf ?? ws.workbook.aDxfs[dxfId ?? -1] ?? {};
    return { index: Ref.c1, type, color: (type === c_oKweSortOptions.ByColorFill ? fill?.bg() : font?.c) ?? null };
  });
}

/** By what the rows of a table or filter were sorted last: the first level counts most. */
export const lastSortOf = (ws: Worksheet, { table }: PlacedFilter): SortLevel[] =>
  levelsOf(ws, (table ?? ws.AutoFilter)?.SortState);

/** Of all other cells, a sheet knows the last sort alone. */
const sheetSorts = readOnce(SheetItem.SortState, (bytes) => [readRecord(sortItems, bytes, new SortState())]);

/** The same for the cells of a range, whether or not they are the rows of a table or filter. */
export function lastSortIn(ws: Worksheet, range: Range): SortLevel[] {
  const placed = filtersOf(ws).find(({ header }) => range.containsRange(header));
  if (placed) return lastSortOf(ws, placed);
  const [state] = sheetSorts(keptOf(ws));
  return state?.Ref && range.containsRange(state.Ref) ? levelsOf(ws, state) : [];
}

/** Keeps how cells were sorted, with their table or filter where they have one, for who opens the file. */
export function recordSort(ws: Worksheet, cells: Range, levels: readonly SortLevel[], isCaseSensitive: boolean): void {
  const keys = levels.map(({ index }) => new Range(index, cells.r1, index, cells.r2));
  const placed = filtersOf(ws)
    .map((one) => withNewRows(ws, one))
    .find(({ rows }) => keys.every((key) => rows.containsRange(key)));
  const state = new SortState();
  // Columns beside a filter may have gone along.
  state.Ref = (placed?.rows.intersectionSimple(cells) ?? cells).clone();
  if (isCaseSensitive) state.CaseSensitive = true;
  state.SortConditions = levels.map(({ index, type, color }) => {
    const condition = new SortCondition();
    condition.applySort(type, new Range(index, cells.r1, index, cells.r2), color);
    if (condition.dxf) condition.dxfId = ws.workbook.placeOfDxf(condition.dxf);
    return condition;
  });
  changeBelongings(ws, () => {
    if (!placed) {
      ws.kept = withItem(keptOf(ws), SheetItem.SortState, writeRecord(sortItems, state));
      return;
    }
    if (!placed.table) {
      const filter = ws.AutoFilter!.clone();
      // Rows that were added below its own are among them now.
      filter.Ref = filter.Ref!.union(placed.rows);
      filter.SortState = state;
      ws.AutoFilter = filter;
      return;
    }
    const changed = placed.table.clone();
    changed.SortState = state;
    ws.TableParts = ws.TableParts.map((table) => (table === placed.table ? changed : table));
  });
}
