import { methodsOf } from '../../common/base/methods.ts';
import type { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import { type CMatrix, global_MatrixTransformer } from '../../common/graphics/CMatrix.ts';
import { CShape } from '../../common/shapes/objects/CShape.ts';
import { drawingOfText } from '../../common/shapes/objects/text/drawingTexts.ts';
import { CDocumentContentBase } from '../content/CDocumentContentBase.ts';
import { commandDrawings } from '../content/drawingEditor.ts';
import type { NotesController } from '../notes/NotesController.ts';
import type { NearPosition } from '../paragraph/caret/nearPosition.ts';
import type { SelectionBounds } from '../paragraph/caret/paragraphSelection.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { TextOptions } from '../paragraph/textRecords.ts';
import type { CDocument } from './CDocument.ts';
import type { CurrentParagraphOptions, PointerEvent } from './elementCursor.ts';
import { docpostype_Content, docpostype_Endnotes, docpostype_Footnotes, docpostype_HdrFtr } from './elementTypes.ts';

type Methods = {
  [Name in keyof CDocumentContentBase as CDocumentContentBase[Name] extends (...args: never[]) => unknown
    ? Name
    : never]: CDocumentContentBase[Name];
};

/**
 * Commands go to the text that has the cursor: that of the document itself, of a header, a footer, a note or a shape.
 * All are contents and answer the same commands; what stands here hands them on.
 */
export const documentTargets = methodsOf<CDocument>()({
  /** Without a cursor in them, formatting is meant for all that the selected drawings say. */
  getSelectedTexts(): CDocumentContentBase[] {
    return this.getGraphicController(this.CurPage)?.getSelectedTexts() ?? [];
  },

  /** The text that has the cursor. */
  getTargetContent(): CDocumentContentBase {
    return this.targetContent ?? this;
  },

  /** Takes the cursor into another text, or back into the document's own. */
  enterContent(content: CDocumentContentBase, type: number): void {
    if (this.getTargetContent() !== content) {
      this.onTarget('RemoveSelection');
      // Whoever goes into the text of a drawing selects that anew.
      this.drawingsController?.resetSelection();
    }
    this.takeCursor(content, type);
  },

  /** An element of the document's own text takes the cursor, out of whatever other text had it. */
  Set_CurrentElement(index: number, isUpdateStates = false): void {
    const wasInHeader = this.CurPos.Type === docpostype_HdrFtr;
    this.enterContent(this, docpostype_Content);
    this.mainText('Set_CurrentElement', index, isUpdateStates);
    if (isUpdateStates) {
      // Who is led elsewhere is shown that, and types there.
      this.leaveDrawings();
      this.UpdateInterface();
      this.UpdateRulers();
      this.UpdateSelection();
    }
    if (wasInHeader) this.Redraw(-1, -1);
  },

  /** What was selected in the document's own text is meant from now on, not what another text has. */
  SetThisElementCurrent(): void {
    const wasInHeader = this.CurPos.Type === docpostype_HdrFtr;
    this.enterContent(this, docpostype_Content);
    if (wasInHeader) this.Redraw(-1, -1);
  },

  /** The same, while the selection in the text before stays: both are a part of it. */
  takeCursor(content: CDocumentContentBase, type: number): void {
    const before = this.targetContent;
    this.targetContent = content === this ? null : content;
    if (before !== this.targetContent) for (const text of [before, this.targetContent]) this.repaintDrawingText(text);
    this.CurPos.Type = content === this ? docpostype_Content : type;
  },

  /**
   * Bent text is straight while it is written, what has no room in its drawing is seen, and what an empty one asks for is
   * not shown.
   */
  repaintDrawingText(text: CDocumentContentBase | null): void {
    const drawing = text && drawingOfText(text);
    if (drawing instanceof CShape && (drawing.txWarpStruct || drawing.clipRect || text!.IsEmpty()))
      for (const page of text!.Pages.keys()) this.DrawingDocument?.OnRepaintPage(text!.GetAbsolutePage(page));
  },

  /** What the notes with the cursor belong to: a selection may run over several of them. */
  getCurrentNotes(): NotesController | null {
    if (this.CurPos.Type === docpostype_Footnotes) return this.Footnotes;
    return this.CurPos.Type === docpostype_Endnotes ? this.Endnotes : null;
  },

  /** A command on the document's own text, wherever the cursor is. */
  mainText<Name extends keyof Methods>(name: Name, ...args: Parameters<Methods[Name]>): ReturnType<Methods[Name]> {
    const command = CDocumentContentBase.prototype[name] as (...args: unknown[]) => unknown;
    return command.apply(this, args) as ReturnType<Methods[Name]>;
  },

  onTarget<Name extends keyof Methods>(name: Name, ...args: Parameters<Methods[Name]>): ReturnType<Methods[Name]> {
    const taken = commandDrawings(this, name, args);
    if (taken) return taken.answer as ReturnType<Methods[Name]>;
    const { targetContent } = this;
    if (!targetContent) return this.mainText(name, ...args);
    const notes = this.getCurrentNotes();
    if (notes) return notes.command(name, args) as ReturnType<Methods[Name]>;
    const command = targetContent[name] as (...args: unknown[]) => unknown;
    return command.apply(targetContent, args) as ReturnType<Methods[Name]>;
  },

  IsSelectionUse(): boolean {
    return this.onTarget('IsSelectionUse');
  },
  IsTextSelectionUse(): boolean {
    return this.IsSelectionUse();
  },
  IsSelectionEmpty(isCheckingHidden?: boolean): boolean {
    return this.onTarget('IsSelectionEmpty', isCheckingHidden);
  },
  IsNumberingSelection(): boolean {
    return this.onTarget('IsNumberingSelection');
  },
  RemoveSelection(): void {
    this.onTarget('RemoveSelection');
  },
  GetSelectionBounds(): SelectionBounds | null {
    return this.onTarget('GetSelectionBounds');
  },
  GetSelectedText(isClearText?: boolean, options?: TextOptions): string | null {
    return this.onTarget('GetSelectedText', isClearText, options);
  },
  CheckPosInSelection(x: number, y: number, page: number, nearPos?: NearPosition | null): boolean {
    return this.onTarget('CheckPosInSelection', x, y, this.pageOfTarget(page), nearPos);
  },
  StartSelectionFromCurPos(): void {
    this.onTarget('StartSelectionFromCurPos');
  },
  stopSelection(): void {
    this.onTarget('stopSelection');
  },
  Selection_SetStart(x: number, y: number, page: number, event?: PointerEvent | null): void {
    const notes = this.getCurrentNotes();
    if (notes) notes.StartSelection(x, y, page, event);
    else if (this.CurPos.Type === docpostype_HdrFtr) this.HdrFtr.Selection_SetStart(x, y, page, event);
    else this.onTarget('Selection_SetStart', x, y, this.pageOfTarget(page), event);
  },
  Selection_SetEnd(x: number, y: number, page: number, event?: PointerEvent | null): void {
    const notes = this.getCurrentNotes();
    if (notes) notes.EndSelection(x, y, page, event);
    else if (this.CurPos.Type === docpostype_HdrFtr) this.HdrFtr.Selection_SetEnd(x, y, page, event);
    else this.onTarget('Selection_SetEnd', x, y, this.pageOfTarget(page), event);
  },
  DrawSelectionOnPage(page: number): void {
    const notes = this.getCurrentNotes();
    if (notes) notes.DrawSelectionOnPage(page);
    else {
      this.onTarget('DrawSelectionOnPage', this.pageOfTarget(page));
      this.drawSelectedDrawings(page);
    }
  },
  GetCurrentParagraph(
    isIgnoringSelection = false,
    into?: Paragraph[] | null,
    options?: CurrentParagraphOptions,
  ): Paragraph | null {
    return this.onTarget('GetCurrentParagraph', isIgnoringSelection, into, options);
  },
  GetDirectTextPr(): CTextPr | null {
    return this.onTarget('GetDirectTextPr');
  },

  /** A point of a page as one of the text with the cursor: that of a drawing has a space of its own. */
  toTarget(x: number, y: number): [x: number, y: number] {
    const matrix = this.targetContent?.GetParent()?.Get_ParentTextTransform?.([x, y, this.CurPage]);
    const inverse = matrix && global_MatrixTransformer.Invert(matrix);
    return inverse ? [inverse.TransformPointX(x, y), inverse.TransformPointY(x, y)] : [x, y];
  },

  /** From the text with the cursor to the page. */
  getTargetTransform(): CMatrix | null {
    const { targetContent: content } = this;
    const owner = content?.GetParent();
    if (!content || !owner?.Get_ParentTextTransform) return null;
    const { Start: start } = content.GetSelectionBounds() ?? {};
    const page = start ? content.clampPoint(start.X, start.Y, this.pageOfTarget(start.Page)).page : 0;
    return owner.Get_ParentTextTransform(page);
  },

  /** A page of the document as the text with the cursor counts its own. */
  pageOfTarget(page: number): number {
    return this.targetContent?.getPageOn(page) ?? page;
  },
});
