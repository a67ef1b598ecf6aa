/*
 * Makes tables of the document from those of HTML. The cells are first laid on a grid, where one
 * that spans rows has an entry in each of them, and the column widths are measured as the browser
 * shows them and scaled down to the room there is. Then the rows are read, at once or later
 * through openRows, and each cell gets its look, its span and its content. The look is kept in
 * cellLooks for other cells like it, and dMaxWidth tells tables inside a cell how much room they
 * have.
 */
import {
  align_Center,
  align_Right,
  linerule_AtLeast,
  tblwidth_Mm,
  textdirection_BTLR,
  textdirection_TBRL,
  vertalignjc_Bottom,
  vertalignjc_Center,
  vmerge_Continue,
  vmerge_Restart,
} from '../../../common/base/codes/textFormatting.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import { g_dKoef_pix_to_mm } from '../../../common/base/units.ts';
import { CTableMargins } from '../../../common/formatting/table/CTableMargins.ts';
import { CTableMeasurement } from '../../../common/formatting/table/CTableMeasurement.ts';
import type { BlockElement } from '../../../word/document/documentServices.ts';
import { CTable } from '../../../word/table/CTable.ts';
import { CTableRow } from '../../../word/table/CTableRow.ts';
import type { CTableCell } from '../../../word/table/cell/CTableCell.ts';
import type { PasteProcessor } from '../PasteProcessor.ts';
import { _ParseColor, type CssColor, ownCss, valueToMm } from './cssValues.ts';

/**
 * One entry for each row that a cell touches: the first has isContinued false, those below have it
 * true, and they share element, column and span.
 */
interface GridCell {
  element: HTMLTableCellElement;
  column: number;
  span: number;
  /** A cell that goes on from the row above. */
  isContinued: boolean;
  /**
   * How many rows the cell covers, cut at the end of the table.
   */
  rows: number;
}

/** For readers that part columns elsewhere, office programs add a row without text: it says how wide the columns are. */
function isMeasure(row: HTMLTableRowElement): boolean {
  // Text between the tags, such as line breaks, is stepped over to reach the comment that stands
  // before such a row.
  let before = row.previousSibling;
  while (before?.nodeType === Node.TEXT_NODE) before = before.previousSibling;
  return before?.nodeValue === '[if !supportMisalignedColumns]';
}

/**
 * Without a window there is no computed style, and the element counts as shown.
 */
const isShown = (element: HTMLElement): boolean =>
  element.ownerDocument.defaultView?.getComputedStyle(element).display !== 'none';

/**
 * A cell that would begin at this column or behind it is dropped, and a span is cut there: at
 * column 60 a span of 5 becomes 3.
 */
const mostColumns = 63;
/**
 * In millimetres: the least width that a measured column or the room inside a cell can have before
 * scaling.
 */
const narrowest = 4;

/**
 * Each entry has the side's name in CSS, its name in the margins, and the number under which
 * SetBorder takes it.
 */
const sides = [
  ['top', 'Top', 0],
  ['right', 'Right', 1],
  ['bottom', 'Bottom', 2],
  ['left', 'Left', 3],
] as const;
/** Tables whose columns run from right to left name their sides as they are read. */
const mirroredSides = [
  ['top', 'Top', 0],
  ['left', 'Right', 1],
  ['bottom', 'Bottom', 2],
  ['right', 'Left', 3],
] as const;

