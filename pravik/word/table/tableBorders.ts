/*
 * Decides which border is drawn on each line between cells and keeps the outcome in the cells'
 * BorderInfo. private_RecalculateBorders walks the rows downwards with maps from grid column to
 * cell for the rows above and below, then has the cells placed. setHeaderBorders stores a second
 * set of top borders, for rows that come to stand under repeated header rows. The width methods
 * only read these stored lists, so the lists must be filled first. Sides are numbered 0 top, 1
 * right, 2 bottom, 3 left.
 */
import { methodsOf } from '../../common/base/methods.ts';
import { CDocumentBorder } from '../../common/formatting/CDocumentBorder.ts';
import type { CTable } from './CTable.ts';
import type { CTableRow } from './CTableRow.ts';
import type { CTableCell } from './cell/CTableCell.ts';

/**
 * One object shared by the Top lists of many cells, so it must not be changed in place.
 */
const none = new CDocumentBorder();

/** Colours are compared by three measures, one after another. */
const darkness = ({ r, g, b }: { r: number; g: number; b: number }): number[] => [r + b + 2 * g, b + 2 * g, g];
/**
 * Stands in for a missing colour. All its measures are 0, so such a border wins over a coloured
 * one of equal size.
 */
const black = { r: 0, g: 0, b: 0 };

/** The cells of a row by the columns of the grid. */
function cellsByColumn(row: CTableRow | undefined, count: number): (CTableCell | undefined)[] {
  // Columns that no cell covers stay undefined. With one column before the row, spans of 2 and 1
  // and a count of 5, the result is [undefined, A, A, B, undefined].
  const cells: (CTableCell | undefined)[] = new Array(count);
  if (!row) return cells;
  let column = row.columnsBefore;
  for (const cell of row.Content)
    for (let end = column + cell.GetGridSpan(); column < end; column++) cells[column] = cell;
  return cells;
}

const widest = (borders: readonly CDocumentBorder[]): number =>
  borders.reduce((most, border) => Math.max(most, border.GetWidth()), 0);

