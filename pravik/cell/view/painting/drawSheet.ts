import { HorizontalAlignmentCode } from '../../../common/base/codes/cellFormatting.ts';
import { align_Center, align_CenterContinuous } from '../../../common/base/codes/textFormatting.ts';
import type { CGraphicsBase } from '../../../common/graphics/CGraphicsBase.ts';
import { c_oKweLineDrawingRule } from '../../../common/graphics/constants.ts';
import { CellValueType, gc_nMaxDigCountView } from '../../../common/numbers/constants.ts';
import { gc_nMaxCol0 } from '../../base/limits.ts';
import { Range } from '../../base/Range.ts';
import { type CellMarks, conditionalFormatsOf } from '../../rules/ConditionalFormats.ts';
import type { Cell } from '../../sheet/cells/Cell.ts';
import { drawSparklines } from '../../sparklines/sheetSparklines.ts';
import { isRepeated, turnOf } from '../../styles/Align.ts';
import type { Border } from '../../styles/Border.ts';
import type { CellXfs } from '../../styles/CellXfs.ts';
import {
  type Color,
  g_nColorHyperlink,
  g_nColorHyperlinkVisited,
  g_oColorManager,
  ThemeColor,
} from '../../styles/colors.ts';
import { g_oDefaultFormat } from '../../styles/defaultFormat.ts';
import type { Font } from '../../styles/Font.ts';
import { type Box, inMillimetres, mmPerPixel, type SheetMetrics } from '../SheetMetrics.ts';
import { type CellText, joinLines, layCellText, padding, widestNumber } from './cellText.ts';
import { drawBorders, hasDouble } from './drawBorders.ts';
import { drawFill } from './drawFill.ts';
import { drawBar, drawIcon } from './drawMarks.ts';
import { JoinedFills } from './JoinedFills.ts';
import { JoinedLines } from './JoinedLines.ts';
import { columnsReaching, furthestReach, isFilledAt, isFilledCell, roomOf } from './textRoom.ts';

const gridColor = 212;
const gridRule = c_oKweLineDrawingRule.Right;

interface ShownCell {
  readonly range: Range;
  readonly box: Box;
  readonly xfs: CellXfs | null;
  readonly text: CellText | null;
  readonly marks?: CellMarks | null;
}

/** Whether a text stands in the middle of its cell and the empty ones beside it that say the same, or fills them all. */
function acrossOf(xfs: CellXfs | null | undefined): 'middle' | 'repeated' | null {
  const { hor = null, horCode = null } = xfs?.align ?? {};
  if (isRepeated(xfs?.align)) return 'repeated';
  const isMiddle =
    hor === align_CenterContinuous || (hor === align_Center && horCode === HorizontalAlignmentCode.CenterContinuous);
  return isMiddle ? 'middle' : null;
}

const keyOf = (row: number, column: number): number => row * (gc_nMaxCol0 + 1) + column;

export interface SheetLook {
  readonly isGridShown: boolean;
  /** Cells have no fills, and their texts no colors. */
  readonly isBlackAndWhite?: boolean;
  /** What stands in the place of errors; nothing where it is empty. */
  readonly errorText?: string | null;
}

