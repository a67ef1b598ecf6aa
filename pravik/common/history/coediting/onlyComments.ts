import {
  historyitem_Comment_Data,
  historyitem_Comment_RangeEnd,
  historyitem_Comment_RangeStart,
  historyitem_Comment_TypeInfo,
  historyitem_CommentMark_CommentId,
  historyitem_Comments_Add,
  historyitem_Comments_Remove,
  historyitem_Slide_Comments,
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
  historyitem_Slide_Comments,
];

interface Container {
  IsRun?(): boolean;
  IsParagraph?(): boolean;
}
interface Item {
  readonly Type?: number;
}

/**
 * Whether changes do no more than who may only comment: they concern comments and, in a text, their marks, and part the runs
 * in which these stand. That the text and its look stay the same has to be seen from the text.
 */
export function areOfComments(changes: readonly CChangesBase[], isText = true): boolean {
  // What is new may be anything, as long as it is put nowhere.
  const added = new Set<object>();
  let isInCut = false;
  return changes.every((change) => {
    if (change instanceof CChangesTableIdAdd) {
      if (change.Object) added.add(change.Object);
      return true;
    }
    if (change.IsDescriptionChange() || commentTypes.includes(change.Type)) return true;
    if ('getCut' in change) {
      isInCut = (change as unknown as { getCut(): object | null }).getCut() !== null;
      return isText;
    }
    const { Class: container, Items = [] } = change as unknown as Partial<CChangesContentBase<Container, Item>>;
    const isOfRun = container?.IsRun?.() === true;
    const isDrawing = ({ Type }: Item): boolean => Type === para_Drawing;
    const isNew = Items.every((item) => added.has(item) || (isOfRun && !isDrawing(item)));
    if (added.has(change.Class) && isNew) return true;
    if (!isText) return false;
    // Letters only go from one run into another, and take their look along.
    if (isOfRun || !change.IsContentChange()) return isInCut;
    return container?.IsParagraph?.() === true && !Items.some(isDrawing);
  });
}
