import { methodsOf } from '../../common/base/methods.ts';
import { CShape } from '../../common/shapes/objects/CShape.ts';
import { g_mouse_button_right } from '../../common/view/pointer/events.ts';
import type { CMouseEventHandler } from '../../common/view/pointer/mouse.ts';
import { CDocument } from '../../word/document/CDocument.ts';
import { docpostype_Content, docpostype_DrawingObjects } from '../../word/document/elementTypes.ts';
import type { CaretRecord } from '../../word/paragraph/paragraphCaret.ts';
import type { CDocumentColor } from '../../word/properties/CDocumentColor.ts';
import type { CPresentation } from './CPresentation.ts';
import { drawingOfText, textAt } from './slideTexts.ts';

const { prototype: base } = CDocument;

/** The cursor stands in the text of a drawing, or nowhere. */
export const presentationPointer = methodsOf<CPresentation>()({
  canEnterText(): boolean {
    return this.targetContent !== null && base.canEnterText.call(this);
  },

  /** Takes the cursor out of all texts. */
  leaveText(): void {
    if (this.targetContent) this.enterContent(this, docpostype_Content);
    this.UpdateSelection();
  },

  MoveCursorToStartOfDocument(): void {
    this.CurPage = 0;
    this.leaveText();
  },

  GoToPage(page: number): number | undefined {
    if (!this.Pages[page]) return undefined;
    this.leaveText();
    this.CurPage = page;
    return page;
  },

  /** The shape whose text has the cursor. */
  getEditedShape(): CShape | null {
    const drawing = this.targetContent && drawingOfText(this.targetContent);
    return drawing instanceof CShape ? drawing : null;
  },

  private_UpdateSelection(): void {
    const { DrawingDocument: view } = this;
    view?.UpdateSelectionTransform(this.getEditedShape()?.transformText);
    if (this.targetContent) {
      base.private_UpdateSelection.call(this);
      return;
    }
    view?.SelectEnabled(false);
    view?.TargetEnd();
    view?.SelectShow();
  },

  RecalculateCurPos(isUpdateX = false, isUpdateY = false, isUpdateTarget = true): CaretRecord | null {
    return this.targetContent ? base.RecalculateCurPos.call(this, isUpdateX, isUpdateY, isUpdateTarget) : null;
  },

  /** The caret stands where the shape has its text. */
  showCaret(caret: CaretRecord, ascent: number, color: CDocumentColor): void {
    base.showCaret.call(
      this,
      { ...caret, Transform: this.getEditedShape()?.transformText ?? caret.Transform },
      ascent,
      color,
    );
  },

  /** A point of a slide as one of the text with the cursor. */
  toText(x: number, y: number): [x: number, y: number] {
    const inverse = this.getEditedShape()?.invertTransformText;
    return inverse ? [inverse.TransformPointX(x, y), inverse.TransformPointY(x, y)] : [x, y];
  },

  OnMouseDown(event: CMouseEventHandler, x: number, y: number, page: number): void {
    const slide = this.Slides[page];
    if (!slide) return;
    this.CurPage = page;
    const text = textAt(slide.cSld.spTree, x, y);
    if (event.Button === g_mouse_button_right && text === this.targetContent) return;
    if (!text) {
      this.leaveText();
      return;
    }
    this.enterContent(text, docpostype_DrawingObjects);
    base.OnMouseDown.call(this, event, ...this.toText(x, y), page);
  },

  OnMouseMove(event: CMouseEventHandler, x: number, y: number, page: number): void {
    if (event.IsLocked && this.targetContent) {
      base.OnMouseMove.call(this, event, ...this.toText(x, y), page);
      return;
    }
    const slide = this.Slides[page];
    this.DrawingDocument?.SetCursorType(slide && textAt(slide.cSld.spTree, x, y) ? 'text' : 'default');
  },

  OnMouseUp(event: CMouseEventHandler, x: number, y: number, page: number): void {
    if (this.targetContent) base.OnMouseUp.call(this, event, ...this.toText(x, y), page);
  },

  /** The press has taken the cursor into its text already. */
  enterTextAt(): void {},
});
