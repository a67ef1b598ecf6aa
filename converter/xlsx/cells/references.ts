/** The last column of a sheet, and one row more than it can have. */
export const columnLimit = 16_384;
export const rowLimit = 1_048_576;

const names: string[] = [];

/** The letters of a column, from 0 on. */
export function columnName(column: number): string {
  const known = names[column];
  if (known !== undefined) return known;
  const last = String.fromCharCode(0x41 + (column % 26));
  const name = column < 26 ? last : columnName(Math.floor(column / 26) - 1) + last;
  if (column < columnLimit) names[column] = name;
  return name;
}

/** The column and row of a cell by its name, from 0 on; -1 for what the name lacks. */
export function parseCell(reference: string): { column: number; row: number } {
  const [, letters = '', digits = ''] = /^\$?([A-Za-z]*)\$?(\d*)/.exec(reference) ?? [];
  let column = 0;
  for (const letter of letters.toUpperCase()) column = column * 26 + letter.charCodeAt(0) - 0x40;
  return { column: column - 1, row: (Number.parseInt(digits, 10) || 0) - 1 };
}
