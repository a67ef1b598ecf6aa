import { historyitem_Worksheet_GrowRows } from '../../common/base/codes/spreadsheetHistoryItems.ts';
import { CellValueType } from '../../common/numbers/constants.ts';
import { CellBase } from '../base/CellBase.ts';
import { gc_nMaxCol0, gc_nMaxRow0 } from '../base/limits.ts';
import { Range } from '../base/Range.ts';
import { shiftReferences } from '../base/shiftReferences.ts';
import { GrownRows, ShiftedCells } from '../belongings/cellChange.ts';
import { followCells } from '../belongings/followers.ts';
import { promoteFromTo } from '../fill/rangeFill.ts';
import { sheetHistory } from '../history/SpreadsheetHistory.ts';
import { g_oUndoRedoWorksheet } from '../history/undoRedoClasses.ts';
import type { Cell } from '../sheet/cells/Cell.ts';
import { formulaEngine } from '../sheet/cells/formulaServices.ts';
import { between } from '../sheet/ranges/rangeShift.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { g_StyleCache } from '../styles/StyleCache.ts';
import { isAny, isNumber, isText, kindOf, readBy, yearShown } from '../view/listCells.ts';
import { shiftFiltered } from './hiddenLines.ts';
import type { TableColumn, TablePart } from './TablePart.ts';
import { canResizeTable, isFilled, resizeTable, setColumnFormula } from './tableCommands.ts';
import { tellGrown } from './tellGrown.ts';

/** A table that an entry right below it or beside it makes larger. */
export interface TableGrowth {
  readonly table: TablePart;
  readonly range: Range;
}

/**
 * Whether entries go on with a table: into the empty rows below it, or the empty columns behind it. They may begin among its
 * own cells.
 */
export function growthAt(ws: Worksheet, row: number, col: number, lastRow = row, lastCol = col): TableGrowth | null {
  if (ws.getSheetProtection()) return null;
  for (const table of ws.TableParts) {
    const { Ref } = table;
    if (!Ref) continue;
    const isInCols = Ref.containsCol(col) && Ref.containsCol(lastCol);
    const isInRows = Ref.containsRow(row) && Ref.containsRow(lastRow);
    const goesOn = (start: number, end: number, first: number, last: number): boolean =>
      first <= start && start <= last + 1 && last < end;
    const isBelow = goesOn(row, lastRow, Ref.r1, Ref.r2) && isInCols && !table.isTotalsRow();
    const isBesideTotals = table.isTotalsRow() && lastRow === Ref.r2;
    const isBehind = goesOn(col, lastCol, Ref.c1, Ref.c2) && isInRows && table.isHeaderRow() && !isBesideTotals;
    if (!isBelow && !isBehind) continue;
    const range = new Range(Ref.c1, Ref.r1, Math.max(Ref.c2, lastCol), Math.max(Ref.r2, lastRow));
    const isFree = Ref.difference(range).every((strip) => !isFilled(ws, strip) && !ws.mergeManager.getAny(strip));
    return isFree && canResizeTable(ws, table, range) ? { table, range } : null;
  }
  return null;
}

/**
 * Whether what has come to the cells that a table would take in belongs to it. Below a table, formulas that read it say something
 * of it, like totals, and would add up themselves. One that goes on with the formula above it is an entry like that.
 */
