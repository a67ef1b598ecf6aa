import { Range } from '../base/Range.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { cellsOf } from './formatHint.ts';
import { type Node, parseOnce, partsOf } from './parse.ts';

interface Counting {
  /** Which arguments are the cells and the number. */
  readonly cells: number;
  readonly number: number;
  readonly isHorizontal: boolean;
}
/** Functions that find a column or a row of some cells by its number. */
const counting: Readonly<Record<string, Counting>> = {
  VLOOKUP: { cells: 1, number: 2, isHorizontal: true },
  HLOOKUP: { cells: 1, number: 2, isHorizontal: false },
  INDEX: { cells: 0, number: 2, isHorizontal: true },
};
/** Whether a formula may count columns, or rows: it takes longer to read it. */
export const mayCount = (formula: string, isHorizontal: boolean): boolean =>
  (isHorizontal ? /\b(?:VLOOKUP|INDEX)\(/i : /\bHLOOKUP\(/i).test(formula);

/** Columns or rows that a formula counts: when some come or go among them, it finds another one. */
export interface CountedCells {
  readonly ws: Worksheet;
  readonly range: Range;
  readonly isHorizontal: boolean;
}

/** What a formula counts: all behind the first column or row, up to that with the number that it spells out. */
export function countedCells(formula: string, own: Worksheet): CountedCells[] {
  const found: CountedCells[] = [];
  const collect = (node: Node | null): void => {
    if (!node) return;
    const known = node.kind === 'call' ? counting[node.name] : undefined;
    if (known && node.kind === 'call') {
      const number = node.args[known.number];
      const last = number?.kind === 'value' && typeof number.value === 'number' ? Math.trunc(number.value) - 1 : 0;
      const cells = last > 0 ? cellsOf(node.args[known.cells], own) : null;
      if (cells?.ws) {
        const { isHorizontal } = known;
        const { r1, c1, r2, c2 } = cells.range;
        const range = isHorizontal ? new Range(c1 + 1, r1, c1 + last, r2) : new Range(c1, r1 + 1, c2, r1 + last);
        found.push({ ws: cells.ws, range, isHorizontal });
      }
    }
    for (const part of partsOf(node)) collect(part);
  };
  collect(parseOnce(formula));
  return found;
}
