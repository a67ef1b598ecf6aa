/*
 * Draws one laid-out page of a table in layers. `Draw` settles which rows are shown; `bandsOfPage`
 * turns them, and repeated header rows before them, into bands, and `boxesOfPage` turns those into
 * boxes of cells. The layers work these out anew from the same row range, so they agree as long as
 * the layout in `Pages`, `RowsInfo` and `HeaderInfo` is complete and stays unchanged meanwhile.
 * Shading and diagonals come first, then texts and borders, whose order differs on slides. Rows
 * without cell spacing share their lines, while cells with spacing have borders of their own.
 */
import { editor } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { ClrMap } from '../../common/format/colors/ClrMap.ts';
import type { CUniFill } from '../../common/format/fills/CUniFill.ts';
import type { CTheme } from '../../common/format/theme/CTheme.ts';
import type { CDocumentBorder } from '../../common/formatting/CDocumentBorder.ts';
import type { CDocumentShd } from '../../common/formatting/CDocumentShd.ts';
import type { CGraphicsBase } from '../../common/graphics/CGraphicsBase.ts';
import { CMatrix, global_MatrixTransformer } from '../../common/graphics/CMatrix.ts';
import {
  c_oKweLineDrawingRule,
  DRAW_COMMAND_TABLE_ROW,
  type LineDrawingRule,
} from '../../common/graphics/constants.ts';
import { CShapeDrawer } from '../../common/shapes/painter/CShapeDrawer.ts';
import { drawBorder, drawDiagonal } from '../paragraph/drawing/drawBorder.ts';
import type { CTable } from './CTable.ts';
import type { CTableRow } from './CTableRow.ts';
import type { CTableCell } from './cell/CTableCell.ts';
import type { CTableRowsInfo } from './tableRecords.ts';

/**
 * Positions are sums of fractions, so lengths and gaps below this count as none.
 */
const near = 0.001;
const edgeColor = [150, 160, 180, 255] as const;

/** A row as a page shows it: one of the table, or a repeated header row. */
interface Band {
  row: CTableRow;
  top: number;
  /**
   * Where the cells' top margins begin, counted from `top`.
   */
  bottom: number;
  /** From the top to the margins of the cells. */
  topDy: number;
  isHeader: boolean;
  /** The first row of the table's own on a later page. */
  isContinuing: boolean;
}

/** A cell as a page shows it: with all of its rows that stand there. */
interface CellBox {
  /** The cell whose text, shading and borders stand here. */
  cell: CTableCell;
  /**
   * The band in which the box begins. Its row decides on spacing and margins, also for a merged
   * cell whose text comes from a row further up.
   */
  band: Band;
  x: number;
  right: number;
  top: number;
  /**
   * The bottom of the last band that the cell reaches on this page, which for a merged cell lies
   * below its own band.
   */
  bottom: number;
}

/** Where a cell lies, as the shading between cells goes around it. */
export interface CellFrame {
  X: number;
  Y: number;
  W: number;
  H: number;
  GridCol: number;
  GridSpan: number;
}

const { Left, Center, Right, Top, Bottom } = c_oKweLineDrawingRule;

