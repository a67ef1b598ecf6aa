import { columnIndex, columnName } from '../../base/columnNames.ts';

const mostColumns = 16_384;
const mostRows = 1_048_576;

// Texts and quoted names of sheets hold no references, and neither do the names of functions or what stands in brackets.
const parts =
  /"(?:[^"]|"")*"|'(?:[^']|'')*'|\[[^\]]*\]|(?<![\w.$\\])(?:(\$?)([A-Z]{1,3})(\$?)(\d{1,7})|(\$?)([A-Z]{1,3}):(\$?)([A-Z]{1,3})|(\$?)(\d{1,7}):(\$?)(\d{1,7}))(?![\w.(!\\])/gi;

function column(fixed: string, letters: string, by: number): string {
  const index = columnIndex(letters.toUpperCase()) + (fixed ? 0 : by);
  return fixed + columnName((index + mostColumns) % mostColumns);
}
const row = (fixed: string, number: string, by: number): string =>
  fixed + String(fixed ? number : ((Number(number) - 1 + by + mostRows) % mostRows) + 1);

/** A formula as a cell has it that stands so many rows and columns away: references without "$" go along. */
export const shiftFormula = (formula: string, rows: number, columns: number): string =>
  formula.replace(parts, (whole: string, ...found: (string | undefined)[]) => {
    const [colFixed = '', col, rowFixed = '', number, firstFixed = '', first, lastFixed = '', last] = found;
    const [topFixed = '', top, endFixed = '', end] = found.slice(8);
    if (col && number) return column(colFixed, col, columns) + row(rowFixed, number, rows);
    if (first && last) return `${column(firstFixed, first, columns)}:${column(lastFixed, last, columns)}`;
    if (top && end) return `${row(topFixed, top, rows)}:${row(endFixed, end, rows)}`;
    return whole;
  });
