import type { CycleCell } from '../../api/formulasApi.ts';
import { gc_nMaxCol0 } from '../../base/limits.ts';
import { Range } from '../../base/Range.ts';
import { shiftReferences } from '../../base/shiftReferences.ts';
import type { Cell } from '../../sheet/cells/Cell.ts';
import type { CellFormula, FormulaReader } from '../../sheet/cells/formulaServices.ts';
import type { Worksheet } from '../../sheet/Worksheet.ts';
import { isAny, isNumber, isText, kindOf, readBy } from '../listCells.ts';
import { formulasBehind, isLeftOutBeside, likeLast, listReadBy } from './growTotal.ts';
import {
  entryAbove,
  lastEntryAbove,
  ofAllColumns,
  totalsBeginningBehind,
  totalsEndingBefore,
} from './totalsElsewhere.ts';

export interface ShortFormula extends CycleCell {
  readonly formula: CellFormula;
  /** The formula beside it leaves out a number at the same place: who fills in a column hears of it once. */
  readonly isKnown: boolean;
}

/** Of new rows behind a list, these are looked at: a message names the first ones. */
const mostRows = 20;
/** So many entries above a word are looked at for the same one. */
const mostWords = 500;
/** So many columns behind a word are looked at for counts: some days may still be free. */
const mostBehind = 20;

const cellAt = (row: number, col: number): Range => new Range(col, row, col, row);

/** What a number is that somebody has typed. */
const kindAt = (ws: Worksheet, row: number, col: number): string | null =>
  row < 0 || col < 0
    ? null
    : ws.getCell3(row, col).ofFirstCell((cell) => (isNumber(cell) && !cell.isFormula() ? kindOf(cell) : null));
const areAlike = (ws: Worksheet, row: number, col: number, otherRow: number, otherCol: number): boolean =>
  kindAt(ws, row, col) !== null && kindAt(ws, row, col) === kindAt(ws, otherRow, otherCol);

/** The formulas in some columns of a row that read a part of it without a new cell, where `isShort` says that it belongs there. */
function formulasBeside(
  ws: Worksheet,
  row: number,
  col: number,
  [first, last]: readonly [number, number],
  isShort: (cells: Range, at: number) => boolean,
  isOther?: (cell: Cell) => boolean,
): ShortFormula[] {
  const found: ShortFormula[] = [];
  ws.forEachFormula(
    (formula, cell) => {
      const text = cell.getFormula();
      const { nCol: at } = cell;
      const read = text.includes(':') ? readBy(ws, text, row, at) : [];
      const isOfRow = ({ r1, r2, c1, c2 }: Range): boolean => r1 === row && r2 === row && c1 < c2;
      if (!read.some((cells) => isOfRow(cells) && isShort(cells, at)) || read.some((cells) => cells.contains(col, row)))
        return;
      const isKnown = isLeftOutBeside(ws, { row, col: at, text }, cellAt(row, col), false, isOther);
      found.push({ ws, range: cellAt(row, at), formula, isKnown });
    },
    new Range(first, row, last, row),
  );
  return found;
}

/** The formulas before a row that read it up to a new number at its end. */
const formulasBefore = (ws: Worksheet, row: number, col: number): ShortFormula[] =>
  formulasBeside(ws, row, col, [0, col - 1], ({ c1, c2 }, at) => c1 > at && c2 === col - 1);

/**
 * The counts behind a row of words that leave out a new one, as those of shifts do where a month has more days than the one before.
 * The word stands in the list already, or in one of the rows around, and only free cells lie between.
 */
function countsBehind(ws: Worksheet, row: number, col: number): ShortFormula[] {
  const wordOf = (cell: Cell): string => (isText(cell) && !cell.isFormula() ? cell.getValue() : '');
  const isFull = (cell: Cell): boolean => cell.hasContent();
  const word = ws.getCell3(row, col).ofFirstCell(wordOf);
  if (!word || col === gc_nMaxCol0) return [];
  const isShort = ({ c1, c2 }: Range): boolean =>
    c2 < col &&
    (c2 === col - 1 || !isAny(ws, new Range(c2 + 1, row, col - 1, row), isFull)) &&
    isAny(ws, new Range(c1, Math.max(0, row - mostRows), c2, row + mostRows), (cell) => wordOf(cell) === word);
  return formulasBeside(ws, row, col, [col + 1, Math.min(col + mostBehind, gc_nMaxCol0)], isShort, isFull);
}

