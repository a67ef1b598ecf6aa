import { g_oDefaultCultureInfo } from '../../common/numbers/culture.ts';
import { gc_nMaxRow0 } from '../base/limits.ts';
import { c_oKweSelectionType, Range } from '../base/Range.ts';
import { shiftReferences } from '../base/shiftReferences.ts';
import { moveReferences } from '../calculation/rewriteFormula.ts';
import type { Reading } from '../dependencies/nodes.ts';
import { sheetHistory } from '../history/SpreadsheetHistory.ts';
import type { Cell } from '../sheet/cells/Cell.ts';
import { formulaEngine } from '../sheet/cells/formulaServices.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { isAnyFilled, regionAround } from './dataEdges.ts';
import { lastBeforeSums } from './lastBeforeSums.ts';
import { filledIn, isAmountAsText, isAny, isNumber, readBy } from './listCells.ts';
import { fromNames, isReadByAll, withoutTitle } from './listHeadings.ts';
import { signsIn } from './showLikeAbove.ts';

// Totals of lists, which are no entries.

const total = /^(?:SUM|AVERAGE|COUNT|MAX|MIN|SUBTOTAL)\((?:\d+,)?(\$?[A-Z]+\$?\d+(?::\$?[A-Z]+\$?\d+)?)\)$/i;

/** The cells that a total is about, wherever they stand; null for any other cell. */
export function cellsInTotal(cell: Cell): Range | null {
  const name = total.exec(cell.getFormula())?.[1];
  return (name && cell.ws.getRange2(name)?.bbox) || null;
}

