import {
  historyitem_Comment_Data,
  historyitem_Comments_Add,
  historyitem_Comments_Remove,
} from '../../base/codes/historyItems.ts';
import type { CChangesBase } from '../changes/CChangesBase.ts';
import type { CChangesContentBase } from '../changes/CChangesContentBase.ts';

// A comment of a text, which one person answers while another removes it.

/** The comments that say something else after these changes. */
export const commentsChanged = (changes: readonly CChangesBase[]): ReadonlySet<string> =>
  new Set(
    changes.flatMap((change) =>
      change.Type === historyitem_Comment_Data ? (change.Class as { Get_Id(): string }).Get_Id() : [],
    ),
  );

const commentOf = (change: CChangesBase): string => (change as unknown as { CommentId: string }).CommentId;

export const haveAdded = (changes: readonly CChangesBase[], comments: ReadonlySet<string>): boolean =>
  changes.some((change) => change.Type === historyitem_Comments_Add && comments.has(commentOf(change)));

/** What has taken away some of the comments, with their marks in the text. */
export const removalOf = (changes: readonly CChangesBase[], comments: ReadonlySet<string>): CChangesBase[] =>
  changes.filter((change) => {
    if (change.Type === historyitem_Comments_Remove) return comments.has(commentOf(change));
    const { Items = [] } = change as unknown as Partial<CChangesContentBase<object, { CommentId?: string }>>;
    return !change.IsAdd() && Items.some(({ CommentId = '' }) => comments.has(CommentId));
  });
