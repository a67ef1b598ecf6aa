/*
 * Turns a stroke of the pen or the eraser into changes of the table. DrawTableCells makes the
 * places relative to the table's page and then chooses: a pen stroke cuts cells, adds a row, puts
 * a frame into a cell or draws one border, while the eraser goes to EraseTable. Both find their
 * cells by the metrics and row edges of the last layout, so the table must have been laid out
 * before. The eraser hands its cells on through Selection, which the merging and removing methods
 * read, so it has to be filled before they are called.
 */
import { border_Single } from '../../../common/base/codes/borders.ts';
import { linerule_AtLeast } from '../../../common/base/codes/textFormatting.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import { CDocumentBorder } from '../../../common/formatting/CDocumentBorder.ts';
import { keepNamesIn } from '../../fields/formulas/keepCellNames.ts';
import type { CTable } from '../CTable.ts';
import type { CTableRow } from '../CTableRow.ts';
import type { CTableCell } from '../cell/CTableCell.ts';
import type { Side } from '../cell/cellFormatting.ts';
import type { GridEntry } from '../tableGrid.ts';
import type { CellPos } from '../tableRecords.ts';
import { table_Selection_Cell } from '../tableSelection.ts';
import type { BorderHit } from './tableHits.ts';

// A line that is longer than `length` and strays less than `width` is meant to be straight.
const length = 2;
/**
 * Both limits are strict. A stroke of 2.5 by 2.5 passes as a vertical and as a horizontal line,
 * and becomes vertical because that is tested first; one of 1.5 by 1.5 passes as neither and
 * becomes a frame.
 */
const width = 3;
/** A cut must leave so much on either side of it. */
const leastPart = 1;

/** What is drawn: a vertical line, a horizontal line or a rectangle. */
const vertical = 0;
const horizontal = 1;
const rectangle = 2;

/**
 * A cell counts if one of its edges lies within the stroke, or if it holds the whole stroke: 42 to
 * 58 in a cell from 40 to 60 passes by the last test alone.
 */
const touches = ({ Metrics: { X_cell_start: start, X_cell_end: end } }: CTableCell, x1: number, x2: number): boolean =>
  (start > x1 && start < x2) || (end > x1 && end < x2) || (x1 > start && x2 < end);

/** What the pen draws is seen, also in a table without lines. */
function showLine(cell: CTableCell, side: Side, next: CTableCell, otherSide: Side): void {
  // A line that is already there keeps its look, and then the neighbour is left alone too.
  if (!cell.Get_Border(side).IsNone()) return;
  const line = Object.assign(new CDocumentBorder(), { Value: border_Single });
  cell.Set_Border(line, side);
  next.Set_Border(line, otherSide);
}

