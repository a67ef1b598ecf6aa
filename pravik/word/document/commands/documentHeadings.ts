/*
 * Hands out the document's outline, tells it where the cursor is while it is in use, and selects a
 * run of whole elements by their indexes.
 */
import { methodsOf } from '../../../common/base/methods.ts';
import type { CDocument } from '../CDocument.ts';
import type { CDocumentOutline } from '../CDocumentOutline.ts';
import { docpostype_Content } from '../elementTypes.ts';

/** What the outline asks of the document. */
export const documentHeadings = methodsOf<CDocument>()({
  GetDocumentOutline(): CDocumentOutline {
    return this.DocumentOutline;
  },

  UpdateDocumentOutlinePosition(): void {
    if (!this.DocumentOutline.IsUse()) return;
    const isInText = this.CurPos.Type === docpostype_Content;
    // With the cursor outside the main text, as in a header, the outline gets null.
    this.DocumentOutline.UpdateCurrentPosition(isInText ? this.mainText('GetContentPosition', false) : null);
  },

  /** Selects whole elements of the document's own text. */
  SelectRange(start: number, end: number): void {
    Object.assign(this.Selection, { Use: true, Start: false, StartPos: start, EndPos: end });
    // The end index counts too: 2 to 4 selects three elements.
    for (const element of this.Content.slice(start, end + 1)) element.SelectAll(1);
  },
});
