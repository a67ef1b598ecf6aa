import type { CellPlace } from './conditions.ts';
import { columnName } from './formulas.ts';

/** Cells from one corner to another. */
export interface CellRange {
  from: CellPlace;
  to: CellPlace;
}

/** Adds cells, which come row by row, to those that they go on from. */
export function addRange(ranges: CellRange[], from: CellPlace, to: CellPlace): void {
  const last = ranges[ranges.length - 1];
  const isSameRow = last?.from.row === from.row && last.to.row === to.row;
  const isSameWidth = last?.from.column === from.column && last.to.column === to.column;
  if (last && isSameRow && last.to.column === from.column - 1) last.to.column = to.column;
  else if (last && isSameWidth && last.to.row === from.row - 1) last.to.row = to.row;
  else ranges.push({ from: { ...from }, to: { ...to } });
}

/** The first row and column among several cells. */
export const cornerOf = (cells: readonly CellPlace[]): CellPlace => ({
  row: Math.min(...cells.map(({ row }) => row)),
  column: Math.min(...cells.map(({ column }) => column)),
});

const name = ({ row, column }: CellPlace): string => `${columnName(column)}${row}`;

export const rangesName = (ranges: readonly CellRange[]): string =>
  ranges.map(({ from, to }) => (name(from) === name(to) ? name(from) : `${name(from)}:${name(to)}`)).join(' ');