/** Draws a part of a sheet. The graphics' place (0, 0) is the corner of the first cell of the sheet. */
export function drawSheet(graphics: CGraphicsBase, metrics: SheetMetrics, part: Range, options: SheetLook): void {
  const { sheet } = metrics;
  const { showFormulas } = sheet.getSheetView();
  const rules = conditionalFormatsOf(sheet);
  const cells = new Map<number, ShownCell>();
  const whole = inMillimetres(metrics.boxOf(part));
  const [first, last] = columnsReaching(metrics, part);
  sheet.getRange3(part.r1, first, part.r2, last)._foreachNoEmpty((cell, row, column) => {
    const isText = isFilledCell(cell);
    // Of the cells beside the part, those at its edges have a border there, and long texts reach into it.
    const isOutside = column < part.c1 - 1 || column > part.c2 + 1;
    if (isOutside && !isText) return;
    const range = metrics.wholeCell(row, column);
    // The first of merged cells stands for them all.
    if (range.r1 !== row || range.c1 !== column) return;
    const box = inMillimetres(metrics.boxOf(range));
    if (box.w <= 0 || box.h <= 0) return;
    const isBeside = range.c2 < part.c1 || range.c1 > part.c2;
    const distance = isBeside ? Math.max(0, whole.x - box.x - box.w, box.x - whole.x - whole.w) : -1;
    // Words in the place of a value may leave a narrow cell, too.
    const isWord = (showFormulas && cell.isFormula()) || (!isOutside && cell.getType() === CellValueType.Bool);
    const mayReach = isWord || furthestReach(cell, box.w) > distance;
    if (isOutside && !mayReach && !acrossOf(cell.xfs)) return;
    const xfs = sheet.getCompiledStyle(row, column, cell);
    const isReaching = isText && (mayReach || acrossOf(xfs) !== null);
    const marks = rules.marksAt(row, column);
    const text = isReaching && !marks?.isTextHidden ? textOf(cell, metrics.textWidth(range), xfs, options) : null;
    cells.set(keyOf(row, column), { range, box, xfs, text, marks });
  });
  addMergedFromOutside(metrics, part, cells, options);
  if (options.isGridShown) drawGrid(graphics, metrics, part, whole);
  drawEmptyFormats(graphics, metrics, part, cells, options);
  const fills = new JoinedFills(graphics);
  for (const { box, xfs, range } of cells.values()) {
    const fill = options.isBlackAndWhite ? null : xfs?.fill;
    drawFill(fills, box, fill);
    if (!fill?.notEmpty() && !range.isOneCell() && options.isGridShown) coverGrid(fills.finish(), box);
  }
  fills.finish();
  const joined = new Map<number, Range>();
  for (const [key, shown] of cells) {
    const { text, range, xfs } = shown;
    const across = acrossOf(xfs);
    if (!text || !range.isOneCell() || !across) continue;
    const { c1, r1 } = range;
    let end = c1;
    while (end < last && !isFilledAt(sheet, r1, end + 1) && acrossOf(sheet.getCompiledStyle(r1, end + 1)) === across)
      end++;
    const all = new Range(c1, r1, end, r1);
    for (let column = c1; column <= end; column++) joined.set(keyOf(r1, column), all);
    if (end === c1 || !xfs?.align?.wrap) continue;
    // Its lines are as long as all of these cells.
    const width = metrics.textWidth(all);
    sheet._getCellNoEmpty(r1, c1, (cell) => {
      if (cell) cells.set(key, { ...shown, text: textOf(cell, width, xfs, options) });
    });
  }
  const lines = new JoinedLines(graphics);
  const double: (() => void)[] = [];
  for (const { box, xfs, range } of cells.values()) {
    // Merged cells have their right and lower border from the last one.
    const corner = range.isOneCell() ? null : sheet.getCompiledStyle(range.r2, range.c2)?.border;
    const border = xfs?.border;
    if (!border && !corner) continue;
    const across = joined.get(keyOf(range.r1, range.c1));
    const draw = (isOfDouble: boolean): void =>
      drawBorders(lines, metrics.isRightToLeft, box, border, corner, range, across, isOfDouble);
    draw(false);
    if (hasDouble(border) || hasDouble(corner)) double.push(() => draw(true));
  }
  lines.finish();
  for (const draw of double) draw();
  lines.finish();
  for (const { box, marks } of cells.values()) {
    if (marks?.bar) drawBar(graphics, box, marks.bar);
    if (marks?.icon) drawIcon(graphics, box, marks.icon);
  }
  drawSparklines(graphics, metrics, part);
  for (const { text, range: own, box: ownBox } of cells.values()) {
    if (!text) continue;
    const range = joined.get(keyOf(own.r1, own.c1)) ?? own;
    const box = range === own ? ownBox : inMillimetres(metrics.boxOf(range));
    const room = roomOf(text, range, box, metrics);
    if (room.x < whole.x + whole.w && room.x + room.w > whole.x) drawText(graphics, text, box, room);
  }
}

