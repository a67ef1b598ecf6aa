import { Range } from '../base/Range.ts';
import { shiftReferences } from '../base/shiftReferences.ts';
import { GrownRows } from '../belongings/cellChange.ts';
import { followCells } from '../belongings/followers.ts';
import { promoteFromTo } from '../fill/rangeFill.ts';
import { sheetHistory } from '../history/SpreadsheetHistory.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import type { TablePart } from './TablePart.ts';
import { canResizeTable, resizeTable, setColumnFormula } from './tableCommands.ts';

/** A table that an entry right below it or beside it makes larger. */
export interface TableGrowth {
  readonly table: TablePart;
  readonly range: Range;
}

/** Whether an entry goes on with a table: into the empty row below it, or the empty column behind it. */
export function growthAt(ws: Worksheet, row: number, col: number): TableGrowth | null {
  if (ws.getSheetProtection()) return null;
  for (const table of ws.TableParts) {
    const { Ref } = table;
    if (!Ref) continue;
    const isBelow = row === Ref.r2 + 1 && Ref.containsCol(col) && !table.isTotalsRow();
    const isBehind = col === Ref.c2 + 1 && Ref.containsRow(row) && table.isHeaderRow();
    if (!isBelow && !isBehind) continue;
    const range = new Range(Ref.c1, Ref.r1, Math.max(Ref.c2, col), Math.max(Ref.r2, row));
    const strip = isBelow ? new Range(Ref.c1, row, Ref.c2, row) : new Range(col, Ref.r1, col, Ref.r2);
    const isFilled = ws
      .getRange3(strip.r1, strip.c1, strip.r2, strip.c2)
      ._foreachNoEmpty((cell) => (cell.isNullText() && !cell.isFormula() ? undefined : true));
    const isFree = isFilled !== true && ws.mergeManager.getAny(strip) === null;
    return isFree && canResizeTable(ws, table, range) ? { table, range } : null;
  }
  return null;
}

/** Goes on with the formula of a row in others of its column. */
const goOn = (ws: Worksheet, row: number, to: Range): void =>
  sheetHistory().ByItself(() => void promoteFromTo(new Range(to.c1, row, to.c1, row), ws, to, ws));

/** Gives a table another size. In new rows, columns of formulas go on where nothing stands. */
export function growTable(ws: Worksheet, { table, range }: TableGrowth): void {
  const { r1: first, r2: last } = table.getRangeWithoutHeaderFooter()!;
  const before = table.Ref!.clone();
  resizeTable(ws, table, range);
  const rows = ws.getTableByName(table.DisplayName)!.getRangeWithoutHeaderFooter()!;
  if (rows.r2 > last) followGrowth(ws, new GrownRows(ws, before, first, rows.r2), last);
  for (const [place, column] of table.TableColumns.entries()) {
    const col = table.Ref!.c1 + place;
    if (column.CalculatedColumnFormula === null || !rows.containsCol(col)) continue;
    const isEmpty = (row: number): boolean => row <= rows.r2 && ws.getCell3(row, col).isNullTextString();
    for (let row = last + 1; row <= rows.r2; row++) {
      const first = row;
      while (isEmpty(row)) row++;
      if (row > first) goOn(ws, last, new Range(col, first, col, row - 1));
    }
  }
}

/** Sums, names, charts and the like of whole columns take in the new rows. */
export function followGrowth(ws: Worksheet, growth: GrownRows, last: number): void {
  const name = ws.getName();
  // In its last row, a running total names all rows up to its own.
  const isRunning = (own: string, row: number): boolean => own === name && row === last;
  ws.workbook.dependencyFormulas.rewriteFormulas((text, own, row) =>
    isRunning(own, row) ? text : growth.formula(text, own),
  );
  followCells(ws.workbook, growth);
}

/**
 * Columns in which each row has the same formula go on so in the rows that come. Files and people that make a table of cells
 * don't say it.
 */
export function findColumnFormulas(ws: Worksheet, { DisplayName }: TablePart): void {
  const table = ws.getTableByName(DisplayName)!;
  const { c1, c2, r1, r2 } = table.getRangeWithoutHeaderFooter()!;
  for (let col = c1; col <= c2; col++) {
    const formulaAt = (row: number): string => ws.getCell3(row, col).ofFirstCell((cell) => cell.getFormula());
    const formula = formulaAt(r1);
    let row = r1;
    while (formula && row <= r2 && formulaAt(row) === shiftReferences(formula, row - r1, 0)) row++;
    if (row > r2) setColumnFormula(ws, ws.getTableByName(DisplayName)!, col - c1, formula);
  }
}

/** Columns of formulas go on in rows that were inserted among those of a table. */
export function fillInsertedRows(ws: Worksheet, inserted: Range): void {
  for (const table of ws.TableParts) {
    const rows = table.getRangeWithoutHeaderFooter();
    if (!rows || inserted.r1 < rows.r1 || inserted.r2 > rows.r2) continue;
    for (const [place, column] of table.TableColumns.entries()) {
      const col = rows.c1 + place;
      if (column.CalculatedColumnFormula === null || !inserted.containsCol(col)) continue;
      const source = [inserted.r1 - 1, inserted.r2 + 1].find(
        (row) => rows.containsRow(row) && ws.getCell3(row, col).ofFirstCell((cell) => cell.isFormula()),
      );
      if (source !== undefined) goOn(ws, source, new Range(col, inserted.r1, col, inserted.r2));
    }
  }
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
    const isFilled = ws
      .getRange3(rows.r1, col, rows.r2, col)
      ._foreachNoEmpty((cell) => (cell.isNullText() && !cell.isFormula() ? undefined : true));
    return isFilled === true ? null : table;
  }
  return null;
}

/** Puts the formula of a cell into all rows of its column in a table, and into those that come later. */
export function fillColumn(ws: Worksheet, { DisplayName }: TablePart, row: number, col: number): void {
  const table = ws.getTableByName(DisplayName);
  const rows = table?.getRangeWithoutHeaderFooter();
  if (!table || !rows) return;
  const own = new Range(col, row, col, row);
  if (row > rows.r1) promoteFromTo(own, ws, new Range(col, rows.r1, col, row - 1), ws);
  if (row < rows.r2) promoteFromTo(own, ws, new Range(col, row + 1, col, rows.r2), ws);
  const formula = ws.getCell3(rows.r1, col).ofFirstCell((cell) => cell.getFormula());
  if (formula) setColumnFormula(ws, table, col - rows.c1, formula);
}
