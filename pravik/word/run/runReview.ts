import { para_RevisionMove } from '../../common/base/codes/paraItems.ts';
import {
  c_oKweRevisionsMove,
  c_oKweRevisionsChangeType as kinds,
  reviewtype_Add,
  reviewtype_Common,
  reviewtype_Remove,
} from '../../common/base/codes/textFormatting.ts';
import { History } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { ReviewInfo } from '../../common/formatting/ReviewInfo.ts';
import type { CRunElementBase } from '../../common/formatting/text/CRunElementBase.ts';
import type { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import type { CSelectedContent } from '../transfer/CSelectedContent.ts';
import type { ParaRun } from './ParaRun.ts';
import { CChangesRunContentReviewInfo, CChangesRunPrChange, CChangesRunPrReviewInfo } from './runChanges.ts';

/** A mark of a tracked move inside a run. */
export interface RunMoveMark extends CRunElementBase {
  GetMarkId(): string;
  IsFrom(): boolean;
}

/** The tracked move that is being accepted or rejected. */
export interface ProcessedMove {
  GetMoveId(): string;
  IsFrom(): boolean;
  RegisterOtherMove(id: string): void;
}

export const runReview = methodsOf<ParaRun>()({
  GetReviewType(): number {
    return this.ReviewInfo?.getType() ?? reviewtype_Common;
  },

  GetReviewInfo(): ReviewInfo | undefined {
    return this.ReviewInfo;
  },

  HavePrChange(): boolean {
    return this.Pr.HavePrChange();
  },

  /** The mark that ends a document or a table cell cannot be added or removed. */
  isLastMark(): boolean {
    return this.IsParaEndRun() && (this.Paragraph?.isLastInDocumentOrCell() ?? false);
  },

  SetReviewType(type: number, isKeepingAdded = false): void {
    const current = this.GetReviewType();
    if ((type !== reviewtype_Common && this.isLastMark()) || type === current) return;
    const old = this.ReviewInfo;
    // The history may hold the old one, which stays as it is.
    const info = old?.Copy() ?? new ReviewInfo();
    if (current === reviewtype_Add && type === reviewtype_Remove && isKeepingAdded) info.SavePrev(reviewtype_Add);
    info.setType(type);
    info.Update();
    if (this.Paragraph?.LogicDocument?.TrackMoveId != null) info.SetMove(c_oKweRevisionsMove.MoveFrom);
    History.Add(new CChangesRunContentReviewInfo(this, old?.Copy(), info.Copy()));
    this.ReviewInfo = info;
    this.updateTrackRevisions();
  },

  SetReviewTypeWithInfo(type: number, info?: ReviewInfo, isCheckingLast = true): void {
    if (isCheckingLast && type !== reviewtype_Common && this.isLastMark()) return;
    const next = type === reviewtype_Common ? undefined : (info ?? new ReviewInfo());
    next?.setType(type);
    History.Add(new CChangesRunContentReviewInfo(this, this.ReviewInfo?.Copy(), next));
    this.ReviewInfo = next;
    this.updateTrackRevisions();
  },

  RemoveReviewMoveType(): void {
    const old = this.ReviewInfo;
    if (!old || old.GetMoveType() === c_oKweRevisionsMove.NoMove) return;
    const next = old.Copy();
    next.SetMoveType(c_oKweRevisionsMove.NoMove);
    History.Add(new CChangesRunContentReviewInfo(this, old, next.Copy()));
    this.ReviewInfo = next;
    this.updateTrackRevisions();
  },

  /**
   * Keeps the formatting as it is now, ahead of a change that is tracked. Of text that the same person has added there is
   * nothing before: it is one change, however it looks.
   */
  AddPrChange(): void {
    if (!this.HavePrChange() && !this.CanDeleteInReviewMode()) this.SetPrChange(this.Pr.Copy(), ReviewInfo.now());
  },

  RemovePrChange(): void {
    if (this.HavePrChange()) this.SetPrChange(undefined, undefined);
  },

  /** Says what the formatting was before somebody changed it. */
  SetPrChange(previous: CTextPr | undefined, info: ReviewInfo | undefined): void {
    const { Pr } = this;
    const old = { PrChange: Pr.PrChange, ReviewInfo: Pr.ReviewInfo };
    Pr.SetPrChange(previous, info);
    History.Add(new CChangesRunPrChange(this, old, { PrChange: previous, ReviewInfo: info }));
    this.updateTrackRevisions();
  },

  RejectPrChange(): void {
    const { PrChange } = this.Pr;
    if (!PrChange) return;
    if (this.IsMathRun()) this.takeBackEmphasis(PrChange);
    this.SetPr(PrChange.Copy());
    this.RemovePrChange();
  },

  AcceptPrChange(): void {
    this.RemovePrChange();
  },

  /** While changes are tracked, text that was removed is not taken along, and the rest is as if it was accepted. */
  GetSelectedContent(selected: CSelectedContent): ParaRun | null {
    if (this.IsSelectionEmpty()) return null;
    if (!selected.IsTrackRevisions()) return this.Copy(true, { CopyReviewPr: true }) as ParaRun;
    if (this.GetReviewType() === reviewtype_Remove) return null;
    const copy = this.Copy(true) as ParaRun;
    const { ReviewInfo: info } = this;
    if (this.GetReviewType() === reviewtype_Add && (info?.IsMovedTo() || info?.IsMovedFrom()))
      selected.SetMovedParts(true);
    if (selected.IsMoveTrack()) selected.AddRunForMoveTrack(copy);
    for (let position = copy.Content.length - 1; position >= 0; position--) {
      if (copy.Content[position]!.Type !== para_RevisionMove) continue;
      copy.RemoveFromContent(position, 1, true);
      selected.SetMovedParts(true);
    }
    return copy;
  },

  AcceptRevisionChanges(type?: number, isAll = false): void {
    if (isAll || this.Selection.Use) this.settleRevision(true, type);
  },

  RejectRevisionChanges(type?: number, isAll = false): void {
    if (isAll || this.Selection.Use) this.settleRevision(false, type);
  },

  /** Accepts or rejects what is tracked in the run, or one kind of it. Text may go by it: the empty run is left. */
  settleRevision(isAccepted: boolean, type?: number): void {
    const review = this.GetReviewType();
    if (type === kinds.MoveMarkRemove) this.RemoveReviewMoveType();
    const kind = review === reviewtype_Add ? kinds.TextAdd : kinds.TextRem;
    if (review !== reviewtype_Common && (type === undefined || type === kind)) {
      const isKept = isAccepted === (review === reviewtype_Add);
      const added = isKept && review === reviewtype_Remove ? this.ReviewInfo!.GetPrevAdded() : null;
      if (!isKept) this.Remove_FromContent(0, this.Content.length, true);
      // Text that was added before somebody removed it is an open addition again.
      if (added) this.SetReviewTypeWithInfo(reviewtype_Add, added.Copy());
      else this.SetReviewTypeWithInfo(reviewtype_Common);
    }
    this.settleFormatting(isAccepted, type);
  },

  settleFormatting(isAccepted: boolean, type?: number): void {
    if (type !== undefined && type !== kinds.TextPr) return;
    if (isAccepted) this.AcceptPrChange();
    else this.RejectPrChange();
  },

  /** The changes of the run's paragraph must be gathered anew. */
  updateTrackRevisions(): void {
    this.Paragraph?.updateTrackRevisions();
    // The list of headings counts and tells them without what is removed.
    this.private_UpdateDocumentOutline();
  },

  private_UpdateTrackRevisionOnChangeContent(isUpdatingInfo: boolean): void {
    if (this.GetReviewType() === reviewtype_Common) return;
    this.updateTrackRevisions();
    if (!isUpdatingInfo || !this.isTracked() || !this.ReviewInfo!.IsCurrentUser()) return;
    const old = this.ReviewInfo!.Copy();
    this.ReviewInfo!.Update();
    History.Add(new CChangesRunContentReviewInfo(this, old, this.ReviewInfo!.Copy()));
  },

  private_UpdateTrackRevisionOnChangeTextPr(isUpdatingInfo: boolean): void {
    if (!this.HavePrChange()) return;
    this.updateTrackRevisions();
    const info = this.Pr.ReviewInfo;
    if (!isUpdatingInfo || !this.isTracked() || !info) return;
    const old = info.Copy();
    info.Update();
    History.Add(new CChangesRunPrReviewInfo(this, old, info.Copy()));
  },

  isTracked(): boolean {
    const paragraph = this.Paragraph;
    return paragraph?.bFromDocument === true && paragraph.LogicDocument?.IsTrackRevisions() === true;
  },

  RemoveTrackMoveMarks(manager: { GetProcessTrackMove(): ProcessedMove }): void {
    const move = manager.GetProcessTrackMove();
    for (let position = this.Content.length - 1; position >= 0; position--) {
      const element = this.Content[position]!;
      if (element.Type !== para_RevisionMove) continue;
      const mark = element as RunMoveMark;
      if (mark.GetMarkId() !== move.GetMoveId()) move.RegisterOtherMove(mark.GetMarkId());
      else if (mark.IsFrom() === move.IsFrom()) this.RemoveFromContent(position, 1, true);
    }
  },
});
