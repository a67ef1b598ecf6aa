import { g_R1C1Mode, setR1C1Mode } from '../../common/base/globals.ts';
import { gc_nMaxCol0, gc_nMaxRow0 } from './limits.ts';
import { c_oKweSelectionType, FixedBound, Range } from './Range.ts';
import { g_oRangeCache } from './rangeCache.ts';
import { shiftReferences } from './shiftReferences.ts';

// People may name cells by the numbers of their rows and columns: R1C1 is the first cell, R[-1]C the one above. Formulas are
// kept with letters all the same: only what somebody reads and types has numbers.

/** Runs something while references have numbers, or letters. */
export function executeInR1C1Mode<Result>(isR1C1: boolean, action: () => Result): Result {
  const before = g_R1C1Mode;
  setR1C1Mode(isR1C1);
  try {
    return action();
  } finally {
    setR1C1Mode(before);
  }
}

interface Place {
  readonly row: number;
  readonly col: number;
}

/** Cells as a formula of one cell names them. */
export function referenceName(range: Range, { row, col }: Place): string {
  if (!g_R1C1Mode) return range.getName();
  const { c1, r1, c2, r2, fixed } = range;
  const bound = (letter: string, index: number, from: number, isFixed: number): string => {
    if (isFixed) return `${letter}${index + 1}`;
    return index === from ? letter : `${letter}[${index - from}]`;
  };
  const kind = range.getType();
  const hasRows = kind !== c_oKweSelectionType.RangeCol;
  const hasCols = kind !== c_oKweSelectionType.RangeRow && kind !== c_oKweSelectionType.RangeMax;
  const corner = (r: number, c: number, fixedRow: number, fixedCol: number): string =>
    (hasRows ? bound('R', r, row, fixed & fixedRow) : '') + (hasCols ? bound('C', c, col, fixed & fixedCol) : '');
  const first = corner(r1, c1, FixedBound.r1, FixedBound.c1);
  const last = corner(r2, c2, FixedBound.r2, FixedBound.c2);
  return first === last ? first : `${first}:${last}`;
}

const rowPart = String.raw`R(?:\[-?\d{1,7}\]|\d{1,7})?`;
const colPart = String.raw`C(?:\[-?\d{1,5}\]|\d{1,5})?`;
/** What numbered references look like. */
export const numberedCells = [rowPart + colPart, rowPart, colPart].map((part) => `${part}(?::${part})?`).join('|');
const lettered = String.raw`\$?[A-Z]{1,3}\$?[1-9]\d{0,6}(?::\$?[A-Z]{1,3}\$?[1-9]\d{0,6})?|\$?[A-Z]{1,3}:\$?[A-Z]{1,3}|\$?\d+:\$?\d+`;
/** Texts, names in quotes and what stands in brackets stay as they are. */
const tokensOf = (cells: string): RegExp =>
  new RegExp(
    String.raw`"(?:[^"]|"")*"?|'(?:[^']|'')*'|(?<![\p{L}\p{M}\p{N}_.$\]])(${cells})(?![\p{L}\p{M}\p{N}_.(![])|\[(?:[^[\]']|'.|\[(?:[^[\]']|'.)*\])*\]`,
    'giu',
  );
const numberedTokens = tokensOf(numberedCells);
const letteredTokens = tokensOf(lettered);
const bounds = /([RC])(?:\[(-?\d+)\]|(\d+))?/gi;

/** The cells of a numbered reference. Null where the sheet has none there. */
function readNumbered(text: string, { row, col }: Place): Range | null {
  const range = new Range(0, 0, gc_nMaxCol0, gc_nMaxRow0);
  const ends = text.split(':');
  for (const [place, end] of [ends[0]!, ends.at(-1)!].entries())
    for (const [, letter = '', offset, number] of end.matchAll(bounds)) {
      const isRow = letter.toUpperCase() === 'R';
      const index = number ? Number(number) - 1 : (isRow ? row : col) + Number(offset ?? 0);
      if (index < 0 || index > (isRow ? gc_nMaxRow0 : gc_nMaxCol0)) return null;
      const name = `${isRow ? 'r' : 'c'}${place + 1}` as 'r1' | 'r2' | 'c1' | 'c2';
      range[name] = index;
      if (number) range.fixed |= FixedBound[name];
    }
  return range.normalize(true);
}

/** A formula of a cell, or a part of it, as people see it. */
export function toShownReferences(text: string, place: Place): string {
  if (!g_R1C1Mode) return text;
  return text.replace(letteredTokens, (token: string, cells?: string) => {
    const range = cells === undefined ? null : g_oRangeCache.getKweRange(cells);
    return range ? referenceName(range, place) : token;
  });
}

/** What somebody has typed, with letters in its references. */
export function toKeptReferences(text: string, place: Place): string {
  if (!g_R1C1Mode) return text;
  return text.replace(numberedTokens, (token: string, cells?: string) =>
    cells === undefined ? token : (readNumbered(cells, place)?.getName() ?? '#REF!'),
  );
}

// What belongs to several cells has formulas that speak of the first of them. People read and type them for the active cell.

export const shownFor = (formula: string, first: Place, active: Place): string =>
  toShownReferences(shiftReferences(formula, active.row - first.row, active.col - first.col, true), active);

export const keptFor = (typed: string, first: Place, active: Place): string =>
  shiftReferences(toKeptReferences(typed, active), first.row - active.row, first.col - active.col, true);
