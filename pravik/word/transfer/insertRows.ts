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
  const lines = linesFor(source, table);
  const isSameGrid = source.TableGrid.length === table.TableGridCalc.length;
  const [widths, ownWidths] = [linesOf(table), linesOf(source)];
  const isAlike = isSameGrid && widths.every((line, at) => Math.abs(line - ownWidths[at]!) < sameLine);
  /** A merged cell goes on through rows that have no words there; others come in above it. */
  const isOpen = (cell: CTableCell): boolean =>
    isSameGrid &&
    source.Content.every(({ Index }) => {
      const there = source.GetCellByStartGridCol(Index, table.startColumnOf(cell));
      return there?.GetGridSpan() === cell.GetGridSpan() && there.Content.IsEmpty();
    });
  const isBehind = isBeforeGap(target.Row!);
  let at = target.Row!.Index + (isBehind ? 1 : 0);
  while (at > 0 && table.Content[at]?.Content.some((cell) => cell.IsMergedCell() && !isOpen(cell))) at--;
  const below = table.Content[at];
  const isTracked = table.LogicDocument?.IsTrackRevisions() === true;
  const info = lines ? null : table.private_GetRowsInfo();
  keepNamesIn(table, () => {
    const rows = source.Content.map((row) => row.Copy(table, { CopyReviewPr: !isTracked }));
    const around = controlsFor(origins, table.Content[at - 1], below);
    // A section of repeated rows is around them once.
    for (const [index, row] of rows.entries()) {
      const known = origins[index]?.controls ?? [];
      surround(
        row,
        row.controls.filter((_, depth) => !around.includes(known[depth]!)),
      );
    }
    takeOwnControls({ Content: rows });
    for (const [index, row] of rows.entries()) {
      surround(row, [...around, ...row.controls]);
      // Headings repeat from the first row on, without a gap. One that was cut may come back as the last of them.
      const above = table.Content[at + index - 1];
      const isBack = former.length > 0 && row.Pr.TableHeader === true && (!above || above.Pr.TableHeader === true);
      if (!isBack) row.SetHeader(below?.Pr.TableHeader);
      if (isForeign) for (const cell of row.Content) takeFrame(cell, target.Row!);
      if (lines && !isAlike) takeColumns(row, table, lines);
      table.private_AddRow(at + index, 0, true, row);
    }
    for (const cell of below?.Content.filter((one) => one.IsMergedCell()) ?? [])
      for (const { Index } of rows)
        table.GetCellByStartGridCol(Index, table.startColumnOf(cell))?.SetVMerge(vmerge_Continue);
    // Rows that were cut are part of their merged cell again where they come back right below it.
    const above = former.length ? table.Content[at - 1] : undefined;
    for (const cell of above?.Content ?? []) {
      if (!highCells.includes(table.shownCell(cell))) continue;
      const there = table.GetCellByStartGridCol(at, table.startColumnOf(cell));
      if (there?.GetGridSpan() === cell.GetGridSpan() && there.Content.IsEmpty()) there.SetVMerge(vmerge_Continue);
    }
    info?.splice(at, 0, ...widthsOf(source, table.gridWidth()));
    if (info) table.private_CreateNewGrid(info);
    returnCells(former, rows);
    own(rows.flatMap(({ Content }) => Content.flatMap(({ Content: text }) => text.Content as BlockElement[])));
  });
  // What is pasted next follows these.
  const next = isBehind ? table.firstCellIn(table.Content.at(-1)!)! : target;
  table.RemoveSelection();
  table.CurCell = next;
  next.Content.MoveCursorToStartPos(false);
  if (isSelected) table.SelectRows(at, at + source.Content.length - 1);
  table.Document_SetThisElementCurrent(false);
}
