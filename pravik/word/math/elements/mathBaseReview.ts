import {
  c_oKweRevisionsChangeType as kinds,
  reviewtype_Add,
  reviewtype_Common,
  reviewtype_Remove,
} from '../../../common/base/codes/textFormatting.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import { ReviewInfo } from '../../../common/formatting/ReviewInfo.ts';
import type { CMathContent } from '../content/CMathContent.ts';
import type { CMathBase } from './CMathBase.ts';
import { CChangesMathBaseReviewInfo } from './elementChanges.ts';

/** Tracked changes of an element as a whole, and of what its arguments hold. */
export const mathBaseReview = methodsOf<CMathBase>()({
  SetReviewType(type: number, isToContent = true): void {
    if (isToContent) for (const argument of this.Content) argument.SetReviewType(type);
    if (type === this.GetReviewType()) return;
    const old = this.ReviewInfo?.Copy();
    let info: ReviewInfo | undefined;
    if (type !== reviewtype_Common) {
      info = old?.Copy() ?? new ReviewInfo();
      // Who takes the removal back finds an open addition again.
      if (type === reviewtype_Remove && old) info.SavePrev(reviewtype_Add);
      info.setType(type);
      info.Update();
    }
    this.apply(new CChangesMathBaseReviewInfo(this, old, info));
  },

  /** What the user has added just now may go without a trace. */
  markRemoved(): boolean {
    if (this.GetReviewType() === reviewtype_Add && this.ReviewInfo?.IsCurrentUser()) return false;
    for (const argument of this.Content)
      for (const item of argument.Content) if (!item.IsRun()) (item as CMathBase).markRemoved();
    this.SetReviewType(reviewtype_Remove, false);
    return true;
  },

  SetReviewTypeWithInfo(type: number, info?: ReviewInfo): void {
    for (const argument of this.Content) argument.SetReviewTypeWithInfo(type, info);
    const next = type === reviewtype_Common ? undefined : (info?.Copy() ?? new ReviewInfo());
    next?.setType(type);
    this.apply(new CChangesMathBaseReviewInfo(this, this.ReviewInfo?.Copy(), next));
  },

  AcceptRevisionChanges(kind?: number, isAll = false): void {
    for (const argument of this.Content) argument.AcceptRevisionChanges(kind, isAll);
    this.settleOwnRevision(kind, true);
  },

  RejectRevisionChanges(kind?: number, isAll = false): void {
    for (const argument of this.Content) argument.RejectRevisionChanges(kind, isAll);
    this.settleOwnRevision(kind, false);
  },

  /**
   * Keeps the element without its mark, or removes it; false when it is gone. It may have been built around text that was
   * there, and somebody may have typed in it since: what its arguments hold takes its place.
   */
  settleOwnRevision(kind: number | undefined, isAccepted: boolean): boolean {
    const type = this.GetReviewType();
    const own = type === reviewtype_Add ? kinds.TextAdd : kinds.TextRem;
    if (type === reviewtype_Common || (kind !== undefined && kind !== own)) return true;
    const isKept = isAccepted ? type === reviewtype_Add : type === reviewtype_Remove;
    const index = this.GetPosInParent();
    if (isKept || index < 0) {
      const added = isAccepted ? null : this.ReviewInfo!.GetPrevAdded();
      this.apply(new CChangesMathBaseReviewInfo(this, this.ReviewInfo!.Copy(), added?.Copy()));
      return true;
    }
    const items = this.Content.flatMap((argument) => (argument.IsPlaceholder() ? [] : argument.takeItems()));
    const parent = this.Parent as unknown as CMathContent;
    parent.Remove_FromContent(index, 1);
    parent.ConcatToContent(index, items);
    return false;
  },
});
