import { vmerge_Continue } from '../../common/base/codes/textFormatting.ts';
import { type ControlAround, controlsBetween, surround, takeOwnControls } from '../controls/ControlAround.ts';
import type { CDocument } from '../document/CDocument.ts';
import type { BlockElement } from '../document/documentServices.ts';
import { keepNamesIn, returnCells } from '../fields/formulas/keepCellNames.ts';
import type { CTable } from '../table/CTable.ts';
import type { CTableRow } from '../table/CTableRow.ts';
import type { CTableCell } from '../table/cell/CTableCell.ts';
import type { GridEntry } from '../table/tableGrid.ts';
import { linesOf, widestRow } from './overwriteCells.ts';

// Whole rows that come to a row with words come in above it, from the first column on.

/** In millimetres. */
const sameLine = 0.1;

/** Whether rows go between others: over these, they would take away words or have no place, or they come back behind the last row. */
export function comeBetween({ Row: row }: CTableCell, source: CTable): boolean {
  const { Index: at, Table: table, Content: cells } = row!;
  if (isBeforeGap(row!) || cells[0]!.IsMergedCell()) return true;
  const rows = table.Content.slice(at, at + source.Content.length);
  return rows.some(({ Content }) => Content.some((cell) => !table.shownCell(cell).Content.IsEmpty()));
}

/** Whether the last rows of a table were cut, and perhaps have come back: the cursor is in what is the last one now. */
function isBeforeGap(row: CTableRow): boolean {
  const gap = (row.GetLogicDocument() as CDocument | null)?.gap;
  return !!gap && 'CellsInfo' in gap && gap.Table === row.Table && row === row.Table.Content.at(-1);
}

const isSameGrid = ({ TableGrid }: CTable, { TableGridCalc }: CTable): boolean =>
  TableGrid.length === TableGridCalc.length;

/** Whether the columns of other rows are as wide as those of a table. */
function areColumnsAlike(source: CTable, table: CTable): boolean {
  const [lines, others] = [linesOf(table), linesOf(source)];
  return isSameGrid(source, table) && lines.every((line, at) => Math.abs(line - others[at]!) < sameLine);
}

/** Where the columns of other rows begin and end among those of a table; null where it has fewer. */
function linesFor(source: CTable, table: CTable): number[] | null {
  const { length: count } = table.TableGridCalc;
  const { length: needed } = source.TableGrid;
  if (needed === count) return Array.from({ length: count + 1 }, (_, line) => line);
  const starts = widestRow(table).Content.map((cell) => table.startColumnOf(cell));
  return needed <= starts.length ? [...starts, count] : null;
}

/** Gives a row the columns that it has in its new table: what it has no cells for stays empty. */
function takeColumns(row: CTableRow, table: CTable, lines: readonly number[]): void {
  let at = row.columnsBefore;
  const after = row.columnsAfter;
  row.Set_Before(lines[at] || undefined, undefined);
  for (const cell of row.Content) {
    const start = at;
    at += cell.GetGridSpan();
    table.coverColumns(cell, lines[start]!, lines[at]!);
  }
  row.Set_After(undefined, undefined);
  const models = widestRow(table).Content;
  for (at += after; at < lines.length - 1; at++) {
    const cell = row.Add_Cell(row.Content.length, row);
    const model = models.find((one) => table.startColumnOf(one) === lines[at])!;
    cell.Copy_Pr(model.Pr);
    cell.CopyParaPrAndTextPr(model);
    cell.SetVMerge(undefined);
    table.coverColumns(cell, lines[at]!, lines[at + 1]!);
  }
}

/** A cell from elsewhere has the lines and margins of those in a row here. */
function takeFrame(cell: CTableCell, { Content: models }: CTableRow): void {
  const { TableCellBorders, TableCellMar } = (models[cell.Index] ?? models.at(-1)!).Pr.Copy();
  cell.Set_Pr(Object.assign(cell.Pr.Copy(), { TableCellBorders, TableCellMar }));
}

