import { Range } from '../base/Range.ts';
import type { TablePart } from './TablePart.ts';

/** What can be put into a table, or taken out of it, where some cells are selected. */
export interface TableEdits {
  readonly isInsertRowAbove: boolean;
  readonly isInsertRowBelow: boolean;
  readonly isInsertColumnLeft: boolean;
  readonly isInsertColumnRight: boolean;
  readonly isDeleteRow: boolean;
  readonly isDeleteColumn: boolean;
  readonly isDeleteTable: boolean;
}

/** The header stays above the rows, and at least one row and one column remain. */
export function editsOf(table: TablePart, selected: Range, isOpen: boolean): TableEdits {
  const { Ref } = table;
  const rows = table.getRangeWithoutHeaderFooter();
  const isInside = isOpen && Ref?.containsRange(selected) === true;
  const isInRows = isInside && rows?.containsRange(selected) === true;
  return {
    isInsertRowAbove: isInRows,
    isInsertRowBelow: isInRows,
    isInsertColumnLeft: isInside,
    isInsertColumnRight: isInside,
    isDeleteRow: isInRows && selected.getHeight() < rows.getHeight(),
    isDeleteColumn: isInside && selected.getWidth() < Ref.getWidth(),
    isDeleteTable: isOpen,
  };
}

/** The cells that rows or columns of a table take up: the selected ones, or those behind them. */
export function tracksOf({ Ref }: TablePart, { r1, c1, r2, c2 }: Range, isRows: boolean, isBehind: boolean): Range {
  const [rows, columns] = [isBehind ? r2 - r1 + 1 : 0, isBehind ? c2 - c1 + 1 : 0];
  return isRows
    ? new Range(Ref!.c1, r1 + rows, Ref!.c2, r2 + rows)
    : new Range(c1 + columns, Ref!.r1, c2 + columns, Ref!.r2);
}
