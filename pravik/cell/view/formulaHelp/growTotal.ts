import { gc_nMaxCol0, gc_nMaxRow0 } from '../../base/limits.ts';
import { Range } from '../../base/Range.ts';
import { shiftReferences } from '../../base/shiftReferences.ts';
import { moveReferences } from '../../calculation/rewriteFormula.ts';
import type { Cell } from '../../sheet/cells/Cell.ts';
import { formulaEngine } from '../../sheet/cells/formulaServices.ts';
import type { Worksheet } from '../../sheet/Worksheet.ts';
import { joinBalances } from '../../tables/growTable.ts';
import { tellGrown } from '../../tables/tellGrown.ts';
import { regionAround } from '../dataEdges.ts';
import { isAny, isNumber, isText, kindOf, readBy } from '../listCells.ts';
import { cellsInTotal } from '../listTotals.ts';

// A number that comes right behind the cells that a total adds counts there, if only free cells lie between it and the total.
// It doesn't where a formula behind it reads it already, or where the total beside leaves out what stands at the same place.

/** So many rows below new cells, and columns beside them, are looked at for totals: some may still be free. */
const [mostRows, mostColumns] = [500, 3];
/** So many numbers before a total may belong to it. */
const mostOwn = 10;

export interface PlacedFormula {
  readonly row: number;
  readonly col: number;
  readonly text: string;
}

/** Totals that add the same cells, and the free ones right behind these. */
interface TotalGrowth {
  readonly totals: readonly PlacedFormula[];
  readonly counted: Range;
  readonly added: Range;
}

/**
 * The formulas that come next below each column of some cells, or beside each row, up to the first other entry. What they read by
 * itself is none, such as shipping costs or a rate: who reads a cell isn't known yet at the first entry in a file.
 */
export function formulasBehind(
  ws: Worksheet,
  { c1, r1, r2, c2 }: Range,
  isBelow: boolean,
): Map<number, PlacedFormula[]> {
  const area = isBelow
    ? new Range(c1, Math.min(gc_nMaxRow0, r2 + 1), c2, Math.min(gc_nMaxRow0, r2 + mostRows))
    : new Range(Math.min(gc_nMaxCol0, c2 + 1), r1, Math.min(gc_nMaxCol0, c2 + mostColumns), r2);
  const [found, numbers] = [new Map<number, PlacedFormula[]>(), new Map<number, PlacedFormula[]>()];
  const ended = new Set<number>();
  const lines = isBelow ? c2 - c1 + 1 : r2 - r1 + 1;
  ws.getRange3(area.r1, area.c1, area.r2, area.c2)._foreachNoEmpty((cell, row, col) => {
    const line = isBelow ? col : row;
    if (ended.has(line) || !cell.hasContent()) return undefined;
    const text = cell.getFormula();
    const kind = text ? found : numbers;
    const others = kind.get(line) ?? [];
    if (!text && (!isNumber(cell) || others.length === mostOwn)) ended.add(line);
    else if (others.push({ row, col, text }) === 1) kind.set(line, others);
    return ended.size === lines || undefined;
  });
  for (const [line, others] of numbers) {
    const formulas = found.get(line) ?? [];
    const read = formulas.flatMap(({ row, col, text }) => readBy(ws, text, row, col));
    const end = others.find(({ row, col }) => !read.some((one) => one.isOneCell() && one.contains(col, row)));
    const isBeforeEnd = ({ row, col }: PlacedFormula): boolean => !end || row < end.row || col < end.col;
    found.set(line, formulas.filter(isBeforeEnd));
  }
  return found;
}

