/*
 * Decides for pointer events, page changes and caret updates whether the text editing of CDocument
 * or the graphic controller of a slide takes them. The switch is targetContent, the text that
 * holds the cursor; without it, drawings are selected, hovered or dragged. A press settles the
 * current slide first, and later moves and releases look for a busy controller on that slide. The
 * text has to be left before CurPage changes, since leaveText finds the selection to clear through
 * CurPage.
 */
import { editor } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { CChangesBase } from '../../common/history/changes/CChangesBase.ts';
import { drawingOfText } from '../../common/shapes/objects/text/drawingTexts.ts';
import type { CMouseEventHandler } from '../../common/view/pointer/mouse.ts';
import type { CDocumentContentBase } from '../../word/content/CDocumentContentBase.ts';
import { CDocument } from '../../word/document/CDocument.ts';
import { docpostype_Content, docpostype_DrawingObjects } from '../../word/document/elementTypes.ts';
import type { ParaHyperlink } from '../../word/fields/ParaHyperlink.ts';
import type { CaretRecord } from '../../word/paragraph/caret/paragraphCaret.ts';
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
    this.UpdateSelection();
  },

  /** Takes the cursor out of all texts; nothing is selected any more. */
  leaveText(): void {
    // The selection goes first, because stopText ends with UpdateSelection and would otherwise
    // still find the drawing selected.
    this.getGraphicController(this.CurPage)?.resetSelectionState();
    this.stopText();
  },

  /** What was undone on another slide is shown there: commands that follow are for that slide. */
  changeBack(run: () => readonly CChangesBase[] | null): void {
    base.changeBack.call(this, run);
    // Read after the base call, which may have moved CurPage. The view still holds the page it
    // showed before, and stays put when both agree.
    const { DrawingDocument: view, CurPage: page } = this;
    if (!view || view.m_lCurrentPage === page) return;
    view.SetCurrentPage(page);
    view.m_oWordControl.GoToPage(page);
  },

  MoveCursorToStartOfDocument(): void {
    // Has to run while CurPage is still the old slide: afterwards, the selection of slide 0 would
    // be cleared and the old one kept.
    this.leaveText();
    this.CurPage = 0;
  },

  GoToPage(page: number): number | undefined {
    // A page that does not exist changes nothing, and showSlide stops when it gets undefined.
    if (!this.Pages[page]) return undefined;
    this.leaveText();
    this.CurPage = page;
    this.slideBehindCut = null;
    this.DrawingDocument?.SetCurrentPage(page);
    return page;
  },

  enterTextOfDrawing(text: CDocumentContentBase, page: number): void {
    const shown = this.isInNotes(text) ? this.slideWithNotes(text) : page;
    // Done before the cursor is set, since showSlide goes through GoToPage, which leaves the text.
    // Notes bring up their own slide, whatever page was passed.
    if (shown !== this.CurPage) this.showSlide(shown);
    // On a slide that nobody has seen yet, the cursor would have no place.
    const drawing = drawingOfText(text);
    (drawing?.group?.getMainGroup() ?? drawing)?.recalculate();
    base.enterTextOfDrawing.call(this, text, page);
  },

  /** A placeholder shows its prompt until somebody writes into it. */
  updatePrompts(): void {
    const { shownTarget: before, targetContent: now } = this;
    if (before === now) return;
    this.shownTarget = now;
    for (const text of [before, now]) {
      // Going from an empty title into a filled body redraws the slide for the title and not for
      // the body. A text whose drawing has no page, or a negative one, is skipped.
      const page = text?.IsEmpty() ? drawingOfText(text)?.pageIndex : undefined;
      if (page !== undefined && page >= 0) this.Redraw(page, page);
    }
  },

  private_UpdateSelection(): void {
    // Asked before updatePrompts overwrites shownTarget: when the cursor has just left the notes,
    // that field still leads to them, and the event is sent once more.
    if (this.isInNotes(this.shownTarget) || this.isInNotes()) editor?.sendEvent('kwe_onNotesChanged');
    this.updatePrompts();
    if (this.targetContent) {
      base.private_UpdateSelection.call(this);
      return;
    }
    this.showSelectedDrawings();
  },

  /** Without a cursor, nobody is taken to where it stood last. */
  UpdateCursorOnRecalculate(): void {
    if (this.targetContent) base.UpdateCursorOnRecalculate.call(this);
  },

  RecalculateCurPos(isUpdateX = false, isUpdateY = false, isUpdateTarget = true): CaretRecord | null {
    const caret = this.targetContent ? base.RecalculateCurPos.call(this, isUpdateX, isUpdateY, isUpdateTarget) : null;
    // In notes, the caret gets the index of the slide as its page, in a copy of the record.
    return caret && this.isInNotes() ? { ...caret, PageNum: this.CurPage } : caret;
  },

  enterTextAt(x: number, y: number, page: number): void {
    const text = this.findDrawingText(x, y, page);
    if (!text) {
      this.leaveText();
      return;
    }
    this.enterContent(text, docpostype_DrawingObjects);
    this.getGraphicController(page)?.selectText(text, page);
  },

  turnToPage(page: number): void {
    // Unlike GoToPage, this keeps the cursor when the slide stays the same, so that OnMouseDown
    // can still hand the press to the text being edited.
    if (page !== this.CurPage) this.leaveText();
    this.CurPage = page;
    this.slideBehindCut = null;
    this.DrawingDocument?.SetCurrentPage(page);
  },

  OnMouseDown(event: CMouseEventHandler, x: number, y: number, page: number): void {
    editor?.sendEvent('kwe_onSlidePressed');
    if (this.pointerMode) {
      this.useTool((tool) => tool.down(event, x, y, page));
      return;
    }
    this.turnToPage(page);
    if (this.pressComment(event, x, y, page)) return;
    const controller = this.getGraphicController(page);
    const hit = controller?.hitTest(x, y, page, event) ?? null;
    if (hit && !controller!.isDrawingMeant(hit, event, x, y)) {
      base.OnMouseDown.call(this, event, x, y, page);
      return;
    }
    if (this.targetContent) this.stopText();
    // The controller is asked even without a hit. If it takes nothing, cursor and selection both
    // go.
    if (controller?.pressHit(hit, event, x, y, page)) this.UpdateSelection();
    else this.leaveText();
    this.UpdateInterface();
  },

  pressDrawing(): boolean {
    return false;
  },

  findDrawingText(x: number, y: number, page: number): CDocumentContentBase | null {
    return this.getGraphicController(page)?.findText(x, y, page) ?? null;
  },

  /** Where a drawing or a text leads: another slide, or an address. */
  followAddress(target: string): void {
    const destination = destinationOf(target);
    const slide = destination && slideOfLink(this, destination, this.CurPage);
    // Compared with null, because 0 is a slide to go to as well.
    if (slide !== null) this.showSlide(slide);
    else if (destination && 'address' in destination) editor?.sendEvent('kwe_onHyperlinkClick', target);
  },

  followLink(link: ParaHyperlink): void {
    this.followAddress(link.Value);
  },

  OnMouseMove(event: CMouseEventHandler, x: number, y: number, page: number): void {
    if (this.pointerMode) {
      this.useTool((tool) => tool.move(event, x, y, page));
      return;
    }
    // Taken from CurPage, not from the page under the pointer: a drag begun on slide 2 stays with
    // its controller while the pointer is over slide 3.
    const controller = this.getGraphicController(this.CurPage);
    if (controller?.isBusy) {
      controller.onMouseMove(event, x, y, page);
      return;
    }
    if (event.IsLocked && this.targetContent) {
      base.OnMouseMove.call(this, event, x, y, page);
      return;
    }
    if (this.commentAt(event, x, y, page)) {
      this.DrawingDocument?.SetCursorType('pointer');
      return;
    }
    const hit = this.getGraphicController(page)?.hitTest(x, y, page, event);
    const marks = hit?.marks ?? null;
    // The marks left behind are told null before the new ones get their hit, so that two drawings
    // don't look hovered.
    if (marks !== this.hoveredMarks) this.hoveredMarks?.hover?.(null, event);
    this.hoveredMarks = marks;
    marks?.hover?.(hit!, event);
    // In view mode, a hit on anything but text or a link leaves the default cursor.
    const isOffered = hit && (!editor?.isViewMode || hit.place === 'text' || hit.place === 'link');
    this.DrawingDocument?.SetCursorType(isOffered ? hit.cursor : 'default');
  },

  OnMouseUp(event: CMouseEventHandler, x: number, y: number, page: number): void {
    if (this.pointerMode) {
      this.useTool((tool) => tool.up(event, x, y, page));
      return;
    }
    const controller = this.getGraphicController(this.CurPage);
    if (controller?.isBusy) {
      controller.onMouseUp(event, x, y, page);
      this.UpdateSelection();
      this.UpdateInterface();
    } else if (this.targetContent) base.OnMouseUp.call(this, event, x, y, page);
  },
});
