import { CellValueType } from '../../common/numbers/constants.ts';
import { oNumFormatCache } from '../../common/numbers/formatCache.ts';
import { gc_nMaxCol0, gc_nMaxRow0 } from '../base/limits.ts';
import type { Range } from '../base/Range.ts';
import { foldButtonsIn } from '../pivots/fields/fieldButtons.ts';
import type { Cell } from '../sheet/cells/Cell.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { Align } from '../styles/Align.ts';
import { g_oDefaultFormat } from '../styles/defaultFormat.ts';
import { charCountToColWidth, pixelsToCharCount, usualRowHeight } from '../workbook/columnWidths.ts';
import { type CellText, joinLines, layCellText, padding, widestNumber } from './painting/cellText.ts';
import { mmPerPixel, pixelsPerPoint, SheetMetrics } from './SheetMetrics.ts';

// Sizes of rows and columns: those that somebody drags, and those that fit what is in them.

type Span = readonly [first: number, last: number];

const anyWidth = 10_000;
/** Room above and below the text of a row, in points. */
const rowPadding = 1.5;
/** Differences that come from measuring alone, in points. */
const sameHeight = 1;
/** More rows are not measured when an edit is over. */
const mostRows = 2000;
const mostCells = 20_000;

/** The rows or columns that a change of one is meant for: it and all others that are selected as a whole. */
function spansWith({ selectionRange }: Worksheet, isColumn: boolean, index: number): Span[] {
  const spans = selectionRange.ranges.flatMap(({ c1, r1, c2, r2 }): Span[] => {
    if (isColumn) return r1 === 0 && r2 === gc_nMaxRow0 ? [[c1, c2]] : [];
    return c1 === 0 && c2 === gc_nMaxCol0 ? [[r1, r2]] : [];
  });
  return spans.some(([first, last]) => index >= first && index <= last) ? spans : [[index, index]];
}

const widthOf = ({ workbook: { maxDigitWidth, digitStretch } }: Worksheet, pixels: number): number =>
  charCountToColWidth(pixelsToCharCount(pixels / digitStretch, maxDigitWidth), maxDigitWidth);

/** Gives rows or columns a size in pixels of the metrics. Without any, they are hidden. */
export function resizeTracks(sheet: Worksheet, isColumn: boolean, index: number, pixels: number): void {
  const isHidden = pixels < 1;
  for (const [first, last] of spansWith(sheet, isColumn, index)) {
    if (isColumn) {
      sheet.setColHidden(isHidden, first, last);
      if (!isHidden) sheet.setColWidth(widthOf(sheet, pixels), first, last);
    } else {
      sheet.setRowHidden(isHidden, first, last);
      if (!isHidden) sheet.setRowHeight(pixels / pixelsPerPoint, first, last);
    }
  }
}

/** The text of a cell in a room of this width, in millimetres. */
function layCell(cell: Cell, sheet: Worksheet, width: number, isWrapped: boolean): CellText {
  const xfs = sheet.getCompiledStyle(cell.nRow, cell.nCol, cell);
  const runs = cell.getValue2(widestNumber(cell), xfs);
  const align = xfs?.align ?? g_oDefaultFormat.Align;
  return layCellText(
    runs.length ? joinLines(runs, align) : [{ text: '', format: xfs?.font ?? g_oDefaultFormat.Font }],
    isWrapped ? align : new Align({ hor: align.hor, indent: align.indent, angle: align.angle }),
    cell.number !== null,
    width,
  );
}

/** How much room a cell needs to show all of its text in one line. */
function roomFor(cell: Cell, sheet: Worksheet): number {
  const { turnedSize, indent } = layCell(cell, sheet, anyWidth, false);
  return turnedSize.width + indent;
}

function fittingWidth(sheet: Worksheet, column: number): number {
  let width = 0;
  sheet.getRange3(0, column, gc_nMaxRow0, column)._foreachNoEmpty((cell, row) => {
    if (cell.isNullText() || sheet.mergeManager.getByCell(row, column)) return;
    width = Math.max(width, roomFor(cell, sheet));
  });
  return width && Math.ceil((width + 2 * padding) / mmPerPixel) + 2;
}

