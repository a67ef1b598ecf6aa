import { g_oIdCounter } from '../../common/base/globals.ts';
import type { Keeping, KeptItems } from '../../common/base/records/keptItems.ts';
import type { FieldKind } from '../../common/base/records/record.ts';
import { CCommentData } from '../../word/annotations/CCommentData.ts';
import { isGoneOn, mergeCommentData } from '../../word/annotations/mergeCommentData.ts';

// Files have the comments of a slide one by one, answers among them, and their authors in a list of the presentation.

export class CommentAuthor implements Keeping {
  Id = 0;
  Name = '';
  Initials = '';
  /** The last number that a comment of theirs got. */
  LastId = 0;
  ColorId = 0;
  /** The file that was opened has nobody of that name. */
  isNew = false;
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
  /** What it answers. Authors may count from 0, but their comments do not. */
  WriteParentAuthorId = 0;
  WriteParentCommentId = 0;
  AdditionalData = '';
  /** Minutes from the author's time to universal time. */
  timeZoneBias: number | null = null;
  kept: KeptItems | undefined;
}

export const isAnswer = ({ WriteParentAuthorId, WriteParentCommentId }: StoredComment): boolean =>
  WriteParentAuthorId !== 0 || WriteParentCommentId !== 0;

const minute = 60_000;
/** Files of this kind have no place for it, but for a text of their program. */
const settled = 'done';

/**
 * A comment on a slide with its answers, and the mark that shows its place. It never changes: a slide gets another one
 * with the same id.
 */
export class SlideComment {
  constructor(
    readonly Data: CCommentData,
    readonly x: number,
    readonly y: number,
    readonly Id: string = g_oIdCounter.Get_NewId(),
    /** What each of its texts was in the file, by their guids. */
    readonly stored = new Map<string, StoredComment>(),
  ) {}

  withData(data: CCommentData): SlideComment {
    return new SlideComment(data, this.x, this.y, this.Id, this.stored);
  }
  movedTo(x: number, y: number): SlideComment {
    return new SlideComment(this.Data, x, y, this.Id, this.stored);
  }
  /** For another slide. Files know its texts by names of their own, which they get when they are written. */
  createDuplicate(): SlideComment {
    const data = this.Data.Copy();
    for (const one of [data, ...data.m_aReplies]) one.m_sGuid = '';
    return new SlideComment(data, this.x, this.y);
  }
}

/**
 * Puts comments in the place of others. People comment on the same slide at the same time: what somebody else has added or
 * answered since stays.
 */
export function exchangeComments(
  all: readonly SlideComment[],
  old: readonly SlideComment[],
  now: readonly SlideComment[],
): SlideComment[] {
  const find = (list: readonly SlideComment[], id: string): SlideComment | undefined =>
    list.find(({ Id }) => Id === id);
  const left = all.flatMap((comment) => {
    const before = find(old, comment.Id);
    const after = find(now, comment.Id);
    if (!before) return [comment];
    if (!after) return isGoneOn(comment.Data, before.Data) ? [comment] : [];
    const isMoved = after.x !== before.x || after.y !== before.y;
    const { x, y } = isMoved ? after : comment;
    return [comment.withData(mergeCommentData(comment.Data, before.Data, after.Data)).movedTo(x, y)];
  });
  return [...left, ...now.filter(({ Id }) => !find(all, Id))];
}

const guidOf = (author: number, comment: number): string => `${author} ${comment}`;
const nameOf = (authors: readonly CommentAuthor[], id: number): string =>
  authors.find(({ Id }) => Id === id)?.Name ?? '';

function takeStored(stored: StoredComment, authors: readonly CommentAuthor[]): CCommentData {
  const { Data } = stored;
  const author = authors.find(({ Id }) => Id === stored.WriteAuthorId);
  const time = Date.parse(`${stored.WriteTime}Z`);
  Data.m_sGuid = guidOf(stored.WriteAuthorId, stored.WriteCommentId);
  Data.m_sUserName = author?.Name ?? '';
  Data.m_sInitials = author?.Initials ?? '';
  Data.m_bSolved = stored.AdditionalData === settled;
  Data.m_nTimeZoneBias = stored.timeZoneBias ?? undefined;
  if (Number.isNaN(time)) return Data;
  Data.m_sTime = String(time);
  Data.m_sQVTime = String(time + (stored.timeZoneBias ?? 0) * minute);
  return Data;
}