/** Where two borders share a line, one of them is drawn. */
export const tableBorders = methodsOf<CTable>()({
  /** A cell's border goes before the table's, any before none, the wider before the narrower, the darker before the lighter. */
  private_ResolveBordersConflict(
    first: CDocumentBorder,
    second: CDocumentBorder,
    isTableFirst = false,
    isTableSecond = false,
    isTopFirst = true,
    isTopSecond = true,
  ): CDocumentBorder {
    // The table flags are tested before IsNone, so a cell's border wins over the table's even when
    // the cell has none.
    if (isTableFirst) return second;
    if (isTableSecond) return first;
    if (first.IsNone()) return second;
    if (second.IsNone()) return first;
    // On slides a border marked as not on top gives way whatever its width. meetAbove marks the
    // bottom border of a merged cell above this way.
    if (this.bPresentation && !isTopFirst) return second;
    if (this.bPresentation && !isTopSecond) return first;
    const sizes = [first.Size ?? 0, second.Size ?? 0] as const;
    if (sizes[0] !== sizes[1]) return sizes[0] > sizes[1] ? first : second;
    // The lower measure wins at the first difference. Red gives [255, 0, 0] and blue [255, 255,
    // 0], so they tie on the first and red wins on the second. A full tie goes to the first
    // border.
    const other = darkness(second.Color ?? black);
    for (const [index, value] of darkness(first.Color ?? black).entries())
      if (value !== other[index]) return value < other[index]! ? first : second;
    return first;
  },

  /** What two borders have in common. */
  Internal_CompareBorders2(first: CDocumentBorder, second: CDocumentBorder): CDocumentBorder {
    const common = new CDocumentBorder();
    const { Color: one } = first;
    const { Color: other } = second;
    // A colour that only one of the two has counts as different, and the result gets none.
    const isSameColor = one && other && one.r === other.r && one.g === other.g && one.b === other.b;
    return Object.assign(common, {
      Value: first.Value === second.Value ? first.Value : undefined,
      Size: first.Size === second.Size ? first.Size : undefined,
      Color: isSameColor ? one.Copy() : undefined,
    });
  },

  private_RecalculateBorders(): void {
    if (!this.RecalcInfo.TableBorders) return;
    const count = this.TableGridCalc.length;
    // The three maps move down with the loop, so each row is mapped once. Above the first row and
    // below the last they are empty, which leaves the outer borders unopposed.
    let above = cellsByColumn(undefined, count);
    let own = cellsByColumn(this.Content[0], count);
    for (const [index, row] of this.Content.entries()) {
      const below = cellsByColumn(this.Content[index + 1], count);
      if (row.Get_CellSpacing() !== null) this.setSpacedBorders(row);
      else this.setRowBorders(row, above, below, index === this.Content.length - 1);
      above = own;
      own = below;
    }
    this.placeCells();
    // The next letter can come before the layout has reached the end of a long table.
    this.RecalcInfo.TableBorders = false;
  },

  /** With spacing, every cell has its four borders to itself. */
  setSpacedBorders(row: CTableRow): void {
    for (const cell of row.Content) {
      const { BorderInfo } = cell;
      const borders = cell.Get_Borders();
      // These lists hold one border for the whole cell, not one a grid column as in setRowBorders.
      BorderInfo.Top = [cell.IsMergedCell() ? none : borders.Top];
      BorderInfo.Bottom = [borders.Bottom];
      BorderInfo.Left = [borders.Left];
      BorderInfo.Right = [borders.Right];
      BorderInfo.Bottom_BeforeCount = 0;
      BorderInfo.Bottom_AfterCount = 0;
      // The full width, since the line is not shared with a neighbour; setRowBorders counts half.
      BorderInfo.MaxLeft = borders.Left.GetWidth();
      BorderInfo.MaxRight = borders.Right.GetWidth();
    }
  },

  setRowBorders(
    row: CTableRow,
    above: readonly (CTableCell | undefined)[],
    below: readonly (CTableCell | undefined)[],
    isLast: boolean,
  ): void {
    const { Content: cells } = row;
    let column = row.columnsBefore;
    for (const [index, cell] of cells.entries()) {
      const { BorderInfo } = cell;
      const start = column;
      column += cell.GetGridSpan();
      // One border a grid column, because different cells may stand above a wide one.
      BorderInfo.Top = this.meetAbove(cell, above, start, column);
      // Holds the cell's own border only; the contest with the row below is settled in the Top
      // lists of that row.
      BorderInfo.Bottom = new Array<CDocumentBorder>(column - start).fill(cell.Get_Border(2));
      let before = 0;
      let after = 0;
      if (!isLast) {
        // Counts the columns at either end that have no cell below. For a cell on columns 2 to 5
        // above cells on 3 and 4, both counts are 1. With nothing below, the first loop takes all
        // 4 and the sum in the second keeps them from being counted twice.
        while (before < column - start && !below[start + before]) before++;
        while (before + after < column - start && !below[column - 1 - after]) after++;
      }
      BorderInfo.Bottom_BeforeCount = before;
      BorderInfo.Bottom_AfterCount = after;
      // The right border of the cell before is this one's left border.
      const left = cells[index - 1]?.BorderInfo.Right?.[0] ?? cell.Get_Border(3);
      // The winner is stored as Right and taken over by the next cell as its Left, so the cells
      // must be walked from first to last.
      const next = cells[index + 1];
      const right = next
        ? this.private_ResolveBordersConflict(cell.Get_Border(1), next.Get_Border(3))
        : cell.Get_Border(1);
      BorderInfo.Left = [left];
      BorderInfo.Right = [right];
      // The line is shared by its two sides: of a width of 1, each cell gives up 0.5.
      BorderInfo.MaxLeft = left.GetWidth() / 2;
      BorderInfo.MaxRight = right.GetWidth() / 2;
    }
  },

  meetAbove(
    cell: CTableCell,
    above: readonly (CTableCell | undefined)[],
    start: number,
    end: number,
  ): CDocumentBorder[] {
    const own = cell.Get_Border(0);
    const isMerged = cell.IsMergedCell();
    const borders: CDocumentBorder[] = [];
    for (let column = start; column < end; column++) {
      const other = above[column];
      // A cell that continues a merge has no line towards the cell above it.
      if (isMerged) borders.push(none);
      else if (!other) borders.push(own);
      else
        borders.push(
          this.private_ResolveBordersConflict(other.Get_Border(2), own, false, false, !other.IsMergedCell(), true),
        );
    }
    return borders;
  },

  /** Any row may come to stand below the repeated header rows. */
  setHeaderBorders(): void {
    const { Count } = this.HeaderInfo;
    const count = this.TableGridCalc.length;
    const last = Count > 0 ? this.Content[Count - 1] : undefined;
    const above = last ? cellsByColumn(last, count) : [];
    for (const row of this.Content) {
      let column = row.columnsBefore;
      for (const cell of row.Content) {
        const start = column;
        column += cell.GetGridSpan();
        // Null clears lists left from a time when the table had header rows.
        if (!last) cell.BorderInfo.TopHeader = null;
        else if (row.Get_CellSpacing() !== null) cell.BorderInfo.TopHeader = [cell.Get_Border(0)];
        else cell.BorderInfo.TopHeader = this.topBelowHeader(cell, above, start, column);
      }
    }
  },

  topBelowHeader(
    cell: CTableCell,
    above: readonly (CTableCell | undefined)[],
    start: number,
    end: number,
  ): CDocumentBorder[] {
    // Unlike in meetAbove, a merged cell gets a line here too, since the header row now stands
    // between it and the cell it continues.
    const own = cell.Get_Border(0);
    return Array.from({ length: end - start }, (_, index) => {
      const other = above[start + index];
      return other ? this.private_ResolveBordersConflict(other.Get_Border(2), own) : own;
    });
  },

  /** The widest border above a row; below repeated header rows it meets that of the header. */
  private_GetMaxTopBorderWidth(rowIndex: number, isUnderHeader: boolean): number {
    return this.topBorderWidth(this.Content[rowIndex], isUnderHeader);
  },

  topBorderWidth(row: CTableRow | undefined, isUnderHeader: boolean): number {
    // On slides, borders lie on the edges of the rows and take no room from them.
    if (!row || this.bPresentation) return 0;
    return row.Content.reduce((most, { BorderInfo: { Top, TopHeader } }) => {
      // A list that is not there, such as TopHeader without header rows, adds no width.
      const borders = isUnderHeader ? TopHeader : Top;
      return borders ? Math.max(most, widest(borders)) : most;
    }, 0);
  },

  bottomBorderWidth(row: CTableRow | undefined): number {
    if (!row || this.bPresentation) return 0;
    return row.Content.reduce((most, { BorderInfo: { Bottom } }) => Math.max(most, Bottom ? widest(Bottom) : 0), 0);
  },
});