/** What names one number of a row or a column, such as the shop with the lowest price, by the names beside all of them. */
const lookup = /(?:MATCH|LOOKUP)\(/;
/** Two rows with the same columns, or two columns with the same rows. */
const areBeside = (one: Range, other: Range): boolean =>
  one.isOneRow() && other.isOneRow()
    ? one.c1 === other.c1 && one.c2 === other.c2
    : one.isOneCol() && other.isOneCol() && one.r1 === other.r1 && one.r2 === other.r2;

/** The one list that a formula reads. What reads several needs them as long as each other: names alone go on with their numbers. */
export function listReadBy(ws: Worksheet, { row, col, text }: PlacedFormula): Range | null {
  // Beside long columns, most formulas name single cells: there is no need to read them all.
  const read = text.includes(':') ? (formulaEngine.readingsOf?.(text, ws, row, col) ?? []) : [];
  const lists = read.filter(({ range }) => !range.isOneCell());
  const own = lookup.test(text)
    ? lists.find(({ range }) => (range.isOneRow() ? range.r1 === row : range.isOneCol() && range.c1 === col))
    : undefined;
  const { range: list } = own ?? lists[0] ?? {};
  if (!list) return ws.getCell3(row, col).ofFirstCell(cellsInTotal);
  const isOfList = (range: Range): boolean => range.isEqual(list) || (own !== undefined && areBeside(range, list));
  return lists.every((one) => one.ws === ws && isOfList(one.range)) ? list : null;
}

const isFull = (cell: Cell): boolean => cell.hasContent();
/** A dash in place of a number says that there is none. */
const isSaid = (cell: Cell): boolean => isFull(cell) && !(isText(cell) && /^[^\p{L}\p{N}]*$/u.test(cell.getValue()));

/** Tells numbers like the last one of a list from those that mean something else there, such as a day among amounts. */
export function likeLast(ws: Worksheet, { r2, c2 }: Range): (cell: Cell) => boolean {
  const last = ws.getCell3(r2, c2).ofFirstCell((cell) => (isNumber(cell) ? kindOf(cell) : null));
  return (cell) => isNumber(cell) && (last === null || last === kindOf(cell) || cell.isFormula());
}

const isAmount = (cell: Cell): boolean => isNumber(cell) && kindOf(cell) === 'amount';

/** A cell together with the plain amounts right before and behind it, but for those that a formula elsewhere reads by itself. */
function withNext(ws: Worksheet, place: Range, isBelow: boolean): Range {
  const all = place.clone();
  const isNext = (row: number, col: number): boolean =>
    row <= gc_nMaxRow0 &&
    col <= gc_nMaxCol0 &&
    ws.getCell3(row, col).ofFirstCell((cell) => isAmount(cell) && !cell.isFormula()) &&
    !ws.workbook.dependencyFormulas
      .readersAt(ws, row, col)
      .single.some((reader) => (isBelow ? reader.row !== row : reader.col !== col));
  if (isBelow) {
    while (all.r2 - place.r2 < mostRows && isNext(all.r2 + 1, all.c2)) all.r2++;
    while (place.r1 - all.r1 < mostRows && all.r1 > 0 && isNext(all.r1 - 1, all.c1)) all.r1--;
  } else {
    while (all.c2 - place.c2 < mostColumns && isNext(all.r2, all.c2 + 1)) all.c2++;
    while (place.c1 - all.c1 < mostColumns && all.c1 > 0 && isNext(all.r1, all.c1 - 1)) all.c1--;
  }
  return all;
}

/**
 * Whether the total beside another leaves out a number at the same place, or what else `isOther` means: a column of targets belongs
 * to no sum of months.
 */
export function isLeftOutBeside(
  ws: Worksheet,
  { row, col, text }: PlacedFormula,
  { r1, c1, r2, c2 }: Range,
  isOfColumn: boolean,
  isOther: (cell: Cell) => boolean = isNumber,
): boolean {
  return [-1, 1].some((step) => {
    const [rows, cols] = isOfColumn ? [0, step] : [step, 0];
    if (r1 + rows < 0 || c1 + cols < 0) return false;
    const beside = ws.getCell3(row + rows, col + cols).ofFirstCell((cell) => cell.getFormula());
    const place = new Range(c1 + cols, r1 + rows, c2 + cols, r2 + rows);
    return beside === shiftReferences(text, rows, cols) && isAny(ws, place, isOther);
  });
}

function totalsBehind(ws: Worksheet, place: Range, isBelow: boolean): TotalGrowth[] {
  // Who mends a slip may have gone on behind it, or mended another one before it: totals have left that out, too.
  const isMended = place.isOneCell() && isAny(ws, place, (cell) => isFull(cell) && !isAmount(cell));
  const entries = isMended ? withNext(ws, place, isBelow) : place;
  const { c1, r1 } = place;
  const { r2, c2 } = entries;
  let region: Range | null = null;
  /** Rows or columns before the new ones may lack a number, as of what isn't paid yet. Behind a free one, something else begins. */
  const isNext = (list: Range): boolean => {
    if (isBelow ? list.r2 >= r1 - 1 : list.c2 >= c1 - 1) return true;
    if (!region?.contains(list.c2, list.r2)) region = regionAround(ws, list.r2, list.c2);
    return region.r2 >= r1 - 1 && region.c2 >= c1 - 1;
  };
  return Array.from(formulasBehind(ws, entries, isBelow)).flatMap(([line, formulas]) => {
    // Who fills a column anew begins within the list. Whole new rows may bring more than their totals are about.
    const isBefore = (list: Range): boolean =>
      (isBelow
        ? list.c1 === line && list.c2 === line && list.r2 < r2
        : list.r1 === line && list.r2 === line && list.c2 < c2 && (list.c2 < c1 || isAny(ws, list, isFull))) &&
      isNext(list);
    const lists = formulas.map((formula) => listReadBy(ws, formula));
    const counted = lists.find((list) => list && isBefore(list));
    if (!counted) return [];
    const added = isBelow ? new Range(line, counted.r2 + 1, line, r2) : new Range(counted.c2 + 1, line, c2, line);
    const isEntry = likeLast(ws, counted);
    // A text, an error or a day among amounts that gives way to the new entry was none yet: somebody mends a slip.
    const isLeftOut = (cell: Cell): boolean =>
      place.contains(cell.nCol, cell.nRow)
        ? isEntry(cell)
        : isSaid(cell) && !(entries.contains(cell.nCol, cell.nRow) && isEntry(cell));
    if (isAny(ws, added, isLeftOut)) return [];
    const totals = formulas.filter((_, at) => lists[at]?.isEqual(counted));
    // What adds up a whole list together with its totals says nothing of one entry.
    const isAround = (range: Range): boolean =>
      range.containsRange(counted) && totals.every(({ row, col }) => range.contains(col, row));
    const isKnown = formulas.some(({ row, col, text }) =>
      readBy(ws, text, row, col).some((range) => range.isIntersect(added) && !isAround(range)),
    );
    // Where a text gives way to a number, another text of its column says that it is left out: among sizes, one may be a number. A
    // row is an entry of the list, and may lack several of its numbers.
    const isOther = !isBelow && isAny(ws, added, isFull) ? isFull : isNumber;
    return isKnown || isLeftOutBeside(ws, totals[0]!, added, isBelow, isOther) ? [] : { totals, counted, added };
  });
}

/**
 * Whether new cells have a number like those before them, and neither a total of their own nor a part of that behind them. A
 * formula that goes on from the last one may still lack what it reads: its number comes later.
 */
function hasEntries(ws: Worksheet, { totals, counted, added }: TotalGrowth): boolean {
  const list = counted.union(added);
  const { r2: row, c2: col } = counted;
  const formula = ws.getCell3(row, col).ofFirstCell((cell) => cell.getFormula());
  const isLikeLast = likeLast(ws, counted);
  const isContinued = (cell: Cell): boolean =>
    formula !== '' && cell.getFormula() === shiftReferences(formula, cell.nRow - row, cell.nCol - col);
  const isBehindTotal = (cell: Cell): boolean =>
    readBy(ws, cell.getFormula(), cell.nRow, cell.nCol).some((read) =>
      totals.some(({ row, col }) => read.contains(col, row)),
    );
  const isEntry = (cell: Cell): boolean => isContinued(cell) || isLikeLast(cell);
  if (!isAny(ws, added, isEntry) || isAny(ws, added, isBehindTotal)) return false;
  const groupsIn = (cells: Range): Range[] => {
    const groups: Range[] = [];
    ws.getRange3(cells.r1, cells.c1, cells.r2, cells.c2)._foreachNoEmpty((cell) => {
      const read = readBy(ws, cell.getFormula(), cell.nRow, cell.nCol);
      groups.push(...read.filter((range) => !range.isOneCell() && range.isIntersect(list)));
    });
    return groups;
  };
  const more = groupsIn(added);
  if (more.length === 0) return true;
  // Groups with totals of their own belong to a list of such groups. The average of one that has its total doesn't.
  const known = groupsIn(counted);
  return known.length > 0 && !more.some((group) => known.some((one) => one.isIntersect(group)));
}

function takeIn(ws: Worksheet, { totals, counted, added }: TotalGrowth): void {
  const name = ws.getName();
  const isBeside = added.c1 > counted.c2;
  const grow = (range: Range): true => {
    if (range.isEqual(counted) || (!counted.isOneCell() && areBeside(range, counted))) {
      if (isBeside) range.c2 = added.c2;
      else range.r2 = added.r2;
    }
    return true;
  };
  for (const { row, col } of totals) {
    const formula = (): string => ws.getCell3(row, col).ofFirstCell((cell) => cell.getFormula());
    // Those that read moved cells have followed these by now.
    const before = formula();
    ws._getCell(row, col, (cell) => cell.changeFormula((text) => moveReferences(text, name, name, grow)));
    // A new row is an entry of its list. A new column may be something else, such as a target.
    if (formula() !== before) tellGrown(ws, row, col, isBeside);
  }
}

/** The totals behind a cell that would take in a number there. */
export const totalsTakingIn = (ws: Worksheet, row: number, col: number): PlacedFormula[] =>
  [true, false]
    .flatMap((isBelow) => totalsBehind(ws, new Range(col, row, col, row), isBelow))
    .flatMap(({ totals }) => totals);

/** Puts something into cells. Answers what lets the totals behind them count it; null where none does. */
export function growthAfter(ws: Worksheet, places: readonly Range[], change: () => void): (() => void) | null {
  // On a protected sheet, an entry changes nothing beside itself.
  const free = ws.getSheetProtection() ? [] : places;
  const found = free.flatMap((place) => [...totalsBehind(ws, place, true), ...totalsBehind(ws, place, false)]);
  change();
  joinBalances(ws, free);
  const grown = found.filter((growth) => hasEntries(ws, growth));
  if (grown.length === 0) return null;
  // A filter may part new cells: the total counts up to the last of them.
  grown.sort(({ added: one }, { added: other }) => other.r2 - one.r2 || other.c2 - one.c2);
  return () => {
    for (const growth of grown) takeIn(ws, growth);
    ws.workbook.sortDependency();
  };
}

/** The same at once. */
export const changeBeforeTotals = (ws: Worksheet, places: readonly Range[], change: () => void): void =>
  growthAfter(ws, places, change)?.();
