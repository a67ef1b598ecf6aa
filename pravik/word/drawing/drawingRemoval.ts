import { c_oKweSdtLockType } from '../../common/base/codes/documentControls.ts';
import { changestype_Remove } from '../../common/base/codes/lockChecks.ts';
import { CollaborativeEditing, editor } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { CShape } from '../../common/shapes/objects/CShape.ts';
import type { CDocumentContent } from '../content/CDocumentContent.ts';
import { CTextPr } from '../properties/CTextPr.ts';
import type { ParaDrawing } from './ParaDrawing.ts';

/** A form inside a drawing of fixed size. */
interface InnerForm {
  CanPlaceCursorInside(): boolean;
  GetContentControlLock(): number;
  IsPlaceHolder(): boolean;
  SkipSpecialContentControlLock(isSkipped: boolean): void;
}

interface EditedDocument {
  IsDocumentEditor(): boolean;
  CanEdit?(): boolean;
  IsFillingFormMode?(): boolean;
  Recalculate?(): void;
}

interface LockedText {
  SetApplyToAll?(isAll: boolean): void;
  Document_Is_SelectionLocked?(type: number): void;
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

  GetInnerForm(): InnerForm | null {
    for (const content of this.GetAllDocContents() as (CDocumentContent & { GetInnerForm?(): InnerForm | null })[]) {
      const form = content.GetInnerForm?.();
      if (form) return form;
    }
    return null;
  },

  /** Tells a running check of locks whether the drawing may go. */
  CheckDeletingLock(): void {
    const document = this.LogicDocument as EditedDocument | null;
    const form = this.GetInnerForm();
    const lock = (): void => CollaborativeEditing?.Add_CheckLock(true);
    if (document?.IsDocumentEditor()) {
      if (this.IsForm() && form && !form.CanPlaceCursorInside()) {
        const type = form.GetContentControlLock();
        if (type === c_oKweSdtLockType.SdtLocked || type === c_oKweSdtLockType.SdtContentLocked) lock();
        return;
      }
      if (document.CanEdit?.() === false || document.IsFillingFormMode?.()) {
        if (!this.IsForm() || !form || form.IsPlaceHolder()) lock();
        return;
      }
    }
    form?.SkipSpecialContentControlLock(true);
    for (const content of this.GetAllDocContents() as (CDocumentContent & LockedText)[]) {
      content.SetApplyToAll?.(true);
      content.Document_Is_SelectionLocked?.(changestype_Remove);
      content.SetApplyToAll?.(false);
    }
    form?.SkipSpecialContentControlLock(false);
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
    right.MoveCursorToStartPos();
    paragraph.CurPos.ContentPos = top + 2;
    (paragraph as { Document_SetThisElementCurrent?(isUpdate: boolean): void }).Document_SetThisElementCurrent?.(false);
  },
});
