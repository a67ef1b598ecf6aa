import { CellValueType } from '../../../common/numbers/constants.ts';
import { gc_nMaxRow0 } from '../../base/limits.ts';
import { Range } from '../../base/Range.ts';
import { GrownRows } from '../../belongings/cellChange.ts';
import { moveReferences } from '../../calculation/rewriteFormula.ts';
import type { Cell } from '../../sheet/cells/Cell.ts';
import { formulaEngine } from '../../sheet/cells/formulaServices.ts';
import type { Worksheet } from '../../sheet/Worksheet.ts';
import { followGrowth, joinBalances } from '../../tables/growTable.ts';
import { regionAround } from '../dataEdges.ts';

// Whoever puts more numbers between a list and its total wants them to count.

/** The sum and the like of one cell so far. */
const totalOfOne =
  /^(?:SUM|AVERAGE|MIN|MAX|COUNT|PRODUCT|MEDIAN|SUBTOTAL)\((?:\d+,)?\$?[A-Z]+\$?\d+:\$?[A-Z]+\$?\d+\)$/;

/** A total whose cells end before empty ones that stand before the total itself. */
interface TotalGrowth {
  readonly row: number;
  readonly col: number;
  readonly counted: Range;
  readonly added: Range;
}

const isAny = (ws: Worksheet, { r1, c1, r2, c2 }: Range, check: (cell: Cell) => boolean): boolean =>
  ws.getRange3(r1, c1, r2, c2)._foreachNoEmpty((cell) => check(cell) || undefined) === true;

/** The cells of its own sheet that a formula reads together. */
function listsReadBy(cell: Cell): Range[] {
  const { ws, nRow, nCol } = cell;
  const formula = cell.getFormula();
  const read = formula ? (formulaEngine.readingsOf?.(formula, ws, nRow, nCol) ?? []) : [];
  const isOfOne = totalOfOne.test(formula);
  return read.flatMap(({ ws: sheet, range }) => (sheet === ws && (isOfOne || !range.isOneCell()) ? range : []));
}

/** Whole rows are looked at as far as most lists are wide, and so many free rows may lie before a total. */
const [mostColumns, mostFreeRows] = [50, 50];

const hasContent = (cell: Cell): boolean => cell.hasContent();

/** The first filled cell below some others, where it isn't far. */
function nextBelow(ws: Worksheet, row: number, col: number): Cell | null {
  let found: Cell | null = null;
  ws.getRange3(row, col, Math.min(gc_nMaxRow0, row + mostFreeRows), col)._foreachNoEmpty((cell) => {
    if (!cell.hasContent()) return undefined;
    found = cell.clone();
    return true;
  });
  return found;
}

function totalsAfter(ws: Worksheet, { r1, c1, r2, c2 }: Range): TotalGrowth[] {
  const found: TotalGrowth[] = [];
  const add = (cell: Cell, added: Range, isBefore: (counted: Range) => boolean): void => {
    const counted = listsReadBy(cell).find(isBefore);
    if (counted) found.push({ row: cell.nRow, col: cell.nCol, counted, added });
  };
  for (let col = c1; col <= Math.min(c2, c1 + mostColumns); col++) {
    const added = new Range(col, r1, col, r2);
    const total = isAny(ws, added, hasContent) ? null : nextBelow(ws, r2 + 1, col);
    // Several rows may have been inserted, which are filled one by one.
    const isBefore = (counted: Range): boolean =>
      counted.c1 === col &&
      counted.c2 === col &&
      counted.r2 < r1 &&
      (counted.r2 === r1 - 1 || !isAny(ws, new Range(col, counted.r2 + 1, col, r1 - 1), hasContent));
    if (total?.isFormula()) add(total, added, isBefore);
  }
  ws.getRange3(r1, c2 + 1, r2, c2 + 1)._foreachNoEmpty((cell, row) => {
    // Beside long columns, most formulas name single cells: there is no need to read them all.
    if (!cell.isFormula() || !cell.getFormula().includes(':')) return;
    const added = new Range(c1, row, c2, row);
    if (!isAny(ws, added, hasContent))
      add(cell, added, (range) => range.r1 === row && range.r2 === row && range.c2 === c1 - 1);
  });
  return found;
}

