import { CellValueType } from '../../../common/numbers/constants.ts';
import { gc_nMaxCol0, gc_nMaxRow0 } from '../../base/limits.ts';
import { Range } from '../../base/Range.ts';
import { shiftReferences } from '../../base/shiftReferences.ts';
import { GrownRows } from '../../belongings/cellChange.ts';
import { moveReferences } from '../../calculation/rewriteFormula.ts';
import type { Cell } from '../../sheet/cells/Cell.ts';
import { type FormulaReader, formulaEngine } from '../../sheet/cells/formulaServices.ts';
import type { Worksheet } from '../../sheet/Worksheet.ts';
import type { CellXfs } from '../../styles/CellXfs.ts';
import { followGrowth, isStillEven, joinBalances, readsRow, tellGrown } from '../../tables/growTable.ts';
import { isFilled } from '../../tables/tableCommands.ts';
import { regionAround } from '../dataEdges.ts';
import { filledIn, isNearYear, isText, kindOf } from '../listCells.ts';
import { isOfOtherPeriod, isOtherPeriod, labelAt, type Period, periodIn } from './namedPeriod.ts';

// Whoever puts more numbers between a list and its total wants them to count.

/** The sum and the like of one cell so far. */
const totalOfOne =
  /^(?:SUM|AVERAGE|MIN|MAX|COUNT|PRODUCT|MEDIAN|SUBTOTAL)\((?:\d+,)?\$?[A-Z]+\$?\d+:\$?[A-Z]+\$?\d+\)$/;

/** The same of cells on any sheet: it asks for no period itself. */
const plainTotal = /^(?:SUM|AVERAGE|MIN|MAX|COUNTA?)\([^(),]+:[^(),]+\)$/;

