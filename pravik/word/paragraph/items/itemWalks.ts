import { para_Field, para_InlineLevelSdt, para_Math, para_Run } from '../../../common/base/codes/paraItems.ts';
import type { CParagraphRunElements } from '../CParagraphRunElements.ts';
import type { CParagraphContentPos } from '../caret/CParagraphContentPos.ts';
import type { CParagraphSearchPos } from '../search/CParagraphSearchPos.ts';
import type { CParagraphContentBase, RunCheck } from './CParagraphContentBase.ts';
import type { CParagraphContentWithParagraphLikeContent } from './CParagraphContentWithParagraphLikeContent.ts';

// Walks over a list of paragraph items. A paragraph and the items that hold others walk in the same way, each at its own
// level of a path.

type Items = readonly CParagraphContentBase[];

/** Items in which the cursor may rest at the very edge. */
const cursorKeepers: readonly number[] = [para_Run, para_Math, para_Field, para_InlineLevelSdt];
/** Links hold it as long as an equation or a control of theirs does. */
function isHeldAtEdge(item: CParagraphContentBase): boolean {
  if (cursorKeepers.includes(item.Type)) return true;
  const inner = holdsItems(item) ? item.current() : undefined;
  return inner !== undefined && !inner.IsRun() && isHeldAtEdge(inner);
}

/** All items, those in links and controls among them: marks of comments and the like may stand anywhere. */
export function* allItems(items: Items): Generator<CParagraphContentBase> {
  for (const item of items) {
    yield item;
    if (holdsItems(item)) yield* allItems(item.Content);
  }
}

/** Links, fields and controls hold items as a paragraph does. */
export const holdsItems = (item: CParagraphContentBase): item is CParagraphContentWithParagraphLikeContent =>
  !item.IsRun() && item.Type !== para_Math && 'Content' in item;

// Steps of the cursor

/** Where the cursor comes to behind an item at whose edge it stops: marks do not take it. -1 where nothing does. */
export function besideStop(items: Items, index: number, step: 1 | -1): number {
  let at = index;
  while (items[at] && !items[at]!.IsCursorPlaceable()) at += step;
  return items[at] ? at : -1;
}

export function findLeftPos(
  items: Items,
  search: CParagraphSearchPos,
  from: CParagraphContentPos,
  level: number,
  isFrom: boolean,
): boolean {
  let index = isFrom ? from.Get(level) : items.length - 1;
  if (!items[index]) return false;
  search.Pos.Update(index, level);
  if (items[index]!.Get_LeftPos(search, from, level + 1, isFrom)) return true;
  for (index--; index >= 0; index--) {
    // The cursor stops between the two, without passing a character.
    if (items[index + 1]!.IsStopCursorOnEntryExit()) {
      const at = besideStop(items, index, -1);
      if (at < 0) return false;
      search.Pos.Update(at, level);
      items[at]!.Get_EndPos(false, search.Pos, level + 1);
      search.Found = true;
      return true;
    }
    search.Pos.Update(index, level);
    if (items[index]!.Get_LeftPos(search, from, level + 1, false)) return true;
  }
  return false;
}

export function findRightPos(
  items: Items,
  search: CParagraphSearchPos,
  from: CParagraphContentPos,
  level: number,
  isFrom: boolean,
  isStepEnd: boolean,
): boolean {
  let index = isFrom ? from.Get(level) : 0;
  if (!items[index]) return false;
  search.Pos.Update(index, level);
  if (items[index]!.Get_RightPos(search, from, level + 1, isFrom, isStepEnd)) return true;
  for (index++; index < items.length; index++) {
    if (items[index - 1]!.IsStopCursorOnEntryExit()) {
      const at = besideStop(items, index, 1);
      if (at < 0) return false;
      search.Pos.Update(at, level);
      items[at]!.Get_StartPos(search.Pos, level + 1);
      search.Found = true;
      return true;
    }
    search.Pos.Update(index, level);
    if (items[index]!.Get_RightPos(search, from, level + 1, false, isStepEnd)) return true;
  }
  return false;
}

