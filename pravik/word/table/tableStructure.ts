import {
  c_oKweTableSelectionType,
  linerule_AtLeast,
  linerule_Auto,
  reviewtype_Remove,
  tblwidth_Mm,
  vmerge_Continue,
  vmerge_Restart,
} from '../../common/base/codes/textFormatting.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { CTableMeasurement } from '../../common/formatting/table/CTableMeasurement.ts';
import type { CDocumentContentBase } from '../content/CDocumentContentBase.ts';
import type { CTable } from './CTable.ts';
import type { CTableRow } from './CTableRow.ts';
import type { CTableCell } from './cell/CTableCell.ts';
import type { GridEntry } from './tableGrid.ts';
import { markTakenText } from './takenTexts.ts';

const near = 0.001;
/** No table grows by more in one step: nothing ends a call that has begun. */
export const mostCells = 100_000;

/** A block of cells: some rows, and in each of them the cells between two grid lines. */
interface Block {
  firstRow: number;
  lastRow: number;
  start: number;
  end: number;
}

/** Adding and removing rows, columns and cells, and joining and splitting cells. */
export const tableStructure = methodsOf<CTable>()({
  /** The grid lines around the cells that a command is for. */
  targetBlock(): Block | null {
    const cells = this.targetCells();
    return cells.length ? this.blockOf(cells) : null;
  },
  blockOf(cells: readonly CTableCell[]): Block {
    const starts = cells.map((cell) => this.startColumnOf(cell));
    return {
      firstRow: Math.min(...cells.map((cell) => cell.GetRowIndex())),
      lastRow: Math.max(
        ...cells.map((cell) => cell.GetRowIndex() + this.GetVMergeCount(cell.Index, cell.GetRowIndex()) - 1),
      ),
      start: Math.min(...starts),
      end: Math.max(...cells.map((cell, index) => starts[index]! + cell.GetGridSpan())),
    };
  },

  /** The columns must be known before they change. Before the first layout, they are as the grid says. */
  ensureGrid(): void {
    if (this.WidthRange <= 0) this.takeColumns([...this.TableGrid]);
    else if (this.TableGridCalc.length !== this.TableGrid.length || this.RecalcInfo.TableGrid)
      this.private_RecalculateGrid();
  },

  // Rows

  AddTableRow(isBefore = false, count = 1): boolean {
    const block = this.targetBlock();
    if (!block) return false;
    const model = this.Content[isBefore ? block.firstRow : block.lastRow]!;
    if (model.Content.length * count > mostCells) return false;
    const index = isBefore ? model.Index : model.Index + 1;
    this.RemoveSelection();
    for (let added = 0; added < count; added++) this.copyRow(model, index);
    this.SelectRows(index, index + count - 1);
    return true;
  },

  /** An empty row like another one. Where it parts a merged cell, the cell goes on through it. */
  copyRow(model: CTableRow, index: number): CTableRow {
    const slots = model.Content.map((cell) => [this.startColumnOf(cell), cell.GetGridSpan()] as const);
    const below = this.Content[index];
    const row = this.private_AddRow(index, model.Content.length);
    row.Copy_Pr(model.Pr);
    // Headings repeat from the first row on, without a gap.
    row.SetHeader(below?.Pr.TableHeader);
    for (const [at, source] of model.Content.entries()) {
      const cell = row.Content[at]!;
      cell.Copy_Pr(source.Pr);
      cell.CopyParaPrAndTextPr(source.IsMergedCell() ? (this.GetStartMergedCell(at, model.Index) ?? source) : source);
      const [start, span] = slots[at]!;
      const next = below && this.GetCellByStartGridCol(below.Index, start);
      const isInside = next?.GetGridSpan() === span && next.IsMergedCell();
      cell.SetVMerge(isInside ? vmerge_Continue : undefined);
    }
    return row;
  },

  /** The rows in which the selected cells lie, also with a part. */
  targetRows(): CTableRow[] {
    const block = this.targetBlock();
    return block ? this.Content.slice(block.firstRow, block.lastRow + 1) : [];
  },

  /** Removes the rows with selected cells; false when nothing would be left. What others have added stays to be decided. */
  RemoveTableRow(): boolean {
    const rows = this.targetRows();
    const [first] = rows;
    if (!first) return false;
    const { Index: at } = first;
    const isTracking = this.LogicDocument?.IsTrackRevisions() === true;
    const removed = rows.filter((row) => !isTracking || row.isOwnAddition());
    if (removed.length === this.Content.length) return false;
    this.RemoveSelection();
    const marked = rows.filter((row) => !removed.includes(row));
    for (const row of marked) row.SetReviewType(reviewtype_Remove, true);
    // People see by the text that the row is to go, and so do programs that look at nothing else.
    const isGoing = ({ Row }: CTableCell): boolean =>
      Row!.GetReviewType() === reviewtype_Remove || removed.includes(Row!);
    const going = marked
      .flatMap(({ Content }) => Content.map((cell) => this.partsOfMerged(cell)))
      .filter((parts) => parts.every(isGoing));
    this.removeTexts([...new Set(going.map(([shown]) => shown!))]);
    for (const row of removed.reverse()) {
      // A merged cell of which only the upper part goes keeps its text.
      for (const [cell, below] of this.cellsOutOfRow(row)) this.takeContent(below, cell);
      this.private_RemoveRow(row.Index);
    }
    this.CorrectTableRows(false);
    this.CurCell = this.firstCellIn(this.Content[Math.min(at, this.Content.length - 1)]!);
    this.CurCell?.Content_MoveCursorToStartPos();
    return true;
  },

  // Columns

  AddTableColumn(isBefore = false, count = 1): boolean {
    this.ensureGrid();
    const block = this.targetBlock();
    if (!block || this.Content.length * count > mostCells) return false;
    const line = isBefore ? block.start : block.end;
    const column = isBefore ? block.start : block.end - 1;
    const width = this.TableGridCalc[column] ?? 0;
    const info = this.private_GetRowsInfo();
    const added: CTableCell[] = [];
    this.RemoveSelection();
    for (const row of this.Content) {
      const offset = row.columnsBefore > 0 ? 1 : 0;
      const inside = row.Content.find((cell) => {
        const start = this.startColumnOf(cell);
        return start < line && line < start + cell.GetGridSpan();
      });
      const entries = info[row.Index]!;
      if (inside) {
        entries[inside.Index + offset]!.W += width * count;
        continue;
      }
      const found = row.Content.findIndex((cell) => this.startColumnOf(cell) >= line);
      const at = found < 0 ? row.Content.length : found;
      const model = row.Content[isBefore ? at : at - 1] ?? row.Content[at] ?? row.Content[at - 1];
      for (let index = 0; index < count; index++) {
        const cell = row.Add_Cell(at + index, row);
        if (model) {
          cell.Copy_Pr(model.Pr);
          cell.CopyParaPrAndTextPr(model);
        }
        cell.SetGridSpan(1);
        cell.SetVMerge(vmerge_Restart);
        this.markAddedCell(cell);
        entries.splice(at + offset, 0, { W: width, Type: 0, GridSpan: 1 });
        added.push(cell);
      }
    }
    this.private_CreateNewGrid(this.keptInRoom(info));
    const [first, last] = [added[0], added.at(-1)];
    if (first && last) this.SelectRange(first.Index, first.GetRowIndex(), last.Index, last.GetRowIndex());
    return true;
  },

  /** The cells that lie in the columns of the selected ones as a whole. */
  cellsInColumns(): CTableCell[] {
    this.ensureGrid();
    const block = this.targetBlock();
    const isInside = (cell: CTableCell): boolean => {
      const start = this.startColumnOf(cell);
      return block !== null && start >= block.start && start + cell.GetGridSpan() <= block.end;
    };
    return this.allCells().filter(isInside);
  },

  RemoveTableColumn(): boolean {
    const inside = new Set(this.cellsInColumns());
    const block = this.targetBlock();
    if (!block || inside.size === this.allCells().length) return false;
    const { TableSumGrid: sums } = this;
    if (this.markRemovedCells([...inside])) return true;
    const info = this.private_GetRowsInfo();
    this.RemoveSelection();
    for (const row of [...this.Content].reverse()) {
      const offset = row.columnsBefore > 0 ? 1 : 0;
      const entries = info[row.Index]!;
      for (const cell of [...row.Content].reverse()) {
        const start = Math.max(block.start, this.startColumnOf(cell));
        const end = Math.min(block.end, this.startColumnOf(cell) + cell.GetGridSpan());
        if (start >= end) continue;
        const at = cell.Index + offset;
        if (!inside.has(cell)) entries[at]!.W -= sums[end - 1]! - sums[start - 1]!;
        else entries[at]!.GridSpan = 0;
      }
      const kept = entries.filter(({ GridSpan }) => GridSpan > 0);
      for (const cell of [...row.Content].reverse())
        if (entries[cell.Index + offset]!.GridSpan === 0) row.RemoveCell(cell.Index);
      info[row.Index] = kept;
      if (row.Content.length) continue;
      info.splice(row.Index, 1);
      this.private_RemoveRow(row.Index);
    }
    this.private_CreateNewGrid(info);
    this.private_CorrectVerticalMerge();
    this.CurCell?.Content_MoveCursorToStartPos();
    return true;
  },

  /** The selected cells with all that is merged with them. */
  targetParts(): CTableCell[] {
    return this.targetCells().flatMap((cell) => this.partsOfMerged(cell));
  },

  /** The cells behind the removed ones move up in their rows. */
  RemoveTableCells(): boolean {
    this.ensureGrid();
    const cells = this.targetCells();
    if (!cells.length || cells.length === this.allCells().length) return false;
    const parts = this.targetParts();
    if (this.markRemovedCells(parts)) return true;
    const info = this.private_GetRowsInfo();
    this.RemoveSelection();
    const startOf = (cell: CTableCell): CTableCell | null => this.GetStartMergedCell(cell.Index, cell.GetRowIndex());
    const merged = this.Content.flatMap(({ Content }) => Content.filter((cell) => cell.IsMergedCell()));
    const starts = merged.map(startOf);
    for (const cell of new Set(parts.reverse())) {
      const row = cell.Row!;
      info[row.Index]!.splice(cell.Index + (row.columnsBefore > 0 ? 1 : 0), 1);
      row.RemoveCell(cell.Index);
      if (row.Content.length) continue;
      info.splice(row.Index, 1);
      this.private_RemoveRow(row.Index);
    }
    this.private_CreateNewGrid(info);
    // What has come to stand under another cell is no part of that.
    for (const [at, cell] of merged.entries())
      if (cell.Index >= 0 && startOf(cell) !== starts[at]) cell.SetVMerge(vmerge_Restart);
    return this.Content.length > 0;
  },

  // Joining

  /** Whether the selected cells fill a rectangle. */
  CanMergeTableCells(): boolean {
    const block = this.IsCellSelection() ? this.targetBlock() : null;
    const cells = this.targetCells();
    if (!block || cells.length < 2) return false;
    let covered = 0;
    for (const cell of cells) covered += cell.GetGridSpan() * this.GetVMergeCount(cell.Index, cell.GetRowIndex());
    const area = (block.end - block.start) * (block.lastRow - block.firstRow + 1);
    return this.isWhole(block) && (cells.some((cell) => cell.IsMergedCell()) || covered === area);
  },

  /** Whether cells fill a block of which none reaches beyond it. */
  isWhole(block: Block): boolean {
    const cells = this.cellsOfBlock(block);
    const isInside = (cell: CTableCell): boolean => {
      const start = this.startColumnOf(cell);
      return start >= block.start && start + cell.GetGridSpan() <= block.end;
    };
    const covered = cells.reduce((sum, cell) => sum + cell.GetGridSpan(), 0);
    return cells.every(isInside) && covered === (block.end - block.start) * (block.lastRow - block.firstRow + 1);
  },

  /** All cells that lie in a block at least in part. */
  cellsOfBlock({ firstRow, lastRow, start, end }: Block): CTableCell[] {
    return this.Content.slice(firstRow, lastRow + 1).flatMap((row) =>
      row.Content.filter((cell) => {
        const own = this.startColumnOf(cell);
        return own < end && own + cell.GetGridSpan() > start;
      }),
    );
  },

  MergeTableCells(_isClearingMerges?: boolean): boolean {
    if (!this.CanMergeTableCells()) return false;
    // The first one takes in the texts of the others, and no controls around these.
    if (this.areHeld(this.textCells().slice(1))) {
      this.LogicDocument?.tellLocked?.();
      return false;
    }
    this.ensureGrid();
    const block = this.targetBlock()!;
    this.RemoveSelection();
    const first = this.joinBlock(block);
    // Rows that show nothing but the merged cell are one, unless somebody may want them back.
    const isTracked = this.LogicDocument?.IsTrackRevisions() === true;
    for (let index = block.lastRow; index > block.firstRow && !isTracked; index--)
      if (this.Content[index]!.Content.length === 1) this.private_RemoveRow(index);
    this.CurCell = first;
    first.Content_MoveCursorToStartPos();
    this.selectCells(this.placeOf(first), this.placeOf(first));
    return true;
  },

  /** The texts of the cells follow each other in the merged one. */
  joinBlock(block: Block): CTableCell {
    const cells = this.cellsOfBlock(block);
    const first = cells[0]!;
    const isTracked = this.LogicDocument?.IsTrackRevisions() === true;
    for (const cell of cells.slice(1)) {
      if (isTracked && !cell.Content.IsEmpty()) markTakenText(this, first, cell);
      this.takeContent(first, cell);
    }
    for (let index = block.firstRow; index <= block.lastRow; index++) {
      const row = this.Content[index]!;
      const [kept, ...others] = cells.filter((cell) => cell.Row === row);
      for (const cell of others.reverse()) row.RemoveCell(cell.Index);
      this.coverColumns(kept!, block.start, block.end);
      kept!.SetVMerge(index === block.firstRow ? vmerge_Restart : vmerge_Continue);
    }
    return first;
  },

  /** Makes one of some cells that stand beside each other. Those that fill no block stay; answers the first one. */
  joinCells(cells: readonly CTableCell[]): CTableCell {
    this.ensureGrid();
    const block = this.blockOf(cells);
    const areAll = this.cellsOfBlock(block).every((cell) => cell.IsMergedCell() || cells.includes(cell));
    return areAll && this.isWhole(block) ? this.joinBlock(block) : cells[0]!;
  },

  coverColumns(cell: CTableCell, start: number, end: number): void {
    const { TableSumGrid: sums } = this;
    cell.SetGridSpan(end - start);
    cell.SetW(new CTableMeasurement(tblwidth_Mm, sums[end - 1]! - sums[start - 1]!));
  },

  takeContent(target: CTableCell, source: CTableCell): void {
    if (!source.Content.IsEmpty()) this.moveBlocks(target, source, 0, source.Content.Content.length - 1);
  },

  /** Moves blocks to the end of another cell. */
  moveBlocks(target: CTableCell, source: CTableCell, first: number, last: number): void {
    const elements = source.Content.Content.slice(first, last + 1);
    source.Content.Internal_Content_Remove(first, elements.length);
    if (target.Content.IsEmpty()) target.Content.Internal_Content_RemoveAll();
    for (const element of elements) target.Content.Internal_Content_Add(target.Content.Content.length, element, false);
  },

  // Splitting

  CanSplitTableCells(): boolean {
    return this.targetCells().length === 1;
  },

  /** Parts a cell into equal columns and rows. The other cells of its row go on beside the new rows. */
  SplitTableCells(columns: number, rows: number, _isMergingFirst?: boolean): boolean {
    const cell = this.targetCells()[0];
    if (!this.CanSplitTableCells() || !cell || columns < 1 || rows < 1) return false;
    if ((cell.Row!.Content.length + columns) * rows > mostCells) return false;
    this.ensureGrid();
    this.RemoveSelection();
    const parts = rows > 1 ? this.splitIntoRows(cell, rows) : [cell];
    if (columns > 1) this.splitIntoColumns(parts, columns);
    this.CurCell = cell;
    cell.Content_MoveCursorToStartPos();
    return true;
  },

  /** A merged cell is one for each row again, and for all columns between some grid lines. Its text stays in the first. */
  partCell(cell: CTableCell, lines: readonly number[]): void {
    this.ensureGrid();
    const start = this.startColumnOf(cell);
    const borders = [start, ...lines, start + cell.GetGridSpan()];
    for (const part of this.private_GetMergedCells(cell.Row!.Index, start, cell.GetGridSpan())) {
      part.SetVMerge(vmerge_Restart);
      for (let at = lines.length; at >= 0; at--) {
        const one = at ? part.Row!.Add_Cell(part.Index + 1, part.Row!) : part;
        if (at) {
          one.Copy_Pr(part.Pr);
          one.CopyParaPrAndTextPr(cell);
          this.markAddedCell(one);
        }
        this.coverColumns(one, borders[at]!, borders[at + 1]!);
      }
    }
  },

  splitIntoRows(cell: CTableCell, count: number): CTableCell[] {
    const row = cell.Row!;
    const merged = this.GetVMergeCount(cell.Index, row.Index);
    const start = this.startColumnOf(cell);
    if (merged >= count && merged % count === 0) {
      const step = merged / count;
      const parts = Array.from(
        { length: count },
        (_, part) => this.GetCellByStartGridCol(row.Index + part * step, start)!,
      );
      for (const part of parts) part.SetVMerge(vmerge_Restart);
      return parts;
    }
    const { HRule, Value } = row.Get_Height();
    if (HRule !== linerule_Auto) row.Set_Height(Value / count, HRule);
    const added = Array.from({ length: count - 1 }, () => this.partRow(row, [cell.Index]));
    return [cell, ...added.map(({ Content }) => Content[cell.Index]!)];
  },

  /** An empty row below another one, for some of its cells; the others go on through both. */
  partRow(row: CTableRow, parted: readonly number[]): CTableRow {
    const next = this.copyRow(row, row.Index + 1);
    next.SetHeader(row.Pr.TableHeader);
    for (const cell of next.Content) {
      const isParted = parted.includes(cell.Index);
      const above = row.Content[cell.Index]!;
      // Files say of a merged cell where it begins.
      if (!isParted && !above.IsMergedCell()) above.SetVMerge(vmerge_Restart);
      cell.SetVMerge(isParted ? vmerge_Restart : vmerge_Continue);
    }
    return next;
  },

  splitIntoColumns(parts: readonly CTableCell[], count: number): void {
    this.private_RecalculateGridCols();
    const info = this.private_GetRowsInfo();
    for (const cell of parts) {
      const rowCount = this.GetVMergeCount(cell.Index, cell.GetRowIndex());
      const start = this.startColumnOf(cell);
      for (let index = 0; index < rowCount; index++) {
        const row = this.Content[cell.GetRowIndex() + index]!;
        const own = this.GetCellByStartGridCol(row.Index, start)!;
        const entries = info[row.Index]!;
        const at = own.Index + (row.columnsBefore > 0 ? 1 : 0);
        const width = entries[at]!.W / count;
        const added: GridEntry[] = Array.from({ length: count }, () => ({ W: width, Type: 0, GridSpan: 1 }));
        entries.splice(at, 1, ...added);
        for (let part = 1; part < count; part++) {
          const next = row.Add_Cell(own.Index + part, row);
          next.Copy_Pr(own.Pr);
          next.CopyParaPrAndTextPr(cell);
          this.markAddedCell(next);
        }
      }
    }
    this.private_CreateNewGrid(info);
  },

  // Selecting

  SelectTable(kind: number): void {
    const { CurCell: cell } = this;
    if (kind === c_oKweTableSelectionType.Table) {
      this.SelectAll(1);
      return;
    }
    const block = this.targetBlock();
    if (!cell || !block) return;
    if (kind === c_oKweTableSelectionType.Row) this.SelectRows(block.firstRow, block.lastRow);
    else if (kind === c_oKweTableSelectionType.Column) this.selectColumns(this.textCells());
    else this.selectCells(this.placeOf(cell), this.placeOf(cell));
  },

  // Equal sizes

  DistributeTableCells(isHorizontal: boolean): boolean {
    this.ensureGrid();
    const block = this.IsCellSelection()
      ? this.targetBlock()
      : { firstRow: 0, lastRow: this.Content.length - 1, start: 0, end: this.TableGrid.length };
    if (!block) return false;
    return isHorizontal ? this.distributeColumns(block) : this.distributeRows(block);
  },

  distributeColumns(block: Block): boolean {
    const { start, end } = block;
    const info = this.private_GetRowsInfo();
    const sumOf = (widths: readonly number[]): number => widths.reduce((sum, width) => sum + width, 0);
    // Cells that are merged downwards must stay below each other: then the columns become equal, not the cells of a row.
    const isByColumn = this.cellsOfBlock(block).some((cell) => cell.IsMergedCell());
    const { TableGridCalc: grid } = this;
    const columns = [...grid].fill(sumOf(grid.slice(start, end)) / (end - start), start, end);
    for (let index = block.firstRow; index <= block.lastRow; index++) {
      const offset = this.Content[index]!.columnsBefore > 0 ? 1 : 0;
      const cells = this.cellsOfBlock({ ...block, firstRow: index, lastRow: index });
      const entries = cells.map((cell) => info[index]![cell.Index + offset]!);
      const own = sumOf(entries.map(({ W }) => W)) / entries.length;
      for (const [at, cell] of cells.entries()) {
        const first = this.startColumnOf(cell);
        entries[at]!.W = isByColumn ? sumOf(columns.slice(first, first + cell.GetGridSpan())) : own;
      }
    }
    this.private_CreateNewGrid(info);
    return true;
  },

  distributeRows({ firstRow, lastRow }: Block): boolean {
    const rows = this.Content.slice(firstRow, lastRow + 1);
    const total = rows.reduce((sum, row) => sum + row.Height, 0);
    if (total < near) return false;
    for (const row of rows) row.Set_Height(total / rows.length, linerule_AtLeast);
    return true;
  },

  // Tables in cells

  /** Whether the cursor is in a table inside the current cell. */
  IsInnerTable(): boolean {
    return !this.IsCellSelection() && this.CurCell?.Content.Is_CurrentElementTable() === true;
  },

  RemoveInnerTable(): void {
    this.CurCell?.Content.getCurrentTable()?.removeFromParent();
  },

  /** While changes are tracked, the rows are marked as removed; false where all are the person's own, and nothing stays. */
  markRowsRemoved(): boolean {
    this.SelectAll(1);
    return this.RemoveTableRow();
  },

  /** The table goes as a whole; under change tracking its rows are marked as removed. */
  removeFromParent(): boolean {
    const content = this.Parent as CDocumentContentBase | null;
    if (!content) return false;
    if (this.LogicDocument?.IsTrackRevisions() && this.markRowsRemoved()) return true;
    const { Index } = this;
    content.RemoveSelection();
    content.Internal_Content_Remove(Index, 1);
    const isLast = Index >= content.Content.length - 1;
    content.Set_CurrentElement(Math.max(0, isLast ? Index - 1 : Index), false);
    content.getCurrentElement()?.MoveCursorToStartPos(false);
    return true;
  },
});