export function isEntryOf(ws: Worksheet, { table: { DisplayName }, range }: TableGrowth): boolean {
  const table = ws.getTableByName(DisplayName);
  const rows = table?.getRangeWithoutHeaderFooter();
  const before = table?.Ref;
  if (!table || !rows || !before) return false;
  const isBelow = range.r2 > before.r2;
  const growth = new GrownRows(ws, before, rows.r1, range.r2);
  const grown = (read: Range): Range => (isBelow && read.r1 < read.r2 ? growth.placesOf(read)[0]! : read);
  let [hasEntry, staysOut] = [false, false];
  const look = (cell: Cell): true | undefined => {
    if (!cell.hasContent()) return undefined;
    const { nRow, nCol, formulaParsed } = cell;
    // In a table, a formula has no room for more than one value.
    staysOut = formulaParsed?.getArrayFormulaRef()?.isOneCell() === false;
    if (staysOut) return true;
    const formula = cell.getFormula();
    const read = readBy(ws, formula, nRow, nCol);
    staysOut = read.some((one) => grown(one).contains(nCol, nRow));
    hasEntry ||=
      !isBelow ||
      !read.some((one) => one.isIntersect(before)) ||
      formula === shiftReferences(formulaIn(ws, rows.r2, nCol), nRow - rows.r2, 0);
    return staysOut || undefined;
  };
  // Who names the table means all that it has then.
  table.Ref = range;
  try {
    for (const { r1, c1, r2, c2 } of before.difference(range))
      if (!staysOut) ws.getRange3(r1, c1, r2, c2)._foreachNoEmpty(look);
  } finally {
    table.Ref = before;
  }
  return hasEntry && !staysOut;
}

/** Changes cells that come all at once, and may go on with a table. They can bring tables or formats alone. */
export function growAround(ws: Worksheet, cells: Range | null, change: () => void): void {
  const growth = cells && growthAt(ws, cells.r1, cells.c1, cells.r2, cells.c2);
  change();
  const table = ws.getTableByName(growth?.table.DisplayName);
  if (growth && table && isEntryOf(ws, growth) && canResizeTable(ws, table, growth.range)) growTable(ws, growth);
}

/** Goes on with the formula of a row in others of its column. */
const goOn = (ws: Worksheet, row: number, to: Range): void =>
  sheetHistory().ByItself(() => void promoteFromTo(new Range(to.c1, row, to.c1, row), ws, to, ws));

/** Gives a table another size. In new rows, columns of formulas go on where nothing stands. */
export function growTable(ws: Worksheet, { table: known, range }: TableGrowth): void {
  findColumnFormulas(ws, known);
  const { DisplayName } = known;
  const table = ws.getTableByName(DisplayName)!;
  const former = table.getRangeWithoutHeaderFooter()!;
  const { r1: first, r2: last } = former;
  const { r1, c1, c2 } = table.Ref!;
  const before = new Range(c1, r1, c2, last);
  resizeTable(ws, table, range);
  const rows = ws.getTableByName(DisplayName)!.getRangeWithoutHeaderFooter()!;
  if (rows.r2 > last) followGrowth(ws, new GrownRows(ws, before, first, rows.r2));
  for (const [place, column] of table.TableColumns.entries()) {
    const col = table.Ref!.c1 + place;
    if (column.CalculatedColumnFormula === null || !rows.containsCol(col)) continue;
    const isEmpty = (row: number): boolean => row <= rows.r2 && !isFilled(ws, new Range(col, row, col, row));
    const source = lastRowOfFormula(ws, former, col);
    for (let row = last + 1; row <= rows.r2; row++) {
      const start = row;
      while (isEmpty(row)) row++;
      if (row > start && source !== undefined) goOn(ws, source, new Range(col, start, col, row - 1));
    }
  }
}

const partsOfLook = ['font', 'fill', 'border', 'align'] as const;
/**
 * The row that an entry has begun below a table looks like the last one, where its cells have no look of their own. What stands
 * in one keeps its number format.
 */
export function lookLikeLastRow(ws: Worksheet, { table, range }: TableGrowth): void {
  const last = table.getRangeWithoutHeaderFooter()?.r2 ?? range.r2;
  if (last === range.r2) return;
  for (let col = range.c1; col <= range.c2; col++) {
    const above = ws.getCellFormat(last, col);
    if (!above) continue;
    const look = between(above, ws.getCellFormat(last - 1, col)).withSameParts();
    ws._getCell(range.r2, col, (cell) => {
      const { xfs } = cell;
      if (xfs && partsOfLook.some((part) => xfs[part] !== g_StyleCache.firstXf[part])) return;
      look.QuotePrefix = xfs?.QuotePrefix ?? null;
      if (cell.hasContent()) look.num = xfs?.num ?? null;
      cell.setStyle(g_StyleCache.addXf(look));
    });
  }
}

