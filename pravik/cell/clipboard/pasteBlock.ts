import { finish, type Steps } from '../../common/base/steps.ts';
import { CellBase } from '../base/CellBase.ts';
import { gc_nMaxCol0, gc_nMaxRow0 } from '../base/limits.ts';
import { Range } from '../base/Range.ts';
import { shiftReferences } from '../base/shiftReferences.ts';
import { MovedCells } from '../belongings/cellChange.ts';
import { isRule } from '../belongings/keptPlaces.ts';
import { changeReferences } from '../calculation/rewriteFormula.ts';
import { UndoRedoData_CellValueData } from '../history/UndoRedoData.ts';
import { withoutHistory } from '../history/withoutHistory.ts';
import { copiedValue } from '../metadata/copiedValue.ts';
import { copiedFormula } from '../metadata/dynamicArrays.ts';
import { CCellValue } from '../sheet/cells/CCellValue.ts';
import type { Cell } from '../sheet/cells/Cell.ts';
import type { DraftSheet } from '../sheet/DraftSheet.ts';
import { keepGroups, levelsOf } from '../sheet/lines/outline.ts';
import { c_oRangeType, rangeTypeOf } from '../sheet/ranges/rangeType.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { rowsInSteps } from '../sheet/worksheetMove.ts';
import type { CellXfs } from '../styles/CellXfs.ts';
import { losesRow } from '../tables/columnReferences.ts';
import { type CopiedBlock, linesOf, lookOfRow } from './CopiedBlock.ts';
import { isFormatRule, partsOf, pasteAll, pasteRules, turnBelongings } from './pasteBelongings.ts';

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

/** A block with tables comes no more often than this, and none fills more cells. */
const mostTables = 1000;
const mostCells = 2_000_000;

/** Formats come without what the cells hold. */
export const isLook = ({ hasFormats, hasValues }: PastedParts): boolean => hasFormats && !hasValues;

/** Whole columns and rows take the look of one cell without a record for each of theirs, however many they are. */
export function isLookOfLines(block: CopiedBlock, place: Range, parts: PastedParts): boolean {
  const isOneCell = block.range.isOneCell() && !block.isWholeColumns && !block.isWholeRows;
  return isLook(parts) && isOneCell && rangeTypeOf(place) !== c_oRangeType.Range;
}

/** The cells that a paste fills: a larger selection takes the block as often as it has room for it. */
export function placeOfPaste(block: CopiedBlock, selected: Range, { isTransposed, hasBelongings }: PastedParts): Range {
  const { range } = block;
  // Of whole columns and rows, the block has only the cells in use: these come once.
  const lines = [
    { size: range.getHeight(), isWhole: block.isWholeColumns },
    { size: range.getWidth(), isWhole: block.isWholeRows },
  ] as const;
  const [rows, cols] = isTransposed ? [lines[1], lines[0]] : lines;
  const [height, width] = [rows.size, cols.size];
  const times = (room: number, { size, isWhole }: (typeof lines)[number]): number =>
    !isWhole && room % size === 0 ? room / size : 1;
  const { r1, c1 } = selected;
  let [down, across] = [times(selected.getHeight(), rows), times(selected.getWidth(), cols)];
  const isTooMuch = down * across * height * width > mostCells;
  if (down * across > 1 && (isTooMuch || (hasBelongings && block.hasTables && down * across > mostTables)))
    [down, across] = [1, 1];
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
    // Whole columns become whole rows.
    if (r1 === 0 && r2 === gc_nMaxRow0) [place.c1, place.c2] = [0, gc_nMaxCol0];
    if (c1 === 0 && c2 === gc_nMaxCol0) [place.r1, place.r2] = [0, gc_nMaxRow0];
    const isOnSheet = place.r1 >= 0 && place.c1 >= 0 && place.r2 <= gc_nMaxRow0 && place.c2 <= gc_nMaxCol0;
    return isOnSheet ? { range: place, sheet: name } : null;
  });
}

/** Where the part of an array formula that was copied comes to, for its first cell; null for the others, which it fills. */
function placeOfArray(
  ref: Range,
  copied: Range,
  { nRow, nCol }: Cell,
  isTransposed: boolean,
  row: number,
  col: number,
): Range | null {
  const { r1, c1, r2, c2 } = ref.intersectionSimple(copied) ?? ref;
  if (r1 !== nRow || c1 !== nCol) return null;
  const [down, right] = isTransposed ? [c2 - c1, r2 - r1] : [r2 - r1, c2 - c1];
  return new Range(col, row, col + right, row + down);
}

interface ArraysOfBlock {
  readonly copied: Range;
  /** What formulas beside them put into cells. */
  readonly filled: readonly Range[];
  /** Arrays that can't be transposed, for they name cells with a "$": their values come alone. */
  readonly upright: readonly Range[];
}