/** Those of more columns than the table has are as wide as that. */
function widthsOf(source: CTable, width: number): GridEntry[][] {
  const lines = linesOf(source);
  const factor = width / lines.at(-1)!;
  return source.Content.map((row) => {
    const before = row.columnsBefore;
    const cells = row.Content.map((cell) => {
      const start = source.startColumnOf(cell);
      return { W: (lines[start + cell.GetGridSpan()]! - lines[start]!) * factor, Type: 0, GridSpan: 1 };
    });
    return before ? [{ W: lines[before]! * factor, Type: -1, GridSpan: 1 }, ...cells] : cells;
  });
}

/** Rows that come to empty ones fill these, from the first column on. `put` writes their cells from a given one on. */
export function fillRows(
  { Row: row }: CTableCell,
  former: readonly CTableRow[],
  put: (first: CTableCell) => void,
): void {
  const { Table: table, Index: at } = row!;
  keepNamesIn(table, () => {
    put(row!.Content[0]!);
    returnCells(former, table.Content.slice(at, at + former.length));
  });
}

/** Above which row others come in. A merged cell goes on through them where they have no words; else they come in above it. */
function placeFor({ Row: row }: CTableCell, source: CTable): number {
  const { Table: table } = row!;
  const isOpen = (cell: CTableCell): boolean =>
    isSameGrid(source, table) &&
    source.Content.every(({ Index }) => {
      const there = source.GetCellByStartGridCol(Index, table.startColumnOf(cell));
      return there?.GetGridSpan() === cell.GetGridSpan() && there.Content.IsEmpty();
    });
  let at = row!.Index + (isBeforeGap(row!) ? 1 : 0);
  while (at > 0 && table.Content[at]?.Content.some((cell) => cell.IsMergedCell() && !isOpen(cell))) at--;
  return at;
}

/** What is pasted next follows what was pasted before. */
function leaveCursorIn(cell: CTableCell): void {
  const table = cell.GetTable()!;
  table.RemoveSelection();
  table.CurCell = cell;
  cell.Content.MoveCursorToStartPos(false);
}

/**
 * Empty rows above that of a cell, and above merged cells that go on through it. Answers the cell of the first one from which others
 * go on: in the same column, unless the table would need more columns then.
 */
function addRowsAbove({ Row: row, Index }: CTableCell, source: CTable): CTableCell {
  const { Table: table } = row!;
  let at = row!.Index;
  while (at > 0 && table.Content[at]!.Content.some((cell) => cell.IsMergedCell())) at--;
  for (const _ of source.Content) table.copyRow(row!, at);
  const { Content: cells } = table.Content[at]!;
  return cells[Math.max(0, Math.min(Index, cells.length - widestRow(source).Content.length))]!;
}

/** Cells that come to filled ones fill new rows above these. */
export function fillNewRows(target: CTableCell, source: CTable, put: (first: CTableCell) => void): void {
  const table = target.GetTable()!;
  keepNamesIn(table, () => put(addRowsAbove(target, source)));
  leaveCursorIn(target);
  table.Document_SetThisElementCurrent(false);
}

/** The controls for rows that come between others: those around both, and those in which they were, up to the ends of these. */
function controlsFor(
  origins: readonly CTableRow[],
  above: CTableRow | undefined,
  below: CTableRow | undefined,
): readonly ControlAround[] {
  const neighbours = [above, below].flatMap((row) => row ?? []);
  const others = neighbours[0]?.Table.Content.filter((row) => !origins.includes(row)) ?? [];
  const isShared = (control: ControlAround): boolean =>
    origins.every((row) => row.controls.includes(control)) && others.some((row) => row.controls.includes(control));
  const controls = origins[0]?.controls.filter(isShared) ?? [];
  const found = neighbours.map((row) => controlsBetween({ controls }, row));
  return [controlsBetween(above, below), ...found].reduce((most, some) => (some.length > most.length ? some : most));
}