/** What adds up cells by themselves. */
const plainCalls = /\b(?:SUM|AVERAGE|MIN|MAX|COUNTA?|MEDIAN|PRODUCT|SUBTOTAL)\([^()*/]*\)/g;

/** How many sizes the lists have that a formula reads side by side, like grades and their weights. */
function sizesReadBy(ws: Worksheet, formula: string, row: number, col: number): number {
  const read = formulaEngine.readingsOf?.(formula.replace(plainCalls, '0'), ws, row, col) ?? [];
  const lists = read.filter(({ range }) => !range.isOneCell());
  return new Set(lists.map(({ range }) => `${range.getHeight()} ${range.getWidth()}`)).size;
}

/** Whether the lists that a formula reads side by side still are as long as each other when some of them have grown. */
const isStillEven = (ws: Worksheet, before: string, after: string, row: number, col: number): boolean =>
  sizesReadBy(ws, after, row, col) <= sizesReadBy(ws, before, row, col);

/**
 * Sums, names, charts and the like of whole columns take in the new rows. Others' follow by themselves, also what they write at
 * that moment.
 */
export function followGrowth(ws: Worksheet, growth: GrownRows): void {
  const { data } = growth;
  const history = sheetHistory();
  history.RecordAsOne(historyitem_Worksheet_GrowRows, () => {
    history.Add(g_oUndoRedoWorksheet, historyitem_Worksheet_GrowRows, ws.getId(), data.after, data);
    ws.workbook.dependencyFormulas.rewriteFormulas((text, own, row, col) => {
      const grown = growth.formulaIn(text, own, row);
      if (grown === text) return text;
      const sheet = ws.workbook.getWorksheetByName(own);
      if (sheet && !isStillEven(sheet, text, grown, row, col)) return text;
      if (sheet) tellGrown(sheet, row, col);
      return grown;
    });
    followCells(ws.workbook, growth);
  });
}

/** The formula of a cell, written by somebody who didn't know of the new rows yet. `storedOf` reads one that is being typed. */
export function lateFormula(
  growth: GrownRows,
  text: string,
  ws: Worksheet,
  row: number,
  col: number,
  storedOf = (own: string): string => own,
): string {
  // A total below the list would add up itself where that has taken in its row.
  if (growth.sheet === ws && growth.isNew(new Range(col, row, col, row))) return text;
  const grown = growth.formulaIn(text, ws.getName(), row);
  return grown === text || isStillEven(ws, storedOf(text), storedOf(grown), row, col) ? grown : text;
}

const formulaIn = (ws: Worksheet, row: number, col: number): string =>
  ws.getCell3(row, col).ofFirstCell((cell) => cell.getFormula());

/**
 * Columns in which each row has the same formula go on so in the rows that come. Files and people that make a table of cells
 * don't say it. What adds up to a balance begins otherwise in the first row.
 */
export function findColumnFormulas(ws: Worksheet, { DisplayName }: TablePart): void {
  const table = ws.getTableByName(DisplayName)!;
  const { c1, r1, r2 } = table.getRangeWithoutHeaderFooter()!;
  for (const [place, { CalculatedColumnFormula: known }] of table.TableColumns.entries()) {
    if (known !== null) continue;
    const col = c1 + place;
    const last = formulaIn(ws, r2, col);
    const isLikeLast = (row: number): boolean => formulaIn(ws, row, col) === shiftReferences(last, row - r2, 0);
    // Long columns that begin otherwise are known at once.
    if (!last || !isLikeLast(Math.min(r1 + 1, r2))) continue;
    let first = r2;
    while (first > r1 && isLikeLast(first - 1)) first--;
    const isOfAll = first === r1 || (first === r1 + 1 && first < r2);
    const formula = shiftReferences(last, r1 - r2, 0);
    if (isOfAll && !formula.includes('#REF!')) setColumnFormula(ws, ws.getTableByName(DisplayName)!, place, formula);
  }
}

