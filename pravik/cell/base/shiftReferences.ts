import { columnIndex, columnName } from '../../common/base/columnNames.ts';
import { gc_nMaxCol0, gc_nMaxRow0 } from './limits.ts';

/** Texts, names of sheets and of table columns, and words: with what follows a word, for functions and sheets are no cells. */
const tokens =
  /"(?:[^"]|"")*"|'(?:[^']|'')*'|\[(?:[^\]']|'.)*\]|([$\p{L}\p{M}\p{N}_.?\\]+)(?::([$\p{L}\p{M}\p{N}_.?\\]+))?([(!])?/gu;
const cell = /^(\$?)([A-Za-z]{1,3})(\$?)([1-9]\d{0,6})$/;
const column = /^(\$?)([A-Za-z]{1,3})$/;
const row = /^(\$?)([1-9]\d{0,6})$/;

const lost = '#REF!';

const within = (index: number, last: number, isRound: boolean): number | null => {
  if (isRound) return (index + last + 1) % (last + 1);
  return index >= 0 && index <= last ? index : null;
};

/**
 * Moves what a formula's text names by so many rows and columns, but for what is fixed with a "$". What leaves the sheet is
 * lost, or comes in again at its other side.
 */
export function shiftReferences(text: string, rows: number, cols: number, isRound = false): string {
  const shiftColumn = (sign: string, letters: string): string | null => {
    if (sign) return sign + letters;
    const index = within(columnIndex(letters) + cols, gc_nMaxCol0, isRound);
    return index === null ? null : columnName(index);
  };
  const shiftRow = (sign: string, digits: string): string | null => {
    if (sign) return sign + digits;
    const index = within(Number(digits) - 1 + rows, gc_nMaxRow0, isRound);
    return index === null ? null : String(index + 1);
  };
  const shiftCell = (word: string): string => {
    const [, sign1 = '', letters = '', sign2 = '', digits = ''] = cell.exec(word) ?? [];
    if (!letters || columnIndex(letters) > gc_nMaxCol0 || Number(digits) > gc_nMaxRow0 + 1) return word;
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
  return text.replace(tokens, (token, first: string | undefined, second: string | undefined, next, at: number) => {
    if (first === undefined) return token;
    if (next) {
      // A cell may go up to what a function gives, or to one that says its sheet again. Sheets go up to others, too.
      const isCell = second !== undefined && (next === '(' || first.includes('$') || text[at - 1] === '!');
      return isCell ? shiftCell(first) + token.slice(first.length) : token;
    }
    if (second === undefined) return shiftCell(first);
    return (
      shiftPair([first, second], column, shiftColumn) ??
      shiftPair([first, second], row, shiftRow) ??
      `${shiftCell(first)}:${shiftCell(second)}`
    );
  });
}
