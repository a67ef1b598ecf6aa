import { ParagraphPermBase, ParagraphPermEnd, ParagraphPermStart } from '../../annotations/permissionMarks.ts';
import type { ParaRun } from '../../run/ParaRun.ts';
import type { CParagraphContentBase } from '../items/CParagraphContentBase.ts';
import { holdsItems } from '../items/itemWalks.ts';
import type { Paragraph } from '../Paragraph.ts';
import { CParagraphContentPos } from './CParagraphContentPos.ts';

/**
 * The edge of the next permitted range on one side, if nothing that is part of the text parts it from a place: only marks
 * and anchored drawings do.
 */
export function findPermittedPosition(
  { Content }: Paragraph,
  from: CParagraphContentPos,
  isForward: boolean,
): CParagraphContentPos | null {
  const Entrance = isForward ? ParagraphPermStart : ParagraphPermEnd;
  const at = new CParagraphContentPos();
  let isPermitted = false;
  let found: CParagraphContentPos | null = null;
  const checkRun = (run: ParaRun, start: number, end: number): boolean => {
    if (!isPermitted) return run.Content.slice(start, end).some((one) => !one.IsDrawing() || one.IsInline());
    found = at.Copy();
    found.Add(isForward ? 0 : run.Content.length);
    return true;
  };
  /** Goes on through items and those in them; true when it has to stop. */
  const pass = (items: readonly CParagraphContentBase[], level: number, edge: CParagraphContentPos | null): boolean => {
    const first = edge ? edge.Get(level) : isForward ? 0 : items.length - 1;
    for (let index = first; items[index]; index += isForward ? 1 : -1) {
      const item = items[index]!;
      const own = index === first ? edge : null;
      at.Update(index, level);
      if (item instanceof ParagraphPermBase) isPermitted = item instanceof Entrance;
      else if (holdsItems(item)) {
        if (pass(item.Content, level + 1, own)) return true;
      } else if (
        item.CheckRunContent(checkRun, isForward ? own : null, isForward ? null : own, level + 1, at, isForward)
      )
        return true;
    }
    return false;
  };
  pass(Content, 0, from);
  return found;
}