/** The same in the tables whose rows are about to change in number. */
export function findFormulasAround(ws: Worksheet, cells: Range): void {
  for (const table of [...ws.TableParts]) if (table.Ref?.isIntersect(cells)) findColumnFormulas(ws, table);
}

/** A row near others that have changed whose formula is that of its column: the next one has the same, or the table says so. */
function rowOfFormula(
  ws: Worksheet,
  rows: Range,
  changed: Range,
  col: number,
  { CalculatedColumnFormula: known }: TableColumn,
): number | undefined {
  const isSame = (row: number, other: number): boolean => {
    const formula = formulaIn(ws, row, col);
    return (
      formula !== '' &&
      rows.containsRow(other) &&
      shiftReferences(formula, other - row, 0) === formulaIn(ws, other, col)
    );
  };
  const [above, below] = [changed.r1 - 1, changed.r2 + 1];
  if (above > rows.r1 && isSame(above, above - 1)) return above;
  if (below < rows.r2 && isSame(below + 1, below + 2)) return below + 1;
  return [above, below].find(
    (row) => rows.containsRow(row) && shiftReferences(known!, row - rows.r1, 0) === formulaIn(ws, row, col),
  );
}

/** The row whose formula goes on behind the last one: somebody may have put something else there, or emptied it. */
function lastRowOfFormula(ws: Worksheet, { r1, r2 }: Range, col: number): number | undefined {
  let last: number | undefined;
  for (let row = r2; row >= r1; row--) {
    const formula = formulaIn(ws, row, col);
    if (!formula) continue;
    last ??= row;
    if (row > r1 && shiftReferences(formula, -1, 0) === formulaIn(ws, row - 1, col)) return row;
  }
  return last;
}

/** Whether the formula of a row goes on in the next one. */
function goesOnBelow(ws: Worksheet, row: number, col: number): boolean {
  const formula = row < 0 ? '' : formulaIn(ws, row, col);
  return formula !== '' && shiftReferences(formula, 1, 0) === formulaIn(ws, row + 1, col);
}

/** A formula that follows from those around it, and belongs to no entry of its own. */
const setByItself = (ws: Worksheet, row: number, col: number, formula: string): void =>
  sheetHistory().ByItself(() => ws._getCell(row, col, (cell) => cell.setFormula(formula)));

/** Lets the row below some new ones go on with them, if it still does so with the one above them. */
function joinNext(ws: Worksheet, inserted: Range, col: number): boolean {
  const { r2 } = inserted;
  const next = r2 + 1;
  const formula = shiftReferences(formulaIn(ws, r2, col), 1, 0);
  const height = inserted.getHeight();
  const insertion = new ShiftedCells(ws, inserted, new CellBase(height, 0));
  const isLeftBehind =
    formulaIn(ws, next, col) === insertion.formula(shiftReferences(formula, -height, 0), ws.getName());
  if (isLeftBehind && formulaIn(ws, next, col) !== formula) setByItself(ws, next, col, formula);
  return isLeftBehind;
}

/** The same for the row above them, where rows read the next one. */
function joinPrevious(ws: Worksheet, inserted: Range, col: number): void {
  const row = inserted.r1 - 1;
  const formula = shiftReferences(formulaIn(ws, inserted.r1, col), -1, 0);
  const left = new ShiftedCells(ws, inserted, new CellBase(inserted.getHeight(), 0)).formula(formula, ws.getName());
  if (left !== formula && formulaIn(ws, row, col) === left) setByItself(ws, row, col, formula);
}

/** Whether the formula of a row reads a cell of another one, as a balance does, or of its own, as a share does. */
const readsRow = (ws: Worksheet, row: number, col: number, other: number, formula = formulaIn(ws, row, col)): boolean =>
  readBy(ws, formula, row, col).some(({ r1, r2 }) => r1 === other && r2 === other);

/** Rows that are filled one by one: so many are looked at. */
const mostRowsBefore = 100;

