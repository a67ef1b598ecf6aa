import { Range } from '../../base/Range.ts';
import type { PivotRecord } from '../../binary/pivotItems.ts';
import { type AxisItem, type CT_pivotTableDefinition, dataPlace } from '../CT_pivotTableDefinition.ts';
import { c_oKweItemType } from '../cache/itemTypes.ts';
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

/** Whether a line sums up a folded item for one of several values: its label names this, too. */
export function isFoldedValue(
  { fields, dataFields }: CT_pivotTableDefinition,
  axis: readonly number[],
  { t, r, x }: AxisItem,
): boolean {
  const level = r + x.length - 1;
  if (t !== c_oKweItemType.Data || dataFields.length < 2 || axis.indexOf(dataPlace) <= level) return false;
  return fields[axis[level]!]?.items[x.at(-1)!]?.sd === false;
}

/** An item with others below it, which it hides or shows, at the place of its label. */
export interface FoldableItem extends LabelledItem {
  readonly row: number;
  readonly col: number;
  readonly isFolded: boolean;
}

/** Those whose labels stand in some cells. */
export function foldablesIn(table: CT_pivotTableDefinition, cells: Range): FoldableItem[] {
  const { range, location, rowItems, rowFields, colItems, colFields, fields } = table;
  if (!range) return [];
  const found: FoldableItem[] = [];
  const addLine = (
    axis: readonly number[],
    inner: number,
    item: AxisItem | undefined,
    place: (level: number) => readonly [row: number, col: number],
  ): void => {
    if (item?.t !== c_oKweItemType.Data || (item.i > 0 && isFoldedValue(table, axis, item))) return;
    for (const [at, own] of item.x.entries()) {
      const field = axis[item.r + at]!;
      const [row, col] = place(item.r + at);
      if (field === dataPlace || item.r + at >= inner || !cells.contains(col, row)) continue;
      found.push({ field, place: own, row, col, isFolded: fields[field]?.items[own]?.sd === false });
    }
  };
  const innerOf = (axis: readonly number[]): number => axis.findLastIndex((field) => field !== dataPlace);
  const [top, left] = [range.r1 + location.firstDataRow, range.c1 + location.firstDataCol];
  const [innerRow, innerCol] = [innerOf(rowFields), innerOf(colFields)];
  if (innerRow > 0 && cells.c1 < left) {
    const labelCols = labelColumns(table);
    for (let row = Math.max(cells.r1, top); row <= Math.min(cells.r2, range.r2); row++)
      addLine(rowFields, innerRow, rowItems[row - top], (level) => [row, range.c1 + labelCols[level]!]);
  }
  if (innerCol > 0 && cells.r1 < top)
    for (let col = Math.max(cells.c1, left); col <= Math.min(cells.c2, range.c2); col++)
      addLine(colFields, innerCol, colItems[col - left], (level) => [range.r1 + location.firstHeaderRow + level, col]);
  return found;
}

/** The item that a cell of a report names, or for values the outermost one that their row names, if others are below it. */
export function foldableAt({ table }: PivotRecord, row: number, col: number): FoldableItem | null {
  const { range, location } = table;
  const [own] = foldablesIn(table, new Range(col, row, col, row));
  if (own || !range || row < range.r1 + location.firstDataRow) return own ?? null;
  return foldablesIn(table, new Range(range.c1, row, range.c2, row))[0] ?? null;
}
