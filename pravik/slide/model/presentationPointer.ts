import { methodsOf } from '../../common/base/methods.ts';
import { textAt } from '../../common/shapes/objects/drawingTexts.ts';
import type { CMouseEventHandler } from '../../common/view/pointer/mouse.ts';
import { CDocument } from '../../word/document/CDocument.ts';
import { docpostype_Content, docpostype_DrawingObjects } from '../../word/document/elementTypes.ts';
import type { CaretRecord } from '../../word/paragraph/paragraphCaret.ts';
import type { CPresentation } from './CPresentation.ts';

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

  private_UpdateSelection(): void {
    if (this.targetContent) {
      base.private_UpdateSelection.call(this);
      return;
    }
    const { DrawingDocument: view } = this;
    view?.SelectEnabled(false);
    view?.TargetEnd();
    view?.SelectShow();
  },

  RecalculateCurPos(isUpdateX = false, isUpdateY = false, isUpdateTarget = true): CaretRecord | null {
    return this.targetContent ? base.RecalculateCurPos.call(this, isUpdateX, isUpdateY, isUpdateTarget) : null;
  },

  enterTextAt(x: number, y: number, page: number): void {
    const text = textAt(this.Slides[page]?.cSld.spTree ?? [], x, y);
    if (text) this.enterContent(text, docpostype_DrawingObjects);
    else this.leaveText();
  },

  OnMouseDown(event: CMouseEventHandler, x: number, y: number, page: number): void {
    this.CurPage = page;
    if (textAt(this.Slides[page]?.cSld.spTree ?? [], x, y)) base.OnMouseDown.call(this, event, x, y, page);
    else this.leaveText();
  },

  OnMouseMove(event: CMouseEventHandler, x: number, y: number, page: number): void {
    if (event.IsLocked && this.targetContent) {
      base.OnMouseMove.call(this, event, x, y, page);
      return;
    }
    const isText = textAt(this.Slides[page]?.cSld.spTree ?? [], x, y) !== null;
    this.DrawingDocument?.SetCursorType(isText ? 'text' : 'default');
  },

  OnMouseUp(event: CMouseEventHandler, x: number, y: number, page: number): void {
    if (this.targetContent) base.OnMouseUp.call(this, event, x, y, page);
  },
});
