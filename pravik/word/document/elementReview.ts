import { methodsOf } from '../../common/base/methods.ts';
import type { RevisionSearch, RevisionsManager } from '../review/reviewServices.ts';
import type { CDocumentContentElementBase } from './CDocumentContentElementBase.ts';

/** Tracked changes. What stands here is the answer of an element that has none. */
export const elementReview = methodsOf<CDocumentContentElementBase>()({
  /** Accepts what is tracked in the selection, or everywhere; a kind limits it to changes of that kind. */
  AcceptRevisionChanges(_type?: number, _isAll?: boolean): void {},
  RejectRevisionChanges(_type?: number, _isAll?: boolean): void {},
  /** Gives the manager all that is tracked in the element itself. */
  CheckRevisionsChanges(_manager: RevisionsManager): void {},
  /** Gives it the changes that the selection or the cursor touches. */
  CollectSelectedReviewChanges(_manager: RevisionsManager): void {},
  GetRevisionsChangeElement(_search: RevisionSearch): void {},
});