/** The pen that draws lines into a table, and the eraser. Across, places count from the table's page. */
export const tableDrawMode = methodsOf<CTable>()({
  DrawTableCells(
    X1: number,
    Y1: number,
    X2: number,
    Y2: number,
    page: number,
    _lastPage: number,
    isPen: boolean | undefined,
  ): boolean | undefined {
    this.RemoveSelection();
    // Hit tests and page bounds count from the page instead, so the methods below add this offset
    // again where they use those.
    const left = this.Pages[page]?.X ?? 0;
    const [x1, x2] = [X1 - left, X2 - left];
    const [y1, y2] = [Math.max(0, Y1), Math.max(0, Y2)];
    // The eraser needs an explicit false. Without a value nothing is drawn, though the selection
    // is already gone.
    if (isPen === false) return keepNamesIn(this, () => this.EraseTable(x1, y1, x2, y2, page));
    if (!isPen) return undefined;
    const [across, down] = [Math.abs(x2 - x1), Math.abs(y2 - y1)];
    // For the pen a click must not have moved at all, while the eraser takes any movement under
    // leastPart in both directions for a click.
    if (across === 0 && down === 0) return this.DrawBorderByClick(x1, y1, page);
    keepNamesIn(this, () => {
      if (down > length && across < width) this.DrawVertLine(x1, y1, x2, y2, page);
      else if (across > length && down < width) this.DrawHorLine(x1, y1, x2, y2, page);
      else this.DrawCellInCell(x1, y1, x2, y2, page);
    });
    return undefined;
  },

  /** A straight line belongs to the rows that it crosses for the most part. */
  GetAffectedRows(_x1: number, y1: number, _x2: number, y2: number, page: number, kind: number): number[] {
    const record = this.Pages[page];
    if (!record || this.IsEmptyPage(page)) return [];
    const [top, bottom] = [Math.min(y1, y2), Math.max(y1, y2)];
    const rows: { row: number; overlap: number; height: number }[] = [];
    for (let row = record.FirstRow; row <= record.LastRow; row++) {
      const start = this.RowsInfo[row]!.Y[page] ?? 0;
      const end = this.TableRowsBottom[row]?.[page] ?? start;
      if (kind === horizontal) {
        // The upper edge belongs to the row and the lower one does not, so a line exactly between
        // two rows falls into the lower row. Only the height at which the stroke began counts.
        if (y1 >= start && y1 < end) return [row];
      } else if (start < bottom && end > top)
        rows.push({ row, overlap: Math.min(end, bottom) - Math.max(start, top), height: end - start });
    }
    if (kind === rectangle) return rows.map(({ row }) => row);
    // A stroke from 4 to 14 over rows of 10 covers 6 of the first and 4 of the second, so only the
    // first is cut.
    const crossed = rows.filter(({ overlap, height }) => overlap >= height / 2);
    // A short stroke may cover half of no row. Then the row with the longest share is taken, so 1
    // to 4 still cuts its row; with equal shares all of those rows are.
    const most = Math.max(0, ...rows.map(({ overlap }) => overlap));
    return (crossed.length ? crossed : rows.filter(({ overlap }) => overlap === most)).map(({ row }) => row);
  },

  // The pen

  DrawVertLine(X1: number, Y1: number, _X2: number, Y2: number, page: number): void {
    const { Top, Bottom } = this.Get_PageBounds(page);
    const end = Math.max(Y1, Y2);
    let start = Math.min(Y1, Y2);
    if (end > Top && end < Bottom && start < Top) start = Top;
    const rows = this.withMergedRows(X1, this.GetAffectedRows(X1, start, X1, end, page, vertical));
    if (!rows.length) return;
    // Must come before the split: it replaces the one width of the uncut cell by two and finds
    // that cell by its index in the row.
    const info = this.CalculateNewRowsInfo(X1, rows);
    if (this.VertSplitCells(X1, rows)) this.SetTableGrid(this.Internal_CreateNewGrid(info));
  },

  /** A merged cell is cut in all of its rows, or not at all: as most of them say. */
  withMergedRows(x: number, rows: readonly number[]): number[] {
    // Shares are counted by the head of a merged cell, so all rows of it that the stroke crosses
    // add up in one entry.
    const cells = new Map<CTableCell, { crossed: number; count: number }>();
    for (const index of rows) {
      const found = this.cellUnderCut(this.Content[index]!, x);
      const head = found?.IsMergedCell() ? this.GetStartMergedCell(found.Index, index) : found;
      if (!head) continue;
      const count = this.GetVMergeCount(head.Index, head.GetRowIndex());
      cells.set(head, { crossed: (cells.get(head)?.crossed ?? 0) + 1, count });
    }
    const isMost = ({ crossed, count }: { crossed: number; count: number }): boolean => 2 * crossed >= count;
    const all = [...cells];
    // A stroke through one of three merged rows gives 2 against 3 and drops that cell if another
    // one is crossed enough. If none is, the first cell found is cut anyway, so that a short
    // stroke still has an effect.
    const cut = all.some(([, share]) => isMost(share)) ? all.filter(([, share]) => isMost(share)) : all.slice(0, 1);
    return cut
      .flatMap(([head, { count }]) => Array.from({ length: count }, (_, offset) => head.GetRowIndex() + offset))
      .sort((one, other) => one - other);
  },

  /** The cell of a row that a vertical cut parts. */
  cellUnderCut(row: CTableRow, x: number): CTableCell | undefined {
    // A cell from 20 to 40 can be cut between 21 and 39, both excluded. One of 2 or less can't be
    // cut at all.
    return row.Content.find(
      ({ Metrics }) => x > Metrics.X_grid_start + leastPart && x < Metrics.X_grid_end - leastPart,
    );
  },

  CalculateNewRowsInfo(x: number, rows: readonly number[]): GridEntry[][] {
    const info = this.private_GetRowsInfo();
    for (const index of rows) {
      const row = this.Content[index]!;
      const cell = this.cellUnderCut(row, x);
      if (!cell) continue;
      const { X_grid_start, X_grid_end } = cell.Metrics;
      const parts = [x - X_grid_start, X_grid_end - x].map((W) => ({ W, Type: 0, GridSpan: 1 }));
      // Metrics run from left to right, but the widths of a row follow the order of its cells,
      // which is the opposite here.
      if (this.isMirrored()) parts.reverse();
      // A row that begins after some empty columns has an entry for them in front, which moves the
      // entries of its cells by one.
      info[index]!.splice(cell.Index + (row.columnsBefore > 0 ? 1 : 0), 1, ...parts);
    }
    return info;
  },

  VertSplitCells(x: number, rows: readonly number[]): boolean {
    // The cells are gathered before the first one is added, and rows where the cut comes too near
    // to an edge drop out.
    const cells = rows.flatMap((index) => this.cellUnderCut(this.Content[index]!, x) ?? []);
    for (const cell of cells) {
      const next = cell.Row!.Add_Cell(cell.Index + 1, cell.Row!);
      // The new cell takes over the merging down as well, so a cut through a merged cell leaves
      // two merged cells side by side.
      next.Copy_Pr(cell.Pr);
      next.CopyParaPrAndTextPr(cell);
      this.markAddedCell(next);
      showLine(cell, 1, next, 3);
    }
    return cells.length > 0;
  },

  DrawHorLine(X1: number, Y1: number, X2: number, Y2: number, page: number): void {
    const [left, right] = [Math.min(X1, X2), Math.max(X1, X2)];
    const row = this.GetAffectedRows(left, Y1, right, Y2, page, horizontal)[0];
    if (row === undefined) return;
    const cells = this.Content[row]!.Content.filter((cell) => touches(cell, left, right));
    if (!cells.length) return;
    this.HorSplitCells(
      Y1,
      row,
      cells.map(({ Index }) => Index),
      page,
    );
    // The added row moves those below it, so the indexes are put right before the grid and the
    // layout are worked out from them.
    this.ReIndexing(0);
    this.Recalc_CompiledPr2();
    this.private_RecalculateGrid();
    this.Internal_Recalculate_1();
  },

  /** A new row begins at the cut. Cells that are not parted go on in it. */
  HorSplitCells(y: number, rowIndex: number, cells: readonly number[], page: number): void {
    const row = this.Content[rowIndex]!;
    // Both edges are read before the row is parted, while the index still means the row as it was
    // laid out. A cut at 15 in a row from 10 to 20 then gives two rows of at least 5.
    const top = this.RowsInfo[rowIndex]!.Y[page] ?? 0;
    const bottom = this.TableRowsBottom[rowIndex]?.[page] ?? top;
    const next = this.partRow(row, cells);
    for (const index of cells) showLine(row.Content[index]!, 2, next.Content[index]!, 0);
    row.Set_Height(Math.max(0, y - top), linerule_AtLeast);
    next.Set_Height(Math.max(0, bottom - y), linerule_AtLeast);
  },

  Internal_Recalculate_1(): void {
    this.Refresh_RecalcData2(0);
  },

  /** A frame in the middle of a cell is a table of one cell in it. */
  DrawCellInCell(X1: number, Y1: number, X2: number, Y2: number, page: number): void {
    const left = Math.min(X1, X2);
    // The upper left corner alone decides which cell gets the frame, even if the rest reaches
    // beyond it.
    const cell = this.cellAt(left + (this.Pages[page]?.X ?? 0), Math.min(Y1, Y2), page);
    if (!cell) return;
    const inner = this.createInner(cell, Math.abs(X2 - X1));
    for (const side of ['Left', 'Right', 'Top', 'Bottom'] as const)
      inner.setTableBorder(side, Object.assign(new CDocumentBorder(), { Value: border_Single }));
    inner.Content[0]!.Set_Height(Math.abs(Y2 - Y1), linerule_AtLeast);
    inner.Set_TableInd(Math.max(0, left - cell.Metrics.X_content_start));
    // The frame goes before the last element of the cell, so the cell still ends with what it
    // ended with.
    cell.Content.Internal_Content_Add(cell.Content.Content.length - 1, inner);
  },

  /** The side of the cell that was hit: the first column may stand at the right. */
  sideOfHit({ Border }: BorderHit): Side {
    // When mirrored, 1 and 3 change places, while 0 and 2 stay. Callers must have ruled out a
    // negative Border, which means that nothing was hit.
    return (Border % 2 === 1 && this.isMirrored() ? 4 - Border : Border) as Side;
  },

  /** A click on a border that is not there draws it. */
  DrawBorderByClick(x: number, y: number, page: number): boolean {
    const hit = this.private_CheckHitInBorder(x + (this.Pages[page]?.X ?? 0), y, page);
    const cell = this.Content[hit.Pos.Row]?.Content[hit.Pos.Cell];
    if (hit.Border < 0 || !cell) return false;
    const side = this.sideOfHit(hit);
    // What a cell goes on over has the lower side.
    (side === 2 ? cell.cellsOfMerge().at(-1)! : cell).CheckNonEmptyBorder(side);
    return true;
  },

  // The eraser

  GetCellsByRect(X1: number, Y1: number, X2: number, Y2: number, page: number): CellPos[] {
    const [left, right] = [Math.min(X1, X2), Math.max(X1, X2)];
    // A set, because a merged cell that the rectangle meets in several rows must be listed once.
    const heads = new Set<CTableCell>();
    for (const index of this.GetAffectedRows(left, Y1, right, Y2, page, rectangle)) {
      for (const cell of this.Content[index]!.Content) {
        if (!touches(cell, left, right)) continue;
        let row = index;
        let head = this.GetCellByStartGridCol(row, cell.Metrics.StartGridCol);
        // Climbs to the row where the merged cell begins, also past rows that have no cell
        // starting at this column. If the top is reached without one, nothing is added.
        while (row > 0 && (!head || head.IsMergedCell()))
          head = this.GetCellByStartGridCol(--row, cell.Metrics.StartGridCol);
        if (head) heads.add(head);
      }
    }
    return Array.from(heads, (cell) => this.placeOf(cell));
  },

  /** A cell at the edge of the table that has lost its outer borders goes, with all of its rows. */
  FindCellsToDelete({ Row, Cell }: CellPos): CTableCell[] {
    const row = this.Content[Row];
    const cell = row?.Content[Cell];
    if (!row || !cell || (Cell !== 0 && Cell !== row.Content.length - 1)) return [];
    const start = this.startColumnOf(cell);
    const count = this.Internal_GetVertMergeCount(Row, start, cell.GetGridSpan());
    // The lower line of a merged cell belongs to its last row, so that cell is asked for it and
    // not the head.
    const last = this.GetCellByStartGridCol(Row + count - 1, start) ?? cell;
    const isOpen =
      cell.GetBorder(0).IsNone() && last.GetBorder(2).IsNone() && cell.GetBorder(Cell === 0 ? 3 : 1).IsNone();
    if (!isOpen) return [];
    return Array.from({ length: count }, (_, index) => this.GetCellByStartGridCol(Row + index, start)).filter(
      (one) => one !== null,
    );
  },

  // Works on the cells in Selection.Data. True means that the stroke is dealt with, also when
  // areKept stopped the removal; false lets EraseTable go on to merge the cells.
  DeleteTablePart(
    isPastLeft: boolean,
    isPastRight: boolean,
    isAbove: boolean,
    isBelow: boolean,
    canMerge: boolean,
  ): boolean {
    const { Selection } = this;
    const cells = Selection.Data ?? [];
    const [first, last] = [cells[0], cells.at(-1)];
    if (isPastLeft && isPastRight && isAbove && isBelow) {
      if (!this.areKept(this.allCells())) this.removeFromParent();
      return true;
    }
    if (!canMerge || !first || !last) return false;
    if (isAbove && isBelow) {
      // The last cell may be the head of a merged one: beginning in row 1 and going over two rows,
      // it reaches the end of a table of three.
      const isWhole = first.Row === 0 && last.Row + this.GetVMergeCount(last.Cell, last.Row) === this.Content.length;
      if (!isWhole) return false;
      if (this.areKept(this.targetCells())) return true;
      Selection.Use = true;
      Selection.Type = table_Selection_Cell;
      // A falsy result from removing columns, or rows further down, is taken to mean that the
      // table itself has to go.
      if (!this.RemoveTableColumn()) this.removeFromParent();
      Selection.Use = false;
      return true;
    }
    if (!isPastLeft || !isPastRight) return false;
    this.SelectRows(first.Row, last.Row);
    if (!this.areKept(this.targetCells()) && !this.RemoveTableRow()) this.removeFromParent();
    return true;
  },

  /** The eraser follows a line: the cells on both sides of it become one, or have none between them where they can't. */
  eraseInnerLine(isUpright: boolean, X1: number, Y1: number, X2: number, Y2: number, page: number): boolean {
    const edge = this.Pages[page]!.X;
    const [x, y] = [(X1 + X2) / 2, (Y1 + Y2) / 2];
    const cellsIn = (...[x1, y1, x2, y2]: [number, number, number, number]): CTableCell[] =>
      this.GetCellsByRect(x1, y1, x2, y2, page).map(({ Row, Cell }) => this.Content[Row]!.Content[Cell]!);
    const touched = isUpright
      ? cellsIn(x - leastPart, Y1, x + leastPart, Y2)
      : cellsIn(X1, y - leastPart, X2, y + leastPart);
    const [from, to] = isUpright ? [Y1, Y2] : [X1, X2];
    // The cells on both sides of a line lead to the same pair, which is kept once under its first
    // cell. All pairs are found before the first merge changes the table.
    const pairs = new Map<CTableCell, CTableCell>();
    for (const cell of touched) {
      const { Left, Right, Top, Bottom } = cell.GetPageBounds(page);
      const [start, end] = isUpright ? [Top, Bottom] : [Left - edge, Right - edge];
      const overlap = Math.min(end, to) - Math.max(start, from);
      // The stroke must follow at least half of the side, or of itself if it is shorter. From 2 to
      // 28 it covers 8 of a row of 10, where 5 are needed; for a click both numbers are 0, which
      // passes.
      if (overlap < Math.min(end - start, to - from) / 2) continue;
      // Halfway along the side, exactly two cells must lie across the line. At an outer edge there
      // is one, and a third means that no single line parts them.
      const middle = (start + end) / 2;
      const [first, second, third] = isUpright
        ? cellsIn(x - leastPart, middle, x + leastPart, middle)
        : cellsIn(middle, y - leastPart, middle, y + leastPart);
      if (first && second && !third) pairs.set(first, second);
    }
    for (const [first, second] of pairs) {
      // Places are looked up anew for each pair, since an earlier merge may have moved the cells.
      const Data = [first, second].map((cell) => this.placeOf(cell));
      Object.assign(this.Selection, { Use: true, Type: table_Selection_Cell, Data });
      if (this.MergeTableCells()) continue;
      first.CheckEmptyBorder(isUpright ? 1 : 2);
      second.CheckEmptyBorder(isUpright ? 3 : 0);
    }
    this.RemoveSelection();
    return pairs.size > 0;
  },

  /** Takes away what the rectangle goes across: whole rows and columns, the lines between cells, or a single line. */
  EraseTable(X1: number, Y1: number, X2: number, Y2: number, page: number): boolean {
    const [left, right] = [Math.min(X1, X2), Math.max(X1, X2)];
    const [top, bottom] = [Math.min(Y1, Y2), Math.max(Y1, Y2)];
    // The middle of the rectangle is tested, so a thin stroke along a line finds the same border
    // as a click on it.
    const hit = this.private_CheckHitInBorder((left + right) / 2 + this.Pages[page]!.X, (top + bottom) / 2, page);
    const [across, down] = [right - left, bottom - top];
    const isClick = across < leastPart && down < leastPart;
    const isUpright = isClick ? hit.Border === 1 || hit.Border === 3 : down > across;
    // A click has no direction of its own, so it follows a line only where it hit one.
    const isAlong = (isUpright ? across : down) < leastPart && (!isClick || hit.Border >= 0);
    if (isAlong && this.eraseInnerLine(isUpright, left, top, right, bottom, page)) return true;
    // An outer line is hit from either side.
    const reach = isClick && hit.Border >= 0 ? leastPart : 0;
    const places = this.GetCellsByRect(left - reach, top - reach, right + reach, bottom + reach, page);
    const cells = places.map(({ Row, Cell }) => this.Content[Row]!.Content[Cell]!);
    if (!cells.length) return false;
    const isLine = cells.length === 1 && hit.Border >= 0;
    // The border goes first, because FindCellsToDelete below looks at whether the outer sides are
    // empty.
    if (isLine) cells[0]!.CheckEmptyBorder(this.sideOfHit(hit));
    const { Selection } = this;
    const boxes = cells.map((cell) => cell.GetPageBounds(page));
    const edge = this.Pages[page]!.X;
    // CanMergeTableCells and DeleteTablePart work on this selection, so it has to stand before
    // both calls.
    Object.assign(Selection, { Use: true, Type: table_Selection_Cell, Data: places });
    const canMerge = cells.length === 1 || this.CanMergeTableCells();
    const isDone = this.DeleteTablePart(
      left + edge < Math.min(...boxes.map(({ Left }) => Left)),
      right + edge > Math.max(...boxes.map(({ Right }) => Right)),
      top < Math.min(...boxes.map(({ Top }) => Top)),
      bottom > Math.max(...boxes.map(({ Bottom }) => Bottom)),
      canMerge,
    );
    if (!isDone && cells.length > 1 && canMerge) this.MergeTableCells();
    const removed = isLine && !isDone ? this.FindCellsToDelete(places[0]!) : [];
    // If the open cells are all that the table has, they stay; a single erased line does not take
    // the whole table away.
    if (removed.length && removed.length < this.allCells().length && !this.areKept(removed)) {
      Object.assign(Selection, {
        Use: true,
        Type: table_Selection_Cell,
        Data: removed.map((cell) => this.placeOf(cell)),
      });
      this.RemoveTableCells();
    }
    // A table that has lost all its rows has nothing left in which a selection could be cleared.
    if (this.Content.length) this.RemoveSelection();
    return true;
  },
});
