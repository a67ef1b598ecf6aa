import type { Range } from '../base/Range.ts';
import type { PivotRecord } from '../binary/pivotItems.ts';
import { type AxisItem, type CT_pivotTableDefinition, dataPlace } from './CT_pivotTableDefinition.ts';
import { c_oKweItemType } from './itemTypes.ts';
import { labelColumns } from './layoutPivot.ts';

/** The item of a field that a cell of a report names. The field may stand for the values. */
export interface LabelledItem {
  readonly field: number;
  /** Among the items of the field, or among the values. */
  readonly place: number;
}

/** The item that a line of a report names at one of its levels. */
function itemIn({ t, r, x }: AxisItem, axis: readonly number[], level: number): LabelledItem | null {
  const [field, place] = [axis[level], x[level - r]];
  return t !== c_oKweItemType.Data || level < r || field === undefined || place === undefined ? null : { field, place };
}

export function labelAt(
  table: CT_pivotTableDefinition,
  row: number,
  col: number,
  labelCols: readonly number[] = labelColumns(table),
): LabelledItem | null {
  const { range, location, rowFields, colFields, rowItems, colItems } = table;
  if (!range?.contains(col, row)) return null;
  const { firstHeaderRow, firstDataRow, firstDataCol } = location;
  const [down, across] = [row - range.r1, col - range.c1];
  if (down >= firstDataRow && across < firstDataCol) {
    const item = rowItems[down - firstDataRow];
    const at = item?.x.findIndex((_, place) => labelCols[item.r + place] === across) ?? -1;
    return item && at >= 0 ? itemIn(item, rowFields, item.r + at) : null;
  }
  const item = down < firstDataRow && across >= firstDataCol ? colItems[across - firstDataCol] : undefined;
  return item && down >= firstHeaderRow ? itemIn(item, colFields, down - firstHeaderRow) : null;
}

/** Whether cells stand beside the values of a report, or above them. */
export function isOfLabels({ range, location }: CT_pivotTableDefinition, { r1, c1, r2, c2 }: Range): boolean {
  if (!range?.contains(c1, r1) || !range.contains(c2, r2)) return false;
  const [top, left] = [range.r1 + location.firstDataRow, range.c1 + location.firstDataCol];
  return (r1 >= top && c2 < left) || (r2 < top && c1 >= left && r1 >= range.r1 + location.firstHeaderRow);
}

/**
 * The items of one field that the cells of a range name, by their places; null where they name others, or none. The field may
 * stand for the values where somebody asks for that.
 */
export function labelsIn(
  { table }: PivotRecord,
  { r1, c1, r2, c2 }: Range,
  isWithValues = false,
): { field: number; places: number[] } | null {
  const { range } = table;
  if (!range) return null;
  const labelCols = labelColumns(table);
  const found: LabelledItem[] = [];
  for (let row = Math.max(r1, range.r1); row <= Math.min(r2, range.r2); row++)
    for (let col = Math.max(c1, range.c1); col <= Math.min(c2, range.c2); col++) {
      const label = labelAt(table, row, col, labelCols);
      if (label) found.push(label);
    }
  const [first] = found;
  if (!first || (first.field === dataPlace && !isWithValues) || found.some(({ field }) => field !== first.field))
    return null;
  return { field: first.field, places: [...new Set(found.map(({ place }) => place))] };
}

/** The items of a field that stand beside that of a cell, below the same outer ones, in the order in which they are shown. */
export function siblingsAt({ table }: PivotRecord, row: number, col: number): LabelledItem['place'][] {
  const label = labelAt(table, row, col);
  if (!label) return [];
  const { range, location, rowFields, colFields, rowItems, colItems } = table;
  const isRow = row - range!.r1 >= location.firstDataRow;
  const [axis, items] = isRow ? [rowFields, rowItems] : [colFields, colItems];
  const level = axis.indexOf(label.field);
  const own = isRow ? row - range!.r1 - location.firstDataRow : col - range!.c1 - location.firstDataCol;
  let path: number[] = [];
  const paths = items.map(({ t, r, x }) => {
    if (t === c_oKweItemType.Data) path = [...path.slice(0, r), ...x];
    return path;
  });
  const parent = paths[own]!.slice(0, level).join();
  const places = paths.flatMap((one) =>
    one.length > level && one.slice(0, level).join() === parent ? one[level]! : [],
  );
  return [...new Set(places)];
}

/** The label that stands for a cell beside it: that of the same field above, or on its left. */
export function labelNear(table: CT_pivotTableDefinition, field: number, row: number, col: number): number | null {
  const { range } = table;
  if (!range?.contains(col, row)) return null;
  const labelCols = labelColumns(table);
  const isRow = table.rowFields.includes(field);
  for (let [r, c] = [row, col]; r >= range.r1 && c >= range.c1; isRow ? r-- : c--) {
    const label = labelAt(table, r, c, labelCols);
    if (label?.field === field) return label.place;
  }
  return null;
}

/** The item whose row a cell of a report is in, if others are below it. */
export function foldableAt(
  { table }: PivotRecord,
  row: number,
): (LabelledItem & { readonly level: number; readonly isFolded: boolean }) | null {
  const { range, location, rowItems, rowFields, fields } = table;
  const item = range && rowItems[row - range.r1 - location.firstDataRow];
  const inner = rowFields.findLastIndex((field) => field !== dataPlace);
  if (!item || item.t !== c_oKweItemType.Data) return null;
  // In tables, the first row of a group has the labels of all fields: the outermost of them folds.
  const field = rowFields[item.r];
  const place = item.x[0];
  if (field === undefined || field === dataPlace || place === undefined || item.r >= inner) return null;
  return { field, place, level: item.r, isFolded: fields[field]?.items[place]?.sd === false };
}
