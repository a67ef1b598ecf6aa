import { methodsOf } from '../../../common/base/methods.ts';
import type { CDocument } from '../../document/CDocument.ts';
import type { CRevisionsChange } from '../../review/CRevisionsChange.ts';
import type { kwe_docs_api } from '../kwe_docs_api.ts';

/** Tracked changes, for the interface. */
export const reviewApi = methodsOf<kwe_docs_api>()({
  kwe_GetLocalTrackRevisions(): boolean | null {
    return this.logicDocument?.GetLocalTrackRevisions() ?? null;
  },
  /** Tracks this person's changes or not; null leaves that to the document. */
  kwe_SetLocalTrackRevisions(isTracked: boolean | null): void {
    const { logicDocument: document } = this;
    if (!document?.IsDocumentEditor()) return;
    document.SetLocalTrackRevisions(isTracked === false && document.isTrackingKept() ? null : isTracked);
    this.tellTrackRevisions();
  },
  /**
   * "kwe_onOnTrackRevisionsChange" (the person's choice or null, the document's setting, and the id of the person who has
   * just changed the latter).
   */
  tellTrackRevisions(user = ''): void {
    const { logicDocument: document } = this;
    if (!document?.IsDocumentEditor()) return;
    this.sendEvent('kwe_onOnTrackRevisionsChange', document.GetLocalTrackRevisions(), document.TrackRevisions, user);
  },
  /** Tracks the changes of everybody who opens the document. */
  kwe_SetGlobalTrackRevisions(isTracked: boolean): void {
    const { reviewedDocument: document } = this;
    if (!this.isViewMode && document?.CanPerformAction()) document.SetGlobalTrackRevisions(isTracked);
  },

  get reviewedDocument(): CDocument | null {
    return this.logicDocument?.IsDocumentEditor() ? this.logicDocument : null;
  },

  /** By the host's word: others decide about what this person suggests. */
  get isReviewOnly(): boolean {
    const { edit, review } = this.document.permissions ?? {};
    return edit === false && review === true;
  },

  // What becomes of changes

  kwe_AcceptChanges(change: CRevisionsChange): void {
    this.reviewedDocument?.AcceptRevisionChange(change);
  },
  kwe_RejectChanges(change: CRevisionsChange): void {
    this.reviewedDocument?.RejectRevisionChange(change);
  },
  kwe_AcceptAllChanges(): void {
    this.reviewedDocument?.AcceptAllRevisionChanges();
  },
  kwe_RejectAllChanges(): void {
    this.reviewedDocument?.RejectAllRevisionChanges();
  },
  /** The current change, or those that are selected; then the next one may become the current. */
  kwe_AcceptChangesBySelection(isMoveToNext = false): void {
    this.settleAndGoOn(true, isMoveToNext);
  },
  kwe_RejectChangesBySelection(isMoveToNext = false): void {
    this.settleAndGoOn(false, isMoveToNext);
  },
  settleAndGoOn(isAccepted: boolean, isMoveToNext: boolean): void {
    const { reviewedDocument: document } = this;
    if (!document) return;
    const place = document.TrackRevisionsManager.placeInList(document.getCurrentRevisionChange());
    if (isAccepted) document.AcceptRevisionChangesBySelection();
    else document.RejectRevisionChangesBySelection();
    if (isMoveToNext) document.goToRevisionChange(1, place);
  },

  // From change to change

  kwe_GetNextRevisionsChange(): CRevisionsChange | null {
    return this.reviewedDocument?.goToRevisionChange(1) ?? null;
  },
  kwe_GetPrevRevisionsChange(): CRevisionsChange | null {
    return this.reviewedDocument?.goToRevisionChange(-1) ?? null;
  },
  /** Goes to the other end of moved text. */
  kwe_FollowRevisionMove(change: CRevisionsChange): void {
    this.reviewedDocument?.followRevisionMove(change);
  },

  /** Until the document is shown as it is again, nothing goes to others: the page may go before that. */
  shareBeforePreview(): void {
    this.kwe_finishTyping();
    if (this.sharing?.isFast) this.kwe_shareAll();
  },
  /** Shows changes marked in the text, or the document as it would be: a `c_oKweDisplayModeInReview` number. */
  kwe_SetDisplayModeInReview(mode: number): void {
    this.shareBeforePreview();
    this.reviewedDocument?.SetDisplayModeInReview(mode, true);
  },

  // What the document tells

  sync_BeginCatchRevisionsChanges(): void {
    this.caughtChanges = [];
  },
  sync_AddRevisionsChange(change: CRevisionsChange): void {
    const { X, Y } = this.WordControl.toView(change.get_X(), change.get_Y());
    change.put_XY(X, Y);
    this.caughtChanges.push(change);
  },
  /** "kwe_onShowRevisionsChange" (the changes at the cursor, whether they are shown beside the text). */
  sync_EndCatchRevisionsChanges(isShown: boolean): void {
    this.sendEvent('kwe_onShowRevisionsChange', this.caughtChanges, isShown);
  },
  sync_UpdateRevisionsChangesPosition(x: number, y: number): void {
    const { X, Y } = this.WordControl.toView(x, y);
    this.sendEvent('kwe_onUpdateRevisionsChangesPosition', X, Y);
  },
});
