import { c_oKweError } from '../../common/base/codes/editorNotices.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { Range } from '../base/Range.ts';
import { c_oKweFillType } from '../fill/PromoteHelper.ts';
import { promoteFromTo, rangeAfterFill } from '../fill/rangeFill.ts';
import type { FillStep } from '../view/FillHandle.ts';
import type { kwe_spreadsheet_api } from './kwe_spreadsheet_api.ts';

/** What was filled last: the cells that went on, and how far. */
export interface LastFill extends FillStep {
  readonly range: Range;
  readonly isSwapped: boolean;
}

/** Filling cells from their neighbours. */
export const fillApi = methodsOf<kwe_spreadsheet_api>()({
  /** Goes on with the cells of a range. With the flag, what would be copied becomes a series, and the other way round. */
  fillCells(range: Range, step: FillStep, isSwapped: boolean, type: c_oKweFillType | null = null): void {
    const { sheet } = this.view;
    if (!sheet || !this.canEdit() || step.index === 0) return;
    const { isVertical, index } = step;
    const cells = sheet.getRange3(range.r1, range.c1, range.r2, range.c2);
    const check = cells.canPromote(isSwapped, isVertical, index);
    if (!this.view.allows(check ? sheet.checkContents([check.to]) : c_oKweError.ID.PastInMergeAreaError)) return;
    const filled = rangeAfterFill(range, isVertical, index);
    this.view.edit(() => {
      cells.promote(isSwapped, isVertical, index, check, type);
      this.view.select(filled);
    });
    const isEmptied = index > 0 && index < (isVertical ? range.getHeight() : range.getWidth());
    this.lastFill = isEmptied ? null : { range, isVertical, index, isSwapped };
    this.view.fillButton.show(!isEmptied);
  },

  /** Fills down as far as the column beside the selected cells goes. */
  fillAlong(range: Range): void {
    const { sheet } = this.view;
    if (!sheet) return;
    const isFilled = (row: number, col: number): boolean => col >= 0 && !sheet.getCell3(row, col).isNullTextString();
    const beside = [range.c1 - 1, range.c2 + 1].find((col) => isFilled(range.r2 + 1, col));
    if (beside === undefined) return;
    let last = range.r2 + 1;
    while (isFilled(last + 1, beside)) last++;
    this.fillCells(range, { isVertical: true, index: last - range.r1 }, false);
  },

  /** The ways to fill what was filled last: by the calendar where that were dates. */
  kwe_getFillTypes(): c_oKweFillType[] {
    const { lastFill, view } = this;
    if (!lastFill || !view.sheet) return [];
    const { copyCells, series, formattingOnly, withoutFormatting, ...dates } = c_oKweFillType;
    const { r1, c1 } = lastFill.range;
    const isDate = view.sheet.getCell3(r1, c1).isDate();
    return [copyCells, series, formattingOnly, withoutFormatting, ...(isDate ? Object.values(dates) : [])];
  },
  /** Fills the same cells in another way. */
  kwe_fillOtherwise(type: c_oKweFillType): void {
    const { lastFill } = this;
    if (!lastFill) return;
    this.Undo();
    this.fillCells(lastFill.range, lastFill, lastFill.isSwapped, type);
  },

  /** Copies the first selected row into the others, or the first column; the last ones where it goes back. */
  kwe_fill(direction: 'down' | 'right' | 'up' | 'left'): void {
    const { sheet, selectedRange: range } = this.view;
    if (!sheet) return;
    const { r1, c1, r2, c2 } = range;
    const isVertical = direction === 'down' || direction === 'up';
    if (isVertical ? r1 === r2 : c1 === c2) return;
    const [from, to] = {
      down: [new Range(c1, r1, c2, r1), new Range(c1, r1 + 1, c2, r2)],
      up: [new Range(c1, r2, c2, r2), new Range(c1, r1, c2, r2 - 1)],
      right: [new Range(c1, r1, c1, r2), new Range(c1 + 1, r1, c2, r2)],
      left: [new Range(c2, r1, c2, r2), new Range(c1, r1, c2 - 1, r2)],
    }[direction] as [Range, Range];
    if (this.view.allows(sheet.checkContents([to]))) this.view.edit(() => promoteFromTo(from, sheet, to, sheet));
  },
});
