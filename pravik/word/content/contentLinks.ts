import { methodsOf } from '../../common/base/methods.ts';
import type { HyperlinkSettings } from '../fields/hyperlinkSettings.ts';
import type { ParaHyperlink } from '../fields/ParaHyperlink.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { CommentSet } from '../paragraph/paragraphAnnotations.ts';
import type { OutlineEntry, OutlineOptions } from '../paragraph/paragraphFields.ts';
import type { CDocumentContentBase } from './CDocumentContentBase.ts';

/** Links, comments, headings and notes: what belongs to the text of one paragraph or goes from one to the next. */
export const contentLinks = methodsOf<CDocumentContentBase>()({
  /** The paragraph with the cursor, or with all of the selection. */
  getSingleParagraph(): Paragraph | null {
    if (this.IsNumberingSelection()) return null;
    const paragraphs: Paragraph[] = [];
    this.GetCurrentParagraph(false, paragraphs);
    return paragraphs.length === 1 ? paragraphs[0]! : null;
  },

  // Links

  CanAddHyperlink(isCheckingInside = false): boolean {
    if (this.isInDrawing()) return this.askDrawings('hyperlinkCanAdd', isCheckingInside) === true;
    return this.getSingleParagraph()?.CanAddHyperlink(isCheckingInside) ?? false;
  },

  IsCursorInHyperlink(isCheckingEnd = false): ParaHyperlink | null {
    if (this.isInDrawing()) return (this.askDrawings('hyperlinkCheck', isCheckingEnd) as ParaHyperlink | null) ?? null;
    return this.getSingleParagraph()?.IsCursorInHyperlink(isCheckingEnd) ?? null;
  },

  AddHyperlink(settings: HyperlinkSettings): ParaHyperlink | null {
    if (this.isInDrawing()) return (this.askDrawings('hyperlinkAdd', settings) as ParaHyperlink | null) ?? null;
    return this.getSingleParagraph()?.AddHyperlink(settings) ?? null;
  },

  ModifyHyperlink(settings: HyperlinkSettings): void {
    if (this.isInDrawing()) this.askDrawings('hyperlinkModify', settings);
    else this.getSingleParagraph()?.ModifyHyperlink(settings);
  },

  RemoveHyperlink(): void {
    if (this.isInDrawing()) this.askDrawings('hyperlinkRemove');
    else this.getSingleParagraph()?.RemoveHyperlink();
  },

  // Comments

  CanAddComment(): boolean {
    if (this.ApplyToAll && this.Content.length > 1) return true;
    const layer = this.ApplyToAll ? null : this.getDrawingEditor();
    if (layer) return layer.isSelectedText?.() !== true || layer.canAddComment?.() === true;
    if (this.IsNumberingSelection()) return false;
    const paragraphs: Paragraph[] = [];
    this.GetCurrentParagraph(false, paragraphs);
    return paragraphs.length > 1 || paragraphs[0]?.CanAddComment() === true;
  },

  GetCurrentComments(into: CommentSet = {}): CommentSet {
    const paragraphs: Paragraph[] = [];
    this.GetCurrentParagraph(false, paragraphs);
    for (const paragraph of paragraphs) paragraph.GetCurrentComments(into);
    return into;
  },

  // Headings and notes

  GetOutlineParagraphs(into: OutlineEntry[], options?: OutlineOptions | null): void {
    for (const element of this.Content) {
      if (element.IsTable() && options?.SkipTables) continue;
      for (const paragraph of element.GetAllParagraphs({ All: true, Shapes: false }))
        paragraph.GetOutlineParagraphs(into, options);
    }
  },

  /** Takes the cursor to the next or previous reference to a note. */
  GotoFootnoteRef(isNext: boolean, isFromCurrent: boolean, isFootnotes: boolean, isEndnotes: boolean): boolean {
    const paragraphs = this.GetAllParagraphs({ All: true, Shapes: false });
    if (!isNext) paragraphs.reverse();
    const current = isFromCurrent ? this.GetCurrentParagraph(true) : null;
    const start = current ? Math.max(0, paragraphs.indexOf(current)) : 0;
    return paragraphs
      .slice(start)
      .some((one, index) => one.GotoFootnoteRef(isNext, isFromCurrent && index === 0, isFootnotes, isEndnotes));
  },
});
