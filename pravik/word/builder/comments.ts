/*
 * Builds comment data, puts comments on whatever a function selects, and gives scripts a wrapper
 * to read and answer them. New data passes from `private_CreateCommentData` through `commentOn`
 * into the document, and replies are built by the same function. Edits to replies go through
 * `change`, which works on a copy and hands it to the logic document.
 */
import { editor } from '../../common/base/globals.ts';
import { getUserInitials } from '../../common/base/userInitials.ts';
import { argument, called, flag, ifGiven, text, whole } from '../../common/builder/arguments.ts';
import { addWrapperMethods, methodFor, Wrapper } from '../../common/builder/wrapper.ts';
import type { CComment } from '../annotations/CComment.ts';
import { CCommentData } from '../annotations/CCommentData.ts';
import type { CDocument } from '../document/CDocument.ts';
import { private_GetLogicDocument } from './frame.ts';
import { borrowSelection } from './personsSelection.ts';

const minute = 60_000;

/** What a script says in a comment, as the person it names or as who is here. */
export function private_CreateCommentData(message: string, author: string, userId: string): CCommentData {
  const data = new CCommentData();
  const now = Date.now();
  data.m_sText = message;
  // An empty author falls back to the current user's name, or to an empty string without an
  // editor. The initials are taken from this result, so the name must be set first.
  data.m_sUserName = author || (editor?.DocInfo?.get_UserName() ?? '');
  data.m_sInitials = getUserInitials(data.m_sUserName);
  data.m_sUserId = userId || ((editor as unknown as { documentUserId?: string } | null)?.documentUserId ?? '');
  data.m_sProviderId = 'Fenmoor';
  // Shifts the time to local clock time: at UTC+2 the offset is -120, so 7,200,000 ms are added.
  // `m_sQVTime` keeps the unshifted value of the same moment.
  data.m_sTime = String(now - new Date(now).getTimezoneOffset() * minute);
  data.m_sQVTime = String(now);
  data.takeDurableId();
  return data;
}

export class ApiComment extends Wrapper {
  constructor(readonly Comment: CComment) {
    super();
  }
}

/** What a comment says: something that is more than blanks. */
const message = argument('string', (value) => (typeof value === 'string' && value.trim() ? value : undefined));
/**
 * The order counts, because `commentOn` and `AddReply` take these values by position.
 */
export const commentArguments = [
  called('said', message),
  called('author', text('')),
  called('userId', text('')),
] as const;

/** Comments a place of the document that a function selects; null where there is none. */
export function commentOn(
  select: (document: CDocument) => boolean,
  ...[said, author, userId]: [string, string, string]
): ApiComment | null {
  const document = private_GetLogicDocument();
  // Must come before `select`, which changes the selection that the comment is then added to.
  borrowSelection(document);
  if (!select(document) || !document.CanAddComment()) return null;
  return new ApiComment(document.AddComment(private_CreateCommentData(said, author, userId)));
}

/** Changes a copy of what a comment says, and sets that. */
function change({ Comment: comment }: ApiComment, edit: (data: CCommentData) => void): void {
  // Editing a copy leaves the comment's present data untouched until `EditComment` gets the
  // finished result.
  const data = comment.GetData().Copy();
  edit(data);
  private_GetLogicDocument().EditComment(comment.Id, data);
}

const comment = methodFor<ApiComment>();
addWrapperMethods('ApiComment', ApiComment, 'comment', {
  GetId: comment([], ({ Comment }) => Comment.GetData().m_nDurableId?.toString() ?? ''),
  GetText: comment([], ({ Comment }) => Comment.GetData().GetText()),
  GetAuthorName: comment([], ({ Comment }) => Comment.GetUserName()),
  GetQuoteText: comment([], ({ Comment }) => Comment.GetQuoteText()),
  IsSolved: comment([], ({ Comment }) => Comment.IsSolved()),
  GetRepliesCount: comment([], ({ Comment }) => Comment.GetData().m_aReplies.length),
  AddReply: comment([...commentArguments, whole(undefined, undefined, -1)], (own, said, author, userId, position) => {
    change(own, ({ m_aReplies: replies }) => {
      // With three replies, -1 or 7 appends at index 3, while 1 inserts before the second reply.
      const at = position < 0 || position > replies.length ? replies.length : position;
      replies.splice(at, 0, private_CreateCommentData(said, author, userId));
    });
    return own;
  }),
  RemoveReplies: comment(
    [ifGiven(whole(undefined, undefined, 0)), ifGiven(whole(undefined, undefined, 1)), ifGiven(flag(false))],
    (own, start, count, isAll) => {
      change(own, ({ m_aReplies: replies }) => {
        // A start out of range counts as 0, and a negative count as 1. With four replies, start 1
        // and count 2 remove the second and third; `isAll` removes from the start to the end.
        const from = start < 0 || start > replies.length ? 0 : start;
        replies.splice(from, isAll ? replies.length : count < 0 ? 1 : count);
      });
      return own;
    },
  ),
});