/** How many entries there are, or those of a kind. */
const rowCount = /^COUNT(?:A|IFS?)?\(/;

/** What may read several cells: it names a block of them, or has a word that is no function. */
const readsSeveral = /:|\p{L}{3}[\p{L}\d_.]*(?![\p{L}\d_.(])/u;

/** A total whose cells end before empty ones that stand before the total itself. */
interface TotalGrowth {
  readonly row: number;
  readonly col: number;
  readonly counted: Range;
  readonly added: Range;
  /** It stands below another column than the one that it counts. */
  readonly isAside: boolean;
}

const isAny = (ws: Worksheet, { r1, c1, r2, c2 }: Range, check: (cell: Cell) => boolean): boolean =>
  ws.getRange3(r1, c1, r2, c2)._foreachNoEmpty((cell) => check(cell) || undefined) === true;

/** The cells of its own sheet that a formula reads. */
function cellsReadBy(cell: Cell): Range[] {
  const { ws, nRow, nCol } = cell;
  const formula = cell.getFormula();
  const read = formula ? (formulaEngine.readingsOf?.(formula, ws, nRow, nCol) ?? []) : [];
  return read.flatMap(({ ws: sheet, range }) => (sheet === ws ? range : []));
}

/** Those that it reads together. */
function listsReadBy(cell: Cell): Range[] {
  const isOfOne = totalOfOne.test(cell.getFormula());
  return cellsReadBy(cell).filter((range) => isOfOne || !range.isOneCell());
}

/**
 * The list that a formula reads, to which other cells can be added. A rate or the costs of delivery that stand between the two
 * have a place of their own in the formula.
 */
const listWithout = (cell: Cell, added: Range, isWanted: (list: Range) => boolean): Range | undefined =>
  cellsReadBy(cell).some((range) => range.isIntersect(added)) ? undefined : listsReadBy(cell).find(isWanted);

/** Whole rows are looked at as far as most lists are wide, and so many free rows or columns may lie before a total. */
const [mostColumns, mostFreeRows, mostFreeColumns] = [50, 50, 2];

const isNumber = (cell: Cell): boolean => cell.getType() === CellValueType.Number && !cell.isNullText();

/** The first filled cell below some others, where it isn't far. */
function nextBelow(ws: Worksheet, row: number, col: number): Cell | null {
  let found: Cell | null = null;
  ws.getRange3(row, col, Math.min(gc_nMaxRow0, row + mostFreeRows), col)._foreachNoEmpty((cell) => {
    if (!cell.hasContent()) return undefined;
    found = cell.duplicate();
    return true;
  });
  return found;
}

/**
 * Whether a row goes on with a list. Others may lie between them that have no number: several were inserted, and are filled one
 * by one. Behind an empty row, something else begins.
 */
function isNextTo(ws: Worksheet, { c1, r2 }: Range, row: number): boolean {
  if (r2 === row - 1) return true;
  if (isFilled(ws, new Range(c1, r2 + 1, c1, row - 1))) return false;
  const look = (at: number): CellXfs | null => ws.getCell3(at, c1).ofFirstCell(({ xfs }) => xfs);
  const isLikeList = look(r2) !== null && look(r2) === look(row - 1);
  return isLikeList || regionAround(ws, r2, c1).r2 >= row - 1;
}

/** Whether a total beside another leaves out a number at the same place: a column of targets belongs to no sum of months. */
function isLeftOutBeside(total: Cell, { c1, r1, r2, c2 }: Range): boolean {
  const { ws, nRow, nCol } = total;
  const formula = total.getFormula();
  const [down, right] = nRow > r2 ? [0, 1] : [1, 0];
  return [-1, 1].some((step) => {
    const [rows, cols] = [step * down, step * right];
    if (nRow + rows < 0 || c1 + cols < 0 || r1 + rows < 0) return false;
    const beside = ws.getCell3(nRow + rows, nCol + cols).ofFirstCell((cell) => cell.getFormula());
    const place = new Range(c1 + cols, r1 + rows, c2 + cols, r2 + rows);
    return beside === shiftReferences(formula, rows, cols) && isAny(ws, place, isNumber);
  });
}

/** Whether a formula reads some cells together with others, but not with those that a total counts: the second half of a year. */
function isCountedElsewhere(ws: Worksheet, counted: Range, added: Range): boolean {
  const isOfPart = (range: Range): boolean =>
    range.containsRange(added) &&
    !range.isIntersect(counted) &&
    (counted.isOneCol() ? !range.isOneRow() : !range.isOneCol());
  return ws.workbook.dependencyFormulas
    .readersOf([{ ws, range: added }])
    .some(({ readings }) => readings.some((one) => one.ws === ws && isOfPart(one.range)));
}

/**
 * Whether formulas read some cells by themselves: a discount or an opening balance has its place there already. What stands in the
 * same new rows or columns works out the entry.
 */
function isReadAlone(ws: Worksheet, added: Range, areRows: boolean): boolean {
  const isBeside = (row: number, col: number): boolean => (areRows ? added.containsRow(row) : added.containsCol(col));
  return ws.workbook.dependencyFormulas
    .readersOf([{ ws, range: added }])
    .some(
      ({ ws: sheet, row, col, readings }) =>
        !(sheet === ws && isBeside(row, col)) &&
        readings.some((one) => one.ws === ws && one.range.isOneCell() && added.containsRange(one.range)),
    );
}

/**
 * Formulas below the other columns of a list that read one from its first row to its end: the fees of those who have paid, or a small
 * table of sums. They are looked for in the cells: what the formulas of the whole workbook read is only known once all are worked out.
 */
function totalsAside(ws: Worksheet, { r1, r2, c1: col }: Range, isBefore: (counted: Range) => boolean): Cell[] {
  if (r1 === 0 || !isFilled(ws, new Range(col, r1 - 1, col, r1 - 1))) return [];
  const found: Cell[] = [];
  const [first, last] = [Math.max(0, col - mostColumns), Math.min(gc_nMaxCol0, col + mostColumns)];
  ws.getRange3(r2 + 1, first, Math.min(gc_nMaxRow0, r2 + 1 + mostFreeRows), last)._foreachNoEmpty((cell) => {
    if (cell.nCol === col || !readsSeveral.test(cell.getFormula())) return;
    if (listsReadBy(cell).some(isBefore)) found.push(cell.duplicate());
  });
  if (found.length === 0) return [];
  const list = regionAround(ws, r1 - 1, col);
  // Above the first row stand headings at most, and no amounts: the last three weeks stay three.
  const isAmount = (cell: Cell): boolean => isNumber(cell) && kindOf(cell) === 'amount' && !isNearYear(cell);
  const isWhole = ({ r1: top }: Range): boolean =>
    top <= list.r1 || !isAny(ws, new Range(list.c1, top - 1, list.c2, top - 1), isAmount);
  return found.filter(
    (cell) => list.containsCol(cell.nCol) && listsReadBy(cell).some((one) => isBefore(one) && isWhole(one)),
  );
}

/** Whether a row has more in common with the one above it than an amount and its name, as a sum that is written by hand has. */
function isLikeRowAbove(ws: Worksheet, { r1: row, c1: col }: Range): boolean {
  const list = regionAround(ws, row - 1, col);
  const above = new Set(filledIn(ws, list, row - 1).columns);
  return filledIn(ws, list, row).columns.filter((one) => above.has(one)).length > 2;
}

function totalsAfter(ws: Worksheet, { r1, c1, r2, c2 }: Range): TotalGrowth[] {
  const found: TotalGrowth[] = [];
  const add = (cell: Cell, added: Range, isBefore: (counted: Range) => boolean, isAside = false): void => {
    const counted = listWithout(cell, added, isBefore);
    const isOther = (list: Range): boolean =>
      isLeftOutBeside(cell, added) ||
      isCountedElsewhere(ws, list, added) ||
      isReadAlone(ws, added, cell.nRow !== added.r1);
    if (counted && !isOther(counted)) found.push({ row: cell.nRow, col: cell.nCol, counted, added, isAside });
  };
  for (let col = c1; col <= Math.min(c2, c1 + mostColumns); col++) {
    const added = new Range(col, r1, col, r2);
    if (isFilled(ws, added)) continue;
    const total = nextBelow(ws, r2 + 1, col);
    const isBefore = (counted: Range): boolean =>
      counted.c1 === col && counted.c2 === col && counted.r2 < r1 && isNextTo(ws, counted, r1);
    if (total?.isFormula() && listsReadBy(total).some(isBefore)) add(total, added, isBefore);
    else for (const cell of totalsAside(ws, added, isBefore)) add(cell, added, isBefore, true);
  }
  let lastRow = -1;
  ws.getRange3(r1, c2 + 1, r2, Math.min(gc_nMaxCol0, c2 + 1 + mostFreeColumns))._foreachNoEmpty((cell, row) => {
    if (row === lastRow || !cell.hasContent()) return;
    lastRow = row;
    // Beside long columns, most formulas name single cells: there is no need to read them all.
    if (!cell.isFormula() || !cell.getFormula().includes(':')) return;
    const added = new Range(c1, row, c2, row);
    if (!isFilled(ws, added)) add(cell, added, (range) => range.r1 === row && range.r2 === row && range.c2 === c1 - 1);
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
    if (!isAny(ws, first, isNumber) || !isAny(ws, new Range(col, r1 - 1, col, r1 - 1), isHeading)) continue;
    if (isFilled(ws, added)) continue;
    const readers = ws.workbook.dependencyFormulas.readersOf([{ ws, range: first }]);
    const totals = readers.filter((one) => one.ws === ws && one.col === col && one.row > r2 + 1);
    const counted = totals
      .map(({ row }) =>
        ws
          .getCell3(row, col)
          .ofFirstCell((cell) =>
            listWithout(cell, added, (range) => range.c1 === col && range.c2 === col && range.r1 === r2 + 1),
          ),
      )
      .find((range) => range !== undefined);
    if (counted && !isReadAlone(ws, added, true)) found.push({ counted, added });
  }
  return found;
}

/**
 * The columns beside the new rows of a list that had more numbers than it: a year to compare with, or what is said of a sum.
 * Whoever names a part of them means that part.
 */
function columnsGoingOn(ws: Worksheet, { c1, r2, c2 }: Range, added: Range): number[] {
  const found: number[] = [];
  for (let col = c1; col <= Math.min(c2, c1 + mostColumns); col++) {
    if (added.containsCol(col) || !isAny(ws, new Range(col, added.r1, col, added.r2), isNumber)) continue;
    const next = nextBelow(ws, added.r2 + 1, col);
    const isTotal = next?.isFormula() && listsReadBy(next).some((range) => range.c1 === col && range.r2 === r2);
    if (isTotal || (next?.nRow === added.r2 + 1 && isNumber(next) && !next.isFormula())) found.push(col);
  }
  return found;
}

/** When that was what the last of some new rows says. */
function periodAt(ws: Worksheet, { c1: col, r2: row }: Range, list = regionAround(ws, row, col)): Period | null {
  const { c1, c2 } = list;
  return periodIn(ws, new Range(c1, row, Math.min(c2, c1 + mostColumns), row));
}

/**
 * The columns around a total's that belong to its list. Another list beside it may be shorter: its total stands where the new rows
 * are, and would count twice.
 */
function columnsOfList(ws: Worksheet, { counted, added }: ListStart, { c1, c2 }: Range): [first: number, last: number] {
  const isEnded = (col: number): boolean =>
    isAny(
      ws,
      new Range(col, added.r1, col, added.r2),
      (cell) => cell.isFormula() && listsReadBy(cell).some((range) => range.containsCol(col) && range.r2 < added.r1),
    );
  let [first, last] = [counted.c1, counted.c2];
  while (first > c1 && !isEnded(first - 1)) first--;
  while (last < c2 && (last - counted.c2 > mostColumns || !isEnded(last + 1))) last++;
  return [first, last];
}

/**
 * Whether a formula names all cells that totals right below a list count, or the whole list, or counts its rows by a column that the
 * new ones have, too. Nobody sees what changes far away: there, nothing less means the rows that come.
 */
function namesAll(ws: Worksheet, formula: string, own: string, list: Range, { counted, added }: ListStart): boolean {
  const last = Math.max(counted.r2, added.r2);
  const countsRows = rowCount.test(formula);
  const isCounted = (col: number): boolean => {
    // Columns that have names are read side by side: they stay as long as each other.
    if (own === '') return true;
    if (countsRows && isFilled(ws, new Range(col, added.r1, col, added.r2))) return true;
    const total = nextBelow(ws, last + 1, col);
    const isSame = (range: Range): boolean =>
      range.containsCol(col) && range.r1 <= counted.r1 && range.r2 >= counted.r2 && range.r2 <= last;
    return total?.isFormula() === true && listsReadBy(total).some(isSame);
  };
  let isAll = false;
  moveReferences(formula, own, ws.getName(), ({ c1, r1, r2, c2 }) => {
    if (isAll || r1 > counted.r1 || r1 < list.r1 || r2 < counted.r2 || r2 > last) return true;
    isAll = c1 === list.c1 && c2 === list.c2;
    if (isAll || c1 < list.c1 || c2 > list.c2) return true;
    let col = c1;
    while (col <= c2 && isCounted(col)) col++;
    isAll = col > c2;
    return true;
  });
  return isAll;
}

/**
 * Lets all that names the rows of a list take in new ones before or behind them. Its columns grow together: `known` has the lists
 * that did, by these rows.
 */
function growList(ws: Worksheet, start: ListStart, known: Map<string, Range[]>): void {
  const { counted, added } = start;
  const rows = `${counted.r1} ${added.r2}`;
  const lists = known.get(rows) ?? [];
  if (lists.some((list) => list.containsCol(counted.c1))) return;
  const isBelow = added.r1 > counted.r2;
  const region = regionAround(ws, counted.r2, counted.c1);
  const { r1 } = region;
  const [c1, c2] = isBelow ? columnsOfList(ws, start, region) : [region.c1, region.c2];
  const list = new Range(c1, Math.max(r1, Math.min(counted.r1, added.r1) - 1), c2, counted.r2);
  known.set(rows, [...lists, list]);
  const endless = isBelow ? columnsGoingOn(ws, list, added) : [];
  const last = Math.max(counted.r2, added.r2);
  const growth = new GrownRows(ws, list, counted.r1, last, isBelow ? counted.r1 : added.r1, endless);
  const period = isBelow ? periodAt(ws, added, list) : null;
  followGrowth(ws, growth, (formula, own, row, col) => {
    const sheet = ws.workbook.getWorksheetByName(own);
    // A copied row brings its share along.
    if (sheet === ws && added.containsRow(row) && !readsRow(ws, row, col, row, formula)) return true;
    const isNear = sheet === ws && Math.abs(row - last) <= mostFreeRows && Math.abs(col - added.c1) <= mostColumns;
    if (!isNear && !namesAll(ws, formula, own, list, start)) return true;
    if (!sheet) return false;
    return period !== null && plainTotal.test(formula) && isOfOtherPeriod(sheet, row, col, period);
  });
}

/** The most rows that stand above the headings of a list. */
const mostTitles = 5;

/** The row above some cells that names their columns; null where there is none. */
function headingRow(ws: Worksheet, { r1: row, c2: col }: Range): number | null {
  const top = regionAround(ws, row, col).r1;
  let heading = top;
  while (heading < Math.min(row, top + mostTitles) && !isFilled(ws, new Range(col, heading, col, heading))) heading++;
  return heading < row ? heading : null;
}

/** Whether new columns go on with those that a total beside them counts. Behind months or tests, an age or a budget doesn't. */
function isNextColumn(ws: Worksheet, { col, counted, added }: TotalGrowth): boolean {
  const heading = headingRow(ws, counted);
  if (heading === null) return true;
  const periodOf = (at: number): Period | null => periodIn(ws, new Range(at, heading, at, heading));
  const kindAt = (at: number): string => (periodOf(at) ? 'period' : labelAt(ws, heading, at).replace(/\d+/g, '#'));
  const [kind, next, period] = [kindAt(counted.c2), kindAt(added.c1), periodOf(added.c1)];
  if (period && isOtherPeriod(labelAt(ws, heading, col), period)) return false;
  return !next || counted.isOneCell() || kind !== kindAt(counted.c2 - 1) || kind === next;
}

/**
 * A number that counts: what is said of the others, such as another total, is none of them. Of texts, those count that stand in the
 * list already, such as a tick.
 */
function isEntry(cell: Cell, counted: Range, added: Range): boolean {
  if (isText(cell) && !cell.isFormula()) {
    const text = cell.getValueWithoutFormat();
    return isAny(cell.ws, counted, (one) => isText(one) && one.getValueWithoutFormat() === text);
  }
  if (!isNumber(cell) || listsReadBy(cell).some((range) => range.isIntersect(counted))) return false;
  if (cell.isFormula()) return true;
  const { c1, r1, r2, c2 } = counted;
  const isAbove = added.r2 < r1;
  const next = cell.ws.getCell3(isAbove ? r1 : r2, added.c1 > c2 ? c2 : c1);
  return next.ofFirstCell(
    (one) => !isNumber(one) || (kindOf(one) === kindOf(cell) && !(isAbove && isNearYear(cell) && !isNearYear(one))),
  );
}

/** Lets a formula take in the cells behind some that it names. */
function growFormula(ws: Worksheet, row: number, col: number, growths: readonly ListStart[]): void {
  const name = ws.getName();
  ws._getCell(row, col, (cell) => {
    const formula = moveReferences(cell.getFormula(), name, name, (range) => {
      const growth = growths.find(({ counted }) => range.isEqual(counted));
      if (growth) [range.r2, range.c2] = [growth.added.r2, growth.added.c2];
      return true;
    });
    // Where a list beside it has to grow, too, they do so together.
    if (formula === cell.getFormula() || !isStillEven(ws, cell.getFormula(), formula, row, col)) return;
    cell.setFormula(formula);
    tellGrown(ws, row, col);
  });
}

/** The headings of the columns that a total beside them counts, with those of new ones, and the formulas that count them. */
interface Headings extends ListStart {
  readonly shares: readonly Pick<FormulaReader, 'row' | 'col'>[];
}

/** Looked for before anything changes: what reads them is only known once all formulas are worked out. */
function headingsOf(ws: Worksheet, { row, col, counted: numbers, added }: TotalGrowth): Headings | null {
  const heading = headingRow(ws, numbers);
  if (heading === null) return null;
  const formulaAt = (at: number, place: number): string =>
    ws.getCell3(at, place).ofFirstCell((cell) => cell.getFormula());
  // A list without headings begins with a row like the others.
  if (formulaAt(heading, col) === shiftReferences(formulaAt(row, col), heading - row, 0)) return null;
  const counted = new Range(numbers.c1, heading, numbers.c2, heading);
  // Weights have a sum that is the whole.
  const areWeights = ws.getCell3(row, col).ofFirstCell((cell) => cellsReadBy(cell).some((one) => one.isEqual(counted)));
  const count = new RegExp(`\\b(?:COUNT(?:A|IFS?)?|COLUMNS${areWeights ? '|SUM' : ''})\\(${counted.getName()}[,)]`);
  const shares = ws.workbook.dependencyFormulas
    .readersOf([{ ws, range: counted }])
    .filter((one) => one.ws === ws && count.test(formulaAt(one.row, one.col).replaceAll('$', '')));
  return { counted, added: new Range(added.c1, heading, added.c2, heading), shares };
}

/** Who works out a share of all columns counts their headings: without the new ones, it could be more than the whole. */
function growShares(ws: Worksheet, headings: Headings): void {
  const { counted, added, shares } = headings;
  const period = periodIn(ws, added);
  for (const { row, col } of shares) {
    const isOther =
      period && (isOtherPeriod(labelAt(ws, counted.r1, col), period) || isOfOtherPeriod(ws, row, col, period));
    if (!isOther) growFormula(ws, row, col, [headings]);
  }
}

/**
 * Puts something into cells. The totals right behind them count the numbers that come into empty ones. Where these are new rows
 * of a list, whatever else names all of its rows takes them in, too: a tax or a report would be about other amounts. Answers
 * what lets them do so; null where nothing does.
 */
export function growthAfter(ws: Worksheet, places: readonly Range[], change: () => void): (() => void) | null {
  // On a protected sheet, an entry changes nothing beside itself.
  const free = ws.getSheetProtection() ? [] : places;
  const totals = free.flatMap((place) => totalsAfter(ws, place));
  const starts = free.flatMap((place) => startsBelow(ws, place));
  const headings = new Map<string, Headings | null>();
  const columnsOf = ({ counted, added }: TotalGrowth): string => `${counted.c1} ${counted.c2} ${added.c2}`;
  for (const total of totals) {
    const isOfRow = total.row === total.added.r1 && !total.counted.isOneCell();
    if (isOfRow && !headings.has(columnsOf(total))) headings.set(columnsOf(total), headingsOf(ws, total));
  }
  change();
  joinBalances(ws, free);
  // Rows that come with a sum of their own would count twice.
  const isGrown = ({ added, counted }: ListStart): boolean =>
    isAny(ws, added, (cell) => isEntry(cell, counted, added)) &&
    !isAny(ws, added, (cell) => listsReadBy(cell).some((range) => range.isIntersect(added)));
  // Right above a total, whoever adds a row means it to count.
  const nextColumns = new Map<string, boolean>();
  const isOfPeriod = (total: TotalGrowth): boolean => {
    const { row, col, counted, added } = total;
    if (row === added.r1) {
      const key = `${counted.c1} ${added.c1} ${col}`;
      const isNext = nextColumns.get(key) ?? isNextColumn(ws, total);
      nextColumns.set(key, isNext);
      return isNext;
    }
    const period = row > added.r2 + 1 ? periodAt(ws, added) : null;
    return !period || !isOfOtherPeriod(ws, row, col, period);
  };
  const isOfList = ({ isAside, added }: TotalGrowth): boolean => !isAside || isLikeRowAbove(ws, added);
  const grown = totals.filter((total) => isGrown(total) && isOfPeriod(total) && isOfList(total));
  const begun = starts.filter(isGrown);
  if (begun.length + grown.length === 0) return null;
  return () => {
    const known = new Map<string, Range[]>();
    for (const start of begun) growList(ws, start, known);
    const named = new Set<Headings>();
    for (const total of grown) {
      const { row, col, added } = total;
      const own = row === added.r1 ? headings.get(columnsOf(total)) : null;
      if (own) named.add(own);
      // A new column without a weight has none to count with.
      growFormula(ws, row, col, own && isFilled(ws, own.added) ? [total, own] : [total]);
    }
    for (const own of named) growShares(ws, own);
    for (const total of grown) {
      const isOfRow = total.row === total.added.r1;
      if (!isOfRow) growList(ws, total, known);
    }
    ws.workbook.sortDependency();
  };
}

/** The same at once. */
export const changeBeforeTotals = (ws: Worksheet, places: readonly Range[], change: () => void): void =>
  growthAfter(ws, places, change)?.();
