import type { Range } from '../../base/Range.ts';
import type { PivotRecord } from '../../binary/pivotItems.ts';
import type { Worksheet } from '../../sheet/Worksheet.ts';
import { type CT_pivotTableDefinition, dataPlace } from '../CT_pivotTableDefinition.ts';
import { type FoldableItem, foldablesIn } from '../layout/labelAt.ts';
import { labelColumns } from '../layout/layoutPivot.ts';
import { pivotsOf } from '../pivotsOf.ts';
import { rulesOf } from './pivotFilters.ts';

/** A cell of a report that names a field, and has a button to filter it. */
export interface FieldButton {
  readonly row: number;
  readonly col: number;
  readonly field: number;
  /** Some items aren't shown. */
  readonly isActive: boolean;
}

function buttonsOf(table: CT_pivotTableDefinition): FieldButton[] {
  const { range, location, rowFields, colFields, fields, options } = table;
  if (!range) return [];
  const rules = new Set(rulesOf(table).map(({ field }) => field));
  const button = (row: number, col: number, field: number, isChosen = false): FieldButton => {
    const isActive = isChosen || rules.has(field) || (fields[field]?.items.some(({ h }) => h) ?? false);
    return { row, col, field, isActive };
  };
  const pages = table.pageCells.map(({ row, col, field }) => button(row, col + 1, field.fld, field.item !== null));
  if (!options.showHeaders) return pages;
  const { firstHeaderRow, firstDataRow, firstDataCol } = location;
  const labelCols = labelColumns(table);
  // Fields that share a cell have one button, which is for the first of them; the values, which may stand among them, have none.
  const isFirst = (field: number, level: number, places: readonly number[], all: readonly number[]): boolean =>
    field !== dataPlace &&
    !all.some((one, index) => index < level && one !== dataPlace && places[index] === places[level]);
  const rows = rowFields.flatMap((field, level) =>
    isFirst(field, level, labelCols, rowFields)
      ? button(range.r1 + firstDataRow - 1, range.c1 + labelCols[level]!, field)
      : [],
  );
  const isCompact = colFields.some((field) => fields[field]?.compact);
  const places = colFields.map((_, level) => (isCompact ? 0 : level));
  const cols = colFields.flatMap((field, level) =>
    firstHeaderRow !== 0 && isFirst(field, level, places, colFields)
      ? button(range.r1, range.c1 + firstDataCol + places[level]!, field)
      : [],
  );
  return [...pages, ...rows, ...cols];
}

/** A label that has others below it, which it hides or shows. */
export interface FoldButton extends FoldableItem {
  readonly pivot: PivotRecord;
}

/** Those in some cells of a sheet. */
export const foldButtonsIn = (ws: Worksheet, cells: Range): FoldButton[] =>
  pivotsOf(ws).flatMap((pivot) =>
    // Some reports are to have none.
    pivot.table.root.getAttribute('showDrill') === '0'
      ? []
      : foldablesIn(pivot.table, cells).map((item) => ({ ...item, pivot })),
  );

/** The other fields that share a button with one. */
export function fieldsBeside(table: CT_pivotTableDefinition, field: number): number[] {
  const { rowFields, colFields, fields } = table;
  const labelCols = labelColumns(table);
  const own = labelCols[rowFields.indexOf(field)];
  const isCompact = colFields.some((one) => fields[one]?.compact);
  const rows = rowFields.filter((_, level) => labelCols[level] === own);
  const shared = own !== undefined ? rows : isCompact && colFields.includes(field) ? colFields : [];
  return shared.filter((one) => one !== field && one !== dataPlace);
}

export const fieldButtonsOf = (ws: Worksheet): FieldButton[] => pivotsOf(ws).flatMap(({ table }) => buttonsOf(table));