/**
 * The formulas that go on from the balances right above new numbers and leave these out: those of the next rows, as there are no
 * balances beside the new ones yet, or, behind the last balance, all that read it.
 */
function formulasPastBalances(ws: Worksheet, r1: number, r2: number, col: number): FormulaReader[] {
  const last = r1 - 1;
  const found: FormulaReader[] = [];
  /** A balance has a number beside it that it counts. */
  const isBalance = (row: number, at: number, formula: string): boolean =>
    readBy(ws, formula, row, at).some((range) => range.isEqual(cellAt(row, col)));
  for (let at = 0; last >= 0 && at < ws.getColDataLength(); at++) {
    const formulaAt = (row: number): string => ws.getCell3(row, at).ofFirstCell((cell) => cell.getFormula());
    const balance = formulaAt(last);
    if (!balance || !isBalance(last, at, balance)) continue;
    const isAtEnd = formulaAt(r1) === shiftReferences(balance, 1, 0) && !isBalance(r2 + 1, at, formulaAt(r2 + 1));
    if (!isAtEnd && ws.getCell3(r1, at).ofFirstCell((cell) => cell.hasContent())) continue;
    const readers = ws.workbook.dependencyFormulas
      .readersAt(ws, last, at)
      .single.filter((one) => one.ws !== ws || one.row < last || one.row > r2);
    const below = readers.filter(
      (one) => one.ws === ws && one.col === at && one.row > r2 && isBalance(one.row, at, one.formula.getFormula()),
    );
    const goesOn = readBy(ws, balance, last, at).some(
      (range) => range.isOneCell() && range.c1 === at && range.r1 < last,
    );
    if (below.length > 0) found.push(...below);
    else if (goesOn) found.push(...readers);
  }
  return found;
}

/**
 * Whether a word is an entry of the list above it, and no remark: it stands there already, as "active" does among members, or its row
 * goes on with the numbers that stand beside the last word, as a new bed does whose guest is the first one. A heading has none.
 */
function isWordOfList(ws: Worksheet, row: number, col: number): boolean {
  const wordAt = (at: number): string =>
    at < 0 ? '' : ws.getCell3(at, col).ofFirstCell((cell) => (isText(cell) ? cell.getValue() : ''));
  const word = wordAt(row);
  const last = lastEntryAbove(ws, row, col);
  if (!word || !wordAt(last)) return false;
  for (let above = last; above >= row - mostWords; above--) {
    const other = wordAt(above);
    if (other === word) return true;
    if (!other) break;
  }
  const { c1, c2 } = entryAbove(ws, row, col);
  return Array.from({ length: c2 - c1 + 1 }, (_, place) => c1 + place).some((at) => areAlike(ws, row, at, last, at));
}

/** Whether the formula above a cell goes on in it, as gross amounts do in a new entry. */
function isContinued(ws: Worksheet, row: number, col: number): boolean {
  const formulaAt = (at: number): string => ws.getCell3(at, col).ofFirstCell((cell) => cell.getFormula());
  const above = row > 0 ? formulaAt(row - 1) : '';
  return above !== '' && formulaAt(row) === shiftReferences(above, 1, 0);
}

/**
 * The totals below new numbers that end above them, with free cells or slips between: a day among amounts, or "3 pounds". Nothing
 * tells whether the list goes on there.
 */
function totalsPast(ws: Worksheet, { r1, r2 }: Range, col: number): ShortFormula[] {
  const entries = new Range(col, r1, col, r2);
  const below = formulasBehind(ws, entries, true).get(col) ?? [];
  const isRead = below.some(({ row, text }) => readBy(ws, text, row, col).some((range) => range.isIntersect(entries)));
  return below.flatMap((total) => {
    const list = isRead ? null : listReadBy(ws, total);
    if (!list?.isOneCol() || list.c1 !== col || list.r2 >= r1 - 1) return [];
    const isEntry = likeLast(ws, list);
    // A text behind a free cell names something else.
    const isHeading = ({ nRow }: Cell): boolean => !isAny(ws, cellAt(nRow - 1, col), (above) => above.hasContent());
    const isOther = (cell: Cell): boolean => (isText(cell) ? isHeading(cell) : cell.isFormula() || isEntry(cell));
    const isPast = isAny(ws, entries, isEntry) && !isAny(ws, new Range(col, list.r2 + 1, col, r1 - 1), isOther);
    const formula = isPast && ws.getCell3(total.row, col).ofFirstCell((cell) => cell.formulaParsed);
    if (!formula || isLeftOutBeside(ws, total, entries, true)) return [];
    return { ws, range: cellAt(total.row, col), formula, isKnown: false };
  });
}

