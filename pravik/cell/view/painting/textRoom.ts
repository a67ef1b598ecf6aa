import { mmPerPoint } from '../../../common/base/units.ts';
import { gc_nMaxCol0 } from '../../base/limits.ts';
import type { Range } from '../../base/Range.ts';
import type { Cell } from '../../sheet/cells/Cell.ts';
import type { Worksheet } from '../../sheet/Worksheet.ts';
import { g_oDefaultFormat } from '../../styles/defaultFormat.ts';
import { type Box, mmPerPixel, type SheetMetrics } from '../SheetMetrics.ts';
import { type CellText, indentStep, padding } from './cellText.ts';

// Texts that are wider than their cells go on over the empty ones beside them.

/** No letter is wider, in parts of the size of its font. */
const widestLetter = 1.1;

/** Nobody reads a longer line on paper, in pixels. */
const longestLine = 8000;

/** The columns from which a text may reach into some of them, with these. */
export function columnsReaching({ columns }: SheetMetrics, { c1, c2 }: Range): [first: number, last: number] {
  const [start, end] = [columns.startOf(c1) - longestLine, columns.startOf(c2 + 1) + longestLine];
  // Merged cells may begin in a hidden column.
  return [start > 0 ? columns.indexAt(start) : 0, columns.indexAt(end)];
}

/** Whether texts beside the cell end there. */
export const isFilledCell = (cell: Cell): boolean => cell.isFormula() || !cell.isNullTextString();

/** The same for a place: few texts leave their cells, so nobody has to remember all that are filled. */
export function isFilledAt(sheet: Worksheet, row: number, column: number): boolean {
  let isFilled = false;
  sheet._getCellNoEmpty(row, column, (cell) => {
    isFilled = cell !== null && isFilledCell(cell);
  });
  return isFilled;
}

/** More room than the text of a cell takes beyond the cell, in millimetres: most are known not to leave it without a look. */
export function furthestReach(cell: Cell, width: number): number {
  if (cell.number !== null) return 0;
  const { align, font, num } = cell.xfs ?? {};
  if (align?.wrap || align?.shrink || align?.angle) return 0;
  if (cell.multiText) return Number.POSITIVE_INFINITY;
  const size = (font ?? g_oDefaultFormat.Font).getSize() ?? 0;
  // The last part of a format may write words beside a text, such as "Mr "@.
  const code = num?.getFormat() ?? '';
  const beside = code.includes('@') ? code.length - code.lastIndexOf(';') - 2 : 0;
  const letters = (cell.text?.length ?? 0) + beside;
  const indent = (align?.indent ?? 0) * indentStep;
  return Math.max(0, letters * size * mmPerPoint * widestLetter + indent + 2 * padding - width);
}

/** Where the text of a cell is seen. */
export function roomOf(text: CellText, range: Range, box: Box, { sheet, columns, isRightToLeft }: SheetMetrics): Box {
  const { side } = text;
  const isCentered = side !== 0 && side !== 1;
  const missing = text.width + (isCentered ? 0 : text.indent) + 2 * padding - box.w;
  if (!text.canOverflow || missing <= 0 || !range.isOneCell()) return box;
  const grow = (step: 1 | -1, needed: number): number => {
    let width = 0;
    for (let column = range.c1 + step; width < needed && column >= 0 && column <= gc_nMaxCol0; column += step) {
      if (isFilledAt(sheet, range.r1, column) || sheet.mergeManager.getByCell(range.r1, column)) break;
      width += columns.sizeOf(column) * mmPerPixel;
    }
    return width;
  };
  const next = isRightToLeft ? -1 : 1;
  const before = side === 1 ? 0 : grow(-next as 1 | -1, isCentered ? missing / 2 : missing);
  const after = side === 0 ? 0 : grow(next, isCentered ? missing / 2 : missing);
  return { x: box.x - before, y: box.y, w: box.w + before + after, h: box.h };
}