function pasteCell(
  cell: Cell,
  into: Worksheet,
  row: number,
  col: number,
  parts: PastedParts & ArraysOfBlock,
  target: Worksheet,
): void {
  const { hasFormulas, hasValues, hasFormats, isTransposed } = parts;
  const isIn = (ranges: readonly Range[]): boolean => ranges.some((range) => range.contains(cell.nCol, cell.nRow));
  const own = hasFormulas && cell.formulaParsed && !isIn(parts.upright) ? cell.getFormula() : null;
  const isLeft = own === null || losesRow(own, target);
  const formula = isLeft ? null : target.workbook.takeFormulaOf(cell.ws, target, own);
  const text =
    formula === null
      ? null
      : isTransposed
        ? transposed(formula, cell, row, col)
        : shiftReferences(formula, row - cell.nRow, col - cell.nCol);
  // The formula beside it puts its value there again.
  const isFilled = hasFormulas && !cell.formulaParsed && isIn(parts.filled);
  into._getCell(row, col, (copy) => {
    if (hasFormats) copy.setLook(cell.xfs);
    if (!hasValues || isFilled) return;
    const value = new CCellValue(cell);
    const data = cell.getValueData();
    if (text === null) copy.setValueData(copiedValue(cell, target.workbook));
    else if (!data.formulaRef || data.formulaRef.isOneCell() || data.cm !== null)
      copy.setValueData(copiedFormula(text, value, data, target.workbook, row, col));
    else {
      const ref = placeOfArray(data.formulaRef, parts.copied, cell, isTransposed, row, col);
      if (ref) copy.setValueData(new UndoRedoData_CellValueData(text, value, ref));
    }
  });
}

/** Puts a part of what cells have into a place of a sheet, or of a draft for it. */
function* pasteParts(
  { sheet, range }: CopiedBlock,
  into: Worksheet,
  place: Range,
  parts: PastedParts,
  target: Worksheet,
): Steps {
  const { isTransposed, hasValues, hasFormats } = parts;
  if (!hasValues && !hasFormats) return;
  const area = into.getRange3(place.r1, place.c1, place.r2, place.c2);
  // Cells that say nothing leave nothing of what stood there, and look like nothing.
  if (!hasFormats) area.cleanText();
  if (!hasValues) {
    area.createCellOnRowColCross(true);
    area.dropFormats((cell) => cell.setLook(null));
    if (into === target && range.isOneCell()) {
      sheet.getRange3(range.r1, range.c1, range.r2, range.c2)._foreachNoEmpty(({ xfs }) => {
        area.changeFormat((item) => item.setLook(xfs));
      });
      return;
    }
  }
  const [height, width] = isTransposed ? [range.getWidth(), range.getHeight()] : [range.getHeight(), range.getWidth()];
  const [filled, upright]: [Range[], Range[]] = [[], []];
  sheet.forEachFormula((formula, cell) => {
    const ref = formula.getArrayFormulaRef();
    if (!ref || ref.isOneCell()) return;
    if (isTransposed && cell.getFormula().includes('$')) upright.push(ref);
    else if (formula.getCm() !== null) filled.push(ref);
  });
  for (const { r1, c1 } of partsOf(place, height, width))
    for (const rows of rowsInSteps(range, sheet)) {
      sheet.getRange3(rows.r1, rows.c1, rows.r2, rows.c2)._foreachNoEmpty((cell, from, at) => {
        const [down, right] = [from - range.r1, at - range.c1];
        pasteCell(
          cell,
          into,
          r1 + (isTransposed ? right : down),
          c1 + (isTransposed ? down : right),
          { ...parts, filled, upright, copied: range },
          target,
        );
      });
      yield;
    }
}

/** Whether cells that are empty empty others. */
export const isReplacing = ({ hasValues, hasFormats }: PastedParts): boolean => hasValues && hasFormats;

/** Makes the cells of a paste by and by, beside the sheet that `pasteBlock` gives them to. */
export const draftBlock = (...what: Parameters<typeof draftCells>): Steps<DraftSheet> =>
  withoutHistory(draftCells(...what));

function* draftCells(block: CopiedBlock, target: Worksheet, place: Range, parts: PastedParts): Steps<DraftSheet> {
  const { sheet, range } = block;
  const draft = isReplacing(parts) ? target.workbook.createDraft(target) : target.beginDraft(place);
  const taken = new Map<string, string | null>();
  if (parts.hasBelongings)
    for (const { r1, c1 } of partsOf(place, range.getHeight(), range.getWidth())) {
      const offset = new CellBase(r1 - range.r1, c1 - range.c1);
      yield* sheet.writeCells(new MovedCells(sheet, range, offset, target, true, taken), draft);
    }
  else yield* pasteParts(block, draft, place, parts, target);
  return draft;
}

/** The whole columns or rows of which a paste has the cells in use, and that it replaces or paints; null for other cells. */
export function linesOfPaste(
  { range, isWholeColumns, isWholeRows }: CopiedBlock,
  place: Range,
  parts: PastedParts,
): Range | null {
  const [hasColumns, hasRows] = [isWholeColumns && place.r1 === 0, isWholeRows && place.c1 === 0];
  const isOfLines = parts.hasBelongings || isLook(parts);
  if (!isOfLines || (!hasColumns && !hasRows) || rangeTypeOf(range) !== c_oRangeType.Range) return null;
  return linesOf(place, hasColumns, hasRows);
}

