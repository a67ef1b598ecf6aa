import { gc_nMaxCol0 } from '../../base/limits.ts';
import { Range } from '../../base/Range.ts';
import { shiftReferences } from '../../base/shiftReferences.ts';
import type { Cell } from '../../sheet/cells/Cell.ts';
import { type FormulaReader, formulaEngine, type ReadRange } from '../../sheet/cells/formulaServices.ts';
import type { Worksheet } from '../../sheet/Worksheet.ts';
import { isAnyFilled } from '../dataEdges.ts';
import { isAny, isNumber, isText, isYearHeading, kindOf, readBy } from '../listCells.ts';
import { cellsInTotal } from '../listTotals.ts';
import { totalsTakingIn } from './growTotal.ts';

/** So many formulas are looked for: a message names the first ones. */
const mostFound = 20;
/** So many rows above an entry are looked at for the one before. */
const mostRows = 500;

const isFull = (cell: Cell): boolean => cell.hasContent();
const formulaAt = (ws: Worksheet, row: number, col: number): string =>
  row < 0 ? '' : ws.getCell3(row, col).ofFirstCell((cell) => cell.getFormula());

/** The filled cells of a row that hang together with one of them. */
function filledAround(ws: Worksheet, row: number, col: number): Range {
  const isFilled = (at: number): boolean => at >= 0 && ws.getCell3(row, at).ofFirstCell(isFull);
  let [first, last] = [col, col];
  while (isFilled(first - 1)) first--;
  while (isFilled(last + 1)) last++;
  return new Range(first, row, last, row);
}

/** The row of the last entry above a cell of its column. Those between may lack one, as what was received has no expense. */
export function lastEntryAbove(ws: Worksheet, row: number, col: number, isEntry = isFull): number {
  const isBetween = (at: number): boolean =>
    !ws.getCell3(at, col).ofFirstCell(isEntry) &&
    isAnyFilled(ws, at, Math.max(0, col - 1), at, Math.min(gc_nMaxCol0, col + 1));
  let above = row - 1;
  while (above > Math.max(0, row - mostRows) && isBetween(above)) above--;
  return above;
}

/** The last row of the list above a cell. It may lack an entry in some of its columns. */
export function entryAbove(ws: Worksheet, row: number, col: number): Range {
  const isOfList = (at: number): boolean =>
    at >= 0 && at <= gc_nMaxCol0 && ws.getCell3(lastEntryAbove(ws, row, at), at).ofFirstCell(isFull);
  let [first, last] = [col, col];
  while (isOfList(first - 1)) first--;
  while (isOfList(last + 1)) last++;
  return new Range(first, row - 1, last, row - 1);
}

/**
 * Whether a part of a column begins among its numbers: a quarter of a year is meant, or the last days. A number of another kind is a
 * heading, as a day is above the guests or the hours of it.
 */
function beginsWithin(ws: Worksheet, { r1, c1, c2, r2 }: Range): boolean {
  const part = new Range(c1, r1, c2, r2);
  const isEntry = (cell: Cell): boolean =>
    isNumber(cell) &&
    !isYearHeading(ws, cell.nRow, cell.nCol, true) &&
    !readBy(ws, cell.getFormula(), cell.nRow, cell.nCol).some((read) => read.isIntersect(part)) &&
    isAny(ws, part, (other) => isNumber(other) && kindOf(other) === kindOf(cell));
  return r1 > 0 && isAny(ws, new Range(c1, r1 - 1, c2, r1 - 1), isEntry);
}

/** The rows right above and below a formula that have the same one. */
function rowsWithSame({ ws, row, col }: FormulaReader): number[] {
  const text = formulaAt(ws, row, col);
  return [-1, 1].flatMap((step) => {
    const next = formulaAt(ws, row + step, col);
    return next && next === shiftReferences(text, step, 0) ? row + step : [];
  });
}

/** Whether such formulas go on with other cells, as running totals do: the next one comes with its row. */
const isOfRows = (reader: FormulaReader, list: Range): boolean =>
  rowsWithSame(reader).some((row) => {
    const { ws, col } = reader;
    const read = formulaEngine.readingsOf?.(formulaAt(ws, row, col), ws, row, col) ?? [];
    return !read.some(({ range }) => range.isEqual(list));
  });

/**
 * The formulas that read a column of a list from its beginning up to some row before new ones, and have not taken these in themselves.
 */
