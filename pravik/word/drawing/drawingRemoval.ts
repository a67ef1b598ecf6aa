import { editor } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import type { CShape } from '../../common/shapes/objects/CShape.ts';
import type { CDocumentContent } from '../content/CDocumentContent.ts';
import type { ContentControl } from '../controls/ContentControl.ts';
import type { ParaDrawing } from './ParaDrawing.ts';

interface EditedDocument {
  IsDocumentEditor(): boolean;
  IsFillingFormMode?(): boolean;
  CanEdit?(): boolean;
  Recalculate?(): void;
}

/** What happens when a drawing leaves the document. */
export const drawingRemoval = methodsOf<ParaDrawing>()({
  /** Takes the drawing out; gives the formatting for what takes its place. */
  Remove_FromDocument(isRecalculate = true): CTextPr | null {
    const paragraph = this.Get_ParentParagraph();
    if (!paragraph) return null;
    const run = paragraph.Get_DrawingObjectRun(this.Id);
    let textPr: CTextPr | null = null;
    if (run) {
      const shape = this.signedShape();
      const line = shape?.signatureLine ?? null;
      // A control that only holds the picture goes with it.
      for (const control of run.GetParentContentControls().toReversed())
        if (control.IsPicture() || control.IsBuiltInWatermark()) control.RemoveContentControlWrapper();
      run.Remove_DrawingObject(this.Id);
      textPr = run.IsInHyperlink() ? new CTextPr() : run.Pr.Copy();
      if (shape && line) {
        editor?.sendEvent('kwe_onRemoveSignature', line.id);
        // The line stays with the shape, for an undo.
        shape.setSignature(line);
      }
    }
    if (isRecalculate) (this.LogicDocument as EditedDocument | null)?.Recalculate?.();
    return textPr;
  },

  /** The shape, where it asks for a signature. */
  signedShape(): CShape | null {
    const shape = this.IsShape() ? (this.GraphicObj as unknown as CShape) : null;
    return shape?.signatureLine ? shape : null;
  },

  PreDelete(): void {
    if (this.bNotPreDelete) return;
    for (const leaf of this.getLeaves()) if ('linked' in leaf) (leaf as CShape).linked?.leave(leaf as CShape);
    for (const content of this.GetAllDocContents() as (CDocumentContent & { PreDelete?(): void })[]) {
      content.PreDelete?.();
      content.ClearContent(true);
    }
    const shape = this.signedShape();
    const line = shape?.signatureLine;
    if (!shape || !line) return;
    shape.setSignature(null);
    editor?.sendEvent('kwe_onRemoveSignature', line);
    shape.setSignature(line);
  },

  /** The controls in the texts of the drawing. */
  getInnerControls(): ContentControl[] {
    return this.GetAllDocContents().flatMap((text) => text.GetAllContentControls());
  },
  GetInnerForm(): ContentControl | null {
    return this.getInnerControls().find((control) => control.IsForm()) ?? null;
  },

  /** Where forms are made, people work with the frame of one: nothing is written in there. */
  isFrameOfClosedForm(): boolean {
    if (!this.IsForm() || editor?.isViewMode) return false;
    const document = this.LogicDocument as EditedDocument | null;
    return document?.CanEdit?.() === true && this.GetInnerForm()?.isClosedForm() === true;
  },

  /** Whether the drawing has to stay: because of a lock within it, or of what may be done with the document. */
  CheckDeletingLock(): boolean {
    const document = this.LogicDocument as EditedDocument | null;
    if (document?.IsDocumentEditor() && document.IsFillingFormMode?.()) {
      const form = this.IsForm() ? this.GetInnerForm() : null;
      return !form || form.IsPlaceHolder();
    }
    return this.getInnerControls().some((control) => !control.CanBeDeleted());
  },

  /** Whether the selected text takes the drawing in. */
  isInSelection(): boolean {
    const { run } = this;
    if (!run?.Selection.Use || !this.Get_ParentParagraph()?.IsSelectionUse()) return false;
    const { StartPos, EndPos } = run.Selection;
    const at = this.GetInRunPos();
    return at >= Math.min(StartPos, EndPos) && at < Math.max(StartPos, EndPos);
  },

  /** The picture of an equation of old documents becomes an equation in the text. */
  ConvertToMath(isUpdatePos = false): void {
    // The drawing may come back with an undo, and needs its own then.
    const equation = this.ParaMath?.Copy();
    const paragraph = this.Get_ParentParagraph();
    const place = equation && paragraph?.LogicDocument ? paragraph.GetPosByDrawing(this.Id) : null;
    if (!equation || !paragraph || !place) return;
    const top = place.Get(0);
    const element = paragraph.Content[top];
    const run = this.runAt(paragraph, place);
    if (!element || !run) return;
    equation.Correct_AfterConvertFromEquation();
    equation.ProcessingOldEquationConvert();
    run.RemoveFromContent(place.Get(place.GetDepth()), 1);
    if (run.IsEmpty()) run.Set_Position(undefined);
    const right = element.Split(place, 1);
    if (!right) return;
    paragraph.AddToContent(top + 1, right);
    paragraph.AddToContent(top + 1, equation);
    paragraph.CorrectContent();
    if (!isUpdatePos) return;
    // Pieces without letters have gone.
    const behind = paragraph.Content.indexOf(equation) + 1;
    paragraph.Content[behind]?.MoveCursorToStartPos();
    paragraph.CurPos.ContentPos = behind;
    (paragraph as { Document_SetThisElementCurrent?(isUpdate: boolean): void }).Document_SetThisElementCurrent?.(false);
  },
});
