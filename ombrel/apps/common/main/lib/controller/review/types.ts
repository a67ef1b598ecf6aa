import type { FrameApi } from '../../core/engine.ts';
import type { PopoverApi } from '../../view/ReviewPopover.ts';
import type { ComparisonSettings } from '../compare/compareDocuments.ts';

/** A tracked change, as engines tell of it. */
export interface EngineChange {
  get_Type(): number;
  get_Value(): unknown;
  get_UserId(): string;
  get_UserName(): string;
  /** Milliseconds. */
  get_DateTime(): number | string;
  get_MoveType(): number;
  IsMovedDown(): boolean;
  get_X(): number;
  get_Y(): number;
}

/** What the interface of tracked changes asks of an engine. */
export interface ReviewApi extends FrameApi, PopoverApi {
  readonly isMobileVersion: boolean;
  readonly isViewMode: boolean;
  kwe_SetLocalTrackRevisions(isTracked: boolean | null): void;
  kwe_GetChangedFormatting(change: object): readonly { name: string; value: boolean | number | string | null }[];
  kwe_SetGlobalTrackRevisions(isTracked: boolean): void;
  kwe_AcceptAllChanges(): void;
  kwe_RejectAllChanges(): void;
  kwe_AcceptChangesBySelection(isMoveToNext: boolean): void;
  kwe_RejectChangesBySelection(isMoveToNext: boolean): void;
  kwe_AcceptChanges(change: object): void;
  kwe_RejectChanges(change: object): void;
  kwe_GetNextRevisionsChange(): unknown;
  kwe_GetPrevRevisionsChange(): unknown;
  /** Goes to the other end of moved text. */
  kwe_FollowRevisionMove(change: object): void;
  kwe_SetDisplayModeInReview(mode: number): void;
  kwe_CompareDocumentFile(settings: ComparisonSettings): void;
  kwe_MergeDocumentFile(settings: ComparisonSettings): void;
  kwe_CompareDocumentUrl(address: string, settings: ComparisonSettings, token?: string): void;
  kwe_MergeDocumentUrl(address: string, settings: ComparisonSettings, token?: string): void;
  kwe_insertTextFromUrl(address: string, token?: string): void;
}

/** What the person may do with tracked changes. */
export interface ReviewConfig {
  canReview: boolean;
  canViewReview: boolean;
  /** The document can be set against another version of it. */
  canFeatureComparison: boolean;
  /** The host chooses such a document itself, or has a page for that. */
  canRequestSelectDocument: boolean;
  canRequestCompareFile: boolean;
  fileChoiceUrl: string;
  /** Every change is a suggestion. */
  isReviewOnly: boolean;
  isEdit: boolean;
  isRestrictedEdit: boolean;
  canRequestUsers: boolean;
  canRequestSendNotify: boolean;
  mentionShare: boolean;
  lang: string;
}