/** Merged cells whose first one lies outside are seen in part. */
function addMergedFromOutside(
  metrics: SheetMetrics,
  part: Range,
  cells: Map<number, ShownCell>,
  look: SheetLook,
): void {
  for (const { bbox } of metrics.sheet.mergeManager.get(part).all) {
    const key = keyOf(bbox.r1, bbox.c1);
    if (cells.has(key)) continue;
    const box = inMillimetres(metrics.boxOf(bbox));
    metrics.sheet._getCellNoEmpty(bbox.r1, bbox.c1, (cell) => {
      const xfs = metrics.sheet.getCompiledStyle(bbox.r1, bbox.c1, cell);
      cells.set(key, { range: bbox, box, xfs, text: cell && textOf(cell, metrics.textWidth(bbox), xfs, look) });
    });
  }
}

/** Links in their usual colour have another one once somebody followed them. */
function isVisited({ ws, nRow, nCol }: Cell, format: Font): boolean {
  const color = format.getColor();
  if (!(color instanceof ThemeColor) || color.theme !== g_nColorHyperlink || color.tint !== null) return false;
  return ws.hyperlinkManager.getByCell(nRow, nCol)?.data.getVisited() ?? false;
}
function inColor<Run extends { format: Font }>(run: Run, color: Color | null): Run {
  const format = run.format.clone();
  format.setColor(color);
  return { ...run, format };
}

/** What a cell shows in a width in millimetres. A number that has no room shows signs in its place. */
export function textOf(
  cell: Cell,
  width: number,
  xfs: CellXfs | null,
  { isBlackAndWhite = false, errorText = null }: Partial<SheetLook> = {},
): CellText | null {
  if (!cell.ws.isUserProtectedRangesCanView(cell.nRow, cell.nCol)) return null;
  const { showFormulas, showZeros } = cell.ws.getSheetView();
  if (showFormulas && cell.isFormula()) {
    const format = xfs?.font ?? g_oDefaultFormat.Font;
    return layCellText([{ text: cell.getValueForEdit(), format }], g_oDefaultFormat.Align, false, width);
  }
  if (showZeros === false && cell.number === 0 && cell.getType() === CellValueType.Number) return null;
  const type = cell.getType();
  const read = (room?: number) =>
    cell.getValue2(room, xfs).map((run) => {
      if (isBlackAndWhite) return inColor(run, null);
      return isVisited(cell, run.format) ? inColor(run, g_oColorManager.getThemeColor(g_nColorHyperlinkVisited)) : run;
    });
  let runs = read(widestNumber(cell));
  if (type === CellValueType.Error && errorText !== null)
    runs = runs.slice(0, 1).map((run) => ({ ...run, text: errorText }));
  if (!runs.some(({ text }) => text)) return null;
  const align = xfs?.align ?? g_oDefaultFormat.Align;
  const isNumber = cell.number !== null && type !== CellValueType.Bool;
  const lay = (pieces: typeof runs): CellText => layCellText(joinLines(pieces, align), align, isNumber, width);
  let text = lay(runs);
  if (type === CellValueType.Bool || type === CellValueType.Error) text.usualSide = align_Center;
  // What is turned runs along the height of its row, which gives it room.
  if (!isNumber || turnOf(align) !== 0) return text;
  // With its digits cut off anyway, a fraction would run into the number beside it.
  const isCutOff =
    !Number.isInteger(cell.number) &&
    cell.getNumFormatStr(xfs) === 'General' &&
    runs.reduce((sum, run) => sum + run.text.length, 0) >= gc_nMaxDigCountView;
  if (text.width <= width - (isCutOff ? 2 * padding : 0)) return text;
  // The blanks beside a number give way first.
  text = lay(runs.filter(({ format }) => !format.getSkip()));
  if (text.width <= width && !isCutOff) return text;
  // Blanks and what fills the room may come first, and neither shows signs.
  const font = runs.find(({ format }) => !format.getSkip() && !format.getRepeat())!.format;
  const digit = lay([{ text: '0', format: font }]).width;
  const room = Math.floor((width - 2 * padding) / digit);
  // Numbers without a format of their own show as many digits as there is room for.
  // A point takes less of it than a digit, a sign beside it maybe more.
  for (const digits of room > 2 ? [room, room - 1] : []) {
    text = lay(read(Math.min(gc_nMaxDigCountView, digits)));
    if (text.width <= width - 2 * padding) break;
  }
  if (text.width <= width) return text;
  return lay([{ text: '#'.repeat(Math.max(1, room)), format: font }]);
}

