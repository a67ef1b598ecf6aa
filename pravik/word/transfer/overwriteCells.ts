import { groupBy } from '../../common/base/groupBy.ts';
import type { CDocumentShd } from '../../common/formatting/CDocumentShd.ts';
import { keepTornMarks } from '../annotations/tornMarks.ts';
import type { CDocumentContent } from '../content/CDocumentContent.ts';
import type { BlockElement } from '../document/documentServices.ts';
import { takeNotes } from '../run/elements/noteReferences.ts';
import type { CTable } from '../table/CTable.ts';
import type { CTableRow } from '../table/CTableRow.ts';
import type { CTableCell } from '../table/cell/CTableCell.ts';
import type { CellPos } from '../table/tableRecords.ts';

// The cells of a copied table go over those of another one. Cells that are merged there are merged here, and those that
// are merged here are parted where they would get several texts.

/** Puts blocks in the place of the text of a cell. */
export type WriteText = (text: CDocumentContent, blocks: readonly BlockElement[]) => void;

/** Some rows and columns of a table. */
interface Area {
  readonly row: number;
  readonly column: number;
  readonly height: number;
  readonly width: number;
}
interface Place extends Area {
  readonly cell: CTableCell;
}

const endOf = (places: readonly Area[], from: 'row' | 'column', size: 'height' | 'width'): number =>
  places.reduce((end, place) => Math.max(end, place[from] + place[size]), 0);

/** The row with the most cells tells which columns people see. */
export const widestRow = ({ Content: rows }: CTable): CTableRow =>
  rows.reduce((widest, row) => (row.Content.length > widest.Content.length ? row : widest));

/** Where the columns begin, and where the last one ends. */
export function linesOf({ TableGrid, TableGridCalc }: CTable): number[] {
  const lines = [0];
  for (const width of TableGridCalc.length === TableGrid.length ? TableGridCalc : TableGrid)
    lines.push(lines.at(-1)! + width);
  return lines;
}

/** Where each cell stands, merged ones once. Rows may have their borders elsewhere: unless it matters, their cells are counted. */
function placesIn(table: CTable, isByColumn: boolean): Place[] {
  const lines = linesOf(table);
  const middles = widestRow(table).Content.map((cell) => {
    const start = table.startColumnOf(cell);
    return (lines[start]! + lines[start + cell.GetGridSpan()]!) / 2;
  });
  const columnsBefore = (line: number): number => middles.filter((middle) => middle < lines[line]!).length;
  return table.Content.flatMap(({ Index: row, Content: cells }) => {
    let next = 0;
    return cells.flatMap((cell, at) => {
      const start = table.startColumnOf(cell);
      // Each of the others needs a column, too.
      const last = middles.length - cells.length + at;
      const column = isByColumn ? Math.min(last, Math.max(next, columnsBefore(start))) : at;
      const end = columnsBefore(start + cell.GetGridSpan());
      next = isByColumn ? Math.min(last, Math.max(column, end - 1)) + 1 : at + 1;
      const height = table.GetVMergeCount(at, row);
      return cell.IsMergedCell() ? [] : [{ cell, row, column, height, width: next - column }];
    });
  });
}

/** What stands in an area, at least in part. */
function finderIn(places: readonly Place[]): (area: Area) => Place[] {
  const rows: Place[][] = [];
  for (const place of places)
    for (let row = place.row; row < place.row + place.height; row++)
      for (let column = place.column; column < place.column + place.width; column++) (rows[row] ??= [])[column] = place;
  return ({ row, column, height, width }) => [
    // Rows may be shorter than others.
    ...new Set(rows.slice(row, row + height).flatMap((cells) => cells.slice(column, column + width).filter(Boolean))),
  ];
}

const isWithin = (one: Area, other: Area): boolean =>
  one.row >= other.row &&
  one.column >= other.column &&
  one.row + one.height <= other.row + other.height &&
  one.column + one.width <= other.column + other.width;

/** Makes room where an area has parts of merged cells, or several areas share one. */
function partMerged(table: CTable, places: readonly Place[], areas: readonly Area[]): boolean {
  const find = finderIn(places);
  const taken = new Set<Place>();
  const parted = new Set<Place>();
  for (const area of areas) {
    const there = find(area);
    for (const place of there) {
      if (taken.has(place) || (there.length > 1 && !isWithin(place, area))) parted.add(place);
      taken.add(place);
    }
  }
  const lines = widestRow(table).Content.map((cell) => table.startColumnOf(cell));
  for (const { cell, column, width } of parted) table.partCell(cell, lines.slice(column + 1, column + width));
  return parted.size > 0;
}

/** In plain rows people go by cells, however wide these are. */
function goesByColumn({ Row: row, Index }: CTableCell, source: CTable): boolean {
  const needed = Index + widestRow(source).Content.length;
  const { Table: table, Index: at } = row!;
  return (
    placesIn(source, true).some(({ width, height }) => width > 1 || height > 1) ||
    table.Content.slice(at, at + source.Content.length).some(
      ({ Content: cells }) => cells.length < needed || cells.some((cell) => cell.IsMergedCell()),
    )
  );
}

