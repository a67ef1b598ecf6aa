import type { SelectionRange } from '../../run/runRecords.ts';
import type { CParagraphContentPos } from '../caret/CParagraphContentPos.ts';
import type { CParagraphContentBase, EmptyOptions } from './CParagraphContentBase.ts';

// The selection over a list of paragraph items, the same for a paragraph and for the items that hold others.

type Items = readonly CParagraphContentBase[];

/** The selected items, in the order of the text; nothing without a selection. */
export function selectedItems(items: Items, { Use, StartPos, EndPos }: SelectionRange): Items {
  return Use ? items.slice(Math.min(StartPos, EndPos), Math.max(StartPos, EndPos) + 1) : [];
}

export function clearSelection(items: Items, selection: SelectionRange): void {
  for (const item of selectedItems(items, selection)) item.RemoveSelection();
  selection.Use = false;
  selection.StartPos = 0;
  selection.EndPos = 0;
}

export function selectAllItems(items: Items, selection: SelectionRange, direction = 1): void {
  const last = Math.max(0, items.length - 1);
  selection.Use = true;
  selection.StartPos = direction < 0 ? last : 0;
  selection.EndPos = direction < 0 ? 0 : last;
  for (const item of items) item.SelectAll(direction);
}

/** Selects from one place to another, which may come first. A flag tells that an end lies before (1) or behind (-1) the list. */
export function selectBetween(
  items: Items,
  selection: SelectionRange,
  start: CParagraphContentPos | null,
  end: CParagraphContentPos | null,
  depth: number,
  startFlag: number,
  endFlag: number,
): void {
  // What a co-author has just built may still be without items.
  const last = Math.max(0, items.length - 1);
  const indexOf = (place: CParagraphContentPos | null, flag: number): number => {
    if (flag !== 0 || !place) return flag === -1 ? last : 0;
    return Math.max(0, Math.min(place.Get(depth) ?? 0, last));
  };
  clearSelection(items, selection);
  const from = indexOf(start, startFlag);
  const to = indexOf(end, endFlag);
  selection.Use = true;
  selection.StartPos = from;
  selection.EndPos = to;
  if (from === to) {
    items[from]?.Set_SelectionContentPos(start, end, depth + 1, startFlag, endFlag);
    return;
  }
  const direction = from < to ? 1 : -1;
  items[from]!.Set_SelectionContentPos(start, null, depth + 1, startFlag, -direction);
  for (let index = from + direction; index !== to; index += direction) items[index]!.SelectAll(direction);
  items[to]!.Set_SelectionContentPos(null, end, depth + 1, direction, endFlag);
}

export function isAllSelected(items: Items, selection: SelectionRange, options?: EmptyOptions): boolean {
  const selected = selectedItems(items, selection);
  return items.every((item) => (selected.includes(item) ? item.IsSelectedAll(options) : item.IsEmpty(options)));
}

export function isPlaceSelected(
  items: Items,
  { Use, StartPos, EndPos }: SelectionRange,
  position: CParagraphContentPos,
  depth: number,
  isAtStart: boolean,
  isAtEnd: boolean,
): boolean {
  const index = position.Get(depth);
  const [first, last] = [Math.min(StartPos, EndPos), Math.max(StartPos, EndPos)];
  if (!Use || index < first || index > last) return false;
  return items[index]!.Selection_CheckParaContentPos(
    position,
    depth + 1,
    isAtStart && index === first,
    isAtEnd && index === last,
  );
}

/** Moves the anchor of the selection over floating objects at its start; true when nothing else was met. */
export function skipAnchors(items: Items, selection: SelectionRange, direction: number): boolean {
  if (!selection.Use) return true;
  const first = Math.min(selection.StartPos, selection.EndPos);
  const last = Math.max(selection.StartPos, selection.EndPos);
  if (!items.slice(0, first).every((item) => item.IsEmpty({ SkipAnchor: true }))) return false;
  for (let index = first; index <= last; index++) {
    if (!items[index]!.SkipAnchorsAtSelectionStart(direction)) return false;
    if (index === last) break;
    items[index]!.RemoveSelection();
    if (direction > 0) selection.StartPos = index + 1;
    else selection.EndPos = index + 1;
  }
  return true;
}
