import { Range } from '../base/Range.ts';
import { shiftReferences } from '../base/shiftReferences.ts';
import { namesUnknown } from '../calculation/namesUnknown.ts';
import { changeReferences } from '../calculation/rewriteFormula.ts';
import { UndoRedoData_CellValueData } from '../history/UndoRedoData.ts';
import { CCellValue } from '../sheet/CCellValue.ts';
import type { Cell } from '../sheet/Cell.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import type { CopiedBlock } from './CopiedBlock.ts';

/** What of copied cells is pasted. */
export interface PastedParts {
  /** Formulas, or their values. */
  readonly hasFormulas: boolean;
  readonly hasValues: boolean;
  readonly hasFormats: boolean;
  readonly hasWidths: boolean;
  /** Merged cells, links, comments, rules and the like. */
  readonly hasBelongings: boolean;
  readonly isTransposed: boolean;
}

const nothing: PastedParts = {
  hasFormulas: false,
  hasValues: false,
  hasFormats: false,
  hasWidths: false,
  hasBelongings: false,
  isTransposed: false,
};
const cells = { ...nothing, hasFormulas: true, hasValues: true, hasFormats: true };

/** The ways to paste cells. */
export const pastedParts = {
  everything: { ...cells, hasBelongings: true },
  formulas: { ...nothing, hasFormulas: true, hasValues: true },
  values: { ...nothing, hasValues: true },
  formats: { ...nothing, hasFormats: true },
  widths: { ...nothing, hasWidths: true },
  transposed: { ...cells, isTransposed: true },
} as const satisfies Record<string, PastedParts>;

const mostTimes = 10_000;

/** The cells that a paste fills: a larger selection takes the block as often as it has room for it. */
export function placeOfPaste({ range }: CopiedBlock, selected: Range, { isTransposed }: PastedParts): Range {
  const [height, width] = isTransposed ? [range.getWidth(), range.getHeight()] : [range.getHeight(), range.getWidth()];
  const times = (room: number, size: number): number =>
    room % size === 0 && room / size < mostTimes ? room / size : 1;
  const { r1, c1 } = selected;
  const down = times(selected.getHeight(), height);
  const across = times(selected.getWidth(), width);
  return new Range(c1, r1, c1 + width * across - 1, r1 + height * down - 1);
}

/** References without "$" point as far down now as they pointed to the right, and the other way round. */
function transposed(text: string, from: Cell, row: number, col: number): string {
  const sheet = from.ws.getName();
  return changeReferences(text, sheet, sheet, (range, name) => {
    if (range.isAbsC1() || range.isAbsR1() || range.isAbsC2() || range.isAbsR2()) return undefined;
    const { r1, c1, r2, c2 } = range;
    const [down, right] = [row - from.nCol, col - from.nRow];
    const place = new Range(r1 + right, c1 + down, r2 + right, c2 + down);
    if (place.r1 < 0 || place.c1 < 0) return undefined;
    return { range: place, sheet: name };
  });
}

function pasteCell(cell: Cell, target: Worksheet, row: number, col: number, parts: PastedParts): void {
  const { hasFormulas, hasValues, hasFormats, isTransposed } = parts;
  const own = hasFormulas && cell.formulaParsed ? cell.getFormula() : null;
  const formula = own === null ? null : target.workbook.takeLinksOf(cell.ws.workbook, own);
  const isKnown = formula !== null && !namesUnknown(formula, target.workbook);
  const text = isKnown
    ? isTransposed
      ? transposed(formula, cell, row, col)
      : shiftReferences(formula, row - cell.nRow, col - cell.nCol)
    : null;
  target._getCell(row, col, (copy) => {
    if (hasFormats) copy.setStyle(cell.xfs);
    if (hasValues) copy.setValueData(new UndoRedoData_CellValueData(text, new CCellValue(cell)));
  });
}

/** Puts copied cells into a place that `placeOfPaste` has found. */
export function pasteBlock(
  { sheet, range, ...block }: CopiedBlock,
  target: Worksheet,
  place: Range,
  parts: PastedParts,
): void {
  const { isTransposed, hasBelongings, hasWidths, hasValues, hasFormats } = parts;
  const [height, width] = isTransposed ? [range.getWidth(), range.getHeight()] : [range.getHeight(), range.getWidth()];
  const area = target.getRange3(place.r1, place.c1, place.r2, place.c2);
  if (hasBelongings) area.cleanAll();
  for (let row = place.r1; row <= place.r2 && (hasBelongings || hasValues || hasFormats); row += height)
    for (let col = place.c1; col <= place.c2; col += width) {
      if (hasBelongings) {
        sheet._moveRange(range, new Range(col, row, col + width - 1, row + height - 1), true, target);
        block.pastePivots?.(target, row - range.r1, col - range.c1);
        continue;
      }
      // Cells that are empty empty others.
      if (hasValues && hasFormats) target.getRange3(row, col, row + height - 1, col + width - 1).cleanAll();
      sheet.getRange3(range.r1, range.c1, range.r2, range.c2)._foreachNoEmpty((cell, from, at) => {
        const [down, right] = [from - range.r1, at - range.c1];
        pasteCell(cell, target, row + (isTransposed ? right : down), col + (isTransposed ? down : right), parts);
      });
    }
  if (hasWidths || (block.isWholeColumns && hasBelongings))
    for (let col = place.c1; col <= place.c2; col++) {
      const size = sheet.getColWidth(range.c1 + ((col - place.c1) % range.getWidth()));
      if (size !== null) target.setColWidth(size, col, col);
    }
  if (block.isWholeRows && hasBelongings)
    for (let row = place.r1; row <= place.r2; row++) {
      const size = sheet.getRowHeight(range.r1 + ((row - place.r1) % range.getHeight()));
      if (size !== null) target.setRowHeight(size, row, row);
    }
}
