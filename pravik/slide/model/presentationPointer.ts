import { editor } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { NullState } from '../../common/interaction/states/controllerStates.ts';
import { drawingOfText, textAt } from '../../common/shapes/objects/drawingTexts.ts';
import { g_mouse_button_right } from '../../common/view/pointer/events.ts';
import type { CMouseEventHandler } from '../../common/view/pointer/mouse.ts';
import type { CDocumentContentBase } from '../../word/content/CDocumentContentBase.ts';
import { CDocument } from '../../word/document/CDocument.ts';
import { docpostype_Content, docpostype_DrawingObjects } from '../../word/document/elementTypes.ts';
import type { ParaHyperlink } from '../../word/fields/ParaHyperlink.ts';
import type { CaretRecord } from '../../word/paragraph/paragraphCaret.ts';
import { destinationOf, slideOfLink } from '../show/slideLinks.ts';
import type { CPresentation } from './CPresentation.ts';

const { prototype: base } = CDocument;

/** The cursor stands in the text of a drawing, or nowhere. */
export const presentationPointer = methodsOf<CPresentation>()({
  canEnterText(): boolean {
    return this.targetContent !== null && base.canEnterText.call(this);
  },

  /** Takes the cursor out of the text of a drawing, which stays selected. */
  stopText(): void {
    if (this.targetContent) this.enterContent(this, docpostype_Content);
    const controller = this.getGraphicController(this.CurPage);
    if (controller) controller.selection.textSelection = null;
    this.UpdateSelection();
  },

  /** Takes the cursor out of all texts; nothing is selected any more. */
  leaveText(): void {
    this.getGraphicController(this.CurPage)?.resetSelectionState();
    this.stopText();
  },

  MoveCursorToStartOfDocument(): void {
    this.leaveText();
    this.CurPage = 0;
  },

  GoToPage(page: number): number | undefined {
    if (!this.Pages[page]) return undefined;
    this.leaveText();
    this.CurPage = page;
    this.DrawingDocument?.SetCurrentPage(page);
    return page;
  },

  enterTextOfDrawing(text: CDocumentContentBase, page: number): void {
    if (page !== this.CurPage) this.showSlide(page);
    base.enterTextOfDrawing.call(this, text, page);
  },

  /** A placeholder shows its prompt until somebody writes into it. */
  updatePrompts(): void {
    const { shownTarget: before, targetContent: now } = this;
    if (before === now) return;
    this.shownTarget = now;
    for (const text of [before, now]) {
      const page = text?.IsEmpty() ? drawingOfText(text)?.pageIndex : undefined;
      if (page !== undefined && page >= 0) this.Redraw(page, page);
    }
  },

  private_UpdateSelection(): void {
    if (this.isInNotes(this.shownTarget) || this.isInNotes()) editor?.sendEvent('kwe_onNotesChanged');
    this.updatePrompts();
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
    const caret = this.targetContent ? base.RecalculateCurPos.call(this, isUpdateX, isUpdateY, isUpdateTarget) : null;
    return caret && this.isInNotes() ? { ...caret, PageNum: this.CurPage } : caret;
  },

  enterTextAt(x: number, y: number, page: number): void {
    const text = textAt(this.Slides[page]?.cSld.spTree ?? [], x, y);
    if (!text) {
      this.leaveText();
      return;
    }
    this.enterContent(text, docpostype_DrawingObjects);
    this.getGraphicController(page)?.selectText(text, page);
  },

  OnMouseDown(event: CMouseEventHandler, x: number, y: number, page: number): void {
    if (page !== this.CurPage) this.leaveText();
    this.CurPage = page;
    this.DrawingDocument?.SetCurrentPage(page);
    const controller = this.getGraphicController(page);
    const isRight = event.Button === g_mouse_button_right;
    if ((isRight || !controller?.takesPress(event, x, y)) && textAt(this.Slides[page]?.cSld.spTree ?? [], x, y)) {
      base.OnMouseDown.call(this, event, x, y, page);
      return;
    }
    if (controller?.onMouseDown(event, x, y, page)) this.stopText();
    else this.leaveText();
    this.UpdateInterface();
  },

  /** Links to other slides lead there; the others leave the presentation. */
  followLink(link: ParaHyperlink): void {
    const destination = destinationOf(link.Value);
    const slide = destination && slideOfLink(this, destination, this.CurPage);
    if (slide !== null) this.showSlide(slide);
    else if (destination && 'address' in destination) base.followLink.call(this, link);
  },

  OnMouseMove(event: CMouseEventHandler, x: number, y: number, page: number): void {
    const controller = this.getGraphicController(this.CurPage);
    if (controller && !(controller.curState instanceof NullState)) {
      controller.onMouseMove(event, x, y, page);
      return;
    }
    if (event.IsLocked && this.targetContent) {
      base.OnMouseMove.call(this, event, x, y, page);
      return;
    }
    const target = this.getGraphicController(page);
    const isText = textAt(this.Slides[page]?.cSld.spTree ?? [], x, y) !== null;
    const cursor = target?.takesPress(event, x, y) ? target.getCursorType(x, y) : isText ? 'text' : null;
    this.DrawingDocument?.SetCursorType(cursor ?? 'default');
  },

  OnMouseUp(event: CMouseEventHandler, x: number, y: number, page: number): void {
    const controller = this.getGraphicController(this.CurPage);
    if (controller && !(controller.curState instanceof NullState)) {
      controller.onMouseUp(event, x, y, page);
      this.UpdateInterface();
    } else if (this.targetContent) base.OnMouseUp.call(this, event, x, y, page);
  },
});
