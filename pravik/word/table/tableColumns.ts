import { tbllayout_Fixed } from '../../common/base/codes/textFormatting.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { g_dKoef_mm_to_twips, TwipsToMM } from '../../common/base/units.ts';
import type { ContentFrame } from '../document/documentServices.ts';
import type { CTable } from './CTable.ts';
import type { CTableRow } from './CTableRow.ts';
import type { CTableCell } from './cell/CTableCell.ts';

// The widths of the columns. A table of fixed layout has those that its cells prefer, else those of the stored grid. One
// that fits its text gives each column what its text needs to break nowhere inside a word, and shares the rest: columns
// with a preferred width get that, the others the width of their longest lines, until the table is as wide as it may be.

/** What the cells ask of each column. */
interface Columns {
  least: number[];
  most: number[];
  /** 0 where no cell prefers a width. */
  preferred: number[];
}

/** What a cell needs of the columns that it covers. */
interface CellNeed {
  readonly start: number;
  readonly end: number;
  readonly min: number;
  readonly max: number;
  readonly width: number;
}

/** What the cells need: those over one column by columns, and each of those over several. */
export interface CellNeeds extends Columns {
  wide: CellNeed[];
}

/** What all cells of a table are measured with. */
type MeasuredWith = readonly unknown[];

/** What the cells of a row need. It holds until one of them changes, or what all are measured with. */
export interface RowNeeds {
  readonly measuredWith: MeasuredWith;
  readonly end: number;
  readonly cells: readonly CellNeed[];
}

const near = 0.001;

/** Files have widths in whole twips: in a column that fits its text with less than one, a word would wrap there. */
const wholeTwips = (width: number): number => TwipsToMM(Math.ceil(width * g_dKoef_mm_to_twips - 1e-6));
const sum = (widths: readonly number[]): number => widths.reduce((total, width) => total + width, 0);

/** Adds to some of the widths, in proportion to their weights, until they come to a sum. */
function grow(widths: number[], first: number, end: number, needed: number, weights: readonly number[]): void {
  const missing = needed - sum(widths.slice(first, end));
  if (missing <= 0) return;
  const total = sum(weights.slice(first, end));
  for (let column = first; column < end; column++)
    widths[column]! += missing * (total > 0 ? weights[column]! / total : 1 / (end - first));
}

/** Takes from the widest columns first until all fit: short columns keep their words whole. */
function cutWidest(widths: readonly number[], room: number): number[] {
  const ordered = [...widths].sort((first, second) => first - second);
  let left = room;
  let limit = 0;
  for (const [index, width] of ordered.entries()) {
    limit = left / (ordered.length - index);
    if (width > limit) break;
    left -= width;
  }
  return widths.map((width) => Math.min(width, limit));
}

/** Makes columns as wide together as asked, each between its least and its wanted width as far as that goes. */
function shareRoom(wanted: readonly number[], { least, preferred }: Columns, room: number): number[] {
  const total = sum(wanted);
  if (total <= room) {
    const widths = [...wanted];
    const isFree = wanted.map((width, column) => (preferred[column] ? 0 : width));
    grow(widths, 0, widths.length, room, sum(isFree) > 0 ? isFree : wanted);
    return widths;
  }
  const floor = sum(least);
  if (floor > room) return cutWidest(least, room);
  const share = (room - floor) / (total - floor);
  return wanted.map((width, column) => least[column]! + (width - least[column]!) * share);
}