/** What adds up numbers one by one, or some of them: =B2+B3+B4 and =SUM(B2:B4)+B5. */
const addition = /^(?:(?:^|\+)(?:\$?[A-Z]+\$?\d+|SUM\([^()]+\))){2,}$/i;
/** Fewer numbers make no list: adults and children are people, and the nights right below them aren't. */
const fewestAdded = 3;

/**
 * Those in the line of a new number that name the ones right before it one by one: none of them takes it in. What something else in
 * this line reads has its place there.
 */
function additionsPast(ws: Worksheet, row: number, col: number, isOfColumn: boolean): ShortFormula[] {
  const graph = ws.workbook.dependencyFormulas;
  const before = isOfColumn ? new Range(col, 0, col, row - 1) : new Range(0, row, col - 1, row);
  const isInLine = (reader: FormulaReader): boolean =>
    reader.ws === ws && (isOfColumn ? reader.col === col : reader.row === row);
  const { single, ranges } = graph.readersAt(ws, row, col);
  if ([...single, ...ranges.flatMap(({ users }) => [...users])].some(isInLine)) return [];
  return graph.readersAt(ws, before.r2, before.c2).single.flatMap((reader) => {
    const { formula, readings } = reader;
    const text = formula.getFormula();
    if (!isInLine(reader) || !addition.test(text)) return [];
    const count = readings.reduce((sum, { range }) => sum + range.getWidth() * range.getHeight(), 0);
    if (count < fewestAdded || !readings.every((one) => one.ws === ws && before.containsRange(one.range))) return [];
    const isKnown = isLeftOutBeside(ws, { row: reader.row, col: reader.col, text }, cellAt(row, col), isOfColumn);
    return { ws, range: cellAt(reader.row, reader.col), formula, isKnown };
  });
}

/**
 * The formulas above a list, before it or elsewhere that read it up to numbers which have come right behind it, and all that read it
 * from its first row on where they have come above that. Those behind a list take in what comes between; here, nothing tells whether
 * the numbers belong to the list or are something else. Those that go on from a balance are among them.
 */
export function formulasLeavingOut(ws: Worksheet, cells: Range, col: number): ShortFormula[] {
  const { r1, r2, c1 } = cells;
  const isLike = (row: number, nextRow: number, nextCol: number): boolean => areAlike(ws, row, col, nextRow, nextCol);
  const rows = col === c1 ? Math.min(cells.getHeight(), mostRows) : 0;
  const found = Array.from({ length: rows }, (_, place) => r1 + place).flatMap((row) => [
    ...(isLike(row, row, col - 1) ? formulasBefore(ws, row, col) : []),
    ...countsBehind(ws, row, col),
  ]);
  const goesOn = isContinued(ws, r1, col);
  const isLast = goesOn || isLike(r1, lastEntryAbove(ws, r1, col, isNumber), col) || isWordOfList(ws, r1, col);
  const isFirst = !isLast && (isLike(r2, r2 + 1, col) || isContinued(ws, r2 + 1, col));
  const readers = isLast ? totalsEndingBefore(ws, cells, col) : isFirst ? totalsBeginningBehind(ws, cells, col) : [];
  const pastBalances = (one: number): FormulaReader[] => formulasPastBalances(ws, r1, r2, one);
  // Who begins a row with its day hears of the closing balance together with the totals, and not again at the amount.
  const past =
    isLast && readers.length > 0
      ? ofAllColumns(entryAbove(ws, r1, col), pastBalances)
      : goesOn || kindAt(ws, r1, col) !== null
        ? pastBalances(col)
        : [];
  const elsewhere = [...past, ...readers].map((reader) => ({
    ws: reader.ws,
    range: cellAt(reader.row, reader.col),
    formula: reader.formula,
    isKnown: false,
  }));
  const additions = [true, false].flatMap((isOfColumn) =>
    isLike(r1, isOfColumn ? r1 - 1 : r1, isOfColumn ? col : col - 1) ? additionsPast(ws, r1, col, isOfColumn) : [],
  );
  return [...found, ...additions, ...totalsPast(ws, cells, col), ...elsewhere];
}
