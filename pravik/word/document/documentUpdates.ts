import { changestype_Remove } from '../../common/base/codes/lockChecks.ts';
import { c_oKweTableSelectionType } from '../../common/base/codes/textFormatting.ts';
import { editor, History } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { getParaDrawing } from '../../common/format/shape/getParaDrawing.ts';
import { drawingOfText } from '../../common/shapes/objects/text/drawingTexts.ts';
import type { CustomMarks } from '../annotators/CustomMarks.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { CDocument } from './CDocument.ts';

/** What the screen shows of the cursor, the selection and the state. While a command runs, it is only asked for. */
export const documentUpdates = methodsOf<CDocument>()({
  UpdateSelection(): void {
    if (this.Action.Start || this.Action.UndoRedo) this.Action.UpdateSelection = true;
    else {
      this.private_UpdateSelection();
      this.followTextForm();
    }
  },
  UpdateInterface(): void {
    if (this.Action.Start || this.Action.UndoRedo) this.Action.UpdateInterface = true;
    else this.private_UpdateInterface();
  },
  UpdateRulers(): void {
    if (this.Action.Start || this.Action.UndoRedo) this.Action.UpdateRulers = true;
    else this.private_UpdateRulers();
  },
  UpdateUndoRedo(): void {
    if (this.Action.Start || this.Action.UndoRedo) this.Action.UpdateUndoRedo = true;
    else this.private_UpdateUndoRedo();
  },
  UpdateTracks(): void {
    if (this.Action.Start || this.Action.UndoRedo) this.Action.UpdateTracks = true;
    else this.private_UpdateDocumentTracks();
  },
  Document_UpdateSelectionState(): void {
    this.UpdateSelection();
  },
  Document_UpdateInterfaceState(): void {
    this.UpdateInterface();
  },
  Document_UpdateRulersState(): void {
    this.UpdateRulers();
  },
  Document_UpdateUndoRedoState(): void {
    this.UpdateUndoRedo();
  },

  /** What plug-ins have marked in the text. */
  GetCustomMarks(): CustomMarks | null {
    return this.textAnnotator?.marks ?? null;
  },

  private_UpdateSelection(): void {
    this.CheckFixedFormSelectionInEditMode();
    this.correctedSigns.keepFor(this.GetCurrentParagraph(true));
    this.spellChecker.onCursorMoved();
    this.textAnnotator?.onCursor();
    const { DrawingDocument: view } = this;
    if (!view) return;
    if (!this.canUpdateTarget()) {
      this.NeedUpdateTarget = true;
      return;
    }
    this.NeedUpdateTarget = false;
    if (this.drawingsController?.hasDrawings()) {
      this.showSelectedDrawings();
      this.private_UpdateDocumentTracks();
      return;
    }
    view.UpdateSelectionTransform(this.getTargetTransform());
    const isSelected = this.IsSelectionUse() && !this.IsSelectionEmpty();
    view.SelectEnabled(isSelected);
    if (isSelected) view.TargetEnd();
    else {
      this.private_UpdateCursorXY(false, false);
      view.TargetStart();
      view.TargetShow();
    }
    view.SelectShow();
    this.shadeCurrentField();
    this.markCurrentPermissions();
    this.private_UpdateDocumentTracks();
  },

  /** Whatever leads into the text of a form that is being made selects the frame around it. */
  CheckFixedFormSelectionInEditMode(): void {
    const content = this.getTargetContent();
    const shape = content === this ? null : drawingOfText(content);
    const frame = shape && getParaDrawing(shape);
    if (frame?.isFrameOfClosedForm() && !this.drawingsController?.hasDrawings()) this.selectDrawings([frame]);
  },

  /** Where only some ranges may be edited, a cursor or selection right beside one goes into it. */
  CorrectCursorToPermRanges(): void {
    if (!this.IsSelectionUse()) {
      const paragraph = this.GetCurrentParagraph(true);
      const now = paragraph?.Get_ParaContentPos();
      const next = now && paragraph!.CorrectPosToPermRanges(now);
      if (next && next !== now) paragraph!.Set_ParaContentPos(next);
      return;
    }
    if (!this.IsTextSelectionUse()) return;
    const paragraphs = this.getSelectedParagraphs();
    const correct = (paragraph: Paragraph | undefined, edge: 0 | 1): void => {
      if (!paragraph?.Selection.Use) return;
      const range = paragraph.getSelectedRange();
      const next = paragraph.CorrectPosToPermRanges(range[edge]);
      if (next === range[edge]) return;
      range[edge] = next;
      const [start, end] = range;
      if (paragraph.GetSelectDirection() < 0) paragraph.SetSelectionContentPos(end, start);
      else paragraph.SetSelectionContentPos(start, end);
    };
    correct(paragraphs[0], 0);
    correct(paragraphs.at(-1), 1);
  },

  /** The limits of permitted ranges show which of them the cursor is in. */
  markCurrentPermissions(): void {
    if (this.IsViewModeInEditor()) this.CorrectCursorToPermRanges();
    const ranges = this.GetCurrentParagraph(true)?.permissionsAtCursor() ?? [];
    if (ranges.join() === this.currentPermissions.join()) return;
    this.currentPermissions = ranges;
    this.Redraw(-1, -1);
  },

  /** The table with the cursor has an outline, by which it is selected and made larger. */
  private_UpdateDocumentTracks(): void {
    const { DrawingDocument: view } = this;
    if (!view || !this.IsDocumentEditor()) return;
    this.showControlFrames();
    const isEdited = !editor?.isViewMode && this.CanEdit() && !this.drawingsController?.hasDrawings();
    const table = isEdited ? this.onTarget('getCurrentTable') : null;
    if (table) table.StartTrackTable();
    else view.EndTrackTable();
  },

  selectTableAtCursor(): void {
    this.onTarget('SelectTable', c_oKweTableSelectionType.Table);
    this.UpdateInterface();
    this.UpdateSelection();
  },

  /** The field around the cursor is shaded: its text comes from elsewhere. */
  shadeCurrentField(): void {
    const paragraph = editor?.isViewMode ? null : this.GetCurrentParagraph(true);
    const field = paragraph?.GetCurrentComplexFields()[0]?.ComplexField ?? null;
    const { shadedField } = this;
    if (field === shadedField) return;
    this.shadedField = field;
    for (const one of [shadedField, field]) {
      if (!one?.IsValid()) continue;
      one.Current = one === field;
      this.Redraw(one.BeginChar!.GetPage(), one.EndChar!.GetPage());
    }
  },

  /** Once for a frame: all that is selected must be read, and keys may come faster. */
  private_UpdateInterface(): void {
    if (editor && this.DrawingDocument) this.frames.delayRun(this, this.tellInterface);
  },

  tellInterface(): void {
    // Another document may have taken the view.
    if (!editor || this.DrawingDocument?.m_oLogicDocument !== this) return;
    this.UpdateInterfaceRangePermPr();
    const formatting = this.getFormatting();
    editor.sendEvent('kwe_onTextPr', formatting.get_TextPr());
    editor.sendEvent('kwe_onParaPr', formatting.get_ParaPr());
    this.UpdateDocumentOutlinePosition();
    this.tellSurroundings();
    if (this.IsDocumentEditor()) {
      this.UpdateSelectedReviewChanges();
      this.Document_UpdateCopyCutState();
    }
    this.private_UpdateRulers();
    // While something is being selected with the pointer, only the end counts.
    if (this.getTargetContent().Selection.Start) return;
    editor.sendEvent('kwe_onSelectedElements');
    editor.sendEvent('kwe_onCursorMove');
  },

  Document_UpdateCopyCutState(): void {
    if (this.getTargetContent().Selection.Start) return;
    const canCopy = this.drawingsController?.hasDrawings() === true || this.onTarget('Can_CopyCut');
    editor?.sendEvent('kwe_onCanCopyCut', canCopy, canCopy && this.CanPerformAction(false, changestype_Remove));
  },

  /** Content controls and links around the cursor tell the interface of themselves, the innermost last. */
  tellSurroundings(): void {
    const paragraph = this.GetCurrentParagraph(true);
    if (!paragraph) return;
    const controls = [];
    for (let one = paragraph.getSurroundingControl(); one; one = one.getSurroundingControl()) controls.unshift(one);
    for (const item of [...controls, ...paragraph.itemsAroundSelection().reverse()])
      item.Document_UpdateInterfaceState();
  },

  private_UpdateUndoRedo(): void {
    const isView = this.IsViewModeInReview();
    editor?.sendEvent('kwe_onCanUndo', !isView && (History.Can_Undo?.() ?? false));
    editor?.sendEvent('kwe_onCanRedo', !isView && (History.Can_Redo?.() ?? false));
  },
});