/** Empties whole columns or rows, and lets them look like those that were copied. */
function replaceLines(block: CopiedBlock, target: Worksheet, place: Range, lines: Range): void {
  const { sheet, range, isWholeColumns, isWholeRows } = block;
  target.getRange3(lines.r1, lines.c1, lines.r2, lines.c2).cleanAll();
  // Emptied cells have a record of their own.
  const dress = (xfs: CellXfs, r1: number, c1: number, r2: number, c2: number): unknown =>
    target.getRange3(r1, c1, r2, c2)._foreachNoEmpty((cell) => cell.setStyle(xfs));
  for (let col = place.c1; isWholeColumns && col <= place.c2; col++) {
    const xfs = sheet._getColNoEmptyWithAll(range.c1 + ((col - place.c1) % range.getWidth()))?.xfs;
    if (!xfs) continue;
    target._getCol(col).setLook(xfs);
    dress(xfs, lines.r1, col, lines.r2, col);
  }
  for (let row = place.r1; isWholeRows && row <= place.r2; row++) {
    const xfs = lookOfRow(sheet, range.r1 + ((row - place.r1) % range.getHeight()));
    if (!xfs) continue;
    target._getRow(row, (record) => record.setLook(xfs));
    dress(xfs, row, lines.c1, row, lines.c2);
  }
}

/** Lets whole columns or rows look like those that were copied. Their cells in use come after that. */
function paintLines({ sheet, range }: CopiedBlock, target: Worksheet, place: Range, areRows: boolean): void {
  const paint = (xfs: CellXfs | null | undefined, r1: number, c1: number, r2: number, c2: number): void => {
    const line = target.getRange3(r1, c1, r2, c2);
    if (xfs) line.changeFormat((item) => item.setLook(xfs));
    else line.dropFormats((cell) => cell.setLook(null));
  };
  for (let row = place.r1; areRows && row <= place.r2; row++)
    paint(lookOfRow(sheet, range.r1 + ((row - place.r1) % range.getHeight())), row, 0, row, gc_nMaxCol0);
  for (let col = place.c1; !areRows && col <= place.c2; col++) {
    const from = range.c1 + ((col - place.c1) % range.getWidth());
    paint(sheet._getColNoEmptyWithAll(from)?.xfs, 0, col, gc_nMaxRow0, col);
  }
}

/** Puts copied cells into a place that `placeOfPaste` has found; those that a draft has, if somebody has made one. */
export function pasteBlock(
  block: CopiedBlock,
  target: Worksheet,
  place: Range,
  parts: PastedParts,
  draft: DraftSheet | null = null,
): void {
  const { sheet, range } = block;
  const { hasBelongings, hasWidths } = parts;
  const area = target.getRange3(place.r1, place.c1, place.r2, place.c2);
  const lines = linesOfPaste(block, place, parts);
  if (lines && hasBelongings) replaceLines(block, target, place, lines);
  else if (lines) paintLines(block, target, place, rangeTypeOf(lines) === c_oRangeType.Row);
  if (hasBelongings) pasteAll(block, target, place, draft ?? finish(draftBlock(block, target, place, parts)));
  else if (draft) target.takeDraft(draft, place, isReplacing(parts));
  else {
    if (isReplacing(parts)) area.cleanAll();
    finish(pasteParts(block, target, place, parts, target));
  }
  if (parts.isTransposed) turnBelongings(block, target, place);
  // Rules come with formats. Those of whole rows and columns have no end.
  if (isLook(parts) && !lines) pasteRules(block, target, range, place, isFormatRule);
  if (lines) {
    // Below rows that a filter hides, the block begins further down: so do its lines, even if they end beyond the sheet.
    const [down, right] = [range.r1 - place.r1, range.c1 - place.c1];
    const from = new Range(lines.c1 + right, lines.r1 + down, lines.c2 + right, lines.r2 + down);
    pasteRules(block, target, from, lines, hasBelongings ? isRule : isFormatRule);
  }
  if (hasWidths || (block.isWholeColumns && hasBelongings))
    for (let col = place.c1; col <= place.c2; col++) {
      const from = range.c1 + ((col - place.c1) % range.getWidth());
      const size = sheet.getColWidth(from);
      if (size !== null) target.setColWidth(size, col, col);
      if (!block.isWholeColumns || !hasBelongings) continue;
      keepGroups(target, false, col, levelsOf(sheet, false)(from));
      if (sheet.getColHidden(from)) target.setColHidden(true, col, col);
    }
  if (block.isWholeRows && hasBelongings)
    for (let row = place.r1; row <= place.r2; row++) {
      const from = range.r1 + ((row - place.r1) % range.getHeight());
      target.takeRowHeight(sheet, from, row);
      keepGroups(target, true, row, levelsOf(sheet, true)(from));
      if (sheet.getRowHidden(from)) target.setRowHidden(true, row, row);
    }
}