/** Puts rows into the controls of their place, and leaves them their own. */
function giveControls(
  rows: CTableRow[],
  origins: readonly CTableRow[],
  above: CTableRow | undefined,
  below: CTableRow | undefined,
): void {
  const around = controlsFor(origins, above, below);
  // A section of repeated rows is around them once.
  for (const [index, row] of rows.entries()) {
    const known = origins[index]?.controls ?? [];
    surround(
      row,
      row.controls.filter((_, depth) => !around.includes(known[depth]!)),
    );
  }
  takeOwnControls({ Content: rows });
  for (const row of rows) surround(row, [...around, ...row.controls]);
}

/** Headings repeat from the first row on, without a gap. One that was cut may come back as the last of them. */
function repeatAsThere(
  row: CTableRow,
  above: CTableRow | undefined,
  below: CTableRow | undefined,
  wasCut: boolean,
): void {
  const isBack = wasCut && row.Pr.TableHeader === true && (!above || above.Pr.TableHeader === true);
  if (!isBack) row.SetHeader(below?.Pr.TableHeader);
}

/** Merged cells go on through new rows, and through the first of them where they did before that was cut. */
function joinMerged(rows: readonly CTableRow[], highCells: readonly CTableCell[]): void {
  const [first, last] = [rows[0]!, rows.at(-1)!];
  const { Table: table } = first;
  const [above, below] = [table.Content[first.Index - 1], table.Content[last.Index + 1]];
  for (const cell of below?.Content.filter((one) => one.IsMergedCell()) ?? [])
    for (const { Index } of rows)
      table.GetCellByStartGridCol(Index, table.startColumnOf(cell))?.SetVMerge(vmerge_Continue);
  for (const cell of above?.Content ?? []) {
    if (!highCells.includes(table.shownCell(cell))) continue;
    const there = table.GetCellByStartGridCol(first.Index, table.startColumnOf(cell));
    if (there?.GetGridSpan() === cell.GetGridSpan() && there.Content.IsEmpty()) there.SetVMerge(vmerge_Continue);
  }
}

export interface InsertedRows {
  /** The rows that were copied, unless they come from elsewhere. */
  readonly origins: readonly CTableRow[];
  /** Those that were cut or moved: formulas that counted them do so in their new place. */
  readonly former: readonly CTableRow[];
  /** The merged cells that went on through the first of them. */
  readonly highCells: readonly CTableCell[];
  /** They come from elsewhere: their cells have the lines and margins of those here. */
  readonly isForeign: boolean;
  /** They are selected afterwards. */
  readonly isSelected: boolean;
  /** Makes the texts the table's own. */
  own(copies: readonly BlockElement[]): void;
}

export function insertRows(
  target: CTableCell,
  source: CTable,
  { origins, former, highCells, isForeign, isSelected, own }: InsertedRows,
): void {
  const table = target.GetTable()!;
  table.ensureGrid();
  const isBehind = isBeforeGap(target.Row!);
  const at = placeFor(target, source);
  const below = table.Content[at];
  const lines = linesFor(source, table);
  const isAlike = areColumnsAlike(source, table);
  const info = lines ? null : table.private_GetRowsInfo();
  const isTracked = table.LogicDocument?.IsTrackRevisions() === true;
  const wasCut = former.length > 0;
  keepNamesIn(table, () => {
    const rows = source.Content.map((row) => row.Copy(table, { CopyReviewPr: !isTracked }));
    giveControls(rows, origins, table.Content[at - 1], below);
    for (const [index, row] of rows.entries()) {
      repeatAsThere(row, table.Content[at + index - 1], below, wasCut);
      if (isForeign) for (const cell of row.Content) takeFrame(cell, target.Row!);
      if (lines && !isAlike) takeColumns(row, table, lines);
      table.private_AddRow(at + index, 0, true, row);
    }
    joinMerged(rows, wasCut ? highCells : []);
    info?.splice(at, 0, ...widthsOf(source, table.gridWidth()));
    if (info) table.private_CreateNewGrid(info);
    returnCells(former, rows);
    own(rows.flatMap(({ Content }) => Content.flatMap(({ Content: text }) => text.Content as BlockElement[])));
  });
  leaveCursorIn(isBehind ? table.firstCellIn(table.Content.at(-1)!)! : target);
  if (isSelected) table.SelectRows(at, at + source.Content.length - 1);
  table.Document_SetThisElementCurrent(false);
}