export const tableColumns = methodsOf<CTable>()({
  private_CalculateTableWidthRange(): void {
    this.WidthRange = this.XLimit - this.X;
  },

  /** What percentages are counted from. */
  private_RecalculatePercentWidth(): number {
    return this.WidthRange - this.GetTableOffsetCorrection() + this.GetRightTableOffsetCorrection();
  },

  /** @param arePlacedLater the borders follow, and the cells take their places with them */
  private_RecalculateGrid(fields?: ContentFrame, arePlacedLater = false): void {
    if (fields) this.WidthRange = fields.XLimit - fields.X;
    const { X, Y, XLimit, YLimit } = this;
    this.CalculatedPageFields = fields ?? { X, Y, XLimit, YLimit };
    this.takeColumns(this.calculateColumns(), arePlacedLater);
  },

  takeColumns(widths: number[], arePlacedLater = false): void {
    const { TableGridCalc: old } = this;
    const isSame = widths.length === old.length && widths.every((width, column) => width === old[column]);
    // The cells have their places already, unless they have another look.
    if (isSame && !this.RecalcInfo.TableBorders) return;
    this.TableGridCalc = widths;
    const sums: number[] = [];
    sums[-1] = 0;
    for (const [column, width] of this.TableGridCalc.entries()) sums[column] = sums[column - 1]! + width;
    this.TableSumGrid = sums;
    if (!arePlacedLater) this.placeCells();
  },

  /** The widths of the columns, from what the cells need; without that, all of them are measured. */
  calculateColumns(needs?: CellNeeds): number[] {
    if (this.bPresentation) return [...this.TableGrid];
    const { TableW } = this.Get_CompiledPr(false).TablePr;
    const base = this.private_RecalculatePercentWidth();
    const wantedWidth = TableW?.GetCalculatedValue(base) ?? 0;
    // The window has no more room than it has.
    const tableWidth = this.LogicDocument?.isReadMode?.() ? Math.min(wantedWidth, base) : wantedWidth;
    if (this.hasFixedColumns()) {
      const widths = this.private_GetAdjustedTableGridToCells();
      const isScaled = tableWidth > 0 && (TableW!.IsPercent() || !this.hasPreferredWidths());
      const total = sum(widths);
      // Scripts write tables whose columns have no widths at all: these share the room.
      if (total === 0) return widths.map(() => (tableWidth || base) / widths.length);
      return isScaled ? widths.map((width) => (width * tableWidth) / total) : widths;
    }
    this.CellNeeds = needs ?? this.measureCells(base);
    const columns = this.joinNeeds(this.CellNeeds);
    const { least, most, preferred } = columns;
    const wanted = most.map((width, column) => Math.max(least[column]!, preferred[column] || width));
    const { TableInd = 0 } = this.Get_CompiledPr(false).TablePr;
    const room = base - (this.IsInline() ? Math.max(0, TableInd) : 0);
    if (tableWidth > 0) return shareRoom(wanted, columns, Math.max(tableWidth, Math.min(sum(least), room)));
    return sum(wanted) > room ? shareRoom(wanted, columns, room) : wanted;
  },

  /** Whether the columns stay as they are whatever stands in them. */
  hasFixedColumns(): boolean {
    return this.Get_CompiledPr(false).TablePr.TableLayout === tbllayout_Fixed && !this.LogicDocument?.isReadMode?.();
  },

  hasPreferredWidths(): boolean {
    return this.Content.some((row) => row.Content.some((cell) => cell.GetW().GetCalculatedValue(this.WidthRange) > 0));
  },

  private_GetAdjustedTableGridToCells(given?: number): number[] {
    const base = given ?? this.private_RecalculatePercentWidth();
    const widths: number[] = this.TableGrid.map(() => 0);
    for (const row of this.Content) {
      let column = row.columnsBefore;
      for (const cell of row.Content) {
        const span = cell.GetGridSpan();
        if (span === 1 && !cell.IsMergedCell())
          widths[column] = Math.max(widths[column] ?? 0, cell.GetW().GetCalculatedValue(base));
        column += span;
      }
    }
    return Array.from(widths, (width, column) => width || (this.TableGrid[column] ?? 0));
  },

  /** That of the last layout from the start: what was measured for another one does not hold. Negative where there is none. */
  layoutId(): number {
    const document = this.LogicDocument;
    return document?.getFullRecalcId?.() ?? document?.GetRecalcId() ?? -1;
  },

  measureCells(base: number): CellNeeds {
    const id = this.layoutId();
    const known = this.MeasuredWith;
    const now = [id, base, this.Get_CompiledPr(false), this.CompiledVersion, this.TableGrid.length];
    if (id < 0 || now.some((part, index) => part !== known[index])) this.MeasuredWith = now;
    const rows = this.Content.map((row) => {
      if (row.Needs?.measuredWith !== this.MeasuredWith) row.Needs = this.measureRow(row, base);
      return row.Needs;
    });
    const count = rows.reduce((most, { end }) => Math.max(most, end), this.TableGrid.length);
    const zeros = (): number[] => new Array<number>(count).fill(0);
    const needs: CellNeeds = { least: zeros(), most: zeros(), preferred: zeros(), wide: [] };
    const { least, most, preferred, wide } = needs;
    for (const { cells } of rows) {
      for (const cell of cells) {
        const { start, end, min, max, width } = cell;
        if (end - start > 1) wide.push(cell);
        else {
          if (min > least[start]!) least[start] = min;
          if (max > most[start]!) most[start] = max;
          if (width > preferred[start]!) preferred[start] = width;
        }
      }
    }
    return needs;
  },

  measureRow(row: CTableRow, base: number): RowNeeds {
    const cells: CellNeed[] = [];
    let end = row.columnsBefore;
    for (const cell of row.Content) {
      const start = end;
      end += cell.GetGridSpan();
      if (cell.IsMergedCell()) continue;
      const width = cell.GetW().GetCalculatedValue(base);
      cells.push({ start, end, width, ...this.measureCell(cell, row, width, base) });
    }
    return { measuredWith: this.MeasuredWith, end, cells };
  },

  /** Cells over several columns add what is missing to them together. */
  joinNeeds(needs: CellNeeds): Columns {
    const [least, most, preferred] = [[...needs.least], [...needs.most], [...needs.preferred]];
    const { TableGrid: stored } = this;
    for (const { start, end, width } of needs.wide) {
      const rest = width - sum(preferred.slice(start, end));
      if (rest <= near) continue;
      // Columns that nobody else gives a width share what this cell prefers, as they are stored.
      const open: number[] = [];
      for (let column = start; column < end; column++) if (!preferred[column]) open.push(column);
      const total = open.reduce((all, column) => all + (stored[column] ?? 0), 0);
      for (const column of open)
        preferred[column] = rest * (total > 0 ? (stored[column] ?? 0) / total : 1 / open.length);
    }
    for (const { start, end, min, max } of needs.wide) {
      // No column grows beyond what it prefers while another one has room.
      const free: number[] = [];
      for (let column = start; column < end; column++) free[column] = Math.max(0, preferred[column]! - least[column]!);
      const room = sum(least.slice(start, end)) + sum(free.slice(start));
      grow(least, start, end, Math.min(min, room), free);
      grow(least, start, end, min, most);
      grow(most, start, end, Math.max(max, sum(least.slice(start, end))), most);
    }
    // What has neither text nor a preferred width stays as it is stored.
    for (const [index, width] of this.TableGrid.entries()) if (!preferred[index] && !most[index]) most[index] = width;
    return { least, most, preferred };
  },

  /** Whether the columns stay as they are although the text of a cell has changed. */
  keepsColumns(cell: CTableCell): boolean {
    if (this.hasFixedColumns()) return true;
    const isMeasured = cell.CachedMinMax.MinMax !== null;
    const { CellNeeds: needs } = this;
    const { StartGridCol: at } = cell.Metrics;
    const base = this.private_RecalculatePercentWidth();
    const width = cell.GetW().GetCalculatedValue(base);
    const old = isMeasured ? this.measureCell(cell, cell.Row!, width, base) : null;
    cell.forgetWidths();
    const next = this.measureCell(cell, cell.Row!, width, base);
    // One that was the widest may leave that to any other.
    const isOther = (before: number, after: number, column: number): boolean =>
      after < before - near && before > column - near;
    const isKnown = old && needs && cell.GetGridSpan() === 1 && !cell.IsMergedCell();
    // The columns themselves are taken where the table is laid out: others ask then whether they have changed.
    const isSame = (widths: readonly number[]): boolean =>
      widths.length === this.TableGridCalc.length &&
      widths.every((one, column) => Math.abs(one - this.TableGridCalc[column]!) < near);
    if (!isKnown || isOther(old.min, next.min, needs.least[at]!) || isOther(old.max, next.max, needs.most[at]!))
      return isSame(this.calculateColumns());
    needs.least[at] = Math.max(needs.least[at]!, next.min);
    needs.most[at] = Math.max(needs.most[at]!, next.max);
    return isSame(this.calculateColumns(needs));
  },

  measureCell(cell: CTableCell, row: CTableRow, preferred: number, base: number): { min: number; max: number } {
    const { Min, Whole, Max } = cell.GetContentWidths();
    const sides = this.sideRoom(cell, row);
    // An equation stays in one line unless others would lose their room to it.
    const share = (base * cell.GetGridSpan()) / this.TableGrid.length || Infinity;
    const kept = Math.max(Min, Math.min(Whole, Math.max(preferred, share) - sides));
    const [least, most] = [wholeTwips(kept + sides), wholeTwips(Max + sides)];
    const min = cell.GetNoWrap() ? (preferred > 0 ? Math.max(least, preferred) : most) : least;
    return { min, max: Math.max(min, most) };
  },

  /** What a cell takes beside its text. */
  sideRoom(cell: CTableCell, row: CTableRow): number {
    const left = cell.ownMargin('Left').W;
    const right = cell.ownMargin('Right').W;
    const spacing = row.Get_CellSpacing();
    // Lines that cells share lie in their margins, however narrow.
    if (spacing === null) return left + right;
    return left + right + cell.Get_Border(3).GetWidth() + cell.Get_Border(1).GetWidth() + spacing;
  },

  /** Gives every cell its place on the grid: with spacing, half of it lies on either side of a grid line. */
  placeCells(): void {
    const { TableSumGrid: sums } = this;
    const width = this.gridWidth();
    const isMirrored = this.isMirrored();
    for (const row of this.Content) {
      const spacing = row.Get_CellSpacing() ?? 0;
      const isSpaced = row.Get_CellSpacing() !== null;
      let column = row.columnsBefore;
      const last = row.Content.length - 1;
      for (const [index, cell] of row.Content.entries()) {
        const end = column + cell.GetGridSpan();
        const gridStart = sums[column - 1] ?? width;
        const gridEnd = sums[end - 1] ?? width;
        const start = gridStart + (index === 0 ? spacing : spacing / 2);
        const stop = Math.max(start, gridEnd - (index === last ? spacing : spacing / 2));
        const { MaxLeft, MaxRight } = cell.BorderInfo;
        const left = cell.ownMargin('Left').W;
        const right = cell.ownMargin('Right').W;
        const textStart = start + (isSpaced ? MaxLeft : 0) + left;
        const textEnd = stop - (isSpaced ? MaxRight : 0) - right;
        const textStop = Math.max(textStart, textEnd);
        if (isMirrored)
          cell.Set_Metrics(
            column,
            width - gridEnd,
            width - gridStart,
            width - stop,
            width - start,
            width - textStop,
            width - textStart,
          );
        else cell.Set_Metrics(column, gridStart, gridEnd, start, stop, textStart, textStop);
        row.Update_CellInfo(index);
        column = end;
      }
    }
  },
});
