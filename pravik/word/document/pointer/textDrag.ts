import { historydescription_Document_DragText } from '../../../common/base/codes/historyDescriptions.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import type { CMouseEventHandler } from '../../../common/view/pointer/mouse.ts';
import type { NearPosition } from '../../paragraph/caret/nearPosition.ts';
import type { CDocument } from '../CDocument.ts';
import { CSelectedElementsInfo } from '../CSelectedElementsInfo.ts';
import type { PointerMode } from './pointerModes.ts';

/** A press that moves less is a click; in millimetres. */
const leastWay = 1;

/** Selected text is being dragged: a caret shows where it will go. */
export class TextDragMode implements PointerMode {
  private isMoved = false;

  constructor(
    private readonly document: CDocument,
    private readonly x: number,
    private readonly y: number,
  ) {}

  down(): void {
    this.cancel();
  }

  move(event: CMouseEventHandler, x: number, y: number, page: number): void {
    this.isMoved ||= Math.hypot(x - this.x, y - this.y) >= leastWay;
    const view = this.document.DrawingDocument;
    const place = this.isMoved ? this.document.Get_NearestPos(page, x, y) : null;
    if (!place || !view) return;
    view.SetCursorType(event.CtrlKey ? 'copy' : 'default');
    view.UpdateTarget(place);
    view.TargetShow();
  }

  up(event: CMouseEventHandler, x: number, y: number, page: number): void {
    const { document } = this;
    const place = this.isMoved ? document.Get_NearestPos(page, x, y) : null;
    this.cancel();
    if (place) {
      document.dropSelectedText(place, event.CtrlKey);
      return;
    }
    // It was a click.
    document.RemoveSelection();
    document.OnMouseDown(event, x, y, page);
    document.OnMouseUp(event, x, y, page);
  }

  cancel(): void {
    this.document.pointerMode = null;
    this.document.UpdateSelection();
  }
}

export const textDrag = methodsOf<CDocument>()({
  /** Text is taken with the mouse where it is selected; fingers have other uses for a press. */
  grabSelectedText(event: CMouseEventHandler, x: number, y: number, page: number): boolean {
    // In a protected document, hardly any place could take it.
    const isAsked =
      event.ClickCount <= 1 && !event.ShiftKey && this.IsDocumentEditor() && this.canEnterText() && this.CanEdit();
    if (!isAsked || this.DrawingDocument?.m_oWordControl.fingers.isFinger) return false;
    if (!this.IsTextSelectionUse() || this.IsSelectionEmpty() || this.IsNumberingSelection()) return false;
    if (!this.isTextSelectedAt(x, y, page) || this.isCellsMeant(x, y, page)) return false;
    this.pointerMode = new TextDragMode(this, x, y);
    return true;
  },

  /** Moves the selected text to another place, or copies it there. */
  dropSelectedText(place: NearPosition, isCopied: boolean): boolean {
    if (!isCopied) this.selectTakenFields();
    const selected = this.GetSelectedContent();
    if (
      this.onTarget('CheckPosInSelection', 0, 0, 0, place) ||
      (!isCopied && this.isEndOfSelection(place)) ||
      !(isCopied ? selected.fitInto(place) : selected.CanInsert(place))
    )
      return false;
    if (this.isDropRefused(place)) return false;
    if (!isCopied && (this.isTextLocked() || this.isControlKept())) {
      this.tellLocked();
      return false;
    }
    // What was chosen from a list stays there.
    if (!isCopied && this.getCurrentControl()?.isOpen() === false) return false;
    const isMarked = !isCopied && this.IsTrackRevisions();
    const id = isMarked ? this.startTrackedMove() : null;
    selected.SetMoveTrack(isMarked, id);
    selected.IsMoved = !isCopied && !isMarked;
    try {
      return this.edit(historydescription_Document_DragText, () => {
        selected.copyNotes(this);
        const table = isCopied ? null : this.onTarget('getCurrentTable');
        if (table?.IsCellSelection()) {
          // Cells come to stand over others, perhaps over some of their own: these must be empty by then.
          const isWhole = !isMarked && table.IsSelectedAll();
          if (!isWhole) this.removeDragged(id);
          selected.Insert(place, true);
          if (isWhole) table.removeFromParent();
          if (id) this.markMoveAround(false, id);
          return;
        }
        const source = this.SaveDocumentState();
        const fields = this.FormsManager.getFormsInDocument();
        selected.Insert(place, !isCopied);
        if (isCopied) this.FormsManager.tellShared(fields);
        const inserted = this.SaveDocumentState(false);
        this.LoadDocumentState(source);
        if (!isCopied) this.removeDragged(id);
        this.LoadDocumentState(inserted);
        if (id) this.markMoveAround(false, id);
      });
    } finally {
      this.TrackMoveId = null;
    }
  },

  isEndOfSelection({ Paragraph, ContentPos }: NearPosition): boolean {
    const last = this.getTargetContent().GetAllParagraphs({ Selected: true }).at(-1);
    return last === Paragraph && last.distanceOf(last.getSelectedRange()[1]) === last.distanceOf(ContentPos);
  },

  /** Only text as it was counts as moved. Text that has been moved before comes from where it was at first. */
  startTrackedMove(): string | null {
    const info = this.GetSelectedElementsInfo(new CSelectedElementsInfo({ CheckAllSelection: true }));
    const isPlain = info.HaveNotReviewedContent() && !info.HaveAddedInReview() && !info.HaveRemovedInReview();
    const { TrackRevisionsManager: manager } = this;
    const known = this.private_CheckTrackMoveSelection(info);
    this.TrackMoveId = known ?? (isPlain ? manager.GetNewMoveId() : null);
    return this.TrackMoveId;
  },

  removeDragged(id: string | null): void {
    const { From, To } = (id && this.TrackRevisionsManager.GetMoveMarks(id)) || {};
    if (id && !From?.Start) this.markMoveAround(true, id);
    else for (const mark of [To?.Start, To?.End]) mark?.RemoveThisMarkFromDocument();
    this.removeTaken();
    // It goes where it is dropped.
    this.gap = null;
  },

  /** Puts the marks of a move around what is selected. */
  markMoveAround(isFrom: boolean, id: string): void {
    const paragraphs = this.getMovableParagraphs();
    paragraphs.at(-1)?.AddTrackMoveMark(isFrom, false, id);
    paragraphs[0]?.AddTrackMoveMark(isFrom, true, id);
  },
});
