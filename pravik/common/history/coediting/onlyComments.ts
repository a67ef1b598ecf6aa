import {
  historyitem_Comment_Data,
  historyitem_Comment_RangeEnd,
  historyitem_Comment_RangeStart,
  historyitem_Comment_TypeInfo,
  historyitem_CommentMark_CommentId,
  historyitem_Comments_Add,
  historyitem_Comments_Remove,
} from '../../base/codes/historyItems.ts';
import { para_Drawing } from '../../base/codes/paraItems.ts';
import type { CChangesBase } from '../changes/CChangesBase.ts';
import type { CChangesContentBase } from '../changes/CChangesContentBase.ts';
import { CChangesTableIdAdd } from '../changes/CChangesTableId.ts';

const commentTypes: readonly number[] = [
  historyitem_Comments_Add,
  historyitem_Comments_Remove,
  historyitem_Comment_Data,
  historyitem_Comment_TypeInfo,
  historyitem_Comment_RangeStart,
  historyitem_Comment_RangeEnd,
  historyitem_CommentMark_CommentId,
];

interface Container {
  IsRun?(): boolean;
  IsParagraph?(): boolean;
}

/**
 * Whether changes do no more than who may only comment: they concern comments and their marks, and part the runs in which
 * these stand. That the text and its look stay the same has to be seen from the text.
 */
export function areOfComments(changes: readonly CChangesBase[]): boolean {
  const added = new Set<object>();
  let isInCut = false;
  return changes.every((change) => {
    if (change instanceof CChangesTableIdAdd) {
      if (change.Object) added.add(change.Object);
      return true;
    }
    if ('getCut' in change) {
      isInCut = (change as unknown as { getCut(): object | null }).getCut() !== null;
      return true;
    }
    if (change.IsDescriptionChange() || commentTypes.includes(change.Type)) return true;
    if (!change.IsContentChange()) return added.has(change.Class);
    const { Class: container, Items } = change as unknown as CChangesContentBase<Container, { Type?: number }>;
    if (!container.IsRun?.() && !container.IsParagraph?.()) return false;
    return isInCut || !Items.some(({ Type }) => Type === para_Drawing);
  });
}
