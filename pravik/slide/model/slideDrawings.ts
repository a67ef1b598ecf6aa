import { historydescription_Document_AddSymbol } from '../../common/base/codes/historyDescriptions.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { DrawingObjectsController } from '../../common/interaction/DrawingObjectsController.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import type { ShortcutTable } from '../../common/shortcuts/ShortcutTable.ts';
import { slideShortcuts } from '../../common/shortcuts/slideShortcuts.ts';
import type { EditorKeyEvent } from '../../common/view/input/types.ts';
import type { CDocumentContentBase } from '../../word/content/CDocumentContentBase.ts';
import { CDocument } from '../../word/document/CDocument.ts';
import { docpostype_Content, docpostype_DrawingObjects } from '../../word/document/elementTypes.ts';
import type { CPresentation } from './CPresentation.ts';
import { isForText } from './placeholderPrompts.ts';

const { prototype: base } = CDocument;

const Key = {
  Tab: 9,
  Enter: 13,
  Escape: 27,
  PageUp: 33,
  PageDown: 34,
  End: 35,
  Home: 36,
  Left: 37,
  Up: 38,
  Right: 39,
  Down: 40,
} as const;
/** Without anything selected, keys lead from slide to slide. */
const back: readonly number[] = [Key.PageUp, Key.Left, Key.Up];
const forward: readonly number[] = [Key.PageDown, Key.Right, Key.Down];

const isWithoutText = (drawing: CGraphicObjectBase): boolean => drawing.getDocContent()?.IsEmpty() ?? true;

/** The drawings of the slides, as the user selects, moves and removes them. */
export const slideDrawings = methodsOf<CPresentation>()({
  getGraphicController(page: number): DrawingObjectsController | null {
    return this.Slides[page]?.graphicObjects ?? null;
  },

  /** Takes the cursor into the text of a drawing; without one, out of it. */
  enterDrawingText(text: CDocumentContentBase | null): void {
    this.enterContent(text ?? this, text ? docpostype_DrawingObjects : docpostype_Content);
    this.UpdateSelection();
  },

  /** Without a cursor in a text, all drawings of the slide are meant. */
  SelectAll(): void {
    if (this.targetContent) {
      base.SelectAll.call(this);
      return;
    }
    this.getGraphicController(this.CurPage)?.selectAll();
    this.UpdateSelection();
    this.UpdateInterface();
  },

  /** Typing on a selected drawing goes on with its text; without one, it fills the first placeholder that has none. */
  startTyping(): boolean {
    if (this.targetContent) return true;
    if (this.IsSelectionLocked()) return false;
    const controller = this.getGraphicController(this.CurPage);
    return controller?.hasDrawings() ? controller.startEditTextCurrentShape() : this.enterPlaceholder(isWithoutText);
  },

  /** Takes the cursor into the first placeholder for a text that is wanted. */
  enterPlaceholder(isWanted: (holder: CGraphicObjectBase, index: number) => boolean): boolean {
    const controller = this.getGraphicController(this.CurPage);
    const holder = controller?.drawingObjects.getDrawingObjects().filter(isForText).find(isWanted);
    if (!controller || !holder) return false;
    this.leaveText();
    controller.selectObject(holder, this.CurPage);
    return controller.startEditTextCurrentShape();
  },

  /** From placeholder to placeholder, and behind the last one to a new slide. */
  goToNextPlaceholder(): void {
    const controller = this.getGraphicController(this.CurPage);
    if (!controller) return;
    const holders = controller.drawingObjects.getDrawingObjects().filter(isForText);
    const at = holders.indexOf(controller.getSelectedArray()[0]!);
    if (this.enterPlaceholder((_holder, index) => index === at + 1)) return;
    this.addSlide();
    this.enterPlaceholder(isWithoutText);
  },

  /** Has a text with the cursor: that which has it, that of the selected drawing, or one in a new box. */
  startAnyText(): boolean {
    const startText = (): boolean => this.getGraphicController(this.CurPage)?.startEditTextCurrentShape() ?? false;
    if (this.targetContent || startText()) return true;
    this.addToSlide(() => [this.createBoxOf([])]);
    return startText();
  },
  AddParaMath(type?: number): void {
    if (this.startAnyText()) base.AddParaMath.call(this, type);
  },
  /** A box that is made for a symbol goes with it when that is taken back. */
  AddSymbol(symbol: string, font?: string): boolean {
    let isAdded = false;
    this.edit(historydescription_Document_AddSymbol, () => {
      isAdded = this.startAnyText() && base.AddSymbol.call(this, symbol, font);
    });
    return isAdded;
  },

  getShortcuts(): ShortcutTable {
    return slideShortcuts;
  },

  OnKeyDown(event: EditorKeyEvent): boolean {
    const { keyCode } = event;
    if (this.keyOnPointer(event) || this.removeShownComment(event)) return true;
    if (keyCode === Key.Enter && event.ctrlKey && !event.shiftKey && !event.altKey) {
      this.goToNextPlaceholder();
      return true;
    }
    const isInText = this.targetContent !== null;
    if ((!isInText || keyCode === Key.Escape) && this.getGraphicController(this.CurPage)?.onKeyDown(event)) {
      this.UpdateSelection();
      return true;
    }
    if (isInText) {
      if (keyCode !== Key.Escape) return base.OnKeyDown.call(this, event);
      this.stopText();
      return true;
    }
    const edges: Readonly<Record<number, number>> = { [Key.Home]: 0, [Key.End]: this.Slides.length - 1 };
    const place = edges[keyCode] ?? this.CurPage + Number(forward.includes(keyCode)) - Number(back.includes(keyCode));
    if (place !== this.CurPage || keyCode in edges) {
      const page = this.GoToPage(place);
      if (page !== undefined) this.DrawingDocument?.m_oWordControl.GoToPage(page);
      return true;
    }
    // The presentation has no text of its own that they could go into.
    if (keyCode === Key.Enter || keyCode === Key.Tab) return true;
    return base.OnKeyDown.call(this, event);
  },
});
