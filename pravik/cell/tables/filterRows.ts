import { historyitem_Worksheet_ChangeFilter } from '../../common/base/codes/spreadsheetHistoryItems.ts';
import { keptOf } from '../../common/base/records/keptItems.ts';
import { Range } from '../base/Range.ts';
import type { UndoRedoData_FromTo } from '../history/UndoRedoData.ts';
import { g_oUndoRedoWorksheet } from '../history/undoRedoClasses.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { AutoFilter, FilterColumn, type ShownValues } from './AutoFilter.ts';
import type { TablePart } from './TablePart.ts';

/** A filter and where it belongs: to a table, or to the sheet itself. */
export interface PlacedFilter {
  readonly filter: AutoFilter;
  readonly table: TablePart | null;
  /** The cells with the buttons. */
  readonly header: Range;
  /** The rows that the filter can hide. */
  readonly rows: Range;
}

/** A value of a filtered column, as its cells show it. */
export interface FilterValue {
  readonly text: string;
  readonly isShown: boolean;
}

interface FilterChange {
  readonly table: string | null;
  readonly filter: AutoFilter | null;
}

const put = (ws: Worksheet, { table, filter }: FilterChange): void => {
  const owner = table === null ? ws : ws.getTableByName(table);
  if (owner) owner.AutoFilter = filter;
};

g_oUndoRedoWorksheet.register(
  historyitem_Worksheet_ChangeFilter,
  (ws, { from, to }: UndoRedoData_FromTo<FilterChange>, isUndo) => put(ws, isUndo ? from : to),
);

/** Gives the sheet or a table another filter. */
export function setFilter(ws: Worksheet, table: TablePart | null, filter: AutoFilter | null): void {
  const name = table?.DisplayName ?? null;
  const from: FilterChange = { table: name, filter: (table ?? ws).AutoFilter };
  const to: FilterChange = { table: name, filter };
  put(ws, to);
  ws.addHistory(historyitem_Worksheet_ChangeFilter, from, to);
}

export function filtersOf(ws: Worksheet): PlacedFilter[] {
  return [ws, ...ws.TableParts].flatMap((owner) => {
    const filter = owner.AutoFilter;
    const table = owner === ws ? null : (owner as TablePart);
    const ref = filter?.Ref;
    if (!filter || !ref) return [];
    const last = table?.getRangeWithoutHeaderFooter()?.r2 ?? ref.r2;
    const header = new Range(ref.c1, ref.r1, ref.c2, ref.r1);
    return [{ filter, table, header, rows: new Range(ref.c1, ref.r1 + 1, ref.c2, last) }];
  });
}

/** Whether a column has a filter of a kind that is only kept for the file: its rows stay as they are. */
const isForeign = (column: FilterColumn): boolean => keptOf(column).length > 0;

export const isFiltering = ({ FilterColumns }: AutoFilter, colId: number): boolean =>
  FilterColumns?.some((column) => column.ColId === colId && (column.shownValues !== null || isForeign(column))) ??
  false;

const textAt = (ws: Worksheet, row: number, col: number): string => {
  let text = '';
  ws._getCellNoEmpty(row, col, (cell) => {
    text = cell?.getValue() ?? '';
  });
  return text;
};

/** Whether a row passes all filters, but for that of one column. */
function isPassing(ws: Worksheet, { filter, rows }: PlacedFilter, row: number, except = -1): boolean {
  const others = (filter.FilterColumns ?? []).filter(({ ColId }) => ColId !== except);
  if (others.some(isForeign) && ws.getRowHidden(row)) return false;
  return others.every(
    ({ ColId, shownValues }) => !shownValues || shownValues.has(textAt(ws, row, rows.c1 + (ColId ?? 0))),
  );
}

/** The values of a column among the rows that the other columns show. */
export function valuesOfColumn(ws: Worksheet, placed: PlacedFilter, colId: number): FilterValue[] {
  const values = new Map<string, boolean>();
  const { c1, r1, r2 } = placed.rows;
  const isAny = isFiltering(placed.filter, colId);
  for (let row = r1; row <= Math.min(r2, ws.nRowsCount - 1); row++) {
    if (!isPassing(ws, placed, row, colId)) continue;
    const text = textAt(ws, row, c1 + colId);
    values.set(text, values.get(text) || !isAny || !ws.getRowHidden(row));
  }
  const order = new Intl.Collator(undefined, { numeric: true });
  return [...values]
    .map(([text, isShown]) => ({ text, isShown }))
    .sort((one, other) => order.compare(one.text, other.text));
}

/** Hides the rows that the filter leaves out, and shows the others. */
export function applyFilter(ws: Worksheet, placed: PlacedFilter): void {
  const { r1, r2 } = placed.rows;
  for (let row = r1; row <= Math.min(r2, ws.nRowsCount - 1); row++) {
    const isHidden = !isPassing(ws, placed, row);
    if (isHidden !== ws.getRowHidden(row)) ws.setRowHidden(isHidden, row, row);
  }
}

/** Shows only some values of a column; null shows all. */
export function filterColumn(ws: Worksheet, placed: PlacedFilter, colId: number, shown: ShownValues | null): void {
  const { filter, table } = placed;
  const known = filter.FilterColumns?.find(({ ColId }) => ColId === colId);
  const column = Object.assign(new FilterColumn(), { ColId: colId, ShowButton: known?.ShowButton ?? null });
  column.shownValues = shown;
  const others = (filter.FilterColumns ?? []).filter((one) => one !== known);
  const columns = shown || column.ShowButton !== null ? [...others, column] : others;
  const changed = Object.assign(new AutoFilter(), filter, { Ref: filter.Ref?.clone() ?? null });
  changed.FilterColumns = columns.sort((one, other) => (one.ColId ?? 0) - (other.ColId ?? 0));
  setFilter(ws, table, changed);
  applyFilter(ws, { ...placed, filter: changed });
}
