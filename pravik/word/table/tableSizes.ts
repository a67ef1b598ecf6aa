import { historydescription_Document_ResizeTable } from '../../common/base/codes/historyDescriptions.ts';
import { changestype_Table_Properties } from '../../common/base/codes/lockChecks.ts';
import { tblwidth_Auto, tblwidth_Mm } from '../../common/base/codes/textFormatting.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { CorrectMMToTwips } from '../../common/base/units.ts';
import { CTableMeasurement } from '../../common/formatting/table/CTableMeasurement.ts';
import { CTableOutline } from '../../common/graphics/CTableOutline.ts';
import { runCommand } from '../document/runCommand.ts';
import type { CTable } from './CTable.ts';
import type { GridEntry } from './tableGrid.ts';

const leastColumn = 4.2;
const mostColumn = 558.8;
/** A line of text, without the margins of the cell. */
const leastRow = 4.5;
/** Edges nearer than this are one line of the grid. */
const sameEdge = 0.01;

/** Files hold whole twips: a table looks as it will when it is opened again. Lines that rows share stay one line. */
function inWholeTwips(entries: readonly GridEntry[]): GridEntry[] {
  let [end, start] = [0, 0];
  return entries.map((entry) => {
    end += entry.W;
    const W = CorrectMMToTwips(end) - start;
    start += W;
    return { ...entry, W };
  });
}

