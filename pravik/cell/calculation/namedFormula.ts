import { shiftReferences } from '../base/shiftReferences.ts';
import { movedFormula } from './movedFormula.ts';
import { type Node, parseFormula } from './parse.ts';

/** Whether a name means other cells wherever it is used. */
const areRelative = new Map<string, boolean>();
const mostKnown = 10_000;

export function isRelativeName(text: string): boolean {
  let isRelative = areRelative.get(text);
  if (isRelative === undefined) {
    isRelative = shiftReferences(text, 1, 1, true) !== text;
    if (areRelative.size >= mostKnown) areRelative.clear();
    areRelative.set(text, isRelative);
  }
  return isRelative;
}

/**
 * What a name stands for in a cell. References without a "$" are written for the first cell of a sheet, and count from the
 * cell that uses the name: the last column is the one to its left.
 */
export const namedFormula = (text: string, row: number, col: number): Node | null =>
  isRelativeName(text) ? movedFormula(text, row, col) : parseFormula(text);
