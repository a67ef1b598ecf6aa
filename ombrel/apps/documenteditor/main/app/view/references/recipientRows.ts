import { asField, inQuotes, parseTable } from '#pravik/common/text/copiedTable.ts';

/** Reads a table that somebody has pasted: columns are parted by tabs, semicolons or commas, whatever its first row has. */
export function readRows(text: string): string[][] {
  const [first = ''] = text.trimStart().split(/\r?\n/, 1);
  const separator = ['\t', ';', ','].find((sign) => first.includes(sign));
  return parseTable(text, separator)
    .map((row) => row.map((cell) => cell.trim()))
    .filter((row) => row.some(Boolean));
}

/** Quotes around a whole text would be taken for those of the table. */
const fieldOf = (cell: string): string => (cell.startsWith('"') ? inQuotes(cell) : asField(cell));

export const writeRows = (rows: readonly (readonly string[])[]): string =>
  rows.map((row) => row.map(fieldOf).join('\t')).join('\n');
