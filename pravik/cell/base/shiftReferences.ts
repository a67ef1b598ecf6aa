import { columnIndex, columnName } from '../../common/base/columnNames.ts';
import { gc_nMaxCol0, gc_nMaxRow0 } from './limits.ts';
import { FixedBound } from './Range.ts';
import { scanCell, scanned } from './scanCell.ts';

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

/** Whether a letter can be in a word, by its number; that of the last one for all that stands behind it. */
const areInWords = Uint8Array.from({ length: 128 }, (_, code) => (/[$\w.?\\]/.test(String.fromCharCode(code)) ? 1 : 0));
const wordEnd = (text: string, start: number): number => {
  let end = start;
  while (areInWords[text.charCodeAt(end)] === 1) end++;
  return end;
};
/** Signs that set more apart than words do, and letters that only few formulas have. */
const isSpecial = /['[\]\u0080-\uffff]/;

/** Moves the cells of a formula that names nothing but single ones and blocks, as most do. Null for any other. */
function shiftPlain(text: string, rows: number, cols: number, isRound: boolean): string | null {
  if (isSpecial.test(text)) return null;
  let moved = '';
  let copied = 0;
  for (let at = 0; at < text.length; at++) {
    if (text[at] === '"') {
      at = text.indexOf('"', at + 1);
      if (at < 0) return null;
    }
    const end = wordEnd(text, at);
    if (end === at) continue;
    const next = text[end];
    const isCell = scanCell(text, at) === end;
    // Whole rows and columns, and cells up to what something gives.
    if (next === ':' && !(isCell && isCellAt(text, end + 1))) return null;
    if (isCell && next !== '(' && next !== '!' && scanned.col <= gc_nMaxCol0 && scanned.row <= gc_nMaxRow0) {
      const { fixed } = scanned;
      const col = fixed & FixedBound.c1 ? scanned.col : within(scanned.col + cols, gc_nMaxCol0, isRound);
      const row = fixed & FixedBound.r1 ? scanned.row : within(scanned.row + rows, gc_nMaxRow0, isRound);
      const name =
        col === null || row === null
          ? lost
          : `${fixed & FixedBound.c1 ? '$' : ''}${columnName(col)}${fixed & FixedBound.r1 ? '$' : ''}${row + 1}`;
      moved += text.slice(copied, at) + name;
      copied = end;
    } else if (!isCell && cell.test(text.slice(at, end))) return null;
    at = end;
  }
  return moved + text.slice(copied);
}
function isCellAt(text: string, at: number): boolean {
  const { row, col, fixed } = scanned;
  const end = scanCell(text, at);
  Object.assign(scanned, { row, col, fixed });
  return end !== 0 && end === wordEnd(text, at) && text[end] !== '(' && text[end] !== '!' && text[end] !== ':';
}

/** Whether a formula's text is another one so many rows further down. */
export function isShifted(text: string, other: string, rows: number): boolean {
  if (isSpecial.test(text) || text.includes('"')) return shiftReferences(text, rows, 0) === other;
  let [at, place] = [0, 0];
  while (at < text.length && place < other.length) {
    const end = wordEnd(text, at);
    if (end === at) {
      if (text[at++] !== other[place++]) return false;
      continue;
    }
    const next = text[end];
    const isCell = scanCell(text, at) === end && next !== '(' && next !== '!';
    // Whole rows and columns, and cells up to what something gives.
    if (next === ':' && !(isCell && isCellAt(text, end + 1))) return shiftReferences(text, rows, 0) === other;
    const otherEnd = wordEnd(other, place);
    if (isCell) {
      const { row, col, fixed } = scanned;
      const isSame = scanCell(other, place) === otherEnd && scanned.col === col && scanned.fixed === fixed;
      if (!isSame || scanned.row !== (fixed & FixedBound.r1 ? row : row + rows)) return false;
    } else if (text.slice(at, end) !== other.slice(place, otherEnd)) return false;
    [at, place] = [end, otherEnd];
  }
  return at === text.length && place === other.length;
}

/**
 * Moves what a formula's text names by so many rows and columns, but for what is fixed with a "$". What leaves the sheet is
 * lost, or comes in again at its other side.
 */
export function shiftReferences(text: string, rows: number, cols: number, isRound = false): string {
  const plain = shiftPlain(text, rows, cols, isRound);
  if (plain !== null) return plain;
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