/** What adds up numbers alone. SUBTOTAL counts texts, too, where 3 or 103 asks for that. */
const plainTotal = /^(?:(?:SUM|AVERAGE|COUNT|MAX|MIN)\(|SUBTOTAL\((?!(?:10)?3,))[^()]*\)$/i;
export const isPlainTotal = (formula: string): boolean => plainTotal.test(formula);

/** Whether a total of numbers is about a cell and others. */
export const isInTotal = (ws: Worksheet, row: number, col: number): boolean =>
  ws.workbook.dependencyFormulas
    .readersAt(ws, row, col)
    .ranges.some(({ users }) =>
      [...users].some((user) =>
        user.ws
          .getCell3(user.row, user.col)
          .ofFirstCell((cell) => plainTotal.test(cell.getFormula()) && cellsInTotal(cell) !== null),
      ),
    );

/** What adds up a list by conditions, which others of its columns have to meet. */
const conditionalTotal = /^(?:SUM|AVERAGE)IFS\(([^(),]+),|^(?:SUM|AVERAGE)IF\([^()]*,([^(),"]+:[^(),"]+)\)$/i;
/** So many cells are looked for that a total leaves out. */
const mostLeftOut = 20;

/** Whether nothing stands above a cell of a column: there, sizes or days may name it. */
const isOnTop = ({ ws, nRow, nCol }: Cell): boolean =>
  nRow === 0 || !isAny(ws, new Range(nCol, 0, nCol, nRow - 1), (cell) => cell.hasContent());

/** The cells among those of a total whose amounts are texts: it doesn't count them. Who adds up a whole column means no heading. */
export function textsInTotal(cell: Cell): Reading[] {
  const { ws, nRow, nCol } = cell;
  const formula = cell.getFormula();
  const [, ofSeveral, ofOne] = conditionalTotal.exec(formula) ?? [];
  const added = plainTotal.test(formula) ? formula : (ofSeveral ?? ofOne);
  const found: Reading[] = [];
  const read = added ? (formulaEngine.readingsOf?.(added, ws, nRow, nCol) ?? []) : [];
  for (const { ws: sheet, range } of read) {
    const isWhole = range.getType() === c_oKweSelectionType.RangeCol;
    sheet.getRange3(range.r1, range.c1, range.r2, range.c2)._foreachNoEmpty((one, row, col) => {
      if (isAmountAsText(one) && !(isWhole && isOnTop(one)))
        found.push({ ws: sheet, range: new Range(col, row, col, row) });
      return found.length >= mostLeftOut || undefined;
    });
  }
  return found;
}

const sum = /^(?:SUM|AVERAGE)\([^()]*\)$/i;

/**
 * The signs of the currencies that a total adds up. Letters are one where the reader's own money has them, such as "kr"; others say
 * nothing new: "EUR" is the same as "€".
 */
export function currenciesInTotal(cell: Cell): string[] {
  const { ws, nRow, nCol } = cell;
  const formula = cell.getFormula();
  if (!sum.test(formula)) return [];
  const formats = new Set<string>();
  for (const { ws: sheet, range } of formulaEngine.readingsOf?.(formula, ws, nRow, nCol) ?? [])
    sheet.getRange3(range.r1, range.c1, range.r2, range.c2)._foreachNoEmpty((one) => {
      if (isNumber(one) && one.getNumberValue() !== 0) formats.add(one.getNumFormatStr());
    });
  const own = g_oDefaultCultureInfo.CurrencySymbol.replace(/[\s.]/g, '');
  const currencyIn = (signs: string): readonly string[] =>
    signs === own ? [own] : (/\p{Sc}/u.exec(signs.normalize('NFKC')) ?? []);
  return [...new Set(Array.from(formats, signsIn).flatMap(currencyIn))];
}

/** Cells that a formula names one by one, as a list where they are one: =B2+B3+B4. */
function joinCells(cells: readonly Range[]): readonly Range[] {
  const [first, ...others] = cells;
  if (!first || !others.length || !cells.every((one) => one.isOneCell() && one.c1 === first.c1)) return cells;
  const all = others.reduce((list, one) => list.union(one), first);
  return new Set(cells.map(({ r1 }) => r1)).size === all.getHeight() ? [all] : cells;
}

/** What a cell's formula reads of its own sheet, if all of that stands above its row. */
function rowsAbove({ ws, nRow, nCol }: Cell, formula: string): readonly Range[] {
  const ranges = readBy(ws, formula, nRow, nCol);
  return ranges.some(({ r2 }) => r2 >= nRow) ? [] : ranges;
}

/**
 * The entries of a list between the totals of its groups, each group for itself: sorted among others, a total would be about other
 * rows. What stands alone above those that it adds is the title of its group; behind another group, all that stands there names them.
 */
export function groupsIn(sheet: Worksheet, range: Range): Range[] {
  const { c1, r1, c2, r2 } = range;
  // Without a total below, an entry of two columns that lacks its amount looks like a title.
  const endOfTitles = (row: number): number => (c2 > c1 + 1 ? row : r1);
  /** The totals, each with the first row that it adds. That of the last group stands below the range. */
  const totals = new Map<number, number>();
  sheet.forFormulasIn(new Range(c1, r1, c2, Math.min(gc_nMaxRow0, r2 + 1)), (_formula, cell) => {
    const { nRow, nCol } = cell;
    const cells = cellsInTotal(cell);
    if (!cells?.isIntersect(range) || cells.c1 !== nCol || cells.c2 !== nCol) return;
    totals.set(nRow, Math.min(totals.get(nRow) ?? nRow, cells.r2 < nRow ? cells.r1 : endOfTitles(nRow)));
  });
  if ([...totals.keys()].every((row) => row > r2)) return [range];
  const groups: Range[] = [];
  let first = r1;
  for (let row = r1; row <= r2 + 1; row++) {
    if (row <= r2 && !totals.has(row)) continue;
    const start = totals.get(row) ?? endOfTitles(row);
    const isTitle = (at: number): boolean => (at > r1 && start < row) || filledIn(sheet, range, at).columns.length < 2;
    while (first < start && isTitle(first)) first++;
    if (first < row) groups.push(new Range(c1, first, c2, row - 1));
    first = row + 1;
  }
  return groups;
}

/** So many rows below a list its totals may stand. */
const mostFreeRows = 3;

/**
 * A total may name the rows from the first number to the last one. Before rows are sorted, it takes in those that have none yet:
 * others may come there, and would no longer count.
 */
export function takeInEntries(sheet: Worksheet, rows: Range): void {
  const { c1, r1, c2, r2 } = rows;
  // Merged cells are not sorted.
  if (r2 === gc_nMaxRow0 || sheet.mergeManager.getAny(rows)) return;
  sheet.forFormulasIn(new Range(c1, r2 + 1, c2, Math.min(gc_nMaxRow0, r2 + mostFreeRows)), (_formula, cell) => {
    const cells = cellsInTotal(cell);
    const column = new Range(cell.nCol, r1, cell.nCol, r2);
    if (!cells?.isIntersect(column) || !cells.isOneCol()) return;
    const others = cells.difference(column);
    if (!others.length || others.some((part) => isAny(sheet, part, isNumber))) return;
    const all = cells.union(column);
    const grow = (range: Range): true => {
      [range.r1, range.r2] = [all.r1, all.r2];
      return true;
    };
    const name = sheet.getName();
    sheetHistory().ByItself(() => cell.changeFormula((formula) => moveReferences(formula, name, name, grow)));
  });
}

/** Columns of a list without the sums of its rows beside them, and what these lead to. */
export function withoutSums(sheet: Worksheet, { c1, r1, c2, r2 }: Range): Range {
  let end = c2;
  for (let col = c2; col > c1 + 1; col--) {
    const formulaAt = (at: number): string => sheet.getCell3(r2, at).ofFirstCell((cell) => cell.getFormula());
    const formula = formulaAt(col);
    if (!formula) break;
    if (shiftReferences(formulaAt(col - 1), 0, 1) === formula) continue;
    const read = readBy(sheet, formula, r2, col).filter((range) => range.r1 === r2 && range.r2 === r2);
    const columns = read.reduce((count, range) => count + range.getWidth(), 0);
    if (columns > 1 && Math.max(...read.map((range) => range.c2)) === col - 1) end = col - 1;
  }
  return new Range(c1, r1, end, r2);
}

/**
 * A list without the rows of totals below it, and what these lead to: formulas that read the rows above, and single values for
 * them or for all entries, such as a rate. Those that go on with the one above them, as a balance does, are entries of the list.
 */
export function withoutTotals(sheet: Worksheet, region: Range): Range {
  const { c1, c2, r1, r2 } = region;
  if (r2 - r1 < 3) return region;
  const lastEntry = lastBeforeSums(sheet, region);
  if (lastEntry < r2) return new Range(c1, r1, c2, lastEntry);
  const goesOn = ({ nRow, nCol }: Cell, formula: string): boolean =>
    sheet.getCell3(nRow - 1, nCol).ofFirstCell((above) => shiftReferences(above.getFormula(), 1, 0) === formula);
  const totals: { row: number; range: Range }[] = [];
  const isForAll = (at: number): boolean => at > r1 + 2 && isReadByAll(sheet, region, r1 + 1, at);
  /** Rows of which a formula below reads a cell by itself. */
  const readAlone = new Set<number>();
  let row = r2;
  for (; row > r1 + 1; row--) {
    let [isEmpty, isResult] = [true, false];
    sheet.getRange3(row, c1, row, c2)._foreachNoEmpty((cell) => {
      if (!cell.hasContent()) return;
      isEmpty = false;
      const formula = cell.getFormula();
      const read = rowsAbove(cell, formula).filter((range) => range.r1 >= r1 && range.c1 >= c1 && range.c2 <= c2);
      if (read.length === 0 || goesOn(cell, formula)) return;
      isResult = true;
      for (const range of joinCells(read)) if (range.r1 < range.r2) totals.push({ row, range });
      for (const range of read) if (range.r1 === range.r2) readAlone.add(range.r1);
    });
    if (!isResult && !isEmpty && !readAlone.has(row) && !isForAll(row)) break;
  }
  // What a total adds up goes on to the last row of the list that has something there.
  const isWhole = ({ c1: from, c2: to, r2: last }: Range): boolean =>
    last >= row || !isAnyFilled(sheet, last + 1, from, row, to);
  const first = totals.findLast(({ range }) => isWhole(range));
  let end = first ? first.row - 1 : r2;
  const isBehind = (at: number): boolean =>
    first ? at > first.range.r2 && (readAlone.has(at) || isForAll(at)) : isForAll(at);
  while (end > r1 && (isBehind(end) || !isAnyFilled(sheet, end, c1, end, c2))) end--;
  return new Range(c1, r1, c2, end);
}

/** The same without the title above a list, and without the totals below it. */
export function listAround(sheet: Worksheet, row: number, col: number): Range {
  const region = fromNames(sheet, withoutTitle(sheet, regionAround(sheet, row, col)));
  const list = withoutTotals(sheet, region);
  return row > list.r2 ? region : list;
}