/** Items write the deeper levels of the place first; then this level follows. */
export function findWordStart(
  items: Items,
  search: CParagraphSearchPos,
  from: CParagraphContentPos,
  level: number,
  isFrom: boolean,
): void {
  let index = isFrom ? from.Get(level) : items.length - 1;
  const look = (isFirst: boolean): boolean => {
    const before = search.UpdatePos;
    search.UpdatePos = false;
    items[index]!.Get_WordStartPos(search, from, level + 1, isFirst && isFrom);
    if (search.UpdatePos) search.Pos.Update2(index, level);
    else search.UpdatePos = before;
    return search.Found;
  };
  if (!items[index] || look(true)) return;
  for (index--; index >= 0; index--) {
    if (search.Shift && items[index]!.IsStopCursorOnEntryExit()) {
      search.Found = true;
      return;
    }
    if (items[index + 1]!.IsStopCursorOnEntryExit()) {
      const at = besideStop(items, index, -1);
      if (at < 0) return;
      search.Pos.Update(at, level);
      items[at]!.Get_EndPos(false, search.Pos, level + 1);
      search.UpdatePos = true;
      search.Found = true;
      return;
    }
    if (look(false)) return;
  }
}

export function findWordEnd(
  items: Items,
  search: CParagraphSearchPos,
  from: CParagraphContentPos,
  level: number,
  isFrom: boolean,
  isStepEnd: boolean,
): void {
  let index = isFrom ? from.Get(level) : 0;
  const look = (isFirst: boolean): boolean => {
    const before = search.UpdatePos;
    search.UpdatePos = false;
    items[index]!.Get_WordEndPos(search, from, level + 1, isFirst && isFrom, isStepEnd);
    if (search.UpdatePos) search.Pos.Update2(index, level);
    else search.UpdatePos = before;
    return search.Found;
  };
  if (!items[index] || look(true)) return;
  for (index++; index < items.length; index++) {
    if (search.Shift && items[index]!.IsStopCursorOnEntryExit()) {
      search.Found = true;
      return;
    }
    if (items[index - 1]!.IsStopCursorOnEntryExit()) {
      const at = besideStop(items, index, 1);
      if (at < 0) return;
      search.Pos.Update(at, level);
      items[at]!.Get_StartPos(search.Pos, level + 1);
      search.UpdatePos = true;
      search.Found = true;
      return;
    }
    if (look(false)) return;
  }
}

/** Whether a place at the edge of a neighbour is the same: not where the cursor has stopped between the two. */
const isSamePlaceIn = (neighbour: CParagraphContentBase): boolean =>
  neighbour.IsCursorPlaceable() && !neighbour.IsStopCursorOnEntryExit();

/** Leads the cursor out of items that do not take it, and from an item's edge to its neighbour; gives the item's index. */
export function correctCursorIndex(items: Items, start: number): number {
  const last = items.length - 1;
  let index = Math.max(0, Math.min(start, last));
  while (index > 0 && !items[index]!.IsCursorPlaceable()) items[--index]!.MoveCursorToEndPos(false);
  while (index < last && !items[index]!.IsCursorPlaceable()) items[++index]!.MoveCursorToStartPos();
  while (index > 0 && !isHeldAtEdge(items[index]!) && items[index]!.Cursor_Is_Start()) {
    if (!isSamePlaceIn(items[index - 1]!)) break;
    items[--index]!.MoveCursorToEndPos(false);
  }
  while (index < last && !isHeldAtEdge(items[index]!) && items[index]!.Cursor_Is_End()) {
    if (!isSamePlaceIn(items[index + 1]!)) break;
    items[++index]!.MoveCursorToStartPos();
  }
  return index;
}

const isHiddenRun = (item: CParagraphContentBase | undefined): boolean => item?.IsRun() === true && item.isHidden();

/**
 * Leads the cursor from the end of a line to the item that begins the next one; gives the item's index. Behind an
 * equation it stays, where one types behind it.
 */
export function toNewLine(items: Items, index: number): number {
  const item = items[index];
  if (!item) return index;
  if (holdsItems(item)) item.State.ContentPos = toNewLine(item.Content, item.State.ContentPos);
  if (!item.Cursor_Is_End() || item.IsStopCursorOnEntryExit()) return index;
  let next = index + 1;
  while (items[next]?.IsEmpty({ SkipAnchor: true }) || isHiddenRun(items[next])) next++;
  if (!items[next]?.IsStartFromNewLine()) return index;
  items[next]!.MoveCursorToStartPos();
  return next;
}

