import {
  c_oKweRevisionsChangeType as kinds,
  reviewtype_Add,
  reviewtype_Common,
  reviewtype_Remove,
} from '../../../common/base/codes/textFormatting.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import { ReviewInfo } from '../../properties/ReviewInfo.ts';
import type { CMathContent } from '../content/CMathContent.ts';
import type { CMathBase } from './CMathBase.ts';
import { CChangesMathBaseReviewInfo } from './elementChanges.ts';

/** Tracked changes of an element as a whole, and of what its arguments hold. */
export const mathBaseReview = methodsOf<CMathBase>()({
  SetReviewType(type: number, isToContent = true): void {
    if (isToContent) for (const argument of this.Content) argument.SetReviewType(type);
    if (type === this.GetReviewType()) return;
    let info: ReviewInfo | undefined;
    if (type !== reviewtype_Common) {
      info = new ReviewInfo();
      info.setType(type);
      info.Update();
    }
    this.apply(new CChangesMathBaseReviewInfo(this, this.ReviewInfo?.Copy(), info));
  },

  SetReviewTypeWithInfo(type: number, info?: ReviewInfo): void {
    for (const argument of this.Content) argument.SetReviewTypeWithInfo(type, info);
    const next = type === reviewtype_Common ? undefined : (info?.Copy() ?? new ReviewInfo());
    next?.setType(type);
    this.apply(new CChangesMathBaseReviewInfo(this, this.ReviewInfo?.Copy(), next));
  },

  AcceptRevisionChanges(kind?: number, isAll = false): void {
    if (!this.settleOwnRevision(kind, true)) return;
    for (const argument of this.Content) argument.AcceptRevisionChanges(kind, isAll);
  },

  RejectRevisionChanges(kind?: number, isAll = false): void {
    if (!this.settleOwnRevision(kind, false)) return;
    for (const argument of this.Content) argument.RejectRevisionChanges(kind, isAll);
  },

  /** Keeps the element without its mark, or removes it; false when it is gone. */
  settleOwnRevision(kind: number | undefined, isAccepted: boolean): boolean {
    const type = this.GetReviewType();
    const own = type === reviewtype_Add ? kinds.TextAdd : kinds.TextRem;
    if (type === reviewtype_Common || (kind !== undefined && kind !== own)) return true;
    const isKept = isAccepted ? type === reviewtype_Add : type === reviewtype_Remove;
    const index = this.GetPosInParent();
    if (isKept || index < 0) {
      this.SetReviewType(reviewtype_Common, false);
      return true;
    }
    (this.Parent as unknown as CMathContent).Remove_FromContent(index, 1);
    return false;
  },
});
