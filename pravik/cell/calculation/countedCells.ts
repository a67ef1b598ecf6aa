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

/** Columns or rows that a formula counts, from the first one of some cells on. */
export interface CountedCells {
  readonly ws: Worksheet;
  readonly cells: Range;
  /** How far behind the first one that is which it finds. */
  readonly place: number;
  readonly isHorizontal: boolean;
}

/** What a formula counts, where it spells out the number. */
export function countedCells(formula: string, own: Worksheet): CountedCells[] {
  const found: CountedCells[] = [];
  const collect = (node: Node | null): void => {
    if (!node) return;
    const known = node.kind === 'call' ? counting[node.name] : undefined;
    if (known && node.kind === 'call') {
      const number = node.args[known.number];
      const place = number?.kind === 'value' && typeof number.value === 'number' ? Math.trunc(number.value) - 1 : -1;
      const cells = place < 0 ? null : cellsOf(node.args[known.cells], own);
      if (cells?.ws) found.push({ ws: cells.ws, cells: cells.range, place, isHorizontal: known.isHorizontal });
    }
    for (const part of partsOf(node)) collect(part);
  };
  collect(parseOnce(formula));
  return found;
}

/**
 * Whether another column or row has the number when some are inserted at a place, or removed there. What comes before the first one
 * moves all of them; where none is left, the formula has an error.
 */
export function isMiscounted({ cells, place, isHorizontal }: CountedCells, changed: Range, isInsert: boolean): boolean {
  const first = isInsert ? 1 : 0;
  if (place < first || (!isInsert && changed.containsRange(cells))) return false;
  const { r1, c1, r2, c2 } = cells;
  const counted = isHorizontal ? new Range(c1 + first, r1, c1 + place, r2) : new Range(c1, r1 + first, c2, r1 + place);
  const at = changed.clone();
  if (isInsert && isHorizontal) at.c2 = at.c1;
  else if (isInsert) at.r2 = at.r1;
  return at.isIntersect(counted);
}