/** In points. */
function fittingHeight(metrics: SheetMetrics, row: number): number {
  const { sheet } = metrics;
  let height = sheet.oSheetFormatPr.oAllRow?.h ?? usualRowHeight;
  sheet.getRange3(row, 0, row, gc_nMaxCol0)._foreachNoEmpty((cell, _row, column) => {
    const merged = sheet.mergeManager.getByCell(row, column)?.bbox;
    const width = metrics.textWidth(merged ?? { c1: column, c2: column });
    // In a hidden column, each letter would be a line.
    if (width === 0 || (merged && merged.r1 !== merged.r2)) return;
    const text = layCell(cell, sheet, width, !merged);
    height = Math.max(height, Math.ceil((text.turnedSize.height * 72) / 25.4 + rowPadding));
  });
  return height;
}

/** The size of a row in points, or of a column in digits. */
export function trackSizeOf({ sheet, rows, columns }: SheetMetrics, isRow: boolean, index: number): number {
  if (isRow) return rows.sizeOf(index) / pixelsPerPoint;
  const { maxDigitWidth, digitStretch } = sheet.workbook;
  return pixelsToCharCount(columns.sizeOf(index) / digitStretch, maxDigitWidth);
}

/** Gives the rows or columns of the selected cells such a size; without one, that of what they hold. */
export function sizeSelectedTracks(metrics: SheetMetrics, isRow: boolean, size: number | null): void {
  const { sheet } = metrics;
  const spans = sheet.selectionRange.ranges.map(({ c1, r1, c2, r2 }): Span => (isRow ? [r1, r2] : [c1, c2]));
  if (size === null) fitSpans(metrics, !isRow, spans);
  else
    for (const [first, last] of spans)
      if (isRow) sheet.setRowHeight(size, first, last);
      else sheet.setColWidth(charCountToColWidth(size, sheet.workbook.maxDigitWidth), first, last);
}

/** Makes rows or columns as large as what they hold. */
export const fitTracks = (metrics: SheetMetrics, isColumn: boolean, index: number): void =>
  fitSpans(metrics, isColumn, spansWith(metrics.sheet, isColumn, index));

function fitSpans(metrics: SheetMetrics, isColumn: boolean, spans: readonly Span[]): void {
  const { sheet } = metrics;
  for (const [first, last] of spans) {
    if (isColumn) {
      for (let column = first; column <= Math.min(last, sheet.nColsCount - 1); column++) {
        const pixels = fittingWidth(sheet, column);
        if (pixels) sheet.setColBestFit(true, widthOf(sheet, pixels), column);
      }
    } else {
      for (let row = first; row <= Math.min(last, sheet.nRowsCount - 1); row++)
        sheet.setRowBestFit(true, fittingHeight(metrics, row), row);
    }
  }
}

/** In millimetres. */
const buttonWidth = 4.8;

/** With more digits, numbers without a format are powers of ten in any column. */
const isShownWhole = (value: number): boolean => Number.isInteger(value) && Math.abs(value) < 1e11;

/**
 * Makes columns wide enough for the numbers and dates in some cells, which show only "#" signs otherwise; those whose width
 * somebody chose stay. With `isForAll`, texts count, too, and columns shrink that were fitted before. Answers whether there
 * were any.
 */