/** A balance that begins in a new first row, as it did in the former one, goes on there. */
function joinFormerFirst(ws: Worksheet, former: number, first: number, col: number): void {
  const next = former + 1;
  const isBalance = goesOnBelow(ws, next, col) && readsOwnColumn(ws, formulaIn(ws, next, col), next, col, former);
  if (!isBalance || goesOnBelow(ws, former, col) || !isAboveColumn(ws, first - 1, col)) return;
  if (readsOwnColumn(ws, formulaIn(ws, former, col), former, col, former - 1)) return;
  setByItself(ws, former, col, shiftReferences(formulaIn(ws, next, col), -1, 0));
}

/**
 * Who fills inserted rows of a plain list gives a balance the formulas that it lacked there. The row below them has gone on with
 * the one above: without this, it would leave their amounts out.
 */
export function joinBalances(ws: Worksheet, places: readonly Range[]): void {
  for (const { c1, r1, c2, r2 } of places)
    for (let col = c1; col <= Math.min(c2, ws.getColDataLength() - 1); col++) {
      if (!formulaIn(ws, r2, col) || !formulaIn(ws, r2 + 1, col)) continue;
      if (goesOnBelow(ws, r2, col)) {
        joinFormerFirst(ws, r2 + 1, r1, col);
        continue;
      }
      const isOfColumn = goesOnBelow(ws, r1 - 1, col) || goesOnBelow(ws, r2 + 1, col);
      for (let first = r1; isOfColumn && first > r1 - mostRowsBefore; first--)
        if (joinNext(ws, new Range(0, first, gc_nMaxCol0, r2), col) || !goesOnBelow(ws, first - 1, col)) break;
    }
}

/**
 * Columns of formulas go on in rows that were inserted among those of a table. The row below them that went on with the one
 * above does so with them: a balance leaves nothing out.
 */
export function fillInsertedRows(ws: Worksheet, inserted: Range): void {
  const removal = new ShiftedCells(ws, inserted, new CellBase(-inserted.getHeight(), 0));
  for (const table of ws.TableParts) {
    const rows = table.getRangeWithoutHeaderFooter();
    if (!rows || inserted.r1 < rows.r1 || inserted.r2 > rows.r2) continue;
    const list = new Range(rows.c1, table.Ref!.r1, rows.c2, rows.r2);
    if (inserted.r1 === rows.r1 && inserted.r2 < rows.r2)
      followGrowth(ws, new GrownRows(ws, list, inserted.r2 + 1, rows.r2, rows.r1));
    for (const [place, column] of table.TableColumns.entries()) {
      const col = rows.c1 + place;
      if (column.CalculatedColumnFormula === null || !inserted.containsCol(col)) continue;
      const [next, first] = [inserted.r2 + 1, inserted.r1];
      const known = rowOfFormula(ws, rows, inserted, col, column);
      const source = known ?? [first - 1, next].find((row) => rows.containsRow(row) && formulaIn(ws, row, col));
      if (source === undefined) continue;
      goOn(ws, source, new Range(col, first, col, inserted.r2));
      if (!rows.containsRow(next)) continue;
      const before = removal.formula(formulaIn(ws, next, col), ws.getName());
      if (first > rows.r1) {
        // Of a short balance, the first row alone may stand above the new ones: that begins otherwise.
        if (known === undefined && readsRow(ws, next, col, first - 1))
          for (let row = first; row < next; row++) setByItself(ws, row, col, shiftReferences(before, row - first, 0));
        if (next !== source) joinNext(ws, inserted, col);
        joinPrevious(ws, inserted, col);
      } else if (before && rows.containsRow(next + 1) && readsRow(ws, next + 1, col, next)) {
        // The new first row begins the balance, and the former one goes on with it.
        setByItself(ws, first, col, before);
        setByItself(ws, next, col, shiftReferences(formulaIn(ws, next + 1, col), -1, 0));
      }
    }
  }
}

const cellName = /\$?[A-Z]{1,3}\$?\d+/.source;
const namedCells = new RegExp(`#REF!|${cellName}(?::${cellName})?`, 'g');

/**
 * A formula that has lost cells, with those in their place that another one like it names. A cell that all rows name is no
 * other one for the next row.
 */