function drawGrid(graphics: CGraphicsBase, metrics: SheetMetrics, part: Range, { x, y, w, h }: Box): void {
  const { rows, columns, isRightToLeft } = metrics;
  graphics.p_color(gridColor, gridColor, gridColor, 255);
  const vertical = (at: number): void =>
    graphics.drawVerLine(gridRule, at * (isRightToLeft ? -mmPerPixel : mmPerPixel), y, y + h, 0);
  const horizontal = (at: number): void => graphics.drawHorLine(gridRule, at * mmPerPixel, x, x + w, 0);
  // On paper, nothing else closes the first cells.
  vertical(columns.startOf(part.c1));
  horizontal(rows.startOf(part.r1));
  for (let column = part.c1; column <= part.c2; column++)
    if (columns.sizeOf(column) > 0) vertical(columns.startOf(column + 1));
  for (let row = part.r1; row <= part.r2; row++) if (rows.sizeOf(row) > 0) horizontal(rows.startOf(row + 1));
}

/** Merged cells cover the lines between them, and have those around them. */
function coverGrid(graphics: CGraphicsBase, { x, y, w, h }: Box): void {
  graphics.b_color1(255, 255, 255, 255);
  graphics.TableRect(x, y, w, h);
  graphics.p_color(gridColor, gridColor, gridColor, 255);
  for (const at of [x, x + w]) graphics.drawVerLine(gridRule, at, y, y + h, 0);
  for (const at of [y, y + h]) graphics.drawHorLine(gridRule, at, x, x + w, 0);
}

/** Rows, columns and tables can have a look of their own where they have no cells. */
function drawEmptyFormats(
  graphics: CGraphicsBase,
  metrics: SheetMetrics,
  part: Range,
  cells: ReadonlyMap<number, ShownCell>,
  { isBlackAndWhite = false }: SheetLook,
): void {
  const { sheet } = metrics;
  const ofColumns: (CellXfs | null)[] = [];
  for (let column = part.c1; column <= part.c2; column++)
    ofColumns[column] = sheet._getColNoEmptyWithAll(column)?.xfs ?? null;
  const isAnyColumn = ofColumns.some((xfs) => xfs?.fill ?? xfs?.border);
  const isMerged = sheet.sheetMergedStyles.isAnyIn(part);
  const bordered: { box: Box; border: Border }[] = [];
  const fills = new JoinedFills(graphics);
  for (let row = part.r1; row <= part.r2; row++) {
    let ofRow: CellXfs | null = null;
    sheet._getRowNoEmpty(row, (record) => {
      ofRow = record?.xfs ?? null;
    });
    if (!ofRow && !isAnyColumn && !isMerged) continue;
    for (let column = part.c1; column <= part.c2; column++) {
      if (cells.has(keyOf(row, column)) || sheet.mergeManager.getByCell(row, column)) continue;
      const xfs = isMerged ? sheet.getCompiledStyle(row, column) : (ofRow ?? ofColumns[column]);
      if (!xfs) continue;
      const box = inMillimetres(metrics.boxOf(new Range(column, row, column, row)));
      if (!isBlackAndWhite) drawFill(fills, box, xfs.fill);
      if (xfs.border) bordered.push({ box, border: xfs.border });
    }
  }
  fills.finish();
  const lines = new JoinedLines(graphics);
  for (const { box, border } of bordered) drawBorders(lines, metrics.isRightToLeft, box, border);
  lines.finish();
}

function drawText(graphics: CGraphicsBase, text: CellText, box: Box, room: Box): void {
  if (text.isWithin(box, room)) {
    text.draw(graphics, box);
    return;
  }
  graphics.SaveGrState();
  graphics.AddClipRect(room.x, room.y, room.w, room.h);
  text.draw(graphics, box);
  graphics.RestoreGrState();
}
