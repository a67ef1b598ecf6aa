import { methodsOf } from '../../../common/base/methods.ts';
import type { CParagraphContentPos } from '../caret/CParagraphContentPos.ts';
import type { ParagraphPositionCalculator } from '../caret/ParagraphPositionCalculator.ts';
import type { ParagraphSearchPositionXY } from '../caret/ParagraphSearchPositionXY.ts';
import type { ParagraphSelectionState } from '../drawing/ParagraphSelectionState.ts';
import type { EmptyOptions } from './CParagraphContentBase.ts';
import type { CParagraphContentWithParagraphLikeContent } from './CParagraphContentWithParagraphLikeContent.ts';
import {
  clearSelection,
  isAllSelected,
  isPlaceSelected,
  selectAllItems,
  selectBetween,
  selectedItems,
  skipAnchors,
} from './selectionWalks.ts';

/** The selection inside an item, the caret there and clicks on it. */
export const containerSelection = methodsOf<CParagraphContentWithParagraphLikeContent>()({
  IsSelectionUse(): boolean {
    return this.Selection.Use;
  },

  RemoveSelection(): void {
    clearSelection(this.Content, this.Selection);
  },

  SelectAll(direction?: number): void {
    selectAllItems(this.Content, this.Selection, direction);
  },

  Set_SelectionContentPos(
    start: CParagraphContentPos | null,
    end: CParagraphContentPos | null,
    level: number,
    startFlag: number,
    endFlag: number,
  ): void {
    selectBetween(this.Content, this.Selection, start, end, level, startFlag, endFlag);
  },

  IsSelectionEmpty(isCheckingEnd?: boolean): boolean {
    return selectedItems(this.Content, this.Selection).every((item) => item.IsSelectionEmpty(isCheckingEnd));
  },

  IsSelectedAll(options?: EmptyOptions): boolean {
    return isAllSelected(this.Content, this.Selection, options);
  },

  SkipAnchorsAtSelectionStart(direction: number): boolean {
    return skipAnchors(this.Content, this.Selection, direction);
  },

  Selection_CheckParaEnd(): boolean {
    return selectedItems(this.Content, this.Selection).some((item) => item.Selection_CheckParaEnd());
  },

  Selection_CheckParaContentPos(
    position: CParagraphContentPos,
    level: number,
    isAtStart = false,
    isAtEnd = false,
  ): boolean {
    return isPlaceSelected(this.Content, this.Selection, position, level, isAtStart, isAtEnd);
  },

  drawSelectionInRange(line: number, range: number, state: ParagraphSelectionState): void {
    for (const item of this.itemsInRange(line, range)) item.drawSelectionInRange(line, range, state);
  },

  recalculateCursorPosition(calculator: ParagraphPositionCalculator, isCurrent: boolean): void {
    const { line, range } = calculator;
    for (const item of this.itemsInRange(line, range))
      item.recalculateCursorPosition(calculator, isCurrent && item === this.current());
  },

  getParagraphContentPosByXY(search: ParagraphSearchPositionXY): void {
    for (const item of this.itemsInRange(search.line, search.range)) item.getParagraphContentPosByXY(search);
  },
});
