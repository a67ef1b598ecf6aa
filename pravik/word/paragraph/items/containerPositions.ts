import { methodsOf } from '../../../common/base/methods.ts';
import type { CParagraphRunElements } from '../CParagraphRunElements.ts';
import { type CParagraphContentPos, CParaPos } from '../caret/CParagraphContentPos.ts';
import type { CParagraphSearchPos } from '../search/CParagraphSearchPos.ts';
import type { CParagraphContentBase, RunCheck } from './CParagraphContentBase.ts';
import type { CParagraphContentWithParagraphLikeContent } from './CParagraphContentWithParagraphLikeContent.ts';
import {
  checkRuns,
  collectNextElements,
  collectPrevElements,
  correctCursorIndex,
  countToPlace,
  findLeftPos,
  findRightPos,
  findWordEnd,
  findWordStart,
} from './itemWalks.ts';

/** Places inside an item: this level of a path is the item's own, the rest goes to what it holds. */
export const containerPositions = methodsOf<CParagraphContentWithParagraphLikeContent>()({
  // The cursor

  Cursor_Is_Start(): boolean {
    const { ContentPos } = this.State;
    return (
      this.Content.slice(0, ContentPos).every((item) => item.IsEmpty()) && (this.current()?.Cursor_Is_Start() ?? true)
    );
  },

  Cursor_Is_End(): boolean {
    const { ContentPos } = this.State;
    return (
      this.Content.slice(ContentPos + 1).every((item) => item.IsEmpty()) && (this.current()?.Cursor_Is_End() ?? true)
    );
  },

  Cursor_Is_NeededCorrectPos(): boolean {
    return false;
  },

  current(): CParagraphContentBase | undefined {
    return this.Content[this.State.ContentPos];
  },

  /** An equation at its edge does not end where it does. */
  IsStopCursorOnEntryExit(): boolean {
    return [this.Content[0], this.Content.at(-1)].some((item) => item?.IsStopCursorOnEntryExit());
  },

  MoveCursorToStartPos(): void {
    this.State.ContentPos = 0;
    this.Content[0]?.MoveCursorToStartPos();
  },

  MoveCursorToEndPos(isSelectingFromEnd = false): void {
    const last = Math.max(0, this.Content.length - 1);
    if (isSelectingFromEnd) Object.assign(this.Selection, { Use: true, StartPos: last, EndPos: last });
    else this.State.ContentPos = last;
    this.Content[last]?.MoveCursorToEndPos(isSelectingFromEnd);
  },

  CorrectContentPos(): void {
    if (this.Selection.Use || this.Content.length === 0) return;
    this.State.ContentPos = correctCursorIndex(this.Content, this.State.ContentPos);
    this.current()?.CorrectContentPos();
  },

  IsStartFromNewLine(): boolean {
    return this.Content[0]?.IsStartFromNewLine() ?? false;
  },

  Get_ParaContentPos(
    isSelection: boolean,
    isStart: boolean,
    position: CParagraphContentPos,
    isCorrected?: boolean,
  ): void {
    const { StartPos, EndPos } = this.Selection;
    const index = !isSelection ? this.State.ContentPos : isStart ? StartPos : EndPos;
    position.Add(index);
    this.Content[index]?.Get_ParaContentPos(isSelection, isStart, position, isCorrected);
  },

  Set_ParaContentPos(position: CParagraphContentPos, level: number): void {
    const index = Math.max(0, Math.min(position.Get(level) ?? 0, this.Content.length - 1));
    this.State.ContentPos = index;
    this.Content[index]?.Set_ParaContentPos(position, level + 1);
  },

  setCurrentByPath(path: CParagraphContentPos, level: number): void {
    if (level > path.GetDepth()) return;
    this.State.ContentPos = path.Get(level);
    this.current()?.setCurrentByPath(path, level + 1);
  },

  // From a path to the layout

  Get_ParaPosByContentPos(position: CParagraphContentPos, level: number): CParaPos {
    const item = this.Content[position.Get(level)];
    return item?.Get_ParaPosByContentPos(position, level + 1) ?? new CParaPos(0, Math.max(0, this.StartLine), 0, 0);
  },

  isPlaceInRange(position: CParagraphContentPos, level: number, line: number, range: number): boolean {
    const [first, last] = this.getRangePos(line, range);
    const index = position.Get(level);
    // The layout may still be that of what stood here before.
    const item = index >= first && index <= last ? this.Content[index] : null;
    return item?.isPlaceInRange(position, level + 1, line, range) ?? false;
  },

  ConvertParaContentPosToRangePos(position: CParagraphContentPos | null, level: number): number {
    return countToPlace(this.Content, position, level);
  },

  Get_PosByElement(
    item: CParagraphContentBase,
    position: CParagraphContentPos,
    level: number,
    isOneRange = false,
    range = -1,
    line = -1,
  ): boolean {
    if (item === this) return true;
    const [first, last] = isOneRange ? this.getRangePos(line, range) : [0, this.Content.length - 1];
    for (let index = Math.max(0, first); index <= last && index < this.Content.length; index++) {
      position.Update(index, level);
      if (this.Content[index]!.Get_PosByElement(item, position, level + 1, isOneRange, range, line)) return true;
    }
    return false;
  },

  // Ends

  Get_StartPos(position: CParagraphContentPos, level: number): void {
    position.Update(0, level);
    this.Content[0]?.Get_StartPos(position, level + 1);
  },

  Get_EndPos(isBehindEnd: boolean, position: CParagraphContentPos, level: number): void {
    const last = Math.max(0, this.Content.length - 1);
    position.Update(last, level);
    this.Content[last]?.Get_EndPos(isBehindEnd, position, level + 1);
  },

  Get_StartRangePos(line: number, range: number, search: CParagraphSearchPos, level: number): boolean {
    const [first, last] = this.getRangePos(line, range);
    for (let index = Math.max(0, first); index <= last; index++) {
      if (!this.Content[index]?.Get_StartRangePos(line, range, search, level + 1)) continue;
      search.Pos.Update2(index, level);
      return true;
    }
    return false;
  },

  Get_EndRangePos(line: number, range: number, search: CParagraphSearchPos, level: number): boolean {
    const [first, last] = this.getRangePos(line, range);
    for (let index = last; index >= Math.max(0, first); index--) {
      if (!this.Content[index]?.Get_EndRangePos(line, range, search, level + 1)) continue;
      search.Pos.Update2(index, level);
      return true;
    }
    return false;
  },

  Get_StartRangePos2(line: number, range: number, position: CParagraphContentPos, level: number): void {
    const [first] = this.getRangePos(line, range);
    position.Update(first, level);
    this.Content[first]?.Get_StartRangePos2(line, range, position, level + 1);
  },

  Get_EndRangePos2(line: number, range: number, position: CParagraphContentPos, level: number): void {
    const last = Math.max(0, this.getRangePos(line, range)[1]);
    position.Update(last, level);
    this.Content[last]?.Get_EndRangePos2(line, range, position, level + 1);
  },

  // Walks

  Get_LeftPos(search: CParagraphSearchPos, from: CParagraphContentPos, level: number, isFrom: boolean): boolean {
    return findLeftPos(this.Content, search, from, level, isFrom);
  },

  Get_RightPos(
    search: CParagraphSearchPos,
    from: CParagraphContentPos,
    level: number,
    isFrom: boolean,
    isStepEnd: boolean,
  ): boolean {
    return findRightPos(this.Content, search, from, level, isFrom, isStepEnd);
  },

  Get_WordStartPos(search: CParagraphSearchPos, from: CParagraphContentPos, level: number, isFrom: boolean): void {
    findWordStart(this.Content, search, from, level, isFrom);
  },

  Get_WordEndPos(
    search: CParagraphSearchPos,
    from: CParagraphContentPos,
    level: number,
    isFrom: boolean,
    isStepEnd: boolean,
  ): void {
    findWordEnd(this.Content, search, from, level, isFrom, isStepEnd);
  },

  CheckRunContent(
    check: RunCheck,
    start: CParagraphContentPos | null = null,
    end: CParagraphContentPos | null = null,
    level = 0,
    current: CParagraphContentPos | null = null,
    isForward = true,
  ): boolean {
    return checkRuns(this.Content, check, start, end, level, current, isForward);
  },

  GetNextRunElements(collector: CParagraphRunElements, isFrom: boolean, level: number): void {
    collectNextElements(this.Content, collector, isFrom, level);
  },

  GetPrevRunElements(collector: CParagraphRunElements, isFrom: boolean, level: number): void {
    collectPrevElements(this.Content, collector, isFrom, level);
  },
});