export function widenForNumbers({ sheet, columns }: SheetMetrics, cells: Range, isForAll = false): boolean {
  const widths = new Map<number, number>();
  // An entry that people may make changes no more than they may.
  if (!isForAll && sheet.getSheetProtection() && !sheet.sheetProtection!.allows('formatColumns')) return false;
  // Digits of a font are as wide as each other: of texts as long in one format, one is measured.
  const measured = new Set<string>();
  let left = mostCells;
  const { r1, c1, r2, c2 } = cells;
  const folds = new Set(isForAll ? foldButtonsIn(sheet, cells).map(({ row, col }) => `${row} ${col}`) : []);
  sheet.getRange3(r1, c1, r2, c2)._foreachNoEmpty((cell, row, column) => {
    if (--left < 0) return true;
    const isNumber = cell.getType() === CellValueType.Number && cell.number !== null;
    if (!isNumber && !isForAll) return undefined;
    // Numbers without a format of their own lose decimals first. Whole ones would become powers of ten.
    if (isNumber && !isForAll && !isShownWhole(cell.number!)) {
      if (oNumFormatCache.get(cell.getNumFormatStr()).isGeneralFormat()) return undefined;
    }
    const record = sheet._getColNoEmpty(column);
    if (columns.sizeOf(column) === 0 || (record?.CustomWidth && !record.BestFit)) return undefined;
    if (sheet.mergeManager.getByCell(row, column)) return undefined;
    const text = cell.getValue();
    const look = !isNumber || /\p{L}/u.test(text) ? text.replace(/\d/g, '0') : text.length;
    const key = `${column} ${cell.xfs?.getIndexNumber() ?? 0} ${look}`;
    if (measured.has(key)) return undefined;
    measured.add(key);
    // A width that was found for what stood there before may shrink.
    const least = isForAll && record?.BestFit ? 0 : columns.exactSizeOf(column);
    const room = Math.max(least, widths.get(column) ?? 0) * mmPerPixel;
    // The names of fields in a pivot table have a button beside them, and so have labels with others below them.
    const button = isForAll && (cell.xfs?.PivotButton || folds.has(`${row} ${column}`)) ? buttonWidth : 0;
    // A number that just fits has no room beside it: that is hard to read, and other programs show "#" signs for it.
    const width = roomFor(cell, sheet) + button + 2 * padding;
    if (width > room) widths.set(column, Math.ceil(width / mmPerPixel) + 2);
    return undefined;
  });
  for (const [column, pixels] of widths)
    if (left >= 0 || pixels > columns.sizeOf(column)) sheet.setColBestFit(true, widthOf(sheet, pixels), column);
  return widths.size > 0;
}

/** Lets rows grow and shrink with what they hold, but for those whose height somebody chose. */
export function fitChangedRows(metrics: SheetMetrics, first: number, last: number): void {
  const { sheet } = metrics;
  const end = Math.min(last, sheet.nRowsCount - 1);
  if (end - first > mostRows) return;
  for (let row = first; row <= end; row++) {
    let isChosen = false;
    sheet._getRowNoEmpty(row, (record) => {
      isChosen = record?.getCustomHeight() === true || record?.getHidden() === true;
    });
    if (isChosen) continue;
    const height = fittingHeight(metrics, row);
    const now = sheet.getRowHeight(row) ?? usualRowHeight;
    if (Math.abs(height - now) > sameHeight) sheet.setRowBestFit(true, height, row);
  }
}

/** The same for the rows of some cells, in any sheet. */
export function fitRowsOf(cells: readonly { readonly sheet: Worksheet; readonly row: number }[]): void {
  for (const sheet of new Set(cells.map((one) => one.sheet))) {
    const rows = new Set(cells.filter((one) => one.sheet === sheet).map(({ row }) => row));
    if (rows.size > mostRows) continue;
    const metrics = new SheetMetrics(sheet);
    for (const row of rows) fitChangedRows(metrics, row, row);
  }
}

/**
 * Programs that write sheets and never draw them leave out how high their rows are: those of large, wrapped or turned texts
 * get the room they need when the workbook is opened. Where another program has fitted rows, they stay as it left them.
 */
export function fitUnsizedRows(sheet: Worksheet): void {
  const last = Math.min(sheet.nRowsCount, mostCells) - 1;
  const sized = new Set<number>();
  let isFitted = false;
  for (let row = 0; row <= last && !isFitted; row++)
    sheet._getRowNoEmpty(row, (record) => {
      if (record?.h == null && !record?.getHidden()) return;
      sized.add(row);
      isFitted = record.h !== null && !record.getCustomHeight();
    });
  if (isFitted || last < 0) return;
  const usualSize = sheet.workbook.getDefaultSize();
  const rows = new Set<number>();
  sheet.getRange3(0, 0, last, gc_nMaxCol0)._foreachNoEmpty((cell, row) => {
    const { font, align } = cell.xfs ?? {};
    const isLarge = (font?.getSize() ?? 0) > usualSize;
    if ((isLarge || align?.wrap || align?.angle) && !sized.has(row) && !cell.isNullText()) rows.add(row);
    return rows.size > mostRows || undefined;
  });
  if (rows.size === 0) return;
  const metrics = new SheetMetrics(sheet);
  for (const row of rows) {
    const height = fittingHeight(metrics, row);
    if (height - (sheet.getRowHeight(row) ?? usualRowHeight) <= sameHeight) continue;
    // The file said nothing of it: this is no change of the document.
    sheet._getRow(row, (record) => {
      record.setHeight(height);
      record.setCalcHeight(true);
    });
  }
}