/** The cells by rows; a cell over several rows is in each of them. */
function gridOf(rows: readonly HTMLTableRowElement[]): GridCell[][] {
  const grid: GridCell[][] = rows.map(() => []);
  for (const [index, row] of rows.entries()) {
    let column = 0;
    // Finds the cell that covers a column of this row, be it one of the row's own or one that
    // reaches down from above.
    const taken = (at: number): GridCell | undefined =>
      grid[index]!.find((cell) => cell.column <= at && at < cell.column + cell.span);
    for (const element of Array.from(row.cells).filter(isShown)) {
      // If the first cell above spans two rows, the first cell of this row moves on to column 1.
      // It goes on until a free column is found.
      for (let above = taken(column); above; above = taken(column)) column = above.column + above.span;
      if (column >= mostColumns) break;
      const span = Math.max(1, Math.min(element.colSpan, mostColumns - column));
      // A rowSpan of 0 means all rows that are left. A larger one than that is cut, so that no
      // entry falls outside the grid.
      const count = Math.max(1, Math.min(element.rowSpan || rows.length - index, rows.length - index));
      for (let below = 0; below < count; below++)
        grid[index + below]!.push({ element, column, span, isContinued: below > 0, rows: count });
      column += span;
    }
    // Entries from above were pushed before the row's own, even if they stand further right.
    // readRow pairs entries and cells by position, so they must be in column order.
    grid[index]!.sort((first, second) => first.column - second.column);
  }
  return grid;
}

/** Letters take a little more or less room here than in the browser: what has just enough there would be broken. */
const reserve = 1.02;
const isUnbroken = (element: HTMLElement): boolean =>
  element.ownerDocument.defaultView?.getComputedStyle(element).whiteSpace === 'nowrap';

/** The widths of the columns as the browser has laid them out. */
function widthsOf(grid: readonly (readonly GridCell[])[]): number[] {
  const count = grid.flat().reduce((most, { column, span }) => Math.max(most, column + span), 0);
  const widths = Array.from<number>({ length: count }).fill(0);
  // Cells of one column go first: they say exactly how wide it is, and wider ones then only divide
  // what is left.
  const cells = grid.flat().sort((first, second) => first.span - second.span);
  for (const { element, column, span } of cells) {
    // Nothing to learn from a cell whose columns all have a width.
    if (widths.indexOf(0, column) < 0 || widths.indexOf(0, column) >= column + span) continue;
    const width = element.getBoundingClientRect().width * g_dKoef_pix_to_mm;
    const own = widths.slice(column, column + span);
    const missing = own.filter((one) => one === 0).length;
    // A cell of 90 over three columns, one of them known as 30, leaves 60, so the two others get
    // 30 each.
    const rest = width - own.reduce((sum, one) => sum + one, 0);
    for (let at = column; at < column + span; at++) if (!widths[at]) widths[at] = Math.max(narrowest, rest / missing);
  }
  // One unbroken cell is enough to widen the whole table: a column of 50 becomes 51.
  const stretch = grid.flat().some(({ element }) => isUnbroken(element)) ? reserve : 1;
  return widths.map((width) => (width || narrowest) * stretch);
}

/** How the lines of a cell run, which texts turn by whole quarters. Of pages only sheets tell when they run upwards. */
function directionOf(element: HTMLElement, { writingMode }: CSSStyleDeclaration): number | undefined {
  const turn = Number(ownCss(element)['mso-rotate'] ?? 0);
  // sideways-lr has to be asked for first, since the pattern below would match it too and turn it
  // the other way. A rotation that is no number fails both comparisons and leaves the choice to
  // the writing mode.
  if (turn > 45 || writingMode === 'sideways-lr') return textdirection_BTLR;
  return turn < -45 || /^(?:vertical|sideways|tb)-/.test(writingMode) ? textdirection_TBRL : undefined;
}