// Runs and their elements

export function checkRuns(
  items: Items,
  check: RunCheck,
  start: CParagraphContentPos | null | undefined,
  end: CParagraphContentPos | null | undefined,
  level: number,
  current: CParagraphContentPos | null | undefined,
  isForward = true,
): boolean {
  const first = start && level <= start.GetDepth() ? start.Get(level) : 0;
  const last = end && level <= end.GetDepth() ? end.Get(level) : items.length - 1;
  const step = isForward ? 1 : -1;
  for (let index = isForward ? first : last; index >= first && index <= last; index += step) {
    current?.Update(index, level);
    const from = index === first ? (start ?? null) : null;
    const to = index === last ? (end ?? null) : null;
    if (items[index]?.CheckRunContent(check, from, to, level + 1, current ?? null, isForward)) return true;
  }
  return false;
}

export function collectNextElements(
  items: Items,
  collector: CParagraphRunElements,
  isFrom: boolean,
  level: number,
): void {
  const start = isFrom ? collector.ContentPos.Get(level) : 0;
  for (let index = start; index < items.length && !collector.IsEnoughElements(); index++) {
    collector.UpdatePos(index, level);
    items[index]!.GetNextRunElements(collector, isFrom && index === start, level + 1);
  }
}

export function collectPrevElements(
  items: Items,
  collector: CParagraphRunElements,
  isFrom: boolean,
  level: number,
): void {
  const start = isFrom ? collector.ContentPos.Get(level) : items.length - 1;
  // A place may lie behind the last item.
  for (let index = Math.min(start, items.length - 1); index >= 0 && !collector.IsEnoughElements(); index--) {
    collector.UpdatePos(index, level);
    items[index]!.GetPrevRunElements(collector, isFrom && index === start, level + 1);
  }
}

/** How far a place is from the start, as scripts count it: each run adds one step of its own. */
export function countToPlace(items: Items, position: CParagraphContentPos | null | undefined, level: number): number {
  const target = position ? Math.max(0, Math.min(position.Get(level), items.length - 1)) : items.length - 1;
  let count = 0;
  for (let index = 0; index <= target && index < items.length; index++) {
    const item = items[index]!;
    if (!item.hasContent()) continue;
    if (item.Type === para_Run) count++;
    count += item.ConvertParaContentPosToRangePos(index === target ? (position ?? null) : null, level + 1);
  }
  return count;
}

/**
 * Whether a line has nothing on one side of a place, which lets an equation stand there on its own; null where the items
 * end before the line does.
 */
export function isLineFree(items: Items, start: number, step: 1 | -1): boolean | null {
  for (let index = start; index >= 0 && index < items.length; index += step) {
    const item = items[index]!;
    if (item.IsEmpty({ SkipAnchor: true, SkipEnd: true })) continue;
    if (item.IsRun()) return item.Content.at(step > 0 ? 0 : -1)?.IsBreak() === true;
    if (!holdsItems(item)) return false;
    const isFree = isLineFree(item.Content, step > 0 ? 0 : item.Content.length - 1, step);
    if (isFree !== null) return isFree;
  }
  return null;
}

// Cursor and selection stay with their items when others come or go before them

interface Cursor {
  ContentPos: number;
}
interface Selection {
  StartPos: number;
  EndPos: number;
}

function move(cursor: Cursor, selection: Selection, length: number, to: (at: number) => number): void {
  const moved = (at: number): number => Math.max(0, Math.min(to(at), length - 1));
  cursor.ContentPos = moved(cursor.ContentPos);
  selection.StartPos = moved(selection.StartPos);
  selection.EndPos = moved(selection.EndPos);
}

export const moveAfterAdd = (
  cursor: Cursor,
  selection: Selection,
  length: number,
  position: number,
  count: number,
): void => move(cursor, selection, length, (at) => (at >= position ? at + count : at));

export const moveAfterRemove = (
  cursor: Cursor,
  selection: Selection,
  length: number,
  position: number,
  count: number,
): void => move(cursor, selection, length, (at) => (at >= position + count ? at - count : Math.min(at, position)));