/** Puts answers to what they answer. */
export function loadComments(all: readonly StoredComment[], authors: readonly CommentAuthor[]): SlideComment[] {
  const comments: SlideComment[] = [];
  const known = new Map<string, SlideComment>();
  for (const stored of all) {
    const data = takeStored(stored, authors);
    const answered = isAnswer(stored)
      ? known.get(guidOf(stored.WriteParentAuthorId, stored.WriteParentCommentId))
      : undefined;
    const comment = answered ?? new SlideComment(data, stored.x, stored.y);
    if (answered) answered.Data.Add_Reply(data);
    else comments.push(comment);
    comment.stored.set(data.m_sGuid, stored);
    known.set(data.m_sGuid, comment);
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
  author.isNew = true;
  authors.push(author);
  return author;
}

/** Gives a new text its name for good: files know it by its author and that author's count. */
export function nameComment(data: CCommentData, authors: CommentAuthor[]): void {
  const author = authorOf(data, authors);
  data.m_sGuid = guidOf(author.Id, ++author.LastId);
}

/** The authors for a file with some comments: who is new and says nothing any more leaves no name. */
export function authorsOf(comments: readonly StoredComment[], authors: readonly CommentAuthor[]): CommentAuthor[] {
  const speaking = new Set(comments.map(({ WriteAuthorId }) => WriteAuthorId));
  return authors.filter(({ Id, isNew }) => !isNew || speaking.has(Id));
}

/** The same comments as files have them. New authors come into the list. */
export function storeComments(comments: readonly SlideComment[], authors: CommentAuthor[]): StoredComment[] {
  // One person may comment in two places at once, and has counted from the same number there.
  const taken = new Set<string>();
  for (const { Data } of comments)
    for (const { m_sGuid } of [Data, ...Data.m_aReplies]) {
      const [id, count = 0] = m_sGuid.split(' ').map(Number);
      const author = authors.find(({ Id }) => Id === id);
      if (author) author.LastId = Math.max(author.LastId, count);
    }
  return comments.flatMap(({ Data, x, y, stored }) => {
    const renamed = new Map<string, StoredComment>();
    const store = (data: CCommentData, parent: StoredComment | null): StoredComment => {
      const nameBefore = data.m_sGuid;
      const before = stored.get(nameBefore);
      // Who changes a text becomes its author.
      const isNamed = nameBefore && nameOf(authors, Number.parseInt(nameBefore, 10)) === data.m_sUserName;
      if (!isNamed || taken.has(nameBefore)) nameComment(data, authors);
      taken.add(data.m_sGuid);
      const [author = 0, comment = 0] = data.m_sGuid.split(' ').map(Number);
      const result = Object.assign(new StoredComment(), before, { Data: data });
      result.WriteAuthorId = author;
      result.WriteCommentId = comment;
      if (!before || String(Date.parse(`${before.WriteTime}Z`)) !== data.m_sTime)
        result.WriteTime = data.m_sTime
          ? new Date(Number(data.m_sTime) || 0).toISOString().slice(0, -1)
          : result.WriteTime;
      result.timeZoneBias = data.m_nTimeZoneBias ?? null;
      if (data.m_bSolved) result.AdditionalData = settled;
      else if (result.AdditionalData === settled) result.AdditionalData = '';
      if (parent) {
        const answered = before && renamed.get(guidOf(before.WriteParentAuthorId, before.WriteParentCommentId));
        const { WriteAuthorId, WriteCommentId } = answered ?? parent;
        Object.assign(result, { WriteParentAuthorId: WriteAuthorId, WriteParentCommentId: WriteCommentId });
      }
      if (!parent || !before) Object.assign(result, { x: parent?.x ?? x, y: parent?.y ?? y });
      renamed.set(nameBefore, result);
      stored.set(data.m_sGuid, result);
      return result;
    };
    const first = store(Data, null);
    return [first, ...Data.m_aReplies.map((reply) => store(reply, first))];
  });
}

const place = (value: number): number => (Number.isFinite(value) ? value : 0);

/** How a list of comments travels. What files had beside them stays here. */
export const slideCommentList: Pick<FieldKind<readonly SlideComment[]>, 'read' | 'write'> = {
  write(writer, comments) {
    writer.WriteLong(comments.length);
    for (const { Id, x, y, Data } of comments) {
      writer.WriteString2(Id);
      writer.WriteDouble(x);
      writer.WriteDouble(y);
      Data.Write_ToBinary(writer);
    }
  },
  read(reader) {
    const comments: SlideComment[] = [];
    for (let count = reader.GetLong(); count > 0 && reader.cur < reader.size; count--) {
      const [id, x, y] = [reader.GetString2(), place(reader.GetDouble()), place(reader.GetDouble())];
      const data = new CCommentData();
      data.Read_FromBinary(reader);
      comments.push(new SlideComment(data, x, y, id));
    }
    return comments;
  },
};
