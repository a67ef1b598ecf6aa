/** A sheet has no more columns. */
const mostColumns = 16_384;
const names: string[] = [];

/** The letters of a column of a sheet, counted from 0 on. */
export function columnName(column: number): string {
  const known = names[column];
  if (known !== undefined) return known;
  const last = String.fromCharCode(0x41 + (column % 26));
  const name = column < 26 ? last : columnName(Math.floor(column / 26) - 1) + last;
  if (column < mostColumns) names[column] = name;
  return name;
}

/** The column with these letters, counted from 0 on. */
export function columnIndex(letters: string): number {
  let column = 0;
  for (let at = 0; at < letters.length; at++) column = column * 26 + (letters.charCodeAt(at) & ~0x20) - 0x40;
  return column - 1;
}
