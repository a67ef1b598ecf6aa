import type { Keeping, KeptItems } from '../../common/base/records/keptItems.ts';
import { CCommentData } from '../../word/annotations/CCommentData.ts';

// Files have the comments of a slide one by one, answers among them, and their authors in a list of the presentation.

export class CommentAuthor implements Keeping {
  Id = 0;
  Name = '';
  Initials = '';
  /** The last number that a comment of theirs got. */
  LastId = 0;
  ColorId = 0;
  kept: KeptItems | undefined;
}

/** A comment as files have it. Its place is in millimetres. */
export class StoredComment implements Keeping {
  WriteAuthorId = 0;
  /** The author's own time, as a date of the standard. */
  WriteTime = '';
  WriteCommentId = 0;
  x = 0;
  y = 0;
  Data = new CCommentData();
  /** What it answers; 0 is no author. */
  WriteParentAuthorId = 0;
  WriteParentCommentId = 0;
  AdditionalData = '';
  /** Minutes from the author's time to universal time. */
  timeZoneBias: number | null = null;
  kept: KeptItems | undefined;
}

const minute = 60_000;

/** A comment on a slide with its answers, and the mark that shows its place. */
export class SlideComment {
  x = 0;
  y = 0;
  /** What each of its texts was in the file. */
  readonly stored = new Map<CCommentData, StoredComment>();

  constructor(readonly Data: CCommentData) {}

  setPosition(x: number, y: number): void {
    this.x = x;
    this.y = y;
  }
}

function takeStored(stored: StoredComment, authors: readonly CommentAuthor[]): CCommentData {
  const { Data } = stored;
  const author = authors.find(({ Id }) => Id === stored.WriteAuthorId);
  const time = Date.parse(`${stored.WriteTime}Z`);
  Data.m_sUserName = author?.Name ?? '';
  Data.m_sInitials = author?.Initials ?? '';
  Data.m_nTimeZoneBias = stored.timeZoneBias ?? undefined;
  if (Number.isNaN(time)) return Data;
  Data.m_sTime = String(time);
  Data.m_sQVTime = String(time + (stored.timeZoneBias ?? 0) * minute);
  return Data;
}

/** Puts answers to what they answer. */
export function loadComments(all: readonly StoredComment[], authors: readonly CommentAuthor[]): SlideComment[] {
  const comments: SlideComment[] = [];
  const keyOf = (author: number, comment: number): string => `${author} ${comment}`;
  const known = new Map<string, SlideComment>();
  for (const stored of all) {
    const data = takeStored(stored, authors);
    const answered = known.get(keyOf(stored.WriteParentAuthorId, stored.WriteParentCommentId));
    const isAnswer = answered !== undefined && stored.WriteParentAuthorId !== 0;
    const comment = isAnswer ? answered : new SlideComment(data);
    if (isAnswer) comment.Data.Add_Reply(data);
    else {
      comments.push(comment);
      comment.setPosition(stored.x, stored.y);
    }
    comment.stored.set(data, stored);
    known.set(keyOf(stored.WriteAuthorId, stored.WriteCommentId), comment);
  }
  return comments;
}

function authorOf({ m_sUserName, m_sInitials }: CCommentData, authors: CommentAuthor[]): CommentAuthor {
  const known = authors.find(({ Name }) => Name === m_sUserName);
  if (known) return known;
  const author = new CommentAuthor();
  author.Id = Math.max(0, ...authors.map(({ Id }) => Id)) + 1;
  author.Name = m_sUserName;
  author.Initials = m_sInitials || m_sUserName.replace(/(\p{L})\p{L}*\s*/gu, '$1');
  author.ColorId = authors.length;
  authors.push(author);
  return author;
}

/** The same comments as files have them. New authors come into the list. */
export function storeComments(comments: readonly SlideComment[], authors: CommentAuthor[]): StoredComment[] {
  return comments.flatMap(({ Data, x, y, stored }) => {
    const store = (data: CCommentData, parent: StoredComment | null): StoredComment => {
      const before = stored.get(data);
      const result = before ?? new StoredComment();
      if (!before) {
        const author = authorOf(data, authors);
        result.Data = data;
        result.WriteAuthorId = author.Id;
        result.WriteCommentId = ++author.LastId;
        result.WriteTime = new Date(Number(data.m_sTime) || 0).toISOString().slice(0, -1);
        result.timeZoneBias = data.m_nTimeZoneBias ?? null;
        result.WriteParentAuthorId = parent?.WriteAuthorId ?? 0;
        result.WriteParentCommentId = parent?.WriteCommentId ?? 0;
        stored.set(data, result);
      }
      if (!parent) Object.assign(result, { x, y });
      else if (!before) Object.assign(result, { x: parent.x, y: parent.y });
      return result;
    };
    const first = store(Data, null);
    return [first, ...Data.m_aReplies.map((reply) => store(reply, first))];
  });
}