/** The cells over which those of a table would be written. */
export function cellsUnder(given: CTableCell, source: CTable): CTableCell[] {
  const isByColumn = goesByColumn(given, source);
  const places = placesIn(given.Row!.Table, isByColumn);
  const first = places.find(({ cell }) => cell === given);
  if (!first) return [];
  const width = endOf(placesIn(source, isByColumn), 'column', 'width');
  const under = finderIn(places)({ ...first, height: source.Content.length, width });
  return under.map(({ cell }) => cell);
}

/**
 * Writes the cells of a table over those from the given one on, and again until the selected ones are full. The table there
 * grows as far as it is needed. `writeText` writes the text of a cell that stays as it is otherwise, and may hold former words.
 */
export function overwriteCells(
  given: CTableCell,
  source: CTable,
  selected: readonly CellPos[],
  own: (copies: readonly BlockElement[]) => void,
  writeText: WriteText | null,
): void {
  const table = given.GetTable();
  if (!table || !given.Row) return;
  const isByColumn = goesByColumn(given, source);
  const parts = placesIn(source, isByColumn);
  let places = placesIn(table, isByColumn);
  const first = places.find(({ cell }) => cell === given);
  if (!first) return;
  const chosenCells = new Set(selected.map(({ Row, Cell }) => table.Content[Row]?.Content[Cell]));
  const chosen = places.filter(({ cell }) => chosenCells.has(cell));
  const findChosen = finderIn(chosen.map((place) => ({ ...place, height: 1, width: 1 })));
  /** So much is written: as many times as there is room among the selected, and once at least. */
  const repeated = (from: 'row' | 'column', size: 'height' | 'width'): readonly [length: number, whole: number] => {
    const length = endOf(parts, from, size);
    const room = endOf(chosen, from, size) - Math.min(...chosen.map((place) => place[from]));
    return [length, length * Math.max(1, Math.floor(room / length))];
  };
  const [sourceWidth, width] = repeated('column', 'width');
  const [sourceHeight, height] = repeated('row', 'height');
  const missing = first.column + width - endOf(places, 'column', 'width');
  if (missing > 0) {
    table.RemoveSelection();
    table.CurCell = given.Row.Content.at(-1)!;
    table.AddTableColumn(false, missing);
  }
  const rowsMissing = first.row + height - table.Content.length;
  for (let count = 0; count < rowsMissing; count++) {
    table.RemoveSelection();
    table.CurCell = table.Content.at(-1)!.Content[0]!;
    table.AddTableRow(false);
  }
  table.RemoveSelection();
  const written: (Area & { readonly source: CTableCell })[] = [];
  for (let down = 0; down < height; down += sourceHeight)
    for (let right = 0; right < width; right += sourceWidth)
      for (const part of parts) {
        const area = { ...part, row: first.row + down + part.row, column: first.column + right + part.column };
        // Where cells are merged, one that wasn't selected may lie between the others.
        if (!(down || right) || findChosen(area).length) written.push({ ...area, source: part.cell });
      }
  places = placesIn(table, isByColumn);
  // Nobody could have parted cells back as they were: where changes are tracked, texts follow each other in a merged one.
  if (!writeText && partMerged(table, places, written)) places = placesIn(table, isByColumn);
  const find = finderIn(places);
  const targets = written.map((area) => find(area).map(({ cell }) => cell));
  const users = groupBy(targets.flat(), (cell) => cell);
  const filled = new Map<CTableCell, BlockElement[]>();
  const grounds = new Map<CTableCell, CDocumentShd>();
  for (const [index, there] of targets.entries()) {
    const isAlone = there.length > 1 && there.every((one) => users.get(one)!.length === 1);
    const cell = isAlone ? table.joinCells(there) : there[0];
    if (!cell) continue;
    const { source: from } = written[index]!;
    // In a merged one, texts follow each other.
    if (filled.has(cell) && from.Content.IsEmpty()) continue;
    if (from.Pr.Shd && !from.Pr.Shd.IsNil()) grounds.set(cell, from.Pr.Shd);
    const copies = from.Content.Content.map((block) =>
      (block as BlockElement).Copy(cell.Content, { CopyReviewPr: true }),
    );
    filled.set(cell, [...(filled.get(cell) ?? []), ...copies]);
  }
  own([...filled.values()].flat());
  const write = (): void => {
    for (const [{ Content: text }, blocks] of filled) {
      if (writeText) {
        writeText(text, blocks);
        continue;
      }
      text.Internal_Content_RemoveAll();
      for (const [index, block] of blocks.entries()) text.Internal_Content_Add(index, block, false);
      text.CheckRunContent(takeNotes);
    }
    // White text of a dark cell couldn't be read without it.
    if (!writeText) for (const [cell, ground] of grounds) cell.Set_Shd(ground);
    const last = [...filled.keys()].at(-1) ?? given;
    table.CurCell = last;
    last.Content.MoveCursorToEndPos(false);
    last.Content.SetThisElementCurrent(false);
  };
  keepTornMarks([table], write, () => table.CurCell!.Content.GetCurrentParagraph(true));
}
