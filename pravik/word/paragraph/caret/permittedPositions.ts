import { ParagraphPermEnd, ParagraphPermStart } from '../../annotations/permissionMarks.ts';
import type { ParaRun } from '../../run/ParaRun.ts';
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
  const Exit = isForward ? ParagraphPermEnd : ParagraphPermStart;
  const at = new CParagraphContentPos();
  let isPermitted = false;
  let found: CParagraphContentPos | null = null;
  const checkRun = (run: ParaRun, start: number, end: number): boolean => {
    if (!isPermitted) return run.Content.slice(start, end).some((one) => !one.IsDrawing() || one.IsInline());
    found = at.Copy();
    found.Add(isForward ? 0 : run.Content.length);
    return true;
  };
  const first = from.Get(0);
  for (let index = first; index >= 0 && index < Content.length; index += isForward ? 1 : -1) {
    const item = Content[index]!;
    if (item instanceof Entrance) isPermitted = true;
    else if (item instanceof Exit) isPermitted = false;
    at.Update(index, 0);
    const edge = index === first ? from : null;
    if (item.CheckRunContent(checkRun, isForward ? edge : null, isForward ? null : edge, 1, at, isForward)) break;
  }
  return found;
}