/** Tables of HTML. */
export const htmlTables = methodsOf<PasteProcessor>()({
  readTable(element: HTMLTableElement): void {
    this.endParagraph();
    // Rows that are hidden, or in which no cell is shown, would only bring empty rows.
    const all = Array.from(element.rows).filter((row) => isShown(row) && Array.from(row.cells).some(isShown));
    const whole = gridOf(all);
    // Widths are measured with the measuring rows still in, as these know the columns best. The
    // grid of the content is then made anew without them, because row numbers and row spans
    // change.
    const natural = widthsOf(whole);
    const rows = all.filter((row) => !isMeasure(row));
    const grid = rows.length < all.length ? gridOf(rows) : whole;
    const total = natural.reduce((sum, one) => sum + one, 0);
    if (rows.length === 0 || total === 0) return;
    if (element.caption) this.readBlock(element.caption, { css: {} });
    // Inside a cell dMaxWidth is the room; where it is 0, the column at the cursor is asked.
    const room = this.dMaxWidth || this.columnSize().W;
    // Tables are only made smaller: 200 in a room of 160 gives 0.8, so columns of 50 and 150
    // become 40 and 120.
    const scale = total > room ? room / total : 1;
    const widths = natural.map((width) => width * scale);
    const table = new CTable(this.oLogicDocument.DrawingDocument, this.owner, true, 0, 0, widths, this.isPresentation);
    this.applyTableLook(table, element, total * scale);
    // Nobody asks for the cells of these before all is read.
    const canWait = this.owner === this.oDocument && this.takesTables;
    // A table in a cell has another owner and is read at once, as is one that becomes text, since
    // the conversion below needs its cells. Rows that wait are read before insertHtml goes on to
    // the fonts.
    for (const [index, cells] of grid.entries()) {
      const read = (): void => this.readRow(table, index, rows[index]!, cells, widths);
      if (canWait) this.openRows.push(read);
      else read();
    }
    const blocks: BlockElement[] = this.takesTables ? [table] : this._convertTableToText(table);
    this.aContent.push(...blocks);
    this.addedCount++;
  },

  applyTableLook(table: CTable, element: HTMLTableElement, width: number): void {
    table.Set_TableW(tblwidth_Mm, width);
    const computed = this._getComputedStyle(element);
    if (computed?.direction === 'rtl') table.Pr.BidiVisual = true;
    const align = element.getAttribute('align') ?? '';
    // Equal computed margins alone do not mean centred, as they are also equal when both are 0;
    // the element's own style must say auto, too.
    if (align === 'center' || (computed?.marginLeft === computed?.marginRight && element.style.marginLeft === 'auto'))
      table.Pr.Jc = align_Center;
    else if (align === 'right') table.Pr.Jc = align_Right;
    // The cells say everything themselves.
    table.Pr.TableCellMar = new CTableMargins();
    for (const [, side] of sides) table.Pr.TableCellMar[side] = new CTableMeasurement(tblwidth_Mm, 0);
  },

  readRow(
    table: CTable,
    index: number,
    element: HTMLTableRowElement,
    cells: readonly GridCell[],
    widths: readonly number[],
  ): void {
    // The row is made with as many cells as it has entries, so that the position of an entry is
    // also that of its cell.
    const row = table.private_AddRow(index, 0, true, new CTableRow(table, cells.length));
    const ground = this.groundOf(element);
    let end = 0;
    for (const [at, { element: source, column, span, isContinued, rows }] of cells.entries()) {
      const cell = row.Content[at]!;
      // A row whose first cell begins at column 2 leaves two columns free before it.
      if (at === 0 && column > 0) row.Set_Before(column, undefined);
      const width = widths.slice(column, column + span).reduce((sum, one) => sum + one, 0);
      // The look comes before span, merge and width: it is stored for other cells as it is at that
      // moment, and these three belong to this cell alone.
      this.applyCellLook(cell, source, ground, table.Pr.BidiVisual);
      if (span > 1) cell.SetGridSpan(span);
      if (rows > 1) cell.SetVMerge(isContinued ? vmerge_Continue : vmerge_Restart);
      cell.SetW(new CTableMeasurement(tblwidth_Mm, width));
      // A continued cell is not read again, or its text would appear once per row. It stays empty
      // and is treated as such below.
      if (!isContinued) this.readCell(cell, source, width);
      // An empty cell still has a paragraph, whose spacing and font size would make the row higher
      // than it was.
      if (cell.Content.IsEmpty()) {
        const paragraph = cell.Content.GetFirstParagraph()!;
        this.leaveNoSpace(paragraph);
        this.applyMarkLook(paragraph, this._read_rPr(source));
      }
      end = column + span;
    }
    // Lines that run up or down are as long as their row is high.
    if (row.Content.some((cell) => cell.IsVerticalText()))
      row.SetHeight(element.getBoundingClientRect().height * g_dKoef_pix_to_mm, linerule_AtLeast);
    // With five columns and the last cell ending at 3, two are left free behind it.
    if (end < widths.length) row.Set_After(widths.length - end, undefined);
    if (element.parentElement?.nodeName === 'THEAD') row.SetHeader(true);
  },

  readCell(cell: CTableCell, element: HTMLTableCellElement, width: number): void {
    // Kept and put back at the end, since a table in this cell reads its own cells through here
    // and changes dMaxWidth: a cell of 60 leaves 56 for it.
    const { dMaxWidth } = this;
    this.dMaxWidth = Math.max(narrowest, width - 4);
    cell.Content.TakeContent(this.readInto(cell.Content, () => this.readChildren(element, { css: {} })) as never[]);
    this.dMaxWidth = dMaxWidth;
  },

  /** Most cells of a table look the same: what was read for one holds for its likes. */
  applyCellLook(cell: CTableCell, element: HTMLTableCellElement, rowGround: CssColor | null, isMirrored = false): void {
    const computed = this._getComputedStyle(element);
    if (!computed) return;
    const ground = _ParseColor(this._getStyle(element, computed, 'background-color')) ?? rowGround;
    const { borderStyle, borderWidth, borderColor, padding, verticalAlign: align, writingMode } = computed;
    const own = element.getAttribute('style');
    // The key has to tell apart whatever the code below reads from the element. Something read
    // there but missing here would give a cell the look of another one.
    const look = [
      borderStyle,
      borderWidth,
      borderColor,
      padding,
      align,
      ground?.r,
      ground?.g,
      ground?.b,
      own,
      writingMode,
      isMirrored,
    ].join();
    const known = this.cellLooks.get(look);
    if (known) {
      // Copies are used both here and when storing, so that what is later set on one cell does not
      // reach the stored look.
      cell.Set_Pr(known.Copy());
      return;
    }
    if (ground) cell.Pr.Shd = this.shadeOf(ground);
    const named = isMirrored ? mirroredSides : sides;
    // In a mirrored table the left side of the page goes to Right and the right side to Left, for
    // borders and margins alike.
    for (const [side, capital, number] of named) {
      const border = this._ExecuteBorder(computed, element, side, capital, false, this.isPresentation);
      if (border) cell.SetBorder(border, number);
    }
    const margins = new CTableMargins();
    for (const [side, capital] of named) {
      const padding = valueToMm(computed.getPropertyValue(`padding-${side}`)) ?? 0;
      margins[capital] = new CTableMeasurement(tblwidth_Mm, padding);
    }
    cell.Set_Margins(margins);
    if (align === 'middle') cell.Set_VAlign(vertalignjc_Center);
    else if (align === 'bottom') cell.Set_VAlign(vertalignjc_Bottom);
    const direction = directionOf(element, computed);
    if (direction !== undefined) cell.Set_TextDirection(direction);
    this.cellLooks.set(look, cell.Pr.Copy());
  },

  /** What a cell without a ground of its own shows: that of its row or of its table. */
  groundOf(row: Element): CssColor | null {
    // The search ends at the nearest table, whether it has a ground or not, so a table within a
    // cell does not take the ground of the outer one.
    for (let node: Element | null = row; node; node = node.parentElement) {
      const ground = _ParseColor(this._getStyle(node, this._getComputedStyle(node), 'background-color'));
      if (ground || /^table$/i.test(node.nodeName)) return ground;
    }
    return null;
  },
});
