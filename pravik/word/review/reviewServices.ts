import type { CDocumentContentBase } from '../content/CDocumentContentBase.ts';
import type { BlockElement } from '../document/documentServices.ts';
import type { ProcessedMove } from '../run/runReview.ts';
import type { CRevisionsChange } from './CRevisionsChange.ts';
import type { CParaRevisionMove, CRunRevisionMove } from './moveMarks.ts';

export type MoveMark = CParaRevisionMove | CRunRevisionMove;

/** The list of all tracked changes, as far as the elements that hold them ask it. */
export interface RevisionsManager {
  AddChange(elementId: string, change: CRevisionsChange): void;
  GetElementChanges(elementId: string): readonly CRevisionsChange[];
  AddSelectedChange(change: CRevisionsChange): void;
  /** The move that is being accepted or rejected. */
  GetProcessTrackMove(): ProcessedMove | null;
  RegisterMoveMark(mark: MoveMark | null): void;
  UnregisterMoveMark(mark: MoveMark): void;
  /** While all is settled, the marks of a move need not keep together. */
  readonly SkipPreDeleteMoveMarks: boolean;
}

/** The search for the next element with changes, through all of the document. */
export interface RevisionSearch {
  /** Above 0 forwards. */
  GetDirection(): number;
  GetCurrentElement(): BlockElement | null;
  /** The element that it started from has been passed. */
  IsCurrentFound(): boolean;
  SetCurrentFound(): void;
  /** Where the walk through a content begins; null where the element that it starts from lies elsewhere. */
  GetStartPos(content: CDocumentContentBase): number | null;
  IsFound(): boolean;
  SetFoundedElement(element: BlockElement): void;
}
