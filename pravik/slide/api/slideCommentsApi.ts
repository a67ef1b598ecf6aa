/*
 * Carries comments between the interface, which names them by id and knows them as records, and
 * the presentation, which keeps them on its slides. On the way in, a record becomes comment data
 * and is handed to the presentation. On the way out, tellComments turns the placed comments into
 * records and lets toldComments work out the events. The calls for many comments at once share the
 * filter chosenComments, and the comment that is looked at is kept as currentId in the
 * presentation's commentMarks.
 */
import { kwe_CAnchorPosition, type kwe_CCommentData } from '../../common/api/kwe_CCommentData.ts';
import { ToldComments } from '../../common/api/ToldComments.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { dataOf, recordOfData } from '../../word/api/review/commentsApi.ts';
import { iconSize, type PlacedComment } from '../comments/presentationComments.ts';
import type { SlideComment } from '../comments/slideComments.ts';
import type { kwe_slides_api } from './kwe_slides_api.ts';

/**
 * In milliseconds, to turn the difference of two times into a bias in minutes.
 */
const minute = 60_000;

/** What the interface was told of the comments, and of which lists of them. */
export class ToldSlideComments extends ToldComments {
  /**
   * The arrays of the slides as they were last told, in the order of the slides; null before the
   * first time. They are compared by identity, so a change is noticed only where a slide gets a
   * new array.
   */
  lists: readonly (readonly SlideComment[])[] | null = null;
}

function recordOf({ comment, page }: PlacedComment): kwe_CCommentData {
  const record = recordOfData(comment.Data);
  record.kwe_putId(comment.Id);
  record.kwe_putGuid(comment.Data.m_sGuid);
  // Pages count from 0 and the quote from 1: a comment on page 0 gets "#1".
  record.kwe_putQuoteText(`#${page + 1}`);
  return record;
}

/** Comments on slides, as the interface of all editors knows comments. */
export const slideCommentsApi = methodsOf<kwe_slides_api>()({
  /** Every comment has its place on a slide. */
  kwe_hasDocumentComments(): boolean {
    return false;
  },

  kwe_addComment(record: kwe_CCommentData): void {
    const data = dataOf(record);
    // An empty time becomes 0 and one that is no number becomes NaN. Either leaves the bias as
    // dataOf made it.
    const [time, universal] = [Number(data.m_sTime), Number(data.m_sQVTime)];
    // With a time of 10,800,000 and a universal time of 7,200,000 this gives −3,600,000 / 60,000 =
    // −60 minutes.
    if (time && universal) data.m_nTimeZoneBias = Math.round((universal - time) / minute);
    this.presentation?.addSlideComment(data);
    record.kwe_putGuid(data.m_sGuid);
  },
  kwe_changeComment(id: string, record: kwe_CCommentData): void {
    const { presentation } = this;
    const comment = presentation?.findComment(id)?.comment;
    // The former data goes into dataOf beside the record, and the comment keeps its id. An id that
    // is not found changes nothing.
    if (comment) presentation?.changeComment(id, comment.withData(dataOf(record, comment.Data)));
  },
  kwe_removeComment(id: string): void {
    this.presentation?.removeComments(new Set([id]));
  },
  /** All comments, or of them those that this person began, or the one that is looked at. */
  chosenComments(isMine: boolean, isCurrent: boolean): SlideComment[] {
    const { presentation, DocInfo } = this;
    // Another person may have the same name: the account tells, where it is known.
    const isOwn = ({ m_sUserId: id, m_sUserName: name }: SlideComment['Data']): boolean =>
      id ? id === DocInfo?.get_UserId?.() : name === DocInfo?.get_UserName();
    const comments = presentation?.placedComments().map(({ comment }) => comment) ?? [];
    // Each flag narrows the list only when it is set: with neither, all comments pass; with both,
    // the current one passes only if this person began it. While no comment is current, isCurrent
    // lets none through.
    return comments.filter(
      ({ Id, Data }) => (!isCurrent || Id === presentation?.commentMarks.currentId) && (!isMine || isOwn(Data)),
    );
  },
  kwe_hasComments(isMine: boolean, isCurrent: boolean): boolean {
    return this.chosenComments(isMine, isCurrent).length > 0;
  },
  kwe_RemoveAllComments(isMine: boolean, isCurrent: boolean): void {
    this.presentation?.removeComments(new Set(this.chosenComments(isMine, isCurrent).map(({ Id }) => Id)));
  },
  kwe_ResolveAllComments(isMine: boolean, isCurrent: boolean): void {
    const open = this.chosenComments(isMine, isCurrent).filter(({ Data }) => !Data.IsSolved());
    const settled = open.map((comment): [string, SlideComment] => {
      // The mark is set on a copy, so that the comment in place stays as it is until
      // changeComments gets all the new ones in one map.
      const data = comment.Data.Copy();
      data.m_bSolved = true;
      return [comment.Id, comment.withData(data)];
    });
    this.presentation?.changeComments(new Map(settled));
  },

  /** Goes to the slide of a comment. */
  kwe_selectComment(id: string): void {
    const { presentation } = this;
    const placed = presentation?.findComment(id);
    // An id that is not found leaves both the shown slide and the current comment as they are.
    if (!presentation || !placed) return;
    if (placed.page !== presentation.CurPage) presentation.showSlide(placed.page);
    presentation.commentMarks.currentId = id;
  },
  kwe_showComment(id: string, _isNew = false): void {
    this.presentation?.showComment(id);
  },
  kwe_releaseComments(): void {
    if (this.presentation) this.presentation.commentMarks.currentId = null;
  },
  kwe_markComments(isShown: boolean, isWithSolved: boolean): void {
    const { presentation } = this;
    if (!presentation) return;
    Object.assign(presentation.commentMarks, { isShown, isWithSolved });
    presentation.Redraw(-1, -1);
  },
  /** Where a new comment will stand. */
  kwe_getAnchorPosition(): kwe_CAnchorPosition | null {
    const { presentation, WordControl: view } = this;
    // The new comment is not on the slide yet, so its future place is handed over in the shape of
    // a placed comment on the current page.
    const place = presentation?.placeBesideComment({
      comment: presentation.placeOfNewComment(),
      page: presentation.CurPage,
    });
    if (!place) return null;
    const { X, Y } = view.toView(place.X, place.Y);
    return new kwe_CAnchorPosition(X, Y, 0);
  },

  leftOfAnchor(x: number): number {
    return x - iconSize;
  },

  /** The interface hears of comments that came, went or changed, whatever brought that about. */
  tellComments(): void {
    const { presentation, toldComments: told } = this;
    const lists = presentation?.Slides.map(({ comments }) => comments) ?? [];
    // On the first call told.lists is null and its length undefined, which equals no number: the
    // comments are told even if there are no slides. Two slides that change places also count as a
    // change, which matters because the records name the slide.
    const isSame = told.lists?.length === lists.length && lists.every((list, index) => list === told.lists![index]);
    if (isSame) return;
    // Set ahead of the telling, so that a call made while the events go out finds the same lists
    // and returns.
    told.lists = lists;
    told.tell(presentation?.placedComments().map(recordOf) ?? [], (event, ...data) => this.sendEvent(event, ...data));
  },
});
