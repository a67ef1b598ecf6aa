import { para_RevisionMove } from '../../../common/base/codes/paraItems.ts';
import { reviewtype_Remove } from '../../../common/base/codes/textFormatting.ts';
import { type CopyOptions, leavesRemoved } from '../../run/copyOptions.ts';
import type { CParagraphContentBase } from './CParagraphContentBase.ts';

/** Whether all text of an item is there only until tracked changes are accepted: then the item goes with it. */
function isToGo(item: CParagraphContentBase): boolean {
  if (!item.isDroppedWhenEmpty()) return false;
  let isRemoved = false;
  const isLeft = item.CheckRunContent((run) => {
    if (!run.Content.length) return false;
    isRemoved = run.GetReviewType() === reviewtype_Remove;
    return !isRemoved;
  });
  return isRemoved && !isLeft;
}

/** The copies of an item for a text like the one around it. */
export function copiesOf(
  item: CParagraphContentBase,
  isSelected: boolean,
  options: CopyOptions,
): CParagraphContentBase[] {
  if (leavesRemoved(options) && (item.Type === para_RevisionMove || isToGo(item))) return [];
  return [item.Copy(isSelected, options) ?? []].flat();
}