/** The widths of columns, the heights of rows, and the size of the whole. */
export const tableSizes = methodsOf<CTable>()({
  /** Makes the table match rows that are given as widths: every edge in them is a line of the new grid. */
  private_CreateNewGrid(info: readonly (readonly GridEntry[])[]): void {
    this.SetTableGrid(this.Internal_CreateNewGrid(info));
  },

  Internal_CreateNewGrid(info: readonly (readonly GridEntry[])[]): number[] {
    const edgesOf = (entries: readonly GridEntry[]): number[] => {
      let end = 0;
      return entries.map(({ W }) => (end += W));
    };
    const lines: number[] = [0];
    for (const edge of info.flatMap(edgesOf).sort((first, second) => first - second))
      if (edge - lines.at(-1)! > sameEdge) lines.push(edge);
    const lineAt = (edge: number): number => lines.findLastIndex((line) => line <= edge + sameEdge);
    for (const [index, entries] of info.entries()) {
      const row = this.Content[index];
      if (!row) continue;
      const ends = edgesOf(entries).map(lineAt);
      const hasGap = entries[0]?.Type === -1;
      const before = hasGap ? ends[0]! : 0;
      const after = lines.length - 1 - (ends.at(-1) ?? 0);
      if (before !== row.columnsBefore)
        row.Set_Before(before || undefined, before ? { W: entries[0]!.W, Type: tblwidth_Mm } : undefined);
      if (after !== row.columnsAfter)
        row.Set_After(
          after || undefined,
          after ? { W: lines.at(-1)! - lines[ends.at(-1) ?? 0]!, Type: tblwidth_Mm } : undefined,
        );
      for (const cell of row.Content) {
        const at = cell.Index + (hasGap ? 1 : 0);
        const span = Math.max(1, (ends[at] ?? 1) - (at > 0 ? ends[at - 1]! : 0));
        const width = entries[at]?.W ?? 0;
        if (cell.GetGridSpan() !== span) cell.SetGridSpan(span);
        const { Type, W } = cell.GetW();
        if (Type !== tblwidth_Auto && (Type !== tblwidth_Mm || Math.abs(W - width) > sameEdge))
          cell.SetW(new CTableMeasurement(tblwidth_Mm, width));
      }
    }
    return lines.slice(1).map((line, index) => line - lines[index]!);
  },

  /** Columns that would run off their slide, or off the page where the text sets their widths, make room for each other. */
  keptInRoom(info: readonly (readonly GridEntry[])[]): readonly (readonly GridEntry[])[] {
    const total = Math.max(...info.map((entries) => entries.reduce((sum, { W }) => sum + W, 0)));
    const room = this.bPresentation ? this.roomOnSlide(total) : this.roomOnPage();
    if (total <= room + sameEdge) return info;
    return info.map((entries) => entries.map((entry) => ({ ...entry, W: (entry.W * room) / total })));
  },
  /** A table that would not fit stays as wide as before. */
  roomOnSlide(wanted: number): number {
    const slide = this.LogicDocument?.Get_PageLimits?.(this.GetAbsolutePage(0));
    const start = this.Get_ParentTextTransform()?.tx ?? 0;
    return slide && start + wanted > slide.XLimit + sameEdge ? this.gridWidth() : Infinity;
  },
  /** The layout keeps to it anyway. Other programs take the stored widths as they are. */
  roomOnPage(): number {
    if (this.hasFixedColumns()) return Infinity;
    const { TableW, TableInd = 0 } = this.Get_CompiledPr(false).TablePr;
    const base = this.private_RecalculatePercentWidth();
    const room = TableW?.GetCalculatedValue(base) || base - (this.IsInline() ? Math.max(0, TableInd) : 0);
    // It may not have been laid out.
    return room > 0 ? room : Infinity;
  },

  SetColumnWidth(given: number): void {
    const width = Math.max(leastColumn, Math.min(mostColumn, given));
    this.ensureGrid();
    const before = this.gridWidth();
    if (this.bPresentation || this.hasCellsAcross()) this.setWholeColumns(width);
    else this.setColumnsOfCells(width);
    const total = this.TableGrid.reduce((sum, column) => sum + column, 0);
    if (this.hasOwnWidth() && Math.abs(total - before) > sameEdge) this.Set_TableW(tblwidth_Mm, total);
  },
  /** Cells that others go on, or that lie over several of another row as titles do: these keep to the columns. */
  hasCellsAcross(): boolean {
    const cells = this.allCells();
    const isEven = this.Content.every(({ Content }) => Content.length === this.Content[0]!.Content.length);
    return cells.some((cell) => cell.IsMergedCell() || (!isEven && cell.GetGridSpan() > 1));
  },
  /** Otherwise it is as wide as its columns. */
  hasOwnWidth(): boolean {
    return this.Pr.TableW !== undefined && this.Pr.TableW.Type !== tblwidth_Auto;
  },

  setColumnsOfCells(width: number): void {
    const indexes = new Set(this.GetSelectionArray().map(({ Cell }) => Cell));
    const info = this.private_GetRowsInfo();
    for (const entries of info) {
      const offset = entries[0]?.Type === -1 ? 1 : 0;
      for (const index of indexes) {
        const entry = entries[index + offset];
        if (entry) entry.W = width;
      }
    }
    this.setWidths(info);
  },

  /**
   * Every row on a slide fills the whole grid, so its columns change: merged cells go along with theirs. Elsewhere cells
   * that are merged downwards stay below each other by this, and titles over all of their columns.
   */
  setWholeColumns(width: number): void {
    const { TableGridCalc: old } = this;
    const grid = [...old];
    // A title that is selected, too, is as wide as what stands below it.
    for (const cell of this.targetCells().toSorted((one, other) => other.GetGridSpan() - one.GetGridSpan())) {
      const start = this.startColumnOf(cell);
      const end = start + cell.GetGridSpan();
      const total = old.slice(start, end).reduce((sum, column) => sum + column, 0);
      for (let column = start; column < end; column++)
        grid[column] = total > 0 ? (old[column]! * width) / total : width / (end - start);
    }
    if (this.bPresentation) this.SetTableGrid(grid);
    else {
      this.takeColumns(grid, true);
      this.setWidths(this.private_GetRowsInfo());
    }
  },

  /** Widths that were set by hand are those that the cells prefer from then on. */
  setWidths(given: readonly (readonly GridEntry[])[]): void {
    const info = this.bPresentation ? given : given.map(inWholeTwips);
    for (const row of this.Content) {
      const offset = info[row.Index]![0]?.Type === -1 ? 1 : 0;
      for (const cell of row.Content) {
        const width = info[row.Index]![cell.Index + offset]?.W ?? 0;
        if (cell.GetW().Type === tblwidth_Auto) cell.SetW(new CTableMeasurement(tblwidth_Mm, width));
      }
    }
    this.private_CreateNewGrid(info);
  },

  GetMinRowHeight(index: number): number {
    const row = this.Content[index];
    if (!row) return 0;
    const most = (measure: (cell: (typeof row.Content)[number]) => number): number =>
      Math.max(0, ...row.Content.map(measure));
    const border = most((cell) => cell.Get_Border(0).GetWidth());
    const top = most((cell) => cell.GetMargins().Top.W);
    return leastRow + Math.max(border, top) + most((cell) => cell.GetMargins().Bottom.W);
  },

  /** Stretches the columns alike. */
  resizeWidth(wantedWidth: number): void {
    this.ensureGrid();
    const total = this.gridWidth();
    const width = Math.max(wantedWidth, Math.min(total, leastColumn * this.TableGrid.length));
    if (total <= 0 || Math.abs(width - total) <= sameEdge) return;
    const factor = width / total;
    const info = this.private_GetRowsInfo().map((entries) =>
      entries.map((entry) => ({ ...entry, W: entry.W * factor })),
    );
    if (this.hasOwnWidth()) this.Set_TableW(tblwidth_Mm, width);
    this.setWidths(info);
  },

  /** Stretches columns and rows alike; neither gets smaller than a line of text needs. */
  Resize(wantedWidth: number, height: number): void {
    this.resizeWidth(wantedWidth);
    const heights = this.Content.map((row) => row.Height);
    const sum = this.rowsHeight();
    if (sum <= 0 || Math.abs(height - sum) <= sameEdge) return;
    for (const [index, row] of this.Content.entries())
      row.changeHeight(Math.max(this.GetMinRowHeight(index), (heights[index]! * height) / sum));
  },

  ResizeTableInDocument(width: number, height: number): void {
    const document = this.LogicDocument;
    if (!document) return;
    if (document.Document_Is_SelectionLocked?.(changestype_Table_Properties, null, true)) return;
    runCommand(document, historydescription_Document_ResizeTable, () => {
      this.Resize(width, height);
      document.Recalculate?.();
      this.StartTrackTable();
      document.UpdateSelection?.();
    });
  },

  /** The corner of the outline was dragged so far. */
  resizeBy(across: number, down: number): void {
    this.ensureGrid();
    this.ResizeTableInDocument(this.gridWidth() + across, this.rowsHeight() + down);
  },

  /** All rows together, as laid out. */
  rowsHeight(): number {
    return this.Content.reduce((sum, row) => sum + row.Height, 0);
  },

  /** Shows the outline on the page with the cursor. */
  StartTrackTable(): void {
    const row = this.CurCell?.GetRowIndex() ?? 0;
    const pages = this.Pages.flatMap(({ FirstRow, LastRow }, page) =>
      FirstRow <= row && row <= LastRow && !this.IsEmptyPage(page) ? [page] : [],
    );
    const current = this.LogicDocument?.Get_CurPage?.();
    this.private_StartTrackTable(pages.find((page) => this.GetAbsolutePage(page) === current) ?? pages[0] ?? 0);
  },

  private_StartTrackTable(page: number): void {
    if (!this.Pages[page]) return;
    const { Left, Top, Right, Bottom } = this.Get_PageBounds(page);
    const outline = new CTableOutline(this, this.GetAbsolutePage(page), Left, Top, Right - Left, Bottom - Top);
    this.getView()?.StartTrackTable?.(outline, this.Get_ParentTextTransform());
  },
});