function withCellsOf(other: string, left: string): string {
  const cells = other.match(namedCells) ?? [];
  let place = 0;
  return left.replace(namedCells, (name) => {
    const cell = cells[place++];
    return name === '#REF!' && cell && !/\$\d/.test(cell) ? cell : name;
  });
}

/** A formula whose row lies beside some that are removed. */
interface FormulaLeft {
  readonly row: number;
  readonly col: number;
  /** The formula itself and those of the first and the last removed row, as they would stand in that row. */
  readonly own: string;
  readonly removed: readonly string[];
  /** How many rows have gone, and on which side. */
  readonly height: number;
  readonly isBehind: boolean;
  /** They had an amount from before, with which the balance began. */
  readonly hadOpening: boolean;
}

/** Whether a typed number is no amount of its row: a balance may begin with it. */
function isOpening(cell: Cell): boolean {
  const { ws, nRow, nCol } = cell;
  const value = cell.getNumberValue();
  const isSame = (other: Cell): boolean => other.nCol !== nCol && other.getNumberValue() === value;
  return isNumber(cell) && !cell.isFormula() && !isAny(ws, new Range(0, nRow, gc_nMaxCol0, nRow), isSame);
}

/** Those beside rows that are about to go. */
function formulasBeside(ws: Worksheet, parts: readonly Range[]): FormulaLeft[] {
  const found: FormulaLeft[] = [];
  let gone = 0;
  for (const part of parts) {
    const { c1, r1, r2 } = part;
    const height = part.getHeight();
    for (let col = c1; col <= Math.min(part.c2, ws.getColDataLength() - 1); col++)
      for (const isBehind of [true, false]) {
        const from = isBehind ? r2 + 1 : r1 - 1;
        const row = (isBehind ? r1 : from) - gone;
        const formula = from < 0 ? '' : formulaIn(ws, from, col);
        if (!formula) continue;
        const at = (other: number): string => shiftReferences(formulaIn(ws, other, col), row - other, 0);
        const hadOpening = isAny(ws, new Range(col, r1, col, r2), isOpening);
        found.push({ row, col, own: at(from), removed: [at(r1), at(r2)], height, isBehind, hadOpening });
      }
    gone += height;
  }
  return found;
}

/** Whether the formula of a row adds to what its column has in another one. */
const readsOwnColumn = (ws: Worksheet, formula: string, row: number, col: number, other: number): boolean =>
  readBy(ws, formula, row, col).some((range) => range.isOneCell() && range.contains(col, other));

/** Whether a column begins below a cell: that has its name, or nothing. */
const isAboveColumn = (ws: Worksheet, row: number, col: number): boolean =>
  row < 0 ||
  ws.getCell3(row, col).ofFirstCell((cell) => cell.isNullTextString() || cell.getType() === CellValueType.String);

/**
 * Whether a row of a year has lost the one before: a comparison with the next one would say that of two years, and a number that
 * counts on from it would name another year. A balance goes on all the same, also from another column that reads its own: a loan begins
 * each year with what was left.
 */
function hasLostYear(ws: Worksheet, { row, col, own, height, isBehind }: FormulaLeft): boolean {
  const beside = isBehind ? row - 1 : row + 1;
  if (beside < 0) return false;
  const isLost = (cell: Cell): boolean => {
    const year = yearShown(cell);
    const other = year && ws.getCell3(beside, cell.nCol).ofFirstCell(yearShown);
    return year !== null && other !== null && Math.abs(year - other) === height + 1;
  };
  const comesFromHere = (from: number): boolean =>
    from === col || readBy(ws, formulaIn(ws, row, from), row, from).some((range) => range.contains(col, row));
  const isBalance = readBy(ws, own, row, col).some(({ r1, c1 }) => r1 === beside && comesFromHere(c1));
  return isAny(ws, isBalance ? new Range(col, row, col, row) : new Range(0, row, gc_nMaxCol0, row), isLost);
}