/** A list whose total begins with the cells right below some empty ones, which stand right below the heading. */
type ListStart = Pick<TotalGrowth, 'counted' | 'added'>;

function startsBelow(ws: Worksheet, { r1, c1, r2, c2 }: Range): ListStart[] {
  const found: ListStart[] = [];
  for (let col = c1; r1 > 0 && col <= Math.min(c2, c1 + mostColumns); col++) {
    const first = new Range(col, r2 + 1, col, r2 + 1);
    const added = new Range(col, r1, col, r2);
    const isHeading = (cell: Cell): boolean => cell.getType() === CellValueType.String && !cell.isNullTextString();
    const hasNumber = (cell: Cell): boolean => cell.getType() === CellValueType.Number && !cell.isNullText();
    if (!isAny(ws, first, hasNumber) || !isAny(ws, new Range(col, r1 - 1, col, r1 - 1), isHeading)) continue;
    if (isAny(ws, added, (one) => one.hasContent())) continue;
    const readers = ws.workbook.dependencyFormulas.readersOf([{ ws, range: first }]);
    const totals = readers.filter((one) => one.ws === ws && one.col === col && one.row > r2 + 1);
    const counted = totals
      .flatMap(({ row }) => ws.getCell3(row, col).ofFirstCell(listsReadBy))
      .find((range) => range.c1 === col && range.c2 === col && range.r1 === r2 + 1);
    if (counted) found.push({ counted, added });
  }
  return found;
}

/** Lets all that names the rows of a list take in new ones before or behind them. */
function growList(ws: Worksheet, { counted, added }: ListStart): void {
  const isBelow = added.r1 > counted.r2;
  const { c1, r1, c2 } = regionAround(ws, counted.r2, counted.c1);
  const list = new Range(c1, Math.max(r1, Math.min(counted.r1, added.r1) - 1), c2, counted.r2);
  const growth = new GrownRows(ws, list, counted.r1, Math.max(counted.r2, added.r2), isBelow ? counted.r1 : added.r1);
  followGrowth(ws, growth, added);
}

/** A number that counts: what is said of the others, such as another total, is none of them. */
const isEntry = (cell: Cell, counted: Range): boolean =>
  cell.getType() === CellValueType.Number && !listsReadBy(cell).some((range) => range.isIntersect(counted));

/** Lets a total count the cells before it, too. */
function growTotal(ws: Worksheet, { row, col, counted, added }: TotalGrowth): void {
  const name = ws.getName();
  ws._getCell(row, col, (cell) => {
    const formula = moveReferences(cell.getFormula(), name, name, (range) => {
      if (range.isEqual(counted)) [range.r2, range.c2] = [added.r2, added.c2];
      return true;
    });
    if (formula !== cell.getFormula()) cell.setFormula(formula);
  });
}

/**
 * Puts something into cells. The totals right behind them count the numbers that come into empty ones. Where these are new rows
 * of a list, whatever else names all of its rows takes them in, too: a tax or a report would be about other amounts.
 */
export function changeBeforeTotals(ws: Worksheet, places: readonly Range[], change: () => void): void {
  // On a protected sheet, an entry changes nothing beside itself.
  const free = ws.getSheetProtection() ? [] : places;
  const totals = free.flatMap((place) => totalsAfter(ws, place));
  const starts = free.flatMap((place) => startsBelow(ws, place));
  change();
  joinBalances(ws, free);
  const isGrown = ({ added, counted }: ListStart): boolean => isAny(ws, added, (cell) => isEntry(cell, counted));
  const grown = totals.filter(isGrown);
  const begun = starts.find(isGrown);
  if (begun) growList(ws, begun);
  else if (grown.length === 0) return;
  const followed = new Set<string>();
  for (const total of grown) {
    growTotal(ws, total);
    const { row, counted, added } = total;
    const key = `${counted.r1} ${added.r2}`;
    if (row === added.r1 || followed.has(key)) continue;
    followed.add(key);
    growList(ws, total);
  }
  ws.workbook.sortDependency();
}
