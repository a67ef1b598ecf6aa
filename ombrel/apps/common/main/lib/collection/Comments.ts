import { Collection } from '../core/Collection.ts';
import { Common } from '../core/namespaces.ts';
import { Comment, type CommentAttributes } from '../model/Comment.ts';

declare module '../core/namespaces.ts' {
  interface CommonCollections {
    Comments: typeof Comments;
  }
}

const none: ReadonlySet<Comment> = new Set();

export class Comments extends Collection<CommentAttributes, Comment> {
  /** The groups of comments that are shown, where there are groups. */
  groups: readonly string[] | null = null;
  /** The order of the list; null for that in which comments came. */
  order: ((first: Comment, second: Comment) => number) | null = null;

  constructor(items: readonly (Comment | Partial<CommentAttributes>)[] = []) {
    super(items, { model: Comment });
  }

  /** Nothing is being changed or answered any more, but for what somebody has begun to write. */
  clearEditing(begunInPanel: ReadonlySet<Comment> = none, begunInPopover: ReadonlySet<Comment> = none): void {
    for (const comment of this.models) {
      const closed = {
        ...(!begunInPanel.has(comment) && { editText: false, showReply: false }),
        ...(!begunInPopover.has(comment) && { editTextInPopover: false, showReplyInPopover: false }),
      };
      comment.set({ ...closed, hideAddReply: false });
      const replys = comment.get('replys');
      if (!replys.some((reply) => Object.keys(closed).some((name) => reply.get(name as 'editText')))) continue;
      for (const reply of replys) reply.set(closed);
      comment.set('replys', [...replys]);
    }
  }

  /** How much somebody has said. */
  getCommentsReplysCount(userid: string | number): number {
    const said = this.models.flatMap((comment) => [comment, ...comment.get('replys')]);
    return said.filter((one) => String(one.attributes.userid) === String(userid)).length;
  }
}

Common.Collections.Comments = Comments;
