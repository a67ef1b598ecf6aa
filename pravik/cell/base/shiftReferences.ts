import { columnIndex, columnName } from './columnNames.ts';
import { gc_nMaxCol0, gc_nMaxRow0 } from './limits.ts';

/** Texts, names of sheets and of table columns, and words: with what follows a word, for functions and sheets are no cells. */
const tokens = /"(?:[^"]|"")*"|'(?:[^']|'')*'|\[[^\]]*\]|([$\w.]+)(?::([$\w.]+))?([(!])?/g;
const cell = /^(\$?)([A-Za-z]{1,3})(\$?)([1-9]\d{0,6})$/;
const column = /^(\$?)([A-Za-z]{1,3})$/;
const row = /^(\$?)([1-9]\d{0,6})$/;

const lost = '#REF!';

/** Moves what a formula's text names by so many rows and columns, but for what is fixed with a "$". */
export function shiftReferences(text: string, rows: number, cols: number): string {
  const shiftColumn = (sign: string, letters: string): string | null => {
    if (sign) return sign + letters;
    const index = columnIndex(letters) + cols;
    return index >= 0 && index <= gc_nMaxCol0 ? columnName(index) : null;
  };
  const shiftRow = (sign: string, digits: string): string | null => {
    if (sign) return sign + digits;
    const index = Number(digits) - 1 + rows;
    return index >= 0 && index <= gc_nMaxRow0 ? String(index + 1) : null;
  };
  const shiftCell = (word: string): string => {
    const [, sign1 = '', letters = '', sign2 = '', digits = ''] = cell.exec(word) ?? [];
    if (!letters || columnIndex(letters) > gc_nMaxCol0) return word;
    const first = shiftColumn(sign1, letters);
    const second = shiftRow(sign2, digits);
    return first === null || second === null ? lost : first + second;
  };
  /** Whole columns or rows; undefined for other pairs of words. */
  const shiftPair = (words: readonly [string, string], kind: RegExp, shift: typeof shiftRow): string | undefined => {
    const parts = words.map((word) => kind.exec(word));
    if (!parts[0] || !parts[1]) return undefined;
    const [first, second] = parts.map((part) => shift(part![1]!, part![2]!));
    return typeof first === 'string' && typeof second === 'string' ? `${first}:${second}` : lost;
  };
  return text.replace(tokens, (token, first?: string, second?: string, next?: string) => {
    if (first === undefined || next) return token;
    if (second === undefined) return shiftCell(first);
    return (
      shiftPair([first, second], column, shiftColumn) ??
      shiftPair([first, second], row, shiftRow) ??
      `${shiftCell(first)}:${shiftCell(second)}`
    );
  });
}
