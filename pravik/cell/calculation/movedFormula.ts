import { gc_nMaxCol0, gc_nMaxRow0 } from '../base/limits.ts';
import { FixedBound } from '../base/Range.ts';
import { chainOf, type Node, parseFormula, rangeNode } from './parse.ts';

/**
 * The parts of a formula that is written for another cell, so many rows and columns before. What leaves the sheet comes in
 * again at its other side. The text is read only once for all cells.
 */
export function movedFormula(text: string, rows: number, cols: number): Node | null {
  const node = parseFormula(text);
  return node && (rows !== 0 || cols !== 0) ? moved(node, rows, cols) : node;
}

const around = (index: number, last: number): number => (index + last + 1) % (last + 1);

function moved(node: Node, rows: number, cols: number): Node {
  const move = <Part extends Node | null>(part: Part): Node | Part => part && moved(part, rows, cols);
  switch (node.kind) {
    case 'range': {
      const { sheet, range, fixed } = node;
      if (fixed === FixedBound.all) return node;
      const row = (index: number, bound: number): number => (fixed & bound ? index : around(index + rows, gc_nMaxRow0));
      const col = (index: number, bound: number): number => (fixed & bound ? index : around(index + cols, gc_nMaxCol0));
      const { c1, r1, c2, r2 } = FixedBound;
      return rangeNode(sheet, [col(range.c1, c1), row(range.r1, r1), col(range.c2, c2), row(range.r2, r2)], fixed);
    }
    case 'call':
      return { ...node, args: node.args.map(move) };
    case 'apply':
      return { ...node, target: move(node.target), args: node.args.map(move) };
    case 'sign':
      return { ...node, value: move(node.value) };
    case 'union':
      return { ...node, parts: node.parts.map(move) };
    case 'pair': {
      const { start, links } = chainOf(node);
      return links.reduce(
        (first, { sign, second }) => ({ kind: 'pair', sign, first, second: move(second) }),
        move(start),
      );
    }
    default:
      return node;
  }
}
