import { c_oKweRevisionsChangeType as kinds } from '../../../common/base/codes/textFormatting.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import type { Paragraph } from '../../paragraph/Paragraph.ts';
import { CRunRevisionMove } from '../../review/moveMarks.ts';
import type { MoveMark } from '../../review/reviewServices.ts';
import type { MoveMarks } from '../../review/trackedMoves.ts';
import type { CDocument } from '../CDocument.ts';
import { CSelectedElementsInfo } from '../CSelectedElementsInfo.ts';

const marksOf = ({ From, To }: MoveMarks): (MoveMark | null)[] => [From.Start, From.End, To.Start, To.End];

/** Text that was moved while changes are tracked. */
export const trackedMoveCommands = methodsOf<CDocument>()({
  /** Selects where the text of a move was, or where it is now. */
  SelectTrackMove(id: string, isFrom: boolean, isSetCurrent = false, isUpdateInterface = true): void {
    const { TrackRevisionsManager: manager } = this;
    const { Start, End } = manager.GetMoveMarks(id)?.[isFrom ? 'From' : 'To'] ?? {};
    if (!Start || !End) return;
    const [from, to] = [Start.GetDocumentPositionFromObject(), End.GetDocumentPositionFromObject()];
    const content = Start.GetParagraph()?.Parent?.GetTopDocumentContent();
    if (content?.SetSelectionByContentPositions && from[0] && from[0].Class === to[0]?.Class) {
      content.SetSelectionByContentPositions(from, to);
      // The mark of the last paragraph has moved along.
      const last = End instanceof CRunRevisionMove ? End.GetParagraph() : null;
      if (last)
        last.selectRange(
          Start.GetParagraph() === last ? last.getSelectedRange()[0] : last.Get_StartPos(),
          last.Get_EndPos(true),
        );
      const change = isSetCurrent ? Start.GetReviewChange() : null;
      if (change) manager.SetCurrentChange(manager.CollectMoveChange(change));
    } else this.RemoveSelection();
    this.UpdateSelection();
    if (isUpdateInterface) this.UpdateInterface();
  },

  /** The text of a move counts as removed here and added there; it is no move any more. */
  RemoveTrackMoveMarks(id: string): void {
    const { TrackRevisionsManager: manager } = this;
    const marks = manager.GetMoveMarks(id);
    if (!marks || id === this.TrackMoveId || manager.GetProcessTrackMove()?.GetMoveId() === id) return;
    if (this.brokenMoves.has(id)) return;
    if (this.Action.Start) {
      this.brokenMoves.set(id, { From: { ...marks.From }, To: { ...marks.To } });
      this.Action.Additional.set('TrackMove', () => this.removeBrokenMoves());
    }
    const state = this.GetSelectionState();
    for (const isFrom of [true, false]) {
      this.SelectTrackMove(id, isFrom, false, false);
      this.AcceptRevisionChanges(kinds.MoveMarkRemove, false);
    }
    this.SetSelectionState(state);
  },

  /** Once the command is through, the marks that are left go, too. */
  removeBrokenMoves(): void {
    for (const [id, marks] of this.brokenMoves) {
      for (const mark of marksOf(marks)) mark?.RemoveThisMarkFromDocument();
      this.brokenMoves.delete(id);
    }
    this.Recalculate();
  },

  /** A move that is being made needs all of its marks. */
  private_FinalizeCheckTrackMove(): void {
    const id = this.TrackMoveId;
    const marks = id === null ? undefined : this.TrackRevisionsManager.GetMoveMarks(id);
    if (!marks || marksOf(marks).every((mark) => mark?.IsUseInDocument())) return;
    this.TrackMoveId = null;
    this.RemoveTrackMoveMarks(id!);
  },

  /** The move that is selected, if one is. */
  CheckTrackMoveInSelection(): string | null {
    const info = this.GetSelectedElementsInfo(new CSelectedElementsInfo({ CheckAllSelection: true }));
    const [mark] = info.GetTrackMoveMarks() as readonly MoveMark[];
    if (mark) return mark.GetMarkId();
    if (!info.HaveAddedInReview() && !info.HaveRemovedInReview()) return null;
    return this.moveAroundSelection(true) ?? this.moveAroundSelection(false);
  },

  /** The paragraphs with selected text. The selection of a whole one reaches the start of the next, which is not meant. */
  getMovableParagraphs(): Paragraph[] {
    const paragraphs = this.getTargetContent().GetAllParagraphs({ Selected: true });
    if (paragraphs.length > 1 && paragraphs.at(-1)!.IsSelectionEmpty()) paragraphs.pop();
    return paragraphs;
  },

  moveAroundSelection(isEndChecked: boolean): string | null {
    const paragraphs = this.getMovableParagraphs();
    const start = paragraphs[0]?.CheckTrackMoveMarkInSelection(true, isEndChecked) ?? null;
    const end = paragraphs.at(-1)?.CheckTrackMoveMarkInSelection(false, isEndChecked) ?? null;
    return start === end ? start : null;
  },

  /** The move whose text, where it is now, is all that is selected. */
  private_CheckTrackMoveSelection(given?: CSelectedElementsInfo): string | null {
    const info = given ?? this.GetSelectedElementsInfo(new CSelectedElementsInfo({ CheckAllSelection: true }));
    if (info.HaveNotReviewedContent() || info.HaveRemovedInReview() || !info.HaveAddedInReview()) return null;
    return this.moveAroundSelection(true);
  },
});