/** One laid-out page of a table at a time. Drawing changes nothing. */
export const tableDrawing = methodsOf<CTable>()({
  Draw(page: number, graphics: CGraphicsBase, isWithContent = true): void {
    const record = this.Pages[page];
    if (!record || this.IsEmptyPage(page)) return;
    const { FirstRow: first } = record;
    let { LastRow: last } = record;
    // The last row can be recorded as starting on this page while nothing of it is placed here. It
    // is then left to a later page.
    const isLastGone = this.RowsInfo[last]?.FirstPage === false && this.RowsInfo[last]!.StartPage === page;
    // For row 0 on page 0 this makes `last` -1, and the check below ends the drawing. A sole row
    // of a later page is not taken away.
    if (isLastGone && (last > first || (page === 0 && last === 0))) last--;
    if (last < first) return;
    const only = this.RowsInfo[first];
    // A single row that is no higher than the space above its margins has nothing to show.
    if (last === first && Math.abs((only?.H[page] ?? 0) - (only?.TopDy[page] ?? 0)) < near) return;

    if (this.bPresentation && graphics.band) last = this.lastRowAbove(graphics.band.bottom, page, first, last);
    // Colours, borders and transforms set while drawing stay within this pair of calls.
    graphics.SaveGrState();
    this.private_DrawTableBackgroundAndOuterBorder(graphics, page, first, last);
    this.private_DrawCellsBackground(graphics, page, first, last);
    this.drawDiagonals(graphics, page, first, last);
    // On a slide the borders lie below the texts; elsewhere they are drawn after them.
    if (this.bPresentation) this.private_DrawCellsBorders(graphics, page, first, last);
    if (isWithContent) this.private_DrawCellsContent(graphics, page, first, last);
    if (!this.bPresentation) {
      // The edges are a help for editing, so they stay out of PDF and print.
      const isMarked = editor?.ShowParaMarks === true && !graphics.isPdf() && !graphics.isPrintMode;
      // The edges come before the borders, so that real lines cover them.
      if (isMarked) this.drawCellEdges(graphics, page, first, last);
      this.private_DrawCellsBorders(graphics, page, first, last);
    }
    graphics.RestoreGrState();
  },

  /** A table on a slide can go on below it, where nobody sees it. */
  lastRowAbove(bottom: number, page: number, first: number, last: number): number {
    const frame = this.Parent?.Get_ParentTextTransform?.();
    const isSeen = ({ Y }: CTableRowsInfo): boolean => {
      // Rows are measured in the table's own frame. The frame's transform, if there is one, brings
      // the top into the coordinates of `bottom`.
      const top = Y[page] ?? 0;
      return (frame?.TransformPointY(0, top) ?? top) < bottom;
    };
    let end = first;
    // The row at which this stops is still drawn, though its top is already too low. With tops at
    // 0, 10, 20 and 30 and a bottom of 15, the result is 2.
    while (end < last && isSeen(this.RowsInfo[end]!)) end++;
    // Merged cells are as high as all of their rows.
    while (end < last && this.Content[end + 1]!.Content.some((cell) => cell.IsMergedCell())) end++;
    return end;
  },

  // What stands on the page

  bandsOfPage(page: number, first: number, last: number): Band[] {
    const header = this.HeaderInfo.Pages[page];
    const bands: Band[] = header?.Draw
      ? header.Rows.map((row, index) => {
          // A repeated header row has one position for this page, while the table's own rows below
          // have one for each page that they touch.
          const { Y, H, TopDy } = header.RowsInfo[index]!;
          return { row, top: Y, bottom: Y + H, topDy: TopDy, isHeader: true, isContinuing: false };
        })
      : [];
    for (let index = first; index <= last; index++) {
      const { Y, H, TopDy } = this.RowsInfo[index]!;
      const top = Y[page] ?? 0;
      // On a later page the first row counts as continuing whether it is itself split or starts
      // there, and also below repeated header rows.
      const isContinuing = page > 0 && index === this.Pages[page]!.FirstRow;
      const row = this.Content[index]!;
      bands.push({ row, top, bottom: top + (H[page] ?? 0), topDy: TopDy[page] ?? 0, isHeader: false, isContinuing });
    }
    return bands;
  },

  /** A cell that continues a merge has no box, but at the top of a page, where it stands for the cell that it continues. */
  boxesOfPage(page: number, first: number, last: number): CellBox[] {
    const { X } = this.Pages[page]!;
    const bands = this.bandsOfPage(page, first, last);
    const boxes: CellBox[] = [];
    for (const [index, band] of bands.entries()) {
      const { row } = band;
      const isSpaced = row.Get_CellSpacing() !== null;
      // With spacing, the box starts below the gap but includes its upper border: with a `topDy`
      // of 3 and a border of 1, it begins 2 below the top of the band.
      const border = isSpaced ? this.topBorderWidth(row, band.isContinuing && index > 0) : 0;
      for (const own of row.Content) {
        const isMerged = own.IsMergedCell();
        // Further down the page, the box of the cell above already covers this part.
        if (isMerged && !band.isContinuing) continue;
        const cell = isMerged ? this.GetStartMergedCell(own.Index, row.Index) : own;
        if (!cell) continue;
        const { StartGridCol, X_cell_start, X_cell_end } = own.Metrics;
        // The count starts at this row, so at the top of a page just the rest of the merge is
        // measured.
        const rows = this.Internal_GetVertMergeCount(row.Index, StartGridCol, own.GetGridSpan());
        // A merge that goes on to the next page is cut off at the last band: at index 2 with 5
        // rows and 4 bands, the box ends with band 3.
        const end = bands[Math.min(index + rows, bands.length) - 1]!;
        const top = isSpaced ? band.top + band.topDy - border : band.top;
        boxes.push({ cell, band, x: X + X_cell_start, right: X + X_cell_end, top, bottom: end.bottom });
      }
    }
    return boxes;
  },

  // Shading

  fillColor(graphics: CGraphicsBase, shading: CDocumentShd | undefined): boolean {
    // The result tells whether a colour has been set. After false the graphics still have the
    // colour from before, so callers must not fill then.
    const color = shading?.GetSimpleColor(this.Get_Theme(), this.Get_ColorMap());
    if (!color) return false;
    graphics.b_color1(color.r, color.g, color.b, 255);
    return true;
  },

  private_DrawTableBackgroundAndOuterBorder(graphics: CGraphicsBase, page: number, first: number, last: number): void {
    const spacing = this.Content[first]!.Get_CellSpacing();
    // The first row on the page decides. Without spacing there are no gaps to shade, and the outer
    // lines are drawn with the rows.
    if (spacing === null) return;
    const record = this.Pages[page]!;
    const { TablePr } = this.Get_CompiledPr(false);
    const { X } = record;
    const width = this.gridWidth();
    const bands = this.bandsOfPage(page, first, last);
    const bottomDy = this.private_GetRowBottomDy(this.Content[last]!);
    // The last row has its gap below it as well, so shading and side lines reach down by that much
    // more.
    const bottom = bands.at(-1)!.bottom + bottomDy;
    const frames = this.boxesOfPage(page, first, last).map(
      ({ cell, x, right, top, bottom: end }): CellFrame => ({
        X: x,
        Y: top,
        W: right - x,
        H: end - top,
        GridCol: cell.Metrics.StartGridCol,
        GridSpan: cell.GetGridSpan(),
      }),
    );
    if (TablePr.Shd)
      for (const [index, band] of bands.entries()) {
        const end = index === bands.length - 1 ? bottom : band.bottom;
        this.private_DrawRowBackground(
          graphics,
          TablePr.Shd,
          spacing,
          X,
          band.top,
          width,
          end - band.top,
          band.row,
          frames,
        );
      }
    const { Top: top, Bottom: below, Left: left, Right: right } = TablePr.TableBorders;
    const start = bands[0]!.top;
    // The side lines are centred on the edges of the table, so the upper and lower lines reach out
    // by half of their widths to fill the corners. With a left border 2 wide, the upper line
    // starts 1 before `X`.
    const leftHalf = (left?.GetWidth() ?? 0) / 2;
    const rightHalf = (right?.GetWidth() ?? 0) / 2;
    this.drawVertical(graphics, left, Center, X, start, bottom);
    this.drawVertical(graphics, right, Center, X + width, start, bottom);
    this.drawHorizontal(graphics, top, Top, start, X, X + width, leftHalf, rightHalf);
    this.drawHorizontal(graphics, below, Bottom, bottom, X, X + width, leftHalf, rightHalf);
  },

  /** Fills a band of the table around its cells. */
  private_DrawRowBackground(
    graphics: CGraphicsBase,
    shading: CDocumentShd,
    spacing: number | null,
    x: number,
    y: number,
    w: number,
    h: number,
    row: CTableRow,
    frames: readonly CellFrame[],
  ): void {
    // A spacing of 0 counts like none here, as there would be nothing to fill between the cells.
    if (!spacing || this.bPresentation || shading.IsNil()) return;
    if (!this.fillColor(graphics, shading)) return;
    const bottom = y + h;
    // How far the band is filled, from left to right. With a band from 0 to 100 and cells from 2
    // to 48 and 50 to 98, the strips are 0 to 2, 48 to 50 and 98 to 100.
    let current = x;
    const end = this.TableGridCalc.length - row.columnsAfter;
    // Frames are chosen by height as well as by column, so a merged cell from a row above is
    // spared in the bands below it too.
    const inBand = frames.filter(
      ({ GridCol, GridSpan, Y, H }) =>
        GridCol + GridSpan > row.columnsBefore && GridCol < end && Y < bottom && Y + H > y,
    );
    // In a table from right to left, the first columns lie behind the others.
    for (const { X, Y, W, H } of inBand.toSorted((one, other) => one.X - other.X)) {
      // A frame that starts before the place already reached overlaps an earlier one, and the
      // strip before it would have a negative width.
      if (X < current - near) continue;
      graphics.TableRect(current, y, X - current, h);
      // The gaps above and below the cell within this band; a cell that crosses the edge of the
      // band has none on that side.
      if (Y > y + near) graphics.TableRect(X, y, W, Y - y);
      if (Y + H < bottom - near) graphics.TableRect(X, Y + H, W, bottom - Y - H);
      current = X + W;
    }
    if (current < x + w) graphics.TableRect(current, y, x + w - current, h);
  },

  private_DrawCellsBackground(graphics: CGraphicsBase, page: number, first: number, last: number): void {
    const tableShading = this.Get_CompiledPr(false).TablePr.Shd;
    for (const { cell, x, right, top, bottom, band } of this.boxesOfPage(page, first, last)) {
      const shading = cell.Get_Shd();
      // Shading set for a single row as an exception goes before that of the whole table.
      const around = band.row.Pr.TableException?.Shd ?? tableShading;
      if (this.bPresentation) {
        // The ground of the table shows through cells without a fill, and through those that are not opaque.
        const own = shading && !shading.IsNil() ? (shading.Unifill ?? shading.ThemeFill) : undefined;
        // The order matters: the table's fill goes down first and the cell's own is painted over
        // it.
        for (const fill of [tableShading?.Unifill, own])
          this.private_DrawCellBackgroundPresentation(
            graphics,
            x,
            top,
            right - x,
            bottom - top,
            fill,
            this.Get_Theme(),
            this.Get_ColorMap(),
          );
        continue;
      }
      // With spacing, the shading of the table ends where its cells begin.
      const isSpaced = band.row.Get_CellSpacing() !== null;
      // `fillColor` sets the colour as it answers. If the cell has one, the second call is not
      // made and can't replace it; without spacing, the shading of the row or table steps in.
      if (this.fillColor(graphics, shading) || (!isSpaced && this.fillColor(graphics, around)))
        graphics.TableRect(x, top, right - x, bottom - top);
    }
  },

  private_DrawCellBackgroundPresentation(
    graphics: CGraphicsBase,
    x: number,
    y: number,
    w: number,
    h: number,
    fill: CUniFill | null | undefined,
    theme: CTheme | null,
    colorMap: ClrMap | null,
  ): void {
    if (!fill?.fill) return;
    // The theme and its colour map go to the fill before it is used as a brush.
    fill.check(theme, colorMap);
    const transform = new CMatrix();
    // The shape is drawn from 0, 0 with the size of the cell, so its place comes from the
    // transform. The place within the table is applied first, then the frame around the table.
    global_MatrixTransformer.TranslateAppend(transform, x, y);
    const frame = this.Parent?.Get_ParentTextTransform?.();
    if (frame) global_MatrixTransformer.MultiplyAppend(transform, frame);
    // The transform holds for this one fill. Restoring the state afterwards keeps it from moving
    // what is drawn next.
    graphics.SaveGrState();
    graphics.transform3(transform, false);
    const painter = new CShapeDrawer();
    painter.fromShape2(
      { brush: fill, pen: null, extX: w, extY: h, TransformMatrix: transform, transform },
      graphics,
      null,
    );
    painter.draw(null);
    graphics.RestoreGrState();
  },

  // Texts

  private_DrawCellsContent(graphics: CGraphicsBase, page: number, first: number, last: number): void {
    let row: CTableRow | null = null;
    let margins = { top: 0, bottom: 0 };
    for (const box of this.boxesOfPage(page, first, last)) {
      // Boxes come row by row, so a change of row closes one command and opens the next. The
      // margins are fetched once for a row and not for its cells one by one.
      if (box.band.row !== row) {
        if (row) graphics.End_Command();
        ({ row } = box.band);
        margins = { top: row.GetTopMargin(), bottom: row.GetBottomMargin() };
        graphics.Start_Command(DRAW_COMMAND_TABLE_ROW);
      }
      // The frame has to be set before the text is drawn, since the cell takes its place from
      // `Temp`.
      this.frameCell(box, page, margins);
      box.cell.Content_Draw(page, graphics);
    }
    // The last row has no successor to close it. On a page without boxes no command was opened.
    if (row) graphics.End_Command();
  },

  /** Tells a cell where it stands on the page: vertical text counts from there. */
  frameCell(
    { cell, band, x, right, top, bottom }: CellBox,
    page: number,
    margins = { top: band.row.GetTopMargin(), bottom: band.row.GetBottomMargin() },
  ): void {
    const { X } = this.Pages[page]!;
    const { Temp, Metrics } = cell;
    Temp.CurPage = page;
    Temp.X_cell_start = x;
    Temp.X_cell_end = right;
    Temp.Y_cell_start = top;
    Temp.Y_cell_end = bottom;
    Temp.X_start = X + Metrics.X_content_start;
    Temp.X_end = X + Metrics.X_content_end;
    // The text starts from the band and not from the box, whose top includes the border when cells
    // are spaced.
    Temp.Y_start = band.top + band.topDy + margins.top;
    Temp.Y_end = bottom - margins.bottom;
  },

  // Borders

  /** Where cells end that have no lines: what has lines covers it. */
  drawCellEdges(graphics: CGraphicsBase, page: number, first: number, last: number): void {
    graphics.p_color(...edgeColor);
    const { X } = this.Pages[page]!;
    const boxes = this.boxesOfPage(page, first, last);
    // Boxes share their sides, so a box draws its lower and right edge, and the upper or left one
    // just at the rim of the table. Four cells in two rows give 12 lines instead of 16.
    const start = Math.min(...boxes.map(({ top }) => top));
    for (const { x, right, top, bottom } of boxes) {
      if (top < start + near) graphics.DrawEmptyTableLine(x, top, right, top);
      if (x < X + near) graphics.DrawEmptyTableLine(x, top, x, bottom);
      graphics.DrawEmptyTableLine(x, bottom, right, bottom);
      graphics.DrawEmptyTableLine(right, top, right, bottom);
    }
  },

  /** The lines across cells, below their texts. */
  drawDiagonals(graphics: CGraphicsBase, page: number, first: number, last: number): void {
    for (const { cell, x, right, top, bottom } of this.boxesOfPage(page, first, last)) {
      const { FallingDiagonal, RisingDiagonal } = cell.Get_CompiledPr(false).TableCellBorders;
      // One line falls from the upper left to the lower right corner, the other rises from the
      // lower left to the upper right, whichever way the columns run.
      if (FallingDiagonal) drawDiagonal(graphics, FallingDiagonal, this, [x, top], [right, bottom]);
      if (RisingDiagonal) drawDiagonal(graphics, RisingDiagonal, this, [x, bottom], [right, top]);
    }
  },

  private_DrawCellsBorders(graphics: CGraphicsBase, page: number, first: number, last: number): void {
    const bands = this.bandsOfPage(page, first, last);
    for (const [index, band] of bands.entries()) {
      const isLast = index === bands.length - 1;
      // Of a hidden row only the edges of the table are seen.
      const isSeen = index === 0 || isLast || band.bottom - band.top > near;
      if (isSeen && band.row.Get_CellSpacing() === null)
        this.drawRowBorders(graphics, page, band, index > 0 && band.isContinuing, isLast);
    }
    for (const { cell, band, x, right, top, bottom } of this.boxesOfPage(page, first, last)) {
      if (band.row.Get_CellSpacing() === null || bottom - top < near) continue;
      const borders = cell.Get_Borders();
      // Borders are stored by the order of the columns. In a mirrored table that order runs from
      // the right, so the cell's left border stands at its right side.
      const [leftBorder, rightBorder] = this.isMirrored()
        ? [borders.Right, borders.Left]
        : [borders.Left, borders.Right];
      this.drawVertical(graphics, leftBorder, Left, x, top, bottom);
      this.drawVertical(graphics, rightBorder, Right, right, top, bottom);
      // No reach is needed here: a spaced cell has all four lines to itself, and they run between
      // its own corners.
      this.drawHorizontal(graphics, borders.Top, Top, top, x, right, 0, 0);
      this.drawHorizontal(graphics, borders.Bottom, Bottom, bottom, x, right, 0, 0);
    }
  },

  /** The lines above a row and at the sides of its cells; those below it only where nothing follows. */
  drawRowBorders(graphics: CGraphicsBase, page: number, band: Band, isUnderHeader: boolean, isLast: boolean): void {
    const { X } = this.Pages[page]!;
    const { row, top, bottom } = band;
    const lastIndex = row.Content.length - 1;
    const isMirrored = this.isMirrored();
    // The side lines of the whole row come first, so that the lines along it are painted over
    // their ends.
    for (const cell of row.Content) {
      const { BorderInfo, Metrics } = cell;
      const { X_grid_start, X_grid_end } = Metrics;
      const [start, end] = isMirrored ? [X_grid_end, X_grid_start] : [X_grid_start, X_grid_end];
      // A cell draws the line at its start, and the last one also that at its end, so two
      // neighbours don't draw their common line twice.
      this.drawVertical(graphics, BorderInfo.Left?.[0], Center, X + start, top, bottom);
      if (cell.Index === lastIndex)
        this.drawVertical(graphics, BorderInfo.Right?.[0], Center, X + end, top, bottom, true);
    }
    for (const cell of row.Content) {
      const { BorderInfo } = cell;
      const above = this.bordersAbove(cell, band, isUnderHeader);
      this.drawAlongColumns(graphics, X, cell, above, top, 0, above.length);
      const { Bottom: below, Bottom_BeforeCount: before, Bottom_AfterCount: after } = BorderInfo;
      if (!below) continue;
      // Below the last band on the page the whole line is drawn.
      if (isLast) this.drawAlongColumns(graphics, X, cell, below, bottom, 0, below.length, true);
      else {
        // Otherwise the next row draws the common line as its upper one, and here just the columns
        // that it leaves open remain. With 5 columns, 1 before and 2 after, these are columns 0, 3
        // and 4.
        if (before > 0) this.drawAlongColumns(graphics, X, cell, below, bottom, 0, before);
        if (after > 0) this.drawAlongColumns(graphics, X, cell, below, bottom, below.length - after, below.length);
      }
    }
  },

  /** What goes on from the page before is closed at its top. */
  bordersAbove(cell: CTableCell, { isContinuing }: Band, isUnderHeader: boolean): CDocumentBorder[] {
    const { Top: own, TopHeader } = cell.BorderInfo;
    // Below repeated header rows, the upper lines are those worked out for that neighbour, if
    // there are such.
    if (isUnderHeader && TopHeader) return TopHeader;
    // The lower part of a merge takes its line from `Get_Border(0)`, once for each grid column. As
    // it is the same object in all of them, `drawAlongColumns` draws it in one piece.
    if (isContinuing && cell.IsMergedCell())
      return new Array<CDocumentBorder>(cell.GetGridSpan()).fill(cell.Get_Border(0));
    return own ?? [];
  },

  /** Draws the line over some of a cell's columns; equal neighbours are one line. */
  drawAlongColumns(
    graphics: CGraphicsBase,
    X: number,
    cell: CTableCell,
    borders: readonly CDocumentBorder[],
    y: number,
    first: number,
    end: number,
    isFar = false,
  ): void {
    const { StartGridCol } = cell.Metrics;
    const { MaxLeft, MaxRight } = cell.BorderInfo;
    const isMirrored = this.isMirrored();
    const width = this.gridWidth();
    // Gives the place of a column's start, counted from the cell's first column. With sums of 20,
    // 50 and 90 and a cell that starts in grid column 1, columns 0 and 1 are at 20 and 50.
    // Mirrored, in a width of 90, they are at 70 and 40.
    const edge = (column: number): number => {
      const place = this.TableSumGrid[StartGridCol + column - 1] ?? 0;
      return X + (isMirrored ? width - place : place);
    };
    for (let start = first; start < end; ) {
      const border = borders[start];
      let stop = start + 1;
      // Borders are compared as objects: two that merely look alike are drawn as two lines. For
      // one border twice and then another, the lines cover columns 0 to 1 and column 2.
      while (stop < end && borders[stop] === border) stop++;
      // The line reaches out just at the ends of the cell, not where two lines meet within it.
      const left = start === 0 ? MaxLeft : 0;
      const right = stop === borders.length ? MaxRight : 0;
      // In a mirrored table later columns lie further left, so the ends change places and their
      // reaches go with them.
      if (isMirrored) this.drawHorizontal(graphics, border, Top, y, edge(stop), edge(start), right, left, isFar);
      else this.drawHorizontal(graphics, border, Top, y, edge(start), edge(stop), left, right, isFar);
      start = stop;
    }
  },

  /** False when there is nothing to draw. */
  startBorder(graphics: CGraphicsBase, border: CDocumentBorder | undefined): border is CDocumentBorder {
    // Besides answering, this sets the border on the graphics, so it has to be called right before
    // the line is drawn.
    if (!border || border.IsNone()) return false;
    graphics.SetBorder(border);
    return true;
  },

  drawVertical(
    graphics: CGraphicsBase,
    border: CDocumentBorder | undefined,
    rule: LineDrawingRule,
    x: number,
    top: number,
    bottom: number,
    isFar = rule === Right,
  ): void {
    // The length is checked first, so for a hidden row no border is set and no side lines are
    // drawn.
    if (bottom - top > near && this.startBorder(graphics, border))
      drawBorder(graphics, border, this, { isVertical: true, rule, at: x, from: top, to: bottom, isFar });
  },

  /** The line reaches out to both sides over the vertical lines there. */
  drawHorizontal(
    graphics: CGraphicsBase,
    border: CDocumentBorder | undefined,
    rule: LineDrawingRule,
    y: number,
    left: number,
    right: number,
    leftReach: number,
    rightReach: number,
    isFar = rule === Bottom,
  ): void {
    // The reaches are passed beside the ends and not added to them, so `drawBorder` still knows
    // where the corners are.
    const reach = [leftReach, rightReach] as const;
    if (this.startBorder(graphics, border))
      drawBorder(graphics, border, this, { rule, at: y, from: left, to: right, reach, isFar });
  },
});