/**
 * The formula of a balance that begins in a row, since those before it are gone; null where it is none, or may have gone on from a
 * number further away. It has an amount in its own row: numbers and days that only count on are nothing without the one before,
 * unless they are places in the list.
 */
function beginningOf(ws: Worksheet, left: string, beside: FormulaLeft): string | null {
  const { row, col, own, removed, height, isBehind, hadOpening } = beside;
  const begun = left.replace(/^#REF!\+|\+#REF!$/, '');
  if (begun.includes('#REF!')) return null;
  if (removed.includes(begun)) return begun;
  // The newest entry may be the first one, or the last.
  const [before, after] = isBehind ? [row - 1, row + 1] : [row + 1, row - 1];
  const next = after < 0 ? '' : formulaIn(ws, after, col);
  if (!next || !readsOwnColumn(ws, next, after, col, row)) return null;
  if (before >= 0 && withCellsOf(own, left) !== shiftReferences(next, row - after, 0)) return null;
  const others = isBehind ? new Range(col, 0, col, before) : new Range(col, before, col, gc_nMaxRow0);
  if (before >= 0 && isAny(ws, others, (cell) => cell.hasContent() && !isText(cell))) return null;
  return ws.getCell3(row, col).ofFirstCell((cell) => {
    // Until formulas are worked out again, it has the number that it had among the others.
    const isPlace = begun === '1' && cell.getNumberValue() === height + 1;
    const isBegun = isPlace || (!hadOpening && readsRow(ws, row, col, row, begun));
    return isBegun && kindOf(cell) !== 'day' ? begun : null;
  });
}

/** Removes cells that lie below each other. The rows around them go on with each other, if they did so with those between. */
export function removeFromLists(ws: Worksheet, parts: readonly Range[]): void {
  const { dependencyFormulas } = ws.workbook;
  const beside = formulasBeside(ws, parts);
  dependencyFormulas.lockRecal();
  shiftFiltered(ws, parts, false);
  for (const one of beside) {
    const { row, col, own, removed } = one;
    const left = formulaIn(ws, row, col);
    if (!left.includes('#REF!')) continue;
    const goesOn = removed.every((formula) => formula === own);
    if (goesOn && hasLostYear(ws, one)) continue;
    const formula = goesOn ? withCellsOf(own, left) : beginningOf(ws, left, one);
    if (formula !== null) setByItself(ws, row, col, formula);
  }
  dependencyFormulas.unlockRecal();
}

/**
 * The table in which a cell's column has no entry yet: the first formula there is meant for all of its rows. The column may be
 * one that the table gets by the entry.
 */
export function emptyColumnAt(ws: Worksheet, row: number, col: number, growth: TableGrowth | null): TablePart | null {
  if (ws.getSheetProtection()) return null;
  const grown = growth?.table.getRangeWithoutHeaderFooter();
  if (growth && grown && grown.c2 < col && grown.containsRow(row)) return growth.table;
  for (const table of ws.TableParts) {
    const rows = table.getRangeWithoutHeaderFooter();
    if (!rows?.contains(col, row) || rows.r1 === rows.r2) continue;
    return isFilled(ws, new Range(col, rows.r1, col, rows.r2)) ? null : table;
  }
  return null;
}

/** Puts the formula of a cell into all rows of its column in a table, and into those that come later. Gives these cells. */
export function fillColumn(ws: Worksheet, { DisplayName }: TablePart, row: number, col: number): Range | null {
  const table = ws.getTableByName(DisplayName);
  const rows = table?.getRangeWithoutHeaderFooter();
  if (!table || !rows) return null;
  const own = new Range(col, row, col, row);
  if (row > rows.r1) promoteFromTo(own, ws, new Range(col, rows.r1, col, row - 1), ws);
  if (row < rows.r2) promoteFromTo(own, ws, new Range(col, row + 1, col, rows.r2), ws);
  const formula = ws.getCell3(rows.r1, col).ofFirstCell((cell) => cell.getFormula());
  if (formula) setColumnFormula(ws, table, col - rows.c1, formula);
  return new Range(col, rows.r1, col, rows.r2);
}
