import { columnIndex } from '#pravik/common/base/columnNames.ts';

/** The last column of a sheet, and one row more than it can have. */
export const columnLimit = 16_384;
export const rowLimit = 1_048_576;

/** The column and row of a cell by its name, from 0 on; -1 for what the name lacks. */
export function parseCell(reference: string): { column: number; row: number } {
  const [, letters = '', digits = ''] = /^\$?([A-Za-z]*)\$?(\d*)/.exec(reference) ?? [];
  return { column: columnIndex(letters), row: (Number.parseInt(digits, 10) || 0) - 1 };
}

/**
 * Older sheets are smaller: names as "TAX2010" and "DEP01" are those of cells here. They get a line before them, as in other
 * programs. Up to `firstColumn`, the file itself has such cells.
 */
export function nameBesideCells(name: string, firstColumn = 0): string {
  if (!/^[a-z]{1,3}0*[1-9]\d*$/i.test(name)) return name;
  const { column, row } = parseCell(name);
  return column >= firstColumn && column < columnLimit && row < rowLimit ? `_${name}` : name;
}

/** Links to places in the workbook follow such names. */
export const placeBesideCells = (place: string, firstColumn: number): string =>
  place.replace(/[^!#]*$/, (name) => nameBesideCells(name, firstColumn));
