/*
 * Holds a run's part of a selection as two element positions and a flag in Selection, which the
 * methods here share. The setters keep the direction, so StartPos may lie above EndPos. Readers
 * that need an ordered stretch go through selectedRange, whose end is exclusive when it is used to
 * slice Content.
 */
import { methodsOf } from '../../common/base/methods.ts';
import type { CParagraphContentPos } from '../paragraph/caret/CParagraphContentPos.ts';
import type { EmptyOptions } from '../paragraph/items/CParagraphContentBase.ts';
import type { ParaRun } from './ParaRun.ts';

/** A selection's end lies before the run (1), behind it (-1), or at the given position. */
const endOf = (run: ParaRun, position: number | undefined, flag: number): number => {
  if (flag === -1) return run.Content.length;
  // Positions are clamped to the content: in a run of 5 elements, 8 becomes 5, and a missing
  // position becomes 0.
  return flag === 0 ? Math.max(0, Math.min(position ?? 0, run.Content.length)) : 0;
};

/** One level of a document position. */
export interface DocumentPositionEntry {
  Class: object;
  Position: number;
  Deleted?: boolean;
}

export const runSelection = methodsOf<ParaRun>()({
  IsSelectionUse(): boolean {
    return this.Selection.Use;
  },

  /** The selected stretch, its smaller end first; nothing without a selection. */
  selectedRange(): [start: number, end: number] {
    const { Use, StartPos, EndPos } = this.Selection;
    // A backward selection from 4 to 1 gives [1, 4]. Without a selection the range is empty,
    // whatever positions are stored.
    return Use ? [Math.min(StartPos, EndPos), Math.max(StartPos, EndPos)] : [0, 0];
  },

  RemoveSelection(): void {
    this.Selection.Use = false;
    this.Selection.StartPos = 0;
    this.Selection.EndPos = 0;
  },

  SelectAll(direction = 1): void {
    const { Selection, Content } = this;
    Selection.Use = true;
    // A negative direction puts the start behind the last element, so the selection runs
    // backwards.
    Selection.StartPos = direction < 0 ? Content.length : 0;
    Selection.EndPos = direction < 0 ? 0 : Content.length;
  },

  Set_SelectionContentPos(
    start: CParagraphContentPos | null,
    end: CParagraphContentPos | null,
    depth: number,
    startFlag: number,
    endFlag: number,
  ): void {
    const { Selection } = this;
    Selection.StartPos = endOf(this, start?.Get(depth), startFlag);
    Selection.EndPos = endOf(this, end?.Get(depth), endFlag);
    Selection.Use = true;
  },

  SetContentSelection(
    start: readonly DocumentPositionEntry[] | null,
    end: readonly DocumentPositionEntry[] | null,
    depth: number,
    startFlag: number,
    endFlag: number,
  ): void {
    const { Selection } = this;
    Selection.StartPos = endOf(this, start?.[depth]?.Position, startFlag);
    Selection.EndPos = endOf(this, end?.[depth]?.Position, endFlag);
    Selection.Use = true;
  },

  IsSelectedAll(options: EmptyOptions = {}): boolean {
    // Without a selection, only a run that is empty under the same options can still count as
    // selected whole.
    if (!this.Selection.Use && !this.IsEmpty(options)) return false;
    const [start, end] = this.selectedRange();
    return this.Content.every(
      (element, position) =>
        (position >= start && position < end) ||
        (options.SkipAnchor === true && element.IsDrawing() && !element.IsInline()) ||
        (options.SkipEnd === true && element.IsParaEnd()),
    );
  },

  SkipAnchorsAtSelectionStart(direction: number): boolean {
    if (!this.Selection.Use || this.IsEmpty({ SkipAnchor: true })) return true;
    const isAnchor = (position: number): boolean => {
      const element = this.Content[position]!;
      return element.IsDrawing() && !element.IsInline();
    };
    // The bounds are read once, before the loop below moves an end of the selection.
    const [start, end] = this.selectedRange();
    // Anything but an anchored drawing ahead of the selection ends the search, with the selection
    // unchanged.
    for (let position = 0; position < start; position++) if (!isAnchor(position)) return false;
    for (let position = start; position < end; position++) {
      if (!isAnchor(position)) return false;
      // With two anchors and a letter all selected forwards, StartPos goes from 0 to 1 to 2, then
      // the letter gives false. In a backward selection EndPos is the earlier end, so that one
      // moves.
      if (direction === 1) this.Selection.StartPos = position + 1;
      else this.Selection.EndPos = position + 1;
    }
    return end >= this.Content.length;
  },

  IsSelectionEmpty(isCheckingEnd = false): boolean {
    if (!this.Selection.Use) return true;
    const [start, end] = this.selectedRange();
    // Here a selected paragraph end counts as content; further down, a selection of nothing else
    // is empty.
    if (isCheckingEnd) return end <= start;
    // An equation's run without elements counts as selected, although its range has no length.
    if (this.IsMathRun() && this.Content.length === 0) return false;
    return this.Content.slice(start, end).every((element) => element.IsParaEnd());
  },

  Selection_CheckParaEnd(): boolean {
    const [start, end] = this.selectedRange();
    return this.Content.slice(start, end).some((element) => element.IsParaEnd());
  },

  Selection_CheckParaContentPos(
    position: CParagraphContentPos,
    depth: number,
    _isAtStart?: boolean,
    isAtEnd = false,
  ): boolean {
    const at = position.Get(depth);
    const [start, end] = this.selectedRange();
    // Both ends belong to the range: with [1, 4], position 4 is inside unless isAtEnd is set.
    return this.Selection.Use && at >= start && at <= end && !(isAtEnd && at === end);
  },
});
