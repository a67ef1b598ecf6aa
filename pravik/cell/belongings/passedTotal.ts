import { CellBase } from '../base/CellBase.ts';
import { Range } from '../base/Range.ts';
import { mayReadSeveral } from '../calculation/mayReadSeveral.ts';
import { formulaEngine } from '../sheet/cells/formulaServices.ts';
import { MovedCells, stretch } from './cellChange.ts';

/** The cells over which a block goes to its place in the same rows or columns. */
function passedBy({ sheet, target, from, to, offset, isCopy }: MovedCells): Range | null {
  if (isCopy || sheet !== target || (offset.row !== 0 && offset.col !== 0)) return null;
  const [head, tail] = offset.row + offset.col > 0 ? [from, to] : [to, from];
  const isSideways = offset.col !== 0;
  const [first, last] = isSideways ? [head.c2 + 1, tail.c1 - 1] : [head.r2 + 1, tail.r1 - 1];
  if (first > last) return null;
  return isSideways ? new Range(first, from.r1, last, from.r2) : new Range(from.c1, first, from.c2, last);
}

/** The cell of a total that reads a block together with other cells, and behind which that goes. */
function totalPassedBy(change: MovedCells): CellBase | null {
  const { sheet, from, offset } = change;
  const passed = passedBy(change);
  if (!passed) return null;
  const isCandidate = mayReadSeveral(sheet);
  const isTotal = (text: string, row: number, col: number): boolean =>
    isCandidate(text) &&
    (formulaEngine.readingsOf?.(text, sheet, row, col) ?? []).some(({ ws, range }) => {
      const stretched = range.clone();
      const isBeside = ws === sheet && !range.contains(col, row);
      return isBeside && stretch(stretched, from, offset) && stretched.contains(col, row);
    });
  let total: CellBase | null = null;
  sheet.forEachFormula((_formula, cell) => {
    if (!total && isTotal(cell.getFormula(), cell.nRow, cell.nCol)) total = new CellBase(cell.nRow, cell.nCol);
  }, passed);
  return total;
}

/**
 * How names, charts and rules follow a block, before anything else does. One that goes behind a total of its cells leaves them as it
 * leaves that: they would take in the total.
 */
export function moveOfNames(change: MovedCells): MovedCells {
  const total = totalPassedBy(change);
  if (!total) return change;
  const { sheet, from, offset, target, isCopy, taken } = change;
  return new MovedCells(sheet, from, offset, target, isCopy, taken, total);
}
