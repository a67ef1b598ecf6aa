/*
 * Keeps the place of editing in a header or footer while changes are loaded. Saving fills a state
 * object that the caller holds, and restoring reads it back. With no current header or footer
 * nothing is saved, and restoring then ends header and footer editing.
 */
import type { CDocument } from '../document/CDocument.ts';
import { docpostype_DrawingObjects } from '../document/elementTypes.ts';
import type { DocumentPosition } from '../sections/CompareDocumentPositions.ts';
import type { CHeaderFooter } from './CHeaderFooter.ts';
import type { CHeaderFooterController } from './CHeaderFooterController.ts';

/** Where the cursor was before the changes of others were taken in. */
export interface HeaderFooterCursor {
  HdrFtr?: CHeaderFooter;
  HdrFtrDocPosType?: number;
  HdrFtrSelection?: boolean;
  Pos?: DocumentPosition;
  StartPos?: DocumentPosition;
  EndPos?: DocumentPosition;
}

/** Brings the cursor in a header or footer over the changes of others. */
export class CHdrFtrController {
  constructor(
    readonly LogicDocument: CDocument,
    readonly HdrFtr: CHeaderFooterController = LogicDocument.HdrFtr,
  ) {}

  SaveDocumentStateBeforeLoadChanges(state: HeaderFooterCursor): void {
    const current = this.HdrFtr.CurHdrFtr;
    if (!current) return;
    const { Content } = current;
    state.HdrFtr = current;
    state.HdrFtrDocPosType = Content.GetDocPosType();
    state.HdrFtrSelection = Content.IsSelectionUse();
    // Without these positions, restoring puts the cursor at the start of the text.
    if (state.HdrFtrDocPosType === docpostype_DrawingObjects) return;
    state.Pos = Content.GetContentPosition(false, false);
    state.StartPos = Content.GetContentPosition(true, true);
    state.EndPos = Content.GetContentPosition(true, false);
  }

  RestoreDocumentStateAfterLoadChanges({ HdrFtr, HdrFtrSelection, Pos, StartPos, EndPos }: HeaderFooterCursor): void {
    const { LogicDocument } = this;
    // The loaded changes may have left it in no section.
    if (!HdrFtr?.IsUseInDocument()) {
      LogicDocument.EndHdrFtrEditing(false);
      return;
    }
    // The page may no longer show it: if the current page is 3 and it now stands on 0 and 2,
    // editing moves to page 0.
    HdrFtr.Set_CurrentElement(false, this.HdrFtr.CurPage);
    const { Content } = HdrFtr;
    // A selection needs both ends; otherwise the single position is tried.
    if (HdrFtrSelection && StartPos && EndPos) Content.SetSelectionByContentPositions(StartPos, EndPos);
    else if (Pos) {
      Content.RemoveSelection();
      Content.SetContentPosition(Pos, 0, 0);
      LogicDocument.NeedUpdateTarget = true;
    } else Content.MoveCursorToStartPos(false);
  }
}