function readersUpTo(ws: Worksheet, entry: Range, col: number, lastNew: number): FormulaReader[] {
  const graph = ws.workbook.dependencyFormulas;
  const { r1: last } = entry;
  const next = graph.readersAt(ws, last + 1, col);
  // Who reads what comes next by itself, or from there on, takes it for something else. The formulas of its own rows don't.
  const isOfEntry = ({ ws: sheet, row }: FormulaReader): boolean => sheet === ws && row > last && row <= lastNew + 1;
  const isOther = ({ r1, r2, users }: ReadRange): boolean =>
    r1 === last + 1 && !(r2 === r1 && [...users].every((reader) => reader.ws === ws && reader.row === r1));
  if (next.ranges.some(isOther) || next.single.some((reader) => !isOfEntry(reader))) return [];
  const entryAt = ws.getCell3(last + 1, col);
  const areWords = ws.getCell3(lastEntryAbove(ws, last + 1, col), col).ofFirstCell(isText);
  // A remark among numbers is none.
  if (!areWords && entryAt.ofFirstCell(isText)) return [];
  // A number that still comes there counts in the totals below by itself.
  const isOpen = !areWords && !entryAt.ofFirstCell(isFull) && !ws.getSheetProtection();
  const growing = isOpen ? totalsTakingIn(ws, last + 1, col) : [];
  // Within the list, a single formula is about its own row, but a column of them, such as shares, about all rows.
  const isFixed = (reader: FormulaReader, list: Range): boolean => {
    const { ws: sheet, row, col: at } = reader;
    if (sheet !== ws) return true;
    if (entry.containsCol(at) && row >= list.r1 && row <= last) return rowsWithSame(reader).length > 0;
    return !growing.some((total) => total.row === row && total.col === at);
  };
  const found: FormulaReader[] = [];
  const readersOf = ({ r1, users }: ReadRange): void => {
    const list = new Range(col, r1, col, last);
    if (beginsWithin(ws, list)) return;
    // Several columns may be read at once, as the parts of all samples are. A single row of them is an entry, and no list.
    const isList = (range: Range): boolean =>
      range.r1 === r1 && range.r2 === last && range.containsCol(col) && (r1 < last || range.isOneCol());
    for (const reader of users) {
      if (found.length === mostFound) return;
      const read = reader.readings.flatMap((one) => (one.ws === ws ? one.range : []));
      const own = read.find(isList);
      if (!own || read.some((range) => range.contains(col, last + 1))) continue;
      if (isFixed(reader, own) && !isOfRows(reader, own)) found.push(reader);
    }
  };
  for (const range of graph.readersAt(ws, last, col).ranges) if (range.r2 === last) readersOf(range);
  return found;
}

export const ofAllColumns = (entry: Range, readersOf: (col: number) => FormulaReader[]): FormulaReader[] => {
  const columns = Array.from({ length: entry.getWidth() }, (_, place) => entry.c1 + place);
  return [...new Set(columns.flatMap(readersOf))];
};

/**
 * The formulas elsewhere that read a list up to its last entry and leave out new ones right below it. Those over its other columns
 * are among them: they lack the same entries.
 */
export function totalsEndingBefore(ws: Worksheet, { r1, r2 }: Range, col: number): FormulaReader[] {
  const entry = entryAbove(ws, r1, col);
  // Where the list goes on below, they mean a part of it. A total there is about all of it.
  const below = new Range(entry.c1, r2 + 1, entry.c2, r2 + 1);
  const isTotal = (cell: Cell): boolean =>
    readBy(ws, cell.getFormula(), cell.nRow, cell.nCol).some(
      (read) => read.r1 < r1 - 1 && read.r2 >= r1 - 1 && read.r2 <= r2,
    );
  const isLast =
    formulaAt(ws, r2 + 1, col) ||
    !isAny(ws, below, isFull) ||
    isAny(ws, new Range(0, r2 + 1, gc_nMaxCol0, r2 + 1), isTotal);
  // Where a total has taken them in, those over other columns lack them all the same.
  const isTakenIn = (): boolean =>
    ws.workbook.dependencyFormulas.readersAt(ws, r2, col).ranges.some((range) => range.r1 < r1 && range.r2 === r2);
  if (!isLast || (readersUpTo(ws, entry, col, r2).length === 0 && !isTakenIn())) return [];
  return ofAllColumns(entry, (one) => readersUpTo(ws, entry, one, r2));
}

/**
 * The formulas that read a list from its first entry on, and leave out new ones right above it. Below a name or the total of another
 * list, a number is an entry; a year names the others, and so does what other columns leave out there, too.
 */
export function totalsBeginningBehind(
  ws: Worksheet,
  { r1: row, r2: last, c1, c2 }: Range,
  col: number,
): FormulaReader[] {
  const isHeading = (cell: Cell): boolean => isText(cell) || cellsInTotal(cell) !== null;
  if (row === 0 || isYearHeading(ws, row, col, true) || !ws.getCell3(row - 1, col).ofFirstCell(isHeading)) return [];
  const graph = ws.workbook.dependencyFormulas;
  // Formulas of its own row that go on below make it an entry; others take it for something else, such as an opening balance.
  const isOfEntry = ({ ws: sheet, row: at, col: place }: FormulaReader): boolean => {
    const isOwn = sheet === ws && at >= row && at <= last;
    return isOwn && shiftReferences(formulaAt(ws, at, place), last + 1 - at, 0) === formulaAt(ws, last + 1, place);
  };
  const { single, ranges } = graph.readersAt(ws, row, col);
  const alone = ranges.filter(({ r1, r2 }) => r1 >= row && r2 <= last);
  if (![...single, ...alone.flatMap(({ users }) => [...users])].every(isOfEntry)) return [];
  const leavingOut = (one: number): FormulaReader[] => {
    const found: FormulaReader[] = [];
    for (const reader of graph.readersOf([{ ws, range: new Range(one, last + 1, one, last + 1) }])) {
      const read = reader.readings.flatMap(({ ws: sheet, range }) =>
        sheet === ws && range.containsCol(one) ? range : [],
      );
      const list = read.find(({ r1, r2 }) => r1 === last + 1 && r2 > r1);
      if (list && !read.some((range) => range.containsRow(row)) && !isOfRows(reader, list)) found.push(reader);
      if (found.length === mostFound) break;
    }
    return found;
  };
  if (leavingOut(col).length === 0) return [];
  // The next entry may lack some cells that have a name.
  const entry = filledAround(ws, last + 1, col).union(filledAround(ws, row - 1, col));
  const isKnown = (cell: Cell): boolean =>
    (cell.nCol < c1 || cell.nCol > c2) && isNumber(cell) && leavingOut(cell.nCol).length > 0;
  return isAny(ws, new Range(entry.c1, row, entry.c2, row), isKnown) ? [] : ofAllColumns(entry, leavingOut);
}
